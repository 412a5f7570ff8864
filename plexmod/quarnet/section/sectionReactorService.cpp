/*
 * Keeps one list of reactors for the whole process. Both grip events go through tellAll, which
 * receives the reactor method to call as a member pointer.
 */
#include "sectionReactorService.h"

VxDbSectionReactorService& VxDbSectionReactorService::instance()
{
  // Never deleted, so it still exists while other static objects are destroyed at exit.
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

// Goes through a copy of the list, because a reactor may remove itself and others.
void VxDbSectionReactorService::tellAll(Event event, VxDbGripData* grip, const VxDbObjectId& section) const
{
  const VxArray<VxDbSectionReactor*> listed = m_reactors;
  // The live list is asked again before each call, so a reactor that an earlier one has removed,
  // and perhaps deleted, is skipped.
  for (VxDbSectionReactor* const reactor : listed)
    if (m_reactors.contains(reactor))
      (reactor->*event)(grip, section);
}

void VxDbSectionReactorService::fireEventToStartOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const
{
  tellAll(&VxDbSectionReactor::startOperateGrip, grip, section);
}

void VxDbSectionReactorService::fireEventToEndOperateGrip(VxDbGripData* grip, const VxDbObjectId& section) const
{
  tellAll(&VxDbSectionReactor::endOperateGrip, grip, section);
}
