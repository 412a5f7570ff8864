// Offsets a chain of segments and arcs. First every piece is offset on its own, then neighbours are extended or cut to
// where their lines or circles intersect. A piece that has no length left is dropped, and its neighbours are joined
// instead.
#include <algorithm>
#include <vector>

#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"
#include "linesAndCircles.h"

namespace {
using vxge::LineOrCircle;
using vxge::PlaneCoordinates;

constexpr double kTwoPi = 6.283185307179586;

struct Piece
{
  LineOrCircle basis;       // line or circle on which the offset piece lies
  double turn = 0.0;        // of an arc: the signed angle that it covers
  VxGePoint2d start, end;   // after the offset
  VxGePoint2d from, to;     // after extending or cutting at the neighbours
  VxGePoint2d corner;       // end point before the offset

  // Returns the signed angle from p to q about the centre, from -pi to pi.
  double angle(const VxGePoint2d& p, const VxGePoint2d& q) const
  {
    const VxGeVector2d a = p - basis.point, b = q - basis.point;
    return std::atan2(a.x * b.y - a.y * b.x, a.dotProduct(b));
  }
  VxGeVector2d headingAt(const VxGePoint2d& p) const
  {
    const VxGeVector2d out = p - basis.point;
    return basis.isCircle() ? VxGeVector2d(-out.y, out.x) * (turn / std::fabs(turn) / out.length()) : basis.along;
  }
  // The angle that remains of an arc between the cuts, negative if these have passed each other.
  double cutTurn() const
  {
    const double change = angle(end, to) - angle(start, from);
    return turn < 0 ? -turn - change : turn + change;
  }
  bool isGone() const
  {
    const double left = basis.isCircle() ? cutTurn() * basis.radius : (to - from).dotProduct(basis.along);
    return !(left > VxGeContext::gTol.equalPoint());
  }
};

bool readPieces(const VxGeCompositeCurve3d& curve, const VxGeVector3d& normal, const PlaneCoordinates& coordinates,
                double distance, std::vector<Piece>& pieces)
{
  double height = 0.0;
  for (int i = 0; i < curve.count(); ++i)
  {
    const VxGeCurve3d& own = *curve.at(i);
    VxGePoint3d start, end;
    if (!vxge::isLineOrArc(own) || !own.hasStartPoint(start) || !own.hasEndPoint(end))
      return false;
    if (i == 0)
      height = start.asVector().dotProduct(normal);
    const auto isFlat = [&](const VxGePoint3d& p) {
      return std::fabs(p.asVector().dotProduct(normal) - height) <= 1e-9 * (1 + std::fabs(height));
    };
    if (!isFlat(start) || !isFlat(end))
      return false;

    Piece piece;
    if (own.type() == VxGe::kCircArc3d)
    {
      const auto& arc = static_cast<const VxGeCircArc3d&>(own);
      if (!arc.normal().isParallelTo(normal, VxGeTol(1e-10, 1e-9)))
        return false;
      const double sense = arc.normal().dotProduct(normal) > 0 ? 1.0 : -1.0;
      piece.turn = sense * (arc.endAng() - arc.startAng());
      piece.basis = vxge::lineOrCircleOf(own, coordinates);
      const double scale = 1 + sense * distance / arc.radius();
      if (!(scale * arc.radius() > VxGeContext::gTol.equalPoint()))
        continue;   // the arc would be offset beyond its centre
      piece.start = piece.basis.point + (coordinates.toPlane(start) - piece.basis.point) * scale;
      piece.end = piece.basis.point + (coordinates.toPlane(end) - piece.basis.point) * scale;
      piece.basis = piece.basis.offsetBy(sense * distance);
    }
    else
    {
      if (start.isEqualTo(end))
        continue;
      const LineOrCircle basis = vxge::lineOrCircleOf(own, coordinates);
      piece.basis = basis.offsetBy(distance);
      piece.start = coordinates.toPlane(start) + (piece.basis.point - basis.point);
      piece.end = coordinates.toPlane(end) + (piece.basis.point - basis.point);
    }
    piece.from = piece.start;
    piece.to = piece.end;
    piece.corner = coordinates.toPlane(end);
    pieces.push_back(piece);
  }
  return !pieces.empty();
}

// Returns where the end of one piece and the start of the next are to meet. False if their lines or circles do not
// intersect.
bool meetingPoint(const Piece& piece, const Piece& next, VxGePoint2d& point)
{
  if ((next.start - piece.end).length() <= 1e-9)
  {
    point = piece.end;
    return true;
  }
  const VxGeVector2d gap = next.start - piece.end;
  if (!piece.basis.isCircle() && !next.basis.isCircle() && piece.basis.along.dotProduct(next.basis.along) > 0 &&
      std::fabs(gap.x * piece.basis.along.y - gap.y * piece.basis.along.x) <= 1e-9)
  {
    // Both lie on one line: cut it in the gap that a vanished piece between them has left.
    point = piece.end + gap * 0.5;
    return true;
  }
  VxGePoint2d points[2];
  const int count = vxge::intersect(piece.basis, next.basis, VxGeContext::gTol.equalPoint(), points);
  const auto way = [&](const VxGePoint2d& p) { return (p - piece.end).length() + (p - next.start).length(); };
  if (count == 0)
    return false;
  point = count == 2 && way(points[1]) < way(points[0]) ? points[1] : points[0];
  return true;
}

// Makes an arc around the outside of a corner whose offset sides never meet, as where a line runs back along itself.
// False on the inside of a corner.
bool roundCorner(const Piece& piece, const Piece& next, double distance, Piece& arc)
{
  const VxGeVector2d in = piece.headingAt(piece.end), out = next.headingAt(next.start);
  const double left = in.x * out.y - in.y * out.x;
  if (left * distance < -1e-9 * std::fabs(distance))
    return false;   // the inside of the corner
  arc.basis = {piece.corner, {}, std::fabs(distance)};
  arc.start = arc.from = piece.end;
  arc.end = arc.to = next.start;
  arc.corner = piece.corner;
  arc.turn = std::copysign(arc.angle(arc.start, arc.end), distance);
  return true;
}

VxGeCurve3d* curveOf(const Piece& piece, const PlaneCoordinates& coordinates, const VxGeVector3d& normal)
{
  const VxGePoint3d from = coordinates.toSpace(piece.from);
  if (!piece.basis.isCircle())
    return new VxGeLineSeg3d(from, coordinates.toSpace(piece.to));
  const VxGePoint3d centre = coordinates.toSpace(piece.basis.point);
  return new VxGeCircArc3d(centre, piece.turn < 0 ? -normal : normal, from - centre, piece.basis.radius, 0.0,
                           std::min(piece.cutTurn(), kTwoPi));
}
}   // namespace

bool VxGeUtil::offsetChain(const VxGeCompositeCurve3d& chain, const VxGeVector3d& normal, double distance,
                           VxArray<VxGeCurve3d*>& pieces)
{
  VxGePoint3d origin;
  const VxGeVector3d up = normal.normal();
  if (!chain.hasStartPoint(origin) || up.isZeroLength() || !std::isfinite(distance))
    return false;
  const PlaneCoordinates coordinates(VxGePlane(origin, up));
  std::vector<Piece> moved;
  if (!readPieces(chain, up, coordinates, distance, moved))
    return false;
  const bool closed = chain.isClosed();

  std::vector<Piece> row;
  for (size_t i = 0; i < moved.size(); ++i)
  {
    row.push_back(moved[i]);
    const Piece& next = moved[(i + 1) % moved.size()];
    const bool isJoint = moved.size() > 1 && (closed || i + 1 < moved.size());
    VxGePoint2d point;
    Piece arc;
    if (isJoint && !meetingPoint(moved[i], next, point) && roundCorner(moved[i], next, distance, arc))
      row.push_back(arc);
  }

  for (bool changed = true; changed;)
  {
    const size_t joints = closed && row.size() > 1 ? row.size() : row.size() - 1;
    for (size_t i = 0; i < joints; ++i)
    {
      Piece &piece = row[i], &next = row[(i + 1) % row.size()];
      VxGePoint2d point;
      if (!meetingPoint(piece, next, point))
        return false;
      piece.to = next.from = point;
    }
    const size_t before = row.size();
    row.erase(std::remove_if(row.begin(), row.end(), [](const Piece& piece) { return piece.isGone(); }), row.end());
    changed = row.size() != before;
    if (row.empty() || (closed && row.size() == 1 && moved.size() > 1))
      return false;
    for (Piece& piece : row)
    {
      piece.from = changed ? piece.start : piece.from;
      piece.to = changed ? piece.end : piece.to;
    }
  }
  for (const Piece& piece : row)
    pieces.append(curveOf(piece, coordinates, up));
  return true;
}
