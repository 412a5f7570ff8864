// replacingFile.h
//
// A file that replaces another one only when it is complete. It is written beside the target and renamed at the end, so
// that whoever opens the target finds either the old file or the new one. Without a commit the target is unchanged. If
// the target is a symbolic link, the link stays, and the file that it points to is replaced or created. The new file has
// the owner and permissions of the old one, as far as the user may give them. Other hard links keep the old file. Devices
// cannot be replaced, nor files without write permission.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

class ReplacingFile
{
public:
  ReplacingFile() = default;
  ~ReplacingFile();
  ReplacingFile(const ReplacingFile&) = delete;
  ReplacingFile& operator=(const ReplacingFile&) = delete;

  Velt::ErrorStatus open(const wchar_t* target);   // CannotOpenFile when nothing may be written there
  // After an error, writing does nothing; commit() reports the error.
  void write(const void* bytes, size_t count);
  void write(std::string_view text) { write(text.data(), text.size()); }
  UInt64 position() const { return m_written + m_buffer.size(); }
  void overwrite(UInt64 position, const void* bytes, size_t count);   // within what was written
  void fail() { m_failed = true; }
  // For code that writes to a C stream: use it instead of the functions above, and close it before the commit.
  std::FILE* stream();
  // Replaces the target. FileError if not everything could be written. With `syncsToDisk` the new file also survives a loss of
  // power.
  Velt::ErrorStatus commit(bool syncsToDisk = true);

private:
  void flush();
  bool giveName();

  std::filesystem::path m_target;
  std::filesystem::path m_temporary;   // empty while the file has no name
  std::string m_buffer;
  UInt64 m_written = 0;
  int m_descriptor = -1;
  bool m_failed = false;
};
