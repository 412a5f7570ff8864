/*
 * Turns closed outlines and families of parallel lines into the pieces of line that lie inside the
 * outlines. Each outline is first flattened by addLoop into short sections, which countLines and
 * addLines then read. To fill, addLines finds where the lines cross the sections, sorts the
 * crossings along each line, and switches loops between inside and outside while walking over
 * them. The kept stretches are then cut into dashes. The flat axes are shared and set again with
 * each loop, so all loops of one area need the same normal.
 */
#include "hatchLines.h"

#include "geCurve.h"
#include "wires.h"

#include <algorithm>

bool vxdbFindHatchPattern(const wchar_t* name, std::vector<VxDbLineFamily>& families)
{
  static const struct
  {
    const wchar_t* name;
    std::vector<VxDbLineFamily> families;
  } patterns[] = {
    {L"SOLID", {}},
    {L"LINES", {{0.0, 1.0, 0.0, {}}}},
    {L"CROSS", {{0.0, 1.0, 0.0, {}}, {M_PI_2, 1.0, 0.0, {}}}},
    {L"BRICKS", {{0.0, 1.0, 0.0, {}}, {M_PI_2, 1.0, 1.0, {1.0, 1.0}}}},
  };
  for (const auto& pattern : patterns)
    if (vxWcsicmp(pattern.name, name) == 0)
    {
      families = pattern.families;
      return true;
    }
  return false;
}

// Measures from the world origin along the two axes; the distance of the point from the plane is
// lost.
VxGePoint2d VxDbHatchArea::flat(const VxGePoint3d& point) const
{
  return {point.asVector().dotProduct(m_x), point.asVector().dotProduct(m_y)};
}

void VxDbHatchArea::addLoop(const VxGeCurve3d& outline, const VxGeVector3d& normal)
{
  constexpr int kStepsOfSpan = 16;
  m_x = normal.perpVector();
  m_y = normal.crossProduct(m_x);
  std::vector<Sample>& loop = m_loops.emplace_back();
  for (const VxGeCurve3d* piece : vxdbPiecesOf(outline))
  {
    VxArray<double> bounds;
    piece->getSpans(bounds);
    const int steps = piece->isKindOf(VxGe::kLinearEnt3d) ? 1 : kStepsOfSpan;
    for (int i = 0; i + 1 < bounds.length(); ++i)
      for (int k = 0; k < steps; ++k)
      {
        const double width = (bounds[i + 1] - bounds[i]) / steps;
        // The last step takes the bound itself, so rounding in the sum cannot leave the section
        // short of the end of the span. A span from 0 to 8 on an arc gives steps of 0.5.
        const double end = k + 1 == steps ? bounds[i + 1] : bounds[i] + width * (k + 1);
        Sample stretch{piece, bounds[i] + width * k, end, {}, {}};
        // Adjacent sections share exactly the same point, so that no line can pass between them.
        stretch.start = loop.empty() ? flat(piece->evalPoint(stretch.from)) : loop.back().end;
        stretch.end = flat(piece->evalPoint(stretch.to));
        loop.push_back(stretch);
      }
  }
  // Closing on exactly the first point makes every line cross the loop an even number of times,
  // which the inside test in addLines depends on.
  if (!loop.empty())
    loop.back().end = loop.front().start;
}

double VxDbHatchArea::countLines(const VxDbLineFamily& family) const
{
  const VxGeVector2d aside(-std::sin(family.angle), std::cos(family.angle));
  double low = INFINITY, high = -INFINITY;
  for (const auto& loop : m_loops)
    for (const Sample& stretch : loop)
    {
      const double height = (stretch.end - VxGePoint2d()).dotProduct(aside);
      low = std::min(low, height);
      high = std::max(high, height);
    }
  return high > low ? (high - low) / std::fabs(family.apart) + 1.0 : 0.0;
}

// Returns the position along a line at which it crosses the section. Starts at the chord and approaches the curve
// itself.
double VxDbHatchArea::crossingAt(const Sample& stretch, const VxGeVector2d& along, const VxGeVector2d& aside,
                                 double height) const
{
  constexpr int kMostSteps = 60;
  const double start = (stretch.start - VxGePoint2d()).dotProduct(aside) - height;
  const double end = (stretch.end - VxGePoint2d()).dotProduct(aside) - height;
  // The caller passes only heights between the two ends, so the divisor is not zero. Ends at -1
  // and 3 give a share of 0.25.
  const double share = start / (start - end);
  if (stretch.piece->isKindOf(VxGe::kLinearEnt3d))
    return (stretch.start + (stretch.end - stretch.start) * share - VxGePoint2d()).dotProduct(along);

  const VxGeVector3d up = lifted(aside);
  double low = stretch.from, high = stretch.to, t = low + (high - low) * share;
  VxGePoint3d point;
  for (int i = 0; i < kMostSteps; ++i)
  {
    VxGeVector3d speed;
    stretch.piece->evaluate(t, point, &speed, 1);
    const double above = point.asVector().dotProduct(up) - height;
    ((above > 0) == (start > 0) ? low : high) = t;
    // Newton's step, kept between low and high. The negated test below also catches a step that is
    // not a number, as when the curve runs parallel to the line, and halves the interval instead.
    double next = t - above / speed.dotProduct(up);
    if (!(next > low && next < high))
      next = 0.5 * (low + high);
    if (std::fabs(next - t) <= 1e-15 * std::max(1.0, std::fabs(t)))
      break;
    t = next;
  }
  return point.asVector().dotProduct(lifted(along));
}

bool VxDbHatchArea::addLines(const VxDbLineFamily& family, const VxGePoint2d& origin, Fill fill, size_t most,
                             std::vector<VxDbFlatLine>& lines) const
{
  // Refuses cheaply before any crossing is computed; written as a negation so that NaN is refused
  // too. Later refusals can leave lines already added in the list.
  if (!(countLines(family) <= double(most)))
    return false;
  const VxGeVector2d along(std::cos(family.angle), std::sin(family.angle)), aside(-along.y, along.x);
  const double apart = std::fabs(family.apart);
  const double base = (origin - VxGePoint2d()).dotProduct(aside);
  const double phase = (origin - VxGePoint2d()).dotProduct(along);
  double farthest = 0.0;   // the largest distance from the origin, in line spacings
  for (const auto& loop : m_loops)
    for (const Sample& stretch : loop)
      farthest = std::max(farthest, std::fabs((stretch.end - VxGePoint2d()).dotProduct(aside) - base) / apart);
  // Below this limit, line numbers fit Int64 and are still exact as doubles.
  constexpr double kMostNumbered = 1e15;
  if (!(farthest < kMostNumbered) || !std::isfinite(phase + base + apart))
    return false;

  // Collect for every section the lines that cross it.
  struct Noted
  {
    Int64 line = 0;
    Crossing crossing;
  };
  std::vector<Noted> noted;
  for (size_t index = 0; index < m_loops.size(); ++index)
    for (const Sample& stretch : m_loops[index])
    {
      const double start = ((stretch.start - VxGePoint2d()).dotProduct(aside) - base) / apart;
      const double end = ((stretch.end - VxGePoint2d()).dotProduct(aside) - base) / apart;
      // Include the upper end of a section but not the lower one, so that a corner counts only once.
      for (Int64 line = Int64(std::floor(std::min(start, end))) + 1; double(line) <= std::max(start, end); ++line)
      {
        if (noted.size() > 4 * most)
          return false;
        noted.push_back({line, {crossingAt(stretch, along, aside, base + double(line) * apart), index}});
      }
    }
  std::sort(noted.begin(), noted.end(), [](const Noted& a, const Noted& b) {
    return a.line != b.line ? a.line < b.line : a.crossing.x < b.crossing.x;
  });

  double period = 0.0;
  for (const double dash : family.dashes)
    period += dash;
  const auto add = [&](Int64 line, double from, double to) {
    const VxGePoint2d foot = VxGePoint2d() + aside * (base + double(line) * apart);
    if (period <= 0.0)
      lines.push_back({foot + along * from, foot + along * to});
    else
    {
      if (!((to - from) / period < double(most)))
        return false;
      const double first = phase + double(line) * family.shift;   // where the dashes begin to repeat
      // Starts at the last repeat at or before the stretch. With period 2, first 1 and from 3.5,
      // it starts at 3, and the dash from 3 to 4 is clipped to 3.5 to 4.
      for (double start = first + std::floor((from - first) / period) * period; start < to && lines.size() <= most;)
        for (size_t i = 0; i < family.dashes.size(); ++i)
        {
          const double end = start + family.dashes[i];
          if (i % 2 == 0 && std::max(start, from) < std::min(end, to))
            lines.push_back({foot + along * std::max(start, from), foot + along * std::min(end, to)});
          start = end;
        }
    }
    return lines.size() <= most;
  };

  std::vector<bool> inside(m_loops.size());
  for (size_t i = 0; i < noted.size(); ++i)
  {
    if (i == 0 || noted[i].line != noted[i - 1].line)
      std::fill(inside.begin(), inside.end(), false);
    inside[noted[i].crossing.loop] = !inside[noted[i].crossing.loop];
    // The number of loops around the stretch that follows this crossing. Three nested loops give
    // 1, 2, 3, 2, 1: everyOtherRing keeps depths 1 and 3, outerRing only 1, everything all of
    // them.
    const auto depth = std::count(inside.begin(), inside.end(), true);
    const bool isFilled = fill == Fill::everyOtherRing ? depth % 2 == 1
                          : fill == Fill::outerRing    ? depth == 1
                                                       : depth > 0;
    if (isFilled && i + 1 < noted.size() && noted[i + 1].line == noted[i].line &&
        noted[i].crossing.x < noted[i + 1].crossing.x &&
        !add(noted[i].line, noted[i].crossing.x, noted[i + 1].crossing.x))
      return false;
  }
  return true;
}
