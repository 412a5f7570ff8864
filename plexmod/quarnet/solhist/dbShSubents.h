// dbShSubents.h
//
// Faces or edges of a solid that an operation is to work on, by their ids. An id may say in its top byte which step of
// the solid's history it means; all ids of a selection then mean the same one. Parts of which nothing is left on the solid
// are not there.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"
#include "vxArray.h"

class BODY;
class EDGE;
class ENTITY;
class VxDbShHistory;

class QUARNET_API VxDbShSubents
{
public:
  // The body and the ids must outlive the selection. Ids without a step are those of the body.
  VxDbShSubents(const BODY* body, const VxArray<VxDbSubentId*>& ids);
  VxDbShSubents(const BODY* body, const VxDbSubentId& id);

  // Ids of steps are those of this history, which must live as long. Its operations say so themselves.
  void setHistory(const VxDbShHistory* history) { m_history = history; }
  // Or they are those of this body, which need not be in the solid.
  void setStepBody(BODY* body) { m_stepBody = body; }

  // InvalidInput when the ids do not agree, or mean a step that is no primitive.
  Velt::ErrorStatus resolve() const;
  bool hasPrimitiveIndex() const;   // the first means a step
  const BODY* solidBody() const { return m_body; }
  BODY* body() const;              // that holds the parts: the solid's, or that of the step
  ENTITY* entityAt(int i) const;   // null when there is none
  VxArray<EDGE*> edges() const;    // null in the places of those that are none
  const VxDbSubentId& idAt(int i) const { return *m_ids[i]; }
  int count() const { return m_ids.length(); }

private:
  const BODY* m_body;
  VxArray<const VxDbSubentId*> m_ids;
  const VxDbShHistory* m_history = nullptr;
  BODY* m_stepBody = nullptr;
};
