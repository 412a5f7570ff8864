// storedBody.h
//
// Where the body of an entity lies, and who holds it. In a drawing it lies in a record beside the entity
// (opmx/bodyRecord.h) and comes into memory when somebody first asks for it; outside of drawings it lies in memory alone.
//
// - The record is open exactly as long as somebody holds the body.
// - A body in memory that has not changed since it came, or since it was saved, is what the record has.
// - A record that cannot be read stays as it is until another body takes its place; until then the entity looks empty. One
//   whose file was out of reach is tried again, unless the entity has been written down as empty since.
//
// Drawing threads may ask for the same body at the same time: what lends it out and copies it works under the lock of the
// handle table.
//
// It never learns what the body is for. Undo images, revisions, looks and names are the entity's, which takes care of them
// before and after it asks here.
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

  // What is in memory now: to be used under a lock, or where it does not matter that the body may still be in its record.
  ShownBody& inMemory() { return m_shown; }
  const ShownBody& inMemory() const { return m_shown; }
  bool isAtHand() const;   // false while it waits in its record
  bool isUnreadable() const { return m_isUnreadable || m_isOutOfReach; }
  ShownBody copy();
  KelOwner<BODY> copyBody();   // without its picture

  void replace(ShownBody body);          // also by an empty one; removes the record of the former body
  void changed() { m_isNewer = true; }   // in place, without a lock
  void leaveToRecord();                  // memory forgets the body, the record keeps it
  // The entity has been written as empty, for example into the undo log: a body that could not be read then must not reappear
  // later.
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
  std::optional<VxDsRecordAccessor> m_accessor;   // while the body is held
  int m_readers = 0;
  int m_writers = 0;
  bool m_isNewer = false;        // than its record
  bool m_isUnreadable = false;   // the record is there, but no body comes out of it
  bool m_isOutOfReach = false;   // its file did not answer at the last try
};
