// Everything that is needed for a new class of the module with three numbers, and tests that this is enough.

#include "../../quarnet/drawnSolids.h"
#include "../../quarnet/properties/members.h"
#include "dbDxf.h"
#include "dbImpEntity.h"
#include "dbImpFieldsObject.h"
#include "dbMemoryFiler.h"
#include "dbUndo.h"
#include "moduleClass.h"
#include "properties/moduleProperty.h"

#include <unistd.h>

// --- the header

class ImpWasher;

// The accessors declared here are defined by the QUARNET_FIELD lines below, which tie each pair to
// a number of ImpWasher. The members for palettes call the same accessors.
class Washer : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(Washer, VxDbEntity, ImpWasher)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double radius() const;
  Velt::ErrorStatus setRadius(double radius);
  double width() const;
  Velt::ErrorStatus setWidth(double width);
  double height() const;
  Velt::ErrorStatus setHeight(double height);
};

// --- the implementation

class ImpWasher : public VxDbFiledByList<VxDbImpEntity>
{
public:
  using VxDbFiledByList::VxDbFiledByList;

  // All three start at 0, so a number that is lost on the way through a file cannot pass for one
  // that was set.
  double m_radius = 0, m_width = 0, m_height = 0;

protected:
  // This list is the only code for filing in the class. Saving, reading, undoing and cloning in
  // the tests below all get along with it. A number that is missing here would be lost, and the
  // order is part of what is stored.
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"Washer");
    fields.versions(90, 33, 91, 427);
    fields.required(40, m_radius);
    fields.required(41, m_width);
    fields.required(42, m_height);
  }
};

QUARNET_DEFINE_CLASS_WITH_IMP(Washer, ImpWasher)
QUARNET_FIELD(double, Washer, radius, setRadius, m_radius)
QUARNET_FIELD(double, Washer, width, setWidth, m_width)
QUARNET_FIELD(double, Washer, height, setHeight, m_height)

// --- the members that palettes show

const MemberRow members[] = {
  {L"Radius", member<Washer, &Washer::radius, &Washer::setRadius>, MemberUnit::length, 252, 0, L"Geometry", 1},
  {L"Width", member<Washer, &Washer::width, &Washer::setWidth>, MemberUnit::length, 127, 0, L"Geometry", 2},
  {L"Height", member<Washer, &Washer::height, &Washer::setHeight>, MemberUnit::length, 128, 0, L"Geometry", 3},
};
// The rows reach the class through Washer::makeMembers, which the registration below passes on.
QUARNET_MEMBERS(Washer, members)

// --- the registration

void registerWasher()
{
  // The function given here makes an empty washer whenever an object of the class is needed, for
  // instance when a drawing is read. It captures nothing and the caller takes over the object.
  newVxRxClass(
    L"Washer", L"VxDbEntity", 26, 0, 0, []() -> VxRxObject* { return new Washer; }, L"WASHER", L"Tests", nullptr,
    Washer::makeMembers, nullptr);
}

// --- the tests

namespace {

class NewClass : public testing::Test
{
protected:
  static void SetUpTestSuite() { registerWasher(); }

  // The caller owns the washer: one test posts it to a drawing, another keeps it in a unique_ptr.
  // The three numbers differ from each other and from the initial 0, so swapped or forgotten
  // fields are noticed.
  static Washer* made()
  {
    auto* washer = new Washer;
    washer->setRadius(5);
    washer->setWidth(2);
    washer->setHeight(0.5);
    return washer;
  }
  // The numbers are exact in binary and must come back unchanged, from text as well, so there is
  // no tolerance.
  static void expectSame(const Washer& washer)
  {
    EXPECT_EQ(washer.radius(), 5);
    EXPECT_EQ(washer.width(), 2);
    EXPECT_EQ(washer.height(), 0.5);
  }
};

TEST_F(NewClass, comesBackFromEveryFile)
{
  // The process number in the name keeps test runs that go on at the same time apart.
  const VxString path = vxFromUtf8(("/tmp/washer-" + std::to_string(::getpid())).c_str());
  // Each release is tried as binary and as text. The same path is used again, so a later round
  // overwrites the drawing of the one before.
  for (int version = 26; version <= VxDb::kCurrentDwgVersion; ++version)
    for (const bool isText : {false, true})
    {
      SCOPED_TRACE(std::to_string(version) + (isText ? " text" : " binary"));
      VxDbDatabase drawing, read(false);
      // The id belongs to the drawing that is saved. After reading, the matching object has to be
      // looked up in the other database.
      const VxDbObjectId id = post(drawing, made());
      const auto release = VxDb::VxDbDwgVersion(version);
      ASSERT_EQ(isText ? drawing.saveDxf(path.c_str(), release) : drawing.saveDrawing(path.c_str(), release), 0);
      ASSERT_EQ(isText ? read.readDxf(path.c_str()) : read.readDrawing(path.c_str()), 0);
      const VxDbObjectPointer<Washer> washer(counterpart(read, id));
      ASSERT_TRUE(washer);
      expectSame(*washer.object());
    }
  std::remove(vxToUtf8(path.c_str()).c_str());
}

TEST_F(NewClass, isUndoneAndCopied)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, made());
  // The temporary pointer closes the washer at the end of the statement, so the change is complete
  // before the next line opens it again.
  EXPECT_EQ(VxDbObjectPointer<Washer>(id, VxDb::kForWrite)->setWidth(3), 0);
  EXPECT_EQ(VxDbObjectPointer<Washer>(id)->width(), 3);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  // The washer is opened only after the undo. It still exists, so the undo took back the change of
  // the width and not the posting.
  const VxDbObjectPointer<Washer> undone(id);
  expectSame(*undone.object());
  const std::unique_ptr<Washer> copy(Washer::cast(undone->clone()));
  expectSame(*copy);
}

TEST_F(NewClass, isShownInPalettes)
{
  // The texts follow from the rows of the table: 252 appears as N252, the length unit as "unit 1",
  // and the 0 after it leaves out the D part.
  expectDescriptions(Washer::desc(), {"Radius: double unit 1 N252 Geometry 1", "Width: double unit 1 N127 Geometry 2",
                                      "Height: double unit 1 N128 Geometry 3"});
  // This washer is in no drawing. Its members can be read and set all the same.
  const std::unique_ptr<Washer> washer(made());
  EXPECT_EQ(get<double>(*washer, L"Width"), 2);
  EXPECT_EQ(set(*washer, L"Width", 3.0), 0);
  EXPECT_EQ(washer->width(), 3);
}

}   // namespace
