// dbImpNamedObjects.h
//
// What dictionaries and symbol tables have in common: objects that they own, under names. An erased object keeps its
// entry, which counts again when the object comes back, unless its name was given away meanwhile.
#pragma once

#include "dbImpFieldsObject.h"

#include <map>

// Makes the object the owner's: a new one is added to the database and stays open for write. Velt::NullOutput,
// NotOpenForWrite, NotInDatabase; InvalidInput for an object of another database.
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
  // Gives the name to the object, which belongs to this one already. A null id takes the name away.
  void enter(const wchar_t* name, const VxDbObjectId& id);

  // Blocks that nobody gave a name: "*U" and a number.
  static bool isAnonymous(const wchar_t* name);
  VxString nextAnonymousName() const;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void exchange(VxString& name, VxDbObjectId& id);

  Entries m_entries;
};
