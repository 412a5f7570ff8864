// Time of booleans, slices, fillets and shells of curved bodies, with all checks and repairs of their results, relative to the
// engine's own work. A fillet that is obviously too large must be refused quickly.
#include "blend/blendRequest.h"
#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "guarded.h"
#include "limits.h"
#include "offset/offsets.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "solid/primitives.h"
#include "timing.h"
#include "tree/topology.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <gp.hxx>
#include <gp_Circ.hxx>

#include <cmath>
#include <functional>

using namespace kel;

namespace {

// The kernel's work and the engine's get the same number of tries, so neither minimum is favoured
// in a ratio.
constexpr int kRounds = 5;   // the fastest counts

TopoDS_Shape at(const TopoDS_Shape& shape, double x, double y, double z)
{
  gp_Trsf move;
  move.SetTranslation({x, y, z});
  return transformed(shape, move).shape;
}

// A quarter turn about the x axis maps z to the y direction, so an upright cylinder ends up lying
// along y and crosses one that still stands.
TopoDS_Shape lying(const TopoDS_Shape& shape)
{
  gp_Trsf lie;
  lie.SetRotation(gp::OX(), M_PI / 2);
  return transformed(shape, lie).shape;
}

// Returns a loft through circles, every other one of which is offset sideways.
TopoDS_Shape loft()
{
  BRepOffsetAPI_ThruSections loft(true);
  for (int i = 0; i < 4; ++i)
  {
    // Circles alternate between radius 5 on the z axis and radius 7 at x = 1, at heights 0, 10, 20
    // and 30, so the side of the loft is curved lengthwise too.
    const gp_Circ circle(gp_Ax2({double(i % 2), 0, 10. * i}, gp::DZ()), 5 + 2 * (i % 2));
    loft.AddWire(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(circle)));
  }
  return loft.Shape();
}

// Returns a plate with pins in this many rows and columns.
TopoDS_Shape pinned(int rows)
{
  TopTools_ListOfShape plate, pins;
  plate.Append(makeBox(10 * rows, 10 * rows, 4).shape);
  // Pins stand 10 apart and symmetrically about the origin: for two rows at -5 and 5, for 13 rows
  // from -60 to 60. With radius 2 they stay clear of each other and of the plate's sides.
  for (int i = 0; i < rows * rows; ++i)
    pins.Append(at(makeFrustum(6, 2, 2, 2).shape, 10 * (i % rows) - 5 * rows + 5, 10 * (i / rows) - 5 * rows + 5, 3));
  BRepAlgoAPI_Fuse engine;
  engine.SetArguments(plate);
  engine.SetTools(pins);
  engine.Build();
  return bodyForm(engine.Shape());
}

// Finds the vertical edges on the two sides of a plate that is centred on x = 0. An edge qualifies
// if its box has almost no extent in x and y and lies at the largest distance in x. For pinned(2)
// that distance is 10, whereas the pins end at 7, so vertical edges on the pins are left out.
std::vector<TopoDS_Edge> uprightEdges(const TopoDS_Shape& body)
{
  std::vector<TopoDS_Edge> upright;
  const double side = boxOf(body).CornerMax().X();
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    if (const Bnd_Box box = boxOf(edge); std::abs(box.CornerMin().X()) > side - 0.01 &&
                                         box.CornerMax().X() - box.CornerMin().X() < 0.01 &&
                                         box.CornerMax().Y() - box.CornerMin().Y() < 0.01)
      upright.push_back(TopoDS::Edge(edge));
  return upright;
}

// Returns the time to fillet the edges that uprightEdges finds, in the same way as exported functions do it. NaN if the outcome is
// not the expected one.
double costOfFillets(const TopoDS_Shape& shape, double radius, bool isRefused = false)
{
  Outcome whole;
  whole.shape = shape;
  BODY* made = nullptr;
  if (create(made, std::move(whole)) != Velt::Ok)
    return NAN;
  Body* const body = asBody(made);
  VxArray<EDGE*> edges;
  // The request takes the kernel's edges, so each edge of the shape is matched with the one in the
  // body that holds it. IsSame ignores orientation, which may differ between the two.
  for (const TopoDS_Edge& upright : uprightEdges(shape))
    for (Edge* edge : body->edges)
      if (edge->shape.IsSame(upright))
        edges.append(edge);
  VxArray<double> radii, none;
  radii.append(radius);
  bool isAsExpected = true;
  const double cost = shortestOf(kRounds, [&] {
    // The outcome is dropped, so the next round starts from the same edges. One unexpected status
    // in any round turns the result into NaN, since the flag is never set back to true.
    const Outcome blended = requestFillets(edges, radii, none, none).outcome;
    isAsExpected &= (blended.status != Velt::Ok) == isRefused;
  });
  deleteBody(body);
  return isAsExpected ? cost : NAN;
}

// Returns the shortest time for work on a body. Each round gets a copy, because the kernel remembers recent results. NaN if the
// outcome is not the expected one.
double costOf(const TopoDS_Shape& body, const std::function<Outcome(const TopoDS_Shape& body)>& work,
              bool isRefused = false)
{
  double least = 1e9;
  for (int round = 0; round < kRounds; ++round)
  {
    // The copy is made before the clock starts, so its cost does not count as work.
    const TopoDS_Shape copy = BRepBuilderAPI_Copy(body).Shape();
    // Declared outside the timed lambda, so that destroying the result is not measured.
    Outcome made;
    least = std::min(least, milliseconds([&] { made = guarded("bench", [&] { return work(copy); }); }));
    if ((made.status != Velt::Ok) != isRefused)
      return NAN;
  }
  return least;
}

// Returns the shortest time of a bare boolean. Engine can be any algorithm with separate arguments
// and tools; main uses Fuse, Cut and Splitter.
template<class Engine>
double engineCost(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  return shortestOf(kRounds, [&] {
    TopTools_ListOfShape blanks, tools;
    blanks.Append(blank);
    tools.Append(tool);
    Engine engine;
    engine.SetArguments(blanks);
    engine.SetTools(tools);
    // The same blank and tool serve every round and other measurements too, so the engine must not
    // modify them, for example by raising tolerances.
    engine.SetNonDestructive(true);
    engine.Build();
  });
}

}   // namespace

int main()
{
  const TopoDS_Shape ring = makeTorus({}, 10, 3).shape, rod = makeFrustum(20, 3, 3, 3).shape,
                     drill = makeFrustum(20, 1, 1, 1).shape, form = loft();
  const struct
  {
    const char* name;
    TopoDS_Shape blank, tool;
    // The largest allowed ratio of the kernel's time to the engine's. It applies to the union and
    // to the subtraction separately.
    double most;
  } pairs[] = {
    {"two cylinders across", makeFrustum(20, 4, 4, 4).shape, lying(rod), 2},
    {"a ring and a cylinder", ring, at(drill, 10, 0, 0), 3},
    {"two rings", ring, at(ring, 8, 0, 1), 2},
    {"a ball and a cylinder aside", makeSphere({}, 5).shape, at(drill, 2, 0, 0), 3},
    {"a loft and a box", form, at(makeBox(20, 40, 6).shape, 10, 0, 11), 3},
    {"a loft and a cylinder", form, at(lying(makeFrustum(20, 2, 2, 2).shape), 0, 0, 15), 3},
  };
  for (const auto& pair : pairs)
  {
    std::printf("%s\n", pair.name);
    for (const Combine operation : {Combine::unite, Combine::subtract})
    {
      const bool unites = operation == Combine::unite;
      // Both instantiations have the same signature, so the condition can select the function
      // itself before the call.
      const double engine =
        (unites ? engineCost<BRepAlgoAPI_Fuse> : engineCost<BRepAlgoAPI_Cut>)(pair.blank, pair.tool);
      expectAtMost(pair.most, unites ? "united" : "subtracted",
                   costOf(pair.blank, [&](const TopoDS_Shape& blank) { return combine(operation, blank, pair.tool); }) /
                     engine);
    }
  }

  // The level plane cuts the loft between its circles at heights 10 and 20. The other one is
  // tilted and passes beside the origin, so it is not aligned with the axes of the ball or the
  // ring.
  const gp_Pln level({0, 0, 13}, gp::DZ()), askew({0.5, 0.3, 0.2}, {0.3, 0.2, 1});
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    gp_Pln plane;
    double most;
  } slices[] = {{"a loft sliced", form, level, 4},
                {"a ball sliced askew", makeSphere({}, 4).shape, askew, 2.5},
                {"a ring sliced askew", ring, askew, 2.5}};
  // The plane is captured with an initialiser because a structured binding cannot be captured
  // directly before C++20. The engine gets a face of 40 by 40 instead of an infinite plane. It
  // must reach beyond the section of each body; the widest is the ring with an outer radius of 13.
  for (const auto& [name, body, plane, most] : slices)
    expectAtMost(most, name,
                 costOf(body, [&plane = plane](const TopoDS_Shape& copy) { return cutByPlane(copy, plane).front; }) /
                   engineCost<BRepAlgoAPI_Splitter>(body, BRepBuilderAPI_MakeFace(plane, -20, 20, -20, 20)));

  // These have 4 and 169 pins. The fillets touch none of them, so the large plate shows what the
  // faces that stay unchanged cost.
  const TopoDS_Shape small = pinned(2), large = pinned(13);
  const auto engineFillets = [](const TopoDS_Shape& body) {
    return shortestOf(kRounds, [&] {
      BRepFilletAPI_MakeFillet engine(body);
      // The radius must equal the one given to costOfFillets for the large plate, or the ratio
      // compares different work.
      for (const TopoDS_Edge& edge : uprightEdges(body))
        engine.Add(1, edge);
      engine.Build();
    });
  };
  std::printf("%zu faces\n", entitiesOf(large, TopAbs_FACE).size());
  expectAtMost(2, "four edges rounded", costOfFillets(large, 1) / engineFillets(large));
  // The small plate is 20 wide, so a radius of 30 cannot fit. Refusing it may take twice as long
  // as a fillet of radius 1 that succeeds. If the large radius were accepted, the cost would be
  // NaN and the limit would count as broken.
  expectAtMost(2, "a radius that is too large, refused", costOfFillets(small, 30, true) / costOfFillets(small, 1));

  const TopoDS_Shape cup = makeFrustum(20, 8, 8, 5).shape;
  // The kernel's side opens the last face of its own copy, because faces of a copy are not the
  // same objects as those of the cup. Both sides thus rely on the copy listing its faces in the
  // same order.
  const TopoDS_Shape lid = entitiesOf(cup, TopAbs_FACE).back();
  expectAtMost(
    4, "a cup hollowed",
    costOf(cup, [](const TopoDS_Shape& body) { return shellBody(body, {entitiesOf(body, TopAbs_FACE).back()}, -1); }) /
      shortestOf(kRounds, [&] {
        TopTools_ListOfShape open;
        open.Append(lid);
        BRepOffsetAPI_MakeThickSolid engine;
        engine.MakeThickSolidByJoin(cup, open, -1, Precision::Confusion());
      }));
  return brokenLimits;
}
