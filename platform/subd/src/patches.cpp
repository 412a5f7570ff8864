#include "sdPatches.h"

#include "meshData.h"
#include "smoothing.h"

#include <algorithm>
#include <map>

namespace {

using Points = std::vector<VxGePoint3d>;
using Slopes = std::vector<VxGeVector3d>;

constexpr int levels = 3;
constexpr Int64 maxSmoothFaces = 1 << 24;

// --- limit positions of the vertices of the last level

// Finds the limit position of a vertex at which a single crease ends. There is no formula for it, so the faces around
// the vertex are subdivided until it does not move any more.
class CreaseEnd
{
public:
  CreaseEnd(const VxGePoint3d& vertex, int along) : m_vertex(vertex.asVector()), m_along(along) {}

  void addFace(const VxArray<VxGePoint3d>& points, int before, int opposite, int after)
  {
    m_faces.push_back({before, after, points[opposite].asVector()});
    m_neighbours[before] = points[before].asVector();
    m_neighbours[after] = points[after].asVector();
  }

  VxGePoint3d limit()
  {
    constexpr int halvings = 50;
    for (int i = 0; i < halvings; ++i)
      smooth();
    return VxGePoint3d::kOrigin + m_vertex;
  }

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

  VxGeVector3d m_vertex;
  int m_along;
  std::vector<Face> m_faces;
  std::map<int, VxGeVector3d> m_neighbours;
};

class LimitPoints
{
public:
  LimitPoints(const SdSmoothing& smoothing, const VxArray<VxGePoint3d>& start)
  {
    smoothing.positions(start, m_points);
    const int count = m_points.length();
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
      }
    }
    // A crease that is still sharp after these levels is treated as always sharp, because the difference is negligible
    // at this size.
    for (const SdSmoothing::SharpEdge& edge : smoothing.sharpEdges())
      for (const auto& [vertex, end] : {std::pair(edge.first, edge.second), std::pair(edge.second, edge.first)})
      {
        around[vertex].creaseEnds += m_points[end].asVector();
        ++around[vertex].creases;
        around[vertex].lastCreaseEnd = end;
      }
    std::map<int, CreaseEnd> creaseEnds;
    for (int vertex = 0; vertex < count; ++vertex)
      if (around[vertex].creases == 1)
        creaseEnds.emplace(vertex, CreaseEnd(m_points[vertex], around[vertex].lastCreaseEnd));
    for (int face = 0; face < smoothing.faceCount() && !creaseEnds.empty(); ++face)
    {
      const SdIndices loop = smoothing.loop(face);
      for (int i = 0; i < 4; ++i)
        if (const auto found = creaseEnds.find(loop[i]); found != creaseEnds.end())
          found->second.addFace(m_points, loop[(i + 1) % 4], loop[(i + 2) % 4], loop[(i + 3) % 4]);
    }
    VxArray<VxGePoint3d> limits = m_points;
    for (int vertex = 0; vertex < count; ++vertex)
    {
      const Around& at = around[vertex];
      const VxGeVector3d own = m_points[vertex].asVector();
      const double n = at.faces;
      if (at.creases == 2)
        limits[vertex] = VxGePoint3d::kOrigin + (own * 4.0 + at.creaseEnds) / 6.0;
      else if (at.creases == 1)
        limits[vertex] = creaseEnds.at(vertex).limit();
      else if (at.creases == 0 && at.faces > 0)
        limits[vertex] = VxGePoint3d::kOrigin + (own * n * n + at.neighbours * 2.0 + at.opposite) / (n * (n + 5.0));
    }
    m_points = std::move(limits);
  }

  const VxGePoint3d& operator[](int vertex) const { return m_points[vertex]; }

private:
  VxArray<VxGePoint3d> m_points;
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

  explicit Side(Points all) : points(std::move(all)), start(slopeAtStart(points.data(), 1)), end(slopeAtEnd(points)) {}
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

struct Grid
{
  explicit Grid(int cells) : size(cells + 1), points(size_t(size) * size) {}

  int size;
  Points points;   // by column; a column runs in the second direction

  VxGePoint3d& at(int x, int y) { return points[size_t(x) * size + y]; }
  Points row(int y)
  {
    Points row;
    for (int x = 0; x < size; ++x)
      row.push_back(at(x, y));
    return row;
  }
  Points column(int x) { return Points(&at(x, 0), &at(x, 0) + size); }

  // True if all points lie in a plane and the sides are straight. Where two such patches meet, both have the same
  // straight edge.
  bool isFlat()
  {
    const VxGePoint3d &a = at(0, 0), &b = at(size - 1, 0), &c = at(size - 1, size - 1), &d = at(0, size - 1);
    const VxGeVector3d across = (c - a).crossProduct(d - b);
    const double extent = std::max(c.distanceTo(a), d.distanceTo(b)), area = across.length();
    constexpr double rounding = 1e-10;
    if (area <= rounding * extent * extent)
      return false;
    for (const VxGePoint3d& point : points)
      if (std::abs((point - a).dotProduct(across)) > rounding * extent * area)
        return false;
    for (const Points& side : {row(0), row(size - 1), column(0), column(size - 1)})
      for (const VxGePoint3d& point : side)
        if ((point - side.front()).crossProduct(side.back() - side.front()).length() > rounding * extent * extent)
          return false;
    return true;
  }
};

ZqSdPatch patchOf(Grid& grid, int face, const Side& bottom, const Side& left)
{
  const int last = grid.size - 1;
  std::vector<Points> rows;
  for (int y = 0; y <= last; ++y)
    rows.push_back(y == 0 ? bottom.control() : Side(grid.row(y)).control());
  ZqSdPatch patch;
  patch.face = face;
  patch.count = grid.size + 2;
  patch.isFlat = grid.isFlat();
  for (int i = 0; i < patch.count; ++i)
  {
    Points column;
    for (const Points& row : rows)
      column.push_back(row[i]);
    for (const VxGePoint3d& point : i == 0 ? left.control() : Side(std::move(column)).control())
      patch.points.append(point);
  }
  for (int i = -3; i <= last + 3; ++i)
    patch.knots.append(std::min(std::max(i, 0), last));
  return patch;
}

// Arranges the limit points of a subdivided quadrilateral in a grid. Each level divides a quadrilateral into four
// quarters, which are numbered in the order of its corners and all begin with the same side.
Grid gridOf(const SdSmoothing& smoothing, const LimitPoints& limits, int firstFace, int depth)
{
  constexpr int right[] = {0, 1, 1, 0}, up[] = {0, 0, 1, 1};
  Grid grid(1 << depth);
  for (int part = 0; part < 1 << 2 * depth; ++part)
  {
    int x = 0, y = 0;
    for (int digit = depth - 1; digit >= 0; --digit)
    {
      const int quarter = part >> 2 * digit & 3;
      x = 2 * x + right[quarter];
      y = 2 * y + up[quarter];
    }
    const SdIndices loop = smoothing.loop(firstFace + part);
    for (int corner = 0; corner < 4; ++corner)
      grid.at(x + right[corner], y + up[corner]) = limits[loop[corner]];
  }
  return grid;
}

Points pointsAlong(const SdSmoothing& smoothing, const LimitPoints& limits, int edge, bool forward)
{
  Points points;
  for (int vertex : smoothing.chain(edge))
    points.push_back(limits[vertex]);
  if (!forward)
    std::reverse(points.begin(), points.end());
  return points;
}

void appendPatches(std::vector<ZqSdPatch>& patches, const SdTopology& topology, const SdSmoothing& smoothing,
                   const LimitPoints& limits, int face)
{
  const int first = smoothing.firstFaceOf(face), corners = topology.loop(face).size();
  if (corners == 4)
  {
    Grid grid = gridOf(smoothing, limits, first, levels);
    patches.push_back(patchOf(grid, face, Side(grid.row(0)), Side(grid.column(0))));
    return;
  }
  for (int i = 0; i < corners; ++i)
  {
    const int corner = topology.firstCorner(face) + i,
              before = topology.firstCorner(face) + (i + corners - 1) % corners;
    Grid grid = gridOf(smoothing, limits, first + (i << 2 * (levels - 1)), levels - 1);
    Side bottom(pointsAlong(smoothing, limits, topology.edgeAt(corner), topology.runsForward(corner)));
    Side left(pointsAlong(smoothing, limits, topology.edgeAt(before), !topology.runsForward(before)));
    bottom.halve(true);
    left.halve(true);
    patches.push_back(patchOf(grid, face, bottom, left));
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
  if (Int64(data.topology.cornerCount()) << 2 * (levels - 1) > maxSmoothFaces)
    return Velt::SizeOutOfRange;
  return sdGuarded([&] {
    const SdSmoothing smoothing(data.topology, data.creases, levels);
    const LimitPoints limits(smoothing, data.vertices);
    for (int face = 0; face < data.topology.faceCount(); ++face)
      appendPatches(patches, data.topology, smoothing, limits, face);
    return Velt::Ok;
  });
}
