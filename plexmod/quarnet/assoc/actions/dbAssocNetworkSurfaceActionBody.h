// dbAssocNetworkSurfaceActionBody.h
//
// The action that rebuilds a surface through a network of curves when one of them changes. Its values are those of a loft
// (dbAssocLoftedSurfaceActionBody.h), where the curves in one direction are the sections, and those in the other the guides.
#pragma once

#include "dbAssocLoftedSurfaceActionBody.h"

class VxDbImpAssocNetworkSurfaceActionBody;

class QUARNET_API VxDbAssocNetworkSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocNetworkSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocNetworkSurfaceActionBody)
public:
  using ProfileType = VxDbAssocLoftedSurfaceActionBody::ProfileType;

  Velt::ErrorStatus getContinuity(ProfileType type, int& continuity, VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setContinuity(ProfileType type, int continuity, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  Velt::ErrorStatus getBulge(ProfileType type, double& bulge, VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setBulge(ProfileType type, double bulge, const VxString& expression = VxString(),
                             const VxString& evaluatorId = VxString());

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& first,
                                          const VxArray<VxDbPathRef>& second, const VxArray<int>& continuities,
                                          const VxArray<double>& bulges, bool associative, VxDbObjectId& action);
};
