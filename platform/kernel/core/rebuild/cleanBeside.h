// Joins faces that an edit has added with the old ones they continue. Nothing else on the body is joined: borders that
// somebody imprinted stay.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>

namespace kel {

Outcome cleanBeside(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces);

// Joins faces across the given edges, where the engine can be trusted with it, and what is then in one line; nothing else.
Outcome joinOver(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges);

// Joins edges that go on in each other at these corners, where nothing else ends any more.
Outcome straightenedAt(const TopTools_MapOfShape& corners, Outcome edited);

}   // namespace kel
