// dbImpCurve.h
//
// The implementation of an entity that is one curve. A class says what its geometry is, and how it changes; the
// questions that dbCurves.h lists are answered here from the geometry.
#pragma once

#include "dbCurves.h"
#include "dbImpWireEntity.h"

class VxDbImpCurve : public VxDbImpWireEntity
{
public:
  explicit VxDbImpCurve(VxDbEntity* self) : VxDbImpWireEntity(self) {}

  // Null when the data describe no curve.
  virtual std::unique_ptr<VxGeCurve3d> geometry() const = 0;
  // The curve extended beyond its ends as far as its shape allows.
  virtual std::unique_ptr<VxGeCurve3d> extendedGeometry() const { return geometry(); }

  VxDbWires wires(bool extended = false, Int64 marker = 0) const override;
  Velt::ErrorStatus getGelibCurve(VxGeCurve3d*& curve, const VxGeTol& tol = VxGeContext::gTol) override;
  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) override;

  // The entity's own parameters, where they are not those of its geometry.
  virtual double toGeometry(const VxGeCurve3d&, double param) const { return param; }
  virtual double fromGeometry(const VxGeCurve3d&, double param) const { return param; }

  virtual bool isClosed() const;
  virtual bool isPeriodic() const { return false; }
  virtual bool getRange(VxGeInterval& range) const;   // false without geometry
  // Velt::InvalidInput outside the range.
  Velt::ErrorStatus evaluate(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const;

  virtual Velt::ErrorStatus getOffsetCurves(double distance, VxDbVoidPtrArray& curves) const;
  virtual Velt::ErrorStatus getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves);
  virtual Velt::ErrorStatus getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves);
  virtual Velt::ErrorStatus extend(double param);
  virtual Velt::ErrorStatus reverseCurve();

  // A new entity with the properties of this one for a piece or an image of its curve; null when there is none.
  virtual VxDbCurve* makeLike(const VxGeCurve3d& curve) const;

protected:
  // Derivatives are by the entity's parameter.
  virtual int evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const;
  // The parameters from start to end at which the curve is cut, sorted, each once; false for one beyond the curve.
  bool getCuts(const VxArray<double>& params, VxArray<double>& cuts) const;
};

// Circles, and what arcs share with them.
class VxDbImpCircle : public VxDbImpCurve
{
public:
  explicit VxDbImpCircle(VxDbEntity* self) : VxDbImpCurve(self) {}

  // Velt::InvalidInput for a negative radius and for a normal without direction.
  Velt::ErrorStatus setDefinition(const VxGePoint3d& center, double radius, const VxGeVector3d& normal);
  const VxGePoint3d& center() const { return m_center; }
  Velt::ErrorStatus setCenter(const VxGePoint3d& center) { return change(m_center, center); }
  double radius() const { return m_radius; }
  Velt::ErrorStatus setRadius(double radius);

  std::unique_ptr<VxGeCurve3d> geometry() const override;
  bool isPeriodic() const override { return true; }
  VxDbExtrusion* extrusion() override { return &m_extrusion; }
  Velt::ErrorStatus reverseCurve() override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;
  void listCircle(VxDbFields& fields);

  VxGePoint3d m_center;
  double m_radius = 0.0;
  VxDbExtrusion m_extrusion;
};

class VxDbImpArc : public VxDbImpCircle
{
public:
  explicit VxDbImpArc(VxDbEntity* self) : VxDbImpCircle(self) {}

  double startAngle() const { return m_start; }
  double endAngle() const { return m_end; }
  Velt::ErrorStatus setAngles(double start, double end);

  std::unique_ptr<VxGeCurve3d> geometry() const override;
  std::unique_ptr<VxGeCurve3d> extendedGeometry() const override { return VxDbImpCircle::geometry(); }
  bool isPeriodic() const override { return false; }
  Velt::ErrorStatus extend(double param) override;
  Velt::ErrorStatus reverseCurve() override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;

private:
  void runFrom(const VxGePoint3d& start, double turn);

  double m_start = 0.0;
  double m_end = 0.0;
};
