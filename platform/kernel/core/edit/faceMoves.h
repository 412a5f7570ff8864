// Moving faces, edges and corners of a body while the rest follows.
//
// What happens is what the body allows, in this order:
//
//   1. Moved faces take their surfaces along, the faces around keep theirs, and all meet in new corners. Splines that end
//      before go on straight.
//   2. The moved entities go as they are and the faces around them stretch: edges, corners, and a single flat face that is
//      shifted aside. The body keeps its faces and edges.
//   3. One flat face is pushed or pulled through whatever is in its way, between upright faces or to where leaning ones
//      meet again, several one after the other; faces of free form are offset by the engine.
//      So are parts of a plane in which a line was imprinted, also right through the body; see partsOfPlane.h. A boss that
//      a face has passed goes with what it stood on.
//   4. Where fillets run smoothly into the moved faces, all this is done between sharp edges; see reblend.h.
//   5. A hole, pocket or boss is edited apart from the body and set in again; see featureEdits.h.
//
// A border of a flat region moves as the side of a column over it.
//
// A face pushed along its normal prefers 2 to 1, so that the top of a pyramid frustum shrinks as it rises. An operation
// that would turn an edge round, let faces cross or move a face whose neighbours continue it smoothly, without being
// fillets or lying in its plane, fails.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>
#include <gp_Ax1.hxx>
#include <gp_Trsf.hxx>

namespace kel {

struct Move
{
  TopoDS_Shape entity;   // a face, edge or vertex
  gp_Trsf motion;
};

struct MoveOptions
{
  bool triangles = false;   // faces that cannot stay flat may be divided, and those that come into one plane become one
  bool newTopology = true;          // steps 3 and 5 are allowed; parts of a plane are pushed without
  TopTools_MapOfShape apart = {};   // edges between faces that stay two
};

Outcome moveEntities(const TopoDS_Shape& body, const std::vector<Move>&, const MoveOptions& = {});

// Each face along its own normal, positive out of a solid.
Outcome offsetFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance);

// Faces leaning against a direction, as a part needs them to leave its mould. Afterwards they lean by `angle` against `draft`;
// where they cross the plane through its origin they stay. A positive angle leans into the solid, so that a block becomes narrower
// along the direction and a hole wider.
Outcome taperFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft, double angle);

// Whether the entity has a chance to move at all: a quick look at what is around it.
bool isMovable(const TopoDS_Shape& body, const TopoDS_Shape& entity);

}   // namespace kel
