// dbImpGrippedSurface.h
//
// The common base class of surfaces that are reshaped by grips on their inputs, such as the points of a profile curve. It
// shows the grips and handles drags; derived classes hold the inputs.
#pragma once

#include "profileGrips.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/surfaceNames.h"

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

  // Rebuilds a surface that has been mirrored. Twist and draft change their sense in a mirror, so the surface and
  // `profiles` are first transformed back to the side where it was made, but not scaled. There `create` rebuilds it; its
  // argument is the transformation that led there. Then the surface is mirrored again. The profiles stay where they are.
  template<class Create>
  Velt::ErrorStatus rebuildUnmirrored(const VxGeMatrix3d& moves, const std::vector<VxDbEntity*>& profiles,
                                      const Create& create)
  {
    return withoutExtendedData([&, mirror = moves * VxGeMatrix3d::scaling(1 / moves.scale())] {
      const VxGeMatrix3d unmirror = mirror.inverse();
      Velt::ErrorStatus status = transformBy(unmirror);
      if (status)
        return status;
      for (size_t i = 0; i < profiles.size() && !status; ++i)
        status = profiles[i]->transformBy(unmirror);
      if (!status)
      {
        const SurfaceNames::MirroredProfile seen = SurfaceNames::MirroredProfile::forMirroredSurface(mirror);
        status = create(unmirror);
      }
      const Velt::ErrorStatus back = transformBy(mirror);
      return status ? status : back;
    });
  }

protected:
  // Transforms the surface and its inputs, or neither if that fails. `moves` accumulates the transformations.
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

  // Passes sizes that were changed by grips on to the action that makes the surface.
  virtual void passSizesToAction() {}

private:
  void announceSizes();

  GripRecords m_grips;
  std::vector<std::unique_ptr<VxRxObject>> m_dimensionRecords;
};
