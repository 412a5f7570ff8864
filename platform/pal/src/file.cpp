/*
 * Offers file access for wide-character names and text on top of the C streams. Names pass through
 * vxPath, which turns them into UTF-8. An AFILE made by open or openTempFileOnDisk wraps a FILE
 * stream and belongs to the caller until close ends both. The line functions map bytes and
 * characters one to one, without decoding UTF-8.
 */
#include "vxFile.h"

#include "vxText.h"

#include <cstring>
#include <string>

#include <stdlib.h>
#include <unistd.h>

std::filesystem::path vxPath(const wchar_t* name)
{
  return vxToUtf8(name);
}

bool PAL::FileSystem::remove(const wchar_t* name)
{
  // With an error code passed in, a failure gives false instead of an exception, and so does a
  // name that does not exist.
  std::error_code error;
  return std::filesystem::remove(vxPath(name), error);
}

std::FILE* PAL::FileIO::openFILE(const wchar_t* name, const char* mode)
{
  return std::fopen(vxPath(name).c_str(), mode);
}

AFILE* AFILE::open(const wchar_t* path, const char* mode)
{
  std::FILE* stream = PAL::FileIO::openFILE(path, mode);
  return stream ? new AFILE(stream, path, std::strpbrk(mode, "wa+")) : nullptr;
}

int AFILE::close(AFILE* file, void*, bool)
{
  if (!file)
    return EOF;
  // Asked before fclose, because the stream is gone afterwards.
  const bool failed = file->hasError();
  const int result = std::fclose(file->m_stream);
  delete file;
  return failed ? EOF : result;
}

std::size_t AFILE::read(void* buffer, std::size_t size)
{
  return std::fread(buffer, 1, size, m_stream);
}

std::size_t AFILE::write(const void* data, std::size_t size)
{
  return std::fwrite(data, 1, size, m_stream);
}

bool AFILE::hasError()
{
  if (m_writes)
    std::fflush(m_stream);   // a failure sets the error indicator
  return std::ferror(m_stream);
}

wchar_t* afgets(wchar_t* buffer, int size, AFILE* file)
{
  int length = 0;
  // One place stays free for the terminating zero: a size of 10 reads at most 9 bytes, and the
  // next call continues the line.
  while (length < size - 1)
  {
    const int byte = std::getc(file->m_stream);
    if (byte == EOF)
      break;
    buffer[length++] = static_cast<wchar_t>(byte);
    if (byte == '\n')
      break;
  }
  if (length == 0)
    return nullptr;
  buffer[length] = 0;
  return buffer;
}

int afputs(const wchar_t* text, AFILE* file)
{
  std::string bytes;
  for (; text && *text; ++text)
  {
    // Nothing has been written yet, so a character that does not fit into a byte leaves the file
    // as it was.
    if (*text > 255)
      return EOF;
    bytes += static_cast<char>(*text);
  }
  return file->write(bytes.data(), bytes.size()) == bytes.size() ? 0 : EOF;
}

AFILE* openTempFileOnDisk(const wchar_t* prefix, const wchar_t* folder, bool, bool, bool)
{
  std::error_code error;
  const auto place = folder ? vxPath(folder) : std::filesystem::temp_directory_path(error);
  if (error)
    return nullptr;
  // mkstemp replaces the X letters in place, so afterwards this string holds the real name.
  std::string name = place / (vxToUtf8(prefix) + "XXXXXX");
  const int descriptor = mkstemp(name.data());
  if (descriptor < 0)
    return nullptr;
  if (std::FILE* stream = fdopen(descriptor, "w+b"))
    return new AFILE(stream, vxFromUtf8(name.c_str()), true);
  ::close(descriptor);
  ::unlink(name.c_str());
  return nullptr;
}
