// dbImpShSubentDisplay.h
//
// The implementation classes of steps that set the colour, the material or the mapper of single faces and edges.
#pragma once

#include "dbImpShOperation.h"
#include "dbShSubentDisplay.h"
#include "giMapper.h"

#include <optional>

class VxDbImpShSubentDisplay : public VxDbImpShOperation
{
public:
  using VxDbImpShOperation::VxDbImpShOperation;

  virtual Velt::ErrorStatus setSubent(BODY* body, ENTITY* part);
  Velt::ErrorStatus applyTo(BODY* body);
  bool affects(const BODY* body, const ENTITY* part) const;
  bool affectsOnly(const BODY* body, const ENTITY* part) const;
  virtual bool setsSameProperty(const VxDbImpShSubentDisplay& other) const;
  virtual void takeValueOf(const VxDbImpShSubentDisplay& other) = 0;   // `other` must be of the same class
  virtual bool isNull() const { return false; }                        // true if the step removes the property
  virtual Velt::ErrorStatus applyToPart(ENTITY* part) = 0;
  virtual bool hasNoEffectOn(const ENTITY*) const { return false; }   // true if the part lacks the property to remove
  virtual bool isAppliedTo(const ENTITY* part) const = 0;
  bool isHidden(const BODY* body) const;   // true if later steps hide its effect on all its parts

  Velt::ErrorStatus workOn(ShOperand& operand) override;

protected:
  Velt::ErrorStatus apply(const ShOperand& operand) override { return applyTo(operand.body.get()); }
  void listOperandAndPart(VxDbFields& fields);
  VxArray<PartId*> partIds() override;

private:
  PartId m_part = 0;
};

class VxDbImpShSubentColor : public VxDbImpShSubentDisplay
{
public:
  using VxDbImpShSubentDisplay::VxDbImpShSubentDisplay;

  Velt::ErrorStatus setSubent(BODY* body, ENTITY* part) override;   // colours the edges of a face as well
  void takeValueOf(const VxDbImpShSubentDisplay& other) override;
  Velt::ErrorStatus applyToPart(ENTITY* part) override;
  bool isAppliedTo(const ENTITY* part) const override;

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
  bool setsSameProperty(const VxDbImpShSubentDisplay& other) const override;
  bool isNull() const override;
  Velt::ErrorStatus setValue(const VxDbObjectId& id);
  // Makes this a step that only sets the mapper of the part, which says how a material lies on it, and not the
  // material.
  Velt::ErrorStatus setMapper(const VxGiMapper& mapper, VxDbDatabase* drawing);
  std::optional<VxGiMapper> mapper() const;
  Velt::ErrorStatus applyToPart(ENTITY* part) override;
  bool hasNoEffectOn(const ENTITY* part) const override;
  bool isAppliedTo(const ENTITY* part) const override;

  VxDbObjectId m_value;

protected:
  void listFields(VxDbFields& fields) override;
};
