/*
 * Turns result buffer items into DXF text and back, one group at a time as two lines: a group
 * code, then its value. Writing picks the form from the kind of value an item holds, while reading
 * picks it from the group code, so the two agree only when an item's code suits its value. Both
 * directions use the same caret escapes for control characters, which keep a text on one line. The
 * reader moves a position through the text and may step back to read a group again.
 */
#include "dbDxfText.h"

#include "groupValues.h"
#include "vxText.h"

#include <charconv>

namespace {
constexpr char kEscape = '^';

// A line feed (byte 10) becomes ^J, since 10 + 64 is the code of J, so a text cannot break the
// two-line layout of a group. A caret becomes a caret and a space, which unescaped turns back.
void appendEscaped(std::string& out, const std::string& text)
{
  for (const char c : text)
  {
    // Without the unsigned value, UTF-8 bytes from 128 up would be negative where char is signed
    // and would be taken for control characters.
    const auto byte = static_cast<unsigned char>(c);
    if (c == kEscape)
      out += "^ ";
    else if (byte == 127)
      out += "^?";
    else if (byte < 32)
      (out += kEscape) += static_cast<char>(byte + 64);
    else
      out += c;
  }
}

std::string unescaped(std::string_view line)
{
  std::string text;
  text.reserve(line.size());
  for (size_t i = 0; i < line.size(); ++i)
  {
    if (line[i] != kEscape || i + 1 == line.size())
    {
      text += line[i];
      continue;
    }
    const char second = line[++i];
    if (second == ' ')
      text += kEscape;
    else if (second == '?')
      text += '\x7f';
    else if (second >= 64 && second < 96)
      text += static_cast<char>(second - 64);
    else
      (text += kEscape) += second;   // not an escape sequence of this format: keep it
  }
  return text;
}

VxString textOf(std::string_view line)
{
  const std::string text = unescaped(line);
  return vxFromUtf8(text.data(), text.size());
}

std::string_view trimmed(std::string_view text)
{
  while (!text.empty() && text.front() == ' ')
    text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ')
    text.remove_suffix(1);
  return text;
}

// Succeeds only if the whole trimmed text is one number: 12x fails, as does an empty text. The
// trimming is needed because from_chars accepts no leading spaces.
template<class T, class... Format>
bool parse(std::string_view text, T& value, Format... format)
{
  text = trimmed(text);
  const auto result = std::from_chars(text.data(), text.data() + text.size(), value, format...);
  return result.ec == std::errc() && result.ptr == text.data() + text.size();
}

template<class T>
bool parseInto(std::string_view text, VxResValue& value)
{
  T number{};
  const bool good = parse(text, number);
  // Stored even after a failure, so the item holds a value of type T in either case.
  value = number;
  return good;
}

// Two digits make one byte, so 0AFF gives 10 and 255. An odd number of digits fails; an empty text
// succeeds and gives no bytes.
bool parseHex(std::string_view text, VxResBytes& bytes)
{
  text = trimmed(text);
  if (text.size() % 2)
    return false;
  bytes.reserve(text.size() / 2);
  for (size_t i = 0; i < text.size(); i += 2)
  {
    UInt8 byte = 0;
    if (!parse(text.substr(i, 2), byte, 16))
      return false;
    bytes.push_back(static_cast<char>(byte));
  }
  return true;
}

// The result points into the caller's buffer and holds only until that buffer is used again.
template<class T, class... Format>
std::string_view print(char (&buffer)[512], T value, Format... format)
{
  const auto result = std::to_chars(buffer, buffer + sizeof buffer, value, format...);
  return {buffer, static_cast<size_t>(result.ptr - buffer)};
}

// A negative precision gives the shortest text that reads back as the same double. The longest
// fixed form takes a sign, 309 digits, a point and 200 decimals, 511 characters in all.
std::string_view printReal(char (&buffer)[512], double value, int precision)
{
  // 512 characters hold the longest double with 200 digits behind the point.
  return precision < 0 ? print(buffer, value)
                       : print(buffer, value, std::chars_format::fixed, std::min(precision, 200));
}
}   // namespace

// --- writing

Velt::ErrorStatus VxDbDxfTextWriter::dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const
{
  version = m_version;
  maintenance = m_maintenance;
  return Velt::Ok;
}

// The value may point into the caller's buffer, so the code is printed into a separate one.
void VxDbDxfTextWriter::line(int code, std::string_view value)
{
  char buffer[512];
  m_out += print(buffer, code);
  m_out += '\n';
  m_out += value;
  m_out += '\n';
}

Velt::ErrorStatus VxDbDxfTextWriter::put(const resbuf& item, int precision)
{
  char buffer[512];
  if (const auto* text = item.get<VxString>())
  {
    std::string value;
    appendEscaped(value, vxToUtf8(*text));
    line(item.type, value);
  }
  else if (const auto* point = item.get<VxResPoint>())
  {
    // A point with code 10 becomes three groups: 10, 20 and 30.
    for (int axis = 0; axis < 3; ++axis)
      line(item.type + 10 * axis, printReal(buffer, (*point)[static_cast<size_t>(axis)], precision));
  }
  else if (const auto* bytes = item.get<VxResBytes>())
  {
    static const char digits[] = "0123456789ABCDEF";
    std::string value;
    for (const char c : *bytes)
    {
      const auto byte = static_cast<unsigned char>(c);
      (value += digits[byte >> 4]) += digits[byte & 15];
    }
    line(item.type, value);
  }
  else if (const auto* real = item.get<double>())
    line(item.type, printReal(buffer, *real, precision));
  else if (const auto* int16 = item.get<Int16>())
    line(item.type, print(buffer, *int16));
  else if (const auto* int32 = item.get<Int32>())
    line(item.type, print(buffer, *int32));
  else if (const auto* int64 = item.get<Int64>())
    line(item.type, print(buffer, *int64));
  else if (const auto* handle = item.get<VxResHandle>())
    line(item.type, print(buffer, handle->number, 16));
  else
    return Velt::WrongKind;
  return Velt::Ok;
}

// --- reading

Velt::ErrorStatus VxDbDxfTextReader::dwgVersion(VxDb::VxDbDwgVersion& version, int& maintenance) const
{
  version = m_version;
  maintenance = m_maintenance;
  return Velt::Ok;
}

// The upper limit lets the reader store the code as a short without loss. On failure the position
// may already have moved, so a caller that wants to go back must save it first.
bool VxDbDxfLines::next(int& code, std::string_view& value)
{
  const auto takeLine = [this](std::string_view& line) {
    if (atEnd())
      return false;
    const size_t end = std::min(text.find('\n', position), text.size());
    line = text.substr(position, end - position);
    position = std::min(end + 1, text.size());
    // A file may have CR LF line ends. Values that this program writes never end with CR.
    if (!line.empty() && line.back() == '\r')
      line.remove_suffix(1);
    return true;
  };
  std::string_view line;
  return takeLine(line) && parse(line, code) && code >= 0 && code <= INT16_MAX && takeLine(value);
}

Velt::ErrorStatus VxDbDxfTextReader::next(resbuf& item)
{
  if (m_lines.atEnd())
    return Velt::EndOfObject;
  const size_t start = m_lines.position;
  int code = 0;
  std::string_view value;
  if (!m_lines.next(code, value))
    return Velt::BadRecord;
  item.type = static_cast<short>(code);

  bool good = true;
  switch (vxdbGroupCodeToType(code))
  {
  case VxDbDxfType::none:   // an unknown group: as text it can be skipped
  case VxDbDxfType::text: item.value = textOf(value); break;
  case VxDbDxfType::boolean:
  case VxDbDxfType::int16: good = parseInto<Int16>(value, item.value); break;
  case VxDbDxfType::int32: good = parseInto<Int32>(value, item.value); break;
  case VxDbDxfType::int64: good = parseInto<Int64>(value, item.value); break;
  case VxDbDxfType::real: good = parseInto<double>(value, item.value); break;
  case VxDbDxfType::chunk: {
    VxResBytes bytes;
    good = parseHex(value, bytes);
    item.value = std::move(bytes);
    break;
  }
  case VxDbDxfType::point: {
    VxResPoint point{};
    good = parse(value, point[0]);
    // Y must follow X, but Z may be absent: after 10 and 20, a group other than 30 is left for the
    // next call.
    for (int axis = 1; axis < 3 && good; ++axis)
    {
      const size_t before = m_lines.position;
      int next = 0;
      if (m_lines.next(next, value) && next == code + 10 * axis)
        good = parse(value, point[static_cast<size_t>(axis)]);
      else if (axis == 2)
        m_lines.position = before;   // a 2D point: the next group is another value
      else
        good = false;
    }
    item.value = point;
    break;
  }
  default: {
    VxResHandle handle;
    good = parse(value, handle.number, 16);
    item.value = handle;
    break;
  }
  }
  constexpr int kExtendedData = 1000;
  // Once a code of 1000 or more has been seen the flag stays set, so later groups with lower codes
  // also count as extended data.
  m_isInExtendedData = m_isInExtendedData || code >= kExtendedData;
  if (m_readsInvalidAsText && (!good || (m_isInExtendedData && !vxdbIsExtendedDataGroup(item.type))))
  {
    m_lines.position = start;   // read the group again as text; of a point, only its first number
    // This pair was already read once above, so reading it again succeeds. The Y and Z groups of a
    // bad point then come back as groups of their own in later calls.
    good = m_lines.next(code, value);
    // In extended data, texts must have group 1000.
    item.type = static_cast<short>(m_isInExtendedData ? kExtendedData : code);
    item.value = textOf(value);
  }
  return good ? Velt::Ok : Velt::BadRecord;
}
