// Tests of creating lofts, networks and blends from profiles, and of the faces to which they are tangent.
#include "edgeRefs.h"
#include "surfaceShapes.h"

#include "../modelledSolids.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "dbPolyline.h"
#include "region/dbRegion.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "vxText.h"

#include <cmath>
#include <deque>

namespace {

using Paths = VxArray<VxDbFullSubentPath>;

using LoftedCreators = InWorkingDrawing;

// Owns the profiles and offers them as the list of pointers that the creators take. The list
// points into the deque of the same object, so a copy would still refer to the profiles of the
// original. Base allows a list of pointers to a base class.
template<class Profile, class Base = Profile>
class Profiles
{
public:
  // Makes one profile from each argument, in the same order. Without arguments the list is empty,
  // which the tests use where there are no guides.
  template<class... Sources>
  explicit Profiles(const Sources&... sources)
  {
    (add(sources), ...);
  }
  template<class Source>
  void add(const Source& source)
  {
    // Adding at the end of a deque does not move its elements, so the pointers already in the list
    // stay valid. A vector could move them when it grows.
    m_list.append(&m_owners.emplace_back(source));
  }
  Profile& operator[](int i) { return m_owners[i]; }
  // This conversion allows passing the object directly to the functions under test.
  operator const VxArray<Base*>&() const { return m_list; }

private:
  std::deque<Profile> m_owners;
  VxArray<Base*> m_list;
};
using LoftProfiles = Profiles<VxDbLoftProfile>;

// Looks only at the first face, which is enough for a blend with a single face. The body is locked
// just for the evaluation, and the normal is returned as a value, so it remains valid after
// unlocking.
VxGeVector3d normalAt(VxDbSurface& surface, const VxGePoint3d& point)
{
  VxGeVector3d normal;
  EXPECT_TRUE(VxModeler::Topo::VxKelBody(surface.getLockedKELBody()).getFaceAt(0).evalNormalAtPoint(point, normal));
  surface.unlockKELBody();
  return normal;
}

}   // namespace

TEST_F(LoftedCreators, Lofts)
{
  VxDbCircle low({}, {0, 0, 1}, 1), high({0, 0, 10}, {0, 0, 1}, 3);
  const double area = pi * 4 * std::hypot(2, 10);
  VxDbLoftOptions options;
  VxDbSurface* made = nullptr;
  const LoftProfiles none;
  {
    LoftProfiles sections(&low, &high);
    ASSERT_EQ(VxDbSurface::createLoftedSurface(sections, none, nullptr, options, made), 0);
    const SurfacePtr surface(made);
    EXPECT_TRUE(VxDbLoftedSurface::cast(made));
    // This form of the function only returns the surface. It is not in a drawing and belongs to
    // the caller.
    EXPECT_TRUE(made->objectId().isNull());
    EXPECT_NEAR(areaOf(*surface), area, 1e-3);

    VxDbObjectId id;
    // The circles are not in the drawing, so an action would have no objects to depend on. The
    // function refuses this instead of making a surface that does not follow.
    EXPECT_EQ(VxDbSurface::createLoftedSurface(sections, none, nullptr, options, true, id), Velt::InvalidInput)
      << "nothing to follow";
    EXPECT_TRUE(id.isNull());
    ASSERT_EQ(VxDbSurface::createLoftedSurface(sections, none, nullptr, options, false, id), 0);
    EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbLoftedSurface>(id).object()), area, 1e-3);
  }
  // A loft that starts at an edge of a solid is returned as a surface of the plain class.
  auto* const cylinder = new VxDb3dSolid;
  EXPECT_EQ(cylinder->createFrustum(4, 1, 1, 1), 0);
  // The cylinder is 4 high and centered on the origin. Moved down by 2, its upper rim is at height
  // 0 with radius 1, exactly where the lower circle was, so the area must be the same as before.
  EXPECT_EQ(cylinder->transformBy(VxGeMatrix3d::translation({0, 0, -2})), 0);
  const VxDbObjectId id = post(drawing(), cylinder);
  LoftProfiles mixed(pathRef(edgeAt<VxDb3dSolid>(id, {-1, 0, 0})), &high);
  // With continuity 0 the loft may have a crease at the rim. If it were tangent to the side of the
  // cylinder, it would not be the plain cone that the area describes.
  mixed[0].setContinuity(0);
  ASSERT_EQ(VxDbSurface::createLoftedSurface(mixed, none, nullptr, options, made), 0);
  const SurfacePtr surface(made);
  EXPECT_EQ(made->isA(), VxDbSurface::desc());
  EXPECT_NEAR(areaOf(*surface), area, 1e-3);
}

// A loft to a point has a sharp apex unless another continuity is set, however the point is given.
TEST_F(LoftedCreators, ATipIsSharpHoweverItIsGiven)
{
  const VxDbPoint tip(VxGePoint3d(0, 0, 4));
  VxDbCircle base({}, {0, 0, 1}, 3);
  const VxDbObjectId id = post(drawing(), new VxDbPoint(tip.position()));
  VxDbLoftProfile assigned;
  // A profile that gets its content by assignment from the base class must recognize the point as
  // well. The constructors are tested separately in the loop.
  assigned = VxDb3dProfile(VxDbFullSubentPath(id, VxDbSubentId()));
  const LoftProfiles none;
  VxDbLoftOptions options;
  for (const VxDbLoftProfile& end : {VxDbLoftProfile(&tip), VxDbLoftProfile(tip.position()),
                                     VxDbLoftProfile(pathRef({id, VxDbSubentId()})), assigned})
  {
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createLoftedSurface(LoftProfiles(&base, end), none, nullptr, options, made), 0);
    // A sharp cone with radius 3 and height 4 has a slant height of 5, so its side has pi * 3 * 5
    // = 15 pi. A rounded tip would have another area.
    EXPECT_NEAR(areaOf(*SurfacePtr(made)), 15 * pi, 1e-3);
  }
}

TEST_F(LoftedCreators, FollowWhatTheyAreMadeFrom)
{
  const VxDbObjectId low = post(drawing(), new VxDbCircle({}, {0, 0, 1}, 1));
  const VxDbObjectId high = post(drawing(), new VxDbCircle({0, 0, 10}, {0, 0, 1}, 3));
  auto* const frustum = new VxDb3dSolid;
  EXPECT_EQ(frustum->createFrustum(4, 1, 1, 1), 0);
  const VxDbObjectId cylinder = post(drawing(), frustum);
  const LoftProfiles none;
  VxDbLoftOptions options;
  // A surface that was made by an action knows the id of the action, otherwise this id is null.
  const auto isWatched = [](const VxDbObjectId& id) {
    return !VxDbObjectPointer<VxDbSurface>(id)->creationActionBodyId().isNull();
  };

  VxDbObjectId follower, loose, watched;
  LoftProfiles curves(pathRef({low, VxDbSubentId()}), pathRef({high, VxDbSubentId()}));
  ASSERT_EQ(VxDbSurface::createLoftedSurface(curves, none, nullptr, options, true, follower), 0);
  ASSERT_EQ(VxDbSurface::createLoftedSurface(curves, none, nullptr, options, false, loose), 0);
  // Here the cylinder is not moved, so its upper rim is at height 2.
  LoftProfiles mixed(pathRef(edgeAt<VxDb3dSolid>(cylinder, {-1, 0, 2})), pathRef({high, VxDbSubentId()}));
  ASSERT_EQ(VxDbSurface::createLoftedSurface(mixed, none, nullptr, options, false, watched), 0);
  // The loft from the edge of the solid has an action although none was requested. For plain
  // curves the argument alone decides.
  EXPECT_TRUE(isWatched(follower) && !isWatched(loose) && isWatched(watched));

  ASSERT_EQ(vxdbBeginUndoGroup(&drawing()), 0);
  VxDbObjectPointer<VxDbCircle>(high, VxDb::kForWrite)->setRadius(2);
  ASSERT_EQ(vxdbEndUndoGroup(&drawing()), 0);
  // The radius of the upper circle went from 3 to 2, so the follower now has pi * (1 + 2) *
  // hypot(1, 10). The loose surface keeps the area for radius 3.
  EXPECT_NEAR(areaAt(follower), pi * 3 * std::hypot(1, 10), 1e-3);
  EXPECT_NEAR(areaAt(loose), pi * 4 * std::hypot(2, 10), 1e-3);
}

TEST_F(LoftedCreators, ConesFollowTheirTip)
{
  const VxDbObjectId base = post(drawing(), new VxDbCircle({}, {0, 0, 1}, 2)),
                     point = post(drawing(), new VxDbPoint({0, 0, 6})), cube = postBox(drawing(), 2, 2, 2);
  VxDbLoftProfile corner;
  corner.setContinuity(0);
  // The profile refers to a corner of the cube. Its entity is a point at that corner, which is
  // read below to learn where the corner is.
  ASSERT_EQ(corner.set(VxDbVertexRef(VxDbFullSubentPath(cube, VxDbSubentId(VxDb::kVertexSubentType, 1)))), 0);
  const VxDbPoint* const place = VxDbPoint::cast(corner.entity());
  ASSERT_TRUE(place);
  const LoftProfiles none, onPoint(pathRef({base, VxDbSubentId()}), VxDbObjectPointer<VxDbPoint>(point).object()),
    onCorner(pathRef({base, VxDbSubentId()}), corner);
  // The test does not assume which corner has number 1. It calculates the shift that takes this
  // corner to (0, 0, 12), wherever it is now.
  const VxGeVector3d shift = VxGePoint3d(0, 0, 12) - place->position();
  VxDbLoftOptions options;
  VxDbObjectId toPoint, toCorner;
  ASSERT_EQ(VxDbSurface::createLoftedSurface(onPoint, none, nullptr, options, true, toPoint), 0);
  ASSERT_EQ(VxDbSurface::createLoftedSurface(onCorner, none, nullptr, options, true, toCorner), 0);
  // Only the cone to the point is checked before the change. The other one is still skewed,
  // because the corner is not above the middle of the circle.
  EXPECT_NEAR(areaAt(toPoint), 2 * pi * std::hypot(2, 6), 1e-3);

  ASSERT_EQ(vxdbBeginUndoGroup(&drawing()), 0);
  VxDbObjectPointer<VxDbPoint>(point, VxDb::kForWrite)->setPosition({0, 0, 12});
  VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation(shift));
  ASSERT_EQ(vxdbEndUndoGroup(&drawing()), 0);
  // Both tips are now at height 12 above a circle of radius 2, so the two cones must have the same
  // area of pi * 2 * hypot(2, 12).
  for (const VxDbObjectId& cone : {toPoint, toCorner})
    EXPECT_NEAR(areaAt(cone), 2 * pi * std::hypot(2, 12), 1e-3);
}

// No action can follow a region, so the surface must be made without one.
TEST_F(LoftedCreators, AreasAsSections)
{
  VxDbCircle circle({0, 0, 5}, {0, 0, 1}, 4);
  VxArray<void*> curves, regions;
  curves.append(&circle);
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  // The region is handed over to the drawing like the circles. It has radius 4 and lies halfway
  // between two circles of radius 2.
  const VxDbObjectId ids[] = {post(drawing(), new VxDbCircle({}, {0, 0, 1}, 2)),
                              post(drawing(), static_cast<VxDbRegion*>(regions[0])),
                              post(drawing(), new VxDbCircle({0, 0, 10}, {0, 0, 1}, 2))};
  LoftProfiles sections;
  for (const VxDbObjectId& id : ids)
    sections.add(VxDbObjectPointer<VxDbEntity>(id).object());
  VxDbLoftOptions options;
  // Ruled sections give two equal cones, each with pi * (2 + 4) * hypot(2, 5). A smooth loft would
  // have no such simple area.
  options.setRuled(true);
  VxDbObjectId surface;
  ASSERT_EQ(VxDbSurface::createLoftedSurface(sections, LoftProfiles(), nullptr, options, true, surface), 0);
  EXPECT_NEAR(areaAt(surface), 2 * pi * 6 * std::hypot(2, 5), 1e-3);
}

TEST_F(LoftedCreators, TheFirstSectionAgainClosesTheLoft)
{
  std::vector<VxDbObjectId> circles;
  for (int i = 0; i < 4; ++i)
  {
    auto* const circle = new VxDbCircle({10, 0, 0}, {0, 1, 0}, 1);
    // The four circles are at 0, 90, 180 and 270 degrees on a torus with radii 10 and 1, whose
    // area is 40 pi * pi.
    EXPECT_EQ(circle->transformBy(VxGeMatrix3d::rotation(i * pi / 2, {0, 0, 1})), 0);
    circles.push_back(post(drawing(), circle));
  }
  circles.push_back(
    // On the same axis as the first circle, so a loft through it and back to the first would intersect itself.
    post(drawing(), new VxDbCircle({10, 5, 0}, {0, 1, 0}, 1)));
  // Repeating the first section gives the whole torus. Without it the last quarter is missing,
  // which leaves 30 pi * pi. Two opposite circles are enough for a ring, but one circle given
  // twice is not a loft.
  const struct
  {
    std::vector<int> sections;
    Velt::ErrorStatus status;
    double area;
  } cases[] = {{{0, 1, 2, 3, 0}, Velt::Ok, 40 * pi * pi},
               {{0, 1, 2, 3}, Velt::Ok, 30 * pi * pi},
               {{0, 2, 0}, Velt::Ok, 40 * pi * pi},   // sections of the same torus
               {{1, 0, 1}, Velt::Ok, 40 * pi * pi},
               {{0, 4, 0}, Velt::InvalidInput, 0},
               {{0, 0}, Velt::InvalidInput, 0}};
  for (const auto& one : cases)
  {
    LoftProfiles sections;
    for (const int i : one.sections)
      sections.add(pathRef({circles[i], VxDbSubentId()}));
    VxDbLoftOptions options;
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createLoftedSurface(sections, LoftProfiles(), nullptr, options, made), one.status);
    // A refused loft leaves the pointer null, and there is nothing more to check for that case.
    if (!made)
      continue;
    const SurfacePtr surface(made);
    // The shape between the sections is only close to a torus, so 2 % are allowed.
    EXPECT_NEAR(areaOf(*surface), one.area, 0.02 * one.area);
    // The options passed in did not ask for a closed loft. The surface must have derived this from
    // the repeated section.
    VxDbLoftedSurface::cast(made)->getLoftOptions(options);
    EXPECT_EQ(options.closed(), one.sections.front() == one.sections.back());
  }
}

TEST_F(LoftedCreators, Networks)
{
  std::deque<VxDbLine> lines;
  Profiles<VxDb3dProfile> us, vs;
  // All lines lie on the surface z = x * y / 10. For example, the line at y = 5 ends at (10, 5,
  // 5), and the one at x = 10 passes through the same point. Each curve therefore meets all curves
  // of the other direction.
  for (const double at : {5, 0, 10})   // in any order, as selected by a user
  {
    us.add(&lines.emplace_back(VxGePoint3d(0, at, 0), VxGePoint3d(10, at, at)));
    vs.add(&lines.emplace_back(VxGePoint3d(at, 0, 0), VxGePoint3d(at, 10, at)));
  }
  VxDbSurface* made = nullptr;
  ASSERT_EQ(VxDbSurface::createNetworkSurface(us, vs, made), 0);
  SurfacePtr surface(made);
  // This is the area of z = x * y / 10 over a square of side 10. Curves taken in the order given,
  // 5, 0, 10, would not give this surface.
  EXPECT_NEAR(areaOf(*surface), 128.079, 2e-3);
  ASSERT_TRUE(VxDbLoftedSurface::cast(made));
  EXPECT_EQ(VxDbLoftedSurface::cast(made)->loftSurfaceType(), VxDbLoftedSurface::kLoftNetworkSurf);
  // A network is not described by loft options, so setting them must be refused.
  EXPECT_EQ(VxDbLoftedSurface::cast(made)->setLoftOptions(VxDbLoftOptions()), Velt::InvalidInput);

  // Files must keep the kind of the surface, so what is read is still a network.
  const VxDbObjectId id = post(drawing(), surface.release());
  ASSERT_EQ(drawing().saveDxf(file("network")), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDxf(file("network")), 0);
  const VxDbObjectPointer<VxDbLoftedSurface> found(counterpart(read, id));
  ASSERT_TRUE(found);
  EXPECT_EQ(found->loftSurfaceType(), VxDbLoftedSurface::kLoftNetworkSurf);
  // A network keeps the curves of one direction as guides, so all three must be back after
  // reading.
  EXPECT_EQ(found->numGuideCurves(), 3);

  VxDbCircle round({}, {0, 0, 1}, 5);
  // A closed curve cannot run from one side of the network to the other. The refusal must also
  // reset the pointer, which still holds the address of the earlier surface.
  vs.add(&round);
  EXPECT_EQ(VxDbSurface::createNetworkSurface(us, vs, made), Velt::InvalidInput);
  EXPECT_FALSE(made);

  // The east line ends at (9010, 10, 2), but the north line at (9010, 10, 0). The other three
  // corners fit, so the message must name this one and the gap of 2.
  VxDbLine south({9000, 0, 0}, {9010, 0, 0}), north({9000, 10, 0}, {9010, 10, 0}), west({9000, 0, 0}, {9000, 10, 0}),
    east({9010, 0, 0}, {9010, 10, 2});
  std::wstring printed;
  vxutSetOutput([&printed](const wchar_t* text) { printed += text; });
  EXPECT_EQ(VxDbSurface::createNetworkSurface(Profiles<VxDb3dProfile>(&south, &north),
                                              Profiles<VxDb3dProfile>(&west, &east), made),
            Velt::KernelFailure);
  // The output is reset before the comparison, because the function set above writes to a local
  // string.
  vxutSetOutput({});
  EXPECT_EQ(printed, L"Two curves miss each other by 2 near (9010, 10, 0).\n");

  // Curves with a corner are smoothed, but must keep their distance from each other.
  Profiles<VxDb3dProfile> ends, bent;
  // The two curves are the same arc and line, one moved by 10 along x. As long as both are
  // smoothed in the same way, the width is 10 at every height and the area is 10 * 10 = 100.
  for (const double at : {0.0, 10.0})
  {
    VxDbPolyline line;
    line.addVertexAt(0, {at, 0}, 0.2);
    line.addVertexAt(1, {at + 2, 5});
    line.addVertexAt(2, {at, 10});
    bent.add(&line);
    ends.add(&lines.emplace_back(VxGePoint3d(0, at, 0), VxGePoint3d(10, at, 0)));
  }
  ASSERT_EQ(VxDbSurface::createNetworkSurface(ends, bent, made), 0);
  EXPECT_NEAR(areaOf(*SurfacePtr(made)), 100, 1e-3);
}

// Blends from the edge of a floor to the lower edge of a wall.
TEST_F(LoftedCreators, Blends)
{
  const VxDbObjectId floor = post(drawing(), surfaceAround({{0, 0, 0}, {5, 0, 0}, {5, 4, 0}, {0, 4, 0}}).release());
  const VxDbObjectId wall = post(drawing(), surfaceAround({{8, 0, 3}, {8, 4, 3}, {8, 4, 9}, {8, 0, 9}}).release());
  LoftProfiles borders(pathRef(edgeAt<VxDbSurface>(floor, {5, 2, 0})), pathRef(edgeAt<VxDbSurface>(wall, {8, 2, 3})));
  VxDbBlendOptions options;
  options.setSolid(true);   // without effect: a blend between surfaces stays a surface
  // With continuity 0 the blend is a flat strip from (5, 2, 0) to (8, 2, 3), which is 3 * sqrt(2)
  // long and 4 wide. With continuity 1 it must bend to leave the floor and reach the wall
  // smoothly.
  for (const Int16 continuity : {0, 1})
  {
    borders[0].setContinuity(continuity);
    borders[1].setContinuity(continuity);
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createBlendSurface(&borders[0], &borders[1], &options, made), 0);
    const SurfacePtr surface(made);
    const double straight = 12 * std::sqrt(2);
    // Comparing two conditions with EXPECT_EQ checks both cases at once: the area must be that of
    // the flat strip for continuity 0 and must differ from it for 1.
    EXPECT_EQ(std::abs(areaOf(*surface) - straight) < 1e-6, continuity == 0);
    // At the floor the normal must be vertical and at the wall horizontal, but only if the blend
    // is tangent. Its sign does not matter.
    EXPECT_EQ(normalAt(*surface, {5, 2, 0}).isParallelTo({0, 0, 1}, VxGeTol(1e-6, 1e-6)), continuity == 1);
    EXPECT_EQ(normalAt(*surface, {8, 2, 3}).isParallelTo({1, 0, 0}, VxGeTol(1e-6, 1e-6)), continuity == 1);
  }
  VxDbSurface* made = nullptr;
  EXPECT_EQ(VxDbSurface::createBlendSurface(&borders[0], nullptr, &options, made), Velt::InvalidInput);

  // In the drawing an action makes the blend, which must follow both surfaces.
  VxDbObjectId id;
  // The loop left both at 1. Flat strips are needed here, so that the area after the move can be
  // calculated.
  borders[0].setContinuity(0);
  borders[1].setContinuity(0);
  ASSERT_EQ(VxDbSurface::createBlendSurface(&borders[0], &borders[1], &options, true, id), 0);
  EXPECT_EQ(VxDbObjectPointer<VxDbLoftedSurface>(id)->loftSurfaceType(), VxDbLoftedSurface::kLoftBlendSurf);
  ASSERT_EQ(vxdbBeginUndoGroup(&drawing()), 0);
  VxDbObjectPointer<VxDbSurface>(wall, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({1, 0, 0}));
  ASSERT_EQ(vxdbEndUndoGroup(&drawing()), 0);
  // The wall is now at x = 9, so the strip goes 4 across and 3 up. It is 5 long and 4 wide, which
  // gives 20.
  EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbLoftedSurface>(id).object()), 20, 1e-6);
}

// A loft that starts at an edge of a solid must be tangent to the face which it continues.
TEST_F(LoftedCreators, LoftsAreTangentToTheirFirstFace)
{
  const VxDbObjectId id = post(drawing(), cube().release());
  // Returns the path of a single face as a list, in the form in which preferred faces are passed.
  const auto faceTowards = [&](const VxGeVector3d& direction) {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    Paths faces;
    faces.append({id, facesTowards(*solid.object(), direction)[0]});
    return faces;
  };
  const VxGeVector3d x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  // The edge lies between the top and the side towards x. Going up continues that side, and going
  // along x continues the top. In the last case the loft goes up, but the preferred top must win
  // over the side. A zero vector means that no face is preferred.
  const struct
  {
    VxGeVector3d to, expected, preferred;
  } cases[] = {{z, x, {}}, {x, z, {}}, {z, z, z}};
  for (const auto& one : cases)
  {
    VxDbLoftProfileData edge;
    ASSERT_TRUE(edge.set(edgeAt<VxDb3dSolid>(id, {5, 0, 5})));
    // The second section is the same edge, moved by 5 in the direction of the case.
    VxDbLoftProfileData line(new VxDbLine(VxGePoint3d(5, -5, 5) + one.to * 5, VxGePoint3d(5, 5, 5) + one.to * 5),
                             false);
    VxArray<VxDbLoftProfileData*> sections, none;
    sections.append(&edge);
    sections.append(&line);
    VxDbLoftProfileData::setProfileFaceSubents(
      sections, none, nullptr, true, one.preferred.isZeroLength() ? Paths() : faceTowards(one.preferred), Paths());
    // One edge needs exactly one face, although two faces meet there.
    ASSERT_EQ(edge.getFaceSubentPathArray().length(), 1);
    EXPECT_EQ(edge.getFaceSubentPathArray()[0], faceTowards(one.expected)[0]);
  }

  // A loft from the edges around the top continues the sides. If the top is preferred, it must be tangent to the top at
  // all edges.
  Paths rim;
  // The edges are listed in the order of the directions x, y, -x and -y, in which the faces are
  // compared below.
  for (const VxGePoint3d& middle :
       {VxGePoint3d(5, 0, 5), VxGePoint3d(0, 5, 5), VxGePoint3d(-5, 0, 5), VxGePoint3d(0, -5, 5)})
    rim.append(edgeAt<VxDb3dSolid>(id, middle));
  const auto outlineAt = [](double height) {
    return new VxDb3dPolyline(VxDb::kSimplePoly,
                              pointsOf({{5, -5, height}, {5, 5, height}, {-5, 5, height}, {-5, -5, height}}), true);
  };
  for (const bool prefersTop : {false, true})
  {
    VxDbLoftProfileData outline, above(outlineAt(10), false);
    // The profile consists of one closed curve together with the four edges which it follows, so
    // it needs a face for each of them.
    outline.set(outlineAt(5), rim, false);
    VxArray<VxDbLoftProfileData*> sections, none;
    sections.append(&outline);
    sections.append(&above);
    VxDbLoftProfileData::setProfileFaceSubents(sections, none, nullptr, true, prefersTop ? faceTowards(z) : Paths(),
                                               Paths());
    const Paths& faces = outline.getFaceSubentPathArray();
    // One face per edge is expected even if the top is preferred: the same face is then listed
    // four times.
    ASSERT_EQ(faces.length(), 4);
    const VxGeVector3d sides[] = {x, y, -x, -y};
    for (int i = 0; i < 4; ++i)
      EXPECT_EQ(faces[i], faceTowards(prefersTop ? z : sides[i])[0]) << i;
  }
}

TEST_F(LoftedCreators, OptionsAndTheDrawing)
{
  VxDbHeader& header = *drawing().header();
  // Sets all five flags, one for each of the options checked below.
  constexpr Int16 all = 0x1F;
  header.setLoftParam(all);
  header.setLoftNormals(0);
  header.setLoftMag2(0.25);
  VxDbLoftOptions options;
  EXPECT_EQ(options.setOptionsFromSysvars(), 0);
  EXPECT_TRUE(options.noTwist() && options.alignDirection() && options.simplify() && options.closed() &&
              options.periodic());
  // The value 0 for the normals means a ruled loft if no flags are set, as the loop below shows.
  // With all flags set it does not, and 1 is written back instead of 0.
  EXPECT_FALSE(options.ruled());
  EXPECT_EQ(options.normal(), VxDbLoftOptions::kNoNormal);
  EXPECT_EQ(options.draftEndMag(), 0.25);
  EXPECT_EQ(options.setSysvarsFromOptions(), 0);
  EXPECT_EQ(header.loftParam(), all);
  EXPECT_EQ(header.loftNormals(), 1);

  // Reads the header again at each call, so the comparisons see what was written last.
  const auto sizes = [&] {
    return std::array{header.loftAng1(), header.loftAng2(), header.loftMag1(), header.loftMag2()};
  };
  options.setDraftStart(0.5);
  options.setDraftEnd(0.6);
  options.setDraftStartMag(7);
  options.setDraftEndMag(8);
  EXPECT_EQ(options.setSysvarsFromOptions(), 0);
  EXPECT_EQ(sizes(), (std::array{0.5, 0.6, 7., 8.}));
  // Default options replace the sizes in the header too, so the angle written before must be gone.
  EXPECT_EQ(VxDbLoftOptions().setSysvarsFromOptions(), 0);
  EXPECT_NE(sizes()[0], 0.5);

  header.setLoftParam(0);
  // The value 0 stands for ruled, and larger ones are one more than the normal option. For
  // example, 6 is read as 5 and 1 as 0. Both 0 and 1 give normal 0, so only the ruled option tells
  // them apart.
  for (const Int16 normals : {0, 1, 2, 6})
  {
    header.setLoftNormals(normals);
    EXPECT_EQ(options.setOptionsFromSysvars(), 0);
    EXPECT_EQ(options.ruled(), normals == 0);
    EXPECT_EQ(options.normal(), std::max(normals - 1, 0));
    // An unrelated value is put in place first. Otherwise the check below would also pass if
    // nothing were written.
    header.setLoftNormals(9);
    EXPECT_EQ(options.setSysvarsFromOptions(), 0);
    EXPECT_EQ(header.loftNormals(), normals);
  }
}

TEST_F(LoftedCreators, BlendOptionsAreValues)
{
  VxDbBlendOptions options, other;
  const VxGePoint3d point(1, 2, 3);
  EXPECT_EQ(options.driveMode(), VxDbBlendOptions::kDriveMode2);
  // The value 3 is converted to the enumeration by force to check that the setter verifies the
  // range itself.
  EXPECT_EQ(options.setDriveMode(static_cast<VxDbBlendOptions::DriveModeType>(3)), Velt::InvalidInput);
  EXPECT_EQ(options.setCoplanarPoint(&point), 0);
  // The copy must have a point of its own. The next line overwrites the point of the first object,
  // and the copy must still have (1, 2, 3).
  other = options;
  *options.coplanarPoint() = {};
  ASSERT_TRUE(other.coplanarPoint());
  EXPECT_EQ(*other.coplanarPoint(), point);
  // Assigning default options must also remove the point that was set, not only leave out copying
  // one.
  other = VxDbBlendOptions();
  EXPECT_FALSE(other.coplanarPoint() || other.coplanarDirection());
}
