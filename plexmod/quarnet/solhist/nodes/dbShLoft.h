// dbShLoft.h
//
// A solid through cross sections, along guides or a path. Its inputs belong to the step; every change of them but new
// profiles builds the body anew, and one that cannot be built changes nothing.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShLoft;
class VxDbLoftOptions;
class VxDbLoftProfileData;

class QUARNET_API VxDbShLoft : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShLoft, VxDbShPrimitive, VxDbImpShLoft)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  int numCrossSections() const;
  VxDbEntity* getCrossSection(int index) const;   // the step's
  int numGuideCurves() const;
  VxDbEntity* getGuideCurve(int index) const;
  VxDbEntity* getPathEntity() const;
  // Copies of what is given, for the next evaluation. Velt::NothingToOffer for sections that are to go on smoothly from the
  // faces beside their edges.
  Velt::ErrorStatus setProfiles(const VxArray<VxDbLoftProfileData*>& sections,
                                const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path);

  // New profiles, the caller's; null for a place that there is none.
  VxDbLoftProfileData* crossSection(int index) const;
  VxDbLoftProfileData* guide(int index) const;
  VxDbLoftProfileData* path() const;
  void getCrossSections(VxArray<VxDbLoftProfileData*>& sections) const;   // appended
  void getGuides(VxArray<VxDbLoftProfileData*>& guides) const;

  Velt::ErrorStatus getLoftOptions(VxDbLoftOptions& options) const;
  Velt::ErrorStatus setLoftOptions(const VxDbLoftOptions& options);

  // How the solid leaves a point at its end; NotApplicable where there is none.
  int startContinuity() const;
  Velt::ErrorStatus setStartContinuity(int continuity);
  double startMagnitude() const;
  Velt::ErrorStatus setStartMagnitude(double magnitude);
  int endContinuity() const;
  Velt::ErrorStatus setEndContinuity(int continuity);
  double endMagnitude() const;
  Velt::ErrorStatus setEndMagnitude(double magnitude);
  bool hasContinuity(bool ofSections, bool atStart) const;
};
