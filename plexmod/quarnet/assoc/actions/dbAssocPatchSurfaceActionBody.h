// dbAssocPatchSurfaceActionBody.h
//
// Keeps a patch over its border, shaped by curves and points inside. How smoothly it leaves the border (0 to 2), and how far
// it keeps that direction, are values of the action.
//
// A semi-associative patch in one whole curve has grips: moving them changes what the action was given, not the drawing.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocPatchSurfaceActionBody;

class QUARNET_API VxDbAssocPatchSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocPatchSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocPatchSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // 0 when there is no such value.
  int continuity(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setContinuity(int continuity, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  double bulge(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setBulge(double bulge, const VxString& expression = VxString(),
                             const VxString& evaluatorId = VxString());

  Velt::ErrorStatus setConstraintCurves(const VxArray<VxDbEdgeRef>& edges);
  Velt::ErrorStatus setConstraintPoints(const VxArray<VxDbVertexRef>& points);

  // In the middle of the first edge of the border. NotApplicable for a border without edges of bodies.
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
