// Edits of faces that run smoothly into fillets. Such a face cannot move alone: the fillets beside it are taken away, the
// face is edited between sharp edges, and the edges are rounded again as they were.
//
// The fillets live on. What takes part are the fillets along the borders of the faces, and those that continue them, also
// around corners.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// Gets the body without the fillets and the faces on it.
using FaceEdit = std::function<Outcome(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)>;

// Edits the faces as they are, and between the fillets where that fails.
Outcome alsoBetweenBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit&);

// Takes fillets away over which others run, or which meet others in a corner. The others are made again as if there had been none.
Outcome removeBelowBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets);

// Those of some faces that are no fillets between one of them and another face. Such fillets follow by themselves.
std::vector<TopoDS_Shape> leadersAmong(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

// Fillets of free form do not move with a body along its normals: the engine only comes near to them, and their neighbours would not
// meet them again. `move` gets the body without them, and the faces that stay. Then they are made again, as much wider or narrower.
// `corners` are free forms between fillets that are made again as well.
Outcome movedBetweenBlends(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                           const std::vector<TopoDS_Shape>& corners, const FaceEdit& move);

}   // namespace kel
