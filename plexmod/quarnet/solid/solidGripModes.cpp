/*
 * Keeps the drag mode of solids in two separate places. The grip extension and the two free
 * functions share one mode per drawing, held in a map and always looked up for the working
 * drawing. The gizmo extension keeps its mode in the solid itself, with a flag that tells whether
 * only vertices are selected. That flag decides which modes the gizmo offers, so
 * updateGizmoForGrips sets it before it chooses the default.
 */
#include "solidGripModes.h"

#include "dbImp3dSolid.h"
#include "grips/solidGripData.h"
#include "hostHelpers.h"

#include <algorithm>
#include <map>

QUARNET_DEFINE_CLASS(VxDb3dSolidMultiModesGripPE)
QUARNET_DEFINE_CLASS(VxDb3dSolidMultiModesGizmoPE)

namespace {

// The map is never destroyed, so a drawing that is closed while the program exits can still remove
// its entry.
std::map<VxDbDatabase*, UInt32>& currentModes()
{
  static auto& modes = *new std::map<VxDbDatabase*, UInt32>;
  return modes;
}

// Returns the mode for the working drawing. It is deleted together with the drawing.
UInt32& currentMode()
{
  VxDbDatabase* const drawing = workingDatabase();
  // emplace keeps an existing entry, so the callback is registered only when an entry is made. The
  // returned reference stays valid while other drawings are added, until its own entry is erased.
  const auto [entry, isNew] = currentModes().emplace(drawing, SolidGripMode::None);
  if (isNew)
  {
    VxDbMultiModesGripCurrModesSweeper* const sweeper = VxDbMultiModesGripCurrModesSweeper::sweeper();
    sweeper->attachTo(drawing);
    // Without this, a new drawing at the same address would inherit the mode of the old one.
    sweeper->registerSweepCallbacks([](VxDbDatabase* gone) { currentModes().erase(gone); });
  }
  return entry->second;
}

VxDbGripMode describe(UInt32 mode)
{
  enum TextId { Title = 15981, FirstOfMove, Question = 15991 };
  constexpr int kTextsOfEach = 3;
  VxDbGripMode record;
  // None and unknown values give an empty record.
  if (mode < SolidGripMode::Move || mode > SolidGripMode::Divide)
    return record;
  record.mode = mode;
  // Each mode has three texts in a row. For Extend, first is 15982 + 3 * 1 = 15985, so it gets
  // 15985 to 15987, followed by the two texts that all modes share.
  const int first = FirstOfMove + kTextsOfEach * int(mode - SolidGripMode::Move);
  const int texts[] = {first, first + 1, first + 2, Question, Title};
  for (int i = 0; i < 5; ++i)
    record.texts[i] = loadResourceString(texts[i]);
  return record;
}

// The class is compared first, because static_cast would accept the data of any other grip
// unchecked.
const SolidGripAppData* dataOf(const VxDbGripData* grip)
{
  return grip && grip->appData && grip->appDataClass && grip->appDataClass->isDerivedFrom(SolidGripAppData::desc())
           ? static_cast<const SolidGripAppData*>(grip->appData)
           : nullptr;
}

}   // namespace

UInt32 getCurrentSolidGripMode()
{
  return currentMode();
}

void setCurrentSolidGripMode(UInt32 mode)
{
  currentMode() = mode;
}

// --- at the grip

bool VxDb3dSolidMultiModesGripPE::availableGripModes(VxDbEntity* entity, VxDbGripData* grip,
                                                     VxArray<VxDbGripMode>& modes, UInt32& current)
{
  enum TextId { MoveFace = 16034, MoveEdge, MoveVertex };
  const SolidGripAppData* const data = dataOf(grip);
  if (!entity || !data)
    return false;
  const UInt32 flags = data->gripFlags;
  // Emptied only after the checks, so a refused grip leaves the caller's list as it was.
  modes.removeAll();
  if (flags & SolidGripAppData::kCanExtend)
    modes.append(describe(SolidGripMode::Extend));
  if (flags & SolidGripAppData::kCanMove)
  {
    VxDbGripMode move = describe(SolidGripMode::Move);
    // Only the first text depends on the part. A grip marked neither as face nor as edge counts as
    // a vertex.
    move.texts[0] = loadResourceString(flags & SolidGripAppData::kOfFace   ? MoveFace
                                       : flags & SolidGripAppData::kOfEdge ? MoveEdge
                                                                           : MoveVertex);
    modes.append(move);
  }
  if (flags & SolidGripAppData::kCanDivide)
    modes.append(describe(SolidGripMode::Divide));
  // This need not be one of the listed modes: it is None until the user chooses.
  current = currentMode();
  return true;
}

UInt32 VxDb3dSolidMultiModesGripPE::currentGripMode(VxDbEntity*, VxDbGripData*)
{
  return currentMode();
}

VxDbGripMode VxDb3dSolidMultiModesGripPE::currentGripModeRecord(VxDbEntity*, VxDbGripData*)
{
  return describe(currentMode());
}

bool VxDb3dSolidMultiModesGripPE::setCurrentGripMode(VxDbEntity* entity, VxDbGripData* grip, UInt32 mode)
{
  // The entity and grip only have to exist; the mode applies to the whole drawing, not to this
  // grip.
  if (!entity || !grip || !grip->appData)
    return false;
  currentMode() = mode;
  return true;
}

UInt32 VxDb3dSolidMultiModesGripPE::gripTypeOf(VxDbEntity*, VxDbGripData* grip)
{
  const SolidGripAppData* const data = dataOf(grip);
  return data ? data->gripType : 0;
}

void VxDb3dSolidMultiModesGripPE::resetGripMode(VxDbEntity*)
{
  // The entry stays in the map, so its callback is not registered again.
  currentMode() = SolidGripMode::None;
}

// --- at the gizmo

void VxDb3dSolidMultiModesGizmoPE::cycleGizmoMode(VxDbEntity* entity)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  SolidGizmo& gizmo = solid->imp()->gizmo();
  // With vertices only, Divide and Move alternate. Otherwise the order is Move, Extend, Divide,
  // and Move again.
  if (gizmo.hasOnlyVertices)
    gizmo.mode = gizmo.mode == SolidGizmo::Divide ? SolidGizmo::Move : SolidGizmo::Divide;
  else
    gizmo.mode = gizmo.mode == SolidGizmo::Move     ? SolidGizmo::Extend
                 : gizmo.mode == SolidGizmo::Extend ? SolidGizmo::Divide
                                                    : SolidGizmo::Move;
}

void VxDb3dSolidMultiModesGizmoPE::setDefaultGizmoMode(VxDbEntity* entity)
{
  if (VxDb3dSolid* const solid = VxDb3dSolid::cast(entity))
    solid->imp()->gizmo().mode = solid->imp()->gizmo().hasOnlyVertices ? SolidGizmo::Divide : SolidGizmo::Move;
}

void VxDb3dSolidMultiModesGizmoPE::updateGizmoForGrips(VxDbEntity* entity, const VxArray<VxDbGripData*>& grips)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  // Grips with flags below kMoves and grips without solid data are ignored. An empty list
  // therefore counts as vertices only, and the default becomes Divide.
  solid->imp()->gizmo().hasOnlyVertices = std::none_of(grips.begin(), grips.end(), [](const VxDbGripData* grip) {
    const SolidGripAppData* const data = dataOf(grip);
    return data && grip->flags >= VxDbGripData::kMoves && !(data->gripFlags & SolidGripAppData::kOfVertex);
  });
  setDefaultGizmoMode(entity);
}

void VxDb3dSolidMultiModesGizmoPE::clearGizmoMode(VxDbEntity* entity)
{
  // Resets the flag for vertices together with the mode.
  if (VxDb3dSolid* const solid = VxDb3dSolid::cast(entity))
    solid->imp()->gizmo() = {};
}
