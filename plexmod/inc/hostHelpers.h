// hostHelpers.h
//
// The short ways to the host that every part of the module uses: its services, texts by number, and the database
// that an implementation object belongs to.
#pragma once

#include "dbServices.h"
#include "vxString.h"

class VxDbDatabase;
class VxDbHeader;
class VxDbImpObject;

// The current host services; null when the host has none at the moment.
VxDbHostApplicationServices* hostAppServices();

// The session's internal services, or null.
VeltInternalServices* hostInternalServices();

// Whether the host has switched off what keeps associated objects in step. Asked once: it holds for the process.
bool associativePersistenceIsOff();

// Empty when the host has no such text.
VxString loadResourceString(int id);

VxDbDatabase* databaseOf(const VxDbImpObject* object);       // null outside a database
VxDbHeader* databaseHeaderOf(const VxDbImpObject* object);   // outside a database that of the working database, or null
VxDbGlobals* globalsOf(const VxDbImpObject* object);         // outside a database those of the host
