/*
 * Creates the dimensions shown at a grip, applies values typed into them and moves them during a
 * drag. Hovering gives plain dimensions, while editing also connects them to takeTypedValue and
 * lists them in the grip's data, where updateSolidDimensions finds them. The number in each
 * dimension's record links these paths, since it tells which pull of the grip is meant and whether
 * the size or its change is shown.
 */
#include "solidGripDimensions.h"

#include "dbDatabase.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "giDynDim.h"
#include "hostHelpers.h"
#include "nodes/dbImpShPrimitive.h"
#include "stepChanges.h"

namespace {

StepOwner* ownerOf(const VxDbEntity* entity)
{
  return entity ? dynamic_cast<StepOwner*>(entity->impEntity()) : nullptr;
}

// A grip may change several sizes, each through one of its pulls. Each pull has two dimension numbers: one for the
// size, one for its change.
int numberOf(size_t pull, bool isChange)
{
  // Pull 0 has the numbers 0 and 1, pull 1 has 2 and 3. From 3, pullOf gives 1 and isChange gives
  // true.
  return 2 * int(pull) + isChange;
}
size_t pullOf(int number)
{
  return size_t(number / 2);
}
bool isChange(int number)
{
  return number % 2 != 0;
}

VxGeVector3d takeTypedValue(VxDbDimData* dimension, VxDbEntity* entity, double value, const VxGeVector3d& offset)
{
  StepOwner* const solid = ownerOf(entity);
  const VxDynDimRecord* const record = dimension ? dimension->appRecord() : nullptr;
  // Clearing a dimension also ends here, so that it does not count as typing a value.
  if (!solid || !record || !record->gripAppData || dimension->flags & VxDbDimData::kClearing)
    return offset;
  const auto& grip = *static_cast<const ShPrimitiveAppData*>(record->gripAppData);
  // A value with which no solid can be built is refused, and nothing changes.
  const auto type = [&](ShapeMeasures& measures) {
    return grip.grip.pulls[pullOf(record->id)].type(measures, value, isChange(record->id), offset, grip.moveFlags);
  };
  solid->reshape({{&grip, [&](VxDbImpShPrimitive& step) { return step.reshape(type); }}});
  return offset;
}

void addDimensions(VxDbGripData* data, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all, bool isEditing)
{
  const VxDbObjectPointer<VxDbEntity> solid(id);
  StepOwner* const owner = solid ? ownerOf(solid.object()) : nullptr;
  if (!owner || !data || !data->appData)
    return;
  auto& own = *static_cast<ShPrimitiveAppData*>(data->appData);
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  own.place.getCoordSystem(origin, x, y, z);
  const auto add = [&](int number, const VxGePoint3d& end, bool isFocal, UInt32 kind) {
    // The normal has to be at an angle to the dimension line, so z cannot serve for a line along
    // z, and x replaces it.
    const VxGeVector3d& normal = (end - own.point).isParallelTo(z) || own.direction.isParallelTo(z) ? x : z;
    VxDbDimData* const dimension =
      VxDynDimUtil::makeAlnDimData(number, id, own.point, end, end, normal, solid->layerId(),
                                   own.point.asVector().dotProduct(normal), scale, isFocal, isEditing, &own, kind);
    owner->keepDimensionRecord(dimension->appRecord());
    all.append(dimension);
    // Dimensions for hovering accept no values and are not listed in the grip's data, so a later
    // drag does not update them.
    if (!isEditing)
      return;
    dimension->setDimValueFunc(takeTypedValue);
    own.addDimData(dimension);
  };

  const std::vector<GripPull>& pulls = own.grip.pulls;
  // Clear before adding, because each new dimension is appended to the same list and updates would
  // otherwise reach the old ones as well.
  if (isEditing)
    own.clearDimData();
  else if (pulls.empty() && !own.grip.size.isZeroLength())
    add(0, own.point + own.place * own.grip.size, false, 0);
  // The change is shown only for a single pull with a positive length. It then takes the focus,
  // which otherwise goes to the size of the first pull, so at most one dimension has it.
  const bool showsChange = isEditing && pulls.size() == 1 && pulls[0].shownLength() > 0;
  for (size_t i = 0; i < pulls.size(); ++i)
    add(numberOf(i, false), own.point - pulls[i].axis(own.place) * pulls[i].shownLength(),
        isEditing && !showsChange && i == 0, isEditing ? UInt32(VxDbDimData::kResultant) : 0);
  if (showsChange)
    add(numberOf(0, true), own.point, true, VxDbDimData::kChange);
}

}   // namespace

void addSolidHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all)
{
  addDimensions(grip, id, scale, all, false);
}

void addSolidEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all)
{
  addDimensions(grip, id, scale, all, true);
}

void updateSolidDimensions(const VxDbObjectId& solid, const ShPrimitiveAppData& grip,
                           const std::vector<double>& lengths)
{
  if (!grip.dimData)
    return;
  const std::vector<GripPull>& pulls = grip.grip.pulls;
  VxGePoint3d dragged = grip.point;
  // `lengths` needs an entry for each pull. If a size goes from 10 to 13, the grip moves 3 along
  // the axis. The first extension line then starts 13 behind the new point, which is the end that
  // stays in place, and the change is measured from the old point.
  for (size_t i = 0; i < pulls.size(); ++i)
    dragged += pulls[i].axis(grip.place) * (lengths[i] - pulls[i].length());

  const VxDbDatabase* const drawing = workingDatabase();
  for (VxDbDimData* const data : *grip.dimData)
  {
    const VxDynDimRecord* const record = data->appRecord();
    auto* const aligned = vxrxCast<VxDbAlignedDimension>(data->dimension());
    if (!record || !aligned || (!solid.isNull() && data->ownerId() != solid))
      continue;
    const size_t pull = pullOf(record->id);
    const VxGeVector3d along = pulls[pull].axis(grip.place);
    const bool showsChange = isChange(record->id);
    aligned->setXLine1Point(showsChange ? grip.point : dragged - along * lengths[pull]);
    aligned->setXLine2Point(dragged);
    // Place the dimension of the change next to that of the size, and those of the two sizes of a corner outside the
    // shape, so that all can be read.
    const VxGeVector3d aside = showsChange        ? data->normal.crossProduct(along)
                               : pulls.size() > 1 ? pulls[1 - pull].axis(grip.place)
                                                  : VxGeVector3d();
    aligned->setDimLinePoint(dragged + aside * (record->dimScale / 2));
    // Until the grip has moved, the change has no length to draw.
    if (showsChange)
      aligned->setCollapsed(grip.point == dragged);
    if (!drawing)
      continue;
    aligned->setPrecision(drawing->luprec());
    aligned->setUnitFormat(drawing->lunits());
  }
}
