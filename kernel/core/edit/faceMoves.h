// Moves of faces, edges and vertices of a body, while the rest follows.
//
// There are several ways to do so. The body decides which of them work:
//
//   1. Moved faces take their surfaces along. The faces around keep theirs, and all are extended or trimmed until they
//      meet again. Splines that are too short are extended straight.
//   2. The moved entities keep their form, and the faces around them stretch. This is for edges, vertices, and a single
//      face that is tilted or shifted sideways. The body keeps its faces and edges.
//   3. A plane face is pushed or pulled through whatever is in its way: the volume between its old and its new place is
//      added to the body or removed from it. Several faces are pushed one after the other. A part of a plane, bounded by
//      an imprinted line, can even be pushed right through the body; see partsOfPlane.h. A boss that a face has passed
//      is removed together with the material on which it stood.
//   4. If fillets run smoothly into the moved faces, they are removed for the edit and made again; see reblend.h.
//   5. A hole, pocket or boss is edited apart from the body and then put back; see featureEdits.h.
//
// The edges of a plane sheet move like the sides of a column over the sheet.
//
// A face that is pushed along its normal never uses 2, so the top of a pyramid frustum shrinks as it rises. An edit fails
// if it would reverse an edge or make faces cross. It also fails if a face that does not move continues a moved one
// smoothly, unless it is a fillet or lies in the same plane.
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
  bool mayDivideFaces = false;          // if they cannot stay plane; they are joined again when their parts lie in one plane
  bool mayChangeTopology = true;        // allows 3 and 5 above; parts of a plane may always be pushed
  TopTools_MapOfShape divisions = {};   // edges with which earlier moves have divided faces
};

Outcome moveEntities(const TopoDS_Shape& body, const std::vector<Move>&, const MoveOptions& = {});

// Moves each face along its own normal. A positive distance leads out of a solid.
Outcome offsetFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance);

// Tapers faces, as a part needs it to leave its mould. Afterwards they are inclined to the direction of `draft` by `angle`. The
// plane through the origin of `draft` and perpendicular to it is neutral: faces keep their place there. A positive angle inclines
// them towards the solid, so that a block becomes narrower along the direction, and a hole wider.
Outcome taperFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft, double angle);

// False if the faces around an entity do not allow it to move. A quick test, so the move may still fail.
bool isMovable(const TopoDS_Shape& body, const TopoDS_Shape& entity);

}   // namespace kel
