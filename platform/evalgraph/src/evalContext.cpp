/*
 * Keeps named pointers in a list that is searched by exact, case-sensitive name, and changed node
 * ids in a map.
 */
#include "evalContext.h"

#include <algorithm>
#include <cwchar>

namespace {
// A template, so that insertAt gets an iterator it can write through and getAt a const one.
template<class Pairs>
auto named(Pairs& pairs, const wchar_t* name)
{
  return std::find_if(pairs.begin(), pairs.end(),
                      [name](const auto& pair) { return std::wcscmp(pair.name(), name) == 0; });
}
}   // namespace

void VxDbEvalContext::insertAt(const VxDbEvalContextPair& pair)
{
  const auto place = named(m_pairs, pair.name());
  if (place == m_pairs.end())
    m_pairs.push_back(pair);
  else
    *place = pair;
}

Velt::ErrorStatus VxDbEvalContext::getAt(VxDbEvalContextPair& pair) const
{
  const auto found = named(m_pairs, pair.name());
  if (found == m_pairs.end())
    return Velt::NotFound;
  pair.setValue(found->value());
  return Velt::Ok;
}

VxDbEvalIdMap::~VxDbEvalIdMap() = default;

VxDbEvalNodeId VxDbImpEvalIdMap::find(VxDbEvalNodeId id) const
{
  const auto found = m_ids.find(id);
  return found == m_ids.end() ? id : found->second;
}
