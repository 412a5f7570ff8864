// Everything that a body consists of is referred to by its name, and then the body is edited and its profile drawn anew.
// What has stayed in its place must be found there. What has not may be anywhere or nowhere, but never where something else
// was and is still.
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbUndo.h"
#include "drawnBody.h"
#include "edits.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/nodes/dbShPrimitive.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "throughFile.h"
#include "vxText.h"

#include <cmath>
#include <filesystem>
#include <set>
#include <unistd.h>

namespace Topo = VxModeler::Topo;
using Manager = VxDbAssocPersSubentManager;

namespace {

// For edges and corners, unless a caller allows a wider gap.
constexpr double kSamePlace = 2e-6;
constexpr double kNear = 1e-4;   // the middles of faces, and whatever was made again, are less exact

// Where something lies, by which it is known again when it has not moved.
struct Where
{
  // Compared first, so a face and an edge with the same middle are not taken for each other.
  int type = 0;
  VxGePoint3d middle;
  // Tells apart what shares a middle: for a face the distances to the middles of its edges added
  // up, for an edge those to its two ends, for a corner 0.
  double extent = 0;
  size_t edges = 0;          // at a corner,
  bool isAtBorder = false;   // perhaps of a surface

  // Compares only kind, middle and extent. Faces are compared with kNear whatever gap is asked
  // for.
  bool isAt(const Where& o, double gap = kSamePlace) const
  {
    const double near = type == VxDb::kFaceSubentType ? kNear : gap;
    return type == o.type && middle.distanceTo(o.middle) < near && std::abs(extent - o.extent) < near;
  }
};
using Wheres = std::vector<Where>;

// The strict comparison: a corner must also have as many edges as before and still be at a border
// or not. A corner of three edges that now has four is not contained, though isAmong still finds
// it.
bool contains(const Wheres& all, const Where& one, double gap = kSamePlace)
{
  return std::any_of(all.begin(), all.end(), [&](const Where& other) {
    return other.isAt(one, gap) && other.edges == one.edges && other.isAtBorder == one.isAtBorder;
  });
}

// The loose comparison, by place alone.
bool isAmong(const Wheres& all, const Where& one)
{
  return std::any_of(all.begin(), all.end(), [&](const Where& other) { return other.isAt(one); });
}

Wheres among(const Wheres& some, const Wheres& all)
{
  Wheres common;
  std::copy_if(some.begin(), some.end(), std::back_inserter(common),
               [&](const Where& one) { return isAmong(all, one); });
  return common;
}

// The order does not matter, as each one is looked for in the whole of the other list. Two empty
// lists are the same.
bool areSame(const Wheres& some, const Wheres& others, double gap = kSamePlace)
{
  return some.size() == others.size() &&
         std::all_of(some.begin(), some.end(), [&](const Where& one) { return contains(others, one, gap); });
}

std::string textOf(const Wheres& all)
{
  std::string text;
  for (const Where& one : all)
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

Where whereIs(const Topo::VxKelFace& face)
{
  Where where;
  where.type = VxDb::kFaceSubentType;
  // The centroid is only computed to a tolerance, which is why faces are compared less strictly.
  VxModeler::Analyze::centroid(face.entity(), where.middle, 1e-6);
  for (const Topo::VxKelLoop& loop : face.getLoops())
    for (const Topo::VxKelEdge& edge : loop.getEdges())
      where.extent += edge.getMidPoint().distanceTo(where.middle);
  return where;
}

Where whereIs(const Topo::VxKelEdge& edge)
{
  const VxGePoint3d middle = edge.getMidPoint();
  // A straight edge gets its length as extent, and a bent one between the same ends gets more.
  return {VxDb::kEdgeSubentType, middle,
          edge.getStartPoint().distanceTo(middle) + edge.getEndPoint().distanceTo(middle), 0};
}

Where whereIs(const Topo::VxKelVertex& vertex)
{
  const std::vector<Topo::VxKelEdge> edges = vertex.getEdges();
  // An edge with fewer than two faces is where a sheet ends.
  const auto isBorder = [](const Topo::VxKelEdge& edge) { return edge.getFaces().size() < 2; };
  return {VxDb::kVertexSubentType, vertex.getPoint(), 0, edges.size(),
          std::any_of(edges.begin(), edges.end(), isBorder)};
}

// Where a round edge happens to begin again on its way is no corner: that depends on how its faces came to be.
bool isOnTheWay(const VERTEX* vertex)
{
  // One set of faces for each edge that meets here, so that neither their order nor a repeated
  // face matters.
  std::vector<std::set<const ENTITY*>> faces;
  for (const Topo::VxKelEdge& edge : Topo::VxKelVertex(vertex).getEdges())
  {
    std::set<const ENTITY*>& ofEdge = faces.emplace_back();
    for (const Topo::VxKelFace& face : edge.getFaces())
      ofEdge.insert(face.entity());
  }
  // Two edges between the very same faces are one edge that was divided. With three edges, or with
  // other faces on one side, it is a real corner.
  return faces.size() == 2 && faces[0] == faces[1];
}

// Pieces of a divided edge are left out too, as their middles depend on where the division happens
// to be.
bool isWhole(const Topo::VxKelEdge& edge)
{
  VERTEX *start = nullptr, *end = nullptr;
  VxModeler::Query::getEdgeVertices(edge.entity(), start, end);
  return !isOnTheWay(start) && !isOnTheWay(end);
}

// The body of an entity for as long as this lives.
class Held
{
public:
  // Locks the body and notes each part with its place. Without a body there are no parts, and the
  // destructor has nothing to unlock.
  explicit Held(const VxDbObjectId& id) : m_entity(id)
  {
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(m_entity.object()))
      m_body = const_cast<BODY*>(solid->getLockedKELBody());
    else if (VxDbSurface* const surface = VxDbSurface::cast(m_entity.object()))
      m_body = const_cast<BODY*>(surface->getLockedKELBody());
    if (!m_body)
      return;
    // One function for all three kinds; the overloads of whereIs decide how each is measured.
    const auto add = [this](const auto& views) {
      for (const auto& view : views)
        m_parts.emplace_back(view.entity(), whereIs(view));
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
  // Unlocks in the same way as it was locked, and only if there was a body. The entity is still
  // open here, since members are destroyed after this has run.
  ~Held()
  {
    if (VxDb3dSolid* const solid = m_body ? VxDb3dSolid::cast(m_entity.object()) : nullptr)
      solid->unlockKELBody();
    else if (VxDbSurface* const surface = m_body ? VxDbSurface::cast(m_entity.object()) : nullptr)
      surface->unlockKELBody();
  }
  // A copy would unlock the same body a second time.
  Held(const Held&) = delete;
  Held& operator=(const Held&) = delete;

  // The entities are those of the locked body, so they must not be used after this object has
  // gone.
  const std::vector<std::pair<ENTITY*, Where>>& parts() const { return m_parts; }
  Wheres all() const
  {
    Wheres all;
    for (const auto& [entity, where] : m_parts)
      all.push_back(where);
    return all;
  }
  // Gives a part a lasting name, kept by the manager of the drawing. The caller takes 0 for no
  // name.
  UInt32 refer(ENTITY* part)
  {
    return manager(VxDb::kForWrite)->createNewPersSubent(m_body, part, m_entity.object(), false);
  }
  // Places of all parts that now bear the name, in the order of the parts. What was left out as
  // merely on the way is not reported, and a name that leads nowhere gives an empty list.
  Wheres find(UInt32 id)
  {
    VxArray<ENTITY*> found;
    Wheres wheres;
    if (m_body)
      manager(VxDb::kForRead)->getEntitiesFromPersSubentId(id, m_body, m_entity.object(), found);
    for (const auto& [entity, where] : m_parts)
      if (found.contains(entity))
        wheres.push_back(where);
    return wheres;
  }

private:
  // The pointer lives only to the end of the statement that asks for it, so reading and writing do
  // not hold the manager open at once.
  VxDbObjectPointer<Manager> manager(VxDb::OpenMode mode)
  {
    return VxDbObjectPointer<Manager>(Manager::getInstanceFromDatabase(m_entity->database(), true), mode);
  }

  VxDbObjectPointer<VxDbEntity> m_entity;
  BODY* m_body = nullptr;
  std::vector<std::pair<ENTITY*, Where>> m_parts;
};

// Names everything once and then checks after every change where the names lead. Each check is
// against the state that the last one left behind, so follow must be called after each lasting
// change, before the next one. The body is locked only while a method runs.
class References
{
public:
  References(Stage& on, const VxDbObjectId& id) : m_on(on), m_id(id) { referToAll(); }

  void referToAll()
  {
    Held held(m_id);
    m_there = held.all();
    for (const auto& [entity, where] : held.parts())
      if (const UInt32 id = held.refer(entity))
      {
        // At first a part is both where it is now and where it was last seen.
        m_all.push_back({id, {where}, {where}});
        // A new name must lead back to its own part before anything has changed.
        if (const Wheres found = held.find(id); !areSame(found, {where}))
          m_on.complain("at once " + textOf({where}) + " is " + textOf(found));
      }
  }

  // After the body has changed.
  void follow(const char* what)
  {
    Held held(m_id);
    // The state after the change, while m_there is still the one before it until the end of this
    // method.
    const Wheres now = held.all();
    for (Reference& one : m_all)
    {
      const Wheres found = held.find(one.id);
      // True only if every place the name had is still occupied by the same kind of thing, with
      // the same edges at a corner. A name that led nowhere has not stayed.
      const bool isThere = !one.at.empty() && std::all_of(one.at.begin(), one.at.end(),
                                                          [&](const Where& where) { return contains(now, where); });
      // Where something of the same origin has come out beside it, that is a part of it.
      const Wheres known = isThere ? among(found, m_there) : Wheres();
      // New places do not count here. If a face at A is now found at A and at a new B, only A is
      // left to compare, and that is right.
      if (isThere && !areSame(known, one.at))
        m_on.complain(std::string(what) + ": " + textOf(one.at) + " has stayed, but is " + textOf(found));
      for (const Where& where : found)
        if (!isThere && !isAmong(one.lastSeen, where) && isAmong(m_there, where))
          m_on.complain(std::string(what) + ": " + textOf(one.at) + " has become " + textOf({where}));
      // An empty result is remembered too, but lastSeen keeps the latest place that was found, so
      // that a part which vanished may come back there later.
      one.at = found;
      if (!found.empty())
        one.lastSeen = found;
    }
    // Only now, as every reference above was compared with the earlier state.
    m_there = now;
  }

  // In a state in which they were before, perhaps in another drawing.
  void compare(const char* what, const std::vector<Wheres>& wanted, const VxDbObjectId& id) const
  {
    Held held(id);
    // The wanted places go by the position of the reference, so they must come from places() of
    // this same object.
    for (size_t i = 0; i < wanted.size(); ++i)
      if (const Wheres found = held.find(m_all[i].id); !areSame(found, wanted[i], kNear))
        m_on.complain(std::string(what) + ": " + textOf(wanted[i]) + " is " + textOf(found));
  }
  std::vector<Wheres> places() const
  {
    std::vector<Wheres> places;
    for (const Reference& one : m_all)
      places.push_back(one.at);
    return places;
  }

private:
  struct Reference
  {
    UInt32 id;
    Wheres at, lastSeen;
  };

  Stage& m_on;
  VxDbObjectId m_id;
  Wheres m_there;
  std::vector<Reference> m_all;
};

struct Corner
{
  // The angle around the origin, the distance from it, and the bend of the line from here to the
  // next corner.
  double turn, reach, bulge;
};
using Outline = std::vector<Corner>;

Lines linesOf(const Outline& outline)
{
  Lines lines;
  for (const Corner& corner : outline)
  {
    lines.profile.append(VxGePoint3d(corner.reach * std::cos(corner.turn), corner.reach * std::sin(corner.turn), 0));
    lines.bulges.push_back(corner.bulge);
  }
  return lines;
}

Outline outlineOf(Stage& on, bool isClosed, bool mayBend)
{
  Outline outline;
  // A closed line of straight sides needs three corners; bent, or open, two will do. So there are
  // 3 to 7 or 2 to 6.
  const int corners = (isClosed && !mayBend ? 3 : 2) + on.pick(5);
  for (int i = 0; i < corners; ++i)
    outline.push_back({(isClosed ? 2 : 1) * M_PI * i / corners + 0.3 + 0.05 * on.pick(3), 3 + 0.5 * on.pick(3),
                       mayBend && ((isClosed && corners == 2) || on.pick(4) == 3) ? 0.3 + 0.1 * i : 0});
  return outline;
}

void editSolid(Stage& on, const VxDbObjectId& id)
{
  const int kind = on.pick(5);
  constexpr const char* names[] = {"drill", "notch", "unite", "round", "bevel"};
  on.say("%s", names[kind]);
  const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  VxDb3dSolid tool;
  const double turn = 0.5 * on.pick(13), reach = 0.4 * on.pick(10);
  switch (kind)
  {
  case 0: tool.createFrustum(20, 0.5, 0.5, 0.5); break;
  case 3: {
    const Parts edges = on.edges(*solid.object(), 1);
    on.attempt({}, [&] { return solid->filletEdges(edges, listOf({0.2}), VxArray<double>(), VxArray<double>()); });
    return;
  }
  case 4: {
    // The two distances differ, so it matters from which face beside the edge the first is
    // measured.
    const Parts edge = on.edges(*solid.object(), 1), base = on.faceBeside(*solid.object(), edge.first());
    on.attempt({}, [&] { return solid->chamferEdges(edge, base.first(), 0.2, 0.3); });
    return;
  }
  // Both notch and unite use the box; the kind decides at the end whether it is added or taken
  // away.
  default: tool.createBox(0.7, 0.8, 0.9 + 2 * on.pick(5));
  }
  tool.transformBy(VxGeMatrix3d::translation({reach * std::cos(turn), reach * std::sin(turn), double(on.pick(9))}));
  on.attempt({}, [&] { return solid->booleanOper(kind == 2 ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool); });
}

// Actions make it again after each change of its lines.
void editSurface(Stage& on, const VxDbObjectId& id)
{
  if (on.pick(2) == 0)
  {
    const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
    on.say("round");
    // There may be no edge between two faces, and then the surface stays as it is.
    if (const Parts edges = on.innerEdges(*surface.object(), 1); !edges.first().isNull())
      surface->filletEdges(edges, 0.2, true);
    return;
  }
  const double turn = 0.5 * on.pick(7), height = 2 + on.pick(4);
  on.say("hole");
  const VxGeVector3d out(std::cos(turn), std::sin(turn), 0);
  // The circle stands 20 away from the axis, facing it, and is projected back against that
  // direction to cut the hole.
  const VxDbObjectId circle = on.post(std::make_unique<VxDbCircle>(VxGePoint3d(0, 0, height) + out * 20, out, 0.5));
  VxArray<VxDbSurfaceTrimInfo> trims;
  trims.append(VxDbSurfaceTrimInfo());
  trims.last().setTrimInfo(VxDbCompoundObjectId(circle), -out, VxDbSurfaceTrimInfo::kKeepNormalSide);
  VxArray<VxDbObjectId> actions;
  VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(id, trims, false, actions, true);
}

}   // namespace

// Draws a body, edits it, names all of its parts, and then changes its lines or its history up to
// three times. After each change the names are followed, and sometimes tried again after undoing
// or in a saved drawing.
void refer(Stage& on)
{
  const DrawnBody::Kind kind = DrawnBody::Kind(on.pick(DrawnBody::kinds));
  const bool isSolid = on.pick(2) == 0;
  Outline outline =
    outlineOf(on, isSolid, kind != DrawnBody::swept);   // where a path turns, the kernel divides round edges
  on.say("%s %s of %d corners", DrawnBody::nameOf(kind), isSolid ? "solid" : "surface", int(outline.size()));
  const VxGePoint3dArray path = pointsOf({{0, 0, 0}, {0, 0, 7}, {0, 2, 12}});
  // Reads the outline at each call, so every redrawing gets its latest corners.
  const auto drawn = [&] {
    Lines lines = linesOf(outline);
    lines.path = path;
    return lines;
  };
  DrawnBody body(on, kind, isSolid, drawn());
  for (int left = on.pick(isSolid ? 6 : 3); left > 0 && !on.status(); --left)
    command(on, [&] { isSolid ? editSolid(on, body.id()) : editSurface(on, body.id()); });
  if (on.status())
    return;

  // Made only after the edits, so that what they produced has names as well.
  References references(on, body.id());
  for (int left = 1 + on.pick(3); left > 0 && on.complaint().empty(); --left)
  {
    // Needed after the change, to compare with once it has been taken back.
    const std::vector<Wheres> before = references.places();
    const int count = int(outline.size()), at = on.pick(count);
    int change = on.pick(7);
    // A solid must keep three corners and an open line two, so a corner is added instead.
    if (change == 0 && count <= (isSolid ? 3 : 2))
      change = 1;
    switch (change)
    {
    case 0:
      on.say("without corner %d", at);
      outline.erase(outline.begin() + at);
      break;
    case 1: {
      on.say("corner before %d", at);
      const Corner& next = outline[size_t(at)];
      // Before the first corner of a closed line comes its last one, a full turn earlier. An open
      // line has none, so 0.6 before is assumed. Between 0.3 and 1.3 the new corner is at 0.7.
      const double last = at        ? outline[size_t(at - 1)].turn
                          : isSolid ? outline.back().turn - 2 * M_PI
                                    : next.turn - 0.6;
      outline.insert(outline.begin() + at, {last + (next.turn - last) * 0.4, 4.5, 0});
      break;
    }
    case 2:
      on.say("corner %d moved", at);
      outline[size_t(at)].reach += 0.4;
      break;
    case 3:
      on.say("from corner %d", at);
      // Only a closed line stays the same when it begins elsewhere. An open one is redrawn
      // unchanged.
      if (isSolid)
        std::rotate(outline.begin(), outline.begin() + at, outline.end());
      break;
    case 4: {
      on.say("backwards");
      std::reverse(outline.begin(), outline.end());
      // A bend belongs to the corner where its segment begins, so it changes both sign and corner.
      // Bends a, b, c become -b, -a, -c on the reversed corners. The copy is needed because the
      // last corner takes the value that the first has already overwritten.
      std::vector<double> bulges;
      for (const Corner& corner : outline)
        bulges.push_back(-corner.bulge);
      for (size_t i = 0; i < outline.size(); ++i)
        outline[i].bulge = bulges[(i + 1) % outline.size()];
      break;
    }
    case 6:
      if (!isSolid)
        continue;
      // What a size has made vanish comes back with it.
      {
        const Edit edit = anyStep(on, body.id().handle());
        on.say("and back");
        for (const Change& each : {edit.make, edit.back})
          command(on.drawing(), each);
      }
      // The body should be as it was at the last check, so the names are only compared and not
      // followed.
      references.compare("there and back", before, body.id());
      continue;
    default: {
      const VxArray<VxDbObjectId> steps = isSolid ? stepsOf(body.id()) : VxArray<VxDbObjectId>();
      if (steps.length() < 2)
        continue;
      // The first step is never chosen, so at least two are needed.
      const int chosen = 1 + on.pick(steps.length() - 1);
      on.say("step %d moved", chosen);
      command(on, [&] {
        const VxDbObjectPointer<VxDb3dSolid> solid(body.id(), VxDb::kForWrite);
        // A step that is no primitive is not moved. One that is has been closed again before the
        // history is evaluated below.
        if (const VxDbObjectPointer<VxDbShPrimitive> step(steps[chosen], VxDb::kForWrite); step)
          step->transformBy(VxGeMatrix3d::translation({0.3, 0.2, 0.1}));
        solid->imp()->reevaluateHistory(true, nullptr);
      });
    }
    }
    // Moving a step does not touch the outline, so there is nothing to draw anew.
    if (change != 5)
      body.redraw(drawn());
    references.follow("drawn anew");
    if (!on.complaint().empty())
      return;
    const std::vector<Wheres> after = references.places();
    switch (on.pick(4))
    {
    case 1:
      on.say("undone and redone");
      vxdbUndo(&on.drawing());
      references.compare("undone", before, body.id());
      // Redone so that the body again matches what the references remember, which the next round
      // relies on.
      vxdbRedo(&on.drawing());
      references.compare("redone", after, body.id());
      break;
    case 2: {
      on.say("read");
      // The process number keeps runs at the same time from using one file.
      const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("references." + std::to_string(getpid()));
      VxDbDatabase read(false);
      if (throughFile(on.drawing(), vxFromUtf8(file.c_str()), on.pick(2), read))
        on.complain("not saved or not read");
      std::filesystem::remove(file);
      VxDbObjectId there;
      // An id holds only in its own drawing, while the handle is saved with the object and finds
      // it in the other one.
      read.getVxDbObjectId(there, false, body.id().handle());
      references.compare("read", after, there);
      break;
    }
    default:;
    }
  }
}
