/*
 * Turns entities into one string of bytes and back, either through callbacks of the caller or
 * through a file. Saving builds the whole content first and then hands it on in blocks. Restoring
 * joins the blocks, parses all of them, and only then makes entities. The functions for files wrap
 * those for callbacks and add the choice between binary and text. The only state that outlasts a
 * call is the scale of the last successful restore.
 */
#include "kelSave.h"

#include "blocks.h"
#include "bodyFormat.h"
#include "guarded.h"
#include "kelBase.h"
#include "replacingFile.h"

#include "vxFile.h"
#include "vxText.h"

#include <atomic>
#include <cstdlib>
#include <memory>

using namespace kel;

namespace kel {
namespace {

constexpr int kCurrentMajor = 223, kCurrentMinor = 0;
constexpr int kMajors = 1000, kMinors = 10;   // a version is major * 10 + minor
constexpr int kDamaged = 1;                   // error number for a stream that does not hold a whole save

struct FileCloser
{
  void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, FileCloser>;

// Shared by the whole process. Zero counts as no scale.
std::atomic<double> lastScale{0};

// The parsed content of a save, before any ENTITY has been made from it.
struct Filed
{
  int version = 0;
  double scale = 0;
  std::vector<FiledEntity> entities;
};

// Returns the version to save in. 0 stands for the current one.
std::pair<int, int> versionOf(int major, int minor)
{
  // Only 0.0 is replaced. Any other pair is passed on, and contentOf() checks its range.
  return major == 0 && minor == 0 ? std::pair(kCurrentMajor, kCurrentMinor) : std::pair(major, minor);
}

// Returns the bytes to be saved. Empty if something cannot be saved, which has then been reported.
std::string contentOf(ENTITY* const* entities, int count, const wchar_t* product, double scale, int major, int minor)
{
  if (!entities || count < 1)
    return {};
  return guarded("saveEntities", std::string(), [&] {
    ByteWriter out;
    const auto [versionMajor, versionMinor] = versionOf(major, minor);
    // These are the limits that parsed() applies, so a version that could not be read back is
    // refused here.
    if (versionMajor < 0 || versionMajor >= kMajors || versionMinor < 0 || versionMinor >= kMinors)
      throw Standard_Failure("no such version");
    out.whole(versionMajor);
    out.whole(versionMinor);
    // A missing product still needs its text, because the reader skips one at this position.
    out.text(product ? vxToUtf8(product) : std::string());
    out.number(scale);
    out.whole(count);
    for (int i = 0; i < count; ++i)
    {
      // One null entry makes the whole save fail, rather than leaving a gap in the list.
      if (!entities[i])
        throw Standard_Failure("there is no entity to save");
      writeEntity(out, *entities[i]);
    }
    return out.take();
  });
}

std::optional<Filed> parsed(const std::string& content)
{
  return guardedOptional<Filed>("restoreEntities", [&] {
    constexpr size_t kLeastEntity = 40;
    ByteReader in(content);
    Filed filed;
    const int major = in.wholeBelow(kMajors);
    // Version 223.0 becomes 2230. As the minor number is below ten, different versions never share
    // a number.
    filed.version = major * 10 + in.wholeBelow(kMinors);
    in.text();   // skips the name of the product
    filed.scale = in.number();
    for (int count = in.count(kLeastEntity); count > 0; --count)
      filed.entities.push_back(readEntity(in));
    // Bytes left over mean that the fields were not read as they were written.
    if (filed.entities.empty() || in.bytesLeft() > 0)
      throw Standard_Failure("the data holds no entity, or more than entities");
    return filed;
  });
}

void checkReadable([[maybe_unused]] const std::string& content)
{
#ifdef KEL_CHECK_TREES
  // Reads each save back at once, so that a mismatch between writer and reader stops the program
  // where it arises. Empty content is a save that has already failed.
  if (!content.empty() && !parsed(content))
  {
    std::fprintf(stderr, "kernel: a body was saved that cannot be read\n");
    std::abort();
  }
#endif
}

bool restore(const VxModeler::Base::ReadFunction& read, std::vector<ENTITY*>& entities, int* version)
{
  entities.clear();
  std::string content;
  if (!readBlocks(read, content))
  {
    reportFailure(failure("the data is damaged"));
    return false;
  }
  const std::optional<Filed> filed = parsed(content);
  if (!filed)
    return false;
  // Everything has been parsed by now, so damaged data is refused before any entity exists.
  for (const FiledEntity& entity : filed->entities)
  {
    ENTITY* made = makeEntity(entity);
    if (!made)
    {
      // All or nothing: the caller never receives part of a save, so the entities made so far are
      // deleted here.
      for (ENTITY* before : entities)
        VxModeler::Base::deleteEntity(before);
      entities.clear();
      return false;
    }
    entities.push_back(made);
  }
  // Set only after every entity has been made, so a failed restore leaves the previous scale and
  // the caller's version as they were.
  lastScale = filed->scale;
  if (version)
    *version = filed->version;
  return true;
}

}   // namespace
}   // namespace kel

namespace VxModeler {
namespace Base {

bool saveEntities(ENTITY* const* entities, int count, const WriteFunction& write, const wchar_t* product, double scale,
                  int major, int minor, bool, bool)
{
  // Complete before the first call of `write`, so an entity that cannot be saved causes no output.
  const std::string content = contentOf(entities, count, product, scale, major, minor);
  checkReadable(content);
  return !content.empty() && write && writeBlocks(write, content);
}

bool restoreEntities(const RestoreData& data, std::vector<ENTITY*>& entities, int* version, int& error, int, bool)
{
  const bool ok = data.read && restore(data.read, entities, version);
  // The caller gets the same error number for any failure, be it a missing read function, bad data
  // or an entity that could not be made.
  error = ok ? 0 : kDamaged;
  return ok;
}

// Has nothing to do beforehand: surfaces without a format of their own are approximated while they
// are written.
bool approximateForSave(ENTITY* const*, int, int)
{
  return true;
}

}   // namespace Base

namespace VxApp {

Velt::ErrorStatus saveEntities(ENTITY* const* entities, int count, const VxString& path, const wchar_t* product,
                               bool binary, double scale, int major, int minor, bool)
{
  std::string bytes;
  // Collects the blocks in memory, so that the target is not even opened if saving fails.
  const auto append = [&](const void* block, int size) {
    bytes.append(static_cast<const char*>(block), size_t(size));
    return Velt::Ok;
  };
  // The condition repeats the one in contentOf(), to tell wrong arguments from entities that
  // cannot be saved.
  if (!Base::saveEntities(entities, count, append, product, scale, major, minor))
    return !entities || count < 1 ? Velt::InvalidInput : Velt::KernelFailure;

  ReplacingFile target;
  if (const Velt::ErrorStatus status = target.open(path.c_str()))
    return status;
  File file(target.stream());
  if (!file)
    return Velt::CannotOpenFile;
  const auto [versionMajor, versionMinor] = versionOf(major, minor);
  // The text form gets the version as major * 100 + minor, so 223.0 is 22300 here but 2230 in
  // Filed. The file is closed before `written` is looked at, because closing flushes buffered
  // bytes and can fail as well.
  const bool written = binary ? std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size()
                              : writeText(file.get(), versionMajor * 100 + versionMinor, bytes);
  // The file need not survive a loss of power: the module reads most of these files at once and does not need them
  // later.
  return std::fclose(file.release()) == 0 && written ? target.commit(false) : Velt::FileError;
}

Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxString& path, bool text, int, int* version, bool,
                                  bool, bool, bool)
{
  entities.removeAll();
  const File file(PAL::FileIO::openFILE(path.c_str(), "rb"));
  if (!file)
    return Velt::CannotOpenFile;
  // A short read is an error, because the caller asks for exactly the bytes it needs.
  Base::ReadFunction read = [&](void* buffer, int count) {
    return std::fread(buffer, 1, size_t(count), file.get()) == size_t(count) ? Velt::Ok : Velt::FileError;
  };
  // The source lives inside the function object and keeps its state from one call to the next,
  // hence `mutable`.
  if (text)
    read = [source = TextSource(file.get())](void* buffer, int count) mutable { return source.read(buffer, count); };
  // Filled apart from the caller's array, which thus stays empty on failure.
  std::vector<ENTITY*> restored;
  if (!restore(read, restored, version))
    return Velt::RestoreFailed;
  for (ENTITY* entity : restored)
    entities.append(entity);
  return Velt::Ok;
}

}   // namespace VxApp

bool getLastRestoredBodyFileScaleInfo(double& scale)
{
  // `scale` is left untouched if there is none to report.
  if (lastScale == 0)
    return false;
  scale = lastScale;
  return true;
}

}   // namespace VxModeler
