// What the parts of the show share.
#pragma once

#include "solid/db3dSolid.h"

void check(Velt::ErrorStatus status);   // a failure ends the show
void tell(const wchar_t* what, const VxDb3dSolid& solid);
