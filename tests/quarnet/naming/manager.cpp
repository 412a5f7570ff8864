// Tests of the manager's step numbers, of how these survive undo and files, and of the ids that are stored on objects.
#include "assocPersSubent.h"
#include "dbCurves.h"
#include "dbFile.h"
#include "dbMemoryFiler.h"
#include "dbServices.h"
#include "namedSolids.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "naming/dbAssocPersSubentManagerMirroredStepIdsCollector.h"
#include "ownProcess.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "throughFile.h"

// Checks how the manager of a drawing hands out numbers for steps and names, and which of them
// survive undo, saving and opening. A step is either purgeable or protected, and it stays in a
// file that is opened again only if it is protected or something uses it. Tests that switch naming
// off for the host run each stage in a copy of the process, so that the setting does not reach
// other stages. The stages share only a file, so each one must save before the next one reads.
TEST_F(NamedSolids, ADrawingHasOneManager)
{
  VxDbDatabase empty;
  EXPECT_FALSE(Manager::hasManager(&empty));
  EXPECT_TRUE(Manager::getInstanceFromDatabase(&empty, false, L"").isNull());
  const VxDbObjectId id = Manager::getInstanceFromDatabase(&empty, true, L"");
  EXPECT_FALSE(id.isNull());
  EXPECT_EQ(Manager::getInstanceFromDatabase(&empty, true), id);
  EXPECT_TRUE(Manager::hasManager(&empty));

  const ManagerPtr manager(id, VxDb::kForWrite);
  EXPECT_EQ(manager->status(), 2u);
  const UInt32 steps[] = {manager->createNewStep(true), manager->createNewStep(true), manager->createNewStep(false)};
  EXPECT_LT(0u, steps[0]);
  EXPECT_LT(steps[0], steps[1]);
  EXPECT_LT(steps[1], steps[2]);
  EXPECT_TRUE(manager->isIdPurgeable(steps[0]));
  EXPECT_FALSE(manager->isIdPurgeable(steps[2]));
  EXPECT_TRUE(manager->isValidStep(0));
  EXPECT_FALSE(manager->isValidStep(steps[2] + 1));
  VxDbAuditInfo info(true);
  EXPECT_EQ(manager->auditStep(steps[2] + 1, &info), Velt::CannotFix);
  EXPECT_EQ(info.numErrors(), 1);
  manager->setStatus(Manager::kNoNewIds);
  EXPECT_EQ(manager->createNewStep(true), 0u);
}

TEST_F(NamedSolids, UndoTakesEverythingBackButTheNumbers)
{
  // Posted before the undo group, so the box and its own step stay when the group is undone.
  const VxDbObjectId id = postBox(drawing, 10, 10, 10);
  UInt32 newStep = 0, edge = 0;
  // One undo has to take back the step, its mark as a solid and the name of the edge together.
  ASSERT_EQ(vxdbBeginUndoGroup(&drawing), 0);
  newStep = managerOf(drawing)->createNewStep(false);
  managerOf(drawing)->reportSolidId(newStep);
  edge = idOfEdge(id, {5, 0, 5});
  ASSERT_EQ(vxdbEndUndoGroup(&drawing), 0);

  // The four answers must agree: with the step in place it is protected, marked as a solid, and
  // the edge has a name. Without it, all of this is gone, and the unknown number counts as
  // purgeable.
  const auto isThere = [&] {
    const ManagerPtr manager = managerOf(drawing);
    const bool steps = manager->isValidStep(newStep);
    EXPECT_EQ(manager->isIdPurgeable(newStep), !steps);
    EXPECT_EQ(manager->isSolidId(newStep), steps);
    EXPECT_EQ(manager->isValidPersSubent(edge), steps);
    return steps;
  };
  EXPECT_TRUE(isThere());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(isThere());
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_TRUE(isThere());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  // The counter does not go back with the undo. The edge got the last number before it, so a new
  // step must lie above that, although the name no longer exists.
  EXPECT_GT(managerOf(drawing)->createNewStep(true), edge);
}

// After the undo of its creation, a new manager must not reuse numbers: they may still be on bodies in the undo log or
// on the clipboard.
TEST_F(NamedSolids, AManagerThatUndoRemovedGoesOnCounting)
{
  VxDbDatabase empty;
  ASSERT_EQ(vxdbBeginUndoGroup(&empty), 0);
  // The drawing has no manager yet, so it is created inside the group and the undo removes the
  // whole object, not just a step.
  const UInt32 before = managerOf(empty)->createNewStep(true);
  ASSERT_EQ(vxdbEndUndoGroup(&empty), 0);
  ASSERT_EQ(vxdbUndo(&empty), 0);
  ASSERT_FALSE(Manager::hasManager(&empty));
  // This creates a second manager object, which must continue after the numbers of the first.
  EXPECT_GT(managerOf(empty)->createNewStep(true), before);
}

TEST_F(NamedSolids, OpeningADrawingDropsWhatNobodyUses)
{
  const VxDbObjectId solid = postBox(drawing, 10, 10, 10), line = ::post(drawing, new VxDbLine({0, 0, 0}, {1, 0, 0}));
  // Both steps are purgeable. Only the second one is then stored on the line, and this use is what
  // keeps it when the file is opened.
  const UInt32 unused = managerOf(drawing)->createNewStep(true), used = managerOf(drawing)->createNewStep(true);
  ASSERT_EQ(Manager::addUsedIdToObject(VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite).object(), used, L""), 0);

  for (const bool isText : {false, true})
  {
    const VxString path = file("used");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, isText, read), 0);
    const ManagerPtr manager = managerOf(read);
    EXPECT_FALSE(manager->isValidStep(unused));
    EXPECT_TRUE(manager->isValidStep(used));
    EXPECT_TRUE(manager->isValidStep(stepOf(solid)));
    EXPECT_TRUE(manager->isValidStep(step)) << "is protected";
    EXPECT_FALSE(manager->isIdPurgeable(step));

    VxDbDatabase reference(false);   // keeps unused steps, because other drawings may refer to them
    // Set before reading, because unused steps are dropped while the file is opened.
    reference.setXrefBlockId(drawing.modelSpaceId());
    ASSERT_EQ(isText ? reference.readDxf(path) : reference.readDrawing(path), 0);
    EXPECT_TRUE(managerOf(reference)->isValidStep(unused));
  }
}

TEST_F(NamedSolids, ADamagedRecordIsRefused)
{
  const ManagerPtr manager = managerOf(drawing);
  // More steps make the record longer, so that it can be cut inside the data of a step too.
  for (int i = 0; i < 3; ++i)
    manager->createNewStep(false);
  VxDbMemoryDwgFiler whole(&drawing);
  ASSERT_EQ(manager->dwgOutFields(&whole), 0);
  // Cuts the record after each byte, from nothing at all up to one byte less than the whole. Each
  // of these must be reported as an error.
  for (size_t length = 0; length < whole.byteCount(); ++length)
  {
    SCOPED_TRACE(length);
    VxDbMemoryDwgFiler part(&drawing);
    part.writeBytes(whole.buffer().bytes().data(), UInt32(length));
    // Writing leaves the filer at the end of the data, so it must go back to the start before it
    // is read.
    part.seek(0, 0);
    Manager read;
    EXPECT_NE(read.dwgInFields(&part), 0);
  }

  VxLyDxfOutFiler text(&drawing);
  ASSERT_EQ(manager->dxfOutFields(&text), 0);
  resbuf* const chain = text.getResbuf();
  const auto read = [&] {
    Manager one;
    VxLyDxfInFiler filer(&drawing, chain);
    const Velt::ErrorStatus status = one.dxfInFields(&filer);
    // A failed read must not leave half of the data behind: the step is known exactly when the
    // status is 0.
    EXPECT_EQ(one.isValidStep(step), status == 0);
    return status;
  };
  EXPECT_EQ(read(), 0);
  // The fifth item of the chain. Only its group code is changed below, and that alone must make
  // the whole read fail.
  resbuf* const engineData = chain->next->next->next->next;
  engineData->type = 91;
  EXPECT_EQ(read(), Velt::ForeignGroup);
  // Both reads used the same chain and left it in place, so it is released once, here.
  vxutRelRb(chain);
}

TEST_F(NamedSolids, ObjectsCarryIds)
{
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  const auto idsOf = [&] {
    VxArray<UInt32> ids;
    EXPECT_EQ(Manager::getUsedIdsAtObject(&line, ids, L""), 0);
    return listed(ids);
  };
  using Ids = std::vector<UInt32>;
  // Comes before any id is added, while the line has no extended data. Once there is data, a
  // missing id gives OutOfRange instead, as for 8 below.
  EXPECT_EQ(Manager::removeUsedIdFromObject(&line, 5, L""), Velt::NoExtendedData);
  EXPECT_EQ(Manager::addUsedIdToObject(nullptr, 5, L""), Velt::NoObject);
  // Zero is accepted but not stored, and a repeated id is stored again, so four calls leave three
  // entries.
  for (const UInt32 id : {0, 5, 7, 5})
    EXPECT_EQ(Manager::addUsedIdToObject(&line, id, L""), 0);
  EXPECT_EQ(idsOf(), (Ids{5, 7, 5}));
  EXPECT_EQ(Manager::removeUsedIdFromObject(&line, 5, L""), 0);
  // Only the first 5 is removed. Each use has its own entry, so the other one stays.
  EXPECT_EQ(idsOf(), (Ids{7, 5}));
  EXPECT_EQ(Manager::removeUsedIdFromObject(&line, 8, L""), Velt::OutOfRange);
  EXPECT_EQ(Manager::getStepIdForObject(&line, true, true), 0u) << "in no drawing";

  // No step is created if it cannot be stored on the object, which is open only for reading here.
  const VxDbObjectId id = ::post(drawing, new VxDbLine({0, 0, 0}, {1, 0, 0}));
  // The next step would get the number before + 1. If that number is unknown after the failed
  // call, no step was made in vain.
  const UInt32 before = managerOf(drawing)->createNewStep(true);
  {
    // The block closes the line again, because it could not be opened for writing below while this
    // pointer reads it.
    const VxDbObjectPointer<VxDbLine> opened(id);
    EXPECT_EQ(Manager::getStepIdForObject(opened.object(), true, true), 0u);
    EXPECT_FALSE(managerOf(drawing)->isValidStep(before + 1));
  }
  const VxDbObjectPointer<VxDbLine> opened(id, VxDb::kForWrite);
  const UInt32 own = Manager::getStepIdForObject(opened.object(), true, true);
  EXPECT_GT(own, before);
  // The second call finds the step on the line and returns it instead of making another.
  EXPECT_EQ(Manager::getStepIdForObject(opened.object(), true, true), own);
  EXPECT_EQ(Manager::removeStepIdFromObject(opened.object()), 0);
  // With false no new step is made, so the result is 0 once the stored one is removed.
  EXPECT_EQ(Manager::getStepIdForObject(opened.object(), false, true), 0u);
}

TEST_F(NamedSolids, MirroredStepsAreCollectedOnce)
{
  using Collector = VxDbAssocPersSubentManagerMirroredStepIdsCollector;
  // There is no collector for this drawing yet, so there is nothing to work with.
  EXPECT_EQ(Collector::letAssocPersSubentManagerMirrorCollectedStepIds(&drawing), Velt::InvalidInput);
  const Collector collector(&drawing);
  {
    const Collector second(&drawing);
  }
  EXPECT_TRUE(Collector::existsForDatabase(&drawing)) << "the first one still counts";
  // A repeated step and a zero may both be reported. Neither may make the mirroring below fail.
  for (const UInt32 id : {step, 0u, step})
    Collector::collectStepId(&drawing, id);
  EXPECT_EQ(Collector::letAssocPersSubentManagerMirrorCollectedStepIds(&drawing), 0);
  EXPECT_EQ(Collector::letAssocPersSubentManagerMirrorCollectedStepIds(&drawing), 0);
}

namespace {

// Sends one file through three processes. The first writes a protected step, the second opens and
// saves the file with naming off, and the third expects the step unchanged. The second one must
// carry the manager's data along without offering a manager.
void openWithoutNaming(const VxString& path)
{
  inCopyOfProcess([&] {
    VxDbDatabase drawing;
    const ManagerPtr manager = managerOf(drawing);
    const UInt32 step = manager->createNewStep(false);
    // The later processes know the step only by this number, so it has to be 1.
    EXPECT_EQ(step, 1u);
    manager->reportSolidId(step);
    EXPECT_EQ(drawing.saveDrawing(path), 0);
  });
  inCopyOfProcess([&] {
    (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(true);
    VxDbDatabase drawing(false);
    ASSERT_EQ(drawing.readDrawing(path), 0);
    // The file contains a manager, but this host must see none, and asking for one must not create
    // it.
    EXPECT_FALSE(Manager::hasManager(&drawing));
    EXPECT_TRUE(Manager::getInstanceFromDatabase(&drawing, true).isNull());
    EXPECT_EQ(stepOf(postBox(drawing, 1)), 0u);
    // Posting a box would normally need a manager. This shows that none was added to the drawing
    // on the way.
    EXPECT_EQ(drawing.classCount(Manager::desc()), 0);

    // A manager that is made directly, outside of a drawing, hands out nothing either.
    Manager alone;
    EXPECT_EQ(alone.status(), 0u);
    EXPECT_EQ(alone.createNewStep(true), 0u);
    EXPECT_FALSE(alone.isValidStep(1));
    // Writes over the same file, so the third process reads only what this one kept.
    EXPECT_EQ(drawing.saveDrawing(path), 0);
  });
  inCopyOfProcess([&] {
    VxDbDatabase drawing(false);
    ASSERT_EQ(drawing.readDrawing(path), 0);
    const ManagerPtr manager = managerOf(drawing);
    EXPECT_TRUE(manager->isValidStep(1));
    EXPECT_TRUE(manager->isSolidId(1));
    EXPECT_FALSE(manager->isIdPurgeable(1));
  });
}

}   // namespace

TEST_F(DrawnSolids, AHostWithoutNamingLeavesTheNamesAlone)
{
  RUN_IN_OWN_PROCESS(openWithoutNaming(file("names")));
}

namespace {

// Saves a surface without names in several file versions and opens it again with naming on.
// Versions 24 and 31 must come back with names, and a version above 31 without them.
void openOldSurface(const VxString& path)
{
  for (const int version : {24, 31, int(VxDb::kCurrentDwgVersion)})
  {
    SCOPED_TRACE(version);
    inCopyOfProcess([&] {
      (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(true);
      VxDbDatabase drawing;
      VxDbLine profile({0, 0, 0}, {10, 0, 0});
      VxDbSweepOptions options;
      auto* const surface = new VxDbExtrudedSurface;
      EXPECT_EQ(surface->createExtrudedSurface(&profile, {0, 0, 5}, options), 0);
      post(drawing, surface);
      EXPECT_EQ(drawing.saveDrawing(path, VxDb::VxDbDwgVersion(version)), 0);
    });
    inCopyOfProcess([&] {
      VxDbDatabase drawing(false);
      ASSERT_EQ(drawing.readDrawing(path), 0);
      int named = 0;
      // Goes through all objects of the drawing. The typed pointer is empty for an object that is
      // not a surface, which skips it.
      for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
        if (const VxDbObjectPointer<VxDbSurface> surface(walk.id()); surface)
        {
          named += Manager::doesBodyHaveAllMandatoryPersSubentNamingData(surface->getLockedKELBody());
          // The body is locked for the check and must be unlocked while the surface is still open.
          surface->unlockKELBody();
        }
      // The drawing has one surface, so the count is 0 or 1 and can be compared with the condition
      // directly.
      EXPECT_EQ(named, version <= 31);
    });
  }
}

}   // namespace

TEST_F(DrawnSolids, SurfacesOfEarlierReleasesAreNamedWhenOpened)
{
  RUN_IN_OWN_PROCESS(openOldSurface(file("old")));
}

// The solids of an external reference get their names in the drawing that shows it, and the names are saved in the file
// of the reference.
namespace {

// The first process saves a box without names, the second names one of its edges while the file is
// an external reference, and the third opens the file on its own to find the names there.
void nameInReference(const VxString& path)
{
  inCopyOfProcess([&] {
    (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(true);
    VxDbDatabase drawing;
    postBox(drawing, 10, 10, 10);
    EXPECT_EQ(drawing.saveDrawing(path), 0);
  });
  // Gives the first solid in the drawing, or a null id if there is none.
  const auto solidIn = [](VxDbDatabase& drawing) {
    for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
      if (walk.id().objectClass() == VxDb3dSolid::desc())
        return walk.id();
    return VxDbObjectId();
  };
  inCopyOfProcess([&] {
    VxDbDatabase drawing, reference(false);
    ASSERT_EQ(reference.readDrawing(path), 0);
    // Links the reference to the drawing that shows it, before anything is named.
    reference.setXrefBlockId(drawing.modelSpaceId());
    const VxDbObjectId id = solidIn(reference);
    BodyOf owner(id);
    // Makes sure that reading alone has not named the solid, so that the names found later come
    // from the call below.
    ASSERT_FALSE(Manager::doesBodyHaveAllMandatoryPersSubentNamingData(owner.body));
    ENTITY* edge = owner.topology().getEdges()[0].entity();
    const ManagerPtr manager = managerOf(drawing);
    // The manager belongs to the drawing, while the body and the solid belong to the reference.
    const UInt32 name = manager->createNewPersSubent(owner.body, edge, owner.solid.object(), false);
    EXPECT_NE(name, 0u);
    VxArray<ENTITY*> found;
    manager->getEntitiesFromPersSubentId(name, owner.body, owner.solid.object(), found);
    ASSERT_EQ(found.length(), 1);
    EXPECT_EQ(found[0], edge);
  });
  inCopyOfProcess([&] {
    VxDbDatabase drawing(false);
    ASSERT_EQ(drawing.readDrawing(path), 0);
    const VxDbObjectId id = solidIn(drawing);
    EXPECT_TRUE(Manager::doesBodyHaveAllMandatoryPersSubentNamingData(BodyOf(id).body));
    EXPECT_TRUE(managerOf(drawing)->isValidStep(stepOf(id)));
    // A purgeable step without a use would be dropped when the file is opened, and the names on
    // the body would then refer to an unknown step.
    EXPECT_FALSE(managerOf(drawing)->isIdPurgeable(stepOf(id))) << "nobody there keeps it";
  });
}

}   // namespace

TEST_F(DrawnSolids, ReferencedDrawingsKeepTheirNames)
{
  RUN_IN_OWN_PROCESS(nameInReference(file("reference")));
}

TEST_F(NamedSolids, IdsOfDependenciesComeBackAsTheirClass)
{
  const struct
  {
    VxDbAssocPersSubentId* id;
    VxRxClass* kind;
  } ids[] = {{new VxDbAssocIndexPersSubentId(2, 7), VxDbAssocIndexPersSubentId::desc()},
             {new VxDbAssocExternalIndexPersSubentId(1, 8), VxDbAssocExternalIndexPersSubentId::desc()},
             {new VxDbAssocKelBasedEntityPersSubentId(2, 6), VxDbAssocKelBasedEntityPersSubentId::desc()},
             {new VxDbAssocSimplePersSubentId(999999, 9), VxDbAssocSimplePersSubentId::desc()}};
  for (const auto& one : ids)
  {
    // Takes ownership before the first assertion, so the id is freed even if the test stops in
    // this round.
    const std::unique_ptr<VxDbAssocPersSubentId> written(one.id);
    VxDbMemoryDwgFiler filer(&drawing);
    ASSERT_EQ(VxDbAssocPersSubentId::dwgOut(&drawing, &filer, one.id), 0);
    filer.seek(0, 0);
    VxDbAssocPersSubentId* read = nullptr;
    // Only the filer is passed in, so the class of the new object must come from the written data.
    ASSERT_EQ(VxDbAssocPersSubentId::createObjectAndDwgInFields(&drawing, &filer, read), 0);
    const std::unique_ptr<VxDbAssocPersSubentId> owned(read);
    // Compares the exact class, because a base class could also hold the fields and would go
    // unnoticed otherwise.
    EXPECT_EQ(read->isA(), one.kind);
    EXPECT_EQ(read->subentType(nullptr, &drawing), one.id->subentType(nullptr, &drawing));
  }
}
