// dbImpAssocSurfaceActionBody.h
//
// The base of all actions on surfaces. It manages the surface that the action writes, the step to which the names of that surface's
// parts belong, and the course of an evaluation. Derived classes override `rebuild`, which is only called if the surface and all
// inputs exist, and the action is to run now.
//
// An error is reported once to the callback of the evaluation, and stored with the action. The surface then keeps its shape.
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

  // writeOnly: the action makes the surface, otherwise it edits it in place. This has no effect on a dependency that exists
  // already.
  VxDbObjectId resultingSurfaceDep(bool createIfNone, bool writeOnly);
  VxDbObjectId resultingSurface() const;   // null when there is none
  Velt::ErrorStatus setResultingSurface(const VxDbObjectId& surface, bool writeOnly);
  Velt::ErrorStatus scheduleToBeErasedByNextEvaluation();   // detaches the surface, so the next evaluation fails

  bool isSemiAssociative() const { return m_isSemiAssociative; }
  void setIsSemiAssociative(bool semiAssociative);

  // The transformation that is applied to the surface after each rebuild. Drawings may contain one, but the module never sets it.
  const VxGeMatrix3d& transformAfterInitialCreation() const { return m_transform; }
  bool hasTransformAfterInitialCreation() const { return !m_transform.isEqualTo(VxGeMatrix3d::kIdentity); }
  Velt::ErrorStatus transformEntityAfterInitialCreation(VxDbEntity* entity) const;

  // True while the user moves grips of the surface or of the action, until the next evaluation.
  bool isGripEditingResultingSurface() const { return m_isGripEditing; }
  void setGripEditingResultingSurface() const { m_isGripEditing = true; }
  void resetGripEditingResultingSurface() const { m_isGripEditing = false; }

  // --- the step by which the parts that the action made are named; 0 if there is none

  UInt32 getActionStepId(bool createIfNone);
  Velt::ErrorStatus setActionStepId(UInt32 step);
  Velt::ErrorStatus removeActionStepId();   // also deletes the step, unless it is that of the surface
  void takeStepIdOf(VxDbEntity* resultingSurface);

  // --- values that are numbers; 0 when there is none

  Velt::ErrorStatus setNumber(const wchar_t* name, const VxDbEvalVariant& value, const VxString& expression,
                              const VxString& evaluatorId, int index = 0);
  double number(const wchar_t* name, int index = 0) const;
  double number(const wchar_t* name, VxString& expression, VxString& evaluatorId, int index = 0) const;

  // --- evaluation (dbImpAssocSurfaceActionBodyEvaluation.cpp)

  void evaluateOverride() override;
  enum ActionHandlingAfterError { kKeepAction, kEraseAction, kRemoveAllActions };
  // Returns false for Ok. Otherwise marks the action as failed and reports the status. After OutOfMemory, the action is marked as
  // changed instead, so that it runs again. CannotOpenForWrite is not reported, and marks the action as up to date.
  bool reportEvaluationError(Velt::ErrorStatus status, bool notifyCallback = true,
                             ActionHandlingAfterError handling = kKeepAction);
  Velt::ErrorStatus previousEvaluationStatus() const { return Velt::ErrorStatus(m_lastError); }
  void setPreviousEvaluationStatus(Velt::ErrorStatus status);
  Velt::ErrorStatus notificationOverride(VxDbAssocNotificationData* notification) override;

  // False if the action need not run in the present drag. With markEvaluatedWhenNot, it then counts as evaluated.
  bool shouldEvaluateThisActionDuringDragging(bool markEvaluatedWhenNot);
  static bool shouldAnyModificationActionEvaluateDuringDragging(const VxDbObjectId& entity);
  bool isGripEditingHandledBySurfaceItself() const;

  // --- what has changed (dbImpAssocSurfaceActionBodyChanges.cpp)

  bool hasWriteOnlyDependency() const;
  virtual bool isInputSurfaceChanged();
  virtual bool isResultingSurfaceDirectlyChanged();
  bool isResultingSurfaceTransformed() const;
  bool isResultingSurfaceMovedAlone() const;                     // true if none of its inputs was moved with it
  static VxGeMatrix3d movesOf(const VxDbObjectId& dependency);   // how the object has moved since the action ran
  bool areInputEntitiesTransformed(bool allOfThem) const;
  virtual bool areInputAndResultingSurfaceAllChanged();
  virtual bool isChangingAgainstAssociativity();   // a drag changes the surface, but not all inputs
  bool isDraggedWithItsInputs() const;             // the surface moves exactly as its inputs do
  bool isLastActionOnSurface() const;
  bool hasInputWithoutItsActions() const;   // true if an input was changed by actions, but has none any more

  // --- what derived classes may override

  virtual bool isSemiAssociativitySatisfiedOverride() { return m_isSatisfied; }
  virtual Velt::ErrorStatus makeDependencyConstant(const VxDbObjectId& dependency);
  virtual bool canRemoveAssociativity() { return true; }
  virtual bool checkGeometriesAndRemoveSemiAssociativity() { return false; }
  // True if the surface must not be rebuilt now.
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
  // True if an action has failed that wrote an input before this action used it. transitively: also if such an action depends on a
  // failed one.
  static bool dependsOnActionThatFailedToEvaluate(const VxDbObjectId& action, bool transitively);

  // --- what the framework calls

  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;
  Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                        VxArray<UInt32>& persSubentIds) override;
  Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  // Makes or edits the surface, after the values have been applied to it. Returns no status if there was nothing to work with; the
  // action then keeps its status.
  virtual std::optional<Velt::ErrorStatus> rebuild() { return Velt::Ok; }
  // Returns the object, or its backup if others have edited it after this action.
  VxDbObjectId stateAfterThisAction(const VxDbObjectId& object) const;
  // Compares the surface with the body that the action would make now. If they differ, the surface loses its actions, provided that
  // this one is semi-associative or an input has lost its own actions. True if that happened.
  bool removeActionsIfSurfaceDiffers(const BODY* made);
  void listFields(VxDbFields& fields) override;
  // Files the marker and the version with which each class begins its part of the record.
  static void listLevel(VxDbFields& fields, const wchar_t* className);

private:
  void beginEvaluation();
  void insureInitialStatesAreKept();
  void insureInputsAreNamed();
  VxGeMatrix3d takeMirrorOfProfile();
  void tellCallback(Velt::ErrorStatus status);
  void skipEvaluation();
  bool resultingSurfaceBearsStep() const;

  VxDbObjectId m_resultingSurfaceDep;
  bool m_isSemiAssociative = false;
  bool m_isSatisfied = true;   // result of the last comparison
  UInt32 m_stepId = 0;
  VxGeMatrix3d m_transform;
  Int32 m_lastError = 0;
  mutable bool m_isGripEditing = false;
};
