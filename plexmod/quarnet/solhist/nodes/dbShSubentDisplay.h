// dbShSubentDisplay.h
//
// The look of one face or edge, as a step: it passes the body on in its shape and gives the part its colour, its material,
// or the way in which the material lies on it.
// The part may have become several meanwhile, which all get it.
#pragma once

#include "dbShHistoryNode.h"

class ENTITY;
class VxDbImpShSubentColor;
class VxDbImpShSubentMaterial;

class QUARNET_API VxDbShSubentColor : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShSubentColor, VxDbShHistoryNode, VxDbImpShSubentColor)
public:
  Velt::ErrorStatus setSubent(BODY* body, ENTITY* part, bool colorEdges);   // also the edges of a face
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
  VxDbObjectId materialId() const;   // without one the drawing's own for what follows its layer
  Velt::ErrorStatus setMaterial(const VxDbObjectId& id);
};
