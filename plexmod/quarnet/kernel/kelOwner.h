// kelOwner.h
//
// A smart pointer for kernel entities that have no other owner yet.
#pragma once

#include "kelBase.h"

#include <memory>

struct DeleteKelEntity
{
  void operator()(ENTITY* entity) const { VxModeler::Base::deleteEntity(entity); }
};
template<class T>
using KelOwner = std::unique_ptr<T, DeleteKelEntity>;

// Null if `entity` is null or the kernel cannot copy it.
template<class T>
KelOwner<T> copyOf(const T* entity)
{
  ENTITY* copy = nullptr;
  if (entity)
    VxModeler::Base::copyWithOwner(entity, copy);
  return KelOwner<T>(static_cast<T*>(copy));
}

// Passes the entity of a KelOwner to an operation that may consume or replace it, such as booleanBodies(operation,
// inOut(tool), inOut(blank)). Afterwards, the owner holds what the operation has left in its place.
template<class T>
class KelInOut
{
public:
  explicit KelInOut(KelOwner<T>& owner) : m_owner(owner), m_entity(owner.release()) {}
  ~KelInOut() { m_owner.reset(m_entity); }
  KelInOut(const KelInOut&) = delete;
  KelInOut& operator=(const KelInOut&) = delete;

  operator T*&() { return m_entity; }

private:
  KelOwner<T>& m_owner;
  T* m_entity;
};
template<class T>
KelInOut<T> inOut(KelOwner<T>& owner)
{
  return KelInOut<T>(owner);
}
