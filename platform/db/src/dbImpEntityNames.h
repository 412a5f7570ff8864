// dbImpEntityNames.h
//
// Texts that hardly any entity has.
#pragma once

#include "dbImpEntity.h"

struct VxDbImpEntity::Names
{
  VxString colorBook, color, plotStyle;
};
