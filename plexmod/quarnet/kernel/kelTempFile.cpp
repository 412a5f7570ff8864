/*
 * Keeps the path of one temporary file in a static object, which removes that file before the next
 * is created, on request, and when the object is destroyed.
 */
#include "kelTempFile.h"

#include "vxFile.h"

namespace {

struct TempFile
{
  VxString path;

  ~TempFile() { remove(); }   // the process may end without unloading the module
  void remove()
  {
    if (path.isEmpty())
      return;
    PAL::FileSystem::remove(path.c_str());
    path.setEmpty();
  }
} held;

}   // namespace

int createKelTempFile()
{
  held.remove();
  AFILE* file = openTempFileOnDisk(L"VXKEL", nullptr, true, true, false);
  if (!file)
    return -1;
  // Stored before closing, so that the file is removed later even if AFILE::close fails.
  held.path = file->path();
  return AFILE::close(file);
}

const VxString& kelTempFilePath()
{
  if (held.path.isEmpty())
    createKelTempFile();
  return held.path;
}

void unlinkKelTmpFileName()
{
  held.remove();
}
