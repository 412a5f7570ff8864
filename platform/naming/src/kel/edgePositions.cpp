/*
 * Reduces an edge to its start, middle and end points and compares two such triples within
 * `kSamePosition`, whichever way the edges run.
 */
#include "edgePositions.h"

#include <cmath>

namespace PersSubentNaming {

EdgeStartMidEndPublic positionOf(const EDGE* edge)
{
  EdgeStartMidEndPublic place;
  KELInterface::getEdgeStartMidEnd(edge, place);
  return place;
}

double distance(const double (&a)[3], const double (&b)[3])
{
  return std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
}

bool areSame(const EdgeStartMidEndPublic& a, const EdgeStartMidEndPublic& b)
{
  const auto same = [](const double(&p)[3], const double(&q)[3]) { return distance(p, q) < kSamePosition; };
  // The middle must match too, because an arc and its chord share both ends.
  return same(a.mid, b.mid) &&
         ((same(a.start, b.start) && same(a.end, b.end)) || (same(a.start, b.end) && same(a.end, b.start)));
}

}   // namespace PersSubentNaming
