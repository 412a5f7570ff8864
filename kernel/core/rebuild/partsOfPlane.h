// Pushing of flat faces that are only parts of their plane, for example after a line was imprinted, while the rest stays.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// Moves the faces by `distance`. `pushWhole` gets a body in which the whole plane is one face, and moves that face. Only the part
// of this change that lies over the given faces is applied to the body, with side faces over their borders to the rest.
Outcome pushPartsOfPlane(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance,
                         const std::function<Outcome(const TopoDS_Shape& whole, const TopoDS_Shape& face)>& pushWhole);

// Returns the part of a solid or sheet that lies over one of the faces in a plane. The part is cut off perpendicularly over the
// edges between this face and the others. `height` is how far the part lies above the middle of the face.
Outcome cutOutAbove(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& plane, const TopoDS_Shape& shape,
                    double height);

}   // namespace kel
