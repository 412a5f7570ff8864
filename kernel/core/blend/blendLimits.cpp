#include "blendLimits.h"

#include "../measure/nearest.h"
#include "../shape/descent.h"
#include "../shape/facePatch.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

gp_Pnt pointAlong(const TopoDS_Edge& edge, double share)
{
  const BRepAdaptor_Curve curve(edge);
  return curve.Value((1 - share) * curve.FirstParameter() + share * curve.LastParameter());
}

// A body with a point classifier that is only made when it is needed.
struct BlendLimits::Surroundings
{
  explicit Surroundings(const TopoDS_Shape& shape) : body(shape) {}

  TopoDS_Shape body;
  mutable std::optional<PointClassifier> sides;
};

BlendLimits::BlendLimits(const TopoDS_Shape& body) : m_oldTolerance(largestTolerance(body))
{}

void BlendLimits::add(const TopoDS_Edge& edge, const FacesAtEdges& facesAt, double width)
{
  const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
  if (faces.Extent() > 2)
    return;
  double turn = 0;
  for (const double share : {0.02, 0.25, 0.5, 0.75, 0.98})
  {
    const auto one = sideAt(TopoDS::Face(faces.First()), edge, share);
    const auto other = sideAt(TopoDS::Face(faces.Last()), edge, share, faces.Extent() == 1);
    if (!one || !other)
      continue;
    turn = std::max(turn, one->normal.Angle(other->normal));
    (one->normal.Dot(other->into) < 0 ? m_hasConvexEdges : m_hasConcaveEdges) = true;
  }
  const double reach = width * std::max(1.0, std::tan(std::min(turn, 3.1) / 2));
  m_edgeBoxes.push_back(boxOf(edge));
  m_volume += width * reach * (GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge)) + 4 * reach);
  m_width = std::min(m_width, width);
  m_reach = std::max(m_reach, reach);
}

bool BlendLimits::allowAmountOfChange(const TopoDS_Shape& before, const TopoDS_Shape& after) const
{
  // Check this first, because the volume of a body with gaps may come out infinite.
  if (largestTolerance(after) >= std::max({0.02 * m_width, 2 * m_oldTolerance, 10 * Precision::Confusion()}))
    return false;
  // A sheet of the faces around the edges may be given in place of the solid. If its border has stayed the same, the
  // old and the new sheet enclose what the blend changes.
  const bool hasVolume = kindOf(before) == BodyKind::solid || isClosedSkin(compoundOf({before, after.Reversed()}));
  const double change = hasVolume ? volumeChange(before, after) : 0;
  const double rounding = kSameVolume * boxVolumeOf(before);
  return change < (m_hasConcaveEdges ? m_volume : rounding) && -change < (m_hasConvexEdges ? m_volume : rounding);
}

bool BlendLimits::allowPlaceOfChange(const TopoDS_Shape& before, const Outcome& after) const
{
  constexpr int kSteps = 12;
  constexpr double kNearby = 1.01;   // as a multiple of the blend's reach
  if (kindOf(before) != BodyKind::solid)
    return true;
  const Surroundings old(before), now(after.shape);
  const TopAbs_State kept = m_hasConvexEdges ? TopAbs_IN : TopAbs_OUT,
                     changed = m_hasConvexEdges ? TopAbs_OUT : TopAbs_IN;
  std::vector<Bnd_Box> places = m_edgeBoxes;
  for (Bnd_Box& edge : places)
    edge.Enlarge(kNearby * m_reach);
  for (const Made& blend : after.made)   // a blend may continue behind a dent that divides its edge
    places.push_back(boxOf(blend.what));
  const auto isLost = [&](const gp_Pnt& point) {
    const bool isFar =
      std::all_of(places.begin(), places.end(), [&](const Bnd_Box& place) { return place.IsOut(point); });
    return ((isFar || edgesHaveSameConvexity()) && isClearlyOnSide(now, point, kept)) ||
           (isFar && isClearlyOnSide(now, point, changed));
  };
  const TopTools_MapOfShape left = mapOf(entitiesOf(after.shape, TopAbs_FACE));
  for (const TopoDS_Shape& face : entitiesOf(before, TopAbs_FACE))
  {
    if (!heirsAmong(left, after.history, face).empty())
      continue;
    const FacePatch patch(TopoDS::Face(face));
    for (const double u : patch.samples(true, kSteps))
      for (const double v : patch.samples(false, kSteps))
        if (patch.contains({u, v}) && isLost(patch.surface().Value(u, v)))
          return false;
  }
  if (!edgesHaveSameConvexity())
    return true;
  for (const Made& blend : after.made)
  {
    Bnd_Box nearby = boxOf(blend.sources[0]);
    nearby.Enlarge(kNearby * m_reach);
    for (const TopoDS_Shape& border : entitiesOf(blend.what, TopAbs_EDGE))
      if (const TopoDS_Edge& edge = TopoDS::Edge(border); !BRep_Tool::Degenerated(edge))
        for (const double share : {0., 0.25, 0.5, 0.75, 1.})
          if (const gp_Pnt point = pointAlong(edge, share); nearby.IsOut(point) && isClearlyOnSide(old, point, changed))
            return false;
  }
  return true;
}

bool BlendLimits::leavesSliver(const TopoDS_Shape& before, const TopoDS_Shape& after) const
{
  constexpr double kSliver = 3e-5;   // as a share of the blend's width
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE)),
                            oldEdges = mapOf(entitiesOf(before, TopAbs_EDGE));
  const auto isShort = [&](const BRepAdaptor_Curve& curve) {
    const double least = kSliver * m_width;
    return curve.Value(curve.FirstParameter()).Distance(curve.Value(curve.LastParameter())) < least &&
           GCPnts_AbscissaPoint::Length(curve) < least;
  };
  for (const TopoDS_Shape& edge : entitiesOf(after, TopAbs_EDGE))
    if (!oldEdges.Contains(edge) && !BRep_Tool::Degenerated(TopoDS::Edge(edge)) && isShort(TopoDS::Edge(edge)))
      return true;
  const Shapes faces = entitiesOf(after, TopAbs_FACE);
  return std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
    return !old.Contains(face) && areaOf(face) < kSliver * m_width * sizeOf(face);
  });
}

// True if a point lies on this side of the body's surface, and not just beside it.
bool BlendLimits::isClearlyOnSide(const Surroundings& around, const gp_Pnt& point, TopAbs_State side) const
{
  constexpr double kBeside = 0.002;   // as a share of the blend's width
  if (!around.sides)
    around.sides.emplace(around.body);
  if (around.sides->classify(point) != side)
    return false;
  const auto place = nearestOn(compoundOf(entitiesOf(around.body, TopAbs_FACE)), point);
  return place && place->distance > kBeside * m_width;
}

}   // namespace kel
