/*
 * Bevels edges of the operand's body along a base face. The step keeps names of the edges and the
 * face instead of pointers, and apply looks these up in the operand's body at each evaluation, so
 * the step can work on a body that has been rebuilt since. Edges, face, distances and operand have
 * to be set before that.
 */
#include "dbShChamfer.h"

#include "dbImpShChamfer.h"
#include "kernel/gatewayEdit.h"

using Velt::ErrorStatus;
using Imp = VxDbImpShChamfer;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShChamfer, VxDbImpShChamfer)

QUARNET_FORWARD(ErrorStatus VxDbShChamfer::setEdges(BODY* body, const VxArray<EDGE*>& edges), setEdges(body, edges))
QUARNET_FORWARD(int VxDbShChamfer::numEdges() const, numEdges())
QUARNET_FORWARD(ErrorStatus VxDbShChamfer::setFace(BODY* body, FACE* face), setFace(body, face))
QUARNET_FORWARD(ErrorStatus VxDbShChamfer::setBaseDistance(double distance),
                setDistance(&Imp::m_baseDistance, distance))
QUARNET_FORWARD(ErrorStatus VxDbShChamfer::setOtherDistance(double distance),
                setDistance(&Imp::m_otherDistance, distance))
QUARNET_FORWARD(ErrorStatus VxDbShChamfer::connectOperand(VxDbEvalNodeId node), connectOperand(node))
QUARNET_FORWARD(ErrorStatus VxDbShChamfer::getChamferHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first,
                                                                VxGeVector3d& second) const,
                getHandleData(edge, point, first, second))

ErrorStatus VxDbShChamfer::getBaseDistance(double& distance) const
{
  distance = imp()->m_baseDistance;
  return Velt::Ok;
}

ErrorStatus VxDbShChamfer::getOtherDistance(double& distance) const
{
  distance = imp()->m_otherDistance;
  return Velt::Ok;
}

ErrorStatus VxDbImpShChamfer::setFace(BODY* body, FACE* face)
{
  return namePart(body, face, m_face);
}

VxArray<VxDbImpShChamfer::PartId*> VxDbImpShChamfer::partIds()
{
  // The face joins the edges of the base class, so that whoever works through the names by these
  // addresses reaches it as well.
  VxArray<PartId*> ids = VxDbImpShBlend::partIds();
  ids.append(&m_face);
  return ids;
}

ErrorStatus VxDbImpShChamfer::setDistance(double VxDbImpShChamfer::*field, double distance)
{
  assertWriteEnabled();
  this->*field = distance;
  return Velt::Ok;
}

ErrorStatus VxDbImpShChamfer::transformBy(const VxGeMatrix3d& matrix)
{
  if (const ErrorStatus status = VxDbImpShBlend::transformBy(matrix))
    return status;
  // The distances are lengths and grow with the body: at a growth of 2, distances 1 and 3 become 2
  // and 6. This waits until the base class has accepted the matrix.
  m_baseDistance *= growth(matrix);
  m_otherDistance *= growth(matrix);
  return Velt::Ok;
}

void VxDbImpShChamfer::listFields(VxDbFields& fields)
{
  VxDbImpShBlend::listFields(fields);
  fields.beginClass(L"VxDbShChamfer");
  listFormatVersion(fields);
  listOperand(fields);
  fields.required(41, m_baseDistance);
  fields.required(42, m_otherDistance);
  listEdges(fields);
  listPart(fields, 95, m_face);
}

ErrorStatus VxDbImpShChamfer::apply(const ShOperand& operand)
{
  VxArray<EDGE*> edges;
  // One name can stand for several edges, and two names for the same one, so each edge is taken
  // once. The cast relies on m_edges holding names of edges only.
  for (const PartId id : m_edges)
    for (ENTITY* const part : partsOf(operand.body.get(), id))
      if (auto* const edge = static_cast<EDGE*>(part); !edges.contains(edge))
        edges.append(edge);
  const VxArray<ENTITY*> faces = partsOf(operand.body.get(), m_face);
  // A name that finds nothing is passed over, as long as at least one edge is left.
  if (edges.isEmpty() || faces.isEmpty())
    return Velt::SubentNotFound;
  return blend(operand.body.get(), [&](VxDbKel::BlendAnnotations& annotations, bool& changed) {
    return VxDbKel::chamferEdges(edges, faces, m_baseDistance, m_otherDistance, operand.color, color(),
                                 operand.material, material(), changed, &annotations);
  });
}
