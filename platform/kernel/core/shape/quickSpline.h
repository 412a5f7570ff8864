// A spline surface that is asked all over, thousands of times. The engine works out anew what a span looks like whenever the next
// place lies in another one.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <gp_XYZ.hxx>

#include <array>
#include <vector>

namespace kel {

class QuickSpline
{
  static constexpr int kMostTerms = 10;   // in one direction

public:
  struct Bend
  {
    gp_XYZ point;
    gp_XYZ along[2];   // derivatives by u and by v
    gp_XYZ bend[2];    // the second ones
    gp_XYZ twist;      // by both
  };

  // Between these places of u and of v, which are where its spans meet.
  QuickSpline(const Handle(Geom_BSplineSurface) &, const std::array<std::vector<double>, 2>& bounds);

  Bend at(double u, double v) const;

  // What it is along a line of one v within a span, by powers of u: for many places there without second derivatives.
  class Strip
  {
  public:
    void at(double u, gp_Pnt& point, gp_Vec& alongU, gp_Vec& alongV) const;

  private:
    friend QuickSpline;
    double m_middle;
    int m_degree;
    bool m_hasWeights;
    std::array<gp_XYZ, kMostTerms> m_points, m_slopes;
    std::array<double, kMostTerms> m_weights, m_changes;   // the weights and their slopes
  };
  Strip stripAt(double u, double v) const;   // in the span of that u

  bool isQuick() const { return !m_terms.empty(); }   // others have no strips

private:
  // A span, and how far a place is from its middle.
  struct Within
  {
    size_t span;
    double beside;
  };
  Within within(size_t direction, double place) const;
  size_t termsOf(size_t spanU, size_t spanV) const;   // where they begin

  Handle(
    Geom_BSplineSurface) m_other;   // with weights, a period or many terms: second derivatives are left to the engine
  std::array<std::vector<double>, 2> m_bounds;
  int m_degrees[2];
  std::vector<gp_XYZ> m_terms;     // of each span's polynomial about its middle; powers of v lie together
  std::vector<double> m_weights;   // the same of the weights, if there are any
};

}   // namespace kel
