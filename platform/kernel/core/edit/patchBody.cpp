#include "patchBody.h"

#include "../budget.h"
#include "../planar.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/splineFaces.h"
#include "../surf/splineSurfaces.h"
#include "../tolerances.h"
#include "descent.h"
#include "newPatches.h"
#include "offsetSurface.h"

#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <gp_Mat.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <map>
#include <optional>
#include <utility>

namespace kel {

namespace {

// A face with the distance to which it moves. Its surface goes on beyond its borders.
struct Ground
{
  TopoDS_Face face;   // as it stands in the body
  double distance;
  Handle(Geom_BSplineSurface) spline;   // null for a flat one
  std::optional<gp_Pln> plane;
  std::array<double, 4> bounds = {};       // of u, then of v
  std::array<TopoDS_Edge, 4> sides = {};   // of a patch, at these bounds

  Ground(const TopoDS_Face& of, double moves) : face(of), distance(moves), spline(splineUnder(of))
  {
    BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
    if (spline.IsNull())
      plane = planeOf(face);
  }

  // False when the borders are others than one edge at each bound.
  bool takeSides()
  {
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const int side = BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, face) ? -1 : boundOf(edge, face);
      if (side < 0 || !sides[size_t(side)].IsNull())
        return false;
      sides[size_t(side)] = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
    }
    return std::none_of(sides.begin(), sides.end(), [](const TopoDS_Edge& edge) { return edge.IsNull(); });
  }

  struct Miss
  {
    double length;   // along the normal, to where the point has the distance
    gp_XYZ normal;
  };
  // `foot` is where the search begins, and then where it ends.
  Miss missAt(const gp_XYZ& point, gp_Pnt2d& foot) const
  {
    if (spline.IsNull())
    {
      const gp_XYZ normal = plane->Axis().Direction().XYZ();
      return {distance - (point - plane->Location().XYZ()).Dot(normal), normal};
    }
    constexpr int kMostSteps = 30;
    gp_Pnt place;
    gp_Vec du, dv;
    for (int step = 0; step < kMostSteps; step++)
    {
      spline->D1(foot.X(), foot.Y(), place, du, dv);
      const gp_Vec gap(point - place.XYZ());
      const double uu = du.SquareMagnitude(), vv = dv.SquareMagnitude(), uv = du.Dot(dv), u = gap.Dot(du),
                   v = gap.Dot(dv), whole = uu * vv - uv * uv;
      if (!(whole > 0))
        break;
      const gp_XY move((u * vv - v * uv) / whole, (v * uu - u * uv) / whole);
      foot.SetXY(foot.XY() + move);
      if (std::abs(move.X()) * std::sqrt(uu) + std::abs(move.Y()) * std::sqrt(vv) < kArrived)
        break;
    }
    const gp_Vec across = du.Crossed(dv) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
    const gp_XYZ normal = across.Magnitude() > gp::Resolution() ? across.Normalized().XYZ() : gp_XYZ();
    return {distance - (point - place.XYZ()).Dot(normal), normal};
  }
};

struct Seat
{
  const Ground* ground;
  gp_Pnt2d foot;
};

// The point near this one that has its distance from each face. Where they say the same, it does not go aside.
gp_XYZ settled(gp_XYZ point, std::vector<Seat> seats)
{
  constexpr int kMostSteps = 60;
  constexpr double kCalm = 1e-3;
  for (int step = 0; step < kMostSteps; step++)
  {
    gp_Mat normals;
    normals.SetDiagonal(kCalm, kCalm, kCalm);
    gp_XYZ pull;
    for (Seat& seat : seats)
    {
      const auto [length, normal] = seat.ground->missAt(point, seat.foot);
      normals += gp_Mat(normal * normal.X(), normal * normal.Y(), normal * normal.Z());
      pull += normal * length;
    }
    const gp_XYZ move = pull * normals.Inverted();
    point += move;
    if (move.Modulus() < kArrived)
      break;
  }
  return point;
}

class PatchBody
{
public:
  // `most`: by how much a moved patch may miss its distance where it is looked at.
  PatchBody(const TopoDS_Shape& body, double distance, const Shapes& still, double most)
    : m_body(body), m_facesAt(facesAtEdges(body)), m_rebuild(body), m_most(most)
  {
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      m_groundOf.Bind(face, &m_grounds.emplace_back(TopoDS::Face(face), contains(still, face) ? 0 : distance));
  }

  Outcome moved()
  {
    const auto isPatch = [](const Ground& ground) { return !ground.spline.IsNull(); };
    if (std::none_of(m_grounds.begin(), m_grounds.end(), isPatch) ||
        !std::all_of(m_grounds.begin(), m_grounds.end(),
                     [&](Ground& ground) { return isPatch(ground) ? ground.takeSides() : ground.plane.has_value(); }))
      return noWay("the body is not made of patches");
    moveCorners();
    for (const Ground& ground : m_grounds)
      if (isPatch(ground) && !movePatch(ground))
        return noWay("a face has no room at this distance");
    for (int i = 1; i <= m_facesAt.Extent(); i++)
      if (!moveEdge(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
      {
        m_missesEdges = true;
        return noWay("the faces would no longer meet");
      }
    for (const Ground& ground : m_grounds)
      moveFace(ground);
    return m_rebuild.build();
  }

  bool missesEdges() const { return m_missesEdges; }

private:
  template<class Value>
  using OfShape = NCollection_DataMap<TopoDS_Shape, Value, TopTools_ShapeMapHasher>;

  static gp_Pnt2d placeOn(const Ground& ground, const TopoDS_Edge& edge, double at)
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, ground.face, first, last);
    return way.IsNull() ? gp_Pnt2d() : way->Value(at);
  }

  void moveCorners()
  {
    TopTools_IndexedDataMapOfShapeListOfShape facesAround;
    TopExp::MapShapesAndUniqueAncestors(m_body, TopAbs_VERTEX, TopAbs_FACE, facesAround);
    for (int i = 1; i <= facesAround.Extent(); i++)
    {
      const TopoDS_Vertex& corner = TopoDS::Vertex(facesAround.FindKey(i));
      std::vector<Seat> seats;
      for (const TopoDS_Shape& face : facesAround(i))
        seats.push_back({m_groundOf.Find(face), BRep_Tool::Parameters(corner, TopoDS::Face(face))});
      const gp_XYZ from = BRep_Tool::Pnt(corner).XYZ();
      m_moves.Bind(corner, settled(from, seats) - from);
      m_rebuild.moveVertex(corner, from + m_moves.Find(corner));
    }
  }

  // Where a place on an edge goes: the same for both its faces.
  gp_XYZ moveOn(const TopoDS_Edge& edge, double at)
  {
    std::map<double, gp_XYZ>& known = m_movesOn[m_facesAt.FindIndex(edge)];
    if (const auto found = known.find(at); found != known.end())
      return found->second;
    double first = 0, last = 0;
    const gp_XYZ from = BRep_Tool::Curve(edge, first, last)->Value(at).XYZ();
    const double share = (at - first) / (last - first);
    const gp_XYZ start =
      from + m_moves.Find(TopExp::FirstVertex(edge)) * (1 - share) + m_moves.Find(TopExp::LastVertex(edge)) * share;
    std::vector<Seat> seats;
    for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge))
      seats.push_back({m_groundOf.Find(face), placeOn(*m_groundOf.Find(face), edge, at)});
    return known[at] = settled(start, seats) - from;
  }

  gp_Pnt movedAt(const Ground& patch, double u, double v)
  {
    const double shares[2] = {(u - patch.bounds[0]) / (patch.bounds[1] - patch.bounds[0]),
                              (v - patch.bounds[2]) / (patch.bounds[3] - patch.bounds[2])};
    const auto atSide = [&](size_t side, double share) {   // of the way along it
      const TopoDS_Edge& edge = patch.sides[side];
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, patch.face, first, last);
      const size_t along = side < 2 ? 1 : 0;
      const double start = way->Value(first).Coord(int(along) + 1), end = way->Value(last).Coord(int(along) + 1),
                   there = patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
      return moveOn(edge, first + (last - first) * std::clamp((there - start) / (end - start), 0., 1.));
    };
    const auto [x, y] = shares;
    const gp_XYZ between = atSide(0, y) * (1 - x) + atSide(1, y) * x + atSide(2, x) * (1 - y) + atSide(3, x) * y -
                           (atSide(0, 0) * (1 - x) + atSide(1, 0) * x) * (1 - y) -
                           (atSide(0, 1) * (1 - x) + atSide(1, 1) * x) * y;
    const bool isBorder = x <= 0 || x >= 1 || y <= 0 || y >= 1;
    const gp_XYZ start = patch.spline->Value(u, v).XYZ() + between;
    return isBorder ? start : settled(start, {{&patch, {u, v}}});
  }

  // With as many spans as it takes.
  bool movePatch(const Ground& patch)
  {
    constexpr int kDegree = 3, kFewestSpans = 4, kMostSpans = 32;
    const int degrees[2] = {kDegree, kDegree};
    size_t before = 0;
    Handle(Geom_BSplineSurface) fair;
    for (int spans = kFewestSpans; spans <= kMostSpans; spans *= 2)
    {
      std::vector<double> knots[2];
      for (const size_t k : {0, 1})
      {
        const double low = patch.bounds[2 * k], high = patch.bounds[2 * k + 1];
        const std::vector<double> own = spansOf(GeomAdaptor_Surface(patch.spline), k == 0, low, high);
        knots[k] = eachDivided(own, 1 + (spans - 1) / int(own.size() - 1));
        knots[k].insert(knots[k].begin(), kDegree, low);
        knots[k].insert(knots[k].end(), kDegree, high);
      }
      if (Budget::ofOperation().isSpent())
        return false;
      if (const size_t all = knots[0].size() + knots[1].size(); std::exchange(before, all) == all)
        continue;   // it has more of its own
      const Handle(Geom_BSplineSurface) surface =
        surfaceLike([&](double u, double v) { return movedAt(patch, u, v); }, degrees, knots);
      if (surface.IsNull())
        return false;
      if (!isAtDistance(surface, patch, kJoinGap))
        continue;
      fair = surface;
      if (isAtDistance(surface, patch, m_most))
        break;
    }
    if (!fair.IsNull())
      m_fresh.add(patch.face, fair);
    return !fair.IsNull();
  }

  static bool isAtDistance(const gp_Pnt& point, const Ground& ground, gp_Pnt2d near, double most)
  {
    return std::abs(ground.missAt(point.XYZ(), near).length) <= most;
  }

  static bool isAtDistance(const Handle(Geom_BSplineSurface) & surface, const Ground& patch, double most)
  {
    constexpr int kLooks = 7;
    constexpr double kBesideKnots = 0.41;
    const auto placeOf = [&](size_t along, int look) {   // the first and the last on the borders
      const double share = std::clamp((look + kBesideKnots) / kLooks, 0., 1.);
      return patch.bounds[2 * along] * (1 - share) + patch.bounds[2 * along + 1] * share;
    };
    for (int i = -1; i <= kLooks; i++)
      for (int k = -1; k <= kLooks; k++)
        if (const gp_Pnt2d place(placeOf(0, i), placeOf(1, k));
            !isAtDistance(surface->Value(place.X(), place.Y()), patch, place, most))
          return false;
    return true;
  }

  bool moveEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces)
  {
    double first = 0, last = 0;
    const Handle(Geom_Curve) before = BRep_Tool::Curve(old, first, last);
    Handle(Geom_Curve) curve = m_fresh.borderAt(old, faces);
    if (curve.IsNull() && GeomAdaptor_Curve(before).GetType() == GeomAbs_Line)   // between flat faces
    {
      const gp_Pnt from = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::FirstVertex(old))),
                   to = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::LastVertex(old)));
      first = 0;
      last = from.Distance(to);
      if (last > Precision::Confusion())
        curve = new Geom_Line(from, gp_Vec(from, to));
    }
    const auto isMissed = [&](const TopoDS_Shape& face) {
      const Ground& ground = *m_groundOf.Find(face);
      double low = 0, high = 0;
      BRep_Tool::Range(old, low, high);
      for (const double share : {0., 0.3, 0.7, 1.})
        if (!isAtDistance(curve->Value(first + (last - first) * share), ground,
                          placeOn(ground, old, low + (high - low) * share), kJoinGap))
          return true;
      return false;
    };
    if (curve.IsNull() || std::any_of(faces.begin(), faces.end(), isMissed))
      return false;
    m_fresh.exchangeEdge(old, faces, curve, first, last);
    return true;
  }

  void moveFace(const Ground& ground)
  {
    if (!ground.spline.IsNull())
      return m_fresh.exchangeFace(ground.face);
    TopoDS_Face fresh;
    BRep_Builder().MakeFace(fresh, offsetSurface(ground.face, ground.distance), Precision::Confusion());
    m_rebuild.exchangeFace(ground.face, {m_rebuild.bounded(ground.face, fresh)});
  }

  TopoDS_Shape m_body;
  FacesAtEdges m_facesAt;
  Rebuild m_rebuild;
  std::deque<Ground> m_grounds;
  OfShape<Ground*> m_groundOf;
  OfShape<gp_XYZ> m_moves;                             // of corners
  std::map<int, std::map<double, gp_XYZ>> m_movesOn;   // edges
  NewPatches m_fresh{m_rebuild};
  double m_most;
  bool m_missesEdges = false;
};

}   // namespace

Outcome parallelOfPatches(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)
{
  PatchBody patches(body, distance, still, kJoinGap);
  Outcome moved = patches.moved();
  // Between the places that were looked at a patch may be worse.
  constexpr double kCloser = kJoinGap / 3;
  return patches.missesEdges() ? PatchBody(body, distance, still, kCloser).moved() : moved;
}

}   // namespace kel
