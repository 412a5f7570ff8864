#include "bodyNames.h"
#include "edgePositions.h"
#include "entityNames.h"

#include <algorithm>
#include <iterator>

using VxModeler::Origin;
using VxModeler::Role;

namespace PersSubentNaming {
namespace SolidReevaluate {
namespace {

using Numbers = std::vector<uint32_t>;

// Removes numbers of corners. Two edges share each corner, so its number only identifies what lies between their sides.
Numbers withoutCorners(Numbers numbers)
{
  numbers.erase(std::remove_if(numbers.begin(), numbers.end(), [](uint32_t id) { return id & kProfileCorner; }),
                numbers.end());
  return numbers;
}

// Returns the profile edge numbers for the names of swept entities. A redrawn profile may have its edges in another order: `ids`
// then has the numbers that they had before, in one or more rounds (see namingKel.h).
class ProfileNumbers
{
public:
  ProfileNumbers(const PersSubentManager* manager, uint32_t step, const std::vector<EDGE*>& edges, const Numbers& ids)
    : m_count(edges.size())
  {
    const bool isMirroredArc = ids.size() == 1 && ids[0] == kProfileIdOfMirroredArc;
    const bool isArc = edges.size() == 1 && edges[0] &&
                       (VxModeler::Query::isEntityArc(edges[0]) || VxModeler::Query::isEntityEllipse(edges[0]));
    m_reversed = isMirroredArc || (ids.size() != 1 && isArc && manager->countsProfileAsMirrored(step));
    if (isMirroredArc)
      return;
    m_ids = ids;
    if (m_count != 1 || m_ids.size() < 3)
      return;
    // Corners are numbered in the original direction of the profile, so decreasing numbers show that it is reversed now.
    uint32_t &first = m_ids[m_ids.size() - 2], &last = m_ids.back();
    if (m_reversed)
      std::swap(first, last);
    m_reversed = first > last;
  }

  Numbers operator()(const Origin& origin) const
  {
    switch (static_cast<Role>(origin.role))
    {
    case Role::side: return numbersOf(origin.index);
    case Role::bottomEdge:
    case Role::topEdge: return withoutCorners(numbersOf(origin.index));
    case Role::rail:   // a single edge has both free ends, otherwise the first and the last edge have one each
    {
      const bool isFirst = origin.index == 0;
      Numbers numbers = m_count > 1 ? withoutCorners(numbersOf(isFirst ? 0 : m_count - 1))
                                    : Numbers{origin.index ^ uint32_t(m_reversed)};
      if (m_ids.size() > 2 * m_count)   // the last two rounds are those of the corners
        numbers.push_back(isFirst ? m_ids[m_ids.size() - 2 * m_count] : m_ids.back());
      return numbers;
    }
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

// Returns the numbers of the path's pieces for the names of swept entities. Each profile edge makes one side for each piece.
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
    if (sides == ids.size())
      return;
    // The kernel has divided the path differently. If it is a single smooth curve, each side gets all numbers of the curve, and one
    // more to tell the sides apart. So the names still match if there is one side along the whole curve, as in earlier releases.
    m_ids.clear();
    if (ids.size() != 1 || ids[0].empty() || !goesOnSmoothly(body))
      return;
    const uint32_t next = *std::max_element(ids[0].begin(), ids[0].end()) + 1;
    for (size_t piece = 0; piece < sides; ++piece)
      m_ids.emplace_back(ids[0]).push_back(next + static_cast<uint32_t>(piece));
  }

  Numbers operator()(const Origin& origin) const
  {
    const Role role = static_cast<Role>(origin.role);
    if ((role != Role::side && role != Role::rail) || origin.part >= m_ids.size())
      return {origin.part};
    return role == Role::rail ? withoutCorners(m_ids[origin.part]) : m_ids[origin.part];
  }

private:
  // True if the sides of each profile edge are tangent where the pieces of the path meet.
  static bool goesOnSmoothly(const BODY* body)
  {
    for (const VxModeler::Topo::VxKelEdge& edge : VxModeler::Topo::VxKelBody(body).getEdges())
    {
      const std::vector<VxModeler::Topo::VxKelFace> faces = edge.getFaces();
      Origin one, other;
      if (faces.size() == 2 && VxModeler::getOrigin(faces[0].entity(), one) &&
          VxModeler::getOrigin(faces[1].entity(), other) && one.role == other.role && one.index == other.index &&
          !meetSmoothly(faces[0], faces[1], edge))
        return false;
    }
    return true;
  }

  // Compares the normals at several points of the edge. A single point is not enough: at a corner of the path, round sides have
  // equal normals at two opposite points.
  static bool meetSmoothly(const VxModeler::Topo::VxKelFace& one, const VxModeler::Topo::VxKelFace& other,
                           const VxModeler::Topo::VxKelEdge& edge)
  {
    constexpr double kSmooth = 1e-3;
    constexpr int kSteps = 5;
    double first = 0, last = 0;
    bool isSmooth = edge.getParamRange(first, last);
    for (int i = 1; isSmooth && i < kSteps; ++i)
    {
      VxGePoint3d place;
      VxGeVector3d normals[2];
      isSmooth = edge.evaluate(first + (last - first) * i / kSteps, place) >= 0 &&
                 one.evalNormalAtPoint(place, normals[0]) && other.evalNormalAtPoint(place, normals[1]) &&
                 normals[0].angleTo(normals[1]) <= kSmooth;
    }
    return isSmooth;
  }

  std::vector<Numbers> m_ids;
};

// Names the edges between two sides that share both of their corners, as on a half disc. The names of the sides do not tell which
// corner such an edge belongs to, so the edge itself gets the name of its corner.
class PairedSides
{
public:
  PairedSides(const std::vector<EDGE*>& profile, const Numbers& ids)
  {
    const size_t count = profile.size();
    if (count < 2 || ids.size() <= 2 * count)
      return;
    const uint32_t *const begins = ids.data() + ids.size() - 2 * count, *const ends = begins + count;
    std::vector<EDGE*> edges;
    std::vector<bool> reversed;
    for (size_t i = 0; i + 1 < count; ++i)
      if (begins[i] == ends[i + 1] && begins[i + 1] == ends[i])
      {
        if (edges.empty())
          KELInterface::getProfileEdgesFromProfileBody(KELInterface::getOwningBody(profile[i]), edges, reversed);
        if (edges != profile)
          return;
        const VxModeler::Topo::VxKelEdge edge(profile[i]);
        m_corners.emplace_back(reversed[i] ? edge.getEndPoint() : edge.getStartPoint(), begins[i]);
        m_corners.emplace_back(reversed[i] ? edge.getStartPoint() : edge.getEndPoint(), ends[i]);
      }
  }

  // Finds the corners by position, so the body must lie at its profile. From there it follows each corner along the path.
  void name(const BODY* body) const
  {
    if (m_corners.empty())
      return;
    std::vector<Edge> left;
    for (const VxModeler::Topo::VxKelEdge& edge : VxModeler::Topo::VxKelBody(body).getEdges())
      if (ExplicitIds shared = sharedCorners(edge); shared.size() > 1)
        left.push_back({edge, std::move(shared)});
    std::vector<std::pair<VxGePoint3d, uint32_t>> known = m_corners;
    for (bool goesOn = true; goesOn;)
    {
      goesOn = false;
      for (size_t i = 0; i < left.size(); ++i)
        for (const auto& [point, corner] : known)
          if (const VxGePoint3d start = left[i].edge.getStartPoint(), end = left[i].edge.getEndPoint();
              areOne(start, point) || areOne(end, point))
          {
            const auto own = std::find_if(left[i].shared.begin(), left[i].shared.end(),
                                          [c = corner](const ExplicitId& name) { return (name.a & kIndex) == c; });
            if (own != left[i].shared.end())
              setNames(left[i].edge.entity(), {*own});
            known.emplace_back(areOne(start, point) ? end : start, corner);
            left.erase(left.begin() + i--);
            goesOn = true;
            break;
          }
    }
  }

private:
  static constexpr uint32_t kIndex = (1u << 24) - 1;
  struct Edge
  {
    VxModeler::Topo::VxKelEdge edge;
    ExplicitIds shared;
  };

  static bool areOne(const VxGePoint3d& a, const VxGePoint3d& b) { return a.distanceTo(b) < kSamePosition; }
  static ExplicitIds sharedCorners(const VxModeler::Topo::VxKelEdge& edge)
  {
    ExplicitIds shared;
    const std::vector<VxModeler::Topo::VxKelFace> faces = edge.getFaces();
    if (faces.size() != 2)
      return shared;
    const ExplicitIds others = namesOf(faces[1].entity());
    for (const ExplicitId& name : namesOf(faces[0].entity()))
      if (isOfCorner(name) && !(name.b & kProfileCorner) &&
          std::find(others.begin(), others.end(), name) != others.end())
        shared.push_back(name);
    return shared;
  }

  std::vector<std::pair<VxGePoint3d, uint32_t>> m_corners;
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
  nameNewEntities(body, step, [&](const Origin& origin) {
    const Numbers across = acrossOf(origin), along = alongOf(origin);
    std::vector<NameNumbers> numbers;
    for (const uint32_t index : across)
      for (const uint32_t part : along)
        if (!(index & part & kProfileCorner))   // a corner of the profile at a corner of the path is a point
          numbers.push_back({index, part});
    return numbers;
  });
  PairedSides(profile, ids).name(body);
}

}   // namespace

void reevaluatePrimitive(PersSubentManager*, uint32_t step, bool addToNamed, BODY* body)
{
  if (addToNamed && KELInterface::doesBodyHaveSomeExplicitIds(body))
    VxModeler::clearOrigins(body);   // origins from later edits may be the same on several faces
  nameNewEntities(body, step, ownNumbers, addToNamed);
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

// If an entity cannot be distinguished from others, it is also named after its rank among them, as if that were a parent. These
// values of `a` say how it was counted: in body order by earlier releases, along a parameter line, or in body order because no line
// separates the entities.
constexpr uint32_t kRankInBody = 0, kRankOnLine = 2, kRank = 3;

void preReevaluateBlend(PersSubentManager* manager, uint32_t step, VxDbKel::BlendAnnotations* annotations)
{
  // Label each edge and vertex with what identifies it. The face that replaces it is named after this label.
  const BODY* body = annotations->getBody();
  const BodyNames names(body);
  std::vector<EDGE*> edges;
  std::vector<VERTEX*> vertices;
  KELInterface::getAllBodyFacesEdgesVertices(body, nullptr, &edges, &vertices);
  const bool isMirrored = manager->isMirrored(step);
  // Earlier releases counted equal entities in the order of the body. A step that has such names keeps to this, so that they stay.
  const bool isCountedByBody =
    manager->isNamedFrom(step, [](const ExplicitId& parent) { return parent.step == 0 && parent.a == kRankInBody; });
  const auto label = [&](ENTITY* entity) {
    PersSubentRecord record;
    if (!names.describe(entity, record))
      return;
    ExplicitIds from = record.own;
    for (const ExplicitIds& neighbour : record.around)
    {
      from.push_back(neighbour.front());
      for (size_t i = 1; i < neighbour.size(); ++i)
        if (neighbour[i].step == neighbour[0].step && !isOfCorner(neighbour[i]))
          from.push_back(asFurtherName(neighbour[i]));
      if (record.kind == SubentKind::edge)
        std::copy_if(neighbour.begin(), neighbour.end(), std::back_inserter(from), [&](const ExplicitId& name) {
          return isOfCorner(name) && std::find(from.begin(), from.end(), name) == from.end();
        });
    }
    if (const ExplicitIds mark = names.uniqueNeighbourPair(entity, record, isMirrored); !mark.empty())
      from.insert(from.end(), {asContext(mark[0]), asContext(mark[1]), asContext({0, 1, mark[0] < mark[1]})});
    else
    {
      for (const ExplicitId& name : record.context)
        from.push_back(asContext(name));
      if (record.ties > 1 && !isCountedByBody)
        names.countAlongLine(entity, record);
      if (record.ties > 1)
        from.push_back(asContext({0, isCountedByBody ? kRankInBody : record.line ? kRankOnLine : kRank, record.rank}));
    }
    setOrigin(entity, Role::given, 0, from);
  };
  std::for_each(edges.begin(), edges.end(), label);
  std::for_each(vertices.begin(), vertices.end(), label);
}

namespace {

// Labels the border that a blend has where it ends at the border of a surface. It is identified by the two borders beside it.
void labelBordersOfBlends(const BODY* body)
{
  const std::vector<VxModeler::Topo::VxKelEdge> edges = VxModeler::Topo::VxKelBody(body).getEdges();
  for (const VxModeler::Topo::VxKelEdge& border : edges)
  {
    if (!isFree(border.entity()) || !namesOf(border.entity()).empty())
      continue;
    ExplicitIds beside;
    int count = 0;
    VERTEX* ends[2] = {};
    VxModeler::Query::getEdgeVertices(border.entity(), ends[0], ends[1]);
    for (const VERTEX* const end : ends)
      for (const VxModeler::Topo::VxKelEdge& other : VxModeler::Topo::VxKelVertex(end).getEdges())
        if (const ExplicitIds names = namesOf(other.entity()); isFree(other.entity()) && !names.empty())
        {
          const auto ofEnd = std::find_if(names.begin(), names.end(), isOfEnd);
          beside.push_back(ofEnd == names.end() ? names.front() : *ofEnd);
          ++count;
          if (ofEnd == names.end())
            std::transform(names.begin() + 1, names.end(), std::back_inserter(beside), asFurtherName);
        }
    if (count == 2)
      setOrigin(border.entity(), Role::blend, 0, beside);
  }
}

}   // namespace

void reevaluateBlend(PersSubentManager* manager, uint32_t step, VxDbKel::BlendAnnotations* annotations)
{
  labelBordersOfBlends(annotations->getBody());
  nameNewEntities(annotations->getBody(), step, numberByParents(manager, step));
}

}   // namespace SolidReevaluate
}   // namespace PersSubentNaming
