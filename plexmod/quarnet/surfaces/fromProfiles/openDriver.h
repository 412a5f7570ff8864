// openDriver.h
//
// The action that makes a surface, open for as long as this lives, as what surfaces know of it: a ProfileDriver
// (drivingAction.h) or a LoftDriver (loftDriver.h). Copies outside the drawing, as in a drag, read that of their original,
// and never change it.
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
