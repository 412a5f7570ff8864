// Tests of bodies as text within tagged data.

#include "opmx/bodyText.h"
#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "kernel/kernelRuntime.h"
#include "opmx/bodyStream.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {
// A record with a body, followed by other groups.
struct BodyText : testing::Test
{
  // Owned by the fixture and deleted in its destructor. The tests only lend it to the functions
  // that save.
  BODY* box = nullptr;

  // The modeler is started before the first body is made. EXPECT is used because ASSERT cannot
  // return from a constructor.
  BodyText()
  {
    modelerStart();
    EXPECT_EQ(VxModeler::VxApp::box(2, 3, 4, box), Velt::Ok);
  }
  ~BodyText() override { VxModeler::Base::deleteEntity(box); }
};

// Each comparison adds 0 or 1. An empty chain gives 0.
int countOf(const resbuf* chain, int code)
{
  int count = 0;
  for (; chain; chain = chain->next)
    count += chain->type == code;
  return count;
}
}   // namespace

// Saves one box three times and then a group that belongs to someone else. Each body begins with
// one group 70, so the count of these is the count of bodies.
TEST_F(BodyText, comesBackAndLeavesTheNextGroupToItsOwner)
{
  VxDbDatabase db;
  VxLyDxfOutFiler out(&db);
  VxArray<ENTITY*> bodies;
  for (int i = 0; i < 3; ++i)
    bodies.append(box);
  ASSERT_EQ(vxdbModelerSaveEntitiesToDxfFiler(&out, bodies, &db, -1), Velt::Ok);
  out.writeItem(90, 7);
  resbuf* const chain = out.getResbuf();
  EXPECT_EQ(countOf(chain, 70), 3);

  VxLyDxfInFiler in(&db, chain);
  // The three calls share one filer without rewinding it, so each must stop exactly where the next
  // body begins.
  for (int i = 0; i < 3; ++i)
  {
    ENTITY* restored = nullptr;
    ASSERT_EQ(vxdbModelerRestoreEntityFromDxfFiler(&in, restored, nullptr, 7), Velt::Ok);
    EXPECT_EQ(VxModeler::Debug::getEntityCheckSum(*restored), VxModeler::Debug::getEntityCheckSum(*box));
    // Restored bodies belong to the caller.
    VxModeler::Base::deleteEntity(restored);
  }
  resbuf next;
  // Had the last restore read one group too many, the 90 would be gone.
  ASSERT_EQ(in.readItem(&next), Velt::Ok);
  EXPECT_EQ(next.type, 90);
  vxutRelRb(chain);
}

TEST_F(BodyText, refusesWhatIsNoBody)
{
  // The first group must be a 70 with the value 0 or 1; anything else is a KernelFailure. With a
  // valid flag, text that is missing, empty or not a body is a RestoreFailed.
  const struct
  {
    int code;
    VxResValue value;
    const wchar_t* text;
    Velt::ErrorStatus status;
  } cases[] = {
    {70, Int16(2), L"700", Velt::KernelFailure},  {71, Int16(1), L"700", Velt::KernelFailure},
    {70, Int16(0), nullptr, Velt::RestoreFailed}, {70, Int16(0), L"700 nonsense", Velt::RestoreFailed},
    {70, Int16(1), L"", Velt::RestoreFailed},
  };
  for (const auto& one : cases)
  {
    // Both groups live on the stack and are linked by hand, so this chain must not be given to
    // vxutRelRb.
    resbuf text(1, VxString(one.text));
    resbuf flag(one.code, one.value);
    flag.next = one.text ? &text : nullptr;
    VxLyDxfInFiler in(nullptr, &flag);
    ENTITY* restored = nullptr;
    EXPECT_EQ(vxdbModelerRestoreEntityFromDxfFiler(&in, restored, nullptr, 7), one.status);
    EXPECT_EQ(restored, nullptr);
  }
  ENTITY* restored = nullptr;
  EXPECT_EQ(vxdbModelerRestoreEntityFromDxfFiler(nullptr, restored, nullptr, 7), Velt::NullBody);
}

TEST_F(BodyText, withoutEntityOnlyTheFlagIsWritten)
{
  VxLyDxfOutFiler out(nullptr);
  EXPECT_EQ(vxdbModelerSaveEntityToDxfFiler(nullptr, box, nullptr, -1), Velt::NoObject);
  // A missing entity is reported as InvalidInput, and yet the flag has been written, as the chain
  // below shows.
  EXPECT_EQ(vxdbModelerSaveEntityToDxfFiler(&out, nullptr, nullptr, -1), Velt::InvalidInput);
  resbuf* const chain = out.getResbuf();
  ASSERT_NE(chain, nullptr);
  EXPECT_EQ(chain->type, 70);
  EXPECT_EQ(chain->next, nullptr);
  vxutRelRb(chain);
}

// Encoding twice restores the text, and does not change spaces and line ends. Repairing turns commas into points only
// within numbers.
TEST(BodyTextTransform, hidesAndRepairs)
{
  wchar_t text[] = L"106 1,5 a,b ,5 2,\n";
  // Keeps the original for comparison and gives the length for all three calls.
  const std::wstring plain = text;
  encodeBodyTextBlock(text, plain.size());
  EXPECT_EQ(std::wstring(text).find(L"106"), std::wstring::npos);
  EXPECT_EQ(text[3], L' ');
  encodeBodyTextBlock(text, plain.size());
  EXPECT_EQ(text, plain);
  // Only the comma in 1,5 has a digit on both sides. Those in a,b and before the 5 and after the 2
  // stay.
  repairBodyTextDecimalCommas(text, plain.size());
  EXPECT_STREQ(text, L"106 1.5 a,b ,5 2,\n");
}
