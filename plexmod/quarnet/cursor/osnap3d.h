// osnap3d.h
//
// Points in space that the cursor snaps to: on the faces of solids, surfaces, regions and meshes, and on splines and 3D
// polylines. What has no point of its own for a mode offers that of its ordinary snaps.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

enum Osnap3dMode {
  kOsnap3dVertex = 2,   // the control point next to the cursor, all of a curve
  kOsnap3dMidpoint = 4,
  kOsnap3dFaceCenter = 8,
  kOsnap3dKnot = 16,
  kOsnap3dPerpendicular = 32,   // from the last point
  kOsnap3dNearestFace = 64      // under the cursor
};

// One mode at a time, for what was picked: that is the marker. Points are added. The last two lists, of the host's curves,
// are not needed. NotApplicable for another mode, InvalidInput for an entity of another kind, NothingToOffer for knots of
// what has none.
QUARNET_API Velt::ErrorStatus vxdb3dOsnapCustomGetOsnapInfo(int mode, VxDbEntity* entity, Int64 marker,
                                                            const VxGePoint3d& pick, const VxGePoint3d& last,
                                                            const VxGeMatrix3d& view, VxGePoint3dArray& points,
                                                            VxArray<int>& geomIds, const VxArray<VxGeCurve3d*>&,
                                                            const VxArray<int>&);
