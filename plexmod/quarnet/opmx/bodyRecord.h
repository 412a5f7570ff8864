// bodyRecord.h
//
// A kernel body as the content of a data-store record: the blob holds the kernel's binary stream of exactly one entity
// and nothing else. The owner of the record opens it and says where to read and write.
#pragma once

#include "dbDataStore.h"
#include "quarnetApi.h"

class BODY;
class ENTITY;
class VxDbDatabase;
class VxDbEntity;
class VxDbObject;

struct VxDsRecordBlobWrap
{
  IVxDsData* data = nullptr;   // the record's content, opened by the caller
  VxDsFieldRef field;
  Int64 position = 0;
};

// The schema of such records, which drawings know by this name; null when the host could not take it.
constexpr const wchar_t* kelDataSchemaName = L"VxDb3DSolid_KEL_Data";
extern VxDsSchema* kelDataSchema;
void registerKelDataSchema();   // at every start

// The owner's class decides with the drawing's version in which version the kernel saves.
Velt::ErrorStatus vxdbSaveKelEntityToVxDsRecord(ENTITY* entity, VxDbDatabase* db, VxDsRecordBlobWrap* blob,
                                                const VxDbObject* owner, int dwgVersion);

// An empty blob, and one that holds more or less than one entity, give none without a failure. A body that is lost is
// counted with the working drawing.
Velt::ErrorStatus vxdbRestoreKelEntityFromVxDsRecord(VxDsRecordBlobWrap* blob, ENTITY*& entity);

// Writes a body to a file of the kernel, as it stands in memory. saveVersion 0 means 2180.
QUARNET_API Velt::ErrorStatus vxdbSaveBodyWithoutCopying(BODY* body, VxDbDatabase* db, const wchar_t* path, bool text,
                                                         bool option, int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbSaveBodyWithoutCopying(VxDbEntity* entity, const wchar_t* path, bool text,
                                                         bool option, int saveVersion);
