// Creation of the first step of a history: a basic shape, or a solid made from profiles.

#include "dbCurves.h"
#include "dbImpShHistory.h"
#include "nodes/dbImpShLoft.h"
#include "nodes/dbImpShRevolve.h"
#include "nodes/dbImpShSweep.h"
#include "nodes/dbShBox.h"
#include "nodes/dbShCylinder.h"
#include "nodes/dbShPyramid.h"
#include "nodes/dbShSphere.h"
#include "nodes/dbShTorus.h"
#include "nodes/dbShWedge.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

// Hands the step over to the history for good: after the move the caller has no pointer to it,
// whether or not adding it succeeds. The status is kept in a variable because `body` has to be
// filled before returning.
ErrorStatus addStep(VxDbImpShHistory& history, std::unique_ptr<VxDbShPrimitive> step, BODY*& body)
{
  KelOwner<BODY> made;
  const ErrorStatus status = history.addPrimitiveNode(std::move(step), made);
  // Runs on failure too, so `body` is overwritten with whatever `made` holds then. After release()
  // the caller must free the body.
  body = made.release();
  return status;
}

// Shared path of the basic shapes. The sizes are set while the step still stands alone, so the
// history receives a step that already has its dimensions. `setSizes` is called before this
// returns and is not kept.
template<class Shape, class SetSizes>
ErrorStatus createShape(VxDbImpShHistory& history, BODY*& body, const SetSizes& setSizes)
{
  auto shape = std::make_unique<Shape>();
  setSizes(*shape);
  return addStep(history, std::move(shape), body);
}

// Adds a step that is made from profiles. It is tried before it joins the history.
template<class Node, class Inputs>
ErrorStatus createStep(VxDbImpShHistory& history, Inputs inputs, BODY*& body)
{
  auto node = std::make_unique<Node>();
  // If the profiles cannot be made into a solid, the node is destroyed here with its inputs, and
  // neither the history nor `body` has been touched.
  if (const ErrorStatus status = node->imp()->remake(std::move(inputs), true))
    return status;
  return addStep(history, std::move(node), body);
}

}   // namespace

// --- basic shapes

ErrorStatus VxDbShHistory::createBox(double length, double width, double height, BODY*& body)
{
  return createShape<VxDbShBox>(*imp(), body, [=](VxDbShBox& box) {
    box.setLength(length);
    box.setWidth(width);
    box.setHeight(height);
  });
}

ErrorStatus VxDbShHistory::createWedge(double length, double width, double height, BODY*& body)
{
  // Length runs along X, width along Y and height along Z.
  return createShape<VxDbShWedge>(*imp(), body, [=](VxDbShWedge& wedge) {
    wedge.setXLength(length);
    wedge.setYLength(width);
    wedge.setZLength(height);
  });
}

// Makes a cylinder if the top has the same radius as the base.
ErrorStatus VxDbShHistory::createFrustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  constexpr double kSame = 1e-6;
  // The tolerance is absolute and looks at the X radii only. With xRadius 5, a topXRadius of
  // 5.0000005 differs by 5e-7 and gives a cylinder, which drops the top radius; a topXRadius of 4
  // gives a cone.
  if (std::abs(topXRadius - xRadius) >= kSame)
    return createCone(height, xRadius, yRadius, topXRadius, body);
  return createShape<VxDbShCylinder>(*imp(), body, [=](VxDbShCylinder& cylinder) {
    cylinder.setHeight(height);
    cylinder.setXRadius(xRadius);
    cylinder.setYRadius(yRadius);
  });
}

ErrorStatus VxDbShHistory::createCone(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  // Called directly, this makes a cone step even for equal radii; only createFrustum switches to a
  // cylinder.
  return createShape<VxDbShCone>(*imp(), body, [=](VxDbShCone& cone) {
    cone.setHeight(height);
    cone.setXRadius(xRadius);
    cone.setYRadius(yRadius);
    cone.setTopXRadius(topXRadius);
  });
}

ErrorStatus VxDbShHistory::createSphere(double radius, BODY*& body)
{
  return createShape<VxDbShSphere>(*imp(), body, [=](VxDbShSphere& sphere) { sphere.setRadius(radius); });
}

ErrorStatus VxDbShHistory::createTorus(double majorRadius, double minorRadius, BODY*& body)
{
  return createShape<VxDbShTorus>(*imp(), body, [=](VxDbShTorus& torus) {
    torus.setMajorRadius(majorRadius);
    torus.setMinorRadius(minorRadius);
  });
}

ErrorStatus VxDbShHistory::createPyramid(double height, int sides, double radius, double topRadius, BODY*& body)
{
  return createShape<VxDbShPyramid>(*imp(), body, [=](VxDbShPyramid& pyramid) {
    pyramid.setHeight(height);
    pyramid.setSides(sides);
    pyramid.setRadius(radius);
    pyramid.setTopRadius(topRadius);
  });
}

// --- solids from profiles

ErrorStatus VxDbShHistory::createSweptSolid(const VxDbEntity* profile, const VxDbEntity* path,
                                            const VxGeVector3d& direction, VxDbSweepOptions& options, BODY*& body)
{
  ShSweepInputs inputs;
  // The step works on copies, so the preparation below cannot alter the caller's entities.
  inputs.profile = OwnEntity(makeProfileEntityCopy(profile));
  inputs.path = OwnEntity(makeProfileEntityCopy(path));
  // A missing copy of the path is an error only if a path was given; without one the sweep becomes
  // an extrusion.
  if (!inputs.profile || (path && !inputs.path))
    return Velt::InvalidInput;
  if (!isFlat(inputs.profile.get()))
    return Velt::NotPlanar;
  // Must come before the options are taken, so that the step stores them as completed for these
  // two entities.
  if (const ErrorStatus status = options.record().prepareSweepEntities(inputs.profile.get(), inputs.path.get()))
    return status;
  inputs.direction = direction;
  inputs.take(options.record());
  return path ? createStep<VxDbShSweep>(*imp(), std::move(inputs), body)
              : createStep<VxDbShExtrusion>(*imp(), std::move(inputs), body);
}

ErrorStatus VxDbShHistory::createRevolvedSolid(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                               const VxGeVector3d& axis, double angle, double startAngle,
                                               VxDbRevolveOptions& options, BODY*& body)
{
  ShRevolveInputs inputs;
  inputs.profile = OwnEntity(makeProfileEntityCopy(profile));
  if (!inputs.profile)
    return Velt::InvalidInput;
  // Turns the copy about the axis to where the revolution begins; the caller's profile stays in
  // place. An angle of exactly 0 needs no turn.
  if (startAngle != 0)
    if (const ErrorStatus status = inputs.profile.transformBy(VxGeMatrix3d::rotation(startAngle, axis, axisPoint)))
      return status;
  if (!isFlat(inputs.profile.get()))
    return Velt::NotPlanar;
  // Uses the turned profile, so this has to follow the rotation.
  inputs.axisPoint = getAxisPointNearProfile(*inputs.profile.get(), axisPoint, axis);
  inputs.direction = axis;
  inputs.angle = angle;
  inputs.startAngle = startAngle;
  inputs.options = options.record();
  return createStep<VxDbShRevolve>(*imp(), std::move(inputs), body);
}

ErrorStatus VxDbShHistory::createLoftedSolid(const VxArray<VxDbLoftProfileData*>& sections,
                                             const VxArray<VxDbLoftProfileData*>& guides,
                                             const VxDbLoftProfileData* path, const VxDbLoftOptions& options,
                                             BODY*& body)
{
  // Also guarantees that first() and last() below have something to return.
  if (sections.length() < 2)
    return Velt::InvalidInput;
  // Only the two ends are tested: circle, non-planar curve, point passes this loop. A null end
  // gives InvalidInput, a curved one NotPlanar.
  for (const VxDbLoftProfileData* const end : {sections.first(), sections.last()})
    if (!end || (!end->isPlanar() && !VxDbPoint::cast(end->entity())))
      return end ? Velt::NotPlanar : Velt::InvalidInput;
  ShLoftInputs inputs;
  if (const ErrorStatus status = inputs.take(sections, guides, path))
    return status;
  inputs.options = options.record();

  // A lone loft is edited in place instead of being replaced, so it remains the same step. Any
  // other single step falls through and is replaced below.
  if (imp()->nodeIds().length() == 1)
  {
    const OpenedStep step(*imp(), idOfStep(1), VxDb::kForWrite);
    if (VxDbShLoft* const loft = VxDbShLoft::cast(step.get()))
    {
      const ErrorStatus status = loft->imp()->put(std::move(inputs), VxDbImpShLoft::All);
      // On failure `body` becomes null here, whereas a failing put() on a new node below leaves it
      // as it was.
      body = status ? nullptr : loft->bodyForTaking();
      return status;
    }
  }
  auto node = std::make_unique<VxDbShLoft>();
  if (const ErrorStatus status = node->imp()->put(std::move(inputs), VxDbImpShLoft::All))
    return status;
  KelOwner<BODY> made;
  const ErrorStatus status = imp()->addPrimitiveNode(std::move(node), made);
  body = made.release();
  return status;
}

ErrorStatus VxDbShHistory::createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                             VxDbEntity* path, const VxDbLoftOptions& options, BODY*& body)
{
  // Must be a named local: the call receives a pointer into it, which has to stay valid until the
  // loft is made.
  BorrowedProfiles pathProfile;
  return createLoftedSolid(BorrowedProfiles(sections), BorrowedProfiles(guides),
                           path ? &pathProfile.add(path) : nullptr, options, body);
}

bool VxDbShHistory::hasPeriodicLoft() const
{
  bool isFound = false;
  // Returning true has to end the visit, because `isFound` is assigned anew for each step: a box
  // visited after a periodic loft would set it back to false.
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    const VxDbShLoft* const loft = VxDbShLoft::cast(&node);
    isFound = loft && loft->imp()->inputs().options.periodic;
    return isFound;
  });
  return isFound;
}
