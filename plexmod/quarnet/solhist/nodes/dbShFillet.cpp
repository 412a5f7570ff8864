/*
 * Rounds edges of the operand's body, with a radius and two setbacks for each name in m_edges. The
 * three value lists run parallel to the names: the value at an index belongs to the name at that
 * index. Setters store a list of any length, and apply refuses to work if one does not match the
 * number of names.
 */
#include "dbShFillet.h"

#include "dbImpShFillet.h"
#include "kernel/gatewayEdit.h"

#include <algorithm>

using Velt::ErrorStatus;
using Imp = VxDbImpShFillet;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShFillet, VxDbImpShFillet)

QUARNET_FORWARD(ErrorStatus VxDbShFillet::setEdges(BODY* body, const VxArray<EDGE*>& edges), setEdges(body, edges))
QUARNET_FORWARD(int VxDbShFillet::numEdges() const, numEdges())
QUARNET_FORWARD(ErrorStatus VxDbShFillet::setRadiuses(const VxArray<double>& radii), setValues(&Imp::m_radii, radii))
QUARNET_FORWARD(ErrorStatus VxDbShFillet::setStartSetbacks(const VxArray<double>& setbacks),
                setValues(&Imp::m_startSetbacks, setbacks))
QUARNET_FORWARD(ErrorStatus VxDbShFillet::setEndSetbacks(const VxArray<double>& setbacks),
                setValues(&Imp::m_endSetbacks, setbacks))
QUARNET_FORWARD(ErrorStatus VxDbShFillet::connectOperand(VxDbEvalNodeId node), connectOperand(node))
QUARNET_FORWARD(ErrorStatus VxDbShFillet::getFilletHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first,
                                                              VxGeVector3d& second) const,
                getHandleData(edge, point, first, second))

ErrorStatus VxDbShFillet::getRadiuses(VxArray<double>& radii) const
{
  radii = imp()->radii();
  return Velt::Ok;
}

ErrorStatus VxDbShFillet::setRadius(double radius)
{
  VxArray<double> radii = imp()->radii();
  // Keeps the number of radii, so nothing is set on an empty list: the list must have its length
  // already.
  std::fill(radii.begin(), radii.end(), radius);
  return setRadiuses(radii);
}

ErrorStatus VxDbShFillet::getRadius(double& radius) const
{
  const VxArray<double>& radii = imp()->radii();
  if (radii.isEmpty())
    return Velt::NotApplicable;
  // Radii 2, 2 and 3 give 2 along with ValuesDiffer, so the output is set in that case too. The
  // comparison is exact.
  radius = radii[0];
  const bool isOne = std::all_of(radii.begin(), radii.end(), [=](double one) { return one == radius; });
  return isOne ? Velt::Ok : Velt::ValuesDiffer;
}

ErrorStatus VxDbImpShFillet::setValues(Values VxDbImpShFillet::*field, const Values& values)
{
  assertWriteEnabled();
  this->*field = values;
  return Velt::Ok;
}

ErrorStatus VxDbImpShFillet::transformBy(const VxGeMatrix3d& matrix)
{
  if (const ErrorStatus status = VxDbImpShBlend::transformBy(matrix))
    return status;
  // Setbacks are lengths like the radii, so all three lists grow by the same factor.
  for (Values* const values : {&m_radii, &m_startSetbacks, &m_endSetbacks})
    for (double& value : *values)
      value *= growth(matrix);
  return Velt::Ok;
}

void VxDbImpShFillet::listFields(VxDbFields& fields)
{
  VxDbImpShBlend::listFields(fields);
  fields.beginClass(L"VxDbShFillet");
  listFormatVersion(fields);
  listOperand(fields);
  listEdges(fields);
  fields.requiredList(95, 41, m_radii);
  fields.requiredList(96, 42, m_startSetbacks);
  fields.requiredList(97, 43, m_endSetbacks);
}

// If two names refer to the same edge, the values of the first name apply.
ErrorStatus VxDbImpShFillet::apply(const ShOperand& operand)
{
  for (const Values* const values : {&m_radii, &m_startSetbacks, &m_endSetbacks})
    if (values->length() != numEdges())
      return Velt::InvalidInput;
  VxArray<EDGE*> edges;
  Values radii, starts, ends;
  // If the first name finds edges a and b with radius 1, and the second finds b and c with radius
  // 2, the radii become 1, 1, 2. Values are added together with their edge, so that filletEdges
  // receives lists of equal length.
  for (int i = 0; i < numEdges(); ++i)
    for (ENTITY* const part : partsOf(operand.body.get(), m_edges[i]))
      if (auto* const edge = static_cast<EDGE*>(part); !edges.contains(edge))
      {
        edges.append(edge);
        radii.append(m_radii[i]);
        starts.append(m_startSetbacks[i]);
        ends.append(m_endSetbacks[i]);
      }
  // Names that find nothing are passed over as long as one edge is left.
  if (edges.isEmpty())
    return Velt::SubentNotFound;
  // The function refers to the local lists, so blend has to call it before it returns.
  return blend(operand.body.get(), [&](VxDbKel::BlendAnnotations& annotations, bool& changed) {
    return VxDbKel::filletEdges(edges, radii, starts, ends, operand.color, color(), operand.material, material(),
                                changed, nullptr, &annotations);
  });
}
