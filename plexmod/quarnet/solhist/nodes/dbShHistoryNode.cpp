/*
 * Hands the calls on a history step to its implementation object, mostly unchanged through the
 * forwarding macro. The functions written out here add something on the way: they turn an owning
 * holder into a plain pointer, answer for a step without a body, or check and keep the data of
 * grips. Drawing grips and moving them belong together, because the data that come back with a
 * move must name the class of this step.
 */
#include "dbImpShHistoryNode.h"
#include "kernel/gatewayGeometry.h"

QUARNET_DEFINE_CLASS(VxDbShHistoryNode)

QUARNET_FORWARD(Velt::ErrorStatus VxDbShHistoryNode::transformBy(const VxGeMatrix3d& matrix), transformBy(matrix))
QUARNET_FORWARD(VxGeMatrix3d VxDbShHistoryNode::transform() const, transform())
QUARNET_FORWARD(void VxDbShHistoryNode::setTransform(const VxGeMatrix3d& transform), setTransform(transform))
QUARNET_FORWARD(VxCmColor VxDbShHistoryNode::color() const, color())
QUARNET_FORWARD(void VxDbShHistoryNode::setColor(const VxCmColor& color), setColor(color))
QUARNET_FORWARD(VxDbObjectId VxDbShHistoryNode::nodeMaterialId() const, material())
QUARNET_FORWARD(BODY* VxDbShHistoryNode::bodyForTaking(), bodyForTaking().release())
QUARNET_FORWARD(BODY* VxDbShHistoryNode::bodyForSharing() const, body())
QUARNET_FORWARD(UInt32 VxDbShHistoryNode::stepId() const, stepId())
QUARNET_FORWARD(void VxDbShHistoryNode::setStepId(UInt32 id), setStepId(id))
QUARNET_FORWARD(void VxDbShHistoryNode::collectPersSubentNamingData(VxArray<UInt32>& stepIds,
                                                                    VxArray<UInt32>& persistentIds) const,
                collectPersSubentNamingData(stepIds, persistentIds))

QUARNET_FORWARD(void VxDbShHistoryNode::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner),
                clonePersSubentNamingData(cloner))

Velt::ErrorStatus VxDbShHistoryNode::setNodeMaterialId(const VxDbObjectId& id)
{
  imp()->setMaterial(id);
  return Velt::Ok;
}

bool VxDbShHistoryNode::isEmptyBody() const
{
  // A step without a body counts as empty; a body that exists is not examined further.
  return !imp()->body();
}

BODY* VxDbShHistoryNode::copyOfBody() const
{
  // The holder gives up the copy, otherwise it would delete the body before the caller gets it.
  return copyOf<BODY>(imp()->body()).release();
}

Velt::ErrorStatus VxDbShHistoryNode::getSubentPathGeomExtents(VxDbExtents& extents) const
{
  // Without a body the extents stay as the caller passed them.
  return imp()->body() ? VxDbKel::getBodyExtents(imp()->body(), extents, false) : Velt::NoNodeBody;
}

// --- grips

Velt::ErrorStatus VxDbShHistoryNode::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                                   const VxGeVector3d& viewDir, int flags)
{
  GripRecords records;
  // The implementation takes a single size, the product of both: 0.5 and 10 become 5.
  const Velt::ErrorStatus status =
    imp()->getGripPoints(viewUnit * gripSize, viewDir, flags & VxDbGripData::kWithDimensions, records, grips);
  // Replaces the records of the previous call only after the new ones are complete, and also if
  // the status is an error, so data already referred to by `grips` keep an owner.
  imp()->ownGrips() = std::move(records);
  return status;
}

Velt::ErrorStatus VxDbShHistoryNode::moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                      int flags)
{
  // Every item is checked before anything moves, so one null or foreign item refuses the whole
  // call. The items must point to ShPrimitiveAppData, since the class is read through the cast.
  for (const void* const data : appData)
    if (!data || static_cast<const ShPrimitiveAppData*>(data)->shape != isA())
      return Velt::InvalidInput;
  std::vector<double> lengths;
  // Nothing to move counts as success and rebuilds nothing, but only after the check above. The
  // lengths are not passed on to the caller.
  return appData.isEmpty() || offset.isZeroLength() ? Velt::Ok : imp()->moveGripPoints(appData, offset, flags, lengths);
}
