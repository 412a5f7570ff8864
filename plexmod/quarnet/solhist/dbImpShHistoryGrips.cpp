// The grips of the steps, by which their sizes, profiles and places are changed.

#include "dbImpShHistory.h"
#include "giViewport.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kernel/gatewayTopology.h"
#include "nodes/dbImpShPrimitive.h"
#include "solidGripDimensions.h"
#include "surfaces/profileGrips.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr UInt32 reshapes = 4;   // flag of a grip

class OpenedShape
{
public:
  OpenedShape(const VxDbImpShHistory& history, Int64 place, VxDb::OpenMode mode)
    : m_node([&](VxDbShHistoryNode*& node) {
        return history.getNodeAtSubentPath(VxDbSubentId(VxDb::kClassSubentType, place, VxDbShHistoryNode::desc()), mode,
                                           node);
      })
  {}
  explicit operator bool() const { return VxDbShPrimitive::cast(m_node.get()); }
  VxRxClass* kind() const { return m_node->isA(); }
  VxDbImpShPrimitive* operator->() const { return VxDbShPrimitive::cast(m_node.get())->imp(); }

private:
  OpenedPart<VxDbShHistoryNode> m_node;
};

}   // namespace

ErrorStatus VxDbImpShHistory::offerGrips(Int64 place, VxArray<VxDbGripData*>& grips, double gripLength,
                                         const VxGeVector3d& viewDir, bool withDimensions)
{
  const OpenedShape shape(*this, place, VxDb::kForRead);
  if (GripsOfProfiles* const profiles = shape ? shape->gripsOfProfiles() : nullptr)
  {
    GripRecords records;
    if (const ErrorStatus status = profiles->getGrips({gripLength, viewDir, {}}, records))
      return status;
    appendGrips(records, false, withDimensions, grips);
    for (auto& own : records)
    {
      own->step = place;
      own->shape = shape.kind();
      m_grips.push_back(std::move(own));
    }
    return Velt::Ok;
  }
  const ShapeGrips offered = shape ? shape->grips(gripLength) : ShapeGrips();
  if (offered.empty())
    return Velt::NothingToOffer;
  const VxGeMatrix3d& system = shape->transform();
  const VxGeVector3d axis = system * VxGeVector3d::kZAxis;
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  const bool seesBase = view && !isSeenFromEdge(axis, *view);
  const bool seesAxis = view && !isSeenFromEnd(axis, *view);
  const bool hasDimensions =
    withDimensions && shape->nodeId() == m_sink;   // the sizes of others are not those of the solid

  for (const ShapeGrip& one : offered)
  {
    const bool moves = one.pulls.empty();
    if (!moves &&
        (!view || (one.shown == ShapeGrip::WithBase && !seesBase) || (one.shown == ShapeGrip::WithAxis && !seesAxis)))
      continue;
    auto* const own = new ShPrimitiveAppData;
    own->index = one.index;
    own->step = place;
    own->shape = shape.kind();
    own->grip = one;
    own->place = system;
    own->point = system * one.point;
    own->direction = system * one.direction;
    own->side = one.side.isZeroLength() ? own->direction.crossProduct(viewDir) : system * one.side;
    if (moves && !seesBase)   // its mark lies in the base, and would not be seen either
    {
      own->side = view ? view->yAxis() : own->direction.crossProduct(viewDir);
      own->direction = view ? view->xAxis() : own->direction;
    }

    m_grips.emplace_back(own);
    VxDbGripData& grip = appendGrip(*own, grips);
    grip.flags = moves ? UInt32(VxDbGripData::kMoves) : reshapes;
    if (!hasDimensions || (moves && one.size.isZeroLength()))
      continue;
    grip.flags |= VxDbGripData::kHasDimensions;
    grip.hoverDimensions = addSolidHoverDimensions;
    grip.hotGripDimensions = addSolidEditDimensions;
  }
  return Velt::Ok;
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
  VxGeVector3d yAxis;
  shape->transform().getCoordSystem(origin, xAxis, yAxis, normal);
  origin -= normal * shape->toBase();
  return Velt::Ok;
}

void VxDbImpShHistory::gripStatus(VxDb::GripStat status, Int64 place)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.erase(std::remove_if(m_grips.begin(), m_grips.end(), [=](const auto& own) { return own->step == place; }),
                  m_grips.end());
}

// --- dragging

namespace {

// The grips of one step that are dragged. Of a shape a single one pulls, and several move it.
struct DraggedStep
{
  VxArray<void*> grips;
  std::vector<double> lengths;   // of the pulls

  const ShPrimitiveAppData& grip() const { return *static_cast<const ShPrimitiveAppData*>(grips.last()); }
  bool isOfProfiles() const { return grip().profile.kind != ProfileGrip::None; }
  bool isMoved() const { return grips.length() > 1 || grip().grip.pulls.empty(); }

  ErrorStatus change(VxDbImpShPrimitive& step, const VxGeVector3d& offset, int flags)
  {
    if (isOfProfiles())
      return dragGrips(*step.gripsOfProfiles(), GripDrag(grips, offset, flags));
    return step.reshape([&](ShapeMeasures& measures) {
      if (isMoved())
        measures.place.preMultBy(VxGeMatrix3d::translation(offset));
      for (size_t i = 0; i < lengths.size() && !isMoved(); ++i)
      {
        const GripPull& pull = grip().grip.pulls[i];
        if (const ErrorStatus refused = pull.drag(grip().place, grip().point, offset, flags, lengths[i]))
          return refused;
        pull.resize(measures, lengths[i]);
      }
      return ErrorStatus(Velt::Ok);
    });
  }
};

}   // namespace

ErrorStatus VxDbImpShHistory::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                             KelOwner<BODY>& body)
{
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  std::vector<DraggedStep> steps;
  for (void* const data : appData)
  {
    const auto& grip = *static_cast<const ShPrimitiveAppData*>(data);
    auto same = std::find_if(steps.begin(), steps.end(),
                             [&](const DraggedStep& other) { return other.grip().step == grip.step; });
    if (same == steps.end())
      same = steps.insert(same, DraggedStep{VxArray<void*>(), std::vector<double>(grip.grip.pulls.size())});
    same->grips.append(data);
    if (!same->isOfProfiles() && (appData.length() > 1 || same->isMoved()))
      hideSolidDimensions(grip);
  }
  StepChanges changes;
  for (DraggedStep& step : steps)
    changes.emplace_back(&step.grip(),
                         [&, offset](VxDbImpShPrimitive& shape) { return step.change(shape, offset, flags); });
  const ErrorStatus status = reshape(changes, body);
  if (!status && appData.length() == 1 && !steps[0].isMoved())
    updateSolidDimensions(ownerId(), steps[0].grip(), steps[0].lengths);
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
             : shape.kind() != grip->shape ? Velt::InvalidInput   // the grip is of a history that is no more
                                           : Velt::Ok;
    if (status)
      break;
    VxDbImpShPrimitive::Restore present = shape->present();
    if ((status = change(*shape.operator->())))
      break;
    before.push_back(std::move(present));
  }
  if (!status)
    status = reevaluateUsers(body);
  const bool isMade = body && (!status || status == Velt::NoFinalBody);
  if (isMade && VxDbKel::isClosedSolid(body.get()))
    return status;
  body.reset();
  for (size_t i = 0; i < before.size(); ++i)
    if (const OpenedShape shape(*this, changes[i].first->step, VxDb::kForWrite); shape)
      before[i](*shape.operator->());
  return isMade || !status ? ErrorStatus(Velt::InvalidInput) : status;
}
