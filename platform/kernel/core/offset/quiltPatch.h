// One of the patches that make a smooth body (parallelOfQuilt): where it is nearest to a point, and in which direction its points
// go.
#pragma once

#include "smoothWays.h"

#include "../measure/facePatch.h"
#include "../outcome.h"
#include "../shape/splineSearch.h"

#include <Geom_BSplineSurface.hxx>

#include <functional>

namespace kel {

// Flat faces as patches that may bend themselves, on splines of so many spans in both directions: past a ridge that arises nothing
// stays flat. A failure when one has other than four corners, or borders that run along it unevenly.
Outcome withFlatOnesAsPatches(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& flat, int spans);

class QuiltPatch
{
public:
  explicit QuiltPatch(const TopoDS_Face&);   // on a spline that it fills, or on a plane

  const TopoDS_Face& face() const { return m_range.face(); }
  const Handle(Geom_BSplineSurface) & spline() const { return m_spline; }
  bool isFlat() const { return m_spline.IsNull(); }
  // Where the spans of a bent one meet, in u (0) or in v (1).
  const std::vector<double>& spans(int direction) const { return m_search->spans(direction); }
  double spanSize() const;   // of the longest
  // Both are 0 or 1 at corners.
  gp_XY sharesOf(const gp_Pnt2d& place) const;

  gp_Vec normal(const gp_Pnt2d& place) const;
  gp_Pnt2d placeOf(const gp_Pnt&) const;
  // The nearest point of the patch, when it is nearer than that. Beyond the borders of a flat one others are nearer.
  std::optional<gp_Pnt> foot(const gp_Pnt& of, double nearerThan) const;
  void addPieces(std::vector<SmoothWays::Piece>& to, double size) const;   // so large, as far as it bends little there

  // Between corners the way changes evenly; or between the places where spans meet, when it is asked there.
  void setWay(bool atEndOfU, bool atEndOfV, const gp_Vec& way) { m_ways[atEndOfU * 2 + atEndOfV] = way; }
  void setWays(const std::function<gp_Vec(const gp_Pnt&)>& wayFrom);
  gp_Vec wayAt(const gp_Pnt2d& place) const;
  // Not where a bent one turns around more than its corners tell.
  bool hasWays() const;

  // Those that a moved point may come near to, this one too.
  std::vector<const QuiltPatch*> around = {this};

private:
  double low(int direction) const { return m_lows[size_t(direction)]; }
  double high(int direction) const { return m_highs[size_t(direction)]; }
  double extent() const;
  double distanceToBox(const gp_XYZ&) const;
  gp_Pnt2d placeOnPlane(const gp_Pnt&) const;

  FacePatch m_range;
  Handle(Geom_BSplineSurface) m_spline;    // null for a flat one
  std::array<double, 2> m_lows, m_highs;   // of u and v
  double m_least[3], m_most[3];            // of x, y and z
  std::optional<SplineSearch> m_search;    // on the spline
  // Where ways are known.
  std::vector<double> m_bounds[2];
  std::vector<gp_Vec> m_ways = std::vector<gp_Vec>(4);
};

}   // namespace kel
