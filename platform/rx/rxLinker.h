// Loading modules and libraries into the process.
//
// A module is a shared object that exports
//
//     extern "C" int vxrxEntryPoint(int message, void* appHandle);
//
// The host calls this function with message 1 to initialise the module, and with message 2 to unload it. Even an
// unloaded module stays mapped, because its classes and other registrations may point into it for the rest of the
// process.
#pragma once

#include "rxObject.h"

#include <list>
#include <string>

class VxRxDynamicLinker : public VxRxObject
{
public:
  using Handler = int (*)(int message, void* appHandle);
  static constexpr int kInit = 1, kUnload = 2;
  static constexpr int kObjectModule = 8;

  // Registers a module that is part of the process already. Its messages go to the handler; the first handler that was
  // registered stays. False for another kind of module, or without file or handler.
  bool registerModule(int kind, const wchar_t* logicalName, const wchar_t* file, Handler handler);

  // Loads a module. True at once if it is loaded or being loaded, because a module may load itself while it
  // initialises. The flags have no effect. The reason for a failure is printed.
  bool loadModule(const wchar_t* file, bool, bool);
  // Unloads a module. False unless it is loaded and has allowed this by allowUnload.
  bool unloadModule(const wchar_t* file, bool);
  void allowUnload(void* appHandle);

  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  enum class State { absent, loading, loaded, unloaded };
  struct Module
  {
    std::wstring name;   // the file name without folder, so that a module is found under any path
    Handler handler = nullptr;
    State state = State::absent;
    bool mayUnload = false;
  };
  Module& module(const wchar_t* file);

  std::list<Module> m_modules;   // application handles are addresses of its elements
};

bool vxrxLoadModule(const wchar_t* file, bool, bool);

// A library opened by its plain name: "brepk26" stands for libbrepk26.so, which is searched first beside this library,
// then by the system's rules. Modules with undefined references to its functions can call them from then on. Destroying
// the handle does not close the library.
class VxRxSharedObject
{
public:
  VxRxSharedObject() = default;
  VxRxSharedObject(VxRxSharedObject&& other) noexcept : m_library(other.m_library) { other.m_library = nullptr; }
  VxRxSharedObject& operator=(VxRxSharedObject&& other) noexcept
  {
    void* library = other.m_library;
    other.m_library = nullptr;
    m_library = library;
    return *this;
  }

  static VxRxSharedObject tryLoad(const wchar_t* name,
                                  bool global);   // on failure empty, the reason goes to the output
  bool isLoaded() const { return m_library != nullptr; }

private:
  void* m_library = nullptr;
};
