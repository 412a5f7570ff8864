// solidGripModes.h
//
// Modes that say how the adjacent faces follow when a face, edge or vertex of a solid is dragged. The user chooses one at a grip,
// for the working drawing, or at the gizmo on the selected parts, which takes precedence.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

namespace SolidGripMode {
enum Mode : UInt32 {
  None = 101,   // same as Extend
  Move,         // the part follows the pointer, and the adjacent faces stretch
  Extend,       // a face moves along its normal, and the adjacent faces stay in their planes
  Divide        // faces that cannot stay flat are divided into triangles
};
}

// Get and set the mode of the working drawing.
UInt32 getCurrentSolidGripMode();
void setCurrentSolidGripMode(UInt32 mode);

class VxDb3dSolidMultiModesGripPE : public VxDbMultiModesGripPE
{
  QUARNET_CLASS(VxDb3dSolidMultiModesGripPE);
  bool availableGripModes(VxDbEntity* entity, VxDbGripData* grip, VxArray<VxDbGripMode>& modes,
                          UInt32& current) override;
  UInt32 currentGripMode(VxDbEntity* entity, VxDbGripData* grip) override;
  VxDbGripMode currentGripModeRecord(VxDbEntity* entity, VxDbGripData* grip) override;   // empty when none is chosen
  bool setCurrentGripMode(VxDbEntity* entity, VxDbGripData* grip, UInt32 mode) override;
  UInt32 gripTypeOf(VxDbEntity* entity, VxDbGripData* grip) override;
  void resetGripMode(VxDbEntity* entity) override;
};

// The mode chosen at the gizmo, which is kept with the solid. Vertices can only move, or divide the faces around them.
class VxDb3dSolidMultiModesGizmoPE : public VxDbMultiModesGizmoPE
{
  QUARNET_CLASS(VxDb3dSolidMultiModesGizmoPE);
  void cycleGizmoMode(VxDbEntity* entity) override;
  void setDefaultGizmoMode(VxDbEntity* entity) override;
  void updateGizmoForGrips(VxDbEntity* entity, const VxArray<VxDbGripData*>& grips) override;
  void clearGizmoMode(VxDbEntity* entity) override;
};
