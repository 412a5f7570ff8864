// dbShLoft.h
//
// A solid through cross sections, along guides or a path. The step owns its inputs. New profiles take effect at the next
// evaluation. Every other change builds the body at once, and is refused if that fails.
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
  VxDbEntity* getCrossSection(int index) const;   // belongs to the step
  int numGuideCurves() const;
  VxDbEntity* getGuideCurve(int index) const;
  VxDbEntity* getPathEntity() const;
  // Copies the profiles for the next evaluation. NothingToOffer if a section that was taken from an edge is to continue the faces
  // at that edge smoothly.
  Velt::ErrorStatus setProfiles(const VxArray<VxDbLoftProfileData*>& sections,
                                const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path);

  // Return new profiles that belong to the caller, null if there is none with this index.
  VxDbLoftProfileData* crossSection(int index) const;
  VxDbLoftProfileData* guide(int index) const;
  VxDbLoftProfileData* path() const;
  void getCrossSections(VxArray<VxDbLoftProfileData*>& sections) const;   // appended
  void getGuides(VxArray<VxDbLoftProfileData*>& guides) const;

  Velt::ErrorStatus getLoftOptions(VxDbLoftOptions& options) const;
  Velt::ErrorStatus setLoftOptions(const VxDbLoftOptions& options);

  // Continuity and magnitude at an end of the solid that is a point. Setters return NotApplicable if the end is not a point.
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
