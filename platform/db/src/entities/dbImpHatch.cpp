/*
 * Keeps a hatch as planar loops plus a pattern, and derives from them the pattern lines and filled
 * faces that are drawn or exploded. Loops are stored in world coordinates, while the pattern
 * origin and elevation are relative to the plane given by the normal. m_lineEnds caches the
 * computed lines as consecutive pairs of world points. Changes to loops, pattern, style or normal
 * empty it, whereas setElevation() and applyMatrix() move it along. evaluate() refills it, and
 * presentLines() computes the lines on the fly while it is empty.
 */
#include "dbImpHatch.h"

#include "dbCurves.h"
#include "dbFields.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "giDraw.h"
#include "hatchLines.h"
#include "wires.h"

#include <algorithm>
#include <climits>

namespace {
constexpr size_t kMostLines = 2'000'000;

VxDbHatchArea areaOf(const VxDbImpHatch& hatch)
{
  VxDbHatchArea area;
  for (const VxDbImpHatch::Loop& loop : hatch.loops())
    area.addLoop(loop.outline, hatch.normal());
  return area;
}

// Returns the pattern's families of lines, scaled and rotated. False for an unknown name.
bool familiesOf(const VxDbImpHatch::Pattern& pattern, std::vector<VxDbLineFamily>& families)
{
  if (pattern.type == VxDbHatch::kUserDefined)
    families = {{pattern.angle, pattern.space, 0.0, {}}};
  else if (!vxdbFindHatchPattern(pattern.name, families))
    return false;
  else
    for (VxDbLineFamily& family : families)
    {
      family.angle += pattern.angle;
      family.apart *= pattern.scale;
      family.shift *= pattern.scale;
      for (double& dash : family.dashes)
        dash *= pattern.scale;
    }
  return true;
}
}   // namespace

// --- loops

Velt::ErrorStatus VxDbImpHatch::setNormal(const VxGeVector3d& normal)
{
  const VxGeVector3d unit = normal.normal();
  if (unit.isZeroLength())
    return Velt::InvalidInput;
  m_lineEnds.removeAll();
  return change(m_normal, unit);
}

Velt::ErrorStatus VxDbImpHatch::setPattern(const Pattern& pattern)
{
  m_lineEnds.removeAll();
  return change(m_pattern, pattern);
}

Velt::ErrorStatus VxDbImpHatch::setStyle(VxDbHatch::HatchStyle style)
{
  m_lineEnds.removeAll();
  return change(m_style, style);
}

Velt::ErrorStatus VxDbImpHatch::setElevation(double elevation)
{
  if (!std::isfinite(elevation))
    return Velt::InvalidInput;
  beginChange();
  // Must be computed before m_elevation is overwritten. Going from 2 to 5 shifts loops and cached
  // lines by three units along the normal, so the lines stay valid and need no new evaluation.
  const VxGeVector3d up = m_normal * (elevation - m_elevation);
  m_elevation = elevation;
  for (Loop& loop : m_loops)
    loop.outline.transformBy(VxGeMatrix3d::translation(up));
  for (VxGePoint3d& end : m_lineEnds)
    end += up;
  return Velt::Ok;
}

namespace {
struct Ends
{
  explicit Ends(const VxGeCurve3d& edge)
  {
    edge.hasStartPoint(start);
    edge.hasEndPoint(end);
  }
  double distanceTo(const VxGePoint3d& point) const { return std::min(start.distanceTo(point), end.distanceTo(point)); }

  VxGePoint3d start, end;
};

// True if the outline is closed. The edges of a face meet only within the kernel's tolerance, which grows when a body
// is scaled up.
bool closes(const VxGeCurve3d& outline)
{
  // The relative share takes over for outlines longer than 100 units: a length of 1000 allows a
  // gap of 1e-5.
  constexpr double kLeast = 1e-6, kShare = 1e-8;
  VxGeInterval range;
  outline.getInterval(range);
  return outline.isClosed(VxGeTol(std::max(kLeast, kShare * outline.length(range.lowerBound(), range.upperBound()))));
}
}   // namespace

Velt::ErrorStatus VxDbImpHatch::appendLoop(int type, const VxArray<VxGeCurve3d*>& edges)
{
  // The edges of a boundary may have any direction. Reverse those that do not continue the edge before.
  for (int i = 0; i < edges.length() && edges.length() > 1; ++i)
  {
    // The first edge is compared with the second, every later one with its predecessor, which
    // already has its final direction. If edge 0 runs from (1,0) to (0,0) and edge 1 starts at
    // (1,0), edge 0 touches its neighbour with its start and is reversed. A single edge has no
    // neighbour and skips the loop. The caller's curves are reversed in place, even if the loop is
    // rejected later.
    const Ends own(*edges[i]), other(*edges[i ? i - 1 : 1]);
    if (i ? own.end.distanceTo(other.end) < own.start.distanceTo(other.end)
          : other.distanceTo(own.start) < other.distanceTo(own.end))
      edges[i]->reverseParam();
  }
  const auto outline = vxdbChainOf(edges);
  const VxGePlane plane(VxGePoint3d() + m_normal * m_elevation, m_normal);
  // Flattens the chain onto the hatch plane, so edges slightly off it are accepted. Closure is
  // tested on the projected outline, and before beginChange(), so a rejected loop leaves the hatch
  // as it was.
  const std::unique_ptr<VxGeCurve3d> flat(outline->affineImage(vxdbProjectionOnto(plane)));
  if (!flat || !closes(*flat))
    return Velt::InvalidInput;
  beginChange();
  m_lineEnds.removeAll();
  m_loops.append({type, static_cast<VxGeCompositeCurve3d&>(*flat)});
  return Velt::Ok;
}

// --- lines

bool VxDbImpHatch::isSolid() const
{
  return m_pattern.type != VxDbHatch::kUserDefined && vxWcsicmp(m_pattern.name, L"SOLID") == 0;
}

int VxDbImpHatch::estimateNumHatchLines() const
{
  std::vector<VxDbLineFamily> families;
  familiesOf(m_pattern, families);
  const VxDbHatchArea area = areaOf(*this);
  // Summed as a double, so that a huge estimate ends at INT_MAX instead of overflowing int. The
  // estimate takes neither the style nor kMostLines into account.
  double count = 0.0;
  for (const VxDbLineFamily& family : families)
    count += area.countLines(family);
  return count < INT_MAX ? int(count) : INT_MAX;
}

// Writes two world points per line. The array is replaced only after all families have succeeded,
// so on an error the caller keeps its previous contents; evaluate() relies on this when it passes
// m_lineEnds itself.
Velt::ErrorStatus VxDbImpHatch::makeLines(VxArray<VxGePoint3d>& ends) const
{
  std::vector<VxDbLineFamily> families;
  if (m_loops.isEmpty())
    return Velt::InvalidInput;
  if (!familiesOf(m_pattern, families))
    return Velt::NotFound;
  const VxDbHatchArea area = areaOf(*this);
  const VxDbHatchArea::Fill fill = m_style == VxDbHatch::kOuter    ? VxDbHatchArea::Fill::outerRing
                                   : m_style == VxDbHatch::kIgnore ? VxDbHatchArea::Fill::everything
                                                                   : VxDbHatchArea::Fill::everyOtherRing;
  std::vector<VxDbFlatLine> lines;
  for (const VxDbLineFamily& family : families)
    if (!area.addLines(family, m_pattern.origin, fill, kMostLines, lines))
      return Velt::SizeOutOfRange;
  ends.removeAll();
  for (const VxDbFlatLine& line : lines)
    for (const VxGePoint2d& end : {line.start, line.end})
      ends.append(ecs2wcs(VxGePoint3d(end.x, end.y, m_elevation), m_normal));
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpHatch::evaluate()
{
  beginChange();
  return makeLines(m_lineEnds);
}

// The fallback result is not stored, because the method is const: until evaluate() is called, each
// drawing or exploding computes the lines again. Errors from makeLines() show up only as an empty
// array.
VxArray<VxGePoint3d> VxDbImpHatch::presentLines() const
{
  VxArray<VxGePoint3d> ends = m_lineEnds;
  if (ends.isEmpty())
    makeLines(ends);
  return ends;
}

Velt::ErrorStatus VxDbImpHatch::explode(VxDbVoidPtrArray& entities)
{
  const VxArray<VxGePoint3d> ends = presentLines();
  for (int i = 0; i + 1 < ends.length(); i += 2)
  {
    auto* line = new VxDbLine(ends[i], ends[i + 1]);
    line->setNormal(m_normal);
    line->setPropertiesFrom(self());
    entities.append(line);
  }
  return ends.isEmpty() ? Velt::NotApplicable : Velt::Ok;
}

// --- shape

Velt::ErrorStatus VxDbImpHatch::getPlane(VxGePlane& plane, VxDb::Planarity& planarity)
{
  plane.set(VxGePoint3d() + m_normal * m_elevation, m_normal);
  planarity = VxDb::kPlanar;
  return Velt::Ok;
}

VxDbWires VxDbImpHatch::wires(bool, Int64) const
{
  VxDbWires wires;
  for (const Loop& loop : m_loops)
    if (loop.outline.isValid())
      wires.emplace_back(loop.outline.copy());
  return wires;
}

Velt::ErrorStatus VxDbImpHatch::applyMatrix(const VxGeMatrix3d& matrix)
{
  if (!matrix.isUniScaledOrtho())
    return Velt::NotUniform;
  // The pattern's direction and origin are taken to world space while the old normal, angle and
  // elevation still hold. Changing m_normal first would make both wrong.
  const VxGeVector3d x = matrix * m_normal.perpVector().rotateBy(m_pattern.angle, m_normal);
  const VxGePoint3d origin =
    matrix * ecs2wcs(VxGePoint3d(m_pattern.origin.x, m_pattern.origin.y, m_elevation), m_normal);
  m_normal = (matrix * m_normal).normal(VxGeTol(0, 0));
  // The angle is measured from a direction derived from the normal, so a new normal needs a new
  // angle even if the lines barely turn.
  m_pattern.angle = m_normal.perpVector().angleTo(x, m_normal);
  m_pattern.scale *= matrix.scale();
  m_pattern.space *= matrix.scale();
  const VxGePoint3d own = wcs2ecs(origin, m_normal);
  m_pattern.origin = VxGePoint2d(own.x, own.y);
  // The transformed origin also yields the elevation: moving a hatch at elevation 2 by three units
  // along its normal gives 5.
  m_elevation = own.z;
  for (Loop& loop : m_loops)
    loop.outline.transformBy(matrix);
  for (VxGePoint3d& end : m_lineEnds)
    end.transformBy(matrix);
  return Velt::Ok;
}

// The only grip is the start of the first loop. Its role makes moveGripPoints() translate the
// entire hatch through transformBy(), so moveGrip() is not reached for it.
void VxDbImpHatch::getGrips(VxArray<Grip>& grips) const
{
  VxGePoint3d start;
  if (!m_loops.isEmpty() && m_loops[0].outline.hasStartPoint(start))
    grips.append({start, GripRole::whole});
}

// --- drawing

bool VxDbImpHatch::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  if (isSolid())
    drawFilled(draw);
  const VxArray<VxGePoint3d> ends = presentLines();
  for (int i = 0; i + 1 < ends.length(); i += 2)
    draw->geometry().polyline(2, &ends[i]);
  return true;
}

namespace {
bool isInside(const VxGePoint3d& point, const VxGePoint3dArray& outline, const VxGeVector3d& normal)
{
  double turn = 0.0;   // angle by which the outline turns around the point: a full turn if it is inside, otherwise 0
  for (int i = 0; i < outline.length(); ++i)
  {
    const VxGeVector3d a = outline[i] - point, b = outline[(i + 1) % outline.length()] - point;
    // Signed angle between the directions to two neighbouring corners. From the centre of a square
    // each side adds a quarter turn, 2π in total; outside, the angles cancel out. Comparing with π
    // separates the two cases despite rounding, and fabs() accepts either direction of the
    // outline.
    turn += std::atan2(a.crossProduct(b).dotProduct(normal), a.dotProduct(b));
  }
  return std::fabs(turn) > M_PI;
}
}   // namespace

// Draws every filled ring as a face whose holes are the loops directly inside it.
void VxDbImpHatch::drawFilled(VxGiWorldDraw* draw) const
{
  std::vector<VxGePoint3dArray> outlines;
  for (const Loop& loop : m_loops)
  {
    vxdbAppendOutline(loop.outline, outlines.emplace_back());
    // Drops a repeated closing point, since isInside() already connects the last point with the
    // first.
    if (outlines.back().length() > 1 && outlines.back().last().isEqualTo(outlines.back()[0]))
      outlines.back().setLogicalLength(outlines.back().length() - 1);
  }
  const size_t count = outlines.size();
  std::vector<size_t> depth(count);
  const auto contains = [&](size_t outer, size_t inner) {
    // Only the first point of the inner outline is tested, which is enough as long as loops do not
    // cross.
    return outer != inner && outlines[outer].length() > 2 && !outlines[inner].isEmpty() &&
           isInside(outlines[inner][0], outlines[outer], m_normal);
  };
  // The depth is the number of outlines around a loop. Three nested squares get 0, 1 and 2:
  // kNormal fills the first and third, kOuter the first with the second as its hole, and kIgnore
  // the first without holes.
  for (size_t i = 0; i < count; ++i)
    for (size_t k = 0; k < count; ++k)
      depth[i] += contains(k, i);

  for (size_t ring = 0; ring < count; ++ring)
  {
    const bool isFilled = m_style == VxDbHatch::kNormal ? depth[ring] % 2 == 0 : depth[ring] == 0;
    if (!isFilled || outlines[ring].length() < 3)
      continue;
    VxGePoint3dArray points;
    VxArray<int> faces;
    for (size_t i = 0; i < count; ++i)
    {
      const size_t loop = (ring + i) % count;   // the ring itself first
      const bool isHole =
        i > 0 && m_style != VxDbHatch::kIgnore && depth[loop] == depth[ring] + 1 && contains(ring, loop);
      if (i > 0 && !isHole)
        continue;
      // A negative count marks a hole in the face before it, which is why the ring has to come
      // first. A square with a triangular hole gives 4, 0, 1, 2, 3, -3, 4, 5, 6.
      faces.append(isHole ? -outlines[loop].length() : outlines[loop].length());
      for (const VxGePoint3d& point : outlines[loop])
        faces.append(points.append(point));
    }
    draw->geometry().shell(points.length(), points.asArrayPtr(), faces.length(), faces.asArrayPtr());
  }
}

// --- filing

void VxDbImpHatch::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbHatch");
  fields.value(210, m_normal);
  fields.value(40, m_elevation);
  fields.enumeration(75, m_style, {VxDbHatch::kNormal, VxDbHatch::kOuter, VxDbHatch::kIgnore});
  fields.enumeration(76, m_pattern.type, {VxDbHatch::kUserDefined, VxDbHatch::kPreDefined, VxDbHatch::kCustomDefined});
  fields.value(2, m_pattern.name);
  fields.value(41, m_pattern.scale);
  fields.value(42, m_pattern.space);
  fields.value(43, m_pattern.angle);
  fields.value(10, m_pattern.origin);
  fields.list(90, m_loops, [&](Loop& loop) {
    Int32 type = loop.type;
    VxArray<double> numbers;
    VxGeIO::pack(loop.outline, numbers);
    fields.value(91, type);
    fields.list(92, 44, numbers);
    // Writing ends here. When reading, the outline is replaced only if the numbers unpack to a
    // composite curve.
    if (!fields.isReading())
      return;
    loop.type = type;
    const std::unique_ptr<VxGeCurve3d> read(VxGeIO::unpack(numbers));
    if (read && read->isKindOf(VxGe::kCompositeCurve3d))
      loop.outline = static_cast<VxGeCompositeCurve3d&>(*read);
  });
  // The lines are not filed, so any left from the previous state would not match what was just
  // read.
  if (fields.isReading())
    m_lineEnds.removeAll();
}
