// actionMaking.h
//
// Creation of an action of any class.
#pragma once

#include "assocActionBody.h"
#include "dbOpen.h"

// Creates an action with a body of the class, in the network of the block that contains the object. `fill` sets the inputs of the
// body. If it fails, the action is erased, because it could never be evaluated.
template<class Body, class Fill>
Velt::ErrorStatus makeAction(const VxDbObjectId& governing, VxDbObjectId& actionId, const Fill& fill)
{
  VxDbObjectId bodyId;
  Velt::ErrorStatus status =
    VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(Body::desc(), governing, actionId, bodyId);
  if (status)
    return status;
  {
    const VxDbObjectPointer<Body> body(bodyId, VxDb::kForWrite);
    status = body ? fill(*body->imp()) : body.status();
  }
  if (!status)
    return Velt::Ok;
  if (const VxDbObjectPointer<VxDbAssocAction> action(actionId, VxDb::kForWrite); action)
    action->erase();
  actionId.setNull();
  return status;
}
