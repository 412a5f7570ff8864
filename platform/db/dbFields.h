// dbFields.h
//
// An object's data as one list of fields, which serves writing and reading, binary and tagged. A class goes through
// its fields once, in a function that gets a VxDbFields and hands it each of them by reference with a group code:
// a writer takes the value, a reader replaces it.
//
//     void ImpBox::listFields(VxDbFields& fields)
//     {
//       ImpPart::listFields(fields);   // of the parent class first
//       fields.beginClass(L"VxDbBox");
//       fields.version(90, 1);
//       fields.required(40, m_length);
//       fields.required(41, m_width);
//     }
//
// Binary data has the fields in this order, without codes; an integer takes as many bytes as its type. Tagged data has
// them in this order under their codes. There a value that is missing leaves what the object has, a required one is an
// error (Velt::MissingGroup). Required ones may also come in another order, except in lists and around what takes
// several groups (colours, matrices). The code also says what kind of reference an id is.
//
// Filers that collect ids take the ids alone. What else depends on the filer's purpose asks filerType().
#pragma once

#include "dbColor.h"
#include "dbDxf.h"
#include "dbFiler.h"

#include <memory>
#include <type_traits>

class VxDbFields
{
public:
  static std::unique_ptr<VxDbFields> writer(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> writer(VxDbDxfFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDxfFiler* filer);
  // For data whose groups come in any order. The caller has taken this group from the filer: the field of its code gets
  // the value, all others keep theirs. Not for lists.
  static std::unique_ptr<VxDbFields> readerOfGroup(VxDbDxfFiler* filer, const resbuf& group);

  virtual ~VxDbFields();
  VxDbFields(const VxDbFields&) = delete;
  VxDbFields& operator=(const VxDbFields&) = delete;

  bool isReading() const { return m_reading; }
  virtual Velt::ErrorStatus status() const = 0;   // of the filer: the first error sticks
  virtual VxDb::FilerType filerType() const = 0;
  int dwgVersion() const;   // the release that the data is written for, or was written by; the current one if unknown
  virtual void refuse(Velt::ErrorStatus status) = 0;   // puts the filer in error
  // For parts that file themselves, and for what depends on the release; one of the two is null. Tagged data has such a
  // part in its place behind the group that announces it.
  virtual VxDbDwgFiler* dwgFiler() const { return nullptr; }
  virtual VxDbDxfFiler* dxfFiler() const { return nullptr; }

  // The fields that follow are this class's. Tagged data without such a section leaves them all as they are, and answers
  // false.
  virtual bool beginClass(const wchar_t*) { return true; }

  virtual void value(int code, bool& value) = 0;
  virtual void value(int code, double& value) = 0;
  virtual void value(int code, VxGePoint2d& value) = 0;
  virtual void value(int code, VxGePoint3d& value) = 0;
  virtual void value(int code, VxGeVector3d& value) = 0;
  virtual void value(int code, VxString& value) = 0;
  virtual void value(int code, VxDbObjectId& value) = 0;
  virtual void value(int code, VxCmColor& value) = 0;   // 62, or moved up from there
  virtual void value(int code, VxGeMatrix3d& value);    // 16 numbers under one code, row by row
  void trueColor(int code, VxCmColor& value);           // the same, but binary data has the 32-bit value alone
  template<class T, class = std::enable_if_t<std::is_integral_v<T>>>
  void value(int code, T& value)
  {
    Int64 number = static_cast<Int64>(value);
    integer(code, number, sizeof(T), std::is_signed_v<T>);
    if (m_reading)   // what is written may be read by others meanwhile
      value = static_cast<T>(number);
  }

  // With as many bytes as a Number has, whatever type the object uses.
  template<class Number, class T>
  void valueAs(int code, T& value)
  {
    Number number = static_cast<Number>(value);
    this->value(code, number);
    if (m_reading)
      value = static_cast<T>(number);
  }

  template<class T>
  void required(int code, T& value)
  {
    ++m_requiredDepth;
    this->value(code, value);
    --m_requiredDepth;
  }

  // The version of the fields that follow. Data of a later one is refused with Velt::UnknownVersion.
  template<class T>
  void version(int code, T known)
  {
    T found = known;
    value(code, found);
    if (found > known)
      refuse(Velt::UnknownVersion);
  }
  // Two version numbers in front of the fields. They must be present, but no reader uses them.
  void versions(int code, UInt32 version, int revisionCode, UInt32 revision);

  // Tagged data alone: a fixed text that opens or closes a part.
  virtual void marker(int, const wchar_t*) {}

  // Filed as a Number. One that is none of the known values leaves what the object has.
  template<class Number = Int16, class Enum>
  void enumeration(int code, Enum& value, std::initializer_list<Enum> known)
  {
    Number number = static_cast<Number>(value);
    this->value(code, number);
    for (const Enum one : known)
      if (m_reading && static_cast<Number>(one) == number)
        value = one;
  }

  // Items of any kind, with a function that goes through the fields of one. A reader stops where the data ends,
  // whatever number of items it claims.
  template<class T, class ItemFields>
  void list(int countCode, VxArray<T>& items, const ItemFields& itemFields)
  {
    constexpr Int32 missing = -1;
    Int32 count = m_reading ? missing : items.length();
    value(countCode, count);
    if ((count == missing && !dwgFiler()) || status() != Velt::Ok)
      return;
    if (count < 0)
      return refuse(Velt::BadRecord);
    if (m_reading)
      items.removeAll();
    ++m_listDepth;
    for (Int32 i = 0; i < count && status() == Velt::Ok; ++i)
    {
      if (!m_reading)
      {
        itemFields(items[i]);
        continue;
      }
      T item = T();
      itemFields(item);
      if (status() == Velt::Ok)
        items.append(std::move(item));
    }
    --m_listDepth;
  }
  template<class T>
  void list(int countCode, int code, VxArray<T>& items)
  {
    list(countCode, items, [&](T& item) { value(code, item); });
  }
  template<class T>
  void requiredList(int countCode, int code, VxArray<T>& items)
  {
    ++m_requiredDepth;
    list(countCode, code, items);
    --m_requiredDepth;
  }

  // Objects that are owned or listed by id. Readers leave out null ids. Writers leave out erased objects, except in undo records.
  void objects(int countCode, int code, VxArray<VxDbObjectId>& ids);

protected:
  explicit VxDbFields(bool reading) : m_reading(reading) {}
  virtual void integer(int code, Int64& value, size_t size, bool isSigned) = 0;   // of that many bytes

  bool isInList() const { return m_listDepth > 0; }
  bool isRequired() const { return m_requiredDepth > 0; }

private:
  bool m_reading = false;
  int m_listDepth = 0;
  int m_requiredDepth = 0;
};
