/*
 * Packs a byte string into blocks with check sums and unpacks it again, and turns such bytes into
 * base64 text and back. writeBlocks() and readBlocks() know their stream only as a function that
 * moves a number of bytes and returns a status. TextSource::read() has the same form, so that
 * blocks can also come from a text file. The tables for check sums and digits are computed at
 * compile time. The first failure of a stream ends the work.
 */
#include "blocks.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace kel {
namespace {

constexpr char kMark[4] = {'V', 'X', 'K', 'B'};
constexpr unsigned kRevision = 1;
constexpr uint32_t kLargest = 0x10000;
constexpr uint32_t kLastBlock = 0x80000000;
constexpr size_t kHead = 8;

constexpr std::array<std::array<uint32_t, 256>, 4> makeCrcTables()
{
  std::array<std::array<uint32_t, 256>, 4> tables{};
  for (uint32_t i = 0; i < 256; ++i)
  {
    uint32_t crc = i;
    for (int bit = 0; bit < 8; ++bit)
      crc = crc >> 1 ^ (crc & 1 ? 0xedb88320 : 0);
    tables[0][i] = crc;
  }
  // Table n holds the effect of a byte that n more bytes follow. This lets crc32() take four bytes
  // in one step.
  for (size_t table = 1; table < tables.size(); ++table)
    for (size_t i = 0; i < 256; ++i)
      tables[table][i] = tables[table - 1][i] >> 8 ^ tables[0][tables[table - 1][i] & 0xff];
  return tables;
}

constexpr auto kCrc = makeCrcTables();

uint32_t getUInt32(const char* bytes)
{
  const auto* b = reinterpret_cast<const unsigned char*>(bytes);
  // The top byte is cast before the shift, because as an int it could run into the sign bit.
  return b[0] | b[1] << 8 | b[2] << 16 | uint32_t(b[3]) << 24;
}

void putUInt32(char* bytes, uint32_t value)
{
  for (int i = 0; i < 4; ++i)
    bytes[i] = char(value >> 8 * i);
}

// Continues a check sum. `crc` is the value for the preceding bytes, or 0 at the start.
uint32_t crc32(uint32_t crc, const char* bytes, size_t count)
{
  // The inversions here and at the end cancel out between calls, so a sum continued over two
  // pieces equals that of both joined.
  crc = ~crc;
  for (; count >= 4; bytes += 4, count -= 4)
  {
    crc ^= getUInt32(bytes);
    // The lowest byte came first in memory and has three more behind it, hence table 3.
    crc = kCrc[3][crc & 0xff] ^ kCrc[2][crc >> 8 & 0xff] ^ kCrc[1][crc >> 16 & 0xff] ^ kCrc[0][crc >> 24];
  }
  for (; count > 0; ++bytes, --count)
    crc = crc >> 8 ^ kCrc[0][(crc ^ static_cast<unsigned char>(*bytes)) & 0xff];
  return ~crc;
}

// --- text ---

constexpr char kDigits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr int kLineLength = 76;

constexpr std::array<int8_t, 256> makeValues()
{
  std::array<int8_t, 256> values{};
  for (int8_t& value : values)
    value = -1;
  for (int i = 0; i < 64; ++i)
    values[kDigits[i]] = int8_t(i);
  return values;
}

constexpr auto kValues = makeValues();

}   // namespace

bool writeBlocks(const VxModeler::Base::WriteFunction& write, const std::string& content)
{
  char start[6];
  std::memcpy(start, kMark, sizeof kMark);
  start[4] = char(kRevision);
  start[5] = char(kRevision >> 8);
  if (write(start, sizeof start) != Velt::Ok)
    return false;

  std::string block;
  // 65,537 bytes become a block of 65,536 and one of 1, and the second has the top bit set.
  for (size_t at = 0; at < content.size(); at += kLargest)
  {
    const size_t count = std::min<size_t>(content.size() - at, kLargest);
    block.resize(kHead);
    block.append(content, at, count);
    putUInt32(&block[0], uint32_t(count) | (at + count == content.size() ? kLastBlock : 0));
    putUInt32(&block[4], crc32(crc32(0, &block[0], 4), &block[kHead], count));
    if (write(block.data(), int(block.size())) != Velt::Ok)
      return false;
  }
  return true;
}

bool readBlocks(const VxModeler::Base::ReadFunction& read, std::string& content)
{
  // Read the mark alone first: a failed save leaves four zeros, and reading must not go past them.
  char start[6];
  if (read(start, 4) != Velt::Ok || std::memcmp(start, kMark, sizeof kMark) != 0 || read(start + 4, 2) != Velt::Ok ||
      start[4] != char(kRevision) || start[5] != char(kRevision >> 8))
    return false;

  for (bool last = false; !last;)
  {
    char head[kHead];
    if (read(head, kHead) != Velt::Ok)
      return false;
    last = getUInt32(head) & kLastBlock;
    const uint32_t count = getUInt32(head) & ~kLastBlock;
    // Checked before the buffer grows, so a damaged length cannot request more than one block of
    // memory.
    if (count == 0 || count > kLargest)
      return false;
    // The content is extended, not replaced. After a failure it keeps what was added until then.
    const size_t at = content.size();
    content.resize(at + count);
    if (read(&content[at], int(count)) != Velt::Ok ||
        crc32(crc32(0, head, 4), &content[at], count) != getUInt32(head + 4))
      return false;
  }
  return true;
}

bool writeText(std::FILE* file, int version, const std::string& bytes)
{
  std::string text = std::to_string(version) + '\n';
  // Three bytes give four digits, so a line of 76 digits holds 57 bytes.
  text.reserve(bytes.size() / 3 * 4 + bytes.size() / 57 + 16);
  int column = 0;
  for (size_t i = 0; i < bytes.size(); i += 3)
  {
    unsigned bits = 0;
    for (size_t k = i; k < i + 3; ++k)
      bits = bits << 8 | (k < bytes.size() ? static_cast<unsigned char>(bytes[k]) : 0);
    // With one byte left, digits 0 and 1 carry data and the others become '='. With two left, only
    // digit 3 does.
    for (int digit = 0; digit < 4; ++digit)
      text += i + digit > bytes.size() ? '=' : kDigits[bits >> (18 - 6 * digit) & 63];
    if ((column += 4) == kLineLength)
    {
      text += '\n';
      column = 0;
    }
  }
  if (column > 0)
    text += '\n';
  return std::fwrite(text.data(), 1, text.size(), file) == text.size();
}

TextSource::TextSource(std::FILE* file) : m_file(file)
{
  for (int c = std::getc(file); c != '\n' && c != EOF; c = std::getc(file))
  {}
}

Velt::ErrorStatus TextSource::read(void* buffer, int count)
{
  for (char* out = static_cast<char*>(buffer); count > 0; --count)
  {
    // Bits left over from a digit wait here for the next byte, also across calls. At most 12 are
    // pending.
    while (m_bitCount < 8)
    {
      const int c = std::getc(m_file);
      if (c == '\n' || c == '\r' || c == ' ')
        continue;
      // '=' has no value, so reading into the padding fails. EOF is tested first because it is no
      // index of the table.
      const int value = c == EOF ? -1 : kValues[c];
      if (value < 0)
        return Velt::FileError;
      m_bits = m_bits << 6 | unsigned(value);
      m_bitCount += 6;
    }
    m_bitCount -= 8;
    *out++ = char(m_bits >> m_bitCount);
  }
  return Velt::Ok;
}

}   // namespace kel
