// Comparison of two bodies: whether they have the same form in the same place, however each was made. What counts are the sizes and
// centres of their faces, edges and vertices, not the engine's description of them.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

bool haveSameGeometry(const TopoDS_Shape& one, const TopoDS_Shape& other);

}   // namespace kel
