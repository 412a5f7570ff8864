#include "dbImp3dSolid.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDb3dSolid, VxDbImp3dSolid)

VxDb3dSolid::VxDb3dSolid()
{
  makeImp<VxDbImp3dSolid>(this);
}

VxDbImp3dSolid* VxDb3dSolid::solid() const
{
  return static_cast<VxDbImp3dSolid*>(imp());
}

bool VxDb3dSolid::usesGraphicsCache() const
{
  return true;
}

ErrorStatus VxDb3dSolid::subGetClassID(GUID* id) const
{
  if (!id)
    return Velt::NullOutput;
  *id = {0xBB201C9F, 0x9591, 0x45D6, {0x91, 0x89, 0x94, 0x3B, 0x2E, 0xED, 0x0F, 0x25}};
  return Velt::Ok;
}

// --- forwarded as they come

ErrorStatus VxDb3dSolid::createBox(double length, double width, double height)
{
  return solid()->createBox(length, width, height);
}

ErrorStatus VxDb3dSolid::createFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
  return solid()->createFrustum(height, xRadius, yRadius, topXRadius);
}

ErrorStatus VxDb3dSolid::createSphere(double radius)
{
  return solid()->createSphere(radius);
}

ErrorStatus VxDb3dSolid::createTorus(double majorRadius, double minorRadius)
{
  return solid()->createTorus(majorRadius, minorRadius);
}

ErrorStatus VxDb3dSolid::createPyramid(double height, int sides, double radius, double topRadius)
{
  return solid()->createPyramid(height, sides, radius, topRadius);
}

ErrorStatus VxDb3dSolid::createWedge(double length, double width, double height)
{
  return solid()->createWedge(length, width, height);
}

ErrorStatus VxDb3dSolid::extrude(const VxDbRegion* region, double height, double taper)
{
  return solid()->extrude(region, height, taper);
}

ErrorStatus VxDb3dSolid::extrudeAlongPath(const VxDbRegion* region, const VxDbCurve* path, double taper)
{
  return solid()->extrudeAlongPath(region, path, taper);
}

ErrorStatus VxDb3dSolid::revolve(const VxDbRegion* region, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                 double angle)
{
  return solid()->revolve(region, axisPoint, axis, angle);
}

ErrorStatus VxDb3dSolid::createRevolvedSolid(VxDbEntity* entity, const VxDbSubentId& face, const VxGePoint3d& axisPoint,
                                             const VxGeVector3d& axis, double angle, double startAngle,
                                             VxDbRevolveOptions& options)
{
  return solid()->createRevolvedSolid(entity, face, axisPoint, axis, angle, startAngle, options);
}

ErrorStatus VxDb3dSolid::createRevolvedSolid(VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                             const VxGeVector3d& axis, double angle, double startAngle,
                                             VxDbRevolveOptions& options)
{
  return solid()->createRevolvedSolid(profile, axisPoint, axis, angle, startAngle, options);
}

ErrorStatus VxDb3dSolid::createSweptSolid(VxDbEntity* entity, const VxDbSubentId& face, VxDbEntity* path,
                                          VxDbSweepOptions& options)
{
  return solid()->createSweptSolid(entity, face, path, options);
}

ErrorStatus VxDb3dSolid::createSweptSolid(VxDbEntity* profile, VxDbEntity* path, VxDbSweepOptions& options)
{
  return solid()->createSweptSolid(profile, path, options);
}

ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face, double height,
                                             VxDbSweepOptions& options)
{
  return solid()->createExtrudedSolid(entity, face, height, options);
}

ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                             const VxGeVector3d& direction, VxDbSweepOptions& options)
{
  return solid()->createExtrudedSolid(entity, face, direction, options);
}

ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* profile, const VxGeVector3d& direction,
                                             VxDbSweepOptions& options)
{
  return solid()->createExtrudedSolid(profile, direction, options);
}

ErrorStatus VxDb3dSolid::createLoftedSolid(VxArray<VxDbEntity*>& sections, VxArray<VxDbEntity*>& guides,
                                           VxDbEntity* path, VxDbLoftOptions& options)
{
  return solid()->createLoftedSolid(sections, guides, path, options);
}

ErrorStatus VxDb3dSolid::createFrom(const VxDbEntity* entity)
{
  return solid()->createFrom(entity);
}

ErrorStatus VxDb3dSolid::getArea(double& area) const
{
  return solid()->area(area);
}

ErrorStatus VxDb3dSolid::createSculptedSolid(const VxArray<VxDbEntity*>& limits, const VxArray<int>& flags)
{
  return solid()->createSculptedSolid(limits, flags);
}

BODY* VxDb3dSolid::KELBodyCopy(bool) const
{
  return solid()->copyBody().release();
}

const BODY* VxDb3dSolid::getLockedKELBody()
{
  return solid()->getLockedKELBody();
}

void VxDb3dSolid::unlockKELBody()
{
  solid()->unlockKELBody();
}

BODY* VxDb3dSolid::getLockedWritableKELBody()
{
  return solid()->getLockedWritableKELBody();
}

void VxDb3dSolid::commitWritableKELBody()
{
  solid()->commitWritableKELBody();
}

ErrorStatus VxDb3dSolid::setKELBody(const void* body)
{
  return solid()->internalSetBody(static_cast<BODY*>(const_cast<void*>(body)), false);
}

ErrorStatus VxDb3dSolid::checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes,
                                           VxDb3dSolid*& common) const
{
  return solid()->checkInterference(other, createNew, interferes, common);
}

bool VxDb3dSolid::isNull() const
{
  return solid()->isNull();
}

ErrorStatus VxDb3dSolid::getSection(const VxGePlane& plane, VxDbRegion*& region)
{
  return solid()->getSection(plane, region);
}

ErrorStatus VxDb3dSolid::stlOut(const wchar_t* fileName, bool ascii, double deviation) const
{
  return solid()->stlOut(fileName, ascii, deviation);
}

VxDbSubentId VxDb3dSolid::internalSubentId(void* kelEntity)
{
  return solid()->kelSubentId(static_cast<ENTITY*>(kelEntity));
}

ENTITY* VxDb3dSolid::internalSubentPtr(const VxDbSubentId& id) const
{
  return solid()->internalSubentPtr(id);
}

ErrorStatus VxDb3dSolid::booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other)
{
  return solid()->booleanOper(operation, other);
}

ErrorStatus VxDb3dSolid::getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other)
{
  return solid()->getSlice(surface, keepOther, other);
}

ErrorStatus VxDb3dSolid::getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other)
{
  return solid()->getSlice(plane, keepOther, other);
}

UInt32 VxDb3dSolid::numChanges() const
{
  return solid()->changeCount();
}

ErrorStatus VxDb3dSolid::copyEdge(const VxDbSubentId& edge, VxDbEntity*& entity)
{
  return solid()->copyEdge(edge, entity);
}

ErrorStatus VxDb3dSolid::copyFace(const VxDbSubentId& face, VxDbEntity*& entity)
{
  return solid()->copyFace(face, entity);
}

ErrorStatus VxDb3dSolid::extrudeFaces(const VxArray<VxDbSubentId*>& faces, double height, double taper)
{
  return solid()->extrudeFaces(faces, height, taper);
}

ErrorStatus VxDb3dSolid::extrudeFacesAlongPath(const VxArray<VxDbSubentId*>& faces, const VxDbCurve* path)
{
  return solid()->extrudeFacesAlongPath(faces, path);
}

ErrorStatus VxDb3dSolid::imprintEntity(const VxDbEntity* entity)
{
  return solid()->imprintEntity(entity);
}

ErrorStatus VxDb3dSolid::cleanBody()
{
  return solid()->cleanBody();
}

ErrorStatus VxDb3dSolid::offsetBody(double distance)
{
  return solid()->offsetBody(distance);
}

ErrorStatus VxDb3dSolid::offsetFaces(const VxArray<VxDbSubentId*>& faces, double distance)
{
  return solid()->offsetFaces(faces, distance);
}

ErrorStatus VxDb3dSolid::removeFaces(const VxArray<VxDbSubentId*>& faces)
{
  return solid()->removeFaces(faces);
}

ErrorStatus VxDb3dSolid::separateBody(VxArray<VxDb3dSolid*>& others)
{
  return solid()->separateBody(others);
}

ErrorStatus VxDb3dSolid::shellBody(const VxArray<VxDbSubentId*>& openFaces, double distance)
{
  return solid()->shellBody(openFaces, distance);
}

ErrorStatus VxDb3dSolid::taperFaces(const VxArray<VxDbSubentId*>& faces, const VxGePoint3d& basePoint,
                                    const VxGeVector3d& draft, double angle)
{
  return solid()->taperFaces(faces, basePoint, draft, angle);
}

ErrorStatus VxDb3dSolid::transformFaces(const VxArray<VxDbSubentId*>& faces, const VxGeMatrix3d& matrix)
{
  return solid()->transformFaces(faces, matrix);
}

ErrorStatus VxDb3dSolid::setSubentColor(const VxDbSubentId& id, const VxCmColor& color)
{
  return solid()->setSubentColor(id, color);
}

ErrorStatus VxDb3dSolid::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const
{
  return solid()->getSubentColor(id, color);
}

ErrorStatus VxDb3dSolid::setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material)
{
  return solid()->setSubentMaterial(id, material);
}

ErrorStatus VxDb3dSolid::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const
{
  return solid()->getSubentMaterial(id, material);
}

ErrorStatus VxDb3dSolid::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  return solid()->setSubentMaterialMapper(id, mapper);
}

ErrorStatus VxDb3dSolid::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const
{
  return solid()->getSubentMaterialMapper(id, mapper);
}

bool VxDb3dSolid::recordHistory() const
{
  return solid()->recordHistory();
}

ErrorStatus VxDb3dSolid::setRecordHistory(bool record)
{
  return solid()->setRecordHistory(record);
}

bool VxDb3dSolid::showHistory() const
{
  return solid()->showHistory();
}

ErrorStatus VxDb3dSolid::setShowHistory(bool show)
{
  return solid()->setShowHistory(show);
}

ErrorStatus VxDb3dSolid::convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  return solid()->convertToBrepAtSubentPaths(paths);
}

// --- forwarded with an output that stays here

ErrorStatus VxDb3dSolid::getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                     double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                     VxDbExtents& extents) const
{
  double accuracy = 0;
  return solid()->getMassProp(volume, centroid, momInertia, prodInertia, prinMoments, prinAxes, radiiGyration, extents,
                              accuracy);
}

ErrorStatus VxDb3dSolid::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                      double baseDist, double otherDist)
{
  VxDbObjectId node;
  return solid()->chamferEdges(edges, baseFace, baseDist, otherDist, node);
}

ErrorStatus VxDb3dSolid::filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                     const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  VxDbObjectId node;
  return solid()->filletEdges(edges, radii, startSetbacks, endSetbacks, node);
}

// --- the curve against the solid's own body

ErrorStatus VxDb3dSolid::projectOnToSolid(const VxDbEntity* entity, const VxGeVector3d& direction,
                                          VxArray<VxDbEntity*>& results) const
{
  const VxDbKelBodyLockGuard lock(*solid());
  return solid()->projectOnToBody(entity, const_cast<BODY*>(lock.body()), direction, results);
}
