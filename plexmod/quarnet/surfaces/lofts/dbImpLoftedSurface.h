// dbImpLoftedSurface.h
//
// Implementation of VxDbLoftedSurface, for lofts, networks and blends. The action that drives the surface determines which of these
// it is (loftDrivingAction.h). Without an action, a network is identified by a mark in its extended data, and everything else
// counts as a loft, even if it was made as a blend.
//
// A new shape is built from the current profiles: those of the action or, without one, the copies stored here. Without an
// action, and after a mirroring, it is built where the surface was first made and then transformed from there, because
// names of parts depend on positions.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbLoftedSurface.h"
#include "loftDrivingAction.h"
#include "loftInputs.h"
#include "surfaces/fromProfiles/dbImpGrippedSurface.h"

class VxDbBlendOptions;

class VxDbImpLoftedSurface : public VxDbFiledByList<VxDbImpGrippedSurface>, public GripsOfProfiles
{
public:
  using VxDbFiledByList<VxDbImpGrippedSurface>::VxDbFiledByList;

  // --- new shapes. The caller keeps the profiles. If a function fails, the surface does not change.

  Velt::ErrorStatus createFromProfileData(const LoftProfiles& sections, const LoftProfiles& guides,
                                          VxDbLoftProfileData* path, const VxDbLoftOptions& options);
  Velt::ErrorStatus createNetworkSurface(const LoftProfiles& uProfiles, const LoftProfiles& vProfiles);
  Velt::ErrorStatus createBlendSurface(VxDbLoftProfileData* first, VxDbLoftProfileData* second,
                                       const VxDbBlendOptions& options);

  // --- what it is made from

  const LoftInputs& inputs() const { return m_inputs; }
  const VxGeMatrix3d& transform() const { return m_transform; }
  void getProfiles(LoftProfileSet& profiles) const;
  LoftInputs presentInputs() const;   // with the curves that the profiles have now
  Velt::ErrorStatus setLoftOptions(VxDbImpLoftOptions options);
  Velt::ErrorStatus regenerateBody() override;
  void getCreationEntities(VxArray<VxDbEntity*>& entities) override;
  bool rebuildWithNames() override;

  // --- values that the driving action stores

  VxDbLoftedSurface::LoftSurfaceType loftSurfaceType(bool* isFullyAssociative = nullptr) const;
  // True if the surface can have a continuity at this end, because it ends on edges of bodies or in a point.
  bool hasContinuity(LoftDrivingAction::End end) const;
  int continuity(LoftDrivingAction::End end) const;
  Velt::ErrorStatus setContinuity(LoftDrivingAction::End end, int continuity);
  double magnitude(LoftDrivingAction::End end) const;
  Velt::ErrorStatus setMagnitude(LoftDrivingAction::End end, double magnitude);

  // --- grips (dbImpLoftedSurfaceGrips.cpp). A blend has none.

  GripsOfProfiles& gripsOfProfiles() override { return *this; }
  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const override;
  Velt::ErrorStatus getGripSystem(const ShPrimitiveAppData& grip, Frame& frame) const override;
  Velt::ErrorStatus moveGrips(const GripDrag& drag) override;
  Velt::ErrorStatus setGripValue(const ShPrimitiveAppData&, double) override { return Velt::NotApplicable; }
  double gripValue(const ShPrimitiveAppData&) const override { return 0; }

  // --- what the database calls

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;
  void list() override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus build(VxDbImpLoftOptions& options, KelOwner<BODY>& body);
  Velt::ErrorStatus build(VxDbImpLoftOptions& options, LoftProfileSet& profiles, KelOwner<BODY>& body);
  void nameParts(BODY* body, const VxDbEntity* firstSection, VxDbLoftedSurface::LoftSurfaceType type);
  Velt::ErrorStatus adopt(LoftInputs inputs, KelOwner<BODY> body, VxDbLoftedSurface::LoftSurfaceType type);
  void passContinuityToAction(const LoftProfiles& profiles, bool ofSections);
  const VxArray<OwnEntity>& curvesAt(LoftDrivingAction::End end) const
  {
    return end.ofSections ? m_inputs.sections : m_inputs.guides;
  }

  LoftInputs m_inputs;
  VxGeMatrix3d m_transform;   // all moves since it was made
};
