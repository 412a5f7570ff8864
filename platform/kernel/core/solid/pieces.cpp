/*
 * Collects what the engine has made of the solids or faces of a body, and sets how far two
 * measures may drift apart.
 */
#include "pieces.h"

#include "shapes.h"

#include <algorithm>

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

double slackOf(const TopoDS_Shape& one, const TopoDS_Shape& other, double fuzzy)
{
  constexpr double kExactness = 1e-5;
  const double size = std::min(sizeOf(one), sizeOf(other));
  const bool solid = hasEntities(one, TopAbs_SOLID) && hasEntities(other, TopAbs_SOLID);
  const double whole = solid ? std::min(boxVolumeOf(one), boxVolumeOf(other)) : size * size;
  // Two solids of size 10 with boxes of 1000, matched at 0.001, may differ by 1e-5 * 1000 + 0.001
  // * 100 = 0.11.
  return kExactness * whole + fuzzy * (solid ? size * size : size);
}

}   // namespace kel
