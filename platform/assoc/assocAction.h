// assocAction.h
//
// An action keeps objects of the drawing up to date with others, for example a surface with the curves that it is made from. It has
// a status, dependencies on these objects, and a body that does the work (assocActionBody.h).
//
// The actions of a block are kept together in the block's network, which its extension dictionary owns. The networks of all blocks
// are members of the drawing's network, so every marked action is found from there. An action may also stand alone in a dictionary:
// then it is never evaluated.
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
  Velt::ErrorStatus setActionBody(const VxDbObjectId& body);   // the action also becomes the owner of the body
  VxDbObjectId owningNetwork() const;                          // null if it stands alone, and for the drawing's network

  VxDbAssocStatus status() const;
  // Setting upToDate also clears the marks of its parameters and dependencies.
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyOwningNetwork = true, bool setInOwnedActions = false);

  // Returns the dependencies that read or write an object, as the flags say, in the order in which they were added. Those of the
  // parameters are included.
  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  Velt::ErrorStatus getDependentObjects(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  Velt::ErrorStatus addDependency(const VxDbObjectId& dependency, bool setThisAsOwner = true);
  // Makes a new dependency in the database. A null class means VxDbAssocDependency; the class of its body is ignored.
  Velt::ErrorStatus addDependency(const VxRxClass* dependencyClass, const VxRxClass* dependencyBodyClass, bool reads,
                                  bool writes, Int32 order, VxDbObjectId& dependency);
  Velt::ErrorStatus removeDependency(const VxDbObjectId& dependency, bool alsoErase);
  Velt::ErrorStatus removeAllDependencies(bool alsoErase);
  void evaluateDependencies();   // also evaluates the expressions; does not clear the marks of changes

  VxDbAssocEvaluationCallback* currentEvaluationCallback() const;   // null outside an evaluation

  // --- the actions on an object

  // Returns the actions that read or write the object, each once, in the order of the chain (assocDependency.h).
  static Velt::ErrorStatus getActionsDependentOnObject(const VxDbObject* object, bool readers, bool writers,
                                                       VxArray<VxDbObjectId>& actions);
  // Marks at once the actions that have to run because of this one: those that use its results, and those that must first restore
  // what it edits. If the action is being erased, it also remembers the objects that it wrote for a check after the next evaluation
  // (assocManager.h).
  static Velt::ErrorStatus markDependentActionsToEvaluate(const VxDbObjectId& action);
  // Erases all actions that write the object, except `keep`, beginning with the last. The object keeps its shape.
  static Velt::ErrorStatus removeActionsControllingObject(const VxDbObjectId& object, int = 0,
                                                          const VxDbObjectId& keep = VxDbObjectId());

protected:
  VxDbImpAssocAction* impAction() const;
};

class VxDbImpAssocAction : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpAssocAction(VxDbAssocAction* self) : VxDbImpFieldsObject(self) {}

  // Returns the next or the previous action on the object that reads or writes it, as the flags say; null if there is none.
  static VxDbObjectId getPrevOrNextActionOnObject(const VxDbObjectId& object, const VxDbObjectId& action,
                                                  bool following, bool readers, bool writers);
  // False if the entity was mirrored, but an input of the actions that write it was not.
  static bool checkConsistencyOfAllActionsAfterMirror(const VxDbObjectId& entity);

  virtual void evaluate();   // calls the evaluateOverride of its body
  virtual void changeStatus(VxDbAssocStatus changed);
  void clearMarks();   // called after the action has run; clears the marks of its dependencies and parameters
  void registerInNetwork() const;   // notes in the network that this action may need evaluation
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
  void getActions(VxArray<VxDbObjectId>& actions) const;   // without erased ones; includes the networks of blocks
  Velt::ErrorStatus addAction(const VxDbObjectId& action, bool setThisAsOwner = true);
  Velt::ErrorStatus removeAction(const VxDbObjectId& action, bool alsoErase);
};

class VxDbImpAssocNetwork : public VxDbImpAssocAction
{
public:
  explicit VxDbImpAssocNetwork(VxDbAssocNetwork* self) : VxDbImpAssocAction(self) {}

  VxArray<VxDbObjectId> getActionsToEvaluate();   // its own marked actions, and marked networks

  // Returns what a pass has to look at: networks, and actions that are marked or to be erased. An action registers here when it is
  // marked, so a pass need not open thousands of actions that have nothing to do.
  VxArray<VxDbObjectId> waitingActions();
  void noteMark(const VxDbObjectId& action) { m_waiting.insert(action); }

  void evaluate() override {}   // its actions are evaluated one by one
  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

  // Only `insert` and `removeAt` may change these lists, because they record each change for undo.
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

  std::set<VxDbObjectId> m_waiting;   // actions that were marked; some may have run since
  bool m_knowsMarks = true;           // false after reading from a file: then all actions are checked
};
