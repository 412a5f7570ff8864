// A face, edge, vertex or step of an entity, opened as the object that palettes get.
#pragma once

#include "dbEntity.h"
#include "dbExtensions.h"
#include "members.h"

class PartObject
{
public:
  PartObject(VxDbEntity& entity, const VxDbSubentId& id)
    : m_provider(vxrxCast<VxDbSubEntityProvider>(entity.queryX(VxDbSubEntityProvider::desc())))
  {
    EXPECT_TRUE(m_provider);
    status = m_provider->openSubEntity(&entity, m_part, id, VxDb::kForWrite);
  }
  ~PartObject() { EXPECT_EQ(m_part ? m_provider->closeSubEntity(m_part) : Velt::Ok, 0); }
  PartObject(const PartObject&) = delete;
  PartObject& operator=(const PartObject&) = delete;

  VxRxObject& operator*() const { return *m_part; }
  VxRxObject* get() const { return m_part; }

  Velt::ErrorStatus status = Velt::Ok;

private:
  VxDbSubEntityProvider* m_provider;
  VxRxObject* m_part = nullptr;
};
