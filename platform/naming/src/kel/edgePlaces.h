// edgePlaces.h
//
// Edges of different bodies compared by where they lie. Only for bodies that stand in the same place; a name never
// depends on it otherwise.
#pragma once

#include "namingKel.h"

namespace PersSubentNaming {

constexpr double kSamePlace = 1e-5;

EdgeStartMidEndPublic placeOf(const EDGE*);
double distance(const double (&a)[3], const double (&b)[3]);
bool areSame(const EdgeStartMidEndPublic&, const EdgeStartMidEndPublic&);   // run either way

}   // namespace PersSubentNaming
