// surfacePosting.h
//
// What all creators that leave a surface in the drawing share: the surface is posted, and the action that keeps it up to
// date is evaluated at once. The actions come from assoc/dbAssocSurfaceActionFactory.h.
#pragma once

#include "dbEntity.h"

#include <memory>

class VxDb3dProfileData;

// Puts a new entity into the current space of the working drawing and closes it. One that cannot be posted is deleted,
// and the id is null.
Velt::ErrorStatus postToDatabaseAndClose(std::unique_ptr<VxDbEntity> entity, VxDbObjectId& id);

// Does nothing when the factory has made no action.
void evaluateNewAction(const VxDbObjectId& action);

// For creators that leave no surface behind without the action that was asked for: evaluates the action, or, after a
// failure of the factory, erases the surface and clears its id. Returns the factory's status.
Velt::ErrorStatus evaluateOrErase(Velt::ErrorStatus factoryStatus, const VxDbObjectId& action, VxDbObjectId& surface);

// Whether the profile comes from an entity of a drawing, or from parts of one, so that an action can follow it.
bool isReferenced(const VxDb3dProfileData* profile);
