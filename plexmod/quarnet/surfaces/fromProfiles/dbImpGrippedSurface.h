// dbImpGrippedSurface.h
//
// What surfaces have in common that are reshaped by the grips of what they were made from. The surface shows the grips and
// drags them; the inputs behind them are those of a derived class.
#pragma once

#include "profileGrips.h"
#include "surfaces/dbImpSurface.h"

class VxDbImpGrippedSurface : public VxDbImpSurface, public ProfileGripOwner
{
public:
  using VxDbImpSurface::VxDbImpSurface;

  using VxDbImpSurface::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  using VxDbImpSurface::moveGripPoints;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                     VxGeVector3d& xAxis) override;
  void gripStatus(VxDb::GripStat status) override;

  void keepDimensionRecord(VxRxObject* record) override { m_dimensionRecords.emplace_back(record); }
  void takeTypedValue(const ShPrimitiveAppData& grip, double value) override;

  virtual GripsOfProfiles& gripsOfProfiles() = 0;

protected:
  // The surface with its inputs, as a whole or not at all. `moves` sums them up.
  template<class Inputs>
  Velt::ErrorStatus transformWith(Inputs& inputs, VxGeMatrix3d& moves, const VxGeMatrix3d& matrix)
  {
    if (staysInPlace())
      return Velt::Ok;
    if (!matrix.isUniScaledOrtho(VxGeContext::gTol))
      return Velt::NotUniform;
    Inputs moved = inputs;
    Velt::ErrorStatus status = moved.transformBy(matrix);
    if (!status)
      status = VxDbImpSurface::transformBy(matrix);
    if (status)
      return status;
    inputs = std::move(moved);
    moves.preMultBy(matrix);
    return Velt::Ok;
  }

  // The sizes are others now. Whatever action makes the surface must have them, too.
  virtual void tellAction() {}

private:
  void announceSizes();

  GripRecords m_grips;
  std::vector<std::unique_ptr<VxRxObject>> m_dimensionRecords;
};
