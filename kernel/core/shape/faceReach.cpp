#include "faceReach.h"

#include "../spans.h"
#include "pointsOnFaces.h"
#include "shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kFacesTouch = 2e-7;   // the engine takes points of two faces for the same up to this distance

void add(double value, FaceReach::Range& range)
{
  range.low = std::min(range.low, value);
  range.high = std::max(range.high, value);
}

bool isWithin(double parameter, double first, double last)
{
  return ElCLib::InPeriod(parameter, first, first + 2 * M_PI) <= last + Precision::Angular();
}

// True if a line, circle or ellipse lies on a plane, cylinder, cone, sphere or torus.
bool liesOn(const BRepAdaptor_Surface& surface, const BRepAdaptor_Curve& curve)
{
  constexpr int kSteps = 9;   // a conic that is not on a torus meets it in eight points at most
  const std::vector<double> samples = eachDivided({curve.FirstParameter(), curve.LastParameter()}, kSteps);
  return std::all_of(samples.begin(), samples.end(), [&](double at) {
    const gp_Pnt point = curve.Value(at);
    const gp_Pnt2d below = projectedParameters(surface, point);
    return surface.Value(below.X(), below.Y()).Distance(point) <= kFacesTouch;
  });
}

std::optional<gp_Dir> ownDirectionOf(const BRepAdaptor_Surface& surface)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return surface.Plane().Axis().Direction();
  case GeomAbs_Cylinder: return surface.Cylinder().Axis().Direction();
  case GeomAbs_Cone: return surface.Cone().Axis().Direction();
  case GeomAbs_Torus: return surface.Torus().Axis().Direction();
  default: return {};
  }
}

}   // namespace

bool mayCrossItself(const BRepAdaptor_Surface& surface)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane:
  case GeomAbs_Cylinder:
  case GeomAbs_Cone:
  case GeomAbs_Sphere: return false;
  case GeomAbs_Torus: return surface.Torus().MajorRadius() < surface.Torus().MinorRadius();
  default: return true;
  }
}

FaceReach::FaceReach(const TopoDS_Face& face) : m_surface(face), m_ownDirection(ownDirectionOf(m_surface))
{
  m_hasFormula = m_surface.GetType() <= GeomAbs_Torus && readBorders(face);
  if (!m_hasFormula)
  {
    const Bnd_Box box = boxOf(face);
    const gp_XYZ low = box.CornerMin().XYZ(), high = box.CornerMax().XYZ();
    m_arcs.clear();
    m_points.clear();
    for (const double x : {low.X(), high.X()})
      for (const double y : {low.Y(), high.Y()})
        for (const double z : {low.Z(), high.Z()})
          m_points.emplace_back(x, y, z);
  }
  m_box = {extentAlong(gp::DX()), extentAlong(gp::DY()), extentAlong(gp::DZ())};
  if (m_ownDirection)
    m_ownRange = extentAlong(*m_ownDirection);
}

// Collects the end points and arcs of the borders. False if a border is neither line, circle nor ellipse, or misses the
// surface.
bool FaceReach::readBorders(const TopoDS_Face& face)
{
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    if (BRep_Tool::Degenerated(edge))
      continue;
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    const auto addArc = [&](const gp_Ax2& place, double x, double y) {
      m_arcs.push_back(
        {place.Location().XYZ(), place.XDirection().XYZ() * x, place.YDirection().XYZ() * y, first, last});
    };
    switch (curve.GetType())
    {
    case GeomAbs_Line: break;
    case GeomAbs_Circle: addArc(curve.Circle().Position(), curve.Circle().Radius(), curve.Circle().Radius()); break;
    case GeomAbs_Ellipse:
      addArc(curve.Ellipse().Position(), curve.Ellipse().MajorRadius(), curve.Ellipse().MinorRadius());
      break;
    default: return false;
    }
    // Edges of a body that was enlarged may have a large tolerance, although they are exact.
    if (BRep_Tool::Tolerance(edge) > kFacesTouch && !liesOn(m_surface, curve))
      return false;
    m_points.push_back(curve.Value(first).XYZ());
    m_points.push_back(curve.Value(last).XYZ());
  }
  return !m_points.empty();
}

FaceReach::Range FaceReach::extentAlong(const gp_Dir& direction) const
{
  const gp_XYZ& along = direction.XYZ();
  Range range{along.Dot(m_points.front()), along.Dot(m_points.front())};
  for (const gp_XYZ& point : m_points)
    add(along.Dot(point), range);
  for (const Arc& arc : m_arcs)
  {
    const double x = along.Dot(arc.x), y = along.Dot(arc.y), top = std::atan2(y, x);
    for (const double at : {top, top + M_PI})
      if (isWithin(at, arc.first, arc.last))
        add(along.Dot(arc.middle) + x * std::cos(at) + y * std::sin(at), range);
  }
  if (m_hasFormula)
    addExtremes(direction, range);
  return range;
}

// Extends the range of a sphere or torus by the points where its normal is parallel to the direction: there it may
// reach farther than its borders.
void FaceReach::addExtremes(const gp_Dir& direction, Range& range) const
{
  const auto isInside = [&](double u, double v) {
    return isWithin(u, m_surface.FirstUParameter(), m_surface.LastUParameter()) &&
           isWithin(v, m_surface.FirstVParameter(), m_surface.LastVParameter());
  };
  if (m_surface.GetType() == GeomAbs_Sphere)
  {
    const gp_Sphere sphere = m_surface.Sphere();
    for (const double side : {-sphere.Radius(), sphere.Radius()})
    {
      const gp_Pnt point = sphere.Location().Translated(gp_Vec(direction) * side);
      double u, v;
      ElSLib::Parameters(sphere, point, u, v);
      if (isInside(u, v))
        add(direction.XYZ().Dot(point.XYZ()), range);
    }
  }
  if (m_surface.GetType() == GeomAbs_Torus)
  {
    const gp_Torus torus = m_surface.Torus();
    const gp_Ax3& place = torus.Position();
    const double x = direction.Dot(place.XDirection()), y = direction.Dot(place.YDirection()),
                 z = direction.Dot(place.Direction()), aside = std::hypot(x, y);
    // If the direction is the axis, these points lie on whole circles, so any u will do.
    const double u = aside > Precision::Angular() ? std::atan2(y, x) : m_surface.FirstUParameter();
    const double v = std::atan2(z, aside);
    for (const gp_Pnt2d& at :
         {gp_Pnt2d(u, v), gp_Pnt2d(u, v + M_PI), gp_Pnt2d(u + M_PI, M_PI - v), gp_Pnt2d(u + M_PI, 2 * M_PI - v)})
      if (isInside(at.X(), at.Y()))
        add(direction.XYZ().Dot(m_surface.Value(at.X(), at.Y()).XYZ()), range);
  }
}

bool FaceReach::mayCross(const FaceReach& other) const
{
  // Two faces on different sides of a plane that both touch have an area in common only if both lie in that plane.
  const bool mayTouch = m_hasFormula && other.m_hasFormula;
  const auto areApart = [=](const Range& a, const Range& b) {
    const double overlap = std::min(a.high - b.low, b.high - a.low);
    return overlap < -kFacesTouch ||
           (mayTouch && overlap <= kFacesTouch && std::max(a.width(), b.width()) > kFacesTouch);
  };
  for (size_t i = 0; i < 3; ++i)
    if (areApart(m_box[i], other.m_box[i]))
      return false;
  // It takes long to compute the extent of a face with many holes in a new direction, so do that last.
  const bool isLarger = m_points.size() > other.m_points.size();
  const FaceReach &large = isLarger ? *this : other, &small = isLarger ? other : *this;
  return !(large.m_ownDirection && areApart(large.m_ownRange, small.extentAlong(*large.m_ownDirection))) &&
         !(small.m_ownDirection && areApart(small.m_ownRange, large.extentAlong(*small.m_ownDirection)));
}

}   // namespace kel
