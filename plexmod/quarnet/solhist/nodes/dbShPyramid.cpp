/*
 * Stores, checks, lists and builds a pyramid from its height, number of sides and two radii. The
 * public getters and setters are tied directly to these fields by macros.
 */
#include "dbShPyramid.h"

#include "dbImpShPyramid.h"
#include "kelSolid.h"

#include <cmath>

using Velt::ErrorStatus;

void VxDbImpShPyramid::listFields(VxDbFields& fields)
{
  VxDbImpShShape::listFields(fields);
  fields.beginClass(L"VxDbShPyramid");
  listFormatVersion(fields);
  fields.required(40, m_height);
  fields.required(92, m_sides);
  fields.required(41, m_radius);
  fields.required(42, m_topRadius);
  if (isWithinSession(fields))
    fields.valueAs<Int32>(90, m_type);
}

VxDbImpShShape::Listing VxDbImpShPyramid::listing() const
{
  // Radii are measured to the corners; the middle of an edge is nearer by cos(pi / sides). With 4
  // sides and radius 10 that is 10 * 0.7071 = 7.07.
  const double toEdge = std::cos(M_PI / m_sides);
  return {StepText::Pyramid,
          {{StepText::BaseToCorner, m_radius},
           {StepText::BaseToEdge, m_radius * toEdge},
           {StepText::TopToCorner, m_topRadius},
           {StepText::TopToEdge, m_topRadius * toEdge},
           {StepText::Height, m_height}},
          m_height / 2,
          false,
          m_sides};
}

bool VxDbImpShPyramid::areSizesValid(double tolerance)
{
  constexpr Int32 kFewestSides = 3, kMostSides = 64;
  // A top radius of 0 is allowed and gives a pointed pyramid, while base radius and height must
  // exceed the tolerance.
  return m_radius > tolerance && m_topRadius >= 0 && m_height > tolerance && m_sides >= kFewestSides &&
         m_sides <= kMostSides;
}

ErrorStatus VxDbImpShPyramid::build(BODY*& body) const
{
  // The base radius is passed for both directions, which keeps the polygon regular.
  return VxModeler::VxApp::pyramid(m_height, m_radius, m_radius, m_topRadius, static_cast<unsigned>(m_sides), body);
}

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShPyramid, VxDbImpShPyramid)

QUARNET_FIELD(double, VxDbShPyramid, height, setHeight, m_height)
QUARNET_FIELD(int, VxDbShPyramid, sides, setSides, m_sides)
QUARNET_FIELD(double, VxDbShPyramid, radius, setRadius, m_radius)
QUARNET_FIELD(double, VxDbShPyramid, topRadius, setTopRadius, m_topRadius)
