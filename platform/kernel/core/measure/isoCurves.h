// Lines of constant parameter on a face, as far as its loops let them run.
#pragma once

#include "facePatch.h"

#include <Geom_Curve.hxx>

#include <vector>

namespace kel {

struct CurvePiece
{
  Handle(Geom_Curve) curve;
  double first, last;

  CurvePiece transformed(const gp_Trsf&) const;
};

// Where u, or else v, has this value. Pieces without length are left out.
std::vector<CurvePiece> isoPieces(const FacePatch&, bool constantU, double parameter);

// Parameters that share a face out evenly. Its borders are not among them, but where it closes one line stands there.
std::vector<double> isoParameters(const FacePatch&, bool constantU, int count);

}   // namespace kel
