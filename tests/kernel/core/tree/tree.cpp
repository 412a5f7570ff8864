// Tests for the tree of a body, and for what remains of it when the body changes.
#include "../kernelTest.h"

#include "boolean/booleans.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "planar.h"
#include "shape/shapes.h"
#include "tree/attribs.h"
#include "tree/sideBySide.h"

#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <TColgp_HArray1OfPnt.hxx>

#include <array>
#include <map>

using namespace kel;
using namespace kel::test;

namespace {

TopoDS_Shape cylinderAcross(double turn)
{
  // Drill a vertical cylinder from the side. `turn` moves the hole onto its seam or away from it.
  const TopoDS_Shape upright = BRepPrimAPI_MakeCylinder(5, 20).Shape();
  // With `turn` at 0 the hole runs along X, the direction in which OpenCASCADE puts the seam of a
  // default cylinder. A quarter turn makes it run along Y, clear of the seam.
  const gp_Ax2 side(gp_Pnt(0, 0, 10), gp_Dir(std::cos(turn), std::sin(turn), 0));
  // The tool starts 10 behind the axis and is 20 long, so it comes out of the cylinder of radius 5
  // on both sides.
  const TopoDS_Shape hole =
    BRepPrimAPI_MakeCylinder(gp_Ax2(side.Location().Translated(gp_Vec(side.Direction()) * -10), side.Direction()), 2,
                             20)
      .Shape();
  return engineBoolean(Combine::subtract, upright, hole).shape;
}

// Returns a prism over a drop-shaped outline: one closed edge with a corner at the top.
TopoDS_Shape drop()
{
  // The first and last points coincide, but the curve is interpolated as not periodic, so nothing
  // makes its tangents agree there. That leaves the corner at (0, 4); a periodic curve would be
  // smooth.
  Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 5);
  const double xy[5][2] = {{0, 4}, {-2, 0}, {0, -2}, {2, 0}, {0, 4}};
  for (int i = 0; i < 5; ++i)
    points->SetValue(i + 1, gp_Pnt(xy[i][0], xy[i][1], 0));
  GeomAPI_Interpolate spline(points, false, 1e-7);
  spline.Perform();
  const TopoDS_Wire wire = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire();
  return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(wire).Face(), gp_Vec(0, 0, 3)).Shape();
}

// Returns a box with lines imprinted on its top face.
TopoDS_Shape scribed(std::vector<std::array<double, 4>> lines)
{
  // The box is the argument and the lines are tools, so of a line just the part on the box
  // remains. One from y = -1 to y = 11 ends at the sides of the box and divides the top face in
  // two.
  BRepAlgoAPI_Splitter splitter;
  TopTools_ListOfShape arguments, tools;
  arguments.Append(BRepPrimAPI_MakeBox(10, 10, 2).Shape());
  for (const auto& l : lines)
    tools.Append(BRepBuilderAPI_MakeEdge(gp_Pnt(l[0], l[1], 2), gp_Pnt(l[2], l[3], 2)).Edge());
  splitter.SetArguments(arguments);
  splitter.SetTools(tools);
  splitter.Build();
  return splitter.Shape();
}

// The table below fills this struct by position, so the fields must keep the order of its numbers.
// In each case the coedges come to twice the edges, also where one face lies on both sides of an
// edge.
struct Count
{
  const char* name;
  TopoDS_Shape shape;
  size_t faces, loops, coedges, edges, vertices;
};

}   // namespace

TEST(Tree, HidesSeamsAndPoles)
{
  const TopoDS_Shape plate = BRepPrimAPI_MakeBox(10, 10, 2).Shape();
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(5, 5, -1), gp::DZ()), 2, 4).Shape();
  // OpenCASCADE gives a cylinder a seam edge, which must not appear here: two circles with a
  // vertex each remain, and four loops, one per cap and two on the side. The round hole adds to
  // the box one face, four loops (one each at top and bottom, two on its wall), two edges and two
  // vertices, hence 7, 10, 14 and 10. A full sphere or torus has no border, so just its face is
  // counted.
  const Count cases[] = {
    {"box", BRepPrimAPI_MakeBox(1, 2, 3).Shape(), 6, 6, 24, 12, 8},
    {"cylinder", BRepPrimAPI_MakeCylinder(1, 2).Shape(), 3, 4, 4, 2, 2},
    {"pointed cone", BRepPrimAPI_MakeCone(2, 0, 3).Shape(), 2, 2, 2, 1, 1},
    {"sphere", BRepPrimAPI_MakeSphere(2).Shape(), 1, 0, 0, 0, 0},
    {"torus", BRepPrimAPI_MakeTorus(5, 1).Shape(), 1, 0, 0, 0, 0},
    {"cylinder drilled off the seam", cylinderAcross(M_PI / 2), 4, 8, 8, 4, 4},
    {"cylinder drilled on the seam", cylinderAcross(0), 4, 8, 10, 5, 5},
    {"box with a round hole", engineBoolean(Combine::subtract, plate, drill).shape, 7, 10, 28, 14, 10},
    {"line across a face", scribed({{5, -1, 5, 11}}), 7, 7, 30, 15, 10},
    {"line inside a face", scribed({{3, 5, 7, 5}}), 6, 7, 26, 13, 10},   // the loop runs along the line and back
    {"cross inside a face", scribed({{3, 5, 7, 5}, {5, 3, 5, 7}}), 6, 7, 32, 16, 13},
    {"line into a face", scribed({{5, 0, 5, 5}}), 6, 7, 28, 14, 10},   // the line divides the edge at which it starts
    {"drop", drop(), 3, 3, 6, 3, 2},   // the corner gives a real edge, both of whose coedges belong to the same face
  };
  for (const Count& c : cases)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr body = bodyFrom(c.shape);
    // A missing body ends the whole test, because the lines below dereference the pointer.
    ASSERT_TRUE(body);
    EXPECT_EQ(body->faces.size(), c.faces);
    EXPECT_EQ(body->loops.size(), c.loops);
    EXPECT_EQ(body->coedges.size(), c.coedges);
    EXPECT_EQ(body->edges.size(), c.edges);
    EXPECT_EQ(body->vertices.size(), c.vertices);
  }
}

// The boundary of a face at the apex of a cone is followed in the surface's parameters, one of which is an angle.
TEST(Tree, LargeConesCutThroughTheTip)
{
  // The block ends at x = 0, a plane that contains the cone's axis and so passes exactly through
  // the tip at (0, 0, 2000). Its underside at z = 1000 cuts the cone where the radius is 500.
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(1000, 0, 2000).Shape();
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(gp_Pnt(-12000, -1000, 1000), gp_Pnt(0, 1000, 3000)).Shape();
  for (const Combine operation : {Combine::unite, Combine::intersect, Combine::subtract})
  {
    const Outcome made = combine(operation, cone, block);
    ASSERT_EQ(made.status, Velt::Ok) << made.why;
    // Only the building of the tree is tested here, not its contents: following the boundary
    // through the tip must not throw.
    EXPECT_NO_THROW(bodyFrom(made.shape));
  }
}

namespace {

const KelAttribs& of(const ENTITY& entity)
{
  return attribsOf(entity);
}

// Gives every face, edge and vertex a colour, a number and a name that contain its index.
void mark(Body& body)
{
  // The kinds are 1 for faces, 2 for edges and 3 for vertices, so face 3 gets colour 103 and edge
  // 5 gets 205. The values stay distinct as long as a body has at most 100 nodes of a kind.
  const auto markAll = [](const auto& nodes, uint32_t kind) {
    for (auto* node : nodes)
      changeAttribs(*node, [&, index = KelAccess::index(*node)](KelAttribs& attribs) {
        attribs.color = 100 * kind + index;
        attribs.numbers.emplace_back("place", 100 * kind + index);
        attribs.names.push_back({kind, index, 0});
      });
  };
  markAll(body.faces, 1);
  markAll(body.edges, 2);
  markAll(body.vertices, 3);
}

// Rounds one edge and packs the result in the form that commit takes. The edge must belong to
// `body` itself, since the fillet and its history refer to the shapes of that body.
Outcome rounded(const TopoDS_Shape& body, const TopoDS_Edge& edge, double radius)
{
  BRepFilletAPI_MakeFillet fillet(body);
  fillet.Add(radius, edge);
  fillet.Build();
  if (!fillet.IsDone())
    return failure("the radius is too large");
  Outcome result;
  result.shape = fillet.Shape();
  result.history = new BRepTools_History(listOf({body}), fillet);
  // Names the face that replaced the edge, with the edge as its source. First needs a list that is
  // not empty, so the edge must have generated a face.
  result.made.push_back({fillet.Generated(edge).First(), Role::blend, 0, 0, {edge}});
  return result;
}

// Number 0 gives the identity, as the turn is left out and the move is zero. For 1 and 2 the
// product turns first and moves afterwards, for instance by 0.7 radians and then by (100, -30, 7).
gp_Trsf pose(int number)
{
  gp_Trsf turn, move;
  if (number > 0)
    turn.SetRotation(gp_Ax1(gp_Pnt(1, 2, 3), gp_Dir(1, number, 2)), 0.7 * number);
  move.SetTranslation(gp_Vec(100 * number, -30 * number, 7 * number));
  return move * turn;
}

// The last argument asks for a copy, so the geometry itself gets new, rounded coordinates. Without
// it the shape would merely carry a location, and the poses would hardly differ for the kernel.
TopoDS_Shape posed(const TopoDS_Shape& shape, int number)
{
  return BRepBuilderAPI_Transform(shape, pose(number), true).Shape();
}

// Applies the boolean to a marked body in one of several poses, and returns the resulting tree as text.
std::string cutInPose(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, int number)
{
  // Blank and tool take the same pose, so their position relative to each other does not change
  // apart from rounding.
  const BodyPtr body = bodyFrom(posed(blank, number)), other = bodyFrom(posed(tool, number));
  mark(*body);
  // This is EXPECT and not ASSERT, because ASSERT returns without a value and a function that
  // returns a string cannot use it.
  EXPECT_EQ(commit(*body, engineBoolean(operation, shapeOf(*body), shapeOf(*other)), {other.get()}), Velt::Ok);
  return describe(*body);
}

}   // namespace

// Cuts a marked box twice. The slot leaves a bridge between y = 0 and y = 1, so the box stays in
// one piece; the saw then removes the bridge and leaves two lumps.
TEST(Identity, PartsOfACutBodyKeepPlaceAddressAndAttributes)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(10, 6, 4).Shape());
  const BodyPtr slot = bodyFrom(BRepPrimAPI_MakeBox(gp_Pnt(4, 1, -1), 2, 10, 6).Shape());   // open on one side
  const BodyPtr saw = bodyFrom(BRepPrimAPI_MakeBox(gp_Pnt(4, -1, -1), 2, 10, 6).Shape());
  mark(*box);
  // The addresses are copied before the first cut, because the body's own lists change with each
  // commit and the test asks whether the old pointers still stand for the same parts.
  const std::vector<Face*> faces = box->faces;
  const std::vector<Edge*> edges = box->edges;

  ASSERT_EQ(commit(*box, engineBoolean(Combine::subtract, shapeOf(*box), shapeOf(*slot)), {slot.get()}), Velt::Ok);
  for (size_t i = 0; i < faces.size(); ++i)
  {
    ASSERT_TRUE(asFace(faces[i]));
    EXPECT_EQ(of(*faces[i]).color, 100 + i);
  }
  for (size_t i = 0; i < edges.size(); ++i)
    EXPECT_EQ(of(*edges[i]).names[0].a, i) << "every edge is still there, some in two parts";

  ASSERT_EQ(commit(*box, engineBoolean(Combine::subtract, shapeOf(*box), shapeOf(*saw)), {saw.get()}), Velt::Ok);
  EXPECT_EQ(box->lumps.size(), 2u);
  // Counts the faces for each colour. A face that was divided appears twice under the colour of
  // the original.
  std::map<uint32_t, int> parts;
  uint32_t last = 0;
  // The tools were not marked, so the walls they cut have no colour and are passed over. The
  // remaining colours may repeat but not fall along the list, as in 100, 100, 101.
  for (const Face* face : box->faces)
    if (const KelAttribs& attribs = of(*face); attribs.color)
    {
      ++parts[*attribs.color];
      EXPECT_GE(*attribs.color, last) << "the parts stand in the place of their face";
      last = *attribs.color;
      EXPECT_EQ(attribs.numbers[0].second, *attribs.color);
    }
  int halves = 0;
  for (const auto& [color, count] : parts)
    halves += count == 2;
  // All six colours survive. The gap from x = 4 to x = 6 divides the four faces that run along X,
  // while the two end faces stay whole.
  EXPECT_EQ(parts.size(), 6u);
  EXPECT_EQ(halves, 4);
}

// Uniting bodies that stand apart must give the same tree as committing a compound of both. The
// test takes both ways and compares the descriptions, then splits the result and unites it again.
TEST(Identity, BodiesThatStandApartAreUnitedLikeAnyOthers)
{
  const auto boxAt = [](double x) { return BRepPrimAPI_MakeBox(gp_Pnt(x, 0, 0), 1, 2, 3).Shape(); };
  // The blank reaches from x = 0 to 1 and the tool from 15 to 25, so they are apart. The third box
  // starts at x = 1 and shares a face with the blank, which is enough to be refused.
  const BodyPtr blank = bodyFrom(boxAt(0)), tool = bodyFrom(cylinderAcross(0).Moved([] {
                                              gp_Trsf move;
                                              move.SetTranslation({20, 0, 0});
                                              return move;
                                            }())),
                touching = bodyFrom(boxAt(1));
  mark(*blank);
  mark(*tool);
  // The copy must be taken while the blank is still unchanged, as it goes the ordinary way through
  // commit and serves as the standard.
  const BodyPtr asUsual(copyBody(*blank));
  Outcome both;
  both.shape = compoundOf({shapeOf(*blank), shapeOf(*tool)});
  ASSERT_EQ(commit(*asUsual, std::move(both), {tool.get()}), Velt::Ok);

  const Face* const face = blank->faces[2];
  const std::string before = describe(*blank);
  EXPECT_FALSE(uniteIfApart(*blank, *touching));
  ASSERT_TRUE(uniteIfApart(*blank, *tool));
  EXPECT_EQ(describe(*blank), describe(*asUsual));
  EXPECT_EQ(treeFault(*blank), "");
  EXPECT_EQ(blank->faces[2], face);

  // The blank now has two solids, so nothing lies after the second. Splitting after the first
  // gives the tool back as a body of its own and returns the blank to its earlier description.
  EXPECT_FALSE(splitOffSolidsAfter(*blank, 2));
  const BodyPtr rest(splitOffSolidsAfter(*blank, 1));
  ASSERT_TRUE(rest);
  EXPECT_EQ(describe(*blank), before);
  EXPECT_EQ(treeFault(*blank), "");
  EXPECT_EQ(treeFault(*rest), "");
  ASSERT_TRUE(uniteIfApart(*blank, *rest));
  EXPECT_EQ(describe(*blank), describe(*asUsual));

  compoundOf({shapeOf(*blank)});   // happens as well when a boolean removes nothing
  // The added body is a temporary that is gone before the next line, so the tree is checked
  // without it.
  ASSERT_TRUE(uniteIfApart(*blank, *bodyFrom(boxAt(40))));
  EXPECT_EQ(treeFault(*blank), "");
}

TEST(Identity, TreeDoesNotDependOnThePose)
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(10, 6, 4).Shape();
  const TopoDS_Shape cases[] = {
    BRepPrimAPI_MakeBox(gp_Pnt(4, -1, -1), 2, 10, 6).Shape(),
    BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(5, 3, -1), gp::DZ()), 2, 6).Shape(),
    BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(-1, 3, 4), gp::DX()), 1, 12).Shape(),
    BRepPrimAPI_MakeTorus(gp_Ax2(gp_Pnt(5, 3, 2), gp::DY()), 3, 1.2).Shape(),
  };
  // Pose 0 gives the standard for each tool and operation. The turned poses round the coordinates
  // differently, so an order in the tree that hung on coordinates would show up as a different
  // text.
  for (const TopoDS_Shape& tool : cases)
    for (const Combine operation : {Combine::subtract, Combine::unite, Combine::intersect})
    {
      const std::string first = cutInPose(operation, box, tool, 0);
      EXPECT_EQ(cutInPose(operation, box, tool, 1), first) << int(operation);
      EXPECT_EQ(cutInPose(operation, box, tool, 2), first) << int(operation);
    }
}

TEST(Identity, EdgesBesideAFilletStay)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(10, 6, 4).Shape());
  mark(*box);
  const std::vector<Face*> faces = box->faces;
  const std::vector<Edge*> edges = box->edges;
  // After mark this edge has colour 205 and the name {2, 5, 0}, which the end of the test looks
  // for on the new face.
  Edge* edge = edges[5];
  // The annotations are created before the commit and are asked afterwards for the blend and its
  // source.
  VxDbKel::BlendAnnotations annotations(box.get(), 1);
  ASSERT_EQ(commit(*box, rounded(shapeOf(*box), edge->shape, 1)), Velt::Ok);

  for (Face* face : faces)
    EXPECT_TRUE(asFace(face));
  for (size_t i = 0; i < edges.size(); ++i)
  {
    // Exactly one address must cease to be an edge, the rounded one; its neighbours are shortened
    // but keep theirs.
    EXPECT_EQ(asEdge(edges[i]) != nullptr, edges[i] != edge) << i;
    if (edges[i] != edge)
    {
      EXPECT_EQ(of(*edges[i]).color, 200 + i);
    }
  }
  VxArray<FACE*> blends;
  ASSERT_EQ(annotations.getAllBlendFaces(blends), Velt::Ok);
  ASSERT_EQ(blends.length(), 1);
  // The blend goes to the end of the list, so the old faces keep their indices, and it takes no
  // colour from its neighbours.
  EXPECT_EQ(blends[0], box->faces.back());
  EXPECT_FALSE(of(*blends[0]).color);
  VxArray<EDGE*> sources;
  annotations.getOriginalEdgesForBlendFace(blends[0], sources);
  ASSERT_EQ(sources.length(), 1);
  // The edge has left the tree, so its pointer is compared here and not dereferenced.
  EXPECT_EQ(sources[0], edge);
  VxModeler::Origin origin;
  ASSERT_TRUE(VxModeler::getOrigin(blends[0], origin));
  EXPECT_EQ(origin.role, uint32_t(Role::blend));
  ASSERT_EQ(origin.from.size(), 1u);
  EXPECT_EQ(origin.from[0], (VxModeler::NamingId{2, 5, 0})) << "the lost edge's name";
}

TEST(Identity, HollowedAndTaperedBodiesKeepWhatStillExists)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(10, 6, 4).Shape());
  mark(*box);
  const std::vector<Face*> faces = box->faces;
  const std::vector<Edge*> edges = box->edges;
  // Used after both operations. The pointer is checked first, so that the attributes of a lost
  // face or edge are not read.
  const auto expectAll = [&] {
    for (size_t i = 0; i < faces.size(); ++i)
      EXPECT_TRUE(asFace(faces[i]) && of(*faces[i]).color == 100 + i) << i;
    for (size_t i = 0; i < edges.size(); ++i)
      EXPECT_TRUE(asEdge(edges[i]) && of(*edges[i]).color == 200 + i) << i;
  };

  const gp_Pln floor(gp_Pnt(0, 0, 0), gp::DZ());
  BRepOffsetAPI_DraftAngle draft(shapeOf(*box));
  // Picks the four upright walls, whose normals are perpendicular to Z. The plane may be
  // dereferenced unchecked, because the faces of this box are all flat.
  for (const Face* face : faces)
    if (const gp_Pln plane = *planeOf(face->shape); plane.Axis().Direction().IsNormal(gp::DZ(), 1e-9))
      draft.Add(face->shape, gp::DZ(), 0.1, floor);
  draft.Build();
  ASSERT_TRUE(draft.IsDone());
  Outcome tapered;
  tapered.shape = draft.Shape();
  tapered.history = historyOfCopies(shapeOf(*box), draft);
  ASSERT_EQ(commit(*box, std::move(tapered)), Velt::Ok);
  expectAll();

  TopTools_ListOfShape open;
  // Read after the first commit, so this is the tapered face, which belongs to the shape that is
  // hollowed next.
  open.Append(faces[5]->shape);
  BRepOffsetAPI_MakeThickSolid shell;
  shell.MakeThickSolidByJoin(shapeOf(*box), open, -0.5, 1e-4);
  ASSERT_TRUE(shell.IsDone());
  Outcome hollow;
  hollow.shape = shell.Shape();
  hollow.history = new BRepTools_History(listOf({shapeOf(*box)}), shell);
  ASSERT_EQ(commit(*box, std::move(hollow)), Velt::Ok);
  // Five outer faces, five inner ones and the rim make 11.
  EXPECT_EQ(box->faces.size(), 11u);
  expectAll();   // a rim remains of the opened face
}

TEST(Identity, CleaningMustNotJoinWhatLooksDifferent)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(10, 6, 4).Shape());
  EXPECT_TRUE(entitiesToKeep(*box).IsEmpty());
  changeAttribs(*box->faces[0], [](KelAttribs& attribs) { attribs.color = 1; });
  changeAttribs(*box->faces[1], [](KelAttribs& attribs) { attribs.names = {{1, 2, 3}}; });
  // A box face has four edges, so colouring one face protects four entities, and the name on the
  // second face adds none.
  EXPECT_EQ(entitiesToKeep(*box).Extent(), 4) << "the border of the coloured face; names do not count";
  changeAttribs(*box->edges.back(), [](KelAttribs& attribs) { attribs.mergeable = false; });
  // The last edge does not border the coloured face, so it comes on top of the four.
  EXPECT_EQ(entitiesToKeep(*box).Extent(), 5);
}
