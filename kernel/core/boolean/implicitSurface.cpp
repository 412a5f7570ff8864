/*
 * Measures signed distances from planes, cylinders, cones, spheres and tori, converts between
 * points and surface parameters, and finds single points that two such surfaces share. A form
 * copies axes, radii and angle from the adaptor once and needs it no more afterwards. Each
 * distance comes with a unit normal, and commonPointInPlane() feeds both into Newton steps, so
 * that search needs neither parameters nor derivatives by them.
 */
#include "implicitSurface.h"

#include "../tolerances.h"

#include <ElSLib.hxx>
#include <gp_Cone.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

std::optional<ImplicitSurface> ImplicitSurface::of(const BRepAdaptor_Surface& surface)
{
  ImplicitSurface form;
  form.m_type = surface.GetType();
  switch (form.m_type)
  {
  case GeomAbs_Plane: form.m_axes = surface.Plane().Position(); break;
  case GeomAbs_Cylinder:
    form.m_axes = surface.Cylinder().Position();
    form.m_radius = surface.Cylinder().Radius();
    break;
  case GeomAbs_Cone: {
    const gp_Cone cone = surface.Cone();
    form.m_axes = cone.Position();
    form.m_radius = cone.RefRadius();
    form.m_sine = std::sin(cone.SemiAngle());
    form.m_cosine = std::cos(cone.SemiAngle());
    form.m_poles = {cone.Apex().XYZ()};
    // distanceTo() only holds for the half of the cone on which radii are positive.
    if (form.m_radius + form.m_sine * (surface.FirstVParameter() + surface.LastVParameter()) / 2 < 0)
      return {};
    break;
  }
  case GeomAbs_Sphere: {
    form.m_axes = surface.Sphere().Position();
    form.m_radius = surface.Sphere().Radius();
    const gp_XYZ centre = form.m_axes.Location().XYZ(), up = form.m_axes.Direction().XYZ() * form.m_radius;
    form.m_poles = {centre + up, centre - up};
    break;
  }
  case GeomAbs_Torus:
    form.m_axes = surface.Torus().Position();
    form.m_radius = surface.Torus().MajorRadius();
    form.m_tube = surface.Torus().MinorRadius();
    // The distance below is measured from the centre circle of the tube, which needs a hole in the
    // middle to be unambiguous.
    if (form.m_radius <= form.m_tube)
      return {};
    break;
  default: return {};
  }
  return form;
}

ImplicitSurface::SignedDistance ImplicitSurface::distanceTo(const gp_XYZ& place) const
{
  const gp_XYZ from = place - m_axes.Location().XYZ(), axis = m_axes.Direction().XYZ();
  const double height = from.Dot(axis);
  if (m_type == GeomAbs_Plane)
    return {height, axis};
  if (m_type == GeomAbs_Sphere)
  {
    const double distance = from.Modulus();
    return {distance - m_radius, distance > 0 ? from / distance : axis};
  }
  const gp_XYZ aside = from - axis * height;
  const double distance = aside.Modulus();
  // On the axis no direction outwards is better than another; the X direction stands in and avoids
  // a division by zero.
  const gp_XYZ out = distance > 0 ? aside / distance : m_axes.XDirection().XYZ();
  // Cylinders share the cone's formula, because their sine stays 0 and their cosine 1. For a cone
  // of radius 2 and half angle 30 degrees, the point at v = 2 is 3 away from the axis at height
  // 1.73, and (3 - 2) * 0.866 - 1.73 * 0.5 gives 0.
  if (m_type != GeomAbs_Torus)
    return {(distance - m_radius) * m_cosine - height * m_sine, out * m_cosine - axis * m_sine};
  const gp_XYZ fromTube = out * (distance - m_radius) + axis * height;
  const double far = fromTube.Modulus();
  return {far - m_tube, far > 0 ? fromTube / far : out};
}

gp_XYZ ImplicitSurface::pointAt(const gp_Pnt2d& parameters) const
{
  const double u = parameters.X(), v = parameters.Y();
  switch (m_type)
  {
  case GeomAbs_Plane: return ElSLib::PlaneValue(u, v, m_axes).XYZ();
  case GeomAbs_Cylinder: return ElSLib::CylinderValue(u, v, m_axes, m_radius).XYZ();
  // atan2 restores the half angle with its sign, so a cone that narrows along its axis keeps doing
  // so.
  case GeomAbs_Cone: return ElSLib::ConeValue(u, v, m_axes, m_radius, std::atan2(m_sine, m_cosine)).XYZ();
  case GeomAbs_Sphere: return ElSLib::SphereValue(u, v, m_axes, m_radius).XYZ();
  default: return ElSLib::TorusValue(u, v, m_axes, m_radius, m_tube).XYZ();
  }
}

gp_XY ImplicitSurface::periods() const
{
  return {m_type == GeomAbs_Plane ? 0 : 2 * M_PI, m_type == GeomAbs_Torus ? 2 * M_PI : 0};
}

gp_Pnt2d ImplicitSurface::parametersNear(const gp_XYZ& place, const gp_Pnt2d& near) const
{
  double u = 0, v = 0;
  const gp_Pnt point(place);
  switch (m_type)
  {
  case GeomAbs_Plane: ElSLib::PlaneParameters(m_axes, point, u, v); break;
  case GeomAbs_Cylinder: ElSLib::CylinderParameters(m_axes, m_radius, point, u, v); break;
  case GeomAbs_Cone: ElSLib::ConeParameters(m_axes, m_radius, std::atan2(m_sine, m_cosine), point, u, v); break;
  case GeomAbs_Sphere: ElSLib::SphereParameters(m_axes, m_radius, point, u, v); break;
  default: ElSLib::TorusParameters(m_axes, m_radius, m_tube, point, u, v);
  }
  const gp_XY turn = periods();
  const auto nearest = [](double value, double wanted, double period) {
    // With a period of 6.283, a value of 0.1 wanted near 6.2 gives round(0.97) = 1 and becomes
    // 6.383.
    return period > 0 ? value + period * std::round((wanted - value) / period) : value;
  };
  return {nearest(u, near.X(), turn.X()), nearest(v, near.Y(), turn.Y())};
}

std::optional<gp_XYZ> commonPointInPlane(const ImplicitSurface& one, const ImplicitSurface& other, const gp_XYZ& start,
                                         const gp_XYZ& point, const gp_XYZ& across)
{
  constexpr int kMostSteps = 20;
  constexpr double kLeastCrossing = 1e-7;   // smaller determinants mean that the surfaces touch
  // Rounding error of the distances. Where the surfaces hardly differ, it moves the point by much more than kArrived.
  constexpr double kNoise = 1e-12;
  gp_XYZ place = start;
  for (int step = 0; step < kMostSteps; ++step)
  {
    const ImplicitSurface::SignedDistance a = one.distanceTo(place), b = other.distanceTo(place);
    // The curve runs along this product. The determinant is small if the normals are almost
    // parallel, but also if the curve runs almost within the plane.
    const gp_XYZ along = a.normal.Crossed(b.normal);
    const double determinant = along.Dot(across);
    if (std::abs(determinant) < kLeastCrossing)
      return {};
    // One Newton step, solved by Cramer's rule: the move must cancel both distances along their
    // normals and bring the place into the plane through `point`.
    const gp_XYZ move =
      (along * across.Dot(point - place) - b.normal.Crossed(across) * a.value - across.Crossed(a.normal) * b.value) /
      determinant;
    place += move;
    // The last move is already applied here. The limit grows as the determinant shrinks: at 1e-6,
    // noise alone allows moves of 1e-6, and a fixed limit might never be met.
    if (move.Modulus() < std::max(kArrived, kNoise / std::abs(determinant)))
      return place;
  }
  return {};
}

}   // namespace kel
