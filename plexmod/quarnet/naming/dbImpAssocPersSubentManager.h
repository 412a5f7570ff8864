// dbImpAssocPersSubentManager.h
//
// Implementation of a drawing's naming manager. It owns the engine that knows what the ids mean, and remembers which ids must not
// be purged and which belong to histories of solids. Every change is undone by a small record of its own. Code that has the engine
// change something does so within a VxDbAssocPersSubentManagerUndoTransaction.
#pragma once

#include "dbImpFieldsObject.h"
#include "hostHelpers.h"
#include "namingStreams.h"

#include <set>

class BODY;
class ENTITY;
class VxDbAssocPersSubentManager;
class VxDbEntity;

class VxDbImpAssocPersSubentManager : public VxDbImpFieldsObject
{
public:
  using Engine = PersSubentNaming::PersSubentManager;
  using Ids = std::set<UInt32>;

  explicit VxDbImpAssocPersSubentManager(VxDbObject* self);

  Engine& engine() { return m_engine; }
  const Engine& engine() const { return m_engine; }
  UInt32 status() const { return associativePersistenceIsOff() ? 0 : m_engine.status(); }

  const Ids& solidIds() const { return m_ids[SolidIds]; }
  const Ids& notPurgeableIds() const { return m_ids[NotPurgeable]; }
  void reportSolidId(UInt32 id);
  void makeIdPurgeable(UInt32 id, bool purgeable) { changeIds(NotPurgeable, id, !purgeable); }

  UInt32 createNewStep(bool purgeable);
  UInt32 keepNewId(UInt32 id, bool purgeable);   // registers a new id of the engine, and returns it
  void deleteStep(UInt32 id);
  // Removes the ids that no object has reported while the drawing was read, except protected ones and those of solids' histories.
  size_t purgeIdsUnusedByFile();
  // Deletes the steps of solids' histories that are not in `used`, then also what purgeIdsUnusedByFile removes. Returns their
  // number.
  size_t purgeUnusedSolidIds(const Ids& used);

  // Gives a name to every part of the entity's body that needs one. Unless `means` is NamesOnly, the body may be rebuilt for this:
  // `body` is then the new one, and `part`, if it is not null, its corresponding part.
  enum Means { NamesOnly, MayRebuild, AddActions };   // AddActions: also adds the actions that the entity needs
  Velt::ErrorStatus insureEntityIsNamed(VxDbEntity* entity, BODY*& body, ENTITY*& part, Means means);

  // What earlier releases keep in other objects (earlierReleases.cpp).
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;
  void takeOverSolids(Engine& other);

  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

  // The steps of objects that a long transaction has copied, and those of the copies. When the copies are brought back, they get
  // the former steps again.
  struct CloneRecord
  {
    struct Pair
    {
      UInt32 source = 0, clone = 0;
    };
    VxDbObjectId transaction;
    VxArray<Pair> pairs;
    VxArray<UInt32> clonedBack;
  };
  CloneRecord* cloneRecordOf(const VxDbObjectId& transaction);   // null when there is none
  void noteClone(const VxDbObjectId& transaction, UInt32 source, UInt32 clone);
  void noteClonedBack(const VxDbObjectId& transaction, UInt32 clone);
  void dropCloneRecord(const VxDbObjectId& transaction);

protected:
  void listFields(VxDbFields& fields) override;

private:
  enum IdSet : UInt16 { SolidIds, NotPurgeable, IdSets };

  bool rebuildWithNames(VxDbEntity* entity, BODY*& body, ENTITY*& part);
  bool changeIds(IdSet set, UInt32 id, bool insert);   // false if there is nothing to change
  void listIds(VxDbFields& fields, IdSet set, bool isWritten);
  Velt::ErrorStatus insureReferencedEntityIsNamed(VxDbEntity* entity, BODY*& body, ENTITY*& part, Means means);
  Velt::ErrorStatus stepForBodyOf(VxDbEntity* entity, UInt32& step);

  Engine m_engine;
  Ids m_ids[IdSets];
  VxArray<CloneRecord> m_cloneRecords;
  bool m_createdInBeta2 = false;   // is filed, but has no effect
  bool m_servesOtherDrawing = false;
};

// Selects the engine's entries for histories of solids, or all others.
class SolidIdFilter : public PersSubentNaming::IsToBeHandedCallback
{
public:
  SolidIdFilter(const VxDbImpAssocPersSubentManager::Ids& solidIds, bool ofSolids)
    : m_solidIds(solidIds), m_ofSolids(ofSolids)
  {}
  bool isToBeHanded(uint32_t id) override { return (m_solidIds.count(id) > 0) == m_ofSolids; }

private:
  const VxDbImpAssocPersSubentManager::Ids& m_solidIds;
  bool m_ofSolids = false;
};

// The engine's records in the undo log of a manager.
class NamingUndoStreams : public PersSubentNaming::UndoStreamProvider
{
public:
  explicit NamingUndoStreams(VxDbImpAssocPersSubentManager& manager, VxDbDwgFiler* record = nullptr);

  PersSubentNaming::InputStream* inputStream() override;
  PersSubentNaming::OutputStream* outputStream() override;
  bool isFailed() const;

private:
  VxDbImpAssocPersSubentManager& m_manager;
  std::unique_ptr<NamingRecord<NamingInputStream>> m_input;
  std::unique_ptr<NamingRecord<NamingOutputStream>> m_output;
};

// Records the engine's changes for undo during its lifetime. The manager must be open for write.
class VxDbAssocPersSubentManagerUndoTransaction
{
public:
  explicit VxDbAssocPersSubentManagerUndoTransaction(VxDbImpAssocPersSubentManager& manager);
  ~VxDbAssocPersSubentManagerUndoTransaction();
  VxDbAssocPersSubentManagerUndoTransaction(const VxDbAssocPersSubentManagerUndoTransaction&) = delete;
  VxDbAssocPersSubentManagerUndoTransaction& operator=(const VxDbAssocPersSubentManagerUndoTransaction&) = delete;

private:
  VxDbImpAssocPersSubentManager& m_manager;
  NamingUndoStreams m_streams;
};
