// dbPersSubentManager.h
//
// What releases before 30 know of naming: an object that holds the steps of solids' histories. The real manager keeps
// them itself and fills this one only in drawings that are saved for such a release.
#pragma once

#include "dbObject.h"
#include "moduleClass.h"

class VxDbImpPersSubentManager;

class QUARNET_API VxDbPersSubentManager : public VxDbObject
{
  QUARNET_CLASS_WITH_IMP(VxDbPersSubentManager, VxDbObject, VxDbImpPersSubentManager)
public:
  static void createIfItDoesNotExist(VxDbDatabase* database);
  static VxDbObjectId getInstanceFromDatabase(const VxDbDatabase* database);
};
