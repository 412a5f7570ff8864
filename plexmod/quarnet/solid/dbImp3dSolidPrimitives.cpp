/*
 * Makes a solid's body from plain sizes: box, wedge, frustum, cone, sphere, torus or pyramid. Each
 * shape first checks its sizes against the kernel's resolution, then hands createPrimitive two
 * callables, one that adds a step to the history and one that calls the kernel directly.
 * createPrimitive runs just one of them, and either way the new body ends in adoptBody. A status
 * that tests as true is an error throughout, so success is the case that falls through.
 */
#include "dbImp3dSolid.h"

#include "kelBase.h"
#include "kelSolid.h"
#include "kernel/kernelRuntime.h"
#include "solhist/dbShHistory.h"

#include <cmath>

using Velt::ErrorStatus;
namespace VxApp = VxModeler::VxApp;

namespace {

// Returns the length below which the kernel treats lengths as 0.
double resolution()
{
  // Without a kernel the limit is 0, so the checks below still refuse zero and negative sizes, and
  // a missing kernel is left for createPrimitive to report.
  return kernelReady() ? VxModeler::Query::resabs() : 0;
}

}   // namespace

ErrorStatus VxDbImp3dSolid::createByHistory(const std::function<ErrorStatus(VxDbShHistory&, BODY*&)>& create,
                                            bool keepHistory)
{
  // The opened history is tested before it is dereferenced; if it could not be opened, create is
  // not called and the status of the opening is returned.
  const OpenedHistory history(m_history, VxDb::kForWrite);
  BODY* body = nullptr;
  if (const ErrorStatus status = history ? create(*history, body) : history.status())
    return status;
  // The colour and material may have been set before the solid had a body.
  history->setColor(color());
  history->setMaterial(materialId());
  return adoptBody(KelOwner<BODY>(body), keepHistory);
}

// Makes a primitive by a step of the history if the solid records one, otherwise directly by the kernel.
template<class ByHistory, class ByKernel>
ErrorStatus VxDbImp3dSolid::createPrimitive(ByHistory byHistory, ByKernel byKernel)
{
  // Tested before anything is made, so an object that is not a 3D solid gets neither a step nor a
  // body.
  if (!VxDb3dSolid::cast(static_cast<VxRxObject*>(self())))
    return Velt::WrongKind;
  BODY* body = nullptr;
  // A status from the history is passed on as it is, whereas each failure of the direct call
  // becomes KernelFailure.
  if (recordsSteps())
    return createByHistory(byHistory);
  if (!kernelReady() || byKernel(body))
    return Velt::KernelFailure;
  return adoptBody(KelOwner<BODY>(body));
}

ErrorStatus VxDbImp3dSolid::createBox(double length, double width, double height)
{
  const double least = resolution();
  // The negated form also refuses NaN, since a comparison with NaN is false; a test such as length
  // <= least would let it pass.
  if (!(length > least && width > least && height > least))
    return Velt::SizeOutOfRange;
  return createPrimitive(
    [&](VxDbShHistory& history, BODY*& body) { return history.createBox(length, width, height, body); },
    [&](BODY*& body) { return VxApp::box(length, width, height, body); });
}

// Negative sizes mirror the wedge.
ErrorStatus VxDbImp3dSolid::createWedge(double length, double width, double height)
{
  const double least = resolution();
  // Only the magnitude is checked, and the sign goes on to the kernel or the history: a length of
  // -5 passes, one of 0 does not.
  if (!(std::abs(length) > least && std::abs(width) > least && std::abs(height) > least))
    return Velt::SizeOutOfRange;
  return createPrimitive(
    [&](VxDbShHistory& history, BODY*& body) { return history.createWedge(length, width, height, body); },
    [&](BODY*& body) { return VxApp::wedge(length, width, height, body); });
}

ErrorStatus VxDbImp3dSolid::createFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
  // The pointer to member picks the step to record; it has no effect on a solid without history.
  return createConical(&VxDbShHistory::createFrustum, height, xRadius, yRadius, topXRadius);
}

ErrorStatus VxDbImp3dSolid::createCone(double height, double xRadius, double yRadius, double topXRadius)
{
  return createConical(&VxDbShHistory::createCone, height, xRadius, yRadius, topXRadius);
}

// Frustum and cone have the same body, but are different steps of a history.
template<class Step>
ErrorStatus VxDbImp3dSolid::createConical(Step step, double height, double xRadius, double yRadius, double topXRadius)
{
  const double least = resolution();
  // The top radius alone may be 0, for a shape that ends in a point: radii 4 and 4 with top 0
  // pass, with top -1 they do not.
  if (!(height > least && xRadius > least && yRadius > least && topXRadius >= 0))
    return Velt::SizeOutOfRange;
  return createPrimitive(
    [&](VxDbShHistory& history, BODY*& body) { return (history.*step)(height, xRadius, yRadius, topXRadius, body); },
    [&](BODY*& body) { return VxApp::frustum(height, xRadius, yRadius, topXRadius, body); });
}

ErrorStatus VxDbImp3dSolid::createSphere(double radius)
{
  if (!(radius > resolution()))
    return Velt::SizeOutOfRange;
  return createPrimitive([&](VxDbShHistory& history, BODY*& body) { return history.createSphere(radius, body); },
                         [&](BODY*& body) { return VxApp::sphere(VxGePoint3d::kOrigin, radius, body); });
}

// With a negative major radius, the body is the inner part of a torus whose circle crosses the axis: a lemon.
ErrorStatus VxDbImp3dSolid::createTorus(double majorRadius, double minorRadius)
{
  const double least = resolution();
  const bool isLemon = majorRadius < 0;
  // A lemon needs a major radius smaller in magnitude than the minor one: -3 with 5 passes, while
  // -5 with 5 is refused because the circle would no longer cross the axis. A positive major
  // radius is not compared with the minor one, so 2 with 5 passes.
  if (!(minorRadius > least && std::abs(majorRadius) > least) ||
      (isLemon && std::abs(majorRadius) + least >= minorRadius))
    return Velt::SizeOutOfRange;
  return createPrimitive(
    [&](VxDbShHistory& history, BODY*& body) { return history.createTorus(majorRadius, minorRadius, body); },
    [&](BODY*& body) { return VxApp::torus(VxGePoint3d::kOrigin, majorRadius, minorRadius, body); });
}

ErrorStatus VxDbImp3dSolid::createPyramid(double height, int sides, double radius, double topRadius)
{
  constexpr int kFewestSides = 3, kMostSides = 32;
  const double least = resolution();
  // Both 3 and 32 sides are allowed. The lower limit also keeps a negative count from reaching the
  // cast to unsigned in the kernel call.
  if (!(radius > least && topRadius >= 0 && height > least) || sides < kFewestSides || sides > kMostSides)
    return Velt::SizeOutOfRange;
  return createPrimitive(
    [&](VxDbShHistory& history, BODY*& body) { return history.createPyramid(height, sides, radius, topRadius, body); },
    [&](BODY*& body) { return VxApp::pyramid(height, radius, radius, topRadius, static_cast<unsigned>(sides), body); });
}
