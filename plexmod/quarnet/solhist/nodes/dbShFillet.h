// dbShFillet.h
//
// A step that rounds edges, each with a radius and with setbacks at its ends.
#pragma once

#include "dbShHistoryNode.h"

class EDGE;
class VxDbImpShFillet;

class QUARNET_API VxDbShFillet : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShFillet, VxDbShHistoryNode, VxDbImpShFillet)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus setEdges(BODY* body, const VxArray<EDGE*>& edges);
  int numEdges() const;
  // One value for each edge, in the order of the edges.
  Velt::ErrorStatus setRadiuses(const VxArray<double>& radii);
  Velt::ErrorStatus getRadiuses(VxArray<double>& radii) const;
  Velt::ErrorStatus setStartSetbacks(const VxArray<double>& setbacks);
  Velt::ErrorStatus setEndSetbacks(const VxArray<double>& setbacks);
  // One radius for all edges. getRadius returns ValuesDiffer if the edges have different ones, and NotApplicable
  // without edges.
  Velt::ErrorStatus setRadius(double radius);
  Velt::ErrorStatus getRadius(double& radius) const;

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId node);
  Velt::ErrorStatus getFilletHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const;
};
