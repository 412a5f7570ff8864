// Tests of drawing, highlighting and listing sections, and of how a live section changes the picture of solids.
#include "sections.h"

#include "../modelledSolids.h"
#include "dbBlockReference.h"
#include "dbDictionary.h"
#include "dbImpEntity.h"
#include "dbMemoryFiler.h"
#include "dbStub.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "flatRegions.h"
#include "giRecorder.h"
#include "kernelJournal.h"
#include "mesh/dbSubDMesh.h"
#include "surfaces/dbSurface.h"

namespace {

// Gives the working drawing a viewport whose visual style a test can choose, since the look of a
// section depends on it. The drawing refers to the fixture's own view, so the view has to outlive
// whatever is drawn.
class SectionDrawing : public InWorkingDrawing
{
protected:
  void SetUp() override
  {
    InWorkingDrawing::SetUp();
    drawing().globals()->viewport = &view;
  }
  // Puts a new style of the given type into the drawing's dictionary and makes it the style of the
  // view. Each call uses the same name, so the latest style takes the entry. There is no way back
  // to a view without a style within one test.
  void useStyle(int type)
  {
    auto* style = new VxDbVisualStyle;
    style->setType(type);
    VxDbObjectId id;
    VxDbObjectPointer<VxDbDictionary> styles(drawing().visualStyleDictionaryId(), VxDb::kForWrite);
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

  VxGiViewport view;
};

// Follows one section from a plane to a volume. The plane has one shell and one polyline with the
// markers 1 and 2. The volume with three vertices has the markers 1 to 18.
TEST_F(SectionDrawing, wallAndLines)
{
  useStyle(VxDbVisualStyle::kSection);
  const VxDbObjectId id = postSection(drawing());
  VxDbObjectPointer<VxDbSection> section(id, VxDb::kForWrite);
  VxGiRecorder picture;
  picture.draw(section.object());
  EXPECT_EQ(count(picture, VxGiRecord::Shell), 1);
  EXPECT_EQ(count(picture, VxGiRecord::Polyline), 1);
  EXPECT_EQ(picture.markers(), (std::set<Int64>{1, 2}));

  ASSERT_EQ(section->setVertices(pointsOf({{0, 0, 0}, {5, 0, 0}, {9, 2, 0}})), 0);
  section->setState(VxDbSection::kVolume);
  // Without this, the markers of the first picture would be mixed with those of the second.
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
  // Highlighting the whole section covers 17 of the 18 markers: marker 1 is left out.
  EXPECT_EQ(highlights[0].markers.length(), 17);
  EXPECT_FALSE(highlights[0].markers.contains(1));
  section->unhighlight();
  EXPECT_TRUE(vxgiHighlights(id).empty());

  EXPECT_EQ(section->setColorIndex(2), 0);
  EXPECT_EQ(section->setIndicatorFillColor(VxCmColor::fromIndex(3)), 0);
  picture.clear();
  picture.draw(section.object());
  // The shell takes the fill colour of the indicator, and everything else takes the colour of the
  // section itself.
  for (const VxGiRecord& record : picture.records())
    EXPECT_EQ(record.traits.color.colorIndex(), record.kind == VxGiRecord::Shell ? 3 : 2);
  EXPECT_EQ(section->setIndicatorTransparency(30), 0);
  // The picture is not drawn again after the change, so the style named by its first record must
  // itself carry the new transparency. 30 percent transparent means an opacity of 1 - 0.3 = 0.7.
  const VxDbObjectPointer<VxDbVisualStyle> style(picture.records()[0].traits.visualStyle);
  double opacity = 0;
  ASSERT_TRUE(style && style->trait(VxGiVisualStyle::kFaceOpacity, opacity));
  EXPECT_DOUBLE_EQ(opacity, 0.7);
}

// The polyline is expected in every case, the shell just in some. Without a style, or with the
// wireframe one, it appears while dragging. With the section style it appears at rest too. When
// edges for all views are regenerated it is left out, even while dragging.
TEST_F(SectionDrawing, whenTheWallIsMissing)
{
  const auto section = straightSection();
  const struct
  {
    // Rows with 0 must stay ahead of the others, because they set no style and would otherwise be
    // drawn with the one left by an earlier row.
    int style, regenType;   // 0 if the view has no visual style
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
  // Collects what the section lists about itself. The output function refers to the local text, so
  // it has to be reset before the lambda returns.
  const auto printed = [](const VxDbSection& section) {
    std::string text;
    vxutSetOutput([&](const wchar_t* part) { text += vxToUtf8(part); });
    section.list();
    vxutSetOutput({});
    return text;
  };
  const auto section = straightSection();
  // The name contains a format specifier, which must be printed as it is and not be read as part
  // of a format string.
  section->setName(L"North %s");
  std::string text = printed(*section);
  EXPECT_NE(text.find("Name: North %s\nType: plane\n"), std::string::npos) << text;
  // A plane has no sides to list; the angle of the first side appears once the section is a
  // volume.
  EXPECT_EQ(text.find("side"), std::string::npos);
  section->setState(VxDbSection::kVolume);
  text = printed(*section);
  EXPECT_NE(text.find("Type: volume\n"), std::string::npos);
  EXPECT_NE(text.find("first side: 90\n"), std::string::npos) << text;
  section->setIsSlice(true);
  EXPECT_NE(printed(*section).find("Type: slice\n"), std::string::npos);
}

// Solids that a live section cuts must not be drawn in parallel.
TEST_F(SectionDrawing, solidsBesideLiveSection)
{
  const VxDbObjectId solid = postBox(drawing(), 1), section = postSection(drawing());
  // Asks in two independent ways whether the solid is cut: through the flags set while drawing,
  // and through the data recorded for drawing in parallel. The two must agree, with a cut solid
  // not being allowed to draw in parallel.
  const auto isCut = [&] {
    const VxDbObjectPointer<VxDb3dSolid> drawn(solid);
    VxGiRecorder picture;
    picture.draw(drawn.object());
    const bool mayBeParallel = picture.attributeFlags() & VxGiDrawable::kParallelDraw;
    VxDbCopyFiler record(&drawing());
    EXPECT_TRUE(drawn->impEntity()->prepareForParallelDraw(&record));
    // Goes back to the beginning to read what the solid has just written.
    record.seek(0, 0);
    bool isLiveSection = false;
    // Each pass overwrites the variable, so the fourth value read is the one that remains.
    for (int item = 0; item < 4; ++item)   // the solid's three flags about its history come first
      record.readBool(isLiveSection);
    EXPECT_EQ(isLiveSection, !mayBeParallel);
    return isLiveSection;
  };
  EXPECT_FALSE(isCut());
  VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(true);
  EXPECT_TRUE(isCut());
  const VxDbObjectPointer<VxDbDictionary> styles(drawing().visualStyleDictionaryId());
  // Turning on the live section is expected to add these styles to the drawing.
  for (const wchar_t* const style : {L"VxLiveSectionForeground", L"VxLiveSectionPreview", L"VxLiveSectionFill"})
    EXPECT_TRUE(styles->has(style));

  // A solid hidden in the view is not reported as cut, although the section is still live.
  solid.stub()->hiddenInView = true;
  EXPECT_FALSE(isCut());
  solid.stub()->hiddenInView = false;
  // Freezes the layer that the section is on. A live section on a frozen layer must stop cutting
  // and start again once the layer is thawed.
  const auto freeze = [&](bool frozen) {
    VxDbObjectPointer<VxDbLayerTableRecord>(VxDbObjectPointer<VxDbSection>(section)->layerId(), VxDb::kForWrite)
      ->setIsFrozen(frozen);
  };
  freeze(true);
  EXPECT_FALSE(isCut());
  freeze(false);
  EXPECT_TRUE(isCut());
}

// Draws a cube with a hole, cut through the middle by a live section.
class LiveSection : public SectionDrawing
{
protected:
  // The cube reaches from -5 to 5 along each axis. The drill is 20 high, so it passes right
  // through and leaves a hole of radius 2. The section runs along the x axis beyond both sides of
  // the cube, and the half with positive y is what it leaves visible.
  void SetUp() override
  {
    SectionDrawing::SetUp();
    auto* cube = new VxDb3dSolid;
    VxDb3dSolid drill;
    ASSERT_EQ(cube->createBox(10, 10, 10), 0);
    ASSERT_EQ(drill.createFrustum(20, 2, 2, 2), 0);
    ASSERT_EQ(cube->booleanOper(VxDb::kBoolSubtract, &drill), 0);
    solid = post(drawing(), cube);
    section = post(drawing(), new VxDbSection(pointsOf({{-15, 0, 0}, {15, 0, 0}}), upwards));
    VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(true);
  }
  // Returns a fresh picture of the solid, with its points in the solid's own coordinates and not
  // in those of the world. The solid is open just while it is drawn, so a test can open it for
  // writing between two pictures.
  VxGiRecorder drawn(const VxGeMatrix3d& modelToWorld = VxGeMatrix3d::kIdentity)
  {
    VxGiRecorder picture;
    picture.modelToWorld(modelToWorld).regenType(VxGi::kShaded);
    picture.draw(VxDbObjectPointer<VxDb3dSolid>(solid).object());
    EXPECT_TRUE(picture.complaints().empty());
    return picture;
  }
  // Edits the settings that belong to the section. The section is closed again before the settings
  // are opened for writing.
  template<class Edit>
  void change(const Edit& edit)
  {
    const VxDbObjectId id = VxDbObjectPointer<VxDbSection>(section)->getSettings();
    edit(*VxDbObjectPointer<VxDbSectionSettings>(id, VxDb::kForWrite).object());
  }

  VxDbObjectId solid, section;
};

// Checks in turn the cut half, the same solid within a turned block, the removed half shown as
// foreground lines, and the whole solid after the section is switched off.
TEST_F(LiveSection, halfOfTheSolidIsShown)
{
  constexpr auto live = VxDbSectionSettings::kLiveSection;
  change([](VxDbSectionSettings& settings) {
    settings.setColor(live, VxDbSectionSettings::kIntersectionBoundary, VxCmColor::fromIndex(4));
    settings.setColor(live, VxDbSectionSettings::kIntersectionFill, VxCmColor::fromIndex(6));
    settings.setLineWeight(live, VxDbSectionSettings::kIntersectionFill, VxDb::LineWeight(50));
  });
  const VxGiRecorder picture = drawn();
  EXPECT_NEAR(picture.extents().minPoint().y, 0, 1e-6);
  EXPECT_NEAR(picture.extents().maxPoint().y, 5, 1e-6);
  std::set<int> colors;
  for (const VxGiRecord& record : picture.records())
  {
    colors.insert(record.traits.color.colorIndex());
    // The weight set for the fill must appear on all records in the colour of the fill, and on no
    // others.
    EXPECT_EQ(record.traits.lineWeight == 50, record.traits.color.colorIndex() == 6);
  }
  EXPECT_TRUE(colors.count(4));
  EXPECT_TRUE(colors.count(6));
  VxArray<Int64> markers;
  // While the solid is cut, its parts have no markers to select them by.
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(solid)->getGsMarkersAtSubentPath({solid, 1, 1}, markers),
            Velt::NotApplicable);

  // If the solid is in a rotated block, the cut stays where the section is in the drawing.
  const VxDbExtents turned = drawn(VxGeMatrix3d::rotation(M_PI / 2, upwards)).extents();
  // A quarter turn takes the solid's x axis to the world's y axis. Keeping world y >= 0 therefore
  // keeps x >= 0 in the solid's coordinates, while its y still begins at -5.
  EXPECT_NEAR(turned.minPoint().x, 0, 1e-6);
  EXPECT_NEAR(turned.minPoint().y, -5, 1e-6);

  change([](VxDbSectionSettings& settings) {
    settings.setVisibility(live, VxDbSectionSettings::kForegroundLines, true);
    settings.setColor(live, VxDbSectionSettings::kForegroundLines, VxCmColor::fromIndex(3));
  });
  const VxGiRecorder both = drawn();
  EXPECT_NEAR(both.extents().minPoint().y, -5, 1e-6);
  VxDbObjectId style;
  VxDbObjectPointer<VxDbDictionary>(drawing().visualStyleDictionaryId())->getAt(L"VxLiveSectionForeground", style);
  // Whatever lies on the removed side must have the foreground style and its colour. The small
  // allowance keeps points on the cut itself out of this rule.
  for (const VxGiRecord& record : both.records())
    for (const VxGePoint3d& point : record.points)
      EXPECT_TRUE(point.y > -1e-6 || (record.traits.visualStyle == style && record.traits.color.colorIndex() == 3));

  VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(false);
  EXPECT_NEAR(drawn().extents().minPoint().y, -5, 1e-6);
}

// A live section cuts only the entities of its own drawing, whichever drawing is the working one.
TEST_F(LiveSection, cutsItsOwnDrawingAlone)
{
  VxDbDatabase other;
  std::vector<VxDbObjectId> ids = {postBox(other, 10, 10, 10)};
  auto* const box = new VxDbSubDMesh;
  ASSERT_EQ(box->setBox(10, 10, 10, 1, 1, 1, 0), 0);
  box->setCrease(-1);
  ids.push_back(post(other, box));
  const auto expectFrom = [&](double x) {
    for (const VxDbObjectId& id : ids)
    {
      VxGiRecorder picture;
      picture.regenType(VxGi::kShaded).draw(VxDbObjectPointer<VxDbEntity>(id).object());
      EXPECT_NEAR(picture.extents().minPoint().x, x, 1e-6);
      EXPECT_NEAR(picture.extents().minPoint().y, -5, 1e-6);
    }
  };
  // The section in the working drawing is already live here, yet the solid and the mesh in the
  // other one must be whole.
  expectFrom(-5);
  // The section keeps what lies to the left of its direction. From (2, 15) to (2, -15) it runs
  // towards -y, so the side with x >= 2 remains. The y range of the boxes is unchanged.
  const VxDbObjectId across = post(other, new VxDbSection(pointsOf({{2, 15, 0}, {2, -15, 0}}), upwards));
  VxDbObjectPointer<VxDbSection>(across, VxDb::kForWrite)->enableLiveSection(true);
  expectFrom(2);
  // The new section must not affect the first drawing, whose cut is still at y = 0.
  EXPECT_NEAR(drawn().extents().minPoint().y, 0, 1e-6);
}

TEST_F(LiveSection, solidsBesideIt)
{
  // Moves by the given distance, not to a position. After 30 the cube's centre is at y = 30; after
  // another -60 it is at -30, wholly on the side that is removed.
  const auto moveTo = [&](double y) {
    VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, y, 0}));
  };
  moveTo(30);
  EXPECT_NEAR(drawn().extents().minPoint().y, 25, 1e-6);   // behind the section, so it is drawn as usual
  moveTo(-60);
  EXPECT_TRUE(drawn().records().empty());
}

// A mesh is cut like the solid that it can be converted to, also within a block. While it is cut, its parts cannot be
// selected.
TEST_F(LiveSection, meshesAreCutToo)
{
  auto* const box = new VxDbSubDMesh;
  ASSERT_EQ(box->setBox(10, 10, 10, 1, 1, 1, 0), 0);
  box->setCrease(-1);
  auto* const inBlock = new VxDbSubDMesh;
  inBlock->copyFrom(box);
  // Paper space serves as the block, so no block definition has to be made for the test.
  const VxDbObjectId block = drawing().paperSpaceId();
  ASSERT_EQ(VxDbObjectPointer<VxDbBlockTableRecord>(block, VxDb::kForWrite)->appendVxDbEntity(inBlock), 0);
  inBlock->close();
  // The reference adds no displacement, so the mesh in the block must have the same extents as the
  // one drawn directly.
  const VxDbObjectId id = post(drawing(), box), reference = post(drawing(), new VxDbBlockReference({}, block));
  for (const VxDbObjectId& shown : {id, reference})
  {
    VxGiRecorder picture;
    picture.regenType(VxGi::kShaded).draw(VxDbObjectPointer<VxDbEntity>(shown).object());
    EXPECT_NEAR(picture.extents().minPoint().y, 0, 1e-6);
    EXPECT_NEAR(picture.extents().maxPoint().y, 5, 1e-6);
  }
  const VxDbObjectPointer<VxDbSubDMesh> mesh(id);
  int count = 0;
  VxDbFullSubentPath* paths = nullptr;
  EXPECT_EQ(mesh->getSubentPathsAtGsMarker(1, 9, {}, {}, count, paths, 0, nullptr), Velt::NoMeshData);
}

// Both states limit the depth to the outline, so y ends at 3 and not at 5. The boundary ignores
// the top and bottom planes, leaving z from -5 to 5. The volume applies them, and the bottom is
// measured downwards: 2 and 3 give z from -3 to 2.
TEST_F(LiveSection, boundedSections)
{
  const struct
  {
    VxDbSection::State state;
    double top;
    VxGePoint3d low, high;
  } cases[] = {{VxDbSection::kBoundary, 2, {-5, 0, -5}, {5, 3, 5}}, {VxDbSection::kVolume, 2, {-5, 0, -3}, {5, 3, 2}}};
  for (const auto& one : cases)
  {
    {
      // The inner block closes the section before the solid is drawn.
      VxDbObjectPointer<VxDbSection> edited(section, VxDb::kForWrite);
      edited->setState(one.state);
      edited->setTopPlane(one.top);
      edited->setBottomPlane(3);
      ASSERT_EQ(edited->setVertices(pointsOf({{-15, 0, 0}, {15, 0, 0}, {15, 3, 0}, {-15, 3, 0}})), 0);
    }
    const VxDbExtents shown = drawn().extents();
    EXPECT_LT(shown.minPoint().distanceTo(one.low), 1e-6);
    EXPECT_LT(shown.maxPoint().distanceTo(one.high), 1e-6);
  }
}

TEST_F(LiveSection, linesWhereItCuts)
{
  const VxCmColor own = VxCmColor::fromIndex(4);
  change([&](VxDbSectionSettings& settings) {
    settings.setColor(VxDbSectionSettings::kLiveSection, VxDbSectionSettings::kIntersectionBoundary, own);
  });
  // Adds up the lengths of the lines in the colour set for the boundary of the cut, which tells
  // them from the other edges of the picture.
  const auto lengthOn = [&](const VxDbObjectId& id) {
    VxGiRecorder picture;
    picture.regenType(VxGi::kShaded).draw(VxDbObjectPointer<VxDbEntity>(id).object());
    double length = 0;
    for (const VxGiRecord& record : picture.records())
      for (size_t i = 1; record.traits.color.colorIndex() == own.colorIndex() && i < record.points.size(); ++i)
        length += record.points[i].distanceTo(record.points[i - 1]);
    return length;
  };
  // A vertical face of the stepped solid lies in the plane of the section. The cut must be one area, without a line
  // where the two boxes meet.
  {
    const VxDbObjectPointer<VxDb3dSolid> step(solid, VxDb::kForWrite);
    ASSERT_EQ(step->createBox(10, 10, 10), 0);
    ASSERT_EQ(step->booleanOper(VxDb::kBoolUnite, box(10, 5, 10, {0, 2.5, 10}).get()), 0);
  }
  // The cut is 10 wide and 20 high, so its outline measures 2 * (10 + 20) = 60. A line left
  // between the boxes would add to that.
  EXPECT_NEAR(lengthOn(solid), 60, 1e-6);

  VxDbRegion* const region = rectangle({-5, -5, 0}, 10, 10).release();
  VxDbSurface* surface = nullptr;
  ASSERT_EQ(VxDbSurface::createFrom(region, surface), 0);
  // Region and surface are both flat and cross the section at right angles, so each is cut along a
  // single line of length 10.
  for (VxDbEntity* const flat : {static_cast<VxDbEntity*>(region), static_cast<VxDbEntity*>(surface)})
    EXPECT_NEAR(lengthOn(post(drawing(), flat)), 10, 1e-6);
}

// The angle of a hatch is measured as seen in a view onto the cut, from either side, also within blocks.
TEST_F(LiveSection, hatchesLeanAsSet)
{
  constexpr double angle = 0.5;
  change([](VxDbSectionSettings& settings) {
    constexpr auto live = VxDbSectionSettings::kLiveSection;
    constexpr auto fill = VxDbSectionSettings::kIntersectionFill;
    settings.setHatchPattern(live, fill, VxDbHatch::kPreDefined, L"LINES");
    settings.setHatchAngle(live, fill, angle);
  });
  VxDbObjectId style;
  VxDbObjectPointer<VxDbDictionary>(drawing().visualStyleDictionaryId())->getAt(L"VxLiveSectionFill", style);
  // The second placement doubles the size, turns about y and mirrors x. It maps the plane y = 0
  // onto itself, so the cut still runs through the middle of the solid. The mirroring would
  // reverse the lean of a hatch that was laid out without regard to the block.
  const VxGeMatrix3d places[] = {VxGeMatrix3d::kIdentity, VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kXAxis)) *
                                                            VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kYAxis) *
                                                            VxGeMatrix3d::scaling(2)};
  for (const bool isSlice : {false, true})
    for (const VxGeVector3d& viewing : {VxGeVector3d::kYAxis, -VxGeVector3d::kYAxis})
    {
      {
        const VxDbObjectPointer<VxDbSection> edited(section, VxDb::kForWrite);
        EXPECT_EQ(edited->setViewingDirection(viewing), 0);
        EXPECT_EQ(edited->setIsSlice(isSlice), 0);
      }
      for (const VxGeMatrix3d& place : places)
      {
        std::set<bool> seen;
        double length = 0;
        const VxGiRecorder picture = drawn(place);
        for (const VxGiRecord& record : picture.records())
          if (record.traits.visualStyle == style)
          {
            // The recorded points are in the solid's coordinates, but the angle and the spacing
            // are judged in the world.
            const VxGePoint3d start = place * record.points[0], end = place * record.points[1];
            const bool isInFront = std::abs(start.y) < 1e-6;   // the other face of a slice is seen from behind
            const VxGeVector3d towards = isInFront ? -viewing : viewing;
            // The angle is counted about the direction from the cut towards the observer. That
            // direction is reversed for the rear face of a slice.
            EXPECT_TRUE((end - start).isParallelTo(towards.perpVector().rotateBy(angle, towards)));
            length += start.distanceTo(end);
            seen.insert(isInFront);
          }
        EXPECT_EQ(seen.size(), isSlice ? 2u : 1u);
        // The cut face is 10 * 10 less the 4 * 10 of the hole, which is 60. Lines one apart have a
        // total length close to the area they fill, hence the tolerance of a tenth. At scale 2 the
        // area is 240, so the spacing must stay one in the world instead of growing with the
        // block.
        const double area = seen.size() * 60 * std::pow(place.scale(), 2);
        EXPECT_NEAR(length, area, 0.1 * area) << "one apart";
      }
    }
}

// The picture must follow every change of the solid, the section and its settings. Without changes the kernel must not
// cut again.
TEST_F(LiveSection, followsBodyAndSection)
{
  const auto move = [&](const VxDbObjectId& id, double y) {
    VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, y, 0}));
  };
  // Draws twice, so that a second picture without any change in between must give the same extents
  // as the first.
  const auto expectBetween = [&](double near, double far) {
    for (int time = 0; time < 2; ++time)
    {
      const VxDbExtents extents = drawn().extents();
      EXPECT_NEAR(extents.minPoint().y, near, 1e-6);
      EXPECT_NEAR(extents.maxPoint().y, far, 1e-6);
    }
  };
  expectBetween(0, 5);
  move(section, 1);
  expectBetween(1, 5);
  move(solid, 2);
  expectBetween(1, 7);
  // The new box is centred on the origin again, which undoes the earlier move: it reaches from -2
  // to 2, and the section at y = 1 leaves 1 to 2.
  VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->createBox(4, 4, 4);
  expectBetween(1, 2);
  VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(false);
  expectBetween(-2, 2);
  VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(true);
  expectBetween(1, 2);

  const size_t hatched = drawn().records().size();
  change([](VxDbSectionSettings& settings) {
    settings.setHatchVisibility(VxDbSectionSettings::kLiveSection, VxDbSectionSettings::kIntersectionFill, false);
  });
  EXPECT_LT(drawn().records().size(), hatched);

  // The kernel cuts again only if the section has moved.
  const size_t again = journalOf([&] { drawn(); }).size();
  move(section, 0.001);
  EXPECT_GT(journalOf([&] { drawn(); }).size(), again);
}

}   // namespace
