// pickTrim.h
//
// Trims one of several surfaces or regions where the user points: the piece under the pick stays, as far as the tools
// and the projected curves bound it.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

// Each curve has its projection, and the blanks that it trims: all when it names none. A pick beside all blanks trims
// nothing and succeeds. Associative: the trim follows its tools.
QUARNET_API Velt::ErrorStatus vxdbTrimSurfaceByPickPoint(
  const VxArray<VxDbObjectId>& blankIds, const VxArray<VxDbObjectId>& toolIds, const VxArray<VxDbObjectId>& curveIds,
  const VxArray<VxArray<VxDbObjectId>>& curveBlankIds, VxArray<VxGeVector3d> projectionVectors,
  const VxGePoint3d& pickPoint, const VxGeVector3d& viewDirection, bool kernelFlag, bool associative);
