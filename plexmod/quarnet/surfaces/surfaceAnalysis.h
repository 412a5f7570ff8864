// surfaceAnalysis.h
//
// What palettes and commands of other modules ask about the analysis display of surfaces and solids, and about the
// highlighted inputs of surfaces that follow others.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class VxDbEntity;

// Which analysis colours a surface or solid; other entities have none.
QUARNET_API void vxdbiSetAnalysisType(VxDbEntity* entity, UInt32 type);
QUARNET_API UInt32 vxdbiGetAnalysisType(const VxDbEntity* entity);

// Over all that was drawn with an analysis of curvature since the last reset.
QUARNET_API void vxdbiSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum);
QUARNET_API void vxdbiSurfaceAnalysisGetStdDeviationCurvature(double& deviation, double& mean);
QUARNET_API void vxdbiSurfaceAnalysisGetResetCurvCalculation();

// Which inputs of an action are highlighted together with its result: from 0 (none) to 2 (all).
QUARNET_API Int32 vxdbiGetInputHighlightingOption(const VxDbObjectId& action, bool ofCreationAction);
QUARNET_API Velt::ErrorStatus vxdbiSetInputHighlightingOption(const VxDbObjectId& action, Int32 option,
                                                              bool ofCreationAction);
