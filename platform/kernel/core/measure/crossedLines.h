// Where the lines of a picture pass each other.
#pragma once

#include "occluders.h"

#include <GeomAdaptor_Curve.hxx>

#include <optional>
#include <vector>

namespace kel {

// By how much a line may leave the straight pieces that stand for it, in a picture about 100 in size.
inline constexpr double kDeflection = 0.01;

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
  gp_Vec2d way(double t) const;                  // the derivative of `at`
  bool isPoint() const;                          // seen end on
  double length(double from, double to) const;   // about

  // Where the line comes next to a point, between nodes i - 1 and i. None when their straight way is farther off than that.
  std::optional<double> footOn(size_t i, const gp_Pnt2d& point, double farthest) const;

  const View* view;
  GeomAdaptor_Curve curve;
  std::vector<Node> nodes;
  // Where the line turns back, rising; each is a node. An outline does where it runs along the line of sight, a circle seen from
  // its side at both ends.
  std::vector<double> turns;
  Bnd_Box2d box;
};

// All that lie over each other, by their places.
std::vector<std::pair<size_t, size_t>> pairsMeeting(const std::vector<Bnd_Box2d>&);

// For each line the parameters at which another one crosses it or ends on it, and where it turns back; in no order, and
// some of them may be nothing of the kind.
std::vector<std::vector<double>> meetingsOf(const std::vector<PictureLine>&);

}   // namespace kel
