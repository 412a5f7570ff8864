// Conversion of profiles to references to geometry, and back.

#include "assocGeomRef.h"
#include "db3dProfile.h"
#include "dbCurves.h"
#include "dbFaces.h"

using Velt::ErrorStatus;

ErrorStatus VxDb3dProfileData::getPathRef(VxDbPathRef& path) const
{
  VxArray<VxDbEdgeRef> edges;
  const VxDbObjectId id = originalEntityId();
  const VxRxClass* const source = id.objectClass();
  const auto isSource = [source](const VxRxClass* kind) { return source && source->isDerivedFrom(kind); };
  // The order of the profile is kept, and a face belongs to the edge with the same index. There
  // may be no faces at all.
  if (isSubent())
    for (int i = 0; i < m_paths.length(); ++i)
    {
      edges.append(VxDbEdgeRef(m_paths[i]));
      if (i < m_facePaths.length())
        edges.last().setFaceSubentity(m_facePaths[i].subentId());
    }
  else if (isSource(VxDbFace::desc()) || isSource(VxDbSolid::desc()) || isSource(VxDbTrace::desc()))
    edges.append(VxDbEdgeRef(m_entity));
  else if (isSource(VxDbCurve::desc()))
    edges.append(VxDbEdgeRef(VxDbFullSubentPath(m_paths.first().objectIds(), VxDbSubentId())));
  // Without a known source, `edges` is empty and the result is an empty reference, still with Ok.
  path = VxDbPathRef(edges);
  return Velt::Ok;
}

ErrorStatus VxDb3dProfileData::getVertexRef(VxDbVertexRef& vertex) const
{
  const VxDbObjectId id = originalEntityId();
  const VxRxClass* const source = id.objectClass();
  // The three cases go from the most specific to the least: a part of a body, a point object in
  // the drawing, and finally a bare position that refers to no object.
  if (isSubent() || isVertex())
    vertex = VxDbVertexRef(m_paths.last());
  else if (source && source->isDerivedFrom(VxDbPoint::desc()))
    vertex = VxDbVertexRef(VxDbCompoundObjectId(m_paths.first().objectIds()), VxDbSubentId(), VxGePoint3d());
  else if (const auto* const point = VxDbPoint::cast(m_entity))
    vertex = VxDbVertexRef(point->position());
  return Velt::Ok;
}

// The type of the entity decides: a point gives a vertex reference, a curve a path reference, and
// others give null.
VxDbGeomRef* VxDb3dProfileData::geomRef() const
{
  if (VxDbPoint::cast(m_entity))
  {
    auto vertex = std::make_unique<VxDbVertexRef>();
    return getVertexRef(*vertex) ? nullptr : vertex.release();
  }
  if (VxDbCurve::cast(m_entity))
  {
    auto path = std::make_unique<VxDbPathRef>();
    return getPathRef(*path) ? nullptr : path.release();
  }
  return nullptr;
}

VxDb3dProfileData* VxDb3dProfileData::getProfileData(const VxArray<VxDbPathRef>& paths)
{
  Owners pieces;
  for (const VxDbPathRef& path : paths)
  {
    VxDb3dProfile piece;
    // A status of zero means success. The data is moved out of the temporary profile, which would
    // otherwise delete it.
    if (!piece.set(path))
      pieces.push_back(std::move(piece.m_data));
  }
  Owner merged;
  // The status can be ignored, because `merged` stays null on failure. The pieces are deleted by
  // mergeIntoOne unless a single one is passed through.
  mergeIntoOne(std::move(pieces), merged);
  return merged.release();
}
