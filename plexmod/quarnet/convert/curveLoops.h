// curveLoops.h
//
// Finds the loops in a net of open curves that meet at their ends: the smallest areas that the curves enclose, and the
// outline around each connected part of the net. Curves are known by their ends alone and are not cut where they cross.
//
// Each curve may be run along in both directions, and each direction belongs to one loop. At a vertex the tracer turns
// as far to the left as it can, seen against the normal, so it runs counter-clockwise round areas and clockwise along the
// outline of the net. A loop that only retraces another backwards does not count.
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
    VxGeVector3d tangent;     // unit, into the curve
    VxGeVector3d curvature;   // towards the inside of the bend; zero on a straight curve
  };
  struct Step
  {
    int curve = 0;
    bool isReversed = false;
  };
  using Loop = std::vector<Step>;   // one behind the other

  // Ends meet within the kernel's resolution. One that meets no other is joined with the nearest within a larger reach.
  explicit CurveLoops(const VxGeVector3d& normal, double reach = 0) : m_normal(normal), m_reach(reach) {}

  // Curves count from 0. False for one that ends where it starts.
  bool add(const End& start, const End& end);
  // Uses up the net. False when the tracer ran into a dead end; the loops found before are there.
  bool trace(std::vector<Loop>& loops);

private:
  // One direction of a curve. Edge 2n runs along curve n, edge 2n + 1 comes back.
  struct Edge
  {
    int start = 0, end = 0;   // vertices
    int loop = -1;
    bool gone = false;   // or taken by the trace under way
  };
  struct Vertex
  {
    VxGePoint3d point;
    std::vector<int> arriving, leaving;
    int place = -1;   // in the trace under way
  };
  using Cell = std::array<double, 3>;
  struct CellHash
  {
    size_t operator()(const Cell& cell) const;
  };

  double gridReach() const { return std::max(2e-6, m_reach); }
  Cell cellAt(const VxGePoint3d& point) const;
  template<class Visit>
  void visitNear(const VxGePoint3d& point, Visit visit) const;   // all vertices within reach, and others
  int vertexAt(const VxGePoint3d& point);
  void joinLooseEnds();
  bool isDeadEnd(int vertex) const;
  void prune(int vertex);
  void remove(int edge);
  int nextEdge(int arriving) const;   // -1: none
  bool traceFrom(int first, std::vector<int>& path);
  bool retracesAnother(const std::vector<int>& path) const;

  VxGeVector3d m_normal;
  double m_reach;
  std::vector<End> m_ends;   // by the edge that starts there
  std::vector<Edge> m_edges;
  std::vector<Vertex> m_vertices;
  std::unordered_map<Cell, std::vector<int>, CellHash> m_cells;   // vertices by place
};
