// Base class of tests that change a drawing by commands. Each change is a command of its own, and the actions are
// evaluated at its end.
#pragma once

#include "../surfaces/surfaceShapes.h"
#include "assocManager.h"
#include "dbClone.h"

#include <optional>

class Commands : public DrawnSolids
{
public:
  template<class Change>
  static void command(VxDbDatabase& drawing, const Change& change)
  {
    ASSERT_EQ(vxdbBeginUndoGroup(&drawing), 0);
    change();
    ASSERT_EQ(vxdbEndUndoGroup(&drawing), 0);
  }

protected:
  template<class Change>
  void command(const Change& change)
  {
    command(drawing, change);
  }
  // Opens the object for write and changes it, in a command.
  template<class T, class Change>
  void edit(const VxDbObjectId& id, const Change& change)
  {
    command([&] {
      const VxDbObjectPointer<T> object(id, VxDb::kForWrite);
      ASSERT_TRUE(object);
      change(*object.object());
    });
  }
  void move(const VxDbObjectId& id, const VxGeVector3d& by)
  {
    edit<VxDbEntity>(id, [&](VxDbEntity& entity) { EXPECT_EQ(entity.transformBy(VxGeMatrix3d::translation(by)), 0); });
  }
  // Copies the object without the objects that it follows.
  VxDbObjectId copyAlone(const VxDbObjectId& id)
  {
    VxDbIdMapping mapping(&drawing, &drawing);
    command([&] { ASSERT_EQ(drawing.deepClone(listOf({id}), id.ownerId(), mapping), 0); });
    VxDbIdPair pair(id);
    return mapping.compute(pair) ? pair.value() : VxDbObjectId();
  }
  void erase(const VxDbObjectId& id)
  {
    edit<VxDbObject>(id, [](VxDbObject& object) { EXPECT_EQ(object.erase(), 0); });
  }

  void TearDown() override
  {
    m_drawing.reset();
    DrawnSolids::TearDown();
  }

private:
  std::optional<VxDbDatabase> m_drawing{std::in_place};

protected:
  VxDbDatabase& drawing = *m_drawing;
};

// Returns the actions that change the object.
inline std::vector<VxDbObjectId> writersOn(const VxDbObjectId& id)
{
  VxArray<VxDbObjectId> actions;
  VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<VxDbObject>(id).object(), false, true, actions);
  return {actions.begin(), actions.end()};
}
