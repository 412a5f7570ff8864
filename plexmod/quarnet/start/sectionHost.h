// sectionHost.h
//
// Implements the database's interface for sections by calling the section manager of the drawing.
#pragma once

#include "dbAdaptors.h"

IVxDbSectionHost& sectionHost();
