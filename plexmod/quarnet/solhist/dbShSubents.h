// dbShSubents.h
//
// Faces or edges of a solid that an operation is to work on, by their ids. An id may say in its top byte which step of
// the solid's history it means; all ids of a selection then mean the same one. Parts of which nothing is left on the solid
// are not there.
#pragma once

#include "dbTypes.h"
#include "vxArray.h"

class BODY;
class ENTITY;
class VxDbShHistory;

class VxDbShSubents
{
public:
  // The body, the ids and the history must outlive the selection. Ids without a step are those of the body.
  VxDbShSubents(const BODY* body, const VxArray<VxDbSubentId*>& ids, const VxDbShHistory* history = nullptr)
    : m_body(body), m_ids(ids), m_history(history)
  {}

  // 3 when the ids do not agree, or mean a step and there is no history to ask.
  Velt::ErrorStatus resolve() const;
  BODY* body() const;              // that holds the parts: the solid's, or that of the step
  ENTITY* entityAt(int i) const;   // null when there is none
  int count() const { return m_ids.length(); }

private:
  const BODY* m_body;
  VxArray<VxDbSubentId*> m_ids;
  const VxDbShHistory* m_history;
};
