// Exported functions that read, edit, fillet and intersect the curves of wires.
#include "geIntersect.h"
#include "geOcct.h"
#include "gePlane.h"
#include "geUtil.h"
#include "guarded.h"
#include "hostCurves.h"
#include "kelSurf.h"
#include "tolerances.h"
#include "tree/topology.h"

#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRep_Tool.hxx>
#include <Geom_BoundedCurve.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <cmath>

using namespace kel;

namespace {

// Reads, builds and changes curves that callers hold as bodies, edges or plain points. The editing
// functions share one path: editSpline takes the single edge of a wire as a Piece, lets a lambda
// compute a new spline from it, and commits a wire made of that spline. The querying functions
// work on a host curve taken from the shape instead and leave their input as it is. filletSplines
// needs both views, the host curve to translate the caller's parameters and the Piece for the
// geometric search. Except in splineFitPeriodic, the geometry runs inside guarded.
struct Piece
{
  TopoDS_Edge edge;
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;

  Handle(Geom_BSplineCurve) spline() const { return splineOf(curve, first, last); }
};

// Returns the curve of a shape that consists of a single edge: an edge, a wire or a body. Otherwise nothing.
std::optional<Piece> singleCurve(const TopoDS_Shape& shape)
{
  const std::vector<TopoDS_Wire> wires = wiresOf(shape);
  // No wire and several wires both give an empty list here, so the one size check below refuses
  // them together with wires of several edges.
  const std::vector<TopoDS_Edge> edges = wires.size() == 1 ? edgesAlong(wires.front()) : std::vector<TopoDS_Edge>();
  if (edges.size() != 1)
    return {};
  Piece piece;
  piece.edge = edges.front();
  // Also fills in the range of the edge. The curve itself may reach beyond that range, so first
  // and last must travel with it.
  piece.curve = BRep_Tool::Curve(piece.edge, piece.first, piece.last);
  return piece;
}

// Returns the curve as a spline to be edited; a periodic one stays periodic.
Handle(Geom_BSplineCurve) editable(const Piece& piece)
{
  // The cast gives null for any other kind of curve, which then goes through spline() like a
  // spline that is not periodic. A periodic spline is returned whole, without regard to first and
  // last.
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(piece.curve);
  return !spline.IsNull() && spline->IsPeriodic() ? spline : piece.spline();
}

// Replaces the curve of a wire by the one that `edit` returns.
template<class Edit>
Status editSpline(BODY* wire, const char* operation, Edit&& edit)
{
  Body* body = asBody(wire);
  if (!body)
    return Velt::InvalidInput;
  const TopoDS_Shape shape = shapeOf(*body);
  // The edit runs before anything is committed: a refusal inside the lambda reaches commit as a
  // failed outcome, not as a half-changed wire.
  return commit(*body, guarded(operation, [&] {
    const std::optional<Piece> piece = singleCurve(shape);
    if (!piece)
      return failure("the wire is not one curve", Velt::InvalidInput);
    // An edit reports that it is impossible by returning a null handle.
    const Handle(Geom_BSplineCurve) edited = edit(*piece);
    if (edited.IsNull())
      return failure("the curve cannot be changed like this");
    const TopoDS_Edge edge = edgeAlong(edited);
    return edge.IsNull() ? failure("nothing of the curve would be left") : wireOf({edge}, {piece->edge});
  }));
}

}   // namespace

namespace VxModeler::CurveUtils {

// Returns false and leaves the spline null if fewer than three points remain or the fit is
// invalid. The three unnamed flags have no effect.
bool splineFitPeriodic(const VxArray<VxGePoint3d>& points, int degree, double fitTolerance, int knotParameterization,
                       BODY*& spline, bool, bool, bool)
{
  spline = nullptr;
  VxGeFitData data;
  // Each point is compared with the last one kept, so a run of equal points shrinks to its first.
  // The points A, A, B, C, A become A, B, C, A here, and the step below drops the closing A.
  for (const VxGePoint3d& point : points)
    if (data.points.isEmpty() || !point.isEqualTo(data.points.last()))
      data.points.append(point);
  // The periodic fit closes the curve by itself, so a repeated start point would be a duplicate.
  if (data.points.length() > 1 && data.points.first().isEqualTo(data.points.last()))
    data.points.setLogicalLength(data.points.length() - 1);
  if (data.points.length() < 3)
    return false;
  data.periodic = true;
  data.fitTol = fitTolerance;
  // No knots are passed on, so a custom parameterization has nothing to work with and chord length
  // takes its place.
  data.knotParam = knotParameterization == VxGe::kCustomParameterization
                     ? VxGe::kChord
                     : VxGe::KnotParameterization(knotParameterization);
  const VxGeNurbCurve3d curve(data, degree);
  return curve.isValid() && (spline = Create::wireFromVxGeCurve(curve)) != nullptr;
}

bool getSplineDefnData(const ENTITY* entity, int& degree, bool& rational, bool& periodic, VxArray<VxGePoint3d>& points,
                       VxGeKnotVector& knots, VxArray<double>& weights)
{
  const TopoDS_Shape shape = shapeOf(entity);
  return !shape.IsNull() && guarded("getSplineDefnData", false, [&] {
    const HostCurve curve = hostCurveOf(shape);
    if (!curve)
      return false;
    const VxGeNurbCurve3d spline(*curve);
    if (!spline.isValid())
      return false;
    // The results are written from here on, after the checks, so a shape without a usable curve
    // leaves the caller's variables untouched.
    degree = spline.degree();
    rational = spline.isRational();
    periodic = spline.isPeriodic();
    knots = spline.knots();
    weights = spline.weights();
    // The array may hold points from an earlier call, and append would add to them.
    points.removeAll();
    for (int i = 0; i < spline.numControlPoints(); ++i)
      points.append(spline.controlPointAt(i));
    return true;
  });
}

// The picks are parameters on the two curves and choose where the circle is sought. On success the
// caller receives a newly allocated arc and the parameters of its two touching points.
bool filletSplines(const BODY* first, double firstPick, const BODY* second, double secondPick,
                   const VxGeVector3d& normal, double radius, VxGeCircArc3d*& arc, double& firstParam,
                   double& secondParam)
{
  arc = nullptr;
  const TopoDS_Shape shapes[] = {shapeOf(first), shapeOf(second)};
  if (shapes[0].IsNull() || shapes[1].IsNull() || !std::isfinite(radius) || radius < Precision::Confusion() ||
      normal.isZeroLength())
    return false;
  return guarded("filletSplines", false, [&] {
    const HostCurve curves[] = {hostCurveOf(shapes[0]), hostCurveOf(shapes[1])};
    const std::optional<Piece> pieces[] = {singleCurve(shapes[0]), singleCurve(shapes[1])};
    if (!curves[0] || !curves[1] || !pieces[0] || !pieces[1])
      return false;
    // The first pick also fixes the plane of the fillet, which passes through it perpendicular to
    // the normal.
    const gp_Pnt picks[] = {toGp(curves[0]->evalPoint(firstPick)), toGp(curves[1]->evalPoint(secondPick))};
    const std::optional<TangentCircle> found = circleBetween(pieces[0]->spline(), picks[0], pieces[1]->spline(),
                                                             picks[1], gp_Pln(picks[0], gp_Dir(toGp(normal))), radius);
    if (!found)
      return false;
    const gp_Vec from(found->centre, found->first), to(found->centre, found->second);
    const gp_Vec up = from.Crossed(to);   // the arc takes the shorter way round
    // The length of the cross product is radius² times the sine of the angle: 4 for radius 2 and a
    // right angle. It vanishes if the touching points coincide or lie opposite each other, and
    // then gives no axis for the arc. Scaling by radius² makes the test independent of size.
    if (up.Magnitude() < kRounding * radius * radius)
      return false;
    // The angle is measured from the first touching point about `up`, not about the caller's
    // normal, so the arc always runs from the first curve to the second.
    arc = new VxGeCircArc3d(fromGp(found->centre), fromGp(up), fromGp(from), radius, 0, from.Angle(to));
    firstParam = curves[0]->paramOf(fromGp(found->first));
    secondParam = curves[1]->paramOf(fromGp(found->second));
    return true;
  });
}

EDGE* projectCurve(const EDGE* edge, const VxGePoint3d& planePoint, const VxGeVector3d& planeNormal,
                   const VxGeVector3d& direction)
{
  const TopoDS_Shape shape = shapeOf(edge);
  const double across = planeNormal.dotProduct(direction);
  // Refuses a direction that runs along the plane. The lengths make the test independent of scale,
  // and the negated comparison also catches zero vectors and NaN.
  if (shape.IsNull() || !(std::abs(across) > kRounding * planeNormal.length() * direction.length()))
    return nullptr;
  return asEdge(createPiece(guarded("projectCurve", TopoDS_Edge(), [&] {
    // The projection of x along the direction: x - direction * (x - point) . normal / (direction . normal).
    VxGeMatrix3d along;
    const double n[] = {planeNormal.x, planeNormal.y, planeNormal.z}, d[] = {direction.x, direction.y, direction.z};
    const double level = planeNormal.dotProduct(planePoint - VxGePoint3d::kOrigin) / across;
    // Subtracts from the identity that the matrix starts as. For the plane z = 5 with normal (0,
    // 0, 1) and direction (0, 0, 2), `across` is 2 and `level` 2.5: the z row becomes 1 - 2 * 1 /
    // 2 = 0 with offset 2 * 2.5 = 5, so every point lands on z = 5.
    for (int row = 0; row < 3; ++row)
    {
      for (int column = 0; column < 3; ++column)
        along(row, column) -= d[row] * n[column] / across;
      along(row, 3) = d[row] * level;
    }
    const HostCurve curve = hostCurveOf(shape);
    const HostCurve image(curve ? curve->affineImage(along) : nullptr);
    return image ? edgeAlong(*image) : TopoDS_Edge();
  })));
}

// Returns the number of intersections even if `points` is null, so a caller can merely count them.
// Found points are added to what the list already holds.
int intersectCurveWithSelf(const BODY* wire, CurveIntxnPtList* points)
{
  const TopoDS_Shape shape = shapeOf(wire);
  if (shape.IsNull())
    return 0;
  return guarded("intersectCurveWithSelf", 0, [&] {
    const HostCurve curve = hostCurveOf(shape);
    if (!curve)
      return 0;
    const VxGeCurveCurveInt3d meetings(*curve, *curve);
    for (int i = 0; points && i < meetings.numIntPoints(); ++i)
    {
      const VxGePoint3d point = meetings.intPoint(i);
      double t1 = 0, t2 = 0;
      meetings.getIntParams(i, t1, t2);
      points->addPoint(point.x, point.y, point.z, t1, t2, 0, 0, meetings.isTangential(i));
    }
    return meetings.numIntPoints();
  });
}

bool splineRebuild(BODY* wire, int degree, const VxGeKnotVector& knots, bool, bool, bool)
{
  return editSpline(wire, "splineRebuild", [&](const Piece& piece) {
           // Passes the curve with its range rather than a spline of it. The two pointers span the
           // knots from the first to one past the last.
           return rebuilt(piece.curve, piece.first, piece.last, degree,
                          {knots.asArrayPtr(), knots.asArrayPtr() + knots.length()});
         }) == Velt::Ok;
}

bool splineEditPoint(BODY* wire, double t, const VxGePoint3d& point, const VxGeVector3d* tangent, bool, bool, bool)
{
  return editSpline(wire, "splineEditPoint", [&](const Piece& piece) {
           // Without a tangent, only the position at t is prescribed.
           return deformedThrough(editable(piece), t, toGp(point),
                                  tangent ? std::optional<gp_Vec>(toGp(*tangent)) : std::nullopt);
         }) == Velt::Ok;
}

}   // namespace VxModeler::CurveUtils

namespace VxModeler::VxApp {

// Any nonzero `end` selects the same end. The type is converted by value, here and in
// extendSplineCurve, so both enumerations must keep matching numbers.
ES extendSplineByLength(BODY* wire, double length, int end, CurveUtils::ExtensionType type, bool)
{
  return editSpline(wire, "extendSplineByLength",
                    [&](const Piece& piece) { return extended(piece.spline(), length, end != 0, Extension(type)); });
}

ES extendSplineCurve(BODY* wire, const VxArray<ENTITY*>& extendable, const VxArray<ENTITY*>& fixed,
                     const VxGePlane* plane, CurveUtils::ExtensionType type, bool, bool)
{
  std::vector<TopoDS_Shape> edges[2];
  // Index 0 holds the extendable boundaries and 1 the fixed ones. One entity that is not an edge
  // refuses the call before the wire is touched. The null test must come first, since a null shape
  // has no type to ask for.
  for (const int which : {0, 1})
    for (const ENTITY* entity : which ? fixed : extendable)
    {
      edges[which].push_back(shapeOf(entity));
      if (edges[which].back().IsNull() || edges[which].back().ShapeType() != TopAbs_EDGE)
        return Velt::InvalidInput;
    }
  const std::optional<gp_Dir> view = plane ? std::optional<gp_Dir>(toGp(plane->normal())) : std::nullopt;
  return editSpline(wire, "extendSplineCurve", [&](const Piece& piece) {
    std::vector<Handle(Geom_Curve)> boundaries;
    for (const int which : {0, 1})
      for (const TopoDS_Shape& edge : edges[which])
      {
        double first, last;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), first, last);
        // A boundary that may be extended counts as the whole line or circle that it is a piece of.
        const bool whole = which == 0 && !curve->IsKind(STANDARD_TYPE(Geom_BoundedCurve));
        boundaries.push_back(whole ? curve : curveAlong(TopoDS::Edge(edge)));
      }
    return extendedTo(piece.spline(), boundaries, Extension(type), view);
  });
}

}   // namespace VxModeler::VxApp
