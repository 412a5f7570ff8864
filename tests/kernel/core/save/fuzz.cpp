// Restores damaged streams, some of them with corrected checksums. Restoring must return all entities or none.
//
// The damage follows from the number of the try, so a failure can be repeated by starting at this number. For a long
// run by hand:
//   VX_FUZZ_FIRST=1 VX_FUZZ_TRIES=1000000 kernel_core_tests --gtest_filter=SaveFuzz.*
#include "samples.h"

#include "kelBase.h"
#include "kelSave.h"
#include "save/blocks.h"
#include "vxText.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <random>

using namespace kel;
using namespace kel::test;

namespace {

constexpr unsigned kLongest = 600;   // seconds for one stream, after which the program is ended as hanging

long setting(const char* name, long otherwise)
{
  const char* value = std::getenv(name);
  return value ? std::atol(value) : otherwise;
}

std::string framed(const std::string& content)
{
  std::string stream;
  writeBlocks(
    [&](const void* bytes, int count) {
      stream.append(static_cast<const char*>(bytes), size_t(count));
      return Velt::Ok;
    },
    content);
  return stream;
}

std::string contentOf(const std::string& stream)
{
  std::string content;
  size_t at = 0;
  EXPECT_TRUE(readBlocks(
    [&](void* buffer, int count) {
      at += stream.copy(static_cast<char*>(buffer), size_t(count), at);
      return Velt::Ok;
    },
    content));
  return content;
}

class Damage
{
public:
  explicit Damage(long seed) : m_random(uint64_t(seed)) {}

  bool chance(int of) { return below(size_t(of)) == 0; }

  void apply(std::string& data)
  {
    for (int times = chance(2) ? 1 : 1 + int(below(5)); times > 0 && !data.empty(); --times)
      once(data);
  }

private:
  size_t below(size_t limit) { return size_t(m_random() % limit); }

  void once(std::string& data)
  {
    const size_t at = below(data.size());
    switch (below(7))
    {
    case 0: data[at] = char(data[at] ^ 1 << below(8)); break;
    case 1: data[at] = char(below(256)); break;
    case 2: data[at] = char(data[at] + (chance(2) ? 1 : -1)); break;
    case 3: data.erase(at, 1 + below(20)); break;
    case 4: data.insert(at, data.substr(below(data.size()), 1 + below(40))); break;
    case 5: data.resize(at); break;
    case 6: putNumber(data, at); break;
    }
  }

  // Overwrites eight bytes with a number. Sometimes this replaces exactly one saved number.
  void putNumber(std::string& data, size_t at)
  {
    static constexpr double numbers[] = {0,    -0.0,  1,     -1,       1e-300, 1e-12, 1e-7,
                                         1e11, -1e11, 1e300, INFINITY, NAN,    M_PI,  2 * M_PI};
    const double number = numbers[below(std::size(numbers))];
    for (size_t i = 0; i < 8 && at + i < data.size(); ++i)
      data[at + i] = reinterpret_cast<const char*>(&number)[i];
  }

  std::mt19937_64 m_random;
};

}   // namespace

TEST(SaveFuzz, DamagedStreamsAnswerAStatus)
{
  std::vector<std::string> streams, contents;
  for (const Sample& sample : samples())
  {
    const BodyPtr body = bodyFrom(sample.shape);
    addAttributes(*body);
    streams.push_back(saved({body.get()}));
    contents.push_back(contentOf(streams.back()));
  }
  VxModeler::outputErrorString(false);
  const long first = setting("VX_FUZZ_FIRST", 1), tries = setting("VX_FUZZ_TRIES", 2000);
  long wellRead = 0;
  double slowest = 0;
  for (long i = first; i < first + tries; ++i)
  {
    Damage damage(i);
    const bool repaired = !damage.chance(5);
    std::string data = (repaired ? contents : streams)[size_t(i) % streams.size()];
    damage.apply(data);
    alarm(kLongest);
    const auto start = std::chrono::steady_clock::now();
    wellRead += restored(repaired ? framed(data) : data).ok;
    slowest = std::max(slowest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    if (i % 10000 == 0)
      std::fprintf(stderr, "%ld: %ld restored, the slowest in %.3f s\n", i, wellRead, slowest);
  }
  alarm(0);
  VxModeler::outputErrorString(true);
  EXPECT_GT(wellRead, 0) << "damage may hit the last digit of a number";
}

// Damaged bodies with a correct checksum that once led to endless loops, invalid memory accesses or a broken tree.
TEST(SaveFuzz, WhatOnceDidHarmIsRefused)
{
  VxModeler::outputErrorString(false);
  int files = 0;
  for (const auto& file : std::filesystem::directory_iterator(VX_TEST_FOLDER "/kernel/core/save/damaged"))
  {
    SCOPED_TRACE(file.path());
    ++files;
    alarm(kLongest);
    VxArray<ENTITY*> entities;
    EXPECT_EQ(VxModeler::VxApp::restoreEntities(entities, vxFromUtf8(file.path().c_str()), true, 0, nullptr),
              Velt::RestoreFailed);
  }
  alarm(0);
  VxModeler::outputErrorString(true);
  EXPECT_GT(files, 0);
}
