// Edits of faces that run smoothly into fillets. Such a face cannot move alone: the fillets beside it are taken away, the
// face is edited between sharp edges, and the edges are rounded again as they were.
//
// The fillets keep their names and looks. Those along the borders of the faces take part, and those that continue them, also around
// corners.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// Gets the body without the fillets and the faces on it.
using FaceEdit = std::function<Outcome(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)>;

// Edits the faces as they are, and between the fillets where that fails.
Outcome alsoBetweenBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit&);

// Takes fillets away over which others run, or which meet others in a corner. The others are made again as if these had never been.
Outcome removeBelowBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets);

// The chosen faces, but for fillets between one of them and a face that was not chosen: these follow by themselves.
std::vector<TopoDS_Shape> leadersAmong(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& chosen);

// Moves a body along its normals whose fillets are free forms. Moved themselves they would not meet their neighbours again, for the engine
// only comes near to their new places. So `move` gets the body without them, and the faces in `still`, which stay. Then they are made again,
// wider or narrower by the distance. `corners` are free forms between fillets that are made again as well.
Outcome movedBetweenBlends(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                           const std::vector<TopoDS_Shape>& corners, const FaceEdit& move);

}   // namespace kel
