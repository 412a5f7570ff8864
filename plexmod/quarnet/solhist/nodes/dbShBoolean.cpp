#include "dbShBoolean.h"

#include "kelAttribs.h"
#include "kelSolid.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShBoolean, VxDbImpShBoolean)

QUARNET_FORWARD(VxDb::BoolOperType VxDbShBoolean::operation() const, operation())
QUARNET_FORWARD(ErrorStatus VxDbShBoolean::setOperation(VxDb::BoolOperType operation), setOperation(operation))
QUARNET_FORWARD(ErrorStatus VxDbShBoolean::connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second),
                connectOperands(first, second))

void VxDbImpShBoolean::listFields(VxDbFields& fields)
{
  VxDbImpShHistoryNode::listFields(fields);
  fields.beginClass(L"VxDbShBoolean");
  fields.versions(90, 33, 91, 427);
  UInt8 operation = static_cast<UInt8>(m_operation);
  fields.required(280, operation);
  fields.required(92, m_first);
  fields.required(93, m_second);
  m_operation = static_cast<VxDb::BoolOperType>(operation);
}

ErrorStatus VxDbImpShBoolean::setOperation(VxDb::BoolOperType operation)
{
  assertWriteEnabled();
  m_operation = operation;
  return Velt::Ok;
}

ErrorStatus VxDbImpShBoolean::connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second)
{
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForWrite); });
  if (!graph)
    return graph.status();
  assertWriteEnabled();
  for (const VxDbEvalNodeId operand : {first, second})
    if (const ErrorStatus status = graph->addEdge(operand, nodeId()))
      return status;
  m_first = first;
  m_second = second;
  return Velt::Ok;
}

void VxDbImpShBoolean::remappedNodeIds(VxDbEvalIdMap& map)
{
  assertWriteEnabled();
  m_first = map.find(m_first);
  m_second = map.find(m_second);
}

// --- evaluation

ErrorStatus VxDbImpShBoolean::combine(VxDb::BoolOperType operation, ShOperand& first, ShOperand& second,
                                      const VxCmColor& color, const VxDbObjectId& material, KelOwner<BODY>& result)
{
  for (const ShOperand* operand : {&second, &first})
  {
    VxDbKel::addColor(operand->body.get(), operand->color, color);
    VxDbKel::addMaterial(operand->body.get(), operand->material, material);
  }
  const ErrorStatus status = VxModeler::VxApp::booleanBodies(operation, inOut(second.body), inOut(first.body));
  result = std::move(first.body);
  return status;
}

// A combination that the kernel refuses leaves the first body: the solid goes on without this step's effect.
ErrorStatus VxDbImpShBoolean::rebuild(const VxDbEvalContext*)
{
  ShOperand operands[2];
  {
    const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForRead); });
    if (!graph)
      return graph.status();
    const VxDbEvalNodeId ids[] = {m_first, m_second};
    for (int i = 0; i < 2; ++i)
      if (const ErrorStatus status = operands[i].take(*graph, ids[i]))
        return status;
  }
  KelOwner<BODY> result;
  const ErrorStatus status = combine(m_operation, operands[0], operands[1], color(), ownMaterial(), result);
  setBody(std::move(result));
  return status;
}
