/*
 * Puts the public revolve options on top of a VxDbImpRevolveOptions record and splits the result
 * of its profile check into separate flags.
 */
#include "dbRevolveOptions.h"

#include "dbImpRevolveOptions.h"
#include "optionsClass.h"

QUARNET_DEFINE_OPTIONS(VxDbRevolveOptions, VxDbImpRevolveOptions)

QUARNET_OPTION(double, VxDbRevolveOptions, draftAngle, setDraftAngle)
QUARNET_OPTION(double, VxDbRevolveOptions, twistAngle, setTwistAngle)
QUARNET_OPTION(bool, VxDbRevolveOptions, closeToAxis, setCloseToAxis)

Velt::ErrorStatus VxDbRevolveOptions::checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                        const VxGeVector3d& axis, bool& closed, bool& endPointsOnAxis,
                                                        bool& planar, bool displayErrorMessages)
{
  RevolveProfileShape shape;
  const Velt::ErrorStatus status = m_imp->checkRevolveCurve(profile, axisPoint, axis, shape, displayErrorMessages);
  // The flags are copied whatever the status is, so after a failed check they show what shape held
  // when the check returned.
  closed = shape.isClosed;
  endPointsOnAxis = shape.endsOnAxis;
  planar = shape.isPlanar;
  return status;
}
