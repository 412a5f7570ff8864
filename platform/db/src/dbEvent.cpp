/*
 * Keeps a list of reactors without duplicates in one shared sender, which is created on first use
 * and not destroyed at program exit.
 */
#include "dbEvent.h"

#include <algorithm>

VXDB_DEFINE_CLASS(VxRxEventReactor)

VxDbEventImp* VxDbEventImp::vxDbEventObj()
{
  static VxDbEventImp& sender = *new VxDbEventImp;
  return &sender;
}

void VxDbEventImp::addReactor(VxRxEventReactor* reactor)
{
  if (reactor && std::find(m_reactors.begin(), m_reactors.end(), reactor) == m_reactors.end())
    m_reactors.push_back(reactor);
}

void VxDbEventImp::removeReactor(VxRxEventReactor* reactor)
{
  // Overwrites with null instead of erasing, so the other positions stay as they are; code that
  // walks the list must skip nulls.
  std::replace(m_reactors.begin(), m_reactors.end(), reactor, static_cast<VxRxEventReactor*>(nullptr));
}
