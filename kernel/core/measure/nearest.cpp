#include "nearest.h"
#include "../tolerances.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "spans.h"
#include "splineFoot.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <Extrema_ExtPC.hxx>
#include <Extrema_ExtPS.hxx>
#include <Extrema_GenExtPS.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

CurvePlace nearestOn(const BRepAdaptor_Curve& curve, const gp_Pnt& point)
{
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  CurvePlace nearest{first, curve.Value(first), 0};
  nearest.distance = nearest.point.Distance(point);
  const auto consider = [&](double t, const gp_Pnt& place) {
    const double distance = place.Distance(point);
    const double gain = nearest.distance - distance;
    if (gain > kArrived || (gain > -kArrived && t < nearest.t))
      nearest = {t, place, distance};
  };
  consider(last, curve.Value(last));
  const Extrema_ExtPC feet(point, curve, first, last);
  if (feet.IsDone())
    for (int i = 1; i <= feet.NbExt(); ++i)
      consider(feet.Point(i).Parameter(), feet.Point(i).Value());
  return nearest;
}

namespace {

// Returns the nearest point of a face for which the engine's search is unsuitable. On a spline face with many spans in one direction,
// that samples the other direction just as densely, which takes a hundred times as long. On a torus whose tube begins in the last
// eighth of the period, it may only find the border, because its bounding box of the face is too small.
std::optional<ShapePlace> nearestOnSplineOrTorus(const TopoDS_Face& face, const gp_Pnt& point)
{
  std::optional<ShapePlace> nearest;
  const auto consider = [&](const gp_Pnt& place) {
    const double distance = place.Distance(point);
    if (!nearest || distance < nearest->distance - kArrived)
      nearest = {place, distance};
  };
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      consider(nearestOn(BRepAdaptor_Curve(TopoDS::Edge(edge)), point).point);

  const BRepAdaptor_Surface surface(face);
  const BRepTopAdaptor_FClass2d loops(face, Precision::PConfusion());
  const auto considerFeet = [&](const auto& feet) {
    for (int i = 1; feet.IsDone() && i <= feet.NbExt(); ++i)
    {
      double u, v;
      feet.Point(i).Parameter(u, v);
      if (loops.Perform({u, v}) != TopAbs_OUT)
        consider(feet.Point(i).Value());
    }
  };
  if (surface.GetType() == GeomAbs_Torus)
  {
    considerFeet(Extrema_ExtPS(point, surface, Precision::PConfusion(), Precision::PConfusion()));
    return nearest;
  }
  const auto placesFor = [&](bool isU) {
    constexpr int kLeast = 16, kMost = 300;
    return std::clamp(int(spansOf(surface, isU).size()) * (isU ? surface.UDegree() : surface.VDegree()), kLeast, kMost);
  };
  considerFeet(Extrema_GenExtPS(point, surface, placesFor(true), placesFor(false), Precision::PConfusion(),
                                Precision::PConfusion(), Extrema_ExtFlag_MIN));
  return nearest;
}

}   // namespace

std::optional<ShapePlace> nearestOn(const TopoDS_Shape& shape, const gp_Pnt& point)
{
  if (shape.IsNull())
    return {};
  // The engine may miss the nearest point of small curves, so small shapes are enlarged.
  constexpr double kSmall = 1, kGrowth = 1024;
  gp_Trsf growth;
  if (sizeOf(shape) < kSmall)
    growth.SetScaleFactor(kGrowth);
  const TopoDS_Shape grown = growth.Form() == gp_Identity ? shape : Relocation(growth)(shape);
  std::optional<ShapePlace> place;
  const GeomAbs_SurfaceType type =
    grown.ShapeType() == TopAbs_FACE ? BRepAdaptor_Surface(TopoDS::Face(grown), false).GetType() : GeomAbs_OtherSurface;
  if (type == GeomAbs_BSplineSurface || type == GeomAbs_Torus)
    place = nearestOnSplineOrTorus(TopoDS::Face(grown), point.Transformed(growth));
  else if (BRepExtrema_DistShapeShape search(BRepBuilderAPI_MakeVertex(point.Transformed(growth)).Vertex(), grown);
           search.IsDone() && search.NbSolution() > 0)
    place = {search.PointOnShape2(1), search.Value()};
  if (place)
    place = {place->point.Transformed(growth.Inverted()), place->distance / growth.ScaleFactor()};
  return place;
}

std::optional<ShapePlace> nearestOnFace(const FacePatch& patch, const gp_Pnt& point)
{
  // If the foot on the whole surface lies outside the loops, the nearest place may be anywhere within them.
  const std::optional<SplineSearch::Foot> foot = splineFootOf(patch.face(), point);
  return foot && patch.contains(foot->place) ? ShapePlace{foot->point, foot->distance} : nearestOn(patch.face(), point);
}

}   // namespace kel
