// writeAccess.h
//
// Write access to objects of the framework, however they are open. Marks are set while an object is open for reading,
// while it is being notified and while it runs, so write access is only taken for the moment of the change.
#pragma once

#include "assocTypes.h"
#include "dbImpObject.h"
#include "dbOpen.h"

class VxDbAssocWriteAccess
{
public:
  // If `withImage` is false, the undo log gets no copy of the object, and the caller writes a record of the change.
  explicit VxDbAssocWriteAccess(const VxDbObject& object, bool withImage = true)
    : m_access(const_cast<VxDbObject*>(&object), true, true)
  {
    object.imp()->assertWriteEnabled(withImage, true);
  }

private:
  VxDbWriteAccessGuard m_access;
};

template<class T>
Velt::ErrorStatus vxdbAssocSet(const VxDbObject& object, T& field, const T& value)
{
  if (field == value)
    return Velt::Ok;
  const VxDbAssocWriteAccess writing(object);
  field = value;
  return Velt::Ok;
}

inline void vxdbAssocStatusField(VxDbFields& fields, VxDbAssocStatus& status)
{
  using S = VxDbAssocStatus;
  fields.enumeration(
    70, status,
    {S::upToDate, S::changedDirectly, S::changedThroughAction, S::runAgain, S::failed, S::toErase, S::suppressed});
}
