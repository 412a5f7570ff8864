// profileChecks.h
//
// Checks and measurements of the entities from which sweeps, revolutions and lofts are made.
#pragma once

#include "gePlane.h"
#include "veltStatus.h"
#include "vxArray.h"

#include <memory>
#include <optional>
#include <vector>

class VxDbCurve;
class VxDbEntity;
class VxDbLine;
class VxGeCurve3d;

bool isProfileCurve(const VxDbEntity* entity);   // false for unbounded curves
bool isFlat(VxDbEntity* profile);                // true for a straight profile as well
bool isMultiFace(const VxDbEntity* entity);      // true for a region or surface of several faces

// Returns the plane of a flat entity. Nothing for a straight one, which lies in many planes.
std::optional<VxGePlane> planeOf(const VxDbEntity& entity);
// Null if the entity is no curve or has no valid shape.
std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity);
// Returns the boundary of a region or surface, one curve for each edge.
std::vector<std::unique_ptr<VxGeCurve3d>> bordersOf(const VxDbEntity& area);

// Appends the curves among new entities, and deletes the other entities.
void keepCurves(const VxArray<VxDbEntity*>& entities, VxArray<VxDbCurve*>& curves);

// True if the profile has a straight segment along the direction. It cannot be swept in this direction then.
bool hasSegmentAlong(const VxDbEntity& profile, const VxGeVector3d& direction);

bool hasKinks(const VxGeCurve3d& curve);        // false for all curves but splines
bool crossesItself(const VxGeCurve3d& curve);   // always false for splines with kinks

// Returns the point at which a sweep along the path begins, its start or its end, and the direction of the path there.
Velt::ErrorStatus startOfPath(const VxDbCurve& path, bool atStart, VxGePoint3d& point, VxGeVector3d& tangent);

// Returns the point of an axis that is nearest to the middle of a profile.
VxGePoint3d getAxisPointNearProfile(const VxDbEntity& profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);
// Returns a new line on the axis beside the profile, which extends a little beyond the profile at both ends. The caller
// owns it. Null if the profile has no extent along the axis.
VxDbLine* makeRevolveAxisLine(const VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);

// Returns the plane nearest to some points of the curves. False if the points all lie on a line.
bool fitPlane(const std::vector<std::unique_ptr<VxGeCurve3d>>& curves, VxGePlane& plane);

// Returns `status`. If isShown is set, also shows the user the text with the reason.
Velt::ErrorStatus refuse(int text, bool isShown, Velt::ErrorStatus status = Velt::InvalidInput);
