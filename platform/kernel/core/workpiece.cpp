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

// Works on the body and its parts where they have been placed. Bodies below `small` come to the size that is good.
Outcome atGoodSize(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& placed,
                   const std::function<Outcome(const Workpiece&)>& edit, double small)
{
  std::vector<TopoDS_Shape> bodies = {placed[0]};
  std::copy_if(placed.begin() + 1, placed.end(), std::back_inserter(bodies),
               [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
  const Magnifier lens(bodies, small, kLarge);
  const TopLoc_Location move = placed[0].Location() * body.Location().Inverted();
  Workpiece piece{lens(placed[0]), lens({placed.begin() + 1, placed.end()}), {}, [&](const TopoDS_Shape& entity) {
                    return entity.IsNull() ? entity : lens(entity.Moved(move));
                  }};
  piece.there.SetScaleFactor(lens.factor());
  piece.there.Multiply(move.Transformation());
  return lens.back(edit(piece));
}

std::vector<TopoDS_Shape> together(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts)
{
  std::vector<TopoDS_Shape> all = {body};
  all.insert(all.end(), parts.begin(), parts.end());
  return all;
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
  return nearOrigin(together(body, parts), [&](const std::vector<TopoDS_Shape>& placed) {
    return atGoodSize(body, placed, edit, alwaysAtOneSize ? INFINITY : 1);
  });
}

Outcome inOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                  const std::function<Outcome(const Workpiece&)>& edit)
{
  const OwnPose pose = ownPoseOf(body);
  const bool isRough = areAmongFreeForms(body, parts);
  const auto examined = [&](const Workpiece& piece) {
    Outcome result = edit(piece);
    // Where edges miss their faces by too much, these cross beside them.
    return isRough && result.status == Velt::Ok && crossesItself(result.shape) ? noWay("faces cross that should not")
                                                                               : result;
  };

  std::vector<TopoDS_Shape> bodies = {body}, placed;
  std::copy_if(parts.begin(), parts.end(), std::back_inserter(bodies),
               [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
  for (const TopoDS_Shape& one : bodies)
    placed.push_back(one.Moved(TopLoc_Location(pose.way)));
  gp_Trsf there, mirror;
  there.SetScaleFactor(growthToRoundNumbers(placed, Magnifier::kGoodSize));
  if (pose.isMirrored)
    mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
  there = there * mirror * pose.way;
  const Image flat(bodies, there, true);
  std::vector<TopoDS_Shape> laid;
  for (const TopoDS_Shape& one : bodies)
  {
    laid.push_back(flat(one));
    findTolerancesAnew(laid.back());
  }

  const auto lean = [&] {
    const Budget& budget = Budget::ofOperation();
    if (budget.isSpent(budget.lost()))   // it would take as long again
      return noWay("there is no time left");
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1(gp_Pnt(0.1, 0.2, 0.3), gp_Dir(0.3, 0.5, 0.7)), 0.7);
    const Image leaning(laid, turn);
    return leaning.back(examined({leaning(laid[0]), leaning(flat(parts)), turn * there,
                                  [&](const TopoDS_Shape& entity) { return leaning(flat(entity)); }}));
  };
  // What is rough there may no longer fit together in its own size.
  const auto fitting = [&](Outcome result) {
    result = flat.back(std::move(result));
    return isRough ? accept(std::move(result), {body}) : result;
  };
  return tryWays({{"laid flat",
                   [&] {
                     return examined({laid[0], flat(parts), there, flat});
                   }},
                  {"leaning", lean}},
                 fitting);
}

}   // namespace kel
