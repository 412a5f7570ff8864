// Time to create the facets for a body's first picture, relative to the engine's triangulation alone: for plates with many holes,
// where it grows with the square of their number, and for small solids, where the kernel's own part weighs most.
#include "limits.h"
#include "measure/facets.h"
#include "shape/shapes.h"
#include "solid/primitives.h"
#include "timing.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

#include <algorithm>

using namespace kel;

namespace {

TopoDS_Shape drilledPlate(int rows)
{
  TopTools_ListOfShape plate, drills;
  plate.Append(makeBox(10 * rows, 10 * rows, 4).shape);
  for (int i = 0; i < rows * rows; ++i)
  {
    const gp_Pnt place(10 * (i % rows) - 5 * rows + 5, 10 * (i / rows) - 5 * rows + 5, -4);
    drills.Append(BRepPrimAPI_MakeCylinder(gp_Ax2(place, gp::DZ()), 2, 8).Shape());
  }
  BRepAlgoAPI_Cut cut;
  cut.SetArguments(plate);
  cut.SetTools(drills);
  cut.Build();
  return bodyForm(cut.Shape());
}

void compare(const char* name, const TopoDS_Shape& shape, int times)
{
  Outcome outcome;
  outcome.shape = shape;
  BODY* body = nullptr;
  create(body, std::move(outcome));
  double ours = 1e9, engine = 1e9;
  for (int round = 0; round < 3; ++round)
  {
    double chord = 0;
    ours = std::min(ours, elapsedMilliseconds([&] {
                      for (int i = 0; i < times; ++i)
                        chord = facetsOf(*asBody(body), {}).chord;
                    }));
    engine = std::min(engine, elapsedMilliseconds([&] {
                        for (int i = 0; i < times; ++i)
                          BRepMesh_IncrementalMesh(BRepBuilderAPI_Copy(shape, false, false).Shape(), chord, false,
                                                   usableFacetSize({}, 1).angle);
                      }));
  }
  expectAtMost(1, name, ours / engine);
  consume(body);
}

}   // namespace

int main()
{
  compare("plate with 100 holes", drilledPlate(10), 1);
  compare("plate with 1,024 holes", drilledPlate(32), 1);
  compare("box", makeBox(3, 4, 5).shape, 500);
  compare("cylinder", makeFrustum(5, 2, 2, 2).shape, 500);
  compare("ball", makeSphere({}, 2).shape, 50);
  return brokenLimits;
}
