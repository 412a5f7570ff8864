#include "entityConversion.h"

#include "body/dbBody.h"
#include "body/dbImpModelerGeometry.h"
#include "dbConvert.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "endlessLine.h"
#include "geCurve.h"
#include "kelAttribs.h"
#include "kelEntities.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbImpSurface.h"

namespace Query = VxModeler::Query;

namespace {

using EntityOwner = std::unique_ptr<VxDbEntity>;

ENTITY* segment(const VxGePoint3d& start, const VxGePoint3d& end)
{
  VxArray<VxGePoint3d> points;
  points.append(start);
  points.append(end);
  return VxModeler::Create::wireFromPoints(points, false);
}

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
  if (VxDbSpline::cast(joined))
    return nullptr;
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

// The entity takes the body, or a copy of it; a face gets a body of its own. Null when it refuses.
template<class Entity>
EntityOwner entityWithBody(ENTITY* source, bool consume)
{
  ENTITY* own = source;
  const bool isBody = Query::isEntityBody(source), isHandedOver = isBody && consume;
  if (!isBody)
  {
    FACE* const face = static_cast<FACE*>(source);
    BODY* around = nullptr;
    VxModeler::VxApp::createBodyFromFaces(around, &face, 1, false, true);
    own = around;
  }
  else if (!consume && !VxModeler::Base::copyWithOwner(source, own))
    own = nullptr;
  if (!own)
    return nullptr;
  if (std::is_same_v<Entity, VxDbSurface> && isBody)
    VxModeler::Topo::convertToDoubleSidedSheet(static_cast<BODY*>(own));
  auto entity = std::make_unique<Entity>();
  if (entity->setKELBody(own))
  {
    if (!isHandedOver)
      VxModeler::Base::deleteEntity(own);
    return nullptr;
  }
  if (consume && !isHandedOver)
    VxModeler::Base::deleteEntity(source);
  return entity;
}

EntityOwner bodyHolderFor(ENTITY* entity, bool consume, bool allowSolid)
{
  constexpr double roughly = 0.1;
  if (Query::isEntityRegion(entity))
    return entityWithBody<VxDbRegion>(entity, consume);
  if (Query::isEntityFace(entity))
    return entityWithBody<VxDbSurface>(entity, consume);
  if (!Query::isEntityBody(entity))
    return nullptr;
  const VxModeler::Topo::VxKelBody view(entity);
  if (allowSolid && view.isClosedSolid() && view.getVolume(roughly) > 0)
    return entityWithBody<VxDb3dSolid>(entity, consume);
  return view.getFaces().empty() ? entityWithBody<VxDbBody>(entity, consume)
                                 : entityWithBody<VxDbSurface>(entity, consume);
}

}   // namespace

ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity)
{
  if (!entity || VxDb3dSolid::cast(entity) || !kernelReady())
    return nullptr;
  VxGePoint3d start, end;
  if (VxDbRay::cast(entity) || VxDbXline::cast(entity))
    return clipToDrawing(entity, start, end) ? segment(start, end) : nullptr;
  ENTITY* made = nullptr;
  VxModeler::KelUtils::dbToKelEntity(entity, made);
  return made;
}

VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                  const VxGeVector3d* normal, bool copyColor, bool makeCurves)
{
  if (!kelEntity)
    return nullptr;
  EntityOwner entity = pointOrCurveOf(kelEntity, normal, makeCurves);
  if (!entity)
    return bodyHolderFor(kelEntity, consume, allowSolid).release();
  VxCmEntityColor color;
  if (copyColor && !VxDbKel::getColor(kelEntity, color))
    entity->setColor(color, true, nullptr);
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

VxDbBody* vxdbVxDbEntity2VxDbBody(const VxDbEntity* entity)
{
  KelOwner<ENTITY> body(vxdbEntity2KelEntity(entity));
  auto made = std::make_unique<VxDbBody>();
  if (!body || made->setKELBody(body.get()))
    return nullptr;
  body.release();
  return made.release();
}

VxDbEntity* makeProfileEntityCopy(const VxDbEntity* entity)
{
  if (!entity || !entity->isReadEnabled())
    return nullptr;
  VxRxObject* const clone = entity->clone();
  VxDbEntity* const copy = VxDbEntity::cast(clone);
  if (copy)
    copy->impEntity()->setThickness(0);
  else
    delete clone;
  return copy;
}

const VxModeler::EntityBridge& entityBridge()
{
  constexpr Velt::ErrorStatus notWritable = Velt::ErrorStatus(87);
  static const VxModeler::EntityBridge bridge = {
    [](const VxDbEntity* entity) -> BODY* {
      VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
      return imp ? imp->copyBody().release() : nullptr;
    },
    [](const VxDbObjectId& id, BODY* body) {
      const VxDbObjectOpenGuard surface(id, VxDb::kForWrite, VxDbSurface::desc());
      return surface.status() ? notWritable : static_cast<VxDbImpSurface*>(surface->imp())->setKELBody(body, true);
    }};
  return bridge;
}
