// Tests of options of sweeps and lofts as values. Their types are not exported.
#include "../../quarnet/properties/members.h"
#include "properties/valueTypes.h"
#include "vxText.h"

// The two option types are reached only through values that hold them, so the expected texts are
// compared with the type that each box reports by isA().
TEST(OptionValues, LookAsPalettesExpect)
{
  // The third box holds a plain integer. It stands for a value of the wrong type when the refusals
  // of both option types are checked.
  VxRxBoxedValue sweep{VxRxValue(VxDbSweepOptions())}, loft{VxRxValue(VxDbLoftOptions())}, foreign{VxRxValue(1)};
  expectDescriptions(sweep.isA(), {
                                    "DraftAngle: double unit 65536 N681 D6080 Geometry 3",
                                    "TwistAngle: double unit 65536 N684 D6083 Geometry 4 com Twist",
                                    "ScaleFactor: double unit 0 N685 D6084 Geometry 3 com scale",
                                    "AlignAngle: double unit 65536 N699 D6106 Geometry 2",
                                    "Bank: bool N683 D6082 Geometry 5",
                                    "StartDraftDistance: double",
                                    "EndDraftDistance: double",
                                    "AlignStart: bool",
                                  });
  expectRefusals(sweep, foreign,
                 {L"DraftAngle", L"TwistAngle", L"ScaleFactor", L"AlignAngle", L"Bank", L"StartDraftDistance",
                  L"EndDraftDistance", L"AlignStart"});
  expectDescriptions(loft.isA(), {
                                   "Closed: bool N698 D6095 Misc 22",
                                   "Periodic: bool N792 D7175 Misc 23",
                                   "StartDraftMagnitude: double unit 1 N695 D6107 Geometry 7",
                                   "EndDraftMagnitude: double unit 1 N697 D6108 Geometry 8",
                                   "StartDraftAngle: double unit 65536 N694 D6093 Geometry 5",
                                   "EndDraftAngle: double unit 65536 N696 D6094 Geometry 6",
                                 });
  expectRefusals(
    loft, foreign,
    {L"Closed", L"Periodic", L"StartDraftMagnitude", L"EndDraftMagnitude", L"StartDraftAngle", L"EndDraftAngle"});
}

// Each member must change the option with the same name.
TEST(OptionValues, MembersReachTheirOptions)
{
  // The boxes must outlive the two references taken below, which point into the values they hold.
  VxRxBoxedValue sweepBox{VxRxValue(VxDbSweepOptions())}, loftBox{VxRxValue(VxDbLoftOptions())};
  // These references are taken once and read after the changes. The test therefore also relies on
  // set() changing the boxed options in place and not replacing them by new ones.
  const auto& sweep = *rxvalue_cast<VxDbSweepOptions>(&sweepBox.value);
  const auto& loft = *rxvalue_cast<VxDbLoftOptions>(&loftBox.value);
  // These are the values before any change. Scale factor 1 and AlignStart true differ from what is
  // set later, so a member that did nothing would be noticed.
  EXPECT_EQ(sweep.scaleFactor(), 1);
  EXPECT_TRUE(sweep.alignStart());
  EXPECT_EQ(loft.draftStart(), M_PI_2);
  EXPECT_TRUE(loft.noTwist() && loft.alignDirection() && loft.simplify() && loft.virtualGuide());
  // The number grows by one before each use and is never reset, so no two members get the same
  // value and a mix-up of two members shows. DraftAngle gets 1.25 and EndDraftDistance 6.25, then
  // the loft goes on from 7.25 to 10.25. Quarters are exact in binary, so the doubles can be
  // compared for equality.
  double number = 0.25;
  for (const wchar_t* name :
       {L"DraftAngle", L"TwistAngle", L"ScaleFactor", L"AlignAngle", L"StartDraftDistance", L"EndDraftDistance"})
    EXPECT_EQ(set(sweepBox, name, ++number), 0);
  EXPECT_EQ(set(sweepBox, L"Bank", true), 0);
  // AlignStart was true at first, so only false proves that the member reaches it.
  EXPECT_EQ(set(sweepBox, L"AlignStart", false), 0);
  // The getters stand in the order of the names in the loop above. A new name must be put at the
  // same place in both lists, or the numbers no longer match.
  EXPECT_EQ(std::vector<double>({sweep.draftAngle(), sweep.twistAngle(), sweep.scaleFactor(), sweep.alignAngle(),
                                 sweep.startDraftDist(), sweep.endDraftDist()}),
            std::vector<double>({1.25, 2.25, 3.25, 4.25, 5.25, 6.25}));
  EXPECT_TRUE(sweep.bank() && !sweep.alignStart());
  // The magnitudes come first here and the angles second. The getters below follow the same order.
  for (const wchar_t* name : {L"StartDraftMagnitude", L"EndDraftMagnitude", L"StartDraftAngle", L"EndDraftAngle"})
    EXPECT_EQ(set(loftBox, name, ++number), 0);
  EXPECT_EQ(std::vector<double>({loft.draftStartMag(), loft.draftEndMag(), loft.draftStart(), loft.draftEnd()}),
            std::vector<double>({7.25, 8.25, 9.25, 10.25}));
}

TEST(OptionValues, FlagsOfALoft)
{
  VxDbLoftOptions options;
  // The lambda refers to the options and so describes what they hold at the time of the call. The
  // words "closed" and "periodic" bring a blank with them and "ruled" does not, hence the blank at
  // the end of some expected texts.
  const auto flags = [&options] {
    return std::string(options.closed() ? "closed " : "") + (options.periodic() ? "periodic " : "") +
           (options.ruled() ? "ruled" : "");
  };
  // Ruled is set first to show that closing the loft does not take it away.
  options.setRuled(true);
  options.setClosed(true);
  EXPECT_EQ(flags(), "closed ruled") << "the option alone makes nothing periodic";
  // Periodic and ruled exclude each other and the later call wins: this one removes ruled, and
  // setRuled(true) below removes periodic. Closed survives both.
  options.setPeriodic(true);
  EXPECT_EQ(flags(), "closed periodic ");
  options.setRuled(true);
  EXPECT_EQ(flags(), "closed ruled");

  // The box gets a copy of options that are closed and ruled. The first step below starts from
  // that state.
  VxRxBoxedValue box{VxRxValue(options)};
  // The member changes the boxed copy, which is then copied back into the options because flags()
  // reads those.
  const auto setFlag = [&](const wchar_t* name, bool value) {
    EXPECT_EQ(set(box, name, value), 0);
    options = *rxvalue_cast<VxDbLoftOptions>(&box.value);
    return flags();
  };
  // Here the member does more than setClosed(true) did above: the loft was closed already, yet it
  // becomes periodic and is no longer ruled.
  EXPECT_EQ(setFlag(L"Closed", true), "closed periodic ");
  // Taking periodic away leaves the loft closed and does not bring ruled back.
  EXPECT_EQ(setFlag(L"Periodic", false), "closed ");
  EXPECT_EQ(setFlag(L"Periodic", true), "closed periodic ");
  // A loft that is opened cannot stay periodic, so one call clears both flags.
  EXPECT_EQ(setFlag(L"Closed", false), "");
}

TEST(OptionValues, AreTextsAndNeverEqual)
{
  VxDbLoftOptions loft;
  loft.setDraftStartMag(1);
  loft.setDraftEndMag(0.5);
  const VxRxValue value(loft);
  // Without a buffer, toString only tells the length of the text, not counting the terminator.
  EXPECT_EQ(value.type().toString(value.data(), nullptr, 0), 43);
  wchar_t buffer[12];
  std::fill(std::begin(buffer), std::end(buffer), L'#');
  // The size includes the terminator: of 10 places 9 take characters and the last one the zero.
  // The buffer has 12 places filled with #, so a write beyond the given size would show at index
  // 10.
  EXPECT_EQ(value.type().toString(value.data(), buffer, 10), 9);
  EXPECT_STREQ(buffer, L"draftStar");
  EXPECT_EQ(buffer[10], L'#');
  EXPECT_STREQ(VxRxValue(VxDbSweepOptions()).toString(),
               L"draftAngle=0.000000 twistAngle=0.000000 scaleFactor=1.000000");
  // Even a value compared with itself counts as different, so equality cannot be used to find out
  // whether options have changed.
  EXPECT_FALSE(value == value);
  EXPECT_FALSE(VxRxValue(VxDbSweepOptions()) == VxRxValue(VxDbSweepOptions()));
}

// A point is stored in the value itself, options by a pointer. Replacing one by the other and copying must neither leak
// memory nor share options.
TEST(OptionValues, CopiesShareNothing)
{
  VxDbSweepOptions options;
  options.setTwistAngle(1);
  VxRxValue value(VxGePoint3d(1, 2, 3));
  // The assignments go from point to options, to the same value, back to a point and to options
  // again, so both ways of storing replace each other.
  value = options;
  // The value is assigned to itself through this reference. Its old options must not be freed
  // before they have been copied.
  const VxRxValue& same = value;
  value = same;
  value = VxGePoint3d(1, 2, 3);
  value = options;
  std::vector<VxRxValue> copies(1000, value);
  // Both the source and one of the copies are changed after copying. The value and the last copy
  // must still have the angle 1 that was set before.
  options.setTwistAngle(2);
  rxvalue_cast<VxDbSweepOptions>(&copies[0])->setTwistAngle(3);
  EXPECT_EQ(rxvalue_cast<VxDbSweepOptions>(&value)->twistAngle(), 1);
  EXPECT_EQ(rxvalue_cast<VxDbSweepOptions>(&copies[999])->twistAngle(), 1);
}
