// Runtime classes: their registration, and the protocol extensions attached to them.
//
// A class is created once under its name and lives as long as the process; registering the name again redefines
// that same object. Within vxrxBeginClassObjectInitialization / vxrxEndClassObjectInitialization classes may come
// in any order: a parent is needed only at the end. Members are built when somebody first asks for them.
//
// Finding a class, isDerivedFrom and queryX may be called from any thread; everything that registers or attaches
// belongs to the main thread.
#pragma once

#include "rxObject.h"

#include <memory>
#include <vector>

class VxRxAttributeCollection;
class VxRxMemberCollectionBuilder;
struct VxRxImpClass;

using VxRxCreateFn = VxRxObject* (*)();
using VxRxDescFn = VxRxClass* (*)();
using VxRxAppNameFn = void (*)();
using VxRxMakeMembersFn = void (*)(VxRxMemberCollectionBuilder&, void*);

class VxRxClass : public VxRxObject
{
public:
  ~VxRxClass() override;
  VxRxClass(const VxRxClass&) = delete;
  VxRxClass& operator=(const VxRxClass&) = delete;

  const wchar_t* name() const;
  VxRxClass* myParent() const;
  bool isDerivedFrom(const VxRxClass* other) const;   // true for the class itself

  // How objects of the class are named in a drawing; null where the registration gave none.
  const wchar_t* dxfName() const;
  const wchar_t* appName() const;
  int dwgVersion() const;
  int maintVersion() const;
  int proxyFlags() const;

  VxRxObject* create() const;   // null if the class was registered without a create function
  VxRxAttributeCollection& attributes();
  const VxRxAttributeCollection& attributes() const;

  // Extensions are attached under the class of the protocol they implement and stay the caller's property. One
  // object may serve several classes.
  VxRxObject* addX(const VxRxClass* protocol, VxRxObject* extension);   // the extension it replaces, or null
  VxRxObject* delX(const VxRxClass* protocol);                          // the removed extension, or null
  // The nearest class that has the protocol wins; on one class an extension attached under the protocol itself
  // goes before one attached under a class derived from it.
  VxRxObject* queryX(const VxRxClass* protocol) const;

  VxRxClass* isA() const override;
  static VxRxClass* desc();

protected:
  explicit VxRxClass(std::unique_ptr<VxRxImpClass> imp);

private:
  friend struct VxRxImpClass;
  std::unique_ptr<VxRxImpClass> m_imp;
};

// --- registration

VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int proxyFlags, VxRxCreateFn create,
                        const wchar_t* dxfName, const wchar_t* appName);
VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int dwgVersion, int maintVersion, int proxyFlags,
                        VxRxCreateFn create, const wchar_t* dxfName, const wchar_t* appName,
                        VxRxAppNameFn appNameChanged);
VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int dwgVersion, int maintVersion, int proxyFlags,
                        VxRxCreateFn create, const wchar_t* dxfName, const wchar_t* appName,
                        VxRxAppNameFn appNameChanged, VxRxMakeMembersFn makeMembers, void* userData);

void vxrxBeginClassObjectInitialization();
void vxrxEndClassObjectInitialization();   // stops the process when a parent is still unknown

VxRxClass* vxrxFindVxRxClass(const wchar_t* name);
VxRxClass* vxrxFindClassByDxfName(const wchar_t* dxfName);
const std::vector<VxRxClass*>& vxrxAllClasses();   // in the order of their first registration

// Numbers that the host's own code knows some entity classes by; 0 for a class without one.
int vxrxGetClassId(const VxRxClass* cls);
void vxrxSetClassId(const VxRxClass* cls, int id);

// --- the desc and rxInit of a class that keeps its runtime class in a holder

inline VxRxClass* vxrxDesc(VxRxClass*& holder, const wchar_t* name)
{
  // Several threads may call this at the same time. As long as the class is not registered, the result is null and is
  // not stored.
  VxRxClass* cls = __atomic_load_n(&holder, __ATOMIC_ACQUIRE);
  if (!cls && (cls = vxrxFindVxRxClass(name)))
    __atomic_store_n(&holder, cls, __ATOMIC_RELEASE);
  return cls;
}

// True when the holder's class is the registered one; stops the process when the name belongs to another.
bool vxrxIsRegistered(const VxRxClass* holder, const wchar_t* name);
void vxrxSetLocalizedName(VxRxClass* cls, int resourceId);

// `create` calls the newVxRxClass that fits the class. It runs once, however often this is called.
template<class F>
VxRxClass* vxrxInit(VxRxClass*& holder, const wchar_t* name, F create, int localizedNameId = 0)
{
  if (vxrxIsRegistered(holder, name))
    return holder;
  holder = create();
  if (localizedNameId)
    vxrxSetLocalizedName(holder, localizedNameId);
  return holder;
}

// The object as a T, or null when it is null or of a class that does not derive from T's.
template<class T>
T* vxrxCast(VxRxObject* object)
{
  return object && object->isKindOf(T::desc()) ? static_cast<T*>(object) : nullptr;
}
template<class T>
const T* vxrxCast(const VxRxObject* object)
{
  return vxrxCast<T>(const_cast<VxRxObject*>(object));
}

// --- extensions that a module wants attached while it is loaded
//
// Modules queue them during static initialisation, when no class exists yet, so they pass functions that return the
// classes.

void vxrxQueuePEForInit(const wchar_t* module, VxRxDescFn protocol, VxRxCreateFn create, VxRxDescFn target);
void vxrxInitPEsForModule(const wchar_t* module);   // one new extension per queued entry that is not attached yet
void vxrxTermPEsForModule(const wchar_t* module);   // detaches and deletes them; the queue stays for the next load

// --- ending the process after a fatal error

[[noreturn]] void vxrx_abort(const wchar_t* text);
[[noreturn]] void vxrx_abort_file_line(const wchar_t* text, const wchar_t* file, int line);
// Sets a function that is called with the text before the process ends; tests throw from it. Null removes it.
void vxrxSetAbortHandler(void (*handler)(const wchar_t* text));
