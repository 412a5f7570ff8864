// dbPersSubentManager.h
//
// The object in which releases before 30 keep the steps of solids' histories. Now VxDbAssocPersSubentManager keeps them
// itself, and fills this object only in drawings that are saved for such a release.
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
