// Profiles for the tests of sweeps and lofts, and a comparison of results with formulas.
#pragma once

#include "geCurve.h"
#include "guarded.h"
#include "shape/shapes.h"
#include "shape/wires.h"
#include "surf/hostCurves.h"
#include "surf/region.h"
#include "surf/sweep.h"

#include "../kernelTest.h"

#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel::test {

inline constexpr double pi = M_PI;

inline TopoDS_Shape polygon(std::vector<gp_Pnt> points, bool closed = true)
{
  if (closed)
    points.push_back(points.front());
  return wireThrough(points).shape;
}

inline TopoDS_Shape rectangle(double x, double y)
{
  return polygon({{-x / 2, -y / 2, 0}, {x / 2, -y / 2, 0}, {x / 2, y / 2, 0}, {-x / 2, y / 2, 0}});
}

inline TopoDS_Shape circle(double radius, const gp_Ax2& axes = gp_Ax2())
{
  return wireOf({edgeAlong(new Geom_Circle(axes, radius), 0, 2 * pi)}).shape;
}

// Returns a spline with uniform knots that starts at the first control point and ends at the last.
inline Handle(Geom_BSplineCurve) spline(int degree, const std::vector<gp_Pnt>& points)
{
  const int count = int(points.size()), spans = count - degree;
  TColgp_Array1OfPnt poles(points.front(), 1, count);
  TColStd_Array1OfReal knots(1, spans + 1);
  TColStd_Array1OfInteger multiplicities(1, spans + 1);
  for (int i = 0; i <= spans; ++i)
  {
    knots(i + 1) = i;
    multiplicities(i + 1) = i % spans ? 1 : degree + 1;
  }
  return new Geom_BSplineCurve(poles, knots, multiplicities, degree);
}

inline TopoDS_Shape region(std::vector<TopoDS_Shape> wires)
{
  std::vector<TopoDS_Wire> outlines;
  for (const TopoDS_Shape& wire : wires)
    outlines.push_back(TopoDS::Wire(wire));
  const Outcome made = regionOf(outlines);
  EXPECT_EQ(made.status, Velt::Ok) << made.why;
  return made.shape;
}

// Returns a wire of the given radius wound upwards around the z axis, starting at (5, 0, 0).
inline TopoDS_Shape spring(double turns, double pitch, double wire = 0.5)
{
  VxGeHelix helix;
  helix.set({0, 0, 0}, {0, 0, 1}, {5, 0, 0}, 5, pitch * turns, turns, true);
  const VxGeCurve3d* const curve = &helix;
  SweepOptions upright;
  upright.checkCrossing = false;
  upright.motion.roll = PathMotion::Roll::upright;
  upright.motion.up = {0, 0, 1};
  const gp_Ax2 across({5, 0, 0}, gp_Dir(0, 10 * M_PI, pitch));
  return sweep(circle(wire, across), wireAlong(&curve, 1).shape, upright, true).shape;
}

inline std::string rolesOf(const Outcome& outcome)
{
  static const char* const kNames[] = {"given",      "ordinal", "side", "bottom", "top",
                                       "bottomEdge", "topEdge", "rail", "border"};
  std::string text;
  for (const Made& made : outcome.made)
    text += (text.empty() ? "" : " ") + std::string(kNames[int(made.role)]) + std::to_string(made.index) +
            (made.part ? "." + std::to_string(made.part) : "");
  return text;
}

// Returns the volume of a frustum with a square base of side a and a top of side b.
inline double frustum(double height, double a, double b)
{
  return height / 3 * (a * a + b * b + a * b);
}

struct Case
{
  const char* name;
  Outcome result;
  BodyKind kind;
  double measure;   // volume of a solid, area of a sheet
  size_t faces;
  double slack = 1e-5;   // relative to the measure
};

inline void check(const std::vector<Case>& cases)
{
  for (const Case& c : cases)
  {
    SCOPED_TRACE(c.name);
    ASSERT_EQ(c.result.status, Velt::Ok) << c.result.why;
    EXPECT_EQ(kindOf(c.result.shape), c.kind);
    const double measure = c.kind == BodyKind::solid ? volumeOf(c.result.shape) : areaOf(c.result.shape);
    EXPECT_NEAR(measure, c.measure, c.slack * c.measure);
    EXPECT_EQ(entitiesOf(c.result.shape, TopAbs_FACE).size(), c.faces);
  }
}

}   // namespace kel::test
