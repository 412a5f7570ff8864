/*
 * Computes the smooth shape of a polygon mesh by Catmull-Clark subdivision, either beside the mesh
 * or as its replacement. In the first case, subdivide keeps the smoothing rules together with the
 * vertices and faces, and the queries use them to translate between numbers of the given mesh and
 * of the smooth one. A refinement numbers its vertices in its own way, so refine drops the rules,
 * and queries that need them return InvalidInput until the next subdivide. Both paths check the
 * size first, fill the same arrays and end with the normals.
 */
#include "sdSubDMesh.h"

#include "meshData.h"
#include "smoothing.h"

#include <optional>

namespace {

constexpr Int64 kMaxSmoothFaces = 1 << 24;   // needs about 3 GB

// The mesh that replaces another one when this is refined.
struct Refinement
{
  Refinement(const SdMeshData& mesh, const SdSmoothing& smoothing);

  VxArray<VxGePoint3d> vertices;
  VxArray<int> faceList;
  int faceCount = 0;
  VxArray<ZqSdEdge> edges;   // with a crease
  VxArray<double> creases;
  std::vector<int> origins;   // for each new face the old one

private:
  void appendFace(const std::vector<int>& loop, int origin);
};

// Old vertices keep their numbers, even if only some faces are refined; new ones are added as they are needed. All
// vertices of refined faces get their smoothed positions, so that the visible shape changes as little as possible.
Refinement::Refinement(const SdMeshData& mesh, const SdSmoothing& smoothing)
{
  const SdTopology& topology = mesh.topology;
  VxArray<VxGePoint3d> smooth;
  smoothing.positions(mesh.vertices, smooth);
  // Without a selection, every face starts as refined, and the loop below has nothing to add.
  std::vector<char> refined(topology.faceCount(), mesh.selection.faces.empty());
  for (int face : mesh.selection.faces)
    refined[face] = true;

  vertices = mesh.vertices;
  // Maps vertices of the last level to those of the new mesh; -1 marks one that no face has used
  // yet. The crease step at the end relies on these marks.
  std::vector<int> newIndex(smooth.length(), -1);
  const auto indexOf = [&](int smoothVertex) {
    int& index = newIndex[smoothVertex];
    if (index >= 0)
      return index;
    // Subdivision puts the old vertices first at each level, so a number below the old count is an
    // old vertex. It keeps its number and only moves. Any other vertex is appended at its first
    // use, and the stored index lets neighbouring faces share it.
    if (smoothVertex < mesh.vertices.length())
      vertices[index = smoothVertex] = smooth[smoothVertex];
    else
      index = vertices.append(smooth[smoothVertex]);
    return index;
  };

  std::vector<int> loop;
  for (int face = 0; face < topology.faceCount(); ++face)
    if (refined[face])
      for (int part = smoothing.firstFaceOf(face), end = smoothing.firstFaceOf(face + 1); part < end; ++part)
      {
        loop.clear();
        for (int vertex : smoothing.loop(part))
          loop.push_back(indexOf(vertex));
        appendFace(loop, face);
      }
    else
    {
      // A face that is not refined takes up the new vertices on edges it shares with refined
      // faces, or gaps would open there. A quadrilateral with one refined neighbour gets 5 corners
      // at level 1, and 7 at level 2, where the edge is cut into four pieces.
      loop.clear();
      for (int i = 0; i < topology.loop(face).size(); ++i)
      {
        const int corner = topology.firstCorner(face) + i, edge = topology.edgeAt(corner);
        const SdIndices sides = topology.cornersAtEdge(edge);
        loop.push_back(topology.vertexAt(corner));
        if (std::none_of(sides.begin(), sides.end(), [&](int side) { return refined[topology.faceOf(side)]; }))
          continue;
        // The chain follows the direction of the edge, but the loop needs that of the face, so it
        // is turned round where the two differ.
        std::vector<int> chain = smoothing.chain(edge);
        if (!topology.runsForward(corner))
          std::reverse(chain.begin(), chain.end());
        // Both ends of the chain are left out: they are corners of the old face, which the outer
        // loop adds itself.
        for (size_t k = 1; k + 1 < chain.size(); ++k)
          loop.push_back(indexOf(chain[k]));
      }
      appendFace(loop, face);
    }

  const auto addCrease = [&](int first, int second, double crease) {
    edges.append(ZqSdEdge{first, second});
    creases.append(crease);
  };
  // An edge without a refined face at its side stays in one piece and keeps its crease unchanged.
  for (int edge = 0; edge < topology.edgeCount(); ++edge)
  {
    const SdIndices sides = topology.cornersAtEdge(edge);
    if (mesh.creases[edge] != SdCrease::none &&
        std::none_of(sides.begin(), sides.end(), [&](int side) { return refined[topology.faceOf(side)]; }))
      addCrease(topology.edges()[edge].first, topology.edges()[edge].second, mesh.creases[edge]);
  }
  // Creases of divided edges come from the last level. Once an edge has been divided, each of its
  // pieces has an end inside the old edge, and such a vertex has a new index only if a face beside
  // the edge was refined. Borders without a crease are skipped, since they are sharp anyway.
  for (const SdSmoothing::SharpEdge& edge : smoothing.sharpEdges())
    if (edge.crease != SdCrease::none && newIndex[edge.first] >= 0 && newIndex[edge.second] >= 0)
      addCrease(newIndex[edge.first], newIndex[edge.second], edge.crease);
}

// Writes the face in face list form, its corner count before its vertices. The origin is added in
// the same step, so that origins has one entry for each face.
void Refinement::appendFace(const std::vector<int>& loop, int origin)
{
  faceList.append(int(loop.size()));
  for (int vertex : loop)
    faceList.append(vertex);
  origins.push_back(origin);
  ++faceCount;
}

class SubDMesh : public ZqSdSubDMesh
{
public:
  void setSubdivisionFlag(bool flag) override { m_subdivisionFlag = flag; }
  void setProcessFlag(bool flag) override { m_processFlag = flag; }
  void setInterruptible(bool interruptible) override { m_interruptible = interruptible; }

  Velt::ErrorStatus subdivide(ZqSdPolygonMesh& mesh, int level) override;
  Velt::ErrorStatus refine(ZqSdPolygonMesh& mesh, int level, VxArray<ZqSdEdge>& edges,
                           VxArray<double>& creases) override;

  const VxArray<VxGePoint3d>& vertices() const override { return m_vertices; }
  const VxArray<int>& faceList() const override { return m_faceList; }
  const VxArray<VxGeVector3d>& normals() const override { return m_normals; }
  int faceCount() const override { return m_faceCount; }
  int vertexCount() const override { return m_vertices.length(); }

  Velt::ErrorStatus facesOf(int face, VxArray<int>& smoothFaces) const override;
  Velt::ErrorStatus level0FaceOf(int smoothFace, int& face) const override;
  Velt::ErrorStatus verticesOfFace(int smoothFace, VxArray<int>& vertices) const override;
  Velt::ErrorStatus positionsOf(const VxArray<int>& vertices, VxArray<VxGePoint3d>& positions) const override;
  Velt::ErrorStatus edgeChain(int edge, VxArray<int>& vertices) const override;
  Velt::ErrorStatus pointOfFace(int face, VxGePoint3d& point) const override;
  Velt::ErrorStatus pointOfEdge(int edge, VxGePoint3d& point) const override;

private:
  Velt::ErrorStatus checkSize(const ZqSdPolygonMesh& mesh, int level) const;
  // The face count alone would not do, because after a refinement it counts faces for which there
  // are no smoothing rules.
  bool has(int smoothFace) const { return m_smoothing && smoothFace >= 0 && smoothFace < m_faceCount; }
  void computeNormals();

  std::optional<SdSmoothing> m_smoothing;   // from which the vertices were computed; none after a refinement
  // Revision of the mesh data for which m_smoothing was built; without m_smoothing it means
  // nothing.
  UInt64 m_revision = 0;
  VxArray<VxGePoint3d> m_vertices;
  VxArray<int> m_faceList;
  VxArray<VxGeVector3d> m_normals;
  int m_faceCount = 0;

  bool m_subdivisionFlag = false;
  bool m_processFlag = false;
  bool m_interruptible = true;
};

// Estimates the number of smooth faces before any memory is taken. Level 1 makes one face for each
// corner, and each further level four out of one. A cube has 24 corners, so level 10 gives 24 *
// 4^9 = 6291456 faces and is accepted, while level 11 gives 25165824 and is refused.
Velt::ErrorStatus SubDMesh::checkSize(const ZqSdPolygonMesh& mesh, int level) const
{
  if (level < 0)
    return Velt::InvalidInput;
  const SdTopology& topology = mesh.data().topology;
  if (level == 0 || topology.faceCount() == 0)
    return Velt::Ok;
  constexpr int kDeepest = 12;   // for a single face
  const Int64 faces = std::max<Int64>(4 * Int64(topology.faceCount()), topology.cornerCount());
  // The depth is tested first, which keeps the shift at 22 bits or less. A single quadrilateral at
  // level 12 gives exactly 4^12 = 2^24 faces, which is still accepted.
  return level > kDeepest || faces << 2 * (level - 1) > kMaxSmoothFaces ? Velt::SizeOutOfRange : Velt::Ok;
}

Velt::ErrorStatus SubDMesh::subdivide(ZqSdPolygonMesh& mesh, int level)
{
  if (const Velt::ErrorStatus status = checkSize(mesh, level))
    return status;
  return sdGuarded([&] {
    const SdMeshData& data = mesh.data();
    if (data.faceList.isEmpty())
      level = 0;   // in files, empty meshes may have any level
    // The rules and the face list do not depend on positions, so with the same revision and level
    // only positions and normals are computed again.
    if (!m_smoothing || m_revision != data.revision || m_smoothing->levels() != level)
    {
      SdSmoothing smoothing(data.topology, data.creases, level);
      // The face list is completed before any member changes, so that a failure up to here leaves
      // the old rules and faces together.
      VxArray<int> faceList = smoothing.faceList();
      m_smoothing = std::move(smoothing);
      m_faceList = std::move(faceList);
      m_faceCount = m_smoothing->faceCount();
      m_revision = data.revision;
    }
    m_smoothing->positions(data.vertices, m_vertices);
    computeNormals();
    mesh.refreshShape();
    return Velt::Ok;
  });
}

// Adds the area vector of each face to its vertices, so that large faces count for more than small
// ones. It needs m_vertices and m_faceList to belong together, and must run after both are set.
void SubDMesh::computeNormals()
{
  m_normals.setLogicalLength(m_vertices.length());
  // The array is used again from call to call, and the sums must start from zero.
  std::fill(m_normals.begin(), m_normals.end(), VxGeVector3d());
  for (const int *face = m_faceList.begin(), *end = m_faceList.end(); face < end; face += *face + 1)
  {
    const SdIndices loop{face + 1, face + 1 + *face};
    const VxGeVector3d area = sdAreaVector(m_vertices, loop);
    for (int vertex : loop)
      m_normals[vertex] += area;
  }
  for (VxGeVector3d& normal : m_normals)
    normal.normalize(VxGeTol(0.0, 0.0));
}

// Replaces the contents of this object by the refined mesh, tells the mesh where each new face
// came from, and hands the remaining creases to the caller. The entries of edges and creases
// correspond by index.
Velt::ErrorStatus SubDMesh::refine(ZqSdPolygonMesh& mesh, int level, VxArray<ZqSdEdge>& edges, VxArray<double>& creases)
{
  if (const Velt::ErrorStatus status = checkSize(mesh, level))
    return status;
  return sdGuarded([&] {
    const SdMeshData& data = mesh.data();
    const SdSmoothing smoothing(data.topology, data.creases, data.faceList.isEmpty() ? 0 : level);
    Refinement refinement(data, smoothing);
    mesh.noteRefinement(std::move(refinement.origins));
    edges = std::move(refinement.edges);
    creases = std::move(refinement.creases);
    // The refined mesh has its own vertex numbers, so the old rules must not answer queries about
    // it. Their absence also makes the next subdivide build new ones.
    m_smoothing.reset();
    m_vertices = std::move(refinement.vertices);
    m_faceList = std::move(refinement.faceList);
    m_faceCount = refinement.faceCount;
    computeNormals();
    return Velt::Ok;
  });
}

// The faces that come from one old face have consecutive numbers. A triangle becomes 3 faces at
// level 1 and 12 at level 2. On invalid input the list is left empty.
Velt::ErrorStatus SubDMesh::facesOf(int face, VxArray<int>& smoothFaces) const
{
  smoothFaces.removeAll();
  if (!m_smoothing || face < 0 || face >= m_smoothing->faceCountAtStart())
    return Velt::InvalidInput;
  return sdGuarded([&] {
    for (int i = m_smoothing->firstFaceOf(face), end = m_smoothing->firstFaceOf(face + 1); i < end; ++i)
      smoothFaces.append(i);
    return Velt::Ok;
  });
}

Velt::ErrorStatus SubDMesh::level0FaceOf(int smoothFace, int& face) const
{
  if (!has(smoothFace))
    return Velt::InvalidInput;
  face = m_smoothing->faceAtStart(smoothFace);
  return Velt::Ok;
}

Velt::ErrorStatus SubDMesh::verticesOfFace(int smoothFace, VxArray<int>& vertices) const
{
  vertices.removeAll();
  if (!has(smoothFace))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    for (int vertex : m_smoothing->loop(smoothFace))
      vertices.append(vertex);
    return Velt::Ok;
  });
}

Velt::ErrorStatus SubDMesh::positionsOf(const VxArray<int>& vertices, VxArray<VxGePoint3d>& positions) const
{
  positions.removeAll();
  // All indices are checked before the first position is added, so one bad index leaves the result
  // empty. This needs only m_vertices and therefore also works after a refinement.
  for (int vertex : vertices)
    if (vertex < 0 || vertex >= m_vertices.length())
      return Velt::InvalidInput;
  return sdGuarded([&] {
    for (int vertex : vertices)
      positions.append(m_vertices[vertex]);
    return Velt::Ok;
  });
}

Velt::ErrorStatus SubDMesh::edgeChain(int edge, VxArray<int>& vertices) const
{
  vertices.removeAll();
  if (!m_smoothing || edge < 0 || edge >= m_smoothing->edgeCountAtStart())
    return Velt::InvalidInput;
  return sdGuarded([&] {
    for (int vertex : m_smoothing->chain(edge))
      vertices.append(vertex);
    return Velt::Ok;
  });
}

Velt::ErrorStatus SubDMesh::pointOfFace(int face, VxGePoint3d& point) const
{
  if (!m_smoothing || face < 0 || face >= m_smoothing->faceCountAtStart())
    return Velt::InvalidInput;
  // From level 1 on, the middle of a face is itself a vertex, and later levels keep its number. In
  // a cube with 8 vertices and 6 faces, face 2 has vertex 8 + 2 = 10, and edge 3 has vertex 8 + 6
  // + 3 = 17. At level 0 there is no such vertex, and the point is computed from the loop.
  if (m_smoothing->levels() > 0)
    point = m_vertices[m_smoothing->middleOfFace(face)];
  else
    point = sdMiddleOf(m_vertices, m_smoothing->loop(face));
  return Velt::Ok;
}

Velt::ErrorStatus SubDMesh::pointOfEdge(int edge, VxGePoint3d& point) const
{
  if (!m_smoothing || edge < 0 || edge >= m_smoothing->edgeCountAtStart())
    return Velt::InvalidInput;
  if (m_smoothing->levels() > 0)
    point = m_vertices[m_smoothing->middleOfEdge(edge)];
  else
  {
    const std::vector<int> ends = m_smoothing->chain(edge);
    point = sdMiddleOf(m_vertices, {ends.data(), ends.data() + ends.size()});
  }
  return Velt::Ok;
}

}   // namespace

// Returns null for any algorithm but 1, and also when memory runs out. The caller owns the object.
ZqSdSubDMesh* ZqSdCreateSubDMesh(int algorithm)
{
  return algorithm == 1 ? new (std::nothrow) SubDMesh : nullptr;
}
