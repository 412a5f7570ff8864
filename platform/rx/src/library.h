// Opening shared objects. All are opened in the same way: their functions are bound at the first call, other libraries
// can use their symbols, and they are never unloaded.
#pragma once

#include <dlfcn.h>
#include <string>

// A name without a folder is looked for beside this library, then by the system's rules. Null on failure, with the
// reason on the output.
void* openLibrary(const std::string& file);
