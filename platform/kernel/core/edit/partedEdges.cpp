/*
 * Finds edges whose two faces, once moved, no longer meet near the old corner, and makes for each
 * a strip that spans the gap. partedEdges sorts out the edges, from cheap tests to costly ones,
 * and stripOver builds the strip, flat along a line or turned about the axis of a circle. The
 * entry also holds free points past the edge.
 */
#include "partedEdges.h"

#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "clearance.h"
#include "offsetSurface.h"
#include "surfaceGap.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Where the strip lies at the middle of its edge.
struct Middle
{
  // `strip` lies at the distance from `edge`, on the side to which the faces move, and `out` is
  // the strip's normal there.
  gp_Pnt edge, strip;
  gp_Dir along, out;   // out of the corner
};

// The corner looks the same all along the edge, seen from its axis if it has one.
bool isEven(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other, const gp_Dir& seenFrom,
            bool isStraight)
{
  const auto middle = sideAt(one, edge), across = sideAt(other, edge);
  for (const double share : {0.1, 0.9})
  {
    const auto here = sideAt(one, edge, share), there = sideAt(other, edge, share);
    if (!middle || !across || !here || !there)
      return false;
    // Around an axis the normals turn with the edge, so only their share along the axis can be
    // compared.
    const auto isSame = [&](const gp_Dir& a, const gp_Dir& b) {
      return isStraight ? a.IsEqual(b, kParallel) : std::abs(a.Dot(seenFrom) - b.Dot(seenFrom)) < kParallel;
    };
    if (!isSame(middle->normal, here->normal) || !isSame(across->normal, there->normal))
      return false;
  }
  return true;
}

// The face is null for an edge that is neither straight nor circular, or whose corner changes
// along the way.
TopoDS_Face stripOver(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other, const Middle& middle,
                      double distance)
{
  // It reaches over both moved faces, and over what moves at its ends; odd, not to end on other faces.
  constexpr double kWidth = 1.37, kBeyond = 2.37;
  // At distance 2 the strip reaches 2.74 to either side and 4.74 past each end, so an edge of
  // length 10 gets a half length of 9.74.
  const double width = kWidth * std::abs(distance), beyond = kBeyond * std::abs(distance);
  const BRepAdaptor_Curve curve(edge);
  if (curve.GetType() == GeomAbs_Line && isEven(edge, one, other, middle.along, true))
  {
    const double half = (curve.LastParameter() - curve.FirstParameter()) / 2 + beyond;
    return BRepBuilderAPI_MakeFace(gp_Pln(gp_Ax3(middle.strip, middle.out, middle.along)), -half, half, -width, width);
  }
  if (curve.GetType() != GeomAbs_Circle)
    return {};
  const gp_Ax1 axis = curve.Circle().Axis();
  if (!isEven(edge, one, other, axis.Direction(), false))
    return {};
  // At the axis it ends in a tip.
  const gp_Vec across(middle.out.Crossed(middle.along));
  // `rise` is how fast a step along `across` nears the axis, so room / rise is the signed way to
  // it: with room 1 and rise 0.5 it is 2. A strip parallel to the axis never gets there, hence the
  // infinity.
  const double rise = across.Dot(gp_Dir(gp_Vec(middle.edge, axis.Location()))),
               room = gp_Lin(axis).Distance(middle.strip);
  const double toAxis = std::abs(rise) > kParallel ? room / rise : INFINITY;
  // Only the end towards the axis is cut short. Turned beyond it, the line would sweep over
  // itself.
  const double low = toAxis < 0 ? std::max(-width, toAxis) : -width,
               high = toAxis > 0 ? std::min(width, toAxis) : width;
  const gp_Pnt first = middle.strip.Translated(across * low), last = middle.strip.Translated(across * high);
  // `beyond` is a length and becomes an angle at the edge's radius: a quarter circle of radius 10
  // at distance 1 turns by 1.571 + 0.474. A full circle exceeds the limit and is turned just once
  // round.
  const double turn = curve.LastParameter() - curve.FirstParameter() + 2 * beyond / curve.Circle().Radius();
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(first, last);
  if (turn > 2 * M_PI)
    return TopoDS::Face(BRepPrimAPI_MakeRevol(line, axis).Shape());
  gp_Trsf back;
  // The line stands at the middle of the edge, so it starts half a turn's angle earlier to reach
  // equally far both ways.
  back.SetRotation(axis, -turn / 2);
  return TopoDS::Face(BRepPrimAPI_MakeRevol(line.Moved(back), axis, turn).Shape());
}

}   // namespace

std::vector<PartedEdge> partedEdges(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  constexpr double kStep = 1e-3, kFarther = 2, kPast = 1.1;
  std::vector<PartedEdge> parted;
  std::optional<Clearance> clearance;
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
    if (facesAt(i).Extent() != 2 || BRep_Tool::Degenerated(edge))
      continue;
    const TopoDS_Face &one = TopoDS::Face(facesAt(i).First()), &other = TopoDS::Face(facesAt(i).Last());
    const auto here = sideAt(one, edge), there = sideAt(other, edge);
    // Only corners that open are of interest: outer ones moved out, inner ones moved in. At a
    // cube's edge the product is -1 times the distance, so distance 2 goes on and -2 is skipped.
    if (one.IsSame(other) || contains(still, one) || contains(still, other) || !here || !there ||
        here->normal.Dot(there->into) * distance > -kSmoothAngle * std::abs(distance))
      continue;
    const Handle(Geom_Surface) first = offsetSurface(one, distance), second = offsetSurface(other, distance);
    if (first.IsNull() || second.IsNull())
      continue;
    // The corner of the tangent planes is not far from that of the faces. Much farther, these may meet by chance.
    const gp_Vec both = gp_Vec(here->normal) + gp_Vec(there->normal);
    const gp_Dir along = here->normal.Crossed(here->into);
    // This point is at the distance from both tangent planes: for a right angle and distance 1,
    // the normals add up to (1, 1) and are divided by 1 + 0.
    const gp_Pnt corner = here->point.Translated(both * (distance / (1 + here->normal.Dot(there->normal))));
    if (const auto meeting = commonPlace(corner, {first, second});
        meeting && meeting->Distance(here->point) < kFarther * corner.Distance(here->point))
      continue;
    // Built once, for the first edge that needs it. At distance 1 the places tested lie 1.001 from
    // the edge and need 1.0005, so the edge's own faces do not rule them out.
    if (!clearance)
      clearance.emplace(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 + kStep / 2), still);
    const auto isFree = [&](double share) {
      const auto own = sideAt(one, edge, share), across = sideAt(other, edge, share);
      return own && across &&
             clearance->isKept(
               own->point.Translated((gp_Vec(own->normal) + across->normal).Normalized() * (distance * (1 + kStep))));
    };
    // One free place along the edge is enough. If other faces are too near at all five, the gap is
    // not open and needs no strip.
    if (const auto shares = {0.5, 0.1, 0.3, 0.7, 0.9}; std::none_of(shares.begin(), shares.end(), isFree))
      continue;
    // A negative distance turns this round, so the strip faces the way the faces move.
    const gp_Vec out = both.Normalized() * distance;
    parted.push_back(
      {one, stripOver(edge, one, other, {here->point, here->point.Translated(out), along, out}, distance), {}});
    // For a right angle at distance 1 the point is 0.5 above the face and 1.56 past the edge,
    // which is beyond the strip. It is dropped where other faces are too near.
    for (const EdgeSide& side : {*here, *there})
      if (const gp_Pnt beyond = side.point.Translated(gp_Vec(side.normal) * (distance / 2) -
                                                      gp_Vec(side.into) * (kPast * corner.Distance(here->point)));
          clearance->isKept(beyond))
        parted.back().beyond.push_back(beyond);
  }
  return parted;
}

}   // namespace kel
