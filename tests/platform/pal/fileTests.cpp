/*
 * Checks the file layer against real files in a fresh folder for each test. Names go in as bytes,
 * become a VxString and must lead back to the same bytes on disk. Other tests cover reading and
 * writing lines, errors that appear only when buffers are written out, and temporary files.
 */
#include "vxFile.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <string>

namespace {
// A temporary folder that is deleted at the end of the test.
class Files : public testing::Test
{
protected:
  Files()
  {
    // mkdtemp writes the unique letters over the six X in place, so it needs a modifiable string.
    std::string name = std::filesystem::temp_directory_path() / "filesXXXXXX";
    folder = mkdtemp(name.data());
  }
  ~Files() override { std::filesystem::remove_all(folder); }
  VxString in(const char* bytes) const { return vxFromUtf8((folder / bytes).c_str()); }

  std::filesystem::path folder;
};

std::string permissions(const std::filesystem::path& path)
{
  char octal[8] = {};
  std::snprintf(octal, sizeof octal, "%o", static_cast<unsigned>(std::filesystem::status(path).permissions()));
  return octal;
}
}   // namespace

TEST_F(Files, AnyNameIsFoundAgain)
{
  // The last name is not valid UTF-8 and must survive the conversion too. The second literal is
  // split because the c of "che" would otherwise belong to the hex escape.
  for (const char* name : {"plain",
                           "Fl\xc3\xa4"
                           "che",
                           "\xff\xfe"})
  {
    std::FILE* made = PAL::FileIO::openFILE(in(name), "w");
    ASSERT_TRUE(made);
    std::fclose(made);
    EXPECT_TRUE(std::filesystem::exists(folder / name)) << name;
    EXPECT_TRUE(PAL::FileSystem::remove(in(name)));
    EXPECT_FALSE(PAL::FileSystem::remove(in(name)));
  }
  EXPECT_EQ(PAL::FileIO::openFILE(in("missing/file"), "w"), nullptr);
  // An absolute right side replaces the left one, as with std::filesystem::path.
  EXPECT_EQ(vxPath(L"a") / vxPath(L"/b"), "/b");

  std::error_code error;
  PAL::FileSystem::create_directory(folder, error);
  EXPECT_FALSE(error);
}

TEST_F(Files, TextLinesAreBytes)
{
  std::wstring all;
  for (wchar_t c = 1; c < 256; ++c)
    all += c;
  AFILE* file = AFILE::open(in("text"), "w");
  ASSERT_TRUE(file);
  EXPECT_GE(afputs(all.c_str(), file), 0);
  // 0x100 does not fit into a byte. The x before it must not reach the file either, since the last
  // line read below ends with character 255.
  EXPECT_LT(afputs(L"x\x100", file), 0);
  EXPECT_EQ(AFILE::close(file), 0);

  file = AFILE::open(in("text"), "r");
  EXPECT_EQ(in("text"), file->path());
  wchar_t line[300];
  // A size of 4 leaves room for three characters and the terminator. The next read takes
  // characters 4 to 10, the line end included.
  EXPECT_EQ(afgets(line, 4, file), std::wstring(L"\1\2\3"));
  EXPECT_EQ(afgets(line, 300, file), all.substr(3, 7));   // up to the line end
  EXPECT_EQ(afgets(line, 300, file), all.substr(10));
  EXPECT_EQ(afgets(line, 300, file), nullptr);
  EXPECT_FALSE(file->hasError());
  EXPECT_EQ(AFILE::close(file), 0);
}

TEST_F(Files, AFullDiskIsReported)
{
  AFILE* file = AFILE::open(L"/dev/full", "wb");
  ASSERT_TRUE(file);
  EXPECT_EQ(file->write("abc", 3), 3u);   // still in the buffer
  // The device refuses data only when it is really written, so hasError() cannot rely on what
  // write() returned.
  EXPECT_TRUE(file->hasError());
  EXPECT_NE(AFILE::close(file), 0);

  file = AFILE::open(L"/dev/full", "wb");
  file->write("abc", 3);
  EXPECT_NE(AFILE::close(file), 0);
}

TEST_F(Files, TemporaryFilesStayAndArePrivate)
{
  const VxString place = in("");
  AFILE* first = openTempFileOnDisk(L"VX", place, true, true, false);
  AFILE* second = openTempFileOnDisk(L"VX", place, true, true, false);
  ASSERT_TRUE(first && second);
  const VxString name = first->path();
  // Both files are open with the same prefix and folder, so only the generated part can tell them
  // apart.
  EXPECT_NE(name, second->path());
  first->write("abc", 3);
  EXPECT_EQ(AFILE::close(first), 0);
  EXPECT_EQ(AFILE::close(second), 0);
  EXPECT_EQ(std::filesystem::file_size(vxPath(name)), 3u);
  EXPECT_EQ(permissions(vxPath(name)), "600");

  EXPECT_EQ(openTempFileOnDisk(L"VX", in("missing"), true, true, false), nullptr);
  EXPECT_NE(AFILE::close(nullptr), 0);   // opening the file has failed, so closing it must not succeed
}
