// Opening shared objects. Everything is opened the same way: functions are bound at their first call, others may
// call what it defines, and it stays in the process for good.
#pragma once

#include <dlfcn.h>
#include <string>

// A name without a folder is looked for beside this library, then by the system's rules. Null on failure, with the
// reason on the output.
void* openLibrary(const std::string& file);
