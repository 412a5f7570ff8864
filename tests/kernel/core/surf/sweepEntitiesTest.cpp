// Tests for sweeps and lofts of bodies: ownership afterwards, names of the results, and that a failure changes nothing.
#include "../kernelTest.h"

#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "shape/shapes.h"
#include "tree/attribs.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>

#include <cmath>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Hands a raw body to a smart pointer that owns it from then on. Used as a temporary, as in
// own(solid), the pointer lasts only until the end of the statement.
BodyPtr own(BODY* body)
{
  return BodyPtr(asBody(body));
}

// The last of the five points repeats the first, which closes the outline. The shift acts along x
// only: rectangle(2, 3, 0, 1) runs from x = 1 to x = 3.
VxArray<VxGePoint3d> rectangle(double x, double y, double z = 0, double shift = 0)
{
  VxArray<VxGePoint3d> points;
  for (const auto& [px, py] : {std::pair(0., 0.), {x, 0.}, {x, y}, {0., y}, {0., 0.}})
    points.append({px + shift, py, z});
  return points;
}

// A missing origin is recorded as a failure but does not end the test, so the caller goes on with
// a default origin.
Origin originOf(const ENTITY& entity)
{
  Origin origin;
  EXPECT_TRUE(getOrigin(&entity, origin));
  return origin;
}

// Returns the edge of a flat sheet at this x as a section to which the loft must be tangent.
LoftSection borderAt(const Body& sheet, double x)
{
  LoftSection section;
  // An edge fits if its whole box lies at x, with a margin of 1e-3 for the tolerance of the box.
  // If several fit, the last one stays. If none fits, the section has no edges.
  for (Coedge* coedge : sheet.coedges)
    if (const gp_Pnt low = boxOf(coedge->edge->shape).CornerMin(), high = boxOf(coedge->edge->shape).CornerMax();
        std::abs(low.X() - x) < 1e-3 && std::abs(high.X() - x) < 1e-3)
    {
      section.edges = {coedge->edge};
      section.coedges = {coedge};
    }
  section.continuity = 1;
  section.bulge = 0.5;
  return section;
}

// Returns the normal of the face at the middle of one of its edges.
gp_Dir normalAt(const TopoDS_Face& face, const TopoDS_Edge& border)
{
  double first, last;
  // The midpoint is taken on the edge's curve in the parameter plane of the face, so no point has
  // to be projected onto the surface. The resulting normal follows the surface parameters and
  // ignores the orientation of the face, so its sign says nothing.
  const gp_Pnt2d at = BRep_Tool::CurveOnSurface(border, face, first, last)->Value((first + last) / 2);
  gp_Pnt point;
  gp_Vec u, v;
  BRepAdaptor_Surface(face).D1(at.X(), at.Y(), point, u, v);
  return gp_Dir(u.Crossed(v));
}

}   // namespace

TEST(SweepEntities, AnExtrusionConsumesItsProfileOnSuccessOnly)
{
  BODY* wire = Create::wireFromPoints(rectangle(2, 3));
  // Counted while the profile is alive. A failed call must leave this number as it is, and so must
  // a successful one, because the new solid takes the place of the profile.
  const size_t before = liveEntities();
  BODY* solid = nullptr;
  EXPECT_EQ(VxApp::extrudeEntity(wire, {}, {0, 0, 0}, true, solid), Velt::InvalidInput);
  // This direction lies in the plane of the outline. It is a valid vector, unlike the zero vector
  // above, so the failure comes from the kernel and not from the check of the input.
  EXPECT_EQ(VxApp::extrudeEntity(wire, {}, {1, 0, 0}, true, solid), Velt::KernelFailure);
  EXPECT_FALSE(solid);
  EXPECT_EQ(liveEntities(), before);
  ASSERT_EQ(VxApp::extrudeEntity(wire, {}, {0, 0, 4}, true, solid), Velt::Ok);
  EXPECT_EQ(liveEntities(), before) << "one came, one went";
  EXPECT_NEAR(volumeOf(shapeOf(*own(solid))), 24, 1e-9);
  EXPECT_EQ(VxApp::extrudeEntity(static_cast<ENTITY*>(nullptr), {}, {0, 0, 4}, true, solid), Velt::InvalidInput);
}

TEST(SweepEntities, SidesKnowTheProfileEdgesByTheirNumbers)
{
  BODY* wire = Create::wireFromPoints(rectangle(2, 3));
  for (Edge* edge : asBody(wire)->edges)
  {
    // The offset of 10 separates the attached number from the plain index of the edge. The origin
    // of a side can then show that its index was read from the attribute: 10 to 13 for the four
    // edges.
    VxApp::attachIntAttribToEntity(edge, profileEdgeIndexAttribName(), 10 + int(KelAccess::index(*edge)));
    setNamingIds(edge, {{7, KelAccess::index(*edge), 0}});
  }
  BODY* made = nullptr;
  ASSERT_EQ(VxApp::extrudeEntity(wire, {}, {0, 0, 4}, true, made), Velt::Ok);
  const BodyPtr solid = own(made);
  FACE* caps[2] = {};
  VxApp::getSweepBodyEndcapFaces(solid.get(), caps);
  ASSERT_TRUE(caps[0] && caps[1]);
  // The first cap lies at z = 0 and the second at z = 4. The margins of 0.1 allow for boxes that
  // are slightly larger than the faces.
  EXPECT_LT(boxOf(shapeOf(caps[0])).CornerMax().Z(), 0.1);
  EXPECT_GT(boxOf(shapeOf(caps[1])).CornerMin().Z(), 3.9);
  uint32_t next = 0;
  // The sides must come in the order of the profile edges, because next counts along with the
  // loop. The caps are skipped wherever they stand.
  for (const Face* face : solid->faces)
    if (face != caps[0] && face != caps[1])
    {
      const Origin origin = originOf(*face);
      EXPECT_EQ(origin.role, uint32_t(Role::side));
      EXPECT_EQ(origin.index, 10 + next);
      ASSERT_EQ(origin.from.size(), 1u);
      EXPECT_EQ(origin.from[0].a, next++);
    }
  EXPECT_EQ(next, 4u);

  BODY* box = nullptr;
  ASSERT_EQ(VxApp::box(2, 3, 4, box), Velt::Ok);
  // The array still holds the caps of the extrusion, so this also shows that the call overwrites
  // them with null.
  VxApp::getSweepBodyEndcapFaces(own(box).get(), caps);
  EXPECT_TRUE(!caps[0] && !caps[1]) << "nothing was swept";
}

TEST(SweepEntities, ASheetIsRevolvedInPlace)
{
  BODY* sheet = Create::planarSheet(rectangle(2, 3, 0, 1));
  BODY* const address = sheet;
  // Starts with the opposite of the expected answer, so that the call has to write it.
  bool crosses = true;
  ASSERT_EQ(VxApp::revolveSheet(sheet, {0, 0, 0}, {0, 1, 0}, 0, crosses), Velt::Ok);
  EXPECT_FALSE(crosses);
  EXPECT_EQ(sheet, address);
  const BodyPtr ring = own(sheet);
  // The sheet reaches from x = 1 to x = 3 and is 3 high, and the angle 0 stands for a whole turn:
  // pi * (9 - 1) * 3 = 24 pi.
  EXPECT_NEAR(volumeOf(shapeOf(*ring)), 24 * M_PI, 1e-6);

  // Shifted by -1, the sheet runs from x = -1 to x = 1, so the axis passes through it.
  BODY* across = Create::planarSheet(rectangle(2, 3, 0, -1));
  const BodyPtr kept = own(across);
  const std::string before = describe(*kept);
  EXPECT_NE(VxApp::revolveSheet(across, {0, 0, 0}, {0, 1, 0}, 0, crosses), Velt::Ok);
  EXPECT_TRUE(crosses);
  EXPECT_EQ(describe(*kept), before);
}

TEST(SweepEntities, TheSweeperLeavesFaceAndPathAlone)
{
  const BodyPtr sheet = own(Create::planarSheet(rectangle(2, 2)));
  Create::VxSweeper sweeper;
  sweeper.setDraftAngle(0.1);
  ASSERT_TRUE(sweeper.extrudePlanarFace(sheet->faces[0], 3));
  // Here a positive angle widens the body. Each side moves out by 3 * tan(0.1), so the upper edge
  // is about 2.602 long. With height 3, the frustum formula h / 3 * (a * a + b * b + a * b) gives
  // about 15.97.
  const double top = 2 + 6 * std::tan(0.1);
  const BodyPtr wider = own(sweeper.getSweptBody());
  EXPECT_NEAR(volumeOf(shapeOf(*wider)), 4 + top * top + 2 * top, 1e-6);
  EXPECT_FALSE(sweeper.getSweptBody()) << "it is the caller's now";
  // The sweeper is used again, and the volume of 40 below is that of a sweep without draft.
  sweeper.setDraftAngle(0);
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner : {VxGePoint3d(1, 1, 0), VxGePoint3d(1, 1, 5), VxGePoint3d(6, 1, 5)})
    corners.append(corner);
  // The path starts in the middle of the face, climbs 5 and then runs 5 along x. With the area of
  // 4, its length of 10 gives 40.
  const BodyPtr path = own(Create::wireFromPoints(corners));
  ASSERT_TRUE(sweeper.perpendicularSweep(sheet->faces[0], path.get(), 0));
  EXPECT_NEAR(volumeOf(shapeOf(*own(sweeper.getSweptBody()))), 40, 1e-6);
  EXPECT_FALSE(sweeper.extrudePlanarFace(sheet->edges[0], 3));
  EXPECT_EQ(sweeper.getLastError(), Velt::InvalidInput);
  EXPECT_EQ(sheet->faces.size(), 1u);
}

TEST(SweepEntities, LoftsOfBodiesAndOfBorders)
{
  const BodyPtr below = own(Create::wireFromPoints(rectangle(2, 2))),
                above = own(Create::wireFromPoints(rectangle(2, 2, 3)));
  LoftSection first, second;
  first.entity = below.get();
  second.entity = above.get();
  VxArray<LoftSection*> sections, none;
  sections.append(&first);
  LoftParams params;
  BODY* made = nullptr;
  EXPECT_EQ(VxApp::loftProfiles(made, sections, none, true, params), Velt::InvalidInput) << "one section";
  sections.append(&second);
  ASSERT_EQ(VxApp::loftProfiles(made, sections, none, true, params), Velt::Ok);
  const BodyPtr solid = own(made);
  EXPECT_NEAR(volumeOf(shapeOf(*solid)), 12, 1e-6);
  FACE *start = nullptr, *end = nullptr;
  EXPECT_TRUE(VxApp::getLoftBodyEndcapFaces(solid.get(), start, end));

  // A loft between the edges of two horizontal sheets must be tangent to both.
  const BodyPtr left = own(Create::planarSheet(rectangle(2, 2))),
                right = own(Create::planarSheet(rectangle(2, 2, 3, 6)));
  // The array holds pointers to these two variables, so new values here replace the sections of
  // the next loft.
  first = borderAt(*left, 2);
  second = borderAt(*right, 6);
  ASSERT_EQ(VxApp::loftProfiles(made, sections, none, false, params), Velt::Ok);
  const BodyPtr bridge = own(made);
  const TopoDS_Face& face = bridge->faces[0]->shape;
  // The straight way between the borders is hypot(4, 3) = 5 long and 2 wide, which gives 10. A
  // surface that leaves both sheets horizontally has to bend and is larger.
  EXPECT_GT(areaOf(face), 10) << "longer than the straight way";
  for (const Edge* edge : bridge->edges)
  {
    const Bnd_Box box = boxOf(edge->shape);
    // Edges without extent in x are the two borders shared with the sheets. Only there must the
    // normal be vertical, pointing up or down.
    if (box.CornerMax().X() - box.CornerMin().X() < 1e-3)
    {
      EXPECT_NEAR(std::abs(normalAt(face, edge->shape).Z()), 1, 1e-6);
    }
  }
}

TEST(SweepEntities, BlendsGridsAndPatches)
{
  const BodyPtr left = own(Create::planarSheet(rectangle(2, 2))),
                right = own(Create::planarSheet(rectangle(2, 2, 3, 6)));
  LoftSection first = borderAt(*left, 2), second = borderAt(*right, 6);
  first.continuity = second.continuity = 2;
  VxArray<LoftSection*> borders;
  borders.append(&first);
  BODY* made = nullptr;
  EXPECT_EQ(VxApp::blendSurface(made, borders, {}), Velt::InvalidInput);
  borders.append(&second);
  ASSERT_EQ(VxApp::blendSurface(made, borders, {}), Velt::Ok);
  EXPECT_GT(areaOf(shapeOf(*own(made))), 10);

  // Four edges of one sheet form a grid. The first of them is returned as the start.
  LoftSection sides[4];
  // Opposite edges belong together: 0 and 2 run along, 1 and 3 across. The arrays point into
  // sides, which therefore has to outlive the call.
  VxArray<LoftSection*> along, across;
  for (int i = 0; i < 4; ++i)
  {
    sides[i].edges = {left->edges[i]};
    (i % 2 ? across : along).append(&sides[i]);
  }
  COEDGE* start = nullptr;
  ASSERT_EQ(VxApp::networkLoft(made, along, across, start), Velt::Ok);
  const BodyPtr grid = own(made);
  EXPECT_NEAR(areaOf(shapeOf(*grid)), 4, 1e-6);
  ASSERT_TRUE(start);
  EXPECT_LT(boxOf(asCoedge(start)->edge->shape).CornerMin().Distance(boxOf(left->edges[0]->shape).CornerMin()), 1e-3);

  PatchGroup group;
  group.edges.assign(left->edges.begin(), left->edges.end());
  VxArray<PatchGroup*> groups, none;
  groups.append(&group);
  ASSERT_EQ(VxApp::patchSurface(made, groups, none), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*own(made))), 4, 1e-6);
  EXPECT_EQ(VxApp::patchSurface(made, none, none), Velt::InvalidInput);
  // The pointer still held the previous body, which is already gone, so a failed call has to reset
  // it.
  EXPECT_FALSE(made);
}
