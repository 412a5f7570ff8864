// Tests of sections, their settings and their manager in files, copies and the undo log.
#include "sections.h"

#include "dbAdaptors.h"
#include "dbResbuf.h"
#include "dbUndo.h"
#include "throughFile.h"

#include <fstream>
#include <sstream>

namespace {

// Fixture for round trips: a test fills a drawing, inBothForms saves it and hands each copy it
// reads to the check, and expectSame compares a section with its counterpart there. Both helpers
// use fatal assertions, which end only the helper itself, so the calling test goes on after such a
// failure.
class SectionFiling : public DrawnSolids
{
protected:
  // Saves the drawing as binary and as text, and runs the check on what is read.
  template<class Check>
  void inBothForms(VxDbDatabase& drawing, const Check& check)
  {
    for (const bool isText : {false, true})
    {
      SCOPED_TRACE(isText ? "text" : "binary");
      // Each form is read into a database of its own, so that a value lost in the text file cannot
      // be covered by one read from the binary file.
      VxDbDatabase read(false);
      const VxString path = file(isText ? "sections.dxf" : "sections.dwg");
      ASSERT_EQ(throughFile(drawing, path, isText, read), 0);
      check(read);
    }
  }

  static void expectSame(const VxDbSection& a, const VxDbSection& b)
  {
    EXPECT_EQ(VxString(a.getName()), b.getName());
    EXPECT_EQ(a.state(), b.state());
    EXPECT_EQ(a.isSlice(), b.isSlice());
    EXPECT_EQ(a.thicknessDepth(), b.thicknessDepth());
    EXPECT_EQ(a.viewingDirection(), b.viewingDirection());
    EXPECT_EQ(a.topPlane(), b.topPlane());
    EXPECT_EQ(a.bottomPlane(), b.bottomPlane());
    EXPECT_EQ(a.indicatorTransparency(), b.indicatorTransparency());
    EXPECT_EQ(a.indicatorFillColor(), b.indicatorFillColor());
    EXPECT_EQ(a.isLiveSectionEnabled(), b.isLiveSectionEnabled());
    const VxGePoint3dArray ofA = verticesOf(a), ofB = verticesOf(b);
    // Unequal counts must end the helper here, because the loop indexes both arrays with the
    // length of the first.
    ASSERT_EQ(ofA.length(), ofB.length());
    for (int i = 0; i < ofA.length(); ++i)
      EXPECT_EQ(ofA[i], ofB[i]);
  }
};

TEST_F(SectionFiling, everyStateComesBack)
{
  VxDbDatabase drawing;
  const VxDbObjectId solid = postBox(drawing, 1);
  std::vector<VxDbObjectId> ids;
  // Kind 0 keeps its state, 1 becomes a boundary, 2 a volume, 3 a slice, 4 a boundary and then a
  // plane again, and 5 is default-constructed. The numbers depend on the kind, so that sections
  // which are mixed up are noticed: kind 3 has transparency 23 and top plane 6.
  for (int kind = 0; kind < 6; ++kind)
  {
    VxDbSection* const section = kind == 5 ? new VxDbSection : straightSection().release();
    section->setIndicatorTransparency(20 + kind);
    section->setTopPlane(3 + kind);
    if (kind == 1 || kind == 4)
      section->setState(VxDbSection::kBoundary);
    if (kind == 4)   // a plane that remembers the back line of its boundary
      section->setState(VxDbSection::kPlane);
    if (kind == 2)
      section->setState(VxDbSection::kVolume);
    if (kind == 3)
      section->setIsSlice(true);
    ids.push_back(post(drawing, section));
  }
  VxDbObjectPointer<VxDbSection>(ids[2], VxDb::kForWrite)->enableLiveSection(true);
  {
    // The block ends the write access to the settings before the drawing is saved.
    VxDbObjectPointer<VxDbSectionSettings> settings(VxDbObjectPointer<VxDbSection>(ids[0])->getSettings(),
                                                    VxDb::kForWrite);
    VxDbObjectIdArray sources;
    sources.append(solid);
    settings->setSourceObjects(VxDbSectionSettings::k3dSection, sources);
    settings->setDestinationFile(VxDbSectionSettings::k3dSection, L"cut.dwg");
    settings->setLineWeight(VxDbSectionSettings::k2dSection, VxDbSectionSettings::kBackgroundLines,
                            VxDb::LineWeight(50));
    settings->setCurrentSectionType(VxDbSectionSettings::k3dSection);
  }
  inBothForms(drawing, [&](VxDbDatabase& read) {
    for (const VxDbObjectId& id : ids)
    {
      const VxDbObjectPointer<VxDbSection> before(id), after(counterpart(read, id));
      ASSERT_TRUE(after);
      expectSame(*before.object(), *after.object());
    }
    // While the copy is a plane, a remembered back line does not show among its vertices. As a
    // boundary it must have 4, two in front and two at the back. The loop above has released its
    // read access by now, so the section can be opened for writing.
    VxDbObjectPointer<VxDbSection> remembers(counterpart(read, ids[4]), VxDb::kForWrite);
    remembers->setState(VxDbSection::kBoundary);
    EXPECT_EQ(remembers->numVertices(), 4);

    const VxDbObjectPointer<VxDbSectionSettings> settings(
      VxDbObjectPointer<VxDbSection>(counterpart(read, ids[0]))->getSettings());
    ASSERT_TRUE(settings);
    VxDbObjectIdArray sources;
    settings->getSourceObjects(VxDbSectionSettings::k3dSection, sources);
    ASSERT_EQ(sources.length(), 1);
    // Object ids belong to one database, so the stored reference must now lead to the solid of the
    // drawing that was read, not to the original one.
    EXPECT_EQ(sources[0], counterpart(read, solid));
    EXPECT_EQ(VxString(settings->destinationFile(VxDbSectionSettings::k3dSection)), L"cut.dwg");
    EXPECT_EQ(settings->lineWeight(VxDbSectionSettings::k2dSection, VxDbSectionSettings::kBackgroundLines), 50);
    EXPECT_EQ(settings->currentSectionType(), VxDbSectionSettings::k3dSection);

    VxDbSectionManager* manager = nullptr;
    ASSERT_EQ(read.getSectionManager(manager, VxDb::kForRead), 0);
    EXPECT_EQ(manager->numSections(), 6);
    VxDbObjectId live;
    EXPECT_EQ(manager->getLiveSection(live), 0);
    EXPECT_EQ(live, counterpart(read, ids[2]));
    manager->close();
  });
}

// Another program, which does not know slices, has moved one side. The section must be read as a boundary.
TEST_F(SectionFiling, changedSliceIsABoundary)
{
  VxDbDatabase drawing;
  VxDbSection* const slice = straightSection().release();
  slice->setIsSlice(true);
  const VxDbObjectId id = post(drawing, slice);
  const VxString path = file("slice.dxf");
  ASSERT_EQ(drawing.saveDxf(path), 0);
  const std::string name = vxToUtf8(path);
  std::ostringstream content;
  content << std::ifstream(name).rdbuf();
  std::string text = content.str();
  // Takes the last line that starts with 5.4. The position must be checked first, because replace
  // throws if it is npos.
  const size_t place = text.rfind("\n5.4");
  ASSERT_NE(place, std::string::npos);
  text.replace(place, 4, "\n5.40001");
  // The temporary stream is destroyed at the end of this statement, which flushes and closes the
  // file before it is read.
  std::ofstream(name) << text;
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDxf(path), 0);
  const VxDbObjectPointer<VxDbSection> section(counterpart(read, id));
  EXPECT_FALSE(section->isSlice());
  EXPECT_EQ(section->state(), VxDbSection::kBoundary);
}

TEST_F(SectionFiling, groupsInAnyOrder)
{
  // Front points (11) and back points (12) are interleaved with other groups, and only the order
  // within one code counts. The back points come as (1, 9, 0) and (0, 9, 0), so they continue the
  // front line around the outline.
  resbuf* const chain =
    vxutBuildList(100, L"VxDbSection", 12, VxGePoint3d(1, 9, 0), 11, VxGePoint3d(0, 0, 0), 90, 1, 40, 7.5, 12,
                  VxGePoint3d(0, 9, 0), 1, L"Mixed", 11, VxGePoint3d(1, 0, 0), 77, 3, 10, upwards, 0);
  VxLyDxfInFiler filer(nullptr, chain);
  VxDbSection section;
  EXPECT_EQ(section.dxfInFields(&filer), 0);
  expectVertices(section, {{0, 0, 0}, {1, 0, 0}});
  EXPECT_EQ(section.topPlane(), 7.5);
  EXPECT_EQ(VxString(section.getName()), L"Mixed");
  // The section was read as a plane, which shows just its front line. The change of state reveals
  // that the back points were kept as well.
  section.setState(VxDbSection::kBoundary);
  expectVertices(section, {{0, 0, 0}, {1, 0, 0}, {1, 9, 0}, {0, 9, 0}});
  vxutRelRb(chain);
}

// In drawings of earlier releases a section may look away from its back line. Reading must keep this direction. When it
// is reversed, the section must look towards the back line, and the outline must stay.
TEST_F(SectionFiling, lookingAway)
{
  const std::initializer_list<VxGePoint3d> outline = {{0, 0, 0}, {10, 0, 0}, {10, 5, 0}, {0, 5, 0}};
  const VxGePoint3d* const points = outline.begin();
  // The front line runs along y = 0 and the back line along y = 5. With this order of points and
  // the vertical direction upwards, the section looks towards negative y, away from its back line.
  resbuf* const chain = vxutBuildList(100, L"VxDbSection", 90, 2, 91, 0, 10, upwards, 11, points[0], 11, points[1], 12,
                                      points[2], 12, points[3], 0);
  VxLyDxfInFiler filer(nullptr, chain);
  VxDbSection section;
  EXPECT_EQ(section.dxfInFields(&filer), 0);
  vxutRelRb(chain);
  EXPECT_EQ(section.viewingDirection(), VxGeVector3d(0, -1, 0));
  EXPECT_EQ(section.setViewingDirection({0, 1, 0}), 0);
  EXPECT_EQ(section.viewingDirection(), VxGeVector3d(0, 1, 0));
  expectVertices(section, outline);
}

// Incomplete data must be recognised as an error. Random data must not do any harm.
TEST_F(SectionFiling, damagedRecords)
{
  VxDbSection section;
  VxDbSectionSettings settings;
  settings.setLayer(VxDbSectionSettings::k2dSection, VxDbSectionSettings::kBackgroundLines, L"x");
  VxDbObject* const objects[] = {&section, &settings};
  for (VxDbObject* const object : objects)
  {
    VxDbCopyFiler whole(nullptr);
    ASSERT_EQ(object->dwgOut(&whole), 0);
    const Int64 size = whole.tell();
    // Lengths grow by 3, so even and odd ones alternate: 0, 3, 6, 9. An even length leaves a
    // record that simply stops, an odd one is continued with noise. No length reaches the full
    // size.
    for (Int64 length = 0; length < size; length += 3)
    {
      VxDbCopyFiler cut(nullptr);
      std::vector<UInt8> bytes(static_cast<size_t>(size));
      whole.seek(0, 0);
      whole.readBytes(bytes.data(), UInt32(size));
      cut.writeBytes(bytes.data(), UInt32(length));
      // The noise comes from a fixed seed, and unsigned arithmetic wraps around, so a failure can
      // be repeated. It goes on until at least 64 bytes beyond the original size, so that a reader
      // misled by a wrong count still finds data.
      for (UInt32 noise = 0x9E3779B9; length % 2 && cut.tell() < size + 64; noise = noise * 1664525 + 1013904223)
        cut.writeUInt32(noise);
      cut.seek(0, 0);
      // Every attempt starts with a new object, so nothing is left over from the record before.
      const std::unique_ptr<VxDbObject> target(VxDbObject::cast(object->isA()->create()));
      const auto status = target->dwgIn(&cut);
      // A record that just stops must give an error. With noise any status will do, since random
      // bytes may happen to form a valid record; there it matters only that reading returns.
      EXPECT_TRUE(status || length % 2) << length;
    }
  }
}

// The section manager of a drawing from an earlier release may be incomplete, and must be rebuilt.
TEST_F(SectionFiling, managerIsMadeAnew)
{
  VxDbDatabase drawing;
  for (int i = 0; i < 3; ++i)
    postSection(drawing);
  VxDbSectionManager* manager = nullptr;
  ASSERT_EQ(drawing.getSectionManager(manager, VxDb::kForWrite), 0);
  // This record names none of the three sections, so the right count can only come from
  // rebuilding.
  resbuf* const chain = vxutBuildList(100, L"VxDbSectionManager", 70, 1, 0);
  VxLyDxfInFiler filer(&drawing, chain);
  EXPECT_EQ(manager->dxfInFields(&filer), 0);
  vxutRelRb(chain);
  // The manager is still open for writing during this call, and the same pointer is used for the
  // count afterwards.
  VxDbSectionServices::host()->rebuildSectionManagerIfFlagged(&drawing);
  EXPECT_EQ(manager->numSections(), 3);
  manager->close();
}

}   // namespace
