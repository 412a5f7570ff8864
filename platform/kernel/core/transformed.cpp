/*
 * Sends a shape, then its faces, edges and vertices, through one Relocation and records each image
 * as the modification of its original.
 */
#include "transformed.h"

#include "relocation.h"
#include "shape/shapes.h"

#include <gp_Trsf.hxx>

namespace kel {

Outcome transformed(const TopoDS_Shape& shape, const gp_Trsf& transform)
{
  Relocation there(transform);
  Outcome result;
  result.shape = there(shape);
  result.history = new BRepTools_History;
  // A plan traces descent for these three kinds alone.
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& entity : entitiesOf(shape, kind))
      result.history->AddModified(entity, there(entity));
  result.sameEntities = true;
  return result;
}

}   // namespace kel
