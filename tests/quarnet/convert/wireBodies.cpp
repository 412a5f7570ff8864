// Tests of converting curves and flat faces to wires.
#include "convert/wireBodies.h"

#include "dbDatabase.h"
#include "dbFaces.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "kernelTest.h"

namespace {

using kelclient::BodyPtr;
using EntityPtr = std::unique_ptr<VxDbEntity>;

// Runs the conversion in its constructor and keeps what it returns. The plain arrays of
// coordinates become points and a vector, and the new body gets an owner at once. Without an
// entity the conversion takes the current one of the host.
struct Wire
{
  Velt::ErrorStatus status = Velt::Ok;
  BodyPtr body;
  VxGePoint3d start, end;
  bool closed = false;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGeVector3d normal;

  explicit Wire(const VxDbEntity* entity)
  {
    BODY* made = nullptr;
    double ends[2][3], up[3];
    status = currentEntityToWireBody(made, ends[0], ends[1], closed, planarity, up, entity);
    body.reset(made);
    start.set(ends[0][0], ends[0][1], ends[0][2]);
    end.set(ends[1][0], ends[1][1], ends[1][2]);
    normal.set(up[0], up[1], up[2]);
  }
};

// Rays and construction lines have no common constructor for this, but the same two setters. The
// direction must have length 1.
template<class Line>
VxDbEntity* endless(const VxGePoint3d& base, const VxGeVector3d& direction)
{
  auto* line = new Line;
  line->setBasePoint(base);
  line->setUnitDir(direction);
  return line;
}

// The host works on a drawing that reaches from (0, 0) to (20, 10).
class WireBodies : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    m_db.setExtmin({0, 0, 0});
    m_db.setExtmax({20, 10, 0});
    m_host->setWorkingDatabase(&m_db);
  }
  void TearDown() override
  {
    // The former drawing is put back while m_db still exists, so the host is not left with a
    // pointer to a destroyed one.
    m_host->setWorkingDatabase(m_before);
    KernelTest::TearDown();
  }

  VxDbDatabase m_db;
  VxDbHostApplicationServices* m_host = *VxDbHostApplicationServices::getRefPtr();
  // Read when the fixture is constructed, before SetUp sets the other drawing. It must stay below
  // m_host, since members are initialized in the order of their declaration.
  VxDbDatabase* m_before = m_host->workingDatabase();
};

// The bulge of a vertex belongs to the segment that starts there.
std::unique_ptr<VxDbPolyline> polylineOf(std::initializer_list<VxDbVertex2d> vertices, bool closed)
{
  auto polyline = std::make_unique<VxDbPolyline>();
  for (const VxDbVertex2d& vertex : vertices)
    polyline->addVertexAt(polyline->numVerts(), vertex.point, vertex.bulge);
  polyline->setClosed(closed);
  return polyline;
}

}   // namespace

TEST_F(WireBodies, EveryKind)
{
  const VxGeVector3d down(0, 0, -1);
  const struct
  {
    const char* what;
    VxDbEntity* entity;
    // With a normal that points down, the x axis of an arc or circle points to the left. The arc
    // of radius 2 thus starts at (-2, 0, 0), and the circle around (1, 1, 0) at (0, 1, 0). Endless
    // lines are cut at the limits of the drawing: the ray from (5, 5) to the left ends at x = 0,
    // and the construction line through (10, 5) ends at y = 10 and y = 0. Closed curves start and
    // end at the same point.
    VxGePoint3d start, end;
    bool closed;
    VxDb::Planarity planarity;
    // Straight and non-planar curves have no normal of their own and report the z axis. The 3D
    // polyline runs clockwise seen from above, so its normal points down.
    VxGeVector3d normal;
  } cases[] = {
    {"line", new VxDbLine({1, 0, 0}, {1, 2, 2}), {1, 0, 0}, {1, 2, 2}, false, VxDb::kLinear, {0, 0, 1}},
    {"arc", new VxDbArc({0, 0, 0}, down, 2, 0, M_PI / 2), {-2, 0, 0}, {0, 2, 0}, false, VxDb::kPlanar, down},
    {"circle", new VxDbCircle({1, 1, 0}, down, 1), {0, 1, 0}, {0, 1, 0}, true, VxDb::kPlanar, down},
    {"ellipse",
     new VxDbEllipse({0, 0, 0}, {0, 0, 1}, {4, 0, 0}, 0.5),
     {4, 0, 0},
     {4, 0, 0},
     true,
     VxDb::kPlanar,
     {0, 0, 1}},
    {"spline",
     new VxDbSpline(pointsOf({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 1, 5}})),
     {0, 0, 0},
     {3, 1, 5},
     false,
     VxDb::kNonPlanar,
     {0, 0, 1}},
    {"polyline",
     polylineOf({{{0, 0}}, {{4, 0}}, {{4, 3}}}, true).release(),
     {0, 0, 0},
     {0, 0, 0},
     true,
     VxDb::kPlanar,
     {0, 0, 1}},
    {"2D polyline",
     new VxDb2dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {4, 0, 0}, {4, 3, 0}}), 5),
     {0, 0, 5},
     {4, 3, 5},
     false,
     VxDb::kPlanar,
     {0, 0, 1}},
    {"3D polyline",
     new VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {0, 4, 0}, {4, 4, 0}}), true),
     {0, 0, 0},
     {0, 0, 0},
     true,
     VxDb::kPlanar,
     down},
    {"ray", endless<VxDbRay>({5, 5, 0}, {-1, 0, 0}), {5, 5, 0}, {0, 5, 0}, false, VxDb::kLinear, {0, 0, 1}},
    {"construction line",
     endless<VxDbXline>({10, 5, 0}, VxGeVector3d(-1, 1, 0).normal()),
     {5, 10, 0},
     {15, 0, 0},
     false,
     VxDb::kLinear,
     {0, 0, 1}},
    {"2D solid",
     new VxDbSolid({0, 0, 0}, {4, 0, 0}, {0, 3, 0}, {4, 3, 0}),
     {0, 0, 0},
     {0, 0, 0},
     true,
     VxDb::kPlanar,
     {0, 0, 1}},
    {"trace",
     new VxDbTrace({0, 0, 0}, {4, 0, 0}, {0, 3, 0}, {4, 3, 0}),
     {0, 0, 0},
     {0, 0, 0},
     true,
     VxDb::kPlanar,
     {0, 0, 1}},
    {"3D face",
     new VxDbFace({0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {4, 3, 0}),
     {0, 0, 0},
     {0, 0, 0},
     true,
     VxDb::kPlanar,
     {0, 0, 1}},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    const EntityPtr owned(one.entity);
    const Wire wire(one.entity);
    EXPECT_EQ(wire.status, 0);
    ASSERT_NE(wire.body, nullptr);
    EXPECT_TRUE(VxModeler::Query::isWireBody(wire.body.get()));
    EXPECT_TRUE(fuzzeqpt(wire.start, one.start)) << wire.start.x << ' ' << wire.start.y << ' ' << wire.start.z;
    EXPECT_TRUE(fuzzeqpt(wire.end, one.end)) << wire.end.x << ' ' << wire.end.y << ' ' << wire.end.z;
    EXPECT_EQ(wire.closed, one.closed);
    EXPECT_EQ(wire.planarity, one.planarity);
    EXPECT_TRUE(wire.normal.isEqualTo(one.normal)) << wire.normal.x << ' ' << wire.normal.y << ' ' << wire.normal.z;
  }
}

TEST_F(WireBodies, DegenerateOnes)
{
  const struct
  {
    const char* what;
    VxDbEntity* entity;
    // A status of Ok doesn't mean that there is a wire: a line that is too short, a face with just
    // two different corners and a point give Ok and no body. Closed polylines that run back over
    // themselves on one line are reported as Degenerate.
    Velt::ErrorStatus status;
    // The arcs lack 1e-8 degrees of a full turn, about 1.7e-10 at radius 1. Such a gap counts as
    // none, so the wire is closed, wherever on the circle the gap lies.
    bool hasWire, closed;
  } cases[] = {
    {"an arc with a gap of nothing", new VxDbArc({0, 0, 0}, 1, 0, 359.99999999 * M_PI / 180), Velt::Ok, true, true},
    {"the same with its gap elsewhere", new VxDbArc({0, 0, 0}, 1, 1, 1 + 359.99999999 * M_PI / 180), Velt::Ok, true,
     true},
    {"a line without length", new VxDbLine({0, 0, 0}, {1e-8, 0, 0}), Velt::Ok, false, false},
    {"a polyline there and back",
     new VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {1, 0, 0}, {3, 0, 0}}), true), Velt::Degenerate, false,
     false},
    {"a flat polyline there and back", new VxDb2dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {1, 0, 0}}), 0, true),
     Velt::Degenerate, false, false},
    {"a face with two corners", new VxDbFace({0, 0, 0}, {4, 0, 0}, {4, 0, 0}, {4, 0, 0}), Velt::Ok, false, false},
    {"no curve", new VxDbPoint({1, 2, 3}), Velt::Ok, false, false},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    const EntityPtr owned(one.entity);
    const Wire wire(one.entity);
    EXPECT_EQ(wire.status, one.status);
    EXPECT_EQ(wire.body != nullptr, one.hasWire);
    EXPECT_EQ(wire.closed, one.closed);
  }
}

TEST_F(WireBodies, TheCurrentEntityWhenNoneIsGiven)
{
  EXPECT_EQ(Wire(nullptr).status, Velt::InvalidInput);
  VxDbLine* const line = new VxDbLine({1, 0, 0}, {2, 0, 0});
  VxDbObjectId id;
  ASSERT_EQ(m_db.addVxDbObject(line, id), 0);
  // The drawing owns the line from here on. It is closed so that the conversion can open it
  // through its id.
  line->close();
  hostServicesGlobals()->currentEntity = id;
  const Wire wire(nullptr);
  // The global is reset before the checks, because the id belongs to the drawing of this fixture
  // and must not reach other tests.
  hostServicesGlobals()->currentEntity.setNull();
  EXPECT_EQ(wire.status, 0);
  EXPECT_EQ(wire.end, VxGePoint3d(2, 0, 0));
}

TEST_F(WireBodies, LoopsThatTouchThemselves)
{
  const struct
  {
    const char* what;
    std::unique_ptr<VxDbPolyline> loop;
    // Two bulges of the same sign there and back lie on opposite sides of the chord and form a
    // lens. With opposite signs both arcs lie on the same side: 0.5 and -0.25 rise 1 and 0.5 above
    // a chord of 4 and leave a crescent, while 0.5 and -0.5 are the same arc twice. The bow tie
    // crosses itself at (2, 2), and the two triangles pass (0, 0) twice without crossing.
    LoopErrorStatus error;
  } cases[] = {
    {"a triangle", polylineOf({{{0, 0}}, {{4, 0}}, {{4, 3}}}, true), LoopErrorStatus::none},
    {"a lens", polylineOf({{{0, 0}, 0.5}, {{4, 0}, 0.5}}, true), LoopErrorStatus::none},
    {"a crescent", polylineOf({{{0, 0}, 0.5}, {{4, 0}, -0.25}}, true), LoopErrorStatus::none},
    {"the same arc back", polylineOf({{{0, 0}, 0.5}, {{4, 0}, -0.5}}, true), LoopErrorStatus::overlapping},
    {"a bow tie", polylineOf({{{0, 0}}, {{4, 4}}, {{4, 0}}, {{0, 4}}}, true), LoopErrorStatus::crossing},
    {"two triangles with a common corner",
     polylineOf({{{0, 0}}, {{4, 0}}, {{4, 4}}, {{0, 0}}, {{-4, 0}}, {{-4, -4}}}, true), LoopErrorStatus::branching},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    const Wire wire(one.loop.get());
    ASSERT_NE(wire.body, nullptr);
    // Starts with a value that no case expects, so the call has to set it.
    LoopErrorStatus error = LoopErrorStatus::notCopied;
    EXPECT_EQ(wireSelfIntersects(wire.body.get(), error), 0);
    EXPECT_EQ(error, one.error);
  }
}

TEST_F(WireBodies, VerticesOfPolylines)
{
  const struct
  {
    const char* what;
    std::unique_ptr<VxDbPolyline> polyline;
    // A closed polyline repeats its first point at the end, so 4 vertices give 5 points. A vertex
    // that lies on the one before is dropped, which leaves 3 of 4.
    int count;
    VxDb::Planarity planarity;
  } cases[] = {
    {"closed", polylineOf({{{0, 0}}, {{2, 0}}, {{2, 2}}, {{0, 2}}}, true), 5, VxDb::kPlanar},
    {"straight, with a vertex twice", polylineOf({{{0, 0}}, {{1, 0}}, {{1, 0}}, {{3, 0}}}, false), 3, VxDb::kLinear},
    {"an arc, and a bulge behind the end", polylineOf({{{0, 0}, 0.5}, {{1, 0}, 0.25}}, false), 2, VxDb::kPlanar},
    {"empty", polylineOf({}, true), 0, VxDb::kLinear},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    VxArray<VxGePoint3d> points;
    VxArray<double> bulges;
    VxDb::Planarity planarity = VxDb::kNonPlanar;
    int count = -1;
    EXPECT_EQ(scanLWPline(*one.polyline, count, points, bulges, planarity, true), 0);
    EXPECT_EQ(count, one.count);
    EXPECT_EQ(points.length(), count);
    EXPECT_EQ(bulges.length(), count);
    EXPECT_EQ(planarity, one.planarity);
    // No segment starts at the last point, so its bulge must be 0, even where the vertex of the
    // open polyline had 0.25.
    EXPECT_TRUE(bulges.isEmpty() || bulges.last() == 0);
  }
}
