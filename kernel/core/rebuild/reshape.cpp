/*
 * Turns recorded motions of faces, edges and vertices into new edges and faces, and hands these to
 * `m_rebuild`, which assembles the body. `carry` and `place` have to come before `build`, which
 * treats all edges first and then the faces. For each edge it notes in `m_changes` how the edge
 * has changed, and the curved faces decide from these notes whether they can move along or be
 * stretched. Flat faces are fitted again from their new loops instead. The first step that cannot
 * be done ends `build` with the reason left in `m_why`.
 */
#include "reshape.h"

#include "offsetSurface.h"

#include "../planar.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/region.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the direction of the rulings of a curved surface, along which its v is the length. Nothing if it has no such rulings.
std::optional<gp_Dir> rulingOf(const TopoDS_Face& face)
{
  const Handle(Geom_Surface) surface = bareSurface(face);
  if (const auto cylinder = Handle(Geom_CylindricalSurface)::DownCast(surface); !cylinder.IsNull())
    return cylinder->Position().Direction();
  if (const auto extrusion = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface); !extrusion.IsNull())
    return extrusion->Direction();
  return {};
}

// Also sets the range of the edge. Nothing for an edge without a curve in space, such as one at
// the pole of a sphere.
std::optional<gp_Lin> lineOf(const TopoDS_Edge& edge, double& first, double& last)
{
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  if (curve.IsNull())
    return {};
  const GeomAdaptor_Curve adaptor(curve, first, last);
  if (adaptor.GetType() != GeomAbs_Line)
    return {};
  return adaptor.Line();
}

// Returns a straight curve as an unbounded line with the same parameters, and any other curve as it is.
Handle(Geom2d_Curve) wholeLine(const Handle(Geom2d_Curve) & curve, double first, double last)
{
  if (!Handle(Geom2d_Line)::DownCast(curve).IsNull())
    return curve;
  const gp_Pnt2d from = curve->Value(first);
  const gp_Vec2d way(from, curve->Value(last));
  const double length = last - first;
  // The chord has to be as long as the range, and the middle has to lie halfway, because the
  // parameter of a Geom2d_Line is a length. A straight curve that runs at another speed stays as
  // it is.
  const bool isLine = std::abs(way.Magnitude() - length) < Precision::Confusion() &&
                      from.Translated(way / 2).Distance(curve->Value((first + last) / 2)) < Precision::Confusion();
  // The origin is set back so that `first` still gives the same point. With a range of 2 to 6 from
  // (5, 0) to (9, 0), it is (5, 0) - 2/4 * (4, 0) = (3, 0), and parameter 2 gives (5, 0) again.
  return isLine ? new Geom2d_Line(from.Translated(way * (-first / length)), way) : curve;
}

// Makes the straight pcurves of an edge unbounded, so that the edge can be extended. On curved faces of scaled bodies they are
// bounded.
void freeStraightPcurves(const TopoDS_Edge& edge)
{
  for (const Handle(BRep_CurveRepresentation) & entry : Handle(BRep_TEdge)::DownCast(edge.TShape())->Curves())
  {
    if (!entry->IsCurveOnSurface())
      continue;
    double first = 0, last = 0;
    Handle(BRep_GCurve)::DownCast(entry)->Range(first, last);
    entry->PCurve(wholeLine(entry->PCurve(), first, last));
    // A seam has two pcurves on the same face, one for each side, and both have to reach as far as
    // the edge.
    if (entry->IsCurveOnClosedSurface())
      entry->PCurve2(wholeLine(entry->PCurve2(), first, last));
  }
}

}   // namespace

// Compares rotation and scale (columns 1 to 3) as well as the shift (column 4), each entry by
// itself.
bool isSameMotion(const gp_Trsf& a, const gp_Trsf& b)
{
  for (int row = 1; row <= 3; ++row)
    for (int column = 1; column <= 4; ++column)
      if (std::abs(a.Value(row, column) - b.Value(row, column)) > kNothing)
        return false;
  return true;
}

bool isTranslation(const gp_Trsf& motion)
{
  gp_Trsf shift;
  shift.SetTranslation(motion.TranslationPart());
  return isSameMotion(motion, shift);
}

void Reshape::carry(const TopoDS_Shape& entity, const gp_Trsf& motion)
{
  // Edges of a face share their vertices, so the same entity is reached repeatedly; this is
  // harmless as long as the motion is the same. Two faces carried differently clash at a shared
  // edge or vertex, and `build` then refuses.
  if (const gp_Trsf* other = m_motions.Seek(entity); other && !isSameMotion(*other, motion))
    m_isTorn = true;
  m_motions.Bind(entity, motion);
  if (entity.ShapeType() == TopAbs_VERTEX)
    return place(TopoDS::Vertex(entity), BRep_Tool::Pnt(TopoDS::Vertex(entity)).Transformed(motion));
  for (const TopoDS_Shape& part : entitiesOf(entity, entity.ShapeType() == TopAbs_FACE ? TopAbs_EDGE : TopAbs_VERTEX))
    carry(part, motion);
}

// Moves an edge as it was carried. If only its vertices have moved, a straight edge is extended along its line or made anew, and a
// curved one fails.
bool Reshape::rebuildEdge(const TopoDS_Edge& old)
{
  // Taken forward, `start` belongs to the lower parameter and `end` to the upper one, as the
  // direction test and the ranges below require.
  const TopoDS_Edge forward = TopoDS::Edge(old.Oriented(TopAbs_FORWARD));
  TopoDS_Vertex start, end;
  TopExp::Vertices(forward, start, end);
  const gp_Trsf* motion = m_motions.Seek(old);
  Change change;
  // Unchanged edges get an entry too, because the curved faces look up every edge they have.
  if (!motion && !m_rebuild.isMoved(start) && !m_rebuild.isMoved(end))
  {
    m_changes.Bind(old, change);
    return true;
  }

  double first = 0, last = 0;
  TopoDS_Edge fresh;
  const std::optional<gp_Lin> line = lineOf(forward, first, last);
  if (motion)
  {
    change = {Change::carried, *motion};
    Handle(Geom_Curve) curve = BRep_Tool::Curve(forward, first, last);
    if (!curve.IsNull())
    {
      // The parameter of a line is a length and grows with the scale: doubled in size, 0 to 10
      // becomes 0 to 20. The angles of a circle stay the same.
      first = curve->TransformedParameter(first, *motion);
      last = curve->TransformedParameter(last, *motion);
      curve = Handle(Geom_Curve)::DownCast(curve->Transformed(*motion));
    }
    else
      BRep_Tool::Range(forward, first, last);
    fresh = m_rebuild.edgeBetweenEnds(forward, curve, first, last);
  }
  else if (line)
  {
    const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(start)), to = BRep_Tool::Pnt(m_rebuild.vertexNow(end));
    if (from.Distance(to) < 10 * Precision::Confusion())
      return fail("an edge would shrink to nothing");
    // The ends have passed each other or the edge has turned by a right angle or more. If an edge
    // from 0 to 10 keeps its end but its start goes to 12, the way is -2 against the old
    // direction.
    if (gp_Vec(from, to).Dot(line->Direction()) <= 0)
      return fail("an edge would shrink to nothing");
    if (line->Distance(from) < Precision::Confusion() && line->Distance(to) < Precision::Confusion())
    {
      // The curves stay the same, only their range changes.
      change.how = Change::ranged;
      BRep_Builder builder;
      // The copy has its own list of curves but no vertices, so freeing the pcurves leaves the old
      // edge untouched.
      fresh = TopoDS::Edge(forward.EmptyCopied());
      freeStraightPcurves(fresh);
      builder.Add(fresh, m_rebuild.vertexNow(start).Oriented(TopAbs_FORWARD));
      builder.Add(fresh, m_rebuild.vertexNow(end).Oriented(TopAbs_REVERSED));
      // Sets the range of the pcurves as well. If the end of an edge from 0 to 10 moves out by 4,
      // the range becomes 0 to 14 on the same curves.
      builder.Range(fresh, ElCLib::Parameter(*line, from), ElCLib::Parameter(*line, to));
    }
    else
    {
      // The edge has left its old line, so its old pcurves no longer fit. Curved faces therefore
      // refuse such an edge, while flat ones are fitted to it.
      change.how = Change::redrawn;
      fresh = m_rebuild.edgeBetweenEnds(forward, new Geom_Line(from, gp_Vec(from, to)), 0, from.Distance(to));
    }
  }
  else
    return fail("a bent edge cannot follow");
  m_rebuild.exchangeEdge(old, fresh);
  m_changes.Bind(old, change);
  return true;
}

bool Reshape::rebuildFace(const TopoDS_Face& old, bool mayDivideFaces)
{
  bool changed = false;
  for (TopExp_Explorer edge(old, TopAbs_EDGE); edge.More(); edge.Next())
    changed |= m_rebuild.isExchanged(edge.Current());
  if (!changed)
    return true;
  // Fitting comes first, as it keeps the face in one piece. If both ways fail, the reason of the
  // later one is reported.
  if (planeOf(old))
    return refitPlane(old) || (mayDivideFaces && divideFace(old));
  // The side of a cylinder below a moved top cannot be carried, because its bottom edge stays; it
  // is then stretched.
  return carryFace(old) || stretchFace(old);
}

// Moves a curved face if all its edges move alike.
bool Reshape::carryFace(const TopoDS_Face& old)
{
  const gp_Trsf* motion = nullptr;
  for (TopExp_Explorer walk(old, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const Change& edge = m_changes.Find(walk.Current());
    if (edge.how != Change::carried || (motion && !isSameMotion(edge.motion, *motion)))
      return fail("a bent face cannot follow");
    motion = &edge.motion;
  }
  // A rigid motion keeps the parameters of the surface, so the pcurves still fit. Scaling would
  // change lengths along v. A mirroring is refused too, as gp_Trsf holds it with a scale of -1.
  if (!motion || std::abs(motion->ScaleFactor() - 1) > kRounding)
    return fail("a bent face can only be moved and turned");

  m_rebuild.exchangeSurface(old, Handle(Geom_Surface)::DownCast(BRep_Tool::Surface(old)->Transformed(*motion)));
  return true;
}

// Makes a curved face longer or shorter along its rulings.
bool Reshape::stretchFace(const TopoDS_Face& old)
{
  const std::optional<gp_Dir> ruling = rulingOf(old);
  if (!ruling)
    return fail("a bent face cannot follow");
  BRep_Builder builder;
  TopLoc_Location location;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(old, location);
  TopoDS_Face fresh;
  // The new face shares surface and location with the old one, so pcurves of edges that stayed or
  // only changed their range remain valid on it.
  builder.MakeFace(fresh, surface, location, BRep_Tool::Tolerance(old));
  for (const TopoDS_Shape& edge : entitiesOf(old, TopAbs_EDGE))
  {
    const Change& now = m_changes.Find(edge);
    if (now.how == Change::none || now.how == Change::ranged)
      continue;
    const gp_Vec way(now.motion.TranslationPart());
    // The cross product is the part of the shift that leads off the ruling. With a ruling along z,
    // (0, 0, 5) gives 0 and passes, but (3, 0, 5) gives 3 and fails.
    if (now.how != Change::carried || !isTranslation(now.motion) ||
        way.Crossed(*ruling).Magnitude() > Precision::Confusion())
      return fail("a bent face cannot follow");
    // As v is the length along the ruling, a shift by 5 along it moves the pcurve by (0, 5), and u
    // stays.
    m_rebuild.copyPcurves(TopoDS::Edge(edge), old, fresh, gp_Vec2d(0, way.Dot(*ruling)));
  }
  m_rebuild.exchangeFace(old, {m_rebuild.withLoopsOf(old, fresh)});
  return true;
}

bool Reshape::refitPlane(const TopoDS_Face& old)
{
  TopoDS_Face bare;
  BRep_Builder().MakeFace(bare);
  const TopoDS_Shape borders = m_rebuild.withLoopsOf(old, bare).Oriented(TopAbs_FORWARD);
  gp_Vec area;   // normal to the changed loops, with their area as its length
  // Holes run the other way round and so count negatively: an outer loop of 100 with a hole of 20
  // gives 80.
  for (TopoDS_Iterator wire(borders); wire.More(); wire.Next())
    area += areaVector(TopoDS::Wire(wire.Value()));
  if (area.Magnitude() < Precision::Confusion())
    return fail("a face would shrink to nothing");
  std::vector<gp_Pnt> points;
  // Vertices alone would not do, since a curved edge can leave the plane between its ends.
  for (const TopoDS_Shape& edge : entitiesOf(borders, TopAbs_EDGE))
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    for (const double at : sampleParams(curve, 16))
      points.push_back(curve.Value(at));
  }

  gp_Pln plane(points[0], area);
  // Refers to `plane` itself, so each call tests the plane that is set at that moment.
  const auto isFlat = [&] {
    return std::all_of(points.begin(), points.end(),
                       [&](const gp_Pnt& point) { return plane.Distance(point) < Precision::Confusion(); });
  };
  // Keep exactly the old plane if the edges still lie in it.
  const auto before = Handle(Geom_Plane)::DownCast(bareSurface(old));
  // The old plane may only be kept if its normal agrees with the sense of the loops; otherwise
  // they would enclose the outside of the face. This comparison needs a right-handed plane.
  if (!before.IsNull() && before->Pln().Direct() && before->Pln().Axis().Direction().Dot(plane.Axis().Direction()) > 0)
  {
    const gp_Pln fitted = plane;
    plane = before->Pln();
    if (!isFlat())
      plane = fitted;
  }
  if (!isFlat())
    return fail("a face would not stay flat");
  TopoDS_Face fresh;
  // No pcurves are copied here, because the library derives them from the curves in space if a
  // face is flat.
  BRep_Builder().MakeFace(fresh, new Geom_Plane(plane), Precision::Confusion());
  m_rebuild.exchangeFace(old, {m_rebuild.withLoopsOf(old, fresh)});
  return true;
}

bool Reshape::divideFace(const TopoDS_Face& old)
{
  // On failure the reason is written straight into `m_why`.
  const std::vector<TopoDS_Shape> parts = dividedFace(m_rebuild, old, m_why);
  if (!parts.empty())
    m_rebuild.exchangeFace(old, parts);
  return !parts.empty();
}

Outcome Reshape::build(bool mayDivideFaces)
{
  if (m_isTorn)
    return failure("a corner would have to go two ways");
  // All edges have to be done before any face, because the faces ask which edges were exchanged
  // and how.
  for (const TopoDS_Shape& edge : entitiesOf(m_body, TopAbs_EDGE))
    if (!rebuildEdge(TopoDS::Edge(edge)))
      return failure(m_why);
  for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
    if (!rebuildFace(TopoDS::Face(face), mayDivideFaces))
      return failure(m_why);

  return m_rebuild.build();
}

}   // namespace kel
