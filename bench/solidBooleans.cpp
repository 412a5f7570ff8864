// Time of a boolean with all that the kernel adds, such as its tree, attributes and checks, relative to the engine's boolean alone:
// plates of 100 to 1,000 faces get a hole, a groove and a block on top. Then the time to unite separate bodies one by one, for four
// times as many, and what 4,000 booleans leave behind in time and memory.
#include "boolean/booleans.h"
#include "kelSolid.h"
#include "limits.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "solid/primitives.h"
#include "timing.h"
#include "tree/topology.h"

#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <gp_Trsf.hxx>

#include <malloc.h>

#include <algorithm>
#include <cstdio>

using namespace kel;

namespace {

constexpr int kRounds = 5;   // the fastest counts

TopoDS_Shape at(const Outcome& body, double x, double y, double z)
{
  gp_Trsf move;
  move.SetTranslation({x, y, z});
  return transformed(body.shape, move).shape;
}

BOPAlgo_Operation engineName(Combine operation)
{
  return operation == Combine::unite ? BOPAlgo_FUSE : BOPAlgo_CUT;
}

TopoDS_Shape bare(Combine operation, const TopoDS_Shape& blank, const std::vector<TopoDS_Shape>& tools)
{
  BRepAlgoAPI_BooleanOperation engine;
  engine.SetOperation(engineName(operation));
  engine.SetArguments(listOf({blank}));
  engine.SetTools(listOf(tools));
  engine.SetNonDestructive(true);
  engine.Build();
  return engine.Shape();
}

BODY* bodyOf(const TopoDS_Shape& shape)
{
  Outcome outcome;
  outcome.shape = shape;
  BODY* body = nullptr;
  create(body, std::move(outcome));
  return body;
}

double uniteApart(int count)
{
  std::vector<BODY*> boxes;
  for (int i = 0; i < count; ++i)
    boxes.push_back(bodyOf(at(makeBox(1, 1, 1), 2 * (i % 32), 2 * (i / 32), 0)));
  const double time = milliseconds([&] {
    for (int i = 1; i < count; ++i)
      VxModeler::VxApp::booleanBodies(int(Combine::unite), boxes[size_t(i)], boxes[0]);
  });
  consume(boxes[0]);
  return time;
}

// Drills blocks, no two of which are alike.
double drill(int count)
{
  static int size = 0;
  return milliseconds([&] {
    for (int i = 0; i < count; ++i)
    {
      BODY *block = bodyOf(makeBox(10, 10, 10 + 1e-3 * ++size).shape), *bore = bodyOf(makeFrustum(30, 2, 2, 2).shape);
      VxModeler::VxApp::booleanBodies(int(Combine::subtract), bore, block);
      consume(block);
    }
  });
}

double megabytesInUse()
{
  return double(mallinfo2().uordblks) / 1e6;
}

}   // namespace

int main()
{
  for (int rows : {10, 20, 31})
  {
    const double length = 10. * rows;
    std::vector<TopoDS_Shape> drills;
    for (int i = 0; i < rows * rows; ++i)
      drills.push_back(
        at(makeFrustum(8, 2, 2, 2), 10 * (i % rows) - length / 2 + 5, 10 * (i / rows) - length / 2 + 5, 0));
    const TopoDS_Shape plate = bodyForm(bare(Combine::subtract, makeBox(length, length, 4).shape, drills));
    const struct
    {
      const char* name;
      Combine operation;
      TopoDS_Shape tool;
    } cases[] = {
      {"hole", Combine::subtract, at(makeFrustum(8, 1, 1, 1), 0, 0, 0)},
      {"groove", Combine::subtract, at(makeBox(length + 2, 1, 2), 0, 0, 2)},
      {"block on top", Combine::unite, at(makeBox(4, 4, 4), 0, 0, 4)},
    };
    std::printf("%zu faces\n", entitiesOf(plate, TopAbs_FACE).size());
    for (const auto& c : cases)
    {
      double engine = 1e9, whole = 1e9;
      for (int round = 0; round < kRounds; ++round)
      {
        engine = std::min(engine, milliseconds([&] { bare(c.operation, plate, {c.tool}); }));
        // Copy the tool, because the kernel remembers recent results.
        BODY *blank = bodyOf(plate), *tool = bodyOf(BRepBuilderAPI_Copy(c.tool).Shape());
        whole = std::min(whole, milliseconds([&] { VxModeler::VxApp::booleanBodies(int(c.operation), tool, blank); }));
        consume(blank);
        consume(tool);
      }
      expectAtMost(2, c.name, whole / engine);
    }
  }

  double few = 1e9, many = 1e9;
  for (int round = 0; round < kRounds; ++round)
  {
    few = std::min(few, uniteApart(1000));
    many = std::min(many, uniteApart(4000));
  }
  expectAtMost(6, "4,000 separate bodies united instead of 1,000", many / few);

  drill(10);
  // The machine may be busier at the end, so compare with the engine's own cuts both times.
  const auto againstEngine = [] {
    double whole = 1e9, engine = 1e9;
    for (int round = 0; round < kRounds; ++round)
    {
      whole = std::min(whole, drill(40));
      engine = std::min(engine, milliseconds([] {
                          for (int i = 0; i < 40; ++i)
                            bare(Combine::subtract, makeBox(10, 10, 10).shape, {makeFrustum(30, 2, 2, 2).shape});
                        }));
    }
    return whole / engine;
  };
  const double before = megabytesInUse(), first = againstEngine();
  drill(3600);
  const double last = againstEngine();
  expectAtMost(1.2, "the last of 4,000 booleans against the first", last / first);
  expectAtMost(50, "megabytes that they leave in use", megabytesInUse() - before);
  return brokenLimits;
}
