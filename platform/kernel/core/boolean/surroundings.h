// What there is of a body around a place: questions about that cost no more on a large body than on a small one.
#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Shape.hxx>

namespace kel {

// Faces that come near, without most of the holes that do not.
TopoDS_Shape partNear(const Bnd_Box& place, const TopoDS_Shape& body);

}   // namespace kel
