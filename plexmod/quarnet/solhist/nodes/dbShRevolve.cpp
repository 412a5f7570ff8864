/*
 * Keeps the inputs of a revolved solid, which are a profile, an axis and angles, and builds,
 * stores and lists them. Most setters change one input and have the body remade with it, while
 * setRevolve changes several for a single build. Grips work on a view of the inputs in which the
 * axis is adapted to a mirrored step, and the stored axis is put back before the result is used.
 */
#include "dbConvert.h"
#include "dbImpShRevolve.h"
#include "hostHelpers.h"
#include "solhist/shEvaluation.h"
#include "stepTexts.h"
#include "surfaces/fromProfiles/profileBodies.h"

using Velt::ErrorStatus;

ErrorStatus ShRevolveInputs::build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile)
{
  // Filled by the check below, and needed afterwards to tell whether the profile is closed.
  RevolveProfileShape shape;
  if (const ErrorStatus status =
        VxDbImpRevolveOptions::checkRevolveCurve(profile.get(), axisPoint, direction, shape, false))
  {
    NodeEvalScope::report(Velt::ProfileRefused);
    return status;
  }
  options.solid = true;
  // An open profile encloses no area, so a solid needs it closed towards the axis. The operator
  // only switches this on: a closed profile keeps the caller's choice.
  options.closeToAxis |= !shape.isClosed;
  return createRevolvedBody(options, profile.get(), axisPoint, direction, angle, body, &numberedProfile);
}

void ShRevolveInputs::listFields(VxDbFields& fields, VxDbObject&)
{
  fields.beginClass(L"VxDbShRevolve");
  listFormatVersion(fields);
  fields.required(10, axisPoint);
  fields.required(11, direction);
  fields.required(40, angle);
  fields.required(41, startAngle);
  // Tagged data hold the profile before the options, binary data after them. Both orders belong to
  // the file formats, so the two calls cannot be merged.
  if (fields.dxfFiler())
    profile.listFields(fields, 92);
  options.listFields(fields);
  if (fields.dwgFiler())
    profile.listFields(fields, 92);
}

ShRevolveInputs VxDbImpShRevolve::seenInputs() const
{
  ShRevolveInputs seen = inputs();
  // A negative determinant means that the transform mirrors the step, which reverses the sense of
  // the turn. Reversing the axis makes up for it: under a scale of (-1, 1, 1) the determinant is
  // -1, and direction (0, 0, 1) is seen as (0, 0, -1).
  if (transform().det() < 0)
    seen.direction.negate();
  return seen;
}

ErrorStatus VxDbImpShRevolve::getGrips(const GripView& view, GripRecords& grips) const
{
  return seenInputs().getGrips(view, grips);
}

ErrorStatus VxDbImpShRevolve::moveGrips(const GripDrag& drag)
{
  // The drag is applied to the same view of the inputs from which getGrips made the grips.
  ShRevolveInputs next = seenInputs();
  if (const ErrorStatus status = next.moveGrips(drag))
    return status;
  // Without this, a mirrored step would store the reversed axis and turn the other way after each
  // drag.
  next.direction = inputs().direction;
  return remake(std::move(next), true);
}

void VxDbImpShRevolve::list() const
{
  double axis[] = {inputs().direction.x, inputs().direction.y, inputs().direction.z};
  // Converts the array in place, which is why the direction was copied out of the inputs.
  cvwtuv(axis);
  printLabelled(StepText::TextLine, StepText::Shape, loadResourceString(StepText::Revolution));
  printLabelled(StepText::TurnLine, StepText::StartAngle, inputs().startAngle);
  printLabelled(StepText::TurnLine, StepText::RevolveAngle, inputs().angle);
  printLabelled(StepText::AxisLine, StepText::RevolveAxis, axis[0], axis[1], axis[2]);
}

// --- the public class

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShRevolve, VxDbImpShRevolve)

QUARNET_FORWARD(VxDbEntity* VxDbShRevolve::sweepEntity() const, inputs().profile.get())
QUARNET_FORWARD(VxGePoint3d VxDbShRevolve::axisPoint() const, inputs().axisPoint)
QUARNET_FORWARD(ErrorStatus VxDbShRevolve::setAxisPoint(const VxGePoint3d& point),
                remakeWith(&ShRevolveInputs::axisPoint, point))
QUARNET_FORWARD(VxGeVector3d VxDbShRevolve::direction() const, inputs().direction)
QUARNET_FORWARD(ErrorStatus VxDbShRevolve::setDirection(const VxGeVector3d& direction),
                remakeWith(&ShRevolveInputs::direction, direction))
QUARNET_FORWARD(double VxDbShRevolve::revolveAngle() const, inputs().angle)
QUARNET_FORWARD(ErrorStatus VxDbShRevolve::setRevolveAngle(double angle), remakeWith(&ShRevolveInputs::angle, angle))
QUARNET_FORWARD(double VxDbShRevolve::startAngle() const, inputs().startAngle)
QUARNET_FORWARD(ErrorStatus VxDbShRevolve::setStartAngle(double angle), setStartAngle(angle))
QUARNET_FORWARD(ErrorStatus VxDbShRevolve::setRevolveOptions(const VxDbRevolveOptions& options),
                remakeWith(&ShRevolveInputs::options, options.record()))

ErrorStatus VxDbShRevolve::getRevolveOptions(VxDbRevolveOptions& options) const
{
  options.record() = imp()->inputs().options;
  return Velt::Ok;
}

ErrorStatus VxDbShRevolve::setSweepEntity(VxDbEntity* profile)
{
  // Giving the step its own profile back is no change, and the entity must not get a second
  // OwnEntity around it.
  return profile == sweepEntity() ? Velt::Ok : imp()->setInput(&ShRevolveInputs::profile, OwnEntity(profile));
}

ErrorStatus VxDbShRevolve::setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& direction, double angle,
                                      const VxDbRevolveOptions& options)
{
  // All values go into one copy and are built once. Set one by one, they could fail on a
  // combination nobody wants, such as the new axis point with the old direction. Profile and start
  // angle are carried over.
  ShRevolveInputs next = imp()->inputs();
  next.axisPoint = axisPoint;
  next.direction = direction;
  next.angle = angle;
  next.options = options.record();
  return imp()->remake(std::move(next));
}
