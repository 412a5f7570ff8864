// Everything the module registers while the host maps it, in one place because the order matters: classes are made
// in the order of the table, extensions in the order of the queue. No class exists yet when this runs, so functions
// travel instead.

#include "assoc/actions/dbAssocBlendSurfaceActionBody.h"
#include "assoc/actions/dbAssocBoolOperActionBody.h"
#include "assoc/actions/dbAssocCloneAndPositionEntityActionBody.h"
#include "assoc/actions/dbAssocEdgeChamferActionBody.h"
#include "assoc/actions/dbAssocEdgeFilletActionBody.h"
#include "assoc/actions/dbAssocExtendSurfaceActionBody.h"
#include "assoc/actions/dbAssocExtrudedSurfaceActionBody.h"
#include "assoc/actions/dbAssocFilletSurfaceActionBody.h"
#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assoc/actions/dbAssocLoftedSurfaceActionBody.h"
#include "assoc/actions/dbAssocNetworkSurfaceActionBody.h"
#include "assoc/actions/dbAssocOffsetSurfaceActionBody.h"
#include "assoc/actions/dbAssocPatchSurfaceActionBody.h"
#include "assoc/actions/dbAssocPlaneSurfaceActionBody.h"
#include "assoc/actions/dbAssocPositionEntityActionBody.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/actions/dbAssocRevolvedSurfaceActionBody.h"
#include "assoc/actions/dbAssocSweptSurfaceActionBody.h"
#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "assoc/actions/offsetSurfaceGrips.h"
#include "assoc/params/dbAssocCoordSystemActionParam.h"
#include "assoc/params/dbAssocFaceActionParam.h"
#include "assoc/params/dbAssocKelBodyActionParam.h"
#include "assoc/params/dbAssocTrimmingBodyActionParam.h"
#include "assoc/params/dbAssocTrimmingPathActionParam.h"
#include "assoc/surfaceActionExtensions.h"
#include "assoc/surfaceToolsProvider.h"
#include "assoc/surfaceValueProviders.h"
#include "assocParams.h"
#include "body/booleanExtensions.h"
#include "body/dbBody.h"
#include "body/dbEmbeddedKELEntPropsPE.h"
#include "body/modelerEntityCachePE.h"
#include "classRegistry.h"
#include "cursor/dynamicUcs.h"
#include "dbBlockReference.h"
#include "entryPoint.h"
#include "grips/solidGripData.h"
#include "helix/dbHelix.h"
#include "helix/gripHelixAppData.h"
#include "mesh/dbSubDMesh.h"
#include "mesh/subDMeshExtensions.h"
#include "mesh/subDMeshSubentGrip.h"
#include "moduleClass.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerPE.h"
#include "naming/dbPersSubentManager.h"
#include "naming/external/dbAssocExternalPersSubentIdHolder.h"
#include "naming/external/dbAssocExternalPersSubentIdManager.h"
#include "naming/external/dbAssocSubentIdTable.h"
#include "naming/external/externalHolderExtensions.h"
#include "naming/namingExtensions.h"
#include "naming/silhouetteEvaluator.h"
#include "properties/arraySubEntity.h"
#include "properties/meshSubEntities.h"
#include "properties/solidSubEntities.h"
#include "properties/subEntityProviders.h"
#include "properties/surfaceSubEntities.h"
#include "region/dbRegion.h"
#include "rxLinker.h"
#include "rxRegistry.h"
#include "section/dbSection.h"
#include "section/dbSectionGripData.h"
#include "section/dbSectionGripMenuContext.h"
#include "section/dbSectionManager.h"
#include "section/dbSectionSettings.h"
#include "section/dbSectionTypeSettings.h"
#include "section/sectionExtensions.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShBoolean.h"
#include "solhist/nodes/dbShBox.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShPyramid.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShSubentDisplay.h"
#include "solhist/nodes/dbShSweep.h"
#include "solhist/nodes/dbShTorus.h"
#include "solhist/nodes/dbShWedge.h"
#include "solid/db3dSolid.h"
#include "solid/db3dSolidSubentXformationPE.h"
#include "solid/solidExtensions.h"
#include "solid/solidGripModes.h"
#include "solid/solidSamples.h"
#include "solid/toolsProviders.h"
#include "surfaces/dbExtrudedSurface.h"
#include "surfaces/dbLoftedSurface.h"
#include "surfaces/dbNurbSurface.h"
#include "surfaces/dbNurbSurfaceCVGrip.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/dbRevolvedSurface.h"
#include "surfaces/dbSweptSurface.h"
#include "surfaces/profileGrips.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/dbRevolveProfileData.h"
#include "surfaces/profiles/dbSweepProfileData.h"
#include "surfaces/surfaceExtensions.h"

#include <cwchar>

namespace {

struct ClassRow
{
  const wchar_t* name;
  ClassInitializer initializer = nullptr;   // null keeps the place of a class that the module does not have
  const wchar_t* parent = nullptr;
  int proxyFlags = 0;
  VxRxCreateFn create = nullptr;
  const wchar_t* dxfName = nullptr;
  const wchar_t* application = nullptr;
  int dwgVersion = 0;   // 0: not filed, the host keeps no versions of it
  int maintVersion = 0;
  int localizedName = 0;   // number of a host text
  VxRxMakeMembersFn makeMembers = nullptr;
};

template<class T>
VxRxObject* newObject()
{
  return new T;
}

// In registration order. A parent may come after its children.
const ClassRow classRows[] = {
  {L"VxDbSectionTypeSettings", VxDbSectionTypeSettings::rxInit, L"VxRxObject", 0, newObject<VxDbSectionTypeSettings>,
   L"SECTIONSETTINGSOBJECT", L"Plexmod Classes", 26, 0, 0, VxDbSectionTypeSettings::makeMembers},
  {L"VxDbHelix", VxDbHelix::rxInit, L"VxDbSpline", 4095, newObject<VxDbHelix>, L"HELIX", L"Plexmod Classes", 26, 0, 568,
   VxDbHelix::makeMembers},
  {L"VxDbAssocExtendSurfaceActionBody", VxDbAssocExtendSurfaceActionBody::rxInit,
   L"VxDbAssocPathBasedSurfaceActionBody", 1025, newObject<VxDbAssocExtendSurfaceActionBody>,
   L"VXDBASSOCEXTENDSURFACEACTIONBODY", L"Plexmod Classes", 33, 427, 0, VxDbAssocExtendSurfaceActionBody::makeMembers},
  {L"VxDbAssocOffsetSurfaceActionBody", VxDbAssocOffsetSurfaceActionBody::rxInit, L"VxDbAssocSurfaceActionBody", 1025,
   newObject<VxDbAssocOffsetSurfaceActionBody>, L"VXDBASSOCOFFSETSURFACEACTIONBODY", L"Plexmod Classes", 33, 427, 0,
   VxDbAssocOffsetSurfaceActionBody::makeMembers},
  {L"VxDbAssocFilletSurfaceActionBody", VxDbAssocFilletSurfaceActionBody::rxInit, L"VxDbAssocSurfaceActionBody", 1025,
   newObject<VxDbAssocFilletSurfaceActionBody>, L"VXDBASSOCFILLETSURFACEACTIONBODY", L"Plexmod Classes", 33, 427, 0,
   VxDbAssocFilletSurfaceActionBody::makeMembers},
  {L"VxDbNurbSurface", VxDbNurbSurface::rxInit, L"VxDbSurface", 0, newObject<VxDbNurbSurface>, L"NURBSURFACE",
   L"Plexmod Classes", 29, 0, 675, VxDbNurbSurface::makeMembers},
  {L"VxDbAssocPatchSurfaceActionBody", VxDbAssocPatchSurfaceActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocPatchSurfaceActionBody>, L"VXDBASSOCPATCHSURFACEACTIONBODY", L"Plexmod Classes", 33, 427, 0,
   VxDbAssocPatchSurfaceActionBody::makeMembers},
  {L"VxDbRevolvedSurface", VxDbRevolvedSurface::rxInit, L"VxDbSurface", 0, newObject<VxDbRevolvedSurface>,
   L"REVOLVEDSURFACE", L"Plexmod Classes", 26, 0, 677, VxDbRevolvedSurface::makeMembers},
  {L"VxDbShRevolve", VxDbShRevolve::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShRevolve>, L"VXSH_REVOLVE_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShRevolve::makeMembers},
  {L"VxDbShSweep", VxDbShSweep::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShSweep>, L"VXSH_SWEEP_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShSweep::makeMembers},
  {L"VxDbSectionGripMenuContext", VxDbSectionGripMenuContext::rxInit, L"VxDbGripMenuContext", 0, nullptr, nullptr,
   nullptr, 0, 0, 0, VxDbSectionGripMenuContext::makeMembers},
  {L"VxDbGeneralSubEntity", VxDbGeneralSubEntity::rxInit, L"VxDbSubEntity", 0, nullptr, nullptr, nullptr, 0, 0, 0,
   VxDbGeneralSubEntity::makeMembers},
  {L"VxDbSubDMeshVertexSubEntity", VxDbSubDMeshVertexSubEntity::rxInit, L"VxDbSubDMeshSubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 761, VxDbSubDMeshVertexSubEntity::makeMembers},
  {L"VxDbSurfaceFaceSubEntity", VxDbSurfaceFaceSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0,
   newObject<VxDbSurfaceFaceSubEntity>, L"SURFACE_FACE_CLASS", L"Plexmod Classes", 33, 427, 800,
   VxDbSurfaceFaceSubEntity::makeMembers},
  {L"VxDbShExtrusion", VxDbShExtrusion::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShExtrusion>,
   L"VXSH_EXTRUSION_CLASS", L"Plexmod Classes", 26, 0, 0, VxDbShExtrusion::makeMembers},
  {L"VxDbShCylinder", VxDbShCylinder::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShCylinder>,
   L"VXSH_CYLINDER_CLASS", L"Plexmod Classes", 26, 0, 0, VxDbShCylinder::makeMembers},
  {L"VxDbExtrudedSurface", VxDbExtrudedSurface::rxInit, L"VxDbSurface", 0, newObject<VxDbExtrudedSurface>,
   L"EXTRUDEDSURFACE", L"Plexmod Classes", 26, 0, 673, VxDbExtrudedSurface::makeMembers},
  {L"VxDbSweptSurface", VxDbSweptSurface::rxInit, L"VxDbSurface", 0, newObject<VxDbSweptSurface>, L"SWEPTSURFACE",
   L"Plexmod Classes", 26, 0, 678, VxDbSweptSurface::makeMembers},
  {L"VxDbShTorus", VxDbShTorus::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShTorus>, L"VXSH_TORUS_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShTorus::makeMembers},
  {L"VxDbShSphere", VxDbShSphere::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShSphere>, L"VXSH_SPHERE_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShSphere::makeMembers},
  {L"VxDbShCone", VxDbShCone::rxInit, L"VxDbShCylinder", 1153, newObject<VxDbShCone>, L"VXSH_CONE_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShCone::makeMembers},
  {L"VxDbModelerGeometrySubEntity", VxDbModelerGeometrySubEntity::rxInit, L"VxDbSubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 0, VxDbModelerGeometrySubEntity::makeMembers},
  {L"VxDb3dSolidFaceSubEntity", VxDb3dSolidFaceSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 660, VxDb3dSolidFaceSubEntity::makeMembers},
  {L"VxDb3dSolidEdgeSubEntity", VxDb3dSolidEdgeSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 661},
  {L"VxDb3dSolidVertexSubEntity", VxDb3dSolidVertexSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr,
   nullptr, nullptr, 0, 0, 662},
  {L"VxDb3dSolidHistoryNodeSubEntity", VxDb3dSolidHistoryNodeSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0,
   nullptr, nullptr, nullptr, 0, 0, 0, VxDb3dSolidHistoryNodeSubEntity::makeMembers},
  {L"VxDbSubDMeshSubEntity", VxDbSubDMeshSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 0, VxDbSubDMeshSubEntity::makeMembers},
  {L"VxDbSubDMeshFaceSubEntity", VxDbSubDMeshFaceSubEntity::rxInit, L"VxDbSubDMeshSubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 759, VxDbSubDMeshFaceSubEntity::makeMembers},
  {L"VxDbSubDMeshEdgeSubEntity", VxDbSubDMeshEdgeSubEntity::rxInit, L"VxDbSubDMeshSubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 760},
  {L"VxDbSurfaceEdgeSubEntity", VxDbSurfaceEdgeSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr, nullptr,
   nullptr, 0, 0, 801},
  {L"VxDbSurfaceVertexSubEntity", VxDbSurfaceVertexSubEntity::rxInit, L"VxDbModelerGeometrySubEntity", 0, nullptr,
   nullptr, nullptr, 0, 0, 802},
  {L"VxDbArraySubEntity", VxDbArraySubEntity::rxInit, L"VxDbGeneralSubEntity", 0, nullptr, nullptr, nullptr, 0, 0, 1221,
   VxDbArraySubEntity::makeMembers},
  {L"VxDbSection", VxDbSection::rxInit, L"VxDbEntity", 1025, newObject<VxDbSection>, L"SECTIONOBJECT",
   L"Plexmod Classes", 26, 0, 547, VxDbSection::makeMembers},
  {L"VxDbShChamfer", VxDbShChamfer::rxInit, L"VxDbShHistoryNode", 1153, newObject<VxDbShChamfer>, L"VXSH_CHAMFER_CLASS",
   L"Plexmod Classes", 25, 55, 0, VxDbShChamfer::makeMembers},
  {L"VxDbShFillet", VxDbShFillet::rxInit, L"VxDbShHistoryNode", 1153, newObject<VxDbShFillet>, L"VXSH_FILLET_CLASS",
   L"Plexmod Classes", 25, 55, 0, VxDbShFillet::makeMembers},
  {L"VxDbSubDMesh", VxDbSubDMesh::rxInit, L"VxDbEntity", 0, newObject<VxDbSubDMesh>, L"MESH", L"Plexmod Classes", 29, 0,
   758, VxDbSubDMesh::makeMembers},
  {L"VxDbShLoft", VxDbShLoft::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShLoft>, L"VXSH_LOFT_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShLoft::makeMembers},
  {L"VxDbShWedge", VxDbShWedge::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShWedge>, L"VXSH_WEDGE_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShWedge::makeMembers},
  {L"VxDbShPyramid", VxDbShPyramid::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShPyramid>, L"VXSH_PYRAMID_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShPyramid::makeMembers},
  {L"VxDbShBox", VxDbShBox::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShBox>, L"VXSH_BOX_CLASS",
   L"Plexmod Classes", 26, 0, 0, VxDbShBox::makeMembers},
  {L"VxDbLoftedSurface", VxDbLoftedSurface::rxInit, L"VxDbSurface", 0, newObject<VxDbLoftedSurface>, L"LOFTEDSURFACE",
   L"Plexmod Classes", 26, 0, 674, VxDbLoftedSurface::makeMembers},
  {L"VxDbSurface", VxDbSurface::rxInit, L"VxDbEntity", 4095, newObject<VxDbSurface>, L"SURFACE", L"Plexmod Classes", 26,
   0, 679, VxDbSurface::makeMembers},
  {L"VxDbPlaneSurface", VxDbPlaneSurface::rxInit, L"VxDbSurface", 4095, newObject<VxDbPlaneSurface>, L"PLANESURFACE",
   L"Plexmod Classes", 26, 0, 676},
  {L"VxDbRegion", VxDbRegion::rxInit, L"VxDbEntity", 0, newObject<VxDbRegion>, L"REGION", L"Plexmod Classes", 19, 0,
   309, VxDbRegion::makeMembers},
  {L"VxDb3dSolid", VxDb3dSolid::rxInit, L"VxDbEntity", 0, newObject<VxDb3dSolid>, L"3DSOLID", L"Plexmod Classes", 19, 0,
   281, VxDb3dSolid::makeMembers},
  {L"VxDbBody", VxDbBody::rxInit, L"VxDbEntity", 0, newObject<VxDbBody>, L"BODY", L"Plexmod Classes", 19, 0, 325,
   VxDbBody::makeMembers},
  {L"BoxAppData", BoxAppData::rxInit, L"ShPrimitiveAppData"},
  {L"HistoryGripAppData"},
  {L"ShPrimitiveAppData", ShPrimitiveAppData::rxInit, L"SolidGripAppData", 0, newObject<ShPrimitiveAppData>},
  {L"ConeAppData", ConeAppData::rxInit, L"ShPrimitiveAppData"},
  {L"TorusAppData", TorusAppData::rxInit, L"ShPrimitiveAppData"},
  {L"PyramidAppData", PyramidAppData::rxInit, L"ShPrimitiveAppData"},
  {L"VxDbAssocKelBasedEntityDragPE", VxDbAssocKelBasedEntityDragPE::rxInit, L"VxDbAssocEntityDragPE", 0,
   newObject<VxDbAssocKelBasedEntityDragPE>},
  {L"VxDbAssocExternalPersSubentIdHolderPE", VxDbAssocExternalPersSubentIdHolderPE::rxInit, L"VxDbAssocPersSubentIdPE",
   0, newObject<VxDbAssocExternalPersSubentIdHolderPE>},
  {L"VxDbSubDMeshSubentGrip", VxDbSubDMeshSubentGrip::rxInit, L"VxRxObject"},
  {L"SubDMeshComputeVolumePE", SubDMeshComputeVolumePE::rxInit, L"VxDbComputeVolumePE"},
  {L"SubDMeshRayIntersectPE", SubDMeshRayIntersectPE::rxInit, L"VxDbRayIntersectPE"},
  {L"OffsetSurfaceAppData", OffsetSurfaceAppData::rxInit, L"ShPrimitiveAppData"},
  {L"VxDb3dSolidSubEntityProvider", VxDb3dSolidSubEntityProvider::rxInit, L"VxDbSubEntityProvider"},
  {L"VxDbSubDMeshSubEntityProvider", VxDbSubDMeshSubEntityProvider::rxInit, L"VxDbSubEntityProvider"},
  {L"VxDbSurfaceSubEntityProvider", VxDbSurfaceSubEntityProvider::rxInit, L"VxDbSubEntityProvider"},
  {L"VxDbBlockReferenceSubEntityProvider", VxDbBlockReferenceSubEntityProvider::rxInit, L"VxDbSubEntityProvider"},
  {L"VxDb3dSolidMultiModesGripPE", VxDb3dSolidMultiModesGripPE::rxInit, L"VxDbMultiModesGripPE", 0,
   newObject<VxDb3dSolidMultiModesGripPE>},
  {L"SolidGripAppData", SolidGripAppData::rxInit, L"VxGripAppData", 0, newObject<SolidGripAppData>},
  {L"VxDb3dSolidMultiModesGizmoPE", VxDb3dSolidMultiModesGizmoPE::rxInit, L"VxDbMultiModesGizmoPE"},
  {L"VxDbEntityDynamicUCSPE", VxDbEntityDynamicUCSPE::rxInit, L"VxDbDynamicUCSPE"},
  {L"VxDb3dSolidDynamicUCSPE", VxDb3dSolidDynamicUCSPE::rxInit, L"VxDbDynamicUCSPE"},
  {L"VxDbSectionGripData", VxDbSectionGripData::rxInit, L"VxRxObject"},
  {L"VxDbAssocExternalPersSubentIdHolderRevisionGuidPE", VxDbAssocExternalPersSubentIdHolderRevisionGuidPE::rxInit,
   L"VxDbRevisionGuidPE", 0, newObject<VxDbAssocExternalPersSubentIdHolderRevisionGuidPE>},
  {L"VxDbKelBasedEntityRevisionGuidPE", VxDbKelBasedEntityRevisionGuidPE::rxInit, L"VxDbRevisionGuidPE"},
  {L"VxDbAssocSubentIdTable", VxDbAssocSubentIdTable::rxInit, L"VxGraph", 0, newObject<VxDbAssocSubentIdTable>},
  {L"VxDbAssocSubentIdTableNamespace::PersIdNode", VxDbAssocSubentIdTable::PersIdNode::rxInit, L"VxGraphNode", 0,
   newObject<VxDbAssocSubentIdTable::PersIdNode>},
  {L"VxDbAssocSubentIdTableNamespace::TransIdNode", VxDbAssocSubentIdTable::TransIdNode::rxInit, L"VxGraphNode", 0,
   newObject<VxDbAssocSubentIdTable::TransIdNode>},
  {L"VxDbAssocGeomDependencyPersSubentManagerPE", VxDbAssocGeomDependencyPersSubentManagerPE::rxInit,
   L"VxDbAssocPersSubentManagerPE"},
  {L"VxDbAssocActionBodyPersSubentManagerPE", VxDbAssocActionBodyPersSubentManagerPE::rxInit,
   L"VxDbAssocPersSubentManagerPE"},
  {L"VxDbAssocActionPersSubentManagerPE", VxDbAssocActionPersSubentManagerPE::rxInit, L"VxDbAssocPersSubentManagerPE"},
  {L"VxDbAssocActionParamPersSubentManagerPE", VxDbAssocActionParamPersSubentManagerPE::rxInit,
   L"VxDbAssocPersSubentManagerPE"},
  {L"VxDbAssocKelBasedEntityPersSubentManagerPE", VxDbAssocKelBasedEntityPersSubentManagerPE::rxInit,
   L"VxDbAssocPersSubentManagerPE"},
  {L"VxDbAssocSolidPersSubentManagerPE", VxDbAssocSolidPersSubentManagerPE::rxInit,
   L"VxDbAssocKelBasedEntityPersSubentManagerPE"},
  {L"VxDbAssocKelBasedEntityEquivalencePE", VxDbAssocKelBasedEntityEquivalencePE::rxInit,
   L"VxDbAssocObjectEquivalencePE"},
  {L"VxDbAssocKelBasedEntityPersSubentIdPE", VxDbAssocKelBasedEntityPersSubentIdPE::rxInit, L"VxDbAssocPersSubentIdPE",
   0, newObject<VxDbAssocKelBasedEntityPersSubentIdPE>},
  {L"VxDbAssocKelBasedEntityPersSubentId", VxDbAssocKelBasedEntityPersSubentId::rxInit, L"VxDbAssocIndexPersSubentId",
   0, newObject<VxDbAssocKelBasedEntityPersSubentId>},
  {L"VxDbAssocKelBasedEntityDependencyPE", VxDbAssocKelBasedEntityDependencyPE::rxInit, L"VxDbAssocDependencyPE", 0,
   newObject<VxDbAssocKelBasedEntityDependencyPE>},
  {L"VxDbSilhouetteEvaluator", VxDbSilhouetteEvaluator::rxInit, L"VxRxObject"},
  {L"VxDbKelSilhouetteEvaluator", VxDbKelSilhouetteEvaluator::rxInit, L"VxDbSilhouetteEvaluator", 0,
   newObject<VxDbKelSilhouetteEvaluator>},
  {L"VxDbAssocCoordSystemActionParam", VxDbAssocCoordSystemActionParam::rxInit, L"VxDbAssocCompoundActionParam", 1025,
   newObject<VxDbAssocCoordSystemActionParam>, L"VXDBASSOCCOORDSYSTEMACTIONPARAM", L"Plexmod Classes", 27, 50},
  {L"VxDbAssocPositionEntityActionBody", VxDbAssocPositionEntityActionBody::rxInit, L"VxDbAssocActionBody", 1025,
   newObject<VxDbAssocPositionEntityActionBody>, L"VXDBASSOCPOSITIONENTITYACTIONBODY", L"Plexmod Classes", 29, 55},
  {L"VxDbAssocCloneAndPositionEntityActionBody", VxDbAssocCloneAndPositionEntityActionBody::rxInit,
   L"VxDbAssocActionBody", 1025, newObject<VxDbAssocCloneAndPositionEntityActionBody>,
   L"VXDBASSOCCLONEANDPOSITIONENTITYACTIONBODY", L"Plexmod Classes", 29, 55},
  {L"VxDbAssocExtrudedSurfaceValueProviderPE", VxDbAssocExtrudedSurfaceValueProviderPE::rxInit,
   L"VxDbAssocObjectPropertyValueProviderPE", 0, newObject<VxDbAssocExtrudedSurfaceValueProviderPE>},
  {L"VxDbAssocRevolvedSurfaceValueProviderPE", VxDbAssocRevolvedSurfaceValueProviderPE::rxInit,
   L"VxDbAssocObjectPropertyValueProviderPE", 0, newObject<VxDbAssocRevolvedSurfaceValueProviderPE>},
  {L"VxDbAssocSweptSurfaceValueProviderPE", VxDbAssocSweptSurfaceValueProviderPE::rxInit,
   L"VxDbAssocObjectPropertyValueProviderPE", 0, newObject<VxDbAssocSweptSurfaceValueProviderPE>},
  {L"VxDbShBrep", VxDbShBrep::rxInit, L"VxDbShPrimitive", 1153, newObject<VxDbShBrep>, L"VXSH_BREP_CLASS",
   L"Plexmod Classes", 26, 0},
  {L"VxDbShHistory", VxDbShHistory::rxInit, L"VxDbObject", 1153, newObject<VxDbShHistory>, L"VXSH_HISTORY_CLASS",
   L"Plexmod Classes", 26, 0},
  {L"VxDbShSubentMaterial", VxDbShSubentMaterial::rxInit, L"VxDbShHistoryNode", 1153, newObject<VxDbShSubentMaterial>,
   L"VXSH_SUBENT_MATERIAL_CLASS", L"Plexmod Classes", 25, 55},
  {L"VxDbShSubentColor", VxDbShSubentColor::rxInit, L"VxDbShHistoryNode", 1153, newObject<VxDbShSubentColor>,
   L"VXSH_SUBENT_COLOR_CLASS", L"Plexmod Classes", 25, 55},
  {L"VxDbShBoolean", VxDbShBoolean::rxInit, L"VxDbShHistoryNode", 1153, newObject<VxDbShBoolean>, L"VXSH_BOOLEAN_CLASS",
   L"Plexmod Classes", 25, 55},
  {L"VxDbInterferencePE", VxDbInterferencePE::rxInit, L"VxRxObject"},
  {L"VxDbUnionPE", VxDbUnionPE::rxInit, L"VxRxObject"},
  {L"VxDbSubtractPE", VxDbSubtractPE::rxInit, L"VxRxObject"},
  {L"VxDbIntersectPE", VxDbIntersectPE::rxInit, L"VxRxObject"},
  {L"VxDbImprintPE", VxDbImprintPE::rxInit, L"VxRxObject"},
  {L"VxDbSlicePE", VxDbSlicePE::rxInit, L"VxRxObject"},
  {L"VxDbSectionPE", VxDbSectionPE::rxInit, L"VxRxObject"},
  {L"VxDbAssocRevolvedSurfaceActionBody", VxDbAssocRevolvedSurfaceActionBody::rxInit,
   L"VxDbAssocPathBasedSurfaceActionBody", 1025, newObject<VxDbAssocRevolvedSurfaceActionBody>,
   L"VXDBASSOCREVOLVEDSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocSweptSurfaceActionBody", VxDbAssocSweptSurfaceActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocSweptSurfaceActionBody>, L"VXDBASSOCSWEPTSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocPathBasedSurfaceActionBody", VxDbAssocPathBasedSurfaceActionBody::rxInit, L"VxDbAssocSurfaceActionBody"},
  {L"VxDb3dProfile", VxDb3dProfile::rxInit, L"VxRxObject", 0, newObject<VxDb3dProfile>},
  {L"VxDbLoftProfile", VxDbLoftProfile::rxInit, L"VxDb3dProfile", 0, newObject<VxDbLoftProfile>},
  {L"VxDbAssocExtrudedSurfaceActionBody", VxDbAssocExtrudedSurfaceActionBody::rxInit,
   L"VxDbAssocPathBasedSurfaceActionBody", 1025, newObject<VxDbAssocExtrudedSurfaceActionBody>,
   L"VXDBASSOCEXTRUDEDSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocSurfaceActionBody", VxDbAssocSurfaceActionBody::rxInit, L"VxDbAssocParamBasedActionBody"},
  {L"VxDbAssocPersSubentManager", VxDbAssocPersSubentManager::rxInit, L"VxDbObject", 1024,
   newObject<VxDbAssocPersSubentManager>, L"VXDBASSOCPERSSUBENTMANAGER", L"Plexmod Classes", 27, 50},
  {L"VxDbShPrimitive", VxDbShPrimitive::rxInit, L"VxDbShHistoryNode"},
  {L"VxDbAssocFaceActionParam", VxDbAssocFaceActionParam::rxInit, L"VxDbAssocActionParam", 1025,
   newObject<VxDbAssocFaceActionParam>, L"VXDBASSOCFACEACTIONPARAM", L"Plexmod Classes", 27, 50},
  {L"VxDbAssocTrimmingBodyActionParam", VxDbAssocTrimmingBodyActionParam::rxInit, L"VxDbAssocFaceActionParam", 1025,
   newObject<VxDbAssocTrimmingBodyActionParam>, L"VXDBASSOCTRIMMINGBODYACTIONPARAM", L"Plexmod Classes", 27, 50},
  {L"VxDbAssocTrimmingPathActionParam", VxDbAssocTrimmingPathActionParam::rxInit, L"VxDbAssocPathActionParam", 1025,
   newObject<VxDbAssocTrimmingPathActionParam>, L"VXDBASSOCTRIMMINGPATHACTIONPARAM", L"Plexmod Classes", 27, 50},
  {L"VxDbAssocKelBodyActionParam", VxDbAssocKelBodyActionParam::rxInit, L"VxDbAssocActionParam", 1025,
   newObject<VxDbAssocKelBodyActionParam>, L"VXDBASSOCKELBODYACTIONPARAM", L"Plexmod Classes", 27, 50},
  {L"VxDbAssocEdgeChamferActionBody", VxDbAssocEdgeChamferActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocEdgeChamferActionBody>, L"VXDBASSOCEDGECHAMFERACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocPlaneSurfaceActionBody", VxDbAssocPlaneSurfaceActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocPlaneSurfaceActionBody>, L"VXDBASSOCPLANESURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocEdgeFilletActionBody", VxDbAssocEdgeFilletActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocEdgeFilletActionBody>, L"VXDBASSOCEDGEFILLETACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocBoolOperActionBody", VxDbAssocBoolOperActionBody::rxInit, L"VxDbAssocActionBody", 1025,
   newObject<VxDbAssocBoolOperActionBody>, L"VXDBASSOCBOOLOPERACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocImpliedSurfaceOrSolidActionBody", VxDbAssocImpliedSurfaceOrSolidActionBody::rxInit,
   L"VxDbAssocActionBody", 1025, newObject<VxDbAssocImpliedSurfaceOrSolidActionBody>,
   L"VXDBASSOCIMPLIEDSURFACEORSOLIACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocRestoreEntityStateActionBody", VxDbAssocRestoreEntityStateActionBody::rxInit, L"VxDbAssocActionBody",
   1025, newObject<VxDbAssocRestoreEntityStateActionBody>, L"VXDBASSOCRESTOREENTITYSTATEACTIONBODY", L"Plexmod Classes",
   29, 25},
  {L"VxDbSectionManager", VxDbSectionManager::rxInit, L"VxDbObject", 1024, newObject<VxDbSectionManager>,
   L"SECTION_MANAGER", L"Plexmod Classes", 26, 0},
  {L"VxDbSectionSettings", VxDbSectionSettings::rxInit, L"VxDbObject", 1024, newObject<VxDbSectionSettings>,
   L"SECTION_SETTINGS", L"Plexmod Classes", 26, 0},
  {L"SectionCoordinateSystemPE", SectionCoordinateSystemPE::rxInit, L"VxDbPlaneCoordinateSystemPE"},
  {L"VxDbAssocLoftedSurfaceActionBody", VxDbAssocLoftedSurfaceActionBody::rxInit,
   L"VxDbAssocPathBasedSurfaceActionBody", 1025, newObject<VxDbAssocLoftedSurfaceActionBody>,
   L"VXDBASSOCLOFTEDSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbSurfaceToolsProviderPE", VxDbSurfaceToolsProviderPE::rxInit, L"VxDbEntityToolsProviderPE"},
  {L"VxDb3dSolidToolsProviderPE", VxDb3dSolidToolsProviderPE::rxInit, L"VxDbEntityToolsProviderPE"},
  {L"VxDbSplineToolsProviderPE", VxDbSplineToolsProviderPE::rxInit, L"VxDbEntityToolsProviderPE"},
  {L"VxDbPersSubentManager", VxDbPersSubentManager::rxInit, L"VxDbObject", 1024, newObject<VxDbPersSubentManager>,
   L"VXDBPERSSUBENTMANAGER", L"VxDbPersSubentManager", 27, 50},
  {L"VxDbAssocPersSubentManagerPE", VxDbAssocPersSubentManagerPE::rxInit, L"VxRxObject"},
  {L"VxDbShHistoryNode", VxDbShHistoryNode::rxInit, L"VxDbEvalExpr"},
  {L"VxDbAssocBlendSurfaceActionBody", VxDbAssocBlendSurfaceActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocBlendSurfaceActionBody>, L"VXDBASSOCBLENDSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbEmbeddedKELEntPropsPE", VxDbEmbeddedKELEntPropsPE::rxInit, L"VxRxObject"},
  {L"VxDbAssocExternalPersSubentIdHolder", VxDbAssocExternalPersSubentIdHolder::rxInit, L"VxDbEntity", 1025,
   newObject<VxDbAssocExternalPersSubentIdHolder>, L"VXDBASSOCEXTERNALPERSSUBENTIDHOLDER", L"Plexmod Classes", 31},
  {L"VxDbAssocPersSubentIdSuspendCallback", VxDbAssocPersSubentIdSuspendCallback::rxInit, L"VxRxObject"},
  {L"VxDbAssocExternalPersSubentIdManager", VxDbAssocExternalPersSubentIdManager::rxInit, L"VxDbObject"},
  {L"VxDbAssocTrimSurfaceActionBody", VxDbAssocTrimSurfaceActionBody::rxInit, L"VxDbAssocPathBasedSurfaceActionBody",
   1025, newObject<VxDbAssocTrimSurfaceActionBody>, L"VXDBASSOCTRIMSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxDbAssocNetworkSurfaceActionBody", VxDbAssocNetworkSurfaceActionBody::rxInit,
   L"VxDbAssocPathBasedSurfaceActionBody", 1025, newObject<VxDbAssocNetworkSurfaceActionBody>,
   L"VXDBASSOCNETWORKSURFACEACTIONBODY", L"Plexmod Classes", 29, 25},
  {L"VxGripHelixAppData", VxGripHelixAppData::rxInit, L"VxGripArcAppData"},
  {L"SweptSurfaceAppData", SweptSurfaceAppData::rxInit, L"ShPrimitiveAppData", 0, newObject<SweptSurfaceAppData>},
  {L"VxDbSurfaceUnionPE", VxDbSurfaceUnionPE::rxInit, L"VxDbUnionPE"},
  {L"VxDbSurfaceSubtractPE", VxDbSurfaceSubtractPE::rxInit, L"VxDbSubtractPE"},
  {L"VxDbSurfaceIntersectPE", VxDbSurfaceIntersectPE::rxInit, L"VxDbIntersectPE"},
  {L"VxDbSurfaceImprintPE", VxDbSurfaceImprintPE::rxInit, L"VxDbImprintPE"},
  {L"VxDbSurfaceSlicePE", VxDbSurfaceSlicePE::rxInit, L"VxDbSlicePE"},
  {L"VxDbSurfaceSectionPE", VxDbSurfaceSectionPE::rxInit, L"VxDbSectionPE"},
  {L"VxDbSurfaceInterferencePE", VxDbSurfaceInterferencePE::rxInit, L"VxDbInterferencePE"},
  {L"VxDb3dSurfaceProfilePE", VxDb3dSurfaceProfilePE::rxInit, L"VxDb3dProfilePE", 0, newObject<VxDb3dSurfaceProfilePE>},
  {L"SurfaceRayIntersectPE", SurfaceRayIntersectPE::rxInit, L"VxDbRayIntersectPE"},
  {L"RevolvedSurfaceAppData", RevolvedSurfaceAppData::rxInit, L"ShPrimitiveAppData"},
  {L"VxDbNurbSurfaceCVGrip", VxDbNurbSurfaceCVGrip::rxInit, L"VxRxObject"},
  {L"VxDb3dProfileData", VxDb3dProfileData::rxInit, L"VxRxObject", 0, newObject<VxDb3dProfileData>},
  {L"VxDbSweepProfileData", VxDbSweepProfileData::rxInit, L"VxDb3dProfileData", 0, newObject<VxDbSweepProfileData>},
  {L"VxDbRevolveProfileData", VxDbRevolveProfileData::rxInit, L"VxDb3dProfileData", 0,
   newObject<VxDbRevolveProfileData>},
  {L"VxDbLoftProfileData", VxDbLoftProfileData::rxInit, L"VxDb3dProfileData", 0, newObject<VxDbLoftProfileData>},
  {L"VxDb3dSolidProfilePE", VxDb3dSolidProfilePE::rxInit, L"VxDb3dProfilePE"},
  {L"VxDb3dSolidInterferencePE", VxDb3dSolidInterferencePE::rxInit, L"VxDbInterferencePE"},
  {L"VxDb3dSolidSubentXformationPE", VxDb3dSolidSubentXformationPE::rxInit, L"VxDbSubentXformationPE"},
  {L"VxDb3dSolidPropCustomizationPE", VxDb3dSolidPropCustomizationPE::rxInit, L"VxDbPropertyFilterCustomizationPE", 27,
   newObject<VxDb3dSolidPropCustomizationPE>},
  {L"SolidRayIntersectPE", SolidRayIntersectPE::rxInit, L"VxDbRayIntersectPE"},
  {L"ModelerEntityCachePE", ModelerEntityCachePE::rxInit, L"VxDbEntityCachePE"},
};

// Extensions that the host makes and attaches to a class at message 1, in this order.
const struct
{
  VxRxDescFn extension;
  VxRxCreateFn create;
  VxRxDescFn target;
} queuedExtensions[] = {
  {SubDMeshComputeVolumePE::desc, newObject<SubDMeshComputeVolumePE>, VxDbSubDMesh::desc},
  {SubDMeshRayIntersectPE::desc, newObject<SubDMeshRayIntersectPE>, VxDbSubDMesh::desc},
  {VxDb3dSolidSubEntityProvider::desc, newObject<VxDb3dSolidSubEntityProvider>, VxDb3dSolid::desc},
  {VxDbSubDMeshSubEntityProvider::desc, newObject<VxDbSubDMeshSubEntityProvider>, VxDbSubDMesh::desc},
  {VxDbSurfaceSubEntityProvider::desc, newObject<VxDbSurfaceSubEntityProvider>, VxDbSurface::desc},
  {VxDbBlockReferenceSubEntityProvider::desc, newObject<VxDbBlockReferenceSubEntityProvider>, VxDbBlockReference::desc},
  {VxDb3dSolidMultiModesGripPE::desc, newObject<VxDb3dSolidMultiModesGripPE>, VxDb3dSolid::desc},
  {VxDb3dSolidMultiModesGizmoPE::desc, newObject<VxDb3dSolidMultiModesGizmoPE>, VxDb3dSolid::desc},
  {VxDbSurfaceUnionPE::desc, newObject<VxDbSurfaceUnionPE>, VxDbSurface::desc},
  {VxDbSurfaceSubtractPE::desc, newObject<VxDbSurfaceSubtractPE>, VxDbSurface::desc},
  {VxDbSurfaceIntersectPE::desc, newObject<VxDbSurfaceIntersectPE>, VxDbSurface::desc},
  {VxDbSurfaceImprintPE::desc, newObject<VxDbSurfaceImprintPE>, VxDbSurface::desc},
  {VxDbSurfaceSlicePE::desc, newObject<VxDbSurfaceSlicePE>, VxDbSurface::desc},
  {VxDbSurfaceSectionPE::desc, newObject<VxDbSurfaceSectionPE>, VxDbSurface::desc},
  {VxDbSurfaceInterferencePE::desc, newObject<VxDbSurfaceInterferencePE>, VxDbSurface::desc},
  {VxDb3dSurfaceProfilePE::desc, newObject<VxDb3dSurfaceProfilePE>, VxDbSurface::desc},
  {SurfaceRayIntersectPE::desc, newObject<SurfaceRayIntersectPE>, VxDbSurface::desc},
  {VxDbSurfaceToolsProviderPE::desc, newObject<VxDbSurfaceToolsProviderPE>, VxDbSurface::desc},
  {VxDb3dSolidToolsProviderPE::desc, newObject<VxDb3dSolidToolsProviderPE>, VxDb3dSolid::desc},
  {VxDb3dSolidProfilePE::desc, newObject<VxDb3dSolidProfilePE>, VxDb3dSolid::desc},
  {VxDb3dSolidInterferencePE::desc, newObject<VxDb3dSolidInterferencePE>, VxDb3dSolid::desc},
  {VxDb3dSolidSubentXformationPE::desc, newObject<VxDb3dSolidSubentXformationPE>, VxDb3dSolid::desc},
  {SolidRayIntersectPE::desc, newObject<SolidRayIntersectPE>, VxDb3dSolid::desc},
  {VxDb3dSolidPropCustomizationPE::desc, newObject<VxDb3dSolidPropCustomizationPE>, VxDb3dSolid::desc},
  {VxDb3dSolidDynamicUCSPE::desc, newObject<VxDb3dSolidDynamicUCSPE>, VxDb3dSolid::desc},
  {VxDbEntityDynamicUCSPE::desc, newObject<VxDbEntityDynamicUCSPE>, VxDbEntity::desc},
  {ModelerEntityCachePE::desc, newObject<ModelerEntityCachePE>, VxDb3dSolid::desc},
  {SectionCoordinateSystemPE::desc, newObject<SectionCoordinateSystemPE>, VxDbSection::desc},
  {ModelerEntityCachePE::desc, newObject<ModelerEntityCachePE>, VxDbBody::desc},
  {ModelerEntityCachePE::desc, newObject<ModelerEntityCachePE>, VxDbRegion::desc},
  {ModelerEntityCachePE::desc, newObject<ModelerEntityCachePE>, VxDbSurface::desc},
  {VxDbAssocValueProviderPE::desc, newObject<VxDbAssocExtrudedSurfaceValueProviderPE>, VxDbExtrudedSurface::desc},
  {VxDbAssocValueProviderPE::desc, newObject<VxDbAssocRevolvedSurfaceValueProviderPE>, VxDbRevolvedSurface::desc},
  {VxDbAssocValueProviderPE::desc, newObject<VxDbAssocSweptSurfaceValueProviderPE>, VxDbSweptSurface::desc},
  {VxDbAssocGeomDependencyPersSubentManagerPE::desc, newObject<VxDbAssocGeomDependencyPersSubentManagerPE>,
   VxDbAssocGeomDependency::desc},
  {VxDbAssocActionBodyPersSubentManagerPE::desc, newObject<VxDbAssocActionBodyPersSubentManagerPE>,
   VxDbAssocActionBody::desc},
  {VxDbAssocActionPersSubentManagerPE::desc, newObject<VxDbAssocActionPersSubentManagerPE>, VxDbAssocAction::desc},
  {VxDbAssocActionParamPersSubentManagerPE::desc, newObject<VxDbAssocActionParamPersSubentManagerPE>,
   VxDbAssocActionParam::desc},
  {VxDbAssocSolidPersSubentManagerPE::desc, newObject<VxDbAssocSolidPersSubentManagerPE>, VxDb3dSolid::desc},
  {VxDbAssocKelBasedEntityPersSubentManagerPE::desc, newObject<VxDbAssocKelBasedEntityPersSubentManagerPE>,
   VxDbSurface::desc},
  {VxDbAssocKelBasedEntityPersSubentManagerPE::desc, newObject<VxDbAssocKelBasedEntityPersSubentManagerPE>,
   VxDbRegion::desc},
  {VxDbAssocKelBasedEntityEquivalencePE::desc, newObject<VxDbAssocKelBasedEntityEquivalencePE>, VxDb3dSolid::desc},
  {VxDbAssocKelBasedEntityEquivalencePE::desc, newObject<VxDbAssocKelBasedEntityEquivalencePE>, VxDbSurface::desc},
  {VxDbAssocKelBasedEntityEquivalencePE::desc, newObject<VxDbAssocKelBasedEntityEquivalencePE>, VxDbRegion::desc},
  {VxDbAssocExternalPersSubentIdHolderRevisionGuidPE::desc,
   newObject<VxDbAssocExternalPersSubentIdHolderRevisionGuidPE>, VxDbAssocExternalPersSubentIdHolder::desc},
  {VxDbKelBasedEntityRevisionGuidPE::desc, newObject<VxDbKelBasedEntityRevisionGuidPE>, VxDb3dSolid::desc},
  {VxDbKelBasedEntityRevisionGuidPE::desc, newObject<VxDbKelBasedEntityRevisionGuidPE>, VxDbSurface::desc},
  {VxDbKelBasedEntityRevisionGuidPE::desc, newObject<VxDbKelBasedEntityRevisionGuidPE>, VxDbRegion::desc},
  {VxDbKelBasedEntityRevisionGuidPE::desc, newObject<VxDbKelBasedEntityRevisionGuidPE>, VxDbBody::desc},
};

const ClassRow* findRow(const wchar_t* name)
{
  for (const ClassRow& row : classRows)
    if (!std::wcscmp(row.name, name))
      return &row;
  return nullptr;
}

VxRxDynamicLinker* dynamicLinker()
{
  return vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker"));
}

constexpr const wchar_t* moduleFile = L"VxQuarnetObj.pmx";

void registerModuleWithLinker()
{
  static const bool once = [] {
    constexpr int objectModule = 8;
    if (VxRxDynamicLinker* linker = dynamicLinker())
    {
      linker->registerModule(objectModule, L"VxQuarnetObj", moduleFile, onModuleMessage);
      linker->loadModule(moduleFile, false, false);
    }
    return true;
  }();
  (void)once;
}

void unregisterModuleWithLinker()
{
  static const bool once = [] {
    if (VxRxDynamicLinker* linker = dynamicLinker())
      linker->unloadModule(moduleFile, false);
    return true;
  }();
  (void)once;
}

const bool collected = [] {
  for (const ClassRow& row : classRows)
    if (row.initializer)
      addClassObjectInitializer(row.initializer);
  for (const auto& queued : queuedExtensions)
    vxrxQueuePEForInit(extensionModuleName, queued.extension, queued.create, queued.target);
  return addNamedModuleInitializer(L"WevelPmxInitializers", registerModuleWithLinker) &&
         addNamedModuleInitializer(L"WevelPmxFinalizers", unregisterModuleWithLinker);
}();

}   // namespace

VxRxClass* registerModuleClass(VxRxClass*& holder, const wchar_t* name)
{
  const ClassRow* row = findRow(name);
  if (!row)
    vxrx_abort(name);
  return vxrxInit(
    holder, name,
    [row] {
      if (!row->dwgVersion && !row->makeMembers)
        return newVxRxClass(row->name, row->parent, row->proxyFlags, row->create, row->dxfName, row->application);
      if (!row->makeMembers)
        return newVxRxClass(row->name, row->parent, row->dwgVersion, row->maintVersion, row->proxyFlags, row->create,
                            row->dxfName, row->application, nullptr);
      return newVxRxClass(row->name, row->parent, row->dwgVersion, row->maintVersion, row->proxyFlags, row->create,
                          row->dxfName, row->application, nullptr, row->makeMembers, nullptr);
    },
    row->localizedName);
}
