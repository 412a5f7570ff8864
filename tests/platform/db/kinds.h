// One entity of every kind that the database defines, with distinct values in all fields.
#pragma once

#include "dbEntity.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct EntityKind
{
  std::string name;
  std::function<std::unique_ptr<VxDbEntity>()> make;
};
const std::vector<EntityKind>& entityKinds();

// Returns the data from which a copy of the entity is made.
std::vector<UInt8> contentOf(const VxDbEntity& entity);
