#include "workpiece.h"

#include "attempts.h"
#include "magnifier.h"
#include "nearOrigin.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kel {

// Between faces of some ten thousand units the engine finds other edges than between the same ones small.
constexpr double kLarge = 1000;

Outcome onWorkpiece(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                    const std::function<Outcome(const Workpiece&)>& edit, bool alwaysAtOneSize)
{
  std::vector<TopoDS_Shape> all = {body};
  all.insert(all.end(), parts.begin(), parts.end());
  return nearOrigin(all, [&](const std::vector<TopoDS_Shape>& placed) {
    std::vector<TopoDS_Shape> bodies = {placed[0]};
    std::copy_if(placed.begin() + 1, placed.end(), std::back_inserter(bodies),
                 [](const TopoDS_Shape& part) { return part.ShapeType() < TopAbs_FACE; });
    const Magnifier lens(bodies, alwaysAtOneSize ? INFINITY : 1, kLarge);
    const TopLoc_Location move = placed[0].Location() * body.Location().Inverted();
    Workpiece piece{lens(placed[0]), lens({placed.begin() + 1, placed.end()}), {}, [&](const TopoDS_Shape& entity) {
                      return entity.IsNull() ? entity : lens(entity.Moved(move));
                    }};
    piece.there.SetScaleFactor(lens.factor());
    piece.there.Multiply(move.Transformation());
    return lens.back(edit(piece));
  });
}

Outcome inSomeSize(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts,
                   const std::function<Outcome(const Workpiece&)>& edit)
{
  double tried = 0;
  return tryWays({{"as large as it is",
                   [&] {
                     return onWorkpiece(body, parts, [&](const Workpiece& piece) {
                       tried = piece.length(1);
                       return edit(piece);
                     });
                   }},
                  {"in a common size", [&] {
                     return onWorkpiece(
                       body, parts,
                       [&](const Workpiece& piece) {
                         return piece.length(1) == tried ? noWay("it has that already") : edit(piece);
                       },
                       true);
                   }}});
}

}   // namespace kel
