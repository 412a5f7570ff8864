// Tests of editing sections by their grips, as a host does.
#include "sections.h"

#include "../properties/members.h"
#include "dbExtensions.h"
#include "giGrip.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "properties/valueTypes.h"
#include "section/dbSectionGripData.h"
#include "section/dbSectionGripMenuContext.h"

namespace {

class SectionGrips : public KernelTest
{
protected:
  using Data = VxDbSectionGripData;

  static int gripOf(VxGripSession& session, Data::Kind kind, int index)
  {
    for (int i = 0; i < session.grips().length(); ++i)
      if (const auto* data = static_cast<const Data*>(session.grips()[i]->appData);
          data->kind == kind && data->index == index)
        return i;
    ADD_FAILURE() << "no such grip";
    return -1;
  }
  void drag(Data::Kind kind, int index, const VxGeVector3d& offset)
  {
    VxGripSession session(id, &view);
    ASSERT_EQ(session.pick(gripOf(session, kind, index)), VxDbGripData::kGoOn);
    EXPECT_EQ(session.drag(offset), 0);
    EXPECT_EQ(session.commit(), 0);
  }

  VxDbDatabase drawing;
  VxDbObjectId id = postSection(drawing);
  VxGiViewport view = VxGiViewport::along({1, -2, 3}, upwards, 0.01);
};

TEST_F(SectionGrips, offered)
{
  const auto count = [&](const VxGiViewport& from) { return VxGripSession(id, &from).grips().length(); };
  EXPECT_EQ(count(view), 7);
  // In a view perpendicular to the plane there is no grip that reverses the direction.
  EXPECT_EQ(count(VxGiViewport::along({0, -1, 0}, upwards)), 6);
  VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->setState(VxDbSection::kBoundary);
  EXPECT_EQ(count(view), 12);
  VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->setIsSlice(true);
  EXPECT_EQ(count(view), 10);
  VxGiRecorder picture;
  VxGripSession(id, &view).recordGrips(picture);
  EXPECT_FALSE(picture.records().empty());
  EXPECT_TRUE(picture.complaints().empty());
}

TEST_F(SectionGrips, dragged)
{
  drag(Data::kVertex, 0, {0, 0, 0});
  drag(Data::kSegment, 0, {3, 2, 0});
  expectVertices(*VxDbObjectPointer<VxDbSection>(id).object(), {{0, 7, 0}, {10, 7, 0}});
  drag(Data::kVertex, 0, {2, 0, 0});
  expectVertices(*VxDbObjectPointer<VxDbSection>(id).object(), {{0, 7, 0}, {12, 7, 0}});
  drag(Data::kTop, -1, {0, 0, 2});
  EXPECT_DOUBLE_EQ(VxDbObjectPointer<VxDbSection>(id)->topPlane(), 7);
  drag(Data::kTop, -1, {0, 0, -9});
  EXPECT_DOUBLE_EQ(VxDbObjectPointer<VxDbSection>(id)->topPlane(), 7);
  drag(Data::kBottom, -1, {0, 0, -1});
  EXPECT_DOUBLE_EQ(VxDbObjectPointer<VxDbSection>(id)->bottomPlane(), 6);
}

// A segment can be dragged past the end of a neighbouring one, which then turns to the other side. The section looks
// towards its back line, also when that was dragged to the other side.
TEST_F(SectionGrips, segmentsDraggedAcross)
{
  const struct
  {
    VxDbSection::State state;
    std::initializer_list<VxGePoint3d> before;
    int segment;
    VxGeVector3d way;
    std::initializer_list<VxGePoint3d> after;
    double view;
  } cases[] = {
    {VxDbSection::kPlane,
     {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {10, 3, 0}},
     2,
     {0, -5, 0},
     {{0, 0, 0}, {4, 0, 0}, {4, -2, 0}, {10, -2, 0}},
     1},
    {VxDbSection::kPlane,
     {{0, 0, 0}, {4, 0, 0}, {6, 3, 0}, {10, 3, 0}},
     2,
     {0, -6, 0},
     {{0, 0, 0}, {4, 0, 0}, {6, -3, 0}, {10, -3, 0}},
     1},
    {VxDbSection::kPlane,
     {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {10, 3, 0}},
     1,
     {-5, 0, 0},   // to before the start of the line
     {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {10, 3, 0}},
     1},
    {VxDbSection::kBoundary,
     {{0, 0, 0}, {5, 0, 0}, {10, -5, 0}, {15, -5, 0}, {15, 15, 0}, {0, 15, 0}},
     2,
     {0, 11, 0},   // with its old direction the neighbour would end outside of the outline
     {{0, 0, 0}, {5, 0, 0}, {11, 6, 0}, {15, 6, 0}, {15, 15, 0}, {0, 15, 0}},
     1},
    {VxDbSection::kBoundary,
     {{0, 0, 0}, {10, 0, 0}, {10, 4, 0}, {0, 4, 0}},
     2,
     {0, -7, 0},
     {{0, 0, 0}, {10, 0, 0}, {10, -3, 0}, {0, -3, 0}},
     -1},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    {
      const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
      section->setState(one.state);
      ASSERT_EQ(section->setVertices(pointsOf(one.before)), 0);
    }
    drag(Data::kSegment, one.segment, one.way);
    const VxDbObjectPointer<VxDbSection> section(id);
    expectVertices(*section.object(), one.after);
    EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, one.view, 0));
  }

  // A plane remembers the back line that it had as a boundary. If it is dragged past this line, it gets a new one.
  VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->setState(VxDbSection::kPlane);
  drag(Data::kSegment, 0, {0, -5, 0});
  const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
  section->setState(VxDbSection::kBoundary);
  expectVertices(*section.object(), {{0, -5, 0}, {10, -5, 0}, {10, -15, 0}, {0, -15, 0}});
}

TEST_F(SectionGrips, turnedRound)
{
  const auto turn = [&] {
    VxGripSession session(id, &view);
    EXPECT_EQ(session.pick(gripOf(session, Data::kFlip, 0)), VxDbGripData::kAskAgain);
  };
  VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->setState(VxDbSection::kBoundary);
  turn();
  {
    const VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
    EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, -1, 0));
    expectVertices(*section.object(), {{0, 5, 0}, {10, 5, 0}, {10, -5, 0}, {0, -5, 0}});
    ASSERT_EQ(section->setVertices(pointsOf({{0, 0, 0}, {3, 0, 0}, {11, -1, 0}, {11, 5, 0}, {0, 5, 0}})), 0);
  }

  // The end of this line runs back below its start, so its back line cannot be mirrored to the other side.
  drag(Data::kSegment, 4, {5, 0, 0});
  turn();
  const VxDbObjectPointer<VxDbSection> section(id);
  EXPECT_EQ(section->viewingDirection(), VxGeVector3d(0, -1, 0));
  expectVertices(*section.object(), {{5, 0, 0}, {3, 0, 0}, {11, -1, 0}, {11, 5, 0}, {5, 5, 0}});
}

TEST_F(SectionGrips, menu)
{
  using Menu = VxDbSectionGripMenuContext;
  VxGripSession session(id, &view);
  VxDbGripMenuContext* const menu = session.openMenu(gripOf(session, Data::kMenu, 0));
  ASSERT_NE(menu, nullptr);
  EXPECT_EQ(get<VxDbObjectId>(*menu, L"SectionId"), id);
  for (const Menu::State state : {Menu::kVolume, Menu::kBoundary, Menu::kPlane})
  {
    EXPECT_EQ(set(*menu, L"State", state), 0);
    EXPECT_EQ(get<Menu::State>(*menu, L"State"), state);
  }
  EXPECT_EQ(set(*menu, L"State", 8), Velt::InvalidInput);

  // A slice has no jogs, so the user is asked before a section with jogs becomes one.
  struct Answer : VeltInternalServices
  {
    bool askSliceJogged(bool, bool) override { return isYes; }
    bool isYes = false;
  } answer;
  ASSERT_EQ((VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->createJog({5, 5, 0})), 0);
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VeltInternalServices* const before = host.internalServices();
  host.setInternalServices(&answer);
  for (const Menu::State state : {Menu::kPlane, Menu::kSlice})
  {
    EXPECT_EQ(set(*menu, L"State", Menu::kSlice), 0);
    EXPECT_EQ(get<Menu::State>(*menu, L"State"), state);
    answer.isYes = true;
  }
  host.setInternalServices(before);
  EXPECT_EQ((VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->erase()), 0);
  EXPECT_EQ(get<Menu::State>(*menu, L"State"), Menu::kSlice) << "nobody can be asked any more";
}

TEST_F(SectionGrips, planeAsCoordinateSystem)
{
  auto* const extension =
    static_cast<VxDbPlaneCoordinateSystemPE*>(VxDbSection::desc()->queryX(VxDbPlaneCoordinateSystemPE::desc()));
  ASSERT_NE(extension, nullptr);
  VxGeMatrix3d system;
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  VxDbSection empty;
  EXPECT_EQ(extension->getPlaneCoordinateSystem(&line, system), Velt::WrongClass);
  EXPECT_EQ(extension->getPlaneCoordinateSystem(&empty, system), Velt::InvalidInput);
  EXPECT_EQ(extension->getPlaneCoordinateSystem(VxDbObjectPointer<VxDbSection>(id).object(), system), 0);
  EXPECT_EQ(system * VxGePoint3d(1, 2, 3), VxGePoint3d(1, 2, 2));
}

}   // namespace
