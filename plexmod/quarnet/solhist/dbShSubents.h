// dbShSubents.h
//
// Faces or edges of a solid that an operation is to work on, by their ids. An id may say in its top byte which step of
// the solid's history it means; all ids of a selection then mean the same one, and what is left of its parts on the solid.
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
  ENTITY* entityAt(int i) const;   // null when there is none
  int count() const { return m_ids.length(); }

private:
  const BODY* m_body;
  VxArray<VxDbSubentId*> m_ids;
  const VxDbShHistory* m_history;
};
