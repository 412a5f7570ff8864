// Tests of surfaces that keep their profile: extruded, revolved and swept ones.
#include "keptSurfaces.h"

#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbExtensions.h"
#include "dbResbuf.h"
#include "dbSpline.h"
#include "geEntities.h"
#include "kelAttribs.h"
#include "region/dbRegion.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbRevolveProfileData.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <functional>
#include <set>

namespace {

using MadeOfProfiles = DrawnSolids;

const VxGeVector3d up = VxGeVector3d::kZAxis;

// Makes a tube of radius 2 and height 5 without lids, so its area is 2 * pi * 2 * 5 = 20 pi. The
// caller owns the surface. A refused creation fails the test but still returns the object, because
// the fatal ASSERT macros cannot be used in a function that returns a value.
std::unique_ptr<VxDbExtrudedSurface> extruded()
{
  VxDbCircle circle({}, up, 2);
  VxDbSweepOptions options;
  auto surface = std::make_unique<VxDbExtrudedSurface>();
  EXPECT_EQ(surface->createExtrudedSurface(&circle, {0, 0, 5}, options), 0);
  return surface;
}

// Turns a circle of radius 1 about the y axis at a distance of 10. A full turn is a torus with the
// area 4 * pi * pi * 10 * 1 = 40 pi², and smaller angles give their share of it, such as 10 pi²
// for pi / 2.
std::unique_ptr<VxDbRevolvedSurface> ring(double angle = 2 * pi)
{
  VxDbCircle circle({10, 3, 0}, up, 1);
  VxDbRevolveOptions options;
  auto surface = std::make_unique<VxDbRevolvedSurface>();
  EXPECT_EQ(surface->createRevolvedSurface(&circle, {}, {0, 1, 0}, angle, 0, options), 0);
  return surface;
}

// Profile and path are passed by reference and stay with the caller, while the returned surface
// belongs to whoever receives it.
std::unique_ptr<VxDbSweptSurface> swept(VxDbEntity& profile, VxDbEntity& path, VxDbSweepOptions options = {})
{
  auto surface = std::make_unique<VxDbSweptSurface>();
  EXPECT_EQ(surface->createSweptSurface(&profile, &path, options), 0);
  return surface;
}

}   // namespace

// One surface goes through all the steps, so each expectation depends on what the earlier calls
// left behind, and the order matters.
TEST_F(MadeOfProfiles, Extruded)
{
  const auto surface = extruded();
  const VxDbEntity* const profile = surface->getSweepEntity();
  EXPECT_NEAR(areaOf(*surface), 20 * pi, 1e-6);
  // A negative height turns the direction round: the height reads back as 2 and the vector points
  // down. The area becomes 2 * pi * 2 * 2 = 8 pi.
  EXPECT_EQ(surface->setHeight(-2), 0);
  EXPECT_EQ(surface->getSweepEntity(), profile) << "others go on with it";
  EXPECT_EQ(surface->getHeight(), 2);
  EXPECT_EQ(surface->getSweepVec(), VxGeVector3d(0, 0, -2));
  EXPECT_NEAR(areaOf(*surface), 8 * pi, 1e-6);
  VxDbSweepOptions options;
  // The tangent of 1.56 is about 93, so over a height of 2 the wall would lean in by about 185,
  // far more than the radius of 2.
  options.setDraftAngle(1.56);
  EXPECT_EQ(surface->setSweepOptions(options), Velt::InvalidInput);
  EXPECT_EQ(surface->setSweepVec({}), Velt::InvalidInput);
  // Overwrites the refused angle in the local options with the one that the surface still holds.
  surface->getSweepOptions(options);
  EXPECT_EQ(options.draftAngle(), 0);
  EXPECT_NEAR(areaOf(*surface), 8 * pi, 1e-6) << "refused changes leave it alone";
  // A slope of 0.2 over a height of 5 takes 1 off the radius. The result is a cone frustum with
  // radii 2 and 1 and the slant height hypot(1, 5), which has the area pi * (2 + 1) * hypot(1, 5).
  options.setDraftAngle(std::atan(0.2));
  EXPECT_EQ(surface->setExtrude({0, 0, 5}, options), 0);
  EXPECT_NEAR(areaOf(*surface), pi * 3 * std::hypot(1, 5), 1e-6);
  EXPECT_EQ(surface->createExtrudedSurface(nullptr, up, options), Velt::InvalidInput);
  // The surface's own profile is passed back in. As a missing profile gives InvalidInput, the
  // KernelFailure here also shows that the refused call before did not drop the stored profile.
  EXPECT_EQ(surface->createExtrudedSurface(surface->getSweepEntity(), {1, 0, 0}, options), Velt::KernelFailure)
    << "in its own plane a profile leaves no surface";
  VxDbLine line({}, {10, 0, 0});
  // The options still hold the slope of 0.2, so the wall leans by 1 over its height of 5 while the
  // line keeps its length of 10.
  EXPECT_EQ(surface->createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  EXPECT_NEAR(areaOf(*surface), 10 * std::hypot(1, 5), 1e-6) << "a straight profile leans, too";
}

// An ellipse cannot be scaled to such a small size, so the surface must stay as it was, too.
TEST_F(MadeOfProfiles, AreMovedWithTheirProfile)
{
  VxDbEllipse ellipse({}, up, {2, 0, 0}, 0.5);
  VxDbSweepOptions options;
  VxDbExtrudedSurface surface;
  ASSERT_EQ(surface.createExtrudedSurface(&ellipse, {0, 0, 5}, options), 0);
  const double area = areaOf(surface);
  EXPECT_EQ(surface.transformBy(VxGeMatrix3d::scaling(1e-9, {})), Velt::InvalidInput);
  // The comparison is exact on purpose: a refused transformation must not even rebuild the surface
  // with slightly different numbers.
  EXPECT_EQ(areaOf(surface), area);
  EXPECT_EQ(surface.getHeight(), 5);

  // Lengths in the options must be scaled with the surface, so that the next rebuild uses them.
  options.setDraftAngle(0.1);
  options.setStartDraftDist(2);
  options.setEndDraftDist(1);
  VxDbLine line({}, {10, 0, 0});
  ASSERT_EQ(surface.createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  const double drafted = areaOf(surface);
  EXPECT_EQ(surface.transformBy(VxGeMatrix3d::scaling(10, {})), 0);
  // Scaling has already made the height 50, so this call changes no size and serves to build the
  // surface again from its stored profile and options. Draft distances left at 2 and 1 instead of
  // 20 and 10 would give another area.
  EXPECT_EQ(surface.setHeight(50), 0);
  // Areas grow with the square of the scale, hence 10 * 10 = 100.
  EXPECT_NEAR(areaOf(surface), drafted * 100, 1e-6);
  surface.getSweepOptions(options);   // as an action does when it rebuilds the surface
  line.transformBy(VxGeMatrix3d::scaling(10, {}));
  EXPECT_EQ(surface.createExtrudedSurface(&line, {0, 0, 50}, options), 0);
  EXPECT_NEAR(areaOf(surface), drafted * 100, 1e-6);
}

// The extrusion of an area also has the sides of its holes.
TEST_F(MadeOfProfiles, ExtrudedArea)
{
  const VxGePoint3d middle(5, 5, 0);
  const auto corners = pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}});
  VxDb3dPolyline outline(VxDb::kSimplePoly, corners, true), hole(VxDb::kSimplePoly, corners, true);
  // Shrinks the second square about the middle of the first, so that the hole reaches from 3 to 7
  // in x and y and has sides of 4.
  hole.transformBy(VxGeMatrix3d::scaling(0.4, middle));
  std::unique_ptr<VxDbRegion> areas[2];
  VxDb3dPolyline* const outlines[] = {&outline, &hole};
  for (const int i : {0, 1})
  {
    VxArray<VxDbEntity*> curves;
    curves.append(outlines[i]);
    VxArray<VxDbRegion*> regions;
    ASSERT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
    // The created region belongs to the caller, so it is taken over at once, before a later
    // assertion can leave the test.
    areas[i].reset(regions[0]);
  }
  ASSERT_EQ(areas[0]->booleanOper(VxDb::kBoolSubtract, areas[1].get()), 0);
  VxDbExtrudedSurface surface;
  VxDbSweepOptions options;
  ASSERT_EQ(surface.createExtrudedSurface(areas[0].get(), {0, 0, 3}, options), 0);
  // The outer edge measures 40 and the hole 16, so the walls have (40 + 16) * 3 = 168. There are
  // no lids in this sum.
  EXPECT_NEAR(areaOf(surface), 168, 1e-6);

  // Extruding a curved surface extrudes each of its edges.
  VxDbArc half({}, up, 2, 0, pi);
  VxDbExtrudedSurface bent, walls;
  ASSERT_EQ(bent.createExtrudedSurface(&half, {0, 0, 5}, options), 0);
  ASSERT_EQ(walls.createExtrudedSurface(&bent, {0, 10, 0}, options), 0);
  // The half tube has two arcs and two straight edges of length 5. The arcs move within their own
  // planes and each covers a strip 4 wide and 10 long, while each straight edge makes a wall of 5
  // by 10: 80 + 100 = 180. Unlike a full circle, a half circle can be extruded in its plane, as it
  // does not run over itself.
  EXPECT_NEAR(areaOf(walls), 2 * 4 * 10 + 2 * 5 * 10, 1e-6);
}

TEST_F(MadeOfProfiles, Revolved)
{
  // Two turns or a backward turn must give the same torus as one turn, not a surface that covers
  // itself twice.
  for (const double angle : {2 * pi, 4 * pi, -2 * pi})
    EXPECT_NEAR(areaOf(*ring(angle)), 40 * pi * pi, 1e-5);
  const auto surface = ring();
  const VxDbEntity* const circle = surface->getRevolveEntity();
  // The axis was given through the origin, but the point comes back level with the middle of the
  // profile, here the circle's centre at y = 3. Code that compares axis points must expect this
  // shift along the axis.
  EXPECT_EQ(surface->getAxisPnt(), VxGePoint3d(0, 3, 0));
  EXPECT_EQ(surface->setRevolveAngle(pi), 0);
  EXPECT_EQ(surface->getRevolveEntity(), circle);
  EXPECT_NEAR(areaOf(*surface), 20 * pi * pi, 1e-5);
  EXPECT_EQ(surface->setAxisVec({}), Velt::InvalidInput);
  EXPECT_EQ(surface->getAxisVec(), VxGeVector3d(0, 1, 0));

  VxDbLine line({3, 0, 0}, {3, 0, 4});
  VxDbRevolveOptions options;
  // The angle is -pi / 2 and the start angle pi / 2. A line of length 4 at radius 3 makes a
  // quarter of a cylinder, 2 * pi * 3 * 4 / 4 = 6 pi.
  EXPECT_EQ(surface->createRevolvedSurface(&line, {}, up, -pi / 2, pi / 2, options), 0);
  EXPECT_NEAR(areaOf(*surface), 6 * pi, 1e-6);
  VxGePoint3d start;
  // The start angle is applied to the stored profile: (3, 0, 0) turned by pi / 2 about z is (0, 3,
  // 0). The caller's own line must stay where it was, so the surface has to work on a copy.
  EXPECT_EQ(VxDbLine::cast(surface->getRevolveEntity())->getStartPoint(start), 0);
  EXPECT_EQ(start, VxGePoint3d(0, 3, 0));
  EXPECT_EQ(line.startPoint(), VxGePoint3d(3, 0, 0));

  // If the profile cannot be revolved about the new axis, nothing must change.
  EXPECT_EQ(surface->setAxisPnt({0, 3, 0}), Velt::InvalidInput) << "through the whole line";
  // The stored line stands at y = 3 from z = 0 to z = 4. Turned about the x direction at z = 2,
  // its points at z = 1 and z = 3 would run along the same circle, so the surface would cover
  // itself.
  EXPECT_EQ(surface->setRevolve({0, 0, 2}, {1, 0, 0}, pi, options), Velt::InvalidInput) << "through its middle";
  // The point is level with the middle of the line, z = 2, as it was set by the last creation that
  // succeeded.
  EXPECT_EQ(surface->getAxisPnt(), VxGePoint3d(0, 0, 2));
  EXPECT_NEAR(areaOf(*surface), 6 * pi, 1e-6);

  // The profile must tell whether its ends lie on the axis.
  for (const double end : {pi / 2, 0.})
  {
    // The arc starts at (0, 0, -2), on the axis. With pi / 2 it ends at (0, 0, 2), on the axis as
    // well, and with 0 it ends at (2, 0, 0), away from it. One end on the axis is therefore not
    // enough for the answer to be true.
    VxDbArc arc({}, {0, -1, 0}, 2, -pi / 2, end);
    ASSERT_EQ(surface->createRevolvedSurface(&arc, {}, up, 2 * pi, 0, options), 0);
    // The caller has to delete the returned profile, while the data inside is merely looked at.
    const std::unique_ptr<VxDb3dProfile> profile(surface->revolveProfile());
    const auto* const data = vxrxCast<VxDbRevolveProfileData>(VxDb3dProfileData::profileData(profile.get()));
    ASSERT_TRUE(data);
    EXPECT_EQ(data->areEndPointsOnAxis(), end > 0);
  }
}

TEST_F(MadeOfProfiles, LastAndRebuild)
{
  expectKeptAndRebuilt(
    extruded(), file("extruded"), [](VxDbExtrudedSurface& surface) { return surface.setHeight(2); }, 8 * pi);
  // The change halves a quarter ring, which leaves an eighth of the torus: 40 pi² / 8 = 5 pi².
  expectKeptAndRebuilt(
    ring(pi / 2), file("ring"), [](VxDbRevolvedSurface& surface) { return surface.setRevolveAngle(pi / 4); },
    5 * pi * pi);
  VxDbCircle disk({10, 0, 0}, {0, 1, 0}, 1), around({}, up, 10);
  VxDbArc quarter({}, 10, 0, pi / 2);
  // Gives the surface back its own options, so that it is built again from its stored profile and
  // path with no change in shape. The expected areas are therefore those of the surfaces as they
  // were first made.
  const auto rebuild = [](VxDbSweptSurface& surface) {
    VxDbSweepOptions options;
    surface.getSweepOptions(options);
    return surface.setSweepOptions(options);
  };
  expectKeptAndRebuilt(swept(disk, quarter), file("elbow"), rebuild, 10 * pi * pi);
  expectKeptAndRebuilt(swept(disk, around), file("torus"), rebuild, 40 * pi * pi);
}

TEST_F(MadeOfProfiles, Swept)
{
  const VxGeVector3d y(0, 1, 0);
  VxDbArc quarter({}, 10, 0, pi / 2);
  VxDbCircle atArc({10, 0, 0}, y, 1), atOrigin({}, up, 1), elsewhere({30, 5, 7}, {1, 2, 3}, 1);
  VxDb3dPolyline legs(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {0, 0, 10}, {10, 0, 10}}), false);
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}}), true);
  VxDbLine rise({}, {0, 0, 10}), across({-1, 0, 0}, {1, 0, 0});
  VxDbSweepOptions plain, growing, twisted, aligned, pathComes;
  growing.setScaleFactor(2);
  twisted.setTwistAngle(pi);
  aligned.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  pathComes.setAlign(VxDbSweepOptions::kTranslatePathToSweepEntity);
  // Tubes have the area of the circumference times the path length, for example 2 pi * 5 pi = 10
  // pi² along the quarter arc. At the corner, the mitre takes from the inner side what it adds to
  // the outer one, so 2 pi * 20 = 40 pi remains. The growing square has four trapezoids with sides
  // 2 and 4, and each side moves out by 1 over a rise of 10: 4 * 3 * sqrt(101).
  const struct
  {
    const char* what;
    VxDbEntity& profile;
    VxDbEntity& path;
    VxDbSweepOptions& options;
    // The twisted line makes a helicoid. Its area is the integral of 10 * sqrt(1 + (r * pi / 10)²)
    // for r from -1 to 1, about 20.3243, which is why the tolerance below is 1e-3.
    double area;
  } cases[] = {
    {"along an arc", atArc, quarter, plain, 10 * pi * pi},
    {"around a corner", atOrigin, legs, plain, 40 * pi},
    {"growing", outline, rise, growing, 12 * std::sqrt(101)},
    {"twisted", across, rise, twisted, 20.324},
    {"brought onto the path", elsewhere, quarter, aligned, 10 * pi * pi},
    {"the path comes", atOrigin, rise, pathComes, 20 * pi},
  };
  for (const auto& one : cases)
    EXPECT_NEAR(areaOf(*swept(one.profile, one.path, one.options)), one.area, 1e-3) << one.what;
  double length = 0;
  EXPECT_EQ(swept(atArc, quarter)->getPathLength(length), 0);
  EXPECT_NEAR(length, 5 * pi, 1e-9);
  const auto mirrored = swept(atArc, quarter);
  // Mirrors at the plane x = 0, which reverses the sense of an arc. If the ends were exchanged to
  // make up for that, the path would start at (0, 10, 0) instead of (-10, 0, 0).
  EXPECT_EQ(mirrored->transformBy(VxGeMatrix3d::mirroring(VxGePlane({0, 0, 0}, {1, 0, 0}))), 0);
  VxGePoint3d start;
  EXPECT_EQ(VxDbCurve::cast(mirrored->getPathEntity())->getStartPoint(start), 0);
  EXPECT_TRUE(start.isEqualTo({-10, 0, 0}, VxGeTol(1e-9))) << "a path keeps its way in a mirror";

  // A new alignment angle replaces the previous one instead of adding to it.
  VxDbSweepOptions turned;
  const auto bar = swept(outline, rise, turned);
  // A square with half sides of 1 that is turned by an angle reaches cos + sin in x. After pi / 4,
  // the angle pi / 12 must give 1.225; added up, the two would be pi / 3 and give 1.366. The final
  // 0 must bring back exactly the untwisted width of 1.
  for (const double angle : {pi / 4, pi / 12, pi / 4, 0.0})
  {
    turned.setAlignAngle(angle);
    ASSERT_EQ(bar->setSweepOptions(turned), 0);
    VxDbExtents extents;
    EXPECT_EQ(bar->getGeomExtents(extents), 0);
    EXPECT_NEAR(extents.maxPoint().x, std::cos(angle) + std::sin(angle), 1e-3);
  }
  VxDbSweptSurface none;
  EXPECT_EQ(none.createSweptSurface(&atArc, nullptr, plain), Velt::InvalidInput);
  VxDb3dPolyline rising(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {5, 0, 0}, {5, 0, 5}, {5, 5, 5}}), false);
  EXPECT_EQ(none.createSweptSurface(&rising, &rise, plain), Velt::InvalidInput) << "a piece of it lies along the path";
}

// Surfaces return the curves that they were made from, with the path of a sweep or loft. The axis of a revolution is extended by a
// quarter of its length at both ends.
TEST_F(MadeOfProfiles, HandOutTheirCurves)
{
  VxDbLine side({3, 0, 0}, {3, 0, 10}), path({}, {0, 0, 10});
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 1);
  VxDbRevolveOptions revolve;
  VxDbLoftOptions options;
  VxDbRevolvedSurface turned;
  VxDbLoftedSurface lofted;
  // The axis point lies far above the profile, so the axis curve expected below can only come from
  // the profile's own extent, not from the given point.
  ASSERT_EQ(turned.createRevolvedSurface(&side, {0, 0, 99}, up, pi, 0, revolve), 0);
  ASSERT_EQ(lofted.createLoftedSurface(listOf(low, high), listOf(), &path, options), 0);
  const auto curvesOf = [](VxDbSurface& surface) {
    VxArray<VxDbCurve*> curves;
    // The surface is asked through its protocol extension. The curves it returns are new objects
    // that the caller must delete, so they go straight into owning pointers.
    static_cast<VxDb3dProfilePE*>(surface.queryX(VxDb3dProfilePE::desc()))
      ->getProfileCurves(&surface, VxDbSubentId(), curves);
    return std::vector<std::unique_ptr<VxDbCurve>>(curves.begin(), curves.end());
  };
  EXPECT_EQ(curvesOf(*swept(low, path)).size(), 2u);
  EXPECT_EQ(curvesOf(lofted).size(), 3u);
  // The profile comes first and the axis second. The line is 10 long, so the axis gets 2.5 more at
  // either end and reaches from -2.5 to 12.5.
  const auto withAxis = curvesOf(turned);
  ASSERT_EQ(withAxis.size(), 2u);
  VxDbExtents axis;
  EXPECT_EQ(withAxis[1]->getGeomExtents(axis), 0);
  EXPECT_TRUE(axis.minPoint().isEqualTo({0, 0, -2.5}) && axis.maxPoint().isEqualTo({0, 0, 12.5}));
}

// Lines swept along a circle make planar rings, cylinders and cones, in any position, wherever the path starts.
TEST_F(MadeOfProfiles, LinesAreSweptUprightAlongRings)
{
  VxDbSweepOptions plain, aligned, moved;
  aligned.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  moved.setAlign(VxDbSweepOptions::kTranslateSweepEntityToPath);
  // With the path radius of 10, the flat rings have pi * (12² - 10²) = 44 pi, the cylinder 2 pi *
  // 10 * 5 = 100 pi and the cone pi * (10 + 13) * 5 = 115 pi. In the last case the middle of the
  // line is brought onto the circle, so it reaches from 8.5 to 11.5 and makes 2 pi * 10 * 3 = 60
  // pi; with its start there it would be 69 pi.
  const struct
  {
    VxGePoint3d start, end;
    VxDbSweepOptions& options;
    double area;
  } cases[] = {{{10, 0, 0}, {12, 0, 0}, aligned, 44 * pi},   {{0, 10, 0}, {0, 12, 0}, aligned, 44 * pi},
               {{10, 0, -2}, {10, 0, 3}, aligned, 100 * pi}, {{10, 0, 0}, {13, 0, 4}, aligned, 115 * pi},
               {{-12, 0, 0}, {-10, 0, 0}, plain, 44 * pi},   {{30, 0, 0}, {33, 0, 0}, moved, 60 * pi}};
  // Moving and turning line and circle together keeps the area, so a difference here means that
  // the sweep depends on the world axes.
  for (const VxGeMatrix3d& place : {VxGeMatrix3d(), VxGeMatrix3d::rotation(0.9, {1, 0, 0}),
                                    VxGeMatrix3d::translation({3, 4, 5}) * VxGeMatrix3d::rotation(1.2, {1, 2, 3})})
    for (const auto& one : cases)
    {
      // Both curves are made anew for each case, because transformBy changes them in place.
      VxDbLine line(one.start, one.end);
      VxDbCircle ring({}, up, 10);
      line.transformBy(place);
      ring.transformBy(place);
      // The difference of the pointers is the index of the case, which names it in a failure
      // message.
      EXPECT_NEAR(areaOf(*swept(line, ring, one.options)), one.area, 1e-4) << &one - cases;
    }
}

// Each face must keep its colour at its segment of the profile when the surface is rebuilt, in drawings with persistent naming and
// without.
TEST_F(MadeOfProfiles, FacesKeepTheirColours)
{
  // The middles of the three profile segments. The edits below leave the profile in place, so
  // these points still identify the edges at which the faces begin, however the rest of the
  // surface moves.
  const VxGePoint3d pieces[] = {{7.5, 0, 0}, {10, 2.5, 0}, {7.5, 5, 0}};
  VxDb3dPolyline profile(VxDb::kSimplePoly, pointsOf({{5, 0, 0}, {10, 0, 0}, {10, 5, 0}, {5, 5, 0}}), false);
  VxDb3dPolyline above(VxDb::kSimplePoly, pointsOf({{5, 0, 5}, {10, 0, 5}, {10, 5, 5}, {5, 5, 5}}), false);
  VxDbLine rise({5, 0, 0}, {5, 0, 10});
  VxDbSweepOptions plain, narrowing, growing;
  narrowing.setDraftAngle(0.1);
  growing.setScaleFactor(2);
  VxDbRevolveOptions revolve, leaning;
  leaning.setDraftAngle(0.05);
  VxDbLoftOptions loft, ruled;
  ruled.setRuled(true);

  using Change = std::function<Velt::ErrorStatus(VxDbSurface&)>;
  // Wraps an edit for one kind of surface so that edits for all kinds fit in one list. The pointer
  // is needed for its type alone. The cast is unchecked, so an edit must be listed with a surface
  // of its own kind.
  const auto change = [](auto* kind, auto edit) {
    return Change([=](VxDbSurface& surface) { return edit(static_cast<decltype(*kind)>(surface)); });
  };
  VxDbExtrudedSurface extruded;
  VxDbRevolvedSurface revolved;
  VxDbLoftedSurface lofted;
  VxDbSweptSurface swept;
  // Success is 0, so the chain stops at the first creation that fails.
  ASSERT_FALSE(extruded.createExtrudedSurface(&profile, {0, 0, 5}, plain) ||
               revolved.createRevolvedSurface(&profile, {}, {0, 1, 0}, 1, 0, revolve) ||
               lofted.createLoftedSurface(listOf(profile, above), listOf(), nullptr, loft) ||
               swept.createSweptSurface(&profile, &rise, plain));
  const struct
  {
    const VxDbSurface& surface;
    std::vector<Change> changes;
  } cases[] = {
    {extruded,
     {change(&extruded, [](VxDbExtrudedSurface& one) { return one.setHeight(7); }),
      change(&extruded, [&](VxDbExtrudedSurface& one) { return one.setSweepOptions(narrowing); }),
      change(&extruded, [](VxDbExtrudedSurface& one) { return one.setHeight(-3); })}},
    {revolved,
     {change(&revolved, [](VxDbRevolvedSurface& one) { return one.setRevolveAngle(-2); }),
      change(&revolved, [&](VxDbRevolvedSurface& one) { return one.setRevolveOptions(leaning); })}},
    {lofted, {change(&lofted, [&](VxDbLoftedSurface& one) { return one.setLoftOptions(ruled); })}},
    {swept, {change(&swept, [&](VxDbSweptSurface& one) { return one.setSweepOptions(growing); })}},
  };
  for (const auto& one : cases)
    for (const bool isPosted : {false, true})
    {
      SCOPED_TRACE(vxToUtf8(one.surface.isA()->name()) + (isPosted ? " in a drawing" : ""));
      WorkingDrawing working;
      // Every run colours a copy, so the surfaces in the table stay uncoloured for the next one.
      std::unique_ptr<VxDbSurface> surface(VxDbSurface::cast(one.surface.clone()));
      for (int face = 1; face <= 3; ++face)
        EXPECT_EQ(surface->setSubentColor(VxDbSubentId(VxDb::kFaceSubentType, face), VxCmColor::fromIndex(face)), 0);
      // Lists the colours in the order of the profile segments. A face without a colour gives 0
      // and a face that is not found leaves the list shorter, so both show up in the comparison.
      // The body stays locked while its faces are read and must be unlocked before the next edit.
      const auto colours = [&](VxDbSurface& now) {
        std::vector<int> found;
        const VxModeler::Topo::VxKelBody body(now.getLockedKELBody());
        for (const VxGePoint3d& piece : pieces)
          for (const auto& face : body.getFaces())
          {
            const auto edges = face.getOuterLoop().getEdges();
            VxCmColor color;
            if (std::any_of(edges.begin(), edges.end(),
                            [&](const auto& edge) { return edge.getMidPoint().isEqualTo(piece, VxGeTol(1e-6)); }))
              found.push_back(VxDbKel::getColor(face.entity(), color) ? 0 : color.colorIndex());
          }
        now.unlockKELBody();
        return found;
      };
      const std::vector<int> before = colours(*surface);
      // Face numbers need not follow the order of the segments, so this checks just that the three
      // colours are all there. The order found now is what the edits must preserve.
      EXPECT_EQ(std::set<int>(before.begin(), before.end()), (std::set<int>{1, 2, 3}));
      // Posting hands the surface over to the drawing and leaves the local pointer empty. From
      // then on it must be reached through its id.
      const VxDbObjectId id = isPosted ? post(working.drawing, surface.release()) : VxDbObjectId();
      // The edits build on each other: the extrusion is narrowed at height 7 and then turned round
      // with its draft still set.
      for (const Change& edit : one.changes)
      {
        const VxDbObjectPointer<VxDbSurface> open(id, VxDb::kForWrite);
        VxDbSurface& now = isPosted ? *open.object() : *surface;
        EXPECT_EQ(edit(now), 0);
        EXPECT_EQ(colours(now), before);
      }
    }
}

// A reference direction must keep the profile upright along the whole path.
TEST_F(MadeOfProfiles, SweptUprightByAReference)
{
  VxDbSpline path(pointsOf({{0, 0, 0}, {0, 5, 0}, {3, 9, 2}, {8, 10, 6}}));
  // The middle of this short line lies on the start of the path, so the matching edge at the far
  // end must have its middle on the path's end point. That is how the loop below finds it.
  VxDbLine upright({0, 0, -0.1}, {0, 0, 0.1});
  VxGePoint3d end;
  VxGeVector3d along;
  double last = 0;
  ASSERT_FALSE(path.getEndPoint(end) || path.getEndParam(last) || path.getFirstDeriv(last, along));
  VxDbSweepOptions options;
  options.setTwistRefVec(up);
  const auto surface = swept(upright, path, options);
  // If no edge is found, this keeps its length of 1 and the check for 0.2 fails.
  VxGeVector3d leaning = up;   // free edge at the end of the path
  for (const auto& edge : VxModeler::Topo::VxKelBody(surface->getLockedKELBody()).getEdges())
    if (edge.getMidPoint().distanceTo(end) < 0.01)
      leaning = edge.getEndPoint() - edge.getStartPoint();
  surface->unlockKELBody();
  EXPECT_NEAR(leaning.length(), 0.2, 1e-3);
  // The edge may tilt forwards or backwards with the path, but not sideways: it must have no part
  // along the horizontal direction across the path.
  EXPECT_NEAR(leaning.dotProduct(up.crossProduct(along).normal()), 0, 1e-4);
}

// Releases before 27 have no option for the corners of a path. A drawing saved for them marks such records in the extended data,
// and reading must remove the mark.
TEST_F(MadeOfProfiles, RecordsForReleasesWithoutMiters)
{
  constexpr auto other = static_cast<VxDbSweepOptions::MiterOption>(1);
  // Counts the strings (group 1000) stored under this application name. The name itself is group
  // 1001 and does not count, and an object without such data gives 0.
  const auto wordsOf = [](const VxDbObject& object) {
    const std::unique_ptr<resbuf, void (*)(resbuf*)> data(object.xData(L"VELT"), vxutRelRb);
    int count = 0;
    for (const resbuf* item = data.get(); item; item = item->next)
      count += item->type == 1000;
    return count;
  };
  VxDbDatabase drawing;
  auto* const surface = extruded().release();
  VxDbSweepOptions options;
  options.setMiterOption(other);
  EXPECT_EQ(surface->setSweepOptions(options), 0);
  const VxDbObjectId id = post(drawing, surface);
  // Extended data needs a registered application name, so this must come before setXData.
  regAppName(&drawing, L"VELT");
  const std::unique_ptr<resbuf, void (*)(resbuf*)> note(vxutBuildList(1001, L"VELT", 1000, L"note"), vxutRelRb);
  EXPECT_EQ(VxDbObjectPointer<VxDbExtrudedSurface>(id, VxDb::kForWrite)->setXData(note.get()), 0);
  // One release on each side of 27, so that the records are read back both with and without the
  // mark.
  for (const int release : {26, 33})
  {
    ASSERT_EQ(drawing.saveDrawing(file("older"), VxDb::VxDbDwgVersion(release)), 0);
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(file("older")), 0);
    const VxDbObjectPointer<VxDbExtrudedSurface> found(counterpart(read, id), VxDb::kForWrite);
    ASSERT_TRUE(found);
    found->getSweepOptions(options);
    EXPECT_EQ(options.miterOption(), other);
    // The one string left is the note from above. Reading must neither leave the mark behind nor
    // take the note away with it.
    EXPECT_EQ(wordsOf(*found.object()), 1);
    // A new height shows that the surface read back can still be built from its profile: 2 * pi *
    // 2 * 2 = 8 pi.
    EXPECT_EQ(found->setHeight(2), 0);
    EXPECT_NEAR(areaOf(*found.object()), 8 * pi, 1e-6);
  }
  EXPECT_EQ(wordsOf(*VxDbObjectPointer<VxDbExtrudedSurface>(id).object()), 1) << "the drawing itself is not marked";
}

// Other programs may omit the profile. The surface must then keep its shape, even if its height is changed.
TEST_F(MadeOfProfiles, TaggedRecordsWithoutProfile)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, extruded().release());
  ASSERT_EQ(drawing.saveDxf(file("whole")), 0);
  std::ifstream whole(vxToUtf8(file("whole").c_str()));
  std::ofstream part(vxToUtf8(file("part").c_str()));
  bool isOurs = false;
  int left = 0;
  // A DXF file holds pairs of lines, a group code and its value, so both are read together and are
  // kept or dropped together.
  for (std::string code, value; std::getline(whole, code) && std::getline(whole, value);)
  {
    const int group = std::stoi(code);
    // Group 100 starts the data of a class. The flag holds until the next such marker, so groups
    // 90 and 310 of other objects are copied unchanged.
    if (group == 100)
      isOurs = value.find("VxDbExtrudedSurface") != std::string::npos;
    if (isOurs && (group == 90 || group == 310))
      ++left;
    else
      part << code << '\n' << value << '\n';
  }
  // Closing writes out what is still buffered; otherwise the reader could find a shortened file.
  part.close();
  // Makes sure that something was really removed, as the test would otherwise read a complete
  // record.
  ASSERT_GT(left, 2);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDxf(file("part")), 0);
  const VxDbObjectPointer<VxDbExtrudedSurface> found(counterpart(read, id), VxDb::kForWrite);
  ASSERT_TRUE(found);
  EXPECT_EQ(found->getSweepEntity(), nullptr);
  EXPECT_EQ(found->getHeight(), 5);
  // The call succeeds, but there is no profile to build from, so the area stays at the 20 pi of
  // height 5.
  EXPECT_EQ(found->setHeight(2), 0);
  EXPECT_NEAR(areaOf(*found.object()), 20 * pi, 1e-6);
}

// Other programs may write the groups in another order. Groups of later releases must be ignored, and so must surplus numbers of a
// matrix.
TEST_F(MadeOfProfiles, TaggedGroupsInAnyOrder)
{
  enum { Matrix = 46, Marker = 100, Bytes = 310, Application = 1001 };
  VxDbCircle circle({}, up, 1);
  VxDbLine rise({}, {0, 0, 10});
  VxDbSweepOptions options;
  options.setScaleFactor(2);
  options.setTwistRefVec({7, 8, 9});
  options.setAlign(VxDbSweepOptions::kTranslateSweepEntityToPath);
  VxLyDxfOutFiler out(nullptr);
  ASSERT_EQ(swept(circle, rise, options)->dxfOutFields(&out), 0);
  const std::unique_ptr<resbuf, void (*)(resbuf*)> written(out.getResbuf(), vxutRelRb);
  std::vector<std::vector<resbuf>> fields;   // a field with several groups keeps them together
  for (const resbuf* item = written.get(); item; item = item->next)
  {
    // A new field starts when the code differs from the first one of the current field, except
    // that 310 always joins what precedes it. Thus 90, 310, 310, 40 becomes two fields, and
    // another 90 right after the 310s would join the first. Chunks of bytes would be unreadable if
    // they were separated from their length or put in another order.
    if (fields.empty() || (item->type != fields.back()[0].type && item->type != Bytes))
      fields.emplace_back();
    fields.back().emplace_back(item->type, item->value);
  }
  const auto last =
    std::find_if(fields.rbegin(), fields.rend(), [](const auto& field) { return field[0].type == Marker; });
  // The base of the reverse iterator is the field after the last marker. The marker therefore
  // stays in front, and A, B, C after it become C, B, A, while the groups inside each field keep
  // their order.
  std::reverse(last.base(), fields.end());

  VxResbufBuilder chain;
  for (const auto& field : fields)
  {
    for (const resbuf& group : field)
      chain.addCopy(group);
    // Adds one number too many right after the matrix, then a group that the reader does not know.
    // Neither may disturb the fields that follow.
    if (field[0].type == Matrix)
      for (const resbuf& added : {resbuf(Matrix, 77.0), resbuf(74, Int16(1))})
        chain.addCopy(added);
  }
  // Starts the extended data, where the reader must stop and leave the group for others.
  chain.add(Application, L"VELT");
  const std::unique_ptr<resbuf, void (*)(resbuf*)> groups(chain.take(), vxutRelRb);
  VxLyDxfInFiler in(nullptr, groups.get());
  VxDbSweptSurface read;
  ASSERT_EQ(read.dxfInFields(&in), 0);
  EXPECT_TRUE(in.atExtendedData());
  read.getSweepOptions(options);
  EXPECT_EQ(options.scaleFactor(), 2);
  EXPECT_EQ(options.twistRefVec(), VxGeVector3d(7, 8, 9));
  EXPECT_EQ(options.align(), VxDbSweepOptions::kTranslateSweepEntityToPath);
  EXPECT_EQ(options.basePoint(), VxGePoint3d());
  // The types tell whether profile and path were mistaken for each other when the order changed.
  EXPECT_TRUE(VxDbCircle::cast(read.getSweepEntity()) && VxDbLine::cast(read.getPathEntity()));
}
