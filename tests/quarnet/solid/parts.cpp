// Faces, edges and corners of solids, and steps of their histories: dragged, moved, deleted, picked and highlighted.
#include "../modelledSolids.h"
#include "../solhist/recordedSolids.h"
#include "dbExtensions.h"
#include "giGripSession.h"
#include "giMarker.h"
#include "giRecorder.h"
#include "grips/solidGripData.h"
#include "kelMeasure.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solid/db3dSolidSubentXformationPE.h"
#include "solid/solidGripModes.h"
#include "solid/solidParts.h"

namespace {

using Paths = VxArray<VxDbFullSubentPath>;
const VxGeVector3d up(0, 0, 1);

class SolidParts : public RecordedSolids
{
protected:
  void TearDown() override
  {
    setMode(SolidGripMode::None);
    RecordedSolids::TearDown();
  }

  // Of the working drawing, as the host sets and reads it.
  static VxDbMultiModesGripPE& modes()
  {
    return *static_cast<VxDbMultiModesGripPE*>(VxDb3dSolid().queryX(VxDbMultiModesGripPE::desc()));
  }
  static void setMode(UInt32 mode)
  {
    VxDb3dSolid solid;
    VxDbGripData grip;
    grip.appData = &grip;
    EXPECT_TRUE(modes().setCurrentGripMode(&solid, &grip, mode));
  }
  static UInt32 mode() { return modes().currentGripMode(nullptr, nullptr); }

  VxDbObjectId plainCube() { return box(10, 10, 10, false); }
  VxDbObjectId drilledCube(bool records = true)
  {
    const VxDbObjectId cube = box(10, 10, 10, records), drill = post(*drawing, new VxDb3dSolid);
    {
      const VxDbObjectPointer<VxDb3dSolid> opened(drill, VxDb::kForWrite);
      EXPECT_EQ(opened->setRecordHistory(records), 0);
      EXPECT_EQ(opened->createFrustum(20, 2, 2, 2), 0);
    }
    EXPECT_EQ(combine(cube, VxDb::kBoolSubtract, drill), 0);
    return cube;
  }

  // The part of that kind whose sample point is nearest to this one. With steps the id of the step's own part.
  static VxDbFullSubentPath part(const VxDbObjectId& id, int type, const VxGePoint3d& at, bool ofStep = false)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    VxModeler::BodySubentIds parts(solid->getLockedKELBody());
    VxDbSubentId best;
    double least = 1e9;
    parts.startIter(UInt32(type));
    for (VxDbSubentId one = parts.nextSubentId(UInt32(type)); !one.isNull(); one = parts.nextSubentId(UInt32(type)))
    {
      VxGePoint3d sample;
      EXPECT_EQ(VxModeler::VxApp::getSamplePointAboutEntity(parts.kelSubentPtr(one), sample), 0);
      if (sample.distanceTo(at) < least)
      {
        least = sample.distanceTo(at);
        best = one;
      }
    }
    solid->unlockKELBody();
    return {id, ofStep ? internalSubentId(solid.object(), parts.kelSubentPtr(best)) : best};
  }
  static VxDbFullSubentPath top(const VxDbObjectId& id, bool ofStep = false)
  {
    return part(id, VxDb::kFaceSubentType, {0, 0, 5}, ofStep);
  }
  static VxDbFullSubentPath step(const VxDbObjectId& id, int place)
  {
    return {id, VxDbSubentId(VxDb::kClassSubentType, place, VxDbShHistoryNode::desc())};
  }
  static Paths listOf(std::initializer_list<VxDbFullSubentPath> all)
  {
    Paths paths;
    for (const VxDbFullSubentPath& path : all)
      paths.append(path);
    return paths;
  }
  static int move(const VxDbObjectId& id, const Paths& paths, const VxGeMatrix3d& matrix)
  {
    return VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformSubentPathsBy(paths, matrix);
  }
  static int erase(const VxDbObjectId& id, const Paths& paths)
  {
    return VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->deleteSubentPaths(paths);
  }
  int drag(const VxDbFullSubentPath& path, const VxGeVector3d& offset)
  {
    VxGripSession session(listOf({path}), &view);
    session.pick(0);
    const int status = session.drag(offset);
    EXPECT_EQ(session.commit(), status);
    return status;
  }
  static SolidShape shapeAt(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    return shapeOf(*solid.object());
  }
  static void setRadius(const VxDbObjectId& id, int place, double radius)
  {
    EXPECT_EQ(VxDbObjectPointer<VxDbShCylinder>(stepsOf(id)[place - 1], VxDb::kForWrite)->setXRadius(radius), 0);
    EXPECT_EQ(rebuild(id), 0);
  }
  template<class Extension>
  static Extension* extension(const VxDbObjectPointer<VxDb3dSolid>& solid)
  {
    return vxrxCast<Extension>(solid->queryX(Extension::desc()));
  }

  VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
};

VxGeMatrix3d shift(double x, double y, double z)
{
  return VxGeMatrix3d::translation({x, y, z});
}

TEST_F(SolidParts, draggedInEveryMode)
{
  const struct
  {
    int type;
    VxGePoint3d at;
    VxGeVector3d offset;
    SolidShape kept, divided;
  } cases[] = {
    {VxDb::kFaceSubentType, {0, 0, 5}, {0, 0, 2}, {1200, 6}, {1200, 6}},
    {VxDb::kEdgeSubentType, {5, 0, 5}, {2, 0, 0}, {1100, 6}, {1100, 6}},
    {VxDb::kVertexSubentType, {5, 5, 5}, {0, 0, 2}, {1100, 6}, {3100.0 / 3, 7}},
  };
  for (const auto& one : cases)
    for (UInt32 mode = SolidGripMode::None; mode <= SolidGripMode::Divide; ++mode)
      for (const bool byGizmo : {false, true})
      {
        SCOPED_TRACE(testing::Message() << "type " << one.type << ", mode " << mode << (byGizmo ? " and gizmo" : ""));
        const VxDbObjectId cube = plainCube();
        setMode(mode);
        if (byGizmo)
          imp(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)).gizmo().mode = SolidGizmo::Divide;
        EXPECT_EQ(drag(part(cube, one.type, one.at), one.offset), 0);
        const SolidShape& expected = byGizmo || mode == SolidGripMode::Divide ? one.divided : one.kept;
        EXPECT_NEAR(shapeAt(cube).volume, expected.volume, 1e-3);
        EXPECT_EQ(shapeAt(cube).faces, expected.faces);
        EXPECT_EQ(vxdbUndo(drawing.get()), 0);
        EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
      }
}

TEST_F(SolidParts, faceFollowsThePointer)
{
  const VxGiViewport aslant = VxGiViewport::along({1, 0, 1}, {0, 0, 1}, 0.01);
  const struct
  {
    UInt32 mode;
    VxGePoint3d to;
    UInt32 history;
    double volume;
  } cases[] = {
    {SolidGripMode::None, {-3, 0, 5}, 0, 1300}, {SolidGripMode::Extend, {3, 0, 5}, 0, 700},
    {SolidGripMode::Move, {-3, 0, 5}, 0, 1000}, {SolidGripMode::None, {-3, 0, 5}, VxDbGripData::kTyped, 1000},
    {SolidGripMode::None, {-3, 0, 6}, 0, 1100},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId cube = plainCube();
    setMode(one.mode);
    VxGripSession session(listOf({top(cube)}), &aslant);
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(0, 0, 5));
    EXPECT_STRNE(session.grips()[0]->toolTip(session.grips()[0]), L"");
    session.pick(0);
    EXPECT_EQ(session.dragTo(one.to, one.history), 0);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(volumeAt(cube), one.volume, 1e-3);
  }
}

// The shape gives up its numbers, and its place among the steps.
TEST_F(SolidParts, ofAStep)
{
  const VxDbObjectId cube = drilledCube();
  Paths paths = listOf({top(cube, true), part(cube, VxDb::kFaceSubentType, {0, 0, 0}, true)});
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[0].subentId()), 1);
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[1].subentId()), 2);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    auto* const names = extension<VxDbSubentXformationPE>(solid);
    ASSERT_TRUE(names);
    names->tagSubentities(solid.object(), paths);
    EXPECT_EQ(solid->transformSubentPathsBy(listOf({paths[0]}), shift(0, 0, 2)), 0);
    names->recoverSubentPaths(solid.object(), paths);
    names->removeSubentityTags(solid.object(), paths);
  }
  EXPECT_NEAR(volumeAt(cube), 1200 - 48 * M_PI, 1e-3);
  EXPECT_EQ(stepsOf(cube)[2].objectClass(), VxDbShBrep::desc());
  ASSERT_EQ(paths.length(), 2);
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[0].subentId()), 3);
  EXPECT_EQ(VxDbShHistory::primitiveIndex(paths[1].subentId()), 1);
  const VxDbSubentId now = paths[0].subentId();
  EXPECT_EQ(now, part(cube, VxDb::kFaceSubentType, {0, 0, 7}, true).subentId());

  setRadius(cube, 1, 3);
  EXPECT_NEAR(volumeAt(cube), 1200 - 72 * M_PI, 1e-3);
  // Once more, on the explicit body itself, and all the way back.
  EXPECT_EQ(drag({cube, now}, {0, 0, -2}), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 60 * M_PI, 1e-3);
  for (const double volume : {1200 - 72 * M_PI, 1200 - 48 * M_PI, 1000 - 40 * M_PI})
  {
    while (std::fabs(volumeAt(cube) - volume) > 1e-3)
      ASSERT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(cube), volume, 1e-3);
  }
  EXPECT_EQ(stepsOf(cube)[0].objectClass(), VxDbShBox::desc());
  EXPECT_EQ(resize(cube, 0, 20), 0);
  EXPECT_NEAR(volumeAt(cube), 2000 - 40 * M_PI, 1e-3);
}

TEST_F(SolidParts, stepsDeleted)
{
  const struct
  {
    std::vector<int> places;
    int status;
    double volume;
    int steps;
  } cases[] = {
    {{2}, 0, 1000, 1},
    {{1}, 0, 80 * M_PI, 1},
    {{2, 3}, 0, 1000, 1},
    {{1, 2}, 105, 1000 - 40 * M_PI, 3},
    {{3}, 3, 1000 - 40 * M_PI, 3},
    {{9}, 3, 1000 - 40 * M_PI, 3},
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
    if (one.status)
      continue;
    EXPECT_EQ(rebuild(cube), 0);
    EXPECT_NEAR(volumeAt(cube), one.volume, 1e-3);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(rebuild(cube), 0);
    EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
  }
}

TEST_F(SolidParts, stepsMoved)
{
  const VxDbObjectId cube = drilledCube();
  const double drilled = 1000 - 40 * M_PI;
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), shift(5, 0, 0)), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 20 * M_PI, 1e-3);
  EXPECT_EQ(move(cube, listOf({step(cube, 2), step(cube, 2)}), shift(-5, 0, 0)), 0);
  EXPECT_NEAR(volumeAt(cube), drilled, 1e-3);
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), VxGeMatrix3d::scaling(0.5)), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);
  EXPECT_EQ(move(cube, listOf({step(cube, 2)}), VxGeMatrix3d::rotation(M_PI / 2, {1, 0, 0})), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 10 * M_PI, 1e-3);

  // All grips of two steps at once move both.
  const VxDbObjectId other = drilledCube();
  VxGripSession session(listOf({step(other, 1), step(other, 2)}), &view);
  VxArray<int> bases;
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
  EXPECT_NEAR(extents.minPoint().x, 2, 1e-6);
}

TEST_F(SolidParts, facesDeleted)
{
  const VxDbObjectId cube = drilledCube(false);
  EXPECT_EQ(erase(cube, listOf({part(cube, VxDb::kFaceSubentType, {0, 0, 0})})), 0);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
  EXPECT_EQ(erase(cube, listOf({top(cube)})), 150);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
}

// What is refused, leaves solid and history as they were.
TEST_F(SolidParts, refused)
{
  const VxDbObjectId cube = drilledCube();
  const VxDbFullSubentPath face = top(cube, true);
  VxDbSubentId other(VxDb::kClassSubentType, 1, VxDbShBox::desc());
  VxGeMatrix3d flat;
  flat(2, 2) = 0.5;
  const struct
  {
    Paths paths;
    VxGeMatrix3d matrix;
    int status;
  } cases[] = {
    {listOf({}), shift(1, 0, 0), 3},
    {listOf({face, step(cube, 2)}), shift(1, 0, 0), 3},
    {listOf({{cube, other}}), shift(1, 0, 0), 3},
    {listOf({top(cube)}), shift(0, 0, 1), 3},
    {listOf({face}), shift(0, 0, -20), 150},
    {listOf({step(cube, 2)}), flat, 136},
    {listOf({step(cube, 3)}), shift(1, 0, 0), 3},
    {listOf({face}), {}, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    EXPECT_EQ(move(cube, one.paths, one.matrix), one.status);
    EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
    EXPECT_EQ(stepsOf(cube)[0].objectClass(), VxDbShBox::desc());
  }
  const VxDbObjectId single = box(10, 10, 10);
  EXPECT_EQ(drag(top(single), {0, 0, -20}), 150);
  EXPECT_EQ(stepsOf(single).length(), 1);
  EXPECT_EQ(drag(top(single), {0, 0, 2}), 0);
  EXPECT_EQ(stepsOf(single).length(), 0);
}

TEST_F(SolidParts, pathsAfterADivision)
{
  const VxDbObjectId cube = plainCube();
  setMode(SolidGripMode::Divide);
  VxGripSession session(listOf({top(cube), part(cube, VxDb::kVertexSubentType, {5, 5, 5})}), &view);
  ASSERT_EQ(session.grips().length(), 2);
  session.pick(1);
  EXPECT_EQ(session.drag({0, 0, 2}), 0);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_EQ(session.grips().length(), 3) << "the top is two triangles now";
  EXPECT_EQ(session.grips()[1]->point, VxGePoint3d(5, 5, 7));
}

TEST_F(SolidParts, picked)
{
  const VxDbObjectId cube = drilledCube();
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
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
  EXPECT_EQ(solid->getSubentClassId({cube, VxDbSubentId(VxDb::kClassSubentType, 1, VxDbShBox::desc())}, &id), 3);
  VxDbExtents extents;
  EXPECT_EQ(solid->getSubentPathGeomExtents(step(cube, 2), extents), 0);
  EXPECT_NEAR(extents.maxPoint().z, 10, 1e-6);
  EXPECT_EQ(solid->getSubentPathGeomExtents(step(cube, 3), extents), 374);
  EXPECT_EQ(solid->getSubentPathGeomExtents(top(cube), extents), 1);
}

TEST_F(SolidParts, highlighted)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, pin), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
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
  EXPECT_EQ(edgesOfPin(), 12);
  EXPECT_EQ(solid->highlight(wall), 0);
  EXPECT_EQ(solid->highlight(opposite), 0);
  EXPECT_EQ(edgesOfPin(), 12);
  const std::vector<VxGiHighlight> shown = vxgiHighlights(cube);
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(shown[0].markers.length(), 5) << "the face and its border";
  EXPECT_EQ(SolidGsMarker::primitiveIndexFromGsMarker(shown[0].markers[0]), 2);
  EXPECT_EQ(solid->unhighlight(wall), 0);
  EXPECT_EQ(edgesOfPin(), 12);
  EXPECT_EQ(solid->unhighlight(opposite), 0);
  EXPECT_EQ(edgesOfPin(), 0);
  // The whole step is known by what it left on the solid until it is drawn itself.
  VxArray<Int64> markers;
  EXPECT_EQ(solid->getGsMarkersAtSubentPath(step(cube, 2), markers), 0);
  EXPECT_FALSE(markers.isEmpty());
  EXPECT_EQ(SolidGsMarker::primitiveIndexFromGsMarker(markers[0]), 0);
  EXPECT_EQ(solid->highlight(), 0);
  EXPECT_EQ(edgesOfPin(), 0);
  EXPECT_EQ(solid->unhighlight(), 0);
}

TEST_F(SolidParts, modes)
{
  const VxDbObjectId cube = drilledCube(false);
  const struct
  {
    int type;
    VxGePoint3d at;
    std::vector<UInt32> modes;
  } cases[] = {
    {VxDb::kFaceSubentType, {0, 0, 5}, {103, 102, 104}},
    {VxDb::kFaceSubentType, {0, 0, 0}, {}},
    {VxDb::kEdgeSubentType, {5, 0, 5}, {103, 102, 104}},
    {VxDb::kVertexSubentType, {5, 5, 5}, {102, 104}},
  };
  Paths paths;
  for (const auto& one : cases)
    paths.append(part(cube, one.type, one.at));
  const VxGripSession session(paths, &view);
  ASSERT_EQ(session.grips().length(), 4);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  UInt32 current = 0;
  for (const auto& one : cases)
  {
    VxArray<VxDbGripMode> offered;
    EXPECT_TRUE(modes().availableGripModes(solid.object(), session.grips()[int(&one - cases)], offered, current));
    std::vector<UInt32> numbers;
    for (const VxDbGripMode& mode : offered)
    {
      numbers.push_back(mode.mode);
      for (const VxString& text : mode.texts)
        EXPECT_FALSE(text.isEmpty());
    }
    EXPECT_EQ(numbers, one.modes);
    EXPECT_EQ(current, 101u);
  }
  EXPECT_EQ(modes().currentGripModeRecord(solid.object(), session.grips()[0]).mode, 0u);
  EXPECT_TRUE(modes().setCurrentGripMode(solid.object(), session.grips()[0], 104));
  {
    const WorkingDrawing other;
    EXPECT_EQ(mode(), 101u);
    setMode(102);
  }
  EXPECT_EQ(modes().currentGripModeRecord(solid.object(), session.grips()[0]).mode, 104u);
  modes().resetGripMode(solid.object());
  EXPECT_EQ(mode(), 101u);

  auto* const gizmos = extension<VxDbMultiModesGizmoPE>(solid);
  ASSERT_TRUE(gizmos);
  SolidGizmo& gizmo = imp(solid).gizmo();
  const auto cycle = [&] {
    std::vector<UInt32> seen{gizmo.mode};
    for (int i = 0; i < 3; ++i)
    {
      gizmos->cycleGizmoMode(solid.object());
      seen.push_back(gizmo.mode);
    }
    return seen;
  };
  VxArray<VxDbGripData*> corner;
  corner.append(session.grips()[3]);
  gizmos->updateGizmoForGrips(solid.object(), corner);
  EXPECT_EQ(cycle(), (std::vector<UInt32>{3, 2, 3, 2}));
  gizmos->updateGizmoForGrips(solid.object(), session.grips());
  EXPECT_EQ(cycle(), (std::vector<UInt32>{2, 1, 3, 2}));
  gizmos->clearGizmoMode(solid.object());
  EXPECT_EQ(gizmo.mode, 0u);

  VxGeVector3d direction, side;
  VxDbFullSubentPath path;
  VxGePoint3d point;
  const auto* const data = static_cast<const ShPrimitiveAppData*>(session.grips()[0]->appData);
  EXPECT_EQ(vxdbiShPrimitiveGripAppData(data, direction, side, path, point), 0);
  EXPECT_EQ(path, paths[0]);
  EXPECT_TRUE(direction.crossProduct(side).isParallelTo(up));
  EXPECT_EQ(vxdbiShPrimitiveGripAppData(solid.object(), direction, side, path, point), 3);
}

TEST_F(SolidParts, copiesWithoutHistory)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(drilledCube());
  const auto copyHasHistory = [&] {
    return std::unique_ptr<VxDb3dSolid>(VxDb3dSolid::cast(solid->clone()))->recordHistory();
  };
  const VxDbDisableSHCloning without(true);
  EXPECT_FALSE(copyHasHistory());
  {
    const VxDbDisableSHCloning with;
    EXPECT_TRUE(copyHasHistory());
  }
  EXPECT_FALSE(copyHasHistory());
}

}   // namespace
