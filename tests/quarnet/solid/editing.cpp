// Tests of editing solids by their faces and edges, in a drawing and with undo.
#include "../modelledSolids.h"

#include "body/bodyMeasures.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "kernel/gatewayTopology.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cmath>
#include <functional>

namespace {

using Editing = DrawnSolids;
using Edit = std::function<Velt::ErrorStatus(VxDb3dSolid&)>;

const VxGeVector3d up = VxGeVector3d::kZAxis, right = VxGeVector3d::kXAxis;
// Stands for the setbacks in calls of filletEdges that give radii alone.
const VxArray<double> none;

VxArray<double> numbers(std::initializer_list<double> list)
{
  VxArray<double> values;
  for (const double value : list)
    values.append(value);
  return values;
}

// Extrudes the top face along a line. The solid must be in a drawing, because the line is posted
// to the same one: a path without a database is refused, as RefusalsChangeNothing shows. The
// default start is the middle of the top face of a cube with side 10.
Velt::ErrorStatus alongLine(VxDb3dSolid& solid, const VxGePoint3d& end, const VxGePoint3d& start = {0, 0, 5})
{
  auto* const line = new VxDbLine(start, end);
  EXPECT_EQ(vxdbPostToDb(line, solid.database()), 0);
  const Velt::ErrorStatus status = solid.extrudeFacesAlongPath(facesTowards(solid, up), line);
  // The line is still open after posting and has to be closed here, once the solid has used it as
  // a path.
  line->close();
  return status;
}

// The line crosses the whole top face of a cube with side 10 at y = 1, so it divides this face in
// two and the cube then has 7 faces. The volume stays the same.
Velt::ErrorStatus imprintLine(VxDb3dSolid& solid)
{
  const VxDbLine line(VxGePoint3d(-5, 1, 5), VxGePoint3d(5, 1, 5));
  return solid.imprintEntity(&line);
}

// The middle of the upright edge at x = 5 and y = 5, by which edgesAt finds this edge of the cube.
const VxGePoint3d anEdge(5, 5, 0);

Velt::ErrorStatus fillet(VxDb3dSolid& solid, double radius)
{
  return solid.filletEdges(edgesAt(solid, &anEdge), numbers({radius}), none, none);
}

// The drill is 20 high and the cube only 10, so it sticks out at both ends and leaves no thin
// skin. The hole has a radius of 2 and takes away 40 * pi, about 125.7.
void drillHole(VxDb3dSolid& solid)
{
  VxDb3dSolid drill;
  EXPECT_EQ(drill.createFrustum(20, 2, 2, 2), 0);
  EXPECT_EQ(solid.booleanOper(VxDb::kBoolSubtract, &drill), 0);
}

// Widens a hole by twice the radius of the fillet at its mouth, so that its side also touches the fillet on the far side.
Velt::ErrorStatus widenSoftHole(VxDb3dSolid& solid)
{
  drillHole(solid);
  SubentIds mouth, wall;
  // At height 5 the wall of the hole meets the top face, so this point lies on the upper rim. The
  // wall is looked up only after the fillet, at half height, where the fillet does not reach.
  mouth.add(edgeThrough(solid, {2, 0, 5}));
  EXPECT_EQ(solid.filletEdges(mouth, numbers({0.5}), none, none), 0);
  wall.add(faceAt(solid, {2, 0, 0}));
  // The outside of the wall faces the axis of the hole, so a negative distance moves it away from
  // the axis, and the radius grows from 2 to 3. The fillet moves along and keeps its radius of
  // 0.5.
  return solid.offsetFaces(wall, -1);
}

}   // namespace

TEST_F(Editing, EveryEditOfACube)
{
  // Volumes and face counts follow from a cube of side 10 around the origin. For example, the
  // narrower extrusion shrinks the top from 10 to 8 over a height of 5, which adds 5 / 3 * (100 +
  // 80 + 64) = 406.667 and four slanted sides. The open shell inward leaves a hollow of 8 * 8 * 9
  // = 576, hence 424, with five faces inside and six outside. Outward it is 12 * 12 * 11 - 1000 =
  // 584.
  const struct
  {
    const char* what;
    Edit edit;
    double volume;
    int faces;
  } cases[] = {
    {"face drawn out", [](auto& s) { return s.extrudeFaces(facesTowards(s, up), 10, 0); }, 2000, 6},
    {"face drawn in", [](auto& s) { return s.extrudeFaces(facesTowards(s, up), -5, 0); }, 500, 6},
    {"face drawn out, narrower", [](auto& s) { return s.extrudeFaces(facesTowards(s, up), 5, std::atan(0.2)); },
     1406.6667, 10},
    {"two faces drawn out",
     [](auto& s) {
       // Each face moves out by itself and adds 100. The notch between the two is not filled,
       // which would give 1210, and its two sides make 8 faces out of 6.
       SubentIds faces = facesTowards(s, up);
       faces.add(facesTowards(s, right)[0]);
       return s.extrudeFaces(faces, 1, 0);
     },
     1200, 8},
    {"along a line out of it",
     [](auto& s) {
       // The path starts in the middle of the top face and is 5 long, so 500 is added.
       return alongLine(s, {0, 0, 10});
     },
     1500, 6},
    {"along a line into it",
     [](auto& s) {
       // The same start, but the path leads down into the cube, so the top sinks by 5 and half of
       // the cube remains.
       return alongLine(s, {0, 0, 0});
     },
     500, 6},
    {"along a line that ends at it",
     [](auto& s) {
       // The line runs down to the face from above. It still adds material, so the end that lies
       // at the face counts as the start of the path, whichever way the line was drawn.
       return alongLine(s, {0, 0, 5}, {0, 0, 10});
     },
     1500, 6},
    {"along a line beside it",
     [](auto& s) {
       // The line does not touch the face at all. Its direction and its length of 1 alone decide,
       // which adds 100.
       return alongLine(s, {50, 0, 8}, {50, 0, 7});
     },
     1100, 6},
    {"face offset", [](auto& s) { return s.offsetFaces(facesTowards(s, up), 2); }, 1200, 6},
    {"hole with a round mouth widened", widenSoftHole,
     1000 - 90 * pi - 2 * pi * (0.75 * (1 - pi / 4) + 0.125 * (5.0 / 6 - pi / 4)), 8},
    {"face moved", [](auto& s) { return s.transformFaces(facesTowards(s, up), VxGeMatrix3d::translation(up * 2)); },
     1200, 6},
    {"side tapered",
     [](auto& s) {
       // The right side turns about its lower edge and leans inwards by 0.1 * 10 = 1 at the top.
       // The wedge that is lost measures 10 * 1 / 2 * 10 = 50.
       return s.taperFaces(facesTowards(s, right), {0, 0, -5}, up, std::atan(0.1));
     },
     950, 6},
    {"shell inward, open", [](auto& s) { return s.shellBody(facesTowards(s, up), -1); }, 424, 11},
    {"shell outward, open", [](auto& s) { return s.shellBody(facesTowards(s, up), 1); }, 584, 11},
    {"shell inward, closed", [](auto& s) { return s.shellBody(VxArray<VxDbSubentId*>(), -1); }, 488, 12},
    {"body offset", [](auto& s) { return s.offsetBody(1); }, 1728, 6},
    {"line imprinted", imprintLine, 1000, 7},
    {"cleaned", [](auto& s) { return s.cleanBody(); }, 1000, 6},
    {"one edge rounded", [](auto& s) { return fillet(s, 1); }, 1000 - 10 * (1 - pi / 4), 7},
    {"all edges rounded", [](auto& s) { return s.filletEdges(edgesAt(s), numbers({1}), numbers({0}), none); }, 975.587,
     26},
    {"one edge cut off", [](auto& s) { return s.chamferEdges(edgesAt(s, &anEdge), facesTowards(s, right)[0], 1, 2); },
     990, 7},
  };
  VxDbDatabase drawing;
  drawing.header()->setCecolor(VxCmColor::fromIndex(1));   // the solid may become 1, but not its faces
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    // Each case gets a box of its own, posted before the undo group begins. Undo therefore takes
    // back the colour and the edit, but not the box.
    const VxDbObjectId id = postBox(drawing, 10, 10, 10);
    vxdbBeginUndoGroup(&drawing);
    {
      // The pointer lives in a block of its own, so that the solid is closed again before the undo
      // group ends and the undo runs.
      VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      EXPECT_EQ(solid->setColorIndex(5), 0);
      EXPECT_EQ(one.edit(*solid.object()), 0);
      EXPECT_TRUE(colorsShown(*solid.object()).count(5)) << "its faces keep their colour";
      const SolidShape shape = shapeOf(*solid.object());
      EXPECT_NEAR(shape.volume, one.volume, 1e-3);
      EXPECT_EQ(shape.faces, one.faces);
      EXPECT_TRUE(vxdbIsValidModel(solid.object()));
    }
    vxdbEndUndoGroup(&drawing);
    EXPECT_EQ(vxdbUndo(&drawing), 0);
    // The volume is read through the id, from the solid as it stands in the drawing after the
    // undo.
    EXPECT_NEAR(volumeAt(id), 1000, 1e-6);
  }
}

// Half an ellipsoid is offset inwards. The expected volume is that of its offset outline, in slices perpendicular to the axis.
TEST_F(Editing, ABodyWithAPoleShrinks)
{
  // A quarter of an ellipse in the plane of x and y, from (15, 0) to (0, 10). The ratio of 2 / 3
  // gives the shorter half axis of 10.
  VxDbEllipse outline({}, up, {15, 0, 0}, 2 / 3.0, 0, pi / 2);
  VxDbRevolveOptions options;
  // The quarter is an open curve. It becomes a closed profile only together with the axis, which
  // here is the y axis.
  options.setCloseToAxis(true);
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createRevolvedSolid(&outline, {}, {0, 1, 0}, 2 * pi, 0, options), 0);
  EXPECT_EQ(solid.offsetBody(-1), 0);
  // The flat base moves inwards from height 0 to 1, so the slices begin there.
  double volume = 0, lastHeight = 1;
  constexpr int kSteps = 100000;
  for (int i = 1; i <= kSteps; ++i)
  {
    // The vector (10 cos t, 15 sin t) is perpendicular to the ellipse at the point (15 cos t, 10
    // sin t). Its length is needed to move the point by exactly 1.
    const double t = pi / 2 * i / kSteps, size = std::hypot(10 * std::cos(t), 15 * std::sin(t));
    // Near the base the moved points lie below height 1. The limit turns their slices into slices
    // of no thickness. At t = 0 the moved point is (14, 0) and counts as height 1, at the pole the
    // height is 10 - 1 = 9.
    const double radius = (15 - 10 / size) * std::cos(t), height = std::max(1.0, (10 - 15 / size) * std::sin(t));
    volume += pi * radius * radius * (height - lastHeight);
    lastHeight = height;
  }
  EXPECT_NEAR(volumeOf(solid), volume, 0.1);
  EXPECT_TRUE(vxdbIsValidModel(&solid));
}

// A closed spline through points has a slight corner where it begins. The side over it is one face, which meets itself there.
TEST_F(Editing, SidesThatCloseInACorner)
{
  constexpr double kHeight = 10, kThickness = 0.5;
  for (const int count : {12, 24})   // corners of 22 and 5 degrees
  {
    VxGePoint3dArray points;
    // The remainder makes the last point the same as the first to the last bit. An angle of 2 * pi
    // would give a slightly different sine, and the outline would not quite close.
    for (int i = 0; i <= count; ++i)
      points.append({10 * std::cos(2 * pi * (i % count) / count), 9 * std::sin(2 * pi * (i % count) / count), 0});
    VxDbSpline outline(points);
    double first = 0, last = 0, surface = 0;
    VxGeVector3d leaving, arriving;
    ASSERT_EQ(outline.getStartParam(first), 0);
    ASSERT_EQ(outline.getEndParam(last), 0);
    ASSERT_EQ(outline.getFirstDeriv(first, leaving), 0);
    ASSERT_EQ(outline.getFirstDeriv(last, arriving), 0);
    VxDb3dSolid solid;
    VxDbSweepOptions options;
    // Builds the solid anew from the outline. The cases call it too, as each edit changes the
    // solid in place.
    const auto make = [&] { return solid.createExtrudedSolid(&outline, up * kHeight, options); };
    ASSERT_EQ(make(), 0);
    ASSERT_EQ(solid.getArea(surface), 0);
    // Both measures come from the solid itself: the outline's area is the volume by height, and
    // its length is what remains of the surface without the two caps, by height. The corner is the
    // angle between the directions in which the spline arrives and leaves.
    const double area = volumeOf(solid) / kHeight, girth = (surface - 2 * area) / kHeight,
                 corner = arriving.angleTo(leaving);
    // A smooth convex outline that moves out by d gains its length times d, plus pi * d * d. At
    // the corner the sides are prolonged until they meet, so the sector of corner / 2 gives way to
    // a kite of tan(corner / 2). Negative distances work as well, since only the middle term
    // changes its sign.
    const auto areaAt = [&](double distance) {
      return area + girth * distance + (pi - corner / 2 + std::tan(corner / 2)) * distance * distance;
    };
    // Returns the volume that a fillet removes along a rim of this length.
    const auto rounding = [](double radius, double length) {
      // The first term is the section of the removed sliver times the length of the rim. The
      // sliver's centre lies inside the rim and travels a shorter way round, which the second term
      // takes off. For radius 1 and length 60 this is 12.876 - 0.301 = 12.575.
      return radius * radius * ((1 - pi / 4) * length - 2 * pi * radius * (5 / 6.0 - pi / 4));
    };
    const auto offset = [](double distance) { return [=](VxDb3dSolid& body) { return body.offsetBody(distance); }; };
    // The shell is open at the bottom, so the height changes by one thickness only, not by two as
    // for an offset of the whole body.
    const auto shell = [](double thickness) {
      return [=](VxDb3dSolid& body) { return body.shellBody(facesTowards(body, -up), thickness); };
    };
    const auto widen = [](VxDb3dSolid& body) {
      SubentIds sides;
      // The outline passes through (0, 9) and (0, -9) for both counts, for example at i = 3 and i
      // = 9 of 12. Both points are therefore on the side at half height.
      for (const double y : {9, -9})
        sides.add(faceAt(body, {0, y, kHeight / 2}));
      return body.offsetFaces(sides, 2 * kThickness);
    };
    const auto round = [](VxDb3dSolid& body) {
      SubentIds rim;
      // The spline begins at (10, 0), so this point of the upper rim is right at the corner.
      rim.add(edgeThrough(body, {10, 0, kHeight}));
      return body.filletEdges(rim, numbers({2 * kThickness}), none, none);
    };
    // Makes an edit that rounds the rim first. If this fails, its status is returned and the
    // second edit is not tried. The lambda captures by value, as it is called after roundAnd has
    // returned.
    const auto roundAnd = [&](const Edit& edit) {
      return [=](VxDb3dSolid& body) {
        const Velt::ErrorStatus status = round(body);
        return status ? status : edit(body);
      };
    };
    // Where the rim is already round, the expected volume follows the fillet. Widening by 1 keeps
    // its radius of 1 but lengthens the rim by 2 * pi. A shell of 0.5 inwards has an inner fillet
    // of radius 1 - 0.5, on a rim that is shorter by pi.
    const struct
    {
      Edit edit;
      double volume;
    } cases[] = {
      {offset(kThickness), areaAt(kThickness) * (kHeight + 2 * kThickness)},
      {offset(-kThickness), areaAt(-kThickness) * (kHeight - 2 * kThickness)},
      {shell(kThickness), areaAt(kThickness) * (kHeight + kThickness) - area * kHeight},
      {shell(-kThickness), area * kHeight - areaAt(-kThickness) * (kHeight - kThickness)},
      {widen, areaAt(2 * kThickness) * kHeight},
      {roundAnd(widen), areaAt(2 * kThickness) * kHeight - rounding(2 * kThickness, girth + 4 * pi * kThickness)},
      {roundAnd(shell(-kThickness)), area * kHeight - rounding(2 * kThickness, girth) -
                                       areaAt(-kThickness) * (kHeight - kThickness) +
                                       rounding(kThickness, girth - 2 * pi * kThickness)}};
    for (const auto& one : cases)
    {
      SCOPED_TRACE(testing::Message() << count << " points, case " << &one - cases);
      ASSERT_EQ(make(), 0);
      ASSERT_EQ(one.edit(solid), 0);
      EXPECT_NEAR(volumeOf(solid), one.volume, 0.1);
    }
  }
}

// The fillet between the pipes is tangent to both. It is a spline surface, so its offset is only approximate.
TEST_F(Editing, ARoundedBranchOfAPipeShrinks)
{
  VxDb3dSolid pipe, branch;
  ASSERT_EQ(pipe.createFrustum(200, 30, 30, 30), 0);
  ASSERT_EQ(branch.createFrustum(100, 20, 20, 20), 0);
  // The right-hand matrix acts first: it lifts the branch by half its height so that it starts at
  // the origin, on the axis of the pipe. Only then is it tilted about that point.
  ASSERT_EQ(
    branch.transformBy(VxGeMatrix3d::rotation(1.1, VxGeVector3d::kXAxis) * VxGeMatrix3d::translation({0, 0, 50})), 0);
  ASSERT_EQ(pipe.booleanOper(VxDb::kBoolUnite, &branch), 0);
  SubentIds crossing;
  for (const auto& edge : VxModeler::Topo::VxKelBody(pipe.getLockedKELBody()).getEdges())
    if (const auto faces = edge.getFaces(); !faces[0].isPlanar() && !faces.back().isPlanar())
      crossing.add(pipe.internalSubentId(edge.entity()));
  // Pairs with getLockedKELBody above. The ids have been collected by then, and the edits that
  // follow need the body unlocked.
  pipe.unlockKELBody();
  ASSERT_EQ(pipe.filletEdges(crossing, listOf({5.}), VxArray<double>(), VxArray<double>()), 0);

  const double volume = volumeOf(pipe);
  double before = 0, after = 0;
  ASSERT_EQ(pipe.getArea(before), 0);
  ASSERT_EQ(pipe.offsetBody(-1), 0);
  ASSERT_EQ(pipe.getArea(after), 0);
  // A wall that moves by 1 sweeps roughly the mean of its areas before and after, times 1.
  EXPECT_NEAR(volume - volumeOf(pipe), (before + after) / 2, 20);   // the rims account for a small difference
}

// The two rims are mirror images of each other, but for one of them the engine first makes an infinite face.
TEST_F(Editing, BothRimsOfAClampingHoleAreRounded)
{
  VxDb3dSolid hub, slot, hole;
  ASSERT_EQ(hub.createFrustum(20, 14, 14, 14), 0);
  ASSERT_EQ(slot.createBox(20, 2, 40), 0);
  // The slot now reaches from x = -20 to 0, so it opens one side of the hub and ends at its axis.
  ASSERT_EQ(slot.transformBy(VxGeMatrix3d::translation({-10, 0, 0})), 0);
  ASSERT_EQ(hole.createFrustum(60, 2.1, 2.1, 2.1), 0);
  VxGeMatrix3d across;
  // The hole's own axis is turned to the y direction, across the slot. Its centre is at x = -11,
  // so with its radius of 2.1 it stays within the hub's radius of 14 and breaks through the curved
  // wall on both sides.
  across.setCoordSystem({-11, 0, 4}, -right, up, VxGeVector3d::kYAxis);
  ASSERT_EQ(hole.transformBy(across), 0);
  ASSERT_EQ(hub.booleanOper(VxDb::kBoolSubtract, &slot), 0);
  ASSERT_EQ(hub.booleanOper(VxDb::kBoolSubtract, &hole), 0);
  std::vector<double> taken;
  for (const auto& edge : VxModeler::Topo::VxKelBody(hub.getLockedKELBody()).getEdges())
    if (const auto faces = edge.getFaces(); !faces[0].isPlanar() && !faces.back().isPlanar())
    {
      // Each rim is rounded on a fresh copy, so the two losses do not influence each other. The id
      // is taken from the hub but used on the copy, which relies on a clone numbering its edges in
      // the same way.
      const SolidPtr rounded(static_cast<VxDb3dSolid*>(hub.clone()));
      SubentIds rim;
      rim.add(hub.internalSubentId(edge.entity()));
      EXPECT_EQ(rounded->filletEdges(rim, numbers({0.3}), none, none), 0);
      taken.push_back(volumeOf(hub) - volumeOf(*rounded));
    }
  hub.unlockKELBody();
  ASSERT_EQ(taken.size(), 2u);
  // Without this, two fillets that took nothing away would pass the comparison below.
  EXPECT_GT(taken[0], 0);
  EXPECT_NEAR(taken[0], taken[1], 1e-3);
}

// The arm of the lever is tangent to its bosses, so the fillets of its upper edges end there. The engine gives such vertices large
// tolerances, which they must keep.
TEST_F(Editing, TheRimsOfACastLeverAreRounded)
{
  // The line that touches two circles of radius 25 and 8, with centres 80 apart, leans by an angle
  // of sine 17 / 80 = 0.2125. Its perpendicular (sine, cosine) leads from each centre to the point
  // of contact: about (5.31, 24.43) on the hub and (81.7, 7.82) on the eye.
  const double sine = (25. - 8) / 80, cosine = std::sqrt(1 - sine * sine);
  const VxGePoint3d atHub(25 * sine, 25 * cosine, 0), atEye(80 + 8 * sine, 8 * cosine, 0);
  VxDbPolyline outline;
  outline.addVertexAt(0, {atHub.x, -atHub.y});
  outline.addVertexAt(1, {atEye.x, -atEye.y});
  outline.addVertexAt(2, {atEye.x, atEye.y});
  outline.addVertexAt(3, {atHub.x, atHub.y});
  outline.setClosed(true);
  VxDb3dSolid lever;
  VxDbSweepOptions options;
  ASSERT_EQ(lever.createExtrudedSolid(&outline, {0, 0, 8}, options), 0);
  // Adds or subtracts a column between two heights. A frustum is created around the origin, so it
  // is raised to the mean of both: from -1 to 21 it is 22 high and moves up by 10. A failed
  // assertion in here leaves the lambda, not the test.
  const auto combineWith = [&](VxDb::BoolOperType operation, double x, double radius, double bottom, double top) {
    VxDb3dSolid column;
    ASSERT_EQ(column.createFrustum(top - bottom, radius, radius, radius), 0);
    ASSERT_EQ(column.transformBy(VxGeMatrix3d::translation({x, 0, (bottom + top) / 2})), 0);
    ASSERT_EQ(lever.booleanOper(operation, &column), 0);
  };
  combineWith(VxDb::kBoolUnite, 0, 25, 0, 20);
  combineWith(VxDb::kBoolUnite, 80, 8, 0, 14);
  // Both drills begin 1 below the part and end 1 above it, so that no faces coincide.
  combineWith(VxDb::kBoolSubtract, 0, 15, -1, 21);
  combineWith(VxDb::kBoolSubtract, 80, 4, -1, 15);
  const VxGePoint3d middle = atHub + (atEye - atHub) / 2;
  // The rounds build on one another: the second one works on a lever whose bosses already have
  // round feet. The points for the feet lie on the x axis, where the bosses rise from the arm at
  // height 8: 25 from the hub's centre, and 80 - 8 = 72.
  const struct
  {
    const char* what;
    std::vector<VxGePoint3d> edges;
    double radius;
  } rounds[] = {{"feet of the bosses", {{25, 0, 8}, {72, 0, 8}}, 3},
                {"upper edges", {{middle.x, middle.y, 8}, {middle.x, -middle.y, 8}}, 1},
                {"lower rim", {middle}, 1}};
  for (const auto& round : rounds)
  {
    SubentIds edges;
    for (const VxGePoint3d& point : round.edges)
      edges.add(edgeThrough(lever, point));
    ASSERT_EQ(lever.filletEdges(edges, numbers({round.radius}), none, none), 0) << round.what;
    EXPECT_TRUE(vxdbIsValidModel(&lever)) << round.what;
  }
}

// The foot of the boss crosses the seam of the ball.
TEST_F(Editing, ABossOnABallIsTapered)
{
  VxDb3dSolid ball, boss;
  ASSERT_EQ(ball.createSphere(20), 0);
  ASSERT_EQ(boss.createFrustum(20, 5, 5, 5), 0);
  // The boss stands from 10 to 30 on the z axis after this step, and the rotation then lays it
  // along the x axis. In the other order it would move out of the middle.
  ASSERT_EQ(boss.transformBy(VxGeMatrix3d::translation(up * 20)), 0);
  ASSERT_EQ(boss.transformBy(VxGeMatrix3d::rotation(pi / 2, {0, 1, 0}, {})), 0);
  ASSERT_EQ(ball.booleanOper(VxDb::kBoolUnite, &boss), 0);
  const SubentIds round = curvedFaces(ball);
  ASSERT_EQ(round.count(), 2);
  SubentIds side;   // the ball itself is not tapered
  // Takes the second of the two curved faces, so the test relies on the ball coming first.
  side.add(round[1]);
  const double lean = pi / 18, slope = std::tan(lean);
  // The boss has a radius of 5 at its end, and becomes wider towards the ball.
  EXPECT_EQ(ball.taperFaces(side, {30, 0, 0}, right, lean), 0);
  // Prolonged to the centre of the ball, the boss would have the radius 5 + 30 * slope = 10.29. At
  // a distance x it is wide - slope * x.
  const double wide = 5 + 30 * slope, steep = 1 + slope * slope;
  // Here the cone meets the ball, x * x + (wide - slope * x)^2 = 400. The larger root is the one
  // on the side of the boss, about 18.74, where the boss has a radius of 6.99.
  const double foot = (wide * slope + std::sqrt(wide * wide * slope * slope - steep * (wide * wide - 400))) / steep;
  const double radius = wide - foot * slope, cap = 20 - foot;
  // The whole ball, less the cap of height 20 - foot that the boss replaces, plus the cone from
  // the foot to x = 30.
  EXPECT_NEAR(
    volumeOf(ball),
    pi * (4 / 3.0 * 8000 - cap * cap * (60 - cap) / 3 + (30 - foot) * (25 + 5 * radius + radius * radius) / 3), 1e-3);
}

// The sides of the loft are vertical only at the top, and curve outwards below.
TEST_F(Editing, TheTopOfALoftGoesDownBetweenItsSides)
{
  // A square with quarter circles for corners, drawn at a given height. The bulge of an arc is the
  // tangent of a quarter of its angle, so 90 degrees give tan(pi / 8). It belongs to the vertex
  // where the arc begins, hence every second one.
  const auto roundedSquare = [](double size, double height) {
    auto line = std::make_unique<VxDbPolyline>();
    const double far = size / 2, near = 0.7 * far, eighth = std::tan(pi / 8);
    for (const VxGePoint3d& corner : {VxGePoint3d{-near, -far, 0},
                                      {near, -far, eighth},
                                      {far, -near, 0},
                                      {far, near, eighth},
                                      {near, far, 0},
                                      {-near, far, eighth},
                                      {-far, near, 0},
                                      {-far, -near, eighth}})
      line->addVertexAt(line->numVerts(), {corner.x, corner.y}, corner.z);   // z is the bulge
    line->setClosed(true);
    line->setElevation(height);
    return line;
  };
  const auto foot = roundedSquare(10, 0), head = roundedSquare(7, 8);
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity>(*foot, *head), guides;
  VxDbLoftOptions options;
  options.setNormal(VxDbLoftOptions::kLastNormal);
  VxDb3dSolid solid, hollow;
  ASSERT_EQ(solid.createLoftedSolid(sections, guides, nullptr, options), 0);
  // Measures the part of a solid below a height. The solid is copied first, as slicing changes it.
  // The normal of the plane points down, and the half on that side is kept.
  const auto below = [](const VxDb3dSolid& whole, double height) {
    VxDb3dSolid cut, *other = nullptr;
    EXPECT_EQ(cut.copyFrom(&whole), 0);
    EXPECT_EQ(cut.getSlice(VxGePlane({0, 0, height}, -VxGeVector3d::kZAxis), false, other), 0);
    return volumeOf(cut);
  };
  // The floor of a hollow loft is raised in the same way. The loft is then solid below the new floor.
  ASSERT_EQ(hollow.copyFrom(&solid), 0);
  ASSERT_EQ(hollow.shellBody(facesTowards(hollow, VxGeVector3d::kZAxis), -0.5), 0);
  SubentIds floor;
  // The shell is 0.5 thick, so its floor is at 0.5, and moving it by 2 brings it to 2.5.
  floor.add(faceAt(hollow, {0, 0, 0.5}));
  ASSERT_EQ(hollow.offsetFaces(floor, 2), 0);
  EXPECT_NEAR(below(hollow, 2.5), below(solid, 2.5), 1e-3);

  // Has to be measured before the edit. The top goes from 8 down to 6, so what remains must be the
  // part that was below 6 all along.
  const double expected = below(solid, 6);
  ASSERT_EQ(solid.offsetFaces(facesTowards(solid, VxGeVector3d::kZAxis), -2), 0);
  EXPECT_NEAR(volumeOf(solid), expected, 1e-3);
  // Four flat sides, four round corners, the top and the bottom.
  EXPECT_EQ(shapeOf(solid).faces, 10);
}

// The fillet along the slanted edge narrows to a point where this edge meets the circle.
TEST_F(Editing, TheFootOfARoundedHoodIsPulled)
{
  const double x = 6, y = 10. / 3;
  VxDbPolyline foot;
  for (const VxGePoint2d& corner : {VxGePoint2d(-x, -y), {x, -y}, {x, y}, {-x, y}})
    foot.addVertexAt(foot.numVerts(), corner);
  foot.setClosed(true);
  VxDbCircle head({0, 0, 3}, up, 2.5);
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity>(foot, head), guides;
  VxDbLoftOptions options;
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createLoftedSolid(sections, guides, nullptr, options), 0);
  SubentIds slope;
  slope.add(VxDbSubentId(VxDb::kEdgeSubentType, 3));
  ASSERT_EQ(solid.filletEdges(slope, numbers({0.5}), none, none), 0);
  const double before = volumeOf(solid);
  ASSERT_EQ(solid.extrudeFaces(facesTowards(solid, -up), 0.1, 0), 0);
  // The foot is a rectangle of 12 by 20 / 3 with an area of 80, so pulling it by 0.1 adds about 8.
  EXPECT_NEAR(volumeOf(solid), before + 0.1 * 4 * x * y, 1e-2);
}

TEST_F(Editing, ARodGoesThroughARoundedConeBesideItsTip)
{
  VxDb3dSolid solid, rod;
  ASSERT_EQ(solid.createFrustum(3.5, 17. / 3, 17. / 3, 0), 0);
  SubentIds foot;
  foot.add(VxDbSubentId(VxDb::kEdgeSubentType, 1));
  ASSERT_EQ(solid.filletEdges(foot, numbers({0.3}), none, none), 0);
  // The negative distance pushes the foot of the cone inwards a little.
  ASSERT_EQ(solid.extrudeFaces(facesTowards(solid, -up), -0.07 / 3, 0), 0);
  ASSERT_EQ(rod.createFrustum(40, 1, 1, 1), 0);
  // The rod has a radius of 1 and its axis is now 1 away from that of the cone, so the rod's
  // surface runs exactly through the tip.
  rod.transformBy(VxGeMatrix3d::translation({0, 1, 0}));
  ASSERT_EQ(solid.booleanOper(VxDb::kBoolUnite, &rod), 0);
  EXPECT_NEAR(volumeOf(solid), 226.616, 1e-2);
}

// The offset of a spline surface may have no points beyond its bounds, where the search for intersecting faces also looks.
TEST_F(Editing, TheFootOfAHollowLoftMovesOut)
{
  VxDbCircle foot({}, VxGeVector3d::kZAxis, 7);
  VxDbEllipse head({0, 0, 10}, VxGeVector3d::kZAxis, {5, 0, 0}, 0.5);
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity>(foot, head), guides;
  VxDbLoftOptions options;
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createLoftedSolid(sections, guides, nullptr, options), 0);
  ASSERT_EQ(solid.shellBody(VxArray<VxDbSubentId*>(), -1), 0);
  const double before = volumeOf(solid);
  SubentIds lowest;
  // The origin is on the outer bottom. The bottom of the hollow lies 1 above it and is not moved.
  lowest.add(faceAt(solid, {}));
  ASSERT_EQ(solid.offsetFaces(lowest, 2), 0);
  // The loft becomes wider towards its foot, and its sides go on in this way. The added part is
  // thus larger than a cylinder of radius 7 and height 2.
  EXPECT_GT(volumeOf(solid), before + 2 * 49 * pi);
}

// The offset faces of this loft run through themselves, and the engine would measure one of their edges forever.
TEST_F(Editing, AWallThatDoesNotFitARoundedLoftIsRefused)
{
  // A closed, slightly egg-shaped spline, as the last factor makes it higher at one end than at
  // the other. The remainder repeats the first point exactly at i = 16.
  const auto ring = [](double size, double height) {
    VxGePoint3dArray points;
    for (int i = 0; i <= 16; ++i)
    {
      const double angle = i % 16 * pi / 8;
      points.append({55 * size * std::cos(angle), 32 * size * std::sin(angle) * (1 + 0.1 * std::cos(angle)), height});
    }
    return VxDbSpline(points);
  };
  VxDbSpline foot = ring(1, 0), head = ring(0.9, 30);
  VxArray<VxDbEntity*> sections = listOf<VxDbEntity>(foot, head), guides;
  VxDbLoftOptions options;
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createLoftedSolid(sections, guides, nullptr, options), 0);
  // The upper ring is 0.9 * 55 = 49.5 long on each side of the centre, so this point is on the rim
  // of the top.
  const VxGePoint3d top(-49.5, 0, 30);
  ASSERT_EQ(solid.filletEdges(edgesAt(solid, &top), numbers({3}), none, none), 0);
  const double before = volumeOf(solid);
  EXPECT_NE(solid.shellBody(facesTowards(solid, -up), -2.5), 0);
  // Compared exactly, without a tolerance, since a refused edit must leave the very same body.
  EXPECT_EQ(volumeOf(solid), before);
}

// The flat faces of a swept bar are divided where its path turns, and those of an extruded bar by an imprinted line. Fillets along
// their rims must be the same as without these edges, and the imprinted line stays.
TEST_F(Editing, TheRimOfABarIsRoundedWhereItTurns)
{
  const auto lineOf = [](std::initializer_list<VxGePoint2d> corners, bool isClosed) {
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint2d& corner : corners)
      line->addVertexAt(line->numVerts(), corner);
    line->setClosed(isClosed);
    return line;
  };
  VxDbSweepOptions options;
  VxDb3dSolid drawnOut, divided, swept;
  // The bar is 20 wide and follows the path below, with 10 on each side of it. Therefore the
  // extruded and the swept bar have the same shape and differ only in how their flat faces are
  // divided.
  const auto outline = lineOf({{0, -10}, {90, -10}, {90, 50}, {140, 50}, {140, 70}, {70, 70}, {70, 10}, {0, 10}}, true);
  ASSERT_EQ(drawnOut.createExtrudedSolid(outline.get(), up * 12, options), 0);
  ASSERT_EQ(divided.createExtrudedSolid(outline.get(), up * 12, options), 0);
  // Runs diagonally across the top at the first turn, from the inner corner to the outer one.
  const VxDbLine line({70, 10, 12}, {90, -10, 12});
  ASSERT_EQ(divided.imprintEntity(&line), 0);
  const auto path = lineOf({{0, 0}, {80, 0}, {80, 60}, {140, 60}}, false),
             section = lineOf({{-10, 0}, {10, 0}, {10, 12}, {-10, 12}}, true);
  // The rotation about x acts first and sets the section upright, the one about z then turns it
  // across the path, which sets out along x.
  section->transformBy(VxGeMatrix3d::rotation(pi / 2, up) * VxGeMatrix3d::rotation(pi / 2, right));
  ASSERT_EQ(swept.createSweptSolid(section.get(), path.get(), options), 0);
  ASSERT_NEAR(volumeOf(swept), volumeOf(drawnOut), 1e-6);

  // If the corners are round, the blend of a single edge continues along the whole rim.
  double filleted[2], chamfered[2];
  // The pointer selects the array to fill, and isSwept serves as its index: 0 for the extruded bar
  // and 1 for the swept one.
  for (const bool isSwept : {false, true})
    for (double* const volumes : {filleted, chamfered})
    {
      VxDb3dSolid solid;
      ASSERT_EQ(solid.setKELBody((isSwept ? swept : drawnOut).KELBodyCopy()), 0);
      SubentIds upright, side;
      for (const auto& edge : VxModeler::Topo::VxKelBody(solid.getLockedKELBody()).getEdges())
        if (edge.getStartPoint().distanceTo(edge.getEndPoint()) < 12.5)   // the others are longer than the bar is high
          upright.add(solid.internalSubentId(edge.entity()));
      solid.unlockKELBody();
      ASSERT_EQ(solid.filletEdges(upright, numbers({1}), none, none), 0);
      side.add(edgeThrough(solid, {40, -10, 12}));
      if (volumes == filleted)
        ASSERT_EQ(solid.filletEdges(side, numbers({2}), none, none), 0);
      else
        ASSERT_EQ(solid.chamferEdges(side, faceAt(solid, {40, 0, 12}), 2, 1), 0);
      volumes[isSwept] = volumeOf(solid);
    }
  EXPECT_NEAR(filleted[true], filleted[false], 1e-3);
  EXPECT_NEAR(chamfered[true], chamfered[false], 1e-3);

  // A turn also divides the colours beside it.
  VxDb3dSolid coloured;
  // The first point is on top of the stretch between the two turns, the second on the last
  // stretch.
  const VxGePoint3d red(80, 30, 12), plain(120, 60, 12);
  ASSERT_EQ(coloured.setKELBody(swept.KELBodyCopy()), 0);
  ASSERT_EQ(coloured.setSubentColor(faceAt(coloured, red), VxCmColor::fromIndex(1)), 0);

  for (VxDb3dSolid* const solid : {&drawnOut, &divided, &swept, &coloured})
  {
    const auto isOnTop = [](const auto& face) {
      VxGeVector3d normal;
      return face.isPlanar(nullptr, &normal) && normal.isEqualTo(up);
    };
    SubentIds rim;
    for (const auto& edge : VxModeler::Topo::VxKelBody(solid->getLockedKELBody()).getEdges())
      if (const auto faces = edge.getFaces(); isOnTop(faces[0]) != isOnTop(faces[1]))
        rim.add(solid->internalSubentId(edge.entity()));
    solid->unlockKELBody();
    EXPECT_EQ(rim.count(), 8);
    ASSERT_EQ(solid->filletEdges(rim, numbers({2}), none, none), 0);
    // The extruded bar comes first in the list, so it already has its fillets when the others are
    // compared with it.
    EXPECT_NEAR(volumeOf(*solid), volumeOf(drawnOut), 1e-3);
  }
  // The imprinted line still divides the top in two.
  EXPECT_EQ(shapeOf(divided).faces, shapeOf(drawnOut).faces + 1);
  for (const VxGePoint3d& place : {red, plain})
  {
    VxCmColor color;
    coloured.getSubentColor(faceAt(coloured, place), color);
    // Holds for both places: the red one must still be red, and the plain one must not have become
    // so. Faces of different colours may therefore not be joined across a turn.
    EXPECT_EQ(color.colorIndex() == 1, place == red);
  }
}

// The flange also moves by less than the width of the bend. The swept strip has end faces that are divided beside the bend.
TEST_F(Editing, AFlangeMovesWithItsBend)
{
  const double width = 20, eighth = std::tan(pi / 8);
  const auto lineOf = [](std::initializer_list<VxGePoint3d> corners) {
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint3d& corner : corners)
      line->addVertexAt(line->numVerts(), {corner.x, corner.y}, corner.z);   // z is the bulge
    return line;
  };
  VxDbSweepOptions options;
  VxDb3dSolid drawnOut, swept;
  // The strip is 2 thick and bends around the point (5, 5), with a radius of 5 outside and 3
  // inside. The inner arc is run through backwards, so its bulge is negative.
  const auto outline =
    lineOf({{0, 40, 0}, {0, 5, eighth}, {5, 0, 0}, {40, 0, 0}, {40, 2, 0}, {5, 2, -eighth}, {2, 5, 0}, {2, 40, 0}});
  outline->setClosed(true);
  ASSERT_EQ(drawnOut.createExtrudedSolid(outline.get(), up * width, options), 0);
  const auto path = lineOf({{0, 40, 0}, {0, 5, eighth}, {5, 0, 0}, {40, 0, 0}});
  const auto section = lineOf({{0, 0, 0}, {2, 0, 0}, {2, width, 0}, {0, width, 0}});
  section->setClosed(true);
  // The section is first set upright, so that its width points up, and then moved to where the
  // path begins.
  section->transformBy(VxGeMatrix3d::translation({0, 40, 0}) * VxGeMatrix3d::rotation(pi / 2, right));
  ASSERT_EQ(swept.createSweptSolid(section.get(), path.get(), options), 0);

  for (VxDb3dSolid* const solid : {&drawnOut, &swept})
  {
    SCOPED_TRACE(solid == &swept ? "swept" : "drawn out");
    // The two straight legs are 35 long and 2 thick, which makes 140. The bend adds a quarter ring
    // of pi * (25 - 9) / 4 = 4 * pi.
    double volume = (4 * 35 + 4 * pi) * width, place = 0;
    const int faces = shapeOf(*solid).faces;
    for (const double distance : {1., -3., 8.})
    {
      // Halfway round the bend, both coordinates differ from the centre by the radius times this
      // factor. The outer face is found at 5 - 3.54 = 1.46 and the inner one at 5 - 2.12 = 2.88.
      const double slope = std::sqrt(0.5);
      SubentIds flange;
      for (const VxGePoint3d& point : {VxGePoint3d(0, 20, 10),
                                       {2, 20, 10},
                                       {5 - 5 * slope, 5 - 5 * slope, 10},
                                       {5 - 3 * slope, 5 - 3 * slope, 10}})
        flange.add(faceAt(*solid, point + right * place));
      ASSERT_EQ(solid->transformFaces(flange, VxGeMatrix3d::translation(right * distance)), 0);
      place += distance;
      // A flange that moves to the right shortens the other leg, which is 2 thick, by the same
      // distance. The leg goes from 35 to 34, 37 and 29.
      volume -= 2 * width * distance;
      EXPECT_NEAR(volumeOf(*solid), volume, 1e-3);
      EXPECT_EQ(shapeOf(*solid).faces, faces);
    }
  }
}

TEST_F(Editing, PartsAreTakenAwayAgain)
{
  const struct
  {
    const char* what;
    std::function<void(VxDb3dSolid&)> prepare;
  } cases[] = {
    {"hole", drillHole},
    {"fillet", [](auto& solid) { EXPECT_EQ(fillet(solid, 1), 0); }},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    const SolidPtr solid = cube();
    one.prepare(*solid);
    // Makes sure that something was taken away before it is restored. The fillet removes about 2.1
    // and the hole far more.
    EXPECT_LT(volumeOf(*solid), 999);
    // The faces around the gap must be prolonged until it closes, which brings back the six faces
    // of the cube.
    EXPECT_EQ(solid->removeFaces(curvedFaces(*solid)), 0);
    EXPECT_NEAR(volumeOf(*solid), 1000, 1e-3);
    EXPECT_EQ(shapeOf(*solid).faces, 6);
  }
}

TEST_F(Editing, CleaningJoinsWhatIsFlush)
{
  const SolidPtr solid = cube();
  ASSERT_EQ(imprintLine(*solid), 0);
  ASSERT_EQ(shapeOf(*solid).faces, 7);
  EXPECT_EQ(solid->cleanBody(), 0);
  EXPECT_EQ(shapeOf(*solid).faces, 6);
}

TEST_F(Editing, RefusalsChangeNothing)
{
  // The last check stays a little below the right angle, by twice the resolution of the kernel.
  const double limit = pi / 2, least = VxModeler::Query::resabs();
  const VxArray<VxDbSubentId*> noFaces;
  const auto top = [](VxDb3dSolid& solid) { return facesTowards(solid, up); };
  // InvalidInput and NoDatabase stand for arguments that are turned down as such, KernelFailure
  // for edits that are tried and do not succeed. An offset of -6 is one of these, as the sides of
  // the cube are only 5 from its middle.
  const struct
  {
    const char* what;
    Edit edit;
    Velt::ErrorStatus status;
  } cases[] = {
    {"taper of a right angle", [=](auto& s) { return s.extrudeFaces(top(s), 1, limit); }, Velt::InvalidInput},
    {"no face to draw out", [=](auto& s) { return s.extrudeFaces(noFaces, 1, 0); }, Velt::InvalidInput},
    {"no face to offset", [=](auto& s) { return s.offsetFaces(noFaces, 1); }, Velt::InvalidInput},
    {"no face to remove", [=](auto& s) { return s.removeFaces(noFaces); }, Velt::InvalidInput},
    {"an edge for a face", [=](auto& s) { return s.offsetFaces(edgesAt(s, &anEdge), 1); }, Velt::InvalidInput},
    {"an edge drawn out", [=](auto& s) { return s.extrudeFaces(edgesAt(s, &anEdge), 1, 0); }, Velt::KernelFailure},
    {"a face taken from the cube", [=](auto& s) { return s.removeFaces(top(s)); }, Velt::KernelFailure},
    {"offset beyond the middle", [=](auto& s) { return s.offsetBody(-6); }, Velt::KernelFailure},
    {"flattening matrix", [=](auto& s) { return s.transformFaces(top(s), VxGeMatrix3d::scaling(0)); },
     Velt::InvalidInput},
    {"fillet too large", [=](auto& s) { return fillet(s, 10.5); }, Velt::KernelFailure},
    {"setbacks of unequal number",
     [=](auto& s) {
       return s.filletEdges(edgesAt(s, &anEdge), numbers({1}), numbers({1, 1}), numbers({1, 1, 1}));
     },
     Velt::InvalidInput},
    {"nothing imprinted", [=](auto& s) { return s.imprintEntity(nullptr); }, Velt::InvalidInput},
    {"path outside a drawing",
     [=](auto& s) {
       // The line is never posted to a drawing, so it has no database.
       const VxDbLine line(VxGePoint3d(0, 0, 5), VxGePoint3d(0, 0, 9));
       return s.extrudeFacesAlongPath(top(s), &line);
     },
     Velt::NoDatabase},
  };
  // All cases share one cube. This works because a refused edit leaves no trace, and the counter
  // and the volume are checked after each.
  const SolidPtr solid = cube();
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    const UInt32 changes = solid->numChanges();
    EXPECT_EQ(one.edit(*solid), one.status);
    EXPECT_EQ(solid->numChanges(), changes);
    EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
  }
  // Just below the limit the angle itself is accepted, so whatever comes back may not be
  // InvalidInput.
  EXPECT_NE(solid->extrudeFaces(top(*solid), 1, limit - 2 * least), Velt::InvalidInput)
    << "the kernel decides short of a right angle";
}

// The spherical void touches one side of the block from inside. In the small solid, the kernel cannot resolve the distances near
// that point.
TEST_F(Editing, SmallSolidsAreEditedLikeLargeOnes)
{
  for (const double size : {1., 1e-3})
  {
    const SolidPtr solid = box(4, 4, 4);
    VxDb3dSolid ball;
    EXPECT_EQ(ball.createSphere(1), 0);
    // The ball has a radius of 1 around y = 1 and reaches the side at y = 2 in a single point.
    EXPECT_EQ(ball.transformBy(VxGeMatrix3d::translation({0, 1, 0})), 0);
    EXPECT_EQ(solid->booleanOper(VxDb::kBoolSubtract, &ball), 0);
    EXPECT_EQ(solid->transformBy(VxGeMatrix3d::scaling(size)), 0);
    const VxGePoint3d side(-2 * size, 0, -2 * size);
    EXPECT_EQ(solid->filletEdges(edgesAt(*solid, &side), numbers({size / 2}), none, none), 0) << size;
    // Divided by the cube of the size, both solids have the same volume and can share a tolerance.
    // The edge is 4 long with a radius of 0.5, so its fillet takes 4 * 0.25 * (1 - pi / 4).
    EXPECT_NEAR(volumeOf(*solid) / (size * size * size), 64 - 4 * pi / 3 - (1 - pi / 4), 1e-4) << size;
    EXPECT_TRUE(vxdbIsValidModel(solid.get())) << size;
  }
}

// The fillets of a straight edge and of an arc meet. Whatever fails on the way, the solid must stay as it was.
TEST_F(Editing, AFaultLeavesNothingBehind)
{
  const SolidPtr solid = box(5, 4, 6);
  VxDb3dSolid ball;
  EXPECT_EQ(ball.createSphere(2), 0);
  EXPECT_EQ(ball.transformBy(VxGeMatrix3d::translation({-4, 2, 1})), 0);
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, &ball), 0);
  const VxGePoint3d upper(0, -2, 3);
  SubentIds edges = edgesAt(*solid, &upper);
  for (const auto& edge : VxModeler::Topo::VxKelBody(solid->getLockedKELBody()).getEdges())
    if (edge.getMidPoint().distanceTo({-2.5, 0.68, 1}) < 0.01)
      edges.add(solid->internalSubentId(edge.entity()));
  solid->unlockKELBody();
  // Confirms that the search found the arc. With the straight edge alone the fillets would not
  // meet.
  ASSERT_EQ(edges.count(), 2);
  EXPECT_EQ(solid->filletEdges(edges, numbers({2}), none, none), Velt::KernelFailure);
  EXPECT_TRUE(vxdbIsValidModel(solid.get()));
}

TEST_F(Editing, AResultThatIsNotSoundIsRefused)
{
  const SolidPtr solid = crossingCubes();
  const UInt32 changes = solid->numChanges();
  SubentIds ofTheOneApart;
  ofTheOneApart.add(facesTowards(*solid, right)[2]);
  EXPECT_EQ(solid->offsetFaces(ofTheOneApart, 1), Velt::KernelFailure);
  EXPECT_NEAR(volumeOf(*solid), 3000, 1e-6);
  // The counter must stand still too, so the result has to be examined before it replaces the old
  // body.
  EXPECT_EQ(solid->numChanges(), changes);
}

// The empty lists of faces succeed here, although RefusalsChangeNothing expects InvalidInput for
// them on a cube. An empty solid must therefore be recognised before the arguments are checked.
TEST_F(Editing, AnEmptySolidHasNothingToEdit)
{
  VxDb3dSolid empty;
  const VxArray<VxDbSubentId*> noFaces;
  EXPECT_EQ(empty.cleanBody(), 0);
  EXPECT_EQ(empty.offsetBody(1), 0);
  EXPECT_EQ(empty.removeFaces(noFaces), 0);
  EXPECT_EQ(empty.extrudeFaces(noFaces, 1, 0), 0);
  EXPECT_EQ(imprintLine(empty), 0);
  EXPECT_EQ(fillet(empty, 1), 0);
  WorkingDrawing working;
  // The same fillet is tried again with history switched on, which must not turn the empty solid
  // into something else.
  EXPECT_EQ(empty.setRecordHistory(true), 0);
  EXPECT_EQ(fillet(empty, 1), 0);
  EXPECT_EQ(empty.chamferEdges(noFaces, VxDbSubentId(), 1, 1), 0);
  EXPECT_TRUE(empty.isNull());
}

// A face that cannot be extruded is skipped, unless it is the only one.
TEST_F(Editing, CurvedFacesAreNotExtruded)
{
  const SolidPtr solid = cube();
  drillHole(*solid);
  const double before = volumeOf(*solid);
  // The wall of the hole is the only face given, so there is nothing left to extrude and the call
  // reports why.
  EXPECT_EQ(solid->extrudeFaces(curvedFaces(*solid), 1, 0), Velt::NotPlanar);
  EXPECT_NEAR(volumeOf(*solid), before, 1e-6);
  SubentIds both = facesTowards(*solid, right);
  both.add(curvedFaces(*solid)[0]);
  EXPECT_EQ(solid->extrudeFaces(both, 1, 0), 0);
  // The flat side of 10 by 10 moves out by 1. The wall of the hole, given along with it, changes
  // nothing.
  EXPECT_NEAR(volumeOf(*solid), before + 100, 1e-3);
}

TEST_F(Editing, EdgesAreCopiedAsCurves)
{
  const SolidPtr solid = cube();
  VxDbEntity* entity = nullptr;
  ASSERT_EQ(solid->copyEdge(edgesAt(*solid, &anEdge)[0], entity), 0);
  // The copy is a new entity that belongs to the caller. The owner keeps it apart from the
  // variable, which is handed to copyEdge once more below.
  const std::unique_ptr<VxDbEntity> owner(entity);
  const VxDbLine* const line = VxDbLine::cast(entity);
  ASSERT_NE(line, nullptr);
  EXPECT_NEAR(line->startPoint().distanceTo(line->endPoint()), 10, 1e-9);
  EXPECT_EQ(solid->copyEdge(facesTowards(*solid, up)[0], entity), Velt::InvalidInput);
}

TEST_F(Editing, SmoothEdgesAreFoundFromOneOfThem)
{
  const SolidPtr solid = cube();
  ASSERT_EQ(fillet(*solid, 1), 0);
  // The fillet shortens the upper edge at y = 5, which now runs from x = -5 to 4 and has its
  // middle at -0.5.
  const VxGePoint3d behind(-0.5, 5, 5);
  VxArray<VxDbSubentId> chain;
  EXPECT_EQ(VxDbKel::getSmoothEdgeChain(solid.get(), edgesAt(*solid, &behind)[0], chain), 0);
  // The edge itself, the arc of the fillet and the edge that follows along x = 5.
  EXPECT_EQ(chain.length(), 3);
  EXPECT_EQ(VxDbKel::getSmoothEdgeChain(solid.get(), facesTowards(*solid, up)[0], chain), Velt::InvalidInput);
  // A refusal also empties the list, which still held the three edges of the first call.
  EXPECT_TRUE(chain.isEmpty());
}

TEST_F(Editing, ATransientFilletReportsItsFaces)
{
  const SolidPtr solid = cube();
  const SubentIds edges = edgesAt(*solid, &anEdge);
  // Has to be fetched before the fillet replaces the edge. Afterwards the pointer serves only as a
  // key to compare with, and is not followed.
  ENTITY* const edge = solid->internalSubentPtr(edges[0]);
  VxArray<bool> flags;
  VxArray<VxDbSubentId> faces;
  std::multimap<void*, VxDbSubentId> faceOfEdge;
  ASSERT_EQ(solid->imp()->filletEdgesTransient(edges, numbers({1}), none, none, flags, &faceOfEdge, &faces), 0);
  ASSERT_EQ(faces.length(), 1);
  EXPECT_EQ(faces[0], curvedFaces(*solid)[0]);
  ASSERT_EQ(faceOfEdge.size(), 1u);
  EXPECT_EQ(faceOfEdge.begin()->first, edge);
  EXPECT_EQ(faceOfEdge.begin()->second, faces[0]);
}
