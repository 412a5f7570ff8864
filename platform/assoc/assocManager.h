// assocManager.h
//
// Evaluates actions, informs callbacks, and suspends evaluation where needed.
//
// An evaluation is a pass over all networks of a drawing. It marks the actions that are affected by changes, runs each
// marked action once, in the order in which they use each other's results, and erases those that are to be erased. A
// pass runs at the end of every command, and on request.
#pragma once

#include "assocTypes.h"

class VxDbAssocAction;
class VxDbAssocNetwork;

// While an instance with `true` exists, dependencies are not notified of changes of their objects. Marks that were set
// before stay.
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

// While an instance with `true` exists, no actions of the drawing are evaluated.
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

// Watches an evaluation, and may give the actions substitutes to work on in place of objects of the drawing. By default
// all functions do nothing.
class VxDbAssocEvaluationCallback
{
public:
  virtual ~VxDbAssocEvaluationCallback();
  virtual void allActionsMarkedToEvaluate(VxDbAssocNetwork* network);
  // Called before an action opens an object and after it has closed it, always in pairs. The action gets `substitute`
  // in place of the object, unless it is null.
  virtual void beginActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, bool used, bool modified,
                                    VxDbObject*& substitute);
  virtual void endActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, VxDbObject* object);
  virtual VxDbAssocDraggingState draggingState() const;
  virtual void reportActionError(const VxDbAssocAction* action, Velt::ErrorStatus status, const VxDbObjectId& id,
                                 VxDbObject* object, void* info);
  virtual bool cancelActionEvaluation();   // true leaves the remaining actions marked
};

// Registered while a drag is running, so that action bodies do not remove results before it ends.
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
  // Called if an action is erased or about to be. Remembers the entities that it wrote. The next evaluation then erases
  // actions that only restore an earlier state of such an entity, if no edit follows them any more.
  static void rememberEntitiesControlledByAction(const VxDbObjectId& action);
};

struct VxDbAssocManager
{
  // Runs one pass. Also returns Ok if actions fail, which is reported to the callbacks, or if evaluation is disabled or
  // already running.
  static Velt::ErrorStatus evaluateTopLevelNetwork(VxDbDatabase* database,
                                                   VxDbAssocEvaluationCallback* callback = nullptr, int = 0);

  // Callbacks for every evaluation, called in ascending order. The caller keeps ownership.
  static void addGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback, int order);
  static void removeGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback);
  static void getGlobalEvaluationCallbacks(VxArray<VxDbAssocEvaluationCallback*>& callbacks);

  static VxDbAssocEvaluationCallback* getCurrentEvaluationCallback(VxDbDatabase* database);
  static bool isActionEvaluationInProgress(VxDbDatabase* database);
  static bool isNetworkEvaluationDisabled(VxDbDatabase* database);
};

// The action that runs now, open for read; null outside an evaluation.
VxDbAssocAction* vxdbAssocGetCurrentlyEvaluatedActionPointer(const VxDbDatabase* database);

// Notifies everything that depends on the object before it is transformed. The public transformBy of entities does this
// itself.
class VxDbAssocTransformByNotifier
{
public:
  VxDbAssocTransformByNotifier(const VxDbObject* object, const VxGeMatrix3d& matrix);
};

// Enables or disables VxDbAssocTransformByNotifier while it exists.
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
