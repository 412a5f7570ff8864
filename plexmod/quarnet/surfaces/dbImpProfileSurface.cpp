/*
 * Keeps the stored profile in step with its surface when that moves, hands out copies of it, and
 * reports a changed size to the action that made the surface.
 */
#include "dbImpProfileSurface.h"

#include "assocActionBody.h"
#include "geUtil.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpProfileSurface::transformBy(const VxGeMatrix3d& matrix)
{
  if (staysInPlace())
    return Velt::Ok;
  if (const ErrorStatus status = VxDbImpSurface::transformBy(matrix))
    return status;
  transformInputs(matrix);
  const ErrorStatus status = m_profile ? m_profile->transformBy(matrix) : Velt::Ok;
  // The newest move is multiplied in from the left, so after move A and then move B the matrix
  // holds B * A.
  if (m_profile && !status)
    m_profileTransform.preMultBy(matrix);
  return status;
}

void VxDbImpProfileSurface::getCreationEntities(VxArray<VxDbEntity*>& entities)
{
  entities.removeAll();
  // The caller owns the clone; without a profile the list stays empty.
  if (VxDbEntity* const copy = m_profile ? VxDbEntity::cast(m_profile->clone()) : nullptr)
    entities.append(copy);
}

void VxDbImpProfileSurface::tellAction(const wchar_t* valueName, double value)
{
  double present = 0;
  VxString expression, evaluatorId;
  if (isResident() &&
      !VxDbAssocActionBodyUtils::getCreationActionDoubleParam(self(), valueName, present, expression, evaluatorId) &&
      !fuzzeq(present, value))
    VxDbAssocActionBodyUtils::setCreationActionDoubleParam(self(), valueName, value, VxString(), VxString());
}

void VxDbImpProfileSurface::listFields(VxDbFields& fields)
{
  const VxDb::FilerType type = fields.filerType();
  // Filers that deal only with object ids or purging get no inputs.
  if (type != VxDb::kIdXlateFiler && type != VxDb::kIdFiler && type != VxDb::kPurgeFiler)
    listInputs(fields);
}
