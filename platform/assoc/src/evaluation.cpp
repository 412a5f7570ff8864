// One pass over everything that is marked in a drawing.

#include "evaluation.h"

#include "assocActionBody.h"
#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbEvent.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "dependencyChain.h"
#include "dragData.h"
#include "marking.h"
#include "vxStatusOf.h"

#include <algorithm>
#include <map>
#include <memory>

namespace {
using Status = VxDbAssocStatus;

struct GlobalCallback
{
  VxDbAssocEvaluationCallback* callback = nullptr;
  int order = 0;
};

using GlobalCallbacks = std::vector<GlobalCallback>;

// A change replaces the whole list. So callbacks may change it during a loop over it, and destructors can read it without allocating
// memory.
std::shared_ptr<const GlobalCallbacks>& globalCallbacks()
{
  static auto& all = *new std::shared_ptr<const GlobalCallbacks>(std::make_shared<GlobalCallbacks>());
  return all;
}

bool isWatching(const VxDbAssocEvaluationCallback* callback)
{
  const GlobalCallbacks& all = *globalCallbacks();
  return std::any_of(all.begin(), all.end(), [=](const GlobalCallback& one) { return one.callback == callback; });
}

// The callback that the actions see. It forwards each call to the callback of this evaluation and to the global ones,
// and counts the objects in use.
class CallbackForwarder : public VxDbAssocEvaluationCallback
{
public:
  explicit CallbackForwarder(VxDbAssocEvaluationCallback* given) : m_given(given) {}

  std::map<VxDbObjectId, int> edited;   // objects in use for modification

  void allActionsMarkedToEvaluate(VxDbAssocNetwork* network) override
  {
    each([&](auto* callback) { callback->allActionsMarkedToEvaluate(network); });
  }
  void beginActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, bool used, bool modified,
                            VxDbObject*& substitute) override
  {
    substitute = nullptr;
    each([&](auto* callback) {
      VxDbObject* offered = nullptr;
      callback->beginActionUseObject(action, id, used, modified, offered);
      substitute = substitute ? substitute : offered;
    });
    m_uses.emplace_back(id, modified);
    edited[id] += modified;
  }
  void endActionUseObject(VxDbAssocAction* action, const VxDbObjectId& id, VxDbObject* object) override
  {
    const auto use = std::find_if(m_uses.rbegin(), m_uses.rend(), [&](const auto& one) { return one.first == id; });
    if (use != m_uses.rend())
    {
      edited[id] -= use->second;
      m_uses.erase(std::next(use).base());
    }
    each([&](auto* callback) { callback->endActionUseObject(action, id, object); });
  }
  VxDbAssocDraggingState draggingState() const override
  {
    return m_given ? m_given->draggingState() : VxDbAssocDraggingState::none;
  }
  void reportActionError(const VxDbAssocAction* action, Velt::ErrorStatus status, const VxDbObjectId& id,
                         VxDbObject* object, void* info) override
  {
    each([&](auto* callback) { callback->reportActionError(action, status, id, object, info); });
  }
  bool cancelActionEvaluation() override
  {
    bool cancels = false;
    each([&](auto* callback) { cancels = callback->cancelActionEvaluation() || cancels; });
    return cancels;
  }

private:
  template<class Call>
  void each(const Call& call)
  {
    if (m_given)
      call(m_given);
    const std::shared_ptr<const GlobalCallbacks> all = globalCallbacks();
    for (const GlobalCallback& one : *all)
      if (isWatching(one.callback))   // an earlier one may have removed it
        call(one.callback);
  }

  VxDbAssocEvaluationCallback* m_given = nullptr;
  std::vector<std::pair<VxDbObjectId, bool>> m_uses;
};

std::map<const VxDbDatabase*, VxDbAssocPass*>& passes()
{
  static auto& running = *new std::map<const VxDbDatabase*, VxDbAssocPass*>;
  return running;
}

VxArray<VxDbObjectId> waitingIn(const VxDbAssocNetwork& network)
{
  return static_cast<VxDbImpAssocNetwork*>(network.imp())->waitingActions();
}

// Finds all networks of the drawing, and the actions in them that are marked or to be erased.
void collect(const VxDbObjectId& top, VxArray<VxDbObjectId>& networks, VxArray<VxDbObjectId>& actions)
{
  networks.append(top);
  for (int i = 0; i < networks.length(); ++i)
  {
    VxArray<VxDbObjectId> waiting;
    if (const VxDbObjectPointer<VxDbAssocNetwork> network(networks[i]); network)
      waiting = waitingIn(*network.object());
    for (const VxDbObjectId& id : waiting)
      if (!id.objectClass()->isDerivedFrom(VxDbAssocNetwork::desc()))
        actions.append(id);
      else if (!networks.contains(id))
        networks.append(id);
  }
}

Status statusOf(const VxDbObjectId& action)
{
  const VxDbObjectPointer<VxDbAssocAction> open(action);
  return open ? open->status() : Status::toErase;
}

class Pass : public VxDbAssocPass
{
public:
  Pass(const VxDbObjectId& top, VxDbAssocEvaluationCallback* given)
    : m_database(top.database()), m_top(top), m_forwarder(given)
  {
    passes()[m_database] = this;
    vxdbBeginUndoGroup(m_database);
  }
  ~Pass()
  {
    vxdbEndUndoGroup(m_database);
    passes().erase(m_database);
  }
  Pass(const Pass&) = delete;
  Pass& operator=(const Pass&) = delete;

  VxDbAssocEvaluationCallback* callback() override { return &m_forwarder; }
  VxDbAssocAction* runningAction() const override { return m_running; }
  const VxArray<VxDbObjectId>& marked() const override { return m_marked; }
  bool isBeingEdited(const VxDbObjectId& object) const override
  {
    const auto use = m_forwarder.edited.find(object);
    return use != m_forwarder.edited.end() && use->second > 0 && runningActionWrites(object, true);
  }
  bool isOwnChange(const VxDbObjectId& object) const override { return runningActionWrites(object, false); }

  void run()
  {
    eraseRedundantRestoreActions(true);
    VxArray<VxDbObjectId> networks, actions;
    collect(m_top, networks, actions);
    VxArray<VxDbObjectId> changed;
    for (const VxDbObjectId& id : actions)
      if (const Status status = statusOf(id); vxdbAssocNeedsEvaluation(status))
        changed.append(id);
      else if (status == Status::toErase)
        toErase.push_back(id);
    m_marked = VxDbAssocMarking().spread(changed);
    if (const VxDbObjectPointer<VxDbAssocNetwork> top(m_top); top)
      m_forwarder.allActionsMarkedToEvaluate(top.object());

    for (const VxDbObjectId& id : inSequence())
    {
      if (m_forwarder.cancelActionEvaluation())
        break;
      if (vxdbAssocNeedsEvaluation(statusOf(id)))
        evaluate(id);
    }

    // Erasing an action may add others to the list.
    for (size_t i = 0; i < toErase.size(); ++i)
      if (const VxDbObjectPointer<VxDbAssocAction> action(toErase[i], VxDb::kForWrite); action)
        action->erase();
    eraseRedundantRestoreActions(false);
    networks.removeAll();
    actions.removeAll();
    collect(m_top, networks, actions);   // actions may have been added
    for (int i = networks.length(); i-- > 0;)
      updateNetworkStatus(networks[i]);
  }

private:
  // True if the running action writes the object. With `andReads`, only if it also reads it, so that it edits the object in place.
  bool runningActionWrites(const VxDbObjectId& object, bool andReads) const
  {
    VxArray<VxDbObjectId> writers;
    if (m_running)
      m_running->getDependencies(false, true, writers);
    return std::any_of(writers.begin(), writers.end(), [&](const VxDbObjectId& id) {
      const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
      return dependency->dependentOnObject() == object && (!andReads || dependency->isReadDependency());
    });
  }

  // Erases actions that only restore an earlier state of an entity, if no edit follows them any more. Before the pass,
  // marked ones are kept, because they still have to undo an edit that was erased.
  void eraseRedundantRestoreActions(bool beforePass)
  {
    auto* host = VxDbCore2dAssocSurfaceServices::host();
    const VxRxClass* restoring = host ? host->restoreEntityStateActionBodyClass() : nullptr;
    auto& remembered = vxdbAssocRememberedEntities()[m_database];
    for (const VxDbObjectId& entity : restoring ? remembered : std::set<VxDbObjectId>())
    {
      auto chain = vxdbAssocChain(entity);
      for (size_t i = chain.size(); i-- > 0;)
      {
        if (!chain[i].writes)
          continue;
        const VxDbObjectPointer<VxDbAssocAction> action(chain[i].action, VxDb::kForWrite);
        if (!action)
          continue;   // already erased by this loop: in a damaged drawing, the chain can contain an action twice
        const VxRxClass* bodyClass = action->actionBody().objectClass();
        if (!bodyClass || !bodyClass->isDerivedFrom(restoring) ||
            (beforePass && vxdbAssocNeedsEvaluation(action->status())))
          break;
        action->erase();
      }
    }
    if (!beforePass)
      remembered.clear();
  }

  // Returns the marked actions in the order of evaluation: each after those whose results it uses. If this leaves a
  // choice, or there is a cycle, the older action comes first.
  std::vector<VxDbObjectId> inSequence() const
  {
    const auto isOlder = [](const VxDbObjectId& a, const VxDbObjectId& b) { return a.handle() < b.handle(); };
    std::set<VxDbObjectId, decltype(isOlder)> waiting(m_marked.begin(), m_marked.end(), isOlder), ready(isOlder);
    std::map<VxDbObjectId, std::set<VxDbObjectId>> followers;
    std::map<VxDbObjectId, int> predecessors;   // those that are not in the sequence yet
    const auto order = [&](const VxDbObjectId& first, const VxDbObjectId& then) {
      if (first != then && waiting.count(first) && waiting.count(then) && followers[first].insert(then).second)
        ++predecessors[then];
    };
    std::set<VxDbObjectId> objects;
    for (const VxDbObjectId& id : waiting)
    {
      VxArray<VxDbObjectId> used;
      VxDbObjectPointer<VxDbAssocAction>(id)->getDependentObjects(true, true, used);
      for (const VxDbObjectId& object : used)
        order(object, id);   // the object may be a variable, which is an action itself
      objects.insert(used.begin(), used.end());
    }
    for (const VxDbObjectId& object : objects)
    {
      const auto chain = vxdbAssocChain(object);
      for (size_t i = 0; i < chain.size(); ++i)
        for (size_t j = i + 1; j < chain.size(); ++j)
          if (chain[i].writes || chain[j].writes)
            order(chain[i].action, chain[j].action);
    }

    std::vector<VxDbObjectId> sequence;
    for (const VxDbObjectId& id : waiting)
      if (!predecessors[id])
        ready.insert(id);
    while (!waiting.empty())
    {
      const VxDbObjectId next = ready.empty() ? *waiting.begin() : *ready.begin();
      sequence.push_back(next);
      waiting.erase(next);
      ready.erase(next);
      for (const VxDbObjectId& follower : followers[next])
        if (--predecessors[follower] == 0 && waiting.count(follower))
          ready.insert(follower);
    }
    return sequence;
  }

  void evaluate(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(id);
    m_running = action.object();
    auto* imp = static_cast<VxDbImpAssocAction*>(action->imp());
    imp->evaluate();
    // Clear the marks even if the action has failed: the next pass need not react to the same changes again.
    if (!action->isErased())
      imp->clearMarks();
    m_running = nullptr;
  }

  // Gives a network the strongest status of its actions.
  void updateNetworkStatus(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDbAssocNetwork> network(id);
    if (!network)
      return;
    Status status = Status::upToDate;
    for (const VxDbObjectId& id : waitingIn(*network.object()))
      status = vxdbAssocStronger(status, statusOf(id));
    network->setStatus(status, false);
  }

  VxDbDatabase* m_database = nullptr;
  VxDbObjectId m_top;
  CallbackForwarder m_forwarder;
  VxDbAssocAction* m_running = nullptr;
  VxArray<VxDbObjectId> m_marked;
};
}   // namespace

VxDbAssocPass* VxDbAssocPass::of(const VxDbDatabase* database)
{
  const auto running = passes().find(database);
  return running == passes().end() ? nullptr : running->second;
}

Velt::ErrorStatus VxDbAssocManager::evaluateTopLevelNetwork(VxDbDatabase* database,
                                                            VxDbAssocEvaluationCallback* callback, int)
{
  if (!database)
    return Velt::NoDatabase;
  if (VxDbAssocPass::of(database) || isNetworkEvaluationDisabled(database))
    return Velt::Ok;
  return vxStatusOf([&]() -> Velt::ErrorStatus {
    vxdbAssocApplyDragData(database);
    const VxDbObjectId top = VxDbAssocNetwork::getInstanceFromDatabase(database, false);
    const VxDbObjectPointer<VxDbAssocNetwork> network(top);
    if (network && (vxdbAssocNeedsEvaluation(network->status()) || !vxdbAssocRememberedEntities()[database].empty()))
      Pass(top, callback).run();
    return Velt::Ok;
  });
}

void VxDbAssocManager::addGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback, int order)
{
  removeGlobalEvaluationCallback(callback);
  GlobalCallbacks all = *globalCallbacks();
  const auto place =
    std::find_if(all.begin(), all.end(), [order](const GlobalCallback& other) { return other.order > order; });
  all.insert(place, {callback, order});
  globalCallbacks() = std::make_shared<GlobalCallbacks>(std::move(all));
}

void VxDbAssocManager::removeGlobalEvaluationCallback(VxDbAssocEvaluationCallback* callback)
{
  GlobalCallbacks all = *globalCallbacks();
  all.erase(std::remove_if(all.begin(), all.end(),
                           [callback](const GlobalCallback& other) { return other.callback == callback; }),
            all.end());
  globalCallbacks() = std::make_shared<GlobalCallbacks>(std::move(all));
}

void VxDbAssocManager::getGlobalEvaluationCallbacks(VxArray<VxDbAssocEvaluationCallback*>& callbacks)
{
  callbacks.removeAll();
  for (const GlobalCallback& one : *globalCallbacks())
    callbacks.append(one.callback);
}

VxDbAssocEvaluationCallback* VxDbAssocManager::getCurrentEvaluationCallback(VxDbDatabase* database)
{
  VxDbAssocPass* pass = VxDbAssocPass::of(database);
  return pass ? pass->callback() : nullptr;
}

bool VxDbAssocManager::isActionEvaluationInProgress(VxDbDatabase* database)
{
  return VxDbAssocPass::of(database);
}

VxDbAssocAction* vxdbAssocGetCurrentlyEvaluatedActionPointer(const VxDbDatabase* database)
{
  const VxDbAssocPass* pass = VxDbAssocPass::of(database);
  return pass ? pass->runningAction() : nullptr;
}
