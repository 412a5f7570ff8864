// Exported functions that read and write colours, materials, mappers and visual styles in the types of the drawing.
#include "kelAttribs.h"

#include "tree/attribs.h"
#include "tree/topology.h"

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"

#include <algorithm>

using namespace kel;

namespace VxDbKel {
namespace {

// Hands the value that the member pointer selects to `result`, which is called only on success, so
// the caller's output stays as it was on any failure. Every kind of value reports absence as
// NoMapper, colours and materials included.
template<class Value, class Result>
ES get(const ENTITY* entity, std::optional<Value> KelAttribs::*value, Result&& result)
{
  if (!bodyOf(entity))
    return Velt::InvalidInput;
  const std::optional<Value>& found = attribsOf(*entity).*value;
  if (!found)
    return Velt::NoMapper;
  result(*found);
  return Velt::Ok;
}

// Compares before it writes, so setting the value that is already there never reaches
// changeAttribs. An empty optional differs from every given value, 0 included, so a first 0 is
// stored.
template<class Value>
ES set(ENTITY* entity, std::optional<Value> KelAttribs::*value, const Value& given)
{
  if (!bodyOf(entity))
    return Velt::InvalidInput;
  if (attribsOf(*entity).*value != given)
    changeAttribs(*entity, [&](KelAttribs& attribs) { attribs.*value = given; });
  return Velt::Ok;
}

// Gives the body's own value to the faces that have none and leaves the others alone. With own 5
// and current 7, faces that hold nothing, 0 and 9 end with 5, 5 and 9.
template<class Value>
ES add(BODY* entity, std::optional<Value> KelAttribs::*value, const Value& own, const Value& current)
{
  const Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  // If both are equal the faces stay without a value, so they still follow the one that a drawing
  // gives the whole body.
  if (own != current)
    for (Face* face : body->faces)
      if (!(attribsOf(*face).*value).value_or(0))   // 0 counts as no value
        set(face, value, own);
  return Velt::Ok;
}

}   // namespace

ES getColor(const ENTITY* entity, VxCmEntityColor& color)
{
  return get(entity, &KelAttribs::color, [&](UInt32 value) { color.setRGBM(value); });
}

ES getColor(const ENTITY* entity, VxCmColor& color)
{
  return get(entity, &KelAttribs::color, [&](UInt32 value) { color = VxCmEntityColor::fromRGBM(value); });
}

ES setColor(ENTITY* entity, const VxCmEntityColor& color, bool)
{
  return set(entity, &KelAttribs::color, color.getRGBM());
}

ES setColor(ENTITY* entity, const VxCmColor& color, bool)
{
  return setColor(entity, color.entityColor());
}

ES addColor(BODY* body, const VxCmColor& own, const VxCmColor& current)
{
  return add(body, &KelAttribs::color, own.entityColor().getRGBM(), current.entityColor().getRGBM());
}

ES getMaterial(const ENTITY* entity, VxDbHandle& material)
{
  return get(entity, &KelAttribs::material, [&](UInt64 value) { material = value; });
}

ES setMaterial(ENTITY* entity, const VxDbHandle& material, bool)
{
  return set(entity, &KelAttribs::material, UInt64(material));
}

ES addMaterial(BODY* body, const VxDbObjectId& own, const VxDbObjectId& current)
{
  const VxDbObjectId& kept = own.isNull() ? current : own;   // an entity outside a drawing has no material of its own
  // With a null `own` both arguments are the same, so the call only checks the body and changes no
  // face.
  return add(body, &KelAttribs::material, UInt64(kept.handle()), UInt64(current.handle()));
}

ES getMaterialMapper(const ENTITY* entity, VxGiMapper& mapper)
{
  return get(entity, &KelAttribs::mapper, [&](const KelAttribs::Mapper& value) {
    // The order of the four kinds must match the one in setMaterialMapper, because only their
    // position tells them apart.
    mapper.projection = value.kinds[0];
    mapper.autoTransform = value.kinds[1];
    mapper.uTiling = value.kinds[2];
    mapper.vTiling = value.kinds[3];
    std::copy_n(value.matrix.data(), 16, &mapper.transform.entry[0][0]);
  });
}

ES setMaterialMapper(ENTITY* entity, const VxGiMapper& mapper, bool)
{
  KelAttribs::Mapper value{{mapper.projection, mapper.autoTransform, mapper.uTiling, mapper.vTiling}, {}};
  // Copies the 4 by 4 entries as one run of 16 numbers, in the same order in which
  // getMaterialMapper writes them back.
  std::copy_n(&mapper.transform.entry[0][0], 16, value.matrix.data());
  return set(entity, &KelAttribs::mapper, value);
}

ES getVisualStyle(const ENTITY* entity, VxDbHandle& style)
{
  return get(entity, &KelAttribs::visualStyle, [&](UInt64 value) { style = value; });
}

ES setVisualStyle(ENTITY* entity, const VxDbHandle& style, bool)
{
  return set(entity, &KelAttribs::visualStyle, UInt64(style));
}

}   // namespace VxDbKel

// False stands both for an entity without a body and for one without a colour; `color` is
// unchanged in either case.
bool VxModeler::Attrib::getEntityColorFromModelerAttribute(const ENTITY* entity, VxCmEntityColor& color)
{
  return VxDbKel::getColor(entity, color) == Velt::Ok;
}
