// The surfaces on which a body's faces may lie once they have moved along their normals. They divide the space into cells, of
// which some make the result.
#pragma once

#include "descent.h"

#include <Geom_Surface.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Of a face's surface, or of one at a distance from it, as much as lies within reach of the middle of a shape. All of a free form.
TopoDS_Face wholeSheet(const Handle(Geom_Surface) &, const TopoDS_Face& face, const TopoDS_Shape& around, double reach);

// A whole surface at the distance, and the faces that have it in common.
struct Ground
{
  TopoDS_Face sheet;
  Shapes sources;
};

// How much of each surface: what lies over its faces, or all that may come near the body.
enum class Extent { near, whole };

// The surface of every face at the distance; those of faces on one surface together. Empty where a face has none. Faces in
// `still` stay where they are.
std::vector<Ground> groundsOf(const TopoDS_Shape& body, double distance, const Shapes& still, Extent extent);

// What the cells were put together to, with the pieces of the sheet in one again, as far as possible.
Outcome joined(Outcome body, const TopoDS_Face& sheet);

}   // namespace kel
