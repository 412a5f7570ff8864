// lineDrawing.h
//
// Views and sections of solids as lines on a sheet. The sheet is another drawing, in whose xy plane the lines lie.
//
//   addView(sheet, {&part}, VxGiViewport::along({0, -1, 0}, {0, 0, 1}));                // from the front
//   addView(sheet, {&part}, VxGiViewport::along({0, 0, 1}, {0, 1, 0}), {0, -65, 0});    // from above, 65 below it
//   addSection(sheet, section, {&part}, {90, 0, 0});
//
// The origin of the solids' drawing appears at `place`. `lines` may be given to receive the ids of what was added.
#pragma once

#include "dbTypes.h"
#include "geBase.h"

#include <vector>

class VxDb3dSolid;
class VxDbDatabase;
class VxDbSection;
class VxGiViewport;

// Adds the visible lines in black, and those that the solids hide in grey.
Velt::ErrorStatus addView(VxDbDatabase& sheet, const std::vector<VxDb3dSolid*>& solids, const VxGiViewport& view,
                          const VxGePoint3d& place = VxGePoint3d(), VxArray<VxDbObjectId>* lines = nullptr);

// Adds what the section's settings want to be shown, in their colours. The section must be set to 2D, as it is at first.
Velt::ErrorStatus addSection(VxDbDatabase& sheet, const VxDbSection& section, const std::vector<VxDb3dSolid*>& solids,
                             const VxGePoint3d& place = VxGePoint3d(), VxArray<VxDbObjectId>* lines = nullptr);
