// dbShSubents.h
//
// A selection of faces or edges of a solid, by their ids, on which an operation is to work. The ids may refer to a step of the
// solid's history, whose index is then in their top byte; it must be the same for all of them. Parts of a step of which nothing is
// left on the solid count as missing.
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
  // Body and ids must outlive the selection. Ids without the index of a step refer to the body.
  VxDbShSubents(const BODY* body, const VxArray<VxDbSubentId*>& ids);
  VxDbShSubents(const BODY* body, const VxDbSubentId& id);

  // Sets the history to whose steps the ids refer. It must outlive the selection. Operations of a history call this themselves.
  void setHistory(const VxDbShHistory* history) { m_history = history; }
  // Makes ids of a step refer to this body instead. Its parts need not be left on the solid.
  void setStepBody(BODY* body) { m_stepBody = body; }

  // InvalidInput if the ids refer to different steps, or to one that is not a primitive.
  Velt::ErrorStatus resolve() const;
  bool hasPrimitiveIndex() const;   // the first id refers to a step
  const BODY* solidBody() const { return m_body; }
  BODY* body() const;              // the one that contains the parts: that of the solid or of the step
  ENTITY* entityAt(int i) const;   // null when there is none
  VxArray<EDGE*> edges() const;    // null for parts that are not edges
  const VxDbSubentId& idAt(int i) const { return *m_ids[i]; }
  int count() const { return m_ids.length(); }

private:
  const BODY* m_body;
  VxArray<const VxDbSubentId*> m_ids;
  const VxDbShHistory* m_history = nullptr;
  BODY* m_stepBody = nullptr;
};
