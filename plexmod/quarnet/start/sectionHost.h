// sectionHost.h
//
// What the database asks of sections, answered by the drawing's section manager.
#pragma once

#include "dbAdaptors.h"

IVxDbSectionHost& sectionHost();
