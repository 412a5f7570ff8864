/*
 * Answers questions about ids, compares and files paths of ids, and grows extents. An id is a
 * pointer to a stub, so its state, owner and database are read there without opening the object,
 * and a null id gets a neutral answer. A compound id is a path of block references that ends at
 * the leaf; getTransform() multiplies along it, and the filing methods store its length and then
 * its ids.
 */
#include "dbTypes.h"

#include "dbDxf.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbStub.h"

#include <algorithm>

VxString VxDbHandle::toString() const
{
  // Hexadecimal in lower case without padding: 431 becomes "1af".
  return VxString::format(L"%llx", static_cast<unsigned long long>(m_value));
}

bool VxDbObjectId::isValid() const
{
  // Both tests are needed: a stub outlives its database, and then its database pointer is null.
  return m_stub && m_stub->database;
}

bool VxDbObjectId::isErased() const
{
  // Looks at the object's own flag only; isEffectivelyErased() also looks at its owners.
  return m_stub && m_stub->erased;
}

bool VxDbObjectId::isEffectivelyErased() const
{
  // In a damaged drawing owners may own each other in a circle. `second` moves at half the speed, so `stub` catches up
  // with it there.
  const VxDbStub* second = m_stub;
  bool moves = false;
  for (const VxDbStub* stub = m_stub; stub; moves = !moves)
  {
    if (stub->erased)
      return true;
    stub = stub->owner;
    if (moves)
      second = second->owner;
    // With A and B owning each other, the pair (stub, second) goes from (A, A) to (B, A), (A, B)
    // and (B, B), where it stops. By then every owner in the circle has been checked.
    if (stub == second)
      break;
  }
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
  // The form with both ends compares the lengths too, so a path is not equal to its own beginning.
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

Velt::ErrorStatus VxDbCompoundObjectId::getTransform(VxGeMatrix3d& transform) const
{
  transform.setToIdentity();
  // Leaves out the last id, which is the leaf. For the path A, B, leaf the result is A * B, so the
  // innermost reference acts first. An empty path or a leaf alone gives the identity.
  for (int i = 0; i + 1 < m_path.length(); ++i)
  {
    VxDbObjectPointer<VxDbEntity> reference(m_path[i]);
    VxGeMatrix3d one;
    if (!reference)
      return reference.status();
    if (const Velt::ErrorStatus status = reference->impEntity()->getBlockTransform(one))
      return status;
    transform.postMultBy(one);
  }
  return Velt::Ok;
}

Velt::ErrorStatus VxDbCompoundObjectId::dwgOutFields(VxDbDwgFiler* filer) const
{
  filer->writeUInt32(UInt32(m_path.length()));
  for (const VxDbObjectId& id : m_path)
    filer->writeSoftPointerId(id);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbCompoundObjectId::dwgInFields(VxDbDwgFiler* filer)
{
  m_path.removeAll();
  UInt32 count = 0;
  filer->readUInt32(count);
  // The status is tested in each round, so a damaged count does not keep the loop running after
  // the data has ended.
  for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
  {
    VxDbObjectId id;
    if (filer->readSoftPointerId(id) == Velt::Ok)
      m_path.append(id);
  }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbCompoundObjectId::dxfOutFields(VxDbDxfFiler* filer) const
{
  filer->writeInt32(90, m_path.length());
  for (const VxDbObjectId& id : m_path)
    filer->writeItem(330, id);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbCompoundObjectId::dxfInFields(VxDbDxfFiler* filer)
{
  m_path.removeAll();
  Int32 count = 0;
  if (const Velt::ErrorStatus status = VxDbDxfUtils::readInt(filer, count))
    return status;
  // A negative count gives an empty path. If an id cannot be read, those before it stay in the
  // path.
  for (Int32 i = 0; i < count; ++i)
  {
    VxDbObjectId id;
    if (const Velt::ErrorStatus status = VxDbDxfUtils::readObjectId(filer, id))
      return status;
    m_path.append(id);
  }
  return filer->filerStatus();
}

void VxDbExtents::addPoint(const VxGePoint3d& point)
{
  // The box from (0, 0, 0) to (2, 2, 0) with the point (3, -1, 0) becomes (0, -1, 0) to (3, 2, 0).
  m_min = {std::min(m_min.x, point.x), std::min(m_min.y, point.y), std::min(m_min.z, point.z)};
  m_max = {std::max(m_max.x, point.x), std::max(m_max.y, point.y), std::max(m_max.z, point.z)};
}

void VxDbExtents::addExt(const VxDbExtents& other)
{
  // The corners of empty extents are not real points and must not enlarge the box.
  if (other.isEmpty())
    return;
  addPoint(other.m_min);
  addPoint(other.m_max);
}
