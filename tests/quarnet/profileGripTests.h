// Helpers for dragging the grips of entities that are made from profiles.
#pragma once

#include "dbServices.h"
#include "dbUndo.h"
#include "giGripSession.h"
#include "grips/solidGripData.h"
#include "kernelTest.h"

#include <cmath>

inline const VxGiViewport& obliqueView()
{
  static const VxGiViewport view = VxGiViewport::along({1, -1, 1}, {0, 0, 1}, 0.01);
  return view;
}

// Returns the index of the first grip of this kind, at the point if one is given. -1 if there is none.
inline int gripAt(const VxGripSession& session, ProfileGrip::Kind kind, const VxGePoint3d* point = nullptr)
{
  for (int i = 0; i < session.grips().length(); ++i)
    if (const auto* const own = static_cast<const ShPrimitiveAppData*>(session.grips()[i]->appData);
        own && own->profile.kind == kind && (!point || session.grips()[i]->point.isEqualTo(*point)))
      return i;
  return -1;
}

struct DraggedGrip
{
  ProfileGrip::Kind kind;
  VxGePoint3d at;   // only used for grips that are points
  VxGeVector3d offset;
};

// Drags a grip, commits, undoes and redoes, and compares the size that `measure` returns after each step.
template<class Measure>
void expectDrag(const VxDbObjectId& id, const DraggedGrip& one, double before, double after, double accuracy,
                const Measure& measure)
{
  VxGripSession session(id, &obliqueView());
  const bool isPoint = one.kind != ProfileGrip::Height && one.kind != ProfileGrip::Draft &&
                       one.kind != ProfileGrip::Turn && one.kind != ProfileGrip::Axis;
  const int grip = gripAt(session, one.kind, isPoint ? &one.at : nullptr);
  ASSERT_GE(grip, 0);
  ASSERT_EQ(session.pick(grip), 0);
  EXPECT_EQ(session.drag(one.offset / 2), 0);
  EXPECT_EQ(session.drag(one.offset), 0);
  EXPECT_NEAR(measure(id), before, accuracy) << "the image moves, not the entity";
  EXPECT_EQ(session.commit(), 0);
  EXPECT_NEAR(measure(id), after, accuracy);
  EXPECT_EQ(vxdbUndo(id.database()), 0);
  EXPECT_NEAR(measure(id), before, accuracy);
  EXPECT_EQ(vxdbRedo(id.database()), 0);
  EXPECT_NEAR(measure(id), after, accuracy);
  EXPECT_EQ(vxdbUndo(id.database()), 0);
}
