// Flat faces that are only parts of their plane, as where a line was imprinted, pushed out or in while the rest stays.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// `pushWhole` gets the body with all of the plane in one face, and moves that by the distance. What this adds or takes away over
// the faces is added to the body or taken away from it, with walls over the borders to the rest.
Outcome pushPartsOfPlane(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance,
                         const std::function<Outcome(const TopoDS_Shape& whole, const TopoDS_Shape& face)>& pushWhole);

// Of a solid or a sheet that lies over a plane, the part over one of its faces: cut upright over the borders to the others.
// `height`: where it is over the middle of the face.
Outcome partOver(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& plane, const TopoDS_Shape& shape,
                 double height);

}   // namespace kel
