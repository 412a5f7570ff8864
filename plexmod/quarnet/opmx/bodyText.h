// bodyText.h
//
// A kernel body among tagged data: a flag, then the kernel's text form line by line. There is neither count nor end
// mark; the record ends at the first group that is no text of it, which its owner reads next.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

class ENTITY;
class VxDbDatabase;
class VxDbDxfFiler;

// saveVersion below 0: the one that fits the filer. The database only tells the unit.
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntityToDxfFiler(VxDbDxfFiler* filer, ENTITY* entity, VxDbDatabase* db,
                                                              int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntitiesToDxfFiler(VxDbDxfFiler* filer, const VxArray<ENTITY*>& entities,
                                                                VxDbDatabase* db, int saveVersion);
// One body, which is the caller's. The flags are those of bodyStream.h.
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntityFromDxfFiler(VxDbDxfFiler* filer, ENTITY*& entity, int* version,
                                                                   unsigned flags);

// Where surfaces keep what an earlier release cannot hold, by the kind of the surface.
const wchar_t* modelerTypeDataName(unsigned code);
