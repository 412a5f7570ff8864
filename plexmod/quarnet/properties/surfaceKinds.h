// surfaceKinds.h
//
// The names under which surfaces are shown. A name depends on the class, for lofted surfaces on the type of the loft,
// and for all others on the action that has made the surface.
#pragma once

#include "veltStatus.h"

class VxDbObjectId;
class VxDbSurface;
class VxRxMemberCollectionBuilder;
class VxString;

void overruleSurfaceNames(VxRxMemberCollectionBuilder& builder);

// Returns the body of the action that has made the surface. Null also if that action is suppressed, because the surface is
// then independent.
VxDbObjectId activeCreationActionBody(const VxDbSurface& surface);

// Returns a short text that says how the surface was made. Empty for a plain surface.
Velt::ErrorStatus surfaceTypeName(const VxDbSurface& surface, VxString& name);
// Returns a number that tells other programs the kind of the action, or 0 if its surfaces have a class of their own.
int creationActionTypeOf(const VxDbObjectId& actionBody);

// Returns the number of the text that names a loft by what it follows: only its sections, a path or guide curves. 0 if
// there is no such text.
int textIdOfLoft(int sectionCount, int guideCount, bool hasPath);
