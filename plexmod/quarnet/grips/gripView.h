// gripView.h
//
// What a drag on the screen means for the size of an entity. Everything here is measured in the host's current view.
#pragma once

#include "geBase.h"
#include "veltStatus.h"

class VxGiViewport;

// Where a point of the world appears: x and y on the screen, z towards the viewer.
VxGePoint3d worldToViewportPoint(const VxGiViewport& view, const VxGePoint3d& point);

// How many times as far from the base as before a grip is seen when it is dragged by the offset; negative beyond the base.
// Velt::InvalidInput, and an untouched factor, without a view, when grip and base lie on one line of sight, and for a
// factor that is not allowed.
Velt::ErrorStatus gripDragScaleFactor(const VxGePoint3d& base, const VxGePoint3d& grip, const VxGeVector3d& offset,
                                      double& factor, bool allowNegative, bool allowZero);
