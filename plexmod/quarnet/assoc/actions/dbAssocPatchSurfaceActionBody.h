// dbAssocPatchSurfaceActionBody.h
//
// The action that rebuilds a patch when its boundary or a constraint changes. Constraints are curves and points inside the patch.
// The values are the continuity at the boundary (0 to 2) and the bulge, which says how far the patch follows its direction there.
//
// A semi-associative patch (dbAssocSurfaceActionBody.h) whose boundary is a single curve has grips. Moving them changes the
// curves and points that the action stores, not entities of the drawing.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocPatchSurfaceActionBody;

class QUARNET_API VxDbAssocPatchSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocPatchSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocPatchSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Getters return 0 if the action has no such value.
  int continuity(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setContinuity(int continuity, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  double bulge(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setBulge(double bulge, const VxString& expression = VxString(),
                             const VxString& evaluatorId = VxString());

  Velt::ErrorStatus setConstraintCurves(const VxArray<VxDbEdgeRef>& edges);
  Velt::ErrorStatus setConstraintPoints(const VxArray<VxDbVertexRef>& points);

  // Returns the middle of the first edge of the boundary. NotApplicable if the boundary has no edges of bodies.
  Velt::ErrorStatus getContinuityGripPoint(VxGePoint3d& point) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                          const VxArray<VxDbEdgeRef>& constraintEdges,
                                          const VxArray<VxDbVertexRef>& constraintPoints, int continuity, double bulge,
                                          bool associative, VxDbObjectId& action);
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                          const VxArray<VxDbEdgeRef>& constraintEdges,
                                          const VxArray<VxDbVertexRef>& constraintPoints, bool associative,
                                          VxDbObjectId& action);
};
