/*
 * Cuts faces into triangles and files them in a tree of boxes, each box wide enough to hold the
 * surface near its triangle. Flat faces are meshed along their loops, bent ones are halved span by
 * span until each cell is nearly flat, and both ways end in addFacet; the tree is built once all
 * are in. Each facet points back to its skin, which leads from a point in the triangle to the true
 * surface and tells whether a place lies well inside the face.
 */
#include "skinFacets.h"

#include "../tolerances.h"
#include "shapes.h"
#include "spans.h"

#include <BRep_Tool.hxx>
#include <Extrema_ExtPC.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kRoughChordShare = 2e-3;   // of the body's size
constexpr double kAngle = 0.35;             // by which the surface turns within a facet

}   // namespace

Skin::Skin(const TopoDS_Face& face, double least) : m_face(face), m_least(least), m_surface(face)
{}

Skin::Place Skin::at(double u, double v) const
{
  Place place{u, v, {}, {}, {}, {}};
  m_surface.D1(u, v, place.point, place.du, place.dv);
  const gp_Vec across = place.du.Crossed(place.dv);
  const double length = across.Magnitude();
  // The bound grows with the derivatives, so the test does not depend on how the surface is
  // parametrized. Where it fails the normal stays zero, which callers can tell from a direction.
  if (length > kRounding * (place.du.SquareMagnitude() + place.dv.SquareMagnitude()) && length > gp::Resolution())
    place.normal = across / length;
  return place;
}

// Solves the two equations that make the remaining step perpendicular to du and dv. With du = (2,
// 0, 0), dv = (0, 1, 0) and a step of (4, 3, 0), u grows by 8 * 1 / 4 = 2 and v by 3 * 4 / 4 = 3.
// The derivatives at `from` must not be parallel, or the determinant is 0. On a bent surface the
// result is only nearer to the point, not at it.
Skin::Place Skin::moved(const Place& from, const gp_Pnt& to) const
{
  const gp_Vec step(from.point, to);
  const double uu = from.du.SquareMagnitude(), vv = from.dv.SquareMagnitude(), uv = from.du.Dot(from.dv);
  const double u = step.Dot(from.du), v = step.Dot(from.dv), determinant = uu * vv - uv * uv;
  return at(from.u + (u * vv - v * uv) / determinant, from.v + (v * uu - u * uv) / determinant);
}

std::vector<double> Skin::spans(bool u) const
{
  return spansOf(m_surface, u);
}

// Goes from cheap tests to dear ones: the range of the face, the box of each border, the distance
// to its curve, and the loops last. A place on a loop does not count as inside.
bool Skin::holds(const Place& place, double sine)
{
  // The flatter surfaces meet, the farther a tolerance shifts their common curve: a sine of 0.1
  // asks for 40 tolerances, a right angle for 4.
  const auto nearness = [=](double tolerance) { return 4 * tolerance / sine; };
  // What lies inside the loops is also away from the ends of the face's range, and that is quickly told.
  const double least = nearness(m_least);
  const double fromU = std::min(place.u - m_surface.FirstUParameter(), m_surface.LastUParameter() - place.u);
  const double fromV = std::min(place.v - m_surface.FirstVParameter(), m_surface.LastVParameter() - place.v);
  // Parameters times the length of the derivative are roughly distances. Beyond the range they are
  // negative, so such places fail here too.
  if (fromU * place.du.Magnitude() < least || fromV * place.dv.Magnitude() < least)
    return false;

  for (const Border& border : borders())
  {
    const double near = nearness(border.tolerance), nearEnds = nearness(border.endTolerance);   // the larger one
    Bnd_Box around = border.box;
    around.Enlarge(nearEnds);
    if (around.IsOut(place.point))
      continue;
    const Extrema_ExtPC feet(place.point, border.curve);
    double first, last;
    gp_Pnt start, end;
    feet.TrimmedSquareDistances(first, last, start, end);
    // The search below finds only feet of perpendiculars, and the nearest point of a border may be
    // an end without one. Ends have the tolerance of their vertices, too.
    if (std::min(first, last) < nearEnds * nearEnds)
      return false;
    for (int i = 1; feet.IsDone() && i <= feet.NbExt(); i++)
      if (feet.SquareDistance(i) < near * near)
        return false;
  }
  // The classifier is costly to set up, so it is made for the first place that gets this far and
  // then kept.
  if (!m_loops)
    m_loops.emplace(m_face, Precision::PConfusion());
  return m_loops->Perform({place.u, place.v}) == TopAbs_IN;
}

size_t Skin::countBorders()
{
  return borders().size();
}

std::deque<Skin::Border>& Skin::borders()
{
  if (m_borders.empty())
    for (const TopoDS_Shape& edge : entitiesOf(m_face, TopAbs_EDGE))
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        m_borders.emplace_back(TopoDS::Edge(edge), m_least);
  return m_borders;
}

// endTolerance starts from tolerance, so it has to stay declared after it. It is never the smaller
// one.
Skin::Border::Border(const TopoDS_Edge& edge, double least)
  : curve(edge), box(boxOf(edge)), tolerance(std::max(BRep_Tool::Tolerance(edge), least)), endTolerance(tolerance)
{
  for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
    endTolerance = std::max(endTolerance, BRep_Tool::Tolerance(TopoDS::Vertex(vertex)));
}

Skin::Place Facet::placeOf(const gp_Pnt& point) const
{
  const gp_Vec a(corners[0].point, corners[1].point), b(corners[0].point, corners[2].point),
    to(corners[0].point, point);
  // Shares of the triangle opposite the second and third corner; `area` is twice the triangle's,
  // as cross products are. With corners (0, 0), (4, 0), (0, 2) and the point (1, 1) they are 2 / 8
  // and 4 / 8, which leaves 1 / 4 for the first. The same shares of the corners' u and v give the
  // place.
  const double second = to.Crossed(b).Dot(normal) / area, third = a.Crossed(to).Dot(normal) / area;
  const gp_XY place =
    corners[0].place.XY() * (1 - second - third) + corners[1].place.XY() * second + corners[2].place.XY() * third;
  return skin->at(place.X(), place.Y());
}

SkinFacets::SkinFacets(const std::vector<TopoDS_Shape>& faces, double size, double margin)
  : m_chord(std::max(kRoughChordShare * size, Precision::Confusion()))
{
  // Flat faces have few facets, so these must follow the loops. Bent ones have many small ones; those outside the loops
  // do no harm there.
  std::vector<TopoDS_Shape> flat;
  std::vector<Skin*> flatSkins;
  const double least = std::max(margin * size, Precision::Confusion());
  for (const TopoDS_Shape& face : faces)
  {
    // Facets keep pointers to their skins. A deque leaves its elements where they are while it
    // grows; a vector would not.
    Skin& skin = m_skins.emplace_back(TopoDS::Face(face), least);
    if (skin.isFlat())
    {
      flat.push_back(face);
      flatSkins.push_back(&skin);
      continue;
    }
    const std::vector<double> us = skin.spans(true), vs = skin.spans(false);
    for (size_t i = 1; i < us.size(); i++)
      for (size_t k = 1; k < vs.size(); k++)
        addCell(skin, us[i - 1], us[i], vs[k - 1], vs[k], 0);
  }
  if (!flat.empty())
  {
    const ShapeMesh mesh(flat, {m_chord, kAngle});
    // flat, flatSkins and the faces of the mesh must run in the same order, as only the index
    // connects them.
    for (size_t i = 0; i < flat.size(); i++)
      addFlat(mesh, mesh.faces[i], *flatSkins[i]);
  }
  Build();
}

void SkinFacets::addFlat(const ShapeMesh& mesh, const FaceFacets& face, Skin& skin)
{
  for (const std::array<int, 3>& triangle : face.triangles)
  {
    std::array<Facet::Corner, 3> corners;
    for (size_t k = 0; k < 3; k++)
    {
      const size_t node = size_t(triangle[k]);
      corners[k] = {face.places[node], mesh.points[size_t(face.points[node])]};
    }
    addFacet(skin, corners, 0);
  }
}

// Two facets for a piece of the surface that is nearly flat; other pieces are halved across their stronger bend.
void SkinFacets::addCell(Skin& skin, double u0, double u1, double v0, double v1, int depth)
{
  constexpr int kProbes = 4, kDeepest = 12;
  Facet::Corner probes[kProbes][kProbes];
  for (int i = 0; i < kProbes; i++)
    for (int k = 0; k < kProbes; k++)
    {
      const gp_Pnt2d place(u0 + (u1 - u0) * i / (kProbes - 1), v0 + (v1 - v0) * k / (kProbes - 1));
      probes[i][k] = {place, skin.pointAt(place)};
    }

  // How far the inner two of four points in a row are from the line between the others; 1 is as much as a facet may have.
  const auto bend = [&](const gp_Pnt& a, const gp_Pnt& b, const gp_Pnt& c, const gp_Pnt& d) {
    const gp_Vec chord(a, d);
    const double reach = chord.Magnitude(), length = a.Distance(b) + b.Distance(c) + c.Distance(d);
    const auto off = [&](const gp_Pnt& point) {
      return reach > Precision::Confusion() ? gp_Vec(a, point).CrossMagnitude(chord) / reach : point.Distance(a);
    };
    // An arc of length L that turns by the angle a rises about L * a / 8 above its chord, so the
    // smaller of both limits keeps chord and angle. A row shrunk to a point, as at a pole, counts
    // as straight; one that closes is measured from its start.
    return length > Precision::Confusion() ? std::max(off(b), off(c)) / std::min(m_chord, length * kAngle / 8) : 0;
  };
  double bendOfU = 0, bendOfV = 0;
  for (int i = 0; i < kProbes; i++)
  {
    bendOfU = std::max(bendOfU, bend(probes[0][i].point, probes[1][i].point, probes[2][i].point, probes[3][i].point));
    bendOfV = std::max(bendOfV, bend(probes[i][0].point, probes[i][1].point, probes[i][2].point, probes[i][3].point));
  }
  // At the depth limit a cell is taken as it is, and its stray tells how rough it is. One span
  // thus gives at most 4096 cells.
  if (std::max(bendOfU, bendOfV) > 1 && depth < kDeepest)
  {
    const double u = (u0 + u1) / 2, v = (v0 + v1) / 2;
    if (bendOfU > bendOfV)
    {
      addCell(skin, u0, u, v0, v1, depth + 1);
      addCell(skin, u, u1, v0, v1, depth + 1);
    }
    else
    {
      addCell(skin, u0, u1, v0, v, depth + 1);
      addCell(skin, u0, u1, v, v1, depth + 1);
    }
    return;
  }

  constexpr int last = kProbes - 1;
  for (const auto& corners : {std::array<Facet::Corner, 3>{probes[0][0], probes[last][0], probes[last][last]},
                              std::array<Facet::Corner, 3>{probes[0][0], probes[last][last], probes[0][last]}})
  {
    const gp_Vec across =
      gp_Vec(corners[0].point, corners[1].point).Crossed(gp_Vec(corners[0].point, corners[2].point));
    // All 16 probes count for both triangles. This also catches a twisted cell whose rows are
    // straight, which the bend does not show.
    double stray = 0;
    for (const auto& row : probes)
      for (const Facet::Corner& probe : row)
        stray = std::max(stray, std::abs(gp_Vec(corners[0].point, probe.point).Dot(across)));
    // `across` is not of unit length, hence the division. When it is zero, so are all products,
    // and nothing is divided.
    if (stray > 0)
      stray *= 1.2 / across.Magnitude();   // between the probes it may be a little more
    addFacet(skin, corners, stray);
  }
}

void SkinFacets::addFacet(Skin& skin, const std::array<Facet::Corner, 3>& corners, double stray)
{
  const gp_Vec across = gp_Vec(corners[0].point, corners[1].point).Crossed(gp_Vec(corners[0].point, corners[2].point));
  const double area = across.Magnitude();
  double size = 0;
  BVH_Box<double, 3> box;
  for (size_t i = 0; i < 3; i++)
  {
    const gp_Pnt& point = corners[i].point;
    size = std::max(size, point.Distance(corners[(i + 1) % 3].point));
    box.Add(BVH_Vec3d(point.X(), point.Y(), point.Z()));
  }
  // Twice the area over the longest side is the height, so slivers lower than the confusion are
  // dropped, which also avoids a division by zero. Where a cell touches a pole, its other triangle
  // remains.
  if (area <= Precision::Confusion() * size)   // at a pole two corners are one
    return;
  const BVH_Vec3d margin(stray + Precision::Confusion());
  Add({&skin, corners, across / area, size, area, stray}, {box.CornerMin() - margin, box.CornerMax() + margin});
}

}   // namespace kel
