// Tests of where a section cuts, how it changes its state, and how its line is edited.
#include "sections.h"

#include "giGrip.h"
#include "section/dbSectionGripData.h"

#include <functional>

namespace {

// Refused calls are mixed with accepted ones on one section, and its vertices are compared
// afterwards, so a refused call that changed something would show up in a later expectation.
TEST(SectionShapes, directionsAndPlane)
{
  const auto section = straightSection();
  EXPECT_EQ(section->normal(), VxGeVector3d(0, 1, 0));
  EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, 1, 0));
  // The offset is the negated distance of the plane from the origin along the normal: the line
  // lies at y = 5, which gives -5. Setting -8 therefore moves it to y = 8.
  EXPECT_DOUBLE_EQ(section->sectionPlaneOffset(), -5);
  EXPECT_EQ(section->setSectionPlaneOffset(-8), 0);
  expectVertices(*section, {{0, 8, 0}, {10, 8, 0}});
  EXPECT_EQ(section->setSectionPlaneOffset(-5), 0);
  expectVertices(*section, {{0, 5, 0}, {10, 5, 0}});

  // The section can look only along its normal or exactly against it. A direction that is tilted
  // by 0.2 along the line is refused, and the reversed one is accepted.
  EXPECT_EQ(section->setViewingDirection({0.2, 1, 0}), Velt::InvalidInput);
  EXPECT_EQ(section->setViewingDirection({0, -1, 0}), 0);
  EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, -1, 0));
  // The section line runs along x, so a vertical direction with an x component is not
  // perpendicular to it.
  EXPECT_EQ(section->setVerticalDirection({1, 0, 1}), Velt::InvalidInput);
  // A height must be finite and positive by more than a tolerance: 0.0000005 counts as zero.
  for (const double refused : {0.0, 0.0000005, -1.0, double(NAN), HUGE_VAL})
    EXPECT_EQ(section->setTopPlane(refused), Velt::InvalidInput);
  for (const double refused : {double(NAN), HUGE_VAL})
  {
    EXPECT_EQ(section->setElevation(refused), Velt::InvalidInput);
    EXPECT_EQ(section->setSectionPlaneOffset(refused), Velt::InvalidInput);
    for (const int vertex : {0, 1})
      EXPECT_EQ(section->setVertex(vertex, {refused, 0, 0}), Velt::InvalidInput);
    EXPECT_EQ(section->transformBy(VxGeMatrix3d::scaling(refused)), Velt::InvalidInput);
  }
  // The elevation replaces z of each vertex. That y is still 5 also shows that the refused offsets
  // and vertices above left no trace.
  EXPECT_EQ(section->setElevation(4), 0);
  expectVertices(*section, {{0, 5, 4}, {10, 5, 4}});

  // Starts as true because the expected answer is false: the view was reversed above, while the
  // normal was not.
  bool isNormal = true;
  VxGeVector3d normal;
  EXPECT_EQ(vxdbiSectionIsViewDirectionNormal(section.get(), isNormal), 0);
  EXPECT_FALSE(isNormal);
  EXPECT_EQ(vxdbiGetSectionSegmentNormal(section.get(), 0, normal), 0);
  EXPECT_EQ(normal, section->normal());
  // A grip leads to its segment only through appData, so the same call fails until the data is
  // attached. The section has two vertices and thus just segment 0, which is why index 1 is not
  // applicable.
  VxDbSectionGripData data(VxDbSectionGripData::kSegment, 0, -1);
  VxDbGripData grip;
  EXPECT_EQ(vxdbiGetSectionSegmentNormal(section.get(), &grip, normal), Velt::InvalidInput);
  grip.appData = &data;
  EXPECT_EQ(vxdbiGetSectionSegmentNormal(section.get(), &grip, normal), 0);
  data.index = 1;
  EXPECT_EQ(vxdbiGetSectionSegmentNormal(section.get(), &grip, normal), Velt::NotApplicable);
}

TEST(SectionShapes, states)
{
  const auto section = straightSection();
  // The plane comes between the other two on purpose: it drops the back line, and the volume must
  // then make it anew. The new line is as far away as the section line is long: 5 + 10 = 15.
  for (const auto state : {VxDbSection::kBoundary, VxDbSection::kPlane, VxDbSection::kVolume})
  {
    EXPECT_EQ(section->setState(state), 0);
    EXPECT_EQ(section->state(), state);
    if (state == VxDbSection::kPlane)
      expectVertices(*section, {{0, 5, 0}, {10, 5, 0}});
    else
      expectVertices(*section, {{0, 5, 0}, {10, 5, 0}, {10, 15, 0}, {0, 15, 0}});
  }
  // A slice is bounded by its thickness, so the volume state gives way to the boundary, and the
  // back line moves to 5 + 0.4.
  EXPECT_EQ(section->setIsSlice(true), 0);
  EXPECT_EQ(section->state(), VxDbSection::kBoundary);
  EXPECT_DOUBLE_EQ(section->thicknessDepth(), 0.4);
  expectVertices(*section, {{0, 5, 0}, {10, 5, 0}, {10, 5.4, 0}, {0, 5.4, 0}});
  EXPECT_EQ(section->setThicknessDepth(2), 0);
  expectVertices(*section, {{0, 5, 0}, {10, 5, 0}, {10, 7, 0}, {0, 7, 0}});
  EXPECT_EQ(section->setThicknessDepth(0), Velt::InvalidInput);
  // The outline of a slice follows from its line and thickness, so single vertices cannot be
  // moved. Conversely, the thickness can be set only while the section is a slice.
  EXPECT_EQ(section->setVertex(0, {}), Velt::NotApplicable);
  EXPECT_EQ(section->setIsSlice(false), 0);
  EXPECT_EQ(section->setThicknessDepth(1), Velt::NotApplicable);

  // A slice is straight. Of the jogged line just the first and last vertex remain, and the two of
  // the back line make four.
  VxDbSection jogged(pointsOf({{0, 0, 0}, {5, 0, 0}, {5, 2, 0}, {10, 2, 0}}), upwards);
  jogged.setIsSlice(true);
  ASSERT_EQ(jogged.numVertices(), 4);
  EXPECT_EQ(verticesOf(jogged)[0], VxGePoint3d(0, 0, 0));
  EXPECT_EQ(verticesOf(jogged)[1], VxGePoint3d(10, 2, 0));
}

// Reversing the direction mirrors the back line. If the section line extends farther to that side, the back line is
// placed beyond it.
TEST(SectionShapes, turnedRound)
{
  const struct
  {
    std::initializer_list<VxGePoint3d> line, bounded, turned;
  } cases[] = {
    {{{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {10, 10, 0}},   // the jog is as deep as the line is long
     {{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {10, 10, 0}, {10, 15, 0}, {0, 15, 0}},
     {{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {10, 10, 0}, {10, -15, 0}, {0, -15, 0}}},
    {{{0, 0, 0}, {5, 0, 0}, {5, -12, 0}, {10, -12, 0}},
     {{0, 0, 0}, {5, 0, 0}, {5, -12, 0}, {10, -12, 0}, {10, 10, 0}, {0, 10, 0}},
     {{0, 0, 0}, {5, 0, 0}, {5, -12, 0}, {10, -12, 0}, {10, -18, 0}, {0, -18, 0}}},
    {{{0, 0, 0}, {10, 0, 0}, {10, 4, 0}},   // after a jog at the end, the line is extended a little
     {{0, 0, 0}, {10, 0, 0}, {10, 4, 0}, {10.5, 4, 0}, {10.5, 10, 0}, {0, 10, 0}},
     {{0, 0, 0}, {10, 0, 0}, {10, 4, 0}, {10.5, 4, 0}, {10.5, -10, 0}, {0, -10, 0}}},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDbSection section(pointsOf(one.line), upwards);
    section.setState(VxDbSection::kBoundary);
    expectVertices(section, one.bounded);
    EXPECT_EQ(section.setViewingDirection(-section.viewingDirection()), 0);
    expectVertices(section, one.turned);
  }
}

TEST(SectionShapes, transformed)
{
  const auto section = straightSection();
  section->setState(VxDbSection::kBoundary);
  // Scaling about the first vertex doubles the heights from 5 to 10, but the vertical direction
  // must keep its unit length.
  ASSERT_EQ(section->transformBy(VxGeMatrix3d::scaling(2, {0, 5, 0})), 0);
  EXPECT_DOUBLE_EQ(section->topPlane(), 10);
  EXPECT_DOUBLE_EQ(section->bottomPlane(), 10);
  EXPECT_EQ(section->verticalDirection(), upwards);

  // The section must always look towards its back line, whatever change moves this line to the other side. Otherwise
  // drawings would show the section from outside.
  using S = VxDbSection;
  const auto mirror = [](const VxGeVector3d& normal) {
    return [normal](S& s) { return s.transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, normal))); };
  };
  // The changes accumulate, since the section is not restored between them. Each one must
  // therefore work from whichever side the previous one left the back line on.
  const std::function<Velt::ErrorStatus(S&)> changes[] = {
    mirror({1, 0, 0}),
    mirror({0, 1, 0}),
    mirror({0, 0, 1}),
    [](S& s) { return s.setVerticalDirection(-s.verticalDirection()); },
    [](S& s) { return s.setViewingDirection(-s.viewingDirection()); },
    [](S& s) {
      // Vertices 0 and 1 are the section line, and 2 and 3 the back line in reverse order, so 3
      // lies opposite 0 and 2 opposite 1. Subtracting the depth instead of adding it puts the back
      // line on the other side.
      VxGePoint3dArray points = verticesOf(s);
      const VxGeVector3d depth = points[3] - points[0];
      points[2] = points[1] - depth;
      points[3] = points[0] - depth;
      return s.setVertices(points);
    },
  };
  for (const auto& change : changes)
  {
    ASSERT_EQ(change(*section), 0);
    const VxGePoint3dArray points = verticesOf(*section);
    // The outline is still a rectangle here, so the way from vertex 0 to vertex 3 is perpendicular
    // to the line and can be compared with the viewing direction directly.
    EXPECT_EQ(section->viewingDirection(), (points[3] - points[0]).normal()) << &change - changes;
  }
}

// Without vertices there is no line to derive a direction from. Queries must answer with zeros,
// and changes that need no line must succeed.
TEST(SectionShapes, withoutVertices)
{
  VxDbSection section;
  for (const auto state : {VxDbSection::kVolume, VxDbSection::kPlane, VxDbSection::kBoundary})
  {
    EXPECT_EQ(section.setState(state), 0);
    EXPECT_EQ(section.numVertices(), 0);
    EXPECT_EQ(section.normal(), VxGeVector3d());
    EXPECT_EQ(section.elevation(), 0);
    EXPECT_EQ(section.sectionPlaneOffset(), 0);
    // This also makes the later rounds set their state on a section that is already a slice.
    EXPECT_EQ(section.setIsSlice(true), 0);
    EXPECT_FALSE(section.hitTest({}));
    EXPECT_EQ(section.setViewingDirection(upwards), Velt::NoMeshData);
    EXPECT_EQ(section.transformBy(VxGeMatrix3d::scaling(2)), 0);
    // Has no result to compare. It just has to cope with the empty section.
    section.list();
  }
}

// --- editing

TEST(SectionEditing, jog)
{
  const auto section = straightSection();
  // The point is 1 away from the line, and a jog can be made only on it.
  EXPECT_EQ(section->createJog({5, 6, 0}), Velt::InvalidInput);
  // The part after the point moves along the viewing direction by a quarter of the line's length:
  // 10 / 4 = 2.5.
  ASSERT_EQ(section->createJog({5, 5, 0}), 0);
  expectVertices(*section, {{0, 5, 0}, {5, 5, 0}, {5, 7.5, 0}, {10, 7.5, 0}});

  const auto onVertex = straightSection();
  // A jog exactly at the end would leave no segment behind it, so it is made 1 before the end. The
  // height of the point does not matter.
  ASSERT_EQ(onVertex->createJog({10, 5, 5}), 0);   // at the top of the last vertex
  expectVertices(*onVertex, {{0, 5, 0}, {9, 5, 0}, {9, 7.5, 0}, {10, 7.5, 0}});
}

struct Edit
{
  const char* what;
  std::initializer_list<VxGePoint3d> before;
  // A plain function pointer, so the lambdas in the table cannot capture anything and must work on
  // the section they are given.
  Velt::ErrorStatus (*edit)(VxDbSection&);
  Velt::ErrorStatus status;
  std::initializer_list<VxGePoint3d> after;   // empty if unchanged
};

TEST(SectionEditing, vertices)
{
  using S = VxDbSection;
  const Edit edits[] = {
    {"added at the end",
     {{0, 0, 0}, {5, 0, 0}},
     [](S& s) {
       return s.addVertex(-1, {8, 3, 0});
     },
     Velt::Ok,
     {{0, 0, 0}, {5, 0, 0}, {8, 3, 0}}},
    {"running back becomes a jog",
     {{0, 0, 0}, {5, 0, 0}},
     [](S& s) {
       // The line may not run back along its own direction. So x stays at 5, and only the sideways
       // part of the point, y = 3, is used.
       return s.addVertex(-1, {3, 3, 0});
     },
     Velt::Ok,
     {{0, 0, 0}, {5, 0, 0}, {5, 3, 0}}},
    {"doubling back",
     {{0, 0, 0}, {5, 0, 0}},
     [](S& s) {
       // Held at x = 5 like the point above, this one would coincide with the last vertex and add
       // no segment.
       return s.addVertex(-1, {3, 0, 0});
     },
     Velt::InvalidInput,
     {}},
    {"onto another",
     {{0, 0, 0}, {2, 0, 0}, {4, 1, 0}, {6, 0, 0}, {8, 1, 0}},
     [](S& s) {
       // Vertex 2 lands on vertex 4. The detour between them, including vertex 3, disappears, and
       // one vertex is left at that place.
       return s.setVertex(2, {8, 1, 0});
     },
     Velt::Ok,
     {{0, 0, 0}, {2, 0, 0}, {8, 1, 0}}},
    {"onto the first",
     {{0, 0, 0}, {2, 0, 0}, {4, 1, 0}},
     [](S& s) {
       // Here the same merging would swallow the whole line.
       return s.setVertex(2, {0, 0, 0});
     },
     Velt::InvalidInput,
     {}},
    {"the second turns the line",
     {{0, 0, 0}, {2, 0, 0}, {2, 1, 0}},
     [](S& s) {
       // The first two vertices define the direction of the line, so the others turn with it.
       // Turned by 90 degrees about the first vertex, (2, 1) becomes (-1, 2).
       return s.setVertex(1, {0, 2, 0});
     },
     Velt::Ok,
     {{0, 0, 0}, {0, 2, 0}, {-1, 2, 0}}},
    {"the second onto the first",
     {{0, 0, 0}, {2, 0, 0}},
     [](S& s) {
       // The first segment would have no length and hence no direction.
       return s.setVertex(1, {0, 0, 0});
     },
     Velt::InvalidInput,
     {}},
    {"the first cannot go",
     {{0, 0, 0}, {2, 0, 0}, {4, 1, 0}},
     [](S& s) { return s.removeVertex(0); },
     Velt::InvalidInput,
     {}},
    {"one goes",
     {{0, 0, 0}, {2, 0, 0}, {4, 1, 0}},
     [](S& s) { return s.removeVertex(1); },
     Velt::Ok,
     {{0, 0, 0}, {4, 1, 0}}},
    {"collinear ones merge",
     {{0, 0, 0}, {2, 0, 0}},
     [](S& s) {
       // (1, 0, 0) lies on the straight way from the first vertex to (3, 0, 0) and is dropped.
       return s.setVertices(pointsOf({{0, 0, 0}, {1, 0, 0}, {3, 0, 0}, {4, 1, 0}}));
     },
     Velt::Ok,
     {{0, 0, 0}, {3, 0, 0}, {4, 1, 0}}},
    {"too few",
     {{0, 0, 0}, {2, 0, 0}},
     [](S& s) {
       return s.setVertices(pointsOf({{0, 0, 0}}));
     },
     Velt::InvalidInput,
     {}},
  };
  for (const Edit& one : edits)
  {
    SCOPED_TRACE(one.what);
    VxDbSection section(pointsOf(one.before), upwards);
    EXPECT_EQ(one.edit(section), one.status);
    // An empty list stands for the vertices before the edit, so refused edits are also checked for
    // having changed nothing.
    expectVertices(section, one.after.size() ? one.after : one.before);
  }
}

TEST(SectionEditing, boundary)
{
  const auto section = straightSection();
  section->setState(VxDbSection::kBoundary);
  // An outline needs at least four vertices: two for the section line and two for the back line.
  EXPECT_EQ(section->setVertices(pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}})), Velt::InvalidInput);
  for (const int index : {1, 2})
    EXPECT_EQ(section->removeVertex(index), Velt::InvalidInput) << "there would be no section left";
  // With a back line, -1 means the end of the section line, not of the whole outline. The new
  // vertex gets index 2, and the back line moves up to 3 and 4.
  EXPECT_EQ(section->addVertex(-1, {12, 8, 0}), 0);
  expectVertices(*section, {{0, 5, 0}, {10, 5, 0}, {12, 8, 0}, {10, 15, 0}, {0, 15, 0}});
  // The side of the outline keeps its direction when the end of the line moves.
  const VxGeVector3d side = VxGeVector3d(-2, 7, 0).normal();
  // The back vertex slides along y = 15 to keep the side parallel to (-2, 7): from x = 14 it
  // arrives at x = 12.
  EXPECT_EQ(section->setVertex(2, {14, 8, 0}), 0);
  const VxGePoint3dArray points = verticesOf(*section);
  EXPECT_EQ((points[3] - points[2]).normal(), side);
  EXPECT_DOUBLE_EQ(points[3].y, 15);
  EXPECT_EQ(section->setVertex(4, {16, 9, 0}), Velt::InvalidInput) << "what closes the outline would cross it";

  ASSERT_EQ(section->setVertices(pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 5, 0}, {0, 5, 0}})), 0);
  // Dragging a back vertex across the section line turns the view, although no direction is set
  // explicitly.
  EXPECT_EQ(section->setVertex(3, {12, -4, 0}), 0);
  EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, -1, 0)) << "there is what it encloses now";

  // With the mirrored back line, the side of the outline would cross the end of the section line. So the line is
  // extended a little.
  ASSERT_EQ(section->setVertices(pointsOf({{-8, 0, 0}, {5, 0, 0}, {5, 8, 0}, {-1, 10, 0}, {-8, 10, 0}})), 0);
  // The line spans 13 in x, from -8 to 5. The new back line is placed that far away, at y = -13,
  // and the extension is 5% of it: 0.65.
  EXPECT_EQ(section->setViewingDirection({0, -1, 0}), 0);
  expectVertices(*section, {{-8, 0, 0}, {5, 0, 0}, {5, 8, 0}, {5.65, 8, 0}, {5.65, -13, 0}, {-8, -13, 0}});
}

TEST(SectionEditing, hitsAndIntersections)
{
  const auto section = straightSection();
  section->setState(VxDbSection::kVolume);
  const struct
  {
    VxGePoint3d point;
    // Segment -1 marks a miss. As the table shows, the sub-item is 1 on the line itself, 2 at the
    // top, 4 at the bottom and 0 on the upright at a vertex. Neither the back line nor the inside
    // of a face counts as a hit.
    int segment, subItem;
  } hits[] = {{{4, 5, 0}, 0, 1},  {{4, 5, 5}, 0, 2},   {{4, 5, -5}, 0, 4}, {{10, 5, 2}, 1, 0},
              {{0, 5, -2}, 0, 0}, {{4, 15, 0}, -1, 0}, {{4, 5, 1}, -1, 0}};
  for (const auto& expected : hits)
  {
    // Start with a value that no case expects, so that a miss must also write both results.
    int segment = 7, subItem = 7;
    EXPECT_EQ(section->hitTest(expected.point, &segment, nullptr, &subItem), expected.segment >= 0);
    EXPECT_EQ(segment, expected.segment);
    EXPECT_EQ(subItem, expected.subItem);
  }

  // Ends at y = 10, before the back line at y = 15, so it meets the outline just once.
  const VxDbLine line({3, 0, 0}, {3, 10, 0});
  VxGePoint3dArray points;
  EXPECT_EQ(section->intersectWith(&line, VxDb::kOnBothOperands, points, 0), Velt::OutOfRange);
  EXPECT_EQ(section->intersectWith(&line, VxDb::kOnBothOperands, points, 1), 0);
  ASSERT_EQ(points.length(), 1);
  EXPECT_EQ(points[0], VxGePoint3d(3, 5, 0));

  constexpr int endPoints = 1;
  VxArray<int> ids;
  VxGePoint3dArray ends;
  // Unlike hit testing, snapping reaches the back line: the picked point is near its upper corner
  // at (10, 15, 5).
  EXPECT_EQ(section->getOsnapPoints(endPoints, 0, {9, 14, 5}, {}, VxGeMatrix3d::kIdentity, ends, ids), 0);
  EXPECT_TRUE(ends.contains({10, 15, 5}));
}

}   // namespace
