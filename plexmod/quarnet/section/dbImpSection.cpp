// The properties that a section has beside its shape.

#include "dbImpSection.h"

#include "dbSectionManager.h"
#include "dbSectionSettings.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"

#include <cmath>

using Velt::ErrorStatus;

// Checks and applies changes to a section's properties: its name, directions, heights, position
// and the look of its indicator. A refused argument returns an error and leaves the section as it
// was. Accepted values are stored through change() or after beginChange(), but
// setVerticesUnchecked and noteThicknessDepth assign members without either call, so their callers
// must have write access already. Moves of the section end in transformShape(), while the name of
// a section in a drawing goes through the section manager.
VxDbImpSection::VxDbImpSection(VxDbSection* self) : VxDbFiledByList(self), m_settings(new VxDbSectionSettings)
{}

VxDbImpSection::~VxDbImpSection() = default;

const wchar_t* VxDbImpSection::descriptionText()
{
  constexpr int kSectionText = 547;
  // Loaded at the first call and kept, so the returned pointer stays valid after the function
  // ends.
  static const VxString text = loadResourceString(kSectionText);
  return text;
}

void VxDbImpSection::setVerticesUnchecked(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection)
{
  m_vertices = points;
  // Must have length one, because the drawing code multiplies it by the heights to find the upper
  // and lower edges.
  m_vertical = verticalDirection.normal();
}

// If the section is in a drawing, its manager makes the name unique.
ErrorStatus VxDbImpSection::setName(const wchar_t* name)
{
  if (const ErrorStatus status = VxDbSymbolUtilities::validateSymbolName(name))
    return status;
  // Outside a drawing there is no manager to ask, so the name is stored without a test for
  // duplicates.
  if (!isResident())
    return change(m_name, VxString(name));
  VxDbSectionManager* manager = nullptr;
  ErrorStatus status = openSectionManager(manager, VxDb::kForWrite);
  if (!status)
  {
    status = manager->addSection(self(), name, true, true);
    manager->close();
  }
  return status;
}

ErrorStatus VxDbImpSection::setViewingDirection(const VxGeVector3d& direction)
{
  if (direction.isZeroLength())
    return Velt::InvalidInput;
  if (m_vertices.length() < 2)
    return Velt::NoMeshData;
  const VxGeVector3d normal = sectionPlaneNormal();
  // The direction must lie along the plane's normal or exactly against it. If the section looks
  // along the normal and the opposite is asked for, isNormal is false, the two sides differ and
  // flip() turns the view.
  const bool isNormal = direction.isCodirectionalTo(normal);
  if (!isNormal && !direction.isCodirectionalTo(-normal))
    return Velt::InvalidInput;
  beginChange();
  return isNormal == isViewDirectionNormal() ? Velt::Ok : flip();
}

ErrorStatus VxDbImpSection::setVerticalDirection(const VxGeVector3d& direction)
{
  const VxGeVector3d line = sectionLineDirection();
  if (direction.isZeroLength() || (!line.isZeroLength() && !direction.isPerpendicularTo(line)))
    return Velt::InvalidInput;
  change(m_vertical, direction.normal());
  lookAtBackLine();
  return Velt::Ok;
}

ErrorStatus VxDbImpSection::plane(VxGeVector3d& lineDirection, VxGeVector3d& verticalDirection) const
{
  if (m_vertices.length() < leastVertices())
    return Velt::InvalidInput;
  lineDirection = sectionLineDirection();
  verticalDirection = m_vertical;
  return Velt::Ok;
}

double VxDbImpSection::height(VxDbSection::Height which) const
{
  switch (which)
  {
  case VxDbSection::kHeightAboveSectionLine: return m_topHeight;
  case VxDbSection::kHeightBelowSectionLine: return m_bottomHeight;
  default: return 0.0;
  }
}

ErrorStatus VxDbImpSection::setHeight(VxDbSection::Height which, double height)
{
  // Written as a negation so that NaN fails as well; infinity would pass the comparison and needs
  // the second test.
  if (!(height > kSmallest) || !std::isfinite(height))
    return Velt::InvalidInput;
  switch (which)
  {
  case VxDbSection::kHeightAboveSectionLine: return change(m_topHeight, height);
  case VxDbSection::kHeightBelowSectionLine: return change(m_bottomHeight, height);
  default: return Velt::InvalidInput;
  }
}

ErrorStatus VxDbImpSection::setElevation(double elevation)
{
  if (m_vertices.isEmpty())
    return Velt::InvalidInput;
  // The whole section moves by the difference: with the first vertex at z = 2, an elevation of 5
  // shifts every vertex by 3.
  const VxGeVector3d offset(0, 0, elevation - m_vertices[0].z);
  return offset.isZeroLength() ? Velt::Ok : transformBy(VxGeMatrix3d::translation(offset));
}

ErrorStatus VxDbImpSection::setSectionPlaneOffset(double offset)
{
  if (numSectionLineVertices() < 2)
    return Velt::NotApplicable;
  // Going from offset 2 to 5 gives a distance of 3 and moves the section by 3 against its normal.
  const double distance = offset - sectionPlaneOffset();
  if (std::fabs(distance) <= kSmallest)
    return Velt::Ok;
  beginChange();
  return transformShape(VxGeMatrix3d::translation(sectionPlaneNormal() * -distance));
}

ErrorStatus VxDbImpSection::noteThicknessDepth(double depth)
{
  if (!(depth > kSmallest) || !std::isfinite(depth))
    return Velt::InvalidInput;
  m_thickness = depth;
  return Velt::Ok;
}

ErrorStatus VxDbImpSection::setIndicatorTransparency(int percent)
{
  if (percent < 1 || percent > 100)
    return Velt::InvalidInput;
  change(m_transparency, percent);
  updateIndicatorVisualStyle();   // a section that was never drawn has no style yet
  return Velt::Ok;
}

ErrorStatus VxDbImpSection::setIndicatorFillColor(const VxCmColor& color)
{
  constexpr int kByLayer = 256;
  const bool isIndex = color.colorMethod() == VxCmEntityColor::kByIndex;
  // Colors given by another method than an index pass without a check.
  if (isIndex && color.colorIndex() > kByLayer)
    return Velt::InvalidInput;
  change(m_fillColor, color);
  updateIndicatorVisualStyle();
  return Velt::Ok;
}

ErrorStatus VxDbImpSection::transformBy(const VxGeMatrix3d& matrix)
{
  if (m_vertices.isEmpty())
    return Velt::Ok;
  beginChange();
  const ErrorStatus status = transformShape(matrix);
  // Set after success, so a refused matrix leaves no mark.
  if (!status)
    setFlags(kTransformed);
  return status;
}

ErrorStatus VxDbImpSection::geomExtents(VxDbExtents& extents)
{
  extents = VxDbExtents();
  for (const VxGePoint3d& vertex : m_vertices)
    extents.addPoint(vertex);
  return Velt::Ok;
}
