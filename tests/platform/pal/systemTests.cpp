/*
 * Checks the system services: the guard that turns exceptions into a result, the settings and the
 * spelling of GUIDs. The settings test writes its own file, points an environment variable to it
 * and then works on what was loaded from it.
 */
#include "vxSystem.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <unistd.h>

using namespace PAL;

TEST(FaultGuard, CatchesEveryException)
{
  VxCritRecurse lock;
  EXPECT_FALSE(SEH::callWithSEH([] {}));
  // The thrown int is no std::exception and must be caught all the same. The same thread locks
  // twice, which needs a recursive lock.
  EXPECT_TRUE(SEH::callWithSEH([&] {
    const std::lock_guard outer(lock);
    const std::lock_guard inner(lock);
    throw 5;
  }));
}

// Settings are read only once, so the file must exist before the first query.
TEST(Settings, ComeFromTheirFiles)
{
  const auto file = std::filesystem::temp_directory_path() / ("settings" + std::to_string(getpid()));
  // The unnamed stream closes at the end of the statement, so the file is complete before it is
  // read. Lines before the first heading belong to the section L"".
  std::ofstream(file) << "Mode = 7\nLarge=0xFFFFFFFE\n# Mode=8\nTooLarge=4294967296\nNegative=-1\n\n"
                         "[ Settings.Package ]\r\nPath=/tmp/Fl\xc3\xa4"
                         "che = x\r\nEmpty=\n";
  setenv("VX_PRODUCT_SETTINGS", file.c_str(), 1);
  const Settings::Container root = Settings::product(L"");
  std::filesystem::remove(file);

  const struct
  {
    const wchar_t* key;
    // TooLarge is 2^32, one more than a UInt32 can hold. Such values and negative ones give the
    // default 5 rather than a wrapped number.
    UInt32 value;
  } cases[] = {{L"Mode", 7}, {L"Large", 0xfffffffe}, {L"TooLarge", 5}, {L"Negative", 5}, {L"Missing", 5}};
  for (const auto& c : cases)
    EXPECT_EQ(root.getUInt32(c.key, 5), c.value) << c.key;

  const Settings::Container package = Settings::product(L"Settings.Package");
  EXPECT_TRUE(package.good());
  // Only the first equals sign separates key and value, and the carriage return is dropped.
  EXPECT_EQ(package.getString(L"Path"), L"/tmp/Fläche = x");
  EXPECT_TRUE(package.contains(L"Empty"));
  EXPECT_FALSE(package.contains(L"Mode"));

  EXPECT_TRUE(Settings::currentProfile(L"").good());
  const Settings::Container missing = Settings::currentProfile(L"Settings.Package");
  EXPECT_FALSE(missing.good());
  EXPECT_EQ(missing.getString(L"Path", L"other"), L"other");

  Settings::set(Settings::Scope::product, L"", L"Mode", L"9");
  int seen = 0;
  Settings::visitProduct(L"", [&](const Settings::Container& container) {
    ++seen;
    return container.getUInt32(L"Mode", 0) == 9;
  });
  EXPECT_EQ(seen, 1);
  // Null removes the key. The container fetched at the start sees this, so it does not hold a
  // copy.
  Settings::set(Settings::Scope::product, L"", L"Mode", nullptr);
  EXPECT_FALSE(root.contains(L"Mode"));
}

TEST(Guid, HasOneSpelling)
{
  const GUID guid{0x1a2b3c4d, 0xef, 0x1234, {1, 2, 0xab, 0xcd, 0xef, 0, 0x10, 0xff}};
  // Fields are padded with zeros, so 0xef becomes 00EF.
  EXPECT_EQ(Guids::toString(guid), L"{1A2B3C4D-00EF-1234-0102-ABCDEF0010FF}");
  EXPECT_NE(Guids::create(), Guids::create());
}
