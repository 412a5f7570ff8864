/*
 * Turns a grid of spline surfaces into vertices, edges and faces in which neighbours share the
 * very same border. Whether the grid closes is settled first, because every later step uses it to
 * decide which borders and corners are repeats to be copied. The flat surfaces are then found,
 * followed by corners, borders and faces, each built from the results before it. Curved faces keep
 * their spline and get pcurves, while flat ones may become planes without them. Borders that miss
 * a face get a larger tolerance at the end.
 */
#include "patchwork.h"

#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "tolerances.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

// Index 0 is the lower bound and 1 the upper one, so a comparison such as `j == m_strips` can pick
// the end directly.
struct Bounds
{
  double u[2], v[2];
};

Bounds boundsOf(const Handle(Geom_BSplineSurface) & surface)
{
  Bounds b;
  surface->Bounds(b.u[0], b.u[1], b.v[0], b.v[1]);
  return b;
}

// Expects an isoline of a spline surface, which is itself a spline; the cast would give null for
// other curves. If all poles lie at the first one, so does the whole curve.
bool isPoint(const Handle(Geom_Curve) & curve)
{
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
  for (int i = 2; i <= spline->NbPoles(); ++i)
    if (spline->Pole(i).Distance(spline->Pole(1)) > Precision::Confusion())
      return false;
  return true;
}

// Compares nine points at equal parameters, not the nearest ones. Both curves must therefore share
// one parameter range, and two that run in opposite directions do not coincide. For a range from 0
// to 4 the samples lie at 0, 0.5, 1 and so on up to 4.
bool coincide(const Handle(Geom_Curve) & a, const Handle(Geom_Curve) & b)
{
  const double first = a->FirstParameter(), last = a->LastParameter();
  for (int i = 0; i <= 8; ++i)
  {
    const double t = first + i * (last - first) / 8;
    if (a->Value(t).Distance(b->Value(t)) > kSamePlace)
      return false;
  }
  return true;
}

bool isStraight(const Handle(Geom_Curve) & curve)
{
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
  const gp_Pnt start = spline->Pole(1);
  const gp_Vec whole(start, spline->Pole(spline->NbPoles()));
  const double length = whole.Magnitude();
  // A curve that returns to its start has no chord to measure against, so it never counts as
  // straight.
  if (length < kSamePlace)
    return false;
  // Poles must also advance along the chord. If they lie at 0, 3, 2 and 5, the third falls behind
  // the 3 already reached and the test fails, since such a curve may run back over itself and a
  // line could not replace it.
  double reached = -kSamePlace;
  for (int i = 1; i <= spline->NbPoles(); ++i)
  {
    const gp_Vec step(start, spline->Pole(i));
    const double along = step.Dot(whole) / length;
    if (step.Crossed(whole).Magnitude() > Precision::Confusion() * length || along < reached)
      return false;
    reached = along - Precision::Confusion();
  }
  return true;
}

// True if all poles lie in the plane. Then the surface does too, for it lies in their convex hull.
bool arePolesOn(const gp_Pln& plane, const Geom_BSplineSurface& surface)
{
  for (int i = 1; i <= surface.NbUPoles(); ++i)
    for (int j = 1; j <= surface.NbVPoles(); ++j)
      if (plane.Distance(surface.Pole(i, j)) > Precision::Confusion())
        return false;
  return true;
}

// Builds vertices, edges and faces, in this order. If the last side or strip meets the first one, the index after it
// stands for the first one.
class Builder
{
public:
  Builder(const SurfaceGrid& surfaces, bool planes)
    : m_surfaces(surfaces), m_findPlanes(planes), m_sides(surfaces.size()), m_strips(surfaces.front().size())
  {
    m_result.closedAcross = true;
    // With a single side both curves come from the same surface, at its lower and its upper u.
    // That is how a tube made of one surface is found to close on itself.
    for (size_t j = 0; j < m_strips; ++j)
      m_result.closedAcross = m_result.closedAcross && coincide(curveAlong(0, j), curveAlong(m_sides, j));
    m_result.closedAlong = true;
    for (size_t i = 0; i < m_sides; ++i)
      m_result.closedAlong = m_result.closedAlong && coincide(curveAcross(i, 0), curveAcross(i, m_strips));
    // A row that begins and ends in one and the same pole does not close, it only touches itself there.
    m_result.closedAlong = m_result.closedAlong && !isPoint(curveAcross(0, 0));
    m_result.closedAcross = m_result.closedAcross && !isPoint(curveAlong(0, 0));
  }

  // The planes must be known before the borders, which become lines only between flat faces, and
  // the corners before the edges that end in them. The result is moved out, so a builder can be
  // used only once.
  Patchwork build()
  {
    m_planes.resize(m_sides);
    for (size_t i = 0; i < m_sides; ++i)
      for (size_t j = 0; j < m_strips; ++j)   // a face that borders on itself must keep its surface
        m_planes[i].push_back(!m_findPlanes || (m_result.closedAcross && m_sides == 1) ||
                                  (m_result.closedAlong && m_strips == 1)
                                ? std::nullopt
                                : planeOfSurface(m_surfaces[i][j]));
    makeCorners();
    makeBorders();
    for (size_t i = 0; i < m_sides; ++i)
      for (size_t j = 0; j < m_strips; ++j)
        m_result.faces[i].push_back(makeFace(i, j));
    return std::move(m_result);
  }

private:
  // These return the curve of a border, taken from a surface beside it.
  Handle(Geom_Curve) curveAcross(size_t i, size_t j) const
  {
    // The index after the last strip stands for the upper end of that strip. With two strips, j =
    // 1 gives the lower end of strip 1 and j = 2 its upper end.
    const Handle(Geom_BSplineSurface)& surface = m_surfaces[i][std::min(j, m_strips - 1)];
    return surface->VIso(boundsOf(surface).v[j == m_strips]);
  }
  Handle(Geom_Curve) curveAlong(size_t i, size_t j) const
  {
    const Handle(Geom_BSplineSurface)& surface = m_surfaces[std::min(i, m_sides - 1)][j];
    return surface->UIso(boundsOf(surface).u[i == m_sides]);
  }

  // A result that differs from the index marks a repeated border, which has to be copied from the
  // first one instead of being built again.
  size_t side(size_t i) const { return m_result.closedAcross && i == m_sides ? 0 : i; }
  size_t strip(size_t j) const { return m_result.closedAlong && j == m_strips ? 0 : j; }

  void makeCorners()
  {
    m_corners.assign(m_sides + 1, std::vector<TopoDS_Vertex>(m_strips + 1));
    for (size_t i = 0; i <= m_sides; ++i)
      for (size_t j = 0; j <= m_strips; ++j)
      {
        TopoDS_Vertex& corner = m_corners[i][j];
        // The corner copied here exists already, for rows and strips are visited in ascending
        // order and repeats refer back to index 0.
        if (side(i) != i || strip(j) != j)
          corner = m_corners[side(i)][strip(j)];
        else if (i > 0 && isPoint(curveAcross(i - 1, j)))
          corner = m_corners[i - 1][j];
        else if (i > 0 && side(i + 1) == 0 && isPoint(curveAcross(i, j)))
          corner = m_corners[0][j];
        else if (j > 0 && isPoint(curveAlong(i, j - 1)))
          corner = m_corners[i][j - 1];
        else
        {
          // Reached only if no border that has shrunk to a point leads from here to an earlier
          // corner. Otherwise the corners at both ends of that border must be one vertex. The last
          // side of a closed ring is checked forwards too, as its border ends in corner 0.
          const Handle(Geom_BSplineSurface)& surface = m_surfaces[std::min(i, m_sides - 1)][std::min(j, m_strips - 1)];
          const Bounds bounds = boundsOf(surface);
          m_builder.MakeVertex(corner, surface->Value(bounds.u[i == m_sides], bounds.v[j == m_strips]), kSamePlace);
        }
      }
  }

  // The indices wrap around, so callers can add the count less one to reach the previous strip or
  // side. With three strips, border 1 asks about strips 1 and 0, and border 0 about strips 0 and
  // 2, even if the grid is open.
  bool isPlanar(size_t i, size_t j) const { return m_planes[i % m_sides][j % m_strips].has_value(); }

  TopoDS_Edge makeBorder(const Handle(Geom_Curve) & curve, const TopoDS_Vertex& start, const TopoDS_Vertex& end,
                         bool betweenPlanes) const
  {
    TopoDS_Edge edge;
    if (isPoint(curve))
    {
      // This edge gets no curve in space. Its only geometry is the pcurve that `layOn` adds on a
      // curved face.
      m_builder.MakeEdge(edge);
      m_builder.Degenerated(edge, true);
    }
    else if (betweenPlanes && isStraight(curve))
    {
      // Lay the line through the ends of the curve, not through the vertices. These may lie beside it if they belong to
      // a curved neighbour, and a line through them would tilt faces that are later made on this edge.
      const gp_Pnt from = curve->Value(curve->FirstParameter());
      const gp_Vec whole(from, curve->Value(curve->LastParameter()));
      m_builder.MakeEdge(edge, new Geom_Line(from, gp_Dir(whole)), Precision::Confusion());
      // A line is measured by length: ends 5 apart give the range 0 to 5. Beside a curved face the
      // edge must keep the spline's own parameter instead, because the pcurves there run with u or
      // v.
      m_builder.Range(edge, 0, whole.Magnitude());
    }
    else
    {
      m_builder.MakeEdge(edge, curve, kSamePlace);
      m_builder.Range(edge, curve->FirstParameter(), curve->LastParameter());
    }
    m_builder.Add(edge, start.Oriented(TopAbs_FORWARD));
    m_builder.Add(edge, end.Oriented(TopAbs_REVERSED));
    edge.Closed(start.IsSame(end));
    return edge;
  }

  void makeBorders()
  {
    m_result.faces.resize(m_sides);
    m_result.across.resize(m_sides);
    m_result.along.resize(m_sides + 1);
    // Repeats are copies of the first edge and share its geometry and tolerance, which is what
    // joins the faces at the seam.
    for (size_t i = 0; i < m_sides; ++i)
      for (size_t j = 0; j <= m_strips; ++j)
        m_result.across[i].push_back(strip(j) != j ? m_result.across[i][strip(j)]
                                                   : makeBorder(curveAcross(i, j), m_corners[i][j], m_corners[i + 1][j],
                                                                isPlanar(i, j) && isPlanar(i, j + m_strips - 1)));
    for (size_t i = 0; i <= m_sides; ++i)
      for (size_t j = 0; j < m_strips; ++j)
        m_result.along[i].push_back(side(i) != i ? m_result.along[side(i)][j]
                                                 : makeBorder(curveAlong(i, j), m_corners[i][j], m_corners[i][j + 1],
                                                              isPlanar(i, j) && isPlanar(i + m_sides - 1, j)));
  }

  // Raises the tolerances of borders that miss the surface. Neighbouring surfaces were approximated one by one, so
  // their common border may not lie on both exactly.
  static void coverGaps(const TopoDS_Face& face)
  {
    // Degenerate edges have no curve in space that could miss the face. A tolerance raised here
    // also holds for the neighbour, since both use the same edge.
    for (const TopoDS_Shape& border : entitiesOf(face, TopAbs_EDGE))
      if (!BRep_Tool::Degenerated(TopoDS::Edge(border)))
        coverGapByTolerance(TopoDS::Edge(border), face);
  }

  // Adds the pcurves of the two borders at the lower and the upper end of one parameter.
  void layOn(const TopoDS_Face& face, const TopoDS_Edge& lower, const TopoDS_Edge& upper,
             const Handle(Geom2d_Curve) & atLower, const Handle(Geom2d_Curve) & atUpper, bool lowerRunsForward,
             double first, double last) const
  {
    // The face uses this border in both directions; its first pcurve belongs to the forward one.
    if (lower.IsSame(upper))
      m_builder.UpdateEdge(lower, lowerRunsForward ? atLower : atUpper, lowerRunsForward ? atUpper : atLower, face,
                           kSamePlace);
    else
    {
      m_builder.UpdateEdge(lower, atLower, face, kSamePlace);
      m_builder.UpdateEdge(upper, atUpper, face, kSamePlace);
    }
    // The pcurves are lines whose parameter equals u or v, so the surface's bounds are also the
    // range of the edge on this face.
    m_builder.Range(lower, face, first, last);
    m_builder.Range(upper, face, first, last);
  }

  TopoDS_Face makeFace(size_t i, size_t j) const
  {
    const Handle(Geom_BSplineSurface)& surface = m_surfaces[i][j];
    const Bounds b = boundsOf(surface);
    const TopoDS_Edge& bottom = m_result.across[i][j];
    const TopoDS_Edge& top = m_result.across[i][j + 1];
    const TopoDS_Edge& left = m_result.along[i][j];
    const TopoDS_Edge& right = m_result.along[i + 1][j];

    // Bottom and right run forward, top and left backward. This leads counterclockwise around the
    // parameter rectangle, so the face keeps the surface's normal. A planar face leaves out
    // degenerate borders, as it gets no pcurves to give them a shape.
    TopoDS_Wire wire;
    m_builder.MakeWire(wire);
    for (const TopoDS_Shape& border :
         {bottom.Oriented(TopAbs_FORWARD), right.Oriented(TopAbs_FORWARD), top.Reversed(), left.Reversed()})
      if (!m_planes[i][j] || !BRep_Tool::Degenerated(TopoDS::Edge(border)))
        m_builder.Add(wire, border);
    wire.Closed(true);

    TopoDS_Face face;
    if (m_planes[i][j])
    {
      m_builder.MakeFace(face, new Geom_Plane(*m_planes[i][j]), Precision::Confusion());
      m_builder.Add(face, wire);
      coverGaps(face);
      return face;
    }
    m_builder.MakeFace(face, surface, kSamePlace);
    const auto lineAlongU = [&](double v) { return new Geom2d_Line(gp_Pnt2d(0, v), gp_Dir2d(1, 0)); };
    const auto lineAlongV = [&](double u) { return new Geom2d_Line(gp_Pnt2d(u, 0), gp_Dir2d(0, 1)); };
    // Bottom is used forward and top reversed, but left is reversed and right forward. Hence the
    // flag differs between the two calls, and on a seam it decides which pcurve comes first.
    layOn(face, bottom, top, lineAlongU(b.v[0]), lineAlongU(b.v[1]), true, b.u[0], b.u[1]);
    layOn(face, left, right, lineAlongV(b.u[0]), lineAlongV(b.u[1]), false, b.v[0], b.v[1]);

    m_builder.Add(face, wire);
    m_builder.NaturalRestriction(face, true);
    coverGaps(face);
    return face;
  }

  const SurfaceGrid& m_surfaces;
  const bool m_findPlanes;
  const size_t m_sides, m_strips;
  const BRep_Builder m_builder{};
  std::vector<std::vector<std::optional<gp_Pln>>> m_planes;   // of the surfaces that are flat
  std::vector<std::vector<TopoDS_Vertex>> m_corners;
  Patchwork m_result;
};

}   // namespace

std::optional<gp_Pln> planeOfSurface(const Handle(Geom_BSplineSurface) & surface)
{
  const Bounds b = boundsOf(surface);
  const TangentPlane middle = tangentPlaneAt(*surface, (b.u[0] + b.u[1]) / 2, (b.v[0] + b.v[1]) / 2);
  // Without a normal in the middle no plane can be set up, and the surface counts as curved.
  if (middle.normal().Magnitude() < gp::Resolution())
    return {};
  const gp_Pln plane(middle.point, middle.normal());
  // The engine does not recognise many flat surfaces that have more than four poles.
  if (!arePolesOn(plane, *surface) && !GeomLib_IsPlanarSurface(surface, Precision::Confusion()).IsPlanar())
    return {};
  // Even if only the engine's test succeeded, the plane is the one through the middle, so that its
  // normal agrees with the surface's.
  return plane;
}

TopoDS_Wire Patchwork::lineAcross(size_t strip) const
{
  const BRep_Builder builder{};
  TopoDS_Wire wire;
  for (const std::vector<TopoDS_Edge>& side : across)
    if (!BRep_Tool::Degenerated(side[strip]))
    {
      // The wire is made at the first real edge, so it stays null if every border on this line is
      // a point.
      if (wire.IsNull())
        builder.MakeWire(wire);
      builder.Add(wire, side[strip]);
    }
  if (!wire.IsNull())
    wire.Closed(closedAcross);
  return wire;
}

// Needs at least one side with one strip, and equally many strips on all sides, as their number is
// read from the first side alone.
Patchwork patchworkOf(const SurfaceGrid& surfaces, bool planes)
{
  return Builder(surfaces, planes).build();
}

}   // namespace kel
