// The host's growable array. It owns its elements; an array of pointers does not own what they point to.
//
// Element types that are plain bytes live in a block that is cleared when it is allocated, and changes of the length
// touch nothing: an element exposed again still has its old value. Other elements exist only below the length; newly
// exposed ones are value-initialised.
// Every operation that takes an element or an array may be given one of this very array. A lack of memory and a length
// beyond the limits throw std::bad_alloc and leave the array as it was.
#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

template<class T>
class VxArray
{
public:
  explicit VxArray(int physicalLength = 0, int growLength = 8) : mGrow(growLength) { setPhysicalLength(physicalLength); }
  VxArray(const VxArray& other) : VxArray(other.mLength, other.mGrow) { append(other); }
  VxArray(VxArray&& other) noexcept { swap(other); }
  ~VxArray() { adopt(nullptr, 0, 0); }
  VxArray& operator=(const VxArray& other);
  VxArray& operator=(VxArray&& other) noexcept;

  int length() const { return mLength; }
  int physicalLength() const { return mPhysical; }
  int growLength() const { return mGrow; }
  bool isEmpty() const { return mLength == 0; }

  // Indexes are not checked.
  T& operator[](int i) { return mData[i]; }
  const T& operator[](int i) const { return mData[i]; }
  T& first() { return mData[0]; }
  const T& first() const { return mData[0]; }
  T& last() { return mData[mLength - 1]; }
  const T& last() const { return mData[mLength - 1]; }
  T* asArrayPtr() { return mData; }
  const T* asArrayPtr() const { return mData; }
  T* begin() { return mData; }
  const T* begin() const { return mData; }
  T* end() { return mData + mLength; }
  const T* end() const { return mData + mLength; }

  int append(const T& value) { return appendOne(value); }   // the index of the new element
  int append(T&& value) { return appendOne(std::move(value)); }
  VxArray& append(const VxArray& other);

  // An index out of range changes nothing.
  VxArray& insertAt(int index, const T& value);
  VxArray& insertGapAt(int index);
  VxArray& removeAt(int index);

  VxArray& removeAll() { return truncate(0); }   // keeps the storage
  VxArray& setLogicalLength(int length);
  VxArray& setPhysicalLength(int length);   // exactly; cuts the array when it is longer

  int find(const T& value, int from = 0) const;   // -1: absent
  bool contains(const T& value) const { return find(value) >= 0; }

private:
  static constexpr bool isPlain() { return std::is_trivially_copyable_v<T>; }
  struct Free
  {
    void operator()(T* p) const { std::free(p); }
  };
  using Block = std::unique_ptr<T, Free>;   // room for elements, none of them built

  static Block allocate(int count);   // cleared
  void copyOrMoveTo(T* to, int count);
  void adopt(Block block, int physical, int length);
  int grownLength(long long needed) const;
  void makeRoomFor(long long needed);
  template<class V> int appendOne(V&& value);
  VxArray& truncate(int length);
  void swap(VxArray& other) noexcept;

  T* mData = nullptr;
  int mPhysical = 0;
  int mLength = 0;
  int mGrow = 8;
};

template<class T>
VxArray<T>& VxArray<T>::operator=(const VxArray& other)
{
  if (this == &other)
    return *this;
  if (isPlain() && other.mLength <= mPhysical)
  {
    mLength = 0;
    return append(other);
  }
  VxArray fresh(other.mLength > mPhysical ? grownLength(other.mLength) : mPhysical, mGrow);
  fresh.append(other);
  swap(fresh);
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::operator=(VxArray&& other) noexcept
{
  VxArray taken(std::move(other));
  swap(taken);
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::append(const VxArray& other)
{
  const int count = other.mLength;
  makeRoomFor(static_cast<long long>(mLength) + count);
  std::uninitialized_copy(other.mData, other.mData + count, mData + mLength);
  mLength += count;
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::insertAt(int index, const T& value)
{
  if (index < 0 || index > mLength)
    return *this;
  append(value);
  std::rotate(begin() + index, end() - 1, end());
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::insertGapAt(int index)
{
  if (index < 0 || index > mLength)
    return *this;
  makeRoomFor(mLength + 1LL);   // refuses a length that overflows
  setLogicalLength(mLength + 1);
  std::rotate(begin() + index, end() - 1, end());
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::removeAt(int index)
{
  if (index < 0 || index >= mLength)
    return *this;
  std::move(begin() + index + 1, end(), begin() + index);
  return truncate(mLength - 1);
}

template<class T>
VxArray<T>& VxArray<T>::setLogicalLength(int length)
{
  length = std::max(length, 0);
  if (length <= mLength)
    return truncate(length);
  makeRoomFor(length);
  if constexpr (!isPlain())
    std::uninitialized_value_construct(mData + mLength, mData + length);
  mLength = length;
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::setPhysicalLength(int length)
{
  if (length == mPhysical || length < 0)
    return *this;
  const int kept = std::min(length, mLength);
  Block block = allocate(length);
  copyOrMoveTo(block.get(), kept);
  adopt(std::move(block), length, kept);
  return *this;
}

template<class T>
int VxArray<T>::find(const T& value, int from) const
{
  for (int i = std::max(from, 0); i < mLength; ++i)
    if (mData[i] == value)
      return i;
  return -1;
}

template<class T>
typename VxArray<T>::Block VxArray<T>::allocate(int count)
{
  static_assert(alignof(T) <= alignof(std::max_align_t), "blocks are aligned for the standard types only");
  if (count == 0)
    return nullptr;
  Block block(static_cast<T*>(std::calloc(count, sizeof(T))));   // refuses a product that overflows
  if (!block)
    throw std::bad_alloc();
  return block;
}

template<class T>
void VxArray<T>::copyOrMoveTo(T* to, int count)
{
  if constexpr (isPlain() || !std::is_nothrow_move_constructible_v<T>)
    std::uninitialized_copy(mData, mData + count, to);
  else
    std::uninitialized_move(mData, mData + count, to);
}

template<class T>
void VxArray<T>::adopt(Block block, int physical, int length)
{
  std::destroy(begin(), end());
  std::free(mData);
  mData = block.release();
  mPhysical = physical;
  mLength = length;
}

// Doubles the array until it fills a megabyte, then adds a megabyte at a time.
template<class T>
int VxArray<T>::grownLength(long long needed) const
{
  constexpr std::size_t step = 0x100000;
  if (needed > INT_MAX)
    throw std::bad_alloc();
  const long long extra = mPhysical * sizeof(T) < step ? mPhysical : step / sizeof(T);
  return static_cast<int>(std::clamp<long long>(mPhysical + std::max<long long>(extra, mGrow), needed, INT_MAX));
}

template<class T>
void VxArray<T>::makeRoomFor(long long needed)
{
  if (needed > mPhysical)
    setPhysicalLength(grownLength(needed));
}

template<class T>
template<class V>
int VxArray<T>::appendOne(V&& value)
{
  if (mLength < mPhysical)
  {
    ::new (static_cast<void*>(mData + mLength)) T(std::forward<V>(value));
    return mLength++;
  }
  const int physical = grownLength(mLength + 1LL);
  Block block = allocate(physical);
  // Before the others move: the value may be one of them.
  T* added = ::new (static_cast<void*>(block.get() + mLength)) T(std::forward<V>(value));
  try
  {
    copyOrMoveTo(block.get(), mLength);
  }
  catch (...)
  {
    added->~T();
    throw;
  }
  adopt(std::move(block), physical, mLength + 1);
  return mLength - 1;
}

template<class T>
VxArray<T>& VxArray<T>::truncate(int length)
{
  std::destroy(mData + length, mData + mLength);
  mLength = length;
  return *this;
}

template<class T>
void VxArray<T>::swap(VxArray& other) noexcept
{
  std::swap(mData, other.mData);
  std::swap(mPhysical, other.mPhysical);
  std::swap(mLength, other.mLength);
  std::swap(mGrow, other.mGrow);
}
