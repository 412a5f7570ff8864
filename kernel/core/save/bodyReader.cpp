/*
 * Rebuilds shapes from the saved tables and then makes an entity with its tree from them.
 * BodyReader reads the tables strictly in the order of the format, because each one refers by
 * position to those before it, and it throws at the first thing that does not fit. Its result, a
 * FiledEntity, still has no tree. makeEntity() creates that from the shape, and attach() then
 * brings the saved attributes to the new nodes.
 */
#include "bodyFormat.h"
#include "edgeCheck.h"
#include "geometryFormat.h"
#include "tree/attribs.h"

#include <BRep_Builder.hxx>
#include <BRep_CurveOn2Surfaces.hxx>
#include <BRep_CurveOnClosedSurface.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>

namespace kel {
namespace {

// Reads one entity and is then used up, because run() moves the result out of it. The lists of
// shapes and those about them grow in step: position i in m_ends and m_surfacesOf belongs to edge
// i, in m_used to vertex i, in m_taken to face i.
class BodyReader
{
public:
  // The budget of claimBytes() is the size of the data before anything has been read.
  explicit BodyReader(ByteReader& in) : m_in(in), m_unclaimedBytes(in.bytesLeft()) {}

  FiledEntity run()
  {
    m_filed.kind = FiledKind(m_in.wholeBelow(size_t(FiledKind::count)));
    readGeometry();
    readVertices();
    readEdges();
    // The checker has now been given all vertices, edges and pcurves. This comes before any face
    // is built on them.
    m_check.finish();
    readFaces();
    m_builder.MakeCompound(m_all);
    readSolids();
    // Faces that no solid has claimed go straight into the compound, and so do vertices without an
    // edge below. An edge gets into the compound only through a face or a wire.
    for (size_t i = 0; i < m_filed.faces.size(); ++i)
      if (!m_taken[i])
        m_builder.Add(m_all, m_filed.faces[i]);
    readWires();
    for (size_t i = 0; i < m_used.size(); ++i)
      if (!m_used[i])
        m_builder.Add(m_all, m_filed.vertices[i]);
    m_filed.shape = m_all;
    checkKind();
    readAttribs();
    // The result is a member, which a plain return would copy.
    return std::move(m_filed);
  }

private:
  // Least size of an item of each table, in bytes.
  enum Least { kCurve = 49, kCurve2d = 33, kSurface = 74, kVertex = 32, kEdge = 30, kFace = 11, kSet = 3 };

  // Least number of bytes that the data must have for each face and each use of an edge, see claimBytes(). Their own entries are
  // shorter, but they need geometry elsewhere in the data. So damaged data cannot request any number of them.
  enum Share { kPerFace = 32, kPerUse = 8 };

  // Takes bytes from a budget that faces, loops and wires share. A face with one loop of four
  // edges costs 32 + 4 * 8 = 64 bytes, so 6,400 bytes of data allow at most 100 of them.
  void claimBytes(size_t bytes)
  {
    if (bytes > m_unclaimedBytes)
      throw Standard_Failure("there are more faces than the data can describe");
    m_unclaimedBytes -= bytes;
  }

  Range readRange()
  {
    const double first = m_in.number();
    return {first, m_in.number()};
  }

  double readTolerance()
  {
    const double tolerance = m_in.number();
    // Written as a negation so that it also refuses NaN, for which every comparison is false.
    if (!(tolerance >= 0))
      throw Standard_Failure("a tolerance is below zero");
    return tolerance;
  }

  void readGeometry()
  {
    for (int count = m_in.count(kCurve); count > 0; --count)
      m_curves.push_back(readCurve(m_in));
    for (int count = m_in.count(kCurve2d); count > 0; --count)
      m_curves2d.push_back(readCurve2d(m_in));
    for (int count = m_in.count(kSurface); count > 0; --count)
      m_surfaces.push_back(readSurface(m_in));
  }

  void readVertices()
  {
    for (int count = m_in.count(kVertex); count > 0; --count)
    {
      const gp_Pnt point = read<gp_Pnt>(m_in);
      const double tolerance = readTolerance();
      m_check.addVertex(point, tolerance);
      m_builder.MakeVertex(m_filed.vertices.emplace_back(), point, tolerance);
    }
    // All start as false. readEdges() sets those of its ends, and run() adds the rest as single
    // points.
    m_used.resize(m_filed.vertices.size());
  }

  void readEdges()
  {
    for (int count = m_in.count(kEdge); count > 0; --count)
    {
      // The position is stored plus one: 3 means m_curves[2], and 0 means that there is no curve.
      const int curvePlace = m_in.wholeBelow(m_curves.size() + 1);
      const Handle(Geom_Curve) curve = curvePlace > 0 ? m_curves[curvePlace - 1] : nullptr;
      const Range range = readRange();
      const double tolerance = readTolerance();
      const int flags = m_in.wholeBelow(kEdgeFlagsEnd);
      const int start = m_in.wholeBelow(m_used.size()), end = m_in.wholeBelow(m_used.size());
      const bool hasLength = !(flags & kDegenerated);
      // Only a degenerated edge may lack a curve, and such an edge must begin and end at the same
      // vertex.
      if (hasLength && curve.IsNull())
        throw Standard_Failure("an edge has no curve");
      if (!hasLength && start != end)
        throw Standard_Failure("an edge without length has two ends");
      const TopoDS_Vertex &first = m_filed.vertices[start], &last = m_filed.vertices[end];
      // The ends are judged by the largest of the three tolerances, so a loose vertex may lie
      // farther from the curve than the edge's own tolerance allows.
      m_check.beginEdge(curve, range, BRep_Tool::Pnt(first), BRep_Tool::Pnt(last),
                        std::max({tolerance, BRep_Tool::Tolerance(first), BRep_Tool::Tolerance(last)}),
                        flags & kSameParameter);

      TopoDS_Edge& edge = m_filed.edges.emplace_back();
      if (curve.IsNull())
        m_builder.MakeEdge(edge);
      else
        m_builder.MakeEdge(edge, curve, tolerance);
      // An edge made without a curve gets its tolerance here.
      m_builder.UpdateEdge(edge, tolerance);
      // This sets the range of all curves that the edge has so far. It must come before
      // readOnSurfaces(), or it would overwrite the ranges of pcurves that differ from that of the
      // edge.
      m_builder.Range(edge, range.first, range.last);
      // The orientation tells the engine which vertex is the start (forward) and which the end
      // (reversed), also if both are the same vertex.
      m_builder.Add(edge, first.Oriented(TopAbs_FORWARD));
      m_builder.Add(edge, last.Oriented(TopAbs_REVERSED));
      m_used[start] = m_used[end] = true;
      m_ends.push_back({start, end});
      readOnSurfaces(edge, range);
      m_builder.SameRange(edge, flags & kSameRange);
      m_builder.SameParameter(edge, flags & kSameParameter);
      m_builder.Degenerated(edge, !hasLength);
      edge.Closed(start == end);
    }
  }

  // Reads the pcurves of an edge. They are put into the edge directly, because the builder would search through all
  // existing ones for each new one.
  void readOnSurfaces(const TopoDS_Edge& edge, const Range& edgeRange)
  {
    BRep_ListOfCurveRepresentation& forms = Handle(BRep_TEdge)::DownCast(edge.TShape())->ChangeCurves();
    // Gets an entry for every edge, even one without pcurves, because readFaces() looks it up by
    // the position of the edge.
    std::vector<int>& surfaces = m_surfacesOf.emplace_back();
    const int count = m_in.count(4);
    refuseCrowdedEdge(size_t(count));
    for (int i = 0; i < count; ++i)
    {
      const int place = m_in.wholeBelow(m_surfaces.size());
      const Handle(Geom_Surface)& surface = m_surfaces[place];
      const Handle(Geom2d_Curve)& curve = m_curves2d[m_in.wholeBelow(m_curves2d.size())];
      const int second = m_in.wholeBelow(m_curves2d.size() + 1);
      const Range range = m_in.flag() ? edgeRange : readRange();
      // A pcurve on a plane can be left out without loss if it does not fit. All its fields have
      // been read by now, so the next item starts at the right place, but the surface is not noted
      // in m_surfacesOf. readFaces() does not ask for it on planes.
      if (isPlane(surface) && !m_check.pcurveFits(curve, range, surface))
        continue;
      m_check.checkPcurve(curve, range, surface);
      Handle(BRep_CurveOnSurface) form;
      // Along a seam the edge has two pcurves on one surface, with a common range. The seam starts
      // as C0, and readSmooth() raises that if a continuity was saved.
      if (second > 0)
      {
        m_check.checkPcurve(m_curves2d[second - 1], range, surface);
        form = new BRep_CurveOnClosedSurface(curve, m_curves2d[second - 1], surface, {}, GeomAbs_C0);
      }
      else
        form = new BRep_CurveOnSurface(curve, surface, {});
      form->SetRange(range.first, range.last);
      forms.Append(form);
      surfaces.push_back(place);
    }
    readSmooth(forms);
  }

  // Reads how smoothly surfaces meet along the edge. It runs after the pcurves are in the list,
  // because it may have to find a seam among them.
  void readSmooth(BRep_ListOfCurveRepresentation& forms)
  {
    const int count = m_in.count(3);
    refuseCrowdedEdge(size_t(count));
    for (int i = 0; i < count; ++i)
    {
      const Handle(Geom_Surface)& one = m_surfaces[m_in.wholeBelow(m_surfaces.size())];
      const Handle(Geom_Surface)& other = m_surfaces[m_in.wholeBelow(m_surfaces.size())];
      const auto continuity = GeomAbs_Shape(m_in.wholeBelow(GeomAbs_CN + 1));
      // The same surface twice means a seam, whose continuity is kept in its pair of pcurves. Two
      // different surfaces, or a seam that is not found, get an entry of their own.
      const auto seam = one != other ? forms.end() : std::find_if(forms.begin(), forms.end(), [&](const auto& form) {
        return form->IsCurveOnClosedSurface() && form->Surface() == one;
      });
      if (seam != forms.end())
        (*seam)->Continuity(continuity);
      else
        forms.Append(new BRep_CurveOn2Surfaces(one, other, {}, {}, continuity));
    }
  }

  // Passes a count on unless it is zero. The writer leaves out empty loops, so none are expected
  // here.
  static int notNone(int count)
  {
    if (count == 0)
      throw Standard_Failure("a border, wire, shell or solid is empty");
    return count;
  }

  // Reads the uses of edges that form a loop or a wire. The two low bits are the orientation and
  // the rest is the position of the edge: 21 is edge 5, reversed, since 21 = 5 * 4 + 1.
  std::vector<FiledUse> readUses()
  {
    std::vector<FiledUse> uses;
    for (int count = notNone(m_in.count(1)); count > 0; --count)
    {
      const int code = m_in.wholeBelow(m_filed.edges.size() << 2);
      // Two bits can hold four orientations, but the writer omits external uses.
      if ((code & 3) == TopAbs_EXTERNAL)
        throw Standard_Failure("an edge is used in no way that there is");
      uses.push_back({code >> 2, TopAbs_Orientation(code & 3)});
    }
    claimBytes(uses.size() * kPerUse);
    return uses;
  }

  // Builds a wire from copies of the edges that differ only in orientation. The copies share the
  // underlying edge, which is what joins neighbouring faces.
  TopoDS_Wire wireOf(const std::vector<FiledUse>& uses) const
  {
    TopoDS_Wire wire;
    m_builder.MakeWire(wire);
    for (const FiledUse& use : uses)
      m_builder.Add(wire, m_filed.edges[use.edge].Oriented(use.orientation));
    return wire;
  }

  // True if the surface is a plane. Edges need no pcurve there, because the engine computes it by itself.
  static bool isPlane(const Handle(Geom_Surface) & surface)
  {
    // A trimmed plane counts as a plane too, so the basis of a patch is looked at.
    const auto patch = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface);
    return (patch.IsNull() ? surface : patch->BasisSurface())->IsKind(STANDARD_TYPE(Geom_Plane));
  }

  void readFaces()
  {
    const int count = m_in.count(kFace);
    // Claimed for all faces at once, before the first is made.
    claimBytes(size_t(count) * kPerFace);
    for (int i = 0; i < count; ++i)
    {
      const int surface = m_in.wholeBelow(m_surfaces.size());
      const double tolerance = readTolerance();
      const int flags = m_in.wholeBelow(kFaceFlagsEnd);
      TopoDS_Face face;
      m_builder.MakeFace(face, m_surfaces[surface], tolerance);
      m_builder.NaturalRestriction(face, flags & kNaturalRestriction);
      const bool plane = isPlane(m_surfaces[surface]);
      for (int wires = m_in.count(2); wires > 0; --wires)
      {
        const std::vector<FiledUse> uses = readUses();
        // Elsewhere than on planes, every edge of a loop must have brought a pcurve on exactly
        // this surface, or the face could not be bounded.
        for (const FiledUse& use : uses)
          if (const std::vector<int>& known = m_surfacesOf[use.edge];
              !plane && std::find(known.begin(), known.end(), surface) == known.end())
            throw Standard_Failure("an edge has no curve on its face");
        refuseCrowdedVertices(uses, m_ends);
        m_builder.Add(face, wireOf(uses));
      }
      // The face is turned only after its loops are in. The writer takes them from the face in
      // forward orientation, and adding them to a reversed face would turn them as well.
      if (flags & kReversedFace)
        face.Reverse();
      m_filed.faces.push_back(face);
    }
    m_taken.resize(m_filed.faces.size());
  }

  void readSolids()
  {
    for (int solids = m_in.count(3); solids > 0; --solids)
    {
      TopoDS_Solid solid;
      m_builder.MakeSolid(solid);
      for (int shells = notNone(m_in.count(2)); shells > 0; --shells)
      {
        TopoDS_Shell shell;
        m_builder.MakeShell(shell);
        for (int faces = notNone(m_in.count(1)); faces > 0; --faces)
        {
          const int face = m_in.wholeBelow(m_filed.faces.size());
          // Each face may be named once in all solids together, so a repetition within one shell
          // is refused too.
          if (std::exchange(m_taken[face], true))
            throw Standard_Failure("a face bounds two solids");
          m_builder.Add(shell, m_filed.faces[face]);
        }
        shell.Closed(true);
        m_builder.Add(solid, shell);
      }
      m_builder.Add(m_all, solid);
    }
  }

  void readWires()
  {
    m_wires = m_in.count(2);
    for (int i = 0; i < m_wires; ++i)
    {
      const std::vector<FiledUse> uses = readUses();
      // A wire must be a chain: its uses are forward or reversed, have length, and start where the
      // previous one ends. With edge 0 from vertex 0 to 1 and edge 1 from 2 to 1, the uses "0
      // forward, 1 reversed" lead from 0 through 1 to 2.
      for (size_t k = 0; k < uses.size(); ++k)
        if (uses[k].orientation > TopAbs_REVERSED || BRep_Tool::Degenerated(m_filed.edges[uses[k].edge]) ||
            (k > 0 && uses[k - 1].end(m_ends) != uses[k].start(m_ends)))
          throw Standard_Failure("the edges of a wire do not follow each other");
      m_builder.Add(m_all, wireOf(uses));
    }
  }

  // Compares the tables with the kind that was announced. A single edge comes as a wire with one
  // use, because the compound would otherwise not contain it. A body needs at least a face or a
  // vertex.
  void checkKind() const
  {
    const size_t faces = m_filed.faces.size(), edges = m_filed.edges.size(), vertices = m_filed.vertices.size();
    const bool fits = m_filed.kind == FiledKind::body   ? faces > 0 || vertices > 0
                      : m_filed.kind == FiledKind::face ? faces == 1 && m_wires == 0
                      : m_filed.kind == FiledKind::edge ? faces == 0 && edges == 1 && m_wires == 1
                                                        : vertices == 1 && edges == 0 && faces == 0;
    if (!fits)
      throw Standard_Failure("an entity is not what it says it is");
  }

  // --- attributes ---

  FiledEntity::Attribs readSet()
  {
    // The fields must be read in the order of writeSet(). Values that the flags do not announce
    // stay unset, while both lists are always there, if only with a count of 0.
    KelAttribs set;
    const int flags = m_in.wholeBelow(kAttribFlagsEnd);
    if (flags & kColor)
      set.color = uint32_t(m_in.whole());
    if (flags & kMaterial)
      set.material = m_in.whole();
    if (flags & kMapper)
    {
      set.mapper.emplace();
      for (int16_t& kind : set.mapper->kinds)
        kind = int16_t(m_in.whole());
      for (double& value : set.mapper->matrix)
        value = m_in.uncheckedNumber();
    }
    if (flags & kVisualStyle)
      set.visualStyle = m_in.whole();
    for (int count = m_in.count(2); count > 0; --count)
    {
      std::string name = m_in.text();
      set.numbers.emplace_back(std::move(name), Int64(m_in.whole()));
    }
    for (int count = m_in.count(3); count > 0; --count)
    {
      VxModeler::NamingId& name = set.names.emplace_back();
      for (uint32_t* part : {&name.step, &name.a, &name.b})
        *part = uint32_t(m_in.whole());
    }
    return std::make_shared<const KelAttribs>(std::move(set));
  }

  // Reads the sets first and then the references to them. Sets are shared pointers, so entities
  // that refer to the same position share one set again.
  void readAttribs()
  {
    const auto countTo = [&](size_t most, size_t bytesEach) {
      const int count = m_in.count(bytesEach);
      if (size_t(count) > most)
        throw Standard_Failure("there are more attributes than entities");
      return count;
    };
    std::vector<FiledEntity::Attribs> sets(1);   // the first one stands for none
    // The one more is for the set of the entity itself.
    const size_t entities = m_filed.faces.size() + m_filed.edges.size() + m_filed.vertices.size() + 1;
    for (int count = countTo(entities, kSet); count > 0; --count)
      sets.push_back(readSet());
    const auto readOne = [&] { return sets[m_in.wholeBelow(sets.size())]; };
    m_filed.attribs = readOne();
    if (m_filed.kind != FiledKind::body)
      return;
    // There may be fewer attributes than shapes, because seams and the like have none and stand at
    // the end of their lists. More are refused, so attach() can use the same index for both.
    const auto readAll = [&](std::vector<FiledEntity::Attribs>& attribs, size_t most) {
      for (int count = countTo(most, 1); count > 0; --count)
        attribs.push_back(readOne());
    };
    readAll(m_filed.faceAttribs, m_filed.faces.size());
    readAll(m_filed.edgeAttribs, m_filed.edges.size());
    readAll(m_filed.vertexAttribs, m_filed.vertices.size());
  }

  ByteReader& m_in;
  size_t m_unclaimedBytes;
  FiledEntity m_filed;
  BRep_Builder m_builder;
  EdgeCheck m_check;
  std::vector<Handle(Geom_Curve)> m_curves;
  std::vector<Handle(Geom2d_Curve)> m_curves2d;
  std::vector<Handle(Geom_Surface)> m_surfaces;
  std::vector<FiledEnds> m_ends;                // of each edge
  std::vector<std::vector<int>> m_surfacesOf;   // surfaces on which each edge has a pcurve
  std::vector<char> m_used;                     // whether an edge has the vertex
  std::vector<char> m_taken;                    // whether a solid has the face
  // Kept for checkKind(), because the wires themselves go directly into the compound.
  int m_wires = 0;
  TopoDS_Compound m_all;
};

// Gives the nodes of a tree the attributes of their shapes. Nodes and shapes are nearly always in the same order, so
// few must be searched for.
template<class Shape, class Node>
void attach(const std::vector<FiledEntity::Attribs>& attribs, const std::vector<Shape>& shapes,
            const std::vector<Node*>& nodes)
{
  // Shapes whose node is not at the same position. Orientation does not matter in the comparison
  // or in the map.
  TopTools_DataMapOfShapeInteger elsewhere;
  for (size_t i = 0; i < attribs.size(); ++i)
    if (i < nodes.size() && nodes[i]->shape.IsSame(shapes[i]))
      KelAccess::attribs(*nodes[i]) = attribs[i];
    else
      elsewhere.Bind(shapes[i], int(i));
  // The second pass runs over all nodes, since a misplaced shape can be anywhere. A shape that no
  // node has loses its attributes without an error.
  if (!elsewhere.IsEmpty())
    for (Node* node : nodes)
      if (const int* place = elsewhere.Seek(node->shape))
        KelAccess::attribs(*node) = attribs[*place];
}

}   // namespace

FiledEntity readEntity(ByteReader& in)
{
  return BodyReader(in).run();
}

ENTITY* makeEntity(const FiledEntity& filed)
{
  // A face, edge or vertex has no lists of attributes for parts, so only its own set is passed on.
  if (filed.kind != FiledKind::body)
  {
    ENTITY* piece = createPiece(filed.shape);
    if (piece)
      KelAccess::attribs(*piece) = filed.attribs;
    return piece;
  }
  Outcome outcome;
  outcome.shape = filed.shape;
  // Gives each face its position in the file as its number, which tells create() the order of the
  // faces.
  for (size_t i = 0; i < filed.faces.size(); ++i)
    outcome.made.push_back({filed.faces[i], Role::ordinal, uint32_t(i), 0, {}});
  BODY* made = nullptr;
  if (create(made, std::move(outcome)) != Velt::Ok || !made)
    return nullptr;
  Body* body = static_cast<Body*>(made);
  KelAccess::attribs(*body) = filed.attribs;
  for (Face* face : body->faces)
    KelAccess::attribs(*face) = nullptr;   // removes the origins that they got from the entries of `made`
  // Has to follow the loop above, which would otherwise clear the attributes of the faces again.
  attach(filed.faceAttribs, filed.faces, body->faces);
  attach(filed.edgeAttribs, filed.edges, body->edges);
  attach(filed.vertexAttribs, filed.vertices, body->vertices);
  return body;
}

}   // namespace kel
