#include "surfaceGap.h"

#include "../boolean/implicitSurface.h"
#include "../shape/outlineSearch.h"
#include "../tolerances.h"
#include "spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The smallest step that brings a point onto all planes that were added.
class Step
{
public:
  explicit Step(const gp_Pnt& from) : m_from(from) {}

  // Adds the plane that lies `distance` behind the point, against its normal.
  void add(gp_Vec normal, double distance)
  {
    constexpr double kNearlyParallel = 1e-4;
    distance = -distance;
    // Remove the directions that earlier planes have already fixed.
    for (int i = 0; i < m_count; ++i)
    {
      const double share = normal.Dot(m_axes[i]);
      normal -= m_axes[i] * share;
      distance -= m_distances[i] * share;
    }
    const double size = normal.Magnitude();
    if (m_count == 3 || size < kNearlyParallel)
      return;
    m_axes[m_count] = normal / size;
    m_distances[m_count++] = distance / size;
  }

  gp_Pnt end() const
  {
    gp_Pnt point = m_from;
    for (int i = 0; i < m_count; ++i)
      point.Translate(m_axes[i] * m_distances[i]);
    return point;
  }

private:
  gp_Pnt m_from;
  gp_Vec m_axes[3];
  double m_distances[3] = {};
  int m_count = 0;
};

}   // namespace

// Extruded and revolved surfaces are searched along their outline: the engine would take fifty times as long.
gp_Pnt2d SurfaceGaps::footOf(const gp_Pnt& point)
{
  const GeomAdaptor_Surface whole(m_surface);
  if (whole.GetType() == GeomAbs_SurfaceOfExtrusion || whole.GetType() == GeomAbs_SurfaceOfRevolution)
    if (const auto foot = OutlineSearch(whole, spansOf(whole, true), spansOf(whole, false)).footOf(point))
      return *foot;
  if (m_search)
    m_search->Perform(point);
  else
    m_search.emplace(point, m_surface);
  if (m_search->NbPoints() == 0)
    throw Standard_DomainError("a corner lies beside its surface");
  double u = 0, v = 0;
  m_search->LowerDistanceParameters(u, v);
  return {u, v};
}

SurfaceGap SurfaceGaps::to(const gp_Pnt& point)
{
  BRepAdaptor_Surface adaptor;
  adaptor.ChangeSurface().Load(m_surface);
  if (const std::optional<ImplicitSurface> form = ImplicitSurface::of(adaptor))
  {
    const ImplicitSurface::SignedDistance distance = form->distanceTo(point.XYZ());
    return {distance.value, distance.normal};
  }
  const gp_Pnt2d foot = footOf(point);
  const gp_Pnt on = m_surface->Value(foot.X(), foot.Y());
  gp_Dir normal;   // NormEstim also finds it at a pole
  if (GeomLib::NormEstim(m_surface, foot, Precision::Confusion(), normal) > 1)
    throw Standard_DomainError("a surface has no direction at a corner");
  return {gp_Vec(on, point).Dot(normal), normal};
}

SurfaceGap gapTo(const Handle(Geom_Surface) & surface, const gp_Pnt& point)
{
  return SurfaceGaps(surface).to(point);
}

bool isOnAll(const std::vector<Handle(Geom_Surface)>& surfaces, const gp_Pnt& point, double tolerance)
{
  return std::all_of(surfaces.begin(), surfaces.end(), [&](const Handle(Geom_Surface) & surface) {
    return std::abs(gapTo(surface, point).distance) < tolerance;
  });
}

// Iterates: in each step, every surface is replaced by its tangent plane at the nearest point, and the point moves to the nearest
// one that lies on all of these planes and on those of the guides.
std::optional<gp_Pnt> commonPoint(gp_Pnt point, const std::vector<Handle(Geom_Surface)>& surfaces,
                                  const std::vector<gp_Ax1>& guides)
{
  constexpr int kSteps = 30;
  std::vector<SurfaceGaps> gaps(surfaces.begin(), surfaces.end());
  try
  {
    for (int i = 0; i < kSteps; ++i)
    {
      Step step(point);
      for (SurfaceGaps& each : gaps)
      {
        const SurfaceGap gap = each.to(point);
        step.add(gap.away, gap.distance);
      }
      for (const gp_Ax1& guide : guides)
        step.add(guide.Direction(), gp_Vec(guide.Location(), point).Dot(guide.Direction()));
      const gp_Pnt next = step.end();
      const double way = next.Distance(point);
      point = next;
      if (way < kArrived)
        break;
    }
    return isOnAll(surfaces, point) ? std::optional(point) : std::nullopt;
  }
  catch (const Standard_DomainError&)
  {
    return std::nullopt;   // the point lies beyond the end of a surface
  }
}

}   // namespace kel
