// Exported functions that list the parts of an entity, and classes by which callers get from one part to the next.
#include "kelTopo.h"

#include "kelBase.h"
#include "sideBySide.h"
#include "topology.h"

#include "geOcct.h"

#include <BRep_Tool.hxx>

#include <algorithm>
#include <unordered_set>

using namespace kel;

namespace VxModeler {

namespace Topo {
namespace {

// Returns a view of each node in a list of the owner; empty without an owner.
template<class View, class Owner, class Lists, class Node>
std::vector<View> views(const Owner* owner, std::vector<Node*> Lists::*list)
{
  // The class of the list is deduced apart from Owner, because Body inherits lists from Tree and
  // the type of &Body::faces then names Tree.
  return owner ? std::vector<View>((owner->*list).begin(), (owner->*list).end()) : std::vector<View>();
}

// Lets the getters below return a view of nothing, where they would otherwise follow a null
// pointer.
template<class Owner, class Node>
Node* neighbour(const Owner* owner, Node* Owner::*node)
{
  return owner ? owner->*node : nullptr;
}

}   // namespace

bool VxKelBody::isEmpty() const
{
  const Body* body = asBody(m_entity);
  // Without a body the answer is false, so "not empty" does not prove that there is a body.
  return body && body->faces.empty() && body->edges.empty() && body->vertices.empty();
}

bool VxKelBody::isSolid() const
{
  const Body* body = asBody(m_entity);
  // One solid lump is enough, even if the body has open lumps or wires besides.
  return body && std::any_of(body->lumps.begin(), body->lumps.end(), [](const Lump* lump) { return lump->solid; });
}

bool VxKelBody::isClosedSolid() const
{
  const Body* body = asBody(m_entity);
  return body && isOnlySolids(*body);
}

bool VxKelBody::isSheetBody() const
{
  const Body* body = asBody(m_entity);
  // A single wire or solid lump rules this out, and so does a body without lumps.
  return body && !body->lumps.empty() && body->wires.empty() &&
         std::none_of(body->lumps.begin(), body->lumps.end(), [](const Lump* lump) { return lump->solid; });
}

bool VxKelBody::isWireBody() const
{
  const Body* body = asBody(m_entity);
  return body && body->lumps.empty() && !body->wires.empty();
}

bool VxKelBody::isMixedBody() const
{
  const Body* body = asBody(m_entity);
  // Lumps are required, so a body of wires alone is not mixed, nor is an empty one.
  return body && !body->lumps.empty() && !isClosedSolid() && !isSheetBody();
}

std::vector<VxKelLump> VxKelBody::getLumps() const
{
  return views<VxKelLump>(asBody(m_entity), &Body::lumps);
}

std::vector<WIRE*> VxKelBody::getWires() const
{
  return views<WIRE*>(asBody(m_entity), &Body::wires);
}

std::vector<VxKelLoop> VxKelBody::getLoops() const
{
  return views<VxKelLoop>(asBody(m_entity), &Body::loops);
}

std::vector<VxKelFace> VxKelBody::getFaces() const
{
  return views<VxKelFace>(asBody(m_entity), &Body::faces);
}

std::vector<VxKelEdge> VxKelBody::getEdges(bool) const
{
  return views<VxKelEdge>(asBody(m_entity), &Body::edges);
}

std::vector<VxKelVertex> VxKelBody::getVertices() const
{
  return views<VxKelVertex>(asBody(m_entity), &Body::vertices);
}

VxKelFace VxKelBody::getFaceAt(int index) const
{
  const Body* body = asBody(m_entity);
  // An index outside the list gives a view of nothing: with six faces, 0 to 5 are valid, and -1
  // and 6 are not.
  return VxKelFace(body && index >= 0 && size_t(index) < body->faces.size() ? body->faces[index] : nullptr);
}

int VxKelBody::getFaceCount() const
{
  const Body* body = asBody(m_entity);
  return body ? int(body->faces.size()) : 0;
}

int VxKelBody::getEdgeCount() const
{
  const Body* body = asBody(m_entity);
  return body ? int(body->edges.size()) : 0;
}

BODY* VxKelBody::copy(bool) const
{
  const Body* body = asBody(m_entity);
  return body ? copyBody(*body) : nullptr;
}

std::vector<VxKelFace> VxKelLump::getFaces() const
{
  std::vector<VxKelFace> faces;
  // The faces are reached through the shells, so they come out grouped by shell and not in the
  // order of the body's list.
  if (const Lump* lump = asLump(m_entity))
    for (const Shell* shell : lump->shells)
      for (const Face* face : shell->faces)
        faces.emplace_back(face);
  return faces;
}

int VxKelLump::getShellCount() const
{
  const Lump* lump = asLump(m_entity);
  return lump ? int(lump->shells.size()) : 0;
}

std::vector<VxKelEdge> VxKelLoop::getEdges() const
{
  std::vector<VxKelEdge> edges;
  // Adds one entry for each coedge, so an edge along which the loop runs twice is listed twice.
  // getCoedgeCount() relies on this.
  if (const Loop* loop = asLoop(m_entity))
    for (const Coedge* use : *loop)
      edges.emplace_back(use->edge);
  return edges;
}

bool VxKelLoop::isInternal() const
{
  const Loop* loop = asLoop(m_entity);
  // The first loop of a face counts as its outer one, here as in getOuterLoop(). Whoever changes
  // the order of Face::loops changes both answers.
  return loop && loop->face->loops.front() != loop;
}

int VxKelLoop::getCoedgeCount() const
{
  return int(getEdges().size());
}

VxKelFace VxKelLoop::getFace() const
{
  return VxKelFace(neighbour(asLoop(m_entity), &Loop::face));
}

VxKelCoedge VxKelCoedge::getNext() const
{
  // The last coedge of an open wire has no next one, so callers that step along a chain must
  // expect a null view.
  return VxKelCoedge(neighbour(asCoedge(m_entity), &Coedge::next));
}

VxKelCoedge VxKelCoedge::getPrev() const
{
  return VxKelCoedge(neighbour(asCoedge(m_entity), &Coedge::prev));
}

VxKelEdge VxKelCoedge::getEdge() const
{
  return VxKelEdge(neighbour(asCoedge(m_entity), &Coedge::edge));
}

VxKelFace VxKelCoedge::getFace() const
{
  // A coedge of a wire has no loop. The null view then passes through getLoop() and getFace() and
  // comes out as a null face.
  return getLoop().getFace();
}

VxKelLoop VxKelCoedge::getLoop() const
{
  return VxKelLoop(neighbour(asCoedge(m_entity), &Coedge::loop));
}

bool VxKelCoedge::isReversed() const
{
  const Coedge* coedge = asCoedge(m_entity);
  return coedge && coedge->reversed;
}

VxGePoint3d VxKelVertex::getPoint() const
{
  const Vertex* vertex = asVertex(m_entity);
  return vertex ? fromGp(BRep_Tool::Pnt(vertex->shape)) : VxGePoint3d();
}

std::vector<VxKelEdge> VxKelVertex::getEdges() const
{
  return views<VxKelEdge>(asVertex(m_entity), &Vertex::edges);
}

VxKelBody VxKelFace::getBody() const
{
  // Gives a null view for a face whose body is a piece, because getOwningBody() hides such bodies.
  return VxKelBody(Query::getOwningBody(m_entity));
}

std::vector<VxKelLoop> VxKelFace::getLoops() const
{
  return views<VxKelLoop>(asFace(m_entity), &Face::loops);
}

VxKelLoop VxKelFace::getOuterLoop() const
{
  const Face* face = asFace(m_entity);
  return VxKelLoop(face && !face->loops.empty() ? face->loops.front() : nullptr);
}

std::vector<VxKelFace> VxKelEdge::getFaces(bool) const
{
  std::vector<VxKelFace> faces;
  // Uses in wires have no face and are skipped. Each face is listed once, in the order of first
  // use: uses in faces A, B and A give A, B.
  if (const Edge* edge = asEdge(m_entity))
    for (const Coedge* use : edge->uses)
      if (use->loop)
        if (const VxKelFace face(use->loop->face); std::find(faces.begin(), faces.end(), face) == faces.end())
          faces.push_back(face);
  return faces;
}

VxKelCoedge VxKelEdge::getCoedge(const VxKelFace& face) const
{
  // A null face accepts the first use of the edge, which may belong to a wire and have no loop.
  // With a face, only a use in one of its loops will do, and the first one is returned if there
  // are several.
  if (const Edge* edge = asEdge(m_entity))
    for (const Coedge* use : edge->uses)
      if (face.isNull() || (use->loop && use->loop->face == face.entity()))
        return VxKelCoedge(use);
  return {};
}

}   // namespace Topo

namespace Query {
namespace {

// Lists the edges of loops or wires, each edge once.
template<class Chain>
ES addEdges(const std::vector<Chain*>& chains, VxArray<EDGE*>& edges, bool append)
{
  if (!append)
    edges.removeAll();
  // The set knows only the edges of this call. When appending, an edge that was in the array
  // before can therefore be added again.
  std::unordered_set<const Edge*> seen;
  for (const Chain* chain : chains)
    for (const Coedge* use : *chain)
      if (seen.insert(use->edge).second)
        edges.append(use->edge);
  return Velt::Ok;
}

// Lists all parts of one kind that a body has.
template<class Part, class Node>
ES addAll(const Body* body, std::vector<Node*> Tree::*list, VxArray<Part*>& parts, bool append)
{
  // Tested before the array is emptied, so invalid input leaves the caller's list as it was.
  if (!body)
    return Velt::InvalidInput;
  if (!append)
    parts.removeAll();
  for (Node* node : body->*list)
    parts.append(node);
  return Velt::Ok;
}

}   // namespace

ES getAllFaces(const BODY* entity, VxArray<FACE*>& faces, bool append)
{
  return addAll(asBody(entity), &Tree::faces, faces, append);
}

ES getAllEdges(const BODY* entity, VxArray<EDGE*>& edges, bool append)
{
  return addAll(asBody(entity), &Tree::edges, edges, append);
}

ES getAllVertices(const BODY* entity, std::vector<Topo::VxKelVertex>& vertices, bool append)
{
  const Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  if (!append)
    vertices.clear();
  for (const Vertex* vertex : body->vertices)
    vertices.emplace_back(vertex);
  return Velt::Ok;
}

ES getAllFaceEdges(const FACE* entity, VxArray<EDGE*>& edges, bool append)
{
  const Face* face = asFace(entity);
  return face ? addEdges(face->loops, edges, append) : Velt::InvalidInput;
}

ES getAllFaceEdges(const BODY* entity, VxArray<EDGE*>& edges, bool append)
{
  const Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  if (!append)
    edges.removeAll();
  // Going through the body's own list gives each edge once without a set. Edges that only wires
  // use are left out, but one that a wire and a loop share is included.
  for (Edge* edge : body->edges)
    if (std::any_of(edge->uses.begin(), edge->uses.end(), [](const Coedge* use) { return use->loop; }))
      edges.append(edge);
  return Velt::Ok;
}

ES getAllWireEdges(const BODY* entity, VxArray<EDGE*>& edges, bool append)
{
  const Body* body = asBody(entity);
  return body ? addEdges(body->wires, edges, append) : Velt::InvalidInput;
}

ES getAllEdgeFaces(const EDGE* entity, VxArray<FACE*>& faces, bool append)
{
  const Edge* edge = asEdge(entity);
  if (!edge)
    return Velt::InvalidInput;
  if (!append)
    faces.removeAll();
  // VxKelEdge::getFaces() has already removed repeated faces. An edge that only wires use gives Ok
  // and no faces.
  for (const Topo::VxKelFace& face : Topo::VxKelEdge(edge).getFaces())
    faces.append(face.entity());
  return Velt::Ok;
}

ES getAllFaceLoopEdges(const FACE* face, const EDGE* edge, VxArray<EDGE*>& edges, bool append)
{
  // A null face would make getCoedge() return any use, perhaps one without a loop. That is why the
  // next line also tests the face before it reads use->loop. An edge that is not on the face gives
  // no use, and so InvalidInput.
  const Coedge* use = asCoedge(Topo::VxKelEdge(edge).getCoedge(Topo::VxKelFace(face)).entity());
  return asFace(face) && use ? addEdges<Loop>({use->loop}, edges, append) : Velt::InvalidInput;
}

ES getAllLoopsEdges(const BODY* entity, VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                    VxArray<int>& edgesPerFace, VxArray<EDGE*>& edges)
{
  // There is no append mode here: all four arrays are emptied before the body is tested, so they
  // are empty after a failure too.
  loopsPerFace.removeAll();
  edgesPerLoop.removeAll();
  edgesPerFace.removeAll();
  edges.removeAll();
  const Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  // The three arrays of counts tell how to cut the flat list `edges` into faces and loops. A face
  // with an outer loop of 4 edges and a hole of 1 adds 2 to loopsPerFace, 4 and 1 to edgesPerLoop,
  // and 5 to edgesPerFace. An edge between two faces is listed under both, so a box with 12 edges
  // gives 24 entries.
  for (const Face* face : body->faces)
  {
    const int before = edges.length();
    for (const Loop* loop : face->loops)
    {
      const int start = edges.length();
      for (const Topo::VxKelEdge& edge : Topo::VxKelLoop(loop).getEdges())
        edges.append(edge.entity());
      edgesPerLoop.append(edges.length() - start);
    }
    loopsPerFace.append(int(face->loops.size()));
    edgesPerFace.append(edges.length() - before);
  }
  return Velt::Ok;
}

ES getCoedges(const ENTITY* entity, std::vector<COEDGE*>& coedges)
{
  coedges.clear();
  const auto addAll = [&](const UseChain& chain) {
    for (Coedge* use : chain)
      coedges.push_back(use);
  };
  // Loops and wires give their coedges in the order of the chain. For a vertex they come grouped
  // by edge, with all uses of an edge, not in their order around the vertex.
  if (const Loop* loop = asLoop(entity))
    addAll(*loop);
  else if (const Wire* wire = asWire(entity))
    addAll(*wire);
  else if (const Edge* edge = asEdge(entity))
    coedges.assign(edge->uses.begin(), edge->uses.end());
  else if (const Vertex* vertex = asVertex(entity))
    for (const Edge* edge : vertex->edges)
      coedges.insert(coedges.end(), edge->uses.begin(), edge->uses.end());
  else
    return Velt::InvalidInput;
  return Velt::Ok;
}

ES getEdgeVertices(const EDGE* entity, VERTEX*& start, VERTEX*& end)
{
  const Edge* edge = asEdge(entity);
  // An edge may lack vertices, so a null vertex alone does not mean failure; only the status
  // tells.
  start = edge ? edge->start : nullptr;
  end = edge ? edge->end : nullptr;
  return edge ? Velt::Ok : Velt::InvalidInput;
}

// Sorts edges into a chain, in which each edge begins where the previous one ends. Fails if they do not form a chain.
ES orderWireEdges(VxArray<EDGE*>& edges)
{
  // Edges of different bodies may meet without sharing a vertex, so positions are compared.
  struct End
  {
    gp_Pnt first, last;
  };
  std::vector<End> ends;
  for (const EDGE* entity : edges)
  {
    const Edge* edge = asEdge(entity);
    // Edges without vertices have no ends to compare and are refused, even if such an edge is the
    // only one.
    if (!edge || !edge->start || !edge->end)
      return Velt::InvalidInput;
    ends.push_back({BRep_Tool::Pnt(edge->start->shape), BRep_Tool::Pnt(edge->end->shape)});
  }
  if (ends.size() < 2)
    return Velt::Ok;
  const auto meet = [](const gp_Pnt& a, const gp_Pnt& b) { return a.Distance(b) <= resabs(); };

  // Follows the chain from the edge `first`. The next edge is always the first unused one after the current edge that
  // has an end at `tip`.
  const auto chain = [&](size_t first, bool reversed) {
    std::vector<size_t> order{first};
    std::vector<char> used(ends.size(), false);
    used[first] = true;
    // `tip` is the free end of the chain: the last point of the first edge, or its first point if
    // the chain is to grow the other way.
    gp_Pnt tip = reversed ? ends[first].first : ends[first].last;
    for (bool found = true; found;)
    {
      found = false;
      for (size_t step = 1; step < ends.size() && !found; ++step)
      {
        // The search starts behind the current edge and wraps around: after edge 2 of 4 it tries
        // 3, 0 and 1. Where several edges meet, this favours the order in which they were given.
        const size_t i = (order.back() + step) % ends.size();
        if (used[i] || !(meet(ends[i].first, tip) || meet(ends[i].last, tip)))
          continue;
        // The tip moves to the other end of the edge found. An edge may thus be passed against its
        // own direction; only its place in the list changes.
        tip = meet(ends[i].first, tip) ? ends[i].last : ends[i].first;
        order.push_back(i);
        used[i] = found = true;
      }
    }
    return order;
  };

  // If the edges A, B, C of a chain are given as B, A, C, the first try finds only B and C. Going
  // back from the start of B leads to A, and the chain from there is complete: 1, 0, 2. If A is
  // drawn towards the free end, only the second try, which leaves A by its first point, succeeds.
  std::vector<size_t> order = chain(0, false);
  if (order.size() < ends.size())
  {
    // The first edge lies inside the chain: go to one end of it and start there.
    const std::vector<size_t> back = chain(0, true);
    const size_t tip = back.back();
    order = chain(tip, false);
    if (order.size() < ends.size())
      order = chain(tip, true);
  }
  if (order.size() < ends.size())
    return Velt::KernelFailure;
  // The copy is needed because the loop overwrites places that it has yet to read. Up to here the
  // array is unchanged, so each failure leaves the order as given.
  const VxArray<EDGE*> given = edges;
  for (size_t i = 0; i < order.size(); ++i)
    edges[int(i)] = given[int(order[i])];
  return Velt::Ok;
}

BODY* getOwningBody(const ENTITY* entity)
{
  Body* body = bodyOf(entity);
  // Entities inside a piece have no owning body for callers, but the piece itself, when passed in,
  // is returned.
  return body && (!body->isPiece || body == entity) ? body : nullptr;
}

}   // namespace Query

namespace VxApp {

Velt::ErrorStatus getEdgesFiltered(const ENTITY* entity, std::vector<EDGE*>& edges, bool, bool)
{
  edges.clear();
  VxArray<EDGE*> all;
  Velt::ErrorStatus status = Velt::Ok;
  if (const Body* body = asBody(entity))
    status = Query::getAllEdges(body, all, false);
  else if (const Face* face = asFace(entity))
    status = Query::getAllFaceEdges(face, all, false);
  else if (Edge* edge = asEdge(entity))
    all.append(edge);
  else
    return Velt::InvalidInput;
  // Degenerate edges are dropped whatever the source. A single degenerate edge therefore gives Ok
  // and an empty list.
  for (EDGE* edge : all)
    if (!Query::isDegenerate(edge))
      edges.push_back(edge);
  return status;
}

}   // namespace VxApp

namespace KelUtils {

Velt::ErrorStatus getWireEntityEdges(const ENTITY* entity, EDGE*& first, EDGE*& last)
{
  // A single edge is both ends of itself. For other entities this sets both results to null, which
  // is how they stay if no wire is found.
  first = last = asEdge(entity);
  if (first)
    return Velt::Ok;
  const Wire* wire = asWire(entity);
  // Only the first wire of a body is looked at; further ones do not affect the result.
  if (const Body* body = asBody(entity); body && !body->wires.empty())
    wire = body->wires.front();
  if (!wire)
    return Velt::InvalidInput;
  first = wire->first->edge;
  // Runs through the whole chain to reach its last coedge. With one coedge, `first` and `last` are
  // the same edge.
  for (const Coedge* use : *wire)
    last = use->edge;
  return Velt::Ok;
}

EDGE* edgeFromEntity(const ENTITY* entity, bool)
{
  // A body stands for its first edge, and gives null if it has none.
  if (const Body* body = asBody(entity))
    return body->edges.empty() ? nullptr : body->edges.front();
  return asEdge(entity);
}

}   // namespace KelUtils
}   // namespace VxModeler
