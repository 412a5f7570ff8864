/*
 * Reads and replaces the shared attribute sets of entities, and decides from them what new
 * entities inherit and which edges and vertices must stay apart. A change first saves the body for
 * rollback and then puts a new set in place of the old one, so that other holders of the old set
 * notice nothing. Inheriting hands on the set of the first parent itself where possible and merges
 * a copy otherwise.
 */
#include "attribs.h"

#include "rollback.h"
#include "topology.h"

#include <algorithm>

namespace kel {

const KelAttribs& attribsOf(const ENTITY& entity)
{
  // One common empty set, so that two entities without attributes have the same address here and
  // `differ` need not compare them.
  static const KelAttribs& none = *new KelAttribs;
  const KelAttribs* attribs = KelAccess::attribs(entity).get();
  return attribs ? *attribs : none;
}

void changeAttribs(ENTITY& entity, const KelAttribs& attribs)
{
  if (Body* body = bodyOf(&entity))
  {
    saveForRollback(*body);
    body->known.mayHaveOrigins |= attribs.origin.has_value();
  }
  KelAccess::attribs(entity) = std::make_shared<const KelAttribs>(attribs);
}

TopTools_MapOfShape entitiesToKeep(const Body& body)
{
  const auto differ = [](const ENTITY& one, const ENTITY& other) {
    const KelAttribs &a = attribsOf(one), &b = attribsOf(other);
    return &a != &b && (!a.sameLook(b) || a.numbers != b.numbers);
  };
  TopTools_MapOfShape apart;
  for (const Edge* edge : body.edges)
  {
    const std::vector<Coedge*>& uses = edge->uses;
    // Comparing with the first use is enough: if any two faces differ, one of them differs from
    // the first. Without uses, `uses[0]` is not touched.
    if (!attribsOf(*edge).mergeable || std::any_of(uses.begin(), uses.end(), [&](const Coedge* use) {
          return use->loop && uses[0]->loop && differ(*use->loop->face, *uses[0]->loop->face);
        }))
      apart.Add(edge->shape);
  }
  for (const Vertex* vertex : body.vertices)
    if (vertex->edges.size() == 2 && differ(*vertex->edges[0], *vertex->edges[1]))
      apart.Add(vertex->shape);
  return apart;
}

TopTools_MapOfShape faceDivisions(const Body& body)
{
  TopTools_MapOfShape divisions;
  for (const Edge* edge : body.edges)
    for (const auto& number : attribsOf(*edge).numbers)
      if (number.first == kFaceDivision)
        divisions.Add(edge->shape);
  if (!divisions.IsEmpty())
    divisions.Subtract(entitiesToKeep(body));
  return divisions;
}

std::shared_ptr<const KelAttribs> inherit(const std::vector<const ENTITY*>& parents, bool keepOrigin)
{
  std::vector<const KelAttribs*> sets;
  for (const ENTITY* parent : parents)
    if (const KelAttribs* set = KelAccess::attribs(*parent).get())
      sets.push_back(set);
  if (sets.empty())
    return nullptr;
  const std::shared_ptr<const KelAttribs>& first = KelAccess::attribs(*parents[0]);
  // If the first parent has no set, `first` is null. As `sets` holds no nulls, `alone` is then
  // false and `first` is not dereferenced.
  const bool alone = std::all_of(sets.begin(), sets.end(), [&](const KelAttribs* set) { return set == first.get(); });
  if (alone && (keepOrigin || !first->origin))
    return first;

  KelAttribs result = first ? *first : KelAttribs();
  for (const KelAttribs* set : sets)
  {
    if (set == first.get())
      continue;
    // A number that several parents have is added once. Equal numbers of the same parent are all kept.
    const size_t known = result.numbers.size();
    for (const auto& number : set->numbers)
      if (std::find(result.numbers.begin(), result.numbers.begin() + known, number) == result.numbers.begin() + known)
        result.numbers.push_back(number);
    for (const VxModeler::NamingId& name : set->names)
      if (std::find(result.names.begin(), result.names.end(), name) == result.names.end())
        result.names.push_back(name);
    if (!result.origin)
      result.origin = set->origin;
    if (!result.endCap)
      result.endCap = set->endCap;
    result.mergeable = result.mergeable && set->mergeable;
  }
  if (!keepOrigin)
    result.origin.reset();
  return std::make_shared<const KelAttribs>(std::move(result));
}

}   // namespace kel
