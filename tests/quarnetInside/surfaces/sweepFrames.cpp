// Tests of the coordinate systems of profiles and paths of sweeps, of what an edit by grips can restore, and of records
// of old releases.
#include "surfaces/options/frame.h"
#include "surfaces/profiles/dbSweepEntitiesData.h"
#include "surfaces/sweeps/dbImpExtrudedSurface.h"

#include "dbCurves.h"
#include "dbFields.h"
#include "dbMemoryFiler.h"
#include "kernelTest.h"

using SweepFrames = KernelTest;

namespace {

const VxGeVector3d x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);

// The entity itself stays where it is. The caller owns the moved copy.
std::unique_ptr<VxDbEntity> movedCopy(const VxDbEntity* entity, const VxGeMatrix3d& move)
{
  std::unique_ptr<VxDbEntity> copy(VxDbEntity::cast(entity->clone()));
  EXPECT_EQ(copy->transformBy(move), 0);
  return copy;
}

double areaOf(const VxDbSurface& surface)
{
  // No surface has the area -1, so a call that writes nothing cannot look like a result.
  double area = -1;
  EXPECT_EQ(surface.getArea(area), 0);
  return area;
}

}   // namespace

TEST_F(SweepFrames, OfSeveralProfiles)
{
  // The large circle faces down and the small one up. This matters for the check of consistency
  // after the loop.
  VxDbCircle small({0, 0, 0}, z, 1), large({8, 0, 0}, -z, 3), upright({0, 0, 5}, x, 1);
  VxDbLine line({0, 0, 0}, {4, 0, 0}), further({6, 0, 0}, {8, 0, 0}), beside({0, 2, 0}, {4, 2, 0}),
    vertical({0, 0, 0}, {0, 0, 4});
  // The origin is the mean of the centres, weighed by length. The circles with radii 1 and 3 at x
  // = 0 and 8 give (0 · 1 + 8 · 3) / 4 = 6. The line of length 4 around x = 2 beside a circle of
  // length 2π at 0 gives 8 / (4 + 2π). Lines along one another count as not planar, while a single
  // line counts as linear and still has a frame.
  const struct
  {
    const char* what;
    VxArray<VxDbEntity*> profiles;
    VxDb::Planarity planarity;
    Frame frame;
  } cases[] = {
    {"weighed by length", listOf<VxDbEntity*>({&small, &large}), VxDb::kPlanar, Frame({6, 0, 0}, x, z)},
    {"two lines span a plane", listOf<VxDbEntity*>({&line, &beside}), VxDb::kPlanar, Frame({2, 1, 0}, x, z)},
    {"one line beside a circle", listOf<VxDbEntity*>({&line, &small}), VxDb::kPlanar,
     Frame({4 * 2 / (4 + 2 * M_PI), 0, 0}, x, z)},
    {"lines on one another", listOf<VxDbEntity*>({&line, &further}), VxDb::kNonPlanar, Frame()},
    {"a line that stands", listOf<VxDbEntity*>({&vertical}), VxDb::kLinear, Frame({0, 0, 2}, z, x)},
    {"across each other", listOf<VxDbEntity*>({&small, &upright}), VxDb::kNonPlanar, Frame()},
  };
  const VxDbImpSweepOptions options;
  for (const auto& one : cases)
  {
    VxDbSweepEntitiesData swept;
    VxGeMatrix3d frame;
    bool isConsistent = false;
    EXPECT_EQ(options.getSweepEntities(one.profiles, swept, isConsistent, frame, false), one.planarity) << one.what;
    // The profiles are taken over even if they have no common plane.
    EXPECT_EQ(swept.numSweepEntities(), one.profiles.length()) << one.what;
    // Profiles without a common plane have no frame to compare, so the matrix is looked at only in
    // the other cases.
    const bool hasFrame = one.planarity != VxDb::kNonPlanar;
    EXPECT_TRUE(!hasFrame || frame.isEqualTo(one.frame.matrix(), VxGeTol(1e-9, 1e-9))) << one.what;
  }
  VxDbSweepEntitiesData swept;
  VxGeMatrix3d frame;
  bool isConsistent = false;
  options.getSweepEntities(listOf<VxDbEntity*>({&small, &large}), swept, isConsistent, frame, false);
  EXPECT_TRUE(isConsistent) << "both are seen from above";
  // The copy must have sweep vectors of its own: scaling them by -2 leaves those of the original
  // alone. The factor 0 is refused and changes nothing, otherwise the result below would not be
  // exactly -2.
  VxDbSweepEntitiesData copy(swept);
  EXPECT_EQ(copy.scaleSweepVectors(0), Velt::InvalidInput);
  EXPECT_EQ(copy.scaleSweepVectors(-2), 0);
  EXPECT_EQ(copy[1]->sweepVector(), VxGeVector3d(0, 0, -2));
  // The large circle has the normal -z, yet its sweep vector is z like that of the small one.
  EXPECT_EQ(swept[1]->sweepVector(), z);
  copy.removeEntity(0);
  EXPECT_EQ(copy.numSweepEntities(), 1);
  // An index out of range gives null.
  EXPECT_EQ(copy[-1], nullptr);
}

TEST_F(SweepFrames, BasePointStays)
{
  VxDbSweepOptions options;
  VxGeMatrix3d frame;
  options.setBasePoint({1, 2, 3});
  // A base point alone is no coordinate system. One exists only after an entity has given the
  // directions.
  EXPECT_FALSE(options.getSweepEntityTransform(frame));
  VxDbCircle circle({9, 0, 0}, x, 1);
  EXPECT_EQ(options.setSweepEntityTransform(listOf<VxDbEntity*>({&circle}), false), 0);
  ASSERT_TRUE(options.getSweepEntityTransform(frame));
  // The origin is the base point and not the centre of the circle at x = 9. Only the direction
  // comes from the circle.
  EXPECT_EQ(Frame(frame).origin, VxGePoint3d(1, 2, 3));
  EXPECT_TRUE(Frame(frame).z.isParallelTo(x));
  // A point has no direction to offer and is refused.
  VxDbPoint point;
  EXPECT_EQ(options.setSweepEntityTransform(listOf<VxDbEntity*>({&point}), false), Velt::InvalidInput);
  EXPECT_EQ(options.setPathEntityTransform(&circle, false), 0);
  EXPECT_TRUE(options.getPathEntityTransform(frame));
}

// If new inputs are the old ones moved as a whole, the coordinate systems must move with them. For other inputs they
// must be computed again.
TEST_F(SweepFrames, GoAlongToNewInputs)
{
  // The rotation on the right is applied first, then the shift. Its axis is none of the coordinate
  // axes, so a frame that is left behind cannot match by chance.
  const VxGeMatrix3d move = VxGeMatrix3d::translation({5, -7, 2}) * VxGeMatrix3d::rotation(0.7, VxGeVector3d(1, 2, 3));
  VxDbArc quarter({}, 10, 0, M_PI_2);
  VxDbLine line({}, {0, 0, 10});
  VxDbCircle circle({30, 5, 7}, {1, 2, 3}, 1);
  for (VxDbEntity* const path : {static_cast<VxDbEntity*>(&quarter), static_cast<VxDbEntity*>(&line)})
    for (const auto align : {VxDbSweepOptions::kAlignSweepEntityToPath, VxDbSweepOptions::kTranslatePathToSweepEntity})
    {
      VxDbSweepOptions options;
      options.setAlign(align);
      VxDbSweptSurface surface;
      if (surface.createSweptSurface(&circle, path, options))
        continue;   // the circle is inclined so that it cannot be swept along this path
      const double area = areaOf(surface);
      // The options are read back because the surface has added the coordinate systems that it
      // computed. The edit below hands in these and not the ones from the start.
      surface.getSweepOptions(options);
      VxGeMatrix3d before, after;
      ASSERT_TRUE(options.getPathEntityTransform(before));
      // The new inputs are copies of what the surface stores and not of the circle and the path
      // above, because aligning may have moved either of them.
      const auto newProfile = movedCopy(surface.getSweepEntity(), move),
                 newPath = movedCopy(surface.getPathEntity(), move);
      ASSERT_EQ(surface.imp()->createSweptSurface(newProfile.get(), newPath.get(), options.record(), true), 0);
      EXPECT_NEAR(areaOf(surface), area, 1e-6);
      // The stored profile must lie where the new one was given. If it were aligned a second time,
      // it would end up elsewhere.
      VxDbExtents there, wanted;
      EXPECT_EQ(surface.getSweepEntity()->getGeomExtents(there), 0);
      EXPECT_EQ(newProfile->getGeomExtents(wanted), 0);
      EXPECT_TRUE(there.minPoint().isEqualTo(wanted.minPoint(), VxGeTol(1e-6))) << "nothing is moved again";
      surface.getSweepOptions(options);
      ASSERT_TRUE(options.getPathEntityTransform(after));
      // A straight path leaves the turn about itself open, so for the line it is enough that there
      // is a coordinate system.
      EXPECT_TRUE(path == &line || after.isEqualTo(move * before, VxGeTol(1e-6, 1e-6)));
    }

  VxDbSweepOptions options;
  options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  VxDbSweptSurface surface;
  ASSERT_EQ(surface.createSweptSurface(&circle, &quarter, options), 0);
  surface.getSweepOptions(options);
  // This circle and the line are no moved copies of the old inputs. The area of the tube, 2π · 2 ·
  // 10 = 40π, comes out only if the old coordinate systems are dropped.
  VxDbCircle larger({1, 2, 3}, x, 2);
  ASSERT_EQ(surface.imp()->createSweptSurface(&larger, &line, options.record(), true), 0);
  EXPECT_NEAR(areaOf(surface), 40 * M_PI, 1e-6);
}

// The oldest records only tell whether the profile was aligned. They have neither an option for corners nor a reference
// direction for the twist.
TEST_F(SweepFrames, OldestRecords)
{
  for (const bool isAligned : {false, true})
  {
    VxDbMemoryDwgFiler filer;
    filer.setDwgVersion(VxDb::VxDbDwgVersion(26), 11);
    // The numbers and flags must be written in the order in which listFields reads them. Five of
    // the numbers differ from 1.5, which has to arrive as the scale factor.
    for (const double number : {0.25, 0.0, 0.0, 0.0, 1.5, 0.0})
      filer.writeDouble(number);
    // Only the second flag changes between the two rounds, and it alone decides the alignment
    // expected below.
    for (const bool flag : {false, isAligned, true, false, true, true, false})
      filer.writeBool(flag);
    // These are two matrices of 16 numbers. The remainder is divisible by 5 at 0, 5, 10 and 15,
    // the places on the diagonal, so both are the identity.
    for (int i = 0; i < 32; ++i)
      filer.writeDouble(i % 16 % 5 == 0);
    // Reading starts at the beginning again, in the same filer.
    filer.seek(0, 0);
    VxDbCircle owner;
    VxDbImpSweepOptions options;
    const auto fields = VxDbFields::reader(&filer);
    options.listFields(*fields, owner);
    EXPECT_EQ(fields->status(), 0);
    // The reader must stop exactly at the end. Otherwise it would have skipped something or asked
    // for fields that such old records do not have.
    EXPECT_EQ(filer.tell(), Int64(filer.byteCount()));
    EXPECT_EQ(options.align,
              isAligned ? VxDbSweepOptions::kAlignSweepEntityToPath : VxDbSweepOptions::kTranslateSweepEntityToPath);
    EXPECT_EQ(options.scaleFactor, 1.5);
    // Both matrices are in the record, but only that of the profile is marked as set.
    EXPECT_TRUE(options.basePointSet && options.sweepEntityTransformSet && !options.pathEntityTransformSet);
    EXPECT_EQ(options.sweepEntityTransform, VxGeMatrix3d::kIdentity);
  }
}
