// Identifies faces, edges and vertices by their index in the body.

#include "dbImpModelerGeometry.h"

#include "giMarker.h"
#include "kelDraw.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"

#include <vector>

using Velt::ErrorStatus;

// The index comes from the parts list of the body in memory, and taking the lock brings the body
// there if it still waits in its record. Without a body the result is the null id.
VxDbSubentId VxDbImpModelerGeometry::kelSubentId(const ENTITY* entity)
{
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? m_stored.inMemory().parts().kelSubentId(entity) : VxDbSubentId::kNull;
}

// The lock ends on return and does not protect the pointer. A caller that works on with it needs a
// lock around the whole use, as readPart has; locks may be nested because they are counted.
ENTITY* VxDbImpModelerGeometry::kelSubentPtr(const VxDbSubentId& id)
{
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? m_stored.inMemory().parts().kelSubentPtr(id) : nullptr;
}

void VxDbImpModelerGeometry::startIter(UInt32 type)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (lock.body())
    m_stored.inMemory().parts().startIter(type);
}

// Goes on from where startIter or the last call stopped, so startIter must come first. It takes no
// lock and loads nothing: if the body is not in memory, the iteration ends at once.
VxDbSubentId VxDbImpModelerGeometry::nextSubentId(UInt32 type, bool flag)
{
  return m_stored.inMemory() ? m_stored.inMemory().parts().nextSubentId(type, flag) : VxDbSubentId::kNull;
}

// Counts only what is in memory. A body that still waits in its record gives 0 until something has
// loaded it.
int VxDbImpModelerGeometry::getFaceCount() const
{
  return m_stored.inMemory() ? VxModeler::BodySubentIds(m_stored.inMemory().body()).getNumberOfFaces() : 0;
}

ErrorStatus VxDbImpModelerGeometry::getVertexData(const VxDbSubentId& id, VxArray<VxGePoint3d>& points,
                                                  VxArray<Int64>& markers)
{
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? VxModeler::getKelVertexData(nullptr, lock.body(), id, points, markers) : Velt::NoObject;
}

// --- the markers by which parts are picked

ErrorStatus VxDbImpModelerGeometry::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d&,
                                                             const VxGeMatrix3d&, int& count,
                                                             VxDbFullSubentPath*& paths, int, const VxDbObjectId*)
{
  // Cleared before any check, so that no early return leaves the caller with old paths.
  count = 0;
  paths = nullptr;
  // Set by drawCutBy. What was drawn then are pieces of a cut body, whose markers need not match
  // the parts of the whole one.
  if (m_drawnAsLiveSection)
    return Velt::NotApplicable;
  if (!SolidGsMarker::validMarkerValue(marker))
    return Velt::InvalidInput;
  const int marked = SolidGsMarker::gsMarkerType(marker);
  std::vector<VxDbSubentId> parts;
  // A marker of the wanted type gives one part. If faces are wanted and an edge was picked, the
  // faces that meet at the edge are returned: two paths for an edge between two faces.
  if (marked == type)
    parts.emplace_back(type, gsMarkerToSolidIndex(marker));
  else if (type == VxDb::kFaceSubentType && marked == VxDb::kEdgeSubentType)
  {
    const VxDbKelBodyLockGuard lock(*this);
    VxArray<FACE*> faces;
    if (ENTITY* const edge = kelSubentPtr({marked, SolidGsMarker::edgeMarkerToIndex(marker)}))
      VxModeler::Query::getAllEdgeFaces(static_cast<EDGE*>(edge), faces, false);
    if (faces.isEmpty())
      return Velt::WrongSubentType;
    for (const FACE* face : faces)
      parts.push_back(kelSubentId(face));
  }
  // Other combinations, such as a vertex wanted at a face marker, are no error: the result is Ok
  // with a count of 0 and no array.
  if (parts.empty())
    return Velt::Ok;
  // The array passes to the caller. It has one entry for each part, and `count` ends at the same
  // number.
  paths = new VxDbFullSubentPath[parts.size()];
  for (const VxDbSubentId& part : parts)
    paths[count++] = VxDbFullSubentPath(objectId(), part);
  return Velt::Ok;
}

// Also returns the markers of a face's edges, so that they are highlighted with the face.
ErrorStatus VxDbImpModelerGeometry::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  markers.removeAll();
  if (m_drawnAsLiveSection)
    return Velt::NotApplicable;
  const VxDbSubentId& id = path.subentId();
  const UInt32 index = static_cast<UInt32>(id.index());
  // The markers of edges and vertices are worked out from the index alone, without a look at
  // whether the body has such a part.
  switch (id.type())
  {
  case VxDb::kEdgeSubentType: markers.append(SolidGsMarker::indexToEdgeMarker(index, 0)); return Velt::Ok;
  case VxDb::kVertexSubentType: markers.append(SolidGsMarker::indexToVertexMarker(index, 0)); return Velt::Ok;
  case VxDb::kFaceSubentType: break;
  default: return Velt::WrongSubentType;
  }
  markers.append(SolidGsMarker::indexToFaceMarker(index, 0));
  // Held until the edges have been turned into indices, since they are pointers into the body. A
  // face with four edges gives five markers; a face that is not found gives only its own.
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<EDGE*> edges;
  if (ENTITY* const face = kelSubentPtr(id))
    VxModeler::Query::getAllFaceEdges(static_cast<FACE*>(face), edges, false);
  for (const EDGE* edge : edges)
    markers.append(SolidGsMarker::indexToEdgeMarker(static_cast<UInt32>(kelSubentId(edge).index()), 0));
  return Velt::Ok;
}

// Translates between ids and kernel edges: the id becomes an edge, the overload for edges follows
// the chain, and each edge found becomes an id again. `chain` is emptied first and stays empty on
// failure.
ErrorStatus VxDbKel::getSmoothEdgeChain(VxDbEntity* entity, const VxDbSubentId& edge, VxArray<VxDbSubentId>& chain)
{
  chain.removeAll();
  VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp || edge.type() != VxDb::kEdgeSubentType)
    return Velt::InvalidInput;
  const ENTITY* start = imp->kelSubentPtr(edge);
  if (!start)
    return Velt::InvalidInput;
  VxArray<EDGE*> edges;
  if (const ErrorStatus status = VxDbKel::getSmoothEdgeChain(static_cast<const EDGE*>(start), edges))
    return status;
  for (const EDGE* one : edges)
    chain.append(imp->kelSubentId(one));
  // A chain without edges counts as wrong input, so Ok means at least one edge.
  return chain.isEmpty() ? Velt::InvalidInput : Velt::Ok;
}
