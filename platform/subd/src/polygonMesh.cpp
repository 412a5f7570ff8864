/*
 * Keeps a control mesh in one data object and answers questions about it from its topology. New
 * vertices and faces are checked first, then built into a separate data object that replaces the
 * current one in a single step, after which the values derived from the shape are computed again.
 * Creases, values per vertex or face and the selection are changed in place. Edge and face numbers
 * are indices into the current topology, so they hold only until the mesh is replaced or its edges
 * are reordered.
 */
#include "sdPolygonMesh.h"

#include "geEntities.h"
#include "meshData.h"
#include "meshRepair.h"

#include <cstring>
#include <unordered_set>

namespace {

// True if the counts fit the length of the list, and all indices are vertices.
bool isSound(const VxArray<int>& faceList, int vertexCount)
{
  for (int at = 0; at < faceList.length();)
  {
    const int count = faceList[at++];
    // Compares with the entries that remain, so a large count cannot overflow a sum. In 3 0 1 2 3
    // 0 2, the second count is 3, but only two entries follow it, and the list is refused.
    if (count < 3 || count > faceList.length() - at)
      return false;
    for (const int end = at + count; at < end; ++at)
      if (faceList[at] < 0 || faceList[at] >= vertexCount)
        return false;
  }
  return true;
}

bool isAcceptable(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList)
{
  // Both lists may be empty, which gives an empty mesh, but vertices without faces or faces
  // without vertices are refused.
  return vertices.isEmpty() == faceList.isEmpty() && isSound(faceList, vertices.length()) && sdIsFinite(vertices);
}

// Appends numbers to an array, each only once.
class EachOnce
{
public:
  explicit EachOnce(VxArray<int>& out) : m_out(out) {}
  void add(int value)
  {
    // The set only answers whether the number is new; the array keeps the order in which the
    // numbers first came.
    if (m_known.insert(value).second)
      m_out.append(value);
  }

private:
  VxArray<int>& m_out;
  std::unordered_set<int> m_known;
};

// Stores one value per vertex. An empty array is accepted as well and removes the values; any
// other length must match the number of vertices.
template<class T>
Velt::ErrorStatus keepPerVertex(VxArray<T>& kept, const VxArray<T>& values, int vertexCount)
{
  if (!values.isEmpty() && values.length() != vertexCount)
    return Velt::InvalidInput;
  return sdGuarded([&] {
    kept = values;
    return Velt::Ok;
  });
}

}   // namespace

ZqSdPolygonMesh::ZqSdPolygonMesh() : m(std::make_unique<SdMeshData>())
{}
ZqSdPolygonMesh::~ZqSdPolygonMesh() = default;

std::unique_ptr<ZqSdPolygonMesh> ZqSdPolygonMesh::clone() const
{
  std::unique_ptr<ZqSdPolygonMesh> copy;
  sdGuarded([&] {
    auto made = std::make_unique<ZqSdPolygonMesh>();
    *made->m = *m;
    made->closed = closed;
    made->orientation = orientation;
    made->interruptible = interruptible;
    // Assigned as the last step, so the caller gets null unless the whole copy has been made.
    copy = std::move(made);
    return Velt::Ok;
  });
  return copy;
}

// --- the whole mesh

Velt::ErrorStatus ZqSdPolygonMesh::setMesh(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList)
{
  // The data is indexed by the face list without further checks, so nothing may be built before
  // this test.
  if (!isAcceptable(vertices, faceList))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    // Copies the arguments while the old data still exists, so they may be arrays of this mesh
    // itself.
    auto fresh = std::make_unique<SdMeshData>(vertices, faceList);
    std::vector<int> origins = std::move(m->refinedFrom);
    // The origins noted by `noteRefinement` serve for one call only, as they are moved out here.
    // Faces without an entry get -1: with origins 0 0 1 and five faces, the list becomes 0 0 1 -1
    // -1. Without a noted refinement, all are -1.
    origins.resize(fresh->topology.faceCount(), -1);
    fresh->faceValues = m->faceValues.carriedTo(origins);
    adopt(std::move(fresh));
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshValidate(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList,
                                                   unsigned& repairs)
{
  repairs = 0;
  // The repair steps through the list by its counts, so these must be sound before it starts.
  if (!isAcceptable(vertices, faceList))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    const VxArray<int> repaired = sdRepairedFaces(vertices.length(), faceList, repairs);
    // If the repair removes every face, the mesh stays as it is and the call fails, although an
    // empty mesh as such is valid. `repairs` still tells the number of changes then.
    return repaired.isEmpty() && !faceList.isEmpty() ? Velt::InvalidInput : setMesh(vertices, repaired);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setEdgeCreaseArray(const VxArray<ZqSdEdge>& edges, const VxArray<double>& creases)
{
  if (edges.length() != creases.length())
    return Velt::InvalidInput;
  return sdGuarded([&] {
    // Taking over the whole array relies on the edges of the topology now having the order of the
    // argument, so that crease i belongs to edge i.
    if (m->topology.orderEdges(edges))
      m->creases = creases;
    else
    {
      // Otherwise creases are assigned by vertex pair. Edges that are not listed lose their
      // crease, pairs that are no edge are skipped, and of a pair listed twice the last one
      // counts.
      std::fill(m->creases.begin(), m->creases.end(), SdCrease::none);
      for (int i = 0; i < edges.length(); ++i)
        if (const int edge = m->topology.findEdge(edges[i].first, edges[i].second); edge >= 0)
          m->creases[edge] = creases[i];
    }
    // The order of the edges may have changed, and selected edge numbers would then mean other
    // edges.
    m->selection = SdSelection();
    m->renewRevision();
    return Velt::Ok;
  });
}

void ZqSdPolygonMesh::adopt(std::unique_ptr<SdMeshData> fresh)
{
  // Must come first, because both steps below read the new data through `m`.
  m = std::move(fresh);
  closed = m->topology.isClosed();
  refreshShape();
}

// To be called before the `setMesh` that brings in the refined faces: entry i is the old face from
// which the new face i comes.
void ZqSdPolygonMesh::noteRefinement(std::vector<int> origins)
{
  m->refinedFrom = std::move(origins);
}

// Derives the normals and the orientation from the current points. The orientation is a sum of
// signed pyramids, one per face, all with their tip at vertex 0. On a closed mesh this is a signed
// volume that changes its sign if all faces are reversed; on an open one it depends on where
// vertex 0 lies.
void ZqSdPolygonMesh::refreshShape()
{
  m->computeNormals();
  orientation = 0.0;
  for (int face = 0; face < m->topology.faceCount(); ++face)
  {
    const SdIndices loop = m->topology.loop(face);
    // Measuring from vertex 0 instead of the origin keeps the numbers small for a mesh that lies
    // far away. Without faces, the loop never gets here, so vertex 0 exists.
    const VxGeVector3d toFace = m->vertices[loop[0]] - m->vertices[0];
    orientation += toFace.dotProduct(sdAreaVector(m->vertices, loop)) / 6.0;
  }
}

// Gives access to the stored points themselves. Writing to them does not update normals or
// orientation; `replaceVertices` does.
VxArray<VxGePoint3d>& ZqSdPolygonMesh::vertices()
{
  return m->vertices;
}
const VxArray<VxGePoint3d>& ZqSdPolygonMesh::vertices() const
{
  return m->vertices;
}
const VxArray<int>& ZqSdPolygonMesh::faceList() const
{
  return m->faceList;
}
const VxArray<VxGeVector3d>& ZqSdPolygonMesh::normals() const
{
  return m->normals;
}
int ZqSdPolygonMesh::faceCount() const
{
  return m->topology.faceCount();
}
const VxArray<ZqSdEdge>& ZqSdPolygonMesh::edges() const
{
  return m->topology.edges();
}
const VxArray<double>& ZqSdPolygonMesh::creases() const
{
  return m->creases;
}

Velt::ErrorStatus ZqSdPolygonMesh::replaceVertices(const VxArray<VxGePoint3d>& vertices)
{
  // With the number of vertices unchanged, faces, edges, creases and values per vertex still fit,
  // so only the shape has to be derived again.
  if (vertices.length() != m->vertices.length() || !sdIsFinite(vertices))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    m->vertices = vertices;
    refreshShape();
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setVertexNormals(const VxArray<VxGeVector3d>& normals)
{
  return keepPerVertex(m->vertexNormals, normals, m->vertices.length());
}
Velt::ErrorStatus ZqSdPolygonMesh::setVertexTextures(const VxArray<VxGePoint3d>& coordinates)
{
  return keepPerVertex(m->vertexTextures, coordinates, m->vertices.length());
}
Velt::ErrorStatus ZqSdPolygonMesh::setVertexColors(const VxArray<VxCmEntityColor>& colors)
{
  return keepPerVertex(m->vertexColors, colors, m->vertices.length());
}
const VxArray<VxGeVector3d>& ZqSdPolygonMesh::vertexNormals() const
{
  return m->vertexNormals;
}
const VxArray<VxGePoint3d>& ZqSdPolygonMesh::vertexTextures() const
{
  return m->vertexTextures;
}
const VxArray<VxCmEntityColor>& ZqSdPolygonMesh::vertexColors() const
{
  return m->vertexColors;
}

bool ZqSdPolygonMesh::bounds(VxGeBoundBlock3d& box) const
{
  box = VxGeBoundBlock3d();
  for (const VxGePoint3d& vertex : m->vertices)
    box.extend(vertex);
  // False for an empty mesh, whose box is left in its default state.
  return !m->vertices.isEmpty();
}

VxGeVector3d ZqSdPolygonMesh::computeFaceNormal(const VxArray<int>& vertexIndices) const
{
  for (int vertex : vertexIndices)
    if (vertex < 0 || vertex >= m->vertices.length())
      return {};
  if (vertexIndices.isEmpty())
    return {};
  // Zero tolerances are passed so that the default ones do not decide whether a tiny face has a
  // normal.
  return sdAreaVector(m->vertices, {vertexIndices.begin(), vertexIndices.end()}).normal(VxGeTol(0.0, 0.0));
}

// --- neighbours

int ZqSdPolygonMesh::getNumSubentId(int type) const
{
  switch (type)
  {
  case kSdFace: return m->topology.faceCount();
  case kSdEdge: return m->topology.edgeCount();
  case kSdVertex: return m->vertices.length();
  // No index is valid for an unknown type, so `has` refuses it. The queries below rely on this:
  // their last branch can only be the one type that remains.
  default: return 0;
  }
}

bool ZqSdPolygonMesh::has(int type, Int64 index) const
{
  // The index is compared in 64 bits, before callers narrow it to int. Otherwise 4294967296 would
  // pass as 0.
  return index >= 0 && index < getNumSubentId(type);
}

Velt::ErrorStatus ZqSdPolygonMesh::getSubentAdjacentFaceIdxArray(int type, Int64 index, VxArray<int>& faces) const
{
  // The result is emptied before the check, so it holds nothing old after an error.
  faces.removeAll();
  if (!has(type, index))
    return Velt::InvalidInput;
  const SdTopology& topology = m->topology;
  const int part = int(index);
  return sdGuarded([&] {
    EachOnce once(faces);
    if (type == kSdVertex)
      for (int corner : topology.cornersAtVertex(part))
        once.add(topology.faceOf(corner));
    else if (type == kSdEdge)
      for (int corner : topology.cornersAtEdge(part))
        once.add(topology.faceOf(corner));
    else
      for (int edge : topology.edgesOfFace(part))
        for (int corner : topology.cornersAtEdge(edge))
          if (topology.faceOf(corner) != part)
            once.add(topology.faceOf(corner));
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::getSubentAdjacentEdgeIdxArray(int type, Int64 index, VxArray<int>& edges) const
{
  edges.removeAll();
  if (!has(type, index))
    return Velt::InvalidInput;
  const SdTopology& topology = m->topology;
  const int part = int(index);
  return sdGuarded([&] {
    EachOnce once(edges);
    if (type == kSdVertex)
      for (int edge : topology.edgesAtVertex(part))
        once.add(edge);
    else if (type == kSdFace)
      for (int edge : topology.edgesOfFace(part))
        once.add(edge);
    else
      for (int vertex : {topology.edges()[part].first, topology.edges()[part].second})
        for (int edge : topology.edgesAtVertex(vertex))
          if (edge != part)
            once.add(edge);
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::getSubentVertIdxArray(int type, Int64 index, VxArray<int>& vertices) const
{
  vertices.removeAll();
  if (!has(type, index))
    return Velt::InvalidInput;
  const SdTopology& topology = m->topology;
  const int part = int(index);
  return sdGuarded([&] {
    EachOnce once(vertices);
    // The corners of a face are appended as they are, in the order of its loop. For a vertex, the
    // result is the vertices at the other ends of its edges, without the vertex itself.
    if (type == kSdFace)
      for (int vertex : topology.loop(part))
        vertices.append(vertex);
    else if (type == kSdEdge)
      vertices.append(topology.edges()[part].first), vertices.append(topology.edges()[part].second);
    else
      for (int edge : topology.edgesAtVertex(part))
        once.add(topology.otherEnd(edge, part));
    return Velt::Ok;
  });
}

void ZqSdPolygonMesh::getVerticesWithValenceCondition(int atLeast, int atMost, VxArray<int>& vertices) const
{
  vertices.removeAll();
  for (int vertex = 0; vertex < m->vertices.length(); ++vertex)
  {
    const SdIndices edges = m->topology.edgesAtVertex(vertex);
    // Vertices without edges are not reported even if `atLeast` is 0, nor are those at a border
    // edge. With 2 and 2, the result is the vertices with exactly two edges, but not the corner of
    // an open sheet.
    if (edges.size() >= std::max(atLeast, 1) && edges.size() <= atMost &&
        std::none_of(edges.begin(), edges.end(), [this](int edge) { return m->topology.isBorder(edge); }))
      vertices.append(vertex);
  }
}

// --- values per face

void ZqSdPolygonMesh::deletePerFaceDataArrays()
{
  m->faceValues.clear();
}

Velt::ErrorStatus ZqSdPolygonMesh::addPerFaceDataArray(const void* defaultValue, int size, int& id)
{
  // Stays -1 if the call fails, so a caller does not go on with an old id.
  id = -1;
  if (!defaultValue || size <= 0)
    return Velt::InvalidInput;
  return sdGuarded([&] {
    id = m->faceValues.add(defaultValue, size, faceCount());
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setPerFaceData(const void* value, int id, int face)
{
  // A null place stands for an id or face that does not exist.
  UInt8* place = m->faceValues.at(id, face);
  if (!place || !value)
    return Velt::InvalidInput;
  // Copies raw bytes: `value` must point to as many as were given as the size when the array was
  // added.
  std::memcpy(place, value, m->faceValues.sizeOf(id));
  return Velt::Ok;
}

bool ZqSdPolygonMesh::getPerFaceData(void* value, int id, int face) const
{
  const UInt8* place = m->faceValues.at(id, face);
  // If there is no such value, the caller's memory is left untouched.
  if (place)
    std::memcpy(value, place, m->faceValues.sizeOf(id));
  return place;
}

Velt::ErrorStatus ZqSdPolygonMesh::setPerFaceDataArray(int id, const void* values)
{
  UInt8* place = m->faceValues.at(id, 0);
  if (!place || !values)
    return Velt::InvalidInput;
  // The values of all faces lie one after another, so a single copy from face 0 fills them. The
  // product is formed in size_t, because 64 bytes for 40 million faces already exceed an int.
  std::memcpy(place, values, size_t(m->faceValues.sizeOf(id)) * faceCount());
  return Velt::Ok;
}

// --- selection

Velt::ErrorStatus ZqSdPolygonMesh::clearSelectionSet()
{
  m->selection = SdSelection();
  return Velt::Ok;
}

Velt::ErrorStatus ZqSdPolygonMesh::appendToSelectionSet(int type, const VxArray<int>& indices)
{
  std::vector<int>* selected = m->selection.of(type);
  // All indices are checked before the first is inserted, so one wrong index leaves the selection
  // as it was.
  if (!selected || !std::all_of(indices.begin(), indices.end(), [&](int index) { return has(type, index); }))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    selected->insert(selected->end(), indices.begin(), indices.end());
    // Keeps the list ascending and free of duplicates: 2 5 with 5 1 appended becomes 1 2 5.
    std::sort(selected->begin(), selected->end());
    selected->erase(std::unique(selected->begin(), selected->end()), selected->end());
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::selectAllSelectionSet(int type)
{
  std::vector<int>* selected = m->selection.of(type);
  if (!selected)
    return Velt::InvalidInput;
  return sdGuarded([&] {
    // Replaces what was selected. The numbers from 0 upwards are already in the ascending order
    // that `appendToSelectionSet` keeps.
    selected->resize(getNumSubentId(type));
    for (int i = 0; i < int(selected->size()); ++i)
      (*selected)[i] = i;
    return Velt::Ok;
  });
}
