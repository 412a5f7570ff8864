// Values of actions, and the properties of objects that they control.

#include "assocActionBody.h"
#include "assocObjectInUse.h"
#include "dbDatabase.h"
#include "expression.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;
using Value = VxDbImpAssocActionBody::Value;
using ValueParam = VxDbImpAssocActionBody::ValueParam;

VXDB_DEFINE_CLASS(VxDbAssocValueProviderPE)
VXDB_DEFINE_CLASS(VxDbAssocObjectPropertyValueProviderPE)

ValueParam* VxDbImpAssocActionBody::findValueParam(const VxString& name)
{
  // The pointer leads into m_valueParams itself, so appending to that list may make it invalid.
  // Callers look the name up again after an append.
  const auto found = std::find_if(m_valueParams.begin(), m_valueParams.end(),
                                  [&](const ValueParam& param) { return param.name == name; });
  return found == m_valueParams.end() ? nullptr : found;
}

namespace {
VxDbObjectId networkOf(const VxDbAssocActionBody* body)
{
  const VxDbObjectPointer<VxDbAssocAction> action(body->parentAction());
  return action ? action->owningNetwork() : VxDbObjectId();
}

// Computes the expression of a value and has the value checked before it is stored. Expressions with an evaluator id
// are not computed here: they keep the given value.
ErrorStatus prepare(const VxDbAssocActionBody* body, const VxString& name, Value& value,
                    VxArray<VxDbObjectId>& variables, VxString& message)
{
  // Works on the caller's copies alone, so a failure leaves the stored parameter untouched.
  // `variables` ends up empty unless an expression was computed.
  variables.removeAll();
  if (!value.expression.isEmpty() && value.evaluatorId.isEmpty())
  {
    VxDbAssocComputed computed;
    if (const ErrorStatus status = vxdbAssocCompute(value.expression, networkOf(body), value.value, computed, message))
      return status;
    value.value = computed.value;
    variables = computed.variables;
  }
  // The check sees the computed value, not the one that was given, and also covers values without
  // an expression.
  return vxdbAssocValidate(name, value.expression, value.value, message);
}

void removeVariableDependencies(const VxDbAssocActionBody* body, const Value& value)
{
  // The dependencies leave the action, but value.variables still lists their ids. The caller has
  // to replace the value afterwards.
  const VxDbObjectPointer<VxDbAssocAction> action(body->parentAction());
  for (const VxDbObjectId& id : value.variables)
    if (action)
      action->removeDependency(id, true);
}

void addVariableDependencies(const VxDbAssocActionBody* body, const VxArray<VxDbObjectId>& variables, Value& value)
{
  // The list is rebuilt from what the action really added. If no action can be opened it stays
  // empty, and evaluateExpressions() will then pass over this value.
  value.variables.removeAll();
  if (const VxDbObjectPointer<VxDbAssocAction> action(body->parentAction()); action)
    vxdbAssocAddVariableDependencies(*action.object(), variables, value.variables);
}

template<class T>
T at(const VxArray<T>& list, int index)
{
  // The lists of expressions and evaluator ids may be shorter than the list of values; a missing
  // entry counts as a default one.
  return index < list.length() ? list[index] : T();
}
}   // namespace

ErrorStatus VxDbAssocActionBody::setValueParam(const VxString& name, const VxDbEvalVariant& given,
                                               const VxString& expression, const VxString& evaluatorId,
                                               VxString& message, bool, int index)
{
  const ValueParam* present = impBody()->findValueParam(name);
  const int count = present ? present->values.length() : 0;
  // An index equal to the count appends. With three values, 0 to 2 replace and 3 adds a fourth; a
  // new name has no values, so it accepts only 0.
  if (index < 0 || index > count)
    return Velt::InvalidInput;
  Value value{given, expression, evaluatorId, VxArray<VxDbObjectId>()};
  VxArray<VxDbObjectId> variables;
  // Done before anything is written, so a rejected expression does not even leave an empty
  // parameter behind.
  if (const ErrorStatus status = prepare(this, name, value, variables, message))
    return status;
  {
    // The block ends the write access before setStatus() is called.
    const VxDbAssocWriteAccess writing(*this);
    if (!present)
    {
      ValueParam made;
      made.name = name;
      impBody()->valueParams().append(made);
    }
    // `present` can't be used here: it is null for a new name, and it points to a constant
    // parameter.
    ValueParam& param = *impBody()->findValueParam(name);
    // The old dependencies have to go while the old value is still there, since it holds their
    // ids.
    if (index < count)
      removeVariableDependencies(this, param.values[index]);
    else
      param.values.append(Value());
    // The new ids are put into the local value, so it is complete when it is stored in the next
    // step.
    addVariableDependencies(this, variables, value);
    param.values[index] = value;
    // Marks the value as set here, which keeps takeOverChangedObjectValues() from replacing it by
    // what the object has.
    param.isChanged = true;
  }
  setStatus(VxDbAssocStatus::changedDirectly);
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::getValueParam(const VxString& name, VxDbEvalVariant& value, VxString& expression,
                                               VxString& evaluatorId, int index) const
{
  const ValueParam* param = impBody()->findValueParam(name);
  // The outputs are written only after this test, so on NotFound the caller's variables are
  // unchanged.
  if (!param || index < 0 || index >= param->values.length())
    return Velt::NotFound;
  value = param->values[index].value;
  expression = param->values[index].expression;
  evaluatorId = param->values[index].evaluatorId;
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::setValueParamArray(const VxString& name, const VxArray<VxDbEvalVariant>& values,
                                                    const VxArray<VxString>& expressions,
                                                    const VxArray<VxString>& evaluatorIds, VxArray<VxString>& messages,
                                                    bool)
{
  messages.removeAll();
  VxArray<Value> prepared;
  VxArray<VxArray<VxDbObjectId>> variables;
  // All values are prepared before any is stored. If the third of five fails, the stored array is
  // still the old one, and messages has three entries with the last belonging to the failure. An
  // empty list passes through and leaves the parameter without values.
  for (int i = 0; i < values.length(); ++i)
  {
    prepared.append(Value{values[i], at(expressions, i), at(evaluatorIds, i), VxArray<VxDbObjectId>()});
    variables.append(VxArray<VxDbObjectId>());
    messages.append(VxString());
    if (const ErrorStatus status = prepare(this, name, prepared[i], variables[i], messages[i]))
      return status;
  }
  {
    const VxDbAssocWriteAccess writing(*this);
    if (!impBody()->findValueParam(name))
    {
      ValueParam made;
      made.name = name;
      impBody()->valueParams().append(made);
    }
    ValueParam& param = *impBody()->findValueParam(name);
    // The array is replaced as a whole, so the dependencies of all old values go, including those
    // beyond the new length.
    for (const Value& value : param.values)
      removeVariableDependencies(this, value);
    for (int i = 0; i < prepared.length(); ++i)
      addVariableDependencies(this, variables[i], prepared[i]);
    // Stored only now, because the loop above has filled in the dependency ids that each value
    // must remember.
    param.values = prepared;
    param.isChanged = true;
  }
  setStatus(VxDbAssocStatus::changedDirectly);
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::getValueParamArray(const VxString& name, VxArray<VxDbEvalVariant>& values,
                                                    VxArray<VxString>& expressions,
                                                    VxArray<VxString>& evaluatorIds) const
{
  const ValueParam* param = impBody()->findValueParam(name);
  if (!param)
    return Velt::NotFound;
  values.removeAll();
  expressions.removeAll();
  evaluatorIds.removeAll();
  // The three lists grow together, so the same index in each belongs to the same value.
  for (const Value& value : param->values)
  {
    values.append(value.value);
    expressions.append(value.expression);
    evaluatorIds.append(value.evaluatorId);
  }
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::setValueParamUnitType(const VxString& name, int unitType)
{
  ValueParam* param = impBody()->findValueParam(name);
  // Only the unit type changes; the stored numbers are not converted to it.
  return param ? vxdbAssocSet(*this, param->unitType, Int32(unitType)) : Velt::NotFound;
}

ErrorStatus VxDbAssocActionBody::getValueParamUnitType(const VxString& name, int& unitType) const
{
  const ValueParam* param = impBody()->findValueParam(name);
  if (!param)
    return Velt::NotFound;
  unitType = param->unitType;
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::scaleAllDistanceValueParams(double scale)
{
  for (ValueParam& param : impBody()->valueParams())
    for (Value& value : param.values)
    {
      double number = 0;
      // A value that is computed from variables is left alone: the next evaluation would overwrite it.
      if (param.unitType == kDistance && value.variables.isEmpty() && value.value.getNumber(number))
      {
        // Write access is taken only once a value is known to change, so a body without distances
        // is not touched.
        const VxDbAssocWriteAccess writing(*this);
        // The type of the value is kept, so an integer is rounded: 5 scaled by 0.5 gives 2.5,
        // which is stored as 3.
        value.value = value.value.withNumber(number * scale);
        // The expression still stands for the unscaled number and would contradict the value. With
        // a scale of 10, an expression 2*3 becomes the plain number 60.
        value.expression = VxString();
        value.evaluatorId = VxString();
        param.isChanged = true;
      }
    }
  return Velt::Ok;
}

void VxDbImpAssocActionBody::evaluateExpressions()
{
  for (ValueParam& param : m_valueParams)
    for (Value& value : param.values)
    {
      // Without variables the result can't have changed since the value was set.
      if (value.variables.isEmpty())
        continue;
      // Computed on a copy, so an expression that fails leaves the last good value in place.
      Value now = value;
      VxArray<VxDbObjectId> variables;
      VxString message;
      // The first error ends the whole evaluation. Values that came earlier in the loop have
      // already been updated by then.
      if (reportEvaluationError(prepare(publicSelf(), param.name, now, variables, message)))
        return;
      // Only the number is stored. The variables found again are dropped, because the expression
      // is the same and its dependencies already exist.
      vxdbAssocSet(*self(), value.value, now.value);
    }
}

// --- properties of objects

bool VxDbAssocValueProviderPE::canGetValue(const VxDbObject*, const VxString&)
{
  // With this answer valueOnObject() never gets as far as getValue(), so a provider has to
  // override the two together.
  return false;
}

bool VxDbAssocValueProviderPE::canSetValue(const VxDbObject*, const VxString&)
{
  return false;
}

ErrorStatus VxDbAssocValueProviderPE::getValue(const VxDbObject*, const VxString&, VxDbEvalVariant&)
{
  return Velt::InvalidInput;
}

ErrorStatus VxDbAssocValueProviderPE::setValue(VxDbObject*, const VxString&, const VxDbEvalVariant&)
{
  return Velt::InvalidInput;
}

namespace {
VxDbAssocValueProviderPE* providerOf(const VxDbObject* object)
{
  return object ? static_cast<VxDbAssocValueProviderPE*>(object->queryX(VxDbAssocValueProviderPE::desc())) : nullptr;
}

VxDbObjectId controlledObject(const ValueParam& param)
{
  // A parameter that controls nothing has no dependency to open, and the result is then a null id.
  const VxDbObjectPointer<VxDbAssocDependency> dependency(param.controlledObjectDep);
  return dependency ? dependency->dependentOnObject() : VxDbObjectId();
}

// Reads the present value of the controlled property.
ErrorStatus valueOnObject(const ValueParam& param, VxDbEvalVariant& value)
{
  const VxDbAssocObjectInUse inUse(controlledObject(param));
  if (inUse.status())
    return inUse.status();
  // NotApplicable covers both an object without a provider and a provider that can't read this
  // property; an object that can't be opened has already returned its own error.
  VxDbAssocValueProviderPE* provider = providerOf(inUse.object());
  return provider && provider->canGetValue(inUse.object(), param.name)
           ? provider->getValue(inUse.object(), param.name, value)
           : Velt::NotApplicable;
}

bool differsOnObject(const ValueParam& param, VxDbEvalVariant& onObject)
{
  // Only the first value is compared, as a property of an object holds a single one. A property
  // that can't be read counts as not different, so callers leave it alone.
  return !param.values.isEmpty() && valueOnObject(param, onObject) == Velt::Ok && onObject != param.values[0].value;
}

bool wasObjectChanged(const ValueParam& param)
{
  // Looks at the status of the dependency alone, so the object itself need not be opened.
  const VxDbObjectPointer<VxDbAssocDependency> dependency(param.controlledObjectDep);
  return dependency && dependency->status() == VxDbAssocStatus::changedDirectly;
}
}   // namespace

ErrorStatus VxDbAssocActionBody::setValueParamControlledObjectDep(const VxString& name, const VxDbObjectId& dependency)
{
  ValueParam* param = impBody()->findValueParam(name);
  return param ? vxdbAssocSet(*this, param->controlledObjectDep, dependency) : Velt::NotFound;
}

ErrorStatus VxDbAssocActionBody::updateValueParamFromControlledObject(const VxString& name)
{
  ValueParam* param = impBody()->findValueParam(name);
  if (!param || param->values.isEmpty())
    return Velt::NotFound;
  VxDbEvalVariant onObject;
  if (const ErrorStatus status = valueOnObject(*param, onObject))
    return status;
  // Leaving here keeps the expression and its dependencies, which still give the value that the
  // object has.
  if (onObject == param->values[0].value)
    return Velt::Ok;
  // This has to come before the assignment, which discards the ids of the dependencies.
  removeVariableDependencies(this, param->values[0]);
  const VxDbAssocWriteAccess writing(*this);
  // The value becomes a plain constant. An expression left in place would describe the number from
  // before the edit.
  param->values[0] = Value{onObject, VxString(), VxString(), VxArray<VxDbObjectId>()};
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionBody::updateAllObjectsControlledByValueParams()
{
  ErrorStatus result = Velt::Ok;
  for (const ValueParam& param : impBody()->valueParams())
  {
    VxDbEvalVariant onObject;
    // Skip values that have not changed, because setting a property rebuilds the object.
    if (!differsOnObject(param, onObject))
      continue;
    // The comparison above has finished reading the object by now, so it can be opened for write.
    const VxDbAssocObjectInUse inUse(controlledObject(param), VxDb::kForWrite);
    VxDbAssocValueProviderPE* provider = providerOf(inUse.object());
    // An object that can't be opened has no provider, so inUse.status() then gives the reason.
    const ErrorStatus status = provider && provider->canSetValue(inUse.object(), param.name)
                                 ? provider->setValue(inUse.object(), param.name, param.values[0].value)
                                 : inUse.status();
    // The first failure is remembered while the remaining objects are still updated.
    result = result ? result : status;
  }
  return result;
}

bool VxDbAssocActionBody::dependentValueParamChangedDirectly(VxArray<VxString>& names) const
{
  names.removeAll();
  VxDbEvalVariant onObject;
  // Finds values that are in conflict: they are computed from variables, yet somebody edited the
  // property on the object. The object is opened last, after the tests that need only the
  // parameter and its dependency. takeOverChangedObjectValues() skips these values, so they are
  // reported here.
  for (const ValueParam& param : impBody()->valueParams())
    if (!param.values.isEmpty() && !param.values[0].variables.isEmpty() && wasObjectChanged(param) &&
        differsOnObject(param, onObject))
      names.append(param.name);
  return !names.isEmpty();
}

// A property that was edited on the object replaces the value, unless the value was set as well or is computed from
// variables.
void VxDbImpAssocActionBody::takeOverChangedObjectValues()
{
  // The update changes values in place and never adds or removes parameters, so the loop stays
  // valid while it runs.
  for (const ValueParam& param : m_valueParams)
    if (!param.isChanged && !param.values.isEmpty() && param.values[0].variables.isEmpty() && wasObjectChanged(param))
      publicSelf()->updateValueParamFromControlledObject(param.name);
}

// --- by object

namespace {
ErrorStatus setIn(const VxDbObjectId& body, const VxString& name, VxDbEvalVariant& value, const VxString& expression,
                  const VxString& evaluatorId, VxString& message, int index)
{
  // Opened for write before the value is checked; a null or unsuitable body ends here with the
  // status of the pointer.
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  return open ? open->setValueParam(name, value, expression, evaluatorId, message, true, index) : open.status();
}
}   // namespace

ErrorStatus VxDbAssocActionBodyUtils::getCreationActionDoubleParam(const VxDbObject* object, const VxString& name,
                                                                   double& value, VxString& expression,
                                                                   VxString& evaluatorId)
{
  const VxDbObjectPointer<VxDbAssocActionBody> body(getCreationActionBodyOnObject(object));
  VxDbEvalVariant found;
  if (!body)
    return body.status();
  // Asks for no index, so the value is the one that the declaration of getValueParam selects by
  // default.
  if (const ErrorStatus status = body->getValueParam(name, found, expression, evaluatorId))
    return status;
  // Integers are accepted and converted, but a string gives WrongKind. The expression and
  // evaluator id have been filled in even then.
  return found.getNumber(value) ? Velt::Ok : Velt::WrongKind;
}

ErrorStatus VxDbAssocActionBodyUtils::setCreationActionDoubleParam(const VxDbObject* object, const VxString& name,
                                                                   double value, const VxString& expression,
                                                                   const VxString& evaluatorId)
{
  const VxDbObjectId body = getCreationActionBodyOnObject(object);
  const VxDbObjectPointer<VxDbAssocActionBody> open(body);
  // setValueParam() would add a parameter for an unknown name, so the name is checked first. If
  // the body can't be opened, this test is passed over and setIn() reports the error.
  if (open && !static_cast<VxDbImpAssocActionBody*>(open->imp())->findValueParam(name))
    return Velt::NotFound;
  VxDbEvalVariant wanted(value);
  VxString message;
  return setIn(body, name, wanted, expression, evaluatorId, message, 0);
}

ErrorStatus VxDbAssocActionBodyUtils::setCreationActionValueParam(const VxDbObject* object, const VxString& name,
                                                                  VxDbEvalVariant& value, const VxString& expression,
                                                                  const VxString& evaluatorId, VxString& message,
                                                                  int valueIndex)
{
  return setIn(getCreationActionBodyOnObject(object), name, value, expression, evaluatorId, message, valueIndex);
}

ErrorStatus VxDbAssocActionBodyUtils::setModificationActionValueParam(
  const VxDbObject* object, const VxString& name, VxDbEvalVariant& value, const VxString& expression,
  const VxString& evaluatorId, VxString& message, int valueIndex, int actionIndex, VxRxClass* bodyClass)
{
  VxArray<VxDbObjectId> bodies;
  getModificationActionBodiesOnObject(object, bodies);
  // actionIndex is counted down only for bodies of the wanted class, since the class test comes
  // first. With bodies A, B, A and class A, index 1 skips the first A, ignores B and picks the
  // last. A null class accepts all bodies.
  for (const VxDbObjectId& body : bodies)
    if ((!bodyClass || body.objectClass()->isDerivedFrom(bodyClass)) && actionIndex-- == 0)
      return setIn(body, name, value, expression, evaluatorId, message, valueIndex);
  // Reached when the index is negative or not less than the number of matching bodies.
  return Velt::OutOfRange;
}
