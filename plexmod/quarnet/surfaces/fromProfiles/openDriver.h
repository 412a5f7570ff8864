// openDriver.h
//
// Opens the action that makes a surface, and gives access to it as a ProfileDriver (drivingAction.h) or a LoftDriver
// (loftDriver.h). The action is closed when this object is destroyed.
//
// Copies of a surface outside the drawing, such as those of a drag, can open the action of their original for read only.
#pragma once

#include "assocActionBody.h"
#include "dbOpen.h"

template<class Driver>
class OpenDriver
{
public:
  explicit OpenDriver(const VxDbObject* surface, VxDb::OpenMode mode = VxDb::kForRead)
    : m_body(mode == VxDb::kForRead || !surface->objectId().isNull()
               ? VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface, true, false)
               : VxDbObjectId(),
             mode),
      m_driver(m_body ? dynamic_cast<Driver*>(m_body->imp()) : nullptr)
  {}
  Velt::ErrorStatus status() const { return m_body && !m_driver ? Velt::InvalidInput : m_body.status(); }
  explicit operator bool() const { return m_driver != nullptr; }
  Driver* operator->() const { return m_driver; }

private:
  VxDbObjectPointer<VxDbAssocActionBody> m_body;
  Driver* m_driver;
};
