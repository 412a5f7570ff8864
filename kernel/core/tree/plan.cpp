#include "plan.h"

#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <IntTools_Context.hxx>
#include <NCollection_DataMap.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <tuple>

namespace kel {
namespace {

constexpr int kNone = Plan::kNone;

// Largest distance of a vertex from the origin. Bodies that reach farther could not be saved, and the engine's search for their
// intersections might never end.
constexpr double kFarthest = 1e11;

void checkReach(const TopoDS_Shape& shape)
{
  for (TopExp_Explorer vertex(shape, TopAbs_VERTEX); vertex.More(); vertex.Next())
    if (!(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current())).XYZ().Modulus() < kFarthest))
      throw Standard_Failure("the body is too large or too far away");
}

using Positions = NCollection_DataMap<TopoDS_Shape, int, TopTools_ShapeMapHasher>;

int positionOf(const Positions& positions, const TopoDS_Shape& shape)
{
  const int* found = shape.IsNull() ? nullptr : positions.Seek(shape);
  return found ? *found : kNone;
}

std::vector<EdgeLoop> knownLoopsOf(const Face& face)
{
  std::vector<EdgeLoop> loops;
  for (const Loop* loop : face.loops)
  {
    EdgeLoop& uses = loops.emplace_back();
    for (const Coedge* use : *loop)
      uses.push_back({use->edge->shape, use->reversed});
  }
  return loops;
}

class Planner
{
public:
  Planner(const Outcome& outcome, const OldEntities& before) : m_outcome(outcome), m_before(before) {}

  Plan run()
  {
    collect(m_outcome.shape);
    joinSheets();
    trace(m_before.faces, m_facePositions, m_faces);
    checkWhatIsNew();
    orderFaces();
    keepNodes(m_plan.faces, m_before.blank.faces.size());
    addLoops();
    addWires();
    trace(m_before.edges, m_edgePositions, m_plan.edges);
    adoptEdges();
    keepNodes(m_plan.edges, m_before.blank.edges.size());
    trace(m_before.vertices, m_vertexPositions, m_plan.vertices);
    keepNodes(m_plan.vertices, m_before.blank.vertices.size());
    closeShells();
    findSources();
    return std::move(m_plan);
  }

private:
  void collect(const TopoDS_Shape& shape)
  {
    if (shape.IsNull())
      return;
    switch (shape.ShapeType())
    {
    case TopAbs_SOLID: {
      const int lump = int(m_lumps.size());
      m_lumps.push_back({true});
      for (TopoDS_Iterator shell(shape); shell.More(); shell.Next())
      {
        m_shells.push_back({lump, true});
        for (TopoDS_Iterator face(shell.Value()); face.More(); face.Next())
          if (face.Value().ShapeType() == TopAbs_FACE)
            addFace(TopoDS::Face(face.Value()), int(m_shells.size()) - 1);
      }
      break;
    }
    case TopAbs_FACE: addFace(TopoDS::Face(shape), kNone); break;
    case TopAbs_WIRE: m_wires.push_back(shape); break;
    case TopAbs_EDGE: m_wires.push_back(shape); break;
    case TopAbs_VERTEX: m_points.push_back(TopoDS::Vertex(shape)); break;
    default:
      for (TopoDS_Iterator part(shape); part.More(); part.Next())
        collect(part.Value());
    }
  }

  void addFace(const TopoDS_Face& face, int shell)
  {
    if (!m_facePositions.Bind(face, int(m_faces.size())))
      throw Standard_Failure("two parts of the result would share a face");
    m_faces.push_back({face, shell, {}});
  }

  // Groups the faces that bound no volume into sheets: faces connected by edges make one sheet.
  void joinSheets()
  {
    std::vector<TopoDS_Shape> loose;
    for (const Plan::Face& face : m_faces)
      if (face.shell == kNone)
        loose.push_back(face.shape);
    for (const TopoDS_Shape& sheet : shellsOf(loose))
    {
      for (TopoDS_Iterator face(sheet); face.More(); face.Next())
        m_faces[positionOf(m_facePositions, face.Value())].shell = int(m_shells.size());
      m_shells.push_back({int(m_lumps.size()), false});
      m_lumps.push_back({false});
    }
  }

  // --- descent ---

  // Enters in each new entity the old ones from which it descends, and its position in Outcome::made if it is listed there.
  template<class Node, class Entities>
  void trace(const std::vector<const Node*>& before, const Positions& positions, Entities& entities) const
  {
    for (int i = 0; i < int(before.size()); ++i)
    {
      const auto add = [&](const TopoDS_Shape& heir) {
        const int position = positionOf(positions, heir);
        if (position == kNone)
          return;
        std::vector<int>& parents = entities[position].descent.parents;
        if (parents.empty() || parents.back() != i)
          parents.push_back(i);
      };
      add(before[i]->shape);
      if (!m_outcome.history.IsNull())
        for (const TopoDS_Shape& heir : m_outcome.history->Modified(before[i]->shape))
          add(heir);
    }
    for (int i = 0; i < int(m_outcome.made.size()); ++i)
      if (const int position = positionOf(positions, m_outcome.made[i].what); position != kNone)
        if (int& made = entities[position].descent.made; made == kNone)
          made = i;
  }

  // Hands the node of each old entity of the changed body to the first of its heirs that has no node yet.
  template<class Entities>
  static void keepNodes(Entities& entities, size_t own)
  {
    std::vector<std::vector<int>> heirs(own);
    for (int i = 0; i < int(entities.size()); ++i)
      for (int parent : entities[i].descent.parents)
        if (size_t(parent) < own)
          heirs[parent].push_back(i);
    for (int parent = 0; parent < int(own); ++parent)
      for (int heir : heirs[parent])
        if (entities[heir].descent.keeps == kNone)
        {
          entities[heir].descent.keeps = parent;
          break;
        }
  }

  // Returns the position of the old face with the very same shape, whose loops are known already; kNone if there is none.
  int sameBefore(const Plan::Face& face) const
  {
    const std::vector<int>& parents = face.descent.parents;
    const auto same = std::find_if(parents.begin(), parents.end(),
                                   [&](int parent) { return m_before.faces[parent]->shape.IsEqual(face.shape); });
    return same == parents.end() ? kNone : *same;
  }

  void checkWhatIsNew() const
  {
    for (const Plan::Face& face : m_faces)
      if (sameBefore(face) == kNone)
        checkReach(face.shape);
    for (const TopoDS_Shape& wire : m_wires)
      checkReach(wire);
    for (const TopoDS_Vertex& point : m_points)
      checkReach(point);
  }

  // The order in which callers number the faces: first those that descend from old faces, in the old order; then those that the
  // operation lists in `made`; then those that the history calls generated; and last those that nothing accounts for.
  void orderFaces()
  {
    std::vector<std::vector<int>> parts(m_before.faces.size());
    for (int i = 0; i < int(m_faces.size()); ++i)
      if (const Plan::Descent& descent = m_faces[i].descent; !descent.parents.empty() && descent.made == kNone)
        parts[descent.parents[0]].push_back(i);

    std::vector<int> order;
    std::vector<char> placed(m_faces.size(), false);
    const auto place = [&](int face) {
      if (face != kNone && !placed[face])
      {
        placed[face] = true;
        order.push_back(face);
      }
    };

    // Parts of one old face are sorted by their positions on it, so that the order does not depend on where the body stands.
    for (size_t parent = 0; parent < parts.size(); ++parent)
    {
      if (parts[parent].size() > 1)
        sortParts(m_before.faces[parent]->shape, parts[parent]);
      for (int face : parts[parent])
        place(face);
    }
    for (const Made& made : m_outcome.made)
      place(positionOf(m_facePositions, made.what));
    if (order.size() < m_faces.size() && !m_outcome.history.IsNull())
    {
      const auto placeGenerated = [&](const auto& sources) {
        for (const auto* source : sources)
          for (const TopoDS_Shape& face : m_outcome.history->Generated(source->shape))
            place(positionOf(m_facePositions, face));
      };
      placeGenerated(m_before.faces);
      placeGenerated(m_before.edges);
      placeGenerated(m_before.vertices);
    }
    m_plan.unexplainedFaces = m_faces.size() - order.size();
    for (int i = 0; i < int(m_faces.size()); ++i)
      place(i);

    // Lumps and shells are listed in the order of their first faces.
    std::vector<int> lumps(m_lumps.size(), kNone), shells(m_shells.size(), kNone);
    for (int i : order)
    {
      Plan::Face& face = m_faces[i];
      const Plan::Shell& shell = m_shells[face.shell];
      if (lumps[shell.lump] == kNone)
      {
        lumps[shell.lump] = int(m_plan.lumps.size());
        m_plan.lumps.push_back(m_lumps[shell.lump]);
      }
      if (shells[face.shell] == kNone)
      {
        shells[face.shell] = int(m_plan.shells.size());
        m_plan.shells.push_back({lumps[shell.lump], false});
      }
      m_plan.faces.push_back({face.shape, shells[face.shell], std::move(face.descent)});
    }
  }

  // Sorts the parts of an old face by the parameters that an inner point of each has on the old surface.
  void sortParts(const TopoDS_Face& parent, std::vector<int>& parts)
  {
    if (m_context.IsNull())
      m_context = new IntTools_Context;
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(parent);
    Handle(ShapeAnalysis_Surface) finder;
    std::vector<gp_Pnt2d> places;
    for (int part : parts)
    {
      gp_Pnt point;
      gp_Pnt2d place;
      if (BOPTools_AlgoTools3D::PointInFace(m_faces[part].shape, point, place, m_context) != 0)
      {
        // The part is too thin for an inner point, so take the middle of its parameter range.
        double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
        BRepTools::UVBounds(m_faces[part].shape, u1, u2, v1, v2);
        place.SetCoord((u1 + u2) / 2, (v1 + v2) / 2);
        point = BRep_Tool::Surface(m_faces[part].shape)->Value(place.X(), place.Y());
      }
      if (BRep_Tool::Surface(m_faces[part].shape) != surface)
      {
        if (finder.IsNull())
          finder = new ShapeAnalysis_Surface(surface);
        place = finder->ValueOfUV(point, Precision::Confusion());
      }
      places.push_back(place);
    }
    const std::vector<int> given = parts;
    const std::vector<int> order = orderOf(places, surface);
    std::transform(order.begin(), order.end(), parts.begin(), [&](int place) { return given[place]; });
  }

  // --- edges and vertices ---

  int vertexOf(const TopoDS_Vertex& vertex)
  {
    if (vertex.IsNull())
      return kNone;
    if (const int* known = m_vertexPositions.Seek(vertex))
      return *known;
    const int position = int(m_plan.vertices.size());
    m_vertexPositions.Bind(vertex, position);
    m_plan.vertices.push_back({TopoDS::Vertex(vertex.Oriented(TopAbs_FORWARD)), {}});
    return position;
  }

  void addCoedge(const EdgeUse& use, int loop, int wire)
  {
    int edge = positionOf(m_edgePositions, use.edge);
    if (edge == kNone)
    {
      edge = int(m_plan.edges.size());
      m_edgePositions.Bind(use.edge, edge);
      TopoDS_Vertex start, end;
      TopExp::Vertices(use.edge, start, end);
      // Number the vertices in the order in which the coedge passes them.
      const int first = vertexOf(use.reversed ? end : start), last = vertexOf(use.reversed ? start : end);
      m_plan.edges.push_back({use.edge, use.reversed ? last : first, use.reversed ? first : last, {}});
    }
    m_plan.coedges.push_back({edge, loop, wire, use.reversed});
  }

  void addLoops()
  {
    for (int face = 0; face < int(m_plan.faces.size()); ++face)
    {
      const int same = sameBefore(m_plan.faces[face]);
      for (const EdgeLoop& loop :
           same == kNone ? visibleLoopsOf(m_plan.faces[face].shape) : knownLoopsOf(*m_before.faces[same]))
      {
        m_plan.loops.push_back({face});
        for (const EdgeUse& use : loop)
          addCoedge(use, int(m_plan.loops.size()) - 1, kNone);
      }
    }
  }

  void addWires()
  {
    for (const TopoDS_Shape& wire : m_wires)
    {
      std::vector<EdgeUse> uses;
      const auto add = [&](const TopoDS_Shape& edge) {
        uses.push_back({TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), edge.Orientation() == TopAbs_REVERSED});
      };
      if (wire.ShapeType() == TopAbs_EDGE)
        add(wire);
      else
        for (TopoDS_Iterator edge(wire); edge.More(); edge.Next())
          add(edge.Value());
      if (uses.empty())
        continue;
      const auto endOf = [](const EdgeUse& use, bool last) {
        return use.reversed == last ? TopExp::FirstVertex(use.edge) : TopExp::LastVertex(use.edge);
      };
      m_plan.wires.push_back({endOf(uses.back(), true).IsSame(endOf(uses.front(), false))});
      for (const EdgeUse& use : uses)
        addCoedge(use, kNone, int(m_plan.wires.size()) - 1);
    }
    for (const TopoDS_Vertex& point : m_points)
      vertexOf(point);
  }

  void adoptEdges()
  {
    std::vector<char> lives(m_before.edges.size(), false);
    for (const Plan::Edge& edge : m_plan.edges)
      for (int parent : edge.descent.parents)
        lives[parent] = true;
    std::vector<std::vector<int>> successors(m_before.faces.size());
    for (int i = 0; i < int(m_plan.faces.size()); ++i)
      for (int parent : m_plan.faces[i].descent.parents)
        successors[parent].push_back(i);

    // The new edges at each face that do not descend from an old edge yet, and the faces at each of these edges.
    std::vector<std::vector<int>> edgesOf(m_plan.faces.size()), facesOf(m_plan.edges.size());
    for (const Plan::Coedge& coedge : m_plan.coedges)
      if (coedge.loop != kNone && m_plan.edges[coedge.edge].descent.parents.empty())
      {
        edgesOf[m_plan.loops[coedge.loop].face].push_back(coedge.edge);
        facesOf[coedge.edge].push_back(m_plan.loops[coedge.loop].face);
      }

    // Two faces may meet in several edges, some of which may have vanished. So old and new edges are paired by their distance, the
    // nearest ones first.
    std::vector<std::tuple<double, int, int>> pairs;   // distance, old edge, new edge
    for (int old = 0; old < int(m_before.edges.size()); ++old)
    {
      const std::vector<int> faces = lives[old] ? std::vector<int>() : m_before.facesAt(*m_before.edges[old]);
      if (faces.empty() || faces.size() > 2)
        continue;
      for (int face : successors[faces[0]])
        for (int edge : edgesOf[face])
        {
          const std::vector<int>& beside = facesOf[edge];
          if (beside.size() != faces.size())
            continue;
          if (beside.size() == 2)
          {
            const std::vector<int>& others = successors[faces[1]];
            if (std::find(others.begin(), others.end(), beside[beside[0] == face ? 1 : 0]) == others.end())
              continue;
          }
          const double apart =
            middleOf(m_before.edges[old]->shape).Distance(middleOf(m_plan.edges[edge].shape)) / kSamePlace;
          pairs.emplace_back(std::round(apart), old, edge);
        }
    }
    std::sort(pairs.begin(), pairs.end());
    for (const auto& [apart, old, edge] : pairs)
      if (std::vector<int>& parents = m_plan.edges[edge].descent.parents; !lives[old] && parents.empty())
      {
        parents.push_back(old);
        lives[old] = true;
      }
  }

  static gp_Pnt middleOf(const TopoDS_Edge& edge)
  {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    return curve.IsNull() ? gp_Pnt() : curve->Value((first + last) / 2);
  }

  // A shell is closed if each of its edges is used an even number of times. A face whose shape has no edges at all is unbounded, so
  // its shell is open.
  void closeShells()
  {
    std::vector<std::vector<int>> uses(m_plan.shells.size());
    std::vector<char> open(m_plan.shells.size(), false);
    for (const Plan::Coedge& coedge : m_plan.coedges)
      if (coedge.loop != kNone)
        uses[m_plan.faces[m_plan.loops[coedge.loop].face].shell].push_back(coedge.edge);
    for (const Plan::Face& face : m_plan.faces)
      if (!TopExp_Explorer(face.shape, TopAbs_EDGE).More())
        open[face.shell] = true;
    for (size_t shell = 0; shell < uses.size(); ++shell)
    {
      std::vector<int>& edges = uses[shell];
      std::sort(edges.begin(), edges.end());
      for (size_t first = 0, last; first < edges.size() && !open[shell]; first = last)
      {
        for (last = first; last < edges.size() && edges[last] == edges[first]; ++last)
        {}
        open[shell] = (last - first) % 2 != 0;
      }
      m_plan.shells[shell].closed = !open[shell];
      if (open[shell] && m_plan.lumps[m_plan.shells[shell].lump].solid)
        throw Standard_Failure("a solid does not close");
    }
  }

  void findSources()
  {
    m_plan.sources.resize(m_outcome.made.size());
    if (std::all_of(m_outcome.made.begin(), m_outcome.made.end(),
                    [](const Made& made) { return made.sources.empty(); }))
      return;
    NCollection_DataMap<TopoDS_Shape, Plan::Source, TopTools_ShapeMapHasher> known;
    const auto bind = [&](const auto& nodes, TopAbs_ShapeEnum kind) {
      for (int i = 0; i < int(nodes.size()); ++i)
        known.Bind(nodes[i]->shape, {kind, i});
    };
    bind(m_before.faces, TopAbs_FACE);
    bind(m_before.edges, TopAbs_EDGE);
    bind(m_before.vertices, TopAbs_VERTEX);
    for (size_t i = 0; i < m_outcome.made.size(); ++i)
      for (const TopoDS_Shape& source : m_outcome.made[i].sources)
        if (const Plan::Source* found = source.IsNull() ? nullptr : known.Seek(source))
          m_plan.sources[i].push_back(*found);
  }

  const Outcome& m_outcome;
  const OldEntities& m_before;
  Plan m_plan;

  std::vector<Plan::Face> m_faces;   // in the order of the shape
  std::vector<Plan::Lump> m_lumps;
  std::vector<Plan::Shell> m_shells;
  std::vector<TopoDS_Shape> m_wires;   // wires and single edges
  std::vector<TopoDS_Vertex> m_points;
  Positions m_facePositions, m_edgePositions, m_vertexPositions;
  Handle(IntTools_Context) m_context;
};

}   // namespace

OldEntities::OldEntities(const Body& changed, const std::vector<const Body*>& tools) : blank(changed)
{
  add(blank);
  for (const Body* tool : tools)
    if (tool && tool != &blank)
      add(*tool);
}

void OldEntities::add(const Body& body)
{
  m_firstFaces.emplace(&body, int(faces.size()));
  faces.insert(faces.end(), body.faces.begin(), body.faces.end());
  edges.insert(edges.end(), body.edges.begin(), body.edges.end());
  vertices.insert(vertices.end(), body.vertices.begin(), body.vertices.end());
}

std::vector<int> OldEntities::facesAt(const Edge& edge) const
{
  std::vector<int> positions;
  for (const Coedge* use : edge.uses)
    if (use->loop)
      positions.push_back(m_firstFaces.at(KelAccess::body(edge)) + int(KelAccess::index(*use->loop->face)));
  return positions;
}

Plan planFor(const Outcome& outcome, const OldEntities& before)
{
  return Planner(outcome, before).run();
}

}   // namespace kel
