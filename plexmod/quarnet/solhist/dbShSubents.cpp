#include "dbShSubents.h"

#include "kelDraw.h"

#include <algorithm>

Velt::ErrorStatus VxDbShSubents::resolve() const
{
  constexpr Int64 firstOfSteps = 0x1000000;
  const bool isOfBody =
    std::all_of(m_ids.begin(), m_ids.end(), [](const VxDbSubentId* id) { return id && id->index() < firstOfSteps; });
  return isOfBody ? Velt::Ok : Velt::InvalidInput;
}

ENTITY* VxDbShSubents::entityAt(int i) const
{
  return i >= 0 && i < count() && !resolve() ? VxModeler::BodySubentIds(m_body).kelSubentPtr(*m_ids[i]) : nullptr;
}
