// Time to unite a square with a sheet of 400 holes that it overlaps, as surfaces of the module, relative to bare shapes of the
// engine. Copies, colours, orientation and all checks may take one and a half times as long as the boolean. Runs in the host: host
// bench_surfaces.so
#include "../limits.h"
#include "../timing.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/dbSurface.h"

#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <memory>

namespace {

constexpr int rows = 20, rounds = 15;   // the fastest counts
constexpr double radius = 2, step = 10, length = rows * step;

// The square covers some of the holes and reaches beyond the edge of the sheet.
constexpr double squareFrom = length / 2 + step / 2 + 3, squareTo = length + 20;

BODY* squareSheet(double from, double to)
{
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(from, from, 0), VxGePoint3d(to, from, 0), VxGePoint3d(to, to, 0), VxGePoint3d(from, to, 0)})
    corners.append(corner);
  corners.append(corners.first());
  return VxModeler::Create::planarSheet(corners);
}

// Unites copies of a body until there are `count` of them in a row. False if a union fails.
bool repeat(BODY*& body, const VxGeVector3d& offset, int count)
{
  for (int present = 1, added; present < count; present += added)
  {
    added = std::min(present, count - present);
    KelOwner<BODY> copy = copyOf<BODY>(body);
    VxModeler::Base::transformBody(copy.get(), VxGeMatrix3d::translation(offset * added));
    if (VxModeler::VxApp::booleanBodies(0, inOut(copy), body))
      return false;
  }
  return true;
}

std::unique_ptr<VxDbSurface> surfaceOf(BODY* body)
{
  auto surface = std::make_unique<VxDbSurface>();
  surface->setKELBody(body);
  return surface;
}

TopoDS_Face bareSquare(double from, double to)
{
  return BRepBuilderAPI_MakeFace(gp_Pln(), from, to, from, to);
}

TopoDS_Face barePlate()
{
  BRepBuilderAPI_MakeFace plate(bareSquare(0, length));
  for (int hole = 0; hole < rows * rows; ++hole)
  {
    const gp_Pnt center(step * (hole % rows + 0.5), step * (hole / rows + 0.5), 0);
    const gp_Circ circle(gp_Ax2(center, gp::DZ()), radius);
    plate.Add(TopoDS::Wire(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(circle)).Wire().Reversed()));
  }
  return plate;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  BODY* holes = VxModeler::Create::planarDiskBody({step / 2, step / 2, 0}, VxGeVector3d::kZAxis, radius);
  BODY* plateBody = squareSheet(0, length);
  if (!repeat(holes, {step, 0, 0}, rows) || !repeat(holes, {0, step, 0}, rows) ||
      VxModeler::VxApp::booleanBodies(2, holes, plateBody))
    return 1;
  const std::unique_ptr<VxDbSurface> plate = surfaceOf(plateBody);
  const TopoDS_Face bare = barePlate(), square = bareSquare(squareFrom, squareTo);

  double engine = 1e9, module = 1e9, area = 0;
  for (int round = 0; round < rounds; ++round)
  {
    TopTools_ListOfShape blanks, tools;
    blanks.Append(square);
    tools.Append(bare);
    engine = std::min(engine, milliseconds([&] {
                        BRepAlgoAPI_Fuse fuse;
                        fuse.SetArguments(blanks);
                        fuse.SetTools(tools);
                        fuse.SetNonDestructive(true);
                        fuse.Build();
                      }));
    const std::unique_ptr<VxDbSurface> surface = surfaceOf(squareSheet(squareFrom, squareTo));
    VxDbSurface* none = nullptr;
    module = std::min(module, milliseconds([&] { surface->unionWith(plate.get(), none); }));
    surface->getArea(area);
  }
  expectAtMost(2.5, "union with 400 holes against the bare engine", module / engine);
  return area > 0 ? brokenLimits : 1;
}
