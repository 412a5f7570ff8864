// Boxes, areas, volumes, centres and moments of whole bodies and of single faces.
#include "kelMeasure.h"
#include "kelTopo.h"

#include "ask.h"
#include "extents.h"
#include "mass.h"
#include "shape/integration.h"
#include "shape/shapes.h"
#include "topology.h"

#include "geEntities.h"
#include "geOcct.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

using namespace kel;

namespace {

// Empty for a null node as well as for a failed measurement, so callers need just one test for
// both.
template<class Node>
std::optional<Mass> measured(const char* operation, const Node* node)
{
  return ask<std::optional<Mass>>(node, operation, [](const TopoDS_Shape& shape) { return massOf({shape}); });
}

double edgeLength(const TopoDS_Edge& edge)
{
  double length = 0;
  // The weights are pieces of length, so their sum is the length and the points themselves are not
  // needed.
  integrate(edge, [&](const gp_Pnt&, double weight) { length += weight; });
  return length;
}

}   // namespace

namespace VxModeler {
namespace Analyze {

bool boundingBox(const BODY* entity, VxGeBoundBlock3d& block, bool, const VxGeMatrix3d* frame)
{
  const Body* body = asBody(entity);
  if (!body)
    return false;
  // A failure yields the default Extents, whose low lies above its high. The one test for
  // emptiness below therefore covers both a failure and a body without extent, and the block is
  // left alone. Without a frame the identity is used.
  const Extents extents =
    guarded("boundingBox", Extents(), [&] { return extentsOf(body->shape, frame ? toGpGeneral(*frame) : gp_GTrsf()); });
  if (extents.isEmpty())
    return false;
  block.set(fromGp(gp_Pnt(extents.low)), fromGp(gp_Pnt(extents.high)));
  return true;
}

bool massProps(BODY* const* bodies, size_t count, double& area, double& volume, VxGePoint3d& centroid,
               VxGeVector3d& moments, VxGeVector3d& products, VxGeVector3d& principalMoments,
               VxGeVector3d principalAxes[3], double)
{
  // One entity that is no body fails the whole call; it is not left out of the sum.
  std::vector<TopoDS_Shape> shapes;
  for (size_t i = 0; i < count; i++)
    if (const Body* body = asBody(bodies[i]))
      shapes.push_back(body->shape);
    else
      return false;
  const std::optional<Mass> mass = tried<Mass>("massProps", [&] { return massOf(shapes); });
  if (!mass || mass->amount() == 0)
    return false;
  const auto principal = tried<Principal>("massProps", [&] { return principalOf(*mass); });
  if (!principal)
    return false;

  // Outputs are written only from here on, once both the mass and its principal axes are known, so
  // a false return leaves the caller's values untouched.
  area = mass->area;
  volume = mass->volume;
  centroid = fromGp(mass->centre);
  const gp_Mat& second = mass->second;
  // `second` holds the sums of products of coordinates, counted from 1. The moment about x is
  // therefore the yy part plus the zz part: a diagonal of 1, 2, 3 gives moments 5, 4, 3. The
  // products are xy, xz and yz, with their sign unchanged.
  moments = {second(2, 2) + second(3, 3), second(1, 1) + second(3, 3), second(1, 1) + second(2, 2)};
  products = {second(1, 2), second(1, 3), second(2, 3)};
  principalMoments = {principal->moments[0], principal->moments[1], principal->moments[2]};
  for (int i = 0; i < 3; i++)
    principalAxes[i] = fromGp(principal->axes[i]);
  return true;
}

bool area(const BODY* entity, double& result, double)
{
  const std::optional<Mass> mass = measured("area", asBody(entity));
  if (mass)
    result = mass->area;
  return mass.has_value();
}

bool length(const BODY* entity, double& result)
{
  const Body* body = asBody(entity);
  if (!body)
    return false;
  // No length is negative, so -1 can stand for a failure, while a sum of 0 is a valid answer and
  // returns true.
  const double sum = guarded("length", -1.0, [&] {
    double all = 0;
    // An edge with several uses, the first of them in a loop, is left out. A sheet thus gives the
    // length of its free border, and a body whose edges all join two faces gives 0.
    for (const Edge* edge : body->edges)
      if (edge->uses.size() == 1 || !edge->uses[0]->loop)
        all += edgeLength(edge->shape);
    return all;
  });
  if (sum >= 0)
    result = sum;
  return sum >= 0;
}

bool centroid(const FACE* entity, VxGePoint3d& centre, double)
{
  const std::optional<Mass> mass = measured("centroid", asFace(entity));
  if (!mass || mass->area <= 0)
    return false;
  centre = fromGp(mass->centre);
  return true;
}

}   // namespace Analyze

namespace Topo {

double VxKelBody::getVolume(double) const
{
  const std::optional<Mass> mass = measured("getVolume", asBody(m_entity));
  // A failure also reads as 0; a caller cannot tell it from a body without volume.
  return mass ? mass->volume : 0;
}

bool VxKelBody::getBoundingBox(VxGeBoundBlock3d& block) const
{
  return Analyze::boundingBox(entity(), block);
}

bool VxKelBody::getCentroid(VxGePoint3d& centre, double) const
{
  const std::optional<Mass> mass = measured("getCentroid", asBody(m_entity));
  if (!mass || mass->amount() == 0)
    return false;
  centre = fromGp(mass->centre);
  return true;
}

}   // namespace Topo

namespace VxApp {

ES getCentroid(const ENTITY* entity, VxGePoint3d& centre)
{
  if (const Vertex* vertex = asVertex(entity))
  {
    centre = fromGp(BRep_Tool::Pnt(vertex->shape));
    return Velt::Ok;
  }
  const Body* body = asBody(entity);
  const Face* face = asFace(entity);
  // A body without faces, such as one of wires, falls through to the edges below, as does anything
  // else that has a shape but is neither vertex nor face.
  if (body && !body->faces.empty())
    return Topo::VxKelBody(entity).getCentroid(centre, 0) ? Velt::Ok : Velt::KernelFailure;
  if (face)
    return Analyze::centroid(face, centre, 0) ? Velt::Ok : Velt::KernelFailure;
  const TopoDS_Shape shape = shapeOf(entity);
  if (shape.IsNull())
    return Velt::InvalidInput;
  // The mean of the points on all edges, weighted by length: straight edges of length 1 and 3 with
  // their middles at x = 0 and x = 4 give x = 3. Without any length there is nothing to divide by,
  // and the answer is a kernel failure.
  const auto found = tried<gp_Pnt>("getCentroid", [&] {
    double length = 0;
    gp_XYZ sum;
    for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
      integrate(TopoDS::Edge(edge), [&](const gp_Pnt& point, double weight) {
        length += weight;
        sum += point.XYZ() * weight;
      });
    return length > 0 ? std::optional<gp_Pnt>(sum / length) : std::nullopt;
  });
  if (!found)
    return Velt::KernelFailure;
  centre = fromGp(*found);
  return Velt::Ok;
}

}   // namespace VxApp
}   // namespace VxModeler
