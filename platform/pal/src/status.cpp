/*
 * Turns a status into text; numbers outside the list share one buffer per thread, which the next
 * such call in that thread overwrites.
 */
#include "veltStatus.h"

#include <cwchar>

const wchar_t* veltErrorStatusText(Velt::ErrorStatus status)
{
  switch (static_cast<int>(status))
  {
#define VELT_STATUS(name, number, text)                                                                                \
  case number: return L##text;
    VELT_STATUSES(VELT_STATUS)
#undef VELT_STATUS
  }
  thread_local wchar_t unnamed[24];
  std::swprintf(unnamed, 24, L"Status %d", static_cast<int>(status));
  return unnamed;
}
