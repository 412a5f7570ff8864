// openNamingManager.h
#pragma once

#include "dbAssocPersSubentManager.h"
#include "dbOpen.h"

// Opens the naming manager of a drawing during its own lifetime. Creates the manager if the drawing has none.
class OpenNamingManager : public VxDbObjectPointer<VxDbAssocPersSubentManager>
{
public:
  explicit OpenNamingManager(VxDbDatabase* drawing, VxDb::OpenMode mode = VxDb::kForWrite)
    : VxDbObjectPointer(VxDbAssocPersSubentManager::getInstanceFromDatabase(drawing, true), mode)
  {}
};
