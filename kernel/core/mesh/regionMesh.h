// The triangulation of a region of the plane, which lies inside one polygon and outside others.
//
// Each side of each polygon belongs to exactly one triangle, even if polygons touch or cross slightly. Triangles may then have no
// area or be folded over, but meshes of adjacent regions still fit together. Corners of triangles run counter-clockwise.
#pragma once

#include <gp_XY.hxx>

#include <array>
#include <vector>

namespace kel {

class RegionMesh
{
public:
  // Polygons are lists of indices into `nodes`. The outer one runs counter-clockwise, holes run clockwise.
  RegionMesh(std::vector<gp_XY> nodes, std::vector<std::vector<int>> polygons);

  const std::vector<gp_XY>& nodes() const { return m_nodes; }
  size_t triangleCount() const { return m_corners.size() / 3; }
  std::array<int, 3> triangle(size_t i) const { return {m_corners[3 * i], m_corners[3 * i + 1], m_corners[3 * i + 2]}; }

  // A half-edge is a side as one triangle has it: `half` leads from corner `half % 3` of triangle `half / 3` to the next corner.
  int from(int half) const { return m_corners[half]; }
  int to(int half) const { return from(next(half)); }
  int opposite(int half) const { return m_opposite[half]; }   // half-edge of the neighbour; -1 on the border

  // Inserts a node and returns its index. Returns -1 if the place lies outside the region, or nearer than `room` to a corner or a
  // border of the triangle that contains it. The search starts where the previous one ended.
  int insert(const gp_XY& place, double room);
  // Does the same in the middle of a side between two triangles.
  int insertMidpoint(int half, double room);

  // Returns the triangles that have changed since the previous call.
  std::vector<int> takeChanged();

private:
  class Cutter;

  static int next(int half) { return half - half % 3 + (half + 1) % 3; }   // of the same triangle
  double doubledArea(int a, int b, int c) const;
  double doubledArea(int a, int b, const gp_XY& c) const;
  void link(int half, int other);
  void markChanged(size_t triangle);
  bool shouldFlip(int half) const;
  void flipWhereBetter(std::vector<int> halves);
  bool isCrowded(size_t triangle, const gp_XY& place, double room) const;
  int locate(const gp_XY& place) const;

  std::vector<gp_XY> m_nodes;
  std::vector<int> m_corners, m_opposite;
  std::vector<int> m_changed;
  std::vector<char> m_isChanged;
  int m_last = 0;
};

}   // namespace kel
