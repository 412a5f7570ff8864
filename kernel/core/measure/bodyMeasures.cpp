// Exported functions for bounding boxes, areas, volumes, centroids and moments of bodies and faces, and for interference between
// bodies.
//
// All mass properties are integrated over the faces. They refer to the volume if there are solids, otherwise to the area, in which
// each face counts once.
#include "boolean/booleans.h"
#include "extents.h"
#include "geEntities.h"
#include "geOcct.h"
#include "guardedReads.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "shape/integration.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "tolerances.h"
#include "tree/topology.h"

#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <gp_Mat.hxx>
#include <math_Jacobi.hxx>
#include <math_Matrix.hxx>

#include <algorithm>
#include <cmath>
#include <stdexcept>

using namespace kel;

namespace {

struct Mass
{
  double area = 0;     // of all faces
  double volume = 0;   // of all solids
  gp_Pnt centre;
  gp_Mat second;   // integrals of x·x, x·y … about axes through the centre

  double amount() const { return volume != 0 ? volume : area; }
};

gp_Mat product(const gp_XYZ& a, const gp_XYZ& b)
{
  return {a.X() * b.X(), a.X() * b.Y(), a.X() * b.Z(), a.Y() * b.X(), a.Y() * b.Y(),
          a.Y() * b.Z(), a.Z() * b.X(), a.Z() * b.Y(), a.Z() * b.Z()};
}

// A volume or an area, with its first and second moments.
struct Moments
{
  double amount = 0;
  gp_XYZ first{0, 0, 0};
  double xx = 0, xy = 0, xz = 0, yy = 0, yz = 0, zz = 0;

  void add(const gp_XYZ& p, double w, double w1, double w2)
  {
    amount += w;
    first += p * w1;
    xx += w2 * p.X() * p.X();
    xy += w2 * p.X() * p.Y();
    xz += w2 * p.X() * p.Z();
    yy += w2 * p.Y() * p.Y();
    yz += w2 * p.Y() * p.Z();
    zz += w2 * p.Z() * p.Z();
  }
  gp_Mat second() const { return {xx, xy, xz, xy, yy, yz, xz, yz, zz}; }
};

Mass massOf(const std::vector<TopoDS_Shape>& bodies)
{
  // Integrate about the middle of the bodies: far from the world's origin digits would be lost.
  Bnd_Box box;
  for (const TopoDS_Shape& body : bodies)
    box.Add(boxOf(body));
  const gp_XYZ origin = box.IsVoid() ? gp_XYZ() : (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2;

  Moments skin, inside;
  for (const TopoDS_Shape& body : bodies)
  {
    const TopTools_MapOfShape open = mapOf(entitiesOf(body, TopAbs_FACE, TopAbs_SOLID));
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    {
      const bool bounds = !open.Contains(face);   // true if the face belongs to a solid
      integrate(TopoDS::Face(face), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
        const gp_XYZ p = point.XYZ() - origin;
        const double area = weight * normal.Magnitude();
        skin.add(p, area, area, area);
        if (bounds)
        {
          // By the divergence theorem, the integral of a homogeneous function f of degree n over a solid is the integral of f(p) *
          // (p·normal) over its faces, divided by n + 3.
          const double through = weight * p.Dot(normal.XYZ());
          inside.add(p, through / 3, through / 4, through / 5);
        }
      });
    }
  }

  Mass mass;
  mass.area = skin.amount;
  mass.volume = inside.amount;
  const Moments& counted = mass.volume != 0 ? inside : skin;
  if (counted.amount == 0)
    return mass;
  mass.centre = gp_Pnt(origin + counted.first / counted.amount);
  mass.second = counted.second() - product(counted.first, counted.first) / counted.amount;
  return mass;
}

struct Principal
{
  double moments[3];
  gp_Dir axes[3];   // right-handed, as near to the world's axes as they can be
};

// Returns the principal moments and axes of inertia about the centroid.
Principal principalOf(const Mass& mass)
{
  const gp_Mat& second = mass.second;
  const double trace = second(1, 1) + second(2, 2) + second(3, 3);
  math_Matrix inertia(1, 3, 1, 3);
  for (int i = 1; i <= 3; ++i)
    for (int j = 1; j <= 3; ++j)
    {
      // Products that are only rounding errors must not rotate the axes of a body that is aligned with the world's.
      constexpr double kUpright = 1e-10;
      const double product = std::abs(second(i, j)) < kUpright * trace ? 0 : second(i, j);
      inertia(i, j) = i == j ? trace - second(i, j) : -product;
    }
  const math_Jacobi solver(inertia);

  const math_Matrix& ways = solver.Vectors();   // one axis in each column
  int order[3] = {1, 2, 3}, best[3] = {};
  double bestSum = -1;
  do
  {
    const double sum = std::abs(ways(1, order[0])) + std::abs(ways(2, order[1])) + std::abs(ways(3, order[2]));
    if (sum > bestSum + kNothing)
    {
      bestSum = sum;
      std::copy_n(order, 3, best);
    }
  } while (std::next_permutation(order, order + 3));
  Principal principal;
  for (int i = 0; i < 3; ++i)
  {
    principal.moments[i] = solver.Value(best[i]);
    principal.axes[i] = gp_Dir(ways(1, best[i]), ways(2, best[i]), ways(3, best[i]));
    if (ways(i + 1, best[i]) < 0)
      principal.axes[i].Reverse();
  }
  if (principal.axes[0].Crossed(principal.axes[1]).Dot(principal.axes[2]) < 0)
    principal.axes[2].Reverse();
  return principal;
}

template<class Node>
std::optional<Mass> measured(const char* operation, const Node* node)
{
  return readGuarded<std::optional<Mass>>(node, operation, [](const TopoDS_Shape& shape) { return massOf({shape}); });
}

bool comesInto(const PointClassifier& other, const TopoDS_Shape& body)
{
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (other.classify(BRep_Tool::Pnt(TopoDS::Vertex(vertex))) == TopAbs_IN)
      return true;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const std::optional<FacePoint> inner = innerPoint(TopoDS::Face(face)))
      if (other.classify(inner->point) == TopAbs_IN)
        return true;
  return false;
}

// True if two solids have a common volume, or if one body lies partly inside the other. Bodies that only touch do not count. Throws
// if the engine cannot intersect them.
bool shareSpace(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  if (boxOf(one).IsOut(boxOf(other)))
    return false;
  const PointClassifier inOne(one), inOther(other);
  if (comesInto(inOther, one) || comesInto(inOne, other))
    return true;

  const Outcome common = combine(Combine::intersect, one, other);
  if (common.status != Velt::Ok)
    throw std::runtime_error(common.why);
  if (kindOf(one) == BodyKind::solid && kindOf(other) == BodyKind::solid)
    return hasEntities(common.shape, TopAbs_SOLID);
  return comesInto(inOne, common.shape) || comesInto(inOther, common.shape);
}

}   // namespace

namespace VxModeler {
namespace Analyze {

bool boundingBox(const BODY* entity, VxGeBoundBlock3d& block, bool, const VxGeMatrix3d* frame)
{
  const Body* body = asBody(entity);
  if (!body)
    return false;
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
  std::vector<TopoDS_Shape> shapes;
  for (size_t i = 0; i < count; ++i)
    if (const Body* body = asBody(bodies[i]))
      shapes.push_back(body->shape);
    else
      return false;
  const auto found = guardedOptional<std::pair<Mass, Principal>>("massProps", [&] {
    const Mass mass = massOf(shapes);
    return std::pair(mass, principalOf(mass));
  });
  if (!found || found->first.amount() == 0)
    return false;

  const auto& [mass, principal] = *found;
  area = mass.area;
  volume = mass.volume;
  centroid = fromGp(mass.centre);
  const gp_Mat second = mass.second + product(mass.centre.XYZ(), mass.centre.XYZ()) * mass.amount();
  moments = {second(2, 2) + second(3, 3), second(1, 1) + second(3, 3), second(1, 1) + second(2, 2)};
  products = {second(1, 2), second(1, 3), second(2, 3)};
  principalMoments = {principal.moments[0], principal.moments[1], principal.moments[2]};
  for (int i = 0; i < 3; ++i)
    principalAxes[i] = fromGp(principal.axes[i]);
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
  const double sum = guarded("length", -1.0, [&] {
    double all = 0;
    for (const Edge* edge : body->edges)
      if (edge->uses.size() == 1 || !edge->uses[0]->loop)
        integrate(edge->shape, [&](const gp_Pnt&, double weight) { all += weight; });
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

bool interferesWith(const BODY* one, const BODY* other, void*, bool)
{
  const Body *first = asBody(one), *second = asBody(other);
  return first && second && guarded("interferesWith", false, [&] { return shareSpace(first->shape, second->shape); });
}

}   // namespace Analyze

namespace Topo {

double VxKelBody::getVolume(double) const
{
  const std::optional<Mass> mass = measured("getVolume", asBody(m_entity));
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
  if (body && !body->faces.empty())
    return Topo::VxKelBody(entity).getCentroid(centre, 0) ? Velt::Ok : Velt::KernelFailure;
  if (face)
    return Analyze::centroid(face, centre, 0) ? Velt::Ok : Velt::KernelFailure;
  const TopoDS_Shape shape = shapeOf(entity);
  if (shape.IsNull())
    return Velt::InvalidInput;
  const auto found = guardedOptional<gp_Pnt>("getCentroid", [&] {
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
