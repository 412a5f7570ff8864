/*
 * Builds boxes, wedges, pyramids, frustums, spheres and tori from numbers and gives each face a
 * role and an index. Flat bodies are first written down as points and corner lists, which
 * `shapesOf` turns into faces and `solidFrom` closes into a solid. Round ones come from the
 * engine's primitives, prisms, lofts and revolutions, and `roundSolid` then brings their faces
 * into a fixed order. Both ways end in `exact`, which decides by size whether the result must
 * still be checked. Sizes are tested before anything is built.
 */
#include "primitives.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRep_Builder.hxx>
#include <Geom_Circle.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Circ.hxx>
#include <gp_Elips.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace kel {

// Goes through the polygons one by one and makes vertices and edges when a polygon first needs
// them. A polygon without area is left out before that, so points used by no other polygon keep a
// null vertex.
PolyhedronShapes shapesOf(const Polyhedron& polyhedron)
{
  const BRep_Builder builder;
  PolyhedronShapes shapes;
  shapes.vertices.resize(polyhedron.points.size());
  std::unordered_map<uint64_t, TopoDS_Edge> edges;

  for (const std::vector<int>& face : polyhedron.faces)
  {
    // The cross products of a fan of triangles around the first corner are summed as vectors.
    // Triangles that turn the other way in a concave polygon thus subtract, and the sum points
    // outwards if the corners run counter-clockwise.
    gp_Vec across;   // its length is twice the area
    const gp_Pnt& origin = polyhedron.points[face[0]];
    for (size_t i = 1; i + 1 < face.size(); ++i)
      across += gp_Vec(origin, polyhedron.points[face[i]]).Crossed(gp_Vec(origin, polyhedron.points[face[i + 1]]));
    shapes.faces.emplace_back();
    // The null face added above stays in its place, so that faces and polygons keep the same
    // indices. Going on would fail, since `gp_Dir` refuses a vector of no length.
    if (across.Magnitude() < 2 * Precision::SquareConfusion())
      continue;

    gp_XYZ middle;
    for (int corner : face)
      middle += polyhedron.points[corner].XYZ();
    const gp_Pln plane(gp_Pnt(middle / double(face.size())), gp_Dir(across));

    TopoDS_Wire wire;
    builder.MakeWire(wire);
    for (size_t i = 0; i < face.size(); ++i)
    {
      // The remainder leads from the last corner back to the first. A corner that is listed twice
      // in a row gives no edge.
      const int from = face[i], to = face[(i + 1) % face.size()];
      if (from == to)
        continue;
      const int low = std::min(from, to), high = std::max(from, to);
      for (int corner : {low, high})
        if (shapes.vertices[corner].IsNull())
          builder.MakeVertex(shapes.vertices[corner], polyhedron.points[corner], Precision::Confusion());
      // The key is the same in both directions, and the stored edge runs from the lower to the
      // higher index. If one face goes from 2 to 5 and its neighbour from 5 to 2, both find the
      // edge 2-5, and the neighbour adds it reversed.
      TopoDS_Edge& edge = edges[uint64_t(low) << 32 | uint64_t(high)];
      if (edge.IsNull())
      {
        BRepBuilderAPI_MakeEdge line(shapes.vertices[low], shapes.vertices[high]);
        if (!line.IsDone())
          break;   // two points in one place
        edge = line.Edge();
      }
      // A straight edge is farthest from a plane at one of its ends, so two distances suffice.
      const double gap = std::max(plane.Distance(polyhedron.points[from]), plane.Distance(polyhedron.points[to]));
      if (gap > Precision::Confusion())
      {
        // These calls raise a tolerance but don't lower it, so a shared edge keeps the largest gap
        // among its faces. The vertices are raised too, because a vertex must not have a smaller
        // tolerance than its edges.
        builder.UpdateEdge(edge, 1.01 * gap);
        builder.UpdateVertex(shapes.vertices[low], 1.01 * gap);
        builder.UpdateVertex(shapes.vertices[high], 1.01 * gap);
      }
      builder.Add(wire, from < to ? edge : TopoDS::Edge(edge.Reversed()));
    }
    // The builder doesn't set this flag itself when edges are added.
    wire.Closed(true);
    // With `false` the engine doesn't turn the face to make it finite. There is no need, as the
    // normal of the plane comes from the same order of corners as the wire.
    shapes.faces.back() = BRepBuilderAPI_MakeFace(plane, wire, false).Face();
  }
  return shapes;
}

namespace {

// Negative numbers fail as well, so a caller that permits them has to pass the absolute value.
// Infinity would pass the comparison alone.
bool isSize(double value)
{
  return std::isfinite(value) && value > kShortestLength;
}

Outcome badSize()
{
  return failure("a size is too small or no number", Velt::InvalidInput);
}

// Bodies that are built from formulas alone are sound. Only beyond this size do rounding errors come near the tolerance, so that
// the body has to be checked.
constexpr double kExactSize = 1e8;

// `size` is about how far the body reaches from the origin, not its extent: a small sphere far
// away is checked too. A box 1e9 long has corners at 5e8, which is over the limit.
Outcome exact(Outcome result, double size)
{
  return size <= kExactSize ? result : acceptIfSound(std::move(result));
}

// What a face of a polyhedron is called; the index tells apart faces of one role.
struct Label
{
  Role role;
  uint32_t index = 0;
};

// `labels[i]` belongs to `polyhedron.faces[i]`, so there must be a label for each face. `mirrored`
// says that the points were reflected: the corners then run clockwise as seen from outside, and
// are reversed to make the faces look outwards again.
Outcome solidFrom(Polyhedron polyhedron, const std::vector<Label>& labels, bool mirrored = false)
{
  if (mirrored)
    for (std::vector<int>& face : polyhedron.faces)
      std::reverse(face.begin(), face.end());
  const std::vector<TopoDS_Face> faces = shapesOf(polyhedron).faces;
  const BRep_Builder builder;
  TopoDS_Shell shell;
  builder.MakeShell(shell);
  Outcome result;
  for (size_t i = 0; i < faces.size(); ++i)
  {
    // One missing face would leave a hole in the shell, so the whole body is refused.
    if (faces[i].IsNull())
      return badSize();
    builder.Add(shell, faces[i]);
    result.made.push_back({faces[i], labels[i].role, labels[i].index, 0, {}});
  }
  shell.Closed(true);
  result.shape = BRepBuilderAPI_MakeSolid(shell).Shape();
  double size = 0;
  for (const gp_Pnt& point : polyhedron.points)
    size = std::max({size, std::abs(point.X()), std::abs(point.Y()), std::abs(point.Z())});
  return exact(std::move(result), size);
}

// Returns a solid of revolution around z, or one with elliptical sections: planar faces are its caps, the others its side. It is
// checked unless a size is given, which means that the solid is exact.
Outcome roundSolid(const TopoDS_Shape& solid, double size = HUGE_VAL)
{
  Outcome result(solid);
  std::vector<Made> caps;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face));
    if (surface.GetType() != GeomAbs_Plane)
    {
      result.made.push_back({face, Role::side, 0, 0, {}});
      continue;
    }
    // A reversed face looks against the axis of its plane. A cap whose axis points down and which
    // is reversed therefore looks up, and is the top.
    const bool up = (surface.Plane().Axis().Direction().Z() > 0) == (face.Orientation() == TopAbs_FORWARD);
    // The bottom goes to the front and the top to the end, so their order doesn't depend on the
    // order in which the engine lists them.
    caps.insert(up ? caps.end() : caps.begin(), {face, up ? Role::top : Role::bottom, 0, 0, {}});
  }
  result.made.insert(result.made.end(), caps.begin(), caps.end());
  return exact(std::move(result), size);
}

TopoDS_Wire ellipse(double radiusX, double radiusY, double z)
{
  // The engine requires the longer radius first. So the ellipse starts on the x axis or on the y axis, which is the same for
  // similar ellipses.
  const bool wide = radiusX >= radiusY;
  // For radii 3 in x and 5 in y the first axis of the frame is y. The longer radius 5 then lies
  // along y, and 3 along x.
  const gp_Ax2 frame(gp_Pnt(0, 0, z), gp::DZ(), wide ? gp::DX() : gp::DY());
  return BRepBuilderAPI_MakeWire(
    BRepBuilderAPI_MakeEdge(gp_Elips(frame, std::max(radiusX, radiusY), std::min(radiusX, radiusY))));
}

}   // namespace

Outcome makeBox(double length, double width, double height)
{
  if (!isSize(length) || !isSize(width) || !isSize(height))
    return badSize();
  Polyhedron box;
  // The innermost loop runs over x, so a corner's index is 4 for high z, plus 2 for high y, plus 1
  // for high x. Corner 5 is at high z, low y and high x. The face lists below rely on this.
  for (double z : {-height / 2, height / 2})
    for (double y : {-width / 2, width / 2})
      for (double x : {-length / 2, length / 2})
        box.points.emplace_back(x, y, z);
  box.faces = {{4, 5, 7, 6}, {0, 2, 3, 1}, {0, 1, 5, 4}, {2, 0, 4, 6}, {3, 2, 6, 7}, {1, 3, 7, 5}};
  return solidFrom(box,
                   {{Role::top}, {Role::bottom}, {Role::side, 0}, {Role::side, 1}, {Role::side, 2}, {Role::side, 3}});
}

Outcome makeWedge(double length, double width, double height)
{
  if (!isSize(std::abs(length)) || !isSize(std::abs(width)) || !isSize(std::abs(height)))
    return badSize();
  const double x = length / 2, y = width / 2, z = height / 2;
  Polyhedron wedge;
  wedge.points = {{-x, -y, -z}, {x, -y, -z}, {x, y, -z}, {-x, y, -z}, {-x, -y, z}, {-x, y, z}};
  wedge.faces = {{1, 2, 5, 4}, {0, 4, 5, 3}, {0, 3, 2, 1}, {2, 3, 5}, {0, 1, 4}};
  // Each negative size reflects the points once, and two reflections make a rotation. So sizes -2,
  // 3, 4 need their corners reversed, but -2, -3, 4 don't.
  const bool mirrored = (length < 0) ^ (width < 0) ^ (height < 0);
  return solidFrom(wedge, {{Role::side, 0}, {Role::side, 1}, {Role::bottom}, {Role::side, 2}, {Role::side, 3}},
                   mirrored);
}

Outcome makePyramid(double height, double radiusX, double radiusY, double topRadiusX, unsigned sides)
{
  if (!isSize(height) || !isSize(radiusX) || !isSize(radiusY) || !std::isfinite(topRadiusX) || topRadiusX < 0)
    return badSize();
  if (sides < 3 || sides > 64)
    return failure("a pyramid has 3 to 64 sides", Velt::InvalidInput);

  // Signed, because `2 * k - 1` below is -1 for the first corner and would wrap around if
  // unsigned.
  const int n = int(sides);
  const bool pointed = topRadiusX <= kShortestLength;
  // Both radii shrink by the same factor, which keeps the sides flat. Radii 4 and 2 with a top
  // radius of 2 give 0.5, so the top measures 2 by 1.
  const double scale = pointed ? 0 : topRadiusX / radiusX;
  Polyhedron pyramid;
  const auto addRing = [&](double z, double size) {
    for (int k = 0; k < n; ++k)
    {
      // Corners lie half a step beside the axes, so that side 0 faces +x. With 4 sides they are at
      // -45, 45, 135 and 225 degrees. The radii reach to the corners, not to the middles of the
      // sides.
      const double angle = (2 * k - 1) * M_PI / n;
      pyramid.points.emplace_back(size * radiusX * std::cos(angle), size * radiusY * std::sin(angle), z);
    }
  };
  addRing(-height / 2, 1);
  if (pointed)
    pyramid.points.emplace_back(0, 0, height / 2);
  else
    addRing(height / 2, scale);

  std::vector<int> bottom, top;
  for (int k = 0; k < n; ++k)
  {
    // Backwards, since the bottom is seen from below. The lower ring has the points 0 to n - 1,
    // and the upper one starts at n, which is the tip if the pyramid is pointed.
    bottom.push_back(n - 1 - k);
    top.push_back(n + k);
  }
  std::vector<Label> labels = {{Role::bottom}};
  pyramid.faces.push_back(bottom);
  if (!pointed)
  {
    pyramid.faces.push_back(top);
    labels.push_back({Role::top});
  }
  for (int k = 0; k < n; ++k)
  {
    const int next = (k + 1) % n;
    if (pointed)
      pyramid.faces.push_back({k, next, n});
    else
      pyramid.faces.push_back({k, next, n + next, n + k});
    labels.push_back({Role::side, uint32_t(k)});
  }
  return solidFrom(pyramid, labels);
}

Outcome makeFrustum(double height, double radiusX, double radiusY, double topRadiusX)
{
  if (!isSize(height) || !isSize(radiusX) || !isSize(radiusY) || !std::isfinite(topRadiusX) || topRadiusX < 0)
    return badSize();
  const gp_Ax2 base(gp_Pnt(0, 0, -height / 2), gp::DZ(), gp::DX());
  const double size = std::max({height, radiusX, radiusY, topRadiusX});
  const bool pointed = topRadiusX <= kShortestLength;
  // Equal radii need a case of their own, because the engine makes no cone from them.
  const bool upright = std::abs(topRadiusX - radiusX) < kShortestLength;
  if (std::abs(radiusX - radiusY) < kShortestLength)
  {
    if (upright)
      return roundSolid(BRepPrimAPI_MakeCylinder(base, radiusX, height).Shape(), size);
    return roundSolid(BRepPrimAPI_MakeCone(base, radiusX, pointed ? 0 : topRadiusX, height).Shape(), size);
  }
  const TopoDS_Wire outline = ellipse(radiusX, radiusY, -height / 2);
  if (upright)
    return roundSolid(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline, true), gp_Vec(0, 0, height)).Shape(),
                      size);

  // The arguments ask for a solid and for ruled surfaces, which run straight from one outline to
  // the other.
  BRepOffsetAPI_ThruSections loft(true, true);
  loft.AddWire(outline);
  if (pointed)
    loft.AddVertex(BRepBuilderAPI_MakeVertex(gp_Pnt(0, 0, height / 2)));
  else
    loft.AddWire(ellipse(topRadiusX, topRadiusX * radiusY / radiusX, height / 2));
  loft.Build();
  if (!loft.IsDone())
    return failure("no surface between the two ellipses");
  // No size is given, so a loft is checked however small it is.
  return roundSolid(loft.Shape());
}

Outcome makeSphere(const gp_Pnt& centre, double radius)
{
  // The square overflows for coordinates beyond about 1e154, so these are refused along with
  // infinity and NaN.
  if (!isSize(radius) || !std::isfinite(centre.XYZ().SquareModulus()))
    return badSize();
  return roundSolid(BRepPrimAPI_MakeSphere(centre, radius).Shape(), centre.XYZ().Modulus() + radius);
}

Outcome makeTorus(const gp_Pnt& centre, double majorRadius, double minorRadius)
{
  // A major radius of about zero is refused too, whatever its sign.
  if (!isSize(minorRadius) || !isSize(std::abs(majorRadius)) || !std::isfinite(centre.XYZ().SquareModulus()))
    return badSize();
  // The inner shell exists only while the tube crosses the axis: radii -2 and 3 give a lemon, -3
  // and 2 don't.
  if (majorRadius < 0 && -majorRadius + kShortestLength >= minorRadius)
    return failure("a lemon's tube must reach over the axis", Velt::InvalidInput);
  if (majorRadius > minorRadius + kShortestLength)
    return roundSolid(BRepPrimAPI_MakeTorus(gp_Ax2(centre, gp::DZ(), gp::DX()), majorRadius, minorRadius).Shape(),
                      centre.XYZ().Modulus() + majorRadius);

  // Revolve the part of the tube's circle that lies on the positive side of the axis, closed by a line along the axis.
  const double half = std::sqrt(std::max(0.0, minorRadius * minorRadius - majorRadius * majorRadius));
  const gp_Pnt middle(centre.X() + majorRadius, centre.Y(), centre.Z());
  const gp_Circ circle(gp_Ax2(middle, -gp::DY(), gp::DX()), minorRadius);   // runs from +x towards +z
  BRepBuilderAPI_MakeWire outline;
  // The circle just touches the axis, so it is taken whole. A closing line would be too short to
  // be an edge.
  if (half <= kShortestLength)
    outline.Add(BRepBuilderAPI_MakeEdge(circle, -M_PI, M_PI));
  else
  {
    const gp_Pnt low(centre.X(), centre.Y(), centre.Z() - half), high(centre.X(), centre.Y(), centre.Z() + half);
    // The angle at which the circle meets the axis. For radii 3 and 5, `half` is 4 and the angle
    // about 127 degrees, so the arc is the larger, outer part. For -3 and 5 it is about 53
    // degrees, which leaves the small arc of the lemon.
    const double end = std::atan2(half, -majorRadius);
    const TopoDS_Edge arc = BRepBuilderAPI_MakeEdge(new Geom_Circle(circle), low, high, -end, end);
    outline.Add(arc);
    // The line takes over the vertices of the arc, which closes the wire. It lies on the axis and
    // so sweeps out no face.
    outline.Add(BRepBuilderAPI_MakeEdge(TopExp::LastVertex(arc), TopExp::FirstVertex(arc)));
  }
  BRepPrimAPI_MakeRevol turned(BRepBuilderAPI_MakeFace(outline.Wire(), true), gp_Ax1(centre, gp::DZ()));
  return roundSolid(turned.Shape());
}

}   // namespace kel
