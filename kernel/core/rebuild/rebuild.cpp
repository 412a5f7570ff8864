/*
 * Collects replacements for old vertices, edges and faces in three maps, then assembles the new
 * body by walking through the old one. New edges take their ends from the vertex map and new loops
 * take their edges from the edge map, as these stand at that moment, so a replacement recorded
 * later does not reach shapes made before. While it assembles the body, `build` looks up faces
 * alone: a face beside an exchanged edge must be exchanged too, or it keeps the old edge.
 */
#include "rebuild.h"

#include "../shape/pcurves.h"
#include "../shape/shapes.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopAbs.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

namespace kel {

void Rebuild::moveVertex(const TopoDS_Shape& old, const gp_Pnt& point)
{
  TopoDS_Vertex fresh;
  BRep_Builder().MakeVertex(fresh, point, BRep_Tool::Tolerance(TopoDS::Vertex(old)));
  m_vertices.Bind(old, fresh);
}

void Rebuild::joinVertices(const std::vector<TopoDS_Shape>& old, const gp_Pnt& point)
{
  moveVertex(old[0], point);
  const TopoDS_Shape fresh = m_vertices.Find(old[0]);
  for (const TopoDS_Shape& vertex : old)
    m_vertices.Bind(vertex, fresh);
}

void Rebuild::exchangeFace(const TopoDS_Shape& old, const std::vector<TopoDS_Shape>& fresh)
{
  // An empty list removes the face, whereas a face without an entry stays as it is.
  m_faces.Bind(old, listOf(fresh));
}

void Rebuild::exchangeSurface(const TopoDS_Face& old, const Handle(Geom_Surface) & surface)
{
  TopoDS_Face fresh;
  BRep_Builder().MakeFace(fresh, surface, BRep_Tool::Tolerance(old));
  for (const TopoDS_Shape& edge : entitiesOf(old, TopAbs_EDGE))
    copyPcurves(TopoDS::Edge(edge), old, fresh);
  exchangeFace(old, {withLoopsOf(old, fresh)});
}

TopoDS_Vertex Rebuild::vertexNow(const TopoDS_Shape& old) const
{
  // The map ignores orientation, so either use of a vertex finds the same entry.
  const TopoDS_Shape* fresh = m_vertices.Seek(old);
  return TopoDS::Vertex((fresh ? *fresh : old).Oriented(TopAbs_FORWARD));
}

TopoDS_Edge Rebuild::edgeNow(const TopoDS_Shape& old) const
{
  // No entry means that the edge stays, a null entry that it was removed. The orientation stored
  // with a replacement is lost here, so `withLoopsOf` reads the map itself.
  const TopoDS_Shape* fresh = m_edges.Seek(old);
  const TopoDS_Shape& now = fresh ? *fresh : old;
  return now.IsNull() ? TopoDS_Edge() : TopoDS::Edge(now.Oriented(TopAbs_FORWARD));
}

TopoDS_Edge Rebuild::edgeBetweenEnds(const TopoDS_Edge& old, const Handle(Geom_Curve) & curve, double first,
                                     double last) const
{
  BRep_Builder builder;
  TopoDS_Edge fresh;
  if (curve.IsNull())
  {
    builder.MakeEdge(fresh);
    builder.Degenerated(fresh, true);
  }
  else
    builder.MakeEdge(fresh, curve, BRep_Tool::Tolerance(old));
  TopoDS_Vertex start, end;
  TopExp::Vertices(TopoDS::Edge(old.Oriented(TopAbs_FORWARD)), start, end);
  if (!start.IsNull())
    builder.Add(fresh, vertexNow(start).Oriented(TopAbs_FORWARD));
  if (!end.IsNull())
    builder.Add(fresh, vertexNow(end).Oriented(TopAbs_REVERSED));
  builder.Range(fresh, first, last);
  return fresh;
}

void Rebuild::copyPcurves(const TopoDS_Edge& old, const TopoDS_Face& oldFace, const TopoDS_Face& fresh,
                          const gp_Vec2d& shift) const
{
  const auto path = [&](TopAbs_Orientation side) {
    const Handle(Geom2d_Curve) before = pcurveOf(old.Oriented(side), oldFace);
    // `Translated` makes a copy, so the pcurve of the old face stays where it is.
    return before.IsNull() ? before : Handle(Geom2d_Curve)::DownCast(before->Translated(shift));
  };
  const BRep_Builder builder;
  // Both pcurves of a seam must go in with one call, because a second call for the same face would
  // replace the first pcurve.
  if (BRep_Tool::IsClosed(old, oldFace))
    builder.UpdateEdge(edgeNow(old), path(TopAbs_FORWARD), path(TopAbs_REVERSED), fresh, BRep_Tool::Tolerance(old));
  else
    builder.UpdateEdge(edgeNow(old), path(TopAbs_FORWARD), fresh, BRep_Tool::Tolerance(old));
}

TopoDS_Face Rebuild::withLoopsOf(const TopoDS_Face& old, TopoDS_Face fresh) const
{
  BRep_Builder builder;
  // Taken forward, the face yields its wires as they are stored. Otherwise the wires of a reversed
  // face would be turned here and once more by the orientation set at the end.
  for (TopoDS_Iterator wire(old.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
  {
    TopoDS_Shape border = wire.Value().EmptyCopied();
    border.Orientation(TopAbs_FORWARD);
    for (TopoDS_Iterator edge(wire.Value().Oriented(TopAbs_FORWARD)); edge.More(); edge.Next())
    {
      // A replacement stored reversed runs against the old edge. If the loop also uses the old
      // edge reversed, both cancel out and the new one is added forward. Removed edges are
      // skipped.
      const TopoDS_Shape* now = m_edges.Seek(edge.Value());
      if (!now)
        builder.Add(border, edge.Value());
      else if (!now->IsNull())
        builder.Add(border, now->Oriented(TopAbs::Compose(now->Orientation(), edge.Value().Orientation())));
    }
    // Adding edges does not set this flag, so it is taken over from the old loop.
    border.Closed(wire.Value().Closed());
    builder.Add(fresh, border.Oriented(wire.Value().Orientation()));
  }
  fresh.Orientation(old.Orientation());
  return fresh;
}

Outcome Rebuild::build() const
{
  BRep_Builder builder;
  const auto facesNow = [&](const TopoDS_Shape& old) {
    const TopTools_ListOfShape* fresh = m_faces.Seek(old);
    return fresh ? *fresh : listOf({old});
  };
  const auto shellNow = [&](const TopoDS_Shape& shell) {
    TopoDS_Shape fresh = shell.EmptyCopied();
    fresh.Orientation(TopAbs_FORWARD);
    // Each part gets the orientation that the old face had in the shell, whatever its own was.
    for (TopoDS_Iterator face(shell.Oriented(TopAbs_FORWARD)); face.More(); face.Next())
      for (const TopoDS_Shape& part : facesNow(face.Value()))
        builder.Add(fresh, part.Oriented(face.Value().Orientation()));
    fresh.Closed(shell.Closed());
    return fresh.Oriented(shell.Orientation());
  };
  std::vector<TopoDS_Shape> lumps;
  for (const TopoDS_Shape& solid : entitiesOf(m_body, TopAbs_SOLID))
  {
    TopoDS_Shape fresh = solid.EmptyCopied();
    // A shell that has lost all its faces, such as the wall of a filled cavity, is dropped, and so
    // is a solid without any faces left.
    for (TopoDS_Iterator shell(solid, false); shell.More(); shell.Next())
      if (const TopoDS_Shape now = shellNow(shell.Value()); hasEntities(now, TopAbs_FACE))
        builder.Add(fresh, now);
    if (hasEntities(fresh, TopAbs_FACE))
      lumps.push_back(fresh);
  }
  // Here the parts keep the orientation with which they were passed to `exchangeFace`.
  for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE, TopAbs_SOLID))
    for (const TopoDS_Shape& part : facesNow(face))
      lumps.push_back(part);

  Outcome result;
  result.shape = bodyForm(compoundOf(lumps));
  result.history = new BRepTools_History;
  for (TopTools_DataMapOfShapeListOfShape::Iterator face(m_faces); face.More(); face.Next())
  {
    if (face.Value().IsEmpty())
      result.history->Remove(face.Key());
    for (const TopoDS_Shape& part : face.Value())
      result.history->AddModified(face.Key(), part);
  }
  // Joined vertices each get an entry that leads to the same new vertex.
  for (const TopTools_DataMapOfShapeShape* parts : {&m_edges, &m_vertices})
    for (TopTools_DataMapOfShapeShape::Iterator part(*parts); part.More(); part.Next())
      if (part.Value().IsNull())
        result.history->Remove(part.Key());
      else
        result.history->AddModified(part.Key(), part.Value());
  return result;
}

}   // namespace kel
