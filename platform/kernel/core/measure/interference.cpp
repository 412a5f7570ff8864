/*
 * Tells whether two bodies overlap in space rather than merely touch. Cheap tests come first:
 * bounding boxes, then single points of one body inside the other. Just when these settle nothing
 * are the bodies intersected.
 */
#include "kelMeasure.h"

#include "boolean/booleans.h"
#include "guarded.h"
#include "shape/places.h"
#include "shape/shapes.h"
#include "topology.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <stdexcept>

using namespace kel;

namespace {

// Finding a point proves an overlap, finding none proves nothing: bars that cross may have all
// their corners outside each other. Points on the boundary do not count.
bool comesInto(const Locator& other, const TopoDS_Shape& body)
{
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (other.locate(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) == TopAbs_IN)
      return true;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const std::optional<FacePoint> inner = innerPoint(TopoDS::Face(face)))
      if (other.locate(inner->point) == TopAbs_IN)
        return true;
  return false;
}

// Bodies that touch have at most a skin in common.
bool shareSpace(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  if (boxOf(one).IsOut(boxOf(other)))
    return false;
  const Locator inOne(one), inOther(other);
  if (comesInto(inOther, one) || comesInto(inOne, other))
    return true;

  const Outcome common = combine(Combine::intersect, one, other);
  if (common.status != Velt::Ok)
    throw std::runtime_error(common.why);
  // Two solids that touch yield faces or less, but no solid. Without two solids, the common part
  // must have a point strictly inside one of them.
  if (kindOf(one) == BodyKind::solid && kindOf(other) == BodyKind::solid)
    return hasEntities(common.shape, TopAbs_SOLID);
  return comesInto(inOne, common.shape) || comesInto(inOther, common.shape);
}

}   // namespace

bool VxModeler::Analyze::interferesWith(const BODY* one, const BODY* other, void*, bool)
{
  const Body *first = asBody(one), *second = asBody(other);
  return first && second && guarded("interferesWith", false, [&] { return shareSpace(first->shape, second->shape); });
}
