// dynamicUcs.h
//
// A coordinate system for the face under the cursor. It lies in the face, begins at the edge next to the cursor and runs
// along it, to the right on the screen.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

class VxDbSubDMesh;

// Works on planar faces of solids. NotApplicable if the face is not planar, or if the line of sight misses it.
class VxDb3dSolidDynamicUCSPE : public VxDbDynamicUCSPE
{
  QUARNET_CLASS(VxDb3dSolidDynamicUCSPE);
  Velt::ErrorStatus candidatePlanes(VxArray<VxGePlane>& planes, double& distanceToEdge, double& objectWidth,
                                    double& objectHeight, VxDbEntity* entity, const VxDbSubentId& subent,
                                    const VxGePlane& view, int flags) override;
};

// Works on faces of meshes. The extension is registered for all entities, and returns NothingToOffer for others.
class VxDbEntityDynamicUCSPE : public VxDbDynamicUCSPE
{
  QUARNET_CLASS(VxDbEntityDynamicUCSPE);
  Velt::ErrorStatus candidatePlanes(VxArray<VxGePlane>& planes, double& distanceToEdge, double& objectWidth,
                                    double& objectHeight, VxDbEntity* entity, const VxDbSubentId& subent,
                                    const VxGePlane& view, int flags) override;
};

// Returns a plane in the face whose x axis runs along the edge that is nearest to the point. NothingToOffer if no edge has a
// length.
QUARNET_API Velt::ErrorStatus getClosestEdge(const VxDbSubDMesh* mesh, const VxGePoint3d& point,
                                             const VxDbSubentId& face, VxGePlane& plane, double& distance);
