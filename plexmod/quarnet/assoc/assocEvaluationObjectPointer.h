// assocEvaluationObjectPointer.h
//
// Opens an object for an action that is being evaluated: the object of the drawing, or during a drag its substitute. A
// substitute has neither id nor database, so ask the drawing's object for those.
#pragma once

#include "assocObjectInUse.h"

template<class T>
class VxDbAssocEvaluationObjectPointer
{
public:
  explicit VxDbAssocEvaluationObjectPointer(const VxDbObjectId& id, VxDb::OpenMode mode = VxDb::kForRead)
    : m_inUse(id, mode, T::desc())
  {}

  Velt::ErrorStatus status() const { return m_inUse.status(); }   // Velt::WrongClass for a substitute of another class
  T* object() const { return static_cast<T*>(m_inUse.object()); }
  T* operator->() const { return object(); }
  explicit operator bool() const { return object() != nullptr; }

private:
  VxDbAssocObjectInUse m_inUse;
};
