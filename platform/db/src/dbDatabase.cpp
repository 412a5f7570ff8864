/*
 * Creates and destroys a drawing and gives its objects their identity. Adding an object takes a
 * new stub from the handle table, ties the object to it and leaves the object open for writing, so
 * the caller has to close it. Ids are found again by handle.
 */
#include "dbDatabase.h"

#include "dbClass.h"
#include "dbEvent.h"
#include "dbImpObject.h"
#include "dbOpenState.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "dbUndoLog.h"

VXDB_DEFINE_CLASS(VxDbDatabase)

VxDbDatabase::VxDbDatabase(bool build)
  : VxDbHeader(this), m_imp(this), m_handles(this), m_undo(std::make_unique<VxDbUndoLog>(this))
{
  // Must come before buildDefaults(), whose objects need their classes registered.
  vxdbStartHost();
  // Without the build flag the drawing starts empty, with no tables and no dictionaries.
  if (!build)
    return;
  VxDbDisableUndoRecordingHelper off(this);   // undo must not lead to a drawing without these objects
  buildDefaults();
}

VxDbDatabase::~VxDbDatabase()
{
  if (!m_reading)
    VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::databaseToBeDestroyed, this);
  VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr();
  if (services && services->workingDatabase() == this)
    services->setWorkingDatabase(nullptr);
  // Undo is switched off and its records dropped before the objects go.
  m_undo->disable();
  m_undo->forget();
  for (VxDbStub* stub : m_handles.inHandleOrder())
    delete stub->object;   // the destructor also detaches the object from its stub
}

void VxDbDatabase::setRecordSource(std::unique_ptr<VxDbRecordSource> source)
{
  m_recordSource = std::move(source);
}

Velt::ErrorStatus VxDbDatabase::addVxDbObject(VxDbObject* object, VxDbObjectId& id)
{
  id.setNull();
  if (!object)
    return Velt::NullOutput;
  // An object with an id has a stub already and cannot be added twice.
  if (!object->objectId().isNull())
    return Velt::AlreadyInDatabase;
  VxDbStub* stub = m_handles.insertNext();
  object->imp()->attachToStub(stub);
  VxDbOpenState::take(*stub, VxDbOpenState::Kind::Write);
  object->imp()->setFlags(VxDbImpObject::kModified);
  id = VxDbObjectId(stub);
  m_undo->recordAdded(*object->imp());
  object->imp()->connectToStub(stub, true);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbDatabase::addVxDbObject(VxDbObject* object)
{
  VxDbObjectId id;
  return addVxDbObject(object, id);
}

Velt::ErrorStatus VxDbDatabase::getVxDbObjectId(VxDbObjectId& id, bool create, const VxDbHandle& handle, UInt32)
{
  // A null handle is only looked up, even with create, so no stub is made for it.
  id = VxDbObjectId(create && !handle.isNull() ? m_handles.insert(handle) : m_handles.find(handle));
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

int VxDbDatabase::classCount(const VxRxClass* cls) const
{
  return m_handles.countOf(cls);
}
