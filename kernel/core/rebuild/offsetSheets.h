// The offset surfaces of a body's faces. They divide space into cells, some of which form the result.
#pragma once

#include "../shape/descent.h"

#include <Geom_Surface.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Returns the part of a face's surface, or of an offset of it, that lies within `reach` of the middle of `around`. A spline surface
// is returned whole.
TopoDS_Face sheetAround(const Handle(Geom_Surface) &, const TopoDS_Face& face, const TopoDS_Shape& around,
                        double reach);

// A whole offset surface, and the faces of the body that share it.
struct OffsetSheet
{
  TopoDS_Face sheet;
  Shapes sources;
};

// How much of each surface is used: the part over its faces, or all that may come near the body.
enum class Extent { overFaces, aroundBody };

// Returns the offset surfaces of all faces, without those that vanish at this distance. Empty if a face has a spline or swept
// surface. Faces in `still` keep their surfaces.
std::vector<OffsetSheet> offsetSheetsOf(const TopoDS_Shape& body, double distance, const Shapes& still, Extent extent);

// Joins the pieces into which the cells have divided a sheet, as far as possible. `body` was put together from cells.
Outcome joinSheetPieces(Outcome body, const TopoDS_Face& sheet);

}   // namespace kel
