// dbSurfaceTrimInfo.h
//
// One tool that trims a surface, and which side of it stays: a curve, projected onto the surface along a vector, or the
// face of a surface or region. The tool is an entity of a drawing or a kernel body; naming one forgets the other.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <memory>

class ENTITY;

class QUARNET_API VxDbSurfaceTrimInfo
{
public:
  // The side to which the tool's normal points; of a curve its left, seen against the projection.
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
  // The body that was given, which stays the giver's; or one of the entity as it was at the first call, which belongs to
  // this record and its later copies. Null when the entity gives none.
  ENTITY* toolBody() const;
  void setToolBody(ENTITY* toolBody);
  void adoptToolBody(ENTITY* toolBody);   // the same, and the body is deleted with the last copy of the record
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
