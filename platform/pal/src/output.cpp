/*
 * Prints wide text to a replaceable sink or, while none is set, to standard output as UTF-8. One
 * lock covers both printing and changing the sink.
 */
#include "vxText.h"

#include <cstdio>
#include <mutex>
#include <utility>

namespace {
struct Output
{
  std::recursive_mutex lock;   // recursive, because a sink may print too
  std::function<void(const wchar_t*)> sink;
};

Output& output()
{
  // Never deleted, so that static objects can still print while the process ends.
  static Output& instance = *new Output;
  return instance;
}
}   // namespace

int aprintf(const wchar_t* text)
{
  const VxString shown(text);
  Output& out = output();
  const std::lock_guard guard(out.lock);
  if (out.sink)
    out.sink(shown);
  else
    std::fputs(vxToUtf8(shown).c_str(), stdout);
  return shown.length();
}

int vxutPrintf(const wchar_t* text)
{
  return aprintf(text);
}

void vxutSetOutput(std::function<void(const wchar_t*)> sink)
{
  Output& out = output();
  const std::lock_guard guard(out.lock);
  out.sink = std::move(sink);
}
