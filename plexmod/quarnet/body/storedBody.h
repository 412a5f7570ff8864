// storedBody.h
//
// Stores the body of an entity and counts its locks. In a drawing, the body is in a record beside the entity (opmx/bodyRecord.h),
// and is loaded into memory at the first lock. Outside drawings, it is only in memory.
//
// - The record is open exactly as long as the body is locked.
// - The body in memory equals that in the record, unless it was changed after it was loaded or saved.
// - A record that cannot be read is kept until the entity gets another body. Until then the entity appears empty. If only the
//   file of the record could not be reached, reading it is tried again, unless the entity has been saved as empty meanwhile.
//
// Several threads may draw the same body at once, so the functions that lock or copy it hold the lock of the handle table.
//
// Undo images, revisions, colours and names are not handled here, but by the entity.
#pragma once

#include "opmx/recordAccessor.h"
#include "shownBody.h"

#include <functional>
#include <optional>

class VxDbImpObject;

class StoredBody
{
public:
  // The records belong to the owner. `whenLoaded` is called after a body has been read from one.
  StoredBody(VxDbImpObject& owner, std::function<void()> whenLoaded)
    : m_owner(owner), m_whenLoaded(std::move(whenLoaded))
  {}

  // Locks are counted. They return null if the entity is empty or its record cannot be read, but even then each lock needs its
  // unlock.
  const BODY* lockToRead();
  BODY* lockToWrite();
  void unlockToRead();
  void unlockToWrite(bool changed);
  bool isEmpty();

  // The body in memory. Use it under a lock, or if it does not matter that the body may not be loaded yet.
  ShownBody& inMemory() { return m_shown; }
  const ShownBody& inMemory() const { return m_shown; }
  bool isAtHand() const;   // false if it is only in its record
  bool isUnreadable() const { return m_isUnreadable || m_isOutOfReach; }
  ShownBody copy();
  KelOwner<BODY> copyBody();   // without the cached graphics

  void replace(ShownBody body);          // also removes the record of the former body; `body` may be empty
  void changed() { m_isNewer = true; }   // call this after a change without a lock
  void leaveToRecord();                  // removes the body from memory, but not from its record
  // Must be called when the entity was written as empty, for example into the undo log. A body that could not be read then must not
  // reappear later.
  void writtenAsEmpty() { m_isUnreadable = isUnreadable(); }

  // Writes the body into its record, in the format of that release, unless the record is up to date.
  Velt::ErrorStatus save(int version, int maintenance);

private:
  bool findRecord(bool create = false);
  bool lock(VxDsRecordAccessor::Mode mode);
  void load(const VxDsRecordAccessor& accessor);
  void bringIntoMemory();

  VxDbImpObject& m_owner;
  std::function<void()> m_whenLoaded;
  ShownBody m_shown;
  VxDsRecordReference m_record;
  std::optional<VxDsRecordAccessor> m_accessor;   // while the body is locked
  int m_readers = 0;
  int m_writers = 0;
  bool m_isNewer = false;        // the record does not have the present body
  bool m_isUnreadable = false;   // there is a record, but no body could be read from it
  bool m_isOutOfReach = false;   // the file of the record could not be reached at the last try
};
