// fileRelease.h
#pragma once

#include "dbFiler.h"

// The release that a filer writes for, or that its data comes from. Both values are 0 if the filer does not know it.
struct FileRelease
{
  template<class Filer>
  explicit FileRelease(const Filer& filer)
  {
    if (filer.dwgVersion(version, maintenance))
      *this = FileRelease();
  }

  VxDb::VxDbDwgVersion version = {};
  int maintenance = 0;

private:
  FileRelease() = default;
};
