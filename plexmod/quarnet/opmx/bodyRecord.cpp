/*
 * Saves kernel entities to a blob field of a data record and restores them, and can also save a
 * body to a file. The kernel sees the blob as a stream: small callbacks read, write and seek, and
 * share the position kept in the blob wrapper. Saving cuts the field to the final position, and
 * restoring turns faults in the kernel into an error status and records the lost body. The schema
 * for these records is registered separately.
 */
#include "bodyRecord.h"

#include "bodyStream.h"
#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kernel/gateway.h"
#include "vxSystem.h"

#include <cstring>

using Velt::ErrorStatus;

namespace {

// Each call continues where the last one ended: after 4096 bytes from position 0, the next block
// goes to 4096. The final position later serves as the size of the field.
ErrorStatus writeBlob(VxDsRecordBlobWrap& blob, const void* bytes, int count)
{
  if (count <= 0)
    return Velt::Ok;
  const ErrorStatus status =
    blob.data->write(blob.field, bytes, static_cast<UInt64>(count), static_cast<UInt64>(blob.position));
  blob.position += count;
  return status;
}

// Fills the rest of the buffer with zeroes if the data ends early. The kernel detects this by its checksums.
ErrorStatus readBlob(VxDsRecordBlobWrap& blob, void* buffer, int count)
{
  if (count <= 0)
    return Velt::Ok;
  UInt64 got = 0;
  // After a failed read the count cannot be relied on; zero makes the line below clear the whole
  // buffer. If 60 of 100 bytes arrive, the last 40 are cleared.
  if (blob.data->read(blob.field, buffer, static_cast<UInt64>(count), static_cast<UInt64>(blob.position), got))
    got = 0;
  std::memset(static_cast<char*>(buffer) + got, 0, static_cast<UInt64>(count) - got);
  blob.position += count;
  return Velt::Ok;
}

// Moves only the position; the next read uses it. An origin other than 0 or 2 counts from the
// current position, so from 40 an offset of -16 leads to 24.
long seekBlob(VxDsRecordBlobWrap& blob, long offset, int origin)
{
  switch (origin)
  {
  case 0: blob.position = offset; break;
  case 2: blob.position = static_cast<Int64>(blob.data->blobSize(blob.field)) - offset; break;
  default: blob.position += offset;
  }
  return static_cast<long>(blob.position);
}

// The database counts the loss only outside recovery, but the general failure is noted in every
// case.
void noteLostBody()
{
  if (workingDatabase() && !hostServicesGlobals()->recovering)
    ++workingDatabase()->imp()->bodiesLostWithDataStore;
  noteBodyRestoreFailure();
}

}   // namespace

// Stays null until a commit in the function below succeeds.
VxDsSchema* kelDataSchema = nullptr;

// If the schema already exists, the host returns no editor, and the existing one remains in use.
void registerKelDataSchema()
{
  constexpr int kBlob = 15;
  IVxDsSchemaEditor* editor = nullptr;
  VxDbDs::getVxDsSchemaManager()->newSchema(kKelDataSchemaName, editor);
  if (!editor)
    return;
  VxDsSchema* schema = nullptr;
  // Each call returns zero on success, so the chain stops at the first failure and the global
  // pointer is left as it was.
  if (!VxDbDs::setSchemaTreatedAsObjectDataAttribute(editor) && !VxDbDs::setSchemaTreatedAsLegacyAttribute(editor) &&
      !VxDbDs::addVxDbObjectIdPropertyToSchema(editor) && !editor->addProperty(L"KEL_Data", kBlob, 0) &&
      !editor->commit(schema))
    kelDataSchema = schema;
}

ErrorStatus vxdbSaveKelEntityToVxDsRecord(ENTITY* entity, VxDbDatabase* db, VxDsRecordBlobWrap* blob,
                                          const VxDbObject* owner, int dwgVersion)
{
  VxArray<ENTITY*> entities;
  entities.append(entity);
  const int saveVersion = vxdbGetModelerDwgVer(static_cast<VxDb::VxDbDwgVersion>(dwgVersion), owner);
  const ErrorStatus status = VxDbKel::saveEntities(
    entities, [blob](const void* bytes, int count) { return writeBlob(*blob, bytes, count); }, db, saveVersion, true);
  if (status)
    return status;
  // Cuts off what an earlier, longer body left behind: if 5000 bytes were stored and 3000 are
  // written from position 0, the last 2000 go.
  return blob->data->setSize(blob->field, static_cast<UInt64>(blob->position)) ? Velt::BadRecord : Velt::Ok;
}

ErrorStatus vxdbRestoreKelEntityFromVxDsRecord(VxDsRecordBlobWrap* blob, ENTITY*& entity)
{
  entity = nullptr;
  // An empty field means that there is no body, which is not an error and does not count as a
  // loss.
  if (blob->data->blobSize(blob->field) == 0)
    return Velt::Ok;
  VxArray<ENTITY*> entities;
  ErrorStatus status = Velt::Ok;
  // A structured exception in the kernel ends the call before status is assigned, so it would
  // still say Ok; the fault flag therefore overrides it below.
  const bool faulted = PAL::SEH::callWithSEH([&] {
    status = VxDbKel::restoreEntities(
      entities, [blob](void* buffer, int count) { return readBlob(*blob, buffer, count); },
      [blob](long offset, int origin) { return seekBlob(*blob, offset, origin); },
      [blob] { return static_cast<long>(blob->position); }, nullptr, true, true, true);
  });
  if (faulted)
    status = Velt::RestoreFailed;
  if (status)
  {
    noteLostBody();
    return status;
  }
  // The caller receives one entity and takes it over. Any other number is deleted, and entity
  // stays null although the result is Ok.
  if (entities.length() == 1)
    entity = entities.first();
  else
    deleteEntities(entities);
  return Velt::Ok;
}

ErrorStatus vxdbSaveBodyWithoutCopying(BODY* body, VxDbDatabase* db, const wchar_t* path, bool text, bool option,
                                       int saveVersion)
{
  constexpr int kUsualVersion = 2180;
  if (!body || !path)
    return Velt::InvalidInput;
  VxArray<ENTITY*> entities;
  entities.append(body);
  // A saveVersion of 0 selects the usual version, and option is handed on negated.
  return VxDbKel::saveEntities(entities, VxString(path), text, db, saveVersion ? saveVersion : kUsualVersion, !option);
}
