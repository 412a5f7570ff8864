// assocManager.h
//
// When actions are evaluated, by whom this is watched, and how it is held off for a while.
//
// A pass looks at all networks of a drawing at once: it marks whoever follows from what has changed, runs each marked
// action once, in the order in which they use each other's results, and erases those that are done for. Passes run at
// the end of every command, and when somebody asks.
#pragma once

#include "assocTypes.h"

class VxDbAssocAction;
class VxDbAssocNetwork;

// While one of these with `true` exists, changes of objects are not told to what depends on them. Marks made before
// stay.
class VxDbAssocDependencyNotificationDisabler
{
public:
  explicit VxDbAssocDependencyNotificationDisabler(bool disable);
  ~VxDbAssocDependencyNotificationDisabler();
  VxDbAssocDependencyNotificationDisabler(const VxDbAssocDependencyNotificationDisabler&) = delete;
  VxDbAssocDependencyNotificationDisabler& operator=(const VxDbAssocDependencyNotificationDisabler&) = delete;

  static bool isDisabled();

private:
  bool m_disable = false;
};

// While one of these with `true` exists, nothing in the drawing is evaluated.
class VxDbAssocNetworkEvaluationDisabler
{
public:
  VxDbAssocNetworkEvaluationDisabler(VxDbDatabase* database, bool disable);
  ~VxDbAssocNetworkEvaluationDisabler();
  VxDbAssocNetworkEvaluationDisabler(const VxDbAssocNetworkEvaluationDisabler&) = delete;
  VxDbAssocNetworkEvaluationDisabler& operator=(const VxDbAssocNetworkEvaluationDisabler&) = delete;

private:
  VxDbDatabase* m_database = nullptr;   // null: does nothing
};

// Watches an evaluation, and may lend the actions other objects to work on than those of the drawing. What is not
// overridden does nothing.
class VxDbAssocEvaluationCallback
{
public:
  virtual ~VxDbAssocEvaluationCallback();
  virtual void allActionsMarkedToEvaluate(VxDbAssocNetwork* network);
  // Asked before an action opens an object; the two calls come in pairs.
  virtual void beginActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, bool used, bool modified,
                                    VxDbObject*& substitute);
  virtual void endActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, VxDbObject* object);
  virtual VxDbAssocDraggingState draggingState() const;
  virtual void reportActionError(const VxDbAssocAction* action, Velt::ErrorStatus status, const VxDbObjectId& id,
                                 VxDbObject* object, void* info);
  virtual bool cancelActionEvaluation();   // true leaves the remaining actions marked
};

// Registered only by a running drag: results are not removed before it ends.
class VxDbAssocDeferEraseDuringDraggingEvaluationCallback : public VxDbAssocEvaluationCallback
{
public:
  explicit VxDbAssocDeferEraseDuringDraggingEvaluationCallback(bool defers) : m_defers(defers) {}
  ~VxDbAssocDeferEraseDuringDraggingEvaluationCallback() override;
  bool defersErase() const { return m_defers; }

private:
  bool m_defers = false;
};

struct VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback
{
  // The action goes: what it edited is looked at after the next evaluation, since an action that only brings back an
  // earlier state must not stay there alone.
  static void rememberEntitiesControlledByAction(const VxDbObjectId& action);
};

struct VxDbAssocManager
{
  // One pass. Ok also when actions fail, which is told to the callbacks, and when nothing may be evaluated now.
  static Velt::ErrorStatus evaluateTopLevelNetwork(VxDbDatabase* database,
                                                   VxDbAssocEvaluationCallback* callback = nullptr, int = 0);

  // Callbacks of every evaluation, called by their order. They stay the caller's.
  static void addGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback, int order);
  static void removeGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback);
  static void getGlobalEvaluationCallbacks(VxArray<VxDbAssocEvaluationCallback*>& callbacks);

  static VxDbAssocEvaluationCallback* getCurrentEvaluationCallback(VxDbDatabase* database);
  static bool isActionEvaluationInProgress(VxDbDatabase* database);
  static bool isNetworkEvaluationDisabled(VxDbDatabase* database);
};

// The action that runs now, open for read; null outside an evaluation.
VxDbAssocAction* vxdbAssocGetCurrentlyEvaluatedActionPointer(const VxDbDatabase* database);

// Tells everybody who depends on the object that it is about to be transformed. The public transformBy of entities does
// the same by itself.
class VxDbAssocTransformByNotifier
{
public:
  VxDbAssocTransformByNotifier(const VxDbObject* object, const VxGeMatrix3d& matrix);
};

// Whether anybody is told of transforms, for a while.
class VxDbAssocTransformByNotifierEnabler
{
public:
  explicit VxDbAssocTransformByNotifierEnabler(bool enable) : m_before(smIsEnabled) { smIsEnabled = enable; }
  virtual ~VxDbAssocTransformByNotifierEnabler();
  VxDbAssocTransformByNotifierEnabler(const VxDbAssocTransformByNotifierEnabler&) = delete;
  VxDbAssocTransformByNotifierEnabler& operator=(const VxDbAssocTransformByNotifierEnabler&) = delete;

  static bool smIsEnabled;

private:
  bool m_before = true;
};
