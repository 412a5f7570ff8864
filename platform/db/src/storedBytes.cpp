/*
 * Reads ranges of an open file, from its descriptor or from a copy in memory, and computes the
 * checksums that show whether they are intact. StoredBytes refers to such a range until the first
 * change, when moveToMemory() copies it and lets go of the file; from then on m_bytes holds the
 * contents. Reading and changing do not check the checksum. Callers that need the check must call
 * verify() before the first change, because it has nothing to compare afterwards.
 */
#include "storedBytes.h"

#include "vxFile.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
// 268435456 bytes; a file of exactly this size is still loaded.
constexpr UInt64 kMostInMemory = 256 << 20;   // bytes of a file
}

std::shared_ptr<OpenedFile> OpenedFile::open(const wchar_t* path)
{
  const int descriptor = path ? ::open(vxPath(path).c_str(), O_RDONLY | O_CLOEXEC) : -1;
  if (descriptor < 0)
    return nullptr;
  struct stat facts = {};
  // Only regular files have a fixed size and can be read at any offset, so directories, pipes and
  // devices are refused.
  if (::fstat(descriptor, &facts) != 0 || !S_ISREG(facts.st_mode))
  {
    ::close(descriptor);
    return nullptr;
  }
  return std::shared_ptr<OpenedFile>(new OpenedFile(descriptor, static_cast<UInt64>(facts.st_size)));
}

void OpenedFile::holdInMemory()
{
  if (m_size > kMostInMemory)
    return;
  // Lack of memory is no error here: without the copy, read() goes on using the descriptor.
  // m_inMemory is set only after the whole file was read, since read() prefers it as soon as it
  // exists.
  std::unique_ptr<UInt8[]> bytes(new (std::nothrow) UInt8[m_size]);
  if (bytes && read(0, bytes.get(), m_size))
    m_inMemory = std::move(bytes);
}

OpenedFile::~OpenedFile()
{
  ::close(m_descriptor);
}

bool OpenedFile::read(UInt64 offset, void* bytes, UInt64 length) const
{
  if (!holds(offset, length))
    return false;
  if (m_inMemory)
  {
    std::copy_n(m_inMemory.get() + offset, length, static_cast<UInt8*>(bytes));
    return true;
  }
  auto* out = static_cast<char*>(bytes);
  while (length > 0)
  {
    // pread may return fewer bytes than requested, hence the loop. Zero means that the file has
    // become shorter since it was opened. On failure the first part of the buffer may already be
    // overwritten.
    const ssize_t got = ::pread(m_descriptor, out, length, static_cast<off_t>(offset));
    if (got < 0 && errno == EINTR)
      continue;
    if (got <= 0)
      return false;
    out += got;
    offset += static_cast<UInt64>(got);
    length -= static_cast<UInt64>(got);
  }
  return true;
}

bool OpenedFile::isAt(const wchar_t* path) const
{
  struct stat own = {}, there = {};
  // Compares the files and not their names. If a new file was renamed to this path, its inode
  // differs from that of the open descriptor.
  return path && ::fstat(m_descriptor, &own) == 0 && ::stat(vxPath(path).c_str(), &there) == 0 &&
         own.st_dev == there.st_dev && own.st_ino == there.st_ino;
}

Velt::ErrorStatus StoredBytes::verify() const
{
  if (!m_file || m_verified)
    return Velt::Ok;
  std::array<UInt8, 65536> block;
  UInt32 checksum = 0;
  // Each block continues the checksum of the one before, so 150000 bytes are checked as 65536,
  // 65536 and 18928. Only success is remembered; after a failure the next call reads everything
  // again.
  for (UInt64 at = 0; at < m_length;)
  {
    const UInt64 count = std::min<UInt64>(block.size(), m_length - at);
    if (!m_file->read(m_offset + at, block.data(), count))
      return Velt::BadRecord;
    checksum = vxdbChecksum(block.data(), count, checksum);
    at += count;
  }
  m_verified = checksum == m_checksum;
  return m_verified ? Velt::Ok : Velt::BadRecord;
}

Velt::ErrorStatus StoredBytes::read(UInt64 position, void* bytes, UInt64 count) const
{
  // Written without a sum, which could overflow. With a size of 10, reading 3 bytes at 8 fails
  // because only 2 are left.
  if (position > size() || count > size() - position)
    return Velt::OutOfRange;
  if (m_file)
    return m_file->read(m_offset + position, bytes, count) ? Velt::Ok : Velt::BadRecord;
  if (count > 0)
    std::memcpy(bytes, m_bytes.data() + position, count);
  return Velt::Ok;
}

Velt::ErrorStatus StoredBytes::write(UInt64 position, const void* bytes, UInt64 count)
{
  if (count == 0)
    return Velt::Ok;
  if (position > m_bytes.max_size() - count)
    return Velt::OutOfMemory;
  // With 10 bytes stored, writing 4 at position 12 resizes to 16 and leaves zeroes at 10 and 11.
  if (position + count > size())
  {
    if (const auto status = resize(position + count))
      return status;
  }
  else if (const auto status = moveToMemory())
    return status;
  std::memcpy(m_bytes.data() + position, bytes, count);
  return Velt::Ok;
}

Velt::ErrorStatus StoredBytes::resize(UInt64 size)
{
  if (const auto status = moveToMemory())
    return status;
  // Beyond this size the vector would throw length_error, which the handler below does not catch.
  if (size > m_bytes.max_size())
    return Velt::OutOfMemory;
  try
  {
    m_bytes.resize(size);
  }
  catch (const std::bad_alloc&)
  {
    return Velt::OutOfMemory;
  }
  return Velt::Ok;
}

Velt::ErrorStatus StoredBytes::moveToMemory()
{
  if (!m_file)
    return Velt::Ok;
  try
  {
    // Filled separately, so that after a failure the object still refers to its range in the file.
    std::vector<UInt8> bytes(m_length);
    if (!m_file->read(m_offset, bytes.data(), m_length))
      return Velt::BadRecord;
    m_bytes = std::move(bytes);
  }
  catch (const std::bad_alloc&)
  {
    return Velt::OutOfMemory;
  }
  m_file.reset();
  return Velt::Ok;
}

namespace {
constexpr UInt32 kPolynomial = 0xEDB88320u;

// Moves the checksum on by one zero bit, lowest bit first.
UInt32 oneBitOn(UInt32 checksum)
{
  return (checksum >> 1) ^ (checksum & 1 ? kPolynomial : 0u);
}
}   // namespace

UInt32 vxdbChecksum(const void* bytes, size_t count, UInt32 before)
{
  // Four bytes a step: checking must stay far cheaper than reading.
  static const auto tables = [] {
    std::array<std::array<UInt32, 256>, 4> t{};
    for (UInt32 i = 0; i < 256; ++i)
    {
      UInt32 c = i;
      for (int bit = 0; bit < 8; ++bit)
        c = oneBitOn(c);
      t[0][i] = c;
    }
    // Table k has the effect of a byte that is followed by k more bytes. The first byte of a word,
    // the lowest one in little-endian order, therefore uses table 3 below.
    for (UInt32 i = 0; i < 256; ++i)
      for (size_t k = 1; k < 4; ++k)
        t[k][i] = (t[k - 1][i] >> 8) ^ t[0][t[k - 1][i] & 0xFF];
    return t;
  }();

  const auto* p = static_cast<const UInt8*>(bytes);
  // Undoes the inversion at the end of the previous call, so that checking in parts gives the same
  // result as checking at once.
  UInt32 c = ~before;
  for (; count >= 4; count -= 4, p += 4)
  {
    UInt32 word = 0;
    std::memcpy(&word, p, 4);
    c ^= word;
    c = tables[3][c & 0xFF] ^ tables[2][(c >> 8) & 0xFF] ^ tables[1][(c >> 16) & 0xFF] ^ tables[0][c >> 24];
  }
  for (; count > 0; --count, ++p)
    c = (c >> 8) ^ tables[0][(c ^ *p) & 0xFF];
  return ~c;
}

// The effect of a bit on the checksum does not depend on the other bits, and is different for each of them.
bool vxdbRepairBit(std::vector<UInt8>& bytes, UInt32 checksum)
{
  const UInt32 difference = vxdbChecksum(bytes.data(), bytes.size()) ^ checksum;
  // This is the difference that the highest bit of the last byte makes. Each step back to an
  // earlier bit moves it on by one, until it equals the difference found. It never becomes zero,
  // so bytes that already match give false.
  UInt32 ofBit = kPolynomial;
  for (size_t bit = 8 * bytes.size(); bit-- > 0; ofBit = oneBitOn(ofBit))
    if (ofBit == difference)
    {
      bytes[bit / 8] ^= UInt8(1u << bit % 8);
      return true;
    }
  return false;
}
