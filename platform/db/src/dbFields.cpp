/*
 * Gives database objects one set of field calls that serves both reading and writing, over binary
 * and text filers. An object names its fields by group code, and the factory functions at the end
 * choose the private class that carries the values across. The binary classes go by position, so
 * there the order of the calls is the format. The text reader matches group codes instead, keeps
 * the groups it had to pass over, and remembers whether the data of the current class are present.
 * Errors live in the filer, where status() looks them up and refuse() puts them.
 */
#include "dbFields.h"

#include "vxText.h"

#include <algorithm>
#include <vector>

VxDbFields::~VxDbFields() = default;

// Falls back to the current version if the filer reports an error. Without a binary filer there
// must be a text filer, because dxfFiler() is then used unchecked.
int VxDbFields::dwgVersion() const
{
  VxDb::VxDbDwgVersion version = VxDb::kCurrentDwgVersion;
  int maintenance = 0;
  const bool isUnknown =
    dwgFiler() ? dwgFiler()->dwgVersion(version, maintenance) : dxfFiler()->dwgVersion(version, maintenance);
  return isUnknown ? VxDb::kCurrentDwgVersion : version;
}

// Passes the sixteen numbers row by row under one group code, so element (1, 2) is the seventh.
// DxfReader overrides this, but has to keep the same order.
void VxDbFields::value(int code, VxGeMatrix3d& value)
{
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      this->value(code, value(row, column));
}

// Only binary filers have a separate form for true colors. Text goes through the ordinary color
// field.
void VxDbFields::trueColor(int code, VxCmColor& value)
{
  if (!dwgFiler())
    this->value(code, value);
  else if (m_reading)
    value.dwgInAsTrueColor(dwgFiler());
  else
    value.dwgOutAsTrueColor(dwgFiler());
}

// The parameters are copies, so the caller gets the versions only through the returned pair.
std::pair<UInt32, UInt32> VxDbFields::versions(int code, UInt32 version, int revisionCode, UInt32 revision)
{
  required(code, version);
  required(revisionCode, revision);
  return {version, revision};
}

// Writing leaves out erased ids, except for undo, which has to bring back the list as it was. With
// A, erased B and C, a file gets two ids and undo gets three. Writing never changes the caller's
// array.
void VxDbFields::objects(int countCode, int code, VxArray<VxDbObjectId>& ids)
{
  VxArray<VxDbObjectId> present;
  if (!m_reading)
    for (const VxDbObjectId& id : ids)
      if (filerType() == VxDb::kUndoFiler || !id.isErased())
        present.append(id);
  list(countCode, code, present);
  // After a failed read the caller keeps its old ids instead of half a list.
  if (!m_reading || status())
    return;
  ids.removeAll();
  for (const VxDbObjectId& id : present)
    if (!id.isNull())
      ids.append(id);
}

namespace {
// Colors get their group code as a distance from this one: 62 is passed as 0 and 64 as 2.
constexpr int kColorCode = 62;

// The writer and the reader must both take the kind of an id from here, so that an id is read as
// the kind it was written as. Codes outside the three listed types count as soft pointers.
VxDb::IdKind kindOf(int code)
{
  switch (vxdbGroupCodeToType(code))
  {
  case VxDbDxfType::hardPointer: return VxDb::IdKind::hardPointer;
  case VxDbDxfType::softOwner: return VxDb::IdKind::softOwner;
  case VxDbDxfType::hardOwner: return VxDb::IdKind::hardOwner;
  default: return VxDb::IdKind::softPointer;
  }
}

// Ignores group codes except to find the kind of an id. Nothing in the stream marks a field, so
// DwgReader must be asked for the same fields, of the same sizes, in the same order.
class DwgWriter : public VxDbFields
{
public:
  explicit DwgWriter(VxDbDwgFiler* filer) : VxDbFields(false), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  VxDb::FilerType filerType() const override { return m_filer->filerType(); }
  VxDbDwgFiler* dwgFiler() const override { return m_filer; }
  void refuse(Velt::ErrorStatus status) override { m_filer->setFilerStatus(status); }
  void value(int, bool& v) override { m_filer->writeBool(v); }
  void value(int, double& v) override { m_filer->writeDouble(v); }
  void value(int, VxGePoint2d& v) override { m_filer->writePoint2d(v); }
  void value(int, VxGePoint3d& v) override { m_filer->writePoint3d(v); }
  void value(int, VxGeVector3d& v) override { m_filer->writeVector3d(v); }
  void value(int, VxString& v) override { m_filer->writeString(v); }
  void value(int code, VxDbObjectId& v) override { m_filer->writeId(kindOf(code), v); }
  void value(int, VxCmColor& v) override { v.dwgOut(m_filer); }

protected:
  // Writes the first bytes of the 64-bit number, which are its low ones on a little-endian
  // machine: 300 in two bytes becomes 2C 01.
  void integer(int, Int64& v, size_t size, bool) override { m_filer->writeBytes(&v, UInt32(size)); }

private:
  VxDbDwgFiler* m_filer = nullptr;
};

class DwgReader : public VxDbFields
{
public:
  explicit DwgReader(VxDbDwgFiler* filer) : VxDbFields(true), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  VxDb::FilerType filerType() const override { return m_filer->filerType(); }
  VxDbDwgFiler* dwgFiler() const override { return m_filer; }
  void refuse(Velt::ErrorStatus status) override { m_filer->setFilerStatus(status); }
  void value(int, bool& v) override { m_filer->readBool(v); }
  void value(int, double& v) override { m_filer->readDouble(v); }
  void value(int, VxGePoint2d& v) override { m_filer->readPoint2d(v); }
  void value(int, VxGePoint3d& v) override { m_filer->readPoint3d(v); }
  void value(int, VxGeVector3d& v) override { m_filer->readVector3d(v); }
  void value(int, VxString& v) override { m_filer->readString(v); }
  void value(int code, VxDbObjectId& v) override { m_filer->readId(kindOf(code), v); }
  void value(int, VxCmColor& v) override { v.dwgIn(m_filer); }

protected:
  void integer(int, Int64& v, size_t size, bool) override
  {
    // Fewer than eight bytes may be read, so the others must be zero beforehand. The sign is not
    // extended: -1 stored in two bytes arrives as 65535 and is -1 again only after a cast to a
    // signed 16-bit type.
    v = 0;
    m_filer->readBytes(&v, UInt32(size));
  }

private:
  VxDbDwgFiler* m_filer = nullptr;
};

class DxfWriter : public VxDbFields
{
public:
  explicit DxfWriter(VxDbDxfFiler* filer) : VxDbFields(false), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  VxDb::FilerType filerType() const override { return m_filer->filerType(); }
  VxDbDxfFiler* dxfFiler() const override { return m_filer; }
  void refuse(Velt::ErrorStatus status) override { m_filer->setError(status, veltErrorStatusText(status)); }
  bool beginClass(const wchar_t* name) override { return m_filer->writeItem(100, name) == Velt::Ok; }
  void marker(int code, const wchar_t* text) override { m_filer->writeItem(code, text); }
  void value(int code, bool& v) override { m_filer->writeItem(code, v); }
  void value(int code, double& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGePoint2d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGePoint3d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGeVector3d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxString& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxDbObjectId& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxCmColor& v) override { v.dxfOut(m_filer, code - kColorCode); }

protected:
  // The size of the field is not passed on. That is why DxfReader checks the range when the number
  // comes back.
  void integer(int code, Int64& v, size_t, bool) override { m_filer->writeItem(code, v); }

private:
  VxDbDxfFiler* m_filer = nullptr;
};

// Finds fields by group code. A missing optional field leaves its variable as it was, while a
// missing required field or list item sets an error in the filer.
class DxfReader : public VxDbFields
{
public:
  explicit DxfReader(VxDbDxfFiler* filer) : VxDbFields(true), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  VxDb::FilerType filerType() const override { return m_filer->filerType(); }
  VxDbDxfFiler* dxfFiler() const override { return m_filer; }
  void refuse(Velt::ErrorStatus status) override { m_filer->setError(status, veltErrorStatusText(status)); }
  bool beginClass(const wchar_t* name) override
  {
    // Skip groups that a later release has added to the class before this one. Only files have sections, so in other
    // chains their end could not be found.
    resbuf item;
    if (m_filer->filerType() == VxDb::kFileFiler)
      while (m_filer->readItem(&item) == Velt::Ok)
      {}
    // Groups left over from the previous class must go, because this class may use the same codes
    // for other fields.
    m_passed.clear();
    // If the class is absent, next() reads nothing more. Optional fields then keep their values
    // and required ones are reported as missing.
    return m_isClassPresent = m_filer->atSubclassData(name);
  }
  void marker(int code, const wchar_t*) override
  {
    resbuf item;
    next(code, item);
  }
  void value(int code, bool& v) override
  {
    // Starting from the present value keeps it if the group is missing. The full size lets every
    // stored number pass the range check, and anything but zero is true.
    Int64 number = v;
    integer(code, number, sizeof number, true);
    v = number != 0;
  }
  void value(int code, double& v) override { take(code, v); }
  void value(int code, VxString& v) override { take(code, v); }
  void value(int code, VxGePoint2d& v) override
  {
    // Filled with the present coordinates, because take() leaves them alone if the group is
    // missing.
    VxResPoint point{v.x, v.y, 0.0};
    take(code, point);
    v = VxGePoint2d(point[0], point[1]);
  }
  void value(int code, VxGePoint3d& v) override
  {
    VxResPoint point{v.x, v.y, v.z};
    take(code, point);
    v.set(point[0], point[1], point[2]);
  }
  void value(int code, VxGeVector3d& v) override
  {
    VxResPoint point{v.x, v.y, v.z};
    take(code, point);
    v.set(point[0], point[1], point[2]);
  }
  void value(int code, VxGeMatrix3d& v) override
  {
    resbuf item;
    if (!next(code, item))
      return;
    // Collected apart, so that the matrix changes only when all sixteen numbers were found.
    VxGeMatrix3d read;
    for (int i = 0; i < 16; ++i)
    {
      // Only the first number may be missing without an error. Once it is there, the other fifteen
      // must follow directly.
      if (i > 0 && VxDbDxfUtils::readResBuf(m_filer, code, item))
        return refuseMissing(code);
      const double* number = item.get<double>();
      if (!number)
        return refuseKind(code);
      read(i / 4, i % 4) = *number;
    }
    v = read;
  }
  void value(int code, VxDbObjectId& v) override
  {
    resbuf item;
    if (next(code, item))
      v = m_filer->objectId(item);
  }
  void value(int code, VxCmColor& v) override
  {
    resbuf item;
    if (!isInList() && takePassed(code, item))
      refuseMissing(code);   // its further groups cannot be told from others any more
    else if (next(code, item))
      v.dxfIn(m_filer, code - kColorCode);
  }

protected:
  // The stored number has the size that belongs to the group code. It may be too large for the field.
  void integer(int code, Int64& v, size_t size, bool isSigned) override
  {
    resbuf item;
    if (!next(code, item))
      return;
    Int64 found = 0;
    // An unsigned field is widened without its sign: a 16-bit group holding -1 yields 65535.
    if (const Int16* number = item.get<Int16>())
      found = isSigned ? *number : UInt16(*number);
    else if (const Int32* number = item.get<Int32>())
      found = isSigned ? *number : Int64(UInt32(*number));
    else if (const Int64* number = item.get<Int64>())
      found = *number;
    else
      return refuseKind(code);
    // A signed two-byte field has 15 bits and takes -32768 to 32767, an unsigned one has 16 and
    // takes 0 to 65535. Eight-byte fields skip the comparison, because the limit itself would not
    // fit into Int64.
    const int bits = int(8 * size) - isSigned;
    const bool fits =
      size == sizeof found || (found < Int64(1) << bits && found >= (isSigned ? -(Int64(1) << bits) : 0));
    if (!fits)
      m_filer->setError(Velt::OutOfRange, L"Group %d holds %d, which is too large", code, found);
    else
      v = found;
  }

  // Reads the group of a field. False if it is missing, which is an error if the field is required or part of a list.
  virtual bool next(int code, resbuf& item)
  {
    // After the first error nothing more is consumed, and the remaining fields keep their values.
    if (m_filer->filerStatus())
      return false;
    // Only a single required field may look past other groups. An optional one would run through
    // the whole section whenever it is absent, and list items have to stay in sequence.
    const bool anyOrder = isRequired() && !isInList();
    if (m_isClassPresent)
    {
      if (!isInList() && takePassed(code, item))
        return true;
      while (m_filer->readItem(&item) == Velt::Ok)
      {
        if (item.type == code)
          return true;
        if (!anyOrder)
        {
          // The group belongs to a later field, which must still find it.
          m_filer->pushBackItem();
          break;
        }
        // If the groups are 40, 70 and the required 70 is asked for first, 40 waits here and is
        // found by takePassed() when its own field comes.
        m_passed.push_back(std::move(item));
      }
    }
    if (isRequired() || isInList())
      refuseMissing(code);
    return false;
  }

private:
  bool takePassed(int code, resbuf& item)
  {
    const auto found =
      std::find_if(m_passed.begin(), m_passed.end(), [code](const resbuf& passed) { return passed.type == code; });
    if (found == m_passed.end())
      return false;
    // The earliest match is taken and removed, so groups that share a code come out in file order.
    item = std::move(*found);
    m_passed.erase(found);
    return true;
  }

  void refuseMissing(int code)
  {
    constexpr int kMissingGroupText = 9005;
    VxString text;
    vxResourceText(kMissingGroupText, text);
    m_filer->setError(Velt::MissingGroup, text.c_str(), code);
  }
  void refuseKind(int code) { m_filer->setError(Velt::WrongKind, L"Group %d does not hold such a value", code); }

  template<class T>
  void take(int code, T& v)
  {
    resbuf item;
    if (!next(code, item))
      return;
    if (const T* found = item.get<T>())
      v = *found;
    else
      refuseKind(code);
  }

  VxDbDxfFiler* m_filer = nullptr;
  // True from the start, so that fields read before any beginClass() are looked for as well.
  bool m_isClassPresent = true;
  std::vector<resbuf> m_passed;   // groups of this class that were in front of a required one
};

// Offers a single group that the caller has already read. Fields with another code keep their
// values without an error, even required ones, so an object can run its usual field calls to take
// in just this group.
class DxfGroupReader : public DxfReader
{
public:
  DxfGroupReader(VxDbDxfFiler* filer, const resbuf& group) : DxfReader(filer), m_group(group) {}

  bool beginClass(const wchar_t*) override { return true; }   // the caller has read the beginning of the class
  void marker(int, const wchar_t*) override {}

protected:
  bool next(int code, resbuf& item) override
  {
    if (code != m_group.type)
      return false;
    item = m_group;
    return true;
  }

private:
  const resbuf& m_group;
};
}   // namespace

// The returned object does not own the filer, which must outlive it. The same holds for the other
// factory functions.
std::unique_ptr<VxDbFields> VxDbFields::writer(VxDbDwgFiler* filer)
{
  return std::make_unique<DwgWriter>(filer);
}

std::unique_ptr<VxDbFields> VxDbFields::reader(VxDbDwgFiler* filer)
{
  return std::make_unique<DwgReader>(filer);
}

std::unique_ptr<VxDbFields> VxDbFields::writer(VxDbDxfFiler* filer)
{
  return std::make_unique<DxfWriter>(filer);
}

std::unique_ptr<VxDbFields> VxDbFields::reader(VxDbDxfFiler* filer)
{
  return std::make_unique<DxfReader>(filer);
}

// The group is kept by reference and must outlive the returned reader.
std::unique_ptr<VxDbFields> VxDbFields::readerOfGroup(VxDbDxfFiler* filer, const resbuf& group)
{
  return std::make_unique<DxfGroupReader>(filer, group);
}
