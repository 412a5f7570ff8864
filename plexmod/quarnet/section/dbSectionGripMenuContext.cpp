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
  if (!section)
    return kBoundary;
  switch (section->state())
  {
  case VxDbSection::kBoundary: return section->isSlice() ? kSlice : kBoundary;
  case VxDbSection::kVolume: return kVolume;
  default: return kPlane;
  }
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
    if (!services)
      return Velt::NotApplicable;
    return section->hasJogs() && !services->askSliceJogged(true, true) ? Velt::Ok : section->setIsSlice(true);
  default: return Velt::Ok;
  }
}
