// Joins sheets along borders that coincide.
//
// Meshes arrive patch by patch, each joined to all before it. So nothing is sewn anew: the new patch takes over the edges
// and corners of the body where they lie in the same places, and only the faces beside them change.
#pragma once

#include "../outcome.h"

namespace kel {

// Does not apply when no borders coincide. `Contact::onlyThere` also refuses sheets that may meet in other places: those
// have to be united by intersection.
enum class Contact { anywhere, onlyThere };

Outcome stitch(const TopoDS_Shape& blank, const TopoDS_Shape& tool, Contact contact = Contact::anywhere);

}  // namespace kel
