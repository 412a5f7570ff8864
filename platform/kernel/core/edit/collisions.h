// Whether a changed face has run into another part of the body. Every face may be sound by itself and the skin closed, and
// still a pocket moved too deep has come out below. Only faces that are new are looked at, so the price is that of the
// change and not of the body.
#pragma once

#include "../attempts.h"

namespace kel {

// False when every changed face touches others only where they have corners in common.
bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before);

// What every edit of a body's faces has to pass: the result is sound, and no face has run into another. A way that fails leaves
// the body to the next one as it was. Whoever has looked at all faces of the result already says that none cross.
Check soundEdit(const TopoDS_Shape& before, bool mayCross = true);

}   // namespace kel
