// dbImpHatch.h
#pragma once

#include "dbHatch.h"
#include "dbImpWireEntity.h"
#include "geCurve.h"

class VxDbImpHatch : public VxDbImpWireEntity
{
public:
  explicit VxDbImpHatch(VxDbEntity* self) : VxDbImpWireEntity(self) {}

  struct Loop
  {
    int type = VxDbHatch::kDefault;
    VxGeCompositeCurve3d outline;
  };
  struct Pattern
  {
    VxDbHatch::HatchPatternType type = VxDbHatch::kUserDefined;
    VxString name;
    double scale = 1.0;
    double space = 1.0;
    double angle = 0.0;
    VxGePoint2d origin;   // in the coordinate system of the hatch
  };

  // Returns roughly how many lines the pattern will have, at most 2147483647.
  int estimateNumHatchLines() const;

  const VxArray<Loop>& loops() const { return m_loops; }
  const VxArray<VxGePoint3d>& lineEnds() const { return m_lineEnds; }   // two for each line
  const Pattern& pattern() const { return m_pattern; }
  Velt::ErrorStatus setPattern(const Pattern& pattern);
  VxDbHatch::HatchStyle style() const { return m_style; }
  Velt::ErrorStatus setStyle(VxDbHatch::HatchStyle style);
  const VxGeVector3d& normal() const { return m_normal; }
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
  double elevation() const { return m_elevation; }
  Velt::ErrorStatus setElevation(double elevation);
  Velt::ErrorStatus appendLoop(int type, const VxArray<VxGeCurve3d*>& edges);
  Velt::ErrorStatus evaluate();

  VxDbWires wires(bool extended = false, Int64 marker = 0) const override;   // the loops
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;
  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) override;
  bool worldDraw(VxGiWorldDraw* draw) override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int, const VxGeVector3d&) override { return Velt::NotApplicable; }

private:
  bool isSolid() const;
  void drawFilled(VxGiWorldDraw* draw) const;
  Velt::ErrorStatus makeLines(VxArray<VxGePoint3d>& ends) const;
  // Returns the lines of the last evaluation, or computes them now. Empty if that fails.
  VxArray<VxGePoint3d> presentLines() const;

  VxArray<Loop> m_loops;
  Pattern m_pattern;
  VxDbHatch::HatchStyle m_style = VxDbHatch::kNormal;
  VxGeVector3d m_normal{0, 0, 1};
  double m_elevation = 0.0;
  VxArray<VxGePoint3d> m_lineEnds;   // from the last evaluation; not filed, because they can be computed again
};
