/*
 * Checks whether the node tree of a body agrees with itself and with the body's shape, and returns
 * the first disagreement as text, or an empty string. An Inspector serves one call: it goes
 * through the lists, then the faces, the coedges, the edges and at last the shape. Each stage
 * starts only while m_fault is empty, since it builds on what the earlier ones have checked. The
 * body is only read.
 */
#include "topology.h"

#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {
namespace {

// The callers name T as const, so their braces copy an entity's list into a temporary one of const
// pointers.
template<class T>
bool holds(const std::vector<T*>& list, const T* item)
{
  return std::find(list.begin(), list.end(), item) != list.end();
}

class Inspector
{
public:
  explicit Inspector(const Body& body) : m_body(body) {}

  std::string run()
  {
    forEachKind(
      [&](const auto& list) {
        for (size_t i = 0; i < list.size(); ++i)
        {
          expect(!KelAccess::retired(*list[i]), "a listed entity is retired");
          expect(KelAccess::body(*list[i]) == &m_body, "an entity belongs to another body");
          expect(KelAccess::index(*list[i]) == i, "an entity has a wrong position");
        }
      },
      m_body);
    if (m_fault.empty())
      checkFaces();
    if (m_fault.empty())
      checkCoedges();
    if (m_fault.empty())
      checkEdges();
    if (m_fault.empty())
      checkShape();
    return m_fault;
  }

private:
  // Keeps the first fault and drops later ones. The call returns normally, so code after a failed
  // check still runs and must guard its own pointers.
  void expect(bool holds, const char* fault)
  {
    if (!holds && m_fault.empty())
      m_fault = fault;
  }

  void checkFaces()
  {
    size_t faces = 0, loops = 0;
    for (const Lump* lump : m_body.lumps)
      for (const Shell* shell : lump->shells)
      {
        expect(shell->lump == lump, "a shell does not know its lump");
        expect(!lump->solid || shell->closed, "a solid is open");
        for (const Face* face : shell->faces)
        {
          expect(face->shell == shell, "a face does not know its shell");
          ++faces;
          for (const Loop* loop : face->loops)
          {
            expect(loop->face == face, "a loop does not know its face");
            ++loops;
          }
        }
      }
    // A smaller count means that a listed face was not reached through any shell, a larger one
    // that a face was reached twice or is not listed.
    expect(faces == m_body.faces.size(), "faces outside every shell");
    expect(loops == m_body.loops.size(), "loops outside every face");
  }

  void checkCoedges()
  {
    size_t counted = 0;
    // A loop must come back to `first`, while a wire may also end at a coedge without a next one.
    // The bound on `counted` ends the walk even if the chain never returns to `first`.
    const auto walk = [&](const Coedge* first, const Loop* loop, const Wire* wire) {
      const Coedge* coedge = first;
      do
      {
        expect(coedge && coedge->loop == loop && coedge->wire == wire, "a coedge does not know its loop or wire");
        // The fault is tested first: a null coedge has just set it, and its edge must not be read.
        expect(m_fault.empty() && holds<const Coedge>({coedge->edge->uses.begin(), coedge->edge->uses.end()}, coedge),
               "an edge does not list its use");
        if (!m_fault.empty())
          return;
        ++counted;
        if (coedge->next)
        {
          expect(coedge->next->prev == coedge, "coedges are not chained both ways");
          if (loop)
            expect(endOf(coedge, true) == endOf(coedge->next, false), "a loop jumps between vertices");
        }
        else
          expect(wire != nullptr, "a loop does not close");
        coedge = coedge->next;
      } while (coedge && coedge != first && counted <= m_body.coedges.size());
    };
    for (const Loop* loop : m_body.loops)
      walk(loop->first, loop, nullptr);
    for (const Wire* wire : m_body.wires)
      walk(wire->first, nullptr, wire);
    expect(counted == m_body.coedges.size(), "coedges outside every loop and wire");
  }

  // A reversed coedge runs from the end of its edge to the start. So its last vertex is
  // edge->start, and that of a coedge that is not reversed is edge->end.
  static const Vertex* endOf(const Coedge* coedge, bool last)
  {
    return coedge->reversed == last ? coedge->edge->start : coedge->edge->end;
  }

  void checkEdges()
  {
    size_t uses = 0;
    for (const Edge* edge : m_body.edges)
    {
      uses += edge->uses.size();
      expect(!edge->uses.empty(), "an edge without use");
      for (const Vertex* vertex : {edge->start, edge->end})
        expect(!vertex || holds<const Edge>({vertex->edges.begin(), vertex->edges.end()}, edge),
               "a vertex does not list its edge");
      TopoDS_Vertex start, end;
      // Vertices() ignores the orientation of the edge itself, so that is checked separately.
      TopExp::Vertices(edge->shape, start, end);
      expect(edge->shape.Orientation() == TopAbs_FORWARD, "an edge is not stored in its own direction");
      expect(!edge->start || edge->start->shape.IsSame(start), "an edge starts elsewhere than its shape");
      expect(!edge->end || edge->end->shape.IsSame(end), "an edge ends elsewhere than its shape");
    }
    // The walk has found each coedge among the uses of its edge, so equal totals leave no use
    // over.
    expect(uses == m_body.coedges.size(), "uses that no loop or wire has");
  }

  // Checks that each face, edge and vertex of the shape has exactly one node, and each node its shape. Only seams and
  // degenerate edges have no nodes.
  void checkShape()
  {
    // Returns how many shapes have no node: 12 edges in the shape and 11 nodes give 1. The maps
    // ignore orientation, so two nodes that share a shape make `known` smaller than the list of
    // nodes.
    const auto count = [&](TopAbs_ShapeEnum kind, const auto& nodes, const char* fault) {
      TopTools_IndexedMapOfShape shapes;
      TopExp::MapShapes(m_body.shape, kind, shapes);
      TopTools_IndexedMapOfShape known;
      for (const auto* node : nodes)
      {
        expect(shapes.Contains(node->shape), fault);
        known.Add(node->shape);
      }
      expect(size_t(known.Extent()) == nodes.size(), fault);
      return shapes.Extent() - known.Extent();
    };
    expect(count(TopAbs_FACE, m_body.faces, "nodes and shapes of faces differ") == 0, "a face without a node");
    const int hiddenEdges = count(TopAbs_EDGE, m_body.edges, "nodes and shapes of edges differ");
    count(TopAbs_VERTEX, m_body.vertices, "nodes and shapes of vertices differ");
    if (hiddenEdges == 0)
      return;
    TopTools_IndexedMapOfShape visible;
    for (const Edge* edge : m_body.edges)
      visible.Add(edge->shape);
    for (const Face* face : m_body.faces)
    {
      TopTools_IndexedMapOfShape edges;
      TopExp::MapShapes(face->shape, TopAbs_EDGE, edges);
      for (int i = 1; i <= edges.Extent(); ++i)
      {
        const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
        expect(visible.Contains(edge) || BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, face->shape),
               "an edge without a node that is neither a seam nor without length");
      }
    }
  }

  const Body& m_body;
  std::string m_fault;
};

}   // namespace

std::string treeFault(const Body& body)
{
  return Inspector(body).run();
}

}   // namespace kel
