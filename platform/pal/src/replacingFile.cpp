#include "replacingFile.h"

#include "vxFile.h"

#include <cerrno>
#include <cstdio>
#include <random>
#include <tuple>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
constexpr size_t kBufferSize = 1 << 20;
constexpr const char* kOwnDescriptors = "/proc/self/fd/";
constexpr mode_t kAnybodyWrites = 0222;   // a file without any of these bits is protected, even from root

bool writeAll(int descriptor, const char* bytes, size_t count, off_t position)
{
  while (count > 0)
  {
    const ssize_t done = ::pwrite(descriptor, bytes, count, position);
    if (done < 0 && errno == EINTR)
      continue;
    if (done <= 0)
      return false;
    bytes += done;
    position += done;
    count -= static_cast<size_t>(done);
  }
  return true;
}

bool syncFolder(const std::filesystem::path& folder)
{
  const int descriptor = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0)
    return false;
  // Some file systems cannot sync folders; there the rename is as safe as it gets.
  const bool good = ::fsync(descriptor) == 0 || errno == EINVAL;
  ::close(descriptor);
  return good;
}

// Follows links to the file itself, which need not exist yet.
std::filesystem::path fileBehind(const std::filesystem::path& name, std::error_code& error)
{
  std::filesystem::path file = weakly_canonical(name, error);
  std::error_code isNoLink;
  while (!error && is_symlink(file, isNoLink))
    file = weakly_canonical(file.parent_path() / read_symlink(file, isNoLink), error);
  return file;
}

// Gives the new file the group, permissions and owner of the old one. Only the administrator can change the owner, but
// others can keep a group to which they belong. False if the permissions cannot be set.
bool takeOverRights(int descriptor, const struct stat& old)
{
  std::ignore = ::fchown(descriptor, uid_t(-1), old.st_gid);
  const bool good = ::fchmod(descriptor, old.st_mode & 0777) == 0;
  std::ignore = ::fchown(descriptor, old.st_uid, gid_t(-1));   // last, because only the owner may set the permissions
  return good;
}

// Returns a random name in the same folder. It is short, because an extended version of the file's name might exceed
// the system's limit.
std::filesystem::path newNameBeside(const std::filesystem::path& file)
{
  char name[16];
  std::snprintf(name, sizeof name, ".%08x", std::random_device()());
  return file.parent_path() / name;
}
}   // namespace

ReplacingFile::~ReplacingFile()
{
  if (m_descriptor < 0)
    return;
  ::close(m_descriptor);
  if (!m_temporary.empty())
    ::unlink(m_temporary.c_str());
}

Velt::ErrorStatus ReplacingFile::open(const wchar_t* target)
{
  if (!target || !*target || m_descriptor >= 0)
    return Velt::InvalidInput;
  std::error_code error;
  m_target = fileBehind(vxPath(target), error);
  if (error || (std::filesystem::exists(m_target, error) && !std::filesystem::is_regular_file(m_target, error)))
    return Velt::CannotOpenFile;
  // Check the old file's permissions here, because renaming needs only those of the folder.
  struct stat old = {};
  const bool isThere = ::stat(m_target.c_str(), &old) == 0;
  if (isThere &&
      ((old.st_mode & kAnybodyWrites) == 0 || ::faccessat(AT_FDCWD, m_target.c_str(), W_OK, AT_EACCESS) != 0))
    return Velt::CannotOpenFile;

  // Use a file without a name if the system supports it: it disappears if the process is killed.
  const mode_t mode = isThere ? 0600 : 0666;   // of a new file; the system applies the user's mask
  if (::access(kOwnDescriptors, X_OK) == 0)
    m_descriptor = ::open(m_target.parent_path().c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, mode);
  if (m_descriptor < 0)
  {
    const std::filesystem::path name = newNameBeside(m_target);
    m_descriptor = ::open(name.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, mode);
    if (m_descriptor < 0)
      return Velt::CannotOpenFile;
    m_temporary = name;
  }

  if (isThere)
    m_failed = !takeOverRights(m_descriptor, old);
  return Velt::Ok;
}

bool ReplacingFile::giveName()
{
  if (!m_temporary.empty())
    return true;
  const std::filesystem::path name = newNameBeside(m_target);
  const std::string nameless = kOwnDescriptors + std::to_string(m_descriptor);
  if (::linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) != 0)
    return false;
  m_temporary = name;
  return true;
}

void ReplacingFile::write(const void* bytes, size_t count)
{
  m_buffer.append(static_cast<const char*>(bytes), count);
  if (m_buffer.size() >= kBufferSize)
    flush();
}

void ReplacingFile::flush()
{
  m_failed = m_failed || !writeAll(m_descriptor, m_buffer.data(), m_buffer.size(), static_cast<off_t>(m_written));
  m_written += m_buffer.size();
  m_buffer.clear();
}

void ReplacingFile::overwrite(UInt64 position, const void* bytes, size_t count)
{
  flush();
  m_failed = m_failed || !writeAll(m_descriptor, static_cast<const char*>(bytes), count, static_cast<off_t>(position));
}

std::FILE* ReplacingFile::stream()
{
  const int own = ::dup(m_descriptor);
  std::FILE* const made = own < 0 ? nullptr : ::fdopen(own, "wb");
  if (own >= 0 && !made)
    ::close(own);
  return made;
}

Velt::ErrorStatus ReplacingFile::commit(bool syncsToDisk)
{
  if (m_descriptor < 0)
    return Velt::NotOpen;
  flush();
  if (m_failed || (syncsToDisk && ::fsync(m_descriptor) != 0) || !giveName() ||
      ::rename(m_temporary.c_str(), m_target.c_str()) != 0)
    return Velt::FileError;
  ::close(m_descriptor);
  m_descriptor = -1;
  return !syncsToDisk || syncFolder(m_target.parent_path()) ? Velt::Ok : Velt::FileError;
}
