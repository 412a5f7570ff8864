// Sub-entity ids of the drawing: the type says face, edge or vertex, the index is the place in body order, from 1.
#include "kelDraw.h"
#include "kelMeasure.h"
#include "kelTopo.h"

#include "tree/topology.h"

#include "dbTypes.h"
#include "giMarker.h"

#include <algorithm>

using namespace kel;

namespace VxModeler {
namespace {

constexpr int kFaceType = 1, kEdgeType = 2, kVertexType = 3;
// The largest value of 24 bits, 16777215. Ids beyond it are neither resolved nor handed out.
constexpr Int64 kLastIndex = 0xFFFFFF;   // the byte above names a primitive of the solid's history

// An unknown type counts as 0 parts, which makes the range checks of the callers reject it without
// a test of their own.
size_t countOf(const Body& body, int type)
{
  return type == kFaceType     ? body.faces.size()
         : type == kEdgeType   ? body.edges.size()
         : type == kVertexType ? body.vertices.size()
                               : 0;
}

}   // namespace

BodySubentIds::BodySubentIds(const BODY* body)
{
  setBody(body);
}

void BodySubentIds::setBody(const BODY* entity)
{
  m_body = entity;
  if (const Body* body = asBody(entity))
    m_faces = int(body->faces.size());
}

void BodySubentIds::invalidate()
{
  m_body = nullptr;
}

// Returns null for an id that names nothing: no body, an unknown type, or an index out of range.
// In a body with 12 edges, edge index 12 gives edges[11], while 0 and 13 give null.
ENTITY* BodySubentIds::kelSubentPtr(const VxDbSubentId& id) const
{
  const Body* body = asBody(m_body);
  if (!body || id.index() < 1 || id.index() > kLastIndex || size_t(id.index()) > countOf(*body, id.type()))
    return nullptr;
  const size_t place = size_t(id.index()) - 1;
  if (id.type() == kFaceType)
    return body->faces[place];
  if (id.type() == kEdgeType)
    return body->edges[place];
  // Only the vertex type can get here, since the count of 0 has already turned away unknown types.
  return body->vertices[place];
}

VxDbSubentId BodySubentIds::kelSubentId(const ENTITY* entity) const
{
  const int type = asFace(entity) ? kFaceType : asEdge(entity) ? kEdgeType : asVertex(entity) ? kVertexType : 0;
  // Parts of other bodies get an empty id, as their index would name a different part here. Places
  // count from 0, so the last one allowed, 0xFFFFFE, becomes id 0xFFFFFF.
  if (!type || !m_body || bodyOf(entity) != m_body || KelAccess::index(*entity) >= kLastIndex)
    return {};
  return {type, Int64(KelAccess::index(*entity)) + 1};
}

void BodySubentIds::startIter(uint32_t)
{
  // All types share this one counter, so call startIter before walking through another type.
  m_next = 0;
}

VxDbSubentId BodySubentIds::nextSubentId(uint32_t type, bool)
{
  const Body* body = asBody(m_body);
  if (!body || m_next >= countOf(*body, int(type)) || m_next >= size_t(kLastIndex))
    return {};
  // After the increment the counter equals the id of the part just passed: the first call gives 1.
  // An empty id marks the end.
  return {int(type), Int64(++m_next)};
}

Velt::ErrorStatus convertKestrinEdgeId(const BODY* body, int edgeId, VxDbSubentId& id)
{
  // Both kinds of id use the same number, so converting only has to check that the edge exists.
  const VxDbSubentId found(kEdgeType, edgeId);
  if (!BodySubentIds(body).kelSubentPtr(found))
    return Velt::InvalidInput;
  id = found;
  return Velt::Ok;
}

Velt::ErrorStatus convertToKestrinEdgeId(const BODY* body, VxDbSubentId id, int& edgeId)
{
  if (id.type() != kEdgeType || !BodySubentIds(body).kelSubentPtr(id))
    return Velt::InvalidInput;
  edgeId = int(id.index());
  return Velt::Ok;
}

Velt::ErrorStatus getKelVertexData(BodySubentIds* ids, const BODY* body, const VxDbSubentId& id,
                                   VxArray<VxGePoint3d>& points, VxArray<Int64>& markers)
{
  const BodySubentIds own(body);
  const ENTITY* part = (ids ? *ids : own).kelSubentPtr(id);
  if (!part)
    part = own.kelSubentPtr(id);   // the caller's object may have no body yet
  VxArray<EDGE*> edges;
  if (asFace(part))
    Query::getAllFaceEdges(asFace(part), edges, false);
  else if (Edge* edge = asEdge(part))
    edges.append(edge);
  else if (!asVertex(part))
    return Velt::InvalidInput;

  std::vector<const Vertex*> vertices;
  // Drops null and repeated vertices: neighbouring edges of a face share them, and a closed edge
  // may start and end at the same one. The order of first finding is kept.
  const auto add = [&](const Vertex* vertex) {
    if (vertex && std::find(vertices.begin(), vertices.end(), vertex) == vertices.end())
      vertices.push_back(vertex);
  };
  add(asVertex(part));
  for (const EDGE* edge : edges)
  {
    add(asEdge(edge)->start);
    add(asEdge(edge)->end);
  }
  // Points and markers are appended in pairs, without clearing the arrays first.
  for (const Vertex* vertex : vertices)
  {
    points.append(Topo::VxKelVertex(vertex).getPoint());
    markers.append(SolidGsMarker::indexToVertexMarker(KelAccess::index(*vertex) + 1, 0));
  }
  return Velt::Ok;
}

}   // namespace VxModeler
