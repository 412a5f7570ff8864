/*
 * Turns ids of faces and edges into entities of the kernel: of the solid, of a primitive in its
 * history, or of a step body set in its place. body(), entityAt() and edges() go through resolve()
 * first, so setHistory() or setStepBody() has to come before them when the ids name a step.
 */
#include "dbShSubents.h"

#include "dbImpShHistory.h"
#include "kelDraw.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "nodes/dbShPrimitive.h"
#include "primitiveIndex.h"

#include <algorithm>

VxDbShSubents::VxDbShSubents(const BODY* body, const VxArray<VxDbSubentId*>& ids) : m_body(body)
{
  for (const VxDbSubentId* const id : ids)
    m_ids.append(id);
}

VxDbShSubents::VxDbShSubents(const BODY* body, const VxDbSubentId& id) : m_body(body)
{
  m_ids.append(&id);
}

bool VxDbShSubents::hasPrimitiveIndex() const
{
  return !m_ids.isEmpty() && m_ids[0] && PrimitiveIndex::of(*m_ids[0]);
}

Velt::ErrorStatus VxDbShSubents::resolve() const
{
  const int step = hasPrimitiveIndex() ? PrimitiveIndex::of(*m_ids[0]) : 0;
  // Index 0 means the solid and has to agree too: indices 2, 2 and 0 give InvalidInput, as does a
  // null id. An empty selection passes.
  const bool doAgree = std::all_of(m_ids.begin(), m_ids.end(),
                                   [step](const VxDbSubentId* id) { return id && PrimitiveIndex::of(*id) == step; });
  const VxDbImpShHistory* const history = m_history ? m_history->imp() : nullptr;
  const bool isThere =
    !step || m_stepBody ||
    (history && history->openNode<VxDbShPrimitive>(history->nodeIdFromPrimitiveIndex(step), VxDb::kForRead));
  return doAgree && isThere ? Velt::Ok : Velt::InvalidInput;
}

BODY* VxDbShSubents::body() const
{
  // Ids that do not resolve lead to the body of the solid, not to null.
  const int step = m_ids.isEmpty() || resolve() ? 0 : PrimitiveIndex::of(*m_ids[0]);
  if (step && m_stepBody)
    return m_stepBody;
  return step ? reinterpret_cast<BODY*>(m_history->internalSubentPtr(idOfStep(step))) : const_cast<BODY*>(m_body);
}

ENTITY* VxDbShSubents::entityAt(int i) const
{
  if (i < 0 || i >= count() || resolve())
    return nullptr;
  if (!PrimitiveIndex::of(*m_ids[i]))
    return VxModeler::BodySubentIds(m_body).kelSubentPtr(*m_ids[i]);
  if (m_stepBody)
    return VxModeler::BodySubentIds(m_stepBody).kelSubentPtr(PrimitiveIndex::without(*m_ids[i]));
  VxArray<ENTITY*> left;
  ENTITY* const ofStep = m_history->internalSubentPtr(*m_ids[i]);
  if (ofStep)
    VxDbAssocPersSubentManager::findEntitiesInOtherBody(ofStep, m_body, left);
  // The search only tells whether the solid still has something of the part; the entity returned
  // is the one in the step.
  return left.isEmpty() ? nullptr : ofStep;
}

VxArray<EDGE*> VxDbShSubents::edges() const
{
  VxArray<EDGE*> edges;
  // A selection that does not resolve gives an empty array; otherwise null entries keep the
  // positions in line with the ids.
  for (int i = 0; !resolve() && i < count(); ++i)
  {
    ENTITY* const entity = entityAt(i);
    edges.append(VxModeler::Query::isEntityEdge(entity) ? static_cast<EDGE*>(entity) : nullptr);
  }
  return edges;
}
