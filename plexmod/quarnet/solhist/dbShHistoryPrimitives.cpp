// Steps out of profiles. A new one is tried before it joins the history.

#include "dbCurves.h"
#include "dbImpShHistory.h"
#include "nodes/dbImpShLoft.h"
#include "nodes/dbImpShRevolve.h"
#include "nodes/dbImpShSweep.h"
#include "surfaces/profiles/borrowedProfiles.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

template<class Node, class Inputs>
ErrorStatus createStep(VxDbImpShHistory& history, Inputs inputs, BODY*& body)
{
  auto node = std::make_unique<Node>();
  if (const ErrorStatus status = node->imp()->remake(std::move(inputs)))
    return status;
  KelOwner<BODY> made;
  const ErrorStatus status = history.addPrimitiveNode(std::move(node), made);
  body = made.release();
  return status;
}

}   // namespace

ErrorStatus VxDbShHistory::createSweptSolid(const VxDbEntity* profile, const VxDbEntity* path,
                                            const VxGeVector3d& direction, VxDbSweepOptions& options, BODY*& body)
{
  ShSweepInputs inputs;
  inputs.profile = OwnEntity(makeProfileEntityCopy(profile));
  inputs.path = OwnEntity(makeProfileEntityCopy(path));
  if (!inputs.profile || (path && !inputs.path))
    return Velt::InvalidInput;
  if (!isFlat(inputs.profile.get()))
    return Velt::NotPlanar;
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
  if (startAngle != 0)
    inputs.profile.transformBy(VxGeMatrix3d::rotation(startAngle, axis, axisPoint));
  if (!isFlat(inputs.profile.get()))
    return Velt::NotPlanar;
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
  if (sections.length() < 2)
    return Velt::InvalidInput;
  for (const VxDbLoftProfileData* const end : {sections.first(), sections.last()})
    if (!end || (!end->isPlanar() && !VxDbPoint::cast(end->entity())))
      return end ? Velt::NotPlanar : Velt::InvalidInput;
  ShLoftInputs inputs;
  if (const ErrorStatus status = inputs.take(sections, guides, path))
    return status;
  inputs.options = options.record();

  if (imp()->nodeIds().length() == 1)
  {
    const VxDbSubentId onlyStep(VxDb::kClassSubentType, 1, VxDbShHistoryNode::desc());
    const OpenedPart<VxDbShHistoryNode> step(
      [&](VxDbShHistoryNode*& node) { return imp()->getNodeAtSubentPath(onlyStep, VxDb::kForWrite, node); });
    if (VxDbShLoft* const loft = VxDbShLoft::cast(step.get()))
    {
      const ErrorStatus status = loft->imp()->put(std::move(inputs), true);
      body = status ? nullptr : loft->bodyForTaking();
      return status;
    }
  }
  auto node = std::make_unique<VxDbShLoft>();
  if (const ErrorStatus status = node->imp()->put(std::move(inputs), true))
    return status;
  KelOwner<BODY> made;
  const ErrorStatus status = imp()->addPrimitiveNode(std::move(node), made);
  body = made.release();
  return status;
}

ErrorStatus VxDbShHistory::createLoftedSolid(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                             VxDbEntity* path, const VxDbLoftOptions& options, BODY*& body)
{
  BorrowedProfiles pathProfile;
  return createLoftedSolid(BorrowedProfiles(sections), BorrowedProfiles(guides),
                           path ? &pathProfile.add(path) : nullptr, options, body);
}

bool VxDbShHistory::hasPeriodicLoft() const
{
  bool isFound = false;
  imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    const VxDbShLoft* const loft = VxDbShLoft::cast(&node);
    isFound = loft && loft->imp()->inputs().options.periodic;
    return isFound;
  });
  return isFound;
}
