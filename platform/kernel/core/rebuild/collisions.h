// Whether a changed face has run into another part of the body. Every face may be sound by itself and the skin closed, and
// still a pocket moved too deep has come out below. Only faces that are new are looked at, so the price is that of the
// change and not of the body.
#pragma once

#include "../attempts.h"

namespace kel {

// False when every changed face touches others only where they have corners in common.
bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before);

// The body without what an edit has passed as a whole, and whose faces do not tell it, for it touches none: hollows that lie outside
// now, and lumps that lie in the material of others.
TopoDS_Shape withoutSkinsPassed(const TopoDS_Shape& body, const TopoDS_Shape& before);

// What every edit of a body's faces has to pass: the result is sound, and no face has run into another. A way that fails leaves
// the body to the next one as it was.
Check soundEdit(const TopoDS_Shape& before);

}   // namespace kel
