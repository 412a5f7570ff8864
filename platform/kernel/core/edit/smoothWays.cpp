#include "smoothWays.h"

#include <gp_Mat.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// What a piece of the skin wants: that the point moves so far along its normal. It pulls like a spring.
struct Spring
{
  gp_XYZ normal;
  double length;
  double strength;

  double missing(const gp_XYZ& move) const { return length - normal.Dot(move); }
};

// Where springs that only push balance one that leads back to the start.
gp_XYZ balance(const std::vector<Spring>& springs)
{
  constexpr int kSteps = 30, kHalvings = 10;
  constexpr double kCalm = 1e-7;   // a step as a share of the way
  const auto tensionAt = [&](const gp_XYZ& move) {
    double sum = move.SquareModulus();
    for (const Spring& spring : springs)
      if (const double missing = spring.missing(move); missing > 0)
        sum += spring.strength * missing * missing;
    return sum;
  };
  gp_XYZ move;
  double tension = tensionAt(move);
  for (int i = 0; i < kSteps; i++)
  {
    gp_XYZ pull = move.Reversed();
    gp_Mat stiffness;
    stiffness.SetDiagonal(1, 1, 1);
    for (const Spring& spring : springs)
      if (const double missing = spring.missing(move); missing > 0)
      {
        const gp_XYZ weighted = spring.normal * spring.strength;
        pull += weighted * missing;
        stiffness += gp_Mat(weighted * spring.normal.X(), weighted * spring.normal.Y(), weighted * spring.normal.Z());
      }
    gp_XYZ step = pull * stiffness.Inverted();
    double next = tensionAt(move + step);
    for (int k = 0; k < kHalvings && next > tension; k++)
    {
      step /= 2;
      next = tensionAt(move + step);
    }
    move += step;
    tension = next;
    if (step.Modulus() <= kCalm * move.Modulus())
      break;
  }
  return move;
}

}   // namespace

SmoothWays::SmoothWays(std::vector<Piece> skin, double distance) : m_skin(std::move(skin)), m_distance(distance)
{}

gp_Vec SmoothWays::from(const gp_Pnt& place) const
{
  constexpr double kDeeper = 1.5;
  constexpr double kReach = 4;       // what lies farther away has no say
  constexpr double kBehind = 0.25;   // nor what faces another way: the far walls of a valley
  constexpr double kStrength = 10;   // of a piece as large as the square of the depth
  const double side = m_distance < 0 ? -1 : 1, depth = kDeeper * std::abs(m_distance);
  std::vector<Spring> springs;
  for (const Piece& piece : m_skin)
  {
    const gp_XYZ gap = place.XYZ() - piece.middle, onwards = piece.normal * side;
    const double size = depth + std::sqrt(piece.area), reach = kReach * size;   // those around always have one
    const double near = 1 - gap.SquareModulus() / (reach * reach), height = gap.Dot(onwards),
                 seen = 1 + std::min(0., height) / (kBehind * size);
    if (near > 0 && seen > 0)
      springs.push_back({onwards, depth - height, kStrength * near * near * seen * piece.area / (depth * depth)});
  }
  return balance(springs) * side;
}

}   // namespace kel
