// Tests for creating wires and sheets from curves and points.
#include "../kernelTest.h"

#include "kelSurf.h"
#include "shape/shapes.h"
#include "surf/region.h"

#include "geCurve.h"
#include "geEntities.h"

#include <cmath>
#include <limits>

using namespace kel;
using namespace kel::test;
namespace Create = VxModeler::Create;

namespace {

// Checks that points and curves become wires, sheets and loose edges with the right structure, and
// that unusable input yields null. Counts of edges and vertices verify the structure, and areas,
// boxes and normals verify the geometry. Results are handed to own at once, which makes a BodyPtr
// their owner. The loose half ellipse is the exception: it is an entity inside a body, and that
// body is deleted by hand.
BodyPtr own(BODY* body)
{
  return BodyPtr(asBody(body));
}

VxArray<VxGePoint3d> pointsOf(std::initializer_list<VxGePoint3d> list)
{
  VxArray<VxGePoint3d> points;
  for (const VxGePoint3d& point : list)
    points.append(point);
  return points;
}

}   // namespace

TEST(Wires, KeepTheOrderOfTheirPoints)
{
  struct Case
  {
    const char* name;
    VxArray<VxGePoint3d> points;
    // An open wire has one vertex more than it has edges, a closed one has equally many. Repeated
    // neighbouring points count once: the five doubled points leave three, thus two edges.
    size_t edges, vertices;
  };
  const Case cases[] = {
    {"open", pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}), 2, 3},
    {"closed", pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 0}}), 3, 3},
    {"doubled points", pointsOf({{0, 0, 0}, {0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 5}}), 2, 3},
  };
  for (const Case& c : cases)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr wire = own(Create::wireFromPoints(c.points));
    ASSERT_TRUE(wire);
    EXPECT_EQ(wire->wires.size(), 1u);
    EXPECT_EQ(wire->edges.size(), c.edges);
    EXPECT_EQ(wire->vertices.size(), c.vertices);
    EXPECT_EQ(wire->wires[0]->first->edge, wire->edges[0]) << "the wire starts with the first points";
  }
  const double nan = std::numeric_limits<double>::quiet_NaN();
  EXPECT_FALSE(Create::wireFromPoints(pointsOf({})));
  // Equal points collapse into one, which leaves no edge to build a wire from.
  EXPECT_FALSE(Create::wireFromPoints(pointsOf({{1, 1, 1}, {1, 1, 1}})));
  EXPECT_FALSE(Create::wireFromPoints(pointsOf({{1, 1, 1}, {nan, 1, 1}})));
}

TEST(Wires, CurvesAreTurnedToFollowEachOther)
{
  // The line back runs from (0, 2) to (4, 2), while the arc before it ends at (4, 2), so it must
  // be reversed to close the slot. The other curves already follow each other.
  const VxGeLineSeg3d right({0, 0, 0}, {4, 0, 0}), back({0, 2, 0}, {4, 2, 0}), far({9, 9, 9}, {9, 9, 10});
  const VxGeCircArc3d arc({4, 1, 0}, {0, 0, 1}, {1, 0, 0}, 1, -M_PI_2, M_PI_2),
    left({0, 1, 0}, {0, 0, 1}, {1, 0, 0}, 1, M_PI_2, 3 * M_PI_2);
  const VxGeCurve3d* slot[] = {&right, &arc, &back, &left};
  const BodyPtr wire = own(Create::wireFromVxGeCurves(slot, 4));
  ASSERT_TRUE(wire);
  EXPECT_EQ(wire->edges.size(), 4u);
  EXPECT_EQ(wire->vertices.size(), 4u);

  const BodyPtr sheet = own(Create::sheetFromWire(wire.get()));
  ASSERT_TRUE(sheet);
  EXPECT_EQ(sheet->faces.size(), 1u);
  // The slot is a rectangle of 4 by 2 with a half circle of radius 1 at both ends: 8 + pi.
  EXPECT_NEAR(areaOf(shapeOf(*sheet)), 8 + M_PI, 1e-9);
  EXPECT_EQ(wire->edges.size(), 4u) << "the wire stays the caller's";

  const VxGeCurve3d* apart[] = {&right, &far};
  // The line far touches neither end of the other one, so no connected wire exists.
  EXPECT_FALSE(Create::wireFromVxGeCurves(apart, 2));
  EXPECT_FALSE(Create::wireFromVxGeCurve(VxGeLine3d(VxGePoint3d(0, 0, 0), VxGeVector3d(1, 0, 0))))
    << "a line without ends";
  const VxGeCurve3d* missing[] = {&right, nullptr};
  EXPECT_FALSE(Create::wireFromVxGeCurves(missing, 2));
}

TEST(Wires, AChainGivesAnEdgeForEachPiece)
{
  VxGePoint3dArray corners;
  for (const VxGePoint3d& corner : pointsOf({{0, 0, 0}, {3, 0, 0}, {3, 4, 0}, {0, 0, 0}}))
    corners.append(corner);
  const BodyPtr sheet = own(Create::sheetFromVxGeCurve(VxGeCompositeCurve3d(corners)));
  ASSERT_TRUE(sheet);
  EXPECT_EQ(sheet->edges.size(), 3u);
  // The corners form a right triangle with legs 3 and 4, whose area is 6. The single composite
  // curve has to be split at its corners to give three edges.
  EXPECT_NEAR(areaOf(shapeOf(*sheet)), 6, 1e-9);
}

TEST(Sheets, RefuseWhatBoundsNoPlanarArea)
{
  // This square is accepted. The first three outlines below vary it: one lacks its closing point,
  // one has a corner lifted out of the plane, and one visits two corners in swapped order.
  EXPECT_TRUE(own(Create::planarSheet(pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 0}}))));
  EXPECT_FALSE(Create::planarSheet(pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}}))) << "open";
  EXPECT_FALSE(Create::planarSheet(pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 2, 1}, {0, 2, 0}, {0, 0, 0}}))) << "bent";
  EXPECT_FALSE(Create::planarSheet(pointsOf({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}, {0, 0, 0}}))) << "crossing";
  EXPECT_FALSE(Create::planarSheet(pointsOf({{0, 0, 0}, {2, 0, 0}, {1, 0, 0}, {0, 0, 0}}))) << "on one line";
  EXPECT_FALSE(Create::sheetFromWire(nullptr));
}

TEST(Sheets, FaceTheWayTheirOutlineRuns)
{
  for (const double side : {1.0, -1.0})
  {
    const BodyPtr sheet = own(Create::sheetFromVxGeCurve(VxGeCircArc3d({5, 5, 5}, {0, 0, side}, 2)));
    ASSERT_TRUE(sheet);
    EXPECT_NEAR(areaOf(shapeOf(*sheet)), 4 * M_PI, 1e-9);
    // A circle runs counterclockwise seen from the tip of its normal. Turning that normal over
    // reverses the outline, and the face must turn with it while its area stays the same.
    EXPECT_NEAR(normalOf(sheet->faces[0]->shape).value().Z(), side, 1e-12);
  }
}

TEST(Wires, LooseEdges)
{
  ENTITY* half = Create::ellipse({1, 2, 3}, {0, 0, 1}, {4, 0, 0}, 0.5, 0, M_PI);
  ASSERT_TRUE(half);
  const TopoDS_Shape edge = shapeOf(half);
  // The half from 0 to pi runs from (5, 2, 3) over (1, 4, 3) to (-3, 2, 3), since the short radius
  // is 4 * 0.5 = 2. This gives the upper corner (5, 4, 3).
  EXPECT_LT(boxOf(edge).CornerMax().Distance(gp_Pnt(5, 4, 3)), 1e-5);
  // No BodyPtr owns the new edge, so the body around it has to be deleted here.
  deleteBody(bodyOf(half));
  EXPECT_FALSE(Create::ellipse({}, {0, 0, 0}, {4, 0, 0}, 0.5, 0, M_PI));
  // Both ends coincide, so the edge would have no length.
  EXPECT_FALSE(Create::edgeFromVxGeCurve(VxGeLineSeg3d({1, 1, 1}, {1, 1, 1})));
}
