/*
 * Builds and updates the dimensions that are shown while a grip is used, and measures angles. Both
 * make functions fill a dimension from points and pass it to dimData, which packs it with a record
 * of the grip and with the display attributes. An angular dimension is defined by a centre, one
 * point on each leg and an arc point that tells which side is meant. updateDeltaAngDim changes
 * such a dimension in place, placing the arc point with the same bisector that measurement uses to
 * read it.
 */
#include "giDynDim.h"

#include "dbDatabase.h"
#include "geEntities.h"

VXDB_DEFINE_CLASS(VxDbDimension)
VXDB_DEFINE_CLASS(VxDbAlignedDimension)
VXDB_DEFINE_CLASS(VxDb3PointAngularDimension)
VXDB_DEFINE_CLASS(VxDynDimRecord)

namespace {
// Unit vector between the directions from the centre to the two points.
VxGeVector3d bisector(const VxGePoint3d& center, const VxGePoint3d& point1, const VxGePoint3d& point2)
{
  // Opposite directions add up to zero and have no bisector, so a perpendicular of the first one
  // is taken.
  const VxGeVector3d to1 = (point1 - center).normal(), sum = to1 + (point2 - center).normal();
  return sum.isZeroLength() ? to1.perpVector() : sum.normal();
}

VxDbDimData* dimData(int id, const VxDbObjectId& entity, std::unique_ptr<VxDbDimension> dimension,
                     const VxGeVector3d& normal, const VxDbObjectId& layer, double elevation, double dimScale,
                     bool focal, bool editable, void* gripAppData, UInt32 kindFlags)
{
  auto* record = new VxDynDimRecord;
  record->id = id;
  record->dimScale = dimScale;
  record->gripAppData = gripAppData;
  auto* data = new VxDbDimData(entity, std::move(dimension), record);
  data->kindFlags = kindFlags;
  data->isFocal = focal;
  data->isEditable = editable;
  data->normal = normal;
  data->elevation = elevation;
  data->layer = layer;
  return data;
}
}   // namespace

double VxDb3PointAngularDimension::measurement() const
{
  constexpr double kFullTurn = 2 * 3.14159265358979323846;
  const VxGeVector3d to1 = m_xLine1 - m_center, to2 = m_xLine2 - m_center;
  // A leg of zero length has no direction, so it is caught before angleTo and bisector need one.
  if (to1.isZeroLength() || to2.isZeroLength())
    return 0.0;
  const double smaller = to1.angleTo(to2);
  // An arc point on the far side of the centre selects the reflex angle. With legs at 0 and 90
  // degrees the bisector is at 45; an arc point at 225 gives a negative product, and the result is
  // 270 degrees, in radians.
  const bool inside = (m_arc - m_center).dotProduct(bisector(m_center, m_xLine1, m_xLine2)) >= 0.0;
  return inside ? smaller : kFullTurn - smaller;
}

VxDbDimData* VxDynDimUtil::makeAlnDimData(int id, const VxDbObjectId& entity, const VxGePoint3d& xLine1,
                                          const VxGePoint3d& xLine2, const VxGePoint3d& dimLine,
                                          const VxGeVector3d& normal, const VxDbObjectId& layer, double elevation,
                                          double dimScale, bool focal, bool editable, void* gripAppData,
                                          UInt32 kindFlags, bool)
{
  auto dimension = std::make_unique<VxDbAlignedDimension>();
  dimension->setXLine1Point(xLine1);
  dimension->setXLine2Point(xLine2);
  dimension->setDimLinePoint(dimLine);
  return dimData(id, entity, std::move(dimension), normal, layer, elevation, dimScale, focal, editable, gripAppData,
                 kindFlags);
}

VxDbDimData* VxDynDimUtil::makeAngDimData(int id, const VxDbObjectId& entity, const VxGePoint3d& a1,
                                          const VxGePoint3d& a2, const VxGePoint3d& b1, const VxGePoint3d& b2,
                                          const VxGePoint3d& arc, const VxGeVector3d& normal, const VxDbObjectId& layer,
                                          double elevation, double dimScale, bool focal, bool editable,
                                          void* gripAppData, UInt32 kindFlags, bool)
{
  auto dimension = std::make_unique<VxDb3PointAngularDimension>();
  VxGePoint3d center;
  if (VxGeLine3d(a1, a2).intersectWith(VxGeLine3d(b1, b2), center))
  {
    // A leg needs a point away from the centre. If the lines meet in a2, a1 is used instead;
    // otherwise a2 is.
    dimension->setXLine1Point(center.isEqualTo(a2) ? a1 : a2);
    dimension->setXLine2Point(center.isEqualTo(b2) ? b1 : b2);
  }
  else
  {
    // Without an intersection both legs get the same point, so the dimension measures 0.
    center = arc;
    dimension->setXLine1Point(a1);
    dimension->setXLine2Point(a1);
  }
  dimension->setCenterPoint(center);
  dimension->setArcPoint(arc);
  return dimData(id, entity, std::move(dimension), normal, layer, elevation, dimScale, focal, editable, gripAppData,
                 kindFlags);
}

void VxDynDimUtil::updateDeltaAngDim(VxDbDimension* dimension, VxDbDatabase* database, const VxGePoint3d& center,
                                     const VxGePoint3d& point1, const VxGePoint3d& point2, double distance,
                                     double dimScale)
{
  auto* angular = vxrxCast<VxDb3PointAngularDimension>(dimension);
  if (!angular)
    return;
  angular->setCenterPoint(center);
  angular->setXLine1Point(point1);
  angular->setXLine2Point(point2);
  // The arc point lies on the bisector: distance 10 and dimScale 4 put it 12 units from the
  // centre. If a point coincides with the centre, the previous arc point stays.
  if (!point1.isEqualTo(center) && !point2.isEqualTo(center))
    angular->setArcPoint(center + bisector(center, point1, point2) * (distance + dimScale / 2));
  if (database)
  {
    angular->setPrecision(database->auprec());
    angular->setUnitFormat(database->aunits());
  }
}
