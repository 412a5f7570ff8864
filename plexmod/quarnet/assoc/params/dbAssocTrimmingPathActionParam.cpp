/*
 * Keeps a trimming curve as an edge reference, which the base class stores, together with its
 * projection vector and the side that stays. setTrimInfo replaces all three from one record, and
 * getTrimInfo builds a record for each edge with the same vector and side.
 */
#include "dbImpAssocTrimmingPathActionParam.h"

#include "convert/entityConversion.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"

using Velt::ErrorStatus;
using Param = VxDbAssocTrimmingPathActionParam;
using Imp = VxDbImpAssocTrimmingPathActionParam;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocTrimmingPathActionParam, VxDbImpAssocTrimmingPathActionParam)
QUARNET_FORWARD(ErrorStatus Param::setTrimInfo(const VxDbSurfaceTrimInfo* trim), setTrimInfo(trim))
QUARNET_FORWARD(ErrorStatus Param::getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const, getTrimInfo(trims))

ErrorStatus Imp::setTrimInfo(const VxDbSurfaceTrimInfo* trim)
{
  assertWriteEnabled();
  if (!trim)
    return Velt::InvalidInput;
  m_projection = trim->projVector();
  m_relation = trim->relation();
  VxArray<VxDbEdgeRef> curve;
  // With both subentity ids null, the reference stands for the whole tool entity and not for one
  // of its edges.
  curve.append(VxDbEdgeRef(trim->toolBodyId(), kNullSubentId, kNullSubentId));
  return setEdgeRefArray(curve, 0);
}

ErrorStatus Imp::getTrimInfo(VxArray<VxDbSurfaceTrimInfo>& trims) const
{
  VxArray<VxArray<VxDbEdgeRef>> groups;
  if (const ErrorStatus status = getEdgeRefArray(groups))
    return status;
  for (const VxArray<VxDbEdgeRef>& group : groups)
    for (const VxDbEdgeRef& edge : group)
    {
      VxDbSurfaceTrimInfo trim;
      trim.setTrimInfo(edge.entity(), m_projection, static_cast<VxDbSurfaceTrimInfo::TrimRelation>(m_relation));
      // An edge without an entity is constant geometry. A temporary entity is made from it,
      // converted to a kernel body for the record, and freed at the end of this block.
      if (edge.entity().isEmpty())
      {
        const std::unique_ptr<const VxDbEntity> constant(edge.createEntity());
        trim.adoptToolBody(vxdbEntity2KelEntity(constant.get()));
      }
      trims.append(trim);
    }
  return Velt::Ok;
}

void Imp::setRelation(Int32 relation)
{
  assertWriteEnabled();
  m_relation = relation;
}

ErrorStatus Imp::transformConstantGeometry(const VxGeMatrix3d& matrix)
{
  if (matrix.isEqualTo(VxGeMatrix3d::kIdentity))
    return Velt::Ok;
  assertWriteEnabled();
  // The base class does not know the projection, so it must be transformed here to keep its
  // direction relative to the constant curve.
  m_projection.transformBy(matrix);
  setChangedDirectlyStatusInParentAction();
  return VxDbImpAssocPathActionParam::transformConstantGeometry(matrix);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathActionParam::listFields(fields);
  fields.beginClass(L"VxDbAssocTrimmingPathActionParam");
  fields.version(90, UInt16(0));
  fields.value(10, m_projection);
  fields.valueAs<Int8>(90, m_relation);
}
