// classRegistry.h
//
// Two lists that are filled during static initialisation and kept as long as the process lives. The first holds the functions that
// register the module's classes; all of them run when the host first initialises the module. The second holds named initialisers,
// which the module stores but never runs.
#pragma once

#include "rxClass.h"

using ClassInitializer = VxRxClass* (*)();

void addClassObjectInitializer(ClassInitializer initializer);

// Runs the collected functions, which registers all classes at once. Does nothing when called again.
void runClassObjectInitializers();

bool addNamedModuleInitializer(const wchar_t* name, void (*function)());
