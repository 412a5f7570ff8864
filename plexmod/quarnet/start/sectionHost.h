// sectionHost.h
//
// Answers the database's questions about sections by calling the section manager of the drawing.
#pragma once

#include "dbAdaptors.h"

IVxDbSectionHost& sectionHost();
