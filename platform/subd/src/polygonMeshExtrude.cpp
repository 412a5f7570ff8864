// Extrusions. All of them detach the selected faces from the mesh, move them in steps, each of which adds a ring of
// vertices, and close the gaps with side faces. They differ in which faces stay together and in where the rings lie.

#include "meshEdit.h"

#include <functional>
#include <numeric>

namespace {

// The position of a piece after one step.
struct Ring
{
  VxGeMatrix3d move;
  double inset = 0.0;   // by which the outline is offset inwards before the move
};

// Faces that are moved together.
struct Piece
{
  VxGeVector3d area;   // along the mean normal; its length is twice the area
  VxGePoint3d centre;
};

// Returns the rings through which a piece moves. False if it cannot be moved.
using RingMaker = std::function<bool(const Piece&, std::vector<Ring>&)>;

class Groups
{
public:
  explicit Groups(int count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), 0); }
  int of(int item)
  {
    while (m_parent[item] != item)
      item = m_parent[item] = m_parent[m_parent[item]];
    return item;
  }
  void join(int a, int b)
  {
    a = of(a);
    b = of(b);
    m_parent[std::max(a, b)] = std::min(a, b);
  }

private:
  std::vector<int> m_parent;
};

class Extrusion
{
public:
  Extrusion(ZqSdPolygonMesh& mesh, bool connected);
  Velt::ErrorStatus run(const RingMaker& makeRings);

private:
  void joinCorners();
  bool findInsets();
  bool extrudePiece(const std::vector<int>& faces, const RingMaker& makeRings);
  bool addSideFace(int face, int corner, double inset);
  // Returns the number of the moved vertex at a corner. Corners of a piece that share the vertex have the same number.
  int vertexOf(int corner) { return m_corners.of(corner); }
  std::vector<int> cornersOf(int face) const;
  VxGePoint3d insetPoint(int corner, double distance);

  const SdMeshData& m_data;
  const SdTopology& m_topology;
  SdMeshEdit m_edit;
  bool m_connected = false;
  std::vector<char> m_selected;    // faces
  std::vector<char> m_onOutline;   // corners whose edge gets a side face
  Groups m_corners;
  Groups m_faces;
  std::vector<VxGeVector3d> m_insets;   // for each moved vertex, by how much an inset of 1 moves it
  std::vector<int> m_below;             // for each moved vertex, its copy in the last ring but one
  std::vector<int> m_top;               // for each moved vertex, its copy in the last ring
};

Extrusion::Extrusion(ZqSdPolygonMesh& mesh, bool connected)
  : m_data(mesh.data()), m_topology(m_data.topology), m_edit(mesh), m_connected(connected),
    m_selected(m_topology.faceCount()), m_onOutline(m_topology.cornerCount()), m_corners(m_topology.cornerCount()),
    m_faces(m_topology.faceCount()), m_insets(m_topology.cornerCount()), m_below(m_topology.cornerCount()),
    m_top(m_topology.cornerCount())
{
  for (int face : m_data.selection.faces)
    m_selected[face] = true;
  joinCorners();
}

// Joins the corners on both sides of an edge between two faces that stay together. Faces that only touch at a vertex
// are separated there.
void Extrusion::joinCorners()
{
  for (int face : m_data.selection.faces)
    for (int corner : cornersOf(face))
    {
      const SdIndices sides = m_topology.cornersAtEdge(m_topology.edgeAt(corner));
      const int other = sides[0] == corner ? sides[sides.size() - 1] : sides[0];
      if (!m_connected || sides.size() != 2 || !m_selected[m_topology.faceOf(other)] || other == corner)
      {
        m_onOutline[corner] = true;
        continue;
      }
      const int next = m_topology.nextCorner(corner), otherNext = m_topology.nextCorner(other);
      const bool opposite = m_topology.vertexAt(corner) == m_topology.vertexAt(otherNext);
      m_corners.join(corner, opposite ? otherNext : other);
      m_corners.join(next, opposite ? other : otherNext);
      m_faces.join(face, m_topology.faceOf(other));
    }
}

std::vector<int> Extrusion::cornersOf(int face) const
{
  std::vector<int> corners(m_topology.loop(face).size());
  std::iota(corners.begin(), corners.end(), m_topology.firstCorner(face));
  return corners;
}

// Finds in which direction the vertices of the outline are offset, so that both outline edges at a vertex move inwards
// by the same distance. False if the outline has a spike.
bool Extrusion::findInsets()
{
  std::vector<VxGeVector3d> firstInward(m_topology.cornerCount());
  std::vector<char> met(m_topology.cornerCount());
  for (int face : m_data.selection.faces)
    for (int corner : cornersOf(face))
    {
      if (!m_onOutline[corner])
        continue;
      const int next = m_topology.nextCorner(corner);
      const VxGeVector3d along =
        m_data.vertices[m_topology.vertexAt(next)] - m_data.vertices[m_topology.vertexAt(corner)];
      const VxGeVector3d inward = m_data.normals[face].crossProduct(along).normal(VxGeTol(0.0, 0.0));
      for (int vertex : {vertexOf(corner), vertexOf(next)})
        if (!met[vertex])
        {
          met[vertex] = true;
          firstInward[vertex] = inward;
        }
        else
        {
          const double opening = 1.0 + firstInward[vertex].dotProduct(inward);
          if (opening < 1e-6)
            return false;   // a spike
          m_insets[vertex] = (firstInward[vertex] + inward) / opening;
        }
    }
  return true;
}

VxGePoint3d Extrusion::insetPoint(int corner, double distance)
{
  return m_data.vertices[m_topology.vertexAt(corner)] + m_insets[vertexOf(corner)] * distance;
}

Velt::ErrorStatus Extrusion::run(const RingMaker& makeRings)
{
  if (m_data.selection.faces.empty() || !findInsets())
    return Velt::InvalidInput;
  std::vector<std::vector<int>> pieces(m_topology.faceCount());
  for (int face : m_data.selection.faces)
    pieces[m_faces.of(face)].push_back(face);
  for (const std::vector<int>& piece : pieces)
    if (!piece.empty() && !extrudePiece(piece, makeRings))
      return Velt::InvalidInput;
  return m_edit.finish();
}

bool Extrusion::extrudePiece(const std::vector<int>& faces, const RingMaker& makeRings)
{
  Piece piece;
  std::vector<int> lifted;   // numbers of the moved vertices
  const VxGePoint3d start = m_data.vertices[m_topology.loop(faces.front())[0]];
  VxGeVector3d sum;
  for (int face : faces)
  {
    piece.area += sdAreaVector(m_data.vertices, m_topology.loop(face));
    for (int corner : cornersOf(face))
      if (vertexOf(corner) == corner)
      {
        lifted.push_back(corner);
        sum += m_data.vertices[m_topology.vertexAt(corner)] - start;
        m_top[corner] = m_topology.vertexAt(corner);
      }
  }
  piece.centre = start + sum / double(lifted.size());
  std::vector<Ring> rings;
  if (!makeRings(piece, rings))
    return false;

  for (const Ring& ring : rings)
  {
    for (int vertex : lifted)
    {
      m_below[vertex] = m_top[vertex];
      m_top[vertex] = m_edit.points.append(ring.move * insetPoint(vertex, ring.inset));
    }
    for (int face : faces)
      for (int corner : cornersOf(face))
        if (m_onOutline[corner] && !addSideFace(face, corner, ring.inset))
          return false;
  }
  for (int face : faces)
    for (int corner : cornersOf(face))
    {
      const int top = m_top[vertexOf(corner)], next = m_top[vertexOf(m_topology.nextCorner(corner))];
      m_edit.faces[face].loop[corner - m_topology.firstCorner(face)] = top;
      m_edit.edges.push_back({top, next, m_data.creases[m_topology.edgeAt(corner)]});
    }
  return true;
}

// Adds the side face below the edge that starts at a corner. False if the inset has reversed the direction of the edge.
bool Extrusion::addSideFace(int face, int corner, double inset)
{
  const int next = m_topology.nextCorner(corner);
  const VxGeVector3d before = insetPoint(next, 0.0) - insetPoint(corner, 0.0);
  const VxGeVector3d after = insetPoint(next, inset) - insetPoint(corner, inset);
  if (!(after.dotProduct(before) > 1e-9 * before.lengthSqrd()))
    return false;
  const int a = vertexOf(corner), b = vertexOf(next);
  m_edit.faces.push_back({{m_below[a], m_below[b], m_top[b], m_top[a]}, face});
  return true;
}

Velt::ErrorStatus extrudeStraight(ZqSdPolygonMesh& mesh, bool connected, double height, const VxGeVector3d& direction,
                                  double taper)
{
  if (height == 0.0 || !std::isfinite(height) || !(std::fabs(taper) < M_PI_2))
    return Velt::InvalidInput;
  const VxGeVector3d given = direction.normal();
  return sdGuarded([&] {
    return Extrusion(mesh, connected).run([&](const Piece& piece, std::vector<Ring>& rings) {
      const VxGeVector3d along = given.isZeroLength() ? piece.area.normal(VxGeTol(0.0, 0.0)) : given;
      rings.push_back({VxGeMatrix3d::translation(along * height), std::fabs(height) * std::tan(taper)});
      return !along.isZeroLength();
    });
  });
}

// Returns the rings along a path for a piece at the origin. At a corner of the path, the ring is turned to the mean of
// both directions. False if neighbouring points of the path coincide, or if it turns back.
bool ringsAlong(const VxArray<VxGePoint3d>& path, double taper, std::vector<Ring>& rings)
{
  VxGeMatrix3d turned;
  VxGeVector3d heading;
  double length = 0.0;
  for (int i = 1; i < path.length(); ++i)
  {
    const VxGeVector3d arriving = (path[i] - path[i - 1]).normal();
    const VxGeVector3d leaving = i + 1 < path.length() ? (path[i + 1] - path[i]).normal() : arriving;
    const VxGeVector3d across = (arriving + leaving).normal();
    if (arriving.isZeroLength() || leaving.isZeroLength() || across.isZeroLength())
      return false;
    if (i == 1)
      heading = arriving;
    turned = VxGeMatrix3d::rotation(heading.angleTo(across), heading.crossProduct(across)) * turned;
    heading = across;
    length += path[i].distanceTo(path[i - 1]);
    rings.push_back({VxGeMatrix3d::translation(path[i] - path[0]) * turned, length * std::tan(taper)});
  }
  return !rings.empty();
}

Velt::ErrorStatus extrudeAlong(ZqSdPolygonMesh& mesh, bool connected, const VxArray<VxGePoint3d>& path, double taper)
{
  if (!sdIsFinite(path) || !(std::fabs(taper) < M_PI_2))
    return Velt::InvalidInput;
  return sdGuarded([&]() -> Velt::ErrorStatus {
    std::vector<Ring> atOrigin;
    if (!ringsAlong(path, taper, atOrigin))
      return Velt::InvalidInput;
    return Extrusion(mesh, connected).run([&](const Piece& piece, std::vector<Ring>& rings) {
      const VxGeVector3d centre = piece.centre.asVector();
      for (const Ring& ring : atOrigin)
        rings.push_back(
          {VxGeMatrix3d::translation(centre) * ring.move * VxGeMatrix3d::translation(-centre), ring.inset});
      return true;
    });
  });
}

}   // namespace

Velt::ErrorStatus ZqSdPolygonMesh::extrudeFacesUsingSelectionSet(double height, const VxGeVector3d& direction,
                                                                 double taper)
{
  return extrudeStraight(*this, false, height, direction, taper);
}

Velt::ErrorStatus ZqSdPolygonMesh::extrudeConnectedFacesUsingSelectionSet(double height, const VxGeVector3d& direction,
                                                                          double taper, bool)
{
  return extrudeStraight(*this, true, height, direction, taper);
}

Velt::ErrorStatus ZqSdPolygonMesh::extrudeFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper)
{
  return extrudeAlong(*this, false, path, taper);
}

Velt::ErrorStatus ZqSdPolygonMesh::extrudeConnectedFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper)
{
  return extrudeAlong(*this, true, path, taper);
}
