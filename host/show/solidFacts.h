// Helpers that all parts of the show use.
#pragma once

#include "solid/db3dSolid.h"

void check(Velt::ErrorStatus status);   // throws if a call has failed, which ends the show
void tell(const wchar_t* what, const VxDb3dSolid& solid);
