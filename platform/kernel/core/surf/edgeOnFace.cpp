/*
 * Filters the given places, lays a curve through them in the parameters of the surface, and
 * derives the edge's curve in space from that.
 */
#include "edgeOnFace.h"

#include "tolerances.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>

#include <cmath>

namespace kel {
namespace {

Handle(Geom2d_Curve) curveThrough(const std::vector<gp_Pnt2d>& places)
{
  // The direction is made a unit vector, so the line runs by length: from (0, 0) to (3, 4) its
  // range is 0 to 5.
  if (places.size() == 2)
    return new Geom2d_TrimmedCurve(new Geom2d_Line(places[0], gp_Vec2d(places[0], places[1])), 0,
                                   places[0].Distance(places[1]));
  const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, int(places.size()));
  for (size_t i = 0; i < places.size(); i++)
    points->SetValue(int(i) + 1, places[i]);
  Geom2dAPI_Interpolate spline(points, false, Precision::PConfusion());
  spline.Perform();
  return Handle(Geom2d_Curve)(spline.Curve());
}

}   // namespace

TopoDS_Edge edgeOnFace(const TopoDS_Face& face, const std::vector<gp_Pnt2d>& given)
{
  std::vector<gp_Pnt2d> places;
  for (const gp_Pnt2d& place : given)
  {
    // The sum is not finite if either number is not, even for opposite infinities.
    if (!std::isfinite(place.X() + place.Y()))
      return {};
    // Compared with the last place kept, so many tiny steps still add up to a new one.
    if (places.empty() || place.Distance(places.back()) > Precision::PConfusion())
      places.push_back(place);
  }
  if (places.size() < 2)
    return {};
  const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(curveThrough(places), BRep_Tool::Surface(face));
  return BRepLib::BuildCurves3d(edge, kSamePlace) ? edge : TopoDS_Edge();
}

}   // namespace kel
