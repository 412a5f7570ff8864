// Exported functions for attributes with plain values. Those that take colour objects or handles of the drawing are in
// adapt/.
#include "kelAttribs.h"

#include "attribs.h"
#include "topology.h"

#include <algorithm>
#include <sstream>

using Velt::ErrorStatus;

namespace kel {
namespace {

// Calls f for a body and then for its faces, edges and vertices, or for any other entity alone.
template<class F>
void forEachCarrier(const ENTITY* entity, F&& f)
{
  // For null or a retired entity there is no body, so `f` is not called at all and the callers
  // need no check of their own.
  if (!bodyOf(entity))
    return;
  f(const_cast<ENTITY*>(entity));
  if (const Body* body = asBody(entity))
  {
    for (Face* face : body->faces)
      f(face);
    for (Edge* edge : body->edges)
      f(edge);
    for (Vertex* vertex : body->vertices)
      f(vertex);
  }
}

// The member pointer picks the attribute, so one template serves colour, material and mapper. A
// body also answers for its faces, edges and vertices, while a single entity answers for itself
// alone. Null gives false.
template<class Value>
bool hasAnywhere(const ENTITY* entity, std::optional<Value> KelAttribs::*value)
{
  bool found = false;
  forEachCarrier(entity, [&](const ENTITY* part) { found = found || attribsOf(*part).*value; });
  return found;
}

template<class Value>
ErrorStatus removeEverywhere(ENTITY* entity, std::optional<Value> KelAttribs::*value)
{
  if (!bodyOf(entity))
    return Velt::InvalidInput;
  // Entities without the value are skipped, because `changeAttribs` would save the body for
  // rollback and give each of them a new set for nothing.
  forEachCarrier(entity, [&](ENTITY* part) {
    if (attribsOf(*part).*value)
      changeAttribs(*part, [&](KelAttribs& attribs) { (attribs.*value).reset(); });
  });
  return Velt::Ok;
}

// Works on this entity alone and needs it to be alive. The set is searched before it is changed,
// so that one without the name stays shared with the copies of the body.
void removeNumbers(ENTITY* entity, const std::string& name)
{
  const auto named = [&](const auto& number) { return number.first == name; };
  const auto& numbers = attribsOf(*entity).numbers;
  if (std::any_of(numbers.begin(), numbers.end(), named))
    changeAttribs(*entity, [&](KelAttribs& attribs) {
      auto& all = attribs.numbers;
      all.erase(std::remove_if(all.begin(), all.end(), named), all.end());
    });
}

// Returns the first face in the order of the body that carries the mark, or null. Ordinary faces
// have 0, so callers ask for 1 or 2.
FACE* endCap(const BODY* entity, int cap)
{
  if (const Body* body = asBody(entity))
    for (Face* face : body->faces)
      if (attribsOf(*face).endCap == cap)
        return face;
  return nullptr;
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxDbKel {

bool hasColor(const ENTITY* entity)
{
  return hasAnywhere(entity, &KelAttribs::color);
}
bool hasMaterial(const ENTITY* entity)
{
  return hasAnywhere(entity, &KelAttribs::material);
}
bool hasMaterialMapper(const ENTITY* entity)
{
  return hasAnywhere(entity, &KelAttribs::mapper);
}
ES removeColor(ENTITY* entity)
{
  return removeEverywhere(entity, &KelAttribs::color);
}
ES removeMaterial(ENTITY* entity)
{
  return removeEverywhere(entity, &KelAttribs::material);
}
ES removeVisualStyle(ENTITY* entity)
{
  return removeEverywhere(entity, &KelAttribs::visualStyle);
}

ES roundTripColor(BODY* body)
{
  return asBody(body) ? Velt::Ok : Velt::InvalidInput;
}

// Has to be made before the blend runs. `commit` replaces the records only when it makes blend
// faces, so without clearing them a blend that makes none would seem to have made the earlier
// ones.
BlendAnnotations::BlendAnnotations(BODY* entity, int) : m_body(entity)
{
  if (Body* body = asBody(entity))
    body->blends.clear();   // so that only records of the next blend are found
}

BlendAnnotations::~BlendAnnotations() = default;

ES BlendAnnotations::getAllBlendFaces(VxArray<FACE*>& faces) const
{
  faces.removeAll();
  const Body* body = asBody(m_body);
  if (!body)
    return Velt::InvalidInput;
  // Records outlive a later commit that makes no blend faces, so a recorded pointer may no longer
  // count as a face. Such records are left out.
  for (const BlendRecord& blend : body->blends)
    if (asFace(blend.face))
      faces.append(blend.face);
  return Velt::Ok;
}

// The edges are nodes from before the blend. Those that the blend has used up are retired and have
// lost their shape, so they serve to identify, not to measure. Without a record for the face the
// list is empty and the result is InvalidInput.
ES BlendAnnotations::getOriginalEdgesForBlendFace(FACE* face, VxArray<EDGE*>& edges) const
{
  edges.removeAll();
  if (const Body* body = asBody(m_body))
    for (const BlendRecord& blend : body->blends)
      if (blend.face == face)
      {
        for (Edge* edge : blend.edges)
          edges.append(edge);
        return Velt::Ok;
      }
  return Velt::InvalidInput;
}

}   // namespace VxDbKel

namespace VxModeler {
namespace VxApp {

// Adds a number without replacing one of the same name: after attaching 3 and then 5 under one
// name, both are found, in that order. On a body, the number belongs to the body itself and not to
// its parts.
void attachIntAttribToEntity(ENTITY* entity, const char* name, Int64 value)
{
  if (bodyOf(entity) && name)
    changeAttribs(*entity, [&](KelAttribs& attribs) { attribs.numbers.emplace_back(name, value); });
}

void getIntAttribsFromEntity(const ENTITY* entity, const char* name, VxArray<Int64>& values)
{
  values.removeAll();
  if (bodyOf(entity) && name)
    for (const auto& number : attribsOf(*entity).numbers)
      if (number.first == name)
        values.append(number.second);
}

void removeIntAttribsFromEntity(ENTITY* entity, const char* name)
{
  if (bodyOf(entity) && name)
    removeNumbers(entity, name);
}

// Unlike the function for a single entity, this one also clears the faces, edges and vertices. The
// name is checked first, because a std::string must not be made from a null pointer.
void removeIntAttribsFromBody(BODY* body, const char* name)
{
  if (name)
    forEachCarrier(asBody(body), [&](ENTITY* entity) { removeNumbers(entity, name); });
}

// Lists matches in the order body, faces, edges, vertices. An entity that carries the same number
// twice is listed once.
void findEntitiesWithIntAttrib(const BODY* body, const char* name, Int64 value, VxArray<ENTITY*>& entities)
{
  entities.removeAll();
  if (name)
    forEachCarrier(asBody(body), [&](ENTITY* entity) {
      const auto& numbers = attribsOf(*entity).numbers;
      if (std::any_of(numbers.begin(), numbers.end(),
                      [&](const auto& number) { return number.second == value && number.first == name; }))
        entities.append(entity);
    });
}

void findEntitiesWithIntAttribs(const BODY* body, const char* name, const VxArray<Int64>& values,
                                VxArray<VxArray<ENTITY*>>& entities)
{
  entities.removeAll();
  // Values without a match get an empty list, so that `entities[i]` belongs to `values[i]`.
  for (Int64 value : values)
  {
    VxArray<ENTITY*> found;
    findEntitiesWithIntAttrib(body, name, value, found);
    entities.append(std::move(found));
  }
}

// Gives each colour, material and mapper on faces and then edges its own number, so that number
// `first + i` stands for `entities[i]` and `kinds[i]`. With `first` 100, a face with colour and
// mapper gets 100 (kind 1) and 101 (kind 3), and an edge with a material then gets 102 (kind 2).
ES seedEntitiesWithDisplayAttributes(BODY* entity, const char* name, int first, VxArray<ENTITY*>& entities,
                                     VxArray<int>& kinds)
{
  entities.removeAll();
  kinds.removeAll();
  const Body* body = asBody(entity);
  if (!body || !name)
    return Velt::InvalidInput;
  const auto seed = [&](ENTITY* part) {
    const KelAttribs& look = attribsOf(*part);
    // Read in full before anything is attached: attaching replaces the set of the part, and `look`
    // may then refer to one that is gone.
    const bool has[] = {look.color.has_value(), look.material.has_value(), look.mapper.has_value()};
    for (int kind = 1; kind <= 3; ++kind)
      if (has[kind - 1])
      {
        attachIntAttribToEntity(part, name, first++);
        entities.append(part);
        kinds.append(kind);
      }
  };
  for (Face* face : body->faces)
    seed(face);
  for (Edge* edge : body->edges)
    seed(edge);
  return Velt::Ok;
}

void getSweepBodyEndcapFaces(const BODY* body, FACE* caps[2])
{
  caps[0] = endCap(body, 1);
  caps[1] = endCap(body, 2);
}

// True if at least one end was found, so callers must still check each pointer.
bool getLoftBodyEndcapFaces(const BODY* body, FACE*& start, FACE*& end)
{
  start = endCap(body, 1);
  end = endCap(body, 2);
  return start || end;
}

void removeLoftEndcapAttributes(BODY* body)
{
  forEachCarrier(asBody(body), [](ENTITY* entity) {
    if (attribsOf(*entity).endCap)
      changeAttribs(*entity, [](KelAttribs& attribs) { attribs.endCap = 0; });
  });
}

}   // namespace VxApp

namespace Attrib {

// Writes one line for each attribute of this entity, without those of its parts. Origin, end cap
// and mergeability are left out.
void getCustomAttributesfromEntity(const ENTITY* entity, std::ostream& out)
{
  if (!bodyOf(entity))
    return;
  const KelAttribs& attribs = attribsOf(*entity);
  if (attribs.color)
    out << "color " << *attribs.color << '\n';
  // `std::hex` stays in force on the stream, so it is taken back at once. Otherwise the numbers
  // and names further down would come out in hexadecimal.
  if (attribs.material)
    out << "material " << std::hex << *attribs.material << std::dec << '\n';
  if (attribs.mapper)
    out << "material mapper\n";
  if (attribs.visualStyle)
    out << "visual style " << std::hex << *attribs.visualStyle << std::dec << '\n';
  for (const auto& number : attribs.numbers)
    out << number.first << ' ' << number.second << '\n';
  for (const NamingId& name : attribs.names)
    out << "name " << name.step << ' ' << name.a << ' ' << name.b << '\n';
}

void getCustomAttributesfromEntity(const ENTITY* entity, std::string& text)
{
  std::ostringstream out;
  getCustomAttributesfromEntity(entity, out);
  text = out.str();
}

}   // namespace Attrib

void getNamingIds(const ENTITY* entity, std::vector<NamingId>& names)
{
  names.clear();
  if (bodyOf(entity))
    names = attribsOf(*entity).names;
}

void setNamingIds(ENTITY* entity, const std::vector<NamingId>& names)
{
  // Equal names are not written again, which spares a save for rollback and keeps the set shared.
  if (bodyOf(entity) && attribsOf(*entity).names != names)
    changeAttribs(*entity, [&](KelAttribs& attribs) { attribs.names = names; });
}

// Leaves `origin` as it was when it returns false.
bool getOrigin(const ENTITY* entity, Origin& origin)
{
  if (!bodyOf(entity) || !attribsOf(*entity).origin)
    return false;
  origin = *attribsOf(*entity).origin;
  return true;
}

void setOrigin(ENTITY* entity, const Origin& origin)
{
  if (bodyOf(entity))
    changeAttribs(*entity, [&](KelAttribs& attribs) { attribs.origin = origin; });
}

void clearOrigins(BODY* body)
{
  forEachCarrier(asBody(body), [](ENTITY* entity) {
    if (attribsOf(*entity).origin)
      changeAttribs(*entity, [](KelAttribs& attribs) { attribs.origin.reset(); });
  });
}

const char* profileEdgeIndexAttribName()
{
  return "profile_edge_index";
}

}   // namespace VxModeler
