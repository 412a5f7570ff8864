// Converts profiles to entities that can be swept: flat faces to regions, bodies to their faces or the boundaries of
// these, polylines to the curves that they represent.

#include "body/dbImpModelerGeometry.h"
#include "body/entityFromKernel.h"
#include "bodyKinds.h"
#include "db3dProfileData.h"
#include "dbConvert.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbPolyline.h"
#include "flatOutline.h"
#include "geEntities.h"
#include "geUtil.h"
#include "kelTopo.h"
#include "namingKel.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Null stands for no face as well as for several, and appendBorders turns it into InvalidInput. So
// a body with several faces gives boundaries only if convertBody splits it first.
FACE* onlyFaceOf(VxDbImpModelerGeometry& owner)
{
  const VxDbKelBodyLockGuard lock(owner);
  VxArray<FACE*> faces;
  VxModeler::Query::getAllFaces(lock.body(), faces, false);
  return faces.length() == 1 ? faces[0] : nullptr;
}

// Returns the corners of an outline, each once. Fails if the outline does not bound a single flat area.
ErrorStatus getCorners(const FlatOutline& outline, VxGePoint3dArray& corners)
{
  for (const VxGePoint3d& corner : outline.corners)
  {
    // A triangle may come with four corners of which two coincide: A, B, C, C is reduced to A, B,
    // C. A repeated corner would give convertFlatFace a side without length.
    const bool isNew = std::none_of(corners.begin(), corners.end(),
                                    [&corner](const VxGePoint3d& other) { return other.isEqualTo(corner); });
    if (isNew)
      corners.append(corner);
  }
  VxGePlane plane;
  FlatOutline::Crossing crossing;
  if (corners.length() < 3)
    return Velt::Degenerate;
  // Three points always lie in a plane and their sides cannot cross, so both checks concern four
  // corners only.
  if (corners.length() == 4 && !VxGeUtil::getPlaneFromPoints(corners, VxGeContext::gTol.equalPoint(), plane))
    return Velt::NotPlanar;
  return corners.length() == 4 && outline.findCrossing(crossing) ? Velt::Degenerate : Velt::Ok;
}

}   // namespace

VxDb3dProfileData::Owner VxDb3dProfileData::cloneWith(std::unique_ptr<VxDbEntity> entity) const
{
  // The clone first has an entity of its own, which setEntity replaces. Its paths are still those
  // of this profile, so callers that make a different part must set them anew.
  Owner copy(vxrxCast<VxDb3dProfileData>(clone()));
  copy->setEntity(entity.release(), false);
  return copy;
}

// The kind of the entity decides which helper fills `made`. An entity that fits none of them gives
// success and an empty list. `made` owns the new profiles until all are ready, so a failure
// halfway deletes them and leaves `profiles` empty.
ErrorStatus VxDb3dProfileData::convertProfile(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                              VxArray<VxDb3dProfileData*>& profiles) const
{
  profiles.removeAll();
  if (!m_entity || !m_entity->isReadEnabled())
    return Velt::InvalidInput;
  Owners made;
  ErrorStatus status = Velt::Ok;
  FlatOutline outline;
  const BodyKind kind = bodyKindOf(m_entity);
  // A flat face is planar anyway, so keepPlanar simply cancels its boundaries here, while
  // convertBody has to test its faces.
  if (kind == BodyKind::Region || kind == BodyKind::Surface)
    status = convertBody(splitFaces, boundaries, keepPlanar, outerLoopOnly, made);
  else if (getFlatOutline(m_entity, outline))
    status = convertFlatFace(outline, boundaries && !keepPlanar, outerLoopOnly, made);
  else if (VxDb3dPolyline::cast(m_entity))
    convertPolyline(made);
  if (status)
    return status;
  for (Owner& profile : made)
  {
    profile->setOriginalEntityId(originalEntityId());
    profiles.append(profile.release());
  }
  return Velt::Ok;
}

// Returns no profiles if the body can be swept as it is.
ErrorStatus VxDb3dProfileData::convertBody(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                           Owners& made) const
{
  VxDbImpModelerGeometry& body = *VxDbImpModelerGeometry::getImpModelerGeometry(m_entity);
  const VxDbKelBodyLockGuard lock(body);
  VxArray<FACE*> faces;
  // A profile of a face is a single face already and needs no split.
  if (splitFaces && !isFace())
    if (const ErrorStatus status = VxModeler::Query::getAllFaces(lock.body(), faces, false))
      return status;
  const VxDbObjectId id = originalEntityId();
  VxArray<VxDbObjectId> ids;
  // Without a source object, `ids` stays empty, and appendBorders then joins the pieces as plain
  // curves instead of edges.
  if (!id.isNull())
    ids.append(id);

  // The list is empty if no split was requested and has one entry if a split would change nothing.
  // Either way the body is treated as a whole.
  if (faces.length() < 2)
  {
    if (!boundaries || (keepPlanar && isPlanar()))
      return Velt::Ok;
    if (!isFace())
      return appendBorders(body, onlyFaceOf(body), ids, outerLoopOnly, true, made);
    // m_entity only has the shape of the face, while the new paths must name edges of the body to
    // which the face belongs. So the loops are read from the source, where the face is found by
    // its subentity id.
    const VxDbObjectPointer<VxDbEntity> source(id);
    VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(source.object());
    if (!owner)
      return Velt::InvalidInput;
    return appendBorders(*owner, static_cast<FACE*>(owner->kelSubentPtr(m_paths.first().subentId())),
                         m_paths.first().objectIds(), outerLoopOnly, false, made);
  }

  const Owner pattern = cloneWith(nullptr);
  for (FACE* const face : faces)
  {
    const VxDbSubentId faceId = body.kelSubentId(face);
    // For a body with a flat and a curved face, boundaries together with keepPlanar copies the
    // flat face and takes only the curved one apart.
    if (boundaries && !(keepPlanar && VxModeler::Topo::VxKelFace(face).isPlanar()))
    {
      if (const ErrorStatus status = appendBorders(body, face, ids, outerLoopOnly, true, made))
        return status;
      continue;
    }
    VxDbEntity* copy = nullptr;
    if (const ErrorStatus status = body.copyFace(faceId, copy))
      return status;
    made.push_back(pattern->cloneWith(std::unique_ptr<VxDbEntity>(copy)));
    // Set even if empty, because the clone still has the paths of the whole body.
    VxArray<VxDbFullSubentPath> paths;
    if (!ids.isEmpty())
      paths.append(VxDbFullSubentPath(ids, faceId));
    made.back()->setSubentPathArray(paths);
    made.back()->setIsOkToDeleteSubent(true);
  }
  return Velt::Ok;
}

ErrorStatus VxDb3dProfileData::appendBorders(VxDbImpModelerGeometry& owner, const FACE* face,
                                             const VxArray<VxDbObjectId>& ids, bool outerLoopOnly, bool mayDelete,
                                             Owners& made) const
{
  // A null face leaves this empty and thus ends as InvalidInput.
  std::vector<LOOP*> loops;
  if (face)
    PersSubentNaming::KELInterface::getAllFaceLoops(face, loops);
  if (loops.empty())
    return Velt::InvalidInput;
  // Relies on getAllFaceLoops to list the outer loop first.
  if (outerLoopOnly)
    loops.resize(1);
  const Owner pattern = cloneWith(nullptr);
  // The face paths of the source do not belong to the new edges, and join rejects profiles whose
  // face paths and paths differ in number.
  pattern->m_facePaths.removeAll();
  for (const LOOP* const loop : loops)
  {
    std::vector<EDGE*> edges;
    PersSubentNaming::KELInterface::getAllLoopEdges(loop, edges);
    Owners pieces;
    VxArray<VxDb3dProfileData*> given, joined;
    for (EDGE* const edge : edges)
    {
      std::unique_ptr<VxDbEntity> curve = entityOf(edge);
      if (!curve)
        return Velt::InvalidInput;
      pieces.push_back(pattern->cloneWith(std::move(curve)));
      VxArray<VxDbFullSubentPath> paths;
      if (!ids.isEmpty())
        paths.append(VxDbFullSubentPath(ids, owner.kelSubentId(edge)));
      pieces.back()->setSubentPathArray(paths);
      given.append(pieces.back().get());
    }
    // Pieces with paths are joined as edges, those without as curves, so exactly one of the two
    // flags is set.
    if (const ErrorStatus status = mergeProfileData(given, !ids.isEmpty(), ids.isEmpty(), joined))
      return status;
    Owners chains(joined.begin(), joined.end());
    if (chains.size() != 1)
      continue;
    made.push_back(std::move(chains.front()));
    made.back()->m_mergedFrom.removeAll();   // the pieces are deleted here
    made.back()->setIsOkToDeleteSubent(mayDelete);
  }
  return Velt::Ok;
}

ErrorStatus VxDb3dProfileData::convertFlatFace(const FlatOutline& outline, bool boundaries, bool outerLoopOnly,
                                               Owners& made) const
{
  VxGePoint3dArray corners;
  if (const ErrorStatus status = getCorners(outline, corners))
    return status;
  std::vector<std::unique_ptr<VxDbLine>> sides;
  std::vector<const VxDbEntity*> curves;
  for (int i = 0; i < corners.length(); ++i)
  {
    // The remainder closes the outline: with four corners, the last side runs from corner 3 to
    // corner 0.
    sides.push_back(std::make_unique<VxDbLine>(corners[i], corners[(i + 1) % corners.length()]));
    curves.push_back(sides.back().get());
  }
  RegionOwners regions;
  if (const ErrorStatus status = createRegionsFromCurves(curves, regions))
    return status;
  const Owner pattern = cloneWith(nullptr);
  for (std::unique_ptr<VxDbRegion>& region : regions)
  {
    if (!boundaries)
    {
      made.push_back(pattern->cloneWith(std::move(region)));
      continue;
    }
    // The region is new and in no drawing, so its borders get no ids and therefore no paths.
    VxDbImpModelerGeometry& area = *VxDbImpModelerGeometry::getImpModelerGeometry(region.get());
    if (const ErrorStatus status =
          pattern->appendBorders(area, onlyFaceOf(area), VxArray<VxDbObjectId>(), outerLoopOnly, false, made))
      return status;
  }
  return Velt::Ok;
}

// Converts a straight polyline to a line, and the control polygon of a smooth curve to that curve.
void VxDb3dProfileData::convertPolyline(Owners& made) const
{
  const auto* const polyline = VxDb3dPolyline::cast(m_entity);
  VxGeCurve3d* geometry = nullptr;
  polyline->getGelibCurve(geometry);
  const std::unique_ptr<VxGeCurve3d> curve(geometry);
  VxGeLine3d line;
  VxGePoint3d start, end;
  if (!curve)
    return;
  // Vertices at x = 0, 1 and 3 on one axis give a single line from 0 to 3. Coinciding ends are
  // excluded because the line would have no length.
  if (curve->isLinear(line) && curve->hasStartPoint(start) && curve->hasEndPoint(end) && !start.isEqualTo(end))
    made.push_back(cloneWith(std::make_unique<VxDbLine>(start, end)));
  else if (polyline->polyType() != VxDb::kSimplePoly)
  {
    VxDbCurve* smooth = nullptr;
    if (!vxdbConvertGelibCurveToVxDbCurve(curve.get(), smooth))
      made.push_back(cloneWith(std::unique_ptr<VxDbEntity>(smooth)));
  }
}

VxDbEntity* makeProfileEntityCopy(const VxDbEntity* entity)
{
  if (!entity || !entity->isReadEnabled())
    return nullptr;
  // The cast does not endanger the original, since the profile works on a copy.
  VxDb3dProfileData profile(const_cast<VxDbEntity*>(entity), true);
  VxArray<VxDb3dProfileData*> converted;
  profile.convertProfile(false, false, false, false, converted);
  const std::vector<std::unique_ptr<VxDb3dProfileData>> owners(converted.begin(), converted.end());
  // The list is empty if the copy needs no conversion or cannot be converted; the copy itself is
  // then returned.
  VxDb3dProfileData& kept = owners.empty() ? profile : *owners.front();
  // Otherwise the destructor of the profile would delete the entity that the caller receives.
  kept.setIsOwnerOfEntity(false);
  kept.entity()->impEntity()->setThickness(0);
  return kept.entity();
}
