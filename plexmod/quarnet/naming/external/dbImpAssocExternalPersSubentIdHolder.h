// dbImpAssocExternalPersSubentIdHolder.h
//
// Implementation of a holder. Results of queries are cached in the table, but only while the holder is open for write,
// and without undo records: a query must neither stop the host nor clear the user's redo.
#pragma once

#include "dbAssocExternalPersSubentIdHolder.h"
#include "dbAssocExternalPersSubentIdManager.h"
#include "dbAssocSubentIdTable.h"
#include "dbImpEntity.h"
#include "dbOpen.h"
#include "dbRevision.h"

class VxDbImpAssocExternalPersSubentIdHolder : public VxDbFiledByList<VxDbImpEntity>
{
public:
  using Table = VxDbAssocSubentIdTable;
  using Manager = VxDbAssocExternalPersSubentIdManager;
  using PersId = Table::PersId;
  using Ids = Table::Ids;

  explicit VxDbImpAssocExternalPersSubentIdHolder(VxDbEntity* self);

  const Table& table() const { return m_table; }
  void reset();

  VxDbObjectId manager(bool ignoreSync) const { return ignoreSync || isInSync() ? m_manager : VxDbObjectId(); }
  // Opens the manager for write. Null while the holder is out of sync.
  VxDbObjectPointer<Manager> openManager() const { return VxDbObjectPointer<Manager>(manager(false), VxDb::kForWrite); }
  Velt::ErrorStatus setManager(VxRxClass* managerClass, const VxString& name);

  const VxGeMatrix3d& transform() const { return m_transform; }
  Velt::ErrorStatus setTransform(const VxGeMatrix3d& transform) { return change(m_transform, transform); }

  bool isTracking() const { return m_revision.isEnabled(); }
  void track(bool on) { m_revision.enable(self(), on); }
  GUID managerRevision() const;   // null without a manager
  bool isInSync() const;
  Velt::ErrorStatus synchronise(Velt::ErrorStatus (Table::*update)(Manager*));
  bool suspend(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids);

  PersId createNewPersSubent(const VxDbSubentId& id) { return m_table.createNewPersSubent(manager(false), id); }
  Velt::ErrorStatus releasePersSubent(const PersId& id) { return m_table.releasePersSubent(manager(false), id); }

  Velt::ErrorStatus getSubentityGeometry(const VxDbSubentId& id, VxDbAssocSubentGeomCache& answer);
  // The same, but returns pointers to a copy that the holder keeps.
  Velt::ErrorStatus lendSubentityGeometry(const VxDbSubentId& id, VxGePoint3d& point, const VxGeCurve3d*& curve,
                                          const VxGeSurface*& surface);
  Velt::ErrorStatus getEdgeVertexSubentities(const VxDbSubentId& edge, VxDbSubentId& start, VxDbSubentId& end,
                                             Ids& others, Ids& controlPoints, Ids& fitPoints);
  Velt::ErrorStatus getFaceSilhouetteGeometry(const VxDbSubentId& face, const VxDbObject* context,
                                              const VxGeMatrix3d* matrix, const VxDbAssocGeometryProjector* projector,
                                              VxArray<Int32>& silhouettes, VxArray<VxGeCurve3d*>& curves);

  Velt::ErrorStatus subErase(bool erasing) override;
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus adoptRevision(const Manager& manager);
  void forgetAnswers();
  // Calls `keep` to cache a result in the node of a part, if the holder is open for write.
  template<class Keep>
  void remember(const VxDbSubentId& id, const Keep& keep);

  VxDbObjectId m_manager;
  VxDbRevisionGuid m_revision;
  VxGeMatrix3d m_transform;
  Table m_table;
  VxDbAssocSubentGeomCache m_lent;
  bool m_isSynchronising = false;
};
