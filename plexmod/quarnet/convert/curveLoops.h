// curveLoops.h
//
// Finds the loops in a network of open curves that meet at their ends: the smallest areas that the curves enclose, and the outline
// around each connected part of the network. Only the ends of the curves are considered; curves that cross are not divided there.
//
// Each curve can be followed in both directions, and each direction belongs to one loop. At every vertex the tracer takes the
// leftmost curve, as seen with the normal pointing towards the viewer, so it goes counter-clockwise around areas and clockwise
// along outlines. A loop that is the reverse of another one is left out.
#pragma once

#include "geBase.h"

#include <algorithm>
#include <array>
#include <unordered_map>
#include <vector>

class CurveLoops
{
public:
  struct End
  {
    VxGePoint3d point;
    VxGeVector3d tangent;     // unit vector, directed into the curve
    VxGeVector3d curvature;   // directed towards the centre of curvature; zero on a straight curve
  };
  struct Step
  {
    int curve = 0;
    bool isReversed = false;
  };
  using Loop = std::vector<Step>;   // in the order in which they are followed

  // Ends within the kernel's resolution meet. If only one curve ends at a vertex, it is joined to the nearest other vertex within
  // `reach`.
  explicit CurveLoops(const VxGeVector3d& normal, double reach = 0) : m_normal(normal), m_reach(reach) {}

  // Adds a curve. Curves are numbered from 0. False, and no number, if the curve ends where it starts.
  bool add(const End& start, const End& end);
  // Appends all loops and empties the network. False if the tracer reaches a dead end; the loops found before are kept.
  bool trace(std::vector<Loop>& loops);

private:
  // One direction of a curve. Edge 2n runs along curve n, edge 2n + 1 in reverse.
  struct Edge
  {
    int start = 0, end = 0;   // vertices
    int loop = -1;
    bool gone = false;   // removed, or part of the current trace
  };
  struct Vertex
  {
    VxGePoint3d point;
    std::vector<int> arriving, leaving;
    int place = -1;   // index in the current trace; -1 if it does not contain the vertex
  };
  using Cell = std::array<double, 3>;
  struct CellHash
  {
    size_t operator()(const Cell& cell) const;
  };

  double gridReach() const { return std::max(2e-6, m_reach); }
  Cell cellAt(const VxGePoint3d& point) const;
  template<class Visit>
  void visitNear(const VxGePoint3d& point, Visit visit) const;   // all vertices within reach, possibly others too
  int vertexAt(const VxGePoint3d& point);
  void joinLooseEnds();
  bool isDeadEnd(int vertex) const;
  void prune(int vertex);
  void remove(int edge);
  int nextEdge(int arriving) const;   // -1 if there is none
  bool traceFrom(int first, std::vector<int>& path);
  bool retracesAnother(const std::vector<int>& path) const;

  VxGeVector3d m_normal;
  double m_reach;
  std::vector<End> m_ends;   // by the index of the edge that starts at the end
  std::vector<Edge> m_edges;
  std::vector<Vertex> m_vertices;
  std::unordered_map<Cell, std::vector<int>, CellHash> m_cells;   // indices of vertices by grid cell
};
