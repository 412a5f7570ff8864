// openedDrivingAction.h
//
// Opens the action that makes a surface, and gives access to it as a ProfileDrivingAction (drivingAction.h) or a
// LoftDrivingAction (loftDrivingAction.h). The action is closed when this object is destroyed.
//
// Copies of a surface outside the drawing, such as those of a drag, can open the action of their original for read only.
#pragma once

#include "assocActionBody.h"
#include "dbOpen.h"

template<class Action>
class OpenedDrivingAction
{
public:
  explicit OpenedDrivingAction(const VxDbObject* surface, VxDb::OpenMode mode = VxDb::kForRead)
    : m_body(mode == VxDb::kForRead || !surface->objectId().isNull()
               ? VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface, true, false)
               : VxDbObjectId(),
             mode),
      m_action(m_body ? dynamic_cast<Action*>(m_body->imp()) : nullptr)
  {}
  Velt::ErrorStatus status() const { return m_body && !m_action ? Velt::InvalidInput : m_body.status(); }
  explicit operator bool() const { return m_action != nullptr; }
  Action* operator->() const { return m_action; }

private:
  VxDbObjectPointer<VxDbAssocActionBody> m_body;
  Action* m_action;
};
