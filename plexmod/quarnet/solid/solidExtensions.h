// solidExtensions.h
//
// What other modules ask of solids without knowing the class, and two services of solids for them.
#pragma once

#include "body/booleanExtensions.h"
#include "dbExtensions.h"
#include "moduleClass.h"

class VxDb3dSolid;
class VxDbSurface;

// What two entities have in common: of two solids one new solid, or nothing. A surface among them answers by its own
// extension; NothingToOffer for everything else.
class VxDb3dSolidInterferencePE : public VxDbInterferencePE
{
  QUARNET_CLASS(VxDb3dSolidInterferencePE);
  Velt::ErrorStatus createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first, VxDbEntity* second,
                                              unsigned int flags) override;
};

// The curves from which a step of the solid's history was made; the caller's.
class VxDb3dSolidProfilePE : public VxDb3dProfilePE
{
  QUARNET_CLASS(VxDb3dSolidProfilePE);
  void getProfileCurves(VxDbEntity* entity, const VxDbSubentId& node, VxArray<VxDbCurve*>& curves) override;
};

// Where a ray meets a solid. Parameters count in lengths of the direction. InvalidInput for what is no solid.
class SolidRayIntersectPE : public VxDbRayIntersectPE
{
  QUARNET_CLASS(SolidRayIntersectPE);
  Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                 VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                 VxArray<VxGePoint3d>& points) override;
};

// Takes away from the target, a solid, surface or region, what a profile sweeps over on its way: a closed flat curve, a
// region or a flat surface. A surface that keeps its shape gives a new one. NotOpenForWrite for a target that is not open
// for write.
QUARNET_API Velt::ErrorStatus vxdbProjectCurveAndTrimBody(VxDbEntity* curve, VxDbEntity* target,
                                                          const VxGeVector3d& direction, double distance,
                                                          VxDbSurface*& newSurface);

// Of the body in memory: none is loaded for it.
QUARNET_API Int32 vxdbGetNumberOfFaces(const VxDb3dSolid* solid);
