// dbAssocPersSubentManagerPE.h
//
// What the naming manager asks of the classes whose objects hold ids of its own: which they are, and, of a copy, to take
// those of the copy instead.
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
