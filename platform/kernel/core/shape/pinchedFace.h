// A face that is as narrow as one corner somewhere, so that its border passes that twice. It is told by the parameters of the
// surface how the border goes on there.
#pragma once

#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

// What the borders enclose on the surface of a face, seen from its front to their left; null when they do not close.
TopoDS_Shape enclosedByPlaces(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders);

}   // namespace kel
