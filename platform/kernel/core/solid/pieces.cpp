#include "pieces.h"

#include "shapes.h"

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

}  // namespace kel
