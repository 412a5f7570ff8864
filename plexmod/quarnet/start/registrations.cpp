// Collects the classes and protocol extensions of the module during static initialisation. They are all in one file because their
// order matters: the host creates the classes in the order of the table, and the extensions in the order of the queue. No class
// exists yet when this runs, so the tables hold functions that return the classes.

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
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/fromProfiles/profileGrips.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/nurbs/dbNurbSurfaceCVGrip.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/dbRevolveProfileData.h"
#include "surfaces/profiles/dbSweepProfileData.h"
#include "surfaces/surfaceExtensions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <cwchar>

namespace {

struct ClassRow
{
  const wchar_t* name;
  ClassInitializer initializer = nullptr;
  const wchar_t* parent = nullptr;
  VxRxCreateFn create = nullptr;
  const wchar_t* dxfName = nullptr;
  int proxyFlags = 0;
  int dwgVersion = 0;   // 0: objects of the class are not saved, and the host keeps no version for it
  int maintVersion = 0;
  int localizedName = 0;   // number of a host text
  VxRxMakeMembersFn makeMembers = nullptr;
  const wchar_t* application = L"Plexmod Classes";   // only for saved classes
};

template<class T>
VxRxObject* newObject()
{
  return new T;
}

// Rows of the table. CREATABLE is for classes of which the host can create objects; it takes any number of the remaining fields.
// CLASS is for all others; it takes at most the localized name and makeMembers.
#define CREATABLE(Name, Parent, ...)                                                                                   \
  {                                                                                                                    \
    L## #Name, Name::rxInit, L## #Parent, newObject<Name>, __VA_ARGS__                                                 \
  }
#define CLASS(Name, Parent, ...)                                                                                       \
  {                                                                                                                    \
    L## #Name, Name::rxInit, L## #Parent, nullptr, nullptr, 0, 0, 0, __VA_ARGS__                                       \
  }

// In registration order. A parent may come after its children.
const ClassRow kClassRows[] = {
  CREATABLE(VxDbSectionTypeSettings, VxRxObject, L"SECTIONSETTINGSOBJECT", 0, 26, 0, 0,
            VxDbSectionTypeSettings::makeMembers),
  CREATABLE(VxDbHelix, VxDbSpline, L"HELIX", 4095, 26, 0, 568, VxDbHelix::makeMembers),
  CREATABLE(VxDbAssocExtendSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCEXTENDSURFACEACTIONBODY",
            1025, 33, 427, 0, VxDbAssocExtendSurfaceActionBody::makeMembers),
  CREATABLE(VxDbAssocOffsetSurfaceActionBody, VxDbAssocSurfaceActionBody, L"VXDBASSOCOFFSETSURFACEACTIONBODY", 1025, 33,
            427, 0, VxDbAssocOffsetSurfaceActionBody::makeMembers),
  CREATABLE(VxDbAssocFilletSurfaceActionBody, VxDbAssocSurfaceActionBody, L"VXDBASSOCFILLETSURFACEACTIONBODY", 1025, 33,
            427, 0, VxDbAssocFilletSurfaceActionBody::makeMembers),
  CREATABLE(VxDbNurbSurface, VxDbSurface, L"NURBSURFACE", 0, 29, 0, 675, VxDbNurbSurface::makeMembers),
  CREATABLE(VxDbAssocPatchSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCPATCHSURFACEACTIONBODY",
            1025, 33, 427, 0, VxDbAssocPatchSurfaceActionBody::makeMembers),
  CREATABLE(VxDbRevolvedSurface, VxDbSurface, L"REVOLVEDSURFACE", 0, 26, 0, 677, VxDbRevolvedSurface::makeMembers),
  CREATABLE(VxDbShRevolve, VxDbShPrimitive, L"VXSH_REVOLVE_CLASS", 1153, 26, 0, 0, VxDbShRevolve::makeMembers),
  CREATABLE(VxDbShSweep, VxDbShPrimitive, L"VXSH_SWEEP_CLASS", 1153, 26, 0, 0, VxDbShSweep::makeMembers),
  CLASS(VxDbSectionGripMenuContext, VxDbGripMenuContext, 0, VxDbSectionGripMenuContext::makeMembers),
  CLASS(VxDbGeneralSubEntity, VxDbSubEntity, 0, VxDbGeneralSubEntity::makeMembers),
  CLASS(VxDbSubDMeshVertexSubEntity, VxDbSubDMeshSubEntity, 761, VxDbSubDMeshVertexSubEntity::makeMembers),
  CREATABLE(VxDbSurfaceFaceSubEntity, VxDbModelerGeometrySubEntity, L"SURFACE_FACE_CLASS", 0, 33, 427, 800,
            VxDbSurfaceFaceSubEntity::makeMembers),
  CREATABLE(VxDbShExtrusion, VxDbShPrimitive, L"VXSH_EXTRUSION_CLASS", 1153, 26, 0, 0, VxDbShExtrusion::makeMembers),
  CREATABLE(VxDbShCylinder, VxDbShPrimitive, L"VXSH_CYLINDER_CLASS", 1153, 26, 0, 0, VxDbShCylinder::makeMembers),
  CREATABLE(VxDbExtrudedSurface, VxDbSurface, L"EXTRUDEDSURFACE", 0, 26, 0, 673, VxDbExtrudedSurface::makeMembers),
  CREATABLE(VxDbSweptSurface, VxDbSurface, L"SWEPTSURFACE", 0, 26, 0, 678, VxDbSweptSurface::makeMembers),
  CREATABLE(VxDbShTorus, VxDbShPrimitive, L"VXSH_TORUS_CLASS", 1153, 26, 0, 0, VxDbShTorus::makeMembers),
  CREATABLE(VxDbShSphere, VxDbShPrimitive, L"VXSH_SPHERE_CLASS", 1153, 26, 0, 0, VxDbShSphere::makeMembers),
  CREATABLE(VxDbShCone, VxDbShCylinder, L"VXSH_CONE_CLASS", 1153, 26, 0, 0, VxDbShCone::makeMembers),
  CLASS(VxDbModelerGeometrySubEntity, VxDbSubEntity, 0, VxDbModelerGeometrySubEntity::makeMembers),
  CLASS(VxDb3dSolidFaceSubEntity, VxDbModelerGeometrySubEntity, 660, VxDb3dSolidFaceSubEntity::makeMembers),
  CLASS(VxDb3dSolidEdgeSubEntity, VxDbModelerGeometrySubEntity, 661),
  CLASS(VxDb3dSolidVertexSubEntity, VxDbModelerGeometrySubEntity, 662),
  CLASS(VxDb3dSolidHistoryNodeSubEntity, VxDbModelerGeometrySubEntity, 0, VxDb3dSolidHistoryNodeSubEntity::makeMembers),
  CLASS(VxDbSubDMeshSubEntity, VxDbModelerGeometrySubEntity, 0, VxDbSubDMeshSubEntity::makeMembers),
  CLASS(VxDbSubDMeshFaceSubEntity, VxDbSubDMeshSubEntity, 759, VxDbSubDMeshFaceSubEntity::makeMembers),
  CLASS(VxDbSubDMeshEdgeSubEntity, VxDbSubDMeshSubEntity, 760),
  CLASS(VxDbSurfaceEdgeSubEntity, VxDbModelerGeometrySubEntity, 801),
  CLASS(VxDbSurfaceVertexSubEntity, VxDbModelerGeometrySubEntity, 802),
  CLASS(VxDbArraySubEntity, VxDbGeneralSubEntity, 1221, VxDbArraySubEntity::makeMembers),
  CREATABLE(VxDbSection, VxDbEntity, L"SECTIONOBJECT", 1025, 26, 0, 547, VxDbSection::makeMembers),
  CREATABLE(VxDbShChamfer, VxDbShHistoryNode, L"VXSH_CHAMFER_CLASS", 1153, 25, 55, 0, VxDbShChamfer::makeMembers),
  CREATABLE(VxDbShFillet, VxDbShHistoryNode, L"VXSH_FILLET_CLASS", 1153, 25, 55, 0, VxDbShFillet::makeMembers),
  CREATABLE(VxDbSubDMesh, VxDbEntity, L"MESH", 0, 29, 0, 758, VxDbSubDMesh::makeMembers),
  CREATABLE(VxDbShLoft, VxDbShPrimitive, L"VXSH_LOFT_CLASS", 1153, 26, 0, 0, VxDbShLoft::makeMembers),
  CREATABLE(VxDbShWedge, VxDbShPrimitive, L"VXSH_WEDGE_CLASS", 1153, 26, 0, 0, VxDbShWedge::makeMembers),
  CREATABLE(VxDbShPyramid, VxDbShPrimitive, L"VXSH_PYRAMID_CLASS", 1153, 26, 0, 0, VxDbShPyramid::makeMembers),
  CREATABLE(VxDbShBox, VxDbShPrimitive, L"VXSH_BOX_CLASS", 1153, 26, 0, 0, VxDbShBox::makeMembers),
  CREATABLE(VxDbLoftedSurface, VxDbSurface, L"LOFTEDSURFACE", 0, 26, 0, 674, VxDbLoftedSurface::makeMembers),
  CREATABLE(VxDbSurface, VxDbEntity, L"SURFACE", 4095, 26, 0, 679, VxDbSurface::makeMembers),
  CREATABLE(VxDbPlaneSurface, VxDbSurface, L"PLANESURFACE", 4095, 26, 0, 676),
  CREATABLE(VxDbRegion, VxDbEntity, L"REGION", 0, 19, 0, 309, VxDbRegion::makeMembers),
  CREATABLE(VxDb3dSolid, VxDbEntity, L"3DSOLID", 0, 19, 0, 281, VxDb3dSolid::makeMembers),
  CREATABLE(VxDbBody, VxDbEntity, L"BODY", 0, 19, 0, 325, VxDbBody::makeMembers),
  CLASS(BoxAppData, ShPrimitiveAppData),
  CLASS(HistoryGripAppData, VxRxObject),
  CREATABLE(ShPrimitiveAppData, SolidGripAppData),
  CLASS(ConeAppData, ShPrimitiveAppData),
  CLASS(TorusAppData, ShPrimitiveAppData),
  CLASS(PyramidAppData, ShPrimitiveAppData),
  CREATABLE(VxDbAssocKelBasedEntityDragPE, VxDbAssocEntityDragPE),
  CREATABLE(VxDbAssocExternalPersSubentIdHolderPE, VxDbAssocPersSubentIdPE),
  CLASS(VxDbSubDMeshSubentGrip, VxRxObject),
  CLASS(SubDMeshComputeVolumePE, VxDbComputeVolumePE),
  CLASS(SubDMeshRayIntersectPE, VxDbRayIntersectPE),
  CLASS(OffsetSurfaceAppData, ShPrimitiveAppData),
  CLASS(VxDb3dSolidSubEntityProvider, VxDbSubEntityProvider),
  CLASS(VxDbSubDMeshSubEntityProvider, VxDbSubEntityProvider),
  CLASS(VxDbSurfaceSubEntityProvider, VxDbSubEntityProvider),
  CLASS(VxDbBlockReferenceSubEntityProvider, VxDbSubEntityProvider),
  CREATABLE(VxDb3dSolidMultiModesGripPE, VxDbMultiModesGripPE),
  CREATABLE(SolidGripAppData, VxGripAppData),
  CLASS(VxDb3dSolidMultiModesGizmoPE, VxDbMultiModesGizmoPE),
  CLASS(VxDbEntityDynamicUCSPE, VxDbDynamicUCSPE),
  CLASS(VxDb3dSolidDynamicUCSPE, VxDbDynamicUCSPE),
  CLASS(VxDbSectionGripData, VxRxObject),
  CREATABLE(VxDbAssocExternalPersSubentIdHolderRevisionGuidPE, VxDbRevisionGuidPE),
  CREATABLE(VxDbKelBasedEntityRevisionGuidPE, VxDbRevisionGuidPE),
  CREATABLE(VxDbAssocSubentIdTable, VxGraph),
  {L"VxDbAssocSubentIdTableNamespace::PersIdNode", VxDbAssocSubentIdTable::PersIdNode::rxInit, L"VxGraphNode",
   newObject<VxDbAssocSubentIdTable::PersIdNode>},
  {L"VxDbAssocSubentIdTableNamespace::TransIdNode", VxDbAssocSubentIdTable::TransIdNode::rxInit, L"VxGraphNode",
   newObject<VxDbAssocSubentIdTable::TransIdNode>},
  CREATABLE(VxDbAssocGeomDependencyPersSubentManagerPE, VxDbAssocPersSubentManagerPE),
  CREATABLE(VxDbAssocActionBodyPersSubentManagerPE, VxDbAssocPersSubentManagerPE),
  CREATABLE(VxDbAssocActionPersSubentManagerPE, VxDbAssocPersSubentManagerPE),
  CREATABLE(VxDbAssocActionParamPersSubentManagerPE, VxDbAssocPersSubentManagerPE),
  CREATABLE(VxDbAssocKelBasedEntityPersSubentManagerPE, VxDbAssocPersSubentManagerPE),
  CREATABLE(VxDbAssocSolidPersSubentManagerPE, VxDbAssocKelBasedEntityPersSubentManagerPE),
  CREATABLE(VxDbAssocKelBasedEntityEquivalencePE, VxDbAssocObjectEquivalencePE),
  CREATABLE(VxDbAssocKelBasedEntityPersSubentIdPE, VxDbAssocPersSubentIdPE),
  CREATABLE(VxDbAssocKelBasedEntityPersSubentId, VxDbAssocIndexPersSubentId),
  CREATABLE(VxDbAssocKelBasedEntityDependencyPE, VxDbAssocDependencyPE),
  CLASS(VxDbSilhouetteEvaluator, VxRxObject),
  CREATABLE(VxDbKelSilhouetteEvaluator, VxDbSilhouetteEvaluator),
  CREATABLE(VxDbAssocCoordSystemActionParam, VxDbAssocCompoundActionParam, L"VXDBASSOCCOORDSYSTEMACTIONPARAM", 1025, 27,
            50),
  CREATABLE(VxDbAssocPositionEntityActionBody, VxDbAssocActionBody, L"VXDBASSOCPOSITIONENTITYACTIONBODY", 1025, 29, 55),
  CREATABLE(VxDbAssocCloneAndPositionEntityActionBody, VxDbAssocActionBody,
            L"VXDBASSOCCLONEANDPOSITIONENTITYACTIONBODY", 1025, 29, 55),
  CREATABLE(VxDbAssocExtrudedSurfaceValueProviderPE, VxDbAssocObjectPropertyValueProviderPE),
  CREATABLE(VxDbAssocRevolvedSurfaceValueProviderPE, VxDbAssocObjectPropertyValueProviderPE),
  CREATABLE(VxDbAssocSweptSurfaceValueProviderPE, VxDbAssocObjectPropertyValueProviderPE),
  CREATABLE(VxDbShBrep, VxDbShPrimitive, L"VXSH_BREP_CLASS", 1153, 26, 0),
  CREATABLE(VxDbShHistory, VxDbObject, L"VXSH_HISTORY_CLASS", 1153, 26, 0),
  CREATABLE(VxDbShSubentMaterial, VxDbShHistoryNode, L"VXSH_SUBENT_MATERIAL_CLASS", 1153, 25, 55),
  CREATABLE(VxDbShSubentColor, VxDbShHistoryNode, L"VXSH_SUBENT_COLOR_CLASS", 1153, 25, 55),
  CREATABLE(VxDbShBoolean, VxDbShHistoryNode, L"VXSH_BOOLEAN_CLASS", 1153, 25, 55),
  CLASS(VxDbInterferencePE, VxRxObject),
  CLASS(VxDbUnionPE, VxRxObject),
  CLASS(VxDbSubtractPE, VxRxObject),
  CLASS(VxDbIntersectPE, VxRxObject),
  CLASS(VxDbImprintPE, VxRxObject),
  CLASS(VxDbSlicePE, VxRxObject),
  CLASS(VxDbSectionPE, VxRxObject),
  CREATABLE(VxDbAssocRevolvedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
            L"VXDBASSOCREVOLVEDSURFACEACTIONBODY", 1025, 29, 25),
  CREATABLE(VxDbAssocSweptSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCSWEPTSURFACEACTIONBODY",
            1025, 29, 25),
  CLASS(VxDbAssocPathBasedSurfaceActionBody, VxDbAssocSurfaceActionBody),
  CREATABLE(VxDb3dProfile, VxRxObject),
  CREATABLE(VxDbLoftProfile, VxDb3dProfile),
  CREATABLE(VxDbAssocExtrudedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
            L"VXDBASSOCEXTRUDEDSURFACEACTIONBODY", 1025, 29, 25),
  CLASS(VxDbAssocSurfaceActionBody, VxDbAssocParamBasedActionBody),
  CREATABLE(VxDbAssocPersSubentManager, VxDbObject, L"VXDBASSOCPERSSUBENTMANAGER", 1024, 27, 50),
  CLASS(VxDbShPrimitive, VxDbShHistoryNode),
  CREATABLE(VxDbAssocFaceActionParam, VxDbAssocActionParam, L"VXDBASSOCFACEACTIONPARAM", 1025, 27, 50),
  CREATABLE(VxDbAssocTrimmingBodyActionParam, VxDbAssocFaceActionParam, L"VXDBASSOCTRIMMINGBODYACTIONPARAM", 1025, 27,
            50),
  CREATABLE(VxDbAssocTrimmingPathActionParam, VxDbAssocPathActionParam, L"VXDBASSOCTRIMMINGPATHACTIONPARAM", 1025, 27,
            50),
  CREATABLE(VxDbAssocKelBodyActionParam, VxDbAssocActionParam, L"VXDBASSOCKELBODYACTIONPARAM", 1025, 27, 50),
  CREATABLE(VxDbAssocEdgeChamferActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCEDGECHAMFERACTIONBODY",
            1025, 29, 25),
  CREATABLE(VxDbAssocPlaneSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCPLANESURFACEACTIONBODY",
            1025, 29, 25),
  CREATABLE(VxDbAssocEdgeFilletActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCEDGEFILLETACTIONBODY", 1025,
            29, 25),
  CREATABLE(VxDbAssocBoolOperActionBody, VxDbAssocActionBody, L"VXDBASSOCBOOLOPERACTIONBODY", 1025, 29, 25),
  CREATABLE(VxDbAssocImpliedSurfaceOrSolidActionBody, VxDbAssocActionBody, L"VXDBASSOCIMPLIEDSURFACEORSOLIACTIONBODY",
            1025, 29, 25),
  CREATABLE(VxDbAssocRestoreEntityStateActionBody, VxDbAssocActionBody, L"VXDBASSOCRESTOREENTITYSTATEACTIONBODY", 1025,
            29, 25),
  CREATABLE(VxDbSectionManager, VxDbObject, L"SECTION_MANAGER", 1024, 26, 0),
  CREATABLE(VxDbSectionSettings, VxDbObject, L"SECTION_SETTINGS", 1024, 26, 0),
  CLASS(SectionCoordinateSystemPE, VxDbPlaneCoordinateSystemPE),
  CREATABLE(VxDbAssocLoftedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCLOFTEDSURFACEACTIONBODY",
            1025, 29, 25),
  CLASS(VxDbSurfaceToolsProviderPE, VxDbEntityToolsProviderPE),
  CLASS(VxDb3dSolidToolsProviderPE, VxDbEntityToolsProviderPE),
  CLASS(VxDbSplineToolsProviderPE, VxDbEntityToolsProviderPE),
  CREATABLE(VxDbPersSubentManager, VxDbObject, L"VXDBPERSSUBENTMANAGER", 1024, 27, 50, 0, nullptr,
            L"VxDbPersSubentManager"),
  CLASS(VxDbAssocPersSubentManagerPE, VxRxObject),
  CLASS(VxDbShHistoryNode, VxDbEvalExpr),
  CREATABLE(VxDbAssocBlendSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCBLENDSURFACEACTIONBODY",
            1025, 29, 25),
  CLASS(VxDbEmbeddedKELEntPropsPE, VxRxObject),
  CREATABLE(VxDbAssocExternalPersSubentIdHolder, VxDbEntity, L"VXDBASSOCEXTERNALPERSSUBENTIDHOLDER", 1025, 31),
  CLASS(VxDbAssocPersSubentIdSuspendCallback, VxRxObject),
  CLASS(VxDbAssocExternalPersSubentIdManager, VxDbObject),
  CREATABLE(VxDbAssocTrimSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody, L"VXDBASSOCTRIMSURFACEACTIONBODY",
            1025, 29, 25),
  CREATABLE(VxDbAssocNetworkSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
            L"VXDBASSOCNETWORKSURFACEACTIONBODY", 1025, 29, 25),
  CLASS(VxGripHelixAppData, VxGripArcAppData),
  CREATABLE(SweptSurfaceAppData, ShPrimitiveAppData),
  CLASS(VxDbSurfaceUnionPE, VxDbUnionPE),
  CLASS(VxDbSurfaceSubtractPE, VxDbSubtractPE),
  CLASS(VxDbSurfaceIntersectPE, VxDbIntersectPE),
  CLASS(VxDbSurfaceImprintPE, VxDbImprintPE),
  CLASS(VxDbSurfaceSlicePE, VxDbSlicePE),
  CLASS(VxDbSurfaceSectionPE, VxDbSectionPE),
  CLASS(VxDbSurfaceInterferencePE, VxDbInterferencePE),
  CREATABLE(VxDb3dSurfaceProfilePE, VxDb3dProfilePE),
  CLASS(SurfaceRayIntersectPE, VxDbRayIntersectPE),
  CLASS(RevolvedSurfaceAppData, ShPrimitiveAppData),
  CLASS(VxDbNurbSurfaceCVGrip, VxRxObject),
  CREATABLE(VxDb3dProfileData, VxRxObject),
  CREATABLE(VxDbSweepProfileData, VxDb3dProfileData),
  CREATABLE(VxDbRevolveProfileData, VxDb3dProfileData),
  CREATABLE(VxDbLoftProfileData, VxDb3dProfileData),
  CREATABLE(VxDb3dSolidProfilePE, VxDb3dProfilePE),
  CLASS(VxDb3dSolidInterferencePE, VxDbInterferencePE),
  CLASS(VxDb3dSolidSubentXformationPE, VxDbSubentXformationPE),
  CREATABLE(VxDb3dSolidPropCustomizationPE, VxDbPropertyFilterCustomizationPE, nullptr, 27),
  CLASS(SolidRayIntersectPE, VxDbRayIntersectPE),
  CLASS(ModelerEntityCachePE, VxDbEntityCachePE),
};

// Extensions that the host creates and attaches to a class when it initialises the module (message 1), in this order.
struct QueuedExtension
{
  VxRxDescFn extension;
  VxRxCreateFn create;
  VxRxDescFn target;
};

template<class Extension, class Target, class Made = Extension>
constexpr QueuedExtension extension()
{
  return {Extension::desc, newObject<Made>, Target::desc};
}

const QueuedExtension kQueuedExtensions[] = {
  extension<SubDMeshComputeVolumePE, VxDbSubDMesh>(),
  extension<SubDMeshRayIntersectPE, VxDbSubDMesh>(),
  extension<VxDb3dSolidSubEntityProvider, VxDb3dSolid>(),
  extension<VxDbSubDMeshSubEntityProvider, VxDbSubDMesh>(),
  extension<VxDbSurfaceSubEntityProvider, VxDbSurface>(),
  extension<VxDbBlockReferenceSubEntityProvider, VxDbBlockReference>(),
  extension<VxDb3dSolidMultiModesGripPE, VxDb3dSolid>(),
  extension<VxDb3dSolidMultiModesGizmoPE, VxDb3dSolid>(),
  extension<VxDbSurfaceUnionPE, VxDbSurface>(),
  extension<VxDbSurfaceSubtractPE, VxDbSurface>(),
  extension<VxDbSurfaceIntersectPE, VxDbSurface>(),
  extension<VxDbSurfaceImprintPE, VxDbSurface>(),
  extension<VxDbSurfaceSlicePE, VxDbSurface>(),
  extension<VxDbSurfaceSectionPE, VxDbSurface>(),
  extension<VxDbSurfaceInterferencePE, VxDbSurface>(),
  extension<VxDb3dSurfaceProfilePE, VxDbSurface>(),
  extension<SurfaceRayIntersectPE, VxDbSurface>(),
  extension<VxDbSurfaceToolsProviderPE, VxDbSurface>(),
  extension<VxDb3dSolidToolsProviderPE, VxDb3dSolid>(),
  extension<VxDb3dSolidProfilePE, VxDb3dSolid>(),
  extension<VxDb3dSolidInterferencePE, VxDb3dSolid>(),
  extension<VxDb3dSolidSubentXformationPE, VxDb3dSolid>(),
  extension<SolidRayIntersectPE, VxDb3dSolid>(),
  extension<VxDb3dSolidPropCustomizationPE, VxDb3dSolid>(),
  extension<VxDb3dSolidDynamicUCSPE, VxDb3dSolid>(),
  extension<VxDbEntityDynamicUCSPE, VxDbEntity>(),
  extension<ModelerEntityCachePE, VxDb3dSolid>(),
  extension<SectionCoordinateSystemPE, VxDbSection>(),
  extension<ModelerEntityCachePE, VxDbBody>(),
  extension<ModelerEntityCachePE, VxDbRegion>(),
  extension<ModelerEntityCachePE, VxDbSurface>(),
};

// These remain attached after the module has been unloaded (message 2): drawings may still be open then, and the persistent names
// of objects that are copied from them are needed.
const QueuedExtension kLastingExtensions[] = {
  extension<VxDbAssocValueProviderPE, VxDbExtrudedSurface, VxDbAssocExtrudedSurfaceValueProviderPE>(),
  extension<VxDbAssocValueProviderPE, VxDbRevolvedSurface, VxDbAssocRevolvedSurfaceValueProviderPE>(),
  extension<VxDbAssocValueProviderPE, VxDbSweptSurface, VxDbAssocSweptSurfaceValueProviderPE>(),
  extension<VxDbAssocGeomDependencyPersSubentManagerPE, VxDbAssocGeomDependency>(),
  extension<VxDbAssocActionBodyPersSubentManagerPE, VxDbAssocActionBody>(),
  extension<VxDbAssocActionPersSubentManagerPE, VxDbAssocAction>(),
  extension<VxDbAssocActionParamPersSubentManagerPE, VxDbAssocActionParam>(),
  extension<VxDbAssocSolidPersSubentManagerPE, VxDb3dSolid>(),
  extension<VxDbAssocKelBasedEntityPersSubentManagerPE, VxDbSurface>(),
  extension<VxDbAssocKelBasedEntityPersSubentManagerPE, VxDbRegion>(),
  extension<VxDbAssocKelBasedEntityEquivalencePE, VxDb3dSolid>(),
  extension<VxDbAssocKelBasedEntityEquivalencePE, VxDbSurface>(),
  extension<VxDbAssocKelBasedEntityEquivalencePE, VxDbRegion>(),
  extension<VxDbAssocExternalPersSubentIdHolderRevisionGuidPE, VxDbAssocExternalPersSubentIdHolder>(),
  extension<VxDbKelBasedEntityRevisionGuidPE, VxDb3dSolid>(),
  extension<VxDbKelBasedEntityRevisionGuidPE, VxDbSurface>(),
  extension<VxDbKelBasedEntityRevisionGuidPE, VxDbRegion>(),
  extension<VxDbKelBasedEntityRevisionGuidPE, VxDbBody>(),
};

const ClassRow* findRow(const wchar_t* name)
{
  for (const ClassRow& row : kClassRows)
    if (!std::wcscmp(row.name, name))
      return &row;
  return nullptr;
}

VxRxDynamicLinker* dynamicLinker()
{
  return vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker"));
}

constexpr const wchar_t* kModuleFile = L"VxQuarnetObj.pmx";

void registerModuleWithLinker()
{
  static const bool once = [] {
    constexpr int kObjectModule = 8;
    if (VxRxDynamicLinker* linker = dynamicLinker())
    {
      linker->registerModule(kObjectModule, L"VxQuarnetObj", kModuleFile, onModuleMessage);
      linker->loadModule(kModuleFile, false, false);
    }
    return true;
  }();
  (void)once;
}

void unregisterModuleWithLinker()
{
  static const bool once = [] {
    if (VxRxDynamicLinker* linker = dynamicLinker())
      linker->unloadModule(kModuleFile, false);
    return true;
  }();
  (void)once;
}

const bool kCollected = [] {
  for (const ClassRow& row : kClassRows)
    addClassObjectInitializer(row.initializer);
  for (const auto& queued : kQueuedExtensions)
    vxrxQueuePEForInit(kExtensionModuleName, queued.extension, queued.create, queued.target);
  for (const auto& lasting : kLastingExtensions)
    vxrxQueuePEForInit(kLastingExtensionsName, lasting.extension, lasting.create, lasting.target);
  return addNamedModuleInitializer(L"WevelPmxInitializers", registerModuleWithLinker) &&
         addNamedModuleInitializer(L"WevelPmxFinalizers", unregisterModuleWithLinker);
}();

}   // namespace

VxRxClass* registerModuleClass(VxRxClass*& holder, const wchar_t* name)
{
  const ClassRow* row = findRow(name);
  if (!row)
    vxrx_abort(name);
  const wchar_t* const application = row->dxfName ? row->application : nullptr;
  return vxrxInit(
    holder, name,
    [=] {
      if (!row->dwgVersion && !row->makeMembers)
        return newVxRxClass(row->name, row->parent, row->proxyFlags, row->create, row->dxfName, application);
      if (!row->makeMembers)
        return newVxRxClass(row->name, row->parent, row->dwgVersion, row->maintVersion, row->proxyFlags, row->create,
                            row->dxfName, application, nullptr);
      return newVxRxClass(row->name, row->parent, row->dwgVersion, row->maintVersion, row->proxyFlags, row->create,
                          row->dxfName, application, nullptr, row->makeMembers, nullptr);
    },
    row->localizedName);
}
