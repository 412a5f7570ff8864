/*
 * Ties an object to its stub in the database and controls how it is changed and erased. Once
 * attached, the object takes its owner and database from the stub. Code that changes an object
 * calls assertWriteEnabled first, which can record an undo image and sets kModified. erase sets
 * its own flags, and endWriteSession turns all of these into notices and clears them. The
 * functions at the end are neutral defaults for derived classes.
 */
#include "dbImpObject.h"

#include "dbDatabase.h"
#include "dbImpObjectExtras.h"
#include "dbReactor.h"
#include "dbUndoLog.h"

VxDbImpObject::VxDbImpObject(VxDbObject* self) : m_self(self)
{}

VxDbImpObject::~VxDbImpObject()
{
  // The stub may refer to another object by now, and that link must survive.
  if (m_stub && m_stub->object == m_self)
    m_stub->object = nullptr;
}

VxDbImpObject::Extras& VxDbImpObject::extras()
{
  if (!m_extras)
    m_extras = std::make_unique<Extras>();
  return *m_extras;
}

// --- place in the database

void VxDbImpObject::attachToStub(VxDbStub* stub)
{
  m_stub = stub;
  stub->object = m_self;
  stub->objectClass = m_self->isA();
  stub->record = VxDbStub::kNoRecord;
  // An owner set before the object had a stub moves into the stub. If none was set, the stub keeps
  // the owner it has. Clearing the member leaves a single place for the owner.
  if (m_ownerId.stub())
    stub->owner = m_ownerId.stub();
  m_ownerId.setNull();
}

// May be called twice. The owner stays with the stub, so ownerId() is null afterwards until a new
// one is set.
void VxDbImpObject::detachFromStub()
{
  if (!m_stub)
    return;
  if (m_stub->object == m_self)
    m_stub->object = nullptr;
  m_stub = nullptr;
}

VxDbObjectId VxDbImpObject::ownerId() const
{
  return m_stub ? VxDbObjectId(m_stub->owner) : m_ownerId;
}

Velt::ErrorStatus VxDbImpObject::setOwnerId(const VxDbObjectId& owner)
{
  if (!m_stub)
    m_ownerId = owner;
  else if (m_stub->owner != owner.stub())
  {
    // The swap puts the old owner back and keeps the new one for redo. The owner needs this record
    // of its own, because undo images do not contain it.
    m_stub->database->undoLog().recordExchange(
      [stub = m_stub, other = m_stub->owner]() mutable { std::swap(stub->owner, other); });
    m_stub->owner = owner.stub();
  }
  return Velt::Ok;
}

VxDbDatabase* VxDbImpObject::database() const
{
  return m_stub ? m_stub->database : nullptr;
}

// --- write access

void VxDbImpObject::assertReadEnabled() const
{
  if (m_stub && !m_stub->isOpen() && !isReading())
    vxrx_abort(
      VxString::format(L"%s %s is read without being open", m_self->isA()->name(), m_stub->handle.toString().c_str()));
}

void VxDbImpObject::assertWriteEnabled(bool autoUndo, bool recordModified, UInt32)
{
  // An object without a stub is in no database and may be changed freely.
  if (!m_stub)
    return;
  if (!m_self->isWriteEnabled())
    vxrx_abort(VxString::format(L"%s %s is changed without being open for write", m_self->isA()->name(),
                                m_stub->handle.toString().c_str()));
  if (!recordModified)
    return;
  // The image shows the object as it is now, so callers must come here before they change
  // anything.
  if (autoUndo)
    m_stub->database->undoLog().recordImage(*this);
  m_flags |= kModified;
}

bool VxDbImpObject::slowNeedUndoRecording() const
{
  return m_stub && m_stub->database && m_stub->database->undoLog().isRecording();
}

// Null means that nothing is being recorded; callers must test for it before they write.
VxDbDwgFiler* VxDbImpObject::undoFiler()
{
  return slowNeedUndoRecording() ? m_stub->database->undoLog().beginPartialRecord(*this) : nullptr;
}

bool VxDbImpObject::isCurrentlyUndoing()
{
  return VxDbUndoLog::isUndoing();
}

void VxDbImpObject::endWriteSession()
{
  // Needs an object with a stub. The flags are evaluated here and in the loop below, so they may
  // be cleared only at the end.
  if (m_stub->database && m_flags & (kModified | kErasing | kUnErasing))
    m_stub->database->noteChange(m_stub);
  // While the database is being read, reactors hear nothing. Otherwise one session can send
  // several notices, with the modification first.
  if (m_stub->database && !m_stub->database->isReading())
    for (const auto& [bit, notice] :
         {std::pair(kModified, VxDbObjectReactor::kModified), std::pair(kErasing, VxDbObjectReactor::kErased),
          std::pair(kUnErasing, VxDbObjectReactor::kUnErased)})
      if (m_flags & bit)
        vxdbNotifyReactors(notice, m_self);
  m_flags &= ~(kGraphicsModified | kModified | kErasing | kUnErasing);
}

Velt::ErrorStatus VxDbObject::erase(bool erasing)
{
  VxDbStub* stub = objectId().stub();
  if (!stub)
    return Velt::NotInDatabase;
  if (!isWriteEnabled())
    return Velt::NotOpenForWrite;
  if (stub->erased == erasing)
    return Velt::Ok;

  const UInt32 bit = erasing ? VxDbImpObject::kErasing : VxDbImpObject::kUnErasing;
  // Kept so that a refusal by subErase can restore the erase flags of an earlier call in the same
  // session.
  const UInt32 before = m_imp->flags();
  assertWriteEnabled(false, true);
  // Only the last direction counts: erasing and then restoring within one session leaves
  // kUnErasing alone.
  m_imp->setFlags(VxDbImpObject::kErasing | VxDbImpObject::kUnErasing, false);
  m_imp->setFlags(bit);
  if (const Velt::ErrorStatus status = m_imp->subErase(erasing))
  {
    m_imp->setFlags(VxDbImpObject::kErasing | VxDbImpObject::kUnErasing, false);
    m_imp->setFlags(before & (VxDbImpObject::kErasing | VxDbImpObject::kUnErasing));
    return status;
  }
  // Recorded only after subErase has agreed, and while the stub still shows the old state.
  stub->database->undoLog().recordErase(*m_imp);
  stub->erased = erasing;
  return Velt::Ok;
}

// --- what derived classes do, and the base does not need

Velt::ErrorStatus VxDbImpObject::subErase(bool)
{
  // Ok lets erase go on; any other status from an override cancels it.
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::subClose()
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::subSwapIdWith(const VxDbObjectId&, bool, bool)
{
  return Velt::Ok;
}

void VxDbImpObject::connectToStub(VxDbStub*, bool)
{}

Velt::ErrorStatus VxDbImpObject::applyPartialUndo(VxDbDwgFiler*, VxRxClass*)
{
  return Velt::InvalidInput;   // no class knows this record
}

Velt::ErrorStatus VxDbImpObject::audit(VxDbAuditInfo*)
{
  return Velt::Ok;
}

bool VxDbImpObject::locksEntities()
{
  return false;
}

Velt::ErrorStatus VxDbImpObject::preDwgToVersion(VxDbDwgFiler*)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::preDxfToVersion(VxDbDxfFiler*)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::decomposeForSave(VxDb::VxDbDwgVersion, VxDbObject*& replacement,
                                                  VxDbObjectId& replacementId, bool& exchangeXData)
{
  // The outputs are cleared, so a caller finds no replacement and no leftover values.
  replacement = nullptr;
  replacementId.setNull();
  exchangeXData = false;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::decomposeForEarlierRelease(const VxDb::VxDbDwgVersion&)
{
  return Velt::NotApplicable;
}

Int32 VxDbImpObject::trevokRoundTripCode(void*, void*, void*)
{
  return 0;
}

Velt::ErrorStatus VxDbImpObject::prepareTrevokRoundTrip(void*, void*, void*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus VxDbImpObject::preDecomposeToCurrentVersion(bool&)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::preRecomposeFromCurrentVersion(bool&)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::postDxfInObjectsFromVersion(VxDbDxfFiler*)
{
  return Velt::Ok;
}

bool VxDbImpObject::worldDraw(VxGiWorldDraw*)
{
  return true;
}

UInt32 VxDbImpObject::setAttributes(VxGiDrawableTraits*)
{
  return 0;
}
