// Conversion of numbers and texts to bytes, and back.
//
// The data may come from anywhere. So the reader throws if a value is out of bounds, and accepts a count only if the
// remaining bytes could hold that many items. Thus no data can request more memory than its own size justifies.
#pragma once

#include <Standard_Failure.hxx>

#include <cmath>
#include <cstdint>
#include <cstring>
#include <string>
#include <utility>

namespace kel {

inline constexpr double kLargestNumber = 1e12;   // drawings in map coordinates are large

class ByteWriter
{
public:
  void byte(unsigned value) { m_bytes.push_back(char(value)); }

  void whole(uint64_t value)   // seven bits a byte, the lowest first
  {
    for (; value >= 0x80; value >>= 7)
      byte(unsigned(value) | 0x80);
    byte(unsigned(value));
  }

  void uncheckedNumber(double value)
  {
    uint64_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    char bytes[8];
    for (int i = 0; i < 8; ++i)
      bytes[i] = char(bits >> 8 * i);
    m_bytes.append(bytes, 8);
  }

  void number(double value)
  {
    if (!(std::abs(value) < kLargestNumber))
      throw Standard_Failure("a number is too large to be saved");
    uncheckedNumber(value);
  }

  void text(const std::string& value)
  {
    whole(value.size());
    m_bytes += value;
  }

  void append(const ByteWriter& other) { m_bytes += other.m_bytes; }

  std::string take() { return std::move(m_bytes); }

private:
  std::string m_bytes;
};

// A list whose length is only known when all its items are written.
class ByteList
{
public:
  size_t count() const { return m_count; }

  ByteWriter& addItem()   // writer for one more item
  {
    ++m_count;
    return m_items;
  }

  void writeTo(ByteWriter& out) const
  {
    out.whole(m_count);
    out.append(m_items);
  }

private:
  size_t m_count = 0;
  ByteWriter m_items;
};

class ByteReader
{
public:
  explicit ByteReader(const std::string& bytes) : m_at(bytes.data()), m_end(m_at + bytes.size()) {}

  size_t bytesLeft() const { return size_t(m_end - m_at); }

  unsigned byte() { return static_cast<unsigned char>(*take(1)); }

  bool flag() { return wholeBelow(2) != 0; }

  uint64_t whole()
  {
    uint64_t value = 0;
    for (int shift = 0; shift < 64; shift += 7)
    {
      const unsigned part = byte();
      value |= uint64_t(part & 0x7f) << shift;
      if (part < 0x80)
        return value;
    }
    throw Standard_Failure("a number has too many bytes");
  }

  // Reads a position in a list of this size.
  int wholeBelow(size_t size)
  {
    const uint64_t value = whole();
    if (value >= size)
      throw Standard_Failure("a position lies outside its list");
    return int(value);
  }

  // Reads the number of items that follow. Each takes at least `bytesEach` bytes.
  int count(size_t bytesEach)
  {
    const uint64_t value = whole();
    if (value > bytesLeft() / bytesEach || value > INT32_MAX)
      throw Standard_Failure("a list is longer than the data");
    return int(value);
  }

  double uncheckedNumber()
  {
    const char* bytes = take(8);
    uint64_t bits = 0;
    for (int i = 0; i < 8; ++i)
      bits |= uint64_t(static_cast<unsigned char>(bytes[i])) << 8 * i;
    double value;
    std::memcpy(&value, &bits, sizeof value);
    return value;
  }

  double number()
  {
    const double value = uncheckedNumber();
    if (!(std::abs(value) < kLargestNumber))
      throw Standard_Failure("a number is out of bounds");
    return value;
  }

  std::string text()
  {
    const size_t length = size_t(count(1));
    return std::string(take(length), length);
  }

private:
  const char* take(size_t count)
  {
    if (bytesLeft() < count)
      throw Standard_Failure("the data ends too early");
    return std::exchange(m_at, m_at + count);
  }

  const char* m_at;
  const char* m_end;
};

}   // namespace kel
