// Tests for dynamic dimensions, and for the services that the host requests from classes.
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "giDynDim.h"
#include "giHost.h"
#include "giInteract.h"
#include "rxMember.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>

namespace {
const double pi = std::acos(-1.0);

// The first line runs from the origin to a2, the second from b1 to b2, and arc tells which of the
// angles between them is meant. The application record does not go with the returned data, so the
// callers delete it themselves.
std::unique_ptr<VxDbDimData> angle(const VxGePoint3d& a2, const VxGePoint3d& b1, const VxGePoint3d& b2,
                                   const VxGePoint3d& arc)
{
  return std::unique_ptr<VxDbDimData>(VxDynDimUtil::makeAngDimData(1, {}, {0, 0, 0}, a2, b1, b2, arc, {0, 0, 1}, {}, 0,
                                                                   20, false, true, nullptr, VxDbDimData::kAngle));
}
}   // namespace

TEST(DynamicDimensions, anglesAreMeasuredWhereTheArcLies)
{
  vxgiStartHost();
  struct Case
  {
    const char* what;
    VxGePoint3d a2, b1, b2, arc;
    double degrees;
  };
  // The x and y axes enclose 90 degrees on the side of (1, 1); an arc through (-1, -1) takes the
  // remaining 360 - 90 = 270. In the third case the second line is x = 1, which meets the first at
  // (1, 0) and not at any given point. Lines that coincide must give 0 rather than a full turn or
  // no number.
  for (const Case& one : {Case{"quarter", {2, 0, 0}, {0, 0, 0}, {0, 3, 0}, {1, 1, 0}, 90},
                          Case{"the rest", {2, 0, 0}, {0, 0, 0}, {0, 3, 0}, {-1, -1, 0}, 270},
                          Case{"lines that meet elsewhere", {2, 0, 0}, {1, 1, 0}, {1, 2, 0}, {2, 2, 0}, 90},
                          Case{"one and the same line", {2, 0, 0}, {0, 0, 0}, {2, 0, 0}, {2, 0, 0}, 0}})
  {
    SCOPED_TRACE(one.what);
    const auto data = angle(one.a2, one.b1, one.b2, one.arc);
    EXPECT_NEAR(data->dimension()->measurement() * 180 / pi, one.degrees, 1e-9);
    // Has to come before the data goes, since the record is reached through it.
    delete data->appRecord();
  }

  // Starts from a zero angle, so the quarter turn below can come only from the update, and the
  // precision only from the drawing handed to it.
  const auto data = angle({2, 0, 0}, {0, 0, 0}, {2, 0, 0}, {2, 0, 0});
  VxDbDatabase drawing;
  drawing.setAuprec(3);
  VxDynDimUtil::updateDeltaAngDim(data->dimension(), &drawing, {0, 0, 0}, {0, 2, 0}, {2, 0, 0}, 2, 20);
  EXPECT_NEAR(data->dimension()->measurement(), pi / 2, 1e-12);
  EXPECT_NEAR(vxrxCast<VxDb3PointAngularDimension>(data->dimension())->arcPoint().distanceTo({0, 0, 0}), 12, 1e-12);
  EXPECT_EQ(data->dimension()->precision(), 3);
  delete data->appRecord();
}

TEST(Interaction, whatIsKeptForADatabaseGoesWithIt)
{
  // Static, because the callback is a lambda without captures and could not reach a local vector.
  static std::vector<VxDbDatabase*> gone;
  auto drawing = std::make_unique<VxDbDatabase>();
  VxDbDatabase other;
  const auto sweeper = VxDbMultiModesGripCurrModesSweeper::sweeper();
  // Attaching and registering a second time must be harmless.
  for (int twice = 0; twice < 2; ++twice)
  {
    sweeper->attachTo(drawing.get());
    sweeper->registerSweepCallbacks([](VxDbDatabase* database) { gone.push_back(database); });
  }
  VxDbLine* line = new VxDbLine({0, 0, 0}, {1, 0, 0});
  VxDbObjectId id;
  drawing->addVxDbObject(line, id);

  VxDbEntManipTool* tool = nullptr;
  VxDbEntManipTool* again = nullptr;
  // Without leave to create one, asking for a tool that does not exist yet fails. Once it has been
  // created, the same request finds that very tool.
  EXPECT_EQ(vxdbGetManipTool(line, VxDbEntManipTool::kFillet, tool, false), Velt::InvalidInput);
  EXPECT_EQ(vxdbGetManipTool(line, VxDbEntManipTool::kFillet, tool, true), Velt::Ok);
  EXPECT_EQ(vxdbGetManipTool(line, VxDbEntManipTool::kFillet, again, false), Velt::Ok);
  EXPECT_EQ(tool, again);
  // A failed request also clears the pointer that is passed in, so the tool found before does not
  // linger in it.
  EXPECT_EQ(vxdbGetManipTool(line, 2, tool, true), Velt::InvalidInput) << "there is no such kind";
  EXPECT_EQ(tool, nullptr);
  // A line that is in no database has nothing that a tool could be kept for.
  VxDbLine alone;
  EXPECT_EQ(vxdbGetManipTool(&alone, VxDbEntManipTool::kFillet, tool, true), Velt::InvalidInput);
  line->close();

  // Kept for comparison only: after the reset the pointer must not be followed.
  VxDbDatabase* const address = drawing.get();
  drawing.reset();
  ASSERT_GE(gone.size(), 1u);
  EXPECT_EQ(std::count(gone.begin(), gone.end(), address), int(gone.size()))
    << "each callback once, and of no other drawing";
}

TEST(Interaction, aViewIsCurrentForAWhile)
{
  VxDbDatabase drawing;
  const VxGiViewport front = VxGiViewport::along({0, -1, 0}, {0, 0, 1});
  VeltInternalServices services;
  {
    const VxGiScopedViewport scope(&drawing, &front);
    EXPECT_EQ(services.vxGetDocsCurVP(drawing.globals()), &front);
    // The inner scope hides the outer viewport by setting none. At the closing brace they end in
    // reverse order, each putting back what it found, so the drawing finishes with no viewport as
    // it began.
    const VxGiScopedViewport none(&drawing, nullptr);
    EXPECT_EQ(drawing.globals()->viewport, nullptr);
  }
  EXPECT_EQ(drawing.globals()->viewport, nullptr);
  // With no viewport current, the service still answers with one that looks along the z axis
  // instead of a null pointer.
  EXPECT_EQ(services.vxGetDocsCurVP(drawing.globals())->viewDir(), VxGeVector3d(0, 0, 1));
}

// The entries of a grip's menu are the members of its class.
namespace {
class Menu : public VxDbGripMenuContext
{
  VXDB_CLASS(Menu)
  int state = 4;
};
VXDB_DEFINE_CLASS(Menu)

class StateMember : public VxRxProperty
{
public:
  StateMember(const wchar_t* name, bool readOnly)
    : VxRxProperty(name, VxRxValueType::Desc<int>::value()), readOnly(readOnly)
  {}
  bool readOnly = false;

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    value = VxRxValue(static_cast<const Menu*>(object)->state);
    return Velt::Ok;
  }
  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    // Checked before the value, so a read-only member refuses even a value of the right type.
    if (readOnly)
      return Velt::NotApplicable;
    // The cast yields null for a value of another type, and the state is then left untouched.
    const int* state = rxvalue_cast<int>(&value);
    if (!state)
      return Velt::InvalidInput;
    static_cast<Menu*>(object)->state = *state;
    return Velt::Ok;
  }
};
}   // namespace

TEST(Interaction, menuOfAGripReadsAndWritesMembers)
{
  vxgiStartHost();
  // The callback adds the members to the class, which is what the iterator below walks through.
  newVxRxClass(
    L"Menu", L"VxDbGripMenuContext", 0, 0, 0, nullptr, nullptr, nullptr, nullptr,
    [](VxRxMemberCollectionBuilder& members, void*) {
      // Both members read the same state. The loop expects 4 from the first and 8 from the second,
      // so this order matters: if State came first, its write would show in Shown as well.
      members.add(new StateMember(L"Shown", true));
      members.add(new StateMember(L"State", false));
    },
    nullptr);
  Menu menu;
  int found = 0;
  // The caller owns the iterator.
  for (std::unique_ptr<Menu::MemberIterator> it(menu.newMemberIterator()); !it->done(); it->next())
  {
    if (it->member()->owner() != Menu::desc())
      continue;   // every object has this member
    ++found;
    const bool readOnly = it->member()->name() == VxString(L"Shown");
    EXPECT_EQ(menu.isReadOnly(it->member()), readOnly);
    EXPECT_EQ(menu.setValue(it->member(), VxRxValue(8)), readOnly ? Velt::NotApplicable : Velt::Ok);
    VxRxValue value;
    EXPECT_EQ(menu.getValue(it->member(), value), Velt::Ok);
    EXPECT_EQ(*rxvalue_cast<int>(&value), readOnly ? 4 : 8);
    EXPECT_FALSE(menu.isExecutable(it->member()));
  }
  EXPECT_EQ(found, 2);
}
