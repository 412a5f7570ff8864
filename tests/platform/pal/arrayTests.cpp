/*
 * Checks VxArray from outside: how it grows, edits, copies, moves and fails. Small templates build
 * arrays and turn them into vectors, so that a test can compare whole contents at once. The tests
 * run one array through a series of steps, so an expected value usually depends on the steps
 * before it.
 */
#include "vxArray.h"
#include "vxString.h"

#include <gtest/gtest.h>

#include <climits>
#include <new>

namespace {
template<int Bytes>
struct Plain
{
  char bytes[Bytes];
};

// Fills the array up to its physical length first, so the single append has to grow it and the
// result shows exactly one growth step.
template<class T>
int grownFrom(int physical, int growLength = 8)
{
  VxArray<T> array(physical, growLength);
  array.setLogicalLength(physical);
  array.append(T());
  return array.physicalLength();
}

template<class T>
VxArray<T> arrayOf(std::initializer_list<T> values)
{
  VxArray<T> array;
  for (const T& value : values)
    array.append(value);
  return array;
}

template<class T>
std::vector<T> listed(const VxArray<T>& array)
{
  return {array.begin(), array.end()};
}
}   // namespace

TEST(Array, GrowthDoublesUpToAMegabyteAndThenAddsOne)
{
  // The step is the physical length, at most a megabyte's worth of elements, but at least the grow
  // length. So 3 ints grow by 8 to 11, and 262144 doubles by 0x100000 / 8 = 0x20000. An element
  // larger than a megabyte would give a step of 0, so there the grow length 2 decides.
  const struct
  {
    int grown, expected;
  } cases[] = {
    {grownFrom<int>(0), 8},
    {grownFrom<int>(8), 16},
    {grownFrom<int>(16), 32},
    {grownFrom<int>(3), 11},
    {grownFrom<int>(8, 100), 108},
    {grownFrom<double>(65536), 131072},
    {grownFrom<double>(131072), 262144},
    {grownFrom<double>(262144), 262144 + 0x20000},
    {grownFrom<Plain<24>>(50000), 50000 + 43690},
    {grownFrom<Plain<144>>(10000), 10000 + 7281},
    {grownFrom<Plain<0x100001>>(1, 2), 3},
  };
  for (const auto& c : cases)
    EXPECT_EQ(c.grown, c.expected);
}

TEST(Array, EditsInPlace)
{
  auto array = arrayOf({1, 2, 3});
  array.insertAt(0, 9).insertAt(4, 8).insertAt(2, 7);
  EXPECT_EQ(listed(array), (std::vector<int>{9, 1, 7, 2, 3, 8}));
  // Indexes out of range change nothing. With 6 elements, removeAt ends at 5, while inserting at 6
  // would still be valid.
  array.insertAt(-1, 0).insertAt(7, 0).removeAt(-1).removeAt(6).insertGapAt(7);
  EXPECT_EQ(array.length(), 6);
  array.removeAt(5).removeAt(0).removeAt(1);
  EXPECT_EQ(listed(array), (std::vector<int>{1, 2, 3}));
  array.insertGapAt(1)[1] = 5;
  EXPECT_EQ(listed(array), (std::vector<int>{1, 5, 2, 3}));
  EXPECT_EQ(array.find(2), 2);
  EXPECT_EQ(array.find(2, 3), -1);
  EXPECT_FALSE(array.contains(9));
}

TEST(Array, LengthsFollowTheirRules)
{
  VxArray<int> array(4, 8);
  array.setLogicalLength(4);
  EXPECT_EQ(listed(array), (std::vector<int>{0, 0, 0, 0}));
  array[3] = 7;
  array.removeAll();
  EXPECT_EQ(array.physicalLength(), 4);
  EXPECT_EQ(array.setLogicalLength(4)[3], 7);   // elements of plain types keep their old values
  // A negative physical length is ignored; one below the logical length cuts off elements.
  array.setPhysicalLength(-1).setPhysicalLength(2);
  EXPECT_EQ(array.length(), 2);
  EXPECT_EQ(array.setLogicalLength(-3).length(), 0);
  EXPECT_EQ(array.setPhysicalLength(0).asArrayPtr(), nullptr);

  auto texts = arrayOf<VxString>({L"a", L"b"});
  texts.setLogicalLength(1).setLogicalLength(2);
  EXPECT_EQ(texts[1], L"");   // elements of other types are constructed anew
}

TEST(Array, TakesItsOwnElementsWhileItGrows)
{
  const VxString longText(L"a text that does not fit into the object");
  VxArray<VxString> array(1, 1);
  array.append(longText);
  for (int i = 1; i < 20; ++i)
    array.append(array[0]);
  array.insertAt(3, array[19]);
  // The 19 appends in the loop and one insertion make 21 elements, which appending the array to
  // itself doubles to 42.
  array.append(array);
  array = *&array;
  EXPECT_EQ(array.length(), 42);
  for (const VxString& text : array)
    EXPECT_EQ(text, longText);
  array.append(std::move(array[0]));
  EXPECT_EQ(array.last(), longText);

  VxArray<int> numbers(1, 1);
  numbers.append(5);
  // The array is full, so it must grow while the argument still refers to an element in the old
  // storage.
  EXPECT_EQ(numbers.append(numbers[0]), 1);
  EXPECT_EQ(numbers[1], 5);
}

TEST(Array, CopiesAreDeepAndMovesLeaveAnEmptyArray)
{
  VxArray<VxArray<int>> outer(0, 3);
  outer.append(arrayOf({1, 2}));
  VxArray<VxArray<int>> copy(outer);
  copy[0][0] = 9;
  EXPECT_EQ(outer[0][0], 1);
  EXPECT_EQ(copy.growLength(), 3);

  copy = std::move(outer);
  EXPECT_EQ(copy[0][0], 1);
  EXPECT_EQ(copy.growLength(), 3);
  EXPECT_TRUE(outer.isEmpty());
  EXPECT_EQ(outer.physicalLength(), 0);
  // The source loses its grow length of 3 as well and returns to the default.
  EXPECT_EQ(outer.growLength(), 8);
}

TEST(Array, ALackOfMemoryLeavesItAsItWas)
{
  VxArray<Plain<0x100000>> large(1);
  large.setLogicalLength(1);
  large[0].bytes[5] = 'x';
  EXPECT_THROW(large.setLogicalLength(INT_MAX), std::bad_alloc);
  EXPECT_THROW(large.setPhysicalLength(INT_MAX), std::bad_alloc);
  EXPECT_EQ(large.length(), 1);
  EXPECT_EQ(large.physicalLength(), 1);
  EXPECT_EQ(large[0].bytes[5], 'x');

  VxArray<char> full(INT_MAX);
  full.setLogicalLength(INT_MAX);
  // The length is an int, so INT_MAX elements leave no room for another one, however small.
  EXPECT_THROW(full.append('a'), std::bad_alloc);
  EXPECT_THROW(full.insertGapAt(0), std::bad_alloc);
  EXPECT_EQ(full.length(), INT_MAX);
}
