/*
 * Joins sheets along free edges that coincide within a tolerance, so that the faces on both sides
 * share one edge and its vertices. Free edges of the blank go into a grid, and those of the tool
 * are looked up in it; each match becomes a joint. The joints decide which vertices merge, which
 * common edge replaces each pair and which faces are rebuilt. The patch stitcher uses the same
 * grid only to tell whether a patch meets earlier ones, and leaves the joining to a later call,
 * which merges the collected patches pair by pair.
 */
#include "stitch.h"

#include "../alarm.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepLib.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace kel {

namespace {

// A free edge, stored forward so that its start and end follow the parameter of its curve. Whether
// two borders run opposite ways is judged by this direction, not by the orientation the edge has
// in its face.
struct Border
{
  TopoDS_Edge edge;
  gp_Pnt start, end;
  gp_Pnt between;   // midpoint of the line between the ends

  explicit Border(const TopoDS_Edge& border) : edge(TopoDS::Edge(border.Oriented(TopAbs_FORWARD)))
  {
    const BRepAdaptor_Curve curve(edge);
    start = curve.Value(curve.FirstParameter());
    end = curve.Value(curve.LastParameter());
    // The midpoint does not depend on the direction: ends at x = 0 and x = 4 give 2 either way, so
    // edges that run opposite ways are still found in the same place.
    between.SetXYZ((start.XYZ() + end.XYZ()) / 2);
  }
};

// Finds free edges by their position, in a grid of cubes twice as wide as the tolerance.
class BorderFinder
{
public:
  explicit BorderFinder(double near) : m_near(near) {}

  void add(const Border& border) { m_borders.emplace(cellOf(border.between), border); }

  // Returns a free edge that coincides with this one, or null. `reversed` tells whether it runs the other way.
  const Border* find(const Border& border, bool& reversed) const
  {
    // If both ends lie within the tolerance of each other, so do the midpoints. That is at most
    // half the width of a cell, so the cell itself and its direct neighbours are enough. With a
    // tolerance of 0.01, midpoints at 0.019 and 0.021 fall into cells 0 and 1.
    const Cell middle = cellOf(border.between);
    const auto same = [&](const gp_Pnt& a, const gp_Pnt& b) { return a.SquareDistance(b) < m_near * m_near; };
    for (int dx : {0, -1, 1})
      for (int dy : {0, -1, 1})
        for (int dz : {0, -1, 1})
        {
          // The first match is returned, which need not be the closest. The pointer leads into the
          // map and stays valid when more borders are added.
          const auto [first, last] = m_borders.equal_range({middle[0] + dx, middle[1] + dy, middle[2] + dz});
          for (auto found = first; found != last; ++found)
            if (const Border& other = found->second;
                ((same(other.start, border.start) && same(other.end, border.end)) ||
                 (same(other.start, border.end) && same(other.end, border.start))) &&
                runsAlong(border, other, reversed))
              return &other;
        }
    return nullptr;
  }

private:
  // True if the edges also coincide at two points between their ends: with the same ends, they may still be different
  // curves. Equal curves may have different parametrisations.
  bool runsAlong(const Border& border, const Border& other, bool& reversed) const
  {
    const BRepAdaptor_Curve curve(border.edge);
    const double first = curve.FirstParameter(), length = curve.LastParameter() - first;
    double otherFirst, otherLast, places[2];
    const Handle(Geom_Curve) line = BRep_Tool::Curve(other.edge, otherFirst, otherLast);
    for (int i : {0, 1})
    {
      // Projecting points at one and two thirds of the length makes the test independent of the
      // parametrisation. No foot within the range of the other edge counts as a miss.
      const GeomAPI_ProjectPointOnCurve foot(curve.Value(first + length * (i + 1) / 3), line, otherFirst, otherLast);
      if (foot.NbPoints() == 0 || foot.LowerDistance() > m_near)
        return false;
      places[i] = foot.LowerDistanceParameter();
    }
    // The order of the feet gives the direction, even for closed edges, whose ends tell nothing.
    // Feet at parameters 0.7 and 0.3 mean that the edges run opposite ways.
    reversed = places[0] > places[1];
    return true;
  }

  using Cell = std::array<double, 3>;   // whole numbers

  Cell cellOf(const gp_Pnt& p) const
  {
    // Rounding down keeps cells equally wide on both sides of zero: with a width of 1, -0.2
    // belongs to cell -1 and 0.2 to cell 0.
    const double width = 2 * m_near;
    return {std::floor(p.X() / width), std::floor(p.Y() / width), std::floor(p.Z() / width)};
  }

  double m_near;
  std::multimap<Cell, Border> m_borders;
};

// Joins vertices that meet into one: an old one if its tolerance covers them all, otherwise a new one with a wider
// tolerance.
class JoinedVertices
{
public:
  // Links the root of the second vertex to that of the first, whose position the joined vertex
  // will take. Only roots are linked, and never to themselves, so the links form no cycle. All
  // calls must come before join().
  void meet(const TopoDS_Vertex& a, const TopoDS_Vertex& b)
  {
    const TopoDS_Vertex one = rootOf(a), other = rootOf(b);
    if (!one.IsSame(other))
      m_roots.Bind(other, one);
    m_all.Add(a);
    m_all.Add(b);
  }

  void join()
  {
    TopTools_DataMapOfShapeShape joined;
    for (int i = 1; i <= m_all.Extent(); ++i)
    {
      const TopoDS_Vertex vertex = TopoDS::Vertex(m_all(i)), root = rootOf(vertex);
      // A vertex at the root's place covers this one if its tolerance spans the distance and this
      // vertex's own tolerance. If the root has 0.001 and another vertex with 0.001 lies 0.004
      // away, the reach is 0.005 and a wider vertex is made; a later reach of 0.003 keeps that
      // one.
      const double reach = BRep_Tool::Pnt(vertex).Distance(BRep_Tool::Pnt(root)) + BRep_Tool::Tolerance(vertex);
      const TopoDS_Shape* known = joined.Seek(root);
      const TopoDS_Vertex now = TopoDS::Vertex(known ? *known : root);
      if (reach <= 1.01 * BRep_Tool::Tolerance(now))
      {
        if (!known)
          joined.Bind(root, root);
        continue;
      }
      TopoDS_Vertex wider;
      BRep_Builder().MakeVertex(wider, BRep_Tool::Pnt(root), reach);
      joined.UnBind(root);
      joined.Bind(root, wider);
    }
    // A second pass is needed because a root's vertex may still be replaced by a wider one until
    // all vertices have been seen.
    for (int i = 1; i <= m_all.Extent(); ++i)
      m_joined.Bind(m_all(i), joined.Find(rootOf(TopoDS::Vertex(m_all(i)))));
  }

  // Returns a vertex that is in no joint unchanged, as it does any vertex before join(). The
  // orientation is that of the argument, so the result still starts or ends the same edge.
  TopoDS_Vertex at(const TopoDS_Vertex& vertex) const
  {
    const TopoDS_Shape* joined = m_joined.Seek(vertex);
    return joined ? TopoDS::Vertex(joined->Oriented(vertex.Orientation())) : vertex;
  }

  // Other edges that end at a joined vertex must take it over too, not only the edges of the
  // joints.
  void replaceIn(BRepTools_ReShape& changes) const
  {
    for (int i = 1; i <= m_all.Extent(); ++i)
      if (const TopoDS_Vertex vertex = TopoDS::Vertex(m_all(i).Oriented(TopAbs_FORWARD)); !at(vertex).IsSame(vertex))
        changes.Replace(vertex, at(vertex));
  }

  // This also finds faces that only have a corner at a joint. Their edges end at a replaced
  // vertex, so they have to be rebuilt as well.
  bool touch(const TopoDS_Shape& face) const
  {
    for (TopExp_Explorer vertex(face, TopAbs_VERTEX); vertex.More(); vertex.Next())
      if (m_all.Contains(vertex.Current()))
        return true;
    return false;
  }

private:
  TopoDS_Vertex rootOf(TopoDS_Vertex vertex) const
  {
    while (const TopoDS_Shape* root = m_roots.Seek(vertex))
      vertex = TopoDS::Vertex(*root);
    return vertex;
  }

  TopTools_IndexedMapOfShape m_all;
  TopTools_DataMapOfShapeShape m_roots, m_joined;
};

std::vector<TopoDS_Edge> borderOf(const FacesAtEdges& facesAt)
{
  std::vector<TopoDS_Edge> border;
  // Degenerated edges have no curve in space, which a border needs.
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (facesAt(i).Extent() == 1 && !BRep_Tool::Degenerated(TopoDS::Edge(facesAt.FindKey(i))))
      border.push_back(TopoDS::Edge(facesAt.FindKey(i)));
  return border;
}

// Two free edges of different sheets that coincide.
struct Joint
{
  // The first border belongs to the blank, the second to the tool.
  Border own, other;
  TopoDS_Face ownFace, otherFace;   // beside these edges
  bool reversed;                    // the borders run opposite ways
};

// True when both faces lie on the same side of the joint, one over the other.
bool foldsBack(const Joint& joint)
{
  // If the side of either face cannot be found, the joint does not count as folded.
  const auto own = sideAt(joint.ownFace, joint.own.edge), other = sideAt(joint.otherFace, joint.other.edge);
  return own && other && own->into.Angle(other->into) < kSmoothAngle;
}

// Returns an edge that lies on the faces of both sheets.
TopoDS_Edge commonEdge(const Joint& joint, const JoinedVertices& vertices)
{
  double first, last, otherFirst, otherLast;
  BRep_Tool::Range(joint.own.edge, first, last);
  const Handle(Geom2d_Curve) given =
    BRep_Tool::CurveOnSurface(joint.other.edge, joint.otherFace, otherFirst, otherLast);
  // Reversing works in place, so without the copy it would change the curve of the tool's own
  // edge.
  Handle(Geom2d_Curve) curve = Handle(Geom2d_Curve)::DownCast(given->Copy());
  if (joint.reversed)
  {
    curve->Reverse();
    // Reversal swaps the ends of the range: on a line, 2 to 5 becomes -5 to -2, so the new first
    // parameter comes from the old last one.
    const double end = given->ReversedParameter(otherFirst);
    otherFirst = given->ReversedParameter(otherLast);
    otherLast = end;
  }
  // The curve on the other face must have the range of the blank's edge, whose curves the common
  // edge keeps. Here -5 to -2 might become 0 to 3.
  if (std::abs(first - otherFirst) > kNothing || std::abs(last - otherLast) > kNothing)
    GeomLib::SameRange(Precision::PConfusion(), curve, otherFirst, otherLast, first, last, curve);

  const BRep_Builder builder;
  // The copy keeps the curves and the range but has no vertices, so the joined ones can be put in
  // and the blank's edge stays as it is.
  TopoDS_Edge edge = TopoDS::Edge(joint.own.edge.EmptyCopied());
  for (TopoDS_Iterator vertex(joint.own.edge); vertex.More(); vertex.Next())
    builder.Add(edge, vertices.at(TopoDS::Vertex(vertex.Value())));
  TopLoc_Location location;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(joint.otherFace, location);
  builder.UpdateEdge(edge, curve, surface, location, BRep_Tool::Tolerance(edge));
  // BRepLib skips edges that carry this flag. Clearing it makes the call below fit the added curve
  // to the one in space.
  builder.SameParameter(edge, false);
  const Alarm alarm;
  BRepLib::SameParameter(edge, BRep_Tool::Tolerance(edge));
  return edge;
}

// The tolerance grows with the sheet but does not fall below the precision of the modeller.
double nearFor(const TopoDS_Shape& sheet)
{
  return std::max(kBorderShare * sizeOf(sheet), Precision::Confusion());
}

std::vector<Joint> jointsBetween(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double near)
{
  const FacesAtEdges blankFaces = facesAtEdges(blank), toolFaces = facesAtEdges(tool);
  const auto faceAt = [](const FacesAtEdges& faces, const TopoDS_Edge& edge) {
    return TopoDS::Face(faces.FindFromKey(edge).First());
  };
  BorderFinder finder(near);
  for (const TopoDS_Edge& edge : borderOf(blankFaces))
    finder.add(Border(edge));
  std::vector<Joint> joints;
  TopTools_MapOfShape taken;
  for (const TopoDS_Edge& edge : borderOf(toolFaces))
  {
    const Border border(edge);
    bool reversed = false;
    const Border* own = finder.find(border, reversed);
    // Each edge of the blank takes part in one joint at most; a further edge of the tool at the
    // same place stays free. The border is copied because the finder ends with this function.
    if (own && taken.Add(own->edge))
      joints.push_back({*own, border, faceAt(blankFaces, own->edge), faceAt(toolFaces, edge), reversed});
  }
  return joints;
}

// True if one of the other edges ends on one of the borders, but not at an end of that border.
bool anyEndsWithin(const std::vector<TopoDS_Edge>& borders, const std::vector<TopoDS_Edge>& others, double near)
{
  return std::any_of(borders.begin(), borders.end(), [&](const TopoDS_Edge& border) {
    double first, last;
    const Handle(Geom_Curve) line = BRep_Tool::Curve(border, first, last);
    const Bnd_Box box = boxOf(border);
    const auto contains = [&](const gp_Pnt& corner) {
      // Corners near an end of the border are left to the joints. With a tolerance of 0.01, a
      // corner 0.005 from an end is ignored, while one in the middle counts if it is on the curve
      // to within the modeller's precision.
      if (box.IsOut(corner) || line->Value(first).Distance(corner) < near || line->Value(last).Distance(corner) < near)
        return false;
      const GeomAPI_ProjectPointOnCurve foot(corner, line, first, last);
      return foot.NbPoints() > 0 && foot.LowerDistance() < Precision::Confusion();
    };
    return std::any_of(others.begin(), others.end(), [&](const TopoDS_Edge& other) {
      return contains(BRep_Tool::Pnt(TopExp::FirstVertex(other))) ||
             contains(BRep_Tool::Pnt(TopExp::LastVertex(other)));
    });
  });
}

// True if an edge of one sheet ends within one of the other. These may coincide for a part of their length, which no
// joint covers.
bool meetWithinBorders(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double near)
{
  const std::vector<TopoDS_Edge> others = borderOf(facesAtEdges(tool));
  std::vector<TopoDS_Edge> own = borderOf(facesAtEdges(blank));
  const Bnd_Box reach = boxOf(tool);
  own.erase(std::remove_if(own.begin(), own.end(), [&](const TopoDS_Edge& edge) { return boxOf(edge).IsOut(reach); }),
            own.end());
  // Both directions are needed: if one edge spans 0 to 10 and the other 2 to 5, only the ends of
  // the second lie within the first.
  return anyEndsWithin(own, others, near) || anyEndsWithin(others, own, near);
}

JoinedVertices joinedVerticesOf(const std::vector<Joint>& joints)
{
  JoinedVertices vertices;
  for (const Joint& joint : joints)
  {
    const TopoDS_Vertex first = TopExp::FirstVertex(joint.other.edge), last = TopExp::LastVertex(joint.other.edge);
    // The blank's vertex comes first, so it becomes the root and the tool's vertex moves to it.
    vertices.meet(TopExp::FirstVertex(joint.own.edge), joint.reversed ? last : first);
    vertices.meet(TopExp::LastVertex(joint.own.edge), joint.reversed ? first : last);
  }
  vertices.join();
  return vertices;
}

// Joins free edges that coincide into one, with common vertices. The faces beside them take it over; all others stay as
// they are.
Outcome stitchWithin(double near, const TopoDS_Shape& blank, const TopoDS_Shape& tool, Contact contact)
{
  // This status means that there is nothing to join here, which together() accepts, unlike other
  // failures.
  const Outcome apart = failure("the sheets do not meet along their borders", Velt::NotApplicable);
  const std::vector<Joint> joints = jointsBetween(blank, tool, near);
  if (joints.empty() || (contact == Contact::onlyAtFreeEdges && std::any_of(joints.begin(), joints.end(), foldsBack)))
    return apart;

  // The vertices must be joined before any common edge is built, because these edges end at the
  // joined ones.
  const JoinedVertices vertices = joinedVerticesOf(joints);
  const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
  for (const Joint& joint : joints)
  {
    const TopoDS_Edge common = commonEdge(joint, vertices);
    changes->Replace(joint.own.edge, common);
    // The common edge runs like the blank's. Where the tool's ran the other way, it is put in
    // reversed, so that the wires of the tool's faces keep their direction.
    changes->Replace(joint.other.edge, joint.reversed ? common.Reversed() : TopoDS_Shape(common));
  }
  vertices.replaceIn(*changes);

  const Bnd_Box reach = boxOf(tool);
  std::vector<TopoDS_Shape> faces, changed, beside;   // `beside`: changed faces of the blank
  // If contact is allowed only at free edges, an unjoined face of the blank whose box reaches that
  // of the tool is enough to refuse, without an exact test. Joined faces are tested exactly below.
  for (const TopoDS_Shape* sheet : {&blank, &tool})
    for (const TopoDS_Shape& face : entitiesOf(*sheet, TopAbs_FACE))
      if (vertices.touch(face))
      {
        faces.push_back(changes->Apply(face));
        changed.push_back(faces.back());
        if (sheet == &blank)
          beside.push_back(faces.back());
      }
      else if (contact == Contact::onlyAtFreeEdges && sheet == &blank && !boxOf(face).IsOut(reach))
        return apart;
      else
        faces.push_back(face);
  // Only rebuilt faces are checked; the others are passed on as they were.
  if (const std::string flaw = flawOf(compoundOf(changed)); !flaw.empty())
    return failure(flaw);
  if (contact == Contact::onlyAtFreeEdges &&
      (meetWithinBorders(blank, tool, near) || crossEachOther(compoundOf(beside), changes->Apply(tool), false)))
    return apart;
  return sameEntities(compoundOf(faces), changes->History());
}

// Joins two groups of patches where they meet.
Outcome together(Outcome one, Outcome other, double near)
{
  // Starts from an empty history and merges those of both groups, so that earlier joints are still
  // traced after this one.
  Outcome both = sameEntities(compoundOf({one.shape, other.shape}), new BRepTools_History);
  for (const Outcome* part : {&one, &other})
    if (!part->history.IsNull())
      both.history->Merge(part->history);
  Outcome joints = stitchWithin(near, one.shape, other.shape, Contact::anywhere);
  if (joints.status == Velt::NotApplicable)
    return both;   // patches between them may follow
  return then(std::move(both), std::move(joints));
}

}   // namespace

Outcome stitch(const TopoDS_Shape& blank, const TopoDS_Shape& tool, Contact contact)
{
  // The tool alone sets the tolerance, however large the blank is.
  return stitchWithin(nearFor(tool), blank, tool, contact);
}

// What fitOf() has found out about a patch, kept so that add() need not search again.
struct PatchStitcher::Fit
{
  TopoDS_Shape patch;
  std::vector<TopoDS_Shape> met;   // free edges of other patches that it meets
  std::vector<Border> free;        // its own free edges that meet no other patch
};

// Borders are never removed from the finder. One that has got a partner is listed in `met`
// instead, and is free only while it is not there. The tolerance stays that of the first patch.
struct PatchStitcher::State
{
  double near;
  BorderFinder borders;
  TopTools_MapOfShape met;
  std::vector<TopoDS_Shape> patches;
};

PatchStitcher::PatchStitcher(const TopoDS_Shape& first)
  : m_state(new State{nearFor(first), BorderFinder(nearFor(first)), {}, {first}})
{
  for (const TopoDS_Edge& edge : borderOf(facesAtEdges(first)))
    m_state->borders.add(Border(edge));
}

PatchStitcher::~PatchStitcher() = default;

bool PatchStitcher::hasSizeOf(const TopoDS_Shape& patch) const
{
  // Compares sizes by their tolerances. If the first patch has 0.01, a patch with 0.03 is
  // accepted, and one with 0.05 or 0.002 is not.
  const double ratio = nearFor(patch) / m_state->near;
  return ratio > 0.25 && ratio < 4;
}

// Returns null if the patch meets no free edge of the others. Nothing is changed, so a patch can
// be tried without being added.
std::shared_ptr<const PatchStitcher::Fit> PatchStitcher::fitOf(const TopoDS_Shape& patch) const
{
  const auto fit = std::make_shared<Fit>();
  fit->patch = patch;
  for (const TopoDS_Edge& edge : borderOf(facesAtEdges(patch)))
  {
    const Border border(edge);
    bool reversed = false;
    const Border* other = m_state->borders.find(border, reversed);
    // An edge that already has a partner cannot take another, so the border counts as free.
    if (other && !m_state->met.Contains(other->edge))
      fit->met.push_back(other->edge);
    else
      fit->free.push_back(border);
  }
  return fit->met.empty() ? nullptr : fit;
}

// The fit should be made after the last patch was added, since each addition changes which edges
// are free.
void PatchStitcher::add(const Fit& fit)
{
  for (const TopoDS_Shape& edge : fit.met)
    m_state->met.Add(edge);
  for (const Border& border : fit.free)
    m_state->borders.add(border);
  m_state->patches.push_back(fit.patch);
}

Outcome PatchStitcher::joined() const
{
  std::vector<Outcome> groups;
  for (const TopoDS_Shape& patch : m_state->patches)
    groups.push_back(sameEntities(patch));
  // Joins neighbours in rounds, so five groups become three, then two, then one. A patch thus goes
  // through few joints even if there are many patches. The constructor supplies the first patch,
  // so there is always a group to return.
  while (groups.size() > 1)
  {
    std::vector<Outcome> larger;
    for (size_t i = 0; i + 1 < groups.size(); i += 2)
    {
      larger.push_back(together(std::move(groups[i]), std::move(groups[i + 1]), m_state->near));
      if (larger.back().status != Velt::Ok)
        return larger.back();
    }
    // A group without a partner moves on to the next round unchanged.
    if (groups.size() % 2)
      larger.push_back(std::move(groups.back()));
    groups = std::move(larger);
  }
  return std::move(groups.front());
}

// Returns the patches side by side, without common edges.
Outcome PatchStitcher::unjoined() const
{
  return sameEntities(compoundOf(m_state->patches));
}

}   // namespace kel
