// Silhouettes: the curves along which a curved face turns away from the viewer.
//
// They are no edges of the body and depend on the view. Lines and circles are returned as such. Parts that run along an
// edge of the face are omitted, because that edge is drawn anyway.
#pragma once

#include "isoCurves.h"

namespace kel {

struct Viewer
{
  gp_Vec direction;            // to the viewer; of any length
  std::optional<gp_Pnt> eye;   // position of the viewer, in perspective views only

  gp_Vec directionFrom(const gp_Pnt& point) const { return eye ? gp_Vec(point, *eye) : direction; }
};

// Returns the silhouettes of a face, always in the same order for the same face and view.
std::vector<CurvePiece> silhouettesOf(const FacePatch&, const Viewer&);

}   // namespace kel
