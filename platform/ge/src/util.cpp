/*
 * Fits planes to points, finds polygon normals, looks up and averages knots, converts between
 * world and entity coordinates, and intersects or clips lines. The plane functions start from
 * `spreadOf`, whose size scales the points before `polygonNormal` and `leastScatter` multiply
 * them, so that their thresholds do not depend on the size of the shape. `getPlaneFromPoints`
 * combines these helpers, and `planarityOfPoints` classifies points with its help. The functions
 * keep no state between calls.
 */
#include "geUtil.h"

#include "geIntersect.h"
#include "geMatrix.h"
#include "tolerance.h"

namespace {
// The accuracy of the kernel's intersection points.
constexpr double kKernelResolution = 1e-6;

// The extent of a set of points, and the normal of the plane that the farthest of them span.
struct Spread
{
  double size = 0.0;    // the greatest distance from the first point
  double width = 0.0;   // the greatest distance from the line through the first point and the farthest from it
  VxGeVector3d normal;
};

// Needs two passes, because the width is measured from the line that the first pass finds. No
// points, or coincident ones, give zeros. For collinear points the width is 0 or mere rounding, so
// callers must test it before they use the normal.
Spread spreadOf(const VxGePoint3dArray& points)
{
  Spread spread;
  VxGeVector3d along, across;
  for (const VxGePoint3d& point : points)
  {
    const VxGeVector3d offset = point - points[0];
    if (offset.length() > spread.size)
    {
      spread.size = offset.length();
      along = offset / spread.size;
    }
  }
  for (const VxGePoint3d& point : points)
  {
    const VxGeVector3d offset = point - points[0];
    const VxGeVector3d aside = offset - along * offset.dotProduct(along);
    if (aside.length() > spread.width)
    {
      spread.width = aside.length();
      across = aside / spread.width;
    }
  }
  spread.normal = along.crossProduct(across);
  return spread;
}

// Returns the direction in which the points scatter least around their mean. It is the normal of the plane with the
// least sum of squared distances from the points. Diagonalises the scatter matrix by Jacobi rotations.
VxGeVector3d leastScatter(const VxGePoint3dArray& points, const VxGePoint3d& centre, double size)
{
  double scatter[3][3] = {};
  for (const VxGePoint3d& point : points)
  {
    const VxGeVector3d offset = (point - centre) / size;
    for (int i = 0; i < 3; ++i)
    {
      for (int j = 0; j < 3; ++j)
        scatter[i][j] += offset[i] * offset[j];
    }
  }
  VxGeVector3d axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (int sweep = 0; sweep < 30; ++sweep)
  {
    for (int i = 0; i < 3; ++i)
    {
      const int j = (i + 1) % 3, k = (i + 2) % 3;
      // With a zero entry, `atan2` could still return pi and swap two axes for nothing.
      if (scatter[i][j] == 0)
        continue;
      // This angle makes the entry [i][j] vanish. `atan2` also copes with equal diagonal entries:
      // for 2, 2 and an off-diagonal 1 it gives 45 degrees, and the diagonal becomes 3 and 1.
      // Later rotations refill the entry, but with ever smaller values, hence the repeated sweeps.
      const double angle = 0.5 * std::atan2(2 * scatter[i][j], scatter[i][i] - scatter[j][j]);
      const double c = std::cos(angle), s = std::sin(angle);
      const double ii = scatter[i][i], jj = scatter[j][j], ij = scatter[i][j];
      scatter[i][i] = c * c * ii + 2 * c * s * ij + s * s * jj;
      scatter[j][j] = s * s * ii - 2 * c * s * ij + c * c * jj;
      scatter[i][j] = scatter[j][i] = 0;
      const double ik = scatter[i][k], jk = scatter[j][k];
      scatter[i][k] = scatter[k][i] = c * ik + s * jk;
      scatter[j][k] = scatter[k][j] = c * jk - s * ik;
      // The axes turn along with the matrix, so that `axes[i]` belongs to `scatter[i][i]` at the
      // end.
      const VxGeVector3d axis = axes[i];
      axes[i] = axis * c + axes[j] * s;
      axes[j] = axes[j] * c - axis * s;
    }
  }
  int least = 0;
  for (int i = 1; i < 3; ++i)
  {
    if (scatter[i][i] < scatter[least][least])
      least = i;
  }
  return axes[least];
}

// Adds the cross products of the triangles that fan out from the first point. Concave corners
// subtract themselves, and the result sees the points run counterclockwise. It is the zero vector
// if the areas cancel, as in a symmetric figure of eight.
VxGeVector3d polygonNormal(const VxGePoint3dArray& points, double size)
{
  VxGeVector3d sum;
  for (int i = 1; i + 1 < points.length(); ++i)
    sum += ((points[i] - points[0]) / size).crossProduct((points[i + 1] - points[0]) / size);
  return sum.length() > 1e-12 ? sum.normal(VxGeTol(0, 0)) : VxGeVector3d();
}

// Lets the last component that is not mere rounding decide, z before y before x: (1, 0, -1) points
// backward, (-1, 1, 0) does not.
bool pointsBackward(const VxGeVector3d& normal)
{
  for (int i = 2; i >= 0; --i)
  {
    if (std::fabs(normal[i]) > 1e-10)
      return normal[i] < 0;
  }
  return false;
}

// Expects ascending knots. For 0, 0, 1, 2 the value 0.5 gives the indices 1 and 2. A value on a
// knot gives the last such knot twice, so 1 gives 2 and 2. Values outside give the nearest end
// twice, and no knots give -1.
template<class Knots>
void containingInterval(const Knots& knots, double value, int& low, int& high)
{
  const int count = knots.length();
  low = high = -1;
  for (int i = 0; i < count && knots[i] <= value + 1e-9; ++i)
    low = high = i;
  if (low < 0)
    low = high = count > 0 ? 0 : -1;
  else if (low + 1 < count && knots[low] < value - 1e-9)
    high = low + 1;
}

VxGeMatrix3d entitySystem(const VxGeVector3d& normal)
{
  return VxGeMatrix3d::planeToWorld(VxGePlane(VxGePoint3d(), normal));
}
}   // namespace

bool VxGeUtil::getPlaneFromPoints(const VxGePoint3dArray& points, double tol, VxGePlane& plane, bool bestFit)
{
  const Spread spread = spreadOf(points);
  const VxGePoint3d centre = centroidOf(points);
  // Rejects coincident and collinear points, which span no plane. The comparisons are negated so
  // that NaN fails too.
  if (!(spread.width > vxge::pointTolerance(VxGeContext::gTol, centre)) || !(spread.width > 1e-12 * spread.size) ||
      !std::isfinite(spread.size))
    return false;
  const auto fits = [&](const VxGeVector3d& normal) {
    const double allowed = std::max(tol, vxge::pointTolerance(VxGeTol(0), centre));
    return std::all_of(points.begin(), points.end(),
                       [&](const VxGePoint3d& p) { return std::fabs((p - centre).dotProduct(normal)) <= allowed; });
  };
  // If the points are coplanar, the normal of the farthest ones is more exact than that of the fit, which works with
  // squares.
  VxGeVector3d normal = spread.normal;
  if (!fits(normal))
  {
    normal = leastScatter(points, centre, spread.size);
    // With `bestFit` the fitted plane is accepted however far the points lie from it.
    if (!bestFit && !fits(normal))
      return false;
  }
  // Turns the normal to the side from which the points run counterclockwise. If their areas
  // cancel, `pointsBackward` decides instead, so the sign does not depend on rounding.
  const double side = polygonNormal(points, spread.size).dotProduct(normal);
  if (side < -1e-10 || (side <= 1e-10 && pointsBackward(normal)))
    normal.negate();
  plane.set(centre, normal);
  return true;
}

bool VxGeUtil::computePolygonNormal(const VxGePoint3dArray& points, VxGeVector3d& normal)
{
  const double size = spreadOf(points).size;
  const VxGeVector3d found = size > 0 ? polygonNormal(points, size) : VxGeVector3d();
  if (!(found.lengthSqrd() > 0))
    return false;
  normal = found;
  return true;
}

VxGePoint3d VxGeUtil::centroidOf(const VxGePoint3dArray& points)
{
  if (points.isEmpty())
    return {};
  VxGeVector3d sum;
  // Sums offsets from the first point, not coordinates, to keep precision far from the origin.
  for (const VxGePoint3d& point : points)
    sum += point - points[0];
  return points[0] + sum / points.length();
}

int VxDbGeUtils::intersectCurveWithSelf(const VxGeCurve3d* curve, VxGePoint3dArray& points)
{
  if (!curve)
    return 0;
  const VxGeCurveCurveInt3d meetings(*curve, *curve);
  for (int i = 0; i < meetings.numIntPoints(); ++i)
    points.append(meetings.intPoint(i));
  return meetings.numIntPoints();
}

void vxgeiGetContainingIntervalIndices(const VxGeKnotVector& knots, double value, int& low, int& high)
{
  containingInterval(knots, value, low, high);
}

void vxgeiGetContainingIntervalIndices(const VxArray<double>& knots, double value, int& low, int& high)
{
  containingInterval(knots, value, low, high);
}

// Averages `degree` successive knots for each control point, leaving out the first and last knot.
// Degree 2 with knots 0, 0, 0, 1, 1, 1 gives 0, 0.5, 1.
void vxgeiGetBlossomAverage(const VxGeKnotVector& knots, int degree, VxArray<double>& averages)
{
  averages.removeAll();
  for (int i = 0; degree > 0 && i < knots.length() - degree - 1; ++i)
  {
    double sum = 0;
    for (int k = 1; k <= degree; ++k)
      sum += knots[i + k];
    averages.append(sum / degree);
  }
}

VxDb::Planarity planarityOfPoints(const VxGePoint3dArray& points, VxGeVector3d& normal)
{
  VxGePlane plane;
  // Must come first, since `getPlaneFromPoints` also fails for collinear points and they would
  // pass for non-planar.
  if (!(spreadOf(points).width > kKernelResolution))
    return VxDb::kLinear;
  if (!VxGeUtil::getPlaneFromPoints(points, kKernelResolution, plane))
    return VxDb::kNonPlanar;
  normal = plane.normal();
  return VxDb::kPlanar;
}

bool fuzzeqpt(const VxGePoint3d& p, const VxGePoint3d& q)
{
  return p.distanceTo(q) <= kKernelResolution;
}

bool fuzzeq(double a, double b)
{
  return std::fabs(a - b) <= 1e-10 * std::max({1.0, std::fabs(a), std::fabs(b)});
}

double xformDbl(const VxGeMatrix3d& matrix, double length)
{
  return length * matrix.scale();
}

VxGePoint3d wcs2ecs(const VxGePoint3d& point, const VxGeVector3d& normal)
{
  return entitySystem(normal).inverse() * point;
}

VxGePoint3d ecs2wcs(const VxGePoint3d& point, const VxGeVector3d& normal)
{
  return entitySystem(normal) * point;
}

bool sameplane(const double normal1[3], const double*, const double normal2[3])
{
  return VxGeVector3d(normal1[0], normal1[1], normal1[2])
    .isCodirectionalTo(VxGeVector3d(normal2[0], normal2[1], normal2[2]));
}

// The plane is given by the coefficients of ax + by + cz + d = 0, and the line is endless both
// ways. From (0, 0, 5) along (0, 0, -1), the plane 0, 0, 1, -2 is met at t = 3, in (0, 0, 2).
// Without a meeting, `meeting` receives the start point.
bool lpint(const double point[3], const double direction[3], const double plane[4], double meeting[3])
{
  const VxGeVector3d normal(plane[0], plane[1], plane[2]), along(direction[0], direction[1], direction[2]);
  const VxGeVector3d start(point[0], point[1], point[2]);
  const bool meets = !normal.isZeroLength() && !along.isZeroLength() && !along.isPerpendicularTo(normal);
  const double t = meets ? -(start.dotProduct(normal) + plane[3]) / along.dotProduct(normal) : 0.0;
  for (int i = 0; i < 3; ++i)
    meeting[i] = start[i] + along[i] * t;
  return meets;
}

// Narrows a parameter range, where 0 is `p` and 1 is `q`, by each pair of box faces in turn. Mode
// 0 clips the endless line, mode 2 the segment, other modes the ray from `p` through `q`. For a
// box from 0 to 10 in x and points at -5 and 5, the range is 0.5 to 1.5: `p` moves to 0, and `q`
// stays in mode 2 but moves to 10 otherwise. On failure both points are unchanged.
bool clipLine3D(const double box[6], VxGePoint3d& p, VxGePoint3d& q, int mode)
{
  constexpr double kHalfThickness = 0.5e-9;
  const VxGeVector3d along = q - p;
  double from = mode == 0 ? -INFINITY : 0.0;
  double to = mode == 2 ? 1.0 : INFINITY;
  for (int i = 0; i < 3; ++i)
  {
    double low = box[i], high = box[i + 3];
    if (high - low < 2 * kHalfThickness)
    {
      const double middle = 0.5 * (low + high);
      low = middle - kHalfThickness;
      high = middle + kHalfThickness;
    }
    // A line parallel to these faces never crosses them, and dividing by zero could give NaN.
    if (along[i] == 0)
    {
      if (!(p[i] >= low && p[i] <= high))
        return false;
      continue;
    }
    const double atLow = (low - p[i]) / along[i], atHigh = (high - p[i]) / along[i];
    from = std::max(from, std::min(atLow, atHigh));
    to = std::min(to, std::max(atLow, atHigh));
  }
  if (!(from <= to))
    return false;
  // `q` is computed from the old `p`, which may be overwritten first.
  const VxGePoint3d start = p;
  if (std::isfinite(from) && from != 0)
    p = start + along * from;
  if (std::isfinite(to) && to != 1)
    q = start + along * to;
  return true;
}
