// Fillets and chamfers along edges, of solids and of open sheets.
//
// All edges or none. An edge takes those along that continue it smoothly, and their radius is that of the first one
// given. The blend face of an edge is made from that edge, the patch in a corner from its vertex.
//
// A blend exactly as wide as the face beside it, which would leave nothing of that face, is built only at the flat end of a
// round body, which becomes a tip or a dome.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

struct EdgeBlend
{
  TopoDS_Edge edge;
  double radius = 0;       // of a fillet; 0: a chamfer
  TopoDS_Face base = {};   // of a chamfer, which is so wide on this face, and on the other one
  double onBase = 0, onOther = 0;
  double startSetback = 0, endSetback = 0;   // of a fillet, along the edge's own direction; see drawBack
};

// All fillets, or all chamfers.
Outcome blendEdges(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);

// Whether the engine has only come near to a blend that has an exact form, as it does on sheets. Solids get the exact one.
bool isOnlyNear(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Outcome& blended);

// Whether a fillet, or what continues it, would end at one as wide that turns the other way: what their corner becomes depends on
// which one is first.
bool meetsOtherKind(const TopoDS_Shape& body, const std::vector<EdgeBlend>&);
inline constexpr size_t kEvenFaces = 200;   // of solids with more each keeps its place: all would have to be made again

}   // namespace kel
