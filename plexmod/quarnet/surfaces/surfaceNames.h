// surfaceNames.h
//
// How a surface that knows what it was made from names its parts. A drawing's register of names gives the surface a step of
// its own, and every shape that is built for it is named by that step: so faces and edges are found again afterwards.
// Outside a drawing, and where no names are kept, there is nothing to do.
#pragma once

#include "dbTypes.h"

#include <functional>

class BODY;
class VxDbAssocPersSubentManager;
class VxDbImpObject;

namespace SurfaceNames {

bool areKept(const VxDbImpObject& surface);

// The surface must be open for write.
using GiveNames = std::function<void(VxDbAssocPersSubentManager& manager, UInt32 step)>;
void give(VxDbImpObject& surface, BODY* body, const GiveNames& giveNames);

// Whether the body still knows how its parts came about. The step that names them uses that up.
bool isFresh(const BODY* body);
// Whether parts have colours, materials or mappers of their own, which a new shape would not have.
bool hasLooks(const BODY* body);

}   // namespace SurfaceNames
