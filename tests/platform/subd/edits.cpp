/*
 * Applies edits such as extruding, splitting, merging and collapsing to small meshes and checks
 * the result by counts, volume and closedness. Many edits work on the selection, so a test selects
 * parts first and then calls the edit. Refused edits must report invalid input and leave vertices,
 * faces, edges and creases equal to a copy. Other tests check that edges keep their numbers and
 * that values of faces pass to new faces. A random sequence of edits at the end builds on its own
 * results.
 */
#include "meshes.h"

#include <functional>
#include <random>

namespace {

using Edit = std::function<Velt::ErrorStatus(ZqSdPolygonMesh&)>;

// Replaces the selection by the faces with these normals. A failed ASSERT leaves only this
// function, so the calling edit still goes on.
void selectFaces(ZqSdPolygonMesh& mesh, std::initializer_list<VxGeVector3d> directions)
{
  ASSERT_EQ(mesh.clearSelectionSet(), 0);
  for (const VxGeVector3d& direction : directions)
    ASSERT_EQ(mesh.appendToSelectionSet(kSdFace, arrayOf({faceTowards(mesh, direction)})), 0);
}

// Edits that get along as their direction follow the normals of the faces. Extruding top and right
// one by one by 1 thus adds two boxes of volume 1.
const VxGeVector3d top(0, 0, 1), right(1, 0, 0), back(0, 1, 0), along;

// Splits the top face between the middles of two opposite edges. This relies on the edges of a
// face being listed in order around it, so that entries 0 and 2 of a quad lie opposite each other.
// The split adds one face and two vertices.
Velt::ErrorStatus halveTop(ZqSdPolygonMesh& mesh)
{
  const int face = faceTowards(mesh, top);
  VxArray<int> edges;
  mesh.getSubentAdjacentEdgeIdxArray(kSdFace, face, edges);
  const auto middle = [&](int edge) {
    const ZqSdEdge ends = mesh.edges()[edge];
    return mesh.vertices()[ends.first] + (mesh.vertices()[ends.second] - mesh.vertices()[ends.first]) * 0.5;
  };
  return mesh.splitFace(face, kSdEdge, edges[0], middle(edges[0]), kSdEdge, edges[2], middle(edges[2]));
}

}   // namespace

TEST(Edits, onTheUnitBox)
{
  const double slope = 0.25;   // of the walls
  // The counts follow from the border of the extruded area: each of its edges adds a wall and each
  // of its corners a vertex. One quad gives 6 + 4 faces and 8 + 4 vertices. Top and right together
  // have a border of six edges, which gives 12 and 14. Separately they have eight, which gives 14
  // and 16.
  const struct
  {
    const char* name;
    Edit edit;
    int faces, vertices;
    double volume;
  } cases[] = {
    {"top out",
     [](auto& mesh) {
       selectFaces(mesh, {top});
       return mesh.extrudeFacesUsingSelectionSet(1.0, along, 0.0);
     },
     10, 12, 2.0},
    {"top in",
     [](auto& mesh) {
       selectFaces(mesh, {top});
       return mesh.extrudeFacesUsingSelectionSet(-0.5, along, 0.0);
     },
     10, 12, 0.5},
    {"top out, leaning walls",
     [=](auto& mesh) {
       selectFaces(mesh, {top});
       // A lean of 0.25 per unit of height moves each side of the top inwards by 0.25. The new top
       // measures 0.5 by 0.5, so the added frustum has the volume (1 + 0.5 + 0.25) / 3.
       return mesh.extrudeFacesUsingSelectionSet(1.0, along, std::atan(slope));
     },
     10, 12, 1.0 + (1.0 + 0.5 + 0.25) / 3.0},
    {"top sideways",
     [](auto& mesh) {
       selectFaces(mesh, {top});
       // The length of the direction does not matter. A distance of sqrt(2) along the diagonal
       // moves the top by 1 sideways and by 1 upwards, and only the height adds volume.
       return mesh.extrudeFacesUsingSelectionSet(std::sqrt(2.0), VxGeVector3d(3, 0, 3), 0.0);
     },
     10, 12, 2.0},
    {"two together",
     [](auto& mesh) {
       selectFaces(mesh, {top, right});
       // The pair moves by 1 along the diagonal between both normals. Each face advances by 1 /
       // sqrt(2) along its own normal, so both together add sqrt(2).
       return mesh.extrudeConnectedFacesUsingSelectionSet(1.0, along, 0.0, false);
     },
     12, 14, 1.0 + std::sqrt(2.0)},
    {"two one by one",
     [](auto& mesh) {
       selectFaces(mesh, {top, right});
       return mesh.extrudeFacesUsingSelectionSet(1.0, along, 0.0);
     },
     14, 16, 3.0},
    {"around a corner",
     [](auto& mesh) {
       selectFaces(mesh, {top});
       // The path starts away from the face, so only its steps count. They are 2, 1 and 1 long and
       // add the volume 4, with four walls and four vertices for each step.
       return mesh.extrudeConnectedFacesAlongPath(arrayOf<VxGePoint3d>({{5, 5, 5}, {5, 5, 7}, {5, 5, 8}, {5, 5, 9}}),
                                                  0.0);
     },
     18, 20, 5.0},
    {"halved", halveTop, 7, 10, 1.0},
    {"halved and merged",
     [](auto& mesh) {
       int invalid = -1;
       EXPECT_EQ(halveTop(mesh), 0);
       // Both halves of the top have exactly this normal. Merging them restores six faces, but the
       // two vertices in the middles of the edges stay, hence 10 vertices.
       for (int face = 0; face < mesh.faceCount(); ++face)
         if (mesh.normals()[face] == top)
           mesh.appendToSelectionSet(kSdFace, arrayOf({face}));
       const auto status = mesh.mergeFacesUsingSelectionSet(invalid);
       EXPECT_EQ(invalid, 0);
       return status;
     },
     6, 10, 1.0},
    {"edge collapsed", [](auto& mesh) { return mesh.collapseEdge(0, false, {}); }, 6, 7, 5.0 / 6.0},
    {"edge collapsed to its end",
     [](auto& mesh) { return mesh.collapseEdge(0, true, mesh.vertices()[mesh.edges()[0].first]); }, 6, 7, 5.0 / 6.0},
    {"face collapsed", [](auto& mesh) { return mesh.collapseFace(0); }, 5, 5, 1.0 / 3.0},
  };
  for (const auto& test : cases)
  {
    SCOPED_TRACE(test.name);
    ZqSdPolygonMesh mesh;
    makeBox(mesh);
    ASSERT_EQ(test.edit(mesh), 0);
    EXPECT_EQ(mesh.faceCount(), test.faces);
    EXPECT_EQ(mesh.vertices().length(), test.vertices);
    EXPECT_TRUE(mesh.closed);
    EXPECT_NEAR(volumeOf(mesh), test.volume, 1e-9);
  }
}

// Extrudes a face along a path that turns by a right angle. Each ring of vertices must lie across the path.
TEST(Edits, extrusionTurnsWithThePath)
{
  ZqSdPolygonMesh mesh;
  makeBox(mesh);
  selectFaces(mesh, {top});
  // The path climbs by 5 from the middle of the top and then runs 5 to the right, so the last ring
  // is upright at x = 5.
  ASSERT_EQ(mesh.extrudeFacesAlongPath(arrayOf<VxGePoint3d>({{0, 0, 0.5}, {0, 0, 5.5}, {5, 0, 5.5}}), 0.0), 0);
  EXPECT_TRUE(mesh.closed);
  // The right side of the box has this normal too. The extruded face is found first because the
  // top is face 0 and keeps that number. The check of x below would fail for the side of the box.
  const int end = faceTowards(mesh, right);
  VxArray<int> loop;
  mesh.getSubentVertIdxArray(kSdFace, end, loop);
  for (int vertex : loop)
  {
    EXPECT_NEAR(mesh.vertices()[vertex].x, 5.0, 1e-12);
    // The end face is one unit high around z = 5.5, so its corners lie at 5 and 6.
    EXPECT_NEAR(std::fabs(mesh.vertices()[vertex].z - 5.5), 0.5, 1e-12);
  }
}

TEST(Edits, lidAndSpin)
{
  ZqSdPolygonMesh mesh;
  makeBox(mesh);
  selectFaces(mesh, {top});
  // The deletion works on the affected faces, not on the selection itself, so they must be derived
  // from it first.
  ASSERT_EQ(mesh.updateAffectedFaces(), 0);
  ASSERT_EQ(mesh.deleteAffectedFaces(), 0);
  EXPECT_EQ(mesh.faceCount(), 5);
  EXPECT_FALSE(mesh.closed);
  VxArray<int> border;
  for (int edge = 0; edge < mesh.edges().length(); ++edge)
  {
    VxArray<int> faces;
    mesh.getSubentAdjacentFaceIdxArray(kSdEdge, edge, faces);
    // An edge with a single face lies on the border of the hole. Without the top there are four.
    if (faces.length() == 1)
      border.append(edge);
  }
  ASSERT_EQ(border.length(), 4);
  // Make a triangle from two edges of the border, and another one from its third side and the remaining two edges.
  ASSERT_EQ(mesh.appendToSelectionSet(kSdEdge, arrayOf({border[0], border[1]})), 0);
  ASSERT_EQ(mesh.addFacesUsingSelectionSet(), 0);
  // The new third side is the last edge, because new edges are appended. The selection is not
  // cleared in between, so the test counts on the first call having emptied it.
  ASSERT_EQ(mesh.appendToSelectionSet(kSdEdge, arrayOf({border[2], border[3], mesh.edges().length() - 1})), 0);
  ASSERT_EQ(mesh.addFacesUsingSelectionSet(), 0);
  EXPECT_TRUE(mesh.closed);
  EXPECT_NEAR(volumeOf(mesh), 1.0, 1e-12);

  const int common = mesh.edges().length() - 1;
  const ZqSdEdge before = mesh.edges()[common];
  // The last edge is now the diagonal of the lid. Flipping joins the other two corners under the
  // same edge number. The lid is flat, so the volume stays 1.
  ASSERT_EQ(mesh.flipTriEdge(common), 0);
  const ZqSdEdge after = mesh.edges()[common];
  EXPECT_TRUE(after.first != before.first && after.first != before.second && after.second != before.first);
  EXPECT_TRUE(mesh.closed);
  EXPECT_NEAR(volumeOf(mesh), 1.0, 1e-12);
}

TEST(Edits, refusedOnesChangeNothing)
{
  ZqSdPolygonMesh box, tetrahedron;
  makeBox(box);
  // In a tetrahedron all vertices are joined already. A flipped edge would therefore double an
  // existing one, and a collapse would leave too little for a solid.
  ASSERT_EQ(tetrahedron.setMesh(arrayOf<VxGePoint3d>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}),
                                arrayOf({3, 0, 2, 1, 3, 0, 1, 3, 3, 1, 2, 3, 3, 2, 0, 3})),
            0);
  int invalid = 0;
  // Wraps an edit so that one part is selected first. The edit is captured by value, because the
  // parameter may refer to a temporary that is gone when the table is run.
  const auto selecting = [](int type, int index, const Edit& edit) {
    return [=](ZqSdPolygonMesh& mesh) {
      EXPECT_EQ(mesh.appendToSelectionSet(type, arrayOf({index})), 0);
      return edit(mesh);
    };
  };
  // The box has edges 0 to 11, so 12 is out of range. Its faces are quads, so none of its edges
  // can be flipped between triangles. Walls leaning by 1 radian would move inwards by about 1.56
  // at height 1 and cross. The product of the two scalings overflows to infinity.
  const std::pair<ZqSdPolygonMesh*, Edit> cases[] = {
    {&tetrahedron, [](auto& mesh) { return mesh.collapseEdge(0, false, {}); }},
    {&tetrahedron, [](auto& mesh) { return mesh.collapseFace(0); }},
    {&tetrahedron, [](auto& mesh) { return mesh.flipTriEdge(0); }},
    {&box, [](auto& mesh) { return mesh.flipTriEdge(0); }},
    {&box, [](auto& mesh) { return mesh.collapseEdge(12, false, {}); }},
    {&box,
     [](auto& mesh) {
       return mesh.collapseEdge(0, true, {NAN, 0, 0});
     }},
    {&box, [](auto& mesh) { return mesh.splitFace(0, kSdVertex, 0, {}, kSdVertex, 1, {}); }},
    {&box, [](auto& mesh) { return mesh.splitFace(0, kSdEdge, 0, {}, kSdEdge, 0, {}); }},
    {&box, [](auto& mesh) { return mesh.splitFace(0, kSdEdge, 0, {}, kSdFace, 0, {}); }},
    {&box, [](auto& mesh) { return mesh.extrudeFacesUsingSelectionSet(1.0, along, 0.0); }},
    {&box, selecting(kSdFace, 0, [](auto& mesh) { return mesh.extrudeFacesUsingSelectionSet(0.0, along, 0.0); })},
    {&box, selecting(kSdFace, 0, [](auto& mesh) { return mesh.extrudeFacesUsingSelectionSet(1.0, along, 1.0); })},
    {&box, selecting(kSdFace, 0,
                     [](auto& mesh) {
                       // The path turns straight back at its second point, so no ring can lie
                       // across both of its parts.
                       return mesh.extrudeFacesAlongPath(arrayOf<VxGePoint3d>({{0, 0, 0}, {0, 0, 1}, {0, 0, 0}}), 0.0);
                     })},
    {&box, selecting(kSdFace, 0, [&](auto& mesh) { return mesh.mergeFacesUsingSelectionSet(invalid); })},
    {&box, selecting(kSdEdge, 0, [](auto& mesh) { return mesh.addFacesUsingSelectionSet(); })},
    {&box, selecting(kSdEdge, 0, [](auto& mesh) { return mesh.setEdgeCreaseUsingSelection(-2.0); })},
    {&box, selecting(kSdEdge, 0, [](auto& mesh) { return mesh.setEdgeCreaseUsingSelection(NAN); })},
    {&box, [](auto& mesh) { return mesh.transform(VxGeMatrix3d::scaling(1e300) * VxGeMatrix3d::scaling(1e300)); }},
  };
  for (const auto& [start, edit] : cases)
  {
    SCOPED_TRACE(&edit - &cases[0].second);
    ZqSdPolygonMesh mesh;
    // Cases share their start mesh, so each one edits a copy and the original serves for the
    // comparison.
    copyMesh(*start, mesh);
    EXPECT_EQ(edit(mesh), Velt::InvalidInput);
    expectSame(mesh, *start);
  }
  // Merging a single face writes this number although the merge is refused. The case captures it
  // by reference, so it can be checked here.
  EXPECT_EQ(invalid, 1);
}

// Callers store the colours of edges by their numbers, so edges must keep their order. Colours of faces are values that
// move with the faces.
TEST(Edits, partsKeepTheirOrderAndValues)
{
  ZqSdPolygonMesh mesh;
  makeBox(mesh);
  for (int edge = 0; edge < 12; ++edge)
  {
    // The crease goes to all selected edges. Without clearing, each round would overwrite the
    // values of the edges before it.
    mesh.clearSelectionSet();
    mesh.appendToSelectionSet(kSdEdge, arrayOf({edge}));
    mesh.setEdgeCreaseUsingSelection(edge + 1.0);
  }
  mesh.clearSelectionSet();
  int id = -1;
  const int none = 0;
  ASSERT_EQ(mesh.addPerFaceDataArray(&none, sizeof none, id), 0);
  ASSERT_EQ(mesh.setPerFaceDataArray(id, arrayOf({1, 2, 3, 4, 5, 6}).asArrayPtr()), 0);
  const auto values = [&] {
    VxArray<int> all;
    // A face without a value shows up as -1, which none of the assigned values is.
    for (int face = 0, value = 0; face < mesh.faceCount(); ++face)
      all.append(mesh.getPerFaceData(&value, id, face) ? value : -1);
    return std::vector<int>(all.begin(), all.end());
  };
  ASSERT_EQ(halveTop(mesh), 0);
  // The divided face keeps its number, and its second half is appended as face 6 with the same
  // value.
  EXPECT_EQ(values(), (std::vector<int>{1, 2, 3, 4, 5, 6, 1}));
  for (int edge = 0; edge < 12; ++edge)
    EXPECT_EQ(mesh.creases()[edge], edge + 1.0);
  // The edges 0 and 2 of the box were divided. Their second halves inherit the creases 1 and 3,
  // and the sum leaves open which half comes first. The new edge across the face has no crease.
  EXPECT_EQ(mesh.creases()[12] + mesh.creases()[13], 1.0 + 3.0);   // second halves of the two divided edges
  EXPECT_EQ(mesh.creases()[14], 0.0);

  mesh.appendToSelectionSet(kSdFace, arrayOf({2}));
  ASSERT_EQ(mesh.extrudeFacesUsingSelectionSet(1.0, along, 0.0), 0);
  // Face 2 has the value 3, and the walls that its extrusion appends take it over.
  for (int face = 7; face < mesh.faceCount(); ++face)
    EXPECT_EQ(values()[face], 3);
  // Mirroring reverses the faces, but keeps the numbers of all parts.
  ZqSdPolygonMesh before;
  copyMesh(mesh, before);
  VxGeMatrix3d mirrored;
  mirrored(0, 0) = -1.0;
  ASSERT_EQ(mesh.transform(mirrored), 0);
  // A mirrored mesh whose faces were not reversed would have a negative volume. The second
  // mirroring must restore the very same lists.
  EXPECT_GT(mesh.orientation, 0.0);
  ASSERT_EQ(mesh.transform(mirrored), 0);
  expectSame(mesh, before);
}

TEST(Edits, randomOnesKeepTheMeshClosed)
{
  std::mt19937 random(7);
  const auto below = [&](int count) { return int(random() % unsigned(count)); };
  // Gives a number from -2 to 2 in steps of 0.002, including 0 and negative distances.
  const auto number = [&] { return (below(2001) - 1000) / 500.0; };
  ZqSdPolygonMesh mesh, before;
  int accepted = 0;
  // The limit on tries ends the loop even if nearly all edits are refused.
  for (int tries = 0; accepted < 1000 && tries < 20000; ++tries)
  {
    // The first round starts from an empty mesh and so makes a box. Starting anew above 300 faces
    // keeps later rounds quick.
    if (mesh.faceCount() == 0 || mesh.faceCount() > 300)
      makeBox(mesh, 1 + below(2));
    copyMesh(mesh, before);
    VxArray<int> faces;
    faces.append(below(mesh.faceCount()));
    // Walks from neighbour to neighbour, so the up to four faces hang together. The walk may step
    // back, so a face can occur twice.
    for (int more = below(4); more > 0; --more)
    {
      VxArray<int> neighbours;
      mesh.getSubentAdjacentFaceIdxArray(kSdFace, faces.last(), neighbours);
      faces.append(neighbours[below(neighbours.length())]);
    }
    ASSERT_EQ(mesh.appendToSelectionSet(kSdFace, faces), 0);
    VxArray<int> edges, loop;
    mesh.getSubentAdjacentEdgeIdxArray(kSdFace, faces[0], edges);
    mesh.getSubentVertIdxArray(kSdFace, faces[0], loop);
    int invalid = 0;
    Velt::ErrorStatus status = Velt::Ok;
    switch (const int kind = below(8))
    {
    case 0: status = mesh.extrudeFacesUsingSelectionSet(number(), along, number() / 4); break;
    case 1:
      status = mesh.extrudeConnectedFacesUsingSelectionSet(number(), {number(), number(), number()}, 0, false);
      break;
    case 2:
      status = mesh.extrudeConnectedFacesAlongPath(arrayOf<VxGePoint3d>({{0, 0, 0}, {0, 1, 1}, {0, 1, 2}}), 0.1);
      break;
    case 3: status = mesh.mergeFacesUsingSelectionSet(invalid); break;
    case 4: status = mesh.collapseEdge(below(mesh.edges().length()), false, {}); break;
    case 5: status = mesh.collapseFace(faces[0]); break;
    case 6: status = mesh.flipTriEdge(edges[0]); break;
    default:
      // In a quad this joins the opposite corners 0 and 2. In a triangle the corners 0 and 1 are
      // neighbours, so nothing can be split off.
      status = mesh.splitFace(faces[0], kSdVertex, loop[0], {}, kind % 2 ? kSdVertex : kSdEdge,
                              kind % 2 ? loop[loop.length() / 2] : edges[edges.length() / 2], mesh.vertices()[loop[1]]);
    }
    if (status)
    {
      // Refusing is fine, but only as invalid input and without a trace in the mesh.
      ASSERT_EQ(status, Velt::InvalidInput);
      expectSame(mesh, before);
      // A refused edit leaves the selection in place, and it would be added to that of the next
      // round.
      mesh.clearSelectionSet();
      continue;
    }
    ++accepted;
    ASSERT_TRUE(mesh.closed);
    // An edit that adds or removes edges must adjust the creases with them, one value for each
    // edge.
    ASSERT_EQ(mesh.creases().length(), mesh.edges().length());
    smooth(mesh, 1);
  }
  EXPECT_EQ(accepted, 1000);
}
