/*
 * Builds the sheet body of an extrusion from a profile, a vector and sweep options, and files and
 * lists these inputs. Creating and changing keep the same order: the body is made from local
 * values first, and the fields and the old body are replaced only when that has succeeded. Changes
 * of height or options run through setExtrude and can then be passed on to the action that made
 * the surface.
 */
#include "dbImpExtrudedSurface.h"

#include "assoc/actionParamNames.h"
#include "convert/embeddedEntity.h"
#include "hostHelpers.h"
#include "profileBodies.h"
#include "profiles/db3dProfileData.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpExtrudedSurface::createExtrudedSurface(const VxDbEntity* profile, const VxGeVector3d& vector,
                                                          const VxDbImpSweepOptions& options)
{
  std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(profile));
  if (!copy)
    return Velt::InvalidInput;
  VxDbImpSweepOptions record = options;
  // A surface needs a sheet, so the solid flag of the caller is overruled and also stored as
  // false.
  record.solid = false;
  KelOwner<BODY> body;
  // This step works on the record and the copy, and just these two are stored. setExtrude does not
  // repeat it but starts from the stored results.
  ErrorStatus status = record.prepareSweepEntities(copy.get(), nullptr);
  if (!status)
    status = createSweptBody(record, copy.get(), nullptr, vector, body);
  if (status)
    return status;
  assertWriteEnabled();
  m_options = record;
  m_vector = vector;
  m_profile = std::move(copy);
  return setDoubleSidedBody(std::move(body));
}

// Both values are taken by copy, because callers pass the fields of this object and the options
// are changed before the sweep is known to succeed.
ErrorStatus VxDbImpExtrudedSurface::setExtrude(VxGeVector3d vector, VxDbImpSweepOptions options)
{
  options.solid = false;
  KelOwner<BODY> body;
  if (m_profile)
    if (const ErrorStatus status = createSweptBody(options, m_profile.get(), nullptr, vector, body))
      return status;
  assertWriteEnabled();
  m_vector = vector;
  m_options = options;
  return m_profile ? setDoubleSidedBody(std::move(body)) : Velt::Ok;
}

ErrorStatus VxDbImpExtrudedSurface::setHeight(double height, bool tellsAction)
{
  // Only the length changes: the vector (0, 0, 5) with a height of 8 becomes (0, 0, 8).
  const ErrorStatus status = setExtrude(m_vector.normal() * height, m_options);
  if (!status && tellsAction)
    tellAction(ActionParam::kExtrusionHeight, m_vector.length());
  return status;
}

ErrorStatus VxDbImpExtrudedSurface::setSweepOptions(const VxDbImpSweepOptions& options, bool tellsAction)
{
  const ErrorStatus status = setExtrude(m_vector, options);
  // Of all the options, only the taper angle is handed to the action.
  if (!status && tellsAction)
    tellAction(ActionParam::kExtrusionTaperAngle, m_options.draftAngle);
  return status;
}

void VxDbImpExtrudedSurface::transformInputs(const VxGeMatrix3d& matrix)
{
  m_vector.transformBy(matrix);
  m_options.transformBy(matrix);
}

// Binary and tagged data have the same fields in different order.
void VxDbImpExtrudedSurface::listInputs(VxDbFields& fields)
{
  if (!fields.beginClass(L"VxDbExtrudedSurface"))
    return;
  const bool isTagged = fields.dxfFiler() != nullptr;
  if (isTagged)
    listEmbeddedEntity(fields, 90, 90, m_profile);
  else
    m_options.listFields(fields, *self());
  fields.value(10, m_vector);
  fields.value(40, m_profileTransform);
  if (isTagged)
    m_options.listFields(fields, *self());
  else
    listEmbeddedEntity(fields, 90, 90, m_profile);
}

void VxDbImpExtrudedSurface::list()
{
  enum TextId { HeightLabel = 9566, HeightLine = 9534, TaperLabel = 9567, TaperLine = 9549 };
  listSurfaceCommon();
  // The format comes from the resources, so it must take a string followed by a double.
  aprintf(loadResourceString(HeightLine).c_str(), loadResourceString(HeightLabel).c_str(), m_vector.length());
  aprintf(loadResourceString(TaperLine).c_str(), loadResourceString(TaperLabel).c_str(), m_options.draftAngle);
  listAssociativity();
}
