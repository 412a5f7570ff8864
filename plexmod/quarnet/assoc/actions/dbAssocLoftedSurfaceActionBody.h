// dbAssocLoftedSurfaceActionBody.h
//
// The action that rebuilds a lofted surface when its sections, guides or path change. Its values are, for each section and guide,
// the continuity (0 to 2) and the bulge, which says how far the surface follows its direction there.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbGeomRef;
class VxDbImpAssocLoftedSurfaceActionBody;
class VxDbLoftOptions;

class QUARNET_API VxDbAssocLoftedSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocLoftedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocLoftedSurfaceActionBody)
public:
  enum ProfileType : Int32 { kStartCrossSection = 1, kEndCrossSection = 2, kStartGuide = 4, kEndGuide = 8 };

  // InvalidInput if there is no such profile.
  Velt::ErrorStatus getContinuity(ProfileType type, int& continuity, VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setContinuity(ProfileType type, int continuity, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  Velt::ErrorStatus getBulge(ProfileType type, double& bulge, VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setBulge(ProfileType type, double bulge, const VxString& expression = VxString(),
                             const VxString& evaluatorId = VxString());

  // Sections are paths or points.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbGeomRef*>& crossSections,
                                          const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path,
                                          const VxDbLoftOptions& options, const VxArray<int>& continuities,
                                          const VxArray<double>& bulges, bool associative, VxDbObjectId& action);
};
