#include "rxClass.h"
#include "vxText.h"

#include <cstdlib>

namespace
{
void (*abortHandler)(const wchar_t*) = nullptr;
}

void vxrxSetAbortHandler(void (*handler)(const wchar_t*)) { abortHandler = handler; }

void vxrx_abort(const wchar_t* text)
{
  if (abortHandler)
    abortHandler(text);
  aprintf(text);
  aprintf(L"\n");
  std::abort();
}

void vxrx_abort_file_line(const wchar_t* text, const wchar_t* file, int line)
{
  vxrx_abort(VxString::format(L"%s (%s, line %d)", text, file, line).c_str());
}
