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

// With fewer than two faces, or without edges. Only these need names of their own, as all faces do.
bool isFree(const EDGE*);
bool isFree(const VERTEX*);

std::vector<ENTITY*> allEntities(const BODY*);   // faces, edges, vertices, each in body order
std::vector<ENTITY*> entitiesToName(const BODY*);

// What tells the new entities of one role apart; nothing when their order has to.
constexpr uint32_t kByOrder = ~0u;
using IndexOf = std::function<uint32_t(const VxModeler::Origin&)>;

uint32_t ownIndex(const VxModeler::Origin&);
// Numbers the parents, so the name depends on them alone.
IndexOf indexByParents(PersSubentManager*, uint32_t step);

// Names what the latest operation made, and what has no name yet. Afterwards the body has forgotten that operation.
// With `addToNamed` every entity without a name of this step gets one beside those it has.
void nameFresh(BODY*, uint32_t step, const IndexOf&, bool addToNamed = false);
void nameByOrder(BODY*, uint32_t step);

void setOrigin(ENTITY*, VxModeler::Role, uint32_t index, const ExplicitIds& from = {});

}   // namespace PersSubentNaming
