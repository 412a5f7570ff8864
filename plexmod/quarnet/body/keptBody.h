// keptBody.h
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

class KeptBody
{
public:
  // The records are those of the owner, who is told whenever a body has come out of one.
  KeptBody(VxDbImpObject& owner, std::function<void()> whenLoaded) : m_owner(owner), m_whenLoaded(std::move(whenLoaded))
  {}

  // Counted. Null for an empty entity, and when the record refuses; each call needs its counterpart all the same.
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

  void replace(ShownBody body);          // an empty one, too; the record of the body before goes
  void changed() { m_isNewer = true; }   // in place, without a lock
  void leaveToRecord();                  // memory forgets the body, the record keeps it
  // For an undo, say: what could not be read then must not come back later.
  void writtenAsEmpty() { m_isUnreadable = isUnreadable(); }

  // Into the record, in the release of the drawing, unless that has it already.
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
