// A spline surface that is evaluated at thousands of places in any order. The engine recomputes the polynomial of a span whenever
// the next place lies in another span; here those of all spans are computed once.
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
  struct Derivatives
  {
    gp_XYZ point;
    gp_XYZ first[2];    // derivatives by u and by v
    gp_XYZ second[2];   // second derivatives by u and by v
    gp_XYZ mixed;       // mixed second derivative
  };

  // `bounds` has the parameters in u and v where the spans meet.
  QuickSpline(const Handle(Geom_BSplineSurface) &, const std::array<std::vector<double>, 2>& bounds);

  Derivatives derivativesAt(double u, double v) const;

  // The surface along a line of constant v within one span, as a polynomial in u. Faster for many places on that line, but without
  // second derivatives.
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
    std::array<double, kMostTerms> m_weights, m_changes;   // coefficients of the weight, and of its derivative by v
  };
  Strip stripAt(double u, double v) const;   // in the span of that u

  bool hasStrips() const { return !m_terms.empty(); }   // only then may stripAt be called

private:
  // A span, and how far a parameter is from its middle.
  struct SpanPosition
  {
    size_t span;
    double fromMiddle;
  };
  SpanPosition spanPositionOf(size_t direction, double parameter) const;
  size_t firstTermOf(size_t spanU, size_t spanV) const;   // index of the first term of a span

  Handle(Geom_BSplineSurface) m_surface;   // for derivativesAt, if the surface is rational, periodic or of high degree
  std::array<std::vector<double>, 2> m_bounds;
  int m_degrees[2];
  // Coefficients of each span's polynomial around its middle, with the powers of v next to each other.
  std::vector<gp_XYZ> m_terms;
  std::vector<double> m_weights;   // the same for the weights of a rational surface
};

}   // namespace kel
