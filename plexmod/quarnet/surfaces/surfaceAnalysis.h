// surfaceAnalysis.h
//
// Functions for palettes and commands of other modules: for the analysis display of surfaces and solids, and for the
// highlighting of inputs together with the surfaces made from them.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class VxDbEntity;

// The analysis by which a surface or solid is coloured. Other entities have none.
QUARNET_API void vxdbiSetAnalysisType(VxDbEntity* entity, UInt32 type);
QUARNET_API UInt32 vxdbiGetAnalysisType(const VxDbEntity* entity);

// The curvature of everything that was drawn with a curvature analysis since the last reset.
QUARNET_API void vxdbiSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum);
QUARNET_API void vxdbiSurfaceAnalysisGetStdDeviationCurvature(double& deviation, double& mean);
QUARNET_API void vxdbiSurfaceAnalysisGetResetCurvCalculation();

// Which inputs of an action are highlighted together with its result: from 0 (none) to 2 (all).
QUARNET_API Int32 vxdbiGetInputHighlightingOption(const VxDbObjectId& action, bool ofCreationAction);
QUARNET_API Velt::ErrorStatus vxdbiSetInputHighlightingOption(const VxDbObjectId& action, Int32 option,
                                                              bool ofCreationAction);
