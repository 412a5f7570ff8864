/*
 * Manages the life, replacement and copying of the kernel body behind solids, regions, surfaces
 * and bodies. Edits go through changeBody, which locks the body, runs the operation, and then
 * either reports a change in place or installs the new body by setBody. Both ways lead to
 * `modified`, which discards what was derived from the former shape and counts the change.
 */
#include "dbImpModelerGeometry.h"

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assocManager.h"
#include "bodyKinds.h"
#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kelMeasure.h"
#include "kernel/kernelRuntime.h"
#include "liveCuts.h"

using Velt::ErrorStatus;

namespace {

bool deleteBodies = true;

}   // namespace

bool vxdbKELGetDeleteBodies()
{
  return deleteBodies;
}
void vxdbKELSetDeleteBodies(bool on)
{
  deleteBodies = on;
}

VxDbImpModelerGeometry* VxDbImpModelerGeometry::getImpModelerGeometry(const VxDbObject* object)
{
  // Only these kinds have an implementation of this class, so the test is what makes the cast
  // valid.
  return bodyKindOf(object) != BodyKind::None ? static_cast<VxDbImpModelerGeometry*>(object->imp()) : nullptr;
}

// --- life

VxDbImpModelerGeometry::VxDbImpModelerGeometry(VxDbEntity* self)
  : VxDbImpEntity(self), m_stored(*this, [this] { applyWaitingStyles(); })
{
  kernelReady();
}

// Must not use the public object, whose own destructor has already run.
VxDbImpModelerGeometry::~VxDbImpModelerGeometry()
{
  forgetLiveCut(*this);
  // With deletion switched off, the body is released and outlives the entity.
  if (!deleteBodies)
    m_stored.inMemory().take().release();
}

void VxDbImpModelerGeometry::modified(bool withGraphics, bool, bool newRevision)
{
  if (isResident() && !isReading())
    setFlags(kGeometryModified);
  if (withGraphics)
    bodyChanged();
  forgetLiveCut(*this);
  m_extents.reset();
  ++m_changeCount;
  VxDbDatabase* const drawing = database();
  // A new revision id needs a drawing in which neither of the two switches is set.
  if (newRevision && drawing && !drawing->imp()->revisionTrackingOff[0] && !drawing->imp()->revisionTrackingOff[1])
    m_revisionGuid.generateDifferent(self());
}

ErrorStatus VxDbImpModelerGeometry::subClose()
{
  m_namingCheck = false;
  return VxDbImpEntity::subClose();
}

ErrorStatus VxDbImpModelerGeometry::subErase(bool erasing)
{
  modified(true, false, false);
  if (const ErrorStatus status = VxDbImpEntity::subErase(erasing))
    return status;
  // Bringing back an entity whose body is missing fails, except during undo and for the general
  // body entity, which may be empty.
  const bool mayBeEmpty = erasing || isUndoing() || bodyKindOf(self()) == BodyKind::Body;
  return !mayBeEmpty && isNull() ? Velt::CannotUnerase : Velt::Ok;
}

VxDbDatabase* VxDbImpModelerGeometry::originalObjectDatabase() const
{
  return isResident() ? database() : m_originalObject.database();
}

void VxDbImpModelerGeometry::setStateBackupEntity(VxDbEntity* backup)
{
  m_stateBackup.reset(backup);
}

// --- the body

void VxDbImpModelerGeometry::commitWritableKELBody()
{
  // This neither raises the change count nor renews the graphics. `modified` does that, and must
  // follow.
  forgetLiveCut(*this);
  m_extents.reset();
  m_stored.unlockToWrite(true);
}

void VxDbImpModelerGeometry::takeBody(ShownBody body)
{
  // Styles that still wait belong to the faces of the former body.
  m_materials = m_visualStyles = {};
  m_stored.replace(std::move(body));
}

void VxDbImpModelerGeometry::dropKelBody()
{
  // The body has gone elsewhere, so it is released first. Otherwise replacing it would delete it.
  m_stored.inMemory().take().release();
  takeBody({});
}

void VxDbImpModelerGeometry::setBody(KelOwner<BODY>&& body)
{
  assertWriteEnabled();
  modified(true, false, true);
  if (!body || body.get() != m_stored.inMemory().body())
    return takeBody(ShownBody(std::move(body)));
  body.release();   // the entity owns this body already, and the caller has changed it in place
  m_stored.changed();
}

ErrorStatus VxDbImpModelerGeometry::takeOver(BODY* body)
{
  KelOwner<BODY> own(body);
  const ErrorStatus status = vxStatusOf([&]() -> ErrorStatus {
    setBody(std::move(own));
    return Velt::Ok;
  });
  // setBody takes a reference, so `own` is empty once the body was really taken. If it did not get
  // that far, this gives the body back to the caller instead of deleting it.
  own.release();
  return status;
}

ErrorStatus VxDbImpModelerGeometry::changeBody(const BodyChange& change)
{
  assertWriteEnabled();
  BODY* const before = getLockedWritableKELBody();
  BODY* body = before;
  const ErrorStatus status = change(body);
  // An entity that was empty and stays empty has not changed, even if the operation succeeded.
  const bool isChanged = !status && (before || body);
  isChanged ? commitWritableKELBody() : unlockWritableKELBody();
  if (!isChanged)
    return status;
  if (body == before)
    modified(true, false, true);
  else
  {
    // The operation has consumed the old body, so it must not be deleted here again.
    m_stored.inMemory().take().release();
    setBody(KelOwner<BODY>(body));
  }
  return Velt::Ok;
}

void VxDbImpModelerGeometry::keepEdit(bool isMadeAnew)
{
  // Actions that are being evaluated make changes of their own, which must not be recorded as
  // edits by the user. The same holds for undo.
  if (isResident() && !isUndoing() && !VxDbAssocManager::isActionEvaluationInProgress(database()))
    VxDbAssocRestoreEntityStateActionBody::keepExplicitChange(objectId(), isMadeAnew);
}

// Copies the body of another entity, with its graphics and extents. Ids, owner and history stay this entity's own.
ErrorStatus VxDbImpModelerGeometry::copyFrom(const VxRxObject* other)
{
  const VxDbEntity* const entity = VxDbEntity::cast(other);
  VxDbImpModelerGeometry* const source = getImpModelerGeometry(entity);
  if (!source)
    return Velt::WrongKind;
  if (source == this)
    return Velt::Ok;
  // Copied before this entity is touched, so that an unreadable source leaves it unchanged.
  ShownBody copy = source->m_stored.copy();
  // A null copy alone is no error, because the source may simply be empty.
  if (!copy && source->m_stored.isUnreadable())
    return Velt::RestoreFailed;
  m_namingCheck = false;
  setBody(nullptr);
  takeBody(std::move(copy));
  if (entity->isA() == self()->isA())
  {
    // Set on both objects, and taken back before the status is tested, so that a failure does not
    // leave it on.
    m_copyingOwnFields = source->m_copyingOwnFields = true;
    const ErrorStatus status = VxDbImpEntity::copyFrom(other);
    m_copyingOwnFields = source->m_copyingOwnFields = false;
    if (status)
      return status;
  }
  m_extents = source->m_extents;
  m_xdataFollowsTransform = source->m_xdataFollowsTransform;
  m_drawOption = source->m_drawOption;

  findStylesAgain(source->styleDrawing());
  return ownOrWorkingDatabase(this) == ownOrWorkingDatabase(source) ? setPropertiesFrom(entity, false) : Velt::Ok;
}

// A copy may be added to another drawing than that of its original, where its styles have other handles.
void VxDbImpModelerGeometry::connectToStub(VxDbStub* stub, bool flag)
{
  // Read before the base class connects the object, because the styles have to be looked up from
  // the drawing they came from.
  VxDbDatabase* const before = m_originalObject.database();
  VxDbImpEntity::connectToStub(stub, flag);
  findStylesAgain(before);
}

// --- shape

bool VxDbImpModelerGeometry::isShapeLoaded() const
{
  return m_extents || m_stored.isAtHand();
}

ErrorStatus VxDbImpModelerGeometry::area(double& area)
{
  constexpr double kRelativeAccuracy = 0.001;
  area = 0;
  const VxDbKelBodyLockGuard lock(*this);
  // An empty entity succeeds with an area of 0.
  return !lock.body() || VxModeler::Analyze::area(lock.body(), area, kRelativeAccuracy) ? Velt::Ok
                                                                                        : Velt::KernelFailure;
}

double VxDbImpModelerGeometry::length()
{
  double length = 0;
  const VxDbKelBodyLockGuard lock(*this);
  // 0 stands for an empty entity as well as for a failed measurement.
  return lock.body() && VxModeler::Analyze::length(lock.body(), length) ? length : 0;
}
