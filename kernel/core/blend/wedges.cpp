#include "wedges.h"

#include "outlineWedge.h"

#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../budget.h"
#include "../join/cleaning.h"
#include "../join/faceJoin.h"
#include "../join/pieceJoin.h"
#include "../measure/nearest.h"
#include "../planar.h"
#include "../rebuild/collisions.h"
#include "../rebuild/offsetSheets.h"
#include "../rebuild/toolVolume.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/faceReach.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <memory>

namespace kel {

namespace {

// The section of a face in the plane perpendicular to the edge: a straight line or an arc that begins at the edge.
struct Trace
{
  gp_Vec into;                    // direction at the edge
  gp_Vec towards;                 // perpendicular to `into`, to the side of the other face
  std::optional<gp_Pnt> centre;   // of an arc
};

bool areCoaxial(const gp_Ax1& one, const gp_Ax1& other)
{
  return one.IsParallel(other, Precision::Angular()) && gp_Lin(one).Distance(other.Location()) < Precision::Confusion();
}

gp_Pnt footOn(const gp_Ax1& axis, const gp_Pnt& point)
{
  return ElCLib::Value(ElCLib::Parameter(gp_Lin(axis), point), gp_Lin(axis));
}

std::optional<Trace> traceOf(const TopoDS_Face& face, const EdgeSide& side, const BRepAdaptor_Curve& edge)
{
  const BRepAdaptor_Surface surface(face, false);
  Trace trace{side.into, {}, {}};
  const bool isStraight = edge.GetType() == GeomAbs_Line;
  if (isStraight && surface.GetType() == GeomAbs_Cylinder)
  {
    if (!surface.Cylinder().Axis().IsParallel(edge.Line().Position(), Precision::Angular()))
      return {};
    trace.centre = footOn(surface.Cylinder().Axis(), side.point);
    return trace;
  }
  if (isStraight)
    return surface.GetType() == GeomAbs_Plane ? std::optional(trace) : std::nullopt;

  const gp_Ax1 axis = edge.Circle().Axis();
  bool isConstant = false;   // true if the section is the same all around the axis
  switch (surface.GetType())
  {
  case GeomAbs_Plane: isConstant = surface.Plane().Axis().IsParallel(axis, Precision::Angular()); break;
  case GeomAbs_Cylinder: isConstant = areCoaxial(axis, surface.Cylinder().Axis()); break;
  case GeomAbs_Cone: isConstant = areCoaxial(axis, surface.Cone().Axis()); break;
  case GeomAbs_Sphere:
    isConstant = gp_Lin(axis).Distance(surface.Sphere().Location()) <= Precision::Confusion();
    trace.centre = surface.Sphere().Location();
    break;
  case GeomAbs_Torus: {
    isConstant = areCoaxial(axis, surface.Torus().Axis());
    const gp_Dir outward = gp_Vec(footOn(axis, side.point), side.point);
    trace.centre = surface.Torus().Location().Translated(gp_Vec(outward) * surface.Torus().MajorRadius());
    break;
  }
  default: break;
  }
  return isConstant ? std::optional(trace) : std::nullopt;
}

// The points of the section at which the blend begins on each face.
struct Feet
{
  gp_Pnt on[2];
  gp_Vec leaving;   // direction of a fillet at the first one; zero for a chamfer
};

// Returns the distance of a point from the section of a face, positive on the side of the other face, and its gradient.
std::pair<double, gp_Vec> distanceFrom(const Trace& trace, const gp_Pnt& corner, const gp_Pnt& point)
{
  if (!trace.centre)
    return {gp_Vec(corner, point).Dot(trace.towards), trace.towards};
  const double radius = trace.centre->Distance(corner);
  const gp_Vec way(*trace.centre, point);
  const double sense = gp_Vec(corner, *trace.centre).Dot(trace.towards) > 0 ? -1 : 1;
  return {sense * (way.Magnitude() - radius), way.Normalized() * sense};
}

// Finds the centre of the fillet, whose distance from both faces is the radius, in steps of Newton's method.
std::optional<Feet> feetOfBall(const gp_Pnt& corner, const Trace (&traces)[2], double radius)
{
  constexpr double kSameRadius = 1e-7;   // relative to the radius
  const double turn = traces[0].into.Dot(traces[1].into);
  gp_Pnt middle = corner.Translated((traces[0].into + traces[1].into) * (radius / std::sqrt(1 - turn * turn)));
  for (int i = 0; i < 30; ++i)
  {
    const auto [first, up] = distanceFrom(traces[0], corner, middle);
    const auto [second, across] = distanceFrom(traces[1], corner, middle);
    const double a = radius - first, b = radius - second, common = up.Dot(across), size = 1 - common * common;
    if (size < Precision::Angular())
      return {};
    if (std::max(std::abs(a), std::abs(b)) < kNothing * radius || i == 29)
    {
      Feet feet{{middle.Translated(up * -radius), middle.Translated(across * -radius)}, {}};
      const gp_Vec back(feet.on[0], corner);
      feet.leaving = back - up * back.Dot(up);
      const bool fits = gp_Vec(corner, feet.on[0]).Dot(traces[0].into) > 0 &&
                        gp_Vec(corner, feet.on[1]).Dot(traces[1].into) > 0 &&
                        std::max(std::abs(a), std::abs(b)) < kSameRadius * radius;
      return fits ? std::optional(feet) : std::nullopt;
    }
    middle.Translate(up * ((a - b * common) / size) + across * ((b - a * common) / size));
  }
  return {};
}

std::optional<gp_Pnt> footAt(const gp_Pnt& corner, const Trace& trace, double distance)
{
  if (!trace.centre)
    return corner.Translated(trace.into * distance);
  const double half = distance / (2 * trace.centre->Distance(corner));   // sine of half the angle of the arc
  if (half >= 1)
    return {};
  const gp_Vec inward = gp_Vec(corner, *trace.centre).Normalized();
  return corner.Translated((trace.into * std::sqrt(1 - half * half) + inward * half) * distance);
}

struct Wedge
{
  TopoDS_Shape solid;
  Shapes blends;
};

// Builds the wedge of one edge. It may be longer than the edge.
class WedgeMaker
{
public:
  WedgeMaker(const FacesAtEdges& facesAt, const EdgeBlend& size) : m_size(size), m_curve(size.edge)
  {
    const int index = facesAt.FindIndex(size.edge);
    if (index && facesAt(index).Extent() == 2)
    {
      m_faces[0] = TopoDS::Face(facesAt(index).First());
      m_faces[1] = TopoDS::Face(facesAt(index).Last());
    }
  }

  const TopoDS_Face& face(int side) const { return m_faces[side]; }
  bool isConvex() const { return m_isConvex; }
  bool isStraight() const { return m_curve.GetType() == GeomAbs_Line; }
  bool goesAround() const
  {
    return !isStraight() && m_curve.LastParameter() - m_curve.FirstParameter() > 2 * M_PI - Precision::Angular();
  }

  // True if the face on this side is the flat end of a round body, and the blend leaves only its centre.
  bool usesUp(int side) const
  {
    return m_curve.GetType() == GeomAbs_Circle && planeOf(m_faces[side]) &&
           entitiesOf(m_faces[side], TopAbs_EDGE).size() == 1 &&
           m_feet.on[side].Distance(m_curve.Circle().Location()) < Precision::Confusion();
  }

  // Computes the section of the blend. False if this edge or the faces beside it allow no wedge.
  bool prepare()
  {
    if (m_faces[0].IsNull() || (m_curve.GetType() != GeomAbs_Line && m_curve.GetType() != GeomAbs_Circle))
      return false;
    const auto one = sideAt(m_faces[0], m_size.edge), other = sideAt(m_faces[1], m_size.edge);
    if (!one || !other || one->normal.IsParallel(other->normal, kSmoothAngle))
      return false;
    m_corner = one->point;
    m_isConvex = one->normal.Dot(other->into) < 0;
    const auto first = traceOf(m_faces[0], *one, m_curve), second = traceOf(m_faces[1], *other, m_curve);
    if (!first || !second)
      return false;
    m_traces[0] = *first;
    m_traces[1] = *second;
    for (int i : {0, 1})
    {
      const gp_Vec &into = m_traces[i].into, &other = m_traces[1 - i].into;
      m_traces[i].towards = (other - into * other.Dot(into)).Normalized();
    }
    return findFeet();
  }

  // Returns by how much the wedge has to be longer than the edge to pass through the faces at its end, unless these are very
  // inclined.
  double enoughBeyond() const { return 4 * reach(); }

  // `beyond`: by how much the wedge is longer than the edge, at the start and the end of its curve.
  std::optional<Wedge> make(const double (&beyond)[2]) const
  {
    BRepBuilderAPI_MakeWire wire(traceEdge(0));
    wire.Add(m_size.radius > 0 ? edgeOf(GC_MakeArcOfCircle(m_feet.on[0], m_feet.leaving, m_feet.on[1]))
                               : BRepBuilderAPI_MakeEdge(m_feet.on[0], m_feet.on[1]).Edge());
    const TopoDS_Edge blend = wire.Edge();   // as it is in the wire, with the shared vertex
    wire.Add(traceEdge(1));
    if (!wire.IsDone())
      return {};
    const TopoDS_Face profile = BRepBuilderAPI_MakeFace(wire.Wire(), true).Face();
    const double first = m_curve.FirstParameter(), last = m_curve.LastParameter(), middle = (first + last) / 2;
    gp_Trsf back;
    if (m_curve.GetType() == GeomAbs_Line)
    {
      const gp_Vec along = m_curve.Line().Direction();
      const double start = first - beyond[0], end = last + beyond[1];
      back.SetTranslation(along * (start - middle));
      BRepBuilderAPI_Transform moved(profile, back, true);
      BRepPrimAPI_MakePrism sweep(moved.Shape(), along * (end - start));
      return finished(sweep, moved.ModifiedShape(blend));
    }
    const gp_Ax1 axis = m_curve.Circle().Axis();
    if (!staysBeside(axis))
      return {};
    if (goesAround())
    {
      BRepPrimAPI_MakeRevol sweep(profile, axis);
      return finished(sweep, blend);
    }
    const auto [start, end] = anglesWith(beyond);
    back.SetRotation(axis, start - middle);
    BRepBuilderAPI_Transform moved(profile, back, true);
    BRepPrimAPI_MakeRevol sweep(moved.Shape(), axis, end - start);
    return finished(sweep, moved.ModifiedShape(blend));
  }

  // Returns the line or arc along which the blend that `make` builds ends on this side. Null if it cannot be built.
  TopoDS_Edge endOn(int side, const double (&beyond)[2]) const
  {
    const gp_Pnt& foot = m_feet.on[side];
    const double middle = (m_curve.FirstParameter() + m_curve.LastParameter()) / 2;
    if (isStraight())
    {
      const gp_Vec along = m_curve.Line().Direction();
      return BRepBuilderAPI_MakeEdge(foot.Translated(along * (m_curve.FirstParameter() - beyond[0] - middle)),
                                     foot.Translated(along * (m_curve.LastParameter() + beyond[1] - middle)));
    }
    const gp_Ax1 axis = m_curve.Circle().Axis();
    const gp_Vec out(footOn(axis, foot), foot);
    if (!staysBeside(axis) || out.Magnitude() < Precision::Confusion())
      return {};
    const gp_Circ end(gp_Ax2(footOn(axis, foot), axis.Direction(), out), out.Magnitude());
    const auto [first, last] = anglesWith(beyond);
    return goesAround() ? BRepBuilderAPI_MakeEdge(end) : BRepBuilderAPI_MakeEdge(end, first - middle, last - middle);
  }

  // True if the surface of a blend passes through the points at which it should begin on both faces.
  bool reaches(const Handle(Geom_Surface) & blend) const
  {
    constexpr double kShare = 1e-4;   // of the blend's width
    return std::all_of(std::begin(m_feet.on), std::end(m_feet.on), [&](const gp_Pnt& foot) {
      const GeomAPI_ProjectPointOnSurf nearest(foot, blend);
      return nearest.NbPoints() == 0 || nearest.LowerDistance() < std::max(kShare * reach(), kSamePlace);
    });
  }

  // True if the blend ends exactly along this edge of the face on this side.
  bool endsAlong(const TopoDS_Edge& edge, int side) const
  {
    const BRepAdaptor_Curve curve(edge);
    return curve.GetType() == m_curve.GetType() && nearestOn(curve, m_feet.on[side]).distance < kSamePlace &&
           (isStraight() ? curve.Line().Direction().IsParallel(m_curve.Line().Direction(), kParallel)
                         : areCoaxial(curve.Circle().Axis(), m_curve.Circle().Axis()));
  }

  // False if the blend is wider than the whole face on this side, or if the blend of a full circle reaches past its axis. That of
  // an arc may reach past it, because it meets its neighbours there. Widths are only compared on planes beside straight edges and
  // on cylinders beside circles; true otherwise.
  bool hasRoomOn(int side) const
  {
    const gp_Vec& into = m_traces[side].into;
    if (m_curve.GetType() == GeomAbs_Circle && !staysBeside(m_curve.Circle().Axis()))
      return !goesAround();
    if (m_traces[side].centre || (m_curve.GetType() == GeomAbs_Circle &&
                                  !into.IsParallel(m_curve.Circle().Axis().Direction(), Precision::Angular())))
      return true;
    const double end = m_corner.XYZ().Dot(into.XYZ()) + m_corner.Distance(m_feet.on[side]) - kSamePlace;
    return FaceReach(m_faces[side]).extentAlong(into).high > end;
  }

  // Returns the width that the blends of two edges leave of the face between them; negative if they cross. Infinite unless the
  // edges lie beside each other and are parallel lines or circles about one axis.
  double leftBetween(const WedgeMaker& other, int side, int otherSide) const
  {
    if (m_curve.GetType() != other.m_curve.GetType() || m_traces[side].centre)
      return INFINITY;
    double along = 0;   // distance or angle from the middle of the other edge to that of this one
    gp_Trsf turn;       // by that angle
    if (m_curve.GetType() == GeomAbs_Line)
    {
      const gp_Dir way = m_curve.Line().Direction();
      if (!way.IsParallel(other.m_curve.Line().Direction(), kParallel))
        return INFINITY;
      along = gp_Vec(other.m_corner, m_corner).Dot(way);
    }
    else
    {
      const gp_Ax1 axis = m_curve.Circle().Axis();
      if (!areCoaxial(axis, other.m_curve.Circle().Axis()))
        return INFINITY;
      const gp_Vec out(footOn(axis, m_corner), m_corner), otherOut(footOn(axis, other.m_corner), other.m_corner);
      along = otherOut.AngleWithRef(out, axis.Direction());
      turn.SetRotation(axis, along);
    }
    const gp_Vec &into = m_traces[side].into, otherInto = other.m_traces[otherSide].into.Transformed(turn);
    const double gap = gp_Vec(m_corner, other.m_corner.Transformed(turn)).Dot(into),
                 lengths = m_curve.LastParameter() - m_curve.FirstParameter() + other.m_curve.LastParameter() -
                           other.m_curve.FirstParameter();
    return gap > 0 && into.Dot(otherInto) <= 0 && std::abs(along) < lengths / 2 - kSamePlace
             ? gap - m_corner.Distance(m_feet.on[side]) - other.m_corner.Distance(other.m_feet.on[otherSide])
             : INFINITY;
  }

  // Returns the blend as a part of the outline of `base`, one of the two faces. `edge` is oriented like the outline. Nothing
  // unless the edge is straight and both faces are flat.
  std::optional<OutlineSide> sideOfOutline(const TopoDS_Face& base, const TopoDS_Edge& edge) const
  {
    if (!isStraight() || m_traces[0].centre || m_traces[1].centre)
      return {};
    const int first = m_faces[0].IsSame(base) ? 0 : 1;
    return OutlineSide{edge,
                       gp_Vec(startOf(edge), endOf(edge)),
                       m_corner,
                       {m_feet.on[first], m_feet.on[1 - first]},
                       {m_traces[first].towards, m_traces[1 - first].towards},
                       m_size.radius,
                       m_isConvex};
  }

  // True if the edge is straight and ends at a single flat face perpendicular to it.
  bool isPerpendicularTo(const Shapes& faces) const
  {
    const std::optional<gp_Pln> plane = faces.size() == 1 ? planeOf(TopoDS::Face(faces[0])) : std::nullopt;
    return plane && isStraight() &&
           plane->Axis().Direction().IsParallel(m_curve.Line().Direction(), Precision::Angular());
  }

  // Returns how far faces reach beyond the start or the end of a straight edge.
  double lengthOver(const Shapes& faces, int end) const
  {
    const gp_Dir way = end == 0 ? m_curve.Line().Direction().Reversed() : m_curve.Line().Direction();
    const gp_Pnt from = m_curve.Value(end == 0 ? m_curve.FirstParameter() : m_curve.LastParameter());
    double length = 0;
    for (const TopoDS_Shape& face : faces)
      length = std::max(length, FaceReach(TopoDS::Face(face)).extentAlong(way).high - from.XYZ().Dot(way.XYZ()));
    return length;
  }

  // Returns a point inside the wedge, close to the middle of the edge.
  gp_Pnt inside() const { return m_corner.Translated((m_traces[0].into + m_traces[1].into) * (0.02 * reach())); }

private:
  double reach() const { return std::max(m_corner.Distance(m_feet.on[0]), m_corner.Distance(m_feet.on[1])); }

  bool findFeet()
  {
    if (m_size.radius > 0)
    {
      const std::optional<Feet> feet = feetOfBall(m_corner, m_traces, m_size.radius);
      m_feet = feet.value_or(Feet());
      return feet.has_value();
    }
    const bool firstIsBase = m_faces[0].IsSame(m_size.base);
    if (!firstIsBase && !m_faces[1].IsSame(m_size.base) && m_size.widthOnBase != m_size.widthOnOther)
      return false;
    const auto one = footAt(m_corner, m_traces[0], firstIsBase ? m_size.widthOnBase : m_size.widthOnOther);
    const auto other = footAt(m_corner, m_traces[1], firstIsBase ? m_size.widthOnOther : m_size.widthOnBase);
    if (one && other)
      m_feet = {{*one, *other}, {}};
    return one && other;
  }

  static TopoDS_Edge edgeOf(const GC_MakeArcOfCircle& arc)
  {
    return arc.IsDone() ? BRepBuilderAPI_MakeEdge(arc.Value()).Edge() : TopoDS_Edge();
  }

  TopoDS_Edge traceEdge(int side) const
  {
    return m_traces[side].centre ? edgeOf(GC_MakeArcOfCircle(m_corner, m_traces[side].into, m_feet.on[side]))
                                 : BRepBuilderAPI_MakeEdge(m_corner, m_feet.on[side]).Edge();
  }

  bool staysBeside(const gp_Ax1& axis) const
  {
    const gp_Vec outward(footOn(axis, m_corner), m_corner);
    return std::all_of(std::begin(m_feet.on), std::end(m_feet.on), [&](const gp_Pnt& foot) {
      return gp_Vec(footOn(axis, foot), foot).Dot(outward) > -Precision::Confusion() * outward.Magnitude();
    });
  }

  // Returns the first and last angle of an arc that is extended by these lengths.
  std::pair<double, double> anglesWith(const double (&beyond)[2]) const
  {
    const double first = m_curve.FirstParameter(), last = m_curve.LastParameter(), radius = m_curve.Circle().Radius(),
                 most = 0.45 * (2 * M_PI - (last - first));
    return {first - std::min(beyond[0] / radius, most), last + std::min(beyond[1] / radius, most)};
  }

  template<class Sweep>
  static std::optional<Wedge> finished(Sweep& sweep, const TopoDS_Shape& blend)
  {
    Wedge wedge{sweep.Shape(), {}};
    if (volumeOf(wedge.solid) < 0)
      wedge.solid.Reverse();
    for (const TopoDS_Shape& face : sweep.Generated(blend))
      wedge.blends.push_back(face);
    return wedge;
  }

  EdgeBlend m_size;
  BRepAdaptor_Curve m_curve;
  TopoDS_Face m_faces[2];
  Trace m_traces[2];
  gp_Pnt m_corner;
  Feet m_feet;
  bool m_isConvex = false;
};

// Reduces a wedge that was cut to the piece around a point. False if there is none.
bool keepPieceAt(Wedge& wedge, std::initializer_list<const Outcome*> cuts, const gp_Pnt& inside)
{
  for (const Outcome* cut : cuts)
    for (const TopoDS_Shape& piece : entitiesOf(cut->shape, TopAbs_SOLID))
    {
      if (PointClassifier(piece).classify(inside) != TopAbs_IN)
        continue;
      Shapes blends;
      const TopTools_MapOfShape left = mapOf(entitiesOf(piece, TopAbs_FACE));
      for (const TopoDS_Shape& blend : wedge.blends)
        for (const TopoDS_Shape& now : heirsAmong(left, cut->history, blend))
          blends.push_back(now);
      wedge = {piece, blends};
      return true;
    }
  return false;
}

// Cuts a wedge at the surfaces of the faces at which its edge ends.
bool endAt(Wedge& wedge, const Shapes& faces, const gp_Pnt& inside)
{
  for (const TopoDS_Shape& shape : faces)
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    if (BRepAdaptor_Surface(face, false).GetType() > GeomAbs_Torus)
      return false;
    const TopoDS_Face sheet = sheetAround(BRep_Tool::Surface(face), face, wedge.solid, sizeOf(wedge.solid));
    const Halves halves = cutBySheet(wedge.solid, sheet);
    if (halves.front.status != Velt::Ok || !keepPieceAt(wedge, {&halves.front, &halves.back}, inside))
      return false;
  }
  return true;
}

// Cuts a wedge to the outlines of the flat faces beside its edge: it ends where they end, and has holes where they have some.
bool keepBeside(Wedge& wedge, const WedgeMaker& maker)
{
  for (const int side : {0, 1})
    if (const std::optional<gp_Pln> plane = planeOf(maker.face(side)))
    {
      const gp_Vec up = gp_Vec(plane->Axis().Direction()) * ((maker.isConvex() ? -2 : 2) * sizeOf(wedge.solid));
      const Outcome common =
        combineInGivenPose(Combine::intersect, wedge.solid, BRepPrimAPI_MakePrism(maker.face(side), up).Shape());
      if (common.status != Velt::Ok || !keepPieceAt(wedge, {&common}, maker.inside()))
        return false;
    }
  return true;
}

bool touch(const Shapes& faces, const Shapes& others)
{
  return mapOf(entitiesOf(compoundOf(faces), TopAbs_EDGE))
    .HasIntersection(mapOf(entitiesOf(compoundOf(others), TopAbs_EDGE)));
}

// Returns a face with the neighbours that lie on the same surface, for example beyond a seam.
Shapes withNextOnSurface(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  Shapes faces = {face};
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), face);
        !next.IsNull() && !contains(faces, next) && lieOnOneSurface(face, next))
      faces.push_back(next);
  return faces;
}

// Joins new faces that are no blends with the old faces that they continue. They arise where a wedge ends at a curved face, which
// is extended by that. Fails if one of them continues no old face, because it is a step beside the blend then.
Outcome continued(const TopoDS_Shape& body, Outcome result)
{
  const auto isBlend = [](const Made& made) { return made.role == Role::blend; };
  const auto rest = std::stable_partition(result.made.begin(), result.made.end(), isBlend);
  const std::vector<Made> pieces(rest, result.made.end());
  result.made.erase(rest, result.made.end());
  if (pieces.empty())
    return result;

  const FacesAtEdges facesAt = facesAtEdges(result.shape);
  const Shapes old = entitiesOf(body, TopAbs_FACE);
  const TopTools_MapOfShape there = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  Shapes edges;
  for (const Made& blend : result.made)
    edges.push_back(blend.sources[0]);
  // If an edge ends where a narrow older blend begins, a step with three edges lies between them. A new blend that is wider than
  // the old one leaves a step in the opposite direction, which descends from the former one.
  const auto wasStepAtEnd = [&](const TopoDS_Shape& face) {
    return entitiesOf(face, TopAbs_EDGE).size() == 3 && !touch({face}, edges) &&
           heirsAmong(there, result.history, face).empty();
  };
  Handle(BRepTools_History) history = new BRepTools_History;
  if (!result.history.IsNull())
    history->Merge(result.history);
  TopTools_MapOfShape staying = mapOf(entitiesOf(result.shape, TopAbs_EDGE)), ends;
  Shapes parts;   // old faces that are extended, and the new faces that extend them
  for (const Made& piece : pieces)
  {
    const TopoDS_Face own = TopoDS::Face(orientedAsIn(result.shape, {piece.what})[0]);
    TopoDS_Shape source;
    for (const TopoDS_Shape& edge : entitiesOf(own, TopAbs_EDGE))
    {
      const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), own);
      if (next.IsNull() || !lieOnOneSurface(next, own) || !meetSmoothly(next, own, TopoDS::Edge(edge)))
        continue;
      staying.Remove(edge);
      parts.insert(parts.end(), {next, own});
      for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
        ends.Add(end);
      for (const TopoDS_Shape& face : old)
        if (source.IsNull() && contains(heirsOf(result.history, face), next))
        {
          source = face;
          if (source.IsSame(next))
            history->AddModified(source, next);
          history->AddModified(source, own);
        }
    }
    for (const TopoDS_Shape& face : old)
      if (source.IsNull() && lieOnOneSurface(TopoDS::Face(face), own) && wasStepAtEnd(face))
        history->AddModified(source = face, own);
    if (source.IsNull())
      return failure("the blend would leave a step beside it");
  }
  result.history = history;
  Outcome joined = joinFacesOnOneSurface(result.shape, staying);
  Outcome closed = joinOverSeams(joined.shape, heirsOfAll(joined.history, parts));
  if (closed.status == Velt::Ok)
    joined = then(std::move(joined), std::move(closed));
  return then(std::move(result), withEdgesJoinedAt(ends, std::move(joined)));
}

// Adds united wedges to the body or removes them from it. Fails if this leaves new faces that neither are blends nor continue old
// faces.
Outcome applied(const TopoDS_Shape& body, const Outcome& tool, bool remove)
{
  ToolVolume volume{tool.shape, {}, {}};
  for (const TopoDS_Shape& face : entitiesOf(tool.shape, TopAbs_FACE))
  {
    const auto blend =
      std::find_if(tool.made.begin(), tool.made.end(), [&](const Made& made) { return made.what.IsSame(face); });
    volume.rest.push_back(blend == tool.made.end() ? Made{face, Role::cut, 0, 0, {}} : *blend);
  }
  Outcome result = mergeVolume(body, {}, volume, remove);
  return result.status == Velt::Ok ? continued(body, std::move(result)) : result;
}

// Where a wedge ends: at the surfaces of the faces at which its edge ends, or where the two faces beside the edge end.
enum class Reach { toEnds, besideFaces };

// An edge to blend, in its chain.
struct Task
{
  const EdgeBlend& size;
  const WedgeChain& chain;
  WedgeMaker maker;
};

// Length of a chamfer's extension across fillets, relative to theirs. It is larger than 1 because no vertex of the wedge may lie on
// the face behind them.
constexpr double kBeyondFillets = 1.1;

// True if these are two faces that smoothly continue the two faces beside a convex edge, as the fillets above an upright edge do.
bool areFilletsBeside(const Shapes& faces, const WedgeMaker& maker, const FacesAtEdges& facesAt)
{
  const auto goesOnFrom = [&](const TopoDS_Shape& face, int side) {
    const Shapes borders = entitiesOf(face, TopAbs_EDGE);
    return std::any_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
      const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(border), face);
      return next.IsSame(maker.face(side)) && meetSmoothly(TopoDS::Face(face), next, TopoDS::Edge(border));
    });
  };
  return maker.isConvex() && faces.size() == 2 &&
         ((goesOnFrom(faces[0], 0) && goesOnFrom(faces[1], 1)) || (goesOnFrom(faces[0], 1) && goesOnFrom(faces[1], 0)));
}

// Returns the vertex at the start or the end of the edge. Null if the chain continues there.
TopoDS_Vertex endOfChain(const Task& task, int end)
{
  const TopoDS_Edge forward = TopoDS::Edge(task.size.edge.Oriented(TopAbs_FORWARD));
  const TopoDS_Vertex vertex = end == 0 ? TopExp::FirstVertex(forward) : TopExp::LastVertex(forward);
  const bool goesOn = std::any_of(task.chain.begin(), task.chain.end(), [&](const EdgeBlend& other) {
    return !other.edge.IsSame(task.size.edge) && contains(entitiesOf(other.edge, TopAbs_VERTEX), vertex);
  });
  return goesOn ? TopoDS_Vertex() : vertex;
}

using FacesAtVertices = TopTools_IndexedDataMapOfShapeListOfShape;

// Returns the faces at this end of the edge other than the two beside it.
Shapes facesAcross(const Task& task, const TopoDS_Vertex& end, const FacesAtVertices& facesAround)
{
  Shapes there;
  for (const TopoDS_Shape& face : facesAround.FindFromKey(end))
    if (!face.IsSame(task.maker.face(0)) && !face.IsSame(task.maker.face(1)))
      there.push_back(face);
  return there;
}

// Builds the wedge of one edge. If the chain continues at an end of the edge, the wedge ends there, perpendicular to the edge.
// Otherwise it extends to the faces at which the edge ends. That of a chamfer extends straight across if these are two fillets.
Outcome wedgeFor(const Task& task, Reach reach, const FacesAtEdges& facesAt, const FacesAtVertices& facesAround)
{
  double beyond[2] = {0, 0};
  Shapes ends;
  for (const int end : {0, 1})
  {
    const TopoDS_Vertex vertex = endOfChain(task, end);
    if (vertex.IsNull())
      continue;
    const Shapes there = facesAcross(task, vertex, facesAround);
    if (reach == Reach::toEnds && task.maker.isPerpendicularTo(there))
      continue;
    beyond[end] = task.maker.enoughBeyond();
    if (BRep_Tool::IsClosed(task.size.edge))
      continue;
    if (task.size.radius == 0 && task.maker.isStraight() && areFilletsBeside(there, task.maker, facesAt))
      beyond[end] = kBeyondFillets * task.maker.lengthOver(there, end);
    else
      ends.insert(ends.end(), there.begin(), there.end());
  }
  std::optional<Wedge> wedge = task.maker.make(beyond);
  if (!wedge || (reach == Reach::toEnds && !endAt(*wedge, ends, task.maker.inside())) ||
      (reach == Reach::besideFaces && !keepBeside(*wedge, task.maker)))
    return failure("the blend finds no face to end at");
  Outcome result;
  result.shape = wedge->solid;
  for (const TopoDS_Shape& face : wedge->blends)
    result.made.push_back({face, Role::blend, 0, uint32_t(result.made.size()), {task.size.edge}});
  return result;
}

// True if this blend meets that of another edge on the face between them, so that nothing is left of the face.
bool meetsOtherBlend(const Task& task, int side, const std::vector<Task>& tasks)
{
  const TopoDS_Face& face = task.maker.face(side);
  return std::any_of(tasks.begin(), tasks.end(), [&](const Task& other) {
    const int otherSide = other.maker.face(0).IsSame(face) ? 0 : 1;
    return other.maker.face(otherSide).IsSame(face) &&
           std::abs(task.maker.leftBetween(other.maker, side, otherSide)) < kSamePlace;
  });
}

// True if the blend ends exactly along another edge of the face on this side, so that nothing is left of the face.
bool endsWithFace(const Task& task, int side)
{
  const Shapes edges = entitiesOf(task.maker.face(side), TopAbs_EDGE);
  return std::any_of(edges.begin(), edges.end(),
                     [&](const TopoDS_Shape& edge) { return task.maker.endsAlong(TopoDS::Edge(edge), side); });
}

// True if the blend touches both faces beside its edge, except those that it uses up exactly.
bool meetsItsFaces(const Task& task, const Outcome& result, const FacesAtEdges& facesAt, const std::vector<Task>& tasks)
{
  Shapes blends;   // of the whole chain: those of edges that continue each other may have been joined
  for (const Made& made : result.made)
    if (std::any_of(task.chain.begin(), task.chain.end(),
                    [&](const EdgeBlend& size) { return made.sources[0].IsSame(size.edge); }))
      blends.push_back(made.what);
  const TopTools_MapOfShape all = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  for (const int side : {0, 1})
  {
    // If a wedge that fills a concave edge reached beyond the face, it would have left a step and failed before. So the two end
    // at the same line if they do not touch.
    const Shapes now = heirsOfAll(result.history, withNextOnSurface(facesAt, task.maker.face(side)));
    if (!touch(now, blends) && !task.maker.usesUp(side) && !meetsOtherBlend(task, side, tasks) &&
        !endsWithFace(task, side) && (task.maker.isConvex() || !all.HasIntersection(mapOf(now))))
      return false;
  }
  return true;
}

// True if the blend of a convex edge ends beyond the face on this side, and no other blend can touch that face or make it larger.
// Then `meetsItsFaces` would be false in the end.
bool passesFace(const Task& task, int side, const std::vector<Task>& tasks, const FacesAtEdges& facesAt,
                const FacesAtVertices& facesAround)
{
  const Shapes faces = withNextOnSurface(facesAt, task.maker.face(side));
  const TopTools_MapOfShape all = mapOf(faces);
  const TopoDS_Shape face = compoundOf(faces);
  const auto mayTouch = [&](const Task& one, int on) {
    double beyond[2] = {0, 0};
    for (const int end : {0, 1})
      if (const TopoDS_Vertex vertex = endOfChain(one, end); !vertex.IsNull())
      {
        beyond[end] = one.maker.enoughBeyond();
        if (one.maker.isStraight())
          beyond[end] =
            std::max(beyond[end], kBeyondFillets * one.maker.lengthOver(facesAcross(one, vertex, facesAround), end));
      }
    const TopoDS_Edge last = one.maker.endOn(on, beyond);
    if (last.IsNull())
      return true;
    const BRepExtrema_DistShapeShape nearest(last, face);
    return !nearest.IsDone() || nearest.Value() < kSamePlace;
  };
  const auto endsThere = [&](const Task& one) {
    const auto isAcross = [&](int end) {
      const TopoDS_Vertex vertex = endOfChain(one, end);
      return !vertex.IsNull() && !commonShapes(all, facesAcross(one, vertex, facesAround)).empty();
    };
    return isAcross(0) || isAcross(1);
  };
  return !mayTouch(task, side) && !task.maker.usesUp(side) && !meetsOtherBlend(task, side, tasks) &&
         !endsWithFace(task, side) && std::none_of(tasks.begin(), tasks.end(), [&](const Task& other) {
           if (&other.chain != &task.chain)
             return !other.maker.isConvex() && endsThere(other);   // what fills that edge makes the face larger
           return endsThere(other) || mayTouch(other, 0) || mayTouch(other, 1);
         });
}

// Builds a wedge for each edge. Those of concave edges are united and added to the body, then those of convex edges are united
// and removed from it. Fails unless each blend touches both faces beside its edge.
Outcome blendReaching(Reach reach, const TopoDS_Shape& body, const std::vector<WedgeChain>& chains)
{
  const Budget& budget = Budget::ofOperation();
  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<Task> tasks;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& size : chain)
    {
      tasks.push_back({size, chain, WedgeMaker(facesAt, size)});
      if (!tasks.back().maker.prepare())
        return internalFailure("the faces beside an edge are of changing shape");
    }

  const FacesAtVertices facesAround = facesAtVertices(body);
  const auto isTooWide = [&](const Task& task) {
    return task.maker.isConvex() &&
           (passesFace(task, 0, tasks, facesAt, facesAround) || passesFace(task, 1, tasks, facesAt, facesAround));
  };
  if (std::any_of(tasks.begin(), tasks.end(), isTooWide))   // checked first, because the booleans take long
    return failure("the blend is wider than a face beside it");

  std::optional<Outcome> tools[2];   // united wedges to add and to remove, with their blend faces
  for (const Task& task : tasks)
  {
    if (budget.isSpent())
      return outOfTimeFailure();
    Outcome wedge = wedgeFor(task, reach, facesAt, facesAround);
    std::optional<Outcome>& tool = tools[task.maker.isConvex()];
    if (tool && wedge.status == Velt::Ok)
    {
      Outcome joined = combineInGivenPose(Combine::unite, tool->shape, wedge.shape);
      tool->made.insert(tool->made.end(), wedge.made.begin(), wedge.made.end());
      tool->history.Nullify();
      tool = then(std::move(*tool), std::move(joined));
    }
    else
      tool = std::move(wedge);
    if (tool->status != Velt::Ok)
      return *tool;
  }

  Outcome result;
  result.shape = body;
  for (const bool remove : {false, true})
    if (tools[remove] && budget.isSpent())
      return outOfTimeFailure();
    else if (tools[remove] && result.status == Velt::Ok)
      result = then(result, applied(result.shape, *tools[remove], remove));
  if (result.status != Velt::Ok)
    return result;
  const bool areWhole = std::all_of(tasks.begin(), tasks.end(),
                                    [&](const Task& task) { return meetsItsFaces(task, result, facesAt, tasks); });
  return areWhole ? result : failure("the blend is wider than a face beside it");
}

// True if the edges are straight and form closed outlines, and some meet at an angle that the engine mistakes for smooth.
bool areOutlinesWithKinks(const std::vector<EdgeBlend>& blends)
{
  constexpr double kOverlooked = 0.11;
  Shapes edges;
  for (const EdgeBlend& blend : blends)
    edges.push_back(blend.edge);
  const EdgesAtVertices edgesAt = edgesAtVertices(compoundOf(edges));
  bool haveKinks = false;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
  {
    if (edgesAt(i).Extent() != 2)
      return false;
    const BRepAdaptor_Curve one(TopoDS::Edge(edgesAt(i).First())), other(TopoDS::Edge(edgesAt(i).Last()));
    if (one.GetType() != GeomAbs_Line || other.GetType() != GeomAbs_Line)
      return false;
    const gp_Dir way = one.Line().Direction(), otherWay = other.Line().Direction();
    haveKinks |= way.IsParallel(otherWay, kOverlooked) && !way.IsParallel(otherWay, kSmoothAngle);
  }
  return haveKinks;
}

// Returns the blends along a loop of the face. Empty if some of its edges are not blended.
std::vector<OutlineSide> outlineOf(const TopoDS_Face& face, const TopoDS_Shape& border, const std::vector<Task>& tasks)
{
  std::vector<OutlineSide> outline;
  for (const TopoDS_Edge& edge : edgesAlong(border))
  {
    const auto task =
      std::find_if(tasks.begin(), tasks.end(), [&](const Task& one) { return one.size.edge.IsSame(edge); });
    const auto side = task == tasks.end() ? std::nullopt : task->maker.sideOfOutline(face, edge);
    if (!side)
      return {};
    outline.push_back(*side);
  }
  return outline;
}

// True if three fillets meet in a vertex. Wedges would leave a sharp tip there.
bool haveRoundCorner(const std::vector<WedgeChain>& chains)
{
  TopTools_DataMapOfShapeInteger uses;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& edge : chain)
      for (const TopoDS_Shape& vertex : entitiesOf(edge.edge, TopAbs_VERTEX))
      {
        if (!uses.IsBound(vertex))
          uses.Bind(vertex, 0);
        if (edge.radius > 0 && ++uses(vertex) > 2)
          return true;
      }
  return false;
}

}   // namespace

bool hasExactBlend(const FacesAtEdges& facesAt, const EdgeBlend& edge)
{
  return WedgeMaker(facesAt, edge).prepare();
}

bool hasRequestedWidth(const FacesAtEdges& facesAt, const EdgeBlend& edge, const TopoDS_Face& blend)
{
  WedgeMaker maker(facesAt, edge);
  return BRepAdaptor_Surface(blend, false).GetType() > GeomAbs_Torus || !maker.prepare() ||
         maker.reaches(BRep_Tool::Surface(blend));
}

bool haveRoom(const FacesAtEdges& facesAt, const std::vector<EdgeBlend>& blends)
{
  struct Strip
  {
    std::shared_ptr<const WedgeMaker> maker;
    int side;
  };
  // Edges that continue each other are all blended with the size of one of them, so the smallest size is assumed.
  EdgeBlend least = blends[0];
  for (const EdgeBlend& blend : blends)
  {
    least.radius = std::min(least.radius, blend.radius);
    least.widthOnBase = std::min({least.widthOnBase, blend.widthOnBase, blend.widthOnOther});
  }
  least.widthOnOther = least.widthOnBase;
  NCollection_DataMap<TopoDS_Shape, std::vector<Strip>, TopTools_ShapeMapHasher> stripsOn;
  std::vector<std::shared_ptr<const WedgeMaker>> makers;
  for (const EdgeBlend& blend : blends)
  {
    least.edge = blend.edge;
    const auto maker = std::make_shared<WedgeMaker>(facesAt, least);
    if (!maker->prepare())
      continue;
    makers.push_back(maker);
    for (const int side : {0, 1})
    {
      if (!stripsOn.IsBound(maker->face(side)))
        stripsOn.Bind(maker->face(side), {});
      stripsOn(maker->face(side)).push_back({maker, side});
    }
  }
  const auto crosses = [&](const WedgeMaker& maker, const auto& isSought) {
    const auto crossesOn = [&](int side) {
      const std::vector<Strip>& strips = stripsOn(maker.face(side));
      return std::any_of(strips.begin(), strips.end(), [&](const Strip& other) {
        return maker.leftBetween(*other.maker, side, other.side) < -kSamePlace && isSought(*other.maker);
      });
    };
    return crossesOn(0) || crossesOn(1);
  };
  // Two blends that cross have no room if both edges are convex, and each is straight or a full circle whose blend crosses that
  // of no concave edge. Around a shaft, the wedge that fills a concave edge may lead another blend past the face between them.
  // Blends of arcs that cross, as around the eye of a link, end at each other.
  const auto isOnItsOwn = [&](const WedgeMaker& maker) {
    return maker.isConvex() &&
           (maker.isStraight() ||
            (maker.goesAround() && !crosses(maker, [](const WedgeMaker& other) { return !other.isConvex(); })));
  };
  return std::none_of(makers.begin(), makers.end(), [&](const auto& maker) {
    const auto hasNoRoomOn = [&](int side) {
      return !maker->hasRoomOn(side) && !haveSmoothNeighbours(facesAt, {maker->face(side)});
    };
    return maker->isConvex() &&
           (hasNoRoomOn(0) || hasNoRoomOn(1) || (isOnItsOwn(*maker) && crosses(*maker, isOnItsOwn)));
  });
}

bool leavesTip(const FacesAtEdges& facesAt, const EdgeBlend& edge)
{
  WedgeMaker maker(facesAt, edge);
  return BRepAdaptor_Curve(edge.edge).GetType() == GeomAbs_Circle && maker.prepare() &&
         (maker.usesUp(0) || maker.usesUp(1));
}

Outcome blendOutlines(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  if (kindOf(body) != BodyKind::solid || !areOutlinesWithKinks(blends))
    return internalFailure("the edges are no outline with slight corners");
  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<WedgeChain> chains;   // each edge has a blend of its own
  for (const EdgeBlend& blend : blends)
    chains.push_back({blend});
  std::vector<Task> tasks;
  for (const WedgeChain& chain : chains)
  {
    tasks.push_back({chain[0], chain, WedgeMaker(facesAt, chain[0])});
    if (!tasks.back().maker.prepare())
      return internalFailure("the faces beside an edge are of changing shape");
  }
  Outcome result;
  result.shape = body;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& border : entitiesOf(face, TopAbs_WIRE))
      if (const std::vector<OutlineSide> outline = outlineOf(TopoDS::Face(face), border, tasks); !outline.empty())
      {
        const Outcome wedge = wedgeAround(outline);
        if (wedge.status != Velt::Ok)
          return wedge;
        result = then(result, applied(result.shape, wedge, outline[0].isConvex));
        if (result.status != Velt::Ok)
          return result;
      }
  const bool areWhole = std::all_of(tasks.begin(), tasks.end(),
                                    [&](const Task& task) { return meetsItsFaces(task, result, facesAt, tasks); });
  return areWhole ? editCheck(body)(std::move(result)) : failure("the blend is wider than a face beside it");
}

Outcome chamferAcrossFillets(const TopoDS_Shape& body, std::vector<WedgeChain> chains)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  bool isAny = false;
  for (WedgeChain& chain : chains)
  {
    const WedgeChain all = chain;
    const auto liesInRounds = [&](const EdgeBlend& one) {
      const TopTools_ListOfShape& faces = facesAt.FindFromKey(one.edge);
      return !hasExactBlend(facesAt, one) && std::any_of(all.begin(), all.end(), [&](const EdgeBlend& other) {
        WedgeMaker maker(facesAt, other);
        TopoDS_Vertex corner;
        return TopExp::CommonVertex(one.edge, other.edge, corner) && maker.prepare() &&
               areFilletsBeside(Shapes(faces.begin(), faces.end()), maker, facesAt);
      });
    };
    chain.erase(std::remove_if(chain.begin(), chain.end(), liesInRounds), chain.end());
    isAny |= chain.size() < all.size();
  }
  return isAny ? blendByWedges(body, chains) : internalFailure("no edge ends between rounds");
}

Outcome blendByWedges(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, size_t mostEdges)
{
  if (kindOf(body) != BodyKind::solid)
    return internalFailure("only blends of solids can be put together");
  size_t edges = 0;
  for (const WedgeChain& chain : chains)
    edges += chain.size();
  if (edges > mostEdges)
    return internalFailure("too many edges to put their blends together");
  if (haveRoundCorner(chains))
    return internalFailure("a corner between three fillets is a ball");
  return tryWays({{"up to the ends", [&] { return blendReaching(Reach::toEnds, body, chains); }},
                  {"as far as both faces", [&] { return blendReaching(Reach::besideFaces, body, chains); }}},
                 editCheck(body));
}

}   // namespace kel
