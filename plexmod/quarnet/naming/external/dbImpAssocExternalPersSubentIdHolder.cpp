/*
 * Answers queries from the results cached in the table, and turns to the manager only for what is
 * not there. Cached results hold for one revision of the object, so they are cleared when another
 * revision is adopted or when undo brings one back. Changes to the table's ids are recorded for
 * undo by the table itself, while cached results are stored without a record.
 */
#include "dbImpAssocExternalPersSubentIdHolder.h"

#include "dbDatabase.h"
#include "gePlane.h"

using Velt::ErrorStatus;
using Imp = VxDbImpAssocExternalPersSubentIdHolder;

Imp::VxDbImpAssocExternalPersSubentIdHolder(VxDbEntity* self) : VxDbFiledByList(self), m_table(self)
{
  m_revision.enable(nullptr, true);
}

void Imp::reset()
{
  // Returns before the write check if there is nothing to clear, so an empty holder need not be
  // open for write.
  if (m_table.nodes().empty())
    return;
  assertWriteEnabled(false, true);   // no undo image, because the table records its own changes
  m_table.clear(true);
}

// --- the manager

ErrorStatus Imp::setManager(VxRxClass* managerClass, const VxString& name)
{
  // All tests that can refuse the call come before beginChange(), so that a refused call leaves
  // the holder unchanged.
  if (!managerClass || !managerClass->isDerivedFrom(Manager::desc()))
    return Velt::WrongClass;
  if (!m_manager.isNull())
    return Velt::AlreadyExists;
  VxDbDatabase* const drawing = database();
  if (!drawing)
    return Velt::NoDatabase;
  std::unique_ptr<Manager> made(Manager::cast(managerClass->create()));
  if (!made)
    return Velt::WrongClass;
  beginChange();   // first, so that one undo reverts the creation of the manager and this change

  made->setOwnerId(objectId());
  VxDbObjectId id;
  if (const ErrorStatus status = drawing->addVxDbObject(made.get(), id))
    return status;
  // The drawing has accepted the manager, so the local pointer must no longer delete it. It is
  // closed here so that it can be opened by its id below.
  made.release()->close();
  const VxDbObjectPointer<Manager> manager(id, VxDb::kForWrite);
  if (!manager)
    return manager.status();
  if (const ErrorStatus status = manager->setExternalObjectName(name))
  {
    // The manager is already in the drawing and must be erased there. m_manager is not set yet, so
    // setManager can be called again.
    manager->erase();
    return status;
  }
  m_manager = id;
  return adoptRevision(*manager.object());
}

GUID Imp::managerRevision() const
{
  const VxDbObjectPointer<Manager> manager(m_manager);
  // A manager that cannot be opened gives the null GUID, which isInSync() takes as being in sync.
  return manager ? manager->externalObjectRevisionGuid() : GUID{};
}

ErrorStatus Imp::adoptRevision(const Manager& manager)
{
  const GUID revision = manager.externalObjectRevisionGuid();
  if (revision == GUID{})
    return Velt::NoRevision;
  // Compares before setGuid() overwrites the old revision. A null revision has returned above, and
  // leaves the old revision and the cached results as they are.
  if (revision != m_revision.guid())
    forgetAnswers();
  m_revision.setGuid(self(), isTracking(), revision);
  return Velt::Ok;
}

bool Imp::isInSync() const
{
  // While synchronise() runs, the revisions still differ, because the new one is adopted only at
  // its end. The flag makes the holder count as in sync for calls that arrive in between.
  if (!isTracking() || m_isSynchronising)
    return true;
  const GUID revision = managerRevision();
  return revision == GUID{} || revision == m_revision.guid();
}

ErrorStatus Imp::synchronise(ErrorStatus (Table::*update)(Manager*))
{
  const VxDbObjectPointer<Manager> manager(m_manager, VxDb::kForWrite);
  if (!manager)
    return manager.status();
  ErrorStatus status = Velt::Ok;
  if (!m_table.nodes().empty())
  {
    assertWriteEnabled(false, true);
    m_isSynchronising = true;
    status = (m_table.*update)(manager.object());
    m_isSynchronising = false;
  }
  // Done even if the update failed for some ids: the failure is reported through the status, and
  // is not repeated by leaving the holder out of sync. A new revision also clears results of
  // sub-entities that the update did not touch.
  adoptRevision(*manager.object());   // without a revision, the holder counts as in sync
  return status;
}

bool Imp::suspend(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids)
{
  if (m_table.nodes().empty())
    return false;
  assertWriteEnabled(false, true);
  return m_table.suspendPersIdNodes(callback, ids);
}

// --- queries

template<class Keep>
void Imp::remember(const VxDbSubentId& id, const Keep& keep)
{
  // Without write access, or during undo, the caller still gets the result, but it is not cached.
  if (!self()->isWriteEnabled() || isUndoing())
    return;
  const VxGraph::Unrecorded noEdit(m_table);
  if (auto* const node = m_table.findOrAddTransIdNode(id))
    keep(*node);
}

// Clears the cached results, which are only valid for one revision.
void Imp::forgetAnswers()
{
  for (auto* const node : m_table.all<Table::TransIdNode>())
    node->forgetAnswers();
}

ErrorStatus Imp::getSubentityGeometry(const VxDbSubentId& id, VxDbAssocSubentGeomCache& answer)
{
  answer.invalidate();
  if (id.isNull())
    return Velt::InvalidInput;
  // Looks here before opening the manager, so that known geometry is available even when the
  // manager is not. A node without geometry has a type of 0 and does not count as known.
  if (const auto* const known = m_table.findTransIdNode(id); known && known->geometry.subentType())
  {
    answer = known->geometry;
    return Velt::Ok;
  }
  const VxDbObjectPointer<Manager> manager = openManager();
  if (!manager)
    return manager.status();
  VxGePoint3d point;
  VxGeCurve3d* curve = nullptr;
  VxGeSurface* surface = nullptr;
  const ErrorStatus status = manager->getSubentityGeometry(id, point, curve, surface);
  // Takes ownership before the status is tested, so that curve and surface are deleted on failure
  // as well.
  const std::unique_ptr<VxGeCurve3d> ownedCurve(curve);
  const std::unique_ptr<VxGeSurface> ownedSurface(surface);
  if (status)
    return status;
  // A surface takes precedence over a curve. A point has no null value that would show it was not
  // set, so it counts only if the id is neither a face nor an edge. An edge without a curve thus
  // gives Ok with an empty answer, which is not cached.
  if (surface)
    answer.setSurface(*surface);
  else if (curve)
    answer.setCurve(*curve);
  else if (id.type() != VxDb::kFaceSubentType && id.type() != VxDb::kEdgeSubentType)
    answer.setPoint(point);
  if (answer.subentType())
    remember(id, [&](Table::TransIdNode& node) {
      node.geometry = answer;
      for (VxGraphNode* const neighbour : m_table.adjacentNodes(&node))
        if (auto* const name = vxrxCast<Table::PersIdNode>(neighbour))
          name->flags |= Table::PersIdNode::kHasGeometry;
    });
  return Velt::Ok;
}

ErrorStatus Imp::lendSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, const VxGeCurve3d*& curve,
                                       const VxGeSurface*& surface)
{
  const ErrorStatus status = getSubentityGeometry(id, m_lent);
  // Preset, so that the point has a defined value when the answer is a curve, a surface or a
  // failure.
  point = VxGePoint3d::kOrigin;
  m_lent.getPoint(point);
  curve = m_lent.curve();
  surface = m_lent.surface();
  return status;
}

ErrorStatus Imp::getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start, VxDbSubentId& end, Ids& others,
                                          Ids& controlPoints, Ids& fitPoints)
{
  VxDbAssocSubentIdTableNamespace::EdgeVertexSubentData answer;
  ErrorStatus status = Velt::Ok;
  const auto* const known = m_table.findTransIdNode(edge);
  if (edge.type() != VxDb::kEdgeSubentType)
    status = Velt::WrongSubentType;
  else if (known && known->vertices)
    answer = *known->vertices;
  else
  {
    const VxDbObjectPointer<Manager> manager = openManager();
    status = manager ? manager->getEdgeVertexSubentities(edge, answer.start, answer.end, answer.others,
                                                         answer.controlPoints, answer.fitPoints)
                     : manager.status();
    // Discards what the manager may have filled in before it failed, so that the caller gets null
    // ids and empty lists.
    if (status)
      answer = VxDbAssocSubentIdTableNamespace::EdgeVertexSubentData();
    else
      remember(edge, [&](Table::TransIdNode& node) {
        node.vertices = std::make_shared<VxDbAssocSubentIdTableNamespace::EdgeVertexSubentData>(answer);
      });
  }
  // The outputs are written last, and on failure too. This also lets `edge` refer to the same
  // variable as `start` or `end`.
  start = answer.start;
  end = answer.end;
  others = answer.others;
  controlPoints = answer.controlPoints;
  fitPoints = answer.fitPoints;
  return status;
}

ErrorStatus Imp::getFaceSilhouetteGeometry(const VxDbSubentId& face, const VxDbObject* context,
                                           const VxGeMatrix3d* matrix, const VxDbAssocGeometryProjector* projector,
                                           VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves)
{
  curves.removeAll();
  const VxDbObjectPointer<Manager> manager = openManager();
  if (!manager)
    return manager.status();
  // The manager works in the object's space, so the holder's transform is applied first, then the
  // caller's matrix. With a shift by 5 along x and a matrix that doubles, the point (1, 0, 0)
  // becomes (6, 0, 0) and then (12, 0, 0).
  const VxGeMatrix3d place = matrix ? *matrix * m_transform : m_transform;
  VxArray<VxGeCurve3d*> found;
  ErrorStatus status = manager->getFaceSilhouetteGeometry(
    face, context, place.isEqualTo(VxGeMatrix3d::kIdentity) ? nullptr : &place, projector, silhouettes, found);
  // Checks what the manager promises for its output. Two numbers with three curves, for example,
  // give InvalidInput.
  if (!status && silhouettes.length() != found.length())
    status = Velt::InvalidInput;
  else if (!status && found.contains(nullptr))
    status = Velt::NullOutput;
  else if (!status && silhouettes.contains(0))
    status = Velt::OutOfRange;
  // The caller receives the curves only if every check has passed. Otherwise they are deleted
  // here, where a null among them does no harm.
  if (!status)
    curves = found;
  else
    for (const VxGeCurve3d* const curve : found)
      delete curve;
  return status;
}

// --- erasing, undo and filing

ErrorStatus Imp::subErase(bool erasing)
{
  if (const ErrorStatus status = VxDbFiledByList::subErase(erasing))
    return status;
  if (m_manager.isNull() || isCurrentlyUndoing())
    return Velt::Ok;   // the undo log restores or erases the manager by itself
  undoFiler();         // starts a group in the undo log, so that one undo restores both objects
  // The last argument also opens an erased manager, which is needed when the holder is restored
  // with `erasing` false.
  const VxDbObjectPointer<Manager> manager(m_manager, VxDb::kForWrite, true);
  return manager ? manager->erase(erasing) : Velt::Ok;
}

ErrorStatus Imp::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  // Records of other classes belong to the base class. The holder's own begin with a code: that of
  // the revision is followed by its data, any other by the number of the graph, which must be that
  // of this table.
  if (recordClass != self()->isA())
    return VxDbFiledByList::applyPartialUndo(filer, recordClass);
  UInt16 code = 0;
  if (const ErrorStatus status = filer->readUInt16(code))
    return status;
  if (code == VxDbRevisionGuid::kUndoCode)
  {
    // The cached results belong to the revision that is about to be replaced.
    forgetAnswers();
    return m_revision.applyPartialUndo(self(), filer);
  }
  UInt32 graph = 0;
  if (const ErrorStatus status = filer->readUInt32(graph))
    return status;
  return graph == m_table.graphId() ? m_table.applyPartialUndo(filer, code) : Velt::InvalidInput;
}

void Imp::listFields(VxDbFields& fields)
{
  if (!fields.beginClass(L"VxDbAssocExternalPersSubentIdHolder"))
    return;
  fields.version(90, UInt16(0));
  fields.required(360, m_manager);
  if (VxDbDwgFiler* const filer = fields.dwgFiler())
    fields.isReading() ? m_revision.dwgInFields(filer) : m_revision.dwgOutFields(filer);
  else
    fields.isReading() ? m_revision.dxfInFields(fields.dxfFiler()) : m_revision.dxfOutFields(fields.dxfFiler());

  // The matrix is filed only if it differs from the identity, and this flag tells the reader
  // whether one follows.
  bool isMoved = !m_transform.isEqualTo(VxGeMatrix3d::kIdentity);
  fields.required(290, isMoved);
  // If the flag is false, no matrix is read, so a transform from before must be cleared here.
  if (fields.isReading())
    m_transform = VxGeMatrix3d::kIdentity;
  if (isMoved)
    fields.required(40, m_transform);
  m_table.listFields(fields);
}
