// dbAssocExtendSurfaceActionBody.h
//
// The action that extends a surface by a distance at some of its edges, or makes the extension a surface of its own.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"
#include "surfaces/dbSurface.h"

class VxDbImpAssocExtendSurfaceActionBody;

class QUARNET_API VxDbAssocExtendSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocExtendSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocExtendSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus setDistance(double distance, const VxString& expression = VxString(),
                                const VxString& evaluatorId = VxString());
  double distance(VxString& expression, VxString& evaluatorId) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges,
                                          double distance, VxDbSurface::EdgeExtensionType option, bool associative,
                                          VxDbObjectId& action);
};
