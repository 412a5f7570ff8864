/*
 * Puts faces on spline surfaces in two ways: one face takes a given spline, or the faces of a body
 * take the spline forms of the surfaces they already have. Both run the engine's modifier with a
 * subclass of Resurfacing, which it asks for the new geometry, and both pass through resurfaced,
 * which drops spare pcurves and records the history. A given surface must close where the old one
 * did; otherwise the face is made anew on the whole surface and its borders are matched by
 * parameter bound. In a conversion the parameters along arcs change, so pcurves are interpolated
 * again and edge tolerances widened before the result is taken.
 */
#include "splineFaces.h"

#include "patchwork.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"

#include <Adaptor3d_CurveOnSurface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <list>

namespace kel {

// Gives the exact curve that a pcurve traces on the surface if it runs evenly along one parameter,
// else null. For a pcurve from (2, 0.5) to (5, 0.5) with the range 0 to 6, the curve at v = 0.5 is
// cut to 2..5 and its knots are stretched by 6 / 3 = 2, so that a knot at 3 moves to 0 + (3 - 2) *
// 2 = 2.
Handle(Geom_Curve) isoCurveOf(const Handle(Geom2d_Curve) & pcurve, double first, double last,
                              const Handle(Geom_BSplineSurface) & surface)
{
  const gp_Pnt2d start = pcurve->Value(first), end = pcurve->Value(last);
  const gp_XY whole = end.XY() - start.XY();
  // The slack grows with the length of the pcurve. It is 0 if the pcurve ends where it starts;
  // such a pcurve has no direction and is refused below.
  const double slack = kRounding * whole.Modulus();
  const bool alongU = std::abs(whole.Y()) <= slack;
  if (slack == 0 || (!alongU && std::abs(whole.X()) > slack))
    return nullptr;
  // Matching ends are not enough. The pcurve must also be where an even pace would put it at seven
  // places between them, for the edge needs the same point in space from its curve and its pcurve
  // at the same parameter.
  constexpr int kPlaces = 8;
  for (int i = 1; i < kPlaces; ++i)
    if (const double share = double(i) / kPlaces;
        pcurve->Value(first + (last - first) * share).Distance(start.XY() + whole * share) > slack)
      return nullptr;

  const Handle(Geom_BSplineCurve) line =
    Handle(Geom_BSplineCurve)::DownCast(alongU ? surface->VIso(start.Y()) : surface->UIso(start.X()));
  const auto atKnot = [&](double param) {   // if it is only nearly at a knot, the engine cuts a closed curve wrongly
    for (int i = 1; i <= line->NbKnots(); ++i)
      if (std::abs(line->Knot(i) - param) <= slack)
        return line->Knot(i);
    return param;
  };
  const double from = atKnot(alongU ? start.X() : start.Y()), to = atKnot(alongU ? end.X() : end.Y());
  // Segment takes its bounds in rising order, so a pcurve that runs backwards is cut first and
  // turned afterwards. Turning keeps the range of the parameters, so the rescaling below is the
  // same in both cases.
  line->Segment(std::min(from, to), std::max(from, to));
  if (from > to)
    line->Reverse();
  // Change the range of the parameters: the engine's own function for this confuses knots below 0.
  const double start0 = line->FirstParameter(), pace = (last - first) / (line->LastParameter() - start0);
  TColStd_Array1OfReal knots = line->Knots();
  for (double& knot : knots)
    knot = first + (knot - start0) * pace;
  line->SetKnots(knots);
  return Handle(Geom_Curve)(line);
}

namespace {

// The base of classes that exchange surfaces: each new entity takes the place of an old one.
class Resurfacing : public BRepTools_Modification
{
public:
  // False leaves the parameters of the vertices on their edges as they are. That fits the
  // subclasses, since they keep the parameter range of each edge.
  Standard_Boolean NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }
  GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other,
                           const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
  {
    // The smoothness between two faces is copied from the old edge and not measured on the new
    // surfaces.
    return BRep_Tool::Continuity(edge, one, other);
  }
};

// Removes pcurves that are not used. An edge on the seam of a surface has two, one for each side. If the face has the edge only
// once, the engine makes the other pcurve an arbitrary line, and the body could not be read again. If a second face lies on the
// same surface, the other pcurve belongs to that face and stays.
void dropOtherSides(const TopoDS_Shape& body)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (const TopoDS_Shape& one : entitiesOf(body, TopAbs_FACE))
  {
    // On a forward face, the orientation of the edge alone decides which of its two pcurves
    // CurveOnSurface returns.
    const TopoDS_Face face = TopoDS::Face(one.Oriented(TopAbs_FORWARD));
    const auto sharesSurface = [&](const TopoDS_Shape& other) {
      // Compares handles, not shapes: two equal surfaces that are separate objects do not count as
      // shared.
      return !other.IsSame(face) && BRep_Tool::Surface(TopoDS::Face(other)) == BRep_Tool::Surface(face);
    };
    for (const TopoDS_Shape& border : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(border);
      const TopTools_ListOfShape& around = facesAt.FindFromKey(edge);
      double first, last;
      // IsClosed tells that the edge stores two pcurves here, IsReallyClosed that the face has the
      // edge twice. Only the first without the second means a spare pcurve. UpdateEdge with a
      // single pcurve then replaces the pair by the one in use.
      if (BRep_Tool::IsClosed(edge, face) && !BRepTools::IsReallyClosed(edge, face) &&
          std::none_of(around.begin(), around.end(), sharesSurface))
        BRep_Builder().UpdateEdge(edge, BRep_Tool::CurveOnSurface(edge, face, first, last), face,
                                  BRep_Tool::Tolerance(edge));
    }
  }
}

// Needs a modifier that has finished its work on this same shape. Each old face, edge and vertex
// is entered in the history with its one successor, so callers can follow references across the
// change.
Outcome resurfaced(const TopoDS_Shape& shape, BRepTools_Modifier& made)
{
  Outcome result;
  result.shape = bodyForm(made.ModifiedShape(shape));
  dropOtherSides(result.shape);
  result.sameEntities = true;
  result.history = new BRepTools_History;
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(shape, kind))
      result.history->AddModified(old, made.ModifiedShape(old));
  return result;
}

// Carries the borders of a face over to a surface with the same parameters.
class Exchange : public Resurfacing
{
public:
  Exchange(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface) : m_face(face), m_surface(surface) {}

  Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                              double& tolerance, Standard_Boolean& turnsWires, Standard_Boolean& turnsFace) override
  {
    // The surface is handed out whatever face is asked for, so this class serves a modifier that
    // runs on a single face.
    surface = m_surface;
    location = {};
    tolerance = BRep_Tool::Tolerance(face);
    turnsWires = turnsFace = false;
    return true;
  }
  // The new curve comes from the old pcurve on the new surface, never from the old curve in space,
  // which may lie elsewhere now. An exact isoparametric curve is preferred; otherwise the curve is
  // approximated, and the tolerance covers the deviation with a tenth to spare.
  Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                            double& tolerance) override
  {
    location = {};
    tolerance = Precision::Confusion();
    curve.Nullify();   // it still holds the curve of the previous edge
    // A degenerate edge has no curve in space: the answer is true with a null curve.
    if (BRep_Tool::Degenerated(edge))
      return true;
    double first, last, deviation, average;
    Adaptor3d_CurveOnSurface border = onSurface(edge, first, last);
    curve = isoCurveOf(BRep_Tool::CurveOnSurface(edge, m_face, first, last), first, last, m_surface);
    if (!curve.IsNull())
      return true;
    GeomLib::BuildCurve3d(Precision::Confusion(), border, first, last, curve, deviation, average);
    tolerance = std::max(Precision::Confusion(), 1.1 * deviation);
    return true;
  }
  // The place of a vertex is computed from each border end that uses it. The first one found
  // becomes the point, and the tolerance grows to reach the others: if another end lies 0.001
  // away, it becomes 0.0011. A vertex that the face does not have gives false.
  Standard_Boolean NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override
  {
    tolerance = Precision::Confusion();
    bool found = false;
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
    // The new surface has the same parameters, so the pcurve stays valid. It is copied, so that
    // the new edge does not share the object with the old one.
    curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
    tolerance = BRep_Tool::Tolerance(edge);
    return true;
  }

private:
  // Combines the pcurve from the old face with the new surface, which shows where the border will
  // run. Also sets the range of the pcurve, on which NewCurve relies.
  Adaptor3d_CurveOnSurface onSurface(const TopoDS_Edge& edge, double& first, double& last) const
  {
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, m_face, first, last);
    return Adaptor3d_CurveOnSurface(new Geom2dAdaptor_Curve(curve, first, last), new GeomAdaptor_Surface(m_surface));
  }

  TopoDS_Face m_face;
  Handle(Geom_BSplineSurface) m_surface;
};

}   // namespace

// Makes one face over the full range of the surface. The face is the first entry of `made` and its
// four borders follow, numbered 0 to 3 in the order of the list below; newlyBordered relies on the
// face being first.
Outcome wholeFace(const Handle(Geom_BSplineSurface) & surface)
{
  if (surface.IsNull())
    return failure("the numbers make no surface", Velt::InvalidInput);
  const Patchwork patchwork = patchworkOf({{surface}}, false);
  Outcome result;
  result.shape = bodyForm(patchwork.faces[0][0]);
  result.made.push_back({patchwork.faces[0][0], Role::side, 0, 0, {}});
  uint32_t border = 0;
  for (const TopoDS_Edge& edge :
       {patchwork.across[0][0], patchwork.along[1][0], patchwork.across[0][1], patchwork.along[0][0]})
    result.made.push_back({edge, Role::border, border++, 0, {}});
  return acceptIfSound(std::move(result));
}

namespace {

// True if the degenerate edges of the face are still points on the new surface, and its seams still closed.
bool closesLikeBefore(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  // Nine places are compared on each such edge. A degenerate edge must stay at the point where it
  // starts; on a seam, the pcurves of both sides must give the same point at the same parameter.
  // The second pcurve is reached through the reversed edge.
  constexpr int kPlaces = 8;
  for (const TopoDS_Shape& one : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge edge = TopoDS::Edge(one);
    const bool isPole = BRep_Tool::Degenerated(edge);
    if (!isPole && !BRep_Tool::IsClosed(edge, face))
      continue;
    double first, last;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(edge, face, first, last),
                               other = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Reversed()), face, first, last);
    const auto at = [&](const Handle(Geom2d_Curve) & curve, double param) {
      const gp_Pnt2d place = curve->Value(param);
      return surface->Value(place.X(), place.Y());
    };
    for (int i = 0; i <= kPlaces; ++i)
    {
      const double param = first + (last - first) * i / kPlaces;
      if (at(pcurve, param).Distance(isPole ? at(pcurve, first) : at(other, param)) > 10 * Precision::Confusion())
        return false;
    }
  }
  return true;
}

// Returns a face on the whole of a new surface, with new borders. The history leads to them from the old borders at the same bounds
// of the parameters.
Outcome newlyBordered(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  // The new face covers the whole surface, so an old border inside the parameter range, such as
  // that of a hole, would be lost. Such faces are refused.
  if (!fillsParameterRange(face))
    return failure("the borders do not fit the new surface");
  Outcome result = wholeFace(surface);
  if (result.status != Velt::Ok)
    return result;
  const TopoDS_Face whole = TopoDS::Face(result.made.front().what);
  // The patch is made without regard to the old face, so the side that faced outwards is taken
  // over here.
  result.shape = bodyForm(whole.Oriented(face.Orientation()));
  result.history = new BRepTools_History;
  result.history->AddModified(face, whole);
  // The face now counts as a changed old one, not as a new one. The same happens below to each
  // border that finds its old edge; borders without a match stay in `made`.
  result.made.erase(result.made.begin());
  for (const TopoDS_Shape& old : entitiesOf(face, TopAbs_EDGE))
  {
    const int side = parameterBoundOf(TopoDS::Edge(old), face);
    const auto same = std::find_if(result.made.begin(), result.made.end(), [&](const Made& border) {
      return parameterBoundOf(TopoDS::Edge(border.what), whole) == side;
    });
    // If several old edges share a bound, the first one takes the new border and the others find
    // none, so they get no successor in the history.
    if (same == result.made.end())
      continue;
    result.history->AddModified(old, same->what);
    result.made.erase(same);
  }
  return result;
}

}   // namespace

Outcome replaceSurface(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface)
{
  if (surface.IsNull())
    return failure("the surface cannot be changed like this");
  if (!closesLikeBefore(face, surface))
    return newlyBordered(face, surface);
  // The modifier works on the face as it is, while Exchange gets it forward, so that edge
  // orientations select the right pcurves there.
  BRepTools_Modifier modifier(face, new Exchange(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), surface));
  if (!modifier.IsDone())
    return failure("the borders do not fit the new surface");
  return acceptIfSound(resurfaced(face, modifier));
}

// Tells on which side of the face's parameter rectangle an edge lies: 0 and 1 for the lowest and
// highest u, 2 and 3 for v, and -1 for none. In a face with u from 0 to 2 and v from 0 to 3, an
// edge from (2, 0) to (2, 3) gives 1.
int parameterBoundOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double bounds[4], first, last;
  BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
  const double slack = kSameShare * (bounds[1] - bounds[0] + bounds[3] - bounds[2]);
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  // The point between the ends rejects curves that bow away from the bound. It is at 60 percent,
  // so a symmetric S that crosses the bound at its middle is rejected too.
  const gp_Pnt2d points[] = {curve->Value(first), curve->Value(0.4 * first + 0.6 * last), curve->Value(last)};
  for (int side = 0; side < 4; ++side)
    if (std::all_of(std::begin(points), std::end(points), [&](const gp_Pnt2d& point) {
          return std::abs((side < 2 ? point.X() : point.Y()) - bounds[side]) < slack;
        }))
      return side;
  return -1;
}

// A face whose borders pass this test is a full rectangle in its parameters. One edge that leaves
// the bounds is enough to fail.
bool fillsParameterRange(const TopoDS_Face& face)
{
  const std::vector<TopoDS_Shape> edges = entitiesOf(face, TopAbs_EDGE);
  return std::all_of(edges.begin(), edges.end(),
                     [&](const TopoDS_Shape& edge) { return parameterBoundOf(TopoDS::Edge(edge), face) >= 0; });
}

// --- bodies on splines ---

namespace {

// Converts a parameter of a surface to that of the same surface as a spline. The two differ along arcs, except at the knots.
class ParameterMap
{
public:
  ParameterMap(std::vector<double> knots, double period, bool isArc)
    : m_knots(std::move(knots)), m_period(period), m_isArc(isArc)
  {}

  double of(double parameter) const
  {
    if (!m_isArc)
      return parameter;
    // Whole turns are taken off before the conversion and added again afterwards, so that a border
    // beyond the seam stays in one piece. With knots from 0 and a period of 6.283, the parameter 7
    // is converted as 0.717.
    const double first = m_knots.front(), last = m_knots.back(),
                 turns = m_period > 0 ? m_period * std::floor((parameter - first) / m_period + kRounding) : 0,
                 angle = parameter - turns;
    size_t next = 1;
    while (next + 1 < m_knots.size() && angle > m_knots[next])
      ++next;
    const double from = m_knots[next - 1], half = (m_knots[next] - from) / 2;
    // A rational quadratic arc runs with the tangent of half the angle from the middle of its
    // span. With knots 0 and 1.571, half is 0.785 and the angle 0.393 becomes 0.785 * (1 - 0.199 /
    // 0.414) = 0.408. Knots and the middle of a span map to themselves. Outside the knots the
    // parameter is returned unchanged.
    return angle < first || angle > last
             ? parameter
             : turns + from + half * (1 + std::tan((angle - from - half) / 2) / std::tan(half / 2));
  }

private:
  std::vector<double> m_knots;
  double m_period;
  bool m_isArc;
};

// True if the isoparametric curves in this direction are arcs of circles or ellipses.
bool isRound(const Handle(Geom_Surface) & surface, bool alongU)
{
  const GeomAdaptor_Surface ground(surface);
  const auto isArc = [](const Handle(Geom_Curve) & curve) {
    const GeomAbs_CurveType type = GeomAdaptor_Curve(curve).GetType();
    return type == GeomAbs_Circle || type == GeomAbs_Ellipse;
  };
  switch (ground.GetType())
  {
  // Here u is the angle and v runs along straight lines, so only u needs conversion.
  case GeomAbs_Cylinder:
  case GeomAbs_Cone: return alongU;
  case GeomAbs_Sphere:
  case GeomAbs_Torus: return true;
  // Along u each point turns about the axis. Along v the curve is the turned profile, which may be
  // an arc itself.
  case GeomAbs_SurfaceOfRevolution: return alongU || isArc(surface->UIso(ground.FirstUParameter()));
  case GeomAbs_SurfaceOfExtrusion: return alongU && isArc(surface->VIso(0));
  default: return false;
  }
}

class ConvertedSurface
{
public:
  explicit ConvertedSurface(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face, m_location))
  {
    // The basis surface is used, so that the bounds below are those of the full surface and the
    // cut depends only on what the face uses.
    if (const Handle(Geom_RectangularTrimmedSurface) part = Handle(Geom_RectangularTrimmedSurface)::DownCast(m_surface);
        !part.IsNull())
      m_surface = part->BasisSurface();
    double u[2], v[2], whole[4];
    BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
    m_surface->Bounds(whole[0], whole[1], whole[2], whole[3]);
    // A face that closes or crosses the seam in one direction needs the whole surface in that direction.
    const auto isPart = [](bool isPeriodic, const double(&used)[2], double first, double last) {
      // In a periodic direction with the range 0 to 6.283, a face from 1 to 4 is cut out, but one
      // from 5 to 7 crosses the seam and gets the full turn. In other directions a cut is made as
      // soon as the face stops short of a bound; this also gives endless surfaces such as planes a
      // finite range.
      return isPeriodic ? used[0] > first - kRounding && used[1] < last + kRounding &&
                            used[1] - used[0] < last - first - kRounding
                        : used[0] > first + kRounding || used[1] < last - kRounding;
    };
    const bool isPartU = isPart(m_surface->IsUPeriodic(), u, whole[0], whole[1]),
               isPartV = isPart(m_surface->IsVPeriodic(), v, whole[2], whole[3]);
    Handle(Geom_Surface) used = m_surface;
    if (isPartU && isPartV)
      used = new Geom_RectangularTrimmedSurface(m_surface, u[0], u[1], v[0], v[1]);
    else if (isPartU || isPartV)
      used = new Geom_RectangularTrimmedSurface(m_surface, isPartU ? u[0] : v[0], isPartU ? u[1] : v[1], isPartU);
    m_spline = GeomConvert::SurfaceToBSplineSurface(used);
    // The map for u must come first: placeOf takes them by position.
    for (const bool alongU : {true, false})
    {
      std::vector<double> knots;
      for (int i = 1; i <= (alongU ? m_spline->NbUKnots() : m_spline->NbVKnots()); ++i)
        knots.push_back(alongU ? m_spline->UKnot(i) : m_spline->VKnot(i));
      const double period = alongU ? (m_spline->IsUPeriodic() ? m_spline->UPeriod() : 0)
                                   : (m_spline->IsVPeriodic() ? m_spline->VPeriod() : 0);
      m_parameterMaps.emplace_back(std::move(knots), period, isRound(m_surface, alongU));
    }
  }

  const Handle(Geom_BSplineSurface) & spline() const { return m_spline; }
  const TopLoc_Location& location() const { return m_location; }

  // Converts parameters of the surface to those of the spline.
  gp_Pnt2d placeOf(const gp_Pnt2d& place) const
  {
    return {m_parameterMaps[0].of(place.X()), m_parameterMaps[1].of(place.Y())};
  }

  // Returns the pcurve of a border on the spline surface, with its old parameters. Sets `gap` to the largest distance in space
  // between the old border and the new one.
  Handle(Geom2d_Curve) placesOf(const Handle(Geom2d_Curve) & border, double first, double last, double& gap) const
  {
    constexpr int kFirstSteps = 4;
    constexpr size_t kMost = 4000, kMany = 100;
    std::vector<double> times = spansOf(Geom2dAdaptor_Curve(border, first, last));
    if (times.size() < kMany)
      times = eachDivided(times, kFirstSteps);
    while (times.size() < kMost)
    {
      const Handle(TColgp_HArray1OfPnt2d) places = new TColgp_HArray1OfPnt2d(1, int(times.size()));
      std::transform(times.begin(), times.end(), places->begin(),
                     [&](double time) { return placeOf(border->Value(time)); });
      Geom2dAPI_Interpolate line(places, new TColStd_HArray1OfReal(arrayOf(times)), false, Precision::PConfusion());
      line.Perform();
      if (!line.IsDone())
        return {};
      std::vector<double> finer = {first};
      gap = 0;
      for (size_t i = 1; i < times.size(); ++i)
      {
        double missed = 0;   // near the ends of the border the error is not largest in the middle
        for (const double share : {0.25, 0.5, 0.75})
        {
          const double time = times[i - 1] + share * (times[i] - times[i - 1]);
          const gp_Pnt2d there = line.Curve()->Value(time), old = border->Value(time);
          // The error is measured in space, not in parameters, as this is what the tolerance of
          // the edge must cover. Both surfaces are without the location, which does not change
          // distances.
          missed = std::max(missed, m_spline->Value(there.X(), there.Y()).Distance(m_surface->Value(old.X(), old.Y())));
        }
        gap = std::max(gap, missed);
        if (missed > Precision::Confusion() / 2)
          finer.push_back((times[i - 1] + times[i]) / 2);
        finer.push_back(times[i]);
      }
      // No interval was halved, so the last line is good enough, and `gap` holds the error of just
      // this pass.
      if (finer.size() == times.size())
        return Handle(Geom2d_Curve)(endedOnSeams(line.Curve(), gap));
      times = std::move(finer);
    }
    return {};
  }

private:
  // Moves ends that are slightly beside a seam onto it. The engine tolerates such ends on cylinders and the like, but hardly on
  // splines.
  Handle(Geom2d_BSplineCurve) endedOnSeams(Handle(Geom2d_BSplineCurve) border, double& gap) const
  {
    constexpr double kBeside = 1e-6;
    double u[2], v[2];
    m_spline->Bounds(u[0], u[1], v[0], v[1]);
    for (const int end : {1, border->NbPoles()})
      for (const int along : {1, 2})
        for (const double seam : along == 1 ? u : v)
        {
          // Read again for each bound, since an earlier step may have moved the other coordinate.
          // An end at (1e-7, 3e-7) near the corner (0, 0) goes to (0, 3e-7) first and then to the
          // corner.
          const gp_Pnt2d place = border->Pole(end);
          gp_Pnt2d there = place;
          there.SetCoord(along, seam);
          if (std::abs(place.Coord(along) - seam) > kBeside)
            continue;
          border->SetPole(end, there);
          gap = std::max(gap, m_spline->Value(there.X(), there.Y()).Distance(m_spline->Value(place.X(), place.Y())));
        }
    return border;
  }

  // Must be declared before m_surface: the initialiser of m_surface fills it in, which needs a
  // location that already exists.
  TopLoc_Location m_location;
  Handle(Geom_Surface) m_surface;
  Handle(Geom_BSplineSurface) m_spline;
  std::vector<ParameterMap> m_parameterMaps;
};

// Replaces all surfaces by splines. Edges and vertices keep their position, but are new ones, so that their tolerances may grow.
class ToSplines : public Resurfacing
{
public:
  Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                              double& tolerance, Standard_Boolean& turnsWires, Standard_Boolean& turnsFace) override
  {
    // A face that is on a spline already keeps its surface; NewCurve2d makes the same distinction.
    if (!splineSurfaceOf(face).IsNull())
      return false;
    const ConvertedSurface& converted = convertedSurfaceOf(face);
    surface = converted.spline();
    location = converted.location();
    tolerance = BRep_Tool::Tolerance(face);
    turnsWires = turnsFace = false;
    return true;
  }
  Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                            double& tolerance) override
  {
    double first, last;
    curve = BRep_Tool::Curve(edge, location, first, last);
    tolerance = BRep_Tool::Tolerance(edge);
    return true;
  }
  Standard_Boolean NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override
  {
    point = BRep_Tool::Pnt(vertex);
    tolerance = BRep_Tool::Tolerance(vertex);
    return true;
  }
  Standard_Boolean NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                              Handle(Geom2d_Curve) & curve, double& tolerance) override
  {
    double first, last, gap = 0;
    const Handle(Geom2d_Curve) border = BRep_Tool::CurveOnSurface(edge, face, first, last);
    if (!splineSurfaceOf(face).IsNull())   // the surface stays, but the edge is a new one
    {
      curve = border;
      tolerance = BRep_Tool::Tolerance(edge);
      return !curve.IsNull();
    }
    curve = convertedSurfaceOf(face).placesOf(border, first, last, gap);
    // The old tolerance and the new deviation may add up: 1e-7 with a gap of 4e-8 gives 1.4e-7.
    tolerance = BRep_Tool::Tolerance(edge) + gap;
    m_tolerances.emplace_back(edge, tolerance);
    // One border without a pcurve spoils the whole conversion. The return value speaks for this
    // edge only, so the flag carries the failure to convertFacesToSplines.
    isExact = isExact && !curve.IsNull();
    return !curve.IsNull();
  }

  // Sets the tolerances of the new edges, for the engine ignores those that NewCurve2d returns.
  void widen(BRepTools_Modifier& made) const
  {
    // An edge is listed once for each time it was converted, often for two faces. LimitTolerance
    // with one bound only raises tolerances, so the largest value wins in any order.
    for (const auto& [edge, tolerance] : m_tolerances)
    {
      const TopoDS_Edge now = TopoDS::Edge(made.ModifiedShape(edge));
      ShapeFix_ShapeTolerance().LimitTolerance(now, tolerance);
    }
  }

  bool isExact = true;

private:
  // Converts each face once and keeps the result, for the modifier asks for its surface and then
  // for each of its borders. Faces are compared without regard to orientation.
  const ConvertedSurface& convertedSurfaceOf(const TopoDS_Face& face)
  {
    for (const auto& [known, converted] : m_converted)
      if (known.IsSame(face))
        return converted;
    return m_converted.emplace_back(face, ConvertedSurface(TopoDS::Face(face.Oriented(TopAbs_FORWARD)))).second;
  }

  // A list, because the references returned by convertedSurfaceOf must stay valid when more faces
  // are added.
  std::list<std::pair<TopoDS_Face, ConvertedSurface>> m_converted;
  std::vector<std::pair<TopoDS_Edge, double>> m_tolerances;
};

}   // namespace

Outcome convertFacesToSplines(const TopoDS_Shape& body)
{
  // The handle is kept beside the modifier, since the flag and the tolerances gathered during its
  // run are needed afterwards.
  const Handle(ToSplines) conversion = new ToSplines;
  BRepTools_Modifier modifier(body, conversion);
  if (!modifier.IsDone() || !conversion->isExact)
    return failure("the surfaces have no exact form as splines");
  // Comes before resurfaced, which passes on the current tolerance of an edge when it drops a
  // spare pcurve.
  conversion->widen(modifier);
  return resurfaced(body, modifier);
}

}   // namespace kel
