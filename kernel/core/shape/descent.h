// Functions that look up what has become of an entity in a history, and which shapes are in a list.
#pragma once

#include "../outcome.h"

namespace kel {

using Shapes = std::vector<TopoDS_Shape>;

bool contains(const Shapes&, const TopoDS_Shape&);
Shapes without(Shapes, const Shapes& others);
Shapes commonShapes(const TopTools_MapOfShape& these, Shapes);
Shapes withAnyVertexOf(const TopTools_MapOfShape& vertices, Shapes);   // those with at least one of the vertices

// Returns what an entity of the inputs has become: the entity itself if the history has no entry for it, nothing if it is gone.
Shapes heirsOf(const Handle(BRepTools_History) &, const TopoDS_Shape& entity);

// Returns only those heirs that are in `there`. Histories also lead to entities that are gone again or belong to another part.
Shapes heirsAmong(const TopTools_MapOfShape& there, const Handle(BRepTools_History) &, const TopoDS_Shape& entity);

// Returns what all the entities have become, without duplicates.
Shapes heirsOfAll(const Handle(BRepTools_History) &, const Shapes& entities);

// `edited` is an edit of the result of `first`, which was made from `body`. Returns it with the sources of all that it has made
// replaced by the entities of `body` from which they come.
Outcome withSourcesIn(const TopoDS_Shape& body, const Outcome& first, Outcome edited);

// Returns the faces with the orientation that they have in the body, because histories lose it.
Shapes orientedAsIn(const TopoDS_Shape& body, const Shapes& faces);

// Lists the faces that an earlier step has added in `Outcome::made`, as what they have become since. Leaves out faces that are gone
// or have become part of an old one.
void carryOverMadeFaces(Outcome&, const TopoDS_Shape& before, const std::vector<Made>& added);

// Appends an edit that has made faces again which `first` had removed. If a made face has a face as its source, it is entered in
// the history as the heir of that face. The others are numbered anew for each source.
Outcome thenRestoringFaces(Outcome first, Outcome edited);

}   // namespace kel
