// surfaceExtensions.h
//
// Protocol extensions by which other modules edit surfaces without knowing the class (body/booleanExtensions.h). They
// behave like commands of the host: entities that were used up are erased, and new ones get the current properties for new
// entities. This needs a drawing, that of the surface or the working one. Without a drawing, nothing changes.
#pragma once

#include "body/booleanExtensions.h"
#include "dbExtensions.h"

class QUARNET_API VxDbSurfaceUnionPE : public VxDbUnionPE
{
  QUARNET_CLASS(VxDbSurfaceUnionPE);
  Velt::ErrorStatus unite(VxDbEntity* first, VxDbEntity* second, VxDbEntity*& newEntity) override;
};

class QUARNET_API VxDbSurfaceSubtractPE : public VxDbSubtractPE
{
  QUARNET_CLASS(VxDbSurfaceSubtractPE);
  Velt::ErrorStatus subtract(VxDbEntity* entity, VxDbEntity* tool, VxDbEntity*& newEntity) override;
};

class QUARNET_API VxDbSurfaceIntersectPE : public VxDbIntersectPE
{
  QUARNET_CLASS(VxDbSurfaceIntersectPE);
  Velt::ErrorStatus intersect(VxDbEntity* first, VxDbEntity* second, VxArray<VxDbEntity*>& results) override;
};

class QUARNET_API VxDbSurfaceImprintPE : public VxDbImprintPE
{
  QUARNET_CLASS(VxDbSurfaceImprintPE);
  Velt::ErrorStatus imprint(VxDbEntity* entity, const VxDbEntity* imprinting) override;
};

// `results` receives the part that was cut off. If the surface keeps its shape, newEntity is the other part, to replace it.
class QUARNET_API VxDbSurfaceSlicePE : public VxDbSlicePE
{
  QUARNET_CLASS(VxDbSurfaceSlicePE);
  Velt::ErrorStatus sliceByPlane(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results,
                                 VxDbEntity*& newEntity) override;
  Velt::ErrorStatus sliceBySurface(VxDbEntity* entity, const VxDbSurface* cuttingSurface, VxArray<VxDbEntity*>& results,
                                   VxDbEntity*& newEntity) override;
};

class QUARNET_API VxDbSurfaceSectionPE : public VxDbSectionPE
{
  QUARNET_CLASS(VxDbSurfaceSectionPE);
  Velt::ErrorStatus section(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results) override;
};

// Either of the two entities may be the surface. Resulting curves are red.
class QUARNET_API VxDbSurfaceInterferencePE : public VxDbInterferencePE
{
  QUARNET_CLASS(VxDbSurfaceInterferencePE);
  Velt::ErrorStatus createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first, VxDbEntity* second,
                                              unsigned int flags) override;
};

// Returns copies of the curves from which the surface was made. The caller owns them.
class QUARNET_API VxDb3dSurfaceProfilePE : public VxDb3dProfilePE
{
  QUARNET_CLASS(VxDb3dSurfaceProfilePE);
  void getProfileCurves(VxDbEntity* entity, const VxDbSubentId&, VxArray<VxDbCurve*>& curves) override;
};

class QUARNET_API SurfaceRayIntersectPE : public VxDbRayIntersectPE
{
  QUARNET_CLASS(SurfaceRayIntersectPE);
  Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                 VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                 VxArray<VxGePoint3d>& points) override;
};
