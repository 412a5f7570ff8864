// Tests for fillets and chamfers.
#include "../edit/editTest.h"

#include "../boolean/piles.h"
#include "../surf/profiles.h"
#include "costs.h"
#include "kernelJournal.h"

#include "blend/blendRequest.h"
#include "blend/blendSteps.h"
#include "blend/blends.h"
#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "join/cleaning.h"
#include "kelAttribs.h"
#include "kelEdit.h"
#include "measure/nearest.h"
#include "relocation.h"
#include "shape/edgeSides.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "surf/extrude.h"
#include "surf/loft.h"
#include "tree/attribs.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepFilletAPI_MakeFillet2d.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GeomAPI_PointsToBSpline.hxx>
#include <TColgp_Array1OfPnt.hxx>

#include <algorithm>
#include <cmath>
#include <map>

using namespace kel;
using namespace kel::test;

namespace {

using Edges = VxArray<EDGE*>;
const VxArray<double> kNone;

Edges list(std::initializer_list<EDGE*> edges)
{
  Edges array;
  for (EDGE* edge : edges)
    array.append(edge);
  return array;
}

VxArray<double> numbers(std::initializer_list<double> values)
{
  VxArray<double> array;
  for (double value : values)
    array.append(value);
  return array;
}

Status commitBlend(Body& body, BlendRequest&& request)
{
  EXPECT_TRUE(!request.body || request.body == &body);
  const Status status = request.body ? commit(body, std::move(request.outcome)) : Velt::InvalidInput;
  if (status == Velt::Ok)
    joinWithFormerBlends(body);
  return status;
}

std::function<Status(Body&)> fillet(std::function<Edges(const Body&)> edges, std::initializer_list<double> radii)
{
  return [=, radii = numbers(radii)](Body& body) {
    return commitBlend(body, requestFillets(edges(body), radii, kNone, kNone));
  };
}

std::function<Status(Body&)> chamfer(const gp_Dir& base, double onBase, double onOther,
                                     const std::function<Edges(const Body&)>& edges = {})
{
  return [=](Body& body) {
    VxGeChamferParam param;
    param.edges = edges ? edges(body) : list({edgeAt(body, gp_Pnt(10, 10, 30))});
    param.baseFace = faceAt(body, base);
    param.baseDist = onBase;
    param.otherDist = onOther;
    VxArray<VxGeChamferParam> params;
    params.append(param);
    return commitBlend(body, requestChamfers(params));
  };
}

Edges upper20(const Body& body)
{
  return list({edgeAt(body, gp_Pnt(0, 10, 30)), edgeAt(body, gp_Pnt(10, 10, 30))});
}

Edges long20(const Body& body)
{
  return list({edgeAt(body, gp_Pnt(10, 10, 30))});
}
Edges everyEdge(const Body& body)
{
  Edges edges;
  for (Edge* edge : body.edges)
    edges.append(edge);
  return edges;
}

// Returns a bar with teeth along one side, 2 wide and 3 high, with gaps of 2 between them.
TopoDS_Shape combWith(int teeth)
{
  std::vector<gp_Pnt> outline = {{-2, 0, 0}, {-2, -3, 0}, {4. * teeth, -3, 0}, {4. * teeth, 0, 0}};
  for (double x = 4 * teeth - 2; x > 0; x -= 4)
    outline.insert(outline.end(), {{x, 0, 0}, {x, 3, 0}, {x - 2, 3, 0}, {x - 2, 0, 0}});
  outline.push_back(outline.front());
  return extrude(region({wireThrough(outline).shape}), gp_Vec(0, 0, 5), 0, true, {}).shape;
}

Status roundAll(Body& body, double setback, bool alsoAtEnds)
{
  const Edges edges = everyEdge(body);
  VxArray<double> starts, ends;
  for (int i = 0; i < edges.length(); ++i)
  {
    starts.append(setback);
    ends.append(alsoAtEnds ? setback : 0);
  }
  return commitBlend(body, requestFillets(edges, numbers({2}), starts, ends));
}

}   // namespace

TEST(Blends, FilletsAndChamfers)
{
  const TopoDS_Shape box = block(10, 20, 30), cylinder = BRepPrimAPI_MakeCylinder(5, 20).Shape();
  const double corner = 1 - M_PI / 4;   // area between a unit square's corner and the quarter circle inside it
  // The volume with all edges rounded by 1: a smaller box, and what its faces, edges and vertices add when they are grown by 1.
  const double rounded = 8 * 18 * 28 + 2 * (8 * 18 + 18 * 28 + 8 * 28) + M_PI * (8 + 18 + 28) + 4 * M_PI / 3;
  const auto withNull = [](const Body& body) { return list({edgeAt(body, gp_Pnt(10, 10, 30)), nullptr}); };
  const auto rim = [](const Body& body) { return list({body.edges[0]}); };
  const BodyPtr half = bodyFrom(box);   // a fillet takes half of its top face
  ASSERT_EQ(fillet([](const Body& body) { return list({edgeAt(body, gp_Pnt(0, 10, 30))}); }, {5})(*half), Velt::Ok);
  const BodyPtr begun = bodyFrom(box);   // filleted first, then extended beyond the end of the fillet
  ASSERT_EQ(fillet(long20, {2})(*begun), Velt::Ok);
  const TopoDS_Shape longer =
    clean(combine(Combine::unite, shapeOf(*begun), shapeOf(pileFrom("+box 10 5 30 @ 0 20 0"))).shape).shape;
  const auto drawnOut = [](const std::vector<gp_Pnt>& corners) {
    return extrude(region({wireThrough(corners).shape}), gp_Vec(0, 20, 0), 0, true, {}).shape;
  };
  const TopoDS_Shape bevelled = drawnOut({{0, 0, 0}, {10, 0, 0}, {10, 0, 30}, {5, 0, 30}, {0, 0, 25}, {0, 0, 0}});
  const TopoDS_Shape stepped =
    drawnOut({{0, 0, 0}, {10, 0, 0}, {10, 0, 10}, {6, 0, 10}, {6, 0, 30}, {0, 0, 30}, {0, 0, 0}});
  const double slope = 0.03, ridge = 30 + 5 * std::tan(slope);
  const TopoDS_Shape roofed = drawnOut({{0, 0, 0}, {10, 0, 0}, {10, 0, 30}, {5, 0, ridge}, {0, 0, 30}, {0, 0, 0}});
  const auto atRidge = [&](const Body& body) { return list({edgeAt(body, gp_Pnt(5, 10, ridge))}); };
  const auto alongRoof = [&](const Body& body) {
    return list(
      {edgeAt(body, gp_Pnt(5, 10, ridge)), edgeAt(body, gp_Pnt(0, 10, 30)), edgeAt(body, gp_Pnt(10, 10, 30))});
  };
  const auto section = [](double turn, double height) {
    return LoftRow{
      polygon({{-20, 0, height}, {0, 0, height}, {20, 20 * turn, height}, {20, 20, height}, {-20, 20, height}}), {}};
  };
  LoftOptions ruled;
  ruled.solid = ruled.ruled = true;
  const TopoDS_Shape twisted = loft({section(0.02, 0), section(0.13, 20)}, ruled).shape;
  const auto atBend = [](const Body& body) { return list({edgeAt(body, gp_Pnt(0, 0, 10))}); };
  const TopoDS_Shape lined = imprint(box, BRepBuilderAPI_MakeEdge(gp_Pnt(10, 20, 30), gp_Pnt(10, 0, 0)).Edge()).shape;
  const auto atLine = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(10, 10, 30)), edgeAt(body, gp_Pnt(5, 20, 30)), edgeAt(body, gp_Pnt(10, 20, 15))});
  };
  // Returns the area between two lines that meet at this angle and the arc of a unit circle that rounds them.
  const auto saved = [](double angle) { return std::tan(angle / 2) - angle / 2; };
  const auto added5 = [](const Body& body) { return list({edgeAt(body, gp_Pnt(10, 22.5, 30))}); };
  const auto foot = [](const Body& body) { return list({edgeAt(body, gp_Pnt(6, 10, 10))}); };
  const BodyPtr plate = bodyFrom(box);   // 10 thick, with rounded corners
  const auto corners = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(5, 0, 0)), edgeAt(body, gp_Pnt(5, 20, 0)), edgeAt(body, gp_Pnt(5, 0, 30)),
                 edgeAt(body, gp_Pnt(5, 20, 30))});
  };
  ASSERT_EQ(fillet(corners, {6})(*plate), Velt::Ok);
  const auto rims = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(0, 10, 0)), edgeAt(body, gp_Pnt(10, 10, 0))});
  };
  // What remains is the flat area in the middle plane of the plate, grown by 5 in all directions.
  const double cushion = 10 * (200 - (4 - M_PI)) + 12.5 * M_PI * (52 + 2 * M_PI) + 500 * M_PI / 3;
  const EditCase cases[] = {
    {"one edge", box, fillet(long20, {2}), 6000 - 20 * 4 * corner, 7},
    {"all edges", box, fillet(everyEdge, {1}), rounded, 26},
    // Removed is a unit square revolved about the axis, without the quarter disc inside it.
    {"rim of a cylinder", cylinder, fillet(rim, {1}), M_PI * 25 * 20 - 2 * M_PI * (4.5 - M_PI - (1.0 / 3)), 4},
    {"end of a cylinder, which becomes a dome", cylinder, fillet(rim, {5}), M_PI * 25 * 15 + 2 * M_PI / 3 * 125, 3},
    {"as wide as the face", box, fillet(long20, {10}), 6000 - 20 * 100 * corner, 6},
    {"as wide as the step below", stepped, fillet(foot, {4}), 4400 + 20 * 16 * corner, 8},
    {"wider than the step", stepped, fillet(foot, {4.001}), kMustFail},
    {"a corner in which a line ends", lined, fillet(atLine, {2}), 6000 - 4 * corner * (8 + 18 + 28) - 8 + 4 * M_PI / 3,
     11},
    {"a ridge between almost parallel faces", roofed, fillet(atRidge, {50}),
     volumeOf(roofed) - 20 * 2500 * saved(2 * slope), 8},
    {"and the edges beside it", roofed, fillet(alongRoof, {2}),
     volumeOf(roofed) - 20 * 4 * (saved(2 * slope) + 2 * saved(M_PI_2 - slope)), 10},
    {"an edge whose faces are almost parallel at one end", twisted, fillet(atBend, {2}), volumeOf(twisted), 8},
    {"wider than the face", box, fillet(long20, {11}), kMustFail},
    {"two that leave nothing of the face between them", box, fillet(upper20, {5}), 6000 - 20 * 50 * corner, 7},
    {"both rims of a plate with round corners, by half of its thickness", shapeOf(*plate), fillet(rims, {5}), cushion,
     18},
    {"as wide as another one has left the face", shapeOf(*half), fillet(long20, {5}), 6000 - 20 * 50 * corner, 7},
    {"wider than that", shapeOf(*half), fillet(long20, {5.001}), kMustFail},
    {"on along a former one, which has a colour", longer, fillet(added5, {2}), 7500 - 25 * 4 * corner, 8},
    {"up to a narrower one that goes on", longer, fillet(added5, {3}), 7500 - (20 * 4 + 5 * 9) * corner, 9},
    {"no radius", box, fillet(long20, {0}), kMustFail},
    {"two radii for one edge", box, fillet(long20, {1, 2}), kMustFail},
    {"a null edge", box, fillet(withNull, {1}), kMustFail},
    {"no edge", box, fillet([](const Body&) { return Edges(); }, {1}), kMustFail},
    {"chamfer", box, chamfer(gp::DZ(), 3, 2), 6000 - 20 * 3, 7},
    {"chamfer as wide as another one has left the face", bevelled, chamfer(gp::DZ(), 5, 5), 6000 - 20 * 25, 7},
    {"chamfer as wide as the face", box, chamfer(gp::DZ(), 10, 2), 6000 - 20 * 10, 6},
    {"chamfer wider than the face", box, chamfer(gp::DZ(), 11, 2), kMustFail},
    {"chamfer from a face elsewhere", box, chamfer(gp::DY(), 3, 2), kMustFail},
  };
  for (const EditCase& c : cases)
    check(c);
}

// Fillets the three edges of a corner, one of them with a smaller radius, in every order.
TEST(Blends, OfSeveralRadiiInACorner)
{
  const TopoDS_Shape cube = shapeOf(pileFrom("+box 40 40 40 @ 0 0 0"));
  const std::array<gp_Pnt, 3> middles{{{20, 40, 40}, {40, 20, 40}, {40, 40, 20}}};
  for (const size_t narrow : {0, 1, 2})
  {
    std::array<size_t, 3> order{0, 1, 2};
    do
    {
      const BodyPtr body = bodyFrom(cube);
      const auto edges = [&](const Body& of) {
        return list({edgeAt(of, middles[order[0]]), edgeAt(of, middles[order[1]]), edgeAt(of, middles[order[2]])});
      };
      const auto radius = [&](size_t place) { return order[place] == narrow ? 1.0 : 2.0; };
      ASSERT_EQ(fillet(edges, {radius(0), radius(1), radius(2)})(*body), Velt::Ok) << narrow;
      EXPECT_NEAR(volumeOf(shapeOf(*body)), 64000 - (1 - M_PI_4) * 40 * (1 + 4 + 4), 5);
    } while (std::next_permutation(order.begin(), order.end()));
  }
}

// Fillets vertical edges before and after those of the top, where they end. Both orders must give the same solid, and the fillets
// made first must stay the same faces.
TEST(Blends, InAnyOrder)
{
  const TopoDS_Shape box = block(10, 20, 30);
  const auto edgesFrom = [](const Body& body, double height) {
    Edges edges;
    for (Edge* edge : body.edges)
      if (const Bnd_Box reach = boxOf(shapeOf(edge));
          std::abs(reach.CornerMin().Z() - height) < 0.1 && reach.CornerMax().Z() > 27)
        edges.append(edge);
    return edges;
  };
  const auto top = [&](const Body& body) { return edgesFrom(body, 30); };
  const auto upright = [&](const Body& body) { return edgesFrom(body, 0); };
  const auto firstUpright = [&](const Body& body) { return list({upright(body)[0]}); };
  for (const double radius : {2.0, 4.0})
    for (const auto& edges :
         {std::function<Edges(const Body&)>(upright), std::function<Edges(const Body&)>(firstUpright)})
    {
      const BodyPtr usual = bodyFrom(box), later = bodyFrom(box);
      ASSERT_EQ(fillet(edges, {radius})(*usual), Velt::Ok);
      ASSERT_EQ(fillet(top, {2})(*usual), Velt::Ok);
      ASSERT_EQ(fillet(top, {2})(*later), Velt::Ok);
      const std::vector<Face*> before = later->faces;
      ASSERT_EQ(fillet(edges, {radius})(*later), Velt::Ok) << radius;
      EXPECT_NEAR(volumeOf(shapeOf(*later)), volumeOf(shapeOf(*usual)), 1e-4) << radius;
      EXPECT_EQ(later->faces.size(), usual->faces.size()) << radius;
      for (const Face* face : before)
        EXPECT_NE(std::find(later->faces.begin(), later->faces.end(), face), later->faces.end()) << radius;
    }

  // Pairs of step sequences that must lead to the same volume.
  const auto at = [](const std::vector<gp_Pnt>& middles) {
    return [=](const Body& body) {
      Edges edges;
      for (const gp_Pnt& middle : middles)
        edges.append(edgeAt(body, middle));
      return edges;
    };
  };
  struct Case
  {
    const char* name;
    TopoDS_Shape body;
    std::vector<std::function<Status(Body&)>> one, other;
  };
  const TopoDS_Shape two = shapeOf(pileFrom("+box 40 30 5 @ -5 -5 -5; +box 10 20 30 @ 0 0 0; +box 10 20 30 @ 20 0 0"));
  const std::vector<gp_Pnt> corners{{0, 0, 15}, {10, 0, 15}, {0, 20, 15}, {10, 20, 15}};
  const std::vector<gp_Pnt> below{{0, 0, 13.5}, {10, 0, 13.5}, {0, 20, 13.5}, {10, 20, 13.5}};
  const TopoDS_Shape pocket = shapeOf(pileFrom("+box 100 70 30 @ 0 0 0; -box 60 40 18 @ 20 15 12")),
                     onPlate = shapeOf(pileFrom("+box 100 70 15 @ 0 0 0; +box 40 30 25 @ 30 20 15"));
  const std::vector<gp_Pnt> uprights{{30, 20, 27.5}, {70, 20, 27.5}, {30, 50, 27.5}, {70, 50, 27.5}};
  const std::vector<gp_Pnt> foot{{50, 20, 15}, {50, 50, 15}, {30, 35, 15}, {70, 35, 15}};
  const std::vector<gp_Pnt> outside{{50, 0, 0},  {50, 70, 0},   {0, 35, 0},   {100, 35, 0},
                                    {50, 0, 15}, {50, 70, 15},  {0, 35, 15},  {100, 35, 15},
                                    {0, 0, 7.5}, {100, 0, 7.5}, {0, 70, 7.5}, {100, 70, 7.5}};
  const auto with = [](std::vector<gp_Pnt> some, const std::vector<gp_Pnt>& others) {
    some.insert(some.end(), others.begin(), others.end());
    return some;
  };
  const Case cases[] = {
    {"wider than the corners, whose arcs are chosen or taken along",
     box,
     {fillet(upright, {1}), fillet(top, {3})},
     {fillet(upright, {1}), fillet(at({{5, 0, 30}}), {3})}},
    {"so on two blocks at once",
     two,
     {fillet(upright, {1}), fillet(top, {3})},
     {fillet(upright, {1}), fillet(at({{5, 0, 30}}), {3}), fillet(at({{25, 0, 30}}), {3})}},
    {"a bevel wider than the corners",
     box,
     {fillet(upright, {1}), chamfer(gp::DZ(), 3, 3, top)},
     {chamfer(gp::DZ(), 3, 3, top), fillet(at(below), {1})}},
    {"a bevel of two widths that goes on, from either face beside its edge",
     box,
     {fillet(upright, {1}), chamfer(gp::DZ(), 3, 2, at({{5, 0, 30}}))},
     {fillet(upright, {1}), chamfer(-gp::DY(), 2, 3, at({{5, 0, 30}}))}},
    {"upright ones that go on along an edge of the top",
     box,
     {fillet(at({{5, 0, 30}, {10, 10, 30}, {5, 20, 30}}), {2}), fillet(upright, {4})},
     {fillet(at({{0, 10, 30}, corners[0], corners[1], corners[2], corners[3]}), {4}), fillet(at({{10, 10, 30}}), {2})}},
    {"what turns in and a rim, whichever is chosen first",
     pocket,
     {fillet(at({{50, 0, 30}}), {3}), fillet(at({{20, 15, 21}, {20, 35, 30}}), {3})},
     {fillet(at({{50, 0, 30}}), {3}), fillet(at({{20, 35, 30}, {20, 15, 21}}), {3})}},
    {"around a block but for one side of its foot, which comes later",
     onPlate,
     {fillet(at(with(uprights, foot)), {3})},
     {fillet(at(with(uprights, {{50, 20, 15}, {50, 50, 15}, {30, 35, 15}})), {3}), fillet(at({{70, 35, 15}}), {3})}},
    {"a top that goes on down to the foot, which came first, in a larger part",
     onPlate,
     {fillet(everyEdge, {3})},
     {fillet(at(outside), {3}), fillet(at(foot), {3}), fillet(at({{30, 35, 40}}), {3}),
      fillet(at({{51.5, 20, 40}}), {3}), fillet(at({{70, 36.5, 40}}), {3}), fillet(at({{50, 50, 40}}), {3})}},
  };
  for (const Case& c : cases)
  {
    const BodyPtr one = bodyFrom(c.body), other = bodyFrom(c.body);
    for (const auto& step : c.one)
      ASSERT_EQ(step(*one), Velt::Ok) << c.name;
    for (const auto& step : c.other)
      ASSERT_EQ(step(*other), Velt::Ok) << c.name;
    EXPECT_NEAR(volumeOf(shapeOf(*one)), volumeOf(shapeOf(*other)), 1e-5) << c.name;
  }
}

// Fillets all edges of a block on a plate, except for one at its foot, with a radius that is too large. The kernel divides the part
// in search of a solution, and must soon give this up.
TEST(Blends, FilletsWithoutRoomAreRefusedQuickly)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+box 100 70 15 @ 0 0 0; +box 40 30 25 @ 30 20 15"));
  const auto around = [](const Body& body) {
    Edges edges;
    for (Edge* edge : body.edges)
      if (const gp_Pnt middle = middleOf(TopoDS::Edge(edge->shape));
          middle.Z() > 14 && std::abs(middle.X() - 50) < 21 && std::abs(middle.Y() - 35) < 16 &&
          middle.Distance({70, 35, 15}) > 1)
        edges.append(edge);
    return edges;
  };
  EXPECT_TRUE(takesAtMost(
    5, [&] { EXPECT_NE(fillet(around, {13})(*bodyFrom(part)), Velt::Ok); },
    [&] { EXPECT_EQ(fillet(around, {3})(*bodyFrom(part)), Velt::Ok); }));

  // Dividing the body gives a fillet no more room on the wall between two pockets, so this must not even be tried.
  const BodyPtr pockets =
    bodyFrom(shapeOf(pileFrom("+box 100 60 30 @ 0 0 0; -box 38 40 25 @ 10 10 5; -box 39 40 25 @ 51 10 5")));
  const Edges rims = list({edgeAt(*pockets, gp_Pnt(48, 30, 30)), edgeAt(*pockets, gp_Pnt(90, 30, 30))});
  for (const std::string& way : journalOf([&] { requestFillets(rims, numbers({4}), kNone, kNone); }))
    EXPECT_EQ(way.find("between corners > all at once"), std::string::npos) << way;

  // A pipe leaves a drum and rests on the foot plate. The engine would search for seconds for a patch between their fillets.
  const BodyPtr pump =
    bodyFrom(shapeOf(pileFrom("+column 50 60 z @ 0 0 -30; +box 130 80 12 @ -65 -40 -30; +column 18 75 x @ 0 0 0")));
  Edges feet;
  for (Edge* edge : vertexAt(*pump, gp_Pnt(50, 0, -18))->edges)
    feet.append(edge);
  for (const std::string& way : journalOf([&] { requestFillets(feet, numbers({0.5}), kNone, kNone); }))
    EXPECT_EQ(way.find("by the engine"), std::string::npos) << way;
}

// The middle of the plate's edge touches the seam of the pipe, which must not be mistaken for an edge that stayed sharp.
TEST(Blends, TheEndOfAPlateUnderAPipe)
{
  const BodyPtr body =
    bodyFrom(shapeOf(pileFrom("+box 60 40 10 @ 0 -20 -10; +box 10 30 30 @ 0 -15 -5; +column 8 80 x @ 0 0 8")));
  const double before = volumeOf(shapeOf(*body));
  ASSERT_EQ(fillet([](const Body& all) { return list({edgeAt(all, gp_Pnt(60, 0, 0))}); }, {2})(*body), Velt::Ok);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), before - 40 * 4 * (1 - M_PI / 4), 1e-4);
}

// Fillets an edge that ends at a fillet whose face was divided in two by an imprinted curve. Both parts may have colours of their
// own, so both must survive; otherwise the edge must not be filleted at all.
TEST(Blends, APieceOfADividedRoundIsNotLost)
{
  const struct
  {
    const char* parts;
    std::vector<std::vector<gp_Pnt>> rounded;   // points near the edges, one row for each fillet operation
    gp_Ax2 border;                              // circle around this axis, which divides a fillet
    gp_Pnt next;
    double radius;
  } cases[] = {
    {"+box 10 20 30 @ 0 0 0", {{{5, 0, 30}, {0, 10, 30}}}, {{5, 2, 28}, gp::DX()}, {0, 0, 14}, 4},
    {"+box 40 40 20 @ 0 0 0; +box 20 20 20 @ 0 0 10; -box 10 10 10 @ 30 0 10",
     {{{40, 20, 0}}, {{19, 0, 0}}, {{39.4, 0.6, 10}}},
     {{38, 2, 5.6}, gp::DZ()},
     {30, 0.6, 9.4},
     2},
  };
  for (const auto& c : cases)
  {
    const auto near = [](const std::vector<gp_Pnt>& places) {
      return [=](const Body& of) {
        Edges edges;
        for (const gp_Pnt& place : places)
          edges.append(*std::min_element(of.edges.begin(), of.edges.end(), [&](const Edge* a, const Edge* b) {
            return middleOf(a->shape).Distance(place) < middleOf(b->shape).Distance(place);
          }));
        return edges;
      };
    };
    const BodyPtr rounded = bodyFrom(clean(shapeOf(pileFrom(c.parts))).shape);
    for (const std::vector<gp_Pnt>& places : c.rounded)
      ASSERT_EQ(fillet(near(places), {2})(*rounded), Velt::Ok) << c.parts;
    const TopoDS_Edge across = BRepBuilderAPI_MakeEdge(gp_Circ(c.border, 2));
    const BodyPtr divided = bodyFrom(imprint(shapeOf(*rounded), across).shape);
    const std::vector<Face*> before = divided->faces;
    ASSERT_EQ(before.size(), rounded->faces.size() + 1) << c.parts;
    fillet(near({c.next}), {c.radius})(*divided);
    for (const Face* face : before)
      EXPECT_NE(std::find(divided->faces.begin(), divided->faces.end(), face), divided->faces.end()) << c.parts;
  }
}

// A chamfer on a vertical edge continues straight through the filleted edges of the top, whether it is narrower or wider than these
// fillets.
TEST(Blends, ChamfersContinueStraightAcrossARoundedTop)
{
  const BodyPtr body = bodyFrom(block(10, 20, 30));
  const auto top = [](const Body& of) {
    return list({edgeAt(of, gp_Pnt(5, 0, 30)), edgeAt(of, gp_Pnt(10, 10, 30)), edgeAt(of, gp_Pnt(5, 20, 30)),
                 edgeAt(of, gp_Pnt(0, 10, 30))});
  };
  ASSERT_EQ(fillet(top, {2})(*body), Velt::Ok);
  for (const double x : {0, 10})
    for (const double y : {0, 20})
    {
      const double alongX = y > 0 ? 3 : 1, alongY = y > 0 ? 4 : 1;
      const gp_Pnt corner(x, y, -1), one(x > 0 ? x - alongX : alongX, y, -1), other(x, y > 0 ? y - alongY : alongY, -1);
      const TopoDS_Shape cutOff =
        extrude(region({wireThrough({corner, one, other, corner}).shape}), gp_Vec(0, 0, 40), 0, true, {}).shape;
      const double left = volumeOf(combine(Combine::subtract, shapeOf(*body), cutOff).shape);
      const auto edge = [&](const Body& of) { return list({edgeAt(of, gp_Pnt(x, y, 14))}); };
      ASSERT_EQ(chamfer(x > 0 ? gp::DX() : -gp::DX(), alongY, alongX, edge)(*body), Velt::Ok) << x << " " << y;
      EXPECT_NEAR(volumeOf(shapeOf(*body)), left, 1e-6) << x << " " << y;
    }
}

// Edges that are filleted one by one, in either order, end in the same corners as if all were filleted at once, and each fillet
// remains the same face.
TEST(Blends, OneByOneAsAllAtOnce)
{
  const auto sharpEdges = [](const Body& body) {
    Edges edges;
    for (const EdgeWithFaces& entry : edgesBetween(facesAtEdges(shapeOf(body))))
      if (const auto one = sideAt(entry.one, entry.edge), other = sideAt(entry.other, entry.edge);
          one && other && one->normal.Angle(other->normal) > 0.1)
        edges.append(edgeAt(body, one->point));
    return edges;
  };
  const auto axesOf = [](const Body& body) {
    std::map<const Face*, gp_Lin> axes;
    for (const Face* face : body.faces)
      if (const BRepAdaptor_Surface surface(TopoDS::Face(shapeOf(face)), false); surface.GetType() == GeomAbs_Cylinder)
        axes.emplace(face, gp_Lin(surface.Cylinder().Axis()));
    return axes;
  };
  for (const char* parts : {"+box 80 50 30 @ 0 0 0", "+box 80 50 15 @ 0 0 0; +box 15 50 60 @ 0 0 0",
                            "+box 80 50 15 @ 0 0 0; +box 20 50 40 @ 30 0 15",
                            "+box 70 70 20 @ 0 0 0; +box 20 70 70 @ 0 0 0; +box 70 20 70 @ 0 0 0"})
    for (const bool fromLast : {false, true})
    {
      const TopoDS_Shape sharp = clean(shapeOf(pileFrom(parts))).shape;
      const BodyPtr atOnce = bodyFrom(sharp), later = bodyFrom(sharp);
      ASSERT_EQ(fillet(sharpEdges, {3})(*atOnce), Velt::Ok) << parts;
      const auto next = [&](const Body& body) {
        const Edges left = sharpEdges(body);
        return list({left[fromLast ? left.length() - 1 : 0]});
      };
      while (!sharpEdges(*later).isEmpty())
      {
        const std::map<const Face*, gp_Lin> before = axesOf(*later);
        ASSERT_EQ(fillet(next, {3})(*later), Velt::Ok) << parts;
        const std::map<const Face*, gp_Lin> now = axesOf(*later);
        for (const auto& [face, axis] : before)
          EXPECT_TRUE(now.count(face) && now.at(face).Direction().IsParallel(axis.Direction(), 1e-6) &&
                      now.at(face).Distance(axis) < 1e-6)
            << parts;
      }
      EXPECT_NEAR(volumeOf(shapeOf(*later)), volumeOf(shapeOf(*atOnce)), 1e-2) << parts;
      EXPECT_EQ(later->faces.size(), atOnce->faces.size()) << parts;
    }
}

// Fillets that touch a new one must only be made again if the new one changes their shape.
TEST(Blends, EarlierFilletsStayAsTheyAre)
{
  const auto at = [](const std::vector<gp_Pnt>& places) {
    return [=](const Body& body) {
      Edges edges;
      for (const gp_Pnt& place : places)
        for (Edge* edge : body.edges)
          if (nearestOn(BRepAdaptor_Curve(edge->shape), place).distance < 1e-6)
            edges.append(edge);
      return edges;
    };
  };
  const BodyPtr slotted = bodyFrom(shapeOf(pileFrom("+box 40 40 20 @ 0 0 0; -box 10 40 10 @ 25 0 10")));
  ASSERT_EQ(fillet(at({{30, 0, 10}}), {3})(*slotted), Velt::Ok);
  EXPECT_NE(fillet(at({{30, 3, 10}}), {3})(*slotted), Velt::Ok) << "it is the smooth border of the fillet";
  ASSERT_EQ(fillet(at({{35, 20, 10}}), {3})(*slotted), Velt::Ok);
  for (const Vertex* corner : slotted->vertices)
    EXPECT_GT(corner->edges.size(), 2u) << "within a border";

  // A corner patch that is set back along the three edges that meet there.
  const BodyPtr soft = bodyFrom(block(60, 40, 30));
  const Edges corner = at({{30, 0, 30}, {0, 20, 30}, {0, 0, 15}})(*soft);
  ASSERT_EQ(commitBlend(*soft, requestFillets(corner, numbers({3}), numbers({4, 4, 4}), numbers({4, 4, 4}))), Velt::Ok);
  const TopoDS_Shape step = shapeOf(pileFrom("+box 10 20 20 @ 40 20 30"));
  const BodyPtr stepped = bodyFrom(combine(Combine::unite, shapeOf(*soft), step).shape);
  const Face* const patch = *std::find_if(stepped->faces.begin(), stepped->faces.end(), [](const Face* face) {
    return BRepAdaptor_Surface(face->shape).GetType() == GeomAbs_BSplineSurface;
  });
  const double area = areaOf(patch->shape);
  for (const gp_Pnt& place : {gp_Pnt(40, 30, 30), gp_Pnt(60, 20, 30), gp_Pnt(20, 40, 30)})
    ASSERT_EQ(fillet(at({place}), {3})(*stepped), Velt::Ok);
  EXPECT_NEAR(areaOf(patch->shape), area, 1e-6);
}

// Pins, balls and holes beside an edge or at its end must stay, even if they are as wide as the fillet or only touched by it.
TEST(Blends, WhatLiesBesideStays)
{
  struct
  {
    const char* parts;
    std::vector<std::vector<gp_Pnt>> edges;   // points near the edges, one row for each fillet operation
    double radius;
    gp_Pnt tip;
    bool mayFail;
  } const cases[] = {
    {"+box 80 60 20 @ 0 0 0; +column 1 10 x @ 80 58 18", {{{80, 60, 10}}}, 3, {90, 58, 18}, false},
    {"+box 80 60 20 @ 0 0 0; +column 3 5 x @ 80 30 4", {{{80, 30, 0}}, {{0, 30, 0}}}, 1, {85, 30, 4}, false},
    {"+box 80 60 20 @ 0 0 0; +ball 2 @ 80 60 20",
     {{{78.6, 58.6, 20}, {80, 58.6, 18.6}}, {{80, 60, 8}}},
     2,
     {80 + 2 / std::sqrt(3), 60 + 2 / std::sqrt(3), 20 + 2 / std::sqrt(3)},
     true},
    {"+box 80 60 20 @ 0 0 0; -column 5 22 z @ 80 60 -1",
     {{{76.5, 56.5, 20}, {80, 0, 10}, {80, 27.5, 0}}, {{37.5, 0, 0}}},
     5,
     {80 - 5 * M_SQRT1_2, 60 - 5 * M_SQRT1_2, 10},
     true},
    // A notch that lies wholly in what the fillet removes vanishes with it.
    {"+box 60 40 30 @ 0 0 0; -box 3 1 1 @ 18.5 -0.5 29.5", {{{40, 0, 30}}}, 2, {20, 2 - M_SQRT2, 28 + M_SQRT2}, false},
  };
  for (const auto& c : cases)
  {
    const BodyPtr body = bodyFrom(clean(shapeOf(pileFrom(c.parts))).shape);
    for (const std::vector<gp_Pnt>& places : c.edges)
    {
      const auto there = [&](const Body& of) {
        Edges edges;
        for (const gp_Pnt& place : places)
          edges.append(*std::min_element(of.edges.begin(), of.edges.end(), [&](const Edge* a, const Edge* b) {
            return middleOf(a->shape).Distance(place) < middleOf(b->shape).Distance(place);
          }));
        return edges;
      };
      const Status status = fillet(there, {c.radius})(*body);
      EXPECT_TRUE(status == Velt::Ok || c.mayFail) << c.parts;
      EXPECT_EQ(flawOf(shapeOf(*body)), "") << c.parts;
    }
    EXPECT_LT(nearestOn(shapeOf(*body), c.tip)->distance, 1e-6) << c.parts;
  }
}

// The edges of a lever where its bar ends at the post. The result must not depend on the steps in which they are filleted.
TEST(Blends, AroundAPostBesideABar)
{
  const TopoDS_Shape lever = clean(shapeOf(pileFrom("+box 60 30 12 @ 0 -15 0; +column 15 12 z @ 60 0 0; "
                                                    "+column 22 30 z @ 0 0 0")))
                               .shape;
  using Steps = std::vector<std::vector<gp_Pnt>>;
  struct Case
  {
    const char* name;
    Steps steps, others;
  };
  const double end = std::sqrt(22 * 22 - 15 * 15);
  const gp_Pnt rim(-22, 0, 0), foot(22, 0, 12), top((60 + end) / 2, -15, 12), bottom((60 + end) / 2, -15, 0),
    left(end, -15, 6), right(end, 15, 6);
  const Case cases[] = {
    {"the foot last, which goes on in the corners", {{rim}, {top}, {foot}}, {{rim, top, foot, left, right}}},
    {"all that stand out", {{rim, bottom, top}}, {{rim, bottom}, {top}}},
    {"corners and what ends there", {{top, left, right}}, {{left, right}, {top}}},
  };
  const auto volumeAfter = [&](const Steps& steps) {
    const BodyPtr body = bodyFrom(lever);
    for (const std::vector<gp_Pnt>& places : steps)
      EXPECT_EQ(fillet(
                  [&](const Body& of) {
                    Edges edges;
                    for (Edge* edge : of.edges)
                      for (const gp_Pnt& place : places)
                        if (nearestOn(BRepAdaptor_Curve(edge->shape), place).distance < 1e-6)
                          edges.append(edge);
                    return edges;
                  },
                  {1})(*body),
                Velt::Ok);
    return volumeOf(shapeOf(*body));
  };
  for (const Case& c : cases)
    EXPECT_NEAR(volumeAfter(c.steps), volumeAfter(c.others), 0.01) << c.name;
}

// Two opposite edges of a face that is 10 wide cannot both have a fillet of 6, whether they are straight or round. This must be
// reported quickly.
TEST(Blends, TooLargeRadiiAreRefusedQuickly)
{
  const BodyPtr plate = bodyFrom(block(10, 20, 30)), disc = bodyFrom(shapeOf(pileFrom("+column 20 10 z @ 0 0 0")));
  for (const Edges& edges : {list({edgeAt(*plate, gp_Pnt(0, 0, 15)), edgeAt(*plate, gp_Pnt(10, 0, 15))}),
                             list({disc->edges[0], disc->edges[1]})})
  {
    const auto roundedBy = [&](double radius) {
      return requestFillets(edges, numbers({radius}), kNone, kNone).outcome.status;
    };
    EXPECT_TRUE(takesAtMost(
      1, [&] { EXPECT_NE(roundedBy(6), Velt::Ok); }, [&] { EXPECT_EQ(roundedBy(2), Velt::Ok); }));
  }

  // The same holds for the rim of a thin plate with rounded corners, if the radius is larger than its thickness.
  const BodyPtr thin = bodyFrom(block(60, 40, 2));
  const auto corners = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(0, 0, 1)), edgeAt(body, gp_Pnt(60, 0, 1)), edgeAt(body, gp_Pnt(0, 40, 1)),
                 edgeAt(body, gp_Pnt(60, 40, 1))});
  };
  ASSERT_EQ(fillet(corners, {6})(*thin), Velt::Ok);
  const auto rimRoundedBy = [&](double radius) {
    return requestFillets(list({edgeAt(*thin, gp_Pnt(30, 0, 2))}), numbers({radius}), kNone, kNone).outcome.status;
  };
  EXPECT_TRUE(takesAtMost(
    10, [&] { EXPECT_NE(rimRoundedBy(3), Velt::Ok); }, [&] { EXPECT_EQ(rimRoundedBy(1), Velt::Ok); }));

  // An edge between tangent faces cannot be filleted, whatever fillets end there.
  const BodyPtr rounded = bodyFrom(block(10, 20, 30));
  const auto ofTop = [](const Body& body) { return list({edgeAt(body, gp_Pnt(5, 0, 30))}); };
  const auto upright = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(0, 0, 14.5)), edgeAt(body, gp_Pnt(10, 0, 14.5)), edgeAt(body, gp_Pnt(0, 20, 15)),
                 edgeAt(body, gp_Pnt(10, 20, 15))});
  };
  ASSERT_EQ(fillet(ofTop, {1})(*rounded), Velt::Ok);
  ASSERT_EQ(fillet(upright, {2})(*rounded), Velt::Ok);
  const auto roundedAt = [](const Body& body, const gp_Pnt& place) {
    return requestFillets(list({edgeAt(body, place)}), numbers({1}), kNone, kNone).outcome.status;
  };
  EXPECT_TRUE(takesAtMost(
    300, [&] { EXPECT_NE(roundedAt(*rounded, gp_Pnt(8, 10.5, 30)), Velt::Ok); },
    [&] { EXPECT_EQ(roundedAt(*plate, gp_Pnt(0, 0, 15)), Velt::Ok); }));

  // A hole drilled through the fillet of another hole: its rim lies partly on a torus.
  const BodyPtr eye = bodyFrom(shapeOf(pileFrom("+column 25 5 z @ 0 0 0; -column 3 7 z @ 12.5 0 -1")));
  const auto nearest = [](const Body& body, const gp_Pnt& place) {
    return list({*std::min_element(body.edges.begin(), body.edges.end(), [&](const Edge* a, const Edge* b) {
      return middleOf(a->shape).Distance(place) < middleOf(b->shape).Distance(place);
    })});
  };
  ASSERT_EQ(fillet([&](const Body& body) { return nearest(body, gp_Pnt(9.5, 0, 5)); }, {3})(*eye), Velt::Ok);
  const BodyPtr drilled =
    bodyFrom(combine(Combine::subtract, shapeOf(*eye), shapeOf(pileFrom("+column 2 7 z @ 15 0 -1"))).shape);
  EXPECT_TRUE(takesAtMost(
    300,
    [&] {
      const Edges edges = nearest(*drilled, gp_Pnt(17, 0, 4.6));
      EXPECT_NE(requestFillets(edges, numbers({3}), kNone, kNone).outcome.status, Velt::Ok);
    },
    [&] { EXPECT_EQ(roundedAt(*plate, gp_Pnt(0, 0, 15)), Velt::Ok); }));
}

// The fillets of an outline and of a hole that overlap between the two. Filleting both must leave the intersection of what each
// fillet alone leaves.
TEST(Blends, OutlinesAndHolesThatAreClose)
{
  struct Case
  {
    const char* name;
    TopoDS_Shape body;
    std::vector<std::vector<gp_Pnt>> loops;
    double radius;
    size_t faces;
  };
  const Pile link = pileFrom("+column 8 6 z @ 0 0 0; +box 20 16 6 @ 0 -8 0"),
             drill = pileFrom("+column 5 8 z @ 0 0 -1");
  const TopoDS_Shape plate = extrude(region({outline({60, 40, 6}, 0)}), gp_Vec(0, 0, 10), 0, true, {}).shape;
  const double x = 24 + 6 * std::sqrt(0.5), y = 14 + 6 * std::sqrt(0.5);   // midpoints of the rounded corners
  const Case cases[] = {
    {"link",
     combine(Combine::subtract, clean(shapeOf(link)).shape, shapeOf(drill)).shape,
     {{{-8, 0, 6}, {10, -8, 6}, {10, 8, 6}}, {{-5, 0, 6}}},
     2,
     11},
    // The fillet of the middle hole reaches the centre of the plate.
    {"plate",
     drilled(drilled(plate, -21.5, 0, 4), 2, 0, 4),
     {{{0, -20, 10}, {30, 0, 10}, {0, 20, 10}, {-30, 0, 10}, {x, y, 10}, {-x, y, 10}, {x, -y, 10}, {-x, -y, 10}},
      {{-25.5, 0, 10}},
      {{-2, 0, 10}}},
     3,
     22},
  };
  for (const Case& c : cases)
  {
    const auto edgesAt = [](const Body& body, const std::vector<gp_Pnt>& middles) {
      Edges found;
      for (const gp_Pnt& middle : middles)
        found.append(edgeAt(body, middle));
      return found;
    };
    TopoDS_Shape common = c.body;
    std::vector<gp_Pnt> all;
    for (const std::vector<gp_Pnt>& loop : c.loops)
    {
      const BodyPtr alone = bodyFrom(c.body);
      ASSERT_EQ(fillet([&](const Body& body) { return edgesAt(body, loop); }, {c.radius})(*alone), Velt::Ok);
      common = combine(Combine::intersect, common, shapeOf(*alone)).shape;
      all.insert(all.end(), loop.begin(), loop.end());
    }
    check({c.name, c.body, fillet([&](const Body& body) { return edgesAt(body, all); }, {c.radius}), volumeOf(common),
           c.faces});
  }
}

// With so many edges, the preparations alone spend the whole budget. The edges must still be blended.
TEST(Blends, HundredsOfEdgesAtOnce)
{
  constexpr int kTeeth = 26, kCorners = 4 * kTeeth + 4;
  constexpr double kHeight = 5, kRadius = 0.5, kLost = (1 - M_PI / 4) * kRadius * kRadius;
  const TopoDS_Shape comb = combWith(kTeeth);
  const double around = 14 * kTeeth + 10 - kCorners * (2 - M_PI / 2) * kRadius;   // the outline with round corners
  // The outline has four more convex corners than concave ones. The ends are made of outlines that lie inside this one.
  const double volume =
    volumeOf(comb) - 4 * kLost * kHeight - 2 * around * kLost + 2 * M_PI * (5. / 3 - M_PI / 2) * std::pow(kRadius, 3);
  check({"comb", comb, fillet(everyEdge, {kRadius}), volume, 6 * kCorners + 2});
}

TEST(Blends, LeaveTheRestOfALargePartAsItIs)
{
  const BodyPtr comb = bodyFrom(combWith(20));
  const auto roundedBy = [](const Body& body, double radius) {
    return requestFillets(list({edgeAt(body, gp_Pnt(42, 3, 2.5))}), numbers({radius}), kNone, kNone).outcome;
  };
  const Outcome rounded = roundedBy(*comb, 1);
  ASSERT_EQ(rounded.status, Velt::Ok);
  EXPECT_NEAR(volumeChange(shapeOf(*comb), rounded.shape), -5 * (1 - M_PI / 4), 1e-6);
  const TopTools_MapOfShape now = mapOf(entitiesOf(rounded.shape, TopAbs_FACE));
  EXPECT_EQ(
    std::count_if(comb->faces.begin(), comb->faces.end(), [&](const Face* face) { return now.Contains(face->shape); }),
    long(comb->faces.size()) - 4);

  // A hollow lies just below the edge. A fillet of 1 opens it, because a corner of the hollow's square section lies outside the
  // round. A wider fillet removes the hollow altogether.
  const double side = 0.85, low = std::sqrt(1 - side * side);
  const auto underRound = [](double x) { return (x * std::sqrt(1 - x * x) + std::asin(x)) / 2; };
  const double opened = side * (side - low) - underRound(side) + underRound(low);
  const TopoDS_Shape hollow = BRepPrimAPI_MakeBox(gp_Pnt(41.5, 2.5, 2), gp_Pnt(41 + side, 2 + side, 3)).Shape();
  const BodyPtr hollowed = bodyFrom(combine(Combine::subtract, shapeOf(*comb), hollow).shape);
  const auto changeBy = [&](double radius) {
    return volumeOf(roundedBy(*hollowed, radius).shape) - volumeOf(shapeOf(*hollowed));
  };
  EXPECT_NEAR(changeBy(0.1), -0.05 * (1 - M_PI / 4), 1e-6);
  EXPECT_NEAR(changeBy(1), opened - 5 * (1 - M_PI / 4), 1e-6);
  EXPECT_NEAR(changeBy(1.9), volumeOf(hollow) - 5 * 1.9 * 1.9 * (1 - M_PI / 4), 1e-6);
}

// The fillets of a bore in the side and of one in the top are made together in a large part. They must be as exact as when each is
// made alone, although the engine's common result is only approximate.
TEST(Blends, AreAsExactInALargePart)
{
  const auto bore = [](const gp_Pnt& from, const gp_Dir& way, double radius, double depth) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(from, way, gp::DX()), radius, depth).Shape();
  };
  std::vector<TopoDS_Shape> bores = {bore({20, -1, 15}, gp::DY(), 3, 13), bore({20, 30, -1}, gp::DZ(), 6, 22)};
  for (int i = 0; i < 48; ++i)
    bores.push_back(bore({56 + 6. * (i % 6), 50 + 6. * (i / 6), -1}, gp::DZ(), 2, 22));
  const BodyPtr plate =
    bodyFrom(combine(Combine::subtract, BRepPrimAPI_MakeBox(100, 100, 20).Shape(), compoundOf(bores)).shape);
  const auto changeBy = [&](const std::vector<gp_Pnt>& middles) {
    VxArray<EDGE*> rims;
    for (const gp_Pnt& middle : middles)
      rims.append(edgeAt(*plate, middle));
    const Outcome rounded = requestFillets(rims, numbers({3}), kNone, kNone).outcome;
    EXPECT_EQ(rounded.status, Velt::Ok) << rounded.why;
    return volumeChange(shapeOf(*plate), rounded.shape);
  };
  const gp_Pnt side(17, 0, 15), top(14, 30, 20);
  EXPECT_NEAR(changeBy({side, top}), changeBy({side}) + changeBy({top}), 1e-4);
}

// The result must be the same in a larger body.
TEST(Blends, AreTheSameInALargePart)
{
  // Half a cup: at both ends of the cut, the patches between the fillets taper to a point.
  const std::string cup = "+column 8 34 z @ 0 0 -4; -column 6 40 z @ 0 0 0; -box 10 20 40 @ -10 -10 -5";
  std::string plate = "; +box 60 12 4 @ 6 -6 -4";
  for (int i = 0; i < 10; ++i)
    plate += "; -box 2 2 6 @ " + std::to_string(18 + 4 * i) + " -1 -5";
  // A cone with four gussets. On the large plate, the fillet is hardly wider than the engine's own tolerances.
  const std::string boss = "; +cone 3.6 3 12 z @ 0 0 0; +box 12 1 8 @ -6 -0.5 0; +box 1 12 8 @ -0.5 -6 0";
  const struct
  {
    const char* name;
    std::string small, large;
    double radius;
  } cases[] = {
    {"the floor of half a cup", cup, cup + plate, 2.5},
    {"the foot of a boss", "+box 40 40 3 @ -20 -20 -3" + boss, "+box 400 400 3 @ -200 -200 -3" + boss, 0.2},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const auto changeOf = [&](const std::string& text) {
      const BodyPtr body = bodyFrom(clean(shapeOf(pileFrom(text))).shape);
      const TopoDS_Shape before = shapeOf(*body);
      Edges edges;   // those in the plane z = 0 around the origin
      for (Edge* edge : body->edges)
        if (const gp_Pnt middle = middleOf(TopoDS::Edge(edge->shape));
            std::abs(middle.Z()) < 1e-6 && middle.Distance(gp::Origin()) < 7)
          edges.append(edge);
      EXPECT_EQ(commitBlend(*body, requestFillets(edges, numbers({c.radius}), kNone, kNone)), Velt::Ok);
      return volumeOf(shapeOf(*body)) - volumeOf(before);
    };
    EXPECT_NEAR(changeOf(c.large), changeOf(c.small), 1e-5);
  }
}

// Two bosses touch along an edge. The fillets rebuild the faces of one boss at that edge, but not those of the other, and the four
// faces must still share the edge.
TEST(Blends, LeaveTheEdgeAtWhichAPartTouchesItself)
{
  TopoDS_Shape part = combWith(20);
  for (const TopoDS_Shape& boss : {BRepPrimAPI_MakeBox(gp_Pnt(10, -2, 4), gp_Pnt(11, -1, 7)).Shape(),
                                   BRepPrimAPI_MakeBox(gp_Pnt(11, -1, 4), gp_Pnt(12, -0.5, 6)).Shape()})
    part = combine(Combine::unite, part, boss).shape;
  const BodyPtr body = bodyFrom(part);
  const Outcome rounded = requestFillets(list({edgeAt(*body, gp_Pnt(10, -1.5, 7)), edgeAt(*body, gp_Pnt(10.5, -2, 7))}),
                                         numbers({0.2}), kNone, kNone)
                            .outcome;
  ASSERT_EQ(rounded.status, Velt::Ok);
  const FacesAtEdges faces = facesAtEdges(rounded.shape);
  EXPECT_TRUE(std::any_of(faces.begin(), faces.end(), [](const auto& beside) { return beside.Extent() == 4; }));
}

// A prism with a drop-shaped section: one side face goes all around and meets itself at a sharp edge, beside which it is flat.
TEST(Blends, TheEdgeOfADrop)
{
  const std::vector<gp_Pnt> outline = {{0, 0, 0},  {1, 1, 0},  {2, 2, 0},  {4, 4, 0},  {9, 3, 0},
                                       {9, -3, 0}, {4, -4, 0}, {2, -2, 0}, {1, -1, 0}, {0, 0, 0}};
  const Handle(Geom_Curve) curve = spline(3, outline);
  const TopoDS_Shape drop =
    extrude(region({wireOf({edgeAlong(curve, curve->FirstParameter(), curve->LastParameter())}).shape}),
            gp_Vec(0, 0, 5), 0, true, {})
      .shape;
  for (const double turn : {0., 0.37, M_PI_2, 2.})
  {
    gp_Trsf turned;
    turned.SetRotation(gp_Ax1(gp::Origin(), gp_Dir(1, 2, 0)), turn);
    const auto upright = [&](const Body& body) { return list({edgeAt(body, gp_Pnt(0, 0, 2.5).Transformed(turned))}); };
    check({"drop", BRepBuilderAPI_Transform(drop, turned, true).Shape(),
           [&](Body& body) {
             const Status status = fillet(upright, {0.5})(body);
             EXPECT_EQ(body.edges.size(), 6u);   // the outlines of both ends must remain one edge each
             return status;
           },
           volumeOf(drop) - 5 * 0.25 * (1 - M_PI / 4), 4});
  }
}

TopoDS_Shape reversed(const TopoDS_Shape& body)
{
  return withEdgesReversed(body, [](const TopoDS_Edge&) { return true; }).shape;
}

// A ring cut into the block leaves a narrow point of a face beside the filleted edges. The orientation of the cut's edges depends
// on the position of the body, so both are tested.
TEST(Blends, EndAtANarrowPointInEitherOrientation)
{
  std::vector<gp_Pnt> outline;
  for (int i = 0; i <= 6; ++i)
    outline.push_back(gp_Pnt(3.5 * std::cos(i * M_PI / 3), 0.5 * std::sin(i * M_PI / 3), 0)
                        .Scaled({}, std::sin(i % 6 * M_PI / 6) + 0.2)
                        .Translated({10, 0, 0}));
  TColgp_Array1OfPnt points(outline.front(), 1, 7);
  const Handle(Geom_BSplineCurve) drop = GeomAPI_PointsToBSpline(points, 3, 3, GeomAbs_C2, 1e-7).Curve();
  const TopoDS_Shape profile = region({wireOf({edgeAlong(drop, drop->FirstParameter(), drop->LastParameter())}).shape});
  gp_Trsf lying, aside;
  lying.SetRotation(gp::OX(), M_PI_2);
  aside.SetTranslation({0, 5, 0.5});
  const TopoDS_Shape ring = BRepPrimAPI_MakeRevol(profile, gp::OY()).Shape();
  const TopoDS_Shape part =
    engineBoolean(Combine::subtract, block(10, 12, 11), BRepBuilderAPI_Transform(ring, aside * lying).Shape()).shape;
  const auto edges = [](const Body& body) {
    Edges found = list({edgeAt(body, gp_Pnt(0, 6, 0))});
    for (Edge* edge : body.edges)   // the part of a vertical edge that the ring has left
      if (const BRepAdaptor_Curve curve(TopoDS::Edge(edge->shape));
          curve.GetType() == GeomAbs_Line && gp_Lin(gp_Pnt(0, 12, 0), gp::DZ()).Contains(curve.Value(0), 1e-6) &&
          gp_Lin(gp_Pnt(0, 12, 0), gp::DZ()).Contains(curve.Value(1), 1e-6) && sizeOf(edge->shape) > 1)
        found.append(edge);
    return found;
  };
  for (const TopoDS_Shape& body : {part, reversed(part)})
    check({"tip", body, fillet(edges, {0.5}), volumeOf(part) - 1.1848, 21});
}

TEST(Blends, BesideAHollowInEitherOrientation)
{
  const TopoDS_Shape part =
    engineBoolean(Combine::subtract, block(4, 4, 4), BRepPrimAPI_MakeSphere(gp_Pnt(8, 5, 7), 5.5).Shape()).shape;
  const auto edges = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(4, 4, (7 - std::sqrt(13.25)) / 2)), edgeAt(body, gp_Pnt(0, 2, 0))});
  };
  double first = 0;
  for (const TopoDS_Shape& shape : {part, reversed(part)})
  {
    const BodyPtr body = bodyFrom(shape);
    ASSERT_EQ(fillet(edges, {1})(*body), Velt::Ok);
    const double volume = volumeOf(shapeOf(*body));
    first = first > 0 ? first : volume;
    EXPECT_NEAR(volume, volumeOf(part) - 1.6508, 1e-4);
    EXPECT_NEAR(volume, first, 1e-6);
  }
}

// The fillet at the upper edge of an inclined bar reaches slightly below the top of the block in which the bar is embedded.
TEST(Blends, ReachingIntoAnotherFaceInEitherOrientation)
{
  gp_Trsf lean, aside;
  lean.SetRotation(gp_Ax1({3.5, 2.5, 3.5}, gp::DX()), 0.5);
  aside.SetTranslation({-3, -0.5, 4});
  const TopoDS_Shape bar = transformed(block(7, 5, 7), aside * lean).shape;
  const TopoDS_Shape part = engineBoolean(Combine::unite, block(7, 8, 11), bar).shape;
  const gp_Pnt middle = gp_Pnt(3.5, 5, 7).Transformed(aside * lean);
  const auto edge = [&](const Body& body) { return list({edgeAt(body, middle)}); };
  for (const TopoDS_Shape& shape : {part, reversed(part)})
  {
    const BodyPtr body = bodyFrom(shape);
    ASSERT_EQ(fillet(edge, {1})(*body), Velt::Ok);
    EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(part) - 7 * (1 - M_PI / 4), 2e-3);
  }
}

// An inclined cut removes the first 2 units beside the lower edge of a block. The rest of that edge is filleted together with the
// edge above the cut. The part is also built mirrored, because its edges then have the opposite orientation.
TEST(Blends, AboveALeaningCutAlsoInAMirror)
{
  // Angle of the cut, radius of the fillets, width removed at the bottom.
  constexpr double kLean = 0.5, kRadius = 3, kFoot = 2;
  gp_Trsf aside, lean, mirror;
  aside.SetTranslation({kFoot * std::cos(kLean) - 20, -1, -20});
  lean.SetRotation(gp::OY(), -kLean);
  mirror.SetMirror(gp_Ax2({}, gp::DX()));
  const gp_Pnt rest(0, 5, 0), above(0, 1, kFoot / std::tan(kLean));

  // The fillet of the remaining edge is wider than the face beside the cut, so it is extended there. `away` is the distance from
  // the centre of its section to the cut.
  const double away = (kRadius - kFoot) * std::cos(kLean) + kRadius * std::sin(kLean);
  const double chord = std::sqrt(kRadius * kRadius - away * away);
  // Height at which the fillet leaves the cut.
  const double high = kRadius - away * std::sin(kLean) - chord * std::cos(kLean);
  const double turn = std::acos(1 - high / kRadius);
  const double beside = high * (kRadius - kFoot) / 2 - kRadius * kRadius * (turn - std::sin(turn)) / 2;
  const double removed = kRadius * kRadius * (6 * (1 - M_PI / 4) + 2 * (std::tan(kLean / 2) - kLean / 2)) + 2 * beside;

  for (const gp_Trsf& side : {gp_Trsf(), mirror})
  {
    const TopoDS_Shape cut = transformed(block(20, 3, 40), side * lean * aside).shape;
    const TopoDS_Shape part = engineBoolean(Combine::subtract, transformed(block(12, 8, 8), side).shape, cut).shape;
    const auto edges = [&](const Body& body) {
      return list({edgeAt(body, rest.Transformed(side)), edgeAt(body, above.Transformed(side))});
    };
    check({"above a cut", part, fillet(edges, {kRadius}), volumeOf(part) - removed, 10});
  }
}

// A sector of a disc, revolved by a right angle about an axis outside it. The fillets at both of its ends turn through more than a
// right angle.
TEST(Blends, BothEndsOfARingSegment)
{
  const gp_Pnt middle(10, 0, 0), end = middle.Translated(gp_Vec(1, 0, 1) * (10 / std::sqrt(2)));
  const gp_Circ rim(gp_Ax2(middle, -gp::DY(), gp::DX()), 10);
  const TopoDS_Shape slice =
    region({wireOf({BRepBuilderAPI_MakeEdge(rim, 0, M_PI_4).Edge(), BRepBuilderAPI_MakeEdge(end, middle).Edge(),
                    BRepBuilderAPI_MakeEdge(middle, gp_Pnt(20, 0, 0)).Edge()})
              .shape});
  const TopoDS_Shape segment = BRepPrimAPI_MakeRevol(slice, gp::OZ(), M_PI_2).Shape();
  const double out = 10 + 10 * std::cos(M_PI / 8), up = 10 * std::sin(M_PI / 8);
  for (const gp_Pnt& place : {gp_Pnt(out, 0, up), gp_Pnt(0, out, up)})
  {
    const BodyPtr body = bodyFrom(segment);
    ASSERT_EQ(fillet([&](const Body& of) { return list({edgeAt(of, place)}); }, {1})(*body), Velt::Ok);
    EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(segment) - 1.77714, 1e-4);
  }
}

// Fillets the chain of tangent edges around an end face, starting from different edges. The straight edges alone would have exact
// surfaces, but the corners between them do not.
TEST(Blends, AroundTheEndOfABentBar)
{
  constexpr double kRadius = 0.45, kOutline = 243.19;
  const TopoDS_Shape sharp =
    region({wireThrough({{0, 0, 0}, {70, 0, 0}, {70, 12, 0}, {12, 70, 0}, {0, 70, 0}, {0, 0, 0}}).shape});
  BRepFilletAPI_MakeFillet2d section(TopoDS::Face(entitiesOf(sharp, TopAbs_FACE)[0]));
  for (const TopoDS_Shape& corner : entitiesOf(sharp, TopAbs_VERTEX))
    if (BRep_Tool::Pnt(TopoDS::Vertex(corner)).Distance(gp_Pnt()) > 1)
      section.AddFillet(TopoDS::Vertex(corner), 3);
  const TopoDS_Shape bar =
    BRepPrimAPI_MakeRevol(section.Shape(), gp_Ax1(gp_Pnt(-20, 0, 0), gp::DY()), 1.5 * M_PI).Shape();
  double first = 0;
  for (const gp_Pnt& place : {gp_Pnt(41, 41, 0), gp_Pnt(33.5, 0, 0), gp_Pnt(0, 33.5, 0)})
  {
    const BodyPtr body = bodyFrom(bar);
    ASSERT_EQ(fillet([&](const Body& of) { return list({edgeAt(of, place)}); }, {kRadius})(*body), Velt::Ok);
    const double removed = volumeOf(bar) - volumeOf(shapeOf(*body));
    first = first > 0 ? first : removed;
    EXPECT_NEAR(removed, first, 1e-3);
    EXPECT_NEAR(removed, (1 - M_PI / 4) * kRadius * kRadius * kOutline, 0.1);
  }
}

// A plate with a side drawn as many short lines, curved inwards or outwards, whose corners the engine mistakes for smooth ones. The
// edges around one end or both are filleted or chamfered.
TEST(Blends, AroundOutlinesOfManyLines)
{
  constexpr double kWidth = 0.1, kHeight = 2;
  struct Case
  {
    int lines;
    double depth;
    bool isRound;
    int ends;
  };
  for (const auto& [lines, depth, isRound, ends] :
       {Case{2, -0.2, true, 1}, {2, 0.2, false, 2}, {40, -1, true, 2}, {40, 1, false, 1}})
  {
    SCOPED_TRACE(testing::Message() << lines << " lines, " << depth << ", " << isRound);
    std::vector<gp_Pnt> corners = {{0, 0, 0}, {4, 0, 0}, {10, 0, 0}};
    for (int i = 0; i <= lines; ++i)
      corners.emplace_back(10 - 10. * i / lines, 6 + 4 * depth * i * (lines - i) / (lines * lines), 0);
    BRepBuilderAPI_MakePolygon outline;
    double length = 0, turns = 0;   // of the outline; sum of the tangents of half the angles at its corners
    for (size_t i = 0; i < corners.size(); ++i)
    {
      const gp_Pnt &here = corners[i], &next = corners[(i + 1) % corners.size()],
                   &third = corners[(i + 2) % corners.size()];
      outline.Add(here);
      length += here.Distance(next);
      turns += std::tan(gp_Vec(here, next).AngleWithRef(gp_Vec(next, third), gp::DZ()) / 2);
    }
    outline.Close();
    const TopoDS_Shape plate =
      BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline.Wire()).Face(), gp_Vec(0, 0, kHeight)).Shape();
    std::vector<EdgeBlend> blends;
    for (const auto& [edge, one, other] : edgesBetween(facesAtEdges(plate)))
      if (const Bnd_Box box = boxOf(edge); box.CornerMax().Z() < (ends == 1 ? 1e-3 : box.CornerMin().Z() + 1e-3))
        blends.push_back(isRound ? EdgeBlend{edge, kWidth} : EdgeBlend{edge, 0, one, kWidth, kWidth});
    ASSERT_EQ(blends.size(), ends * corners.size());
    const Outcome blended = blendEdges(plate, blends);
    ASSERT_EQ(blended.status, Velt::Ok) << blended.why;
    EXPECT_EQ(blended.made.size(), blends.size());
    const double alongSides = isRound ? 1 - M_PI / 4 : 1. / 2, atCorners = isRound ? 5. / 3 - M_PI / 2 : 1. / 3;
    EXPECT_NEAR(volumeOf(plate) - volumeOf(blended.shape),
                ends * (length * alongSides * std::pow(kWidth, 2) - turns * atCorners * std::pow(kWidth, 3)), 1e-7);
  }
}

// Chamfers the foot of a cone with different distances on its side and its end.
TEST(Blends, ChamfersOfConesHaveTheirDistances)
{
  constexpr double kFoot = 4.5, kTop = 1.5, kHeight = 10;
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(kFoot, kTop, kHeight).Shape();
  const double slope = std::hypot(kHeight, kFoot - kTop);
  for (const auto& [onEnd, onSide] : {std::pair(2.0, 0.5), std::pair(0.5, 2.0)})
    for (const bool endIsBase : {true, false})
    {
      const FacesAtEdges facesAt = facesAtEdges(cone);
      EdgeBlend chamfer{{}, 0, {}, endIsBase ? onEnd : onSide, endIsBase ? onSide : onEnd};
      for (const TopoDS_Shape& edge : entitiesOf(cone, TopAbs_EDGE))
        if (std::abs(boxOf(edge).CornerMax().Z()) < 1e-3)
          chamfer.edge = TopoDS::Edge(edge);
      for (const TopoDS_Shape& face : facesAt.FindFromKey(chamfer.edge))
        if (endIsBase == (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Plane))
          chamfer.base = TopoDS::Face(face);
      const Outcome bevelled = blendEdges(cone, {chamfer});
      ASSERT_EQ(bevelled.status, Velt::Ok) << bevelled.why;
      const double high = onSide * kHeight / slope, in = onSide * (kFoot - kTop) / slope;
      const double middle = kFoot - (onEnd + in) / 3;   // radius of the centroid of the removed triangle
      EXPECT_NEAR(volumeOf(cone) - volumeOf(bevelled.shape), M_PI * middle * onEnd * high, 1e-6);
    }
}

// At the end of the groove, the fillet of a concave edge meets that of a convex one. The patch between them is tangent to the flat
// side and must not cross it.
TEST(Blends, PatchesStayOnTheirSideOfAFlatFace)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; -column 4 8 z @ -2 22 7"));
  std::vector<EdgeBlend> fillets;
  for (const TopoDS_Shape& shape : entitiesOf(part, TopAbs_EDGE))
    if (const BRepAdaptor_Curve edge(TopoDS::Edge(shape));
        std::abs(edge.Value(edge.FirstParameter()).Z() - 7) + std::abs(edge.Value(edge.LastParameter()).Z() - 7) <
          1e-6 &&
        !boxOf(shape).IsOut(gp_Pnt(std::sqrt(12) - 2, 24, 7)))
      fillets.push_back({TopoDS::Edge(shape), 0.5});
  ASSERT_EQ(fillets.size(), 2u);
  const Outcome rounded = blendEdges(part, fillets);
  ASSERT_EQ(rounded.status, Velt::Ok) << rounded.why;
  EXPECT_FALSE(crossesItself(rounded.shape));
}

// Where the fillets of two edges of a floor meet, one concave and one convex, the patch between them tapers to a point. The
// engine's own patch would cross the wall of the column there, and later edits would reject the body as unsound.
TEST(Blends, PatchesDoNotPassTheWallBesideTheirTip)
{
  const TopoDS_Shape part =
    shapeOf(pileFrom("+column 12 12 z @ 0 0 -6; -box 25 4 8 @ -19.5 -9 -4; -box 12 4 6 @ 3.5 5 3"));
  std::vector<EdgeBlend> fillets;
  for (const TopoDS_Shape& edge : entitiesOf(part, TopAbs_EDGE))
    if (const Bnd_Box box = boxOf(edge); std::abs(box.CornerMin().Z() - 3) + std::abs(box.CornerMax().Z() - 3) < 1e-3 &&
                                         !box.IsOut(gp_Pnt(std::sqrt(63), 9, 3)))
      fillets.push_back({TopoDS::Edge(edge), 1});
  ASSERT_EQ(fillets.size(), 2u);
  const Outcome rounded = blendEdges(part, fillets);
  ASSERT_EQ(rounded.status, Velt::Ok) << rounded.why;
  EXPECT_FALSE(crossesItself(rounded.shape, kBlendMargin));
}

// The seam of the removed ball leaves a piece of its face that is narrower than the chamfer.
TEST(Blends, BetweenBallsAreExact)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+ball 4.5 @ 0 0 0; -ball 2.5 @ -1 4 0"));
  // Distances along the line through both centres, from that of the larger ball.
  const double apart = std::sqrt(17), edge = (17 + 4.5 * 4.5 - 2.5 * 2.5) / (2 * apart),
               high = std::sqrt(4.5 * 4.5 - edge * edge);
  const double turn = std::atan2(high, edge) + 2 * std::asin(0.5 / 9),
               hollow = std::atan2(high, edge - apart) + 2 * std::asin(0.5 / 5);
  const double out = 4.5 * std::cos(turn), in = apart + 2.5 * std::cos(hollow);   // where the chamfer begins and ends
  const double wide = 4.5 * std::sin(turn), narrow = 2.5 * std::sin(hollow);
  const auto slice = [](double radius, double from, double to) {
    return M_PI * (radius * radius * (to - from) - (std::pow(to, 3) - std::pow(from, 3)) / 3);
  };
  const double bevel = slice(4.5, out, edge) - slice(2.5, in - apart, edge - apart) -
                       M_PI * (in - out) * (wide * wide + wide * narrow + narrow * narrow) / 3;
  for (int pose = 0; pose < 3; ++pose)
  {
    gp_Trsf turned;
    turned.SetRotation(gp_Ax1({}, {1, 2, 3}), 0.7 * pose);
    const BodyPtr body = bodyFrom(transformed(part, turned).shape);
    VxGeChamferParam param;
    param.edges = list({body->edges[0]});
    param.baseFace = body->faces[0];
    param.baseDist = param.otherDist = 0.5;
    VxArray<VxGeChamferParam> params;
    params.append(param);
    ASSERT_EQ(commitBlend(*body, requestChamfers(params)), Velt::Ok) << pose;
    EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(part) - bevel, 1e-5) << pose;
  }
}

// These fillets are spline surfaces: one on a curved wall that leaves a flat end at an angle, the other beside a ball that is in
// its way. Their accuracy must not depend on the size of the part.
TEST(Blends, SplineFilletsAreAsExactInEverySize)
{
  const TopoDS_Shape bow = BRepPrimAPI_MakeTorus(10, 3, 2.).Shape(),
                     besideBall = shapeOf(pileFrom("+box 6 2 3 @ -3 -1 -1.5; +ball 1 @ 0 -1 0"));
  struct Case
  {
    TopoDS_Shape part;
    gp_Pnt edge;
    double radius;
  };
  for (const Case& c : {Case{bow, {7, 0, 0}, 2.5}, Case{besideBall, {0, -1, -1.5}, 1}})
  {
    double first = 0;
    for (const double size : {1., 25.4, 1e-3})
    {
      gp_Trsf scale;
      scale.SetScaleFactor(size);
      const BodyPtr body = bodyFrom(transformed(c.part, scale).shape);
      const auto edge = [&](const Body& body) { return list({edgeAt(body, c.edge.Transformed(scale))}); };
      ASSERT_EQ(fillet(edge, {c.radius * size})(*body), Velt::Ok) << size;
      const double volume = volumeOf(shapeOf(*body)) / std::pow(size, 3);
      first = first ? first : volume;
      EXPECT_NEAR(volume, first, 1e-6 * first) << size;
    }
  }
}

// Fillets and chamfers that run across other features, end at them, or belong to convex and concave edges of one corner.
TEST(Blends, OnPartsWithFeatures)
{
  struct Case
  {
    const char* name;
    const char* pile;
    std::vector<gp_Pnt> edges;   // midpoints
    double radius, bevel;
    double change;   // of the volume
    double slack = 1e-4;
  };
  const double corner = 1 - M_PI / 4;
  // A boss beside a hole: what the fillet at its foot lacks above the hole.
  double overHole = 0;
  constexpr int kSteps = 400;
  for (int i = 0; i < kSteps; ++i)
    for (int k = 0; k < kSteps; ++k)
    {
      const double x = 16 + (i + 0.5) / kSteps, away = 1.5 * (k + 0.5) / kSteps;
      if (std::hypot(x - 18, 10 - away - 7) < 2)
        overHole += (1.5 - std::sqrt(2.25 - (1.5 - away) * (1.5 - away))) * 1.5 / kSteps / kSteps;
    }
  // The upper edge of a block that ends at a ball: what the fillet removes up to the ball.
  double besideBall = 0;
  for (int i = 0; i < kSteps; ++i)
    for (int k = 0; k < kSteps; ++k)
    {
      const double y = 0.5 * (i + 0.5) / kSteps, down = 0.5 * (k + 0.5) / kSteps;
      if (std::hypot(0.5 - y, 0.5 - down) > 0.5)
        besideBall += (6 - std::sqrt(2.25 - y * y - down * down)) * 0.25 / kSteps / kSteps;
    }
  // A column with a flat: the volume that a fillet at the edge of the flat removes if it is as wide as the flat is high.
  double onColumn = 0;
  for (int i = 0; i < kSteps; ++i)
  {
    const double y = 1.5 * (i + 0.5) / kSteps;
    onColumn += (1.5 - std::sqrt(2.25 - y * y)) * 2 * std::sqrt(25 - y * y) * 1.5 / kSteps;
  }
  // The part of a chamfer of 1 that is covered by a round boss of radius 3, which is flush with the next side.
  double underBoss = 0;
  for (int i = 0; i < kSteps; ++i)
  {
    const double y = (i + 0.5) / kSteps;
    underBoss += (1 - y) * std::sqrt(6 * y - y * y) / kSteps;
  }
  // The fillet of a concave edge continues around the end of a rim's fillet, up to the end of the wall.
  double besideRim = 0;
  for (int i = 0; i < kSteps; ++i)
  {
    const double away = 1 + (i + 0.5) / kSteps;
    besideRim += (1 - std::sqrt(1 - (2 - away) * (2 - away))) * away * std::asin(1 / away) / kSteps;
  }
  // Ribs on both sides of a column, with fillets at their feet and at their tops: the height at each point follows from the
  // distance to the nearest wall.
  double besideRibs = 0;
  constexpr int kRibSteps = 1600;
  for (int i = 0; i < kRibSteps; ++i)
    for (int k = 0; k < kRibSteps; ++k)
    {
      const double x = 8. * (i + 0.5) / kRibSteps, y = 8. * (k + 0.5) / kRibSteps, toColumn = std::hypot(x, y) - 5,
                   toRib = std::max(x - 7, y - 1), away = toRib > 0 ? std::min(toColumn, toRib) : toColumn;
      if (away > 0 && away < 0.4)
        besideRibs += (0.4 - std::sqrt(0.16 - (0.4 - away) * (0.4 - away))) * 4 * 64 / kRibSteps / kRibSteps;
    }
  const double ribStart = std::sqrt(24);   // where the ribs begin in the column's wall
  const std::vector<gp_Pnt> floor = {{7.5, 0, 5}, {7.5, 10, 5}, {10, 5, 5}, {5, 5, 5}};
  const Case cases[] = {
    {"a foot over a hole",
     "+box 40 30 12 @ 0 0 0; -column 2 14 z @ 18 7 -1; +box 6 6 7 @ 11 10 10",
     {{14, 10, 12}},
     1.5,
     0,
     6 * 2.25 * corner - overHole},
    {"a rim that touches a hole",
     "+box 40 30 12 @ 0 0 0; -column 1.5 14 z @ 32 22 -1; -box 3 34 5 @ 34 -2 8",
     {{34, 15, 12}},
     0.5,
     0,
     -30 * 0.25 * corner},
    {"beside a hole that touches the side",
     "+box 40 30 12 @ 0 0 0; -column 4 4 z @ 17 4 8",
     {{0, 0, 6}},
     0.5,
     0,
     -12 * 0.25 * corner},
    // The chamfer of the concave edge adds a triangular prism. The chamfers of the convex edges remove such prisms up to there, and
    // share a pyramid at each corner.
    {"a floor, bevelled in and out", "+box 10 10 10 @ 0 0 0; -box 5 10 5 @ 5 0 5", floor, 0, 1,
     5 - 5 - 2 * (2 - 1 / 6.0) + 2 / 3.0},
    // The patches where fillets of convex and concave edges meet are spline surfaces.
    {"a floor, rounded in and out",
     "+box 40 30 12 @ 0 0 0; -box 3 34 8 @ 30 -2 6",
     {{30, 15, 6}, {33, 15, 6}, {31.5, 0, 6}, {31.5, 30, 6}},
     0.4,
     0,
     (2 * 30 - 2 * 3) * 0.16 * corner,
     0.4 * 0.4 * 0.4},
    {"ribs on both sides of a column",
     "+box 24 24 2 @ -12 -12 0; +column 5 17 z @ 0 0 0; +box 14 2 12 @ -7 -1 0",
     {{0, 5, 2},
      {0, -5, 2},
      {7, 0, 2},
      {-7, 0, 2},
      {5, 0, 12},
      {-5, 0, 12},
      {(7 + ribStart) / 2, 1, 2},
      {(7 + ribStart) / 2, -1, 2},
      {(-7 - ribStart) / 2, 1, 2},
      {(-7 - ribStart) / 2, -1, 2}},
     0.4,
     0,
     besideRibs,
     2e-3},
    {"an angle, rounded within and at both rims",
     "+box 60 40 10 @ 0 0 0; +box 8 40 30 @ 0 0 10",
     {{8, 20, 10}, {34, 0, 10}, {34, 40, 10}},
     1,
     0,
     (38 - 2 * 52) * corner + 2 * besideRim},
    {"up to a ball", "+box 6 4 2 @ 0 0 0; +ball 1.5 @ 6 0 2", {{2.25, 0, 2}}, 0.5, 0, -besideBall},
    {"up to where a rim begins",
     "+column 5 9 z @ 0 0 0; -box 12 8 6 @ -6 1.5 4",
     {{0, 1.5, 9}},
     1.5,
     0,
     -onColumn,
     2e-3},
    {"up to the edge of a wall",
     "+box 4 4 4 @ 0 0 0; +box 2 7 7 @ 1 3.5 -3.5",
     {{2, 4, 3.5}},
     0.5,
     0,
     2 * 0.25 * corner},
    // Both ends of the chamfer lie on the column's wall, one of them across its seam.
    {"under a column", "+box 10 2 5 @ -5 -1 -5; +column 3 4 z @ 0 -1.2 0", {{0, -1, 0}}, 0, 0.5, 0.749375},
    {"a block whose corner stands on a lying column",
     "+column 2 10 y @ 0 0 0; +box 5 4 2 @ 0 3 2",
     {{0, 3, 3}},
     0,
     1,
     -1},
    {"as wide as the wall above a slot", "+box 24 24 12 @ 0 0 0; -box 6 7 4 @ 20 15 7", {{24, 18.5, 11}}, 0, 1, -3.5},
    {"above a boss half below the floor",
     "+box 24 24 12 @ 0 0 0; +column 3 7 x @ 24 3 0",
     {{24, 0, 6}},
     0,
     1,
     underBoss - 6},
    // The volume between the top, the groove and the ball that touches both is 0.2835, and a little less at the corner.
    {"a corner beside the end of a groove",
     "+box 24 24 12 @ 0 0 0; -column 2 7 x @ 21 21 13",
     {{24, 24, 6}, {22.5, 21 + std::sqrt(3), 12}},
     2,
     0,
     -12 * 4 * corner - 0.2835,
     0.03},
    {"a block with a hollow that touches its bottom",
     "+box 24 24 12 @ 0 0 0; -cone 1 0 1 x @ 12 5 1",
     {{0, 12, 12}},
     0.5,
     0,
     -24 * 0.25 * corner},
    {"over a dent that is a little deeper",
     "+box 24 24 12 @ 0 0 0; -ball 1.25 @ 25 24 5",
     {{24, 24, 2.125}},
     0.9,
     0,
     kMustFail},
    {"up to the tip of a quarter cone",
     "+cone 5 0 12 z @ 0 0 0; -box 6 12 14 @ -6 -6 -1; -box 12 6 14 @ -6 -6 -1",
     {{2.5, 0, 6}, {0, 2.5, 6}, {0, 0, 6}},
     1,
     0,
     kMustFail},
    {"a floor narrower than its rounds", "+box 10 10 10 @ 0 0 0; -box 1 10 5 @ 9 0 5", {{10, 5, 5}}, 1.5, 0, kMustFail},
  };
  gp_Trsf far, mirror, small;
  far.SetTranslation({1e6, 1e6, 0});
  mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DX()));
  small.SetScaleFactor(1e-3);
  for (const gp_Trsf& place : {gp_Trsf(), far, mirror, small})
    for (const Case& c : cases)
    {
      SCOPED_TRACE(c.name);
      const Pile pile = pileFrom(c.pile);
      TopoDS_Shape part = shapeOf(pile[0]);
      for (size_t i = 1; i < pile.size(); ++i)
        part =
          clean(combine(pile[i].operation == '+' ? Combine::unite : Combine::subtract, part, shapeOf(pile[i])).shape)
            .shape;
      part = transformed(part, place).shape;
      const double scale = std::abs(place.ScaleFactor());
      const BodyPtr body = bodyFrom(part);
      const std::vector<Face*> faces = body->faces;
      const double before = volumeOf(part);
      VxArray<VxGeChamferParam> bevels;
      Edges edges;
      for (const gp_Pnt& middle : c.edges)
      {
        edges.append(edgeAt(*body, middle.Transformed(place)));
        VxGeChamferParam bevel;
        bevel.edges = list({edges.last()});
        bevel.baseFace = *std::find_if(faces.begin(), faces.end(), [&](const Face* face) {
          return mapOf(entitiesOf(face->shape, TopAbs_EDGE)).Contains(shapeOf(edges.last()));
        });
        bevel.baseDist = bevel.otherDist = c.bevel * scale;
        bevels.append(bevel);
      }
      const Status status =
        commitBlend(*body, c.bevel > 0 ? requestChamfers(bevels)
                                       : requestFillets(edges, numbers({c.radius * scale}), kNone, kNone));
      ASSERT_EQ(status == Velt::Ok, c.change != kMustFail);
      EXPECT_NEAR((volumeOf(shapeOf(*body)) - before) / std::pow(scale, 3), c.change, c.slack);
      EXPECT_FALSE(crossesItself(shapeOf(*body)));
      for (const Face* face : faces)
        EXPECT_NE(std::find(body->faces.begin(), body->faces.end(), face), body->faces.end());
    }
}

// Fillets the edge of a column between a ring and a block. If the ring is not closed, the engine first leaves a face whose border
// goes around it a hundred thousand times.
TEST(Blends, AGapOnTheFarSideOfARingChangesNothing)
{
  std::vector<double> taken;
  for (const std::string ring : {"+ring 24 3.5 @ 0 0 0", "+ring 24 3.5 @ 0 0 0; -ball 11 @ -24 0 0"})
  {
    const BodyPtr body = bodyFrom(shapeOf(pileFrom(ring + "; +box 10 9 26 @ 16 4 -19; +column 6 37 z @ 23 6 -35")));
    const double before = volumeOf(shapeOf(*body));
    const Edges rim = list({edgeAt(*body, gp_Pnt(18.8045323, 1.71070509, 2))});
    ASSERT_EQ(commitBlend(*body, requestFillets(rim, numbers({1}), kNone, kNone)), Velt::Ok);
    taken.push_back(before - volumeOf(shapeOf(*body)));
  }
  EXPECT_GT(taken[0], 0);
  EXPECT_NEAR(taken[0], taken[1], 1e-4);
}

// Where the hole touches the side, the blend narrows to a point, but it must remain one face.
TEST(Blends, GoAroundAHoleThatTouchesASideInOneFace)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+box 40 30 12 @ 0 0 0; -column 4 14 z @ 17 4 -1"));
  const auto rim = [](const Body& body) { return list({edgeAt(body, {17, 8, 12})}); };
  const BodyPtr rounded = bodyFrom(part), bevelled = bodyFrom(part);
  ASSERT_EQ(fillet(rim, {0.5})(*rounded), Velt::Ok);
  VxArray<VxGeChamferParam> bevels;
  VxGeChamferParam bevel;
  bevel.edges = rim(*bevelled);
  bevel.baseFace = faceAt(*bevelled, gp::DZ());
  bevel.baseDist = bevel.otherDist = 0.5;
  bevels.append(bevel);
  ASSERT_EQ(commitBlend(*bevelled, requestChamfers(bevels)), Velt::Ok);
  for (const BodyPtr* const body : {&rounded, &bevelled})
  {
    EXPECT_EQ((*body)->faces.size(), 8u);
    EXPECT_EQ((*body)->edges.size(), 19u);
  }
}

TEST(Blends, SetbacksShapeTheCorners)
{
  const BodyPtr plain = bodyFrom(block(20, 20, 20));
  ASSERT_EQ(roundAll(*plain, 0, true), Velt::Ok);
  for (const double setback : {3, 5, 8})
  {
    SCOPED_TRACE(setback);
    const BodyPtr body = bodyFrom(block(20, 20, 20));
    const std::vector<Face*> sides = body->faces;
    ASSERT_EQ(roundAll(*body, setback, true), Velt::Ok);
    ASSERT_EQ(body->faces.size(), 26u);
    EXPECT_EQ(flawOf(shapeOf(*body)), "");
    EXPECT_FALSE(crossesItself(shapeOf(*body)));
    double rounds = 0;
    for (const Face* face : body->faces)
      if (BRepAdaptor_Surface(face->shape).GetType() == GeomAbs_Cylinder)
        rounds += areaOf(face->shape);
    EXPECT_NEAR(rounds, 12 * M_PI * (20 - 2 * setback), 1e-5) << "a quarter round between the setbacks";
    const double less = volumeOf(shapeOf(*plain)) - volumeOf(shapeOf(*body));
    EXPECT_GT(less, 0);
    EXPECT_LT(less, 8 * setback * setback) << "the corners are softer, but they are there";
    for (size_t i = 0; i < sides.size(); ++i)
      EXPECT_EQ(body->faces[i], sides[i]);
    for (size_t i = sides.size(); i < body->faces.size(); ++i)
      EXPECT_EQ(attribsOf(*body->faces[i]).origin->role, uint32_t(Role::blend));
    FACE* top = faceAt(*body, gp::DZ());
    EXPECT_NE(VxModeler::VxApp::offsetFaces(&top, 1, 1), Velt::Ok) << "the corners would lose their form";
  }

  // A single fillet has no corners, so setbacks do not change it.
  const BodyPtr body = bodyFrom(block(20, 20, 20));
  const auto one = list({edgeAt(*body, gp_Pnt(20, 20, 10))});
  ASSERT_EQ(commitBlend(*body, requestFillets(one, numbers({2}), numbers({5}), numbers({50}))), Velt::Ok);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), 8000 - 20 * (4 - M_PI), 1e-6);
}

TEST(Blends, ImpossibleSetbacksChangeNothing)
{
  const BodyPtr body = bodyFrom(block(20, 20, 20));
  const std::string tree = describe(*body);
  EXPECT_NE(roundAll(*body, 11, true), Velt::Ok) << "they would pass each other";
  EXPECT_NE(roundAll(*body, 5, false), Velt::Ok);
  EXPECT_EQ(describe(*body), tree);
}

TEST(Blends, RemovedFilletsLeaveTheOldEdges)
{
  const auto two = [](const Body& body) {
    return list({edgeAt(body, gp_Pnt(10, 10, 30)), edgeAt(body, gp_Pnt(10, 20, 15))});
  };
  const std::function<Status(Body&)> blends[] = {fillet(long20, {2}), fillet(two, {2}), fillet(everyEdge, {1}),
                                                 chamfer(gp::DZ(), 3, 2)};
  for (const auto& blend : blends)
  {
    const BodyPtr body = bodyFrom(block(10, 20, 30));
    const std::vector<Face*> faces = body->faces;
    const std::string tree = describe(*body);
    ASSERT_EQ(blend(*body), Velt::Ok);
    const std::vector<FACE*> fresh(body->faces.begin() + faces.size(), body->faces.end());
    ASSERT_EQ(VxModeler::VxApp::removeFaces(fresh.data(), fresh.size()), Velt::Ok);
    EXPECT_EQ(describe(*body), tree);
    EXPECT_EQ(body->faces, faces);
    EXPECT_NEAR(volumeOf(shapeOf(*body)), 6000, 1e-6);
  }
}

#ifndef __SANITIZE_ADDRESS__   // the sanitizer handles signals that the engine needs
// The fillet of an edge reaches down exactly to the top of a rib, so the strip of wall between them has no width. Booleans and
// moves must still accept such a body.
TEST(Blends, PartsWhoseRibTheyJustReachCanBeCut)
{
  const BodyPtr body =
    bodyFrom(shapeOf(pileFrom("+box 80 20 20 @ -40 0 0; +box 50 20 9 @ -40 0 20; +box 8 25 13 @ 10 -20 5")));
  ASSERT_EQ(commitBlend(*body, requestFillets(list({edgeAt(*body, gp_Pnt(25, 0, 20))}), numbers({2}), kNone, kNone)),
            Velt::Ok);
  const double volume = volumeOf(shapeOf(*body)), missing = 4 - M_PI;

  const Outcome withPost = combine(Combine::unite, shapeOf(*body), shapeOf(pileFrom("+box 1 12 20 @ 12 -5 10")));
  ASSERT_EQ(withPost.status, Velt::Ok);
  EXPECT_NEAR(volumeOf(withPost.shape), volume + 130 + missing, 1e-3);
  const Outcome notched = combine(Combine::subtract, shapeOf(*body), shapeOf(pileFrom("+box 1 12 20 @ 12 -5 10")));
  ASSERT_EQ(notched.status, Velt::Ok);
  EXPECT_NEAR(volumeOf(notched.shape), volume - 110 + missing, 1e-3);

  FACE* top = *std::find_if(body->faces.begin(), body->faces.end(), [](const Face* face) {
    const auto plane = planeOf(TopoDS::Face(face->shape));
    return plane && plane->Distance(gp_Pnt(14, -10, 18)) < 1e-9;
  });
  ASSERT_EQ(VxModeler::VxApp::offsetFaces(&top, 1, 2), Velt::Ok);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), volume + 8 * 20 * 2, 1e-3);
}
#endif

TEST(Blends, FilletsOfSheetsArePreviewedAndAnnotated)
{
  // A sheet of two sides of a box, which meet in one edge.
  const TopoDS_Shape box = block(10, 20, 30);
  const BodyPtr solid = bodyFrom(box);
  const BodyPtr sheet = bodyFrom(shellsOf({faceAt(*solid, gp::DX())->shape, faceAt(*solid, gp::DZ())->shape})[0]);
  Edge* fold = edgeAt(*sheet, gp_Pnt(10, 10, 30));
  const std::vector<Face*> sides = sheet->faces;

  VxGePoint3d middle;
  VxGeVector3d first, second;
  ASSERT_TRUE(VxModeler::LOP::BlendEdge::getEdgePointNormalData(fold, sides[1], middle, first, second));
  EXPECT_TRUE(middle.isEqualTo(VxGePoint3d(10, 10, 30)));
  EXPECT_TRUE(first.isEqualTo(VxGeVector3d(-1, 0, 0))) << "along the top";
  EXPECT_TRUE(second.isEqualTo(VxGeVector3d(0, 0, -1)));
  EXPECT_FALSE(VxModeler::LOP::BlendEdge::getEdgePointNormalData(fold, solid->faces[0], middle, first, second));

  VxModeler::VxApp::FilletEdges preview;
  const BODY* shown = preview.preview(list({fold}), numbers({2}), kNone, kNone);
  ASSERT_TRUE(asBody(shown));
  EXPECT_EQ(asBody(shown)->faces.size(), 3u);
  EXPECT_EQ(sheet->faces, sides) << "a preview changes nothing";
  EXPECT_FALSE(preview.preview(list({fold}), numbers({50}), kNone, kNone));

  VxDbKel::BlendAnnotations annotations(sheet.get(), 1);
  ASSERT_EQ(commitBlend(*sheet, requestFillets(list({fold}), numbers({2}), kNone, kNone)), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*sheet)), 20 * (8 + 28 + M_PI), 1e-6);
  VxArray<FACE*> blends;
  Edges sources;
  annotations.getAllBlendFaces(blends);
  ASSERT_EQ(blends.length(), 1);
  annotations.getOriginalEdgesForBlendFace(blends[0], sources);
  ASSERT_EQ(sources.length(), 1);
  EXPECT_EQ(sources[0], fold);
}
