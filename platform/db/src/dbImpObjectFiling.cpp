#include "dbImpObject.h"

Velt::ErrorStatus VxDbImpObject::dwgOutFields(VxDbDwgFiler*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::dwgInFields(VxDbDwgFiler*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::dxfOutFields(VxDbDxfFiler*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::dxfInFields(VxDbDxfFiler*)
{
  return Velt::NotApplicable;
}

VxDbObject* VxDbImpObject::clone()
{
  return nullptr;
}

Velt::ErrorStatus VxDbImpObject::copyFrom(const VxRxObject*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::deepClone(VxDbObject*, VxDbObject*& clone, VxDbIdMapping&, bool)
{
  clone = nullptr;
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::subSwapIdWith(const VxDbObjectId&, bool, bool)
{
  return Velt::NotApplicable;
}
