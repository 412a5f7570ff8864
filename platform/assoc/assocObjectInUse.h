// assocObjectInUse.h
//
// An object as the running action sees it. While an evaluation runs its callback may lend a substitute for an object of
// the drawing, which is then not opened at all; outside one this is a plain open.
#pragma once

#include "dbOpen.h"

class VxDbAssocAction;

class VxDbAssocObjectInUse
{
public:
  // A substitute of another class than the one asked for is refused with Velt::WrongClass. A null id: Velt::NotOpen.
  explicit VxDbAssocObjectInUse(const VxDbObjectId& id, VxDb::OpenMode mode = VxDb::kForRead,
                                VxRxClass* check = nullptr);
  ~VxDbAssocObjectInUse();
  VxDbAssocObjectInUse(const VxDbAssocObjectInUse&) = delete;
  VxDbAssocObjectInUse& operator=(const VxDbAssocObjectInUse&) = delete;

  VxDbObject* object() const { return m_object; }
  template<class T>
  T* as() const   // null when it is of another class
  {
    return T::cast(m_object);
  }
  Velt::ErrorStatus status() const { return m_status; }

private:
  VxDbObjectId m_id;
  VxDbAssocAction* m_action = nullptr;   // that was told
  VxDbObject* m_object = nullptr;
  bool m_isSubstitute = false;
  Velt::ErrorStatus m_status = Velt::Ok;
};
