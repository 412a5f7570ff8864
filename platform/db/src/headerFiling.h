// headerFiling.h
//
// The settings of a drawing as a list of named values, which is how binary and text files store them. The list also has
// the ids of the well-known objects. Entries with a name that this release does not know are kept and written again.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"

#include <variant>
#include <vector>

struct HeaderEntry
{
  using Value =
    std::variant<bool, Int16, UInt16, double, VxGePoint3d, VxGeVector3d, VxDbObjectId, VxCmColor, VxDbHandle>;
  VxString name;
  Value value;
};
using HeaderEntries = std::vector<HeaderEntry>;

HeaderEntries vxdbHeaderOf(VxDbDatabase& database);
// Applies the entries that it knows and whose values have the right type. Returns those with unknown names.
HeaderEntries vxdbApplyHeader(VxDbDatabase& database, const HeaderEntries& entries);

void vxdbHeaderOut(VxDbDwgFiler& filer, const HeaderEntries& entries);
void vxdbHeaderOut(VxDbDxfFiler& filer, const HeaderEntries& entries);
// Return the entries that can be read.
HeaderEntries vxdbHeaderIn(VxDbDwgFiler& filer);
HeaderEntries vxdbHeaderIn(VxDbDxfFiler& filer);
