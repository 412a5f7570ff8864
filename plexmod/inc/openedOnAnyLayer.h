// openedOnAnyLayer.h
//
// An object open for write, also on a locked layer, for as long as this lives: for what keeps entities in step with others,
// which is no edit by the user.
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
