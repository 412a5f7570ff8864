#include "entityNames.h"

#include <algorithm>
#include <iterator>
#include <map>

using namespace VxModeler::Topo;
using VxModeler::Origin;
using VxModeler::Role;

namespace PersSubentNaming {
namespace {

constexpr uint32_t kRoleShift = 24, kIndexMask = (1u << kRoleShift) - 1;
constexpr uint32_t kContextBit = 1u << 30, kFurtherNameBit = 1u << 29;

ExplicitId nameFor(uint32_t step, uint32_t role, uint32_t index, uint32_t part)
{
  return {step, role << kRoleShift | (index & kIndexMask), part};
}

std::vector<VxModeler::NamingId> toKernel(const ExplicitIds& names)
{
  std::vector<VxModeler::NamingId> ids;
  for (const ExplicitId& name : names)
    ids.push_back({name.step, name.a, name.b});
  return ids;
}

ExplicitIds fromKernel(const std::vector<VxModeler::NamingId>& ids)
{
  ExplicitIds names;
  for (const VxModeler::NamingId& id : ids)
    names.push_back({id.step, id.a, id.b});
  return names;
}

// True if the latest operation made the entity. Role::given only means that it was labelled before a blend, which then did not
// replace it.
bool isNew(const ENTITY* entity, Origin& origin)
{
  if (!VxModeler::getOrigin(entity, origin))
    return false;
  const Role role = static_cast<Role>(origin.role);
  return role != Role::given && role != Role::ordinal;
}

// Part number of a name by order that a step adds to existing names. The next such step replaces it, otherwise names would grow
// with every edit.
constexpr uint32_t kAdded = 1;

bool isAdded(const ExplicitId& name)
{
  return name.a >> kRoleShift == static_cast<uint32_t>(Role::ordinal) && name.b == kAdded;
}

bool isOfStep(const ExplicitIds& names, uint32_t step)
{
  return std::any_of(names.begin(), names.end(), [step](const ExplicitId& name) { return name.step == step; });
}

// Returns the first running number above all that the step has used on these entities.
uint32_t nextOrdinal(const std::vector<ENTITY*>& entities, uint32_t step)
{
  uint32_t next = 0;
  for (const ENTITY* entity : entities)
    for (const ExplicitId& name : namesOf(entity))
      if (name.step == step && name.a >> kRoleShift == static_cast<uint32_t>(Role::ordinal))
        next = std::max(next, (name.a & kIndexMask) + 1);
  return next;
}

}   // namespace

ExplicitIds namesOf(const ENTITY* entity)
{
  std::vector<VxModeler::NamingId> ids;
  VxModeler::getNamingIds(entity, ids);
  return fromKernel(ids);
}

void setNames(ENTITY* entity, const ExplicitIds& names)
{
  VxModeler::setNamingIds(entity, toKernel(names));
}

bool isOfCorner(const ExplicitId& name)
{
  return name.a >> kRoleShift == static_cast<uint32_t>(Role::side) && ((name.a | name.b) & kProfileCorner);
}

bool isOfInputEdge(const ExplicitId& name)
{
  return name.a >> kRoleShift == static_cast<uint32_t>(Role::border) && (name.b & kFurtherNameBit);
}

bool areByOrder(const ExplicitIds& names)
{
  return !names.empty() && std::all_of(names.begin(), names.end(), [](const ExplicitId& name) {
    return name.a >> kRoleShift == static_cast<uint32_t>(Role::ordinal);
  });
}

bool isOfEnd(const ExplicitId& name)
{
  return name.a >> kRoleShift == static_cast<uint32_t>(Role::rail) && (name.a & kProfileCorner);
}

namespace {

ExplicitId withRole(ExplicitId name, Role role)
{
  name.a = static_cast<uint32_t>(role) << kRoleShift | (name.a & kIndexMask);
  return name;
}

}   // namespace

ExplicitId cornerForEnd(ExplicitId name)
{
  return withRole(name, Role::side);
}

ExplicitId endForCorner(ExplicitId name)
{
  return withRole(name, Role::rail);
}

bool isFree(const EDGE* edge)
{
  std::vector<COEDGE*> coedges;
  VxModeler::Query::getCoedges(edge, coedges);
  return coedges.size() < 2;
}

bool isFree(const VERTEX* vertex)
{
  return VxKelVertex(vertex).getEdges().empty();
}

bool areOfOneFace(const ExplicitIds& oneSide, const ExplicitIds& otherSide)
{
  return !oneSide.empty() && oneSide == otherSide;
}

std::vector<ENTITY*> allEntities(const BODY* body)
{
  std::vector<ENTITY*> entities;
  const auto append = [&entities](const auto& views) {
    for (const auto& view : views)
      entities.push_back(view.entity());
  };
  append(VxKelBody(body).getFaces());
  append(VxKelBody(body).getEdges());
  append(VxKelBody(body).getVertices());
  return entities;
}

namespace {

bool needsName(const EDGE* edge)
{
  std::vector<COEDGE*> coedges;
  VxModeler::Query::getCoedges(edge, coedges);
  if (coedges.size() != 2)
    return coedges.size() < 2;
  const FACE* const one = VxKelCoedge(coedges[0]).getFace().entity();
  const FACE* const other = VxKelCoedge(coedges[1]).getFace().entity();
  return one != other && areOfOneFace(namesOf(one), namesOf(other));
}

// Needs the names of the faces, because they decide which edges must have names of their own.
void appendEdgesAndVerticesToName(const BODY* body, std::vector<ENTITY*>& entities)
{
  for (const VxKelEdge& edge : VxKelBody(body).getEdges())
    if (needsName(edge.entity()))
      entities.push_back(edge.entity());
  for (const VxKelVertex& vertex : VxKelBody(body).getVertices())
    if (isFree(vertex.entity()))
      entities.push_back(vertex.entity());
}

std::vector<ENTITY*> facesOf(const BODY* body)
{
  std::vector<ENTITY*> faces;
  for (const VxKelFace& face : VxKelBody(body).getFaces())
    faces.push_back(face.entity());
  return faces;
}

}   // namespace

std::vector<ENTITY*> entitiesToName(const BODY* body)
{
  std::vector<ENTITY*> entities = facesOf(body);
  appendEdgesAndVerticesToName(body, entities);
  return entities;
}

std::vector<NameNumbers> ownNumbers(const Origin& origin)
{
  return {{origin.index, origin.part}};
}

ExplicitId asContext(ExplicitId name)
{
  name.b |= kContextBit;
  return name;
}

ExplicitId asFurtherName(ExplicitId name)
{
  name.b |= kFurtherNameBit;
  return name;
}

Numbering numberByParents(PersSubentManager* manager, uint32_t step)
{
  return [=](const Origin& origin) -> std::vector<NameNumbers> {
    const Role role = static_cast<Role>(origin.role);
    if (role != Role::blend && role != Role::offset)
      return ownNumbers(origin);
    if (origin.from.empty())
      return {};
    ExplicitIds parents, identity, corners;
    std::vector<ExplicitIds> others;
    for (ExplicitId name : fromKernel(origin.from))
    {
      if (name.b & kFurtherNameBit && !identity.empty())
      {
        name.b &= ~kFurtherNameBit;
        others.push_back(identity);
        others.back().back() = name;
        continue;
      }
      const bool isContext = name.b & kContextBit;
      (!isContext && isOfCorner(name) ? corners : parents).push_back(name);
      if (!isContext && !isOfCorner(name))
      {
        identity.push_back(name);
        for (ExplicitIds& other : others)
          other.push_back(name);
      }
    }
    // The pieces of a blend share one name and are told apart by what lies around them: their number may change at the next
    // rebuild.
    const uint32_t part = role == Role::blend ? 0 : origin.part;
    std::vector<NameNumbers> numbers = {{manager->sourceNumber(step, parents), part}};
    if (identity.size() < parents.size())
      numbers.push_back({manager->sourceNumber(step, identity), part});
    if (!corners.empty())
      numbers.push_back({manager->sourceNumber(step, corners), part});
    for (const ExplicitIds& other : others)
      numbers.push_back({manager->sourceNumber(step, other), part});
    // Sides along the lines and arcs of one path share a name, and may be a single side after a rebuild. So a face that is offset
    // from such a side also gets a name for each of the side's names alone.
    if (role == Role::offset && identity.size() > 1)
      for (const ExplicitId& name : identity)
        numbers.push_back({manager->sourceNumber(step, {name}), part});
    return numbers;
  };
}

void nameNewEntities(BODY* body, uint32_t step, const Numbering& numbering, bool addToNamed)
{
  // The last number is also the name of the body itself. The entities that had it may be gone, and whatever refers to them must not
  // find new ones.
  std::vector<ENTITY*> named = entitiesToName(body);
  named.push_back(body);
  uint32_t ordinal = nextOrdinal(named, step);
  std::map<ExplicitIds, uint32_t> ordinals;   // by earlier names, so that the pieces of one face get the same number
  const auto name = [&](ENTITY* entity) {
    ExplicitIds names = namesOf(entity);
    if (addToNamed && isOfStep(names, step))
      return;
    Origin origin;
    std::vector<NameNumbers> numbers;
    if (isNew(entity, origin))
    {
      numbers = numbering(origin);
      // Drop inherited names, except on cuts and blends: a border may be cut exactly where it was before, and a blend may continue
      // an earlier one.
      const Role role = static_cast<Role>(origin.role);
      if (!addToNamed && role != Role::cut && role != Role::blend)
        names.clear();
    }
    if (numbers.empty() && !names.empty() && !addToNamed)
      return;
    for (const NameNumbers& number : numbers)
      if (const ExplicitId one = nameFor(step, origin.role, number.index, number.part);
          std::find(names.begin(), names.end(), one) == names.end())
        names.push_back(one);
    if (numbers.empty())
    {
      names.erase(std::remove_if(names.begin(), names.end(), isAdded), names.end());
      const uint32_t own = names.empty() ? ordinal : ordinals.emplace(names, ordinal).first->second;
      ordinal = std::max(ordinal, own + 1);
      names.push_back(nameFor(step, static_cast<uint32_t>(Role::ordinal), own, names.empty() ? 0 : kAdded));
    }
    setNames(entity, names);
  };
  const std::vector<ENTITY*> faces = facesOf(body);
  std::for_each(faces.begin(), faces.end(), name);
  std::vector<ENTITY*> others;
  appendEdgesAndVerticesToName(body, others);
  std::for_each(others.begin(), others.end(), name);
  if (ordinal > 0)
    setNames(body, {nameFor(step, static_cast<uint32_t>(Role::ordinal), ordinal - 1, 0)});
  VxModeler::clearOrigins(body);
}

void nameByOrder(BODY* body, uint32_t step)
{
  VxModeler::clearOrigins(body);
  nameNewEntities(body, step, ownNumbers);
}

void setOrigin(ENTITY* entity, Role role, uint32_t index, const ExplicitIds& from)
{
  VxModeler::setOrigin(entity, {static_cast<uint32_t>(role), index, 0, toKernel(from)});
}

}   // namespace PersSubentNaming
