// Ways in which a body moves along its normals where its surfaces alone would not meet again. Faces in `still` stay where they are.
// What comes out is in parallel.h.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// Put together of cells, for bodies that lose or gain openings on the way, where faces no longer meet those that they met before.
// Planes, cylinders, cones, balls and rings go on as far as they are needed and divide the space. Those cells that keep the
// distance make the result. Corners stay sharp, unless that would close a mouth or break a neck.
Outcome parallelOfCells(const TopoDS_Shape& solid, double distance, const std::vector<TopoDS_Shape>& still = {});

// Whether the solid at the distance begins there over every face that has room, as far as places on it tell. Of a sheet: the
// one that fills the distance. It may be nearer to faces in `loose`.
bool isAtDistance(const TopoDS_Shape& result, const TopoDS_Shape& body, double distance,
                  const std::vector<TopoDS_Shape>& still = {}, const std::vector<TopoDS_Shape>& loose = {});

// Where holes, pockets and bosses stand in loops inside faces. A free form cannot be met again by all that stands on it. But without
// the loops it is whole, and the features are solids of their own. `move` moves the body without them, and each kind of them by
// itself.
using SkinMove =
  std::function<Outcome(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)>;
Outcome movedApart(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still, const SkinMove&);

// Spline patches whose edges run out: walls of a loft from a square to a circle meet at right angles at its foot and go on
// smoothly in each other at its top. There moved surfaces cross at next to no angle, and nobody finds the line. So they are not
// made to cross. Each corner goes to where all faces around it have their distances; each edge is filled in between its corners in
// the same way, evenly where that says little (patchEdge.h), and each patch between its edges.
//
// Of corners of four faces, where walls meet that lean in several ways, moved ones may have no place in common. Then two of the
// faces meet in a short edge (splitCorners.h).
//
// Does not apply to bodies with other bent faces than patches.
enum class Corners { whole, split };
Outcome parallelOfPatches(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still, Corners);

// Spline patches that continue each other all around, as smooth meshes leave them. They are smooth to some tenths of a degree, and
// near the corners of the mesh they bend more tightly than any wall is thick: moved along their own normals they part, or fold. So a
// point moves in a direction that changes evenly over the skin and is the same for all patches that have the point, until it is as
// far as it should be from everything around.
//
// Patches bend widely for their size, or tightly for the distance, around the point that moves. Past tight bends ridges arise,
// which patches follow to some thousandths of the distance. There all takes several times as long.
//
// Does not apply to bodies of other faces or with sharp edges.
enum class Bends { wide, tight };
Outcome parallelOfQuilt(const TopoDS_Shape& body, double distance, Bends);

}   // namespace kel
