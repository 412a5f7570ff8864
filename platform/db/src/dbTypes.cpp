#include "dbTypes.h"

#include "dbStub.h"

#include <algorithm>

VxString VxDbHandle::toString() const
{
  return VxString::format(L"%llx", static_cast<unsigned long long>(m_value));
}

bool VxDbHandle::fromString(const wchar_t* text, VxDbHandle& handle)
{
  UInt64 value = 0;
  int    digits = 0;
  for (; text && *text; ++text, ++digits)
  {
    const wchar_t c = *text;
    const int     digit = c >= L'0' && c <= L'9' ? c - L'0'
                        : c >= L'a' && c <= L'f' ? c - L'a' + 10
                        : c >= L'A' && c <= L'F' ? c - L'A' + 10
                                                 : -1;
    if (digit < 0 || digits == 16)
      return false;
    value = value << 4 | UInt64(digit);
  }
  if (!digits)
    return false;
  handle = value;
  return true;
}

bool VxDbObjectId::isValid() const
{
  return m_stub && m_stub->database;
}

bool VxDbObjectId::isErased() const
{
  return m_stub && m_stub->erased;
}

bool VxDbObjectId::isEffectivelyErased() const
{
  for (const VxDbStub* stub = m_stub; stub; stub = stub->owner)
    if (stub->erased)
      return true;
  return false;
}

bool VxDbObjectId::isResident() const
{
  return m_stub && m_stub->object;
}

VxRxClass* VxDbObjectId::objectClass() const
{
  return m_stub ? m_stub->objectClass : nullptr;
}

VxDbDatabase* VxDbObjectId::database() const
{
  return m_stub ? m_stub->database : nullptr;
}

VxDbDatabase* VxDbObjectId::originalDatabase() const
{
  return database();
}

VxDbHandle VxDbObjectId::handle() const
{
  return m_stub ? m_stub->handle : VxDbHandle();
}

VxDbHandle VxDbObjectId::nonForwardedHandle() const
{
  return handle();
}

VxDbObjectId VxDbObjectId::ownerId() const
{
  return VxDbObjectId(m_stub ? m_stub->owner : nullptr);
}

static bool equalIds(const VxArray<VxDbObjectId>& a, const VxArray<VxDbObjectId>& b)
{
  return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

bool VxDbFullSubentPath::operator==(const VxDbFullSubentPath& other) const
{
  return m_subentId == other.m_subentId && equalIds(m_objectIds, other.m_objectIds);
}

VxDbCompoundObjectId::VxDbCompoundObjectId(const VxDbObjectId& leaf)
{
  if (!leaf.isNull())
    m_path.append(leaf);
}

bool VxDbCompoundObjectId::operator==(const VxDbCompoundObjectId& other) const
{
  return equalIds(m_path, other.m_path);
}

void VxDbExtents::addPoint(const VxGePoint3d& point)
{
  m_min = {std::min(m_min.x, point.x), std::min(m_min.y, point.y), std::min(m_min.z, point.z)};
  m_max = {std::max(m_max.x, point.x), std::max(m_max.y, point.y), std::max(m_max.z, point.z)};
}

void VxDbExtents::addExt(const VxDbExtents& other)
{
  if (other.isEmpty())
    return;
  addPoint(other.m_min);
  addPoint(other.m_max);
}
