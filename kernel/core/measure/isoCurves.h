// Isoparametric curves of a face, trimmed by its loops.
#pragma once

#include "../shape/facePatch.h"

#include <Geom_Curve.hxx>

#include <vector>

namespace kel {

struct CurvePiece
{
  Handle(Geom_Curve) curve;
  double first, last;

  CurvePiece transformed(const gp_Trsf&) const;
};

// Returns the pieces of the curve at a constant u or v that lie within the loops. Omits pieces without length.
std::vector<CurvePiece> trimmedIsoCurve(const FacePatch&, bool constantU, double parameter);

// Returns parameters that divide the face evenly. Its bounds are not among them, except that a closed face has one
// curve there.
std::vector<double> isoParameters(const FacePatch&, bool constantU, int count);

}   // namespace kel
