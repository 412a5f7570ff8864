// osnap3d.h
//
// Points in space that the cursor snaps to: on the faces of solids, surfaces, regions and meshes, and on splines and 3D polylines.
// If an entity has no such point for a mode, an ordinary object snap is used.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

enum Osnap3dMode {
  kOsnap3dVertex = 2,   // on faces, the control point nearest to the cursor; on curves, all control points
  kOsnap3dMidpoint = 4,
  kOsnap3dFaceCenter = 8,
  kOsnap3dKnot = 16,
  kOsnap3dPerpendicular = 32,   // foot of the perpendicular from the last point
  kOsnap3dNearestFace = 64      // point of the face under the cursor
};

// Adds the snap points of the part with the marker, for a single mode. The last two arguments are not used. NotApplicable for an
// unknown mode, InvalidInput for an entity of another kind, NothingToOffer if an entity without knots is asked for them.
QUARNET_API Velt::ErrorStatus vxdb3dOsnapCustomGetOsnapInfo(int mode, VxDbEntity* entity, Int64 marker,
                                                            const VxGePoint3d& pick, const VxGePoint3d& last,
                                                            const VxGeMatrix3d& view, VxGePoint3dArray& points,
                                                            VxArray<int>& geomIds, const VxArray<VxGeCurve3d*>&,
                                                            const VxArray<int>&);
