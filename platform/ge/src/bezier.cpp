/*
 * Measures Bezier spans and splits them in two. The constructor derives the box and the sag from
 * the control points, so both halves get their own, tighter values. The test for two spans
 * compares the boxes first and the extents across the chords only if the boxes meet. Bounding a
 * span by its control points requires that no weight is negative.
 */
#include "bezier.h"

#include <algorithm>

namespace vxge {
void Box::extend(const VxGePoint3d& point)
{
  for (int i = 0; i < 3; ++i)
  {
    low[i] = std::min(low[i], point[i]);
    high[i] = std::max(high[i], point[i]);
  }
}

bool Box::meets(const Box& box, double reach) const
{
  for (int i = 0; i < 3; ++i)
  {
    // The negated form makes a coordinate that is not a number count as apart.
    if (!(low[i] <= box.high[i] + reach && box.low[i] <= high[i] + reach))
      return false;
  }
  return true;
}

bool Box::contains(const VxGePoint3d& point, double reach) const
{
  return meets(Box{point, point}, reach);
}

Bezier::Bezier(std::vector<VxGePoint3d> points, std::vector<double> weights, double from, double to)
  : m_points(std::move(points)), m_weights(std::move(weights)), m_from(from), m_to(to)
{
  const VxGeVector3d chord = end() - start();
  const double length = chord.length();
  for (const VxGePoint3d& point : m_points)
  {
    m_box.extend(point);
    const VxGeVector3d offset = point - start();
    // The cross product divided by the chord length is the distance from the line through both
    // ends. Without a chord, the distance from the start is used.
    const double aside = length > 0 ? offset.crossProduct(chord).length() / length : offset.length();
    m_sag = std::max(m_sag, aside);
  }
  // If a leg runs backwards, the span may reach past its ends along the chord, which the distance
  // from the line would not show.
  if (degree() > 1 && !runsForward())
    m_sag = INFINITY;
}

std::pair<Bezier, Bezier> Bezier::halves() const
{
  const size_t count = m_points.size();
  std::vector<VxGePoint3d> left(count), right = m_points;
  std::vector<double> leftWeights(m_weights.size()), rightWeights = m_weights;
  for (size_t step = 0; step < count; ++step)
  {
    // De Casteljau's scheme: each round gives the left half its next point, while `right` shrinks
    // in place to the right half. Points 0, 4, 0 become 0, 2, 2 and 2, 2, 0.
    left[step] = right[0];
    if (!m_weights.empty())
      leftWeights[step] = rightWeights[0];
    for (size_t i = 0; i + step + 1 < count; ++i)
    {
      double share = 0.5;
      if (!m_weights.empty())
      {
        const double sum = rightWeights[i] + rightWeights[i + 1];
        // The heavier point pulls the middle towards it: weights 1 and 3 give a share of 0.75 and
        // the new weight 2.
        share = rightWeights[i + 1] / sum;
        rightWeights[i] = 0.5 * sum;
      }
      right[i] += (right[i + 1] - right[i]) * share;
    }
  }
  return {Bezier(std::move(left), std::move(leftWeights), m_from, middle()),
          Bezier(std::move(right), std::move(rightWeights), middle(), m_to)};
}

bool Bezier::runsForward(const VxGeVector3d& direction) const
{
  for (size_t i = 1; i < m_points.size(); ++i)
  {
    if (!((m_points[i] - m_points[i - 1]).dotProduct(direction) >= 0))
      return false;
  }
  return direction.lengthSqrd() > 0;
}

bool mayMeet(const Bezier& a, const Bezier& b, double reach)
{
  if (!a.box().meets(b.box(), reach))
    return false;
  // The boxes of two slim spans that lie side by side may overlap, so compare them perpendicular to each chord, too.
  const VxGeVector3d between = (b.start() - a.start()) + (b.end() - a.end());
  for (const Bezier* span : {&a, &b})
  {
    // `across` points from a to b, so one comparison per chord is enough. With zero tolerances,
    // even a tiny gap still yields a direction.
    const VxGeVector3d across = between.orthoProject(span->end() - span->start()).normal(VxGeTol(0, 0));
    double highest = -INFINITY, lowest = INFINITY;
    for (const VxGePoint3d& point : a.points())
      highest = std::max(highest, (point - a.start()).dotProduct(across));
    for (const VxGePoint3d& point : b.points())
      lowest = std::min(lowest, (point - a.start()).dotProduct(across));
    if (lowest > highest + reach)
      return false;
  }
  return true;
}
}   // namespace vxge
