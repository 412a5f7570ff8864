// assocObjectInUse.h
//
// Opens an object for the running action. During an evaluation the callback may provide a substitute; then the object
// of the drawing is not opened at all. Outside an evaluation this is a plain open.
#pragma once

#include "dbOpen.h"

class VxDbAssocAction;

class VxDbAssocObjectInUse
{
public:
  // The status is Velt::WrongClass for a substitute that is not of the class `check`, and Velt::NotOpen for a null id.
  explicit VxDbAssocObjectInUse(const VxDbObjectId& id, VxDb::OpenMode mode = VxDb::kForRead,
                                VxRxClass* check = nullptr);
  ~VxDbAssocObjectInUse();
  VxDbAssocObjectInUse(const VxDbAssocObjectInUse&) = delete;
  VxDbAssocObjectInUse& operator=(const VxDbAssocObjectInUse&) = delete;

  VxDbObject* object() const { return m_object; }
  template<class T>
  T* as() const   // null if it is of another class
  {
    return T::cast(m_object);
  }
  Velt::ErrorStatus status() const { return m_status; }

private:
  VxDbObjectId m_id;
  VxDbAssocAction* m_action = nullptr;   // for which the callback was called; null outside an evaluation
  VxDbObject* m_object = nullptr;
  bool m_isSubstitute = false;
  Velt::ErrorStatus m_status = Velt::Ok;
};
