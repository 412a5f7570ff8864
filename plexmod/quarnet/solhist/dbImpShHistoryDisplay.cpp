// Colours and materials of the solid and of its faces and edges. They are steps, so that they survive every change of the history.

#include "dbImpShHistory.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "nodes/dbImpShBrep.h"
#include "nodes/dbImpShSubentDisplay.h"
#include "primitiveIndex.h"

using Velt::ErrorStatus;

namespace {

VxDbImpShSubentDisplay* displayOf(const VxDbShHistoryNode& node)
{
  return dynamic_cast<VxDbImpShSubentDisplay*>(node.imp());
}

}   // namespace

NodeIds VxDbImpShHistory::displayNodesOf(const BODY* own, const ENTITY* part, const VxDbImpShSubentDisplay& other) const
{
  NodeIds found;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    const VxDbImpShSubentDisplay* const display = displayOf(node);
    if (display && display->setsSameProperty(other) && display->affectsOnly(own, part))
      found.append(node.nodeId());
    return false;
  });
  return found;
}

// If the part already has a step for this property, that step gets the new value. Colours of faces are an exception, because they
// also colour the edges, which later steps may have changed or coloured: unless the step is the last one, a new step replaces it.
ErrorStatus VxDbImpShHistory::setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, BODY* own, ENTITY* part,
                                               KelOwner<BODY>& body)
{
  if (!part)
    return Velt::NoObject;
  assertWriteEnabled();
  VxDbImpShSubentDisplay& display = *displayOf(*node);
  const NodeIds present = displayNodesOf(own, part, display);
  // True if the part would get another colour or material back without its own step: that of the body from which it comes, or one
  // that a step gives to several parts.
  const auto coversAnother = [&] {
    const ENTITY* const origin = internalSubentPtr(subentIdOfEntity(part));
    if (origin && !display.hasNoEffectOn(origin))
      return true;
    bool isFound = false;
    visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
      const VxDbImpShSubentDisplay* const other = displayOf(node);
      isFound =
        other && other->setsSameProperty(display) && node.nodeId() != present.last() && other->affects(own, part);
      return isFound;
    });
    return isFound;
  };
  if (!present.isEmpty() && display.isNull() && !coversAnother())
  {
    NodeIds last;
    last.append(present.last());
    const ErrorStatus status = removeSteps(last);
    return status ? status : reevaluate(body, false, nullptr);
  }
  const auto changePresent = [&] {
    const auto opened = openNode(present.last(), VxDb::kForWrite);
    if (!opened)
      return opened.status();
    VxDbImpShSubentDisplay& known = *displayOf(*opened);
    known.takeValueOf(display);
    body = copyOf<BODY>(own);
    return known.applyTo(body.get());
  };
  if (!present.isEmpty() && (present.last() == m_sink || !VxDbShSubentColor::cast(node.get())))
    return changePresent();
  if (display.hasNoEffectOn(part))
  {
    body = copyOf<BODY>(own);
    return Velt::Ok;
  }
  display.ensureStep(database());
  if (const ErrorStatus status = display.setSubent(own, part))
  {
    display.deleteStep();
    return present.isEmpty() ? status : changePresent();   // the present step names the part already
  }
  VxDbObjectId id;
  const ErrorStatus status = addOperation(std::move(node), own, body, id);
  return status ? status : removeSteps(present);
}

ErrorStatus VxDbImpShHistory::setSubentDisplay(std::unique_ptr<VxDbShHistoryNode> node, const VxDbSubentId& id,
                                               KelOwner<BODY>& body)
{
  VxDbImpShSubentDisplay& display = *displayOf(*node);
  insureSinglePrimitiveIsNamed();
  buildMissingBodies();
  const VxDbEvalNodeId decorated = nodeIdFromPrimitiveIndex(PrimitiveIndex::of(id));
  NodeIds later;
  bool needsNode = !display.isNull();
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return graph.status();
    const OpenedPart<VxDbShPrimitive> step(*graph, decorated, VxDb::kForWrite);
    if (!step)
      return Velt::KernelFailure;
    ENTITY* const part = step->kelSubentPtr(id);
    if (!part)
      return Velt::NoObject;
    later = displayNodesOf(step->bodyForSharing(), part, display);
    ErrorStatus status = Velt::Ok;
    if (VxDbShBrep::cast(step.get()))
    {
      needsNode = false;
      step->imp()->assertWriteEnabled();
      status = display.applyToPart(part);
      step->modified();
    }
    else if (needsNode)
    {
      display.ensureStep(database());
      if ((status = display.setSubent(step->bodyForSharing(), part)))
        display.deleteStep();
    }
    if (status)
      return status;
  }

  ErrorStatus status = removeSteps(later);
  if (!status && needsNode)
    status = insertDisplay(std::move(node), decorated);
  return status ? status : reevaluateUsers(body);
}

ErrorStatus VxDbImpShHistory::insertDisplay(std::unique_ptr<VxDbShHistoryNode> node, VxDbEvalNodeId decorated)
{
  assertWriteEnabled();
  VxDbEvalNodeId id = 0;
  const auto added = addNode(node, id);
  if (!added)
    return added.status();
  {
    const Graph graph(*this, VxDb::kForWrite);
    if (const ErrorStatus status = graph ? insertAfter(*graph, decorated, id) : graph.status())
      return status;
  }
  const ErrorStatus status = displayOf(*added)->connectOperand(decorated);
  if (!status && m_sink == decorated)
    m_sink = id;
  return status;
}

// --- after reading

bool VxDbImpShHistory::hasMaterialMapper() const
{
  bool isFound = false;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    const auto* const material = dynamic_cast<const VxDbImpShSubentMaterial*>(node.imp());
    const VxDbShBrep* const brep = VxDbShBrep::cast(&node);
    isFound = (material && material->mapper()) ||
              (brep && brep->bodyForSharing() && VxDbKel::hasMaterialMapper(brep->bodyForSharing()));
    return isFound;
  });
  return isFound;
}

ErrorStatus VxDbImpShHistory::removeHiddenDisplayNodes(const BODY* own)
{
  NodeIds hidden;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (const VxDbImpShSubentDisplay* const display = displayOf(node); display && display->isHidden(own))
      hidden.append(node.nodeId());
    return false;
  });
  return removeSteps(hidden);
}

ErrorStatus VxDbImpShHistory::moveDisplayNodesIntoBreps()
{
  NodeIds explicitBodies;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (VxDbShBrep::cast(&node))
      explicitBodies.append(node.nodeId());
    return false;
  });
  if (explicitBodies.isEmpty())
    return Velt::Ok;
  assertWriteEnabled();
  const Graph graph(*this, VxDb::kForWrite);
  if (!graph)
    return graph.status();
  for (const VxDbEvalNodeId id : explicitBodies)
  {
    const OpenedPart<VxDbShBrep> brep(*graph, id, VxDb::kForWrite);
    while (const VxDbEvalNodeId user = brep ? onlyUser(*graph, id) : 0)
    {
      {
        const OpenedPart<VxDbShHistoryNode> node(*graph, user, VxDb::kForRead);
        VxDbImpShSubentDisplay* const display = node ? displayOf(*node) : nullptr;
        if (!display)
          break;
        brep->imp()->assertWriteEnabled();
        display->applyTo(brep->bodyForSharing());
        brep->modified();
      }
      if (const ErrorStatus status = removeStep(*graph, user, m_sink))
        return status;
    }
  }
  return Velt::Ok;
}

ErrorStatus VxDbImpShHistory::addStepsForMappers(BODY* own)
{
  VxArray<FACE*> faces;
  if (m_sink && own && VxDbKel::hasMaterialMapper(own))
    VxModeler::Query::getAllFaces(own, faces, false);
  for (FACE* const face : faces)
  {
    VxGiMapper mapper;
    if (VxDbKel::getMaterialMapper(face, mapper))
      continue;
    auto node = std::make_unique<VxDbShSubentMaterial>();
    node->imp()->setMapper(mapper, ownOrWorkingDatabase(this));
    KelOwner<BODY> unused;
    if (const ErrorStatus status = setSubentDisplay(std::move(node), own, face, unused))
      return status;
  }
  return Velt::Ok;
}

// --- the whole solid

// Lists the steps whose faces have no colour or material of their own on the solid.
NodeIds VxDbImpShHistory::stepsMatchingSolid(const std::function<bool(const VxDbShHistoryNode&)>& matchesSolid) const
{
  const Graph graph(*this, VxDb::kForRead);
  return graph && m_sink ? acceptedFrom(*graph, m_sink, matchesSolid) : NodeIds();
}

ErrorStatus VxDbImpShHistory::setColor(const VxCmColor& color, const VxCmColor* former)
{
  const NodeIds meant =
    former ? stepsMatchingSolid([=](const VxDbShHistoryNode& node) { return node.color() == *former; }) : nodeIds();
  NodeIds ofParts;   // steps that would leave a part with another colour than the solid
  visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    if (!meant.contains(node.nodeId()))
      return false;
    node.setColor(color);
    if (former)
      return false;
    if (VxDbShSubentColor::cast(&node))
      ofParts.append(node.nodeId());
    if (VxDbShBrep* const brep = VxDbShBrep::cast(&node); brep && brep->imp()->body())
      VxDbKel::removeColor(brep->imp()->body());
    return false;
  });
  return removeSteps(ofParts);
}

ErrorStatus VxDbImpShHistory::setMaterial(const VxDbObjectId& material, const VxDbObjectId* former)
{
  // Compares both, because nodeMaterialId returns the drawing's material for a step without one.
  const auto hadIt = [=](const VxDbShHistoryNode& node) {
    return !former || node.nodeMaterialId() == *former || node.imp()->ownMaterial() == *former;
  };
  // Continues past blends with another material: the faces before a blend have the material of the solid all the same.
  const auto leadsOn = [&](const VxDbShHistoryNode& node) {
    return hadIt(node) || dynamic_cast<const VxDbImpShOperation*>(node.imp());
  };
  const NodeIds meant = former ? stepsMatchingSolid(leadsOn) : nodeIds();
  NodeIds ofParts;
  ErrorStatus result = Velt::Ok;
  visitNodes(VxDb::kForWrite, [&](VxDbShHistoryNode& node, int) {
    if (!meant.contains(node.nodeId()) || !hadIt(node))
      return false;
    const ErrorStatus status = node.setNodeMaterialId(material);
    if (const auto* const part = former ? nullptr : VxDbShSubentMaterial::cast(&node); part && !part->imp()->mapper())
      ofParts.append(node.nodeId());
    if (VxDbShBrep* const brep = VxDbShBrep::cast(&node); brep && !former && brep->imp()->body())
      VxDbKel::removeMaterial(brep->imp()->body());
    result = result ? result : status;
    return false;
  });
  return result ? result : removeSteps(ofParts);
}

// Passes on a colour or material that the solid did not get through its history: from the defaults of a drawing, or when it joined
// one.
void VxDbImpShHistory::adoptColorAndMaterial(const VxCmColor& color, const VxDbObjectId& material)
{
  VxCmColor formerColor = color;
  VxDbObjectId formerMaterial = material;
  if (const Graph graph(*this, VxDb::kForRead); graph)
    if (const auto made = openNode(skipTrailingOperations(*graph, m_sink), VxDb::kForRead); made)
    {
      formerColor = made->color();
      formerMaterial = made->imp()->ownMaterial();
    }
  if (color != formerColor)
    setColor(color, &formerColor);
  if (!material.isNull() && material != formerMaterial)
    setMaterial(material, &formerMaterial);
}
