// Members of two classes for tests: Frame, and Door, which is derived from it.
#include "ownProcess.h"
#include "rxQuery.h"
#include "vxText.h"

#include <gtest/gtest.h>

namespace {
struct Options
{
  bool closed = false;
  double gap = 0.5;
  bool operator==(const Options& other) const { return closed == other.closed && gap == other.gap; }
};
}   // namespace

template<>
struct VxRxValueType::Desc<Options>
{
  static const VxRxValueType& value();
};

namespace {
struct Frame : VxRxObject
{
  VxRxClass* isA() const override { return vxrxFindVxRxClass(L"Frame"); }
  Options options;
  VxArray<int> marks;
  int width = 80;
};

struct Door : Frame
{
  VxRxClass* isA() const override { return vxrxFindVxRxClass(L"Door"); }
};

const Frame* frame(const VxRxObject* object)
{
  return object && object->isKindOf(vxrxFindVxRxClass(L"Frame")) ? static_cast<const Frame*>(object) : nullptr;
}
Frame* frame(VxRxObject* object)
{
  return const_cast<Frame*>(frame(const_cast<const VxRxObject*>(object)));
}

// A property that reads and writes one field of an Owner.
template<class Owner, class T, Owner* (*from)(VxRxObject*)>
struct Field : VxRxProperty
{
  Field(const wchar_t* name, T Owner::*f) : VxRxProperty(name, VxRxValueType::Desc<T>::value()), field(f) {}
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    Owner* owner = from(const_cast<VxRxObject*>(object));
    if (!owner)
      return Velt::WrongClass;
    value = owner->*field;
    return Velt::Ok;
  }
  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    Owner* owner = from(object);
    const T* taken = rxvalue_cast<T>(&value);
    if (!owner)
      return Velt::WrongClass;
    if (!taken)
      return Velt::InvalidInput;
    owner->*field = *taken;
    return Velt::Ok;
  }
  T Owner::*field;
};
Options* options(VxRxObject* object)
{
  return rxvalue_cast<Options>(VxRxValue::unbox(object));
}

bool isWide(const VxRxObject* object)
{
  return frame(object) && frame(object)->width > 50;
}
bool isClosed(const VxRxObject* object)
{
  return frame(object)->options.closed;
}

struct OptionsMember : Field<Frame, Options, frame>
{
  OptionsMember() : Field(L"Options", &Frame::options) {}
  Velt::ErrorStatus subChildren(VxArray<VxRxMember*>& members) const override
  {
    members.append(makeSubProperty(this, L"Options", L"Closed", nullptr, nullptr));
    members.append(makeSubProperty(this, L"Options", L"Gap", isWide, isClosed));
    members.append(makeSubProperty(this, L"Options", L"Missing", nullptr, nullptr));
    return Velt::Ok;
  }
};

struct Marks : VxRxIndexedProperty
{
  Marks() : VxRxIndexedProperty(L"Marks", VxRxValueType::Desc<int>::value()) {}
  Velt::ErrorStatus subTryGetCount(const VxRxObject* object, int& count) const override
  {
    count = frame(object)->marks.length();
    return Velt::Ok;
  }
  Velt::ErrorStatus subGetValue(const VxRxObject* object, int index, VxRxValue& value) const override
  {
    const VxArray<int>& marks = frame(object)->marks;
    if (index < 0 || index >= marks.length())
      return Velt::OutOfRange;
    value = marks[index];
    return Velt::Ok;
  }
};

// Gives all doors the same width, whatever the width of their frame.
struct DoorWidth : VxRxPropertyOverrule
{
  explicit DoorWidth(int w) : width(w) {}
  Velt::ErrorStatus getValue(const VxRxProperty* property, const VxRxObject* object, VxRxValue& value) override
  {
    if (!object || !object->isKindOf(vxrxFindVxRxClass(L"Door")))
      return VxRxPropertyOverrule::getValue(property, object, value);
    value = width;
    return Velt::Ok;
  }
  int width;
};
struct NoMarks : VxRxCollectionPropertyOverrule
{
  Velt::ErrorStatus tryGetCount(const VxRxIndexedProperty* property, const VxRxObject* object, int& count) override
  {
    return object->isKindOf(vxrxFindVxRxClass(L"Door"))
             ? Velt::NotApplicable
             : VxRxCollectionPropertyOverrule::tryGetCount(property, object, count);
  }
};

VxRxMember* find(const VxRxObject* objectOrClass, const wchar_t* name)
{
  return VxRxMemberQueryEngine::theEngine()->find(objectOrClass, name, nullptr);
}

VxArray<VxRxMemberOverrule::Record> records;
void overrule(VxRxMember* member, VxRxMemberOverrule* with)
{
  EXPECT_EQ(VxRxMemberOverrule::addOverrule(member, with, false), member ? Velt::Ok : Velt::InvalidInput);
  records.append({member, with});
}

void makeOptionsMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  auto* closed = new Field<Options, bool, options>(L"Closed", &Options::closed);
  closed->attributes().add(new VxRxLocalizedNameAttribute(698));
  builder.add(closed);
  builder.add(new Field<Options, double, options>(L"Gap", &Options::gap));
}

void makeFrameMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  builder.add(new Field<Frame, int, frame>(L"Width", &Frame::width));
  builder.add(nullptr);
  EXPECT_NE(find(builder.owner(), L"Width"), nullptr) << "a builder sees what it has added";
  builder.add(new OptionsMember);
  builder.add(new Marks);
}

void makeDoorMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  const VxRxClass* parent = builder.owner()->myParent();
  overrule(find(parent, L"Width"), new DoorWidth(1));
  overrule(find(parent, L"Width"), new DoorWidth(90));
  overrule(find(parent, L"Marks"), new NoMarks);
  overrule(find(parent, L"NoSuchMember"), new DoorWidth(2));
  builder.add(new VxRxProperty(L"Handle", VxRxValueType::Desc<int>::value()));
  builder.add(new VxRxProperty(L"ClassName", VxRxValueType::Desc<int>::value()));
}

VxRxClass* define(const wchar_t* name, const wchar_t* parent, VxRxMakeMembersFn makeMembers)
{
  return newVxRxClass(name, parent, 0, 0, 0, nullptr, nullptr, nullptr, nullptr, makeMembers, nullptr);
}

struct RxMember : testing::Test
{
  static void SetUpTestSuite()
  {
    define(L"Frame", L"VxRxObject", makeFrameMembers);
    define(L"Door", L"Frame", makeDoorMembers);
  }
  static VxRxValue read(const VxRxMember* member, const VxRxObject* object, Velt::ErrorStatus expected = Velt::Ok)
  {
    VxRxValue value;
    EXPECT_EQ(static_cast<const VxRxProperty*>(member)->getValue(object, value), expected);
    return value;
  }
  Frame someFrame;
  Door door;
};

VxArray<VxRxMember*> list(const VxRxObject* object, const VxRxMemberQueryContext* context = nullptr)
{
  VxArray<VxRxMember*> members;
  VxRxMemberQueryEngine::theEngine()->list(object, context, members);
  return members;
}
std::vector<std::wstring> names(const VxArray<VxRxMember*>& members)
{
  std::vector<std::wstring> result;
  for (const VxRxMember* member : members)
    result.emplace_back(member->name());
  return result;
}
using Names = std::vector<std::wstring>;
}   // namespace

const VxRxValueType& VxRxValueType::Desc<Options>::value()
{
  struct Type : VxRxValueTypePOD<Options>
  {
    using VxRxValueTypePOD::VxRxValueTypePOD;
    int toString(const void*, wchar_t* buffer, size_t size) const override { return putText(L"", buffer, size); }
  };
  static const VxRxValueType& type = *new Type(L"Options", makeOptionsMembers);
  return type;
}

TEST_F(RxMember, everyObjectSaysWhatItIs)
{
  EXPECT_EQ(read(find(&someFrame, L"IsA"), &someFrame), VxRxValue(someFrame.isA()));
  EXPECT_EQ(read(find(&someFrame, L"ClassName"), &someFrame), VxRxValue(VxString(L"Frame")));
  VxRxMember* localName = find(&someFrame, L"LocalizedName");
  EXPECT_EQ(read(localName, &someFrame), VxRxValue(VxString(L"Frame")));
  vxSetResourceText(999001, L"Rahmen");
  vxrxSetLocalizedName(someFrame.isA(), 999001);
  EXPECT_EQ(read(localName, &someFrame), VxRxValue(VxString(L"Rahmen")));
  someFrame.isA()->attributes().clear();
  EXPECT_TRUE(read(localName, nullptr, Velt::WrongClass).isEmpty());
  EXPECT_EQ(static_cast<VxRxProperty*>(localName)->setValue(&someFrame, VxRxValue(1)), Velt::NotApplicable);
}

TEST_F(RxMember, nearestOfANameHidesTheOthers)
{
  EXPECT_EQ(names(list(&someFrame)), (Names{L"Width", L"Options", L"Marks", L"IsA", L"ClassName", L"LocalizedName"}));
  EXPECT_EQ(names(list(&door)),
            (Names{L"Handle", L"ClassName", L"Width", L"Options", L"Marks", L"IsA", L"LocalizedName"}));
  EXPECT_EQ(find(&door, L"ClassName")->owner(), door.isA());
  EXPECT_EQ(find(door.isA(), L"Width"), find(&someFrame, L"Width"));
  EXPECT_EQ(find(&someFrame, L"Handle"), nullptr);
  EXPECT_EQ(find(nullptr, L"Width"), nullptr);
}

TEST_F(RxMember, ofAValueIsReadAndWrittenThroughItsParent)
{
  const auto* closed = static_cast<VxRxProperty*>(find(&someFrame, L"Options/Closed"));
  const auto* gap = static_cast<VxRxProperty*>(find(&someFrame, L"Options/Gap"));
  ASSERT_TRUE(closed && gap);
  EXPECT_EQ(find(&someFrame, L"Options/Missing"), nullptr);
  EXPECT_EQ(find(&someFrame, L"Width/Closed"), nullptr);
  EXPECT_EQ(find(&door, L"Options/Closed"), closed) << "one for ever";
  EXPECT_NE(closed->attributes().get(VxRxLocalizedNameAttribute::desc()), nullptr);
  const auto* parent = static_cast<VxRxPropertyBase*>(find(&someFrame, L"Options"));
  EXPECT_EQ(makeSubProperty(parent, L"Options", L"Closed", nullptr, nullptr), closed);

  EXPECT_EQ(gap->setValue(&someFrame, 0.25), Velt::Ok);
  EXPECT_EQ(someFrame.options.gap, 0.25);
  EXPECT_EQ(gap->setValue(&someFrame, 1), Velt::InvalidInput);
  EXPECT_EQ(closed->setValue(&someFrame, true), Velt::Ok);
  EXPECT_EQ(read(closed, &someFrame), VxRxValue(true));
  EXPECT_EQ(gap->setValue(&someFrame, 0.75), Velt::NotApplicable) << "fixed while closed";
  EXPECT_EQ(read(gap, &someFrame), VxRxValue(0.25));
  someFrame.width = 10;
  read(gap, &someFrame, Velt::NotApplicable);
  VxRxObject foreign;
  read(closed, &foreign, Velt::WrongClass);

  const auto promoting = VxRxMemberQueryEngine::theEngine()->promotingContext();
  EXPECT_EQ(names(list(&someFrame, promoting)),
            (Names{L"Width", L"Options", L"Closed", L"Gap", L"Marks", L"IsA", L"ClassName", L"LocalizedName"}));
}

TEST_F(RxMember, indexedOneIsWalked)
{
  const auto* marks = static_cast<VxRxIndexedProperty*>(find(&someFrame, L"Marks"));
  for (int mark : {3, 1, 2})
    someFrame.marks.append(mark);
  std::vector<int> seen;
  const std::unique_ptr<VxRxValueIterator> iterator(marks->newValueIterator(&someFrame));
  VxRxValue value;
  for (; !iterator->done(); iterator->next())
  {
    EXPECT_EQ(iterator->getValue(value), Velt::Ok);
    seen.push_back(*rxvalue_cast<int>(&value));
  }
  EXPECT_EQ(seen, std::vector<int>({3, 1, 2}));
  EXPECT_EQ(iterator->getValue(value), Velt::OutOfRange);
  EXPECT_EQ(marks->getValue(&someFrame, 3, value), Velt::OutOfRange);
  EXPECT_EQ(marks->setValue(&someFrame, 0, value), Velt::NotApplicable);
}

// The first query in this process is for the width of a frame. The overrules for doors must still apply when the same
// member is used on a door.
static void overruleLife()
{
  Frame someFrame;
  Door door;
  const auto* width = static_cast<VxRxProperty*>(find(&someFrame, L"Width"));
  const auto* marks = static_cast<VxRxIndexedProperty*>(find(&someFrame, L"Marks"));
  VxRxValue value;
  EXPECT_TRUE(records.isEmpty());
  EXPECT_EQ(width->getValue(&door, value), Velt::Ok);
  ASSERT_EQ(records.length(), 4);
  EXPECT_EQ(value, VxRxValue(90)) << "the overrule added last is asked first";
  EXPECT_EQ(width->getValue(&someFrame, value), Velt::Ok);
  EXPECT_EQ(value, VxRxValue(80));
  EXPECT_EQ(width->setValue(&door, 100), Velt::Ok);
  EXPECT_EQ(door.width, 100);
  int count = -1;
  EXPECT_EQ(marks->tryGetCount(&door, count), Velt::NotApplicable);
  EXPECT_EQ(marks->tryGetCount(&someFrame, count), Velt::Ok);
  EXPECT_EQ(count, 0);

  VxRxMember* member = find(&someFrame, L"Width");
  EXPECT_NE(VxRxMemberOverrule::addOverrule(member, records[0].overrule, true), Velt::Ok)
    << "twice in one chain is a circle";
  EXPECT_NE(VxRxMemberOverrule::addOverrule(member, records[2].overrule, true), Velt::Ok) << "for lists only";

  // Removing the same records a second time must do no harm.
  for (int unload = 0; unload < 2; ++unload)
  {
    EXPECT_EQ(VxRxMemberOverrule::removeOverrules(records), Velt::Ok);
    EXPECT_EQ(width->getValue(&door, value), Velt::Ok);
    EXPECT_EQ(value, VxRxValue(100));
    EXPECT_EQ(marks->tryGetCount(&door, count), Velt::Ok);
  }
}
TEST_F(RxMember, overruleAnswersForItsClassUntilRemoved)
{
  RUN_IN_OWN_PROCESS(overruleLife());
}

namespace {
// Adds the members of Hinge to every frame. Its own query for a member must not call the provider again.
struct Hinges : VxRxFacetProvider
{
  void getFacets(const VxRxObject* object, const VxRxMemberQueryContext*, VxArray<VxRxClass*>& facets) override
  {
    ++asked;
    EXPECT_EQ(find(object, L"Pin"), nullptr) << "no provider is asked from inside a provider";
    if (frame(object))
      facets.append(vxrxFindVxRxClass(L"Hinge"));
    facets.append(nullptr);
  }
  int asked = 0;
};
}   // namespace

TEST_F(RxMember, facetsAddWhatTheObjectLacks)
{
  define(L"Hinge", L"VxRxObject", [](VxRxMemberCollectionBuilder& builder, void*) {
    builder.add(new VxRxProperty(L"Pin", VxRxValueType::Desc<int>::value()));
    builder.add(new VxRxProperty(L"Width", VxRxValueType::Desc<int>::value()));
  });
  auto* engine = VxRxMemberQueryEngine::theEngine();
  {
    Hinges hinges;
    EXPECT_EQ(engine->addFacetProvider(&hinges), Velt::Ok);
    EXPECT_NE(engine->addFacetProvider(&hinges), Velt::Ok);
    EXPECT_EQ(find(&someFrame, L"Width")->owner(), someFrame.isA());
    EXPECT_EQ(hinges.asked, 0);
    ASSERT_NE(find(&someFrame, L"Pin"), nullptr);
    EXPECT_EQ(find(&someFrame, L"Pin")->owner(), vxrxFindVxRxClass(L"Hinge"));
    EXPECT_EQ(find(someFrame.isA(), L"Pin"), nullptr);
    EXPECT_EQ(names(list(&someFrame)),
              (Names{L"Width", L"Options", L"Marks", L"IsA", L"ClassName", L"LocalizedName", L"Pin"}));
  }
  EXPECT_EQ(find(&someFrame, L"Pin"), nullptr);
}

TEST_F(RxMember, builderArrivesWithALaterRegistration)
{
  VxRxClass* window = define(L"Window", L"Frame", nullptr);
  EXPECT_EQ(find(window, L"Glass"), nullptr);
  const VxRxMakeMembersFn builder = [](VxRxMemberCollectionBuilder& b, void*) {
    b.add(new VxRxProperty(L"Glass", VxRxValueType::Desc<int>::value()));
  };
  define(L"Window", L"Frame", builder);
  VxRxMember* glass = find(window, L"Glass");
  EXPECT_NE(glass, nullptr);
  define(L"Window", L"Frame", builder);
  EXPECT_EQ(find(window, L"Glass"), glass) << "members once built stay";
}
