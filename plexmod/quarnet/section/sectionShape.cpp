// The parts of a section line, its states and its back vertices. Edits are in sectionShapeEditing.cpp.

#include "sectionShape.h"

#include "geEntities.h"
#include "geMatrix.h"

#include <algorithm>

#include <cmath>

using Velt::ErrorStatus;

// --- parts

int SectionShape::numSectionLineVertices() const
{
  // A bounded shape stores its two back vertices at the end of m_vertices, so 6 vertices mean a
  // section line of 4.
  return isBounded() ? std::max(m_vertices.length() - 2, 0) : m_vertices.length();
}

int SectionShape::numSegments() const
{
  const int count = m_vertices.length();
  // A bounded shape is closed by a segment from the last vertex to the first: 4 vertices have 4
  // segments there, but 3 in an open line.
  return count < 2 ? 0 : isBounded() ? count : count - 1;
}

bool SectionShape::getSegmentPoints(int i, VxGePoint3d& start, VxGePoint3d& end) const
{
  // For an index out of range both points are the same default point, so a length computed from
  // them is 0.
  const bool isThere = i >= 0 && i < numSegments();
  start = isThere ? m_vertices[i] : VxGePoint3d();
  end = isThere ? m_vertices[(i + 1) % m_vertices.length()] : VxGePoint3d();
  return isThere;
}

VxGePoint3d SectionShape::getSegmentEndPoint(int i) const
{
  VxGePoint3d start, end;
  getSegmentPoints(i, start, end);
  return end;
}

VxGePoint3d SectionShape::getSegmentMidpoint(int i) const
{
  VxGePoint3d start, end;
  getSegmentPoints(i, start, end);
  return start + (end - start) * 0.5;
}

VxGeVector3d SectionShape::getSegmentDirection(int i) const
{
  VxGePoint3d start, end;
  getSegmentPoints(i, start, end);
  return (end - start).normal();
}

VxGeVector3d SectionShape::segmentNormal(int i) const
{
  return m_vertical.crossProduct(getSegmentDirection(i)).normal();
}

VxGeVector3d SectionShape::outwardNormal(int i) const
{
  return isViewDirectionNormal() ? segmentNormal(i) : -segmentNormal(i);
}

double SectionShape::segmentLength(int i) const
{
  if (m_vertices.length() < leastVertices())
    return 0.0;
  // Index -1 means the whole section line, measured along its first segment so that jogs add
  // nothing. The line (0,0), (4,0), (4,3), (10,3) gives 10, not 13.
  if (i == -1)
    return std::fabs((m_vertices[numSectionLineVertices() - 1] - m_vertices[0]).dotProduct(getSegmentDirection(0)));
  VxGePoint3d start, end;
  getSegmentPoints(i, start, end);
  return start.distanceTo(end);
}

VxGeVector3d SectionShape::sectionLineDirection() const
{
  return m_vertices.length() < leastVertices() ? VxGeVector3d() : (m_vertices[1] - m_vertices[0]).normal();
}

VxGeVector3d SectionShape::sectionPlaneNormal() const
{
  // A line along +X with the vertical +Z has the normal +Y. Reversing the order of the vertices
  // reverses it, too.
  return m_vertical.crossProduct(sectionLineDirection()).normal();
}

VxGeVector3d SectionShape::viewingDirection() const
{
  return isViewDirectionNormal() ? sectionPlaneNormal() : -sectionPlaneNormal();
}

VxGePlane SectionShape::sectionPlane() const
{
  return m_vertices.length() < leastVertices() ? VxGePlane()
                                               : VxGePlane(m_vertices[0], m_vertices[1] - m_vertices[0], m_vertical);
}

double SectionShape::sectionPlaneOffset() const
{
  // This is d in the plane equation n·p + d = 0: a first vertex (0, 3, 0) with the normal +Y gives
  // -3.
  return numSectionLineVertices() < 2 ? 0.0 : -m_vertices[0].asVector().dotProduct(sectionPlaneNormal());
}

double SectionShape::maxJogDepth() const
{
  double depth = 0.0;
  const VxGeVector3d viewing = viewingDirection();
  // Jogs towards the viewer do not count, since the maximum starts at 0: depths of 0, 3 and -2
  // give 3.
  for (int i = 1; i < numSectionLineVertices() && hasJogs(); ++i)
    depth = std::max(depth, (m_vertices[i] - m_vertices[0]).dotProduct(viewing));
  return depth;
}

std::vector<VxGePlane> SectionShape::jogPlanes() const
{
  std::vector<VxGePlane> planes;
  const VxGeVector3d viewing = viewingDirection();
  for (int i = 0; i < numSectionLineVertices() - 1; ++i)
    if (const VxGeVector3d direction = getSegmentDirection(i); direction.isParallelTo(viewing))
      planes.emplace_back(m_vertices[i], direction, m_vertical);
  return planes;
}

void SectionShape::getSectionLinePoints(VxGePoint3dArray& points) const
{
  for (int i = 0; i < numSectionLineVertices(); ++i)
    points.append(m_vertices[i]);
}

void SectionShape::getBackLinePoints(VxGePoint3dArray& points, bool withClosure) const
{
  const int last = numSectionLineVertices() - 1, count = m_vertices.length();
  // The back line of a bounded shape is its last two vertices; an open shape may have one
  // remembered in m_backLine. The closure adds the last vertex of the section line before it and
  // the first one after it, which draws the sides.
  const bool isThere = isBounded() ? count >= 4 : last >= 0 && !m_backLine.isEmpty();
  if (!isThere)
    return;
  if (withClosure)
    points.append(m_vertices[last]);
  if (isBounded())
  {
    points.append(m_vertices[count - 2]);
    points.append(m_vertices[count - 1]);
  }
  else
    points.append(m_backLine);
  if (withClosure)
    points.append(m_vertices[0]);
}

void SectionShape::getSubItemPoints(int subItems, VxGePoint3dArray& points, bool withClosure) const
{
  const VxGeVector3d height = subItems & (kLine | kBackLine)         ? VxGeVector3d()
                              : subItems & (kLineTop | kBackLineTop) ? m_vertical * m_topHeight
                                                                     : m_vertical * -m_bottomHeight;
  const int before = points.length();
  const bool hasLine = subItems & (kLine | kLineTop | kLineBottom);
  if (hasLine)
    getSectionLinePoints(points);
  // If the section line is requested as well, its points already include both ends of the sides,
  // so the closure would repeat them.
  if (subItems & (kBackLine | kBackLineTop | kBackLineBottom))
    getBackLinePoints(points, withClosure && !hasLine);
  for (int i = before; i < points.length(); ++i)
    points[i] += height;
}

// --- the whole

void SectionShape::translateBy(const VxGeVector3d& offset)
{
  for (VxGePoint3dArray* const points : {&m_vertices, &m_backLine})
    for (VxGePoint3d& point : *points)
      point += offset;
}

ErrorStatus SectionShape::transformShape(const VxGeMatrix3d& matrix)
{
  if (m_vertices.isEmpty())
    return Velt::Ok;
  const SectionShape before = *this;
  // Transformed as a copy that is not yet normalized, because its length is the scale of the
  // heights: scaling by 2 turns a top height of 3 into 6.
  const VxGeVector3d vertical = VxGeVector3d(m_vertical).transformBy(matrix);
  for (VxGePoint3dArray* const points : {&m_vertices, &m_backLine})
    for (VxGePoint3d& point : *points)
      point.transformBy(matrix);
  if (!m_vertical.isZeroLength())
  {
    m_topHeight *= vertical.length();
    m_bottomHeight *= vertical.length();
    m_vertical = vertical.normal();
  }
  // The normal is a cross product, so a mirrored section would have the opposite viewing direction.
  if (matrix.det() < 0)
    m_sectionFlags ^= kLooksAlongNormal;
  // Vertex 3 lies behind vertex 0, so their distance is the thickness after scaling.
  if (isSlice() && m_vertices.length() == 4)
    m_thickness = m_vertices[0].distanceTo(m_vertices[3]);
  return isFinite() ? Velt::Ok : restore(before);
}

// --- states

void SectionShape::setState(Int32 state)
{
  const bool wasSlice = isSlice(), wasBounded = isBounded();
  const bool willBeBounded = state == VxDbSection::kBoundary || state == VxDbSection::kVolume;
  m_isSlice = false;
  // m_state must still have its old value here. If the shape already counted as bounded,
  // addBackVertices would take the last two vertices of the section line for back vertices.
  if (willBeBounded && !wasBounded)
    addBackVertices();
  else if (wasBounded && !willBeBounded)
    keepBackVertices();
  m_state = state;
  // The back line of a former slice is only as deep as its thickness, so it is replaced by one of
  // default depth.
  if (wasSlice)
    resetBackVertices();
}

void SectionShape::setIsSlice(bool value)
{
  if (value == isSlice())
    return;
  if (value)
  {
    // A slice has one segment and is bounded. m_isSlice is set only after that, and the final
    // reset then places the back line at the thickness, or at the default depth if the slice has
    // ended.
    reduceToSingleSegment();
    m_isSlice = false;
    if (!isBounded())
      addBackVertices();
    m_state = VxDbSection::kBoundary;
  }
  m_isSlice = value;
  resetBackVertices();
}

void SectionShape::reduceToSingleSegment()
{
  // Runs backwards, so that a removal does not shift the vertices still to be removed. The first
  // and the last vertex of the line stay.
  for (int i = numSectionLineVertices() - 2; i > 0; --i)
    m_vertices.removeAt(i);
}

ErrorStatus SectionShape::setThicknessDepth(double depth)
{
  // Negated so that NaN is refused, too: every comparison with it is false.
  if (!(depth > kSmallest) || !std::isfinite(depth))
    return Velt::InvalidInput;
  if (!isSlice())
    return Velt::NotApplicable;
  if (std::fabs(depth - m_thickness) <= kSmallest)
    return Velt::Ok;
  const double before = m_thickness;
  m_thickness = depth;
  const ErrorStatus status = applyThicknessDepth(depth);
  if (status)
    m_thickness = before;
  return status;
}

void SectionShape::setDefaultThicknessDepth()
{
  constexpr double kPartOfLine = 0.04;
  const int count = numSectionLineVertices();
  // A line of length 100 gives 4. The -1 is below kSmallest, so computeDefaultBackVertices treats
  // it as not set and tries again.
  m_thickness = count < 2 ? -1.0 : kPartOfLine * m_vertices[0].distanceTo(m_vertices[count - 1]);
}

ErrorStatus SectionShape::applyThicknessDepth(double depth)
{
  const VxGeVector3d viewing = viewingDirection();
  if (!isSlice() || viewing.isZeroLength())
    return Velt::NotApplicable;
  // The back segment runs between the last two vertices. It is shifted by what the last vertex
  // lacks: if that is 4 behind the first vertex and 6 is wanted, by 2 along the viewing direction.
  const int backSegment = m_vertices.length() - 2;
  return moveSegment(backSegment, m_vertices[0] + viewing * depth - m_vertices.last());
}

// --- the back line

void SectionShape::computeDefaultBackVertices(VxGePoint3dArray& back)
{
  // Relative to the depth of the jogs, and to the length of the line.
  constexpr double kBehindJogs = 1.5, kPastLastJog = 0.05;
  back.removeAll();
  if (numSectionLineVertices() < 2)
    return;
  const VxGeVector3d line = sectionLineDirection(), viewing = viewingDirection();
  const double extent = segmentLength(-1), jogs = maxJogDepth();
  if (isSlice() && !(m_thickness > kSmallest))
    setDefaultThicknessDepth();
  // The back line must be behind all jogs. A line of length 10 gets a depth of 10, but with a jog
  // 12 deep it gets 18.
  double depth = isSlice() ? m_thickness : extent;
  if (jogs > depth - kSmallest)
    depth = kBehindJogs * jogs;

  const int lastVertex = numSectionLineVertices() - 1;
  // If the line ends with a jog, the side of the shape would continue in the direction of that
  // jog. A short segment is therefore added to the line itself, 0.5 long for an extent of 10, and
  // the last vertex is read anew below.
  if (lastVertex >= 2 && getSegmentDirection(lastVertex - 1).isParallelTo(viewing))
    m_vertices.insertAt(lastVertex + 1, m_vertices[lastVertex] + line * (kPastLastJog * extent));

  const VxGePoint3d first = m_vertices[0] + viewing * depth;
  const VxGePoint3d last = m_vertices[numSectionLineVertices() - 1];
  VxGePoint3d corner;
  if (!VxGeLine3d(first, line).intersectWith(VxGeLine3d(last, viewing), corner))
    corner = first + line * extent;
  // The vertices go round the shape, so the corner behind the end of the line precedes the one
  // behind its start. For the line (0,0) to (10,0), viewed along +Y, they are (10,10) and (0,10).
  back.append(corner);
  back.append(first);
}

bool SectionShape::hasUsableBackLine() const
{
  // Tries the remembered back line on a closed copy, which must be a valid shape with the back
  // line on the viewed side.
  SectionShape closed = *this;
  closed.m_vertices.append(m_backLine);
  closed.m_state = VxDbSection::kBoundary;
  return m_backLine.length() == 2 && closed.isValidShape() && !closed.looksAway();
}

bool SectionShape::looksAway() const
{
  VxGeVector3d area;
  // The cross products add up to twice the signed area. The square (0,0), (10,0), (10,10), (0,10)
  // with the vertical +Z gives 200, which is right for viewing along the normal; for the opposite
  // direction the sign must be negative.
  for (int i = 2; i < m_vertices.length(); ++i)
    area += (m_vertices[i - 1] - m_vertices[0]).crossProduct(m_vertices[i] - m_vertices[0]);
  const double turn = area.dotProduct(m_vertical);
  return isBounded() && (isViewDirectionNormal() ? turn < 0 : turn > 0);
}

void SectionShape::lookAtBackLine()
{
  if (looksAway())
    m_sectionFlags ^= kLooksAlongNormal;
}

void SectionShape::addBackVertices()
{
  if (m_vertices.length() < 2)
    return;
  // A back line that the user had before is preferred to the default one. It is forgotten once its
  // points are vertices.
  VxGePoint3dArray back = m_backLine;
  if (!hasUsableBackLine())
    computeDefaultBackVertices(back);
  m_vertices.append(back);
  m_backLine.removeAll();
}

void SectionShape::keepBackVertices()
{
  // The reverse of addBackVertices: the last two vertices move to m_backLine, from where a later
  // change of state can fetch them.
  const int count = m_vertices.length();
  if (count < 4)
    return;
  m_backLine.removeAll();
  for (int i = count - 2; i < count; ++i)
    m_backLine.append(m_vertices[i]);
  m_vertices.setLogicalLength(count - 2);
}

bool SectionShape::setBackLinePoints(const VxGePoint3dArray& points)
{
  // An open shape just remembers the points. A bounded one has its last two vertices overwritten,
  // so it needs two points, in the order of the vertices.
  if (!isBounded())
  {
    m_backLine = points;
    return true;
  }
  const int count = m_vertices.length();
  if (count < 4 || points.length() < 2)
    return false;
  m_vertices[count - 2] = points[0];
  m_vertices[count - 1] = points[1];
  return true;
}

void SectionShape::resetBackVertices()
{
  VxGePoint3dArray back;
  computeDefaultBackVertices(back);
  if (!back.isEmpty())
    setBackLinePoints(back);
}

void SectionShape::mirrorBackLine()
{
  VxGePoint3dArray back;
  getBackLinePoints(back, false);
  if (back.length() < 2)
    return;
  back.setLogicalLength(2);
  const VxGePlane plane = sectionPlane();
  for (VxGePoint3d& point : back)
    point.mirror(plane);
  setBackLinePoints(back);
}

ErrorStatus SectionShape::flip()
{
  const SectionShape before = *this;
  const auto isRight = [this] { return !isBounded() || (isValidShape() && !looksAway()); };
  m_sectionFlags ^= kLooksAlongNormal;
  // Checked after the direction has changed. A closed shape whose back line is already on the new
  // side keeps it.
  if (!isBounded() || looksAway())
    mirrorBackLine();
  if (!isRight())   // on this side, jogs of the line may be deeper than the back line
    resetBackVertices();
  // If even the default back line gives no valid shape, everything is undone, including the
  // direction.
  return isRight() ? Velt::Ok : restore(before);
}
