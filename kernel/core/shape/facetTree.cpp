#include "facetTree.h"

#include "../tolerances.h"
#include "shapes.h"
#include "spans.h"
#include "splineSurfaces.h"

#include <BRep_Tool.hxx>
#include <Geom_UndefinedValue.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kRoughChordShare = 2e-3;   // of the body's size
constexpr double kAngle = 0.35;             // largest angle between normals within a facet, in radians

// Returns the distance of a point from the line segment between two others. `share` tells where on the segment the nearest point
// lies, from 0 to 1.
double distanceTo(const gp_Pnt& from, const gp_Pnt& to, const gp_Pnt& point, double* share = nullptr)
{
  const gp_XYZ line = to.XYZ() - from.XYZ(), toPoint = point.XYZ() - from.XYZ();
  const double length = line.SquareModulus(), foot = length > 0 ? std::clamp(toPoint.Dot(line) / length, 0., 1.) : 0;
  if (share)
    *share = foot;
  return (toPoint - line * foot).Modulus();
}

// Returns by how much u and v of a place change if it moves by `shift` on its tangent plane.
gp_XY stepOf(const SearchedFace::Place& from, const gp_Vec& shift)
{
  const double uu = from.du.SquareMagnitude(), vv = from.dv.SquareMagnitude(), uv = from.du.Dot(from.dv);
  const double u = shift.Dot(from.du), v = shift.Dot(from.dv), determinant = uu * vv - uv * uv;
  return {(u * vv - v * uv) / determinant, (v * uu - u * uv) / determinant};
}

}   // namespace

SearchedFace::SearchedFace(const TopoDS_Face& face, double leastTolerance)
  : m_face(face), m_borderCount(entitiesOf(face, TopAbs_EDGE).size()), m_leastTolerance(leastTolerance), m_surface(face)
{}

SearchedFace::Place SearchedFace::placeAt(double u, double v) const
{
  Place place{u, v, {}, {}, {}, {}};
  try
  {
    m_surface.D1(u, v, place.point, place.du, place.dv);
  }
  catch (const Geom_UndefinedValue&)   // the offset surface of a spline may be undefined beyond its ends
  {
    return place;
  }
  const gp_Vec across = place.du.Crossed(place.dv);
  const double length = across.Magnitude();
  if (length > kRounding * (place.du.SquareMagnitude() + place.dv.SquareMagnitude()) && length > gp::Resolution())
    place.normal = across / length;
  return place;
}

SearchedFace::Place SearchedFace::stepTowards(const Place& from, const gp_Pnt& to) const
{
  if (from.normal.SquareMagnitude() == 0)
    return from;
  const gp_XY step = stepOf(from, {from.point, to});
  return placeAt(from.u + step.X(), from.v + step.Y());
}

double SearchedFace::distanceIntoRange(const Place& place, const gp_Vec& along) const
{
  constexpr double kWithin = 1.25;
  const gp_XY speed = stepOf(place, along);
  double distance = 0;
  const auto comeWithin = [&](double at, double first, double last, double speed) {
    const double missing = std::clamp(at, first, last) - at;
    if (std::abs(missing) > std::abs(distance * speed))
      distance = kWithin * missing / speed;
  };
  comeWithin(place.u, m_surface.FirstUParameter(), m_surface.LastUParameter(), speed.X());
  comeWithin(place.v, m_surface.FirstVParameter(), m_surface.LastVParameter(), speed.Y());
  return std::isfinite(distance) ? distance : 0;
}

std::vector<double> SearchedFace::spans(bool u) const
{
  return spansOf(m_surface, u);
}

bool SearchedFace::isWellInside(const Place& place, double sine)
{
  const auto nearness = [=](double tolerance) { return 4 * tolerance / sine; };
  // A quick test comes first: a place inside the loops is also away from the ends of the face's parameter range.
  const double least = nearness(m_leastTolerance);
  const double fromU = std::min(place.u - m_surface.FirstUParameter(), m_surface.LastUParameter() - place.u);
  const double fromV = std::min(place.v - m_surface.FirstVParameter(), m_surface.LastVParameter() - place.v);
  if (fromU * place.du.Magnitude() < least || fromV * place.dv.Magnitude() < least)
    return false;

  for (const Border& border : borders())
  {
    // The ends have the larger tolerance.
    const double near = nearness(border.tolerance), nearEnds = nearness(border.endTolerance);
    Bnd_Box around = border.box;
    around.Enlarge(nearEnds);
    if (!around.IsOut(place.point) && (border.endsNear(place.point, nearEnds) || border.passesNear(place.point, near)))
      return false;
  }
  if (!m_loops)
    m_loops.emplace(m_face, Precision::PConfusion());
  return m_loops->Perform({place.u, place.v}) == TopAbs_IN;
}

std::deque<SearchedFace::Border>& SearchedFace::borders()
{
  if (m_borders.empty())
    for (const TopoDS_Shape& edge : entitiesOf(m_face, TopAbs_EDGE))
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        m_borders.emplace_back(TopoDS::Edge(edge), m_leastTolerance);
  return m_borders;
}

SearchedFace::Border::Border(const TopoDS_Edge& edge, double leastTolerance)
  : curve(edge), box(boxOf(edge)), tolerance(std::max(BRep_Tool::Tolerance(edge), leastTolerance)),
    endTolerance(tolerance)
{
  for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
    endTolerance = std::max(endTolerance, BRep_Tool::Tolerance(TopoDS::Vertex(vertex)));

  // A fitted curve has many spans, with little curvature in each, so these get fewer chords.
  constexpr int kChords = 8, kProbes = 4;   // least number of chords in the curve, and probes in each chord
  const int spans = int(spansOf(curve).size()) - 1;
  const std::vector<double> params = sampleParams(curve, (kChords + spans - 1) / spans * kProbes);
  std::vector<gp_Pnt> points;
  for (const double param : params)
    points.push_back(curve.Value(param));
  for (size_t first = 0; first + 1 < points.size(); first += kProbes)
  {
    const size_t last = std::min(first + kProbes, points.size() - 1);
    double maxDeviation = 0;
    for (size_t i = first + 1; i < last; ++i)
      maxDeviation = std::max(maxDeviation, distanceTo(points[first], points[last], points[i]));
    maxDeviation *= 1.2;   // between the probes it may be a little more
    chords.push_back({params[first], params[last], points[first], points[last], maxDeviation});
  }
}

bool SearchedFace::Border::endsNear(const gp_Pnt& place, double distance) const
{
  return std::min(chords.front().from.Distance(place), chords.back().to.Distance(place)) < distance;
}

bool SearchedFace::Border::passesNear(const gp_Pnt& place, double distance) const
{
  for (const Chord& chord : chords)
  {
    double share = 0;
    if (distanceTo(chord.from, chord.to, place, &share) > distance + chord.maxDeviation)
      continue;
    constexpr int kMostSteps = 6;   // Newton steps towards the nearest point; a border that comes so near needs few
    double at = chord.first + share * (chord.last - chord.first);
    for (int step = 0; step < kMostSteps; ++step)
    {
      const auto [point, along] = tangentAt(curve, at);
      const gp_Vec gap(point, place);
      if (gap.Magnitude() < distance)
        return true;
      const double next = std::clamp(at + gap.Dot(along) / along.SquareMagnitude(), chord.first, chord.last);
      if (!(std::abs(next - at) > Precision::PConfusion()))
        break;
      at = next;
    }
  }
  return false;
}

SearchedFace::Place Facet::placeOf(const gp_Pnt& point) const
{
  const gp_Vec a(corners[0].point, corners[1].point), b(corners[0].point, corners[2].point),
    to(corners[0].point, point);
  const double second = to.Crossed(b).Dot(normal) / doubleArea, third = a.Crossed(to).Dot(normal) / doubleArea;
  const gp_XY place =
    corners[0].place.XY() * (1 - second - third) + corners[1].place.XY() * second + corners[2].place.XY() * third;
  return face->placeAt(place.X(), place.Y());
}

FacetTree::FacetTree(const std::vector<TopoDS_Shape>& faces, double size, double margin)
  : m_chord(std::max(kRoughChordShare * size, Precision::Confusion()))
{
  // Plane faces have few large facets, so these must follow the loops. Curved ones have many small facets, and those outside the
  // loops do no harm.
  std::vector<TopoDS_Shape> flat;
  std::vector<SearchedFace*> searchedFlat;
  const double least = std::max(margin * size, Precision::Confusion());
  for (const TopoDS_Shape& face : faces)
  {
    SearchedFace& searched = m_searched.emplace_back(TopoDS::Face(face), least);
    if (searched.isFlat())
    {
      flat.push_back(face);
      searchedFlat.push_back(&searched);
      continue;
    }
    const std::vector<double> us = searched.spans(true), vs = searched.spans(false);
    if (const Handle(Geom_BSplineSurface) spline = splineSurfaceOf(TopoDS::Face(face)); !spline.IsNull())
      if (!m_spline.emplace(spline, std::array{us, vs}).hasStrips())
        m_spline.reset();
    for (size_t i = 1; i < us.size(); ++i)
      for (size_t k = 1; k < vs.size(); ++k)
        addCell(searched, us[i - 1], us[i], vs[k - 1], vs[k], 0);
    m_spline.reset();
  }
  if (!flat.empty())
  {
    const ShapeMesh mesh(flat, {m_chord, kAngle});
    for (size_t i = 0; i < flat.size(); ++i)
      addPlaneFace(mesh, mesh.faces[i], *searchedFlat[i]);
  }
  Build();
}

void FacetTree::addPlaneFace(const ShapeMesh& mesh, const FaceFacets& face, SearchedFace& searched)
{
  for (const std::array<int, 3>& triangle : face.triangles)
  {
    std::array<Facet::Corner, 3> corners;
    for (size_t k = 0; k < 3; ++k)
    {
      const size_t node = size_t(triangle[k]);
      corners[k] = {face.places[node], mesh.points[size_t(face.points[node])]};
    }
    addFacet(searched, corners, 0);
  }
}

gp_Pnt FacetTree::pointOf(const SearchedFace& searched, const gp_Pnt2d& place) const
{
  if (!m_spline)
    return searched.pointAt(place);
  gp_Pnt point;
  gp_Vec alongU, alongV;
  m_spline->stripAt(place.X(), place.Y()).at(place.X(), point, alongU, alongV);
  return point;
}

// Adds two facets for a cell of the surface that is nearly flat. Otherwise halves the cell in the direction with more curvature.
void FacetTree::addCell(SearchedFace& searched, double u0, double u1, double v0, double v1, int depth)
{
  constexpr int kProbes = 4, kDeepest = 12;
  Facet::Corner probes[kProbes][kProbes];
  for (int i = 0; i < kProbes; ++i)
    for (int k = 0; k < kProbes; ++k)
    {
      const gp_Pnt2d place(u0 + (u1 - u0) * i / (kProbes - 1), v0 + (v1 - v0) * k / (kProbes - 1));
      probes[i][k] = {place, pointOf(searched, place)};
    }

  // Returns how far the inner two of four points in a row are from the line between the outer ones, relative to the most that a
  // facet may have.
  const auto deviation = [&](const gp_Pnt& a, const gp_Pnt& b, const gp_Pnt& c, const gp_Pnt& d) {
    const gp_Vec chord(a, d);
    const double reach = chord.Magnitude(), length = a.Distance(b) + b.Distance(c) + c.Distance(d);
    const auto off = [&](const gp_Pnt& point) {
      return reach > Precision::Confusion() ? gp_Vec(a, point).CrossMagnitude(chord) / reach : point.Distance(a);
    };
    return length > Precision::Confusion() ? std::max(off(b), off(c)) / std::min(m_chord, length * kAngle / 8) : 0;
  };
  double deviationInU = 0, deviationInV = 0;
  for (int i = 0; i < kProbes; ++i)
  {
    deviationInU =
      std::max(deviationInU, deviation(probes[0][i].point, probes[1][i].point, probes[2][i].point, probes[3][i].point));
    deviationInV =
      std::max(deviationInV, deviation(probes[i][0].point, probes[i][1].point, probes[i][2].point, probes[i][3].point));
  }
  if (std::max(deviationInU, deviationInV) > 1 && depth < kDeepest)
  {
    const double u = (u0 + u1) / 2, v = (v0 + v1) / 2;
    if (deviationInU > deviationInV)
    {
      addCell(searched, u0, u, v0, v1, depth + 1);
      addCell(searched, u, u1, v0, v1, depth + 1);
    }
    else
    {
      addCell(searched, u0, u1, v0, v, depth + 1);
      addCell(searched, u0, u1, v, v1, depth + 1);
    }
    return;
  }

  constexpr int kLast = kProbes - 1;
  for (const auto& corners : {std::array<Facet::Corner, 3>{probes[0][0], probes[kLast][0], probes[kLast][kLast]},
                              std::array<Facet::Corner, 3>{probes[0][0], probes[kLast][kLast], probes[0][kLast]}})
  {
    const gp_Vec across =
      gp_Vec(corners[0].point, corners[1].point).Crossed(gp_Vec(corners[0].point, corners[2].point));
    double maxDeviation = 0;
    for (const auto& row : probes)
      for (const Facet::Corner& probe : row)
        maxDeviation = std::max(maxDeviation, std::abs(gp_Vec(corners[0].point, probe.point).Dot(across)));
    if (maxDeviation > 0)
      maxDeviation *= 1.2 / across.Magnitude();   // between the probes it may be a little more
    addFacet(searched, corners, maxDeviation);
  }
}

void FacetTree::addFacet(SearchedFace& searched, const std::array<Facet::Corner, 3>& corners, double maxDeviation)
{
  const gp_Vec across = gp_Vec(corners[0].point, corners[1].point).Crossed(gp_Vec(corners[0].point, corners[2].point));
  const double doubleArea = across.Magnitude();
  double longestSide = 0;
  BVH_Box<double, 3> box;
  for (size_t i = 0; i < 3; ++i)
  {
    const gp_Pnt& point = corners[i].point;
    longestSide = std::max(longestSide, point.Distance(corners[(i + 1) % 3].point));
    box.Add(BVH_Vec3d(point.X(), point.Y(), point.Z()));
  }
  if (doubleArea <= Precision::Confusion() * longestSide)   // at a pole two corners coincide
    return;
  const BVH_Vec3d margin(maxDeviation + Precision::Confusion());
  Add({&searched, corners, across / doubleArea, longestSide, doubleArea, maxDeviation},
      {box.CornerMin() - margin, box.CornerMax() + margin});
}

}   // namespace kel
