// entityProperty.h
//
// A property of a class of entities, made of two functions: one that reads it and one that writes it. Without the
// second it is read-only.
#pragma once

#include "dbEntity.h"
#include "rxMember.h"

template<class Entity, class T>
class VxDbEntityProperty : public VxRxProperty
{
public:
  using Read = T (*)(const Entity&);
  using Write = Velt::ErrorStatus (*)(Entity&, const T&);

  VxDbEntityProperty(const wchar_t* name, Read read, Write write = nullptr)
    : VxRxProperty(name, VxRxValueType::Desc<T>::value()), m_read(read), m_write(write)
  {}

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    const Entity* entity = Entity::cast(object);
    if (!entity)
      return Velt::WrongClass;
    value = m_read(*entity);
    return Velt::Ok;
  }
  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    Entity* entity = Entity::cast(object);
    const T* given = rxvalue_cast<T>(&value);
    return !entity                     ? Velt::WrongClass
           : !m_write                  ? Velt::NotApplicable
           : !given                    ? Velt::InvalidInput
           : !entity->isWriteEnabled() ? Velt::NotOpenForWrite
                                       : m_write(*entity, *given);
  }

private:
  Read m_read;
  Write m_write;
};
