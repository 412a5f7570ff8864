// Whether two bodies are the same thing in the same place, however each came to be: by the extents, middles and places of
// their faces, edges and vertices, not by how the engine describes them.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

bool areAlike(const TopoDS_Shape& one, const TopoDS_Shape& other);

}   // namespace kel
