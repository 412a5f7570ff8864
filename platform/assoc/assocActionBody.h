// assocActionBody.h
//
// What an action does. A module derives a body class for each kind of action and overrides evaluateOverride; everything
// else here is what such a body works with: parameters, which hold the geometry it uses, values that drive it, and the
// way to its action.
//
// Parameters and values have names, and several may share one. Parameters are also addressed by their place; values
// have a place of their own under their name.
#pragma once

#include "assocAction.h"

class VxDbAssocMarkCallback;
class VxDbAssocPersSubentManagerCloner;
class VxDbIdMapping;
class VxDbImpAssocActionBody;

// Through which a body says itself who has to follow it.
class VxDbAssocMarkCallback
{
public:
  virtual ~VxDbAssocMarkCallback();
  virtual void needsToEvaluate(const VxDbObjectId& dependency, VxDbAssocStatus status, bool ownedActionsToo) = 0;
};

class VxDbAssocActionBody : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbAssocActionBody)
public:
  explicit VxDbAssocActionBody(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);
  explicit VxDbAssocActionBody(VxDbSystemInternals*) : VxDbAssocActionBody(kVxDbAssocDoNotCreateImpObject) {}

  // --- what a body may do its own way. All go to the implementation.

  virtual void evaluateOverride();
  // Ok when the body has told the callback; NothingToOffer leaves it to the framework.
  virtual Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback);
  // When an entity that the action depends on is copied: what has to be copied too.
  virtual Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids);
  virtual Velt::ErrorStatus postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping);
  virtual Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status);

  // --- its action

  // An action and a body of the class, posted to the network of the block that the object stands in, and closed. Both
  // ids are null after a failure.
  static Velt::ErrorStatus createActionAndActionBodyAndPostToDatabase(VxRxClass* bodyClass,
                                                                      const VxDbObjectId& governingObject,
                                                                      VxDbObjectId& action, VxDbObjectId& body);
  VxDbObjectId parentAction() const;
  static VxDbObjectId parentAction(const VxDbObjectId& body);
  VxDbAssocStatus status() const;
  Velt::ErrorStatus setStatus(VxDbAssocStatus status, bool notifyOwningNetwork = true, bool setInOwnedActions = false);
  Velt::ErrorStatus getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const;
  Velt::ErrorStatus addDependency(const VxDbObjectId& dependency, bool setThisAsOwner = true);
  Velt::ErrorStatus addDependency(const VxRxClass* dependencyClass, const VxRxClass* dependencyBodyClass, bool reads,
                                  bool writes, Int32 order, VxDbObjectId& dependency);
  Velt::ErrorStatus removeAllDependencies(bool alsoErase);
  void evaluateDependencies();
  VxDbAssocEvaluationCallback* currentEvaluationCallback() const;
  // An object or a part of it that the action depends on is not there now.
  bool hasAnyErasedOrBrokenDependencies() const;

  // The bodies of the actions on an object: who made it, who edits it, who reads it. Internal ones only keep states. An
  // object outside a database stands for the one that it was copied from.
  static Velt::ErrorStatus getActionBodiesOnObject(const VxDbObject* object, bool ignoreInternal, bool ignoreSuppressed,
                                                   VxDbObjectId* creation,
                                                   VxArray<VxDbObjectId>* modifications = nullptr,
                                                   VxArray<VxDbObjectId>* readers = nullptr);

  // --- parameters

  // index: where to put it, -1 for the end; then where it is.
  Velt::ErrorStatus addParam(const VxDbObjectId& param, int& index);
  Velt::ErrorStatus addParam(const VxString& name, VxRxClass* paramClass, VxDbObjectId& param, int& index);
  Velt::ErrorStatus removeParam(const VxDbObjectId& param, bool alsoErase);
  Velt::ErrorStatus removeAllParams(bool alsoErase);
  const VxArray<VxDbObjectId>& ownedParams() const;
  VxDbObjectId paramAtName(const VxString& name, int index = 0) const;   // the index-th of that name
  VxDbObjectId paramAtIndex(int index) const;
  Velt::ErrorStatus transformAllConstantGeometryParams(const VxGeMatrix3d& matrix);

  // --- values

  // Makes the value when it is new; an index equal to the number of values appends one. With an expression the value
  // only says which type the result gets. Nothing is evaluated, the action is only marked.
  Velt::ErrorStatus setValueParam(const VxString& name, const VxDbEvalVariant& value, const VxString& expression,
                                  const VxString& evaluatorId, VxString& message, bool silent, int index = 0);
  // Velt::NotFound leaves the outputs as they are.
  Velt::ErrorStatus getValueParam(const VxString& name, VxDbEvalVariant& value, VxString& expression,
                                  VxString& evaluatorId, int index = 0) const;
  // Replaces all values of the name. Shorter lists of texts are filled up with empty ones.
  Velt::ErrorStatus setValueParamArray(const VxString& name, const VxArray<VxDbEvalVariant>& values,
                                       const VxArray<VxString>& expressions, const VxArray<VxString>& evaluatorIds,
                                       VxArray<VxString>& messages, bool silent);
  Velt::ErrorStatus getValueParamArray(const VxString& name, VxArray<VxDbEvalVariant>& values,
                                       VxArray<VxString>& expressions, VxArray<VxString>& evaluatorIds) const;
  enum UnitType { kUnitless = 0, kDistance = 1, kAngle = 2 };
  Velt::ErrorStatus setValueParamUnitType(const VxString& name, int unitType);
  Velt::ErrorStatus getValueParamUnitType(const VxString& name, int& unitType) const;
  Velt::ErrorStatus scaleAllDistanceValueParams(double scale);

  // A value may rule a property of an object, and follow it when the object is edited there.
  Velt::ErrorStatus setValueParamControlledObjectDep(const VxString& name, const VxDbObjectId& dependency);
  Velt::ErrorStatus updateValueParamFromControlledObject(const VxString& name);
  Velt::ErrorStatus updateAllObjectsControlledByValueParams();
  // Values that follow variables but were changed on the object.
  bool dependentValueParamChangedDirectly(VxArray<VxString>& names) const;

protected:
  VxDbImpAssocActionBody* impBody() const;
};

// --- implementation

// A list of parameters that belong to somebody: the body of an action or a parameter made of several.
class VxDbImpAssocActionParamOwner
{
public:
  explicit VxDbImpAssocActionParamOwner(VxDbImpObject& owner) : m_owner(owner) {}

  Velt::ErrorStatus addParam(const VxDbObjectId& param, int& index);
  Velt::ErrorStatus addParam(const VxString& name, VxRxClass* paramClass, VxDbObjectId& param, int& index);
  Velt::ErrorStatus removeParam(const VxDbObjectId& param, bool alsoErase);
  Velt::ErrorStatus removeAllParams(bool alsoErase);
  const VxArray<VxDbObjectId>& ownedParams() const { return m_params; }
  VxDbObjectId paramAtName(const VxString& name, int index = 0) const;
  VxDbObjectId paramAtIndex(int index) const;
  bool owns(const VxDbObjectId& param) const;   // and not only lists it: in a damaged drawing lists may lead in circles
  void eraseParams();                           // with their owner, who keeps them in his list for an undo

protected:
  void listParams(VxDbFields& fields);

private:
  VxDbImpObject& m_owner;
  VxArray<VxDbObjectId> m_params;
};

class VxDbImpAssocActionBody : public VxDbImpFieldsObject, public VxDbImpAssocActionParamOwner
{
public:
  explicit VxDbImpAssocActionBody(VxDbAssocActionBody* self)
    : VxDbImpFieldsObject(self), VxDbImpAssocActionParamOwner(static_cast<VxDbImpObject&>(*this))
  {}

  virtual void evaluateOverride();
  virtual Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback);
  virtual Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids);
  virtual Velt::ErrorStatus postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping);
  virtual Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status);
  // An object that the action depends on is about to change.
  virtual Velt::ErrorStatus notificationOverride(VxDbAssocNotificationData* notification);
  // Names that the body keeps itself; its parameters are asked on their own.
  virtual Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                                VxArray<UInt32>& persSubentIds);
  virtual Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner);

  VxDbAssocActionBody* publicSelf() const { return static_cast<VxDbAssocActionBody*>(self()); }

  // A failure is told to whoever runs the evaluation, and the action has failed. False when there is none.
  bool reportEvaluationError(Velt::ErrorStatus status);

  // What is shown together with an entity, an action or a body: the objects that it is made from.
  static Velt::ErrorStatus getAllInputEntitiesToHighlight(const VxDbObject* object, bool transitively,
                                                          VxArray<VxDbObjectId>& entities);
  enum Highlighting { kNoInputs = 0, kDirectInputs = 1, kAllInputs = 2 };
  static int inputHighlighting(const VxDbObjectId& id, bool ofCreationAction);
  static Velt::ErrorStatus setInputHighlighting(const VxDbObjectId& id, int highlighting, bool ofCreationAction);

  Velt::ErrorStatus subErase(bool erasing) override;   // coming back is a matter of undo alone
  void evaluateExpressions();
  void takeOverChangedObjectValues();   // edits of the objects that the values rule, before the action runs
  void clearMarksOfParams();

  struct Value
  {
    VxDbEvalVariant value;
    VxString expression;
    VxString evaluatorId;
    VxArray<VxDbObjectId> variables;   // dependencies on what the expression names
  };
  struct ValueParam
  {
    VxString name;
    Int32 unitType = 0;
    VxDbObjectId controlledObjectDep;
    bool isChanged = false;   // since the action ran
    VxArray<Value> values;
  };
  ValueParam* findValueParam(const VxString& name);
  VxArray<ValueParam>& valueParams() { return m_valueParams; }

protected:
  void listFields(VxDbFields& fields) override;

private:
  VxArray<ValueParam> m_valueParams;
  Int16 m_inputHighlighting = kDirectInputs;
};

// A body whose parameters say all that it works on.
class VxDbAssocParamBasedActionBody : public VxDbAssocActionBody
{
  VXDB_CLASS_WITH_IMP(VxDbAssocParamBasedActionBody)
public:
  explicit VxDbAssocParamBasedActionBody(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject)
    : VxDbAssocActionBody(create)
  {}
  explicit VxDbAssocParamBasedActionBody(VxDbSystemInternals*)
    : VxDbAssocParamBasedActionBody(kVxDbAssocDoNotCreateImpObject)
  {}
};

// Constraints between flat curves. Of them there is only the class, by which objects refuse them.
class VxDbAssoc2dConstraintGroup : public VxDbAssocAction
{
  VXDB_CLASS_WITH_IMP(VxDbAssoc2dConstraintGroup)
public:
  explicit VxDbAssoc2dConstraintGroup(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject)
    : VxDbAssocAction(create)
  {}
};

// Shortcuts to the actions on an object.
struct VxDbAssocActionBodyUtils
{
  static VxDbObjectId getCreationActionBodyOnObject(const VxDbObject* object, bool ignoreInternal = true,
                                                    bool ignoreSuppressed = true);
  static VxDbObjectId getCreationActionBodyOnObject(const VxDbObjectId& id, bool ignoreInternal = true,
                                                    bool ignoreSuppressed = true);
  static Velt::ErrorStatus getModificationActionBodiesOnObject(const VxDbObject* object, VxArray<VxDbObjectId>& bodies,
                                                               bool ignoreInternal = true,
                                                               bool ignoreSuppressed = true);
  static Velt::ErrorStatus getCreationActionDoubleParam(const VxDbObject* object, const VxString& name, double& value,
                                                        VxString& expression, VxString& evaluatorId);
  static Velt::ErrorStatus setCreationActionDoubleParam(const VxDbObject* object, const VxString& name, double value,
                                                        const VxString& expression, const VxString& evaluatorId);
  static Velt::ErrorStatus setCreationActionValueParam(const VxDbObject* object, const VxString& name,
                                                       VxDbEvalVariant& value, const VxString& expression,
                                                       const VxString& evaluatorId, VxString& message, int valueIndex);
  // Counts only the bodies of the class.
  static Velt::ErrorStatus setModificationActionValueParam(const VxDbObject* object, const VxString& name,
                                                           VxDbEvalVariant& value, const VxString& expression,
                                                           const VxString& evaluatorId, VxString& message,
                                                           int valueIndex, int actionIndex, VxRxClass* bodyClass);
};

// Properties of an object by the names of values, for classes whose properties can be ruled by actions.
class VxDbAssocValueProviderPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocValueProviderPE)
public:
  virtual bool canGetValue(const VxDbObject* object, const VxString& name);
  virtual bool canSetValue(const VxDbObject* object, const VxString& name);
  virtual Velt::ErrorStatus getValue(const VxDbObject* object, const VxString& name, VxDbEvalVariant& value);
  virtual Velt::ErrorStatus setValue(VxDbObject* object, const VxString& name, const VxDbEvalVariant& value);
};

class VxDbAssocObjectPropertyValueProviderPE : public VxDbAssocValueProviderPE
{
  VXDB_CLASS(VxDbAssocObjectPropertyValueProviderPE)
};
