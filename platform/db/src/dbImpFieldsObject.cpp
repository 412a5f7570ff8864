/*
 * Files an object through a single list of its fields. The four functions differ only in the base
 * call and in the reader or writer they make; listFields then serves both directions.
 */
#include "dbImpFieldsObject.h"

Velt::ErrorStatus VxDbImpFieldsObject::file(Velt::ErrorStatus statusOfBase, std::unique_ptr<VxDbFields> fields)
{
  // If the base class failed, the object's own fields are not touched.
  if (statusOfBase)
    return statusOfBase;
  listFields(*fields);
  return fields->status();
}

Velt::ErrorStatus VxDbImpFieldsObject::dwgOutFields(VxDbDwgFiler* filer)
{
  return file(VxDbImpObject::dwgOutFields(filer), VxDbFields::writer(filer));
}

Velt::ErrorStatus VxDbImpFieldsObject::dwgInFields(VxDbDwgFiler* filer)
{
  return file(VxDbImpObject::dwgInFields(filer), VxDbFields::reader(filer));
}

Velt::ErrorStatus VxDbImpFieldsObject::dxfOutFields(VxDbDxfFiler* filer)
{
  return file(VxDbImpObject::dxfOutFields(filer), VxDbFields::writer(filer));
}

Velt::ErrorStatus VxDbImpFieldsObject::dxfInFields(VxDbDxfFiler* filer)
{
  return file(VxDbImpObject::dxfInFields(filer), VxDbFields::reader(filer));
}
