// The directions in which the points of a smooth skin move when it is offset, such that no two points meet on their way.
//
// Along the normals, points would meet if the skin is curved more tightly than the distance. So each point heads for the nearest
// place that is 1.5 times the distance away from the whole skin. Past a tight bend this place is the same for both sides, and the
// bend itself moves to the ridge that arises. The skin does not keep points away like a wall but pushes them softly, so that
// directions vary smoothly.
#pragma once

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

class MoveDirections
{
public:
  // A piece of the skin that is small enough to count as flat.
  struct Piece
  {
    gp_XYZ middle;
    gp_XYZ normal;
    double area;
  };

  // The distance is positive on the side of the normals.
  MoveDirections(const std::vector<Piece>& skin, double distance);

  // Returns the direction for a point of the skin. It lies on the side of the normals, even if the skin moves the other way. The
  // search is shorter if `guess` is the direction of a point nearby.
  gp_Vec directionAt(const gp_Pnt& place, const gp_Vec& guess) const;

private:
  // How a piece pushes the points around it.
  struct Push
  {
    gp_XYZ from, onwards;
    double fading;   // loss of strength with the square of the distance from the piece
    double hiding;   // loss of strength with the distance behind the piece
    double strength;
  };

  std::vector<Push> m_pushes;
  double m_sign, m_targetDistance;
};

}   // namespace kel
