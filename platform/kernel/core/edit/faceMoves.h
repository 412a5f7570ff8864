// Moving faces, edges and corners of a body while the rest follows.
//
// What happens is what the body allows, in this order:
//
//   1. The moved entities go as they are and the faces around them stretch. The body keeps its faces and edges.
//   2. Moved faces take their planes along, the faces around keep theirs, and all meet in new corners.
//   3. One flat face is pushed or pulled through whatever is in its way, between upright faces or to where leaning ones
//      meet again; other single faces are offset by the engine.
//   4. A hole or boss, given with all its faces, is taken out and set in again at the new place.
//   5. Where fillets run smoothly into the moved faces, all this is done between sharp edges; see reblend.h.
//
// A border of a flat region moves as the side of a column over it.
//
// A face pushed along its normal prefers 2 to 1, so that the top of a pyramid frustum shrinks as it rises. An operation
// that would turn an edge round, let faces cross or move a face whose neighbours continue it smoothly, without being
// fillets, fails.
#pragma once

#include "../outcome.h"

#include <gp_Trsf.hxx>

namespace kel {

struct Move
{
  TopoDS_Shape entity;   // a face, edge or vertex
  gp_Trsf motion;
};

struct MoveOptions
{
  bool triangles = false;    // faces that cannot stay flat may be divided
  bool newTopology = true;   // steps 3 and 4 are allowed
};

Outcome moveEntities(const TopoDS_Shape& body, const std::vector<Move>&, const MoveOptions& = {});

// Each face along its own normal, positive out of a solid.
Outcome offsetFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance);

// Whether the entity has a chance to move at all: a quick look at what is around it.
bool isMovable(const TopoDS_Shape& body, const TopoDS_Shape& entity);

}   // namespace kel
