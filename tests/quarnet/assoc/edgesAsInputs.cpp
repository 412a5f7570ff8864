// Tests of surfaces on edges of bodies and of other surfaces, and of the services that tell what an edge belongs to.
#include "../solhist/recordedSolids.h"
#include "followedCurves.h"

#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assocPersSubent.h"
#include "dbClone.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "throughFile.h"

#include <cmath>

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using SurfaceAction = VxDbAssocSurfaceActionBody;

// Returns an edge that passes through the point, or a null id.
VxDbSubentId edgeThrough(const VxDbObjectId& id, const VxGePoint3d& point)
{
  // The ids come from the protocol extension for persistent subentities, so what a test hands on
  // is an edge that can be found again after the entity is rebuilt.
  const VxDbObjectPointer<VxDbEntity> entity(id);
  auto* const parts = vxrxCast<VxDbAssocPersSubentIdPE>(entity->queryX(VxDbAssocPersSubentIdPE::desc()));
  VxArray<VxDbSubentId> edges;
  EXPECT_EQ(parts->getAllSubentities(entity.object(), VxDb::kEdgeSubentType, edges), 0);
  // The first match wins. At a corner several edges contain the point, so callers pass a point
  // inside the edge they mean, such as {10, 2, 5} for the edge from {10, 0, 5} to {10, 4, 5}.
  for (const VxDbSubentId& edge : edges)
  {
    VxGeCurve3d* made = nullptr;
    EXPECT_EQ(parts->getEdgeSubentityGeometry(entity.object(), edge, made), 0);
    // The call hands over a new curve, which must be deleted here on each pass, also when the
    // function returns early.
    const std::unique_ptr<VxGeCurve3d> curve(made);
    if (curve && curve->isOn(point))
      return edge;
  }
  return VxDbSubentId::kNull;
}

// Runs on the drawing of the recorded solids and borrows the static helpers of FollowedCurves
// without deriving from it. That is why the drawing is passed to these helpers explicitly.
class EdgesAsInputs : public RecordedSolids
{
protected:
  template<class Change>
  void command(const Change& change)
  {
    FollowedCurves::command(*drawing, change);
  }
  static VxDbObjectId makerOf(const VxDbObjectId& id) { return FollowedCurves::makerOf(id); }

  // Makes a surface from the profile and an action that ties it to the path. The profile only
  // gives the first shape, while later evaluations take the curve from the path. Both must
  // therefore describe the same curve, or the surface would change as soon as its action is
  // evaluated.
  VxDbObjectId extrude(VxDbEntity& profile, const VxDbPathRef& path, const VxGeVector3d& direction = {0, 0, 5})
  {
    VxDbObjectId id, action;
    command([&] {
      VxDbSweepOptions options;
      auto* const surface = new VxDbExtrudedSurface;
      // The surface gets its geometry before it is added to the drawing, and the action is created
      // last because it needs the surface's id. All of it is one command, so a single undo would
      // take back the surface together with its action.
      EXPECT_EQ(surface->createExtrudedSurface(&profile, direction, options), 0);
      id = post(*drawing, surface);
      EXPECT_EQ(Factory::createExtrudedSurfaceAction(id, path, direction, options, true, action), 0);
    });
    return id;
  }
};

// The action refers to an edge of a solid here, not to a curve of the drawing. A change of the
// solid must reach the surface within the same command, so that one undo restores both.
TEST_F(EdgesAsInputs, ASurfaceFollowsAnEdgeOfASolid)
{
  const VxDbObjectId solid = box(10, 10, 10);
  // The box is centred on the origin, so its upper edge at y = 5 runs from x = -5 to 5. The
  // surface on it is 10 long and 5 high, which gives 50. When the box is 12 long, the area is 60.
  VxDbLine edge({-5, 5, 5}, {5, 5, 5});
  const VxDbObjectId surface = extrude(edge, FollowedCurves::pathOf(solid, edgeThrough(solid, {0, 5, 5})));
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  command([&] { EXPECT_EQ(resize(solid, 0, 12), 0); });
  EXPECT_NEAR(areaAt(surface), 60, 1e-6);
  ASSERT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
}

// An edge of a surface must be found again after the surface's line was rotated or mirrored.
TEST_F(EdgesAsInputs, ASurfaceStaysOnItsEdgeWhenTheLineIsRotatedOrMirrored)
{
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 4, 0}, {16, 4, 0}}), false);
  // The drawing gets a clone, because the outline itself is still needed as the profile of the
  // wall.
  const VxDbObjectId line = post(*drawing, VxDbEntity::cast(outline.clone()));
  const VxDbObjectId wall = extrude(outline, FollowedCurves::pathOf(line));
  // The three upper edges are 10, 4 and 6 long, so surfaces on them would have areas of 50, 20 and
  // 30. An area of 20 thus shows that the surface is still on the middle one.
  VxDbLine edge({10, 0, 5}, {10, 4, 5});
  const VxDbObjectId upper = extrude(edge, FollowedCurves::pathOf(wall, edgeThrough(wall, {10, 2, 5})));
  ASSERT_NEAR(areaAt(upper), 20, 1e-6);
  // The moves add up, as the line that is mirrored has already been rotated. Neither changes a
  // length, so the wall keeps its area of (10 + 4 + 6) * 5 = 100.
  for (const VxGeMatrix3d& move :
       {VxGeMatrix3d::rotation(2.5, VxGeVector3d::kZAxis), VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0.5, 0}))})
  {
    command([&] { VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->transformBy(move); });
    EXPECT_NEAR(areaAt(wall), 100, 1e-6);
    EXPECT_NEAR(areaAt(upper), 20, 1e-6);
  }
}

// All edges of a flat surface may come from one closed polyline. A wall on one of them must stay on its side, however the polyline
// is changed.
TEST_F(EdgesAsInputs, AWallStaysOnItsSideOfAnOutline)
{
  // The changes are applied one after another to the same polyline, so each starts from the result
  // of the one before. All of them leave the side under the wall 4 long in total.
  const std::function<void(VxDbPolyline&)> changes[] = {
    [](VxDbPolyline& line) {
      // The side moves from x = 10 to x = 15 and runs from y = 8 to 12. Its length stays 4, while
      // both neighbouring sides become longer and turn.
      line.setPointAt(1, {15, 8});
      line.setPointAt(2, {15, 12});
    },
    [](VxDbPolyline& line) { line.transformBy(VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kZAxis)); },
    [](VxDbPolyline& line) {
      line.transformBy(VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0.5, 0})));
    },
    [](VxDbPolyline& line) { line.reverseCurve(); },
    [](VxDbPolyline& line) {
      // Divides three of the four sides at their middle. Each new vertex shifts the later ones by
      // one, so the next old side starts two indices further on. The side under the wall becomes
      // two pieces of length 2, and the wall must stand on both: one alone would give an area of
      // 10.
      for (int side = 0; side < 6; side += 2)
      {
        VxGePoint2d start, end;
        line.getPointAt(side, start);
        line.getPointAt(side + 1, end);
        line.addVertexAt(side + 1, start + (end - start) / 2);
      }
    },
  };
  for (const bool isPatch : {false, true})
  {
    SCOPED_TRACE(isPatch);
    auto* const outline = new VxDbPolyline;
    // The sides have the lengths 10, 4, 9.2 and 6.1. Since only one of them is 4 long, the area of
    // the wall tells which side it stands on.
    for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), VxGePoint2d(10, 0), VxGePoint2d(10, 4), VxGePoint2d(1, 6)})
      outline->addVertexAt(outline->numVerts(), corner);
    outline->setClosed(true);
    const VxDbObjectId line = post(*drawing, outline), flat = post(*drawing, new VxDbPlaneSurface);
    const VxDbPathRef border = FollowedCurves::pathOf(line);
    VxDbObjectId action;
    command([&] {
      // The surface is still empty when it is posted and gets its face from the action. A patch
      // takes the single edges of the border, a plane surface takes the path as a whole.
      EXPECT_EQ(isPatch ? Factory::createPatchSurfaceAction(flat, border.edgeRefs(), VxArray<VxDbEdgeRef>(),
                                                            VxArray<VxDbVertexRef>(), action, true)
                        : Factory::createPlaneSurfaceAction(flat, border, action, true),
                0);
    });
    VxDbLine edge({10, 0, 0}, {10, 4, 0});
    const VxDbObjectId wall = extrude(edge, FollowedCurves::pathOf(flat, edgeThrough(flat, {10, 2, 0})));
    for (const auto& change : changes)
    {
      command([&] { change(*VxDbObjectPointer<VxDbPolyline>(line, VxDb::kForWrite).object()); });
      // The number in the message is the index of the change that failed.
      EXPECT_NEAR(areaAt(wall), 20, 1e-6) << &change - changes;
    }
  }
}

// Trimming leaves only the piece within a second line, so no edge of the original outline is left. A wall on a side of the piece
// must stay there when the second line moves.
TEST_F(EdgesAsInputs, AWallStaysOnItsSideOfATrimmingLine)
{
  const auto drawn = [&](std::initializer_list<VxGePoint2d> corners) {
    auto* const line = new VxDbPolyline;
    for (const VxGePoint2d& corner : corners)
      line->addVertexAt(line->numVerts(), corner);
    line->setClosed(true);
    return post(*drawing, line);
  };
  // Makes a flat surface within the outline and trims it by the second line. These are two
  // commands, because the actions are evaluated at the end of a command and the trim needs a face
  // that it can cut.
  const auto cutOut = [&](const VxDbObjectId& outline, const VxDbObjectId& cut) {
    const VxDbObjectId flat = post(*drawing, new VxDbPlaneSurface);
    command([&] {
      VxDbObjectId action;
      EXPECT_EQ(Factory::createPlaneSurfaceAction(flat, FollowedCurves::pathOf(outline), action, true), 0);
    });
    command([&] {
      VxDbSurfaceTrimInfo trim;
      // The closed line is projected along the Z axis onto the surface. With this side kept, the
      // piece inside the line remains.
      trim.setTrimInfo(VxDbCompoundObjectId(cut), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepOtherSide);
      VxArray<VxDbObjectId> actions;
      EXPECT_EQ(Factory::createTrimSurfaceAction(flat, listOf({trim}), false, actions, true), 0);
    });
    return flat;
  };
  const auto move = [&](const VxDbObjectId& line, const VxGeVector3d& way) {
    command([&] { VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation(way)); });
  };
  const VxDbObjectId outline = drawn({{-40, -40}, {40, -40}, {40, 40}, {-40, 40}}),
                     cut = drawn({{13, 2}, {3, 12}, {-7, 2}, {3, -8}}), flat = cutOut(outline, cut);
  // The cut is a square standing on its corner, with diagonals of 20, so the piece has an area of
  // 20 * 20 / 2 = 200. The outline lies well outside it and adds no edge.
  ASSERT_NEAR(areaAt(flat), 200, 1e-6);
  VxDbLine edge({3, -8, 0}, {13, 2, 0});
  const VxDbObjectId wall = extrude(edge, FollowedCurves::pathOf(flat, edgeThrough(flat, {8, -3, 0})));
  // The side from {3, -8} to {13, 2} now runs from {-3, -12} to {7, -2}. The lowest corner of its
  // extents is {-3, -12}, which differs from that of the other three sides: those have x = -13 or
  // y = -2.
  move(cut, {-6, -4, 0});
  EXPECT_TRUE(extentsOf(wall).minPoint().isEqualTo({-3, -12, 0}, VxGeTol(1e-6)));

  // The cut runs along a side of the floor. A wall on that side must stay when the cut has moved away.
  const VxDbObjectId room = drawn({{0, 0}, {10, 0}, {10, 8}, {0, 8}}), part = drawn({{0, 0}, {6, 0}, {6, 5}, {0, 5}}),
                     floor = cutOut(room, part);
  VxDbLine side({0, 0, 0}, {0, 5, 0});
  const VxDbObjectId sideWall = extrude(side, FollowedCurves::pathOf(floor, edgeThrough(floor, {0, 2, 0})));
  // The part now reaches from x = -2 to 4, so the floor's left side no longer comes from the cut
  // but from the room, and still lies at x = 0.
  move(part, {-2, 0, 0});
  // Moving the room shows which line the wall follows. The room's left side is now at x = -1,
  // while that of the part is at x = -2.
  move(room, {-1, 0, 0});
  EXPECT_NEAR(extentsOf(sideWall).maxPoint().x, -1, 1e-6);
}

// The line gets another vertex within its last segment, but still ends at the same point. The fin must stay at that end.
TEST_F(EdgesAsInputs, AFinStaysAtItsEndWhenTheLineIsRedrawn)
{
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 4, 0}}), false);
  const VxDbObjectId line = post(*drawing, VxDbEntity::cast(outline.clone()));
  const VxDbObjectId wall = extrude(outline, FollowedCurves::pathOf(line));
  // This is the vertical edge at the end of the wall. It comes from an end point of the line and
  // not from one of its segments.
  VxDbLine edge({10, 4, 0}, {10, 4, 5});
  const VxDbObjectId fin = extrude(edge, FollowedCurves::pathOf(wall, edgeThrough(wall, {10, 4, 2})), {6, 0, 0});
  const VxDb3dPolyline bumpy(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 0, 0}, {11, 2, 0}, {10, 4, 0}}), false);
  // The new course is copied into the existing object, which keeps its id, so the wall's reference
  // to the line stays valid.
  command([&] { VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->copyFrom(&bumpy); });
  // A further change in a command of its own shows that the fin is still tied to the edge after
  // the line was redrawn. The end {10, 4, 0} is lifted to z = 7, and the fin must come along.
  command([&] {
    VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 7}));
  });
  EXPECT_TRUE(extentsOf(fin).minPoint().isEqualTo({10, 4, 7}, VxGeTol(1e-6)));
}

// All edges of an imprint lie between pieces of the same face, so their neighbours cannot tell them apart.
TEST_F(EdgesAsInputs, ImprintedEdgesAreToldApart)
{
  const VxDbObjectId solid = postBox(*drawing, 10, 10, 10);
  const auto imprint = [](VxDbDatabase& there, const VxDbObjectId& id, double y, double z) {
    FollowedCurves::command(there, [&] {
      VxDbLine line({-5, y, z}, {5, y, z});
      EXPECT_EQ((VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->imprintEntity(&line)), 0);
    });
  };
  // The top of the box lies at z = 5. The imprinted line divides it into two faces, and the new
  // edge between them carries the fin.
  imprint(*drawing, solid, 0, 5);
  VxDbLine edge({-5, 0, 5}, {5, 0, 5});
  const VxDbObjectId fin = extrude(edge, FollowedCurves::pathOf(solid, edgeThrough(solid, {0, 0, 5})));
  // The y value tells the imprints apart, because they are parallel, equally long and at the same
  // height.
  const auto expectAt = [](const VxDbObjectId& id, double height) {
    const VxDbExtents extents = extentsOf(id);
    EXPECT_TRUE(extents.minPoint().isEqualTo({-5, 0, height}, VxGeTol(1e-6)));
    EXPECT_TRUE(extents.maxPoint().isEqualTo({5, 0, height + 5}, VxGeTol(1e-6)));
  };
  const auto raise = [](VxDbDatabase& there, const VxDbObjectId& id) {
    FollowedCurves::command(there, [&] {
      VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 1}));
    });
  };
  // The fin's edge now has an imprinted edge on either side, at y = 2 and y = -2. Raising the
  // solid then forces the edge to be found among the three.
  imprint(*drawing, solid, 2, 5);
  imprint(*drawing, solid, -2, 5);
  raise(*drawing, solid);
  expectAt(fin, 6);
  for (const bool isText : {false, true})
  {
    // Each format is read into a drawing of its own, so the changes below do not touch the
    // original and both passes start with the fin at z = 6.
    VxDbDatabase read(false);
    const VxString path = file(isText ? "imprints.dxf" : "imprints.dwg");
    ASSERT_EQ(throughFile(*drawing, path, isText, read), 0);
    // In the drawing that was read the top lies at z = 6, hence the height of this imprint. After
    // raising the solid once more the fin must stand at 7, which shows that the reference survived
    // the file.
    imprint(read, counterpart(read, solid), 4, 6);
    raise(read, counterpart(read, solid));
    expectAt(counterpart(read, fin), 7);
  }
}

// Mirroring reverses an arc. Here a wall stands on the arc, a second wall on the first, and a rib on the end of the second. The rib
// must stay at this end, whether the arc is mirrored alone or with one or both walls.
TEST_F(EdgesAsInputs, MirroredWallsKeepTheirEnds)
{
  // The mirror is the plane x = 30, which takes x to 60 - x. The centre of the arc goes from 0 to
  // 60 and its start from 5 to 55.
  const auto mirroring = VxGeMatrix3d::mirroring(VxGePlane({30, 0, 0}, VxGeVector3d::kXAxis));
  const auto setRadius = [](VxDbDatabase& there, const VxDbObjectId& arc, double radius) {
    FollowedCurves::command(there, [&] { VxDbObjectPointer<VxDbArc>(arc, VxDb::kForWrite)->setRadius(radius); });
  };
  // The rib is not mirrored itself and so keeps its direction of -3 along X. Wherever its edge
  // goes, the rib reaches from x - 3 to x.
  const auto expectFrom = [](const VxDbObjectId& rib, double x) {
    const VxDbExtents extents = extentsOf(rib);
    EXPECT_TRUE(extents.minPoint().isEqualTo({x - 3, 0, 5}, VxGeTol(1e-6)));
    EXPECT_TRUE(extents.maxPoint().isEqualTo({x, 0, 10}, VxGeTol(1e-6)));
  };
  VxDbArc low({0, 0, 0}, 5, 0, 2), high({0, 0, 5}, 5, 0, 2);
  VxDbLine end({5, 0, 5}, {5, 0, 10});
  // The arc spans the angles from 0 to 2, so the angle 1 gives the middle of the wall's upper
  // edge, away from its ends.
  const VxGePoint3d onHigh(5 * std::cos(1), 5 * std::sin(1), 5);
  for (const size_t count : {1, 2, 3})
  {
    SCOPED_TRACE(count);
    const VxDbObjectId arc = post(*drawing, new VxDbArc({0, 0, 0}, 5, 0, 2));
    const VxDbObjectId wall = extrude(low, FollowedCurves::pathOf(arc));
    const VxDbObjectId upper = extrude(high, FollowedCurves::pathOf(wall, edgeThrough(wall, onHigh)));
    const VxDbObjectId rib =
      extrude(end, FollowedCurves::pathOf(upper, edgeThrough(upper, {5, 0, 7.5})), VxGeVector3d(-3, 0, 0));
    const VxDbObjectId all[] = {arc, wall, upper, rib};
    // All objects are mirrored in one command. The actions thus see the final state only, and one
    // undo takes everything back.
    command([&] {
      for (size_t i = 0; i < count; ++i)
        EXPECT_EQ((VxDbObjectPointer<VxDbEntity>(all[i], VxDb::kForWrite)->transformBy(mirroring)), 0);
    });
    expectFrom(rib, 55);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    expectFrom(rib, 5);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    expectFrom(rib, 55);

    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, file("mirrored.dwg"), false, read), 0);
    // The centre stays at x = 60, so with a radius of 6 the arc starts at 60 - 6 = 54. If the rib
    // had changed to the other end, it would lie elsewhere in both x and y.
    setRadius(read, counterpart(read, arc), 6);
    expectFrom(counterpart(read, rib), 54);
    VxDbIdMapping mapping;
    VxArray<VxDbObjectId> ids;
    for (const VxDbObjectId& id : all)
      ids.append(id);
    // All four objects are copied together, so that the copies follow each other. Changing the
    // radius of the copied arc to 7 moves the copied rib to 60 - 7 = 53, and the original must
    // stay at 55.
    command([&] { EXPECT_EQ(drawing->deepClone(ids, arc.ownerId(), mapping), 0); });
    VxDbIdPair ofArc(arc), ofRib(rib);
    ASSERT_TRUE(mapping.compute(ofArc) && mapping.compute(ofRib));
    setRadius(*drawing, ofArc.value(), 7);
    expectFrom(ofRib.value(), 53);
    expectFrom(rib, 55);
  }
}

// Some mirrorings reverse a curve, others do not. The rib must stay at its end of the wall in both cases, also if the wall does not
// follow the curve.
TEST_F(EdgesAsInputs, RibsStayAtTheirEndOfMirroredWalls)
{
  // The planes are an upright one, an oblique one and a horizontal one. The last changes only the
  // height of a curve and leaves its course in X and Y as it was.
  const VxGePlane mirrors[] = {{{30, 0, 0}, {1, 0, 0}}, {{0, 40, 0}, {2, 4, 1}}, {{0, 0, 20}, {0, 0, 1}}};
  const auto middleOf = [](const VxDbObjectId& id) {
    const VxDbExtents extents = extentsOf(id);
    return extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
  };
  for (const VxGePlane& plane : mirrors)
    for (const bool isRound : {true, false})
      for (const bool follows : {true, false})
      {
        SCOPED_TRACE(std::to_string(&plane - mirrors) + (isRound ? " arc" : " ellipse") + (follows ? "" : ", free"));
        VxDbEntity* const curve = isRound ? static_cast<VxDbEntity*>(new VxDbArc({0, 0, 0}, 5, 0, 2))
                                          : new VxDbEllipse({0, 0, 0}, VxGeVector3d::kZAxis, {5, 0, 0}, 0.5, 0, 2);
        const VxDbObjectId line = post(*drawing, curve);
        const VxDbObjectId wall = FollowedCurves::extrude(*drawing, line);
        VxDbLine end({5, 0, 0}, {5, 0, 5});
        const VxDbObjectId rib =
          extrude(end, FollowedCurves::pathOf(wall, edgeThrough(wall, {5, 0, 2.5})), VxGeVector3d(1, 0, 0));
        const VxGeMatrix3d mirror = VxGeMatrix3d::mirroring(plane);
        const VxGePoint3d place = mirror * VxGePoint3d(5, 0, 2.5);
        command([&] {
          // Without the curve, a null id takes its place in the list. It cannot be opened, so the
          // loop skips it, and the wall leaves its curve behind.
          for (const VxDbObjectId& id : {wall, rib, follows ? line : VxDbObjectId()})
            if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite); entity)
              entity->transformBy(mirror);
        });
        // The middle of the rib is half a unit from the middle of its edge, as the rib is 1 wide.
        // The other end of the wall is more than 7 units away, so a limit of 1 separates the ends
        // clearly.
        EXPECT_LT(middleOf(rib).distanceTo(place), 1);
        // The new height makes the wall rebuild itself, so the rib has to find its edge again. The
        // edge's middle shifts by just 0.1, which the limit allows.
        command([&] { EXPECT_EQ((VxDbObjectPointer<VxDbExtrudedSurface>(wall, VxDb::kForWrite)->setHeight(5.2)), 0); });
        EXPECT_LT(middleOf(rib).distanceTo(place), 1);
      }
}

// The circle carries a tube, and the tube's upper rim carries both a cone and a patch. One change
// of the circle must reach the tube first and then the two others, all within the same command.
TEST_F(EdgesAsInputs, SurfacesOnSurfacesFollowInOnePass)
{
  const VxDbObjectId circle = post(*drawing, new VxDbCircle({0, 0, 0}, VxGeVector3d::kZAxis, 2));
  VxDbCircle profile({0, 0, 0}, VxGeVector3d::kZAxis, 2);
  const VxDbObjectId tube = extrude(profile, FollowedCurves::pathOf(circle));
  VxDbPathRef rim = FollowedCurves::pathOf(tube, edgeThrough(tube, {0, 2, 5}));
  VxDbVertexRef tip(VxGePoint3d(0, 0, 8));
  const VxDbObjectId roof = FollowedCurves::loft(*drawing, rim, tip);
  VxDbObjectId lid, patching;
  command([&] {
    lid = post(*drawing, new VxDbSurface);
    EXPECT_EQ(Factory::createPatchSurfaceAction(lid, rim.edgeRefs(), VxArray<VxDbEdgeRef>(), VxArray<VxDbVertexRef>(),
                                                patching, true),
              0);
  });
  // With a radius of 2 the patch has an area of pi * 4, the tube 2 * pi * 2 * 5, and the cone,
  // which is 3 high, pi * 2 * sqrt(13). With a radius of 3 the cone has pi * 3 * sqrt(18) =
  // 39.986.
  EXPECT_NEAR(areaAt(lid), 12.566, 1e-3);
  EXPECT_NEAR(areaAt(tube), 62.832, 1e-3);
  EXPECT_NEAR(areaAt(roof), 22.654, 1e-3);
  command([&] { VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(3); });
  EXPECT_NEAR(areaAt(tube), 94.248, 1e-3);
  EXPECT_NEAR(areaAt(roof), 39.986, 1e-3);
  EXPECT_NEAR(areaAt(lid), 28.274, 1e-3);

  VxArray<VxDbObjectId> surfaces, actions;
  EXPECT_EQ(
    SurfaceAction::getSurfacesDirectlyDependentOnObject(VxDbObjectPointer<VxDbEntity>(circle).object(), surfaces), 0);
  // Only the tube refers to the circle itself. The cone and the patch depend on it through the
  // tube and must not be listed.
  ASSERT_EQ(surfaces.length(), 1);
  EXPECT_EQ(surfaces[0], tube);

  const VxDbObjectPointer<VxDbEntity> open(tube);
  const VxDbSubentId face(VxDb::kFaceSubentType, 1);
  EXPECT_EQ(SurfaceAction::findActionsThatAffectedTopologicalSubentity(open.object(), face, actions), 0);
  ASSERT_EQ(actions.length(), 1);
  EXPECT_EQ(VxDbAssocAction::actionBody(actions[0]), makerOf(tube));
  EXPECT_EQ(SurfaceAction::findActionsThatAffectedTopologicalSubentity(open.object(), VxDbSubentId::kNull, actions),
            Velt::InvalidInput);
  VxArray<VxArray<VxDbSubentId>> parts;
  EXPECT_EQ(SurfaceAction::getTopologicalSubentitiesForActionsOnEntity(open.object(), false, actions, parts), 0);
  ASSERT_EQ(parts.length(), 1);
  EXPECT_TRUE(parts[0].contains(face));
}

// Connects an edge of a floor with an edge of a wall, first straight and then tangent to the
// floor. The blend must follow both a moved surface and a changed option.
TEST_F(EdgesAsInputs, ABlendFollowsItsContinuity)
{
  const VxDbObjectId floor = post(*drawing, surfaceAround({{0, 0, 0}, {5, 0, 0}, {5, 4, 0}, {0, 4, 0}}).release());
  const VxDbObjectId wall = post(*drawing, surfaceAround({{8, 0, 3}, {8, 4, 3}, {8, 4, 6}, {8, 0, 6}}).release());
  const auto profileOf = [](const VxDbObjectId& id, const VxGePoint3d& middle) {
    VxArray<VxDbPathRef> paths;
    paths.append(FollowedCurves::pathOf(id, edgeThrough(id, middle)));
    const std::unique_ptr<VxDb3dProfileData> profile(VxDb3dProfileData::getProfileData(paths));
    auto data = std::make_unique<VxDbLoftProfileData>(*profile);
    // Continuity 0 asks only that the surfaces meet, so the blend is a flat strip whose area is
    // easy to calculate.
    data->setContinuity(0);
    return data;
  };
  const auto start = profileOf(floor, {5, 2, 0}), end = profileOf(wall, {8, 2, 3});
  VxDbObjectId blend, action;
  command([&] {
    blend = post(*drawing, new VxDbLoftedSurface);
    EXPECT_EQ(Factory::createBlendSurfaceAction(blend, start.get(), end.get(), VxDbBlendOptions(), action, true), 0);
  });
  // The edges are 3 apart in both X and Z and 4 long, which gives sqrt(18) * 4 = 16.971. When the
  // wall has moved by 1, the distance is 5 and the area 20.
  EXPECT_NEAR(areaAt(blend), 16.971, 1e-3);
  command([&] {
    VxDbObjectPointer<VxDbEntity>(wall, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({1, 0, 0}));
  });
  EXPECT_NEAR(areaAt(blend), 20, 1e-3);

  // A tangent blend must first continue in the plane of the floor.
  const auto heightNearTheFloor = [&] {
    const VxDbObjectPointer<VxDbSurface> surface(blend);
    VxArray<VxDbSubentId> hits;
    VxArray<double> params;
    EXPECT_EQ(surface->rayTest({5.2, 2, -1}, VxGeVector3d::kZAxis, 1e-3, hits, params), 0);
    // The ray starts at z = -1 and runs upwards, so the parameter of the hit less 1 is the height
    // above the floor.
    return params.isEmpty() ? -1 : params[0] - 1;
  };
  // The strip rises by 3 over a width of 4. At x = 5.2, which is 0.2 from the floor's edge, it is
  // 0.2 * 3 / 4 = 0.15 high.
  EXPECT_NEAR(heightNearTheFloor(), 0.15, 1e-3);
  command(
    [&] { EXPECT_EQ(VxDbObjectPointer<VxDbLoftedSurface>(blend, VxDb::kForWrite)->setStartContinuity(1, true), 0); });
  EXPECT_LT(heightNearTheFloor(), 0.05);
}

// A surface that is not associative still has an action at first. The action outlasts the erasing
// of the line, but ends when the solid's edge moves. The surface itself must stay as it was.
TEST_F(EdgesAsInputs, AProtectingActionEndsWhenTheEdgeMoves)
{
  const VxDbObjectId solid = box(10, 10, 10);
  VxDbPathRef edge = FollowedCurves::pathOf(solid, edgeThrough(solid, {0, 5, 5}));
  const VxDbObjectId line = post(*drawing, new VxDbLine({-5, 5, 9}, {5, 5, 9}));
  VxDbPathRef above = FollowedCurves::pathOf(line);
  const VxDbObjectId surface = FollowedCurves::loft(*drawing, edge, above, false);
  EXPECT_NEAR(areaAt(surface), 40, 1e-6);
  command([&] { VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->erase(); });
  EXPECT_FALSE(makerOf(surface).isNull()) << "it keeps whole curves itself";
  command([&] {
    VxDbObjectPointer<VxDbEntity>(solid, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 1}));
  });
  EXPECT_TRUE(makerOf(surface).isNull());
  // The surface still reaches from z = 5 to 9. Had it followed the edge to z = 6, its area would
  // be 30.
  EXPECT_NEAR(areaAt(surface), 40, 1e-6);
}

// An arc of the outline is divided into three. A surface on the arc's edge must follow all of them, also the middle one, which has
// no vertex in common with the old arc.
TEST_F(EdgesAsInputs, ASurfaceStaysOnAnArcThatWasDivided)
{
  using Corners = std::vector<VxDbVertex2d>;
  const auto drawn = [](const Corners& corners) {
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxDbVertex2d& corner : corners)
      line->addVertexAt(line->numVerts(), corner.point, corner.bulge);
    line->setClosed(true);
    return line;
  };
  // The bulge of an arc is the tangent of a quarter of its angle. A half circle has bulge 1, and
  // each third of it, with an angle of pi / 3, has tan(pi / 12). The points that divide it lie 30
  // degrees above and below the centre {10, 4}, at y = 6 and y = 2.
  const double third = std::tan(pi / 12), across = 4 * std::cos(pi / 6);
  const VxDbObjectId line = post(*drawing, drawn({{{0, 0}}, {{10, 0}, 1}, {{10, 8}}, {{0, 8}}}).release()),
                     flat = post(*drawing, new VxDbPlaneSurface);
  command([&] {
    VxDbObjectId action;
    EXPECT_EQ(Factory::createPlaneSurfaceAction(flat, FollowedCurves::pathOf(line), action, true), 0);
  });
  VxDbArc edge({10, 4, 0}, VxGeVector3d::kZAxis, 4, -pi / 2, pi / 2);
  const VxDbObjectId wall = extrude(edge, FollowedCurves::pathOf(flat, edgeThrough(flat, {14, 4, 0})));
  const auto divided =
    drawn({{{0, 0}}, {{10, 0}, third}, {{10 + across, 2}, third}, {{10 + across, 6}, third}, {{10, 8}}, {{0, 8}}});
  command([&] { VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->copyFrom(divided.get()); });
  command([&] {
    VxDbObjectPointer<VxDbEntity>(line, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 7}));
  });
  EXPECT_NEAR(extentsOf(wall).minPoint().z, 7, 1e-6);
  // The half circle with radius 4 is 4 * pi long. A wall on only one of the three pieces would
  // have a third of this area.
  EXPECT_NEAR(areaAt(wall), 4 * pi * 5, 1e-6);
}

// In earlier releases the rim of a wall on a spline with corners was a single edge. A surface on it must stay on the whole rim. To get
// such a wall, the test bends the curve that the wall keeps.
TEST_F(EdgesAsInputs, ASurfaceStaysOnARimThatHasCornersNow)
{
  // The double knot at 1 in a curve of degree 2 makes it pass through the third control point and
  // allows a corner there. With all points on one line the curve is still straight, so the rim
  // starts as one edge.
  VxGeKnotVector knots;
  for (const double knot : {0, 0, 0, 1, 1, 2, 2, 2})
    knots.append(knot);
  VxDbSpline line(VxGeNurbCurve3d(2, knots, pointsOf({{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {15, 0, 0}, {20, 0, 0}})));
  auto* const surface = new VxDbExtrudedSurface;
  VxDbSweepOptions options;
  ASSERT_EQ(surface->createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  const VxDbObjectId wall = post(*drawing, surface);
  VxDbLine edge({0, 0, 5}, {20, 0, 5});
  const VxDbObjectId upper = extrude(edge, FollowedCurves::pathOf(wall, edgeThrough(wall, {5, 0, 5})));
  command([&] {
    const VxDbObjectPointer<VxDbExtrudedSurface> changed(wall, VxDb::kForWrite);
    // This is the curve that the wall keeps, not a copy. The last two control points turn its
    // second half by a right angle, and the new height makes the wall rebuild itself from it.
    VxDbSpline* const kept = VxDbSpline::cast(changed->getSweepEntity());
    EXPECT_EQ(kept->setControlPointAt(3, {10, 5, 0}), 0);
    EXPECT_EQ(kept->setControlPointAt(4, {10, 10, 0}), 0);
    EXPECT_EQ(changed->setHeight(7), 0);
  });
  // The rim is still 10 + 10 = 20 long, which gives 20 * 7 for the wall and 20 * 5 for the surface
  // on it. A surface on only one side of the corner would have an area of 50.
  EXPECT_NEAR(areaAt(wall), 140, 1e-6);
  EXPECT_NEAR(areaAt(upper), 100, 1e-6);
}

// The splines have degree 1 and a corner at {10, 0}, so the loft has a separate edge for each
// straight piece. Reversing the splines changes the order of these pieces but not their place.
TEST_F(EdgesAsInputs, AWallStaysOnALoftWhoseSplinesWithCornersAreReversed)
{
  VxGeKnotVector knots;
  for (const double knot : {0, 0, 1, 2, 2})
    knots.append(knot);
  const auto lineAt = [&](double z) {
    return post(*drawing, new VxDbSpline(VxGeNurbCurve3d(1, knots, pointsOf({{0, 0, z}, {10, 0, z}, {10, 10, z}}))));
  };
  const VxDbObjectId lines[] = {lineAt(0), lineAt(5)};
  VxDbPathRef lower = FollowedCurves::pathOf(lines[0]), upper = FollowedCurves::pathOf(lines[1]);
  const VxDbObjectId loft = FollowedCurves::loft(*drawing, lower, upper);
  VxDbLine edge({10, 0, 5}, {10, 10, 5});
  const VxDbObjectId wall = extrude(edge, FollowedCurves::pathOf(loft, edgeThrough(loft, {10, 5, 5})));
  EvaluationRecorder recorder;
  // Both splines are reversed before the actions are evaluated, so the loft is never built between
  // lines that run in opposite directions.
  command([&] {
    for (const VxDbObjectId& line : lines)
      EXPECT_EQ(VxDbObjectPointer<VxDbCurve>(line, VxDb::kForWrite)->reverseCurve(), 0);
  });
  EXPECT_EQ(recorder.errors, std::vector<int>());
  EXPECT_NEAR(areaAt(wall), 50, 1e-6);
}

// Setting the height makes the surface build its own body at once. The action that is evaluated at
// the end of the command must accept this body instead of making another.
TEST_F(EdgesAsInputs, ASurfaceThatHasBuiltItselfIsNotBuiltAgain)
{
  const VxDbObjectId line = post(*drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
  const VxDbObjectPointer<VxDbLine> profile(line);
  VxDbSweepOptions options;
  auto* const made = new VxDbExtrudedSurface;
  ASSERT_EQ(made->createExtrudedSurface(profile.object(), {0, 0, 5}, options), 0);
  const VxDbObjectId surface = post(*drawing, made);
  command([&] { EXPECT_EQ(VxDbAssocImpliedSurfaceOrSolidActionBody::addToEntityIfNeeded(surface), 0); });
  // The pointer is only compared and never read, so the body can be unlocked before it is
  // returned.
  const auto bodyNow = [&] {
    const VxDbObjectPointer<VxDbSurface> open(surface);
    const BODY* const body = open->getLockedKELBody();
    open->unlockKELBody();
    return body;
  };
  const BODY* built = nullptr;
  command([&] {
    // The surface is closed at the end of this statement, so that the next one can open it for
    // read. The body is noted there before the command ends and the action is evaluated.
    VxDbObjectPointer<VxDbExtrudedSurface>(surface, VxDb::kForWrite)->setHeight(7);
    built = bodyNow();
  });
  EXPECT_EQ(bodyNow(), built);
  EXPECT_NEAR(areaAt(surface), 70, 1e-6);
}

}   // namespace
