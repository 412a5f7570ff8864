/*
 * Checks what a subdivision mesh shows through its members: their descriptions, the values for a
 * simple box, setting the smooth level, and the answers of a mesh without data. Values go through
 * the helpers that find a member by name, so a renamed member fails as not found. Some counts
 * belong to the plain mesh and others to the subdivided one, and only the latter follow the level.
 */
#include "../mesh/testMeshes.h"

#include "dbCurves.h"
#include "members.h"
#include "vxText.h"

#include <climits>

TEST(MeshMembers, LookAsPalettesExpect)
{
  expectDescriptions(VxDbSubDMesh::desc(), {
                                             "NumberOfEdges: int",
                                             "NumberOfSubDividedVertices: int",
                                             "SmoothLevel: int N754 D6333 Geometry 0 com Smoothness",
                                             "NumberOfFaces: int N757 D6339 Mesh 0 com FaceCount",
                                             "Watertight: bool",
                                             "NumberOfVertices: int N756 D6338 Mesh 0 com VertexCount",
                                             "NumberOfSubDividedFaces: int",
                                             "ComputedSurfaceArea: double",
                                           });
}

TEST(MeshMembers, ReadTheMesh)
{
  const MeshPtr box = unitBox();
  EXPECT_EQ(get<int>(*box, L"NumberOfFaces"), 6);
  EXPECT_EQ(get<int>(*box, L"NumberOfEdges"), 12);
  EXPECT_EQ(get<int>(*box, L"NumberOfVertices"), 8);
  EXPECT_NEAR(get<double>(*box, L"ComputedSurfaceArea"), 6, 1e-12);
  EXPECT_TRUE(get<bool>(*box, L"Watertight"));

  VxDbLine line({0, 0, 0}, {1, 0, 0});
  expectRefusals(*box, line, {L"SmoothLevel"});
}

// If the level is out of range, the nearest possible one is set, which is no failure.
TEST(MeshMembers, LevelIsApproached)
{
  const MeshPtr box = unitBox(3);
  EXPECT_EQ(set(*box, L"SmoothLevel", 1), 0);
  // Each of the 6 faces is split into 4. The vertices are the 8 old ones, one for each of the 12
  // edges and one for each of the 6 faces: 26.
  EXPECT_EQ(get<int>(*box, L"NumberOfSubDividedFaces"), 24);
  EXPECT_EQ(get<int>(*box, L"NumberOfSubDividedVertices"), 26);
  EXPECT_EQ(get<int>(*box, L"NumberOfFaces"), 6);

  EXPECT_EQ(set(*box, L"SmoothLevel", INT_MAX), 0);
  const int highest = get<int>(*box, L"SmoothLevel");
  EXPECT_GT(highest, 1);
  // The level set for INT_MAX must be the highest possible, so one more step up has to fail.
  EXPECT_NE(box->subdDivideUp(), 0);
  EXPECT_EQ(set(*box, L"SmoothLevel", INT_MIN), 0);
  EXPECT_EQ(get<int>(*box, L"SmoothLevel"), 0);
}

TEST(MeshMembers, WithoutMesh)
{
  VxDbSubDMesh empty;
  // Without data the counts are still readable as 0, whereas the level and tightness below report
  // a status.
  for (const wchar_t* name : {L"NumberOfFaces", L"NumberOfEdges", L"NumberOfVertices", L"NumberOfSubDividedFaces",
                              L"NumberOfSubDividedVertices"})
    EXPECT_EQ(get<int>(empty, name), 0) << vxToUtf8(name);
  VxRxValue value;
  EXPECT_EQ(get(empty, L"SmoothLevel", value), Velt::NoMeshData);
  EXPECT_TRUE(value.isEmpty());
  EXPECT_EQ(get(empty, L"Watertight", value), Velt::NoMeshData);
  EXPECT_EQ(set(empty, L"SmoothLevel", 1), Velt::NoMeshData);
}
