/*
 * Puts a dimension beside a grip that changes a length or an angle, and carries typed values back
 * to the shape. addSizeDimension makes the dimension and links it to the grip's record, then
 * showSize places its points for the current value; a drag calls showSize again with the new one.
 * A typed value comes back through takeTypedValue, which reads the grip from the dimension's
 * record and passes the value to the entity's ProfileGripOwner. Both ways depend on the grip
 * record, so it must outlive the dimension.
 */
#include "profileGripDimensions.h"

#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "giDynDim.h"
#include "grips/gripView.h"
#include "hostHelpers.h"

#include <cmath>

namespace {

ProfileGripOwner* ownerOf(const VxDbEntity* entity)
{
  return entity ? dynamic_cast<ProfileGripOwner*>(entity->impEntity()) : nullptr;
}

// Called when the user has typed a value. A length extends to the side to which the grip is being dragged.
VxGeVector3d takeTypedValue(VxDbDimData* dimension, VxDbEntity* entity, double value, const VxGeVector3d& offset)
{
  const VxDynDimRecord* const record = dimension ? dimension->appRecord() : nullptr;
  ProfileGripOwner* const owner = ownerOf(entity);
  // Each path returns the offset unchanged; the typed value takes effect only through the owner.
  if (!owner || !record || !record->gripAppData || dimension->flags & VxDbDimData::kClearing || !std::isfinite(value))
    return offset;
  const auto& grip = *static_cast<const ShPrimitiveAppData*>(record->gripAppData);
  if (const ProfileGrip& size = grip.profile; !size.isAngle())
  {
    // Only the sign of the factor counts: if the drag goes against size.start, a typed 5 becomes
    // -5. Angles keep the sign that was typed.
    double factor = 1;
    if (gripDragScaleFactor(size.base, size.base + size.start, offset, factor, true, false))
      return offset;
    value = factor < 0 ? -value : value;
  }
  owner->takeTypedValue(grip, value);
  return offset;
}

void show(const ProfileGrip& size, double value, VxDbDimension& dimension)
{
  const VxDbDatabase* const drawing = workingDatabase();
  if (auto* const aligned = vxrxCast<VxDbAlignedDimension>(&dimension))
  {
    // A negative value puts the second point on the other side of the base: with start (0,0,3) and
    // value -5 it lies at (0,0,-5) from there.
    const VxGeVector3d along = size.start.normal() * value;
    aligned->setXLine1Point(size.base);
    aligned->setXLine2Point(size.base + along);
    aligned->setDimLinePoint(size.base + along / 2);
  }
  else if (auto* const angular = vxrxCast<VxDb3PointAngularDimension>(&dimension))
  {
    // The arc point lies halfway between the two legs, so it defines the arc even if they coincide.
    constexpr double kLegs = 0.001;   // so short that they do not hide the shape
    const auto leg = [&](double angle) { return VxGeVector3d(size.start).rotateBy(angle, size.axis); };
    // A draft leg is lengthened until its projection on the start direction is as long as
    // size.start: at 60 degrees the factor is 1 / 0.5 = 2.
    const double radius = size.kind == ProfileGrip::Draft ? 1 / std::cos(value) : 1;
    angular->setCenterPoint(size.base);
    angular->setXLine1Point(size.base + leg(0) * kLegs);
    angular->setXLine2Point(size.base + leg(value) * kLegs);
    angular->setArcPoint(size.base + leg(value / 2) * radius);
    if (drawing && hostInternalServices())
      angular->setDimensionText(
        hostInternalServices()->formatAngle(value, drawing->aunits(), drawing->auprec()).c_str());
  }
  // Without a drawing the points are still placed, but there are no units to take over.
  if (!drawing)
    return;
  dimension.setPrecision(size.isAngle() ? drawing->auprec() : drawing->luprec());
  dimension.setUnitFormat(size.isAngle() ? drawing->aunits() : drawing->lunits());
}

}   // namespace

void showSize(const ShPrimitiveAppData& grip, double value)
{
  if (grip.dimData)
    for (VxDbDimData* const dimension : *grip.dimData)
      show(grip.profile, value, *dimension->dimension());
}

void addSizeDimension(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all)
{
  enum Number { Angle = 1, Length = 11 };
  const VxDbObjectPointer<VxDbEntity> entity(id);
  ProfileGripOwner* const owner = entity ? ownerOf(entity.object()) : nullptr;
  if (!owner || !grip || !grip->appData)
    return;
  auto& own = *static_cast<ShPrimitiveAppData*>(grip->appData);
  const ProfileGrip& size = own.profile;
  // A length has no plane of its own, so any direction perpendicular to it serves as the normal.
  const VxGeVector3d normal = size.isAngle() ? size.axis : size.start.perpVector();
  const double elevation = own.point.asVector().dotProduct(normal);
  const VxGePoint3d end = size.base + size.start;
  // These points are provisional, and for an angle several coincide; showSize sets the real ones
  // below.
  VxDbDimData* const dimension =
    size.isAngle() ? VxDynDimUtil::makeAngDimData(Angle, id, size.base, end, size.base, end, end, normal,
                                                  entity->layerId(), elevation, scale, true, true, &own, 0)
                   : VxDynDimUtil::makeAlnDimData(Length, id, size.base, end, end, normal, entity->layerId(), elevation,
                                                  scale, true, true, &own, 0);
  dimension->setDimValueFunc(takeTypedValue);
  owner->keepDimensionRecord(dimension->appRecord());
  all.append(dimension);
  // Hovering and dragging both request a dimension, so the links to earlier ones go first;
  // otherwise showSize would update those too.
  own.clearDimData();
  own.addDimData(dimension);
  // Must follow addDimData, because showSize reaches the dimension through the grip's dimData.
  showSize(own, size.value);
}
