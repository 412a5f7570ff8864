// Edits of faces that run smoothly into fillets. Such a face cannot move alone: the fillets beside it are taken away, the
// face is edited between sharp edges, and the edges are rounded again as they were.
//
// The fillets live on. What takes part are the fillets along the borders of the faces, and those that continue them, also
// around corners.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"
#include "../shape/places.h"
#include "blends.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <functional>
#include <optional>

namespace kel {

// Gets the body without the fillets and the faces on it.
using FaceEdit = std::function<Outcome(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)>;

// Whether a face may be the fillet of an edge that ran along this border of it.
bool roundsAlong(const FacesAtEdges&, const TopoDS_Face&, const TopoDS_Edge&);

// The middle across the fillet of an edge, beside a point. None for other faces.
std::optional<FacePoint> middleOfFillet(const TopoDS_Shape& body, const TopoDS_Face&, const gp_Pnt& near);

// Edits the faces as they are, and between the fillets where that fails.
Outcome alsoBetweenBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit&);

// Fillets of free form do not move with a body along its normals: the engine only comes near to them, and their neighbours would not
// meet them again. `move` gets the body without them, and the faces that stay. Then they are made again, as much wider or narrower.
Outcome movedBetweenBlends(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                           const FaceEdit& move);

using Blender = std::function<Outcome(const TopoDS_Shape& body, const std::vector<EdgeBlend>&)>;

// Fillets of edges that end at others, where a wider one, or one as wide, finds no place. So the others are taken away and made
// again as if they had come later, also along the new ones. `blend` makes each kind by itself.
Outcome blendBelowOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>&, const Blender& blend);

}   // namespace kel
