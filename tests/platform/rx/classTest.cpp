#include "aborts.h"
#include "rxAttributes.h"
#include "rxRegistry.h"

#include <gtest/gtest.h>

#include <thread>

namespace {
VxRxClass* define(const wchar_t* name, const wchar_t* parent, VxRxCreateFn create = nullptr)
{
  return newVxRxClass(name, parent, 0, create, nullptr, nullptr);
}

struct Part : VxRxObject
{
  static VxRxClass* holder;
  static VxRxClass* desc() { return vxrxDesc(holder, L"Part"); }
  static VxRxClass* rxInit()
  {
    return vxrxInit(
      holder, L"Part",
      [] {
        return newVxRxClass(
          L"Part", L"VxRxObject", 26, 1, 4095, [] { return static_cast<VxRxObject*>(new Part); }, L"PART",
          L"Test Classes", nullptr);
      },
      281);
  }
  VxRxClass* isA() const override { return desc(); }
  Velt::ErrorStatus copyFrom(const VxRxObject* other) override
  {
    const Part* part = vxrxCast<Part>(other);
    if (!part)
      return Velt::InvalidInput;
    weight = part->weight;
    return Velt::Ok;
  }
  int weight = 0;
};
VxRxClass* Part::holder = nullptr;
}   // namespace

TEST(RxClass, parentsAreFoundInAnyOrderOfRegistration)
{
  vxrxBeginClassObjectInitialization();
  VxRxClass* leaf = define(L"Leaf", L"Twig");
  VxRxClass* twig = define(L"Twig", L"Branch");
  VxRxClass* branch = define(L"Branch", L"VxRxObject");
  vxrxEndClassObjectInitialization();

  EXPECT_EQ(leaf->myParent(), twig);
  EXPECT_TRUE(leaf->isDerivedFrom(branch));
  EXPECT_TRUE(leaf->isDerivedFrom(leaf));
  EXPECT_TRUE(leaf->isDerivedFrom(VxRxObject::desc()));
  EXPECT_FALSE(branch->isDerivedFrom(leaf));
  EXPECT_FALSE(leaf->isDerivedFrom(nullptr));
}

TEST(RxClass, withoutItsParentStopsTheProcess)
{
  const VxString outside = abortText([] { define(L"Orphan", L"Nobody"); });
  EXPECT_NE(std::wcsstr(outside, L"Orphan"), nullptr);
  EXPECT_NE(std::wcsstr(outside, L"Nobody"), nullptr);

  vxrxBeginClassObjectInitialization();
  define(L"Hen", L"Egg");
  define(L"Egg", L"Hen");
  EXPECT_FALSE(abortText(vxrxEndClassObjectInitialization).isEmpty()) << "a circle has no root";
}

TEST(RxClass, abortSaysWhyBeforeTheProcessEnds)
{
  EXPECT_DEATH(vxrx_abort_file_line(L"colour cannot be closed", L"entity", 134),
               "colour cannot be closed .entity, line 134");
}

TEST(RxClass, registersOnceAndKeepsItsObject)
{
  // If the host has already registered a class of this name, that class object must be used.
  VxRxClass* known = define(L"Part", L"VxRxObject");
  EXPECT_EQ(known->create(), nullptr);

  ASSERT_EQ(Part::rxInit(), known);
  EXPECT_EQ(Part::rxInit(), known);
  EXPECT_EQ(vxrxFindVxRxClass(L"Part"), known);
  EXPECT_EQ(vxrxFindClassByDxfName(L"PART"), known);
  EXPECT_EQ(std::count(vxrxAllClasses().begin(), vxrxAllClasses().end(), known), 1);
  EXPECT_EQ(known->dwgVersion(), 26);
  EXPECT_EQ(known->maintVersion(), 1);
  EXPECT_EQ(known->proxyFlags(), 4095);
  EXPECT_STREQ(known->appName(), L"Test Classes");
  ASSERT_EQ(known->attributes().count(), 1);
  EXPECT_EQ(static_cast<VxRxLocalizedNameAttribute*>(known->attributes().get(VxRxLocalizedNameAttribute::desc()))->id(),
            281);

  Part part;
  part.weight = 7;
  const std::unique_ptr<VxRxObject> copy(part.clone());
  ASSERT_NE(vxrxCast<Part>(copy.get()), nullptr);
  EXPECT_EQ(vxrxCast<Part>(copy.get())->weight, 7);

  auto* classes = static_cast<VxRxDictionary*>(vxrxSysRegistry()->at(L"ClassDictionary"));
  classes->atPut(L"Part", define(L"Impostor", nullptr));
  EXPECT_STREQ(abortText([] { Part::rxInit(); }), L"Class mismatch");
  classes->atPut(L"Part", known);
}

TEST(RxClass, descriptorAsksAgainUntilTheClassExists)
{
  VxRxClass* holder = nullptr;
  EXPECT_EQ(vxrxDesc(holder, L"Late"), nullptr);
  VxRxClass* late = define(L"Late", nullptr);
  EXPECT_EQ(vxrxDesc(holder, L"Late"), late);
  EXPECT_EQ(holder, late);
}

namespace {
// The classes Entity, Solid and Wedge, each derived from the one before, and likewise the protocols Union and
// SurfaceUnion.
struct Extensions : testing::Test
{
  VxRxClass* entity = define(L"Entity", L"VxRxObject");
  VxRxClass* solid = define(L"Solid", L"Entity");
  VxRxClass* wedge = define(L"Wedge", L"Solid");
  VxRxClass* unite = define(L"Union", L"VxRxObject");
  VxRxClass* surfaceUnion = define(L"SurfaceUnion", L"Union");
  VxRxObject a, b, c;

  ~Extensions() override
  {
    for (VxRxClass* cls : {entity, solid, wedge})
      for (VxRxClass* protocol : {unite, surfaceUnion})
        cls->delX(protocol);
  }
};
}   // namespace

TEST_F(Extensions, nearestClassWinsThenTheExactProtocol)
{
  entity->addX(unite, &a);
  EXPECT_EQ(wedge->queryX(unite), &a);
  EXPECT_EQ(wedge->queryX(surfaceUnion), nullptr) << "a general extension does not stand in for a special one";

  solid->addX(surfaceUnion, &b);
  EXPECT_EQ(wedge->queryX(unite), &b);
  EXPECT_EQ(entity->queryX(unite), &a);

  EXPECT_EQ(solid->addX(unite, &c), nullptr);
  EXPECT_EQ(wedge->queryX(unite), &c);
  EXPECT_EQ(wedge->queryX(surfaceUnion), &b);

  EXPECT_EQ(solid->addX(unite, &a), &c);
  EXPECT_EQ(solid->delX(unite), &a);
  EXPECT_EQ(solid->delX(unite), nullptr);
  EXPECT_EQ(wedge->queryX(unite), &b);
}

TEST_F(Extensions, areFoundWhileOthersComeAndGo)
{
  entity->addX(unite, &a);
  std::atomic<bool> done{false};
  std::thread drawing([&] {
    while (!done)
      if (VxRxObject* found = wedge->queryX(unite); found != &a && found != &b)
        ADD_FAILURE();
  });
  for (int i = 0; i < 20000; ++i)
  {
    solid->addX(surfaceUnion, &b);
    solid->delX(surfaceUnion);
  }
  done = true;
  drawing.join();
}

namespace {
struct Counted : VxRxObject
{
  static int alive;
  Counted() { ++alive; }
  ~Counted() override { --alive; }
};
int Counted::alive = 0;
}   // namespace

TEST(RxQueuedExtensions, liveFromInitToTerm)
{
  const VxRxDescFn target = [] { return vxrxFindVxRxClass(L"QueueTarget"); };
  const VxRxDescFn other = [] { return vxrxFindVxRxClass(L"QueueOther"); };
  const VxRxDescFn protocol = [] { return vxrxFindVxRxClass(L"QueueProtocol"); };
  const VxRxDescFn missing = [] { return vxrxFindVxRxClass(L"QueueMissing"); };
  const VxRxCreateFn create = [] { return static_cast<VxRxObject*>(new Counted); };
  vxrxQueuePEForInit(L"module", protocol, create, target);
  vxrxQueuePEForInit(L"module", protocol, create, other);
  vxrxQueuePEForInit(L"module", protocol, create, missing);
  vxrxQueuePEForInit(L"neighbour", protocol, create, target);
  for (const wchar_t* name : {L"QueueTarget", L"QueueOther", L"QueueProtocol"})
    define(name, nullptr);

  for (int load = 0; load < 2; ++load)
  {
    vxrxInitPEsForModule(L"module");
    vxrxInitPEsForModule(L"module");
    EXPECT_EQ(Counted::alive, 2);
    EXPECT_NE(target()->queryX(protocol()), nullptr);
    EXPECT_NE(target()->queryX(protocol()), other()->queryX(protocol()));

    // An extension that other code has attached in the meantime must stay.
    VxRxObject foreign;
    other()->addX(protocol(), &foreign);
    vxrxTermPEsForModule(L"module");
    EXPECT_EQ(Counted::alive, 0);
    EXPECT_EQ(target()->queryX(protocol()), nullptr);
    EXPECT_EQ(other()->delX(protocol()), &foreign);
  }
}
