/*
 * Collects what a boolean engine has made of a body's parts, rebuilds bodies around other faces,
 * and lines up the attempts at one division from exact to coarse. The functions keep no state
 * between calls.
 */
#include "pieces.h"

#include "../tolerances.h"
#include "attempts.h"
#include "shapes.h"

#include <BRep_Builder.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <utility>

namespace kel {

std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind, const BOPAlgo_Builder& engine)
{
  std::vector<TopoDS_Shape> pieces;
  for (const TopoDS_Shape& whole : entitiesOf(body, kind))
    if (const TopTools_ListOfShape* parts = engine.Images().Seek(whole))
      pieces.insert(pieces.end(), parts->begin(), parts->end());
    else
      pieces.push_back(whole);
  return pieces;
}

TopoDS_Shape withFaces(const TopoDS_Shape& body,
                       const std::function<std::vector<TopoDS_Shape>(const TopoDS_Shape& face)>& successorsOf)
{
  const BRep_Builder builder;
  TopoDS_Shape holder = body.EmptyCopied();
  // Parts come with the place and orientation of the body applied, and Add takes both off again,
  // so successors must be given as they lie in the body. No successors means the face is dropped.
  for (TopoDS_Iterator part(body); part.More(); part.Next())
    if (part.Value().ShapeType() == TopAbs_FACE)
      for (const TopoDS_Shape& face : successorsOf(part.Value()))
        builder.Add(holder, face);
    else
      builder.Add(holder,
                  part.Value().ShapeType() < TopAbs_FACE ? withFaces(part.Value(), successorsOf) : part.Value());
  // The empty copy does not bring this flag along.
  holder.Closed(body.Closed());
  return holder;
}

double slackOf(const TopoDS_Shape& one, const TopoDS_Shape& other, double fuzzy)
{
  const double size = std::min(sizeOf(one), sizeOf(other));
  const bool solid = hasEntities(one, TopAbs_SOLID) && hasEntities(other, TopAbs_SOLID);
  const double whole = solid ? std::min(boxVolumeOf(one), boxVolumeOf(other)) : size * size;
  // A border moved by `fuzzy` changes a volume by about its area times that: with size 10 and
  // 1e-4, solids get 0.01 and faces 0.001.
  return kJoinGap * whole + fuzzy * (solid ? size * size : size);
}

Outcome matchedCoarser(double size, const std::function<Outcome(double fuzzy)>& divide)
{
  constexpr double kCoarsest = 1e-3;   // more would cost a body of this size its features
  std::vector<Way> ways = {{"matched exactly", [&] { return divide(0); }}};
  // For size 0.5 the limit is 5e-4, so the thousandth is left out.
  for (const auto& [name, fuzzy] : {std::pair("matched to a millionth", 1e-6), std::pair("matched to 1e-5", 1e-5),
                                    std::pair("matched to 1e-4", 1e-4), std::pair("matched to a thousandth", 1e-3)})
    if (fuzzy < kCoarsest * size)
      ways.push_back({name, [&divide, fuzzy = fuzzy] { return divide(fuzzy); }});
  return tryWays(ways);
}

}   // namespace kel
