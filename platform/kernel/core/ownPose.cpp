#include "ownPose.h"

#include "planar.h"
#include "shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

namespace kel {

namespace {

constexpr double kLarger = 1 + 1e-6;   // of equal ones the first, whatever was rounded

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
  gp_Pnt point;
  gp_Vec du, dv;
  surface.D1((surface.FirstUParameter() + surface.LastUParameter()) / 2,
             (surface.FirstVParameter() + surface.LastVParameter()) / 2, point, du, dv);
  const gp_Vec normal = du.Crossed(dv);
  if (normal.Magnitude() < gp::Resolution())
    return {};
  if (surface.GetType() == GeomAbs_SurfaceOfRevolution)
    return gp_Ax3(point, surface.AxeOfRevolution().Direction(), du);
  return gp_Ax3(point, normal, du);
}

}   // namespace

OwnPose ownPoseOf(const TopoDS_Shape& body)
{
  TopoDS_Face ground;
  bool isFlat = false;
  double largest = 0;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const bool isPlane = planeOf(face).has_value();
    if (isFlat && !isPlane)
      continue;
    if (const double area = areaOf(face); isFlat != isPlane || area > largest * kLarger)
    {
      ground = face;
      isFlat = isPlane;
      largest = area;
    }
  }
  OwnPose pose;
  if (ground.IsNull())
    return pose;

  const BRepAdaptor_Surface surface(ground, false);
  const gp_Ax3 own = axesOf(surface);
  gp_Dir along = own.XDirection();
  double longest = 0;
  for (const TopoDS_Shape& edge : isFlat ? entitiesOf(ground, TopAbs_EDGE) : std::vector<TopoDS_Shape>())
    if (const BRepAdaptor_Curve line(TopoDS::Edge(edge)); line.GetType() == GeomAbs_Line)
      if (const double length = line.LastParameter() - line.FirstParameter(); length > longest * kLarger)
      {
        longest = length;
        along = line.Line().Direction();
      }
  const std::vector<TopoDS_Shape> corners = entitiesOf(ground, TopAbs_VERTEX);
  pose.way.SetTransformation(gp_Ax3(corners.empty() ? own.Location() : BRep_Tool::Pnt(TopoDS::Vertex(corners[0])),
                                    isFlat ? planeOf(ground)->Axis().Direction() : own.Direction(), along));
  pose.isMirrored = !own.Direct();
  return pose;
}

}   // namespace kel
