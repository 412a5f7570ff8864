// giGripSession.h
//
// Edits an entity by its grips, as the host does for a user. A session requests the grips, drags one or several of
// them, shows the result on a copy and accepts typed dimensions. At the end it changes the entity in a single undo
// step, or not at all.
//
//   VxGripSession session(line->objectId());     // closed
//   session.pick(2);
//   session.drag({0, 5, 0});                     // image() has moved, the line has not
//   session.commit();
//
// Every sample of a drag applies the whole offset to the unchanged entity, so errors do not add up. The entity is
// closed between the calls.
#pragma once

#include "dbEntity.h"
#include "giDynDim.h"
#include "giGrip.h"
#include "giInteract.h"
#include "giViewport.h"

#include <memory>
#include <optional>
#include <vector>

class VxGiRecorder;

// Notified of every drag. `image` is the moved copy, or for kCommit the entity itself, open for read.
class VxGripDragObserver
{
public:
  enum State { kFirstSample = 1, kLaterSample = 2, kCommit = 3 };

  virtual ~VxGripDragObserver() = default;
  virtual void begin(const VxDbObjectId& id) = 0;
  virtual void sample(int state, VxDbEntity* image) = 0;
  virtual void end(bool committed) = 0;
};

class VxGripSession
{
public:
  // Request the grips of an entity, or of parts of it. If `view` is null, the current view is used.
  explicit VxGripSession(const VxDbObjectId& entity, const VxGiViewport* view = nullptr,
                         int request = VxDbGripData::kWithDimensions | VxDbGripData::kWithToolTips);
  explicit VxGripSession(const VxArray<VxDbFullSubentPath>& paths, const VxGiViewport* view = nullptr,
                         int request = VxDbGripData::kWithDimensions | VxDbGripData::kWithToolTips);
  ~VxGripSession();   // cancels
  VxGripSession(const VxGripSession&) = delete;
  VxGripSession& operator=(const VxGripSession&) = delete;

  // Valid until the next commit or cancel, or until a pick returns kAskAgain: then the session has requested new grips.
  const VxArray<VxDbGripData*>& grips() const { return m_grips; }
  Velt::ErrorStatus status() const { return m_status; }   // of the request for grips
  VxArray<VxDbDimData*> hover(int grip);

  int pick(int grip);   // VxDbGripData::HotGripResult
  int pick(const VxArray<int>& grips);
  Velt::ErrorStatus drag(const VxGeVector3d& total, int moveFlags = 0);   // Velt::NotApplicable when nothing is picked
  Velt::ErrorStatus dragTo(const VxGePoint3d& raw, UInt32 history = 0);   // history: VxDbGripData::History
  bool type(VxDbDimData* dimension, double value);                        // false if the dimension accepts no values
  void clearTyped(VxDbDimData* dimension);
  const VxDbEntity* image() const;                                           // null without a drag
  const VxArray<VxDbDimData*>& dimensions() const { return m_dimensions; }   // of the picked grips
  Velt::ErrorStatus commit();
  void cancel();

  VxDbGripMenuContext* openMenu(int grip);   // owned by the session; null if the grip has no menu
  void recordGrips(VxGiRecorder& picture);

  static void setObserver(VxGripDragObserver* observer);   // null removes the observer

private:
  struct TypedValue
  {
    VxDbDimData* dimension;
    double value;
  };

  const VxGiViewport& view() const;
  double pixelsToUnits(double pixels) const;
  bool ofParts() const { return !m_paths.isEmpty(); }
  void ask();
  void release();
  void endDrag(bool committed);
  Velt::ErrorStatus sample();
  Velt::ErrorStatus changeEntity(VxArray<VxDbFullSubentPath>& paths);
  Velt::ErrorStatus apply(VxDbEntity& entity);
  Velt::ErrorStatus move(VxDbEntity& entity);
  void tellDragStatus(VxDb::DragStat status);
  void makeDimensions(VxDbGripData& grip, VxDbGripData::Dimensions make, VxArray<VxDbDimData*>& made);

  VxDbObjectId m_id;
  VxArray<VxDbFullSubentPath> m_paths;
  std::optional<VxGiViewport> m_view;
  int m_request = 0;

  Velt::ErrorStatus m_status = Velt::Ok;
  VxArray<VxDbGripData*> m_grips;
  std::vector<int> m_gripPaths;   // which of the paths each grip belongs to
  bool m_byPoints = false;        // the entity only returns points, and identifies its grips by their indices
  // Kept until the grips are released, because lists of the entity refer to them.
  std::vector<std::unique_ptr<VxDbDimData>> m_made;
  std::unique_ptr<VxDbGripMenuContext> m_menu;

  // The state of the drag. If there is none, no grip is picked.
  VxArray<int> m_picked;
  VxArray<VxDbDimData*> m_dimensions;
  VxGeVector3d m_total;
  int m_moveFlags = 0;
  int m_samples = 0;
  std::vector<TypedValue> m_typed;
  bool m_typedLast = false;    // a value was typed after the last drag
  bool m_onResident = false;   // the drag changes the entity itself, not a copy
  std::unique_ptr<VxDbEntity> m_copy;
};
