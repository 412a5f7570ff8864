// dbImpNamedObjects.h
//
// What dictionaries and symbol tables have in common: objects that they own, under names. An erased object keeps its
// entry: if it is restored, it has its name again, unless another object has got the name meanwhile.
#pragma once

#include "dbImpFieldsObject.h"

#include <map>

// Makes `owner` the owner of the object. A new object is added to the database and stays open for write.
// Velt::NullOutput, NotOpenForWrite, NotInDatabase; InvalidInput for an object of another database.
Velt::ErrorStatus vxdbAdopt(VxDbImpObject& owner, VxDbObject* object, VxDbObjectId& id);

class VxDbImpNamedObjects : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  struct NoCase
  {
    using is_transparent = void;
    bool operator()(const wchar_t* a, const wchar_t* b) const { return vxWcsicmp(a, b) < 0; }
  };
  using Entries = std::map<VxString, VxDbObjectId, NoCase>;

  const Entries& entries() const { return m_entries; }   // with erased objects
  VxDbObjectId find(const wchar_t* name) const;          // null: no living object has the name
  // Enters an object, which must have this owner already, under the name. A null id removes the entry.
  void enter(const wchar_t* name, const VxDbObjectId& id);

  // True for the name of an anonymous block: "*U" and a number.
  static bool isAnonymous(const wchar_t* name);
  VxString nextAnonymousName() const;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void exchange(VxString& name, VxDbObjectId& id);

  Entries m_entries;
};
