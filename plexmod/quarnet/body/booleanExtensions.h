// booleanExtensions.h
//
// Protocol extensions that combine, cut, imprint and test any two entities with a body. Callers need not know the
// classes of the entities: they query an entity for the extension and call its operation. Other modules call the
// operations by their place in the virtual table, so the order must not change.
#pragma once

#include "moduleClass.h"
#include "veltStatus.h"
#include "vxArray.h"

class VxDbEntity;
class VxDbSurface;
class VxGePlane;

class QUARNET_API VxDbInterferencePE : public VxRxObject
{
  QUARNET_CLASS(VxDbInterferencePE);
  virtual Velt::ErrorStatus createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first,
                                                      VxDbEntity* second, unsigned int flags) = 0;
};

class QUARNET_API VxDbUnionPE : public VxRxObject
{
  QUARNET_CLASS(VxDbUnionPE);
  virtual Velt::ErrorStatus unite(VxDbEntity* first, VxDbEntity* second, VxDbEntity*& newEntity) = 0;
};

class QUARNET_API VxDbSubtractPE : public VxRxObject
{
  QUARNET_CLASS(VxDbSubtractPE);
  virtual Velt::ErrorStatus subtract(VxDbEntity* entity, VxDbEntity* tool, VxDbEntity*& newEntity) = 0;
};

class QUARNET_API VxDbIntersectPE : public VxRxObject
{
  QUARNET_CLASS(VxDbIntersectPE);
  virtual Velt::ErrorStatus intersect(VxDbEntity* first, VxDbEntity* second, VxArray<VxDbEntity*>& results) = 0;
};

class QUARNET_API VxDbImprintPE : public VxRxObject
{
  QUARNET_CLASS(VxDbImprintPE);
  virtual Velt::ErrorStatus imprint(VxDbEntity* entity, const VxDbEntity* imprinting) = 0;
};

class QUARNET_API VxDbSlicePE : public VxRxObject
{
  QUARNET_CLASS(VxDbSlicePE);
  virtual Velt::ErrorStatus sliceByPlane(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results,
                                         VxDbEntity*& otherPart) = 0;
  virtual Velt::ErrorStatus sliceBySurface(VxDbEntity* entity, const VxDbSurface* cuttingSurface,
                                           VxArray<VxDbEntity*>& results, VxDbEntity*& otherPart) = 0;
};

class QUARNET_API VxDbSectionPE : public VxRxObject
{
  QUARNET_CLASS(VxDbSectionPE);
  virtual Velt::ErrorStatus section(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results) = 0;
};
