// Tests of the members of surfaces that follow their inputs. Each change is a command of its own.
#include "../assoc/followedCurves.h"

#include "assoc/actions/dbAssocTrimSurfaceActionBody.h"
#include "members.h"
#include "properties/valueTypes.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using Element = VxDbSurfaceTrimEdgeElement;

// Makes surfaces whose inputs and actions the tests then change, and reaches their members by
// name, as a property list would. Reading opens the surface only for one statement, while change
// goes through edit, so that the surface is rebuilt before the next check. Tests compare areas
// because these show whether the action really ran again, not only whether a value was stored.
class AssociativeSurfaceMembers : public FollowedCurves
{
protected:
  VxDbObjectId add(SurfacePtr surface) { return post(drawing, surface.release()); }
  // The lambda receives the id of the surface to fill and passes the id of the new action back
  // through its second argument.
  VxDbObjectId offset(const VxDbObjectId& input, double distance)
  {
    return make([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return Factory::createOffsetSurfaceAction(id, input, distance, action, true);
    });
  }
  VxDbObjectId addCircle(double radius)
  {
    return post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, radius));
  }
  template<class T>
  static T valueOf(const VxDbObjectId& id, const wchar_t* name)
  {
    return get<T>(*VxDbObjectPointer<VxDbSurface>(id).object(), name);
  }
  // Drops the value and returns only the status, for members that are expected to refuse.
  static int read(const VxDbObjectId& id, const wchar_t* name)
  {
    VxRxValue value;
    return get(*VxDbObjectPointer<VxDbSurface>(id).object(), name, value);
  }
  // The expected status is checked within the edit, so refused values take the same path as
  // accepted ones.
  void change(const VxDbObjectId& id, const wchar_t* name, const VxRxValue& value, Velt::ErrorStatus status = Velt::Ok)
  {
    edit<VxDbSurface>(id, [&](VxDbSurface& surface) { EXPECT_EQ(set(surface, name, value), status); });
  }
  // The surface must have this member. If it were not an indexed one, the cast to a reference
  // would throw std::bad_cast.
  static const VxRxIndexedProperty& trimsOf(const VxDbSurface& surface)
  {
    return dynamic_cast<const VxRxIndexedProperty&>(
      *VxRxMemberQueryEngine::theEngine()->find(&surface, L"TrimmingEdgesElements", nullptr));
  }
};

}   // namespace

TEST_F(AssociativeSurfaceMembers, ValuesOfTheActionRebuildTheSurface)
{
  const VxDbObjectId input = add(tube()), surface = offset(input, 1);
  // The areas fit a tube of radius 2 and height 5: an offset of 1 gives 2 * pi * 3 * 5 = 30 * pi,
  // and an offset of 2 gives 40 * pi.
  EXPECT_NEAR(areaAt(surface), 30 * pi, 1e-3);
  EXPECT_EQ(valueOf<double>(surface, L"OffsetDistance"), 1);
  EXPECT_EQ(valueOf<int>(surface, L"CreationActionBodyType"), 1);
  EXPECT_EQ(valueOf<VxString>(surface, L"SurfaceTypeName"), L"Offset");
  EXPECT_EQ(valueOf<VxString>(surface, L"ClassName"), L"Surface (VxDbAssocOffsetSurfaceActionBody)");
  EXPECT_EQ(valueOf<VxString>(surface, L"LocalizedName"), L"Offset Surface");
  change(surface, L"OffsetDistance", 2.0);
  EXPECT_NEAR(areaAt(surface), 40 * pi, 1e-3);
  // The integer 1 is not converted to the double that the member holds.
  change(surface, L"OffsetDistance", 1, Velt::InvalidInput);
  // One undo leads from distance 2 back to distance 1, so the refused change in between has left
  // no step of its own.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 30 * pi, 1e-3);

  // The floor lies in the plane z = 0 and the wall in x = 0. They meet along the y axis over a
  // length of 10, where the fillet is made.
  const VxDbObjectId floor = add(square()), wall = add(surfaceAround({{0, 0, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}}));
  const VxDbObjectId fillet = make([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Factory::createFilletSurfaceAction(id, floor, {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimNone, {}, action,
                                              true);
  });
  // A quarter of a circle of radius 2 has the length pi; along 10 units that is 10 * pi. Radius 1
  // gives half of it.
  EXPECT_NEAR(areaAt(fillet), 10 * pi, 1e-3);
  change(fillet, L"FilletRadius", 1.0);
  EXPECT_NEAR(areaAt(fillet), 5 * pi, 1e-3);

  // Extends one edge of length 10 by 3. The result is a new surface that holds only the added
  // strip, so its area is 30 and not 130.
  const VxDbObjectId edge = add(square()), extension = make([&](const VxDbObjectId&id, VxDbObjectId&action) {
                                             return Factory::createExtendSurfaceAction(
                                               id, pathOf(edge, VxDbSubentId(VxDb::kEdgeSubentType, 1)).edgeRefs(), 3,
                                               VxDbSurface::kNewSurface, action, true);
                                           });
  EXPECT_NEAR(areaAt(extension), 30, 1e-6);
  EXPECT_EQ(valueOf<double>(extension, L"ExtensionDistance"), 3);
  change(extension, L"ExtensionDistance", 5.0);
  EXPECT_NEAR(areaAt(extension), 50, 1e-6);

  // A member of fillets cannot be read from other surfaces.
  const VxDbObjectPointer<VxDbSurface> round(fillet), parallel(surface), plain(input);
  // The property is found through the fillet and then used on the others. The offset surface has
  // an action of another class, and the plain one has no action, hence the two different errors.
  // Looked up on the plain surface, the property is not found at all.
  const VxRxProperty* const radius = property(round.object(), L"FilletRadius");
  ASSERT_TRUE(radius);
  VxRxValue value;
  EXPECT_EQ(radius->getValue(parallel.object(), value), Velt::WrongClass);
  EXPECT_EQ(radius->getValue(plain.object(), value), Velt::NullId);
  EXPECT_EQ(property(plain.object(), L"FilletRadius"), nullptr);

  // A copy can read the values of the action, but not set them: that would change the original surface.
  const std::unique_ptr<VxRxObject> copy(round->clone());
  EXPECT_EQ(get<double>(*copy, L"FilletRadius"), 1);
  EXPECT_EQ(set(*copy, L"FilletRadius", 2.0), Velt::NullId);
  // The refused change has not reached the original through the copy.
  EXPECT_EQ(valueOf<double>(fillet, L"FilletRadius"), 1);
  EXPECT_EQ(set(*copy, L"ShowAssociativity", false), Velt::NullId);
  EXPECT_TRUE(valueOf<bool>(fillet, L"ShowAssociativity"));
}

// The new vector is 8 long, so the line of 10 gives 80. Stretching the line to 12 rebuilds the
// surface, and only an action that has kept the vector gives 96.
TEST_F(AssociativeSurfaceMembers, ExtrusionsKeepTheirNewVector)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), surface = extrude(line);
  change(surface, L"SweepVec", VxGeVector3d(0, 8, 0));
  EXPECT_NEAR(areaAt(surface), 80, 1e-6);
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
}

TEST_F(AssociativeSurfaceMembers, PatchesShowHowTheyLeaveTheirBorder)
{
  const VxDbObjectId circle = addCircle(2);
  const VxDbObjectId surface = make([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Factory::createPatchSurfaceAction(id, pathOf(circle).edgeRefs(), VxArray<VxDbEdgeRef>(),
                                             VxArray<VxDbVertexRef>(), 0, 0, action, true);
  });
  // Two commands in a row: the bulge must not reset the continuity that was set before it, so both
  // are read afterwards.
  change(surface, L"PatchContinuity", kTangentG1);
  change(surface, L"PatchBulge", 0.25);
  EXPECT_EQ(valueOf<ContinuityEnum>(surface, L"PatchContinuity"), kTangentG1);
  EXPECT_EQ(valueOf<double>(surface, L"PatchBulge"), 0.25);
}

TEST_F(AssociativeSurfaceMembers, AssociativityCanBeShownAndEnded)
{
  const VxDbObjectId input = add(square()), surface = offset(input, 1);
  EXPECT_EQ(valueOf<MaintainAssociativityTypeEnum>(surface, L"MaintainAssociativity"), kMaintainAssocYes);
  EXPECT_TRUE(valueOf<bool>(surface, L"ShowAssociativity"));
  change(surface, L"ShowAssociativity", false);
  EXPECT_FALSE(valueOf<bool>(surface, L"ShowAssociativity"));
  // Sets the status directly on the action that owns the surface's action body, not through a
  // member of the surface.
  const auto setStatus = [&](VxDbAssocStatus status) {
    VxDbObjectPointer<VxDbAssocAction>(makerOf(surface).ownerId(), VxDb::kForWrite)->setStatus(status);
  };
  // While the action is suppressed, its members cannot be read, and the name falls back to the one
  // of a surface without an action.
  setStatus(VxDbAssocStatus::suppressed);
  EXPECT_EQ(read(surface, L"ShowAssociativity"), 2);
  EXPECT_EQ(valueOf<VxString>(surface, L"LocalizedName"), L"Surface") << "it shows no distance either";
  // The steps below need an action that follows its input again.
  setStatus(VxDbAssocStatus::upToDate);

  // Doubles the size of the input, which makes its area four times as large: 100 becomes 400.
  const auto growInput = [&] {
    edit<VxDbSurface>(input, [](VxDbSurface& input) { input.transformBy(VxGeMatrix3d::scaling(2)); });
  };
  // Setting the value that already holds must not end the association.
  change(surface, L"MaintainAssociativity", kMaintainAssocYes);
  growInput();
  EXPECT_NEAR(areaAt(surface), 400, 1e-3);
  // The input grows again after this. A surface that still followed it would have an area of 1600.
  change(surface, L"MaintainAssociativity", kMaintainAssocRemove);
  growInput();
  EXPECT_NEAR(areaAt(surface), 400, 1e-3);
  EXPECT_EQ(read(surface, L"ShowAssociativity"), 2);
  EXPECT_EQ(valueOf<int>(surface, L"CreationActionBodyType"), 0);
}

TEST_F(AssociativeSurfaceMembers, TrimsAreListedAndCanBeMadePermanent)
{
  const VxDbObjectId surface = add(square()), circle = addCircle(2), other = add(square());
  // The square of 100 without a circle of radius 2.
  const double holed = 100 - 4 * pi;
  trim(surface, {circle});
  // Gives the other surface a trim of its own, whose element is used below as a foreign one.
  trim(other, {addCircle(1)});
  EXPECT_TRUE(valueOf<bool>(surface, L"TrimmedSurface"));
  EXPECT_EQ(valueOf<int>(surface, L"TrimmingEdges"), 1);
  EXPECT_NEAR(valueOf<double>(surface, L"TrimmedArea"), holed, 1e-3);

  // Declared outside the block, so that the elements outlive the opened surfaces. These must be
  // closed before the edits below open the surface for writing.
  VxRxValue value, foreign;
  {
    const VxDbObjectPointer<VxDbSurface> opened(surface), stranger(other);
    int count = 0;
    EXPECT_EQ(trimsOf(*opened.object()).tryGetCount(opened.object(), count), 0);
    EXPECT_EQ(count, 1);
    // Indices start at 0, so with one trim 1 is already out of range.
    EXPECT_EQ(trimsOf(*opened.object()).getValue(opened.object(), 1, value), Velt::OutOfRange);
    EXPECT_EQ(trimsOf(*opened.object()).getValue(opened.object(), 0, value), 0);
    // The property is found through one surface but reads the trim of whichever surface it is
    // given.
    EXPECT_EQ(trimsOf(*opened.object()).getValue(stranger.object(), 0, foreign), 0);
  }
  // Changes a copy of the element, so the value that was read keeps kMaintainAssocYes and can be
  // written again by a later call.
  const auto write = [&](const VxRxValue& trim, MaintainAssociativityTypeEnum associativity, Velt::ErrorStatus status) {
    edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
      Element element = *rxvalue_cast<Element>(&trim);
      EXPECT_EQ(element.associativity, kMaintainAssocYes);
      element.associativity = associativity;
      EXPECT_EQ(trimsOf(surface).setValue(&surface, 0, element), status);
    });
  };
  const auto resize = [&](double radius) {
    edit<VxDbCircle>(circle, [=](VxDbCircle& circle) { circle.setRadius(radius); });
  };
  // An element that was read from another surface describes no trim of this one.
  write(foreign, kMaintainAssocNo, Velt::InvalidInput);
  // Writing the element back unchanged keeps the trim tied to its circle, as the smaller hole
  // after the resize shows.
  write(value, kMaintainAssocYes, Velt::Ok);
  resize(1);
  EXPECT_NEAR(areaAt(surface), 100 - pi, 1e-3);
  // The hole must be back at radius 2 before the trim is made permanent, because it keeps the size
  // it has at that moment.
  resize(2);
  write(value, kMaintainAssocNo, Velt::Ok);
  // A trim that still followed would leave 100 - 9 * pi. The permanent one keeps its hole and is
  // still counted as an edge.
  resize(3);
  EXPECT_NEAR(areaAt(surface), holed, 1e-3);
  EXPECT_EQ(valueOf<int>(surface, L"TrimmingEdges"), 1);
  resize(2);
}

TEST_F(AssociativeSurfaceMembers, LoftsShowHowTheyLeaveTheirEnds)
{
  // The tip stands 5 above the centre of the circle.
  const VxDbObjectId circle = addCircle(2), tip = post(drawing, new VxDbPoint({5, 5, 9}));
  VxDbPathRef base = pathOf(circle);
  VxDbVertexRef top(VxDbCompoundObjectId(tip), VxDbSubentId(), {5, 5, 9});
  const VxDbObjectId id = loft(drawing, base, top);
  EXPECT_EQ(read(id, L"StartSmoothMagnitude"), 2) << "a bare curve has no neighbours";
  EXPECT_EQ(read(id, L"EndSmoothContinuity"), 2) << "a point has no curvature";
  EXPECT_EQ(valueOf<ContinuityNoG2Enum>(id, L"EndSmoothContinuityNoG2"), ContinuityNoG2Enum::kPositionG0);
  // The side of a cone: pi * radius * slant, with radius 2 and slant sqrt(2 * 2 + 5 * 5).
  const double sharp = 2 * pi * std::sqrt(29);
  EXPECT_NEAR(areaAt(id), sharp, 1e-3);
  // A tangent end rounds the tip, so the surface bulges out beyond the cone and gains area. A
  // larger magnitude below carries this further.
  change(id, L"EndSmoothContinuityNoG2", ContinuityNoG2Enum::kTangentG1);
  const double round = areaAt(id);
  EXPECT_GT(round, 1.1 * sharp);
  change(id, L"EndSmoothMagnitude", 1.0);
  EXPECT_GT(areaAt(id), 1.1 * round);
  EXPECT_EQ(valueOf<double>(id, L"EndSmoothMagnitude"), 1);
}

TEST_F(AssociativeSurfaceMembers, BlendsShowBothBorders)
{
  // Turns a new line in the drawing into a loft profile. The plain profile is only a step on the
  // way and is deleted when the lambda returns.
  const auto profileOf = [&](const VxGePoint3d& start, const VxGePoint3d& end) {
    VxArray<VxDbPathRef> paths;
    paths.append(pathOf(post(drawing, new VxDbLine(start, end))));
    const std::unique_ptr<VxDb3dProfileData> profile(VxDb3dProfileData::getProfileData(paths));
    return std::make_unique<VxDbLoftProfileData>(*profile);
  };
  // Two parallel lines of length 4, apart by 3 in x and in z.
  const auto start = profileOf({5, 0, 0}, {5, 4, 0}), end = profileOf({8, 0, 3}, {8, 4, 3});
  VxDbObjectId id, action;
  // An empty lofted surface is posted first, since the action needs its id. Both happen in one
  // command, so the surface is not left without its action between two.
  command([&] {
    id = post(drawing, new VxDbLoftedSurface);
    EXPECT_EQ(Factory::createBlendSurfaceAction(id, start.get(), end.get(), VxDbBlendOptions(), action, true), 0);
  });
  EXPECT_EQ(valueOf<VxString>(id, L"ClassName"), L"VxDbLoftBlendSurface");
  change(id, L"BlendStartBulge", 0.25);
  change(id, L"EndSmoothMagnitude", 0.75);   // the same value as BlendEndBulge, which is the name that blends show
  EXPECT_EQ(valueOf<double>(id, L"BlendStartBulge"), 0.25);
  EXPECT_EQ(valueOf<double>(id, L"BlendEndBulge"), 0.75);
  change(id, L"BlendEndContinuity", kPositionG0);
  EXPECT_EQ(valueOf<ContinuityEnum>(id, L"BlendEndContinuity"), kPositionG0);
  // Members of ordinary lofts are refused here. That includes EndSmoothMagnitude, although setting
  // it by that name was accepted above.
  for (const wchar_t* other : {L"SurfaceNormals", L"NumberOfCrossSections", L"EndSmoothMagnitude"})
    EXPECT_EQ(read(id, other), 2) << vxToUtf8(other);
}
