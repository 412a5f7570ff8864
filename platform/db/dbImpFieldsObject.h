// dbImpFieldsObject.h
//
// An object that files itself by one list of fields (dbFields.h). A derived class lists its parent's fields first.
#pragma once

#include "dbFields.h"
#include "dbImpObject.h"

class VxDbImpFieldsObject : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;

protected:
  virtual void listFields(VxDbFields& fields) = 0;

private:
  Velt::ErrorStatus file(Velt::ErrorStatus statusOfBase, std::unique_ptr<VxDbFields> fields);
};
