// Finds the actions that create, edit and read an object, and the entities that are highlighted together with it.

#include "assocActionBody.h"
#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "writeAccess.h"

using Velt::ErrorStatus;

ErrorStatus VxDbAssocActionBody::getActionBodiesOnObject(const VxDbObject* object, bool ignoreInternal,
                                                         bool ignoreSuppressed, VxDbObjectId* creation,
                                                         VxArray<VxDbObjectId>* modifications,
                                                         VxArray<VxDbObjectId>* readers)
{
  if (creation)
    creation->setNull();
  for (auto* list : {modifications, readers})
    if (list)
      list->removeAll();
  if (!object)
    return Velt::NoObject;
  auto* host = VxDbCore2dAssocSurfaceServices::host();
  if (object->objectId().isNull())
  {
    const auto* entity = VxDbEntity::cast(object);
    const VxDbObjectPointer<VxDbObject> original(host && entity ? host->originalObjectId(entity) : VxDbObjectId());
    return original ? getActionBodiesOnObject(original.object(), ignoreInternal, ignoreSuppressed, creation,
                                              modifications, readers)
                    : Velt::Ok;
  }
  const VxRxClass* internal = host && ignoreInternal ? host->restoreEntityStateActionBodyClass() : nullptr;
  VxArray<VxDbObjectId> chain;
  VxDbAssocDependency::getDependenciesOnObject(object, true, true, chain);
  for (const VxDbObjectId& id : chain)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    const VxDbObjectPointer<VxDbAssocAction> action(dependency->owningAction());
    const VxDbObjectId body = action ? action->actionBody() : VxDbObjectId();
    if (body.isNull() || body.isErased() || (internal && body.objectClass()->isDerivedFrom(internal)) ||
        (ignoreSuppressed && action->status() == VxDbAssocStatus::suppressed))
      continue;
    if (!dependency->isWriteDependency())
    {
      if (readers && !readers->contains(body))
        readers->append(body);
    }
    else if (dependency->isReadDependency())
    {
      if (modifications && !modifications->contains(body))
        modifications->append(body);
    }
    else if (creation && creation->isNull())
      *creation = body;
  }
  return Velt::Ok;
}

VxDbObjectId VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(const VxDbObject* object, bool ignoreInternal,
                                                                     bool ignoreSuppressed)
{
  VxDbObjectId body;
  VxDbAssocActionBody::getActionBodiesOnObject(object, ignoreInternal, ignoreSuppressed, &body);
  return body;
}

VxDbObjectId VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(const VxDbObjectId& id, bool ignoreInternal,
                                                                     bool ignoreSuppressed)
{
  const VxDbObjectPointer<VxDbObject> object(id);
  return getCreationActionBodyOnObject(object.object(), ignoreInternal, ignoreSuppressed);
}

ErrorStatus VxDbAssocActionBodyUtils::getModificationActionBodiesOnObject(const VxDbObject* object,
                                                                          VxArray<VxDbObjectId>& bodies,
                                                                          bool ignoreInternal, bool ignoreSuppressed)
{
  return VxDbAssocActionBody::getActionBodiesOnObject(object, ignoreInternal, ignoreSuppressed, nullptr, &bodies);
}

// --- highlighting of inputs

namespace {
// Returns the action body that the id of an entity, an action or a body stands for.
VxDbObjectId bodyOf(const VxDbObjectId& id, bool ofCreationAction)
{
  const VxRxClass* cls = id.objectClass();
  if (!cls || cls->isDerivedFrom(VxDbAssocActionBody::desc()))
    return id;
  if (cls->isDerivedFrom(VxDbAssocAction::desc()))
    return VxDbAssocAction::actionBody(id);
  const VxDbObjectPointer<VxDbObject> object(id);
  VxDbObjectId creation;
  VxArray<VxDbObjectId> modifications;
  VxDbAssocActionBody::getActionBodiesOnObject(object.object(), true, true, &creation, &modifications);
  return ofCreationAction || modifications.isEmpty() ? creation : modifications.last();
}
}   // namespace

int VxDbImpAssocActionBody::inputHighlighting(const VxDbObjectId& id, bool ofCreationAction)
{
  const VxDbObjectPointer<VxDbAssocActionBody> body(bodyOf(id, ofCreationAction));
  return body ? static_cast<VxDbImpAssocActionBody*>(body->imp())->m_inputHighlighting : int(kDirectInputs);
}

ErrorStatus VxDbImpAssocActionBody::setInputHighlighting(const VxDbObjectId& id, int highlighting,
                                                         bool ofCreationAction)
{
  if (highlighting < kNoInputs || highlighting > kAllInputs)
    return Velt::InvalidInput;
  const VxDbObjectPointer<VxDbAssocActionBody> body(bodyOf(id, ofCreationAction));
  if (!body)
    return body.status();
  return vxdbAssocSet(*body.object(), static_cast<VxDbImpAssocActionBody*>(body->imp())->m_inputHighlighting,
                      Int16(highlighting));
}

ErrorStatus VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(const VxDbObject* object, bool transitively,
                                                                   VxArray<VxDbObjectId>& entities)
{
  entities.removeAll();
  if (!object)
    return Velt::NoObject;
  const VxDbObjectId itself = object->objectId();
  VxArray<VxDbObjectId> open;
  open.append(itself);
  for (int i = 0; i < open.length(); ++i)
  {
    const VxDbObjectPointer<VxDbObject> result(open[i]);
    VxArray<VxDbObjectId> bodies;
    VxDbObjectId creation;
    VxDbAssocActionBody::getActionBodiesOnObject(i == 0 ? object : result.object(), true, true, &creation, &bodies);
    if (!creation.isNull())
      bodies.insertAt(0, creation);
    for (const VxDbObjectId& id : bodies)
    {
      const VxDbObjectPointer<VxDbAssocActionBody> body(id);
      const VxDbObjectPointer<VxDbAssocAction> action(body ? body->parentAction() : VxDbObjectId());
      if (!action)
        continue;   // damaged
      const int highlighting = static_cast<VxDbImpAssocActionBody*>(body->imp())->m_inputHighlighting;
      if (highlighting == kNoInputs)
        continue;
      VxArray<VxDbObjectId> inputs;
      action->getDependentObjects(true, false, inputs);
      for (const VxDbObjectId& input : inputs)
      {
        if (input == itself || entities.contains(input) || input.isErased() ||
            !input.objectClass()->isDerivedFrom(VxDbEntity::desc()))
          continue;
        entities.append(input);
        if (transitively || highlighting == kAllInputs)
          open.append(input);
      }
    }
  }
  return Velt::Ok;
}
