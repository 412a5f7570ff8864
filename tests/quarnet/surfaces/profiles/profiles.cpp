// Tests of profiles of surfaces: what they tell of their shape, and how they are joined and divided.
#include "../../modelledSolids.h"
#include "../surfaceShapes.h"
#include "assocGeomRef.h"
#include "dbFaces.h"
#include "dbSpline.h"
#include "geCurve.h"
#include "helix/dbHelix.h"
#include "region/dbRegion.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/dbRevolveProfileData.h"
#include "surfaces/profiles/dbSweepProfileData.h"

namespace {

using Data = VxDb3dProfileData;
using Paths = VxArray<VxDbFullSubentPath>;

// The fixture owns a drawing and the profiles made by keep and line. Merged or joined profiles
// refer to their sources, so a test hands those sources to the fixture instead of holding them in
// locals that might die sooner.
class SurfaceProfiles : public DrawnSolids
{
protected:
  // Keeps the profile until the end of the test, because profiles that were merged from it refer to it.
  Data* keep(Data* profile)
  {
    m_kept.emplace_back(profile);
    return profile;
  }
  Data* line(const VxGePoint3d& start, const VxGePoint3d& end)
  {
    return keep(new Data(new VxDbLine(start, end), false));
  }

  // The order matters: the profiles go first, while the drawing that their paths may name still
  // exists, then the drawing, and last what the base class has set up.
  void TearDown() override
  {
    m_kept.clear();
    m_ownDrawing.reset();
    DrawnSolids::TearDown();
  }

private:
  // Held by pointer, so that TearDown can destroy the drawing before it calls the base class.
  std::unique_ptr<VxDbDatabase> m_ownDrawing = std::make_unique<VxDbDatabase>();
  std::vector<std::unique_ptr<Data>> m_kept;

protected:
  // Bound to the object that m_ownDrawing points to, so it must stay declared after that member.
  // It dangles once TearDown has reset the pointer.
  VxDbDatabase& m_drawing = *m_ownDrawing;
};

// Owns the profiles that a function returns.
struct Found
{
  // Deletes the profiles on leaving the test, also when an ASSERT ends it early. What is in the
  // array must therefore not also be given to keep.
  ~Found()
  {
    for (const Data* const profile : all)
      delete profile;
  }
  int count() const { return all.length(); }
  VxArray<Data*> all;
};

// Measures the entity of a profile through its geometric curve. The result is -1 if there is no
// curve or no geometry for it, which no expected length matches, so a test fails instead of
// reading a null pointer.
double lengthOf(const Data& profile)
{
  VxGeCurve3d* geometry = nullptr;
  const VxDbCurve* const curve = VxDbCurve::cast(profile.entity());
  if (!curve || curve->getGelibCurve(geometry))
    return -1;
  // The geometry was made for the caller, so it is released here after measuring.
  const std::unique_ptr<VxGeCurve3d> owner(geometry);
  VxGeInterval interval;
  geometry->getInterval(interval);
  return geometry->length(interval.lowerBound(), interval.upperBound());
}

}   // namespace

// --- kind and shape

TEST_F(SurfaceProfiles, KindAndShape)
{
  const VxDbObjectId lineId = post(m_drawing, new VxDbLine({0, 0, 0}, {4, 0, 0}));
  Data fromLine;
  // A path with a null subentity id stands for the whole entity, hence isSubent is false below.
  ASSERT_TRUE(fromLine.set(VxDbFullSubentPath(lineId, VxDbSubentId())));
  EXPECT_EQ(fromLine.originalEntityId(), lineId);
  EXPECT_FALSE(fromLine.isSubent());
  EXPECT_FALSE(fromLine.isClosed());
  // A straight line lies in many planes, so it is reported as linear and not as planar, yet
  // isPlanar accepts it.
  EXPECT_EQ(fromLine.planarity(), VxDb::kLinear);
  EXPECT_TRUE(fromLine.isPlanar());

  const Data circle(new VxDbCircle({}, VxGeVector3d::kZAxis, 2), false);
  EXPECT_TRUE(circle.isClosed());
  EXPECT_EQ(circle.planarity(), VxDb::kPlanar);
  const Data solid(new VxDb3dSolid, false);
  EXPECT_FALSE(solid.isClosed());

  const VxDbObjectId cubeId = postBox(m_drawing, 10, 10, 10);
  VxArray<VxDbFullSubentPath> edges;
  Data::getAllSubentPaths(cubeId, edges);
  // A box has 12 edges and each lies between two faces, which makes 12 * 2 = 24 paths.
  EXPECT_EQ(edges.length(), 24) << "each edge once for each of its faces";
  Data edge;
  ASSERT_TRUE(edge.set(edges[0]));
  EXPECT_TRUE(edge.isEdge());
  EXPECT_NEAR(lengthOf(edge), 10, 1e-9);
  EXPECT_EQ(edge.getSubentPathArray().length(), 1);
  EXPECT_TRUE(edge.getFaceSubentPathArray().isEmpty());
  // The edge is just a part of its cube, so the cube may not be deleted with it. The line was
  // chosen whole, so it may.
  EXPECT_FALSE(edge.isOkToDeleteCreationGeometry());
  EXPECT_TRUE(fromLine.isOkToDeleteCreationGeometry());
  // A face of a solid is refused by set, although a profile can be given face paths through
  // setSubentPathArray.
  EXPECT_FALSE(Data().set(VxDbFullSubentPath(cubeId, VxDbSubentId(VxDb::kFaceSubentType, 1))));

  const VxDbObjectId sheetId = post(m_drawing, square().release());
  // The array still holds the 24 paths of the cube. The call replaces them, otherwise edges[0]
  // below would be an edge of the cube, which has no face path.
  Data::getAllSubentPaths(sheetId, edges);
  Data border;
  ASSERT_TRUE(border.set(edges[0]));
  EXPECT_EQ(border.getFaceSubentPathArray().length(), 1) << "a border has one face";
}

// The kind is worked out from all paths together. Edges of one sort give that sort, a mixture
// gives none, and a face among edges makes the whole a face.
TEST_F(SurfaceProfiles, TypeFollowsFromThePaths)
{
  const VxDbObjectId cube = postBox(m_drawing, 10), line = post(m_drawing, new VxDbLine({0, 0, 0}, {4, 0, 0}));
  const VxDbObjectId polyline = post(m_drawing, new VxDbPolyline);
  // The numbers are the type and the index of the subentity: type 1 is a face, 2 an edge and 3 a
  // vertex.
  const VxDbFullSubentPath cubeEdge(cube, 2, 1), face(cube, 1, 1), vertex(cube, 3, 1), whole(line, VxDbSubentId()),
    segment(polyline, 2, 1);
  const struct
  {
    std::vector<VxDbFullSubentPath> paths;
    bool edge, polylineEdge, vertex, face;
  } cases[] = {{{}, false, false, false, false},
               {{cubeEdge, cubeEdge}, true, false, false, false},
               {{cubeEdge, whole}, false, false, false, false},
               {{segment, segment}, false, true, false, false},
               {{segment, cubeEdge}, false, false, false, false},
               {{cubeEdge, cubeEdge, face}, false, false, false, true},
               {{vertex}, false, false, true, false}};
  for (const auto& one : cases)
  {
    Paths paths;
    for (const VxDbFullSubentPath& path : one.paths)
      paths.append(path);
    Data profile;
    profile.setSubentPathArray(paths);
    // The distance from the start of the table gives the row for the messages. This works because
    // the loop takes the rows by reference; a copy would have an unrelated address.
    const size_t row = static_cast<size_t>(&one - cases);
    EXPECT_EQ(profile.isEdge(), one.edge) << row;
    EXPECT_EQ(profile.isPolylineEdge(), one.polylineEdge) << row;
    EXPECT_EQ(profile.isVertex(), one.vertex) << row;
    EXPECT_EQ(profile.isFace(), one.face) << row;
  }
}

TEST_F(SurfaceProfiles, CopiesOwnTheirEntity)
{
  Data profile(new VxDbLine({0, 0, 0}, {4, 0, 0}), false);
  // Set so that the two ways of copying can be told apart: assignment takes this flag over, the
  // copy constructor does not.
  profile.setIsOkToDeleteSubent(true);
  Paths border;
  border.append(VxDbFullSubentPath(post(m_drawing, square().release()), VxDb::kEdgeSubentType, 1));
  profile.setSubentPathArray(border);
  const Data constructed(profile);
  Data assigned;
  assigned = profile;
  // Each profile has an entity of its own, yet the two compare as equal, so the comparison does
  // not go by the address of the entity.
  EXPECT_NE(assigned.entity(), profile.entity());
  EXPECT_TRUE(assigned == profile);
  EXPECT_FALSE(constructed.isOkToDeleteCreationGeometry());
  EXPECT_TRUE(assigned.isOkToDeleteCreationGeometry());
  // The copy has to be taken before the old entity is released, because both are the same object
  // here. The length of 4 shows that the line survived.
  profile.setEntity(profile.entity(), true);   // its own entity, copied
  EXPECT_NEAR(lengthOf(profile), 4, 1e-9);
  EXPECT_EQ(profile.copyFrom(nullptr), Velt::InvalidInput);
}

TEST_F(SurfaceProfiles, FormsOfOperationsKeepTheirSettings)
{
  VxDbSweepProfileData sweep(new VxDbCircle({}, VxGeVector3d::kZAxis, 2), {1, 2, 3}, {0, 0, 4}, false, VxDb::kPlanar,
                             12, false);
  EXPECT_TRUE(sweep.createSolid());
  sweep.setCreateSolid(false);
  // The clone is made after the setting was changed, so a clone that fell back to the value from
  // construction would be noticed.
  const std::unique_ptr<VxRxObject> copy(sweep.clone());
  const auto* const sameSweep = vxrxCast<VxDbSweepProfileData>(copy.get());
  ASSERT_TRUE(sameSweep);
  EXPECT_FALSE(sameSweep->createSolid());
  EXPECT_EQ(sameSweep->basePoint(), VxGePoint3d(1, 2, 3));
  // The profile was constructed as planar. A new entity makes it work out the planarity again,
  // otherwise the line would still count as planar.
  sweep.setEntity(new VxDbLine({0, 0, 0}, {1, 0, 0}), false);
  EXPECT_EQ(sweep.planarity(), VxDb::kLinear);

  VxDbRevolveProfileData arc{Data(new VxDbArc({}, 2, 0, 1), false)};
  EXPECT_FALSE(arc.createSolid());
  // An open arc encloses nothing by itself. With both end points on the axis the revolved shape is
  // closed, so a solid becomes possible.
  arc.setAreEndPointsOnAxis(true);
  EXPECT_TRUE(arc.createSolid());
  // A profile of another operation is refused, even though both classes are forms of the same
  // base.
  EXPECT_EQ(arc.copyFrom(&sweep), Velt::InvalidInput);

  VxDbLoftProfileData point(VxGePoint3d(1, 2, 3));
  EXPECT_TRUE(VxDbPoint::cast(point.entity()));
  point.setContinuity(2);
  // Assigning a plain profile exchanges the entity, the point for the line, but leaves what
  // belongs to the loft alone, such as the continuity of 2.
  point = Data(new VxDbLine({0, 0, 0}, {1, 0, 0}), false);
  EXPECT_TRUE(VxDbLine::cast(point.entity()));
  EXPECT_EQ(point.continuity(), 2);
}

TEST_F(SurfaceProfiles, EdgesOfTheKernelEntity)
{
  const VxDbObjectId cube = postBox(m_drawing, 10, 10, 10);
  VxArray<VxDbFullSubentPath> edges;
  Data::getAllSubentPaths(cube, edges);
  Data edge;
  ASSERT_TRUE(edge.set(edges[0]));
  // Two points give a wire with a single edge, so one edge and one coedge are expected. The wire
  // replaces no geometry of the cube; it is just attached to the profile.
  EXPECT_EQ(edge.setKelEntity(VxModeler::Create::wireFromPoints(pointsOf({{0, 0, 0}, {1, 0, 0}}), false)), 0);
  EXPECT_EQ(edge.getEdgeList().length(), 1);
  EXPECT_EQ(edge.getCoedgeList().length(), 1);
  edge.deleteKelEntity();
  // After the deletion the list must be empty and must not hold pointers into the deleted wire.
  EXPECT_TRUE(edge.getEdgeList().isEmpty());

  Data chain(new VxDbLine({0, 0, 0}, {1, 0, 0}), false);
  // The same for a profile that is a whole curve: three points make a wire of two edges, and both
  // are listed.
  EXPECT_EQ(chain.setKelEntity(VxModeler::Create::wireFromPoints(pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}), false)),
            0);
  EXPECT_EQ(chain.getEdgeList().length(), 2);
  chain.deleteKelEntity();
}

// --- joining

TEST_F(SurfaceProfiles, ChainsAreMerged)
{
  // The three lines form a chain of 10 + 10 + 10 = 30, but second runs against the others, from
  // (10, 10, 0) back to (10, 0, 0), so it has to be turned round.
  Data *const first = line({0, 0, 0}, {10, 0, 0}), *const third = line({10, 10, 0}, {0, 10, 0}),
              *const second = line({10, 10, 0}, {10, 0, 0});
  Found merged;
  // Third comes before second and does not touch first, so merging has to come back to it after
  // second has closed the gap. The null entry is skipped.
  ASSERT_EQ(Data::mergeProfileData(listOf<Data*>({first, third, nullptr, second}), false, true, merged.all), 0);
  ASSERT_EQ(merged.count(), 1);
  EXPECT_NEAR(lengthOf(*merged.all[0]), 30, 1e-9);
  EXPECT_EQ(merged.all[0]->getMergedFromProfileData().length(), 3);
  const VxDbObjectId made = postBox(m_drawing, 1);
  // A merged profile passes the created entity on to the profiles it was made from and keeps none
  // itself. This is why the sources have to outlive it.
  merged.all[0]->setCreatedEntityId(made);
  EXPECT_TRUE(merged.all[0]->createdEntityId().isNull());
  EXPECT_EQ(third->createdEntityId(), made);

  Found apart;
  // The lines touch, but without the flag that was true above they stay two separate profiles.
  ASSERT_EQ(Data::mergeProfileData(listOf<Data*>({first, second}), false, false, apart.all), 0);
  EXPECT_EQ(apart.count(), 2);
}

// The profile runs from (0, 0, 0) to (10, 0, 0), and each of the other curves touches one of these
// ends with its own start or its own end. Some lie in a plane with the line and some leave it,
// like the helix.
TEST_F(SurfaceProfiles, JoinsKeepTheDirection)
{
  auto* const helix = new VxDbHelix;
  // The axis passes 2 units from the start point, so the helix begins exactly at the end of the
  // line.
  helix->setAxisPoint({8, 0, 0}, true);
  helix->setStartPoint({10, 0, 0});
  helix->createHelix();
  const VxGeVector3d up = VxGeVector3d::kZAxis;
  // The arcs have their centre at (10, 2, 0) and radius 2, so the angle -pi / 2 is the point (10,
  // 0, 0). The third arc runs from pi / 2 to 3 * pi / 2 and thus ends there instead. The ellipse
  // goes from (0, 4, 0) at 0 to (0, 0, 0) at pi, so it ends at the start of the line.
  VxDbEntity* const others[] = {helix,
                                new VxDbLine({10, 0, 0}, {10, 5, 0}),
                                new VxDbLine({10, 5, 0}, {10, 0, 0}),
                                new VxDbLine({10, 0, 0}, {10, 0, 5}),
                                new VxDbLine({-3, 0, 0}, {0, 0, 0}),
                                new VxDbLine({0, 0, 0}, {-3, 0, 1}),
                                new VxDbArc({10, 2, 0}, up, 2, -pi / 2, pi / 2),
                                new VxDbArc({10, 2, 0}, -up, 2, -pi / 2, pi / 2),
                                new VxDbArc({10, 2, 0}, -up, 2, pi / 2, 3 * pi / 2),
                                new VxDbEllipse({0, 2, 0}, -up, {0, 2, 0}, 0.5, 0, pi)};
  // Taken by reference, so that the difference of addresses below gives the index of the curve
  // that failed.
  for (VxDbEntity* const& other : others)
  {
    Data* const added = keep(new Data(other, false));
    Data profile(new VxDbLine({0, 0, 0}, {10, 0, 0}), false);
    EXPECT_EQ(profile.join(added, false, true, false, false), 0) << &other - others;
    VxGePoint3d from, to, start, end;
    ASSERT_TRUE(added->getEndPoints(from, to) && profile.getEndPoints(start, end));
    // Tells at which end the other curve was attached. For the line from (-3, 0, 0) to (0, 0, 0)
    // the result starts at (-3, 0, 0), so this is false and the far end is the start.
    const bool isBehind = start.isEqualTo({0, 0, 0}, VxGeTol(1e-9));
    EXPECT_TRUE(isBehind || end.isEqualTo({10, 0, 0}, VxGeTol(1e-9))) << "the first curve runs as before";
    const VxGePoint3d far = isBehind ? end : start;
    // The added curve may have been turned round to fit, so either of its ends may be the far one.
    EXPECT_TRUE(far.isEqualTo(from, VxGeTol(1e-9)) || far.isEqualTo(to, VxGeTol(1e-9)));
  }
}

TEST_F(SurfaceProfiles, WhatCannotBeJoined)
{
  Data profile(new VxDbLine({0, 0, 0}, {10, 0, 0}), false);
  Data* const next = line({10, 0, 0}, {10, 5, 0});
  EXPECT_EQ(profile.join(nullptr, true, true, false, false), Velt::InvalidInput);
  EXPECT_EQ(profile.join(next, true, false, false, false), Velt::NotApplicable) << "curves are not wanted";
  EXPECT_EQ(profile.join(next, true, true, true, false), Velt::NotApplicable) << "the end is taken";
  EXPECT_EQ(profile.join(line({20, 0, 0}, {30, 0, 0}), true, true, false, false), Velt::NotApplicable);
  // A circle is closed and has no free end to join to.
  EXPECT_EQ(profile.join(keep(new Data(new VxDbCircle({}, VxGeVector3d::kZAxis, 2), false)), true, true, false, false),
            Velt::NotApplicable);
  // None of the refused joins may have changed the profile.
  EXPECT_NEAR(lengthOf(profile), 10, 1e-9);
  // The same line is accepted with other flags, so the refusals above were not due to its
  // position.
  EXPECT_EQ(profile.join(next, true, true, false, true), 0);
}

// --- converting

TEST_F(SurfaceProfiles, BordersOfFaces)
{
  VxDb3dSolid cylinder;
  // The cylinder has radius 2 and is moved to the middle of the 10 by 10 plate, where it cuts a
  // round hole. The borders are then 4 * 10 = 40 and 2 * pi * 2 = 4 * pi long.
  cylinder.createFrustum(4, 2, 2, 2);
  cylinder.transformBy(VxGeMatrix3d::translation({5, 5, 0}));
  auto plate = square();
  VxDbSurface* apart = nullptr;
  ASSERT_EQ(plate->subtractSolid(&cylinder, apart), 0);
  const VxDbObjectId id = post(m_drawing, plate.release());
  Data profile;
  ASSERT_TRUE(profile.set(VxDbFullSubentPath(id, VxDbSubentId())));

  Found loops, outer, whole;
  ASSERT_EQ(profile.convertProfile(false, true, false, false, loops.all), 0);
  ASSERT_EQ(loops.count(), 2);
  // The test relies on the order: the outer border comes first, the hole after it.
  EXPECT_NEAR(lengthOf(*loops.all[0]), 40, 1e-6);
  EXPECT_NEAR(lengthOf(*loops.all[1]), 4 * pi, 1e-6);
  EXPECT_TRUE(loops.all[0]->isEdge());
  // The four sides are merged into one curve, but the profile still knows the path of each side.
  EXPECT_EQ(loops.all[0]->getSubentPathArray().length(), 4);
  EXPECT_TRUE(loops.all[0]->isOkToDeleteCreationGeometry());
  // The last flag leaves out the holes, so one of the two loops remains.
  ASSERT_EQ(profile.convertProfile(false, true, false, true, outer.all), 0);
  EXPECT_EQ(outer.count(), 1);
  // Success with an empty result means that there is nothing to convert and that the caller goes
  // on with the profile it has.
  ASSERT_EQ(profile.convertProfile(false, true, true, false, whole.all), 0);
  EXPECT_EQ(whole.count(), 0) << "flat ones are kept whole";

  // A surface that is not in a drawing has no paths to its edges, but must give the same result.
  Found loose;
  ASSERT_EQ(Data(square().release(), false).convertProfile(false, true, false, false, loose.all), 0);
  ASSERT_EQ(loose.count(), 1);
  EXPECT_NEAR(lengthOf(*loose.all[0]), 40, 1e-6);
}

TEST_F(SurfaceProfiles, SurfacesAreSplitIntoFaces)
{
  auto bent = square();
  VxDbSurface* made = nullptr;
  // The standing square shares the side at x = 10 with the flat one, so their union is one surface
  // with two faces that meet at a right angle.
  const SurfacePtr standing = surfaceAround({{10, 0, 0}, {10, 10, 0}, {10, 10, 10}, {10, 0, 10}});
  ASSERT_EQ(bent->unionWith(standing.get(), made), 0);
  const VxDbObjectId id = post(m_drawing, bent.release());
  Data profile;
  ASSERT_TRUE(profile.set(VxDbFullSubentPath(id, VxDbSubentId())));
  Found faces, borders, none;
  ASSERT_EQ(profile.convertProfile(true, false, false, false, faces.all), 0);
  ASSERT_EQ(faces.count(), 2);
  for (const Data* const face : faces.all)
  {
    EXPECT_TRUE(face->isFace());
    EXPECT_EQ(face->originalEntityId(), id);
    EXPECT_TRUE(face->isOkToDeleteCreationGeometry());
    double area = 0;
    // A flat face is turned into a region, which the cast relies on without checking. Both squares
    // have an area of 10 * 10.
    EXPECT_EQ(static_cast<VxDbRegion*>(face->entity())->getArea(area), 0);
    EXPECT_NEAR(area, 100, 1e-6);
  }
  // The profile of a face can be converted to the profile of its boundary.
  ASSERT_EQ(faces.all[1]->convertProfile(false, true, false, false, borders.all), 0);
  ASSERT_EQ(borders.count(), 1);
  EXPECT_NEAR(lengthOf(*borders.all[0]), 40, 1e-6);
  // The border belongs to one of two faces, so the surface may not be deleted for it. In
  // BordersOfFaces the surface had a single face and the answer was yes.
  EXPECT_FALSE(borders.all[0]->isOkToDeleteCreationGeometry());
  EXPECT_EQ(profile.convertProfile(false, true, false, false, none.all), Velt::InvalidInput)
    << "two faces have no border in common";
}

TEST_F(SurfaceProfiles, FlatFacesAndPolylines)
{
  // The profile is a temporary that is gone when the lambda returns, so the results in found must
  // not depend on its entity.
  const auto convert = [](VxDbEntity* entity, bool boundaries, Found& found) {
    return Data(entity, false).convertProfile(false, boundaries, false, false, found.all);
  };
  Found triangle, border, bent, crossed, straight, smooth, zigzag;
  // The last corner repeats the third, which makes a triangle. It must not fail as a four-sided
  // shape with a side of no length.
  ASSERT_EQ(convert(new VxDbSolid({0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {0, 2, 0}), false, triangle), 0);
  ASSERT_EQ(triangle.count(), 1);
  EXPECT_TRUE(VxDbRegion::cast(triangle.all[0]->entity()));
  ASSERT_EQ(convert(new VxDbFace({0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}), true, border), 0);
  ASSERT_EQ(border.count(), 1);
  EXPECT_NEAR(lengthOf(*border.all[0]), 8, 1e-9);
  // One corner is lifted to z = 1, so no plane holds all four.
  EXPECT_EQ(convert(new VxDbFace({0, 0, 0}, {2, 0, 0}, {2, 2, 1}, {0, 2, 0}), false, bent), Velt::NotPlanar);
  // With the second and third corner exchanged, the sides from (0, 0, 0) to (2, 2, 0) and from (2,
  // 0, 0) to (0, 2, 0) cross at (1, 1, 0).
  EXPECT_EQ(convert(new VxDbFace({0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}), false, crossed), Velt::Degenerate);

  // Two points are simply a line. The same class with four corners that lie in no common plane
  // becomes a spline if it is smooth and is left as it is if not.
  ASSERT_EQ(convert(new VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {3, 0, 4}})), false, straight), 0);
  ASSERT_EQ(straight.count(), 1);
  EXPECT_TRUE(VxDbLine::cast(straight.all[0]->entity()));
  const auto corners = pointsOf({{0, 0, 0}, {3, 0, 4}, {5, 5, 5}, {9, 0, 1}});
  ASSERT_EQ(convert(new VxDb3dPolyline(VxDb::kCubicSplinePoly, corners), false, smooth), 0);
  ASSERT_EQ(smooth.count(), 1);
  EXPECT_TRUE(VxDbSpline::cast(smooth.all[0]->entity()));
  EXPECT_EQ(convert(new VxDb3dPolyline(VxDb::kSimplePoly, corners), false, zigzag), 0);
  EXPECT_EQ(zigzag.count(), 0);
}

// --- public profiles

TEST_F(SurfaceProfiles, PublicOnesFromPaths)
{
  const VxDbObjectId cubeId = postBox(m_drawing, 10, 10, 10);
  VxArray<VxDbEdgeRef> corner;
  {
    const VxDbObjectPointer<VxDb3dSolid> cube(cubeId);
    // The box is centred on the origin, so these are the middles of two bottom edges that meet at
    // (5, -5, -5). Joined they are 10 + 10 = 20 long.
    for (const VxGePoint3d& middle : {VxGePoint3d(0, -5, -5), VxGePoint3d(5, 0, -5)})
      corner.append(VxDbEdgeRef(VxDbFullSubentPath(cubeId, edgesAt(*cube.object(), &middle)[0])));
  }
  const VxDbLoftProfile loft{VxDbPathRef(corner)};
  ASSERT_TRUE(loft.isValid());
  EXPECT_TRUE(loft.isEdge());
  EXPECT_NEAR(lengthOf(*Data::profileData(&loft)), 20, 1e-9);
  // A loft that starts at edges of a solid continues its faces by default, unlike the empty
  // profile in the next test, whose continuity is 0.
  EXPECT_EQ(loft.continuity(), 1);
  EXPECT_EQ(loft.magnitude(), 0.5);

  VxDbPathRef path;
  ASSERT_EQ(loft.getPathRef(path), 0);
  const VxDbLoftProfile again(path);
  // The path taken from a profile must lead back to an equal profile, even though this one was
  // joined from two edges.
  EXPECT_TRUE(*Data::profileData(&again) == *Data::profileData(&loft));
  const std::unique_ptr<VxRxObject> copy(loft.clone());
  ASSERT_TRUE(vxrxCast<VxDbLoftProfile>(copy.get()));
  EXPECT_EQ(vxrxCast<VxDbLoftProfile>(copy.get())->magnitude(), 0.5);

  VxArray<VxDbEdgeRef> apart;
  // The lines at y = 0 and y = 5 do not touch, so they cannot form one path, and the profile stays
  // invalid.
  for (const double y : {0., 5.})
    apart.append(VxDbEdgeRef(VxDbCompoundObjectId(post(m_drawing, new VxDbLine({0, y, 0}, {1, y, 0}))), VxDbSubentId(),
                             VxDbSubentId()));
  VxDb3dProfile profile;
  EXPECT_EQ(profile.set(VxDbPathRef(apart)), Velt::InvalidInput);
  EXPECT_FALSE(profile.isValid());
}

TEST_F(SurfaceProfiles, PublicOnesHaveTheirClass)
{
  VxDbLoftProfile empty;
  EXPECT_EQ(empty.continuity(), 0);
  empty.setContinuity(2);
  // Asking for continuity also sets a magnitude; compare the 0 of the plain profile below.
  EXPECT_EQ(empty.magnitude(), 0.5);
  const VxDbLine one({0, 0, 0}, {1, 0, 0}), other({1, 0, 0}, {1, 1, 0});
  VxDbLoftProfile first(&one), second(&other);
  VxArray<VxDb3dProfile*> given, merged;
  // An empty list is an error, while a null entry in a list that also holds profiles is passed
  // over.
  EXPECT_EQ(VxDb3dProfile::mergeProfiles(given, false, true, merged), Velt::InvalidInput);
  given.append(nullptr);
  given.append(&first);
  given.append(&second);
  ASSERT_EQ(VxDb3dProfile::mergeProfiles(given, false, true, merged), 0);
  ASSERT_EQ(merged.length(), 1);
  // The caller owns the merged profiles. They have the class of the given ones, which the cast
  // below checks.
  const std::unique_ptr<VxDb3dProfile> owner(merged[0]);
  EXPECT_TRUE(vxrxCast<VxDbLoftProfile>(owner.get()));
  EXPECT_NEAR(lengthOf(*Data::profileData(owner.get())), 2, 1e-9);

  const std::unique_ptr<VxDbLoftProfile> plain(VxDbLoftProfileData::profileData(&first));
  EXPECT_EQ(plain->magnitude(), 0);
  VxDb3dProfile copy;
  // Copying from itself and copying from nothing are told apart by their status.
  EXPECT_EQ(copy.copyFrom(&copy), Velt::InvalidInput);
  EXPECT_EQ(copy.copyFrom(nullptr), Velt::WrongKind);
}

TEST_F(SurfaceProfiles, VerticesAndPoints)
{
  const VxDbObjectId pointId = post(m_drawing, new VxDbPoint({1, 2, 3})), cubeId = postBox(m_drawing, 10, 10, 10);
  const VxDb3dProfile point{VxDbVertexRef(VxDbFullSubentPath(pointId, VxDbSubentId()))};
  VxDbVertexRef reference;
  ASSERT_EQ(point.getVertexRef(reference), 0);
  // A point in the drawing is its own vertex, so the reference names the entity and has a null
  // subentity id.
  EXPECT_EQ(reference.entity().leafId(), pointId);
  EXPECT_TRUE(reference.subentId().isNull());
  EXPECT_EQ(reference.point(), VxGePoint3d(1, 2, 3));

  const VxDb3dProfile vertex{VxDbFullSubentPath(cubeId, VxDbSubentId(VxDb::kVertexSubentType, 1))};
  const VxDbPoint* const corner = VxDbPoint::cast(vertex.entity());
  ASSERT_TRUE(corner);
  // The corners are at 5 along each axis from the centre, so each is sqrt(3 * 25) = sqrt(75) away.
  // The distance is checked because the test does not depend on which corner has index 1.
  EXPECT_NEAR(corner->position().distanceTo({0, 0, 0}), std::sqrt(75), 1e-9);
  const VxDb3dProfile edge{VxDbFullSubentPath(cubeId, VxDbSubentId(VxDb::kEdgeSubentType, 1))};
  EXPECT_TRUE(edge.isEdge() && VxDbLine::cast(edge.entity()));
}
