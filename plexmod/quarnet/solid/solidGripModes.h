// solidGripModes.h
//
// How the faces around follow when a face, edge or corner of a solid is dragged. The user chooses it at the grip, for the
// drawing that he works in, or at the gizmo on the selected parts, which goes before.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

namespace SolidGripMode {
enum Mode : UInt32 {
  None = 101,   // as Extend
  Move,         // the part goes where it is dragged to, and the faces around stretch
  Extend,       // a face goes along its normal, and those around keep their planes
  Divide        // faces that cannot stay flat are divided into triangles
};
}

// Of the working drawing.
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

// Keeps the mode with the solid. Corners have no choice but to move or to divide.
class VxDb3dSolidMultiModesGizmoPE : public VxDbMultiModesGizmoPE
{
  QUARNET_CLASS(VxDb3dSolidMultiModesGizmoPE);
  void cycleGizmoMode(VxDbEntity* entity) override;
  void setDefaultGizmoMode(VxDbEntity* entity) override;
  void updateGizmoForGrips(VxDbEntity* entity, const VxArray<VxDbGripData*>& grips) override;
  void clearGizmoMode(VxDbEntity* entity) override;
};
