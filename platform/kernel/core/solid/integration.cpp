#include "integration.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <math.hxx>
#include <math_Vector.hxx>

#include <algorithm>
#include <cmath>
#include <vector>

namespace kel {

namespace {

constexpr int kPoints = 8;              // in each piece
constexpr double kLargestAngle = 1.6;   // a piece of a circle; a little more than a quarter

struct GaussRule
{
  double node[kPoints], weight[kPoints];   // on -1 … 1
  GaussRule()
  {
    math_Vector nodes(1, kPoints), weights(1, kPoints);
    math::GaussPoints(kPoints, nodes);
    math::GaussWeights(kPoints, weights);
    for (int i = 0; i < kPoints; i++)
    {
      node[i] = nodes(i + 1);
      weight[i] = weights(i + 1);
    }
  }
};

template<class F>
void overPiece(double from, double to, F&& f)
{
  static const GaussRule rule;
  const double middle = (from + to) / 2, half = (to - from) / 2;
  for (int i = 0; i < kPoints; i++)
    f(middle + half * rule.node[i], half * rule.weight[i]);
}

// Places between which the surface is smooth and not too strongly bent, in one direction.
std::vector<double> breaksOf(const BRepAdaptor_Surface& surface, bool u)
{
  const double first = u ? surface.FirstUParameter() : surface.FirstVParameter();
  const double last = u ? surface.LastUParameter() : surface.LastVParameter();
  const bool round = u ? surface.IsUPeriodic() : surface.IsVPeriodic();
  std::vector<double> breaks = {first, last};
  if (surface.GetType() == GeomAbs_BSplineSurface)
  {
    // The adaptor overlooks knots of rational surfaces.
    const Handle(Geom_BSplineSurface) spline = surface.BSpline();
    const double period = !round ? 0 : u ? surface.UPeriod() : surface.VPeriod();
    for (int i = 1; i <= (u ? spline->NbUKnots() : spline->NbVKnots()); i++)
      for (int turn = round ? -1 : 0; turn <= (round ? 1 : 0); turn++)
      {
        const double knot = (u ? spline->UKnot(i) : spline->VKnot(i)) + turn * period;
        if (knot > first && knot < last)
          breaks.push_back(knot);
      }
  }
  else
  {
    const int intervals = u ? surface.NbUIntervals(GeomAbs_CN) : surface.NbVIntervals(GeomAbs_CN);
    TColStd_Array1OfReal knots(1, intervals + 1);
    u ? surface.UIntervals(knots, GeomAbs_CN) : surface.VIntervals(knots, GeomAbs_CN);
    for (int i = 2; i <= intervals; i++)
      breaks.push_back(knots(i));
    // An arc that was swept is no longer periodic, but as round as before.
    const bool swept = surface.GetType() == (u ? GeomAbs_SurfaceOfExtrusion : GeomAbs_SurfaceOfRevolution);
    const GeomAbs_CurveType profile = swept ? surface.BasisCurve()->GetType() : GeomAbs_Line;
    const bool arc = round || profile == GeomAbs_Circle || profile == GeomAbs_Ellipse;
    const int arcs = arc && intervals == 1 ? int(std::ceil((last - first) / kLargestAngle)) : 1;
    for (int i = 1; i < arcs; i++)
      breaks.push_back(first + (last - first) * i / arcs);
  }
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

// Where a border has to be divided: at its own knots, in arcs, and where a straight border crosses a break of v.
std::vector<double> breaksOf(const Geom2dAdaptor_Curve& border, const std::vector<double>& breaksOfV)
{
  const int intervals = border.NbIntervals(GeomAbs_CN);
  TColStd_Array1OfReal knots(1, intervals + 1);
  border.Intervals(knots, GeomAbs_CN);
  std::vector<double> breaks(knots.begin(), knots.end());
  const double first = breaks.front(), last = breaks.back();
  if (border.GetType() == GeomAbs_Circle || border.GetType() == GeomAbs_Ellipse)
  {
    const int parts = std::max(1, int(std::ceil((last - first) / kLargestAngle)));
    for (int part = 1; part < parts; part++)
      breaks.push_back(first + (last - first) * part / parts);
  }
  const double start = border.Value(first).Y(), end = border.Value(last).Y();
  if (border.GetType() == GeomAbs_Line && start != end)
    for (double v : breaksOfV)
      if ((v - start) * (v - end) < 0)
        breaks.push_back(first + (last - first) * (v - start) / (end - start));
  std::sort(breaks.begin(), breaks.end());
  return breaks;
}

}   // namespace

void integrate(const TopoDS_Face& face, const AddSample& add)
{
  // Green's theorem: the integral over the face is that of dv along its borders, each time over u from a common start.
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  const BRepAdaptor_Surface surface(forward);
  const double side = face.Orientation() == TopAbs_REVERSED ? -1 : 1;
  const std::vector<double> breaksOfU = breaksOf(surface, true), breaksOfV = breaksOf(surface, false);
  const double start = breaksOfU.front();

  const auto along = [&](double v, double to, double weight) {
    const auto sample = [&](double u, double w) {
      gp_Pnt point;
      gp_Vec du, dv;
      surface.D1(u, v, point, du, dv);
      add(point, side * du.Crossed(dv), weight * w);
    };
    double from = start;
    for (double next : breaksOfU)
      if (next > from && next < to)
      {
        overPiece(from, next, sample);
        from = next;
      }
    overPiece(from, to, sample);
  };

  for (TopExp_Explorer walk(forward, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
    if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
      continue;
    double first, last;
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, forward, first, last);
    if (curve.IsNull() || !(first < last))
      continue;
    const Geom2dAdaptor_Curve border(curve, first, last);
    const double sense = edge.Orientation() == TopAbs_FORWARD ? 1 : -1;
    const std::vector<double> breaks = breaksOf(border, breaksOfV);
    for (size_t i = 1; i < breaks.size(); i++)
      overPiece(breaks[i - 1], breaks[i], [&](double t, double weight) {
        gp_Pnt2d at;
        gp_Vec2d step;
        border.D1(t, at, step);
        const double w = sense * weight * step.Y();
        if (w != 0 && at.X() != start)
          along(at.Y(), at.X(), w);
      });
  }
}

}   // namespace kel
