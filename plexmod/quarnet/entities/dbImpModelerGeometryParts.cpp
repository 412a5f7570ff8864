// Faces, edges and vertices by their places in the body.

#include "dbImpModelerGeometry.h"

#include "kelDraw.h"

using Velt::ErrorStatus;

VxDbSubentId VxDbImpModelerGeometry::kelSubentId(const ENTITY* entity)
{
  // The guard unlocks after the return value is computed, and also when the entity lent null. The
  // numbering is built anew for this one call and does not use m_subentIds.
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? VxModeler::BodySubentIds(lock.body()).kelSubentId(entity) : VxDbSubentId::kNull;
}

ENTITY* VxDbImpModelerGeometry::kelSubentPtr(const VxDbSubentId& id)
{
  // The lock ends with the return, before the caller uses the pointer.
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? VxModeler::BodySubentIds(lock.body()).kelSubentPtr(id) : nullptr;
}

void VxDbImpModelerGeometry::startIter(UInt32 type)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!m_subentIds)
    return;
  // The body must be set before the iteration starts, as nextSubentId takes no lock and sets no
  // body of its own.
  m_subentIds->setBody(lock.body());
  m_subentIds->startIter(type);
}

VxDbSubentId VxDbImpModelerGeometry::nextSubentId(UInt32 type, bool flag)
{
  return m_subentIds ? m_subentIds->nextSubentId(type, flag) : VxDbSubentId::kNull;
}

int VxDbImpModelerGeometry::getFaceCount() const
{
  // -1 means that there is no numbering, which is different from a body with 0 faces.
  return m_subentIds ? m_subentIds->getNumberOfFaces() : -1;
}

void VxDbImpModelerGeometry::invalidateSubentIds()
{
  if (m_subentIds)
    m_subentIds->invalidate();
}

ErrorStatus VxDbImpModelerGeometry::getVertexData(const VxDbSubentId& id, VxArray<VxGePoint3d>& points,
                                                  VxArray<Int64>& markers)
{
  const VxDbKelBodyLockGuard lock(*this);
  // Without a body the arrays are not touched.
  return lock.body() ? VxModeler::getKelVertexData(nullptr, lock.body(), id, points, markers) : Velt::NoObject;
}
