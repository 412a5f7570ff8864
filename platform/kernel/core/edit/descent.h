// Where entities have gone: small questions to histories and lists of shapes.
#pragma once

#include "../outcome.h"

namespace kel {

using Shapes = std::vector<TopoDS_Shape>;

bool contains(const Shapes&, const TopoDS_Shape&);

// What an entity of the inputs has become; itself when the history does not know better. Nothing when it is gone.
Shapes heirsOf(const Handle(BRepTools_History) &, const TopoDS_Shape& entity);

// Lists faces that an edit added, each with the entity it was made from, as made; but only those that are still there and
// have not become part of an old face.
void addNewFaces(Outcome&, const TopoDS_Shape& before, const std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>>& faces);

}   // namespace kel
