/*
 * Implements named variables whose value is either given directly or computed from an expression
 * over other variables. The public class reads and writes its data through an ImpVariable. Both
 * value setters ask the registered callbacks first, then adjust the dependencies on other
 * variables, and store the result last through ImpVariable::set, which passes a changed value on
 * to the marking. During evaluation, evaluate() sends the stored expression through setExpression
 * again. The callbacks are kept in one list for the whole process.
 */
#include "assocVariable.h"

#include "assocManager.h"

#include "dbDatabase.h"
#include "expression.h"
#include "marking.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {
class ImpVariable : public VxDbImpAssocAction
{
public:
  using VxDbImpAssocAction::VxDbImpAssocAction;

  VxString name;
  VxDbEvalVariant value;
  // Empty if the value was given directly; evaluate() then has nothing to compute.
  VxString expression;

  // Called if a variable in the expression has changed.
  void evaluate() override
  {
    VxString message;
    // On an error, setExpression returns before it changes anything, so a failed variable keeps
    // its last value, expression and dependencies.
    if (const ErrorStatus status = expression.isEmpty() ? Velt::Ok : publicSelf()->setExpression(expression, message))
    {
      if (auto* callback = publicSelf()->currentEvaluationCallback())
        callback->reportActionError(publicSelf(), status, VxDbObjectId(), nullptr, nullptr);
      publicSelf()->setStatus(VxDbAssocStatus::failed);
      return;
    }
    publicSelf()->setStatus(VxDbAssocStatus::upToDate);
  }

  void set(const VxDbEvalVariant& newValue, const VxString& newExpression)
  {
    if (value == newValue && expression == newExpression)
      return;
    // Compared before the assignment below. If 5 is replaced by an expression that also gives 5,
    // the text is stored but nothing is marked.
    const bool isValueNew = value != newValue;
    {
      // The inner block ends the write access before the marking starts.
      const VxDbAssocWriteAccess writing(*self());
      value = newValue;
      expression = newExpression;
    }
    if (isValueNew)
      VxDbAssocMarking().follow(*publicSelf(), VxDbAssocStatus::changedThroughAction);
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpAssocAction::listFields(fields);
    fields.beginClass(L"VxDbAssocVariable");
    fields.version(90, 1);
    fields.value(1, name);
    value.listFields(fields);
    fields.value(1, expression);
  }

private:
  VxDbAssocVariable* publicSelf() const { return static_cast<VxDbAssocVariable*>(self()); }
};

ImpVariable& impOf(const VxDbAssocVariable* variable)
{
  return *static_cast<ImpVariable*>(variable->imp());
}

std::vector<VxDbAssocVariableCallback*>& callbacks()
{
  // Never freed, so that callbacks destroyed during program exit can still remove themselves from
  // the list.
  static auto& all = *new std::vector<VxDbAssocVariableCallback*>;
  return all;
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocVariable, ImpVariable)

VxDbAssocVariable::VxDbAssocVariable(VxDbAssocCreateImpObject create) : VxDbAssocAction(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<ImpVariable>(this);
}

VxDbObjectId VxDbAssocVariable::find(const VxDbObjectId& network, const VxString& name)
{
  // The given network is searched first, so its variable hides one of the same name in the
  // database's own network. A null id means that neither has it.
  for (const VxDbObjectId& place : {network, VxDbAssocNetwork::getInstanceFromDatabase(network.database(), false)})
  {
    const VxDbObjectPointer<VxDbAssocNetwork> open(place);
    VxArray<VxDbObjectId> actions;
    if (open)
      open->getActions(actions);
    for (const VxDbObjectId& id : actions)
      if (const VxDbObjectPointer<VxDbAssocVariable> variable(id); variable && variable->name() == name)
        return id;
  }
  return VxDbObjectId();
}

const VxString& VxDbAssocVariable::name() const
{
  return impOf(this).name;
}

const VxDbEvalVariant& VxDbAssocVariable::value() const
{
  return impOf(this).value;
}

const VxString& VxDbAssocVariable::expression() const
{
  return impOf(this).expression;
}

ErrorStatus VxDbAssocVariable::setName(const VxString& name)
{
  std::vector<VxString> names;
  VxString message;
  // The whole text must be one name. If only Width is found in "Width+1", the count is right but
  // the comparison refuses it.
  if (vxdbAssocNamesIn(name, names, message) || names.size() != 1 || !(names[0] == name))
    return Velt::InvalidInput;
  const VxDbObjectPointer<VxDbAssocNetwork> network(owningNetwork());
  VxArray<VxDbObjectId> actions;
  if (network)
    network->getActions(actions);
  // Names must be unique only within the owning network. The variable itself is skipped, so
  // setting its present name again is no conflict.
  for (const VxDbObjectId& id : actions)
    if (const VxDbObjectPointer<VxDbAssocVariable> other(id); other && other.object() != this && other->name() == name)
      return Velt::NameTaken;
  return vxdbAssocSet(*this, impOf(this).name, name);
}

ErrorStatus VxDbAssocVariable::setValue(const VxDbEvalVariant& value)
{
  VxString message;
  if (const ErrorStatus status = vxdbAssocValidate(name(), VxString(), value, message))
    return status;
  // A directly given value uses no other variables. This comes after the validation, so a refused
  // value leaves the dependencies alone.
  removeAllDependencies(true);
  impOf(this).set(value, VxString());
  return Velt::Ok;
}

ErrorStatus VxDbAssocVariable::setExpression(const VxString& expression, VxString& message)
{
  VxDbAssocComputed computed;
  if (const ErrorStatus status = vxdbAssocCompute(expression, owningNetwork(), value(), computed, message))
    return status;
  // Refuse an expression that contains this variable, directly or through others: it could never be evaluated.
  VxArray<VxDbObjectId> used = computed.variables;
  // The list grows while it is searched, hence the index. If a is set to use b, b uses c and c
  // uses a, it grows from b to b, c and then b, c, a, where a is found. Adding each id once ends
  // the loop even if the others form a cycle.
  for (int i = 0; i < used.length(); ++i)
  {
    if (used[i] == objectId())
    {
      message = VxString::format(L"%s depends on itself", name());
      return Velt::InvalidInput;
    }
    VxArray<VxDbObjectId> more;
    VxDbObjectPointer<VxDbAssocAction>(used[i])->getDependentObjects(true, false, more);
    for (const VxDbObjectId& id : more)
      if (!used.contains(id))
        used.append(id);
  }
  if (const ErrorStatus status = vxdbAssocValidate(name(), expression, computed.value, message))
    return status;
  VxArray<VxDbObjectId> before;
  getDependentObjects(true, false, before);
  // Evaluating an unchanged expression normally keeps its dependencies. The lengths are compared
  // first because std::equal reads as many elements from the second list as the first one has. The
  // order counts too: b, c differs from c, b.
  if (before.length() != computed.variables.length() ||
      !std::equal(before.begin(), before.end(), computed.variables.begin()))
  {
    removeAllDependencies(true);
    VxArray<VxDbObjectId> made;
    vxdbAssocAddVariableDependencies(*this, computed.variables, made);
  }
  impOf(this).set(computed.value, expression);
  return Velt::Ok;
}

// Makes the action a reader of each variable, which is how a pass knows to evaluate the variables
// before it. New ids are appended to what the list already holds; a variable whose dependency
// can't be added is skipped.
void vxdbAssocAddVariableDependencies(VxDbAssocAction& action, const VxArray<VxDbObjectId>& variables,
                                      VxArray<VxDbObjectId>& dependencies)
{
  for (const VxDbObjectId& variable : variables)
  {
    VxDbObjectId id;
    if (action.addDependency(VxDbAssocValueDependency::desc(), nullptr, true, false, 0, id))
      continue;
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
    dependency->attachToObject(variable);
    dependency->setStatus(VxDbAssocStatus::upToDate, false);
    dependencies.append(id);
  }
}

// --- callbacks that check values

void VxDbAssocVariable::addGlobalCallback(VxDbAssocVariableCallback* callback)
{
  // Adding a callback again moves it to the end instead of having it called twice.
  removeGlobalCallback(callback);
  callbacks().push_back(callback);
}

void VxDbAssocVariable::removeGlobalCallback(VxDbAssocVariableCallback* callback)
{
  callbacks().erase(std::remove(callbacks().begin(), callbacks().end(), callback), callbacks().end());
}

// Does not unregister the object; only VxParamaValidationCallback does so itself. Other callbacks
// must be removed before they are destroyed.
VxDbAssocVariableCallback::~VxDbAssocVariableCallback() = default;

bool VxDbAssocVariableCallback::canValidate()
{
  return true;
}

ErrorStatus VxDbAssocVariableCallback::validateNameAndExpression(const VxString&, const VxString&, VxString&)
{
  return Velt::Ok;
}

VxParamaValidationCallback::~VxParamaValidationCallback()
{
  VxDbAssocVariable::removeGlobalCallback(this);
}

ErrorStatus VxParamaValidationCallback::validateValue(const VxDbEvalVariant& value)
{
  double number = 0;
  // Values that give no number pass. With kNoZero alone, 0 is refused and -2 accepted; with
  // kNoNegative alone, it is the reverse. A refused value leaves m_value as it was.
  if (value.getNumber(number) && (((m_options & kNoNegative) && number < 0) || ((m_options & kNoZero) && number == 0)))
    return Velt::InvalidInput;
  m_value = value;
  return Velt::Ok;
}

ErrorStatus vxdbAssocValidate(const VxString& name, const VxString& expression, const VxDbEvalVariant& value,
                              VxString& message)
{
  // Loops over a copy because a callback may change the list. Each pointer is looked up in the
  // current list before it is used, since an earlier callback may have removed it. The first
  // refusal ends the loop.
  for (VxDbAssocVariableCallback* callback : std::vector(callbacks()))
  {
    const bool isListening = std::find(callbacks().begin(), callbacks().end(), callback) != callbacks().end();
    if (!isListening || !callback->canValidate())
      continue;
    ErrorStatus status = callback->validateNameAndExpression(name, expression, message);
    // The value is checked only if the name and expression were accepted, and only by callbacks of
    // this type.
    if (auto* ofValues = status ? nullptr : dynamic_cast<VxParamaValidationCallback*>(callback))
      status = ofValues->validateValue(value);
    if (status)
      return status;
  }
  return Velt::Ok;
}
