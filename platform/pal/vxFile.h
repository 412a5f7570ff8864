// Files of the host: paths made from wide texts, C streams for the kernel, and the host's own file object.
//
// Never build a path from a wide text directly: the C++ library would read it by the process's locale.
#pragma once

#include "vxString.h"

#include <cstddef>
#include <cstdio>
#include <filesystem>

// Converts a name to a path. A name that vxFromUtf8 has converted leads to the same file again.
std::filesystem::path vxPath(const wchar_t* name);

namespace PAL {
namespace FileSystem {
using std::filesystem::create_directory;   // a folder that exists is no error
using std::filesystem::current_path;
using std::filesystem::path;
using std::filesystem::remove;
using std::filesystem::temp_directory_path;
bool remove(const wchar_t* name);   // true if a file was removed
}   // namespace FileSystem
namespace FileIO {
std::FILE* openFILE(const wchar_t* name, const char* mode);   // null on failure
}
}   // namespace PAL

class AFILE
{
public:
  static AFILE* open(const wchar_t* path, const char* mode);   // null on failure
  // Flushes and closes the file and deletes the object. Returns 0 if everything was written successfully.
  static int close(AFILE* file, void* = nullptr, bool = false);

  std::size_t read(void* buffer, std::size_t size);
  std::size_t write(const void* data, std::size_t size);
  // True if an error has occurred. Flushes the written data first, so that a full disk is noticed.
  bool hasError();
  const wchar_t* path() const { return m_path; }

private:
  AFILE(std::FILE* stream, const wchar_t* path, bool writes) : m_stream(stream), m_path(path), m_writes(writes) {}
  friend wchar_t* afgets(wchar_t* buffer, int size, AFILE* file);
  friend AFILE* openTempFileOnDisk(const wchar_t* prefix, const wchar_t* folder, bool, bool, bool);

  std::FILE* m_stream = nullptr;
  VxString m_path;
  bool m_writes = false;
};

// Text lines as the kernel writes them: one byte is one character from 0 to 255, whatever it means.
// afgets reads up to the line end, which it keeps, and at most size - 1 characters; null at the end of the file and on
// an error. afputs is negative on failure, also for a character above 255, and then nothing is written.
wchar_t* afgets(wchar_t* buffer, int size, AFILE* file);
int afputs(const wchar_t* text, AFILE* file);

// A new file with a name of its own that nobody else can open, ready for writing. It stays on disk after closing.
// Without a folder it lies among the system's temporary files.
AFILE* openTempFileOnDisk(const wchar_t* prefix, const wchar_t* folder, bool, bool, bool);
