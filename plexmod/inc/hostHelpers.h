// hostHelpers.h
//
// Functions by which all parts of the module reach the host: its services and settings, texts by number, and the
// database that an implementation object belongs to.
#pragma once

#include "dbServices.h"
#include "vxString.h"
#include "vxText.h"

#include <optional>

class VxDbDatabase;
class VxDbHeader;
class VxDbImpObject;
class VxDbObjectId;

// The current host services; null when the host has none at the moment.
VxDbHostApplicationServices* hostAppServices();

// The session's internal services, or null.
VeltInternalServices* hostInternalServices();

// The drawing that the user works in, or null.
VxDbDatabase* workingDatabase();

// True if the host has switched associative persistence off. This is read once, because it does not change while the
// process lives.
bool associativePersistenceIsOff();

// A 16-bit setting of the host; none when it cannot be read.
std::optional<Int16> hostSetting(const wchar_t* name);

// Empty when the host has no such text.
VxString loadResourceString(int id);

// Prints the host's text with this number, with the values inserted.
template<class... Values>
void printText(int id, const Values&... values)
{
  aprintf(loadResourceString(id).c_str(), values...);
}

// Like printText, but inserts the host's text number `label` in front of the other values.
template<class... Values>
void printLabelled(int id, int label, const Values&... values)
{
  printText(id, loadResourceString(label), values...);
}

// True if the host wants messages to be shown to the user.
bool messagesShown();

// Prints the host's text if messages are to be shown to the user.
template<class... Values>
void showMessage(int id, const Values&... values)
{
  if (messagesShown())
    printText(id, values...);
}

// Returns Ok after a success, and OutOfMemory after a lack of memory. For any other failure, returns the one that callers expect.
constexpr Velt::ErrorStatus failureAs(Velt::ErrorStatus expected, Velt::ErrorStatus status)
{
  return status && status != Velt::OutOfMemory ? expected : status;
}

// Whether the object is of the class or one derived from it, without opening it. The class need not exist.
bool isObjectOfClass(const VxDbObjectId& id, const wchar_t* className);

VxDbDatabase* databaseOf(const VxDbImpObject* object);             // null outside a database
VxDbDatabase* ownOrWorkingDatabase(const VxDbImpObject* object);   // the working database if the object is in none
VxDbHeader* databaseHeaderOf(const VxDbImpObject* object);         // header of ownOrWorkingDatabase, or null
VxDbGlobals* globalsOf(const VxDbImpObject* object);               // those of the host if the object is in no database
