/*
 * Tells whether a body's entities have names, gives names to those without, and matches the edges
 * of two profiles by position. An entity counts as unnamed when namesOf returns nothing for it.
 * The matching yields indices into the edge order of getProfileEdgesFromProfileBody, so a change
 * of that order changes the ids.
 */
#include "edgePositions.h"
#include "entityNames.h"

#include <algorithm>

namespace PersSubentNaming {
namespace SolidReevaluateUtils {

bool doesBodyHaveMandatoryExplicitIds(const BODY* body, bool)
{
  // With no entities to name the result is true, since none_of holds for an empty list.
  const std::vector<ENTITY*> entities = entitiesToName(body);
  return std::none_of(entities.begin(), entities.end(), [](const ENTITY* entity) { return namesOf(entity).empty(); });
}

void assignMandatoryExplicitIdsToEntitiesWithoutAny(BODY* body, uint32_t step, bool, bool, const std::set<uint32_t>*,
                                                    bool, bool, const std::set<EDGE*>*, const std::vector<EDGE*>*, bool)
{
  nameByOrder(body, step);
}

void assignGivenExplicitIdsToEntitiesWithoutAny(BODY* body, const ExplicitId& faces, const ExplicitId& others)
{
  for (ENTITY* entity : entitiesToName(body))
    if (namesOf(entity).empty())
      setNames(entity, {VxModeler::Query::isEntityFace(entity) ? faces : others});
  VxModeler::clearOrigins(body);
}

void generateProfileEdgesIds(const BODY* first, const BODY* profile, const double matrix[4][4],
                             std::vector<uint32_t>& ids)
{
  const auto positionsOf = [](const BODY* body) {
    std::vector<EDGE*> edges;
    std::vector<bool> reversed;
    KELInterface::getProfileEdgesFromProfileBody(body, edges, reversed);
    std::vector<EdgeStartMidEndPublic> positions;
    for (const EDGE* edge : edges)
      positions.push_back(positionOf(edge));
    return positions;
  };
  const auto move = [matrix](double(&point)[3]) {
    double moved[3];
    // Each row reads all three old coordinates, so the result is gathered in `moved` before the
    // point is overwritten. Column 3 holds the translation.
    for (int row = 0; row < 3; ++row)
      moved[row] = matrix[row][0] * point[0] + matrix[row][1] * point[1] + matrix[row][2] * point[2] + matrix[row][3];
    std::copy(moved, moved + 3, point);
  };

  std::vector<EdgeStartMidEndPublic> originals = positionsOf(first);
  for (EdgeStartMidEndPublic& original : originals)
  {
    move(original.start);
    move(original.mid);
    move(original.end);
  }
  ids.clear();
  for (const EdgeStartMidEndPublic& edge : positionsOf(profile))
  {
    const auto same = std::find_if(originals.begin(), originals.end(),
                                   [&edge](const EdgeStartMidEndPublic& one) { return areSame(one, edge); });
    // Without a match an edge gets its own position in the profile: the third edge gets 5 if it
    // matches originals[5], but 2 if it matches none.
    ids.push_back(static_cast<uint32_t>(same == originals.end() ? ids.size() : same - originals.begin()));
  }
}

}   // namespace SolidReevaluateUtils
}   // namespace PersSubentNaming
