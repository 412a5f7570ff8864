/*
 * Supplies the host with a few services that stand on the system and the C++ runtime, and with the
 * making, comparing and printing of identifiers. Most functions depend on their arguments alone;
 * the one piece of state kept here is a process-wide flag that starts as false and is reached
 * through its setter and getter. Failures travel in two ways: work run behind the catch-all
 * reports them as a bool, while the making of an identifier throws. An identifier comes from the
 * system's random source, gets its fixed bits, and can then be compared byte by byte or printed in
 * braces.
 */
#include "vxSystem.h"

#include <cerrno>
#include <cstring>
#include <system_error>

#include <unistd.h>

// One value for the whole process, not one per thread. It is a plain bool without a lock, so a
// caller that sets it while other threads read it must provide the ordering itself.
static bool wevel = false;

// Runs the work on the calling thread and tells whether it threw, so true means failure. The
// exception object is dropped here: a caller that needs its type or message must catch it inside
// the work. Whatever the work changed before it threw stays changed.
bool PAL::SEH::callWithSEH(const std::function<void()>& work)
{
  try
  {
    // An empty std::function throws std::bad_function_call here, so it is reported as true like a
    // failure of the work itself.
    work();
    return false;
  }
  catch (...)
  {
    // Catches C++ exceptions of every type. A signal such as SIGSEGV is not an exception and does
    // not arrive here.
    return true;
  }
}

bool PAL::Process::isWevel()
{
  return wevel;
}

void PAL::Process::setWevel(bool isWevel)
{
  wevel = isWevel;
}

int PAL::PluginLoader::mainModuleId()
{
  return 1;
}

bool operator==(const GUID& a, const GUID& b)
{
  // Compares the objects as they lie in memory, so the order of the bytes within a field does not
  // matter as long as both sides were filled in the same way.
  return std::memcmp(&a, &b, sizeof(GUID)) == 0;
}

// Gives upper-case hexadecimal digits in groups of 8, 4, 4, 4 and 12, with hyphens and braces: 38
// characters, whatever the value, because each field is padded with zeroes. A lack of memory
// throws std::bad_alloc, as in every VxString operation.
VxString Guids::toString(const GUID& guid)
{
  VxString text = VxString::format(L"{%08X-%04X-%04X-", guid.data1, guid.data2, guid.data3);
  // The third hyphen is already in the text, so the first two bytes follow it directly. The byte
  // at index 2 brings the last hyphen with it: 80 01 02 03 04 05 06 07 becomes 8001-020304050607.
  for (int i = 0; i < 8; ++i)
    text.append(VxString::format(i == 2 ? L"-%02X" : L"%02X", guid.data4[i]));
  return text.append(L'}');
}

// Returns a new random identifier, or throws std::system_error with the system's error code when
// no random bytes can be had; a half-filled identifier is never returned. Nothing is remembered
// between calls: uniqueness rests on the random bits alone.
GUID Guids::create()
{
  // Left uninitialised on purpose of the next step, which overwrites all its bytes or leads to the
  // throw.
  GUID guid;
  if (getentropy(&guid, sizeof(guid)) != 0)   // much faster than std::random_device, and every changed object needs one
    throw std::system_error(errno, std::generic_category());
  // Keeps the low 12 random bits and sets the top four to 4, so 0xABCD becomes 0x4BCD and the
  // third printed group starts with 4. This must follow the random fill, which would overwrite it.
  guid.data3 = (guid.data3 & 0x0fff) | 0x4000;   // marks a random identifier
  // Sets the top two bits to binary 10 and keeps the other six: 0xFF becomes 0xBF and 0x00 becomes
  // 0x80. The fourth printed group therefore starts with 8, 9, A or B.
  guid.data4[0] = (guid.data4[0] & 0x3f) | 0x80;
  return guid;
}
