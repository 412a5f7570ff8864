/*
 * Applies an edit to a loose copy of a mesh, made of points, one loop for each face and a list of
 * edges with creases. Splitting and welding change only this copy, while the mesh keeps its old
 * topology, which is still used for lookups. At the end, finish builds new data from the copy,
 * compares its defects with those of the old mesh, and either replaces the mesh or leaves it as it
 * was.
 */
#include "meshEdit.h"

namespace {

struct Defects
{
  int crowdedEdges = 0;
  int twistedEdges = 0;
  int knottedFaces = 0;
  int flatPairs = 0;

  // Compares with the mesh before the edit instead of with zero, so a mesh that already has
  // defects can still be edited. Each kind counts separately: fewer twisted edges do not make up
  // for one more crowded edge.
  bool worseThan(const Defects& other) const
  {
    return crowdedEdges > other.crowdedEdges || twistedEdges > other.twistedEdges ||
           knottedFaces > other.knottedFaces || flatPairs > other.flatPairs;
  }
};

// True if the face shares all of its edges with the same other face, which has as many corners: the two enclose
// nothing.
bool isHalfOfFlatPair(const SdTopology& topology, int face)
{
  int other = -1;
  for (int edge : topology.edgesOfFace(face))
  {
    const SdIndices corners = topology.cornersAtEdge(edge);
    if (corners.size() != 2)
      return false;
    const int neighbour =
      topology.faceOf(corners[0]) == face ? topology.faceOf(corners[1]) : topology.faceOf(corners[0]);
    if (other >= 0 && neighbour != other)
      return false;
    other = neighbour;
  }
  return topology.loop(other).size() == topology.loop(face).size();
}

Defects defectsOf(const SdTopology& topology)
{
  Defects defects;
  for (int edge = 0; edge < topology.edgeCount(); ++edge)
  {
    const SdIndices corners = topology.cornersAtEdge(edge);
    // Two faces at an edge are normal, so an edge with four adds 2, and a border edge adds
    // nothing.
    defects.crowdedEdges += std::max(corners.size() - 2, 0);
    defects.twistedEdges += corners.size() == 2 && topology.runsForward(corners[0]) == topology.runsForward(corners[1]);
  }
  // The last face that visited each vertex. Meeting a vertex again in the same face means that its
  // outline touches itself.
  std::vector<int> metIn(topology.vertexCount(), -1);
  for (int face = 0; face < topology.faceCount(); ++face)
  {
    bool knotted = false;
    for (int vertex : topology.loop(face))
    {
      knotted |= metIn[vertex] == face;
      metIn[vertex] = face;
    }
    defects.knottedFaces += knotted;
    defects.flatPairs += isHalfOfFlatPair(topology, face);
  }
  return defects;
}

// Removes corners that repeat their neighbour. Clears the loop if fewer than three are left.
void tidy(std::vector<int>& loop)
{
  loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
  // The loop is cyclic, but std::unique does not compare its end with its start: 5 5 7 9 5 first
  // becomes 5 7 9 5, and only this step makes it 5 7 9.
  while (loop.size() > 1 && loop.front() == loop.back())
    loop.pop_back();
  if (loop.size() < 3)
    loop.clear();
}

}   // namespace

SdMeshEdit::SdMeshEdit(ZqSdPolygonMesh& mesh) : points(mesh.data().vertices), m_mesh(mesh)
{
  const SdTopology& topology = mesh.data().topology;
  faces.reserve(topology.faceCount());
  for (int face = 0; face < topology.faceCount(); ++face)
    faces.push_back({{topology.loop(face).begin(), topology.loop(face).end()}, face});
  edges.reserve(topology.edgeCount());
  for (int edge = 0; edge < topology.edgeCount(); ++edge)
    edges.push_back({topology.edges()[edge].first, topology.edges()[edge].second, mesh.data().creases[edge]});
}

// The first half keeps the index of the edge and the second half goes to the end, so other edge
// indices stay valid. The adjacent faces are looked up in the old topology, so `edge` must be an
// index of the mesh, and `faces` must still have its original order.
int SdMeshEdit::splitEdge(int edge, const VxGePoint3d& point)
{
  const int added = points.append(point);
  const Edge whole = edges[edge];
  edges[edge].second = added;
  edges.push_back({added, whole.second, whole.crease});
  for (int corner : m_mesh.data().topology.cornersAtEdge(edge))
  {
    std::vector<int>& loop = faces[m_mesh.data().topology.faceOf(corner)].loop;
    for (size_t i = 0; i < loop.size(); ++i)
    {
      // The remainder also finds the edge that closes the loop, from the last corner to the first;
      // the new vertex then becomes the last corner.
      const int a = loop[i], b = loop[(i + 1) % loop.size()];
      if ((a == whole.first && b == whole.second) || (a == whole.second && b == whole.first))
      {
        loop.insert(loop.begin() + i + 1, added);
        break;
      }
    }
  }
  return added;
}

// Merges the vertices into the first one of the list, which must not be empty. The others stay in
// `points`, so that indices do not shift, until finish drops them.
void SdMeshEdit::weld(const std::vector<int>& vertices, const VxGePoint3d& point)
{
  const int kept = vertices.front();
  std::vector<char> goes(points.length());
  for (int vertex : vertices)
    goes[vertex] = vertex != kept;
  points[kept] = point;
  for (Face& face : faces)
    if (std::any_of(face.loop.begin(), face.loop.end(), [&](int vertex) { return goes[vertex]; }))
    {
      for (int& vertex : face.loop)
        vertex = goes[vertex] ? kept : vertex;
      // A triangle that had two of its corners merged ends up with an empty loop, which finish
      // leaves out.
      tidy(face.loop);
    }
  for (Edge& edge : edges)
  {
    edge.first = goes[edge.first] ? kept : edge.first;
    edge.second = goes[edge.second] ? kept : edge.second;
  }
}

Velt::ErrorStatus SdMeshEdit::finish()
{
  if (!sdIsFinite(points))
    return Velt::InvalidInput;

  // Remove vertices that no face has, and renumber the others.
  std::vector<int> newIndex(points.length(), -1);
  // Marks used vertices with 0, which the next loop replaces by their new index. If only vertex 2
  // of five is unused, the result is 0, 1, -1, 2, 3.
  for (const Face& face : faces)
    for (int vertex : face.loop)
      newIndex[vertex] = 0;
  VxArray<VxGePoint3d> vertices(points.length());
  for (int vertex = 0; vertex < points.length(); ++vertex)
    if (newIndex[vertex] == 0)
      newIndex[vertex] = vertices.append(points[vertex]);

  VxArray<int> faceList;
  std::vector<int> origins;
  for (const Face& face : faces)
  {
    // Skipped before its origin is noted, so that `origins` has one entry for each face in the new
    // list.
    if (face.loop.empty())
      continue;
    faceList.append(int(face.loop.size()));
    for (int vertex : face.loop)
      faceList.append(newIndex[vertex]);
    origins.push_back(face.origin);
  }

  auto fresh = std::make_unique<SdMeshData>(std::move(vertices), std::move(faceList));
  if (origins.empty() || defectsOf(fresh->topology).worseThan(defectsOf(m_mesh.data().topology)))
    return Velt::InvalidInput;

  // Old edges that still exist come first, in their order, then the new ones.
  const SdTopology& topology = fresh->topology;
  VxArray<ZqSdEdge> order(topology.edgeCount());
  VxArray<double> creases(topology.edgeCount());
  std::vector<char> placed(topology.edgeCount());
  for (const Edge& edge : edges)
  {
    const int first = newIndex[edge.first], second = newIndex[edge.second];
    const int found = topology.findEdge(first, second);
    // Welding can make two edges one. The first in the list then decides the crease, and the later
    // one is ignored.
    if (found < 0 || placed[found])
      continue;
    placed[found] = true;
    order.append(ZqSdEdge{first, second});
    creases.append(edge.crease);
  }
  for (int edge = 0; edge < topology.edgeCount(); ++edge)
    if (!placed[edge])
    {
      order.append(topology.edges()[edge]);
      creases.append(SdCrease::none);
    }
  // `order` and `creases` were filled in step, so both must be taken over together for each crease
  // to stay with its edge.
  fresh->topology.orderEdges(order);
  fresh->creases = std::move(creases);

  // Must come before adopt, because the values are read from the old data, which adopt replaces.
  fresh->faceValues = m_mesh.data().faceValues.carriedTo(origins);
  m_mesh.adopt(std::move(fresh));
  return Velt::Ok;
}
