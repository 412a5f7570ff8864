// Reads damaged drawings: fuzz_dwg the binary form, fuzz_dxf the text form.
//
// Built with VX_LIBFUZZER it is a target of that engine. Otherwise it is a program of its own that damages a good
// drawing a fixed number of times, always in the same way for the same seed:
//   fuzz_dwg [ROUNDS [SEED]]     prints the round before it ends with a fault, so that round can be run alone
//   fuzz_dwg FILE                reads one file
//   fuzz_dwg FILE new            writes the good drawing, to start a corpus with

#include "../platform/db/brick.h"
#include "../platform/db/kinds.h"
#include "dbObject.h"
#include "dbOpen.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "drawingFile.h"
#include "storedBytes.h"
#include "vxText.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <random>

#include <sys/mman.h>
#include <unistd.h>

namespace {
// The limit applies to one single block and is enforced by `operator new` below. SIZE_MAX switches
// it off, so that making the good drawing and damaging it may take what they need.
size_t largestBlock = SIZE_MAX;
unsigned readable = 0;   // inputs that got past the first checks

// An unnamed file in memory, for readers that take only a path: the path leads through
// `/proc/self/fd` back to the open descriptor, so it holds only as long as this object lives.
// Copies are forbidden because each would close the same descriptor.
class MemoryFile
{
public:
  MemoryFile() : m_descriptor(::memfd_create("drawing", 0)), m_path(VxString::format(L"/proc/self/fd/%d", m_descriptor))
  {}
  ~MemoryFile() { ::close(m_descriptor); }
  MemoryFile(const MemoryFile&) = delete;
  MemoryFile& operator=(const MemoryFile&) = delete;

  const wchar_t* path() const { return m_path; }
  void write(const std::string& bytes)
  {
    // A short write would have the readers judge another input than the one reported, so it ends
    // the run. A descriptor of -1 from a failed `memfd_create` also ends up here.
    if (::pwrite(m_descriptor, bytes.data(), bytes.size(), 0) != ssize_t(bytes.size()))
      std::abort();
  }

private:
  // Must stay in front of `m_path`: members are initialized in the order of their declaration, and
  // the path is made from the descriptor.
  int m_descriptor = -1;
  VxString m_path;
};

// Checksums would catch nearly all damage before it reaches the readers behind them.
[[maybe_unused]] void mendChecksums(std::string& file)
{
  // Places within a row of the object map: 8 bytes of offset from 21, 8 bytes of length from 29,
  // then the checksum at 37. They are odd, hence the copying by `memcpy`, and must follow the
  // stored layout.
  constexpr size_t rowSize = storedObjectSize, offsetAt = 21, lengthAt = 29, checksumAt = 37;
  FileStart start;
  if (file.size() < sizeof start)
    return;
  std::memcpy(&start, file.data(), sizeof start);
  // Subtracts instead of adding, since damaged numbers can wrap around. In a file of 100 bytes,
  // offset 90 with length 2^64 - 1 would add up to 89 and pass, while 100 - 90 = 10 refuses it.
  const auto within = [&](UInt64 offset, UInt64 length) {
    return offset <= file.size() && length <= file.size() - offset;
  };
  // Offsets in the map count from the start of the OBJS section, which is therefore looked up
  // first, wherever it stands in the directory. Without one they count from the start of the file.
  UInt64 objects = 0;
  for (const FileStart::Section& section : start.directory)
    if (std::memcmp(section.tag, "OBJS", 4) == 0)
      objects = section.offset;
  for (FileStart::Section& section : start.directory)
  {
    if (!within(section.offset, section.length))
      continue;
    char* bytes = file.data() + section.offset;
    // Goes from the inside out: the checksums of the records lie in the rows of the map, those
    // rows are covered by the checksum of the section, and that one lies in the directory, which
    // is summed last. In another order, an outer checksum would be stale at once.
    if (std::memcmp(section.tag, "OMAP", 4) == 0)
      for (size_t row = 0; row + rowSize <= section.length; row += rowSize)
      {
        UInt64 offset = 0, length = 0;
        std::memcpy(&offset, bytes + row + offsetAt, sizeof offset);
        std::memcpy(&length, bytes + row + lengthAt, sizeof length);
        // The sum may wrap around as well, so it is the sum that gets checked, not its parts. Rows
        // that point outside the file keep their damage.
        offset += objects;
        if (!within(offset, length))
          continue;
        const UInt32 checksum = vxdbChecksum(file.data() + offset, length);
        std::memcpy(bytes + row + checksumAt, &checksum, sizeof checksum);
      }
    section.checksum = vxdbChecksum(bytes, section.length);
  }
  start.checksum = vxdbChecksum(&start.directory, sizeof start.directory);
  std::memcpy(file.data(), &start, sizeof start);
}

void readDrawing(std::string bytes)
{
  Brick::enroll();
  MemoryFile file;
#ifdef FUZZ_TEXT
  constexpr auto reader = &VxDbDatabase::readDxf;
#else
  constexpr auto reader = &VxDbDatabase::readDrawing;
  mendChecksums(bytes);
#endif
  file.write(bytes);
  VxDbDatabase database(false);
  // Any status but zero is a refusal, which is a proper answer to a damaged drawing and no fault.
  if ((database.*reader)(file.path()))
    return;
  ++readable;
  // A drawing that was accepted can still hold damaged objects, so each one in the handle table is
  // opened, and bricks are asked for their body too. Opening may fail, hence the test for null.
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
  {
    walk.id().isEffectivelyErased();
    VxDbObjectOpenGuard object(walk.id(), VxDb::kForRead);
    if (Brick* brick = object.object() ? Brick::cast(object.object()) : nullptr)
      brick->brick()->body();
  }
}
}   // namespace

// Memory may be taken for what is there, not for what the file claims.
void* operator new(size_t size)
{
  // Aborts instead of throwing, because a reader could catch `std::bad_alloc` and make the
  // excessive claim look like an ordinary refusal. The array form goes through here too, as it is
  // not replaced.
  if (size > largestBlock)
  {
    std::fprintf(stderr, "a block of %zu bytes for a drawing\n", size);
    std::abort();
  }
  // `malloc(0)` may answer null, which `new` must not, so at least one byte is requested.
  if (void* block = std::malloc(size ? size : 1))
    return block;
  throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
  // Has no limit, since its callers must be ready for null. Without this replacement, the default
  // form would call the one above and abort.
  return std::malloc(size ? size : 1);
}
void operator delete(void* block) noexcept
{
  std::free(block);
}
void operator delete(void* block, size_t) noexcept
{
  std::free(block);
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size)
{
  // 64 bytes for each byte of input and 64 MiB on top: an input of 1 MiB may take single blocks of
  // up to 128 MiB.
  largestBlock = 64 * size + (64 << 20);   // places of objects stay with the process: their list grows over the rounds
  // Works on a copy, because the checksums are mended in place and the bytes of the caller are
  // constant.
  readDrawing(std::string(reinterpret_cast<const char*>(data), size));
  largestBlock = SIZE_MAX;
  return 0;
}

#ifndef VX_LIBFUZZER
namespace {
std::string goodDrawing()
{
  VxDbDatabase database;
  {
    VxDbObjectPointer<VxDbBlockTableRecord> space(database.modelSpaceId(), VxDb::kForWrite);
    for (const EntityKind& kind : entityKinds())
    {
      VxDbEntity* entity = kind.make().release();
      space->appendVxDbEntity(entity);
      entity->close();
    }
  }
  const VxDbObjectId first = Brick::add(database, 1, L"first");
  const VxDbObjectId second = Brick::add(database, 2, L"second");
  const VxDbObjectId third = Brick::add(database, 3, L"third");
  for (const auto& [id, behaviour] :
       {std::pair(first, ImpBrick::opensPartner), std::pair(second, ImpBrick::refusesRecord),
        std::pair(third, ImpBrick::findsSuccessor)})
  {
    VxDbObjectPointer<Brick> brick(id, VxDb::kForWrite);
    brick->brick()->behaviour = behaviour;
    // All three have the first as partner, so the first refers to itself. It also owns the other
    // two, and the third is a reactor of each, even of itself: damaged ids thus sit among
    // references that form circles.
    brick->brick()->partner = first;
    brick->brick()->setBody("a body");
    brick->setOwnerId(id == first ? VxDbObjectId() : first);
    brick->addPersistentReactor(third);
    // Pairs of group code and value, ended by the 0. The chain still belongs to this function
    // after `setXData` and is released here.
    resbuf* chain = vxutBuildList(1001, L"APP", 1000, L"text", 1005, first, 1010, VxGePoint3d(1, 2, 3), 1004,
                                  vds_binary{3, "abc"}, 0);
    brick->setXData(chain);
    vxutRelRb(chain);
  }
  // The process id keeps programs that run side by side from writing to the same file.
  const std::string path = "/tmp/fuzz-seed-" + std::to_string(::getpid());
  const VxString name = vxFromUtf8(path.c_str());
#ifdef FUZZ_TEXT
  const auto status = database.saveDxf(name);
#else
  const auto status = database.saveDrawing(name);
#endif
  std::ifstream file(path, std::ios::binary);
  std::string bytes{std::istreambuf_iterator<char>(file), {}};
  ::unlink(path.c_str());
  // An empty string stands for a failed save, and `main` gives up on it.
  return status ? std::string() : bytes;
}

void damage(std::string& bytes, std::mt19937& random)
{
  const auto place = [&] { return bytes.empty() ? 0 : random() % bytes.size(); };
  // Things that readers stumble over: marks that begin a group in the text form, numbers beyond 64
  // bits or not numbers at all, and runs of bytes with all bits set or none. The last ones are
  // built by count, since a literal would end at its first zero byte.
  static const std::string tokens[] = {"\n0\n",
                                       "\n100\n",
                                       "\n102\n{\n",
                                       "-1",
                                       "99999999999999999999",
                                       "nan",
                                       "FFFFFFFFFFFFFFFF",
                                       std::string(4, '\xff'),
                                       std::string(4, '\0')};
  // Most drawings keep their length: where everything behind a place moves, little of it is looked at.
  const unsigned kinds = random() % 4 ? 4 : 7;
#ifdef FUZZ_TEXT
  constexpr unsigned most = 3;   // one broken line is enough for a refusal
#else
  constexpr unsigned most = 16;
#endif
  // One to `most` hits for a drawing. Cutting it off can leave nothing, which ends the loop early,
  // as there is no place left to hit.
  for (unsigned count = 1 + random() % most; count > 0 && !bytes.empty(); --count)
    switch (random() % kinds)
    {
    // Flipping one bit always changes the byte, whereas a random byte may happen to equal the old
    // one.
    case 0: bytes[place()] ^= char(1 << random() % 8); break;
    case 1: bytes[place()] = char(random()); break;
    case 2: {
      const std::string& token = tokens[random() % std::size(tokens)];
      // Overwrites as many bytes as the token has. Near the end fewer are left, and the drawing
      // grows by the rest.
      bytes.replace(place(), token.size(), token);
      break;
    }
    case 3:
      for (size_t at = place(), n = random() % 16; n > 0 && at < bytes.size(); --n, ++at)
        std::swap(bytes[at], bytes[place()]);
      break;
    case 4: bytes.resize(place()); break;
    case 5: bytes.erase(place(), 1 + random() % 64); break;
    case 6: bytes.insert(place(), bytes.substr(place(), random() % 256)); break;
    }
}
}   // namespace

int main(int argc, char** argv)
{
  if (argc == 3 && std::strcmp(argv[2], "new") == 0)
    return std::ofstream(argv[1], std::ios::binary) << goodDrawing() ? 0 : 1;
  // A first argument that begins with a digit is a number of rounds, so a file called `12.dwg`
  // would be taken for 12 rounds.
  if (argc == 2 && !std::isdigit(static_cast<unsigned char>(argv[1][0])))
  {
    std::ifstream file(argv[1], std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    return LLVMFuzzerTestOneInput(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
  }
  const unsigned rounds = argc > 1 ? unsigned(std::atoi(argv[1])) : 3000;
  const unsigned seed = argc > 2 ? unsigned(std::atoi(argv[2])) : 1;
  const std::string good = goodDrawing();
  if (good.empty())
    return 1;
  // Static, because a signal handler cannot capture anything.
  static unsigned round = 0;
  for (const int fault : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS})
    std::signal(fault, [](int signal) {
      std::fprintf(stderr, "round %u\n", round);
      // With the default action back in place, raising the signal again ends the process by that
      // very signal, so whoever started it sees the fault.
      std::signal(signal, SIG_DFL);
      std::raise(signal);
    });
  for (round = 0; round < rounds; ++round)
  {
    // Every round has its own random numbers, independent of the rounds before. Round 41 with seed
    // 1 is therefore repeated alone by `1 42`: one round with seed 42.
    std::mt19937 random(seed + round);
    std::string bytes = good;
    damage(bytes, random);
    LLVMFuzzerTestOneInput(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
  }
  std::printf("%u damaged drawings, %u of them readable\n", rounds, readable);
  // If no drawing at all was readable, the damage never got past the first checks and the run has
  // shown nothing, so it counts as failed.
  return readable > 0 ? 0 : 1;
}
#endif
