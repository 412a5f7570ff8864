// dbAssocEdgeChamferActionBody.h
//
// The action that chamfers edges of a surface, by one distance on the base face and another on the faces beyond the
// edges.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocEdgeChamferActionBody;

class QUARNET_API VxDbAssocEdgeChamferActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocEdgeChamferActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocEdgeChamferActionBody)
public:
  // All edges and the face must belong to one surface.
  Velt::ErrorStatus setInput(const VxArray<VxDbFullSubentPath>& edges, const VxDbSubentId& baseFace);
  Velt::ErrorStatus setBaseDistance(double distance, const VxString& expression = VxString(),
                                    const VxString& evaluatorId = VxString());
  double baseDistance(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setOtherDistance(double distance, const VxString& expression = VxString(),
                                     const VxString& evaluatorId = VxString());
  double otherDistance(VxString& expression, VxString& evaluatorId) const;

  static Velt::ErrorStatus createInstance(const VxArray<VxDbFullSubentPath>& edges, const VxDbSubentId& baseFace,
                                          double baseDistance, double otherDistance, bool associative,
                                          VxDbObjectId& action);
};
