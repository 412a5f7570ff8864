// Drawings to be damaged. Each is small, so that random damage hits something that matters. Together they hold objects
// of nearly every class that drawings can keep.
#pragma once

#include "dbDatabase.h"

#include <vector>

struct Model
{
  const char* name;
  void (*fill)(VxDbDatabase& drawing);   // the drawing must be the working database
};
const std::vector<Model>& models();
