// Runs code in a process of its own, for what a process can do only once or does not survive: a first lookup that is
// kept for good, or an abort.
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <functional>

// A folder for temporary files, which is deleted with all that is in it. Processes that abort or exit at once leave
// their files there.
class OwnTemporaryFolder
{
public:
  OwnTemporaryFolder() : m_outer(std::filesystem::temp_directory_path())
  {
    std::string own = m_outer / "ownProcessXXXXXX";
    EXPECT_NE(mkdtemp(own.data()), nullptr);
    setenv("TMPDIR", own.c_str(), 1);
    m_own = own;
  }
  ~OwnTemporaryFolder()
  {
    setenv("TMPDIR", m_outer.c_str(), 1);
    std::filesystem::remove_all(m_own);
  }
  OwnTemporaryFolder(const OwnTemporaryFolder&) = delete;
  OwnTemporaryFolder& operator=(const OwnTemporaryFolder&) = delete;

private:
  std::filesystem::path m_outer, m_own;
};

// Runs the action in a forked copy of the process, for settings that a process reads once and keeps for good.
inline void inCopyOfProcess(const std::function<void()>& action)
{
  const OwnTemporaryFolder folder;
  const pid_t copy = fork();
  if (copy == 0)
  {
    action();
    std::_Exit(testing::Test::HasFailure());
  }
  int result = -1;
  waitpid(copy, &result, 0);
  EXPECT_EQ(result, 0);
}

// Runs the statements in a new process that has executed only the beginning of this test. Failed expectations in it
// fail the test.
#define RUN_IN_OWN_PROCESS(...)                                                                                        \
  do                                                                                                                   \
  {                                                                                                                    \
    const OwnTemporaryFolder folder;                                                                                   \
    GTEST_FLAG_SET(death_test_style, "threadsafe");                                                                    \
    EXPECT_EXIT(                                                                                                       \
      {                                                                                                                \
        __VA_ARGS__;                                                                                                   \
        std::_Exit(testing::Test::HasFailure());                                                                       \
      },                                                                                                               \
      testing::ExitedWithCode(0), "");                                                                                 \
  } while (false)
