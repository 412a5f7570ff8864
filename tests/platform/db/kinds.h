// One entity of every kind that the database brings along, each with values of its own in every field.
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

// What the entity would write into a copy of itself.
std::vector<UInt8> contentOf(const VxDbEntity& entity);
