#include "collisions.h"

#include "../boolean/implicitSurface.h"
#include "../budget.h"
#include "../measure/nearest.h"
#include "../restorable.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../spans.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <vector>

namespace kel {

namespace {

// Relative position of two surfaces. Only two planes or two parallel cylinders can be `apart` or the `same`; all other pairs count
// as `crossing`.
enum class Relation { apart, same, crossing };

Relation relationOf(const BRepAdaptor_Surface& a, const BRepAdaptor_Surface& b)
{
  const double least = Precision::Confusion();
  const auto parallel = [](const gp_Dir& first, const gp_Dir& second) { return first.IsParallel(second, kRounding); };
  if (a.GetType() == GeomAbs_Plane && b.GetType() == GeomAbs_Plane)
  {
    if (!parallel(a.Plane().Axis().Direction(), b.Plane().Axis().Direction()))
      return Relation::crossing;
    return a.Plane().Distance(b.Plane().Location()) > least ? Relation::apart : Relation::same;
  }
  if (a.GetType() != GeomAbs_Cylinder || b.GetType() != GeomAbs_Cylinder)
    return Relation::crossing;
  const gp_Cylinder first = a.Cylinder(), second = b.Cylinder();
  if (!parallel(first.Axis().Direction(), second.Axis().Direction()))
    return Relation::crossing;
  const double between = gp_Lin(first.Axis()).Distance(second.Location());
  const double inside = std::abs(first.Radius() - second.Radius());
  if (between > first.Radius() + second.Radius() + least || between < inside - least)
    return Relation::apart;
  return between < least && inside < least ? Relation::same : Relation::crossing;
}

// True if the first surface is a plane that meets the other one in a single curve.
bool crossOnce(const BRepAdaptor_Surface& plane, const BRepAdaptor_Surface& other)
{
  if (plane.GetType() != GeomAbs_Plane)
    return false;
  const gp_Dir normal = plane.Plane().Axis().Direction();
  switch (other.GetType())
  {
  case GeomAbs_Plane:
  case GeomAbs_Sphere: return true;
  case GeomAbs_Cylinder: return !normal.IsNormal(other.Cylinder().Axis().Direction(), kParallel);
  case GeomAbs_Cone: return normal.IsParallel(other.Cone().Axis().Direction(), kParallel);
  case GeomAbs_SurfaceOfExtrusion: return !normal.IsNormal(other.Direction(), kParallel);
  default: return false;
  }
}

// How an edge meets another face. `atBorder`: it ends at the face or meets an edge of it, so it may or may not continue on the
// other side.
enum class Crossing { none, atBorder, through };

// A face that is compared with others. The data for this are computed when first needed.
class Candidate
{
public:
  Candidate(const TopoDS_Shape& face, bool changed)
    : m_face(TopoDS::Face(face)), m_surface(m_face, false), m_box(boxOf(face)), m_changed(changed)
  {}

  const TopoDS_Face& face() const { return m_face; }
  const BRepAdaptor_Surface& surface() const { return m_surface; }
  const Bnd_Box& box() const { return m_box; }
  bool isChanged() const { return m_changed; }

  // True if the faces can only cross where an edge or seam of one of them passes through the other: two planes, or a plane and a
  // cylinder. Two cylinders can cross without that, if one bulges out of the side of the other.
  bool hasTellingBorders(const Candidate& other) const
  {
    const GeomAbs_SurfaceType one = m_surface.GetType(), two = other.m_surface.GetType();
    return std::min(one, two) == GeomAbs_Plane && std::max(one, two) <= GeomAbs_Cylinder;
  }

  // Returns the worst crossing of an edge of this face with the other face. Edges that share a vertex with the other face are left
  // out.
  Crossing crossingOfBorders(Candidate& other)
  {
    if (m_edges.empty())
      for (const TopoDS_Shape& edge : entitiesOf(m_face, TopAbs_EDGE))
        if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
          m_edges.push_back({TopoDS::Edge(edge), boxOf(edge)});
    Crossing crossing = Crossing::none;
    for (const Border& border : m_edges)
      if (!border.box.IsOut(other.m_box) && !other.hasCornerOf(border.edge))
        crossing = std::max(crossing, other.crossingOf(border.edge));
    return crossing;
  }

  bool hasCornerOf(const TopoDS_Shape& shape)
  {
    if (m_corners.IsEmpty())
      for (const TopoDS_Shape& vertex : entitiesOf(m_face, TopAbs_VERTEX))
        m_corners.Add(vertex);
    for (TopExp_Explorer vertex(shape, TopAbs_VERTEX); vertex.More(); vertex.Next())
      if (m_corners.Contains(vertex.Current()))
        return true;
    return false;
  }

  // True if the faces share an edge and can meet nowhere else: their surfaces cross in a single curve, or are tangent along the
  // edge.
  bool onlyBordersOn(const Candidate& other)
  {
    if (m_borders.IsEmpty())
      m_borders = mapOf(entitiesOf(m_face, TopAbs_EDGE));
    for (TopExp_Explorer walk(other.m_face, TopAbs_EDGE); walk.More(); walk.Next())
      if (const TopoDS_Edge& edge = TopoDS::Edge(walk.Current()); m_borders.Contains(edge))
        return crossOnce(m_surface, other.m_surface) || crossOnce(other.m_surface, m_surface) ||
               meetSmoothly(m_face, other.m_face, edge);
    return false;
  }

private:
  Crossing crossingOf(const TopoDS_Edge& edge)
  {
    if (!m_crossings)
      m_crossings = std::make_shared<IntCurvesFace_Intersector>(m_face, Precision::Confusion());
    const Handle(BRepAdaptor_Curve) curve = new BRepAdaptor_Curve(edge);
    m_crossings->Perform(curve, curve->FirstParameter(), curve->LastParameter());
    Crossing crossing = Crossing::none;
    for (int i = 1; m_crossings->IsDone() && i <= m_crossings->NbPnt(); ++i)
      if (m_crossings->Transition(i) != IntCurveSurface_Tangent)   // not if the edge only touches the face
      {
        Crossing own = crossingAt(*curve, m_crossings->WParameter(i));
        if (own == Crossing::through && (m_crossings->State(i) == TopAbs_ON || liesOnBorder(m_crossings->Pnt(i))))
          own = Crossing::atBorder;
        crossing = std::max(crossing, own);
      }
    return crossing;
  }

  // Also true for points that the engine mistakes for inner ones.
  bool liesOnBorder(const gp_Pnt& point) const
  {
    const Shapes edges = entitiesOf(m_face, TopAbs_EDGE);
    return std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
      return !BRep_Tool::Degenerated(TopoDS::Edge(edge)) &&
             nearestOn(BRepAdaptor_Curve(TopoDS::Edge(edge)), point).distance < kSamePlace;
    });
  }

  // Returns how a curve meets the surface at one of its parameters. Rounding errors can make a curve that only touches dip into the
  // surface, so the sides are compared where the curve is clear of it.
  Crossing crossingAt(const BRepAdaptor_Curve& curve, double at) const
  {
    const double ends[] = {curve.FirstParameter(), curve.LastParameter()};
    const std::optional<ImplicitSurface> form = ImplicitSurface::of(m_surface);
    if (!form)
    {
      const gp_Pnt point = curve.Value(at);
      const bool isAtEnd =
        std::min(point.Distance(curve.Value(ends[0])), point.Distance(curve.Value(ends[1]))) < kSamePlace;
      return isAtEnd ? Crossing::atBorder : Crossing::through;
    }
    const auto heightTowards = [&](double end) {
      for (double share = 0x1p-20; share <= 1; share *= 2)
        if (const double height = form->distanceTo(curve.Value(at + share * (end - at)).XYZ()).value;
            std::abs(height) > kSamePlace)
          return height;
      return 0.;
    };
    const double before = heightTowards(ends[0]), after = heightTowards(ends[1]);
    return before == 0 || after == 0 ? Crossing::atBorder : before * after > 0 ? Crossing::none : Crossing::through;
  }

  struct Border
  {
    TopoDS_Edge edge;
    Bnd_Box box;
  };

  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  Bnd_Box m_box;
  bool m_changed;
  std::vector<Border> m_edges;
  TopTools_MapOfShape m_corners, m_borders;
  std::shared_ptr<IntCurvesFace_Intersector> m_crossings;
};

// True if two faces of a body cross or overlap. `size`: of the body.
bool collide(Candidate& a, Candidate& b, double size)
{
  if (a.box().IsOut(b.box()))
    return false;
  const Relation relation = relationOf(a.surface(), b.surface());
  if (relation == Relation::apart)
    return false;
  const Crossing crossing = std::max(a.crossingOfBorders(b), b.crossingOfBorders(a));
  if (crossing == Crossing::through)
    return true;
  // Edges that begin at a common vertex were left out above, and the faces may cross from there on.
  const bool areNeighbours = a.hasCornerOf(b.face());
  const bool isUnseen = crossing == Crossing::none && relation == Relation::crossing;
  if (isUnseen && (areNeighbours ? a.onlyBordersOn(b) : a.hasTellingBorders(b)))
    return false;   // faces on one surface go on to the full check, because they may overlap
  const bool isPatch =
    isUnseen && areNeighbours && std::max(a.surface().GetType(), b.surface().GetType()) > GeomAbs_Torus;
  const TopoDS_Shape both = compoundOf({a.face(), b.face()});
  return crossesItself(both, isPatch ? kBlendMargin * size / sizeOf(both) : kCurveMargin);
}

// True if an edited solid is inside out: one of its faces has passed those behind it without touching any. `acceptIfSound`
// does not notice this, because it trusts a solid that still has an old face.
bool isTurnedInsideOut(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  const std::vector<TopoDS_Shape> solids = entitiesOf(body, TopAbs_SOLID);
  return std::any_of(solids.begin(), solids.end(), [&](const TopoDS_Shape& solid) {
    const bool isNew = !old.HasIntersection(mapOf(entitiesOf(solid, TopAbs_FACE)));
    return !isNew && !hasPositiveVolume(solid);   // `acceptIfSound` has checked solids without old faces
  });
}

TopoDS_Shape solidOf(const TopoDS_Shape& solid, Shapes::const_iterator skin, Shapes::const_iterator end)
{
  TopoDS_Shape some = solid.EmptyCopied();
  for (; skin != end; ++skin)
    BRep_Builder().Add(some, *skin);
  return some;
}

}   // namespace

TopoDS_Shape withoutStrayShells(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  if (!hasEntities(body, TopAbs_SOLID) || entitiesOf(body, TopAbs_SHELL).size() == 1)
    return body;
  const TopTools_MapOfShape known = mapOf(entitiesOf(before, TopAbs_FACE));
  TopTools_MapOfShape inOne;   // faces that only one of the two bodies has
  inOne.Difference(known, mapOf(entitiesOf(body, TopAbs_FACE)));
  Bnd_Box change;
  for (TopTools_MapOfShape::Iterator face(inOne); face.More(); face.Next())
    change.Add(boxOf(face.Value()));
  const auto isChanged = [&](const TopoDS_Shape& part) {
    return !known.Contains(mapOf(entitiesOf(part, TopAbs_FACE)));
  };
  // True if all vertices of a skin lie inside or outside the solids, as `place` says, apart from those that touch. A single vertex
  // is not enough, because the engine may be wrong at the apex of a cone.
  const auto isAt = [](TopAbs_State place, const TopoDS_Shape& skin, const PointClassifier& solids) {
    bool isAnyThere = false;
    for (const TopoDS_Shape& corner : entitiesOf(skin, TopAbs_VERTEX))
    {
      const TopAbs_State here = solids.classify(BRep_Tool::Pnt(TopoDS::Vertex(corner)));
      if (here != place && here != TopAbs_ON)
        return false;
      isAnyThere |= here == place;
    }
    return isAnyThere;
  };
  Shapes changed = entitiesOf(body, TopAbs_SOLID), left;
  changed.erase(std::remove_if(changed.begin(), changed.end(), std::not_fn(isChanged)), changed.end());
  const PointClassifier material(compoundOf(changed));

  bool isAnyPassed = false;
  for (const TopoDS_Shape& part : partsOf(body))
  {
    // Only skins that have changed can have passed others.
    Shapes skins = part.ShapeType() == TopAbs_SOLID ? entitiesOf(part, TopAbs_SHELL) : Shapes();
    const auto others = std::partition(skins.begin(), skins.end(), isChanged);
    const PointClassifier around(others == skins.begin() ? TopoDS_Shape() : solidOf(part, skins.begin(), others));
    bool isBuried = false;
    const auto end = std::remove_if(others, skins.end(), [&](const TopoDS_Shape& skin) {
      if (!mayLieWithin(skin, change))
        return false;
      const bool isLump = hasPositiveVolume(skin);
      isBuried |= isLump && isAt(TopAbs_IN, skin, material);
      return !isLump && others != skins.begin() && isAt(TopAbs_OUT, skin, around);
    });
    isAnyPassed |= isBuried || end != skins.end();
    if (!isBuried)
      left.push_back(end == skins.end() ? part : solidOf(part, skins.begin(), end));
  }
  return !isAnyPassed ? body : left.size() == 1 ? left[0] : compoundOf(left);
}

bool facesCollide(const TopoDS_Shape& body, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  const double size = sizeOf(body);
  std::vector<Candidate> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    faces.emplace_back(face, !old.Contains(face));

  for (size_t i = 0; i < faces.size(); ++i)
  {
    if (!faces[i].isChanged())
      continue;
    for (size_t k = 0; k < faces.size(); ++k)
      if (k != i && !(faces[k].isChanged() && k < i) && collide(faces[i], faces[k], size))
        return true;
  }
  return false;
}

Check editCheck(const TopoDS_Shape& before)
{
  constexpr double kStepsPerSpan = 150;   // the whole body is examined several times
  Budget::ofOperation().allowFor(countSpansPassed(before), kStepsPerSpan);
  return [before, given = std::make_shared<Restorable>(before)](Outcome result) {
    result = acceptIfSound(std::move(result), {before});
    if (result.status == Velt::Ok && (isTurnedInsideOut(result.shape, before) || facesCollide(result.shape, before)))
      result = failure("faces would pass each other");
    if (result.status != Velt::Ok)
      given->restore();
    else
      result.shape = withoutStrayShells(result.shape, before);
    return result;
  };
}

}   // namespace kel
