/*
 * Holds the inputs and both steps that sweep a profile, along a path or as an extrusion. Profile,
 * path, direction and options are kept together in ShSweepInputs, which files them and builds the
 * body from them. Direction, height, taper and options go through setExtrude, which hands remake a
 * changed copy of the inputs, while profile and path are exchanged with setInput. Those two
 * setters return at once for an entity that the step already holds. SWEEP_OPERATIONS writes the
 * same public methods for both classes.
 */
#include "dbImpShSweep.h"
#include "hostHelpers.h"
#include "plainNumbers.h"
#include "solhist/shEvaluation.h"
#include "stepTexts.h"
#include "surfaces/fromProfiles/profileBodies.h"

using Velt::ErrorStatus;

// --- inputs

void ShSweepInputs::take(const VxDbImpSweepOptions& next)
{
  // The alignment angle is kept in the options, but the profile itself is turned too, by the
  // difference only: going from 0.2 to 0.5 turns it by 0.3. This has to come before the assignment
  // below, after which the difference would be zero.
  if (profile)
    next.turnProfile(*profile.get(), next.alignAngle - options.alignAngle);
  options = next;
}

ErrorStatus ShSweepInputs::build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile)
{
  // Set at each build, so options that came from a caller or a file cannot ask for anything but a
  // solid.
  options.solid = true;
  return createSweptBody(options, profile.get(), path.get(), direction, body, &numberedProfile);
}

void ShSweepInputs::listFields(VxDbFields& fields, VxDbObject& node)
{
  fields.beginClass(L"VxDbShSweepBase");
  listFormatVersion(fields);
  fields.required(10, direction);
  // Defined once and called at one of two places, because the formats differ in order: DXF has the
  // entities before the options, DWG after them.
  const auto listEntities = [&] {
    if (VxDbDwgFiler* const filer = fields.isReading() ? fields.dwgFiler() : nullptr)
    {
      // If this release cannot read the profile, the step has none. The solid keeps its body, and the step its other
      // inputs.
      VxDbEntity* read = nullptr;
      dwgInEmbeddedEntity(read, filer);
      profile = OwnEntity(read);
    }
    else
      profile.listFields(fields, 92);
    path.listFields(fields, 93);
  };
  if (fields.dxfFiler())
    listEntities();
  options.listFields(fields, node);
  if (fields.dwgFiler())
    listEntities();
}

// --- the two steps

ErrorStatus VxDbImpShSweepBase::setExtrude(const VxGeVector3d& direction, const VxDbImpSweepOptions& options)
{
  const double turn = options.alignAngle - inputs().options.alignAngle;
  // Direction and options are changed in a copy and passed to remake together, so one build covers
  // both.
  ShSweepInputs next = inputs();
  next.direction = direction;
  next.take(options);
  const ErrorStatus status = remake(std::move(next));
  return status ? status : options.turnProfile(*inputs().profile.get(), turn);
}

// The context of each evaluation says whether to check sweeps for self-intersection. This is not filed.
void VxDbImpShSweepBase::applyContext(const VxDbEvalContext* context, ShSweepInputs& inputs) const
{
  // The result is a pointer, so a context without this entry is told apart from one that says
  // false; without the entry the option stays as it was.
  if (const bool* const checks = ShContext::find<bool>(context, ShContext::checkSweeps))
    inputs.options.checkIntersections = *checks;
}

ErrorStatus VxDbImpShSweepBase::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                                 VxDbObjectId& replacementId, bool& exchangeXData)
{
  VxDbImpSweepOptions::markForRelease(*self(), version);
  return VxDbImpShFromProfile::decomposeForSave(version, replacement, replacementId, exchangeXData);
}

void VxDbImpShSweep::listFields(VxDbFields& fields)
{
  // Only the class marker is added here. Swept and extruded solids file the same data, all of it
  // in the base class.
  VxDbImpShSweepBase::listFields(fields);
  fields.beginClass(L"VxDbShSweep");
}

void VxDbImpShExtrusion::listFields(VxDbFields& fields)
{
  VxDbImpShSweepBase::listFields(fields);
  fields.beginClass(L"VxDbShExtrusion");
}

ErrorStatus VxDbImpShSweep::getPathLength(double& length) const
{
  return getSweepPathLength(inputs().path.get(), length);
}

void VxDbImpShSweep::list() const
{
  const VxDbImpSweepOptions& options = inputs().options;
  printLabelled(StepText::TextLine, StepText::Shape, loadResourceString(StepText::Sweep));
  // A length that cannot be found is not an error here; the line is left out and the list goes on.
  if (double length = 0; !getPathLength(length))
    printLabelled(StepText::SizeLine, StepText::PathLength, length);
  printLabelled(StepText::AngleLine, StepText::AlignAngle, options.alignAngle);
  {
    // The block ends the life of plain right after the scale, a bare ratio, so the twist angle
    // below is printed without it.
    const PlainNumbers plain(*this);
    printLabelled(StepText::SizeLine, StepText::Scale, options.scaleFactor);
  }
  printLabelled(StepText::AngleLine, StepText::TwistAngle, options.twistAngle);
  printLabelled(StepText::YesOrNoLine, StepText::Bank,
                loadResourceString(options.bank ? StepText::BankOn : StepText::BankOff));
}

void VxDbImpShExtrusion::list() const
{
  printLabelled(StepText::TextLine, StepText::Shape, loadResourceString(StepText::Extrusion));
  // The height is the length of the direction and so has no sign: a direction of (0, 0, -6) is
  // listed as 6.
  printLabelled(StepText::SizeLine, StepText::ExtrusionHeight, inputs().direction.length());
  printLabelled(StepText::AngleLine, StepText::ExtrusionTaper, inputs().options.draftAngle);
}

// --- the public classes

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShSweep, VxDbImpShSweep)
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShExtrusion, VxDbImpShExtrusion)

#define SWEEP_OPERATIONS(Name)                                                                                         \
  QUARNET_FORWARD(VxDbEntity* Name::sweepEntity() const, inputs().profile.get())                                       \
  QUARNET_FORWARD(VxDbEntity* Name::pathEntity() const, inputs().path.get())                                           \
  QUARNET_FORWARD(VxGeVector3d Name::direction() const, inputs().direction)                                            \
  QUARNET_FORWARD(ErrorStatus Name::setDirection(const VxGeVector3d& direction),                                       \
                  setExtrude(direction, imp()->inputs().options))                                                      \
  QUARNET_FORWARD(ErrorStatus Name::setSweepOptions(const VxDbSweepOptions& options),                                  \
                  setExtrude(imp()->inputs().direction, options.record()))                                             \
  ErrorStatus Name::getSweepOptions(VxDbSweepOptions& options) const                                                   \
  {                                                                                                                    \
    options.record() = imp()->inputs().options;                                                                        \
    return Velt::Ok;                                                                                                   \
  }                                                                                                                    \
  ErrorStatus Name::setSweepEntity(VxDbEntity* profile)                                                                \
  {                                                                                                                    \
    return profile == sweepEntity() ? Velt::Ok : imp()->setInput(&ShSweepInputs::profile, OwnEntity(profile));         \
  }                                                                                                                    \
  ErrorStatus Name::setPathEntity(VxDbEntity* path)                                                                    \
  {                                                                                                                    \
    return path == pathEntity() ? Velt::Ok : imp()->setInput(&ShSweepInputs::path, OwnEntity(path));                   \
  }

SWEEP_OPERATIONS(VxDbShSweep)
SWEEP_OPERATIONS(VxDbShExtrusion)

QUARNET_FORWARD(ErrorStatus VxDbShSweep::getPathLength(double& length) const, getPathLength(length))
QUARNET_FORWARD(ErrorStatus VxDbShExtrusion::setExtrude(const VxGeVector3d& direction, const VxDbSweepOptions& options),
                setExtrude(direction, options.record()))
QUARNET_FORWARD(double VxDbShExtrusion::height() const, inputs().direction.length())
QUARNET_FORWARD(ErrorStatus VxDbShExtrusion::setHeight(double height),
                setExtrude(imp()->inputs().direction.normal() * height, imp()->inputs().options))
QUARNET_FORWARD(double VxDbShExtrusion::taperAngle() const, inputs().options.draftAngle)

ErrorStatus VxDbShExtrusion::setTaperAngle(double angle)
{
  // Written as a negated comparison so that a NaN is refused as well. With the limit at about
  // 1.5708, 1.5 and -1.5 pass and 1.6 does not.
  if (!(std::abs(angle) < M_PI_2))
    return Velt::InvalidInput;
  // Changes one option in a copy of all, so scale, twist and the rest go on to setExtrude
  // unchanged.
  VxDbImpSweepOptions options = imp()->inputs().options;
  options.draftAngle = angle;
  return imp()->setExtrude(imp()->inputs().direction, options);
}
