// gripView.h
//
// What a drag on the screen means for the size of an entity. Everything here is measured in the host's current view.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

#include <cmath>
#include <optional>

class VxGiViewport;

// Where a point of the world appears: x and y on the screen, z towards the viewer.
VxGePoint3d worldToViewportPoint(const VxGiViewport& view, const VxGePoint3d& point);

// Between a line of sight and what is then seen from its edge or its end.
constexpr double unseenAngle = M_PI / 90;
bool isSeenFromEdge(const VxGeVector3d& normal, const VxGiViewport& view);
bool isSeenFromEnd(const VxGeVector3d& direction, const VxGiViewport& view);

// How the point was found that a grip is dragged to: flags of VxDbEntity::moveGripPointsAt.
namespace GripMove {
enum : int { Snapped = 1, Polar = 2, Tracked = 4, Typed = 16, Exact = Snapped | Polar | Tracked | Typed };
}

// Where the viewer's eye is; none when the current view has no perspective.
std::optional<VxGePoint3d> eyeOfPerspective();

// What the user sees under the cursor lies along this line through the picked point. The matrix is that of the view; with
// perspective the current view tells where the eye is, and the line leads away from it.
VxGeVector3d sightThrough(const VxGePoint3d& pick, const VxGeMatrix3d& view);

// How many times as far from the base as before a grip is seen when it is dragged by the offset; negative beyond the base.
// Velt::InvalidInput, and an untouched factor, without a view, when grip and base lie on one line of sight, and for a
// factor that is not allowed.
Velt::ErrorStatus gripDragScaleFactor(const VxGePoint3d& base, const VxGePoint3d& grip, const VxGeVector3d& offset,
                                      double& factor, bool allowNegative, bool allowZero);
