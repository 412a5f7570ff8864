// fileRelease.h
#pragma once

#include "dbFiler.h"

// The release that a filer writes for, or that its data is from; all 0 when it cannot tell.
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
