// Base class of tests that select parts and steps of solids by position, and change them as a host does. The solids can
// be made with or without a history.
#pragma once

#include "../modelledSolids.h"
#include "../solhist/recordedSolids.h"
#include "dbExtensions.h"
#include "giGripSession.h"
#include "kelMeasure.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solid/solidGripModes.h"
#include "solid/solidParts.h"

using Paths = VxArray<VxDbFullSubentPath>;

// Gives tests short ways to name a part or step of a solid, change it and measure the outcome.
// Parts are found by position and returned as paths, which the helpers for moving, erasing and
// dragging take as input. These helpers open the solid just for the one call, so it is closed
// again when a test measures it. The grip mode is shared between tests, so it is reset after each
// of them.
class SolidPartTests : public RecordedSolids
{
protected:
  void TearDown() override
  {
    setMode(SolidGripMode::None);
    RecordedSolids::TearDown();
  }

  // The grip modes of the working drawing, which the host sets and reads.
  static VxDbMultiModesGripPE& modes()
  {
    return *static_cast<VxDbMultiModesGripPE*>(VxDb3dSolid().queryX(VxDbMultiModesGripPE::desc()));
  }
  // The solid and grip exist just for this call, and mode() passes neither. So the mode is not
  // tied to one solid and lasts until it is set again.
  static void setMode(UInt32 mode)
  {
    VxDb3dSolid solid;
    VxDbGripData grip;
    grip.appData = &grip;
    EXPECT_TRUE(modes().setCurrentGripMode(&solid, &grip, mode));
  }
  static UInt32 mode() { return modes().currentGripMode(nullptr, nullptr); }

  VxDbObjectId plainCube() { return box(10, 10, 10, false); }
  // A cube of side 10 with a bore of radius 2 along z, volume 1000 - 40 * pi. With records, the
  // box is step 1 and the drill step 2. The drill is 20 high and sticks out by 5 at both ends.
  // Recording is switched on before the shape is created, so that the shape becomes a step.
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

  // Returns the part of this type whose sample point is nearest to the point. With ofStep, the id refers to the part of
  // the step.
  static VxDbFullSubentPath part(const VxDbObjectId& id, int type, const VxGePoint3d& at, bool ofStep = false)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    VxModeler::BodySubentIds parts(solid->getLockedKELBody());
    VxDbSubentId best;
    double least = 1e9;
    parts.startIter(UInt32(type));
    for (VxDbSubentId one = parts.nextSubentId(UInt32(type)); !one.isNull(); one = parts.nextSubentId(UInt32(type)))
    {
      // The distance is measured to one sample point of the part, not to its closest point, so the
      // given position need not lie on the part. On a tie the first part found wins.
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
  // Places count from 1. The class in the id must be the base class of the steps, even if the step
  // is a box.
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
  static Velt::ErrorStatus move(const VxDbObjectId& id, const Paths& paths, const VxGeMatrix3d& matrix)
  {
    return VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformSubentPathsBy(paths, matrix);
  }
  static Velt::ErrorStatus erase(const VxDbObjectId& id, const Paths& paths)
  {
    return VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->deleteSubentPaths(paths);
  }
  // Picks the first grip of the path. Committing must report the same status as the drag, also
  // when the drag was refused.
  Velt::ErrorStatus drag(const VxDbFullSubentPath& path, const VxGeVector3d& offset)
  {
    VxGripSession session(listOf({path}), &view);
    session.pick(0);
    const Velt::ErrorStatus status = session.drag(offset);
    EXPECT_EQ(session.commit(), status);
    return status;
  }
  static SolidShape shapeAt(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    return shapeOf(*solid.object());
  }
  // Changes just the x radius, so a round cylinder becomes elliptic: radii 3 and 2 give an area of
  // 6 * pi. The step is closed before the solid is rebuilt from it.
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

  // Looks along a diagonal, so that no side of an upright box is seen edge-on.
  VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
};

inline VxGeMatrix3d shift(double x, double y, double z)
{
  return VxGeMatrix3d::translation({x, y, z});
}
