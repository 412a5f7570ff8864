#include "workpiece.h"

#include "attempts.h"
#include "guarded.h"
#include "image.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "planar.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "tolerances.h"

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

// Between faces of some ten thousand units the engine finds other edges than between the same ones small.
constexpr double kLarge = 1000;

namespace {

// The first, and those of the others that are no entities of it.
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

// Works on the body and its parts near the origin. Bodies below `small` or above `large` come to a size that is good.
Outcome whereItStands(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& work, double small,
                      double large)
{
  return nearOrigin(together(body, parts), [&](const std::vector<TopoDS_Shape>& placed) {
    const Magnifier lens(bodiesAmong(placed), small, large);
    const TopLoc_Location move = placed[0].Location() * body.Location().Inverted();
    gp_Trsf growth;
    growth.SetScaleFactor(lens.factor());
    const auto image = [&](const TopoDS_Shape& entity) { return entity.IsNull() ? entity : lens(entity.Moved(move)); };
    return lens.back(work({lens(placed[0]), lens({placed.begin() + 1, placed.end()}), growth * move.Transformation(),
                           image, RoundNumbers::whereRound()}));
  });
}

// Whether a face of free form is among the parts or beside them. Where it meets others the engine finds their edges only
// roughly, and not the same ones in another size.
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

// The directions of the cylinders of a body; none when it has bent faces of another kind than is said, or edges of free form.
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

// Whether bodies can only meet in lines, circles and ellipses. The engine has these by formula, wherever they lie.
bool meetPlainly(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& others)
{
  constexpr size_t kMany = 24;   // faces: to lay fewer takes less than the engine needs more for large balls
  if (entitiesOf(body, TopAbs_FACE).size() >= kMany && axesIfPlain(body, GeomAbs_Sphere) &&
      axesIfPlain(compoundOf(others), GeomAbs_Sphere))
    return true;
  const auto own = axesIfPlain(body), theirs = axesIfPlain(compoundOf(others));
  if (!own || !theirs)
    return false;
  return own->empty() || theirs->empty() ||
         (own->size() == 1 && theirs->size() == 1 && own->front().IsParallel(theirs->front(), kRounding));
}

// Of any surface: those of simple kinds have axes, others lie as their middle does.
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

// The middle of its corners tells one end of a body from the other.
gp_Pnt middleOf(const std::vector<TopoDS_Shape>& corners)
{
  gp_XYZ sum;
  for (const TopoDS_Shape& corner : corners)
    sum += BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ();
  return corners.empty() ? gp_Pnt() : gp_Pnt(sum / double(corners.size()));
}

// Whether something comes before what was first so far: by the first measure in which they are not equal.
bool isBefore(const std::vector<double>& measures, const std::vector<double>& first, double size)
{
  for (std::size_t i = 0; i < first.size(); ++i)
    if (std::abs(measures[i] - first[i]) > kSameShare * size)
      return measures[i] > first[i];
  return first.empty();
}

// The largest flat face, or else the largest of all.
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

// Along the longest straight edge of a flat face, from its end: as the border goes around the face, not as the edge was
// drawn. Of equal ones the one that has more of the body before it and beside it.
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
  gp_Trsf way;               // moves and turns
  bool isMirrored = false;   // and has to be mirrored in y to lie as the others
};

// The way from where a body stands to where it lies by itself: its largest flat face on the ground, with one corner at the
// origin and the longest straight edge along x. There the engine knows best what is parallel, and copies of the body lie the
// same wherever they stand. A body without flat faces lies as its largest face does. Lines alone stay where they are, or come
// near the origin.
OwnPose ownPoseOf(const TopoDS_Shape& body)
{
  const gp_Pnt middle = middleOf(entitiesOf(body, TopAbs_VERTEX));
  const double size = sizeOf(body);
  const TopoDS_Face ground = groundOf(body, middle, size);
  OwnPose pose;
  if (ground.IsNull())
  {
    pose.way = wayToOrigin(middle);
    return pose;
  }

  const gp_Ax3 own = axesOf(BRepAdaptor_Surface(ground, false));
  pose.isMirrored = !own.Direct();
  const std::vector<TopoDS_Shape> corners = entitiesOf(ground, TopAbs_VERTEX);
  const gp_Pnt corner = corners.empty() ? own.Location() : BRep_Tool::Pnt(TopoDS::Vertex(corners[0]));
  const std::optional<gp_Pln> plane = planeOf(ground);
  const std::optional<gp_Ax1> side = plane ? longestSide(ground, pose.isMirrored, middle, size) : std::nullopt;
  pose.way.SetTransformation(gp_Ax3(side ? side->Location() : corner,
                                    plane ? plane->Axis().Direction() : own.Direction(),
                                    side ? side->Direction() : own.XDirection()));
  return pose;
}

// A body in its own pose, and what comes with it.
class Laid
{
public:
  Laid(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, RoundNumbers rounding) : m_rounding(rounding)
  {
    const Bnd_Box box = boxOf(body);
    const gp_Trsf near =
      box.IsVoid() || box.IsOpen() ? gp_Trsf() : wayToOrigin((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
    const OwnPose pose = ownPoseOf(body.Moved(near));
    const std::vector<TopoDS_Shape> bodies = bodiesAmong(together(body, parts));
    std::vector<TopoDS_Shape> placed;
    for (const TopoDS_Shape& one : bodies)
      placed.push_back(one.Moved(near).Moved(pose.way));
    gp_Trsf growth, mirror;
    growth.SetScaleFactor(growthToRoundNumbers(placed, Magnifier::kGoodSize));
    if (pose.isMirrored)
      mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
    const gp_Trsf laying = growth * mirror * pose.way;
    m_way = laying * near;
    m_image = Image(bodies, near, laying, rounding);
    m_bodies = m_image(bodies);
    m_parts = m_image(parts);
    std::for_each(m_bodies.begin(), m_bodies.end(), findTolerancesAnew);
  }

  // These edges of the bodies come back as the very shapes that were given.
  Outcome flat(const Work& work, const std::vector<TopoDS_Shape>& borders) const
  {
    return m_image.back(work(piece()), m_image.withCorners(borders));
  }

  // The same for work that only adds to the bodies and divides them.
  Outcome flatKeeping(const Work& work) const
  {
    const Untouched untouched(m_image, std::abs(m_way.ScaleFactor()));
    Outcome result = work(piece());
    const bool isMade = result.status == Velt::Ok && !result.shape.IsNull();
    return isMade ? m_image.back(result, untouched.in(result.shape)) : result;
  }

private:
  Workpiece piece() const { return {m_bodies[0], m_parts, m_way, std::cref(m_image), m_rounding}; }

  RoundNumbers m_rounding;
  gp_Trsf m_way;
  Image m_image;
  std::vector<TopoDS_Shape> m_bodies, m_parts;   // as they lie there
};

}   // namespace

TopTools_MapOfShape Workpiece::images(const TopTools_MapOfShape& entities) const
{
  TopTools_MapOfShape there;
  for (TopTools_MapOfShape::Iterator entity(entities); entity.More(); entity.Next())
    there.Add(image(entity.Value()));
  return there;
}

Outcome onWorkpiece(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                    bool alwaysAtOneSize)
{
  return whereItStands(body, parts, edit, alwaysAtOneSize ? INFINITY : 1, kLarge);
}

Outcome inOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit, bool mayCross,
                  const std::vector<TopoDS_Shape>& borders)
{
  // Lines alone have no pose of their own, so no grid would make them alike.
  const Laid laid(body, parts, hasEntities(body, TopAbs_FACE) ? RoundNumbers::toGrid() : RoundNumbers::whereRound());
  const bool isRough = areAmongFreeForms(body, parts);
  return guarded("laid flat", [&] {
    const Outcome result = laid.flat(
      [&](const Workpiece& piece) {
        Outcome made = edit(piece);
        // Where edges miss their faces by too much, these cross beside them.
        return isRough && mayCross && made.status == Velt::Ok && crossesItself(made.shape)
                 ? noWay("faces cross that should not")
                 : made;
      },
      borders);
    // What is rough there may no longer fit together in its own size.
    return isRough ? accept(result, {body}) : result;
  });
}

Outcome whereTheyMeet(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& given, const Work& work,
                      const Check& check)
{
  std::vector<TopoDS_Shape> others;   // a single face or edge is a body, too
  for (const TopoDS_Shape& other : given)
    others.push_back(other.ShapeType() < TopAbs_FACE ? other : compoundOf({other}));
  std::vector<Way> ways = {
    {"laid flat", [&] { return Laid(body, others, RoundNumbers::whereRound()).flatKeeping(work); }},
    {"where they stand", [&] { return whereItStands(body, others, work, 1, Magnifier::kHuge); }}};
  if (meetPlainly(body, others))
    std::swap(ways[0], ways[1]);
  return tryWays(ways, check);
}

}   // namespace kel
