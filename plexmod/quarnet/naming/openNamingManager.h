// openNamingManager.h
#pragma once

#include "dbAssocPersSubentManager.h"
#include "dbOpen.h"

// The manager of a drawing's names, open for as long as this lives. One is made where the drawing has none yet.
class OpenNamingManager : public VxDbObjectPointer<VxDbAssocPersSubentManager>
{
public:
  explicit OpenNamingManager(VxDbDatabase* drawing, VxDb::OpenMode mode = VxDb::kForWrite)
    : VxDbObjectPointer(VxDbAssocPersSubentManager::getInstanceFromDatabase(drawing, true), mode)
  {}
};
