#include "faceMoves.h"

#include "../alarm.h"
#include "../blend/reblend.h"
#include "../boolean/cuts.h"
#include "../planar.h"
#include "../rebuild/collisions.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/featureEdits.h"
#include "../rebuild/offsetSurface.h"
#include "../rebuild/resurface.h"
#include "../relocation.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/splines.h"
#include "../shape/wires.h"
#include "../surf/skin.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the plane of a tapered face: turned about the line in which it crosses the neutral plane. Nothing if it is parallel to
// that plane.
std::optional<gp_Pln> taperedPlane(const gp_Pln& plane, const gp_Ax1& draft, double angle)
{
  const gp_Vec up = draft.Direction(), normal = plane.Axis().Direction();
  const gp_Vec out = normal - up * normal.Dot(up);
  if (out.Magnitude() < Precision::Angular())
    return {};
  // The direction of the normal within the neutral plane, in which the crossing lies `distance` away from the origin of the draft.
  const gp_Vec outwards = out / out.Magnitude();
  const double distance = gp_Vec(draft.Location(), plane.Location()).Dot(normal) / outwards.Dot(normal);
  return gp_Pln(draft.Location().Translated(outwards * distance), outwards * std::cos(angle) + up * std::sin(angle));
}

bool isClosed(const Geom_Curve& curve)
{
  return curve.Value(curve.FirstParameter()).Distance(curve.Value(curve.LastParameter())) < Precision::Confusion();
}

// True if a closed curve has a corner at its start.
bool hasCornerAtStart(const Geom_Curve& curve)
{
  return tangentAt(curve, curve.FirstParameter()).derivative.Angle(tangentAt(curve, curve.LastParameter()).derivative) >
         kSmoothAngle;
}

// Divides extruded faces that meet themselves in a corner into two halves, so that these can be inclined to each other.
Outcome withCornersBetweenFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  std::vector<TopoDS_Shape> lines;
  for (const TopoDS_Shape& face : faces)
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face));
    if (surface.GetType() != GeomAbs_SurfaceOfExtrusion)
      continue;
    const Handle(Geom_Surface) all = BRep_Tool::Surface(TopoDS::Face(face));
    const double first = surface.FirstUParameter(), last = surface.LastUParameter();
    const Handle(Geom_Curve) border = all->VIso(surface.FirstVParameter());
    if (border->Value(first).Distance(border->Value(last)) < Precision::Confusion() && hasCornerAtStart(*border))
      lines.push_back(
        BRepBuilderAPI_MakeEdge(all->UIso((first + last) / 2), surface.FirstVParameter(), surface.LastVParameter()));
  }
  Outcome same;
  same.shape = body;
  return lines.empty() ? same : imprint(body, compoundOf(lines));
}

// Returns the curve with straight extensions at both ends.
Handle(Geom_Curve) extended(const Handle(Geom_Curve) & curve, double length)
{
  Handle(Geom_BoundedCurve) result = GeomConvert::CurveToBSplineCurve(curve);
  for (const bool after : {false, true})
  {
    const auto [end, tangent] = tangentAt(*result, after ? result->LastParameter() : result->FirstParameter());
    GeomLib::ExtendCurveToPoint(result, end.Translated(tangent.Normalized() * (after ? length : -length)), 2, after);
  }
  return result;
}

// Returns the inclined surface of a wall that was extruded along the draft direction from a curve perpendicular to it. Straight
// lines lead from an offset of the curve below the face to one above it. Null for other faces, or if there is no such offset.
Handle(Geom_Surface) taperedExtrusion(const TopoDS_Face& face, const gp_Ax1& draft, double angle)
{
  const gp_Dir up = draft.Direction();
  const auto heightOf = [&](const gp_Pnt& point) { return gp_Vec(draft.Location(), point).Dot(up); };
  const auto wall = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(bareSurface(face));
  if (wall.IsNull() || !wall->Direction().IsParallel(up, Precision::Angular()))
    return {};

  // A face that is closed smoothly needs the whole curve, any other one only its own part.
  Handle(Geom_Curve) curve = wall->BasisCurve();
  const BRepAdaptor_Surface own(face);
  const bool whole =
    isClosed(*curve) && !hasCornerAtStart(*curve) &&
    own.LastUParameter() - own.FirstUParameter() > (1 - kRounding) * (curve->LastParameter() - curve->FirstParameter());
  if (!whole)
    curve = new Geom_TrimmedCurve(curve, own.FirstUParameter(), own.LastUParameter());
  const double height = heightOf(curve->Value(curve->FirstParameter()));
  for (const double share : {0.2, 0.4, 0.6, 0.8, 1.0})
    if (const double t = curve->FirstParameter() * (1 - share) + curve->LastParameter() * share;
        std::abs(heightOf(curve->Value(t)) - height) > Precision::Confusion())
      return {};

  double low = HUGE_VAL, high = -HUGE_VAL;   // heights of the lowest and the highest vertex
  for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
  {
    low = std::min(low, heightOf(BRep_Tool::Pnt(TopoDS::Vertex(vertex))));
    high = std::max(high, heightOf(BRep_Tool::Pnt(TopoDS::Vertex(vertex))));
  }
  const double margin = 0.05 * (high - low);
  if (!whole)   // where a corner opens, the offsets have to be longer than the curve
    curve = extended(curve, 2 * std::max(std::abs(low), std::abs(high)) * std::abs(std::tan(angle)));
  const auto parallelAt = [&](double at) -> Handle(Geom_Curve) {
    const double inward = at * std::tan(angle);
    const Handle(Geom_BSplineCurve) parallel =
      offsetCurve(curve, face.Orientation() == TopAbs_REVERSED ? inward : -inward, wall->Direction());
    return parallel.IsNull() ? nullptr : Handle(Geom_Curve)::DownCast(parallel->Translated(gp_Vec(up) * (at - height)));
  };
  Handle(Geom_Curve) first = parallelAt(low - margin), last = parallelAt(high + margin);
  if (first.IsNull() || last.IsNull())
    return {};
  if (wall->Direction().Dot(up) < 0)
    std::swap(first, last);
  return ruledSurfaces(ribbonOf({first, last})).front();
}

// Returns the surface of a face at this angle to the direction. Null if the face is perpendicular to it, or curved along it.
Handle(Geom_Surface) taperedSurface(const TopoDS_Face& face, const gp_Ax1& draft, double angle)
{
  if (const std::optional<gp_Pln> plane = planeOf(face))
  {
    const std::optional<gp_Pln> turned = taperedPlane(*plane, draft, angle);
    return turned ? flatSurface(face, *turned) : nullptr;
  }
  const BRepAdaptor_Surface surface(face, false);
  const bool isCone = surface.GetType() == GeomAbs_Cone;
  if (!isCone && surface.GetType() != GeomAbs_Cylinder)
    return taperedExtrusion(face, draft, angle);
  gp_Ax3 axes = isCone ? surface.Cone().Position() : surface.Cylinder().Position();
  if (!axes.Direction().IsParallel(draft.Direction(), Precision::Angular()))
    return {};
  // The circle at the neutral height stays.
  const double height = gp_Vec(axes.Location(), draft.Location()) * gp_Vec(axes.Direction());
  const double radius =
    isCone ? surface.Cone().RefRadius() + height * std::tan(surface.Cone().SemiAngle()) : surface.Cylinder().Radius();
  if (radius < Precision::Confusion())
    return {};
  axes.Translate(gp_Vec(axes.Direction()) * height);
  if (std::abs(angle) < Precision::Angular())
    return new Geom_CylindricalSurface(axes, radius);
  const double lean = axes.Direction().Dot(draft.Direction()) > 0 ? angle : -angle;
  return new Geom_ConicalSurface(axes, bulgesOut(face) ? -lean : lean, radius);
}

Outcome taperSurfaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft,
                      double angle)
{
  std::vector<NewSurface> surfaces;
  for (const TopoDS_Shape& face : faces)
  {
    surfaces.push_back({face, taperedSurface(TopoDS::Face(face), draft, angle)});
    if (surfaces.back().surface.IsNull())
      return failure("a face cannot lean: it is bent, or lies across the direction");
  }
  return resurface(body, surfaces);
}

// Tapers faces by the engine. It also inclines all faces that continue them smoothly, such as all walls of a block whose vertical
// edges are rounded. Angles near zero change nothing there. So the engine is called with a larger one to find out which faces lean
// together, and these get new surfaces.
Outcome taperByEngine(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft,
                      double angle)
{
  constexpr double kLeast = 1e-4;   // in radians; with less the engine changes nothing and reports success
  const auto isUpright = [&](const TopoDS_Shape& face) {
    const std::optional<FacePoint> inside = innerPoint(TopoDS::Face(face));
    return inside && inside->normal.IsNormal(draft.Direction(), kParallel);
  };
  const bool isTooSmall = std::abs(angle) <= kLeast && !std::all_of(faces.begin(), faces.end(), isUpright);
  Outcome own = copied(body);   // the engine writes into what it is given, also where it fails
  // The engine only follows edges that are marked as smooth, which depends on how the body was made. Lines across the draft
  // direction stay unmarked, because a wall may lean on one side of its parting line alone.
  TopTools_ListOfShape rising;
  for (const EdgeWithFaces& between : edgesBetween(facesAtEdges(own.shape)))
    if (const gp_Vec along(startOf(between.edge), endOf(between.edge));
        std::abs(along.Dot(draft.Direction())) > kSamePlace)
      rising.Append(between.edge);
  BRepLib::EncodeRegularity(own.shape, rising, kParallel);
  BRepOffsetAPI_DraftAngle engine(own.shape);
  for (const TopoDS_Shape& face : orientedAsIn(own.shape, heirsOfAll(own.history, faces)))
  {
    engine.Add(TopoDS::Face(face), draft.Direction(), isTooSmall ? 10 * kLeast : angle,
               gp_Pln(draft.Location(), draft.Direction()));
    if (!engine.AddDone())
      return failure("a face cannot lean: its form or a smooth neighbour does not allow it");
  }
  {
    // The engine may search without end for the intersection of an inclined cone and its neighbour.
    const Alarm alarm(entitiesOf(body, TopAbs_FACE).size());
    engine.Build();
  }
  if (!engine.IsDone())
    return failure("the faces around do not follow this far");
  if (isTooSmall)
  {
    const TopTools_ListOfShape& leaning = engine.ModifiedFaces();
    Outcome leant = taperSurfaces(own.shape, orientedAsIn(own.shape, {leaning.begin(), leaning.end()}), draft, angle);
    return then(std::move(own), std::move(leant));
  }
  Outcome result;
  result.shape = engine.Shape();
  result.history = historyOfCopies(own.shape, engine);
  return then(std::move(own), std::move(result));
}

}   // namespace

Outcome taperFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft, double angle)
{
  if (faces.empty() || !std::isfinite(angle) || std::abs(angle) >= M_PI_2 - Precision::Angular())
    return failure("the faces or the angle make no sense", Velt::InvalidInput);

  Outcome divided = withCornersBetweenFaces(body, faces);
  if (divided.status != Velt::Ok)
    return divided;
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& part : heirsOf(divided.history, face))
      parts.push_back(part);
  const auto taper = [&](const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& own, double lean) {
    const auto byEngine = [&](const TopoDS_Shape& now, const std::vector<TopoDS_Shape>& there) {
      return editCheck(now)(taperByEngine(now, there, draft, lean));
    };
    const auto turned = [&] {
      return editBesideFillets(shape, own, [&](const TopoDS_Shape& now, const std::vector<TopoDS_Shape>& there) {
        std::vector<Way> ways{
          {"surfaces leant", [&] { return editCheck(now)(taperSurfaces(now, there, draft, lean)); }}};
        if (!now.IsSame(shape))   // without the fillets, the engine inclines no other wall
          ways.push_back({"leant by the engine", [&] { return byEngine(now, there); }});
        return tryWays(ways);
      });
    };
    return tryWays({{"surfaces leant", turned}, {"leant by the engine", [&] { return byEngine(shape, own); }}});
  };
  const std::vector<TopoDS_Shape> own = orientedAsIn(divided.shape, parts);
  Outcome result = editInPlaceOrApart(
    [&] { return taper(divided.shape, own, angle); }, divided.shape, own, 0,
    [&](const Feature& feature) { return taper(feature.solid, feature.faces, feature.isHole ? -angle : angle); });
  return then(std::move(divided), std::move(result));
}

}   // namespace kel
