#include "dbClone.h"

bool VxDbIdMapping::compute(VxDbIdPair& pair) const
{
  const auto found = m_byKey.find(pair.key());
  if (found == m_byKey.end())
    return false;
  pair = m_pairs[found->second];
  return true;
}

void VxDbIdMapping::assign(const VxDbIdPair& pair)
{
  const auto [place, isNew] = m_byKey.emplace(pair.key(), m_pairs.size());
  if (isNew)
    m_pairs.push_back(pair);
  else
    m_pairs[place->second] = pair;
}
