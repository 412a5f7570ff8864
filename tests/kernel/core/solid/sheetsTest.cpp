// Tests for regions, meshes, closed sheets, and the repair of bodies.
#include "../kernelTest.h"

#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "planar.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "solid/sheets.h"

#include "geMatrix.h"
#include "gePlane.h"

#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <cmath>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

constexpr double pi = M_PI;

// Returns a rectangle in the plane z = 0 with its normal up or down.
BODY* rectangle(double x, double y, double length, double width, bool up = true)
{
  // The bounds below are symmetric, so (x, y) is the centre and not a corner. The caller must take
  // over the released body.
  const gp_Pln plane(gp_Pnt(x, y, 0), up ? gp::DZ() : -gp::DZ());
  return bodyFrom(BRepBuilderAPI_MakeFace(plane, -length / 2, length / 2, -width / 2, width / 2).Face()).release();
}

// Packs the faces into one list in which each face is its corner count followed by its corner
// indices. faceStarts holds the position of each count. For the cube below the list begins 4, 0,
// 3, 2, 1, 4, 4, 5 and the starts are 0, 5, 10, 15, 20 and 25.
IndexMesh meshOf(const std::vector<VxGePoint3d>& points, const std::vector<std::vector<int>>& faces)
{
  IndexMesh mesh;
  for (const VxGePoint3d& point : points)
    mesh.points.append(point);
  for (const std::vector<int>& face : faces)
  {
    // The start must be taken before the count is appended, as it points at the count and not at
    // the first corner.
    mesh.faceStarts.append(mesh.faceList.length());
    mesh.faceList.append(int(face.size()));
    for (int corner : face)
      mesh.faceList.append(corner);
  }
  return mesh;
}

// Corner i + 4 lies straight above corner i.
const std::vector<VxGePoint3d> corners = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0},
                                          {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};
// Each face runs counterclockwise as seen from outside, so all normals point outwards.
const std::vector<std::vector<int>> cube = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4},
                                            {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}};

// Takes over the new body and checks that every mesh face has an entry in the result, even one
// that yields no face. It uses EXPECT because ASSERT cannot be used in a function that returns a
// value.
BodyPtr fromMesh(const IndexMesh& mesh)
{
  BODY* body = nullptr;
  VxArray<FACE*> faces;
  EXPECT_EQ(VxApp::bodyFromMesh(mesh, body, faces), Velt::Ok);
  EXPECT_EQ(faces.length(), mesh.faceStarts.length());
  return BodyPtr(asBody(body));
}

}   // namespace

TEST(Sheets, RegionsInOnePlane)
{
  // Operation 0 unites, 1 keeps the common part and 2 subtracts. x is the centre of the second
  // square, so at x = 1 the two squares of area 4 share an area of 2. That gives 4 + 4 - 2 = 6
  // united, 2 in common and 4 - 2 = 2 for the rest.
  const struct
  {
    const char* name;
    int operation;
    double x;
    bool up;
    double area;
  } cases[] = {
    {"overlapping", 0, 1, true, 6},  {"side by side", 0, 2, true, 8}, {"side by side, one looks away", 0, 2, false, 8},
    {"common part", 1, 1, false, 2}, {"the rest", 2, 1, false, 2},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    BODY *own = rectangle(0, 0, 2, 2), *other = rectangle(c.x, 0, 2, 2, c.up);
    ASSERT_EQ(VxApp::booleanRegions(c.operation, own, other), Velt::Ok);
    const BodyPtr region(asBody(own));
    // A successful call uses up the second region and clears the pointer to it, so only the first
    // is left to own.
    EXPECT_EQ(other, nullptr);
    EXPECT_NEAR(areaOf(shapeOf(*region)), c.area, 1e-9);
    EXPECT_EQ(region->faces.size(), 1u);
    // The result looks the way of the first region, which is up in every case, even where the
    // second looks down.
    EXPECT_GT(planeOf(region->faces[0]->shape)->Axis().Direction().Z(), 0);
  }
  BODY *left = rectangle(0, 0, 2, 2), *right = rectangle(1, 0, 2, 2);
  ASSERT_EQ(VxApp::booleanRegions(0, left, right), Velt::Ok);
  const BodyPtr overlapping(asBody(left));
  EXPECT_NEAR(areaOf(shapeOf(*overlapping)), 6, 1e-9);
  EXPECT_EQ(overlapping->faces.size(), 1u);

  BODY *own = rectangle(0, 0, 4, 4), *hole = rectangle(0, 0, 1, 1, false);
  ASSERT_EQ(VxApp::booleanRegions(2, own, hole), Velt::Ok);
  const BodyPtr frame(asBody(own));
  // The hole adds a second loop to the one face: 16 - 1 = 15. It is cut although its normal is
  // opposite to that of the large square.
  EXPECT_EQ(frame->loops.size(), 2u);
  EXPECT_NEAR(areaOf(shapeOf(*frame)), 15, 1e-9);

  const BodyPtr tilted(asBody(rectangle(0, 0, 1, 1)));
  ASSERT_TRUE(Base::transformBody(tilted.get(), VxGeMatrix3d::rotation(1, {1, 0, 0})));
  BODY* tool = tilted.get();
  // Regions in different planes are refused. Both pointers must then stay as they were, because
  // frame and tilted still own the bodies.
  EXPECT_EQ(VxApp::booleanRegions(0, own, tool), Velt::NotApplicable);
  EXPECT_EQ(own, frame.get());
  EXPECT_EQ(tool, tilted.get());
}

// The remembered result of a boolean on solids must not be returned for the same call with regions.
TEST(Sheets, SolidsAreNoRegions)
{
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(2, 2, 2).Shape();
  const TopoDS_Shape corner = BRepPrimAPI_MakeBox(gp_Pnt(1, 1, 1), 2, 2, 2).Shape();
  BODY *blank = bodyFrom(block).release(), *tool = bodyFrom(corner).release();
  ASSERT_EQ(VxApp::booleanBodies(2, tool, blank), Velt::Ok);
  // The second pair is made from the very same shapes as the first, so a result remembered by
  // shape and operation would match it.
  const BodyPtr notched(asBody(blank)), own = bodyFrom(block), other = bodyFrom(corner);
  blank = own.get();
  tool = other.get();
  EXPECT_EQ(VxApp::booleanRegions(2, blank, tool), Velt::NotApplicable);
}

TEST(Sheets, MeshesBecomeBodies)
{
  // A closed mesh becomes a solid whatever the orientation of its faces.
  std::vector<std::vector<int>> mixed = cube;
  // Reversing the corners turns this one face inwards, while its neighbours still look out.
  std::reverse(mixed[2].begin(), mixed[2].end());
  for (const auto& faces : {cube, mixed})
  {
    const BodyPtr body = fromMesh(meshOf(corners, faces));
    EXPECT_TRUE(Topo::VxKelBody(body.get()).isSheetBody());
    ASSERT_TRUE(Topo::convertSheetToSolid(body.get()));
    EXPECT_NEAR(volumeOf(shapeOf(*body)), 1, 1e-9);
    ASSERT_TRUE(Topo::convertToDoubleSidedSheet(body.get()));
    EXPECT_FALSE(Topo::VxKelBody(body.get()).isClosedSolid());
  }

  // Meshes that are no closed body: an open one, and one with three faces at an edge. Then a polygon that is not quite
  // flat, and one without area.
  const BodyPtr open = fromMesh(meshOf(corners, {cube[0], cube[2], cube[3]}));
  // Three of the six faces enclose nothing, so the conversion must report failure.
  EXPECT_FALSE(Topo::convertSheetToSolid(open.get()));
  // All three faces use the edge from corner 0 to corner 1. No solid is asked for; fromMesh only
  // checks that a body is made and that each face has its entry.
  fromMesh(meshOf(corners, {{0, 1, 2, 3}, {0, 1, 5, 4}, {0, 1, 6, 7}}));
  std::vector<VxGePoint3d> bent = corners;
  // Moving corner 6 along z bends only the top face. The two upright faces at that corner keep
  // their planes, as z runs within them.
  bent[6].z += 1e-4;
  const BodyPtr slanted = fromMesh(meshOf(bent, cube));
  EXPECT_TRUE(Topo::convertSheetToSolid(slanted.get()));
  BODY* body = nullptr;
  VxArray<FACE*> faces;
  VxArray<VERTEX*> vertices;
  ASSERT_EQ(VxApp::bodyFromMesh(meshOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 1, 3}}), body,
                                faces, &vertices),
            Velt::Ok);
  const BodyPtr triangle(asBody(body));
  // The first triangle has its corners on one line and is dropped. Its entry stays as null, so the
  // results can still be looked up by mesh index.
  EXPECT_EQ(faces[0], nullptr);
  EXPECT_EQ(faces[1], triangle->faces[0]);
  // Point 2 is used only by the dropped triangle, so it has no vertex.
  EXPECT_EQ(vertices[2], nullptr);

  IndexMesh wrong = meshOf(corners, cube);
  // The valid corner indices are 0 to 7. This replaces the first corner of the first face, which
  // is 0 and is put back below.
  wrong.faceList[1] = 8;
  EXPECT_EQ(VxApp::bodyFromMesh(wrong, body, faces), Velt::InvalidInput);
  wrong.faceList[1] = 0;
  // The last face starts at 25 in a list of 30 entries. A count of 5 would need an entry at 30,
  // past the end.
  wrong.faceList[wrong.faceStarts[5]] = 5;
  EXPECT_EQ(VxApp::bodyFromMesh(wrong, body, faces), Velt::InvalidInput);
  // body still pointed to the triangle before these calls, so a refused mesh also clears the
  // result.
  EXPECT_EQ(body, nullptr);
}

TEST(Sheets, ShellsInsideShellsAreVoids)
{
  std::vector<VxGePoint3d> points;
  std::vector<std::vector<int>> faces;
  for (double size : {4., 3., 2., 1.})
  {
    for (std::vector<int> face : cube)
    {
      // The indices are shifted by the points of the larger cubes, so the faces must be added
      // before this cube's own points. The cube of size 3 starts at point 8. The face is copied by
      // the loop, which leaves cube unchanged.
      for (int& corner : face)
        corner += int(points.size());
      faces.push_back(face);
    }
    for (const VxGePoint3d& corner : corners)
      points.push_back(VxGePoint3d((corner.x - 0.5) * size, (corner.y - 0.5) * size, (corner.z - 0.5) * size));
  }
  const BodyPtr body = fromMesh(meshOf(points, faces));
  ASSERT_TRUE(Topo::convertSheetToSolid(body.get()));
  // All cubes share a centre and look outwards, so only their nesting tells matter from void. Size
  // 4 is filled, 3 is hollow, 2 is filled again and 1 is hollow. That makes two lumps with a
  // volume of 44.
  EXPECT_EQ(body->lumps.size(), 2u);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), 64 - 27 + 8 - 1, 1e-9);
}

TEST(Sheets, PatchesAreStitchedOneByOne)
{
  // A sphere made of eight separate spline patches.
  BRepAlgoAPI_Splitter splitter;
  // The tilted axis keeps the poles of the sphere off the three cutting planes.
  const TopoDS_Shape ball =
    entitiesOf(BRepPrimAPI_MakeSphere(gp_Ax2(gp_Pnt(), gp_Dir(1, 2, 3)), 2).Shape(), TopAbs_FACE)[0];
  splitter.SetArguments(listOf({ball}));
  std::vector<TopoDS_Shape> planes;
  for (const gp_Dir& normal : {gp::DX(), gp::DY(), gp::DZ()})
    planes.push_back(BRepBuilderAPI_MakeFace(gp_Pln(gp_Pnt(), normal), -9, 9, -9, 9).Face());
  splitter.SetTools(listOf(planes));
  splitter.Build();
  const std::vector<TopoDS_Shape> patches = entitiesOf(splitter.Shape(), TopAbs_FACE);
  // The planes cut the sphere into octants. Its own seam may divide some of them further, so eight
  // is only the least number.
  ASSERT_GE(patches.size(), 8u);

  BODY* body = nullptr;
  for (const TopoDS_Shape& patch : patches)
  {
    // Each patch is converted on its own, so neighbours have no edge in common and stitching must
    // match their borders by position.
    BODY* next = bodyFrom(BRepBuilderAPI_NurbsConvert(patch, true).Shape()).release();
    // Every face carries the mark, so the count below shows that none lost it in any of the
    // stitches.
    VxApp::attachIntAttribToEntity(asBody(next)->faces[0], "patch", 1);
    if (!body)
      body = next;
    else
    {
      ASSERT_EQ(VxApp::boolStitch(body, next), Velt::Ok);
      ASSERT_EQ(next, nullptr);
    }
  }
  const BodyPtr all(asBody(body));
  EXPECT_EQ(all->faces.size(), patches.size());
  VxArray<ENTITY*> named;
  VxApp::findEntitiesWithIntAttrib(body, "patch", 1, named);
  EXPECT_EQ(size_t(named.length()), patches.size());
  ASSERT_TRUE(Topo::convertSheetToSolid(body));
  EXPECT_NEAR(volumeOf(shapeOf(*all)), 32 * pi / 3, 1e-4);

  BODY *one = rectangle(0, 0, 1, 1), *apart = rectangle(5, 0, 1, 1);
  // The squares are 4 apart. Stitching refuses them and leaves both usable, as the next calls take
  // the same two bodies.
  EXPECT_EQ(VxApp::boolStitch(one, apart), Velt::NotApplicable);
  BODY* sheets[] = {one, apart};
  BODY* both = nullptr;
  EXPECT_EQ(VxApp::stitchToSolid(both, sheets, 2), Velt::NotApplicable);
  ASSERT_EQ(VxApp::stitchSurfaces(both, sheets, 2), Velt::Ok);
  // Unlike boolStitch, stitchSurfaces leaves its inputs alive, so all three bodies have to be
  // deleted.
  for (BODY* sheet : {one, apart, both})
    Base::deleteEntity(sheet);
}

TEST(Sheets, SculptingKeepsWhatSheetsEnclose)
{
  const size_t before = liveEntities();
  const auto sculpt = [](const std::vector<VxGeVector3d>& normals) {
    VxArray<void*> sheets;
    VxArray<int> flags;
    for (const VxGeVector3d& normal : normals)
    {
      // Each disk touches the tip of its normal, at distance 1 from the origin. The planes bound a
      // cube of side 2, whose corners are sqrt 2 from the middle of a disk, so a size of 4 makes
      // the disks overlap well beyond its edges.
      sheets.append(Create::planarDiskBody(VxGePoint3d(normal.x, normal.y, normal.z), normal, 4));
      flags.append(0);
    }
    BODY* solid = nullptr;
    EXPECT_EQ(VxApp::sculptWithSheets(nullptr, true, false, 0, sheets, flags, solid), Velt::Ok);
    return BodyPtr(asBody(solid));
  };
  const std::vector<VxGeVector3d> six = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
  const BodyPtr solid = sculpt(six);
  ASSERT_TRUE(solid);
  EXPECT_TRUE(Topo::VxKelBody(solid.get()).isClosedSolid());
  EXPECT_NEAR(volumeOf(shapeOf(*solid)), 8, 1e-9);
  // Sheets that enclose nothing are no error: the call still returns Ok, but with a null body.
  EXPECT_FALSE(sculpt({six.begin(), six.begin() + 5})) << "one side is open";
  // Only the solid is left. Both calls must use up their disks, including the one that finds no
  // volume.
  EXPECT_EQ(liveEntities(), before + 1);
}

TEST(Sheets, SmallGapsAreClosed)
{
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(40, 30, 20).Shape(), plate = BRepPrimAPI_MakeBox(40, 30, 0.03).Shape();
  BRepFilletAPI_MakeFillet rounded(block);
  rounded.Add(5, TopoDS::Edge(entitiesOf(block, TopAbs_EDGE)[0]));
  const TopoDS_Shape disk = BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeCylinder(20, 0.02).Shape(), true).Shape();
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    double gap;
    bool closes;
    double scale = 1;       // of every face about a point of it
    size_t firstFace = 0;   // those before it are missing
  } cases[] = {
    {"rounded block", rounded.Shape(), 0.01, true},
    {"thin plate", plate, 0.001, true},
    {"faces that overlap are cut exactly", block, 0, true, 1.0001},
    {"too wide", block, 0.5, false},
    {"thin disk without its rim", disk, 0, false, 1, 1},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const std::vector<TopoDS_Shape> faces = entitiesOf(c.body, TopAbs_FACE);
    std::vector<TopoDS_Shape> sheets;
    for (size_t i = c.firstFace; i < faces.size(); ++i)
    {
      gp_Trsf larger, aside;
      // Scaling a flat face about one of its own points keeps it in its plane and only lets it
      // overhang. With 1.0001 a side of 40 grows by 0.004 and the volume enclosed stays exact.
      larger.SetScale(innerPoint(TopoDS::Face(faces[i]))->point, c.scale);
      // The direction changes with i, so neighbouring faces move apart or into each other instead
      // of together. The vector is between 1 and sqrt 2 long, so a face moves by up to 1.41 times
      // the gap.
      aside.SetTranslation(c.gap * gp_Vec(std::cos(i), std::sin(i), std::cos(2 * i)));
      // The product applies larger first and aside second.
      sheets.push_back(BRepBuilderAPI_Transform(faces[i], aside * larger).Shape());
    }
    const Outcome solid = enclosedVolume(sheets);
    // Sheets that do not close still give Ok, with a shape that holds no solid.
    ASSERT_EQ(solid.status, Velt::Ok);
    EXPECT_EQ(entitiesOf(solid.shape, TopAbs_SOLID).size(), c.closes ? 1u : 0u);
    // A face moved by the gap sweeps about the gap times its area, so the allowance grows with
    // both. The plate has a volume of 36 and an area of about 2404, which allows 2.4. With no gap
    // only 1e-6 remains.
    EXPECT_NEAR(volumeOf(solid.shape), c.closes ? volumeOf(c.body) : 0, c.gap * areaOf(c.body) + 1e-6);
  }
}

TEST(Sheets, WhatEndsWithinACellDoesNotDivideIt)
{
  const TopoDS_Shape ball = entitiesOf(BRepPrimAPI_MakeSphere(5).Shape(), TopAbs_FACE)[0];
  // The corners of the square are 2.83 from the centre of a ball of radius 5, so it ends inside
  // without touching the sphere. Neither a second cell nor an extra face may come of it.
  const Outcome cells = cellsBetween({ball, BRepBuilderAPI_MakeFace(gp_Pln(), -2, 2, -2, 2).Shape()});
  ASSERT_EQ(cells.status, Velt::Ok);
  EXPECT_EQ(entitiesOf(cells.shape, TopAbs_SOLID).size(), 1u);
  EXPECT_EQ(entitiesOf(cells.shape, TopAbs_FACE).size(), 1u);
}

TEST(Sheets, WhatRunsThroughAVolumeLeavesNoLineOnIt)
{
  const TopoDS_Shape ball = entitiesOf(BRepPrimAPI_MakeSphere(5).Shape(), TopAbs_FACE)[0];
  const gp_Pln across(gp_Pnt(0, 0, 1), gp_Dir(1, 2, 3));
  // The plane passes about 0.8 from the centre and the rectangle reaches beyond the ball, so it
  // does cut the ball in two. The halves must be joined again, with the sphere as a single face.
  const Outcome whole = enclosedVolume({ball, BRepBuilderAPI_MakeFace(across, -9, 9, -9, 9).Shape()});
  ASSERT_EQ(whole.status, Velt::Ok);
  EXPECT_NEAR(volumeOf(whole.shape), 4 * pi / 3 * 125, 1e-4);
  EXPECT_EQ(entitiesOf(whole.shape, TopAbs_FACE).size(), 1u);
}

TEST(Sheets, CleaningJoinsWhatLooksAlike)
{
  const TopoDS_Shape two = engineBoolean(Combine::unite, BRepPrimAPI_MakeBox(2, 2, 2).Shape(),
                                         BRepPrimAPI_MakeBox(gp_Pnt(2, 0, 0), 2, 2, 2).Shape())
                             .shape;
  // Returns the edge between the blocks on the side at y.
  const auto seamOf = [](const BodyPtr& body, double y) {
    // The blocks meet at x = 2. Asking for the same y at both ends leaves the seam that runs along
    // z on that side.
    for (Edge* edge : body->edges)
    {
      const VxGePoint3d start = Topo::VxKelVertex(edge->start).getPoint(),
                        end = Topo::VxKelVertex(edge->end).getPoint();
      if (start.x == 2 && end.x == 2 && start.y == y && end.y == y)
        return edge;
    }
    // The cast gives both returns the same type, which the lambda needs to deduce its own.
    return static_cast<Edge*>(nullptr);
  };
  for (const bool painted : {false, true})
  {
    const BodyPtr body = bodyFrom(two);
    // Two blocks have 12 faces, and the two that touch are gone. The other eight sides form four
    // pairs that could each become one face.
    ASSERT_EQ(body->faces.size(), 10u);
    if (painted)
      VxApp::attachIntAttribToEntity(seamOf(body, 0)->uses[0]->loop->face, "paint", 1);
    ASSERT_EQ(VxApp::cleanEntity(body.get()), Velt::Ok);
    // Joining all four pairs leaves 6 faces. Paint on one face of a pair makes the two differ, so
    // only three pairs join and 7 are left.
    EXPECT_EQ(body->faces.size(), painted ? 7u : 6u);
  }

  // Only the given edge is removed. An edge that the shape needs stays.
  const BodyPtr body = bodyFrom(two);
  VxArray<ENTITY*> seams;
  seams.append(seamOf(body, 0));
  ASSERT_EQ(VxApp::cleanBodyEntities(seams), Velt::Ok);
  EXPECT_EQ(body->faces.size(), 9u);
  seams[0] = body->edges[0];
  EXPECT_EQ(VxApp::cleanBodyEntities(seams), Velt::NotApplicable);
}

TEST(Sheets, CheckingMendingAndComparing)
{
  BODY *a = nullptr, *b = nullptr;
  ASSERT_EQ(VxApp::box(2, 3, 4, a), Velt::Ok);
  ASSERT_EQ(VxApp::box(2, 3, 4, b), Velt::Ok);
  const BodyPtr one(asBody(a)), other(asBody(b));
  EXPECT_TRUE(Repair::checkEntity(a, 70));
  EXPECT_FALSE(Repair::checkEntity(nullptr, 30));
  EXPECT_TRUE(VxApp::areIdenticalBodies(a, b));
  // A shift of 1e-3 is enough: identical bodies must agree in position and not only in shape.
  ASSERT_TRUE(Base::transformBody(b, VxGeMatrix3d::translation({1e-3, 0, 0})));
  EXPECT_FALSE(VxApp::areIdenticalBodies(a, b));

  // A mesh that intersects itself is only found by the thorough check.
  const BodyPtr crossing =
    fromMesh(meshOf({{0, 0, 0}, {4, 0, 0}, {0, 4, 0}, {1, 1, -1}, {1, 1, 1}, {2, 1, 1}}, {{0, 1, 2}, {3, 4, 5}}));
  // The second triangle stands in the plane y = 1 and pierces the first between (1, 1, 0) and
  // (1.5, 1, 0). They share no corner, and each is sound by itself.
  EXPECT_TRUE(Repair::checkEntity(crossing.get(), 30));
  EXPECT_FALSE(Repair::checkEntity(crossing.get(), 70));

  const BodyPtr insideOut = bodyFrom(BRepPrimAPI_MakeBox(1, 1, 1).Solid().Reversed());
  // Unlike the crossing faces, a solid turned inside out is already found at level 30.
  EXPECT_FALSE(Repair::checkEntity(insideOut.get(), 30));
  ASSERT_EQ(Repair::repairBody(insideOut.get()), Velt::Ok);
  EXPECT_TRUE(Repair::checkEntity(insideOut.get(), 70));
  EXPECT_NEAR(volumeOf(shapeOf(*insideOut)), 1, 1e-9);
}
