// A plate with holes, bosses and pockets, whose edges are rounded and chamfered and whose faces are painted. Then its sizes change,
// features are moved, added and erased, and the whole part is copied, mirrored, saved and read, or the latest change is undone.
// After each change the part must be the same as one that is made like that from the start, and the names of its faces and edges
// must still lead to them.
#include "assocGeomRef.h"
#include "dbClone.h"
#include "dbUndo.h"
#include "drawnBody.h"
#include "edits.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShBox.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "throughFile.h"
#include "vxText.h"

#include <cmath>
#include <filesystem>
#include <iterator>
#include <optional>
#include <unistd.h>

namespace {

using Manager = VxDbAssocPersSubentManager;

// One shape of the part, in the coordinates in which the part was drawn, before `Model::place`
// moves it. Edits and other features refer to it by its index in `Model::features`, so an erased
// feature stays in the list with `isGone` set. Removing it would shift the indices behind it.
struct Feature
{
  enum Kind { plate, hole, boss, pocket, kinds };
  Kind kind;
  // The quarter of the plate in which it lies: 1 and 3 are at positive x, 2 and 3 at positive y. A
  // plate has -1, so it never counts as occupying a quarter.
  int slot = 0;
  double x = 0, y = 0;            // its middle
  double length = 1, width = 1;   // or the radius
  double top = 0;                 // height of the top face, or of a pocket's floor
  // An index in `Model::features`. It is 0 unless the hole goes through a boss.
  int on = 0;                     // the feature through whose top face a hole goes
  bool isOfCopy = false;          // of the copy with which the part was joined
  bool isGone = false;
};

// Identifies a face or an edge by its feature and its place there, which stay the same when sizes change.
struct PartKey
{
  // A box has faces 0 to 3 towards +x, +y, -x and -y, and face 4 is its top or the floor of a
  // pocket. Its edges 0 to 3 are the upper ends of those sides, 4 to 7 the lower ends, and 8 to 11
  // the upright corners. A hole has one face, and edge 0 is its lower rim, edge 1 its upper one.
  // The underside of a plate has no place.
  int type = VxDb::kFaceSubentType, feature = 0, place = 0;
};

// An edit that can be repeated on another solid. It keeps the key of a part rather than a point,
// so a replay looks for the part where the present sizes put it.
struct Work
{
  enum Kind { add, round, bevel, paint, kinds };
  Kind kind;
  PartKey part;   // for `add`, only its feature matters
};

// What the part should look like by now. The edits are replayed in their order with the current
// features, so a change of size or position is made in `features` and needs no entry in `works`.
struct Model
{
  std::vector<Feature> features;
  std::vector<Work> works;
  VxGeMatrix3d place;

  // Set when the part is joined with a copy of itself: the first feature of the copy, and the number of edits that were made
  // before.
  int firstOfCopy = 0, worksBeforeCopy = 0;
  // Maps the drawn coordinates of the first half to those of the second, before `place` is
  // applied.
  VxGeMatrix3d placeOfCopy;

  // The copy is placed beside the first half first, and `place` then moves both together, so a
  // part that is joined and later turned needs no change of `placeOfCopy`.
  VxGeMatrix3d placeOf(const Feature& feature) const { return feature.isOfCopy ? place * placeOfCopy : place; }

  // Returns a point on a face or edge, away from its middle, where other features may be. Nothing if the part does not exist.
  std::optional<VxGePoint3d> pointOn(const PartKey& key) const
  {
    const std::optional<VxGePoint3d> point = drawnPointOn(key);
    return point ? placeOf(features[size_t(key.feature)]) * *point : point;
  }
  // Finds the point in drawn coordinates, from the current sizes. The point must avoid rounded
  // edges and other features, as callers expect exactly one face or edge there.
  std::optional<VxGePoint3d> drawnPointOn(const PartKey& key) const
  {
    const Feature& one = features[size_t(key.feature)];
    // Both halves begin with their own plate, and bosses and pockets of a half start at the top of
    // that plate.
    const double plate = features[size_t(one.isOfCopy ? firstOfCopy : 0)].top;
    if (one.isGone)
      return {};
    const double a = one.length / 2, b = one.width / 2;
    const bool isPlate = one.kind == Feature::plate;
    if (one.kind == Feature::hole)
    {
      // The angle of 0.7 keeps the point off the axes, and a third of the plate's height keeps it
      // below both rims. With a plate of height 6 it lies at 2.
      const VxGePoint3d wall(one.x + one.length * std::cos(0.7), one.y + one.length * std::sin(0.7), plate / 3);
      if (key.type == VxDb::kFaceSubentType)
        return wall;
      if (key.place == 0)
        return VxGePoint3d(wall.x, wall.y, 0);
      // When the boss around a hole is erased, the rim on its top goes too, while the wall and the
      // lower rim in the plate remain.
      return features[size_t(one.on)].isGone ? std::optional<VxGePoint3d>()
                                             : VxGePoint3d(wall.x, wall.y, features[size_t(one.on)].top);
    }
    // A plate reaches from 0 to its top, a boss from the plate's top to its own, and a pocket from
    // its floor up to the plate's top.
    const double low = isPlate                     ? 0
                       : one.kind == Feature::boss ? plate
                                                   : one.top,
                 high = one.kind == Feature::pocket ? plate : one.top;
    const int side = key.place % 4;
    // The 0.1 shifts the point along the side, off its exact middle. For a plate of 24 by 16 with
    // height 4, side 0 gives (12, 0.1, 1.8) and side 3 gives (0.1, -8, 1.8).
    const double along = 0.1, across[] = {a, along, -a, along}, up[] = {along, b, along, -b};
    const VxGePoint3d onSide(one.x + across[side], one.y + up[side], low + 0.45 * (high - low));
    // The middle of the plate is free, as the quarters lie around it, but the middle of a boss may
    // have a hole, hence 0.8 of the way to the corner. The smallest half size is 1.125, so the
    // point is 0.225 from the side and stays clear of a rounding of 0.2.
    if (key.type == VxDb::kFaceSubentType)
      return key.place < 4 ? onSide
                           : VxGePoint3d(one.x + (isPlate ? 0.1 : 0.8 * a), one.y + (isPlate ? 0.1 : 0.8 * b),
                                         one.kind == Feature::pocket ? low : high);
    if (key.place < 4)
      return VxGePoint3d(onSide.x, onSide.y, high);
    if (key.place < 8)
      return VxGePoint3d(onSide.x, onSide.y, low);
    // The corners go round from (+, +) over (+, -) and (-, -) to (-, +). The fifth sign lets the
    // last corner read `side + 1`.
    const double signs[] = {1, 1, -1, -1, 1};
    return VxGePoint3d(one.x + a * signs[side], one.y + b * signs[side + 1], onSide.z);
  }
  // Lists what should exist by now: parts of erased features are left out, as is the top rim of a
  // hole whose boss is gone. The plate can't be erased, so the list is never empty and callers may
  // pick from it.
  std::vector<PartKey> parts(int type) const
  {
    std::vector<PartKey> all;
    for (int i = 0; i < int(features.size()); ++i)
    {
      const bool isHole = features[size_t(i)].kind == Feature::hole;
      const int count = type == VxDb::kFaceSubentType ? (isHole ? 1 : 5) : isHole ? 2 : 12;
      for (int place = 0; place < count; ++place)
        if (pointOn({type, i, place}))
          all.push_back({type, i, place});
    }
    return all;
  }
};

// Returns the indices, as in sub-entity ids, of the faces or edges that pass through a point.
std::vector<Int64> partsAt(const BODY* body, int type, const VxGePoint3d& point)
{
  // The tolerance absorbs rounding in the kernel and in the placing of the part, and is far below
  // the smallest size here, the 0.2 of a rounding.
  constexpr double kNear = 1e-5;
  std::vector<Int64> found;
  Int64 index = 0;
  const VxModeler::Topo::VxKelBody view(body);
  double distance = 0;
  VxGePoint3d closest;
  if (type == VxDb::kEdgeSubentType)
    for (const auto& edge : view.getEdges())
    {
      // Raised before the test, since indices in sub-entity ids start at 1.
      ++index;
      if (edge.distance(point, distance, closest) && distance < kNear)
        found.push_back(index);
    }
  else
    for (const auto& face : view.getFaces())
    {
      ++index;
      if (VxModeler::Geom::distance(*face.entity(), point, distance, closest) && distance < kNear)
        found.push_back(index);
    }
  return found;
}

// Holds a solid in a drawing together with the model of what it should be. Each kind of change is
// made twice, on the solid through the database and in `m_model` by plain numbers, and `compare`
// then builds a second solid from the model and measures both.
class Part
{
public:
  // About one part in three has no history. Its sizes are changed by offsetting faces, and changes
  // that need steps of a history are skipped. The names are taken last, so that they cover the
  // finished part.
  explicit Part(Stage& on) : m_on(on), m_drawing(&on.drawing()), m_records(on.pick(3) < 2)
  {
    if (!m_records)
      on.say("without a history");
    m_model.features.push_back({Feature::plate, -1, 0, 0, 24, 16, 4 + double(on.pick(3))});
    m_id = made(m_model);
    for (int more = 2 + on.pick(6); more > 0; --more)
      addSome();
    refer();
  }

  void change()
  {
    // Kept whole, as a resize may alter several values, and the undone case must put back exactly
    // these.
    const Model before = m_model;
    switch (m_on.pick(10))
    {
    case 0: resize(0); break;
    case 1: resize(anyFeature()); break;
    case 2: move(); break;
    case 3: erase(); break;
    case 4: addSome(); break;
    case 5: readAgain(); break;
    case 6: copy(); break;
    case 7: joinWithCopy(); break;
    case 8: follow(); break;
    default:
      m_on.say("and undone");
      // Cleared first, because a resize may come to nothing, for example when the new size equals
      // the old one in a part without a history. Undoing then would take back an earlier change
      // that the model still contains.
      m_hasChanged = false;
      resize(anyFeature());
      if (m_hasChanged)
        vxdbUndo(m_drawing);
      m_model = before;
    }
    compare();
  }

private:
  // --- making

  // Makes one edit of a solid. False if that is not possible.
  bool apply(const VxDbObjectId& id, const Model& model, const Work& work)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    const Feature& feature = model.features[size_t(work.part.feature)];
    if (work.kind == Work::add)
    {
      // Reached when a replay comes to a feature that was erased since. Skipping it makes the new
      // solid as if the feature had never been there.
      if (feature.isGone)
        return false;
      VxDb3dSolid tool;
      tool.setRecordHistory(true);
      const bool isPocket = feature.kind == Feature::pocket;
      // Tools overshoot where they need not end exactly. A hole is cut from -1 to 30, and a boss
      // starts at 1, inside the plate. The top of a plate is between 4 and 6, so changing it never
      // leaves a hole too short or a boss floating.
      const double low = isPocket                        ? feature.top
                         : feature.kind == Feature::hole ? -1
                                                         : 1,
                   high = feature.kind == Feature::boss ? feature.top : 30;
      if (feature.kind == Feature::hole)
        tool.createFrustum(high - low, feature.length, feature.length, feature.length);
      else
        tool.createBox(feature.length, feature.width, high - low);
      // The tool is made around the origin, so its middle goes to half of its range. A hole from
      // -1 to 30 is 31 high and gets its middle at 14.5.
      tool.transformBy(model.placeOf(feature) * VxGeMatrix3d::translation({feature.x, feature.y, (low + high) / 2}));
      return !solid->booleanOper(feature.kind == Feature::boss ? VxDb::kBoolUnite : VxDb::kBoolSubtract, &tool);
    }
    const std::optional<VxGePoint3d> point = model.pointOn(work.part);
    if (!point)
      return false;
    const std::vector<Int64> there = partsAt(*solid.object(), work.part.type, *point);
    // None are found when the edge was already rounded away, and several when faces meet at the
    // point. Either way the edit would be ambiguous, so it is refused.
    if (there.size() != 1)
      return false;
    // The copies may be scaled, and the width has to grow with them: after scaling by 2 it is 0.4.
    // `placeOfCopy` needs no such factor, as it only mirrors, moves or turns.
    const double width = 0.2 * model.place.scale();
    Parts part;
    part.add(VxDbSubentId(work.part.type, there.front()));
    if (work.kind == Work::paint)
      return !solid->setSubentColor(part.first(), VxCmColor::fromIndex(UInt16(1 + work.part.place % 5)));
    if (work.kind == Work::round)
      return !solid->filletEdges(part, listOf({width}), VxArray<double>(), VxArray<double>());
    // A chamfer measures one of its widths on a base face. Both widths are equal, so it does not
    // matter which of the two faces at the edge comes first.
    const Stage::PlacedParts faces = m_on.allParts(*solid.object(), VxDb::kFaceSubentType, there.front());
    return !solid->chamferEdges(part, faces.front().second, width, width);
  }

  // Builds a solid from the model alone, in the order in which the part came about: both halves
  // with the edits made before they were joined, then the union, then the later edits. Rounding
  // before or after the union can give different shapes, so this order must be kept.
  VxDbObjectId made(const Model& model)
  {
    const VxDbObjectId id = made(model, 0, model.firstOfCopy ? model.worksBeforeCopy : int(model.works.size()));
    if (!model.firstOfCopy)
      return id;
    const VxDbObjectId twin = made(model, model.firstOfCopy, model.worksBeforeCopy);
    command(*m_drawing, [&](VxDbDatabase&) {
      join(id, twin);
      // Edits made after joining already carry indices in the full list, so they are used without
      // a shift.
      for (size_t i = size_t(model.worksBeforeCopy); i < model.works.size(); ++i)
        apply(id, model, model.works[i]);
    });
    return id;
  }
  // Builds one half, whose plate is feature `first`, with the first `works` edits.
  VxDbObjectId made(const Model& model, int first, int works)
  {
    const VxDbObjectId id = posted();
    command(*m_drawing, [&](VxDbDatabase&) {
      {
        const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
        const Feature& plate = model.features[size_t(first)];
        // Set before the box is made, so that the plate is recorded as the first step.
        solid->setRecordHistory(m_records);
        solid->createBox(plate.length, plate.width, plate.top);
        solid->transformBy(model.placeOf(plate) * VxGeMatrix3d::translation({plate.x, plate.y, plate.top / 2}));
      }
      for (int i = 0; i < works; ++i)
      {
        Work work = model.works[size_t(i)];
        // The edits before joining name features of the first half. With 3 features there, an edit
        // of feature 1 applies to feature 4 in the copy.
        work.part.feature += first;
        apply(id, model, work);
      }
    });
    return id;
  }
  void join(const VxDbObjectId& id, const VxDbObjectId& other)
  {
    const VxDbObjectPointer<VxDb3dSolid> one(id, VxDb::kForWrite), twin(other, VxDb::kForWrite);
    if (one->booleanOper(VxDb::kBoolUnite, twin.object()))
      m_on.complain("not joined");
    // The union may have erased the other solid already. If not, it must go here, or it would stay
    // in the drawing beside the part.
    if (!twin->isErased())
      twin->erase();
  }
  // The database owns the solid once it is posted. It is closed here so that callers can open it
  // by its id.
  VxDbObjectId posted() const
  {
    auto* const solid = new VxDb3dSolid;
    vxdbPostToDb(solid, m_drawing);
    const VxDbObjectId id = solid->objectId();
    solid->close();
    return id;
  }

  // The body is locked during the search and unlocked before the result is returned, which is why
  // the indices are copied out. A solid without a body gives an empty list.
  static std::vector<Int64> partsAt(const VxDb3dSolid& solid, int type, const VxGePoint3d& point)
  {
    const BODY* const body = const_cast<VxDb3dSolid&>(solid).getLockedKELBody();
    const std::vector<Int64> found = body ? ::partsAt(body, type, point) : std::vector<Int64>();
    const_cast<VxDb3dSolid&>(solid).unlockKELBody();
    return found;
  }

  // --- changing

  int anyFeature()
  {
    std::vector<int> there;
    for (int i = 1; i < int(m_model.features.size()); ++i)
      if (const Feature& one = m_model.features[size_t(i)]; !one.isGone && one.kind != Feature::plate)
        there.push_back(i);
    return there.empty() ? 0 : there[size_t(m_on.pick(int(there.size())))];
  }

  // Returns the path to the step of a feature. Its index counts all steps of the history, not only those that make features.
  VxDbFullSubentPath pathOfStep(int feature) const
  {
    VxDbObjectId id;
    VxDbObjectPointer<VxDb3dSolid>(m_id)->imp()->getHistoryId(id);
    VxArray<Int64> places;
    if (const VxDbObjectPointer<VxDbShHistory> history(id); history)
      history->getAllPrimitiveIndices(places);
    // If feature 1 of three is erased, feature 2 has one remaining feature before it, the plate,
    // and gets the second entry of `places`.
    const auto before = std::count_if(m_model.features.begin(), m_model.features.begin() + feature,
                                      [](const Feature& one) { return !one.isGone; });
    return {m_id, VxDbSubentId(VxDb::kClassSubentType, before < places.length() ? places[int(before)] : 0,
                               VxDbShHistoryNode::desc())};
  }

  // Adds a feature, or rounds, bevels or paints a part that exists. A quarter holds one feature,
  // or a boss with a hole through it. If the pick does not fit, nothing is changed.
  void addSome()
  {
    Work work{Work::Kind(m_on.pick(Work::kinds)), {}};
    if (!m_records && work.kind == Work::bevel)   // a chamfer does not follow when the face beside it is moved
      work.kind = Work::round;
    constexpr const char* names[] = {"", "round", "bevel", "paint"};
    if (work.kind == Work::add)
    {
      const int slot = m_on.pick(4);
      const bool isOfCopy = m_model.firstOfCopy && m_on.pick(2);
      Feature next{Feature::Kind(1 + m_on.pick(Feature::kinds - 1)), slot};
      next.isOfCopy = isOfCopy;
      for (int i = 1; i < int(m_model.features.size()); ++i)
        if (const Feature& other = m_model.features[size_t(i)];
            other.slot == slot && other.isOfCopy == isOfCopy && !other.isGone)
        {
          // The first match may be a boss, and the new feature becomes a hole in it. A further
          // match is the hole that this boss already has, so the quarter is full. A hole whose
          // boss is gone also keeps its quarter.
          if (other.kind != Feature::boss || next.on)
            return;
          next.kind = Feature::hole;
          next.on = i;
        }
      // Slot 3 gives a middle from (6, 4) to (7, 4.5), and slot 0 one from (-6, -4) to (-5, -3.5).
      next.x = (slot % 2 ? 6 : -6) + 0.5 * m_on.pick(3);
      next.y = (slot / 2 ? 4 : -4) + 0.25 * m_on.pick(3);
      if (next.on)
      {
        // A hole shares the middle of its boss, which leaves a wall around it: the radius is at
        // most 0.75 and half the boss at least 1.125.
        next.x = m_model.features[size_t(next.on)].x;
        next.y = m_model.features[size_t(next.on)].y;
      }
      next.length = next.kind == Feature::hole ? 0.5 + 0.25 * m_on.pick(2) : 2.5 + 0.5 * m_on.pick(3);
      next.width = 2.25 + 0.5 * m_on.pick(3);
      next.top = next.kind == Feature::boss ? 10 + m_on.pick(3) : 1 + 0.5 * m_on.pick(3);
      constexpr const char* kinds[] = {"", "hole", "boss", "pocket"};
      m_on.say("%s in %d", kinds[next.kind], slot);
      work.part.feature = int(m_model.features.size());
      // Added before the edit is tried, since `apply` reads the feature from the model.
      m_model.features.push_back(next);
    }
    else
    {
      const std::vector<PartKey> parts =
        m_model.parts(work.kind == Work::paint ? VxDb::kFaceSubentType : VxDb::kEdgeSubentType);
      work.part = parts[size_t(m_on.pick(int(parts.size())))];
      if (m_model.firstOfCopy && m_model.features[size_t(work.part.feature)].kind == Feature::plate)
        return;   // both plates may share this face or edge, and an edit would stay with both after they separate
      m_on.say("%s %d of %d", names[work.kind], work.part.place, work.part.feature);
    }
    bool isMade = false;
    command(*m_drawing, [&](VxDbDatabase&) { isMade = apply(m_id, m_model, work); });
    // Only edits that succeeded are recorded, so that a replay does not attempt one that the part
    // itself refused.
    if (isMade)
      m_model.works.push_back(work);
    else
    {
      m_on.say("(not)");
      // The feature is still the last one and no edit refers to it, so removing it shifts no
      // index.
      if (work.kind == Work::add)
        m_model.features.pop_back();
    }
  }

  // Changes the box or cylinder in the history from which a feature was made, then has the solid
  // computed again from all steps. The model must already hold the new size, as `change` reads it
  // from there.
  void changeStep(int feature, const std::function<void(VxDbShHistoryNode&)>& change)
  {
    m_hasChanged = true;
    command(*m_drawing, [&](VxDbDatabase&) {
      const VxDbObjectPointer<VxDb3dSolid> solid(m_id, VxDb::kForWrite);
      VxDbObjectId id;
      solid->imp()->getHistoryId(id);
      {
        VxDbShHistoryNode* node = nullptr;
        const VxDbObjectPointer<VxDbShHistory> history(id, VxDb::kForWrite);
        if (!history || history->getNodeAtSubentPath(pathOfStep(feature).subentId(), VxDb::kForWrite, node))
          return m_on.complain("no step there");
        change(*node);
        node->close();
      }
      solid->imp()->reevaluateHistory(true, nullptr);
    });
  }

  // Changes a size of a solid without a history by offsetting faces. They are found at their old places, so takeBack restores the
  // old size in the model first.
  void pushFaces(int feature, const std::vector<int>& faces, double distance, const std::function<void()>& takeBack)
  {
    // Keeps the model with the new size, which becomes valid only if the faces can be offset.
    const Model after = m_model;
    takeBack();
    Parts parts;
    for (const int face : faces)
      for (const Int64 there : partsAt(*VxDbObjectPointer<VxDb3dSolid>(m_id).object(), VxDb::kFaceSubentType,
                                       *m_model.pointOn({VxDb::kFaceSubentType, feature, face})))
        parts.add(VxDbSubentId(VxDb::kFaceSubentType, there));
    // A distance of 0 counts as made without a command. There is then nothing to undo, and
    // `m_hasChanged` stays false.
    bool isMade = distance == 0;
    if (!isMade)
      command(*m_drawing, [&](VxDbDatabase&) {
        isMade =
          !VxDbObjectPointer<VxDb3dSolid>(m_id, VxDb::kForWrite)->offsetFaces(parts, distance * m_model.place.scale());
      });
    m_hasChanged = isMade && distance != 0;
    if (isMade)
      m_model = after;
    else
      m_on.say("(not)");
  }

  // Gives a feature a new size in the model and brings the solid to it, through its history or by
  // offsetting faces. The new size may equal the old one.
  void resize(int feature)
  {
    Feature& one = m_model.features[size_t(feature)];
    const double share = 0.25 * m_on.pick(3);
    const VxGeMatrix3d place = m_model.placeOf(one);
    m_on.say("%d resized", feature);
    if (one.kind == Feature::hole)
    {
      const double before = std::exchange(one.length, 0.5 + share / 2);
      // A positive distance moves a face out of the material. Widening a hole from 0.5 to 0.75
      // gives -0.25, which moves its wall into the material.
      if (!m_records)
        return pushFaces(feature, {0}, before - one.length, [&] { one.length = before; });
      return changeStep(feature, [&](VxDbShHistoryNode& node) {
        // Both radii are set, as the cylinder would otherwise become elliptical.
        if (auto* const step = VxDbShCylinder::cast(&node))
          for (const auto set : {&VxDbShCylinder::setXRadius, &VxDbShCylinder::setYRadius})
            (step->*set)(one.length * m_model.place.scale());
      });
    }
    // Only a plate can change its height. Its sizes become 24 to 26, 16 to 18 and 4 to 6, and
    // those of a boss or pocket 2.25 to 2.75.
    const int what = m_on.pick(one.kind == Feature::plate ? 3 : 2);
    double& size = what == 0 ? one.length : what == 1 ? one.width : one.top;
    const double before = size;
    size = one.kind != Feature::plate ? 2.25 + share : (what == 0 ? 24 : what == 1 ? 16 : 4) + 4 * share;
    // Length moves faces 0 and 2 and width faces 1 and 3, half the change each, so the middle
    // stays. From 24 to 26, both faces move by 1. Height moves face 4 by the whole change. A
    // pocket grows when its walls move into the material, hence the minus.
    if (!m_records)
      return pushFaces(feature, what == 2 ? std::vector<int>{4} : std::vector<int>{what, what + 2},
                       (size - before) * (what == 2 ? 1 : 0.5) * (one.kind == Feature::pocket ? -1 : 1),
                       [&] { size = before; });
    changeStep(feature, [&](VxDbShHistoryNode& node) {
      auto* const step = VxDbShBox::cast(&node);
      if (!step)
        return m_on.complain("no box there");
      const double now = size * m_model.place.scale();
      what == 0 ? step->setLength(now) : what == 1 ? step->setWidth(now) : step->setHeight(now);
      // A box grows around its middle. From height 4 to 6 it would reach from -1 to 5, so it is
      // raised by 1, in the drawn direction of height and not that of the drawing.
      if (what == 2)   // its lower face stays in place
        step->transformBy(place * VxGeMatrix3d::translation({0, 0, (size - before) / 2}) * place.inverse());
    });
  }

  // Moves a feature with everything else in its quarter, so that a boss and the hole in it keep
  // their common middle.
  void move()
  {
    if (!m_records)
      return;
    const int feature = anyFeature();
    const VxGeVector3d by(0.25 * m_on.pick(3), 0.25 * m_on.pick(2), 0);
    const VxGeMatrix3d place = m_model.placeOf(m_model.features[size_t(feature)]);
    std::vector<int> all;
    for (int i = 1; i < int(m_model.features.size()); ++i)
      if (const Feature& one = m_model.features[size_t(i)]; feature && !one.isGone &&
                                                            one.slot == m_model.features[size_t(feature)].slot &&
                                                            one.isOfCopy == m_model.features[size_t(feature)].isOfCopy)
        all.push_back(i);
    m_on.say("%d moved", feature);
    command(*m_drawing, [&](VxDbDatabase&) {
      VxArray<VxDbFullSubentPath> paths;
      for (const int i : all)
        paths.append(pathOfStep(i));
      // The shift is given in drawn coordinates. Wrapping it in `place` and its inverse turns it
      // into one for the placed solid, so that a feature of a mirrored half moves in the mirrored
      // direction.
      if (!all.empty() && VxDbObjectPointer<VxDb3dSolid>(m_id, VxDb::kForWrite)
                            ->transformSubentPathsBy(paths, place * VxGeMatrix3d::translation(by) * place.inverse()))
        m_on.complain("not moved");
    });
    for (const int i : all)
    {
      m_model.features[size_t(i)].x += by.x;
      m_model.features[size_t(i)].y += by.y;
    }
  }

  // Erasing a boss leaves the hole through it, which then goes through the plate alone. The edits
  // of the erased feature stay in the list, and a replay skips them.
  void erase()
  {
    const int feature = anyFeature();
    if (!feature || !m_records)
      return;
    m_on.say("%d erased", feature);
    command(*m_drawing, [&](VxDbDatabase&) {
      if (VxDbObjectPointer<VxDb3dSolid>(m_id, VxDb::kForWrite)->deleteSubentPaths(listOf({pathOfStep(feature)})))
        m_on.complain("not erased");
    });
    m_model.features[size_t(feature)].isGone = true;
  }

  // Goes on with the part in a drawing read from the file. `m_names` is kept as it is, so the next
  // comparison shows whether the names survived being saved.
  void readAgain()
  {
    m_on.say("read");
    // The process id keeps runs at the same time from sharing a file.
    const std::filesystem::path file = std::filesystem::temp_directory_path() / ("rework." + std::to_string(getpid()));
    m_read.push_back(std::make_unique<VxDbDatabase>(false));
    if (throughFile(*m_drawing, vxFromUtf8(file.c_str()), m_on.pick(2), *m_read.back()))
      m_on.complain("not saved or not read");
    std::filesystem::remove(file);
    // Ids belong to one drawing, but handles are kept in the file, so the part and its surfaces
    // are found again by handle. The earlier drawings stay in `m_read`, as the old ids are still
    // needed here.
    m_id = idAt(*m_read.back(), m_id.handle());
    m_drawing = m_read.back().get();
    for (auto& [key, surface] : m_followers)
      surface = idAt(*m_drawing, surface.handle());
  }

  // Copies the part and moves, mirrors, turns or scales the copy. If the first goes on, the model
  // is unchanged and the comparison shows whether copying has disturbed it.
  void copy()
  {
    const VxGeMatrix3d moves[] = {VxGeMatrix3d::translation({40, 0, 0}),
                                  VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0.5, 0})),
                                  VxGeMatrix3d::rotation(0.7, {1, 2, 3}), VxGeMatrix3d::scaling(2)};
    const int move = m_on.pick(int(std::size(moves)));
    const bool staysHere = m_on.pick(2);
    constexpr const char* names[] = {"moved", "mirrored", "turned", "scaled"};
    m_on.say("copy %s%s", names[move], staysHere ? ", the first goes on" : "");
    command(*m_drawing, [&](VxDbDatabase&) {
      VxDbIdMapping mapping;
      m_drawing->deepClone(listOf({m_id}), m_drawing->modelSpaceId(), mapping);
      // The primary pair is the solid that was asked for, while the others are objects cloned
      // along with it.
      for (const VxDbIdPair& pair : mapping.pairs())
        if (pair.isPrimary())
        {
          VxDbObjectPointer<VxDb3dSolid>(pair.value(), VxDb::kForWrite)->transformBy(moves[move]);
          if (!staysHere)
            m_id = pair.value();
        }
    });
    if (staysHere)
      return;
    // The move happens in the drawing, after all earlier placing, so it is multiplied from the
    // left.
    m_model.place.preMultBy(moves[move]);
    // The surfaces lie on edges of the first solid, and the names were made for it, so the copy
    // starts without surfaces and with new names.
    m_followers.clear();
    refer();
  }

  // Makes a surface on an edge, which follows the edge from now on.
  void follow()
  {
    const std::vector<PartKey> parts = m_model.parts(VxDb::kEdgeSubentType);
    const PartKey key = parts[size_t(m_on.pick(int(parts.size())))];
    m_on.say("surface on %d of %d", key.place, key.feature);
    if (const VxDbObjectId surface = surfaceOn(m_id, key); !surface.isNull())
      m_followers.emplace_back(key, surface);
  }
  // Returns a null id if the edge is gone or can't be told from others at its point. `follow` uses
  // it on the part, and `compareFollowers` on the solid made afresh, so both surfaces are made in
  // the same way.
  VxDbObjectId surfaceOn(const VxDbObjectId& solid, const PartKey& key)
  {
    VxDbObjectId surface;
    const std::optional<VxGePoint3d> point = m_model.pointOn(key);
    const std::vector<Int64> there =
      point ? partsAt(*VxDbObjectPointer<VxDb3dSolid>(solid).object(), key.type, *point) : std::vector<Int64>();
    if (there.size() == 1)
      command(*m_drawing, [&](VxDbDatabase&) {
        VxDb3dProfile profile(pathOf(solid, VxDbSubentId(key.type, there.front())));
        VxDbSweepOptions options;
        VxDbSurface::createExtrudedSurface(&profile, {0.7, 1, 2}, options, true, surface);
      });
    return surface;
  }
  // Compares the surfaces that follow edges, without those whose edge was gone for a while: they no longer follow it.
  void compareFollowers(const VxDbObjectId& afresh)
  {
    m_followers.erase(
      std::remove_if(m_followers.begin(), m_followers.end(), [](const auto& one) { return !isFollower(one.second); }),
      m_followers.end());
    for (const auto& [key, surface] : m_followers)
      if (const VxDbObjectId wanted = mayHaveMetTwin(key) ? VxDbObjectId() : surfaceOn(afresh, key); !wanted.isNull())
      {
        // The solids and surfaces are open only within this statement, so the wanted surface can
        // be opened for writing and erased below.
        const std::string difference = differenceOf(m_on.measured(*VxDbObjectPointer<VxDbSurface>(surface).object()),
                                                    m_on.measured(*VxDbObjectPointer<VxDbSurface>(wanted).object()));
        if (!difference.empty())
          m_on.complain("surface on " + std::to_string(key.place) + " of " + std::to_string(key.feature) + ": " +
                        difference);
        VxDbObjectPointer<VxDbSurface>(wanted, VxDb::kForWrite)->erase();
      }
  }

  // Joins the part with a mirrored, moved or rotated copy of itself, as users do for symmetrical parts.
  void joinWithCopy()
  {
    if (m_model.firstOfCopy || !m_records)
      return;
    // The halves touch at the end of the plate or overlap. With a length of 24, `end` is 12 or 11,
    // and the moved copy is shifted by 24 or by 22.
    const double end = m_model.features[0].length / 2 - m_on.pick(2);
    const VxGeMatrix3d ways[] = {VxGeMatrix3d::mirroring(VxGePlane({end, 0, 0}, {1, 0, 0})),
                                 VxGeMatrix3d::translation({2 * end, 0, 0}),
                                 VxGeMatrix3d::rotation(M_PI, {0, 0, 1}, {end, 0, 0})};
    const int way = m_on.pick(int(std::size(ways)));
    constexpr const char* names[] = {"mirrored", "moved", "turned"};
    m_on.say("joined with a %s copy", names[way]);
    m_model.placeOfCopy = ways[way];
    m_model.firstOfCopy = int(m_model.features.size());
    // Edits up to here exist in both halves. They are not doubled in the list, as `made` applies
    // them to each half.
    m_model.worksBeforeCopy = int(m_model.works.size());
    for (int i = 0; i < m_model.firstOfCopy; ++i)
    {
      Feature twin = m_model.features[size_t(i)];
      twin.isOfCopy = true;
      // A hole in a boss must refer to the boss of its own half. With 3 features in the first
      // half, 1 becomes 4.
      twin.on += twin.on ? m_model.firstOfCopy : 0;
      m_model.features.push_back(twin);
    }
    command(*m_drawing, [&](VxDbDatabase&) {
      VxDbObjectId copy;
      VxDbIdMapping mapping;
      m_drawing->deepClone(listOf({m_id}), m_drawing->modelSpaceId(), mapping);
      for (const VxDbIdPair& pair : mapping.pairs())
        if (pair.isPrimary())
          copy = pair.value();
      // The copy starts where the part lies now. Taking it back to drawn coordinates, applying the
      // join and placing it again puts it at `place * placeOfCopy`, as `placeOf` expects.
      VxDbObjectPointer<VxDb3dSolid>(copy, VxDb::kForWrite)
        ->transformBy(m_model.place * ways[way] * m_model.place.inverse());
      join(m_id, copy);
    });
  }

  // True for faces and edges at which both halves meet, as these may have been cut or merged.
  bool mayHaveMetTwin(const PartKey& key) const
  {
    // The remainder 0 covers the side at +x and the top as faces, and as edges the upper and lower
    // ends of that side and one of its corners. Place 9 is its other corner.
    return m_model.firstOfCopy && m_model.features[size_t(key.feature)].kind == Feature::plate &&
           (key.place % 4 == 0 || key.place == 9);
  }

  // --- names

  void refer()
  {
    m_names.clear();
    command(*m_drawing, [&](VxDbDatabase&) {
      const VxDbObjectPointer<VxDb3dSolid> solid(m_id, VxDb::kForWrite);
      BODY* body = const_cast<BODY*>(solid->getLockedKELBody());
      const VxModeler::BodySubentIds ids(body);
      const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(m_drawing, true), VxDb::kForWrite);
      for (const int type : {VxDb::kFaceSubentType, VxDb::kEdgeSubentType})
        for (const PartKey& key : m_model.parts(type))
          if (const std::vector<Int64> there = ::partsAt(body, type, *m_model.pointOn(key)); there.size() == 1)
          {
            ENTITY* part = ids.kelSubentPtr(VxDbSubentId(type, there.front()));
            m_names.emplace_back(key, manager->createNewPersSubent(body, part, solid.object(), false));
          }
      solid->unlockKELBody();
    });
  }

  // Checks the names against the model. A part that exists must be found by its name, and alone
  // unless the part was joined. The name of a part that is gone may lead to nothing, but not to
  // another part of the model.
  void compareNames()
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(m_id, VxDb::kForWrite);
    BODY* body = const_cast<BODY*>(solid->getLockedKELBody());
    const VxModeler::BodySubentIds ids(body);
    const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(m_drawing, true), VxDb::kForRead);
    for (const auto& [key, name] : m_names)
    {
      if (mayHaveMetTwin(key))
        continue;
      VxArray<ENTITY*> found;
      manager->getEntitiesFromPersSubentId(name, body, solid.object(), found);
      const std::optional<VxGePoint3d> point = m_model.pointOn(key);
      const std::vector<Int64> there = point ? ::partsAt(body, key.type, *point) : std::vector<Int64>();
      const std::string what = (key.type == VxDb::kFaceSubentType ? "face " : "edge ") + std::to_string(key.place) +
                               " of " + std::to_string(key.feature);
      // If two parts were one for a while, the name may lead to both.
      if (there.size() == 1 && !(found.contains(ids.kelSubentPtr(VxDbSubentId(key.type, there.front()))) &&
                                 (found.length() == 1 || m_model.firstOfCopy)))
        m_on.complain(what + " is " + std::to_string(found.length()) + (found.isEmpty() ? "" : " others"));
      if (!point)
        for (const PartKey& other : m_model.parts(key.type))
          if (const std::vector<Int64> others = ::partsAt(body, key.type, *m_model.pointOn(other));
              others.size() == 1 && found.contains(ids.kelSubentPtr(VxDbSubentId(key.type, others.front()))))
            m_on.complain(what + " is gone, but has become " + std::to_string(other.place) + " of " +
                          std::to_string(other.feature));
    }
    solid->unlockKELBody();
  }

  // --- comparing

  void compare()
  {
    // After a complaint the part may no longer match the model, and further differences would only
    // follow from the first.
    if (!m_on.complaint().empty())
      return;
    const VxDbObjectId afresh = made(m_model);
    {
      const VxDbObjectPointer<VxDb3dSolid> now(m_id), wanted(afresh);
      if (const std::string difference = differenceOf(m_on.measured(*now.object()), m_on.measured(*wanted.object()));
          !difference.empty())
        m_on.complain(difference);
      if (const std::string paint = paintOf(m_on, *now.object()), other = paintOf(m_on, *wanted.object());
          paint != other)
        m_on.complain("painted" + paint + " instead of" + other);
    }
    // The surfaces are compared before the fresh solid is erased, as the wanted ones are made on
    // its edges.
    compareFollowers(afresh);
    VxDbObjectPointer<VxDb3dSolid>(afresh, VxDb::kForWrite)->erase();
    compareNames();
  }

  Stage& m_on;
  // Owns the drawings that were read. Pointers keep their addresses when the vector grows, which
  // `m_drawing` relies on.
  std::vector<std::unique_ptr<VxDbDatabase>> m_read;
  // The drawing in which the part is now: that of the stage, or the last one in `m_read`.
  VxDbDatabase* m_drawing;
  // `m_hasChanged` tells whether the latest resize ran a command that undo should take back.
  bool m_records, m_hasChanged = false;
  VxDbObjectId m_id;
  Model m_model;
  std::vector<std::pair<PartKey, UInt32>> m_names;
  // Surfaces made on edges of the part, with the keys of those edges. A surface that has stopped
  // following is dropped at the next comparison.
  std::vector<std::pair<PartKey, VxDbObjectId>> m_followers;
};

}   // namespace

// Makes one part and changes it up to six times. It stops at the first complaint, so that what was
// said ends with the change that caused it.
void rework(Stage& on)
{
  Part part(on);
  for (int left = 1 + on.pick(6); left > 0 && on.complaint().empty(); --left)
    part.change();
}
