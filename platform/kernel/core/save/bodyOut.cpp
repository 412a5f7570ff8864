/*
 * Turns a body, or a single face, edge or vertex, into the tables of the save form. Everything is
 * gathered first: entities get positions as they are met, then each edge is asked for its curve
 * and for what it knows of the gathered surfaces. Only the byte for the kind goes out before that;
 * the tables follow one by one. Positions count from 0 and do not change once given, so the tables
 * can refer to each other by them. A failure is thrown, possibly after some bytes have been
 * written.
 */
#include "bodyForm.h"

#include "attribs.h"
#include "bodyParts.h"
#include "geometryForm.h"
#include "geometryParts.h"

#include <BRep_CurveRepresentation.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <NCollection_IndexedMap.hxx>
#include <TopExp.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <unordered_map>

namespace kel {
namespace {

constexpr int kNone = -1;

// Geometry at its place, each once: edges that were cut from one curve go on sharing it.
template<class Geometry>
class Table
{
public:
  struct Entry
  {
    Handle(Geometry) geometry;
    TopLoc_Location place;
    // Gathers the ranges of the edges on the curve, so it is complete only when findCurves is
    // through.
    Range used;         // of a curve
    TopoDS_Face user;   // of a surface
  };

  // Looks for the same object at the same place, not for equal geometry: two equal circles that
  // are separate objects get two entries, and so does one object at two places. A pointer can
  // therefore occur several times, and the place decides.
  int find(const Handle(Geometry) & geometry, const TopLoc_Location& place) const
  {
    const auto [first, last] = m_positions.equal_range(geometry.get());
    for (auto it = first; it != last; ++it)
      if (m_entries[it->second].place == place)
        return it->second;
    return kNone;
  }

  // Gives the known position or appends. Entries are not removed, so a position stays good, but a
  // reference from operator[] lasts only until the next entry is added, because the vector may
  // move.
  int add(const Handle(Geometry) & geometry, const TopLoc_Location& place = {})
  {
    const int known = find(geometry, place);
    if (known != kNone)
      return known;
    m_positions.emplace(geometry.get(), int(m_entries.size()));
    m_entries.push_back({geometry, place, {}, {}});
    return int(m_entries.size()) - 1;
  }

  Entry& operator[](int i) { return m_entries[i]; }
  const std::vector<Entry>& entries() const { return m_entries; }

private:
  std::vector<Entry> m_entries;
  std::unordered_multimap<const Geometry*, int> m_positions;
};

// An edge on a surface. A seam runs there twice.
struct OnSurface
{
  int surface = kNone;
  int curves[2] = {kNone, kNone};
  Range range;
};

// Two surfaces that pass into each other smoothly along an edge.
struct Smooth
{
  int surfaces[2];
  GeomAbs_Shape continuity;
};

struct Stretch
{
  int curve = kNone;   // an edge without length may have none
  Range range;
};

struct EdgeRecord
{
  Stretch own;
  std::vector<OnSurface> onSurfaces;
  std::vector<Smooth> smooth;
};

struct FaceRecord
{
  TopoDS_Face shape;
  int surface;
  std::vector<std::vector<FiledUse>> wires;
};

// An edge has a range of its own, which may have grown beyond the piece of a curve that it was made on.
template<class Piece, class Curve>
Handle(Curve) wholeOf(const Handle(Curve) & curve)
{
  // A trimmed curve runs by the parameters of its basis, so the range of the edge fits the whole
  // curve unchanged.
  const auto piece = Handle(Piece)::DownCast(curve);
  return piece.IsNull() ? curve : piece->BasisCurve();
}

class BodyOut
{
public:
  BodyOut(ByteWriter& out, const ENTITY& entity) : m_out(out), m_entity(entity) {}

  // The order matters: collect has to enter all surfaces before findCurves asks the edges about
  // them, and the ranges that findCurves gathers have to be complete before writeGeometry uses
  // them. The tables of entities refer only to tables written before them.
  void run()
  {
    m_out.byte(unsigned(collect()));
    if (m_vertices.IsEmpty() && m_faces.empty())
      throw Standard_Failure("an empty body cannot be saved");
    findCurves();

    writeGeometry();
    writeVertices();
    writeEdges();
    writeFaces();
    writeSolids();
    writeWires();
    writeAttribs();
  }

private:
  FiledKind collect()
  {
    if (const Body* body = asBody(&m_entity))
    {
      collect(*body);
      return FiledKind::body;
    }
    if (const Face* face = asFace(&m_entity))
    {
      addFace(face->shape);
      return FiledKind::face;
    }
    if (const Edge* edge = asEdge(&m_entity))
    {
      // A lone edge is filed as a wire with one use; edgeOf brings in its vertices.
      m_wires.push_back({{edgeOf(edge->shape), TopAbs_FORWARD}});
      return FiledKind::edge;
    }
    if (const Vertex* vertex = asVertex(&m_entity))
    {
      vertexOf(vertex->shape);
      return FiledKind::vertex;
    }
    throw Standard_Failure("only bodies, faces, edges and vertices can be saved");
  }

  // Vertices and edges of the tree come before the faces, so that their positions follow the tree
  // and the lists of attributes match them. With faces first, edges would be numbered as the
  // borders run. What the tree does not list is added behind, when an edge or a face mentions it.
  void collect(const Body& body)
  {
    for (const Vertex* vertex : body.vertices)
      vertexOf(vertex->shape);
    for (const Edge* edge : body.edges)
      edgeOf(edge->shape);
    for (const Face* face : body.faces)
      addFace(face->shape);
    for (const Lump* lump : body.lumps)
      if (lump->solid)
        m_solids.push_back(lump);
    for (const Wire* wire : body.wires)
    {
      std::vector<FiledUse>& uses = m_wires.emplace_back();
      for (const Coedge* use : *wire)
        uses.push_back({edgeOf(use->edge->shape), use->reversed ? TopAbs_REVERSED : TopAbs_FORWARD});
    }
  }

  // The map compares shapes without their orientation and counts from 1. So a vertex met forward
  // and reversed has one position, and the first is 0.
  int vertexOf(const TopoDS_Vertex& vertex) { return m_vertices.Add(vertex) - 1; }

  // Adds an edge with its ends when it is first met. m_ends grows in step with m_edges, one item
  // for each, so known edges have to return early. The ends are read from the forward edge,
  // because FiledUse swaps them for a reversed use. A closed edge has the same position twice.
  int edgeOf(const TopoDS_Edge& edge)
  {
    const int known = m_edges.FindIndex(edge);
    if (known > 0)
      return known - 1;
    TopoDS_Vertex start, end;
    TopExp::Vertices(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), start, end);
    if (start.IsNull() || end.IsNull())
      throw Standard_Failure("an edge without ends cannot be saved");
    m_ends.push_back({vertexOf(start), vertexOf(end)});
    return m_edges.Add(edge) - 1;
  }

  void addFace(const TopoDS_Face& shape)
  {
    TopLoc_Location place;
    const Handle(Geom_Surface)& surface = BRep_Tool::Surface(shape, place);
    FaceRecord face{shape, m_surfaces.add(surface, place), {}};
    // Faces on one surface share its entry, and the last of them stays there as its user.
    m_surfaces[face.surface].user = shape;
    // Read as if the face were forward, since its reversal is filed as a flag and would otherwise
    // count twice. The iterators pass the orientation of a wire on to its edges, so none is filed
    // for the wire itself.
    for (TopoDS_Iterator wire(shape.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      if (wire.Value().ShapeType() != TopAbs_WIRE)
        continue;
      std::vector<FiledUse> uses;
      // The edge enters the table before its orientation is looked at, so an external one gets a
      // position although the border leaves it out.
      for (TopoDS_Iterator edge(wire.Value()); edge.More(); edge.Next())
        if (const FiledUse use{edgeOf(TopoDS::Edge(edge.Value())), edge.Value().Orientation()};
            use.orientation != TopAbs_EXTERNAL)
          uses.push_back(use);
      refuseCrowds(uses, m_ends);
      if (!uses.empty())
        face.wires.push_back(std::move(uses));
    }
    m_faces.push_back(std::move(face));
  }

  // Keeps the order of m_edges: record i belongs to the edge at position i, which the map holds at
  // i + 1.
  void findCurves()
  {
    for (int i = 1; i <= m_edges.Extent(); i++)
    {
      const TopoDS_Edge& edge = TopoDS::Edge(m_edges(i));
      m_edgeRecords.push_back({addCurve(edge), {}, {}});
      findSurfaces(edge, m_edgeRecords.back());
    }
  }

  Stretch addCurve(const TopoDS_Edge& edge)
  {
    Stretch own;
    TopLoc_Location place;
    const Handle(Geom_Curve)& curve = BRep_Tool::Curve(edge, place, own.range.first, own.range.last);
    if (!curve.IsNull())
    {
      own.curve = m_curves.add(wholeOf<Geom_TrimmedCurve>(curve), place);
      m_curves[own.curve].used.add(own.range.first, own.range.last);
      return own;
    }
    if (!BRep_Tool::Degenerated(edge))
      throw Standard_Failure("an edge without a curve cannot be saved");
    // Without a curve in space, as at the tip of a cone, the range comes from the curve on a
    // surface.
    BRep_Tool::Range(edge, own.range.first, own.range.last);
    return own;
  }

  // Among those of the faces at hand. What an edge remembers of faces that are gone is left behind.
  void findSurfaces(const TopoDS_Edge& edge, EdgeRecord& record)
  {
    const Handle(BRep_TEdge) core = Handle(BRep_TEdge)::DownCast(edge.TShape());
    for (BRep_ListIteratorOfListOfCurveRepresentation it(core->Curves()); it.More(); it.Next())
    {
      const Handle(BRep_CurveRepresentation)& form = it.Value();
      if (!form->IsCurveOnSurface() && !form->IsRegularity())
        continue;
      // The place in the edge's list is relative to the edge. Multiplied by the edge's own it is
      // the one under which addFace has entered the surface.
      const int surface = m_surfaces.find(form->Surface(), edge.Location() * form->Location());
      if (surface == kNone)
        continue;
      if (form->IsCurveOnSurface())
      {
        OnSurface on;
        on.surface = surface;
        Handle(BRep_GCurve)::DownCast(form)->Range(on.range.first, on.range.last);
        on.curves[0] = addOnSurface(form->PCurve(), on.range);
        on.curves[1] = form->IsCurveOnClosedSurface() ? addOnSurface(form->PCurve2(), on.range) : kNone;
        record.onSurfaces.push_back(on);
      }
      // Not an else: a curve on a closed surface also answers as a regularity, between the surface
      // and itself. So a smooth seam on the surface at position 2 gives one item with two curves
      // in onSurfaces and the pair 2, 2 in smooth. C0 promises no smoothness and is left out.
      if (form->IsRegularity() && form->Continuity() != GeomAbs_C0)
      {
        const int other = m_surfaces.find(form->Surface2(), edge.Location() * form->Location2());
        if (other != kNone)
          record.smooth.push_back({surface, other, form->Continuity()});
      }
    }
    // Both lists count together: 600 surfaces and 401 smooth pairs make 1001, one more than kCrowd
    // allows, and are refused.
    refuseCrowd(record.onSurfaces.size() + record.smooth.size());
  }

  int addOnSurface(const Handle(Geom2d_Curve) & curve, const Range& range)
  {
    // This curve runs in the parameters of a surface and has no place in space, so the object
    // alone identifies it.
    const int position = m_curves2d.add(wholeOf<Geom2d_TrimmedCurve>(curve));
    m_curves2d[position].used.add(range.first, range.last);
    return position;
  }

  // --- writing ---

  template<class Geometry>
  static Handle(Geometry) placed(const typename Table<Geometry>::Entry& entry)
  {
    // Transformed gives a moved copy, so geometry that other shapes may share is not touched.
    return entry.place.IsIdentity()
             ? entry.geometry
             : Handle(Geometry)::DownCast(entry.geometry->Transformed(entry.place.Transformation()));
  }

  void writeGeometry()
  {
    m_out.whole(m_curves.entries().size());
    for (const auto& entry : m_curves.entries())
      writeCurve(m_out, placed<Geom_Curve>(entry), entry.used);
    m_out.whole(m_curves2d.entries().size());
    for (const auto& entry : m_curves2d.entries())
      writeCurve2d(m_out, entry.geometry, entry.used);
    m_out.whole(m_surfaces.entries().size());
    for (const auto& entry : m_surfaces.entries())
      writeSurface(m_out, placed<Geom_Surface>(entry), entry.user);
  }

  void writeRange(const Range& range)
  {
    m_out.number(range.first);
    m_out.number(range.last);
  }

  void writeVertices()
  {
    m_out.whole(m_vertices.Extent());
    for (int i = 1; i <= m_vertices.Extent(); i++)
    {
      const TopoDS_Vertex& vertex = TopoDS::Vertex(m_vertices(i));
      write(m_out, BRep_Tool::Pnt(vertex));
      m_out.number(BRep_Tool::Tolerance(vertex));
    }
  }

  void writeEdges()
  {
    m_out.whole(m_edges.Extent());
    for (int i = 0; i < m_edges.Extent(); i++)
    {
      const TopoDS_Edge& edge = TopoDS::Edge(m_edges(i + 1));
      const EdgeRecord& record = m_edgeRecords[i];
      // One higher, so that kNone, which is -1, becomes 0 and the first curve becomes 1.
      m_out.whole(record.own.curve + 1);
      writeRange(record.own.range);
      m_out.number(BRep_Tool::Tolerance(edge));
      // A bool times its flag is the flag or 0: an edge with the same parameter and range that has
      // a length gives 1 | 2 | 0 = 3.
      m_out.byte(kSameParameter * BRep_Tool::SameParameter(edge) | kSameRange * BRep_Tool::SameRange(edge) |
                 kNoLength * BRep_Tool::Degenerated(edge));
      m_out.whole(m_ends[i].start);
      m_out.whole(m_ends[i].end);
      m_out.whole(record.onSurfaces.size());
      for (const OnSurface& on : record.onSurfaces)
      {
        m_out.whole(on.surface);
        // Written as it is, because each item has a first curve; only the second may be missing
        // and is written one higher.
        m_out.whole(on.curves[0]);
        m_out.whole(on.curves[1] + 1);
        // Compared exactly, so a range that differs only in its last digit is still written out.
        const bool sameRange = on.range.first == record.own.range.first && on.range.last == record.own.range.last;
        m_out.byte(sameRange);
        if (!sameRange)
          writeRange(on.range);
      }
      m_out.whole(record.smooth.size());
      for (const Smooth& smooth : record.smooth)
      {
        m_out.whole(smooth.surfaces[0]);
        m_out.whole(smooth.surfaces[1]);
        m_out.byte(smooth.continuity);
      }
    }
  }

  void writeFaces()
  {
    m_out.whole(m_faces.size());
    for (const FaceRecord& face : m_faces)
    {
      m_out.whole(face.surface);
      m_out.number(BRep_Tool::Tolerance(face.shape));
      m_out.byte(kReversedFace * (face.shape.Orientation() == TopAbs_REVERSED) |
                 kNaturalBorders * BRep_Tool::NaturalRestriction(face.shape));
      m_out.whole(face.wires.size());
      for (const std::vector<FiledUse>& wire : face.wires)
        write(m_out, wire);
    }
  }

  void writeSolids()
  {
    m_out.whole(m_solids.size());
    for (const Lump* solid : m_solids)
    {
      m_out.whole(solid->shells.size());
      for (const Shell* shell : solid->shells)
      {
        m_out.whole(shell->faces.size());
        // The index has to equal the position in m_faces, which holds because collect adds the
        // faces in the order of body.faces.
        for (const Face* face : shell->faces)
          m_out.whole(KelAccess::index(*face));
      }
    }
  }

  void writeWires()
  {
    m_out.whole(m_wires.size());
    for (const std::vector<FiledUse>& wire : m_wires)
      write(m_out, wire);
  }

  // --- attributes ---

  static bool isFiled(const KelAttribs& set)
  {
    // A set in which nothing is filled in counts as none, and its entities get the reference 0.
    return set.color || set.material || set.mapper || set.visualStyle || !set.numbers.empty() || !set.names.empty();
  }

  void writeSet(const KelAttribs& set)
  {
    // Tells the reader which of the optional values follow; they come in the order of the lines
    // below.
    m_out.byte(kColor * set.color.has_value() | kMaterial * set.material.has_value() |
               kMapper * set.mapper.has_value() | kVisualStyle * set.visualStyle.has_value());
    if (set.color)
      m_out.whole(*set.color);
    if (set.material)
      m_out.whole(*set.material);
    if (set.mapper)
    {
      // Through uint16_t a negative kind stays small: -1 is filed as 65535.
      for (int16_t kind : set.mapper->kinds)
        m_out.whole(uint16_t(kind));
      for (double value : set.mapper->matrix)
        m_out.bits(value);
    }
    if (set.visualStyle)
      m_out.whole(*set.visualStyle);
    m_out.whole(set.numbers.size());
    for (const auto& [name, value] : set.numbers)
    {
      m_out.text(name);
      m_out.whole(uint64_t(value));
    }
    m_out.whole(set.names.size());
    for (const VxModeler::NamingId& name : set.names)
    {
      m_out.whole(name.step);
      m_out.whole(name.a);
      m_out.whole(name.b);
    }
  }

  // Entities share sets, and go on sharing them.
  void writeAttribs()
  {
    std::vector<const KelAttribs*> sets;
    std::unordered_map<const KelAttribs*, int> positions;
    // The sets are numbered while the entities are walked through, but have to stand before the
    // references to them. So the references wait in a writer of their own.
    ByteWriter references;
    const auto refer = [&](const ENTITY& entity) {
      const KelAttribs* set = KelAccess::attribs(entity).get();
      if (!set || !isFiled(*set))
      {
        references.whole(0);
        return;
      }
      // A new set gets the next number, counted from 1; a known one keeps its own. Three entities
      // with set A, no set and A again give 1, 0, 1.
      const auto [known, added] = positions.emplace(set, int(sets.size()) + 1);
      if (added)
        sets.push_back(set);
      references.whole(known->second);
    };

    const auto referAll = [&](const auto& nodes) {
      references.whole(nodes.size());
      for (const auto* node : nodes)
        refer(*node);
    };

    refer(m_entity);
    // Lists follow the tree, so edges and vertices that were only found through faces get no
    // reference.
    if (const Body* body = asBody(&m_entity))
    {
      referAll(body->faces);
      referAll(body->edges);
      referAll(body->vertices);
    }
    m_out.whole(sets.size());
    for (const KelAttribs* set : sets)
      writeSet(*set);
    m_out.append(references);
  }

  using Shapes = NCollection_IndexedMap<TopoDS_Shape, TopTools_ShapeMapHasher>;

  ByteWriter& m_out;
  const ENTITY& m_entity;
  Shapes m_vertices, m_edges;
  std::vector<FiledEnds> m_ends;   // of each edge
  std::vector<EdgeRecord> m_edgeRecords;
  std::vector<FaceRecord> m_faces;
  std::vector<const Lump*> m_solids;
  std::vector<std::vector<FiledUse>> m_wires;
  Table<Geom_Curve> m_curves;
  Table<Geom2d_Curve> m_curves2d;
  Table<Geom_Surface> m_surfaces;
};

}   // namespace

void writeEntity(ByteWriter& out, const ENTITY& entity)
{
  BodyOut(out, entity).run();
}

}   // namespace kel
