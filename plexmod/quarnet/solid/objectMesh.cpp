/*
 * Makes meshes from the kernel bodies of modeler objects, which stay locked while they are divided
 * into facets. A polyline has no such body, so a temporary region, or a solid extruded from it, is
 * meshed in its place. The forms with fewer outputs call the full one and delete the data that
 * their callers do not receive.
 */
#include "objectMesh.h"

#include "bodyKinds.h"
#include "db3dSolid.h"
#include "dbImp3dSolid.h"
#include "dbPolyline.h"
#include "giData.h"
#include "hostHelpers.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"

using Velt::ErrorStatus;
using VxModeler::Facet::Settings;

ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const Settings& settings, VxArray<VxGePoint3d>& points,
                                 VxArray<int>& faceList, VxGiFaceData*& faceData, VxGiEdgeData*& edgeData,
                                 VxGiVertexData*& vertexData)
{
  if (!object)
    return Velt::NoObject;
  const BodyKind kind = bodyKindOf(object);
  // Objects of the kind Body are refused as well, although they are recognized.
  if (kind == BodyKind::None || kind == BodyKind::Body)
    return Velt::WrongClass;
  VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  if (!imp)
    return Velt::NoObject;
  if (!kernelReady())
    return Velt::KernelFailure;
  // Held until the return, because the facets are read from the locked body.
  const VxDbKelBodyLockGuard lock(*imp);
  return VxModeler::Facet::getBodyFacets(lock.body(), ownOrWorkingDatabase(imp), settings, points, faceList, faceData,
                                         edgeData, vertexData);
}

ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const Settings& settings, VxArray<VxGePoint3d>& points,
                                 VxArray<int>& faceList)
{
  // Must start as null: the full form can return before it sets them, and deleting null does
  // nothing.
  VxGiFaceData* faceData = nullptr;
  VxGiEdgeData* edgeData = nullptr;
  VxGiVertexData* vertexData = nullptr;
  const ErrorStatus status = vxsdGetKelObjectMesh(object, settings, points, faceList, faceData, edgeData, vertexData);
  delete faceData;
  delete edgeData;
  delete vertexData;
  return status;
}

ErrorStatus vxsdGetPolylineMesh(const VxDbObject* object, const Settings& settings, VxArray<VxGePoint3d>& points,
                                VxArray<int>& faceList)
{
  if (!object)
    return Velt::NoObject;
  const VxDbPolyline* const polyline = VxDbPolyline::cast(object);
  if (!polyline)
    return Velt::WrongClass;
  std::unique_ptr<VxDbRegion> region;
  if (const ErrorStatus status = createRegionFromCurve(*polyline, region); status || !region)
    return status;
  const double thickness = polyline->thickness();
  // Written this way round so that zero, negative and NaN thicknesses all lead to the flat mesh.
  if (!(thickness > 0.0))
    return vxsdGetKelObjectMesh(region.get(), settings, points, faceList);
  VxDb3dSolid solid;
  const ErrorStatus extruded = solid.extrude(region.get(), thickness, 0.0);
  return extruded ? extruded : vxsdGetKelObjectMesh(&solid, settings, points, faceList);
}

ErrorStatus vxdbGetObjectMesh(const VxDbObject* object, const MeshFaceterSettings* given, VxArray<VxGePoint3d>& points,
                              VxArray<int>& faceList, VxGiFaceData*& faceData)
{
  const MeshFaceterSettings from = given ? *given : MeshFaceterSettings();
  // The values are matched by position, and `kind` comes first here but last in
  // MeshFaceterSettings. A change to the members of Settings must be followed here.
  const Settings settings{from.kind, from.chord, from.angleDeg, from.maxEdge, from.aspect, from.limit};
  // faceData is not touched on this way, so a caller that deletes it later must have set it to
  // null.
  if (VxDbPolyline::cast(object))
    return vxsdGetPolylineMesh(object, settings, points, faceList);
  VxGiEdgeData* edgeData = nullptr;
  VxGiVertexData* vertexData = nullptr;
  const ErrorStatus status = vxsdGetKelObjectMesh(object, settings, points, faceList, faceData, edgeData, vertexData);
  delete edgeData;
  delete vertexData;
  return status;
}
