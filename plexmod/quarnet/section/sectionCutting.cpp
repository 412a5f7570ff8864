/*
 * Cuts kernel bodies by a section whose values and outline points are copied on construction. Both
 * kinds of cut first measure the bounding sphere of the body and classify it against the section,
 * which settles bodies out of reach without a Boolean operation. The sphere also sets the size of
 * the cutting tools where the section has no end of its own. One cut splits a body into the parts
 * behind and in front; the other intersects it with sheets to get the cut faces. For a single
 * plane, these faces can instead be read off the part behind, once the split has produced it.
 */
#include "sectionCutting.h"

#include "geEntities.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>
#include <tuple>

using Velt::ErrorStatus;

void cleanCutFace(BODY& cut)
{
  VxDbKel::removeColor(&cut);
  VxDbKel::removeMaterial(&cut);
  VxModeler::VxApp::cleanEntity(&cut);   // if edges cannot be removed, the cut is still correct
}

// For a bounded section, m_points goes on from the section line to the back line. The directions
// have to be unit vectors, since dot products with them are compared with lengths.
SectionCutting::SectionCutting(const SectionShape& shape)
  : m_state(shape.state()), m_lineVertices(shape.numSectionLineVertices()), m_vertical(shape.verticalDirection()),
    m_viewing(shape.viewingDirection()), m_top(shape.topHeight()), m_bottom(shape.bottomHeight())
{
  shape.getSectionLinePoints(m_points);
  shape.isBounded() ? shape.getBackLinePoints(m_points, false) : void();
}

bool SectionCutting::cutsLike(const SectionCutting& other) const
{
  const auto values = [](const SectionCutting& one) {
    return std::tie(one.m_state, one.m_lineVertices, one.m_vertical, one.m_viewing, one.m_top, one.m_bottom);
  };
  return values(*this) == values(other) &&
         std::equal(m_points.begin(), m_points.end(), other.m_points.begin(), other.m_points.end());
}

bool SectionCutting::measure(const BODY* body, BoundingSphere& sphere)
{
  VxDbExtents extents;
  if (!body || VxDbKel::getBodyExtents(body, extents, false) || extents.isEmpty())
    return false;
  const VxGeVector3d diagonal = extents.maxPoint() - extents.minPoint();
  sphere = {extents.minPoint() + diagonal * 0.5, diagonal.length() * 0.5};
  return true;
}

// --- around a body

namespace {

constexpr double kFarBeyond = 8.0;   // distance, in radii, at which there is certainly nothing of the body

}   // namespace

SectionCutting::Points SectionCutting::lineBeyond(const BoundingSphere& sphere) const
{
  Points line = m_points;
  if (m_state == VxDbSection::kBoundary || hasHeights())
    return line;
  const int last = line.length() - 1;
  // With the neighbour at 0, the end at 1, the centre 5 from the neighbour and a radius of 1, the
  // end moves by 5 + 8 = 13 to 14, while the body reaches no further than 6.
  const auto moveOut = [&](VxGePoint3d& end, const VxGePoint3d& neighbour) {
    end += (end - neighbour).normal() * (sphere.centre.distanceTo(neighbour) + kFarBeyond * sphere.radius);
  };
  // Copied first, because with two points each end is the neighbour of the other, and the first
  // move would change the second.
  const VxGePoint3d second = line[1], lastButOne = line[last - 1];
  moveOut(line[0], second);
  moveOut(line[last], lastButOne);
  return line;
}

SectionCutting::Points SectionCutting::outlineAround(const BoundingSphere& sphere) const
{
  Points outline = lineBeyond(sphere);
  if (m_state != VxDbSection::kBoundary && !hasHeights())
  {
    // Put both far corners at the same depth. Otherwise the side between them could cross a section line with deep
    // jogs.
    const auto depthOf = [&](const VxGePoint3d& point) { return (point - m_points[0]).dotProduct(m_viewing); };
    double deepest = depthOf(sphere.centre);
    for (const VxGePoint3d& point : outline)
      deepest = std::max(deepest, depthOf(point));
    // If the line ends with a segment towards the viewer, everything beside this end is behind the section.
    const int last = m_points.length() - 1;
    if ((m_points[last] - m_points[last - 1]).dotProduct(m_viewing) < 0)
      outline.append(outline.last() + (m_points[1] - m_points[0]).normal() *
                                        (sphere.centre.distanceTo(outline.last()) + kFarBeyond * sphere.radius));
    // The far corner of the last point comes first, so that the polygon does not cross itself.
    // With a deepest point at 3, a radius of 1 and an end at depth 1, the corner lies 10 further,
    // at depth 11.
    const VxGePoint3d ends[] = {outline.last(), outline.first()};
    for (const VxGePoint3d& end : ends)
      outline.append(end + m_viewing * (deepest + kFarBeyond * sphere.radius - depthOf(end)));
  }
  outline.append(VxGePoint3d(outline[0]));
  return outline;
}

// Without heights, the tool is centred on the body: for a centre at level 10 and a radius of 2, it
// starts at 10 - 8 = 2 and, with the height of 16 from heightFor, ends at 18. For a volume,
// m_bottom counts downwards from the line.
double SectionCutting::lowerLevel(const BoundingSphere& sphere) const
{
  return hasHeights() ? -m_bottom
                      : (sphere.centre - m_points[0]).dotProduct(m_vertical) - kFarBeyond * 0.5 * sphere.radius;
}

double SectionCutting::heightFor(const BoundingSphere& sphere) const
{
  return hasHeights() ? m_top + m_bottom : kFarBeyond * sphere.radius;
}

// Compares the bounding sphere with the section as seen along the vertical: how far its centre is from the section
// line, and whether it lies in the part that remains.
ErrorStatus SectionCutting::classify(const BoundingSphere& sphere) const
{
  const auto flat = [&](const VxGePoint3d& point) {
    const VxGeVector3d offset = point - sphere.centre;
    return VxGePoint3d() + (offset - m_vertical * offset.dotProduct(m_vertical));
  };
  const Points outline = outlineAround(sphere);
  // The sides added far away for an open line do not cut, so only the segments of the section line
  // count as near. In a closed outline, every side cuts.
  const int lineSegments =
    m_state == VxDbSection::kBoundary || hasHeights() ? outline.length() - 1 : m_points.length() - 1;
  bool isNear = false, isWithin = false;
  const VxGeVector3d x = m_vertical.perpVector(), y = m_vertical.crossProduct(x);
  for (int i = 1; i < outline.length(); ++i)
  {
    const VxGePoint3d a = flat(outline[i - 1]), b = flat(outline[i]);
    if (i <= lineSegments && VxGeLineSeg3d(a, b).closestPointTo({}).asVector().length() < sphere.radius)
      isNear = true;
    const double ay = a.asVector().dotProduct(y), by = b.asVector().dotProduct(y);
    // Counts how often a ray from the centre along x crosses the outline; an odd number means
    // inside. Zero is treated as below, so a corner where the outline passes through the ray
    // counts once, and ay - by cannot be zero. From (2, -1) to (4, 3), the crossing is at 2 + 2 *
    // 0.25 = 2.5, which counts.
    if ((ay > 0) == (by > 0))
      continue;
    const double crossing = (a + (b - a) * (ay / (ay - by))).asVector().dotProduct(x);
    isWithin = isWithin != (crossing > 0);
  }
  if (!isNear && !isWithin)
    return Velt::NoInterference;
  if (!hasHeights())
    return isNear ? Velt::Ok : Velt::WhollyBehind;
  const double level = (sphere.centre - m_points[0]).dotProduct(m_vertical);
  if (level - sphere.radius > m_top || level + sphere.radius < -m_bottom)
    return Velt::NoInterference;
  // A sphere within the outline may still be cut by the top or bottom: with a top of 5, a radius
  // of 1 and a level of 4.5, it reaches 5.5, so the result is Ok.
  const bool isBetween = level + sphere.radius < m_top && level - sphere.radius > -m_bottom;
  return isNear || !isBetween ? Velt::Ok : Velt::WhollyBehind;
}

// --- the cuts

namespace {

bool isEmpty(const KelOwner<BODY>& body)
{
  return !body || VxModeler::Topo::VxKelBody(body.get()).isEmpty();
}

KelOwner<BODY> combined(VxDb::BoolOperType operation, const BODY* tool, const BODY* body, ErrorStatus& status)
{
  // Works on copies, since the operation takes both bodies as in-out arguments; the copy of the
  // body becomes the result.
  KelOwner<BODY> result = copyOf<BODY>(body), used = copyOf<BODY>(tool);
  status =
    result && used ? VxModeler::VxApp::booleanBodies(operation, inOut(used), inOut(result)) : Velt::KernelFailure;
  return result;
}

}   // namespace

bool SectionCutting::cutByPlane(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>& front) const
{
  KelOwner<BODY> behind = copyOf<BODY>(body), before;
  const VxGePlane plane(m_points[0], m_viewing);
  const bool isCut = behind && VxModeler::Boolean::sectionBodyByPlane(inOut(behind), plane, inOut(before));
  if (!isCut || isEmpty(behind) || isEmpty(before))
    return false;
  back = std::move(behind);
  front = std::move(before);
  return true;
}

ErrorStatus SectionCutting::cutBodyWithSectionLine(const BODY* body, KelOwner<BODY>& back, KelOwner<BODY>* front) const
{
  BoundingSphere sphere;
  if (m_points.length() < 2 || !measure(body, sphere))
    return Velt::InvalidInput;
  const auto allInFront = [&] {
    if (front)
      *front = copyOf<BODY>(body);
    return Velt::NoInterference;
  };
  if (const ErrorStatus status = classify(sphere))
    return status == Velt::NoInterference ? allInFront() : status;
  // The shortcut leaves `back` alone if it fails or if one side is empty, and the slab then
  // decides.
  if (KelOwner<BODY> before; isOnePlane() && cutByPlane(body, back, before))
  {
    if (front)
      *front = std::move(before);
    return Velt::Ok;
  }

  Points outline = outlineAround(sphere);
  for (VxGePoint3d& point : outline)
    point += m_vertical * lowerLevel(sphere);
  KelOwner<BODY> base(VxModeler::Create::wireFromPoints(outline, true));
  BODY* extruded = nullptr;
  ErrorStatus status = Velt::KernelFailure;
  if (base)
    status = VxModeler::VxApp::extrudeEntity(base.get(), VxModeler::SweepParams(), m_vertical * heightFor(sphere), true,
                                             extruded);
  // After success the wire no longer belongs to this function and must not be deleted here.
  if (!status)
    base.release();
  const KelOwner<BODY> slab(extruded);
  if (!slab)
  {
    constexpr int kNoSlabText = 15057;
    showMessage(kNoSlabText);
    return status ? status : Velt::KernelFailure;
  }

  KelOwner<BODY> behind = combined(VxDb::kBoolIntersect, slab.get(), body, status);
  if (status)
    return status;
  // The sphere is larger than the body, so the section can pass through it and miss the body.
  if (isEmpty(behind))
    return allInFront();
  if (front)
  {
    *front = combined(VxDb::kBoolSubtract, slab.get(), body, status);
    if (status)
      return status;
    if (isEmpty(*front))
      front->reset();
  }
  back = std::move(behind);
  return Velt::Ok;
}

bool SectionCutting::takeSectionSheets(const BODY* back, std::vector<KelOwner<BODY>>& faces) const
{
  BoundingSphere sphere;
  if (!isOnePlane() || !measure(back, sphere) || !VxModeler::Topo::VxKelBody(back).isClosedSolid())
    return false;
  const double nothing = 1e-6 * sphere.radius;
  // Direction of the normals of cut faces.
  const VxGeVector3d side = (m_points[1] - m_points[0]).crossProduct(m_vertical);
  std::vector<FACE*> onPlane;
  for (const VxModeler::Topo::VxKelFace& face : VxModeler::Topo::VxKelBody(back).getFaces())
  {
    VxGePoint3d point;
    VxGeVector3d normal;
    if (face.isPlanar(&point, &normal) && normal.isParallelTo(m_viewing) &&
        std::abs((point - m_points[0]).dotProduct(m_viewing)) < nothing)
      onPlane.push_back(face.entity());
  }
  BODY* made = nullptr;
  if (onPlane.empty() || VxModeler::VxApp::createBodyFromFaces(made, onPlane.data(), onPlane.size()))
    return false;
  KelOwner<BODY> sheet(made);
  // Faces of the part behind have normals that point out of it, against the viewing direction.
  // With the line along x and the vertical along z, `side` is -y, so they are turned only if the
  // view is towards -y.
  if (side.dotProduct(m_viewing) > 0 && !VxModeler::Geom::reverseBodyFaceNormal(made))
    return false;
  cleanCutFace(*made);
  faces.push_back(std::move(sheet));
  return true;
}

ErrorStatus SectionCutting::cutBodyWithSectionSheets(const BODY* body, std::vector<KelOwner<BODY>>& faces, bool isSolid,
                                                     bool alongLineOnly) const
{
  BoundingSphere sphere;
  if (m_points.length() < 2 || !measure(body, sphere))
    return Velt::InvalidInput;
  if (classify(sphere))
    return Velt::NoInterference;
  ErrorStatus failed = Velt::Ok;
  const auto cutBy = [&](const Points& outline) {
    const KelOwner<BODY> sheet(VxModeler::Create::planarSheet(outline, true));
    ErrorStatus status = Velt::Ok;
    KelOwner<BODY> face;
    if (sheet && isSolid)
      face = combined(VxDb::kBoolIntersect, sheet.get(), body, status);
    else if (sheet)
      status = VxModeler::VxApp::sectionBody(sheet.get(), body, inOut(face));
    // Keeps the first failure and goes on, so the other sheets still give their faces.
    failed = failed ? failed : status;
    if (status || isEmpty(face))
      return;
    if (isSolid)
      cleanCutFace(*face);
    else
      VxDbKel::removeColor(face.get());
    faces.push_back(std::move(face));
  };

  const bool isClosed = m_state == VxDbSection::kBoundary || hasHeights();
  const VxGeVector3d low = m_vertical * lowerLevel(sphere), high = low + m_vertical * heightFor(sphere);
  Points line = lineBeyond(sphere);
  if (isClosed)
    line.append(VxGePoint3d(line[0]));
  // For a volume with two points on the line and two behind, the closed line has five points and
  // gives four sides; with `alongLineOnly`, the loop ends after the first.
  for (int i = 1; i < (alongLineOnly ? m_lineVertices : line.length()); ++i)
  {
    Points outline;
    // The corners run along the line and then up, which by the right-hand rule matches `side` in
    // takeSectionSheets.
    for (const VxGePoint3d& corner :
         {line[i - 1] + low, line[i] + low, line[i] + high, line[i - 1] + high, line[i - 1] + low})
      outline.append(corner);
    cutBy(outline);
  }
  for (const double level : {m_top, -m_bottom})
    if (hasHeights() && !alongLineOnly)
    {
      Points cap = line;
      for (VxGePoint3d& point : cap)
        point += m_vertical * level;
      cutBy(cap);
    }
  return failed ? failed : faces.empty() ? Velt::NoInterference : Velt::Ok;
}
