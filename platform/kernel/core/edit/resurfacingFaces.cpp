/*
 * Gives a face its new surface, or new places on the old surface for edges that were exchanged,
 * and hands the result to the rebuild. makeFace picks the edges and makes a bare face,
 * putOnSurface writes curves in the surface's parameters onto the rebuilt edges, and only then is
 * the face bounded. Edges must therefore be exchanged in m_rebuild before the faces beside them
 * are made.
 */
#include "resurfacing.h"

#include "../shape/edgeOnSurface.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

void Resurfacing::makeFace(const TopoDS_Face& old)
{
  const Handle(Geom_Surface)* own = m_surfaces.Seek(old);
  std::vector<TopoDS_Edge> changed;
  for (const TopoDS_Shape& edge : entitiesOf(old, TopAbs_EDGE))
    if (m_rebuild.isExchanged(edge))
      changed.push_back(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)));
  // Tested before edges without a successor are dropped: a face that only lost edges has changed
  // too and still needs new bounds.
  if (!own && changed.empty())
    return;
  changed.erase(std::remove_if(changed.begin(), changed.end(),
                               [&](const TopoDS_Edge& edge) { return m_rebuild.edgeNow(edge).IsNull(); }),
                changed.end());

  // A surface from m_surfaces goes with the identity location; only the old surface brings its own
  // along.
  TopLoc_Location location;
  const Handle(Geom_Surface) surface = own ? *own : BRep_Tool::Surface(old, location);
  BRep_Builder builder;
  TopoDS_Face fresh;
  builder.MakeFace(fresh, surface, location, Precision::Confusion());
  // On a plane the engine derives an edge's place from its curve in space, so only other surfaces
  // need one stored.
  if (GeomAdaptor_Surface(surface).GetType() != GeomAbs_Plane)
    for (const TopoDS_Edge& edge : changed)
      putOnSurface(edge, old, fresh);
  m_rebuild.exchangeFace(old, {m_rebuild.bounded(old, fresh)});
}

void Resurfacing::putOnSurface(const TopoDS_Edge& old, const TopoDS_Face& face, const TopoDS_Face& fresh) const
{
  // On a reversed face the engine swaps the two sides of a seam. Turned forward, FORWARD and
  // REVERSED below name the sides as stored.
  const TopoDS_Face plain = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  const TopoDS_Edge edge = m_rebuild.edgeNow(old);
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(fresh);
  double first = 0, last = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  const auto placeOn = [&](TopAbs_Orientation side) -> Handle(Geom2d_Curve) {
    double low = 0, high = 0;
    const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(TopoDS::Edge(old.Oriented(side)), plain, low, high);
    if (curve.IsNull())
    {
      // An edge without length runs across the parameters at a tip or pole. Of cones and turned curves it has moved there.
      const GeomAdaptor_Surface turned(surface);
      const bool isCone = turned.GetType() == GeomAbs_Cone;
      if (!isCone && turned.GetType() != GeomAbs_SurfaceOfRevolution)
        return before;
      gp_Pnt2d start;
      gp_Vec2d way;
      before->D1(low, start, way);
      // A cone's radius is RefRadius + v * sin(SemiAngle), which is zero here: with radius 5 and
      // 30 degrees, v = -10.
      if (isCone)
        start.SetY(-turned.Cone().RefRadius() / std::sin(turned.Cone().SemiAngle()));
      else
      {
        const gp_Pnt pole = BRep_Tool::Pnt(TopExp::FirstVertex(edge));
        const auto away = [&](double v) { return turned.Value(start.X(), v).Distance(pole); };
        const double ends[] = {turned.FirstVParameter(), turned.LastVParameter()};
        start.SetY(ends[away(ends[0]) > away(ends[1])]);
      }
      return new Geom2d_Line(start.Translated(way * -low), way);
    }
    Handle(Geom2d_Curve) now = curveOn(surface, curve, first, last);
    if (const auto part = Handle(Geom2d_TrimmedCurve)::DownCast(now); !part.IsNull())
      now = part->BasisCurve();
    if (now.IsNull())
      throw Standard_Failure("an edge has no place on its face");
    // Surfaces that close repeat themselves. The edge stays on the round, or on the end, where it was.
    const gp_Pnt2d was = before->Value((low + high) / 2), is = now->Value((first + last) / 2);
    // curveOn gets the same input for both sides of a seam. Only this shift, taken from the old
    // place of each side, sets them apart.
    return Handle(Geom2d_Curve)::DownCast(now->Translated(roundsBetween(surface, is, was)));
  };
  BRep_Builder builder;
  const double tolerance = BRep_Tool::Tolerance(edge);
  if (BRep_Tool::IsClosed(old, plain))
    builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), placeOn(TopAbs_REVERSED), fresh, tolerance);
  else
    builder.UpdateEdge(edge, placeOn(TopAbs_FORWARD), fresh, tolerance);
  if (m_loose.Contains(old))
  {
    // The engine skips edges already flagged as having matching parameters, so the flag is cleared
    // first.
    builder.SameParameter(edge, false);
    BRepLib::SameParameter(edge, kJoinGap);
  }
  if (!curve.IsNull())
    coverGap(edge, fresh);
}

}   // namespace kel
