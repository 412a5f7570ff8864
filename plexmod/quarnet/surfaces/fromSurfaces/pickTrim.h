// pickTrim.h
//
// Of several surfaces or regions, trims the one that the user picks. Keeps the piece at the pick point, which the tools
// and the projected curves bound, and removes the rest.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

// For each curve, projectionVectors has its direction of projection, and curveBlankIds the blanks that it trims: all,
// if that entry is empty. If the pick hits no blank, or nothing bounds the picked piece, nothing is trimmed and the
// status is Ok. With `associative` the trim follows its tools.
QUARNET_API Velt::ErrorStatus vxdbTrimSurfaceByPickPoint(
  const VxArray<VxDbObjectId>& blankIds, const VxArray<VxDbObjectId>& toolIds, const VxArray<VxDbObjectId>& curveIds,
  const VxArray<VxArray<VxDbObjectId>>& curveBlankIds, VxArray<VxGeVector3d> projectionVectors,
  const VxGePoint3d& pickPoint, const VxGeVector3d& viewDirection, bool kernelFlag, bool associative);
