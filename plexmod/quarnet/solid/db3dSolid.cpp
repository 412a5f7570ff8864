/*
 * Passes calls on a solid to its implementation object, VxDbImp3dSolid, and hands back the result.
 * The macro lines do so with the arguments as they come, apart from a few casts and renamed
 * functions. The functions written out below them need a step in between: some supply an output
 * argument that their own callers do not get, one unwraps loft profiles, and the last one locks
 * the body and works on it directly. Locking, unlocking and committing a body are forwarded as
 * separate calls, so it is up to the caller to pair them.
 */
#include "convert/edgeCurves.h"
#include "dbImp3dSolid.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"

using Velt::ErrorStatus;

// Some of the forwarding lines below do more than repeat a name. KELBodyCopy ignores its bool and
// releases the copy from its owner, so the caller has to delete the body. setKELBody takes an
// untyped constant pointer and casts both properties away, and internalSubentId casts its argument
// to ENTITY in the same manner. The compiler cannot check either of them, so the pointer must
// really be of that type. getArea, numChanges and internalSubentId call functions with other
// names: area, changeCount and kelSubentId.
QUARNET_DEFINE_CLASS_WITH_IMP(VxDb3dSolid, VxDbImp3dSolid)

// --- forwarded unchanged

QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createBox(double length, double width, double height),
                createBox(length, width, height))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createFrustum(double height, double xRadius, double yRadius,
                                                       double topXRadius),
                createFrustum(height, xRadius, yRadius, topXRadius))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createSphere(double radius), createSphere(radius))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createTorus(double majorRadius, double minorRadius),
                createTorus(majorRadius, minorRadius))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createPyramid(double height, int sides, double radius, double topRadius),
                createPyramid(height, sides, radius, topRadius))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createWedge(double length, double width, double height),
                createWedge(length, width, height))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::extrude(const VxDbRegion* region, double height, double taper),
                extrude(region, height, taper))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::extrudeAlongPath(const VxDbRegion* region, const VxDbCurve* path,
                                                          double taper),
                extrudeAlongPath(region, path, taper))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::revolve(const VxDbRegion* region, const VxGePoint3d& axisPoint,
                                                 const VxGeVector3d& axis, double angle),
                revolve(region, axisPoint, axis, angle))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createRevolvedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                             const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                                             double angle, double startAngle,
                                                             VxDbRevolveOptions& options),
                createRevolvedSolid(entity, face, axisPoint, axis, angle, startAngle, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createRevolvedSolid(VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                             const VxGeVector3d& axis, double angle, double startAngle,
                                                             VxDbRevolveOptions& options),
                createRevolvedSolid(profile, axisPoint, axis, angle, startAngle, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createSweptSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                          VxDbEntity* path, VxDbSweepOptions& options),
                createSweptSolid(entity, face, path, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createSweptSolid(VxDbEntity* profile, VxDbEntity* path,
                                                          VxDbSweepOptions& options),
                createSweptSolid(profile, path, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                             double height, VxDbSweepOptions& options),
                createExtrudedSolid(entity, face, height, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* entity, const VxDbSubentId& face,
                                                             const VxGeVector3d& direction, VxDbSweepOptions& options),
                createExtrudedSolid(entity, face, direction, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createExtrudedSolid(VxDbEntity* profile, const VxGeVector3d& direction,
                                                             VxDbSweepOptions& options),
                createExtrudedSolid(profile, direction, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createLoftedSolid(VxArray<VxDbEntity*>& sections, VxArray<VxDbEntity*>& guides,
                                                           VxDbEntity* path, VxDbLoftOptions& options),
                createLoftedSolid(sections, guides, path, options))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createFrom(const VxDbEntity* entity), createFrom(entity))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getArea(double& area) const, area(area))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::createSculptedSolid(const VxArray<VxDbEntity*>& limits,
                                                             const VxArray<int>& flags),
                createSculptedSolid(limits, flags))
QUARNET_FORWARD(BODY* VxDb3dSolid::KELBodyCopy(bool) const, copyBody().release())
QUARNET_FORWARD(const BODY* VxDb3dSolid::getLockedKELBody(), getLockedKELBody())
QUARNET_FORWARD(void VxDb3dSolid::unlockKELBody(), unlockKELBody())
QUARNET_FORWARD(BODY* VxDb3dSolid::getLockedWritableKELBody(), getLockedWritableKELBody())
QUARNET_FORWARD(void VxDb3dSolid::commitWritableKELBody(), commitWritableKELBody())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setKELBody(const void* body),
                setKELBody(static_cast<BODY*>(const_cast<void*>(body))))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes,
                                                           VxDb3dSolid*& common) const,
                checkInterference(other, createNew, interferes, common))
QUARNET_FORWARD(bool VxDb3dSolid::isNull() const, isNull())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSection(const VxGePlane& plane, VxDbRegion*& region),
                getSection(plane, region))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::stlOut(const wchar_t* fileName, bool ascii, double deviation) const,
                stlOut(fileName, ascii, deviation))
QUARNET_FORWARD(VxDbSubentId VxDb3dSolid::internalSubentId(void* kelEntity),
                kelSubentId(static_cast<ENTITY*>(kelEntity)))
QUARNET_FORWARD(ENTITY* VxDb3dSolid::internalSubentPtr(const VxDbSubentId& id) const, internalSubentPtr(id))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other),
                booleanOper(operation, other))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSlice(VxDbSurface* surface, bool keepOther, VxDb3dSolid*& other),
                getSlice(surface, keepOther, other))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSlice(const VxGePlane& plane, bool keepOther, VxDb3dSolid*& other),
                getSlice(plane, keepOther, other))
QUARNET_FORWARD(UInt32 VxDb3dSolid::numChanges() const, changeCount())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::copyEdge(const VxDbSubentId& edge, VxDbEntity*& entity),
                copyEdge(edge, entity))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::copyFace(const VxDbSubentId& face, VxDbEntity*& entity),
                copyFace(face, entity))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::extrudeFaces(const VxArray<VxDbSubentId*>& faces, double height, double taper),
                extrudeFaces(faces, height, taper))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::extrudeFacesAlongPath(const VxArray<VxDbSubentId*>& faces,
                                                               const VxDbCurve* path),
                extrudeFacesAlongPath(faces, path))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::imprintEntity(const VxDbEntity* entity), imprintEntity(entity))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::cleanBody(), cleanBody())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::offsetBody(double distance), offsetBody(distance))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::offsetFaces(const VxArray<VxDbSubentId*>& faces, double distance),
                offsetFaces(faces, distance))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::removeFaces(const VxArray<VxDbSubentId*>& faces), removeFaces(faces))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::separateBody(VxArray<VxDb3dSolid*>& others), separateBody(others))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::shellBody(const VxArray<VxDbSubentId*>& openFaces, double distance),
                shellBody(openFaces, distance))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::taperFaces(const VxArray<VxDbSubentId*>& faces, const VxGePoint3d& basePoint,
                                                    const VxGeVector3d& draft, double angle),
                taperFaces(faces, basePoint, draft, angle))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::transformFaces(const VxArray<VxDbSubentId*>& faces,
                                                        const VxGeMatrix3d& matrix),
                transformFaces(faces, matrix))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setSubentColor(const VxDbSubentId& id, const VxCmColor& color),
                setSubentColor(id, color))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const,
                getSubentColor(id, color))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setSubentMaterial(const VxDbSubentId& id, VxDbObjectId material),
                setSubentMaterial(id, material))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const,
                getSubentMaterial(id, material))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper),
                setSubentMaterialMapper(id, mapper))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const,
                getSubentMaterialMapper(id, mapper))
QUARNET_FORWARD(bool VxDb3dSolid::recordHistory() const, recordHistory())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setRecordHistory(bool record), setRecordHistory(record))
QUARNET_FORWARD(bool VxDb3dSolid::showHistory() const, showHistory())
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::setShowHistory(bool show), setShowHistory(show))
QUARNET_FORWARD(ErrorStatus VxDb3dSolid::convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths),
                convertToBrepAtSubentPaths(paths))

// --- forwarded without an output argument that only the implementation has

ErrorStatus VxDb3dSolid::getMassProp(double& volume, VxGePoint3d& centroid, double* momInertia, double* prodInertia,
                                     double* prinMoments, VxGeVector3d* prinAxes, double* radiiGyration,
                                     VxDbExtents& extents) const
{
  // The implementation also reports how accurate its result is, and needs a variable for that. The
  // value is dropped on return, because the public signature has no place for it.
  double accuracy = 0;
  // The results go straight into the caller's variables and arrays, without local copies. Whatever
  // the implementation has written before it fails therefore stays there, and a caller should look
  // at the status before using any of them. The arrays are plain pointers, so their sizes cannot
  // be checked here.
  return vxStatusOf([&] {
    return imp()->getMassProp(volume, centroid, momInertia, prodInertia, prinMoments, prinAxes, radiiGyration, extents,
                              accuracy);
  });
}

// The two distances have the same type, so the compiler would not notice if they were exchanged.
// Their order matters because baseFace tells them apart: baseDist belongs to that face and
// otherDist to the other side of the edge. Keep the same order here and in the implementation.
ErrorStatus VxDb3dSolid::chamferEdges(const VxArray<VxDbSubentId*>& edges, const VxDbSubentId& baseFace,
                                      double baseDist, double otherDist)
{
  // Receives the id of a node from the implementation. It is a local variable, so the id is lost
  // on return, and a caller of this function learns only whether the chamfer succeeded.
  VxDbObjectId node;
  return vxStatusOf([&] { return imp()->chamferEdges(edges, baseFace, baseDist, otherDist, node); });
}

// The radii and both kinds of setbacks are arrays of the same type, told apart by position alone,
// so the order must match that of the implementation. Their lengths are not compared with the
// number of edges here. An array that is too short or empty reaches the implementation as it is,
// and what comes of it is decided there.
ErrorStatus VxDb3dSolid::filletEdges(const VxArray<VxDbSubentId*>& edges, const VxArray<double>& radii,
                                     const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks)
{
  // As for chamfers, this id is needed for the call and then dropped.
  VxDbObjectId node;
  return vxStatusOf([&] { return imp()->filletEdges(edges, radii, startSetbacks, endSetbacks, node); });
}

// Serves callers that describe sections by loft profiles, while the forwarded overload above takes
// entities. The implementation works with the data inside the profiles, so they are unwrapped
// first, and then its own overload for such data is chosen by the types of the arrays.
ErrorStatus VxDb3dSolid::createLoftedSolid(const VxArray<VxDbLoftProfile*>& sections,
                                           const VxArray<VxDbLoftProfile*>& guides, VxDbLoftProfile* path,
                                           VxDbLoftOptions& options)
{
  // Gets the data behind a profile in two steps, because profileData belongs to the base class of
  // all profiles and the loft needs the derived type. The cast checks the type at run time and
  // gives null for data of another kind. Sections, guides and path all go through this function,
  // so a change here affects all three.
  const auto dataOf = [](const VxDbLoftProfile* profile) {
    return vxrxCast<VxDbLoftProfileData>(VxDb3dProfileData::profileData(profile));
  };
  // The arrays hold plain pointers to data that belongs elsewhere. Nothing is deleted when they go
  // out of scope, and the profiles have to exist until the loft has been built.
  VxArray<VxDbLoftProfileData*> sectionData, guideData;
  // The order of the sections is kept, since it determines how the loft runs from one to the next.
  // Each section adds exactly one entry, also if its data is of another kind: of three sections,
  // the second of which does not fit, the array has three entries with null in the middle.
  // Positions thus remain those of the caller's array.
  for (const VxDbLoftProfile* section : sections)
    sectionData.append(dataOf(section));
  // Guides are kept apart from the sections, as they have a different part in the loft. Two
  // sections without guides give arrays of 2 and 0 entries, so having no guides needs no special
  // case.
  for (const VxDbLoftProfile* guide : guides)
    guideData.append(dataOf(guide));
  // The path is a single profile, so it is converted right in the call instead of in a loop. The
  // lambda refers to the local arrays instead of copying them, which works because it has run by
  // the time the status is returned.
  return vxStatusOf([&] { return imp()->createLoftedSolid(sectionData, guideData, dataOf(path), options); });
}

// --- projected onto the solid's own body

ErrorStatus VxDb3dSolid::projectOnToSolid(const VxDbEntity* entity, const VxGeVector3d& direction,
                                          VxArray<VxDbEntity*>& results) const
{
  // The guard must be a named variable. It then lives to the end of the function, and the body
  // remains locked until the projection has finished and its status is known. A temporary would
  // unlock at the end of its own line, and the pointer would be used without a lock.
  const VxDbKelBodyLockGuard lock(*imp());
  // Unlike the functions above, this one calls a free function with the body instead of a member
  // of the implementation. The cast is needed because projectOnToBody takes a body that is not
  // const, whereas the guard is used for reading. Nothing is committed afterwards, in contrast to
  // getLockedWritableKELBody with commitWritableKELBody, so this is no place for changes to the
  // body. New entities are returned through `results`.
  return vxStatusOf([&] { return projectOnToBody(entity, const_cast<BODY*>(lock.body()), direction, results); });
}
