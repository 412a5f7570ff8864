// dbAssocEdgeFilletActionBody.h
//
// The action that fillets edges of a surface, with one radius for all of them.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocEdgeFilletActionBody;

class QUARNET_API VxDbAssocEdgeFilletActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocEdgeFilletActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocEdgeFilletActionBody)
public:
  // All edges must belong to one surface.
  Velt::ErrorStatus setInputEdges(const VxArray<VxDbFullSubentPath>& edges);
  Velt::ErrorStatus setRadius(double radius, const VxString& expression = VxString(),
                              const VxString& evaluatorId = VxString());
  double radius(VxString& expression, VxString& evaluatorId) const;

  static Velt::ErrorStatus createInstance(const VxArray<VxDbFullSubentPath>& edges, double radius, bool associative,
                                          VxDbObjectId& action);
};
