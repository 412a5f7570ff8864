#include "sdPatches.h"

#include "meshData.h"
#include "smoothing.h"

#include <algorithm>
#include <map>

namespace {

using Points = std::vector<VxGePoint3d>;
using Slopes = std::vector<VxGeVector3d>;

constexpr int kLevels = 3;
constexpr Int64 kMaxSmoothFaces = 1 << 24;

// --- the limit surface at the vertices of the last level

// Finds the limit position of a vertex at which a single crease ends, and the normal there. There is no formula for them, so the
// faces around the vertex are subdivided until it does not move any more.
class CreaseEnd
{
public:
  CreaseEnd(const VxGePoint3d& vertex, int along) : m_start(vertex), m_along(along) {}

  void addFace(const VxArray<VxGePoint3d>& points, int before, int opposite, int after)
  {
    m_faces.push_back({before, after, points[opposite] - m_start});
    m_neighbours[before] = points[before] - m_start;
    m_neighbours[after] = points[after] - m_start;
  }

  VxGePoint3d limit()
  {
    constexpr int kHalvings = 50, kHalvingsForNormal = 20;   // after more, rounding errors would turn the normal
    for (int i = 0; i < kHalvings; ++i)
    {
      smooth();
      if (i + 1 == kHalvingsForNormal)
        for (const Face& face : m_faces)
          m_normal += (m_neighbours[face.before] - m_vertex).crossProduct(m_neighbours[face.after] - m_vertex);
    }
    return m_start + m_vertex;
  }
  const VxGeVector3d& normal() const { return m_normal; }   // known after limit()

private:
  struct Face
  {
    int before;
    int after;
    VxGeVector3d opposite;
  };

  void smooth()
  {
    const double count = double(m_faces.size());
    VxGeVector3d middles, ends;
    std::map<int, VxGeVector3d> beside;   // by neighbour, the sum of the centres of both faces at the edge to it
    for (Face& face : m_faces)
    {
      face.opposite = (m_vertex + m_neighbours[face.before] + m_neighbours[face.after] + face.opposite) / 4.0;
      middles += face.opposite;
      beside[face.before] += face.opposite;
      beside[face.after] += face.opposite;
    }
    for (auto& [neighbour, at] : m_neighbours)
    {
      const VxGeVector3d sum = m_vertex + at;
      ends += sum;
      at = neighbour == m_along ? sum / 2.0 : (sum + beside[neighbour]) / 4.0;
    }
    m_vertex = ((middles + ends) / count + m_vertex * (count - 3.0)) / count;
  }

  VxGePoint3d m_start;   // the positions below are relative to it, for precision far from the origin
  VxGeVector3d m_vertex;
  VxGeVector3d m_normal;
  int m_along;
  std::vector<Face> m_faces;
  std::map<int, VxGeVector3d> m_neighbours;
};

class LimitPoints
{
public:
  LimitPoints(const SdSmoothing& smoothing, const VxArray<VxGePoint3d>& start) : m_smoothing(smoothing)
  {
    smoothing.positions(start, m_points);
    const int count = m_points.length();
    std::vector<int> corners;
    struct Around
    {
      VxGeVector3d neighbours;   // each counts twice, once for each face at its edge
      VxGeVector3d opposite;
      int faces = 0;
      VxGeVector3d creaseEnds;
      int creases = 0;
      int lastCreaseEnd = 0;
    };
    std::vector<Around> around(count);
    for (int face = 0; face < smoothing.faceCount(); ++face)
    {
      const SdIndices loop = smoothing.loop(face);
      for (int i = 0; i < 4; ++i)
      {
        Around& at = around[loop[i]];
        at.neighbours += m_points[loop[(i + 1) % 4]].asVector() + m_points[loop[(i + 3) % 4]].asVector();
        at.opposite += m_points[loop[(i + 2) % 4]].asVector();
        ++at.faces;
        corners.push_back(loop[i]);
      }
    }
    m_cornersAt = SdLinks(count, corners);
    // A crease that is still sharp after these levels is treated as always sharp, because the difference is negligible
    // at this size.
    for (const SdSmoothing::SharpEdge& edge : smoothing.sharpEdges())
      for (const auto& [vertex, end] : {std::pair(edge.first, edge.second), std::pair(edge.second, edge.first)})
      {
        around[vertex].creaseEnds += m_points[end].asVector();
        ++around[vertex].creases;
        around[vertex].lastCreaseEnd = end;
      }
    m_limits = m_points;
    for (int vertex = 0; vertex < count; ++vertex)
    {
      m_isSmooth.push_back(around[vertex].creases == 0);
      const Around& at = around[vertex];
      const VxGeVector3d own = m_points[vertex].asVector();
      const double n = at.faces;
      if (at.creases == 2)
        m_limits[vertex] = VxGePoint3d::kOrigin + (own * 4.0 + at.creaseEnds) / 6.0;
      else if (at.creases == 1)
      {
        CreaseEnd end(m_points[vertex], at.lastCreaseEnd);
        for (int corner : m_cornersAt[vertex])
          end.addFace(m_points, vertexFrom(corner, 1), vertexFrom(corner, 2), vertexFrom(corner, 3));
        m_limits[vertex] = end.limit();
        m_normalAtCreaseEnd[vertex] = unit(end.normal());
      }
      else if (at.creases == 0 && at.faces > 0)
        m_limits[vertex] = VxGePoint3d::kOrigin + (own * n * n + at.neighbours * 2.0 + at.opposite) / (n * (n + 5.0));
    }
  }

  const VxGePoint3d& operator[](int vertex) const { return m_limits[vertex]; }

  // Tells how far patches follow the tangent plane at a vertex, from 0 to 1. With more and more faces around it, the limit surface
  // becomes a cone, and is flat only in an area that is too small for a patch. Patches that were flat there would meet at an angle
  // further away.
  double flatnessAt(int vertex) const
  {
    constexpr double kFacesOfFlatVertex = 6.0;
    return std::min(1.0, kFacesOfFlatVertex / m_cornersAt[vertex].size());
  }

  // Moves a vector into the tangent plane at a vertex, as far as patches follow it. On a crease, where there is none, returns the
  // vector.
  VxGeVector3d towardsTangentPlane(int vertex, const VxGeVector3d& vector) const
  {
    const VxGeVector3d normal = normalAt(vertex);
    return vector - normal * (vector.dotProduct(normal) * flatnessAt(vertex));
  }

  // Returns a unit normal. It has no length on a crease, or if the faces around the vertex do not form a single ring.
  VxGeVector3d normalAt(int vertex) const
  {
    if (const auto creaseEnd = m_normalAtCreaseEnd.find(vertex); creaseEnd != m_normalAtCreaseEnd.end())
      return creaseEnd->second;
    const SdIndices corners = m_cornersAt[vertex];
    if (!m_isSmooth[vertex] || corners.size() < 3)
      return {};
    const double turn = 2.0 * M_PI / corners.size();
    const double ofNeighbour = 1.0 + std::cos(turn) + std::cos(turn / 2.0) * std::sqrt(2.0 * (9.0 + std::cos(turn)));
    VxGeVector3d x, y;   // derivatives of the limit surface, as weighted sums of the points around
    const int* corner = corners.begin();
    for (int i = 0; i < corners.size(); ++i)
    {
      if (corner == corners.end() || (i > 0 && corner == corners.begin()))
        return {};
      const double angle = turn * i;
      const VxGeVector3d neighbour = m_points[vertexFrom(*corner, 1)].asVector() * ofNeighbour,
                         opposite = m_points[vertexFrom(*corner, 2)].asVector();
      x += neighbour * std::cos(angle) + opposite * (std::cos(angle) + std::cos(angle + turn));
      y += neighbour * std::sin(angle) + opposite * (std::sin(angle) + std::sin(angle + turn));
      const int last = vertexFrom(*corner, 3);
      corner = std::find_if(corners.begin(), corners.end(), [&](int next) { return vertexFrom(next, 1) == last; });
    }
    const VxGeVector3d across = x.crossProduct(y);
    constexpr double kRounding = 1e-10;
    return across.length() > kRounding * x.length() * y.length() ? unit(across) : VxGeVector3d();
  }

  // True if the vertex is smooth but does not have four faces.
  bool isExtraordinary(int vertex) const { return m_isSmooth[vertex] && m_cornersAt[vertex].size() != 4; }

private:
  static VxGeVector3d unit(const VxGeVector3d& vector)
  {
    const double length = vector.length();
    return length > 0.0 ? vector / length : vector;
  }
  int vertexFrom(int corner, int steps) const { return m_smoothing.loop(corner / 4)[(corner + steps) % 4]; }

  const SdSmoothing& m_smoothing;
  VxArray<VxGePoint3d> m_points;   // before the limit
  VxArray<VxGePoint3d> m_limits;
  SdLinks m_cornersAt;            // for each vertex; a corner has the number 4 * face + place in its loop
  std::vector<bool> m_isSmooth;   // false on creases and at their ends
  std::map<int, VxGeVector3d> m_normalAtCreaseEnd;
};

// --- cubic splines through points at the parameters 0, 1, 2 …

// Returns the derivative at the first point of the polynomial through the first five points. It is exact if the curve
// is a single cubic.
VxGeVector3d slopeAtStart(const VxGePoint3d* point, int step)
{
  const auto to = [&](int i) { return point[i * step] - point[0]; };
  return (to(1) * 48.0 - to(2) * 36.0 + to(3) * 16.0 - to(4) * 3.0) / 12.0;
}

VxGeVector3d slopeAtEnd(const Points& points)
{
  return -slopeAtStart(&points.back(), -1);
}

// Returns the derivatives at all points of a spline with continuous curvature. Those at both ends are given.
Slopes slopesOf(const Points& points, const VxGeVector3d& start, const VxGeVector3d& end)
{
  const int last = int(points.size()) - 1;
  Slopes slopes(points.size());
  std::vector<double> factor(points.size(), 0.0);
  slopes[0] = start;
  slopes[last] = end;
  for (int i = 1; i < last; ++i)
  {
    const double pivot = 4.0 - factor[i - 1];
    factor[i] = 1.0 / pivot;
    slopes[i] = ((points[i + 1] - points[i - 1]) * 3.0 - slopes[i - 1]) / pivot;
  }
  for (int i = last - 1; i > 0; --i)
    slopes[i] -= slopes[i + 1] * factor[i];
  return slopes;
}

Points controlPoints(const Points& points, const VxGeVector3d& start, const VxGeVector3d& end)
{
  const Slopes slopes = slopesOf(points, start, end);
  const int last = int(points.size()) - 1;
  Points control{points[0], points[0] + start / 3.0};
  for (int i = 1; i < last; ++i)
  {
    const VxGePoint3d after = points[i] + slopes[i] / 3.0, before = points[i + 1] - slopes[i + 1] / 3.0;
    control.push_back(after + (after - before));
  }
  control.push_back(points[last] - end / 3.0);
  control.push_back(points[last]);
  return control;
}

// --- patches

// A side of a patch. If it is half an edge, its derivatives are those of a curve along the whole edge, because the
// adjacent face may have the whole edge as one side.
struct Side
{
  Points points;
  VxGeVector3d start;
  VxGeVector3d end;

  Side(const LimitPoints& limits, const std::vector<int>& vertices)
  {
    for (int vertex : vertices)
      points.push_back(limits[vertex]);
    start = limits.towardsTangentPlane(vertices.front(), slopeAtStart(points.data(), 1));
    end = limits.towardsTangentPlane(vertices.back(), slopeAtEnd(points));
  }
  Points control() const { return controlPoints(points, start, end); }
  void halve(bool firstHalf)
  {
    const size_t middle = points.size() / 2;
    const VxGeVector3d slope = slopesOf(points, start, end)[middle];
    (firstHalf ? end : start) = slope;
    points =
      firstHalf ? Points(points.begin(), points.begin() + middle + 1) : Points(points.begin() + middle, points.end());
  }
};

// The vertices of a patch.
struct Grid
{
  explicit Grid(int cells) : size(cells + 1), vertices(size_t(size) * size) {}

  int size;
  std::vector<int> vertices;   // by column; a column runs in the second direction

  int& at(int x, int y) { return vertices[size_t(x) * size + y]; }
  std::vector<int> row(int y)
  {
    std::vector<int> row;
    for (int x = 0; x < size; ++x)
      row.push_back(at(x, y));
    return row;
  }
  std::vector<int> column(int x) { return std::vector<int>(&at(x, 0), &at(x, 0) + size); }
};

// True if all points lie in a plane and the sides are straight. Where two such patches meet, both have the same straight edge.
bool isFlat(const std::vector<Side>& rows, const std::vector<Side>& columns)
{
  const VxGePoint3d &a = rows.front().points.front(), &b = rows.front().points.back(), &c = rows.back().points.back(),
                    &d = rows.back().points.front();
  const VxGeVector3d across = (c - a).crossProduct(d - b);
  const double extent = std::max(c.distanceTo(a), d.distanceTo(b)), area = across.length();
  constexpr double kRounding = 1e-10;
  if (area <= kRounding * extent * extent)
    return false;
  for (const Side& row : rows)
    for (const VxGePoint3d& point : row.points)
      if (std::abs((point - a).dotProduct(across)) > kRounding * extent * area)
        return false;
  for (const Side* side : {&rows.front(), &rows.back(), &columns.front(), &columns.back()})
    for (const VxGePoint3d& point : side->points)
      if ((point - side->points.front()).crossProduct(side->points.back() - side->points.front()).length() >
          kRounding * extent * extent)
        return false;
  return true;
}

// Returns the mixed derivative at a corner of a patch, given an estimate and the derivatives there. Near an extraordinary vertex
// the estimate is poor. There, its part along the normal is chosen so that the derivatives across both sides turn with the normal
// as one follows the sides. Otherwise adjacent patches would meet at an angle between their common points.
VxGeVector3d twistAt(Grid& grid, const LimitPoints& limits, int x, int y, const VxGeVector3d& estimate,
                     const VxGeVector3d& alongX, const VxGeVector3d& alongY)
{
  constexpr int kPointsOfPart =
    (1 << (kLevels - 1)) + 1;   // such a patch always has an extraordinary vertex at a corner
  if (grid.size > kPointsOfPart && !limits.isExtraordinary(grid.at(x, y)))
    return estimate;
  const VxGeVector3d normal = limits.normalAt(grid.at(x, y));
  const auto turnOfNormal = [&](int dx, int dy) {
    return (limits.normalAt(grid.at(x + dx, y + dy)) * 4.0 - limits.normalAt(grid.at(x + 2 * dx, y + 2 * dy)) -
            normal * 3.0) /
           2.0;
  };
  const int right = x == 0 ? 1 : -1, up = y == 0 ? 1 : -1;
  const double wanted =
    (turnOfNormal(right, 0).dotProduct(alongY) * right + turnOfNormal(0, up).dotProduct(alongX) * up) / -2.0;
  return estimate + normal * ((wanted - estimate.dotProduct(normal)) * limits.flatnessAt(grid.at(x, y)));
}

ZqSdPatch patchOf(Grid& grid, const LimitPoints& limits, int face, const Side& bottom, const Side& left)
{
  const int last = grid.size - 1;
  std::vector<Side> rows{bottom}, columns{left};
  for (int i = 1; i <= last; ++i)
  {
    rows.emplace_back(limits, grid.row(i));
    columns.emplace_back(limits, grid.column(i));
  }
  std::vector<Points> rowControls;
  for (const Side& row : rows)
    rowControls.push_back(row.control());
  const auto controlSlopes = [&](VxGeVector3d Side::*end, int y) {   // of all columns at one end
    Points slopes;
    for (const Side& column : columns)
      slopes.push_back(VxGePoint3d::kOrigin + column.*end);
    return controlPoints(slopes,
                         twistAt(grid, limits, 0, y, slopeAtStart(slopes.data(), 1), rows[y].start, columns[0].*end),
                         twistAt(grid, limits, last, y, slopeAtEnd(slopes), rows[y].end, columns[last].*end));
  };
  const Points starts = controlSlopes(&Side::start, 0), ends = controlSlopes(&Side::end, last);
  ZqSdPatch patch;
  patch.face = face;
  patch.count = grid.size + 2;
  patch.isFlat = isFlat(rows, columns);
  for (int i = 0; i < patch.count; ++i)
  {
    Points column;
    for (const Points& row : rowControls)
      column.push_back(row[i]);
    for (const VxGePoint3d& point : controlPoints(column, starts[i].asVector(), ends[i].asVector()))
      patch.points.append(point);
  }
  for (int i = -3; i <= last + 3; ++i)
    patch.knots.append(std::min(std::max(i, 0), last));
  return patch;
}

// Arranges the vertices of a subdivided quadrilateral in a grid. Each level divides a quadrilateral into four
// quarters, which are numbered in the order of its corners and all begin with the same side.
Grid gridOf(const SdSmoothing& smoothing, int firstFace, int depth)
{
  constexpr int kRight[] = {0, 1, 1, 0}, kUp[] = {0, 0, 1, 1};
  Grid grid(1 << depth);
  for (int part = 0; part < 1 << 2 * depth; ++part)
  {
    int x = 0, y = 0;
    for (int digit = depth - 1; digit >= 0; --digit)
    {
      const int quarter = part >> 2 * digit & 3;
      x = 2 * x + kRight[quarter];
      y = 2 * y + kUp[quarter];
    }
    const SdIndices loop = smoothing.loop(firstFace + part);
    for (int corner = 0; corner < 4; ++corner)
      grid.at(x + kRight[corner], y + kUp[corner]) = loop[corner];
  }
  return grid;
}

Side sideAlong(const SdSmoothing& smoothing, const LimitPoints& limits, int edge, bool forward)
{
  std::vector<int> vertices = smoothing.chain(edge);
  if (!forward)
    std::reverse(vertices.begin(), vertices.end());
  return Side(limits, vertices);
}

void appendPatches(std::vector<ZqSdPatch>& patches, const SdTopology& topology, const SdSmoothing& smoothing,
                   const LimitPoints& limits, int face)
{
  const int first = smoothing.firstFaceOf(face), corners = topology.loop(face).size();
  if (corners == 4)
  {
    Grid grid = gridOf(smoothing, first, kLevels);
    patches.push_back(patchOf(grid, limits, face, Side(limits, grid.row(0)), Side(limits, grid.column(0))));
    return;
  }
  for (int i = 0; i < corners; ++i)
  {
    const int corner = topology.firstCorner(face) + i,
              before = topology.firstCorner(face) + (i + corners - 1) % corners;
    Grid grid = gridOf(smoothing, first + (i << 2 * (kLevels - 1)), kLevels - 1);
    Side bottom = sideAlong(smoothing, limits, topology.edgeAt(corner), topology.runsForward(corner)),
         left = sideAlong(smoothing, limits, topology.edgeAt(before), !topology.runsForward(before));
    bottom.halve(true);
    left.halve(true);
    patches.push_back(patchOf(grid, limits, face, bottom, left));
  }
}

}   // namespace

Velt::ErrorStatus ZqSdConvertToPatches(const ZqSdPolygonMesh& mesh, std::vector<ZqSdPatch>& patches)
{
  patches.clear();
  VxArray<int> spikes;
  mesh.getVerticesWithValenceCondition(2, 2, spikes);
  if (!spikes.isEmpty())
    return Velt::Degenerate;
  const SdMeshData& data = mesh.data();
  if (Int64(data.topology.cornerCount()) << 2 * (kLevels - 1) > kMaxSmoothFaces)
    return Velt::SizeOutOfRange;
  return sdGuarded([&] {
    const SdSmoothing smoothing(data.topology, data.creases, kLevels);
    const LimitPoints limits(smoothing, data.vertices);
    for (int face = 0; face < data.topology.faceCount(); ++face)
      appendPatches(patches, data.topology, smoothing, limits, face);
    return Velt::Ok;
  });
}
