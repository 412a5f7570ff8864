#include "kelTempFile.h"

#include "vxFile.h"

namespace {
VxString path;
}

int createKelTempFile()
{
  unlinkKelTmpFileName();
  AFILE* file = openTempFileOnDisk(L"VXKEL", nullptr, true, true, false);
  if (!file)
    return -1;
  path = file->path();
  return AFILE::close(file);
}

const VxString& kelTempFilePath()
{
  if (path.isEmpty())
    createKelTempFile();
  return path;
}

void unlinkKelTmpFileName()
{
  if (path.isEmpty())
    return;
  PAL::FileSystem::remove(path.c_str());
  path.setEmpty();
}
