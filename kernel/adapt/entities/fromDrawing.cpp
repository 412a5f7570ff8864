// Exported functions that convert entities of the drawing to bodies: curves become wires, points a vertex, flat faces
// their outline. Entities whose classes belong to the add-in module become a copy of their body.
#include "kelEntities.h"

#include "bridge.h"
#include "guarded.h"
#include "kelBase.h"
#include "kelSurf.h"
#include "surf/hostCurves.h"
#include "tree/topology.h"

#include "geCurve.h"
#include "geOcct.h"

#include "dbFaces.h"

#include <BRep_Builder.hxx>
#include <Precision.hxx>

#include <memory>

using namespace kel;

namespace VxModeler {
namespace {

// Common path of the exported curve functions. `wire` is null after every failure.
ES wireAlong(const VxDbCurve* curve, BODY*& wire)
{
  wire = nullptr;
  if (!curve)
    return Velt::InvalidInput;
  VxGeCurve3d* geometry = nullptr;
  const ES status = curve->getGelibCurve(geometry);
  // Takes ownership before the status is looked at, so the geometry is deleted on each way out,
  // even if a failing call has already made it.
  const std::unique_ptr<VxGeCurve3d> owned(geometry);
  if (status != Velt::Ok)
    return status;
  // Success is judged by whether `wire` got a body. That covers both a curve without geometry and
  // a failure in the engine.
  if (geometry)
    create(wire, guarded("wireFromVxDbCurve", [&] { return wireWithCorners(*geometry); }));
  return wire ? Velt::Ok : Velt::KernelFailure;
}

// Returns the corners of a flat face in the order of its outline. Empty for other entities.
VxArray<VxGePoint3d> cornersOf(const VxDbEntity* entity)
{
  VxArray<VxGePoint3d> corners;
  // Takes the way of reading one corner as a parameter, because the entity classes below differ in
  // it. `order` lists the corner numbers along the outline.
  const auto read = [&](auto&& pointAt, std::initializer_list<int> order) {
    for (int i : order)
    {
      VxGePoint3d point;
      pointAt(i, point);
      corners.append(point);
    }
  };
  // Solids and traces number their corners in zigzag, so 3 comes before 2 to walk around the
  // outline rather than across it. The final 0 repeats the first corner and closes the wire.
  if (const VxDbFace* face = VxDbFace::cast(entity))
    read([&](int i, VxGePoint3d& point) { face->getVertexAt(i, point); }, {0, 1, 2, 3, 0});
  else if (const VxDbSolid* solid = VxDbSolid::cast(entity))
    read([&](int i, VxGePoint3d& point) { solid->getPointAt(i, point); }, {0, 1, 3, 2, 0});
  else if (const VxDbTrace* trace = VxDbTrace::cast(entity))
    read([&](int i, VxGePoint3d& point) { trace->getPointAt(i, point); }, {0, 1, 3, 2, 0});
  return corners;
}

ES vertexAt(const VxGePoint3d& point, BODY*& body)
{
  TopoDS_Vertex vertex;
  BRep_Builder().MakeVertex(vertex, toGp(point), Precision::Confusion());
  Outcome outcome;
  outcome.shape = vertex;
  return create(body, std::move(outcome));
}

// Tries curve, point and flat face in turn, and leaves what remains to the add-in module.
ES convert(const VxDbEntity* entity, BODY*& body)
{
  if (const VxDbCurve* curve = VxDbCurve::cast(entity))
    return wireAlong(curve, body);
  if (const VxDbPoint* point = VxDbPoint::cast(entity))
    return vertexAt(point->position(), body);
  // Only flat faces yield corners, so an empty list means another kind of entity. Corners from
  // which no wire can be made are Degenerate, not UnsupportedKind.
  if (const VxArray<VxGePoint3d> corners = cornersOf(entity); !corners.isEmpty())
  {
    body = Create::wireFromPoints(corners);
    return body ? Velt::Ok : Velt::Degenerate;
  }
  // The function is null until the add-in module has registered. Such entities then count as
  // unsupported, just as when no copy comes back.
  body = entityBridge().copyBody ? entityBridge().copyBody(entity) : nullptr;
  return body ? Velt::Ok : Velt::UnsupportedKind;
}

}   // namespace

namespace KelUtils {

ES dbToKelEntity(const VxDbEntity* entity, ENTITY*& result, bool reverse, bool)
{
  result = nullptr;
  if (!entity)
    return Velt::InvalidInput;
  BODY* body = nullptr;
  if (const ES status = convert(entity, body); status != Velt::Ok)
    return status;
  // Reversal is asked for only with curves; for other entities the flag has no effect. The body is
  // still unknown to the caller here, so a failure has to delete it.
  if (reverse && VxDbCurve::cast(entity) && !Base::reverseBody(body))
  {
    Base::deleteEntity(body);
    return Velt::KernelFailure;
  }
  result = body;
  return Velt::Ok;
}

ES wireFromCompositeCurve(const VxDbEntity* entity, ENTITY*& result, bool)
{
  BODY* wire = nullptr;
  // An entity that is no curve casts to null, which wireAlong answers with InvalidInput.
  const ES status = wireAlong(VxDbCurve::cast(entity), wire);
  result = wire;
  return status;
}

ES getWireForCurveEntity(const VxDbEntity* entity, BODY*& wire, bool)
{
  return wireAlong(VxDbCurve::cast(entity), wire);
}

// Unlike in wireAlong, the geometry is passed on, and the caller has to delete it.
ES getGeCurveFromDbCurve(const VxDbCurve* curve, VxGeCurve3d*& geometry)
{
  geometry = nullptr;
  return curve ? curve->getGelibCurve(geometry) : Velt::InvalidInput;
}

ES getGelibHelix(const HelixParams& params, VxGeHelix& helix)
{
  return helix.set(params.axisPoint, params.axisVector, params.startPoint, params.topRadius, params.height,
                   params.turns, params.twist)
           ? Velt::Ok
           : Velt::InvalidInput;
}

}   // namespace KelUtils

namespace VxApp {

ES wireFromVxDbCurve(const VxDbCurve* curve, BODY*& wire)
{
  return wireAlong(curve, wire);
}

ES wireFromVxDbPolyline(const VxDbPolyline* polyline, BODY*& wire, bool)
{
  return wireAlong(polyline, wire);
}

}   // namespace VxApp
}   // namespace VxModeler
