/*
 * Turns bytes into base64 under a version line, and back. writeText builds the whole text in
 * memory before writing it; TextSource decodes from the file on demand and keeps leftover bits
 * between calls, so successive reads may have sizes that are no multiple of three.
 */
#include "textForm.h"

#include <array>

namespace kel {
namespace {

constexpr char kDigits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr int kLineLength = 76;

constexpr std::array<int8_t, 256> makeValues()
{
  std::array<int8_t, 256> values{};
  for (int8_t& value : values)
    value = -1;
  for (int i = 0; i < 64; i++)
    values[size_t(kDigits[i])] = int8_t(i);
  return values;
}

constexpr auto kValues = makeValues();

}   // namespace

bool writeText(std::FILE* file, int version, const std::string& bytes)
{
  std::string text = std::to_string(version) + '\n';
  // A line of 76 characters holds 57 bytes, hence one line end for each 57.
  text.reserve(bytes.size() / 3 * 4 + bytes.size() / 57 + 16);
  int column = 0;
  for (size_t i = 0; i < bytes.size(); i += 3)
  {
    unsigned bits = 0;
    for (size_t k = i; k < i + 3; k++)
      bits = bits << 8 | (k < bytes.size() ? static_cast<unsigned char>(bytes[k]) : 0);
    // With one byte left, i is size - 1, so digits 2 and 3 become '='.
    for (int digit = 0; digit < 4; digit++)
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
  for (char* out = static_cast<char*>(buffer); count > 0; count--)
  {
    while (m_bitCount < 8)
    {
      const int c = std::getc(m_file);
      if (c == '\n' || c == '\r' || c == ' ')
        continue;
      // EOF is negative and must not become an index. '=' has no value either, so padding ends the
      // reading with an error.
      const int value = c == EOF ? -1 : kValues[size_t(c)];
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
