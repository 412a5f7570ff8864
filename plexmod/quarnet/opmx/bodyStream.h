// bodyStream.h
//
// Kernel entities among the data of a drawing object: two flags, a kind, then the kernel's own binary stream with no
// length around it, or, for old drawings, its text form in counted blocks. What comes out is the caller's.
//
// One stream at a time: nothing of this may be called from within a save or restore of the kernel.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"
#include "vxArray.h"

class ENTITY;
class VxDbDatabase;
class VxDbDwgFiler;
class VxDbObject;

// Version in which the kernel saves bodies for a drawing of this version; 0, the current one, for objects that hold no
// body of their own.
QUARNET_API int vxdbGetModelerDwgVer(VxDb::VxDbDwgVersion version, const VxDbObject* object);

// saveVersion: below 0 the one that fits the filer, 0 the kernel's current one. An undo filer always gets the current
// one. The database only tells the unit.
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntitiesToDwgFiler(VxDbDwgFiler* filer, const VxArray<ENTITY*>& entities,
                                                                VxDbDatabase* db, int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntityToDwgFiler(VxDbDwgFiler* filer, ENTITY* entity, VxDbDatabase* db,
                                                              int saveVersion);

// The flags, here and for tagged data (bodyText.h): bits 0 to 2 are the switches of the kernel's restore. This module
// sets them all.
constexpr unsigned kRestoreAsUsual = 7;
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntitiesFromDwgFiler(VxDbDwgFiler* filer, VxArray<ENTITY*>& entities,
                                                                     int* version, unsigned flags);
// KernelFailure when the stream holds more than one.
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntityFromDwgFiler(VxDbDwgFiler* filer, ENTITY*& entity, int* version,
                                                                   unsigned flags);

// Text form, shared with tagged text files. The transform hides printable characters, leaves all others as they are
// and undoes itself; it works on bytes and on wider characters alike.
template<class Char>
void encodeBodyTextBlock(Char* text, size_t length)
{
  for (Char* c = text; c != text + length; ++c)
    if (*c > ' ' && *c <= '~')
      *c = static_cast<Char>('!' + '~' - *c);
}

// Old text streams may have been written with a comma in their numbers.
template<class Char>
void repairBodyTextDecimalCommas(Char* text, size_t length)
{
  auto isDigit = [](Char c) { return c >= '0' && c <= '9'; };
  for (size_t i = 1; i + 1 < length; ++i)
    if (text[i] == ',' && isDigit(text[i - 1]) && isDigit(text[i + 1]))
      text[i] = '.';
}
constexpr int textVersionWithCommas = 106;

// Counts a body that could not be restored with the working drawing, unless that is being recovered anyway.
void noteBodyRestoreFailure();

// Deletes what a restore gave and nobody wants.
void deleteEntities(VxArray<ENTITY*>& entities);
