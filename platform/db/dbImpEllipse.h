// dbImpEllipse.h
#pragma once

#include "dbImpCurve.h"
#include "geCurve.h"

class VxDbImpEllipse : public VxDbImpCurve
{
public:
  explicit VxDbImpEllipse(VxDbEntity* self);

  // Takes over the shape of an arc of any kind. The normal will point to the same side as `side`.
  Velt::ErrorStatus setShape(const VxGeArcEnt3d& arc, const VxGeVector3d& side);
  // Velt::InvalidInput, without any change, unless the axis is perpendicular to the normal, both have a length, and the
  // ratio is above 0 and at most 1.
  Velt::ErrorStatus setDefinition(const VxGePoint3d& center, const VxGeVector3d& normal, const VxGeVector3d& majorAxis,
                                  double radiusRatio, double startAngle, double endAngle);
  // Returns the ellipse itself. Code that changes its angles must restore them, because the entity files its definition
  // and not this arc.
  VxGeEllipArc3d& ellipArc() { return m_arc; }
  const VxGeEllipArc3d& ellipArc() const { return m_arc; }

  struct Definition
  {
    VxGePoint3d center;
    VxGeVector3d normal{0, 0, 1};
    VxGeVector3d majorAxis{1, 0, 0};
    double radiusRatio = 1.0;
    double startAngle = 0.0;
    double endAngle = 6.283185307179586;
  };
  const Definition& definition() const { return m_definition; }

  std::unique_ptr<VxGeCurve3d> geometry() const override;
  std::unique_ptr<VxGeCurve3d> extendedGeometry() const override;
  bool isPeriodic() const override { return isClosed(); }
  Velt::ErrorStatus extend(double param) override;
  Velt::ErrorStatus reverseCurve() override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;

private:
  void build();

  Definition m_definition;
  VxGeEllipArc3d m_arc;   // computed from the definition
};
