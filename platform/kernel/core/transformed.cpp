#include "transformed.h"

#include "relocation.h"
#include "shape/shapes.h"
#include "tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Around a revolved surface the engine measures gaps by their angles, whatever its size. So corners there keep the tolerance
// that bridges them when all else shrinks.
void keepGapsBridged(const TopoDS_Shape& shape, const BRepTools_History& history)
{
  const BRep_Builder builder;
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_SurfaceOfRevolution)
      for (const TopoDS_Shape& corner : entitiesOf(face, TopAbs_VERTEX))
      {
        const double bridged = std::min(BRep_Tool::Tolerance(TopoDS::Vertex(corner)), kSamePlace);
        for (const TopoDS_Shape& now : history.Modified(corner))
          builder.UpdateVertex(TopoDS::Vertex(now), bridged);   // never less than it has
      }
}

}   // namespace

Outcome transformed(const TopoDS_Shape& shape, const gp_Trsf& transform)
{
  Relocation there{TopLoc_Location(transform)};
  Outcome result;
  result.shape = there(shape);
  result.history = new BRepTools_History;
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& entity : entitiesOf(shape, kind))
      result.history->AddModified(entity, there(entity));
  result.sameEntities = true;
  if (std::abs(transform.ScaleFactor()) < 1)
    keepGapsBridged(shape, *result.history);
  return result;
}

}   // namespace kel
