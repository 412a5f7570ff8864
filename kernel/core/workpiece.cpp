#include "workpiece.h"

#include "attempts.h"
#include "guarded.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "planar.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "tolerances.h"
#include "transformedBodies.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

namespace kel {

// Larger bodies are reduced. Between faces of some ten thousand units, the engine finds other edges than between the same faces at
// a small size.
constexpr double kLarge = 1000;

namespace {

// Returns the first shape, and those of the others that are bodies and not entities of the first.
std::vector<TopoDS_Shape> bodiesAmong(const std::vector<TopoDS_Shape>& all)
{
  std::vector<TopoDS_Shape> bodies = {all[0]};
  std::copy_if(all.begin() + 1, all.end(), std::back_inserter(bodies),
               [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
  return bodies;
}

std::vector<TopoDS_Shape> together(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts)
{
  std::vector<TopoDS_Shape> all = {body};
  all.insert(all.end(), parts.begin(), parts.end());
  return all;
}

// Runs the operation on the body and its parts near the origin. Bodies smaller than `small` or larger than `large` are scaled to a
// suitable size.
Outcome runResizedNearOrigin(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& work,
                             double small, double large)
{
  return runNearOrigin(together(body, parts), [&](const std::vector<TopoDS_Shape>& placed) {
    const Magnifier lens(bodiesAmong(placed), small, large);
    const TopLoc_Location move = placed[0].Location() * body.Location().Inverted();
    gp_Trsf growth;
    growth.SetScaleFactor(lens.factor());
    const auto image = [&](const TopoDS_Shape& entity) { return entity.IsNull() ? entity : lens(entity.Moved(move)); };
    return lens.mapBack(work({lens(placed[0]), lens({placed.begin() + 1, placed.end()}), growth * move.Transformation(),
                              image, RoundNumbers::onlyNearlyRound()}));
  });
}

// True if a spline, extruded or revolved face is among the parts or touches one of them. The engine only approximates the edges of
// such faces, and does so differently at another size.
bool areAmongFreeForms(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts)
{
  TopTools_MapOfShape corners;
  for (const TopoDS_Shape& part : parts)
    for (TopExp_Explorer vertex(part, TopAbs_VERTEX); vertex.More(); vertex.Next())
      corners.Add(vertex.Current());
  const auto isAtPart = [&](const TopoDS_Shape& face) {
    for (TopExp_Explorer vertex(face, TopAbs_VERTEX); vertex.More(); vertex.Next())
      if (corners.Contains(vertex.Current()))
        return true;
    return false;
  };
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
    if (BRepAdaptor_Surface(TopoDS::Face(face.Current()), false).GetType() > GeomAbs_Torus && isAtPart(face.Current()))
      return true;
  return false;
}

// Returns the directions of a body's cylinders. Nothing if it has curved faces of another kind than `bent`, or edges other than
// lines, circles and ellipses.
std::optional<std::vector<gp_Dir>> axesIfPlain(const TopoDS_Shape& body, GeomAbs_SurfaceType bent = GeomAbs_Cylinder)
{
  std::vector<gp_Dir> axes;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()), false);
    if (surface.GetType() != GeomAbs_Plane && surface.GetType() != bent)
      return {};
    if (surface.GetType() == GeomAbs_Cylinder)
      if (const gp_Dir axis = surface.Cylinder().Axis().Direction();
          axes.empty() || !axis.IsParallel(axes.back(), kRounding))
        axes.push_back(axis);
  }
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
    if (const TopoDS_Edge& border = TopoDS::Edge(edge.Current());
        !BRep_Tool::Degenerated(border) && BRepAdaptor_Curve(border).GetType() > GeomAbs_Ellipse)
      return {};
  return axes;
}

// True if the bodies can only meet in lines, circles and ellipses. The engine computes these by formula, wherever they lie.
bool meetPlainly(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& others)
{
  // The number of faces from which bodies with spheres stay where they stand. With fewer, moving them takes less time than the
  // engine loses on large spheres.
  constexpr size_t kMany = 24;
  if (entitiesOf(body, TopAbs_FACE).size() >= kMany && axesIfPlain(body, GeomAbs_Sphere) &&
      axesIfPlain(compoundOf(others), GeomAbs_Sphere))
    return true;
  const auto own = axesIfPlain(body), theirs = axesIfPlain(compoundOf(others));
  if (!own || !theirs)
    return false;
  return own->empty() || theirs->empty() ||
         (own->size() == 1 && theirs->size() == 1 && own->front().IsParallel(theirs->front(), kRounding));
}

// Returns the coordinate system of a simple surface. For other surfaces, returns one at the point in the middle of their
// parameters.
gp_Ax3 axesOf(const BRepAdaptor_Surface& surface)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return surface.Plane().Position();
  case GeomAbs_Cylinder: return surface.Cylinder().Position();
  case GeomAbs_Cone: return surface.Cone().Position();
  case GeomAbs_Sphere: return surface.Sphere().Position();
  case GeomAbs_Torus: return surface.Torus().Position();
  default: break;
  }
  const auto [point, du, dv] = tangentPlaneAt(surface, (surface.FirstUParameter() + surface.LastUParameter()) / 2,
                                              (surface.FirstVParameter() + surface.LastVParameter()) / 2);
  const gp_Vec normal = du.Crossed(dv);
  if (normal.Magnitude() < gp::Resolution())
    return {};
  if (surface.GetType() == GeomAbs_SurfaceOfRevolution)
    return gp_Ax3(point, surface.AxeOfRevolution().Direction(), du);
  return gp_Ax3(point, normal, du);
}

// Returns the mean of the vertices. It tells one end of a body from the other.
gp_Pnt middleOf(const std::vector<TopoDS_Shape>& corners)
{
  gp_XYZ sum;
  for (const TopoDS_Shape& corner : corners)
    sum += BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ();
  return corners.empty() ? gp_Pnt() : gp_Pnt(sum / double(corners.size()));
}

// True if a candidate comes before the first one so far: if it is larger in the first measure in which they differ, or if there is
// no other yet.
bool isBefore(const std::vector<double>& measures, const std::vector<double>& first, double size)
{
  for (std::size_t i = 0; i < first.size(); ++i)
    if (std::abs(measures[i] - first[i]) > kSameShare * size)
      return measures[i] > first[i];
  return first.empty();
}

// Returns the largest plane face, or the largest of all faces if none is plane. Of equal ones, returns the farthest from the middle
// of the body.
TopoDS_Face groundOf(const TopoDS_Shape& body, const gp_Pnt& middle, double size)
{
  std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  const auto isFlat = [](const TopoDS_Shape& face) { return planeOf(TopoDS::Face(face)).has_value(); };
  if (const auto bent = std::stable_partition(faces.begin(), faces.end(), isFlat); bent != faces.begin())
    faces.erase(bent, faces.end());
  TopoDS_Face ground;
  std::vector<double> first;
  for (const TopoDS_Shape& shape : faces)
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const std::optional<gp_Pln> plane = planeOf(face);
    const std::vector<double> measures = {std::sqrt(areaOf(face)), plane ? plane->Distance(middle) : 0};
    if (isBefore(measures, first, size))
    {
      ground = face;
      first = measures;
    }
  }
  return ground;
}

// Returns the start and the direction of the longest straight edge of a plane face. The direction is that of the loop around the
// face, not that in which the edge was drawn. Of equally long edges, returns the one that has more of the body in front of its
// start, then the one that is farther from the middle of the body.
std::optional<gp_Ax1> longestSide(const TopoDS_Face& ground, bool isMirrored, const gp_Pnt& middle, double size)
{
  std::optional<gp_Ax1> side;
  std::vector<double> first;
  for (TopExp_Explorer edge(ground, TopAbs_EDGE); edge.More(); edge.Next())
  {
    const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
    if (line.GetType() != GeomAbs_Line)
      continue;
    const bool isForward = (edge.Current().Orientation() == TopAbs_REVERSED) == isMirrored;
    const gp_Dir drawn = line.Line().Direction();
    const gp_Ax1 along(line.Value(isForward ? line.FirstParameter() : line.LastParameter()),
                       isForward ? drawn : drawn.Reversed());
    const std::vector<double> measures = {line.LastParameter() - line.FirstParameter(),
                                          gp_Vec(along.Location(), middle).Dot(along.Direction()),
                                          gp_Lin(along).Distance(middle)};
    if (isBefore(measures, first, size))
    {
      side = along;
      first = measures;
    }
  }
  return side;
}

struct OwnPose
{
  gp_Trsf placement;         // movement and rotation
  bool isMirrored = false;   // the body must also be mirrored in y
};

// Returns the transformation into a pose that depends on nothing but the body: its largest plane face lies in the xy plane, with
// one vertex at the origin and the longest straight edge along x. There the engine recognises best what is parallel, and copies of
// the body get the same coordinates wherever they stand. A body without plane faces is placed by the coordinate system of its
// largest face. Edges without faces are only moved near the origin if they are far away.
OwnPose ownPoseOf(const TopoDS_Shape& body)
{
  const gp_Pnt middle = middleOf(entitiesOf(body, TopAbs_VERTEX));
  const double size = sizeOf(body);
  const TopoDS_Face ground = groundOf(body, middle, size);
  OwnPose pose;
  if (ground.IsNull())
  {
    pose.placement = translationToOrigin(middle);
    return pose;
  }

  const gp_Ax3 own = axesOf(BRepAdaptor_Surface(ground, false));
  pose.isMirrored = !own.Direct();
  const std::vector<TopoDS_Shape> corners = entitiesOf(ground, TopAbs_VERTEX);
  const gp_Pnt corner = corners.empty() ? own.Location() : BRep_Tool::Pnt(TopoDS::Vertex(corners[0]));
  const std::optional<gp_Pln> plane = planeOf(ground);
  const std::optional<gp_Ax1> side = plane ? longestSide(ground, pose.isMirrored, middle, size) : std::nullopt;
  pose.placement.SetTransformation(gp_Ax3(side ? side->Location() : corner,
                                          plane ? plane->Axis().Direction() : own.Direction(),
                                          side ? side->Direction() : own.XDirection()));
  return pose;
}

// A body in its own pose, with its parts.
class PosedBodies
{
public:
  PosedBodies(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, RoundNumbers rounding)
    : m_rounding(rounding)
  {
    const Bnd_Box box = boxOf(body);
    const gp_Trsf near = box.IsVoid() || box.IsOpen()
                           ? gp_Trsf()
                           : translationToOrigin((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
    const OwnPose pose = ownPoseOf(body.Moved(near));
    const std::vector<TopoDS_Shape> bodies = bodiesAmong(together(body, parts));
    std::vector<TopoDS_Shape> placed;
    for (const TopoDS_Shape& one : bodies)
      placed.push_back(one.Moved(near).Moved(pose.placement));
    gp_Trsf growth, mirror;
    growth.SetScaleFactor(growthToRoundNumbers(placed, Magnifier::kGoodSize));
    if (pose.isMirrored)
      mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
    const gp_Trsf toPose = growth * mirror * pose.placement;
    m_transform = toPose * near;
    m_image = TransformedBodies(bodies, near, toPose, rounding);
    m_bodies = m_image(bodies);
    m_parts = m_image(parts);
    std::for_each(m_bodies.begin(), m_bodies.end(), recalculateTolerances);
  }

  // Runs the operation in the pose and takes the result back. The edges `borders` of the bodies come back as the very objects that
  // were given.
  Outcome run(const Work& work, const std::vector<TopoDS_Shape>& borders) const
  {
    return m_image.mapBack(work(piece()), m_image.imagesWithCorners(borders));
  }

  // Does the same for an operation that only adds to the bodies and divides them. Everything that it leaves alone comes back as the
  // very object that was given.
  Outcome runKeepingUntouched(const Work& work) const
  {
    const UntouchedFinder untouched(m_image, std::abs(m_transform.ScaleFactor()));
    Outcome result = work(piece());
    const bool isMade = result.status == Velt::Ok && !result.shape.IsNull();
    return isMade ? m_image.mapBack(result, untouched.findIn(result.shape)) : result;
  }

private:
  Workpiece piece() const { return {m_bodies[0], m_parts, m_transform, std::cref(m_image), m_rounding}; }

  RoundNumbers m_rounding;
  gp_Trsf m_transform;
  TransformedBodies m_image;
  std::vector<TopoDS_Shape> m_bodies, m_parts;   // the images in that pose
};

}   // namespace

TopTools_MapOfShape Workpiece::images(const TopTools_MapOfShape& entities) const
{
  TopTools_MapOfShape there;
  for (TopTools_MapOfShape::Iterator entity(entities); entity.More(); entity.Next())
    there.Add(image(entity.Value()));
  return there;
}

Outcome runAtGoodSize(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                      bool alwaysAtOneSize)
{
  return runResizedNearOrigin(body, parts, edit, alwaysAtOneSize ? INFINITY : 1, kLarge);
}

Outcome runInOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit, bool mayCross,
                     const std::vector<TopoDS_Shape>& borders)
{
  // Edges without faces have no pose of their own. So equal ones may have different coordinates, which a grid would not make equal.
  const PosedBodies posed(body, parts,
                          hasEntities(body, TopAbs_FACE) ? RoundNumbers::toGrid() : RoundNumbers::onlyNearlyRound());
  const bool isRough = areAmongFreeForms(body, parts);
  return guarded("laid flat", [&] {
    const Outcome result = posed.run(
      [&](const Workpiece& piece) {
        Outcome made = edit(piece);
        // If edges lie too far off their faces, the faces cross beside them.
        return isRough && mayCross && made.status == Velt::Ok && crossesItself(made.shape)
                 ? internalFailure("faces cross that should not")
                 : made;
      },
      borders);
    // Edges that are only approximated may no longer fit their faces at the original size.
    return isRough ? acceptIfSound(result, {body}) : result;
  });
}

Outcome runInCommonPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& given, const Work& work,
                        const Check& check)
{
  std::vector<TopoDS_Shape> others;   // a single face or edge is a body, too
  for (const TopoDS_Shape& other : given)
    others.push_back(other.ShapeType() < TopAbs_FACE ? other : compoundOf({other}));
  std::vector<Way> ways = {
    {"laid flat", [&] { return PosedBodies(body, others, RoundNumbers::onlyNearlyRound()).runKeepingUntouched(work); }},
    {"where they stand", [&] { return runResizedNearOrigin(body, others, work, 1, Magnifier::kHuge); }}};
  if (meetPlainly(body, others))
    std::swap(ways[0], ways[1]);
  return tryWays(ways, check);
}

}   // namespace kel
