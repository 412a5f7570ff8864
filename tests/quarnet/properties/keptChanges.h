// Checks every member that palettes can change: the value is accepted, undone and redone, and saved in files.
#pragma once

#include "../drawnSolids.h"
#include "members.h"
#include "properties/valueTypes.h"
#include "section/dbSection.h"
#include "throughFile.h"

#include <set>

// Returns another value of the same type that the member accepts. Empty for ids, and for options as a whole.
inline VxRxValue otherThan(const VxRxValue& value)
{
  // Zero needs a value of its own, since scaling it would change nothing. Other numbers grow by a
  // quarter: 4 becomes 5.
  if (const auto* const number = rxvalue_cast<double>(&value))
    return *number == 0 ? 0.1 : *number * 1.25;
  if (const auto* const count = rxvalue_cast<int>(&value))
    return *count + 1;
  // The sum is an int, and has to be turned back into Int16 to keep the type of the value.
  if (const auto* const density = rxvalue_cast<Int16>(&value))
    return Int16(*density + 1);
  if (const auto* const flag = rxvalue_cast<bool>(&value))
    return !*flag;
  if (const auto* const point = rxvalue_cast<VxGePoint3d>(&value))
    return *point + VxGeVector3d(0.5, 0, 0);
  if (const auto* const direction = rxvalue_cast<VxGeVector3d>(&value))
    return -*direction;
  if (rxvalue_cast<VxCmColor>(&value))
    return VxCmColor::fromIndex(3);
  if (rxvalue_cast<const wchar_t*>(&value))
    return static_cast<const wchar_t*>(L"Other");
  if (rxvalue_cast<LoftedSurfaceNormalEnum>(&value))
    return kLoftedSurfaceRuled;
  if (rxvalue_cast<VxDbImpShPyramid::PyramidType>(&value))
    return VxDbImpShPyramid::kInscribed;
  if (rxvalue_cast<VxDbSurface::WireframeType>(&value))
    return VxDbSurface::kIsoparms;
  if (rxvalue_cast<VxDbSection::State>(&value))
    return VxDbSection::kBoundary;
  return {};
}

// Returns the members that the module's classes show for the object, with those of their options.
inline std::vector<const VxRxProperty*> shownMembers(const VxRxObject* object)
{
  std::vector<const VxRxProperty*> shown;
  VxArray<VxRxMember*> all;
  VxRxMemberQueryEngine::theEngine()->list(object, nullptr, all);
  for (const VxRxMember* const member : all)
  {
    const auto* const one = dynamic_cast<const VxRxProperty*>(member);
    // Leaves out what is no property, and members owned by a class from which VxDbEntity derives.
    if (!one || VxDbEntity::desc()->isDerivedFrom(member->owner()))
      continue;
    shown.push_back(one);
    for (const VxRxMember* const part : one->children())
      shown.push_back(dynamic_cast<const VxRxProperty*>(part));
  }
  return shown;
}

// A failed read gives its status as text, so states in which a member can't be read can be
// compared too. The entity is closed again on return, which leaves it free for the next change.
inline std::string reading(const VxDbObjectId& id, const VxRxProperty& member)
{
  const VxDbObjectPointer<VxDbEntity> entity(id);
  VxRxValue value;
  const Velt::ErrorStatus status = member.getValue(entity.object(), value);
  return status ? "status " + std::to_string(status) : vxToUtf8(value.toString());
}

// Accepted changes pile up: each member is tried on the object as the earlier ones left it, and
// the files are written with all of them at once.
inline void expectChangesKept(VxDbDatabase& drawing, const VxDbObjectId& id, const VxString& path)
{
  // These members must pass undo and redo, but are not compared after saving.
  const std::set<std::wstring> ofTheSession = {L"Elliptical", L"Type", L"WireframeType", L"CvHullDisplay"};
  std::vector<const VxRxProperty*> changed;
  for (const VxRxProperty* const member : shownMembers(VxDbObjectPointer<VxDbEntity>(id).object()))
  {
    SCOPED_TRACE(vxToUtf8(member->name()));
    const std::string before = reading(id, *member);
    VxRxValue value;
    // Skips members that can't be read now, and those for whose type otherThan knows no other
    // value.
    if (member->getValue(VxDbObjectPointer<VxDbEntity>(id).object(), value) || otherThan(value).isEmpty())
      continue;
    const VxRxValue other = otherThan(value);
    vxdbBeginUndoGroup(&drawing);
    // The temporary pointer closes the entity at the end of this statement, before the undo group
    // ends.
    const Velt::ErrorStatus status =
      member->setValue(VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite).object(), other);
    vxdbEndUndoGroup(&drawing);
    const std::string after = reading(id, *member);
    // A refused value must leave the old reading, an accepted one must be read back as it was
    // given.
    EXPECT_EQ(after, status ? before : vxToUtf8(other.toString()));
    if (status)
      continue;
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_EQ(reading(id, *member), before);
    ASSERT_EQ(vxdbRedo(&drawing), 0);
    EXPECT_EQ(reading(id, *member), after);
    // Takes the change back once more, so that it neither reaches the files nor affects the
    // members that follow.
    if (ofTheSession.count(member->name()))
      ASSERT_EQ(vxdbUndo(&drawing), 0);
    else
      changed.push_back(member);
  }
  // Without this, an object whose members were all skipped or refused would pass.
  EXPECT_FALSE(changed.empty());
  for (const bool asText : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    // The object has another id in the drawing that was read, so its counterpart is looked up
    // there.
    for (const VxRxProperty* const member : changed)
      EXPECT_EQ(reading(counterpart(read, id), *member), reading(id, *member)) << vxToUtf8(member->name());
  }
}
