// namedManager.h
//
// Objects of which a drawing has one, under a name in its named-objects dictionary.
#pragma once

#include "dbTypes.h"

// Velt::NotFound and a null id if there is none.
Velt::ErrorStatus findNamedManager(VxDbDatabase* database, const wchar_t* key, VxDbObjectId& id);
// Returns a new object of the class. If an undo has removed one before, that is restored, because its numbers are still
// in use elsewhere.
VxDbObjectId makeNamedManager(VxDbDatabase* database, const wchar_t* key, VxRxClass* managerClass);
