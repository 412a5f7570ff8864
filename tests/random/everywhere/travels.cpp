// Two drawings hold the same objects, some of which follow others, and get the same edits. In between, the objects of the second
// one travel: into a file and back, into a drawing that has others like them, into copies, or out and in again; or a step of a
// solid is moved away and back. They must always be the same as those that stayed.
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbLongTransaction.h"
#include "dbServices.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "drawnBody.h"
#include "edits.h"
#include "solhist/nodes/dbShBox.h"
#include "solid/dbImp3dSolid.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "throughFile.h"
#include "vxText.h"

#include <filesystem>
#include <set>
#include <unistd.h>

namespace {

// The objects that travel. Each has a linetype scale of its own, by which it is found, also as a copy.
enum Thing { line, wall, box, fin, plate, circle, inset, ramp, things };
constexpr const char* names[] = {"line", "wall", "box", "fin", "plate", "circle", "inset", "ramp"};

// Returns the latest object of a kind, which is the copy if there are several.
VxDbObjectId find(VxDbDatabase& drawing, int thing)
{
  // Goes through the whole handle table and keeps the match with the highest handle, as later
  // objects get higher ones. The result is null if nothing in model space has the scale 2 + thing,
  // for example 4 for the box.
  VxDbObjectId found;
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
  {
    const VxDbObjectPointer<VxDbEntity> entity(walk.id().isEffectivelyErased() ? VxDbObjectId() : walk.id());
    if (entity && entity->ownerId() == drawing.modelSpaceId() && entity->linetypeScale() == 2 + thing &&
        !VxDbAssocRestoreEntityStateActionBody::isBackupEntity(entity.object()) &&
        (found.isNull() || UInt64(found.handle()) < UInt64(walk.id().handle())))
      found = walk.id();
  }
  return found;
}

// Kinds that are missing are left out, so an index into the result is not a Thing.
VxArray<VxDbObjectId> all(VxDbDatabase& drawing)
{
  VxArray<VxDbObjectId> ids;
  for (int thing = 0; thing < things; ++thing)
    if (const VxDbObjectId id = find(drawing, thing); !id.isNull())
      ids.append(id);
  return ids;
}

// Looks the object up when the change runs, not when it is made, so that one Change works in both
// drawings, whose ids differ. Does nothing where the object is missing. The edit is captured by
// value because the change outlives this call.
template<class Entity, class Edit>
Change onThing(int thing, const Edit& edit)
{
  return [=](VxDbDatabase& drawing) {
    if (const VxDbObjectPointer<Entity> entity(find(drawing, thing), VxDb::kForWrite); entity)
      edit(*entity.object());
  };
}

// With things as the kind, the scale becomes 10, which find is not asked for. This keeps an object
// out of the comparison.
void mark(const VxDbObjectId& id, int thing)
{
  if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite); entity)
    entity->setLinetypeScale(2 + thing);
}

VxDbObjectId post(VxDbDatabase& drawing, std::unique_ptr<VxDbEntity> entity, int thing)
{
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
  VxDbObjectId id;
  // If appending fails, the unique_ptr still owns the entity and deletes it. Otherwise the drawing
  // owns it, so it is released, and closed before mark opens it again for writing.
  if (space->appendVxDbEntity(id, entity.get()))
    return id;
  entity.release()->close();
  mark(id, thing);
  return id;
}

VxDbObjectId extrude(const VxDbPathRef& path, const VxGeVector3d& along, bool follows, int thing)
{
  VxDb3dProfile profile(path);
  VxDbSweepOptions options;
  VxDbObjectId id;
  VxDbSurface::createExtrudedSurface(&profile, along, options, follows, id);
  mark(id, thing);
  return id;
}

// Returns the line in the block that the inset shows at twice its size.
VxDbObjectId shownLine(VxDbDatabase& drawing)
{
  const VxDbObjectPointer<VxDbBlockReference> reference(find(drawing, inset));
  const VxDbObjectPointer<VxDbBlockTableRecord> block(reference ? reference->blockTableRecord() : VxDbObjectId());
  VxDbBlockTableRecordIterator* walk = nullptr;
  VxDbObjectId shown;
  // A missing inset leads to an empty block and so to a null id. The block has a single entity,
  // the line, so the first position of the iterator is enough.
  if (block && !block->newIterator(walk))
    walk->getEntityId(shown);
  delete walk;
  return shown;
}

// Adds a block with a line, a reference to the block (the inset), and a surface that follows the line inside it (the ramp).
void addInset(VxDbDatabase& drawing)
{
  // The count goes on over all drawings, so that no two blocks share a name: the first two
  // drawings get Inset1 and Inset2, and a third one that takes in objects of the second gets
  // Inset3.
  static int blocks = 0;
  auto* const block = new VxDbBlockTableRecord;
  block->setName(VxString::format(L"Inset%d", ++blocks));
  VxDbObjectId id, shown;
  VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(block, id);
  auto* const held = new VxDbLine({0, 0, 0}, {3, 1, 0});
  block->appendVxDbEntity(shown, held);
  held->close();
  block->close();
  auto reference = std::make_unique<VxDbBlockReference>(VxGePoint3d(), id);
  // Scales first, then moves: the line from (0, 0, 0) to (3, 1, 0) appears from (60, 0, 0) to (66,
  // 2, 0).
  reference->setBlockTransform(VxGeMatrix3d::translation({60, 0, 0}) * VxGeMatrix3d::scaling(2));
  // The path leads from the reference in model space to the line in the block, so the ramp must
  // change when either of them does.
  const VxDbCompoundObjectId path(listOf({post(drawing, std::move(reference), inset), shown}));
  extrude(VxDbPathRef(listOf({VxDbEdgeRef(path, VxDbSubentId(), VxDbSubentId())})), {0, 0, 4}, true, ramp);
}

// The objects stand apart along x: the box near 0, the line from 20, the plate from 40, the inset
// from 60. Leaders are made before their followers, which are built from the leaders' ids.
void fill(VxDbDatabase& drawing, int edge)
{
  command(drawing, [&](VxDbDatabase&) {
    const VxDbObjectId drawn =
      post(drawing, std::make_unique<VxDbLine>(VxGePoint3d(20, 0, 0), VxGePoint3d(26, 0, 0)), line);
    extrude(pathOf(drawn), {0, 0, 5}, true, wall);
    const VxDbObjectId made = post(drawing, std::make_unique<VxDb3dSolid>(), box);
    {
      // The inner block closes the solid before mark opens it again. History is switched on before
      // the first shape, so that the box and the drilling become steps that can be edited later.
      const VxDbObjectPointer<VxDb3dSolid> solid(made, VxDb::kForWrite);
      VxDb3dSolid drill;
      solid->setRecordHistory(true);
      solid->createBox(10, 8, 6);
      drill.createFrustum(20, 1, 1, 1);
      drill.transformBy(VxGeMatrix3d::translation({0, 4, 0}));
      solid->booleanOper(VxDb::kBoolSubtract, &drill);
    }
    mark(made, box);
    // Subentities are numbered from 1, hence 1 + edge. The slanted direction is parallel to no
    // straight edge of the box, so that any of them sweeps out an area.
    extrude(pathOf(made, VxDbSubentId(VxDb::kEdgeSubentType, 1 + edge)), {0.7, 1, 2}, true, fin);
    // The border just gives the plate its shape. Marked with things, it stays out of find, and the
    // plate does not follow it, so the plate can be moved alone.
    const VxDbObjectId border =
      post(drawing, std::make_unique<VxDbLine>(VxGePoint3d(40, 0, 0), VxGePoint3d(50, 0, 0)), things);
    const VxDbObjectId cut = extrude(pathOf(border), {0, 10, 0}, false, plate);
    // The circle lies 4 above the plate, which covers 40 to 50 in x and 0 to 10 in y. Even the
    // largest radius that anyChange sets, 4, keeps the hole inside, from 41 to 49 and from 1 to 9,
    // until the plate is moved.
    const VxDbObjectId round =
      post(drawing, std::make_unique<VxDbCircle>(VxGePoint3d(45, 5, 4), VxGeVector3d::kZAxis, 2), circle);
    VxArray<VxDbSurfaceTrimInfo> trims;
    trims.append(VxDbSurfaceTrimInfo());
    trims.last().setTrimInfo(VxDbCompoundObjectId(round), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
    VxArray<VxDbObjectId> actions;
    VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(cut, trims, false, actions, true);
    addInset(drawing);
  });
}

// All random numbers are drawn here and captured by value. The returned change runs once for each
// drawing, and numbers drawn inside it would give two different edits.
Change anyChange(Stage& on)
{
  const int kind = on.pick(10);
  const double size = 1 + on.pick(4);
  constexpr const char* kinds[] = {"line drawn", "box stretched", "box moved",   "box rounded",  "box drilled",
                                   "circle",     "plate moved",   "box painted", "inset scaled", "inset drawn"};
  on.say("| %s %g", kinds[kind], size);
  switch (kind)
  {
  case 0: return onThing<VxDbLine>(line, [=](VxDbLine& one) { one.setEndPoint({24 + size, 3, 0}); });
  case 1:
    // Changes the first step of the history, then has the solid rebuilt from its steps, as its
    // body would otherwise keep the old length. The step is closed at the end of its if, before
    // the solid is opened.
    return [=](VxDbDatabase& drawing) {
      const VxDbObjectId id = find(drawing, box);
      const VxArray<VxDbObjectId> steps = stepsOf(id);
      if (const VxDbObjectPointer<VxDbShBox> step(steps.isEmpty() ? VxDbObjectId() : steps[0], VxDb::kForWrite); step)
        step->setLength(8 + size);
      if (const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite); solid)
        solid->imp()->reevaluateHistory(true, nullptr);
    };
  case 2:
    return onThing<VxDb3dSolid>(
      box, [=](VxDb3dSolid& solid) { solid.transformBy(VxGeMatrix3d::rotation(size, VxGeVector3d(1, 2, 3))); });
  case 3: {
    const VxDbSubentId edge(VxDb::kEdgeSubentType, 1 + on.pick(14));
    return onThing<VxDb3dSolid>(box, [=](VxDb3dSolid& solid) {
      Parts edges;
      edges.add(edge);
      solid.filletEdges(edges, listOf({0.1 * size}), VxArray<double>(), VxArray<double>());
    });
  }
  case 4:
    return onThing<VxDb3dSolid>(box, [=](VxDb3dSolid& solid) {
      VxDb3dSolid drill;
      drill.createFrustum(20, 0.5, 0.5, 0.5);
      drill.transformBy(VxGeMatrix3d::translation({size, 0, 0}));
      solid.booleanOper(VxDb::kBoolSubtract, &drill);
    });
  case 7: {
    const VxDbSubentId face(VxDb::kFaceSubentType, 1 + on.pick(9));
    return onThing<VxDb3dSolid>(
      box, [=](VxDb3dSolid& solid) { solid.setSubentColor(face, VxCmColor::fromIndex(Int16(size))); });
  }
  case 5: return onThing<VxDbCircle>(circle, [=](VxDbCircle& one) { one.setRadius(size); });
  case 8:
    return onThing<VxDbBlockReference>(inset, [=](VxDbBlockReference& one) {
      // Scales about the point where the inset was first placed, then shifts. With size 2, the far
      // end of the line goes from (66, 2, 0) to (67.2, 2.4, 0) and on to (67.2, 4.4, 0).
      one.transformBy(VxGeMatrix3d::translation({0, size, 0}) * VxGeMatrix3d::scaling(1 + 0.1 * size, {60, 0, 0}));
    });
  case 9:
    // Edits the line in the block, not the inset, so the ramp has to notice a change behind the
    // reference.
    return [=](VxDbDatabase& drawing) {
      if (const VxDbObjectPointer<VxDbLine> shown(shownLine(drawing), VxDb::kForWrite); shown)
        shown->setEndPoint({3, size, 0});
    };
  }
  return onThing<VxDbSurface>(plate, [=](VxDbSurface& surface) {
    surface.transformBy(VxGeMatrix3d::translation({size, 0, 0}));
  });
}

using Drawing = std::unique_ptr<VxDbDatabase>;

// If place is beyond the last step, nothing is moved, but the solid is still rebuilt.
void moveStep(VxDbDatabase& drawing, int place, const VxGeVector3d& by)
{
  const VxDbObjectId id = find(drawing, box);
  const VxArray<VxDbObjectId> steps = stepsOf(id);
  const VxDbObjectId moved = place < steps.length() ? steps[place] : VxDbObjectId();
  if (const VxDbObjectPointer<VxDbShPrimitive> step(moved, VxDb::kForWrite); step)
    step->transformBy(VxGeMatrix3d::translation(by));
  if (const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite); solid)
    solid->imp()->reevaluateHistory(true, nullptr);
}

// Returns which object this one follows.
int leaderOf(int thing)
{
  // The value things means that it follows none. No leader follows anything itself, so one pass
  // over the kinds finds all followers.
  return thing == wall ? line : thing == fin ? box : thing == plate ? circle : thing == ramp ? inset : things;
}

// Looks the object up by its kind, because ids change on the way. If both drawings lack it, they
// agree; if one does, there is nothing more to compare.
void compare(Stage& on, VxDbDatabase& travelling, int thing)
{
  const VxDbObjectPointer<VxDbEntity> stayed(find(on.drawing(), thing)), came(find(travelling, thing));
  if (!stayed != !came)
    on.complain(std::string(names[thing]) + (came ? " should be gone" : " is gone"));
  if (!stayed || !came)
    return;
  if (const std::string difference = differenceOf(on.measured(*came.object()), on.measured(*stayed.object()));
      !difference.empty())
    on.complain(std::string(names[thing]) + ": " + difference);
  const std::string now = paintOf(on, *came.object()), wanted = paintOf(on, *stayed.object());
  if (now != wanted)
    on.complain(std::string(names[thing]) + " painted" + now + " instead of" + wanted);
}

// Takes only some objects into another drawing. Objects that followed one of the others stay as they were, and are no longer
// compared.
void takeSome(Stage& on, Drawing& drawing, bool isInserted, std::set<int>& notCompared)
{
  VxArray<VxDbObjectId> some;
  std::set<int> left;
  for (int thing = 0; thing < things; ++thing)
    if (on.pick(4) == 3)
    {
      on.say("without %s", names[thing]);
      left.insert(thing);
    }
    else if (const VxDbObjectId id = find(*drawing, thing); !id.isNull())
      some.append(id);
  Drawing other;
  if (isInserted)
  {
    other = std::make_unique<VxDbDatabase>();
    command(*other, [&](VxDbDatabase&) {
      if (other->insert(some))
        on.complain("not inserted");
    });
  }
  else
  {
    VxDbDatabase* copy = nullptr;
    if (drawing->wblock(copy, some))
      on.complain("not copied as a drawing");
    other.reset(copy);
  }
  drawing = std::move(other);
  notCompared.insert(left.begin(), left.end());
  // Followers whose leader was left behind must still be right here, so they are compared once
  // before the next loop excludes them. Later edits can change the leader only in the drawing that
  // stayed, and then they rightly differ.
  for (int thing = 0; thing < things; ++thing)
    if (!notCompared.count(thing))
      compare(on, *drawing, thing);
  for (int thing = 0; thing < things; ++thing)
    if (left.count(leaderOf(thing)))
      notCompared.insert(thing);
}

// Erases one object. Those that followed it must stay as they are, except for the plate, which loses the hole that the circle had
// made.
void eraseOne(Stage& on, VxDbDatabase& drawing, std::set<int>& notCompared)
{
  const int thing = on.pick(things);
  on.say("%s", names[thing]);
  // The object is erased only in the travelling drawing, so it is excluded before the comparison,
  // and so is the plate if its hole goes with the circle. Other followers are compared once more
  // and excluded afterwards.
  notCompared.insert(thing);
  if (thing == circle)
    notCompared.insert(plate);
  command(drawing, onThing<VxDbEntity>(thing, [](VxDbEntity& entity) { entity.erase(); }));
  for (int other = 0; other < things; ++other)
    if (!notCompared.count(other))
      compare(on, drawing, other);
  for (int other = 0; other < things; ++other)
    if (leaderOf(other) == thing)
      notCompared.insert(other);
}

void checkOutAndIn(Stage& on, VxDbDatabase& drawing)
{
  VxDbDatabase other;
  VxDbDatabase& working = on.pick(2) ? other : drawing;
  on.say(&working == &other ? "of another drawing" : "of the drawing");
  // Set by checking out and needed for checking in, so it has to outlive the first command.
  VxDbObjectId transaction;
  for (const bool isOut : {true, false})
    command(working, [&](VxDbDatabase&) {
      if (isOut ? vxdbCheckOut(all(drawing), working.paperSpaceId(), transaction) : vxdbCheckIn(transaction))
        on.complain(isOut ? "not checked out" : "not checked in");
    });
}

// Takes a reference to the owner of the drawing, as several ways replace the whole drawing. Ways
// that break a link add the follower to notCompared. Way 0 does nothing, so that edits also come
// directly after one another.
void travelOn(Stage& on, Drawing& drawing, std::set<int>& notCompared)
{
  const int way = on.pick(14);
  constexpr const char* ways[] = {"",
                                  "undone and redone",
                                  "read",
                                  "read as text",
                                  "inserted",
                                  "copied",
                                  "erased and undone",
                                  "there and back",
                                  "copied as a drawing",
                                  "earlier release",
                                  "some inserted",
                                  "some copied as a drawing",
                                  "one erased",
                                  "checked out and in, working block"};
  on.say("%s", ways[way]);
  switch (way)
  {
  case 1:
    if (!vxdbUndo(drawing.get()))
      vxdbRedo(drawing.get());
    break;
  case 2:
  case 3:
  case 9: {
    constexpr int releases[] = {31, 29, 24};
    auto read = std::make_unique<VxDbDatabase>(false);
    const std::filesystem::path file = std::filesystem::temp_directory_path() / ("travels." + std::to_string(getpid()));
    const int release = way == 9 ? releases[on.pick(int(std::size(releases)))] : VxDb::kCurrentDwgVersion;
    if (throughFile(*drawing, vxFromUtf8(file.c_str()), way == 3, *read, release))
      on.complain("not saved or not read");
    std::filesystem::remove(file);
    drawing = std::move(read);
    break;
  }
  case 4: {
    auto other = std::make_unique<VxDbDatabase>();
    // This drawing already has objects of the same kinds. They are marked with things before the
    // insertion, or else find could return one of them in place of an object that got lost, and
    // the loss would not show.
    fill(*other, 3);
    command(*other, [&](VxDbDatabase&) {
      for (const VxDbObjectId& id : all(*other))
        mark(id, things);
    });
    command(*other, [&](VxDbDatabase&) {
      if (other->insert(all(*drawing)))
        on.complain("not inserted");
    });
    drawing = std::move(other);
    break;
  }
  case 10:
  case 11: takeSome(on, drawing, way == 10, notCompared); break;
  case 12: eraseOne(on, *drawing, notCompared); break;
  case 13:
    checkOutAndIn(on, *drawing);
    notCompared.insert(ramp);   // the line that it follows was not copied
    break;
  case 8: {
    VxDbDatabase* copy = nullptr;
    if (drawing->wblock(copy))
      on.complain("not copied as a drawing");
    drawing.reset(copy);
    break;
  }
  case 5:
    // The originals stay, with the same scales as their copies. From now on find returns the
    // copies, which have higher handles, so these get the edits.
    command(*drawing, [&](VxDbDatabase&) {
      VxDbIdMapping mapping(drawing.get(), drawing.get());
      if (drawing->deepClone(all(*drawing), drawing->modelSpaceId(), mapping))
        on.complain("not copied");
    });
    notCompared.insert(ramp);   // the line that it follows was not copied
    break;
  case 6:
    // All are erased in one command, so that the single undo below can bring them all back.
    command(*drawing, [&](VxDbDatabase&) {
      for (const VxDbObjectId& id : all(*drawing))
        if (const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite); entity)
          entity->erase();
    });
    vxdbUndo(drawing.get());
    break;
  case 7: {
    const int step = on.pick(5);
    const VxGeVector3d by(on.shift(6), on.shift(6), on.shift(4));
    on.say("with step %d by %g %g %g", step, by.x, by.y, by.z);
    // Two commands, so that the solid is rebuilt in between with the step away: by (2, 0, 1), say,
    // and then by (-2, 0, -1).
    for (const double share : {1, -1})
      command(*drawing, [&](VxDbDatabase&) { moveStep(*drawing, step, by * share); });
    // The edge that the fin followed may have been missing while the step was away. A fin that
    // follows nothing any more is not reached by later edits of the box.
    if (!isFollower(find(*drawing, fin)))
      notCompared.insert(fin);
    break;
  }
  default:;
  }
}

}   // namespace

void travel(Stage& on)
{
  const int edge = on.pick(14);
  on.say("fin on edge %d", 1 + edge);
  auto travelling = std::make_unique<VxDbDatabase>();
  for (VxDbDatabase* const drawing : {&on.drawing(), travelling.get()})
    fill(*drawing, edge);
  std::set<int> notCompared;   // objects that no longer follow any other, and are not compared
  for (int left = 1 + on.pick(5); left > 0 && on.complaint().empty(); --left)
  {
    travelOn(on, travelling, notCompared);
    const Change edit = anyChange(on);
    // The drawings are listed anew in each round, since travelOn may have replaced the travelling
    // one. The edit was chosen once and is the same for both.
    for (VxDbDatabase* const drawing : {&on.drawing(), travelling.get()})
      command(*drawing, edit);
    for (int thing = 0; thing < things; ++thing)
      if (!notCompared.count(thing))
        compare(on, *travelling, thing);
  }
}
