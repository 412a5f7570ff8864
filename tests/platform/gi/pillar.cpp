/*
 * Implements the pillar as a strict client of the grip interface: it hands out grips and
 * dimensions, and counts each record it allocates until a status call or the destructor deletes
 * it. A grip leads back here through its callbacks, which check that the pillar is closed, and
 * through the move functions, which set the height. Typed values arrive by setValue instead. What
 * the tests compare collects in the global pillarLog, which they must reset themselves.
 */
#include "pillar.h"

#include "dbFiler.h"
#include "dbStub.h"
#include "giDynDim.h"
#include "giHost.h"

#include <algorithm>

VXDB_DEFINE_CLASS_WITH_IMP(Pillar, ImpPillar)

PillarLog pillarLog;

namespace {
// Stored as the id of a dimension's record, by which setValue tells the two apart.
enum { kHeight = 1, kChange = 2 };

// Adds one to the count if the entity is open at the time of the call.
void watchOpens(const VxDbObjectId& id)
{
  pillarLog.openInCallback += id.stub()->isOpen();
}

int hotGrip(VxDbGripData*, const VxDbObjectId& id, int)
{
  watchOpens(id);
  return pillarLog.hotGripAnswer;
}

void gripStatusOf(VxDbGripData*, const VxDbObjectId& id, int status)
{
  watchOpens(id);
  pillarLog.ofGrip.push_back(status);
}

// A value of zero or less is ignored, as a pillar needs some height. The offset is returned
// unchanged in every case.
VxGeVector3d setValue(VxDbDimData* dimension, VxDbEntity* entity, double value, const VxGeVector3d& offset)
{
  if (value <= 0)
    return offset;
  ImpPillar& pillar = *static_cast<Pillar*>(entity)->pillar();
  pillar.assertWriteEnabled();
  if (dimension->appRecord()->id == kHeight)
    pillar.height = value;
  else
    pillar.height += offset.z < 0 ? -value : value;
  if (pillarLog.holdsTypedValues)
    dimension->flags |= VxDbDimData::kValueHeld;
  return offset;
}

void makeDimensions(VxDbGripData* grip, const VxDbObjectId& id, double dimScale, VxArray<VxDbDimData*>& dimensions,
                    bool editable)
{
  // Must come before the pointer below, which opens the pillar itself and would be counted.
  watchOpens(id);
  const VxDbObjectPointer<Pillar> entity(id);
  ImpPillar& pillar = *entity->pillar();
  const VxGePoint3d top(0, 0, pillar.height);
  for (const int number : {kHeight, kChange})
  {
    // Leaving the loop is enough because the change comes last.
    if (number == kChange && !editable)
      break;
    // The height is measured from the ground to the top. The change runs from the top to the top
    // and so begins at zero.
    VxDbDimData* made = VxDynDimUtil::makeAlnDimData(
      number, id, number == kHeight ? VxGePoint3d() : top, top, top, {1, 0, 0}, pillar.layerId(), 0, dimScale, true,
      editable, grip->appData, number == kHeight ? VxDbDimData::kResultant : VxDbDimData::kChange);
    made->setDimValueFunc(setValue);
    // The pillar keeps the record and deletes it later, though the dimension goes to the caller.
    pillar.records.push_back(made->appRecord());
    ++pillarLog.recordsAlive;
    dimensions.append(made);
  }
}
}   // namespace

ImpPillar::~ImpPillar()
{
  pillarLog.recordsAlive -= int(gripData.size() + records.size());
  for (VxGripAppData* one : gripData)
    delete one;
  for (VxRxObject* one : records)
    delete one;
}

Velt::ErrorStatus ImpPillar::dwgOutFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgOutFields(filer);
  return filer->writeDouble(height);
}

Velt::ErrorStatus ImpPillar::dwgInFields(VxDbDwgFiler* filer)
{
  VxDbImpEntity::dwgInFields(filer);
  return filer->readDouble(height);
}

Velt::ErrorStatus ImpPillar::getGripPoints(VxArray<VxDbGripData*>& grips, double, int, const VxGeVector3d&, int flags)
{
  VxDbGripData* grip = new VxDbGripData;
  grips.append(grip);
  grip->point = {0, 0, height};
  gripData.push_back(new VxGripAppData);
  ++pillarLog.recordsAlive;
  grip->appData = gripData.back();
  grip->appDataClass = VxGripAppData::desc();
  grip->hotGrip = hotGrip;
  grip->gripStatus = gripStatusOf;
  // Dimensions are offered only to a caller that asks for them with this flag.
  if (flags & 4)
  {
    grip->flags = VxDbGripData::kHasDimensions;
    // Both lambdas pass their arguments on and add whether the values can be edited, which also
    // decides if the change is shown.
    grip->hoverDimensions = [](auto... all) { makeDimensions(all..., false); };
    grip->hotGripDimensions = [](auto... all) { makeDimensions(all..., true); };
  }
  return Velt::Ok;
}

Velt::ErrorStatus ImpPillar::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int)
{
  if (appData.isEmpty())
    return Velt::InvalidInput;
  // A pillar that moves itself already shows the previous sample in height, so it counts from the
  // height saved at the start. A clone never saves one and counts from its own height.
  const double start = movesItself && heightAtStart > 0 ? heightAtStart : height;
  if (start + offset.z <= 0)
    return Velt::OutOfRange;
  // Skipped for the samples of a pillar that moves itself; the saved height is zero again once the
  // drag has ended.
  if (!heightAtStart)
    assertWriteEnabled();
  height = start + offset.z;
  return Velt::Ok;
}

void ImpPillar::gripStatus(VxDb::GripStat status)
{
  // Only pillars in the database are logged, which keeps clones out, and a status of zero is left
  // out too.
  if (isResident() && status)
    pillarLog.gripStatus.push_back(status);
  const auto drop = [](auto& list) {
    for (VxRxObject* one : list)
      delete one;
    pillarLog.recordsAlive -= int(list.size());
    list.clear();
  };
  if (status == VxDb::kGripsToBeDeleted)
    drop(gripData);
  if (status == VxDb::kDimDataToBeDeleted)
    drop(records);
}

Velt::ErrorStatus ImpPillar::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                       double, int, const VxGeVector3d&, int)
{
  VxGripAppData* data = new VxGripAppData;
  data->index = Int32(path.subentId().index());
  gripData.push_back(data);
  ++pillarLog.recordsAlive;
  grips.append(new VxDbGripData);
  grips.last()->appData = data;
  grips.last()->point = {0, 0, double(data->index)};
  return Velt::Ok;
}

Velt::ErrorStatus ImpPillar::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                         const VxArray<void*>& appData, const VxGeVector3d& offset, int)
{
  if (paths.length() != appData.length())
    return Velt::InvalidInput;
  // All pairs are checked before anything changes, so a mismatch leaves the height alone.
  for (int i = 0; i < paths.length(); ++i)
    if (paths[i].subentId().index() != static_cast<VxGripAppData*>(appData[i])->index)
      return Velt::InvalidInput;
  assertWriteEnabled();
  height = double(paths.last().subentId().index()) + offset.z;
  return Velt::Ok;
}

void ImpPillar::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  const Int64 index = path.subentId().index();
  pillarLog.partStatus.emplace_back(index, status);
  // Each call releases the record of one part. An index without a record is still logged, but
  // deletes nothing.
  const auto found =
    std::find_if(gripData.begin(), gripData.end(), [&](VxGripAppData* one) { return one->index == index; });
  if (status != VxDb::kGripsToBeDeleted || found == gripData.end())
    return;
  delete *found;
  gripData.erase(found);
  --pillarLog.recordsAlive;
}

void ImpPillar::dragStatus(VxDb::DragStat status)
{
  pillarLog.dragStatus.push_back(status);
  if (!movesItself)
    return;
  if (status == VxDb::kDragStart)
    heightAtStart = height;
  else
  {
    // Done for an end as well as an abort: a commit has to move the pillar again afterwards.
    height = heightAtStart;
    heightAtStart = 0.0;
  }
}

VxDbObjectId addPillar(VxDbDatabase& database)
{
  vxgiStartHost();
  // The class stays registered for the whole run, so only the first pillar registers it.
  if (!Pillar::desc())
    newVxRxClass(
      L"Pillar", L"VxDbEntity", 19, 0, 0, [] { return static_cast<VxRxObject*>(new Pillar); }, L"PILLAR", L"Tests",
      nullptr);
  Pillar* pillar = new Pillar;
  VxDbObjectId id;
  database.addVxDbObject(pillar, id);
  pillar->close();
  return id;
}

double heightOf(const VxDbObjectId& id)
{
  // Opens the stored entity, so a clone that is being dragged does not show here.
  return VxDbObjectPointer<Pillar>(id)->pillar()->height;
}
