// Builder of VxRxObject's members.
#pragma once

#include "rxClass.h"

void makeObjectMembers(VxRxMemberCollectionBuilder& builder, void*);
