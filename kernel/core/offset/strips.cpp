#include "strips.h"

#include "../surf/skin.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <GC_MakeSegment.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <utility>

namespace kel {

namespace {

// Half the width of a strip, and how far it extends beyond the ends of its edge, in units of the distance. These are no round
// numbers, so that strips do not end on other faces.
constexpr double kWidth = 1.37, kBeyond = 2.37;

// True if both faces keep their angles along the whole edge: the normals are constant along a straight edge, and have a constant
// angle to the axis `seenFrom` along an arc.
bool isEven(const EdgeWithFaces& edge, const gp_Dir& seenFrom, bool isStraight)
{
  const auto middle = sideAt(edge.one, edge.edge), across = sideAt(edge.other, edge.edge);
  for (const double share : {0.1, 0.9})
  {
    const auto here = sideAt(edge.one, edge.edge, share), there = sideAt(edge.other, edge.edge, share);
    if (!middle || !across || !here || !there)
      return false;
    const auto isSame = [&](const gp_Dir& a, const gp_Dir& b) {
      return isStraight ? a.IsEqual(b, kParallel) : std::abs(a.Dot(seenFrom) - b.Dot(seenFrom)) < kParallel;
    };
    if (!isSame(middle->normal, here->normal) || !isSame(across->normal, there->normal))
      return false;
  }
  return true;
}

// Returns an exact strip over a straight or circular edge along which both faces keep their angles. Null for other edges.
TopoDS_Face evenStrip(const EdgeWithFaces& edge, double distance)
{
  const auto here = sideAt(edge.one, edge.edge), there = sideAt(edge.other, edge.edge);
  if (!here || !there)
    return {};
  const gp_Dir along = here->normal.Crossed(here->into);
  const gp_Vec offset = (gp_Vec(here->normal) + gp_Vec(there->normal)).Normalized() * distance;
  const gp_Dir out = offset;
  const gp_Pnt place = here->point.Translated(offset);
  const double width = kWidth * std::abs(distance), beyond = kBeyond * std::abs(distance);
  const BRepAdaptor_Curve curve(edge.edge);
  if (curve.GetType() == GeomAbs_Line && isEven(edge, along, true))
  {
    const double half = (curve.LastParameter() - curve.FirstParameter()) / 2 + beyond;
    return BRepBuilderAPI_MakeFace(gp_Pln(gp_Ax3(place, out, along)), -half, half, -width, width);
  }
  if (curve.GetType() != GeomAbs_Circle || !isEven(edge, curve.Circle().Axis().Direction(), false))
    return {};
  // A strip that reaches the axis ends there, in an apex.
  const gp_Ax1 axis = curve.Circle().Axis();
  const gp_Vec across(out.Crossed(along));
  const double rise = across.Dot(gp_Dir(gp_Vec(here->point, axis.Location()))), room = gp_Lin(axis).Distance(place);
  const double toAxis = std::abs(rise) > kParallel ? room / rise : INFINITY;
  const double low = toAxis < 0 ? std::max(-width, toAxis) : -width,
               high = toAxis > 0 ? std::min(width, toAxis) : width;
  const gp_Pnt first = place.Translated(across * low), last = place.Translated(across * high);
  const double turn = curve.LastParameter() - curve.FirstParameter() + 2 * beyond / curve.Circle().Radius();
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(first, last);
  if (turn > 2 * M_PI)
    return TopoDS::Face(BRepPrimAPI_MakeRevol(line, axis).Shape());
  gp_Trsf back;
  back.SetRotation(axis, -turn / 2);
  return TopoDS::Face(BRepPrimAPI_MakeRevol(line.Moved(back), axis, turn).Shape());
}

// A straight line across a strip. Its middle lies at the distance over `foot`, a point of the edge, and `across` leads from there
// to one end.
struct Rung
{
  gp_Pnt foot, middle;
  gp_Vec across;
};
using Rungs = std::vector<Rung>;

Rungs rungsOver(const EdgeWithFaces& edge, double distance)
{
  constexpr int kSteps = 32;
  Rungs rungs;
  for (int i = 0; i <= kSteps; ++i)
  {
    const double share = double(i) / kSteps;
    const auto here = sideAt(edge.one, edge.edge, share), there = sideAt(edge.other, edge.edge, share);
    const gp_Vec both = here && there ? gp_Vec(here->normal) + gp_Vec(there->normal) : gp_Vec();
    if (both.Magnitude() < kSmoothAngle)
      continue;   // no direction outwards, as at a degenerate end
    const gp_Vec out = both.Normalized();
    rungs.push_back({here->point, here->point.Translated(out * distance),
                     out.Crossed(here->normal.Crossed(here->into)) * (kWidth * std::abs(distance))});
  }
  return rungs;
}

// Appends the rungs of an edge that continues the row smoothly. False if the edge does not.
bool append(Rungs& row, Rungs next)
{
  constexpr double kStraight = 0.1;   // largest angle between directions beside a common end, in radians
  for (const bool isReversed : {false, true})
  {
    if (isReversed)
      std::reverse(next.begin(), next.end());
    if (row.back().foot.Distance(next.front().foot) > kJoinGap ||
        gp_Vec(row[row.size() - 2].foot, row.back().foot).Angle(gp_Vec(next.front().foot, next[1].foot)) > kStraight)
      continue;
    if (row.back().across.Dot(next.front().across) < 0)
      for (Rung& rung : next)
        rung.across.Reverse();
    row.insert(row.end(), next.begin() + 1, next.end());
    return true;
  }
  return false;
}

bool isRing(const Rungs& row)
{
  return row.front().foot.Distance(row.back().foot) < kJoinGap;
}

// Divides a row where the edge is curved more tightly than the strip can follow. Both parts then continue straight.
std::vector<Rungs> partsOf(const Rungs& row)
{
  constexpr size_t kLeast = 4;
  std::vector<Rungs> parts(1);
  for (const Rung& rung : row)
  {
    const Rungs& part = parts.back();
    if (!part.empty() && gp_Vec(part.back().foot, rung.foot).Dot(gp_Vec(part.back().middle, rung.middle)) <= 0)
      parts.emplace_back();
    parts.back().push_back(rung);
  }
  if (parts.size() > 1 && isRing(row))
  {
    parts.back().insert(parts.back().end(), parts.front().begin() + 1, parts.front().end());
    parts.erase(parts.begin());
  }
  parts.erase(std::remove_if(parts.begin(), parts.end(), [](const Rungs& part) { return part.size() < kLeast; }),
              parts.end());
  return parts;
}

TopoDS_Face bentStrip(Rungs rungs, double distance)
{
  const bool isClosed = isRing(rungs);
  for (const bool atEnd : {false, true})
  {
    const Rung end = atEnd ? rungs.back() : rungs.front();
    const gp_Vec extension =
      gp_Vec(rungs[atEnd ? rungs.size() - 2 : 1].middle, end.middle).Normalized() * (kBeyond * std::abs(distance));
    if (!isClosed)
      for (const double share : {0.25, 0.5, 1.})
        rungs.insert(atEnd ? rungs.end() : rungs.begin(),
                     {end.foot, end.middle.Translated(extension * share), end.across});
  }
  std::vector<Handle(Geom_Curve)> lines;
  std::vector<double> params;
  for (size_t i = 0; i < rungs.size(); ++i)
  {
    const Rung& rung = rungs[i];
    params.push_back(i == 0 ? 0 : params.back() + rung.middle.Distance(rungs[i - 1].middle));
    lines.push_back(GC_MakeSegment(rung.middle.Translated(-rung.across), rung.middle.Translated(rung.across)).Value());
  }
  return BRepBuilderAPI_MakeFace(surfaceThrough(ribbonOf(lines), params, {}, isClosed), Precision::Confusion());
}

}   // namespace

std::vector<OffsetSheet> stripsOver(const std::vector<EdgeWithFaces>& edges, double distance)
{
  std::vector<OffsetSheet> strips;
  std::vector<std::pair<Rungs, TopoDS_Face>> bent;
  for (const EdgeWithFaces& edge : edges)
    if (const TopoDS_Face strip = evenStrip(edge, distance); !strip.IsNull())
      strips.push_back({strip, {edge.one}});
    else if (const Rungs rungs = rungsOver(edge, distance); rungs.size() > 1)
      bent.emplace_back(rungs, edge.one);
    else
      return {};
  while (!bent.empty())
  {
    auto [row, source] = bent.back();
    bent.pop_back();
    const auto goOn = [&, &row = row] {
      const auto next =
        std::find_if(bent.begin(), bent.end(), [&](const auto& other) { return append(row, other.first); });
      const bool isFound = next != bent.end();
      if (isFound)
        bent.erase(next);
      return isFound;
    };
    while (goOn())
      ;
    std::reverse(row.begin(), row.end());
    while (goOn())
      ;
    const std::vector<Rungs> parts = partsOf(row);
    if (parts.empty())
      return {};
    for (const Rungs& part : parts)
      strips.push_back({bentStrip(part, distance), {source}});
  }
  return strips;
}

}   // namespace kel
