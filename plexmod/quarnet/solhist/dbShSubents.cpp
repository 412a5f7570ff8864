#include "dbShSubents.h"

#include "dbShHistory.h"
#include "kelDraw.h"
#include "naming/dbAssocPersSubentManager.h"
#include "primitiveIndex.h"

#include <algorithm>

Velt::ErrorStatus VxDbShSubents::resolve() const
{
  const int step = m_ids.isEmpty() || !m_ids[0] ? 0 : PrimitiveIndex::of(*m_ids[0]);
  const bool doAgree = std::all_of(m_ids.begin(), m_ids.end(),
                                   [step](const VxDbSubentId* id) { return id && PrimitiveIndex::of(*id) == step; });
  return doAgree && (!step || m_history) ? Velt::Ok : Velt::InvalidInput;
}

ENTITY* VxDbShSubents::entityAt(int i) const
{
  if (i < 0 || i >= count() || resolve())
    return nullptr;
  if (!PrimitiveIndex::of(*m_ids[i]))
    return VxModeler::BodySubentIds(m_body).kelSubentPtr(*m_ids[i]);
  VxArray<ENTITY*> left;
  if (const ENTITY* const ofStep = m_history->internalSubentPtr(*m_ids[i]))
    VxDbAssocPersSubentManager::findEntitiesInOtherBody(ofStep, m_body, left);
  return left.isEmpty() ? nullptr : left[0];
}
