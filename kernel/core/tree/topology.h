// The tree of a body: nodes with fixed addresses, which refer to the engine's shapes.
//
// A body owns its nodes. They never move, and are freed only with the body. The node of an entity that no longer exists is marked
// as retired, so callers may still pass a pointer that they have kept. The tree's only data of its own are the order of faces and
// wires and the attributes. Loops, coedges, edges and vertices follow from the faces by fixed rules (plan.h, faceLoops.h), so a
// copy, a restored body and one that was built again have the same tree.
//
// Shapes in a tree never change, because copies share them: nothing may mesh or repair one in place, or raise its tolerances.
//
// Operations make and change trees with `create` and `commit`. Only copies, rollbacks and sideBySide.h do so on their own. An
// exported operation looks like this:
//
//   ES VxModeler::VxApp::offsetFaces(FACE* const* faces, size_t count, double distance, bool, bool)
//   {
//     Body* body = kel::commonBody(faces, count);
//     if (!body || !std::isfinite(distance))
//       return Velt::InvalidInput;
//     return kel::commit(*body, kel::guarded("offsetFaces", [&] {
//       return kel::offsetFaces(kel::shapeOf(*body), kel::shapesOf(faces, count), distance); }));
//   }
#pragma once

#include "kelTypes.h"

#include "../outcome.h"
#include "../shape/boxRow.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

#include <atomic>
#include <deque>
#include <tuple>

namespace kel {
struct Body;
}

struct KelAccess
{
  using Kind = ENTITY::Kind;
  static constexpr Kind kBody = ENTITY::kBody, kLump = ENTITY::kLump, kShell = ENTITY::kShell, kFace = ENTITY::kFace,
                        kLoop = ENTITY::kLoop, kCoedge = ENTITY::kCoedge, kEdge = ENTITY::kEdge,
                        kVertex = ENTITY::kVertex, kWire = ENTITY::kWire;

  static Kind kind(const ENTITY& e) { return e.kind; }
  static bool& retired(ENTITY& e) { return e.retired; }
  static bool retired(const ENTITY& e) { return e.retired; }
  static uint32_t& index(ENTITY& e) { return e.index; }
  static uint32_t index(const ENTITY& e) { return e.index; }
  static BODY*& body(ENTITY& e) { return e.body; }
  static BODY* body(const ENTITY& e) { return e.body; }
  static std::shared_ptr<const KelAttribs>& attribs(ENTITY& e) { return e.attribs; }
  static const std::shared_ptr<const KelAttribs>& attribs(const ENTITY& e) { return e.attribs; }
};

namespace kel {

struct Lump;
struct Shell;
struct Face;
struct Loop;
struct Coedge;
struct Edge;
struct Vertex;
struct Wire;

struct Lump : LUMP
{
  std::vector<Shell*> shells;
  bool solid = false;   // bounds a volume; otherwise a sheet, even if it is closed
};

struct Shell : SHELL
{
  Lump* lump = nullptr;
  std::vector<Face*> faces;
  bool closed = false;
};

struct Face : FACE
{
  TopoDS_Face shape;   // its normal points out of a solid
  Shell* shell = nullptr;
  std::vector<Loop*> loops;   // the outer one first
};

// One use of an edge, by a loop or by a wire. The coedges of a loop and of a closed wire form a ring.
struct Coedge : COEDGE
{
  Edge* edge = nullptr;
  Loop* loop = nullptr;
  Wire* wire = nullptr;
  Coedge* next = nullptr;
  Coedge* prev = nullptr;
  bool reversed = false;
};

// What a loop and a wire consist of: `for (Coedge* use : *loop)` goes along it once.
struct UseChain
{
  struct Iterator
  {
    Coedge *use, *first;

    Coedge* operator*() const { return use; }
    void operator++() { use = use->next == first ? nullptr : use->next; }
    bool operator!=(const Iterator& other) const { return use != other.use; }
  };
  Iterator begin() const { return {first, first}; }
  Iterator end() const { return {nullptr, first}; }

  Coedge* first = nullptr;
};

struct Loop : LOOP, UseChain
{
  Face* face = nullptr;
};

struct Wire : WIRE, UseChain
{};

struct Edge : EDGE
{
  TopoDS_Edge shape;   // oriented forward: the edge's own direction
  std::vector<Coedge*> uses;
  Vertex* start = nullptr;
  Vertex* end = nullptr;
};

struct Vertex : VERTEX
{
  TopoDS_Vertex shape;
  std::vector<Edge*> edges;   // a closed edge once
};

// The live nodes in body order. Sub-entity ids are positions in these lists.
struct Tree
{
  std::vector<Lump*> lumps;
  std::vector<Shell*> shells;
  std::vector<Face*> faces;
  std::vector<Loop*> loops;
  std::vector<Coedge*> coedges;
  std::vector<Edge*> edges;
  std::vector<Vertex*> vertices;
  std::vector<Wire*> wires;
};

// Calls f for each kind of node, with the lists of that kind from all trees.
template<class F, class... Trees>
void forEachKind(F&& f, Trees&... trees)
{
  f(trees.lumps...);
  f(trees.shells...);
  f(trees.faces...);
  f(trees.loops...);
  f(trees.coedges...);
  f(trees.edges...);
  f(trees.vertices...);
  f(trees.wires...);
}

inline constexpr auto retire = [](const auto& nodes) {
  for (auto* node : nodes)
    KelAccess::retired(*node) = true;
};

// Sets the index of each node to its position in the list.
inline constexpr auto number = [](const auto& nodes) {
  for (size_t i = 0; i < nodes.size(); ++i)
    KelAccess::index(*nodes[i]) = uint32_t(i);
};

struct PendingSewing;   // sheets that were stitched to a body, but are not part of its tree yet; see pendingSewing.h

// A face that the latest blend has made in place of edges. The nodes of these edges are retired.
struct BlendRecord
{
  Face* face = nullptr;
  std::vector<Edge*> edges;
};

// What a union of solids that stand apart (sideBySide.h) has found out about the body, for the next such union. Any other change
// resets it.
struct KnownSolids
{
  BoxRow boxes;   // bounding boxes of the lumps; empty unless these are all solids and such a union has needed them
  bool mayHaveOrigins = true;   // some entities may still have the origin that the latest operation gave them
};

struct Body : BODY, Tree
{
  Body();
  ~Body();
  Body(const Body&) = delete;
  Body& operator=(const Body&) = delete;

  template<class Node>
  Node* make()
  {
    Node& node = std::get<std::deque<Node>>(m_pools).emplace_back();
    KelAccess::body(node) = this;
    return &node;
  }

  uint64_t serial;        // tells a body from a later one at the same address
  bool isPiece = false;   // exists only to hold a single face, edge or vertex, see createPiece()
  std::vector<BlendRecord> blends;
  KnownSolids known;

  TopoDS_Shape shape;   // put together from the nodes, in their order

  std::shared_ptr<PendingSewing> pending;   // sheets that join the tree when the body or a part of it is next used
  std::atomic<bool> hasPendingSheets{false};

private:
  std::tuple<std::deque<Lump>, std::deque<Shell>, std::deque<Face>, std::deque<Loop>, std::deque<Coedge>,
             std::deque<Edge>, std::deque<Vertex>, std::deque<Wire>>
    m_pools;
};

// --- nodes from the pointers that callers pass; null for null, for another kind and for retired nodes ---

ENTITY* living(const ENTITY*, KelAccess::Kind);

template<class Node, KelAccess::Kind kind>
Node* as(const ENTITY* entity)
{
  return static_cast<Node*>(living(entity, kind));
}

inline constexpr auto asBody = as<Body, KelAccess::kBody>;
inline constexpr auto asLump = as<Lump, KelAccess::kLump>;
inline constexpr auto asFace = as<Face, KelAccess::kFace>;
inline constexpr auto asLoop = as<Loop, KelAccess::kLoop>;
inline constexpr auto asCoedge = as<Coedge, KelAccess::kCoedge>;
inline constexpr auto asEdge = as<Edge, KelAccess::kEdge>;
inline constexpr auto asVertex = as<Vertex, KelAccess::kVertex>;
inline constexpr auto asWire = as<Wire, KelAccess::kWire>;

Body* bodyOf(const ENTITY*);   // a body itself, or the one to which a part belongs; null if retired

// Returns the body to which all parts belong. Null if one of them is null, retired or in another body, or if there are no parts.
template<class Part>
Body* commonBody(Part* const* parts, size_t count)
{
  Body* body = count ? bodyOf(parts[0]) : nullptr;
  for (size_t i = 1; i < count && body; ++i)
    if (bodyOf(parts[i]) != body)
      body = nullptr;
  return body;
}

// --- shapes ---

// Returns the shape of the whole body: a single solid, shell, wire or vertex if there is nothing else, otherwise a compound.
TopoDS_Shape shapeOf(const Body&);
TopoDS_Shape shapeOf(const ENTITY*);   // of a body, face, edge or vertex; null for anything else

template<class Part>
std::vector<TopoDS_Shape> shapesOf(Part* const* parts, size_t count)
{
  std::vector<TopoDS_Shape> shapes(count);
  for (size_t i = 0; i < count; ++i)
    shapes[i] = shapeOf(parts[i]);
  return shapes;
}

TopoDS_Shape assemble(const Tree&);   // the shape of a whole body, from the shapes of its nodes

// --- bodies ---

// Carries an outcome over into the tree of `blank`. Entities that still exist keep their addresses; attributes come from the old
// entities of `blank` and of the tools. The tools do not change, and a caller that consumes them has to delete them. A failure is
// reported and returned, and then nothing has changed. If the result is empty, the body has no parts left, and the caller has to
// delete it.
Status commit(Body& blank, Outcome&&, const std::vector<const Body*>& tools = {});

// Makes a new body; null if the result is empty. `sources` are the bodies from whose entities it was made.
Status create(BODY*& body, Outcome&&, const std::vector<const Body*>& sources = {});

// Makes a single face, edge or vertex that is no part of a body. Null if this fails.
ENTITY* createPiece(const TopoDS_Shape&);

Body* copyBody(const Body&);
Tree copyTree(const Tree&, Body& owner);   // the new nodes belong to `owner`, but are not in its lists
void deleteBody(Body*);
bool isAlive(const Body*, uint64_t serial);   // does not access the body, which may be deleted

void unregisterBody(const Body&);   // removes it from the bodies that isAlive() knows

// Deletes a consumed body and clears the caller's reference.
void consume(BODY*& body);

// Returns what is wrong with a tree; empty if nothing is. Debug builds call this at the end of every commit, and abort if there is
// a fault. They also abort if a changed body has new faces for which its operation does not account.
std::string treeFault(const Body&);

}   // namespace kel
