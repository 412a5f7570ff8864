// Tests of steps of a history as parts of the solid: moved, deleted, selected and highlighted.
#include "dbCurves.h"
#include "dbHeader.h"
#include "giMarker.h"
#include "giRecorder.h"
#include "grips/solidGripData.h"
#include "solhist/primitiveIndex.h"
#include "solid/db3dSolidSubentXformationPE.h"
#include "solidPartTests.h"

namespace {

// Runs edits on solids with recorded steps and compares the volume with one worked out by hand,
// often again after a rebuild, which shows that the history was changed and not just the finished
// body. Most tests start from the drilled cube, where place 1 is the box, place 2 the drill and
// place 3 the step that joins them. Steps and their faces are addressed by these places, which an
// edit can renumber. Later tests turn from editing to markers, drawing, highlighting and cloning.
class SolidSteps : public SolidPartTests
{};

// Moving a single face of a primitive turns the step into an explicit body without sizes, at another place among the
// steps.
TEST_F(SolidSteps, ofAStep)
{
  const VxDbObjectId cube = drilledCube();
  // The first path is the top of the box, the second the wall of the bore, each numbered within
  // its own step.
  Paths paths = listOf({top(cube, true), part(cube, VxDb::kFaceSubentType, {0, 0, 0}, true)});
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[0].subentId()), 1);
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[1].subentId()), 2);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    auto* const names = extension<VxDbSubentXformationPE>(solid);
    ASSERT_TRUE(names);
    // The move renumbers the steps, which would leave both paths pointing at the wrong parts. Tags
    // put on the faces beforehand let the paths be found again afterwards, so the order is tag,
    // change, recover, remove.
    names->tagSubentities(solid.object(), paths);
    EXPECT_EQ(solid->transformSubentPathsBy(listOf({paths[0]}), shift(0, 0, 2)), 0);
    names->recoverSubentPaths(solid.object(), paths);
    names->removeSubentityTags(solid.object(), paths);
  }
  // The top rises from z = 5 to z = 7. That makes 10 x 10 x 12 = 1200, less a bore of 4 * pi * 12.
  EXPECT_NEAR(volumeAt(cube), 1200 - 48 * M_PI, 1e-3);
  EXPECT_EQ(stepsOf(cube)[2].objectClass(), VxDbShBrep::desc());
  ASSERT_EQ(paths.length(), 2);
  // The explicit body now stands at place 3, and the drill has moved up from place 2 to 1.
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[0].subentId()), 3);
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[1].subentId()), 1);
  const VxDbSubentId now = paths[0].subentId();
  EXPECT_EQ(now, part(cube, VxDb::kFaceSubentType, {0, 0, 7}, true).subentId());

  // The drill is still a cylinder with sizes. With radii 3 and 2 the bore takes 6 * pi * 12 = 72 *
  // pi.
  setRadius(cube, 1, 3);
  EXPECT_NEAR(volumeAt(cube), 1200 - 72 * M_PI, 1e-3);
  // Moves the face again, now on the explicit body, and undoes everything.
  EXPECT_EQ(drag({cube, now}, {0, 0, -2}), 0);
  // The height is back to 10, so the elliptic bore takes 6 * pi * 10.
  EXPECT_NEAR(volumeAt(cube), 1000 - 60 * M_PI, 1e-3);
  // The volumes before the drag, before the new radius and before the first move, latest first.
  // One edit may take several undo steps, so undoing goes on until the volume fits. The assertion
  // ends the loop if an undo fails.
  for (const double volume : {1200 - 72 * M_PI, 1200 - 48 * M_PI, 1000 - 40 * M_PI})
  {
    while (std::fabs(volumeAt(cube) - volume) > 1e-3)
      ASSERT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(cube), volume, 1e-3);
  }
  EXPECT_EQ(stepsOf(cube)[0].objectClass(), VxDbShBox::desc());
  // After the undo the first step is a box with sizes again. It is widened across the bore, which
  // therefore stays 10 deep.
  EXPECT_EQ(resize(cube, 0, 20), 0);
  EXPECT_NEAR(volumeAt(cube), 2000 - 40 * M_PI, 1e-3);
}

// The cube is an explicit body. Of the faces to delete, those that exist are deleted; the call fails only if there are
// none.
TEST_F(SolidSteps, facesDeleted)
{
  // The cube adds 800 above and below the plate of 800. The plate fills the middle 2 of the bore,
  // so 8 of its height remain open: 1600 - 4 * pi * 8.
  const VxDbObjectId plate = box(20, 20, 2);
  ASSERT_EQ(combine(plate, VxDb::kBoolUnite, drilledCube(false)), 0);
  const auto ofTheCube = [&](int face) {
    return VxDbFullSubentPath(plate, PrimitiveIndex::with({VxDb::kFaceSubentType, face}, 2));
  };
  // The cube has six flat faces and the bore, so 7 is the last number in use and 8 does not exist.
  constexpr int bore = 7, none = 8;
  EXPECT_EQ(erase(plate, listOf({ofTheCube(none)})), Velt::InvalidInput);
  EXPECT_NEAR(volumeAt(plate), 1600 - 32 * M_PI, 1e-3);
  EXPECT_EQ(erase(plate, listOf({ofTheCube(none), ofTheCube(bore)})), 0);
  // Without its wall the bore closes, and the cube is whole again.
  EXPECT_NEAR(volumeAt(plate), 1600, 1e-3);
}

// Deleting one of two joined steps also removes the step that joins them, so three steps become
// one. What is left gets its full shape back: without the box, the drill has 4 * pi * 20 = 80 *
// pi. The joining step may be named along with another but not alone. Deleting both box and drill
// would leave nothing and is refused. A refused call must change neither volume nor steps.
TEST_F(SolidSteps, stepsDeleted)
{
  const struct
  {
    std::vector<int> places;
    Velt::ErrorStatus status;
    double volume;
    int steps;
  } cases[] = {
    {{2}, Velt::Ok, 1000, 1},
    {{1}, Velt::Ok, 80 * M_PI, 1},
    {{2, 3}, Velt::Ok, 1000, 1},
    {{1, 2}, Velt::CannotUnerase, 1000 - 40 * M_PI, 3},
    {{3}, Velt::InvalidInput, 1000 - 40 * M_PI, 3},
    {{9}, Velt::InvalidInput, 1000 - 40 * M_PI, 3},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId cube = drilledCube();
    Paths paths;
    for (const int place : one.places)
      paths.append(step(cube, place));
    EXPECT_EQ(erase(cube, paths), one.status);
    EXPECT_NEAR(volumeAt(cube), one.volume, 1e-3);
    EXPECT_EQ(stepsOf(cube).length(), one.steps);
    // A refused deletion leaves nothing to undo.
    if (one.status)
      continue;
    // The rebuild must give the same volume, or the deletion would have changed the body but not
    // its history.
    EXPECT_EQ(rebuild(cube), 0);
    EXPECT_NEAR(volumeAt(cube), one.volume, 1e-3);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(rebuild(cube), 0);
    EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
  }
}

TEST_F(SolidSteps, stepsMoved)
{
  const VxDbObjectId cube = drilledCube();
  const double drilled = 1000 - 40 * M_PI;
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), shift(5, 0, 0)), 0);
  // The axis of the drill now lies in the side x = 5, so half of the bore is inside the cube.
  EXPECT_NEAR(volumeAt(cube), 1000 - 20 * M_PI, 1e-3);
  // A step that is named twice must move once. Moved twice, the drill would end at x = -5 and
  // again cut just half a bore.
  EXPECT_EQ(move(cube, listOf({step(cube, 2), step(cube, 2)}), shift(-5, 0, 0)), 0);
  EXPECT_NEAR(volumeAt(cube), drilled, 1e-3);
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), VxGeMatrix3d::scaling(0.5)), 0);
  // At half size the drill has radius 1 and height 10, which still reaches just through the cube:
  // pi * 10.
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);
  // Turned about x, the drill lies along y and cuts a bore of the same length.
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), VxGeMatrix3d::rotation(M_PI / 2, {1, 0, 0})), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);

  // Dragging all grips of two steps together moves both steps.
  const VxDbObjectId other = drilledCube();
  VxGripSession session(listOf({step(other, 1), step(other, 2)}), &view);
  VxArray<int> bases;
  // Grips without pulls change no size but move their step. There is one for each of the two
  // steps.
  for (int i = 0; i < session.grips().length(); ++i)
    if (static_cast<const ShPrimitiveAppData*>(session.grips()[i]->appData)->grip.pulls.empty())
      bases.append(i);
  ASSERT_EQ(bases.length(), 2);
  session.pick(bases);
  EXPECT_EQ(session.drag({7, 0, 0}), 0);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_NEAR(volumeAt(other), drilled, 1e-3);
  VxDbExtents extents;
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(other)->getGeomExtents(extents), 0);
  // Box and drill moved by 7 together: the volume stays, and the lowest x goes from -5 to 2.
  EXPECT_NEAR(extents.minPoint().x, 2, 1e-6);
}

TEST_F(SolidSteps, picked)
{
  const VxDbObjectId cube = drilledCube();
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
  // Takes the marker of a face on the finished solid and asks for the step that the face comes
  // from. The returned array belongs to the caller.
  const auto stepBehind = [&](const VxGePoint3d& at) {
    const VxDbSubentId face = part(cube, VxDb::kFaceSubentType, at).subentId();
    int count = 0;
    VxDbFullSubentPath* paths = nullptr;
    EXPECT_EQ(solid->getSubentPathsAtGsMarker(VxDb::kClassSubentType,
                                              SolidGsMarker::indexToFaceMarker(UInt32(face.index()), 0), {}, {}, count,
                                              paths),
              0);
    const std::unique_ptr<VxDbFullSubentPath[]> owner(paths);
    EXPECT_EQ(count, 1);
    return count ? paths[0] : VxDbFullSubentPath();
  };
  EXPECT_EQ(stepBehind({0, 0, 0}), step(cube, 2));
  EXPECT_EQ(stepBehind({5, 0, 0}), step(cube, 1));

  GUID id = {}, other = {};
  EXPECT_EQ(solid->getSubentClassId(step(cube, 1), &id), 0);
  EXPECT_EQ(solid->getSubentClassId(top(cube), &other), 0);
  EXPECT_NE(id.data1, other.data1);
  // Step 1 is a box, but an id that names the class of boxes is still refused.
  EXPECT_EQ(solid->getSubentClassId({cube, VxDbSubentId(VxDb::kClassSubentType, 1, VxDbShBox::desc())}, &id),
            Velt::InvalidInput);
  VxDbExtents extents;
  EXPECT_EQ(solid->getSubentPathGeomExtents(step(cube, 2), extents), 0);
  // The extents are those of the whole drill, which reaches z = 10, although the solid ends at z =
  // 5.
  EXPECT_NEAR(extents.maxPoint().z, 10, 1e-6);
  // The joining step has no body of its own to measure.
  EXPECT_EQ(solid->getSubentPathGeomExtents(step(cube, 3), extents), Velt::NoNodeBody);
  EXPECT_EQ(solid->getSubentPathGeomExtents(top(cube), extents), Velt::NothingToOffer);
}

// Mirroring one step must leave the rest of the solid in place, and take along the colour of the step's face.
TEST_F(SolidSteps, stepMirrored)
{
  // The wedge reaches from x = -1 to 5 once it is shifted, and from z = -1, so it overlaps the
  // plate.
  const VxDbObjectId plate = box(20, 20, 2), wedge = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(wedge, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(solid->createWedge(6, 4, 8), 0);
    EXPECT_EQ(solid->transformBy(shift(2, 0, 3)), 0);
  }
  ASSERT_EQ(combine(plate, VxDb::kBoolUnite, wedge), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(plate, VxDb::kForWrite);
    // Colours the wall of the wedge at x = -1, which the mirroring takes to x = 1.
    EXPECT_EQ(solid->setSubentColor(faceAt(*solid.object(), {-1, 0, 4}), VxCmColor::fromIndex(1)), 0);
  }
  EXPECT_EQ(move(plate, listOf({step(plate, 2)}), VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kXAxis))), 0);
  EXPECT_EQ(rebuild(plate), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(plate);
  VxCmColor color;
  EXPECT_EQ(solid->getSubentColor(faceAt(*solid.object(), {1, 0, 4}), color), 0);
  EXPECT_EQ(color.colorIndex(), 1);
}

// Dragging a corner of two boxes this far would turn the smaller one inside out. So both must stay.
TEST_F(SolidSteps, draggedTogetherOrNotAtAll)
{
  constexpr int corner = 3;
  const VxDbObjectId both = box(20, 20, 10);
  // 4000 + 2000, less the shared 10 x 10 x 10, gives the 5000 expected at the end.
  ASSERT_EQ(combine(both, VxDb::kBoolUnite, box(10, 10, 20)), 0);
  VxGripSession session(listOf({step(both, 1), step(both, 2)}), &view);
  VxArray<int> corners;
  for (int i = 0; i < session.grips().length(); ++i)
    if (static_cast<const ShPrimitiveAppData*>(session.grips()[i]->appData)->index == corner)
      corners.append(i);
  ASSERT_EQ(corners.length(), 2);
  session.pick(corners);
  // The larger box would shrink from 20 to 8, which is possible alone, but the smaller one would
  // go from 10 to -2.
  EXPECT_EQ(session.drag({-12, -12, 0}), Velt::InvalidInput);
  EXPECT_EQ(session.commit(), Velt::InvalidInput);
  EXPECT_EQ(rebuild(both), 0);
  EXPECT_NEAR(volumeAt(both), 5000, 1e-6);
}

// If the history is shown, each step is drawn with markers of its own edges and faces.
TEST_F(SolidSteps, pickedAsTheyAreDrawn)
{
  const VxDbObjectId cube = drilledCube();
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  EXPECT_EQ(solid->setShowHistory(true), 0);
  // The wall of a cylinder has no straight edges, so its sides show up just as silhouettes. These
  // depend on the view and are drawn per viewport, two for the drill.
  drawing->setDispSilh(true);
  VxGiRecorder picture;
  picture.viewport(&view).draw(solid.object());
  int sidesOfDrill = 0;
  for (const VxGiRecord& record : picture.records())
    sidesOfDrill += record.inViewportDraw && SolidGsMarker::primitiveIndexFromGsMarker(record.traits.marker) == 2;
  EXPECT_EQ(sidesOfDrill, 2);

  int edgesOfCube = 0;
  for (const Int64 marker : picture.markers(SolidGsMarker::kEdge))
  {
    if (SolidGsMarker::primitiveIndexFromGsMarker(marker) != 1)
      continue;
    int count = 0;
    VxDbFullSubentPath* paths = nullptr;
    // An edge marker must not be read as a face. Asked for as an edge, it must lead to a path and
    // from there back to the same marker.
    EXPECT_EQ(solid->getSubentPathsAtGsMarker(VxDb::kFaceSubentType, marker, {}, {}, count, paths),
              Velt::WrongSubentType);
    ASSERT_EQ(solid->getSubentPathsAtGsMarker(VxDb::kEdgeSubentType, marker, {}, {}, count, paths), 0);
    const std::unique_ptr<VxDbFullSubentPath[]> owner(paths);
    VxArray<Int64> markers;
    EXPECT_EQ(solid->getGsMarkersAtSubentPath(paths[0], markers), 0);
    EXPECT_TRUE(markers.contains(marker));
    const std::unique_ptr<VxDbEntity> edge(solid->subentPtr(paths[0]));
    edgesOfCube += VxDbLine::cast(edge.get()) != nullptr;
  }
  // The box is drawn as it was before drilling, with its 12 straight edges.
  EXPECT_EQ(edgesOfCube, 12);
}

TEST_F(SolidSteps, highlighted)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, pin), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
  // Counts the drawn edges that carry the marker of step 2. The history is not shown here, so
  // there are none unless something is highlighted.
  const auto edgesOfPin = [&] {
    VxGiRecorder picture;
    picture.draw(solid.object());
    int edges = 0;
    for (const Int64 marker : picture.markers(SolidGsMarker::kEdge))
      edges += SolidGsMarker::primitiveIndexFromGsMarker(marker) == 2;
    return edges;
  };
  const VxDbFullSubentPath wall = part(cube, VxDb::kFaceSubentType, {2, 0, 0}, true);
  const VxDbFullSubentPath opposite = part(cube, VxDb::kFaceSubentType, {-2, 0, 0}, true);
  EXPECT_EQ(edgesOfPin(), 0);
  EXPECT_EQ(solid->highlight(wall), 0);
  // Highlighting one face of a step draws the outline of the whole step.
  EXPECT_EQ(edgesOfPin(), 12);
  // Highlighting the same face again adds nothing: two highlights are listed below, and a single
  // call takes this one away.
  EXPECT_EQ(solid->highlight(wall), 0);
  EXPECT_EQ(solid->highlight(opposite), 0);
  EXPECT_EQ(edgesOfPin(), 12);
  const std::vector<VxGiHighlight> shown = vxgiHighlights(cube);
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(shown[0].markers.length(), 5) << "the face and its border";
  EXPECT_EQ(SolidGsMarker::primitiveIndexFromGsMarker(shown[0].markers[0]), 2);
  EXPECT_EQ(solid->unhighlight(wall), 0);
  // The opposite wall still needs the outline, so it stays until that highlight ends too.
  EXPECT_EQ(edgesOfPin(), 12);
  EXPECT_EQ(solid->unhighlight(opposite), 0);
  EXPECT_EQ(edgesOfPin(), 0);
  // If the history is not shown, a whole step is highlighted by the faces and edges that it has left on the solid.
  VxArray<Int64> markers;
  EXPECT_EQ(solid->getGsMarkersAtSubentPath(step(cube, 2), markers), 0);
  EXPECT_FALSE(markers.isEmpty());
  // Index 0 stands for the finished solid, in contrast to the markers of a step's own parts.
  EXPECT_EQ(SolidGsMarker::primitiveIndexFromGsMarker(markers[0]), 0);
  EXPECT_EQ(solid->highlight(), 0);
  EXPECT_EQ(edgesOfPin(), 0);
  EXPECT_EQ(solid->unhighlight(), 0);
}

TEST_F(SolidSteps, copiesWithoutHistory)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(drilledCube());
  const auto copyHasHistory = [&] {
    return std::unique_ptr<VxDb3dSolid>(VxDb3dSolid::cast(solid->clone()))->recordHistory();
  };
  // The innermost object decides: the one below, made without an argument, allows the history to
  // be copied again, and when it goes out of scope this setting returns.
  const VxDbDisableSHCloning without(true);
  EXPECT_FALSE(copyHasHistory());
  {
    const VxDbDisableSHCloning with;
    EXPECT_TRUE(copyHasHistory());
  }
  EXPECT_FALSE(copyHasHistory());
}

}   // namespace
