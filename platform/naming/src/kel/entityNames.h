// entityNames.h
//
// Reads and writes the names of single entities, and names those that an operation has made.
#pragma once

#include "kelAttribs.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <functional>

namespace PersSubentNaming {

ExplicitIds namesOf(const ENTITY*);
void setNames(ENTITY*, const ExplicitIds&);
bool isOfCorner(const ExplicitId&);      // name of a profile corner, on the two sides that meet there
bool isOfEnd(const ExplicitId&);         // name of the free end of an open profile, on the border swept from it
bool isOfInputEdge(const ExplicitId&);   // name of a border by the edge of the input wire on which it lies
bool areByOrder(const ExplicitIds&);     // true if the names consist of a step and a running number only
// Turn the name of a profile's free end into that of a corner, and back. A profile may be continued beyond its end, or end at a
// former corner.
ExplicitId cornerForEnd(ExplicitId);
ExplicitId endForCorner(ExplicitId);

// True for an edge with fewer than two faces, or a vertex without edges. These need names of their own, as all faces do.
bool isFree(const EDGE*);
bool isFree(const VERTEX*);
// True if an edge lies between two pieces of one face, as imprinting leaves them. It needs a name of its own too, because the faces
// have the same names at all such edges.
bool areOfOneFace(const ExplicitIds& oneSide, const ExplicitIds& otherSide);

std::vector<ENTITY*> allEntities(const BODY*);   // faces, edges, vertices, each in body order
std::vector<ENTITY*> entitiesToName(const BODY*);

// The numbers that tell the new entities of one role apart. An entity gets a name for each item of the list; if the list is empty,
// it is named by its order in the body.
struct NameNumbers
{
  uint32_t index, part;
};
using Numbering = std::function<std::vector<NameNumbers>(const VxModeler::Origin&)>;

std::vector<NameNumbers> ownNumbers(const VxModeler::Origin&);
// Names an entity only after its parents: the manager numbers the list of their names. Names marked by `asContext` merely
// distinguish parents with the same identity. So the entity gets a second name without them, which it shares with the entities that
// were made from the other such parents. The names of profile corners give a further name.
Numbering numberByParents(PersSubentManager*, uint32_t step);
ExplicitId asContext(ExplicitId);
// Marks a name in a list of parents as another name of the parent before it. A side that was joined from two has the names of both,
// and what is made of its edges is named after each of them.
ExplicitId asFurtherName(ExplicitId);

// Names what the latest operation made, and what has no name yet. Then removes the origins that the operation left on the body.
// With `addToNamed` every entity that has no name of this step gets one in addition to those it has.
void nameNewEntities(BODY*, uint32_t step, const Numbering&, bool addToNamed = false);
void nameByOrder(BODY*, uint32_t step);

void setOrigin(ENTITY*, VxModeler::Role, uint32_t index, const ExplicitIds& from = {});

}   // namespace PersSubentNaming
