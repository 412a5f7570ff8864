// dbImpShBrep.h
//
// The implementation class of an explicit body. The body itself is the data: it is filed and moved, and never built
// anew.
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

  // The only grip moves the body, so its measures are only a movement from the present position.
  ShapeGrips grips(double gripLength) const override;
  ShapeMeasures measures() override { return {}; }
  bool setMeasures(const ShapeMeasures& measures) override { return !transformBy(measures.place); }
  Restore captureState() override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;
  void dropBody() override {}
  void afterUndo() override {}
};
