/*
 * Gives curve entities their common behaviour: parameters, points, derivatives, lengths, splines,
 * projections and cutting. The public methods forward to the implementation or ask it for
 * geometry(), a temporary geometry curve owned by the caller; where there is none, they mostly
 * answer NotApplicable. The parameters of an entity may differ from those of its geometry, so
 * toGeometry and fromGeometry translate between the two. New curves come from the converters in
 * dbConvert and take over the properties of the entity they were made from.
 */
#include "dbConvert.h"
#include "dbImpCurve.h"
#include "dbSpline.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "wires.h"

#include <algorithm>

VXDB_DEFINE_CLASS(VxDbCurve)

namespace {
// The largest distance from the curve at which a point still counts as on it. Neither the kernel nor a pointing device
// is more precise.
constexpr double kOnCurve = 1e-6;

bool isWithin(const VxGeInterval& range, double param)
{
  // The margin grows with the parameter, as rounding errors do. Near 1000 it is 1e-7, so
  // 1000.00000005 still belongs to a range that ends at 1000; near 1 it is only 1e-10.
  const double margin = 1e-10 * std::max(1.0, std::fabs(param));
  return param >= range.lowerBound() - margin && param <= range.upperBound() + margin;
}

// Finds the line on which a whole curve lies. The curve may be a chain that runs back and forth along the line.
bool lieOnLine(const VxGeCurve3d& curve, VxGeLine3d& line)
{
  bool isFound = false;
  for (const VxGeCurve3d* piece : vxdbPiecesOf(curve))
  {
    VxGePoint3d start, end;
    VxGeLine3d own;
    // A segment without length has no direction and would spoil the comparison, so it is skipped.
    // A chain of nothing else yields no line.
    const bool isSegment = piece->isKindOf(VxGe::kLineSeg3d) && piece->hasStartPoint(start) && piece->hasEndPoint(end);
    if (isSegment && start == end)
      continue;
    // The first piece with a direction sets the line, and every later one must lie on it.
    if (!piece->isLinear(own) || (isFound && !own.isColinearTo(line)))
      return false;
    line = own;
    isFound = true;
  }
  return isFound;
}
}   // namespace

VxDbImpCurve* VxDbCurve::impCurve() const
{
  return static_cast<VxDbImpCurve*>(imp());
}

// --- parameters and points

Velt::ErrorStatus VxDbCurve::getStartParam(double& param) const
{
  VxGeInterval range;
  // A curve without a lower end, such as an infinite line, has no start parameter, and `param` is
  // left unchanged.
  if (!impCurve()->getRange(range) || !range.isBoundedBelow())
    return Velt::NotApplicable;
  param = range.lowerBound();
  return Velt::Ok;
}

Velt::ErrorStatus VxDbCurve::getEndParam(double& param) const
{
  VxGeInterval range;
  if (!impCurve()->getRange(range) || !range.isBoundedAbove())
    return Velt::NotApplicable;
  param = range.upperBound();
  return Velt::Ok;
}

Velt::ErrorStatus VxDbCurve::getStartPoint(VxGePoint3d& point) const
{
  double param = 0.0;
  const Velt::ErrorStatus status = getStartParam(param);
  return status ? status : getPointAtParam(param, point);
}

Velt::ErrorStatus VxDbCurve::getEndPoint(VxGePoint3d& point) const
{
  double param = 0.0;
  const Velt::ErrorStatus status = getEndParam(param);
  return status ? status : getPointAtParam(param, point);
}

Velt::ErrorStatus VxDbCurve::getPointAtParam(double param, VxGePoint3d& point) const
{
  return impCurve()->evaluate(param, point, nullptr, 0);
}

Velt::ErrorStatus VxDbCurve::getParamAtPoint(const VxGePoint3d& point, double& param) const
{
  const auto curve = impCurve()->geometry();
  if (!curve)
    return Velt::NotApplicable;
  double own = 0.0;
  const VxGePoint3d closest = curve->closestPointTo(point, &own);
  // The parameter of the closest point is set even when the point is off the curve and
  // InvalidInput is returned.
  param = impCurve()->fromGeometry(*curve, own);
  return closest.isEqualTo(point, VxGeTol(kOnCurve)) ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbCurve::getFirstDeriv(double param, VxGeVector3d& derivative) const
{
  VxGePoint3d point;
  return impCurve()->evaluate(param, point, &derivative, 1);
}

Velt::ErrorStatus VxDbCurve::getSecondDeriv(double param, VxGeVector3d& derivative) const
{
  VxGePoint3d point;
  // The evaluation delivers the first derivative along with the second, so there must be room for
  // both. The result is written only on success.
  VxGeVector3d both[2];
  const Velt::ErrorStatus status = impCurve()->evaluate(param, point, both, 2);
  if (status == Velt::Ok)
    derivative = both[1];
  return status;
}

Velt::ErrorStatus VxDbCurve::getFirstDeriv(const VxGePoint3d& point, VxGeVector3d& derivative) const
{
  double param = 0.0;
  const Velt::ErrorStatus status = getParamAtPoint(point, param);
  return status ? status : getFirstDeriv(param, derivative);
}

Velt::ErrorStatus VxDbCurve::getSecondDeriv(const VxGePoint3d& point, VxGeVector3d& derivative) const
{
  double param = 0.0;
  const Velt::ErrorStatus status = getParamAtPoint(point, param);
  return status ? status : getSecondDeriv(param, derivative);
}

Velt::ErrorStatus VxDbCurve::getDistAtParam(double param, double& distance) const
{
  const auto curve = impCurve()->geometry();
  VxGeInterval range;
  if (!curve || !impCurve()->getRange(range))
    return Velt::NotApplicable;
  if (!isWithin(range, param))
    return Velt::InvalidInput;
  // Distances count from the start, or from parameter 0 if the curve has no lower end.
  const double base = impCurve()->toGeometry(*curve, range.isBoundedBelow() ? range.lowerBound() : 0.0);
  const double end = impCurve()->toGeometry(*curve, param);
  // The length is measured from the smaller to the larger parameter and gets its sign here, so a
  // point before parameter 0 on an infinite line has a negative distance.
  distance = end < base ? -curve->length(end, base) : curve->length(base, end);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbCurve::getClosestPointTo(const VxGePoint3d& point, VxGePoint3d& closest) const
{
  const auto curve = impCurve()->geometry();
  if (!curve)
    return Velt::NotApplicable;
  closest = curve->closestPointTo(point);
  return Velt::Ok;
}

bool VxDbCurve::isClosed() const
{
  return impCurve()->isClosed();
}

bool VxDbCurve::isPeriodic() const
{
  return impCurve()->isPeriodic();
}

// --- other curves

Velt::ErrorStatus VxDbCurve::getOffsetCurves(double distance, VxDbVoidPtrArray& curves) const
{
  return impCurve()->getOffsetCurves(distance, curves);
}

Velt::ErrorStatus VxDbCurve::getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves) const
{
  return impCurve()->getSplitCurves(params, curves);
}

Velt::ErrorStatus VxDbCurve::getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves) const
{
  return impCurve()->getSplitCurves(points, curves);
}

Velt::ErrorStatus VxDbCurve::extend(double param)
{
  return impCurve()->extend(param);
}

Velt::ErrorStatus VxDbCurve::reverseCurve()
{
  return impCurve()->reverseCurve();
}

Velt::ErrorStatus VxDbCurve::getSpline(VxDbSpline*& spline) const
{
  spline = nullptr;
  const auto curve = impCurve()->geometry();
  if (!curve)
    return Velt::NotApplicable;
  const VxGeNurbCurve3d same(*curve);
  if (!same.isValid())
    return Velt::NotApplicable;
  // The caller owns the new spline, which is not in any database yet.
  spline = new VxDbSpline(same);
  spline->setPropertiesFrom(this);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbCurve::getOrthoProjectedCurve(const VxGePlane& plane, VxDbCurve*& projected) const
{
  projected = nullptr;
  const auto curve = impCurve()->geometry();
  if (!curve)
    return Velt::NotApplicable;
  const std::unique_ptr<VxGeCurve3d> image(curve->affineImage(vxdbProjectionOnto(plane)));
  VxGeInterval range;
  // Only a bounded image has a length to test.
  if (!image || !image->getInterval(range) ||
      (range.isBounded() && image->length(range.lowerBound(), range.upperBound()) <= VxGeContext::gTol.equalPoint()))
    return Velt::Degenerate;   // the curve is a line perpendicular to the plane
  if (const Velt::ErrorStatus status = vxdbConvertGelibCurveToVxDbCurve(image.get(), projected))
    return status;
  return projected->setPropertiesFrom(this);
}

Velt::ErrorStatus VxDbCurve::getGelibCurve(VxGeCurve3d*& curve, const VxGeTol& tol) const
{
  return impCurve()->getGelibCurve(curve, tol);
}

// --- the implementation

VxDbWires VxDbImpCurve::wires(bool extended, Int64) const
{
  VxDbWires wires;
  // A curve gives a single wire, or an empty list if it has no geometry.
  if (auto curve = extended ? extendedGeometry() : geometry())
    wires.push_back(std::move(curve));
  return wires;
}

Velt::ErrorStatus VxDbImpCurve::getGelibCurve(VxGeCurve3d*& curve, const VxGeTol&)
{
  // The caller becomes the owner of the curve. The tolerance is not used here.
  curve = geometry().release();
  return curve ? Velt::Ok : Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpCurve::getPlane(VxGePlane& plane, VxDb::Planarity& planarity)
{
  // Set first, so that the early returns also leave a definite value.
  planarity = VxDb::kNonPlanar;
  const auto curve = geometry();
  VxGeLine3d line;
  if (!curve)
    return Velt::NotApplicable;
  const VxGeVector3d normal = extrusion() ? extrusion()->normal : VxGeVector3d();
  // Lines are sorted out before isPlanar is asked, since many planes contain a line and the answer
  // would be arbitrary.
  if (lieOnLine(*curve, line))
  {
    // Any plane through the line will do, and the best is the one that it was drawn in.
    const bool isDrawnIn = normal.isPerpendicularTo(line.direction());
    plane.set(line.pointOnLine(), isDrawnIn ? normal : line.direction().perpVector());
    planarity = VxDb::kLinear;
    return Velt::Ok;
  }
  if (!curve->isPlanar(plane))
    return Velt::NotPlanar;
  // The plane found may face the opposite way. If it is parallel to the extrusion, the entity's
  // own normal is used: with a normal of (0,0,-1), a plane reported with (0,0,1) is turned round.
  if (normal.isParallelTo(plane.normal()))
    plane.set(plane.pointOnPlane(), normal);
  planarity = VxDb::kPlanar;
  return Velt::Ok;
}

bool VxDbImpCurve::isClosed() const
{
  const auto curve = geometry();
  return curve && curve->isClosed();
}

bool VxDbImpCurve::getRange(VxGeInterval& range) const
{
  const auto curve = geometry();
  if (!curve || !curve->getInterval(range))
    return false;
  // Both bounds are translated from the parameters of the geometry to those of the entity before
  // the range is overwritten.
  range = VxGeInterval(fromGeometry(*curve, range.lowerBound()), fromGeometry(*curve, range.upperBound()));
  return true;
}

Velt::ErrorStatus VxDbImpCurve::evaluate(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  VxGeInterval range;
  if (!getRange(range))
    return Velt::NotApplicable;
  if (!isWithin(range, param))
    return Velt::InvalidInput;
  // A parameter that passed only thanks to the margin is moved onto the end: in a range from 0 to
  // 1, 1.00000000005 is evaluated at 1.
  param = std::min(std::max(param, range.lowerBound()), range.upperBound());
  // evaluateInRange returns how many derivatives it delivered, or -1 without geometry. Anything
  // but the number asked for is a failure, and a count of 0 asks for the point alone.
  return evaluateInRange(param, point, derivatives, count) == count ? Velt::Ok : Velt::CannotEvaluate;
}

int VxDbImpCurve::evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  const auto curve = geometry();
  return curve ? curve->evaluate(toGeometry(*curve, param), point, derivatives, count) : -1;
}

VxDbCurve* VxDbImpCurve::makeLike(const VxGeCurve3d& curve) const
{
  const VxDbExtrusion* upright = extrusion();
  VxDbCurve* made = nullptr;
  // Passing the normal of the extrusion makes the new curve face the same way as this one, which
  // matters because the thickness set below extends along it. On failure null is returned;
  // otherwise the caller owns the curve.
  if (vxdbConvertGelibCurveToVxDbCurve(&curve, made, upright ? &upright->normal : nullptr))
    return nullptr;
  made->setPropertiesFrom(self());
  if (upright)
    made->impCurve()->setThickness(upright->thickness);
  return made;
}

// --- cutting

Velt::ErrorStatus VxDbImpCurve::getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves)
{
  VxArray<double> params;
  for (const VxGePoint3d& point : points)
  {
    double param = 0.0;
    // The first point that is not on the curve ends the call before anything is cut.
    if (const Velt::ErrorStatus status = static_cast<VxDbCurve*>(self())->getParamAtPoint(point, param))
      return status;
    params.append(param);
  }
  return getSplitCurves(params, curves);
}

// Turns parameters in any order into ascending cuts that include both ends. `cuts` has to be empty
// at the call, and its content is of no use after false. For a range from 0 to 10, the parameters
// 7, 3, 3 and 10 give 0, 3, 7 and 10.
bool VxDbImpCurve::getCuts(const VxArray<double>& params, VxArray<double>& cuts) const
{
  VxGeInterval range;
  if (!getRange(range))
    return false;
  VxArray<double> sorted = params;
  std::sort(sorted.begin(), sorted.end());
  const double smallest = 1e-10 * std::max(1.0, range.isBounded() ? range.length() : 1.0);
  const auto add = [&](double param) {
    // A cut too close to the one before is dropped, as it would leave a piece with practically no
    // length.
    if (cuts.isEmpty() || param > cuts.last() + smallest)
      cuts.append(param);
  };
  add(range.lowerBound());
  for (const double param : sorted)
  {
    if (!isWithin(range, param))
      return false;
    // A parameter at the upper end is left out, so that the exact bound added after the loop
    // becomes the last cut.
    if (param < range.upperBound() - smallest)
      add(param);
  }
  add(range.upperBound());
  return true;
}

Velt::ErrorStatus VxDbImpCurve::getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves)
{
  VxArray<double> cuts;
  const auto curve = geometry();
  if (!curve)
    return Velt::NotApplicable;
  if (!getCuts(params, cuts))
    return Velt::InvalidInput;
  std::vector<std::unique_ptr<VxDbCurve>> pieces;
  const auto add = [&](const VxGeCurve3d* piece) { pieces.emplace_back(piece ? makeLike(*piece) : nullptr); };
  const auto* whole = dynamic_cast<const VxGeArcEnt3d*>(curve.get());
  // More than two cuts means that there is at least one between the ends.
  if (whole && isClosed() && cuts.length() > 2)
  {
    // Do not cut a full circle or ellipse at its start: the pieces run from one cut to the next.
    for (int i = 1; i + 1 < cuts.length(); ++i)
    {
      const std::unique_ptr<VxGeArcEnt3d> piece(static_cast<VxGeArcEnt3d*>(whole->copy()));
      const bool isLast = i + 2 == cuts.length();
      // The last piece runs across the start to the first cut. A circle from 0 to 2 pi cut at 1
      // and 4 gives pieces from 1 to 4 and from 4 to 1 + 2 pi. A single cut at 1 gives one full
      // turn that starts there.
      piece->setAngles(cuts[i], isLast ? cuts[1] + cuts.last() - cuts[0] : cuts[i + 1]);
      add(piece.get());
    }
  }
  else
    for (int i = 0; i + 1 < cuts.length(); ++i)
      add(std::unique_ptr<VxGeCurve3d>(curve->subCurve(toGeometry(*curve, cuts[i]), toGeometry(*curve, cuts[i + 1])))
            .get());
  // It is all or nothing: if one piece could not be made, the others are destroyed and the
  // caller's array stays as it was.
  if (std::find(pieces.begin(), pieces.end(), nullptr) != pieces.end())
    return Velt::Degenerate;
  for (auto& piece : pieces)
    curves.append(piece.release());
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpCurve::extend(double)
{
  // The general curve refuses to be extended and leaves the entity unchanged; reverseCurve below
  // does the same.
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpCurve::reverseCurve()
{
  return Velt::NotApplicable;
}
