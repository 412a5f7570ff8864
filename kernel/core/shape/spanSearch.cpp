#include "spanSearch.h"

#include "../tolerances.h"
#include "shapes.h"

#include <gp_Ax2.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace kel {

SpanSearch::SpanSearch(const Handle(Geom_BSplineSurface) & surface, const std::array<double, 2>& low,
                       const std::array<double, 2>& high)
  : m_low(low), m_high(high)
{
  const Handle(Geom_BSplineSurface) span = Handle(Geom_BSplineSurface)::DownCast(surface->Copy());
  span->Segment(low[0], high[0], low[1], high[1]);   // what remains is a single polynomial
  // On a closed surface, a span of a later period now has the parameters of the first one. Restore them.
  const double uEnds[] = {low[0], high[0]}, vEnds[] = {low[1], high[1]};
  span->SetUKnots(TColStd_Array1OfReal(uEnds[0], 1, 2));
  span->SetVKnots(TColStd_Array1OfReal(vEnds[0], 1, 2));
  const TColStd_Array1OfReal &us = span->UKnotSequence(), &vs = span->VKnotSequence();
  m_surface = new BSplSLib_Cache(span->UDegree(), false, us, span->VDegree(), false, vs, span->Weights());
  m_surface->BuildCache(low[0], low[1], us, vs, span->Poles(), span->Weights());
  m_counts = {span->NbUPoles(), span->NbVPoles()};
  for (int i = 1; i <= m_counts[0]; ++i)
    for (int k = 1; k <= m_counts[1]; ++k)
    {
      m_weights.push_back(span->Weight(i, k));
      m_poles.push_back(span->Pole(i, k).XYZ() * m_weights.back());
    }
}

bool SpanSearch::mayMeetLine(const Part& part) const
{
  for (const size_t k : {0, 1})
    if (std::all_of(part.poles.begin(), part.poles.end(),
                    [=](const LineOffset& pole) { return pole[k] > kRounding; }) ||
        std::all_of(part.poles.begin(), part.poles.end(), [=](const LineOffset& pole) { return pole[k] < -kRounding; }))
      return false;
  return true;
}

// Divides a part in the direction that was halved less often.
std::array<SpanSearch::Part, 2> SpanSearch::halves(const Part& part) const
{
  const size_t along = size_t(part.halvings % 2);
  const size_t count = size_t(m_counts[along]), step = along == 0 ? size_t(m_counts[1]) : 1,
               rows = part.poles.size() / count, toNextRow = along == 0 ? 1 : size_t(m_counts[1]);
  std::array<Part, 2> both = {part, part};
  both[0].high[along] = both[1].low[along] = (part.low[along] + part.high[along]) / 2;
  both[0].halvings = both[1].halvings = part.halvings + 1;
  for (size_t row = 0; row < rows; ++row)
  {
    LineOffset* const first = &both[0].poles[row * toNextRow];
    LineOffset* const second = &both[1].poles[row * toNextRow];
    // De Casteljau's algorithm: the poles are averaged again and again. The first one of each round belongs to the
    // first half; those that are left at the end make up the second half.
    for (size_t round = 1; round < count; ++round)
    {
      for (size_t i = 0; i + round < count; ++i)
        for (const size_t k : {0, 1})
          second[i * step][k] = (second[i * step][k] + second[(i + 1) * step][k]) / 2;
      first[round * step] = second[0];
    }
  }
  return both;
}

// The surface as seen along the line: projected onto a plane perpendicular to it.
struct SpanSearch::View
{
  const SpanSearch& span;
  gp_XYZ start, ahead, across[2];

  struct Place
  {
    gp_XYZ fromStart;   // from the start of the line
    LineOffset offset;
    std::array<LineOffset, 2> steps;   // derivatives of `offset` by u and by v
    double turn() const { return steps[0][0] * steps[1][1] - steps[0][1] * steps[1][0]; }
  };

  Place at(const std::array<double, 2>& place) const
  {
    const auto [point, du, dv] = tangentPlaneAt(*span.m_surface, place[0], place[1]);
    const auto seen = [&](const gp_XYZ& vector) { return LineOffset{vector.Dot(across[0]), vector.Dot(across[1])}; };
    const gp_XYZ fromStart = point.XYZ() - start;
    return {fromStart, seen(fromStart), {seen(du.XYZ()), seen(dv.XYZ())}};
  }

  // True if the part shows the same side to the line everywhere. Then the line meets it at most once. Always false for
  // large parts, because a whole span may go all around.
  bool isOneSided(const Part& part) const
  {
    constexpr int kFewestHalvings = 4;
    if (part.halvings < kFewestHalvings)
      return false;
    const std::array<double, 2> middle = {(part.low[0] + part.high[0]) / 2, (part.low[1] + part.high[1]) / 2};
    const bool isFront = at(middle).turn() > 0;
    for (const double u : {part.low[0], part.high[0]})
      for (const double v : {part.low[1], part.high[1]})
        if ((at({u, v}).turn() > 0) != isFront)
          return false;
    return true;
  }

  // Returns the intersection with a part, by Newton's method from its middle. Nothing if the steps lead out of the
  // part.
  std::optional<LineIntersection> intersectionWith(const Part& part) const
  {
    constexpr int kSteps = 12;
    constexpr double kDigits = 8 * std::numeric_limits<double>::epsilon();
    std::array<double, 2> now = {(part.low[0] + part.high[0]) / 2, (part.low[1] + part.high[1]) / 2};
    const auto isBeyond = [&](double share) {
      const auto isBeyondAlong = [&](size_t k) {
        const double slack = share * (part.high[k] - part.low[k]);
        return !(now[k] >= part.low[k] - slack && now[k] <= part.high[k] + slack);
      };
      return isBeyondAlong(0) || isBeyondAlong(1);
    };
    for (int step = 0; step < kSteps && !isBeyond(1); ++step)
    {
      const Place place = at(now);
      const double far =
        start.Modulus() + place.fromStart.Modulus();   // far from the origin, coordinates are less accurate
      if (std::hypot(place.offset[0], place.offset[1]) < std::max(kArrived, kDigits * far))
        return isBeyond(kSameShare) ? std::nullopt
                                    : std::optional(LineIntersection{place.fromStart.Dot(ahead), now[0], now[1]});
      const double turn = place.turn();
      if (turn == 0)
        return {};
      const auto& [alongU, alongV] = place.steps;
      now[0] -= (place.offset[0] * alongV[1] - place.offset[1] * alongV[0]) / turn;
      now[1] -= (place.offset[1] * alongU[0] - place.offset[0] * alongU[1]) / turn;
    }
    return {};
  }
};

void SpanSearch::addIntersections(const gp_Lin& line, std::vector<LineIntersection>& places) const
{
  constexpr int kMostHalvings = 40;
  constexpr size_t kMostParts = 2000;   // more are only needed if the line runs along the surface
  const gp_Ax2 axes(line.Location(), line.Direction());
  const View view{
    *this, line.Location().XYZ(), line.Direction().XYZ(), {axes.XDirection().XYZ(), axes.YDirection().XYZ()}};
  Part whole{{}, m_low, m_high, 0};
  for (size_t i = 0; i < m_poles.size(); ++i)
  {
    const gp_XYZ fromStart = m_poles[i] - view.start * m_weights[i];
    whole.poles.push_back({fromStart.Dot(view.across[0]), fromStart.Dot(view.across[1])});
  }
  std::vector<Part> parts = {whole};
  for (size_t seen = 0; !parts.empty() && seen < kMostParts; ++seen)
  {
    const Part part = std::move(parts.back());
    parts.pop_back();
    if (!mayMeetLine(part))
      continue;
    if (const std::optional<LineIntersection> place =
          view.isOneSided(part) ? view.intersectionWith(part) : std::nullopt)
      places.push_back(*place);
    else if (part.halvings < kMostHalvings)
      for (Part& half : halves(part))
        parts.push_back(std::move(half));
  }
}

}   // namespace kel
