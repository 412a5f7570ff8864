/*
 * Breaks a profile into curve pieces and finds on them the place where a viewer sees the
 * silhouette of the body made from it. silhouetteDirection gives the direction across the view,
 * farthest finds the outermost place of the outline in that direction, and getDraftAnglePlane asks
 * the kernel for the side face there and builds a plane from its normal. A point profile has no
 * pieces, and its zero tangent tells the later steps so.
 */
#include "profileOutline.h"

#include "bodyKinds.h"
#include "dbCurves.h"
#include "geCurve.h"
#include "gePlane.h"
#include "geUtil.h"
#include "kelSurf.h"
#include "surfaces/profiles/profileChecks.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

constexpr int kSamples = 20;

VxGeVector3d tangentAt(const VxGeCurve3d& curve, double param)
{
  VxArray<VxGeVector3d> derivatives;
  curve.evalPoint(param, 1, derivatives);
  return derivatives.isEmpty() ? VxGeVector3d() : derivatives[0].normal();
}

}   // namespace

ProfileOutline::ProfileOutline(const VxDbEntity* profile)
{
  if (const VxDbPoint* const point = VxDbPoint::cast(profile))
  {
    m_isPoint = true;
    m_point = point->position();
    return;
  }
  if (const BodyKind kind = bodyKindOf(profile); kind == BodyKind::Region || kind == BodyKind::Surface)
  {
    m_pieces = bordersOf(*profile);
    return;
  }
  std::unique_ptr<VxGeCurve3d> curve = curveOf(profile);
  VxArray<VxGeCurve3d*> pieces;
  // The pieces pass into the ownership of m_pieces. A curve that cannot be divided is its own
  // single piece.
  if (curve && curve->explode(pieces))
    for (VxGeCurve3d* const piece : pieces)
      m_pieces.emplace_back(piece);
  else if (curve)
    m_pieces.push_back(std::move(curve));
}

VxGePoint3d ProfileOutline::middle() const
{
  if (m_isPoint)
    return m_point;
  if (m_pieces.size() == 1 && m_pieces[0]->isClosed())
    if (const auto* const arc = dynamic_cast<const VxGeArcEnt3d*>(m_pieces[0].get()))
      return arc->center();
  VxGePoint3dArray all;
  for (const auto& piece : m_pieces)
  {
    // Each piece gives the same number of samples whatever its length, so many short pieces pull
    // the centroid towards them.
    VxGePoint3dArray points;
    piece->getSamplePoints(kSamples, points);
    all.append(points);
  }
  return VxGeUtil::centroidOf(all);
}

ProfileOutline::Place ProfileOutline::farthest(const VxGeVector3d& direction, const VxGeVector3d& sight) const
{
  if (m_isPoint)
    return {m_point, {}};
  const VxGeCurve3d* best = nullptr;
  double param = 0;
  Place place;
  for (const auto& piece : m_pieces)
  {
    const double there = piece->paramAtExtreme(direction);
    const VxGePoint3d point = piece->evalPoint(there);
    // A later piece must lie farther by more than the tolerance, so of pieces that meet in the
    // extreme point the first one stays.
    if (best && (point - place.point).dotProduct(direction) <= VxGeContext::gTol.equalPoint())
      continue;
    best = piece.get();
    param = there;
    place.point = point;
  }
  if (!best)
    return place;
  place.tangent = tangentAt(*best, param);

  // The pieces that end in this point.
  struct Side
  {
    const VxGeCurve3d* piece;
    VxGeVector3d tangent;
  };
  std::vector<Side> sides;
  for (const auto& piece : m_pieces)
  {
    VxGeInterval range;
    piece->getInterval(range);
    for (const double end : {range.lowerBound(), range.upperBound()})
      if (piece->evalPoint(end) == place.point)
        sides.push_back({piece.get(), tangentAt(*piece, end)});
  }
  // No piece ends here, or two join smoothly: the point is no corner and has a clear tangent. A
  // full circle that starts at this point counts as two parallel ends.
  if (sides.empty() || (sides.size() == 2 && sides[0].tangent.isParallelTo(sides[1].tangent)))
    return place;
  const Side* chosen = &sides[0];
  // Take a square from (0,0) to (2,2), direction (1,0) and sight (0,1). At corner (2,0) the lower
  // edge scores 0 and the right edge 1, so the result is the middle of the right edge, (2,1). In a
  // tie the first side stays.
  for (const Side& side : sides)
    if (std::abs(side.tangent.dotProduct(sight)) >
        std::abs(chosen->tangent.dotProduct(sight)) + VxGeContext::gTol.equalVector())
      chosen = &side;
  VxGeInterval range;
  chosen->piece->getInterval(range);
  const double middle = (range.lowerBound() + range.upperBound()) / 2;
  return {chosen->piece->evalPoint(middle), tangentAt(*chosen->piece, middle)};
}

VxGeVector3d silhouetteDirection(const VxGeVector3d& sight, const VxGeVector3d& along)
{
  const VxGeVector3d across = sight.crossProduct(along).normal();
  // The cross product vanishes if the viewer looks straight along `along`; any perpendicular to
  // the sight then does.
  return across.isZeroLength() ? sight.perpVector() : across;
}

ErrorStatus getDraftAnglePlane(const ProfileOutline& outline, const VxGeVector3d& along, const BODY* body,
                               const VxGeVector3d& sight, double angle, VxGePlane& plane)
{
  const VxGeVector3d across = silhouetteDirection(sight, along);
  if (!outline.isValid() || !body || across.isZeroLength())
    return Velt::InvalidInput;
  const ProfileOutline::Place place = outline.farthest(across, sight);
  const bool isPoint = place.tangent.isZeroLength();
  VxGeVector3d leaving, normal;
  if (const ErrorStatus status =
        VxModeler::VxApp::getDraftAngleVector(body, place.point, isPoint, sight, across, leaving, normal))
    return status;
  VxGeVector3d tangent = isPoint ? sight.normal() : place.tangent;
  // Fixes the sense of rotation, so that a positive angle turns the normal towards the leaving
  // direction. With normal (1,0,0) and leaving (0,0,1) the tangent becomes (0,-1,0), and a quarter
  // turn leads to (0,0,1).
  if (tangent.dotProduct(normal.crossProduct(leaving)) < 0)
    tangent.negate();
  plane.set(place.point, tangent);
  const VxGeVector3d side = normal.orthoProject(tangent).normal().rotateBy(angle, tangent);
  // A normal parallel to the tangent has no projection to serve as x axis, so the plane set above
  // from the tangent alone remains.
  if (!normal.isParallelTo(tangent))
    plane.set(place.point, side, tangent.crossProduct(side));
  return Velt::Ok;
}
