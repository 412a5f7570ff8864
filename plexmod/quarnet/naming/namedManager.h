// namedManager.h
//
// Objects of which a drawing has one, under a name in its named-objects dictionary.
#pragma once

#include "dbTypes.h"

// Null when there is none. A failure other than that is told.
Velt::ErrorStatus findNamedManager(VxDbDatabase* database, const wchar_t* key, VxDbObjectId& id);
// A new one of the class, or the one that an undo has removed: its numbers are still in use elsewhere.
VxDbObjectId makeNamedManager(VxDbDatabase* database, const wchar_t* key, VxRxClass* managerClass);
