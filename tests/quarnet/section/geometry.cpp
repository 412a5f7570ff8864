// Tests of the geometry that sections make of solids, surfaces and regions, as 3D sections and as flat pictures.
#include "sections.h"

#include "../modelledSolids.h"
#include "dbBlockReference.h"
#include "dbSpline.h"
#include "flatRegions.h"
#include "helix/dbHelix.h"
#include "kelDraw.h"
#include "kelMeasure.h"
#include "mesh/dbSubDMesh.h"
#include "section/sectionBodyMap.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"

namespace {

using Settings = VxDbSectionSettings;

// Owns the entities that one call makes.
struct Made
{
  // One array for each kind of result, in the order in which generateSectionGeometry takes them.
  VxArray<VxDbEntity*> boundary, fill, background, foreground, tangency;

  Made() = default;
  ~Made()
  {
    for (auto* const all : {&boundary, &fill, &background, &foreground, &tangency})
      for (VxDbEntity* const entity : *all)
        delete entity;
  }
  // A copy would hold the same pointers, and both destructors would delete them.
  Made(const Made&) = delete;
  Made& operator=(const Made&) = delete;
};

// Adds up the lengths of the curves, and gives 0 for an empty array. Each entity must be a curve.
double lengthOf(const VxArray<VxDbEntity*>& curves)
{
  double length = 0;
  for (const VxDbEntity* const entity : curves)
  {
    VxDbCurve* const curve = VxDbCurve::cast(const_cast<VxDbEntity*>(entity));
    double start = 0, end = 0, atStart = 0, atEnd = 0;
    EXPECT_NE(curve, nullptr);
    curve->getStartParam(start);
    curve->getEndParam(end);
    // The start parameter of a curve need not be zero, for example on an arc, so the length is the
    // difference of the distances at both ends.
    curve->getDistAtParam(start, atStart);
    curve->getDistAtParam(end, atEnd);
    length += atEnd - atStart;
  }
  return length;
}

double volumeOfAll(const VxArray<VxDbEntity*>& solids)
{
  double volume = 0;
  for (VxDbEntity* const entity : solids)
    volume += volumeOf(*VxDb3dSolid::cast(entity));
  return volume;
}

// Fixture that posts sections to the working drawing and cuts solids with them. A test calls
// section, whose optional edit changes the settings, and passes the id to make, which fills a
// Made. The tests then compare total lengths and volumes with values worked out by hand, so the
// number and order of the pieces matters only where it is checked separately.
class SectionGeometries : public InWorkingDrawing
{
protected:
  // The cube has edges of 10 around the origin. The drill is 20 high, so it sticks out at both
  // ends and leaves no thin skin. A hole of radius 2 remains along the z axis.
  static SolidPtr drilledCube()
  {
    SolidPtr solid = cube();
    VxDb3dSolid drill;
    EXPECT_EQ(drill.createFrustum(20, 2, 2, 2), 0);
    EXPECT_EQ(solid->booleanOper(VxDb::kBoolSubtract, &drill), 0);
    return solid;
  }
  // The section is posted before its settings are opened, because they are reached through its id.
  // The edit runs last and can therefore overrule the type. Write access ends on return, so make
  // can open the section afterwards.
  template<class Edit>
  VxDbObjectId section(std::initializer_list<VxGePoint3d> points, Settings::SectionType type, const Edit& edit)
  {
    const VxDbObjectId id = post(drawing(), new VxDbSection(pointsOf(points), upwards));
    const VxDbObjectPointer<Settings> settings(VxDbObjectPointer<VxDbSection>(id)->getSettings(), VxDb::kForWrite);
    settings->setCurrentSectionType(type);
    edit(*settings.object());
    return id;
  }
  VxDbObjectId section(std::initializer_list<VxGePoint3d> points, Settings::SectionType type)
  {
    return section(points, type, [](Settings&) {});
  }
  // The section is opened for reading only. The entities still belong to the caller, while the
  // results belong to the Made.
  static void make(const VxDbObjectId& section, std::initializer_list<VxDbEntity*> entities, Made& made)
  {
    VxArray<VxDbEntity*> all;
    for (VxDbEntity* const entity : entities)
      all.append(entity);
    EXPECT_EQ(VxDbObjectPointer<VxDbSection>(section)->generateSectionGeometry(
                all, made.boundary, made.fill, made.background, made.foreground, made.tangency),
              0);
  }
};

// The line is longer than the cube is wide and divides it at y = 0. The section looks towards
// positive y, so the part with y > 0 is the background.
const std::initializer_list<VxGePoint3d> across = {{-15, 0, 0}, {15, 0, 0}};

TEST_F(SectionGeometries, alongAWall)
{
  const SolidPtr solid = cube();
  // The slot reaches from x = -2 to 2 and begins exactly at y = 0, so its wall lies in the section
  // plane. The outline must still be the whole square of 4 * 10, without extra lines at the edges
  // of the slot.
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolSubtract, box(4, 10, 10, {0, 5, 0}).get()), 0);
  for (const auto type : {Settings::k2dSection, Settings::k3dSection})
  {
    Made made;
    make(section(across, type), {solid.get()}, made);
    EXPECT_EQ(made.boundary.length(), 4);
    EXPECT_NEAR(lengthOf(made.boundary), 40, 1e-6);
  }
}

TEST_F(SectionGeometries, inSpace)
{
  const SolidPtr solid = drilledCube();
  // The hole is symmetrical to the section plane, so background and foreground must have equal
  // volumes, (1000 - 40 * pi) / 2 or about 437.17 each.
  const double half = volumeOf(*solid) / 2;
  const VxDbObjectId id = section(across, Settings::k3dSection, [](Settings& settings) {
    settings.setVisibility(Settings::k3dSection, Settings::kForegroundLines, true);
    settings.setHatchPattern(Settings::k3dSection, Settings::kIntersectionFill, VxDbHatch::kUserDefined, L"");
    settings.setColor(Settings::k3dSection, Settings::kIntersectionBoundary, VxCmColor::fromIndex(4));
  });
  Made made;
  make(id, {solid.get()}, made);
  // The hole divides the cut into two rectangles of 3 by 10, with an outline of 2 * 26 = 52.
  EXPECT_NEAR(lengthOf(made.boundary), 52, 1e-6);
  EXPECT_EQ(made.boundary[0]->colorIndex(), 4);
  ASSERT_EQ(made.fill.length(), 1);
  const VxDbHatch& hatch = static_cast<VxDbHatch&>(*made.fill[0]);
  // Both rectangles belong to the same hatch, as one loop each.
  EXPECT_EQ(hatch.numLoops(), 2);
  double lines = 0;
  for (int i = 0; i < hatch.numHatchLines(); ++i)
  {
    VxGePoint3d start, end;
    hatch.getHatchLineAt(i, start, end);
    lines += start.distanceTo(end);
  }
  // Lines at a distance of 1 have a total length close to the hatched area, 2 * 3 * 10 = 60. The
  // tolerance is wide because the sum depends on where the lines meet the borders.
  EXPECT_NEAR(lines, 60, 6.1);
  EXPECT_NEAR(volumeOfAll(made.background), half, 1e-3);
  EXPECT_NEAR(volumeOfAll(made.foreground), half, 1e-3);
  // Cutting must leave the source solid as it was.
  EXPECT_NEAR(volumeOf(*solid), 2 * half, 1e-6);
}

TEST_F(SectionGeometries, flat)
{
  const SolidPtr solid = drilledCube();
  Made one;
  make(section(across, Settings::k2dSection), {solid.get()}, one);
  EXPECT_NEAR(lengthOf(one.boundary), 52, 1e-6);
  // The square outline gives 40, and the two sides of the hole give 10 each.
  EXPECT_NEAR(lengthOf(one.background), 60, 1e-4);
  EXPECT_NEAR(lengthOf(one.foreground), 20, 1e-4);
  EXPECT_TRUE(one.tangency.isEmpty());

  // The solid in front hides what is behind it.
  const SolidPtr behind = box(6, 6, 6, {0, 20, 0});
  Made two;
  make(section(across, Settings::k2dSection), {solid.get(), behind.get()}, two);
  // The small cube adds its outline of 4 * 6 = 24 to the 60, although the drilled one covers it,
  // because hidden lines are drawn with these settings. Once they are switched off below, 60
  // remains.
  EXPECT_NEAR(lengthOf(two.background), 84, 1e-4);
  Made visible;
  make(section(across, Settings::k2dSection,
               [](Settings& s) { s.setHiddenLine(Settings::k2dSection, Settings::kBackgroundLines, false); }),
       {solid.get(), behind.get()}, visible);
  EXPECT_NEAR(lengthOf(visible.background), 60, 1e-4);
}

// Seen from the side, a planar curve is a straight line, and covers the edges behind it.
TEST_F(SectionGeometries, curvesFromTheirSide)
{
  VxGeFitData data;
  data.points = pointsOf({{2, 0, 0}, {0, 1, 0}, {-2, 0, 0}, {0, -1, 0}});
  // The curve closes smoothly through its four points, so its extrusion has a single side face
  // without corners. It is 4 wide in x, and the view is along y.
  data.periodic = true;
  VxDbSpline oval(VxGeNurbCurve3d(data, 3));
  VxDbSweepOptions options;
  for (const double angle : {0.0, 0.7, 2.0})
  {
    SCOPED_TRACE(angle);
    // The translation is applied first, then the rotation. The large coordinates show whether the
    // flattening depends on the body being near the origin.
    const VxGeMatrix3d turn = VxGeMatrix3d::rotation(angle, {1, 2, 3}) * VxGeMatrix3d::translation({3000, -1000, 200});
    VxDb3dSolid solid;
    ASSERT_EQ(solid.createExtrudedSolid(&oval, upwards * 3, options), 0);
    ASSERT_EQ(solid.transformBy(turn), 0);
    VxArray<const BODY*> bodies;
    bodies.append(solid.getLockedKELBody());
    // A vector is turned but not moved by the matrix, so the view stays along the y axis of the
    // body.
    const VxGeVector3d view = turn * VxGeVector3d::kYAxis;
    Made made;
    EXPECT_EQ(VxModeler::VxApp::flattenAHL(&drawing(), bodies, listOf({1}), listOf({VxGeMatrix3d()}), view, false, true,
                                           VxGePlane({}, view), true, true, made.background, true, made.foreground,
                                           nullptr),
              0);
    // The body pointer is in use up to this point, so the lock is released only after flattening.
    solid.unlockKELBody();
    // What is left is a rectangle, 4 wide and 3 high, drawn with one line for each side.
    EXPECT_NEAR(lengthOf(made.background), 2 * 4 + 2 * 3, 1e-3);
    EXPECT_EQ(made.background.length(), 4);
    EXPECT_EQ(made.foreground.length(), 0);
  }
}

// These bodies are widest where their sides are vertical. Only that outline is drawn, because all edges between their patches are
// smooth.
TEST_F(SectionGeometries, smoothMeshesLaidFlat)
{
  VxDbSubDMesh meshes[3];
  ASSERT_EQ(meshes[0].setBox(110, 62, 30, 3, 3, 1, 0), 0);
  ASSERT_EQ(meshes[1].setBox(110, 62, 30, 3, 3, 3, 0), 0);
  ASSERT_EQ(meshes[2].setCylinder(30, 30, 40, 8, 2, 3, 0), 0);
  for (const VxDbSubDMesh& mesh : meshes)
  {
    VxDb3dSolid* converted = nullptr;
    ASSERT_EQ(mesh.convertToSolid(true, true, converted), 0);
    // The conversion creates a new solid, which must be deleted here.
    const SolidPtr solid(converted);
    VxDbExtents body;
    EXPECT_EQ(solid->getGeomExtents(body), 0);
    VxArray<const BODY*> bodies;
    bodies.append(solid->getLockedKELBody());
    for (const VxGeVector3d& view : {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis})
    {
      SCOPED_TRACE(testing::Message() << "mesh " << &mesh - meshes << " along " << view.x << view.y << view.z);
      Made made;
      EXPECT_EQ(VxModeler::VxApp::flattenAHL(&drawing(), bodies, listOf({1}), listOf({VxGeMatrix3d()}), view, false,
                                             true, VxGePlane({}, view), true, true, made.background, true,
                                             made.foreground, nullptr),
                0);
      VxDbExtents drawn;
      for (VxDbEntity* const line : made.background)
      {
        VxDbExtents own;
        EXPECT_EQ(line->getGeomExtents(own), 0);
        drawn.addExt(own);
      }
      // Removes the part of the size along the view, since it is lost in the picture. A size of
      // (110, 62, 30) seen along x becomes (0, 62, 30).
      const auto sizeOf = [&](const VxDbExtents& box) {
        const VxGeVector3d size = box.maxPoint() - box.minPoint();
        return size - view * size.dotProduct(view);
      };
      const VxGeVector3d size = sizeOf(body);
      // Sizes are compared instead of positions, because the picture lies in a plane through the
      // origin and not where the body is.
      EXPECT_TRUE(sizeOf(drawn).isEqualTo(size, VxGeTol(1e-2, 1e-2)));
      // A rounded outline is shorter than the rectangle around it, whose perimeter is the limit
      // here. Seams drawn between the patches would add to the length and exceed it.
      EXPECT_LT(lengthOf(made.background) + lengthOf(made.foreground), 2 * (size.x + size.y + size.z));
    }
    solid->unlockKELBody();
  }
}

// Seen from the side, the silhouettes of a spring are as long as offsets of the projected path. Start, middle and end of its long
// edge are collinear, which must not be mistaken for an arc of a huge circle.
TEST_F(SectionGeometries, springsLaidFlat)
{
  for (const VxGeVector3d& away : {VxGeVector3d(), VxGeVector3d(3000, -1000, 200)})
  {
    SCOPED_TRACE(away.x);
    const VxGeMatrix3d place = VxGeMatrix3d::translation(away);
    constexpr double radius = 7, wire = 0.4, pitch = 2, turns = 4;
    VxDbHelix helix;
    helix.setConstrain(VxDbHelix::kTurns);
    helix.setStartPoint({radius, 0, 0});
    helix.setTopRadius(radius);
    helix.setTurns(turns);
    helix.setTurnHeight(pitch);
    ASSERT_EQ(helix.createHelix(), 0);
    VxDbCircle circle({radius, 0, 0}, VxGeVector3d::kYAxis, wire);
    EXPECT_EQ(helix.transformBy(place), 0);
    EXPECT_EQ(circle.transformBy(place), 0);
    VxDbSweepOptions options;
    options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
    VxDb3dSolid spring;
    ASSERT_EQ(spring.createSweptSolid(&circle, &helix, options), 0);
    // The expected length is the sum of the end circles and of both silhouettes, which run at the
    // distance of the wire radius on either side of the projected path. Each circle contributes 2
    // * pi * 0.4.
    double expected = 4 * M_PI * wire;   // both end circles
    constexpr int steps = 100000;
    for (int i = 0; i < steps; ++i)
    {
      // Seen along y, the path is x = radius * cos(angle), z = rise * angle. Its speed is the
      // length of the derivative, and offsetCurvature is its curvature times the wire radius.
      const double angle = 2 * M_PI * turns * i / steps, rise = pitch / (2 * M_PI),
                   speed = std::hypot(radius * std::sin(angle), rise),
                   offsetCurvature = wire * radius * std::cos(angle) * rise / std::pow(speed, 3);
      // An offset is longer or shorter than the path by the factor 1 + or - offsetCurvature. At
      // angle 0 the product is about 27.6, so one factor is negative: that offset runs backwards
      // there, and its length still counts. Hence the absolute values.
      expected += (std::abs(1 - offsetCurvature) + std::abs(1 + offsetCurvature)) * speed * 2 * M_PI * turns / steps;
    }
    VxArray<const BODY*> bodies;
    bodies.append(spring.getLockedKELBody());
    const auto lengthAlong = [&](const VxGeVector3d& view) {
      Made made;
      EXPECT_EQ(VxModeler::VxApp::flattenAHL(&drawing(), bodies, listOf({1}), listOf({VxGeMatrix3d()}), view, false,
                                             true, VxGePlane({}, view), true, true, made.background, true,
                                             made.foreground, nullptr),
                0);
      // Both arrays are added, so the result does not depend on how the lines are divided between
      // them.
      return lengthOf(made.background) + lengthOf(made.foreground);
    };
    EXPECT_NEAR(lengthAlong(VxGeVector3d::kYAxis), expected, 1e-3 * expected);
    // Seen from above, all turns of the spring coincide, and the end circles are seen nearly edge-on.
    EXPECT_NEAR(lengthAlong(upwards), 4 * M_PI * radius + 4.1 * wire, 0.1);
    spring.unlockKELBody();
  }
}

TEST_F(SectionGeometries, besideTheSection)
{
  // Both cubes are clear of the section plane, so neither is cut. The one in front must leave no
  // trace, the one behind comes back whole with its volume of 1000.
  const SolidPtr inFront = cube({0, -30, 0}), behind = cube({0, 30, 0});
  Made none, all;
  make(section(across, Settings::k3dSection), {inFront.get()}, none);
  for (const auto* const made : {&none.boundary, &none.fill, &none.background, &none.foreground, &none.tangency})
    EXPECT_TRUE(made->isEmpty());
  make(section(across, Settings::k3dSection), {behind.get()}, all);
  EXPECT_NEAR(volumeOfAll(all.background), 1000, 1e-6);
  EXPECT_TRUE(all.boundary.isEmpty());
}

TEST_F(SectionGeometries, jogs)
{
  const SolidPtr solid = box(20, 20, 10);
  VxDb3dSolid drill;
  ASSERT_EQ(drill.createFrustum(40, 2, 2, 2), 0);
  // Turns the drill from the z axis to the y axis, so that both parallel parts of the section line
  // cut it at right angles.
  ASSERT_EQ(drill.transformBy(VxGeMatrix3d::rotation(M_PI / 2, {1, 0, 0})), 0);
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolSubtract, &drill), 0);
  const std::initializer_list<VxGePoint3d> jogged = {{-25, 0, 0}, {0, 0, 0}, {0, 5, 0}, {25, 5, 0}};
  Made space, flat, divided;
  make(section(jogged, Settings::k3dSection), {solid.get()}, space);
  // Behind the line are 10 * 10 * 10 on the left and 10 * 5 * 10 on the right, 1500 together. Half
  // of the hole lies on each side, which takes away 2 * pi * (10 + 5), about 94.248.
  EXPECT_NEAR(volumeOfAll(space.background), 1405.752, 1e-3);
  const auto withDivisions = [](bool on) {
    return [on](Settings& s) { s.setDivisionLines(Settings::k2dSection, Settings::kIntersectionBoundary, on); };
  };
  make(section(jogged, Settings::k2dSection, withDivisions(false)), {solid.get()}, flat);
  // The two parts of the cut join to one rectangle of 20 by 10 with a circle of radius 2. The jog
  // itself leaves no line between them.
  EXPECT_NEAR(lengthOf(flat.boundary), 60 + 4 * M_PI, 1e-4);
  make(section(jogged, Settings::k2dSection, withDivisions(true)), {solid.get()}, divided);
  // With division lines, the place of the jog at x = 0 is drawn as well. The test asks only for a
  // clear increase, not for an exact length.
  EXPECT_GT(lengthOf(divided.boundary), lengthOf(flat.boundary) + 1);
}

// The last segment of the section line points towards the viewer, so everything beside its end is behind the section.
TEST_F(SectionGeometries, lineThatEndsTowardsTheViewer)
{
  const SolidPtr solid = cube();
  // Left of x = 0, the half behind the line gives 5 * 5 * 10 = 250. To the right, the whole 5 * 10
  // * 10 = 500 remains if the end is straight. The slanted end is at x = 0.5 where it leaves the
  // cube, which cuts off a wedge of 0.5 * 5 / 2 * 10 = 12.5.
  for (const auto& [end, volume] : {std::pair(VxGePoint3d(0, -20, 0), 750.0), {VxGePoint3d(2, -20, 0), 737.5}})
  {
    Made made;
    make(section({{-15, 0, 0}, {0, 0, 0}, end}, Settings::k3dSection), {solid.get()}, made);
    EXPECT_NEAR(volumeOfAll(made.background), volume, 1e-6);
  }
}

// The section line has a jog far away from the body, and much deeper than the body is large.
TEST_F(SectionGeometries, jogFarBehindTheBody)
{
  for (const double depth : {5.0, 40.0})
    for (const double x : {-14.9, 14.9})
    {
      // The small cube is centred on the first or the last part of the line, so half of its volume
      // of 0.125 must remain. It reaches to x = 15.15 or -15.15, beyond the end of the line, which
      // must not cut anything off.
      const SolidPtr solid = box(0.5, 0.5, 0.5, {x, x < 0 ? 0 : depth, 0});
      Made made;
      make(section({{-15, 0, 0}, {0, 0, 0}, {0, depth, 0}, {15, depth, 0}}, Settings::k3dSection), {solid.get()}, made);
      EXPECT_NEAR(volumeOfAll(made.background), 0.0625, 1e-9) << x << " at " << depth;
    }
}

TEST_F(SectionGeometries, bounded)
{
  const SolidPtr solid = cube();
  const struct
  {
    VxDbSection::State state;
    double volume, curves;
  } cases[] = {{VxDbSection::kBoundary, 300, 80}, {VxDbSection::kVolume, 150, 112}};
  // The boundary keeps y from 0 to 3 over the full height, so the top and bottom planes have no
  // effect: 10 * 3 * 10 = 300, with two outlines of 40. The volume also limits z to between -3 and
  // 2: 10 * 3 * 5 = 150. Each of its four cut faces has its own outline, 2 * 30 + 2 * 26 = 112.
  for (const auto& one : cases)
  {
    const VxDbObjectId id = section(across, Settings::k3dSection);
    {
      VxDbObjectPointer<VxDbSection> edited(id, VxDb::kForWrite);
      // The state is set before the four vertices, two in front and two at the back. The block
      // then ends the write access, so that make can open the section.
      edited->setState(one.state);
      edited->setTopPlane(2);
      edited->setBottomPlane(3);
      ASSERT_EQ(edited->setVertices(pointsOf({{-15, 0, 0}, {15, 0, 0}, {15, 3, 0}, {-15, 3, 0}})), 0);
    }
    Made made;
    make(id, {solid.get()}, made);
    EXPECT_NEAR(volumeOfAll(made.background), one.volume, 1e-6);
    EXPECT_NEAR(lengthOf(made.boundary), one.curves, 1e-6);
  }
  const VxDbObjectId slice = section(across, Settings::k3dSection);
  VxDbObjectPointer<VxDbSection>(slice, VxDb::kForWrite)->setIsSlice(true);
  Made made;
  make(slice, {solid.get()}, made);
  // A slice keeps only a layer behind the line. The volume of 120 over a face of 10 by 10 means a
  // thickness of 1.2. Both sides of the layer are cut, so there are two hatches.
  EXPECT_NEAR(volumeOfAll(made.background), 120, 1e-6);
  EXPECT_EQ(made.fill.length(), 2);
  for (VxDbEntity* const hatch : made.fill)   // both hatches have the same normal
    EXPECT_TRUE(static_cast<VxDbHatch*>(hatch)->normal().isCodirectionalTo(VxGeVector3d::kYAxis));
}

TEST_F(SectionGeometries, regionsAndRefusals)
{
  const RegionPtr crossing = rectangle({-5, -5, 0}, 10, 10);
  const VxDbObjectId id = section(across, Settings::k3dSection);
  Made made;
  make(id, {crossing.get()}, made);
  // The region lies flat and crosses the section plane in a single line of 10.
  EXPECT_NEAR(lengthOf(made.boundary), 10, 1e-6);

  const RegionPtr inPlane = rectangle({-5, -5, 0}, 10, 10);
  ASSERT_EQ(inPlane->transformBy(VxGeMatrix3d::rotation(M_PI / 2, {1, 0, 0})), 0);
  Made ofBorder;
  make(id, {inPlane.get()}, ofBorder);
  // Turned upright, the region lies entirely in the section plane. There is no line of
  // intersection then, so its whole border of 4 * 10 counts as the boundary.
  EXPECT_NEAR(lengthOf(ofBorder.boundary), 40, 1e-6);

  // The lateral face of a cylinder, cut along its axis.
  VxDb3dSolid cylinder;
  ASSERT_EQ(cylinder.createFrustum(10, 2, 2, 2), 0);
  VxArray<void*> parts;
  ASSERT_EQ(cylinder.explode(parts), 0);
  Made ofMantle;
  for (void* const part : parts)
  {
    // Exploding creates new entities that belong to the test. The owner also deletes the parts
    // which are not surfaces.
    const std::unique_ptr<VxDbEntity> entity(static_cast<VxDbEntity*>(part));
    if (VxDbSurface::cast(entity.get()))
      make(id, {entity.get()}, ofMantle);
  }
  // The plane through the axis meets the lateral face in two lines of length 10. The ends of the
  // cylinder are left out, so nothing closes the outline.
  EXPECT_NEAR(lengthOf(ofMantle.boundary), 20, 1e-6);

  const VxDbObjectPointer<VxDbSection> opened(id);
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  VxDbEntity* const refused[] = {nullptr, &line};
  Made none;
  for (VxDbEntity* const entity : refused)
    EXPECT_EQ(opened->generateSectionGeometry(entity, none.boundary, none.fill, none.background, none.foreground,
                                              none.tangency),
              Velt::InvalidInput);
}

// Cuts bodies that are placed by matrices. The map tells which body each curve comes from.
TEST_F(SectionGeometries, placements)
{
  const SolidPtr first = drilledCube(), second = box(6, 6, 6);
  const VxDbObjectPointer<VxDbSection> opened(section(across, Settings::k2dSection));
  VxArray<void*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  VxArray<VxRxClass*> classes;
  for (const SolidPtr* const solid : {&first, &second})
  {
    // The arrays run in parallel: body, count, transform and class with the same index belong
    // together. The body stays locked until the last call that uses its pointer.
    bodies.append(const_cast<BODY*>((*solid)->getLockedKELBody()));
    counts.append(1);
    classes.append(VxDb3dSolid::desc());
  }
  transforms.append(VxGeMatrix3d::kIdentity);
  Made made;
  std::map<VxDbEntity*, unsigned int> sources;
  // Everything is captured by reference, so each call sees the arrays as they have been changed in
  // the meantime.
  const auto generate = [&] {
    return opened->generateSectionGeometry(bodies, counts, transforms, classes, made.boundary, made.fill,
                                           made.background, made.foreground, made.tangency, &sources);
  };
  EXPECT_EQ(generate(), Velt::InvalidInput);   // a transform is missing
  transforms.append(VxGeMatrix3d::translation({0, 20, 0}));
  EXPECT_EQ(generate(), 0);
  VxArray<VxDbEntity*> ofSecond;
  for (VxDbEntity* const curve : made.background)
    if (sources.at(curve) == 1)
      ofSecond.append(curve);
  EXPECT_NEAR(lengthOf(ofSecond), 24, 1e-4);
  bodies[0] = nullptr;
  EXPECT_EQ(generate(), 0) << "the other one is still cut";
  first->unlockKELBody();
  second->unlockKELBody();
}

// A section has settings even if it does not belong to a drawing, so it can generate geometry, too.
TEST_F(SectionGeometries, inMemory)
{
  const VxDbSection section(pointsOf(across), upwards);
  const SolidPtr solid = cube();
  Made flat, space;
  const auto make = [&](Made& made) {
    EXPECT_EQ(section.generateSectionGeometry(solid.get(), made.boundary, made.fill, made.background, made.foreground,
                                              made.tangency),
              0);
  };
  make(flat);
  EXPECT_NEAR(lengthOf(flat.background), 40, 1e-6);
  Settings* settings = nullptr;
  ASSERT_EQ(section.getSettings(settings, VxDb::kForWrite), 0);
  // The settings belong to this very section, so the next call gives solids instead of lines. Half
  // of the cube, 500, lies behind the line.
  settings->setCurrentSectionType(Settings::k3dSection);
  make(space);
  EXPECT_NEAR(volumeOfAll(space.background), 500, 1e-6);
}

// A body with an unsuitable matrix, or of an unsuitable class, is skipped. The map still counts it.
TEST_F(SectionGeometries, placementsThatCannotBe)
{
  const SolidPtr solid = cube();
  const VxDbObjectPointer<VxDbSection> opened(section(across, Settings::k2dSection));
  VxArray<void*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  VxArray<VxRxClass*> classes;
  VxGeMatrix3d flattened;
  // Halves only the z direction. Such a matrix deforms the body, unlike a movement.
  flattened(2, 2) = 0.5;
  // Only the last of the four, with index 3, can be cut. The others have a deforming matrix, the
  // class of a line, and no class.
  for (const auto& [kind, placement] :
       {std::pair(VxDb3dSolid::desc(), flattened), {VxDbLine::desc(), {}}, {nullptr, {}}, {VxDb3dSolid::desc(), {}}})
  {
    bodies.append(const_cast<BODY*>(solid->getLockedKELBody()));
    counts.append(1);
    classes.append(kind);
    transforms.append(placement);
  }
  Made made;
  std::map<VxDbEntity*, unsigned int> sources;
  EXPECT_EQ(opened->generateSectionGeometry(bodies, counts, transforms, classes, made.boundary, made.fill,
                                            made.background, made.foreground, made.tangency, &sources),
            0);
  // Without this check, the loop below would also pass if nothing had been generated.
  EXPECT_FALSE(sources.empty());
  for (const auto& [entity, source] : sources)
    EXPECT_EQ(source, 3u);
  // The same body was locked once for each entry, so it must be unlocked as many times.
  for (int i = 0; i < bodies.length(); ++i)
    solid->unlockKELBody();
}

// Tests how other commands get the body of an entity before they cut or flatten it.
TEST_F(SectionGeometries, whoHasABody)
{
  using namespace VxDbKel::Internal;
  const SolidPtr solid = cube();
  const RegionPtr region = rectangle({0, 0, 0}, 2, 3);
  VxDbLine line;
  VxDbSubDMesh closed, open;
  ASSERT_EQ(closed.setBox(2, 3, 4, 1, 1, 1, 0), 0);
  ASSERT_EQ(open.setSubDMesh(pointsOf({{0, 0, 0}, {2, 0, 0}, {2, 5, 0}, {0, 5, 0}}), listOf({4, 0, 1, 2, 3}), 0), 0);
  // An area of 0 stands for an entity that must not provide a body for these kinds. The closed
  // mesh has 2 * (6 + 8 + 12) = 52, the open one 2 * 5 = 10. For isMade, a temporary entity must
  // have been created to obtain the body.
  const struct
  {
    VxDbEntity* entity;
    int kinds;
    double area;
    bool isMade;
  } cases[] = {{solid.get(), kAllProviders, 600, false},
               {solid.get(), kSurface, 0, false},
               {region.get(), kAllProviders, 6, false},
               {&closed, kMesh, 52, true},
               {&closed, kSolid, 0, false},
               {&open, kAllProviders, 10, true},
               {&line, kAllProviders, 0, false},
               {nullptr, kAllProviders, 0, false}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDbEntity* converted = nullptr;
    const auto* const body = static_cast<const BODY*>(obtainBodyPointer(one.entity, converted, one.kinds));
    // The body may belong to the converted entity, so the owner must live until the area has been
    // measured.
    const std::unique_ptr<VxDbEntity> owner(converted);
    EXPECT_EQ(isKnownBodyProvider(one.entity, one.kinds), one.area > 0);
    EXPECT_EQ(converted != nullptr, one.isMade);
    double area = 0;
    // The area is not calculated without a body, and stays 0 for the comparison below.
    EXPECT_EQ(body && VxModeler::Analyze::area(body, area, 1e-9), one.area > 0);
    EXPECT_NEAR(area, one.area, 1e-6);
  }
}

// A flattened picture replaces its source if that is in the drawing. Undoing brings the source back.
TEST_F(SectionGeometries, postedSourcesAreTheDrawings)
{
  // From posting on, the solid belongs to the drawing, and the plain pointer serves only to
  // describe it to the map.
  VxDbEntity* const solid = cube().release();
  const VxDbObjectId id = post(drawing(), solid);
  vxdbBeginUndoGroup(&drawing());
  {
    // The map exists only in this block, so it is gone before the undo group ends and the source
    // is restored.
    VxDbKel::Internal::SectionBodyMap map;
    VxDbEntity* converted = nullptr;
    map.addInstance(VxDbKel::Internal::obtainBodyPointer(solid, converted, VxDbKel::Internal::kSolid), {}, {},
                    VxDb3dSolid::desc(), solid);
    auto lines = listOf<VxDbEntity*>({new VxDbLine({0, 0, 0}, {1, 0, 0})});
    EXPECT_EQ(VxDbKel::ReplaceFlattenedEntities(&drawing(), map, lines), 0);
    // The call has taken over the lines, so the test must not delete them.
    EXPECT_TRUE(lines.isEmpty());
  }
  vxdbEndUndoGroup(&drawing());
  // The source is only erased, so its id remains valid for undoing. The volume of 1000 shows that
  // the geometry has come back, too.
  EXPECT_TRUE(id.isErased());
  ASSERT_EQ(vxdbUndo(&drawing()), 0);
  EXPECT_NEAR(volumeAt(id), 1000, 1e-6);
}

// Flattens a whole drawing, in which a cube is in a block that is inserted twice.
TEST_F(SectionGeometries, wholeDrawing)
{
  VxDbDatabase& drawing = this->drawing();
  const VxGeVector3d view(0, -1, 0);
  // Measures what flattening has left in model space. Opening as a line fails for other kinds of
  // entities, such as block references, which are skipped this way.
  const auto lengthAdded = [&] {
    VxArray<VxDbEntity*> lines;
    std::vector<VxDbObjectId> ids;
    VxDbBlockTableRecordIterator* made = nullptr;
    VxDbObjectPointer<VxDbBlockTableRecord>(drawing.modelSpaceId())->newIterator(made);
    const std::unique_ptr<VxDbBlockTableRecordIterator> all(made);
    double length = 0;
    for (; !all->done(); all->step())
    {
      VxDbObjectId id;
      all->getEntityId(id);
      if (const VxDbObjectPointer<VxDbLine> line(id); line)
        length += line->startPoint().distanceTo(line->endPoint());
    }
    return length;
  };
  // A drawing without bodies is not an error, and nothing is added to it.
  EXPECT_EQ(VxDbKel::flattenAHLAllBodies(&drawing, view, {}, false), 0);
  EXPECT_EQ(lengthAdded(), 0);

  VxDbObjectId block;
  {
    auto* record = new VxDbBlockTableRecord;
    record->setName(L"Cube");
    VxDbObjectPointer<VxDbBlockTable> blocks(drawing.blockTableId(), VxDb::kForWrite);
    ASSERT_EQ(blocks->add(record, block), 0);
    VxDbEntity* const solid = drilledCube().release();
    ASSERT_EQ(record->appendVxDbEntity(solid), 0);
    // The solid and the block must be closed before flattening, which has to open them itself.
    solid->close();
    record->close();
  }
  for (const double x : {0.0, 20.0})
    post(drawing, new VxDbBlockReference({x, 0, 0}, block));
  EXPECT_EQ(VxDbKel::flattenAHLAllBodies(&drawing, view, {}, false), 0);
  // The insertions are 20 apart and the cubes 10 wide, so neither covers the other. Each gives its
  // square of 40. The sides of the hole are inside the cube and must not be drawn, otherwise the
  // sum would be larger.
  EXPECT_NEAR(lengthAdded(), 80, 1e-4);
}

}   // namespace

// The cut must hide the fillet behind it, even though the spline surface of a side face extends beyond the face.
TEST_F(SectionGeometries, SmoothEdgesBehindTheCutAreHidden)
{
  const auto cup = std::make_unique<VxDb3dSolid>();
  VxDbCircle foot({}, upwards, 30), middle({0, 0, 50}, upwards, 38), rim({0, 0, 90}, upwards, 36);
  VxArray<VxDbEntity*> rings = listOf<VxDbEntity*>({&foot, &middle, &rim}), guides;
  VxDbLoftOptions options;
  ASSERT_EQ(cup->createLoftedSolid(rings, guides, nullptr, options), 0);
  VxDb3dSolid peg;
  ASSERT_EQ(peg.createFrustum(30, 6, 6, 6), 0);
  ASSERT_EQ(
    peg.transformBy(VxGeMatrix3d::translation({49, 0, 75}) * VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kYAxis)), 0);
  ASSERT_EQ(cup->booleanOper(VxDb::kBoolUnite, &peg), 0);
  SubentIds crossing;
  // Only the edges where the peg meets the wall lie between two curved faces. The rims of the cup
  // and the end of the peg each adjoin a planar face and stay sharp.
  for (const auto& edge : VxModeler::Topo::VxKelBody(cup->getLockedKELBody()).getEdges())
    if (const auto faces = edge.getFaces(); !faces[0].isPlanar() && !faces.back().isPlanar())
      crossing.add(cup->internalSubentId(edge.entity()));
  // The lock is released before the fillet changes the body.
  cup->unlockKELBody();
  ASSERT_EQ(cup->filletEdges(crossing, listOf({2.}), VxArray<double>(), VxArray<double>()), 0);

  Made made;
  // The line runs through the axis of the peg, so the rear half of the fillet is behind the cut
  // material.
  make(section({{-90, 0, 0}, {90, 0, 0}}, Settings::k2dSection), {cup.get()}, made);
  EXPECT_TRUE(made.tangency.isEmpty());
}

TEST_F(SectionGeometries, SmoothEdgesBesideTheCutAreShown)
{
  const SolidPtr solid = cube();
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, box(30, 10, 10, {0, 10, 0}).get()), 0);
  // The wider block behind the cube has its front face at y = 5. The point is the middle of its
  // vertical edge on the right, beyond the cut, which ends at x = 5.
  const VxGePoint3d corner(15, 5, 0);
  ASSERT_EQ(solid->filletEdges(edgesAt(*solid, &corner), listOf({3.}), VxArray<double>(), VxArray<double>()), 0);
  Made made;
  make(section({{-40, 0, 0}, {40, 0, 0}}, Settings::k2dSection), {solid.get()}, made);
  ASSERT_EQ(made.tangency.length(), 1);
  EXPECT_NEAR(lengthOf(made.tangency), 10, 1e-6);
  VxDbExtents extents;
  EXPECT_EQ(made.tangency[0]->getGeomExtents(extents), 0);
  // With a radius of 3, the fillet meets the front face at x = 15 - 3 = 12. This smooth edge is
  // visible beside the cut, and is drawn over the full height of 10.
  EXPECT_NEAR(extents.minPoint().x, 12, 1e-6);
}
