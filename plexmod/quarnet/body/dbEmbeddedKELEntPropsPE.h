// dbEmbeddedKELEntPropsPE.h
//
// For whoever keeps an entity with a body within another object's data: tells the entity so, and its body stays with it
// instead of moving to a record of its own. One extension serves all classes that hold bodies.
#pragma once

#include "moduleClass.h"

class VxDbObject;

class QUARNET_API VxDbEmbeddedKELEntPropsPE : public VxRxObject
{
  QUARNET_CLASS(VxDbEmbeddedKELEntPropsPE);
  virtual void setIsEmbeddedEnt(VxDbObject* object, bool embedded);   // other objects are left alone
};
