// bodyRecord.h
//
// Saves and reads kernel bodies in records of the drawing's data store. The blob of such a record contains the kernel's
// binary stream of exactly one entity, and nothing else. The owner of the record opens it and says at which position to
// read or write.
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

// The schema of these records, which has this name in drawings. Null if the host has not accepted it.
constexpr const wchar_t* kKelDataSchemaName = L"VxDb3DSolid_KEL_Data";
extern VxDsSchema* kelDataSchema;
void registerKelDataSchema();   // to be called at each initialisation

// The version in which the kernel saves the entity depends on the version of the drawing and on the owner's class.
Velt::ErrorStatus vxdbSaveKelEntityToVxDsRecord(ENTITY* entity, VxDbDatabase* db, VxDsRecordBlobWrap* blob,
                                                const VxDbObject* owner, int dwgVersion);

// Returns Ok and no entity if the blob is empty, or contains more or less than one entity. A body that cannot be read
// is counted in the working drawing.
Velt::ErrorStatus vxdbRestoreKelEntityFromVxDsRecord(VxDsRecordBlobWrap* blob, ENTITY*& entity);

// Saves a body to a kernel file without copying or changing it. saveVersion 0 stands for 2180.
QUARNET_API Velt::ErrorStatus vxdbSaveBodyWithoutCopying(BODY* body, VxDbDatabase* db, const wchar_t* path, bool text,
                                                         bool option, int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbSaveBodyWithoutCopying(VxDbEntity* entity, const wchar_t* path, bool text,
                                                         bool option, int saveVersion);
