// Colour, material and visual style of a single face, edge or vertex, in the types of the drawing.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"

#include <optional>

class ENTITY;
class VxDbDatabase;

namespace kel {

struct PartAppearance
{
  std::optional<VxCmEntityColor> color;
  VxDbObjectId material;   // null: none, or one that the database does not know
  std::optional<VxGiMapper> mapper;
  VxDbObjectId visualStyle;
};

PartAppearance appearanceOf(const ENTITY&, VxDbDatabase*);

}   // namespace kel
