// Tests of the sections of a drawing: their names, the live one, copies, and notifications.
#include "sections.h"

#include "dbClone.h"
#include "dbStub.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "section/sectionReactorService.h"

#include <set>

namespace {

// The helpers take the drawing or an id and open objects only for the length of a call, so a test
// can change, undo or erase between two checks without an object left open. Each test builds its
// own drawing, since the numbers given to names depend on the sections posted before.
class SectionManager : public KernelTest
{
protected:
  static std::vector<VxString> names(VxDbDatabase& drawing)
  {
    std::vector<VxString> found;
    VxDbSectionManager* manager = nullptr;
    // Any status but 0 ends the listing with an empty result, before the manager pointer, which
    // may still be null, is used.
    if (drawing.getSectionManager(manager, VxDb::kForRead))
      return found;
    VxDbSectionManagerIterator* sections = nullptr;
    manager->newIterator(sections);
    for (; !sections->done(); sections->step())
    {
      VxDbObjectId id;
      sections->getSection(id);
      found.push_back(nameAt(id));
    }
    // The caller owns the iterator and deletes it while the manager that made it is still open.
    delete sections;
    // The count kept by the manager must agree with the steps of the iterator, also after an erase
    // or an undo.
    EXPECT_EQ(manager->numSections(), int(found.size()));
    manager->close();
    return found;
  }
  static void enable(const VxDbObjectId& id, bool on)
  {
    EXPECT_EQ(VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite)->enableLiveSection(on), 0);
  }
};

using Names = std::vector<VxString>;

TEST_F(SectionManager, names)
{
  VxDbDatabase drawing;
  const auto unique = [&](const wchar_t* base) {
    VxDbSectionManager* manager = nullptr;
    // The first call comes before any section is posted, and the request with true must give a
    // manager even then.
    EXPECT_EQ(drawing.getSectionManager(manager, VxDb::kForRead, true), 0);
    VxString name;
    EXPECT_EQ(manager->getUniqueSectionName(base, name), 0);
    manager->close();
    return name;
  };
  // Nothing uses the name yet, so the number is dropped and the bare base is returned. Once
  // "Section" exists, the same argument is returned unchanged below, because 5 is still free.
  EXPECT_EQ(unique(L"Section (5)"), L"Section");
  const VxDbObjectId first = postSection(drawing);
  postSection(drawing);
  const VxDbObjectId third = postSection(drawing);
  // Posting without a name gives the bare base first and then numbers that start at 2.
  EXPECT_EQ(names(drawing), (Names{L"Section", L"Section (2)", L"Section (3)"}));
  // Names are compared without regard to case, so "section" collides with "Section" and gets the
  // first free number, 4, but it keeps the caller's spelling.
  EXPECT_EQ(unique(L"section"), L"section (4)");
  EXPECT_EQ(unique(L"Section (5)"), L"Section (5)");
  EXPECT_EQ(unique(nullptr), L"Section (4)");
  // A number this large is not kept. The result is the same as for the bare base.
  EXPECT_EQ(unique(L"Section (20000)"), L"Section (4)");
  EXPECT_EQ(unique(L"A (0)"), L"A (0)");
  // Percent signs must come through unchanged, which would fail if the base were used as a format
  // string. An x in the brackets is not a number and stays part of the name.
  EXPECT_EQ(unique(L"%s%n (x)"), L"%s%n (x)");
  // Number 3 belongs to the third section. The first one gives up its own "Section" with this
  // call, so the bare base counts as free and the result is "SECTION", with status 0.
  EXPECT_EQ(VxDbObjectPointer<VxDbSection>(first, VxDb::kForWrite)->setName(L"SECTION (3)"), 0);
  EXPECT_EQ(nameAt(first), L"SECTION");
  EXPECT_EQ(VxDbObjectPointer<VxDbSection>(first, VxDb::kForWrite)->setName(L"a|b"), Velt::InvalidInput);

  VxDbObjectPointer<VxDbSection>(third, VxDb::kForWrite)->erase();
  EXPECT_EQ(names(drawing), (Names{L"SECTION", L"Section (2)"}));
  // One undo takes back only the erase. The earlier renaming stays, and the section returns to its
  // old place in the order.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(names(drawing), (Names{L"SECTION", L"Section (2)", L"Section (3)"}));
}

TEST_F(SectionManager, freeNumbersAreGivenAgain)
{
  VxDbDatabase drawing;
  const auto open = [&](const wchar_t* name) {
    VxDbSectionManager* manager = nullptr;
    VxDbObjectId id;
    EXPECT_EQ(drawing.getSectionManager(manager, VxDb::kForRead), 0);
    EXPECT_EQ(manager->getSection(name, id), 0);
    manager->close();
    // The section is returned open for writing. Used as a temporary, it is closed at the end of
    // the caller's statement, before the next section is posted.
    return VxDbObjectPointer<VxDbSection>(id, VxDb::kForWrite);
  };
  // This gives "Section" and "Section (2)" to "Section (9)".
  for (int i = 0; i < 9; ++i)
    postSection(drawing);
  open(L"Section (5)")->erase();
  // The gap at 5 is filled first. Only then does numbering go on after the highest number, with
  // 10.
  EXPECT_EQ(nameAt(postSection(drawing)), L"Section (5)");
  EXPECT_EQ(nameAt(postSection(drawing)), L"Section (10)");
  // A renaming frees a number just as an erase does. The lookup finds the section although the
  // case differs.
  EXPECT_EQ(open(L"section (7)")->setName(L"Attic"), 0);
  EXPECT_EQ(nameAt(postSection(drawing)), L"Section (7)");
  // The first undo removes the new "Section (7)", the second turns "Attic" back into "Section
  // (7)". Numbers 2 to 10 are then all in use, so the next one is 11.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_EQ(nameAt(postSection(drawing)), L"Section (11)");
  // "Section" and number 2 are taken by others, and 3 is the section's own, so it ends up with the
  // name it had.
  EXPECT_EQ(open(L"Section (3)")->setName(L"Section"), 0);
  EXPECT_EQ(names(drawing)[2], L"Section (3)");
}

TEST_F(SectionManager, oneIsLive)
{
  VxDbDatabase drawing;
  const VxDbObjectId first = postSection(drawing), second = postSection(drawing);
  const VxDbObjectId solid = postBox(drawing, 1), line = post(drawing, new VxDbLine({0, 0, 0}, {1, 0, 0}));
  enable(first, true);
  enable(second, true);
  EXPECT_FALSE(isLive(first));
  EXPECT_TRUE(isLive(second));
  // Emptying the queue here makes sure that what is read next was queued by switching the section
  // off.
  vxgiTakeRegenQueue();
  enable(second, false);
  const std::vector<VxDbObjectId> queued = vxgiTakeRegenQueue();
  const std::set<VxDbObjectId> ids(queued.begin(), queued.end());
  // A solid has to be drawn again when the cut ends, a line does not.
  EXPECT_TRUE(ids.count(solid));
  EXPECT_FALSE(ids.count(line));
  EXPECT_EQ(VxDbSection().enableLiveSection(true), Velt::NotInDatabase);

  // A section on a locked layer can also be switched on and off.
  enable(first, true);
  VxDbObjectPointer<VxDbLayerTableRecord>(VxDbObjectPointer<VxDbSection>(first)->layerId(), VxDb::kForWrite)
    ->setIsLocked(true);
  // The newcomer gets a layer of its own, so the lock concerns only the section that must be
  // switched off when the newcomer goes live.
  VxDbSection* other = straightSection().release();
  other->setLayer(L"Free");
  VxDbObjectId free;
  {
    auto* layer = new VxDbLayerTableRecord;
    layer->setName(L"Free");
    VxDbObjectPointer<VxDbLayerTable> layers(drawing.layerTableId(), VxDb::kForWrite);
    ASSERT_EQ(layers->add(layer, free), 0);
    layer->close();
  }
  other->setLayer(free);
  enable(post(drawing, other), true);
  EXPECT_FALSE(isLive(first));
}

TEST_F(SectionManager, copies)
{
  VxDbDatabase drawing;
  const VxDbObjectId source = postSection(drawing);
  enable(source, true);
  // The layer name differs from the default "0", so it shows whether a copy took over the contents
  // of the settings or just got fresh ones.
  VxDbObjectPointer<VxDbSectionSettings>(VxDbObjectPointer<VxDbSection>(source)->getSettings(), VxDb::kForWrite)
    ->setLayer(VxDbSectionSettings::k2dSection, VxDbSectionSettings::kIntersectionFill, L"Cuts");
  const auto expectOwnSettings = [&](const VxDbObjectId& id) {
    const VxDbObjectId settings = VxDbObjectPointer<VxDbSection>(id)->getSettings();
    EXPECT_NE(settings, VxDbObjectPointer<VxDbSection>(source)->getSettings());
    const VxDbObjectPointer<VxDbSectionSettings> opened(settings);
    // A failed assertion leaves only this lambda, and the test goes on after the call.
    ASSERT_TRUE(opened);
    EXPECT_EQ(VxString(opened->layer(VxDbSectionSettings::k2dSection, VxDbSectionSettings::kIntersectionFill)),
              L"Cuts");
  };

  VxDbObjectIdArray ids;
  ids.append(source);
  VxDbIdMapping mapping(&drawing, &drawing);
  ASSERT_EQ(drawing.deepClone(ids, drawing.modelSpaceId(), mapping), 0);
  // The pair is looked up by its key, the source, and compute fills in the id of the copy.
  VxDbIdPair pair(source);
  ASSERT_TRUE(mapping.compute(pair));
  EXPECT_EQ(names(drawing), (Names{L"Section", L"Section (2)"}));
  EXPECT_TRUE(isLive(source));
  // At most one section of a drawing is live, so the copy must not take this state over from its
  // source.
  EXPECT_FALSE(isLive(pair.value()));
  expectOwnSettings(pair.value());

  // This copy is outside the drawing until it is posted, and it too must end up with settings of
  // its own.
  VxRxObject* const clone = VxDbObjectPointer<VxDbSection>(source)->clone();
  expectOwnSettings(post(drawing, VxDbSection::cast(clone)));
}

TEST_F(SectionManager, othersAreTold)
{
  struct Reactor : VxDbSectionReactor
  {
    void startOperateGrip(VxDbGripData*, const VxDbObjectId&) override { ++starts; }
    void endOperateGrip(VxDbGripData*, const VxDbObjectId&) override { ++ends; }
    int starts = 0, ends = 0;
  } reactor;
  VxDbSectionReactorService& service = VxDbSectionReactorService::instance();
  service.addReactor(&reactor);
  // A second registration has no effect, so one event raises starts to 1 and not to 2. The second
  // removal must do no harm either.
  service.addReactor(&reactor);
  service.fireEventToStartOperateGrip(nullptr, {});
  service.removeReactor(&reactor);
  service.removeReactor(&reactor);
  service.fireEventToEndOperateGrip(nullptr, {});
  EXPECT_EQ(reactor.starts, 1);
  EXPECT_EQ(reactor.ends, 0);

  // A reactor that removes itself and all later ones while it is notified.
  struct Remover : VxDbSectionReactor
  {
    void startOperateGrip(VxDbGripData*, const VxDbObjectId&) override
    {
      // The service is still going through its reactors while this loop shortens its list. Those
      // behind must be skipped, not called through stale entries.
      for (VxDbSectionReactor* const other : others)
        VxDbSectionReactorService::instance().removeReactor(other);
    }
    void endOperateGrip(VxDbGripData*, const VxDbObjectId&) override {}
    std::vector<VxDbSectionReactor*> others;
  } remover;
  Reactor behind[2];
  remover.others = {&remover, &behind[0], &behind[1]};
  // The remover is added first, so both others are still waiting when it is notified. It also
  // takes all three local objects out of the service before they go out of scope.
  for (VxDbSectionReactor* const one : remover.others)
    service.addReactor(one);
  service.fireEventToStartOperateGrip(nullptr, {});
  EXPECT_EQ(behind[0].starts + behind[1].starts, 0);

  VxDbDatabase drawing;
  const VxDbObjectId section = postSection(drawing);
  const auto touchLayer = [&] {
    vxgiTakeRegenQueue();
    VxDbObjectPointer<VxDbLayerTableRecord> layer(VxDbObjectPointer<VxDbSection>(section)->layerId(), VxDb::kForWrite);
    layer->setIsPlottable(!layer->isPlottable());
    // The layer is closed before the queue is read. Otherwise it would stay open for writing until
    // the lambda returns.
    layer.close();
    const std::vector<VxDbObjectId> queued = vxgiTakeRegenQueue();
    return std::count(queued.begin(), queued.end(), section) == 1;
  };
  // Only a live section has to be drawn again when its layer changes.
  EXPECT_FALSE(touchLayer());
  enable(section, true);
  EXPECT_TRUE(touchLayer());
}

}   // namespace
