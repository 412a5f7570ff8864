#include "helixDimensions.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "giDynDim.h"
#include "hostHelpers.h"

namespace {

// The ids of the two dimensions of each grip. Values typed into those of the axis grip have no effect.
enum DimensionId {
  AxisDistance = 0,
  Radius = 1,
  Angle = 2,
  TopRadius = 3,
  TopRadiusChange = 4,
  AxisStart = 5,
  Height = 7,
  HeightChange = 8,
  BottomHeight = 9,
  BottomHeightChange = 10
};
// Indexed by VxGripHelixAppData::Grip.
constexpr int kSizeDimension[] = {Radius, TopRadius, AxisStart, Height, BottomHeight};
constexpr int kChangeDimension[] = {Angle, TopRadiusChange, AxisDistance, HeightChange, BottomHeightChange};

bool isChange(int id)
{
  return id % 2 == 0;
}

// --- values

void setTypedValue(VxDbImpHelix& helix, VxGripHelixAppData& grip, int id, double value, const VxGeVector3d& offset)
{
  const double upwards = grip.axisFlipped ? -value : value;
  switch (id)
  {
  case Radius:
    grip.radiusTyped = true;
    grip.typedRadius = value;
    helix.moveStartTo(grip.startDraggedBy(offset, grip.point, helix.axisPoint(), helix.axisVector()));
    break;
  case Angle: {
    // The angle is measured towards the side to which the grip was dragged.
    const VxGeVector3d dragged = grip.point + offset - helix.axisPoint();
    const bool isClockwise = grip.direction.crossProduct(dragged).dotProduct(helix.axisVector()) < 0.0;
    grip.angleTyped = true;
    grip.typedAngle = isClockwise ? -value : value;
    helix.moveStartTo(grip.startDraggedBy(offset, grip.point, helix.axisPoint(), helix.axisVector()));
    break;
  }
  case TopRadius: helix.setTopRadius(value); break;
  case TopRadiusChange: {
    const bool isInwards = helix.distanceFromAxis(helix.endPoint() + offset) < helix.topRadius();
    helix.setTopRadius(helix.topRadius() + (isInwards ? -value : value));   // refuses one below 0
    break;
  }
  case Height: helix.setHeight(upwards); break;
  case BottomHeight: helix.setHeightFromBottom(upwards); break;
  case HeightChange:
  case BottomHeightChange: {
    // Dragging downwards makes the helix lower at the top grip, and higher at the bottom grip.
    constexpr double kUndragged = 1.0 - 1e-9;   // 1, less a tolerance for rounding errors
    const double change = helix.topDragFactor(offset) < kUndragged ? -value : value;
    const double height = std::fabs(helix.height()) + (id == HeightChange ? change : -change);
    if (height == 0.0)
      break;
    id == HeightChange ? void(helix.setHeight(height)) : helix.setHeightFromBottom(height);
    break;
  }
  }
}

VxGeVector3d takeTypedValue(VxDbDimData* dimension, VxDbEntity* entity, double value, const VxGeVector3d& offset)
{
  constexpr double kSmallestValue = 1e-6;
  VxDbHelix* const helix = VxDbHelix::cast(entity);
  const VxDynDimRecord* const record = dimension ? dimension->appRecord() : nullptr;
  if (!helix || !record || !record->gripAppData || !(value >= kSmallestValue))
    return offset;
  const bool isClearing = dimension->flags & VxDbDimData::kClearing;
  dimension->flags &= ~UInt32(VxDbDimData::kValueHeld);
  if (!isClearing)
    dimension->flags |= VxDbDimData::kValueHeld;

  auto& grip = *static_cast<VxGripHelixAppData*>(record->gripAppData);
  setTypedValue(*helix->imp(), grip, record->id, value, offset);
  if (isClearing && record->id == Radius)
    grip.radiusTyped = false;
  if (isClearing && record->id == Angle)
    grip.angleTyped = false;
  return offset;
}

// --- making

void addDimensions(VxDbGripData* data, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all, bool isEditing)
{
  const VxDbObjectPointer<VxDbHelix> helix(id);
  if (!helix || !data || !data->appData)
    return;
  auto& grip = *static_cast<VxGripHelixAppData*>(data->appData);
  grip.axisFlipped = false;
  if (!isEditing)
    grip.radiusTyped = grip.angleTyped = false;

  VxDbImpHelix& imp = *helix->imp();
  const VxGeVector3d rise = imp.axisVector() * imp.height();
  const VxGePoint3d point = grip.point;
  VxGePoint3d base;
  VxGeVector3d normal = imp.axisVector();
  switch (grip.index)
  {
  case VxGripHelixAppData::Start: base = imp.axisPoint(); break;
  case VxGripHelixAppData::End: base = imp.axisPoint() + rise; break;
  case VxGripHelixAppData::Axis: base = imp.startPoint(); break;
  case VxGripHelixAppData::Top:
    base = point - rise;
    normal = grip.side;
    break;
  case VxGripHelixAppData::Bottom:
    base = point + rise;
    normal = grip.side;
    break;
  }
  const bool isStart = grip.index == VxGripHelixAppData::Start, isAxis = grip.index == VxGripHelixAppData::Axis;
  const double elevation = isAxis ? 0.0 : point.asVector().dotProduct(normal);
  const auto add = [&](VxDbDimData* dimension) {
    imp.keepDimensionRecord(dimension->appRecord());
    all.append(dimension);
    return dimension;
  };
  const auto aligned = [&](int number, const VxGePoint3d& end, bool isFocal, UInt32 kind) {
    return add(VxDynDimUtil::makeAlnDimData(number, id, point, end, end, normal, imp.layerId(), elevation, scale,
                                            isFocal, kind != 0, &grip, kind));
  };

  if (!isEditing && !isAxis)
  {
    aligned(kSizeDimension[grip.index], base, false, 0);
    return;
  }
  grip.clearDimData();
  for (VxDbDimData* const dimension :
       {aligned(kSizeDimension[grip.index], base, isStart, VxDbDimData::kResultant),
        isStart ? add(VxDynDimUtil::makeAngDimData(Angle, id, point, base, point, base, base, normal, imp.layerId(),
                                                   elevation, scale, false, true, &grip, VxDbDimData::kAngle, true))
                : aligned(kChangeDimension[grip.index], point, true, VxDbDimData::kChange)})
  {
    dimension->setDimValueFunc(takeTypedValue);
    grip.addDimData(dimension);
  }
}

}   // namespace

void addHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions)
{
  addDimensions(grip, id, scale, dimensions, false);
}

void addEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& dimensions)
{
  addDimensions(grip, id, scale, dimensions, true);
}

// --- keeping up with a drag

void updateDimensions(const VxDbImpHelix& helix, const VxDbHelixData& before, const VxGripHelixAppData& grip,
                      const VxGeVector3d& offset)
{
  if (!grip.dimData)
    return;
  VxDbDatabase* const drawing = workingDatabase();
  const VxGeVector3d rise = helix.axisVector() * helix.height(), riseBefore = before.axisVector * before.height();
  const VxGePoint3d point = grip.point;
  VxGePoint3d from, to;   // the ends of the size that the grip changes; the grip is at `to`
  switch (grip.index)
  {
  case VxGripHelixAppData::Start:
    from = helix.axisPoint();
    to = helix.startPoint();
    break;
  case VxGripHelixAppData::End:
    from = point - grip.direction * before.topRadius;
    to = from + grip.direction * helix.topRadius();
    break;
  case VxGripHelixAppData::Axis:
    from = helix.startPoint();
    to = point + offset;
    break;
  case VxGripHelixAppData::Top:
    from = point - riseBefore;
    to = from + rise;
    break;
  case VxGripHelixAppData::Bottom:
    from = point + riseBefore;
    to = from - rise;
    break;
  }

  for (VxDbDimData* const data : *grip.dimData)
  {
    const VxDynDimRecord* const record = data->appRecord();
    if (!record || (helix.isResident() && data->ownerId() != helix.objectId()))
      continue;
    if (record->id == Angle)
    {
      VxDynDimUtil::updateDeltaAngDim(data->dimension(), drawing, helix.axisPoint(), to, point,
                                      helix.axisPoint().distanceTo(point), record->dimScale);
      continue;
    }
    auto* const aligned = vxrxCast<VxDbAlignedDimension>(data->dimension());
    if (!aligned)
      continue;
    const bool showsChange = isChange(record->id);
    const VxGeVector3d aside = helix.axisVector().crossProduct(grip.side) * (record->dimScale / 2);
    aligned->setXLine1Point(showsChange ? point : from);
    aligned->setXLine2Point(to);
    aligned->setDimLinePoint(showsChange ? to + aside : to);
    if (showsChange)
      aligned->setCollapsed(point == to);
    if (!drawing)
      continue;
    aligned->setPrecision(drawing->luprec());
    aligned->setUnitFormat(drawing->lunits());
  }
}
