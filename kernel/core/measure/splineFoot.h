// The foot of a point on a spline face, for callers that ask for thousands of points.
#pragma once

#include "../shape/splineSearch.h"

#include <TopoDS_Face.hxx>

#include <optional>

namespace kel {

// Returns the nearest place on the whole surface of a face, also outside its loops. The search is prepared when a surface is asked
// for the first time, and kept for the surfaces that were asked last. Nothing if the surface is no spline or a very large one, or if the
// search does not converge.
std::optional<SplineSearch::Foot> splineFootOf(const TopoDS_Face&, const gp_Pnt&);

void clearSplineFeet();   // forgets all prepared searches

}   // namespace kel
