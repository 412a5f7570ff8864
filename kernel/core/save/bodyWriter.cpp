/*
 * Collects the parts of an entity in numbered tables and writes them in the order in which the
 * reader needs them. BodyWriter first walks the tree and gives vertices, edges, faces and surfaces
 * their positions. Then it writes the edges into a list of their own, which adds their curves and
 * pcurves to the tables. Only then is the geometry complete and can go out ahead of everything
 * that refers to it. Attributes come last.
 */
#include "bodyFormat.h"
#include "geometryFormat.h"
#include "tree/attribs.h"

#include <BRep_CurveRepresentation.hxx>
#include <BRep_GCurve.hxx>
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

// One less than the first position, so that the stored form, position plus one, becomes 0.
constexpr int kNone = -1;

// Curves or surfaces with their locations, each stored once: edges that share a curve still do so after reading.
template<class Geometry>
class Table
{
public:
  struct Entry
  {
    Handle(Geometry) geometry;
    TopLoc_Location place;
    Range used;         // of a curve: the range that edges use
    TopoDS_Face user;   // of a surface: a face that lies on it

    // Applies the location to a copy of the geometry, so the file needs no locations.
    Handle(Geometry) placed() const
    {
      return place.IsIdentity() ? geometry : Handle(Geometry)::DownCast(geometry->Transformed(place.Transformation()));
    }
  };

  // Looks up by identity of the geometry object and then by location. One surface used at two
  // places has two entries, and equal geometry in two objects is not merged.
  int find(const Handle(Geometry) & geometry, const TopLoc_Location& place) const
  {
    const auto [first, last] = m_positions.equal_range(geometry.get());
    for (auto it = first; it != last; ++it)
      if (m_entries[it->second].place == place)
        return it->second;
    return kNone;
  }

  // The range is added also if the entry is known, so that it takes account of all edges that
  // share the curve. Surfaces pass none.
  int add(const Handle(Geometry) & geometry, const TopLoc_Location& place, const Range& used = {})
  {
    int position = find(geometry, place);
    if (position == kNone)
    {
      position = int(m_entries.size());
      m_positions.emplace(geometry.get(), position);
      m_entries.push_back({geometry, place, {}, {}});
    }
    m_entries[position].used.add(used.first, used.last);
    return position;
  }

  Entry& operator[](int i) { return m_entries[i]; }
  const std::vector<Entry>& entries() const { return m_entries; }

private:
  std::vector<Entry> m_entries;
  // The plain pointers stay valid as keys because the entries hold handles to the same objects.
  std::unordered_multimap<const Geometry*, int> m_positions;
};

// Returns the basis of a trimmed curve. An edge has a range of its own, which may have grown beyond that of the trimmed
// curve.
template<class Piece, class Curve>
Handle(Curve) wholeOf(const Handle(Curve) & curve)
{
  const auto piece = Handle(Piece)::DownCast(curve);
  return piece.IsNull() ? curve : piece->BasisCurve();
}

class BodyWriter
{
public:
  // The order of work differs from that of the output: edges are written to a list before the
  // geometry, because writeEdge() is what finds the curves.
  void run(const ENTITY& entity, ByteWriter& out)
  {
    out.byte(unsigned(add(entity)));
    if (m_vertices.IsEmpty() && m_faces.count() == 0)
      throw Standard_Failure("an empty body cannot be saved");
    ByteList edges, vertices;
    // The maps count from 1, while m_ends and positions in the file count from 0.
    for (int i = 1; i <= m_edges.Extent(); ++i)
      writeEdge(edges.addItem(), TopoDS::Edge(m_edges(i)), m_ends[i - 1]);
    for (int i = 1; i <= m_vertices.Extent(); ++i)
    {
      const TopoDS_Vertex& vertex = TopoDS::Vertex(m_vertices(i));
      ByteWriter& item = vertices.addItem();
      write(item, BRep_Tool::Pnt(vertex));
      item.number(BRep_Tool::Tolerance(vertex));
    }
    writeGeometry(out);
    for (const ByteList* list : {&vertices, &edges, &m_faces, &m_solids, &m_wires})
      list->writeTo(out);
    writeAttribs(out, entity);
  }

private:
  // Enters the entity into the tables and tells its kind. The order of the cases does not matter,
  // but afterwards all faces must be known, since writeOnSurfaces() keeps only pcurves on their
  // surfaces.
  FiledKind add(const ENTITY& entity)
  {
    if (const Body* body = asBody(&entity))
    {
      addParts(*body);
      return FiledKind::body;
    }
    if (const Face* face = asFace(&entity))
    {
      addFace(face->shape);
      return FiledKind::face;
    }
    if (const Edge* edge = asEdge(&entity))
    {
      // A single edge is stored as a wire with one forward use, which is the form that checkKind()
      // of the reader demands.
      writeUses(m_wires.addItem(), {{edgeOf(edge->shape), TopAbs_FORWARD}});
      return FiledKind::edge;
    }
    if (const Vertex* vertex = asVertex(&entity))
    {
      vertexOf(vertex->shape);
      return FiledKind::vertex;
    }
    throw Standard_Failure("only bodies, faces, edges and vertices can be saved");
  }

  // Enters the parts in the order of the tree. Vertices and edges that the tree does not show,
  // such as seams, turn up only in addFace() and so get the positions after the visible ones.
  // Attributes rely on that.
  void addParts(const Body& body)
  {
    for (const Vertex* vertex : body.vertices)
      vertexOf(vertex->shape);
    for (const Edge* edge : body.edges)
      edgeOf(edge->shape);
    for (const Face* face : body.faces)
      addFace(face->shape);
    for (const Lump* lump : body.lumps)
      if (lump->solid)
      {
        ByteWriter& solid = m_solids.addItem();
        solid.whole(lump->shells.size());
        for (const Shell* shell : lump->shells)
        {
          solid.whole(shell->faces.size());
          // The index of the face in the tree serves as its position in the table, so addFace()
          // must have been called in the order of body.faces.
          for (const Face* face : shell->faces)
            solid.whole(KelAccess::index(*face));
        }
      }
    for (const Wire* wire : body.wires)
    {
      std::vector<FiledUse> uses;
      for (const Coedge* use : *wire)
        uses.push_back({edgeOf(use->edge->shape), use->reversed ? TopAbs_REVERSED : TopAbs_FORWARD});
      writeUses(m_wires.addItem(), uses);
    }
  }

  // Adding a known vertex returns its existing index. The map disregards orientation, so both ends
  // of a closed edge get one position.
  int vertexOf(const TopoDS_Vertex& vertex) { return m_vertices.Add(vertex) - 1; }

  int edgeOf(const TopoDS_Edge& edge)
  {
    const int known = m_edges.FindIndex(edge);
    if (known > 0)
      return known - 1;
    TopoDS_Vertex start, end;
    TopExp::Vertices(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), start, end);
    if (start.IsNull() || end.IsNull())
      throw Standard_Failure("an edge without ends cannot be saved");
    // Grows together with m_edges, so that entry i belongs to the edge with index i + 1. The ends
    // are those of the forward edge, and each use stores its own direction.
    m_ends.push_back({vertexOf(start), vertexOf(end)});
    return m_edges.Add(edge) - 1;
  }

  void addFace(const TopoDS_Face& face)
  {
    TopLoc_Location place;
    // The surface comes without its location, which is entered beside it. So faces on the same
    // surface at the same place share an entry.
    const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, place);
    const int position = m_surfaces.add(surface, place);
    m_surfaces[position].user = face;
    ByteList borders;
    // The loops are taken from the forward face, and its real orientation goes into the flags. The
    // reader turns the face after adding the loops.
    for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      // A face can also contain single vertices, which are not saved as loops.
      if (wire.Value().ShapeType() != TopAbs_WIRE)
        continue;
      std::vector<FiledUse> uses;
      // The iterator combines the orientation of the wire with that of the edge. So the direction
      // of the wire is not lost, although the file has no field for it.
      for (TopoDS_Iterator edge(wire.Value()); edge.More(); edge.Next())
        if (const FiledUse use{edgeOf(TopoDS::Edge(edge.Value())), edge.Value().Orientation()};
            use.orientation != TopAbs_EXTERNAL)
          uses.push_back(use);
      refuseCrowdedVertices(uses, m_ends);
      // A loop may have nothing left after external edges are dropped, and the reader refuses
      // empty ones.
      if (!uses.empty())
        writeUses(borders.addItem(), uses);
    }
    ByteWriter& out = m_faces.addItem();
    out.whole(position);
    out.number(BRep_Tool::Tolerance(face));
    out.byte(kReversedFace * (face.Orientation() == TopAbs_REVERSED) |
             kNaturalRestriction * BRep_Tool::NaturalRestriction(face));
    borders.writeTo(out);
  }

  static void writeUses(ByteWriter& out, const std::vector<FiledUse>& uses)
  {
    out.whole(uses.size());
    // Edge 5 reversed becomes 5 * 4 + 1 = 21, which readUses() takes apart again.
    for (const FiledUse& use : uses)
      out.whole(uint64_t(use.edge) << 2 | use.orientation);
  }

  static void writeRange(ByteWriter& out, const Range& range)
  {
    out.number(range.first);
    out.number(range.last);
  }

  void writeEdge(ByteWriter& out, const TopoDS_Edge& edge, const FiledEnds& ends)
  {
    Range range;
    // addCurve() also fills the range, so it must come before the range is written. Without a
    // curve it returns kNone, which is stored as 0.
    out.whole(addCurve(edge, range) + 1);
    writeRange(out, range);
    out.number(BRep_Tool::Tolerance(edge));
    out.byte(kSameParameter * BRep_Tool::SameParameter(edge) | kSameRange * BRep_Tool::SameRange(edge) |
             kDegenerated * BRep_Tool::Degenerated(edge));
    out.whole(ends.start);
    out.whole(ends.end);
    writeOnSurfaces(out, edge, range);
  }

  int addCurve(const TopoDS_Edge& edge, Range& range)
  {
    TopLoc_Location place;
    const Handle(Geom_Curve)& curve = BRep_Tool::Curve(edge, place, range.first, range.last);
    if (!curve.IsNull())
      return m_curves.add(wholeOf<Geom_TrimmedCurve>(curve), place, range);
    if (!BRep_Tool::Degenerated(edge))
      throw Standard_Failure("an edge without a curve cannot be saved");
    // There is no curve to supply the range here, so it is asked for separately.
    BRep_Tool::Range(edge, range.first, range.last);
    return kNone;
  }

  // Writes the pcurves of an edge on surfaces of the saved faces. Omits those for faces that no longer exist, which an
  // edge may still have.
  void writeOnSurfaces(ByteWriter& out, const TopoDS_Edge& edge, const Range& edgeRange)
  {
    ByteList places, smooth;
    const Handle(BRep_TEdge) core = Handle(BRep_TEdge)::DownCast(edge.TShape());
    for (const Handle(BRep_CurveRepresentation) & form : core->Curves())
    {
      if (!form->IsCurveOnSurface() && !form->IsRegularity())
        continue;
      // Only looks up and adds nothing, so surfaces without a saved face are left out. The
      // location of the edge is combined with that of the entry to match the place under which
      // addFace() entered the surface.
      const int surface = m_surfaces.find(form->Surface(), edge.Location() * form->Location());
      if (surface == kNone)
        continue;
      if (form->IsCurveOnSurface())
      {
        Range range;
        Handle(BRep_GCurve)::DownCast(form)->Range(range.first, range.last);
        const auto add = [&](const Handle(Geom2d_Curve) & curve) {
          return m_curves2d.add(wholeOf<Geom2d_TrimmedCurve>(curve), {}, range);
        };
        ByteWriter& item = places.addItem();
        item.whole(surface);
        item.whole(add(form->PCurve()));
        item.whole(form->IsCurveOnClosedSurface() ? add(form->PCurve2()) + 1 : 0);
        // Compared exactly, because the reader puts the range of the edge in place of an omitted
        // one.
        const bool isSame = range.first == edgeRange.first && range.last == edgeRange.last;
        item.byte(isSame);
        if (!isSame)
          writeRange(item, range);
      }
      // C0 is omitted, since the reader assumes it for seams. For a seam both surfaces are the
      // same, and readSmooth() recognises it by the two equal positions.
      if (form->IsRegularity() && form->Continuity() != GeomAbs_C0)
        if (const int other = m_surfaces.find(form->Surface2(), edge.Location() * form->Location2()); other != kNone)
        {
          ByteWriter& item = smooth.addItem();
          item.whole(surface);
          item.whole(other);
          item.byte(form->Continuity());
        }
    }
    // The limit is on the sum of both lists, while the reader applies it to each, so what passes
    // here passes there as well.
    refuseCrowdedEdge(places.count() + smooth.count());
    places.writeTo(out);
    smooth.writeTo(out);
  }

  void writeGeometry(ByteWriter& out) const
  {
    out.whole(m_curves.entries().size());
    for (const auto& entry : m_curves.entries())
      writeCurve(out, entry.placed(), entry.used);
    out.whole(m_curves2d.entries().size());
    // Pcurves were entered without a location, so none has to be applied.
    for (const auto& entry : m_curves2d.entries())
      writeCurve2d(out, entry.geometry, entry.used);
    out.whole(m_surfaces.entries().size());
    for (const auto& entry : m_surfaces.entries())
      writeSurface(out, entry.placed(), entry.user);
  }

  // --- attributes ---

  static bool isFiled(const KelAttribs& set)
  {
    // A set may hold other things that are not saved. If it has nothing else, the entity is stored
    // as having none.
    return set.color || set.material || set.mapper || set.visualStyle || !set.numbers.empty() || !set.names.empty();
  }

  static void writeSet(ByteWriter& out, const KelAttribs& set)
  {
    out.byte(kColor * set.color.has_value() | kMaterial * set.material.has_value() | kMapper * set.mapper.has_value() |
             kVisualStyle * set.visualStyle.has_value());
    if (set.color)
      out.whole(*set.color);
    if (set.material)
      out.whole(*set.material);
    if (set.mapper)
    {
      // A negative value goes through 16 bits without a sign: -1 is written as 65,535, and the
      // reader's cast makes it -1 again.
      for (int16_t kind : set.mapper->kinds)
        out.whole(uint16_t(kind));
      for (double value : set.mapper->matrix)
        out.uncheckedNumber(value);
    }
    if (set.visualStyle)
      out.whole(*set.visualStyle);
    out.whole(set.numbers.size());
    for (const auto& [name, value] : set.numbers)
    {
      out.text(name);
      out.whole(uint64_t(value));
    }
    out.whole(set.names.size());
    for (const VxModeler::NamingId& name : set.names)
      for (uint32_t part : {name.step, name.a, name.b})
        out.whole(part);
  }

  // Writes each set of attributes once, so that entities which share it still do so after reading.
  static void writeAttribs(ByteWriter& out, const ENTITY& entity)
  {
    // Sets and references are gathered separately in one pass, because all sets must stand before
    // the first reference.
    ByteList sets;
    std::unordered_map<const KelAttribs*, size_t> positions{{nullptr, 0}};
    ByteWriter references;
    const auto refer = [&](const ENTITY& one) {
      const KelAttribs* set = KelAccess::attribs(one).get();
      // The null entry takes 0, so the first real set gets 1. If the body has no set and its faces
      // have A, B and A, the references are 0 for the body and 1, 2, 1 for the faces. A null set
      // is never new, so it is not dereferenced.
      const auto [known, isNew] = positions.emplace(set && isFiled(*set) ? set : nullptr, positions.size());
      if (isNew)
        writeSet(sets.addItem(), *set);
      references.whole(known->second);
    };
    const auto referAll = [&](const auto& nodes) {
      references.whole(nodes.size());
      for (const auto* node : nodes)
        refer(*node);
    };
    refer(entity);
    // The reader expects these three lists for a body only. They cover the visible parts, which
    // are the first in each table.
    if (const Body* body = asBody(&entity))
    {
      referAll(body->faces);
      referAll(body->edges);
      referAll(body->vertices);
    }
    sets.writeTo(out);
    out.append(references);
  }

  using Shapes = NCollection_IndexedMap<TopoDS_Shape, TopTools_ShapeMapHasher>;

  // Indexed maps keep the order of insertion, and that order gives the positions in the file.
  Shapes m_vertices, m_edges;
  std::vector<FiledEnds> m_ends;   // of each edge
  ByteList m_faces, m_solids, m_wires;
  Table<Geom_Curve> m_curves;
  Table<Geom2d_Curve> m_curves2d;
  Table<Geom_Surface> m_surfaces;
};

}   // namespace

void writeEntity(ByteWriter& out, const ENTITY& entity)
{
  BodyWriter().run(entity, out);
}

}   // namespace kel
