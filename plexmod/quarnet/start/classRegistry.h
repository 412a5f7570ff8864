// classRegistry.h
//
// What static initialisation collects for later: the registration functions of the module's classes, run together at the
// first message 1, and the named start-up records, which the module keeps for others and never runs itself. Both lists live
// as long as the process.
#pragma once

#include "rxClass.h"

using ClassInitializer = VxRxClass* (*)();

void addClassObjectInitializer(ClassInitializer initializer);

// Runs the collected functions inside one bracket, on the first call only.
void runClassObjectInitializers();

bool addNamedModuleInitializer(const wchar_t* name, void (*function)());
