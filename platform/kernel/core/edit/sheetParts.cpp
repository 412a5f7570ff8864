/*
 * Cuts a moved sheet down to the range of parameters that its faces may need. MovedBorders
 * estimates how far a face may grow past its borders when it and its neighbours move. partOver
 * projects samples of the faces and these reaches onto the sheet, gathers them in one Stretch for
 * u and one for v, and makes a face over the result. Where such a range would be doubtful it keeps
 * the full turn or the whole sheet.
 */
#include "sheetParts.h"

#include "../measure/facePatch.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

MovedBorders::MovedBorders(const TopoDS_Shape& body, double distance, const Shapes& still)
  : m_facesAt(facesAtEdges(body)), m_still(still), m_distance(distance)
{}

std::vector<std::pair<gp_Pnt, gp_Pnt>> MovedBorders::of(const TopoDS_Face& face) const
{
  constexpr double kCorners = 2.3, kMargin = 0.37;   // corners come farther than edges; odd, not to end on other faces
  std::vector<std::pair<gp_Pnt, gp_Pnt>> ways;
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const TopoDS_Face other = faceAcross(m_facesAt, edge, face);
    if (other.IsNull() || meetSmoothly(face, other, edge))
      continue;
    for (const double share : {0.01, 0.25, 0.5, 0.75, 0.99})
    {
      const auto here = sideAt(face, edge, share), there = sideAt(other, edge, share);
      // How fast the face, going on past its border, climbs along the other's normal. It is zero
      // where a side is missing, so the check after it also keeps empty sides from being read. At
      // a right angle with across 1 and both faces moving by 2, the way is (2 - 2 * 0) / 1 = 2 and
      // the reach 2.3 * 2 + 0.37 * 2 = 5.34.
      const double across = here && there ? -here->into.Dot(there->normal) : 0;
      if (std::abs(across) < kSmoothAngle)
        continue;
      // Where the tangent planes cross when both have moved.
      const double way = (wayOf(other) - wayOf(face) * here->normal.Dot(there->normal)) / across,
                   reach = kCorners * std::max(way, 0.0) + kMargin * std::abs(m_distance);
      ways.emplace_back(here->point, here->point.Translated(gp_Vec(here->into) * -reach));
    }
  }
  return ways;
}

namespace {

// A range of parameters that grows by places beside each other, also over the end of a period.
class Stretch
{
public:
  explicit Stretch(double period) : m_period(period) {}

  double add(double value, double beside)
  {
    // Takes the turn nearest to beside: with period 6.283, 0.1 beside 6.2 becomes 6.383, so the
    // range grows a little instead of spanning back over the circle.
    if (m_period != 0)
      value -= m_period * std::round((value - beside) / m_period);
    m_first = std::min(m_first, value);
    m_last = std::max(m_last, value);
    return value;
  }
  // Without the check an empty range would add infinity to minus infinity, which is no number.
  double middle() const { return m_first > m_last ? 0 : (m_first + m_last) / 2; }

  // The part of a whole range that it covers.
  std::pair<double, double> within(double first, double last) const
  {
    constexpr double kGap = 1;   // a narrower one is not worth it
    if (m_period == 0)
      return {std::max(first, m_first), std::min(last, m_last)};
    // Once less than 1 of the period stays open, the whole range is taken: 5.5 of 6.283 is enough.
    // A narrower range is not clipped and may run past last, as the surface repeats itself there.
    return m_last - m_first > m_period - kGap ? std::pair(first, last) : std::pair(m_first, m_last);
  }

private:
  double m_period, m_first = INFINITY, m_last = -INFINITY;
};

gp_XY placeOn(const BRepAdaptor_Surface& surface, const gp_Pnt& point)
{
  double u = 0, v = 0;
  switch (surface.GetType())
  {
  case GeomAbs_Plane: ElSLib::Parameters(surface.Plane(), point, u, v); break;
  case GeomAbs_Cylinder: ElSLib::Parameters(surface.Cylinder(), point, u, v); break;
  case GeomAbs_Cone: ElSLib::Parameters(surface.Cone(), point, u, v); break;
  case GeomAbs_Sphere: ElSLib::Parameters(surface.Sphere(), point, u, v); break;
  // partOver turns away types beyond the torus, so only that is left here.
  default: ElSLib::Parameters(surface.Torus(), point, u, v);
  }
  return {u, v};
}

}   // namespace

TopoDS_Face partOver(const Shapes& faces, const TopoDS_Face& sheet, const MovedBorders& borders)
{
  const BRepAdaptor_Surface surface(sheet);
  const GeomAbs_SurfaceType type = surface.GetType();
  if (type > GeomAbs_Torus)
    return sheet;
  const bool isFlat = type == GeomAbs_Plane;
  bool goesAround = false;
  Stretch us(isFlat ? 0 : 2 * M_PI), vs(type == GeomAbs_Torus ? 2 * M_PI : 0);
  for (const TopoDS_Shape& shape : faces)
  {
    const FacePatch patch(TopoDS::Face(shape));
    const auto at = [&](double uShare, double vShare) {
      return placeOn(surface, patch.surface().Value(patch.uFirst() * (1 - uShare) + patch.uLast() * uShare,
                                                    patch.vFirst() * (1 - vShare) + patch.vLast() * vShare));
    };
    constexpr int kSteps = 8;
    // Each value goes in beside the one before, and the first beside the middle of what earlier
    // faces covered, so that samples stay on one turn.
    double u = us.middle(), v = vs.middle();
    for (int i = 0; i <= kSteps; i++)
    {
      u = us.add(at(double(i) / kSteps, 0.5).X(), u);
      v = vs.add(at(0.5, double(i) / kSteps).Y(), v);
    }
    if (isFlat)   // its axes may lie otherwise
      for (const gp_XY& corner : {at(0, 0), at(0, 1), at(1, 0), at(1, 1)})
      {
        us.add(corner.X(), 0);
        vs.add(corner.Y(), 0);
      }
    for (const auto& [border, end] : borders.of(patch.face()))
    {
      if (type > GeomAbs_Cone)
        return sheet;   // it may grow over a pole, or over its hole
      // Straight along a cylinder or cone the angle stays, and the sine of its change is zero,
      // also over the end of the period. Otherwise the border may swing around, and the full turn
      // is kept.
      const gp_XY from = placeOn(surface, border), to = placeOn(surface, end);
      vs.add(to.Y(), 0);
      if (isFlat)
        us.add(to.X(), 0);
      else
        goesAround |= std::abs(std::sin(to.X() - from.X())) > kSmoothAngle;
    }
  }
  const auto [uFirst, uLast] = goesAround ? std::pair(surface.FirstUParameter(), surface.LastUParameter())
                                          : us.within(surface.FirstUParameter(), surface.LastUParameter());
  const auto [vFirst, vLast] = vs.within(surface.FirstVParameter(), surface.LastVParameter());
  return BRepBuilderAPI_MakeFace(BRep_Tool::Surface(sheet), uFirst, uLast, vFirst, vLast, Precision::Confusion());
}

}   // namespace kel
