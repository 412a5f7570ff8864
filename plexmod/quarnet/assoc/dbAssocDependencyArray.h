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
  VxDbObjectId getObject(int index) const;   // null for one that is not there
  // A null object gives a dependency on nothing.
  Velt::ErrorStatus addObject(VxDbAssocActionBody* body, const VxDbObjectId& object, bool reads, bool writes, int order,
                              int& index);
  Velt::ErrorStatus removeAt(VxDbAssocActionBody* body, int index);   // and erases the dependency

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInFields(VxDbAssocActionBody* body, VxDbDwgFiler* filer);
  // Tagged data has no place for it.
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfInFields(VxDbAssocActionBody* body, VxDbDxfFiler* filer);
  void listFields(VxDbFields& fields) { fields.list(90, 330, m_ids); }

private:
  VxArray<VxDbObjectId> m_ids;
};
