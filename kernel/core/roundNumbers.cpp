/*
 * Finds a scale at which the lengths of bodies become round, and rounds the numbers of points,
 * directions, motions, curves and surfaces. For the scale, lengths are gathered from vertices and
 * circles, a common unit is sought among them, and the factor turns this unit into a power of two.
 * All rounding ends in toStep: lengths get there through of(double), the components of directions
 * through ofShare, which has narrower limits. Surfaces and space curves are changed in place,
 * while a pcurve is copied and needs its surface to tell lengths from angles.
 */
#include "roundNumbers.h"

#include "shape/shapes.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Hyperbola.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_Parabola.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Line.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopoDS.hxx>
#include <gp_GTrsf2d.hxx>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace kel {

namespace {

// About 2.9e-11. This step and the angular one of about 2.3e-13 both divide kRoundStep evenly, so
// a round number also lies on either grid.
constexpr double kGrid = 0x1p-35;
constexpr double kAngularGrid = 0x1p-42;   // less than the engine's tolerance for parallel directions

// The distance between round numbers. A million units away from the origin, the rounding error of coordinates is larger than a step
// of the grid, but small enough to find the round number again.
constexpr double kRoundStep = 0x1p-12;
constexpr double kFarTurn = 1e-10;   // error of the directions of faces that were drawn through vertices so far away

// Rounds a value to a multiple of the step. Fractions are not rounded up from one half on, but from slightly more: numbers that
// were rounded before and scaled since lie at simple fractions of a step, often just in the middle, where their last digit would
// decide. The sign is left out, so reversed and mirrored geometry gets the same numbers.
double toStep(double value, double step)
{
  // Sets the fraction from which values go up to 0.4629: 2.47 steps become 3 and 2.46 become 2. A
  // value near 2.5 steps is well clear of that limit, so noise in its last digit cannot change the
  // result.
  constexpr double kNoSimpleFraction = 0.5371;
  return std::copysign(step * std::floor(std::abs(value) / step + kNoSimpleFraction), value) + 0.0;   // without -0
}

// Returns the smallest denominator of a fraction that equals the value up to rounding errors. 0 if there is none.
long denominatorOf(double value)
{
  constexpr long kLargest = 2000;
  constexpr double kExact = 1e-10;
  long before = 1, now = 0;   // denominators of the continued fraction
  // Ends once the next term is so large that the denominator would exceed the limit too. A value
  // of 2000 or more therefore gives 0 at once, even if it is whole.
  for (double rest = value; rest < kLargest;)
  {
    const double whole = std::floor(rest);
    // Each new denominator is the term times the last one plus the one before. For 2.75 the terms
    // 2, 1 and 3 give the denominators 1, 1 and 4, and 11 / 4 fits, so the result is 4.
    before = std::exchange(now, long(whole) * now + before);
    if (now > kLargest)
      return 0;
    if (std::abs(value - std::round(value * double(now)) / double(now)) < kExact)
      return now;
    rest = 1 / (rest - whole);
  }
  return 0;
}

// Returns the coordinates of vertices and the radii of circles that are larger than `least`, the largest first.
std::vector<double> lengthsOf(const std::vector<TopoDS_Shape>& bodies, double least)
{
  constexpr size_t kEnough = 300;   // vertices or edges, to recognise how a body was drawn
  std::vector<double> lengths;
  const auto add = [&](double length) {
    if (std::abs(length) > least)
      lengths.push_back(std::abs(length));
  };
  for (const TopoDS_Shape& body : bodies)
  {
    const std::vector<TopoDS_Shape> corners = entitiesOf(body, TopAbs_VERTEX), edges = entitiesOf(body, TopAbs_EDGE);
    // The stride limits the work on large bodies: 1000 corners are visited in steps of 4, which
    // makes 250. No body adds more than 300 corners.
    for (size_t i = 0; i < corners.size(); i += 1 + corners.size() / kEnough)
    {
      const gp_Pnt corner = BRep_Tool::Pnt(TopoDS::Vertex(corners[i]));
      add(corner.X());
      add(corner.Y());
      add(corner.Z());
    }
    // Degenerated edges are left out because they have no curve in space that could be asked for a
    // radius.
    for (size_t i = 0; i < edges.size(); i += 1 + edges.size() / kEnough)
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edges[i])))
        if (const BRepAdaptor_Curve curve(TopoDS::Edge(edges[i])); curve.GetType() == GeomAbs_Circle)
          add(curve.Circle().Radius());
  }
  std::sort(lengths.begin(), lengths.end(), std::greater<>());
  return lengths;
}

// Returns a length of which most of the others are multiples. If there is none, returns the longest one.
double unitOf(const std::vector<double>& lengths)
{
  constexpr int kTries = 8;
  constexpr long kLargestCommon = 100000;
  // Needs at least one length, and the largest first. The longest one remains the unit if no
  // candidate does better.
  double unit = lengths.front();
  // A candidate must be related to more than a third of the lengths, itself included, before it is
  // accepted.
  size_t most = lengths.size() / 3, last = 0;
  for (size_t i = 0, tries = 0; i < lengths.size() && tries < kTries; ++i)
  {
    // Skips lengths that nearly equal the last candidate. Otherwise the many equal coordinates of
    // a box would use up the tries.
    if (i > 0 && lengths[last] - lengths[i] < kSameShare * lengths.front())
      continue;
    last = i;
    ++tries;
    size_t count = 0;
    long common = 1;
    for (const double length : lengths)
      if (const long own = denominatorOf(length / lengths[i]))
      {
        ++count;
        // A denominator that would push the common multiple over the limit is passed over, though
        // its length still counts. For the lengths 30, 20 and 15 the first candidate finds the
        // denominators 1, 3 and 2, so the unit becomes 30 / 6 = 5.
        if (const long wider = std::lcm(common, own); wider <= kLargestCommon)
          common = wider;
      }
    // On a tie the earlier and therefore longer candidate stays.
    if (count > most)
    {
      most = count;
      unit = lengths[i] / double(common);
    }
  }
  return unit;
}

// Normalises a direction until this no longer changes it. Every direction that is made from numbers is normalised, which can change
// the last bit again.
gp_Dir steady(gp_Dir direction)
{
  constexpr int kEnough = 4;
  for (int i = 0; i < kEnough; ++i)
    direction = gp_Dir(direction.XYZ());
  return direction;
}

}   // namespace

double growthToRoundNumbers(const std::vector<TopoDS_Shape>& bodies, double good)
{
  double smallest = INFINITY, largest = 0;
  for (const TopoDS_Shape& body : bodies)
    if (const Bnd_Box box = boxOf(body); !box.IsOpen() && hasEntities(body, TopAbs_EDGE))
    {
      smallest = std::min(smallest, std::sqrt(box.SquareExtent()));
      largest = std::max(largest, std::sqrt(box.SquareExtent()));
    }
  // No body had both edges and a bounded box with some extent, so the scale is left alone.
  if (largest <= 0)
    return 1;
  // The geometric mean puts the smallest and the largest body at equal ratios from the middle:
  // diagonals of 10 and 1000 give 100.
  const double size = std::sqrt(smallest * largest);
  const std::vector<double> lengths = lengthsOf(bodies, kSameShare * size);
  const double unit = lengths.empty() ? size : unitOf(lengths);
  // A unit that is a power of two has multiples, halves and quarters that are exact in binary.
  // With good = 100, size = 30 and unit = 5, the exponent is round(log2(16.67)) = 4 and the factor
  // 16 / 5 = 3.2, so lengths of 30 and 7.5 become 96 and 24. Rounding the exponent costs at most a
  // factor of the square root of two in size.
  return std::exp2(std::round(std::log2(good * unit / size))) / unit;
}

// The round number is tried first in both modes, so 5.000000001 becomes 5 with or without the
// grid. A value such as 5.0001 is not near one: it moves to the grid by less than 3e-11, or stays
// as it is if there is no grid.
double RoundNumbers::of(double length) const
{
  const double round = toStep(length, kRoundStep);
  return std::abs(round - length) < kNoise ? round : m_hasGrid ? toStep(length, kGrid) : length;
}

// Multiples of kRoundStep include 0, 0.5 and 1. A cosine of 1 - 3e-11 becomes 1 with the grid,
// being within kFarTurn, but stays unchanged without it, where only about 2.3e-13 is forgiven.
double RoundNumbers::ofShare(double value) const
{
  const double round = toStep(value, kRoundStep), away = std::abs(round - value);
  if (m_hasGrid)
    return away < kFarTurn ? round : toStep(value, kAngularGrid);
  return away < kAngularGrid ? round : value;
}

gp_Ax3 RoundNumbers::ofAxes(const gp_Ax3& given) const
{
  gp_Ax3 axes(of(given.Location().XYZ()), of(given.Direction()), of(given.XDirection()));
  // The constructor makes X perpendicular to the main direction again, which rounding may have
  // upset, and its result is right-handed. Without this step a mirrored surface would lose its
  // left-handed axes.
  if (!given.Direct())
    axes.YReverse();
  return axes;
}

gp_XYZ RoundNumbers::of(const gp_XYZ& place) const
{
  return {of(place.X()), of(place.Y()), of(place.Z())};
}

// Rounding each component by itself changes the length of the vector, so it is normalised
// afterwards. It cannot become zero, because a unit vector has a component of at least 0.577 in
// size.
gp_Dir RoundNumbers::of(const gp_Dir& direction) const
{
  return steady({ofShare(direction.X()), ofShare(direction.Y()), ofShare(direction.Z())});
}

gp_Ax1 RoundNumbers::of(const gp_Ax1& axis) const
{
  return {of(axis.Location().XYZ()), of(axis.Direction())};
}

// The first three columns hold the turning, mirroring and scaling, and the fourth the shift, which
// alone is rounded as a length.
gp_Trsf RoundNumbers::of(const gp_Trsf& motion) const
{
  double values[3][4];
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column)
    {
      const double value = motion.Value(row + 1, column + 1);
      values[row][column] = column < 3 ? ofShare(value) : of(value);
    }
  gp_Trsf result;
  // SetValues takes the scale from the determinant and makes the matrix orthogonal again, so the
  // rounded entries need not form an exact rotation.
  result.SetValues(values[0][0], values[0][1], values[0][2], values[0][3], values[1][0], values[1][1], values[1][2],
                   values[1][3], values[2][0], values[2][1], values[2][2], values[2][3]);
  return result;
}

// Trimming bounds, knots, weights and the angle of a cone keep their values. A kind that has no
// branch here, such as an offset surface, is left unchanged.
void RoundNumbers::apply(const Handle(Geom_Surface) & surface) const
{
  // Comes before the radii because it also serves planes, and because the torus branch reads the
  // rounded position again.
  if (const auto simple = Handle(Geom_ElementarySurface)::DownCast(surface); !simple.IsNull())
    simple->SetPosition(ofAxes(simple->Position()));
  if (const auto cylinder = Handle(Geom_CylindricalSurface)::DownCast(surface); !cylinder.IsNull())
    cylinder->SetRadius(of(cylinder->Radius()));
  else if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface); !cone.IsNull())
    cone->SetRadius(of(cone->RefRadius()));
  else if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(surface); !sphere.IsNull())
    sphere->SetRadius(of(sphere->Radius()));
  else if (const auto torus = Handle(Geom_ToroidalSurface)::DownCast(surface); !torus.IsNull())
    torus->SetTorus({torus->Position(), of(torus->MajorRadius()), of(torus->MinorRadius())});
  else if (const auto drawn = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface); !drawn.IsNull())
  {
    const Handle(Geom_Curve) basis = drawn->BasisCurve();
    apply(basis);
    drawn->SetBasisCurve(basis);
    drawn->SetDirection(of(drawn->Direction()));
  }
  else if (const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface); !turned.IsNull())
  {
    const Handle(Geom_Curve) basis = turned->BasisCurve();
    apply(basis);
    turned->SetBasisCurve(basis);
    turned->SetAxis(of(turned->Axis()));
  }
  else if (const auto part = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface); !part.IsNull())
    apply(part->BasisSurface());
  else if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface); !spline.IsNull())
    for (int i = 1; i <= spline->NbUPoles(); ++i)
      for (int k = 1; k <= spline->NbVPoles(); ++k)
        spline->SetPole(i, k, of(spline->Pole(i, k).XYZ()));
}

// A trimmed curve hands the work on to its basis and keeps its end parameters. Splines keep their
// knots and weights, and kinds without a branch, such as Bezier curves, stay as they are.
void RoundNumbers::apply(const Handle(Geom_Curve) & curve) const
{
  if (const auto line = Handle(Geom_Line)::DownCast(curve); !line.IsNull())
    line->SetPosition(of(line->Position()));
  else if (const auto conic = Handle(Geom_Conic)::DownCast(curve); !conic.IsNull())
  {
    // The ellipse below gets both radii in one call, since its single setters check each new
    // radius against the other one.
    const gp_Ax3 axes = ofAxes(conic->Position());
    conic->SetPosition(axes.Ax2());
    if (const auto circle = Handle(Geom_Circle)::DownCast(curve); !circle.IsNull())
      circle->SetRadius(of(circle->Radius()));
    else if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(curve); !ellipse.IsNull())
      ellipse->SetElips({axes.Ax2(), of(ellipse->MajorRadius()), of(ellipse->MinorRadius())});
    else if (const auto hyperbola = Handle(Geom_Hyperbola)::DownCast(curve); !hyperbola.IsNull())
      hyperbola->SetHypr({axes.Ax2(), of(hyperbola->MajorRadius()), of(hyperbola->MinorRadius())});
    else if (const auto parabola = Handle(Geom_Parabola)::DownCast(curve); !parabola.IsNull())
      parabola->SetFocal(of(parabola->Focal()));
  }
  else if (const auto part = Handle(Geom_TrimmedCurve)::DownCast(curve); !part.IsNull())
    apply(part->BasisCurve());
  else if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve); !spline.IsNull())
    for (int i = 1; i <= spline->NbPoles(); ++i)
      spline->SetPole(i, of(spline->Pole(i).XYZ()));
}

Handle(Geom2d_Curve) RoundNumbers::of(const Handle(Geom2d_Curve) & curve, const Geom_Surface& surface) const
{
  // Doubling the space shows which parameters are lengths, because only these grow with it. A
  // plane reports 2 and 2, a cylinder 1 for the angle and 2 for the height, so the point (1.2345,
  // 5.000000001) on a cylinder becomes (1.2345, 5).
  gp_Trsf twice;
  twice.SetScaleFactor(2);
  const gp_GTrsf2d growth = surface.ParametricTransformation(twice);
  const bool isLength[] = {growth.Value(1, 1) != 1, growth.Value(2, 2) != 1};
  const auto roundedPoint = [&](const gp_Pnt2d& point) {
    return gp_Pnt2d(isLength[0] ? of(point.X()) : point.X(), isLength[1] ? of(point.Y()) : point.Y());
  };
  // Both components are rounded as shares, whatever the two parameters mean.
  const auto roundedFlat = [&](const gp_Dir2d& direction) {
    return gp_Dir2d(ofShare(direction.X()), ofShare(direction.Y()));
  };
  // The second direction carries the sense of rotation, so a clockwise curve stays clockwise.
  const auto roundedAxes = [&](const gp_Ax22d& axes) {
    return gp_Ax22d(roundedPoint(axes.Location()), roundedFlat(axes.XDirection()), roundedFlat(axes.YDirection()));
  };
  // The copy leaves the given pcurve as it was for others that refer to it. A trimmed pcurve
  // matches no branch below and comes back as a plain copy.
  const Handle(Geom2d_Curve) result = Handle(Geom2d_Curve)::DownCast(curve->Copy());
  if (const auto line = Handle(Geom2d_Line)::DownCast(result); !line.IsNull())
    line->SetPosition({roundedPoint(line->Location()), roundedFlat(line->Direction())});
  else if (const auto circle = Handle(Geom2d_Circle)::DownCast(result); !circle.IsNull())
    circle->SetCirc2d({roundedAxes(circle->Position()), of(circle->Radius())});
  else if (const auto ellipse = Handle(Geom2d_Ellipse)::DownCast(result); !ellipse.IsNull())
    ellipse->SetElips2d({roundedAxes(ellipse->Position()), of(ellipse->MajorRadius()), of(ellipse->MinorRadius())});
  else if (const auto hyperbola = Handle(Geom2d_Hyperbola)::DownCast(result); !hyperbola.IsNull())
    hyperbola->SetHypr2d(
      {roundedAxes(hyperbola->Position()), of(hyperbola->MajorRadius()), of(hyperbola->MinorRadius())});
  else if (const auto parabola = Handle(Geom2d_Parabola)::DownCast(result); !parabola.IsNull())
    parabola->SetParab2d({roundedAxes(parabola->Position()), of(parabola->Focal())});
  else if (const auto spline = Handle(Geom2d_BSplineCurve)::DownCast(result); !spline.IsNull())
    for (int i = 1; i <= spline->NbPoles(); ++i)
      spline->SetPole(i, roundedPoint(spline->Pole(i)));
  return result;
}

}   // namespace kel
