#include "workpiece.h"

#include "attempts.h"
#include "guarded.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "ownPose.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "tolerances.h"
#include "untouched.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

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
                           image, Rounding::whereRound()}));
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

// The directions of the cylinders of a body; none when it has other bent faces, or edges of free form.
std::optional<std::vector<gp_Dir>> axesIfPlain(const TopoDS_Shape& body)
{
  std::vector<gp_Dir> axes;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()), false);
    if (surface.GetType() > GeomAbs_Cylinder)
      return {};
    if (surface.GetType() == GeomAbs_Cylinder)
      if (const gp_Dir axis = surface.Cylinder().Axis().Direction();
          axes.empty() || !axis.IsParallel(axes.back(), kRounding))
        axes.push_back(axis);
  }
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
    if (BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType() > GeomAbs_Ellipse)
      return {};
  return axes;
}

// Whether bodies can only meet in lines, circles and ellipses. The engine has these by formula, wherever they lie.
bool meetPlainly(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& others)
{
  const auto own = axesIfPlain(body), theirs = axesIfPlain(compoundOf(others));
  if (!own || !theirs)
    return false;
  return own->empty() || theirs->empty() ||
         (own->size() == 1 && theirs->size() == 1 && own->front().IsParallel(theirs->front(), kRounding));
}

// A body in its own pose, and what comes with it.
class Laid
{
public:
  Laid(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, Rounding rounding) : m_rounding(rounding)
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

  Rounding m_rounding;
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
  const Laid laid(body, parts, hasEntities(body, TopAbs_FACE) ? Rounding::toGrid() : Rounding::whereRound());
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
    {"laid flat", [&] { return Laid(body, others, Rounding::whereRound()).flatKeeping(work); }},
    {"where they stand", [&] { return whereItStands(body, others, work, 1, Magnifier::kHuge); }}};
  if (meetPlainly(body, others))
    std::swap(ways[0], ways[1]);
  return tryWays(ways, check);
}

}   // namespace kel
