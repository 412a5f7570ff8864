// Loading modules and libraries into the process.
//
// A module is a shared object that exports
//
//     extern "C" int vxrxEntryPoint(int message, void* appHandle);
//
// and hears message 1 when it is to initialise and 2 when it is to withdraw. Withdrawn or not, it stays mapped:
// its classes and other registrations may point into it for the rest of the process.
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

  // Makes a module known that is in the process already; its messages go to the handler. A module keeps the first
  // handler it has. False for another kind of module, or without file or handler.
  bool registerModule(int kind, const wchar_t* logicalName, const wchar_t* file, Handler handler);

  // True at once when the module is loaded or about to be: a module may ask for itself while it initialises. The
  // flags have no effect. A failure goes to the output.
  bool loadModule(const wchar_t* file, bool, bool);
  // Only a loaded module that allowed it is unloaded.
  bool unloadModule(const wchar_t* file, bool);
  void allowUnload(void* appHandle);

  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  enum class State { absent, loading, loaded, unloaded };
  struct Module
  {
    std::wstring name;   // the file name without folder: a module is one, wherever it is asked for
    Handler handler = nullptr;
    State state = State::absent;
    bool mayUnload = false;
  };
  Module& module(const wchar_t* file);

  std::list<Module> m_modules;   // application handles are addresses of its elements
};

bool vxrxLoadModule(const wchar_t* file, bool, bool);

// A library opened by its plain name: "brepk26" stands for libbrepk26.so, first beside this library, then by the
// system's rules. Its functions can be called from then on by whoever left them undefined. Destroying the handle
// closes nothing.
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
