#include "planeSection.h"

#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "bodyIntersection.h"
#include "healing.h"
#include "planar.h"
#include "planeSides.h"

#include <BRep_Tool.hxx>
#include <NCollection_IndexedDataMap.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

namespace kel {

namespace {

struct Border
{
  std::vector<std::pair<size_t, int>> parts;   // parts of the plane with this edge, and its direction there
  // Number of faces that end here in front of the plane, and behind it. A face counts as 1 or -1, by the direction of its border.
  int rims[2] = {};
};
using Borders = NCollection_IndexedDataMap<TopoDS_Shape, Border, TopTools_ShapeMapHasher>;

template<class F>
void eachBorder(const TopoDS_Shape& face, F&& f)
{
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
      if (const TopAbs_Orientation sense = edge.Current().Orientation();
          sense == TopAbs_FORWARD || sense == TopAbs_REVERSED)
        f(edge.Current(), sense == TopAbs_FORWARD ? 1 : -1);
}

Border& at(Borders& borders, const TopoDS_Shape& edge)
{
  return borders(borders.Add(edge, {}));
}

// Returns for each part of the plane whether it has material on the given side: in front if `side` is 0, behind if it is 1. Starts
// at the outermost part, which has none, and continues over the borders. Nothing if the borders contradict each other.
std::optional<std::vector<int>> materialBeside(const Borders& borders, size_t parts, int side)
{
  constexpr int kUnknown = std::numeric_limits<int>::min();
  std::vector<int> material(parts, kUnknown);
  const auto rimAt = [=](const Border& border) { return side == 0 ? border.rims[0] : -border.rims[1]; };
  for (const Border& border : borders)
    if (border.parts.size() == 1)
      material[border.parts[0].first] = 0;
  for (bool goesOn = true; goesOn;)
  {
    goesOn = false;
    for (const Border& border : borders)
      for (size_t i = 0; border.parts.size() == 2 && i < 2; ++i)
        if (const auto [known, sense] = border.parts[i];
            material[known] != kUnknown && material[border.parts[1 - i].first] == kUnknown)
        {
          material[border.parts[1 - i].first] = material[known] - sense * rimAt(border);
          goesOn = true;
        }
  }
  const bool isPlain =
    std::all_of(material.begin(), material.end(), [](int amount) { return amount == 0 || amount == 1; });
  const auto fits = [&](const Border& border) {
    int sum = 0;
    for (const auto& [part, sense] : border.parts)
      sum += sense * material[part];
    return sum == rimAt(border);
  };
  return isPlain && std::all_of(borders.begin(), borders.end(), fits) ? std::optional(material) : std::nullopt;
}

}   // namespace

Outcome sheetPartsInSolid(const TopoDS_Shape& solid, const TopoDS_Shape& sheet)
{
  const gp_Pln plane = *planeOf(TopoDS::Face(entitiesOf(sheet, TopAbs_FACE)[0]));
  std::vector<TopoDS_Shape> near;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
    if (!boxOf(face).IsOut(plane))
      near.push_back(face);
  Outcome result;
  result.shape = compoundOf({});
  if (near.empty())
    return result;

  const TopoDS_Shape skin = compoundOf(near);
  const BodyIntersection intersection({skin, sheet});
  if (!intersection.hasAllCurves())
    return internalFailure("not all lines of the section were found");
  BodySplitter engine(skin, {sheet}, intersection);
  if (!engine.isDone())
    return internalFailure("the skin cannot be divided");

  Borders borders;
  std::vector<TopoDS_Shape> parts = piecesOf(sheet, TopAbs_FACE, engine);
  for (size_t i = 0; i < parts.size(); ++i)
  {
    if (planeOf(TopoDS::Face(parts[i]))->Axis().Direction() * plane.Axis().Direction() < 0)
      parts[i].Reverse();
    eachBorder(parts[i], [&](const TopoDS_Shape& edge, int sense) { at(borders, edge).parts.emplace_back(i, sense); });
  }
  for (const TopoDS_Shape& whole : near)
  {
    const std::vector<TopoDS_Shape> pieces = piecesOf(whole, TopAbs_FACE, engine);
    if (pieces.empty())
      return internalFailure("a face was lost");
    for (const TopoDS_Shape& face : pieces)
    {
      if (orientationIn(plane, face) != 0)
        continue;
      const auto [before, behind] = reachFromPlane(plane, face);
      if (std::min(before, behind) > largestTolerance(face))
        return internalFailure("a face was not divided");
      const int side = before > behind ? 0 : 1;
      eachBorder(face, [&](const TopoDS_Shape& edge, int sense) { at(borders, edge).rims[side] += sense; });
    }
  }
  // Skip edges that do not lie in the plane: there the faces end at others, which are farther away and were left out.
  Borders inPlane;
  for (int i = 1; i <= borders.Extent(); ++i)
    if (!borders(i).parts.empty() || sideOf(borders.FindKey(i), plane) == PlaneSide::within)
      inPlane.Add(borders.FindKey(i), borders(i));

  const auto before = materialBeside(inPlane, parts.size(), 0), behind = materialBeside(inPlane, parts.size(), 1);
  if (!before || !behind)
    return internalFailure("the borders of the section do not close");
  std::vector<TopoDS_Shape> filled;
  for (size_t i = 0; i < parts.size(); ++i)
    if ((*before)[i] || (*behind)[i])
      filled.push_back(parts[i]);
  result.shape = compoundOf(filled);
  result.history = engine.History();
  removeContactEdges(result.shape, {solid, sheet}, *result.history);
  return result;
}

}   // namespace kel
