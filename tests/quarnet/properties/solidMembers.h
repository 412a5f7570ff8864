// Base class of tests that read and change solids with a history as palettes do.
#pragma once

#include "../modelledSolids.h"
#include "../solhist/recordedSolids.h"

#include "members.h"
#include "partObject.h"

#include <functional>

// Supplies the path that the derived tests share: made posts a solid that records its history and
// runs a Make function on it, then change and read open the solid by its id for one access and
// close it again. Because nothing stays open between calls, undo, redo and rebuild can be called
// in between. Tests must take care not to hold the solid open themselves when they use these
// helpers.
class SolidMembers : public RecordedSolids
{
protected:
  using Make = std::function<Velt::ErrorStatus(VxDb3dSolid&)>;

  static Make boxOf(double length, double width, double height)
  {
    return [=](VxDb3dSolid& solid) { return solid.createBox(length, width, height); };
  }
  static Make frustumOf(double height, double radius, double top)
  {
    return [=](VxDb3dSolid& solid) { return solid.createFrustum(height, radius, radius, top); };
  }

  VxDbObjectId made(const Make& make)
  {
    auto* solid = new VxDb3dSolid;
    const VxDbObjectId id = post(*drawing, solid);
    VxDbObjectPointer<VxDb3dSolid> opened(id, VxDb::kForWrite);
    // Recording has to be on before the shape is made, or the creation would not become the first
    // step.
    EXPECT_EQ(opened->setRecordHistory(true), 0);
    EXPECT_EQ(make(*opened.object()), 0);
    return id;
  }
  static int countMembers(const VxDbObjectId& id)
  {
    VxArray<VxRxMember*> all;
    VxRxMemberQueryEngine::theEngine()->list(VxDbObjectPointer<VxDb3dSolid>(id).object(), nullptr, all);
    return all.length();
  }
  static Velt::ErrorStatus change(const VxDbObjectId& id, const wchar_t* name, const VxRxValue& value)
  {
    return set(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object(), name, value);
  }
  static Velt::ErrorStatus read(const VxDbObjectId& id, const wchar_t* name)
  {
    VxRxValue value;
    return get(*VxDbObjectPointer<VxDb3dSolid>(id).object(), name, value);
  }
  template<class T>
  static T valueOf(const VxDbObjectId& id, const wchar_t* name)
  {
    return get<T>(*VxDbObjectPointer<VxDb3dSolid>(id).object(), name);
  }
  // A change of one member and the resulting volume. Undoing it must restore the value and the body.
  struct Change
  {
    Make make;
    double volume;
    const wchar_t* member;
    VxRxValue value;
    double changed;
  };
  template<size_t count>
  void expectChanges(const Change (&changes)[count], double tolerance)
  {
    for (const Change& c : changes)
    {
      SCOPED_TRACE(vxToUtf8(c.member));
      const VxDbObjectId id = made(c.make);
      EXPECT_NEAR(volumeAt(id), c.volume, tolerance);
      vxdbBeginUndoGroup(drawing.get());
      EXPECT_EQ(change(id, c.member, c.value), 0);
      vxdbEndUndoGroup(drawing.get());
      EXPECT_NEAR(volumeAt(id), c.changed, tolerance);
      EXPECT_EQ(vxdbUndo(drawing.get()), 0);
      EXPECT_NEAR(volumeAt(id), c.volume, tolerance);
      // Rebuilding computes the body from the values in the steps. For a box of length 10 set to
      // 20, the volumes run 80, 160, 80 and again 80; an undo that restored just the body would
      // give 160 here.
      EXPECT_EQ(rebuild(id), 0);
      EXPECT_NEAR(volumeAt(id), c.volume, tolerance) << "the number came back, too";
    }
  }
};
