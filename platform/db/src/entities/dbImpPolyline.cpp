/*
 * Stores a polyline as flat vertices in the plane given by its normal and elevation, and converts
 * them to and from 3D curves. The bulge and widths of a vertex describe the segment that starts
 * there, which shapes the code for cutting, extending and reversing. A curve parameter is a
 * segment index plus the share of that segment already passed, so 2.5 is the middle of the third
 * segment. vertexAt() and segmentAt() lead from the stored data to world geometry, and
 * setGeometry() leads back.
 */
#include "dbImpPolyline.h"

#include "dbFields.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "wires.h"

#include <algorithm>

// --- vertices

Velt::ErrorStatus VxDbImpPolyline::insertVertex(int index, const VxDbVertex2d& vertex)
{
  // An index equal to the length is allowed and appends the vertex.
  if (index < 0 || index > m_vertices.length())
    return Velt::OutOfRange;
  beginChange();
  m_vertices.insertAt(index, vertex);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpPolyline::removeVertex(int index)
{
  if (!hasVertex(index))
    return Velt::OutOfRange;
  beginChange();
  m_vertices.removeAt(index);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpPolyline::setVertex(int index, const VxDbVertex2d& vertex)
{
  return hasVertex(index) ? change(m_vertices[index], vertex) : Velt::OutOfRange;
}

// Widths are compared exactly. An empty polyline reports 0 and Ok; if the values differ, width
// still holds the first start width.
Velt::ErrorStatus VxDbImpPolyline::getConstantWidth(double& width) const
{
  width = m_vertices.isEmpty() ? 0.0 : m_vertices[0].startWidth;
  for (const VxDbVertex2d& vertex : m_vertices)
    if (vertex.startWidth != width || vertex.endWidth != width)
      return Velt::ValuesDiffer;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpPolyline::setConstantWidth(double width)
{
  // Written as a negation so that NaN is rejected too.
  if (!(width >= 0.0))
    return Velt::InvalidInput;
  beginChange();
  for (VxDbVertex2d& vertex : m_vertices)
    vertex.startWidth = vertex.endWidth = width;
  return Velt::Ok;
}

// Does not check the index, so callers must pass an existing vertex.
VxGePoint3d VxDbImpPolyline::vertexAt(int index) const
{
  const VxGePoint2d& point = m_vertices[index].point;
  return ecs2wcs(VxGePoint3d(point.x, point.y, m_elevation), m_extrusion.normal);
}

std::unique_ptr<VxGeCurve3d> VxDbImpPolyline::segmentAt(int index) const
{
  constexpr double kFlattest = 5e-8;   // flatter arcs count as segments, because their huge radii are too inexact
  const double bulge = m_vertices[index].bulge;
  if (!(std::fabs(bulge) > kFlattest))
    return VxDbImpChain::segmentAt(index);
  // The modulo lets the closing segment of a closed polyline end at vertex 0.
  const VxGePoint3d start = vertexAt(index), end = vertexAt((index + 1) % vertexCount());
  const VxGeVector3d half = (end - start) * 0.5;
  const VxGeVector3d toLeft = m_extrusion.normal.crossProduct(half);
  // The bulge is the tangent of a quarter of the swept angle, positive for arcs that turn
  // counterclockwise around the normal. From (0,0) to (2,0) a bulge of 0.4142 gives a factor of 1,
  // hence the center (1,1) and a quarter circle; a bulge of 1 gives 0, the center (1,0) and a half
  // circle.
  const VxGePoint3d center = start + half + toLeft * ((1.0 - bulge * bulge) / (2.0 * bulge));
  // Angles count from the start point, so the arc runs from 0 to its sweep. A negative bulge flips
  // the arc's normal instead of using negative angles.
  return std::make_unique<VxGeCircArc3d>(center, bulge > 0 ? m_extrusion.normal : -m_extrusion.normal, start - center,
                                         center.distanceTo(start), 0.0, 4.0 * std::atan(std::fabs(bulge)));
}

// --- from geometry

bool VxDbImpPolyline::setGeometry(const VxGeCurve3d& chain, const VxGeVector3d& normal)
{
  VxArray<VxDbVertex2d> vertices;
  VxGePoint3d last;
  const auto add = [&](const VxGePoint3d& point, double bulge) {
    last = wcs2ecs(point, normal);
    vertices.append({VxGePoint2d(last.x, last.y), bulge, 0.0, 0.0});
  };
  for (const VxGeCurve3d* piece : vxdbPiecesOf(chain))
  {
    VxGeInterval range;
    if (!piece->getInterval(range) || !range.isBounded())
      return false;
    if (piece->isKindOf(VxGe::kLineSeg3d))
      add(piece->evalPoint(range.lowerBound()), 0.0);
    else if (piece->isKindOf(VxGe::kCircArc3d))
    {
      // Divide arcs of nearly a full turn, for which the bulge would become infinite.
      const int parts = range.length() > 1.9 * M_PI ? 2 : 1;
      const double side = static_cast<const VxGeCircArc3d*>(piece)->normal().dotProduct(normal) < 0 ? -1.0 : 1.0;
      // A full circle becomes two half circles, each with a bulge of tan(π/4) = 1. An arc whose
      // own normal points against the polyline's gets a negative bulge.
      for (int i = 0; i < parts; ++i)
        add(piece->evalPoint(range.lowerBound() + range.length() * i / parts),
            side * std::tan(0.25 * range.length() / parts));
    }
    else
      return false;
  }
  VxGePoint3d end;
  const bool closed = chain.isClosed();
  // Only an open chain needs its end as an extra vertex; for a closed one it would repeat the
  // first.
  if (!closed && chain.hasEndPoint(end))
    add(end, 0.0);
  beginChange();
  m_vertices = vertices;
  m_closed = closed;
  m_type = VxDb::kSimplePoly;
  // Taken from the last point added, which presumes that the whole chain lies in one plane
  // perpendicular to the normal.
  m_elevation = last.z;
  m_extrusion.setNormal(normal);
  return true;
}

VxDbCurve* VxDbImpPolyline::makeLike(const VxGeCurve3d& curve) const
{
  VxDbCurve* made = VxDbImpChain::makeLike(curve);
  VxDbPolyline* polyline = VxDbPolyline::cast(made);
  double width = 0.0;
  // Only a uniform width can be passed on, as the new curve's vertices need not correspond to the
  // old ones.
  if (polyline && getConstantWidth(width) == Velt::Ok)
    polyline->setConstantWidth(width);
  return made;
}

// --- cutting, extending, reversing

// Returns the vertices between two parameters. The remaining part of a cut segment keeps its curvature and its taper.
VxArray<VxDbVertex2d> VxDbImpPolyline::piece(double from, double to) const
{
  VxArray<VxDbVertex2d> piece;
  const auto pointAt = [&](double param) {
    const int index = int(param);
    // Whole parameters return the stored vertex itself, free of rounding. The modulo maps the end
    // parameter of a closed polyline to its first vertex.
    if (param == index)
      return m_vertices[index % vertexCount()].point;
    VxGePoint3d point;
    evaluateInRange(param, point, nullptr, 0);
    point = wcs2ecs(point, m_extrusion.normal);
    return VxGePoint2d(point.x, point.y);
  };
  // Advances to the next vertex or to the end, whichever comes first: 0.5 to 2.25 is split at 1
  // and 2, giving three segments and four vertices. It needs from < to, since the code after the
  // loop reads the last vertex added.
  for (double param = from; param < to;)
  {
    const int index = int(param);
    const double next = std::min(to, index + 1.0), start = param - index, end = next - index;
    const VxDbVertex2d& whole = m_vertices[index];
    const double taper = whole.endWidth - whole.startWidth;
    // The swept angle shrinks with the share kept, so the angle is scaled and not the bulge: half
    // of a half circle goes from 1 to tan(π/8) = 0.4142. Widths are interpolated: a taper from 2
    // to 4, cut at 0.25 and 0.5, runs from 2.5 to 3.
    piece.append({pointAt(param), end - start == 1.0 ? whole.bulge : std::tan(std::atan(whole.bulge) * (end - start)),
                  whole.startWidth + taper * start, whole.startWidth + taper * end});
    param = next;
  }
  const VxDbVertex2d last = piece.last();
  piece.append({pointAt(to), 0.0, last.endWidth, last.endWidth});
  return piece;
}

Velt::ErrorStatus VxDbImpPolyline::getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves)
{
  if (isFrame())
    return VxDbImpChain::getSplitCurves(params, curves);
  VxArray<double> cuts;
  if (segmentCount() == 0 || !getCuts(params, cuts))
    return Velt::InvalidInput;
  for (int i = 0; i + 1 < cuts.length(); ++i)
  {
    // The whole closed polyline stays closed.
    const bool isWhole = cuts.length() == 2;
    // Created from the runtime class, so each part is the same kind of polyline as the original.
    auto* made = static_cast<VxDbCurve*>(self()->isA()->create());
    auto* polyline = static_cast<VxDbImpPolyline*>(made->imp());
    polyline->m_vertices = isWhole ? m_vertices : piece(cuts[i], cuts[i + 1]);
    polyline->m_closed = isWhole && m_closed;
    polyline->m_elevation = m_elevation;
    polyline->m_extrusion = m_extrusion;
    polyline->defaultStartWidth = defaultStartWidth;
    polyline->defaultEndWidth = defaultEndWidth;
    made->setPropertiesFrom(self());
    curves.append(made);
  }
  return Velt::Ok;
}

// Extends the first or last segment by a share of its length: by as much as the parameter lies outside the range.
Velt::ErrorStatus VxDbImpPolyline::extend(double param)
{
  const int count = segmentCount();
  const bool atStart = param < 0;
  if (isFrame() || m_closed || count == 0 || !std::isfinite(param) || (param >= 0 && param <= count))
    return Velt::InvalidInput;
  const int index = atStart ? 0 : count - 1;
  // On an open polyline of three segments, 3.25 lengthens the last by a quarter and -0.5 the first
  // by half.
  const double growth = atStart ? -param : param - count;
  const auto segment = segmentAt(index);
  VxGeInterval range;
  segment->getInterval(range);
  const double outer =
    atStart ? range.lowerBound() - growth * range.length() : range.upperBound() + growth * range.length();
  double bulge = m_vertices[index].bulge;
  VxGePoint3d end;
  if (segment->isKindOf(VxGe::kCircArc3d))
  {
    // An arc must stay below a full turn, where the bulge would become infinite.
    if (!(range.length() * (1.0 + growth) < 2.0 * M_PI))
      return Velt::InvalidInput;
    bulge = std::tan(std::atan(bulge) * (1.0 + growth));
    auto circle = static_cast<const VxGeCircArc3d&>(*segment);
    circle.setAngles(outer, 0.0);
    end = circle.evalPoint(outer);
  }
  else
  {
    const VxGePoint3d start = vertexAt(index);
    end = start + (vertexAt(index + 1) - start) * outer;
  }
  beginChange();
  end = wcs2ecs(end, m_extrusion.normal);
  m_vertices[index].bulge = bulge;
  // At the start vertex 0 moves, otherwise the last vertex; the bulge belongs to the vertex where
  // the segment begins, which is the moved one only at the start.
  m_vertices[atStart ? 0 : count].point = VxGePoint2d(end.x, end.y);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpPolyline::reverseCurve()
{
  beginChange();
  const VxArray<VxDbVertex2d> old = m_vertices;
  for (int i = 0; i < old.length(); ++i)
  {
    // Reversing makes each segment start at its former end, so its data moves to another vertex.
    // For old vertex 2 it comes from old vertex 1, with the bulge negated and the widths swapped.
    // For old vertex 0 the index wraps to the last vertex, which holds the closing segment.
    const int from = reversedIndex(i);
    // The old segment that ended at this vertex.
    const VxDbVertex2d& segment = old[(from + old.length() - 1) % old.length()];
    m_vertices[i] = {old[from].point, -segment.bulge, segment.endWidth, segment.startWidth};
  }
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpPolyline::applyMatrix(const VxGeMatrix3d& matrix)
{
  // Bulges can describe only circular arcs, which uneven scaling would turn into ellipses.
  if (!matrix.isUniScaledOrtho())
    return Velt::NotUniform;
  const double scale = matrix.scale();
  const double side = matrix.det() < 0 ? -1.0 : 1.0;   // mirroring reverses the direction in which arcs turn
  // All world positions are collected first, because vertexAt() depends on the normal and
  // elevation replaced below.
  VxGePoint3dArray moved;
  for (int i = 0; i < vertexCount(); ++i)
    moved.append(matrix * vertexAt(i));
  // Following a point of the plane itself gives the new elevation even when there are no vertices.
  const VxGePoint3d onPlane = matrix * ecs2wcs(VxGePoint3d(0, 0, m_elevation), m_extrusion.normal);
  m_extrusion.applyMatrix(matrix);
  m_elevation = wcs2ecs(onPlane, m_extrusion.normal).z;
  for (int i = 0; i < vertexCount(); ++i)
  {
    const VxGePoint3d point = wcs2ecs(moved[i], m_extrusion.normal);
    VxDbVertex2d& vertex = m_vertices[i];
    // Widths are lengths and scale; a bulge stands for an angle and changes at most its sign.
    vertex = {VxGePoint2d(point.x, point.y), vertex.bulge * side, vertex.startWidth * scale, vertex.endWidth * scale};
  }
  defaultStartWidth *= scale;
  defaultEndWidth *= scale;
  return Velt::Ok;
}

// Moves a vertex within the plane.
Velt::ErrorStatus VxDbImpPolyline::moveGrip(int index, const VxGeVector3d& offset)
{
  // The component along the normal is dropped: with the normal along Z, an offset of (1, 0, 5)
  // moves the vertex by 1 in x only. moveGripPoints() has already called beginChange().
  const VxGePoint3d moved = wcs2ecs(vertexAt(index) + offset, m_extrusion.normal);
  m_vertices[index].point = VxGePoint2d(moved.x, moved.y);
  return Velt::Ok;
}

// --- filing

void VxDbImpPolyline::listOwnFields(VxDbFields& fields)
{
  // Reading and writing both run through this list, so its order is the filing order; changing it
  // would make existing data unreadable.
  fields.value(290, m_closed);
  fields.value(38, m_elevation);
  m_extrusion.listFields(fields);
  fields.list(90, m_vertices, [&](VxDbVertex2d& vertex) {
    fields.value(10, vertex.point);
    fields.value(42, vertex.bulge);
    fields.value(40, vertex.startWidth);
    fields.value(41, vertex.endWidth);
  });
}

void VxDbImpPolyline::listFields(VxDbFields& fields)
{
  const bool isLightweight = VxDbPolyline::cast(self());
  fields.beginClass(isLightweight ? L"VxDbPolyline" : L"VxDb2dPolyline");
  listOwnFields(fields);
  if (isLightweight)
    return;
  fields.enumeration(75, m_type, {VxDb::kSimplePoly, VxDb::kQuadSplinePoly, VxDb::kCubicSplinePoly});
  fields.value(43, defaultStartWidth);
  fields.value(44, defaultEndWidth);
}

Velt::ErrorStatus VxDbImpPolyline::dwgOutFields(VxDbDwgFiler* filer, bool ownFieldsOnly)
{
  if (!ownFieldsOnly)
    return dwgOutFields(filer);
  // Files just the shared fields, without the class marker, curve type and default widths that
  // listFields() adds.
  listOwnFields(*VxDbFields::writer(filer));
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpPolyline::dwgInFields(VxDbDwgFiler* filer, bool ownFieldsOnly)
{
  if (!ownFieldsOnly)
    return dwgInFields(filer);
  listOwnFields(*VxDbFields::reader(filer));
  return filer->filerStatus();
}
