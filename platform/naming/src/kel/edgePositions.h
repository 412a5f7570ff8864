// edgePositions.h
//
// Compares edges of different bodies by position. This is only for bodies in the same place; in all other cases names
// do not depend on positions.
#pragma once

#include "namingKel.h"

namespace PersSubentNaming {

constexpr double kSamePosition = 1e-5;

EdgeStartMidEndPublic positionOf(const EDGE*);
double distance(const double (&a)[3], const double (&b)[3]);
bool areSame(const EdgeStartMidEndPublic&, const EdgeStartMidEndPublic&);   // in either direction

}   // namespace PersSubentNaming
