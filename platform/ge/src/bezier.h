// bezier.h
//
// A smooth piece of a curve as a rational Bezier span. The hull of its control points contains it, and halving the span
// makes the hull tighter. That is how the search for intersections excludes places where the curve cannot be.
#pragma once

#include <utility>
#include <vector>

#include "geBase.h"

namespace vxge {
struct Box
{
  VxGePoint3d low{INFINITY, INFINITY, INFINITY};
  VxGePoint3d high{-INFINITY, -INFINITY, -INFINITY};

  void extend(const VxGePoint3d& point);
  bool meets(const Box& box, double reach) const;
  bool contains(const VxGePoint3d& point, double reach) const;
  double size() const { return (high - low).length(); }   // infinite for an endless line
};

class Bezier
{
public:
  Bezier() = default;
  // `from` and `to` are the parameters of the curve at the ends. Equal weights may be left out.
  Bezier(std::vector<VxGePoint3d> points, std::vector<double> weights, double from, double to);

  const std::vector<VxGePoint3d>& points() const { return m_points; }
  const VxGePoint3d& start() const { return m_points.front(); }
  const VxGePoint3d& end() const { return m_points.back(); }
  double from() const { return m_from; }
  double to() const { return m_to; }
  double middle() const { return 0.5 * (m_from + m_to); }
  const Box& box() const { return m_box; }
  int degree() const { return static_cast<int>(m_points.size()) - 1; }

  std::pair<Bezier, Bezier> halves() const;
  // How far the span may stray from its chord; infinite when it may turn back along it.
  double sag() const { return m_sag; }
  // True if every leg of the control polygon points forward along a direction. Such a span cannot intersect itself, nor
  // can a chain of them.
  bool runsForward(const VxGeVector3d& direction) const;
  bool runsForward() const { return runsForward(end() - start()); }

private:
  std::vector<VxGePoint3d> m_points;
  std::vector<double> m_weights;   // one for each point, or none
  double m_from = 0.0;
  double m_to = 1.0;
  Box m_box;
  double m_sag = 0.0;
};

// False if the spans are certainly farther apart than `reach`. Compares their boxes, and their extents perpendicular to
// the chords.
bool mayMeet(const Bezier& a, const Bezier& b, double reach);
}   // namespace vxge
