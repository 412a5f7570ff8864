#include "rxMember.h"
#include "rxValue.h"

#include <gtest/gtest.h>

#include <array>
#include <thread>

namespace {
// Counts its instances. Size decides whether a value stores it inside or on the heap.
template<int Size>
struct Tracked
{
  static int alive;
  int number = 0;
  char padding[Size - sizeof(int)] = {};

  explicit Tracked(int n) : number(n) { ++alive; }
  Tracked(const Tracked& other) : number(other.number) { ++alive; }
  Tracked& operator=(const Tracked&) = default;
  ~Tracked() { --alive; }
};
template<int Size>
int Tracked<Size>::alive = 0;

template<int Size>
struct TrackedType : VxRxNonBlittableType<Tracked<Size>>
{
  TrackedType() : VxRxNonBlittableType<Tracked<Size>>(VxString::format(L"Tracked%d", Size)) {}
  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    const int number = static_cast<const Tracked<Size>*>(value)->number;
    return this->putText(VxString::format(L"tracked %d", number), buffer, size);
  }
  bool equalTo(const void*, const void*) const override { return false; }
};

using Point = std::array<double, 3>;   // just fits inside
using Matrix = std::array<double, 16>;

template<class T>
struct PlainType : VxRxValueTypePOD<T>
{
  using VxRxValueTypePOD<T>::VxRxValueTypePOD;
  int toString(const void*, wchar_t* buffer, size_t size) const override { return this->putText(L"", buffer, size); }
};

enum class Season { spring = 3, autumn = 9 };
struct SeasonType : VxRxEnumType<Season>
{
  SeasonType() : VxRxEnumType(L"Season")
  {
    addTag(L"kAutumn", Season::autumn);
    addTag(L"kSpring", Season::spring);
  }
};
}   // namespace

#define TEST_VALUE_TYPE(T, ...)                                                                                        \
  template<>                                                                                                           \
  struct VxRxValueType::Desc<T>                                                                                        \
  {                                                                                                                    \
    static const VxRxValueType& value()                                                                                \
    {                                                                                                                  \
      static const VxRxValueType& type = *new __VA_ARGS__;                                                             \
      return type;                                                                                                     \
    }                                                                                                                  \
  }
TEST_VALUE_TYPE(Tracked<8>, TrackedType<8>);
TEST_VALUE_TYPE(Tracked<40>, TrackedType<40>);
TEST_VALUE_TYPE(Point, PlainType<Point>(L"Point"));
TEST_VALUE_TYPE(Matrix, PlainType<Matrix>(L"Matrix"));
TEST_VALUE_TYPE(Season, SeasonType);

TEST(RxValue, changesFromAnyKindToAnyOther)
{
  {
    // Values that are stored inside and on the heap, of plain types and of types with functions of their own. Their
    // texts show whether the right value was assigned.
    const VxRxValue kinds[] = {VxRxValue(),
                               VxRxValue(7),
                               VxRxValue(Point{1, 2, 3}),
                               VxRxValue(Matrix{4, 5}),
                               Tracked<8>(11),
                               Tracked<40>(12),
                               VxRxValue(VxString(L"text that lives on the heap"))};
    for (const VxRxValue& from : kinds)
      for (const VxRxValue& to : kinds)
      {
        VxRxValue value(from);
        value = to;
        value = *&value;
        EXPECT_EQ(&value.type(), &to.type());
        EXPECT_EQ(value.toString(), to.toString());
        if (const Matrix* matrix = rxvalue_cast<Matrix>(&value))
        {
          EXPECT_EQ(*matrix, (Matrix{4, 5}));
        }
        if (const Point* point = rxvalue_cast<Point>(&value))
        {
          EXPECT_EQ(*point, (Point{1, 2, 3}));
        }
      }
  }
  EXPECT_EQ(Tracked<8>::alive, 0);
  EXPECT_EQ(Tracked<40>::alive, 0);
}

TEST(RxValue, comparesTypeThenContents)
{
  const std::int16_t two = 2;
  const VxString text(L"two");
  const std::wstring elsewhere = L"two";
  EXPECT_EQ(VxRxValue(2), VxRxValue(2));
  EXPECT_NE(VxRxValue(2), VxRxValue(3));
  EXPECT_NE(VxRxValue(2), VxRxValue(two));
  EXPECT_NE(VxRxValue(2), VxRxValue(2.0));
  EXPECT_EQ(VxRxValue(L"two"), VxRxValue(elsewhere.c_str()));
  EXPECT_EQ(VxRxValue(text), VxRxValue(VxString(L"two")));
  EXPECT_NE(VxRxValue(text), VxRxValue(L"two")) << "an owned and a borrowed text are two types";
  EXPECT_EQ(VxRxValue::varies(), VxRxValue::varies());
  EXPECT_NE(VxRxValue::varies(), VxRxValue());
  EXPECT_TRUE(VxRxValue().isEmpty());
  EXPECT_FALSE(VxRxValue::varies().isEmpty());
}

TEST(RxValue, castsOnlyToItsOwnType)
{
  VxRxValue value(true);
  EXPECT_EQ(rxvalue_cast<int>(&value), nullptr);
  EXPECT_EQ(rxvalue_cast<bool>(static_cast<VxRxValue*>(nullptr)), nullptr);
  ASSERT_NE(rxvalue_cast<bool>(&value), nullptr);
  *rxvalue_cast<bool>(&value) = false;
  EXPECT_EQ(value, VxRxValue(false));
}

TEST(RxValue, boxIsAnObjectOfTheValueType)
{
  VxRxBoxedValue box(VxRxValue(2.5));
  EXPECT_EQ(box.isA(), &VxRxValueType::Desc<double>::value());
  EXPECT_EQ(vxrxFindVxRxClass(L"double"), box.isA());
  EXPECT_TRUE(box.isKindOf(VxRxBoxedValue::desc()));
  EXPECT_EQ(VxRxValue::unbox(&box), &box.value);
  VxRxObject other;
  EXPECT_EQ(VxRxValue::unbox(&other), nullptr);
  EXPECT_EQ(VxRxValue::unbox(static_cast<VxRxObject*>(nullptr)), nullptr);
  const std::unique_ptr<VxRxObject> copy(box.clone());
  EXPECT_EQ(*VxRxValue::unbox(copy.get()), VxRxValue(2.5));
}

TEST(RxValueType, textIsCutToTheBuffer)
{
  const VxRxValue value(VxString(L"fourteen chars"));
  wchar_t buffer[12];
  std::fill(std::begin(buffer), std::end(buffer), L'#');
  EXPECT_EQ(value.type().toString(value.data(), nullptr, 0), 14);
  EXPECT_EQ(value.type().toString(value.data(), buffer, 10), 9);
  EXPECT_STREQ(buffer, L"fourteen ");
  EXPECT_EQ(buffer[10], L'#');
}

TEST(RxValueType, enumerationKnowsItsTags)
{
  const VxRxValue value(Season::autumn);
  EXPECT_EQ(value.toString(), L"9");
  const IVxRxEnumeration* tags = value.type().enumeration();
  ASSERT_NE(tags, nullptr);
  ASSERT_EQ(tags->count(), 2u);
  EXPECT_STREQ(tags->getAt(0).name(), L"kAutumn");
  EXPECT_EQ(tags->getAt(1).value(), VxRxValue(3));
  EXPECT_EQ(tags->getAt(1).owner(), &value.type());
}

TEST(RxValueType, isOneObjectHoweverManyAskFirst)
{
  enum class Fresh {};
  struct FreshType : VxRxEnumType<Fresh>
  {
    FreshType() : VxRxEnumType(L"Fresh") {}
    static const VxRxValueType& value()
    {
      static const VxRxValueType& type = *new FreshType;
      return type;
    }
  };
  const VxRxValueType* seen[4] = {};
  std::vector<std::thread> threads;
  for (auto& place : seen)
    threads.emplace_back([&place] { place = &FreshType::value(); });
  for (std::thread& thread : threads)
    thread.join();
  for (const VxRxValueType* type : seen)
    EXPECT_EQ(type, vxrxFindVxRxClass(L"Fresh"));
}
