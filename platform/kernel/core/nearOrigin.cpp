#include "nearOrigin.h"

#include "shape/shapes.h"

#include <BRep_Builder.hxx>
#include <BRep_CurveOn2Surfaces.hxx>
#include <BRep_CurveOnClosedSurface.hxx>
#include <BRep_CurveOnSurface.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_TFace.hxx>
#include <BRep_TVertex.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopLoc_Datum3D.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <utility>

namespace kel {

namespace {

constexpr double kNear = 1000;

// Places shapes that an operation made near the origin where they belong. Placements only undo each other, so whatever the
// operation took over comes out as it went in; a placement that is left over goes into the geometry.
class WayBack
{
public:
  WayBack(const TopLoc_Location& there, const std::vector<TopoDS_Shape>& bodies) : m_back(there.Inverted())
  {
    for (const TopoDS_Shape& body : bodies)
      for (TopAbs_ShapeEnum kind : {TopAbs_SOLID, TopAbs_SHELL, TopAbs_FACE, TopAbs_WIRE, TopAbs_EDGE, TopAbs_VERTEX})
        TopExp::MapShapes(body, kind, m_given);
  }

  const TopTools_IndexedMapOfShape& given() const { return m_given; }

  TopoDS_Shape operator()(const TopoDS_Shape& made) { return made.IsNull() ? made : settled(made.Moved(m_back)); }

private:
  bool isMoved(TopLoc_Location place) const
  {
    for (; !place.IsIdentity(); place = place.NextLocation())
      if (place.FirstDatum() == m_back.FirstDatum())
        return true;
    return false;
  }

  // An edge that is where it belongs may run over a surface that the operation made near the origin.
  bool isMovedInside(const TopoDS_Shape& shape) const
  {
    if (const Handle(BRep_TFace) face = Handle(BRep_TFace)::DownCast(shape.TShape()); !face.IsNull())
      return isMoved(shape.Location() * face->Location());
    if (const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(shape.TShape()); !edge.IsNull())
      for (BRep_ListIteratorOfListOfCurveRepresentation item(edge->Curves()); item.More(); item.Next())
        if (isMoved(shape.Location() * item.Value()->Location()))
          return true;
    return false;
  }

  TopoDS_Shape settled(const TopoDS_Shape& shape)
  {
    if (m_given.Contains(shape))
      return shape;
    if (const TopoDS_Shape* known = m_settled.Seek(shape))
      return known->Oriented(shape.Orientation());

    bool changed = isMoved(shape.Location()) || isMovedInside(shape);
    std::vector<TopoDS_Shape> parts;
    for (TopoDS_Iterator part(shape.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
    {
      parts.push_back(settled(part.Value()));
      changed = changed || !parts.back().IsSame(part.Value());
    }
    TopoDS_Shape result = shape.Oriented(TopAbs_FORWARD);
    if (changed)
    {
      result.EmptyCopy();
      const TopLoc_Location place = result.Location();
      result.Location(TopLoc_Location());
      const BRep_Builder builder;
      for (const TopoDS_Shape& part : parts)
        builder.Add(result, part);
      moveGeometry(result, place);
      result.Closed(shape.Closed());
      result.Checked(shape.Checked());
    }
    m_settled.Bind(shape, result);
    return result.Oriented(shape.Orientation());
  }

  // The entity has lost the placement; its geometry takes it over.
  void moveGeometry(const TopoDS_Shape& entity, const TopLoc_Location& place)
  {
    // Far away points are rounded, and what just reached another must go on to.
    const double rounded =
      8 * std::numeric_limits<double>::epsilon() * m_back.Transformation().TranslationPart().Modulus();
    if (const Handle(BRep_TVertex) vertex = Handle(BRep_TVertex)::DownCast(entity.TShape()); !vertex.IsNull())
    {
      vertex->Pnt(vertex->Pnt().Transformed(place.Transformation()));
      vertex->Tolerance(vertex->Tolerance() + 2 * rounded);
    }
    if (const Handle(BRep_TFace) face = Handle(BRep_TFace)::DownCast(entity.TShape()); !face.IsNull())
    {
      TopLoc_Location at = place * face->Location();
      face->Surface(moved(face->Surface(), at));
      face->Location(at);
    }
    if (const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(entity.TShape()); !edge.IsNull())
    {
      edge->Tolerance(edge->Tolerance() + rounded);
      for (BRep_ListIteratorOfListOfCurveRepresentation item(edge->ChangeCurves()); item.More(); item.Next())
        item.ChangeValue() = moved(item.Value(), place);
    }
  }

  Handle(BRep_CurveRepresentation) moved(const Handle(BRep_CurveRepresentation) & curve, const TopLoc_Location& place)
  {
    TopLoc_Location at = place * curve->Location();
    if (curve->IsCurve3D())
    {
      if (isMoved(at) && !curve->Curve3D().IsNull())
        curve->Curve3D(Handle(Geom_Curve)::DownCast(curve->Curve3D()->Transformed(at.Transformation())));
      curve->Location(isMoved(at) ? TopLoc_Location() : at);
      return curve;
    }
    if (curve->IsRegularity() && !curve->IsCurveOnSurface())   // a seam is both
    {
      TopLoc_Location at2 = place * curve->Location2();
      const Handle(Geom_Surface) one = moved(curve->Surface(), at), other = moved(curve->Surface2(), at2);
      return new BRep_CurveOn2Surfaces(one, other, at, at2, curve->Continuity());
    }
    const Handle(BRep_CurveOnSurface) old = Handle(BRep_CurveOnSurface)::DownCast(curve);
    if (old.IsNull())
      throw Standard_Failure("an edge that cannot be moved");
    const Handle(Geom_Surface) surface = moved(old->Surface(), at);
    Handle(BRep_CurveOnSurface) result;
    if (old->IsCurveOnClosedSurface())
      result = new BRep_CurveOnClosedSurface(old->PCurve(), old->PCurve2(), surface, at, old->Continuity());
    else
      result = new BRep_CurveOnSurface(old->PCurve(), surface, at);
    result->SetRange(old->First(), old->Last());
    return result;
  }

  // The same handle for the same surface at the same place: edges know their faces by it. One surface may serve faces at
  // several places, such as bottom and top of what was extruded.
  Handle(Geom_Surface) moved(const Handle(Geom_Surface) & surface, TopLoc_Location& place)
  {
    if (!isMoved(place))
      return surface;
    const TopLoc_Location old = std::exchange(place, TopLoc_Location());
    std::vector<PlacedSurface>& known = m_surfaces[surface];
    const auto same = std::find_if(known.begin(), known.end(), [&](const auto& one) { return one.first == old; });
    if (same != known.end())
      return same->second;
    known.emplace_back(old, Handle(Geom_Surface)::DownCast(surface->Transformed(old.Transformation())));
    return known.back().second;
  }

  using PlacedSurface = std::pair<TopLoc_Location, Handle(Geom_Surface)>;   // where it was, and what it is there

  TopLoc_Location m_back;
  TopTools_IndexedMapOfShape m_given;
  TopTools_DataMapOfShapeShape m_settled;
  std::map<Handle(Geom_Surface), std::vector<PlacedSurface>> m_surfaces;
};

}   // namespace

Outcome nearOrigin(const std::vector<TopoDS_Shape>& bodies, const Operation& operation)
{
  gp_XYZ low(-1e100, -1e100, -1e100), high = low * -1;   // of what their boxes have in common
  for (const TopoDS_Shape& body : bodies)
  {
    const Bnd_Box box = boxOf(body);
    if (box.IsVoid() || box.IsOpen())
      return operation(bodies);
    for (int i = 1; i <= 3; i++)
    {
      low.SetCoord(i, std::max(low.Coord(i), box.CornerMin().Coord(i)));
      high.SetCoord(i, std::min(high.Coord(i), box.CornerMax().Coord(i)));
    }
  }
  const gp_XYZ middle = (low + high) / 2;
  if (middle.Modulus() < kNear)
    return operation(bodies);
  // In whole steps: what lies at round places stays there.
  gp_Trsf move;
  move.SetTranslation({-std::round(middle.X()), -std::round(middle.Y()), -std::round(middle.Z())});
  return elsewhere(bodies, move, operation);
}

Outcome elsewhere(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& move, const Operation& operation)
{
  const TopLoc_Location there(move);
  std::vector<TopoDS_Shape> placed;
  for (const TopoDS_Shape& body : bodies)
    placed.push_back(body.Moved(there));
  Outcome result = operation(placed);
  if (result.status != Velt::Ok)
    return result;

  WayBack back(there, bodies);
  result.shape = back(result.shape);
  for (Made& made : result.made)
  {
    made.what = back(made.what);
    for (TopoDS_Shape& source : made.sources)
      source = back(source);
  }
  if (result.history.IsNull())
    return result;
  const Handle(BRepTools_History) history = new BRepTools_History;
  for (int i = 1; i <= back.given().Extent(); i++)
  {
    const TopoDS_Shape& old = back.given()(i);
    if (!BRepTools_History::IsSupportedType(old))
      continue;
    const TopoDS_Shape near = old.Moved(there);
    if (result.history->IsRemoved(near))
      history->Remove(old);
    for (const TopoDS_Shape& heir : result.history->Modified(near))
      if (const TopoDS_Shape now = back(heir); !now.IsSame(old))
        history->AddModified(old, now);
    for (const TopoDS_Shape& child : result.history->Generated(near))
      history->AddGenerated(old, back(child));
  }
  result.history = history;
  return result;
}

}   // namespace kel
