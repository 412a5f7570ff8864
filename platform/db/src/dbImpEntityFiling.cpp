#include "dbImpEntity.h"

Velt::ErrorStatus VxDbImpEntity::dwgOutFields(VxDbDwgFiler* filer)
{
  return VxDbImpObject::dwgOutFields(filer);
}

Velt::ErrorStatus VxDbImpEntity::dwgInFields(VxDbDwgFiler* filer)
{
  return VxDbImpObject::dwgInFields(filer);
}

Velt::ErrorStatus VxDbImpEntity::dxfOutFields(VxDbDxfFiler* filer)
{
  return VxDbImpObject::dxfOutFields(filer);
}

Velt::ErrorStatus VxDbImpEntity::dxfInFields(VxDbDxfFiler* filer)
{
  return VxDbImpObject::dxfInFields(filer);
}
