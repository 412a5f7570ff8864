// Helpers for tests of meshes: properties that can be compared with formulas.
#pragma once

#include "geMatrix.h"
#include "sdSubDMesh.h"
#include "sdTriangulate.h"

#include <gtest/gtest.h>

#include <initializer_list>
#include <memory>

// The type has to be named for points, as it cannot be deduced from nested braces.
template<class T>
VxArray<T> arrayOf(std::initializer_list<T> values)
{
  VxArray<T> array;
  for (const T& value : values)
    array.append(value);
  return array;
}

// The volume has a sign: it is negative if the faces point inwards. The area adds up without sign.
struct Sums
{
  double volume = 0.0;
  double area = 0.0;
};

// Adds up the tetrahedra between the origin and each triangle. For a closed mesh the parts outside
// cancel, so the origin may lie anywhere. The triangle (1, 0, 0), (0, 1, 0), (0, 0, 1) gives 1 /
// 6.
inline Sums measure(const VxArray<VxGePoint3d>& points, const VxArray<int>& faceList)
{
  struct Context
  {
    const VxArray<VxGePoint3d>& points;
    Sums sums;
  } context{points, {}};
  // A step covers the count and its corners, so a quad at 0 is followed by the next face at 5.
  for (int at = 0; at < faceList.length(); at += faceList[at] + 1)
  {
    // The callback has no captures and gets its state through the data pointer.
    const int count = HI_Triangulate_Face(
      points.asArrayPtr(), nullptr, faceList.asArrayPtr() + at,
      [](void* data, int a, int b, int c) {
        auto& to = *static_cast<Context*>(data);
        const VxGeVector3d pa = to.points[a].asVector(), pb = to.points[b].asVector(), pc = to.points[c].asVector();
        to.sums.volume += pa.dotProduct(pb.crossProduct(pc)) / 6.0;
        to.sums.area += (pb - pa).crossProduct(pc - pa).length() / 2.0;
      },
      &context);
    EXPECT_EQ(count, faceList[at] - 2);
  }
  return context.sums;
}

inline double volumeOf(const ZqSdPolygonMesh& mesh)
{
  return measure(mesh.vertices(), mesh.faceList()).volume;
}

// The box has volume 1 for any number of cells, and 6 * cells * cells faces.
inline void makeBox(ZqSdPolygonMesh& mesh, int cells = 1)
{
  ASSERT_EQ(mesh.setMeshBox(cells, cells, cells, VxGeMatrix3d()), 0);
}

// The caller owns the result. It is returned even if the subdivision has failed.
inline std::unique_ptr<ZqSdSubDMesh> smooth(ZqSdPolygonMesh& mesh, int level)
{
  std::unique_ptr<ZqSdSubDMesh> result(ZqSdCreateSubDMesh(1));
  EXPECT_EQ(result->subdivide(mesh, level), 0);
  return result;
}

// Returns the face of the unit box with this normal.
inline int faceTowards(const ZqSdPolygonMesh& mesh, const VxGeVector3d& direction)
{
  // Takes the first match within about 2.5 degrees.
  for (int face = 0; face < mesh.faceCount(); ++face)
    if (mesh.normals()[face].dotProduct(direction) > 0.999)
      return face;
  ADD_FAILURE() << "no such face";
  // Still a usable index, so the caller can go on after the failure.
  return 0;
}

// Compares everything that a refused operation must not change.
inline void expectSame(const ZqSdPolygonMesh& a, const ZqSdPolygonMesh& b)
{
  // Equal lengths must be certain first, as the loops index both meshes. Values are compared
  // without tolerance.
  ASSERT_EQ(a.vertices().length(), b.vertices().length());
  ASSERT_EQ(a.faceList().length(), b.faceList().length());
  ASSERT_EQ(a.edges().length(), b.edges().length());
  for (int i = 0; i < a.vertices().length(); ++i)
    EXPECT_EQ(a.vertices()[i], b.vertices()[i]);
  for (int i = 0; i < a.faceList().length(); ++i)
    EXPECT_EQ(a.faceList()[i], b.faceList()[i]);
  for (int i = 0; i < a.edges().length(); ++i)
  {
    EXPECT_EQ(a.edges()[i].first, b.edges()[i].first);
    EXPECT_EQ(a.edges()[i].second, b.edges()[i].second);
    EXPECT_EQ(a.creases()[i], b.creases()[i]);
  }
}

inline void copyMesh(const ZqSdPolygonMesh& from, ZqSdPolygonMesh& to)
{
  ASSERT_EQ(to.setMesh(from.vertices(), from.faceList()), 0);
  // Passing the edges also copies their order and directions, which setMesh alone does not take
  // from the other mesh. The selection and values of faces are not copied.
  ASSERT_EQ(to.setEdgeCreaseArray(from.edges(), from.creases()), 0);
}
