// check.h
//
// Ends the client if a call has failed. The host program prints where, and the text of the status.
//
//   check(solid->createBox(40, 30, 20));
#pragma once

#include "veltStatus.h"

void check(Velt::ErrorStatus status, const char* file = __builtin_FILE(), int line = __builtin_LINE());
