// dbImpShHistoryNode.h
//
// What all steps of a history have in common. The body is a result: it is never the only record of what the step does, so
// it is dropped before each evaluation, does not count as a change, and does not travel in files. Copies made in this
// process get the body of their source, since they may be used without an evaluation.
//
// Derived classes list their fields, and say how the body is made.
#pragma once

#include "body/shownBody.h"
#include "dbShHistoryNode.h"
#include "grips/solidGripData.h"
#include "solhist/formatVersion.h"

class VxDbAssocPersSubentManagerCloner;
class VxDbEvalGraph;

// The body of a step that another one works on, with the look of that step.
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
  KelOwner<BODY> exchangeBody(KelOwner<BODY> body)   // the one of before
  {
    KelOwner<BODY> old = m_shown.take();
    setBody(std::move(body));
    return old;
  }
  virtual KelOwner<BODY> bodyForTaking() { return m_shown.take(); }

  // Always 0: who wants to know what became of it, listens.
  Velt::ErrorStatus evaluate(const VxDbEvalContext* context) final;

  // --- place, look and name

  const VxGeMatrix3d& transform() const { return m_transform; }
  void setTransform(const VxGeMatrix3d& transform);
  virtual Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  const VxCmColor& color() const { return m_color; }
  void setColor(const VxCmColor& color);
  const VxDbObjectId& ownMaterial() const { return m_material; }   // null when it has none
  VxDbObjectId material() const;
  void setMaterial(const VxDbObjectId& id);

  UInt32 stepId() const { return m_stepId; }
  void setStepId(UInt32 id);
  // Given while the node is new: the drawing that it is about to join, null when it stays in memory.
  void ensureStep(VxDbDatabase* joining);
  virtual void deleteStep();   // for good
  virtual void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const;
  virtual void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner);

  // --- grips, of steps that have any. Whoever asks keeps the records as long as the grips.

  virtual Velt::ErrorStatus getGripPoints(double, const VxGeVector3d&, bool, GripRecords&, VxArray<VxDbGripData*>&)
  {
    return Velt::NothingToOffer;
  }
  // All of this step. Tells how long what a single one pulls gets. Succeeds or changes nothing.
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int, std::vector<double>&)
  {
    return Velt::NothingToOffer;
  }
  GripRecords& ownGrips() { return m_grips; }   // given out by the step itself

  // --- what the database calls

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override;

  // The body anew, in its place. A failure leaves none.
  virtual Velt::ErrorStatus rebuild(const VxDbEvalContext* context) = 0;
  virtual void dropBody() { setBody(nullptr); }   // before an evaluation
  virtual void undone() {}                        // the fields are those of before

  VxDbDatabase* drawing() const;   // that keeps its names
  // Of a step that only passes on what it gets; no change of its own.
  void takeLookOf(const ShOperand& operand)
  {
    m_color = operand.color;
    m_material = operand.material;
  }
  // By what lengths of a step change with it: exactly 1 unless it really scales.
  static double growth(const VxGeMatrix3d& matrix);
  // Of the record that was read last.
  const FormatVersion& readVersion() const { return m_readVersion; }

  ShownBody m_shown;
  // Moving a node is one record of its own in the undo log, so this changes without another.
  VxGeMatrix3d m_transform;

private:
  VxCmColor m_color;
  UInt32 m_stepId = 0;
  VxDbObjectId m_material;
  VxDbDatabase* m_joining = nullptr;
  FormatVersion m_readVersion;
  GripRecords m_grips;
};
