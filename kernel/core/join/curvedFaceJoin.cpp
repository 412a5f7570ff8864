#include "curvedFaceJoin.h"

#include "pieceJoin.h"

#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "../shape/sphereFaces.h"
#include "../spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp.hxx>
#include <gp_Trsf2d.hxx>

#include <optional>

namespace kel {

namespace {

// Maps the parameters of one surface to those of another that has the same form and place.
struct ParameterMap
{
  gp_Trsf2d transform;
  bool isTurnedOver = false;   // the normals of the surfaces are opposite
};

// True if the parameters lie within the surface. A spline surface can be evaluated a little beyond its borders, but no face can lie
// there.
bool isWithin(const gp_Pnt2d& place, const BRepAdaptor_Surface& surface)
{
  const auto liesBetween = [](double first, double at, double last) {
    const double slack = Precision::PConfusion() * (1 + std::abs(at));
    return first - slack <= at && at <= last + slack;
  };
  return (surface.IsUPeriodic() || liesBetween(surface.FirstUParameter(), place.X(), surface.LastUParameter())) &&
         (surface.IsVPeriodic() || liesBetween(surface.FirstVParameter(), place.Y(), surface.LastVParameter()));
}

// Returns the map between the surfaces of two faces. Nothing if these differ, or are planes or spheres.
std::optional<ParameterMap> parameterMapAt(const TopoDS_Edge& between, const TopoDS_Face& from, const TopoDS_Face& to)
{
  const BRepAdaptor_Surface own(from, false), other(to, false);
  const GeomAbs_SurfaceType kind = own.GetType();
  if (kind != other.GetType() || kind == GeomAbs_Plane || kind == GeomAbs_Sphere)
    return {};
  const bool isFreeForm =
    kind > GeomAbs_Torus && kind != GeomAbs_SurfaceOfExtrusion && kind != GeomAbs_SurfaceOfRevolution;
  const Handle(Geom2d_Curve) pcurve = pcurveOf(between, from), there = pcurveOf(between, to);
  if (pcurve.IsNull() || there.IsNull())
    return {};
  double first = 0, last = 0;
  BRep_Tool::Range(between, first, last);
  const gp_Pnt2d start = pcurve->Value((first + last) / 2), end = there->Value((first + last) / 2);
  const TangentPlane here = tangentPlaneAt(own, start), beyond = tangentPlaneAt(other, end);
  const bool isUTurned = here.du * beyond.du < 0, isVTurned = here.dv * beyond.dv < 0;
  ParameterMap map;
  map.isTurnedOver = isUTurned != isVTurned;
  if (map.isTurnedOver)
    map.transform.SetMirror(isUTurned ? gp::OY2d() : gp::OX2d());
  else if (isUTurned)
    map.transform.SetMirror(gp::Origin2d());
  map.transform.SetTranslationPart(end.XY() - start.Transformed(map.transform).XY());

  constexpr int kSamples = 8;   // samples in each span, more than any spline needs
  double u[2], v[2];
  BRepTools::UVBounds(from, u[0], u[1], v[0], v[1]);
  for (const double atU : eachDivided(spansOf(own, true, u[0], u[1]), kSamples))
    for (const double atV : eachDivided(spansOf(own, false, v[0], v[1]), kSamples))
    {
      const gp_Pnt2d place = gp_Pnt2d(atU, atV).Transformed(map.transform);
      if (isFreeForm && !isWithin(place, other))
        return {};
      if (own.Value(atU, atV).Distance(other.Value(place.X(), place.Y())) > Precision::Confusion())
        return {};
    }
  return map;
}

// Returns the surface of a face without trimming. The surface of a pipe, for example, is trimmed just beyond the face, which leaves
// no room for a neighbour.
Handle(Geom_Surface) wholeSurfaceOf(const TopoDS_Face& face, TopLoc_Location& location)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, location);
  const auto part = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface);
  return part.IsNull() ? surface : part->BasisSurface();
}

// Returns the face, moved to the untrimmed surface of the other one, which has room for both.
TopoDS_Face onSurfaceOf(const TopoDS_Face& face, const ParameterMap& map, const TopoDS_Face& other)
{
  // On a closed surface, the two faces may need different pcurves for the same edge. So each gets a copy of the surface.
  TopLoc_Location location;
  const auto surface = Handle(Geom_Surface)::DownCast(wholeSurfaceOf(other, location)->Copy());
  const BRep_Builder builder;
  TopoDS_Face laid;
  builder.MakeFace(laid, surface, location, BRep_Tool::Tolerance(face));
  const TopoDS_Shape own = face.Oriented(TopAbs_FORWARD);
  for (TopoDS_Iterator loop(own); loop.More(); loop.Next())
    builder.Add(laid, map.isTurnedOver ? loop.Value().Reversed() : loop.Value());
  for (const TopoDS_Shape& shape : entitiesOf(own, TopAbs_EDGE))
  {
    const TopoDS_Edge edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
    const auto placeOf = [&](const TopoDS_Shape& side) {
      const Handle(Geom2d_Curve) pcurve = pcurveOf(side, own);
      return pcurve.IsNull() ? pcurve : Handle(Geom2d_Curve)::DownCast(pcurve->Transformed(map.transform));
    };
    Handle(Geom2d_Curve) left = placeOf(edge), right = placeOf(edge.Reversed());
    if (map.isTurnedOver)
      std::swap(left, right);
    if (BRep_Tool::IsClosed(edge, face))
      builder.UpdateEdge(edge, left, right, surface, location, BRep_Tool::Tolerance(edge));
    else
      builder.UpdateEdge(edge, left, surface, location, BRep_Tool::Tolerance(edge));
    if (double first = 0, last = 0; BRep_Tool::Degenerated(edge))
    {
      BRep_Tool::Range(edge, face, first, last);
      builder.Range(edge, surface, location, first, last);
    }
  }
  return TopoDS::Face(laid.Oriented(map.isTurnedOver ? TopAbs::Reverse(face.Orientation()) : face.Orientation()));
}

struct LaidFace
{
  TopoDS_Shape wall, laid;
};

// True if the face and those beside it cover no more than one turn of a closed surface. If they covered more, the seam of the
// joined face would lie on one of its borders.
bool staysWithinTurn(Bnd_Box2d others, const TopoDS_Face& wall, const ParameterMap& map,
                     const BRepAdaptor_Surface& surface)
{
  constexpr double kSlack = 1e-6;
  double u[2], v[2];
  BRepTools::UVBounds(wall, u[0], u[1], v[0], v[1]);
  for (const int end : {0, 1})
    others.Add(gp_Pnt2d(u[end], v[end]).Transformed(map.transform));
  others.Get(u[0], v[0], u[1], v[1]);
  return (!surface.IsUPeriodic() || u[1] - u[0] < surface.UPeriod() + kSlack) &&
         (!surface.IsVPeriodic() || v[1] - v[0] < surface.VPeriod() + kSlack);
}

// Returns all faces, each moved to the surface of the first one.
std::vector<LaidFace> onOneSurface(const std::vector<TopoDS_Shape>& walls)
{
  const TopoDS_Face& first = TopoDS::Face(walls[0]);
  TopLoc_Location location;
  const bool hasRoom = wholeSurfaceOf(first, location) == BRep_Tool::Surface(first, location);
  std::vector<LaidFace> laid = {{first, hasRoom ? first : onSurfaceOf(first, {}, first)}};
  TopTools_MapOfShape known;
  known.Add(walls[0]);
  const BRepAdaptor_Surface surface(first, false);
  Bnd_Box2d places;
  BRepTools::AddUVBounds(TopoDS::Face(laid[0].laid), places);
  const auto mapTo = [&](const TopoDS_Shape& ground, const TopoDS_Shape& wall) {
    std::optional<ParameterMap> any;
    for (TopExp_Explorer edge(wall, TopAbs_EDGE); edge.More(); edge.Next())
      if (const auto map = parameterMapAt(TopoDS::Edge(edge.Current()), TopoDS::Face(wall), TopoDS::Face(ground)))
      {
        if (staysWithinTurn(places, TopoDS::Face(wall), *map, surface))
          return map;
        if (!any)
          any = map;
      }
    return any;
  };
  for (size_t i = 0; i < laid.size(); ++i)
    for (const TopoDS_Shape& wall : walls)
      if (const auto map = known.Contains(wall) ? std::nullopt : mapTo(laid[i].laid, wall))
      {
        known.Add(wall);
        laid.push_back({wall, onSurfaceOf(TopoDS::Face(wall), *map, TopoDS::Face(laid[i].laid))});
        BRepTools::AddUVBounds(TopoDS::Face(laid.back().laid), places);
      }
  return laid;
}

}   // namespace

bool lieOnOneCurvedSurface(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other)
{
  return lieOnOneSphere(one, other) || parameterMapAt(edge, one, other);
}

Outcome joinCurvedFaces(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  Outcome result = sameEntities(body);
  TopTools_MapOfShape staying = keep;
  const std::vector<std::vector<TopoDS_Shape>> groups =
    connectedFaces(body, [&](const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other) {
      const bool goesOn = !keep.Contains(edge) && lieOnOneCurvedSurface(edge, one, other);
      if (!goesOn)
        staying.Add(edge);
      return goesOn;
    });
  if (groups.empty())
    return result;

  std::vector<LaidFace> walls;
  std::vector<TopoDS_Shape> onSpheres;
  for (const std::vector<TopoDS_Shape>& group : groups)
    if (BRepAdaptor_Surface(TopoDS::Face(group[0]), false).GetType() == GeomAbs_Sphere)
      onSpheres.insert(onSpheres.end(), group.begin(), group.end());
    else
      for (LaidFace& wall : onOneSurface(group))
        walls.push_back(std::move(wall));
  TopTools_DataMapOfShapeShape laid, originals;
  std::vector<TopoDS_Shape> pieces;
  for (const LaidFace& one : walls)
  {
    laid.Bind(one.wall, one.laid);
    originals.Bind(one.laid, one.wall);
    pieces.push_back(one.laid);
  }
  const auto exchanged = [](const TopoDS_Shape& shape, const TopTools_DataMapOfShapeShape& faces) {
    return withReplacedFaces(shape, [&](const TopoDS_Shape& face) -> std::vector<TopoDS_Shape> {
      const TopoDS_Shape* const other = faces.Seek(face);
      return {other ? *other : face};
    });
  };
  const Outcome joined = joinPieces(exchanged(body, laid), pieces, staying);
  if (joined.status != Velt::Ok)
    return joined;
  result.shape = exchanged(joined.shape, originals);   // faces that were not joined get their own surface back
  result.history = new BRepTools_History;
  for (const LaidFace& one : walls)
    for (const TopoDS_Shape& whole : joined.history->Modified(one.laid))
      result.history->AddModified(one.wall, whole);

  if (Outcome spheres = joinOnSpheres(result.shape, onSpheres, staying); spheres.status == Velt::Ok)
    result = then(std::move(result), std::move(spheres));
  return result;
}

}   // namespace kel
