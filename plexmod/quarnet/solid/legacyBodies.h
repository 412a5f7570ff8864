// legacyBodies.h
//
// Bodies of drawings that releases without persistent names have written.
#pragma once

#include "dbTypes.h"

// Names the bodies of surfaces and solids that are built from profiles, in a drawing that was just read.
Velt::ErrorStatus insureLegacyBodiesHaveNamingData(VxDbDatabase* drawing);
