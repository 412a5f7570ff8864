// core2dKelHost.h
//
// Implements the interface through which the host's 2D functions use bodies, faces and curves. The module registers this object
// with the host when it is initialised, and removes it when it is unloaded.
#pragma once

#include "dbAdaptors.h"

class VxDbCore2dKelHost final : public IVxDbCore2dKelHost
{
public:
  static VxDbCore2dKelHost& instance();

  bool isCurveSelfIntersecting(const VxGeCurve3d& curve, VxDbCurve* dbCurve, bool& selfIntersecting) override;
  Velt::ErrorStatus getRegionLoopCurves(VxDbEntity* entity, VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                        VxArray<int>& edgesPerFace, VxArray<void*>& curves) override;
  Velt::ErrorStatus createRegionsFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions) override;
  VxDbSubentId getBoundaryEdgeFace(VxDbEntity* entity, const VxDbSubentId& edge) override;
  VxDbRegion* createRegionFromCurve(VxDbEntity* curve) override;
  Velt::ErrorStatus getFaceNormalAtPoint(const VxGePoint3d& point, const VxDbFaceRef& face, VxGeVector3d& normal,
                                         VxGePoint3d& pointOnFace) override;
  Velt::ErrorStatus createActionParamForGeomRef(const VxDbGeomRef* ref, VxDbAssocActionParam*& param) override;
  Velt::ErrorStatus getGeomRefFromActionParam(VxDbAssocActionParam* param, VxDbGeomRef*& ref) override;
  Velt::ErrorStatus setGeomRefOnActionParam(VxDbAssocActionParam* param, const VxDbGeomRef* ref) override;
  Velt::ErrorStatus filletCurves(const VxGeCurve3d* first, double firstParam, const VxGeCurve3d* second,
                                 double secondParam, const VxGeVector3d& normal, double radius, VxGeCurve3d*& fillet,
                                 double& firstParamOut, double& secondParamOut, bool& splineFallback) override;
  Velt::ErrorStatus setPrimitiveNodeMaterialId(VxDbObjectId primitive, VxDbObjectId material) override;
  Velt::ErrorStatus convertKestrinEdgeId(BODY* body, int edgeId, VxDbSubentId& subentId) override;
  Velt::ErrorStatus convertToKestrinEdgeId(BODY* body, VxDbSubentId subentId, int& edgeId) override;
};
