// Tests that steps read what they have written, in files, undo and copies.
#include "../modelledSolids.h"
#include "dbCurves.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbPolyline.h"
#include "dbResbuf.h"
#include "giMapper.h"
#include "recordedSolids.h"
#include "solhist/nodes/dbShSweep.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <algorithm>

namespace {

// Gathers the ids of steps from several solids in one list, so that a single loop can put them all
// through the same checks.
class StepRecords : public RecordedSolids
{
protected:
  void add(const VxDbObjectId& solid)
  {
    for (const VxDbObjectId& step : stepsOf(solid))
      steps.push_back(step);
  }
  // Make receives a solid that is already in the drawing, open for write and recording, and must
  // return 0 on success.
  template<class Make>
  void addMade(const Make& make)
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    {
      // The block closes the solid before add, because stepsOf has to open it again to find its
      // history.
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      EXPECT_EQ(solid->setRecordHistory(true), 0);
      EXPECT_EQ(make(*solid.object()), 0);
    }
    add(id);
  }
  // Gives the bytes that a step writes to a fresh filer. Two steps count as equal here when these
  // bytes are equal.
  std::vector<UInt8> recordOf(const VxDbObject& step) const
  {
    VxDbMemoryDwgFiler filer(drawing.get());
    EXPECT_EQ(step.dwgOutFields(&filer), 0);
    return filer.buffer().bytes();
  }

  std::vector<VxDbObjectId> steps;
};

// Makes an empty object of the same runtime class. It is not added to the drawing, so the caller
// owns it.
std::unique_ptr<VxDbObject> newOfClass(const VxDbObject& step)
{
  return std::unique_ptr<VxDbObject>(static_cast<VxDbObject*>(step.isA()->create()));
}

}   // namespace

TEST_F(StepRecords, ComeBackAsTheyWere)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, pin), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    // These points lie on the two top edges at x = 5 and x = -5 of the cube, which spans -5 to 5
    // on each axis.
    const VxGePoint3d first(5, 0, 5), second(-5, 0, 5);
    // The face is looked up anew for each call, so no subentity found before an edit is used after
    // it.
    const auto side = [&] { return facesTowards(*solid.object(), {0, 1, 0})[0]; };
    VxArray<double> radii, none;
    radii.append(1);
    VxGiMapper mapper;
    mapper.projection = 3;
    EXPECT_EQ(solid->filletEdges(edgesAt(*solid.object(), &first), radii, none, none), 0);
    EXPECT_EQ(
      solid->chamferEdges(edgesAt(*solid.object(), &second), facesTowards(*solid.object(), {-1, 0, 0})[0], 1, 2), 0);
    EXPECT_EQ(solid->setSubentColor(side(), VxCmColor::fromIndex(1)), 0);
    EXPECT_EQ(solid->setSubentMaterialMapper(side(), mapper), 0);
  }
  add(cube);
  VxDbCircle circle({}, {0, 0, 1}, 1);
  VxDbPolyline outline;
  int corners = 0;
  // The outline keeps to x from 3 to 5, clear of the y axis, so the full turn about that axis
  // below sweeps out a ring.
  for (const VxGePoint2d& corner : {VxGePoint2d(3, 0), {5, 0}, {5, 1}, {3, 1}})
    outline.addVertexAt(corners++, corner);
  outline.setClosed(true);
  VxDbLine path({0, 0, 0}, {0, 0, 10});
  // The loft runs from the circle of radius 1 at z = 0 to this point at z = 3, so it narrows to a
  // tip.
  VxDbPoint tip(VxGePoint3d(0, 0, 3));
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDbLoftOptions loft;
  addMade([&](VxDb3dSolid& solid) { return solid.createExtrudedSolid(&outline, {0, 0, 10}, sweep); });
  addMade([&](VxDb3dSolid& solid) { return solid.createSweptSolid(&circle, &path, sweep); });
  addMade([&](VxDb3dSolid& solid) { return solid.createRevolvedSolid(&outline, {}, {0, 1, 0}, 2 * M_PI, 0, turn); });
  addMade([&](VxDb3dSolid& solid) {
    VxArray<VxDbEntity*> sections, none;
    sections.append(&circle);
    sections.append(&tip);
    return solid.createLoftedSolid(sections, none, nullptr, loft);
  });
  // Without this count the loop could pass by checking too few steps, or none. It must change if
  // the operations above come to record more or fewer steps.
  ASSERT_EQ(steps.size(), 11u);

  for (const VxDbObjectId& id : steps)
  {
    // Write access is needed because the undo part reads back into this very step.
    const VxDbObjectPointer<VxDbObject> step(id, VxDb::kForWrite);
    SCOPED_TRACE(vxToUtf8(step->isA()->name()));
    // Taken before anything is read back, this is the reference for both the file and the undo
    // comparison.
    const std::vector<UInt8> record = recordOf(*step.object());

    VxDbMemoryDwgFiler file(drawing.get());
    EXPECT_EQ(step->dwgOutFields(&file), 0);
    // Writing leaves the position at the end, so the filer is rewound before reading.
    file.seek(0, 0);
    const auto fromFile = newOfClass(*step.object());
    EXPECT_EQ(fromFile->dwgInFields(&file), 0);
    // Reading must end exactly where writing did. A field that is written but not read would leave
    // the position short of the byte count.
    EXPECT_EQ(UInt32(file.tell()), file.byteCount());
    EXPECT_EQ(recordOf(*fromFile), record);

    VxDbUndoFiler undo(drawing.get());
    EXPECT_EQ(step->dwgOutFields(&undo), 0);
    undo.seek(0, 0);
    // Unlike the file and text parts, this reads into the existing object, so fields that already
    // hold values must come out unchanged.
    EXPECT_EQ(step->dwgInFields(&undo), 0);
    EXPECT_EQ(recordOf(*step.object()), record);

    const auto groupsOf = [&](const VxDbObject& object) {
      VxLyDxfOutFiler filer(drawing.get());
      EXPECT_EQ(object.dxfOutFields(&filer), 0);
      // The deleter frees the whole chain of groups when its owner goes.
      return std::unique_ptr<resbuf, decltype(&vxutRelRb)>(filer.getResbuf(), vxutRelRb);
    };
    const auto groups = groupsOf(*step.object());
    VxLyDxfInFiler text(drawing.get(), groups.get());
    const auto fromText = newOfClass(*step.object());
    EXPECT_EQ(fromText->dxfInFields(&text), 0);
    // Text is compared group by group, not by bytes. The second chain is a temporary that lasts
    // until the comparison is done.
    EXPECT_TRUE(vxdbEqualChains(groups.get(), groupsOf(*fromText).get()));
  }
}

// A step must keep its body if the groups that it reads have none, as when only other groups were changed.
TEST_F(StepRecords, ABodyStaysWhereNoneIsRead)
{
  const VxDbObjectId cube = box(10, 10, 10), pin = box(4, 4, 20, false);
  ASSERT_EQ(combine(cube, VxDb::kBoolSubtract, pin), 0);
  // The pin records no history, so it stands in the cube's history as a step of class VxDbShBrep,
  // at index 1 after the box.
  const VxDbObjectPointer<VxDbShBrep> step(stepsOf(cube)[1], VxDb::kForWrite);
  ASSERT_TRUE(step);
  VxLyDxfOutFiler withoutBody(drawing.get());
  // A newly made step has no body, so its groups serve as the input without one.
  EXPECT_EQ(VxDbShBrep().dxfOutFields(&withoutBody), 0);
  const VxResbufOwner groups(withoutBody.getResbuf());
  VxLyDxfInFiler filer(drawing.get(), groups.get());
  EXPECT_EQ(step->dxfInFields(&filer), 0);
  EXPECT_FALSE(step->isEmptyBody());
}

// A profile whose body cannot be read, such as one from a later kernel, is read as missing.
TEST_F(StepRecords, AProfileThatCannotBeReadIsNone)
{
  VxDb3dPolyline profile(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}), true);
  VxDbLine path({0, 0, 0}, {0, 0, 10});
  VxDbSweepOptions options;
  addMade([&](VxDb3dSolid& solid) { return solid.createSweptSolid(&profile, &path, options); });
  // One sweep was made, so its step is the first in the list.
  std::vector<UInt8> record = recordOf(*VxDbObjectPointer<VxDbObject>(steps[0]).object());
  const std::string kernelBody = "VXKB";
  // The search finds the first body in the record. The assertion below stops the test if there is
  // none, before the iterator is used.
  const auto body = std::search(record.begin(), record.end(), kernelBody.begin(), kernelBody.end());
  ASSERT_NE(body, record.end());
  // Flipping all eight bits is certain to change the byte, for example 0x12 to 0xED, while the
  // record keeps its length and the other fields their places.
  body[40] ^= 0xFF;
  VxDbMemoryDwgFiler filer(drawing.get());
  filer.writeBytes(record.data(), UInt32(record.size()));
  filer.seek(0, 0);
  VxDbShSweep read;
  // The damaged profile must not fail the step as a whole: the status is still 0, and the path
  // from the same record arrives as a line.
  EXPECT_EQ(read.dwgInFields(&filer), 0);
  EXPECT_EQ(read.sweepEntity(), nullptr);
  EXPECT_TRUE(VxDbLine::cast(read.pathEntity()));
}
