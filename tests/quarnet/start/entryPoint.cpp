/*
 * Drives the module through its entry point and checks what each message leaves behind: registered
 * classes, protocol extensions, host services and the schema of kernel bodies. The class registry
 * and the pointer to the host services are shared by the whole process. Tests that queue an
 * extension or leave the module unloaded therefore run their helper in a process of its own, and
 * those that alter shared state in place put it back before they end. Message 1 has to come before
 * an extension or service is used, and message 2 takes them away again.
 */
#include "../assoc/followedCurves.h"
#include "aborts.h"
#include "body/booleanExtensions.h"
#include "dbAdaptors.h"
#include "dbDataStore.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbServices.h"
#include "ownProcess.h"
#include "rxAttributes.h"
#include "rxLinker.h"
#include "rxRegistry.h"
#include "solid/db3dSolid.h"
#include "surfaces/profiles/db3dProfile.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <memory>

// Declared by hand. C linkage puts no parameter types into the name, so the linker would not
// notice if this differed from the definition.
extern "C" int vxrxEntryPoint(int message, void* appHandle);

namespace {

// The least that can be queued as a union extension. It computes nothing, so the tests can call it
// without any geometry.
class FirstUnion : public VxDbUnionPE
{
public:
  static VxRxClass* desc()
  {
    static VxRxClass* holder = nullptr;
    // The class names VxDbUnionPE as its parent, and it is VxDbUnionPE that unionOfSolids() asks
    // for.
    return vxrxInit(holder, L"FirstUnion",
                    [] { return newVxRxClass(L"FirstUnion", L"VxDbUnionPE", 0, nullptr, nullptr, nullptr); });
  }
  static VxRxObject* create() { return new FirstUnion; }
  VxRxClass* isA() const override { return desc(); }
  // Neither entity is dereferenced, so followTheMessages() may pass null for both. The first one
  // is handed back as the result.
  Velt::ErrorStatus unite(VxDbEntity* first, VxDbEntity*, VxDbEntity*& newEntity) override
  {
    newEntity = first;
    return Velt::ErrorStatus(0);
  }
};

// Returns null as long as no union extension is attached to the class of solids. The checks before
// message 1 and after message 2 depend on that.
VxDbUnionPE* unionOfSolids()
{
  return static_cast<VxDbUnionPE*>(VxDb3dSolid::desc()->queryX(VxDbUnionPE::desc()));
}

// An extension that is queued under the module's name must exist from message 1 (initialise) to message 2 (unload), however often
// the module gets them. So must the services that the host gets from the module.
void followTheMessages()
{
  // Functions are queued here, not objects. Nothing may be attached to the solids until message 1
  // arrives, which the next line checks.
  vxrxQueuePEForInit(L"quarnetpmx", FirstUnion::desc, FirstUnion::create, VxDb3dSolid::desc);
  EXPECT_EQ(unionOfSolids(), nullptr);
  // The second round shows that the first one did not use up the queue: the extension has to come
  // back after an unload.
  for (int round = 0; round < 2; ++round)
  {
    EXPECT_EQ(vxrxEntryPoint(1, nullptr), 0);
    VxDbUnionPE* found = unionOfSolids();
    ASSERT_NE(found, nullptr);
    EXPECT_TRUE(VxDbCore2dKelServices::host() && VxDbSplineServices::host() && VxDbSectionServices::host());
    VxDbEntity* united = nullptr;
    // Calls through the pointer, to show that there is a working object behind it and not just an
    // entry.
    EXPECT_EQ(found->unite(nullptr, nullptr, united), 0);
    EXPECT_EQ(vxrxEntryPoint(3, nullptr), 0);
    // Message 3 must leave the extension alone, so the very same object is expected.
    EXPECT_EQ(unionOfSolids(), found);
    EXPECT_EQ(vxrxEntryPoint(2, nullptr), 0);
    EXPECT_EQ(unionOfSolids(), nullptr);
    // Joined by "or", so a single service that outlives the unload fails the check.
    EXPECT_FALSE(VxDbCore2dKelServices::host() || VxDbSplineServices::host() || VxDbSectionServices::host());
  }
}

// A surface on the edge of another one, which follows a line. Copies must still follow their line after the module was unloaded.
void copyAfterTheUnload()
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {3, 0, 0})), wall = FollowedCurves::extrude(drawing, line);
  // The profile of the second surface is an edge of the first one. The roof thus follows the line
  // only by way of the wall.
  VxDb3dProfile edge(FollowedCurves::pathOf(wall, VxDbSubentId(VxDb::kEdgeSubentType, 2)));
  VxDbSweepOptions options;
  VxDbObjectId roof;
  ASSERT_EQ(VxDbSurface::createExtrudedSurface(&edge, {0, 4, 0}, options, true, roof), 0);

  // The order matters: the surfaces are made while the module is loaded, but they are copied and
  // evaluated after the unload.
  vxrxEntryPoint(2, nullptr);
  VxDbDatabase* made = nullptr;
  ASSERT_EQ(drawing.wblock(made, listOf({line, wall, roof})), 0);
  const std::unique_ptr<VxDbDatabase> copy(made);
  // Only the copied line is changed. Opening any other object as a line fails, so the walk passes
  // over it, and the surfaces can only change by following.
  FollowedCurves::command(*copy, [&] {
    for (VxDbHandleTableIterator walk(made); !walk.done(); walk.step())
      if (const VxDbObjectPointer<VxDbLine> copied(walk.id(), VxDb::kForWrite); copied)
        copied->setEndPoint({7, 0, 0});
  });
  double area = 0;
  for (VxDbHandleTableIterator walk(made); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDbSurface>(walk.id()))
      area += areaAt(walk.id());
  // The wall is 5 high and the roof 4 deep. At the new length of 7 that makes 35 + 28 = 63. At the
  // old length of 3 it would still be 15 + 12 = 27.
  EXPECT_NEAR(area, 7 * 5 + 7 * 4, 1e-6);
}

}   // namespace

TEST(EntryPoint, RegistersTheClassesThatStand)
{
  const struct
  {
    const wchar_t *name, *parent, *dxfName;
    int version, proxyFlags, number;
  } entities[] = {
    {L"VxDbRegion", L"VxDbEntity", L"REGION", 19, 0, 37}, {L"VxDb3dSolid", L"VxDbEntity", L"3DSOLID", 19, 0, 38},
    {L"VxDbBody", L"VxDbEntity", L"BODY", 19, 0, 39},     {L"VxDbHelix", L"VxDbSpline", L"HELIX", 26, 4095, 0},
    {L"VxDbSubDMesh", L"VxDbEntity", L"MESH", 29, 0, 0},
  };
  for (const auto& expected : entities)
  {
    SCOPED_TRACE(vxToUtf8(expected.name));
    const VxRxClass* one = vxrxFindVxRxClass(expected.name);
    ASSERT_NE(one, nullptr);
    EXPECT_STREQ(one->myParent()->name(), expected.parent);
    // Both lookups must lead to the same class object, so pointers are compared and not names.
    EXPECT_EQ(vxrxFindClassByDxfName(expected.dxfName), one);
    EXPECT_STREQ(one->appName(), L"Plexmod Classes");
    EXPECT_EQ(one->dwgVersion(), expected.version);
    EXPECT_EQ(one->maintVersion(), 0);
    EXPECT_EQ(one->proxyFlags(), expected.proxyFlags);
    EXPECT_EQ(vxrxGetClassId(one), expected.number);
    const auto* const shown =
      vxrxCast<VxRxLocalizedNameAttribute>(one->attributes().get(VxRxLocalizedNameAttribute::desc()));
    ASSERT_NE(shown, nullptr);
    VxString text;
    // The attribute holds the number of a resource. The text itself must be there too, or the
    // class would have no name to show.
    EXPECT_TRUE(vxResourceText(shown->id(), text));
    const std::unique_ptr<VxRxObject> made(one->create());
    EXPECT_EQ(made->isA(), one);
  }

  const wchar_t* extensions[] = {L"VxDbInterferencePE", L"VxDbUnionPE", L"VxDbSubtractPE", L"VxDbIntersectPE",
                                 L"VxDbImprintPE",      L"VxDbSlicePE", L"VxDbSectionPE"};
  for (const wchar_t* name : extensions)
  {
    SCOPED_TRACE(vxToUtf8(name));
    const VxRxClass* one = vxrxFindVxRxClass(name);
    ASSERT_NE(one, nullptr);
    EXPECT_STREQ(one->myParent()->name(), L"VxRxObject");
    EXPECT_EQ(one->dxfName(), nullptr);
    // These classes are only interfaces: they have no DXF name and cannot make an object of
    // themselves.
    EXPECT_EQ(one->create(), nullptr);
  }
  // The other extensions can be created by the host.
  for (const wchar_t* name :
       {L"VxDbAssocActionPersSubentManagerPE", L"VxDbAssocSolidPersSubentManagerPE",
        L"VxDbAssocKelBasedEntityEquivalencePE", L"VxDbKelBasedEntityRevisionGuidPE", L"VxDb3dSolidProfilePE"})
  {
    const VxRxClass* const one = vxrxFindVxRxClass(name);
    const std::unique_ptr<VxRxObject> made(one->create());
    EXPECT_TRUE(made && made->isA() == one) << vxToUtf8(name);
  }
}

TEST(EntryPoint, ForeignClassOfTheSameNameStopsTheHost)
{
  auto* classes = vxrxCast<VxRxDictionary>(vxrxSysRegistry()->at(L"ClassDictionary"));
  ASSERT_NE(classes, nullptr);
  VxRxClass* const own = VxDbUnionPE::desc();
  // Registering once more is harmless as long as the name still belongs to the same class.
  EXPECT_EQ(VxDbUnionPE::rxInit(), own);
  classes->atPut(L"VxDbUnionPE", VxDbSlicePE::desc());
  EXPECT_STREQ(abortText([] { VxDbUnionPE::rxInit(); }), L"Class mismatch");
  // The other tests of this process look the class up by name, so the right entry has to return.
  classes->atPut(L"VxDbUnionPE", own);
}

TEST(EntryPoint, SchemaOfKernelBodiesStands)
{
  IVxDsSchemaEditor* editor = nullptr;
  VxDbDs::getVxDsSchemaManager()->newSchema(L"VxDb3DSolid_KEL_Data", editor);
  // The name is already taken by the schema of the module, so no editor is handed out for a new
  // one.
  EXPECT_EQ(editor, nullptr);
}

TEST(EntryPoint, QueuedExtensionFollowsTheMessages)
{
  RUN_IN_OWN_PROCESS(followTheMessages());
}

TEST(EntryPoint, CopiesKeepFollowingAfterAnUnload)
{
  RUN_IN_OWN_PROCESS(copyAfterTheUnload());
}

// Without host services the module must still start, but it does not allow the linker to unload it.
TEST(EntryPoint, StartsWithoutHostServices)
{
  // A reference to the pointer itself, so that an assignment replaces the services for the whole
  // process.
  VxDbHostApplicationServices*& current = *VxDbHostApplicationServices::getRefPtr();
  VxDbHostApplicationServices* const kept = current;
  // The null pointer comes first. The last round then restores the original services and leaves
  // the module started with them.
  for (VxDbHostApplicationServices* services : {static_cast<VxDbHostApplicationServices*>(nullptr), kept})
  {
    current = services;
    EXPECT_EQ(vxrxEntryPoint(2, nullptr), 0);
    EXPECT_EQ(vxrxEntryPoint(1, nullptr), 0);
  }
}
