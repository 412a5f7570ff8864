// Tests that edges and faces of surfaces made from profiles are found again when the surface changes its shape.
#include "../surfaces/surfaceShapes.h"
#include "namedSolids.h"

#include "dbPolyline.h"
#include "flatRegions.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <algorithm>
#include <functional>

namespace {

using NamedSurfaces = NamedSolids;

// Opens the surface for reading, keeps its body locked while use runs, and unlocks it afterwards.
// What is handed to use holds only during the call, so callers copy midpoints or ids out of it.
// The unlock is a plain statement after the call, so use has to return normally.
template<class Use>
void useBody(const VxDbObjectId& id, const Use& use)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  BODY* body = const_cast<BODY*>(surface->getLockedKELBody());
  use(*surface.object(), body, VxModeler::Topo::VxKelBody(body));
  surface->unlockKELBody();
}

// Makes a new persistent id, which is not purged, of the edge whose midpoint lies within 1e-6 of
// this place. The result stays 0 if no edge matches, so a test can assert on it before it goes on.
// If several edges match, the last one in the order of getEdges wins.
UInt32 idOfEdgeAt(const VxDbObjectId& surface, const VxGePoint3d& middle)
{
  UInt32 id = 0;
  useBody(surface, [&](VxDbSurface& owner, BODY* body, const VxModeler::Topo::VxKelBody& topology) {
    for (const auto& edge : topology.getEdges())
      if (ENTITY* found = edge.entity(); edge.getMidPoint().isEqualTo(middle, VxGeTol(1e-6)))
        id = managerOf(*owner.database())->createNewPersSubent(body, found, &owner, false);
  });
  return id;
}

// Returns the midpoints of the edges that the persistent id stands for.
std::vector<VxGePoint3d> placesOnSurface(UInt32 id, const VxDbObjectId& surface)
{
  std::vector<VxGePoint3d> places;
  useBody(surface, [&](VxDbSurface& owner, BODY* body, const VxModeler::Topo::VxKelBody& topology) {
    VxArray<ENTITY*> found;
    managerOf(*owner.database())->getEntitiesFromPersSubentId(id, body, &owner, found);
    // Walks the edges of the body instead of the found entities. The places therefore come in the
    // order of getEdges, and a found entity that is no edge of this body adds nothing.
    for (const auto& edge : topology.getEdges())
      if (found.contains(edge.entity()))
        places.push_back(edge.getMidPoint());
  });
  return places;
}

// Demands that the id stands for exactly one edge. If there is none, the test goes on with a point
// that no test here expects, so the comparison in EXPECT_PLACE fails too and places[0] is not read
// from an empty vector.
VxGePoint3d placeOf(UInt32 id, const VxDbObjectId& surface)
{
  const std::vector<VxGePoint3d> places = placesOnSurface(id, surface);
  EXPECT_EQ(places.size(), 1u);
  return places.empty() ? VxGePoint3d(-1, -1, -1) : places[0];
}

// As a macro, it reports a wrong place at the line of the test that uses it. The coordinates are
// variadic because they are passed on as the arguments of the point.
#define EXPECT_PLACE(id, surface, ...)                                                                                 \
  EXPECT_TRUE(placeOf(id, surface).isEqualTo(VxGePoint3d(__VA_ARGS__), VxGeTol(1e-6)))

}   // namespace

TEST_F(NamedSurfaces, LastThroughRebuildsAndMirrors)
{
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 6, 0}}), false);
  VxDbSweepOptions options;
  auto* const made = new VxDbExtrudedSurface;
  ASSERT_EQ(made->createExtrudedSurface(&outline, {0, 0, 5}, options), 0);
  VxCmColor red;
  red.setColorIndex(1);
  const VxDbSubentId face(VxDb::kFaceSubentType, 1);
  // The colour is set before the surface is in a drawing, and read again after posting, to show
  // that it outlives the naming.
  ASSERT_EQ(made->setSubentColor(face, red), 0);
  const VxDbObjectId id = ::post(drawing, made);
  {
    VxCmColor color;
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(id)->getSubentColor(face, color), 0);
    EXPECT_EQ(color, red) << "names do not cost the looks";
  }

  // The first is the upper edge of the first segment, with its midpoint at the full height 5. The
  // second is the vertical edge at the last corner (10, 6), with its midpoint at half the height,
  // 2.5.
  const UInt32 top = idOfEdgeAt(id, {5, 0, 5}), side = idOfEdgeAt(id, {10, 6, 2.5});
  ASSERT_TRUE(top && side);
  // The surface is closed at the end of each edit, so the checks that follow look up the edges in
  // the finished body.
  const auto edit = [&](const auto& change) {
    const VxDbObjectPointer<VxDbExtrudedSurface> surface(id, VxDb::kForWrite);
    EXPECT_EQ(change(*surface.object()), 0);
  };
  // The upper edge rises with the height to z = 8, the midpoint of the vertical edge only to z =
  // 4.
  edit([](VxDbExtrudedSurface& surface) { return surface.setHeight(8); });
  EXPECT_PLACE(top, id, 5, 0, 8);
  EXPECT_PLACE(side, id, 10, 6, 4);
  // Mirroring at the plane x = 0 turns x = 5 into -5 and x = 10 into -10, and leaves z alone. The
  // places are checked only after another change of height, so the ids must last when an already
  // mirrored surface is rebuilt.
  edit([](VxDbExtrudedSurface& surface) {
    return surface.transformBy(VxGeMatrix3d::mirroring(VxGePlane({0, 0, 0}, {1, 0, 0})));
  });
  edit([](VxDbExtrudedSurface& surface) { return surface.setHeight(2); });
  EXPECT_PLACE(top, id, -5, 0, 2);
  EXPECT_PLACE(side, id, -10, 6, 1);
}

// Faces and edges get their names when a surface is added. Later, the surface may be on a locked layer and cannot be changed.
TEST_F(NamedSurfaces, AreNamedFromTheStart)
{
  auto* const flat = new VxDbPlaneSurface;
  ASSERT_EQ(flat->createFromRegion(rectangle({}, 4, 3).get()), 0);
  // After posting, the surfaces are opened only for reading. So the naming data must be there
  // already when the lookup starts.
  for (const VxDbObjectId& id : {::post(drawing, wall(5).release()), ::post(drawing, flat)})
    useBody(id, [](VxDbSurface&, BODY* body, const VxModeler::Topo::VxKelBody&) {
      EXPECT_TRUE(Manager::doesBodyHaveAllMandatoryPersSubentNamingData(body));
    });
}

TEST_F(NamedSurfaces, OfEveryKind)
{
  // The line at x = 2 is the profile of both surfaces. It is turned about the z axis, and swept by
  // 10 along y.
  VxDbLine line({2, 0, 0}, {2, 0, 4}), path({}, {0, 10, 0});
  VxDbRevolveOptions revolve;
  VxDbSweepOptions sweep;
  auto* const turned = new VxDbRevolvedSurface;
  ASSERT_EQ(turned->createRevolvedSurface(&line, {}, {0, 0, 1}, M_PI, 0, revolve), 0);
  auto* const swept = new VxDbSweptSurface;
  ASSERT_EQ(swept->createSweptSurface(&line, &path, sweep), 0);
  const VxDbObjectId turnedId = ::post(drawing, turned), sweptId = ::post(drawing, swept);
  // Half a turn takes the midpoint (2, 0, 2) of the line to (-2, 0, 2), and the sweep takes it to
  // (2, 10, 2). These are the edges at the far ends, which move when the options change.
  const UInt32 end = idOfEdgeAt(turnedId, {-2, 0, 2}), far = idOfEdgeAt(sweptId, {2, 10, 2});
  ASSERT_TRUE(end && far);
  // The temporary pointer closes the surface at the end of the statement, before the edge is
  // looked up. A quarter turn instead of a half takes the end of the surface from (-2, 0) to (0,
  // 2).
  EXPECT_EQ(VxDbObjectPointer<VxDbRevolvedSurface>(turnedId, VxDb::kForWrite)->setRevolveAngle(M_PI_2), 0);
  EXPECT_PLACE(end, turnedId, 0, 2, 2);
  // The far end shrinks towards the path, which runs at x = 0 and z = 0. There the line from z = 0
  // to 4 at x = 2 becomes one from z = 0 to 2 at x = 1, with the midpoint (1, 10, 1).
  sweep.setScaleFactor(0.5);
  EXPECT_EQ(VxDbObjectPointer<VxDbSweptSurface>(sweptId, VxDb::kForWrite)->setSweepOptions(sweep), 0);
  EXPECT_PLACE(far, sweptId, 1, 10, 1);
}

// The profile gets other vertices, and so its edges other indices, but most of them are still there. An id must find its edge
// again, and nothing if the edge is gone.
TEST_F(NamedSurfaces, LastWhenTheProfileIsDrawnAnew)
{
  const auto outlined = [](const VxGePoint3dArray& corners) {
    return std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, corners, false);
  };
  // Three sides like a stair, and the midpoints of the edges that they leave at z = 0. The same
  // points serve for all kinds of surfaces, because each kind has the profile itself as its border
  // there: at the start of the extrusion, sweep and revolution, and as the first section of the
  // loft.
  const VxGePoint3dArray before = pointsOf({{10, 0, 0}, {20, 0, 0}, {20, 6, 0}, {26, 6, 0}});
  const VxGePoint3d edges[] = {{15, 0, 0}, {20, 3, 0}, {23, 6, 0}};
  // The first case puts the corner (15, -3) into the side from x = 10 to 20, which gives 2 pieces,
  // and the second puts in two corners, which gives 3. The third only reverses the direction. The
  // last two leave sides out, and their ids must find 0 edges.
  const struct
  {
    VxGePoint3dArray corners;
    size_t pieces[3];   // number of pieces that each edge has become
  } redraws[] = {
    {pointsOf({{10, 0, 0}, {15, -3, 0}, {20, 0, 0}, {20, 6, 0}, {26, 6, 0}}), {2, 1, 1}},
    {pointsOf({{10, 0, 0}, {13, -3, 0}, {17, -3, 0}, {20, 0, 0}, {20, 6, 0}, {26, 6, 0}}), {3, 1, 1}},
    {pointsOf({{26, 6, 0}, {20, 6, 0}, {20, 0, 0}, {10, 0, 0}}), {1, 1, 1}},
    {pointsOf({{20, 0, 0}, {20, 6, 0}, {26, 6, 0}}), {0, 1, 1}},
    {pointsOf({{10, 0, 0}, {20, 0, 0}}), {1, 0, 0}},
  };
  VxDbSweepOptions sweep;
  VxDbRevolveOptions revolve;
  VxDbLoftOptions loft;
  VxDbLine path({10, 0, 0}, {10, 0, 5});
  auto* const extruded = new VxDbExtrudedSurface;
  auto* const swept = new VxDbSweptSurface;
  auto* const turned = new VxDbRevolvedSurface;
  auto* const lofted = new VxDbLoftedSurface;
  // Each function builds its surface anew in place, through the pointer caught here, so one object
  // and its names go through all redraws. The options and the path are caught by reference and
  // must live as long as the loop.
  const std::pair<VxDbSurface*, std::function<Velt::ErrorStatus(VxDbEntity*)>> kinds[] = {
    {extruded,
     [&](VxDbEntity* profile) {
       return extruded->createExtrudedSurface(profile, {0, 0, 5}, sweep);
     }},
    {swept, [&](VxDbEntity* profile) { return swept->createSweptSurface(profile, &path, sweep); }},
    {turned,
     [&](VxDbEntity* profile) {
       return turned->createRevolvedSurface(profile, {}, {0, 1, 0}, M_PI_2, 0, revolve);
     }},
    {lofted, [&](VxDbEntity* profile) {
       // The upper section is a copy of the current profile, so both sections of the loft have the
       // same corners after each redraw.
       const std::unique_ptr<VxDbEntity> above(VxDbEntity::cast(profile->clone()));
       above->transformBy(VxGeMatrix3d::translation({0, 0, 5}));
       return lofted->createLoftedSurface(listOf({profile, above.get()}), VxArray<VxDbEntity*>(), nullptr, loft);
     }}};
  for (const auto& [surface, make] : kinds)
  {
    SCOPED_TRACE(vxToUtf8(surface->isA()->name()));
    ASSERT_EQ(make(outlined(before).get()), Velt::Ok);
    const VxDbObjectId id = ::post(drawing, surface);
    for (const auto& [corners, pieces] : redraws)
    {
      SCOPED_TRACE(corners.length());
      // The functions in kinds use their own pointer to the surface, so opened is needed only to
      // hold it open for write meanwhile. It closes the surface when the lambda ends, before any
      // edge is looked up.
      const auto redraw = [&](const VxGePoint3dArray& line) {
        const VxDbObjectPointer<VxDbSurface> opened(id, VxDb::kForWrite);
        ASSERT_EQ(make(outlined(line).get()), Velt::Ok);
      };
      // Each case goes back to the first profile and takes new ids. So the expected numbers of
      // pieces do not depend on the order of the cases.
      redraw(before);
      UInt32 ids[3];
      std::transform(std::begin(edges), std::end(edges), ids, [&](const auto& edge) { return idOfEdgeAt(id, edge); });
      redraw(corners);
      for (const int i : {0, 1, 2})
      {
        const std::vector<VxGePoint3d> places = placesOnSurface(ids[i], id);
        EXPECT_EQ(places.size(), pieces[i]) << i;
        // Only a side that is still whole must have its old midpoint. Pieces have others: with the
        // corner (15, -3) they lie at (12.5, -1.5) and (17.5, -1.5).
        EXPECT_TRUE(places.size() != 1 || places[0].isEqualTo(edges[i], VxGeTol(1e-6))) << i;
      }
    }
  }
}

// When a side of the profile is divided into several, all pieces keep its colour, also when one of them is divided again.
TEST_F(NamedSurfaces, PaintStaysOnAllPiecesOfASide)
{
  VxDbSweepOptions options;
  auto* const surface = new VxDbExtrudedSurface;
  // Builds the same surface anew each time. Once it is posted, the caller must hold it open for
  // write.
  const auto extrude = [&](const VxGePoint3dArray& corners) {
    VxDb3dPolyline line(VxDb::kSimplePoly, corners, false);
    ASSERT_EQ(surface->createExtrudedSurface(&line, {0, 0, 6}, options), 0);
  };
  const VxCmColor red = VxCmColor::fromIndex(1);
  extrude(pointsOf({{0, 6, 0}, {0, 0, 0}, {20, 0, 0}}));
  // Face 2 comes from the second segment, the one from (0, 0) to (20, 0) that the later profiles
  // divide.
  ASSERT_EQ(surface->setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, 2), red), 0);
  const VxDbObjectId id = ::post(drawing, surface);
  for (const auto& [corners, pieces] :
       {std::pair(pointsOf({{0, 6, 0}, {0, 0, 0}, {5, -5, 0}, {15, -5, 0}, {20, 0, 0}}), 3),
        {pointsOf({{0, 6, 0}, {0, 0, 0}, {5, -5, 0}, {15, -5, 0}, {16, -4, 0}, {18, -4, 0}, {19, -1, 0}, {20, 0, 0}}),
         4}})
  {
    const VxDbObjectPointer<VxDbSurface> opened(id, VxDb::kForWrite);
    extrude(corners);
    int painted = 0;
    // Faces are counted from 1, and an open profile has one side fewer than corners. Five corners
    // give the faces 1 to 4.
    for (int i = 1; i < corners.length(); ++i)
    {
      VxCmColor color;
      // A status of 0 means success, so a face counts only if its colour could be read and is red.
      painted += !surface->getSubentColor(VxDbSubentId(VxDb::kFaceSubentType, i), color) && color == red;
    }
    EXPECT_EQ(painted, pieces);
  }
}

// The sides of a profile must be recognised if it was redrawn with other sizes, at another place, or from another vertex on, even
// if a side now lies where another one was. The sides beside a notch must be recognised even if this notch is gone and there is a
// new one.
TEST_F(NamedSurfaces, SidesOfAProfileDrawnAnewStayTheSame)
{
  // A T-shaped outline with eight sides. The height 30 of the web and the overhang 20 on its left
  // are fixed, while the arguments change the place and the other sizes.
  const auto tee = [](double left, double web, double reach, double thickness) {
    return pointsOf({{left, 0, 0},
                     {left + web, 0, 0},
                     {left + web, 30, 0},
                     {left + reach, 30, 0},
                     {left + reach, 30 + thickness, 0},
                     {left - 20, 30 + thickness, 0},
                     {left - 20, 30, 0},
                     {left, 30, 0}});
  };
  // A rectangle of 100 by 20 with two notches, each 10 wide and 5 deep, in its lower side. Of its
  // twelve sides, 4 to 6 belong to the first notch and 8 to 10 to the second.
  const auto notched = [](double one, double other) {
    VxGePoint3dArray corners = pointsOf({{100, 20, 0}, {0, 20, 0}, {0, 0, 0}});
    for (const double at : {one, other})
      corners.append(pointsOf({{at, 0, 0}, {at, 5, 0}, {at + 10, 5, 0}, {at + 10, 0, 0}}));
    corners.append({100, 0, 0});
    return corners;
  };
  const auto cabinetSide = [](double height, double depth, double kick) {
    return pointsOf({{0, kick, 0}, {60, kick, 0}, {60, 0, 0}, {depth, 0, 0}, {depth, height, 0}, {0, height, 0}});
  };
  const VxGePoint3dArray first = tee(0, 20, 40, 15);
  // Position i holds the former number of side i + 1. Only as many entries are read as the profile
  // has corners, so the list also serves for profiles with five or six sides.
  const std::vector<int> same = {1, 2, 3, 4, 5, 6, 7, 8};
  const struct
  {
    const char* name;
    VxGePoint3dArray before, after;
    std::vector<int> sides;   // index of the former side, or 0 if it is not checked
  } redraws[] = {
    {"stretched", first, tee(0, 40, 60, 15), same},
    {"in other sizes", first, tee(0, 10, 90, 40), same},
    {"elsewhere in other sizes", first, tee(200, 60, 70, 5), same},
    {"much higher and narrower", cabinetSide(820, 630, 140), cabinetSide(1260, 300, 90), same},
    {"with a steeper bevel", pointsOf({{0, 0, 0}, {70, 0, 0}, {80, 10, 0}, {80, 20, 0}, {0, 20, 0}}),
     pointsOf({{0, 0, 0}, {70, 0, 0}, {80, 15, 0}, {80, 60, 0}, {0, 60, 0}}), same},
    {"with steps the other way",
     pointsOf({{0, 0, 0}, {0, 16, 0}, {25, 16, 0}, {25, 19, 0}, {115, 19, 0}, {115, 18, 0}, {165, 18, 0}, {165, 0, 0}}),
     pointsOf({{0, 0, 0}, {0, 16, 0}, {70, 16, 0}, {70, 15, 0}, {95, 15, 0}, {95, 20, 0}, {165, 20, 0}, {165, 0, 0}}),
     same},
    {"with a cone before a step the other way",
     pointsOf({{0, 0, 0}, {0, 6, 0}, {28, 6, 0}, {28, 16, 0}, {87, 21, 0}, {87, 18, 0}, {142, 18, 0}, {142, 0, 0}}),
     pointsOf({{0, 0, 0}, {0, 5, 0}, {28, 5, 0}, {28, 18, 0}, {87, 20, 0}, {87, 21, 0}, {142, 21, 0}, {142, 0, 0}}),
     same},
    {"with other steps from the second corner on",
     pointsOf(
       {{0, 0, 0}, {8, 0, 0}, {8, 2, 0}, {7, 2, 0}, {7, 4, 0}, {3, 4, 0}, {3, 6, 0}, {5, 6, 0}, {5, 8, 0}, {0, 8, 0}}),
     pointsOf(
       {{8, 0, 0}, {8, 3, 0}, {4, 3, 0}, {4, 5, 0}, {9, 5, 0}, {9, 7, 0}, {6, 7, 0}, {6, 9, 0}, {0, 9, 0}, {0, 0, 0}}),
     {2, 3, 4, 5, 6, 7, 8, 9, 10, 1}},
    {"backwards in other sizes",
     pointsOf({{0, 0, 0}, {80, 0, 0}, {80, 10, 0}, {10, 10, 0}, {10, 20, 0}, {0, 20, 0}}),
     pointsOf({{0, 100, 0}, {10, 100, 0}, {10, 90, 0}, {30, 90, 0}, {30, 0, 0}, {0, 0, 0}}),
     {5, 4, 3, 2, 1, 6}},
    {"elsewhere from the second corner on",
     pointsOf({{0, 0, 0}, {30, 0, 0}, {30, 30, 0}, {0, 30, 0}}),
     pointsOf({{230, 0, 0}, {230, 30, 0}, {200, 30, 0}, {200, 0, 0}}),
     {2, 3, 4, 1}},
    {"another notch", notched(20, 40), notched(40, 70), {1, 2, 0, 8, 9, 10, 0, 0, 0, 0, 0, 12}},
  };
  VxDbSweepOptions options;
  for (const auto& [name, before, after, sides] : redraws)
  {
    auto* const surface = new VxDbExtrudedSurface;
    // The polyline is closed here, so there are as many sides as corners.
    const auto extrude = [&](const VxGePoint3dArray& corners) {
      VxDb3dPolyline line(VxDb::kSimplePoly, corners, true);
      ASSERT_EQ(surface->createExtrudedSurface(&line, {0, 0, 6}, options), 0);
    };
    extrude(before);
    const int count = before.length();
    // Each side gets its own number as colour index. After the redraw, the colour of a face thus
    // tells which side it was. With the notches moved from 20 and 40 to 40 and 70, sides 4 to 6
    // must show 8 to 10, as the notch at 40 is now the first.
    for (int side = 1; side <= count; ++side)
      ASSERT_EQ(surface->setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, side), VxCmColor::fromIndex(UInt16(side))),
                0);
    // The surface stays open for write until the end of the case, since both the second extrusion
    // and the reading of colours go through the raw pointer.
    const VxDbObjectPointer<VxDbSurface> opened(::post(drawing, surface), VxDb::kForWrite);
    extrude(after);
    for (int side = 1; side <= count; ++side)
      if (const int was = sides[side - 1])
      {
        VxCmColor color;
        surface->getSubentColor(VxDbSubentId(VxDb::kFaceSubentType, side), color);
        EXPECT_EQ(color.colorIndex(), was) << name << ", side " << side;
      }
  }
}

// The edges at both ends of a single line come from the same segment, so only their position on it tells them apart.
TEST_F(NamedSurfaces, EndsOfASingleLineAreNotConfused)
{
  const VxGePoint3d start(0, 0, 0), end(10, 0, 0), beyond(15, 5, 0);
  VxDbSweepOptions options;
  auto* const surface = new VxDbExtrudedSurface;
  const auto extrude = [&](const VxGePoint3dArray& corners) {
    VxDb3dPolyline line(VxDb::kSimplePoly, corners, false);
    ASSERT_EQ(surface->createExtrudedSurface(&line, {0, 0, 6}, options), 0);
  };
  extrude(listOf({start, end}));
  const VxDbObjectId id = ::post(drawing, surface);
  const UInt32 atStart = idOfEdgeAt(id, {0, 0, 3}), atEnd = idOfEdgeAt(id, {10, 0, 3});
  const auto redraw = [&](const VxGePoint3dArray& corners) {
    const VxDbObjectPointer<VxDbSurface> opened(id, VxDb::kForWrite);
    extrude(corners);
  };
  // Reversing the line swaps which end is its first, but the ids must stay at their places and not
  // follow the direction.
  redraw(listOf({end, start}));
  EXPECT_PLACE(atStart, id, 0, 0, 3);
  EXPECT_PLACE(atEnd, id, 10, 0, 3);
  redraw(listOf({start, end, beyond}));
  EXPECT_PLACE(atStart, id, 0, 0, 3);
  EXPECT_PLACE(atEnd, id, 10, 0, 3);   // the line now continues beyond this end
  // This id is made while the edge lies between two segments, whereas atEnd was made when it was
  // the end of one.
  const UInt32 corner = idOfEdgeAt(id, {10, 0, 3});
  // Without the first segment, its free end is gone and atStart must find nothing. The edge at x =
  // 10 remains as the start of the other segment, so both ids made there must find it.
  redraw(listOf({end, beyond}));
  EXPECT_TRUE(placesOnSurface(atStart, id).empty());
  EXPECT_PLACE(atEnd, id, 10, 0, 3);
  EXPECT_PLACE(corner, id, 10, 0, 3);
}

// A circle has no vertices to compare. So if a polygon replaces it, the persistent id of the circle's edge must stand for the edges
// on all sides.
TEST_F(NamedSurfaces, ACircleLivesOnAllAround)
{
  VxDbCircle circle({0, 0, 0}, VxGeVector3d::kZAxis, 5);
  VxDb3dPolyline square(VxDb::kSimplePoly, pointsOf({{4, 4, 0}, {-4, 4, 0}, {-4, -4, 0}, {4, -4, 0}}), true);
  VxDbSweepOptions options;
  auto* const surface = new VxDbExtrudedSurface;
  ASSERT_EQ(surface->createExtrudedSurface(&circle, {0, 0, 6}, options), 0);
  const VxDbObjectId id = ::post(drawing, surface);
  // The circle starts and ends at (5, 0), so the midpoint of its edge is opposite, at (-5, 0).
  const UInt32 rim = idOfEdgeAt(id, {-5, 0, 6});
  ASSERT_TRUE(rim);
  // The second round puts the circle back. The id must then shrink from four edges to one again.
  for (const auto& [profile, pieces] : {std::pair<VxDbEntity*, size_t>(&square, 4), {&circle, 1}})
  {
    const VxDbObjectPointer<VxDbSurface> opened(id, VxDb::kForWrite);
    ASSERT_EQ(surface->createExtrudedSurface(profile, {0, 0, 6}, options), 0);
    const std::vector<VxGePoint3d> places = placesOnSurface(rim, id);
    EXPECT_EQ(places.size(), pieces);
    // Only upper edges are allowed. Lower edges would lie at z = 0, and the midpoints of vertical
    // ones at z = 3.
    for (const VxGePoint3d& place : places)
      EXPECT_NEAR(place.z, 6, 1e-9);
  }
}

// When the path is redrawn, edges are found again, whichever end of the path the profile starts at.
TEST_F(NamedSurfaces, LastWhenThePathIsDrawnAnew)
{
  VxDbLine profile({0, 0, 0}, {0, 2, 0});
  for (const bool startsAtEnd : {false, true})
  {
    SCOPED_TRACE(startsAtEnd);
    VxDbSweepOptions options;
    // If the profile sits at the end of the path, the corners are reversed below. The surface then
    // has the same shape either way, so one set of expected places serves for both rounds.
    options.setAlignStart(!startsAtEnd);
    auto* const swept = new VxDbSweptSurface;
    const auto sweepThrough = [&](VxGePoint3dArray corners) {
      if (startsAtEnd)
        std::reverse(corners.begin(), corners.end());
      VxDb3dPolyline path(VxDb::kSimplePoly, corners, false);
      return swept->createSweptSurface(&profile, &path, options);
    };
    ASSERT_EQ(sweepThrough(pointsOf({{0, 0, 0}, {0, 0, 10}, {10, 0, 10}})), 0);
    const VxDbObjectId id = ::post(drawing, swept);
    // These are the edge across the surface where the path turns, the long edge that the profile's
    // end at y = 2 leaves along the second segment, and the edge at the far end.
    const UInt32 bend = idOfEdgeAt(id, {0, 1, 10}), rail = idOfEdgeAt(id, {5, 2, 10}),
                 end = idOfEdgeAt(id, {10, 1, 10});
    ASSERT_TRUE(bend && rail && end);
    {
      const VxDbObjectPointer<VxDbSurface> opened(id, VxDb::kForWrite);
      // The first segment gets a detour through (2, 0, 5), while the corner at z = 10 and the
      // segment after it stay. That segment moves from second to fifth place, or remains the first
      // one if the path is reversed, so its index alone would not do in both rounds.
      ASSERT_EQ(sweepThrough(pointsOf({{0, 0, 0}, {0, 0, 3}, {2, 0, 5}, {0, 0, 7}, {0, 0, 10}, {10, 0, 10}})), 0);
    }
    EXPECT_PLACE(bend, id, 0, 1, 10);
    EXPECT_PLACE(rail, id, 5, 2, 10);
    EXPECT_PLACE(end, id, 10, 1, 10);
  }
}
