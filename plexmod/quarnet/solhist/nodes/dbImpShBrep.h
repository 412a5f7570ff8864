// dbImpShBrep.h
//
// The working half of a body as it came. The body itself is the record: it is filed, moved, and never built anew.
#pragma once

#include "dbImpShPrimitive.h"
#include "dbShBrep.h"

class VxDbImpShBrep : public VxDbImpShPrimitive
{
public:
  using VxDbImpShPrimitive::VxDbImpShPrimitive;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;

  // Its place is told from where the body is now: a grip can only move it.
  ShapeGrips grips(double gripLength) const override;
  ShapeMeasures measures() override { return {}; }
  bool setMeasures(const ShapeMeasures& measures) override { return !transformBy(measures.place); }
  Restore present() override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;
  void dropBody() override {}
  void undone() override {}
};
