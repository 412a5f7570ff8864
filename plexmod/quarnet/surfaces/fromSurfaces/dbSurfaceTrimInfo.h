// dbSurfaceTrimInfo.h
//
// A tool that trims a surface, and the side of it that is kept. The tool is a curve, which is projected onto the surface
// along a vector, or a face of a surface or region. It is given as an entity of a drawing or as a kernel body; setting one
// clears the other.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <memory>

class ENTITY;

class QUARNET_API VxDbSurfaceTrimInfo
{
public:
  // kKeepNormalSide is the side to which the normal of the face points. For a curve it is the left side as seen by a viewer who
  // looks against the direction of projection.
  enum TrimRelation : Int32 { kKeepNormalSide = 0, kKeepOtherSide = 1 };

  VxDbSurfaceTrimInfo() = default;
  virtual ~VxDbSurfaceTrimInfo() = default;
  VxDbSurfaceTrimInfo(const VxDbSurfaceTrimInfo&) = default;
  VxDbSurfaceTrimInfo& operator=(const VxDbSurfaceTrimInfo&) = default;

  void setTrimInfo(const VxDbCompoundObjectId& toolBodyId, const VxGeVector3d& projVector, TrimRelation relation);
  void setTrimInfo(ENTITY* toolBody, const VxGeVector3d& projVector, TrimRelation relation);
  void setTrimInfo(const VxDbCompoundObjectId& toolBodyId, TrimRelation relation, const VxDbSubentId& faceSubentId);
  void setTrimInfo(ENTITY* toolBody, TrimRelation relation, const VxDbSubentId& faceSubentId);

  bool isCurve() const { return m_isCurve; }
  // Returns the body that was set, which still belongs to whoever set it. If the tool was given as an entity, returns the body that
  // the entity had at the first call, owned by this record and its later copies. Null if the entity has no body.
  ENTITY* toolBody() const;
  void setToolBody(ENTITY* toolBody);
  void adoptToolBody(ENTITY* toolBody);   // like setToolBody, but the last copy of the record deletes the body
  VxDbCompoundObjectId toolBodyId() const { return m_toolBodyId; }
  void setToolBodyId(const VxDbCompoundObjectId& toolBodyId);
  TrimRelation relation() const { return m_relation; }
  void setRelation(TrimRelation relation) { m_relation = relation; }
  const VxGeVector3d& projVector() const { return m_projVector; }
  void setProjVector(const VxGeVector3d& projVector) { m_projVector = projVector; }
  VxDbSubentId faceSubentId() const { return m_faceSubentId; }

private:
  bool m_isCurve = false;
  VxGeVector3d m_projVector;
  VxDbCompoundObjectId m_toolBodyId;
  VxDbSubentId m_faceSubentId;
  mutable std::shared_ptr<ENTITY> m_toolBody;
  TrimRelation m_relation = kKeepNormalSide;
};
