/*
 * Follows the borders between neighbouring pieces of an outline as its offset moves inwards, and
 * works out the order in which pieces vanish. A Planner divides the outline, then repeatedly takes
 * the piece that vanishes first, ends its two borders in a shared corner and lets a merged border
 * start there. What still rises then ends at the full distance, and a last check throws if the
 * offset ran into itself. A Ridge traces its meetings in small steps while it is constructed, and
 * later computes others between those it knows.
 */
#include "roofPlan.h"

#include "spans.h"
#include "tolerances.h"

#include <GeomAdaptor_Curve.hxx>
#include <Standard_Failure.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <map>

namespace kel {

namespace {

using Function = std::function<double(double)>;

// Returns a zero of a function between two numbers at which it has different signs. Follows the chord, and halves the interval at
// every third step.
double zeroBetween(const Function& function, double low, double high)
{
  constexpr int kMostSteps = 80;
  double atLow = function(low), atHigh = function(high);
  for (int step = 0; step < kMostSteps && atLow != 0 && atHigh != 0; ++step)
  {
    const double width = high - low, share = atLow / (atLow - atHigh);
    // With the values 3 and -1 the chord crosses zero at 0.75 of the width. The clamp keeps the
    // new point off both ends, and halving helps where the chord creeps along one side of a bent
    // function.
    double next = low + width * (step % 3 == 2 ? 0.5 : std::clamp(share, 1e-3, 1 - 1e-3));
    if (next <= low || next >= high)
      break;
    const double there = function(next);
    ((there > 0) == (atLow > 0) ? low : high) = next;
    ((there > 0) == (atLow > 0) ? atLow : atHigh) = there;
    if (high - low < kNothing * std::abs(high))
      break;
  }
  return std::abs(atLow) < std::abs(atHigh) ? low : high;
}

}   // namespace

// A start on the outline with a gap between its places needs the gap to close, so the sense is -1.
// Tracing may stop short of `farthest`, so users must compare endDistance() with the distance they
// need.
Ridge::Ridge(const OutlineCurve& outline, const Meeting& start, double farthest)
  : m_outline(&outline),
    m_sense(start.distance == 0 && start.separation() > kRounding * outline.length() ? -1 : 1), m_known{start}
{
  const double longest = outline.length() / 256;
  double progress = 0, step = longest;
  if (start.separation() == 0 && start.distance > 0)
  {
    // Close to such a start both normals are almost parallel and their intersection is inexact, so
    // at() extrapolates there. For a start at distance 10 this concerns progress below 0.02, and
    // the first step is at most 0.625.
    constexpr double kClear = 2e-3;
    m_clear = kClear * start.distance;
    step = std::min(step, start.distance / 16);
  }
  // The outline may jump between two edges. Only a very short step may pass such a joint.
  const auto isOver = [&](double from, double to) {
    return std::any_of(outline.edges().begin(), outline.edges().end(), [&](const OutlineCurve::Edge& edge) {
      const double joint = outline.shiftToPeriodNear(edge.start, from);
      return joint > std::min(from, to) && joint < std::max(from, to);
    });
  };
  // Here the two places would coincide. With a length of 100 and a separation of 20 that moves
  // apart, this happens at a progress of 40, as 20 + 2 * 40 = 100.
  const double most = m_sense < 0 ? start.separation() / 2 : (outline.length() - start.separation()) / 2;
  while (endDistance() < farthest && progress + step < most && step > kRounding * outline.length())
  {
    const Meeting& last = m_known.back();
    // Within one step the middle may shift by no more than the step, so that neither place turns
    // back. From places 8 and 12, a step of 1 allows middles from 9 to 11: `before` gets to
    // between 6 and 8, `after` to between 12 and 14.
    const double middle = (last.before + last.after) / 2;
    const std::optional<Meeting> next = meetingAt(progress + step, middle - step, middle + step);
    // A step that is too long may arrive at another ridge. Then there is no meeting halfway.
    const bool rises =
      next && next->distance >= last.distance && meetingBetween(last, *next, progress + step / 2) &&
      (step < kSameShare * outline.length() || !(isOver(last.before, next->before) || isOver(last.after, next->after)));
    if (rises)
    {
      m_known.push_back(*next);
      progress += step;
    }
    // A failed step is tried again from the same meeting at half the length. Repeated failure
    // makes it too short for the loop condition, which is how a ridge ends early.
    step = rises ? std::min(1.5 * step, longest) : step / 2;
  }
}

// Returns the meeting at `progress` for which the middle between both places lies within the bounds. The offsets of two places meet
// at the centre of a circle that touches the outline at both.
std::optional<Meeting> Ridge::meetingAt(double progress, double leastMiddle, double mostMiddle) const
{
  // The progress fixes the separation, so only the middle remains to be found.
  const double half = m_known.front().separation() / 2 + m_sense * progress;
  const auto placesAt = [&](double middle) {
    return std::pair(m_outline->at(middle - half, true), m_outline->at(middle + half, false));
  };
  // Both offsets reach the same point at some distance only if the chord between the places is
  // parallel to the difference of their normals. The cross product is then zero, whatever the
  // distance.
  const auto miss = [&](double middle) {
    const auto [before, after] = placesAt(middle);
    return gp_Vec(before.point, after.point).Crossed(after.inward - before.inward).Dot(m_outline->up());
  };
  constexpr int kLooks = 8;
  double from = leastMiddle, atFrom = miss(from);
  for (int look = 1; look <= kLooks; ++look)
  {
    const double to = leastMiddle + look * (mostMiddle - leastMiddle) / kLooks, atTo = miss(to);
    // A zero exactly on an inner sample is found once, as the upper end of its interval. Zeros at
    // the outer bounds do not count.
    if (atFrom * atTo < 0 || (atTo == 0 && look < kLooks))
    {
      const double middle = zeroBetween(miss, from, to);
      const auto [before, after] = placesAt(middle);
      const gp_Vec closing = after.inward - before.inward;
      // Between facing parallel sides 10 apart, the chord is 10 long and `closing` is 2 long in
      // the opposite direction, which gives 20 / 4 = 5. Equal normals give no number, which fails
      // the comparisons below.
      const double distance = -gp_Vec(before.point, after.point).Dot(closing) / closing.SquareMagnitude();
      // Beyond the centre of curvature an offset runs backwards and meets others for a second time. The other solutions are circles
      // that touch the outline from outside, or huge ones between parallel parts.
      if (distance > m_known.front().distance - kArrived && distance < m_outline->length() &&
          std::max(before.curvature, after.curvature) * distance < 1 + kParallel)
        return Meeting{middle - half, middle + half, distance};
    }
    from = to;
    atFrom = atTo;
  }
  return {};
}

std::optional<Meeting> Ridge::meetingBetween(const Meeting& one, const Meeting& other, double progress) const
{
  // The bounds keep each place between its values in both meetings. Between (8, 12) and (6, 13),
  // at a separation of 5.5, the middle must lie from 9.25 to 10.25.
  const double half = m_known.front().separation() / 2 + m_sense * progress;
  return meetingAt(progress,
                   std::max(std::min(one.before, other.before) + half, std::min(one.after, other.after) - half),
                   std::min(std::max(one.before, other.before) + half, std::max(one.after, other.after) - half));
}

Meeting Ridge::at(double progress) const
{
  const Meeting& start = m_known.front();
  if (progress <= 0 || m_known.size() == 1)
    return start;
  if (progress < m_clear)
  {   // too near the start to be computed exactly: extrapolate from the meetings farther on
    // The distance is taken to grow with a power of the progress. If it has risen by 1 at m_clear
    // and by 4 at twice that, the power is 2, and half of m_clear gives a quarter of the rise. The
    // middle shifts by the same share.
    const Meeting one = at(m_clear), other = at(2 * m_clear);
    const double power = std::log2((other.distance - start.distance) / (one.distance - start.distance));
    const double share = std::pow(progress / m_clear, std::isfinite(power) ? power : 1);
    const double middle = start.before + share * ((one.before + one.after) / 2 - start.before);
    return {middle - progress, middle + progress, start.distance + share * (one.distance - start.distance)};
  }
  // The search leaves out the last meeting, so that `next` points to it if no earlier one fits.
  const auto next = std::find_if(m_known.begin() + 1, m_known.end() - 1,
                                 [&](const Meeting& known) { return progressTo(known) >= progress; });
  const Meeting &low = *(next - 1), &high = *next;
  if (const std::optional<Meeting> found = meetingBetween(low, high, progress))
    return *found;
  const double share =
    (progress - progressTo(low)) / (progressTo(high) - progressTo(low));   // both meetings are almost the same
  return {low.before + share * (high.before - low.before), low.after + share * (high.after - low.after),
          low.distance + share * (high.distance - low.distance)};
}

Meeting Ridge::atDistance(double distance) const
{
  if (distance <= startDistance() || m_known.size() == 1)
    return m_known.front();
  // The constructor accepts no meeting with a smaller distance than the one before, so the first
  // that is far enough bounds the solution from above.
  const auto next = std::find_if(m_known.begin() + 1, m_known.end() - 1,
                                 [&](const Meeting& known) { return known.distance >= distance; });
  return at(zeroBetween([&](double progress) { return at(progress).distance - distance; }, progressTo(*(next - 1)),
                        progressTo(*next)));
}

std::optional<double> Ridge::progressAt(double place, bool arriving) const
{
  const auto placeOf = [&](const Meeting& meeting) { return arriving ? meeting.before : meeting.after; };
  const double first = placeOf(m_known.front()), last = placeOf(m_known.back());
  place = m_outline->shiftToPeriodNear(place, (first + last) / 2);
  // One end must lie below the place and the other not, so a place that belongs to a known meeting
  // is not found in both adjoining intervals.
  for (size_t i = 1; i < m_known.size(); ++i)
    if ((placeOf(m_known[i - 1]) < place) != (placeOf(m_known[i]) < place))
      return zeroBetween([&](double progress) { return placeOf(at(progress)) - place; }, progressTo(m_known[i - 1]),
                         progressTo(m_known[i]));
  return {};
}

namespace {

class Planner
{
public:
  explicit Planner(const OutlineCurve& outline) : m_outline(outline), m_distance(outline.distance()) { divide(); }

  // May be called only once, because the plan is moved out. The remaining borders must end before
  // the check, which looks at their ends.
  RoofPlan plan()
  {
    while (useUpNext())
      ;
    for (const size_t border : m_rising)
      end(m_plan.borders[border], m_distance, m_plan.cornerCount++);
    checkRoom();
    return std::move(m_plan);
  }

private:
  using Piece = RoofPlan::Piece;
  using Border = RoofPlan::Border;

  void divide()
  {
    const double whole = m_outline.length(), same = kParallel * whole;
    std::vector<double> places;
    for (const OutlineCurve::Edge& edge : m_outline.edges())
      places.push_back(edge.start);
    std::vector<OutlineCurve::Bend> bends;
    for (OutlineCurve::Bend bend : m_outline.sharpBends())
    {
      if (bend.radius > m_distance - kJoinGap)
        continue;   // the ridge would have hardly any length
      const auto known = std::find_if(places.begin(), places.end(), [&](double place) {
        return std::abs(m_outline.shiftToPeriodNear(bend.place, place) - place) < same;
      });
      // The bend takes over the exact place of the edge start, because the places are compared for
      // equality below. Without this, a sliver of a piece would arise between the two.
      if (known == places.end())
        places.push_back(bend.place);
      else
        bend.place = *known;
      bends.push_back(bend);
    }
    if (places.size() == 1)
      places.push_back(whole / 2);   // a face must not border on itself
    std::sort(places.begin(), places.end());

    const size_t count = places.size();
    for (size_t i = 0; i < count; ++i)
    {
      const double place = places[i];
      size_t edge = m_outline.edges().size() - 1;
      while (m_outline.edges()[edge].start > place)
        --edge;
      const double next = i + 1 < count ? places[i + 1] : whole;
      const OutlineCurve::LocalGeometry inside = m_outline.at((place + next) / 2, false);
      // Border i lies at the start of piece i. Of four pieces, the last has border 3 on its left
      // and border 0 on its right.
      m_plan.pieces.push_back(
        {edge, place, next,
         inside.isOnArc && inside.curvature > 0 ? 1 / inside.curvature : std::numeric_limits<double>::infinity(), i,
         (i + 1) % count});

      Border border;
      border.before = (i + count - 1) % count;
      border.after = i;
      border.from = {place, place, 0};
      border.startCorner = m_plan.cornerCount++;
      const std::vector<OutlineCurve::Edge>& edges = m_outline.edges();
      // At a joint the two edges may have different places for the corner. Before the first edge
      // comes the last one, moved back by a whole turn so that the places stay in order.
      if (place == edges[edge].start)
        border.from = {edge ? edges[edge - 1].last : edges.back().last - whole, edges[edge].first, 0};
      const gp_Vec arriving = m_outline.at(border.from.before, true).inward,
                   leaving = m_outline.at(border.from.after, false).inward;
      const auto bend = std::find_if(bends.begin(), bends.end(), [&](const auto& one) { return one.place == place; });
      // A corner gets a ridge from the outline on, a sharp bend one from its centre of curvature.
      // A smooth joint gets none and stays straight.
      if (arriving.Angle(leaving) > kCornerAngle)
        border.ridge.emplace(m_outline, border.from, m_distance);
      else if (bend != bends.end())
        border.ridge.emplace(m_outline, Meeting{place, place, bend->radius}, m_distance);
      m_plan.borders.push_back(std::move(border));
      m_rising.push_back(i);
    }
  }

  double reachOf(const Border& border) const { return border.ridge ? border.ridge->endDistance() : m_distance; }
  Meeting at(const Border& border, double distance) const
  {
    Meeting meeting = border.ridge ? border.ridge->atDistance(distance) : border.from;
    // A ridge that ended early cannot deliver this distance. It is entered all the same, so that
    // checkRoom() sees that the border's end lies beyond its reach.
    meeting.distance = distance;
    return meeting;
  }
  gp_Pnt pointOf(const Meeting& meeting) const
  {
    const OutlineCurve::LocalGeometry place = m_outline.at(meeting.before, true);
    return place.point.Translated(place.inward * meeting.distance);
  }
  void end(Border& border, double distance, size_t corner) const
  {
    border.to = at(border, distance);
    border.endCorner = corner;
  }

  // Returns the distance at which the piece between two borders vanishes; infinite if it does not.
  double usedUpAt(const Border& before, const Border& after) const
  {
    const Piece& piece = m_plan.pieces[before.after];
    const double middle = (piece.first + piece.last) / 2;
    // This is the length of outline that still takes part. A side of 10 between two right-angled
    // corners has 10 - 2 * distance left and vanishes at 5.
    const auto room = [&](double distance) {
      return m_outline.shiftToPeriodNear(at(after, distance).before, middle) -
             m_outline.shiftToPeriodNear(at(before, distance).after, middle);
    };
    const double low = std::max(before.from.distance, after.from.distance),
                 high = std::min({reachOf(before), reachOf(after), piece.radius});
    return room(high) <= 0                  ? zeroBetween(room, low, high)
           : high > piece.radius - kJoinGap ? high   // all of an arc comes to its centre at once
                                            : std::numeric_limits<double>::infinity();
  }

  bool useUpNext()
  {
    const size_t count = m_rising.size();
    double lowest = m_distance;
    size_t which = count;
    for (size_t i = 0; i < count; ++i)
    {
      const std::pair<size_t, size_t> sides(m_rising[i], m_rising[(i + 1) % count]);
      // Merged borders get new numbers, so known results stay valid and only pairs with a new
      // border are computed.
      if (!m_usedUp.count(sides))
        m_usedUp[sides] = usedUpAt(m_plan.borders[sides.first], m_plan.borders[sides.second]);
      if (m_usedUp[sides] < lowest)
      {
        lowest = m_usedUp[sides];
        which = i;
      }
    }
    if (which == count)
      return false;
    // Of two pieces, one would be left that borders on itself.
    if (count == 2)
      throw Standard_Failure("the taper is too large");

    const size_t next = (which + 1) % count;
    Border &before = m_plan.borders[m_rising[which]], &after = m_plan.borders[m_rising[next]];
    const size_t piece = before.after;
    m_plan.pieces[piece].isUsedUp = true;
    // If a third ridge meets them in the same point, the one that has just begun there has no length: it ends in the corner in
    // which it starts.
    size_t corner = m_plan.cornerCount;
    for (const Border* border : {&before, &after})
      if (border->from.distance > 0 && pointOf(border->from).Distance(pointOf(at(*border, lowest))) < kJoinGap)
        corner = border->startCorner;
    if (corner == m_plan.cornerCount)
      ++m_plan.cornerCount;
    // Both ends must be set before the merged border is made, since it starts from them.
    end(before, lowest, corner);
    end(after, lowest, corner);

    Border merged;
    merged.before = before.before;
    merged.after = after.after;
    // The second place must follow the first. With a length of 100 and places 10 and 70, the
    // nearest equivalent of 70 is -30, which the next lines bring back to 70.
    merged.from = {before.to.before, m_outline.shiftToPeriodNear(after.to.after, before.to.before), lowest};
    if (merged.from.after < merged.from.before)
      merged.from.after += m_outline.length();
    merged.ridge.emplace(m_outline, merged.from, m_distance);
    merged.startCorner = corner;
    m_rising[which] = m_plan.pieces[merged.before].right = m_plan.pieces[merged.after].left = m_plan.borders.size();
    m_rising.erase(m_rising.begin() + next);
    // This may move the borders in memory, so `before` and `after` must not be used from here on.
    m_plan.borders.push_back(std::move(merged));
    return true;
  }

  // Throws if the offset outline would run into other parts of itself. So far only neighbouring pieces have been compared. A ridge
  // that ended early has met such a part.
  void checkRoom() const
  {
    constexpr int kSteps = 24, kLooks = 16;
    std::vector<gp_Pnt> outline;
    for (size_t edge = 0; edge < m_outline.edges().size(); ++edge)
    {
      const auto& [curve, start, length, first, last, source, isArc] = m_outline.edges()[edge];
      const GeomAdaptor_Curve onWire(curve, m_outline.paramAt(first, edge), m_outline.paramAt(last, edge));
      for (const double param : sampleParams(onWire, kSteps))
        outline.push_back(curve->Value(param));
    }
    const auto isClear = [&](const Meeting& meeting) {
      // No part of the outline may be nearer to a point of the offset than the offset distance.
      // The small allowance keeps rounding from failing the check.
      const double least = (1 - kDistanceShare) * meeting.distance;
      const gp_Pnt point = pointOf(meeting);
      return std::none_of(outline.begin(), outline.end(),
                          [&](const gp_Pnt& other) { return other.SquareDistance(point) < least * least; });
    };
    constexpr char kApart[] = "the outline would fall apart";
    const auto check = [](bool isSo, const char* why) {
      if (!isSo)
        throw Standard_Failure(why);
    };
    for (const Border& border : m_plan.borders)
    {
      const bool isMovingCorner = border.from.distance == 0 && border.from.separation() > 0;
      check(reachOf(border) >= border.to.distance, isMovingCorner ? "a corner cannot be kept" : kApart);
      check(isClear(border.to), kApart);
    }
    for (size_t i = 0; i < m_rising.size(); ++i)
    {
      // The ends of each remaining side were checked with the borders, so 15 points between them
      // are left.
      const double from = m_plan.borders[m_rising[i]].to.after;
      double to = m_outline.shiftToPeriodNear(m_plan.borders[m_rising[(i + 1) % m_rising.size()]].to.before, from);
      if (to < from)
        to += m_outline.length();
      for (int look = 1; look < kLooks; ++look)
        check(isClear({from + (to - from) * look / kLooks, 0, m_distance}), kApart);
    }
  }

  const OutlineCurve& m_outline;
  const double m_distance;
  RoofPlan m_plan;
  std::vector<size_t> m_rising;                           // borders that have not ended yet, as they follow each other
  std::map<std::pair<size_t, size_t>, double> m_usedUp;   // distances at which the pieces between two of them vanish
};

}   // namespace

// The ridges in the plan point to the outline, which must therefore outlive the plan.
RoofPlan roofPlan(const OutlineCurve& outline)
{
  return Planner(outline).plan();
}

}   // namespace kel
