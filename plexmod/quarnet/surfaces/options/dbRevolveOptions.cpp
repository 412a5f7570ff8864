#include "dbRevolveOptions.h"

#include "dbImpRevolveOptions.h"
#include "moduleClass.h"

VxDbRevolveOptions::VxDbRevolveOptions() : m_imp(new VxDbImpRevolveOptions)
{}
VxDbRevolveOptions::VxDbRevolveOptions(const VxDbRevolveOptions& other) : m_imp(new VxDbImpRevolveOptions(*other.m_imp))
{}
VxDbRevolveOptions::~VxDbRevolveOptions() = default;

VxDbRevolveOptions& VxDbRevolveOptions::operator=(const VxDbRevolveOptions& other)
{
  *m_imp = *other.m_imp;
  return *this;
}

QUARNET_OPTION(double, VxDbRevolveOptions, draftAngle, setDraftAngle)
QUARNET_OPTION(double, VxDbRevolveOptions, twistAngle, setTwistAngle)
QUARNET_OPTION(bool, VxDbRevolveOptions, closeToAxis, setCloseToAxis)

Velt::ErrorStatus VxDbRevolveOptions::checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                        const VxGeVector3d& axis, bool& closed, bool& endPointsOnAxis,
                                                        bool& planar, bool displayErrorMessages)
{
  RevolveProfileShape shape;
  const Velt::ErrorStatus status = m_imp->checkRevolveCurve(profile, axisPoint, axis, shape, displayErrorMessages);
  closed = shape.isClosed;
  endPointsOnAxis = shape.endsOnAxis;
  planar = shape.isPlanar;
  return status;
}
