// The curve in which two surfaces cross, as exact as the engine needs it.
//
// The engine's own search may return only a few points that it connects by straight lines, and at a seam or a border it may lose
// the rest of a curve. Both can be noticed: the lines miss the surfaces, or a border of one face passes through the other face
// where no curve ends.
#pragma once

#include "../tolerances.h"
#include "implicitSurface.h"

#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Curve.hxx>

#include <optional>
#include <vector>

namespace kel {

class SurfaceCrossing
{
public:
  // Only the parts of the surfaces within their bounds count.
  SurfaceCrossing(const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other)
    : m_one(one), m_other(other), m_form(ImplicitSurface::of(one)), m_otherForm(ImplicitSurface::of(other))
  {}

  // A point that both surfaces have in common, with its parameters on each.
  struct Station
  {
    gp_Pnt point;
    gp_Pnt2d one, other;
  };

  // Returns the common point in the plane through a given point perpendicular to `across`. The search starts at parameters close to
  // it. Nothing if the sine of the angle between the surfaces is smaller than `leastSine`.
  std::optional<Station> stationAt(const gp_Pnt&, const gp_Vec& across, const gp_Pnt2d& one, const gp_Pnt2d& other,
                                   double leastSine = kSmoothAngle) const;

  // Returns the direction of the curve at a station; zero if the surfaces touch there.
  gp_Vec directionAt(const Station&) const;

  // Computes a rough curve exactly. If it begins or ends close to one of `ends`, the result begins or ends in that point.
  std::optional<IntTools_Curve> refined(const IntTools_Curve& rough, const std::vector<gp_Pnt>& ends) const;

  // True if a curve begins or ends close to one of these points, but not in it.
  static bool endsBeside(const IntTools_Curve&, const std::vector<gp_Pnt>& ends);

  // Joins two pieces of one curve that have an end in common. Nothing if they have none, or if the curve has to end there.
  std::optional<IntTools_Curve> joined(const IntTools_Curve& piece, const IntTools_Curve& next,
                                       const std::vector<gp_Pnt>& ends) const;

  // Traces the curve from a station to the first of `ends` that it reaches; nothing if it leaves the surfaces before.
  std::optional<IntTools_Curve> tracedFrom(const Station& start, const gp_Vec& direction,
                                           const std::vector<gp_Pnt>& ends) const;

  // Returns the curve through stations, which are given in their order along it.
  std::optional<IntTools_Curve> curveThrough(std::vector<Station> stations) const;

  // Returns a curve that is exact already, with its pcurves on both surfaces. Nothing if one of these has no formula
  // (implicitSurface.h). The curve must not run through a pole except at its ends.
  std::optional<IntTools_Curve> withPcurves(const Handle(Geom_Curve) &) const;

private:
  bool misses(const gp_Pnt&, const gp_Pnt2d& one, const gp_Pnt2d& other) const;
  std::optional<Station> touchNear(const Station& start) const;
  std::optional<Station> touchInPoint(const Station& start) const;
  std::optional<Station> touchAtCommonBorder(const Station& start) const;
  std::vector<Station> stationsAlong(const IntTools_Curve& rough) const;
  std::optional<Station> between(const Station& from, const Station& to) const;
  bool evenOut(std::vector<Station>& stations) const;

  const BRepAdaptor_Surface &m_one, &m_other;
  std::optional<ImplicitSurface> m_form, m_otherForm;   // if both are set, points are computed without parameters
};

}   // namespace kel
