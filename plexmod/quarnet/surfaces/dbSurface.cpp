/*
 * Connects the public surface class to its implementation, to the kernel body and to the drawing
 * database. Most calls go straight through, while projection holds a lock on the body and the
 * action queries ask the associative framework. Edge operations either work once on this surface
 * or, if associative, go through an action. Extending edges is the longest path, since it may
 * create a second surface that has to be owned, added to a block, closed and perhaps erased again.
 */
#include "assocActionBody.h"
#include "convert/edgeCurves.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "solid/db3dSolid.h"

using Velt::ErrorStatus;

// Some of the forwards below do more than pass arguments on. KELBodyCopy releases the copy from
// its smart pointer, so the caller owns the returned BODY. setKELBody casts away const and treats
// the pointer as an ENTITY, so it must point to a kernel entity. The flags of collectInterference
// and the bool of KELBodyCopy have no effect.
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSurface, VxDbImpSurface)

// --- functions that only call the implementation

QUARNET_FORWARD(ErrorStatus VxDbSurface::convertToRegion(VxArray<VxDbEntity*>& regions), convertToRegion(regions))
QUARNET_FORWARD(ErrorStatus VxDbSurface::thicken(double thickness, bool flag, VxDb3dSolid*& solid) const,
                thicken(thickness, flag, solid))
QUARNET_FORWARD(ErrorStatus VxDbSurface::collectInterference(VxArray<VxDbEntity*>& results, VxDbEntity* other,
                                                             unsigned int),
                collectInterference(results, other))
QUARNET_FORWARD(ErrorStatus VxDbSurface::unionWith(const VxDbSurface* other, VxDbSurface*& result),
                unionWith(other, result))
QUARNET_FORWARD(ErrorStatus VxDbSurface::subtractSolid(const VxDb3dSolid* solid, VxDbSurface*& result),
                subtract(solid, result))
QUARNET_FORWARD(ErrorStatus VxDbSurface::subtractSurface(const VxDbSurface* other, VxDbSurface*& result),
                subtract(other, result))
QUARNET_FORWARD(ErrorStatus VxDbSurface::intersectWithSolid(const VxDb3dSolid* solid, VxArray<VxDbEntity*>& results),
                intersect(solid, results))
QUARNET_FORWARD(ErrorStatus VxDbSurface::intersectWithSurface(const VxDbSurface* other, VxArray<VxDbEntity*>& results),
                intersect(other, results))
QUARNET_FORWARD(ErrorStatus VxDbSurface::imprintEntity(const VxDbEntity* entity), imprintEntity(entity))
QUARNET_FORWARD(ErrorStatus VxDbSurface::sectionWithPlane(const VxGePlane& plane, VxArray<VxDbEntity*>& results),
                sectionWithPlane(plane, results))
QUARNET_FORWARD(ErrorStatus VxDbSurface::splitByPlane(const VxGePlane& plane, VxDbSurface*& otherHalf,
                                                      VxDbSurface*& newSurface),
                splitByPlane(plane, otherHalf, newSurface))
QUARNET_FORWARD(ErrorStatus VxDbSurface::splitBySurface(const VxDbSurface* cutter, VxDbSurface*& otherHalf,
                                                        VxDbSurface*& newSurface),
                splitBySurface(cutter, otherHalf, newSurface))
QUARNET_FORWARD(ErrorStatus VxDbSurface::setSubentColor(const VxDbSubentId& id, const VxCmColor& color),
                setSubentColor(id, color))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const,
                getSubentColor(id, color))
QUARNET_FORWARD(ErrorStatus VxDbSurface::setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material),
                setSubentMaterial(id, material))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const,
                getSubentMaterial(id, material))
QUARNET_FORWARD(ErrorStatus VxDbSurface::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper),
                setSubentMaterialMapper(id, mapper))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const,
                getSubentMaterialMapper(id, mapper))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getArea(double& area) const, area(area))
QUARNET_FORWARD(BODY* VxDbSurface::KELBodyCopy(bool) const, copyBody().release())
QUARNET_FORWARD(const BODY* VxDbSurface::getLockedKELBody(), getLockedKELBody())
QUARNET_FORWARD(void VxDbSurface::unlockKELBody(), unlockKELBody())
QUARNET_FORWARD(BODY* VxDbSurface::getLockedWritableKELBody(), getLockedWritableKELBody())
QUARNET_FORWARD(void VxDbSurface::commitWritableKELBody(), commitWritableKELBody())
QUARNET_FORWARD(ErrorStatus VxDbSurface::setKELBody(const void* body),
                setKELBody(static_cast<ENTITY*>(const_cast<void*>(body)), false))
QUARNET_FORWARD(VxDbSubentId VxDbSurface::internalSubentId(void* entity), kelSubentId(static_cast<ENTITY*>(entity)))
QUARNET_FORWARD(ENTITY* VxDbSurface::internalSubentPtr(const VxDbSubentId& id) const, kelSubentPtr(id))
QUARNET_FORWARD(UInt16 VxDbSurface::uIsolineDensity() const, uIsolineDensity())
QUARNET_FORWARD(ErrorStatus VxDbSurface::setUIsolineDensity(UInt16 density), setUIsolineDensity(density))
QUARNET_FORWARD(UInt16 VxDbSurface::vIsolineDensity() const, vIsolineDensity())
QUARNET_FORWARD(ErrorStatus VxDbSurface::setVIsolineDensity(UInt16 density), setVIsolineDensity(density))
QUARNET_FORWARD(ErrorStatus VxDbSurface::convertToNurbSurface(VxArray<VxDbNurbSurface*>& surfaces),
                convertToNurbSurface(surfaces))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const,
                getPlane(plane, planarity))
QUARNET_FORWARD(VxDbSurface::WireframeType VxDbSurface::getWireframeType() const, getWireframeType())
QUARNET_FORWARD(ErrorStatus VxDbSurface::setWireframeType(WireframeType type), setWireframeType(type))
QUARNET_FORWARD(ErrorStatus VxDbSurface::getPerimeter(double& perimeter) const, getPerimeter(perimeter))
QUARNET_FORWARD(ErrorStatus VxDbSurface::rayTest(const VxGePoint3d& base, const VxGeVector3d& direction, double radius,
                                                 VxArray<VxDbSubentId>& hits, VxArray<double>& params) const,
                rayTest(base, direction, radius, hits, params))

ErrorStatus VxDbSurface::createFrom(const VxDbEntity* entity, VxDbSurface*& surface)
{
  // This function is static and has no surface whose implementation could be called, so it calls
  // the implementation class directly.
  return vxStatusOf([&] { return VxDbImpSurface::createFrom(entity, surface); });
}

// --- functions that need the body or the actions of the surface

ErrorStatus VxDbSurface::projectOnToSurface(const VxDbEntity* entity, const VxGeVector3d& direction,
                                            VxArray<VxDbEntity*>& results) const
{
  // The guard must be a named local: it then lives until the projection has returned, and the body
  // stays locked while projectOnToBody uses it.
  const VxDbKelBodyLockGuard lock(*imp());
  return projectOnToBody(entity, const_cast<BODY*>(lock.body()), direction, results);
}

VxDbObjectId VxDbSurface::creationActionBodyId() const
{
  VxDbObjectId body;
  // Asks for the creating action alone through the fourth argument. modificationActionBodyIds
  // makes the same query but passes null there and collects the ids of the modifying actions in
  // the fifth. The status is not passed on here, so the id is all the caller gets.
  VxDbAssocActionBody::getActionBodiesOnObject(this, true, false, &body);
  return body;
}

ErrorStatus VxDbSurface::modificationActionBodyIds(VxArray<VxDbObjectId>& ids) const
{
  return VxDbAssocActionBody::getActionBodiesOnObject(this, true, false, nullptr, &ids);
}

// --- edges

ErrorStatus VxDbSurface::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                      double baseDistance, double otherDistance)
{
  // The implementation takes a list of faces here, so the single base face is put into an array of
  // one.
  VxArray<VxDbSubentId> whole;
  whole.append(baseFace);
  return vxStatusOf([&] { return imp()->chamferEdges(edges, whole, baseDistance, otherDistance, nullptr); });
}

// The overload with lists of radii and setbacks works without an action, as does the chamfer
// above. The overloads with an associative flag hand it to the implementation, and that fillet
// takes one radius for all its edges.
QUARNET_FORWARD(ErrorStatus VxDbSurface::filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                                     const VxArray<double>& startSetbacks,
                                                     const VxArray<double>& endSetbacks),
                filletEdges(edges, radii, startSetbacks, endSetbacks, nullptr))
QUARNET_FORWARD(ErrorStatus VxDbSurface::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                                      double baseDistance, double otherDistance, bool associative),
                chamferEdges(edges, baseFace, baseDistance, otherDistance, associative))
QUARNET_FORWARD(ErrorStatus VxDbSurface::filletEdges(const VxArray<VxDbSubentId*>& edges, double radius,
                                                     bool associative),
                filletEdges(edges, radius, associative))

// With kNewSurface, adds the extension to the block that contains this surface.
ErrorStatus VxDbSurface::extendEdges(VxArray<VxDbFullSubentPath>& edges, double distance, EdgeExtensionType option,
                                     bool associative)
{
  VxDbObjectId action;
  // kNewSurface is a bit that is combined with the kind of extension: kStretchEdge is 1 and gives
  // 0 here, while kStretchEdge with kNewSurface is 3 and gives 2. Without the bit, an associative
  // extension works on this surface by its id, and nothing has to be added to a block.
  if (associative && !(option & kNewSurface))
    return VxDbImpSurface::extendEdgesAssociative(objectId(), edges, option, distance, action);
  // The new surface goes into the block that owns this one, so this one must be in a drawing.
  // Testing it first avoids computing an extension that has no place to go. Extending in place
  // needs no drawing.
  if (option & kNewSurface && objectId().isNull())
    return Velt::NoDatabase;
  VxDbSurface* made = nullptr;
  const ErrorStatus status = imp()->extendEdges(edges, distance, option, made);
  // Takes ownership at once, so that each early return below deletes an extension that has not
  // reached the block.
  std::unique_ptr<VxDbSurface> extension(made);
  // Also the normal end when this surface was extended in place: the status is Ok and there is no
  // second surface.
  if (status || !extension)
    return status;
  const VxDbObjectPointer<VxDbBlockTableRecord> block(ownerId(), VxDb::kForWrite);
  if (!block)
    return block.status();
  extension->setPropertiesFrom(this);
  // The smart pointer still owns the extension during this call and deletes it if the block
  // refuses it.
  if (const ErrorStatus failed = block->appendVxDbEntity(extension.get()))
    return failed;
  // The id has to be read before the object is closed, because the pointer must not be used
  // afterwards.
  const VxDbObjectId id = extension->objectId();
  // The database owns the extension from here on, so it is released rather than deleted. It is
  // closed so that the steps below can open it again by its id.
  extension.release()->close();
  // The action is attached to the new surface, not to this one, whose id the associative branch at
  // the top uses.
  const ErrorStatus followed =
    associative ? VxDbImpSurface::extendEdgesAssociative(id, edges, option, distance, action) : Velt::Ok;
  // Without its action the extension would stay in the drawing although the call reports failure,
  // so it is erased again.
  if (followed)
    VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite)->erase();
  return followed;
}
