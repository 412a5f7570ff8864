// dbAssocBlendSurfaceActionBody.h
//
// The action that rebuilds a blend surface when one of its two profiles changes. Its values are, for each profile, the
// continuity (0 to 2) and the bulge, which says how far the surface follows its direction at the profile.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbBlendOptions;
class VxDbImpAssocBlendSurfaceActionBody;
class VxDbLoftProfile;

class QUARNET_API VxDbAssocBlendSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocBlendSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocBlendSurfaceActionBody)
public:
  // Getters return 0 if the action has no such value.
  Int16 startEdgeContinuity(VxString& expression, VxString& evaluatorId) const;
  Int16 endEdgeContinuity(VxString& expression, VxString& evaluatorId) const;
  double startEdgeBulge(VxString& expression, VxString& evaluatorId) const;
  double endEdgeBulge(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setStartEdgeContinuity(Int16 continuity, const VxString& expression = VxString(),
                                           const VxString& evaluatorId = VxString());
  Velt::ErrorStatus setEndEdgeContinuity(Int16 continuity, const VxString& expression = VxString(),
                                         const VxString& evaluatorId = VxString());
  Velt::ErrorStatus setStartEdgeBulge(double bulge, const VxString& expression = VxString(),
                                      const VxString& evaluatorId = VxString());
  Velt::ErrorStatus setEndEdgeBulge(double bulge, const VxString& expression = VxString(),
                                    const VxString& evaluatorId = VxString());

  Velt::ErrorStatus getBlendOptions(VxDbBlendOptions& options) const;
  Velt::ErrorStatus setBlendOptions(const VxDbBlendOptions& options);

  // New objects, which the caller deletes.
  Velt::ErrorStatus getProfiles(VxDbLoftProfile*& start, VxDbLoftProfile*& end) const;
  // Returns the middle of each profile. InvalidInput if a profile has none; the point on the other profile is still
  // returned.
  Velt::ErrorStatus getContinuityGripPoints(VxGePoint3d& start, VxGePoint3d& end) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbLoftProfile* start,
                                          const VxDbLoftProfile* end, const VxDbBlendOptions& options, bool associative,
                                          VxDbObjectId& action);
};
