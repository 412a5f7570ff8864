#include "moveDirections.h"

#include <gp_Mat.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The force of a piece of the skin on a point: a spring that pushes until the point has moved by `length` along the
// normal of the piece.
struct Spring
{
  gp_XYZ normal;
  double length;
  double strength;
};

// The energy, the force and the stiffness at a point that has moved. Springs of the skin only push, and another one
// pulls the point back to its start.
struct Load
{
  double tension;
  gp_XYZ pull;
  gp_Mat stiffness;

  Load(const std::vector<Spring>& springs, const gp_XYZ& move) : tension(move.SquareModulus()), pull(move.Reversed())
  {
    double xx = 1, yy = 1, zz = 1, xy = 0, xz = 0, yz = 0;
    for (const auto& [normal, length, strength] : springs)
      if (const double missing = length - normal.Dot(move); missing > 0)
      {
        const gp_XYZ weighted = normal * strength;
        tension += strength * missing * missing;
        pull += weighted * missing;
        xx += weighted.X() * normal.X();
        yy += weighted.Y() * normal.Y();
        zz += weighted.Z() * normal.Z();
        xy += weighted.X() * normal.Y();
        xz += weighted.X() * normal.Z();
        yz += weighted.Y() * normal.Z();
      }
    stiffness = gp_Mat(xx, xy, xz, xy, yy, yz, xz, yz, zz);
  }
};

// Returns the move at which all springs are in balance. There is only one, so it does not depend on the guess.
gp_XYZ balance(const std::vector<Spring>& springs, const gp_XYZ& guess)
{
  constexpr int kSteps = 30, kHalvings = 10;
  constexpr double kCalm = 1e-7;   // length of the last step, as a share of the move
  gp_XYZ move = guess;
  Load load(springs, move);
  for (int i = 0; i < kSteps; ++i)
  {
    gp_XYZ step = load.pull * load.stiffness.Inverted();
    Load next(springs, move + step);
    for (int k = 0; k < kHalvings && next.tension > load.tension; ++k)
    {
      step /= 2;
      next = Load(springs, move + step);
    }
    move += step;
    load = next;
    if (step.Modulus() <= kCalm * move.Modulus())
      break;
  }
  return move;
}

}   // namespace

MoveDirections::MoveDirections(const std::vector<Piece>& skin, double distance) : m_sign(distance < 0 ? -1 : 1)
{
  constexpr double kDeeper = 1.5;
  constexpr double kReach = 4;       // in units of `size`; pieces farther away do not push
  constexpr double kBehind = 0.25;   // likewise; pieces do not push points that lie farther behind them
  constexpr double kStrength = 10;   // of a piece whose area is the square of m_targetDistance
  m_targetDistance = kDeeper * std::abs(distance);
  for (const Piece& piece : skin)
  {
    // The size of the piece is included, so that points beside a large piece are always within its reach.
    const double size = m_targetDistance + std::sqrt(piece.area), reach = kReach * size;
    m_pushes.push_back({piece.middle, piece.normal * m_sign, 1 / (reach * reach), 1 / (kBehind * size),
                        kStrength * piece.area / (m_targetDistance * m_targetDistance)});
  }
}

gp_Vec MoveDirections::directionAt(const gp_Pnt& place, const gp_Vec& guess) const
{
  std::vector<Spring> springs;
  springs.reserve(m_pushes.size());
  for (const Push& push : m_pushes)
  {
    const gp_XYZ gap = place.XYZ() - push.from;
    const double near = 1 - gap.SquareModulus() * push.fading, height = gap.Dot(push.onwards),
                 seen = 1 + std::min(0., height) * push.hiding;
    if (near > 0 && seen > 0)
      springs.push_back({push.onwards, m_targetDistance - height, push.strength * near * near * seen});
  }
  return balance(springs, guess.XYZ() * m_sign) * m_sign;
}

}   // namespace kel
