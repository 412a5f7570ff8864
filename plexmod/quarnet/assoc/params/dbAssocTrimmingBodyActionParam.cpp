/*
 * Keeps a trimming surface as a face reference, which the base class stores, and one number for
 * the side that stays. The public methods forward to the implementation class, where setTrimInfo
 * splits a record into these two and getTrimInfo joins them again.
 */
#include "dbAssocTrimmingBodyActionParam.h"

#include "dbImpAssocTrimmingBodyActionParam.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"

using Velt::ErrorStatus;
using Imp = VxDbImpAssocTrimmingBodyActionParam;
using Param = VxDbAssocTrimmingBodyActionParam;
using Relation = VxDbSurfaceTrimInfo::TrimRelation;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocTrimmingBodyActionParam, VxDbImpAssocTrimmingBodyActionParam)

QUARNET_FORWARD(ErrorStatus Param::setTrimInfo(const VxDbSurfaceTrimInfo* trim), setTrimInfo(trim))
QUARNET_FORWARD(ErrorStatus Param::getTrimInfo(VxDbSurfaceTrimInfo& trim) const, getTrimInfo(trim))

ErrorStatus Imp::setTrimInfo(const VxDbSurfaceTrimInfo* trim)
{
  if (!trim)
    return Velt::InvalidInput;
  // The old face and its dependencies go only after the null check, so a null record leaves the
  // parameter as it was.
  makeParamEmpty(true);
  assertWriteEnabled();
  m_relation = trim->relation();
  return setFaceRef(VxDbFaceRef(trim->toolBodyId(), trim->faceSubentId()), true, false, 0);
}

ErrorStatus Imp::getTrimInfo(VxDbSurfaceTrimInfo& trim) const
{
  VxArray<VxDbFaceRef> faces;
  const ErrorStatus status = getFaceRef(faces);
  // An empty parameter also ends here, with Ok, so the status alone does not tell whether trim was
  // filled.
  if (status || faces.isEmpty())
    return status;
  const auto relation = static_cast<Relation>(m_relation);
  if (dependency().isNull())
    trim.setTrimInfo(body(false), relation, faces[0].subentId());
  else
    trim.setTrimInfo(VxDbCompoundObjectId(dependentOnLeafObject()), relation, faces[0].subentId());
  return Velt::Ok;
}

void Imp::listFields(VxDbFields& fields)
{
  // The base fields come first, and files depend on this order.
  VxDbImpAssocFaceActionParam::listFields(fields);
  fields.beginClass(L"VxDbAssocTrimmingBodyActionParam");
  fields.version(90, UInt16(0));
  fields.valueAs<Int8>(280, m_relation);
}
