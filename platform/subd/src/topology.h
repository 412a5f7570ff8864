// topology.h
//
// The relations between faces, edges and vertices of a polygon mesh. They are computed from the face list alone, in linear time.
// Only the order of the edges can change afterwards.
//
// A corner is a place in the loop of a face. Corners are numbered through all faces. Each has a vertex, and the edge from there to
// the next corner of its face.
#pragma once

#include "sdTypes.h"

#include <algorithm>
#include <vector>

// A range within an array of indices.
struct SdIndices
{
  const int* first = nullptr;
  const int* last = nullptr;

  const int* begin() const { return first; }
  const int* end() const { return last; }
  int size() const { return int(last - first); }
  int operator[](int i) const { return first[i]; }
  bool contains(int value) const { return std::find(first, last, value) != last; }
};

// A list of indices for each owner, all stored in one array.
class SdLinks
{
public:
  SdLinks() = default;
  // owners[i] is the owner of item i / ownersPerItem. Items of one owner keep their order.
  SdLinks(int ownerCount, const std::vector<int>& owners, int ownersPerItem = 1);
  SdIndices operator[](int owner) const
  {
    return {m_items.data() + m_start[owner], m_items.data() + m_start[owner + 1]};
  }

private:
  std::vector<int> m_start;
  std::vector<int> m_items;
};

class SdTopology
{
public:
  SdTopology() = default;
  // The face list must be valid: counts of at least 3, and indices of existing vertices. Edges are numbered in order of appearance.
  SdTopology(int vertexCount, const VxArray<int>& faceList);

  int vertexCount() const { return m_vertexCount; }
  int faceCount() const { return int(m_faceStart.size()) - 1; }
  int edgeCount() const { return m_edges.length(); }
  int cornerCount() const { return int(m_corners.size()); }

  const VxArray<ZqSdEdge>& edges() const { return m_edges; }
  int findEdge(int a, int b) const;   // -1: none

  int firstCorner(int face) const { return m_faceStart[face]; }
  SdIndices loop(int face) const { return part(m_corners, face); }   // vertices
  SdIndices edgesOfFace(int face) const { return part(m_cornerEdges, face); }
  int faceOf(int corner) const { return m_cornerFaces[corner]; }
  int nextCorner(int corner) const   // in the face's loop
  {
    const int face = m_cornerFaces[corner];
    return corner + 1 < m_faceStart[face + 1] ? corner + 1 : m_faceStart[face];
  }
  int vertexAt(int corner) const { return m_corners[corner]; }
  int edgeAt(int corner) const { return m_cornerEdges[corner]; }
  bool runsForward(int corner) const { return m_corners[corner] == m_edges[m_cornerEdges[corner]].first; }
  SdIndices cornersAtEdge(int edge) const { return m_edgeCorners[edge]; }
  SdIndices cornersAtVertex(int vertex) const { return m_vertexCorners[vertex]; }
  SdIndices edgesAtVertex(int vertex) const { return m_vertexEdges[vertex]; }
  int otherEnd(int edge, int vertex) const
  {
    return m_edges[edge].first == vertex ? m_edges[edge].second : m_edges[edge].first;
  }
  bool isBorder(int edge) const { return m_edgeCorners[edge].size() == 1; }
  bool isClosed() const;   // every edge has two faces, which run along it in opposite directions

  // Gives the edges the order and direction that they have in the list. False, and nothing changes, if the list does not have each
  // edge exactly once.
  bool orderEdges(const VxArray<ZqSdEdge>& edges);

private:
  SdIndices part(const std::vector<int>& corners, int face) const
  {
    return {corners.data() + m_faceStart[face], corners.data() + m_faceStart[face + 1]};
  }
  void findEdges();
  void linkEdges();

  int m_vertexCount = 0;
  std::vector<int> m_faceStart{0};   // one more than there are faces
  std::vector<int> m_corners;
  std::vector<int> m_cornerFaces;
  std::vector<int> m_cornerEdges;
  VxArray<ZqSdEdge> m_edges;
  SdLinks m_edgeCorners;
  SdLinks m_vertexCorners;
  SdLinks m_vertexEdges;
};
