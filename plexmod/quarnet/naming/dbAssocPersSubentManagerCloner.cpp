/*
 * Maps ids of a source manager to ids in a destination manager through an engine object that
 * exists only while naming is switched on. Ids are cloned by cloneStep or paired by setStepClone,
 * then prepareRemapping switches the engine over, and only then are bodies remapped. Used cloners
 * can be kept in a process-wide list.
 */
#include "dbAssocPersSubentManagerCloner.h"

#include "dbAssocPersSubentManager.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbLongTransaction.h"
#include "dbOpen.h"
#include "kernel/kernelRuntime.h"
#include "namingKel.h"

#include <set>

using Cloner = VxDbAssocPersSubentManagerCloner;
using Manager = VxDbAssocPersSubentManager;

Cloner::VxDbAssocPersSubentManagerCloner(const Manager* source, Manager* destination)
  : m_sourceId(source->objectId()), m_destinationId(destination->objectId()), m_source(*source->imp()),
    m_destination(*destination->imp())
{
  if (associativePersistenceIsOff())
    return;
  m_engine = std::make_unique<PersSubentNaming::SolidCloner>(&m_source.engine(), &m_destination.engine());
  constexpr unsigned kRegistering = 2;
  m_engine->mode = kRegistering;
  VxDbObjectId transaction;
  if (vxdbCloneContext(&transaction) != VxDbCloneContext::checkIn)
    return;
  // The record was made at check-out with this source as the destination, so its pairs are entered
  // the other way round. A pair with source 5 and clone 9 is registered as 9 to 5, and the object
  // that comes back gets id 5 again.
  if (const auto* record = m_source.cloneRecordOf(transaction))
    for (const auto& pair : record->pairs)
      m_engine->addClonedPair(pair.clone, pair.source);
}

Cloner::~VxDbAssocPersSubentManagerCloner() = default;

bool Cloner::givesNewIds() const
{
  return m_engine && m_destination.status() == Manager::kFull;
}

UInt32 Cloner::cloneStep(UInt32 id)
{
  if (id == 0 || !givesNewIds())
    return id;
  // Names on bodies cannot be changed without a kernel, so copies within a drawing then keep their ids.
  if (m_sourceId == m_destinationId && m_source.engine().isValidStep(id) && !kernelReady())
    return id;
  UInt32 clone = 0;
  {
    // The scope ends the engine's undo recording before reportSolidId, which writes an undo record
    // of its own.
    const VxDbAssocPersSubentManagerUndoTransaction transaction(m_destination);
    clone = m_engine->cloneId(id);
  }
  // A clone must be in the set of solid ids if its original is, because filing and mirroring
  // filter by that set.
  if (m_source.solidIds().count(id))
    m_destination.reportSolidId(clone);
  VxDbObjectId transaction;
  const VxDbCloneContext context = vxdbCloneContext(&transaction);
  if (context == VxDbCloneContext::checkOut)
    m_destination.noteClone(transaction, id, clone);
  else if (context == VxDbCloneContext::checkIn)
    m_source.noteClonedBack(transaction, clone);
  return clone;
}

void Cloner::setStepClone(UInt32 id, UInt32 clone)
{
  if (id == 0 || clone == 0 || !givesNewIds())
    return;
  const VxDbAssocPersSubentManagerUndoTransaction transaction(m_destination);
  m_engine->addClonedPair(id, clone);
}

void Cloner::prepareRemapping()
{
  if (!m_engine)
    return;
  // Replaces the registering mode of the constructor: 0 for copies within one manager, 1 for
  // copies between two.
  m_engine->mode = m_sourceId == m_destinationId ? 0 : 1;
  m_engine->prepareCloning();
}

void Cloner::remapStepIdsInClonedBody(BODY* body)
{
  if (m_engine)
    m_engine->remapStepIdsInClonedBody(body);
}

// --- cloners for later

namespace {

bool keepsCloners = false;

VxArray<Cloner*>& keptCloners()
{
  static auto& kept = *new VxArray<Cloner*>;
  return kept;
}

}   // namespace

void Cloner::keepIfWanted(std::unique_ptr<Cloner> cloner)
{
  // The list holds raw pointers, so ownership moves to it here. They are deleted only by
  // setKeepClonersForFutureUse.
  if (keepsCloners)
    keptCloners().append(cloner.release());
}

bool Manager::keepPreviouslyUsedCloners()
{
  return keepsCloners;
}

VxArray<Cloner*> Manager::getPreviouslyUsedCloners()
{
  return keptCloners();
}

void Manager::setKeepClonersForFutureUse(bool keep, bool deleteOthers, const VxArray<Cloner*>* keepThese)
{
  keepsCloners = keep;
  // The old list is copied before it is overwritten. With A and B kept and only B wanted,
  // deleteOthers deletes A; otherwise A merely leaves the list.
  const VxArray<Cloner*> before = keptCloners(), wanted = keepThese ? *keepThese : VxArray<Cloner*>();
  keptCloners() = wanted;
  for (Cloner* cloner : before)
    if (deleteOthers && !wanted.contains(cloner))
      delete cloner;
}

Velt::ErrorStatus Manager::remapPersSubentIdToReferToClones(UInt32 id, const Cloner* cloner)
{
  if (id == 0 || !cloner)
    return Velt::Ok;
  if (cloner->sourceManager() != cloner->destinationManager())
    return Velt::InvalidInput;
  const VxDbObjectPointer<Manager> manager(cloner->destinationManager(), VxDb::kForWrite);
  if (!manager || !cloner->engine())
    return manager.status();
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*manager->imp());
  manager->imp()->engine().remapPersSubentIdToClones(id, cloner->engine());
  return Velt::Ok;
}
