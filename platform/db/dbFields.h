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
// them in this order under their codes. If a value is missing there, the object keeps its own, but a missing required
// value is an error (Velt::MissingGroup). Required values may come in any order, except in lists and next to values
// that take several groups (colours, matrices). The code also says what kind of reference an id is.
//
// Filers that collect ids ignore all other fields. Code that depends on the filer's purpose asks filerType().
#pragma once

#include "dbColor.h"
#include "dbDxf.h"
#include "dbFiler.h"

#include <memory>
#include <type_traits>
#include <utility>

class VxDbFields
{
public:
  static std::unique_ptr<VxDbFields> writer(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> writer(VxDbDxfFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDxfFiler* filer);
  // Returns a reader for data whose groups come in any order. It sets only the field whose code is that of the given
  // group, which the caller has read from the filer. Not for lists.
  static std::unique_ptr<VxDbFields> readerOfGroup(VxDbDxfFiler* filer, const resbuf& group);

  virtual ~VxDbFields();
  VxDbFields(const VxDbFields&) = delete;
  VxDbFields& operator=(const VxDbFields&) = delete;

  bool isReading() const { return m_reading; }
  virtual Velt::ErrorStatus status() const = 0;   // the first error of the filer
  virtual VxDb::FilerType filerType() const = 0;
  int dwgVersion() const;   // the release that the data is written for, or was written by; the current one if unknown
  virtual void refuse(Velt::ErrorStatus status) = 0;   // puts the filer in error
  // The underlying filer, for parts that file themselves and for data that depend on the release. One of the two is
  // null. In tagged data, a group that announces such a part stands right before it.
  virtual VxDbDwgFiler* dwgFiler() const { return nullptr; }
  virtual VxDbDxfFiler* dxfFiler() const { return nullptr; }

  // Begins the fields of a class. False if tagged data have no section for the class: then its fields keep their
  // values, and a required one is an error.
  virtual bool beginClass(const wchar_t*) { return true; }

  virtual void value(int code, bool& value) = 0;
  virtual void value(int code, double& value) = 0;
  virtual void value(int code, VxGePoint2d& value) = 0;
  virtual void value(int code, VxGePoint3d& value) = 0;
  virtual void value(int code, VxGeVector3d& value) = 0;
  virtual void value(int code, VxString& value) = 0;
  virtual void value(int code, VxDbObjectId& value) = 0;
  virtual void value(int code, VxCmColor& value) = 0;   // the code is 62, or 62 plus an offset
  virtual void value(int code, VxGeMatrix3d& value);    // 16 numbers under one code, row by row
  void trueColor(int code, VxCmColor& value);           // like value(), but binary data have only the 32-bit colour
  template<class T, class = std::enable_if_t<std::is_integral_v<T>>>
  void value(int code, T& value)
  {
    Int64 number = static_cast<Int64>(value);
    integer(code, number, sizeof(T), std::is_signed_v<T>);
    if (m_reading)   // while writing, other threads may read the value
      value = static_cast<T>(number);
  }

  // Files the value as a Number, whatever type the object uses.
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

  // Files the version of the fields that follow, and returns it; while reading, this is the version of the data. If a field was added
  // in a later version, list it only if the returned version has it. Data of a later version than `known` are refused with
  // Velt::UnknownVersion.
  template<class T>
  T version(int code, T known)
  {
    T found = known;
    value(code, found);
    if (found > known)
      refuse(Velt::UnknownVersion);
    return found;
  }
  // The same for a version and its revision. They must be present, but later ones are not refused.
  std::pair<UInt32, UInt32> versions(int code, UInt32 version, int revisionCode, UInt32 revision);

  // Only for tagged data: files a fixed text that opens or closes a part.
  virtual void marker(int, const wchar_t*) {}

  // Files an enumeration as a Number. If a reader finds none of the known values, the object keeps its own.
  template<class Number = Int16, class Enum>
  void enumeration(int code, Enum& value, std::initializer_list<Enum> known)
  {
    Number number = static_cast<Number>(value);
    this->value(code, number);
    for (const Enum one : known)
      if (m_reading && static_cast<Number>(one) == number)
        value = one;
  }

  // Files a list of items; `itemFields` files one item. A reader stops at the end of the data, even if the stored count
  // is larger.
  template<class T, class ItemFields>
  void list(int countCode, VxArray<T>& items, const ItemFields& itemFields)
  {
    constexpr Int32 kMissing = -1;
    Int32 count = m_reading ? kMissing : items.length();
    value(countCode, count);
    if ((count == kMissing && !dwgFiler()) || status() != Velt::Ok)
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
  virtual void integer(int code, Int64& value, size_t size, bool isSigned) = 0;   // files an integer of `size` bytes

  bool isInList() const { return m_listDepth > 0; }
  bool isRequired() const { return m_requiredDepth > 0; }

private:
  bool m_reading = false;
  int m_listDepth = 0;
  int m_requiredDepth = 0;
};
