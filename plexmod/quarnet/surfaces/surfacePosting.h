// surfacePosting.h
//
// Functions for creators that add a surface to the drawing: they post the surface, and evaluate the action that keeps it up to
// date. The actions come from assoc/dbAssocSurfaceActionFactory.h.
#pragma once

#include "dbEntity.h"

#include <memory>

class VxDb3dProfileData;

// Puts a new entity into the current space of the working drawing and closes it. One that cannot be posted is deleted,
// and the id is null.
Velt::ErrorStatus postToDatabaseAndClose(std::unique_ptr<VxDbEntity> entity, VxDbObjectId& id);

// Does nothing when the factory has made no action.
void evaluateNewAction(const VxDbObjectId& action);

// For creators that do not keep a surface if the requested action could not be created: evaluates the action or, after a failure of
// the factory, erases the surface and clears its id. Returns the factory's status.
Velt::ErrorStatus evaluateOrErase(Velt::ErrorStatus factoryStatus, const VxDbObjectId& action, VxDbObjectId& surface);

// True if the profile comes from an entity of a drawing, or from parts of one, so that an action can follow it.
bool isReferenced(const VxDb3dProfileData* profile);
