// solidExtensions.h
//
// Extensions by which other modules use solids without knowing the class, and two exported functions.
#pragma once

#include "body/booleanExtensions.h"
#include "dbExtensions.h"
#include "moduleClass.h"

class VxDb3dSolid;
class VxDbSurface;

// Returns the common volume of two solids as a new solid, if there is one. If one of the entities is a surface, the surface's
// extension is called. NothingToOffer for all other entities.
class VxDb3dSolidInterferencePE : public VxDbInterferencePE
{
  QUARNET_CLASS(VxDb3dSolidInterferencePE);
  Velt::ErrorStatus createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first, VxDbEntity* second,
                                              unsigned int flags) override;
};

// Returns the curves from which a step of the solid's history was made. They belong to the caller.
class VxDb3dSolidProfilePE : public VxDb3dProfilePE
{
  QUARNET_CLASS(VxDb3dSolidProfilePE);
  void getProfileCurves(VxDbEntity* entity, const VxDbSubentId& node, VxArray<VxDbCurve*>& curves) override;
};

// Finds where a ray meets a solid. Parameters are multiples of the direction's length. InvalidInput for other entities.
class SolidRayIntersectPE : public VxDbRayIntersectPE
{
  QUARNET_CLASS(SolidRayIntersectPE);
  Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                 VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                 VxArray<VxGePoint3d>& points) override;
};

// Extrudes a profile by the distance, and subtracts the volume from the target, a solid, surface or region. The profile is a closed
// planar curve, a region or a planar surface. If the target is a surface that cannot be changed itself, newSurface returns the
// result. NotOpenForWrite if the target is not open for write.
QUARNET_API Velt::ErrorStatus vxdbProjectCurveAndTrimBody(VxDbEntity* curve, VxDbEntity* target,
                                                          const VxGeVector3d& direction, double distance,
                                                          VxDbSurface*& newSurface);

// 0 while the body is not in memory: it is not loaded for this.
QUARNET_API Int32 vxdbGetNumberOfFaces(const VxDb3dSolid* solid);
