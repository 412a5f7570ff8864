// assocActionBody.h
//
// The part of an action that does the work. A module derives a body class for each kind of action and overrides
// evaluateOverride. The base class has what such a body works with: parameters, which hold the geometry it uses;
// values, such as distances and angles; and access to its action.
//
// Parameters and values have names, and several may share one. A parameter also has an index among all parameters, a
// value an index among those of the same name.
#pragma once

#include "assocAction.h"

class VxDbAssocMarkCallback;
class VxDbAssocPersSubentManagerCloner;
class VxDbIdMapping;
class VxDbImpAssocActionBody;

// Lets a body mark dependencies for evaluation itself (getDependentActionsToEvaluateOverride).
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

  // --- for derived classes to override. By default all call the implementation class.

  virtual void evaluateOverride();
  // Returns Ok if the body has passed the dependencies to mark to the callback, or NothingToOffer if the framework
  // shall find them.
  virtual Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback);
  // Called if an entity that the action depends on is copied. Adds objects that have to be copied as well.
  virtual Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids);
  virtual Velt::ErrorStatus postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping);
  virtual Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status);

  // --- its action

  // Makes an action with a body of the class, adds it to the network of the block that contains the object, and closes
  // both. Both ids are null after a failure.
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
  // True if an object that the action depends on does not exist now, or a face, edge or vertex of it.
  bool hasAnyErasedOrBrokenDependencies() const;

  // Finds the bodies of the actions that create an object, edit it or read it. `ignoreInternal` leaves out those that
  // only store an earlier state of the object. For an object outside a database, the one that it was copied from is
  // used.
  static Velt::ErrorStatus getActionBodiesOnObject(const VxDbObject* object, bool ignoreInternal, bool ignoreSuppressed,
                                                   VxDbObjectId* creation,
                                                   VxArray<VxDbObjectId>* modifications = nullptr,
                                                   VxArray<VxDbObjectId>* readers = nullptr);

  // --- parameters

  // Both return the position of the parameter in `index`. The first one inserts it at the `index` that is passed in, or
  // at the end if that is -1.
  Velt::ErrorStatus addParam(const VxDbObjectId& param, int& index);
  Velt::ErrorStatus addParam(const VxString& name, VxRxClass* paramClass, VxDbObjectId& param, int& index);
  Velt::ErrorStatus removeParam(const VxDbObjectId& param, bool alsoErase);
  Velt::ErrorStatus removeAllParams(bool alsoErase);
  const VxArray<VxDbObjectId>& ownedParams() const;
  VxDbObjectId paramAtName(const VxString& name, int index = 0) const;   // the index-th of that name
  VxDbObjectId paramAtIndex(int index) const;
  Velt::ErrorStatus transformAllConstantGeometryParams(const VxGeMatrix3d& matrix);

  // --- values

  // Sets a value, or makes it if the name is new. An index equal to the number of values appends one. The result of an
  // expression gets the type of the given value; an expression with an evaluator id is stored together with that value
  // instead of being computed. The action is marked, but does not run yet.
  Velt::ErrorStatus setValueParam(const VxString& name, const VxDbEvalVariant& value, const VxString& expression,
                                  const VxString& evaluatorId, VxString& message, bool silent, int index = 0);
  // If there is no such value, it returns Velt::NotFound and leaves the outputs unchanged.
  Velt::ErrorStatus getValueParam(const VxString& name, VxDbEvalVariant& value, VxString& expression,
                                  VxString& evaluatorId, int index = 0) const;
  // Replaces all values of the name. Missing expressions and evaluator ids are taken as empty.
  Velt::ErrorStatus setValueParamArray(const VxString& name, const VxArray<VxDbEvalVariant>& values,
                                       const VxArray<VxString>& expressions, const VxArray<VxString>& evaluatorIds,
                                       VxArray<VxString>& messages, bool silent);
  Velt::ErrorStatus getValueParamArray(const VxString& name, VxArray<VxDbEvalVariant>& values,
                                       VxArray<VxString>& expressions, VxArray<VxString>& evaluatorIds) const;
  enum UnitType { kUnitless = 0, kDistance = 1, kAngle = 2 };
  Velt::ErrorStatus setValueParamUnitType(const VxString& name, int unitType);
  Velt::ErrorStatus getValueParamUnitType(const VxString& name, int& unitType) const;
  Velt::ErrorStatus scaleAllDistanceValueParams(double scale);

  // A value may control a property of an object. If the property is edited on the object, the value follows.
  Velt::ErrorStatus setValueParamControlledObjectDep(const VxString& name, const VxDbObjectId& dependency);
  Velt::ErrorStatus updateValueParamFromControlledObject(const VxString& name);
  Velt::ErrorStatus updateAllObjectsControlledByValueParams();
  // Returns the values that are computed from variables, but whose property was edited on the object. False if there
  // are none.
  bool dependentValueParamChangedDirectly(VxArray<VxString>& names) const;

protected:
  VxDbImpAssocActionBody* impBody() const;
};

// --- implementation

// A list of parameters that belong to the body of an action or to a compound parameter.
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
  // False if the parameter is only listed here, but owned by another object: in a damaged drawing, lists may form
  // cycles.
  bool owns(const VxDbObjectId& param) const;
  void eraseParams();   // used if the owner is erased; the list stays for undo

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
  // Called before an object changes that the action depends on.
  virtual Velt::ErrorStatus notificationOverride(VxDbAssocNotificationData* notification);
  // Handle only the persistent names that the body itself stores. Its parameters have functions of their own for
  // theirs.
  virtual Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                                VxArray<UInt32>& persSubentIds);
  virtual Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner);

  VxDbAssocActionBody* publicSelf() const { return static_cast<VxDbAssocActionBody*>(self()); }

  // If the status is a failure, reports it to the evaluation callback, marks the action as failed and returns true.
  bool reportEvaluationError(Velt::ErrorStatus status);

  // Returns the entities that are highlighted together with an object: those from which it is made. The action body has
  // a setting for this. In the next two functions `id` is that of the body, of its action or of the entity that it
  // made.
  static Velt::ErrorStatus getAllInputEntitiesToHighlight(const VxDbObject* object, bool transitively,
                                                          VxArray<VxDbObjectId>& entities);
  enum Highlighting { kNoInputs = 0, kDirectInputs = 1, kAllInputs = 2 };
  static int inputHighlighting(const VxDbObjectId& id, bool ofCreationAction);
  static Velt::ErrorStatus setInputHighlighting(const VxDbObjectId& id, int highlighting, bool ofCreationAction);

  Velt::ErrorStatus subErase(bool erasing) override;   // only undo can bring the body back
  void evaluateExpressions();
  // Called before the action runs. If a property that a value controls was edited on its object, the value takes it
  // over.
  void takeOverChangedObjectValues();
  void clearMarksOfParams();

  struct Value
  {
    VxDbEvalVariant value;
    VxString expression;
    VxString evaluatorId;
    VxArray<VxDbObjectId> variables;   // dependencies on the variables in the expression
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

// A body whose parameters hold everything that it works on.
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

// Constraints between planar curves. They are not implemented: the class only exists so that objects can refuse their
// dependencies.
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
  // `actionIndex` only counts actions whose body is of the class.
  static Velt::ErrorStatus setModificationActionValueParam(const VxDbObject* object, const VxString& name,
                                                           VxDbEvalVariant& value, const VxString& expression,
                                                           const VxString& evaluatorId, VxString& message,
                                                           int valueIndex, int actionIndex, VxRxClass* bodyClass);
};

// Extension for classes whose properties can be controlled by values of actions. A property has the name of the value.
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
