#include "bodyNames.h"

#include "entityNames.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>

using namespace VxModeler::Topo;

namespace PersSubentNaming {
namespace {

bool contains(const ExplicitIds& names, const ExplicitId& name)
{
  return std::find(names.begin(), names.end(), name) != names.end();
}

bool contains(const std::vector<int>& parts, int part)
{
  return std::find(parts.begin(), parts.end(), part) != parts.end();
}

bool shareName(const ExplicitIds& some, const ExplicitIds& others)
{
  return std::any_of(some.begin(), some.end(), [&others](const ExplicitId& name) { return contains(others, name); });
}

// True if the lists share a name. Those of profile corners do not count, because neighbouring sides have them in common.
bool areOfOneOrigin(const ExplicitIds& some, const ExplicitIds& others)
{
  return std::any_of(some.begin(), some.end(),
                     [&others](const ExplicitId& name) { return !isOfCorner(name) && contains(others, name); });
}

bool hasAllOfAStep(const ExplicitIds& names, const ExplicitIds& wanted)
{
  return std::any_of(wanted.begin(), wanted.end(), [&](const ExplicitId& one) {
    return std::all_of(wanted.begin(), wanted.end(),
                       [&](const ExplicitId& name) { return name.step != one.step || contains(names, name); });
  });
}

// True if the name can be left out. A border that is swept from the end of an open profile has names of the last profile edge and
// of the profile's end. Only those of the end are used, because another edge may become the last.
bool isOutranked(const ExplicitId& name, const ExplicitIds& names)
{
  return !isOfEnd(name) && std::any_of(names.begin(), names.end(), [&](const ExplicitId& other) {
    return other.step == name.step && isOfEnd(other);
  });
}

// Returns the names of corners among those of the neighbours: of corners of the path, or of the profile. Where a sweep turns at a
// corner of its path, a vertex has one of each.
ExplicitIds cornersIn(const std::vector<ExplicitIds>& neighbours, bool ofPath)
{
  ExplicitIds corners;
  for (const ExplicitIds& names : neighbours)
    std::copy_if(names.begin(), names.end(), std::back_inserter(corners),
                 [=](const ExplicitId& name) { return isOfCorner(name) && bool(name.b & kProfileCorner) == ofPath; });
  return corners;
}

bool isOfBorder(const PersSubentRecord& record)
{
  return !record.own.empty() && record.around.size() == 1;
}

void sortUnique(std::vector<int>& numbers)
{
  std::sort(numbers.begin(), numbers.end());
  numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
}

}   // namespace

BodyNames::BodyNames(const BODY* body)
{
  for (const VxKelFace& face : VxKelBody(body).getFaces())
    add(face.entity(), SubentKind::face, true);
  const int firstEdge = static_cast<int>(m_parts.size());
  for (const VxKelEdge& edge : VxKelBody(body).getEdges())
    add(edge.entity(), SubentKind::edge, isFree(edge.entity()));
  const int firstVertex = static_cast<int>(m_parts.size());
  for (const VxKelVertex& vertex : VxKelBody(body).getVertices())
    add(vertex.entity(), SubentKind::vertex, isFree(vertex.entity()));
  std::sort(m_carriers.begin(), m_carriers.end());

  for (int edge = firstEdge; edge < firstVertex; ++edge)
    linkEdge(edge);
  const int count = static_cast<int>(m_parts.size());
  for (int part = 0; part < count; ++part)
  {
    if (part >= firstVertex)
      sortUnique(m_parts[part].around);
    for (int neighbour : m_parts[part].around)
      m_parts[neighbour].neighbourOf.push_back(part);
  }
}

void BodyNames::add(ENTITY* entity, SubentKind kind, bool free)
{
  const int number = static_cast<int>(m_parts.size());
  m_parts.push_back({entity, kind, free, namesOf(entity), {}, {}, {}, {}});
  m_numbers[entity] = number;
  for (const ExplicitId& name : m_parts.back().names)
    m_carriers.emplace_back(name, number);
}

int BodyNames::numberOf(const ENTITY* entity) const
{
  const auto found = m_numbers.find(entity);
  return found == m_numbers.end() ? -1 : found->second;
}

void BodyNames::linkEdge(int number)
{
  Part& edge = m_parts[number];
  std::vector<COEDGE*> coedges;
  VxModeler::Query::getCoedges(edge.entity, coedges);
  for (const COEDGE* coedge : coedges)
    if (const int face = numberOf(VxKelCoedge(coedge).getFace().entity()); face >= 0)
    {
      edge.around.push_back(face);
      m_parts[face].contextVia.push_back(number);
    }

  if (edge.around.size() == 2 && edge.around[0] != edge.around[1])
    edge.free |= areOfOneFace(m_parts[edge.around[0]].names, m_parts[edge.around[1]].names);

  std::copy_if(edge.names.begin(), edge.names.end(), std::back_inserter(edge.corners), isOfCorner);
  VERTEX* ends[2] = {};
  VxModeler::Query::getEdgeVertices(static_cast<EDGE*>(edge.entity), ends[0], ends[1]);
  for (int end : {0, 1})
  {
    const int vertex = numberOf(ends[end]);
    if (vertex < 0)
      continue;
    edge.contextVia.push_back(vertex);
    Part& part = m_parts[vertex];
    part.around.insert(part.around.end(), edge.around.begin(), edge.around.end());
    part.corners.insert(part.corners.end(), edge.corners.begin(), edge.corners.end());
    if (edge.free)
      part.around.push_back(number);
    if (const int farEnd = numberOf(ends[1 - end]); farEnd >= 0)
      part.contextVia.push_back(farEnd);
  }
}

// True if the described entity or a face around it has the name. Those of corners do not count, because faces further out have them
// too.
bool BodyNames::isOwnOf(const PersSubentRecord& record, const ExplicitId& name)
{
  return !isOfCorner(name) && (contains(record.own, name) ||
                               std::any_of(record.around.begin(), record.around.end(),
                                           [&name](const ExplicitIds& names) { return contains(names, name); }));
}

std::vector<int> BodyNames::carriersOf(const ExplicitId& name) const
{
  std::vector<int> carriers;
  for (auto at = std::lower_bound(m_carriers.begin(), m_carriers.end(), std::make_pair(name, -1));
       at != m_carriers.end() && at->first == name; ++at)
    carriers.push_back(at->second);
  return carriers;
}

std::vector<int> BodyNames::contextOf(int number) const
{
  const Part& part = m_parts[number];
  std::vector<int> context;
  for (int next : part.contextVia)
  {
    for (int other : m_parts[next].around)
      if (other != number && !contains(part.around, other))
        context.push_back(other);
    if (part.kind == SubentKind::face && m_parts[next].free)
      context.push_back(next);
  }
  sortUnique(context);
  return context;
}

// --- describing ---

bool BodyNames::describe(const ENTITY* entity, PersSubentRecord& record) const
{
  const int number = numberOf(entity);
  if (number < 0)
    return false;
  const Part& part = m_parts[number];
  record = PersSubentRecord();
  record.kind = part.kind;
  const ExplicitIds corners = cornersOf(part);
  const auto namesOf = [&](const Part& other) {
    ExplicitIds names;
    std::copy_if(other.names.begin(), other.names.end(), std::back_inserter(names), [&](const ExplicitId& name) {
      return isOfCorner(name) ? contains(corners, name) : !isOutranked(name, other.names);
    });
    return names;
  };
  if (part.free)
    record.own = namesOf(part);
  // An edge between two pieces of one face has only a name by order. Another step may divide the face after a rebuild, so the
  // pieces on both sides are recorded as well.
  if (record.own.empty() || (part.kind == SubentKind::edge && part.around.size() == 2 && areByOrder(record.own)))
    for (int neighbour : part.around)
      if (!m_parts[neighbour].names.empty())
        record.around.push_back(namesOf(m_parts[neighbour]));
  std::vector<int> candidates = candidatesFor(record);
  // A cut may run through several faces and leave borders with the same name in all of them. So the face is recorded as well.
  if (candidates.size() > 1 && part.kind == SubentKind::edge && part.around.size() == 1 && record.around.empty())
  {
    record.around.push_back(namesOf(m_parts[part.around[0]]));
    candidates = candidatesFor(record);
  }
  record.count = static_cast<uint32_t>(candidates.size());
  if (record.count > 1)
  {
    // The context gets one name of each entity further out. Prefer a name that this entity or a neighbour has as well, because it
    // shows that the other entity continues this one.
    for (const int other : contextOf(number))
      if (const ExplicitIds& names = m_parts[other].names; !names.empty())
      {
        const auto shared =
          std::find_if(names.begin(), names.end(), [&](const ExplicitId& name) { return isOwnOf(record, name); });
        record.context.push_back(shared != names.end() ? *shared : names.front());
      }
    const std::vector<int> tied = closest(candidates, record);
    record.ties = static_cast<uint32_t>(tied.size());
    record.rank = static_cast<uint32_t>(std::find(tied.begin(), tied.end(), number) - tied.begin());
    if (record.ties > 1 && record.kind == SubentKind::edge)
    {
      const std::vector<std::vector<int>> runs = runsOf(tied);
      const auto own = std::find_if(runs.begin(), runs.end(), [=](const auto& run) { return contains(run, number); });
      record.runs = static_cast<uint32_t>(runs.size());
      record.rankOfRun = static_cast<uint32_t>(own - runs.begin());
    }
  }
  return record.count > 0;
}

// --- finding ---

std::vector<ENTITY*> BodyNames::find(const PersSubentRecord& record, bool isKnownToBeMirrored) const
{
  const std::vector<int> all = candidatesFor(record);
  std::vector<int> found = withoutClearOthers(all, record, isKnownToBeMirrored);
  if (record.count > 1)   // an entity that was the only one is found in all of its pieces, wherever they lie
  {
    found = closest(found, record);
    if (found.size() > 1)
      keepNear(found, record.furtherContext);
  }
  if (found.size() > 1)
    removeLikelyOthers(found, record);
  if (found.size() > 1 && record.ties > 1)
    keepRanked(found, closest(all, record), record);
  std::vector<ENTITY*> entities;
  for (int part : found)
    entities.push_back(m_parts[part].entity);
  return entities;
}

// Returns the parts with the identity in the record: those that share a name with it or, if there is none, those that lie between
// all of its neighbours.
std::vector<int> BodyNames::candidatesFor(const PersSubentRecord& record, Names wanted) const
{
  std::vector<int> candidates = namesakesOf(record, wanted);
  // This also finds an edge between two pieces of one face if its name by order has changed. For a border, the single face beside
  // it is not enough.
  if (candidates.empty() && !isOfBorder(record))
    candidates = partsBetween(record.around, record.kind, wanted);
  if (candidates.empty() && record.kind == SubentKind::vertex)
  {
    // Try without neighbours that are gone, and without those that only have names by order, which may belong to other faces now.
    std::vector<ExplicitIds> faces = record.around;
    const auto isGone = [this](const ExplicitIds& names) {
      return areByOrder(names) || std::all_of(names.begin(), names.end(),
                                              [this](const ExplicitId& name) { return carriersOf(name).empty(); });
    };
    faces.erase(std::remove_if(faces.begin(), faces.end(), isGone), faces.end());
    // Pieces of one face have equal names and may have been joined since, so they count as one neighbour.
    std::sort(faces.begin(), faces.end());
    faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
    if (faces.size() > 2)
      candidates = partsBetween(faces, record.kind, wanted);
  }
  if (candidates.empty())
    candidates = edgesOfSameCorner(record);
  sortUnique(candidates);
  return candidates;
}

std::vector<int> BodyNames::namesakesOf(const PersSubentRecord& record, Names wanted) const
{
  std::vector<int> parts;
  for (const ExplicitId& name : record.own)
    for (int carrier : carriersOf(name))
      if (m_parts[carrier].kind == record.kind && liesBetween(m_parts[carrier], record.around))
        parts.push_back(carrier);
  // Prefer parts with all the names that one step gave to the entity.
  const auto end = std::stable_partition(parts.begin(), parts.end(),
                                         [&](int part) { return hasAllOfAStep(m_parts[part].names, record.own); });
  if (end != parts.begin() && wanted == Names::allOfAStep)
    parts.erase(end, parts.end());
  return parts;
}

std::vector<int> BodyNames::partsBetween(const std::vector<ExplicitIds>& neighbours, SubentKind kind,
                                         Names wanted) const
{
  const ExplicitIds ofProfile = cornersIn(neighbours, false), ofPath = cornersIn(neighbours, true);
  const auto liesAtCorner = [&](const Part& part) {
    if (ofProfile.empty() && ofPath.empty())
      return true;
    const ExplicitIds corners = cornersOf(part);
    return (ofProfile.empty() || shareName(corners, ofProfile)) && (ofPath.empty() || shareName(corners, ofPath));
  };
  // For an edge between two pieces of one face, a neighbour must have all names of that face. A single name may be shared by
  // others.
  const bool isWithin = kind == SubentKind::edge && neighbours.size() == 2 && neighbours[0] == neighbours[1];
  const auto isOfThatFace = [&](int face) { return hasAllOfAStep(m_parts[face].names, neighbours[0]); };
  std::vector<int> parts;
  for (int part : fewestBeside(neighbours))
    if (const std::vector<int>& around = m_parts[part].around;
        m_parts[part].kind == kind && liesBetween(m_parts[part], neighbours) && liesAtCorner(m_parts[part]) &&
        (!isWithin || std::all_of(around.begin(), around.end(), isOfThatFace)))
      parts.push_back(part);
  if (wanted == Names::some)
    return parts;
  keepThoseWithMost(parts, neighbours);
  // Prefer parts with exactly these neighbours: a vertex where more faces meet is probably another one.
  const auto others = std::stable_partition(parts.begin(), parts.end(),
                                            [&](int part) { return m_parts[part].around.size() == neighbours.size(); });
  if (others != parts.begin())
    parts.erase(others, parts.end());
  return parts;
}

// Returns the parts beside one of the neighbours: the neighbour that has the fewest, so that the fewest candidates need to be
// checked.
std::vector<int> BodyNames::fewestBeside(const std::vector<ExplicitIds>& neighbours) const
{
  std::vector<int> fewest;
  bool first = true;
  for (const ExplicitIds& neighbour : neighbours)
  {
    std::vector<int> beside;
    for (const ExplicitId& name : neighbour)
      for (int carrier : carriersOf(name))
        beside.insert(beside.end(), m_parts[carrier].neighbourOf.begin(), m_parts[carrier].neighbourOf.end());
    if (first || beside.size() < fewest.size())
      fewest = std::move(beside);
    first = false;
  }
  return fewest;
}

// Returns the profile corners from which the part was swept: those that two different faces around it have in common. If the part
// has names of corners itself, only these count.
ExplicitIds BodyNames::cornersOf(const Part& part) const
{
  const std::vector<int>& faces = part.around;
  const auto isOthers = [&part](const ExplicitId& name) {
    return !part.corners.empty() && !(name.b & kProfileCorner) && !contains(part.corners, name);
  };
  ExplicitIds corners;
  for (size_t i = 0; i < faces.size(); ++i)
    for (const ExplicitId& name : m_parts[faces[i]].names)
      if (isOfCorner(name) && !contains(corners, name) && !isOthers(name) &&
          std::any_of(faces.begin() + i + 1, faces.end(),
                      [&](int other) { return other != faces[i] && contains(m_parts[other].names, name); }))
        corners.push_back(name);
  return corners;
}

// Finds an edge that was a free border at the end of an open profile and now lies between two sides, because the profile was
// continued there; or the reverse.
std::vector<int> BodyNames::edgesOfSameCorner(const PersSubentRecord& record) const
{
  std::vector<int> edges;
  if (record.kind != SubentKind::edge)
    return edges;
  for (const ExplicitId& corner : cornersIn(record.around, false))
    for (const int border : carriersOf(endForCorner(corner)))
      edges.push_back(border);
  for (const ExplicitId& end : record.own)
    if (isOfEnd(end))
      for (const int face : carriersOf(cornerForEnd(end)))
        for (const int edge : m_parts[face].contextVia)
          if (contains(cornersOf(m_parts[edge]), cornerForEnd(end)))
            edges.push_back(edge);
  return edges;
}

// Keeps the candidates whose neighbours have the most of the recorded names. Only names count that a step gave to a neighbour
// together with other names.
void BodyNames::keepThoseWithMost(std::vector<int>& candidates, const std::vector<ExplicitIds>& neighbours) const
{
  ExplicitIds together;
  for (const ExplicitIds& names : neighbours)
    for (const ExplicitId& name : names)
      if (std::count_if(names.begin(), names.end(), [&](const ExplicitId& one) { return one.step == name.step; }) > 1)
        together.push_back(name);
  if (together.empty() || candidates.size() < 2)
    return;
  std::vector<std::pair<size_t, int>> met;
  for (int candidate : candidates)
  {
    const std::vector<int>& around = m_parts[candidate].around;
    const size_t count = std::count_if(together.begin(), together.end(), [&](const ExplicitId& name) {
      return std::any_of(around.begin(), around.end(), [&](int part) { return contains(m_parts[part].names, name); });
    });
    met.emplace_back(count, candidate);
  }
  const size_t most = std::max_element(met.begin(), met.end())->first;
  candidates.clear();
  for (const auto& [count, candidate] : met)
    if (count == most)
      candidates.push_back(candidate);
}

// True if each of the neighbours can be matched with a different entity around the part that shares a name with it.
bool BodyNames::liesBetween(const Part& part, const std::vector<ExplicitIds>& neighbours) const
{
  std::vector<int> holder(part.around.size(), -1);
  std::vector<char> tried;
  const std::function<bool(int)> place = [&](int neighbour) {
    for (size_t i = 0; i < part.around.size(); ++i)
      if (!tried[i] && areOfOneOrigin(m_parts[part.around[i]].names, neighbours[neighbour]))
      {
        tried[i] = true;
        if (holder[i] < 0 || place(holder[i]))
        {
          holder[i] = neighbour;
          return true;
        }
      }
    return false;
  };
  for (size_t neighbour = 0; neighbour < neighbours.size(); ++neighbour)
  {
    tried.assign(part.around.size(), false);
    if (!place(static_cast<int>(neighbour)))
      return false;
  }
  return true;
}

// Returns the candidates whose context has the most names of the recorded one. A name may also have moved to the candidate or to
// its neighbours, if they were joined with what lay beyond them.
std::vector<int> BodyNames::closest(const std::vector<int>& candidates, const PersSubentRecord& record) const
{
  const auto isOwn = [&record](const ExplicitId& name) { return isOwnOf(record, name); };
  std::vector<int> best;
  size_t most = 0;
  for (int candidate : candidates)
  {
    std::vector<int> own = m_parts[candidate].around;
    own.push_back(candidate);
    const std::vector<int> around = contextOf(candidate);
    const size_t met = std::count_if(record.context.begin(), record.context.end(), [&](const ExplicitId& name) {
      const auto bears = [&](int part) { return contains(m_parts[part].names, name); };
      if (isOwn(name))
        return std::any_of(around.begin(), around.end(), bears);
      return std::any_of(own.begin(), own.end(), bears) || std::any_of(around.begin(), around.end(), [&](int part) {
               const ExplicitIds& names = m_parts[part].names;
               return bears(part) && std::none_of(names.begin(), names.end(), isOwn);
             });
    });
    if (met > most || best.empty())
    {
      best.clear();
      most = met;
    }
    if (met == most)
      best.push_back(candidate);
  }
  return best;
}

}   // namespace PersSubentNaming
