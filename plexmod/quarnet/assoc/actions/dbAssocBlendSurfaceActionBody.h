// dbAssocBlendSurfaceActionBody.h
//
// The action that rebuilds a blend surface when one of its two profiles changes. Its values are, for each profile, the
// continuity (0 to 2) and the bulge: how far the surface keeps its direction there.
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
  // 0 when there is no such value.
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

  Velt::ErrorStatus getProfiles(VxDbLoftProfile*& start, VxDbLoftProfile*& end) const;   // new ones, the caller's
  // The middle of either profile. InvalidInput when one of them has none; the other is set all the same.
  Velt::ErrorStatus getContinuityGripPoints(VxGePoint3d& start, VxGePoint3d& end) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbLoftProfile* start,
                                          const VxDbLoftProfile* end, const VxDbBlendOptions& options, bool associative,
                                          VxDbObjectId& action);
};
