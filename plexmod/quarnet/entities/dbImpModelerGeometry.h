// dbImpModelerGeometry.h
//
// What all entities with a kernel body have in common. It owns the body and lends it out: whoever takes it gives it
// back, and an entity without body lends null. Faces, edges and vertices go by their place in the body.
//
// No entity has a body yet.
#pragma once

#include "dbImpEntity.h"

class ENTITY;

class VxDbImpModelerGeometry : public VxDbImpEntity
{
public:
  using VxDbImpEntity::VxDbImpEntity;

  // Null for null and for objects that hold no body by their class.
  static VxDbImpModelerGeometry* getImpModelerGeometry(const VxDbObject* object);

  virtual const ENTITY* getLockedKELBody() { return nullptr; }
  virtual void          unlockKELBody() {}
  virtual ENTITY*       KELEntityCopy(bool) { return nullptr; }   // the caller's

  virtual VxDbSubentId kelSubentId(const ENTITY*) { return VxDbSubentId::kNull; }
  virtual ENTITY*      kelSubentPtr(const VxDbSubentId&) { return nullptr; }
};

// The body of an entity, read for as long as this lives.
class VxDbKelBodyLockGuard
{
public:
  explicit VxDbKelBodyLockGuard(VxDbImpModelerGeometry& entity) : m_entity(entity), m_body(entity.getLockedKELBody()) {}
  ~VxDbKelBodyLockGuard() { m_entity.unlockKELBody(); }
  VxDbKelBodyLockGuard(const VxDbKelBodyLockGuard&) = delete;
  VxDbKelBodyLockGuard& operator=(const VxDbKelBodyLockGuard&) = delete;

  const ENTITY* body() const { return m_body; }

private:
  VxDbImpModelerGeometry& m_entity;
  const ENTITY*           m_body;
};
