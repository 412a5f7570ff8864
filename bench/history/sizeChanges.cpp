#include "sizeChanges.h"

#include "../limits.h"
#include "../timing.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "evalGraph.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solid/dbImp3dSolid.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

#include <cstdio>

namespace {

constexpr int count = 39, perRow = 8;
constexpr double radius = 3;

VxGeVector3d placeOf(int i)
{
  return {i % perRow * 12.0 - 42, i / perRow * 12.0 - 24, 0};
}

VxDbObjectId posted(VxDbDatabase& drawing, VxDb3dSolid& solid)
{
  vxdbPostToDb(&solid, &drawing);
  solid.setRecordHistory(true);
  return solid.objectId();
}

VxDbObjectId plate(VxDbDatabase& drawing)
{
  auto* const plate = new VxDb3dSolid;
  const VxDbObjectId id = posted(drawing, *plate);
  plate->createBox(100, 64, 10);
  for (int i = 0; i < count; ++i)
  {
    auto* const tool = new VxDb3dSolid;
    posted(drawing, *tool);
    tool->createFrustum(20, radius, radius, radius);
    tool->transformBy(VxGeMatrix3d::translation(placeOf(i)));
    if (plate->booleanOper(i % 2 ? VxDb::kBoolSubtract : VxDb::kBoolUnite, tool))
      std::printf("step %d failed\n", i);
    tool->close();
  }
  plate->close();
  return id;
}

VxArray<VxDbObjectId> cylindersOf(const VxDbObjectId& solid)
{
  VxArray<VxDbObjectId> cylinders;
  VxDbObjectId id;
  VxDbObjectPointer<VxDb3dSolid>(solid)->imp()->getHistoryId(id);
  const VxDbObjectPointer<VxDbShHistory> history(id);
  VxDbEvalGraph* graph = nullptr;
  VxArray<VxDbEvalNodeId> nodes;
  if (!history || history->openGraph(VxDb::kForRead, graph))
    return cylinders;
  graph->getAllNodes(nodes);
  for (const VxDbEvalNodeId node : nodes)
  {
    VxDbObject* step = nullptr;
    if (graph->getNode(node, VxDb::kForRead, step))
      continue;
    if (VxDbShCylinder::cast(step))
      cylinders.append(step->objectId());
    step->close();
  }
  graph->close();
  return cylinders;
}

void byEngine()
{
  TopoDS_Shape made = BRepPrimAPI_MakeBox(gp_Pnt(-50, -32, -5), 100, 64, 10);
  for (int i = 0; i < count; ++i)
  {
    const VxGeVector3d place = placeOf(i);
    const TopoDS_Shape tool =
      BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(place.x, place.y, -10), gp::DZ()), radius, 20).Shape();
    made = i % 2 ? BRepAlgoAPI_Cut(made, tool).Shape() : BRepAlgoAPI_Fuse(made, tool).Shape();
  }
}

}   // namespace

void changeSizes()
{
  VxDbDatabase drawing;
  auto& host = **VxDbHostApplicationServices::getRefPtr();
  host.setWorkingDatabase(&drawing);
  const VxDbObjectId solid = plate(drawing);
  const VxArray<VxDbObjectId> cylinders = cylindersOf(solid);
  double size = radius;
  const auto change = [&](int step) {
    size -= 1e-3;
    {
      const VxDbObjectPointer<VxDbShCylinder> cylinder(cylinders[step], VxDb::kForWrite);
      cylinder->setXRadius(size);
      cylinder->setYRadius(size);
    }
    VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->imp()->reevaluateHistory(true, nullptr);
  };
  for (const int step : {0, count / 2, count - 1})
  {
    const double first = milliseconds([&] { change(step); }), engine = milliseconds(byEngine);
    const double next = shortestOf(5, [&] { change(step); });
    std::printf("step %d of 40 changed: %.0f ms, again %.0f ms, engine %.0f ms\n", step + 2, first, next, engine);
    expectAtMost(1, "changed step against the engine's booleans", first / engine);
  }
  host.setWorkingDatabase(nullptr);
}
