/*
 * Tests whether an entity can be the path of a sweep and takes down how it lies, for the frames
 * and the alignment that follow. Kind, scaling of a simple 3D polyline and missing geometry are
 * tested first and end the check at once. A flat path is then searched for crossings with itself.
 * The scale factor must be set beforehand, since two of the refusals depend on it.
 */
#include "dbImpSweepOptions.h"

#include "dbPolyline.h"
#include "dbSpline.h"
#include "geEntities.h"
#include "hostHelpers.h"
#include "kelBase.h"
#include "vxText.h"

using Velt::ErrorStatus;

namespace {

enum TextId {
  PathCrossesItself = 9326,
  PathWithoutGeometry = 9329,
  NoPath = 9332,
  ScaleAlong3dPolyline = 9334,
  ScaleAlongClosedPath = 9335
};

// The curves that a sweep knows; endless ones are no path.
bool isPathKind(const VxDbEntity* entity)
{
  return VxDbCurve::cast(entity) && !VxDbRay::cast(entity) && !VxDbXline::cast(entity);
}

bool hasKinks(const VxGeCurve3d& curve)
{
  const auto* const spline = dynamic_cast<const VxGeNurbCurve3d*>(&curve);
  VxArray<double> params;
  return spline && spline->getParamsOfC1Discontinuity(params) && !params.isEmpty();
}

}   // namespace

ErrorStatus VxDbImpSweepOptions::checkPathCurve(const VxDbEntity* path, bool displayErrorMessages)
{
  const auto refuse = [displayErrorMessages](TextId text) {
    if (displayErrorMessages)
      aprintf(loadResourceString(text).c_str());
    return Velt::InvalidInput;
  };
  if (!path || !path->isReadEnabled())
    return Velt::InvalidInput;
  if (!isPathKind(path))
    return refuse(NoPath);
  const bool isScaled = std::abs(scaleFactor - 1) > VxModeler::Query::resabs();
  const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(path);
  if (isScaled && polyline && polyline->polyType() == VxDb::kSimplePoly)
    return refuse(ScaleAlong3dPolyline);
  VxGeCurve3d* made = nullptr;
  static_cast<const VxDbCurve*>(path)->getGelibCurve(made);
  const std::unique_ptr<VxGeCurve3d> curve(made);
  if (!curve)
    return refuse(PathWithoutGeometry);
  // A path with kinks passes here without the tests below, and pathPlanarity keeps the value it
  // had.
  if (hasKinks(*curve))
    return Velt::Ok;

  ErrorStatus status = Velt::Ok;
  VxGePlane plane;
  VxGeLine3d line;
  if (curve->isPlanar(plane))
  {
    VxGePoint3dArray crossings;
    if (VxDbGeUtils::intersectCurveWithSelf(curve.get(), crossings) > 0)
      status = refuse(PathCrossesItself);
    // A straight path lies in many planes, so it leaves pathPlane as it was.
    pathPlanarity = curve->isLinear(line) ? VxDb::kLinear : VxDb::kPlanar;
    if (pathPlanarity == VxDb::kPlanar)
      pathPlane = plane;
  }
  return isScaled && curve->isClosed() ? refuse(ScaleAlongClosedPath) : status;
}
