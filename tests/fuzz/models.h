// Drawings to damage: each small, so that damage hits, and together with objects of nearly every class that drawings
// keep.
#pragma once

#include "dbDatabase.h"

#include <vector>

struct Model
{
  const char* name;
  void (*fill)(VxDbDatabase& drawing);   // which is the working one
};
const std::vector<Model>& models();
