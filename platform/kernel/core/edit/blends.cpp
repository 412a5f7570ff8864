/*
 * Rounds or bevels chosen edges of a body with the blend engines of OpenCASCADE. Both entry points
 * check their input against the map of faces at edges, add edge after edge to an engine, and hand
 * it to one shared routine. That routine builds the shape, records which edge or vertex each new
 * face came from, and turns down a result that runs into the rest of the body. Fillets then take
 * one more step for their setbacks, which chamfers do not have.
 */
#include "blends.h"

#include "collisions.h"
#include "edgeSides.h"
#include "lengths.h"
#include "setbacks.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A blend that other features cut into pieces is numbered along its edge.
std::vector<TopoDS_Shape> alongEdge(const TopTools_ListOfShape& faces, const TopoDS_Edge& edge)
{
  std::vector<std::pair<double, TopoDS_Shape>> places;
  for (const TopoDS_Shape& face : faces)
  {
    double place = 0;
    // A single face needs no order, so the costly measuring of its centre is left out.
    if (faces.Extent() > 1)
    {
      GProp_GProps properties;
      BRepGProp::SurfaceProperties(face, properties);
      double first = 0, last = 0;
      GeomAPI_ProjectPointOnCurve foot(properties.CentreOfMass(), BRep_Tool::Curve(edge, first, last), first, last);
      // A centre with no perpendicular foot within the edge's range is put at the end of the edge.
      place = foot.NbPoints() ? foot.LowerDistanceParameter() : last;
    }
    places.emplace_back(place, face);
  }
  // Stable, so that pieces with equal places keep the order in which the engine listed them.
  std::stable_sort(places.begin(), places.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<TopoDS_Shape> ordered;
  for (const auto& place : places)
    ordered.push_back(place.second);
  return ordered;
}

// Runs an engine that knows its edges, and tells what it made from what.
Outcome blended(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation& engine)
{
  engine.Build();
  if (!engine.IsDone())
    return failure("the blend does not fit: too large, or in the way of another one");

  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = historyOf({body}, engine);
  for (int contour = 1; contour <= engine.NbContours(); contour++)
    for (int i = 1; i <= engine.NbEdges(contour); i++)
    {
      const TopoDS_Edge& edge = engine.Edge(contour, i);
      // Counts from 0 anew for each edge: pieces whose centres fall at 7, 2 and 5 along it get the
      // parts 2, 0 and 1.
      uint32_t part = 0;
      for (const TopoDS_Shape& face : alongEdge(engine.Generated(edge), edge))
        if (face.ShapeType() == TopAbs_FACE)
          result.made.push_back({face, Role::blend, 0, part++, {edge}});
    }
  // Faces at corners come from a vertex and not from an edge, so the loop over contours does not
  // find them.
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
  {
    uint32_t part = 0;
    for (const TopoDS_Shape& face : engine.Generated(vertex))
      if (face.ShapeType() == TopAbs_FACE)
        result.made.push_back({face, Role::blend, 0, part++, {vertex}});
  }
  result = accept(std::move(result), {body});
  if (result.status == Velt::Ok && facesCollide(result.shape, body))
    return failure("the blend would run into another part of the body");
  return result;
}

}   // namespace

Outcome filletEdges(const TopoDS_Shape& body, const std::vector<Fillet>& fillets)
{
  if (fillets.empty())
    return failure("no edge to round", Velt::InvalidInput);
  const FacesAtEdges faces = facesAtEdges(body);
  BRepFilletAPI_MakeFillet engine(body);
  for (const Fillet& fillet : fillets)
  {
    if (!isLength(fillet.radius) || !faces.Contains(fillet.edge))
      return failure("a radius or an edge makes no sense", Velt::InvalidInput);
    // Adding an edge also takes in those that go on from it tangentially. One that is already in a
    // contour, or is listed twice, is passed over, and its own radius is not used.
    if (engine.Contour(fillet.edge) != 0)
      continue;
    engine.Add(fillet.radius, fillet.edge);
    // Add reports nothing itself; an edge that is still in no contour was refused.
    if (engine.Contour(fillet.edge) == 0)
      return failure("an edge does not lie between two faces that meet at an angle");
  }
  Outcome result = blended(body, engine);
  return result.status == Velt::Ok ? drawBack(body, fillets, std::move(result)) : result;
}

Outcome chamferEdges(const TopoDS_Shape& body, const std::vector<Chamfer>& chamfers)
{
  if (chamfers.empty())
    return failure("no edge to bevel", Velt::InvalidInput);
  const FacesAtEdges faces = facesAtEdges(body);
  BRepFilletAPI_MakeChamfer engine(body);
  for (const Chamfer& chamfer : chamfers)
  {
    const auto isBase = [&](const TopoDS_Shape& face) { return face.IsSame(chamfer.base); };
    if (!isLength(chamfer.onBase) || !isLength(chamfer.onOther) || !faces.Contains(chamfer.edge))
      return failure("a distance or an edge makes no sense", Velt::InvalidInput);
    const TopTools_ListOfShape& beside = faces.FindFromKey(chamfer.edge);
    // The two distances are told apart by the base face, so it has to be one of those beside the
    // edge.
    if (std::none_of(beside.begin(), beside.end(), isBase))
      return failure("an edge does not lie on its base face", Velt::InvalidInput);
    if (engine.Contour(chamfer.edge) != 0)
      continue;
    engine.Add(chamfer.onBase, chamfer.onOther, chamfer.edge, chamfer.base);
    if (engine.Contour(chamfer.edge) == 0)
      return failure("an edge does not lie between two faces that meet at an angle");
  }
  return blended(body, engine);
}

}   // namespace kel
