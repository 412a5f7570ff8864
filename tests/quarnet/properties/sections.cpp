// Tests of the members of a section.
#include "../section/sections.h"

#include "dbCurves.h"
#include "dbExtensions.h"
#include "keptChanges.h"
#include "properties/valueTypes.h"

// Addresses the members of a section by name, as a property palette would, and compares the
// returned status and the resulting geometry with what is expected. The sections come from
// straightSection, and most checks need no drawing; only the test of kept changes posts one.
// Refused values matter as much as accepted ones, since the checks that follow rely on the section
// being as it was before them.
class SectionMembers : public KernelTest
{};

TEST_F(SectionMembers, ReadAndMoveTheSection)
{
  const std::unique_ptr<VxDbSection> section = straightSection();
  VxArray<VxRxMember*> all;
  VxRxMemberQueryEngine::theEngine()->list(VxDbSection::desc(), nullptr, all);
  // The list also holds inherited members. Comparing the owner keeps the count at 17 when a base
  // class gains a member.
  int own = 0;
  for (const VxRxMember* member : all)
    if (member->owner() == VxDbSection::desc())
    {
      descriptionOf(*member);
      ++own;
    }
  EXPECT_EQ(own, 17);

  EXPECT_NEAR(std::abs(get<double>(*section, L"SectionPlaneOffset")), 5, 1e-12);
  // The vertices start at y = 5, and offset -8 takes both to y = 8, so here the offset runs
  // against y.
  EXPECT_EQ(set(*section, L"SectionPlaneOffset", -8.0), 0);
  expectVertices(*section, {{0, 8, 0}, {10, 8, 0}});

  const struct
  {
    const wchar_t* name;
    VxRxValue value;
    Velt::ErrorStatus status;
  } cases[] = {{L"IndicatorTransparency", 0, Velt::InvalidInput},
               {L"IndicatorTransparency", 101, Velt::InvalidInput},
               {L"IndicatorTransparency", 100, Velt::Ok},
               {L"TopPlane", 5e-7, Velt::InvalidInput},
               {L"TopPlane", 0.001, Velt::Ok},
               {L"BottomPlane", -1.0, Velt::InvalidInput},
               {L"Normal", VxGeVector3d(), Velt::NotApplicable},
               {L"NumVertices", 3, Velt::NotApplicable},
               {L"State", VxDbSection::kBoundary, Velt::Ok},
               {L"IsSlice", true, Velt::Ok},
               {L"ThicknessDepth", 2.0, Velt::Ok}};
  for (const auto& c : cases)
    EXPECT_EQ(set(*section, c.name, c.value), c.status) << vxToUtf8(c.name);
  EXPECT_EQ(get<double>(*section, L"ThicknessDepth"), 2);
  // The straight section had two vertices. The row that sets State to kBoundary made them four;
  // the refused 3 had no part in it.
  EXPECT_EQ(get<int>(*section, L"NumVertices"), 4);
}

TEST_F(InWorkingDrawing, ChangesOfSectionsLast)
{
  expectChangesKept(drawing(), postSection(drawing()), file("section"));
}

TEST_F(SectionMembers, VerticesByTheirPlaces)
{
  const std::unique_ptr<VxDbSection> section = straightSection();
  const auto* const vertices =
    dynamic_cast<VxRxIndexedProperty*>(VxRxMemberQueryEngine::theEngine()->find(section.get(), L"Vertices", nullptr));
  ASSERT_TRUE(vertices);
  int count = 0;
  EXPECT_EQ(vertices->tryGetCount(section.get(), count), 0);
  EXPECT_EQ(count, 2);
  VxRxValue value;
  // Places run from 0 to count - 1, so with two vertices both -1 and 2 lie outside.
  EXPECT_EQ(vertices->getValue(section.get(), -1, value), Velt::InvalidInput);
  EXPECT_EQ(vertices->getValue(section.get(), 2, value), Velt::InvalidInput);
  EXPECT_EQ(vertices->setValue(section.get(), 1, VxGePoint3d(20, 5, 0)), 0);
  EXPECT_EQ(vertices->insertValue(section.get(), 1, VxGePoint3d(10, 5, 0)), Velt::NotApplicable);
  EXPECT_EQ(vertices->removeValue(section.get(), 1), Velt::NotApplicable);
  expectVertices(*section, {{0, 5, 0}, {20, 5, 0}});
}

TEST_F(SectionMembers, OnlySectionsHideTheirShadows)
{
  VxRxValue value;
  EXPECT_EQ(get(*straightSection(), L"ShadowDisplay", value), Velt::NotApplicable);
  const VxDbLine line({0, 0, 0}, {1, 0, 0});
  EXPECT_EQ(get(line, L"ShadowDisplay", value), 0);
}
