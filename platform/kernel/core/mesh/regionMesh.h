// A region of the plane cut up into triangles: what lies inside one polygon and outside others.
//
// Every side of every polygon gets exactly one triangle, whatever the polygons do: where they touch or cross by a little,
// triangles lie flat or are folded over, but what is built from several regions still fits together. Corners of triangles
// run counter-clockwise.
#pragma once

#include <gp_XY.hxx>

#include <array>
#include <vector>

namespace kel {

class RegionMesh
{
public:
  // Polygons as places in `nodes`. The outer one runs counter-clockwise, holes clockwise.
  RegionMesh(std::vector<gp_XY> nodes, std::vector<std::vector<int>> polygons);

  const std::vector<gp_XY>& nodes() const { return m_nodes; }
  size_t size() const { return m_corners.size() / 3; }
  std::array<int, 3> triangle(size_t i) const { return {m_corners[3 * i], m_corners[3 * i + 1], m_corners[3 * i + 2]}; }

  // Half a side is what one triangle has of it: from corner `half % 3` of triangle `half / 3` to its next one.
  int from(int half) const { return m_corners[half]; }
  int to(int half) const { return from(next(half)); }
  int opposite(int half) const { return m_opposite[half]; }   // -1 on the border

  // A new node, or -1 where it would crowd the triangle that it falls into: nearer than `room` to a corner or to the border.
  // The search begins at the last one.
  int insert(const gp_XY& place, double room);
  // The same in the middle of a side between two triangles.
  int halve(int half, double room);

  // Triangles that have changed since they were last asked for.
  std::vector<int> takeChanged();

private:
  class Cutter;

  static int next(int half) { return half - half % 3 + (half + 1) % 3; }   // of the same triangle
  double area(int a, int b, int c) const;                                  // twice
  double areaAt(int a, int b, const gp_XY& c) const;
  void link(int half, int other);
  void touch(size_t triangle);
  bool isBetterTurned(int half) const;
  void settle(std::vector<int> halves);
  bool isCrowded(size_t triangle, const gp_XY& place, double room) const;
  int locate(const gp_XY& place) const;

  std::vector<gp_XY> m_nodes;
  std::vector<int> m_corners, m_opposite;
  std::vector<int> m_changed;
  std::vector<char> m_isChanged;
  int m_last = 0;
};

}   // namespace kel
