// openLoftDriver.h
//
// The way from a lofted surface to the action that drives it.
#pragma once

#include "assocActionBody.h"
#include "dbOpen.h"
#include "loftDriver.h"

// The action's body, open for as long as this lives; false without one.
class OpenLoftDriver
{
public:
  explicit OpenLoftDriver(const VxDbObject* surface, VxDb::OpenMode mode = VxDb::kForRead)
    : m_body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface, true, false), mode),
      m_driver(m_body ? dynamic_cast<LoftDriver*>(m_body->imp()) : nullptr)
  {}
  Velt::ErrorStatus status() const { return m_body && !m_driver ? Velt::InvalidInput : m_body.status(); }
  explicit operator bool() const { return m_driver != nullptr; }
  LoftDriver* operator->() const { return m_driver; }

private:
  VxDbObjectPointer<VxDbAssocActionBody> m_body;
  LoftDriver* m_driver;
};
