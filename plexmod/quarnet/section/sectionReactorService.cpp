#include "sectionReactorService.h"

VxDbSectionReactorService& VxDbSectionReactorService::instance()
{
  static auto& service = *new VxDbSectionReactorService;
  return service;
}

void VxDbSectionReactorService::addReactor(VxDbSectionReactor* reactor)
{
  if (reactor && !m_reactors.contains(reactor))
    m_reactors.append(reactor);
}

void VxDbSectionReactorService::removeReactor(VxDbSectionReactor* reactor)
{
  m_reactors.removeAt(m_reactors.find(reactor));
}

void VxDbSectionReactorService::fireEventToStartOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const
{
  for (VxDbSectionReactor* const reactor : m_reactors)
    reactor->startOperateGrip(grip, section);
}

void VxDbSectionReactorService::fireEventToEndOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const
{
  for (VxDbSectionReactor* const reactor : m_reactors)
    reactor->endOperateGrip(grip, section);
}
