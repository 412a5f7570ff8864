// Time that the kernel needs for its own tree of a body, relative to the engine's work: a plate is drilled, copied and
// drilled once more; and boxes are made.
#include "kelSolid.h"
#include "limits.h"
#include "timing.h"
#include "tree/topology.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <TopTools_ListOfShape.hxx>

#include <algorithm>
#include <cstdio>

namespace {

TopoDS_Shape drill(double x, double y, double radius)
{
  // The cylinder runs from z = -1 to 5 and so passes right through a plate between 0 and 4.
  return BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(x, y, -1), gp::DZ()), radius, 6).Shape();
}

// Subtracts the tools and returns the time of Build alone. Shape and history go into the result,
// because the kernel makes or updates its tree from them afterwards.
double cut(const TopoDS_Shape& body, const TopTools_ListOfShape& tools, kel::Outcome& result)
{
  BRepAlgoAPI_Cut algorithm;
  TopTools_ListOfShape arguments;
  arguments.Append(body);
  algorithm.SetArguments(arguments);
  algorithm.SetTools(tools);
  algorithm.SetNonDestructive(true);
  const double time = milliseconds([&] { algorithm.Build(); });
  result.shape = algorithm.Shape();
  result.history = algorithm.History();
  return time;
}

}   // namespace

int main()
{
  // This gives 100 and 961 holes, so a cost that grows faster than the boolean's shows up in the
  // second pass.
  for (int rows : {10, 31})
  {
    TopTools_ListOfShape tools;
    for (int i = 0; i < rows * rows; ++i)
      tools.Append(drill(5 + 10 * (i % rows), 5 + 10 * (i / rows), 2));
    kel::Outcome drilled, again;
    BODY* entity = nullptr;
    const double first = cut(BRepPrimAPI_MakeBox(rows * 10., rows * 10., 4).Shape(), tools, drilled);
    // The outcome is moved into the new body, so from here on the shape is reached through that
    // body.
    const double created = milliseconds([&] { kel::create(entity, std::move(drilled)); });
    kel::Body* body = kel::asBody(entity);
    // One copy is brief, so ten are timed and averaged. Deleting them is part of the cost.
    const double copied = milliseconds([&] {
                            for (int i = 0; i < 10; ++i)
                              kel::deleteBody(kel::copyBody(*body));
                          }) /
                          10;
    BODY* tool = nullptr;
    kel::Outcome one;
    // The new hole lies midway between four others whose centres are about 7.1 away. With radii 1
    // and 2 it meets none of them.
    one.shape = drill(10, 10, 1);
    kel::create(tool, std::move(one));
    tools.Clear();
    // The cut uses the shapes held by the two bodies, since commit gets these bodies together with
    // the history of that cut.
    tools.Append(kel::shapeOf(tool));
    const double second = cut(kel::shapeOf(*body), tools, again);
    const double committed = milliseconds([&] { kel::commit(*body, std::move(again), {kel::asBody(tool)}); });
    std::printf("%zu faces\n", body->faces.size());
    expectAtMost(0.1, "new tree against the boolean", created / first);
    expectAtMost(0.5, "changed tree against one more boolean", committed / second);
    // Making the same body anew means the boolean plus the tree, hence the sum.
    expectAtMost(0.01, "copy against the same body made anew", copied / (first + created));
    kel::consume(tool);
    kel::deleteBody(body);
  }

  double ours = 1e9, bare = 1e9;
  for (int round = 0; round < 5; ++round)
  {
    constexpr int kBoxes = 1000;
    ours = std::min(ours, milliseconds([] {
                      for (int i = 0; i < kBoxes; ++i)
                      {
                        BODY* box = nullptr;
                        VxModeler::VxApp::box(3, 4, 5, box);
                        // Releasing the box belongs to the measured work, just as the engine's
                        // temporary is destroyed in its loop.
                        kel::consume(box);
                      }
                    }));
    bare = std::min(bare, milliseconds([] {
                      for (int i = 0; i < kBoxes; ++i)
                        BRepPrimAPI_MakeBox(3, 4, 5).Shape();
                    }));
  }
  expectAtMost(2, "box against the engine's", ours / bare);
  return brokenLimits;
}
