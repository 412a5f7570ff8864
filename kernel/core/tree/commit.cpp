/*
 * Applies the outcome of an operation to a body so that pointers to surviving entities stay valid.
 * `commit` first plans against the old entities, which changes nothing, then saves the body for
 * rollback and lets `Assignment` rewrite the tree. That reads attributes and blend edges while the
 * old tree is intact, chooses the nodes that live on, retires the others and links up the new
 * tree. New bodies and pieces take the same path, starting from an empty body.
 */
#include "attribs.h"
#include "kelBase.h"
#include "plan.h"
#include "rollback.h"
#include "topology.h"

#include "../guarded.h"
#include "../runtime.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>

namespace kel {

namespace {

constexpr int kNone = Plan::kNone;

// Carries out a plan on the tree of a body. All nodes that live on are determined before the first one is changed.
class Assignment
{
public:
  // `m_old` copies only the lists of the tree. Its pointers lead to the nodes of the body itself,
  // so changing a node through `m_old` changes the real one.
  Assignment(Body& body, const Outcome& outcome, const Plan& plan, const OldEntities& before)
    : m_body(body), m_outcome(outcome), m_plan(plan), m_before(before), m_old(body)
  {}

  void run()
  {
    // Attributes are collected before any node is written, because a surviving node may be the
    // parent of several parts and its set is about to be replaced.
    const auto faceAttribs = attribsFor(m_plan.faces, m_before.faces);
    const auto edgeAttribs = attribsFor(m_plan.edges, m_before.edges);
    const auto vertexAttribs = attribsFor(m_plan.vertices, m_before.vertices);
    std::vector<BlendRecord> blends = findBlends();

    // The order matters: coedges are matched by the edges and faces chosen here, and loops, wires,
    // shells and lumps by the coedges and faces.
    keep(m_plan.faces, m_old.faces, m_new.faces);
    keep(m_plan.edges, m_old.edges, m_new.edges);
    keep(m_plan.vertices, m_old.vertices, m_new.vertices);
    keepCoedges();
    keepGroups();

    // From here on the old links are gone. Faces and loops are written first, as `writeCoedges`
    // fills in where each loop begins.
    retireAll();
    writeFaces(faceAttribs);
    writeEdges(edgeAttribs, vertexAttribs);
    writeCoedges();

    // Without new blend faces, the earlier records stay.
    if (!blends.empty())
    {
      for (size_t i = 0; i < blends.size(); ++i)
        blends[i].face = m_new.faces[m_blendFaces[i]];
      m_body.blends = std::move(blends);
    }
    static_cast<Tree&>(m_body) = std::move(m_new);
    // The shape is built from the nodes and not taken from the outcome, so that it matches the
    // tree.
    m_body.shape = assemble(m_body);
    m_body.known = {};
  }

private:
  // --- what is read before anything changes ---

  template<class Parts, class Node>
  std::vector<std::shared_ptr<const KelAttribs>> attribsFor(const std::vector<Parts>& parts,
                                                            const std::vector<const Node*>& ancestors) const
  {
    std::vector<std::shared_ptr<const KelAttribs>> result;
    result.reserve(parts.size());
    std::vector<const ENTITY*> parents;
    for (const Parts& part : parts)
    {
      parents.clear();
      for (int parent : part.descent.parents)
        parents.push_back(ancestors[parent]);
      // Origins pass on only if the outcome has the same entities as before. Otherwise they would
      // name an operation that is no longer the latest.
      std::shared_ptr<const KelAttribs> attribs = inherit(parents, m_outcome.sameEntities);
      if (part.descent.made != kNone)
      {
        // A copy, since the inherited set may be shared with the parents.
        KelAttribs own = attribs ? *attribs : KelAttribs();
        own.origin = originOf(part.descent.made);
        // A cap of 0 leaves an inherited mark in place.
        if (const int cap = m_outcome.made[part.descent.made].endCap)
          own.endCap = cap;
        if (m_outcome.made[part.descent.made].dividesFace)
          own.numbers.emplace_back(kFaceDivision, 1);
        attribs = std::make_shared<const KelAttribs>(std::move(own));
      }
      // Null is added too, so that `result[i]` belongs to `parts[i]`.
      result.push_back(std::move(attribs));
    }
    return result;
  }

  // Indices refer to the entities from before, those of the tools included. A kind other than face
  // or edge is taken for a vertex.
  const ENTITY& entityAt(const Plan::Source& source) const
  {
    if (source.kind == TopAbs_FACE)
      return *m_before.faces[source.index];
    if (source.kind == TopAbs_EDGE)
      return *m_before.edges[source.index];
    return *m_before.vertices[source.index];
  }

  VxModeler::Origin originOf(int index) const
  {
    const Made& made = m_outcome.made[index];
    VxModeler::Origin origin{uint32_t(made.role), made.index, made.part, {}};
    for (const Plan::Source& source : m_plan.sources[index])
    {
      const KelAttribs& attribs = attribsOf(entityAt(source));
      // A source that the previous operation made passes on the names it came from, any other its
      // own names. If one source has the names n1 and n2 and another an origin from n3, the result
      // comes from n1, n2 and n3. Repeated names are kept.
      const std::vector<VxModeler::NamingId>& from = attribs.origin ? attribs.origin->from : attribs.names;
      origin.from.insert(origin.from.end(), from.begin(), from.end());
    }
    return origin;
  }

  std::vector<BlendRecord> findBlends()
  {
    std::vector<BlendRecord> blends;
    for (size_t face = 0; face < m_plan.faces.size(); ++face)
    {
      const int made = m_plan.faces[face].descent.made;
      if (made == kNone || m_outcome.made[made].role != Role::blend)
        continue;
      BlendRecord& blend = blends.emplace_back();
      // Only the position is noted, because the node of the face has not been chosen yet.
      m_blendFaces.push_back(face);
      for (const Plan::Source& source : m_plan.sources[made])
        if (source.kind == TopAbs_EDGE && source.index < int(m_old.edges.size()))
          blend.edges.push_back(m_old.edges[source.index]);
    }
    return blends;
  }

  // --- which nodes live on ---

  template<class Parts, class Node>
  void keep(const std::vector<Parts>& parts, const std::vector<Node*>& old, std::vector<Node*>& nodes)
  {
    // `nodes[i]` stands for `parts[i]`, which the writing steps rely on. A part that keeps nothing
    // gets a new node.
    nodes.reserve(parts.size());
    for (const Parts& part : parts)
      nodes.push_back(part.descent.keeps != kNone ? old[part.descent.keeps] : m_body.make<Node>());
  }

  // A coedge lives on while its edge and its face do.
  void keepCoedges()
  {
    // Marks old coedges by their index, so that two parts of the plan cannot take the same one.
    std::vector<char> taken(m_old.coedges.size(), false);
    for (const Plan::Coedge& part : m_plan.coedges)
    {
      Coedge* kept = nullptr;
      if (m_plan.edges[part.edge].descent.keeps != kNone)
      {
        // Null for a coedge of a wire, which then matches only old uses without a loop.
        const Face* face = part.loop == kNone ? nullptr : m_new.faces[m_plan.loops[part.loop].face];
        // The old loops still refer to their old faces here, so comparing pointers tells whether
        // the face lives on. A seam is used twice by one face: the first free use is taken for the
        // time being, and a later one replaces it if its direction fits. With uses forward and
        // reversed, a reversed part thus ends up with the second.
        for (Coedge* use : m_new.edges[part.edge]->uses)
          if (!taken[KelAccess::index(*use)] && (use->loop ? use->loop->face : nullptr) == face &&
              (!kept || use->reversed == part.reversed))
            kept = use;
      }
      if (kept)
        taken[KelAccess::index(*kept)] = true;
      // Added for every part in turn, so that positions here and in the plan agree.
      m_new.coedges.push_back(kept ? kept : m_body.make<Coedge>());
    }
  }

  // A loop, wire, shell or lump takes over the node to which the first of its surviving parts belonged, unless another
  // one has taken it already.
  template<class Node>
  void keepGroup(std::vector<Node*>& nodes, std::vector<char>& taken, size_t group, Node* candidate)
  {
    if (nodes.size() <= group)
      nodes.resize(group + 1, nullptr);
    // If a loop is split in two, the part met first keeps the old node. The other finds it taken
    // and tries the nodes of its further coedges, until `fillGroup` makes a new one.
    if (!nodes[group] && candidate && !taken[KelAccess::index(*candidate)])
    {
      taken[KelAccess::index(*candidate)] = true;
      nodes[group] = candidate;
    }
  }

  template<class Node>
  void fillGroup(std::vector<Node*>& nodes, size_t count)
  {
    // Also covers groups at the end that no part has reached, for which the list is still too
    // short.
    nodes.resize(count, nullptr);
    for (Node*& node : nodes)
      if (!node)
        node = m_body.make<Node>();
  }

  void keepGroups()
  {
    std::vector<char> loops(m_old.loops.size()), wires(m_old.wires.size()), shells(m_old.shells.size()),
      lumps(m_old.lumps.size());
    for (size_t i = 0; i < m_plan.coedges.size(); ++i)
    {
      const Plan::Coedge& part = m_plan.coedges[i];
      // The coedges have not been written yet, so a kept one still names its old loop or wire.
      if (part.loop != kNone)
        keepGroup(m_new.loops, loops, part.loop, m_new.coedges[i]->loop);
      else
        keepGroup(m_new.wires, wires, part.wire, m_new.coedges[i]->wire);
    }
    for (size_t i = 0; i < m_plan.faces.size(); ++i)
    {
      const int shell = m_plan.faces[i].shell;
      // Still the old shell for a kept face.
      Shell* old = m_new.faces[i]->shell;
      keepGroup(m_new.shells, shells, shell, old);
      keepGroup(m_new.lumps, lumps, m_plan.shells[shell].lump, old ? old->lump : nullptr);
    }
    fillGroup(m_new.loops, m_plan.loops.size());
    fillGroup(m_new.wires, m_plan.wires.size());
    fillGroup(m_new.shells, m_plan.shells.size());
    fillGroup(m_new.lumps, m_plan.lumps.size());
  }

  // --- writing ---

  void retireAll()
  {
    // Retires all old nodes first. Those that live on are in `m_new` too and are brought back at
    // the end, so exactly the unused ones stay retired.
    forEachKind(retire, m_old);
    // The lists must be emptied because the writing steps append to them. Otherwise a kept edge
    // would hold its old uses beside the new ones.
    for (Edge* edge : m_old.edges)
    {
      edge->shape.Nullify();
      edge->uses.clear();
    }
    for (Face* face : m_old.faces)
    {
      face->shape.Nullify();
      face->loops.clear();
    }
    for (Vertex* vertex : m_old.vertices)
    {
      vertex->shape.Nullify();
      vertex->edges.clear();
    }
    for (Shell* shell : m_old.shells)
      shell->faces.clear();
    for (Lump* lump : m_old.lumps)
      lump->shells.clear();
    forEachKind(
      [](const auto& list) {
        // New indices may be given only now, since choosing the nodes relied on the old ones.
        number(list);
        for (auto* node : list)
          KelAccess::retired(*node) = false;
      },
      m_new);
  }

  void writeFaces(const std::vector<std::shared_ptr<const KelAttribs>>& attribs)
  {
    // Goes from lumps down to loops, as each node is entered in the list of the one above it. The
    // order of the plan becomes the order in these lists.
    for (size_t i = 0; i < m_plan.lumps.size(); ++i)
      m_new.lumps[i]->solid = m_plan.lumps[i].solid;
    for (size_t i = 0; i < m_plan.shells.size(); ++i)
    {
      Shell* shell = m_new.shells[i];
      shell->closed = m_plan.shells[i].closed;
      shell->lump = m_new.lumps[m_plan.shells[i].lump];
      shell->lump->shells.push_back(shell);
    }
    for (size_t i = 0; i < m_plan.faces.size(); ++i)
    {
      Face* face = m_new.faces[i];
      face->shape = m_plan.faces[i].shape;
      face->shell = m_new.shells[m_plan.faces[i].shell];
      face->shell->faces.push_back(face);
      KelAccess::attribs(*face) = attribs[i];
    }
    for (size_t i = 0; i < m_plan.loops.size(); ++i)
    {
      Loop* loop = m_new.loops[i];
      loop->face = m_new.faces[m_plan.loops[i].face];
      loop->face->loops.push_back(loop);
      // A kept loop would otherwise still point to its old first coedge.
      loop->first = nullptr;
    }
    for (Wire* wire : m_new.wires)
      wire->first = nullptr;
  }

  void writeEdges(const std::vector<std::shared_ptr<const KelAttribs>>& edgeAttribs,
                  const std::vector<std::shared_ptr<const KelAttribs>>& vertexAttribs)
  {
    for (size_t i = 0; i < m_plan.vertices.size(); ++i)
    {
      m_new.vertices[i]->shape = m_plan.vertices[i].shape;
      KelAccess::attribs(*m_new.vertices[i]) = vertexAttribs[i];
    }
    for (size_t i = 0; i < m_plan.edges.size(); ++i)
    {
      const Plan::Edge& part = m_plan.edges[i];
      Edge* edge = m_new.edges[i];
      edge->shape = part.shape;
      // An end may have no vertex, in which case the pointer is null.
      edge->start = part.start == kNone ? nullptr : m_new.vertices[part.start];
      edge->end = part.end == kNone ? nullptr : m_new.vertices[part.end];
      KelAccess::attribs(*edge) = edgeAttribs[i];
      if (edge->start)
        edge->start->edges.push_back(edge);
      // A closed edge is listed once at its vertex, so the number of entries there is the number
      // of edges and not of edge ends.
      if (edge->end && edge->end != edge->start)
        edge->end->edges.push_back(edge);
    }
  }

  // Expects the coedges of one loop or wire to follow each other in the plan, in the order in
  // which they are linked. Loops 0, 0, 0, 1, 1 give the runs 0 to 2 and 3 to 4, and in the first
  // run coedge 2 leads on to coedge 0.
  void writeCoedges()
  {
    for (size_t first = 0, last; first < m_plan.coedges.size(); first = last)
    {
      const Plan::Coedge& part = m_plan.coedges[first];
      for (last = first; last < m_plan.coedges.size() && m_plan.coedges[last].loop == part.loop &&
                         m_plan.coedges[last].wire == part.wire;
           ++last)
      {}
      // Loops are linked as rings, wires only if closed. The null pointers at the ends of an open
      // wire tell `assemble` that it is open.
      const bool ring = part.wire == kNone || m_plan.wires[part.wire].closed;
      for (size_t i = first; i < last; ++i)
      {
        Coedge* coedge = m_new.coedges[i];
        coedge->edge = m_new.edges[m_plan.coedges[i].edge];
        coedge->edge->uses.push_back(coedge);
        coedge->loop = part.loop == kNone ? nullptr : m_new.loops[part.loop];
        coedge->wire = part.wire == kNone ? nullptr : m_new.wires[part.wire];
        coedge->reversed = m_plan.coedges[i].reversed;
        coedge->next = i + 1 < last ? m_new.coedges[i + 1] : ring ? m_new.coedges[first] : nullptr;
        coedge->prev = i > first ? m_new.coedges[i - 1] : ring ? m_new.coedges[last - 1] : nullptr;
      }
      (part.loop == kNone ? m_new.wires[part.wire]->first : m_new.loops[part.loop]->first) = m_new.coedges[first];
    }
  }

  Body& m_body;
  const Outcome& m_outcome;
  const Plan& m_plan;
  const OldEntities& m_before;
  Tree m_old;
  Tree m_new;
  // Positions in the faces of the plan, in the same order as the records from `findBlends`.
  std::vector<size_t> m_blendFaces;
};

// Stops debug builds right after an operation that has damaged the tree or lost a part of the history, because the
// effects may only show much later.
void examine([[maybe_unused]] const Body& body, [[maybe_unused]] const Outcome& outcome,
             [[maybe_unused]] const Plan& plan, [[maybe_unused]] const OldEntities& before)
{
#ifdef KEL_CHECK_TREES
  std::string fault = treeFault(body);
  // Missing sources, and faces that are entered twice, would lose names without any error.
  const auto lostSources = [&](const auto& part) {
    // Fewer sources in the plan than in the outcome mean that some were not found among the old
    // entities.
    const int made = part.descent.made;
    return made != kNone && plan.sources[made].size() < outcome.made[made].sources.size();
  };
  // Without old faces there is nothing to descend from, so new bodies made from nothing are
  // exempt.
  if (!before.faces.empty() && (std::any_of(plan.faces.begin(), plan.faces.end(), lostSources) ||
                                std::any_of(plan.edges.begin(), plan.edges.end(), lostSources)))
    fault = "something in `made` comes from an entity that none of the bodies has";
  for (const Plan::Face& face : plan.faces)
    if (!face.descent.parents.empty() && face.descent.made != kNone)
      fault = "a face descends from an old one and is listed in `made` as well";
  if (fault.empty() && plan.unexplainedFaces && !before.faces.empty())
    fault = std::to_string(plan.unexplainedFaces) + " new faces have neither a history nor an entry in `made`";
  if (!fault.empty())
  {
    std::fprintf(stderr, "kernel: bad commit: %s\n", fault.c_str());
    std::abort();
  }
#endif
}

}   // namespace

// Changes nothing if the operation has failed or no plan can be made. The outcome is taken over,
// so callers should not use it afterwards.
Status commit(Body& blank, Outcome&& outcome, const std::vector<const Body*>& tools)
{
  if (outcome.status != Velt::Ok)
  {
    reportFailure(outcome);
    return outcome.status;
  }
  return reportingExceptions([&] {
    // Gathers the entities of the body and the tools while the old tree is still in place.
    const OldEntities before(blank, tools);
    std::unique_ptr<Plan> plan;
    const Outcome planned = guarded("commit", [&] {
      plan = std::make_unique<Plan>(planFor(outcome, before));
      return Outcome();
    });
    if (planned.status != Velt::Ok)
    {
      reportFailure(planned);
      return planned.status;
    }

    VxModeler::AutoKelRollback changes(true);
    // Must come before the first write. If `run` throws, `keep` is not reached.
    saveForRollback(blank);
    Assignment(blank, outcome, *plan, before).run();
    changes.keep();
    examine(blank, outcome, *plan, before);
    return Velt::Ok;
  });
}

Status create(BODY*& body, Outcome&& outcome, const std::vector<const Body*>& sources)
{
  body = nullptr;
  return reportingExceptions([&] {
    std::unique_ptr<Body> made = std::make_unique<Body>();
    const Status status = commit(*made, std::move(outcome), sources);
    // An empty result is not an error: the status is Ok while `body` stays null, so callers must
    // check both.
    if (status != Velt::Ok || (made->faces.empty() && made->edges.empty() && made->vertices.empty()))
      return status;
    // Registered while the unique_ptr still owns the body, so that an exception here does not leak
    // it.
    deleteOnRollback(*made);
    body = made.release();
    return Velt::Ok;
  });
}

// Returns the first face, or else the first edge or vertex. The piece has a body of its own behind
// it, which is reached through `bodyOf`.
ENTITY* createPiece(const TopoDS_Shape& shape)
{
  BODY* made = nullptr;
  if (shape.IsNull() || create(made, Outcome(shape)) != Velt::Ok || !made)
    return nullptr;
  Body* body = static_cast<Body*>(made);
  body->isPiece = true;
  if (!body->faces.empty())
    return body->faces[0];
  if (!body->edges.empty())
    return body->edges[0];
  // There must be a vertex here, because `create` gives no body for a result without any entities.
  return body->vertices[0];
}

}   // namespace kel
