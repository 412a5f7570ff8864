/*
 * Answers geometric questions about faces, edges and whole bodies by handing them to the kernel
 * and translating its answer for the caller. Kernel work goes through callKernel or follows a test
 * of modelerIsLoaded. Where the kernel reports a bool and the caller expects a status, statusOf
 * translates it; other results are passed on as they come. Velt::Ok is zero, so a status used as a
 * condition means failure. Edge functions that take an ENTITY first turn it into a VxKelEdge with
 * edgeOf. No state is kept between calls.
 */
#include "gatewayGeometry.h"

#include "dbConvert.h"
#include "dbServices.h"
#include "geEntities.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernelCall.h"

namespace VxApp = VxModeler::VxApp;
namespace Geom = VxModeler::Geom;
using namespace VxModeler::Topo;

namespace VxDbKel {
namespace {

// Lets the functions below treat a plain edge and a body with a single edge alike. It uses the
// kernel itself, so call it only inside callKernel or after modelerIsLoaded has been tested.
VxKelEdge edgeOf(const ENTITY* entity)
{
  return VxKelEdge(VxModeler::KelUtils::edgeFromEntity(entity, false));
}

// Runs `ask` with a typed list and copies the edges to the untyped one only on success. The
// caller's list is emptied first, so after a failure it holds nothing, not even results of an
// earlier call. Each void* was an EDGE* and must be cast back to exactly that type.
template<class Ask>
ES curvesFrom(Ask ask, VxArray<void*>& curves)
{
  curves.removeAll();
  std::vector<EDGE*> edges;
  const ES status = callKernel([&] { return ask(edges); });
  if (!status)
    for (EDGE* edge : edges)
      curves.append(edge);
  return status;
}

}   // namespace

// May be asked before the kernel is loaded; the host's kernelResolution then takes the place of
// the kernel's own value.
double resabs()
{
  return modelerIsLoaded() ? VxModeler::Query::resabs() : hostServicesGlobals()->kernelResolution;
}

// --- faces

ES surfaceGetParamRange(const FACE* face, VxGeInterval& u, VxGeInterval& v)
{
  return callKernel([&] { return VxApp::surfaceGetParamRange(face, u, v); });
}

ES surfaceGetParameter(const FACE* face, const VxGePoint3d& point, double& u, double& v)
{
  return statusOf(callKernel([&] { return VxKelFace(face).paramOf(point, u, v); }), Velt::InvalidInput);
}

ES surfaceEvaluatePoint(const FACE* face, double u, double v, VxGePoint3d& point)
{
  // The kernel's evaluate returns a number in which -1 means failure, so 0 counts as success. The
  // comparison stands inside the lambda to make the result a bool that statusOf can translate.
  return statusOf(callKernel([&] { return VxKelFace(face).evaluate(u, v, point) != -1; }), Velt::InvalidInput);
}

ES surfaceGetNormal(const FACE* face, double u, double v, VxGeVector3d& normal)
{
  return statusOf(callKernel([&] { return VxKelFace(face).evalNormal(u, v, normal); }), Velt::InvalidInput);
}

ES getFaceUVCenter(const FACE* face, VxGePoint3d& point, VxGeVector3d& normal)
{
  // The steps build on each other and the first failure ends the function: degenerate test,
  // parameter range, point, normal. If only the normal fails, the result is KernelFailure although
  // `point` has already been written.
  if (callKernel([&] { return VxKelFace(face).isDegenerate(); }))
    return Velt::InvalidInput;
  VxGeInterval u, v;
  if (const ES status = surfaceGetParamRange(face, u, v))
    return status;
  // The middle of the parameter ranges, not the centroid of the face. With u from 0 to 10 and v
  // from -2 to 4, the face is evaluated at u = 5 and v = 1. On a face with holes this point may
  // lie in a hole.
  const double uMiddle = (u.lowerBound() + u.upperBound()) / 2, vMiddle = (v.lowerBound() + v.upperBound()) / 2;
  if (const ES status = surfaceEvaluatePoint(face, uMiddle, vMiddle, point))
    return status;
  return surfaceGetNormal(face, uMiddle, vMiddle, normal) ? Velt::KernelFailure : Velt::Ok;
}

bool isPlanarFace(const FACE* face, VxGeVector3d* normal, VxGePoint3d* point)
{
  return callKernel([&] { return VxKelFace(face).isPlanar(point, normal); });
}

bool getNormalAtPoint(const FACE* face, const VxGePoint3d& point, VxGeVector3d& normal, VxGePoint3d* foot)
{
  return callKernel([&] { return VxKelFace(face).evalNormalAtPoint(point, normal, foot); });
}

bool getAdjacentFaceNormal(const EDGE* edge, VxGeVector3d& first, VxGeVector3d& second)
{
  if (!edge || !modelerIsLoaded())
    return false;
  // Both are reset because the result is true even if neither face is planar; the caller has to
  // look at the vectors to learn what was found. Only the first two faces of the edge are
  // examined.
  first = second = VxGeVector3d::kIdentity;
  const std::vector<VxKelFace> faces = VxKelEdge(edge).getFaces(true);
  const bool firstIsPlanar = !faces.empty() && faces[0].getPlanarFaceNormal(first);
  // If the first face is not planar, the normal of the second goes to `first`, so a single normal
  // has a fixed place. For a plane next to a cylinder, `first` is the plane's normal whichever
  // face the kernel lists first.
  if (faces.size() > 1)
    faces[1].getPlanarFaceNormal(firstIsPlanar ? second : first);
  return true;
}

ES getFaceHelpPoint(const BODY* body, VxGePoint3d& point, FACE*& face)
{
  return statusOf(callKernel([&] { return Geom::getFaceHelpPoint(body, point, face); }), Velt::InvalidInput);
}

ES getIsoCurvesAtU(const FACE* face, double u, VxArray<void*>& curves)
{
  return curvesFrom([&](std::vector<EDGE*>& edges) { return VxApp::getIsoCurvesAtU(face, u, edges); }, curves);
}

ES getIsoCurvesAtV(const FACE* face, double v, VxArray<void*>& curves)
{
  return curvesFrom([&](std::vector<EDGE*>& edges) { return VxApp::getIsoCurvesAtV(face, v, edges); }, curves);
}

ES getIsoLinesAtUV(int uCount, int vCount, const FACE* face, std::vector<EDGE*>& lines)
{
  // The kernel fills a local list that replaces the caller's only on success. After a failure
  // `lines` is therefore unchanged, unlike the lists of the two functions above.
  std::vector<EDGE*> edges;
  const ES status = callKernel([&] { return VxApp::getIsoLinesAtUV(uCount, vCount, face, edges); });
  if (!status)
    lines = std::move(edges);
  return status;
}

// --- edges

VxGePoint3d getStart(const ENTITY* entity, VxGeVector3d* tangent, VxGeVector3d* curvature)
{
  return callKernel([&] {
    const VxKelEdge edge = edgeOf(entity);
    // The curvature comes from the same call as the tangent. With a null `tangent` it is not
    // written, even if `curvature` is given.
    if (tangent)
      *tangent = edge.getStartTangent(false, curvature);
    return edge.getStartPoint(false);
  });
}

VxGePoint3d getEnd(const ENTITY* entity, VxGeVector3d* tangent, VxGeVector3d* curvature)
{
  return callKernel([&] {
    const VxKelEdge edge = edgeOf(entity);
    if (tangent)
      *tangent = edge.getEndTangent(false, curvature);
    return edge.getEndPoint(false);
  });
}

void getCurveParams(const ENTITY* entity, double& start, double& end)
{
  // Zeroed first, so that the caller reads the range 0 to 0 and not stale numbers if the kernel
  // does not run.
  start = end = 0;
  callKernel([&] { edgeOf(entity).getParamRange(start, end); });
}

int evaluate(const ENTITY* entity, double t, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives, size_t count)
{
  // Failure has to come back as -1 here, the value for a parameter outside the edge, hence the
  // explicit test. A caller cannot tell the two cases apart.
  return modelerIsLoaded() ? edgeOf(entity).evaluate(t, point, derivatives, count) : -1;
}

bool paramOf(const ENTITY* entity, const VxGePoint3d& point, double& t, double tolerance)
{
  return callKernel([&] { return edgeOf(entity).paramOf(point, t, tolerance); });
}

bool getClosestPoint(const ENTITY* entity, const VxGePoint3d& point, VxGePoint3d& closest, double& t, bool flag1,
                     bool flag2)
{
  return callKernel([&] { return edgeOf(entity).getPerpPoint(point, closest, t, flag1, flag2); });
}

ES getClosestPointOnEdge(const VxGePoint3d& point, const EDGE* edge, VxGePoint3d& closest, double& t)
{
  return statusOf(callKernel([&] { return Geom::getClosestPointOnEdge(point, edge, closest, t); }), Velt::InvalidInput);
}

// This function and the next pass resabs() as tolerance, so the caller has no say in it. The
// return value is the kernel's number and not an error status.
int intersectEdgeEdge(const EDGE& first, const EDGE& second, CurveIntxnPtList& points)
{
  return callKernel([&] { return Geom::intersectEdgeEdge(first, second, points, resabs()); });
}

int intersectEdgeCurve(const EDGE* edge, const VxGeCurve3d& curve, CurveIntxnPtList& points)
{
  return callKernel([&] { return Geom::intersectEdgeCurve(edge, curve, points, resabs()); });
}

// --- any entity

ES getSamplePointAboutEntity(const ENTITY* entity, VxGePoint3d& point)
{
  return callKernel([&] { return VxApp::getSamplePointAboutEntity(entity, point); });
}

ES getGripPoints(const BODY* body, VxArray<VxGePoint3d>& points, VxArray<int>& snapModes)
{
  return callKernel([&] { return VxApp::getGripPoints(body, points, snapModes); });
}

ES getCentroid(const ENTITY* entity, VxGePoint3d& centroid)
{
  return callKernel([&] { return VxApp::getCentroid(entity, centroid); });
}

ES pointToEntityDistance(const ENTITY& entity, const VxGePoint3d& point, double& distance, VxGePoint3d& closest)
{
  return statusOf(callKernel([&] { return Geom::distance(entity, point, distance, closest); }));
}

ES entityRayTest(const VxGePoint3d& origin, const VxGeVector3d& direction, double radius, ENTITY* entity,
                 std::vector<ENTITY*>& hits, std::vector<double>& params)
{
  return callKernel([&] { return VxModeler::Analyze::entityRayTest(origin, direction, radius, entity, hits, params); });
}

ES getBodyExtents(const BODY* body, VxDbExtents& extents, bool inUcs, bool tight)
{
  if (!body)
    return Velt::NullBody;
  return callKernel([&] {
    // The kernel receives the matrix only if `inUcs` is set; a null pointer leaves the box in
    // world coordinates. With the matrix the block is already in user coordinates and must not be
    // transformed again.
    const VxGeMatrix3d toUcs = inUcs ? getWcsToUcsMatrix() : VxGeMatrix3d::kIdentity;
    VxGeBoundBlock3d block;
    if (!VxModeler::Analyze::boundingBox(body, block, tight, inUcs ? &toUcs : nullptr))
      return Velt::KernelFailure;
    // Reached only with a valid box, so `extents` keeps its old value on failure.
    VxGePoint3d low, high;
    block.getMinMaxPoints(low, high);
    extents.set(low, high);
    return Velt::Ok;
  });
}

ES getBodyExtents(const BODY* body, VxDbExtents& extents, bool inUcs)
{
  // With `inUcs` the answer is settled and the kernel is not asked about rotation. An unrotated
  // body in world coordinates gives false, and the box need not be tight.
  const bool tight = inUcs || callKernel([&] { return VxModeler::Query::hasRotation(body); });
  return getBodyExtents(body, extents, inUcs, tight);
}

}   // namespace VxDbKel
