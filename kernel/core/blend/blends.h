// Fillets and chamfers along edges of solids and open sheets.
//
// Either all edges are blended or none. Edges that continue a given one smoothly are included, with the size of the first one
// given. The source of a blend face is its edge, that of a patch in a corner is the vertex.
//
// A blend exactly as wide as the face beside it, which would leave nothing of that face, is built only at the flat end of a round
// body, which becomes a tip or a dome.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

struct EdgeBlend
{
  TopoDS_Edge edge;
  double radius = 0;       // of a fillet; 0: a chamfer
  TopoDS_Face base = {};   // of a chamfer: the face on which `widthOnBase` is measured
  double widthOnBase = 0, widthOnOther = 0;
  double startSetback = 0, endSetback = 0;   // of a fillet, at the ends of the edge's own curve; see applySetbacks
};

// The blends have to be all fillets or all chamfers.
Outcome blendEdges(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

// True if the engine has only approximated a blend that can be made exactly, as it does on sheets. On solids the exact one is made.
bool isNeedlesslyApproximated(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Outcome& blended);

// True if an edge, or one that continues it, ends at an existing fillet of the same radius, and one of the two is convex and the
// other concave. Then the shape of their corner depends on which is made first.
bool meetsOppositeFillet(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);
// In solids with more faces, existing fillets are made again only if there is no other way.
inline constexpr size_t kMostFacesToReblend = 200;

}   // namespace kel
