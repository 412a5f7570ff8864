// profileChecks.h
//
// What sweeps, revolutions and lofts ask alike of the entities that they are made from.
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

// Of a flat one; straight ones lie in many.
std::optional<VxGePlane> planeOf(const VxDbEntity& entity);
// Null for what has no shape.
std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity);
// The borders of a region or surface, each edge one curve.
std::vector<std::unique_ptr<VxGeCurve3d>> bordersOf(const VxDbEntity& area);

// The curves among new entities; the others are deleted.
void keepCurves(const VxArray<VxDbEntity*>& entities, VxArray<VxDbCurve*>& curves);

// Whether a straight piece of the profile runs along the direction, which it cannot be swept in.
bool hasPieceAlong(const VxDbEntity& profile, const VxGeVector3d& direction);

bool hasKinks(const VxGeCurve3d& curve);        // only splines are looked at
bool crossesItself(const VxGeCurve3d& curve);   // false for a spline with kinks

// Where a sweep along the path begins, and which way the path runs there.
Velt::ErrorStatus startOfPath(const VxDbCurve& path, bool atStart, VxGePoint3d& point, VxGeVector3d& tangent);

// The point of an axis that is nearest to the middle of a profile.
VxGePoint3d getAxisPointNearProfile(const VxDbEntity& profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);
// The axis beside a profile and a little farther at both ends; new, the caller's. Null where the profile has no extent.
VxDbLine* makeRevolveAxisLine(const VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis);

// The plane nearest to some points of the curves; false when they all lie on a line.
bool fitPlane(const std::vector<std::unique_ptr<VxGeCurve3d>>& curves, VxGePlane& plane);

// Answers the status, and tells the user why when it is to be shown.
Velt::ErrorStatus refuse(int text, bool isShown, Velt::ErrorStatus status = Velt::InvalidInput);
