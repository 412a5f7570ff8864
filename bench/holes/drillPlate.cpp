// Time to drill 100 holes into a plate, one after another, as a solid of the module, relative to a bare shape of the engine.
// Copies, attributes, face numbers and checks may take as long as the boolean itself, also when the plate has many holes already.
// Runs in the host: host bench_holes.so
#include "../limits.h"
#include "../timing.h"
#include "kernel/kernelRuntime.h"
#include "solid/db3dSolid.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <TopTools_ListOfShape.hxx>

namespace {

constexpr int rows = 10, holes = rows * rows, lastOnes = 10;

struct Times
{
  double all = 0, last = 0;

  template<class F>
  void add(int hole, F&& drill)
  {
    const double time = milliseconds(drill);
    all += time;
    last += hole >= holes - lastOnes ? time : 0;
  }
};

gp_Pnt placeOf(int hole)
{
  return gp_Pnt(10 * (hole % rows - (rows - 1) / 2.), 10 * (hole / rows - (rows - 1) / 2.), 0);
}

bool drillSolid(VxDb3dSolid& plate, int hole, Times& times)
{
  const gp_Pnt place = placeOf(hole);
  VxDb3dSolid drill;
  bool isDone =
    !drill.createFrustum(6, 2, 2, 2) && !drill.transformBy(VxGeMatrix3d::translation({place.X(), place.Y(), 0}));
  times.add(hole, [&] { isDone &= !plate.booleanOper(VxDb::kBoolSubtract, &drill); });
  return isDone;
}

void drillShape(TopoDS_Shape& plate, int hole, Times& times)
{
  TopTools_ListOfShape blanks, tools;
  blanks.Append(plate);
  tools.Append(BRepPrimAPI_MakeCylinder(gp_Ax2(placeOf(hole).XYZ() - gp_XYZ(0, 0, 3), gp::DZ()), 2, 6).Shape());
  times.add(hole, [&] {
    BRepAlgoAPI_Cut cut;
    cut.SetArguments(blanks);
    cut.SetTools(tools);
    cut.SetNonDestructive(true);
    cut.Build();
    plate = cut.Shape();
  });
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  Times solid, shape;
  VxDb3dSolid plate;
  TopoDS_Shape barePlate = BRepPrimAPI_MakeBox(gp_Pnt(-5 * rows, -5 * rows, -2), 10 * rows, 10 * rows, 4).Shape();
  if (plate.createBox(10 * rows, 10 * rows, 4))
    return 1;
  // Drill both plates by turns, so that other load on the machine slows down both.
  for (int hole = 0; hole < holes; ++hole)
  {
    if (!drillSolid(plate, hole, solid))
      return 1;
    drillShape(barePlate, hole, shape);
  }
  const double all = solid.all / shape.all, last = solid.last / shape.last;
  expectAtMost(2, "100 holes against the bare engine", all);
  expectAtMost(2, "the last ten of them", last);
  return brokenLimits;
}
