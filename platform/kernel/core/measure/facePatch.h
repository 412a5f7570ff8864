// One face as a piece of a surface: its range of parameters, what lies inside its loops, and the nearest place to a point.
//
// Made for one question or a few, on the caller's stack. It reads the face and keeps nothing in it.
#pragma once

#include "../shape/places.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>
#include <gp_Vec2d.hxx>

#include <array>
#include <optional>
#include <vector>

namespace kel {

// 0 where the surface does not come round along u, or else v.
double periodOf(const BRepAdaptor_Surface&, bool alongU);

// The step in u and v that leads over a surface as `way` does, by its derivatives there; none where they show no plane.
std::optional<gp_Vec2d> stepOver(const gp_Vec& du, const gp_Vec& dv, const gp_Vec& way);

class FacePatch
{
public:
  explicit FacePatch(const TopoDS_Face&);
  FacePatch(const FacePatch&) = delete;
  FacePatch& operator=(const FacePatch&) = delete;

  const TopoDS_Face& face() const { return m_face; }
  const BRepAdaptor_Surface& surface() const { return m_surface; }

  // The face's own range, not that of the whole surface.
  const std::array<double, 4>& range() const;   // u, then v
  double uFirst() const { return range()[0]; }
  double uLast() const { return range()[1]; }
  double vFirst() const { return range()[2]; }
  double vLast() const { return range()[3]; }
  double first(bool u) const { return range()[u ? 0 : 2]; }   // of u, or else of v
  double last(bool u) const { return range()[u ? 1 : 3]; }
  bool comesRound(bool u) const;

  // Brings parameters of a periodic surface into the range by whole turns. False when they lie outside all the same.
  bool wrap(double& u, double& v) const;

  bool contains(const gp_Pnt2d&) const;   // inside the loops or on one

  // Out of a solid. None where the surface has no normal, as at the tip of a cone.
  std::optional<gp_Dir> normal(double u, double v) const;

  // The foot of a point on the surface, wrapped into the range; loops do not count.
  std::optional<gp_Pnt2d> foot(const gp_Pnt&) const;

  // Values of u, or else of v, from end to end that show the course of the surface: so many steps, and a few in each span
  // of a spline.
  std::vector<double> samples(bool u, int steps) const;

private:
  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  // Costly, so made at the first question.
  mutable std::optional<std::array<double, 4>> m_range;
  mutable std::optional<BRepTopAdaptor_FClass2d> m_loops;
};

// One place well inside, and some all over the face.
std::vector<FacePoint> placesIn(const TopoDS_Face&);

}   // namespace kel
