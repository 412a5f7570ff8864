// Sharp edges and vertices whose faces no longer meet once they are offset. Extended, these faces would run on without end: they
// would close the mouth of a round groove, cut through the neck of a boss, or restore the edge of a block where a sphere has cut it
// off. Strips end them before that.
#pragma once

#include "../rebuild/offsetSheets.h"
#include "../shape/edgeSides.h"

#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns strips that cut off the extended faces over sharp edges, at the distance from these. Each strip has a face beside its
// edge as source. Edges that continue each other share a strip. Empty if no strip can follow one of the edges.
std::vector<OffsetSheet> stripsOver(const std::vector<EdgeWithFaces>& edges, double distance);

// The strips at edges or at a vertex, with points that tell whether they are needed and whether they have held.
struct CutOff
{
  std::vector<OffsetSheet> strips;
  // Test points that are farther than the distance from all faces. The offset must not change whether they lie inside the body. If
  // it does so at a point in `farOut`, the strips are needed: these points lie farther out than any proper sharp edge reaches, even
  // that of the tangent planes. If it does so at a point in `behindStrips`, the strips did not hold.
  std::vector<gp_Pnt> farOut, behindStrips;
};

// Returns all strips at edges together, for those edges that have room for one. Nothing if there are no such edges. If a strip
// cannot be made, the result has none. Faces in `still` keep their place.
std::optional<CutOff> stripsAtEdges(const TopoDS_Shape& body, double distance, const Shapes& still);

// Returns a strip for each vertex at which an edge would no longer end.
std::vector<CutOff> stripsAtVertices(const TopoDS_Shape& body, double distance, const Shapes& still);

}   // namespace kel
