#include "copied.h"

#include <BRepBuilderAPI_Copy.hxx>

namespace kel {

Outcome copied(const TopoDS_Shape& body, bool withGeometry)
{
  BRepBuilderAPI_Copy copy(body, withGeometry);
  Outcome result;
  result.shape = copy.Shape();
  result.history = historyOfCopies(body, copy);
  result.sameEntities = true;
  return result;
}

}   // namespace kel
