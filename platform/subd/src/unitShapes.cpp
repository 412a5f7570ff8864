// Makes the seven basic meshes: box, sphere, cylinder, cone, torus, wedge and pyramid. Most of them are rings of
// vertices on top of each other, with bands of faces between them; a ring may shrink to a point. Seen from its upper
// end, every ring runs counter-clockwise, so that the normals of the faces point outwards.

#include "meshData.h"
#include "sdPolygonMesh.h"

#include <array>
#include <unordered_map>

namespace {

constexpr Int64 kMaxFaces = 1 << 24;

struct Ring
{
  int start = 0;
  int count = 0;
};

class Shape
{
public:
  template<class PointAt>
  Ring ring(int count, PointAt&& pointAt)
  {
    const Ring added{points.length(), count};
    for (int i = 0; i < count; ++i)
      points.append(pointAt(i));
    return added;
  }
  // Adds a copy of a ring, scaled about `centre` by `share`. For a share of 0 it is a single point.
  Ring shrunk(Ring outline, const VxGePoint3d& centre, double share)
  {
    return ring(share > 0.0 ? outline.count : 1,
                [&](int i) { return centre + (points[outline.start + i] - centre) * share; });
  }

  void face(std::initializer_list<int> corners)
  {
    faceList.append(int(corners.size()));
    for (int corner : corners)
      faceList.append(corner);
  }
  // Adds the faces between two rings, from vertex number `from` of the rings to number `to`.
  void band(Ring lower, Ring upper, int from, int to)
  {
    for (int i = from; i < to; ++i)
    {
      const int next = (i + 1) % std::max(lower.count, upper.count);
      if (lower.count == 1)
        face({lower.start, upper.start + next, upper.start + i});
      else if (upper.count == 1)
        face({lower.start + i, lower.start + next, upper.start});
      else
        face({lower.start + i, lower.start + next, upper.start + next, upper.start + i});
    }
  }
  void band(Ring lower, Ring upper) { band(lower, upper, 0, std::max(lower.count, upper.count)); }

  // Closes a ring with smaller and smaller rings around `centre`.
  void lid(Ring outline, const VxGePoint3d& centre, int rings, bool atUpperEnd)
  {
    Ring outer = outline;
    for (int left = rings - 1; left >= 0; --left)
    {
      const Ring inner = shrunk(outline, centre, double(left) / rings);
      atUpperEnd ? band(outer, inner) : band(inner, outer);
      outer = inner;
    }
  }

  Velt::ErrorStatus placeIn(ZqSdPolygonMesh& mesh, const VxGeMatrix3d& matrix)
  {
    if (matrix.isSingular())
      return Velt::InvalidInput;
    for (VxGePoint3d& point : points)
      point = matrix * point;
    if (matrix.det() < 0.0)
      sdReverseFaces(faceList);
    return mesh.setMesh(points, faceList);
  }

  VxArray<VxGePoint3d> points;
  VxArray<int> faceList;
};

double share(int i, int count)
{
  return double(i) / count;
}

VxGePoint3d onCircle(double turn, double radius, double z)
{
  return {radius * std::cos(2.0 * M_PI * turn), radius * std::sin(2.0 * M_PI * turn), z};
}

// The surface of the unit box, cut into cells by a grid. Vertices on the edges belong to several sides.
class BoxSurface
{
public:
  explicit BoxSurface(std::array<int, 3> cells) : m_cells(cells) {}

  // Adds the side at the lower or upper end of axis w. Its cells are counted along the axes u and v.
  void side(int u, int v, int w, bool upper)
  {
    std::array<int, 3> at{};
    at[w] = upper ? m_cells[w] : 0;
    const auto corner = [&](int i, int j) {
      at[u] = i;
      at[v] = j;
      return vertex(at);
    };
    const bool alongW = (v - u + 3) % 3 == 1;   // u x v points along w
    for (int i = 0; i < m_cells[u]; ++i)
      for (int j = 0; j < m_cells[v]; ++j)
      {
        const int a = corner(i, j), b = corner(i + 1, j), c = corner(i + 1, j + 1), d = corner(i, j + 1);
        alongW == upper ? shape.face({a, b, c, d}) : shape.face({a, d, c, b});
      }
  }

  Shape shape;

private:
  int vertex(const std::array<int, 3>& at)
  {
    const Int64 key = (Int64(at[0]) * (m_cells[1] + 1) + at[1]) * (m_cells[2] + 1) + at[2];
    const auto [place, isNew] = m_vertices.try_emplace(key, shape.points.length());
    if (isNew)
      shape.points.append(
        VxGePoint3d(share(at[0], m_cells[0]) - 0.5, share(at[1], m_cells[1]) - 0.5, share(at[2], m_cells[2]) - 0.5));
    return place->second;
  }

  std::array<int, 3> m_cells;
  std::unordered_map<Int64, int> m_vertices;
};

// Returns InvalidInput if a count is below 1, and SizeOutOfRange for a shape with too many faces, before it is built.
Velt::ErrorStatus checkCounts(std::initializer_list<int> counts, double faces)
{
  if (*std::min_element(counts.begin(), counts.end()) < 1)
    return Velt::InvalidInput;
  return faces > kMaxFaces ? Velt::SizeOutOfRange : Velt::Ok;
}

}   // namespace

Velt::ErrorStatus ZqSdPolygonMesh::setMeshBox(int alongX, int alongY, int alongZ, const VxGeMatrix3d& matrix)
{
  const double x = alongX, y = alongY, z = alongZ;
  if (const Velt::ErrorStatus status = checkCounts({alongX, alongY, alongZ}, 2 * (x * y + x * z + y * z)))
    return status;
  return sdGuarded([&] {
    BoxSurface box({alongX, alongY, alongZ});
    for (const bool upper : {true, false})
      box.side(0, 1, 2, upper);
    for (const bool upper : {true, false})
      box.side(0, 2, 1, upper);
    for (const bool upper : {true, false})
      box.side(1, 2, 0, upper);
    return box.shape.placeIn(*this, matrix);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshSphere(int around, int bands, const VxGeMatrix3d& matrix)
{
  if (around < 3 || bands < 2)
    return Velt::InvalidInput;
  if (const Velt::ErrorStatus status = checkCounts({around, bands}, double(around) * bands))
    return status;
  return sdGuarded([&] {
    Shape shape;
    Ring below = shape.ring(1, [](int) { return VxGePoint3d(0, 0, -1); });
    for (int i = 1; i <= bands; ++i)
    {
      const double angle = M_PI * share(i, bands);
      const Ring ring =
        i < bands
          ? shape.ring(around, [&](int k) { return onCircle(share(k, around), std::sin(angle), -std::cos(angle)); })
          : shape.ring(1, [](int) { return VxGePoint3d(0, 0, 1); });
      shape.band(below, ring);
      below = ring;
    }
    return shape.placeIn(*this, matrix);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshCylinder(int around, int rings, int bands, const VxGeMatrix3d& matrix)
{
  return setMeshCone(around, rings, bands, 1.0, matrix);
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshCone(int around, int rings, int bands, double topRadius,
                                               const VxGeMatrix3d& matrix)
{
  if (around < 3 || !(topRadius >= 0.0))
    return Velt::InvalidInput;
  if (const Velt::ErrorStatus status = checkCounts({around, rings, bands}, around * (bands + 2.0 * rings)))
    return status;
  return sdGuarded([&] {
    Shape shape;
    const Ring bottom = shape.ring(around, [&](int k) { return onCircle(share(k, around), 1.0, -1.0); });
    Ring top = bottom;
    for (int i = 1; i <= bands; ++i)
    {
      const double radius = 1.0 + (topRadius - 1.0) * share(i, bands);
      const Ring ring = shape.ring(radius > 0.0 ? around : 1, [&](int k) {
        return onCircle(share(k, around), radius, 2.0 * share(i, bands) - 1.0);
      });
      shape.band(top, ring);
      top = ring;
    }
    shape.lid(bottom, {0, 0, -1}, rings, false);
    if (topRadius > 0.0)
      shape.lid(top, {0, 0, 1}, rings, true);
    return shape.placeIn(*this, matrix);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshTorus(int around, int aroundTube, double radius, double tubeRadius,
                                                const VxGeMatrix3d& matrix)
{
  if (around < 3 || aroundTube < 3 || !(radius > 0.0) || !(tubeRadius > 0.0))
    return Velt::InvalidInput;
  if (const Velt::ErrorStatus status = checkCounts({around, aroundTube}, double(around) * aroundTube))
    return status;
  return sdGuarded([&] {
    Shape shape;
    std::vector<Ring> rings;
    for (int i = 0; i < around; ++i)
      rings.push_back(shape.ring(aroundTube, [&](int k) {
        const double angle = 2.0 * M_PI * share(k, aroundTube);
        return onCircle(share(i, around), radius + tubeRadius * std::cos(angle), -tubeRadius * std::sin(angle));
      }));
    for (int i = 0; i < around; ++i)
      shape.band(rings[i], rings[(i + 1) % around]);
    return shape.placeIn(*this, matrix);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshWedge(int bottom, int width, int upright, int slope, int rings,
                                                const VxGeMatrix3d& matrix)
{
  const double outline = double(bottom) + upright + slope;
  if (const Velt::ErrorStatus status =
        checkCounts({bottom, width, upright, slope, rings}, outline * (width + 2.0 * rings)))
    return status;
  return sdGuarded([&] {
    // The triangle at one end begins at the foot of the slope, goes up the slope, down the upright side and back along
    // the bottom. It is swept along -y.
    const VxGePoint3d foot(0.5, 0, -0.5), ridge(-0.5, 0, 0.5), heel(-0.5, 0, -0.5);
    const auto onOutline = [&](int i) {
      return i < slope             ? foot + (ridge - foot) * share(i, slope)
             : i < slope + upright ? ridge + (heel - ridge) * share(i - slope, upright)
                                   : heel + (foot - heel) * share(i - slope - upright, bottom);
    };
    Shape shape;
    std::vector<Ring> sections;
    for (int i = 0; i <= width; ++i)
      sections.push_back(
        shape.ring(int(outline), [&](int k) { return onOutline(k) + VxGeVector3d(0, 0.5 - share(i, width), 0); }));
    int from = 0;
    for (int side : {slope, upright, bottom})
    {
      for (int i = 0; i < width; ++i)
        shape.band(sections[i], sections[i + 1], from, from + side);
      from += side;
    }
    const VxGeVector3d middle(-1.0 / 6.0, 0, -1.0 / 6.0);
    shape.lid(sections.front(), VxGePoint3d(0, 0.5, 0) + middle, rings, false);
    shape.lid(sections.back(), VxGePoint3d(0, -0.5, 0) + middle, rings, true);
    return shape.placeIn(*this, matrix);
  });
}

Velt::ErrorStatus ZqSdPolygonMesh::setMeshPyramid(int sides, int alongSide, int rings, int bands, double topRadius,
                                                  const VxGeMatrix3d& matrix)
{
  if (sides < 3 || !(topRadius >= 0.0))
    return Velt::InvalidInput;
  const double faces = double(sides) * alongSide * (double(bands) + 2.0 * rings);
  if (const Velt::ErrorStatus status = checkCounts({alongSide, rings, bands}, faces))
    return status;
  return sdGuarded([&] {
    Shape shape;
    const auto level = [&](int band) {
      const double radius = 1.0 + (topRadius - 1.0) * share(band, bands), z = 2.0 * share(band, bands) - 1.0;
      return shape.ring(radius > 0.0 ? sides * alongSide : 1, [&](int k) {
        // The normal of the first side points along x.
        const VxGePoint3d start = onCircle((k / alongSide - 0.5) / sides, radius, z);
        const VxGePoint3d end = onCircle((k / alongSide + 0.5) / sides, radius, z);
        return start + (end - start) * share(k % alongSide, alongSide);
      });
    };
    std::vector<Ring> levels;
    for (int i = 0; i <= bands; ++i)
      levels.push_back(level(i));
    shape.lid(levels.front(), {0, 0, -1}, rings, false);
    if (topRadius > 0.0)
      shape.lid(levels.back(), {0, 0, 1}, rings, true);
    for (int side = 0; side < sides; ++side)
      for (int i = 0; i < bands; ++i)
        shape.band(levels[i], levels[i + 1], side * alongSide, (side + 1) * alongSide);
    return shape.placeIn(*this, matrix);
  });
}
