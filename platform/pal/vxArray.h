// The host's growable array. It owns its elements; an array of pointers does not own what they point to.
//
// Trivially copyable elements live in a block that is zeroed when it is allocated. Changing the length does not touch
// them, so an element that comes back into the array still has its old value. Other elements are constructed and
// destroyed as the length changes; new ones are value-initialised.
//
// The arguments of an operation may be elements of this very array, or the array itself. A lack of memory and a length
// beyond the limits throw std::bad_alloc and leave the array unchanged.
#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdlib>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

template<class T>
class VxArray
{
public:
  explicit VxArray(int physicalLength = 0, int growLength = 8) : m_grow(growLength)
  {
    setPhysicalLength(physicalLength);
  }
  VxArray(const VxArray& other) : VxArray(other.m_length, other.m_grow) { append(other); }
  VxArray(VxArray&& other) noexcept { swap(other); }
  ~VxArray() { adopt(nullptr, 0, 0); }
  VxArray& operator=(const VxArray& other);
  VxArray& operator=(VxArray&& other) noexcept;

  int length() const { return m_length; }
  int physicalLength() const { return m_physical; }
  int growLength() const { return m_grow; }
  bool isEmpty() const { return m_length == 0; }

  // Indexes are not checked.
  T& operator[](int i) { return m_data[i]; }
  const T& operator[](int i) const { return m_data[i]; }
  T& first() { return m_data[0]; }
  const T& first() const { return m_data[0]; }
  T& last() { return m_data[m_length - 1]; }
  const T& last() const { return m_data[m_length - 1]; }
  T* asArrayPtr() { return m_data; }
  const T* asArrayPtr() const { return m_data; }
  T* begin() { return m_data; }
  const T* begin() const { return m_data; }
  T* end() { return m_data + m_length; }
  const T* end() const { return m_data + m_length; }

  int append(const T& value) { return appendOne(value); }   // returns the index of the new element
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
  using Block = std::unique_ptr<T, Free>;   // memory for elements that are not constructed yet

  static Block allocate(int count);   // filled with zeroes
  void copyOrMoveTo(T* to, int count);
  void adopt(Block block, int physical, int length);
  int grownLength(long long needed) const;
  void makeRoomFor(long long needed);
  template<class V>
  int appendOne(V&& value);
  VxArray& truncate(int length);
  void swap(VxArray& other) noexcept;

  T* m_data = nullptr;
  int m_physical = 0;
  int m_length = 0;
  int m_grow = 8;
};

template<class T>
VxArray<T>& VxArray<T>::operator=(const VxArray& other)
{
  if (this == &other)
    return *this;
  if (isPlain() && other.m_length <= m_physical)
  {
    m_length = 0;
    return append(other);
  }
  VxArray fresh(other.m_length > m_physical ? grownLength(other.m_length) : m_physical, m_grow);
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
  const int count = other.m_length;
  makeRoomFor(static_cast<long long>(m_length) + count);
  std::uninitialized_copy(other.m_data, other.m_data + count, m_data + m_length);
  m_length += count;
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::insertAt(int index, const T& value)
{
  if (index < 0 || index > m_length)
    return *this;
  append(value);
  std::rotate(begin() + index, end() - 1, end());
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::insertGapAt(int index)
{
  if (index < 0 || index > m_length)
    return *this;
  makeRoomFor(m_length + 1LL);   // refuses a length that overflows
  setLogicalLength(m_length + 1);
  std::rotate(begin() + index, end() - 1, end());
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::removeAt(int index)
{
  if (index < 0 || index >= m_length)
    return *this;
  std::move(begin() + index + 1, end(), begin() + index);
  return truncate(m_length - 1);
}

template<class T>
VxArray<T>& VxArray<T>::setLogicalLength(int length)
{
  length = std::max(length, 0);
  if (length <= m_length)
    return truncate(length);
  makeRoomFor(length);
  if constexpr (!isPlain())
    std::uninitialized_value_construct(m_data + m_length, m_data + length);
  m_length = length;
  return *this;
}

template<class T>
VxArray<T>& VxArray<T>::setPhysicalLength(int length)
{
  if (length == m_physical || length < 0)
    return *this;
  const int kept = std::min(length, m_length);
  Block block = allocate(length);
  copyOrMoveTo(block.get(), kept);
  adopt(std::move(block), length, kept);
  return *this;
}

template<class T>
int VxArray<T>::find(const T& value, int from) const
{
  for (int i = std::max(from, 0); i < m_length; ++i)
    if (m_data[i] == value)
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
    std::uninitialized_copy(m_data, m_data + count, to);
  else
    std::uninitialized_move(m_data, m_data + count, to);
}

template<class T>
void VxArray<T>::adopt(Block block, int physical, int length)
{
  std::destroy(begin(), end());
  std::free(m_data);
  m_data = block.release();
  m_physical = physical;
  m_length = length;
}

// Doubles the array until it fills a megabyte, then adds a megabyte at a time.
template<class T>
int VxArray<T>::grownLength(long long needed) const
{
  constexpr std::size_t kStep = 0x100000;
  if (needed > INT_MAX)
    throw std::bad_alloc();
  const long long extra = m_physical * sizeof(T) < kStep ? m_physical : kStep / sizeof(T);
  return static_cast<int>(std::clamp<long long>(m_physical + std::max<long long>(extra, m_grow), needed, INT_MAX));
}

template<class T>
void VxArray<T>::makeRoomFor(long long needed)
{
  if (needed > m_physical)
    setPhysicalLength(grownLength(needed));
}

template<class T>
template<class V>
int VxArray<T>::appendOne(V&& value)
{
  if (m_length < m_physical)
  {
    ::new (static_cast<void*>(m_data + m_length)) T(std::forward<V>(value));
    return m_length++;
  }
  const int physical = grownLength(m_length + 1LL);
  Block block = allocate(physical);
  // Before the others move: the value may be one of them.
  T* added = ::new (static_cast<void*>(block.get() + m_length)) T(std::forward<V>(value));
  try
  {
    copyOrMoveTo(block.get(), m_length);
  }
  catch (...)
  {
    added->~T();
    throw;
  }
  adopt(std::move(block), physical, m_length + 1);
  return m_length - 1;
}

template<class T>
VxArray<T>& VxArray<T>::truncate(int length)
{
  std::destroy(m_data + length, m_data + m_length);
  m_length = length;
  return *this;
}

template<class T>
void VxArray<T>::swap(VxArray& other) noexcept
{
  std::swap(m_data, other.m_data);
  std::swap(m_physical, other.m_physical);
  std::swap(m_length, other.m_length);
  std::swap(m_grow, other.m_grow);
}
