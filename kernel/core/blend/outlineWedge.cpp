/*
 * Builds the solid between the edges of a closed outline, the faces beside them and the surface of
 * their blend. It first computes a mitre at the start of each side, from that side and the one
 * before, and then spans three faces per side between its own mitre and the next one. Neighbouring
 * faces use the same edges and vertices, so the shell is connected without sewing. The order of
 * the sides therefore matters: each must begin where the previous one ends.
 */
#include "outlineWedge.h"

#include "../shape/pcurves.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <gp_Elips.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// The section of a blend where two edges meet, in the plane that bisects their corner.
struct Mitre
{
  // Each mitre is built once and serves the sides before and after it. Building its edges anew for
  // each side would leave the shell open.
  TopoDS_Vertex corner, feet[2];
  TopoDS_Edge onFaces[2], blend;
};

// Returns the centre of the sphere that touches both faces.
gp_Pnt middleOfBall(const OutlineSide& side)
{
  return side.feet[0].Translated(side.normals[0] * side.radius);
}

TopoDS_Edge arcBetween(const TopoDS_Vertex& one, const TopoDS_Vertex& other, const gp_Pnt& middle, const gp_Dir& normal,
                       const OutlineSide& side)
{
  // A plane cuts a cylinder in an ellipse whose short radius is that of the cylinder. At a
  // right-angled corner `slant` is 0.707, so a radius of 2 gives a long radius of 2.83. The limit
  // of 1 keeps rounding from making the long radius the smaller one, which gp_Elips refuses.
  const double slant = std::min(std::abs(normal.Dot(side.direction)), 1.);
  gp_Vec longest = gp_Vec(side.direction) - gp_Vec(normal) * normal.Dot(side.direction);
  if (longest.Magnitude() < Precision::Angular())   // the next edge continues straight
    longest = gp_Vec(middle, BRep_Tool::Pnt(one));
  const gp_Elips whole(gp_Ax2(middle, normal, longest), side.radius / slant, side.radius);
  // The remainder lies between -pi and pi and so selects the shorter arc: from 6.0 to 0.5 the turn
  // is 0.78, not -5.5.
  const double start = ElCLib::Parameter(whole, BRep_Tool::Pnt(one)),
               end = ElCLib::Parameter(whole, BRep_Tool::Pnt(other)), turn = std::remainder(end - start, 2 * M_PI);
  const Handle(Geom_Ellipse) curve = new Geom_Ellipse(whole);
  // An edge needs rising parameters, so for a negative turn it starts at the other vertex.
  return turn > 0 ? BRepBuilderAPI_MakeEdge(curve, one, other, start, start + turn).Edge()
                  : BRepBuilderAPI_MakeEdge(curve, other, one, end, end - turn).Edge();
}

std::optional<Mitre> mitreBetween(const OutlineSide& before, const OutlineSide& side)
{
  const gp_Pnt corner = startOf(side.edge);
  const gp_Vec across = gp_Vec(before.direction) + gp_Vec(side.direction);
  if (across.Magnitude() < kSmoothAngle)   // the outline turns back
    return {};
  const gp_Dir normal(across);
  // Slides a point along its edge into the mitre plane. With the corner at the origin, a normal of
  // (0.707, 0.707, 0) and the way (1, 0, 0), the point (3, 1, 0) moves by -4 to (-1, 1, 0).
  const auto onMitre = [&](const gp_Pnt& point, const gp_Vec& along) {
    return point.Translated(along * (gp_Vec(point, corner).Dot(normal) / along.Dot(normal)));
  };
  Mitre mitre;
  mitre.corner = BRepBuilderAPI_MakeVertex(corner);
  for (const int i : {0, 1})
  {
    const gp_Pnt foot = onMitre(side.feet[i], side.direction);
    // The blends only meet if the faces beside the two edges are equally inclined.
    if (foot.Distance(onMitre(before.feet[i], before.direction)) > Precision::Confusion())
      return {};
    mitre.feet[i] = BRepBuilderAPI_MakeVertex(foot);
    mitre.onFaces[i] = BRepBuilderAPI_MakeEdge(mitre.corner, mitre.feet[i]);
  }
  mitre.blend = side.radius > 0
                  ? arcBetween(mitre.feet[0], mitre.feet[1], onMitre(middleOfBall(side), side.direction), normal, side)
                  : BRepBuilderAPI_MakeEdge(mitre.feet[0], mitre.feet[1]).Edge();
  return mitre;
}

TopoDS_Face flatFace(const gp_Pnt& place, const gp_Vec& normal, const TopoDS_Wire& border)
{
  return BRepBuilderAPI_MakeFace(gp_Pln(place, normal), border, true);
}

TopoDS_Face roundFace(const OutlineSide& side, const std::vector<TopoDS_Edge>& edges, const TopoDS_Wire& border)
{
  const gp_Pnt middle = middleOfBall(side);
  const Handle(Geom_Surface) surface =
    // Put the seam opposite the blend.
    new Geom_CylindricalSurface(gp_Ax3(middle, side.direction, gp_Vec(side.corner, middle)), side.radius);
  // The edges have only curves in space so far, but a face on a cylinder also needs them in the
  // parameters of that surface.
  for (const TopoDS_Edge& edge : edges)
  {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    BRep_Builder().UpdateEdge(edge, projectedPcurve(surface, curve, first, last), surface, TopLoc_Location(),
                              Precision::Confusion());
  }
  // The normal of a cylinder points away from its axis. The wedge lies outside the cylinder, so
  // its outer side is the one towards the axis.
  return TopoDS::Face(BRepBuilderAPI_MakeFace(surface, border, true).Face().Reversed());
}

// Returns the three faces along an edge, the blend last; empty if the mitres cross.
std::vector<TopoDS_Face> facesAlong(const OutlineSide& side, const Mitre& start, const Mitre& end)
{
  std::vector<TopoDS_Edge> along = {BRepBuilderAPI_MakeEdge(start.corner, end.corner)};
  for (const int i : {0, 1})
  {
    const gp_Pnt from = BRep_Tool::Pnt(start.feet[i]), to = BRep_Tool::Pnt(end.feet[i]);
    // The feet must keep their order along the edge. If mitres take 6 from both ends of an edge of
    // length 10, the way from 6 to 4 is -2 and the faces would overlap.
    if (gp_Vec(from, to).Dot(side.direction) < kSamePlace)
      return {};
    along.push_back(BRepBuilderAPI_MakeEdge(start.feet[i], end.feet[i]));
  }
  std::vector<TopoDS_Face> faces;
  for (const int i : {0, 1})
    faces.push_back(flatFace(side.corner, -side.normals[i],
                             BRepBuilderAPI_MakeWire(along[0], end.onFaces[i], along[i + 1], start.onFaces[i]).Wire()));
  const std::vector<TopoDS_Edge> around = {along[1], end.blend, along[2], start.blend};
  const TopoDS_Wire border = BRepBuilderAPI_MakeWire(around[0], around[1], around[2], around[3]).Wire();
  // The sign of the product depends on which foot comes first, so it is turned to point away from
  // the corner, out of the wedge.
  gp_Vec out = gp_Vec(side.feet[0], side.feet[1]).Crossed(side.direction);
  if (out.Dot(gp_Vec(side.corner, side.feet[0])) < 0)
    out.Reverse();
  faces.push_back(side.radius > 0 ? roundFace(side, around, border) : flatFace(side.feet[0], out, border));
  return faces;
}

}   // namespace

Outcome wedgeAround(const std::vector<OutlineSide>& outline)
{
  const size_t count = outline.size();
  std::vector<Mitre> mitres;
  for (size_t i = 0; i < count; ++i)
  {
    // The index wraps around: with four sides, side 0 follows side 3, and side 3 ends at mitre 0.
    const auto mitre = mitreBetween(outline[(i + count - 1) % count], outline[i]);
    if (!mitre)
      return internalFailure("the blends do not meet in a corner");
    mitres.push_back(*mitre);
  }
  const BRep_Builder builder;
  TopoDS_Shell skin;
  builder.MakeShell(skin);
  Outcome wedge;
  for (size_t i = 0; i < count; ++i)
  {
    const std::vector<TopoDS_Face> faces = facesAlong(outline[i], mitres[i], mitres[(i + 1) % count]);
    if (faces.empty())
      return failure("the blend is wider than a face beside it");
    for (const TopoDS_Face& face : faces)
      builder.Add(skin, face);
    wedge.made.push_back({faces.back(), Role::blend, 0, 0, {outline[i].edge}});
  }
  // BRep_Builder does not work out this flag by itself. It holds because each edge is shared by
  // two faces.
  skin.Closed(true);
  TopoDS_Solid solid;
  builder.MakeSolid(solid);
  builder.Add(solid, skin);
  wedge.shape = solid;
  return wedge;
}

}   // namespace kel
