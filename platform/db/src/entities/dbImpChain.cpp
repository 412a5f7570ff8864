/*
 * Implements curves given by a row of vertices, in one of two modes. As a frame the vertices are
 * control points of one smooth spline, and drawing, range and evaluation go to VxDbImpCurve.
 * Otherwise segment i joins vertex i to the next one, covers the parameters i to i + 1 and has the
 * marker i + 1. Segments without length keep their number and parameters but are missing from the
 * geometry, so toGeometry and fromGeometry must translate between the two countings.
 */
#include "dbImpPolyline.h"

#include "geCurve.h"
#include "geEntities.h"
#include "giDraw.h"
#include "wires.h"

#include <algorithm>

void VxDbPartIterator::step()
{
  ++m_index;
  // Dropping the entity makes the next call of entity() create the one for the new index.
  m_entity.reset();
}

VxDbEntity* VxDbPartIterator::entity()
{
  // An entity is made only when asked for and then kept, so repeated calls return the same one.
  // The iterator still owns it; past the end the result is null.
  if (!m_entity && !done())
    m_entity = m_make(m_index);
  return m_entity.get();
}

// --- segments

int VxDbImpChain::segmentCount() const
{
  // A closed chain has one more segment, from the last vertex back to the first: four vertices
  // give 4 closed and 3 open. The lower limit keeps an empty chain at 0 instead of -1.
  return m_closed && vertexCount() > 1 ? vertexCount() : std::max(vertexCount() - 1, 0);
}

std::unique_ptr<VxGeCurve3d> VxDbImpChain::segmentAt(int index) const
{
  return std::make_unique<VxGeLineSeg3d>(vertexAt(index), vertexAt((index + 1) % vertexCount()));
}

bool VxDbImpChain::hasLength(int segment) const
{
  return !vertexAt(segment).isEqualTo(vertexAt((segment + 1) % vertexCount()));
}

Velt::ErrorStatus VxDbImpChain::setPolyType(VxDb::PolyType type)
{
  const bool isKnown = type >= VxDb::kSimplePoly && type <= VxDb::kCubicSplinePoly;
  return isKnown ? change(m_type, type) : Velt::InvalidInput;
}

namespace {
// Returns the spline with the frame as its control points. It starts and ends at the ends of an open frame, and is
// periodic for a closed one.
std::unique_ptr<VxGeCurve3d> curveInFrame(const VxGePoint3dArray& frame, int degree, bool closed)
{
  const int count = frame.length();
  // Too few vertices lower the degree: three of them allow degree 2 at most, and fewer than two
  // give no curve.
  degree = std::min(degree, count - 1);
  if (degree < 1)
    return nullptr;
  VxGeKnotVector knots;
  if (closed)
    for (int i = 0; i <= count; ++i)
      knots.append(i);
  else
  {
    const int spans = count - degree;
    // Limiting the values repeats the end knots degree + 1 times, which makes the spline start and
    // end at the outer vertices. Five vertices with degree 3 give 0,0,0,0,1,2,2,2,2.
    for (int i = -degree; i <= spans + degree; ++i)
      knots.append(std::min(std::max(i, 0), spans));
  }
  auto curve = std::make_unique<VxGeNurbCurve3d>(degree, knots, frame, closed);
  return curve->isValid() ? std::move(curve) : nullptr;
}
}   // namespace

std::unique_ptr<VxGeCurve3d> VxDbImpChain::geometry() const
{
  if (isFrame())
  {
    VxGePoint3dArray frame;
    getControlPoints(frame);
    return curveInFrame(frame, m_type == VxDb::kQuadSplinePoly ? 2 : 3, m_closed);
  }
  VxArray<VxGeCurve3d*> pieces(segmentCount());
  for (int i = 0; i < segmentCount(); ++i)
    if (hasLength(i))
      pieces.append(segmentAt(i).release());
  auto chain = vxdbChainOf(pieces);
  // A chain whose segments all lack length has no geometry, and callers must expect null.
  return chain->count() > 0 ? std::move(chain) : nullptr;
}

VxDbWires VxDbImpChain::wires(bool extended, Int64 marker) const
{
  VxDbWires wires;
  // A closed chain has no ends to extend, so it gets its ordinary wires in both cases.
  if (isFrame() || (marker == 0 && (!extended || m_closed)))
    return VxDbImpCurve::wires();
  if (marker > 0)
  {
    if (marker <= segmentCount())
      wires.push_back(segmentAt(int(marker) - 1));
    return wires;
  }

  // Extend the first and last segment: lines without end, arcs to full circles.
  VxGeCurve3d* chain = geometry().release();
  if (!chain)
    return wires;
  wires.emplace_back(chain);
  const auto pieces = vxdbPiecesOf(*chain);
  const VxGeCurve3d *first = pieces.first(), *last = pieces.last();
  for (const VxGeCurve3d* end : {first, last})
  {
    // The outer point is the free end of the chain, the inner one the other end of the same piece.
    VxGePoint3d outer, inner;
    end->hasStartPoint(end == first ? outer : inner);
    end->hasEndPoint(end == first ? inner : outer);
    if (end->isKindOf(VxGe::kCircArc3d))
    {
      auto circle = std::make_unique<VxGeCircArc3d>(static_cast<const VxGeCircArc3d&>(*end));
      circle->setAngles(0.0, 0.0);
      wires.push_back(std::move(circle));
    }
    else if (first == last)
    {
      // A single straight piece is open at both ends, so one endless line replaces two rays, and a
      // second pass would only add it again.
      wires.push_back(std::make_unique<VxGeLine3d>(outer, inner));
      break;
    }
    else
      wires.push_back(std::make_unique<VxGeRay3d>(inner, outer));
  }
  return wires;
}

// --- parameters

bool VxDbImpChain::getRange(VxGeInterval& range) const
{
  if (isFrame())
    return VxDbImpCurve::getRange(range);
  range = VxGeInterval(0.0, segmentCount());
  return segmentCount() > 0;
}

// The geometry has no pieces for segments without length.
double VxDbImpChain::toGeometry(const VxGeCurve3d& curve, double param) const
{
  if (isFrame())
    return param;
  const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
  // The end parameter belongs to the last segment: with three segments, 3.0 becomes segment 2 with
  // share 1.
  const int segment = std::min(int(param), segmentCount() - 1);
  int piece = 0;
  // Counts the earlier segments that have length, which is the index of the piece. If segment 1 of
  // three has none, parameter 2.5 leads to piece 1 with share 0.5.
  for (int i = 0; i < segment; ++i)
    piece += hasLength(i);
  VxGeInterval range;
  // Only segments without length follow, so the point is the end of the curve.
  if (piece == chain.count())
  {
    chain.getInterval(range);
    return range.upperBound();
  }
  chain.at(piece)->getInterval(range);
  const double share = hasLength(segment) ? param - segment : 0.0;
  // A share of exactly 1 takes the upper bound itself, so that rounding cannot miss the end of the
  // piece.
  return chain.localToGlobal(piece, share == 1.0 ? range.upperBound() : range.lowerBound() + share * range.length());
}

double VxDbImpChain::fromGeometry(const VxGeCurve3d& curve, double param) const
{
  if (isFrame())
    return param;
  const auto& chain = static_cast<const VxGeCompositeCurve3d&>(curve);
  int piece = 0;
  const double local = chain.globalToLocal(param, piece);
  VxGeInterval range;
  chain.at(piece)->getInterval(range);
  int segment = 0;
  // The reverse of the count in toGeometry: the piece number goes down only at segments with
  // length, so in the same example piece 1 leads back to segment 2.
  for (; segment < segmentCount(); ++segment)
    if (hasLength(segment) && piece-- == 0)
      break;
  return segment + (local == range.upperBound() ? 1.0 : (local - range.lowerBound()) / range.length());
}

int VxDbImpChain::evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  if (isFrame())
    return VxDbImpCurve::evaluateInRange(param, point, derivatives, count);
  const int index = std::min(int(param), segmentCount() - 1);
  const double share = param - index;
  // Such a segment is a single point, so its derivatives are zero over its whole parameter step.
  if (!hasLength(index))
  {
    point = vertexAt(index);
    std::fill(derivatives, derivatives + count, VxGeVector3d());
    return count;
  }
  const auto segment = segmentAt(index);
  VxGeInterval range;
  segment->getInterval(range);
  const double at = share == 1.0 ? range.upperBound() : range.lowerBound() + share * range.length();
  const int made = segment->evaluate(at, point, derivatives, count);
  // One parameter step covers the whole range of the segment, so the derivative of order n grows
  // by the range length to the power n: a length of 4 gives factors 4 and 16.
  double rate = 1.0;
  for (int i = 0; i < made; ++i)
    derivatives[i] *= rate *= range.length();
  return made;
}

int VxDbImpChain::reversedIndex(int index) const
{
  // For a closed chain with five vertices and an m_type of 2, the indices 0,1,2,3,4 become
  // 2,1,0,4,3. The count is added because the remainder of a negative number is negative.
  const int count = vertexCount();
  if (!m_closed)
    return count - 1 - index;
  // The start point of a closed smooth curve depends on its first vertices, as many as its degree. They must remain the
  // first ones, in reverse order.
  return ((m_type - index) % count + count) % count;
}

// --- parts

Velt::ErrorStatus VxDbImpChain::explode(VxDbVoidPtrArray& entities)
{
  const auto curve = geometry();
  if (!curve)
    return Velt::Degenerate;
  // The pieces are collected apart, so the caller's array is only touched at the end. A piece that
  // makeLike cannot turn into an entity is skipped.
  VxDbVoidPtrArray pieces;
  for (const VxGeCurve3d* piece : vxdbPiecesOf(*curve))
    if (VxDbCurve* made = VxDbImpCurve::makeLike(*piece))
      pieces.append(made);
  entities.append(pieces);
  return Velt::Ok;
}

VxDbEntity* VxDbImpChain::subentPtr(const VxDbFullSubentPath& path)
{
  const VxDbSubentId& edge = path.subentId();
  // Edge indices start at 1, like the markers. A frame has no edges that could be addressed.
  if (edge.type() != VxDb::kEdgeSubentType || isFrame() || edge.index() < 1 || edge.index() > segmentCount())
    return nullptr;
  return VxDbImpCurve::makeLike(*segmentAt(int(edge.index()) - 1));
}

Velt::ErrorStatus VxDbImpChain::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d&,
                                                         const VxGeMatrix3d&, int& count, VxDbFullSubentPath*& paths,
                                                         int insertCount, const VxDbObjectId* inserts)
{
  // Both outputs are reset first, so a refused request leaves no stale path behind.
  count = 0;
  paths = nullptr;
  if (type != VxDb::kEdgeSubentType || isFrame() || marker < 1 || marker > segmentCount())
    return Velt::InvalidInput;
  VxArray<VxDbObjectId> ids;
  for (int i = 0; i < insertCount; ++i)
    ids.append(inserts[i]);
  // The chain itself ends the path, after the inserts in the order given.
  ids.append(objectId());
  // Allocated as an array, so the caller must release it with delete[].
  paths = new VxDbFullSubentPath[1]{VxDbFullSubentPath(ids, VxDbSubentId(type, marker))};
  count = 1;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpChain::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  markers.removeAll();
  const VxDbSubentId& edge = path.subentId();
  if (edge.type() != VxDb::kEdgeSubentType || isFrame() || edge.index() < 1 || edge.index() > segmentCount())
    return Velt::InvalidInput;
  // Edge index and marker are the same number, which makes this the inverse of
  // getSubentPathsAtGsMarker.
  markers.append(edge.index());
  return Velt::Ok;
}

bool VxDbImpChain::worldDraw(VxGiWorldDraw* draw)
{
  if (isFrame())
    return VxDbImpCurve::worldDraw(draw);
  VxDbImpEntity::worldDraw(draw);
  // Skipped segments still use up their marker, so a marker keeps naming the segment that wires
  // and subentPtr look up.
  for (int i = 0; i < segmentCount(); ++i)
    if (hasLength(i))
      drawWire(draw, *segmentAt(i), i + 1);
  return true;
}

// --- points

Velt::ErrorStatus VxDbImpChain::getControlPoints(VxGePoint3dArray& points) const
{
  if (!isFrame())
    return Velt::NotApplicable;
  for (int i = 0; i < vertexCount(); ++i)
    points.append(vertexAt(i));
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpChain::getPoints(VxGePoint3dArray& points) const
{
  constexpr int kPointsOfSegment = 8;
  if (!isFrame())
    for (int i = 0; i < vertexCount(); ++i)
      points.append(vertexAt(i));
  else if (const auto curve = geometry())
  {
    VxGePoint3dArray along;
    // Eight steps for each segment plus the end point: four segments give 33 points.
    curve->getSamplePoints(segmentCount() * kPointsOfSegment + 1, along);
    points.append(along);
  }
  return Velt::Ok;
}

void VxDbImpChain::getGrips(VxArray<Grip>& grips) const
{
  // The grip index equals the vertex index. For a frame these are the control points, which need
  // not lie on the curve.
  for (int i = 0; i < vertexCount(); ++i)
    grips.append({vertexAt(i), GripRole::vertex});
}
