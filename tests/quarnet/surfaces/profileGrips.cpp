// Tests of changing surfaces by the grips of their profiles and values.
#include "drawnSurfaces.h"

#include "../profileGripTests.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "giRecorder.h"
#include "grips/gripView.h"
#include "kelMeasure.h"
#include "kernelJournal.h"
#include "ownProcess.h"
#include "region/dbRegion.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <malloc.h>

namespace {

using Grip = ProfileGrip;
const VxGeVector3d up = VxGeVector3d::kZAxis;

// Callers pass profiles that are locals and are gone before the surface is used, so the surface
// must not depend on them. A failure is reported with EXPECT_EQ, as ASSERT_EQ cannot be used in a
// function that returns a value; the surface is returned even then.
std::unique_ptr<VxDbSurface> extrude(VxDbEntity& profile, const VxGeVector3d& direction = {0, 0, 5})
{
  auto surface = std::make_unique<VxDbExtrudedSurface>();
  VxDbSweepOptions options;
  EXPECT_EQ(surface->createExtrudedSurface(&profile, direction, options), 0);
  return surface;
}

std::unique_ptr<VxDbSurface> sweep(VxDbEntity& profile, VxDbEntity& path, VxDbSweepOptions options = {})
{
  auto surface = std::make_unique<VxDbSweptSurface>();
  EXPECT_EQ(surface->createSweptSurface(&profile, &path, options), 0);
  return surface;
}

// Radius 2 and height 5 give 2 * pi * 2 * 5 = 20 pi, about 62.832, without end faces. Many
// expectations below build on this area.
std::unique_ptr<VxDbSurface> tubeOfCircle()
{
  VxDbCircle circle({}, up, 2);
  return extrude(circle);
}

// 2 * pi * 1 * 10 is 20 pi, the same area as that of the tube.
std::unique_ptr<VxDbSurface> pipe()
{
  VxDbCircle circle({}, up, 1);
  VxDbLine path({}, {0, 0, 10});
  return sweep(circle, path);
}

std::unique_ptr<VxDbSurface> quarterOfTube()
{
  VxDbLine line({3, 0, 0}, {3, 0, 4});
  VxDbRevolveOptions options;
  auto surface = std::make_unique<VxDbRevolvedSurface>();
  EXPECT_EQ(surface->createRevolvedSurface(&line, {}, up, pi / 2, 0, options), 0);
  return surface;
}

// The wall of this cut cone has an area of pi * (1 + 3) * sqrt(10 * 10 + 2 * 2), about 128.152.
std::unique_ptr<VxDbSurface> funnel()
{
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 3);
  VxDbLoftOptions options;
  auto surface = std::make_unique<VxDbLoftedSurface>();
  EXPECT_EQ(surface->createLoftedSurface(listOf<VxDbEntity*>({&low, &high}), VxArray<VxDbEntity*>(), nullptr, options),
            0);
  return surface;
}

// Returns a loft between equal circles along a curved path.
std::unique_ptr<VxDbSurface> bentTube()
{
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 1);
  VxDbSpline path(pointsOf({{0, 0, 0}, {1, 0, 5}, {0, 0, 10}}));
  VxDbLoftOptions options;
  auto surface = std::make_unique<VxDbLoftedSurface>();
  EXPECT_EQ(surface->createLoftedSurface(listOf<VxDbEntity*>({&low, &high}), VxArray<VxDbEntity*>(), &path, options),
            0);
  return surface;
}

// Two rows and two columns that meet in the corners of a square with sides of 10, so the area is
// 100.
std::unique_ptr<VxDbSurface> network()
{
  VxDbLine low({}, {10, 0, 0}), high({0, 10, 0}, {10, 10, 0}), left({}, {0, 10, 0}), right({10, 0, 0}, {10, 10, 0});
  VxDb3dProfile rows[] = {VxDb3dProfile(&low), VxDb3dProfile(&high)},
                columns[] = {VxDb3dProfile(&left), VxDb3dProfile(&right)};
  VxDbSurface* made = nullptr;
  EXPECT_EQ(VxDbSurface::createNetworkSurface(listOf({&rows[0], &rows[1]}), listOf({&columns[0], &columns[1]}), made),
            0);
  return std::unique_ptr<VxDbSurface>(made);
}

// The circle is drawn away from the path and tilted, so that the result shows what the alignment
// does. Aligned, it stands at the start of the path and at right angles to it; translated, it goes
// there too but keeps its normal (1, 2, 3).
std::unique_ptr<VxDbSurface> elbow(VxDbSweepOptions::AlignOption align)
{
  VxDbCircle circle({30, 5, 7}, {1, 2, 3}, 1);
  VxDbArc quarter({}, 10, 0, pi / 2);
  VxDbSweepOptions options;
  options.setAlign(align);
  return sweep(circle, quarter, options);
}

class ProfileGrips : public SurfacesFromSurfaces
{
protected:
  // Rounds to six decimals, so that tests can compare whole lists with ==.
  static std::vector<double> sizes(const VxGripSession& session)
  {
    std::vector<double> sizes;
    for (const VxDbDimData* one : session.dimensions())
      sizes.push_back(std::round(one->dimension()->measurement() * 1e6) / 1e6);
    return sizes;
  }
  static bool isOnBorder(const VxDbObjectId& id, const VxGePoint3d& point)
  {
    const VxDbObjectPointer<VxDbSurface> surface(id);
    const VxModeler::Topo::VxKelBody body(surface->getLockedKELBody());
    const auto edges = body.getEdges();
    // The answer is stored before the body is unlocked, so that unlocking happens whether or not
    // an edge is near enough.
    const bool isOn = std::any_of(edges.begin(), edges.end(), [&](const auto& edge) {
      VxGePoint3d closest;
      double param = 0;
      return VxModeler::Geom::getClosestPointOnEdge(point, edge.entity(), closest, param) &&
             closest.distanceTo(point) < 1e-6;
    });
    surface->unlockKELBody();
    return isOn;
  }
  // Returns the area after dragging the grip and typing a value, on a new surface.
  double areaWhenTyped(std::unique_ptr<VxDbSurface> surface, Grip::Kind kind, const VxGeVector3d& dragged, double value)
  {
    const VxDbObjectId id = add(std::move(surface));
    VxGripSession session(id, &obliqueView());
    session.pick(gripAt(session, kind));
    // A zero vector stands for typing without a drag before it.
    if (!dragged.isZeroLength())
      session.drag(dragged);
    // The value goes to the first dimension below, so there must be exactly one. An area cannot be
    // -1, so callers can tell this result apart.
    if (session.dimensions().length() != 1)
      return -1;
    // A refused value must return true and commit without an error as well; only the area then
    // shows that the surface stayed as it was.
    EXPECT_TRUE(session.type(session.dimensions()[0], value));
    EXPECT_EQ(session.commit(), 0);
    return areaAt(id);
  }
};

}   // namespace

// The areas follow from the sizes. The tube drawn to a height of 10 has 40 pi. The pipe whose
// start moves by 10 gets a path of sqrt(200), hence 88.858. The axis moves from x = 0 to 1, which
// leaves a radius of 2, while its shift in y has no effect. A corner of the network moves in by 1,
// leaving a trapezoid of (10 + 9) / 2 * 10 = 95.
TEST_F(ProfileGrips, EveryKindIsDragged)
{
  const struct
  {
    // A function rather than a surface, so that each case starts from a new one.
    std::unique_ptr<VxDbSurface> (*make)();
    double area;
    // The counts add up from the curves: 5 for a circle, 3 for a line. The pipe has 5 + 3 = 8, the
    // tube 5 and one each for height and taper.
    int grips;
    // The quarter ends at (0, 3) at first. An offset of (3, -3) takes this end to the start at (3,
    // 0), which must count as a full turn of 24 pi and not as none.
    DraggedGrip dragged;
    double after;
  } cases[] = {
    {tubeOfCircle, 62.832, 7, {Grip::Height, {}, {0, 0, 5}}, 125.664},
    {tubeOfCircle, 62.832, 7, {Grip::Profile, {2, 0, 0}, {1, 0, 0}}, 94.248},
    // The circle moves only within its plane.
    {tubeOfCircle, 62.832, 7, {Grip::Profile, {2, 0, 0}, {1, 0, 7}}, 94.248},
    {pipe, 62.832, 8, {Grip::Path, {0, 0, 10}, {0, 0, 5}}, 94.248},
    {pipe, 62.832, 8, {Grip::Path, {0, 0, 0}, {10, 0, 0}}, 88.858},
    {quarterOfTube, 18.850, 5, {Grip::Turn, {}, {-3, -3, 0}}, 37.699},
    {quarterOfTube, 18.850, 5, {Grip::Turn, {}, {3, -3, 0}}, 75.398},
    {quarterOfTube, 18.850, 5, {Grip::Axis, {}, {1, 5, 0}}, 12.566},
    {quarterOfTube, 18.850, 5, {Grip::RevolvedProfile, {3, 0, 0}, {1, 0, 0}}, 22.668},
    {funnel, 128.152, 10, {Grip::Section, {3, 0, 10}, {-2, 0, 0}}, 62.832},
    {bentTube, 62.188, 13, {Grip::LoftPath, {1, 0, 5}, {-1, 0, 0}}, 62.832},
    {network, 100, 12, {Grip::Guide, {0, 10, 0}, {1, 0, 0}}, 95},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = add(one.make());
    // This session is a temporary, so it is gone before the drag starts.
    EXPECT_EQ(VxGripSession(id, &obliqueView()).grips().length(), one.grips);
    expectDrag(id, one.dragged, one.area, one.after, 1e-4 * one.after, areaAt);
  }
}

// The grip of the taper must lie on the upper edge of the wall, whether a positive angle leads inwards or outwards for
// this profile.
TEST_F(ProfileGrips, TheTaperGripStaysOnTheWall)
{
  VxDbCircle circle({}, up, 2);
  VxDbArc half({}, 2, 0, pi);
  const VxGeVector3d down = -up;
  // The same half circle as above, but run through the other way, as its normal points down.
  VxDbArc clockwise({}, down, 2, 0, pi);
  VxDbPolyline rectangle;
  int corner = 0;
  for (const VxGePoint2d& point : {VxGePoint2d(0, 0), {10, 0}, {10, 5}, {0, 5}})
    rectangle.addVertexAt(corner++, point);
  rectangle.setClosed(true);
  // The slanted height of a wall 5 high whose upper edge moves sideways by 1.
  const double slant = std::hypot(1, 5);
  // The area is the mean of the lower and the upper outline times the slant. The rectangle has 30
  // below and 22 or 38 above, hence 26 and 34; the circle has 4 pi below and 2 pi or 6 pi above,
  // hence 3 pi and 5 pi.
  const struct
  {
    VxDbEntity* profile;
    double inward, outward;   // areas after a drag by 1 to either side
    bool isMirrored;
  } cases[] = {
    {&circle, 3 * pi * slant, 5 * pi * slant, false},        {&circle, 3 * pi * slant, 5 * pi * slant, true},
    {&half, 1.5 * pi * slant, 2.5 * pi * slant, false},      {&half, 1.5 * pi * slant, 2.5 * pi * slant, true},
    {&clockwise, 1.5 * pi * slant, 2.5 * pi * slant, false}, {&rectangle, 26 * slant, 34 * slant, false}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = add(extrude(*one.profile));
    if (one.isMirrored)
    {
      // The pointer is a temporary, so the surface is closed again before the session opens it.
      EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(id, VxDb::kForWrite)
                  ->transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, {1, 0, 0}))),
                0);
    }
    // A reference point at the height of the upper edge; a drag towards it leads inwards.
    const VxGePoint3d middle =
      one.profile == &rectangle ? VxGePoint3d(one.isMirrored ? -5 : 5, 2.5, 5) : VxGePoint3d(0, 0, 5);
    // Drags inwards, outwards beyond the vertical wall, and back. Each drag must start where the previous one ended.
    double reached = 0;
    // The totals are 1, -1, 0.01 and 0, so the last drag starts from a wall that is almost
    // vertical.
    for (const double offset : {1.0, -2.0, 1.01, -0.01})
    {
      // A new session for each offset makes the grip come from the committed surface and not from
      // the previous drag.
      VxGripSession session(id, &obliqueView());
      const int grip = gripAt(session, Grip::Draft);
      ASSERT_GE(grip, 0);
      const auto& own = *static_cast<const ShPrimitiveAppData*>(session.grips()[grip]->appData);
      EXPECT_TRUE(isOnBorder(id, session.grips()[grip]->point));
      // The sign of the grip's direction depends on the profile. Once it is turned towards the
      // middle, a positive offset leads inwards for each of them.
      VxGeVector3d inward = own.direction;
      if (inward.dotProduct(middle - session.grips()[grip]->point) < 0)
        inward.negate();
      session.pick(grip);
      EXPECT_EQ(session.drag(inward * offset), 0);
      EXPECT_EQ(session.commit(), 0);
      reached += offset;
      // The exact comparison works because 1 and 1 - 2 are free of rounding errors, and the later
      // totals are close to 0.
      if (std::abs(reached) == 1)
      {
        EXPECT_NEAR(areaAt(id), reached > 0 ? one.inward : one.outward, 1e-3);
      }
    }
    EXPECT_NEAR(reached, 0, 1e-9);
  }
}

// Each grip has a coordinate system in which the user works during the drag.
TEST_F(ProfileGrips, HaveTheirCoordinateSystems)
{
  const double slant = std::sqrt(0.5);
  // Not const, as the loop moves the surfaces out of the table.
  struct
  {
    std::unique_ptr<VxDbSurface> surface;
    Grip::Kind kind;
    VxGePoint3d origin;
    // For profiles with a normal that is not vertical, x is the z axis crossed with the normal:
    // (1, 2, 3) gives (-2, 1, 0) before scaling. The taper instead works in an upright plane
    // through the axis of the tube, with x pointing up and the normal along the circle.
    VxGeVector3d x, normal;
  } cases[] = {
    {tubeOfCircle(), Grip::Profile, {0, 0, 0}, {1, 0, 0}, up},
    {tubeOfCircle(), Grip::Height, {0, 0, 0}, {1, 0, 0}, up},
    {tubeOfCircle(), Grip::Draft, {-2 * slant, -2 * slant, 0}, up, {-slant, slant, 0}},
    {quarterOfTube(), Grip::RevolvedProfile, {3, 0, 2}, {1, 0, 0}, {0, -1, 0}},
    {quarterOfTube(), Grip::Turn, {0, 0, 2.4}, {1, 0, 0}, up},
    {elbow(VxDbSweepOptions::kAlignSweepEntityToPath), Grip::Profile, {10, 0, 0}, {-1, 0, 0}, {0, 1, 0}},
    {elbow(VxDbSweepOptions::kTranslateSweepEntityToPath),
     Grip::Profile,
     {10, 0, 0},
     VxGeVector3d(-2, 1, 0).normal(),
     VxGeVector3d(1, 2, 3).normal()},
    {elbow(VxDbSweepOptions::kAlignSweepEntityToPath), Grip::Path, {10, 0, 0}, {0, 1, 0}, up},
    {bentTube(), Grip::Section, {0, 0, 0}, {1, 0, 0}, up},
  };
  for (auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = add(std::move(one.surface));
    VxGripSession session(id, &obliqueView());
    const int grip = gripAt(session, one.kind);
    ASSERT_GE(grip, 0);
    VxGePoint3d origin;
    VxGeVector3d x, normal;
    // The results come in the order normal, origin, x, unlike the columns of the table.
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(id)->getGripEntityUCS(session.grips()[grip]->appData, normal, origin, x),
              0);
    EXPECT_TRUE(origin.isEqualTo(one.origin) && x.isEqualTo(one.x) && normal.isEqualTo(one.normal));
  }
}

// A grip is offered only where its movement can be seen: the height from the side, the taper and
// the turn from above.
TEST_F(ProfileGrips, SomeAreSeenFromSomeSidesOnly)
{
  const VxDbObjectId upright = add(tubeOfCircle()), turned = add(quarterOfTube());
  const struct
  {
    VxDbObjectId id;
    VxGeVector3d from;
    Grip::Kind kind;
    bool isSeen;
  } cases[] = {{upright, {0, 0, 1}, Grip::Height, false}, {upright, {0, -1, 0}, Grip::Height, true},
               {upright, {0, -1, 0}, Grip::Draft, false}, {upright, {0, 0, 1}, Grip::Draft, true},
               {turned, {0, -1, 0}, Grip::Turn, false},   {turned, {0, 0, 1}, Grip::Turn, true}};
  for (const auto& one : cases)
  {
    const VxGiViewport view = VxGiViewport::along(one.from, {0, 1, 0});
    EXPECT_EQ(gripAt(VxGripSession(one.id, &view), one.kind) >= 0, one.isSeen) << &one - cases;
  }
  VxGiRecorder picture;
  VxGripSession(upright, &obliqueView()).recordGrips(picture);
  EXPECT_TRUE(picture.complaints().empty());
}

TEST_F(ProfileGrips, DimensionsShowAndTakeSizes)
{
  using Sizes = std::vector<double>;
  // This angle has a tangent of 1/5, so it moves the upper edge of a wall 5 high by 1.
  const double slant = std::atan(0.2), infinite = std::numeric_limits<double>::infinity();
  const VxDbObjectId tube = add(tubeOfCircle()), quarter = add(quarterOfTube());
  const struct
  {
    VxDbObjectId id;
    Grip::Kind kind;
    VxGeVector3d offset;
    // A drag by -9 takes the height to -4, which is shown as 4. The end of the quarter goes from
    // (0, 3) to (-3, 0), (3, 0) or (0, -3), hence pi, 2 pi and 3/2 pi.
    double before, after;
  } shown[] = {{tube, Grip::Height, {0, 0, 3}, 5, 8},
               {tube, Grip::Height, {0, 0, -9}, 5, 4},
               {quarter, Grip::Turn, {-3, -3, 0}, pi / 2, pi},
               {quarter, Grip::Turn, {3, -3, 0}, pi / 2, 2 * pi},
               {quarter, Grip::Turn, {0, -6, 0}, pi / 2, 3 * pi / 2}};
  for (const auto& one : shown)
  {
    SCOPED_TRACE(&one - shown);
    // Nothing is committed here, so the next case must find the old size again, although it uses
    // the same surface.
    VxGripSession session(one.id, &obliqueView());
    session.pick(gripAt(session, one.kind));
    EXPECT_EQ(sizes(session), Sizes{std::round(one.before * 1e6) / 1e6});
    session.drag(one.offset);
    EXPECT_EQ(sizes(session), Sizes{std::round(one.after * 1e6) / 1e6});
  }
  {
    VxGripSession session(tube, &obliqueView());
    session.pick(gripAt(session, Grip::Draft));
    EXPECT_EQ(sizes(session), Sizes{0});
  }
  const struct
  {
    std::unique_ptr<VxDbSurface> (*make)();
    Grip::Kind kind;
    VxGeVector3d dragged;
    // Turns count modulo 2 pi: -pi / 2 becomes 3/2 pi, with 3 * 3/2 pi * 4 = 18 pi, and 5/2 pi
    // becomes pi / 2. Whole turns added to the taper change nothing either, while 3/4 pi or
    // infinity is refused and leaves 20 pi. After a drag to a height of -5, typing 3 gives 12 pi.
    // An area of -1 means that none is expected.
    double value, area;
  } typed[] = {
    {tubeOfCircle, Grip::Height, {}, 8, 32 * pi},
    {tubeOfCircle, Grip::Height, {0, 0, -10}, 3, 12 * pi},
    {tubeOfCircle, Grip::Height, {}, 0, 20 * pi},   // a value that makes no surface is refused
    {tubeOfCircle, Grip::Draft, {}, slant, 3 * pi * std::hypot(1, 5)},
    {tubeOfCircle, Grip::Draft, {}, slant + 2e6 * pi, 3 * pi * std::hypot(1, 5)},
    {tubeOfCircle, Grip::Draft, {}, 3 * pi / 4, 20 * pi},
    {tubeOfCircle, Grip::Draft, {}, infinite, 20 * pi},
    {quarterOfTube, Grip::Turn, {}, -pi / 2, 18 * pi},
    {quarterOfTube, Grip::Turn, {}, 5 * pi / 2, 6 * pi},
    {quarterOfTube, Grip::Turn, {}, 1e300, -1},   // any angle will do, but it must be found quickly
  };
  for (const auto& one : typed)
  {
    const double area = areaWhenTyped(one.make(), one.kind, one.dragged, one.value);
    if (one.area > 0)
    {
      EXPECT_NEAR(area, one.area, 1e-3) << &one - typed;
    }
  }
}

// If the new shape cannot be built, the surface must stay as it was, including edits that were made after the grips
// were shown.
TEST_F(ProfileGrips, WhatCannotBeBuiltIsTakenBack)
{
  // Swept along a quarter of radius 10. Dragging the circle from x = 9 to -1 gives it a radius of
  // 11, more than that of the path, so the sweep would run through itself.
  VxDbCircle disk({10, 0, 0}, {0, 1, 0}, 1);
  VxDbArc quarter({}, 10, 0, pi / 2);
  const struct
  {
    VxDbObjectId id;
    DraggedGrip dragged;
  } cases[] = {{add(tubeOfCircle()), {Grip::Draft, {}, {}}},
               {add(sweep(disk, quarter)), {Grip::Profile, {9, 0, 0}, {-10, 0, 0}}}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const double area = areaAt(one.id);
    VxGripSession session(one.id, &obliqueView());
    const bool isPoint = one.dragged.kind == Grip::Profile;
    const int grip = gripAt(session, one.dragged.kind, isPoint ? &one.dragged.at : nullptr);
    ASSERT_GE(grip, 0);
    const auto& own = *static_cast<const ShPrimitiveAppData*>(session.grips()[grip]->appData);
    // The offset of the taper is not in the table, as its direction is known only from the grip.
    // Going 3 towards the axis is more than the radius of 2 allows.
    const VxGeVector3d offset = isPoint ? one.dragged.offset : own.direction * 3;
    ASSERT_EQ(session.pick(grip), 0);
    EXPECT_EQ(session.drag(offset), Velt::KernelFailure);
    EXPECT_EQ(session.commit(), Velt::KernelFailure);
    EXPECT_NEAR(areaAt(one.id), area, 1e-6);
  }
  const VxDbObjectId tube = cases[0].id;
  VxGripSession session(tube, &obliqueView());
  // Raises the height from 5 to 8 after the session has taken its grips. The pointer is a
  // temporary, so the surface is closed again before the drag.
  EXPECT_EQ(VxDbExtrudedSurface::cast(VxDbObjectPointer<VxDbSurface>(tube, VxDb::kForWrite).object())->setHeight(8), 0);
  session.pick(gripAt(session, Grip::Draft));
  const auto& own = *static_cast<const ShPrimitiveAppData*>(session.grips()[gripAt(session, Grip::Draft)]->appData);
  session.drag(own.direction * 30);
  EXPECT_EQ(session.commit(), Velt::KernelFailure);
  // 32 pi is the area at height 8. Going back to what the session saw first would give 20 pi.
  EXPECT_NEAR(areaAt(tube), 32 * pi, 1e-6);
}

TEST_F(ProfileGrips, SeveralTogether)
{
  const VxDbObjectId id = add(tubeOfCircle());
  VxGripSession session(id, &obliqueView());
  const VxGePoint3d side(2, 0, 0);
  // Both grips get the whole offset, of which the profile could use the 1 and the height the 5.
  session.pick(listOf({gripAt(session, Grip::Height), gripAt(session, Grip::Profile, &side)}));
  EXPECT_EQ(session.drag({1, 0, 5}), 0);
  for (const VxDbDimData* one : session.dimensions())
    EXPECT_TRUE(one->flags & VxDbDimData::kHidden);
  EXPECT_EQ(session.commit(), 0);
  // Radius 3 and height 5 give 30 pi; if the height moved too, it would be 60 pi.
  EXPECT_NEAR(areaAt(id), 30 * pi, 1e-3) << "only the profile moves";
}

TEST_F(ProfileGrips, OfNetworksAndGuidedLofts)
{
  // A deque keeps its elements in place when more are appended. The arrays hold their addresses,
  // which a growing vector would make invalid.
  std::deque<VxDb3dProfile> profiles;
  VxArray<VxDb3dProfile*> along, across;
  for (const double at : {0.0, 5.0, 10.0})
  {
    const VxDbLine row({0, at, 0}, {10, at, 0}), column({at, 0, 0}, {at, 10, 0});
    along.append(&profiles.emplace_back(&row));
    across.append(&profiles.emplace_back(&column));
  }
  VxDbSurface* network = nullptr;
  ASSERT_EQ(VxDbSurface::createNetworkSurface(along, across, network), 0);
  // Six lines with three grips each.
  EXPECT_EQ(VxGripSession(add(SurfacePtr(network)), &obliqueView()).grips().length(), 18);

  VxDbLine low({0, 0, 0}, {10, 0, 0}), high({0, 0, 10}, {10, 0, 10}), left({0, 0, 0}, {0, 0, 10}),
    right({10, 0, 0}, {10, 0, 10});
  VxDbLoftOptions options;
  auto guided = std::make_unique<VxDbLoftedSurface>();
  ASSERT_EQ(guided->createLoftedSurface(listOf<VxDbEntity*>({&low, &high}), listOf<VxDbEntity*>({&left, &right}),
                                        nullptr, options),
            0);
  const VxDbObjectId id = add(std::move(guided));
  VxGripSession session(id, &obliqueView());
  // Two lines' worth of grips, although the loft is made from four lines.
  ASSERT_EQ(session.grips().length(), 6);
  session.pick(0);
  EXPECT_EQ(session.drag({0, 7, 0}), 0);
  EXPECT_EQ(session.commit(), 0);
  VxDbExtents extents;
  const VxDbObjectPointer<VxDbSurface> surface(id);
  ASSERT_EQ(surface->getGeomExtents(extents), 0);
  // The smallest y was 0 and becomes 7 only if the whole body moves, including the section that
  // was not picked. The area then stays 10 * 10.
  EXPECT_NEAR(extents.minPoint().y, 7, 1e-6) << "the body goes along";
  EXPECT_NEAR(areaOf(*surface.object()), 100, 1e-3);
}

TEST_F(ProfileGrips, OfUnusualProfiles)
{
  // A smooth spline shows its fit points, and must still have them after an edit.
  const auto points = pointsOf({{0, 0, 0}, {5, 3, 0}, {10, 0, 0}, {15, 4, 0}});
  VxDbSpline spline(points);
  spline.setType(VxDbSpline::kControlPoints);
  const VxDbObjectId wave = add(extrude(spline));
  {
    VxGripSession session(wave, &obliqueView());
    // The grips must lie at the fit points even though the type was set to control points.
    ASSERT_GE(gripAt(session, Grip::Profile, &points[1]), 0);
    session.pick(gripAt(session, Grip::Profile, &points[1]));
    EXPECT_EQ(session.drag({0, 2, 0}), 0);
    EXPECT_EQ(session.commit(), 0);
    // (5, 3) + (0, 2). The same session is asked after its commit, so its grips must be up to date
    // by then.
    const VxGePoint3d moved(5, 5, 0);
    EXPECT_GE(gripAt(session, Grip::Profile, &moved), 0);
  }
  // A region can only be moved as a whole.
  VxDbCircle circle({}, up, 2);
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&circle}), regions), 0);
  // The caller owns the regions that are made; a single circle gives one.
  const std::unique_ptr<VxDbRegion> region(regions[0]);
  const VxDbObjectId tube = add(extrude(*region));
  {
    VxGripSession session(tube, &obliqueView());
    EXPECT_GE(gripAt(session, Grip::Draft), 0);
    session.pick(gripAt(session, Grip::Profile));
    EXPECT_EQ(session.drag({3, 0, 0}), 0);
    EXPECT_EQ(session.commit(), 0);
    // A tube moved by 3 keeps its 20 pi, while a radius changed from 2 to 5 would give 50 pi.
    EXPECT_NEAR(areaAt(tube), 20 * pi, 1e-3);
  }
  // Dragging the point of a loft makes it longer.
  VxDbPoint tip({0, 0, 4});
  VxDbLoftOptions options;
  auto cone = std::make_unique<VxDbLoftedSurface>();
  ASSERT_EQ(cone->createLoftedSurface(listOf<VxDbEntity*>({&circle, &tip}), VxArray<VxDbEntity*>(), nullptr, options),
            0);
  const VxDbObjectId pointed = add(std::move(cone));
  // The last argument says what is measured, here the highest z, which goes from 4 to 6, instead
  // of the area.
  expectDrag(pointed, {Grip::Section, {0, 0, 4}, {0, 0, 2}}, 4, 6, 1e-6,
             [](const VxDbObjectId& id) { return extentsOf(id).maxPoint().z; });
  // The path is not planar.
  VxDb3dPolyline path(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {0, 0, 10}, {10, 0, 10}, {10, 10, 10}}), false);
  VxDbCircle disk({}, up, 1);
  const VxDbObjectId bent = add(sweep(disk, path));
  VxGripSession session(bent, &obliqueView());
  // Five for the circle and one for each of the four corners of the path.
  EXPECT_EQ(session.grips().length(), 9);
  VxGeVector3d normal, x;
  VxGePoint3d origin;
  EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(bent)->getGripEntityUCS(
              session.grips()[gripAt(session, Grip::Path)]->appData, normal, origin, x),
            Velt::NotPlanar);
}

// Without a view, a height cannot be read from the screen, but it can be typed.
TEST_F(ProfileGrips, WithoutAView)
{
  const VxDbObjectId id = add(tubeOfCircle());
  EXPECT_EQ(gripAt(VxGripSession(id), Grip::Height), -1);
  // This session must live as long as the array below is used, as the data in it belongs to the
  // session's grips.
  const VxGripSession seen(id, &obliqueView());
  VxArray<void*> height;
  height.append(seen.grips()[gripAt(seen, Grip::Height)]->appData);
  const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
  // With flags of 0 the move counts as a drag, which needs a view. It must be refused without
  // changing the surface.
  EXPECT_EQ(surface->moveGripPointsAt(height, {0, 0, 1}, 0), Velt::InvalidInput);
  EXPECT_NEAR(areaOf(*surface.object()), 20 * pi, 1e-6);
  // The same offset is accepted once it is flagged as typed: a height of 6 gives 2 * pi * 2 * 6 =
  // 24 pi.
  EXPECT_EQ(surface->moveGripPointsAt(height, {0, 0, 1}, GripMove::Typed), 0);
  EXPECT_NEAR(areaOf(*surface.object()), 24 * pi, 1e-6);
}

// A single grip remains in this mode, on the axis of the tube at half its height of 5.
TEST_F(ProfileGrips, WithoutAssociativePersistence)
{
  // The setting belongs to the host application, so in this process it would also affect tests
  // that run later.
  RUN_IN_OWN_PROCESS({
    (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(true);
    const VxGripSession session(add(tubeOfCircle()), &obliqueView());
    EXPECT_EQ(session.status(), 0);
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(0, 0, 2.5));
  });
}

TEST_F(ProfileGrips, NothingIsLeftOfACancelledDrag)
{
  const VxDbObjectId id = add(tubeOfCircle());
  const auto cancelledDrag = [&] {
    VxGripSession session(id, &obliqueView());
    session.pick(gripAt(session, Grip::Height));
    // Each sample has another height, from 5.1 to 15, so none can reuse the shape of the one
    // before.
    for (int i = 1; i <= 100; ++i)
      EXPECT_EQ(session.drag({0, 0, i * 0.1}), 0);
    session.cancel();
  };
  // The first run allocates whatever is made once and then kept, so that only growth by the second
  // is measured. 10000 bytes for 100 samples allow 100 bytes for each.
  cancelledDrag();
  const size_t before = mallinfo2().uordblks;
  cancelledDrag();
  EXPECT_LT(mallinfo2().uordblks, before + 10000);
  EXPECT_NEAR(areaAt(id), 20 * pi, 1e-6);
}

// Each sample of a drag must build the surface only once, and getting all grips at most once.
TEST_F(ProfileGrips, ADragCostsWhatItBuilds)
{
  const VxDbObjectId id = add(funnel());
  VxGripSession session(id, &obliqueView());
  const VxGePoint3d side(3, 0, 10);
  // Picked before the counting starts, so that only requests made by the drag are counted.
  session.pick(gripAt(session, Grip::Section, &side));
  EXPECT_EQ(timesAsked("loftProfiles", [&] { session.drag({-1, 0, 0}); }), 1);
  EXPECT_LE(timesAsked("loftProfiles", [&] { VxGripSession(id, &obliqueView()); }), 1);
}
