#include "dbEvent.h"

#include <algorithm>

VXDB_DEFINE_CLASS(VxRxEventReactor)

VxDbEventImp* VxDbEventImp::vxDbEventObj()
{
  static VxDbEventImp& sender = *new VxDbEventImp;
  return &sender;
}

bool VxDbEventImp::isListening(const VxRxEventReactor* reactor) const
{
  return std::find(m_reactors.begin(), m_reactors.end(), reactor) != m_reactors.end();
}

void VxDbEventImp::addReactor(VxRxEventReactor* reactor)
{
  if (reactor && !isListening(reactor))
    m_reactors.push_back(reactor);
}

void VxDbEventImp::removeReactor(VxRxEventReactor* reactor)
{
  m_reactors.erase(std::remove(m_reactors.begin(), m_reactors.end(), reactor), m_reactors.end());
}
