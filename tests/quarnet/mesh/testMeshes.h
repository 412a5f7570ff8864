// Meshes for tests, and common checks of them.
#pragma once

#include "mesh/dbSubDMesh.h"

#include <gtest/gtest.h>

#include <memory>

using MeshPtr = std::unique_ptr<VxDbSubDMesh>;

const VxCmColor red = VxCmColor::fromIndex(1);

// ASSERT_EQ returns from the function it stands in and so needs one that returns void. unitBox(),
// which returns a mesh, could not contain it.
inline void setUnitBox(VxDbSubDMesh& mesh, int level = 0, int cells = 1)
{
  ASSERT_EQ(mesh.setBox(1, 1, 1, cells, cells, cells, level), 0);
}

inline MeshPtr unitBox(int level = 0)
{
  MeshPtr mesh(new VxDbSubDMesh);
  setUnitBox(*mesh, level);
  return mesh;
}

inline VxDbSubentId face(int index)
{
  return VxDbSubentId(VxDb::kFaceSubentType, index);
}
inline VxDbSubentId edge(int index)
{
  return VxDbSubentId(VxDb::kEdgeSubentType, index);
}
inline VxDbSubentId vertex(int index)
{
  return VxDbSubentId(VxDb::kVertexSubentType, index);
}

// Each path has no object ids, only the id of the part, as it is applied to the mesh on which the
// method is called.
inline VxArray<VxDbFullSubentPath> paths(std::initializer_list<VxDbSubentId> ids)
{
  VxArray<VxDbFullSubentPath> paths;
  for (const VxDbSubentId& id : ids)
    paths.append(VxDbFullSubentPath(VxArray<VxDbObjectId>(), id));
  return paths;
}

// Returns the number of parts that the query reports.
inline int count(const VxDbSubDMesh& mesh, Velt::ErrorStatus (VxDbSubDMesh::*query)(int&) const)
{
  // If the query fails, -1 remains, which no real count or level can equal.
  int number = -1;
  EXPECT_EQ((mesh.*query)(number), 0);
  return number;
}
inline int faces(const VxDbSubDMesh& mesh)
{
  return count(mesh, &VxDbSubDMesh::numOfFaces);
}
inline int vertices(const VxDbSubDMesh& mesh)
{
  return count(mesh, &VxDbSubDMesh::numOfVertices);
}
inline int edges(const VxDbSubDMesh& mesh)
{
  return count(mesh, &VxDbSubDMesh::numOfEdges);
}
inline int level(const VxDbSubDMesh& mesh)
{
  return count(mesh, &VxDbSubDMesh::subdLevel);
}

inline double volume(const VxDbSubDMesh& mesh)
{
  // NAN compares unequal to everything, so a failed query can't satisfy a later test for equality.
  double volume = NAN;
  EXPECT_EQ(mesh.computeVolume(volume), 0);
  return volume;
}

inline bool isClosed(const VxDbSubDMesh& mesh)
{
  bool closed = false;
  EXPECT_EQ(mesh.isWatertight(closed), 0);
  return closed;
}

// Returns how many of the first `ofParts` parts of this type are red.
inline int redParts(const VxDbSubDMesh& mesh, int type, int ofParts)
{
  int number = 0;
  for (int i = 0; i < ofParts; ++i)
  {
    VxCmColor color;
    // Status 0 means that the part has a colour of its own. A part without one is not counted,
    // even if the whole mesh is red.
    number += !mesh.getSubentColor(VxDbSubentId(type, i), color) && color == red;
  }
  return number;
}

// Different lengths end only this function, before the loop could read past the shorter array; the
// calling test goes on.
template<class T>
void expectSameArray(const VxArray<T>& a, const VxArray<T>& b)
{
  ASSERT_EQ(a.length(), b.length());
  for (int i = 0; i < a.length(); ++i)
    EXPECT_EQ(a[i], b[i]);
}

// Expects equal meshes, including the order of their edges.
inline void expectSame(const VxDbSubDMesh& a, const VxDbSubDMesh& b)
{
  EXPECT_EQ(level(a), level(b));
  VxArray<VxGePoint3d> pointsA, pointsB;
  a.getSubDividedVertices(pointsA);
  b.getSubDividedVertices(pointsB);
  expectSameArray(pointsA, pointsB);
  VxArray<int> numbersA, numbersB;
  a.getFaceArray(numbersA);
  b.getFaceArray(numbersB);
  expectSameArray(numbersA, numbersB);
  a.getEdgeArray(numbersA);
  b.getEdgeArray(numbersB);
  expectSameArray(numbersA, numbersB);
  // The paths come from the first mesh but query both, which relies on the parts having the same
  // numbers, as compared above.
  VxArray<VxDbFullSubentPath> all;
  for (int type = 1; type <= 3; ++type)
    a.getSubentPath(-1, type, all);
  VxArray<double> creasesA, creasesB;
  a.getCrease(all, creasesA);
  b.getCrease(all, creasesB);
  expectSameArray(creasesA, creasesB);
  for (const VxDbFullSubentPath& path : all)
  {
    VxCmColor colorA, colorB;
    VxDbObjectId materialA, materialB;
    VxGiMapper mapperA, mapperB;
    // The statuses are compared too, so a part with a value in only one mesh counts as a
    // difference. Where neither has one, the variables, new for each part, keep equal defaults.
    EXPECT_EQ(a.getSubentColor(path.subentId(), colorA), b.getSubentColor(path.subentId(), colorB));
    EXPECT_EQ(a.getSubentMaterial(path.subentId(), materialA), b.getSubentMaterial(path.subentId(), materialB));
    EXPECT_EQ(a.getSubentMaterialMapper(path.subentId(), mapperA), b.getSubentMaterialMapper(path.subentId(), mapperB));
    EXPECT_TRUE(colorA == colorB && mapperA == mapperB && materialA.handle() == materialB.handle());
  }
}
