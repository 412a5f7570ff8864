// manipTool.h
//
// Offers a tool of the host for an entity.
#pragma once

#include "giInteract.h"

#include <vector>

// Adds the tool to `tools`. Returns null if the host has no tool of this kind.
inline VxDbEntManipTool* addManipTool(VxDbEntity& entity, int kind, std::vector<VxRxObject*>& tools)
{
  VxDbEntManipTool* tool = nullptr;
  if (vxdbGetManipTool(&entity, kind, tool, true) || !tool)
    return nullptr;
  tools.push_back(tool->item());
  return tool;
}
