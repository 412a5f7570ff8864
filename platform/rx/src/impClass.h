// What a runtime class knows about itself, and the registry that finds classes by name.
#pragma once

#include "classMembers.h"
#include "rxAttributes.h"
#include "rxClass.h"
#include "rxRegistry.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <string>

// The part of a class that a new registration under its name replaces.
struct ClassDefinition
{
  std::wstring name;
  std::wstring parent;   // empty: VxRxObject
  int dwgVersion = 0;
  int maintVersion = 0;
  int proxyFlags = 0;
  VxRxCreateFn create = nullptr;
  std::optional<std::wstring> dxfName;
  std::optional<std::wstring> appName;
  VxRxMakeMembersFn makeMembers = nullptr;
  void* userData = nullptr;
};

// A slot for an extension of a class. Slots are never freed and keep their protocol: removing an extension only empties
// its slot, so that other threads can walk the list while it changes.
struct ExtensionSlot
{
  const VxRxClass* protocol;
  std::atomic<VxRxObject*> extension;
  std::atomic<ExtensionSlot*> next{nullptr};
};

struct VxRxImpClass
{
  explicit VxRxImpClass(ClassDefinition d) : definition(std::move(d)) {}
  ~VxRxImpClass();

  static VxRxImpClass& of(const VxRxClass* cls) { return *cls->m_imp; }
  static void buildMembers(VxRxClass* cls);   // those of its bases first; each class once

  ClassDefinition definition;
  std::atomic<VxRxClass*> parent{nullptr};
  VxRxAttributeCollection attributes;
  std::atomic<ExtensionSlot*> extensions{nullptr};
  int id = 0;
  ClassMembers members;   // complete after buildMembers
  bool membersBuilt = false;
};

class ClassRegistry
{
public:
  static ClassRegistry& instance();

  VxRxClass* define(ClassDefinition definition);   // creates the class, or redefines the one of that name
  void adopt(VxRxClass* cls);                      // enters a class object that was made elsewhere
  void begin();
  void end();

  VxRxClass* find(const wchar_t* name) const;
  const std::vector<VxRxClass*>& all() const { return m_all; }
  VxRxDictionary& dictionary() { return m_dictionary; }

private:
  ClassRegistry();
  bool findParent(VxRxClass* cls) const;
  void requireParent(VxRxClass* cls);   // at once, or by the end of the class initialisation

  // Recursive, and needed because a value type is registered by whichever thread first uses it.
  std::recursive_mutex m_registering;
  VxRxDictionary m_dictionary;
  std::vector<VxRxClass*> m_all;
  std::vector<VxRxClass*> m_orphans;   // during class initialisation: classes whose parent is not known yet
  bool m_open = false;
};

// The classes of this library itself, which are registered before any other class.
std::vector<ClassDefinition> builtinClasses();
