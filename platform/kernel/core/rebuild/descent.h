// Where entities have gone: small questions to histories and lists of shapes.
#pragma once

#include "../outcome.h"

namespace kel {

using Shapes = std::vector<TopoDS_Shape>;

bool contains(const Shapes&, const TopoDS_Shape&);
Shapes without(Shapes, const Shapes& others);
Shapes thoseIn(const TopTools_MapOfShape& there, Shapes);
Shapes withAnyOf(const TopTools_MapOfShape& corners, Shapes);   // those that have one of them

// What an entity of the inputs has become; itself when the history does not know better. Nothing when it is gone.
Shapes heirsOf(const Handle(BRepTools_History) &, const TopoDS_Shape& entity);

// Those of them that are there: histories also lead to what is gone, or belongs to another part.
Shapes heirsAmong(const TopTools_MapOfShape& there, const Handle(BRepTools_History) &, const TopoDS_Shape& entity);

// What all of them have become, each once.
Shapes heirsOfAll(const Handle(BRepTools_History) &, const Shapes& entities);

// An edit of a body in which `first` had exchanged parts for others, or made new ones: what it has made of these comes from
// the body's own.
Outcome withSourcesIn(const TopoDS_Shape& body, const Outcome& first, Outcome edited);

// Faces as they stand in the body, where their sides are known: histories forget them.
Shapes asTheyStand(const TopoDS_Shape& body, const Shapes& faces);

// Lists what an edit has added as made, followed through its history; but only faces that are still there and have not
// become part of an old one.
void addNewFaces(Outcome&, const TopoDS_Shape& before, const std::vector<Made>& added);

// An edit that makes faces again which `first` had taken away. Those have the old ones as their sources, and live on as them; the
// others are counted by theirs.
Outcome thenMadeAgain(Outcome first, Outcome edited);

}   // namespace kel
