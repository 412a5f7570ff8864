// dbImpAssocBlendSurfaceActionBody.h
//
// The implementation class of the action behind a blend. It stores the options, which the surface does not.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "dbAssocBlendSurfaceActionBody.h"
#include "surfaces/lofts/loftDrivingAction.h"
#include "surfaces/options/dbImpBlendOptions.h"

class VxDbImpAssocBlendSurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody, public LoftDrivingAction
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& start,
                                           const VxDbPathRef& end);
  Velt::ErrorStatus setBlendOptions(const VxDbBlendOptions& options);
  // Returns the middle of a profile's curve, or its start if that cannot be found.
  static Velt::ErrorStatus getMiddle(const VxDbEntity* curve, VxGePoint3d& point);

  // --- for the surface

  VxDbLoftedSurface::LoftSurfaceType loftSurfaceType() const override { return VxDbLoftedSurface::kLoftBlendSurf; }
  bool isFullyAssociative() const override { return !isSemiAssociative(); }
  Velt::ErrorStatus getProfiles(LoftProfiles& sections, LoftProfiles& guides,
                                VxDbLoftProfileData*& path) const override;
  int endContinuity(End end) const override;
  Velt::ErrorStatus setEndContinuity(End end, int continuity) override;
  double endBulge(End end) const override;
  Velt::ErrorStatus setEndBulge(End end, double bulge) override;
  Velt::ErrorStatus getBlendOptions(VxDbBlendOptions& options) const override;
  void listBlend() override { list(); }
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  VxDbImpBlendOptions m_options;
};
