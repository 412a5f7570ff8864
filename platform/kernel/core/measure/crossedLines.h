// Where the lines of a picture pass each other.
#pragma once

#include "occluders.h"

#include <GeomAdaptor_Curve.hxx>

#include <vector>

namespace kel {

// A curve in space as it looks in the picture.
struct PictureLine
{
  struct Node
  {
    double t;
    gp_Pnt2d at;
  };

  PictureLine(const View&, const GeomAdaptor_Curve&);

  gp_Pnt2d at(double t) const { return (*view)(curve.Value(t)); }
  gp_Vec2d way(double t) const;   // the derivative of `at`
  bool isPoint() const;           // seen end on

  const View* view;
  GeomAdaptor_Curve curve;
  std::vector<Node> nodes;
  Bnd_Box2d box;
};

// For each line the parameters at which another one crosses it or ends on it, and where it turns back; in no order, and
// some of them may be nothing of the kind.
std::vector<std::vector<double>> meetingsOf(const std::vector<PictureLine>&);

}   // namespace kel
