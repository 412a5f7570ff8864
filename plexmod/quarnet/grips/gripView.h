// gripView.h
//
// Tells how a drag on the screen changes the size of an entity, as measured in the host's current view.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

#include <cmath>
#include <optional>

class VxGiViewport;

// Returns the position of a point on the screen: x and y in the plane of the screen, z towards the viewer.
VxGePoint3d worldToViewportPoint(const VxGiViewport& view, const VxGePoint3d& point);

// A plane or line counts as seen from its edge or its end if its angle to the line of sight is less than this.
constexpr double kUnseenAngle = M_PI / 90;
bool isSeenFromEdge(const VxGeVector3d& normal, const VxGiViewport& view);
bool isSeenFromEnd(const VxGeVector3d& direction, const VxGiViewport& view);

// Tells how the target point of a grip drag was determined: flags of VxDbEntity::moveGripPointsAt.
namespace GripMove {
enum : int { Snapped = 1, Polar = 2, Tracked = 4, Typed = 16, Exact = Snapped | Polar | Tracked | Typed };
}

// Returns the position of the viewer's eye. Nothing if the current view has no perspective.
std::optional<VxGePoint3d> eyeOfPerspective();

// Returns the direction of the line of sight through a picked point. In a perspective view it leads from the eye of the current
// view to the point, otherwise it comes from the matrix of the view.
VxGeVector3d sightThrough(const VxGePoint3d& pick, const VxGeMatrix3d& view);

// Returns the factor by which the distance between base and grip changes on the screen when the grip is dragged by the offset; it
// is negative beyond the base. Velt::InvalidInput, with the factor unchanged, if there is no view, if grip and base lie on one line
// of sight, or if the factor is not allowed.
Velt::ErrorStatus gripDragScaleFactor(const VxGePoint3d& base, const VxGePoint3d& grip, const VxGeVector3d& offset,
                                      double& factor, bool allowNegative, bool allowZero);
