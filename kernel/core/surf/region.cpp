/*
 * Turns closed wires into planar faces and supplies the plane, normal and area that this rests on.
 * The sense of an outline comes from areaVector: planeOf turns its plane until the first wire has
 * a positive area, and regionOf reverses other wires to match. regionOf works in a fixed order: it
 * copies the wires, finds their common plane, orients and measures each outline, counts the
 * nesting, and only then puts holes into faces. faceBoundedBy skips all but the plane, for wires
 * whose order and sense are already right.
 */
#include "region.h"

#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepLib_FindSurface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <ElSLib.hxx>
#include <Geom_Plane.hxx>
#include <IntRes2d_SequenceOfIntersectionPoint.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Wire.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TColStd_SequenceOfReal.hxx>
#include <TColgp_SequenceOfPnt.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

namespace {

// Raises the tolerance of edges that do not lie exactly in the plane.
void reachPlane(const TopoDS_Wire& wire, const gp_Pln& plane)
{
  for (const TopoDS_Edge& edge : edgesAlong(wire))
  {
    double gap = 0;
    for (const gp_Pnt& point : pointsAlong(edge, 8))
      gap = std::max(gap, plane.Distance(point));
    // Twice the gap leaves a margin beyond the sampled points: a gap of 3e-7 gives a tolerance of
    // 6e-7. As only a lower limit is passed, a tolerance that is already larger stays.
    if (gap > 0.5 * Precision::Confusion())
      ShapeFix_ShapeTolerance().LimitTolerance(edge, 2 * gap);
  }
}

TopoDS_Face faceIn(const gp_Pln& plane, const TopoDS_Wire& wire)
{
  // With `false` the engine does not turn the face to make it finite. The wire must run
  // counter-clockwise if the face is to be its inside.
  return BRepBuilderAPI_MakeFace(plane, wire, false).Face();
}

// True if the outline crosses itself. Crossings beside a vertex do not count: edges fit each other only to within a
// tolerance there.
bool crossesItself(const TopoDS_Wire& outline, const gp_Pln& plane)
{
  constexpr double kFit = 2e-6;   // as a share of the size
  // Edges that meet at a small angle may cross farther from the vertex.
  const double near = std::max(5 * kSamePlace, kFit * sizeOf(outline));
  const std::vector<TopoDS_Shape> corners = entitiesOf(outline, TopAbs_VERTEX);
  const auto isBesideCorner = [&](const gp_Pnt& point) {
    return std::any_of(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
      return BRep_Tool::Pnt(TopoDS::Vertex(corner)).Distance(point) <= near;
    });
  };
  ShapeAnalysis_Wire analysis(outline, faceIn(plane, outline), kSamePlace);
  for (int i = 1; i <= analysis.NbEdges(); ++i)
  {
    IntRes2d_SequenceOfIntersectionPoint inPlane;
    TColgp_SequenceOfPnt points;
    TColStd_SequenceOfReal errors;
    // An edge that crosses itself counts wherever that happens. Between edges, one point away from
    // all vertices is enough.
    if (analysis.CheckSelfIntersectingEdge(i) || (analysis.CheckIntersectingEdges(i, inPlane, points, errors) &&
                                                  !std::all_of(points.begin(), points.end(), isBesideCorner)))
      return true;
  }
  return false;
}

struct Outline
{
  TopoDS_Wire wire;   // counter-clockwise
  TopoDS_Face inside;
  gp_Pnt2d place;   // a point of the wire, in coordinates of the plane
  double area = 0;
  int parent = -1;   // index of the smallest outline around it; -1 if there is none
  // number of outlines around it: even if it bounds a face, odd if it is a hole
  int depth = 0;
};

}   // namespace

std::optional<gp_Dir> normalOf(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_Plane)
    return {};
  const gp_Dir normal = surface.Plane().Axis().Direction();   // the opposite of the normal if the plane is mirrored
  // Reversed orientation and a mirrored plane each turn the normal, so both together cancel out: a
  // reversed face on a mirrored plane keeps `normal`.
  const bool turned = (face.Orientation() == TopAbs_REVERSED) == surface.Plane().Direct();
  return turned ? normal.Reversed() : normal;
}

gp_Vec areaVector(const TopoDS_Wire& wire)
{
  std::vector<gp_Pnt> points;
  for (const TopoDS_Edge& edge : edgesAlong(wire))
  {
    const std::vector<gp_Pnt> there = pointsAlong(edge, 24);
    points.insert(points.end(), there.begin(), there.end() - 1);   // the end belongs to the next edge
  }
  return areaVector(points);
}

gp_Vec areaVector(const std::vector<gp_Pnt>& corners)
{
  gp_Vec sum;
  // Adds up a fan of triangles from the first corner; parts outside the outline cancel because
  // their sign is opposite. A unit square gives 1 + 1 = 2, twice its area. Fewer than three
  // corners give a null vector.
  for (size_t i = 1; i + 1 < corners.size(); ++i)
    sum += gp_Vec(corners[0], corners[i]).Crossed(gp_Vec(corners[0], corners[i + 1]));
  return sum;
}

std::optional<gp_Pln> planeOf(const TopoDS_Shape& shape)
{
  const double tolerance = std::max(kSameShare * sizeOf(shape), Precision::Confusion());
  const BRepLib_FindSurface found(shape, tolerance, true);
  if (!found.Found())
    return {};
  const Handle(Geom_Plane) surface = Handle(Geom_Plane)::DownCast(found.Surface());
  if (surface.IsNull())
    return {};
  gp_Pln plane = surface->Pln().Transformed(found.Location());
  const std::vector<TopoDS_Wire> wires = wiresOf(shape);
  // The first wire decides which way the normal points. Without any wire, the direction that the
  // engine found remains.
  if (!wires.empty() && areaVector(wires.front()).Dot(gp_Vec(plane.Axis().Direction())) < 0)
    plane = gp_Pln(plane.Location(), plane.Axis().Direction().Reversed());
  return plane;
}

Outcome regionOf(const std::vector<TopoDS_Wire>& wires)
{
  if (wires.empty())
    return failure("there is no outline", Velt::InvalidInput);
  Handle(BRepTools_History) history = new BRepTools_History;
  std::vector<Outline> outlines;
  std::vector<TopoDS_Shape> copies;
  for (const TopoDS_Wire& wire : wires)
  {
    if (!isClosed(wire))
      return failure("an outline is open", Velt::InvalidInput);
    // Tolerances and orientation are changed below, so this works on copies; the merged history
    // leads back to the edges of the caller.
    Outcome copy = wireOf(edgesAlong(wire));
    if (copy.status != Velt::Ok)
      return copy;
    history->Merge(copy.history);
    copies.push_back(copy.shape);
    outlines.emplace_back().wire = TopoDS::Wire(copy.shape);
  }
  const std::optional<gp_Pln> plane = planeOf(compoundOf(copies));
  if (!plane)
    return failure("the outlines do not lie in one plane", Velt::InvalidInput);

  // Make each outline counter-clockwise, and choose a point on it to find out inside which others it lies.
  const gp_Vec normal(plane->Axis().Direction());
  for (Outline& outline : outlines)
  {
    reachPlane(outline.wire, *plane);
    if (crossesItself(outline.wire, *plane))
      return failure("an outline crosses itself", Velt::InvalidInput);
    // The sign tells the sense: a clockwise 2 by 3 rectangle gives -12 / 2 = -6, is reversed, and
    // keeps the area 6 for comparing sizes below.
    outline.area = areaVector(outline.wire).Dot(normal) / 2;
    if (outline.area < 0)
      outline.wire.Reverse();
    outline.area = std::abs(outline.area);
    outline.inside = faceIn(*plane, outline.wire);
    double u, v;
    const BRepAdaptor_Curve border(edgesAlong(outline.wire).front());
    // The point lies 37% along the parameters of the first edge, so at 3.7 for a range from 0 to
    // 10, and not at a vertex. It stands for the whole outline, which requires that outlines do
    // not cross each other.
    ElSLib::Parameters(*plane, border.Value(0.63 * border.FirstParameter() + 0.37 * border.LastParameter()), u, v);
    outline.place = {u, v};
  }

  // Count the outlines around each outline.
  for (size_t outer = 0; outer < outlines.size(); ++outer)
  {
    const BRepTopAdaptor_FClass2d inside(outlines[outer].inside, Precision::Confusion());
    for (size_t i = 0; i < outlines.size(); ++i)
    {
      Outline& inner = outlines[i];
      // A point on the border of the other outline does not count as inside.
      if (i == outer || inside.Perform(inner.place) != TopAbs_IN)
        continue;
      ++inner.depth;
      // Of all outlines around this one, the smallest is the nearest. With nested areas of 100, 50
      // and 10, the innermost gets depth 2 and the one of 50 as its parent.
      if (inner.parent < 0 || outlines[outer].area < outlines[inner.parent].area)
        inner.parent = int(outer);
    }
  }

  std::vector<TopoDS_Shape> faces;
  for (size_t i = 0; i < outlines.size(); ++i)
  {
    if (outlines[i].depth % 2)
      continue;
    // This shares its data with `inside`, so the holes added below appear there too. The nesting
    // must therefore be counted before.
    TopoDS_Face face = outlines[i].inside;
    // Only direct holes belong to this face; an outline within a hole has even depth and gets a
    // face of its own. All wires were made counter-clockwise, so a hole has to be reversed here.
    for (const Outline& hole : outlines)
      if (hole.depth % 2 && hole.parent == int(i))
        BRep_Builder().Add(face, hole.wire.Reversed());
    faces.push_back(face);
  }

  Outcome result;
  result.shape = bodyForm(compoundOf(faces));
  result.history = history;
  for (size_t i = 0; i < faces.size(); ++i)
    result.made.push_back({faces[i], Role::side, uint32_t(i), 0, {}});
  return acceptIfSound(std::move(result));
}

TopoDS_Face faceBoundedBy(const std::vector<TopoDS_Wire>& wires)
{
  const std::optional<gp_Pln> plane = planeOf(compoundOf({wires.begin(), wires.end()}));
  if (!plane)
    return {};
  // No copies are made here, so this may raise tolerances in the wires of the caller.
  for (const TopoDS_Wire& wire : wires)
    reachPlane(wire, *plane);
  TopoDS_Face face = faceIn(*plane, wires.front());
  // Unlike in regionOf, holes are added as they run, without being reversed or checked.
  for (size_t i = 1; i < wires.size(); ++i)
    BRep_Builder().Add(face, wires[i]);
  return face;
}

}   // namespace kel
