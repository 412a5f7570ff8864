/*
 * Changes a few random values in a stored drawing, and tells whether two binary drawings differ
 * merely in their object records. For binary drawings, BinaryDrawing reads the directory at the
 * start of the bytes and finds sections and objects through it; hit changes bytes there, and
 * checksums are mended after the last change, because a later one would break them again. Text is
 * damaged line by line, without such mending. All choices come from the generator that is passed
 * in.
 */
#include "damage.h"

#include "drawingFile.h"
#include "storedBytes.h"

#include <cmath>
#include <cstring>

namespace {

// Positions of the fields in a row of a binary drawing's OMAP section.
constexpr size_t offsetAt = 21, lengthAt = 29, checksumAt = 37;

// Copies the bytes because the position need not be aligned for T. The range is not checked: at +
// sizeof(T) must not exceed the size.
template<class T>
T valueAt(const std::string& bytes, size_t at)
{
  T value;
  std::memcpy(&value, bytes.data() + at, sizeof value);
  return value;
}

template<class T>
void put(std::string& bytes, size_t at, const T& value)
{
  // A value that would run over the end is dropped whole, so the string keeps its size.
  if (at <= bytes.size() && sizeof value <= bytes.size() - at)
    std::memcpy(bytes.data() + at, &value, sizeof value);
}

struct Stretch
{
  size_t offset = 0, length = 0;
};

class BinaryDrawing
{
public:
  explicit BinaryDrawing(std::string& bytes) : m_bytes(bytes)
  {
    if (bytes.size() >= sizeof m_start)
      m_start = valueAt<FileStart>(bytes, 0);
  }

  // Returns the first section with this tag that lies within the bytes. One that was cut off
  // counts as missing and has length 0.
  Stretch section(const char* tag) const
  {
    for (const FileStart::Section& section : m_start.directory)
      if (std::memcmp(section.tag, tag, sizeof section.tag) == 0 && holds(section.offset, section.length))
        return {section.offset, section.length};
    return {};
  }
  size_t objectCount() const { return section("OMAP").length / kStoredObjectSize; }
  Stretch object(size_t index) const
  {
    const size_t row = section("OMAP").offset + index * kStoredObjectSize;
    // The row gives the offset from the start of OBJS, not of the drawing.
    const Stretch found = {section("OBJS").offset + valueAt<UInt64>(m_bytes, row + offsetAt),
                           valueAt<UInt64>(m_bytes, row + lengthAt)};
    return holds(found.offset, found.length) ? found : Stretch();
  }

  UInt64 handle(size_t index) const
  {
    return valueAt<UInt64>(m_bytes, section("OMAP").offset + index * kStoredObjectSize);
  }

  // Works from the inside out, because outer sums cover bytes that hold inner ones: bodies, fields
  // in BLOB, objects, sections, and the directory last. In another order, a finished sum would be
  // outdated by one written later within its range.
  void mendChecksums()
  {
    mendBodies();
    mendRecords();
    for (size_t i = 0; i < objectCount(); ++i)
      if (const Stretch place = object(i); place.length)
        put(m_bytes, section("OMAP").offset + i * kStoredObjectSize + checksumAt,
            vxdbChecksum(m_bytes.data() + place.offset, place.length));
    for (FileStart::Section& section : m_start.directory)
      if (holds(section.offset, section.length))
        section.checksum = vxdbChecksum(m_bytes.data() + section.offset, section.length);
    m_start.checksum = vxdbChecksum(&m_start.directory, sizeof m_start.directory);
    put(m_bytes, 0, m_start);
  }

private:
  bool holds(UInt64 offset, UInt64 length) const
  {
    // The offset is tested first, as the unsigned difference would wrap round otherwise. With 100
    // bytes, offset 90 and length 20 fail, as 20 is more than the 10 that are left.
    return offset <= m_bytes.size() && length <= m_bytes.size() - offset;
  }

  // Bodies are streams of blocks, each with its length and a checksum over that and its bytes.
  void mendBodies()
  {
    constexpr UInt32 isLast = 0x80000000;
    constexpr size_t markSize = 6, headSize = 8;
    for (size_t at = m_bytes.find("VXKB"); at != std::string::npos; at = m_bytes.find("VXKB", at + 1))
      for (size_t block = at + markSize; holds(block, headSize);)
      {
        // The top bit marks the last block and the rest is the length: 0x80000010 is a last block
        // of 16 bytes. The sum is started with the head and continued over the bytes of the block.
        const UInt32 head = valueAt<UInt32>(m_bytes, block);
        const size_t length = head & ~isLast;
        if (!holds(block + headSize, length))
          break;
        const UInt32 ofHead = vxdbChecksum(&head, sizeof head);
        put(m_bytes, block + 4, vxdbChecksum(m_bytes.data() + block + headSize, length, ofHead));
        if (head & isLast)
          break;
        block += headSize + length;
      }
  }

  // Rows of the data store: object, schema, a flag, and a place in BLOB for each field.
  void mendRecords()
  {
    constexpr size_t headSize = 8 + 4 + 1, placeSize = 8 + 8 + 4;
    const Stretch rows = section("DSRC"), blobs = section("BLOB");
    const size_t end = rows.offset + rows.length;
    for (size_t at = rows.offset; at + headSize + 4 <= end;)
    {
      // A row takes 13 bytes, 4 for the number of fields, and 20 for each field: 57 bytes with two
      // fields.
      UInt32 fields = valueAt<UInt32>(m_bytes, at + headSize);
      for (at += headSize + 4; fields > 0 && at + placeSize <= end; --fields, at += placeSize)
      {
        const UInt64 offset = valueAt<UInt64>(m_bytes, at), length = valueAt<UInt64>(m_bytes, at + 8);
        if (offset <= blobs.length && length <= blobs.length - offset)
          put(m_bytes, at + 16, vxdbChecksum(m_bytes.data() + blobs.offset + offset, length));
      }
      // The row ran past the end of the section, so what is left must not be taken for the head of
      // another.
      if (fields > 0)
        return;
    }
  }

  std::string& m_bytes;
  FileStart m_start = {};
};

size_t below(std::mt19937& random, size_t limit)
{
  return limit ? random() % limit : 0;
}

// Changes one random value within a stretch of bytes.
void hit(std::string& bytes, Stretch where, std::mt19937& random)
{
  static const double numbers[] = {0, -0.0, 1, -1, 1e-300, 1e-12, 1e11, -1e11, 1e300, INFINITY, NAN, M_PI};
  static const UInt32 counts[] = {0, 1, 2, 255, 65536, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
  if (!where.length)
    return;
  // The value starts within the stretch but may reach beyond it: a double put at the last byte
  // also changes the 7 bytes that follow.
  const size_t at = where.offset + below(random, where.length);
  switch (random() % 5)
  {
  case 0: bytes[at] ^= char(1 << random() % 8); break;
  case 1: bytes[at] = char(random()); break;
  case 2: bytes[at] = char(bytes[at] + (random() % 2 ? 1 : -1)); break;
  case 3: put(bytes, at, numbers[below(random, std::size(numbers))]); break;
  case 4: put(bytes, at, counts[below(random, std::size(counts))]); break;
  }
}

void damageBinary(std::string& bytes, std::mt19937& random)
{
  BinaryDrawing drawing(bytes);
  const char* const tags[] = {"CLAS", "OMAP", "HEAD", "DSSC", "DSRC", "BLOB"};
  // On average, six of eight hits go to an object, one to BLOB, and one to any of the listed
  // sections.
  for (size_t hits = 1 + random() % 4; hits > 0; --hits)
    switch (random() % 8)
    {
    case 0: hit(bytes, drawing.section(tags[below(random, std::size(tags))]), random); break;
    case 1: hit(bytes, drawing.section("BLOB"), random); break;
    default: hit(bytes, drawing.object(below(random, drawing.objectCount())), random); break;
    }
  // Cuts before mending, which still uses the directory as it was read before the damage.
  if (random() % 8 == 0)
    bytes.resize(below(random, bytes.size()));
  drawing.mendChecksums();
}

// A group consists of a line with its code and a line with its value.
void damageText(std::string& bytes, std::mt19937& random)
{
  static const std::string values[] = {"0",   "1",    "-1",   "7", "2147483647", "99999999999999999999", "1e300", "nan",
                                       "inf", "1e-9", "FFFF", "",  "}"};
  const auto lineAt = [&](size_t at) {
    // A position on a newline belongs to the line that it ends. Without an earlier newline, rfind
    // gives npos, and npos + 1 is 0, the start of the first line.
    const size_t start = at ? bytes.rfind('\n', at - 1) + 1 : 0;
    const size_t end = std::min(bytes.find('\n', start), bytes.size());
    return Stretch{start, end - start};
  };
  for (size_t hits = 1 + random() % 2; hits > 0 && !bytes.empty(); --hits)
  {
    const Stretch line = lineAt(below(random, bytes.size()));
    const size_t end = std::min(line.offset + line.length + 1, bytes.size());
    const Stretch next = end < bytes.size() ? lineAt(end) : Stretch{end, 0};
    switch (random() % 8)
    {
    case 0:
      if (line.length)
        bytes[line.offset + below(random, line.length)] ^= char(1 << random() % 7);
      break;
    // Remove two lines, or repeat them: a group, or the value of one group and the code of the next.
    case 1: bytes.erase(line.offset, next.offset + next.length + 1 - line.offset); break;
    case 2: bytes.insert(line.offset, bytes.substr(line.offset, next.offset + next.length + 1 - line.offset)); break;
    case 3:
      if (line.length)
        bytes[line.offset + below(random, line.length)] = char('0' + random() % 10);
      break;
    default: bytes.replace(line.offset, line.length, values[below(random, std::size(values))]); break;
    }
  }
  if (random() % 32 == 0)
    bytes.resize(below(random, bytes.size()));
}

}   // namespace

std::string damaged(std::string drawing, Form form, std::mt19937& random)
{
  form == Form::Binary ? damageBinary(drawing, random) : damageText(drawing, random);
  return drawing;
}

bool onlyRecordsWereHit(std::string good, std::string damaged, std::set<UInt64>& objects)
{
  if (good.size() != damaged.size())
    return false;
  const BinaryDrawing before(good), after(damaged);
  const Stretch records = before.section("OBJS"), map = before.section("OMAP");
  // Places are taken from the good drawing. Handles may have been collected even if the answer
  // turns out to be false.
  for (size_t i = 0; i < before.objectCount(); ++i)
    if (const Stretch one = before.object(i);
        good.compare(one.offset, one.length, damaged, one.offset, one.length) != 0)
      objects.insert(before.handle(i));
  // Checksums of rows and directory differ, of course.
  for (size_t at = sizeof(FileStart); at < good.size(); ++at)
  {
    // A position before the section wraps round to a huge number, so one comparison tests both
    // ends: with offset 100 and length 50, 99 fails, while 149 gives 49 and passes.
    const bool isRecord = at - records.offset < records.length;
    const bool isRowSum = at - map.offset < map.length && (at - map.offset) % kStoredObjectSize >= checksumAt;
    if (good[at] != damaged[at] && !isRecord && !isRowSum)
      return false;
  }
  return true;
}
