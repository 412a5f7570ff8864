/*
 * Copies entries from one manager to another and translates the step numbers in their names. The
 * pairs of original and clone lie in m_clones, which the methods share. cloneId adds entries with
 * their old names; prepareCloning translates these afterwards, when the pairs of entries cloned
 * later are known too.
 */
#include "namingCore.h"

#include <algorithm>

namespace PersSubentNaming {

IdCloner::IdCloner(const PersSubentManager* source, PersSubentManager* destination)
  : m_source(source), m_destination(destination)
{
  // Clones get numbers that the source never issued, so the steps on a body show whether it was remapped already.
  if (source != destination)
    destination->neverIssue(source->m_next - 1);
}

uint32_t IdCloner::cloneId(uint32_t id)
{
  const auto known = m_clones.find(id);
  if (known != m_clones.end())
    return known->second;
  const PersSubentManager::Entry* entry = m_source->find(id);
  if (!entry)
    return id;
  const uint32_t clone = m_destination->add(*entry);
  if (clone)
  {
    // prepareCloning rewrites just the entries listed here, not those of pairs entered through
    // addClonedPair alone.
    m_made.emplace_back(id, clone);
    addClonedPair(id, clone);
  }
  return clone;
}

void IdCloner::addClonedPair(uint32_t source, uint32_t clone)
{
  m_clones[source] = clone;
  m_results.insert(clone);
}

void IdCloner::prepareCloning()
{
  for (const auto& [id, clone] : m_made)
  {
    const PersSubentManager::Entry* original = m_source->find(id);
    const auto copy = m_destination->m_entries.find(clone);
    if (!original || copy == m_destination->m_entries.end())
      continue;
    // Starts from the source entry, not from the copy, so a repeated call translates no number
    // twice.
    PersSubentManager::Entry remapped = *original;
    remap(remapped);
    copy->second = std::move(remapped);
  }
}

void IdCloner::remap(PersSubentManager::Entry& entry)
{
  for (ExplicitIds& parents : entry.sources)
  {
    remap(parents);
    std::sort(parents.begin(), parents.end());
  }
  if (entry.subent.otherDatabase)
    return;
  remap(entry.subent.own);
  remap(entry.subent.context);
  remap(entry.subent.furtherContext);
  for (std::vector<ExplicitIds>* const lists :
       {&entry.subent.around, &entry.subent.neighbourOrder, &entry.subent.differences})
    for (ExplicitIds& names : *lists)
      remap(names);
}

void IdCloner::remap(ExplicitIds& names)
{
  for (ExplicitId& name : names)
    name.step = cloneOfStep(name.step);
}

uint32_t IdCloner::cloneOfStep(uint32_t step)
{
  const auto known = m_clones.find(step);
  if (known != m_clones.end())
    return known->second;
  // With mode 1, a step without a clone draws a number; recording the pair gives it the same one
  // wherever it occurs.
  if (mode != 1 || step == 0 || isFixedNumber(step))
    return step;
  const uint32_t clone = m_destination->drawNumber();
  addClonedPair(step, clone);
  return clone;
}

bool IdCloner::isRemapped(const std::vector<uint32_t>& steps) const
{
  bool allOriginals = true;
  for (uint32_t step : steps)
  {
    if (isFixedNumber(step))
      continue;
    if (!m_results.count(step))
      return false;
    allOriginals = allOriginals && m_clones.count(step);
  }
  // With 40 cloned as 90, neither fixed, {90} counts as remapped, {40} and {90, 40} do not. If all
  // steps are originals as well, or the list is empty, the answer is false.
  return !allOriginals;
}

}   // namespace PersSubentNaming
