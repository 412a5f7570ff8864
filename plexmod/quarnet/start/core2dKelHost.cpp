/*
 * Gives the host access to operations that need the modelling kernel: tests and regions from
 * curves, lookups of faces and edges, and face references held by action parameters. The methods
 * find the modeler geometry behind an entity, call the kernel or the region and naming classes,
 * and mostly report a Velt status. They work on their arguments alone and share no state. Objects
 * they create are handed over through return values or reference parameters.
 */
#include "core2dKelHost.h"

#include "assoc/params/dbAssocFaceActionParam.h"
#include "body/dbImpModelerGeometry.h"
#include "body/partKinds.h"
#include "convert/kernelCurves.h"
#include "convert/wireBodies.h"
#include "dbConvert.h"
#include "dbOpen.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kernelCall.h"
#include "namingKel.h"
#include "region/dbRegion.h"
#include "solhist/nodes/dbShPrimitive.h"
#include "surfaces/dbSurface.h"

using Velt::ErrorStatus;
namespace Naming = PersSubentNaming::KELInterface;

VxDbCore2dKelHost& VxDbCore2dKelHost::instance()
{
  // The object is made at the first call, so it can be used while other static objects are still
  // being initialised.
  static VxDbCore2dKelHost host;
  return host;
}

// --- curves and regions

// A curve that cannot be converted to a wire is reported as not intersecting itself.
bool VxDbCore2dKelHost::isCurveSelfIntersecting(const VxGeCurve3d& curve, VxDbCurve* dbCurve, bool& selfIntersecting)
{
  // Owns just a curve that is converted here. One passed in by the caller stays the caller's and
  // is not deleted.
  std::unique_ptr<VxDbCurve> converted;
  if (!dbCurve && !vxdbConvertGelibCurveToVxDbCurve(&curve, dbCurve))
    converted.reset(dbCurve);
  KelOwner<BODY> wire;
  WireShape shape;
  // The order of the tests matters: the kernel has to be ready before the conversion, and `wire`
  // is filled by the conversion before it is read. A status of zero means success, hence the
  // negation. The answer is in the parameter, as the return value is true in all cases.
  selfIntersecting = dbCurve && kernelReady() && !entityToWireBody(dbCurve, wire, shape) && wire &&
                     VxModeler::CurveUtils::intersectCurveWithSelf(wire.get(), nullptr);
  return true;
}

ErrorStatus VxDbCore2dKelHost::getRegionLoopCurves(VxDbEntity* entity, VxArray<int>& loopsPerFace,
                                                   VxArray<int>& edgesPerLoop, VxArray<int>& edgesPerFace,
                                                   VxArray<void*>& curves)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  // A null entity and an entity without modeler geometry get different errors.
  if (!holder)
    return entity ? Velt::InvalidInput : Velt::NullOutput;
  VxArray<VxDbEntity*> entities;
  const ErrorStatus status = holder->getAllLoopsCurves(loopsPerFace, edgesPerLoop, edgesPerFace, entities);
  // The entities are passed on even if the status is an error, so those already collected are not
  // lost here.
  for (VxDbEntity* one : entities)
    curves.append(one);
  return status;
}

ErrorStatus VxDbCore2dKelHost::createRegionsFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions)
{
  return VxDbRegion::createFromCurves(curves, regions);
}

// Null unless the curve gives exactly one region with an area.
VxDbRegion* VxDbCore2dKelHost::createRegionFromCurve(VxDbEntity* curve)
{
  VxArray<VxDbEntity*> curves;
  VxArray<VxDbRegion*> regions;
  curves.append(curve);
  const ErrorStatus status = VxDbRegion::createFromCurves(curves, regions);
  double area = 0;
  // The number of regions is tested first, because regions[0] exists only then. getArea returns a
  // status, so its negation means that `area` is valid.
  if (!status && regions.length() == 1 && !regions[0]->getArea(area) && area != 0)
    return regions[0];
  // Regions that are not returned still belong to this method. If a curve gives two, both are
  // deleted and the result is null.
  for (VxDbRegion* region : regions)
    delete region;
  return nullptr;
}

ErrorStatus VxDbCore2dKelHost::filletCurves(const VxGeCurve3d* first, double firstParam, const VxGeCurve3d* second,
                                            double secondParam, const VxGeVector3d& normal, double radius,
                                            VxGeCurve3d*& fillet, double& firstParamOut, double& secondParamOut,
                                            bool& splineFallback)
{
  return ErrorStatus(filletTwoCurves(first, firstParam, second, secondParam, normal, radius, fillet, firstParamOut,
                                     secondParamOut, splineFallback));
}

// --- faces and edges

VxDbSubentId VxDbCore2dKelHost::getBoundaryEdgeFace(VxDbEntity* entity, const VxDbSubentId& id)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  const bool isEdge = holder && id.type() == VxDb::kEdgeSubentType;
  // The cast to EDGE relies on the type check above, since kelSubentPtr can return other kinds of
  // kernel entities. An id that is no edge gives null here and kNull as the result.
  const auto* const edge = static_cast<EDGE*>(isEdge ? holder->kelSubentPtr(id) : nullptr);
  return edge && Naming::isEdgeBoundary(edge) ? holder->kelSubentId(Naming::getBoundaryEdgeFace(edge))
                                              : VxDbSubentId::kNull;
}

ErrorStatus VxDbCore2dKelHost::convertKestrinEdgeId(BODY* body, int edgeId, VxDbSubentId& subentId)
{
  return callKernel([&] { return VxModeler::convertKestrinEdgeId(body, edgeId, subentId); });
}

ErrorStatus VxDbCore2dKelHost::convertToKestrinEdgeId(BODY* body, VxDbSubentId subentId, int& edgeId)
{
  return callKernel([&] { return VxModeler::convertToKestrinEdgeId(body, subentId, edgeId); });
}

// --- references, parameters, steps

namespace {

// Returns the face that the reference names on a surface, or the surface's first face if it names none. A reference to
// anything else contains a body with the face.
const FACE* faceOf(const VxDbFaceRef& face, const VxDbEntity* entity)
{
  const BODY* body = face.body();
  if (VxDbSurface::cast(entity))
  {
    VxDbImpModelerGeometry& surface = *VxDbImpModelerGeometry::getImpModelerGeometry(entity);
    // isFace has to come first, as it justifies the cast to FACE. If the id is no face or finds
    // nothing, the surface's first face is used.
    if (const ENTITY* const named = isFace(face.subentId()) ? surface.kelSubentPtr(face.subentId()) : nullptr)
      return static_cast<const FACE*>(named);
    body = VxDbKelBodyLockGuard(surface).body();
  }
  VxArray<FACE*> faces;
  // A missing body, a failed query and a body without faces all end in null, which the caller
  // reports as InvalidInput.
  return !body || VxModeler::Query::getAllFaces(body, faces, false) || faces.isEmpty() ? nullptr : faces[0];
}

}   // namespace

ErrorStatus VxDbCore2dKelHost::getFaceNormalAtPoint(const VxGePoint3d& point, const VxDbFaceRef& face,
                                                    VxGeVector3d& normal, VxGePoint3d& pointOnFace)
{
  // Set before anything can fail. For a region it also stays the final value, so the point comes
  // back as it was given.
  pointOnFace = point;
  if (face.isEmpty())
    return Velt::InvalidInput;
  const VxDbObjectPointer<VxDbEntity> entity(face.entity().leafId());
  // A region is flat, so its one normal holds for whichever point is asked about.
  if (const VxDbRegion* const region = VxDbRegion::cast(entity.object()))
    return region->getNormal(normal);
  const FACE* const found = faceOf(face, entity.object());
  if (!found || !VxModeler::Topo::VxKelFace(found).evalNormalAtPoint(point, normal, &pointOnFace))
    return Velt::InvalidInput;
  normal.normalize();
  return Velt::Ok;
}

// Creates only the parameter. setGeomRefOnActionParam puts the reference into it.
ErrorStatus VxDbCore2dKelHost::createActionParamForGeomRef(const VxDbGeomRef* ref, VxDbAssocActionParam*& param)
{
  // `param` is set to null for other references, so the caller is not left with an old pointer.
  param = VxDbFaceRef::cast(ref) ? new VxDbAssocFaceActionParam : nullptr;
  return param ? Velt::Ok : Velt::InvalidInput;
}

// `ref` is null if the parameter refers to no face or to several.
ErrorStatus VxDbCore2dKelHost::getGeomRefFromActionParam(VxDbAssocActionParam* param, VxDbGeomRef*& ref)
{
  ref = nullptr;
  const auto* const face = vxrxCast<VxDbAssocFaceActionParam>(param);
  if (!face)
    return Velt::InvalidInput;
  VxArray<VxDbFaceRef> faces;
  face->getFaceRef(faces);
  // With two faces the result is Ok while `ref` stays null, so callers have to test `ref` as well
  // as the status. The new reference is not kept here, and the caller has to delete it.
  if (faces.length() == 1)
    ref = new VxDbFaceRef(faces[0]);
  return Velt::Ok;
}

ErrorStatus VxDbCore2dKelHost::setGeomRefOnActionParam(VxDbAssocActionParam* param, const VxDbGeomRef* ref)
{
  auto* const known = vxrxCast<VxDbAssocFaceActionParam>(param);
  const auto* const face = VxDbFaceRef::cast(ref);
  return known && face ? known->setFaceRef(*face, true, false, 0) : Velt::InvalidInput;
}

ErrorStatus VxDbCore2dKelHost::setPrimitiveNodeMaterialId(VxDbObjectId primitive, VxDbObjectId material)
{
  // The static_cast below depends on the class passed to the guard here. The status has to be
  // checked before the object is used.
  const VxDbObjectOpenGuard opened(primitive, VxDb::kForWrite, VxDbShPrimitive::desc(), true);
  return opened.status() ? opened.status()
                         : static_cast<VxDbShPrimitive*>(opened.object())->setNodeMaterialId(material);
}
