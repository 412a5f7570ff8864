/*
 * Gives splines new curves that the modelling kernel has computed. Rebuilding, point editing and
 * both extensions pass their kernel call as a lambda to editCurve, which makes a temporary wire,
 * runs the call on it and converts the wire back. A periodic fit needs no wire and sets the fitted
 * curve directly. In each case the spline is changed only in the last step.
 */
#include "splineHost.h"

#include "convert/kernelCurves.h"
#include "dbImpSpline.h"
#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelCall.h"
#include "surfaces/profiles/profileWires.h"

#include <vector>

using Velt::ErrorStatus;
namespace CurveUtils = VxModeler::CurveUtils;

namespace {

// Says what becomes of the fit data of the old curve. Dropped leaves the converted curve as it is;
// Renewed builds fit data for it, but only if the old curve had some.
enum class FitPoints { Dropped, Renewed };

// The edit gets a wire that stays owned here, so it must neither delete nor keep it. It returns
// zero for success; any other status ends the function before the spline is touched.
template<class Edit>
ErrorStatus editCurve(VxDbSpline* spline, FitPoints fitPoints, const Edit& edit)
{
  const VxGeNurbCurve3d* const curve = spline->impSpline()->curve();
  if (!curve)
    return Velt::InvalidInput;
  if (!kernelReady())
    return Velt::KernelFailure;
  const KelOwner<BODY> wire(VxModeler::Create::wireFromVxGeCurve(*curve, false, true, true, true));
  if (!wire)
    return Velt::InvalidInput;
  if (const ErrorStatus status = edit(wire.get()))
    return status;
  std::unique_ptr<VxGeNurbCurve3d> edited(nurbCurveFromKelSpline(wire.get()));
  if (!edited)
    return Velt::KernelFailure;
  // The pointer still refers to the old curve of the spline, so this test has to come before
  // setCurvePtr replaces that curve.
  if (fitPoints == FitPoints::Renewed && curve->hasFitData())
    edited->buildFitData(VxGe::kCustomParameterization);
  // From the release on, the curve belongs to the spline.
  spline->impSpline()->setCurvePtr(edited.release(), true);
  return Velt::Ok;
}

// Each pointer is cast to EDGE first and then converted to its base ENTITY. A cast from void
// straight to ENTITY would skip any address adjustment between the two classes.
VxArray<ENTITY*> entitiesOf(const VxArray<void*>& edges)
{
  VxArray<ENTITY*> entities;
  for (void* const edge : edges)
    entities.append(static_cast<EDGE*>(edge));
  return entities;
}

}   // namespace

VxDbSplineHost& VxDbSplineHost::instance()
{
  static VxDbSplineHost host;
  return host;
}

ErrorStatus VxDbSplineHost::setPeriodicFit(VxDbSpline* spline, const VxArray<VxGePoint3d>& points, int degree,
                                           double fitTolerance, int knotParameterization)
{
  VxGeNurbCurve3d* curve = nullptr;
  if (const ErrorStatus status = fitPeriodicSpline(
        points, degree, fitTolerance, static_cast<VxGe::KnotParameterization>(knotParameterization), curve))
    return status;
  spline->impSpline()->setCurvePtr(curve, true);
  return Velt::Ok;
}

ErrorStatus VxDbSplineHost::rebuild(VxDbSpline* spline, int degree, const VxGeKnotVector& knots)
{
  return editCurve(spline, FitPoints::Dropped, [&](BODY* wire) {
    return statusOf(CurveUtils::splineRebuild(wire, degree, knots, true, true, true));
  });
}

ErrorStatus VxDbSplineHost::editPoint(VxDbSpline* spline, double param, const VxGePoint3d& point,
                                      const VxGeVector3d* tangent)
{
  return editCurve(spline, FitPoints::Renewed, [&](BODY* wire) {
    return statusOf(CurveUtils::splineEditPoint(wire, param, point, tangent, true, true, true));
  });
}

ErrorStatus VxDbSplineHost::extendByLength(VxDbSpline* spline, double length, int end, CurveUtils::ExtensionType type,
                                           bool flag)
{
  return editCurve(spline, FitPoints::Dropped,
                   [&](BODY* wire) { return VxModeler::VxApp::extendSplineByLength(wire, length, end, type, flag); });
}

ErrorStatus VxDbSplineHost::extendToBoundaries(VxDbSpline* spline, const VxArray<VxDbEntity*>& boundaries,
                                               const VxGePlane* plane, CurveUtils::ExtensionType type, bool first,
                                               bool second)
{
  // editCurve makes the same check, but the boundary wires are built before it runs and need the
  // kernel too.
  if (!kernelReady())
    return Velt::KernelFailure;
  VxArray<void*> wires, extendable, fixed;
  vxdbMakeWireListForExtendBoundary(boundaries, wires, extendable, fixed, second);
  // The list is filled with raw pointers. These owners free the wires on every return below, and
  // they outlive the lambda that uses the boundary edges.
  std::vector<KelOwner<BODY>> owned;
  for (void* const wire : wires)
    owned.emplace_back(static_cast<BODY*>(wire));
  // Leaving before editCurve also spares the spline a conversion there and back that would replace
  // its curve for nothing.
  if (extendable.isEmpty() && fixed.isEmpty())
    return Velt::Ok;
  return editCurve(spline, FitPoints::Renewed, [&](BODY* wire) {
    return VxModeler::VxApp::extendSplineCurve(wire, entitiesOf(extendable), entitiesOf(fixed), plane, type, first,
                                               second);
  });
}
