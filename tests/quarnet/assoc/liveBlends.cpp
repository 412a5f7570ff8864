// Tests of rounded and chamfered edges, and of fillets between surfaces, that follow their inputs.
#include "../modelledSolids.h"
#include "../surfaces/edgeRefs.h"
#include "followedCurves.h"

#include "assoc/actions/dbAssocEdgeChamferActionBody.h"
#include "assoc/actions/dbAssocEdgeFilletActionBody.h"
#include "assoc/actions/dbAssocFilletSurfaceActionBody.h"
#include "dbClone.h"
#include "dbPolyline.h"
#include "region/dbRegion.h"
#include "throughFile.h"

namespace {

class LiveBlends : public FollowedCurves
{
protected:
  VxDbObjectId addFloor() { return post(drawing, square().release()); }
  VxDbObjectId addWall() { return post(drawing, sideWall().release()); }
  VxDbObjectId addSquareWithWall() { return post(drawing, squareWithWall().release()); }
  // Returns the body of the first action of this class that edits the surface.
  template<class Body>
  static VxDbObjectId editOn(const VxDbObjectId& surface)
  {
    VxArray<VxDbObjectId> bodies;
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(surface)->modificationActionBodyIds(bodies), 0);
    // The pointer tests false when the body is of another class, so edits of other kinds are
    // passed over. Without a match the result is a null id, which one test expects after the
    // fillet is gone.
    for (const VxDbObjectId& id : bodies)
      if (VxDbObjectPointer<Body>(id))
        return id;
    return VxDbObjectId();
  }
  void fillet(const VxDbObjectId& surface, double radius)
  {
    edit<VxDbSurface>(surface, [=](VxDbSurface& surface) {
      EXPECT_EQ(surface.filletEdges(edgesAt(surface, &innerEdge), radius, true), 0);
    });
  }
  void extend(const VxDbObjectId& surface, const VxGePoint3d& edgeMiddle)
  {
    edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
      VxArray<VxDbFullSubentPath> edges;
      // The edges are found by their middles while the kernel body is locked. Their ids must be
      // collected before the unlocking, and `extendEdges` comes only after it, because it has to
      // change the surface.
      const VxModeler::Topo::VxKelBody body(surface.getLockedKELBody());
      for (const auto& edge : body.getEdges())
        if (edge.getMidPoint().isEqualTo(edgeMiddle, VxGeTol(1e-6)))
          edges.append(VxDbFullSubentPath(surface.objectId(), surface.internalSubentId(edge.entity())));
      surface.unlockKELBody();
      EXPECT_EQ(surface.extendEdges(edges, 3, VxDbSurface::kExtendEdge, true), 0);
    });
  }
  void setRadius(VxDbDatabase& drawing, const VxDbObjectId& surface, double radius)
  {
    command(drawing, [&] {
      const VxDbObjectPointer<VxDbAssocEdgeFilletActionBody> body(editOn<VxDbAssocEdgeFilletActionBody>(surface),
                                                                  VxDb::kForWrite);
      ASSERT_TRUE(body);
      EXPECT_EQ(body->setRadius(radius), 0);
    });
  }

  // Runs the check on the drawing as read from files, and on copies in the same drawing.
  template<class Check>
  void inCopiesOf(std::initializer_list<VxDbObjectId> originals, const Check& check)
  {
    for (const bool asText : {false, true})
    {
      SCOPED_TRACE(asText ? "text" : "binary");
      const VxString path = file("blends");
      VxDbDatabase read(false);
      ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
      std::vector<VxDbObjectId> ids;
      for (const VxDbObjectId& id : originals)
        ids.push_back(counterpart(read, id));
      check(read, ids);
    }
    SCOPED_TRACE("copied");
    VxArray<VxDbObjectId> all;
    for (const VxDbObjectId& id : originals)
      all.append(id);
    std::vector<VxDbObjectId> ids;
    command([&] {
      VxDbIdMapping mapping(&drawing, &drawing);
      EXPECT_EQ(drawing.deepClone(all, all[0].ownerId(), mapping), 0);
      for (const VxDbObjectId& id : originals)
      {
        VxDbIdPair pair(id);
        mapping.compute(pair);
        ids.push_back(pair.value());
      }
    });
    check(drawing, ids);
  }

  // Two squares of 10 * 10 meet at the inner edge. The fillet takes a strip of 10 * radius from
  // each and adds a quarter of a cylinder, 10 * pi / 2 * radius. A radius of 2 gives 200 - 40 +
  // 31.416 = 191.416.
  static double rounded(double radius) { return 200 - 20 * radius + 5 * pi * radius; }
};

}   // namespace

TEST_F(LiveBlends, EdgesFollowTheirRadius)
{
  const VxDbObjectId surface = addSquareWithWall();
  fillet(surface, 2);
  EXPECT_NEAR(areaAt(surface), rounded(2), 1e-3);
  setRadius(drawing, surface, 1);
  EXPECT_NEAR(areaAt(surface), rounded(1), 1e-3);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), rounded(2), 1e-3);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), rounded(1), 1e-3);

  // A radius of 11 is more than the 10 that the squares offer, so both stay whole. The action must
  // stay on the surface all the same, so that radius 2 can round the edge again.
  setRadius(drawing, surface, 11);
  EXPECT_NEAR(areaAt(surface), 200, 1e-3) << "it does not fit, but comes back when it does";
  setRadius(drawing, surface, 2);
  EXPECT_NEAR(areaAt(surface), rounded(2), 1e-3);

  inCopiesOf({surface}, [&](VxDbDatabase& where, const std::vector<VxDbObjectId>& copies) {
    setRadius(where, copies[0], 1);
    EXPECT_NEAR(areaAt(copies[0]), rounded(1), 1e-3);
  });
  EXPECT_NEAR(areaAt(surface), rounded(2), 1e-3);

  // An extension that is made after the fillet must start from the filleted surface, also when the radius changes.
  extend(surface, {10, 5, 0});
  // The extended edge is 10 long and lies opposite the rounded one. Moving it by 3 adds 30,
  // whatever the radius is.
  EXPECT_NEAR(areaAt(surface), rounded(2) + 30, 1e-3);
  setRadius(drawing, surface, 1);
  EXPECT_NEAR(areaAt(surface), rounded(1) + 30, 1e-3);
}

// The new faces of a live fillet get the current colour, like those of any other blend.
TEST_F(LiveBlends, NewFacesLookLikeNewEntities)
{
  drawing.setCecolor(VxCmColor::fromIndex(2));
  const VxDbObjectId surface = addSquareWithWall();
  fillet(surface, 2);
  int painted = 0;
  for (int face = 1; face <= 3; ++face)
  {
    VxCmColor color;
    // `getSubentColor` returns 0 on success, hence the negation. Of the three faces, two squares
    // and the rounding between them, just one may have colour 2.
    painted +=
      !VxDbObjectPointer<VxDbSurface>(surface)->getSubentColor(VxDbSubentId(VxDb::kFaceSubentType, face), color) &&
      color.colorIndex() == 2;
  }
  EXPECT_EQ(painted, 1);
}

TEST_F(LiveBlends, MayMoveToOtherEdges)
{
  using Fillet = VxDbAssocEdgeFilletActionBody;
  auto* const bent = new VxDbPolyline;
  for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), {10, 0}, {10, 10}, {20, 10}})
    bent->addVertexAt(int(bent->numVerts()), corner);
  const VxDbObjectId surface = extrude(drawing, post(drawing, bent), {0, 0, 10}), other = addSquareWithWall();
  const VxDbFullSubentPath first = edgeAt<VxDbSurface>(surface, {10, 0, 5});
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Fillet::createInstance(listOf({first}), 2, true, action), 0); });
  // Either edge gives the same area: one wall of 100 and a rounded pair. So the area tells only
  // that one edge is rounded, and the lookup of the other edge tells which.
  const auto expectRoundedAt = [&](double y) {
    EXPECT_NEAR(areaAt(surface), 100 + rounded(2), 1e-3);
    edgeAt<VxDbSurface>(surface, {10, 10 - y, 5});   // fails unless the edge is still there
  };
  expectRoundedAt(0);
  // Edges of another surface and edges that do not exist must be refused without losing the old
  // input. The status then forces an evaluation, which would show such a loss.
  edit<Fillet>(VxDbAssocAction::actionBody(action), [&](Fillet& fillet) {
    EXPECT_EQ(fillet.setInputEdges(listOf({edgeAt<VxDbSurface>(other, innerEdge)})), Velt::InvalidInput);
    EXPECT_NE(fillet.setInputEdges(listOf({VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, 99)})), 0);
    fillet.setStatus(VxDbAssocStatus::changedDirectly);
  });
  expectRoundedAt(0);
  edit<Fillet>(VxDbAssocAction::actionBody(action), [&](Fillet& fillet) {
    EXPECT_EQ(fillet.setInputEdges(listOf({edgeAt<VxDbSurface>(surface, {10, 10, 5})})), 0);
  });
  expectRoundedAt(10);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectRoundedAt(0);
}

TEST_F(LiveBlends, AFilletGoesWithItsFace)
{
  const VxDbObjectId surface = addSquareWithWall();
  fillet(surface, 2);
  edit<VxDbSurface>(surface, [](VxDbSurface& surface) {
    VxArray<VxDbFullSubentPath> round;
    const VxModeler::Topo::VxKelBody body(surface.getLockedKELBody());
    for (const auto& face : body.getFaces())
      if (!face.isPlanar())
        round.append(VxDbFullSubentPath(surface.objectId(), surface.internalSubentId(face.entity())));
    surface.unlockKELBody();
    ASSERT_EQ(round.length(), 1);
    EXPECT_EQ(surface.deleteSubentPaths(round), 0);
  });
  // Both squares must be whole again, with no gap where the face was, and the surface must no
  // longer list the fillet's action.
  EXPECT_NEAR(areaAt(surface), 200, 1e-3);
  EXPECT_TRUE(editOn<VxDbAssocEdgeFilletActionBody>(surface).isNull());
}

// When the line changes, the surface is extruded anew, and the edge that was rounded must be found and rounded again.
TEST_F(LiveBlends, EdgesOfSurfacesThatFollow)
{
  auto* const bent = new VxDbPolyline;
  const VxGePoint2d corners[] = {{10, 5}, {0, 5}, {0, 15}};
  for (unsigned i = 0; i < 3; ++i)
    bent->addVertexAt(i, corners[i]);
  const VxDbObjectId line = post(drawing, bent), surface = extrude(drawing, line, {0, 0, 5});
  edit<VxDbSurface>(surface, [](VxDbSurface& surface) {
    SubentIds corner;
    const VxModeler::Topo::VxKelBody body(surface.getLockedKELBody());
    for (const auto& edge : body.getEdges())
      if (edge.getMidPoint().isEqualTo({0, 5, 2.5}, VxGeTol(1e-6)))
        corner.add(surface.internalSubentId(edge.entity()));
    surface.unlockKELBody();
    EXPECT_EQ(surface.filletEdges(corner, 2, true), 0);
  });
  // The line is 20 long. The corner takes 2 from each side and adds a quarter circle of radius 2,
  // which is pi long. The area is this length times the height.
  const double across = 20 - 4 + pi;
  EXPECT_NEAR(areaAt(surface), 5 * across, 1e-3);
  edit<VxDbExtrudedSurface>(surface, [](VxDbExtrudedSurface& surface) { EXPECT_EQ(surface.setHeight(10), 0); });
  EXPECT_NEAR(areaAt(surface), 10 * across, 1e-3);
  edit<VxDbPolyline>(line, [](VxDbPolyline& line) { line.setPointAt(2, VxGePoint2d(0, 25)); });
  EXPECT_NEAR(areaAt(surface), 10 * (across + 10), 1e-3);
  // The scaling multiplies the height, so 10 becomes 100. The length across stays, as the line is
  // not scaled, and so does the radius.
  edit<VxDbSurface>(surface, [](VxDbSurface& surface) { surface.transformBy(VxGeMatrix3d::scaling(10)); });
  EXPECT_NEAR(areaAt(surface), 100 * (across + 10), 1e-2) << "its line holds it, and so the corner stays as it is";
}

TEST_F(LiveBlends, ARegionMayBeTrimmedByAFillet)
{
  VxDbLine sides[] = {{{0, 0, 0}, {10, 0, 0}}, {{10, 0, 0}, {10, 10, 0}}, {{10, 10, 0}, {0, 10, 0}}, {{0, 10, 0}, {}}};
  VxArray<VxDbEntity*> outline;
  for (VxDbLine& side : sides)
    outline.append(&side);
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(outline, regions), 0);
  const VxDbObjectId floor = post(drawing, regions[0]), wall = addWall(), fillet = addFloor();
  VxDbObjectId action;
  command([&] {
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 6}, 2,
                                                                       VxDb::kTrimBoth, {}, action, true),
              0);
  });
  const auto areaOfFloor = [&] {
    double area = 0;
    EXPECT_EQ(VxDbObjectPointer<VxDbRegion>(floor)->getArea(area), 0);
    return area;
  };
  EXPECT_NEAR(areaOfFloor(), 80, 1e-3);
  VxGePoint3d points[2];
  VxGeVector3d ways[2];
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocFilletSurfaceActionBody>(VxDbAssocAction::actionBody(action))
              ->getFilletHandleData(points[0], ways[0], points[1], ways[1]),
            0);
  // With radius 2 the fillet touches the floor 2 away from the wall, and its axis runs 2 above
  // that.
  EXPECT_TRUE(points[0].isEqualTo({2, 5, 0}, VxGeTol(1e-6)));
  EXPECT_TRUE(points[1].isEqualTo({2, 5, 2}, VxGeTol(1e-6)));
  // Without the wall there is nothing to round. The floor gets its strip of 2 * 10 back, and the
  // fillet keeps its last shape.
  edit<VxDbEntity>(wall, [](VxDbEntity& wall) { wall.erase(); });
  EXPECT_NEAR(areaOfFloor(), 100, 1e-3);
  EXPECT_NEAR(areaAt(fillet), 10 * pi, 1e-3);
}

TEST_F(LiveBlends, ChamfersFollowTheirDistances)
{
  using Chamfer = VxDbAssocEdgeChamferActionBody;
  const VxDbObjectId surface = addSquareWithWall();
  edit<VxDbSurface>(surface, [](VxDbSurface& surface) {
    EXPECT_EQ(surface.chamferEdges(edgesAt(surface, &innerEdge), VxDbSubentId(VxDb::kFaceSubentType, 1), 2, 1, true),
              0);
  });
  // The distances 2 and 1 take 20 and 10 from the squares, and the slanted face is sqrt(2 * 2 + 1
  // * 1) wide and 10 long: 200 - 30 + 22.361 = 192.361.
  EXPECT_NEAR(areaAt(surface), 170 + 10 * std::sqrt(5), 1e-3);
  inCopiesOf({surface}, [&](VxDbDatabase& where, const std::vector<VxDbObjectId>& copies) {
    const VxDbObjectId edit = editOn<Chamfer>(copies[0]);
    command(where, [&] { EXPECT_EQ(VxDbObjectPointer<Chamfer>(edit, VxDb::kForWrite)->setBaseDistance(1), 0); });
    EXPECT_NEAR(areaAt(copies[0]), 180 + 10 * std::sqrt(2), 1e-3);
    const double size = 0.1;   // makes the surface too small for the previous distances
    command(where, [&] {
      const VxDbObjectPointer<VxDbSurface> surface(copies[0], VxDb::kForWrite);
      EXPECT_EQ(surface->transformBy(VxGeMatrix3d::scaling(size)), 0);
    });
    // The distances must shrink with the surface: an unscaled distance of 1 would use up squares
    // that are now 1 wide. The area is multiplied by 0.1 * 0.1, so 194.142 becomes 1.941.
    EXPECT_NEAR(areaAt(copies[0]), (180 + 10 * std::sqrt(2)) * size * size, 1e-6);
  });
}

TEST_F(LiveBlends, FilletsFollowTheirSurfaces)
{
  using Fillet = VxDbAssocFilletSurfaceActionBody;
  const VxDbObjectId floor = addFloor(), wall = addWall();
  VxDbObjectId fillet, action;
  {
    VxDbSurface* made = nullptr;
    ASSERT_EQ(VxDbSurface::createFilletSurface(floor, {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimNone, {}, made), 0);
    fillet = post(drawing, made);
  }
  command([&] {
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 6}, 2,
                                                                       VxDb::kTrimBoth, {}, action, true),
              0);
  });
  const auto expectAreas = [&](double ofFillet, double ofFloor, double ofWall) {
    EXPECT_NEAR(areaAt(fillet), ofFillet, 1e-3);
    EXPECT_NEAR(areaAt(floor), ofFloor, 1e-3);
    EXPECT_NEAR(areaAt(wall), ofWall, 1e-3);
  };
  // Radius 2 gives a quarter cylinder of 10 * pi and costs each input a strip of 2 * 10. Radius 3
  // below gives 15 * pi and 70 in the same way.
  expectAreas(10 * pi, 80, 80);
  const auto editFillet = [&](const auto& change) { edit<Fillet>(VxDbAssocAction::actionBody(action), change); };
  editFillet([](Fillet& fillet) { EXPECT_EQ(fillet.setRadius(3), 0); });
  expectAreas(15 * pi, 70, 70);
  editFillet([](Fillet& fillet) {
    // A negative radius is refused, and the 15 * pi below shows that 3 is still in force. Without
    // trimming, both inputs get their strips back.
    EXPECT_EQ(fillet.setRadius(-1), Velt::InvalidInput);
    EXPECT_EQ(fillet.setTrimMode(VxDb::kTrimNone), 0);
  });
  expectAreas(15 * pi, 100, 100);
  editFillet([](Fillet& fillet) { EXPECT_EQ(fillet.setTrimMode(VxDb::kTrimBoth), 0); });
  expectAreas(15 * pi, 70, 70);
  const auto moveWall = [&](double x) {
    edit<VxDbSurface>(wall, [=](VxDbSurface& wall) { wall.transformBy(VxGeMatrix3d::translation({x, 0, 0})); });
  };
  // The wall now stands at x = 1. The floor loses the 1 behind the wall and the 3 under the
  // fillet, and keeps 6 * 10. The wall itself loses 3 as before.
  moveWall(1);
  expectAreas(15 * pi, 60, 70);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectAreas(15 * pi, 70, 70);
  moveWall(-5);
  expectAreas(15 * pi, 100, 100);   // The surfaces do not meet, so the fillet stays as it was.
  moveWall(5);
  expectAreas(15 * pi, 70, 70);
  inCopiesOf({fillet, floor, wall}, [&](VxDbDatabase& where, const std::vector<VxDbObjectId>& copies) {
    command(where, [&] { EXPECT_EQ(VxDbObjectPointer<Fillet>(makerOf(copies[0]), VxDb::kForWrite)->setRadius(2), 0); });
    EXPECT_NEAR(areaAt(copies[0]), 10 * pi, 1e-3);
    EXPECT_NEAR(areaAt(copies[1]), 80, 1e-3);
    EXPECT_NEAR(areaAt(copies[2]), 80, 1e-3);
  });
}

// Each fillet must stay in its corner of two crossing walls, even if the walls get other parameters because they became
// longer or larger, and if one of them was edited later.
TEST_F(LiveBlends, FilletsStayInTheirCorners)
{
  // Bit 0 of the corner puts the fillet at negative x, bit 1 at negative y, and bit 2 adds the
  // later edit of a wall. Corner 5, for example, lies at negative x and positive y, with an edited
  // wall.
  for (const int corner : {0, 1, 2, 3, 4, 5, 6, 7})
  {
    SCOPED_TRACE(corner);
    const bool isEdited = corner & 4;
    const double x = corner & 1 ? -1 : 1, y = corner & 2 ? -1 : 1;
    const VxDbObjectId line = post(drawing, new VxDbLine({-8, 0, 0}, {8, 0, 0})),
                       other = post(drawing, new VxDbLine({0, -8, 0}, {0, 8, 0})), wall = extrude(line),
                       otherWall = extrude(other), fillet = addFloor();
    command([&] {
      VxDbObjectId action;
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(
                  fillet, wall, {4 * x, 0, 2}, otherWall, {0, 4 * y, 2}, 1,
                  isEdited ? VxDb::kTrimNone : VxDb::kTrimBoth, {}, action, true),
                0);
    });
    if (isEdited)
      extend(wall, {8, 0, 2.5});
    inCopiesOf({fillet, wall, otherWall, line, other}, [&](VxDbDatabase& where, const std::vector<VxDbObjectId>& all) {
      // The copies arrive as fillet, wall, other wall, line and other line. The fillet lies
      // between the crossing of the walls at the origin and `size` on its side: at negative x with
      // size 2 its smallest x is -2, at positive x it is 0.
      const auto expectInCorner = [&](double size) {
        const VxDbExtents extents = extentsOf(all[0]);
        EXPECT_TRUE(extents.minPoint().isEqualTo({std::min(x * size, 0.), std::min(y * size, 0.), 0}, VxGeTol(1e-3)));
        EXPECT_NEAR(extents.maxPoint().x - extents.minPoint().x, size, 1e-3);
      };
      const auto enlarge = [&](size_t first) {
        command(where, [&] {
          for (size_t i = first; i < all.size(); ++i)
            VxDbObjectPointer<VxDbEntity>(all[i], VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2));
        });
      };
      command(where, [&] { VxDbObjectPointer<VxDbLine>(all[3], VxDb::kForWrite)->setStartPoint({-30, 0, 0}); });
      expectInCorner(1);
      // Scaling everything doubles the radius as well. Scaling the lines alone makes the walls
      // longer but must leave the radius at 2.
      enlarge(0);
      expectInCorner(2);
      enlarge(3);   // only the lines
      expectInCorner(2);
    });
  }
}

// A fillet must stay on its side of each surface, also when one surface moves past the point where the other was
// picked.
TEST_F(LiveBlends, FilletsStayOnTheirSide)
{
  VxDbObjectId floor, fillet;
  // Makes a new floor and a fillet of radius 1 between it and the wall. `floor` and `fillet` then
  // mean the newest ones for the checks below. `end` is the y at which the floor stops.
  const auto roundFoot = [&](const VxDbObjectId& wall, const VxGePoint3d& wallPick, const VxGePoint3d& floorPick,
                             double end = 20) {
    floor = post(drawing, surfaceAround({{-20, -20, 0}, {20, -20, 0}, {20, end, 0}, {-20, end, 0}}).release());
    fillet = addFloor();
    command([&] {
      VxDbObjectId action;
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(fillet, wall, wallPick, floor, floorPick, 1,
                                                                         VxDb::kTrimBoth, {}, action, true),
                0);
    });
  };
  VxDbSweepOptions straight, tapered;
  tapered.setDraftAngle(0.05);
  for (const VxDbSweepOptions& options : {straight, tapered})
    for (const double pick : {-3., -0.5, 0.5, 3.})   // the near points lie on the part that the fillet trims away
    {
      SCOPED_TRACE(pick);
      const VxDbObjectId line = post(drawing, new VxDbLine({0, -8, -4}, {0, 8, -4}));
      // The wall reaches from z = -4 to 5, so it passes through the floor and offers both sides
      // for the fillet. The sign of the pick chooses the side.
      roundFoot(extrude(drawing, line, {0, 0, 9}, options), {0, 0, std::abs(pick)}, {pick, 0, 0});
      const auto expectAt = [&](double x, double z) {
        const VxDbExtents extents = extentsOf(fillet);
        // The fillet is 1 wide, so its middle lies 0.5 to the picked side of the wall. On the
        // other side it would be 1 off, more than the tolerance, which leaves room for the lean of
        // the tapered wall.
        EXPECT_NEAR((extents.minPoint().x + extents.maxPoint().x) / 2, x + (pick < 0 ? -0.5 : 0.5), 0.5);
        EXPECT_NEAR(extents.minPoint().z, z, 1e-3);
      };
      // The steps pass the picked points in both directions, leave the floor, which ends at x =
      // 20, and return. The fillet must find its side again after a stretch without any solution.
      for (const double x : {4, -4, 30, 9, 0})
      {
        edit<VxDbLine>(line, [=](VxDbLine& line) {
          line.setStartPoint({x, -8 - x, -4});
          line.setEndPoint({x, 8, -4});
        });
        if (x < 20)   // beyond, there is no floor
          expectAt(x, 0);
      }
      move(floor, {0, 0, 3.5});
      expectAt(0, 3.5);
    }
  for (const bool isInside : {false, true})
  {
    const VxDbObjectId circle = post(drawing, new VxDbCircle({0, 0, -4}, VxGeVector3d::kZAxis, 3));
    roundFoot(extrude(drawing, circle, {0, 0, 9}), {3, 0, 3}, {isInside ? 1.5 : 5, 0, 0});
    for (const VxGeVector3d& way : {VxGeVector3d(6, 1, 0), {-9, 4, 0}})
    {
      move(circle, way);
      // Outside, the fillet reaches 1 beyond the circle. Inside, its outermost points are where it
      // touches the wall, so the difference is 0.
      EXPECT_NEAR(extentsOf(fillet).maxPoint().x - extentsOf(circle).maxPoint().x, isInside ? 0 : 1, 1e-2);
    }
    edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setCenter(circle.center() + VxGeVector3d(6, 0, 0)); });
    for (const double radius : {12., 3., 1.2})
    {
      edit<VxDbCircle>(circle, [=](VxDbCircle& circle) { circle.setRadius(radius); });
      EXPECT_NEAR(extentsOf(fillet).maxPoint().x - extentsOf(circle).maxPoint().x, isInside ? 0 : 1, 1e-2) << radius;
    }

    auto* const bent = new VxDbPolyline;
    bent->addVertexAt(0, {-5, 0}, 1);
    bent->addVertexAt(1, {5, 0});
    const VxDbObjectId arc = post(drawing, bent);
    const double out = isInside ? 0.7 : 1.3;
    // The bulge of 1 makes a half circle of radius 5 through (0, -5), and (-4, -3) lies on it. The
    // factor 0.7 or 1.3 moves the floor's pick inside or outside. The floor stops at y = -1,
    // before the ends of the arc.
    roundFoot(extrude(arc), {-4, -3, 2}, {-4 * out, -3 * out, 0}, -1);
    // The vertices become (5, 0) and (-5, 0) with the bulge -1, which is the same arc drawn from
    // its other end. New vertices are added before the old ones go, so the polyline never has
    // fewer than two.
    edit<VxDbPolyline>(arc, [](VxDbPolyline& bent) {
      bent.addVertexAt(2, {-5, 0});
      bent.addVertexAt(1, {5, 0}, -1);
      bent.removeVertexAt(2);
      bent.removeVertexAt(0);
    });
    EXPECT_NEAR(extentsOf(fillet).minPoint().y, isInside ? -5 : -6, 1e-2) << "drawn the other way round";
  }
}

// A fillet that is not associative must not change with its inputs, and what it has trimmed away must not come back.
TEST_F(LiveBlends, FilletsThatAreNotAssociativeKeepEverythingAsItIs)
{
  VxDbHostApplicationServices* const host = *VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase* const before = host->workingDatabase();
  // The call below gives back the id of the fillet but is not told which drawing to put it into.
  // So this drawing is the working one for the whole test, and the last line restores the previous
  // one.
  host->setWorkingDatabase(&drawing);
  for (const bool trims : {false, true})
  {
    SCOPED_TRACE(trims);
    const VxDbObjectId floor = addFloor(), wall = addWall();
    VxDbObjectId fillet;
    command([&] {
      EXPECT_EQ(VxDbSurface::createFilletSurface(floor, {6, 5, 0}, wall, {0, 5, 6}, 2,
                                                 trims ? VxDb::kTrimBoth : VxDb::kTrimNone, {}, false, fillet),
                0);
    });
    // Without trimming the fillet still has an action at first; with trimming it has none from the
    // start.
    EXPECT_EQ(makerOf(fillet).isNull(), trims);
    // Moving by 0 edits the wall without changing its shape, and even that must leave all three
    // areas alone. The second move takes the wall away by 5.
    for (const double x : {0, 5})
    {
      edit<VxDbSurface>(wall, [=](VxDbSurface& wall) { wall.transformBy(VxGeMatrix3d::translation({x, 0, 0})); });
      EXPECT_NEAR(areaAt(fillet), 10 * pi, 1e-3);
      EXPECT_NEAR(areaAt(floor), trims ? 80 : 100, 1e-3);
      EXPECT_NEAR(areaAt(wall), trims ? 80 : 100, 1e-3);
    }
    EXPECT_TRUE(makerOf(fillet).isNull());
    EXPECT_TRUE(writersOn(floor).empty() && writersOn(wall).empty());
  }
  host->setWorkingDatabase(before);
}
