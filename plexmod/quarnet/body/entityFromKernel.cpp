/*
 * Tries the simple counterparts first: a point or single curve, then a wire joined into one curve,
 * and only then an entity that holds a body. The three exported functions and entityOf end in
 * kelEntity2VxDbEntity3, which chooses the route. Results stay in owners until they are released
 * to the caller, so an early return frees what was made so far.
 */
#include "entityFromKernel.h"

#include "bodyKinds.h"
#include "dbConvert.h"
#include "dbImpModelerGeometry.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "kelAttribs.h"
#include "kelEntities.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"

namespace Query = VxModeler::Query;

namespace {

bool isSingleCurve(const ENTITY* entity)
{
  return Query::isEntityLine(entity) || Query::isEntityCircle(entity) || Query::isEntityArc(entity) ||
         Query::isEntityEllipse(entity) || Query::isEntitySpline(entity);
}

EntityOwner curveOf(const ENTITY* edge, const VxGeVector3d* normal)
{
  VxDbEntity* made = nullptr;
  VxModeler::KelUtils::kelToDbEntity(edge, made, normal);
  return EntityOwner(made);
}

// Null for a wire that is no chain of segments and arcs, and for a chain with arcs that is not flat.
EntityOwner chainOf(const BODY* wire, const VxGeVector3d* normal)
{
  VxArray<EDGE*> edges;
  if (Query::getAllWireEdges(wire, edges, false))
    return nullptr;
  // `pieces` owns the curves and `curves` only lends them to the join, so `pieces` must outlive
  // that call.
  std::vector<EntityOwner> pieces;
  VxArray<VxDbEntity*> curves;
  for (const EDGE* edge : edges)
  {
    pieces.push_back(curveOf(edge, nullptr));
    curves.append(pieces.back().get());
    if (!VxDbLine::cast(curves.last()) && !VxDbArc::cast(curves.last()))
      return nullptr;
  }
  VxDbEntity* joined = nullptr;
  if (vxdbJoinEntities(curves, joined))
    return nullptr;
  EntityOwner chain(joined);
  // A spline here means that the join found no plain chain; `chain` already owns it and frees it.
  if (VxDbSpline::cast(joined))
    return nullptr;
  // The pieces were made without the normal, so a polyline is rebuilt from its geometry to get it.
  // Other results are returned as joined.
  if (!normal || !VxDbPolyline::cast(joined))
    return chain;
  VxGeCurve3d* geometry = nullptr;
  VxDbCurve* seenFrom = nullptr;
  static_cast<VxDbCurve*>(joined)->getGelibCurve(geometry);
  vxdbConvertGelibCurveToVxDbCurve(std::unique_ptr<VxGeCurve3d>(geometry).get(), seenFrom, normal);
  return EntityOwner(seenFrom);
}

// Null for everything that has faces.
EntityOwner pointOrCurveOf(const ENTITY* entity, const VxGeVector3d* normal, bool makeCurves)
{
  VxGePoint3d point;
  if (Query::isEntityPoint(entity, point) || (makeCurves && isSingleCurve(entity)))
    return curveOf(entity, normal);
  const bool isWire = makeCurves && Query::isEntityBody(entity) && Query::isWireBody(static_cast<const BODY*>(entity));
  return isWire ? chainOf(static_cast<const BODY*>(entity), normal) : nullptr;
}

// Makes an entity that takes over the body, or a copy of it. A face gets a body of its own. Null if the entity refuses
// the body.
EntityOwner entityWithBody(BodyKind kind, ENTITY* source, bool consume)
{
  // Owns a copied or newly built body until the entity has accepted it. It stays empty for a body
  // that is handed over, so a refusal leaves that one with the caller.
  KelOwner<BODY> made;
  const bool isBody = Query::isEntityBody(source), isHandedOver = isBody && consume;
  if (!isBody)
  {
    FACE* const face = static_cast<FACE*>(source);
    VxModeler::VxApp::createBodyFromFaces(inOut(made), &face, 1, false, true);
  }
  else if (!isHandedOver)
    made = copyOf(static_cast<const BODY*>(source));
  BODY* const body = isHandedOver ? static_cast<BODY*>(source) : made.get();
  if (body && isBody && kind == BodyKind::Surface)
    VxModeler::Topo::convertToDoubleSidedSheet(body);
  EntityOwner entity = newEntity(kind);
  VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity.get());
  if (!body || !imp || imp->setKELBody(body))
    return nullptr;
  made.release();
  // A face was only the source of the new body and must still go, whereas a body handed over now
  // lives in the entity.
  if (consume && !isHandedOver)
    VxModeler::Base::deleteEntity(source);
  return entity;
}

BodyKind kindFor(const ENTITY* entity, bool allowSolid)
{
  // Only the sign of the volume counts, so a rough value will do.
  constexpr double kRoughly = 0.1;
  if (Query::isEntityRegion(entity))
    return BodyKind::Region;
  if (Query::isEntityFace(entity))
    return BodyKind::Surface;
  if (!Query::isEntityBody(entity))
    return BodyKind::None;
  const VxModeler::Topo::VxKelBody view(entity);
  // A closed body with volume 5 becomes a solid if `allowSolid` is set. Without it, or with volume
  // -5, its faces make it a surface.
  if (allowSolid && view.isClosedSolid() && view.getVolume(kRoughly) > 0)
    return BodyKind::Solid;
  return view.getFaces().empty() ? BodyKind::Body : BodyKind::Surface;
}

}   // namespace

EntityOwner entityOf(const ENTITY* kelEntity, const VxGeVector3d* normal)
{
  // Without `consume` the source is copied and not deleted, which permits the const_cast. Closed
  // bodies become surfaces here, because `allowSolid` is false.
  return EntityOwner(kelEntity2VxDbEntity3(const_cast<ENTITY*>(kelEntity), 0, false, false, normal, false, true));
}

VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                  const VxGeVector3d* normal, bool copyColor, bool makeCurves)
{
  if (!kelEntity)
    return nullptr;
  EntityOwner entity = pointOrCurveOf(kelEntity, normal, makeCurves);
  if (!entity)
  {
    const BodyKind kind = kindFor(kelEntity, allowSolid);
    // Returns here because entityWithBody has already dealt with the source; the colour and
    // deletion below concern points and curves only.
    return kind == BodyKind::None ? nullptr : entityWithBody(kind, kelEntity, consume).release();
  }
  VxCmEntityColor color;
  if (copyColor && !VxDbKel::getColor(kelEntity, color))
    entity->setColor(color, true, nullptr);
  // Comes last, since the colour is read from the kernel entity.
  if (consume)
    VxModeler::Base::deleteEntity(kelEntity);
  return entity.release();
}

VxDbEntity* kelEntity2VxDbEntity2(ENTITY* kelEntity, bool consume, bool allowSolid, const VxGeVector3d* normal,
                                  bool copyColor, bool makeCurves)
{
  return kelEntity2VxDbEntity3(kelEntity, 0, consume, allowSolid, normal, copyColor, makeCurves);
}

VxDbEntity* kelEntity2VxDbEntity(ENTITY* kelEntity, bool consume, bool allowSolid, const VxGeVector3d* normal,
                                 bool makeCurves)
{
  return kelEntity2VxDbEntity3(kelEntity, 0, consume, allowSolid, normal, false, makeCurves);
}
