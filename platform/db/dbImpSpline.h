// dbImpSpline.h
//
// The implementation of a spline, and the base of entities whose curve is computed. It owns one curve. Until that is
// set, the entity has no points, files an empty curve and draws nothing.
//
// A derived class files its own data behind the spline's and replaces the curve with setCurvePtr whenever they change.
// isCurvePtrNull, startPoint, the two getSplitCurves, reverseCurve, makeSplineCopy and intersectWith are there for it
// to override.
#pragma once

#include "dbImpCurve.h"
#include "dbSpline.h"

class VxDbImpSpline : public VxDbImpCurve
{
public:
  explicit VxDbImpSpline(VxDbEntity* self) : VxDbImpCurve(self) {}
  ~VxDbImpSpline() override;

  virtual bool isCurvePtrNull() const { return !m_curve; }

  VxGeNurbCurve3d* curve() const { return m_curve; }
  // Takes ownership of the new curve. Deletes the old one, unless the caller has done that already. Needs no write
  // access and records no undo, because the code that edits a spline has begun the change before.
  void setCurvePtr(VxGeNurbCurve3d* curve, bool deleteOld);
  void deleteCurvePtr();
  // Velt::KernelFailure while there is no curve to be drawn.
  Velt::ErrorStatus createEntity() const;

  int type() const;
  Velt::ErrorStatus setType(int type);
  Velt::ErrorStatus makePeriodic();
  Velt::ErrorStatus makeNonPeriodic();
  Velt::ErrorStatus setControlPointAt(int index, const VxGePoint3d& point);
  Velt::ErrorStatus setFitData(const VxGeFitData& data, int degree);

  // The curve alone, without ids and entity properties.
  Velt::ErrorStatus dwgOutDefinitionData(VxDbDwgFiler* filer, bool withFitData);
  Velt::ErrorStatus dwgInDefinitionData(VxDbDwgFiler* filer, bool withFitData);

  virtual VxGePoint3d startPoint() const;   // the origin without a curve
  // Returns a plain spline with this curve and the same properties, extended data and records. It is in no database and
  // no group. Reactors are notified of the copy. Null if copying fails.
  virtual VxDbSpline* makeSplineCopy();

  std::unique_ptr<VxGeCurve3d> geometry() const override;
  bool isPeriodic() const override { return m_curve && m_curve->isPeriodic(); }
  Velt::ErrorStatus extend(double param) override;
  Velt::ErrorStatus reverseCurve() override;
  bool worldDraw(VxGiWorldDraw* draw) override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;
  // The polyline through the control points, while the drawing shows such frames.
  void drawControlFrame(VxGiWorldDraw* draw) const;

private:
  void listDefinition(VxDbFields& fields, bool withFitData);

  VxGeNurbCurve3d* m_curve = nullptr;
};
