// Solids made from profiles, whose volumes and areas are compared with formulas. The profiles resemble those of real drawings, with
// arcs, corners and hollows. Their areas and lengths are computed from points on the curves alone.
#include "facetChecks.h"
#include "stage.h"

#include "dbPolyline.h"
#include "dbSpline.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

using Points = std::vector<VxGePoint2d>;

// The result is positive for a counter-clockwise outline and negative for a clockwise one, which
// draw uses to find the direction. The last point is joined to the first, so the outline must not
// repeat it.
double areaWithin(const Points& outline)
{
  double twice = 0;
  for (size_t i = 0; i < outline.size(); ++i)
  {
    const VxGePoint2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
    twice += a.x * b.y - a.y * b.x;
  }
  return twice / 2;
}

VxGePoint2d middleOf(const Points& outline)
{
  double x = 0, y = 0;
  for (size_t i = 0; i < outline.size(); ++i)
  {
    const VxGePoint2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
    const double twice = a.x * b.y - a.y * b.x;
    x += twice * (a.x + b.x);
    y += twice * (a.y + b.y);
  }
  const double area = areaWithin(outline);
  // The sums hold the centroid times six times the signed area, so the direction of the outline
  // cancels out. An outline without area would divide by zero.
  return {x / (6 * area), y / (6 * area)};
}

double lengthOf(const Points& outline)
{
  double length = 0;
  for (size_t i = 0; i < outline.size(); ++i)
    length += outline[i].distanceTo(outline[(i + 1) % outline.size()]);
  return length;
}

// Returns the area of a convex, counter-clockwise outline after all its sides were offset inwards. Each offset side cuts off what
// lies outside it.
double areaAfterOffset(const Points& outline, double distance)
{
  constexpr double kSharpest = 16;   // how far a corner moves at most, as a multiple of the offset
  double reach = 0;
  for (const VxGePoint2d& point : outline)
    reach = std::max({reach, 2 * std::abs(point.x), 2 * std::abs(point.y)});
  // The square to start from must hold the whole result, or it would cut off area itself. A 4 x 2
  // rectangle around the origin with distance -0.5 gives reach 4 + 8 = 12, and the sides then cut
  // the square down to 5 x 3.
  reach += kSharpest * std::abs(distance);
  Points left = {{-reach, -reach}, {reach, -reach}, {reach, reach}, {-reach, reach}};
  for (size_t i = 0; i < outline.size() && !left.empty(); ++i)
  {
    const VxGePoint2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
    const double length = a.distanceTo(b);
    // Points that coincide give no direction to offset in.
    if (length < 1e-12)
      continue;
    // This unit vector points to the left of the side, which is inwards only because the outline
    // is counter-clockwise. A positive height is then on the side to keep, and a negative distance
    // moves the limit outwards.
    const double x = -(b.y - a.y) / length, y = (b.x - a.x) / length;
    const auto height = [&](const VxGePoint2d& point) { return (point.x - a.x) * x + (point.y - a.y) * y - distance; };
    Points kept;
    for (size_t k = 0; k < left.size(); ++k)
    {
      const VxGePoint2d &from = left[k], &to = left[(k + 1) % left.size()];
      const double start = height(from), end = height(to);
      if (start >= 0)
        kept.push_back(from);
      // Where an edge of the remaining area crosses the limit, the crossing becomes a new corner.
      // The heights at its ends have different signs there, so the divisor below is not zero.
      if ((start >= 0) != (end >= 0))
      {
        const double share = start / (start - end);
        kept.push_back({from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share});
      }
    }
    left = std::move(kept);
  }
  // If opposite sides pass each other nothing is left, as with a 4 x 2 rectangle and distance 1.5.
  return left.size() < 3 ? 0 : areaWithin(left);
}

// A shape to build solids from, together with what the formulas need to know about it. The outline
// is sampled before a test moves the curve into place and is not moved with it, so areas,
// centroids and points are in the coordinates of the drawing.
struct Drawn
{
  std::unique_ptr<VxDbCurve> curve;   // around the origin, in the xy plane
  Points outline;                     // many points along it, counter-clockwise
  bool isConvex = true;
  bool canOffsetOutwards =
    true;   // areaAfterOffset is also right for offsets outwards: no curved sides meet at corners

  double area() const { return areaWithin(outline); }
  double length() const { return lengthOf(outline); }
  VxGePoint2d middle() const { return middleOf(outline); }
  VxGePoint2d pointAt(double share) const;   // of its length
};

VxGePoint2d Drawn::pointAt(double share) const
{
  // Walks along the sides until the rest of the length fits into one. The loop has no other end,
  // so share must be at least 0 and below 1. On a 4 x 2 rectangle, share 0.5 leaves 6, which uses
  // up the sides of 4 and 2 and ends at the opposite corner.
  double left = share * length();
  for (size_t i = 0;; ++i)
  {
    const VxGePoint2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
    if (const double way = a.distanceTo(b); left <= way)
      return a + (b - a) * (way > 0 ? left / way : 0);
    else
      left -= way;
  }
}

// The bulge belongs to the side that starts at this corner. It is the tangent of a quarter of the
// arc's angle, positive if the arc turns counter-clockwise, and 0 for a straight side.
struct Corner
{
  double x, y, bulge = 0;
};

std::unique_ptr<VxDbCurve> polyline(const std::vector<Corner>& corners)
{
  auto line = std::make_unique<VxDbPolyline>();
  for (const Corner& corner : corners)
    line->addVertexAt(line->numVerts(), {corner.x, corner.y}, corner.bulge);
  line->setClosed(true);
  return line;
}

const double quarter = std::tan(M_PI / 8);   // the bulge of a quarter of a circle

// True if two sides of a closed line leave a corner in nearly the same direction. Then they may cross so near to it that points
// sampled along them do not show it.
bool hasNarrowCorner(const std::vector<Corner>& corners)
{
  constexpr double kNarrow = 0.03;
  const size_t count = corners.size();
  for (size_t i = 0; i < count; ++i)
  {
    const Corner &before = corners[(i + count - 1) % count], &corner = corners[i], &after = corners[(i + 1) % count];
    // At its ends an arc deviates from its chord by half its angle, which is twice the arctangent
    // of the bulge: 90 degrees for a bulge of 1. The signs differ because one side is seen from
    // its end and the other from its start.
    const double back = std::atan2(before.y - corner.y, before.x - corner.x) + 2 * std::atan(before.bulge);
    const double ahead = std::atan2(after.y - corner.y, after.x - corner.x) - 2 * std::atan(corner.bulge);
    // The remainder brings the difference into the range from -pi to pi, so directions just above
    // and just below pi count as close.
    if (std::abs(std::remainder(back - ahead, 2 * M_PI)) < kNarrow)
      return true;
  }
  return false;
}

Drawn draw(Stage& on)
{
  // The order matters: shapes before wave count as convex, and those before lens can also be
  // offset outwards. The names below follow the same order, so a new shape needs its place in both
  // lists.
  enum {
    rectangle,
    circle,
    rounded,
    ellipse,
    triangle,
    lens,
    half,
    wave,
    angle,
    star,
    kidney,
    beam,
    cross,
    keyhole,
    freehand,
    kinds
  };
  constexpr const char* names[] = {"rectangle", "circle",  "rounded rectangle",   "ellipse", "triangle", "lens",
                                   "half disk", "wave",    "angle with a hollow", "star",    "kidney",   "beam",
                                   "cross",     "keyhole", "freehand outline"};
  const int kind = on.pick(kinds);
  const double width = on.number(2, 10, 1), depth = on.number(2, 8, 1), x = width / 2, y = depth / 2;
  on.say("%s %g x %g", names[kind], width, depth);
  Drawn drawn;
  drawn.isConvex = kind < wave;
  drawn.canOffsetOutwards = kind < lens;
  // This is a quarter of the shorter dimension, so rounding all corners by it leaves at least half
  // of each side straight.
  const double r = std::min(x, y) / 2;
  switch (kind)
  {
  case rectangle: drawn.curve = polyline({{-x, -y}, {x, -y}, {x, y}, {-x, y}}); break;
  case circle: drawn.curve = std::make_unique<VxDbCircle>(VxGePoint3d(), up, x); break;
  case rounded:
    drawn.curve = polyline({{-x + r, -y},
                            {x - r, -y, quarter},
                            {x, -y + r},
                            {x, y - r, quarter},
                            {x - r, y},
                            {-x + r, y, quarter},
                            {-x, y - r},
                            {-x, -y + r, quarter}});
    break;
  case ellipse:
    // The ratio of the radii runs from 0.4 to 1 for depths from 2 to 8, as the minor radius must
    // not exceed the major one.
    drawn.curve = std::make_unique<VxDbEllipse>(VxGePoint3d(), up, VxGeVector3d(x, 0, 0), 0.1 * (2 + int(depth)));
    break;
  case triangle: drawn.curve = polyline({{-x, -y}, {x, -y}, {-x, y}}); break;
  // The bulges stay between 0.1 and 0.4, so both arcs are flatter than half circles and meet at
  // real corners.
  case lens: drawn.curve = polyline({{-x, 0, 0.05 * depth}, {x, 0, 0.05 * depth}}); break;
  case half: drawn.curve = polyline({{0, -x, 1}, {0, x}}); break;
  case wave: {
    VxGeFitData data;
    for (int i = 0; i < 8; ++i)
    {
      const double turn = 2 * M_PI * i / 8, reach = i % 2 ? 0.7 : 1;
      data.points.append(VxGePoint3d(x * std::cos(turn) * reach, y * std::sin(turn) * reach, 0));
    }
    // A periodic spline closes itself, so the first point is not repeated at the end.
    data.periodic = true;
    drawn.curve = std::make_unique<VxDbSpline>(VxGeNurbCurve3d(data, 3));
    break;
  }
  case angle: drawn.curve = polyline({{-x, -y}, {x, -y}, {x, 0}, {r, 0, -quarter}, {0, r}, {0, y}, {-x, y}}); break;
  case star: {
    std::vector<Corner> corners;
    for (int i = 0; i < 10; ++i)
    {
      const double turn = 2 * M_PI * i / 10, reach = i % 2 ? 0.5 : 1;
      corners.push_back({x * std::cos(turn) * reach, x * std::sin(turn) * reach});
    }
    drawn.curve = polyline(corners);
    break;
  }
  case kidney:   // around (0, -x)
    // A band 2 * r wide follows the upper half of a circle of radius x and ends in half circles.
    // The inner arc is the one with the negative bulge.
    drawn.curve = polyline({{-x - r, -x, 1}, {-x + r, -x, -1}, {x - r, -x, 1}, {x + r, -x, 1}});
    break;
  case beam: {
    const double f = std::min(x, y) / 4, w = f;
    drawn.curve = polyline({{-x, -y},
                            {x, -y},
                            {x, -y + f},
                            {w + f, -y + f, -quarter},
                            {w, -y + 2 * f},
                            {w, y - 2 * f, -quarter},
                            {w + f, y - f},
                            {x, y - f},
                            {x, y},
                            {-x, y},
                            {-x, y - f},
                            {-w - f, y - f, -quarter},
                            {-w, y - 2 * f},
                            {-w, -y + 2 * f, -quarter},
                            {-w - f, -y + f},
                            {-x, -y + f}});
    break;
  }
  case cross:
    drawn.curve = polyline(
      {{-r, -y}, {r, -y}, {r, -r}, {x, -r}, {x, r}, {r, r}, {r, y}, {-r, y}, {-r, r}, {-x, r}, {-x, -r}, {-r, -r}});
    break;
  case keyhole: {
    // The slot meets the circle at (w, -h) and (-w, -h), with h = 0.8 * r. The arc goes the long
    // way round between them, about 286 degrees, which makes its bulge 3.
    const double w = 0.6 * r, h = std::sqrt(r * r - w * w), open = 2 * M_PI - 2 * std::asin(w / r);
    drawn.curve = polyline({{-w, -y - r}, {w, -y - r}, {w, -h, std::tan(open / 4)}, {-w, -h}});
    break;
  }
  case freehand: {   // around the middle, of lines and arcs
    std::vector<Corner> corners;
    const int count = 3 + on.pick(7);
    for (int i = 0; i < count; ++i)
    {
      const double turn = 2 * M_PI * i / count, reach = 1 - 0.15 * on.pick(5), bulges[] = {0, 0.2, -0.1, 0.5, -0.3};
      corners.push_back({x * std::cos(turn) * reach, y * std::sin(turn) * reach, bulges[on.pick(5)]});
    }
    // Going round the origin in order, straight sides cannot cross, so dropping all the bulges
    // always leaves a usable outline. Bulges that are kept may still make sides cross, which
    // crossesItself finds out after a refusal.
    if (hasNarrowCorner(corners))   // users do not draw such corners
      for (Corner& corner : corners)
        corner.bulge = 0;
    drawn.curve = polyline(corners);
    break;
  }
  }
  if (on.pick(2))
  {
    drawn.curve->reverseCurve();
    on.say("drawn backwards");
  }
  // The end of a piece is left out, because the next piece, or the first one, starts there.
  const auto addPiece = [&](double from, double to, int count) {
    for (int i = 0; i < count; ++i)
    {
      VxGePoint3d point;
      drawn.curve->getPointAtParam(from + (to - from) * i / count, point);
      drawn.outline.push_back({point.x, point.y});
    }
  };
  double first = 0, last = 0;
  drawn.curve->getStartParam(first);
  drawn.curve->getEndParam(last);
  const auto* const line = VxDbPolyline::cast(drawn.curve.get());
  for (int i = 0; line && i < line->numVerts(); ++i)
  {
    double bulge = 0;
    line->getBulgeAt(i, bulge);
    // Parameters of a polyline count its vertices, so side i runs from i to i + 1. A straight side
    // needs just its start. Half a circle in 200 steps turns 0.9 degrees per step, which makes a
    // chord about 1/100000 shorter than its arc.
    addPiece(i, i + 1, bulge == 0 ? 1 : 200);
  }
  if (!line)
    addPiece(first, last, 1200);
  // The curve may run clockwise, by its shape or because it was reversed above, but
  // areaAfterOffset and the volume formulas need a counter-clockwise outline.
  if (areaWithin(drawn.outline) < 0)
    std::reverse(drawn.outline.begin(), drawn.outline.end());
  return drawn;
}

bool crossesItself(const Points& outline)
{
  const auto side = [](const VxGePoint2d& a, const VxGePoint2d& b, const VxGePoint2d& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) > 0;
  };
  const size_t count = outline.size();
  for (size_t i = 0; i < count; ++i)
    for (size_t k = i + 2; k < count; ++k)
    {
      const VxGePoint2d &a = outline[i], &b = outline[i + 1], &c = outline[k], &d = outline[(k + 1) % count];
      // Two sides cross if each has its ends on different sides of the other. The last side and
      // the first are neighbours and share a point, so that pair is left out. The work grows with
      // the square of the number of points, which is acceptable because this runs only after a
      // refusal.
      if ((k + 1) % count != i && side(a, b, c) != side(a, b, d) && side(c, d, a) != side(c, d, b))
        return true;
    }
  return false;
}

// Complains that an operation was refused, unless the profile intersects itself.
void tellRefusal(Stage& on, const Drawn& profile)
{
  if (!crossesItself(profile.outline))
    on.complain("refused");
}

// Returns the mean value of a function between 0 and 1, by Simpson's rule.
template<class Function>
double meanOf(const Function& function, int steps = 64)
{
  double sum = function(0.) + function(1.);
  for (int i = 1; i < steps; ++i)
    sum += (i % 2 ? 4 : 2) * function(double(i) / steps);
  return sum / (3 * steps);
}

VxGeVector3d aside(const Drawn& drawn)   // moves its centroid to the origin
{
  const VxGePoint2d middle = drawn.middle();
  return {-middle.x, -middle.y, 0};
}

}   // namespace

void prism(Stage& on)
{
  const Drawn profile = draw(on);
  const double height = on.number(1, 12, 1);
  const VxGeVector3d lean(on.shift(2), on.shift(2), 0);
  const double slope = on.shift(4) * 0.1;
  // A taper is tried only where areaAfterOffset can predict the result: on convex profiles that
  // are extruded upright. If the offset is not right outwards, the slope is made positive so that
  // the solid narrows.
  const double taper = !profile.isConvex || lean.length() != 0 ? 0
                       : profile.canOffsetOutwards             ? slope
                                                               : std::abs(slope);
  on.say("by %g %g %g, taper %g", lean.x, lean.y, height, taper);
  profile.curve->transformBy(on.place());
  VxDbSweepOptions options;
  options.setDraftAngle(taper);
  VxDb3dSolid solid;
  const double inset = height * std::tan(taper);
  const double left = taper ? areaAfterOffset(profile.outline, inset) : profile.area();
  if (on.attempt({},
                 [&] { return solid.createExtrudedSolid(profile.curve.get(), on.along(lean + up * height), options); }))
    return left > 0.01 ? tellRefusal(on, profile) : void();
  on.keep(&solid);
  // At each share of the height the section is the profile offset by that share of the inset, so
  // the volume is the height times the mean area.
  on.expect("volume by formula", on.results().volume,
            height * (taper ? meanOf([&](double share) { return areaAfterOffset(profile.outline, share * inset); })
                            : profile.area()));
  if (taper == 0 && lean.length() == 0)
    on.expect("area by formula", on.results().area, 2 * profile.area() + height * profile.length());
}

void turning(Stage& on)
{
  const Drawn profile = draw(on);
  VxDbExtents extents;
  profile.curve->getGeomExtents(extents);
  // The extents are taken before the curve is moved into place, because the axis is set in the
  // coordinates of the drawing. It runs along y to the left of the profile, which therefore cannot
  // cross it.
  const double least = extents.minPoint().x;
  const double gap = on.number(0, 6, 1);   // 0: it touches the axis
  const double angle = on.pick(2) ? on.number(0.5, 6) : 2 * M_PI;
  on.say("%g from the axis, by %g", gap, angle);
  profile.curve->transformBy(on.place());
  VxDbRevolveOptions options;
  VxDb3dSolid solid;
  if (on.attempt({}, [&] {
        return solid.createRevolvedSolid(profile.curve.get(), on.at({least - gap, 0, 0}),
                                         on.about(VxGeVector3d::kYAxis), angle, 0, options);
      }))
    return tellRefusal(on, profile);
  on.keep(&solid);
  // The volume is the area times the way of its centroid. A circle of radius 2 with gap 1 has its
  // centre 3 from the axis, so a full turn gives 4 pi * 6 pi, about 237.
  on.expect("volume by formula", on.results().volume, angle * profile.area() * (profile.middle().x - least + gap));
}

// Sweeps a profile along a path through its centroid, so that the volume is the area times the length of the path.
void tube(Stage& on)
{
  const Drawn profile = draw(on);
  enum { line, arc, ring, bent, rounded, frame, hook, roundFrame, kinds };
  constexpr const char* names[] = {"line",         "arc",   "ring",   "bent line",
                                   "rounded line", "frame", "spline", "rounded frame"};
  const int kind = on.pick(kinds);
  const double size = on.number(20, 40, 5);   // wide enough for every profile
  std::unique_ptr<VxDbCurve> path;
  double length = size;
  // All paths lie in the xy plane and start at the origin along x.
  const double r = size / 2;
  // The helper polyline closes every line it makes, so open paths have to be opened again.
  const auto open = [](std::unique_ptr<VxDbCurve> closed) {
    VxDbPolyline::cast(closed.get())->setClosed(false);
    return closed;
  };
  switch (kind)
  {
  case line: path = std::make_unique<VxDbLine>(VxGePoint3d(), VxGePoint3d(size, 0, 0)); break;
  case arc:   // as a polyline, because a mirrored arc changes its direction
    path = open(polyline({{0, 0, quarter}, {size, size}}));
    length = size * M_PI / 2;
    break;
  case ring: path = polyline({{0, 0, 1}, {0, 2 * size, 1}}), length = 2 * M_PI * size; break;
  // The second side goes by 0.6 and 0.8 of the size, so it is as long as the first.
  case bent: path = open(polyline({{0, 0}, {size, 0}, {size * 1.6, size * 0.8}})), length = 2 * size; break;
  case rounded:
    path = open(polyline({{0, 0}, {size, 0, quarter}, {size + r, r}, {size + r, r + size}}));
    length = 2 * size + r * M_PI / 2;
    break;
  case frame:
    // The path starts in the middle of a side, not at a corner. Its parts add up to 1 + 2 + 2 + 2
    // + 1 times the size.
    path = polyline({{0, 0}, {size, 0}, {size, 2 * size}, {-size, 2 * size}, {-size, 0}}), length = 8 * size;
    break;
  case hook: {
    path = std::make_unique<VxDbSpline>(pointsOf({{0, 0, 0}, {size, 0, 0}, {2 * size, size, 0}, {3 * size, size, 0}}),
                                        VxGeVector3d::kXAxis, VxGeVector3d::kXAxis);
    double end = 0;
    path->getEndParam(end);
    path->getDistAtParam(end, length);
    break;
  }
  case roundFrame:
    path = polyline({{0, 0},
                     {size, 0, quarter},
                     {size + r, r},
                     {size + r, r + size, quarter},
                     {size, 2 * r + size},
                     {0, 2 * r + size, quarter},
                     {-r, r + size},
                     {-r, r, quarter}});
    length = 4 * size + 2 * M_PI * r;
    break;
  }
  const bool isClosed = kind == ring || kind == frame || kind == roundFrame;
  const bool hasCorners = kind == bent || kind == frame;
  // The end of a closed path must fit its start, so the profile is neither twisted nor scaled
  // there. Paths with corners are not twisted either.
  const double twist = isClosed || hasCorners ? 0 : on.pick(4) * 0.8, scale = isClosed ? 1 : on.number(1, 2);
  on.say("along a %s %g, twist %g, scale %g", names[kind], size, twist, scale);
  // Place the profile perpendicular to the path.
  profile.curve->transformBy(on.place() * VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kYAxis) *
                             VxGeMatrix3d::translation(aside(profile)));
  path->transformBy(on.place());
  VxDbSweepOptions options;
  // A mirrored place reverses the sense of turning, so the twist changes its sign to give the
  // mirror image of the same solid.
  options.setTwistAngle(on.place().det() < 0 ? -twist : twist);
  options.setScaleFactor(scale);
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createSweptSolid(profile.curve.get(), path.get(), options); }))
    return tellRefusal(on, profile);
  on.keep(&solid);
  // Twisting about the centroid keeps the volume. Growing evenly from 1 to scale multiplies the
  // mean area by (1 + scale + scale²) / 3, which is 7/3 for scale 2. No volume is checked where a
  // scaled profile goes round a corner.
  if (scale == 1 || !hasCorners)
    on.expect("volume by formula", on.results().volume, profile.area() * length * (1 + scale + scale * scale) / 3);
}

// Lofts equal or similar sections that lie one above the other.
void tower(Stage& on)
{
  const Drawn profile = draw(on);
  const double height = on.number(2, 12, 1), scale = on.number(0.5, 2, 0.25);
  const VxGeVector3d lean(on.shift(2), on.shift(2), height);
  const int more = on.pick(3);   // number of sections between the lowest and the highest
  // Other normal options are tried only with equal sections straight above each other; otherwise
  // the sides could curve and the formula would not hold.
  const int normal = on.pick(2) && scale == 1 && lean.x == 0 && lean.y == 0 ? on.pick(5) : 0;
  const bool isRuled = on.pick(2);
  on.say("by %g %g %g, scaled by %g, %d between, normal %d%s", lean.x, lean.y, lean.z, scale, more, normal,
         isRuled ? ", ruled" : "");
  std::vector<std::unique_ptr<VxDbCurve>> outlines;
  VxArray<VxDbEntity*> sections, guides;
  for (int i = 0; i <= more + 1; ++i)
  {
    const double share = double(i) / (more + 1);
    auto section = std::unique_ptr<VxDbCurve>(VxDbCurve::cast(profile.curve->clone()));
    // Position and scale both change evenly with the height, so sections in between lie on the
    // same straight-sided body and do not change its volume. Scaling is about the origin of the
    // drawing, which shifts sections sideways but leaves their areas as the formula expects.
    section->transformBy(on.place() * VxGeMatrix3d::translation(lean * share) *
                         VxGeMatrix3d::scaling(1 + (scale - 1) * share));
    // The array holds plain pointers. The curves belong to outlines, which must live until the
    // loft is done.
    sections.append(section.get());
    outlines.push_back(std::move(section));
  }
  VxDbLoftOptions options;
  options.setNormal(VxDbLoftOptions::NormalOption(normal));
  options.setRuled(isRuled);
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createLoftedSolid(sections, guides, nullptr, options); }))
    return tellRefusal(on, profile);
  on.keep(&solid);
  on.expect("volume by formula", on.results().volume, profile.area() * height * (1 + scale + scale * scale) / 3);
}

// Lofts two equal sections along guides that all bulge outwards in the same proportion.
void barrel(Stage& on)
{
  const Drawn profile = draw(on);
  const double height = on.number(4, 12, 1), bulge = on.number(0.1, 0.5, 0.1);
  const int count = 2 + on.pick(7);
  on.say("%g high, widened by %g along %d guides", height, bulge, count);
  // The scale is 1 at both ends and 1 + bulge at half the height.
  const auto scaleAt = [&](double share) { return 1 + 4 * bulge * share * (1 - share); };
  std::vector<std::unique_ptr<VxDbCurve>> curves;
  VxArray<VxDbEntity*> sections, guides;
  const auto add = [&](std::unique_ptr<VxDbCurve> curve, VxArray<VxDbEntity*>& to) {
    curve->transformBy(on.place());
    to.append(curve.get());
    curves.push_back(std::move(curve));
  };
  for (const double level : {0., height})
  {
    auto section = std::unique_ptr<VxDbCurve>(VxDbCurve::cast(profile.curve->clone()));
    section->transformBy(VxGeMatrix3d::translation(up * level));
    add(std::move(section), sections);
  }
  const VxGePoint2d middle = profile.middle();
  for (int i = 0; i < count; ++i)
  {
    const VxGePoint2d foot = profile.pointAt(double(i) / count);
    VxGePoint3dArray points;
    constexpr int kSteps = 16;
    for (int step = 0; step <= kSteps; ++step)
    {
      const double share = double(step) / kSteps, scale = scaleAt(share);
      // Each guide is its foot moved away from the centroid by the scale of that height. As the
      // scale is 1 at both ends, the guide meets both sections exactly.
      points.append(
        VxGePoint3d(middle.x + (foot.x - middle.x) * scale, middle.y + (foot.y - middle.y) * scale, height * share));
    }
    add(std::make_unique<VxDbSpline>(points), guides);
  }
  VxDbLoftOptions options;
  VxDb3dSolid solid;
  if (on.attempt({}, [&] { return solid.createLoftedSolid(sections, guides, nullptr, options); }))
    return tellRefusal(on, profile);
  on.keep(&solid);
  // Sections widen in both directions, so their areas follow the square of the scale. For a bulge
  // of 0.5 the mean is 1.8.
  on.expect("volume by formula", on.results().volume,
            profile.area() * height * meanOf([&](double share) { return scaleAt(share) * scaleAt(share); }),
            (count < 8 ? 300 : 100) * kShare);   // the exact shape between the guides is not defined
}
