// dbFields.h
//
// An object's data as one list of fields, which serves writing and reading, binary and tagged. A class goes through
// its fields once, in a function that gets a VxDbFields and hands it each of them by reference with a group code:
// a writer takes the value, a reader replaces it.
//
// Binary data has the fields in this order, without codes. Tagged data has them in this order under their codes; a
// single value that is missing there leaves what the object has. The code also says what kind of reference an id is.
#pragma once

#include "dbColor.h"
#include "dbDxf.h"
#include "dbFiler.h"

#include <memory>

class VxDbFields
{
public:
  static std::unique_ptr<VxDbFields> writer(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDwgFiler* filer);
  static std::unique_ptr<VxDbFields> writer(VxDbDxfFiler* filer);
  static std::unique_ptr<VxDbFields> reader(VxDbDxfFiler* filer);

  virtual ~VxDbFields();
  VxDbFields(const VxDbFields&) = delete;
  VxDbFields& operator=(const VxDbFields&) = delete;

  bool isReading() const { return m_reading; }
  virtual Velt::ErrorStatus status() const = 0;      // of the filer: the first error sticks
  virtual bool isForUndo() const { return false; }   // what is erased may come back

  // The fields that follow are this class's. Tagged data without such a section leaves them all as they are.
  virtual void beginClass(const wchar_t*) {}

  virtual void value(int code, bool& value) = 0;
  virtual void value(int code, Int16& value) = 0;
  virtual void value(int code, Int32& value) = 0;
  virtual void value(int code, double& value) = 0;
  virtual void value(int code, VxGePoint2d& value) = 0;
  virtual void value(int code, VxGePoint3d& value) = 0;
  virtual void value(int code, VxGeVector3d& value) = 0;
  virtual void value(int code, VxString& value) = 0;
  virtual void value(int code, VxDbObjectId& value) = 0;
  virtual void value(int code, VxCmColor& value) = 0;   // 62, or moved up from there
  void value(int code, UInt32& value);

  // The version of the fields that follow. Data of a later one is refused with Velt::UnknownVersion.
  void version(int code, Int32 known);
  virtual void refuse(Velt::ErrorStatus status) = 0;   // puts the filer in error

  // A number that is none of the known values leaves what the object has.
  template<class Enum>
  void enumeration(int code, Enum& value, std::initializer_list<Enum> known)
  {
    Int16 number = static_cast<Int16>(value);
    this->value(code, number);
    for (const Enum one : known)
      if (static_cast<Int16>(one) == number)
        value = one;
  }

  // Items of any kind, with a function that goes through the fields of one. A reader stops where the data ends,
  // whatever number of items it claims.
  template<class T, class ItemFields>
  void list(int countCode, VxArray<T>& items, const ItemFields& itemFields)
  {
    Int32 count = items.length();
    value(countCode, count);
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
      T item{};
      itemFields(item);
      if (status() == Velt::Ok)
        items.append(item);
    }
    --m_listDepth;
  }
  template<class T>
  void list(int countCode, int code, VxArray<T>& items)
  {
    list(countCode, items, [&](T& item) { value(code, item); });
  }

  // Objects that are owned or listed by id. Null ids are not taken in; erased objects only leave the undo log.
  void objects(int countCode, int code, VxArray<VxDbObjectId>& ids);

protected:
  explicit VxDbFields(bool reading) : m_reading(reading) {}
  bool isInList() const { return m_listDepth > 0; }

private:
  bool m_reading = false;
  int m_listDepth = 0;
};
