#include "dbOpenState.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "dbUndoLog.h"
#include "vxStatusOf.h"

namespace VxDbOpenState {
namespace {
using Guard = std::lock_guard<VxCritRecurse>;

std::atomic<UInt16>& counter(VxDbStub& stub, Kind kind)
{
  return kind == Kind::Read ? stub.reads : kind == Kind::Write ? stub.writes : stub.notifies;
}

void showInFlags(VxDbStub& stub)
{
  if (!stub.object)
    return;
  VxDbImpObject* imp = stub.object->imp();
  const UInt32 session = stub.writes ? UInt32(VxDbImpObject::kWriteSession) : 0u;
  const UInt32 notify = stub.notifies && !stub.reads && !stub.writes ? UInt32(VxDbImpObject::kNotifyOnly) : 0u;
  constexpr UInt32 kBoth = VxDbImpObject::kWriteSession | VxDbImpObject::kNotifyOnly;
  // Write the flags only if they change, because other threads may be reading them.
  if ((imp->flags() & kBoth) != (session | notify))
  {
    imp->setFlags(kBoth, false);
    imp->setFlags(session | notify);
  }
}

void count(VxDbStub& stub, Kind kind, int change)
{
  const bool wasWritten = stub.writes;
  counter(stub, kind) += UInt16(change);
  if (wasWritten != bool(stub.writes))
    stub.database->undoLog().countWritten(change);
  showInFlags(stub);
}
}   // namespace

Velt::ErrorStatus resident(VxDbStub& stub, VxDbObject*& object)
{
  Guard guard(*VxDbHandleTable::critObj);
  if (!stub.object && stub.record != VxDbStub::kNoRecord)
  {
    VxDbRecordSource* source = stub.database->recordSource();
    if (!source || source->load(VxDbObjectId(&stub)) || !stub.object)
      return Velt::BadRecord;
  }
  object = stub.object;
  return object ? Velt::Ok : Velt::NoObject;
}

void take(VxDbStub& stub, Kind kind)
{
  Guard guard(*VxDbHandleTable::critObj);
  count(stub, kind, 1);
}

Velt::ErrorStatus giveBack(VxDbStub& stub, Kind kind)
{
  VxDbImpObject* imp = stub.object->imp();
  bool endsSession = false;
  {
    Guard guard(*VxDbHandleTable::critObj);
    endsSession = kind == Kind::Write && stub.writes == 1;
    const bool last = stub.reads + stub.writes + stub.notifies == 1;
    // An object that is still being read is not closed yet, even if other code has opened and closed it meanwhile.
    if (stub.closing || !(endsSession || last) || imp->isReading())
    {
      count(stub, kind, -1);
      return Velt::Ok;
    }
    stub.closing = true;
  }

  // Destructors of guards call this function, so no exception may leave it.
  Velt::ErrorStatus status = vxStatusOf([&] { return imp->subClose(); });

  // Meanwhile the object may have moved to another stub with its opens, or a successor may have taken them over.
  VxDbStub& place = *imp->stubOfOpens();
  if (endsSession)
    status = vxStatusOf([&] {
      place.object->imp()->endWriteSession();
      return status;
    });
  {
    Guard guard(*VxDbHandleTable::critObj);
    place.closing = false;
    count(place, kind, -1);
  }
  if (endsSession)
    place.database->undoLog().endEdit();
  return status;
}

Velt::ErrorStatus writeToRead(VxDbStub& stub)
{
  take(stub, Kind::Read);
  return giveBack(stub, Kind::Write);
}
}   // namespace VxDbOpenState
