// Hollows and lumps that an edit has passed as a whole. It touches none of their faces, so these do not tell.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

// The body without hollows that lie outside now, and without lumps that lie in the material of others.
TopoDS_Shape withoutSkinsPassed(const TopoDS_Shape& body, const TopoDS_Shape& before);

}   // namespace kel
