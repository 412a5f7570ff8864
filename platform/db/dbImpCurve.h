// dbImpCurve.h
//
// The implementation of an entity that is one curve. A derived class returns its geometry and changes it; the functions
// that dbCurves.h declares use this geometry.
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

  // Convert between the entity's parameters and those of its geometry, if they differ.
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

  // Returns a new entity with the properties of this one and the given curve, which is a piece or an image of this
  // entity's curve. Null if there is no such entity.
  virtual VxDbCurve* makeLike(const VxGeCurve3d& curve) const;

protected:
  // The derivatives are with respect to the entity's parameter.
  virtual int evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const;
  // Returns the parameters of the cuts, sorted and without repetitions, with the start and the end of the curve. False
  // if a parameter lies beyond the curve.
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
