// actionMaking.h
//
// How the factory makes an action, whatever its kind.
#pragma once

#include "assocActionBody.h"
#include "dbOpen.h"

// An action with a body of the class, beside the object. `fill` gives the body what it works with; an action that cannot
// get it would fail for ever, so it goes again.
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
