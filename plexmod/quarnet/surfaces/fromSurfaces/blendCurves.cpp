/*
 * Builds a blend spline between chosen ends of two curves. Both curves become kernel wires, the
 * modeler computes the spline data from the edge at each chosen end, and a new spline is made from
 * that data.
 */
#include "blendCurves.h"

#include "dbSpline.h"
#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "surfaces/profiles/profileWires.h"

using Velt::ErrorStatus;

ErrorStatus vxdbCreateBlendCurve(VxDbCurve* first, VxDbCurve* second, int continuity, bool atEndOfFirst,
                                 bool atEndOfSecond, VxDbSpline*& spline)
{
  if (!first || !second)
    return Velt::InvalidInput;
  spline = nullptr;
  VxArray<void*> wires, edges[2];
  vxdbMakeWireBody(first, wires, edges[0]);
  vxdbMakeWireBody(second, wires, edges[1]);
  // Takes over the wires of both curves before the first return that follows, so they are freed on
  // every path. The edges belong to these wires and are valid only as long as `owned` lives.
  const std::vector<KelOwner<BODY>> owned = [&] {
    std::vector<KelOwner<BODY>> bodies;
    for (void* const wire : wires)
      bodies.emplace_back(static_cast<BODY*>(wire));
    return bodies;
  }();
  // The only check on the conversion: a curve that gave no edges ends here, before first() or
  // last() is called on an empty chain.
  if (edges[0].isEmpty() || edges[1].isEmpty())
    return Velt::InvalidInput;
  const auto endOf = [](const VxArray<void*>& chain, bool atEnd) {
    return static_cast<const EDGE*>(atEnd ? chain.last() : chain.first());
  };
  int degree = 5;
  bool isRational = false, isClosed = false, isPeriodic = false;
  VxArray<VxGePoint3d> points;
  VxArray<double> knots, weights;
  if (const ErrorStatus status = VxModeler::VxApp::createBlendCurve(
        endOf(edges[0], atEndOfFirst), endOf(edges[1], atEndOfSecond), continuity, atEndOfFirst, atEndOfSecond, degree,
        isRational, isClosed, isPeriodic, points, knots, weights))
    return status;
  spline = new VxDbSpline(degree, isRational, isClosed, isPeriodic, points,
                          VxGeKnotVector(knots.length(), knots.asArrayPtr()), weights);
  return Velt::Ok;
}
