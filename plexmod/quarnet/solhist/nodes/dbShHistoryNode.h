// dbShHistoryNode.h
//
// One step of a solid's history, which makes a body from its own values or from the bodies of earlier steps. It is a node of the
// evaluation graph with a position, a colour, a material, and a step id by which its faces are known (nodes/dbImpShHistoryNode.h).
#pragma once

#include "dbColor.h"
#include "evalExpr.h"
#include "geMatrix.h"
#include "moduleClass.h"

class BODY;
class VxDbAssocPersSubentManagerCloner;
class VxDbExtents;
class VxDbGripData;
class VxDbImpShHistoryNode;

class QUARNET_API VxDbShHistoryNode : public VxDbEvalExpr
{
  QUARNET_BASE_CLASS(VxDbShHistoryNode, VxDbEvalExpr, VxDbImpShHistoryNode)
public:
  // Transforms the step with its body. NotUniform if the matrix does not scale all directions alike.
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  VxGeMatrix3d transform() const;
  void setTransform(const VxGeMatrix3d& transform);   // for the next evaluation

  VxCmColor color() const;
  void setColor(const VxCmColor& color);
  VxDbObjectId nodeMaterialId() const;   // the drawing's material if the node has none
  Velt::ErrorStatus setNodeMaterialId(const VxDbObjectId& id);

  bool isEmptyBody() const;
  BODY* bodyForTaking();          // owned by the caller: a copy for primitives, the only body for other steps
  BODY* copyOfBody() const;       // owned by the caller
  BODY* bodyForSharing() const;   // owned by the node, until the next evaluation
  Velt::ErrorStatus getSubentPathGeomExtents(VxDbExtents& extents) const;

  UInt32 stepId() const;   // 0 if the step has no names
  void setStepId(UInt32 id);
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const;   // appended
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);
  Velt::ErrorStatus getClassId(GUID* id) const { return subGetClassID(id); }

  // The step owns the data of its grips until the next call. moveGripPointsAt changes only this step, and nothing on failure; the
  // solid follows at the next evaluation of its history.
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags);
  Velt::ErrorStatus moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags);
};
