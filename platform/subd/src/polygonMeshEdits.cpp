/*
 * Edits the polygon mesh at its selection or at a given face or edge, from marking affected faces
 * to splitting, merging, collapsing, creasing and moving. The edits that cut, join, add or remove
 * faces read the old topology, describe the new mesh in an SdMeshEdit and return the status of its
 * finish(). Merging faces and filling borders first turn directed edges into loops with
 * chainsOf(). Creases are written in place, while moved vertices are computed in a copy and handed
 * to replaceVertices().
 */
#include "meshEdit.h"

#include <unordered_map>

namespace {

// Every index must lie in 0 to count - 1. An index that is listed twice just sets its flag again.
std::vector<char> flagsOf(const std::vector<int>& indices, int count)
{
  std::vector<char> flags(count);
  for (int index : indices)
    flags[index] = true;
  return flags;
}

// Flags first and collects afterwards, so a vertex that is selected itself and also belongs to a
// selected face or edge is returned once. The result is in ascending order.
std::vector<int> selectedVertices(const SdMeshData& mesh)
{
  std::vector<char> selected = flagsOf(mesh.selection.vertices, mesh.vertices.length());
  for (int face : mesh.selection.faces)
    for (int vertex : mesh.topology.loop(face))
      selected[vertex] = true;
  for (int edge : mesh.selection.edges)
    selected[mesh.topology.edges()[edge].first] = selected[mesh.topology.edges()[edge].second] = true;
  std::vector<int> vertices;
  for (int vertex = 0; vertex < int(selected.size()); ++vertex)
    if (selected[vertex])
      vertices.push_back(vertex);
  return vertices;
}

// Directed edges that were joined into chains. Where a chain comes back to one of its vertices, a closed loop is split
// off, so no chain has a vertex twice.
struct Chains
{
  std::vector<std::vector<int>> closed;
  std::vector<std::vector<int>> open;
};

Chains chainsOf(const std::vector<std::pair<int, int>>& steps)
{
  struct Stop
  {
    // Ends of the steps from this vertex that no walk has used yet.
    std::vector<int> next;
    int surplus = 0;   // how many chains must start here
    // Index in the path of the present walk, -1 while the vertex is not on it.
    int placeInPath = -1;
  };
  std::unordered_map<int, Stop> stops;
  for (const auto& [from, to] : steps)
  {
    // A vertex inside a chain is left as often as it is reached, so its surplus is 0. The steps 1
    // to 2 and 2 to 3 give vertex 1 a surplus of 1, vertex 2 of 0 and vertex 3 of -1.
    stops[from].next.push_back(to);
    ++stops[from].surplus;
    --stops[to].surplus;
  }

  Chains chains;
  // Follows unused steps from a vertex until it reaches one without any. Each step is removed as
  // it is taken, so the walk ends and no step is used twice.
  const auto walkFrom = [&](int start) {
    std::vector<int> path;
    const auto arrive = [&](int vertex) {
      Stop& stop = stops[vertex];
      if (stop.placeInPath < 0)
      {
        stop.placeInPath = int(path.size());
        path.push_back(vertex);
        return;
      }
      // The path has come back to one of its own vertices. With the path 1, 2, 3, 4 and an arrival
      // at 2, the loop 2, 3, 4 is split off and the walk goes on from the path 1, 2. Vertices 3
      // and 4 lose their place, so they can be visited again.
      chains.closed.emplace_back(path.begin() + stop.placeInPath, path.end());
      for (; int(path.size()) > stop.placeInPath + 1; path.pop_back())
        stops[path.back()].placeInPath = -1;
    };
    for (arrive(start); !stops[path.back()].next.empty();)
    {
      std::vector<int>& next = stops[path.back()].next;
      const int vertex = next.back();
      next.pop_back();
      arrive(vertex);
    }
    // The places are valid for one walk only and must be cleared before the next. If all steps
    // went into closed loops, just the start vertex is left, which is no chain.
    for (int vertex : path)
      stops[vertex].placeInPath = -1;
    if (path.size() > 1)
      chains.open.push_back(std::move(path));
  };
  // Open chains must be walked from their true starts first. If a walk over 1 to 2 and 2 to 3
  // began at 2, it would give two chains instead of 1, 2, 3.
  for (const auto& [from, to] : steps)
    for (; stops[from].surplus > 0; --stops[from].surplus)
      walkFrom(from);
  // The steps that are left now enter and leave each vertex equally often, so they form closed
  // loops and any vertex with an unused step will do as a start.
  for (const auto& [from, to] : steps)
    while (!stops[from].next.empty())
      walkFrom(from);
  return chains;
}

}   // namespace

// --- affected faces

Velt::ErrorStatus ZqSdPolygonMesh::updateAffectedFaces()
{
  // Replaces the affected faces by the selected faces and those that touch a selected edge or
  // vertex. The former set is not kept.
  return sdGuarded([&] {
    std::vector<char> affected = flagsOf(m->selection.faces, faceCount());
    for (int edge : m->selection.edges)
      for (int corner : m->topology.cornersAtEdge(edge))
        affected[m->topology.faceOf(corner)] = true;
    for (int vertex : m->selection.vertices)
      for (int corner : m->topology.cornersAtVertex(vertex))
        affected[m->topology.faceOf(corner)] = true;
    m->setAffected(affected);
    return Velt::Ok;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::dilateAffectedFaces(int rounds)
{
  return sdGuarded([&] {
    for (int round = 0; round < rounds && m->affectedFaces.length() < faceCount(); ++round)
    {
      // Collected in fresh flags and stored after the round, so a round adds only the faces that
      // share a vertex with the set as it was before. A face reaches itself through its own
      // corners and therefore stays in the set.
      std::vector<char> affected(faceCount());
      for (int face : m->affectedFaces)
        for (int vertex : m->topology.loop(face))
          for (int corner : m->topology.cornersAtVertex(vertex))
            affected[m->topology.faceOf(corner)] = true;
      m->setAffected(affected);
    }
    return Velt::Ok;
  });
}

const VxArray<int>& ZqSdPolygonMesh::affectedFaces() const
{
  return m->affectedFaces;
}

Velt::ErrorStatus ZqSdPolygonMesh::deleteAffectedFaces()
{
  return sdGuarded([&] {
    SdMeshEdit edit(*this);
    // An emptied loop stands for a removed face. The entry itself stays, so the numbers of the
    // other faces remain valid until finish().
    for (int face : m->affectedFaces)
      edit.faces[face].loop.clear();
    return edit.finish();
  });
}

// --- edits of faces and edges

Velt::ErrorStatus ZqSdPolygonMesh::splitFace(int face, int fromType, int fromIndex, const VxGePoint3d& fromPoint,
                                             int toType, int toIndex, const VxGePoint3d& toPoint)
{
  if (!has(kSdFace, face) || (fromType == kSdEdge && toType == kSdEdge && fromIndex == toIndex))
    return Velt::InvalidInput;
  return sdGuarded([&]() -> Velt::ErrorStatus {
    SdMeshEdit edit(*this);
    // Returns the vertex at a place on the outline, and makes it if it lies within an edge; -1 if the face has no such
    // vertex or edge.
    const auto vertexAt = [&](int type, int index, const VxGePoint3d& point) {
      if (type == kSdVertex)
        return m->topology.loop(face).contains(index) ? index : -1;
      if (type != kSdEdge || !m->topology.edgesOfFace(face).contains(index))
        return -1;
      // The point may have been picked on the smoothed mesh, away from the edge, so project it onto the edge.
      const ZqSdEdge ends = m->topology.edges()[index];
      // Measures the distance of the projected point from the first end. On an edge from (0, 0, 0)
      // to (10, 0, 0), the point (4, 3, 0) gives the place 4, and the new vertex lies at 0.4 of
      // the edge, at (4, 0, 0).
      const VxGePoint3d& start = m->vertices[ends.first];
      const VxGeVector3d along = m->vertices[ends.second] - start;
      const double length = along.length();
      const double place = length > 0.0 ? (point - start).dotProduct(along) / length : 0.0;
      // Places near or beyond an end use the existing vertex, so no tiny edge arises. The negated
      // comparisons also catch a place that is not a number, and an edge without length yields its
      // first end.
      if (!(place > VxGeContext::gTol.equalPoint()))
        return ends.first;
      if (!(place < length - VxGeContext::gTol.equalPoint()))
        return ends.second;
      return edit.splitEdge(index, start + along * (place / length));
    };
    const int from = vertexAt(fromType, fromIndex, fromPoint);
    const int to = vertexAt(toType, toIndex, toPoint);
    if (from < 0 || to < 0 || from == to)
      return Velt::InvalidInput;

    // Taken from the edit after both calls of vertexAt(), because the loop in the topology lacks
    // vertices that splitEdge() has made.
    std::vector<int>& loop = edit.faces[face].loop;
    std::rotate(loop.begin(), std::find(loop.begin(), loop.end(), from), loop.end());
    const auto middle = std::find(loop.begin(), loop.end(), to);
    if (middle - loop.begin() < 2 || loop.end() - middle < 2)
      return Velt::InvalidInput;   // adjacent vertices: nothing to split
    // With from = 1 and to = 3, the loop 1, 2, 3, 4, 5 becomes 1, 2, 3 and the new face 3, 4, 5,
    // 1. Both keep the direction of the old face. The loop is shortened before push_back, which
    // may move the faces and leave the reference dangling.
    std::vector<int> other(middle, loop.end());
    other.push_back(from);
    loop.erase(middle + 1, loop.end());
    edit.faces.push_back({std::move(other), face});
    return edit.finish();
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::mergeFacesUsingSelectionSet(int& invalid)
{
  // Counts sets of connected faces that could not be merged, not single faces. Other sets are
  // still merged, and the call fails only if none could be.
  invalid = 0;
  return sdGuarded([&]() -> Velt::ErrorStatus {
    const SdTopology& topology = m->topology;
    SdMeshEdit edit(*this);
    constexpr int kNotSelected = -1, kWaiting = -2;
    std::vector<int> setOf(faceCount(), kNotSelected);   // the first face of the set it belongs to
    for (int face : m->selection.faces)
      setOf[face] = kWaiting;
    bool merged = false;
    for (int start : m->selection.faces)
    {
      if (setOf[start] != kWaiting)
        continue;
      setOf[start] = start;
      std::vector<int> set{start};
      // The set grows while it is searched, so it is walked by index. Faces are connected through
      // shared edges, not through single vertices.
      for (size_t i = 0; i < set.size(); ++i)
        for (int edge : topology.edgesOfFace(set[i]))
          for (int corner : topology.cornersAtEdge(edge))
            if (const int face = topology.faceOf(corner); setOf[face] == kWaiting)
            {
              setOf[face] = start;
              set.push_back(face);
            }

      std::vector<std::pair<int, int>> outline;
      const auto inSet = [&](int corner) { return setOf[topology.faceOf(corner)] == start; };
      for (int face : set)
        for (int i = 0; i < topology.loop(face).size(); ++i)
        {
          const int corner = topology.firstCorner(face) + i;
          const SdIndices corners = topology.cornersAtEdge(topology.edgeAt(corner));
          // An edge with just one corner in the set lies on the outline and keeps the direction of
          // its face. For the quadrilaterals 1, 2, 3, 4 and 2, 5, 6, 3, the edge between 2 and 3
          // drops out and the loop 1, 2, 5, 6, 3, 4 remains.
          if (std::count_if(corners.begin(), corners.end(), inSet) == 1)
            outline.emplace_back(topology.vertexAt(corner), topology.vertexAt(topology.nextCorner(corner)));
        }
      Chains chains = chainsOf(outline);
      // One face can hold one loop only. A set around a hole or one whose outline touches itself
      // at a vertex gives several loops, and a set without a border gives none.
      if (set.size() < 2 || chains.closed.size() != 1 || !chains.open.empty())
      {
        ++invalid;
        continue;
      }
      for (int face : set)
        edit.faces[face].loop.clear();
      // The merged face takes the entry of the first face of its set, so this must follow the
      // clearing of all the loops.
      edit.faces[start].loop = std::move(chains.closed.front());
      merged = true;
    }
    return merged ? edit.finish() : Velt::InvalidInput;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::collapseEdge(int edge, bool atPoint, const VxGePoint3d& point)
{
  if (!has(kSdEdge, edge))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    const std::vector<int> ends{m->topology.edges()[edge].first, m->topology.edges()[edge].second};
    SdMeshEdit edit(*this);
    // The given point counts only if atPoint is set. Otherwise both ends meet in their middle.
    edit.weld(ends, atPoint ? point : sdMiddleOf(m->vertices, {ends.data(), ends.data() + ends.size()}));
    return edit.finish();
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::collapseFace(int face)
{
  if (!has(kSdFace, face))
    return Velt::InvalidInput;
  return sdGuarded([&] {
    const SdIndices loop = m->topology.loop(face);
    SdMeshEdit edit(*this);
    edit.weld({loop.begin(), loop.end()}, sdMiddleOf(m->vertices, loop));
    return edit.finish();
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::addFacesUsingSelectionSet()
{
  return sdGuarded([&]() -> Velt::ErrorStatus {
    std::vector<std::pair<int, int>> steps;   // directed against the existing faces
    for (int edge : m->selection.edges)
    {
      if (!m->topology.isBorder(edge))
        return Velt::InvalidInput;
      // A new face must run along a shared edge against its neighbour, so that both have the same
      // side up. If the existing face runs from 5 to 6, the step is 6 to 5.
      const int start = m->topology.vertexAt(m->topology.cornersAtEdge(edge)[0]);
      steps.emplace_back(m->topology.otherEnd(edge, start), start);
    }
    Chains chains = chainsOf(steps);
    SdMeshEdit edit(*this);
    for (std::vector<int>& loop : chains.closed)
      edit.faces.push_back({std::move(loop), SdMeshEdit::kNoOrigin});
    // An open chain is closed by a new edge from its last vertex to its first. A chain of two
    // vertices is a single edge and cannot bound a face.
    for (std::vector<int>& chain : chains.open)
      if (chain.size() > 2)
        edit.faces.push_back({std::move(chain), SdMeshEdit::kNoOrigin});
    return int(edit.faces.size()) > faceCount() ? edit.finish() : Velt::InvalidInput;
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::flipTriEdge(int edge)
{
  if (!has(kSdEdge, edge) || m->topology.cornersAtEdge(edge).size() != 2)
    return Velt::InvalidInput;
  return sdGuarded([&]() -> Velt::ErrorStatus {
    const SdTopology& topology = m->topology;
    // For both triangles, find the vertex opposite the edge.
    int faces[2], across[2];
    for (int side = 0; side < 2; ++side)
    {
      faces[side] = topology.faceOf(topology.cornersAtEdge(edge)[side]);
      if (topology.loop(faces[side]).size() != 3)
        return Velt::InvalidInput;
      for (int vertex : topology.loop(faces[side]))
        if (vertex != topology.edges()[edge].first && vertex != topology.edges()[edge].second)
          across[side] = vertex;
    }
    // In each triangle, one end of the edge is replaced by the opposite vertex of the other triangle.
    const int start = topology.vertexAt(topology.cornersAtEdge(edge)[0]);
    const int end = topology.otherEnd(edge, start);
    SdMeshEdit edit(*this);
    edit.faces[faces[0]].loop = {start, across[1], across[0]};
    edit.faces[faces[1]].loop = {across[1], end, across[0]};
    // The entry of the old edge is turned into the new diagonal instead of being replaced, so its
    // crease stays with it.
    edit.edges[edge].first = across[0];
    edit.edges[edge].second = across[1];
    return edit.finish();
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setEdgeCreaseUsingSelection(double crease)
{
  // SdCrease::always is tested by itself because it need not pass the range check. Written as a
  // negation, the check also refuses a value that is not a number.
  if (crease != SdCrease::always && !(crease >= SdCrease::none && std::isfinite(crease)))
    return Velt::InvalidInput;
  for (int edge : m->selection.edges)
    m->creases[edge] = crease;
  for (int face : m->selection.faces)
    for (int edge : m->topology.edgesOfFace(face))
      m->creases[edge] = crease;
  for (int vertex : m->selection.vertices)
    for (int edge : m->topology.edgesAtVertex(vertex))
      m->creases[edge] = crease;
  m->renewRevision();
  return Velt::Ok;
}

// --- moving

Velt::ErrorStatus ZqSdPolygonMesh::transformSelection(const VxGeMatrix3d& matrix)
{
  return sdGuarded([&] {
    VxArray<VxGePoint3d> moved = m->vertices;
    // Each vertex must be moved once only, even if several selected items share it, which is why
    // the list has no duplicates.
    for (int vertex : selectedVertices(*m))
      moved[vertex] = matrix * moved[vertex];
    return replaceVertices(moved);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::transform(const VxGeMatrix3d& matrix)
{
  if (matrix.isSingular())
    return Velt::InvalidInput;
  return sdGuarded([&] {
    VxArray<VxGePoint3d> moved = m->vertices;
    for (VxGePoint3d& vertex : moved)
      vertex = matrix * vertex;
    // Checked before the faces are turned, so an overflow is refused while the mesh is still
    // unchanged.
    if (!sdIsFinite(moved))
      return Velt::InvalidInput;
    // A mirroring matrix turns the faces inside out, so their loops are reversed to keep the same
    // side outwards.
    if (matrix.det() < 0.0)
    {
      VxArray<int> faces = m->faceList;
      sdReverseFaces(faces);
      SdTopology turned(moved.length(), faces);
      // Creases are stored by edge number, so the new topology must take over the old order of
      // edges. Both new parts are complete before the first is moved into the mesh.
      turned.orderEdges(m->topology.edges());
      m->faceList = std::move(faces);
      m->topology = std::move(turned);
      m->renewRevision();
    }
    return replaceVertices(moved);
  });
}
