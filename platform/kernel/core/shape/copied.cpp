/*
 * Copies a body by an identity transformation when geometry is wanted too, otherwise by the
 * engine's copier, which leaves curves and surfaces shared.
 */
#include "copied.h"

#include "../transformed.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <gp_Trsf.hxx>

namespace kel {

Outcome copied(const TopoDS_Shape& body, bool withGeometry)
{
  if (withGeometry)
    return transformed(body, gp_Trsf());
  BRepBuilderAPI_Copy copy(body, false);
  Outcome result;
  result.shape = copy.Shape();
  result.history = historyOfCopies(body, copy);
  result.sameEntities = true;
  return result;
}

}   // namespace kel
