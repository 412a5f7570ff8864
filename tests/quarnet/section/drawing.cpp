// Sections drawn, highlighted and listed; and what the live one means for the solids of the drawing.
#include "sections.h"

#include "dbDictionary.h"
#include "dbImpEntity.h"
#include "dbMemoryFiler.h"
#include "dbStub.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "giRecorder.h"

namespace {

class SectionDrawing : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    working.emplace();
    working->drawing.globals()->viewport = &view;
  }
  void TearDown() override
  {
    working.reset();
    KernelTest::TearDown();
  }
  void useStyle(int type)
  {
    auto* style = new VxDbVisualStyle;
    style->setType(type);
    VxDbObjectId id;
    VxDbObjectPointer<VxDbDictionary> styles(working->drawing.visualStyleDictionaryId(), VxDb::kForWrite);
    ASSERT_EQ(styles->setAt(L"Of the view", style, id), 0);
    style->close();
    view.setVisualStyle(id);
  }
  static int count(const VxGiRecorder& picture, VxGiRecord::Kind kind)
  {
    int found = 0;
    for (const VxGiRecord& record : picture.records())
      found += record.kind == kind;
    return found;
  }

  std::optional<WorkingDrawing> working;
  VxGiViewport view;
};

TEST_F(SectionDrawing, wallAndLines)
{
  useStyle(VxDbVisualStyle::kSection);
  const VxDbObjectId id = postSection(working->drawing);
  VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
  VxGiRecorder picture;
  picture.draw(section.object());
  EXPECT_EQ(count(picture, VxGiRecord::Shell), 1);
  EXPECT_EQ(count(picture, VxGiRecord::Polyline), 1);
  EXPECT_EQ(picture.markers(), (std::set<Int64>{1, 2}));

  ASSERT_EQ(section->setVertices(pointsOf({{0, 0, 0}, {5, 0, 0}, {9, 2, 0}})), 0);
  section->setState(VxDbSection::kVolume);
  picture.clear();
  picture.draw(section.object());
  std::set<Int64> markers;
  for (Int64 marker = 1; marker <= 18; ++marker)
    markers.insert(marker);
  EXPECT_EQ(picture.markers(), markers);
  EXPECT_TRUE(picture.complaints().empty());

  section->highlight();
  const std::vector<VxGiHighlight> highlights = vxgiHighlights(id);
  ASSERT_EQ(highlights.size(), 1u);
  EXPECT_EQ(highlights[0].markers.length(), 17);
  EXPECT_FALSE(highlights[0].markers.contains(1));
  section->unhighlight();
  EXPECT_TRUE(vxgiHighlights(id).empty());

  EXPECT_EQ(section->setIndicatorTransparency(30), 0);
  const VxDbObjectPointer<VxDbVisualStyle> style(picture.records()[0].traits.visualStyle);
  double opacity = 0;
  ASSERT_TRUE(style && style->trait(VxGiVisualStyle::kFaceOpacity, opacity));
  EXPECT_DOUBLE_EQ(opacity, 0.7);
}

TEST_F(SectionDrawing, whenTheWallIsMissing)
{
  const auto section = straightSection();
  const struct
  {
    int style, regenType;   // 0: the view has no style
    bool dragging, shown;
  } cases[] = {{0, VxGi::kShaded, false, false},
               {0, VxGi::kShaded, true, true},
               {VxDbVisualStyle::kSection, VxGi::kShaded, false, true},
               {VxDbVisualStyle::kWireframe, VxGi::kShaded, false, false},
               {VxDbVisualStyle::kWireframe, VxGi::kShaded, true, true},
               {VxDbVisualStyle::kSection, VxGi::kEdgesForAllViews, true, false}};
  for (const auto& one : cases)
  {
    if (one.style)
      useStyle(one.style);
    VxGiRecorder picture;
    picture.regenType(one.regenType).dragging(one.dragging).draw(section.get());
    EXPECT_EQ(count(picture, VxGiRecord::Shell), int(one.shown)) << one.style << ' ' << one.regenType << one.dragging;
    EXPECT_EQ(count(picture, VxGiRecord::Polyline), 1);
  }
}

TEST_F(SectionDrawing, listed)
{
  const auto printed = [](const VxDbSection& section) {
    std::string text;
    vxutSetOutput([&](const wchar_t* part) { text += vxToUtf8(part); });
    section.list();
    vxutSetOutput({});
    return text;
  };
  const auto section = straightSection();
  section->setName(L"North %s");
  std::string text = printed(*section);
  EXPECT_NE(text.find("Name: North %s\nType: plane\n"), std::string::npos) << text;
  EXPECT_EQ(text.find("side"), std::string::npos);
  section->setState(VxDbSection::kVolume);
  text = printed(*section);
  EXPECT_NE(text.find("Type: volume\n"), std::string::npos);
  EXPECT_NE(text.find("first side: 90\n"), std::string::npos) << text;
  section->setIsSlice(true);
  EXPECT_NE(printed(*section).find("Type: slice\n"), std::string::npos);
}

// Solids that a section cuts are not drawn on threads of their own.
TEST_F(SectionDrawing, solidsBesideLiveSection)
{
  const VxDbObjectId solid = postBox(working->drawing, 1), section = postSection(working->drawing);
  const auto isCut = [&] {
    const VxDbObjectPointer<VxDb3dSolid> drawn(solid);
    VxGiRecorder picture;
    picture.draw(drawn.object());
    const bool mayBeParallel = picture.attributeFlags() & VxGiDrawable::kParallelDraw;
    VxDbCopyFiler record(&working->drawing);
    EXPECT_TRUE(drawn->impEntity()->prepareForParallelDraw(&record));
    record.seek(0, 0);
    bool isLiveSection = false;
    for (int item = 0; item < 4; ++item)   // a solid's history comes first
      record.readBool(isLiveSection);
    EXPECT_EQ(isLiveSection, !mayBeParallel);
    return isLiveSection;
  };
  EXPECT_FALSE(isCut());
  VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(true);
  EXPECT_TRUE(isCut());
  const VxDbObjectPointer<VxDbDictionary> styles(working->drawing.visualStyleDictionaryId());
  for (const wchar_t* const style : {L"VxLiveSectionForeground", L"VxLiveSectionPreview", L"VxLiveSectionFill"})
    EXPECT_TRUE(styles->has(style));

  solid.stub()->hiddenInView = true;
  EXPECT_FALSE(isCut());
  solid.stub()->hiddenInView = false;
  const auto freeze = [&](bool frozen) {
    VxDbObjectPointer<VxDbLayerTableRecord>(VxDbObjectPointer<VxDbSection>(section)->layerId(), VxDb::kForWrite)
      ->setIsFrozen(frozen);
  };
  freeze(true);
  EXPECT_FALSE(isCut());
  freeze(false);
  EXPECT_TRUE(isCut());
}

}   // namespace
