// ownEntity.h
//
// Holds an entity that is in no drawing and is copied together with its owner, such as the profile that a surface was
// made from.
#pragma once

#include "dbEntity.h"
#include "embeddedEntity.h"

#include <memory>

class OwnEntity
{
public:
  OwnEntity() = default;
  explicit OwnEntity(VxDbEntity* entity) : m_entity(entity) {}
  OwnEntity(const OwnEntity& other) : m_entity(other.copy()) {}
  OwnEntity(OwnEntity&&) = default;
  OwnEntity& operator=(OwnEntity other)
  {
    m_entity = std::move(other.m_entity);
    return *this;
  }

  VxDbEntity* get() const { return m_entity.get(); }
  explicit operator bool() const { return m_entity != nullptr; }
  VxDbEntity* copy() const { return m_entity ? VxDbEntity::cast(m_entity->clone()) : nullptr; }
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix)
  {
    return m_entity ? m_entity->transformBy(matrix) : Velt::Ok;
  }
  void listFields(VxDbFields& fields, Int16 group, Int16 sizeGroup = 90)
  {
    listEmbeddedEntity(fields, group, sizeGroup, m_entity);
  }
  // The same, but the entity may be missing in tagged data.
  void listOptional(VxDbFields& fields, Int16 group) { listEmbeddedEntity(fields, group, group, m_entity, false); }

private:
  std::unique_ptr<VxDbEntity> m_entity;
};
