// assocAction.h
//
// An action: something that keeps objects of the drawing as they should be, given others. It knows how up to date it is,
// what it depends on, and its body, which does the work (assocActionBody.h).
//
// Actions of a block are kept together in its network, which the block's extension dictionary owns. Block networks are
// members of the drawing's one, so everything that is marked is found from there. An action may also stand alone, in a
// dictionary: then it is never evaluated.
#pragma once

#include "assocDependency.h"

#include <set>

class VxDbAssocActionBody;
class VxDbAssocEvaluationCallback;
class VxDbImpAssocAction;

class VxDbAssocAction : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbAssocAction)
public:
  explicit VxDbAssocAction(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  VxDbObjectId actionBody() const;
  static VxDbObjectId actionBody(const VxDbObjectId& action);
  Velt::ErrorStatus setActionBody(const VxDbObjectId& body);   // and owns it
  VxDbObjectId owningNetwork() const;                          // null for one that stands alone

  VxDbAssocStatus status() const;
  // Up to date: then its parameters and dependencies are too.
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyOwningNetwork = true, bool setInOwnedActions = false);

  // Those of the parameters too, in the order of adding. An action that is asked for both kinds lists all.
  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  Velt::ErrorStatus getDependentObjects(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  Velt::ErrorStatus addDependency(const VxDbObjectId& dependency, bool setThisAsOwner = true);
  // New and in the database; null classes stand for the plain ones.
  Velt::ErrorStatus addDependency(const VxRxClass* dependencyClass, const VxRxClass* dependencyBodyClass, bool reads,
                                  bool writes, Int32 order, VxDbObjectId& dependency);
  Velt::ErrorStatus removeDependency(const VxDbObjectId& dependency, bool alsoErase);
  Velt::ErrorStatus removeAllDependencies(bool alsoErase);
  void evaluateDependencies();   // and the expressions; leaves the marks of changes alone

  VxDbAssocEvaluationCallback* currentEvaluationCallback() const;   // null outside an evaluation

  // --- the actions on an object

  // In the order of the chain, each once.
  static Velt::ErrorStatus getActionsDependentOnObject(const VxDbObject* object, bool readers, bool writers,
                                                       VxArray<VxDbObjectId>& actions);
  // Whoever follows or precedes the action has work to do, at once marked as such. When the action is being erased, what
  // it wrote is looked at again after the next evaluation.
  static Velt::ErrorStatus markDependentActionsToEvaluate(const VxDbObjectId& action);
  // Erases every action that writes the object, last first, except one; the object keeps its shape.
  static Velt::ErrorStatus removeActionsControllingObject(const VxDbObjectId& object, int = 0,
                                                          const VxDbObjectId& keep = VxDbObjectId());

protected:
  VxDbImpAssocAction* impAction() const;
};

class VxDbImpAssocAction : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpAssocAction(VxDbAssocAction* self) : VxDbImpFieldsObject(self) {}

  // The neighbour of the action among those on the object that read or write it, as asked; null when there is none.
  static VxDbObjectId getPrevOrNextActionOnObject(const VxDbObjectId& object, const VxDbObjectId& action,
                                                  bool following, bool readers, bool writers);
  // False when the entity was mirrored and something that an action makes it from was not.
  static bool checkConsistencyOfAllActionsAfterMirror(const VxDbObjectId& entity);

  virtual void evaluate();   // the body does its work
  virtual void changeStatus(VxDbAssocStatus changed);
  void clearMarks();          // of the dependencies and parameters: the action has run
  void tellNetwork() const;   // that the action may have something to do
  Velt::ErrorStatus subErase(bool erasing) override;

  VxDbObjectId body;
  VxArray<VxDbObjectId> dependencies;
  VxDbAssocStatus status = VxDbAssocStatus::upToDate;

protected:
  void listFields(VxDbFields& fields) override;
};

class VxDbAssocNetwork : public VxDbAssocAction
{
  VXDB_CLASS_WITH_IMP(VxDbAssocNetwork)
public:
  explicit VxDbAssocNetwork(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // The network of a block, or of the whole drawing.
  static VxDbObjectId getInstanceFromObject(const VxDbObjectId& block, bool createIfNone);
  static VxDbObjectId getInstanceFromDatabase(VxDbDatabase* database, bool createIfNone);

  VxDbObjectId objectThatOwnsNetworkInstance() const;      // the block; null for the drawing's network
  void getActions(VxArray<VxDbObjectId>& actions) const;   // living ones, networks of blocks included
  Velt::ErrorStatus addAction(const VxDbObjectId& action, bool setThisAsOwner = true);
  Velt::ErrorStatus removeAction(const VxDbObjectId& action, bool alsoErase);
};

class VxDbImpAssocNetwork : public VxDbImpAssocAction
{
public:
  explicit VxDbImpAssocNetwork(VxDbAssocNetwork* self) : VxDbImpAssocAction(self) {}

  VxArray<VxDbObjectId> getActionsToEvaluate();   // its own that are marked, networks too

  // What a pass has to look at: networks, and actions that are marked or to be erased. Whoever marks an action tells its
  // network, so among thousands of actions nobody asks those that have nothing to do.
  VxArray<VxDbObjectId> waitingActions();
  void noteMark(const VxDbObjectId& action) { m_waiting.insert(action); }

  void evaluate() override {}   // its actions are evaluated one by one
  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

  // Both lists change only by these.
  VxArray<VxDbObjectId> actions;   // owned
  VxArray<VxDbObjectId> members;   // networks of blocks
  void insert(VxArray<VxDbObjectId>& list, int place, const VxDbObjectId& id);
  void removeAt(VxArray<VxDbObjectId>& list, int place);
  void changeStatus(VxDbAssocStatus changed) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  template<class Rest>
  void record(UInt8 change, const Rest& rest);

  std::set<VxDbObjectId> m_waiting;   // and some that have run since
  bool m_knowsMarks = true;           // false once it was read: then it asks all
};
