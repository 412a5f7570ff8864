// gatewaySurface.h
//
// Functions for other modules that make and edit bodies and surfaces: extruded, swept, revolved, lofted, blended,
// filled, extended and trimmed ones. They call the kernel functions of the same names (kelSurf.h), where arguments and
// results are explained, and also which profiles are consumed. They do not load the kernel, and fail without it
// (KernelFailure).
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

class VxDbBlendOptions;
class VxDbEntity;
class VxDbLoftOptions;
class VxDbLoftProfileData;
class VxDbObjectId;
class VxDbSurfaceTrimInfo;
class VxDbSweepOptions;
namespace VxModeler {
namespace VxApp {
class TrimSurfaceWithTrimInfo;
}
}   // namespace VxModeler

namespace VxDbKel {

using ES = Velt::ErrorStatus;

QUARNET_API ES extrudeEntity(const VxDbEntity* entity, const VxDbSweepOptions& options, const VxGeVector3d& direction,
                             bool solid, BODY*& body, ENTITY* profile, BODY** extra);
QUARNET_API ES extrudeEntity(ENTITY* profile, const VxDbSweepOptions& options, const VxGeVector3d& direction,
                             bool solid, BODY*& body);
QUARNET_API ES sweepEntity(const VxDbEntity* profile, const VxDbEntity* path, const VxDbSweepOptions& options,
                           const VxGeVector3d& direction, bool solid, VxGeVector3d& rail, BODY*& body, bool reversed,
                           bool perpendicular, ENTITY* kelProfile, ENTITY* kelPath, BODY** extra);
QUARNET_API ES revolveEntity(ENTITY* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                             bool solid, BODY*& body, bool flag);
QUARNET_API ES revolveSheet(BODY*& body, const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                            bool& selfCrossing, bool flag);
QUARNET_API ES loftProfiles(BODY*& body, const VxArray<VxDbLoftProfileData*>& sections,
                            const VxArray<VxDbLoftProfileData*>& guides, bool solid, const VxDbLoftOptions& options,
                            bool flag);
QUARNET_API ES loftProfilesAlongPath(BODY*& body, const VxArray<VxDbLoftProfileData*>& sections,
                                     const VxDbLoftProfileData& path, bool solid, const VxDbLoftOptions& options,
                                     bool flag);
// `first` returns the coedge on the first U curve.
QUARNET_API ES networkLoft(BODY*& body, const VxArray<VxDbLoftProfileData*>& uCurves,
                           const VxArray<VxDbLoftProfileData*>& vCurves, COEDGE*& first, bool flag);
QUARNET_API ES blendSurface(BODY*& body, const VxArray<VxDbLoftProfileData*>& profiles, const VxDbBlendOptions& options,
                            bool flag);
QUARNET_API ES patchSurface(BODY*& body, const VxArray<void*>& boundary, const VxArray<void*>& constraints, bool flag);

QUARNET_API ES filletSurfaces(BODY*& first, const VxGePoint3d& firstPick, BODY*& second, const VxGePoint3d& secondPick,
                              double radius, int trim, const VxGeVector3d& view, BODY*& fillet);
QUARNET_API ES filletSurfaces(BODY*& first, FACE* firstFace, double firstU, double firstV, BODY*& second,
                              FACE* secondFace, double secondU, double secondV, double radius, int trim, BODY*& fillet);

QUARNET_API ES extendSurface(BODY* body, const VxArray<EDGE*>& edges, double distance, unsigned mode, BODY*& extension);
QUARNET_API ES projectCurveOnBody(BODY* body, BODY* curve, double x, double y, double z, ENTITY*& result);
QUARNET_API ES convertToSpline(ENTITY* entity);

// Trims a surface of the drawing: start works on a copy, end puts it into the drawing.
class QUARNET_API TrimSurfaceWithTrimInfo
{
public:
  TrimSurfaceWithTrimInfo() = default;
  ~TrimSurfaceWithTrimInfo();
  TrimSurfaceWithTrimInfo(const TrimSurfaceWithTrimInfo&) = delete;
  TrimSurfaceWithTrimInfo& operator=(const TrimSurfaceWithTrimInfo&) = delete;

  ES start(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims, bool flag, int option,
           VxArray<EDGE*>& edges, VxArray<VxArray<FACE*>>& faces);
  // End and getNewBlankBodies return KernelFailure if start has not been called.
  ES end(const VxDbObjectId& surface, double& area);
  ES getNewBlankBodies(VxArray<ENTITY*>& bodies);
  void setDeleteBlank(bool on);   // ignored if start has not been called

private:
  VxModeler::VxApp::TrimSurfaceWithTrimInfo* m_trim = nullptr;
};

}   // namespace VxDbKel

// Numbers the edges of a profile. Each side face of a body made from it can then be identified by its edge.
QUARNET_API void tagProfileEdgeIndices(BODY* profile);
