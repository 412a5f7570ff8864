// surfaceKinds.h
//
// What surfaces are called: by their class, lofted ones by their kind, others by the action that made them.
#pragma once

#include "veltStatus.h"

class VxDbObjectId;
class VxDbSurface;
class VxRxMemberCollectionBuilder;
class VxString;

void overruleSurfaceNames(VxRxMemberCollectionBuilder& builder);

// The action that made it; null also while that is suppressed, for then the surface is one of its own.
VxDbObjectId activeMakerOf(const VxDbSurface& surface);

// How it was made, in a word; empty for a plain surface.
Velt::ErrorStatus surfaceTypeName(const VxDbSurface& surface, VxString& name);
int numberOfMaker(const VxDbObjectId& action);   // 0 for an action that makes surfaces of a class of their own

// The number of the text that tells lofts apart by what guides them; 0 for none that has one.
int textOfLoft(int sectionCount, int guideCount, bool hasPath);
