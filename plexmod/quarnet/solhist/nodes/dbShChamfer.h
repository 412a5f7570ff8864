// dbShChamfer.h
//
// Bevelled edges of one base face, with one distance on that face and another on the adjacent faces.
#pragma once

#include "dbShHistoryNode.h"

class EDGE;
class FACE;
class VxDbImpShChamfer;

class QUARNET_API VxDbShChamfer : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShChamfer, VxDbShHistoryNode, VxDbImpShChamfer)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus setEdges(BODY* body, const VxArray<EDGE*>& edges);
  int numEdges() const;
  Velt::ErrorStatus setFace(BODY* body, FACE* face);
  Velt::ErrorStatus getBaseDistance(double& distance) const;
  Velt::ErrorStatus setBaseDistance(double distance);
  Velt::ErrorStatus getOtherDistance(double& distance) const;
  Velt::ErrorStatus setOtherDistance(double distance);

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId node);
  Velt::ErrorStatus getChamferHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const;
};
