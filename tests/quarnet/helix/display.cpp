// Tests of drawing and listing helices, and of the audit that restores lost radii.
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbFile.h"
#include "dbServices.h"
#include "giRecorder.h"
#include "helixes.h"
#include "vxText.h"

namespace {

class HelixDisplay : public KernelTest
{};

TEST_F(HelixDisplay, drawnAsOnePolyline)
{
  // Up to 30 turns there are 64 points a turn, but no fewer than 64 in all, so half a turn still
  // has 64 and 30 turns have 1920. Above 30 it is 32 a turn: 31 * 32 = 992 and 500 * 32 = 16000.
  const struct
  {
    double turns;
    size_t points;
  } cases[] = {{0.5, 64}, {1, 64}, {30, 1920}, {31, 992}, {500, 16000}};
  for (const auto& c : cases)
  {
    VxGiRecorder picture;
    const HelixPtr helix(HelixParameters{2, 2, c.turns, 0.5}.make());
    picture.draw(helix.get());
    ASSERT_EQ(picture.records().size(), 1u) << c.turns;
    EXPECT_EQ(picture.records()[0].points.size(), c.points);
    EXPECT_EQ(picture.records()[0].baseMarker, -1);
  }
  VxGiRecorder picture;
  // A helix that has no curve yet must draw nothing rather than fail.
  VxDbHelix withoutCurve;
  picture.draw(&withoutCurve);
  EXPECT_TRUE(picture.records().empty());
}

TEST_F(HelixDisplay, controlFrameHasItsOwnColour)
{
  VxDbDatabase drawing;
  // Switches on the second record, which holds one point for each control point. It takes the
  // current colour of the drawing, 3, while the helix keeps its own, 5.
  drawing.setSplframe(true);
  drawing.setCecolor(VxCmEntityColor::fromIndex(3));
  VxDbHelix* helix = HelixParameters().make();
  helix->setColorIndex(5);
  ASSERT_EQ(vxdbPostToDb(helix, &drawing), 0);
  VxGiRecorder picture;
  picture.draw(helix);
  ASSERT_EQ(picture.records().size(), 2u);
  EXPECT_EQ(picture.records()[0].traits.color.colorIndex(), 5);
  EXPECT_EQ(picture.records()[1].traits.color.colorIndex(), 3);
  EXPECT_EQ(int(picture.records()[1].points.size()), helix->numControlPoints());
  helix->close();
}

TEST_F(HelixDisplay, listed)
{
  VxDbDatabase drawing;
  drawing.setLuprec(1);
  VxDbHelix* helix = HelixParameters{2, 1, 3, 5}.make();
  ASSERT_EQ(vxdbPostToDb(helix, &drawing), 0);
  VxDbGlobals& globals = *drawing.globals();
  constexpr int architectural = 4;
  drawing.setLunits(architectural);
  std::vector<VxString> lines;
  std::vector<int> units;
  // Notes the unit in force as each line is written, because list() changes it for a single line
  // and the final state would not show that.
  vxutSetOutput([&](const wchar_t* text) {
    lines.emplace_back(text);
    units.push_back(globals.linearUnits);
  });
  helix->list();
  // The callback refers to local variables, so it must be removed before they go out of scope.
  vxutSetOutput({});
  helix->close();

  // These are looked for in the last seven lines. The length is about 32 inches, hence 2'-8"; the
  // number of turns appears as a plain 3.0.
  const wchar_t* const expected[] = {L"Z = 0\"", L"2'-8\"", L"2\"", L"1\"", L"3.0", L"5\"", L"Z = 1.0000"};
  constexpr size_t count = std::size(expected);
  ASSERT_GT(lines.size(), count);
  for (size_t i = 0; i < count; ++i)
  {
    const size_t line = lines.size() - count + i;
    EXPECT_NE(std::wcsstr(lines[line].c_str(), expected[i]), nullptr) << vxToUtf8(lines[line].c_str());
    EXPECT_EQ(units[line], i == 4 ? 2 : architectural) << "turns are no length";
  }
  // The unit changed for the turns must be back in place after listing.
  EXPECT_EQ(globals.linearUnits, architectural);
}

// --- audit

// Gives the helix the curve of another one, while it keeps its own parameters.
void giveCurve(VxDbHelix& helix, const VxDbHelix& from)
{
  // Hands over a copy, so that the two helices do not share one curve.
  helix.imp()->setCurvePtr(from.imp()->curve()->copy(), true);
}

TEST_F(HelixDisplay, lostRadiiComeFromTheSpline)
{
  const HelixPtr sound(HelixParameters{2, 1, 3, 5}.make());
  VxDbAuditInfo fixing(true), looking(false);
  EXPECT_EQ(sound->imp()->audit(&fixing), 0);
  EXPECT_EQ(fixing.numErrors(), 0);

  // The radii are 0 in every case; the second also lacks the turn height and the third the number
  // of turns.
  const struct
  {
    const char* name;
    HelixParameters lost;
  } cases[] = {
    {"radii", {0, 0, 3, 5}},
    {"turn height", {0, 0, 3, 0}},
    {"turns", {0, 0, 0, 5}},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const HelixPtr helix(c.lost.make());
    giveCurve(*helix, *sound);
    // The audit that only looks comes first: it must report the error and leave the radius at 0
    // for the other to repair.
    EXPECT_EQ(helix->imp()->audit(&looking), Velt::ErrorsLeft);
    EXPECT_EQ(helix->baseRadius(), 0);
    EXPECT_EQ(helix->imp()->audit(&fixing), Velt::AllErrorsFixed);
    expectSame(*helix, *sound);
  }
  // One fix for each case, as the same audit info counts through the whole loop. The check must
  // stay ahead of the next audit.
  EXPECT_EQ(fixing.numFixes(), 3);

  // This curve was made from zero radii itself, so it has none to give back.
  const HelixPtr collapsed(HelixParameters{0, 0, 3, 5}.make());
  EXPECT_EQ(collapsed->imp()->audit(&fixing), Velt::ErrorsLeft);
  EXPECT_TRUE(collapsed->isValid());
}

}   // namespace
