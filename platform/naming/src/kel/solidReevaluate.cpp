#include "bodyNames.h"
#include "entityNames.h"

#include <algorithm>
#include <iterator>

using VxModeler::Origin;
using VxModeler::Role;

namespace PersSubentNaming {
namespace SolidReevaluate {
namespace {

using Numbers = std::vector<uint32_t>;

// Of what lies at the end of a line, and is known by itself, not by the corners of its last edge: one of them is that of the
// next edge as well.
Numbers withoutCorners(Numbers numbers)
{
  numbers.erase(std::remove_if(numbers.begin(), numbers.end(), [](uint32_t id) { return id & kProfileCorner; }),
                numbers.end());
  return numbers;
}

// How the numbers of profile edges go into names. A profile that was drawn anew may list its edges otherwise: `ids` then
// lead back to the numbers they had, in one round or several.
class ProfileNumbers
{
public:
  ProfileNumbers(const PersSubentManager* manager, uint32_t step, const std::vector<EDGE*>& edges, const Numbers& ids)
    : m_count(edges.size())
  {
    const bool isMirroredArc = ids.size() == 1 && ids[0] == kProfileIdOfMirroredArc;
    if (!isMirroredArc)
      m_ids = ids;
    // Mirrored, an arc runs the other way, and a line does not. A single number says so itself.
    const bool isArc = edges.size() == 1 && edges[0] &&
                       (VxModeler::Query::isEntityArc(edges[0]) || VxModeler::Query::isEntityEllipse(edges[0]));
    m_reversed = isMirroredArc || (ids.size() != 1 && isArc && manager->isMirrored(step));
  }

  Numbers operator()(const Origin& origin) const
  {
    switch (static_cast<Role>(origin.role))
    {
    case Role::side:
    case Role::bottomEdge:
    case Role::topEdge: return numbersOf(origin.index);
    case Role::rail:   // two at a single edge, else one at each end edge
      if (m_count > 1)
        return withoutCorners(numbersOf(origin.index == 0 ? 0 : m_count - 1));
      return {origin.index ^ uint32_t(m_reversed)};
    default: return {origin.index};
    }
  }

private:
  Numbers numbersOf(size_t edge) const
  {
    Numbers numbers;
    for (size_t at = edge; edge < m_count && at < m_ids.size(); at += m_count)
      if (std::find(numbers.begin(), numbers.end(), m_ids[at]) == numbers.end())
        numbers.push_back(m_ids[at]);
    return numbers.empty() ? Numbers{static_cast<uint32_t>(edge)} : numbers;
  }

  size_t m_count;
  Numbers m_ids;
  bool m_reversed;
};

// So do those of a path. Along each edge of the profile its pieces make one side after the other.
class PathNumbers
{
public:
  PathNumbers(const BODY* body, const std::vector<Numbers>& ids) : m_ids(ids)
  {
    size_t sides = 0;
    Origin origin;
    for (const VxModeler::Topo::VxKelFace& face : VxModeler::Topo::VxKelBody(body).getFaces())
      if (VxModeler::getOrigin(face.entity(), origin) && static_cast<Role>(origin.role) == Role::side)
        sides = std::max(sides, size_t(origin.part) + 1);
    if (sides != ids.size())   // the kernel has divided it otherwise
      m_ids.clear();
  }

  Numbers operator()(const Origin& origin) const
  {
    const Role role = static_cast<Role>(origin.role);
    if ((role != Role::side && role != Role::rail) || origin.part >= m_ids.size())
      return {origin.part};
    return role == Role::rail ? withoutCorners(m_ids[origin.part]) : m_ids[origin.part];
  }

private:
  std::vector<Numbers> m_ids;
};

void nameSwept(PersSubentManager* manager, uint32_t step, BODY* body, FACE* const* caps,
               const std::vector<EDGE*>& profile, const Numbers& ids, const std::vector<Numbers>& pathIds = {})
{
  if (caps && caps[0])
    setOrigin(caps[0], Role::bottom, 0);
  if (caps && caps[1])
    setOrigin(caps[1], Role::top, 0);
  const ProfileNumbers acrossOf(manager, step, profile, ids);
  const PathNumbers alongOf(body, pathIds);
  nameFresh(body, step, [&](const Origin& origin) {
    const Numbers across = acrossOf(origin), along = alongOf(origin);
    std::vector<Place> places;
    for (const uint32_t index : across)
      for (const uint32_t part : along)
        if (!(index & part & kProfileCorner))   // a point has no side
          places.push_back({index, part});
    return places;
  });
}

}   // namespace

void reevaluatePrimitive(PersSubentManager*, uint32_t step, bool addToNamed, BODY* body)
{
  nameFresh(body, step, ownPlace, addToNamed);
}

void reevaluateExtrude(PersSubentManager* manager, uint32_t step, BODY* body, bool, FACE* const* caps,
                       const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids)
{
  nameSwept(manager, step, body, caps, profile, ids);
}

void reevaluateRevolve(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, const double*,
                       FACE* const* caps, const std::vector<EDGE*>& profile, const std::vector<uint32_t>& ids)
{
  nameSwept(manager, step, body, caps, profile, ids);
}

void reevaluateSweep(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, FACE* const* caps,
                     const std::vector<EDGE*>& profile, const std::vector<bool>&, const std::vector<uint32_t>& ids,
                     const std::vector<std::vector<uint32_t>>& pathIds, const BODY*)
{
  nameSwept(manager, step, body, caps, profile, ids, pathIds);
}

void reevaluateLoft(PersSubentManager* manager, uint32_t step, BODY* body, bool, bool, bool, FACE* const* caps,
                    const std::vector<std::vector<EDGE*>>& profiles, const std::vector<std::vector<bool>>&,
                    const std::vector<std::vector<uint32_t>>& ids)
{
  nameSwept(manager, step, body, caps, profiles.empty() ? std::vector<EDGE*>() : profiles[0],
            ids.empty() ? std::vector<uint32_t>() : ids[0]);
}

void reevaluateTweak(PersSubentManager*, uint32_t step, BODY* body)
{
  nameByOrder(body, step);
}

void preReevaluateBlend(PersSubentManager*, uint32_t, VxDbKel::BlendAnnotations* annotations)
{
  // What identifies an edge or a corner goes into the face that replaces it.
  const BODY* body = annotations->getBody();
  const BodyNames names(body);
  std::vector<EDGE*> edges;
  std::vector<VERTEX*> vertices;
  KELInterface::getAllBodyFacesEdgesVertices(body, nullptr, &edges, &vertices);
  const auto label = [&names](ENTITY* entity) {
    PersSubentRecord record;
    if (!names.describe(entity, record))
      return;
    ExplicitIds from = record.own;
    for (const ExplicitIds& neighbour : record.around)
    {
      from.push_back(neighbour.front());
      if (record.kind == SubentKind::edge)
        std::copy_if(neighbour.begin(), neighbour.end(), std::back_inserter(from), [&](const ExplicitId& name) {
          return isOfCorner(name) && std::find(from.begin(), from.end(), name) == from.end();
        });
    }
    for (const ExplicitId& name : record.context)
      from.push_back(asContext(name));
    if (record.ties > 1)
      from.push_back(asContext({0, 0, record.rank}));
    setOrigin(entity, Role::given, 0, from);
  };
  std::for_each(edges.begin(), edges.end(), label);
  std::for_each(vertices.begin(), vertices.end(), label);
}

void reevaluateBlend(PersSubentManager* manager, uint32_t step, VxDbKel::BlendAnnotations* annotations)
{
  nameFresh(annotations->getBody(), step, placeByParents(manager, step));
}

}   // namespace SolidReevaluate
}   // namespace PersSubentNaming
