// The grips of the shapes that a solid was made from. Dragging one changes sizes and place of the shape, and the history
// makes the solid anew. A solid made from several shapes has a single grip, which moves it.

#include "dbDatabase.h"
#include "dbImp3dSolid.h"
#include "giDraw.h"
#include "giGlyphs.h"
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

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr UInt32 reshapes = 4;              // flag of a grip
constexpr double unseenAngle = M_PI / 90;   // between a line of sight and what is then seen from its edge or end

void drawGrip(VxDbGripData* grip, VxGiViewportDraw* draw, const VxDbObjectId&, int drawType, VxGePoint3d* image,
              int sizePx)
{
  constexpr int disabledColor = 252;
  const auto& own = *static_cast<const ShPrimitiveAppData*>(grip->appData);
  const bool isDisabled = grip->flags & VxDbGripData::kDriven;
  const int color = isDisabled ? disabledColor : VxDbPrefs::get<Int16>(VxDbPrefs::gripColor);
  const VxGePoint3d& point = image ? *image : grip->point;
  if (own.grip.isArrow)
    Pellora::drawArrowGrip(draw, drawType, point, sizePx, own.direction, own.side, color, true, isDisabled);
  else
    Pellora::drawRectangleGrip(draw, drawType, point, sizePx, own.direction, own.side, color, isDisabled);
}

bool isSeenFromEdge(const VxGeVector3d& normal, const VxGiViewport& view)
{
  return std::fabs(normal.angleTo(view.viewDir()) - M_PI / 2) < unseenAngle;
}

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
  grip->viewportDraw = drawGrip;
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
  const ShapeGrips offered = shape ? shape->grips(gripLength) : ShapeGrips();
  if (offered.empty())
    return Velt::NothingToOffer;
  const VxGeMatrix3d& system = shape->transform();
  const VxGeVector3d axis = system * VxGeVector3d::kZAxis;
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  const double angle = view ? axis.angleTo(view->viewDir()) : 0;
  const bool seesBase = view && !isSeenFromEdge(axis, *view);
  const bool seesAxis = view && std::min(angle, M_PI - angle) >= unseenAngle;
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
  VxGeVector3d yAxis;
  shape->transform().getCoordSystem(origin, xAxis, yAxis, normal);
  origin -= normal * shape->toBase();
  return Velt::Ok;
}

void VxDbImp3dSolid::forgetGrips(VxDb::GripStat status, Int64 place)
{
  if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
  if (status == VxDb::kGripsToBeDeleted)
    m_gripData.erase(std::remove_if(m_gripData.begin(), m_gripData.end(),
                                    [place](const std::unique_ptr<VxRxObject>& data) {
                                      return static_cast<const ShPrimitiveAppData&>(*data).step == place;
                                    }),
                     m_gripData.end());
}

void VxDbImp3dSolid::gripStatus(VxDb::GripStat status)
{
  forgetGrips(status, 0);
}

// --- dragging

ErrorStatus VxDbImp3dSolid::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  assertWriteEnabled();
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  const auto& first = *static_cast<const ShPrimitiveAppData*>(appData.first());
  if (!first.shape)
    return VxDbEntity::cast(self())->transformBy(VxGeMatrix3d::translation(offset));
  const std::vector<GripPull>& pulls = first.grip.pulls;
  if (appData.length() > 1 || pulls.empty())
  {
    hideSolidDimensions(first);
    return reshape(first, [&](ShapeMeasures& measures) {
      measures.place.preMultBy(VxGeMatrix3d::translation(offset));
      return Velt::Ok;
    });
  }
  std::vector<double> lengths(pulls.size());
  const ErrorStatus status = reshape(first, [&](ShapeMeasures& measures) {
    for (size_t i = 0; i < pulls.size(); ++i)
    {
      if (const ErrorStatus refused = pulls[i].drag(first.place, first.point, offset, flags, lengths[i]))
        return refused;
      pulls[i].resize(measures, lengths[i]);
    }
    return ErrorStatus(Velt::Ok);
  });
  if (!status)
    updateSolidDimensions(objectId(), first, lengths);
  return status;
}

ErrorStatus VxDbImp3dSolid::reshape(const ShPrimitiveAppData& grip, const ShapeChange& change)
{
  assertWriteEnabled();
  ShapeMeasures before;
  {
    const OpenedShape shape(*this, grip.step, VxDb::kForWrite);
    if (!shape)
      return Velt::NothingToOffer;
    if (shape.kind() != grip.shape)   // the grip is of a history that is no more
      return Velt::InvalidInput;
    before = shape->measures();
    ShapeMeasures after = before;
    if (const ErrorStatus status = change(after))
      return status;
    if (!shape->setMeasures(after))
      return Velt::InvalidInput;
  }
  BODY* made = nullptr;
  ErrorStatus status = Velt::Ok;
  {
    const OpenedHistory history(m_history, VxDb::kForWrite);
    status = history ? history->reevaluate(made, true, nullptr) : history.status();
  }
  KelOwner<BODY> body(made);
  if (!status && VxDbKel::isClosedSolid(body.get()))
  {
    setBody(std::move(body));
    return Velt::Ok;
  }
  if (const OpenedShape shape(*this, grip.step, VxDb::kForWrite); shape)
  {
    shape->setMeasures(before);
    shape->regenerate();
  }
  return status ? status : ErrorStatus(Velt::InvalidInput);
}

// --- single steps

ErrorStatus VxDbImp3dSolid::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                      double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                                      int flags)
{
  constexpr int dimensionsWanted = 4;
  const VxDbSubentId id = path.subentId();
  if (id.type() != VxDb::kClassSubentType)
    return VxDbImpModelerGeometry::getGripPointsAtSubentPath(path, grips, viewUnit, gripSize, viewDir, flags);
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
  const auto isStep = [](const VxDbFullSubentPath& path) { return path.subentId().type() == VxDb::kClassSubentType; };
  if (std::none_of(paths.begin(), paths.end(), isStep))
    return VxDbImpModelerGeometry::moveGripPointsAtSubentPaths(paths, appData, offset, flags);
  if (paths.length() != 1 || !recordHistory())
    return Velt::InvalidInput;
  return moveGripPoints(appData, offset, flags);
}

void VxDbImp3dSolid::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  if (path.subentId().type() == VxDb::kClassSubentType)
    forgetGrips(status, path.subentId().index());
}
