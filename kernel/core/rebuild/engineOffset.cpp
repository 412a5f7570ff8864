#include "engineOffset.h"

#include "lengths.h"
#include "offsetSurface.h"
#include "rebuild.h"
#include "tolerances.h"

#include "../alarm.h"
#include "../budget.h"
#include "../magnifier.h"
#include "../relocation.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/splineSurfaces.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepLProp_SLProps.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace kel {

namespace {

constexpr double kOffsetError = 1e-4;

// Copies a shell for the engine, which modifies the edges that it is given. In the copy, no loop is reversed as a whole but only
// edge by edge, because the engine fails otherwise.
Outcome copyForEngine(const TopoDS_Shape& shell)
{
  Outcome copy = copied(shell);
  BRep_Builder builder;
  for (const TopoDS_Shape& own : entitiesOf(copy.shape, TopAbs_FACE))
  {
    TopoDS_Shape face = own.Oriented(TopAbs_FORWARD);
    std::vector<TopoDS_Shape> borders;
    for (TopoDS_Iterator part(face); part.More(); part.Next())
      borders.push_back(part.Value());
    face.Free(true);
    for (const TopoDS_Shape& border : borders)
    {
      TopoDS_Shape turned = border;
      if (border.Orientation() == TopAbs_REVERSED)
      {
        turned = border.EmptyCopied().Oriented(TopAbs_FORWARD);
        for (TopoDS_Iterator edge(border); edge.More(); edge.Next())
          builder.Add(turned, edge.Value());
        turned.Closed(border.Closed());
      }
      builder.Remove(face, border);
      builder.Add(face, turned);
    }
    face.Free(false);
  }
  return copy;
}

// Calls f(entity, its copy) for every face, edge and vertex.
template<class F>
void forEachCopied(const TopoDS_Shape& original, const Outcome& copy, F&& f)
{
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& entity : entitiesOf(original, kind))
      f(entity, heirsOf(copy.history, entity)[0]);
}

// Calls f for the offset copies of an entity. The engine lists them as generated from it, together with entities of other kinds.
template<class F>
void forMoved(BRepOffset_MakeOffset& engine, const TopoDS_Shape& entity, F&& f)
{
  for (const TopoDS_Shape& moved : engine.Generated(entity))
    if (moved.ShapeType() == entity.ShapeType())
      f(moved);
}

// Runs the engine and returns its result; null if there is none. The engine may set far too large tolerances, which are then
// computed anew.
TopoDS_Shape resultOf(BRepOffset_MakeOffset& engine, size_t faces)
{
  const Handle(StepLimit) stepLimit = new StepLimit(faces);
  {
    const Alarm alarm(faces);   // between two faces the engine may never end, and does not ask `stepLimit`
    engine.MakeOffsetShape(stepLimit->Start());
  }
  if (!engine.IsDone() || engine.Shape().IsNull())
    return {};
  if (largestTolerance(engine.Shape()) > kSamePlace)
    recalculateTolerances(engine.Shape());
  return engine.Shape();
}

TopoDS_Shape moveShell(const TopoDS_Shape& shell, double distance, const Shapes& still, GeomAbs_JoinType join,
                       const Handle(BRepTools_History) & history)
{
  const Outcome copy = copyForEngine(shell);
  BRepOffset_MakeOffset engine;
  engine.Initialize(copy.shape, distance, kOffsetError, BRepOffset_Skin, false, false, join);
  for (const TopoDS_Shape& face : commonShapes(mapOf(still), entitiesOf(shell, TopAbs_FACE)))
    engine.SetOffsetOnFace(TopoDS::Face(heirsOf(copy.history, face)[0]), 0);
  const std::vector<TopoDS_Shape> moved =
    entitiesOf(resultOf(engine, entitiesOf(shell, TopAbs_FACE).size()), TopAbs_SHELL);
  if (moved.size() != 1)
    return {};
  forEachCopied(shell, copy, [&](const TopoDS_Shape& entity, const TopoDS_Shape& own) {
    forMoved(engine, own, [&](const TopoDS_Shape& now) { history->AddModified(entity, now); });
  });
  return moved[0];
}

// Converts an offset surface of a spline or swept surface to such a surface itself, with the same parameters. Null for other
// surfaces.
Handle(Geom_Surface) asPlain(const Handle(Geom_Surface) & surface)
{
  if (const Handle(Geom_Surface) swept = asSwept(surface); !swept.IsNull())
    return swept;
  const auto moved = Handle(Geom_OffsetSurface)::DownCast(surface);
  const auto spline = moved.IsNull() ? nullptr : Handle(Geom_BSplineSurface)::DownCast(moved->BasisSurface());
  return spline.IsNull() ? nullptr : offsetSplineSurface(spline, moved->Offset());
}

Outcome withSurfaces(const TopoDS_Shape& body, Handle(Geom_Surface) (*as)(const Handle(Geom_Surface) &))
{
  Rebuild rebuild(body);
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const Handle(Geom_Surface) surface = as(BRep_Tool::Surface(TopoDS::Face(face))); !surface.IsNull())
      rebuild.exchangeSurface(TopoDS::Face(face), surface);
  Outcome result = rebuild.build();
  result.sameEntities = true;
  return result;
}

// Returns the curvature of a surface that rounds an edge, such as a spline between an inclined round corner and a flat top. It is
// constant in the direction across the edge. Nothing if neither principal curvature is constant.
std::optional<double> bendAcross(const BRepAdaptor_Surface& surface)
{
  constexpr std::array<double, 3> kShares{0.1, 0.5, 0.9};
  std::array<double, 2> least{HUGE_VAL, HUGE_VAL}, most{-HUGE_VAL, -HUGE_VAL};
  for (const double u : kShares)
    for (const double v : kShares)
    {
      BRepLProp_SLProps place(surface, surface.FirstUParameter() * (1 - u) + surface.LastUParameter() * u,
                              surface.FirstVParameter() * (1 - v) + surface.LastVParameter() * v, 2,
                              Precision::Confusion());
      if (!place.IsCurvatureDefined())
        return {};
      const std::array<double, 2> bends{place.MinCurvature(), place.MaxCurvature()};
      for (const size_t way : {0, 1})
      {
        least[way] = std::min(least[way], bends[way]);
        most[way] = std::max(most[way], bends[way]);
      }
    }
  for (const size_t way : {0, 1})
    if (most[way] - least[way] < kDistanceShare * std::abs(most[way]))
      return most[way];
  return {};
}

}   // namespace

bool bulgesOut(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  const auto isDirect = [&] {
    switch (surface.GetType())
    {
    case GeomAbs_Cylinder: return surface.Cylinder().Direct();
    case GeomAbs_Cone: return surface.Cone().Direct();
    case GeomAbs_Sphere: return surface.Sphere().Direct();
    case GeomAbs_Torus: return surface.Torus().Direct();
    default: return true;
    }
  };
  return isDirect() == (face.Orientation() != TopAbs_REVERSED);
}

bool survivesOffset(const TopoDS_Face& face, double distance)
{
  const BRepAdaptor_Surface surface(face);
  const auto radiusAfter = [&](double radius) { return radius + (bulgesOut(face) ? distance : -distance); };
  switch (surface.GetType())
  {
  case GeomAbs_Cylinder: return radiusAfter(surface.Cylinder().Radius()) > kShortestLength;
  case GeomAbs_Sphere: return radiusAfter(surface.Sphere().Radius()) > kShortestLength;
  case GeomAbs_Torus: {
    // The point of the tube that is nearest to the axis of the torus must not reach it.
    const double first = surface.FirstVParameter(), last = surface.LastVParameter();
    const double inmost = M_PI * (2 * std::ceil((first / M_PI - 1) / 2) + 1);
    const double inward = inmost <= last ? -1 : std::min(std::cos(first), std::cos(last));
    const double radius = radiusAfter(surface.Torus().MinorRadius());
    return radius > kShortestLength && surface.Torus().MajorRadius() + radius * inward > kShortestLength;
  }
  case GeomAbs_Plane: return true;
  default: {
    const std::optional<double> bend = bendAcross(surface);
    return !bend || 1 - (face.Orientation() == TopAbs_REVERSED ? -distance : distance) * *bend > kDistanceShare;
  }
  }
}

Outcome offsetSkin(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)
{
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> lumps;
  BRep_Builder builder;
  // Between tangent faces the engine may find no intersection, but then succeeds with rounded joins.
  const auto move = [&](const TopoDS_Shape& shell) {
    const TopoDS_Shape skin = moveShell(shell, distance, still, GeomAbs_Intersection, result.history);
    return skin.IsNull() ? moveShell(shell, distance, still, GeomAbs_Arc, result.history) : skin;
  };
  for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID))
  {
    TopoDS_Solid moved;
    builder.MakeSolid(moved);
    for (const TopoDS_Shape& shell : entitiesOf(solid, TopAbs_SHELL))
    {
      TopoDS_Shape skin = move(shell);
      if (skin.IsNull())
        return failure("the faces would no longer meet");
      skin.Closed(BRep_Tool::IsClosed(skin));
      builder.Add(moved, skin);
    }
    lumps.push_back(moved);
  }
  for (const TopoDS_Shape& shell : shellsOf(entitiesOf(body, TopAbs_FACE, TopAbs_SOLID)))
  {
    lumps.push_back(move(shell));
    if (lumps.back().IsNull())
      return failure("the faces would no longer meet");
  }
  result.shape = bodyForm(compoundOf(lumps));
  // Convert offset surfaces of splines, because the engine finds no intersection of them with a plane.
  Outcome plain = withSurfaces(result.shape, asPlain);
  // Remove the pcurves on the offset surfaces. Otherwise the engine would measure edges against these, too, and might never end.
  BRepTools::RemoveUnusedPCurves(plain.shape);
  recalculateTolerances(plain.shape);
  return then(std::move(result), std::move(plain));
}

Outcome thickenSkin(const TopoDS_Shape& sheet, double distance)
{
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> lumps;
  for (const TopoDS_Shape& shell : shellsOf(entitiesOf(sheet, TopAbs_FACE)))
  {
    const Outcome copy = copyForEngine(shell);
    BRepOffset_MakeOffset engine;
    engine.Initialize(copy.shape, distance, kOffsetError, BRepOffset_Skin, false, false, GeomAbs_Intersection, true);
    const TopoDS_Shape solid = resultOf(engine, entitiesOf(shell, TopAbs_FACE).size());
    if (solid.IsNull())
      return failure("the sheet cannot be made that thick");
    const FacesAtEdges faces = facesAtEdges(solid);
    forEachCopied(shell, copy, [&](const TopoDS_Shape& entity, const TopoDS_Shape& own) {
      result.history->AddModified(entity, own);
      forMoved(engine, own, [&](const TopoDS_Shape& moved) {
        if (moved.ShapeType() == TopAbs_FACE)
          result.made.push_back({moved, Role::offset, 0, 0, {entity}});
        // The side face over a free edge lies between the edge and its offset copy.
        if (moved.ShapeType() == TopAbs_EDGE && faces.Contains(own) && faces.Contains(moved))
          for (const TopoDS_Shape& wall : faces.FindFromKey(own))
            for (const TopoDS_Shape& other : faces.FindFromKey(moved))
              if (wall.IsSame(other))
                result.made.push_back({wall, Role::side, 0, 0, {entity}});
      });
    });
    lumps.push_back(solid);
  }
  result.shape = bodyForm(compoundOf(lumps));
  Outcome swept = withSurfaces(result.shape, asSwept);
  return then(std::move(result), std::move(swept));
}

}   // namespace kel
