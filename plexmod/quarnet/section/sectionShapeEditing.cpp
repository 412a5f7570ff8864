// Edits of the vertices and segments of a section line, and the hit test.
//
// The line must not cross itself or run back over itself. If an edit would make a segment run backwards, the segment becomes a
// perpendicular jog.

#include "geEntities.h"
#include "geMatrix.h"
#include "sectionShape.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;

namespace {

constexpr double kHalfTurn = 3.14159265358979323846;

// The direction must have unit length, or the foot lands in the wrong place: with direction (2, 0,
// 0), a point 3 units along the line would come out at 12.
VxGePoint3d footOn(const VxGePoint3d& onLine, const VxGeVector3d& direction, const VxGePoint3d& point)
{
  return onLine + direction * (point - onLine).dotProduct(direction);
}

// Returns the tolerance for comparing directions. It is larger far from the origin, where coordinates are less precise.
double toleranceAt(const VxGePoint3d& point)
{
  constexpr double kFar = 1000.0, kCoarsest = 0.001;
  const double tolerance = VxGeContext::gTol.equalVector(), distance = point.asVector().length();
  // Up to 1000 units from the origin the tolerance is used as it is. Beyond that it grows with the
  // distance, so 1e-8 becomes 5e-5 at 5000 units, but it never exceeds 0.001.
  return distance > kFar ? std::min(kCoarsest, tolerance * distance) : tolerance;
}

}   // namespace

// Copies back all members, back line and thickness included, so an edit may change them freely
// once it holds a copy. Returning the error lets callers undo and report in one expression.
ErrorStatus SectionShape::restore(const SectionShape& before)
{
  *this = before;
  return Velt::InvalidInput;
}

// --- the rules of a section line

bool SectionShape::isFinite() const
{
  // A NaN or infinite coordinate makes the sum NaN or infinite too, so one test covers all three.
  return std::all_of(m_vertices.begin(), m_vertices.end(),
                     [](const VxGePoint3d& vertex) { return std::isfinite(vertex.x + vertex.y + vertex.z); });
}

bool SectionShape::isValidShape(bool withClosingSide) const
{
  if (m_vertices.length() < leastVertices() || !isFinite())
    return false;
  for (int i = 0; i < numSegments(); ++i)
    if (getSegmentDirection(i).isZeroLength())
      return false;
  const int count = m_vertices.length(), sides = isBounded() && withClosingSide ? count : count - 1;
  const auto side = [&](int i) { return VxGeLineSeg3d(m_vertices[i], m_vertices[(i + 1) % count]); };
  for (int i = 0; i < sides; ++i)
  {
    const int next = (i + 1) % count;
    // Neighbouring sides are left out of the crossing test below, so a side that runs straight
    // back over the one before it must be caught here.
    if (next < sides && getSegmentDirection(i).isCodirectionalTo(-getSegmentDirection(next)))
      return false;
    // Neighbours share a vertex and would count as crossing, so j starts two sides further on.
    // With five vertices and a closing side, side 0 is compared with sides 2 and 3, but not with
    // 4.
    for (int j = i + 2; j < sides && j - i < count - 1; ++j)   // the closing side ends where the first one begins
      if (VxGePoint3d crossing; side(i).intersectWith(side(j), crossing))
        return false;
  }
  return true;
}

// Corrects the vertices from..to of the line; a negative `to` means up to its end. Back vertices
// are left alone. With a line along x through (0,0), (10,0) and (8,5), the last segment runs
// backwards, so its end is projected to (10,5) and the segment becomes a perpendicular jog. The
// result may contain segments of zero length, so callers check isValidShape afterwards.
bool SectionShape::straightenSegments(int from, int to)
{
  const int count = numSectionLineVertices();
  if (count < 3 || (isBounded() && from >= count))
    return true;
  from = std::max(from, 0);
  if (to < 0 || to >= count)
    to = count - 1;
  if (from >= count || from > to)
    return false;
  const VxGeVector3d line = sectionLineDirection(), normal = sectionPlaneNormal();
  // Vertices 0 and 1 are not corrected, so the first segment stays as it was given.
  for (int k = std::max(from, 2); k <= to; ++k)
  {
    VxGePoint3d vertex = m_vertices[k];
    const double tolerance = toleranceAt(vertex);
    const auto runsBackwards = [&](const VxGeVector3d& direction) {
      return line.dotProduct(direction.normal()) < -tolerance;
    };
    if (runsBackwards(vertex - m_vertices[k - 1]))
      vertex = footOn(m_vertices[k - 1], normal, vertex);
    // The vertex may just have moved forwards past its successor, so the next segment is tested
    // with the new position.
    if (k < count - 1 && runsBackwards(m_vertices[k + 1] - vertex))
      vertex = footOn(m_vertices[k + 1], normal, vertex);
    m_vertices[k] = vertex;
  }
  return true;
}

void SectionShape::removeCollinearVertices()
{
  for (int j = 1; j < numSectionLineVertices() - 1;)
    if (getSegmentDirection(j - 1).isParallelTo(getSegmentDirection(j)))
      m_vertices.removeAt(j);
    else
      ++j;
}

// --- vertices

ErrorStatus SectionShape::addVertex(int index, const VxGePoint3d& point)
{
  const int count = m_vertices.length();
  // New vertices must go in front of the two back vertices. With three line vertices and two back
  // ones, the end of the line is index 3.
  const int endOfLine = isBounded() && count >= 4 ? count - 2 : count;
  if (index < 0 || index > endOfLine)
    index = endOfLine;
  const SectionShape before = *this;
  m_vertices.insertAt(index, point);
  if (m_vertices.length() < leastVertices())
    return Velt::Ok;   // more vertices will follow
  return straightenSegments(index, index) && isValidShape() ? Velt::Ok : restore(before);
}

ErrorStatus SectionShape::removeVertex(int index)
{
  if (isSlice())
    return Velt::NotApplicable;
  if (index < 1 || index >= numSectionLineVertices() || m_vertices.length() <= leastVertices())
    return Velt::InvalidInput;
  const SectionShape before = *this;
  m_vertices.removeAt(index);
  return isValidShape() ? Velt::Ok : restore(before);
}

ErrorStatus SectionShape::setVertex(int index, const VxGePoint3d& point)
{
  if (isSlice())
    return Velt::NotApplicable;
  // Moving vertex 1 onto vertex 0 would leave the line without a direction. turnAboutFirstVertex
  // ignores such a move, and moveVertex would then return Ok with nothing changed.
  if (index < 0 || index >= m_vertices.length() || (index == 1 && point == m_vertices[0]))
    return Velt::InvalidInput;
  return moveVertex(index, point - m_vertices[index], false);
}

ErrorStatus SectionShape::setVertices(const VxGePoint3dArray& points)
{
  if (points.length() < leastVertices())
    return Velt::InvalidInput;
  const SectionShape before = *this;
  m_vertices = points;
  // Straightening comes before the check, because it can repair a segment that runs backwards but
  // can also leave one without length.
  if (!straightenSegments(0, -1) || !isValidShape())
    return restore(before);
  removeCollinearVertices();
  lookAtBackLine();
  return Velt::Ok;
}

// What moves depends on the index: vertex 0 takes the whole shape along, vertex 1 turns the line,
// and a later vertex moves alone or, if it lands on another vertex, is merged with it.
ErrorStatus SectionShape::moveVertex(int index, const VxGeVector3d& offset, bool cleanUp)
{
  if (offset.isZeroLength())
    return Velt::Ok;
  if (index < 0 || index >= m_vertices.length())
    return Velt::InvalidInput;
  const SectionShape before = *this;
  const VxGePoint3d oldPoint = m_vertices[index], newPoint = oldPoint + offset;
  if (index == 0)
    translateBy(offset);
  else if (index == 1)
    turnAboutFirstVertex(offset);
  else if (const int other = m_vertices.find(newPoint); other >= 0 && other != index)
  {
    if (!dropOnto(index, other))
      return restore(before);
  }
  else
  {
    if (index == numSectionLineVertices() - 1)
      slideBackLine(oldPoint, newPoint);
    m_vertices[index] = newPoint;
    if (!straightenSegments(index, index) || !isValidShape())
      return restore(before);
  }
  // The branches for vertices 0 and 1 have made no check here yet, so an offset with a NaN or
  // infinite part is undone at this point.
  if (!isFinite())
    return restore(before);
  if (cleanUp)
    removeCollinearVertices();
  lookAtBackLine();
  return Velt::Ok;
}

// Moves the second vertex, and rotates the line about the first one accordingly. All following vertices keep their places relative
// to the second one. Only the last back vertex belongs to the first vertex, and just rotates.
void SectionShape::turnAboutFirstVertex(const VxGeVector3d& offset)
{
  const VxGePoint3d pivot = m_vertices[0], target = m_vertices[1] + offset;
  const VxGeVector3d from = m_vertices[1] - pivot, to = target - pivot;
  if (to.length() < kSmallest)
    return;
  const auto turn = VxGeMatrix3d::rotation(from.angleTo(to, m_vertical), m_vertical, pivot);
  // The turn brings vertex 1 into the new direction, and the shift makes up the difference in
  // length. If vertex 0 is the origin and vertex 1 goes from (10,0) to (0,12), the quarter turn
  // gives (0,10) and the shift is (0,2).
  const auto shift = VxGeMatrix3d::translation(target - turn * m_vertices[1]);
  const VxGeMatrix3d turnAndShift = shift * turn;
  VxGePoint3d* const nearFirst = isBounded() && m_vertices.length() >= 4 ? &m_vertices.last()
                                 : !m_backLine.isEmpty()                 ? &m_backLine.last()
                                                                         : nullptr;
  for (VxGePoint3dArray* const points : {&m_vertices, &m_backLine})
    for (VxGePoint3d& point : *points)
      if (&point != &m_vertices[0])
        point.transformBy(&point == nearFirst ? turn : turnAndShift);
}

// Moves a vertex onto another one, and removes the vertices between them.
bool SectionShape::dropOnto(int index, int other)
{
  const int lineVertices = numSectionLineVertices();
  if (index >= lineVertices || other >= lineVertices)
    return false;
  // The vertex at `other` survives, and the moved one goes. Moving 4 onto 2 removes 3 and 4;
  // moving 2 onto 4 removes 2 and 3. Removing from the back keeps the remaining indices valid.
  const int first = std::min(index, other + 1), last = std::max(index, other - 1);
  for (int i = last; i >= first; --i)
    m_vertices.removeAt(i);
  return isValidShape();
}

// Moves the back line so that the side between it and the end of the section line keeps its direction.
void SectionShape::slideBackLine(const VxGePoint3d& oldEnd, const VxGePoint3d& newEnd)
{
  VxGePoint3dArray back;
  getBackLinePoints(back, false);
  if (back.length() < 2)
    return;
  const VxGeVector3d side = (back[0] - oldEnd).normal();
  VxGePoint3d corner;
  // Only the back vertex next to the end of the line slides, along the back line. If the end goes
  // from (10,0) to (12,0) and the back line from (0,5) to (10,5), its corner becomes (12,5).
  if (VxGeLine3d(back[1], back[0]).intersectWith(VxGeLine3d(newEnd, side), corner))
    back[0] = corner;
  setBackLinePoints(back);
}

// --- segments

ErrorStatus SectionShape::moveSegment(int index, const VxGeVector3d& offset)
{
  if (index < 0 || index >= numSegments())
    return Velt::InvalidInput;
  const SectionShape before = *this;
  const int lastSegment = numSegments() - 1;
  const int end = (index + 1) % m_vertices.length();
  const bool hasPrevious = index > 0, hasNext = index < lastSegment || isBounded();
  const int next = index < lastSegment ? index + 1 : 0;
  const VxGeVector3d direction = getSegmentDirection(index), normal = segmentNormal(index);
  const VxGePoint3d oldStart = m_vertices[index], oldEnd = m_vertices[end];

  // A neighbour: the line it lies on, and the end that stays.
  struct Neighbour
  {
    VxGePoint3d fixed;
    VxGeVector3d direction;   // from there to the moved segment
  };
  // Both neighbours are recorded before any vertex moves, since their directions are needed
  // unchanged for the new corners.
  Neighbour atStart, atEnd;
  if (hasPrevious)
    atStart = {m_vertices[index - 1], getSegmentDirection(index - 1)};
  if (hasNext)
    atEnd = {before.getSegmentEndPoint(next), -getSegmentDirection(next)};

  // Only the part of the offset along the normal counts: with normal (1,0), an offset of (3,4)
  // moves the segment by (3,0).
  const VxGeVector3d shift = normal * normal.dotProduct(offset);
  const VxGeLine3d moved(oldStart + shift, direction);
  const auto meet = [&](const Neighbour& neighbour, VxGePoint3d& point) {
    return moved.intersectWith(VxGeLine3d(neighbour.fixed, neighbour.direction), point);
  };
  m_vertices[index] += shift;
  m_vertices[end] += shift;
  // The corners slide along the lines of the neighbours, which thereby keep their directions. A
  // neighbour parallel to the moved segment gives no corner, and the edit is undone.
  if ((hasPrevious && !meet(atStart, m_vertices[index])) || (hasNext && !meet(atEnd, m_vertices[end])))
    return restore(before);
  const auto keepsDirection = [&] { return getSegmentDirection(index).isCodirectionalTo(direction); };
  if (!keepsDirection() || !isValidShape(false))
    return restore(before);

  // A neighbour that would run back is folded over to the other side.
  const auto fold = [&](Neighbour& neighbour, const VxGePoint3d& oldCorner, const VxGePoint3d& corner) {
    // A negative product means that the corner has passed the fixed end. The neighbour is then
    // mirrored at the parallel to the segment through that end. With the fixed end at (0,0), the
    // old corner at (2,5) and the segment moved to y = -3, the corner becomes (1.2,-3) instead of
    // (-1.2,-3).
    if ((corner - neighbour.fixed).dotProduct(neighbour.direction) >= 0)
      return false;
    const VxGePoint3d foot = footOn(neighbour.fixed, direction, oldCorner);
    neighbour.direction = (foot + (foot - oldCorner) - neighbour.fixed).normal();
    return true;
  };
  const bool startFolds = hasPrevious && fold(atStart, oldStart, m_vertices[index]);
  const bool endFolds = hasNext && fold(atEnd, oldEnd, m_vertices[end]);
  if (startFolds)
    meet(atStart, m_vertices[index]);
  if (endFolds)
    meet(atEnd, m_vertices[end]);
  if (!keepsDirection() || !straightenSegments(index, index + 1) || !isValidShape())
    return restore(before);

  lookAtBackLine();
  // The distance between the first vertex and the last back vertex is the thickness, so it must
  // follow when the front or back side moves.
  if (isSlice() && m_vertices.length() == 4)
    m_thickness = m_vertices[0].distanceTo(m_vertices[3]);
  return Velt::Ok;
}

ErrorStatus SectionShape::createJog(const VxGePoint3d& point)
{
  Hit hit;
  if (isSlice() || !hitTest(point, hit) || !hit.subItem)
    return Velt::InvalidInput;
  const SectionShape before = *this;
  const VxGeVector3d along = getSegmentDirection(hit.segment), normal = segmentNormal(hit.segment);
  // The hit may lie on the top or bottom line, so it is brought down to the section line first.
  VxGePoint3d corner = footOn(m_vertices[hit.segment], along, hit.point);

  // If the point is a vertex, begin the jog a little beside it.
  constexpr double kAside = 0.1, kDepth = 0.25;
  // hitTest reports a shared vertex on the segment that ends there, so stepping back by a tenth
  // stays on the hit segment. On a segment from 0 to 10, a hit at 10 gives 9, and one at 0 gives
  // 1.
  if (const int vertex = m_vertices.find(corner); vertex >= 0)
    corner += (vertex == 0 ? m_vertices[1] - m_vertices[0] : m_vertices[vertex - 1] - m_vertices[vertex]) * kAside;
  const VxGeVector3d direction = normal.isCodirectionalTo(sectionPlaneNormal()) ? viewingDirection() : -normal;
  const VxGeVector3d jog = direction * (kDepth * segmentLength(-1));

  const int lineEnd = numSectionLineVertices();
  // The rest of the line moves along with the jog and keeps its directions; the back vertices
  // stay. A line from (0,0) to (10,0) hit at (4,0), looking along +y, becomes (0,0), (4,0),
  // (4,2.5), (10,2.5).
  for (int i = hit.segment + 1; i < lineEnd; ++i)
    m_vertices[i] += jog;
  m_vertices.insertAt(hit.segment + 1, corner);
  m_vertices.insertAt(hit.segment + 2, corner + jog);
  if (isBounded() && !isValidShape())
    resetBackVertices();
  return isValidShape() ? Velt::Ok : restore(before);
}

// --- hit test

bool SectionShape::hitTest(const VxGePoint3d& point, Hit& hit) const
{
  hit = Hit();
  const auto liesOn = [&](int segment, const VxGePoint3d& start, const VxGePoint3d& end, int subItem) {
    const VxGeLineSeg3d line(start, end);
    if (!line.isOn(point))
      return false;
    hit = {segment, line.closestPointTo(point), subItem};
    return true;
  };
  // The order decides between several hits: the section line wins over its top and bottom, and the
  // earlier segment wins at a shared vertex.
  for (const int level : {kLine, kLineTop, kLineBottom})
  {
    VxGePoint3dArray points;
    getSubItemPoints(level, points, false);
    for (int i = 1; i < points.length(); ++i)
      if (liesOn(i - 1, points[i - 1], points[i], level))
        return true;
  }
  // Vertical edges come last, so their ends are reported as points of the lines above. The segment
  // of such a hit is the index of the vertex at which the edge stands.
  for (const double height : {m_topHeight, -m_bottomHeight})
    for (int i = 0; i < m_vertices.length() && numSegments(); ++i)
      if (liesOn(i, m_vertices[i], m_vertices[i] + m_vertical * height, 0))
        return true;
  return false;
}
