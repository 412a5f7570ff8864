// Tests of the exported value types, used from another library than the module's.
#include "properties/valueTypes.h"
#include "members.h"
#include "vxText.h"

namespace {

// Gives 0 if the type has no such attribute, which is how the table below writes a missing text.
// The cast relies on both attribute classes asked for here being resource texts.
int textId(VxRxClass& type, const VxRxClass* attribute)
{
  const auto* text = static_cast<const VxRxResourceTextAttribute*>(type.attributes().get(attribute));
  return text ? text->id() : 0;
}

// Returns a reference to the descriptor itself, so that the tests can compare addresses.
template<class T>
const VxRxValueType& typeOf()
{
  return VxRxValueType::Desc<T>::value();
}

}   // namespace

TEST(ValueTypes, Enumerations)
{
  // Tags are listed in the order of the enumeration and not by number: LoftedSurfaceNormalEnum
  // starts with 6. Equal names need not have equal numbers either. kBoundary is 2 in
  // VxDbSection::State but 4 in the State of the grip menu, where 2 means kSlice, so a cast
  // between the two would change the meaning.
  const struct
  {
    const VxRxValueType& type;
    const wchar_t* name;
    int localizedName, alternateName;
    std::string tags;
  } cases[] = {
    {typeOf<VxDbLoftedSurface::LoftSurfaceType>(), L"VxDbLoftedSurface::LoftSurfaceType", 0, 0,
     "VxDbLoftedSurface::kLoftSurf 0, VxDbLoftedSurface::kLoftBlendSurf 1, VxDbLoftedSurface::kLoftNetworkSurf 2, "},
    {typeOf<VxDbSurface::WireframeType>(), L"VxDbSurface::WireframeType", 795, 0,
     "VxDbSurface::kIsolines 0, VxDbSurface::kIsoparms 1, "},
    {typeOf<VxDbSection::State>(), L"VxDbSection::State", 556, 1067,
     "VxDbSection::kPlane 1, VxDbSection::kBoundary 2, VxDbSection::kVolume 4, "},
    {typeOf<VxDbSectionGripMenuContext::State>(), L"VxDbSectionGripMenuContext::State", 556, 1067,
     "VxDbSectionGripMenuContext::kPlane 1, VxDbSectionGripMenuContext::kSlice 2, "
     "VxDbSectionGripMenuContext::kBoundary 4, VxDbSectionGripMenuContext::kVolume 8, "},
    {typeOf<VxDbHelix::ConstrainType>(), L"VxDbHelix::ConstrainType", 564, 0,
     "VxDbHelix::kTurnHeight 0, VxDbHelix::kTurns 1, VxDbHelix::kHeight 2, "},
    {typeOf<LoftedSurfaceNormalEnum>(), L"LoftedSurfaceNormalEnum", 693, 0,
     "kLoftedSurfaceRuled 6, kLoftedSurfaceSmooth 0, kLoftedSurfaceFirstNormal 1, kLoftedSurfaceLastNormal 2, "
     "kLoftedSurfaceEndsNormal 3, kLoftedSurfaceAllNormal 4, kLoftedSurfaceUseDraftAngles 5, "},
    {typeOf<VxDbImpShPyramid::PyramidType>(), L"VxDbImpShPyramid::PyramidType", 820, 0,
     "VxDbImpShPyramid::kCircumscribed 0, VxDbImpShPyramid::kInscribed 1, "},
    {typeOf<SubDMeshCreaseType>(), L"SubDMeshCreaseType", 765, 0,
     "kMeshCreaseNone 0, kMeshCreaseAlways 1, kMeshCreaseByLevel 2, "},
    {typeOf<MaintainAssociativityTypeEnum>(), L"MaintainAssociativityTypeEnum", 798, 0,
     "kMaintainAssocYes 0, kMaintainAssocRemove 1, kMaintainAssocNo 2, "},
    {typeOf<ContinuityEnum>(), L"ContinuityEnum", 406, 0, "kPositionG0 0, kTangentG1 1, kCurvatureG2 2, "},
    {typeOf<ContinuityNoG2Enum>(), L"ContinuityNoG2Enum", 406, 0, "kPositionG0 0, kTangentG1 1, "},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(vxToUtf8(c.name));
    VxRxClass* const registered = vxrxFindVxRxClass(c.name);
    // Compares addresses: the lookup by name has to find the very descriptor that the template
    // gives in this library, and not a second one. The ASSERT also keeps a null pointer from being
    // used below.
    ASSERT_EQ(registered, &c.type);
    EXPECT_EQ(c.type.size(), 4u);
    EXPECT_EQ(textId(*registered, VxRxLocalizedNameAttribute::desc()), c.localizedName);
    EXPECT_EQ(textId(*registered, VxRxAlternateLocalizedNameAttribute::desc()), c.alternateName);
    VxString text;
    // An id of 0 stands for no text and is passed over; the others must be found in the resources.
    for (int id : {c.localizedName, c.alternateName})
      EXPECT_TRUE(!id || vxResourceText(id, text)) << id;
    const IVxRxEnumeration* const enumeration = c.type.enumeration();
    ASSERT_NE(enumeration, nullptr);
    std::string tags;
    for (unsigned i = 0; i < enumeration->count(); ++i)
    {
      const VxRxEnumTag& tag = enumeration->getAt(i);
      // Tag names such as kPositionG0 occur in two enumerations, so each tag has to point back to
      // its own.
      EXPECT_EQ(tag.owner(), registered);
      // The cast gives null if the value holds another type, such as the enumeration itself.
      const int* const number = rxvalue_cast<int>(&tag.value());
      ASSERT_NE(number, nullptr) << "tags hold plain integers";
      tags += vxToUtf8(tag.name()) + ' ' + std::to_string(*number) + ", ";
    }
    EXPECT_EQ(tags, c.tags);
  }
  // A value prints as its number and not as the name of its tag.
  EXPECT_STREQ(VxRxValue(kLoftedSurfaceRuled).toString(), L"6");
}

TEST(ValueTypes, PointersAndTrims)
{
  const VxRxValueType &profile = typeOf<VxDb3dProfile*>(), &loftProfile = typeOf<VxDbLoftProfile*>();
  // The registered name has a space before the star, and a lookup has to spell it that way.
  EXPECT_EQ(vxrxFindVxRxClass(L"VxDb3dProfile *"), &profile);
  EXPECT_EQ(vxrxFindVxRxClass(L"VxDbLoftProfile *"), &loftProfile);
  // There is no object behind this address and it is only printed. The text shows the lower 32
  // bits as a decimal number: 0x700000010 leaves 0x10, which is 16.
  EXPECT_STREQ(VxRxValue(reinterpret_cast<VxDb3dProfile*>(0x700000010)).toString(), L"16");

  // A made-up id that is compared and printed but not opened. It prints in hexadecimal, as ab0.
  const VxDbObjectId id(reinterpret_cast<VxDbStub*>(0xab0));
  VxDbSurfaceTrimEdgeElement trim{id, kMaintainAssocYes};
  // Trims with the same id are equal even if their associativity differs. Equality therefore
  // cannot show that the flag was changed, and the test below reads the member itself.
  EXPECT_EQ(VxRxValue(trim), VxRxValue(VxDbSurfaceTrimEdgeElement{id, kMaintainAssocNo}));
  EXPECT_NE(VxRxValue(trim), VxRxValue(VxDbSurfaceTrimEdgeElement{}));
  EXPECT_STREQ(VxRxValue(trim).toString(), L"ab0");

  // foreign holds an int instead of a trim, to check that both members refuse a box with the wrong
  // content.
  VxRxBoxedValue box{VxRxValue(trim)}, foreign{VxRxValue(1)};
  EXPECT_EQ(set(box, L"IsAssociativeTrim", kMaintainAssocRemove), 0);
  EXPECT_EQ(get<MaintainAssociativityTypeEnum>(box, L"IsAssociativeTrim"), kMaintainAssocRemove);
  EXPECT_EQ(get<VxDbObjectId>(box, L"ObjectId"), id);
  expectRefusals(box, foreign, {L"ObjectId", L"IsAssociativeTrim"});
  expectDescriptions(box.isA(),
                     {"ObjectId: VxDbObjectId", "IsAssociativeTrim: MaintainAssociativityTypeEnum Trims 1 N817"});
}
