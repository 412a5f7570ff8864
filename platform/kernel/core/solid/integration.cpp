#include "integration.h"

#include "spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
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
  std::vector<double> breaks = spansOf(surface, u);
  // An arc that was swept is no longer periodic, but as round as before.
  const bool swept = surface.GetType() == (u ? GeomAbs_SurfaceOfExtrusion : GeomAbs_SurfaceOfRevolution);
  const GeomAbs_CurveType profile = swept ? surface.BasisCurve()->GetType() : GeomAbs_Line;
  const bool round = u ? surface.IsUPeriodic() : surface.IsVPeriodic();
  if (breaks.size() > 2 || !(round || profile == GeomAbs_Circle || profile == GeomAbs_Ellipse))
    return breaks;
  const int arcs = int(std::ceil((last - first) / kLargestAngle));
  breaks.clear();
  for (int i = 0; i <= arcs; i++)
    breaks.push_back(first + (last - first) * i / arcs);
  return breaks;
}

// Where a border has to be divided: at its own knots, in arcs, and where a straight border crosses a break of v.
std::vector<double> breaksOf(const Geom2dAdaptor_Curve& border, const std::vector<double>& breaksOfV)
{
  std::vector<double> breaks = spansOf(border);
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
