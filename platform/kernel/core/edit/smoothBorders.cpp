/*
 * Copies a body with its smooth borders shifted by kAside in the parameters of their faces, while
 * their curves in space stay. movedPlace turns the shift into a new line on one face, movedAside
 * puts such lines on a copy of the edge, and withSmoothBordersAside exchanges the edges. The faces
 * beside them are rebuilt in a second pass, so each finds all its borders exchanged already.
 */
#include "smoothBorders.h"

#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "rebuild.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <optional>

namespace kel {

namespace {

constexpr double kAside = 1e-8;   // a tenth of what the engine takes for one point

// The place of a border on a face, where it runs straight on a round or flat one; null for others.
Handle(Geom2d_Curve) movedPlace(const TopoDS_Edge& edge, const TopoDS_Face& face, const gp_Vec& way)
{
  const BRepAdaptor_Surface surface(face, false);
  double first = 0, last = 0;
  const auto line = Handle(Geom2d_Line)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last));
  if (line.IsNull() || (surface.GetType() > GeomAbs_Torus && surface.GetType() != GeomAbs_SurfaceOfRevolution))
    return {};
  const gp_Pnt2d middle = line->Value((first + last) / 2);
  gp_Pnt point;
  gp_Vec u, v;   // at right angles on such surfaces
  surface.D1(middle.X(), middle.Y(), point, u, v);
  if (u.SquareMagnitude() < gp::Resolution() || v.SquareMagnitude() < gp::Resolution())
    return {};
  // Dividing by the squared length turns a way in space into parameters: on a cylinder of radius
  // 5, 1e-8 along u becomes 1e-8 * 5 / 25 = 2e-9 radians. Each direction can be taken alone only
  // because u and v are at right angles.
  return Handle(Geom2d_Curve)::DownCast(
    line->Translated(gp_Vec2d(way.Dot(u) / u.SquareMagnitude(), way.Dot(v) / v.SquareMagnitude())));
}

// The edge with new places on its faces; null when none can be moved.
TopoDS_Edge movedAside(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces, const gp_Vec& way)
{
  const BRep_Builder builder;
  // The copy has data of its own, so the old body keeps its places. It comes without vertices,
  // which are added back.
  TopoDS_Edge moved = TopoDS::Edge(edge.EmptyCopied());
  for (TopoDS_Iterator end(edge); end.More(); end.Next())
    builder.Add(moved, end.Value());
  bool isMoved = false;
  for (const TopoDS_Shape& face : faces)
    if (const Handle(Geom2d_Curve) place = movedPlace(edge, TopoDS::Face(face), way); !place.IsNull())
    {
      builder.UpdateEdge(moved, place, TopoDS::Face(face), BRep_Tool::Tolerance(edge));
      isMoved = true;
    }
  return isMoved ? moved : TopoDS_Edge();
}

}   // namespace

Outcome withSmoothBordersAside(const TopoDS_Shape& body, bool toOther)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  Rebuild rebuild(body);
  TopTools_MapOfShape faces;
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    // Forward, so that the vertices read from the edge keep their own orientation in the copy.
    const TopoDS_Edge edge = TopoDS::Edge(facesAt.FindKey(i).Oriented(TopAbs_FORWARD));
    if (facesAt(i).Extent() != 2 || BRep_Tool::Degenerated(edge))
      continue;
    const TopoDS_Face &one = TopoDS::Face(facesAt(i).First()), &other = TopoDS::Face(facesAt(i).Last());
    const std::optional<EdgeSide> side = sideAt(toOther ? other : one, edge);
    if (!side || !meetSmoothly(one, other, edge))
      continue;
    const TopoDS_Edge moved = movedAside(edge, facesAt(i), gp_Vec(side->into) * kAside);
    if (moved.IsNull())
      continue;
    rebuild.exchangeEdge(edge, moved);
    faces.Add(one);
    faces.Add(other);
  }
  if (faces.IsEmpty())
    return noWay("no face goes on smoothly");
  // The map ignores orientation, so a face is found in it whichever way it is turned in the body.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (faces.Contains(face))
      rebuild.exchangeFace(
        face, {rebuild.bounded(TopoDS::Face(face), TopoDS::Face(face.Oriented(TopAbs_FORWARD).EmptyCopied()))});
  return rebuild.build();
}

}   // namespace kel
