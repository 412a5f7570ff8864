#include "workpiece.h"

#include "attempts.h"
#include "budget.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "ownPose.h"
#include "shape/soundness.h"

#include <BRepAdaptor_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

// Between faces of some ten thousand units the engine finds other edges than between the same ones small.
constexpr double kLarge = 1000;

namespace {

Outcome inMirror(const Workpiece& piece, const std::function<Outcome(const Workpiece&)>& edit)
{
  gp_Trsf mirror;
  mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
  std::vector<TopoDS_Shape> bodies = {piece.body};
  std::copy_if(piece.parts.begin(), piece.parts.end(), std::back_inserter(bodies),
               [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
  const Image there(bodies, mirror);
  return there.back(edit({there(piece.body), there(piece.parts), mirror * piece.there,
                          [&](const TopoDS_Shape& entity) { return there(piece.image(entity)); }}));
}

// Bodies below `small` come to the size that is good, or so many times that.
Outcome onPiece(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                const std::function<Outcome(const Workpiece&)>& edit, double small, double times = 1)
{
  std::vector<TopoDS_Shape> all = {body};
  all.insert(all.end(), parts.begin(), parts.end());
  return nearOrigin(all, [&](const std::vector<TopoDS_Shape>& placed) {
    std::vector<TopoDS_Shape> bodies = {placed[0]};
    std::copy_if(placed.begin() + 1, placed.end(), std::back_inserter(bodies),
                 [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
    const Magnifier lens(bodies, small, kLarge, times * Magnifier::kGoodSize);
    const TopLoc_Location move = placed[0].Location() * body.Location().Inverted();
    Workpiece piece{lens(placed[0]), lens({placed.begin() + 1, placed.end()}), {}, [&](const TopoDS_Shape& entity) {
                      return entity.IsNull() ? entity : lens(entity.Moved(move));
                    }};
    piece.there.SetScaleFactor(lens.factor());
    piece.there.Multiply(move.Transformation());
    return lens.back(edit(piece));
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

}   // namespace

Outcome onWorkpiece(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                    const std::function<Outcome(const Workpiece&)>& edit, bool alwaysAtOneSize)
{
  return onPiece(body, parts, edit, alwaysAtOneSize ? INFINITY : 1);
}

Outcome inSomeSize(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                   const std::function<Outcome(const Workpiece&)>& edit)
{
  double tried = 0;
  const auto inSize = [&](double small, double times, const auto& work) {
    return onPiece(
      body, parts,
      [&](const Workpiece& piece) {
        if (piece.length(1) == tried)
          return noWay("it has that already");
        const Budget& budget = Budget::ofOperation();
        if (tried != 0 && budget.isSpent(budget.lost()))   // it would take as long again
          return noWay("there is no time left");
        tried = piece.length(1);
        return work(piece);
      },
      small, times);
  };
  if (!areAmongFreeForms(body, parts))
    return tryWays({{"as large as it is", [&] { return inSize(1, 1, edit); }},
                    {"in a common size", [&] { return inSize(INFINITY, 1, edit); }}});
  // Where edges miss their faces by too much, these cross beside them.
  const auto examined = [&](const Workpiece& piece) {
    Outcome result = edit(piece);
    return result.status == Velt::Ok && crossesItself(result.shape) ? noWay("faces cross that should not") : result;
  };
  return tryWays({{"in a common size", [&] { return inSize(INFINITY, 1, examined); }},
                  {"in a larger one", [&] { return inSize(INFINITY, 4, examined); }}},
                 [&](Outcome result) { return accept(std::move(result), {body}); });   // in its own size
}

Outcome inOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                  const std::function<Outcome(const Workpiece&)>& edit)
{
  const OwnPose pose = ownPoseOf(body);
  const auto inPose = [&](const gp_Trsf& way) {
    std::vector<TopoDS_Shape> all = {body};
    all.insert(all.end(), parts.begin(), parts.end());
    return elsewhere(all, way, [&](const std::vector<TopoDS_Shape>& placed) {
      return onPiece(
        placed[0], {placed.begin() + 1, placed.end()},
        [&](const Workpiece& piece) { return pose.isMirrored ? inMirror(piece, edit) : edit(piece); }, INFINITY);
    });
  };
  const auto lean = [&] {
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1(gp_Pnt(0.1, 0.2, 0.3), gp_Dir(0.3, 0.5, 0.7)), 0.7);
    return inPose(turn * pose.way);
  };
  return tryWays({{"laid flat", [&] { return inPose(pose.way); }}, {"leaning", lean}});
}

}   // namespace kel
