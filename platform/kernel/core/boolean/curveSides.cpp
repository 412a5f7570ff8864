#include "curveSides.h"

#include "../shape/edgeSides.h"
#include "../shape/pieces.h"
#include "../shape/shapes.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

constexpr double kClearly = 0.02;   // an angle that is no chance

// The pieces into which the faces of a solid were divided, each with its front to the outside.
TopoDS_Shape skinOf(const TopoDS_Shape& solid, BOPAlgo_Builder& engine)
{
  std::vector<TopoDS_Shape> skin;
  for (const TopoDS_Shape& shape : entitiesOf(solid, TopAbs_FACE))
    for (const TopoDS_Shape& piece : piecesOf(shape, TopAbs_FACE, engine))
    {
      // A piece that both bodies have lies on the surface of one of them.
      const TopoDS_Face &face = TopoDS::Face(shape), &part = TopoDS::Face(piece);
      const bool isOwn = BRep_Tool::Surface(face) == BRep_Tool::Surface(part);
      skin.push_back(isOwn ? part.Oriented(face.Orientation())
                     : BOPTools_AlgoTools::IsSplitToReverse(part, face, engine.Context()) ? part.Reversed()
                                                                                          : TopoDS_Shape(part));
    }
  return compoundOf(skin);
}

// Whether a way from an edge leads into the solid that two faces bound there. None where it runs along one of them.
std::optional<bool> leadsInto(const gp_Dir& way, const EdgeSide& one, const EdgeSide& other)
{
  const auto turnTo = [&](const gp_Dir& to) {   // from the one face on through the solid
    const double turn = std::atan2(-to.Dot(one.normal), to.Dot(one.into));
    return turn < 0 ? turn + 2 * M_PI : turn;
  };
  const double end = turnTo(other.into), at = turnTo(way);
  if (std::min({end, 2 * M_PI - end, at, 2 * M_PI - at, std::abs(at - end)}) < kClearly)
    return {};
  return at < end;
}

// Whether two faces go through another one at an edge that does not divide it. So the engine leaves a curve that is tiny.
bool isUndivided(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces, const TopTools_ListOfShape& across)
{
  if (faces.Extent() != 1 || across.Extent() != 2)
    return false;
  int uses = 0;   // a seam has two
  for (TopExp_Explorer use(faces.First(), TopAbs_EDGE); use.More(); use.Next())
    uses += use.Current().IsSame(edge) &&
            (use.Current().Orientation() == TopAbs_FORWARD || use.Current().Orientation() == TopAbs_REVERSED);
  const auto ground = sideAt(TopoDS::Face(faces.First()), edge), one = sideAt(TopoDS::Face(across.First()), edge),
             other = sideAt(TopoDS::Face(across.Last()), edge);
  if (uses > 1 || !ground || !one || !other)
    return false;
  const double up = one->into.Dot(ground->normal), down = other->into.Dot(ground->normal);
  return up * down < 0 && std::min(std::abs(up), std::abs(down)) > kClearly;
}

}   // namespace

bool takesWrongSide(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, BOPAlgo_Builder& engine)
{
  const TopTools_MapOfShape taken = mapOf(entitiesOf(engine.Shape(), TopAbs_FACE));
  const FacesAtEdges own = facesAtEdges(skinOf(blank, engine)), others = facesAtEdges(skinOf(tool, engine));
  const auto isWrong = [&](const TopoDS_Edge& edge, const TopTools_ListOfShape& pieces,
                           const TopTools_ListOfShape& across, bool wantsInside) {
    if (across.Extent() != 2)
      return false;
    const auto one = sideAt(TopoDS::Face(across.First()), edge), other = sideAt(TopoDS::Face(across.Last()), edge);
    return one && other && std::any_of(pieces.begin(), pieces.end(), [&](const TopoDS_Shape& piece) {
             const std::optional<EdgeSide> side = sideAt(TopoDS::Face(piece), edge);
             const std::optional<bool> isInside = side ? leadsInto(side->into, *one, *other) : std::nullopt;
             return isInside && taken.Contains(piece) != (*isInside == wantsInside);
           });
  };
  for (int i = 1; i <= own.Extent(); i++)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(own.FindKey(i));
    const TopTools_ListOfShape* const there = others.Seek(edge);
    if (there && !BRep_Tool::Degenerated(edge) &&
        (isUndivided(edge, own(i), *there) || isUndivided(edge, *there, own(i)) ||
         isWrong(edge, own(i), *there, operation == Combine::intersect) ||
         isWrong(edge, *there, own(i), operation != Combine::unite)))
      return true;
  }
  return false;
}

}   // namespace kel
