// The lines along which a curved face turns away from the viewer.
//
// They are no edges of the body and depend on the view. Straight lines and circles come out as such. What runs along an
// edge of the face is left out, for the edge shows it.
#pragma once

#include "isoCurves.h"

namespace kel {

struct Sight
{
  gp_Vec direction;            // to the viewer; of any length
  std::optional<gp_Pnt> eye;   // with perspective

  gp_Vec from(const gp_Pnt& point) const { return eye ? gp_Vec(point, *eye) : direction; }
};

// Always in the same order for the same face and view.
std::vector<CurvePiece> silhouettesOf(const FacePatch&, const Sight&);

}   // namespace kel
