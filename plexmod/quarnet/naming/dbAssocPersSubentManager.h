// dbAssocPersSubentManager.h
//
// Names by which faces, edges and vertices are found again after their body was rebuilt. A drawing's names are kept by its
// manager. No drawing has a manager yet, and every question is answered accordingly.
#pragma once

#include "veltStatus.h"
#include "vxArray.h"

class VxDbDatabase;
class VxDbEntity;
class VxDbObject;

class VxDbAssocPersSubentManager
{
public:
  // Every part of the entity's body gets the names that it must have.
  static Velt::ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase*, VxDbEntity*, bool)
  {
    return Velt::NotApplicable;
  }
  // The number of the step that made the object; 0 when it has none.
  static UInt32 getStepIdForObject(VxDbObject*, bool, bool) { return 0; }
  // The names given by these steps, as they are after a mirroring. False without a manager.
  static bool mirrorStepIds(VxDbDatabase*, const VxArray<UInt32>&) { return false; }
};
