// Tests that change drawings at random, undo and redo. After each step, the surfaces must match their inputs.
#include "followedCurves.h"

#include "assoc/actions/dbAssocFilletSurfaceActionBody.h"

#include <random>

namespace {

using Factory = VxDbAssocSurfaceActionFactory;
using Number = std::function<double(double, double)>;   // returns a random number between the two

// Takes a drawing through a random walk of edits, undos and redos, and keeps a list of plain
// numbers beside it that says what the drawing should hold at each point of the undo history. A
// test first builds its surfaces, then passes two callbacks: one makes an edit in the drawing and
// in a copy of the current state, the other computes areas from the state and compares them with
// the surfaces. The default values of a test's state must describe the drawing as it is when the
// walk starts.
class RandomEdits : public FollowedCurves
{
protected:
  // Changes the drawing at random. `change` makes one of `kinds` kinds of changes, both in the drawing and in the state
  // that is expected.
  template<class State, class Change, class Check>
  void wander(int kinds, const Change& change, const Check& check)
  {
    // The seed is fixed, so a run can be repeated and a failing story played again.
    std::mt19937 random(1);
    const Number number = [&](double low, double high) { return std::uniform_real_distribution<>(low, high)(random); };
    std::vector<State> states(1);
    size_t now = 0;
    std::string story;
    for (int step = 0; step < 60 && !HasFailure(); ++step)
    {
      // The four numbers above the kinds of changes stand for undo and redo, two each. With 5
      // kinds, 0 to 4 edit, 5 and 6 undo, 7 and 8 redo. If there is nothing to undo or redo, the
      // step changes nothing but is still checked.
      const int kind = std::uniform_int_distribution<>(0, kinds + 3)(random);
      story += ' ' + std::to_string(kind);
      SCOPED_TRACE(story);
      if (kind < kinds)
      {
        // An edit after an undo ends the chance to redo, so the later states go first. With 4
        // states and now at 1, two are dropped, and a copy of state 1 becomes state 2.
        states.resize(now + 1);
        states.push_back(states[now++]);
        command([&] { change(kind, states[now], number); });
      }
      else if (kind < kinds + 2 && now > 0)
      {
        EXPECT_EQ(vxdbUndo(&drawing), 0);
        --now;
      }
      else if (kind >= kinds + 2 && now + 1 < states.size())
      {
        EXPECT_EQ(vxdbRedo(&drawing), 0);
        ++now;
      }
      check(states[now]);
    }
  }

  VxDbObjectId drill(const VxDbObjectId& surface, const VxGePoint3d& centre)
  {
    const VxDbObjectId circle = post(drawing, new VxDbCircle(centre, VxGeVector3d::kZAxis, 1));
    trim(surface, {circle});
    return circle;
  }
  template<class T>
  static VxDbObjectPointer<T> open(const VxDbObjectId& id)
  {
    // Callers use the pointer as a temporary, which closes the object at the end of the statement.
    return VxDbObjectPointer<T>(id, VxDb::kForWrite);
  }
  static void shift(const VxDbObjectId& id, double by)
  {
    open<VxDbEntity>(id)->transformBy(VxGeMatrix3d::translation({by, 0, 0}));
  }
};

}   // namespace

// A surface is extruded, drilled, offset, and then cut at a corner.
TEST_F(RandomEdits, OfAChain)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
  const VxDbObjectId surface = FollowedCurves::extrude(drawing, line, {0, 10, 0});
  const VxDbObjectId circle = drill(surface, {5, 5, 4}), offset = post(drawing, square(0, 1).release());
  const VxDbObjectId tool = postBox(drawing, 4, 4, 4);
  VxDbObjectId action;
  VxArray<VxDbObjectId> operands[2], actions;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, surface, 1, action, true), 0); });
  operands[0].append(surface);
  operands[1].append(tool);
  command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });

  struct State
  {
    double length = 10, height = 10, radius = 1, overlap = 2;
  };
  wander<State>(
    5,
    [&](int kind, State& state, const Number& number) {
      switch (kind)
      {
      case 0: open<VxDbLine>(line)->setEndPoint({state.length = number(9, 20), 0, 0}); break;
      // At most 2.5 about x = 5 keeps the hole between 2.5 and 7.5, clear of the tool, which
      // reaches x = 2, and of the edges at 9 or more.
      case 1: open<VxDbCircle>(circle)->setRadius(state.radius = number(0.5, 2.5)); break;
      case 2: open<VxDbExtrudedSurface>(surface)->setHeight(state.height = number(9, 20)); break;
      case 3:
        open<VxDbAssocExtrudedSurfaceActionBody>(makerOf(surface))->setHeight(state.height = number(9, 20));
        break;
      // The tool moves by the difference to its last place: from an overlap of 2 to one of 0.5 it
      // shifts by -1.5.
      case 4: const double before = state.overlap; shift(tool, (state.overlap = number(0.1, 2)) - before);
      }
    },
    [&](const State& state) {
      // The offset was made before the corner was cut, so it keeps the area without the cut. At
      // the start that is 100 - 3.142 = 96.858, and the surface itself has 4 less.
      const double drilled = state.length * state.height - pi * state.radius * state.radius;
      EXPECT_NEAR(areaAt(surface), drilled - 2 * state.overlap, 1e-4);
      EXPECT_NEAR(areaAt(offset), drilled, 1e-4);
    });
}

// A floor is trimmed by a fillet, and then by a circle.
TEST_F(RandomEdits, OfAFillet)
{
  using Fillet = VxDbAssocFilletSurfaceActionBody;
  const VxDbObjectId floor = post(drawing, square().release()), fillet = post(drawing, square().release());
  const VxDbObjectId wall = post(drawing, surfaceAround({{0, 0, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}}).release());
  VxDbObjectId action;
  command([&] {
    EXPECT_EQ(Factory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimBoth, {},
                                                 action, true),
              0);
  });
  const VxDbObjectId circle = drill(floor, {8, 5, 4}), body = VxDbAssocAction::actionBody(action);

  struct State
  {
    double radius = 2, shift = 0, hole = 1;
    int mode = VxDb::kTrimBoth;
  };
  wander<State>(
    4,
    [&](int kind, State& state, const Number& number) {
      switch (kind)
      {
      case 0: open<Fillet>(body)->setRadius(state.radius = number(1, 4)); break;
      case 1: open<VxDbCircle>(circle)->setRadius(state.hole = number(0.5, 1.5)); break;
      case 2:
        state.mode = int(number(0, 4));
        EXPECT_EQ(open<Fillet>(body)->setTrimMode(VxDb::FilletTrimMode(state.mode)), 0);
        break;
      case 3: const double before = state.shift; shift(wall, (state.shift = number(0, 2)) - before);
      }
    },
    [&](const State& state) {
      const bool cutsFloor = state.mode & VxDb::kTrimFirst, cutsWall = state.mode & VxDb::kTrimSecond;
      EXPECT_NEAR(areaAt(fillet), 5 * pi * state.radius, 1e-3);
      // The strip lost reaches from the floor's edge past the wall to the end of the fillet. It is
      // at most 2 + 4 = 6 wide, while the hole about x = 8 starts at 6.5 or later, so the two
      // losses can simply be added.
      EXPECT_NEAR(areaAt(floor), 100 - pi * state.hole * state.hole - cutsFloor * 10 * (state.shift + state.radius),
                  1e-3);
      EXPECT_NEAR(areaAt(wall), 100 - cutsWall * 10 * state.radius, 1e-3);
    });
}
