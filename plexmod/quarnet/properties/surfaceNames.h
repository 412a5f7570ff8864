// surfaceNames.h
//
// What surfaces are called: lofted ones by their kind, others by the action that made them, where that is worth a name.
#pragma once

class VxRxMemberCollectionBuilder;

void overruleSurfaceNames(VxRxMemberCollectionBuilder& builder);
