#include "surfaceAnalysis.h"

#include "assocActionBody.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "kelDraw.h"
#include "kernel/kernelRuntime.h"

using Velt::ErrorStatus;

namespace {

VxDbImpModelerGeometry* analysable(const VxDbEntity* entity)
{
  const BodyKind kind = bodyKindOf(entity);
  return kind == BodyKind::Surface || kind == BodyKind::Solid ? VxDbImpModelerGeometry::getImpModelerGeometry(entity)
                                                              : nullptr;
}

}   // namespace

void vxdbiSetAnalysisType(VxDbEntity* entity, UInt32 type)
{
  if (VxDbImpModelerGeometry* const geometry = analysable(entity))
    geometry->setAnalysisType(type);
}

UInt32 vxdbiGetAnalysisType(const VxDbEntity* entity)
{
  const VxDbImpModelerGeometry* const geometry = analysable(entity);
  return geometry ? geometry->analysisType() : 0;
}

// As long as the kernel is not loaded, no surface has been analysed, so there is nothing to return or to reset.
void vxdbiSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum)
{
  if (modelerIsLoaded())
    VxModeler::modelerSurfaceAnalysisGetMaxMinCurvature(maximum, minimum);
}

void vxdbiSurfaceAnalysisGetStdDeviationCurvature(double& deviation, double& mean)
{
  if (modelerIsLoaded())
    VxModeler::modelerSurfaceAnalysisGetStandardDeviation(deviation, mean);
}

void vxdbiSurfaceAnalysisGetResetCurvCalculation()
{
  if (modelerIsLoaded())
    VxModeler::modelerSurfaceAnalysisResetCurvCalculation();
}

Int32 vxdbiGetInputHighlightingOption(const VxDbObjectId& action, bool ofCreationAction)
{
  return VxDbImpAssocActionBody::inputHighlighting(action, ofCreationAction);
}

ErrorStatus vxdbiSetInputHighlightingOption(const VxDbObjectId& action, Int32 option, bool ofCreationAction)
{
  if (option < VxDbImpAssocActionBody::kNoInputs || option > VxDbImpAssocActionBody::kAllInputs)
    return Velt::InvalidInput;
  return VxDbImpAssocActionBody::setInputHighlighting(action, option, ofCreationAction);
}
