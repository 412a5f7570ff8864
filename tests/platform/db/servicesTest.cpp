// Tests for services around a drawing: settings in its header, values and members for palettes, links, centroids and
// external references.

#include "brick.h"
#include "dbCentroid.h"
#include "dbExtensions.h"
#include "dbHyperlink.h"
#include "dbOpen.h"
#include "dbResbuf.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "dbUnits.h"
#include "dbXref.h"
#include "part.h"
#include "rxQuery.h"
#include "vxFile.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {
// --- header

template<class T>
T other(const T& value)
{
  // Adding 1 to true would give true again, so a bool is negated instead.
  if constexpr (std::is_same_v<T, bool>)
    return !value;
  else
    return T(value + T(1));
}
// This overload and the next two ignore the present value. They show a change only where the
// setting does not already have the value returned here.
VxGePoint3d other(const VxGePoint3d&)
{
  return {1, 2, 3};
}
// The length is 1 (0.36 + 0.64), so a setter that normalizes its vector does not alter it.
VxGeVector3d other(const VxGeVector3d&)
{
  return {0, 0.6, 0.8};
}
VxCmColor other(const VxCmColor&)
{
  return VxCmColor::fromIndex(33);
}
// Finds the database through the id itself, so a setting of this type must already hold an id that
// belongs to a database.
VxDbObjectId other(const VxDbObjectId& id)
{
  return id.database()->paperSpaceId();
}

TEST(Header, everySettingIsUndoneAndFiled)
{
  VxDbDatabase database;
// Expanded once for each header value. The final redo leaves the changed value in place, which the
// files below are then compared with. The name in the message tells which setting failed.
#define SET(Type, name, setter, initial)                                                                               \
  {                                                                                                                    \
    const Type before = database.name(), after = other(before);                                                        \
    EXPECT_EQ(database.setter(after), Velt::Ok);                                                                       \
    EXPECT_TRUE(database.name() == after) << #name;                                                                    \
    vxdbUndo(&database);                                                                                               \
    EXPECT_TRUE(database.name() == before) << #name;                                                                   \
    vxdbRedo(&database);                                                                                               \
  }
  VXDB_HEADER_VALUES(SET)
  for (const bool isText : {false, true})
  {
    // The process id keeps runs that happen at the same time from using the same file.
    const VxString path = vxFromUtf8(("/tmp/header-" + std::to_string(::getpid())).c_str());
    ASSERT_EQ(isText ? database.saveDxf(path) : database.saveDrawing(path), Velt::Ok);
    VxDbDatabase read(false);
    ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), Velt::Ok);
    std::filesystem::remove(vxPath(path));
// Ids of two databases cannot be compared directly. Since other() has set each id to the paper
// space, the one read back must be the paper space of the new database.
#define COMPARE(Type, name, setter, initial)                                                                           \
  if constexpr (std::is_same_v<Type, VxDbObjectId>)                                                                    \
    EXPECT_EQ(read.name(), read.paperSpaceId()) << #name;                                                              \
  else                                                                                                                 \
    EXPECT_TRUE(read.name() == database.name()) << #name;
    VXDB_HEADER_VALUES(COMPARE)
  }
}

// --- members and values

TEST(Members, everyEntityShowsMaterialAndShadow)
{
  Brick::enroll();
  VxDbDatabase database;
  VxDbObjectPointer<Brick> brick(Brick::add(database, 1), VxDb::kForWrite);
  VxRxMemberQueryEngine* engine = VxRxMemberQueryEngine::theEngine();
  // The cast is unchecked, so both names have to belong to properties and not to another kind of
  // member.
  const auto* material = static_cast<VxRxProperty*>(engine->find(brick.object(), L"MaterialId", nullptr));
  const auto* shadow = static_cast<VxRxProperty*>(engine->find(brick.object(), L"ShadowDisplay", nullptr));
  ASSERT_TRUE(material && shadow);

  VxRxValue value;
  EXPECT_EQ(material->setValue(brick.object(), database.globalMaterial()), Velt::Ok);
  EXPECT_EQ(material->getValue(brick.object(), value), Velt::Ok);
  EXPECT_TRUE(value == VxRxValue(database.globalMaterial()));
  // The property holds an id, so a number is refused.
  EXPECT_EQ(material->setValue(brick.object(), 1.0), Velt::InvalidInput);
  // The class description is an object too, but not one that has this property.
  EXPECT_EQ(material->getValue(brick->isA(), value), Velt::WrongClass);

  EXPECT_EQ(shadow->getValue(brick.object(), value), Velt::Ok);
  EXPECT_TRUE(value == VxRxValue(VxDb::kShadowsCastAndReceive));
  EXPECT_EQ(shadow->setValue(brick.object(), VxDb::kShadowsReceive), Velt::Ok);
  EXPECT_EQ(shadow->getValue(brick.object(), value), Velt::Ok);
  EXPECT_TRUE(value == VxRxValue(VxDb::kShadowsReceive));
  // Leaves the brick open for reading only, and the setter has to report that instead of changing
  // the value.
  brick->downgradeOpen();
  EXPECT_EQ(shadow->setValue(brick.object(), VxDb::kShadowsIgnore), Velt::NotOpenForWrite);
}

TEST(Members, valuesAsText)
{
  VxDbDatabase database(false);
  const std::pair<VxRxValue, const wchar_t*> cases[] = {
    {VxGePoint3d(1, 2, 3), L"1.000000,2.000000,3.000000"},
    {addPart(database), L"1"},
    {VxCmColor::fromIndex(256), L"256"},
    {VxCmColor(VxCmEntityColor(1, 2, 3)), L"1,2,3"},
    {VxCmColor(VxCmEntityColor(1, 2, 3), L"Book", L"Red"), L"Book$Red"},
    {VxDb::kLnWtByLayer, L"-1"},
    {VxDbHyperlink::get(L"a", L"", L""), L"a"},
  };
  for (const auto& [value, text] : cases)
    EXPECT_EQ(value.toString(), text);
}

// The link is taken out of its collection, then the collection is deleted and the brick goes out
// of scope. Reading the link afterwards shows that it depends on neither of them.
TEST(Hyperlinks, areKeptAfterTheirEntityIsGone)
{
  Brick::enroll();
  VxDbHyperlink* first = nullptr;
  {
    Brick brick;
    auto* extension = static_cast<VxDbEntityHyperlinkPE*>(brick.queryX(VxDbEntityHyperlinkPE::desc()));
    ASSERT_TRUE(extension);
    VxDbHyperlinkCollection* links = nullptr;
    EXPECT_EQ(extension->getHyperlinkCollection(&brick, links, false, true), Velt::Ok);
    EXPECT_EQ(links->count(), 0);
    delete links;
    // Each link takes three strings, and the third is its sub-location. The seven strings
    // therefore make two links, and the incomplete third one is dropped.
    resbuf* data = vxutBuildList(1001, VxDbHyperlink::kApplication, 1000, L"http://a", 1000, L"A", 1000, L"#1", 1000,
                                 L"b", 1000, L"", 1000, L"", 1000, L"cut off");
    brick.setXData(data);
    vxutRelRb(data);
    EXPECT_EQ(extension->getHyperlinkCollection(&brick, links, false, true), Velt::Ok);
    EXPECT_EQ(links->count(), 2);
    first = links->item(0);
    // The caller deletes the collection it gets from each call, including the empty one above.
    delete links;
  }
  EXPECT_STREQ(first->subLocation(), L"#1");
}

// --- centroids

struct CountingCalculator : VxDbImpCentroidCalculatorBase
{
  Brick* brick = nullptr;
  int computed = 0;

  bool computeCentroid(VxGePoint3d& centroid) override
  {
    ++computed;
    // The result depends on the size, so a centroid kept from before a change would be noticed.
    centroid = {brick->brick()->size, 0, 0};
    return true;
  }
  const VxDbEntity* entity() const override { return brick; }
  // Reads the brick without a check for null. It relies on calculate() not coming here while
  // entity() returns null, as in the first call of the test below.
  bool canCompute() const override { return brick->brick()->size > 0; }
};

TEST(Centroids, areComputedAgainOnlyAfterAChange)
{
  Brick::enroll();
  Brick brick;
  CountingCalculator calculator;
  EXPECT_FALSE(calculator.calculate());
  calculator.brick = &brick;
  EXPECT_FALSE(calculator.calculate());
  // Goes straight to the implementation, past any setter. The calculator gets no message and has
  // to notice the changed size by itself.
  brick.brick()->size = 2;
  // The second call has to reuse the first result, so the counter stays at 1.
  EXPECT_TRUE(calculator.calculate() && calculator.calculate());
  EXPECT_EQ(calculator.computed, 1);
  brick.brick()->size = 3;
  EXPECT_TRUE(calculator.calculate());
  EXPECT_EQ(calculator.getPoint(), VxGePoint3d(3, 0, 0));
}

TEST(Centroids, aFactoryInFrontPassesOnWhatItDoesNotKnow)
{
  Brick::enroll();
  Brick brick;
  using Factory = VxDbCentroidCalculatorFactory;
  // Answers for one kind itself and hands the others to the built-in function. Without that second
  // branch, replacing the function would take the other kinds away.
  Factory::setFactoryFunction([](int kind, VxDbObject* object) -> IVxDbImpCentroidCalculator* {
    return kind == Factory::kAreaCentroid ? new CountingCalculator
                                          : Factory::CentroidCalculatorFactoryFunction(kind, object);
  });
  for (int kind : {Factory::kMiddleOfExtents, Factory::kAreaCentroid})
    EXPECT_TRUE(std::unique_ptr<IVxDbImpCentroidCalculator>(Factory::create(kind, &brick))) << kind;
  // Null brings the built-in function back, which has no calculator for this kind. The function is
  // shared by the whole process, so leaving the lambda in place would affect later tests.
  Factory::setFactoryFunction(nullptr);
  EXPECT_FALSE(Factory::create(Factory::kAreaCentroid, &brick));
}

// --- services

TEST(Services, fullTurns)
{
  VeltInternalServices& services = *(*VxDbHostApplicationServices::getRefPtr())->internalServices();
  constexpr double turn = 6.283185307179586;
  EXPECT_EQ(services.formatAngle(turn, 0, 0), L"0");
  // The flag is shared by the whole process and must be reset at the end. Without it a full turn
  // counts as 0.
  C360Allower::m_bAllow360 = true;
  EXPECT_EQ(services.formatAngle(turn, 0, 0), L"360");
  C360Allower::m_bAllow360 = false;
}

TEST(Services, lengthsAndAnglesInUnits)
{
  // Rounding may carry into the next larger unit: 23.999 becomes 24.00 inches and so 2'-0.00", and
  // 11.99 becomes 1'-0". Fractions are reduced, so 27.625 is 24 plus 3 5/8. A negative value that
  // rounds to zero loses its sign.
  const struct
  {
    double value;
    int units, precision;
    const wchar_t* text;
  } lengths[] =
    {
      {12.34561, 1, 4, L"1.2346E+01"},
      {12.34561, 2, 4, L"12.3456"},
      {-0.00001, 2, 4, L"0.0000"},
      {27.5, 3, 2, L"2'-3.50\""},
      {23.999, 3, 2, L"2'-0.00\""},
      {3.5, 3, 1, L"3.5\""},
      {27.625, 4, 4, L"2'-3 5/8\""},
      {-27.5, 4, 1, L"-2'-3 1/2\""},
      {11.99, 4, 4, L"1'-0\""},
      {0.25, 4, 4, L"1/4\""},
      {0, 4, 4, L"0\""},
      {27.625, 5, 4, L"27 5/8"},
      {1e300, 4, 0, L"1"},   // only the beginning is compared
      {2, 99, 1, L"2.0"},
    },
    angles[] = {
      {45, 0, 0, L"45"},
      {45.5, 1, 2, L"45d30'"},
      {-45.5, 1, 0, L"-46d"},
      {29.99999, 1, 4, L"30d0'0\""},
      {1.2345, 1, 6, L"1d14'4.20\""},
      {90, 2, 1, L"100.0g"},
      {180, 3, 4, L"3.1416r"},
      {0, 4, 2, L"E"},
      {30, 4, 2, L"N 60d0' E"},
      {135, 4, 0, L"N 45d W"},
      {180, 4, 0, L"W"},
      {-90, 4, 0, L"S"},
      {225, 4, 0, L"S 45d W"},
      {315, 4, 0, L"S 45d E"},
    };
  // Only as many characters are compared as the expected text has, so the result may go on after
  // them.
  for (const auto& one : lengths)
    EXPECT_EQ(VxDbUnits::length(one.value, one.units, one.precision).left(VxString(one.text).length()), one.text);
  // The table is in degrees, the function takes radians. 1.2345 degrees are 1 degree and 14.07
  // minutes, and 0.07 minutes are 4.20 seconds. Bearings count from north or south: 30 degrees
  // above east are 60 degrees from north.
  for (const auto& one : angles)
    EXPECT_EQ(VxDbUnits::angle(one.value * M_PI / 180, one.units, one.precision), one.text);

  // Texts use the units of the drawing that is being listed, otherwise those of the current drawing.
  VxDbDatabase imperial;
  imperial.setLunits(VxDbUnits::kArchitectural);
  {
    const VxDbUnitsInTexts units(&imperial);
    // The length is 12 + 3 inches. Its five characters are filled up with three spaces to the
    // width of 8.
    EXPECT_EQ(VxString::format(L"%8D|%R", 15, M_PI / 2), L"   1'-3\"|90");
  }
  // The units object has gone out of scope, so the architectural units no longer apply.
  EXPECT_EQ(VxString::format(L"%D", 15), L"15.0000");
}

TEST(Services, progress)
{
  // The calls share one progress state, which vxdbProgress returns. One step after the start gives
  // position 1.
  vxdbiXrefProgressMeter(kProgressStart);
  vxdbiXrefProgressMeter(kProgressRange, 5);
  vxdbiXrefProgressMeter(kProgressText, L"Joining");
  vxdbiXrefProgressMeter(kProgressStep);
  EXPECT_TRUE(vxdbProgress().isRunning);
  EXPECT_EQ(vxdbProgress().range, 5);
  EXPECT_EQ(vxdbProgress().position, 1);
  vxdbiXrefProgressMeter(kProgressEnd);
  EXPECT_FALSE(vxdbProgress().isRunning);
}

// --- references

TEST(XrefLocker, changesGoBackIntoTheFile)
{
  Brick::enroll();
  const VxString path = vxFromUtf8(("/tmp/xref-" + std::to_string(::getpid())).c_str());
  VxDbObjectId id;
  {
    VxDbDatabase database;
    id = Brick::add(database, 1);
    ASSERT_EQ(database.saveDrawing(path), Velt::Ok);
    EXPECT_EQ(VxDbXrefFileLocker(&database).status(), Velt::CannotOpenFile);   // the drawing was not read from a file
  }
  // Reads the file into a new database each time, so it sees what was saved and not what is in
  // memory. The brick is looked up by its handle, because its id belongs to another database.
  const auto sizeInFile = [&] {
    VxDbDatabase read(false);
    VxDbObjectId brick;
    read.readDrawing(path);
    read.getVxDbObjectId(brick, false, id.handle());
    EXPECT_FALSE(VxDbXrefFileLocker::isXrefDatabase(&read));
    return Brick::at(brick)->size;
  };

  VxDbDatabase reference(false), second(false);
  ASSERT_EQ(reference.readDrawing(path), Velt::Ok);
  ASSERT_EQ(second.readDrawing(path), Velt::Ok);
  // Setting a block id is what makes the database count as a reference. The model space serves
  // here because it is at hand.
  reference.setXrefBlockId(reference.modelSpaceId());
  EXPECT_TRUE(VxDbXrefFileLocker::isXrefDatabase(&reference));
  VxDbObjectId brick;
  reference.getVxDbObjectId(brick, false, id.handle());
  // The pass without saving comes first, because the file must still hold 1 when the second pass
  // checks it before the last release.
  for (const bool keeps : {false, true})
  {
    // Two lockers on the same database can hold the file together. A second database read from the
    // same file is refused meanwhile.
    VxDbXrefFileLocker lock(&reference), inner(&reference);
    EXPECT_EQ(lock.status(), Velt::Ok);
    EXPECT_EQ(VxDbXrefFileLocker(&second).status(), Velt::CannotOpenFile);
    {
      VxDbObjectPointer<Brick> open(brick, VxDb::kForWrite);
      open->assertWriteEnabled();
      open->brick()->size = 5;
    }
    if (!keeps)
      lock.doNotSaveBack();
    // The outer locker still holds the file, so nothing is written yet and the size in it remains
    // 1.
    inner.release();
    EXPECT_EQ(sizeInFile(), 1);
    // The last release writes the changes back, unless doNotSaveBack was called before it.
    lock.release();
    EXPECT_EQ(lock.status(), Velt::Ok);
    EXPECT_EQ(sizeInFile(), keeps ? 5 : 1);
  }
  EXPECT_EQ(VxDbXrefFileLocker(nullptr).status(), Velt::NoDatabase);
  std::filesystem::remove(vxPath(path));
}
}   // namespace
