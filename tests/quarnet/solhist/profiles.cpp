// Tests of solids made from profiles, which their history can rebuild.
#include "../modelledSolids.h"
#include "../surfaces/edgeRefs.h"
#include "dbCurves.h"
#include "dbExtensions.h"
#include "dbFile.h"
#include "dbPolyline.h"
#include "dbResbuf.h"
#include "dbSpline.h"
#include "recordedSolids.h"
#include "region/dbRegion.h"
#include "rxVariables.h"
#include "solhist/nodes/dbShLoft.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSweep.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "throughFile.h"

#include <cmath>

namespace {

// Checks that the history of a solid made from profiles can rebuild it after its step has changed,
// and that blends and colours stay on the edges and faces they were given to. The table of shapes
// pairs each creation with a change that works and one that must be refused. The fixture creates a
// solid with recording on, toStep changes its first step, and rebuild then brings the solid up to
// date. Until that call the solid keeps its former body, so tests measure the volume only
// afterwards. Several tests send the drawing through a file and go on with the counterpart of the
// solid, for which the working database is switched and later set back.
std::unique_ptr<VxDbEntity> square(double side, double height)
{
  auto outline = rectangle(-side / 2, side / 2, side);
  outline->transformBy(VxGeMatrix3d::translation({0, -side / 2, height}));
  return outline;
}

// Ruled walls are straight between the sections, so the volumes can be worked out exactly.
VxDbLoftOptions ruled()
{
  VxDbLoftOptions options;
  options.setRuled(true);
  return options;
}

// The sections are only lent. Callers may pass pointers from temporary owners, which live until
// the whole call has ended.
Velt::ErrorStatus loft(VxDb3dSolid& solid, VxDbEntity* first, VxDbEntity* last)
{
  VxArray<VxDbEntity*> sections, guides;
  sections.append(first);
  sections.append(last);
  VxDbLoftOptions options = ruled();
  return solid.createLoftedSolid(sections, guides, nullptr, options);
}

// Lofts a square prism whose edges bulge outwards: at the share u of its height, each side is longer by 4u(1 - u).
Velt::ErrorStatus loftWithGuides(VxDb3dSolid& solid)
{
  const auto low = square(4, 0), high = square(4, 10);
  // The guides array holds bare pointers, so this vector must keep the splines until the loft has
  // been created. Its growth moves only the owners, not the splines.
  std::vector<std::unique_ptr<VxDbSpline>> edges;
  VxArray<VxDbEntity*> sections, guides;
  sections.append(low.get());
  sections.append(high.get());
  for (const VxGeVector3d& corner : {VxGeVector3d(-2, -2, 0), {2, -2, 0}, {2, 2, 0}, {-2, 2, 0}})
  {
    const VxGePoint3d start = VxGePoint3d::kOrigin + corner;
    // Halfway up, each corner is moved out by a quarter of its offset: (2, 2) becomes (2.5, 2.5),
    // so the side is 5 there instead of 4.
    edges.push_back(std::make_unique<VxDbSpline>(
      pointsOf({start, start + corner * 0.25 + VxGeVector3d(0, 0, 5), start + VxGeVector3d(0, 0, 10)})));
    guides.append(edges.back().get());
  }
  VxDbLoftOptions options;
  return solid.createLoftedSolid(sections, guides, nullptr, options);
}

// The entities are borrowed, and the caller still owns them afterwards. The step must be a loft,
// because the result of the cast is used without a check. Passing no guides removes those that the
// loft had.
Velt::ErrorStatus loftAgain(VxDbObject& step, VxDbEntity* first, VxDbEntity* last)
{
  BorrowedProfiles sections;
  sections.add(first);
  sections.add(last);
  return VxDbShLoft::cast(&step)->setProfiles(sections, BorrowedProfiles(), nullptr);
}

// A solid made from profiles, a change of its step, and a change that cannot be built.
struct Shape
{
  const char* name;
  std::function<Velt::ErrorStatus(VxDb3dSolid&)> create;
  // The members from here on have defaults, so a test that needs only a creation can write a shape
  // as a name and a function.
  double volume = 0;
  std::function<Velt::ErrorStatus(VxDbObject&)> change = {};
  double changed = 0;
  std::function<Velt::ErrorStatus(VxDbObject&)> impossible = {};
  bool setsProfiles = false;   // the change sets new profiles, which have their own position
};

// Tests pick some shapes by index: 0 is extruded, 2 swept, 3 revolved and 5 lofted. A new shape
// belongs at the end, or those tests will cast the step to the wrong class.
const std::vector<Shape>& shapes()
{
  const auto extrude = [](VxDb3dSolid& solid) {
    VxDbSweepOptions options;
    return solid.createExtrudedSolid(rectangle(0, 10, 5).get(), {0, 0, 10}, options);
  };
  // In the first entry a taper of 1.4 would draw the sides in by 10 * tan(1.4) = 58, though the
  // rectangle is only 5 wide. In the second, atan(0.1) draws them in by 1 and leaves a top of 8 x
  // 3, and a direction of no length must be refused.
  static const std::vector<Shape> all = {
    {"extruded", extrude, 500, [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setHeight(20); }, 1000,
     [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setTaperAngle(1.4); }},
    {"tapered", extrude, 500,
     [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setTaperAngle(std::atan(0.1)); }, 363.333,
     [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setDirection({}); }},
    {"swept",
     [](VxDb3dSolid& solid) {
       VxDbSweepOptions options;
       VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
       VxDbLine path({0, 0, 0}, {0, 0, 10});
       return solid.createSweptSolid(&circle, &path, options);
     },
     31.416,
     [](VxDbObject& step) {
       VxDbSweepOptions options;
       // The options are read from the step first, so that setting them again changes the scale
       // alone.
       VxDbShSweep::cast(&step)->getSweepOptions(options);
       // The radius falls from 1 to 0.5 along the path: pi * 10 / 3 * (1 + 0.5 + 0.25) = 18.326.
       options.setScaleFactor(0.5);
       return VxDbShSweep::cast(&step)->setSweepOptions(options);
     },
     18.326,
     [](VxDbObject& step) {
       VxDbSweepOptions options;
       VxDbShSweep::cast(&step)->getSweepOptions(options);
       // tan(1.56) is about 93, so over a length of 10 the sides would move far beyond the radius
       // of 1.
       options.setDraftAngle(1.56);
       return VxDbShSweep::cast(&step)->setSweepOptions(options);
     }},
    {"revolved",
     [](VxDb3dSolid& solid) {
       VxDbRevolveOptions options;
       return solid.createRevolvedSolid(rectangle(3, 5, 1).get(), {0, 0, 0}, {0, 1, 0}, 2 * M_PI, 0, options);
     },
     50.265, [](VxDbObject& step) { return VxDbShRevolve::cast(&step)->setRevolveAngle(M_PI); }, 25.133,
     [](VxDbObject& step) {
       // An axis at x = 4 would run through the profile, which spans 3 to 5.
       return VxDbShRevolve::cast(&step)->setAxisPoint({4, 0, 0});
     }},
    {"revolved from a start of its own",
     [](VxDb3dSolid& solid) {
       VxDbRevolveOptions options;
       return solid.createRevolvedSolid(rectangle(3, 5, 1).get(), {0, 0, 0}, {0, 1, 0}, M_PI, 1, options);
     },
     25.133,
     [](VxDbObject& step) {
       VxDbShRevolve& revolve = *VxDbShRevolve::cast(&step);
       EXPECT_EQ(revolve.startAngle(), 1);
       // The new angle is a full turn, which doubles the volume of the half turn whatever the
       // start was.
       return revolve.setRevolve(revolve.axisPoint(), revolve.direction(), 2 * M_PI, VxDbRevolveOptions());
     },
     50.265,
     [](VxDbObject& step) {
       // The profile lies in the xy plane, so an axis along z would be perpendicular to it.
       return VxDbShRevolve::cast(&step)->setDirection({0, 0, 1});
     }},
    {"lofted", [](VxDb3dSolid& solid) { return loft(solid, square(10, 0).get(), square(4, 6).get()); }, 312,
     [](VxDbObject& step) {
       // Two equal squares make a block of 10 * 10 * 6 = 600. Before, the upper side of 4 gave 6 /
       // 3 * (100 + 40 + 16) = 312.
       const auto low = square(10, 0), high = square(10, 6);
       return loftAgain(step, low.get(), high.get());
     },
     600, [](VxDbObject& step) { return VxDbShLoft::cast(&step)->setEndContinuity(1); }, true},
    {"pointed",
     [](VxDb3dSolid& solid) {
       VxDbPoint tip(VxGePoint3d(0, 0, 0));
       // A cone of height 3. Radius 2 gives 4 * pi = 12.566, and doubling the radius below gives
       // four times as much.
       VxDbCircle base({0, 0, 3}, {0, 0, 1}, 2);
       return loft(solid, &tip, &base);
     },
     12.566,
     [](VxDbObject& step) {
       const VxDbShLoft& loft = *VxDbShLoft::cast(&step);
       EXPECT_EQ(loft.startContinuity(), 0) << "sharp";
       EXPECT_EQ(loft.startMagnitude(), 0.5);
       VxDbPoint tip(VxGePoint3d(0, 0, 0));
       VxDbCircle base({0, 0, 3}, {0, 0, 1}, 4);
       return loftAgain(step, &tip, &base);
     },
     50.265, [](VxDbObject& step) { return VxDbShLoft::cast(&step)->setEndMagnitude(1); }, true},
    {"lofted between guides", loftWithGuides, 656 / 3.0,
     [](VxDbObject& step) {
       VxDbShLoft& loft = *VxDbShLoft::cast(&step);
       VxArray<VxDbLoftProfileData*> sections, guides;
       // The step hands out profile objects that the caller must delete.
       loft.getCrossSections(sections);
       loft.getGuides(guides);
       EXPECT_EQ(guides.length(), 4);
       // Without guides the walls are straight, so 4 * 4 * 10 = 160 remains. The sections come
       // from the step itself and therefore carry its position, unlike those of the two lofts
       // above.
       const Velt::ErrorStatus status = loft.setProfiles(sections, BorrowedProfiles(), nullptr);
       // Deleted only now, since setProfiles still had to read the sections.
       for (const VxArray<VxDbLoftProfileData*>* all : {&sections, &guides})
         for (VxDbLoftProfileData* const one : *all)
           delete one;
       return status;
     },
     160, [](VxDbObject& step) { return VxDbShLoft::cast(&step)->setEndContinuity(1); }},
    {"drawn in farther than it bends",
     [](VxDb3dSolid& solid) {
       VxDbSweepOptions options;
       options.setDraftAngle(std::atan(0.2));
       // The half axes are 20 and 5, so the tightest bend, at the ends of the long axis, has the
       // radius 25 / 20 = 1.25. The first taper draws the curve in by 4 * 0.2 = 0.8, which is
       // less. The changed one draws it in by 3, so the ends of the curve can no longer be plain
       // offsets.
       VxDbEllipse ellipse({0, 0, 0}, {0, 0, 1}, {20, 0, 0}, 0.25);
       return solid.createExtrudedSolid(&ellipse, {0, 0, 4}, options);
     },
     1122.063, [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setTaperAngle(std::atan(0.75)); }, 780.738,
     [](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setTaperAngle(1.4); }},
  };
  return all;
}

class ProfileSteps : public RecordedSolids
{
protected:
  // The object is closed when this returns, so callers can open the solid or its step again.
  // Recording is switched on before the creation, or there would be no step to change.
  VxDbObjectId make(const Shape& shape)
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(shape.create(*solid.object()), 0);
    return id;
  }
  // Opens the first step for writing, applies the change and returns its status. The step is
  // closed again at the end of the return statement, before any rebuild. A solid without steps
  // gives NoObject instead of reaching into an empty array.
  static Velt::ErrorStatus toStep(const VxDbObjectId& solid,
                                  const std::function<Velt::ErrorStatus(VxDbObject&)>& change)
  {
    const VxArray<VxDbObjectId> steps = stepsOf(solid);
    if (steps.isEmpty())
      return Velt::NoObject;
    return change(*VxDbObjectPointer<VxDbObject>(steps[0], VxDb::kForWrite).object());
  }
  // The status of the change, that of the rebuild and the new volume are checked separately, so a
  // failure shows which of them went wrong.
  static void expectChange(const VxDbObjectId& solid, const Shape& shape)
  {
    EXPECT_EQ(toStep(solid, shape.change), 0);
    EXPECT_EQ(rebuild(solid), 0);
    EXPECT_NEAR(volumeAt(solid), shape.changed, 0.002);
  }
  // Only x matters, because the tests move along x and mirror across a plane of constant x.
  static double middleOf(const VxDbObjectId& solid)
  {
    VxDbExtents extents;
    VxDbObjectPointer<VxDb3dSolid>(solid)->getGeomExtents(extents);
    return (extents.minPoint().x + extents.maxPoint().x) / 2;
  }
};

}   // namespace

TEST_F(ProfileSteps, AreBuiltAnewWhereTheSolidIs)
{
  for (const Shape& shape : shapes())
  {
    SCOPED_TRACE(shape.name);
    // Each copy is used for one purpose. The last stays unchanged in the drawing, so that it is
    // saved with its original step and changed only after reading.
    const VxDbObjectId solid = make(shape), moved = make(shape), mirrored = make(shape), filed = make(shape);
    EXPECT_EQ(stepsOf(solid).length(), 1);
    EXPECT_NEAR(volumeAt(solid), shape.volume, 0.001);
    // A refused change must also leave the step as it was. The rebuild would otherwise fail or
    // give another volume.
    EXPECT_NE(toStep(solid, shape.impossible), 0);
    EXPECT_EQ(rebuild(solid), 0);
    EXPECT_NEAR(volumeAt(solid), shape.volume, 0.001);
    // The change and the rebuild form one group, so a single undo takes both back. Rebuilding
    // after it shows that the step was restored and not only the body.
    vxdbBeginUndoGroup(drawing.get());
    expectChange(solid, shape);
    vxdbEndUndoGroup(drawing.get());
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(rebuild(solid), 0);
    EXPECT_NEAR(volumeAt(solid), shape.volume, 0.001);
    // Changed again, because this solid is the reference for the positions of the moved and
    // mirrored ones.
    expectChange(solid, shape);

    const auto transform = [](const VxDbObjectId& id, const VxGeMatrix3d& matrix) {
      EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(matrix), 0);
    };
    transform(moved, VxGeMatrix3d::translation({10, 0, 0}));
    expectChange(moved, shape);
    // New profiles bring their own place in the drawing, so the earlier move no longer counts for
    // them. Other changes keep it.
    EXPECT_NEAR(middleOf(moved), middleOf(solid) + (shape.setsProfiles ? 0 : 10), 1e-6);
    transform(mirrored, VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0, 0})));
    expectChange(mirrored, shape);
    // Mirroring at x = 20 takes x to 40 - x. The extruded solid, with its middle at 5, ends up at
    // 35. The shapes that get new profiles are centred on x = 0, so both sides are 0.
    EXPECT_NEAR(middleOf(mirrored), (shape.setsProfiles ? 0 : 40) - middleOf(solid), 1e-6);

    for (const bool isText : {false, true})
    {
      SCOPED_TRACE(isText ? "text" : "binary");
      const VxString path = file("drawing");
      ASSERT_EQ(isText ? drawing->saveDxf(path, 33) : drawing->saveDrawing(path, 33), 0);
      VxDbDatabase read(false);
      host().setWorkingDatabase(&read);
      ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), 0);
      expectChange(counterpart(read, filed), shape);
      // Set back before the database that was read goes out of scope at the end of this round.
      host().setWorkingDatabase(drawing.get());
    }
  }
}

// The entities that a step returns stay valid as long as they are not replaced themselves.
TEST_F(ProfileSteps, KeepTheirEntities)
{
  // Indices into the table of shapes.
  enum { Swept = 2, Revolved = 3, Lofted = 5 };
  const auto stepOf = [&](int shape) { return stepsOf(make(shapes()[size_t(shape)]))[0]; };

  const VxDbObjectPointer<VxDbShSweep> sweep(stepOf(Swept), VxDb::kForWrite);
  const VxDbEntity *const circle = sweep->sweepEntity(), *const path = sweep->pathEntity();
  VxDbSweepOptions options;
  sweep->getSweepOptions(options);
  options.setAlignAngle(0.3);
  // Changed options must not replace the profile, or pointers held by callers would dangle.
  EXPECT_EQ(sweep->setSweepOptions(options), 0);
  EXPECT_EQ(sweep->sweepEntity(), circle);
  // The step takes over the new circle. Only the profile is replaced, and the path must remain the
  // same object.
  EXPECT_EQ(sweep->setSweepEntity(new VxDbCircle({}, {0, 0, 1}, 2)), 0);
  EXPECT_EQ(sweep->pathEntity(), path);

  const VxDbObjectPointer<VxDbShRevolve> revolve(stepOf(Revolved), VxDb::kForWrite);
  const VxDbEntity* const outline = revolve->sweepEntity();
  EXPECT_EQ(revolve->setRevolveAngle(1), 0);
  EXPECT_EQ(revolve->sweepEntity(), outline);

  const VxDbObjectPointer<VxDbShLoft> loft(stepOf(Lofted), VxDb::kForWrite);
  const VxDbEntity* const section = loft->getCrossSection(0);
  EXPECT_EQ(loft->setLoftOptions(VxDbLoftOptions()), 0);
  EXPECT_EQ(loft->getCrossSection(0), section);
}

TEST_F(ProfileSteps, EdgesAndProfilesAreFoundAgain)
{
  const Shape& shape = shapes()[0];
  const VxDbObjectId id = make(shape);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The middle of the upright edge at the corner (10, 5).
    const VxGePoint3d upright(10, 5, 5);
    VxArray<double> radii, none;
    radii.append(1);
    EXPECT_EQ(solid->filletEdges(edgesAt(*solid.object(), &upright), radii, none, none), 0);
  }
  // Rounding with radius 1 removes 10 * (1 - pi / 4) = 2.146. At the doubled height it must remove
  // twice as much, so the blend has been applied to the whole new edge.
  EXPECT_NEAR(volumeAt(id), 497.854, 0.001);
  EXPECT_EQ(toStep(id, shape.change), 0);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_NEAR(volumeAt(id), 995.708, 0.001);
  VxArray<VxDbCurve*> curves;
  // The profile curves come from an extension object that is registered with the class of solids.
  auto* const profiles = static_cast<VxDb3dProfilePE*>(VxDb3dSolid::desc()->queryX(VxDb3dProfilePE::desc()));
  profiles->getProfileCurves(VxDbObjectPointer<VxDb3dSolid>(id).object(), VxDbSubentId(), curves);
  // The rectangle must come back as one polyline, not as four lines. The array holds bare
  // pointers, and the caller deletes the curve.
  ASSERT_EQ(curves.length(), 1);
  EXPECT_NE(VxDbPolyline::cast(curves[0]), nullptr);
  delete curves[0];
}

// The rounded edge belongs to the vertex (5, 2) of the profile. Each new profile has this vertex among others, and the fillet must
// stay there.
TEST_F(ProfileSteps, EdgesStayWithTheirCorners)
{
  const auto outline = [](std::initializer_list<VxGePoint2d> corners) {
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint2d& corner : corners)
      line->addVertexAt(static_cast<int>(line->numVerts()), corner);
    line->setClosed(true);
    return line;
  };
  const auto first = [&] { return outline({{3, 0}, {5, 0}, {5, 2}, {3, 2}}); };
  // Copies the profile and raises it by 6, so that both ends of a loft have matching vertices.
  const auto top = [&](const VxDbEntity& profile) {
    auto* const copy = VxDbEntity::cast(profile.clone());
    copy->transformBy(VxGeMatrix3d::translation({0, 0, 6}));
    return std::unique_ptr<VxDbEntity>(copy);
  };
  struct Way
  {
    const char* name;
    std::function<Velt::ErrorStatus(VxDb3dSolid&)> create;
    std::function<Velt::ErrorStatus(VxDbObject&, VxDbEntity*)> change;
    VxGePoint3d middle;   // midpoint of the edge at this vertex
  };
  // The same outline is swept, revolved and lofted. A half turn about y takes the vertex (5, 2)
  // along an arc whose midpoint is (0, 2, -5). In the two upright solids the edge's midpoint is at
  // half the height of 6.
  const Way ways[] = {
    {"swept",
     [&](VxDb3dSolid& solid) {
       VxDbSweepOptions options;
       VxDbLine path({3, 0, 0}, {3, 0, 6});
       return solid.createSweptSolid(first().get(), &path, options);
     },
     [](VxDbObject& step, VxDbEntity* profile) { return VxDbShSweep::cast(&step)->setSweepEntity(profile); },
     {5, 2, 3}},
    {"revolved",
     [&](VxDb3dSolid& solid) {
       VxDbRevolveOptions options;
       return solid.createRevolvedSolid(first().get(), {0, 0, 0}, {0, 1, 0}, M_PI, 0, options);
     },
     [](VxDbObject& step, VxDbEntity* profile) { return VxDbShRevolve::cast(&step)->setSweepEntity(profile); },
     {0, 2, -5}},
    {"lofted",
     [&](VxDb3dSolid& solid) { return loft(solid, first().get(), top(*first()).get()); },
     [&](VxDbObject& step, VxDbEntity* profile) {
       // The sweep and the revolution keep the entity they are given, but a loft only borrows its
       // sections, so the profile needs an owner here.
       const std::unique_ptr<VxDbEntity> low(profile);
       return loftAgain(step, low.get(), top(*low).get());
     },
     {5, 2, 3}},
  };
  for (const Way& way : ways)
  {
    SCOPED_TRACE(way.name);
    const VxDbObjectId id = make({way.name, way.create});
    // Once an edge has been rounded, no edge is left at its former midpoint. Finding one therefore
    // means that the blend is gone or has moved elsewhere.
    const auto isSharp = [&](const VxGePoint3d& middle) {
      return edgesAt(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object(), &middle).count() > 0;
    };
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      VxArray<double> radii, none;
      radii.append(0.2);
      ASSERT_EQ(solid->filletEdges(edgesAt(*solid.object(), &way.middle), radii, none, none), 0);
    }
    EXPECT_FALSE(isSharp(way.middle));
    const double rounded = volumeAt(id);
    // The first outline begins at a new vertex and has five of them. The second is the original
    // rectangle drawn in the opposite direction, where the vertex has index 1 instead of 2.
    // Neither its index nor the direction can be used to recognise it.
    for (const auto& next :
         {outline({{4, -1}, {5, 0}, {5, 2}, {3, 2}, {3, 0}}), outline({{3, 2}, {5, 2}, {5, 0}, {3, 0}})})
    {
      // The change takes ownership of the profile, so it gets a clone.
      EXPECT_EQ(toStep(id, [&](VxDbObject& step) { return way.change(step, VxDbEntity::cast(next->clone())); }), 0);
      EXPECT_EQ(rebuild(id), 0);
      EXPECT_FALSE(isSharp(way.middle));
    }
    // The last outline encloses the original rectangle again, so the volume must be what it was
    // after the first rounding.
    EXPECT_NEAR(volumeAt(id), rounded, 1e-6);
  }
}

// With another vertex in the path its segments have other indices, but most of them are still there. The fillets on their edges
// must stay.
TEST_F(ProfileSteps, BlendsStayWhenThePathIsDrawnAnew)
{
  const auto pathThrough = [](const VxGePoint3dArray& corners) {
    return std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, corners, false);
  };
  // The profile is 2 x 2 and centred on the path, which rises to z = 20 and then runs along x. The
  // second arm therefore spans y = 0 to 2 and z = 19 to 21.
  const VxDbObjectId id =
    make({"swept", [&](VxDb3dSolid& solid) {
            VxDbSweepOptions options;
            return solid.createSweptSolid(rectangle(-1, 1, 2).get(),
                                          pathThrough(pointsOf({{0, 1, 0}, {0, 1, 20}, {20, 1, 20}})).get(), options);
          }});
  // Points on the edge along the second segment, and on the edge across the corner of the path.
  const VxGePoint3d along(10, 0, 21), bend(-1, 1, 21);
  const auto isSharp = [&](const VxGePoint3d& point) {
    return !edgeThrough(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object(), point).isNull();
  };
  for (const VxGePoint3d& point : {along, bend})
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    SubentIds edge;
    // Looked up in each round, because the first blend has already changed the body.
    edge.add(edgeThrough(*solid.object(), point));
    VxArray<double> radii, none;
    radii.append(0.2);
    ASSERT_EQ(solid->filletEdges(edge, radii, none, none), 0);
  }
  const double rounded = volumeAt(id);
  // The first path makes a detour to y = 4 on its way up, so the last segment moves from index 1
  // to index 4. The second path is the original one, which makes the volumes comparable at the
  // end.
  for (const VxGePoint3dArray& next : {pointsOf({{0, 1, 0}, {0, 1, 4}, {0, 4, 8}, {0, 1, 12}, {0, 1, 20}, {20, 1, 20}}),
                                       pointsOf({{0, 1, 0}, {0, 1, 20}, {20, 1, 20}})})
  {
    EXPECT_EQ(
      toStep(id,
             [&](VxDbObject& step) { return VxDbShSweep::cast(&step)->setPathEntity(pathThrough(next).release()); }),
      0);
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_FALSE(isSharp(along));
    EXPECT_FALSE(isSharp(bend));
    // The edge on the other side of the same arm was never rounded. If it is no longer sharp, a
    // blend has moved to the wrong edge.
    EXPECT_TRUE(isSharp({10, 2, 21})) << next.length() << " " << volumeAt(id) << " " << rounded;
  }
  EXPECT_NEAR(volumeAt(id), rounded, 1e-6);
}

// A path of joined lines and arcs makes a face for each of them. If they replace a single face, all of them must get its colour.
TEST_F(ProfileSteps, ColoursGoOnAlongARoute)
{
  const auto route = [](double length) {
    // Ten knots for seven control points of degree 2. The doubled inner knots split the curve into
    // three pieces that meet at control points: a line, an arc and a line.
    const double knots[] = {0, 0, 0, 1, 1, 2, 2, 3, 3, 3};
    VxArray<double> weights;
    // The weight of the middle control point makes the second piece an exact quarter circle, with
    // radius 5, and not a parabola.
    for (const double weight : {1.0, 1.0, 1.0, std::sqrt(0.5), 1.0, 1.0, 1.0})
      weights.append(weight);
    const double top = length + 5;
    return new VxDbSpline(
      2, true, false, false,
      pointsOf({{0, 0, 0}, {0, 0, length / 2}, {0, 0, length}, {0, 0, top}, {5, 0, top}, {10, 0, top}, {15, 0, top}}),
      VxGeKnotVector(10, knots), weights);
  };
  const VxDbObjectId id = make({"swept", [](VxDb3dSolid& solid) {
                                  VxDbSweepOptions options;
                                  VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
                                  // A curve through three points without inner corners gives one
                                  // wall, which the new route will replace with three.
                                  VxDbSpline arch(pointsOf({{0, 0, 0}, {2, 0, 10}, {15, 0, 15}}), {0, 0, 1}, {1, 0, 0});
                                  return solid.createSweptSolid(&circle, &arch, options);
                                }});
  // Calls the function for each face that is not flat and returns their number. The ids are
  // collected first and the body is unlocked before the calls, since these may change the solid.
  const auto walls = [&](const std::function<void(VxDb3dSolid&, const VxDbSubentId&)>& each) {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    std::vector<VxDbSubentId> parts;
    for (const VxModeler::Topo::VxKelFace& face : VxModeler::Topo::VxKelBody(solid->getLockedKELBody()).getFaces())
      if (!face.isPlanar())
        parts.push_back(solid->internalSubentId(face.entity()));
    solid->unlockKELBody();
    for (const VxDbSubentId& part : parts)
      each(*solid.object(), part);
    return parts.size();
  };
  ASSERT_EQ(walls([](VxDb3dSolid& solid, const VxDbSubentId& wall) {
              EXPECT_EQ(solid.setSubentColor(wall, VxCmColor::fromIndex(1)), 0);
            }),
            1u);
  // The first length replaces one wall by three. The second replaces three by three and must keep
  // the colour as well.
  for (const double length : {10.0, 20.0})
  {
    EXPECT_EQ(toStep(id, [&](VxDbObject& step) { return VxDbShSweep::cast(&step)->setPathEntity(route(length)); }), 0);
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_EQ(walls([](VxDb3dSolid& solid, const VxDbSubentId& wall) {
                VxCmColor color;
                EXPECT_EQ(solid.getSubentColor(wall, color), 0);
                EXPECT_EQ(color.colorIndex(), 1);
              }),
              3u);
  }
}

// A new profile takes effect at the next evaluation. If it cannot be revolved, the listener is notified that the profile was
// refused.
TEST_F(ProfileSteps, ProfileOfItsOwn)
{
  const Shape& revolved = shapes()[3];
  const VxDbObjectId id = make(revolved);
  const auto use = [&](double left, double right) {
    return toStep(id, [=](VxDbObject& step) {
      return VxDbShRevolve::cast(&step)->setSweepEntity(rectangle(left, right, 1).release());
    });
  };
  EXPECT_EQ(use(3, 7), 0);
  EXPECT_EQ(rebuild(id), 0);
  // The ring now lies between the radii 3 and 7: pi * (49 - 9) = 40 * pi.
  EXPECT_NEAR(volumeAt(id), 40 * M_PI, 1e-3);
  // This profile crosses the axis, yet setting it succeeds. The error appears only when the step
  // is evaluated.
  EXPECT_EQ(use(-1, 2), 0);
  EvaluationLog log;
  EXPECT_EQ(rebuild(id, &log), Velt::NoFinalBody);
  EXPECT_EQ(log.calls, "started node:20075 node:3 failed all:0 ");
  // A failed evaluation leaves the solid with its last good body.
  EXPECT_NEAR(volumeAt(id), 40 * M_PI, 1e-3);
}

// The path has a corner. The faces on its two sides do not continue each other, even if they are round, so a colour must end at the
// corner.
TEST_F(ProfileSteps, ColoursEndAtTheCornerOfARoute)
{
  const double knots[] = {0, 0, 0, 1, 1, 2, 2, 3, 3, 3};
  VxArray<double> weights;
  for (const double weight : {1.0, 1.0, 1.0, std::sqrt(0.5), 1.0, 1.0, 1.0})
    weights.append(weight);
  const VxDbObjectId id =
    make({"swept", [&](VxDb3dSolid& solid) {
            VxDbSweepOptions options;
            VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
            // The path goes up to z = 10, turns in an arc of radius 10 until it runs along x, and
            // then goes on along y without a transition. The corner is at (10, 0, 20).
            VxDbSpline route(
              2, true, false, false,
              pointsOf({{0, 0, 0}, {0, 0, 5}, {0, 0, 10}, {0, 0, 20}, {10, 0, 20}, {10, 5, 20}, {10, 10, 20}}),
              VxGeKnotVector(10, knots), weights);
            return solid.createSweptSolid(&circle, &route, options);
          }});
  // The body is unlocked before the id is returned, so the caller can go on to paint the solid. A
  // place on no face gives a default id.
  const auto wallAt = [](VxDb3dSolid& solid, const VxGePoint3d& place) {
    VxDbSubentId wall;
    for (const auto& face : VxModeler::Topo::VxKelBody(solid.getLockedKELBody()).getFaces())
      if (face.contains(place))
        wall = solid.internalSubentId(face.entity());
    solid.unlockKELBody();
    return wall;
  };
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The point lies on the last arm, beyond the corner: its axis is at z = 20 and the tube's
    // radius is 1.
    EXPECT_EQ(solid->setSubentColor(wallAt(*solid.object(), {10, 5, 21}), VxCmColor::fromIndex(1)), 0);
  }
  EXPECT_EQ(toStep(id,
                   [](VxDbObject& step) {
                     // The new path covers only the first line of the old one, which was on the
                     // unpainted side of the corner.
                     return VxDbShSweep::cast(&step)->setPathEntity(new VxDbLine({0, 0, 0}, {0, 0, 10}));
                   }),
            0);
  EXPECT_EQ(rebuild(id), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  VxCmColor color;
  solid->getSubentColor(wallAt(*solid.object(), {0, 1, 5}), color);
  EXPECT_NE(color.colorIndex(), 1);
}

// A step without a profile keeps the curves of its latest body in its extended data. Files may hold invalid coordinates there.
TEST_F(ProfileSteps, KeptLinesMayBeNowhere)
{
  // A null profile takes the entity away from the step, and a real one passes into its ownership.
  const auto use = [](const VxDbObjectId& id, VxDbEntity* profile) {
    return toStep(id, [=](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setSweepEntity(profile); });
  };
  // One value is not a number at all, the other is finite but far out of any usable range. A check
  // for only one of them would let the other through.
  for (const double place : {std::nan(""), 1e200})
  {
    const VxDbObjectId id = make(shapes()[0]);
    EXPECT_EQ(use(id, nullptr), 0);
    const auto move = [=](VxDbObject& step) {
      // The owner frees the whole chain, so the entries are changed in place and handed back
      // before it ends.
      const VxResbufOwner data(step.xData(L"VELT"));
      for (resbuf* item = data.get(); item; item = item->next)
        if (item->get<double>())
          item->value = place;
      return step.setXData(data.get());
    };
    EXPECT_EQ(toStep(id, move), 0);
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, file("nowhere"), false, read), 0);
    host().setWorkingDatabase(&read);
    const VxDbObjectId there = counterpart(read, id);
    // The new profile must be accepted despite the coordinates that were kept: 12 * 5 * 10 = 600.
    EXPECT_EQ(use(there, rectangle(0, 12, 5).release()), 0);
    EXPECT_EQ(rebuild(there), 0);
    EXPECT_NEAR(volumeAt(there), 600, 1e-6);
    host().setWorkingDatabase(drawing.get());
  }
}

// The curve of one of two holes has invalid coordinates. The other hole must still be recognised.
TEST_F(ProfileSteps, KeptLinesBesideOneThatIsNowhere)
{
  const auto plate = [] {
    const auto outline = rectangle(0, 30, 10);
    VxDbCircle first({5, 5, 0}, {0, 0, 1}, 1), second({15, 5, 0}, {0, 0, 1}, 1);
    std::unique_ptr<VxDbRegion> region;
    // The outline must come first. It becomes the region from which the two circles are then
    // subtracted.
    for (VxDbEntity* const line :
         {static_cast<VxDbEntity*>(outline.get()), static_cast<VxDbEntity*>(&first), static_cast<VxDbEntity*>(&second)})
    {
      VxArray<VxDbRegion*> made;
      EXPECT_EQ(VxDbRegion::createFromCurves(listOf({line}), made), 0);
      // The region made from the curve belongs to the caller. It is either moved into the result
      // or deleted after the subtraction.
      std::unique_ptr<VxDbRegion> one(made[0]);
      if (region)
        EXPECT_EQ(region->booleanOper(VxDb::kBoolSubtract, one.get()), 0);
      else
        region = std::move(one);
    }
    return region;
  };
  const VxDbObjectId id = make({"plate", [&](VxDb3dSolid& solid) {
                                  VxDbSweepOptions options;
                                  return solid.createExtrudedSolid(plate().get(), {0, 0, 10}, options);
                                }});
  const auto wallAt = [](VxDb3dSolid& solid, double x) {
    VxDbSubentId wall;
    for (const auto& face : VxModeler::Topo::VxKelBody(solid.getLockedKELBody()).getFaces())
      if (face.contains({x, 5, 5}))
        wall = solid.internalSubentId(face.entity());
    solid.unlockKELBody();
    return wall;
  };
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // The second hole is centred at x = 15 with radius 1, so x = 16 is on its wall.
    EXPECT_EQ(solid->setSubentColor(wallAt(*solid.object(), 16), VxCmColor::fromIndex(5)), 0);
  }
  const auto use = [](const VxDbObjectId& id, VxDbEntity* profile) {
    return toStep(id, [=](VxDbObject& step) { return VxDbShExtrusion::cast(&step)->setSweepEntity(profile); });
  };
  EXPECT_EQ(use(id, nullptr), 0);
  EXPECT_EQ(toStep(id,
                   [](VxDbObject& step) {
                     const VxResbufOwner data(step.xData(L"VELT"));
                     std::vector<resbuf*> numbers;
                     for (resbuf* item = data.get(); item; item = item->next)
                       if (item->get<double>())
                         numbers.push_back(item);
                     // The numbers are taken in threes, and a triple whose first number lies
                     // between 3.9 and 6.1 is spoilt. This covers the first hole, which reaches
                     // from x = 4 to 6, but not the second with 14 to 16. The condition skips an
                     // incomplete triple at the end.
                     for (size_t i = 0; i + 2 < numbers.size(); i += 3)
                       if (std::abs(*numbers[i]->get<double>() - 5) < 1.1)
                         numbers[i]->value = std::nan("");
                     return step.setXData(data.get());
                   }),
            0);
  VxDbDatabase read(false);
  ASSERT_EQ(throughFile(*drawing, file("nowhere"), false, read), 0);
  host().setWorkingDatabase(&read);
  const VxDbObjectId there = counterpart(read, id);
  // The same plate is set again, so the painted wall exists once more and must be matched by the
  // curve that is still valid.
  EXPECT_EQ(use(there, plate().release()), 0);
  EXPECT_EQ(rebuild(there), 0);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(there);
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(wallAt(*solid.object(), 16), color), 0);
    EXPECT_EQ(color.colorIndex(), 5);
  }
  host().setWorkingDatabase(drawing.get());
}

// A loft that starts tangent to the side of another solid cannot be rebuilt by a step, so it gets no history. Its shape must not
// depend on that.
TEST_F(ProfileSteps, SmoothLoftsFromEdges)
{
  const VxDbObjectId cylinder = post(*drawing, new VxDb3dSolid);
  // The cylinder is 4 high and centred, so its upper rim, with radius 2, is at z = 2.
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(cylinder, VxDb::kForWrite)->createFrustum(4, 2, 2, 2), 0);
  const VxDbCircle high({0, 0, 8}, VxGeVector3d::kZAxis, 4);
  double volumes[2][2] = {};
  // Shape and recording vary independently, so each shape is made once with and once without a
  // request for history.
  for (const bool isSmooth : {false, true})
    for (const bool records : {false, true})
    {
      VxDbLoftProfile rim(pathRef(edgeAt<VxDb3dSolid>(cylinder, {-2, 0, 2}))), end(&high);
      // The flag becomes the continuity: 0 starts the loft at any angle, 1 makes it tangent to the
      // cylinder.
      rim.setContinuity(isSmooth);
      VxArray<VxDbLoftProfile*> sections, guides;
      sections.append(&rim);
      sections.append(&end);
      VxDbLoftOptions options;
      const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
      {
        const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
        EXPECT_EQ(solid->setRecordHistory(records), 0);
        EXPECT_EQ(solid->createLoftedSolid(sections, guides, nullptr, options), 0);
      }
      // Only the loft that is both recorded and not smooth gets a step. Asking for history on the
      // smooth one is not an error.
      EXPECT_EQ(stepsOf(id).length(), records && !isSmooth ? 1 : 0);
      volumes[isSmooth][records] = volumeAt(id);
    }
  // A frustum between the radii 2 and 4 over the height of 6: pi * 6 / 3 * (4 + 8 + 16) = 56 * pi.
  EXPECT_NEAR(volumes[false][false], 56 * M_PI, 1e-2);
  // The tangent loft first goes straight up before it widens, so it must be clearly smaller. This
  // shows that the continuity has taken effect.
  EXPECT_LT(volumes[true][false], 0.9 * volumes[false][false]);
  for (const auto& [direct, recorded] : volumes)
    EXPECT_NEAR(direct, recorded, 1e-6);
}

// The check for self-intersections can be switched off when a sweep is created. This is not saved, but the sweep must still be
// rebuilt after reading.
TEST_F(ProfileSteps, SweepsThroughThemselves)
{
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    VxDbCircle circle({0, 0, 0}, VxGeVector3d::kXAxis, 1);
    VxDbPolyline bend;
    int index = 0;
    // The two long arms are 1.5 apart, but the tube is 2 thick, so they overlap.
    for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), {10, 0}, {10, 1.5}, {0, 1.5}})
      bend.addVertexAt(index++, corner);
    VxDbSweepOptions options;
    EXPECT_EQ(solid->createSweptSolid(&circle, &bend, options), Velt::KernelFailure);
    options.setCheckIntersections(false);
    // The same solid is used again, so the failed attempt must not have spoilt it for this one.
    EXPECT_EQ(solid->createSweptSolid(&circle, &bend, options), 0);
  }
  const VxString path = file("drawing");
  ASSERT_EQ(drawing->saveDrawing(path), 0);
  VxDbDatabase read(false);
  host().setWorkingDatabase(&read);
  ASSERT_EQ(read.readDrawing(path), 0);
  // The step must not run into the check that rejected the first attempt, although the file does
  // not say that it was off.
  EXPECT_EQ(rebuild(counterpart(read, id)), 0);
  host().setWorkingDatabase(drawing.get());
}

TEST_F(ProfileSteps, Refusals)
{
  const VxDbObjectId id = make(shapes()[0]);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // Three corners have z = 0 and the last has z = 4, so no plane holds all four.
    VxDb3dPolyline bent(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {3, 0, 0}, {3, 4, 0}, {0, 4, 4}}), true);
    VxDbCircle only({}, {0, 0, 1}, 2);
    VxArray<VxDbEntity*> one, none;
    one.append(&only);
    VxDbSweepOptions sweep;
    VxDbLoftOptions loft;
    EXPECT_EQ(solid->createExtrudedSolid(&bent, {0, 0, 5}, sweep), Velt::NotPlanar);
    EXPECT_EQ(solid->createLoftedSolid(one, none, nullptr, loft), Velt::InvalidInput);

    // Creating a solid stores the position of the profile in the options. So an unsuitable profile that is passed with them later
    // is recognised only when it is extruded.
    VxDb3dSolid other;
    VxDbArc open({}, {0, 0, 1}, 2, 0, 1);
    EXPECT_EQ(other.setRecordHistory(true), 0);
    // This makes the options remember the plane of a suitable circle before they are passed with
    // an open arc.
    EXPECT_EQ(other.createExtrudedSolid(&only, {0, 0, 5}, sweep), 0);
    EXPECT_EQ(solid->createExtrudedSolid(&open, {0, 0, 5}, sweep), Velt::InvalidInput);
    // None of the refused calls may switch recording off or damage the existing step. The change
    // of height below would then fail.
    EXPECT_TRUE(solid->recordHistory());
  }
  EXPECT_EQ(toStep(id, shapes()[0].change), 0);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_NEAR(volumeAt(id), 1000, 1e-6);
}

TEST_F(ProfileSteps, OfThicknessAndInPlaceOfOthers)
{
  const VxDbObjectId coin = post(*drawing, new VxDb3dSolid), spire = box(1, 2, 3);
  {
    VxDbCircle disk({}, {0, 0, 1}, 2);
    // A circle with a thickness is the same as an extrusion of that height, and it must be
    // recorded as one.
    EXPECT_EQ(disk.setThickness(5), 0);
    VxDbObjectPointer<VxDb3dSolid> solid(coin, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(solid->createFrom(&disk), 0);
  }
  ASSERT_EQ(stepsOf(coin).length(), 1);
  EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(coin)[0], VxDb::kForWrite)->setHeight(10), 0);
  EXPECT_EQ(rebuild(coin), 0);
  // The new height of 10 replaces the thickness: 4 * pi * 10.
  EXPECT_NEAR(volumeAt(coin), 40 * pi, 1e-6);

  // The solid already has a history from its creation as a box.
  EXPECT_EQ(
    loft(*VxDbObjectPointer<VxDb3dSolid>(spire, VxDb::kForWrite).object(), square(10, 0).get(), square(4, 6).get()), 0);
  ASSERT_EQ(stepsOf(spire).length(), 1) << "a loft replaces what the history has made before";
  EXPECT_TRUE(VxDbObjectPointer<VxDbShLoft>(stepsOf(spire)[0]));
  EXPECT_NEAR(volumeAt(spire), 312, 1e-6);
}

// An open profile is closed to the axis. The step remembers that.
TEST_F(ProfileSteps, OpenProfilesAreClosed)
{
  const Shape cap = {"cap", [](VxDb3dSolid& solid) {
                       // The missing side runs along the axis from (0, 1) back to (0, 0). Closed
                       // there, the profile gives a cylinder with radius 5 and height 1.
                       VxDb3dPolyline open(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {5, 0, 0}, {5, 1, 0}, {0, 1, 0}}));
                       VxDbRevolveOptions options;
                       return solid.createRevolvedSolid(&open, {0, 0, 0}, {0, 1, 0}, 2 * M_PI, 0, options);
                     }};
  const VxDbObjectId id = make(cap);
  EXPECT_NEAR(volumeAt(id), 25 * M_PI, 1e-3);
  VxDbRevolveOptions options;
  EXPECT_EQ(toStep(id, [&](VxDbObject& step) { return VxDbShRevolve::cast(&step)->getRevolveOptions(options); }), 0);
  // The options passed at the creation did not ask for this, so the value was set while the solid
  // was made.
  EXPECT_TRUE(options.closeToAxis());
}

// If the user has asked for it, repairing an early drawing removes the histories of extruded solids.
TEST_F(ProfileSteps, OldOnesAreGivenUpOnRequest)
{
  const VxDbObjectId extruded = make(shapes()[0]), cube = box(10, 10, 10);
  const VxString path = file("old.dwg");
  ASSERT_EQ(drawing->saveDrawing(path), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), 0);
  // Makes the drawing pass for an early one, which the audit requires before it gives up a
  // history.
  read.fileVersions() = {31, 50, 0};
  VxRxVariable* const wanted = VxRxVariablesDictionary::get()->getVariable(L"RECOVERSOLIDSWEEPS");
  // Audits one solid with fixing switched on and returns the number of fixes, so 0 means that its
  // history was left alone.
  const auto audit = [&](const VxDbObjectId& id) {
    VxDbAuditInfo info(true);
    info.setPass(2);
    VxDbObjectPointer<VxDb3dSolid>(counterpart(read, id), VxDb::kForWrite)->imp()->audit(&info);
    return info.numFixes();
  };
  hostServicesGlobals()->recovering = true;
  // Recovery alone is not enough: without the user's setting nothing is removed.
  EXPECT_EQ(audit(extruded), 0);
  VxRxVariablesDictionary::setInt16(wanted, 1);
  // The setting concerns solids made from profiles, so the box keeps its step.
  EXPECT_EQ(audit(cube), 0);
  EXPECT_EQ(audit(extruded), 1);
  // The variable and the flag are global and must be set back, or they would affect the tests that
  // run later.
  VxRxVariablesDictionary::setInt16(wanted, 0);
  hostServicesGlobals()->recovering = false;
  // Only the history is lost. The solid keeps its body and with it the volume.
  EXPECT_NEAR(volumeAt(counterpart(read, extruded)), 500, 1e-3);
  EXPECT_TRUE(historyOf(counterpart(read, extruded)).isNull());
  EXPECT_EQ(stepsOf(counterpart(read, cube)).length(), 1);
}
