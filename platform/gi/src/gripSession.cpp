/*
 * Lets the user edit one entity, or parts of it, by its grips. The constructor asks the entity for
 * grips, and pick starts a drag, which lasts as long as m_picked is not empty. Each movement or
 * typed value goes through sample, which applies the whole drag so far to a preview; commit
 * applies it to the entity itself. After commit or cancel the grips are released and requested
 * again, so grip indices from before must not be reused.
 */
#include "giGripSession.h"

#include "dbDatabase.h"
#include "dbExtensions.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbStub.h"
#include "dbUndo.h"
#include "giGlyphs.h"
#include "giRecorder.h"
#include "rxVariables.h"

#include <algorithm>

namespace {
// One observer serves all sessions; null means that nobody is told.
VxGripDragObserver* observer = nullptr;

int gripSize()
{
  return VxRxVariablesDictionary::getInt16(VxRxVariablesDictionary::get()->getVariable(L"GRIPSIZE"), 5);
}

// Null if entities of this class cannot be copied.
std::unique_ptr<VxDbEntity> copyOf(const VxDbEntity& entity)
{
  return std::unique_ptr<VxDbEntity>(static_cast<VxDbEntity*>(entity.clone()));
}

// Makes the session's view the current one of the host and the drawing while it exists, because entities ask for the
// current view.
class ViewScope
{
public:
  ViewScope(const VxDbObjectId& id, const std::optional<VxGiViewport>& view)
  {
    // Without a view of its own the session leaves the current views alone, and view() falls back
    // to them.
    if (!view)
      return;
    m_ofHost.emplace(nullptr, &*view);
    m_ofDrawing.emplace(id.database(), &*view);
  }

private:
  std::optional<VxGiScopedViewport> m_ofHost, m_ofDrawing;
};
}   // namespace

void VxGripSession::setObserver(VxGripDragObserver* newObserver)
{
  observer = newObserver;
}

VxGripSession::VxGripSession(const VxDbObjectId& entity, const VxGiViewport* view, int request)
  : m_id(entity), m_view(view ? std::optional<VxGiViewport>(*view) : std::nullopt), m_request(request)
{
  ask();
}

// The leaf of the first path is the only entity that the session opens, so all paths must lead to
// it.
VxGripSession::VxGripSession(const VxArray<VxDbFullSubentPath>& paths, const VxGiViewport* view, int request)
  : m_id(paths.isEmpty() ? VxDbObjectId() : paths.first().leafId()), m_paths(paths),
    m_view(view ? std::optional<VxGiViewport>(*view) : std::nullopt), m_request(request)
{
  ask();
}

VxGripSession::~VxGripSession()
{
  // A running drag is aborted before the release, because endDrag still calls functions of the
  // grips that release deletes.
  if (!m_picked.isEmpty())
  {
    tellDragStatus(VxDb::kDragAbort);
    endDrag(false);
  }
  release();
}

const VxGiViewport& VxGripSession::view() const
{
  // The object is never destroyed, so the returned reference stays valid even while the program
  // shuts down.
  static const VxGiViewport& top = *new VxGiViewport(VxGiViewport::top());
  if (m_view)
    return *m_view;
  const VxGiViewport* current =
    m_id.database() ? m_id.database()->globals()->viewport : hostServicesGlobals()->viewport;
  return current ? *current : top;
}

double VxGripSession::pixelsToUnits(double pixels) const
{
  // No point is passed, so with perspective this is the scale at the target.
  return pixels * view().unitsPerPixel();
}

// --- requesting and releasing grips

void VxGripSession::ask()
{
  const ViewScope scope(m_id, m_view);
  const VxDbObjectPointer<VxDbEntity> entity(m_id);
  m_byPoints = false;
  if (!entity)
  {
    m_status = entity.status();
    return;
  }
  if (ofParts())
  {
    m_status = Velt::Ok;
    for (int i = 0; i < m_paths.length() && !m_status; ++i)
    {
      // The grips of all paths are gathered in one array, and the loop ends at the first failure.
      m_status = entity->getGripPointsAtSubentPath(m_paths[i], m_grips, view().unitsPerPixel(), gripSize(),
                                                   view().viewDir(), m_request);
      // Only the new places are filled, so each grip gets the index of its path. If path 0 yields
      // three grips and path 1 two, the result is 0, 0, 0, 1, 1.
      m_gripPaths.resize(size_t(m_grips.length()), i);
    }
    return;
  }
  m_status = entity->getGripPoints(m_grips, view().unitsPerPixel(), gripSize(), view().viewDir(), m_request);
  if (!m_status)
    return;
  // The entity offers no grip data, so anything it left behind is discarded and plain points are
  // requested instead.
  for (VxDbGripData* grip : m_grips)
    delete grip;
  m_grips.removeAll();
  VxGePoint3dArray points;
  VxArray<int> snapModes, geomIds;
  m_status = entity->getGripPoints(points, snapModes, geomIds);
  // From now on move passes grip indices instead of application data.
  m_byPoints = true;
  for (const VxGePoint3d& point : points)
  {
    // One grip per point, in the same order, so a grip's index is also the index of its point.
    m_grips.append(new VxDbGripData);
    m_grips.last()->point = point;
  }
}

void VxGripSession::release()
{
  // The entity is notified first, while the grip data still exists, and even if it is erased.
  if (m_id.isValid())
    if (const VxDbObjectPointer<VxDbEntity> entity(m_id, VxDb::kForRead, true); entity)
      for (const VxDb::GripStat status : {VxDb::kGripsToBeDeleted, VxDb::kDimDataToBeDeleted})
      {
        if (!ofParts())
          entity->gripStatus(status);
        for (const VxDbFullSubentPath& path : m_paths)
          entity->subentGripStatus(status, path);
      }
  for (VxDbGripData* grip : m_grips)
    delete grip;
  m_grips.removeAll();
  m_gripPaths.clear();
  m_made.clear();
  m_menu.reset();
}

void VxGripSession::makeDimensions(VxDbGripData& grip, VxDbGripData::Dimensions make, VxArray<VxDbDimData*>& all)
{
  if (!make)
    return;
  VxArray<VxDbDimData*> made;
  // The offset is four grip sizes: with GRIPSIZE 5 and 0.5 units per pixel, 20 pixels or 10 units.
  make(&grip, m_id, pixelsToUnits(4 * gripSize()), made);
  // m_made keeps the dimensions until release; the caller's array only receives pointers, which
  // must not be used after that.
  for (VxDbDimData* dimension : made)
    m_made.emplace_back(dimension);
  all.append(made);
}

VxArray<VxDbDimData*> VxGripSession::hover(int grip)
{
  VxArray<VxDbDimData*> made;
  const ViewScope scope(m_id, m_view);
  if (grip >= 0 && grip < m_grips.length())
    makeDimensions(*m_grips[grip], m_grips[grip]->hoverDimensions, made);
  return made;
}

VxDbGripMenuContext* VxGripSession::openMenu(int grip)
{
  if (grip < 0 || grip >= m_grips.length() || !m_grips[grip]->rightClick)
    return nullptr;
  const ViewScope scope(m_id, m_view);
  VxArray<VxDbGripData*> grips;
  VxArray<VxDbObjectId> ids;
  grips.append(m_grips[grip]);
  ids.append(m_id);
  VxDbGripMenuContext* menu = nullptr;
  const int result = m_grips[grip]->rightClick(grips, ids, menu);
  // The session keeps the menu whatever the result is, until another one replaces it or the grips
  // are released.
  m_menu.reset(menu);
  return result == VxDbGripData::kGoOn ? menu : nullptr;
}

// --- the drag

int VxGripSession::pick(int grip)
{
  VxArray<int> one;
  one.append(grip);
  return pick(one);
}

int VxGripSession::pick(const VxArray<int>& grips)
{
  if (grips.isEmpty() || !m_picked.isEmpty())
    return VxDbGripData::kRefused;
  // All grips are checked before the first function is called, so a refusal here leaves nothing
  // half started.
  for (const int grip : grips)
    if (grip < 0 || grip >= m_grips.length() || m_grips[grip]->flags & VxDbGripData::kDriven)
      return VxDbGripData::kRefused;

  const ViewScope scope(m_id, m_view);
  for (const int grip : grips)
  {
    VxDbGripData& data = *m_grips[grip];
    // A function may take over by returning something other than 0. The pick then ends with that
    // result, and no drag begins.
    const int result =
      data.hotGrip ? data.hotGrip(&data, m_id, grips.length() > 1 ? VxDbGripData::kSeveralGrips : 0) : 0;
    if (result == VxDbGripData::kAskAgain)
    {
      // This deletes the grip that `data` refers to, so only the result may be used afterwards.
      release();
      ask();
    }
    if (result)
      return result;
  }

  // The drag counts as running from here on, so a second pick is refused until endDrag empties
  // this array.
  m_picked = grips;
  for (const int grip : grips)
    if (m_grips[grip]->gripStatus)
      m_grips[grip]->gripStatus(m_grips[grip], m_id, VxDbGripData::kStart);
  tellDragStatus(VxDb::kDragStart);
  // An entity that wants no copy is itself changed by every sample.
  if (const VxDbObjectPointer<VxDbEntity> entity(m_id); entity)
    m_onResident = !entity->cloneMeForDragging();
  // Only the dimensions gathered here accept typed values during this drag.
  for (const int grip : grips)
    makeDimensions(*m_grips[grip], m_grips[grip]->hotGripDimensions, m_dimensions);
  if (observer)
    observer->begin(m_id);
  return VxDbGripData::kGoOn;
}

// Notifies the entity even if it is erased, because undo may restore it.
void VxGripSession::tellDragStatus(VxDb::DragStat status)
{
  if (const VxDbObjectPointer<VxDbEntity> entity(m_id, VxDb::kForRead, true); entity)
    entity->dragStatus(status);
}

Velt::ErrorStatus VxGripSession::drag(const VxGeVector3d& total, int moveFlags)
{
  if (m_picked.isEmpty())
    return Velt::NotApplicable;
  // The offset is measured from the start of the drag, not from the previous call, because each
  // copy starts from the unchanged entity.
  m_total = total;
  m_moveFlags = moveFlags;
  // The cursor has the lead again; apply decides which typed values still count.
  m_typedLast = false;
  return sample();
}

Velt::ErrorStatus VxGripSession::dragTo(const VxGePoint3d& raw, UInt32 history)
{
  if (m_picked.isEmpty())
    return Velt::NotApplicable;
  constexpr int kSnapped = 1, kByKeyboard = 16;
  // With several picked grips the first one alone adjusts the point, and all of them move by the
  // resulting offset.
  VxDbGripData& grip = *m_grips[m_picked.first()];
  VxGePoint3d moved = raw;
  bool changed = false;
  const ViewScope scope(m_id, m_view);
  if (grip.inputPoint)
    grip.inputPoint(&grip, m_id, changed, moved, view(), VxDbObjectId(), false, history, grip.point + m_total, raw, raw,
                    raw);
  // If the function did not report a change, its point is ignored. A grip at (10, 0, 0) that is
  // dragged to (13, 4, 0) gives the offset (3, 4, 0).
  return drag((changed ? moved : raw) - grip.point, (history & VxDbGripData::kObjectSnap ? kSnapped : 0) |
                                                      (history & VxDbGripData::kTyped ? kByKeyboard : 0));
}

// Applies the drag so far to a copy of the entity, or to the entity itself if it wants no copy.
Velt::ErrorStatus VxGripSession::sample()
{
  const ViewScope scope(m_id, m_view);
  const VxDbObjectPointer<VxDbEntity> entity(m_id);
  // The previous preview is dropped first, so image() returns no outdated copy if this sample
  // fails early.
  m_copy.reset();
  if (!entity)
    return entity.status();
  VxDbEntity* shown = entity.object();
  if (!m_onResident)
  {
    m_copy = copyOf(*entity.object());
    if (!m_copy)
      return Velt::NotApplicable;
    shown = m_copy.get();
  }
  const Velt::ErrorStatus status = apply(*shown);
  // The observer is told even if the change failed, and the sample is counted as well.
  if (observer)
    observer->sample(m_samples ? VxGripDragObserver::kLaterSample : VxGripDragObserver::kFirstSample, shown);
  ++m_samples;
  return status;
}

const VxDbEntity* VxGripSession::image() const
{
  // Before the first sample there is no image in either mode, and the result is null.
  if (m_onResident && m_samples)
    return VxDbEntity::cast(m_id.stub()->object);
  return m_copy.get();
}

Velt::ErrorStatus VxGripSession::apply(VxDbEntity& entity)
{
  // When a drag continues, a typed value that its function holds (kValueHeld) is taken into account by the grip itself.
  // Any other typed value replaces the drag.
  const bool byValue = m_typedLast || std::any_of(m_typed.begin(), m_typed.end(), [](const TypedValue& typed) {
                         return !(typed.dimension->flags & VxDbDimData::kValueHeld);
                       });
  if (!byValue)
    return move(entity);
  // Values are applied in the order in which they were typed, each on top of the previous ones. If
  // 25 is typed and the cursor then moves, 25 is applied again unless its dimension holds the
  // value; in that case move runs instead.
  for (const TypedValue& typed : m_typed)
    typed.dimension->dimValueFunc()(typed.dimension, &entity, typed.value, m_total);
  return Velt::Ok;
}

Velt::ErrorStatus VxGripSession::move(VxDbEntity& entity)
{
  if (m_byPoints)
    return entity.moveGripPointsAt(m_picked, m_total);
  VxArray<void*> appData;
  for (const int grip : m_picked)
    appData.append(m_grips[grip]->appData);
  if (!ofParts())
    return entity.moveGripPointsAt(appData, m_total, m_moveFlags);
  VxArray<VxDbFullSubentPath> paths;
  // Grips of the same part add its path once, while appData keeps one entry per grip. Three grips
  // on paths 0, 0 and 1 give two paths and three entries.
  for (const int grip : m_picked)
    if (const VxDbFullSubentPath& path = m_paths[m_gripPaths[size_t(grip)]]; !paths.contains(path))
      paths.append(path);
  return entity.moveGripPointsAtSubentPaths(paths, appData, m_total, m_moveFlags);
}

// --- typed values

bool VxGripSession::type(VxDbDimData* dimension, double value)
{
  // The pointer is looked up before it is dereferenced. Outside a drag the list is empty, so every
  // dimension is refused.
  if (!m_dimensions.contains(dimension) || !dimension->isEditable || !dimension->dimValueFunc())
    return false;
  const auto same =
    std::find_if(m_typed.begin(), m_typed.end(), [&](const TypedValue& typed) { return typed.dimension == dimension; });
  // A value that is typed again moves to the end, so it is applied last.
  if (same != m_typed.end())
    m_typed.erase(same);
  m_typed.push_back({dimension, value});
  m_typedLast = true;
  sample();
  // True means that the value was accepted; the status of the sample is not passed on.
  return true;
}

void VxGripSession::clearTyped(VxDbDimData* dimension)
{
  const auto typed =
    std::find_if(m_typed.begin(), m_typed.end(), [&](const TypedValue& one) { return one.dimension == dimension; });
  if (typed == m_typed.end())
    return;
  // Call the value function once more, so that it forgets the value. Its changes to this copy are discarded.
  dimension->flags |= VxDbDimData::kClearing;
  if (const VxDbObjectPointer<VxDbEntity> entity(m_id); entity)
    if (const std::unique_ptr<VxDbEntity> copy = copyOf(*entity.object()))
      dimension->dimValueFunc()(dimension, copy.get(), typed->value, m_total);
  // Without the held flag a value typed later starts as one that replaces the drag.
  dimension->flags &= ~(VxDbDimData::kClearing | VxDbDimData::kValueHeld);
  // Erased only now, because the call above still reads the value through this iterator.
  m_typed.erase(typed);
  // If no typed value is left, the next sample returns to the offset of the cursor.
  m_typedLast = m_typedLast && !m_typed.empty();
  sample();
}

// --- commit and cancel

// Applies the drag to the entity itself. `paths` returns the parts with their new numbers.
Velt::ErrorStatus VxGripSession::changeEntity(VxArray<VxDbFullSubentPath>& paths)
{
  VxDbObjectPointer<VxDbEntity> entity(m_id, VxDb::kForWrite);
  if (!entity)
    return entity.status();
  auto* const finder =
    ofParts() ? vxrxCast<VxDbSubentXformationPE>(entity->queryX(VxDbSubentXformationPE::desc())) : nullptr;
  // The change may renumber the parts. Tags set beforehand let them be found again afterwards, and
  // they are removed even if the change failed.
  if (finder)
    finder->tagSubentities(entity.object(), paths);
  const Velt::ErrorStatus status = apply(*entity.object());
  if (finder)
  {
    finder->recoverSubentPaths(entity.object(), paths);
    finder->removeSubentityTags(entity.object(), paths);
    // Forget parts that no longer exist, but keep at least one path.
    for (int i = paths.length(); i-- > 0 && paths.length() > 1;)
      if (paths[i].subentId().isNull())
        paths.removeAt(i);
  }
  return status;
}

Velt::ErrorStatus VxGripSession::commit()
{
  if (m_picked.isEmpty())
    return Velt::NotApplicable;
  Velt::ErrorStatus status = Velt::Ok;
  // A copy is updated, because move and release still need the paths that belong to the present
  // grips.
  VxArray<VxDbFullSubentPath> paths = m_paths;
  {
    const ViewScope scope(m_id, m_view);
    m_copy.reset();
    tellDragStatus(VxDb::kDragEnd);
    // A pick without any movement or typed value leaves the entity untouched and creates no undo
    // group.
    if (!m_typed.empty() || !m_total.isZeroLength())
    {
      VxDbDatabase* const database = m_id.database();
      vxdbBeginUndoGroup(database);
      status = changeEntity(paths);
      // changeEntity has closed the entity by now, so it is opened again, for reading.
      if (observer && !status)
        if (const VxDbObjectPointer<VxDbEntity> entity(m_id); entity)
          observer->sample(VxGripDragObserver::kCommit, entity.object());
      // The group is closed after a failure too, so that later changes do not end up in it.
      vxdbEndUndoGroup(database);
    }
    // This must come before release, since the grips' functions are told about the end.
    endDrag(true);
  }
  release();
  // The new paths take effect between release, which reports the old ones, and ask, which requests
  // grips for the new ones.
  m_paths = paths;
  ask();
  return status;
}

void VxGripSession::cancel()
{
  if (m_picked.isEmpty())
    return;
  tellDragStatus(VxDb::kDragAbort);
  endDrag(false);
  release();
  ask();
}

void VxGripSession::endDrag(bool committed)
{
  // Every picked grip hears of the end before the state is reset. The grips and dimensions
  // themselves stay until release.
  for (const int grip : m_picked)
    if (m_grips[grip]->gripStatus)
      m_grips[grip]->gripStatus(m_grips[grip], m_id, committed ? VxDbGripData::kEnd : VxDbGripData::kAbort);
  if (observer)
    observer->end(committed);
  m_picked.removeAll();
  m_dimensions.removeAll();
  m_typed.clear();
  m_typedLast = false;
  m_total = VxGeVector3d();
  m_moveFlags = m_samples = 0;
  // The next pick asks the entity again whether it wants a copy.
  m_onResident = false;
  m_copy.reset();
}

// --- picture

void VxGripSession::recordGrips(VxGiRecorder& picture)
{
  constexpr int kDisabledColor = 252;
  const ViewScope scope(m_id, m_view);
  picture.viewport(&view());
  VxGiViewportDraw& draw = picture.viewportDraw();
  const int color = VxDbPrefs::get<Int16>(VxDbPrefs::gripColor);
  for (int i = 0; i < m_grips.length(); ++i)
  {
    VxDbGripData& grip = *m_grips[i];
    // A picked grip that has not moved yet is drawn hot in its own place; only a real offset turns
    // it into a drag image.
    const bool hot = m_picked.contains(i), moved = hot && !m_total.isZeroLength();
    const bool disabled = grip.flags & VxDbGripData::kDriven;
    VxGePoint3d image = grip.point + m_total;
    const int drawType = moved ? Pellora::kDragImage : hot ? Pellora::kHot : Pellora::kNormal;
    // Set anew for each grip, because a grip's own drawing function may have left another colour,
    // and fills use the current one.
    draw.subEntityTraits().setColor(UInt16(color));
    if (grip.viewportDraw)
      grip.viewportDraw(&grip, &draw, m_id, drawType, moved ? &image : nullptr, gripSize());
    else
      Pellora::drawRectangleGrip(&draw, drawType, moved ? image : grip.point, gripSize(), view().xAxis(),
                                 view().yAxis(), disabled ? kDisabledColor : color, disabled);
  }
}
