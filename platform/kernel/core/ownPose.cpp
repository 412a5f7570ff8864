#include "ownPose.h"

#include "nearOrigin.h"
#include "planar.h"
#include "shape/shapes.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// Of any surface: those of simple kinds have axes, others lie as their middle does.
gp_Ax3 axesOf(const BRepAdaptor_Surface& surface)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return surface.Plane().Position();
  case GeomAbs_Cylinder: return surface.Cylinder().Position();
  case GeomAbs_Cone: return surface.Cone().Position();
  case GeomAbs_Sphere: return surface.Sphere().Position();
  case GeomAbs_Torus: return surface.Torus().Position();
  default: break;
  }
  const auto [point, du, dv] = tangentPlaneAt(surface, (surface.FirstUParameter() + surface.LastUParameter()) / 2,
                                              (surface.FirstVParameter() + surface.LastVParameter()) / 2);
  const gp_Vec normal = du.Crossed(dv);
  if (normal.Magnitude() < gp::Resolution())
    return {};
  if (surface.GetType() == GeomAbs_SurfaceOfRevolution)
    return gp_Ax3(point, surface.AxeOfRevolution().Direction(), du);
  return gp_Ax3(point, normal, du);
}

// The middle of its corners tells one end of a body from the other.
gp_Pnt middleOf(const std::vector<TopoDS_Shape>& corners)
{
  gp_XYZ sum;
  for (const TopoDS_Shape& corner : corners)
    sum += BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ();
  return corners.empty() ? gp_Pnt() : gp_Pnt(sum / double(corners.size()));
}

// Whether something comes before what was first so far: by the first measure in which they are not equal.
bool isBefore(const std::vector<double>& measures, const std::vector<double>& first, double size)
{
  for (std::size_t i = 0; i < first.size(); ++i)
    if (std::abs(measures[i] - first[i]) > kSameShare * size)
      return measures[i] > first[i];
  return first.empty();
}

// The largest flat face, or else the largest of all.
TopoDS_Face groundOf(const TopoDS_Shape& body, const gp_Pnt& middle, double size)
{
  std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  const auto isFlat = [](const TopoDS_Shape& face) { return planeOf(TopoDS::Face(face)).has_value(); };
  if (const auto bent = std::stable_partition(faces.begin(), faces.end(), isFlat); bent != faces.begin())
    faces.erase(bent, faces.end());
  TopoDS_Face ground;
  std::vector<double> first;
  for (const TopoDS_Shape& shape : faces)
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const std::optional<gp_Pln> plane = planeOf(face);
    const std::vector<double> measures = {std::sqrt(areaOf(face)), plane ? plane->Distance(middle) : 0};
    if (isBefore(measures, first, size))
    {
      ground = face;
      first = measures;
    }
  }
  return ground;
}

// Along the longest straight edge of a flat face, from its end: as the border goes around the face, not as the edge was
// drawn. Of equal ones the one that has more of the body before it and beside it.
std::optional<gp_Ax1> longestSide(const TopoDS_Face& ground, bool isMirrored, const gp_Pnt& middle, double size)
{
  std::optional<gp_Ax1> side;
  std::vector<double> first;
  for (TopExp_Explorer edge(ground, TopAbs_EDGE); edge.More(); edge.Next())
  {
    const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
    if (line.GetType() != GeomAbs_Line)
      continue;
    const bool isForward = (edge.Current().Orientation() == TopAbs_REVERSED) == isMirrored;
    const gp_Dir drawn = line.Line().Direction();
    const gp_Ax1 along(line.Value(isForward ? line.FirstParameter() : line.LastParameter()),
                       isForward ? drawn : drawn.Reversed());
    const std::vector<double> measures = {line.LastParameter() - line.FirstParameter(),
                                          gp_Vec(along.Location(), middle).Dot(along.Direction()),
                                          gp_Lin(along).Distance(middle)};
    if (isBefore(measures, first, size))
    {
      side = along;
      first = measures;
    }
  }
  return side;
}

}   // namespace

OwnPose ownPoseOf(const TopoDS_Shape& body)
{
  const gp_Pnt middle = middleOf(entitiesOf(body, TopAbs_VERTEX));
  const double size = sizeOf(body);
  const TopoDS_Face ground = groundOf(body, middle, size);
  OwnPose pose;
  if (ground.IsNull())
  {
    pose.way = wayToOrigin(middle);
    return pose;
  }

  const gp_Ax3 own = axesOf(BRepAdaptor_Surface(ground, false));
  pose.isMirrored = !own.Direct();
  const std::vector<TopoDS_Shape> corners = entitiesOf(ground, TopAbs_VERTEX);
  const gp_Pnt corner = corners.empty() ? own.Location() : BRep_Tool::Pnt(TopoDS::Vertex(corners[0]));
  const std::optional<gp_Pln> plane = planeOf(ground);
  const std::optional<gp_Ax1> side = plane ? longestSide(ground, pose.isMirrored, middle, size) : std::nullopt;
  pose.way.SetTransformation(gp_Ax3(side ? side->Location() : corner,
                                    plane ? plane->Axis().Direction() : own.Direction(),
                                    side ? side->Direction() : own.XDirection()));
  return pose;
}

}   // namespace kel
