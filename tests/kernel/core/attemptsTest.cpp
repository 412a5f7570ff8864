/*
 * Checks how the kernel tries several ways to do an edit, which reason it gives when none works,
 * and how it stops work that takes too long. Most tests pass small made-up ways to tryWays, which
 * throw, refuse, use up the budget or return a cube, and run them inside guarded, which sets the
 * frame of one operation. The last test goes through exported functions with real bodies instead.
 * Tests that collect user messages replace the kernel's error function and must put null back at
 * their end, since the function outlives the test.
 */
#include "attempts.h"

#include "alarm.h"
#include "boolean/piles.h"
#include "budget.h"
#include "guarded.h"
#include "kelBase.h"
#include "kelEdit.h"
#include "kelSolid.h"
#include "kernelJournal.h"
#include "kernelTest.h"
#include "planar.h"
#include "runtime.h"
#include "shape/shapes.h"
#include "solid/primitives.h"

#include "geBase.h"

#include <BRep_Builder.hxx>
#include <ElSLib.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <StdFail_NotDone.hxx>
#include <TopoDS_Solid.hxx>
#include <gtest/gtest.h>

#include <csignal>

using namespace kel;

namespace {

// Stands for a way that succeeds; its size plays no part.
Outcome cube()
{
  return makeBox(1, 1, 1);
}

}   // namespace

// The first way throws, the second succeeds only through its own second way, and the third must
// not run at all.
TEST(Attempts, TheFirstSoundResultCountsAndTheJournalNamesIt)
{
  const auto throws = []() -> Outcome { throw StdFail_NotDone("inside"); };
  const auto inner = [&] { return tryWays({{"straight", [] { return internalFailure("bent"); }}, {"round", cube}}); };
  const auto never = []() -> Outcome {
    ADD_FAILURE() << "a result was there";
    return {};
  };
  Outcome result;
  // A line names the whole path to a way and is written when that way ends, so inner ways come
  // before outer ones. An exception appears as its type and text, like any other failure.
  EXPECT_EQ(
    journalOf([&] {
      result = guarded("edit", [&] {
        return tryWays({{"thrown", throws}, {"nested", inner}, {"last", never}}, [](Outcome made) { return made; });
      });
    }),
    (std::vector<std::string>{"edit > thrown failed: StdFail_NotDone, inside", "edit > nested > straight failed: bent",
                              "edit > nested > round", "edit > nested", "edit"}));
  EXPECT_EQ(result.status, Velt::Ok);
}

// Reasons from failure and from a plain Standard_Failure are meant for the user, while
// internalFailure and StdFail_NotDone are not, although the latter is derived from
// Standard_Failure. The text is the first one meant for the user, or else the fallback. The status
// is that of the first way, so in the second row the text comes from "b" but the status does not.
TEST(Attempts, RefusalsTellTheFirstReasonThatIsForTheUser)
{
  const auto engine = []() -> Outcome { throw StdFail_NotDone("inside"); };
  const auto thrown = []() -> Outcome { throw Standard_Failure("an edge would vanish"); };
  const auto refused = [] { return failure("a face would vanish", Velt::NotApplicable); };
  const auto other = [] { return internalFailure("not for this way"); };
  const struct
  {
    std::vector<Way> ways;
    const char* why;
    Status status;
  } cases[] = {
    {{{"a", other}, {"b", engine}}, "the edit fits nowhere", Velt::KernelFailure},
    {{{"a", other}, {"b", refused}, {"c", thrown}}, "a face would vanish", Velt::KernelFailure},
    {{{"a", engine}, {"b", thrown}, {"c", refused}}, "an edge would vanish", Velt::KernelFailure},
    {{{"a", refused}, {"b", thrown}}, "a face would vanish", Velt::NotApplicable},
  };
  for (const auto& c : cases)
  {
    const Outcome result = withReason(tryWays(c.ways), "the edit fits nowhere");
    EXPECT_EQ(result.why, c.why);
    EXPECT_EQ(result.status, c.status);
  }
}

TEST(Attempts, RefusalsForLackOfTimeSaySo)
{
  static std::vector<std::wstring> reports;
  VxModeler::setErrFunc([](int, const wchar_t* text, bool) { reports.push_back(text); });
  const auto slow = [] {
    // Spends twice what an operation may use, so no further way is tried after this one.
    Budget::ofOperation().spend(2 * Budget::kSteps);
    return failure("an edge would vanish");
  };
  reportFailure(guarded("edit", [&] { return tryWays({{"slow", slow}, {"sound", cube}}); }));
  reportFailure(failure("the data is damaged"));   // a failure outside of any edit, so it says nothing about time
  // With only one way, nothing was left untried, so the message does not mention time.
  reportFailure(guarded("edit", [&] { return tryWays({{"slow", slow}}); }));
  // The comma discards the refusal and makes the cube the result. The lack of time within this
  // successful edit must not colour the next message.
  guarded("edit", [&] { return tryWays({{"slow", slow}, {"sound", cube}}), cube(); });
  reportFailure(failure("the data is damaged"));
  VxModeler::setErrFunc(nullptr);
  EXPECT_EQ(reports,
            (std::vector<std::wstring>{L"An edge would vanish, and there was no time to try it another way.",
                                       L"The data is damaged.", L"An edge would vanish.", L"The data is damaged."}));
}

// A blend is first tried with a few faces alone. If the engine never ends there, it may still succeed in the whole body.
TEST(Attempts, StepsThatAreGivenBackAllowAnotherWayAfterAStoppedCall)
{
  // Without the returned steps, the spent budget keeps the second way from being tried and the
  // edit fails; with them, the cube is reached.
  for (const bool areGivenBack : {false, true})
  {
    const auto endless = [&] {
      Budget& budget = Budget::ofOperation();
      const double before = budget.spent();
      budget.end();
      // Returns just what ending the budget added, not what was spent before.
      if (areGivenBack)
        budget.allowMore(budget.spent() - before);
      return internalFailure("the engine would not end");
    };
    const Outcome result = guarded("edit", [&] { return tryWays({{"in a part", endless}, {"in the body", cube}}); });
    EXPECT_EQ(result.status == Velt::Ok, areGivenBack);
  }
}

// The work runs forever, so the test finishes only if the alarm works: once, a second time in the
// same thread, and with all signals blocked by the caller.
TEST(Attempts, TheEngineIsStoppedWhereItDoesNotEnd)
{
  sigset_t blocked, before;
  sigemptyset(&blocked);
  for (const char* time : {"first", "again", "with all signals blocked"})
  {
    pthread_sigmask(SIG_BLOCK, &blocked, &before);
    const Outcome result = guarded("endless", [] {
      const Alarm alarm(std::chrono::milliseconds(20));
      // The catch below swallows every Standard_Failure, so a single exception of that type would
      // not get out of this loop.
      while (true)   // as the engine does, which continues with the next pair of faces after a failure
        try
        {
          OCC_CATCH_SIGNALS
          gp_Pnt point;
          gp_Vec along, around;
          // The volatile counter forces the compiler to keep the endless loop.
          for (volatile double u = 0;; u = u + 1)
            ElSLib::TorusD1(u, 1, gp_Ax3(), 3, 1, point, along, around);
        }
        catch (const Standard_Failure&)
        {}
      return Outcome();
    });
    EXPECT_EQ(result.status, Velt::KernelFailure) << time;
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    // Fills the mask after the second round, so only the third one blocks signals. The former mask
    // has been restored by then.
    if (time == std::string("again"))
      sigfillset(&blocked);
  }
  // Afterwards no alarm may interrupt the thread any more.
  const double start = processorTime();
  gp_Pnt point;
  for (double u = 0; processorTime() - start < 0.2; ++u)
    ElSLib::TorusD0(u, 1, gp_Ax3(), 3, 1, point);
}

// Compares the reasons that exported functions report to the user when they refuse an operation.
TEST(Attempts, EverydayRefusalsSayWhatStandsInTheWayAtOnce)
{
  using namespace VxModeler::VxApp;
  const auto block = [] { return test::bodyFrom(makeBox(10, 10, 10).shape); };
  const auto pile = [](const char* text) { return test::bodyFrom(test::shapeOf(test::pileFrom(text))); };
  const auto front = [](const test::BodyPtr& body) -> FACE* { return body->faces[0]; };
  static std::vector<std::wstring> reports;
  VxModeler::setErrFunc([](int, const wchar_t* text, bool) { reports.push_back(text); });

  const struct
  {
    const char* name;
    std::function<ES()> refused;
    const wchar_t* why;
  } cases[] = {
    {"a shell with walls thicker than half the block", [&] { return shellBody(block().get(), nullptr, 0, -6); },
     L"The body is too thin for that."},
    {"a block offset into nothing", [&] { return offsetBody(block().get(), -6); }, L"The body is too thin for that."},
    {"a face pushed through the block",
     [&] {
       // The body needs a name here, because the face pointer is valid only while its body lives.
       const test::BodyPtr body = block();
       FACE* const face = front(body);
       return offsetFaces(&face, 1, -12);
     },
     L"An edge would shrink to nothing."},
    {"the end of a column leant",
     [&] {
       const test::BodyPtr body = pile("+column 2 8 z @ 0 0 0");
       std::vector<FACE*> faces(body->faces.begin(), body->faces.end());
       return taperFaces(faces.data(), faces.size(), VxGeVector3d(0, 0, 1), VxGePoint3d(), 0.1);
     },
     L"A face cannot lean: it is bent, or lies across the direction."},
    {"sides that lean until they meet",
     [&] {
       const test::BodyPtr body = block();
       std::vector<FACE*> faces;
       // Picks the four walls, whose normals are level. Leaning by 0.6 over a height of 10 moves
       // each by 10 * tan(0.6), about 6.8, which is more than half the width of 5, so they would
       // meet below the top.
       for (Face* face : body->faces)
         if (std::abs(planeOf(face->shape)->Axis().Direction().Z()) < 0.5)
           faces.push_back(face);
       return taperFaces(faces.data(), faces.size(), VxGeVector3d(0, 0, 1), VxGePoint3d(0, 0, -5), 0.6);
     },
     L"An edge would shrink to nothing."},
    {"a union with two blocks in one body that overlap",
     [&] {
       TopoDS_Solid crossed;
       const BRep_Builder builder;
       builder.MakeSolid(crossed);
       // Both shells go into one solid without being united, so they cross in the middle.
       for (const TopoDS_Shape& part : {makeBox(10, 2, 2).shape, makeBox(2, 10, 3).shape})
         builder.Add(crossed, entitiesOf(part, TopAbs_SHELL)[0]);
       BODY *blank = test::bodyFrom(crossed).release(), *tool = test::bodyFrom(makeBox(1.5, 1.5, 9).shape).release();
       const ES status = booleanBodies(0, tool, blank);
       // The raw pointers return to temporary owners, which delete the bodies at once.
       test::BodyPtr(asBody(blank)), test::BodyPtr(asBody(tool));
       return status;
     },
     L"One of the bodies runs through itself."},
  };
  for (const auto& c : cases)
  {
    reports.clear();
    [[maybe_unused]] const double start = processorTime();
    EXPECT_NE(c.refused(), Velt::Ok) << c.name;
#ifndef __SANITIZE_ADDRESS__
    // Processor time is measured rather than elapsed time, so other load on the machine counts
    // little. Builds with the address sanitizer are slower and skip the limit.
    EXPECT_LT(processorTime() - start, 2) << c.name;
#endif
    // Exactly one message is expected, so a second report for the same refusal fails too.
    EXPECT_EQ(reports, std::vector<std::wstring>{c.why}) << c.name;
  }
  VxModeler::setErrFunc(nullptr);
}
