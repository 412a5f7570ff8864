// assocDrag.h
//
// Actions while objects are dragged. For each sample the dragged objects are copied and moved, and the actions that
// depend on them run on copies: the results can be shown, and the drawing stays as it is. At the end the objects
// themselves move and the actions run once more.
#pragma once

#include "assocManager.h"
#include "dbEntity.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class VxDbAssocDragSession;

// For bodies that want the results of dragged inputs to be part of the drag.
class VxDbAssocDragInterface
{
public:
  static VxDbAssocDragInterface* instance();   // null outside a drag
  virtual bool isMember(const VxDbObjectId& id) const = 0;
  virtual void addToDrag(const VxDbObjectId& id) = 0;

protected:
  ~VxDbAssocDragInterface() = default;
};

// Grips that belong to an action and not to its result: their moves wait for the next evaluation. Offsets count from the
// start of the drag, so the last one replaces those before.
struct VxDbAssocDeferUpdateDragData
{
  static void addDragData(VxDbAssocAction* action, const VxArray<int>& indices, const VxGeVector3d& offset,
                          bool isStretch);
  static void addDragData(VxDbAssocAction* action, const VxArray<void*>& grips, const VxGeVector3d& offset, int flags);
  // The evaluation that runs was given moves of the action's grips.
  static bool directlyModifiedDuringDragging(const VxDbObjectId& action);
};

class VxDbAssocEntityDragPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocEntityDragPE)
public:
  virtual VxDbEntity* makeEntityCloneForDragging(VxDbEntity* entity);   // the caller's
};

class VxDbAssocDragSession : private VxDbAssocDragInterface
{
public:
  using Move = std::function<void(VxDbEntity& entity)>;   // from where it was at the start of the drag

  explicit VxDbAssocDragSession(const VxArray<VxDbObjectId>& ids);   // of one drawing
  ~VxDbAssocDragSession();                                           // aborts, unless it has ended
  VxDbAssocDragSession(const VxDbAssocDragSession&) = delete;
  VxDbAssocDragSession& operator=(const VxDbAssocDragSession&) = delete;

  void sample(const Move& move);
  void sample(VxDbEntity* movedCopy);   // of the one object; stays the caller's
  void end(const Move& move);
  void end();   // the objects have moved already
  void abort();

  // What the last sample made of an object; null when it did nothing with it.
  const VxDbEntity* image(const VxDbObjectId& id) const;

private:
  friend class VxDbAssocDragInterface;
  class Callback;

  bool isMember(const VxDbObjectId& id) const override;
  void addToDrag(const VxDbObjectId& id) override;
  void evaluate();
  void tellBodies(VxDb::DragStat status);
  VxDbEntity* copyOf(const VxDbObjectId& id);

  VxDbDatabase* m_database = nullptr;
  VxArray<VxDbObjectId> m_dragged, m_members;
  std::map<VxDbObjectId, std::unique_ptr<VxDbEntity>> m_copies;
  VxDbObjectId m_lentId;
  VxDbEntity* m_lent = nullptr;
  VxDbAssocDraggingState m_state = VxDbAssocDraggingState::none;
  VxDbAssocDeferEraseDuringDraggingEvaluationCallback m_defersErase{true};
  bool m_isOver = false;
};
