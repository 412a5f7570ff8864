// The grips of the steps, which change their sizes, profiles and positions.

#include "dbImpShHistory.h"
#include "kernel/gatewayTopology.h"
#include "nodes/dbImpShPrimitive.h"
#include "nodes/dbShBrep.h"
#include "solidGripDimensions.h"
#include "surfaces/fromProfiles/profileGrips.h"

#include <algorithm>
#include <map>

using Velt::ErrorStatus;

namespace {

// The opened primitive with an index, or for 0 the only source of the history. Empty if there is no step with this
// index, where getNodeAtSubentPath would return the only source.
class OpenedShape
{
public:
  OpenedShape(const VxDbImpShHistory& history, Int64 index, VxDb::OpenMode mode)
    : m_node(history, index && !history.nodeIdFromPrimitiveIndex(index) ? VxDbSubentId() : idOfStep(index), mode)
  {}
  // A step that opens but is no primitive counts as empty too, so kind() and operator-> may only
  // be used after this test has succeeded.
  explicit operator bool() const { return VxDbShPrimitive::cast(m_node.get()); }
  VxRxClass* kind() const { return m_node->isA(); }
  VxDbImpShPrimitive* operator->() const { return VxDbShPrimitive::cast(m_node.get())->imp(); }

private:
  OpenedStep m_node;
};

}   // namespace

// Asks the step for its grips and keeps the records behind them in m_grips, while the grips
// themselves go to the caller. The records are kept whatever status the step returns.
ErrorStatus VxDbImpShHistory::offerGrips(Int64 index, VxArray<VxDbGripData*>& grips, double gripLength,
                                         const VxGeVector3d& viewDir, bool withDimensions)
{
  const OpenedShape shape(*this, index, VxDb::kForRead);
  if (!shape)
    return Velt::NothingToOffer;
  if (!shape->gripsOfProfiles() && shape->nodeId() != m_sink)
    withDimensions = false;   // later steps have changed the shape, so its sizes are not those of the solid
  GripRecords records;
  const ErrorStatus status = shape->getGripPoints(gripLength, viewDir, withDimensions, records, grips);
  for (auto& own : records)
  {
    // The index is stored as it was asked for, so it stays 0 for grips of the whole solid.
    // Dragging opens the step by it again, and gripStatus erases by it.
    own->step = index;
    m_grips.push_back(std::move(own));
  }
  return status;
}

ErrorStatus VxDbImpShHistory::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                               VxGeVector3d& xAxis) const
{
  if (!appData)
    return Velt::InvalidInput;
  const OpenedShape shape(*this, static_cast<const ShPrimitiveAppData*>(appData)->step, VxDb::kForRead);
  if (!shape)
    return Velt::NothingToOffer;
  if (const GripsOfProfiles* const profiles = shape->gripsOfProfiles())
  {
    Frame frame;
    const ErrorStatus status = profiles->getGripSystem(*static_cast<const ShPrimitiveAppData*>(appData), frame);
    if (!status)
    {
      normal = frame.z;
      origin = frame.origin;
      xAxis = frame.x;
    }
    return status;
  }
  if (shape.kind() == VxDbShBrep::desc())
    return Velt::NotApplicable;   // an explicit body has no coordinate system of its own
  VxGeVector3d yAxis;
  shape->transform().getCoordSystem(origin, xAxis, yAxis, normal);
  // Goes back along the normal by toBase(): with a normal of (0, 0, 1), an origin at height 5 and
  // toBase() of 5, the reported origin lies at height 0.
  origin -= normal * shape->toBase();
  return Velt::Ok;
}

void VxDbImpShHistory::gripStatus(VxDb::GripStat status, Int64 index)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.erase(std::remove_if(m_grips.begin(), m_grips.end(), [=](const auto& own) { return own->step == index; }),
                  m_grips.end());
}

// --- dragging

ErrorStatus VxDbImpShHistory::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                             KelOwner<BODY>& body)
{
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  // Grips are grouped so that a step changes once, with all its dragged grips together. Grips of
  // steps 3, 1 and 3 give one change of step 1 and then one of step 3 with two grips.
  std::map<Int64, VxArray<void*>> steps;
  for (void* const data : appData)
  {
    auto& grip = *static_cast<ShPrimitiveAppData*>(data);
    grip.moveFlags = flags;
    steps[grip.step].append(data);
    if (grip.profile.kind == ProfileGrip::None && (appData.length() > 1 || grip.grip.pulls.empty()))
      grip.hideDimData();
  }
  std::vector<double> lengths;   // the new lengths that a single grip sets
  StepChanges changes;
  // One grip stands for its whole group, because reshape reads only the step and the shape from
  // it. The changes keep pointers into the map, which therefore must not change until reshape is
  // done.
  for (const auto& [index, grips] : steps)
    changes.emplace_back(static_cast<const ShPrimitiveAppData*>(grips.last()),
                         [&, dragged = &grips](VxDbImpShPrimitive& step) {
                           return step.moveGripPoints(*dragged, offset, flags, lengths);
                         });
  const ErrorStatus status = reshape(changes, body);
  if (!status && appData.length() == 1 && !lengths.empty())
    updateSolidDimensions(ownerId(), *changes[0].first, lengths);
  return status;
}

ErrorStatus VxDbImpShHistory::reshape(const StepChanges& changes, KelOwner<BODY>& body)
{
  std::vector<VxDbImpShPrimitive::Restore> before;
  ErrorStatus status = Velt::Ok;
  for (const auto& [grip, change] : changes)
  {
    const OpenedShape shape(*this, grip->step, VxDb::kForWrite);
    status = !shape                        ? Velt::NothingToOffer
             : shape.kind() != grip->shape ? Velt::InvalidInput   // the grip belongs to a former history
                                           : Velt::Ok;
    if (status)
      break;
    // The state has to be taken before the change, as it is the only way back if the new shape
    // turns out not to be a solid.
    VxDbImpShPrimitive::Restore present = shape->captureState();
    if ((status = change(*shape.operator->())))
      break;
    // Entry i belongs to changes[i], since the loop ends at the first failure. The restoring loop
    // below relies on this.
    before.push_back(std::move(present));
  }
  if (!status)
    status = reevaluateUsers(body, !isResident());   // outside a database it is a copy that is drawn during a drag
  // NoFinalBody together with a body still counts as made, and whether that body is a closed solid
  // then decides.
  const bool isMade = body && (!status || status == Velt::NoFinalBody);
  if (isMade && VxDbKel::isClosedSolid(body.get()))
    return status;
  body.reset();
  for (size_t i = 0; i < before.size(); ++i)
    if (const OpenedShape shape(*this, changes[i].first->step, VxDb::kForWrite); shape)
      before[i](*shape.operator->());
  // A body that is not a closed solid, or success without a body, becomes InvalidInput. A change
  // that failed earlier keeps its own status.
  return isMade || !status ? ErrorStatus(Velt::InvalidInput) : status;
}
