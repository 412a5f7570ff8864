// What the host's parts find by name instead of by linking: the system registry with its dictionaries, sets of
// objects made by the kernel services, and the names of the services that modules offer.
#pragma once

#include "rxObject.h"

#include <map>
#include <shared_mutex>
#include <string>
#include <vector>

// Objects by name. It owns none of them. May be read from any thread.
class VxRxDictionary : public VxRxObject
{
public:
  VxRxObject* at(const wchar_t* name) const;                    // null when there is none
  VxRxObject* atPut(const wchar_t* name, VxRxObject* object);   // the object it replaces, or null

  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  mutable std::shared_mutex m_lock;
  std::map<std::wstring, VxRxObject*, std::less<>> m_objects;
};

// "ClassDictionary": every runtime class. "ServiceDictionary": a dictionary with "KernelServices". "DynamicLinker": the
// loader of modules. Callers must check the class of the object that they get.
VxRxDictionary* vxrxSysRegistry();

// Walks a set in the order in which objects were added; the caller deletes it.
class VxRxSetIterator
{
public:
  explicit VxRxSetIterator(const std::vector<VxRxObject*>& objects) : m_objects(objects) {}
  bool done() const { return m_next >= m_objects.size(); }
  VxRxObject* object() const { return done() ? nullptr : m_objects[m_next]; }
  void next() { ++m_next; }

private:
  const std::vector<VxRxObject*>& m_objects;
  size_t m_next = 0;
};

// Objects in the order in which they were added, repetitions and nulls included. It owns none of them.
class VxRxSet : public VxRxObject
{
public:
  int count() const { return static_cast<int>(m_objects.size()); }
  void add(VxRxObject* object) { m_objects.push_back(object); }
  VxRxSetIterator* newIterator() const { return new VxRxSetIterator(m_objects); }

  VxRxClass* isA() const override;
  static VxRxClass* desc();

private:
  std::vector<VxRxObject*> m_objects;
};

class VxRxImpKernel : public VxRxObject
{
public:
  VxRxSet* newSet(int expectedCount);   // empty; the caller deletes it

  VxRxClass* isA() const override;
  static VxRxClass* desc();
};

void vxrxRegisterService(const wchar_t* name);
bool vxrxHasService(const wchar_t* name);
