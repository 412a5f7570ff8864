#pragma once

#include "solid/db3dSolid.h"

void tell(const wchar_t* what, const VxDb3dSolid& solid);   // prints volume, area and centre
