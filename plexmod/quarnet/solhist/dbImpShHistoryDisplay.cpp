// The look of the solid and of its single parts, where it survives every change.

#include "dbImpShHistory.h"
#include "kelAttribs.h"
#include "nodes/dbShBrep.h"
#include "nodes/dbShSubentDisplay.h"
#include "primitiveIndex.h"

using Velt::ErrorStatus;

namespace {

VxDbImpShSubentDisplay* displayOf(const VxDbShHistoryNode& node)
{
  return dynamic_cast<VxDbImpShSubentDisplay*>(node.imp());
}

}   // namespace

VxDbEvalNodeId VxDbImpShHistory::displayNodeOf(const BODY* own, const ENTITY* part, const VxRxClass* kind) const
{
  VxDbEvalNodeId found = 0;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (node.isA() == kind && displayOf(node)->showsOnly(own, part))
      found = node.nodeId();
    return false;
  });
  return found;
}

// A part that has a step for its look already keeps it, with another value.
ErrorStatus VxDbImpShHistory::setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, BODY* own, ENTITY* part,
                                               KelOwner<BODY>& body)
{
  if (!part)
    return Velt::NoObject;
  assertWriteEnabled();
  VxDbImpShSubentDisplay& display = *displayOf(*node);
  if (const VxDbEvalNodeId present = displayNodeOf(own, part, node->isA()))
  {
    VxDbEvalNodeId operand = 0;
    {
      const Graph graph(*this, VxDb::kForWrite);
      const OpenedPart<VxDbShHistoryNode> opened(*graph, present, VxDb::kForWrite);
      if (!opened)
        return opened.status();
      VxDbImpShSubentDisplay& known = *displayOf(*opened);
      if (!display.isNull())
      {
        known.takeValueOf(display);
        body = copyOf<BODY>(own);
        return known.showOn(body.get());
      }
      operand = known.operandId();
    }
    const Graph graph(*this, VxDb::kForWrite);
    if (const ErrorStatus status = removePassingNode(*graph, present, operand))
      return status;
    if (m_sink == present)
      m_sink = operand;
    return reevaluate(body, false, nullptr);
  }
  if (display.isNull() && !VxDbKel::hasMaterial(part))
  {
    body = copyOf<BODY>(own);
    return Velt::Ok;
  }
  display.ensureStep(database());
  if (const ErrorStatus status = display.setSubent(own, part))
  {
    display.deleteStep();
    return status;
  }
  VxDbObjectId id;
  return addOperation(std::move(node), own, body, id);
}

ErrorStatus VxDbImpShHistory::setSubentDisplay(const VxDbShHistoryNode& node, const VxDbSubentId& id,
                                               KelOwner<BODY>& body)
{
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return graph.status();
    const OpenedPart<VxDbShBrep> step(*graph, nodeIdAt(PrimitiveIndex::of(id)), VxDb::kForWrite);
    if (!step)
      return Velt::KernelFailure;
    ENTITY* const part = step->kelSubentPtr(id);
    if (!part)
      return Velt::NoObject;
    step->imp()->assertWriteEnabled();
    if (const ErrorStatus status = displayOf(node)->show(part))
      return status;
    step->modified();
  }
  return reevaluate(body, false, nullptr);
}

// --- the whole

ErrorStatus VxDbImpShHistory::setColor(const VxCmColor& color, bool ofParts)
{
  visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    node.setColor(color);
    if (VxDbShSubentColor* const part = VxDbShSubentColor::cast(&node); part && ofParts)
      part->setColorValue(color);
    if (VxDbShBrep* const brep = VxDbShBrep::cast(&node); brep && ofParts && brep->imp()->body())
      VxDbKel::removeColor(brep->imp()->body());
    return false;
  });
  return Velt::Ok;
}

ErrorStatus VxDbImpShHistory::setMaterial(const VxDbObjectId& material, bool ofParts)
{
  ErrorStatus result = Velt::Ok;
  visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    ErrorStatus status = node.setNodeMaterialId(material);
    VxDbShSubentMaterial* const part = VxDbShSubentMaterial::cast(&node);
    if (part && ofParts && !material.isNull() && !status)
      status = part->setMaterial(material);
    if (VxDbShBrep* const brep = VxDbShBrep::cast(&node); brep && ofParts && brep->imp()->body())
      VxDbKel::removeMaterial(brep->imp()->body());
    result = result ? result : status;
    return false;
  });
  return result;
}
