// Closes what the triangulation of a face leaves open.
//
// Where two borders of a face leave a point in nearly the same direction, their chords cross, and the engine drops the
// triangles there, or all of them when the face is no more than that. The gap is thinner than the facets are exact: any
// triangles between its corners fill it, and without them the body would not be closed.
#pragma once

#include "facets.h"

#include <utility>
#include <vector>

namespace kel {

// `border` are the sides that the triangles of the face must have to fit its neighbours, in their direction. A point that
// the face lacks gets its place on the surface.
void closeGaps(FaceFacets& facets, const std::vector<std::pair<int, int>>& border, const std::vector<gp_Pnt>& points,
               const TopoDS_Face& face);

}   // namespace kel
