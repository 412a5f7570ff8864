/*
 * Translates between the four kinds of the grip menu and the section's own state, in which a slice
 * is no separate state but a boundary section with isSlice() set.
 */
#include "dbSectionGripMenuContext.h"

#include "dbOpen.h"
#include "dbSection.h"
#include "dbServices.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSectionGripMenuContext)

VxDbSectionGripMenuContext::State VxDbSectionGripMenuContext::state() const
{
  const VxDbObjectPointer<VxDbSection> section(m_section);
  if (section)
    switch (section->state())
    {
    case VxDbSection::kPlane: m_state = kPlane; break;
    case VxDbSection::kBoundary: m_state = section->isSlice() ? kSlice : kBoundary; break;
    case VxDbSection::kVolume: m_state = kVolume; break;
    }
  return m_state;
}

ErrorStatus VxDbSectionGripMenuContext::setState(State state)
{
  const VxDbObjectPointer<VxDbSection> section(m_section, VxDb::kForWrite);
  if (!section)
    return section.status();
  VeltInternalServices* const services = hostInternalServices();
  switch (state)
  {
  case kPlane: return section->setState(VxDbSection::kPlane);
  case kBoundary: return section->setState(VxDbSection::kBoundary);
  case kVolume: return section->setState(VxDbSection::kVolume);
  case kSlice:
    // Without services a slice is refused even if the line has no jogs, since this test comes
    // first.
    if (!services)
      return Velt::NotApplicable;
    // A user who declines to lose the jogs gets Ok and an unchanged section. Without jogs, &&
    // stops at hasJogs() and nobody is asked.
    return section->hasJogs() && !services->askSliceJogged(true, true) ? Velt::Ok : section->setIsSlice(true);
  default: return Velt::Ok;
  }
}
