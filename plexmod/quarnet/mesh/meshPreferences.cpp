#include "meshPreferences.h"

#include "hostHelpers.h"

#include <climits>
#include <cstring>

namespace {

const char* block()
{
  static const void* const preferences = hostAppServices() ? hostAppServices()->veltInternalGetvar(L"prefs") : nullptr;
  return static_cast<const char*>(preferences);
}

// Copied bytewise, because the values may be unaligned. Without the host's preferences nothing is limited.
template<class T>
int valueAt(int offset, T otherwise)
{
  if (block())
    std::memcpy(&otherwise, block() + offset, sizeof otherwise);
  return otherwise;
}

}   // namespace

int MeshPreferences::maxLevel()
{
  return valueAt<Int16>(VxDbPrefs::meshMaxSmoothLevel, SHRT_MAX);
}
int MeshPreferences::maxSmoothFaces()
{
  return valueAt<Int32>(VxDbPrefs::meshMaxFaces, INT_MAX);
}
int MeshPreferences::smoothConversionThreshold()
{
  return valueAt<Int16>(VxDbPrefs::meshSmoothConversionThreshold, 0);
}
