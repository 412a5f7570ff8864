// What the host tells its modules about process and session: settings, process mode, identifiers, the guard for
// faults and the lock for re-entrant sections.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

#include <functional>
#include <map>
#include <mutex>

// Recursive; works with std::lock_guard.
class VxCritRecurse
{
public:
  void lock() { m_mutex.lock(); }
  void unlock() { m_mutex.unlock(); }

private:
  std::recursive_mutex m_mutex;
};

namespace PAL {
namespace SEH {
// Runs `work`. True if it threw an exception, of whatever type; the destructors have run by then. Signals are not
// caught, because leaving a signal handler that way would skip the destructors.
bool callWithSEH(const std::function<void()>& work);
}   // namespace SEH

namespace Process {
bool isWevel();              // whether the kernel is part of the process from the start
void setWevel(bool wevel);   // for tests, before the module is loaded
}   // namespace Process

namespace PluginLoader {
int mainModuleId();
}

// Settings of the user's profile and of the product, read once from the files that VX_PROFILE_SETTINGS and
// VX_PRODUCT_SETTINGS name. The files hold [section] and key=value lines in UTF-8; keys before the first section are
// those of the root, path L"". Without a file there are no settings.
namespace Settings {
enum class Scope { profile, product };

class Container
{
public:
  bool good() const { return m_values != nullptr; }   // false: there is no such section
  bool contains(const wchar_t* key) const { return find(key) != nullptr; }
  VxString getString(const wchar_t* key, const wchar_t* otherwise = L"") const;
  UInt32 getUInt32(const wchar_t* key, UInt32 otherwise) const;   // decimal, or hexadecimal after 0x

private:
  friend Container container(Scope scope, const wchar_t* path);
  const VxString* find(const wchar_t* key) const;

  const std::map<VxString, VxString>* m_values = nullptr;
};

Container container(Scope scope, const wchar_t* path);
inline Container currentProfile(const wchar_t* path)
{
  return container(Scope::profile, path);
}
inline Container product(const wchar_t* path)
{
  return container(Scope::product, path);
}
// Calls the visitor with the settings of each product until it returns false. There is only one product.
void visitProduct(const wchar_t* path, const std::function<bool(const Container&)>& visitor);

void set(Scope scope, const wchar_t* path, const wchar_t* key, const wchar_t* value);   // for tests; null removes
}   // namespace Settings
}   // namespace PAL

struct GUID
{
  UInt32 data1 = 0;
  UInt16 data2 = 0;
  UInt16 data3 = 0;
  UInt8 data4[8] = {};
};
bool operator==(const GUID& a, const GUID& b);
inline bool operator!=(const GUID& a, const GUID& b)
{
  return !(a == b);
}

namespace Guids {
VxString toString(const GUID& guid);   // {XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX} in capitals
GUID create();                         // random
}   // namespace Guids
