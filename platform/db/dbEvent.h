// dbEvent.h
//
// Events of whole databases. One object sends them all; it calls the reactors in the order in which they were added.
#pragma once

#include "dbClass.h"
#include "rxObject.h"

#include <algorithm>
#include <vector>

class VxDbDatabase;
class VxDbIdMapping;

class VxRxEventReactor : public VxRxObject
{
  VXDB_CLASS(VxRxEventReactor)
public:
  virtual void databaseSaving(VxDbDatabase*) {}
  virtual void drawingOpened(VxDbDatabase*) {}
  virtual void dxfReadComplete(VxDbDatabase*) {}
  virtual void dxfReadAborted(VxDbDatabase*) {}
  virtual void databaseToBeDestroyed(VxDbDatabase*) {}
  virtual void commandEnded(VxDbDatabase*) {}
  virtual void wblockNotice(VxDbDatabase*) {}
  virtual void deepCloneBegins(VxDbDatabase*, VxDbIdMapping&) {}
  virtual void deepCloneAborted(VxDbIdMapping&) {}
  virtual void deepCloneEnds(VxDbIdMapping&) {}
};

class VxDbEventImp
{
public:
  static VxDbEventImp* vxDbEventObj();

  void addReactor(VxRxEventReactor* reactor);      // does nothing if it was added before
  void removeReactor(VxRxEventReactor* reactor);   // also from within a notification

  // Calls one notification of every reactor: send(&VxRxEventReactor::drawingOpened, database).
  template<class... Params, class... Args>
  void send(void (VxRxEventReactor::*notification)(Params...), Args&&... args)
  {
    const size_t count = m_reactors.size();
    ++m_sending;
    for (size_t i = 0; i < count; ++i)
      if (VxRxEventReactor* const reactor = m_reactors[i])
        (reactor->*notification)(args...);
    if (--m_sending == 0)
      m_reactors.erase(std::remove(m_reactors.begin(), m_reactors.end(), nullptr), m_reactors.end());
  }

private:
  std::vector<VxRxEventReactor*> m_reactors;   // null for a removed reactor, until the notifications are over
  int m_sending = 0;                           // notifications that are being sent, nested ones included
};
