// What every new drawing has.

#include "dbDatabase.h"

void VxDbDatabase::buildDefaults() {}
