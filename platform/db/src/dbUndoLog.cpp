#include "dbUndoLog.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbMemoryFiler.h"
#include "dbOpenState.h"
#include "vxStatusOf.h"

#include <algorithm>
#include <unordered_set>

int VxDbUndoLog::s_undoing = 0;

namespace {
// Data that an object wrote before it changed.
class RecordedData : public VxDbUndoStep
{
public:
  explicit RecordedData(VxDbStub* stub) : m_stub(stub), m_filer(stub->database) {}

  bool isEmpty() const override { return m_filer.byteCount() == 0; }
  std::vector<VxDbStub*> objects() const override { return {m_stub}; }
  VxDbUndoFiler& filer() { return m_filer; }

protected:
  VxDbImpObject& object() const { return *m_stub->object->imp(); }

private:
  VxDbStub* m_stub = nullptr;
  VxDbUndoFiler m_filer;
};

class Image : public RecordedData
{
public:
  using RecordedData::RecordedData;

  bool isWhole = true;

  Velt::ErrorStatus takeBack() override
  {
    object().noteImage(0);   // so that the reverse step gets a new image, which shows the object as it is now
    object().assertWriteEnabled(true, true);
    filer().resetFilerStatus();   // an earlier attempt may have failed
    filer().seek(0, 0);
    const Velt::ErrorStatus status = object().self()->dwgIn(&filer());
    return status && isWhole ? Velt::OutOfMemory : status;
  }
};

class PartialRecord : public RecordedData
{
public:
  using RecordedData::RecordedData;

  Velt::ErrorStatus takeBack() override
  {
    void* recordClass = nullptr;
    filer().seek(0, 0);
    if (const Velt::ErrorStatus status = filer().readAddress(recordClass))
      return status;
    object().assertWriteEnabled(false, true);
    return object().applyPartialUndo(&filer(), static_cast<VxRxClass*>(recordClass));
  }
};

class Erasure : public VxDbUndoStep
{
public:
  Erasure(VxDbStub* stub, bool erased) : m_stub(stub), m_erased(erased) {}

  std::vector<VxDbStub*> objects() const override { return {m_stub}; }
  Velt::ErrorStatus takeBack() override { return m_stub->object->erase(m_erased); }

private:
  VxDbStub* m_stub = nullptr;
  bool m_erased = false;   // as it was
};

class Exchange : public VxDbUndoStep
{
public:
  Exchange(VxDbUndoLog& log, std::function<void()> exchange, std::vector<VxDbStub*> objects)
    : m_log(log), m_exchange(std::make_shared<std::function<void()>>(std::move(exchange))),
      m_objects(std::move(objects))
  {}

  std::vector<VxDbStub*> objects() const override { return m_objects; }
  Velt::ErrorStatus takeBack() override
  {
    if (m_log.isRecording())
      m_log.record(std::make_unique<Exchange>(*this));
    (*m_exchange)();
    return Velt::Ok;
  }

private:
  VxDbUndoLog& m_log;
  std::shared_ptr<std::function<void()>> m_exchange;   // shared by both directions, because it stores the other value
  std::vector<VxDbStub*> m_objects;
};

// Drops partial records that nothing was written into.
void dropEmpty(std::vector<std::unique_ptr<VxDbUndoStep>>& steps)
{
  steps.erase(std::remove_if(steps.begin(), steps.end(), [](const auto& step) { return step->isEmpty(); }),
              steps.end());
}
}   // namespace

VxDbUndoLog::VxDbUndoLog(VxDbDatabase* database) : m_database(database)
{}

VxDbUndoLog::~VxDbUndoLog() = default;

void VxDbUndoLog::forget()
{
  m_done.clear();
  m_undone.clear();
  m_open.reset();
  std::exchange(m_replaced, {});   // empty the list first, because the destructors may access it
}

// --- groups

void VxDbUndoLog::beginGroup()
{
  if (m_depth++ == 0)
    closeGroup();
}

Velt::ErrorStatus VxDbUndoLog::endGroup()
{
  if (!m_depth)
    return Velt::NotApplicable;
  if (--m_depth == 0)
    closeGroup();
  return Velt::Ok;
}

void VxDbUndoLog::endEdit()
{
  if (!m_written && !m_depth && !s_undoing)
    closeGroup();
}

VxDbUndoLog::Group& VxDbUndoLog::openGroup()
{
  if (!m_open)
  {
    // Make room for the group now, because destructors close it, and must not allocate memory.
    if (m_done.size() == m_done.capacity())
      m_done.reserve(2 * m_done.size() + 1);
    m_open = std::make_unique<Group>();
    m_open->number = ++m_lastNumber;
  }
  return *m_open;
}

void VxDbUndoLog::closeGroup()
{
  if (!m_open)
    return;
  dropEmpty(m_open->steps);
  if (!m_open->steps.empty())
  {
    m_done.push_back(std::move(*m_open));
    m_undone.clear();
  }
  m_open.reset();
}

Velt::ErrorStatus VxDbUndoLog::takeBackLast(Groups& from, Groups& to)
{
  if (m_depth || s_undoing)
    return Velt::NotApplicable;
  closeGroup();
  if (from.empty())
    return Velt::NotFound;

  openGroup();   // the last step that may fail before the group is moved
  Group group = std::move(from.back());
  from.pop_back();
  const Velt::ErrorStatus result = takeBack(group);
  if (result == Velt::OutOfMemory && m_open)
  {
    // Restore everything, and keep the group for another attempt.
    const std::unique_ptr<Group> reverse = std::move(m_open);
    disable();
    takeBack(*reverse);
    enable();
    from.push_back(std::move(group));
  }
  else if (m_open)
    to.push_back(std::move(*m_open));
  m_open.reset();
  return result;
}

// The group keeps its earlier steps. Its new number makes objects that have an image among these steps get another one
// for the trial.
size_t VxDbUndoLog::beginTrial()
{
  beginGroup();
  openGroup().number = ++m_lastNumber;
  return m_open->steps.size();
}

void VxDbUndoLog::endTrial(size_t mark)
{
  std::unique_ptr<Group> kept = std::move(m_open);
  Group tried;
  if (kept)
  {
    std::move(kept->steps.begin() + mark, kept->steps.end(), std::back_inserter(tried.steps));
    kept->steps.erase(kept->steps.begin() + mark, kept->steps.end());
    kept->number = ++m_lastNumber;
  }
  dropEmpty(tried.steps);
  takeBack(tried);
  m_open = std::move(kept);
  endGroup();
}

Velt::ErrorStatus VxDbUndoLog::takeBack(Group& group)
{
  openGroup();
  ++s_undoing;

  std::vector<VxDbStub*> opened;
  std::unordered_set<VxDbStub*> known;
  Velt::ErrorStatus result = Velt::Ok;
  for (auto step = group.steps.rbegin(); step != group.steps.rend(); ++step)
  {
    const Velt::ErrorStatus status = vxStatusOf([&] {
      for (VxDbStub* stub : (*step)->objects())
      {
        VxDbObject* object = nullptr;
        if (const Velt::ErrorStatus missing = VxDbOpenState::resident(*stub, object))
          return missing;
        if (!known.insert(stub).second)
          continue;
        opened.push_back(stub);
        VxDbOpenState::take(*stub, VxDbOpenState::Kind::Write);
        object->imp()->setFlags(VxDbImpObject::kUndoing);
      }
      return (*step)->takeBack();
    });
    if (status && (!result || status == Velt::OutOfMemory))
      result = status;
    // Without recording, this restores a failed undo: go on, and save as much as possible.
    if (result == Velt::OutOfMemory && isRecording())
      break;
  }
  // Close the objects only now that everything is restored, because closing notifies reactors.
  for (VxDbStub* stub : opened)
    VxDbOpenState::giveBack(*stub, VxDbOpenState::Kind::Write);
  for (VxDbStub* stub : opened)
    stub->object->imp()->setFlags(VxDbImpObject::kUndoing, false);
  --s_undoing;
  return result;
}

// --- recording

bool VxDbUndoLog::isRecording() const
{
  return !m_disabled && !m_database->isReading();
}

void VxDbUndoLog::record(std::unique_ptr<VxDbUndoStep> step)
{
  openGroup().steps.push_back(std::move(step));
}

void VxDbUndoLog::recordImage(VxDbImpObject& object)
{
  if (!isRecording() || object.hasImageOf(openGroup().number))
    return;
  auto image = std::make_unique<Image>(object.stub());
  const Velt::ErrorStatus status = object.self()->dwgOut(&image->filer());
  image->isWhole = status != Velt::InvalidInput;   // something in it that cannot be filed
  if (status && image->isWhole)
    throw std::bad_alloc();   // restoring an incomplete image would damage the object
  record(std::move(image));
  object.noteImage(m_open->number);
}

VxDbDwgFiler* VxDbUndoLog::beginPartialRecord(VxDbImpObject& object)
{
  if (!isRecording())
    return nullptr;
  auto partial = std::make_unique<PartialRecord>(object.stub());
  VxDbDwgFiler* filer = &partial->filer();
  record(std::move(partial));
  return filer;
}

void VxDbUndoLog::recordErase(VxDbImpObject& object)
{
  if (isRecording())
    record(std::make_unique<Erasure>(object.stub(), object.stub()->erased));
}

// Undoing this erases the object, which keeps its contents for a redo, so no image is needed.
void VxDbUndoLog::recordAdded(VxDbImpObject& object)
{
  if (!isRecording())
    return;
  record(std::make_unique<Erasure>(object.stub(), true));
  object.noteImage(m_open->number);
}

void VxDbUndoLog::recordExchange(std::function<void()> exchange, std::vector<VxDbStub*> objects)
{
  if (!isRecording())
    return;
  record(std::make_unique<Exchange>(*this, std::move(exchange), std::move(objects)));
  // A change of a setting outside all groups is a group by itself.
  endEdit();
}

void VxDbUndoLog::keepReplaced(std::unique_ptr<VxDbObject> object)
{
  m_replaced.push_back(std::move(object));
}
