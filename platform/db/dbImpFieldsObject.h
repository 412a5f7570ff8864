// dbImpFieldsObject.h
//
// Objects that file themselves by one list of fields (dbFields.h). A derived class lists its parent's fields first.
#pragma once

#include "dbFields.h"
#include "dbImpObject.h"

// Files the fields that listFields lists, after those that Base files itself.
template<class Base>
class VxDbFiledByList : public Base
{
public:
  using Base::Base;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    return file(Base::dwgOutFields(filer), VxDbFields::writer(filer));
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    return file(Base::dwgInFields(filer), VxDbFields::reader(filer));
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    return file(Base::dxfOutFields(filer), VxDbFields::writer(filer));
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    return file(Base::dxfInFields(filer), VxDbFields::reader(filer));
  }

  // Must be called before every change of a field.
  virtual void beginChange() { this->assertWriteEnabled(); }
  template<class T, class Value>
  Velt::ErrorStatus change(T& field, const Value& value)
  {
    beginChange();
    field = value;
    return Velt::Ok;
  }

protected:
  virtual void listFields(VxDbFields& fields) = 0;

private:
  Velt::ErrorStatus file(Velt::ErrorStatus statusOfBase, std::unique_ptr<VxDbFields> fields)
  {
    if (statusOfBase)
      return statusOfBase;
    listFields(*fields);
    return fields->status();
  }
};

using VxDbImpFieldsObject = VxDbFiledByList<VxDbImpObject>;
