/*
 * Turns drawing entities into new kernel entities and lets the kernel reach the bodies of
 * entities. Rays and construction lines become a clipped segment, while other accepted entities go
 * to the general converter. The body variant wraps the same result in a new entity, and the bridge
 * hands out copies of bodies and puts bodies back.
 */
#include "entityConversion.h"

#include "assocObjectInUse.h"
#include "body/dbBody.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbSpline.h"
#include "infiniteLine.h"
#include "kelEntities.h"
#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelRuntime.h"

namespace {

ENTITY* segment(const VxGePoint3d& start, const VxGePoint3d& end)
{
  VxArray<VxGePoint3d> points;
  points.append(start);
  points.append(end);
  return VxModeler::Create::wireFromPoints(points, false);
}

}   // namespace

ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity)
{
  if (!entity || bodyKindOf(entity) == BodyKind::Solid || !kernelReady())
    return nullptr;
  VxGePoint3d start, end;
  // An infinite line has no ends for a wire, so a failed clip gives null and does not fall through
  // to the general converter.
  if (VxDbRay::cast(entity) || VxDbXline::cast(entity))
    return clipToDrawing(entity, start, end) ? segment(start, end) : nullptr;
  ENTITY* made = nullptr;
  VxModeler::KelUtils::dbToKelEntity(entity, made);
  return made;
}

VxDbBody* vxdbVxDbEntity2VxDbBody(const VxDbEntity* entity)
{
  KelOwner<ENTITY> body(vxdbEntity2KelEntity(entity));
  auto made = std::make_unique<VxDbBody>();
  if (!body || made->setKELBody(body.get()))
    return nullptr;
  // Only after setKELBody has succeeded does the new entity hold the body; until then the owner
  // keeps it.
  body.release();
  return made.release();
}

const VxModeler::EntityBridge& entityBridge()
{
  static const VxModeler::EntityBridge bridge = {
    [](const VxDbEntity* entity) -> BODY* {
      VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
      return imp ? imp->copyBody().release() : nullptr;
    },
    [](const VxDbObjectId& id, BODY*& body) {
      const VxDbAssocObjectInUse sheet(id);
      VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(sheet.object());
      body = imp ? imp->copyBody().release() : nullptr;
      // Groups as (status or body) ? status : NullBody. A failed open reports its own status, and
      // an opened object without a body gives NullBody.
      return sheet.status() || body ? sheet.status() : Velt::NullBody;
    },
    [](const VxDbObjectId& id, BODY* body) {
      const VxDbAssocObjectInUse sheet(id, VxDb::kForWrite);
      // A solid is refused with CannotOpenForWrite even if it was opened.
      const BodyKind kind = bodyKindOf(sheet.object());
      return sheet.status() || (kind != BodyKind::Surface && kind != BodyKind::Region)
               ? Velt::CannotOpenForWrite
               : VxDbImpModelerGeometry::getImpModelerGeometry(sheet.object())->setKELBody(body);
    }};
  return bridge;
}
