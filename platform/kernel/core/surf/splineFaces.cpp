/*
 * Makes faces from spline surfaces, either a whole new one or an old face carried over to a
 * changed surface with the same parameters. The carried face keeps its border lines in the
 * parameter plane, and only their images in space are worked out anew, exactly where such a line
 * follows u or v and by approximation elsewhere. Where seams or poles no longer close on the new
 * surface, the old edges cannot be kept, so a whole face is built and its borders are matched to
 * the old ones by the side they lie on.
 */
#include "splineFaces.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "patchwork.h"
#include "tolerances.h"

#include <Adaptor3d_CurveOnSurface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

Handle(Geom_Curve)
  isoUnder(const Handle(Geom2d_Curve) & way, double first, double last, const Handle(Geom_BSplineSurface) & surface)
{
  // Null for a line that comes back to its start, for a slanted or bent one, and for one that does
  // not run evenly.
  const gp_Pnt2d start = way->Value(first), end = way->Value(last);
  const gp_XY whole = end.XY() - start.XY();
  const double slack = kRounding * whole.Modulus();
  const bool alongU = std::abs(whole.Y()) <= slack;
  if (slack == 0 || (!alongU && std::abs(whole.X()) > slack))
    return nullptr;
  // Compares places at equal shares of the parameter, so a straight line that runs faster at its
  // start fails too. It must, because the result is given evenly spaced parameters below and would
  // part from the line in between.
  constexpr int kPlaces = 8;
  for (int i = 1; i < kPlaces; i++)
    if (const double share = double(i) / kPlaces;
        way->Value(first + (last - first) * share).Distance(start.XY() + whole * share) > slack)
      return nullptr;

  // Constant v gives the curve that runs along u, and the other way round.
  const Handle(Geom_BSplineCurve) line =
    Handle(Geom_BSplineCurve)::DownCast(alongU ? surface->VIso(start.Y()) : surface->UIso(start.X()));
  const auto atKnot = [&](double param) {   // a hair beside one the engine would cut a closed line wrongly
    for (int i = 1; i <= line->NbKnots(); i++)
      if (std::abs(line->Knot(i) - param) <= slack)
        return line->Knot(i);
    return param;
  };
  const double from = atKnot(alongU ? start.X() : start.Y()), to = atKnot(alongU ? end.X() : end.Y());
  // The engine cuts only upwards, so a line that runs down is cut first and turned afterwards.
  line->Segment(std::min(from, to), std::max(from, to));
  if (from > to)
    line->Reverse();
  // The engine's own function for this takes knots below 0 for others.
  const double start0 = line->FirstParameter(), pace = (last - first) / (line->LastParameter() - start0);
  TColStd_Array1OfReal knots(1, line->NbKnots());
  // Stretches the knots evenly onto the range of the line, so that equal parameters mean the same
  // place on both. A cut from 2 to 4 for a line from 0 to 1 has a pace of 0.5, and its knot 3 goes
  // to 0.5.
  line->Knots(knots);
  for (double& knot : knots)
    knot = first + (knot - start0) * pace;
  line->SetKnots(knots);
  return Handle(Geom_Curve)(line);
}

namespace {

// Carries the borders of a face over to a surface with the same parameters.
class Exchange : public BRepTools_Modification
{
public:
  Exchange(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface) : m_face(face), m_surface(surface) {}

  Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                              double& tolerance, Standard_Boolean& turnsWires, Standard_Boolean& turnsFace) override
  {
    // Whatever location the old surface had is dropped, since the new one already stands in its
    // place. The parameters mean the same as before, so neither wires nor face need turning.
    surface = m_surface;
    location = {};
    tolerance = BRep_Tool::Tolerance(face);
    turnsWires = turnsFace = false;
    return true;
  }
  Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                            double& tolerance) override
  {
    location = {};
    tolerance = Precision::Confusion();
    curve.Nullify();   // it still holds that of the edge before
    // A pole has no curve in space, so null is the answer here, not a failure.
    if (BRep_Tool::Degenerated(edge))
      return true;
    double first, last, deviation, average;
    Adaptor3d_CurveOnSurface border = onSurface(edge, first, last);
    curve = isoUnder(BRep_Tool::CurveOnSurface(edge, m_face, first, last), first, last, m_surface);
    if (!curve.IsNull())
      return true;
    // The approximation misses by some deviation, and the edge has to cover it: 1e-5 gives a
    // tolerance of 1.1e-5, and a smaller one than the engine's precision gives that precision.
    GeomLib::BuildCurve3d(Precision::Confusion(), border, first, last, curve, deviation, average);
    tolerance = std::max(Precision::Confusion(), 1.1 * deviation);
    return true;
  }
  Standard_Boolean NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override
  {
    tolerance = Precision::Confusion();
    bool found = false;
    // Each border that ends in the vertex may reach a slightly different place on the new surface.
    // The first sets the point and the others widen its tolerance: an end 0.01 away makes it
    // 0.011. False for a vertex that is on no edge of the face.
    for (TopExp_Explorer edge(m_face, TopAbs_EDGE); edge.More(); edge.Next())
      for (TopExp_Explorer end(edge.Current(), TopAbs_VERTEX); end.More(); end.Next())
        if (end.Current().IsSame(vertex))
        {
          double first, last;
          const Adaptor3d_CurveOnSurface border = onSurface(TopoDS::Edge(edge.Current()), first, last);
          const gp_Pnt here = border.Value(BRep_Tool::Parameter(vertex, TopoDS::Edge(edge.Current()), m_face));
          if (found)
            tolerance = std::max(tolerance, 1.1 * here.Distance(point));
          else
            point = here;
          found = true;
        }
    return found;
  }
  Standard_Boolean NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                              Handle(Geom2d_Curve) & curve, double& tolerance) override
  {
    double first, last;
    // The line in the parameter plane stays as it is. The copy keeps the new face from sharing it
    // with the old one.
    curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
    tolerance = BRep_Tool::Tolerance(edge);
    return true;
  }
  // Vertices keep their parameters, which holds because each new curve runs over the same range as
  // its line in the parameter plane.
  Standard_Boolean NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }
  GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other,
                           const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
  {
    return BRep_Tool::Continuity(edge, one, other);
  }

private:
  Adaptor3d_CurveOnSurface onSurface(const TopoDS_Edge& edge, double& first, double& last) const
  {
    // The border line of the old face laid on the new surface: this is where the edge runs from
    // now on. Also sets the range, which the callers need.
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, m_face, first, last);
    return Adaptor3d_CurveOnSurface(new Geom2dAdaptor_Curve(curve, first, last), new GeomAdaptor_Surface(m_surface));
  }

  TopoDS_Face m_face;
  Handle(Geom_BSplineSurface) m_surface;
};

}   // namespace

Outcome wholeFace(const Handle(Geom_BSplineSurface) & surface)
{
  if (surface.IsNull())
    return failure("the numbers make no surface", Velt::InvalidInput);
  const Patchwork patchwork = patchworkOf({{surface}}, false);
  Outcome result;
  result.shape = bodyForm(patchwork.faces[0][0]);
  // The face has to come first, as newlyBordered takes it from the front and then removes it.
  result.made.push_back({patchwork.faces[0][0], Role::side, 0, 0, {}});
  uint32_t border = 0;
  // The order gives the borders their numbers, 0 to 3.
  for (const TopoDS_Edge& edge :
       {patchwork.across[0][0], patchwork.along[1][0], patchwork.across[0][1], patchwork.along[0][0]})
    result.made.push_back({edge, Role::border, border++, 0, {}});
  return accept(std::move(result));
}

namespace {

// Whether borders that were points, or the same on both sides of the surface, still are.
bool closesLikeBefore(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  constexpr int kPlaces = 8;
  for (const TopoDS_Shape& one : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge edge = TopoDS::Edge(one);
    const bool isPole = BRep_Tool::Degenerated(edge);
    // Other borders may move freely. Only a point that opens into a line, or a seam whose sides
    // part, makes the old edges useless.
    if (!isPole && !BRep_Tool::IsClosed(edge, face))
      continue;
    double first, last;
    // A seam has two lines in the parameter plane, and the reversed edge gives the second. For a
    // pole it is not used.
    const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, face, first, last),
                               other = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Reversed()), face, first, last);
    const auto at = [&](const Handle(Geom2d_Curve) & curve, double param) {
      const gp_Pnt2d place = curve->Value(param);
      return surface->Value(place.X(), place.Y());
    };
    for (int i = 0; i <= kPlaces; i++)
    {
      const double param = first + (last - first) * i / kPlaces;
      // A pole is measured against its own first point, a seam against the same parameter on its
      // other side, at nine places with both ends.
      if (at(way, param).Distance(isPole ? at(way, first) : at(other, param)) > 10 * Precision::Confusion())
        return false;
    }
  }
  return true;
}

// The same face with borders of its new surface. Those that there were before are found again.
Outcome newlyBordered(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  // The new face covers the surface up to its bounds, so a border that runs through the inside
  // would be lost.
  if (!fillsItsBounds(face))
    return failure("the borders do not fit the new surface");
  Outcome result = wholeFace(surface);
  if (result.status != Velt::Ok)
    return result;
  const TopoDS_Face whole = TopoDS::Face(result.made.front().what);
  result.shape = bodyForm(whole.Oriented(face.Orientation()));
  result.history = new BRepTools_History;
  result.history->AddModified(face, whole);
  // What is left in the list are the borders. Those that match an old edge move from there to the
  // history, and the rest stay as newly made, such as the border that a pole has opened into.
  result.made.erase(result.made.begin());
  for (const TopoDS_Shape& old : entitiesOf(face, TopAbs_EDGE))
  {
    const int side = boundOf(TopoDS::Edge(old), face);
    const auto same = std::find_if(result.made.begin(), result.made.end(), [&](const Made& border) {
      return boundOf(TopoDS::Edge(border.what), whole) == side;
    });
    if (same == result.made.end())
      continue;
    result.history->AddModified(old, same->what);
    result.made.erase(same);
  }
  return result;
}

}   // namespace

Outcome movedOnto(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  if (surface.IsNull())
    return failure("the surface cannot be changed like this");
  // Has to come before the modifier, which would keep a seam as one edge although its two sides
  // have parted.
  if (!closesLikeBefore(face, surface))
    return newlyBordered(face, surface);
  // Which of a seam's two lines the engine returns depends on the orientation of edge and face
  // together. Facing forward, the face has no say in it.
  BRepTools_Modifier modifier(face, new Exchange(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), surface));
  if (!modifier.IsDone())
    return failure("the borders do not fit the new surface");
  Outcome result;
  result.shape = bodyForm(modifier.ModifiedShape(face));
  result.sameEntities = true;
  result.history = new BRepTools_History;
  // Everything has exactly one successor here, so each old face, edge and vertex is led to its
  // own.
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(face, kind))
      result.history->AddModified(old, modifier.ModifiedShape(old));
  return accept(std::move(result));
}

int boundOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double bounds[4], first, last;
  BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
  // A share of both ranges together: the test does not depend on how the surface is parametrised
  // in size.
  const double slack = kSameShare * (bounds[1] - bounds[0] + bounds[3] - bounds[2]);
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  // The place at 0.6 catches a line that starts and ends on a bound but bows away from it.
  const gp_Pnt2d points[] = {curve->Value(first), curve->Value(0.4 * first + 0.6 * last), curve->Value(last)};
  // Sides 0 and 1 are the least and greatest u, 2 and 3 the least and greatest v. On a face from 0
  // to 1 both ways, a line at v = 1 gives 3, and one at v = 0.5 gives -1.
  for (int side = 0; side < 4; side++)
    if (std::all_of(std::begin(points), std::end(points), [&](const gp_Pnt2d& point) {
          return std::abs((side < 2 ? point.X() : point.Y()) - bounds[side]) < slack;
        }))
      return side;
  return -1;
}

bool fillsItsBounds(const TopoDS_Face& face)
{
  const std::vector<TopoDS_Shape> edges = entitiesOf(face, TopAbs_EDGE);
  // One border off the bounds is enough to fail, and a face without edges passes.
  return std::all_of(edges.begin(), edges.end(),
                     [&](const TopoDS_Shape& edge) { return boundOf(TopoDS::Edge(edge), face) >= 0; });
}

}   // namespace kel
