/*
 * Puts the faces of a body on spline surfaces while edges and corners stay where they are in
 * space. onSplines hands a ToSplines to the engine's modifier, which asks it for surfaces, curves,
 * corners and borders. ToSplines keeps one Ground for a face, so that its surface and its borders
 * come from the same conversion. A Ground translates old parameters through one Pace for each
 * direction, because an arc runs at another pace once it is a spline. What the borders miss is
 * noted on the way, and widen adds it to the tolerances after the modifier has made the new edges.
 */
#include "splineForm.h"

#include "../shape/shapes.h"
#include "spans.h"
#include "splineSurfaces.h"
#include "tolerances.h"

#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <list>

namespace kel {

namespace {

// One direction of a surface as a spline. Arcs keep their angles only at the knots.
class Pace
{
public:
  // The knots are those of the converted surface: rising, and at least two. A period of 0 stands
  // for a direction that does not repeat.
  Pace(std::vector<double> knots, double period, bool isArc)
    : m_knots(std::move(knots)), m_period(period), m_isArc(isArc)
  {}

  double of(double parameter) const
  {
    if (!m_isArc)
      return parameter;
    // Whole rounds are taken off here and put back at the end, so a place one round further on
    // stays one round further on. The rounding lets a parameter a hair below the start of a round
    // count as that start.
    const double first = m_knots.front(), last = m_knots.back(),
                 turns = m_period > 0 ? m_period * std::floor((parameter - first) / m_period + kRounding) : 0,
                 angle = parameter - turns;
    // Finds the span that holds the angle. It stops at the last one, so the index stays within the
    // knots.
    size_t next = 1;
    while (next + 1 < m_knots.size() && angle > m_knots[next])
      next++;
    const double from = m_knots[next - 1], half = (m_knots[next] - from) / 2;
    // The tangent of half the angle from the middle of the span gives the pace of the spline; ends
    // and middle stay put. In a span from 0 to 2.0944 half is 1.0472, and the angle 0.5236 becomes
    // 1.0472 * (1 - 0.2679 / 0.5774) = 0.5612. Places outside the knots pass unchanged, among them
    // those that rounding put just beside an end, where both paces agree anyway. A span has to be
    // shorter than a full turn, or the tangent of half / 2 has no finite value.
    return angle < first || angle > last
             ? parameter
             : turns + from + half * (1 + std::tan((angle - from - half) / 2) / std::tan(half / 2));
  }

private:
  std::vector<double> m_knots;
  double m_period;
  bool m_isArc;
};

// Whether lines along that direction are arcs of circles or ellipses.
bool isRound(const Handle(Geom_Surface) & surface, bool alongU)
{
  const GeomAdaptor_Surface ground(surface);
  const auto isArc = [](const Handle(Geom_Curve) & curve) {
    const GeomAbs_CurveType type = GeomAdaptor_Curve(curve).GetType();
    return type == GeomAbs_Circle || type == GeomAbs_Ellipse;
  };
  switch (ground.GetType())
  {
  case GeomAbs_Cylinder:
  case GeomAbs_Cone: return alongU;
  case GeomAbs_Sphere:
  case GeomAbs_Torus: return true;
  // Along u such a surface always turns. The line at one u is its outline and runs along v, so v
  // is round only when that outline is.
  case GeomAbs_SurfaceOfRevolution: return alongU || isArc(surface->UIso(ground.FirstUParameter()));
  // The line at one v is the outline that was pushed along, and it runs along u; v itself is
  // straight.
  case GeomAbs_SurfaceOfExtrusion: return alongU && isArc(surface->VIso(0));
  default: return false;
  }
}

class Ground
{
public:
  explicit Ground(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face, m_location))
  {
    // Without its old trimming the surface tells its whole range, against which the part used by
    // the face is measured below.
    if (const Handle(Geom_RectangularTrimmedSurface) part = Handle(Geom_RectangularTrimmedSurface)::DownCast(m_surface);
        !part.IsNull())
      m_surface = part->BasisSurface();
    double u[2], v[2], whole[4];
    BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
    m_surface->Bounds(whole[0], whole[1], whole[2], whole[3]);
    // A face that comes round, or passes the seam, needs all of that direction.
    const auto isPart = [](bool isPeriodic, const double(&used)[2], double first, double last) {
      return isPeriodic ? used[0] > first - kRounding && used[1] < last + kRounding &&
                            used[1] - used[0] < last - first - kRounding
                        : used[0] > first + kRounding || used[1] < last - kRounding;
    };
    // On a cylinder from 0 to 6.283 a face from 3 to 4 takes a part. One from 5 to 7 passes the
    // seam and takes the whole round.
    const bool isPartU = isPart(m_surface->IsUPeriodic(), u, whole[0], whole[1]),
               isPartV = isPart(m_surface->IsVPeriodic(), v, whole[2], whole[3]);
    Handle(Geom_Surface) used = m_surface;
    // Trimming comes before the conversion because a plane or a cylinder has no end of its own,
    // and a spline needs one.
    if (isPartU && isPartV)
      used = new Geom_RectangularTrimmedSurface(m_surface, u[0], u[1], v[0], v[1]);
    else if (isPartU || isPartV)
      used = new Geom_RectangularTrimmedSurface(m_surface, isPartU ? u[0] : v[0], isPartU ? u[1] : v[1], isPartU);
    m_spline = GeomConvert::SurfaceToBSplineSurface(used);
    // u goes first: placeOf takes the first pace for u and the second for v.
    for (const bool alongU : {true, false})
    {
      std::vector<double> knots;
      for (int i = 1; i <= (alongU ? m_spline->NbUKnots() : m_spline->NbVKnots()); i++)
        knots.push_back(alongU ? m_spline->UKnot(i) : m_spline->VKnot(i));
      const double period = alongU ? (m_spline->IsUPeriodic() ? m_spline->UPeriod() : 0)
                                   : (m_spline->IsVPeriodic() ? m_spline->VPeriod() : 0);
      m_paces.emplace_back(std::move(knots), period, isRound(m_surface, alongU));
    }
  }

  const Handle(Geom_BSplineSurface) & spline() const { return m_spline; }
  const TopLoc_Location& location() const { return m_location; }

  // Where a place of the surface lies on the spline.
  gp_Pnt2d placeOf(const gp_Pnt2d& place) const { return {m_paces[0].of(place.X()), m_paces[1].of(place.Y())}; }

  // A border at the pace that it had, and by how much it misses that in space.
  Handle(Geom2d_Curve) placesOf(const Handle(Geom2d_Curve) & border, double first, double last, double& gap) const
  {
    constexpr int kFirstSteps = 4;
    constexpr size_t kMost = 4000, kMany = 100;
    std::vector<double> times = spansOf(Geom2dAdaptor_Curve(border, first, last));
    if (times.size() < kMany)
      times = eachDivided(times, kFirstSteps);
    // Each round draws a line through the places at all times, and halves the spans where it
    // strays from the old border in space. Null when the times reach kMost, or when no line can be
    // drawn; NewCurve2d then marks the whole conversion as failed.
    while (times.size() < kMost)
    {
      const int count = int(times.size());
      const Handle(TColStd_HArray1OfReal) at = new TColStd_HArray1OfReal(1, count);
      const Handle(TColgp_HArray1OfPnt2d) places = new TColgp_HArray1OfPnt2d(1, count);
      for (int i = 1; i <= count; i++)
      {
        at->SetValue(i, times[size_t(i) - 1]);
        places->SetValue(i, placeOf(border->Value(times[size_t(i) - 1])));
      }
      // The times become the parameters of the new line, so it keeps step with the curve of the
      // edge in space, which does not change.
      Geom2dAPI_Interpolate line(places, at, false, Precision::PConfusion());
      line.Perform();
      if (!line.IsDone())
        return {};
      std::vector<double> finer = {first};
      // Only the last round counts, so the misses of coarser lines are forgotten.
      gap = 0;
      for (size_t i = 1; i < times.size(); i++)
      {
        double missed = 0;   // near its ends a line swings more to one side of the middle
        for (const double share : {0.25, 0.5, 0.75})
        {
          const double time = times[i - 1] + share * (times[i] - times[i - 1]);
          const gp_Pnt2d there = line.Curve()->Value(time), old = border->Value(time);
          missed = std::max(missed, m_spline->Value(there.X(), there.Y()).Distance(m_surface->Value(old.X(), old.Y())));
        }
        gap = std::max(gap, missed);
        // That is 5e-8, half of the engine's 1e-7. With times 0, 1, 2 and a miss in the second
        // span, the next round has 0, 1, 1.5, 2.
        if (missed > Precision::Confusion() / 2)
          finer.push_back((times[i - 1] + times[i]) / 2);
        finer.push_back(times[i]);
      }
      // No span was halved, so the line is near enough everywhere it was measured.
      if (finer.size() == times.size())
        return Handle(Geom2d_Curve)(endedOnSeams(line.Curve(), gap));
      times = std::move(finer);
    }
    return {};
  }

private:
  // Ends that lie a little beside a seam are on it to the engine, but on splines it allows them much less than on round faces.
  Handle(Geom2d_BSplineCurve) endedOnSeams(Handle(Geom2d_BSplineCurve) border, double& gap) const
  {
    constexpr double kBeside = 1e-6;
    double u[2], v[2];
    m_spline->Bounds(u[0], u[1], v[0], v[1]);
    // The first and last poles of an interpolated line are its ends, so moving them moves the ends
    // and bends only the line next to them.
    for (const int end : {1, border->NbPoles()})
      for (const int along : {1, 2})
        for (const double seam : along == 1 ? u : v)
        {
          // Read anew for each seam: an end in a corner of the surface is moved in u first, and
          // must keep that when it is moved in v.
          const gp_Pnt2d place = border->Pole(end);
          gp_Pnt2d there = place;
          there.SetCoord(along, seam);
          if (std::abs(place.Coord(along) - seam) > kBeside)
            continue;
          border->SetPole(end, there);
          gap = std::max(gap, m_spline->Value(there.X(), there.Y()).Distance(m_spline->Value(place.X(), place.Y())));
        }
    return border;
  }

  // Has to stand before m_surface: the constructor fills it while it sets m_surface, and a later
  // place would empty it again.
  TopLoc_Location m_location;
  Handle(Geom_Surface) m_surface;
  Handle(Geom_BSplineSurface) m_spline;
  std::vector<Pace> m_paces;
};

// Edges and corners stay the same in space, and are new ones, whose tolerances may grow.
class ToSplines : public BRepTools_Modification
{
public:
  Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                              double& tolerance, Standard_Boolean& turnsWires, Standard_Boolean& turnsFace) override
  {
    // False leaves the surface as it is. NewCurve2d makes the same test, so such a face keeps its
    // borders as well.
    if (!splineUnder(face).IsNull())
      return false;
    const Ground& ground = groundOf(face);
    surface = ground.spline();
    // The spline was made without the location, which therefore has to go along with it.
    location = ground.location();
    tolerance = BRep_Tool::Tolerance(face);
    turnsWires = turnsFace = false;
    return true;
  }
  Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                            double& tolerance) override
  {
    double first, last;
    curve = BRep_Tool::Curve(edge, location, first, last);
    tolerance = BRep_Tool::Tolerance(edge);
    // True although nothing changes: the modifier then makes a new edge, and widen can raise its
    // tolerance without touching the old body. NewPoint does the same for corners.
    return true;
  }
  Standard_Boolean NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override
  {
    point = BRep_Tool::Pnt(vertex);
    tolerance = BRep_Tool::Tolerance(vertex);
    return true;
  }
  Standard_Boolean NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                              Handle(Geom2d_Curve) & curve, double& tolerance) override
  {
    if (!splineUnder(face).IsNull())
      return false;
    double first, last, gap = 0;
    const Handle(Geom2d_Curve) border = BRep_Tool::CurveOnSurface(edge, face, first, last);
    curve = groundOf(face).placesOf(border, first, last, gap);
    tolerance = BRep_Tool::Tolerance(edge) + gap;
    // An edge between two faces is noted once for each of them, with the miss on that side.
    m_tolerances.emplace_back(edge, tolerance);
    // Stays false once a border has failed. The modifier may still finish, so onSplines asks for
    // this too.
    isExact = isExact && !curve.IsNull();
    return !curve.IsNull();
  }
  // Corners keep their parameters on the edges, since neither curves nor borders change their
  // pace.
  Standard_Boolean NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }
  GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other,
                           const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
  {
    // New edges know nothing of how smoothly their faces meet. The shape is the same, so the old
    // answer holds.
    return BRep_Tool::Continuity(edge, one, other);
  }

  // The engine looks at no tolerance of a border on its surface.
  void widen(BRepTools_Modifier& made) const
  {
    for (const auto& [edge, tolerance] : m_tolerances)
    {
      const TopoDS_Edge now = TopoDS::Edge(made.ModifiedShape(edge));
      // The engine only ever raises a tolerance here, so of several notes for one edge the largest
      // wins, in whatever order.
      BRep_Builder().UpdateEdge(now, tolerance);
      // A corner must be at least as tolerant as the edges that end in it.
      for (const TopoDS_Shape& corner : entitiesOf(now, TopAbs_VERTEX))
        BRep_Builder().UpdateVertex(TopoDS::Vertex(corner), tolerance);
    }
  }

  bool isExact = true;

private:
  const Ground& groundOf(const TopoDS_Face& face)
  {
    // Compares without orientation, so a face is found again however it is turned.
    for (const auto& [known, ground] : m_grounds)
      if (known.IsSame(face))
        return ground;
    return m_grounds.emplace_back(face, Ground(TopoDS::Face(face.Oriented(TopAbs_FORWARD)))).second;
  }

  // A list, because groundOf gives out references, which have to stay valid when more faces are
  // added.
  std::list<std::pair<TopoDS_Face, Ground>> m_grounds;
  std::vector<std::pair<TopoDS_Edge, double>> m_tolerances;
};

}   // namespace

Outcome onSplines(const TopoDS_Shape& body)
{
  const Handle(ToSplines) way = new ToSplines;
  BRepTools_Modifier modifier(body, way);
  if (!modifier.IsDone() || !way->isExact)
    return failure("the surfaces have no exact form as splines");
  // Must come before the shape is handed on, and needs the finished modifier to find the new
  // edges.
  way->widen(modifier);
  Outcome result;
  result.shape = bodyForm(modifier.ModifiedShape(body));
  result.history = new BRepTools_History;
  // Each old entity has just one successor, which is what sameEntities tells.
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(body, kind))
      result.history->AddModified(old, modifier.ModifiedShape(old));
  result.sameEntities = true;
  return result;
}

}   // namespace kel
