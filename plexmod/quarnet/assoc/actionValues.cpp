/*
 * Finds the action behind an entity or a part of it, and passes a new value on to it. The setter
 * registers a validation callback first, then takes one of three routes: the body from which a
 * part comes, an edit of the whole entity, or the action that created it. The value handed back is
 * read from the callback, not from the action.
 */
#include "actionValues.h"

#include "assocVariable.h"
#include "dbAssocSurfaceActionBody.h"
#include "dbEntity.h"
#include "dbOpen.h"

using Velt::ErrorStatus;
using Values = VxDbAssocActionBodyUtils;

VxDbObjectId vxdbAssocActionBodyOfSubent(const VxDbObject* object, const VxDbSubentId& part, int index,
                                         const VxRxClass* bodyClass)
{
  VxArray<VxDbObjectId> actions;
  VxDbAssocSurfaceActionBody::findActionsThatAffectedTopologicalSubentity(VxDbEntity::cast(object), part, actions);
  for (const VxDbObjectId& action : actions)
  {
    const VxDbObjectId body = VxDbAssocAction::actionBody(action);
    const VxRxClass* const kind = body.objectClass();
    // The index is lowered only at bodies of the right class, because the condition stops earlier
    // for others. With index 1, the first match lowers it to 0 and the second is returned.
    if (kind && (!bodyClass || kind->isDerivedFrom(bodyClass)) && index-- == 0)
      return body;
  }
  return VxDbObjectId();
}

ErrorStatus vxdbSetAssocActionValueParam(const VxDbFullSubentPath& path, const VxString& name,
                                         const VxString& expression, VxDbEvalVariant& value, int valueIndex,
                                         int options, int action, VxRxClass* bodyClass)
{
  constexpr int kCreationAction = -1;
  if (path.objectIds().isEmpty())
    return Velt::InvalidInput;
  const VxDbObjectPointer<VxDbObject> object(path.leafId());
  if (!object)
    return object.status();
  VxParamaValidationCallback validation(options);   // its destructor removes it from the global callbacks
  VxDbAssocVariable::addGlobalCallback(&validation);
  // A value that an expression will determine is not checked in advance.
  if (expression.isEmpty())
    if (const ErrorStatus status = validation.validateValue(value))
      return status;
  VxString message;
  const VxString evaluator;
  ErrorStatus status = Velt::Ok;
  if (!path.subentId().isNull())
  {
    // The index -1 matches no body here, so it does not stand for the creating action as it does
    // for a whole entity.
    if (const VxDbObjectPointer<VxDbAssocActionBody> body(
          vxdbAssocActionBodyOfSubent(object.object(), path.subentId(), action, bodyClass), VxDb::kForWrite);
        body)
      status = body->setValueParam(name, value, expression, evaluator, message, true, valueIndex);
  }
  else if (action != kCreationAction)
    status = Values::setModificationActionValueParam(object.object(), name, value, expression, evaluator, message,
                                                     valueIndex, action, bodyClass);
  else if (Values::getCreationActionBodyOnObject(object.object()).isNull())
    return Velt::NoCreationAction;
  else
    status =
      Values::setCreationActionValueParam(object.object(), name, value, expression, evaluator, message, valueIndex);
  // This is reached even if setting failed, so callers must look at the status first.
  value = validation.value();
  return status;
}
