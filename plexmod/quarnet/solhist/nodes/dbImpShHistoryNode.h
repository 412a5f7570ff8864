// dbImpShHistoryNode.h
//
// The base of all steps of a history. Except for explicit bodies, the body of a step is a result that can be built again. So it is
// dropped before each evaluation, does not count as a change, and is not filed. Copies that are made in this process get the body
// of their source, because they may be used without an evaluation.
//
// Derived classes list their fields, and say how the body is made.
#pragma once

#include "body/shownBody.h"
#include "dbShHistoryNode.h"
#include "grips/solidGripData.h"
#include "solhist/formatVersion.h"

class VxDbAssocPersSubentManagerCloner;
class VxDbEvalGraph;

// The body of a step as the operand of another, with the colour and material of that step.
struct ShOperand
{
  KelOwner<BODY> body;
  VxCmColor color;
  VxDbObjectId material;

  Velt::ErrorStatus take(const VxDbEvalGraph& graph, VxDbEvalNodeId id);   // NoFinalBody when that step has none
};

class VxDbImpShHistoryNode : public VxDbImpEvalExpr
{
public:
  explicit VxDbImpShHistoryNode(VxDbEvalExpr* self) : VxDbImpEvalExpr(self) {}

  // --- the body

  BODY* body() const { return m_shown.body(); }
  void setBody(KelOwner<BODY> body) { m_shown.set(std::move(body)); }
  KelOwner<BODY> exchangeBody(KelOwner<BODY> body)   // returns the former body
  {
    KelOwner<BODY> old = m_shown.take();
    setBody(std::move(body));
    return old;
  }
  virtual KelOwner<BODY> bodyForTaking() { return m_shown.take(); }

  // Returns OutOfMemory if there was too little memory for the body. Other failures are only reported to the callback in the
  // context.
  Velt::ErrorStatus evaluate(const VxDbEvalContext* context) final;

  // --- position, colour, material and name

  const VxGeMatrix3d& transform() const { return m_transform; }
  void setTransform(const VxGeMatrix3d& transform);
  virtual Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  // Like transformBy, but drops the body if there is too little memory to move it. It is built again when it is needed.
  Velt::ErrorStatus follow(const VxGeMatrix3d& matrix);
  const VxCmColor& color() const { return m_color; }
  void setColor(const VxCmColor& color);
  const VxDbObjectId& ownMaterial() const { return m_material; }   // null when it has none
  VxDbObjectId material() const;
  void setMaterial(const VxDbObjectId& id);

  UInt32 stepId() const { return m_stepId; }
  void setStepId(UInt32 id);
  // Gives the node a step id if it has none. `joining`: the drawing that a new node is about to join, null if it stays in memory.
  void ensureStep(VxDbDatabase* joining);
  virtual void deleteStep();   // removes its names
  virtual void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const;
  virtual void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);

  // --- grips. NothingToOffer for steps without grips. The caller keeps the records as long as the grips exist.

  // The arrows are `gripLength` long. `withDimensions`: the grips show their sizes, which can then be typed in.
  virtual Velt::ErrorStatus getGripPoints(double gripLength, const VxGeVector3d& viewDir, bool withDimensions,
                                          GripRecords& records, VxArray<VxDbGripData*>& grips);
  // Moves grips of this step. For a single grip, returns the new lengths that it sets. Changes nothing on failure.
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                           std::vector<double>& lengths);
  GripRecords& ownGrips() { return m_grips; }   // records of grips that were requested from the step itself

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override;

  // Builds the body in its position. On failure there is none, or that of the operand without the effect of this step.
  virtual Velt::ErrorStatus rebuild(const VxDbEvalContext* context) = 0;
  virtual void dropBody() { setBody(nullptr); }   // before an evaluation
  virtual void afterUndo() {}                     // called after an undo has restored the fields

  VxDbDatabase* drawing() const;   // the drawing that keeps the step's names
  // Adopts colour and material of the operand, for steps that do not change them. Does not count as a change.
  void takeColorAndMaterialOf(const ShOperand& operand)
  {
    m_color = operand.color;
    m_material = operand.material;
  }
  // Returns the factor by which lengths of a step grow under this matrix. It is exactly 1 unless the matrix scales noticeably.
  static double growth(const VxGeMatrix3d& matrix);
  // Returns the format version of the record that was read last.
  const FormatVersion& readVersion() const { return m_readVersion; }

  ShownBody m_shown;
  // Moves change this without a full undo record, because they write a short one of their own.
  VxGeMatrix3d m_transform;

private:
  VxCmColor m_color;
  UInt32 m_stepId = 0;
  VxDbObjectId m_material;
  VxDbDatabase* m_joining = nullptr;
  FormatVersion m_readVersion;
  GripRecords m_grips;
};
