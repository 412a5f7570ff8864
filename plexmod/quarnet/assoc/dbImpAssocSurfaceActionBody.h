// dbImpAssocSurfaceActionBody.h
//
// What all actions on surfaces have in common: the surface they write, the step under which that surface's parts are named,
// and the frame around every evaluation. A kind of action overrides `rebuild`, which gets there only when there is a
// surface, its inputs are all there, and now is the time.
//
// What goes wrong is told to whoever runs the evaluation, once, and kept with the action; the surface keeps its shape.
#pragma once

#include "assocManager.h"
#include "dbAssocSurfaceActionBody.h"
#include "dbOpen.h"

#include <optional>

class BODY;

class VxDbImpAssocSurfaceActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  VxDbAssocSurfaceActionBody* publicSelf() const { return static_cast<VxDbAssocSurfaceActionBody*>(self()); }

  // --- the resulting surface

  // Write-only: the action makes the surface. Otherwise it edits it in place. What a dependency is, it stays.
  VxDbObjectId resultingSurfaceDep(bool createIfNone, bool writeOnly);
  VxDbObjectId resultingSurface() const;   // null when there is none
  Velt::ErrorStatus setResultingSurface(const VxDbObjectId& surface, bool writeOnly);
  Velt::ErrorStatus scheduleToBeErasedByNextEvaluation();   // which fails for want of a surface

  bool isSemiAssociative() const { return m_isSemiAssociative; }
  void setIsSemiAssociative(bool semiAssociative);

  // Applied to the surface after each rebuild. Drawings bring it; nothing here sets it.
  const VxGeMatrix3d& transformAfterInitialCreation() const { return m_transform; }
  bool hasTransformAfterInitialCreation() const { return !m_transform.isEqualTo(VxGeMatrix3d::kIdentity); }
  Velt::ErrorStatus transformEntityAfterInitialCreation(VxDbEntity* entity) const;

  // The user moves grips of the surface or of the action. Lasts until the next evaluation.
  bool isGripEditingResultingSurface() const { return m_isGripEditing; }
  void setGripEditingResultingSurface() const { m_isGripEditing = true; }
  void resetGripEditingResultingSurface() const { m_isGripEditing = false; }

  // --- the step that names what the action made; 0 is none

  UInt32 getActionStepId(bool createIfNone);
  Velt::ErrorStatus setActionStepId(UInt32 step);
  Velt::ErrorStatus removeActionStepId();   // the step itself goes unless the surface bears it
  void takeStepIdOf(VxDbEntity* resultingSurface);

  // --- values that are numbers; 0 when there is none

  Velt::ErrorStatus setNumber(const wchar_t* name, const VxDbEvalVariant& value, const VxString& expression,
                              const VxString& evaluatorId, int index = 0);
  double number(const wchar_t* name, int index = 0) const;
  double number(const wchar_t* name, VxString& expression, VxString& evaluatorId, int index = 0) const;

  // --- evaluation (dbImpAssocSurfaceActionBodyEvaluation.cpp)

  void evaluateOverride() override;
  enum ActionHandlingAfterError { kKeepAction, kEraseAction, kRemoveAllActions };
  // True for a failure, and for CannotOpenForWrite, after which the action is up to date and nobody is told.
  bool reportEvaluationError(Velt::ErrorStatus status, bool notifyCallback = true,
                             ActionHandlingAfterError handling = kKeepAction);
  Velt::ErrorStatus previousEvaluationStatus() const { return Velt::ErrorStatus(m_lastError); }
  void setPreviousEvaluationStatus(Velt::ErrorStatus status);
  Velt::ErrorStatus notificationOverride(VxDbAssocNotificationData* notification) override;

  // In a drag actions may stand back; then one that is asked to counts as evaluated.
  bool shouldEvaluateThisActionDuringDragging(bool markEvaluatedWhenNot);
  static bool shouldAnyModificationActionEvaluateDuringDragging(const VxDbObjectId& entity);
  bool isGripEditingHandledBySurfaceItself() const;

  // --- what has changed (dbImpAssocSurfaceActionBodyChanges.cpp)

  bool hasWriteOnlyDependency() const;
  virtual bool isInputSurfaceChanged();
  virtual bool isResultingSurfaceDirectlyChanged();
  bool isResultingSurfaceTransformed() const;
  bool isResultingSurfaceMovedAlone() const;                     // without any of its inputs
  static VxGeMatrix3d movesOf(const VxDbObjectId& dependency);   // of what it refers to, since the action ran
  bool areInputEntitiesTransformed(bool allOfThem) const;
  virtual bool areInputAndResultingSurfaceAllChanged();
  virtual bool isChangingAgainstAssociativity();   // in a drag the surface is changed, and an input is not
  bool isDraggedWithItsInputs() const;             // the surface, by the same way as they
  bool isLastActionOnSurface() const;
  bool hasInputWithoutItsActions() const;   // it was changed by actions, and none is left

  // --- what kinds of actions do their own way

  virtual bool isSemiAssociativitySatisfiedOverride() { return m_isSatisfied; }
  virtual Velt::ErrorStatus makeDependencyConstant(const VxDbObjectId& dependency);
  virtual bool canRemoveAssociativity() { return true; }
  virtual bool checkGeometriesAndRemoveSemiAssociativity() { return false; }
  // True: do not rebuild now.
  virtual bool checkConditionsAndRemoveAssociativityIfNeeded(VxDbAssocDraggingState state);
  virtual Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags);
  virtual Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual void gripStatus(VxDb::GripStat) {}
  virtual Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis);
  virtual void list() {}

  // --- the actions on an object (surfaceActionQueries.cpp)

  static VxDbObjectId findActionOnObjectByStepId(const VxDbObject* object, UInt32 step);
  // When an input of the semi-associative action that made the object has another shape, the object loses its actions.
  static Velt::ErrorStatus removeUnsatisfiedSemiAssociativityFromObject(const VxDbObjectId& object, bool& removed);
  // One that wrote an input before this action used it, or transitively one before that.
  static bool dependsOnActionThatFailedToEvaluate(const VxDbObjectId& action, bool transitively);

  // --- what the framework calls

  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;
  Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                        VxArray<UInt32>& persSubentIds) override;
  Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  // The work itself, after the values have gone to the surface. No status at all: there was nothing to work with, and the
  // action stays as it is.
  virtual std::optional<Velt::ErrorStatus> rebuild() { return Velt::Ok; }
  VxDbObjectId stateLeftOf(const VxDbObjectId& object) const;   // itself, or a copy as it was after this action
  // Whether the surface is unlike what the action would make now, and has lost its actions for that: one that is
  // semi-associative, or has an input without its actions.
  bool givesUpSurfaceUnlike(const BODY* made);
  void listFields(VxDbFields& fields) override;
  // The beginning of each class's part of the record.
  static void listLevel(VxDbFields& fields, const wchar_t* className);

private:
  void beginEvaluation();
  void insureInitialStatesAreKept();
  void insureInputsAreNamed();
  VxGeMatrix3d takeMirrorOfProfile();
  void tellCallback(Velt::ErrorStatus status);
  void standBack();   // counts as evaluated
  bool resultingSurfaceBearsStep() const;

  VxDbObjectId m_resultingSurfaceDep;
  bool m_isSemiAssociative = false;
  bool m_isSatisfied = true;   // since the last comparison
  UInt32 m_stepId = 0;
  VxGeMatrix3d m_transform;
  Int32 m_lastError = 0;
  mutable bool m_isGripEditing = false;
};
