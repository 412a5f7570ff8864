/*
 * Turns a face list into tables that lead from faces, edges and vertices to each other. The
 * constructor first lays out the corners, then gives each pair of neighbouring vertices an edge
 * number, and finally collects corners by edge and edges by vertex. Those last two tables depend
 * on the edge numbers, so linkEdges must run again whenever the numbers change, as in orderEdges.
 */
#include "topology.h"

#include <numeric>
#include <tuple>

// Works as a counting sort. Owners {1, 0, 1} give the counts {0, 1, 2}, the starts {0, 1, 3} and
// the items {1, 0, 2}: owner 0 has item 1, owner 1 has items 0 and 2.
SdLinks::SdLinks(int ownerCount, const std::vector<int>& owners, int ownersPerItem)
  : m_start(ownerCount + 1), m_items(owners.size())
{
  for (int owner : owners)
    ++m_start[owner + 1];
  std::partial_sum(m_start.begin(), m_start.end(), m_start.begin());
  std::vector<int> next(m_start.begin(), m_start.end() - 1);
  for (int i = 0; i < int(owners.size()); ++i)
    m_items[next[owners[i]]++] = i / ownersPerItem;
}

SdTopology::SdTopology(int vertexCount, const VxArray<int>& faceList) : m_vertexCount(vertexCount)
{
  m_corners.reserve(faceList.length());
  m_cornerFaces.reserve(faceList.length());
  for (int at = 0; at < faceList.length(); at += faceList[at] + 1)
  {
    const int* loop = faceList.asArrayPtr() + at + 1;
    m_corners.insert(m_corners.end(), loop, loop + faceList[at]);
    // Here faceCount() is still the number of the current face; it grows only when the next line
    // adds the end of the face.
    m_cornerFaces.insert(m_cornerFaces.end(), faceList[at], faceCount());
    m_faceStart.push_back(cornerCount());
  }
  m_vertexCorners = SdLinks(vertexCount, m_corners);
  findEdges();
  linkEdges();
}

// Finds the edges: corners with the same pair of vertices share one. Corners are first grouped by the lower vertex of
// the pair. Within a group, a table over all vertices tells at which corner each higher vertex occurred first.
void SdTopology::findEdges()
{
  const int count = cornerCount();
  std::vector<int> lesser(count), greater(count);
  for (int face = 0; face < faceCount(); ++face)
    for (int corner = m_faceStart[face], end = m_faceStart[face + 1]; corner < end; ++corner)
    {
      const int next = m_corners[corner + 1 < end ? corner + 1 : m_faceStart[face]];
      std::tie(lesser[corner], greater[corner]) = std::minmax(m_corners[corner], next);
    }
  const SdLinks byLesser(m_vertexCount, lesser);
  std::vector<int> firstWithEdge(count);   // for each corner the first one on the same edge
  // An entry of seen counts only if seenBy names the current vertex, so the table need not be
  // cleared for each group.
  std::vector<int> seen(m_vertexCount, -1), seenBy(m_vertexCount, -1);
  for (int vertex = 0; vertex < m_vertexCount; ++vertex)
    for (int corner : byLesser[vertex])
    {
      const int other = greater[corner];
      if (seenBy[other] != vertex)
      {
        seenBy[other] = vertex;
        seen[other] = corner;
      }
      firstWithEdge[corner] = seen[other];
    }

  m_cornerEdges.resize(count);
  m_edges.setPhysicalLength(count / 2 + 1);
  // Groups keep their corners in ascending order, so the first corner of an edge has its number
  // before the others ask for it. In the triangles 0 1 2 and 2 1 3, corner 3 shares edge 1 with
  // corner 1, and that edge runs from 1 to 2.
  for (int corner = 0; corner < count; ++corner)
  {
    const int first = firstWithEdge[corner];
    if (first != corner)
    {
      m_cornerEdges[corner] = m_cornerEdges[first];
      continue;
    }
    m_cornerEdges[corner] = m_edges.length();
    const int start = m_corners[corner];
    m_edges.append(ZqSdEdge{start, start == lesser[corner] ? greater[corner] : lesser[corner]});
  }
}

void SdTopology::linkEdges()
{
  m_edgeCorners = SdLinks(edgeCount(), m_cornerEdges);
  std::vector<int> ends;
  ends.reserve(2 * edgeCount());
  for (const ZqSdEdge& edge : m_edges)
  {
    ends.push_back(edge.first);
    ends.push_back(edge.second);
  }
  m_vertexEdges = SdLinks(m_vertexCount, ends, 2);
}

int SdTopology::findEdge(int a, int b) const
{
  if (a < 0 || b < 0 || a >= m_vertexCount || b >= m_vertexCount)
    return -1;
  // Searching at the end with fewer edges keeps this fast beside a vertex with very many.
  if (edgesAtVertex(a).size() > edgesAtVertex(b).size())
    std::swap(a, b);
  for (int edge : edgesAtVertex(a))
    if (otherEnd(edge, a) == b)
      return edge;
  return -1;
}

bool SdTopology::isClosed() const
{
  for (int edge = 0; edge < edgeCount(); ++edge)
  {
    const SdIndices corners = cornersAtEdge(edge);
    if (corners.size() != 2 || runsForward(corners[0]) == runsForward(corners[1]))
      return false;
  }
  return edgeCount() > 0;
}

bool SdTopology::orderEdges(const VxArray<ZqSdEdge>& edges)
{
  if (edges.length() != edgeCount())
    return false;
  // With equal lengths and no edge found twice, the list must contain each edge once. Members
  // change only after this is certain.
  std::vector<int> newIndex(edgeCount(), -1);
  for (int i = 0; i < edges.length(); ++i)
  {
    const int edge = findEdge(edges[i].first, edges[i].second);
    if (edge < 0 || newIndex[edge] >= 0)
      return false;
    newIndex[edge] = i;
  }
  m_edges = edges;
  for (int& edge : m_cornerEdges)
    edge = newIndex[edge];
  linkEdges();
  return true;
}
