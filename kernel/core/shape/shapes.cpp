/*
 * Takes shapes apart, regroups them into bodies, and measures their boxes, volumes and areas.
 * partsOf strips compounds for kindOf and bodyForm, and bodyForm then has shellsOf rebuild the
 * sheets from faces that entitiesOf lists once each. Boxes go through boxOf, which can keep
 * results in KnownBoxes, so sizes, box volumes and the origin of volume integrals come from the
 * same box. Volumes and areas are sums over samples that the integrate functions hand to a
 * callback. The maps of shapes ignore orientation, so code that needs the side of a face tracks it
 * separately.
 */
#include "shapes.h"

#include "../budget.h"

#include "disjointSets.h"
#include "integration.h"
#include "knownBoxes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BndLib_Add3dCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>

#include <cmath>
#include <map>

namespace kel {

bool hasEntities(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind)
{
  return !shape.IsNull() && TopExp_Explorer(shape, kind).More();
}

std::vector<TopoDS_Shape> partsOf(const TopoDS_Shape& shape)
{
  std::vector<TopoDS_Shape> parts;
  if (shape.IsNull())
    return parts;
  // Relies on the order of TopAbs_ShapeEnum, which runs from compound and compsolid down to
  // vertex. Only these first two are opened, at any depth; a solid or anything simpler is a part
  // by itself.
  if (shape.ShapeType() > TopAbs_COMPSOLID)
    return {shape};
  for (TopoDS_Iterator child(shape); child.More(); child.Next())
    for (const TopoDS_Shape& part : partsOf(child.Value()))
      parts.push_back(part);
  return parts;
}

BodyKind kindOf(const TopoDS_Shape& shape)
{
  BodyKind kind = BodyKind::empty;
  for (const TopoDS_Shape& part : partsOf(shape))
  {
    const TopAbs_ShapeEnum type = part.ShapeType();
    // The comparisons use the same enum order: shells and loose faces are sheets, wires and loose
    // edges are wires, and only vertices remain as points.
    const BodyKind one = type == TopAbs_SOLID  ? BodyKind::solid
                         : type <= TopAbs_FACE ? BodyKind::sheet
                         : type <= TopAbs_EDGE ? BodyKind::wire
                                               : BodyKind::point;
    if (kind != BodyKind::empty && kind != one)
      return BodyKind::mixed;
    kind = one;
  }
  return kind;
}

std::vector<TopoDS_Shape> entitiesOf(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind, TopAbs_ShapeEnum notInside)
{
  std::vector<TopoDS_Shape> found;
  if (shape.IsNull())
    return found;
  TopTools_MapOfShape seen;
  // The map ignores orientation, so a face between two solids or a seam edge is returned once,
  // with the orientation in which the walk meets it first.
  for (TopExp_Explorer walk(shape, kind, notInside); walk.More(); walk.Next())
    if (seen.Add(walk.Current()))
      found.push_back(walk.Current());
  Budget::ofOperation().spend(double(found.size()));
  return found;
}

TopTools_ListOfShape listOf(const std::vector<TopoDS_Shape>& shapes)
{
  TopTools_ListOfShape list;
  for (const TopoDS_Shape& shape : shapes)
    list.Append(shape);
  return list;
}

TopTools_MapOfShape mapOf(const std::vector<TopoDS_Shape>& shapes)
{
  TopTools_MapOfShape map;
  for (const TopoDS_Shape& shape : shapes)
    map.Add(shape);
  return map;
}

TopoDS_Shape compoundOf(const std::vector<TopoDS_Shape>& shapes)
{
  // Without any shapes the result is an empty compound, not a null shape.
  TopoDS_Compound compound;
  BRep_Builder builder;
  builder.MakeCompound(compound);
  for (const TopoDS_Shape& shape : shapes)
    builder.Add(compound, shape);
  return compound;
}

std::vector<TopoDS_Shape> shellsOf(const std::vector<TopoDS_Shape>& faces)
{
  DisjointSets sets(faces.size());
  TopTools_IndexedMapOfShape edges;
  std::vector<int> firstFace;
  for (int face = 0; face < int(faces.size()); ++face)
    for (TopExp_Explorer edge(faces[size_t(face)], TopAbs_EDGE); edge.More(); edge.Next())
    {
      // Indices of the map start at 1 and grow by one with each new edge, so firstFace stays
      // parallel to it. The third new edge gets 3, hence index 2, which equals the size of
      // firstFace at that time. A smaller index means that an earlier face, or this one at a seam,
      // already has the edge, and the two faces are joined.
      const size_t index = edges.Add(edge.Current()) - 1;
      if (index == firstFace.size())
        firstFace.push_back(face);
      else
        sets.join(firstFace[index], face);
    }

  BRep_Builder builder;
  // Ordered by the number that setOf returns, so the order of the result follows from it.
  std::map<int, TopoDS_Shell> shells;
  for (size_t face = 0; face < faces.size(); ++face)
  {
    TopoDS_Shell& shell = shells[sets.setOf(int(face))];
    if (shell.IsNull())
      builder.MakeShell(shell);
    builder.Add(shell, faces[face]);
  }
  std::vector<TopoDS_Shape> result;
  for (auto& [root, shell] : shells)
  {
    // The builder does not work out this flag, and the test for free edges only makes sense once
    // the shell has all its faces.
    shell.Closed(BRep_Tool::IsClosed(shell));
    result.push_back(shell);
  }
  return result;
}

TopoDS_Shape bodyForm(const TopoDS_Shape& shape)
{
  std::vector<TopoDS_Shape> parts, sheets, rest;
  for (const TopoDS_Shape& part : partsOf(shape))
    (part.ShapeType() == TopAbs_SOLID ? parts : part.ShapeType() <= TopAbs_FACE ? sheets : rest).push_back(part);
  // The union of two sheets lists a face that both have in each of them, so collect every face once.
  for (const TopoDS_Shape& shell : shellsOf(entitiesOf(compoundOf(sheets), TopAbs_FACE)))
    parts.push_back(shell);
  parts.insert(parts.end(), rest.begin(), rest.end());
  // A single part must not be wrapped in a compound. No parts at all give an empty compound.
  return parts.size() == 1 ? parts.front() : compoundOf(parts);
}

namespace {

// Adds a face of revolution to a box. It reaches farthest at its first and last angle, and where the outline has turned
// into the direction of a coordinate axis.
void addTurned(const TopoDS_Face& face, Bnd_Box& box)
{
  const BRepAdaptor_Surface surface(face);
  const gp_Ax1 axis = surface.AxeOfRevolution();
  const double first = surface.FirstUParameter(), last = surface.LastUParameter(), low = surface.FirstVParameter(),
               high = surface.LastVParameter();
  gp_Vec outward;   // from the axis to the outline at the first angle
  // The outline may touch the axis at one of these places and give no direction there, so the
  // offset farthest from the axis is used.
  for (const double share : {0.1, 0.5, 0.8})
  {
    const gp_Vec there(axis.Location(), surface.Value(first, low + share * (high - low)));
    const gp_Vec aside = there - gp_Vec(axis.Direction()) * there.Dot(axis.Direction());
    if (aside.SquareMagnitude() > outward.SquareMagnitude())
      outward = aside;
  }
  // After a turn by t, the offset points along outward * cos(t) + onward * sin(t). Coordinate i is
  // therefore extreme at t = atan2(onward_i, outward_i) and every half turn from there.
  const gp_Vec onward = gp_Vec(axis.Direction()).Crossed(outward);
  std::vector<double> angles = {first, last};
  // atan2 is at least -pi and at most pi, so subtracting two pi starts the search before the first
  // angle and misses none. For a full turn about Z from 0 with outward along X, X adds pi, and Y
  // adds pi/2 and 3 pi/2. Duplicates do no harm.
  for (int i = 1; i <= 3; ++i)
    for (double angle = first + std::atan2(onward.Coord(i), outward.Coord(i)) - 2 * M_PI; angle < last; angle += M_PI)
      if (angle > first)
        angles.push_back(angle);
  const Handle(Geom_Surface) all = BRep_Tool::Surface(face);
  for (const double angle : angles)
    BndLib_Add3dCurve::Add(GeomAdaptor_Curve(all->UIso(angle), low, high), 0, box);
}

Bnd_Box newBoxOf(const TopoDS_Shape& shape)
{
  Bnd_Box box;
  // The last argument keeps the engine from using a triangulation, which may cut off curved parts.
  BRepBndLib::Add(shape, box, false);
  // On extruded and revolved splines, the engine only examines some points.
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
  {
    // Along the direction of extrusion each coordinate changes linearly, so an extruded face is
    // extreme on its border and the boxes of its edges suffice. Only the type is needed here, so
    // the adaptor does not compute the bounds of the face.
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(TopoDS::Face(face.Current()), false).GetType();
    if (type == GeomAbs_SurfaceOfRevolution)
      addTurned(TopoDS::Face(face.Current()), box);
    else if (type == GeomAbs_SurfaceOfExtrusion)
      for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next())
        BRepBndLib::Add(edge.Current(), box, false);
  }
  // The engine's boxes are too small for arcs of hyperbolas and parabolas. Such an arc lies within the triangle of its
  // ends and the point where the tangents there meet.
  for (TopExp_Explorer edge(shape, TopAbs_EDGE); edge.More(); edge.Next())
  {
    TopLoc_Location place;
    double first, last;
    // This overload returns the curve without its location, so the tangents are in the curve's own
    // coordinates and the point found must be moved by `place`.
    const Handle(Geom_Curve)& curve = BRep_Tool::Curve(TopoDS::Edge(edge.Current()), place, first, last);
    if (curve.IsNull() ||
        !(curve->IsKind(STANDARD_TYPE(Geom_Hyperbola)) || curve->IsKind(STANDARD_TYPE(Geom_Parabola))))
      continue;
    const auto [start, leaving] = tangentAt(*curve, first);
    const auto [end, arriving] = tangentAt(*curve, last);
    const gp_Vec across = leaving.Crossed(arriving);
    // Solves start + along * leaving = end + b * arriving; the cross product with arriving removes
    // b. For y = x² from -1 to 1, leaving is (1, -2), arriving (1, 2), and along = 4 * 4 / 16 = 1,
    // which gives the point (0, -1). Parallel tangents divide by zero, and the test for a finite
    // value skips them.
    const double along = gp_Vec(start, end).Crossed(arriving).Dot(across) / across.SquareMagnitude();
    if (std::isfinite(along))
      box.Add(start.Translated(leaving * along).Transformed(place.Transformation()));
  }
  return box;
}

}   // namespace

Bnd_Box boxOf(const TopoDS_Shape& shape)
{
  if (shape.IsNull())
    return {};
  // A null pointer means that there is no place to keep this box, so it is computed anew; an empty
  // optional is a place still to be filled. The pointer is held while newBoxOf runs, which must
  // therefore not look up boxes itself.
  std::optional<Bnd_Box>* const known = KnownBoxes::find(shape);
  if (!known)
    return newBoxOf(shape);
  if (!*known)
    *known = newBoxOf(shape);
  return **known;
}

double sizeOf(const TopoDS_Shape& shape)
{
  const Bnd_Box box = boxOf(shape);
  return box.IsVoid() ? 0 : std::sqrt(box.SquareExtent());
}

bool mayLieWithin(const TopoDS_Shape& skin, const Bnd_Box& box)
{
  const TopExp_Explorer corner(skin, TopAbs_VERTEX);
  return corner.More() && !box.IsOut(BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())));
}

double boxVolumeOf(const TopoDS_Shape& shape)
{
  const Bnd_Box box = boxOf(shape);
  // The corners of a void box must not be asked for, as the engine throws an exception then.
  if (box.IsVoid())
    return 0;
  const gp_XYZ sides = box.CornerMax().XYZ() - box.CornerMin().XYZ();
  return sides.X() * sides.Y() * sides.Z();
}

double volumeOf(const TopoDS_Shape& shape)
{
  return volumeChange({}, shape);
}

static double volumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after,
                           void (*sample)(const TopoDS_Face& face, const AddSample& add))
{
  // A face that is in both shapes with opposite orientations counts twice.
  TopTools_DataMapOfShapeInteger sides;
  std::vector<TopoDS_Shape> faces;
  // An unchanged face gets 1 - 1 = 0, and so does a wall between two solids, which is used once
  // from each side. A face that was reversed before and is forward now gets 1 + 1 = 2. Internal
  // and external faces add nothing.
  const auto count = [&](const TopoDS_Shape& shape, int sign) {
    if (shape.IsNull())
      return;
    for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
    {
      int* sum = sides.ChangeSeek(face.Current());
      if (!sum)
      {
        sum = sides.Bound(face.Current(), 0);
        // The sign is kept in `sides`, so the face itself is stored forward to keep its
        // orientation from counting again.
        faces.push_back(face.Current().Oriented(TopAbs_FORWARD));
      }
      if (face.Current().Orientation() == TopAbs_FORWARD)
        *sum += sign;
      else if (face.Current().Orientation() == TopAbs_REVERSED)
        *sum -= sign;
    }
  };
  count(after, 1);
  count(before, -1);

  const Bnd_Box box = boxOf(before.IsNull() ? after : before);
  // For closed skins any origin gives the same volume. One in the middle of the body keeps the
  // terms small and so limits rounding errors far from the coordinate origin.
  const gp_XYZ origin = box.IsVoid() ? gp_XYZ() : (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2;
  double sum = 0;
  for (const TopoDS_Shape& face : faces)
    if (const int times = sides.Find(face))
      sample(TopoDS::Face(face), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
        sum += times * weight * normal.XYZ().Dot(point.XYZ() - origin);
      });
  // By the divergence theorem, the volume is a third of the integral of position times outward
  // normal. A cube of side 2 around the origin has six faces of area 4 at distance 1, so 24 / 3 =
  // 8.
  return sum / 3;
}

double volumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after)
{
  return volumeChange(before, after, integrate);
}

double roughVolumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after)
{
  return volumeChange(before, after, integrateRoughly);
}

bool hasPositiveVolume(const TopoDS_Shape& skin)
{
  constexpr double kThin = 0.01;   // below this share, as for thin walls around a hollow, the exact volume is needed
  const TopExp_Explorer corner(skin, TopAbs_VERTEX);
  // With a vertex of the skin as origin, plane faces through that vertex contribute nothing.
  const gp_XYZ origin = corner.More() ? BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).XYZ() : gp_XYZ();
  double volume = 0, all = 0;   // sums over the cones from the origin to the faces, with and without their signs
  for (TopExp_Explorer face(skin, TopAbs_FACE); face.More(); face.Next())
  {
    double cone = 0;
    integrateRoughly(TopoDS::Face(face.Current()), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
      cone += weight * normal.XYZ().Dot(point.XYZ() - origin);
    });
    volume += cone;
    all += std::abs(cone);
  }
  // Only the sign matters, so the factor of a third is left out on both sides. With cones of 100
  // in all, a rough volume of 0.5 is below the limit of 1 and the exact one decides. A skin
  // without faces also takes that path, because 0 is not greater than 0.
  return (std::abs(volume) > kThin * all ? volume : volumeOf(skin)) > 0;
}

double areaOf(const TopoDS_Shape& shape)
{
  return areaChange({}, shape);
}

double roughAreaOf(const TopoDS_Shape& shape)
{
  // Each use of a face counts, whereas areaOf counts a shared face once. Only a negative weight
  // can make the sum negative, which isTurnedInsideOut looks for.
  double sum = 0;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
    integrateRoughly(TopoDS::Face(face.Current()),
                     [&](const gp_Pnt&, const gp_Vec& normal, double weight) { sum += weight * normal.Magnitude(); });
  return sum;
}

double areaChange(const TopoDS_Shape& before, const TopoDS_Shape& after)
{
  const auto facesOf = [](const TopoDS_Shape& shape) {
    return shape.IsNull() ? std::vector<TopoDS_Shape>() : entitiesOf(shape, TopAbs_FACE);
  };
  const std::vector<TopoDS_Shape> old = facesOf(before), now = facesOf(after);
  // Orientation is ignored here, so a face that was merely flipped counts as unchanged, unlike in
  // volumeChange.
  const TopTools_MapOfShape inOld = mapOf(old), inNow = mapOf(now);
  double sum = 0;
  const auto add = [&sum](const std::vector<TopoDS_Shape>& faces, const TopTools_MapOfShape& inBoth, int sign) {
    for (const TopoDS_Shape& face : faces)
      if (!inBoth.Contains(face))
        integrate(TopoDS::Face(face), [&](const gp_Pnt&, const gp_Vec& normal, double weight) {
          sum += sign * weight * normal.Magnitude();
        });
  };
  add(now, inOld, 1);
  add(old, inNow, -1);
  return sum;
}

}   // namespace kel
