// Tests that convert entities of the drawing into bodies, and edges into entities.
#include "kernelClient.h"

#include "dbFaces.h"
#include "dbSpline.h"
#include "kelEntities.h"
#include "kelMeasure.h"
#include "kelSurf.h"

using namespace VxModeler;
using kelclient::BodyPtr;

namespace {

// An entity with what its wire must have: the number of edges, whether it closes, and the total
// length.
struct Case
{
  const char* name;
  std::unique_ptr<VxDbEntity> entity;
  int edges;
  bool closed;
  double length;
};

// The path has two sides of 4 and a half circle of radius 1 between them, so it measures 8 + pi
// when open. Closing it adds the side from (0, 2) back to (0, 0), which makes 10 + pi and a fourth
// edge.
std::unique_ptr<VxDbEntity> polyline(bool closed)
{
  auto line = std::make_unique<VxDbPolyline>();
  line->addVertexAt(0, VxGePoint2d(0, 0), 0, 2, 3);   // widths do not count
  line->addVertexAt(1, VxGePoint2d(4, 0), 1);         // a half circle
  line->addVertexAt(2, VxGePoint2d(4, 2));
  line->addVertexAt(3, VxGePoint2d(0, 2));
  line->setClosed(closed);
  line->setElevation(5);
  return line;
}

VxGePoint3dArray points(std::initializer_list<VxGePoint3d> list)
{
  VxGePoint3dArray array;
  for (const VxGePoint3d& point : list)
    array.append(point);
  return array;
}

// Makes new entities on each call, so each test owns its set. The corners p0 to p3 form a
// rectangle of 3 by 4 with a diagonal of 5, from which most of the lengths follow.
std::vector<Case> cases()
{
  const VxGePoint3d p0(0, 0, 0), p1(3, 0, 0), p2(3, 4, 0), p3(0, 4, 0);
  std::vector<Case> all;
  // Takes ownership of the raw pointer it is given.
  const auto add = [&](const char* name, auto entity, int edges, bool closed, double length) {
    all.push_back({name, std::unique_ptr<VxDbEntity>(entity), edges, closed, length});
  };
  add("line", new VxDbLine(p0, p2), 1, false, 5);
  add("circle", new VxDbCircle(p1, VxGeVector3d(0, 1, 0), 2), 1, true, 4 * M_PI);
  // A radius of 2 over an angle of 1 radian gives the length 2.
  add("arc", new VxDbArc(p1, VxGeVector3d(0, 1, 0), 2, 0, 1), 1, false, 2);
  add("round ellipse", new VxDbEllipse(p1, VxGeVector3d(0, 0, 1), VxGeVector3d(2, 0, 0), 1), 1, true, 4 * M_PI);
  add("open polyline", polyline(false).release(), 3, false, 8 + M_PI);
  add("closed polyline", polyline(true).release(), 4, true, 10 + M_PI);
  // Closed over three points, the sides are 3, 4 and the diagonal 5, together 12.
  add("3D polyline", new VxDb3dPolyline(VxDb::kSimplePoly, points({p0, p1, p2}), true), 3, true, 12);
  // The three points lie on one line, so the spline is straight and its length is 6.
  add("spline", new VxDbSpline(points({p0, p1, VxGePoint3d(6, 0, 0)})), 1, false, 6);
  add("3D face", new VxDbFace(p0, p1, p2, p3), 4, true, 14);
  // Repeating the third corner as the fourth makes a triangle, which must give three edges and not
  // a fourth of no length.
  add("triangular face", new VxDbFace(p0, p1, p2, p2), 3, true, 12);
  add("2D solid", new VxDbSolid(p0, p1, p3, p2), 4, true, 14);   // its corners are given in zigzag order
  add("trace", new VxDbTrace(p0, p1, p3, p2), 4, true, 14);
  return all;
}

// The converter returns a plain entity; the cast to a body relies on the check just before it.
BodyPtr converted(const VxDbEntity& entity, bool reverse = false)
{
  ENTITY* result = nullptr;
  EXPECT_EQ(KelUtils::dbToKelEntity(&entity, result, reverse), Velt::Ok);
  EXPECT_TRUE(Query::isEntityBody(result));
  return BodyPtr(static_cast<BODY*>(result));
}

VxArray<EDGE*> wireEdges(const BODY* body)
{
  VxArray<EDGE*> edges;
  EXPECT_EQ(Query::getAllWireEdges(body, edges, false), Velt::Ok);
  return edges;
}

}   // namespace

// Runs every kind of entity through the converter and compares the counts and the length of the
// wire.
TEST(KernelEntities, CurvesAndFacesBecomeWires)
{
  for (const Case& c : cases())
  {
    SCOPED_TRACE(c.name);
    const BodyPtr wire = converted(*c.entity);
    ASSERT_TRUE(wire);
    EXPECT_TRUE(Query::isWireBody(wire.get()));
    EXPECT_EQ(wireEdges(wire.get()).length(), c.edges);
    std::vector<Topo::VxKelVertex> vertices;
    EXPECT_EQ(Query::getAllVertices(wire.get(), vertices, false), Velt::Ok);
    // An open chain has one vertex more than it has edges, while a closed one has as many. The
    // open polyline has 3 + 1 = 4, the circle 1.
    EXPECT_EQ(vertices.size(), size_t(c.edges + !c.closed));
    double length = 0;
    EXPECT_TRUE(Analyze::length(wire.get(), length));
    EXPECT_NEAR(length, c.length, 1e-5);
  }
}

// Converts there and back. The class must survive, so an ellipse that happens to be round must not
// return as a circle.
TEST(KernelEntities, EdgesBecomeCurvesOfTheirKind)
{
  for (const Case& c : cases())
  {
    const VxDbCurve* before = VxDbCurve::cast(c.entity.get());
    // Only a wire of one edge can return as a single curve, and the solid and face entities are
    // not curves at all.
    if (c.edges != 1 || !before)
      continue;
    SCOPED_TRACE(c.name);
    const BodyPtr wire = converted(*c.entity);
    // The converter must accept the wire body as well as the edge inside it.
    for (const ENTITY* source : std::initializer_list<const ENTITY*>{wire.get(), wireEdges(wire.get())[0]})
    {
      VxDbEntity* made = nullptr;
      ASSERT_EQ(KelUtils::kelToDbEntity(source, made), Velt::Ok);
      // Takes the new entity over at once, so a failed check does not leak it.
      const std::unique_ptr<VxDbEntity> owned(made);
      EXPECT_EQ(made->isA(), c.entity->isA());
      VxGePoint3d start, other;
      before->getStartPoint(start);
      VxDbCurve::cast(made)->getStartPoint(other);
      EXPECT_TRUE(start.isEqualTo(other));
    }
  }
  // A sheet is no curve or point, so it has no counterpart here.
  const BodyPtr body(Create::planarSheet(points({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 0}})));
  VxDbEntity* none = nullptr;
  EXPECT_EQ(KelUtils::kelToDbEntity(body.get(), none), Velt::UnsupportedKind);
  EXPECT_EQ(KelUtils::kelToDbEntity(nullptr, none), Velt::InvalidInput);
}

TEST(KernelEntities, PointsReversedCurvesAndModuleClasses)
{
  const VxDbPoint point(VxGePoint3d(1, 2, 3));
  const BodyPtr vertex = converted(point);
  VxGePoint3d place;
  EXPECT_TRUE(Query::isEntityPoint(vertex.get(), place));
  EXPECT_EQ(place, point.position());
  VxDbEntity* back = nullptr;
  ASSERT_EQ(KelUtils::kelToDbEntity(vertex.get(), back), Velt::Ok);
  const std::unique_ptr<VxDbEntity> owned(back);
  ASSERT_TRUE(VxDbPoint::cast(back));
  EXPECT_EQ(VxDbPoint::cast(back)->position(), point.position());

  const std::unique_ptr<VxDbEntity> open = polyline(false);
  const BodyPtr ahead = converted(*open), reversed = converted(*open, true);
  // The polyline's elevation of 5 must show up as z.
  EXPECT_EQ(Topo::VxKelEdge(wireEdges(ahead.get())[0]).getStartPoint(), VxGePoint3d(0, 0, 5));
  double length = 0;
  Analyze::length(reversed.get(), length);
  EXPECT_NEAR(length, 8 + M_PI, 1e-9);
  // Reversing turns the order of the edges round: the one that starts at (0, 0, 5) is first in the
  // forward wire and third in the reversed one.
  EXPECT_TRUE(Topo::VxKelEdge(wireEdges(reversed.get())[2]).getStartPoint().isEqualTo(VxGePoint3d(0, 0, 5)));

  ENTITY* none = nullptr;
  // A line without ends cannot become an edge of finite length. Only failure is asked for here,
  // not a certain status.
  VxDbXline endless;
  endless.setUnitDir(VxGeVector3d(1, 0, 0));
  EXPECT_NE(KelUtils::dbToKelEntity(&endless, none), Velt::Ok);
  EXPECT_EQ(KelUtils::dbToKelEntity(nullptr, none), Velt::InvalidInput);
  const VxDbMline foreign;
  EXPECT_EQ(KelUtils::dbToKelEntity(&foreign, none), Velt::UnsupportedKind);
  // None of the failed calls above may have touched the output.
  EXPECT_EQ(none, nullptr);
}

// Draws on the side of a pipe, where a straight line between two surface parameters becomes a
// helix.
TEST(KernelEntities, CurvesDrawnOnFaces)
{
  VxDbCircle circle(VxGePoint3d(0, 0, 0), VxGeVector3d(0, 0, 1), 2);
  BODY* made = nullptr;
  ASSERT_EQ(VxApp::extrudeEntity(&circle, SweepParams(), VxGeVector3d(0, 0, 6), false, made), Velt::Ok);
  const BodyPtr pipe(made);
  VxArray<FACE*> faces;
  ASSERT_EQ(Query::getAllFaces(pipe.get(), faces, false), Velt::Ok);
  VxArray<VxGePoint2d> places;
  places.append(VxGePoint2d(0, 0));
  VxDbCurve* curve = nullptr;
  // A single place does not make a curve, so the same list is refused until a second one is added.
  EXPECT_EQ(VxApp::createCurveOnSurface(faces[0], places, curve), Velt::InvalidInput);
  places.append(VxGePoint2d(M_PI, 3));
  ASSERT_EQ(VxApp::createCurveOnSurface(faces[0], places, curve), Velt::Ok);
  const std::unique_ptr<VxDbCurve> helix(curve);
  double end = 0, length = 0;
  helix->getEndParam(end);
  helix->getDistAtParam(end, length);
  // The parameters are angle and height. Half a turn at radius 2 covers 2 * pi, and the rise is 3,
  // so the unrolled line measures about 6.96.
  EXPECT_NEAR(length, std::hypot(2 * M_PI, 3), 1e-4);
}

TEST(KernelEntities, ExactHelix)
{
  HelixParams params;
  params.axisVector = VxGeVector3d(0, 0, 1);
  params.startPoint = VxGePoint3d(2, 0, 0);
  params.topRadius = 2;
  params.height = 10;
  params.turns = 2.25;
  params.twist = true;
  VxGeHelix helix;
  ASSERT_EQ(KelUtils::getGelibHelix(params, helix), Velt::Ok);
  // The parameter 1 is the end of the helix. After 2.25 turns only the quarter turn counts, which
  // takes (2, 0) to (0, 2), at the full height of 10.
  EXPECT_TRUE(helix.evalPoint(1).isEqualTo(VxGePoint3d(0, 2, 10)));
  // An axis of length zero gives no direction and must be refused.
  params.axisVector = VxGeVector3d();
  EXPECT_EQ(KelUtils::getGelibHelix(params, helix), Velt::InvalidInput);
}
