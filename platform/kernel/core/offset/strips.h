// Sharp edges and vertices whose faces no longer meet once they are offset. Extended, these faces would run on without end: they
// would close the mouth of a round groove, cut through the neck of a boss, or restore the edge of a block where a sphere has cut it
// off. Strips end them before that.
#pragma once

#include "../rebuild/grounds.h"
#include "../shape/edgeSides.h"

#include <gp_Pnt.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns strips that cut off the extended faces over sharp edges, at the distance from these. Each strip has a face beside its
// edge as source. Edges that continue each other share a strip. Empty if no strip can follow one of the edges.
std::vector<Ground> stripsOver(const std::vector<EdgeWithFaces>& edges, double distance);

// The strips at edges or at a vertex, with points that tell whether they are needed and whether they have held.
struct CutOff
{
  std::vector<Ground> strips;
  // Test points that are farther than the distance from all faces, so they must lie inside the offset body exactly if they lie
  // inside the old one. `beyond` lie farther out than any proper sharp edge reaches, even that of the tangent planes: if the offset
  // has changed them, the strips are needed. `past` lie right behind the strips: if it has changed them, the strips did not hold.
  std::vector<gp_Pnt> beyond, past;
};

// Returns the strips over all such edges that have room for one, together. Nothing if there are no such edges; without strips if
// one of them cannot be made. Faces in `still` keep their place.
std::optional<CutOff> stripsAtEdges(const TopoDS_Shape& body, double distance, const Shapes& still);

// Returns a strip for each vertex at which an edge would no longer end.
std::vector<CutOff> stripsAtVertices(const TopoDS_Shape& body, double distance, const Shapes& still);

}   // namespace kel
