/*
 * Turns any status but zero into an exception, whose text the host program's main catches and
 * prints.
 */
#include "check.h"

#include "vxText.h"

#include <filesystem>
#include <stdexcept>

void check(Velt::ErrorStatus status, const char* file, int line)
{
  if (status)
    throw std::runtime_error(std::filesystem::path(file).filename().string() + ":" + std::to_string(line) + ": " +
                             vxToUtf8(veltErrorStatusText(status)));
}
