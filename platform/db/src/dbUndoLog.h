// dbUndoLog.h
//
// The changes of one database, in the order in which they were made, cut into groups. A step knows how to take one
// change back, and while it does so it records the reverse in the same way as any change is recorded. So one log
// serves both directions: undoing a group writes the group that redoes it.
//
// Whole images and partial records of an object may follow each other in any order; they are right because steps are
// taken back in exactly the reverse order.
#pragma once

#include "dbTypes.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

class VxDbImpObject;
class VxDbObject;

// One change.
class VxDbUndoStep
{
public:
  virtual ~VxDbUndoStep() = default;
  virtual bool isEmpty() const { return false; }
  // The objects to be opened for write before the change is taken back. They are closed when the whole group has been
  // taken back.
  virtual std::vector<VxDbStub*> objects() const { return {}; }
  virtual Velt::ErrorStatus takeBack() = 0;
};

class VxDbUndoLog
{
public:
  explicit VxDbUndoLog(VxDbDatabase* database);
  ~VxDbUndoLog();
  VxDbUndoLog(const VxDbUndoLog&) = delete;
  VxDbUndoLog& operator=(const VxDbUndoLog&) = delete;

  // --- groups

  void beginGroup();
  Velt::ErrorStatus endGroup();
  int depth() const { return m_depth; }   // of groups that callers have begun
  size_t beginTrial();                    // within a group; what is recorded from here on is taken back by endTrial
  void endTrial(size_t mark);
  Velt::ErrorStatus undo() { return takeBackLast(m_done, m_undone); }
  Velt::ErrorStatus redo() { return takeBackLast(m_undone, m_done); }
  void endEdit();   // a change outside all groups is complete when no object is open for write any more
  void countWritten(int change) { m_written += change; }

  static bool isUndoing() { return s_undoing; }
  bool isRecording() const;
  void disable() { ++m_disabled; }
  void enable() { --m_disabled; }
  void forget();   // all groups, and the objects that were kept for them

  void record(std::unique_ptr<VxDbUndoStep> step);

  // --- recording; nothing happens while it is off

  void recordImage(VxDbImpObject& object);   // once in a group; throws std::bad_alloc rather than keep a part of it
  VxDbDwgFiler* beginPartialRecord(VxDbImpObject& object);
  void recordErase(VxDbImpObject& object);   // must be called before the object's erased flag changes
  void recordAdded(VxDbImpObject& object);
  // `exchange` swaps the old value with the present one, however often it is called.
  void recordExchange(std::function<void()> exchange, std::vector<VxDbStub*> objects = {});

  // Keeps an object that another one has replaced. Undo steps may still need it, and so may code that has it open.
  void keepReplaced(std::unique_ptr<VxDbObject> object);

private:
  struct Group
  {
    UInt32 number = 0;
    std::vector<std::unique_ptr<VxDbUndoStep>> steps;
  };
  using Groups = std::vector<Group>;

  Group& openGroup();
  void closeGroup();
  Velt::ErrorStatus takeBackLast(Groups& from, Groups& to);
  Velt::ErrorStatus takeBack(Group& group);   // the reverse goes to the open group; stops when memory runs out

  static int s_undoing;

  VxDbDatabase* m_database = nullptr;
  Groups m_done, m_undone;
  std::unique_ptr<Group> m_open;   // the group that is being recorded
  int m_depth = 0;
  int m_disabled = 0;
  std::atomic<int> m_written{0};   // objects that are open for write
  UInt32 m_lastNumber = 0;

  std::vector<std::unique_ptr<VxDbObject>> m_replaced;
};
