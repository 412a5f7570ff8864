/*
 * Runs associative actions while objects are dragged, and moves the grips of the actions
 * themselves. A session puts moved copies in place of the dragged objects, has the manager
 * evaluate the actions on them for each sample and undoes what this changed in the drawing; end()
 * then evaluates on the real objects. The file-wide session pointer allows one drag at a time, and
 * end() or abort() frees it. Grip moves of actions take a separate path: addDragData() queues
 * them, and vxdbAssocApplyDragData() hands them to the host.
 */
#include "assocDrag.h"

#include "assocActionBody.h"
#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "dragData.h"
#include "giGripSession.h"

#include <set>
#include <variant>

VXDB_DEFINE_CLASS(VxDbAssocEntityDragPE)

namespace {
VxDbAssocDragSession* session = nullptr;

struct GripMove
{
  // The kind of grips selects the host call. Indices go with isStretch, pointers with flags.
  std::variant<VxArray<int>, VxArray<void*>> grips;
  VxGeVector3d offset;
  bool isStretch = false;
  int flags = 0;
};

std::map<VxDbObjectId, GripMove>& waitingMoves()
{
  // Allocated and not deleted, so that the map still exists while other static objects are
  // destroyed at exit.
  static auto& all = *new std::map<VxDbObjectId, GripMove>;
  return all;
}

std::set<VxDbObjectId>& movedActions()
{
  static auto& all = *new std::set<VxDbObjectId>;
  return all;
}
}   // namespace

// --- grips of actions

void VxDbAssocDeferUpdateDragData::addDragData(VxDbAssocAction* action, const VxArray<int>& indices,
                                               const VxGeVector3d& offset, bool isStretch)
{
  // A second call for the same action replaces the waiting move: after offsets of 1 and then 3
  // along X the action moves by 3, not by 4.
  if (action)
    waitingMoves()[action->objectId()] = {indices, offset, isStretch, 0};
}

void VxDbAssocDeferUpdateDragData::addDragData(VxDbAssocAction* action, const VxArray<void*>& grips,
                                               const VxGeVector3d& offset, int flags)
{
  if (action)
    waitingMoves()[action->objectId()] = {grips, offset, false, flags};
}

bool VxDbAssocDeferUpdateDragData::directlyModifiedDuringDragging(const VxDbObjectId& action)
{
  // Answers for the last vxdbAssocApplyDragData() call, which empties the set before filling it
  // again.
  return movedActions().count(action) > 0;
}

void vxdbAssocApplyDragData(VxDbDatabase* database)
{
  movedActions().clear();
  auto* host = VxDbCore2dAssocSurfaceServices::host();
  for (auto move = waitingMoves().begin(); move != waitingMoves().end();)
  {
    const VxDbObjectId id = move->first;
    // Moves for other drawings stay queued. An invalid id is not skipped, so that its entry is
    // erased below instead of waiting forever.
    if (id.isValid() && id.database() != database)
    {
      ++move;
      continue;
    }
    // Copied and erased before the host is called, so that a move queued for this action during
    // the call survives as a new entry.
    const GripMove how = move->second;
    move = waitingMoves().erase(move);
    const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite);
    const VxDbObjectPointer<VxDbAssocActionBody> body(action ? action->actionBody() : VxDbObjectId(), VxDb::kForWrite);
    if (!body || !host)
      continue;
    const auto* indices = std::get_if<VxArray<int>>(&how.grips);
    const Velt::ErrorStatus status =
      !indices        ? host->moveGripPoints(body.object(), std::get<VxArray<void*>>(how.grips), how.offset, how.flags)
      : how.isStretch ? host->moveStretchPoints(body.object(), *indices, how.offset)
                      : host->moveGripPoints(body.object(), *indices, how.offset);
    if (status)
      continue;
    action->setStatus(VxDbAssocStatus::changedDirectly);
    movedActions().insert(id);
  }
}

// --- copies to drag

VxDbEntity* VxDbAssocEntityDragPE::makeEntityCloneForDragging(VxDbEntity* entity)
{
  return entity ? VxDbEntity::cast(entity->clone()) : nullptr;
}

VxDbAssocDragInterface* VxDbAssocDragInterface::instance()
{
  return session;
}

// Gives the actions copies in place of all objects that take part in the drag, and of all that they modify.
class VxDbAssocDragSession::Callback : public VxDbAssocEvaluationCallback
{
public:
  explicit Callback(VxDbAssocDragSession& drag) : m_drag(drag) {}

  void beginActionUseObject(VxDbAssocAction*, const VxDbObjectId& id, bool, bool modified,
                            VxDbObject*& substitute) override
  {
    // If an action reads dragged A, reads C and modifies B, then A gives its moved copy, B is
    // cloned on first use, and C gives null because it has no copy. In the end state everything
    // gives null, so the actions work on the real objects.
    const bool onCopies = m_drag.m_state != VxDbAssocDraggingState::end;
    substitute = onCopies && (modified || m_drag.image(id)) ? m_drag.copyOf(id) : nullptr;
  }
  VxDbAssocDraggingState draggingState() const override { return m_drag.m_state; }

private:
  VxDbAssocDragSession& m_drag;
};

VxDbAssocDragSession::VxDbAssocDragSession(const VxArray<VxDbObjectId>& ids)
  : m_database(ids.isEmpty() ? nullptr : ids[0].database()), m_dragged(ids), m_members(ids)
{
  // A session refused here never sets the pointer. With m_isOver set, its destructor leaves the
  // running drag alone.
  if (session || !m_database)
  {
    m_isOver = true;   // one drag at a time
    return;
  }
  session = this;
  // The manager gets the address of a member, so end() or abort() has to remove it before the
  // session is destroyed.
  VxDbAssocManager::addGlobalEvaluationCallback(&m_defersErase, 0);
  notifyActionBodies(VxDb::kDragStart);
}

VxDbAssocDragSession::~VxDbAssocDragSession()
{
  abort();
}

bool VxDbAssocDragSession::isMember(const VxDbObjectId& id) const
{
  return m_members.contains(id);
}

void VxDbAssocDragSession::addToDrag(const VxDbObjectId& id)
{
  // Later notifications reach the actions of an added object, but sample() neither copies nor
  // moves it, since that uses m_dragged.
  if (!m_members.contains(id))
    m_members.append(id);
}

const VxDbEntity* VxDbAssocDragSession::image(const VxDbObjectId& id) const
{
  if (m_lent && id == m_lentId)
    return m_lent;
  const auto copy = m_copies.find(id);
  return copy == m_copies.end() ? nullptr : copy->second.get();
}

VxDbEntity* VxDbAssocDragSession::copyOf(const VxDbObjectId& id)
{
  if (const VxDbEntity* present = image(id))
    return const_cast<VxDbEntity*>(present);
  const VxDbObjectPointer<VxDbEntity> entity(id);
  if (!entity)
    return nullptr;
  auto* extension = static_cast<VxDbAssocEntityDragPE*>(entity->queryX(VxDbAssocEntityDragPE::desc()));
  // If cloning fails, the entry holds null, which image() reports just like a missing entry.
  auto& copy = m_copies[id];
  copy.reset(extension ? extension->makeEntityCloneForDragging(entity.object()) : VxDbEntity::cast(entity->clone()));
  return copy.get();
}

void VxDbAssocDragSession::sample(const Move& move)
{
  if (m_isOver)
    return;
  // Copies start again from the unmoved objects, so move has to apply the whole displacement since
  // the start: samples of 5 and then 8 give 8, not 13.
  m_copies.clear();
  for (const VxDbObjectId& id : m_dragged)
    if (VxDbEntity* copy = copyOf(id))
      move(*copy);
  evaluate();
}

void VxDbAssocDragSession::sample(VxDbEntity* movedCopy)
{
  if (m_isOver || m_dragged.length() != 1)
    return;
  m_copies.clear();
  m_lentId = m_dragged[0];
  m_lent = movedCopy;
  evaluate();
  // The entity belongs to the caller and may be gone after this call, so image() must not find it
  // any more.
  m_lent = nullptr;
}

// Evaluates the actions for one sample. Marks, and all other changes that this makes in the drawing, are undone
// afterwards.
void VxDbAssocDragSession::evaluate()
{
  m_state =
    m_state == VxDbAssocDraggingState::none ? VxDbAssocDraggingState::firstSample : VxDbAssocDraggingState::laterSample;
  // Has to exist before the first mark is set, since it undoes only what follows it.
  const VxDbUndoTrial trial(m_database);
  for (const VxDbObjectId& id : m_dragged)
  {
    VxArray<VxDbObjectId> dependencies;
    // The real objects have not changed, only their copies, so their dependencies are marked by
    // hand to give the evaluation something to do.
    VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(id).object(), true, true, dependencies);
    for (const VxDbObjectId& dependency : dependencies)
      VxDbObjectPointer<VxDbAssocDependency>(dependency)->setStatus(VxDbAssocStatus::changedDirectly);
  }
  Callback callback(*this);
  VxDbAssocManager::evaluateTopLevelNetwork(m_database, &callback);
}

void VxDbAssocDragSession::end(const Move& move)
{
  if (m_isOver)
    return;
  // One group holds both the move and the evaluation in end(), so that a single undo takes back
  // both.
  vxdbBeginUndoGroup(m_database);
  for (const VxDbObjectId& id : m_dragged)
    if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite); entity)
      move(*entity.object());
  end();
  vxdbEndUndoGroup(m_database);
}

void VxDbAssocDragSession::end()
{
  if (m_isOver)
    return;
  // Set before the evaluation, because the callback hands out copies in any other state.
  m_state = VxDbAssocDraggingState::end;
  m_copies.clear();
  Callback callback(*this);
  VxDbAssocManager::evaluateTopLevelNetwork(m_database, &callback);
  notifyActionBodies(VxDb::kDragEnd);
  m_isOver = true;
  session = nullptr;
  VxDbAssocManager::removeGlobalEvaluationCallback(&m_defersErase);
}

void VxDbAssocDragSession::abort()
{
  if (m_isOver)
    return;
  // No evaluation is needed here, as each sample has already undone its changes. The pointer is
  // still set while the bodies are told.
  notifyActionBodies(VxDb::kDragAbort);
  m_isOver = true;
  session = nullptr;
  VxDbAssocManager::removeGlobalEvaluationCallback(&m_defersErase);
}

void VxDbAssocDragSession::notifyActionBodies(VxDb::DragStat status)
{
  std::set<VxDbObjectId> told;
  // Loops over a copy, since a body may call addToDrag() while it is told. The set makes sure that
  // a body reached through two objects is told once.
  for (const VxDbObjectId& id : VxArray<VxDbObjectId>(m_members))
  {
    VxArray<VxDbObjectId> actions;
    VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<VxDbObject>(id).object(), true, true, actions);
    for (const VxDbObjectId& action : actions)
      if (const VxDbObjectId body = VxDbAssocAction::actionBody(action); told.insert(body).second)
        if (const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite); open)
          open->dragStatusOverride(status);
  }
}

// --- drags by grips

namespace {
class GripObserver : public VxGripDragObserver
{
public:
  void begin(const VxDbObjectId& id) override
  {
    VxArray<VxDbObjectId> ids, actions;
    VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<VxDbObject>(id).object(), true, true, actions);
    if (actions.isEmpty())
      return;   // no action depends on the object
    ids.append(id);
    m_session = std::make_unique<VxDbAssocDragSession>(ids);
  }
  void sample(int state, VxDbEntity* image) override
  {
    if (!m_session)
      return;
    // At the commit the image is not used, because end() works on the real objects.
    if (state == kCommit)
      m_session->end();
    else
      m_session->sample(image);
  }
  void end(bool committed) override
  {
    // Does nothing if the commit sample has already ended the session. Without a commit, reset()
    // destroys a session that is still running, which aborts it.
    if (m_session && committed)
      m_session->end();
    m_session.reset();
  }

private:
  std::unique_ptr<VxDbAssocDragSession> m_session;
};
}   // namespace

void vxdbAssocObserveGrips()
{
  VxGripSession::setObserver(new GripObserver);
}
