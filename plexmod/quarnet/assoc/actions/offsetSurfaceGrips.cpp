/*
 * Offers an arrow grip in the middle of each face of an offset surface that can be evaluated, with
 * a dimension for the distance. offsetSurfaceGrips makes the data, and appendOffsetGrip wraps it
 * in a grip whose callback addDimension builds the dimension. A typed value then goes through
 * takeTypedDistance to the action, and showDistance redraws the dimension for a dragged distance.
 * All of them share the OffsetSurfaceAppData of the grip.
 */
#include "offsetSurfaceGrips.h"

#include "assoc/actionParamNames.h"
#include "dbDatabase.h"
#include "dbImpAssocOffsetSurfaceActionBody.h"
#include "giDynDim.h"
#include "grips/gripView.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "surfaces/dbImpSurface.h"

QUARNET_DEFINE_CLASS(OffsetSurfaceAppData)

namespace {

using Maker = VxDbObjectPointer<VxDbAssocOffsetSurfaceActionBody>;

// Applies a distance that the user has typed. Without a sign it is measured to the side to which the grip is dragged.
// Until the drag ends it is only shown.
VxGeVector3d takeTypedDistance(VxDbDimData* dimension, VxDbEntity* entity, double value, const VxGeVector3d& offset)
{
  const VxDynDimRecord* const record = dimension ? dimension->appRecord() : nullptr;
  const auto* const surface = VxDbSurface::cast(entity);
  if (!record || !record->gripAppData || !surface || dimension->flags & VxDbDimData::kClearing)
    return offset;
  const auto& own = *static_cast<const OffsetSurfaceAppData*>(record->gripAppData);
  double factor = 1;
  gripDragScaleFactor(own.base(), own.point, offset, factor, true, false);
  // With a distance of 5 and a factor of -0.4 the product is -2, so a typed 3 becomes -3. A typed
  // -3 keeps its sign.
  if (value > 0 && factor * own.distance < 0)
    value = -value;
  // A surface without an object id is the image shown during a drag. For it the action is only
  // read and told the value, while for the real surface it is opened for writing and changed.
  const bool isImage = surface->objectId().isNull();
  if (const Maker maker(surface->creationActionBodyId(), isImage ? VxDb::kForRead : VxDb::kForWrite); maker && isImage)
    maker->imp()->dragTo(value);
  else if (maker)
    maker->setDistance(value);
  return offset;
}

void addDimension(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  if (!surface || !grip || !grip->appData)
    return;
  const Maker maker(surface->creationActionBodyId());
  if (!maker)
    return;
  auto& own = *static_cast<OffsetSurfaceAppData*>(grip->appData);
  const VxGeVector3d along = own.direction * maker->imp()->number(ActionParam::kOffsetDistance);
  const VxGeVector3d normal = own.direction.perpVector();
  VxDbDimData* const dimension = VxDynDimUtil::makeAlnDimData(
    1, id, own.base(), own.base() + along, own.base() + along / 2, normal, surface->layerId(),
    normal.dotProduct(own.point.asVector()), scale, true, true, &own, 0);
  if (const VxDbDatabase* const drawing = surface->database())
  {
    dimension->dimension()->setPrecision(drawing->luprec());
    dimension->dimension()->setUnitFormat(drawing->lunits());
  }
  dimension->setDimValueFunc(takeTypedDistance);
  all.append(dimension);
  maker->imp()->keepDimensionRecord(dimension->appRecord());
  // The old dimension is dropped first, so that there is exactly one, as showDistance requires.
  own.clearDimData();
  own.addDimData(dimension);
}

}   // namespace

void OffsetSurfaceAppData::showDistance(double dragged) const
{
  if (!dimData || dimData->length() != 1)
    return;
  auto* const aligned = vxrxCast<VxDbAlignedDimension>(dimData->first()->dimension());
  if (!aligned)
    return;
  // A negative distance puts the second point on the other side of the base: -4 gives a point 4
  // units against the direction, with the dimension line at 2.
  aligned->setXLine1Point(base());
  aligned->setXLine2Point(base() + direction * dragged);
  aligned->setDimLinePoint(base() + direction * (dragged / 2));
  aligned->setDimensionText(VxString::format(L"%f", dragged).c_str());   // the dimension itself would show no sign
}

std::vector<std::unique_ptr<OffsetSurfaceAppData>> offsetSurfaceGrips(VxDbSurface& surface, double distance,
                                                                      const VxGeVector3d& viewDir)
{
  std::vector<std::unique_ptr<OffsetSurfaceAppData>> all;
  const VxDbKelBodyLockGuard lock(*surface.imp());
  if (!lock.body())
    return all;
  for (const VxModeler::Topo::VxKelFace& face : VxModeler::Topo::VxKelBody(const_cast<BODY*>(lock.body())).getFaces())
  {
    VxGeInterval u, v;
    // A result other than zero is a failure, and the face gets no grip.
    if (VxModeler::VxApp::surfaceGetParamRange(face.entity(), u, v))
      continue;
    // For a range of u from 0 to 10 the grip lies at u = 5.
    const double middle[] = {(u.lowerBound() + u.upperBound()) / 2, (v.lowerBound() + v.upperBound()) / 2};
    auto own = std::make_unique<OffsetSurfaceAppData>();
    if (face.evaluate(middle[0], middle[1], own->point) < 0 || !face.evalNormal(middle[0], middle[1], own->direction))
      continue;
    own->gripFlags = 4;   // other modules recognise the grips of offset surfaces by this flag
    // Counts the grips made so far, not the faces, so skipped faces leave no gaps.
    own->index = static_cast<int>(all.size());
    own->distance = distance;
    own->grip.isArrow = true;
    own->side = own->direction.crossProduct(viewDir);
    all.push_back(std::move(own));
  }
  return all;
}

void appendOffsetGrip(OffsetSurfaceAppData& own, bool withDimension, VxArray<VxDbGripData*>& grips)
{
  auto* const grip = new VxDbGripData;
  grips.append(grip);
  grip->point = own.point;
  // The grip only points to the data, which must therefore exist as long as the grip uses it.
  grip->appData = &own;
  grip->appDataClass = OffsetSurfaceAppData::desc();
  grip->viewportDraw = drawPrimitiveGrip;
  if (!withDimension)
    return;
  grip->flags |= VxDbGripData::kHasDimensions;
  grip->hoverDimensions = grip->hotGripDimensions = addDimension;
}
