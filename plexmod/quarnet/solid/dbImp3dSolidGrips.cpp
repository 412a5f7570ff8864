// The grips of the shapes that a solid was made from. Dragging one changes sizes and place of the shape, and the history
// makes the solid anew. A solid made from several shapes has a single grip, which moves it.

#include "dbDatabase.h"
#include "dbImp3dSolid.h"
#include "giDraw.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewayTopology.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbImpShPrimitive.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShTorus.h"
#include "solidGripDimensions.h"
#include "solidParts.h"
#include "surfaces/profileGrips.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr UInt32 reshapes = 4;   // flag of a grip

class OpenedShape
{
public:
  OpenedShape(VxDbImp3dSolid& solid, Int64 place, VxDb::OpenMode mode)
    : m_node([&](VxDbShHistoryNode*& node) {
        return solid.getNodeAtSubentPath(VxDbSubentId(VxDb::kClassSubentType, place, VxDbShHistoryNode::desc()), mode,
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

// --- offering

bool VxDbImp3dSolid::showsShape()
{
  {
    const OpenedHistory history(m_history, VxDb::kForRead);
    if (!history || !history->isEvaluable() || associativePersistenceIsOff())
      return false;
  }
  const OpenedShape shape(*this, 0, VxDb::kForRead);
  return shape && shape.kind() != VxDbShBrep::desc();   // a body without sizes can only be moved
}

ErrorStatus VxDbImp3dSolid::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags)
{
  constexpr int dimensionsWanted = 4;
  if (m_history.isNull())
    return Velt::NothingToOffer;
  if (!showsShape())
    return offerPositionGrip(grips);
  return offerGrips(0, grips, viewUnit * gripSize, viewDir, flags & dimensionsWanted);
}

VxDbGripData& VxDbImp3dSolid::addGrip(ShPrimitiveAppData* own, VxArray<VxDbGripData*>& grips)
{
  m_gripData.emplace_back(own);
  auto* const grip = new VxDbGripData;
  grips.append(grip);
  grip->point = own->point;
  grip->appData = own;
  grip->appDataClass = ShPrimitiveAppData::desc();
  grip->viewportDraw = drawPrimitiveGrip;
  grip->flags = own->grip.pulls.empty() ? UInt32(VxDbGripData::kMoves) : reshapes;
  return *grip;
}

ErrorStatus VxDbImp3dSolid::offerPositionGrip(VxArray<VxDbGripData*>& grips)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::InvalidInput;
  VxDbExtents extents;
  if (const ErrorStatus status = VxDbKel::getBodyExtents(lock.body(), extents, false))
    return status;
  auto* const own = new ShPrimitiveAppData;
  own->index = 0;
  own->point = extents.minPoint() + (extents.maxPoint() - extents.minPoint()) * 0.5;
  const OpenedShape shape(*this, 0, VxDb::kForRead);
  if (!shape || (shape.kind() != VxDbShSphere::desc() && shape.kind() != VxDbShTorus::desc()))
    own->point.z = extents.minPoint().z;

  const VxDbDatabase* const drawing = workingDatabase();
  const bool inModel = !drawing || drawing->tilemode();
  own->direction = !drawing ? VxGeVector3d::kXAxis : inModel ? drawing->ucsxdir() : drawing->pucsxdir();
  own->side = !drawing ? VxGeVector3d::kYAxis : inModel ? drawing->ucsydir() : drawing->pucsydir();
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  if (view && isSeenFromEdge(own->direction.crossProduct(own->side), *view))
  {
    own->direction = view->xAxis();
    own->side = view->yAxis();
  }
  addGrip(own, grips);
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::offerGrips(Int64 place, VxArray<VxDbGripData*>& grips, double gripLength,
                                       const VxGeVector3d& viewDir, bool withDimensions)
{
  const VxDbEvalNodeId last = OpenedHistory(m_history, VxDb::kForRead)->getSinkId();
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
      m_gripData.push_back(std::move(own));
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
    withDimensions && shape->nodeId() == last;   // the sizes of others are not those of the solid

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

    VxDbGripData& grip = addGrip(own, grips);
    if (!hasDimensions || (moves && one.size.isZeroLength()))
      continue;
    grip.flags |= VxDbGripData::kHasDimensions;
    grip.hoverDimensions = addSolidHoverDimensions;
    grip.hotGripDimensions = addSolidEditDimensions;
  }
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis)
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

void VxDbImp3dSolid::forgetGrips(VxDb::GripStat status, Int64 place, const VxDbSubentId& part)
{
  if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
  if (status == VxDb::kGripsToBeDeleted)
    m_gripData.erase(std::remove_if(m_gripData.begin(), m_gripData.end(),
                                    [&](const std::unique_ptr<VxRxObject>& data) {
                                      const auto& own = static_cast<const ShPrimitiveAppData&>(*data);
                                      return own.step == place && own.path.subentId() == part;
                                    }),
                     m_gripData.end());
}

void VxDbImp3dSolid::gripStatus(VxDb::GripStat status)
{
  forgetGrips(status, 0, VxDbSubentId());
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

ErrorStatus VxDbImp3dSolid::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  assertWriteEnabled();
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  if (!static_cast<const ShPrimitiveAppData*>(appData.first())->shape)
    return VxDbEntity::cast(self())->transformBy(VxGeMatrix3d::translation(offset));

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
  const ErrorStatus status = reshape(changes);
  if (!status && appData.length() == 1 && !steps[0].isMoved())
    updateSolidDimensions(objectId(), steps[0].grip(), steps[0].lengths);
  return status;
}

void VxDbImp3dSolid::takeTypedValue(const ShPrimitiveAppData& grip, double value)
{
  reshape({{&grip, [&](VxDbImpShPrimitive& step) { return step.gripsOfProfiles()->setGripValue(grip, value); }}});
}

ErrorStatus VxDbImp3dSolid::reshape(const StepChanges& changes)
{
  assertWriteEnabled();
  std::vector<VxDbImpShPrimitive::Restore> before;
  ErrorStatus status = Velt::Ok;
  bool isTaken = false;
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
    status =
      changeByHistory([](VxDbShHistory& history, BODY*& made) { return history.reevaluateUsers(made); }, &isTaken);
  if (isTaken)
    return status;
  for (size_t i = 0; i < before.size(); ++i)
    if (const OpenedShape shape(*this, changes[i].first->step, VxDb::kForWrite); shape)
      before[i](*shape.operator->());
  return status ? status : ErrorStatus(Velt::InvalidInput);
}

ErrorStatus VxDbImp3dSolid::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const ErrorStatus status =
    withoutExtendedData([&] { return VxDbImpModelerGeometry::moveStretchPoints(indices, offset); });
  setNamingCheckMark();
  return status;
}

// --- single steps and parts

ErrorStatus VxDbImp3dSolid::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                      double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                                      int flags)
{
  constexpr int dimensionsWanted = 4;
  constexpr int toolTipsWanted = 8;
  const VxDbSubentId id = path.subentId();
  if (id.type() >= VxDb::kFaceSubentType && id.type() <= VxDb::kVertexSubentType)
    return offerPartGrip(path, grips, viewDir, flags & toolTipsWanted);
  if (id.typeClass() != VxDbShHistoryNode::desc())
    return Velt::InvalidInput;
  if (const OpenedHistory history(m_history, VxDb::kForRead); !history || !history->isEvaluable())
    return Velt::InvalidInput;
  return offerGrips(id.index(), grips, viewUnit * gripSize, viewDir, flags & dimensionsWanted);
}

ErrorStatus VxDbImp3dSolid::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                        const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                        int flags)
{
  assertWriteEnabled();
  const SubentPathKinds kinds = classifySubentPaths(paths);
  if (kinds == SubentPathKinds::Steps && recordHistory())
    return moveGripPoints(appData, offset, flags);
  if (kinds != SubentPathKinds::Parts || appData.isEmpty() || appData.contains(nullptr))
    return Velt::InvalidInput;
  VxArray<VxDbFullSubentPath> parts;
  for (const void* const data : appData)
    parts.append(static_cast<const ShPrimitiveAppData*>(data)->path);
  return transformSubentPaths(parts, VxGeMatrix3d::translation(offset), true);
}

void VxDbImp3dSolid::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  const VxDbSubentId& id = path.subentId();
  if (id.type() == VxDb::kClassSubentType)
    forgetGrips(status, id.index(), VxDbSubentId());
  else
    forgetGrips(status, 0, id);
}
