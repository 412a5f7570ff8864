// recordReferences.h
//
// Where the references lie in an object's record. The list follows the record of every object whose class belongs to a
// module: where the module is missing nobody can read the record, and still a copy of the object must refer to copies.
#pragma once

#include "dbMemoryFiler.h"

#include <functional>

// Writes a record and notes its references.
class RecordFiler final : public VxDbMemoryDwgFiler
{
public:
  using VxDbMemoryDwgFiler::VxDbMemoryDwgFiler;
  Velt::ErrorStatus writeId(VxDb::IdKind kind, const VxDbObjectId& id) override;
  void listReferences();   // behind the record, which is complete

private:
  struct Reference
  {
    VxDb::IdKind kind;
    UInt32 place;
  };
  std::vector<Reference> m_references;
};

void vxdbAddMissingList(std::vector<UInt8>& record);   // says that nobody knows the references
void vxdbCutReferenceList(std::vector<UInt8>& record);
// Shows every handle, which may be changed. False when the references are not known.
bool vxdbForEachReference(std::vector<UInt8>& record, const std::function<void(VxDb::IdKind, VxDbHandle&)>& visit);
