// dbUndoLog.h
//
// The changes of one database, in the order in which they were made.
#pragma once

#include "dbTypes.h"

#include <functional>

class VxDbImpObject;

class VxDbUndoLog
{
public:
  explicit VxDbUndoLog(VxDbDatabase* database) : m_database(database) {}

  static bool isUndoing() { return false; }
  bool        isRecording() const { return false; }
  void        disable() { ++m_disabled; }
  void        enable() { --m_disabled; }

  void          recordImage(VxDbImpObject&) {}
  VxDbDwgFiler* beginPartialRecord(VxDbImpObject&) { return nullptr; }
  void          recordErase(VxDbImpObject&) {}
  void          recordExchange(std::function<void()>) {}

private:
  VxDbDatabase* m_database = nullptr;
  int           m_disabled = 0;
};
