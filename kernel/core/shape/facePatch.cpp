/*
 * Evaluates a face as a piece of a parametric surface: it moves parameters into the face's range,
 * classifies them against the loops, and computes normals and foot points. The range and the loop
 * classifier are built on first use and then kept, even by const methods, so one object must not
 * be used from several threads at once without a lock. samplePointsOn() combines these queries to
 * spread test points over a face.
 */
#include "facePatch.h"

#include "shape/shapes.h"
#include "spans.h"
#include "tolerances.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>

#include <algorithm>
#include <cmath>

namespace kel {
namespace {

// With a range of 0 to 3 and a period of 6.28, 7 becomes 0.72. The value -1 would become 5.28,
// which is still outside, so it stays -1 and the result is false.
bool wrapOne(double& value, double first, double last, double period)
{
  const double slack = kRounding * std::max(1.0, last - first);
  if (period > 0 && (value < first - slack || value > last + slack))
  {
    const double moved = value - std::floor((value - first + slack) / period) * period;
    // A face that covers only part of a period may not contain the shifted value either. The caller's value is kept
    // then.
    if (moved <= last + slack)
      value = moved;
  }
  if (!(value >= first - slack && value <= last + slack))   // also true for NaN
    return false;
  // Removes the small overshoot that the slack has let through.
  value = std::clamp(value, first, last);
  return true;
}

}   // namespace

double periodOf(const BRepAdaptor_Surface& surface, bool alongU)
{
  if (alongU)
    return surface.IsUPeriodic() ? surface.UPeriod() : 0;
  return surface.IsVPeriodic() ? surface.VPeriod() : 0;
}

// Solves shift = a * du + b * dv, ignoring the part along the normal. For du = (2, 0, 0), dv = (0,
// 1, 0) and shift = (4, 3, 5) the step is (2, 3).
std::optional<gp_Vec2d> parameterStep(const gp_Vec& du, const gp_Vec& dv, const gp_Vec& shift)
{
  const gp_Vec across = du.Crossed(dv);
  const double size = across.SquareMagnitude();
  if (size < gp::Resolution())
    return {};
  return gp_Vec2d(shift.Crossed(dv).Dot(across) / size, du.Crossed(shift).Dot(across) / size);
}

// The false leaves the adaptor unrestricted, so its own bounds are those of the surface; range()
// has to supply those of the face.
FacePatch::FacePatch(const TopoDS_Face& face) : m_face(face), m_surface(face, false)
{}

const std::array<double, 4>& FacePatch::range() const
{
  if (!m_range)
  {
    std::array<double, 4>& range = m_range.emplace();
    BRepTools::UVBounds(m_face, range[0], range[1], range[2], range[3]);
  }
  return *m_range;
}

bool FacePatch::coversPeriod(bool u) const
{
  const double period = periodOf(m_surface, u);
  return period > 0 && last(u) - first(u) > period - Precision::PConfusion();
}

bool FacePatch::wrap(double& u, double& v) const
{
  // Both directions are handled before the results are combined, so u may have been shifted even
  // if v fails.
  const bool inU = wrapOne(u, uFirst(), uLast(), periodOf(m_surface, true));
  const bool inV = wrapOne(v, vFirst(), vLast(), periodOf(m_surface, false));
  return inU && inV;
}

bool FacePatch::contains(const gp_Pnt2d& place) const
{
  // The sum is not finite if either parameter is NaN or infinite.
  if (!std::isfinite(place.X() + place.Y()))
    return false;
  if (!m_loops)
    m_loops.emplace(m_face, Precision::PConfusion());
  const TopAbs_State state = m_loops->Perform(place);
  return state == TopAbs_IN || state == TopAbs_ON;
}

std::optional<gp_Dir> FacePatch::normal(double u, double v) const
{
  const auto [point, du, dv] = tangentPlaneAt(m_surface, u, v);
  const gp_Vec across = du.Crossed(dv);
  gp_Dir normal;
  constexpr double kAcross = 1e-10;   // below this the derivatives count as parallel
  // The first test is relative to the lengths of the derivatives, so it does not depend on the
  // scale of the model. The second keeps a zero vector out of gp_Dir.
  if (across.Magnitude() > kAcross * (du.SquareMagnitude() + dv.SquareMagnitude()) &&
      across.Magnitude() > gp::Resolution())
    normal = across;
  else
  {
    // At the pole of a sphere one derivative vanishes; the surface around shows the normal.
    TopLoc_Location location;
    const Handle(Geom_Surface)& surface = BRep_Tool::Surface(m_face, location);
    if (GeomLib::NormEstim(surface, gp_Pnt2d(u, v), Precision::Confusion(), normal) > 1)
      return {};
    // This overload of Surface() returns the surface without the location of the face, so the
    // normal has to be moved afterwards.
    normal.Transform(location.Transformation());
  }
  return m_face.Orientation() == TopAbs_REVERSED ? normal.Reversed() : normal;
}

std::optional<gp_Pnt2d> FacePatch::foot(const gp_Pnt& point) const
{
  ShapeAnalysis_Surface surface(BRep_Tool::Surface(m_face));
  const gp_Pnt2d found = surface.ValueOfUV(point, Precision::Confusion());
  double u = found.X(), v = found.Y();
  if (!std::isfinite(u) || !std::isfinite(v))
    return {};
  // The result is ignored on purpose: a foot beyond the face's range is still a valid answer.
  wrap(u, v);
  return gp_Pnt2d(u, v);
}

std::vector<double> FacePatch::samples(bool u, int steps) const
{
  const std::vector<double> bounds = spansOf(m_surface, u, first(u), last(u));
  // Needs at least two bounds, or the division is by zero. For 12 steps, two spans get 6 intervals
  // each, while six spans get 3 each instead of 2, making 18 in all.
  return eachDivided(bounds, std::max(3, steps / int(bounds.size() - 1)));
}

std::vector<FacePoint> samplePointsOn(const TopoDS_Face& face)
{
  constexpr int kSteps = 4;
  std::vector<FacePoint> places;
  // Comes first, so that a face too narrow for the grid can still have a point.
  if (const std::optional<FacePoint> inner = innerPoint(face))
    places.push_back(*inner);
  const FacePatch patch(face);
  const double stepU = (patch.uLast() - patch.uFirst()) / kSteps, stepV = (patch.vLast() - patch.vFirst()) / kSteps;
  const auto hasRoom = [&](double u, double v) {
    constexpr double kRoom = 0.01;   // as a share of a step; a point on an edge could belong to the neighbouring face
    for (const double du : {-kRoom * stepU, kRoom * stepU})
      for (const double dv : {-kRoom * stepV, kRoom * stepV})
        if (!patch.contains({u + du, v + dv}))
          return false;
    return true;
  };
  for (int i = 0; i < kSteps; ++i)
    for (int j = 0; j < kSteps; ++j)
    {
      // The offsets keep each point inside its cell: for u from 0 to 8 the values are 0.86, 2.86,
      // 4.86 and 6.86.
      const double u = patch.uFirst() + (i + 0.43) * stepU, v = patch.vFirst() + (j + 0.57) * stepV;
      if (const std::optional<gp_Dir> normal = patch.normal(u, v); normal && hasRoom(u, v))
        places.push_back({patch.surface().Value(u, v), *normal});
    }
  return places;
}

}   // namespace kel
