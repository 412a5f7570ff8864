/*
 * Gives persistent names to the parts of a body and checks where these names lead after edits,
 * undo, redo and saving. Parts are recognised by type, position and size, because kernel pointers
 * are used only while the body is locked. LockedBody holds a body for one check and lists its
 * parts, and References keeps names and locations from check to check. The constructor takes the
 * first state; follow() then has to run after a change, since it judges the new state against the
 * one stored last, whereas compare() stores nothing. Differences are reported to the Stage as
 * complaints.
 */
#include "references.h"

#include "dbUndo.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "throughFile.h"
#include "vxText.h"

#include <cmath>
#include <filesystem>
#include <set>
#include <unistd.h>

namespace Topo = VxModeler::Topo;
using Manager = VxDbAssocPersSubentManager;

namespace {

constexpr double kSamePlace = 2e-6;
constexpr double kNear = 1e-4;   // tolerance for midpoints of faces and for rebuilt parts, which are less exact

// `gap` counts for edges and vertices; a face has its own, wider limits. Two edge midpoints 1e-5
// apart are different places by default, but one place if `gap` is kNear.
bool areAtOnePlace(const PartLocation& one, const PartLocation& other, double gap = kSamePlace)
{
  constexpr double sameExtent = 1e-2;   // of a face, whose edges may have another parametrisation
  const bool isFace = one.type == VxDb::kFaceSubentType;
  return one.type == other.type && one.middle.distanceTo(other.middle) < (isFace ? kNear : gap) &&
         std::abs(one.extent - other.extent) < (isFace ? sameExtent : gap);
}

// Stricter than isAmong(): a corner that stays put but now joins four edges instead of three no
// longer counts as the same part.
bool contains(const PartLocations& all, const PartLocation& one, double gap = kSamePlace)
{
  return std::any_of(all.begin(), all.end(), [&](const PartLocation& other) {
    return areAtOnePlace(other, one, gap) && other.edges == one.edges && other.isAtBorder == one.isAtBorder;
  });
}

bool isAmong(const PartLocations& all, const PartLocation& one)
{
  return std::any_of(all.begin(), all.end(), [&](const PartLocation& other) { return areAtOnePlace(other, one); });
}

PartLocations among(const PartLocations& some, const PartLocations& all)
{
  PartLocations common;
  std::copy_if(some.begin(), some.end(), std::back_inserter(common),
               [&](const PartLocation& one) { return isAmong(all, one); });
  return common;
}

// The order of the lists plays no part, and two empty lists are the same, so a name that led
// nowhere may go on leading nowhere.
bool areSame(const PartLocations& some, const PartLocations& others, double gap = kSamePlace)
{
  return some.size() == others.size() &&
         std::all_of(some.begin(), some.end(), [&](const PartLocation& one) { return contains(others, one, gap); });
}

std::string textOf(const PartLocations& all)
{
  std::string text;
  for (const PartLocation& one : all)
  {
    char place[100];
    std::snprintf(place, sizeof place, "%s%s at %.4g %.4g %.4g", text.empty() ? "" : " and ",
                  one.type == VxDb::kFaceSubentType   ? "face"
                  : one.type == VxDb::kEdgeSubentType ? "edge"
                                                      : "corner",
                  one.middle.x, one.middle.y, one.middle.z);
    text += place;
  }
  return text.empty() ? "nothing" : text;
}

PartLocation locationOf(const Topo::VxKelFace& face)
{
  PartLocation location;
  location.type = VxDb::kFaceSubentType;
  VxModeler::Analyze::centroid(face.entity(), location.middle, 1e-6);
  // Edges of holes count too. A face of 2 by 4 has its edge midpoints 1, 1, 2 and 2 from the
  // middle, which makes 6; a centred hole keeps the centroid but changes the sum.
  for (const Topo::VxKelLoop& loop : face.getLoops())
    for (const Topo::VxKelEdge& edge : loop.getEdges())
      location.extent += edge.getMidPoint().distanceTo(location.middle);
  return location;
}

PartLocation locationOf(const Topo::VxKelEdge& edge)
{
  // For a straight edge the extent is its length. It tells apart edges that share a midpoint.
  const VxGePoint3d middle = edge.getMidPoint();
  return {VxDb::kEdgeSubentType, middle,
          edge.getStartPoint().distanceTo(middle) + edge.getEndPoint().distanceTo(middle), 0};
}

PartLocation locationOf(const Topo::VxKelVertex& vertex)
{
  const std::vector<Topo::VxKelEdge> edges = vertex.getEdges();
  const auto isBorder = [](const Topo::VxKelEdge& edge) { return edge.getFaces().size() < 2; };
  return {VxDb::kVertexSubentType, vertex.getPoint(), 0, edges.size(),
          std::any_of(edges.begin(), edges.end(), isBorder)};
}

// True if the vertex only divides an edge between the same faces, such as the start of a closed edge. Where it lies
// depends on how the faces were made, so it is not followed.
bool isOnTheWay(const VERTEX* vertex)
{
  std::vector<std::set<const ENTITY*>> faces;
  for (const Topo::VxKelEdge& edge : Topo::VxKelVertex(vertex).getEdges())
  {
    std::set<const ENTITY*>& ofEdge = faces.emplace_back();
    for (const Topo::VxKelFace& face : edge.getFaces())
      ofEdge.insert(face.entity());
  }
  return faces.size() == 2 && faces[0] == faces[1];
}

bool isWhole(const Topo::VxKelEdge& edge)
{
  VERTEX *start = nullptr, *end = nullptr;
  VxModeler::Query::getEdgeVertices(edge.entity(), start, end);
  return !isOnTheWay(start) && !isOnTheWay(end);
}

// Keeps the body of an entity locked, and lists its faces, edges and vertices.
class LockedBody
{
public:
  explicit LockedBody(const VxDbObjectId& id) : m_entity(id)
  {
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(m_entity.object()))
      m_body = const_cast<BODY*>(solid->getLockedKELBody());
    else if (VxDbSurface* const surface = VxDbSurface::cast(m_entity.object()))
      m_body = const_cast<BODY*>(surface->getLockedKELBody());
    // Without a body the list stays empty, find() returns nothing and the destructor unlocks
    // nothing.
    if (!m_body)
      return;
    const auto add = [this](const auto& views) {
      for (const auto& view : views)
        m_parts.emplace_back(view.entity(), locationOf(view));
    };
    const Topo::VxKelBody view(m_body);
    std::vector<Topo::VxKelEdge> edges = view.getEdges();
    edges.erase(std::remove_if(edges.begin(), edges.end(), [](const auto& edge) { return !isWhole(edge); }),
                edges.end());
    std::vector<Topo::VxKelVertex> corners = view.getVertices();
    corners.erase(
      std::remove_if(corners.begin(), corners.end(), [](const auto& corner) { return isOnTheWay(corner.entity()); }),
      corners.end());
    add(view.getFaces());
    add(edges);
    add(corners);
  }
  ~LockedBody()
  {
    // Runs before m_entity is destroyed, so the entity is still held while its body is unlocked.
    if (VxDb3dSolid* const solid = m_body ? VxDb3dSolid::cast(m_entity.object()) : nullptr)
      solid->unlockKELBody();
    else if (VxDbSurface* const surface = m_body ? VxDbSurface::cast(m_entity.object()) : nullptr)
      surface->unlockKELBody();
  }
  // A copy would unlock the same body a second time.
  LockedBody(const LockedBody&) = delete;
  LockedBody& operator=(const LockedBody&) = delete;

  const std::vector<std::pair<ENTITY*, PartLocation>>& parts() const { return m_parts; }
  PartLocations all() const
  {
    PartLocations all;
    for (const auto& [entity, location] : m_parts)
      all.push_back(location);
    return all;
  }
  UInt32 refer(ENTITY* part)
  {
    return manager(VxDb::kForWrite)->createNewPersSubent(m_body, part, m_entity.object(), false);
  }
  PartLocations find(UInt32 id)
  {
    VxArray<ENTITY*> found;
    PartLocations locations;
    if (m_body)
      manager(VxDb::kForRead)->getEntitiesFromPersSubentId(id, m_body, m_entity.object(), found);
    for (const auto& [entity, location] : m_parts)
      if (found.contains(entity))
        locations.push_back(location);
    return locations;
  }

private:
  VxDbObjectPointer<Manager> manager(VxDb::OpenMode mode)
  {
    return VxDbObjectPointer<Manager>(Manager::getInstanceFromDatabase(m_entity->database(), true), mode);
  }

  VxDbObjectPointer<VxDbEntity> m_entity;
  BODY* m_body = nullptr;
  std::vector<std::pair<ENTITY*, PartLocation>> m_parts;
};

}   // namespace

References::References(Stage& on, const VxDbObjectId& id) : m_on(on), m_id(id)
{
  LockedBody locked(m_id);
  m_there = locked.all();
  // A part that gets the name 0 is not followed, so indices into m_all need not match those of the
  // parts.
  for (const auto& [entity, location] : locked.parts())
    if (const UInt32 name = locked.refer(entity))
    {
      m_all.push_back({name, {location}, {location}});
      if (const PartLocations found = locked.find(name); !areSame(found, {location}))
        m_on.complain("at once " + textOf({location}) + " is " + textOf(found));
    }
}

void References::follow(const char* what)
{
  LockedBody locked(m_id);
  const PartLocations now = locked.all();
  for (Reference& one : m_all)
  {
    const PartLocations found = locked.find(one.id);
    // The name is held to its place only if all its former parts are still there unchanged. A name
    // that led nowhere is not.
    const bool isThere =
      !one.at.empty() &&
      std::all_of(one.at.begin(), one.at.end(), [&](const PartLocation& location) { return contains(now, location); });
    // The name may also lead to new parts of the same origin. Compare only those that existed before.
    const PartLocations known = isThere ? among(found, m_there) : PartLocations();
    if (isThere && !areSame(known, one.at))
      m_on.complain(std::string(what) + ": " + textOf(one.at) + " has stayed, but is " + textOf(found));
    // If its own part has gone or changed, a name may lead to a new place or to the one where it
    // was last seen, but not to a place that another part held before. If edge A vanishes and its
    // name now finds B, which m_there lists, that is a complaint.
    for (const PartLocation& location : found)
      if (!isThere && !isAmong(one.lastSeen, location) && isAmong(m_there, location))
        m_on.complain(std::string(what) + ": " + textOf(one.at) + " has become " + textOf({location}));
    // lastSeen outlives a time without parts, so that a name may return to its old place later.
    one.at = found;
    if (!found.empty())
      one.lastSeen = found;
  }
  // Replaced after the loop, because each name is judged against the parts of the previous state.
  m_there = now;
}

void References::compare(const char* what, const std::vector<PartLocations>& wanted, const VxDbObjectId& id) const
{
  LockedBody locked(id);
  // Entry i belongs to m_all[i], so `wanted` has to come from places() of this same object.
  for (size_t i = 0; i < wanted.size(); ++i)
    if (const PartLocations found = locked.find(m_all[i].id); !areSame(found, wanted[i], kNear))
      m_on.complain(std::string(what) + ": " + textOf(wanted[i]) + " is " + textOf(found));
}

std::vector<PartLocations> References::places() const
{
  std::vector<PartLocations> places;
  for (const Reference& one : m_all)
    places.push_back(one.at);
  return places;
}

void References::takeBackOrSave(const std::vector<PartLocations>& before) const
{
  const std::vector<PartLocations> after = places();
  const int way = m_on.pick(4);
  switch (way)
  {
  case 1:
    m_on.say("undone and redone");
    // One undo has to take back the whole change, so the caller must have made it as a single
    // step.
    vxdbUndo(&m_on.drawing());
    compare("undone", before, m_id);
    vxdbRedo(&m_on.drawing());
    compare("redone", after, m_id);
    break;
  case 2:
  case 3: {
    constexpr int releases[] = {31, 29, 24};
    const int release = way == 3 ? releases[m_on.pick(int(std::size(releases)))] : VxDb::kCurrentDwgVersion;
    m_on.say("read from release %d", release);
    // The process number keeps runs at the same time from using one file.
    const std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("references." + std::to_string(getpid()));
    VxDbDatabase read(false);
    if (throughFile(m_on.drawing(), vxFromUtf8(file.c_str()), m_on.pick(2), read, release))
      m_on.complain("not saved or not read");
    std::filesystem::remove(file);
    VxDbObjectId there;
    // An object id belongs to one open drawing, while the handle is saved with the object.
    read.getVxDbObjectId(there, false, m_id.handle());
    compare("read", after, there);
    break;
  }
  default:;
  }
}
