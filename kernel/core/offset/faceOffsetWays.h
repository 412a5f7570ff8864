// Ways to offset a body whose offset surfaces alone would not meet again. Faces in `still` keep their place. For the results see
// faceOffsets.h.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// Offsets a solid that loses or gains openings, so that faces come to meet other ones than before. The offset planes, cylinders,
// cones, spheres and tori are extended as far as needed and divide space into cells; those that keep the distance make up the
// result. Edges stay sharp, unless that would close an opening or cut through a neck.
Outcome offsetByCells(const TopoDS_Shape& solid, double distance, const std::vector<TopoDS_Shape>& still = {});

// True if `result` is the body offset by the distance, as far as sample points tell: its skin has to lie at the distance over every
// face that has room there. For a sheet, `result` is the thickened one. Over faces in `loose` it may lie nearer.
bool isAtDistance(const TopoDS_Shape& result, const TopoDS_Shape& body, double distance,
                  const std::vector<TopoDS_Shape>& still = {}, const std::vector<TopoDS_Shape>& loose = {});

// Offsets a body apart from the holes, pockets and bosses that end in inner loops of its faces. An offset free-form face cannot be
// intersected anew with everything that stands on it. So the features are taken out as solids, the given function offsets them and
// the plain body, and both are combined again.
using OffsetFunction =
  std::function<Outcome(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)>;
Outcome offsetFeaturesSeparately(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                                 const OffsetFunction&);

// Offsets a body of spline patches and planes, also if angles between patches vanish along their edges: the sides of a loft from a
// square to a circle meet at right angles at its foot, and are tangent at its top. There the offset surfaces are almost tangent as
// well, so that no algorithm finds their intersection. Instead, each vertex moves to where all faces around it have their
// distances, each edge is filled in between its vertices in the same way, evenly where the distances say little (patchEdge.h), and
// each patch between its edges.
//
// Four faces around a vertex, such as sides with different inclinations, may have no common point once they are offset. With
// VertexMode::split, two of them then meet in a short edge (splitVertices.h).
//
// Does not apply to bodies with other curved faces.
enum class VertexMode { whole, split };
Outcome offsetPatches(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still, VertexMode);

// Offsets a body of spline patches that all join smoothly, as made from a smooth mesh. They are smooth only to some tenths of a
// degree, and near vertices of the mesh their radius of curvature is smaller than any usual wall thickness. Along their own normals
// they would part, or fold. So each point moves in a direction that varies smoothly over the skin and is the same for all patches
// at that point, until it has the distance from everything around.
//
// `Bends` tells whether the skin is curved widely or tightly compared with the distance. Beyond tight bends ridges arise, which
// patches follow to some thousandths of the distance. That takes several times as long.
//
// Does not apply to bodies with other faces or with sharp edges.
enum class Bends { wide, tight };
Outcome offsetSmoothPatches(const TopoDS_Shape& body, double distance, Bends);

}   // namespace kel
