// Tests of trims and extensions that follow their tools.
#include "followedCurves.h"

#include "../profileGripTests.h"
#include "../surfaces/nurbShapes.h"
#include "assoc/actions/dbAssocExtendSurfaceActionBody.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "assocDrag.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbPolyline.h"
#include "dbSymbolTables.h"
#include "kelTopo.h"
#include "ownProcess.h"
#include "section/sectionBodyMap.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "throughFile.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using Ids = VxArray<VxDbObjectId>;

// The first argument is an area, not the length of a side: holed(100, 2) is 100 - 4 pi, about
// 87.43. The result is an area again, so calls can be nested for a second hole.
double holed(double side, double radius)
{
  return side - pi * radius * radius;
}

class LiveEdits : public FollowedCurves
{
protected:
  VxDbObjectId add(SurfacePtr surface) { return post(drawing, surface.release()); }
  // The centre lies in the middle of the ten by ten square that most tests trim, so a hole with a
  // radius below 5 stays wholly inside and takes its full area away.
  VxDbObjectId addCircle(double radius)
  {
    return post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, radius));
  }
  // The change is a single step for undo, which TrimsFollowTheirTools relies on when one undo
  // brings the old radius back.
  void resize(const VxDbObjectId& circle, double radius)
  {
    edit<VxDbCircle>(circle, [=](VxDbCircle& circle) { circle.setRadius(radius); });
  }
  // Counts the action bodies that modify the surface. Two curves given to one trim count as one
  // body.
  static int editsOn(const VxDbObjectId& surface)
  {
    Ids bodies;
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(surface)->modificationActionBodyIds(bodies), 0);
    return bodies.length();
  }
  // Returns the surfaces of the drawing in the order in which they were added, without backups.
  std::vector<VxDbObjectId> surfaces()
  {
    std::vector<VxDbObjectId> found;
    const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
    VxDbBlockTableRecordIterator* each = nullptr;
    EXPECT_EQ(space->newIterator(each), 0);
    // The iterator is allocated by newIterator and belongs to the caller, so it is put under an
    // owner before the loop can leave.
    const std::unique_ptr<VxDbBlockTableRecordIterator> owner(each);
    for (; !each->done(); each->step())
    {
      VxDbObjectId id;
      each->getEntityId(id);
      // Opening an entity of another class as a surface gives null, which is how circles and lines
      // are passed over.
      const VxDbObjectPointer<VxDbSurface> surface(id);
      // Backups are surfaces in the same model space. Without this test they would be counted and
      // could be taken for results.
      if (surface && !VxDbAssocRestoreEntityStateActionBody::isBackupEntity(surface.object()))
        found.push_back(id);
    }
    return found;
  }
  // Body must be the class of the action's body, since the id is opened as that type. The change
  // runs through edit(), so dependent objects are up to date when the caller measures them.
  template<class Body, class Change>
  void editAction(const VxDbObjectId& action, const Change& change)
  {
    edit<Body>(VxDbAssocAction::actionBody(action), change);
  }
};

}   // namespace

// The side of a curve that is trimmed is defined by the curve's direction. When the curve is reversed or mirrored, the
// piece that the user has chosen must stay the same.
TEST_F(LiveEdits, TrimsStayWhenTheirCurvesAreTurnedAround)
{
  // Reversing changes the direction of the curve but not its place, so the expected area stays the
  // same.
  const auto turn = [](VxDbCurve& curve) { EXPECT_EQ(curve.reverseCurve(), 0); };
  // The plane x = 5 is an axis of symmetry of both closed curves below. Mirroring in it maps their
  // outlines onto themselves, and only their sense of rotation can change.
  const auto mirror = [](VxDbCurve& curve) {
    curve.transformBy(VxGeMatrix3d::mirroring(VxGePlane({5, 5, 0}, VxGeVector3d::kXAxis)));
  };
  // A rectangle of 4 by 2 around the middle of the square, from x = 3 to 7 and y = 4 to 6, so its
  // pieces measure 8 and 92.
  auto* const polyline = new VxDbPolyline;
  for (const VxGePoint2d& corner : {VxGePoint2d(3, 4), {7, 4}, {7, 6}, {3, 6}})
    polyline->addVertexAt(int(polyline->numVerts()), corner);
  polyline->setClosed(true);
  // The circle and the rectangle cut out a closed piece, while the line crosses the whole square
  // at x = 3 and leaves pieces of 30 and 70. The drawing takes over each curve when it is posted.
  for (VxDbCurve* const curve : std::initializer_list<VxDbCurve*>{new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 2),
                                                                  polyline, new VxDbLine({3, -1, 4}, {3, 11, 4})})
  {
    const VxDbObjectId surface = add(square()), tool = post(drawing, curve);
    trim(surface, {tool});
    const double area = areaAt(surface);
    // If both pieces were equally large, a switch to the wrong one would not show in the area.
    EXPECT_GT(std::abs(area - 50), 10) << "the pieces are unequal";
    // The first turn reverses the curve and the second restores its first direction. Both must
    // keep the piece, so the choice may not simply flip with each edit.
    for (const int times : {1, 2})
    {
      edit<VxDbCurve>(tool, turn);
      EXPECT_NEAR(areaAt(surface), area, 1e-6) << "turned " << times;
    }
    // The line is left out because it is not symmetric about x = 5: its mirror image would lie at
    // x = 7 and cut off a different area.
    if (VxDbObjectPointer<VxDbCurve>(tool)->isClosed())
      edit<VxDbCurve>(tool, mirror);
    EXPECT_NEAR(areaAt(surface), area, 1e-6) << "mirrored";
    // Mirrorings change handedness and half turns do not, so both kinds are tried about each axis.
    // The steps add up: each one starts where the last one left the objects.
    for (const VxGeVector3d& axis : {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis})
      for (const VxGeMatrix3d& way :
           {VxGeMatrix3d::mirroring({{30, 30, 0}, axis}), VxGeMatrix3d::rotation(pi, axis, {30, 30, 0})})
      {
        // Tool and surface move within one command, so the trim is evaluated when both are in
        // their new places. With a command for each, the tool would for a while lie away from the
        // surface.
        command([&] {
          for (const VxDbObjectId& id : {tool, surface})
            VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(way);
        });
        EXPECT_NEAR(areaAt(surface), area, 1e-6) << "moved together";
        // Turns the curve once more after the move, because a side that was stored correctly for
        // the old direction could still be wrong after the next reversal.
        edit<VxDbCurve>(tool, turn);
        EXPECT_NEAR(areaAt(surface), area, 1e-6) << "and turned";
      }
  }
}

// Trims that are not associative keep their curves themselves, and must stay as they are when the surface is mirrored.
TEST_F(LiveEdits, PermanentTrimsStayInMirrors)
{
  // The line cuts the square at x = 3 into pieces of 30 and 70.
  const VxDbObjectId surface = add(square()), line = post(drawing, new VxDbLine({3, -1, 4}, {3, 11, 4}));
  trim(surface, {line}, false);
  const double area = areaAt(surface);
  EXPECT_GT(std::abs(area - 50), 10) << "the pieces are unequal";
  for (const VxGeVector3d& axis : {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis})
  {
    // Only the surface is mirrored. The line stays behind, so the trim can't depend on its place
    // any longer.
    edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
      surface.transformBy(VxGeMatrix3d::mirroring({{30, 30, 0}, axis}));
    });
    EXPECT_NEAR(areaAt(surface), area, 1e-6);
  }

  // If only the profile is mirrored, the surface itself stays where it was, and so must its trim.
  const VxDbObjectId profile = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})),
                     follower = extrude(drawing, profile, {0, 10, 0});
  // The follower is a live extrusion of the profile, but its trim is permanent. A change of the
  // profile therefore rebuilds the surface, and the trim has to be applied to it again.
  trim(follower, {line}, false);
  // Extents are compared here and not areas. A cut that jumped from x = 3 to x = 7 would leave a
  // piece of the same area on the other side.
  const VxDbExtents left = extentsOf(follower);
  // Mirroring in x = 5 swaps the ends of the line from 0 to 10, so the extruded surface covers the
  // same place but runs the other way.
  edit<VxDbLine>(profile, [](VxDbLine& line) {
    line.transformBy(VxGeMatrix3d::mirroring({{5, 0, 0}, VxGeVector3d::kXAxis}));
  });
  EXPECT_TRUE(extentsOf(follower).minPoint().isEqualTo(left.minPoint(), VxGeTol(1e-6)));
  EXPECT_TRUE(extentsOf(follower).maxPoint().isEqualTo(left.maxPoint(), VxGeTol(1e-6)));
}

// A round hole divides the ridge of a roof into two edges, one of which is rounded. The same one must be rounded in the
// mirrored roof.
TEST_F(LiveEdits, RoundedEdgesBesideHolesStayInMirrors)
{
  // The gable is drawn flat and then turned upright about the x axis, so that its tip (0, 5)
  // becomes (0, 0, 5). The two slopes are unequal, 5 and 2 wide.
  auto* const gable = new VxDbPolyline;
  for (const VxGePoint2d& corner : {VxGePoint2d(-5, 0), {0, 5}, {2, 0}})
    gable->addVertexAt(int(gable->numVerts()), corner);
  gable->transformBy(VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kXAxis));
  // Extruding by 10 along y gives a ridge from y = 0 to 10 at x = 0 and z = 5. The circle of
  // radius 1 around y = 5 removes the ridge between 4 and 6.
  const VxDbObjectId line = post(drawing, gable), roof = extrude(drawing, line, {0, 10, 0}),
                     circle = post(drawing, new VxDbCircle({0, 5, 9}, VxGeVector3d::kZAxis, 1));
  trim(roof, {circle});
  const double sharp = areaAt(roof);
  edit<VxDbSurface>(roof, [](VxDbSurface& surface) {
    VxDbSubentId ridge;
    // The remaining ridge edges have their midpoints at y = 2 and y = 8. The first is picked by
    // its midpoint, which does not depend on the order in which the modeler lists the edges.
    for (const VxModeler::Topo::VxKelEdge& edge : VxModeler::Topo::VxKelBody(surface.getLockedKELBody()).getEdges())
      if (edge.getMidPoint().isEqualTo({0, 2, 5}, VxGeTol(1e-6)))
        ridge = surface.internalSubentId(edge.entity());
    // The body is locked only for the search. The subentity id found there stays usable
    // afterwards, and the lock must be given back before the surface is changed.
    surface.unlockKELBody();
    EXPECT_EQ(surface.filletEdges(listOf({&ridge}), 0.5, true), 0);
  });
  const double area = areaAt(roof);
  // Makes sure that the fillet has really taken something off, since the comparisons below would
  // also hold for a roof that was never rounded.
  EXPECT_LT(area, sharp - 0.1);
  for (const VxGeVector3d& axis : {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis})
  {
    // The profile, the roof and the circle are mirrored in one command, so the extrusion, the hole
    // and the fillet are evaluated with inputs that fit together.
    command([&] {
      for (const VxDbObjectId& id : {line, roof, circle})
        VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::mirroring({{30, 30, 0}, axis}));
    });
    EXPECT_NEAR(areaAt(roof), area, 1e-6);
  }
}

// Follows one trim through a change of its circle, undo and redo, and then through the addition of
// a second curve to the same action.
TEST_F(LiveEdits, TrimsFollowTheirTools)
{
  const VxDbObjectId surface = add(square()), circle = addCircle(2), action = trim(surface, {circle});
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  // Measures the area a second way, through the library's function for trimmed areas, to check
  // that it takes the hole into account.
  double trimmed = 0;
  EXPECT_EQ(getTrimmedArea(VxDbObjectPointer<VxDbSurface>(surface).object(), trimmed), 0);
  EXPECT_NEAR(trimmed, holed(100, 2), 1e-6);
  resize(circle, 1);
  EXPECT_NEAR(areaAt(surface), holed(100, 1), 1e-6);
  // Undo must bring back the surface along with the circle, and redo must repeat both, without a
  // further edit to start an evaluation.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), holed(100, 1), 1e-6);

  // Adds a second hole beside the first.
  const VxDbObjectId other = post(drawing, new VxDbCircle({1, 1, 4}, VxGeVector3d::kZAxis, 0.5));
  // Only the new circle is listed, yet both holes are expected afterwards. It reaches from 0.5 to
  // 1.5 in x and y and so does not touch the first hole, and the area is 100 - pi - pi / 4, about
  // 96.07.
  VxArray<VxDbSurfaceTrimInfo> trims;
  trims.append(VxDbSurfaceTrimInfo());
  // With this direction and side, the part of the surface outside the circle is kept. The other
  // tests that set up their trims directly use the same pair.
  trims.last().setTrimInfo(VxDbCompoundObjectId(other), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
  editAction<VxDbAssocTrimSurfaceActionBody>(
    action, [&](VxDbAssocTrimSurfaceActionBody& trim) { EXPECT_EQ(trim.setTrimInfo(trims, false), 0); });
  EXPECT_NEAR(areaAt(surface), holed(holed(100, 1), 0.5), 1e-6);
  resize(other, 0.25);
  EXPECT_NEAR(areaAt(surface), holed(holed(100, 1), 0.25), 1e-6);
}

// Live edits read from files, and copied ones, must have tools, actions and backups of their own.
TEST_F(LiveEdits, FilesAndCopies)
{
  // Three kinds of live edit are covered at once: a trim with its circle, an extension that needs
  // no other entity, and an offset surface that depends on a separate input.
  const VxDbObjectId trimmed = add(square()), circle = addCircle(2), extended = add(square()), input = add(square()),
                     offset = add(square(0, 1));
  trim(trimmed, {circle});
  VxArray<VxDbFullSubentPath> edge;
  edge.append(VxDbFullSubentPath(extended, VxDb::kEdgeSubentType, 1));
  edit<VxDbSurface>(extended, [&](VxDbSurface& surface) {
    EXPECT_EQ(surface.extendEdges(edge, 3, VxDbSurface::kExtendEdge, true), 0);
  });
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, input, 1, action, true), 0); });

  // Changes the input of each edit in one command, then measures the results. imageOf translates
  // an id of the first drawing into the drawing under test, so the same checks serve for files and
  // copies.
  const auto expectToFollow = [&](VxDbDatabase& drawing, const auto& imageOf) {
    command(drawing, [&] {
      VxDbObjectPointer<VxDbCircle>(imageOf(circle), VxDb::kForWrite)->setRadius(1);
      const std::vector<VxDbObjectId> edits = writersOn(imageOf(extended));
      // An extended surface is written by two actions, the one that restores its backup and the
      // extension itself. The extension comes last, which is why back() is opened below.
      ASSERT_EQ(edits.size(), 2u);
      VxDbObjectPointer<VxDbAssocExtendSurfaceActionBody>(VxDbAssocAction::actionBody(edits.back()), VxDb::kForWrite)
        ->setDistance(5);
      // Doubling the lengths of the input makes its area four times as large. The offset surface
      // is flat and has the same size, so it must grow from 100 to 400.
      VxDbObjectPointer<VxDbSurface>(imageOf(input), VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2));
    });
    EXPECT_NEAR(areaAt(imageOf(trimmed)), holed(100, 1), 1e-6);
    EXPECT_NEAR(areaAt(imageOf(extended)), 150, 1e-6);
    EXPECT_NEAR(areaAt(imageOf(offset)), 400, 1e-6);
  };
  // The changes are made in the database that was read, not in the original, so the second format
  // starts from the same untouched drawing as the first.
  for (const bool asText : {false, true})
  {
    SCOPED_TRACE(asText);
    const VxString path = file(asText ? "live.dxf" : "live.dwg");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    expectToFollow(read, [&](const VxDbObjectId& id) { return counterpart(read, id); });
  }
  VxDbIdMapping mapping(&drawing, &drawing);
  command([&] {
    Ids all;
    // The tools are copied along with their surfaces, so each copied action can refer to copied
    // objects only.
    for (const VxDbObjectId& id : {trimmed, circle, extended, input, offset})
      all.append(id);
    EXPECT_EQ(drawing.deepClone(all, trimmed.ownerId(), mapping), 0);
  });
  expectToFollow(drawing, [&](const VxDbObjectId& id) {
    VxDbIdPair pair(id);
    mapping.compute(pair);
    return pair.value();
  });
  // The originals must still show the first radius, the extension by 3 and the unscaled input. Any
  // difference would mean that a copy had kept a link to an original object.
  EXPECT_NEAR(areaAt(trimmed), holed(100, 2), 1e-6);
  EXPECT_NEAR(areaAt(extended), 130, 1e-6);
  EXPECT_NEAR(areaAt(offset), 100, 1e-6);
}

// Copies a surface without its line and without the circle of its live hole. The copy must keep its shape and move as a
// whole.
TEST_F(LiveEdits, MoveWithCopiesOfTheirSurfaceAlone)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})), circle = addCircle(2);
  // Hole is a live trim, while HoleForGood is a trim that keeps its own curve. The comparison with
  // Hole becomes the associative flag of the trim.
  enum Edit { Extension, Hole, HoleForGood };
  for (const std::vector<Edit>& edits : {std::vector{Extension}, {HoleForGood}, {Hole, Extension}})
  {
    const VxDbObjectId surface = extrude(drawing, line, {0, 10, 0});
    for (const Edit one : edits)
      if (one != Extension)
        trim(surface, {circle}, one == Hole);
      else
        edit<VxDbSurface>(surface, [&](VxDbSurface& open) {
          VxArray<VxDbFullSubentPath> edge;
          edge.append(VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, 1));
          EXPECT_EQ(open.extendEdges(edge, 3, VxDbSurface::kExtendEdge, true), 0);
        });
    // Neither the line nor the circle is copied, so the copy has to carry on without the inputs of
    // its original.
    const VxDbObjectId copy = copyAlone(surface);
    // Two moves by 20 must add up to 40. The second one shows whether the first move was kept in
    // the surface's own state or was lost or applied again.
    for (const double way : {20, 40})
    {
      move(copy, {20, 0, 0});
      EXPECT_NEAR(areaAt(copy), areaAt(surface), 1e-6) << edits.front();
      EXPECT_NEAR(extentsOf(copy).minPoint().x, extentsOf(surface).minPoint().x + way, 1e-3) << edits.front();
    }
    // The height grows from 10 to 12, and the earlier moves ran along x only, so the upper end in
    // y must lie 2 above that of the original.
    edit<VxDbExtrudedSurface>(copy, [](VxDbExtrudedSurface& copy) { EXPECT_EQ(copy.setHeight(12), 0); });
    EXPECT_NEAR(extentsOf(copy).maxPoint().y, extentsOf(surface).maxPoint().y + 2, 1e-3) << edits.front();
    // Replaces the whole definition of the surface with a shorter line and a height of 20. The
    // original is still 10 high, so the difference is 10 and not 8, although the copy was 12 high
    // in between.
    edit<VxDbExtrudedSurface>(copy, [](VxDbExtrudedSurface& copy) {
      VxDbLine other({0, 0, 0}, {5, 0, 0});
      VxDbSweepOptions options;
      EXPECT_EQ(copy.createExtrudedSurface(&other, {0, 20, 0}, options), 0);
    });
    EXPECT_NEAR(extentsOf(copy).maxPoint().y, extentsOf(surface).maxPoint().y + 10, 1e-3) << edits.front();
  }
}

// A live extrusion followed by a live trim forms a chain on one surface. Whichever link changes,
// the result must come from the current extrusion, trimmed once.
TEST_F(LiveEdits, AChainRunsFromItsBeginning)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), circle = addCircle(2);
  const VxDbObjectId surface = extrude(drawing, line, {0, 10, 0});
  trim(surface, {circle});
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  // Sets the height in the action that makes the surface, not in the surface itself, so the trim
  // that follows it has to run again.
  const auto setHeight = [&](double height) {
    VxDbObjectPointer<VxDbAssocExtrudedSurfaceActionBody>(makerOf(surface), VxDb::kForWrite)->setHeight(height);
  };
  command([&] { setHeight(20); });
  EXPECT_NEAR(areaAt(surface), holed(200, 2), 1e-6);
  // Only the trim has a changed input here, but the area must be 200 - 9 pi, about 171.73: the
  // height set before has to survive, and the old hole must not remain.
  resize(circle, 3);
  EXPECT_NEAR(areaAt(surface), holed(200, 3), 1e-6);
  // Both links change in one command. Trimming before the surface is extruded again would lose the
  // hole or cut the old height; in the right order the area is 100 - pi.
  command([&] {
    setHeight(10);
    VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(1);
  });
  EXPECT_NEAR(areaAt(surface), holed(100, 1), 1e-6);
}

namespace {

// Writes a drawing with a live trim, then lets two hosts read, edit and save the same file in
// turn, the first without persistent naming and the second with it.
void editWithoutNaming(const VxString& path, bool asText)
{
  const auto save = [&](VxDbDatabase& drawing) {
    EXPECT_EQ(asText ? drawing.saveDxf(path) : drawing.saveDrawing(path), 0);
  };
  // Each step runs in its own copy of the process. The naming setting belongs to the services of
  // the whole process, and no open drawing is carried over: the steps share nothing but the file.
  inCopyOfProcess([&] {
    VxDbDatabase drawing;
    VxArray<VxDbSurfaceTrimInfo> trims;
    Ids actions;
    const VxDbObjectId surface = post(drawing, square().release()),
                       circle = post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 2));
    trims.append(VxDbSurfaceTrimInfo());
    trims.last().setTrimInfo(VxDbCompoundObjectId(circle), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
    FollowedCurves::command(
      drawing, [&] { EXPECT_EQ(Factory::createTrimSurfaceAction(surface, trims, false, actions, true), 0); });
    save(drawing);
  });
  // The order matters. The host with naming reads what the one without it has saved, so it can
  // only follow the circle if the action came through that visit intact.
  for (const bool isNaming : {false, true})
    inCopyOfProcess([&] {
      SCOPED_TRACE(isNaming);
      (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(!isNaming);
      VxDbDatabase drawing(false);
      ASSERT_EQ(asText ? drawing.readDxf(path) : drawing.readDrawing(path), 0);
      FollowedCurves::command(drawing, [&] {
        // Ids from the process that made the drawing mean nothing here, so the circle is found by
        // walking all objects. Those of other classes open as null.
        for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
          if (const VxDbObjectPointer<VxDbCircle> circle(walk.id(), VxDb::kForWrite); circle)
            circle->setRadius(isNaming ? 3 : 1);
      });
      for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
      {
        const VxDbObjectPointer<VxDbSurface> surface(walk.id());
        // The backup keeps the uncut square and would fail the check of the area, so it is passed
        // over like the objects that are not surfaces.
        if (!surface || VxDbAssocRestoreEntityStateActionBody::isBackupEntity(surface.object()))
          continue;
        // Without naming, the circle shrinks to 1 but the surface must keep the hole of radius 2.
        // With naming, it must follow to radius 3.
        EXPECT_NEAR(areaOf(*surface.object()), holed(100, isNaming ? 3 : 2), 1e-6);
      }
      save(drawing);
    });
}

}   // namespace

// A host without persistent naming must read and save live edits without damage, although it cannot evaluate them.
TEST_F(LiveEdits, WaitInHostsWithoutNaming)
{
  // Both rounds may use one path, because the first step of each writes the file anew.
  for (const bool asText : {false, true})
    RUN_IN_OWN_PROCESS(editWithoutNaming(file("waits"), asText));
}

// The trimming circle lies in a block. It must trim where the block reference shows it.
TEST_F(LiveEdits, AToolMayStandInABlock)
{
  auto* const block = new VxDbBlockTableRecord;
  block->setName(L"tool");
  VxDbObjectId blockId, curve;
  {
    // The scope closes the block table as soon as the record is added. The record itself stays
    // open until its circle has been appended.
    VxDbObjectPointer<VxDbBlockTable> blocks(drawing.blockTableId(), VxDb::kForWrite);
    ASSERT_EQ(blocks->add(block, blockId), 0);
  }
  auto* const circle = new VxDbCircle({0, 0, 0}, VxGeVector3d::kZAxis, 2);
  ASSERT_EQ(block->appendVxDbEntity(curve, circle), 0);
  // Both objects are still open from being added, and must be closed before the reference and the
  // trim can use them.
  circle->close();
  block->close();
  // The circle lies at the origin of the block, so the reference at (5, 5) puts it in the middle
  // of the square.
  const VxDbObjectId surface = add(square()), reference = post(drawing, new VxDbBlockReference({5, 5, 0}, blockId));
  // The path leads from the outside inwards, first the reference and then the curve in its block.
  // The curve's id alone would not tell where the circle appears.
  Ids path, actions;
  path.append(reference);
  path.append(curve);
  VxArray<VxDbSurfaceTrimInfo> trims;
  trims.append(VxDbSurfaceTrimInfo());
  trims.last().setTrimInfo(VxDbCompoundObjectId(path), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
  command([&] { EXPECT_EQ(Factory::createTrimSurfaceAction(surface, trims, false, actions, true), 0); });
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  // Moves the centre of the circle onto the edge x = 10. Only half of it still covers the square,
  // which takes away 2 pi instead of 4 pi.
  move(reference, {5, 0, 0});
  EXPECT_NEAR(areaAt(surface), 100 - 2 * pi, 1e-6);
}

// A tool that misses the surface is an error of the evaluation, but it must not end the trim.
TEST_F(LiveEdits, ATrimOutsideTheSurfaceWaits)
{
  const VxDbObjectId surface = add(square()), circle = addCircle(2);
  trim(surface, {circle});
  EvaluationRecorder recorder;
  move(circle, {50, 0, 0});
  // The move must report exactly one error, so the failing trim may not be evaluated over and over
  // within the command.
  EXPECT_EQ(recorder.errors, std::vector<int>{20091});
  // While the trim fails, the surface shows its untrimmed state and not the last hole.
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
  // Bringing the circle back is enough to restore the hole, which shows that the action was still
  // attached.
  move(circle, {-50, 0, 0});
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
}

// Live trims can end by being removed, by losing their curve, or by becoming permanent. The first
// two give the whole surface back, and the last keeps the hole.
TEST_F(LiveEdits, TrimsEnd)
{
  for (const bool byHand : {true, false})
  {
    SCOPED_TRACE(byHand);
    const VxDbObjectId surface = add(square()), circle = addCircle(2);
    const VxDbObjectId action = trim(surface, {circle});
    if (byHand)
      editAction<VxDbAssocTrimSurfaceActionBody>(
        action, [](VxDbAssocTrimSurfaceActionBody& trim) { EXPECT_EQ(trim.untrim(), 0); });
    else
      erase(circle);
    EXPECT_NEAR(areaAt(surface), 100, 1e-6);
    // The list must be empty, including the action that restores the backup. If that one stayed,
    // it would undo the union below.
    EXPECT_TRUE(writersOn(surface).empty());
    edit<VxDbSurface>(surface, [](VxDbSurface& surface) {
      // The second square is shifted by 5 and overlaps half of the first, so together they cover
      // 150. It is passed as a bare pointer and is still freed by its owner.
      VxDbSurface* made = nullptr;
      EXPECT_EQ(surface.unionWith(square(5).get(), made), 0);
    });
    EXPECT_NEAR(areaAt(surface), 150, 1e-6);
  }

  // One trim is permanent from the start, the other is live and made permanent later. Both must
  // survive the loss of the circle.
  const VxDbObjectId surface = add(square()), circle = addCircle(2), other = add(square());
  trim(surface, {circle}, false);
  editAction<VxDbAssocTrimSurfaceActionBody>(
    trim(other, {circle}), [](VxDbAssocTrimSurfaceActionBody& trim) { EXPECT_EQ(trim.makeTrimPermanent(), 0); });
  erase(circle);
  EXPECT_NEAR(areaAt(other), holed(100, 2), 1e-6);
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  // The quarter turn about an axis along x sets the surface upright. The hole has to turn as part
  // of the surface, because a cut along the old direction would no longer fit.
  edit<VxDbSurface>(surface, [](VxDbSurface& surface) {
    surface.transformBy(VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kXAxis, {20, 0, 0}));
  });
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6) << "the hole turns with the surface";
}

// Trimming away two strips across the surface leaves three pieces. Only a spline surface becomes three entities.
TEST_F(LiveEdits, OnlySplineSurfacesFallApart)
{
  // Each strip is 2 wide and runs from y = -1 to 11, beyond both edges of the square, so that it
  // cuts right through and leaves no narrow bridge.
  const auto strip = [this](double x) {
    auto* const outline = new VxDbPolyline;
    const VxGePoint2d corners[] = {{x, -1}, {x + 2, -1}, {x + 2, 11}, {x, 11}};
    for (unsigned i = 0; i < 4; ++i)
      outline->addVertexAt(i, corners[i]);
    outline->setClosed(true);
    return post(drawing, outline);
  };
  // The strips cover x from 2 to 4 and from 6 to 8. What remains are three pieces of 2 by 10, with
  // an area of 20 each and 60 together.
  const VxDbObjectId strips[] = {strip(2), strip(6)};
  const VxDbObjectId plain = add(square());
  trim(plain, {strips[0], strips[1]});
  EXPECT_NEAR(areaAt(plain), 60, 1e-6);
  EXPECT_EQ(editsOn(plain), 1);

  const VxDbObjectId spline = add(nurbsOf(square()));
  trim(spline, {strips[0], strips[1]});
  // The plain surface remains one entity with three pieces, and the spline surface has become
  // three, which makes four without backups.
  ASSERT_EQ(surfaces().size(), 4u);
  for (const VxDbObjectId& id : surfaces())
    EXPECT_NEAR(areaAt(id), id == plain ? 60 : 20, 1e-6);
  // After falling apart, the spline surface is no longer written by any action, so the trim is not
  // live there.
  EXPECT_TRUE(writersOn(spline).empty());
}

// A flattened drawing must show the edited surface, and not its backup, which also lies in the drawing.
TEST_F(LiveEdits, FlatPicturesShowTheResult)
{
  const VxDbObjectId surface = add(square());
  VxArray<VxDbFullSubentPath> edge;
  edge.append(VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, 1));
  edit<VxDbSurface>(
    surface, [&](VxDbSurface& surface) { EXPECT_EQ(surface.extendEdges(edge, 3, VxDbSurface::kExtendEdge, true), 0); });
  // Looks straight down on the square, so that its edges appear as lines in their true length.
  EXPECT_EQ(VxDbKel::flattenAHLAllBodies(&drawing, {0, 0, -1}, {}, false), 0);
  double length = 0;
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (const VxDbObjectPointer<VxDbLine> line(walk.id()); line)
      length += line->startPoint().distanceTo(line->endPoint());
  // The extended surface measures 10 by 13, which gives an outline of 2 * (10 + 13) = 46. Lines
  // drawn for the backup as well would add to this sum.
  EXPECT_NEAR(length, 46, 1e-3);
}

// Live fillets, chamfers, extensions and trims of solids must be refused. Their actions can only edit surfaces, but the
// backup that comes with them would undo every later change by hand.
TEST_F(LiveEdits, AreOfSurfacesAlone)
{
  const VxDbObjectId solid = postBox(drawing, 4, 4, 4), circle = addCircle(1), surface = add(square());
  const VxDbFullSubentPath edge(solid, VxDb::kEdgeSubentType, 1);
  VxArray<VxDbFullSubentPath> edges;
  VxArray<VxDbEdgeRef> edgeRefs;
  edges.append(edge);
  edgeRefs.append(VxDbEdgeRef(edge));
  VxArray<VxDbSurfaceTrimInfo> trims;
  trims.append(VxDbSurfaceTrimInfo());
  trims.last().setTrimInfo(VxDbCompoundObjectId(circle), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
  VxDbObjectId action;
  Ids actions;
  // All five attempts share one command, so anything that a refused call left behind would still
  // be evaluated when it ends, and would show in the check below.
  command([&] {
    EXPECT_EQ(Factory::createEdgeFilletAction(edges, 1, action, true), Velt::WrongClass);
    EXPECT_EQ(Factory::createEdgeChamferAction(edges, VxDbSubentId(VxDb::kFaceSubentType, 1), 1, 1, action, true),
              Velt::WrongClass);
    EXPECT_EQ(Factory::createExtendSurfaceAction(solid, edgeRefs, 1, 0, action, true), Velt::WrongClass);
    EXPECT_EQ(Factory::createTrimSurfaceAction(solid, trims, false, actions, true), Velt::WrongClass);
    // This surface is of the right class but no edge is given. The different error shows that the
    // input is checked too, and not just the class.
    EXPECT_EQ(Factory::createExtendSurfaceAction(surface, VxArray<VxDbEdgeRef>(), 1, 0, action, true),
              Velt::InvalidInput);
  });
  EXPECT_TRUE(writersOn(solid).empty() && writersOn(surface).empty());
}

// A refused extension must leave neither a new surface nor reactors on the old one, even if the old one is open for
// writing.
TEST_F(LiveEdits, RefusedExtensionsLeaveNothing)
{
  VxDbLine line({}, {10, 0, 0});
  VxDbSweepOptions options;
  // The surface is built directly from a line that never enters the drawing, so it has no action
  // of its own and starts without reactors.
  auto made = std::make_unique<VxDbExtrudedSurface>();
  ASSERT_EQ(made->createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  const VxDbObjectId id = post(drawing, made.release());
  VxArray<VxDbFullSubentPath> edges;
  // The first edge is valid and the second has no owner. The call must refuse the whole list,
  // although it could begin with the first edge.
  for (const VxDbObjectId& owner : {id, VxDbObjectId()})
    edges.append(VxDbFullSubentPath(owner, VxDb::kEdgeSubentType, 1));
  // One option would change the surface itself and the other would add a new one, so each could
  // leave something different behind.
  for (const auto option : {VxDbSurface::kExtendEdge, VxDbSurface::kNewSurface})
  {
    SCOPED_TRACE(option);
    // Stays open for writing throughout the round, while the extension is refused and the reactors
    // are read.
    const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
    EXPECT_NE(surface->extendEdges(edges, 3, option, true), 0);
    // Dependencies attach themselves to an object as persistent reactors, which are returned as
    // ids. The transient ones in the second list are not checked.
    Ids reactors;
    VxArray<VxDbObjectReactor*> others;
    surface->reactors(reactors, others);
    EXPECT_TRUE(reactors.isEmpty());
    EXPECT_EQ(surfaces().size(), 1u);
  }
}

// An extension either enlarges its source or makes a separate strip. Both must stay adjustable
// through their action, and undo must take back the last distance alone.
TEST_F(LiveEdits, Extensions)
{
  const struct
  {
    VxDbSurface::EdgeExtensionType option;
    double first, then;
  } cases[] = {{VxDbSurface::kExtendEdge, 130, 150}, {VxDbSurface::kNewSurface, 30, 50}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.option);
    const VxDbObjectId source = add(square());
    VxArray<VxDbFullSubentPath> edge;
    edge.append(VxDbFullSubentPath(source, VxDb::kEdgeSubentType, 1));
    edit<VxDbSurface>(source,
                      [&](VxDbSurface& source) { EXPECT_EQ(source.extendEdges(edge, 3, one.option, true), 0); });
    // The newest surface is the strip if one was made, and otherwise the source, because backups
    // are left out.
    const VxDbObjectId result = surfaces().back();
    EXPECT_EQ(result == source, one.option == VxDbSurface::kExtendEdge);
    EXPECT_NEAR(areaAt(result), one.first, 1e-6);
    editAction<VxDbAssocExtendSurfaceActionBody>(
      writersOn(result).back(),
      [](VxDbAssocExtendSurfaceActionBody& extension) { EXPECT_EQ(extension.setDistance(5), 0); });
    EXPECT_NEAR(areaAt(result), one.then, 1e-6);
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_NEAR(areaAt(result), one.first, 1e-6);
  }
}

// If the surface cannot be rebuilt, its extension must not be repeated on top of the last result.
TEST_F(LiveEdits, ExtensionsGrowNoMoreWhereTheSurfaceCannotBeMade)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})), surface = extrude(line);
  VxArray<VxDbFullSubentPath> edge;
  edge.append(VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, 1));
  edit<VxDbSurface>(
    surface, [&](VxDbSurface& surface) { EXPECT_EQ(surface.extendEdges(edge, 3, VxDbSurface::kExtendEdge, true), 0); });
  const double extended = areaAt(surface);
  EXPECT_GT(extended, 64);
  // A line of no length cannot be extruded, so every round makes the surface's own action fail.
  // Repeating this at three places would let an extension that runs regardless add its strip each
  // time.
  for (const double place : {0, 1, 2})
  {
    edit<VxDbLine>(line, [=](VxDbLine& line) {
      line.setStartPoint({place, 0, 0});
      line.setEndPoint({place, 0, 0});
    });
    EXPECT_NEAR(areaAt(surface), extended, 1e-6);
  }
  // As soon as the line can be extruded again, the surface must come back with a single extension.
  stretch(line, 10);
  EXPECT_NEAR(areaAt(surface), extended, 1e-6);
}

// An extension that is not associative must end the action that makes the surface from its line, because the next
// evaluation would undo the extension.
TEST_F(LiveEdits, EditsByHandLast)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})), surface = extrude(line);
  VxArray<VxDbFullSubentPath> edge;
  edge.append(VxDbFullSubentPath(surface, VxDb::kEdgeSubentType, 1));
  edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
    EXPECT_EQ(surface.extendEdges(edge, 3, VxDbSurface::kExtendEdge, false), 0);
  });
  const double extended = areaAt(surface);
  EXPECT_GT(extended, 64);
  // If the action that makes the surface were still alive, the longer line would rebuild it here
  // and change its area.
  stretch(line, 20);
  EXPECT_NEAR(areaAt(surface), extended, 1e-6);
}

// During a drag the drawing must stay as it is, while a temporary image shows the result. Only a
// drag that is ended properly changes the circle and the surface.
TEST_F(LiveEdits, DraggedToolsTrimACopy)
{
  const VxDbObjectId surface = add(square()), circle = addCircle(2);
  trim(surface, {circle});
  Ids dragged;
  dragged.append(circle);
  const auto grow = [](VxDbEntity& entity) { static_cast<VxDbCircle&>(entity).setRadius(3); };
  // With option 0 the image does not follow the dragged circle, and with option 2 it does.
  for (const Int16 option : {0, 2})
  {
    SCOPED_TRACE(option);
    const DragSetting setting(option);
    VxDbAssocDragSession drag(dragged);
    // The second sample sets the same radius as the first. It must start from the stored surface
    // and not from the previous image.
    for (int i = 0; i < 2; ++i)
    {
      drag.sample(grow);
      const auto* const image = VxDbSurface::cast(drag.image(surface));
      // With option 0 there may be no image at all, and the surface then counts as unchanged. With
      // option 2 the same fallback fails the check, since radius 3 is expected.
      EXPECT_NEAR(image ? areaOf(*image) : holed(100, 2), holed(100, option ? 3 : 2), 1e-6);
      EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
    }
  }
  EXPECT_NEAR(areaAt(surface), holed(100, 2), 1e-6);
  // The sessions above were given up without an end. A normal edit must still evaluate the trim as
  // if they had never taken place.
  resize(circle, 1);
  EXPECT_NEAR(areaAt(surface), holed(100, 1), 1e-6) << "the drags have left nothing behind";
  {
    VxDbAssocDragSession drag(dragged);
    drag.sample(grow);
    // Ending the drag applies the change to the circle itself, and the stored surface follows from
    // radius 1 to 3.
    drag.end(grow);
  }
  EXPECT_NEAR(areaAt(surface), holed(100, 3), 1e-6);
}

// Drags surfaces of different origin with and without their inputs and their trimming circle, and
// checks that the image keeps its hole.
TEST_F(LiveEdits, TrimmedSurfacesKeepTheirHoleInADrag)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), circle = addCircle(2);
  auto* const border = new VxDbPolyline;
  for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), {10, 0}, {10, 10}, {0, 10}})
    border->addVertexAt(static_cast<int>(border->numVerts()), corner);
  border->setClosed(true);
  const VxDbObjectId outline = post(drawing, border);
  // This surface is extruded from a copy of the line's geometry without an action, so it can be
  // moved freely, unlike one that is tied to its line.
  auto buildsItself = std::make_unique<VxDbExtrudedSurface>();
  VxDbSweepOptions options;
  EXPECT_EQ(buildsItself->createExtrudedSurface(VxDbObjectPointer<VxDbLine>(line).object(), {0, 10, 0}, options), 0);
  const VxDbObjectId flat = make<VxDbPlaneSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return VxDbAssocSurfaceActionFactory::createPlaneSurfaceAction(id, pathOf(outline), action, true);
  });
  // In the first and last rows the line is not a live input. Dragging it along must leave these
  // surfaces alone.
  const struct
  {
    VxDbObjectId surface, input;
    bool hasHeight;
  } rows[] = {{add(square()), line, false},
              {flat, outline, false},
              {extrude(drawing, line, {0, 10, 0}), line, true},
              {add(std::move(buildsItself)), line, true}};
  for (const auto& row : rows)
    trim(row.surface, {circle});
  for (const Int16 option : {1, 2})
    for (const auto& [surface, input, hasHeight] : rows)
    {
      SCOPED_TRACE(option);
      const DragSetting setting(option);
      // The surface is captured under a new name because a lambda cannot portably capture a
      // structured binding by its own name. The session is never ended, so each call starts from
      // the unchanged drawing. Without an image, the stored surface is what the user sees.
      const auto areaAfter = [&id = surface](const Ids& dragged, const VxGeMatrix3d& way) {
        VxDbAssocDragSession drag(dragged);
        drag.sample([&](VxDbEntity& entity) { entity.transformBy(way); });
        const auto* const image = VxDbSurface::cast(drag.image(id));
        return image ? areaOf(*image) : areaAt(id);
      };
      // Dragged by 20 on its own, the last surface leaves the circle behind, so its image is whole
      // again.
      if (surface == rows[3].surface)   // the others return to their place, or change only when they are dropped
      {
        EXPECT_NEAR(areaAfter(listOf({surface}), VxGeMatrix3d::translation({20, 0, 0})), 100, 1e-6);
      }
      // The circle reaches from 3 to 7 in x. Whichever of the objects moves by 1, the hole stays
      // inside the surface, and its full area is missing in every case.
      const Ids all = listOf({surface, input, circle});
      for (const Ids& dragged : {listOf({surface}), listOf({circle}), listOf({input}), all})
        EXPECT_NEAR(areaAfter(dragged, VxGeMatrix3d::translation({1, 0, 0})), holed(100, 2), 1e-6);
      // With the other setting, the surface is trimmed again in a direction that is rotated only when the drag ends.
      if (option == 1)
      {
        EXPECT_NEAR(areaAfter(all, VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kXAxis, {})), holed(100, 2), 1e-6);
      }
      if (!hasHeight)
        continue;
      // The height grip is tried only on surfaces that were extruded from the line.
      VxGripSession session(surface, &obliqueView());
      EXPECT_EQ(session.pick(gripAt(session, ProfileGrip::Height)), 0);
      EXPECT_TRUE(session.type(session.dimensions()[0], 12));
      // The typed height of 12 makes the image 10 by 12. The hole must be cut out of the new
      // height, which leaves 120 - 4 pi, about 107.43.
      EXPECT_NEAR(areaOf(*VxDbSurface::cast(session.image())), holed(120, 2), 1e-6);
    }
}
