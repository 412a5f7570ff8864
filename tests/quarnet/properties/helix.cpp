// Tests of the members of a helix, and of those of a spline that it hides.
#include "../helix/helixes.h"

#include "dbCurves.h"
#include "members.h"
#include "ownProcess.h"
#include "properties/valueTypes.h"
#include "vxText.h"

// Unloads and reloads the module by hand in unloadTwice: after message 2 the helix answers with
// the spline's values, after message 1 it hides them again.
extern "C" int vxrxEntryPoint(int message, void* appHandle);

// Only defined if the address sanitizer runs.
extern "C" __attribute__((weak)) int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                               void (*)(const volatile void*));

namespace {

class HelixMembers : public KernelTest
{
protected:
  HelixPtr helix{HelixParameters().make()};
  VxDbLine line{{0, 0, 0}, {1, 0, 0}};
};

// Names that a helix must refuse and a plain spline must answer. A name added here must also be
// readable on fitSpline(), since HideThoseOfTheSpline reads each from both. ControlPoints and
// FitPoints are indexed and have no single value, so that test checks their counts instead.
const wchar_t* const hiddenValues[] = {L"MaterialId",   L"ShadowDisplay",    L"KnotParameterization",
                                       L"SplineFrame",  L"NumControlPoints", L"NumFitPoints",
                                       L"FitTolerance", L"Degree",           L"Type",
                                       L"IsPlanar",     L"StartFitTangent",  L"EndFitTangent",
                                       L"Closed",       L"SplineIsPeriodic"};

// Built from fit points rather than control points, so that the fit data in hiddenValues can be
// read too. The tests rely on its shape: four points, all with z = 0, a start tangent along x and
// degree 3.
VxDbSpline fitSpline()
{
  return VxDbSpline(pointsOf({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 1, 0}}), VxGeVector3d(1, 0, 0),
                    VxGeVector3d(0, 1, 0));
}

TEST_F(HelixMembers, LookAsPalettesExpect)
{
  // The lists are compared in order, so adding, removing or moving a member in the builder of the
  // class fails here. Numbers after N and D are ids of texts, and descriptionOf also fails if such
  // a text can't be loaded.
  expectDescriptions(VxDbHelix::desc(), {
                                          "TurnSlope: double unit 65536 N565 D6034 Geometry 12",
                                          "TotalLength: double unit 1 N566 D6035 Geometry 13 viewer",
                                          "Height: double unit 1 N128 D2654 Geometry 6 viewer",
                                          "BaseRadius: double unit 1 N533 D2656 Geometry 9 viewer",
                                          "AxisVector: VxGeVector3d",
                                          "TopRadius: double unit 1 N534 D2658 Geometry 10 viewer",
                                          "Twist: bool N1249 D2666 Geometry 11",
                                          "Position: VxGePoint3d N929 D2664 Geometry 4",
                                          "Constrain: VxDbHelix::ConstrainType N563 D6033 Geometry 5",
                                          "Turns: double unit 0 N535 D2660 Geometry 7",
                                          "TurnHeight: double unit 1 N536 D2662 Geometry 8",
                                        });
}

TEST_F(HelixMembers, ReadAndWriteTheHelix)
{
  EXPECT_EQ(get<double>(*helix, L"Height"), 15);
  // Three turns of radius 2 over a height of 15: the root of (3 * 2 * pi * 2)² + 15² is 40.5737.
  EXPECT_NEAR(get<double>(*helix, L"TotalLength"), 40.5737, 1e-4);
  EXPECT_EQ(set(*helix, L"Height", 30.0), 0);
  // The height of a turn stays 5 when the height changes, so 30 / 5 gives 6 turns.
  EXPECT_NEAR(get<double>(*helix, L"Turns"), 6, 1e-12);
  // An int is not converted to the double that the member holds, so the same number is refused.
  EXPECT_EQ(set(*helix, L"Height", 30), Velt::InvalidInput);
  EXPECT_EQ(set(*helix, L"TurnSlope", 1.0), Velt::NotApplicable);

  EXPECT_EQ(set(*helix, L"Position", VxGePoint3d(5, 0, 1)), 0);
  expectNear(helix->axisPoint(), {5, 0, 1});
  // The start point moves along with the axis point and stays one base radius from it: 5 + 2 = 7.
  expectNear(helix->startPoint(), {7, 0, 1});
  EXPECT_EQ(set(*helix, L"AxisVector", VxGeVector3d(0, 0, -2)), 0);
  // Only the direction of the vector is kept; its length of 2 is dropped.
  expectNear(get<VxGeVector3d>(*helix, L"AxisVector"), {0, 0, -1});

  EXPECT_EQ(set(*helix, L"Constrain", VxDbHelix::kTurns), 0);
  EXPECT_EQ(set(*helix, L"Constrain", VxDbHelix::ConstrainType(7)), Velt::InvalidInput);
  // The plain number of a valid option is refused as well: the value must have the enum's own
  // type.
  EXPECT_EQ(set(*helix, L"Constrain", int(VxDbHelix::kHeight)), Velt::InvalidInput);
  // Neither refused value has replaced the one set first.
  EXPECT_EQ(get<VxDbHelix::ConstrainType>(*helix, L"Constrain"), VxDbHelix::kTurns);
  EXPECT_EQ(set(*helix, L"BaseRadius", -1.0), Velt::InvalidInput);
  EXPECT_EQ(get<double>(*helix, L"BaseRadius"), 2);
}

TEST_F(HelixMembers, RefuseWhatTheyDoNotKnow)
{
  // TurnSlope and TotalLength are missing from this list because they can only be read:
  // expectRefusals then wants NotApplicable from every attempt to set them.
  expectRefusals(*helix, line,
                 {L"Height", L"BaseRadius", L"AxisVector", L"TopRadius", L"Twist", L"Position", L"Constrain", L"Turns",
                  L"TurnHeight"});
}

// The first request in the process looks up a member through a plain spline, before the members of a helix are built. The helix
// must already hide it.
void askSplineFirst()
{
  const VxDbSpline spline = fitSpline();
  const VxRxProperty* const degree = property(&spline, L"Degree");
  VxDbHelix helix;
  VxRxValue value;
  // The member was found through the spline, yet it refuses the helix. So hiding must depend on
  // the object that is passed, not on the class through which the member was found.
  EXPECT_EQ(degree->getValue(&helix, value), Velt::NotApplicable);
  EXPECT_TRUE(value.isEmpty());
  EXPECT_EQ(degree->getValue(&spline, value), 0);
  EXPECT_EQ(value, VxRxValue(3));
}

TEST_F(HelixMembers, HideThoseOfTheSpline)
{
  const VxDbSpline spline = fitSpline();
  VxRxValue value;
  for (const wchar_t* name : hiddenValues)
  {
    EXPECT_EQ(get(*helix, name, value), Velt::NotApplicable) << vxToUtf8(name);
    EXPECT_EQ(get(spline, name, value), 0) << vxToUtf8(name);
  }
  for (const wchar_t* name : {L"ControlPoints", L"FitPoints"})
  {
    auto* const points =
      dynamic_cast<VxRxIndexedProperty*>(VxRxMemberQueryEngine::theEngine()->find(helix.get(), name, nullptr));
    int count = 0;
    EXPECT_EQ(points->tryGetCount(helix.get(), count), Velt::NotApplicable);
    EXPECT_EQ(points->tryGetCount(&spline, count), 0);
    // Both names share this bound. Four fit points were given, while the number of control points
    // computed from them is left open.
    EXPECT_GE(count, 4);
  }
  RUN_IN_OWN_PROCESS(askSplineFirst());
}

TEST_F(HelixMembers, SplineShowsItsOwn)
{
  const VxDbSpline byFit = fitSpline();
  EXPECT_EQ(get<int>(byFit, L"NumFitPoints"), 4);
  EXPECT_EQ(get<int>(byFit, L"Type"), VxDbSpline::kFitPoints);
  EXPECT_TRUE(get<bool>(byFit, L"IsPlanar"));
  // Compares directions only, so the length of the stored tangent doesn't matter.
  EXPECT_TRUE(get<VxGeVector3d>(byFit, L"StartFitTangent").isCodirectionalTo({1, 0, 0}));

  VxGeKnotVector knots;
  for (double knot : {0.0, 0.0, 0.0, 1.0, 1.0, 1.0})
    knots.append(knot);
  // Degree 2 with three control points needs 3 + 2 + 1 = 6 knots. The curve is not rational, so
  // the array of weights stays empty.
  VxDbSpline byControl(2, false, false, false, pointsOf({{0, 0, 0}, {1, 1, 1}, {2, 0, 0}}), knots, VxArray<double>());
  EXPECT_EQ(get<int>(byControl, L"Degree"), 2);
  EXPECT_EQ(get<int>(byControl, L"NumControlPoints"), 3);
  EXPECT_EQ(get<int>(byControl, L"NumFitPoints"), 0);
  EXPECT_EQ(get<int>(byControl, L"Type"), VxDbSpline::kControlPoints);
  EXPECT_FALSE(get<bool>(byControl, L"Closed"));
  const auto* points =
    static_cast<VxRxIndexedProperty*>(VxRxMemberQueryEngine::theEngine()->find(&byControl, L"ControlPoints", nullptr));
  VxRxValue value;
  EXPECT_EQ(points->setValue(&byControl, 1, VxGePoint3d(1, 5, 0)), 0);
  EXPECT_EQ(points->getValue(&byControl, 1, value), 0);
  EXPECT_EQ(value, VxRxValue(VxGePoint3d(1, 5, 0)));
  // Indexes start at 0, so 3 is the first one past the three points.
  EXPECT_EQ(points->getValue(&byControl, 3, value), Velt::OutOfRange);
}

// Members that were found earlier stay valid when the module is unloaded. Only the module's overrides are removed, and they return
// with it.
void unloadTwice()
{
  modelerStart();
  const HelixPtr helix(HelixParameters().make());
  const VxDbSection section;
  // Both members are looked up once, and the same pointers are used through all unloading and
  // loading below.
  const VxRxProperty* const shadows = property(&section, L"ShadowDisplay");
  const VxRxProperty* const degree = property(helix.get(), L"Degree");
  VxRxValue value;
  EXPECT_EQ(degree->getValue(helix.get(), value), Velt::NotApplicable);
  // The second round shows that the overrides can be removed and put back repeatedly.
  for (int round = 0; round < 2; ++round)
  {
    vxrxEntryPoint(2, nullptr);
    EXPECT_EQ(shadows->getValue(&section, value), 0);
    // Without the override, the helix answers as the spline it derives from.
    EXPECT_EQ(degree->getValue(helix.get(), value), 0);
    EXPECT_EQ(value, VxRxValue(3));
    vxrxEntryPoint(1, nullptr);
    // Loading again must not replace the member: a new lookup gives the same object as before.
    EXPECT_EQ(property(helix.get(), L"Degree"), degree);
    EXPECT_EQ(degree->getValue(helix.get(), value), Velt::NotApplicable);
    EXPECT_EQ(shadows->getValue(&section, value), Velt::NotApplicable);
    EXPECT_EQ(get<double>(*helix, L"Height"), 15);
  }
}

TEST_F(HelixMembers, AreHiddenWhileTheModuleRuns)
{
  // Unloading affects the whole process, so it must not happen in the one that runs the other
  // tests.
  RUN_IN_OWN_PROCESS(unloadTwice());
}

// Counts from the moment the hook is installed and is never reset, so only differences between two
// readings mean anything.
size_t allocations = 0;

TEST_F(HelixMembers, ReadWithoutAllocating)
{
  // The weak symbol has a null address when the sanitizer is not linked in.
  if (!__sanitizer_install_malloc_and_free_hooks)
    GTEST_SKIP() << "allocations are counted under the address sanitizer";
  ASSERT_NE(__sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                                      [](const volatile void*) {}),
            0);
  // Makes sure that the hook really counts; otherwise the comparisons below would pass without
  // proving anything.
  delete helix->clone();
  ASSERT_GT(allocations, 0u);
  // Looked up before counting begins, since only the reading itself must do without allocations.
  // The three members cover a number, a point and a vector.
  const VxRxProperty* const members[] = {property(helix.get(), L"Height"), property(helix.get(), L"Position"),
                                         property(helix.get(), L"AxisVector")};
  for (const VxRxProperty* member : members)
  {
    VxRxValue value;
    const size_t before = allocations;
    EXPECT_EQ(member->getValue(helix.get(), value), 0);
    EXPECT_EQ(allocations, before);
  }
}

}   // namespace
