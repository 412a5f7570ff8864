/*
 * Implements a spline entity around a single owned NURBS curve, m_curve, which may be null, so the
 * methods that need it test for it first. The geometry edits validate their input, call
 * beginChange and then either alter the curve in place or build a replacement and hand it to
 * setCurvePtr, which frees the old one and marks the geometry as modified. Filing goes through
 * listDefinition, which serves reading and writing alike. Whether the spline counts as one of fit
 * points or of control points is read from the curve, and grips follow the same distinction.
 */
#include "dbImpSpline.h"

#include "dbDatabase.h"
#include "dbFields.h"
#include "dbMemoryFiler.h"
#include "dbReactor.h"
#include "giDraw.h"

VxDbImpSpline::~VxDbImpSpline()
{
  delete m_curve;
}

// Takes ownership of the given curve. With deleteOld false, the old curve is not freed and becomes
// the caller's concern. The comparison with m_curve keeps the curve from being freed when it is
// passed in again.
void VxDbImpSpline::setCurvePtr(VxGeNurbCurve3d* curve, bool deleteOld)
{
  if (deleteOld && curve != m_curve)
    delete m_curve;
  m_curve = curve;
  setFlags(kGeometryModified);
}

void VxDbImpSpline::deleteCurvePtr()
{
  setCurvePtr(nullptr, true);
}

Velt::ErrorStatus VxDbImpSpline::createEntity() const
{
  return m_curve ? Velt::Ok : Velt::KernelFailure;
}

// The caller gets a copy of its own, or null if there is no curve, so changes to it do not reach
// the entity.
std::unique_ptr<VxGeCurve3d> VxDbImpSpline::geometry() const
{
  return std::unique_ptr<VxGeCurve3d>(m_curve ? m_curve->copy() : nullptr);
}

VxGePoint3d VxDbImpSpline::startPoint() const
{
  VxGePoint3d start;
  if (m_curve)
    m_curve->hasStartPoint(start);
  return start;
}

// --- changes

int VxDbImpSpline::type() const
{
  // The type is not stored but follows from the presence of fit data, so it cannot disagree with
  // the curve.
  return m_curve && m_curve->hasFitData() ? VxDbSpline::kFitPoints : VxDbSpline::kControlPoints;
}

Velt::ErrorStatus VxDbImpSpline::setType(int type)
{
  if (!m_curve || (type != VxDbSpline::kFitPoints && type != VxDbSpline::kControlPoints))
    return Velt::InvalidInput;
  // An unchanged type returns before beginChange, so no change is announced for it.
  if (type == this->type())
    return Velt::Ok;
  beginChange();
  if (type == VxDbSpline::kControlPoints)
    m_curve->purgeFitData();
  else if (!m_curve->buildFitData(VxGe::kCustomParameterization))
    return Velt::NotApplicable;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpSpline::makePeriodic()
{
  if (!m_curve)
    return Velt::InvalidInput;
  beginChange();
  return m_curve->makePeriodic() ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpSpline::makeNonPeriodic()
{
  if (!m_curve)
    return Velt::InvalidInput;
  beginChange();
  return m_curve->makeNonPeriodic() ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpSpline::setControlPointAt(int index, const VxGePoint3d& point)
{
  // A missing curve is reported as OutOfRange too, since no index can be valid then.
  if (!m_curve || index < 0 || index >= m_curve->numControlPoints())
    return Velt::OutOfRange;
  beginChange();
  return m_curve->setControlPointAt(index, point) ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpSpline::setFitData(const VxGeFitData& data, int degree)
{
  // The new curve is built and checked before beginChange, so unusable fit data leaves the entity
  // and its present curve untouched.
  auto fitted = std::make_unique<VxGeNurbCurve3d>(data, degree);
  if (!fitted->isValid())
    return Velt::InvalidInput;
  beginChange();
  setCurvePtr(fitted.release(), true);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpSpline::reverseCurve()
{
  if (!m_curve)
    return Velt::NotApplicable;
  beginChange();
  m_curve->reverseParam();
  return Velt::Ok;
}

// Extends the curve along its end tangent, with the speed that it has there.
Velt::ErrorStatus VxDbImpSpline::extend(double param)
{
  VxGeInterval range;
  // A periodic curve has no end to extend, and a parameter inside the present range would not
  // lengthen anything.
  if (!m_curve || !m_curve->getInterval(range) || m_curve->isPeriodic() || !std::isfinite(param) ||
      range.contains(param))
    return Velt::InvalidInput;
  const bool atStart = param < range.lowerBound();
  const double end = atStart ? range.lowerBound() : range.upperBound();
  VxArray<VxGeVector3d> derivatives;
  const VxGePoint3d from = m_curve->evalPoint(end, 1, derivatives);
  // The step leads from the old end to the new one. With a range of 0 to 2, a parameter of 3 and a
  // derivative of (4, 0, 0), it is (4, 0, 0). Before the start, param - end is negative, which
  // turns the step outwards against the tangent.
  const VxGeVector3d step = derivatives[0] * (param - end);

  const int degree = m_curve->degree();
  const VxGeKnotVector old = m_curve->knots();
  VxArray<double> oldWeights = m_curve->weights();
  VxGePoint3dArray points;
  VxGeKnotVector knots;
  VxArray<double> weights;
  // For a cubic with knots 0 0 0 0 1 1 1 1 extended to 2, this adds 0 0 0 0 1 1 1 and addNew adds
  // 2 2 2 2. The 11 knots fit the 4 old and 3 new control points, as 7 + 3 + 1 = 11.
  const auto addOld = [&] {
    // One of the repeated end knots is left out, because at a joint they are repeated once less.
    for (int i = atStart ? 1 : 0; i < old.length() - (atStart ? 0 : 1); ++i)
      knots.append(old[i]);
    for (int i = 0; i < m_curve->numControlPoints(); ++i)
      points.append(m_curve->controlPointAt(i));
    weights.append(oldWeights);
  };
  const auto addNew = [&] {
    for (int i = 0; i <= degree; ++i)
      knots.append(param);
    for (int i = 1; i <= degree; ++i)
    {
      // Evenly spaced control points give a straight piece of constant speed. The joint itself is
      // already among the old points, so a cubic gets points at 1/3, 2/3 and 1 of the step. At the
      // start they are added from the far end inwards, that is 1, 2/3, 1/3.
      points.append(from + step * (double(atStart ? degree + 1 - i : i) / degree));
      // Repeating the weight of the end keeps the new piece evenly weighted. A curve without
      // weights stays without them.
      if (!oldWeights.isEmpty())
        weights.append(atStart ? oldWeights.first() : oldWeights.last());
    }
  };
  // Knots must ascend and the points must follow the same order, so the new piece goes before the
  // old data at the start and after it at the end.
  if (atStart)
    addNew();
  addOld();
  if (!atStart)
    addNew();

  // Only knots, points and weights are handed over, so fit data of the old curve is not carried
  // along.
  auto longer = std::make_unique<VxGeNurbCurve3d>(degree, knots, points, weights);
  if (!longer->isValid())
    return Velt::InvalidInput;
  beginChange();
  setCurvePtr(longer.release(), true);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpSpline::applyMatrix(const VxGeMatrix3d& matrix)
{
  // Without a curve there is nothing to transform, which counts as success.
  return !m_curve || m_curve->transformBy(matrix) ? Velt::Ok : Velt::InvalidInput;
}

// --- filing

void VxDbImpSpline::listDefinition(VxDbFields& fields, bool withFitData)
{
  // The same calls serve both directions: when writing, these locals supply the values, and when
  // reading, they receive them. The order of the calls is therefore the file format and must stay
  // the same for both.
  VxGeNurbCurve3d curve = m_curve ? *m_curve : VxGeNurbCurve3d();
  Int16 degree = Int16(curve.degree());
  bool periodic = curve.isPeriodic();
  VxGePoint3dArray points;
  VxArray<double> knots, weights = curve.weights();
  const VxGeKnotVector ownKnots = curve.knots();
  for (int i = 0; i < ownKnots.length(); ++i)
    knots.append(ownKnots[i]);
  for (int i = 0; i < curve.numControlPoints(); ++i)
    points.append(curve.controlPointAt(i));
  VxGeFitData fit;
  bool hasFit = withFitData && curve.getFitData(fit);

  fields.value(71, degree);
  fields.value(290, periodic);
  fields.list(90, 40, knots);
  fields.list(91, 10, points);
  fields.list(92, 41, weights);
  // This flag tells a reader whether the fit data follows. It is false when withFitData is false,
  // even if the curve has fit data.
  fields.value(291, hasFit);
  if (hasFit)
  {
    fields.list(93, 11, fit.points);
    fields.list(94, 42, fit.params);
    fields.value(292, fit.hasTangents);
    fields.value(12, fit.startTangent);
    fields.value(13, fit.endTangent);
    fields.value(44, fit.fitTol);
    fields.enumeration(72, fit.knotParam,
                       {VxGe::kChord, VxGe::kSqrtChord, VxGe::kUniform, VxGe::kCustomParameterization});
    fields.value(293, fit.periodic);
  }
  if (!fields.isReading())
    return;
  const VxGeKnotVector knotVector(knots.length(), knots.asArrayPtr());
  auto read = std::make_unique<VxGeNurbCurve3d>(degree, knotVector, points, weights, periodic);
  // Fit data is used only if it has at least two points and one parameter for each, plus one more
  // if periodic: 4 points need 4 parameters, or 5 when periodic. Otherwise the curve from the
  // knots and control points stands alone.
  if (hasFit && fit.points.length() > 1 && fit.params.length() == fit.points.length() + (fit.periodic ? 1 : 0))
    read->setFitData(fit);
  // Data that gives no valid curve leaves the entity without one; the rejected curve is freed by
  // its unique_ptr.
  setCurvePtr(read->isValid() ? read.release() : nullptr, true);
}

void VxDbImpSpline::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbSpline");
  listDefinition(fields, true);
}

Velt::ErrorStatus VxDbImpSpline::dwgOutDefinitionData(VxDbDwgFiler* filer, bool withFitData)
{
  listDefinition(*VxDbFields::writer(filer), withFitData);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpSpline::dwgInDefinitionData(VxDbDwgFiler* filer, bool withFitData)
{
  listDefinition(*VxDbFields::reader(filer), withFitData);
  return filer->filerStatus();
}

VxDbSpline* VxDbImpSpline::makeSplineCopy()
{
  // For a derived entity, copy the fields of the spline alone.
  auto copy = std::make_unique<VxDbSpline>();
  VxDbDwgShallowCloneFiler filer(database());
  // The fields are written to memory, the filer is rewound and the copy reads them back. The first
  // step to fail ends the chain, and the unfinished copy is freed.
  if (VxDbImpSpline::dwgOutFields(&filer) || filer.seek(0, 0) || copy->dwgInFields(&filer) ||
      copy->imp()->copyVxDsRecordsFrom(*this))
    return nullptr;
  // Reactors are told only once the copy is complete. The caller then owns it.
  vxdbNotifyReactors(VxDbObjectReactor::kCopied, self(), copy.get());
  return copy.release();
}

// --- grips and drawing

void VxDbImpSpline::getGrips(VxArray<Grip>& grips) const
{
  // Fit points are preferred over control points. moveGrip makes the same choice, so that an index
  // means the same point in both.
  VxGeFitData fit;
  if (m_curve && m_curve->getFitData(fit))
    for (const VxGePoint3d& point : fit.points)
      grips.append({point, GripRole::vertex});
  else if (m_curve)
    for (int i = 0; i < m_curve->numControlPoints(); ++i)
      grips.append({m_curve->controlPointAt(i), GripRole::vertex});
}

Velt::ErrorStatus VxDbImpSpline::moveGrip(int index, const VxGeVector3d& offset)
{
  VxGeFitData fit;
  if (!m_curve->getFitData(fit))
    return setControlPointAt(index, m_curve->controlPointAt(index) + offset);
  // The fit data is a copy, so the moved point takes effect only when setFitData builds a new
  // curve from it, with the degree kept.
  fit.points[index] += offset;
  return setFitData(fit, m_curve->degree());
}

bool VxDbImpSpline::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpCurve::worldDraw(draw);
  drawControlFrame(draw);
  return true;
}

void VxDbImpSpline::drawControlFrame(VxGiWorldDraw* draw) const
{
  // An entity outside a database takes the drawing, and with it the frame setting, from the
  // drawing context.
  VxDbDatabase* drawing = database();
  if (!drawing && draw->context())
    drawing = draw->context()->database();
  if (!m_curve || !drawing || !drawing->splframe())
    return;
  VxGePoint3dArray frame;
  for (int i = 0; i < m_curve->numControlPoints(); ++i)
    frame.append(m_curve->controlPointAt(i));
  // Repeating the first point closes the frame of a periodic curve.
  if (m_curve->isPeriodic())
    frame.append(frame[0]);
  VxGiSubEntityTraits& traits = draw->subEntityTraits();
  // The colour is put back after the frame, so that whatever is drawn next keeps its own.
  const VxCmEntityColor before = traits.trueColor();
  traits.setTrueColor(drawing->cecolor().entityColor());
  draw->geometry().polyline(frame.length(), frame.asArrayPtr());
  traits.setTrueColor(before);
}
