// dbAssocDependencyArray.h
//
// An ordered list of objects on which an action works, with a dependency for each. The dependencies belong to the action.
#pragma once

#include "assocActionBody.h"
#include "quarnetApi.h"

class QUARNET_API VxDbAssocDependencyArray
{
public:
  const VxArray<VxDbObjectId>& dependencyIds() const { return m_ids; }
  int count() const { return m_ids.length(); }
  VxDbObjectId getObject(int index) const;   // null if the index is invalid or the object no longer exists
  // If `object` is null, the new dependency is not attached to any object.
  Velt::ErrorStatus addObject(VxDbAssocActionBody* body, const VxDbObjectId& object, bool reads, bool writes, int order,
                              int& index);
  Velt::ErrorStatus removeAt(VxDbAssocActionBody* body, int index);   // also erases the dependency

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInFields(VxDbAssocActionBody* body, VxDbDwgFiler* filer);
  // Do nothing, because tagged files cannot store the list.
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfInFields(VxDbAssocActionBody* body, VxDbDxfFiler* filer);
  void listFields(VxDbFields& fields) { fields.list(90, 330, m_ids); }

private:
  VxArray<VxDbObjectId> m_ids;
};
