/*
 * Builds the sheet body of a revolution from a profile, an axis with an angle, and options, and
 * files and lists these inputs. The body is made from local values first, and the fields change
 * only once it exists. The start angle is applied a single time, at creation, by turning the
 * stored profile; later rebuilds through setRevolve start from that turned profile.
 */
#include "dbImpRevolvedSurface.h"

#include "assoc/actionParamNames.h"
#include "convert/embeddedEntity.h"
#include "dbConvert.h"
#include "geEntities.h"
#include "hostHelpers.h"
#include "profileBodies.h"
#include "profileChecks.h"
#include "profiles/db3dProfileData.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpRevolvedSurface::createRevolvedSurface(const VxDbEntity* profile, Turn turn, double startAngle,
                                                          const VxDbImpRevolveOptions& options)
{
  std::unique_ptr<VxDbEntity> copy(makeProfileEntityCopy(profile));
  RevolveProfileShape shape;
  if (!copy)
    return Velt::InvalidInput;
  if (const ErrorStatus status = options.checkRevolveCurve(copy.get(), turn.point, turn.axis, shape, false))
    return status;
  // Another point on the same axis describes the same rotation, so this changes neither the start
  // turn nor the sweep. The new point is the one that gets stored.
  turn.point = getAxisPointNearProfile(*copy, turn.point, turn.axis);
  // With a start angle of pi/2 and a turn of pi, the copy is first rotated by pi/2 and then swept
  // by pi from there.
  ErrorStatus status =
    startAngle == 0 ? Velt::Ok : copy->transformBy(VxGeMatrix3d::rotation(startAngle, turn.axis, turn.point));
  VxDbImpRevolveOptions record = options;
  record.solid = false;
  KelOwner<BODY> body;
  if (!status)
    status = createRevolvedBody(record, copy.get(), turn.point, turn.axis, turn.angle, body);
  if (status)
    return status;
  assertWriteEnabled();
  m_options = record;
  m_turn = turn;
  m_startAngle = startAngle;
  m_profile = std::move(copy);
  return setDoubleSidedBody(std::move(body));
}

// The start angle is left out on purpose of the values used here: the profile already contains it,
// and applying it again would turn the profile twice. Without a profile the values are only
// stored.
ErrorStatus VxDbImpRevolvedSurface::setRevolve(Turn turn, VxDbImpRevolveOptions options)
{
  options.solid = false;
  KelOwner<BODY> body;
  if (m_profile)
    if (const ErrorStatus status =
          createRevolvedBody(options, m_profile.get(), turn.point, turn.axis, turn.angle, body))
      return status;
  assertWriteEnabled();
  m_turn = turn;
  m_options = options;
  return m_profile ? setDoubleSidedBody(std::move(body)) : Velt::Ok;
}

ErrorStatus VxDbImpRevolvedSurface::setRevolveAngle(double angle, bool tellsAction)
{
  // The point and the axis are passed on unchanged, so only the sweep changes and the start of the
  // surface stays where it is.
  const ErrorStatus status = setRevolve({m_turn.point, m_turn.axis, angle}, m_options);
  if (!status && tellsAction)
    tellAction(ActionParam::kRevolveAngle, angle);
  return status;
}

// In a mirror the same angle turns the other way.
void VxDbImpRevolvedSurface::transformInputs(const VxGeMatrix3d& matrix)
{
  m_turn.point.transformBy(matrix);
  m_turn.axis.transformBy(matrix);
  // Take the axis (0, 0, 1) and a mirror that flips x. The matrix leaves the axis alone, but a
  // turn from +x to +y becomes one from -x to +y, which runs clockwise about z. About (0, 0, -1)
  // the same positive angle is right again.
  if (matrix.det() < 0)
    m_turn.axis.negate();
}

// Binary and tagged data have the same fields in different order.
void VxDbImpRevolvedSurface::listInputs(VxDbFields& fields)
{
  if (!fields.beginClass(L"VxDbRevolvedSurface"))
    return;
  const bool isTagged = fields.dxfFiler() != nullptr;
  if (isTagged)
    listEmbeddedEntity(fields, 90, 90, m_profile);
  else
    m_options.listFields(fields);
  fields.value(10, m_turn.point);
  fields.value(11, m_turn.axis);
  fields.value(40, m_turn.angle);
  fields.value(41, m_startAngle);
  fields.value(42, m_profileTransform);
  if (isTagged)
    m_options.listFields(fields);
  else
    listEmbeddedEntity(fields, 90, 90, m_profile);
}

void VxDbImpRevolvedSurface::list()
{
  enum TextId { AngleLine = 9583, VectorLine = 9537, StartLabel = 9570, AngleLabel = 9571, AxisLabel = 9572 };
  listSurfaceCommon();
  aprintf(loadResourceString(AngleLine).c_str(), loadResourceString(StartLabel).c_str(), m_startAngle);
  aprintf(loadResourceString(AngleLine).c_str(), loadResourceString(AngleLabel).c_str(), m_turn.angle);
  // The axis need not have unit length as stored. It is normalized and shown in the coordinate
  // system of the user.
  const VxGeVector3d axis = getWcsToUcsMatrix() * m_turn.axis.normal();
  aprintf(loadResourceString(VectorLine).c_str(), loadResourceString(AxisLabel).c_str(), axis.x, axis.y, axis.z);
  listAssociativity();
}
