// extensions.h
//
// What this library attaches to its own classes when they are registered.
#pragma once

class VxRxMemberCollectionBuilder;

void vxdbAttachHyperlinks();
void vxdbMakeEntityMembers(VxRxMemberCollectionBuilder& builder, void*);
void vxdbMakeSplineMembers(VxRxMemberCollectionBuilder& builder, void*);
