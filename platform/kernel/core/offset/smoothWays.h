// In which direction each point of a smooth skin goes when the skin moves by a distance, so that no two points meet on the way.
//
// Along the normals they would meet where the skin bends more tightly than it moves. So a point heads for the nearest place
// that has half as much again from all of the skin: past a tight bend this is the same for both sides, and the bend itself
// moves to the ridge that arises. The skin pushes like a cushion and not like a wall, which leaves the directions smooth.
#pragma once

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

class SmoothWays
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
  SmoothWays(const std::vector<Piece>& skin, double distance);

  // On the side of the normals, whichever way the skin moves. It is found sooner from that of a place near by.
  gp_Vec from(const gp_Pnt& place, const gp_Vec& guess) const;

private:
  // What a piece does to points around.
  struct Push
  {
    gp_XYZ from, onwards;
    double fading;   // by the square of the distance from it
    double hiding;   // by the distance behind it
    double strength;
  };

  std::vector<Push> m_pushes;
  double m_side, m_depth;
};

}   // namespace kel
