// dbAssocPersSubentManagerPE.h
//
// Extension of the classes whose objects keep ids of the naming manager. It collects these ids, and replaces them in a copy by
// those that belong to the copy.
#pragma once

#include "moduleClass.h"
#include "veltStatus.h"
#include "vxArray.h"

class VxDbAssocPersSubentManagerCloner;
class VxDbObject;
class VxDbObjectId;
class VxString;

class QUARNET_API VxDbAssocPersSubentManagerPE : public VxRxObject
{
  QUARNET_CLASS(VxDbAssocPersSubentManagerPE);

public:
  // Appends to both lists.
  virtual Velt::ErrorStatus collectPersSubentNamingData(const VxDbObject* object, VxArray<UInt32>& stepIds,
                                                        VxArray<UInt32>& persSubentIds);
  virtual Velt::ErrorStatus clonePersSubentNamingData(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner);
  // The manager of the object's ids: usually that of its drawing.
  virtual VxDbObjectId getManagerInstance(const VxDbObject* object, bool createIfNotFound, const VxString& key);
};
