/*
 * Picks random edits for the entities in the model space of a drawing and returns them as
 * functions, some with a second function that takes the edit back. The random choices are made
 * while an edit is picked, and the returned functions hold just the results. They find their
 * entity by its handle in the drawing they are given, so the same edit can be repeated in a copy
 * with equal handles. Further helpers list the entities, describe the colours of faces and tell
 * whether a surface is still maintained.
 */
#include "edits.h"

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assocActionBody.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbSymbolTables.h"
#include "drawnBody.h"
#include "giGripSession.h"
#include "rxQuery.h"
#include "solid/dbImp3dSolid.h"
#include "vxText.h"

#include <iterator>

// Names members that cannot be compared between a drawing and its copy; anyMember() leaves them
// unchanged too. Names that end in Id count as well, but not the bare word, because of the test
// for length.
bool differsInCopies(const VxRxMember& member)
{
  const std::string name = vxToUtf8(member.name());
  for (const char* const one :
       {"NumChanges", "IsLiveSectionEnabled", "Settings", "Name", "CvHullDisplay", "Elliptical"})
    if (name == one)
      return true;
  return name.size() > 2 && name.compare(name.size() - 2, 2, "Id") == 0;
}

VxDbObjectId idAt(VxDbDatabase& drawing, UInt64 handle)
{
  VxDbObjectId id;
  drawing.getVxDbObjectId(id, false, VxDbHandle(handle));
  return id;
}

std::vector<VxDbObjectId> entitiesIn(VxDbDatabase& drawing)
{
  std::vector<VxDbObjectId> ids;
  // Walks through all handles and filters. An erased entry is replaced by a null id, which does
  // not open. The owner must be the model space, which leaves out the contents of blocks, and
  // backups kept by associative actions are no entities of their own.
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (const VxDbObjectPointer<VxDbEntity> entity(walk.id().isEffectivelyErased() ? VxDbObjectId() : walk.id());
        entity && entity->ownerId() == drawing.modelSpaceId() &&
        !VxDbAssocRestoreEntityStateActionBody::isBackupEntity(entity.object()))
      ids.push_back(walk.id());
  return ids;
}

// Gives one word for each face in the order of allParts(), such as " none 1 none" for three faces
// with the second one red. Other entities give an empty text.
std::string paintOf(const Stage& on, VxDbEntity& entity)
{
  std::string paint;
  const VxDb3dSolid* const solid = VxDb3dSolid::cast(&entity);
  for (const auto& [middle, face] : solid ? on.allParts(entity, VxDb::kFaceSubentType) : Stage::PlacedParts())
  {
    VxCmColor color;
    // A failing status means that the face has no colour of its own.
    paint += solid->getSubentColor(face, color) ? " none" : ' ' + std::to_string(color.colorIndex());
  }
  return paint;
}

bool isFollower(const VxDbObjectId& id)
{
  // Goes from the surface to its action body and on to the action. Where a link is missing, the
  // next pointer is opened with a null id, so the answer becomes false without further tests.
  const VxDbObjectPointer<VxDbSurface> surface(id);
  const VxDbObjectPointer<VxDbAssocActionBody> maker(surface ? surface->creationActionBodyId() : VxDbObjectId());
  const VxDbObjectPointer<VxDbAssocAction> action(maker ? maker->parentAction() : VxDbObjectId());
  return action && action->status() == VxDbAssocStatus::upToDate;
}

namespace {

const Change kNoChange = [](VxDbDatabase&) {};
// Its way back is a function that does nothing, unlike the empty function of edits that cannot be
// undone.
const Edit kNothing = {kNoChange, kNoChange, ""};

// Each of these matrices has an inverse, which anyEdit() needs for the way back.
VxGeMatrix3d anyMove(Stage& on)
{
  const int kind = on.pick(4);
  constexpr const char* names[] = {"move", "turn", "mirror", "scale"};
  on.say("%s", names[kind]);
  switch (kind)
  {
  case 0: return VxGeMatrix3d::translation(VxGeVector3d(1, 2, 3));
  case 1: return VxGeMatrix3d::rotation(0.5, on.direction());
  case 2: return VxGeMatrix3d::mirroring(VxGePlane({7, 0, 0}, {1, 0, 0}));
  }
  return VxGeMatrix3d::scaling(1.5);
}

// Changes a number of the entity, or switches a flag.
Edit anyMember(Stage& on, UInt64 handle)
{
  const VxDbObjectPointer<VxDbObject> entity(idAt(on.drawing(), handle));
  VxArray<VxRxMember*> members;
  VxRxMemberQueryEngine::theEngine()->list(entity.object(), nullptr, members);
  std::vector<const VxRxProperty*> usable;
  for (const VxRxMember* const member : members)
  {
    const auto* const property = dynamic_cast<const VxRxProperty*>(member);
    VxRxValue value;
    // Keeps properties that can be read and hold a number or a flag, since other types are not
    // changed below.
    if (property && !differsInCopies(*member) && !property->getValue(entity.object(), value) &&
        (rxvalue_cast<double>(&value) || rxvalue_cast<bool>(&value) || rxvalue_cast<int>(&value)))
      usable.push_back(property);
  }
  if (usable.empty())
    return kNothing;
  const VxRxProperty* const member = usable[size_t(on.pick(int(usable.size())))];
  VxRxValue value;
  member->getValue(entity.object(), value);
  // Copied before the change, because the pointers below write straight into the value.
  const VxRxValue before = value;
  // A factor cannot change zero, so zero becomes a tenth of the factor: with 4 it turns into 0.4,
  // while 8 with 0.2 turns into 1.6.
  if (double* const number = rxvalue_cast<double>(&value))
  {
    constexpr double factors[] = {1.25, 0.8, 0.2, 4};
    const double factor = factors[on.pick(int(std::size(factors)))];
    *number = *number == 0 ? 0.1 * factor : *number * factor;
  }
  else if (int* const whole = rxvalue_cast<int>(&value))
    *whole += on.pick(2) ? -1 : 1;
  else if (bool* const flag = rxvalue_cast<bool>(&value))
    *flag = !*flag;
  on.say("set %s to %s", vxToUtf8(member->name()).c_str(), vxToUtf8(value.toString()).c_str());
  // Captures by value, as the function runs after this one has returned. It opens the object anew
  // in the drawing it is given.
  const auto setTo = [=](const VxRxValue& wanted) -> Change {
    return [=](VxDbDatabase& drawing) {
      const VxDbObjectPointer<VxDbObject> opened(idAt(drawing, handle), VxDb::kForWrite);
      if (opened)
        member->setValue(opened.object(), wanted);
    };
  };
  // The text tells which property was changed, such as 42Radius for the decimal handle 42, so
  // edits of the same property can be recognised.
  return {setTo(value), setTo(before), std::to_string(handle) + vxToUtf8(member->name())};
}

Change anyGrip(Stage& on, UInt64 handle)
{
  int count = 0;
  {
    // The session ends with this block, before any edit opens the entity for itself.
    const VxGripSession session(idAt(on.drawing(), handle));
    count = session.grips().length();
  }
  // An entity without grips still yields the number 0, and the check in the returned function then
  // does nothing.
  const int grip = on.pick(std::max(count, 1));
  const VxGeVector3d by(on.shift(2) + 0.5, on.shift(2), on.shift(2));
  on.say("drag grip %d by %g %g %g", grip, by.x, by.y, by.z);
  return [=](VxDbDatabase& drawing) {
    VxGripSession session(idAt(drawing, handle));
    // The entity may have fewer grips by the time the edit runs.
    if (grip >= session.grips().length())
      return;
    session.pick(grip);
    session.drag(by);
    session.commit();
  };
}

Change copied(UInt64 handle)
{
  return [=](VxDbDatabase& drawing) {
    VxDbIdMapping mapping;
    // The mapping also lists objects that were cloned along with the entity. Moving the primary
    // one is enough, and the others must not be moved again.
    drawing.deepClone(listOf({idAt(drawing, handle)}), drawing.modelSpaceId(), mapping);
    for (const VxDbIdPair& pair : mapping.pairs())
      if (pair.isPrimary())
        if (const VxDbObjectPointer<VxDbEntity> copy(pair.value(), VxDb::kForWrite); copy)
          copy->transformBy(VxGeMatrix3d::translation({30, 0, 0}));
  };
}

// Paints, rounds, cuts or extends a solid. Does nothing to other entities.
Change anyBodyEdit(Stage& on, UInt64 handle)
{
  const int kind = on.pick(4);
  constexpr const char* names[] = {"paint", "round", "cut", "unite"};
  const VxDbObjectPointer<VxDbEntity> entity(idAt(on.drawing(), handle));
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity.object());
  if (!solid || solid->isNull())
    return kNoChange;
  on.say("%s", names[kind]);
  // Painting needs a face; the other kinds pick an edge, though rounding alone uses it. The id is
  // chosen now, so each drawing changes the same part.
  const VxDbSubentId part = kind ? on.edges(*solid, 1).first() : on.faces(*solid, 1).first();
  const VxGePoint3d at = on.point(5);
  return [=](VxDbDatabase& drawing) {
    const VxDbObjectPointer<VxDb3dSolid> opened(idAt(drawing, handle), VxDb::kForWrite);
    if (!opened)
      return;
    Parts parts;
    parts.add(part);
    VxDb3dSolid tool;
    switch (kind)
    {
    case 0: opened->setSubentColor(part, VxCmColor::fromIndex(1)); break;
    case 1: opened->filletEdges(parts, listOf({0.3}), VxArray<double>(), VxArray<double>()); break;
    default:
      tool.createBox(3, 3, 3);
      // Subtracting the origin turns the point into a vector for the translation.
      tool.transformBy(VxGeMatrix3d::translation(at - VxGePoint3d()));
      opened->booleanOper(kind == 2 ? VxDb::kBoolSubtract : VxDb::kBoolUnite, &tool);
    }
  };
}

// Takes over the entity. If the drawing accepts it, the drawing owns it and it is merely closed;
// otherwise the smart pointer deletes it.
void append(VxDbDatabase& drawing, std::unique_ptr<VxDbEntity> entity)
{
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
  if (!space->appendVxDbEntity(entity.get()))
    entity.release()->close();
}

Change exploded(UInt64 handle)
{
  return [=](VxDbDatabase& drawing) {
    const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite);
    VxDbVoidPtrArray pieces;
    // If it cannot be exploded, the entity stays. Otherwise the pieces belong to this function
    // until append() takes them, and the entity is erased after that.
    if (!entity || entity->explode(pieces))
      return;
    for (void* const piece : pieces)
      append(drawing, std::unique_ptr<VxDbEntity>(static_cast<VxDbEntity*>(piece)));
    entity->erase();
  };
}

// Replaces the entity by a reference, twice as large, to a block that holds a copy of it.
Change enclosed(UInt64 handle)
{
  return [=](VxDbDatabase& drawing) {
    auto* const block = new VxDbBlockTableRecord;
    // The handle makes the name differ from one enclosed entity to the next, such as Of42.
    block->setName(VxString::format(L"Of%d", int(handle)));
    VxDbObjectId id;
    if (VxDbObjectPointer<VxDbBlockTable>(drawing.blockTableId(), VxDb::kForWrite)->add(block, id))
    {
      // The table did not take the block, so it still belongs to this function.
      delete block;
      return;
    }
    // Closed before the clone is added to it by id.
    block->close();
    VxDbIdMapping mapping;
    drawing.deepClone(listOf({idAt(drawing, handle)}), id, mapping);
    auto reference = std::make_unique<VxDbBlockReference>(VxGePoint3d(), id);
    reference->setBlockTransform(VxGeMatrix3d::scaling(2));
    append(drawing, std::move(reference));
    // Erased last, because the clone is made from it.
    if (const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite); entity)
      entity->erase();
  };
}

Change moved(UInt64 handle, const VxGeMatrix3d& move)
{
  return [=](VxDbDatabase& drawing) {
    if (const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite); entity)
      entity->transformBy(move);
  };
}

}   // namespace

Edit anyStep(Stage& on, UInt64 handle)
{
  const VxArray<VxDbObjectId> steps = stepsOf(idAt(on.drawing(), handle));
  if (steps.isEmpty())
    return kNothing;
  const int place = on.pick(steps.length());
  on.say("step %d:", place);
  const Edit ofStep = anyMember(on, steps[place].handle());
  // Setting a value in a step does not by itself rebuild the solid, so the change and its way back
  // both evaluate the history afterwards.
  const auto rebuiltAfter = [=](const Change& change) -> Change {
    return [=](VxDbDatabase& drawing) {
      change(drawing);
      if (const VxDbObjectPointer<VxDb3dSolid> solid(idAt(drawing, handle), VxDb::kForWrite); solid)
        solid->imp()->reevaluateHistory(true, nullptr);
    };
  };
  return {rebuiltAfter(ofStep.make), rebuiltAfter(ofStep.back), ofStep.what};
}

Edit anyEdit(Stage& on)
{
  const std::vector<VxDbObjectId> entities = entitiesIn(on.drawing());
  if (entities.empty())
    return kNothing;
  // The handle is kept instead of the id, because an id belongs to a single drawing.
  const UInt64 handle = entities[size_t(on.pick(int(entities.size())))].handle();
  {
    const VxDbObjectPointer<VxDbEntity> entity(idAt(on.drawing(), handle));
    on.say("| %s %d:", vxToUtf8(entity->isA()->name()).c_str(), int(handle));
  }
  // The number 6 has no case of its own and goes on to the erasing below. An empty second function
  // marks an edit without a way back.
  switch (on.pick(9))
  {
  case 0: {
    const VxGeMatrix3d move = anyMove(on);
    // A mirrored surface may lose the actions that maintain it, so mirroring it again does not restore it.
    return {moved(handle, move), move.det() < 0 ? Change() : moved(handle, move.inverse()), ""};
  }
  case 1: return {anyGrip(on, handle), nullptr, ""};
  case 2: return anyMember(on, handle);
  case 3: return {anyBodyEdit(on, handle), nullptr, ""};
  case 4: on.say("copy"); return {copied(handle), nullptr, ""};
  case 5: return anyStep(on, handle);
  case 7: on.say("explode"); return {exploded(handle), nullptr, ""};
  case 8: on.say("enclose"); return {enclosed(handle), nullptr, ""};
  }
  on.say("erase");
  return {[=](VxDbDatabase& drawing) {
            if (const VxDbObjectPointer<VxDbEntity> entity(idAt(drawing, handle), VxDb::kForWrite); entity)
              entity->erase();
          },
          nullptr, ""};
}
