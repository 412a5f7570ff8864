// Random edits in drawings with many kinds of objects. Each edit is also checked in another way: it is undone and redone, alone or
// with others, tried out first, made under a live section, or repeated in the drawing as read from a file. Or afterwards everything
// is reversed, rebuilt, copied, erased and restored, dragged and cancelled, audited, or saved for an earlier release. The drawing
// must always come out the same.
#include "../fuzz/models.h"
#include "assocActionBody.h"
#include "assocDrag.h"
#include "assocManager.h"
#include "dbClone.h"
#include "dbFile.h"
#include "dbServices.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "drawnBody.h"
#include "edits.h"
#include "giGripSession.h"
#include "rxQuery.h"
#include "section/dbSection.h"
#include "solhist/dbShHistory.h"
#include "solid/dbImp3dSolid.h"
#include "throughFile.h"
#include "vxText.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <unistd.h>

using Velt::ErrorStatus;

namespace {

// --- what a drawing looks like

struct Portrait
{
  // Empty after shapesOf(), and differenceOf() then accepts an object of another kind.
  std::string kind;
  // Compared with a tolerance by areAlike(). The prefix "member " sets properties apart from
  // measures, and shapesOf() relies on it.
  std::map<std::string, double> numbers;
  // Property values that are not doubles, as text. These must match exactly.
  std::map<std::string, std::string> words;
};
using Portraits = std::map<UInt64, Portrait>;   // by handle

// Adds the corners of the bounding box. Volume, area and length stay the same when an object is
// moved, so the corners are what shows a wrong position. An entity without extents gets none of
// the six numbers. If the wanted portrait has them, differenceOf() then reports "left" or another
// as gone.
void addExtents(const VxDbEntity& entity, Portrait& portrait)
{
  VxDbExtents extents;
  if (entity.getGeomExtents(extents))
    return;
  const VxGePoint3d low = extents.minPoint(), high = extents.maxPoint();
  for (const auto& [name, value] : {std::pair("left", low.x),
                                    {"front", low.y},
                                    {"low", low.z},
                                    {"right", high.x},
                                    {"back", high.y},
                                    {"high", high.z}})
    portrait.numbers[name] = value;
}

// Texts are compared exactly, so a tiny negative value that rounds to zero would otherwise differ
// from a positive one. For example, "(-0.000000 1.500000)" becomes "(0.000000 1.500000)". The
// search goes on from the erased sign, so later occurrences are found too.
std::string withoutMinusZero(std::string text)
{
  const std::string zero = "-0.000000";
  for (size_t at = 0; (at = text.find(zero, at)) != std::string::npos;)
    text.erase(at, 1);
  return text;
}

// Reads the properties through the runtime member query, so new properties are compared without a
// change here. Members that are not properties, that legitimately differ between copies, or whose
// value cannot be read are left out.
void addMembers(const VxDbEntity& entity, Portrait& portrait)
{
  VxArray<VxRxMember*> members;
  VxRxMemberQueryEngine::theEngine()->list(&entity, nullptr, members);
  for (const VxRxMember* const member : members)
  {
    const auto* const property = dynamic_cast<const VxRxProperty*>(member);
    const std::string name = "member " + vxToUtf8(member->name());
    VxRxValue value;
    if (!property || differsInCopies(*member) || property->getValue(&entity, value))
      continue;
    // Doubles go to the numbers, where rounding is tolerated. As text, a difference in the last
    // digit would already count.
    if (const double* const number = rxvalue_cast<double>(&value))
      portrait.numbers[name] = *number;
    else
      portrait.words[name] = withoutMinusZero(vxToUtf8(value.toString()));
  }
}

// Measures each entity afresh from the database, so a portrait stays valid after the drawing has
// changed and can be compared with a later state or with another drawing.
Portraits portraitsOf(const Stage& on, VxDbDatabase& drawing)
{
  Portraits all;
  for (const VxDbObjectId& id : entitiesIn(drawing))
  {
    const VxDbObjectPointer<VxDbEntity> entity(id);
    Portrait& portrait = all[id.handle()];
    portrait.kind = vxToUtf8(entity->isA()->name());
    const Measures measures = on.measured(*entity.object());
    for (const auto& [name, value] : {std::pair("volume", measures.volume),
                                      {"area", measures.area},
                                      {"length", measures.length},
                                      {"faces", double(measures.faces)}})
      portrait.numbers[name] = value;
    addExtents(*entity.object(), portrait);
    addMembers(*entity.object(), portrait);
    VxDbObjectId history;
    // The length of the history is counted because a solid can keep its shape while its history
    // has lost or gained steps.
    if (VxDb3dSolid* const solid = VxDb3dSolid::cast(entity.object()); solid && !solid->imp()->getHistoryId(history))
      if (const VxDbObjectPointer<VxDbShHistory> steps(history); steps)
        portrait.numbers["steps"] = steps->numNodes();
  }
  return all;
}

// Leaves only the measures of the shape. Files for earlier releases lose kinds, members and histories.
Portraits shapesOf(Portraits all)
{
  // The argument is a copy, so callers can go on using the full portraits. What remains is volume,
  // area, length, number of faces and the extents.
  for (auto& [handle, portrait] : all)
  {
    portrait.words.clear();
    // Erasing from a map invalidates the iterator to the erased element, so the loop goes on with
    // the one that erase() returns.
    for (auto one = portrait.numbers.begin(); one != portrait.numbers.end();)
      one = one->first.rfind("member", 0) == 0 || one->first == "steps" ? portrait.numbers.erase(one) : std::next(one);
    portrait.kind.clear();
  }
  return all;
}

// The tolerance is absolute near zero and relative for large values. For 1000 and 1000.01 the
// limit is about 0.02, so they are alike; 1000 and 1000.03 are not. A NaN is not like anything,
// not even another NaN, because the comparison is then false.
bool areAlike(double one, double other)
{
  return std::abs(one - other) <= 1e-5 * (1 + std::abs(one) + std::abs(other));
}

std::string numberText(double value)
{
  char text[40];
  std::snprintf(text, sizeof text, "%.9g", value);
  return text;
}

// Returns the first difference, or an empty text if there is none. The comparison is one-sided: it
// goes through what is wanted and ignores anything more that is found. Callers use this to loosen
// a check, by removing entries from the wanted portrait.
std::string differenceOf(const Portrait& now, const Portrait& wanted)
{
  if (now.kind != wanted.kind && !wanted.kind.empty())
    return wanted.kind + " has become " + now.kind;
  for (const auto& [name, value] : wanted.numbers)
  {
    const auto found = now.numbers.find(name);
    if (found == now.numbers.end())
      return wanted.kind + ' ' + name + " is gone";
    if (!areAlike(found->second, value))
      return wanted.kind + ' ' + name + ' ' + numberText(found->second) + " instead of " + numberText(value);
  }
  for (const auto& [name, value] : wanted.words)
    if (const auto found = now.words.find(name); found == now.words.end() || found->second != value)
      return wanted.kind + ' ' + name + " 0 " + (found == now.words.end() ? "none" : found->second) + " instead of " +
             value;
  return "";
}

// Compares the entities in the order of their handles, because new objects may have got other handles.
std::string differenceOf(const Portraits& now, const Portraits& wanted)
{
  // This must come first. With equal sizes the two iterators below move in step, and the one for
  // the found entities cannot run past the end.
  if (now.size() != wanted.size())
    return "0 " + std::to_string(now.size()) + " entities instead of " + std::to_string(wanted.size());
  auto one = now.begin();
  for (const auto& [handle, portrait] : wanted)
  {
    // The handle in the message is that of the wanted entity. The entity found may have another
    // one.
    if (const std::string difference = differenceOf(one->second, portrait); !difference.empty())
      return difference + " (" + std::to_string(handle) + ")";
    ++one;
  }
  return "";
}

// --- further ways to make and check an edit

void buildAnew(VxDbDatabase& drawing)
{
  // Walks the whole handle table and not just the entities of the portraits, so that solids
  // elsewhere, such as in blocks, are rebuilt as well. The solids come before the network, whose
  // actions may depend on their shapes.
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (!walk.id().isEffectivelyErased())
      if (const VxDbObjectPointer<VxDb3dSolid> solid(walk.id(), VxDb::kForWrite); solid)
        solid->imp()->reevaluateHistory(true, nullptr);
  VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
}

// One drawing that lives through several edits. It is filled once, and each call of edit() then
// picks a change and a way to check it. The drawing is kept in between, so each edit starts from
// what the previous way has left behind. The ways count their undo steps on the rule that one call
// of make() is one step.
class Life
{
public:
  explicit Life(Stage& on) : m_on(on), m_drawing(on.drawing())
  {
    // One to three models are put into the same drawing, and the same model may come up twice.
    for (int more = 1 + on.pick(3); more > 0; --more)
    {
      const Model& model = models()[size_t(on.pick(int(models().size())))];
      // Once set, this stays set, since a single such model is enough to rule out some of the
      // checks.
      m_hasPositions |= model.name == std::string("positions");
      on.say("%s", model.name);
      model.fill(m_drawing);
    }
  }

  void edit()
  {
    using Way = void (Life::*)(const Edit&);
    // Each way gets the edit before it has been made, and decides itself when, where and how often
    // to make it. The name goes into the log, so that a failure shows which way was taken. A new
    // way needs just a method with this signature and a line here.
    constexpr std::pair<const char*, Way> ways[] = {
      {"taken back", &Life::takeBack},
      {"binary", &Life::readBinary},
      {"text", &Life::readText},
      {"tried", &Life::tryOut},
      {"anew", &Life::buildAnewAfterwards},
      {"earlier release", &Life::sendThroughEarlierRelease},
      {"whole copy", &Life::copyDrawing},
      {"copies", &Life::copyEntities},
      {"erased and back", &Life::eraseAndBringBack},
      {"there and back", &Life::goThereAndBack},
      {"several taken back", &Life::takeSeveralBack},
      {"live section", &Life::cutMeanwhile},
      {"drag cancelled", &Life::cancelDrag},
      {"taken back in a drag", &Life::takeBackInDrag},
      {"saved in a drag", &Life::saveInDrag},
      {"dragged along", &Life::dragAlong},
      {"audited", &Life::audit},
      {"some copied elsewhere", &Life::copySomeElsewhere},
      {"input erased", &Life::eraseInput},
    };
    // Must be taken before the way runs, because the ways compare the drawing with it after an
    // undo.
    m_before = portraitsOf(m_on, m_drawing);
    const Edit edit = anyEdit(m_on);
    const auto& [name, way] = ways[m_on.pick(int(std::size(ways)))];
    m_on.say("(%s)", name);
    (this->*way)(edit);
  }

private:
  // Measures the drawing as it is now. The wanted portraits must therefore have been taken earlier
  // or from another drawing.
  void check(const char* what, VxDbDatabase& found, const Portraits& wanted)
  {
    if (const std::string difference = differenceOf(portraitsOf(m_on, found), wanted); !difference.empty())
      m_on.complain(std::string(what) + ": " + difference);
  }

  // Makes the change as one undo step. The UCS origin moves as well, so that there is a step even if the change does nothing.
  Portraits make(const Change& change)
  {
    command(m_drawing, [&](VxDbDatabase& drawing) {
      // Portraits do not contain the UCS origin, so this shift cannot cause a difference. Without
      // it, an edit without effect might leave no step, and the next undo would take back the edit
      // before it.
      drawing.setPucsorg(drawing.pucsorg() + VxGeVector3d(1, 0, 0));
      change(drawing);
    });
    return portraitsOf(m_on, m_drawing);
  }

  // Saves the drawing and reads it into the given database. It reports a failure itself, so
  // callers just skip their checks when it returns false.
  bool send(bool isText, VxDbDatabase& read, int release = VxDb::kCurrentDwgVersion)
  {
    // The process number keeps tests that run at the same time from overwriting each other's
    // files. Within a process the name is used again, which works because the file is removed
    // right after reading.
    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("lives." + std::to_string(getpid()));
    const ErrorStatus status = throughFile(m_drawing, vxFromUtf8(path.c_str()), isText, read, release);
    std::filesystem::remove(path);
    if (status)
      m_on.complain("not saved or not read");
    return !status;
  }

  void takeBack(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    vxdbUndo(&m_drawing);
    check("undone", m_drawing, m_before);
    vxdbRedo(&m_drawing);
    check("redone", m_drawing, after);
  }

  void readBinary(const Edit& edit) { editAfterReading(edit, false); }
  // Text files do not keep which entities an action positions, so drawings with such actions are always saved as binary.
  void readText(const Edit& edit) { editAfterReading(edit, !m_hasPositions); }
  void editAfterReading(const Edit& edit, bool isText)
  {
    VxDbDatabase read(false);
    if (!send(isText, read))
      return;
    check("read", read, m_before);
    command(read, edit.make);
    // The same change is made in both drawings, and the one that was never saved tells what is
    // wanted. The argument is evaluated before check() measures the drawing that was read.
    check("edited after reading", read, make(edit.make));
  }

  void tryOut(const Edit& edit)
  {
    {
      // The trial ends with this block, and its destructor takes the change back. The check must
      // therefore stand after the closing brace.
      const VxDbUndoTrial trial(&m_drawing);
      edit.make(m_drawing);
    }
    check("after a trial", m_drawing, m_before);
    // Makes the edit for good, so that the following edits find a changed drawing.
    make(edit.make);
  }

  void buildAnewAfterwards(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    command(m_drawing, buildAnew);
    check("built anew", m_drawing, after);
  }

  void sendThroughEarlierRelease(const Edit& edit)
  {
    constexpr int releases[] = {24, 29, 31};
    const Portraits after = make(edit.make);
    const bool isText = m_on.pick(2);
    VxDbDatabase read(false);
    // Just the shapes are compared, so a solid that comes back as a simpler kind of object passes
    // if its measures and position are right.
    if (send(isText, read, releases[m_on.pick(int(std::size(releases)))]))
      check("through an earlier release", read, shapesOf(after));
  }

  void copyDrawing(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    VxDbDatabase* copy = nullptr;
    if (m_drawing.wblock(copy))
      return m_on.complain("not copied");
    // The caller owns the database that wblock() creates, so it is deleted here when the check is
    // done.
    const std::unique_ptr<VxDbDatabase> owner(copy);
    check("copy of the drawing", *copy, after);
  }

  void copyEntities(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    if (after.empty())
      return;
    VxArray<VxDbObjectId> all;
    for (const auto& [handle, portrait] : after)
      all.append(idAt(m_drawing, handle));
    VxDbIdMapping mapping;
    const Portraits now = make([&](VxDbDatabase& drawing) { drawing.deepClone(all, drawing.modelSpaceId(), mapping); });
    // Copies are matched with their originals through the mapping, not by the order of handles,
    // because originals and copies now stand in the same drawing. The mapping can also hold pairs
    // for other objects, which have no portrait in "after" and are skipped.
    for (const VxDbIdPair& pair : mapping.pairs())
    {
      const auto original = after.find(pair.key().handle()), copy = now.find(pair.value().handle());
      if (original == after.end() || !pair.isPrimary())
        continue;
      const std::string difference =
        copy == now.end() ? original->second.kind + " is gone" : differenceOf(copy->second, original->second);
      if (!difference.empty())
        m_on.complain("copy: " + difference);
    }
    vxdbUndo(&m_drawing);
    check("copies taken back", m_drawing, after);
  }

  void eraseAndBringBack(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    Portraits wanted = shapesOf(after);   // neither actions nor solids without a body are restored
    // The kind is looked up in "after", because shapesOf() has cleared it in "wanted".
    for (auto one = wanted.begin(); one != wanted.end();)
      one = after.at(one->first).kind == "VxDb3dSolid" && one->second.numbers["faces"] == 0 ? wanted.erase(one)
                                                                                            : std::next(one);
    // Erasing and restoring are two separate commands, so whatever reacts to the erasure at the
    // end of a command has run before the objects return.
    for (const bool isErased : {true, false})
      command(m_drawing, [&](VxDbDatabase&) {
        // The last argument also opens erased objects. Without it, the second pass could not reach
        // what the first has erased.
        for (const auto& [handle, portrait] : after)
          if (const VxDbObjectPointer<VxDbEntity> entity(idAt(m_drawing, handle), VxDb::kForWrite, true); entity)
            entity->erase(isErased);
      });
    check("erased and back", m_drawing, wanted);
  }

  void goThereAndBack(const Edit& edit)
  {
    make(edit.make);
    if (!edit.back || m_hasPositions)   // the action would position a moved entity once more
      return;
    make(edit.back);
    // Moved surfaces may have lost the actions that maintained them.
    check("there and back", m_drawing, shapesOf(m_before));
  }

  // With two more edits there are four states, 0 to 3. The undos must then give states 2, 1 and 0,
  // and the redos 1, 2 and 3. This works because each make() adds exactly one step.
  void takeSeveralBack(const Edit& edit)
  {
    std::vector<Portraits> states = {m_before, make(edit.make)};
    for (int more = 1 + m_on.pick(3); more > 0; --more)
      states.push_back(make(anyEdit(m_on).make));
    for (size_t state = states.size() - 1; state-- > 0;)
    {
      vxdbUndo(&m_drawing);
      check("one of several undone", m_drawing, states[state]);
    }
    for (size_t state = 1; state < states.size(); ++state)
    {
      vxdbRedo(&m_drawing);
      check("one of several redone", m_drawing, states[state]);
    }
  }

  // Makes the edit twice from the same state, first without and then with a live section. The
  // first result is what the second must match.
  void cutMeanwhile(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    vxdbUndo(&m_drawing);
    VxDbObjectId section;
    command(m_drawing, [&](VxDbDatabase&) {
      // Cuts along y = 0.5, from x = -9 to x = 9, with z as the upward direction.
      section = m_on.post(std::make_unique<VxDbSection>(pointsOf({{-9, 0.5, 0}, {9, 0.5, 0}}), VxGeVector3d(0, 0, 1)));
      VxDbObjectPointer<VxDbSection>(section, VxDb::kForWrite)->enableLiveSection(true);
    });
    make(edit.make);
    // The section has to go before the check, since it would count as one entity too many.
    command(m_drawing, [&](VxDbDatabase&) { VxDbObjectPointer<VxDbEntity>(section, VxDb::kForWrite)->erase(); });
    check("under a live section", m_drawing, after);
  }

  void cancelDrag(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    if (!dragMeanwhile(after, [] {}))
      return;
    check("drag cancelled", m_drawing, after);
    // Also shows that a cancelled drag leaves no undo step. If it did, this undo would take back
    // that step and not the edit.
    vxdbUndo(&m_drawing);
    check("undone after a cancelled drag", m_drawing, m_before);
  }

  void takeBackInDrag(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    // Either the undo stands when the drag is cancelled, or it is followed by a redo within the
    // drag. In the first case the cancel must not bring back the state from the start of the drag.
    const bool staysBack = m_on.pick(2);
    const auto takeBack = [&] {
      vxdbUndo(&m_drawing);
      if (!staysBack)
        vxdbRedo(&m_drawing);
    };
    if (!dragMeanwhile(after, takeBack))
      return;
    check("cancelled a drag after an undo", m_drawing, staysBack ? m_before : after);
    // Works only if the cancel has not recorded anything, because a new step after an undo
    // discards what could be redone. In both cases the edit is in place again afterwards.
    if (staysBack)
      vxdbRedo(&m_drawing);
    check("redone after a drag", m_drawing, after);
  }

  void saveInDrag(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    VxDbDatabase read(false);
    // The file is written while the object is displaced, yet it must contain the drawing as it was
    // before the drag.
    if (dragMeanwhile(after, [&] { send(m_on.pick(2), read); }))
      check("saved in a drag", read, after);
  }

  // Drags any object by a grip, calls the function in the middle of the drag, and cancels the drag. False if there was nothing to
  // drag.
  bool dragMeanwhile(const Portraits& all, const std::function<void()>& meanwhile)
  {
    if (all.empty())
      return false;
    // The drag is cancelled when the session is destroyed, that is, on return. Callers can
    // therefore check the drawing right after this call, but the function passed in still runs
    // within the drag.
    VxGripSession session(idAt(m_drawing, anyOf(all)));
    const int grips = session.grips().length();
    // Some grips act on a click and cannot be dragged.
    if (grips == 0 || session.pick(m_on.pick(grips)) != VxDbGripData::kGoOn)
      return false;
    session.drag({0.5, 1, 0});
    meanwhile();
    session.drag({1, 0, 0});
    return true;
  }

  // Drags an object in steps. Objects that follow it must come out as if it had been moved at once.
  void dragAlong(const Edit& edit)
  {
    const Portraits before = make(edit.make);
    if (before.empty() || m_hasPositions)
      return;
    const UInt64 handle = anyOf(before);
    if (followsOthers(handle))   // the drag would separate it from what it follows
      return;
    // The inner function outlives this call, so it keeps its own copy of the share. A share of 0.3
    // moves by (0.3, 0.6, 0.3).
    const auto by = [](double share) {
      return [=](VxDbEntity& entity) { entity.transformBy(VxGeMatrix3d::translation({share, 2 * share, share})); };
    };
    const Portraits wanted = make([&](VxDbDatabase& drawing) {
      if (const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite); entity)
        by(1)(*entity.object());
    });
    vxdbUndo(&m_drawing);
    // The cancelled drag comes first and must leave the drawing as it was, so that the second
    // starts from the same place. Shares count from the start of the drag, not from the last
    // sample: after 0.3 and 0.7, ending with 1 must equal a single move by 1.
    for (const bool isCancelled : {true, false})
    {
      VxDbAssocDragSession drag(listOf({idAt(m_drawing, handle)}));
      for (const double share : {0.3, 0.7})
        drag.sample(by(share));
      if (isCancelled)
        drag.abort();
      else
        make([&](VxDbDatabase&) { drag.end(by(1)); });
      check(isCancelled ? "after a drag that was cancelled" : "dragged", m_drawing, isCancelled ? before : wanted);
    }
    vxdbUndo(&m_drawing);
    check("drag undone", m_drawing, before);
  }

  void audit(const Edit& edit)
  {
    const Portraits after = make(edit.make);
    int withoutBody = 0;   // audits report these as errors, also in blocks
    // The null id for erased objects makes the pointer empty, so they are not counted.
    for (VxDbHandleTableIterator walk(&m_drawing); !walk.done(); walk.step())
      if (const VxDbObjectPointer<VxDb3dSolid> solid(walk.id().isEffectivelyErased() ? VxDbObjectId() : walk.id());
          solid)
        withoutBody += solid->isNull();
    VxDbAuditInfo info(true);
    m_drawing.audit(&info);
    if (info.numErrors() > withoutBody)
      m_on.complain("an audit has found errors: " + std::to_string(info.numErrors()));
    check("audited", m_drawing, after);
    // This setting holds for the whole process. It is reset after the block, also when saving or
    // reading has failed, because later reads would otherwise recover too.
    hostServicesGlobals()->recovering = true;
    if (VxDbDatabase read(false); send(false, read))
    {
      read.audit(&info);
      check("recovered", read, after);
    }
    hostServicesGlobals()->recovering = false;
  }

  void copySomeElsewhere(const Edit& edit)
  {
    Portraits wanted = shapesOf(make(edit.make));   // surfaces whose inputs are not copied no longer follow anything
    VxArray<VxDbObjectId> some;
    // Tosses a coin for each entity. Those chosen stay in "wanted" and go into "some", so both
    // describe the same set. The iterator moves on either by the increment or by what erase()
    // returns.
    for (auto one = wanted.begin(); one != wanted.end();)
      if (m_on.pick(2))
        some.append(idAt(m_drawing, (one++)->first));
      else
        one = wanted.erase(one);
    VxDbDatabase other;
    command(other, [&](VxDbDatabase&) {
      if (other.insert(some))
        m_on.complain("not copied elsewhere");
    });
    check("copied elsewhere", other, wanted);
    command(other, buildAnew);
    check("built anew elsewhere", other, wanted);
  }

  // Erases an object. Surfaces that followed it must stay, but they lose the cuts and blends that it had made.
  void eraseInput(const Edit& edit)
  {
    const Portraits before = make(edit.make);
    if (before.empty() || m_hasPositions)   // clones are erased together with their source
      return;
    const UInt64 handle = anyOf(before);
    // Objects that follow others are asked for before the erasure, while their actions still have
    // all inputs. Their numbers are cleared, so the first check requires just that they still
    // exist.
    Portraits wanted = shapesOf(before);
    wanted.erase(handle);
    for (auto& [other, portrait] : wanted)
      if (followsOthers(other))
        portrait.numbers.clear();
    const Portraits after = make([&](VxDbDatabase& drawing) {
      if (const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite); entity)
        entity->erase();
    });
    check("without an input", m_drawing, wanted);
    make(buildAnew);
    // Here the full portraits are compared: after the erasure has been dealt with once, rebuilding
    // must not change anything more.
    check("built anew without an input", m_drawing, after);
    // Two steps, one for the rebuild and one for the erasure. The rebuild counts as a step even if
    // it changed nothing, thanks to the UCS shift in make().
    vxdbUndo(&m_drawing);
    vxdbUndo(&m_drawing);
    check("with its input again", m_drawing, before);
  }

  // True if an action has made the object or edits it. The temporary pointer keeps the object open
  // until the call has returned.
  bool followsOthers(UInt64 handle)
  {
    VxArray<VxDbObjectId> edits;
    VxDbObjectId maker;
    VxDbAssocActionBody::getActionBodiesOnObject(VxDbObjectPointer<VxDbObject>(idAt(m_drawing, handle)).object(), true,
                                                 true, &maker, &edits);
    return !maker.isNull() || !edits.isEmpty();
  }

  // The portraits must not be empty, so callers test that first. With none, there would be no
  // element to take the handle from.
  UInt64 anyOf(const Portraits& all) { return std::next(all.begin(), m_on.pick(int(all.size())))->first; }

  Stage& m_on;
  VxDbDatabase& m_drawing;
  bool m_hasPositions = false;
  // The drawing before the current edit, renewed by each call of edit().
  Portraits m_before;
};

}   // namespace

void live(Stage& on)
{
  Life life(on);
  // Makes up to seven edits. It stops at the first complaint, because further edits would start
  // from a drawing that is already wrong and would hide the cause.
  for (int left = on.pick(8); left > 0 && on.complaint().empty(); --left)
    life.edit();
}
