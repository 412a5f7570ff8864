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

bool isProfileCurve(const VxDbEntity* entity);   // endless curves are not
bool isFlat(VxDbEntity* profile);                // straight ones are
bool isMultiFace(const VxDbEntity* entity);      // a region or surface of several faces

// Returns the plane of a flat entity. Nothing for a straight one, which lies in many planes.
std::optional<VxGePlane> planeOf(const VxDbEntity& entity);
// Null for what has no shape.
std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity);
// The borders of a region or surface, each edge one curve.
std::vector<std::unique_ptr<VxGeCurve3d>> bordersOf(const VxDbEntity& area);

// The curves among new entities; the others are deleted.
void keepCurves(const VxArray<VxDbEntity*>& entities, VxArray<VxDbCurve*>& curves);

// True if the profile has a straight segment along the direction. It cannot be swept in this direction then.
bool hasSegmentAlong(const VxDbEntity& profile, const VxGeVector3d& direction);

bool hasKinks(const VxGeCurve3d& curve);        // only splines are looked at
bool crossesItself(const VxGeCurve3d& curve);   // false for a spline with kinks

// Where a sweep along the path begins, and which way the path runs there.
Velt::ErrorStatus startOfPath(const VxDbCurve& path, bool atStart, VxGePoint3d& point, VxGeVector3d& tangent);

// The point of an axis that is nearest to the middle of a profile.
VxGePoint3d getAxisPointNearProfile(const VxDbEntity& profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);
// Returns a new line, owned by the caller, on the axis beside the profile, a little longer than this at both ends. Null
// if the profile has no extent along the axis.
VxDbLine* makeRevolveAxisLine(const VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);

// The plane nearest to some points of the curves; false when they all lie on a line.
bool fitPlane(const std::vector<std::unique_ptr<VxGeCurve3d>>& curves, VxGePlane& plane);

// Returns `status`. If isShown is set, also shows the user the text with the reason.
Velt::ErrorStatus refuse(int text, bool isShown, Velt::ErrorStatus status = Velt::InvalidInput);
