/*
 * Builds a second database whose objects are read from an open one instead of from a file. copy()
 * loads the original completely, gives the new database a DrawingCopy as its record source and
 * then opens every object, which leads to fill(). The original is held by reference, so it must
 * stay alive and loaded as long as objects may still be filled from it.
 */
#include "drawingCopy.h"

#include "dbUndoLog.h"
#include "eachObject.h"
#include "proxyRecord.h"

Velt::ErrorStatus DrawingCopy::copy(VxDbDatabase& original, std::unique_ptr<VxDbDatabase>& copy,
                                    VxDbObjectId& failedObject)
{
  // Does nothing itself: being opened for the visit is what loads an object.
  const auto load = [](VxDbObject&) { return Velt::Ok; };
  if (const auto status = vxdbForEach(vxdbAllObjects(original), load, &failedObject))
    return status;
  copy = std::make_unique<VxDbDatabase>(false);
  copy->undoLog().disable();
  copy->setReading(true);   // never reset, because changes of the copy must not notify reactors
  copy->setRecordSource(std::unique_ptr<DrawingCopy>(new DrawingCopy(*copy, original)));
  return vxdbForEach(vxdbAllObjects(*copy), load, &failedObject);
}

DrawingCopy::DrawingCopy(VxDbDatabase& database, VxDbDatabase& original) : OpenedDrawing(database), m_original(original)
{
  std::vector<Row> rows;
  for (const VxDbObjectId& id : vxdbAllObjects(original))
  {
    VxDbStub* stub = id.stub();
    if (!stub->object)
      continue;   // a stub without an object
    // Rows point to the stored classes, which is possible because elements of a std::map stay in
    // place when others are added.
    auto [cls, isNew] = m_classes.emplace(stub->objectClass, StoredClass());
    if (isNew)
      cls->second = vxdbStoredClass(stub->objectClass, VxDb::kCurrentDwgVersion, VxDb::kCurrentMaintenanceVersion);
    // Both lists grow together, so a record number is also an index into m_objects.
    m_objects.push_back(stub);
    rows.push_back({stub->handle, stub->owner ? UInt64(stub->owner->handle) : 0, &cls->second});
  }
  makePlaces(rows);
  database.fileVersions() = original.fileVersions();

  // The header is written with the original as the filer's database and read with the copy, so
  // that references in it are resolved among the objects of the copy.
  VxDbMemoryDwgFiler header(&original);
  vxdbHeaderOut(header, vxdbHeaderOf(original));
  header.seek(0, 0);
  header.setDatabase(&database);
  vxdbApplyHeader(database, vxdbHeaderIn(header));
  if (const OpenedDrawing* drawing = OpenedDrawing::of(&original))
    m_unknownHeader = drawing->unknownHeader();
}

std::vector<VxDsPtr<VxDsRecord>> DrawingCopy::recordsOf(UInt64 handle)
{
  std::vector<VxDsPtr<VxDsRecord>> records;
  const VxDbStub* stub = m_original.handleTable().find(handle);
  // The records are copied, so the two databases do not share them.
  if (const VxDsRecordSet* originals = stub && stub->object ? stub->object->imp()->dsRecords() : nullptr)
    for (const auto& record : originals->records())
      records.emplace_back(record->copy());
  return records;
}

bool DrawingCopy::fill(VxDbObject& object, UInt32 record)
{
  const VxDbObject& original = *m_objects[record]->object;
  if (object.isA() != original.isA())
    return false;
  // The object passes through the filer in the same way as the header: written in the original,
  // rewound, then read in the copy. The status of the filer decides about success.
  VxDbPageFiler filer(&m_original);
  if (original.dwgOut(&filer))
    return false;
  filer.seek(0, 0);
  filer.setDatabase(&m_database);
  object.dwgIn(&filer);
  return !filer.filerStatus();
}
