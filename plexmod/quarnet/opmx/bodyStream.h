// bodyStream.h
//
// Saves and reads kernel entities within the data of a drawing object. A record consists of two flags, a kind, and the
// kernel's binary stream without its length. In old drawings, that stream is replaced by the kernel's text form, in
// blocks that begin with their length. Entities that have been read belong to the caller.
//
// Only one record can be processed at a time: none of these functions may be called while the kernel is saving or
// restoring.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"
#include "vxArray.h"

class ENTITY;
class VxDbDatabase;
class VxDbDwgFiler;
class VxDbObject;

// Returns the version in which the kernel saves bodies for a drawing of this version; 0, the current version, for
// objects that hold no body of their own.
QUARNET_API int vxdbGetModelerDwgVer(VxDb::VxDbDwgVersion version, const VxDbObject* object);

// saveVersion is a version of the kernel, 0 for the current one, or negative for the one that fits the filer's version.
// For an undo filer, the current version is always used. `db` only determines the unit of length.
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntitiesToDwgFiler(VxDbDwgFiler* filer, const VxArray<ENTITY*>& entities,
                                                                VxDbDatabase* db, int saveVersion);
QUARNET_API Velt::ErrorStatus vxdbModelerSaveEntityToDwgFiler(VxDbDwgFiler* filer, ENTITY* entity, VxDbDatabase* db,
                                                              int saveVersion);

// The usual value of `flags`, here and for tagged data (bodyText.h). The bits 0 to 2 are passed to the kernel's restore
// functions as options.
constexpr unsigned kRestoreAsUsual = 7;
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntitiesFromDwgFiler(VxDbDwgFiler* filer, VxArray<ENTITY*>& entities,
                                                                     int* version, unsigned flags);
// KernelFailure if the record contains more than one entity.
QUARNET_API Velt::ErrorStatus vxdbModelerRestoreEntityFromDwgFiler(VxDbDwgFiler* filer, ENTITY*& entity, int* version,
                                                                   unsigned flags);

// Encodes the text form of bodies, here and in tagged data. Printable characters are replaced by others, all others
// remain. The same function decodes the text again.
template<class Char>
void encodeBodyTextBlock(Char* text, size_t length)
{
  for (Char* c = text; c != text + length; ++c)
    if (*c > ' ' && *c <= '~')
      *c = static_cast<Char>('!' + '~' - *c);
}

// Replaces decimal commas by points, because some old text streams contain them.
template<class Char>
void repairBodyTextDecimalCommas(Char* text, size_t length)
{
  auto isDigit = [](Char c) { return c >= '0' && c <= '9'; };
  for (size_t i = 1; i + 1 < length; ++i)
    if (text[i] == ',' && isDigit(text[i - 1]) && isDigit(text[i + 1]))
      text[i] = '.';
}
constexpr int kTextVersionWithCommas = 106;

// Increases the working drawing's count of bodies that could not be restored, unless a drawing is being recovered.
void noteBodyRestoreFailure();

// Deletes all entities and empties the list.
void deleteEntities(VxArray<ENTITY*>& entities);
