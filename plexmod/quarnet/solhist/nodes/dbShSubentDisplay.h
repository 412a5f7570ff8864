// dbShSubentDisplay.h
//
// The look of one face or edge, as a step: it passes the body on in its shape and gives the part its colour or material.
// The part may have become several meanwhile, which all get it.
#pragma once

#include "dbImpShOperation.h"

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

class VxDbImpShSubentDisplay : public VxDbImpShOperation
{
public:
  using VxDbImpShOperation::VxDbImpShOperation;

  virtual Velt::ErrorStatus setSubent(BODY* body, ENTITY* part);
  Velt::ErrorStatus showOn(BODY* body);
  bool showsOnly(const BODY* body, const ENTITY* part) const;
  virtual void takeValueOf(const VxDbImpShSubentDisplay& other) = 0;   // of the same kind
  virtual bool isNull() const { return false; }                        // gives the part nothing
  virtual Velt::ErrorStatus show(ENTITY* part) = 0;

  Velt::ErrorStatus workOn(ShOperand& operand) override;

protected:
  Velt::ErrorStatus apply(const ShOperand& operand) override { return showOn(operand.body.get()); }
  void listOperandAndPart(VxDbFields& fields);
  VxArray<PartId*> partIds() override;

private:
  PartId m_part = 0;
};

class VxDbImpShSubentColor : public VxDbImpShSubentDisplay
{
public:
  using VxDbImpShSubentDisplay::VxDbImpShSubentDisplay;

  Velt::ErrorStatus setSubent(BODY* body, ENTITY* part) override;   // a face with its edges
  void takeValueOf(const VxDbImpShSubentDisplay& other) override;
  Velt::ErrorStatus show(ENTITY* part) override;

  VxCmColor m_value;
  bool m_colorsEdges = false;

protected:
  void listFields(VxDbFields& fields) override;
};

class VxDbImpShSubentMaterial : public VxDbImpShSubentDisplay
{
public:
  using VxDbImpShSubentDisplay::VxDbImpShSubentDisplay;

  void takeValueOf(const VxDbImpShSubentDisplay& other) override;
  bool isNull() const override { return m_value.isNull(); }
  Velt::ErrorStatus setValue(const VxDbObjectId& id);
  Velt::ErrorStatus show(ENTITY* part) override;

  VxDbObjectId m_value;

protected:
  void listFields(VxDbFields& fields) override;
};
