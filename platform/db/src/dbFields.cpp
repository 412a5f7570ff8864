#include "dbFields.h"

VxDbFields::~VxDbFields() = default;

void VxDbFields::value(int code, UInt32& value)
{
  Int32 number = static_cast<Int32>(value);
  this->value(code, number);
  value = static_cast<UInt32>(number);
}

void VxDbFields::version(int code, Int32 known)
{
  Int32 found = known;
  value(code, found);
  if (found > known)
    refuse(Velt::UnknownVersion);
}

void VxDbFields::objects(int countCode, int code, VxArray<VxDbObjectId>& ids)
{
  VxArray<VxDbObjectId> present;
  if (!m_reading)
    for (const VxDbObjectId& id : ids)
      if (isForUndo() || !id.isErased())
        present.append(id);
  list(countCode, code, present);
  if (!m_reading || status())
    return;
  ids.removeAll();
  for (const VxDbObjectId& id : present)
    if (!id.isNull())
      ids.append(id);
}

namespace {
constexpr int colorCode = 62;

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

class DwgWriter : public VxDbFields
{
public:
  explicit DwgWriter(VxDbDwgFiler* filer) : VxDbFields(false), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  void refuse(Velt::ErrorStatus status) override { m_filer->setFilerStatus(status); }
  void value(int, bool& v) override { m_filer->writeBool(v); }
  void value(int, Int16& v) override { m_filer->writeInt16(v); }
  void value(int, Int32& v) override { m_filer->writeInt32(v); }
  void value(int, double& v) override { m_filer->writeDouble(v); }
  void value(int, VxGePoint2d& v) override { m_filer->writePoint2d(v); }
  void value(int, VxGePoint3d& v) override { m_filer->writePoint3d(v); }
  void value(int, VxGeVector3d& v) override { m_filer->writeVector3d(v); }
  void value(int, VxString& v) override { m_filer->writeString(v); }
  void value(int code, VxDbObjectId& v) override { m_filer->writeId(kindOf(code), v); }
  void value(int, VxCmColor& v) override { v.dwgOut(m_filer); }
  bool isForUndo() const override { return m_filer->filerType() == VxDb::kUndoFiler; }

private:
  VxDbDwgFiler* m_filer = nullptr;
};

class DwgReader : public VxDbFields
{
public:
  explicit DwgReader(VxDbDwgFiler* filer) : VxDbFields(true), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  void refuse(Velt::ErrorStatus status) override { m_filer->setFilerStatus(status); }
  void value(int, bool& v) override { m_filer->readBool(v); }
  void value(int, Int16& v) override { m_filer->readInt16(v); }
  void value(int, Int32& v) override { m_filer->readInt32(v); }
  void value(int, double& v) override { m_filer->readDouble(v); }
  void value(int, VxGePoint2d& v) override { m_filer->readPoint2d(v); }
  void value(int, VxGePoint3d& v) override { m_filer->readPoint3d(v); }
  void value(int, VxGeVector3d& v) override { m_filer->readVector3d(v); }
  void value(int, VxString& v) override { m_filer->readString(v); }
  void value(int code, VxDbObjectId& v) override { m_filer->readId(kindOf(code), v); }
  void value(int, VxCmColor& v) override { v.dwgIn(m_filer); }

private:
  VxDbDwgFiler* m_filer = nullptr;
};

class DxfWriter : public VxDbFields
{
public:
  explicit DxfWriter(VxDbDxfFiler* filer) : VxDbFields(false), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  void refuse(Velt::ErrorStatus status) override { m_filer->setError(status, veltErrorStatusText(status)); }
  void beginClass(const wchar_t* name) override { m_filer->writeItem(100, name); }
  void value(int code, bool& v) override { m_filer->writeItem(code, v); }
  void value(int code, Int16& v) override { m_filer->writeItem(code, v); }
  void value(int code, Int32& v) override { m_filer->writeItem(code, v); }
  void value(int code, double& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGePoint2d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGePoint3d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxGeVector3d& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxString& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxDbObjectId& v) override { m_filer->writeItem(code, v); }
  void value(int code, VxCmColor& v) override { v.dxfOut(m_filer, code - colorCode); }

private:
  VxDbDxfFiler* m_filer = nullptr;
};

class DxfReader : public VxDbFields
{
public:
  explicit DxfReader(VxDbDxfFiler* filer) : VxDbFields(true), m_filer(filer) {}

  Velt::ErrorStatus status() const override { return m_filer->filerStatus(); }
  void refuse(Velt::ErrorStatus status) override { m_filer->setError(status, veltErrorStatusText(status)); }
  void beginClass(const wchar_t* name) override
  {
    // What a later release added to the class before this one; a chain without sections has no end to look for.
    resbuf item;
    if (m_filer->filerType() == VxDb::kFileFiler)
      while (m_filer->readItem(&item) == Velt::Ok)
      {}
    m_present = m_filer->atSubclassData(name);
  }
  void value(int code, bool& v) override
  {
    Int16 number = v;
    take(code, number);
    v = number != 0;
  }
  void value(int code, Int16& v) override { take(code, v); }
  void value(int code, Int32& v) override { take(code, v); }
  void value(int code, double& v) override { take(code, v); }
  void value(int code, VxString& v) override { take(code, v); }
  void value(int code, VxGePoint2d& v) override
  {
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
  void value(int code, VxDbObjectId& v) override
  {
    resbuf item;
    if (next(code, item))
      v = m_filer->objectId(item);
  }
  void value(int code, VxCmColor& v) override
  {
    resbuf item;
    if (next(code, item))
      v.dxfIn(m_filer, code - colorCode);
  }

private:
  // A value on its own may be missing, a part of a list may not.
  bool next(int code, resbuf& item)
  {
    if (!m_present || m_filer->filerStatus())
      return false;
    if (VxDbDxfUtils::readResBuf(m_filer, code, item) == Velt::Ok)
      return true;
    if (isInList())
      m_filer->setError(Velt::MissingGroup, L"Group %d is missing", code);
    return false;
  }
  template<class T>
  void take(int code, T& v)
  {
    resbuf item;
    if (next(code, item))
      if (const T* found = item.get<T>())
        v = *found;
  }

  VxDbDxfFiler* m_filer = nullptr;
  bool m_present = true;
};
}   // namespace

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
