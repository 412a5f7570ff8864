// bodyText.h
//
// Saves and reads kernel bodies within tagged data: a flag, then the kernel's text form line by line. Neither the
// number of lines nor their end is marked. The text ends at the first group with another code, which is left to the
// owner of the data.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

class ENTITY;
class VxDbDatabase;
class VxDbDxfFiler;

// A negative saveVersion stands for the one that fits the filer's version. `db` only determines the unit of length.
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntityToDxfFiler(VxDbDxfFiler* filer, ENTITY* entity, VxDbDatabase* db,
                                                              int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntitiesToDxfFiler(VxDbDxfFiler* filer, const VxArray<ENTITY*>& entities,
                                                                VxDbDatabase* db, int saveVersion);
// Reads one body, which belongs to the caller. The flags are those of bodyStream.h.
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntityFromDxfFiler(VxDbDxfFiler* filer, ENTITY*& entity, int* version,
                                                                   unsigned flags);

// Returns the name of the round-trip section in which a surface saves what an earlier release cannot hold. `code` is
// the kind of the surface.
const wchar_t* modelerTypeDataName(unsigned code);
