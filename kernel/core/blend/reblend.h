// Edits of faces that run smoothly into fillets. Such a face cannot move alone: the fillets beside it are removed, the face is
// edited between sharp edges, and the edges are rounded again as they were.
//
// The fillets keep their names, colours and materials. The edit includes the fillets along the borders of the faces, and those that
// continue them, also around corners.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// A function that edits a body from which the fillets were removed. `faces` are the faces to edit, as they are in that body.
using FaceEdit = std::function<Outcome(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)>;

// Edits the faces as they are. If that fails, removes the fillets beside them for the edit.
Outcome editBesideFillets(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit&);

// Removes fillets over which others run, or which meet others in a corner. The others are made again as if the removed ones had
// never existed.
Outcome removeFilletsBelowOthers(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets);

// Returns the chosen faces except for fillets between one of them and a face that was not chosen: these follow by themselves.
std::vector<TopoDS_Shape> withoutFollowingFillets(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& chosen);

// Offsets a body whose fillets are free forms. The engine could only approximate the offset fillets, which would then not fit their
// neighbours. So `move` gets the body without them, and the faces in `still`, which do not move. Then the fillets are made again,
// wider or narrower by the distance. `corners` are free forms between fillets that are made again as well.
Outcome offsetAndReblend(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                         const std::vector<TopoDS_Shape>& corners, const FaceEdit& move);

}   // namespace kel
