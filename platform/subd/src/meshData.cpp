/*
 * Builds the data behind a polygon mesh and carries values per face from one mesh to the next.
 * Topology, creases and normals are derived from the points and the face list when the data is
 * constructed. Values per face are raw bytes, one block of equal size for each face, so they can
 * be copied without knowing their type.
 */
#include "meshData.h"

#include <atomic>
#include <cstring>

int SdFaceValues::add(const void* defaultValue, int size, int faceCount)
{
  const UInt8* bytes = static_cast<const UInt8*>(defaultValue);
  Array array;
  array.defaultValue.assign(bytes, bytes + size);
  array.values.reserve(size_t(size) * faceCount);
  for (int face = 0; face < faceCount; ++face)
    array.values.insert(array.values.end(), bytes, bytes + size);
  m_arrays.push_back(std::move(array));
  return int(m_arrays.size()) - 1;
}

// Adds the arrays in their old order, so ids stay valid. With origins {2, -1}, new face 0 gets the
// value of old face 2; for -1, `at` returns null and new face 1 keeps the default.
SdFaceValues SdFaceValues::carriedTo(const std::vector<int>& origins) const
{
  SdFaceValues carried;
  for (int id = 0; id < int(m_arrays.size()); ++id)
  {
    carried.add(m_arrays[id].defaultValue.data(), sizeOf(id), int(origins.size()));
    for (int face = 0; face < int(origins.size()); ++face)
      if (const UInt8* value = at(id, origins[face]))
        std::memcpy(carried.at(id, face), value, sizeOf(id));
  }
  return carried;
}

SdMeshData::SdMeshData(VxArray<VxGePoint3d> points, VxArray<int> faces)
  : vertices(std::move(points)), faceList(std::move(faces)), topology(vertices.length(), faceList),
    creases(topology.edgeCount())
{
  creases.setLogicalLength(topology.edgeCount());   // all zero, because the array clears its memory
  computeNormals();
  renewRevision();
}

void SdMeshData::renewRevision()
{
  // Atomic, so that meshes built in different threads get different numbers.
  static std::atomic<UInt64> last{0};
  revision = ++last;
}

void SdMeshData::computeNormals()
{
  normals.setLogicalLength(topology.faceCount());
  for (int face = 0; face < topology.faceCount(); ++face)
    normals[face] = sdAreaVector(vertices, topology.loop(face)).normal(VxGeTol(0.0, 0.0));
}

void SdMeshData::setAffected(const std::vector<char>& flags)
{
  affectedFaces.removeAll();
  for (int face = 0; face < int(flags.size()); ++face)
    if (flags[face])
      affectedFaces.append(face);
}

bool sdIsFinite(const VxArray<VxGePoint3d>& points)
{
  return std::all_of(points.begin(), points.end(), [](const VxGePoint3d& p) {
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
  });
}

VxGePoint3d sdMiddleOf(const VxArray<VxGePoint3d>& points, SdIndices vertices)
{
  const VxGePoint3d& start = points[vertices[0]];
  VxGeVector3d sum;
  for (int vertex : vertices)
    sum += points[vertex] - start;
  return start + sum / vertices.size();
}

VxGeVector3d sdAreaVector(const VxArray<VxGePoint3d>& points, SdIndices loop)
{
  const VxGePoint3d& origin = points[loop[0]];   // relative to a corner, to keep precision far from the world's origin
  // Sums a fan of triangles from the first corner; in a concave polygon some count negatively and
  // cancel the excess. A unit square gives 1 + 1 = 2.
  VxGeVector3d sum;
  for (int i = 2; i < loop.size(); ++i)
    sum += (points[loop[i - 1]] - origin).crossProduct(points[loop[i]] - origin);
  return sum;
}

void sdReverseFaces(VxArray<int>& faceList)
{
  // `at` is the place of the corner count, so at + 2 skips the first corner: 4 a b c d becomes 4 a
  // d c b.
  for (int at = 0; at < faceList.length(); at += faceList[at] + 1)
    std::reverse(faceList.begin() + at + 2, faceList.begin() + at + 1 + faceList[at]);
}
