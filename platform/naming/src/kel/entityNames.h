// entityNames.h
//
// Names of single entities, and how an operation's new ones get theirs.
#pragma once

#include "kelAttribs.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <functional>

namespace PersSubentNaming {

ExplicitIds namesOf(const ENTITY*);
void setNames(ENTITY*, const ExplicitIds&);
bool isOfCorner(const ExplicitId&);    // the name of a profile's corner on the two sides that meet there
bool isOfEnd(const ExplicitId&);       // that of the end of an open profile on the edge that begins there
bool isOfSide(const ExplicitId&);      // that of a border on one side of the line around a flat surface
bool areByOrder(const ExplicitIds&);   // nothing but a step and a number
// One as the other: a line may go on beyond its end, or end at what was a corner.
ExplicitId cornerForEnd(ExplicitId);
ExplicitId endForCorner(ExplicitId);

// With fewer than two faces, or without edges. These need names of their own, as all faces do.
bool isFree(const EDGE*);
bool isFree(const VERTEX*);
// So does an edge within what was one face, as imprints leave them: the names beside it are those of any other such edge.
bool areOfOneFace(const ExplicitIds& oneSide, const ExplicitIds& otherSide);

std::vector<ENTITY*> allEntities(const BODY*);   // faces, edges, vertices, each in body order
std::vector<ENTITY*> entitiesToName(const BODY*);

// What tells the new entities of one role apart, one place for each name; nothing when their order has to.
struct Place
{
  uint32_t index, part;
};
using Places = std::function<std::vector<Place>(const VxModeler::Origin&)>;

std::vector<Place> ownPlace(const VxModeler::Origin&);
// Numbers the parents, so the name depends on them alone. What `asContext` returned tells parents with the same identity
// apart: then there is a name for this very parent and one for all of them. So is there for the corner of a profile.
Places placeByParents(PersSubentManager*, uint32_t step);
ExplicitId asContext(ExplicitId);
// A side that was joined of two has the names of both, and so has what is made of its edges: this is one more name of the
// parent before it.
ExplicitId asFurtherName(ExplicitId);

// Names what the latest operation made, and what has no name yet. Afterwards the body has forgotten that operation.
// With `addToNamed` every entity without a name of this step gets one beside those it has.
void nameFresh(BODY*, uint32_t step, const Places&, bool addToNamed = false);
void nameByOrder(BODY*, uint32_t step);

void setOrigin(ENTITY*, VxModeler::Role, uint32_t index, const ExplicitIds& from = {});

}   // namespace PersSubentNaming
