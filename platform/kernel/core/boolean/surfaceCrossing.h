// The curve in which two surfaces cross at an angle, as exact as the engine can use it.
//
// The engine's own search may end with a few points that it joins by straight lines, and at a seam or a border it may lose
// the rest of a curve. Either shows: the lines miss the surfaces, and a border of one face passes the other one where no
// curve ends.
#pragma once

#include "../tolerances.h"
#include "form.h"

#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Curve.hxx>

#include <optional>
#include <vector>

namespace kel {

class SurfaceCrossing
{
public:
  // Of the surfaces within their bounds.
  SurfaceCrossing(const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other)
    : m_one(one), m_other(other), m_form(Form::of(one)), m_otherForm(Form::of(other))
  {}

  // A point that both surfaces have, and its parameters there.
  struct Station
  {
    gp_Pnt point;
    gp_Pnt2d one, other;
  };

  // The one in the plane through a point across a direction, sought from parameters near it.
  std::optional<Station> stationAt(const gp_Pnt&, const gp_Vec& across, const gp_Pnt2d& one, const gp_Pnt2d& other,
                                   double leastSine = kSmoothAngle) const;

  // Where the curve leads from a station; 0 where the surfaces touch.
  gp_Vec directionAt(const Station&) const;

  // The same curve as a rough one, from and to the places beside which that begins and ends.
  std::optional<IntTools_Curve> refined(const IntTools_Curve& rough, const std::vector<gp_Pnt>& ends) const;

  // Whether a curve stops a little before one of the places, or goes on a little behind it.
  static bool endsBeside(const IntTools_Curve&, const std::vector<gp_Pnt>& ends);

  // Two pieces of one curve that have an end in common, away from the places where it has to end.
  std::optional<IntTools_Curve> joined(const IntTools_Curve& piece, const IntTools_Curve& next,
                                       const std::vector<gp_Pnt>& ends) const;

  // The curve from a station to the first of the places that it comes to; none when it leaves the surfaces before.
  std::optional<IntTools_Curve> followed(const Station& start, const gp_Vec& direction,
                                         const std::vector<gp_Pnt>& ends) const;

  // The curve on which stations lie, one after the other.
  std::optional<IntTools_Curve> through(std::vector<Station> stations) const;

  // A curve that is exact in space, with its places on both surfaces. They need a formula, and the curve may pass no pole
  // between its ends.
  std::optional<IntTools_Curve> along(const Handle(Geom_Curve) &) const;

private:
  bool misses(const gp_Pnt&, const gp_Pnt2d& one, const gp_Pnt2d& other) const;
  std::optional<Station> touchNear(const Station& start) const;
  std::optional<Station> touchInPoint(const Station& start) const;
  std::optional<Station> touchAtCommonBorder(const Station& start) const;
  std::vector<Station> stationsAlong(const IntTools_Curve& rough) const;
  std::optional<Station> between(const Station& from, const Station& to) const;
  bool evenOut(std::vector<Station>& stations) const;

  const BRepAdaptor_Surface &m_one, &m_other;
  std::optional<Form> m_form, m_otherForm;   // where both surfaces have one, places need no parameters
};

}   // namespace kel
