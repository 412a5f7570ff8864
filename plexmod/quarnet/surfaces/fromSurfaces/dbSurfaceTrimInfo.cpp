/*
 * Records the tool of a surface trim and fetches its kernel body on demand. The setTrimInfo
 * overloads store the kind of tool and the side to keep, then pass the tool to setToolBodyId or
 * setToolBody, each of which clears what the other stores. toolBody() converts the entity at the
 * first call and keeps the result until a setter replaces it, so later changes to the entity are
 * not seen.
 */
#include "dbSurfaceTrimInfo.h"

#include "assocGeomRef.h"
#include "bodyKinds.h"
#include "convert/entityConversion.h"
#include "dbCurves.h"
#include "kernel/kelOwner.h"

namespace {

// Returns the kernel body of a tool as it is now: transformed if the entity lies within blocks, and during a drag that
// of the dragged copy. Null if the entity is no curve or, for a face tool, no surface or region.
ENTITY* presentBodyOf(const VxDbCompoundObjectId& id, bool isCurve)
{
  const std::unique_ptr<const VxDbEntity> tool(isCurve ? VxDbEdgeRef(id, kNullSubentId, kNullSubentId).createEntity()
                                                       : VxDbFaceRef(id, kNullSubentId).createEntity());
  const BodyKind kind = bodyKindOf(tool.get());
  const bool isTool =
    isCurve ? VxDbCurve::cast(tool.get()) != nullptr : kind == BodyKind::Surface || kind == BodyKind::Region;
  return isTool ? vxdbEntity2KelEntity(tool.get()) : nullptr;
}

}   // namespace

void VxDbSurfaceTrimInfo::setTrimInfo(const VxDbCompoundObjectId& toolBodyId, const VxGeVector3d& projVector,
                                      TrimRelation relation)
{
  m_isCurve = true;
  m_projVector = projVector;
  m_relation = relation;
  setToolBodyId(toolBodyId);
}

void VxDbSurfaceTrimInfo::setTrimInfo(ENTITY* toolBody, const VxGeVector3d& projVector, TrimRelation relation)
{
  // This must come first: it ends in setToolBodyId, which would clear a body that had already been
  // set.
  setTrimInfo(VxDbCompoundObjectId(), projVector, relation);
  setToolBody(toolBody);
}

void VxDbSurfaceTrimInfo::setTrimInfo(const VxDbCompoundObjectId& toolBodyId, TrimRelation relation,
                                      const VxDbSubentId& faceSubentId)
{
  m_isCurve = false;
  m_relation = relation;
  m_faceSubentId = faceSubentId;
  setToolBodyId(toolBodyId);
}

void VxDbSurfaceTrimInfo::setTrimInfo(ENTITY* toolBody, TrimRelation relation, const VxDbSubentId& faceSubentId)
{
  setTrimInfo(VxDbCompoundObjectId(), relation, faceSubentId);
  setToolBody(toolBody);
}

ENTITY* VxDbSurfaceTrimInfo::toolBody() const
{
  // Only a body that was found is kept. After a null result, the next call tries the conversion
  // again.
  if (!m_toolBody && !m_toolBodyId.isEmpty())
    m_toolBody.reset(presentBodyOf(m_toolBodyId, m_isCurve), DeleteKelEntity());
  return m_toolBody.get();
}

void VxDbSurfaceTrimInfo::setToolBody(ENTITY* toolBody)
{
  // The pointer shares ownership with an empty one, so it returns the body but no copy of the
  // record ever deletes it.
  m_toolBody = std::shared_ptr<ENTITY>(std::shared_ptr<void>(), toolBody);
  m_toolBodyId.setNull();
}

void VxDbSurfaceTrimInfo::adoptToolBody(ENTITY* toolBody)
{
  m_toolBody.reset(toolBody, DeleteKelEntity());
  m_toolBodyId.setNull();
}

void VxDbSurfaceTrimInfo::setToolBodyId(const VxDbCompoundObjectId& toolBodyId)
{
  m_toolBodyId = toolBodyId;
  m_toolBody.reset();
}
