// assocDrag.h
//
// Runs actions while objects are dragged. For each sample of the cursor, the dragged objects are copied and moved, and the actions
// that depend on them work on copies. So the results can be shown, and the drawing does not change. At the end the objects
// themselves are moved, and the actions run once more.
#pragma once

#include "assocManager.h"
#include "dbEntity.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class VxDbAssocDragSession;

// Lets the body of an action add the results of dragged inputs to the drag.
class VxDbAssocDragInterface
{
public:
  static VxDbAssocDragInterface* instance();   // null outside a drag
  virtual bool isMember(const VxDbObjectId& id) const = 0;
  virtual void addToDrag(const VxDbObjectId& id) = 0;

protected:
  ~VxDbAssocDragInterface() = default;
};

// Stores the movement of grips that belong to an action, not to its result, until the next evaluation. Offsets count from the start
// of the drag, so each movement replaces the one before.
struct VxDbAssocDeferUpdateDragData
{
  static void addDragData(VxDbAssocAction* action, const VxArray<int>& indices, const VxGeVector3d& offset,
                          bool isStretch);
  static void addDragData(VxDbAssocAction* action, const VxArray<void*>& grips, const VxGeVector3d& offset, int flags);
  // True if grips of the action had been moved when the current evaluation began.
  static bool directlyModifiedDuringDragging(const VxDbObjectId& action);
};

class VxDbAssocEntityDragPE : public VxRxObject
{
  VXDB_CLASS(VxDbAssocEntityDragPE)
public:
  virtual VxDbEntity* makeEntityCloneForDragging(VxDbEntity* entity);   // owned by the caller
};

class VxDbAssocDragSession : private VxDbAssocDragInterface
{
public:
  using Move = std::function<void(VxDbEntity& entity)>;   // moves the entity from its place at the start of the drag

  explicit VxDbAssocDragSession(const VxArray<VxDbObjectId>& ids);   // of one drawing
  ~VxDbAssocDragSession();                                           // aborts, unless it has ended
  VxDbAssocDragSession(const VxDbAssocDragSession&) = delete;
  VxDbAssocDragSession& operator=(const VxDbAssocDragSession&) = delete;

  void sample(const Move& move);
  void sample(VxDbEntity* movedCopy);   // for a single dragged object; the caller keeps the copy
  void end(const Move& move);
  void end();   // the objects have moved already
  void abort();

  // Returns the copy of an object as the last sample has left it; null if the sample did not involve it.
  const VxDbEntity* image(const VxDbObjectId& id) const;

private:
  friend class VxDbAssocDragInterface;
  class Callback;

  bool isMember(const VxDbObjectId& id) const override;
  void addToDrag(const VxDbObjectId& id) override;
  void evaluate();
  void notifyActionBodies(VxDb::DragStat status);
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
