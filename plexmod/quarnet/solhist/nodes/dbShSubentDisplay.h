// dbShSubentDisplay.h
//
// Steps that set the colour, the material or the mapper of one face or edge, and do not change the shape of the body. If earlier
// steps have divided the part since, all pieces get the property.
#pragma once

#include "dbShHistoryNode.h"

class ENTITY;
class VxDbImpShSubentColor;
class VxDbImpShSubentMaterial;

class QUARNET_API VxDbShSubentColor : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShSubentColor, VxDbShHistoryNode, VxDbImpShSubentColor)
public:
  Velt::ErrorStatus setSubent(BODY* body, ENTITY* part, bool colorEdges);   // colorEdges: also the edges of a face
  Velt::ErrorStatus connectOperand(VxDbEvalNodeId node);
  Velt::ErrorStatus evaluateOnOperand(BODY* body);   // outside any evaluation
  VxCmColor colorValue() const;
  void setColorValue(const VxCmColor& color);
};

class QUARNET_API VxDbShSubentMaterial : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShSubentMaterial, VxDbShHistoryNode, VxDbImpShSubentMaterial)
public:
  Velt::ErrorStatus setSubent(BODY* body, ENTITY* part);
  Velt::ErrorStatus connectOperand(VxDbEvalNodeId node);
  Velt::ErrorStatus evaluateOnOperand(BODY* body);
  VxDbObjectId materialId() const;   // the drawing's material by layer if the step has none
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id);
};
