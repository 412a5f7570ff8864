// storedBytes.h
//
// A sequence of bytes that is in memory or still in a drawing's file. It can be read in both cases, and is loaded into
// memory at the first change.
#pragma once

#include "veltStatus.h"

#include <memory>
#include <vector>

// The file of an opened drawing. It stays readable as long as this object exists, even if another file has taken its
// name.
class OpenedFile
{
public:
  // Null when the file cannot be opened.
  static std::shared_ptr<OpenedFile> open(const wchar_t* path);
  // Reads the whole file into memory, so that other programs may also overwrite or empty it. Very large files stay on disk.
  void holdInMemory();
  ~OpenedFile();
  OpenedFile(const OpenedFile&) = delete;
  OpenedFile& operator=(const OpenedFile&) = delete;

  UInt64 size() const { return m_size; }
  bool holds(UInt64 offset, UInt64 length) const { return offset <= m_size && length <= m_size - offset; }
  bool read(UInt64 offset, void* bytes, UInt64 length) const;   // all or nothing
  bool isAt(const wchar_t* path) const;                         // no other file has taken its place

private:
  OpenedFile(int descriptor, UInt64 size) : m_descriptor(descriptor), m_size(size) {}
  int m_descriptor = -1;
  UInt64 m_size = 0;
  std::unique_ptr<UInt8[]> m_inMemory;   // all of the file, or null
};

class StoredBytes
{
public:
  StoredBytes() = default;
  // The range must lie within the file.
  StoredBytes(std::shared_ptr<const OpenedFile> file, UInt64 offset, UInt64 length, UInt32 checksum)
    : m_file(std::move(file)), m_offset(offset), m_length(length), m_checksum(checksum)
  {}

  bool isInFile() const { return m_file != nullptr; }
  UInt32 storedChecksum() const { return m_checksum; }   // only for bytes in a file; they may have been damaged since
  UInt64 size() const { return m_file ? m_length : m_bytes.size(); }
  // BadRecord if the file cannot be read; from verify() also if the bytes do not match the checksum.
  Velt::ErrorStatus verify() const;                                            // checks bytes in a file, but only once
  Velt::ErrorStatus read(UInt64 position, void* bytes, UInt64 count) const;    // within the size
  Velt::ErrorStatus write(UInt64 position, const void* bytes, UInt64 count);   // grows; a gap is filled with zeroes
  Velt::ErrorStatus resize(UInt64 size);

private:
  Velt::ErrorStatus moveToMemory();

  std::vector<UInt8> m_bytes;
  std::shared_ptr<const OpenedFile> m_file;
  UInt64 m_offset = 0;
  UInt64 m_length = 0;
  UInt32 m_checksum = 0;
  mutable bool m_verified = false;
};

UInt32 vxdbChecksum(const void* bytes, size_t count, UInt32 before = 0);   // CRC-32, continued from `before`
// Repairs a single wrong bit. False if more than one is wrong.
bool vxdbRepairBit(std::vector<UInt8>& bytes, UInt32 checksum);
