#include "rxClass.h"
#include "vxText.h"

#include <cstdio>
#include <cstdlib>

namespace {
void (*abortHandler)(const wchar_t*) = nullptr;
}

void vxrxSetAbortHandler(void (*handler)(const wchar_t*))
{
  abortHandler = handler;
}

void vxrx_abort(const wchar_t* text)
{
  if (abortHandler)
    abortHandler(text);
  // Not to the session's output, because text that it still buffers is lost with the process.
  std::fprintf(stderr, "%s\n", vxToUtf8(text).c_str());
  std::abort();
}

void vxrx_abort_file_line(const wchar_t* text, const wchar_t* file, int line)
{
  vxrx_abort(VxString::format(L"%s (%s, line %d)", text, file, line).c_str());
}
