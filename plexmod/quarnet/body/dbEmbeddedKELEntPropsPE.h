// dbEmbeddedKELEntPropsPE.h
//
// Tells an entity with a body that it is kept within the data of another object. Its body is then saved with it,
// instead of in a record of its own. One extension serves all classes that hold bodies.
#pragma once

#include "moduleClass.h"

class VxDbObject;

class QUARNET_API VxDbEmbeddedKELEntPropsPE : public VxRxObject
{
  QUARNET_CLASS(VxDbEmbeddedKELEntPropsPE);
  virtual void setIsEmbeddedEnt(VxDbObject* object, bool embedded);   // does nothing for objects that hold no body
};
