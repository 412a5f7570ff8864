// openedOnAnyLayer.h
//
// Keeps an object open for write during its lifetime, even if its layer is locked. It is meant for code that updates entities after
// a change of others, because that is no edit by the user.
#pragma once

#include "dbOpen.h"

template<class T>
class OpenedOnAnyLayer
{
public:
  explicit OpenedOnAnyLayer(const VxDbObjectId& id)
  {
    VxDbObject* opened = nullptr;
    m_status = vxdbOpenObjectOnLockedLayerForWrite(opened, id, T::desc());
    m_object = static_cast<T*>(opened);
  }
  ~OpenedOnAnyLayer()
  {
    if (m_object)
      m_object->close();
  }
  OpenedOnAnyLayer(const OpenedOnAnyLayer&) = delete;
  OpenedOnAnyLayer& operator=(const OpenedOnAnyLayer&) = delete;

  Velt::ErrorStatus status() const { return m_status; }
  explicit operator bool() const { return m_object; }
  T* object() const { return m_object; }
  T* operator->() const { return m_object; }

private:
  T* m_object = nullptr;
  Velt::ErrorStatus m_status = Velt::Ok;
};
