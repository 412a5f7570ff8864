/*
 * Removes curves in the plane of a face that do not fit their edge in space. It looks only at flat
 * faces, where the engine can work out such a curve from the edge itself, and only at edges that
 * the earlier shape did not have. The edges are changed in place, so everything that shares them
 * sees it.
 */
#include "strayCurves.h"

#include "shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>

namespace kel {
namespace {

bool isStray(const TopoDS_Edge& edge, const TopoDS_Face& face, const gp_Pln& plane)
{
  double first = 0, last = 0, from = 0, to = 0;
  bool isKept = false;
  const Handle(Geom2d_Curve) there = BRep_Tool::CurveOnSurface(edge, face, first, last, &isKept);
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, from, to);
  // For a plane the engine also returns a curve it has just computed; only a stored one can be
  // removed.
  if (!isKept || there.IsNull() || curve.IsNull())
    return false;
  constexpr double kFar = 100;   // times the edge's tolerance
  const auto isOff = [&](double onPlane, double own) {
    const gp_Pnt2d place = there->Value(onPlane);
    return ElSLib::Value(place.X(), place.Y(), plane).Distance(curve->Value(own)) > kFar * BRep_Tool::Tolerance(edge);
  };
  // Only the ends are compared: with a tolerance of 1e-7 either may be off by 1e-5.
  return isOff(first, from) || isOff(last, to);
}

}   // namespace

void dropStrayCurves(const TopoDS_Shape& made, const TopoDS_Shape& before)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_EDGE));
  for (const TopoDS_Shape& shape : entitiesOf(made, TopAbs_FACE))
  {
    const TopoDS_Face face = TopoDS::Face(shape);
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() != GeomAbs_Plane)
      continue;
    for (TopExp_Explorer item(face, TopAbs_EDGE); item.More(); item.Next())
      if (const TopoDS_Edge edge = TopoDS::Edge(item.Current());
          !old.Contains(edge) && isStray(edge, face, surface.Plane()))
        BRep_Builder().UpdateEdge(edge, Handle(Geom2d_Curve)(), face, BRep_Tool::Tolerance(edge));
  }
}

}   // namespace kel
