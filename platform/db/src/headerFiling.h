// headerFiling.h
//
// The settings of a drawing as a list of named values, which is how they travel in files of both forms. Also in the
// list: where the well-known objects are. Names that this release does not know stay in the list and are written
// again.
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
// Applies the entries it knows, whose values have the right type, and gives back the others.
HeaderEntries vxdbApplyHeader(VxDbDatabase& database, const HeaderEntries& entries);

void vxdbHeaderOut(VxDbDwgFiler& filer, const HeaderEntries& entries);
void vxdbHeaderOut(VxDbDxfFiler& filer, const HeaderEntries& entries);
// As far as the entries can be read.
HeaderEntries vxdbHeaderIn(VxDbDwgFiler& filer);
HeaderEntries vxdbHeaderIn(VxDbDxfFiler& filer);
