/*
 * Joins curves into a chain with a single parameter: piece i covers the range from m_bounds[i] to
 * m_bounds[i + 1]. Most queries find the piece with globalToLocal() or ask every piece, and
 * localToGlobal() leads back to the chain. setPieces() makes the bounds from the lengths of the
 * pieces, whereas transforming, reversing and cutting carry the existing bounds over. Chains may
 * share pieces, so a method that changes the chain modifies copies and then swaps them in. There
 * must be one bound more than there are pieces, or both lists are empty.
 */
#include "curveMeasure.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "tolerance.h"

namespace {
VxGeInterval intervalOf(const VxGeCurve3d& curve)
{
  // An invalid arc leaves the interval untouched, so it starts as 0 to 0.
  VxGeInterval interval(0.0, 0.0);
  curve.getInterval(interval);
  return interval;
}
}   // namespace

VxGeCompositeCurve3d::VxGeCompositeCurve3d() = default;

VxGeCompositeCurve3d::VxGeCompositeCurve3d(const VxArray<VxGeCurve3d*>& curves, const VxArray<int>& flags)
{
  std::vector<Piece> pieces;
  for (int i = 0; i < curves.length(); ++i)
  {
    // Flag 1 hands the curve over to the chain; without a flag the chain takes a copy. A curve
    // handed over is deleted even if setPieces() rejects the chain, so the caller must not use it
    // as its own afterwards.
    const bool owned = i < flags.length() && flags[i] == 1;
    if (curves[i])
      pieces.emplace_back(owned ? curves[i] : curves[i]->copy());
  }
  setPieces(std::move(pieces));
}

VxGeCompositeCurve3d::VxGeCompositeCurve3d(const VxGePoint3dArray& points)
{
  std::vector<Piece> pieces;
  for (int i = 0; i + 1 < points.length(); ++i)
    pieces.push_back(std::make_shared<VxGeLineSeg3d>(points[i], points[i + 1]));
  setPieces(std::move(pieces));
}

VxGeCompositeCurve3d::~VxGeCompositeCurve3d() = default;

void VxGeCompositeCurve3d::setPieces(std::vector<Piece> pieces)
{
  // Clearing first means that one unusable piece leaves the chain empty, not partly filled.
  m_pieces.clear();
  m_bounds.clear();
  std::vector<double> bounds{0.0};
  for (const Piece& piece : pieces)
  {
    const VxGeInterval interval = intervalOf(*piece);
    const double length = interval.isBounded() ? piece->length(interval.lowerBound(), interval.upperBound()) : NAN;
    if (!piece->isValid() || !std::isfinite(length))
      return;   // a chain cannot have a piece without ends
    // Lengths 2, 3 and 5 give the bounds 0, 2, 5, 10.
    bounds.push_back(bounds.back() + length);
  }
  m_pieces = std::move(pieces);
  m_bounds = std::move(bounds);
}

const VxGeCurve3d* VxGeCompositeCurve3d::at(int i) const
{
  return i >= 0 && i < count() ? m_pieces[static_cast<size_t>(i)].get() : nullptr;
}

double VxGeCompositeCurve3d::localToGlobal(int i, double t) const
{
  const VxGeCurve3d* piece = at(i);
  if (!piece)
    return 0.0;
  const VxGeInterval interval = intervalOf(*piece);
  const double from = m_bounds[static_cast<size_t>(i)];
  const double to = m_bounds[static_cast<size_t>(i) + 1];
  // Returns the joint itself, because the formula below could miss it by a rounding error.
  if (t == interval.upperBound())
    return to;
  // Linear in the parameter of the piece, so the result is the arc length only where the piece
  // runs at constant speed. For a piece from 0 to 4 between the bounds 2 and 5, local 1 becomes
  // 2.75.
  return interval.length() > 0.0 ? from + (t - interval.lowerBound()) / interval.length() * (to - from) : from;
}

double VxGeCompositeCurve3d::globalToLocal(double t, int& i) const
{
  i = 0;
  if (m_pieces.empty())
    return 0.0;
  const double whole = m_bounds.back() - m_bounds.front();
  // Wraps by one turn at most: with bounds 0 to 10, 12 becomes 2, while 25 becomes 15 and is then
  // held at the end. Parameters before the start are not wrapped but held there.
  if (t > m_bounds.back() && isClosed(vxge::kJointTolerance))
    t -= whole;
  // Find the last joint at or before t. A piece without length has no share of the parameters and is never found,
  // unless it is the last one.
  const auto next = std::upper_bound(m_bounds.begin() + 1, m_bounds.end() - 1, t);
  // Searching the inner joints alone keeps the index valid for every t. A joint belongs to the
  // piece after it: with bounds 0, 2, 5, 10, both t = 5 and t = 10 give index 2.
  const auto index = static_cast<size_t>(next - m_bounds.begin()) - 1;
  i = static_cast<int>(index);
  const double from = m_bounds[index];
  const double to = m_bounds[index + 1];
  const VxGeInterval interval = intervalOf(*m_pieces[index]);
  if (!(t > from))
    return interval.lowerBound();
  if (t >= to)
    return interval.upperBound();
  // Reached only with from < t < to, so the divisor is not zero.
  return interval.lowerBound() + (t - from) / (to - from) * interval.length();
}

VxGeCompositeCurve3d* VxGeCompositeCurve3d::copy() const
{
  return new VxGeCompositeCurve3d(*this);
}

bool VxGeCompositeCurve3d::getInterval(VxGeInterval& interval) const
{
  if (m_pieces.empty())
    return false;
  interval = VxGeInterval(m_bounds.front(), m_bounds.back());
  return true;
}

int VxGeCompositeCurve3d::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  if (m_pieces.empty())
    return 0;
  int i = 0;
  const double local = globalToLocal(t, i);
  const auto index = static_cast<size_t>(i);
  const int made = m_pieces[index]->evaluate(local, point, derivatives, count);
  // Zero may also mean that no derivatives were requested; the point is then already set, and
  // there is nothing to scale.
  if (made == 0)
    return 0;
  const double share = m_bounds[index + 1] - m_bounds[index];
  // The chain rule multiplies derivative k by the k-th power of this rate. A quarter circle of
  // radius 2 spans pi/2 of its own parameter but pi of the chain's, so the rate is 0.5 and the
  // second derivative is scaled by 0.25.
  const double rate = share > 0.0 ? intervalOf(*m_pieces[index]).length() / share : 0.0;
  double factor = 1.0;
  for (int k = 0; k < made; ++k)
    derivatives[k] *= factor *= rate;
  return made;
}

void VxGeCompositeCurve3d::getSpans(VxArray<double>& bounds) const
{
  bounds.removeAll();
  for (int i = 0; i < count(); ++i)
  {
    VxArray<double> own;
    m_pieces[static_cast<size_t>(i)]->getSpans(own);
    // Later pieces leave out their first bound, which is the last one of the piece before.
    for (int k = i == 0 ? 0 : 1; k < own.length(); ++k)
      bounds.append(localToGlobal(i, own[k]));
  }
}

double VxGeCompositeCurve3d::paramAtExtreme(const VxGeVector3d& direction) const
{
  double best = m_bounds.empty() ? 0.0 : m_bounds.front();
  double farthest = -INFINITY;
  for (int i = 0; i < count(); ++i)
  {
    const VxGeCurve3d& piece = *m_pieces[static_cast<size_t>(i)];
    const double local = piece.paramAtExtreme(direction);
    const VxGePoint3d point = piece.evalPoint(local);
    const double reach = point.asVector().dotProduct(direction);
    // A later piece must win by more than rounding. Otherwise the result could jump between the
    // two sides of a joint that both pieces reach.
    if (reach > farthest + 1e-14 * vxge::largestCoordinate(point) * direction.length())
    {
      farthest = reach;
      best = localToGlobal(i, local);
    }
  }
  return best;
}

VxGeBoundBlock3d VxGeCompositeCurve3d::boundBlock() const
{
  VxGeBoundBlock3d block;
  for (const Piece& piece : m_pieces)
    block.extend(piece->boundBlock());
  return block;
}

bool VxGeCompositeCurve3d::isLinear(VxGeLine3d& line, const VxGeTol& tol) const
{
  // The chain is straight if every piece lies on the line from start to end and none runs backwards.
  VxGePoint3d start, end;
  if (!hasStartPoint(start) || !hasEndPoint(end) || start.isEqualTo(end, tol))
    return false;
  const VxGeLine3d whole(start, end);
  for (size_t i = 0; i < m_pieces.size(); ++i)
  {
    VxGePoint3d from, to;
    VxGeLine3d own;
    // A piece this short has no reliable direction, so it cannot spoil the result.
    if (m_bounds[i + 1] - m_bounds[i] <= tol.equalPoint())
      continue;
    if (!m_pieces[i]->isLinear(own, tol) || !m_pieces[i]->hasStartPoint(from) || !m_pieces[i]->hasEndPoint(to) ||
        !whole.isOn(from, tol) || !whole.isOn(to, tol) || (to - from).dotProduct(whole.direction()) < 0.0)
      return false;
  }
  line = whole;
  return true;
}

bool VxGeCompositeCurve3d::isPlanar(VxGePlane& plane, const VxGeTol& tol) const
{
  if (VxGeCurve3d::isPlanar(plane, tol))
    return true;
  // Fit a plane to a few points of every piece. Then check how far each piece lies from it at most.
  VxGePoint3dArray points;
  for (const Piece& piece : m_pieces)
  {
    VxGeLine3d straight;
    VxGePoint3dArray own;
    // Two points describe a straight piece completely; a bent one needs more to show its plane.
    piece->getSamplePoints(piece->isLinear(straight, tol) ? 2 : 9, own);
    points.append(own);
  }
  if (points.isEmpty())
    return false;
  VxGePlane fitted;
  const double allowed = vxge::shapeTolerance(vxge::pointTolerance(tol, points[0]), m_bounds.back() - m_bounds.front());
  if (!vxge::planeThrough(points, allowed, fitted))
    return false;
  // The farthest points along both normals bound the whole piece, so a bulge between the samples
  // is found, too. The caller's plane is set only after every piece has passed.
  for (const Piece& piece : m_pieces)
    for (const VxGeVector3d& side : {fitted.normal(), -fitted.normal()})
      if (std::fabs(fitted.signedDistanceTo(piece->evalPoint(piece->paramAtExtreme(side)))) > allowed)
        return false;
  plane = fitted;
  return true;
}

bool VxGeCompositeCurve3d::transformBy(const VxGeMatrix3d& matrix)
{
  // Transform copies, so that the chain stays unchanged if one piece fails. The joints keep their parameters.
  std::vector<Piece> moved;
  for (const Piece& piece : m_pieces)
  {
    std::unique_ptr<VxGeCurve3d> copy(piece->copy());
    if (!copy->transformBy(matrix))
      return false;
    moved.push_back(std::move(copy));
  }
  // The bounds no longer equal lengths if the matrix scales: doubled in size, a chain with
  // parameters 0 to 10 is 20 long.
  m_pieces = std::move(moved);
  return true;
}

void VxGeCompositeCurve3d::reverseParam()
{
  if (m_pieces.empty())
    return;
  std::vector<Piece> reversed;
  for (auto piece = m_pieces.rbegin(); piece != m_pieces.rend(); ++piece)
  {
    // Another chain may share this piece, so a copy is reversed.
    std::unique_ptr<VxGeCurve3d> copy((*piece)->copy());
    copy->reverseParam();
    reversed.push_back(std::move(copy));
  }
  m_pieces = std::move(reversed);
  // Mirroring the bounds keeps the interval and gives each piece its old share: 0, 2, 5, 10
  // becomes 0, 5, 8, 10.
  const double sum = m_bounds.front() + m_bounds.back();
  std::reverse(m_bounds.begin(), m_bounds.end());
  for (double& bound : m_bounds)
    bound = sum - bound;
}

VxGeCurve3d* VxGeCompositeCurve3d::affineImage(const VxGeMatrix3d& matrix) const
{
  std::vector<Piece> images;
  for (const Piece& piece : m_pieces)
    if (VxGeCurve3d* image = piece->affineImage(matrix))   // null if the matrix reduces the piece to a point
      images.emplace_back(image);
  auto result = std::make_unique<VxGeCompositeCurve3d>();
  // The bounds are computed anew, because an affine matrix may stretch each piece differently.
  // Unlike after transformBy(), a point may therefore have another parameter than on the original
  // chain.
  result->setPieces(std::move(images));
  return result->isValid() ? result.release() : nullptr;
}

VxGeCurve3d* VxGeCompositeCurve3d::subCurve(double from, double to) const
{
  if (!clampRange(from, to))
    return nullptr;
  int first = 0;
  int last = 0;
  // Both searches assign a joint to the piece after it. That suits the start, but the end has to
  // step back. Cutting 0, 2, 5, 10 from 1 to 5 first finds pieces 0 and 2, then ends with piece 1
  // and has the bounds 1, 2, 5.
  const double localFrom = globalToLocal(from, first);
  double localTo = globalToLocal(to, last);
  // The end is a joint, so the last piece is the one before it.
  if (last > first && m_bounds[static_cast<size_t>(last)] >= to)
    localTo = intervalOf(*m_pieces[static_cast<size_t>(--last)]).upperBound();
  std::vector<Piece> pieces;
  std::vector<double> bounds{from};
  for (int i = first; i <= last; ++i)
  {
    const Piece& piece = m_pieces[static_cast<size_t>(i)];
    const VxGeInterval interval = intervalOf(*piece);
    const double low = i == first ? localFrom : interval.lowerBound();
    const double high = i == last ? localTo : interval.upperBound();
    // A piece that is covered completely is shared, not copied.
    if (low <= interval.lowerBound() && high >= interval.upperBound())
      pieces.push_back(piece);
    else if (VxGeCurve3d* part = piece->subCurve(low, high))
      pieces.emplace_back(part);
    else
      continue;
    // Added only together with a piece, so that the bounds stay one ahead of the pieces. The last
    // bound is `to` itself, which avoids rounding.
    bounds.push_back(i == last ? to : m_bounds[static_cast<size_t>(i) + 1]);
  }
  if (pieces.empty())
    return nullptr;
  auto* result = new VxGeCompositeCurve3d;
  // Set directly, because setPieces() would let the parameters start at 0 again and the part would
  // lose those of the chain.
  result->m_pieces = std::move(pieces);
  result->m_bounds = std::move(bounds);
  return result;
}

bool VxGeCompositeCurve3d::explode(VxArray<VxGeCurve3d*>& pieces) const
{
  // Nested chains append their own parts, so the result is flat. The caller owns the appended
  // copies.
  for (const Piece& piece : m_pieces)
    if (!piece->explode(pieces))   // a chain within the chain
      pieces.append(piece->copy());
  return !m_pieces.empty();
}

double VxGeCompositeCurve3d::lengthBetween(double from, double to, double tol) const
{
  double sum = 0.0;
  for (int i = 0; i < count(); ++i)
  {
    const auto index = static_cast<size_t>(i);
    const double low = std::max(from, m_bounds[index]);
    const double high = std::min(to, m_bounds[index + 1]);
    // Skips pieces outside the range and those without a share, so `share` is positive below.
    if (!(low < high))
      continue;
    const VxGeInterval interval = intervalOf(*m_pieces[index]);
    const double share = m_bounds[index + 1] - m_bounds[index];
    // globalToLocal() would not do here: for the end of a piece it returns the start of the next
    // one.
    const auto local = [&](double t) {
      return interval.lowerBound() + (t - m_bounds[index]) / share * interval.length();
    };
    // Each piece gets an equal part of the tolerance, so that the errors together stay within it.
    sum += m_pieces[index]->length(local(low), local(high), tol / count());
  }
  return sum;
}

double VxGeCompositeCurve3d::nearestParam(const VxGePoint3d& point) const
{
  // Needs a chain with at least one piece.
  double best = m_bounds.front();
  double least = INFINITY;
  for (int i = 0; i < count(); ++i)
  {
    double local = 0.0;
    const VxGePoint3d place = m_pieces[static_cast<size_t>(i)]->closestPointTo(point, &local);
    const double distance = place.distanceTo(point);
    // Where two pieces are equally near, as at a joint, the earlier one stays unless the gain
    // exceeds rounding.
    if (distance < least - 1e-14 * std::max(vxge::largestCoordinate(place), vxge::largestCoordinate(point)))
    {
      least = distance;
      best = localToGlobal(i, local);
    }
  }
  return best;
}

bool VxGeCompositeCurve3d::hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const
{
  // The cast requires that the caller has already made sure that the other curve is a chain.
  const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
  // Pieces are compared in order and their numbers must match, so a line split into two segments
  // differs from the same line in one. The bounds are not compared.
  return std::equal(m_pieces.begin(), m_pieces.end(), chain.m_pieces.begin(), chain.m_pieces.end(),
                    [&](const Piece& a, const Piece& b) { return a->isEqualTo(*b, tol); });
}
