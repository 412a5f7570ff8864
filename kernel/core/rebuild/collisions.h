// Checks whether a changed face has run into another part of the body. Each face may be sound by itself and the skin closed,
// although a pocket that was moved too deep has come out below. Only new faces are compared with the others, so the cost depends on
// the change and not on the size of the body.
#pragma once

#include "../attempts.h"

namespace kel {

// True if a face that is not in `before` crosses another face or overlaps it. Faces may touch.
bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before);

// Returns the body without hollows that now lie outside their solid and lumps that now lie within the material of others. An edit
// has passed these as a whole without touching any of their faces, so `facesCollide` does not notice it.
TopoDS_Shape withoutStrayShells(const TopoDS_Shape& body, const TopoDS_Shape& before);

// Returns the check that every edit of a body's faces has to pass: the result is sound, and no face has run into another. After a
// failure the body is restored for the next attempt.
Check editCheck(const TopoDS_Shape& before);

}   // namespace kel
