// recordReferences.h
//
// The list of references in an object's record. It follows the record of every object whose class belongs to a module.
// Without the module nothing can read the record, but a copy of the object must still refer to copies.
#pragma once

#include "dbMemoryFiler.h"

#include <functional>

// Writes a record and notes its references.
class RecordFiler final : public VxDbMemoryDwgFiler
{
public:
  using VxDbMemoryDwgFiler::VxDbMemoryDwgFiler;
  Velt::ErrorStatus writeId(VxDb::IdKind kind, const VxDbObjectId& id) override;
  void listReferences();   // appends the list; the record must be complete

private:
  struct Reference
  {
    VxDb::IdKind kind;
    UInt32 place;
  };
  std::vector<Reference> m_references;
};

void vxdbAddMissingList(std::vector<UInt8>& record);   // appends a mark that the references are not known
void vxdbCutReferenceList(std::vector<UInt8>& record);
// Calls `visit` for every reference; it may change the handle. False if the references are not known.
bool vxdbForEachReference(std::vector<UInt8>& record, const std::function<void(VxDb::IdKind, VxDbHandle&)>& visit);
