// Tests of the settings of a section: defaults, refused values, and access through the settings of one type and their
// members.
#include "sections.h"

#include "../properties/members.h"
#include "dbDictionary.h"
#include "dbMemoryFiler.h"
#include "dbStyle.h"
#include "dbUndo.h"
#include "section/dbSectionTypeSettings.h"

namespace {

using Settings = VxDbSectionSettings;
using Type = Settings::SectionType;
using Geometry = Settings::Geometry;

// The order matters: the expected counts of missing members further down are listed in this order.
const Type types[] = {Settings::kLiveSection, Settings::k2dSection, Settings::k3dSection};

TEST(SectionSettings, defaults)
{
  // Type and geometry are given as plain numbers, which also allows combinations that do not
  // exist. The last two rows are such cases: they support no properties, yet reading them must
  // still give neutral values instead of failing.
  const struct
  {
    int type, geometry;
    unsigned properties, flags;   // flags: visible 1, hidden line 2, hatched 4, division lines 8
    int color;
    const wchar_t *layer, *linetype;
    int weight, transparency;
  } rows[] = {
    {1, 1, 0x5A, 0, 8, L"", L"Continuous", -3, 0},
    {1, 2, 0x3EDB, 5, 8, L"", L"Continuous", -3, 0},
    {1, 8, 0x1DB, 0, 1, L"", L"DASHED", -3, 50},
    {2, 1, 0x807E, 8, 256, L"0", L"Continuous", -1, 0},
    {2, 2, 0x3E7F, 5, 8, L"0", L"Continuous", -1, 0},
    {2, 4, 0x407F, 3, 256, L"0", L"Continuous", -1, 0},
    {2, 8, 0x407F, 2, 1, L"0", L"DASHED", -1, 0},
    {2, 16, 0x7F, 1, 1, L"0", L"DASHED", -1, 0},
    {4, 1, 0x7F, 1, 256, L"0", L"Continuous", -1, 0},
    {4, 2, 0x3E7F, 5, 8, L"0", L"Continuous", -1, 0},
    {4, 4, 0x7E, 0, 256, L"0", L"Continuous", -1, 0},
    {4, 8, 0x7F, 0, 1, L"0", L"DASHED", -1, 0},
    {1, 4, 0, 0, 7, L"", L"", -1, 0},
    {3, 1, 0, 0, 7, L"", L"", -1, 0},
  };
  const Settings s;
  for (const auto& row : rows)
  {
    SCOPED_TRACE(std::to_string(row.type) + '/' + std::to_string(row.geometry));
    const auto type = Type(row.type);
    const auto geometry = Geometry(row.geometry);
    EXPECT_EQ(vxdbGetSupportedProperties(type, geometry), row.properties);
    // The flags column is taken apart bit by bit. A value of 5, for example, is 1 + 4: visible and
    // hatched, without hidden lines or division lines.
    EXPECT_EQ(s.visibility(type, geometry), (row.flags & 1) != 0);
    EXPECT_EQ(s.hiddenLine(type, geometry), (row.flags & 2) != 0);
    EXPECT_EQ(s.hatchVisibility(type, geometry), (row.flags & 4) != 0);
    EXPECT_EQ(s.divisionLines(type, geometry), (row.flags & 8) != 0);
    EXPECT_EQ(s.color(type, geometry), VxCmColor::fromIndex(UInt16(row.color)));
    EXPECT_EQ(VxString(s.layer(type, geometry)), row.layer);
    EXPECT_EQ(VxString(s.linetype(type, geometry)), row.linetype);
    EXPECT_EQ(int(s.lineWeight(type, geometry)), row.weight);
    EXPECT_EQ(s.faceTransparency(type, geometry), row.transparency);
    // One column serves both transparencies, because their defaults are equal in every row.
    EXPECT_EQ(s.edgeTransparency(type, geometry), row.transparency);
    // No row expects this start value, so a call that leaves the pattern type untouched is
    // noticed.
    VxDbHatch::HatchPatternType pattern = VxDbHatch::kCustomDefined;
    const wchar_t* name = nullptr;
    EXPECT_EQ(s.getHatchPattern(type, geometry, pattern, name), 0);
    // Only geometry 2 starts with a predefined pattern. The others, including the unsupported
    // combinations, report a user-defined one with an empty name.
    EXPECT_EQ(pattern, row.geometry == 2 ? VxDbHatch::kPreDefined : VxDbHatch::kUserDefined);
    EXPECT_EQ(VxString(name), row.geometry == 2 ? L"SOLID" : L"");
  }
  EXPECT_EQ(s.currentSectionType(), 2);
  // 3 is not a single type but the bits 1 and 2 together, and it still gets a usable default.
  EXPECT_EQ(s.generationOptions(Type(3)), 17);
}

TEST(SectionSettings, setters)
{
  Settings s;
  const auto live = Settings::kLiveSection;
  const auto flat = Settings::k2dSection, spatial = Settings::k3dSection;
  const auto boundary = Settings::kIntersectionBoundary, background = Settings::kBackgroundLines,
             foreground = Settings::kForegroundLines;
  // The value itself is fine. It is refused because a live section has no background lines to set.
  EXPECT_EQ(s.setVisibility(live, background, true), Velt::InvalidInput);
  EXPECT_EQ(s.setHatchPattern(flat, background, VxDbHatch::kPreDefined, L"ANSI31"), 0);
  VxDbHatch::HatchPatternType pattern = {};
  const wchar_t* name = nullptr;
  s.getHatchPattern(flat, background, pattern, name);
  EXPECT_EQ(pattern, VxDbHatch::kPreDefined);
  EXPECT_EQ(VxString(name), L"ANSI31");
  // The argument points to the name in the settings themselves, which this call replaces.
  EXPECT_EQ(s.setHatchPattern(flat, background, VxDbHatch::kCustomDefined, name), 0);
  // The name is fetched again, because the earlier pointer led to text that the last call
  // replaced.
  s.getHatchPattern(flat, background, pattern, name);
  EXPECT_EQ(VxString(name), L"ANSI31");

  // The same value can be valid for one type and refused for another. This fits the defaults,
  // where a live section has an empty layer name and a 2d section has "0".
  EXPECT_EQ(s.setLinetype(live, boundary, L"bylayer"), Velt::InvalidInput);
  EXPECT_EQ(s.setLinetype(flat, boundary, L"bylayer"), 0);
  EXPECT_EQ(s.setColor(live, boundary, VxCmEntityColor(VxCmEntityColor::kByBlock)), Velt::InvalidInput);
  EXPECT_EQ(s.setColor(live, boundary, VxCmColor::fromIndex(5)), 0);
  EXPECT_EQ(s.setLayer(flat, boundary, nullptr), Velt::InvalidInput);
  s.setLayer(spatial, boundary, L"Cuts");
  // The argument is again text held by the object being changed, this time by another type, and it
  // must arrive intact.
  EXPECT_EQ(s.setLayer(flat, boundary, s.layer(spatial, boundary)), 0);
  EXPECT_EQ(s.setLayer(spatial, foreground, s.layer(flat, foreground)), 0);   // the default layer
  EXPECT_EQ(VxString(s.layer(flat, boundary)), L"Cuts");
  EXPECT_EQ(VxString(s.layer(spatial, foreground)), L"0");
  // One bit out of 1 and 2 and one out of 16 and 32 are needed. 17 and 18 fulfil this. 19 has both
  // 1 and 2, 49 has both 16 and 32, and 1 has neither 16 nor 32. The first element names std::pair
  // so that the bare braces after it get the same type.
  for (const auto& [options, status] : {std::pair(18, 0), {19, 3}, {49, 3}, {17, 0}, {1, 3}})
    EXPECT_EQ(s.setGenerationOptions(flat, Settings::Generation(options)), status) << options;
  // 17 was accepted for the 2d type just before, so the refusal is due to the type alone.
  EXPECT_EQ(s.setGenerationOptions(live, Settings::Generation(17)), Velt::InvalidInput);
  // Percentages run from 0 to 100 with the upper end included. The last value stays set and
  // matters for the copy below.
  for (const auto& [percent, status] : {std::pair(-1, 3), {101, 3}, {100, 0}})
    EXPECT_EQ(s.setFaceTransparency(live, foreground, percent), status);

  Settings copy;
  // The last argument is a mask of the types to copy. The layer of the 2d type arrives, while the
  // live type keeps its defaults in the copy: colour 8 and transparency 50, although the source
  // holds 5 and 100.
  EXPECT_EQ(vxdbCopySectionSettings(&s, &copy, flat | spatial), 0);
  EXPECT_EQ(VxString(copy.layer(flat, boundary)), L"Cuts");
  EXPECT_EQ(copy.color(live, boundary).colorIndex(), 8);
  EXPECT_EQ(copy.faceTransparency(live, foreground), 50);
  EXPECT_EQ(s.reset(), 0);
  EXPECT_EQ(VxString(s.layer(flat, boundary)), L"0");
  EXPECT_EQ(s.color(live, boundary).colorIndex(), 8);
}

TEST(SectionSettings, erasedSourcesComeBack)
{
  // The drawing is a member of this object, so the object has to live as long as the reference to
  // it.
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const VxDbObjectId solid = postBox(drawing, 1), other = postBox(drawing, 1);
  const VxDbObjectId id = VxDbObjectPointer<VxDbSection>(postSection(drawing))->getSettings();
  // Each edit gets an undo group of its own, so one undo takes back exactly one call of this
  // lambda. The settings are closed again before the group ends.
  const auto change = [&](const auto& edit) {
    vxdbBeginUndoGroup(&drawing);
    edit(*VxDbObjectPointer<Settings>(id, VxDb::kForWrite).object());
    vxdbEndUndoGroup(&drawing);
  };
  change([&](Settings& settings) { settings.setSourceObjects(Settings::k2dSection, listOf({solid, other})); });
  // The parameter is not used, but the settings are open for writing while one of their sources is
  // erased.
  change([&](Settings&) { VxDbObjectPointer<VxDb3dSolid>(other, VxDb::kForWrite)->erase(); });
  VxDbMemoryDwgFiler saved(&drawing);
  // Writing the settings while a source is erased must not drop that source from their own list,
  // or the undo below could not bring it back.
  EXPECT_EQ((VxDbObjectPointer<Settings>(id)->dwgOut(&saved)), 0);
  change([](Settings& settings) { settings.setHatchAngle(Settings::k2dSection, Settings::kIntersectionFill, 1); });
  // The first undo takes back the hatch angle, the second the erase. The list of sources was set
  // in an earlier group and stays, so both solids are found again.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  VxDbObjectIdArray found;
  VxDbObjectPointer<Settings>(id)->getSourceObjects(Settings::k2dSection, found);
  EXPECT_EQ(found.length(), 2);
}

TEST(SectionSettings, sourcesUndoAndStyles)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {1, 0, 0})), solid = postBox(drawing, 1),
                     erased = postBox(drawing, 1);
  // This solid is erased before it is offered as a source, unlike in the test above, where it is
  // erased afterwards.
  VxDbObjectPointer<VxDb3dSolid>(erased, VxDb::kForWrite)->erase();
  const VxDbObjectId section = postSection(drawing);
  const VxDbObjectId id = VxDbObjectPointer<VxDbSection>(section)->getSettings();
  VxDbObjectIdArray sources;
  for (const VxDbObjectId& source : {line, solid, erased})
    sources.append(source);
  {
    VxDbObjectPointer<Settings> settings(id, VxDb::kForWrite);
    ASSERT_TRUE(settings);
    // Unsuitable sources do not make the call fail. The line and the erased solid are left out
    // silently, which the single entry found below shows.
    EXPECT_EQ(settings->setSourceObjects(Settings::k2dSection, sources), 0);
    // The destination has to be a block, so the id of a solid is refused.
    EXPECT_EQ(settings->setDestinationBlock(Settings::k2dSection, solid), Velt::InvalidInput);
    EXPECT_EQ(settings->setFaceTransparency(Settings::kLiveSection, Settings::kForegroundLines, 30), 0);
    EXPECT_EQ(settings->setFaceTransparency(Settings::kLiveSection, Settings::kIntersectionFill, 40), 0);
  }
  VxDbObjectIdArray found;
  // The array starts with an entry that is not a source. It has to be gone after the call, which
  // shows that the result replaces the contents and is not appended.
  found.append(line);
  EXPECT_EQ(VxDbObjectPointer<Settings>(id)->getSourceObjects(Settings::k2dSection, found), 0);
  ASSERT_EQ(found.length(), 1);
  EXPECT_EQ(found[0], solid);
  const VxDbObjectPointer<VxDbDictionary> styles(drawing.visualStyleDictionaryId());
  // Opacity is the complement of the percentage set above: 30 gives 1 - 0.3 = 0.7 for the
  // foreground, and 40 gives 0.6 for the fill.
  for (const auto& [name, expected] : {std::pair(L"VxLiveSectionForeground", 0.7), {L"VxLiveSectionFill", 0.6}})
  {
    VxDbVisualStyle* style = nullptr;
    ASSERT_EQ(styles->getAt(name, style), 0);
    double opacity = 0;
    style->trait(VxGiVisualStyle::kFaceOpacity, opacity);
    EXPECT_DOUBLE_EQ(opacity, expected);
    style->close();
  }

  // A single undo takes back everything that was set while the settings were open above: the
  // sources are gone and the transparency is 50 again, not 30.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  // The solid from the earlier query is removed, so the check for an empty list does not depend on
  // the call clearing it.
  found.removeAll();
  const VxDbObjectPointer<Settings> settings(id);
  settings->getSourceObjects(Settings::k2dSection, found);
  EXPECT_TRUE(found.isEmpty());
  EXPECT_EQ(settings->faceTransparency(Settings::kLiveSection, Settings::kForegroundLines), 50);
}

// --- settings of one type

TEST(SectionTypeSettings, members)
{
  const std::vector<VxRxProperty*> members = ownMembers(VxDbSectionTypeSettings::desc());
  ASSERT_EQ(members.size(), 45u);
  int order = 0;
  std::set<std::string> categories;
  for (const VxRxProperty* const member : members)
  {
    // The places run from 1 to 10 and go on with 12. Number 11 is skipped, so the last of the 45
    // members has place 46. A new member shifts all those behind it.
    order += order == 10 ? 2 : 1;
    const auto* const place =
      static_cast<const VxRxUiPlacementAttribute*>(member->attributes().get(VxRxUiPlacementAttribute::desc()));
    ASSERT_NE(place, nullptr);
    EXPECT_EQ(place->order(), order);
    categories.insert(vxToUtf8(place->category()));
    descriptionOf(*member);   // fails if a text is missing
  }
  EXPECT_EQ(categories.size(), 5u);

  // A member that does not apply to a type can be neither read nor set. All others can be set to what was read.
  Settings settings;
  VxDbSectionTypeSettings view;
  VxRxValue value;
  // The view has no settings yet, so there is nothing to read from. This is a different error from
  // that of a member that does not apply.
  EXPECT_EQ(members[0]->getValue(&view, value), Velt::InvalidInput);
  view.setSectionSettings(&settings);
  std::vector<int> missing;
  for (const Type type : types)
  {
    view.setSectionType(type);
    missing.push_back(0);
    for (const VxRxProperty* const member : members)
    {
      SCOPED_TRACE(vxToUtf8(member->name()) + " of " + std::to_string(type));
      VxRxValue before, after;
      const Velt::ErrorStatus status = member->getValue(&view, before);
      EXPECT_TRUE(status == 0 || status == Velt::NotApplicable);
      // The comparison adds 1 for each member that does not apply to the current type.
      missing.back() += status == Velt::NotApplicable;
      // Cannot be set, because the pattern defines its spacing.
      const bool isSpacing = member->name() == std::wstring(L"FillHatchSpacing");
      if (status)
        continue;
      // Writing back the value just read must be accepted and change nothing, which the second
      // read confirms.
      EXPECT_EQ(member->setValue(&view, before), isSpacing ? Velt::NotApplicable : Velt::Ok);
      member->getValue(&view, after);
      EXPECT_TRUE(before == after);
    }
  }
  // The counts follow the order of the types: live, 2d, 3d.
  EXPECT_EQ(missing, (std::vector<int>{24, 4, 14}));
  EXPECT_EQ(set(view, L"BoundaryLayer", 2.0), Velt::InvalidInput);
  // The members belong to the view. The settings behind it are an object of another class and are
  // refused.
  EXPECT_EQ(members[0]->getValue(&settings, value), Velt::WrongClass);
}

TEST(SectionTypeSettings, faceHatch)
{
  Settings settings;
  VxDbSectionTypeSettings view;
  view.setSectionSettings(&settings);
  const struct
  {
    const wchar_t *set, *found;
  } rows[] = {{L"None", L"None"},         {L"none", L"Predefined/none"},    {L"cusTOM/A/B", L"Custom/A/B"},
              {L"Dots", L"Custom/Dots"},  {L"Predefined/", L"Predefined/"}, {L"User-defined/x", L"User-defined/x"},
              {nullptr, L"User-defined/"}};
  // Every text is set twice, so it also has to work when it is already the current one. Only the
  // exact "None" stays bare, while "none" is taken for a predefined name. "Dots" without a prefix
  // becomes custom. In "cusTOM/A/B" the case of the prefix is corrected, and only the first slash
  // separates.
  for (const auto& row : rows)
    for (int twice = 0; twice < 2; ++twice)
    {
      const wchar_t* text = nullptr;
      EXPECT_EQ(view.setIntersectionFillFaceHatch(row.set), 0);
      EXPECT_EQ(view.intersectionFillFaceHatch(text), 0);
      EXPECT_EQ(VxString(text), row.found);
    }
  // The last row left a user-defined pattern, which has no spacing of its own, so the spacing can
  // be set here. With the default pattern it is refused, as the test above shows.
  EXPECT_EQ(set(view, L"FillHatchSpacing", 2.5), 0);
  EXPECT_EQ(get<double>(view, L"FillHatchSpacing"), 2.5);
}

}   // namespace
