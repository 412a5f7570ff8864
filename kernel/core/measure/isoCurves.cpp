#include "isoCurves.h"

#include "geOcct.h"
#include "guarded.h"
#include "kelMeasure.h"
#include "shape/shapes.h"
#include "tolerances.h"
#include "tree/topology.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_InterCurveCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {
namespace {

// Adds the places where an edge of a loop crosses an isoparametric curve, as parameters of that curve. `width` is the range of the
// face in the other parameter.
void addCrossings(const TopoDS_Face& face, double width, const TopoDS_Edge& edge, bool constantU, double parameter,
                  std::vector<double>& crossings)
{
  double first, last;
  const Handle(Geom2d_Curve) border = BRep_Tool::CurveOnSurface(edge, face, first, last);
  if (border.IsNull() || !(first < last))
    return;
  const int across = constantU ? 1 : 2, along = 3 - across;
  const auto add = [&](const gp_Pnt2d& at) { crossings.push_back(at.Coord(along)); };
  const gp_Pnt2d start = border->Value(first), end = border->Value(last);
  const double before = start.Coord(across) - parameter, after = end.Coord(across) - parameter;
  // Add the ends of an edge that lie near the curve. A curve through a vertex may just miss the edges on both sides, and a curve
  // along a seam coincides with an edge. Additional places do no harm.
  constexpr double kBesideCorner = 1e-4;
  if (std::abs(before) <= kBesideCorner * width)
    add(start);
  if (std::abs(after) <= kBesideCorner * width)
    add(end);
  if (!Handle(Geom2d_Line)::DownCast(border).IsNull())
  {
    if (before * after <= 0 && before != after)
      add(gp_Pnt2d(start.XY() + (end.XY() - start.XY()) * (before / (before - after))));
    return;
  }
  const gp_Pnt2d origin = constantU ? gp_Pnt2d(parameter, 0) : gp_Pnt2d(0, parameter);
  const Handle(Geom2d_Line) line = new Geom2d_Line(origin, constantU ? gp::DY2d() : gp::DX2d());
  const Geom2dAPI_InterCurveCurve search(new Geom2d_TrimmedCurve(border, first, last), line, Precision::PConfusion());
  for (int i = 1; i <= search.NbPoints(); ++i)
    add(search.Point(i));
}

}   // namespace

CurvePiece CurvePiece::transformed(const gp_Trsf& by) const
{
  return {Handle(Geom_Curve)::DownCast(curve->Transformed(by)), curve->TransformedParameter(first, by),
          curve->TransformedParameter(last, by)};
}

std::vector<CurvePiece> trimmedIsoCurve(const FacePatch& patch, bool constantU, double parameter)
{
  const double first = patch.first(!constantU), last = patch.last(!constantU);
  std::vector<double> bounds{first, last};
  const TopoDS_Face face = TopoDS::Face(patch.face().Oriented(TopAbs_FORWARD));
  // If the face closes or extends across its seam, the curve meets some of the loops one period further on.
  const double low = patch.first(constantU), high = patch.last(constantU),
               period = periodOf(patch.surface(), constantU);
  std::vector<double> turns{parameter};
  for (const double there : {parameter - period, parameter + period})
    if (period > 0 && there >= low - Precision::PConfusion() && there <= high + Precision::PConfusion())
      turns.push_back(there);
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    for (const double there : turns)
    {
      addCrossings(face, high - low, TopoDS::Edge(edge), constantU, there, bounds);
      // A seam has a second pcurve, on the opposite side.
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), face))
        addCrossings(face, high - low, TopoDS::Edge(edge.Reversed()), constantU, there, bounds);
    }
  std::sort(bounds.begin(), bounds.end());

  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const Handle(Geom_Curve) curve = constantU ? surface->UIso(parameter) : surface->VIso(parameter);
  std::vector<CurvePiece> pieces;
  double from = first, reached = first;
  const auto finish = [&] {
    if (reached - from > Precision::PConfusion() &&
        GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve, from, reached)) > Precision::Confusion())
      pieces.push_back({curve, from, reached});
  };
  // A curve that is tangent to a hole seems to enter it, for a length of the order of the square root of a rounding error.
  const double noLength = kSameShare * GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve, first, last));
  const auto isTouch = [&](double from, double to) {
    const gp_Pnt start = curve->Value(from);
    return start.Distance(curve->Value(to)) <= noLength && start.Distance(curve->Value((from + to) / 2)) <= noLength;
  };
  for (double bound : bounds)
  {
    if (bound <= reached || bound > last)
      continue;
    const double middle = (reached + bound) / 2;
    const gp_Pnt2d place = constantU ? gp_Pnt2d(parameter, middle) : gp_Pnt2d(middle, parameter);
    if (!patch.contains(place) && !isTouch(reached, bound))
    {
      finish();
      from = bound;
    }
    reached = bound;
  }
  finish();
  return pieces;
}

std::vector<double> isoParameters(const FacePatch& patch, bool constantU, int count)
{
  const double first = patch.first(constantU), last = patch.last(constantU);
  const bool round = patch.coversPeriod(constantU);
  std::vector<double> parameters;
  for (int i = 0; i < count; ++i)
    parameters.push_back(first + (last - first) * (round ? double(i) / count : double(i + 1) / (count + 1)));
  return parameters;
}

}   // namespace kel

using namespace kel;

namespace VxModeler::VxApp {
namespace {

// Creates edges on the isoparametric curves at the parameters that `parametersOf` returns for each direction.
template<class F>
ES isoEdges(const char* operation, const FACE* entity, std::vector<EDGE*>& edges, F&& parametersOf)
{
  const Face* face = asFace(entity);
  edges.clear();
  if (!face)
    return Velt::InvalidInput;
  const auto shapes = guardedOptional<std::vector<TopoDS_Edge>>(operation, [&] {
    std::vector<TopoDS_Edge> made;
    const FacePatch patch(face->shape);
    for (const bool constantU : {true, false})
      for (const double parameter : parametersOf(patch, constantU))
        for (const CurvePiece& piece : trimmedIsoCurve(patch, constantU, parameter))
          made.push_back(BRepBuilderAPI_MakeEdge(piece.curve, piece.first, piece.last).Edge());
    return made;
  });
  if (!shapes)
    return Velt::KernelFailure;
  for (const TopoDS_Edge& shape : *shapes)
    if (Edge* edge = asEdge(createPiece(shape)))
      edges.push_back(edge);
  return Velt::Ok;
}

}   // namespace

ES getIsoCurvesAtU(const FACE* face, double u, std::vector<EDGE*>& edges)
{
  return isoEdges("getIsoCurvesAtU", face, edges, [&](const FacePatch& patch, bool constantU) {
    double v = patch.vFirst();
    return constantU && patch.wrap(u, v) ? std::vector{u} : std::vector<double>();
  });
}

ES getIsoCurvesAtV(const FACE* face, double v, std::vector<EDGE*>& edges)
{
  return isoEdges("getIsoCurvesAtV", face, edges, [&](const FacePatch& patch, bool constantU) {
    double u = patch.uFirst();
    return !constantU && patch.wrap(u, v) ? std::vector{v} : std::vector<double>();
  });
}

ES getIsoLinesAtUV(int uCount, int vCount, const FACE* face, std::vector<EDGE*>& edges)
{
  constexpr int kMost = 10000;
  const bool canBeMade = uCount >= 0 && vCount >= 0 && uCount <= kMost && vCount <= kMost;
  return isoEdges("getIsoLinesAtUV", canBeMade ? face : nullptr, edges, [&](const FacePatch& patch, bool constantU) {
    return isoParameters(patch, constantU, constantU ? uCount : vCount);
  });
}

}   // namespace VxModeler::VxApp
