// Tests for extended data and for the common properties of entities, and for which of them a copy gets.

#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbResbuf.h"
#include "part.h"

#include <gtest/gtest.h>

namespace {
// Owns a chain of result buffers and releases it at the end of its scope. As a temporary it lives
// until the end of the full expression, so its first pointer can go straight into a call. It must
// not be copied, because both copies would release the same chain.
struct Chain
{
  resbuf* first;

  explicit Chain(resbuf* chain) : first(chain) {}
  ~Chain() { vxutRelRb(first); }
};

// Takes group codes and values in turn. The chain built from them is released here right after the
// call, so the object cannot rely on it later.
template<class... Pairs>
void setXData(VxDbObject& object, const Pairs&... pairs)
{
  EXPECT_EQ(object.setXData(Chain(vxutBuildList(pairs...)).first), Velt::Ok);
}

// Takes over the expected chain and releases it together with the one that xData returns. A null
// application asks for the data of all applications.
bool hasXData(const VxDbObject& object, const wchar_t* application, resbuf* expected)
{
  return vxdbEqualChains(Chain(object.xData(application)).first, Chain(expected).first);
}

TEST(ObjectData, applicationsReplaceTheirOwnExtendedDataOnly)
{
  Part part;
  setXData(part, 1001, L"A", 1070, 1, 1001, L"B", 1040, 2.5);
  // Case does not count in application names, so "a" replaces the data of "A". The replaced
  // section moves behind B, which is why the whole chain reads B, a, C below.
  setXData(part, 1001, L"a", 1000, L"new", 1001, L"C", 1071, 7);
  EXPECT_TRUE(hasXData(part, L"A", vxutBuildList(1001, L"a", 1000, L"new")));
  EXPECT_TRUE(
    hasXData(part, nullptr, vxutBuildList(1001, L"B", 1040, 2.5, 1001, L"a", 1000, L"new", 1001, L"C", 1071, 7)));
  setXData(part, 1001, L"B");   // a name without values removes the data
  EXPECT_FALSE(part.hasXData(L"B"));
  part.discardXData();
  EXPECT_EQ(part.xData(), nullptr);
}

// Groups that would end a text drawing early, or could not be written to one.
TEST(ObjectData, whatIsNoExtendedDataIsRefused)
{
  Part part;
  setXData(part, 1001, L"A", 1070, 1);
  // Each code is tried twice: in a chain given to setXData, and in a record that dwgIn reads.
  for (const int code : {-3, 0, 5, 102, 999, 1072, 5001})
    for (const bool isRead : {false, true})
    {
      SCOPED_TRACE(code);
      const Chain wrong(new resbuf(1001, VxString(L"A")));
      wrong.first->next = new resbuf(code, VxString(L"x"));
      if (!isRead)
      {
        EXPECT_EQ(part.setXData(wrong.first), Velt::InvalidInput);
        continue;
      }
      VxDbMemoryDwgFiler filer;
      vxdbChainOut(&filer, wrong.first);
      // Gives the reader bytes after the chain, so that it does not fail merely because the buffer
      // ends there.
      for (int zero = 0; zero < 64; ++zero)
        filer.writeUInt8(0);
      filer.seek(0, 0);
      Part read;
      EXPECT_EQ(read.dwgIn(&filer), Velt::BadRecord);
    }
  EXPECT_EQ(part.setXData(Chain(new resbuf(1001, 1.5)).first), Velt::InvalidInput);
  // None of the refused calls has touched the data that were set at the start.
  EXPECT_TRUE(hasXData(part, nullptr, vxutBuildList(1001, L"A", 1070, 1)));
}

TEST(ObjectData, extendedDataFollowATransform)
{
  Part part;
  const VxGePoint3d p(1, 0, 0);
  setXData(part, 1001, L"A", 1010, p, 1011, p, 1012, p, 1013, p, 1040, 1.0, 1041, 1.0, 1042, 1.0);
  // The scaling acts first, so the point in 1011 goes from 1 to 2 and then to 7. The one in 1012
  // is only scaled, and 1013 stays as it is. Of the numbers, 1041 and 1042 double while 1040
  // stays.
  part.imp()->xDataTransformBy(VxGeMatrix3d::translation({5, 0, 0}) * VxGeMatrix3d::scaling(2));
  EXPECT_TRUE(hasXData(part, L"A",
                       vxutBuildList(1001, L"A", 1010, p, 1011, VxGePoint3d(7, 0, 0), 1012, VxGePoint3d(2, 0, 0), 1013,
                                     p, 1040, 1.0, 1041, 2.0, 1042, 2.0)));
}

TEST(ObjectData, copiesTakeContentsButNoTies)
{
  VxDbDatabase database(false);
  const VxDbObjectId id = addPart(database, 4), other = addPart(database, 5);
  VxDbObjectPointer<Part> source(id, VxDb::kForWrite), target(other, VxDb::kForWrite);
  source->addPersistentReactor(other);
  source->setOwnerId(other);
  source->imp()->setExtensionDictionary(other);
  setXData(*source.object(), 1001, L"A", 1005, other);
  // A tie of the target itself, which copyFrom has to leave alone.
  target->imp()->setExtensionDictionary(id);

  std::unique_ptr<Part> clone(Part::cast(source->clone()));
  ASSERT_TRUE(clone);
  EXPECT_EQ(clone->size(), 4);
  EXPECT_TRUE(clone->objectId().isNull() && clone->ownerId().isNull() && clone->extensionDictionary().isNull());
  EXPECT_TRUE(clone->imp()->persistentReactors().isEmpty());
  // The id in group 1005 counts as content and is copied, unlike the ties above.
  EXPECT_TRUE(hasXData(*clone, nullptr, vxutBuildList(1001, L"A", 1005, other)));

  EXPECT_EQ(target->copyFrom(source.object()), Velt::Ok);
  EXPECT_EQ(target->size(), 4);
  EXPECT_EQ(target->extensionDictionary(), id);
  EXPECT_EQ(target->objectId(), other);
}

TEST(ObjectData, entityPropertiesSurviveTaggedData)
{
  VxDbDatabase database(false);
  const VxDbObjectId layer = addPart(database), material = addPart(database);
  Part part, read;
  part.setColor(VxCmColor(VxCmEntityColor(1, 2, 3), L"Book", L"Sea $ green"));
  part.setLayer(layer);
  part.setMaterial(material);
  part.setLinetypeScale(0.1);
  part.setLineWeight(VxDb::LineWeight(25));
  part.setVisibility(VxDb::kInvisible);
  part.setTransparency(VxCmTransparency(UInt8(100)));
  part.setPlotStyleName(L"thick");

  VxLyDxfOutFiler out(&database);
  ASSERT_EQ(part.dxfOut(&out), Velt::Ok);
  Chain chain(out.getResbuf());
  VxLyDxfInFiler in(&database, chain.first);
  ASSERT_EQ(read.dxfIn(&in), Velt::Ok);

  EXPECT_EQ(read.color(), part.color());
  EXPECT_EQ(read.layerId(), layer);
  EXPECT_EQ(read.materialId(), material);
  EXPECT_EQ(read.linetypeScale(), 0.1);
  EXPECT_EQ(read.lineWeight(), part.lineWeight());
  EXPECT_EQ(read.visibility(), VxDb::kInvisible);
  EXPECT_EQ(read.transparency(), part.transparency());
  EXPECT_EQ(read.plotStyleName(), L"thick");
}

TEST(ObjectData, ownersInACircleEndSomewhere)
{
  VxDbDatabase database(false);
  const VxDbObjectId a = addPart(database), b = addPart(database), c = addPart(database);
  // Here a leads to b, while b and c own each other. As a is outside the circle, a walk that only
  // watched for its starting point would never end.
  a.stub()->owner = b.stub();
  b.stub()->owner = c.stub();
  c.stub()->owner = b.stub();
  EXPECT_FALSE(a.isEffectivelyErased());
  c.stub()->erased = true;
  EXPECT_TRUE(a.isEffectivelyErased());
}
}   // namespace
